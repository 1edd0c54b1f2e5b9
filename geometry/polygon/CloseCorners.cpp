/*
 * Tells whether any corner of some closed rings comes within a distance of a side that does not
 * start or end there, be it on its own ring or another. The rings are cut into runs of up to eight
 * sides, whose boxes form a tree. Each run then searches the tree with its own box widened by the
 * distance, and the first hit settles the answer.
 */
#include "geometry/polygon/CloseCorners.h"

#include "geometry/contour/qxBoundingBoxesTree.h"
#include "geometry/contour/qxMinSquaredDistance.h"

namespace cadcam {
namespace {

using Point = qxTPoint2d<double>;
using Box = qx2dBoundingBox<double>;

// Some sides that follow each other, as what lies near to one of them is mostly near to the others.
struct Run {
    const qxClosedRing* ring;
    std::size_t first, end; // the sides, by their start
    Box box;

    const Box& GetBoundingBox() const { return box; }
};
template<class T> using Pointer = const T*;
using Tree = qxBoundingBoxesTree<Run, Pointer, qxBBoxTreeConstContainer>;

std::vector<Run> GetRuns(const std::vector<qxClosedRing*>& rings) {
    constexpr std::size_t length = 8;
    std::vector<Run> runs;
    for (const qxClosedRing* ring : rings)
        for (std::size_t first = 0; first + 1 < ring->size(); first += length) {
            // A ring repeats its first point at the end, so 21 points make 20 sides and the runs 0
            // to 8, 8 to 16 and 16 to 20.
            Run& run = runs.emplace_back(ring, first, std::min(first + length, ring->size() - 1));
            // The point at the end index belongs in the box too, as the last side ends there.
            for (std::size_t i = run.first; i <= run.end; ++i) run.box.Add((*ring)[i]);
        }
    return runs;
}

class CloseCorners : public Tree::qxBoundingBoxTreeTraverserFunctor {
public:
    CloseCorners(const Run& run, double distance) : mRun(run), mDistance(distance), mBox(run.box) {
        mBox.Inflate(distance);
    }
    const Box& GetBox() const override { return mBox; }
    bool IsDone() const override { return mIsFound; }
    void Process(const Run& other) override {
        for (std::size_t side = other.first; side < other.end && !mIsFound; ++side) {
            const Point &start = (*other.ring)[side], &end = (*other.ring)[side + 1];
            if (Box::IsOverlapping(mBox, Box(start, end), 0)) mIsFound = IsNearCorner(other, side);
        }
    }

private:
    bool IsNearCorner(const Run& other, std::size_t side) const {
        const Point &start = (*other.ring)[side], &end = (*other.ring)[side + 1];
        for (std::size_t corner = mRun.first; corner < mRun.end; ++corner) {
            // The remainder leads the last side back to corner 0: with 20 sides, side 19 ends at
            // 20 % 20 = 0. Only the two ends of a side are exempt, so a side shorter than the
            // distance can bring its start close to the next side.
            const bool isOwn = mRun.ring == other.ring &&
                               (corner == side || corner == (side + 1) % (other.ring->size() - 1));
            double place;
            Point closest;
            if (!isOwn && qxMinSquaredDistance::SquaredDistancePointToSegment(
                              (*mRun.ring)[corner], start, end, place, closest) <= mDistance * mDistance)
                return true;
        }
        return false;
    }

    const Run& mRun;
    double mDistance;
    Box mBox;
    bool mIsFound = false;
};

} // namespace

bool DoCornersComeClose(const std::vector<qxClosedRing*>& rings, double distance) {
    const std::vector<Run> runs = GetRuns(rings);
    Tree::Elements elements;
    // The tree holds pointers into the runs, so these must neither move nor go away while it is
    // searched.
    for (const Run& run : runs) elements.push_back(&run);
    const Tree tree(elements);
    return std::any_of(runs.begin(), runs.end(), [&tree, distance](const Run& run) {
        CloseCorners search(run, distance);
        tree.Traverse(Tree::Root, search);
        return search.IsDone();
    });
}

} // namespace cadcam
