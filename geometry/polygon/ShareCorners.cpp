#include "geometry/polygon/ShareCorners.h"

#include "geometry/contour/qxBoundingBoxesTree.h"
#include "geometry/contour/qxMinSquaredDistance.h"

#include <cmath>
#include <map>

namespace cadcam {
namespace {

using Point = qxTPoint2d<double>;
using Box = qx2dBoundingBox<double>;

struct Side {
    Point start, end;
    Box box;
    std::vector<std::pair<double, Point>> newCorners; // with their places along the side

    const Box& GetBoundingBox() const { return box; }
};
template<class T> using Pointer = T*;
using Tree = qxBoundingBoxesTree<Side, Pointer, qxBBoxTreeContainer>;

std::vector<Side> GetSides(const std::vector<qxClosedRing*>& rings) {
    std::vector<Side> sides;
    for (const qxClosedRing* ring : rings)
        for (std::size_t i = 1; i < ring->size(); ++i) {
            const Point &start = (*ring)[i - 1], &end = (*ring)[i];
            sides.push_back({start, end, Box(start, end), {}});
        }
    return sides;
}
Tree MakeTree(std::vector<Side>& sides) {
    std::vector<Side*> pointers;
    for (Side& side : sides) pointers.push_back(&side);
    return Tree(pointers);
}

// Calls the function for every side near a point.
template<class Function> class NearSides : public Tree::qxBoundingBoxTreeTraverserFunctor {
public:
    NearSides(const Point& point, double distance, Function function)
        : mBox(point, point), mFunction(function) {
        mBox.Inflate(distance);
    }
    const Box& GetBox() const override { return mBox; }
    void Process(Side& side) override { mFunction(side); }

private:
    Box mBox;
    Function mFunction;
};
template<class Function>
void ForSidesNear(const Tree& tree, const Point& point, double distance, Function function) {
    NearSides<Function> search(point, distance, function);
    tree.Traverse(Tree::Root, search);
}

void MoveToEarlierCorners(const std::vector<qxClosedRing*>& rings, double tolerance) {
    // In the order of a direction in which hardly any outline has its corners in rows.
    const Point direction(std::cos(1), std::sin(1));
    std::multimap<double, Point> settled;
    for (qxClosedRing* ring : rings) {
        for (std::size_t i = 0; i + 1 < ring->size(); ++i) {
            Point& corner = (*ring)[i];
            const double place = Dot(corner, direction);
            const Point* nearest = nullptr;
            double distance2 = tolerance * tolerance;
            const auto end = settled.upper_bound(place + tolerance);
            for (auto other = settled.lower_bound(place - tolerance); other != end; ++other) {
                if (SquaredDistance(other->second, corner) > distance2) continue;
                nearest = &other->second;
                distance2 = SquaredDistance(other->second, corner);
            }
            if (nearest)
                corner = *nearest;
            else
                settled.emplace_hint(end, place, corner);
        }
        if (!ring->empty()) ring->back() = ring->front();
    }
}

void InsertCorners(const std::vector<qxClosedRing*>& rings, double tolerance) {
    std::vector<Side> sides = GetSides(rings);
    const Tree tree = MakeTree(sides);
    const double tolerance2 = tolerance * tolerance;
    for (const qxClosedRing* ring : rings)
        for (std::size_t i = 1; i < ring->size(); ++i) {
            const Point& corner = (*ring)[i];
            ForSidesNear(tree, corner, tolerance, [&](Side& side) {
                double place;
                Point closest;
                if (SquaredDistance(side.start, corner) > tolerance2 &&
                    SquaredDistance(side.end, corner) > tolerance2 &&
                    qxMinSquaredDistance::SquaredDistancePointToSegment(corner, side.start, side.end, place,
                                                                        closest) <= tolerance2)
                    side.newCorners.push_back({place, corner});
            });
        }

    auto side = sides.begin();
    for (qxClosedRing* ring : rings) {
        qxClosedRing corners;
        for (std::size_t i = 1; i < ring->size(); ++i, ++side) {
            corners.push_back(side->start);
            std::stable_sort(side->newCorners.begin(), side->newCorners.end(),
                             [](const auto& a, const auto& b) { return a.first < b.first; });
            for (const auto& [place, corner] : side->newCorners) corners.push_back(corner);
        }
        if (!ring->empty()) corners.push_back(ring->back());
        *ring = std::move(corners);
    }
}

} // namespace

void ShareCorners(const std::vector<qxClosedRing*>& rings, double tolerance) {
    MoveToEarlierCorners(rings, tolerance);
    InsertCorners(rings, tolerance);
}

} // namespace cadcam
