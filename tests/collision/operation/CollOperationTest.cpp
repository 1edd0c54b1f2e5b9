#include "collision/operation/CollOperation.h"

#include "tests/collision/operation/Obstacles.h"
#include "tools/qxMills.h"

namespace {

using measures::qxMetric;

class Operation : public Obstacles {
protected:
    // Radii 5 up to 40, 3 up to 50, 8 up to 60, 20 up to 90.
    const misc::qxAutoPointer<const cadcam::qxTool> mill{
        new cadcam::qxEndMill(10, cadcam::CreateHolderDefinition(40, 30, qxMetric), 50, 40,
                              cadcam::CreateArborDefinition(16, 10, qxMetric),
                              cadcam::qxShoulder(6, 40, qxMetric), qxMetric)};
    CollOptMeshCache cache{1000};

    static qxCollOpSettings AllParts() {
        qxCollOpSettings settings;
        settings.arborActive = settings.holderActive = settings.cuttingActive = settings.nonCuttingActive =
            true;
        return settings;
    }
    CollOperation MakeOperation(const MeshPtr& obstacle, double tolerance = 0.01) {
        CollOperation operation(*reporter, qxMetric, {obstacle}, cache, AllParts(), tolerance);
        operation.SetToolInfo(mill, false);
        return operation;
    }
    static MeshPtr MakeWall(double x, double bottom, double top) {
        cadcam::qxTMeshBuilder<double> builder(1e-12);
        builder.AddTriangle({x, -5, bottom}, {x, 5, bottom}, {x, 5, top}, {1, 0, 0});
        builder.AddTriangle({x, -5, bottom}, {x, 5, top}, {x, -5, top}, {1, 0, 0});
        MeshPtr wall(new cadcam::qxTMesh<double>(qxMetric));
        wall->AssignWeldingPoints(builder);
        return wall;
    }
};

// Places the parts densely along the move and asks the solver about every triangle.
std::uint32_t SampleMove(qxCollTool& tool, const CollOptMesh& obstacle, const qxCollFramePair& move) {
    constexpr int steps = 400;
    std::uint32_t colliding = 0;
    const double turn = std::acos(std::clamp(Dot(move.start.axis, move.end.axis), -1.0, 1.0));
    const Point side = (move.end.axis - move.start.axis * std::cos(turn)).GetNormalizedOrZero();
    for (int i = 0; i <= steps; ++i) {
        const double t = double(i) / steps;
        const qxCollFrame frame(move.start.origin + (move.end.origin - move.start.origin) * t,
                                move.start.axis * std::cos(turn * t) + side * std::sin(turn * t), {1, 0, 0});
        tool.SetPosition(frame);
        for (unsigned part = 0; part < qxExtender; ++part) {
            const auto index = qxCollToolPartIndex(part);
            if (colliding & GetPartFlag(index)) continue;
            for (auto& list : tool.GetPart(index).lists)
                for (std::size_t k = 0; k < list.GetCount(); ++k)
                    for (const CTriang& triangle : obstacle.GetTriangles())
                        if (list.GetPrimitive(k).TestTriangle(triangle).collides)
                            colliding |= GetPartFlag(index);
        }
    }
    return colliding;
}

} // namespace

// The wall stands between two placements that are both free.
TEST_F(Operation, FindsWallsBetweenPlacements) {
    struct {
        double bottom, top;
        std::uint32_t parts;
    } walls[] = {{10, 30, 1}, {41, 49, 2}, {51, 58, 4}, {61, 80, 8}, {20, 70, 15}, {-20, -1, 0}, {92, 99, 0}};
    for (const auto& wall : walls) {
        auto operation = MakeOperation(MakeWall(0, wall.bottom, wall.top));
        const qxCollFramePair through({-100, 0, 0}, {100, 0, 0}, {0, 0, 1}),
            beside({-100, 26, 0}, {100, 26, 0}, {0, 0, 1});
        EXPECT_EQ(operation.GetCollidingPartsMove(through, {}), wall.parts);
        EXPECT_EQ(operation.CheckMove(through, {}), wall.parts != 0);
        EXPECT_FALSE(operation.CheckMove(beside, {}));
        EXPECT_EQ(operation.CheckMove(beside, {0, 1.5, 1.5}), bool(wall.parts & 8));

        qxCollOpSettings withoutHolder = AllParts();
        withoutHolder.holderActive = false;
        operation.SetSettings(withoutHolder);
        EXPECT_EQ(operation.GetCollidingPartsMove(through, {}), wall.parts & 7);
    }
}

TEST_F(Operation, KnowsHowDeepAContactIs) {
    auto operation = MakeOperation(MakeWall(4.5, 10, 30)); // 0.5 within the flute
    const qxCollFramePair down({0, 0, 5}, {0, 0, 1}, {0, 0, 1});
    EXPECT_TRUE(operation.CheckMove(down, {0.4, 0, 0}));
    EXPECT_FALSE(operation.CheckMove(down, {0.6, 0, 0}));
    CollOperation copy(operation);
    EXPECT_TRUE(copy.CheckMove(down, {0.4, 0, 0}));
    CollOperation withoutTool(qxMetric, operation.GetMesh(), AllParts(), 0.01);
    EXPECT_THROW(withoutTool.CheckMove(down, {}), misc::qxException);
}

TEST_F(Operation, AgreesWithDensePlacements) {
    int colliding = 0, free = 0;
    for (int i = 0; i < 60; ++i) {
        auto operation = MakeOperation(MakeMesh(i % 2 ? 60 : 6, 60, i % 2 ? 5 : 40), i % 7 ? 0.01 : 0);
        const Point axis = RandomPoint(1).GetNormalized(), start = RandomPoint(60);
        const qxCollFramePair move(start, start + RandomPoint(i % 5 ? 30 : 0), axis,
                                   (axis + RandomPoint(i % 3 ? 0.5 : 0)).GetNormalized(), {1, 0, 0},
                                   {1, 0, 0});
        qxToolManager tools(0.01, operation.GetMesh());
        tools.SetToolInfo(mill, AllParts(), qxMetric, false);
        const std::uint32_t surely = SampleMove(tools.GetTool({0.05, 0, 0}), *operation.GetMesh(), move),
                            perhaps = SampleMove(tools.GetTool({0, 0.1, 0.1}), *operation.GetMesh(), move),
                            found = operation.GetCollidingPartsMove(move, {});
        ASSERT_EQ(found & surely, surely) << i;
        ASSERT_EQ(found & ~perhaps, 0u) << i;
        EXPECT_EQ(operation.CheckMove(move, {}), found != 0);
        ++(found ? colliding : free);
    }
    EXPECT_GT(colliding, 15);
    EXPECT_GT(free, 5);
}
