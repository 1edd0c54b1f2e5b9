/*
 * Logs each setter call and, once the log is as expected, moves the points on the sides of a box
 * outwards. The object comes from CreateMeshOffsetter, takes the mesh and its parameters, returns
 * the result and goes back to FreeMeshOffsetter.
 */
#include "collision/conversion/qxMeshOffsetter.h"

#include <sstream>

// Stands in for the sibling library: moves the sides of a box. Without the expected calls it gives nothing.
namespace {

class BoxOffsetter final : public cc::qxMeshOffsetter {
public:
    void Reserved0() override { mCalls << "0 "; }
    void SetMesh(const MeshPtr& mesh) override {
        mCalls << "1 ";
        mMesh = mesh;
    }
    void SetOffset(float offset) override {
        mCalls << "2 ";
        mOffset = offset;
    }
    void SetCellSize(float size) override { mCalls << "3:" << size << ' '; }
    void SetTolerance(float tolerance) override { mCalls << "4:" << tolerance << ' '; }
    void SetClosed(bool closed) override { mCalls << "5:" << closed << ' '; }
    void Reserved6() override { mCalls << "6 "; }
    void Reserved7() override { mCalls << "7 "; }
    void SetMode(std::int32_t mode) override { mCalls << "8:" << mode << ' '; }
    MeshPtr GetOffsetMesh() override {
        // The order counts too: the mode comes before the closed flag. The value of the offset
        // isn't logged, so any offset passes.
        if (mCalls.str() != "1 2 3:3 4:0.05 8:1 5:1 ") return {};
        // Taken before any point moves, as the comparisons need the old bounds. With an offset of
        // 2, sides at 0 and 10 go to -2 and 12.
        const auto box = std::as_const(*mMesh).GetBoundingBox();
        for (auto& point : mMesh->GetPoints())
            for (int axis = 0; axis < 3; ++axis) {
                if (point[axis] == box.min[axis])
                    point[axis] -= mOffset;
                else if (point[axis] == box.max[axis])
                    point[axis] += mOffset;
            }
        return mMesh;
    }

private:
    std::ostringstream mCalls;
    MeshPtr mMesh;
    float mOffset = 0;
};

} // namespace

extern "C" cc::qxMeshOffsetter* CreateMeshOffsetter() {
    return new BoxOffsetter;
}
extern "C" void FreeMeshOffsetter(cc::qxMeshOffsetter* offsetter) {
    delete static_cast<BoxOffsetter*>(offsetter);
}
