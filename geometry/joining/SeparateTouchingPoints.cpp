/*
 * Pulls apart corners of closed rings that have exactly the same coordinates. Corners are first
 * grouped by coordinates, then a bounding box tree over the ring sides is built once, and passes
 * over the groups try to shift the points of each pair that still coincides. A shift is written
 * straight into the caller's rings and taken back when a moved side meets another one. The tree is
 * not rebuilt after a shift, so its boxes are widened beforehand by the largest move. When the
 * result is false, the shifts that did succeed stay in the rings.
 */
#include "geometry/joining/SeparateTouchingPoints.h"

#include "geometry/contour/LinesIntersection.h"
#include "geometry/contour/qxBoundingBoxesTree.h"
#include "geometry/contour/qxMinSquaredDistance.h"

#include <algorithm>
#include <map>
#include <tuple>

namespace cadcam {
namespace {

using Plan = qxTPoint2d<double>;
constexpr double Eps = qxTraits<double>::Eps;

// Only a crossing inside both segments counts, seen in plan. Common ends and a corner that rests
// on the other segment don't, as a parameter there is 0 or 1. The diagonals of a square meet at
// 0.5 and 0.5, so they cross.
template<class Point> bool DoSegmentsCross(const Point& a, const Point& b, const Point& c, const Point& d) {
    const Plan a2(a.x, a.y), b2(b.x, b.y), c2(c.x, c.y), d2(d.x, d.y);
    if (std::max(a.x, b.x) < std::min(c.x, d.x) || std::max(c.x, d.x) < std::min(a.x, b.x) ||
        std::max(a.y, b.y) < std::min(c.y, d.y) || std::max(c.y, d.y) < std::min(a.y, b.y))
        return false;
    double onFirst, onSecond;
    const auto isInner = [](double parameter) { return parameter > Eps && parameter < 1 - Eps; };
    return CalcLinesIntersectionParameters<double>({a2, b2}, {c2, d2}, onFirst, onSecond) &&
           isInner(onFirst) && isInner(onSecond);
}

template<class Point> class Separator {
public:
    using Rings = std::vector<qxRing<Point>>;

    Separator(Rings& rings, double distance, double smallestStep)
        : mRings(rings), mDistance(distance), mSmallestStep(smallestStep),
          mClearance(std::max(smallestStep, Rounding)) {}

    bool Separate() {
        std::map<Key, std::vector<Place>> equalPoints;
        for (std::size_t ring = 0; ring < mRings.size(); ++ring)
            for (std::size_t i = 0; i < mRings[ring].size(); ++i)
                equalPoints[GetKey(mRings[ring][i])].push_back({ring, i});
        std::erase_if(equalPoints, [](const auto& entry) { return entry.second.size() < 2; });
        if (equalPoints.empty()) return true;

        BuildTree();
        bool isStuck, hasMoved;
        // Repeats only while a pass both failed somewhere and moved something; after a pass
        // without a move the same obstacles would be found again. Pairs are compared anew each
        // time, since an earlier shift in the same group may have parted them already.
        do {
            isStuck = hasMoved = false;
            for (const auto& [key, places] : equalPoints)
                for (std::size_t i = 0; i < places.size(); ++i)
                    for (std::size_t k = i + 1; k < places.size(); ++k)
                        if (At(places[i]) == At(places[k]))
                            (SeparatePair(places[i], places[k]) ? hasMoved : isStuck) = true;
        } while (isStuck && hasMoved); // what has moved leaves room for others
        return !isStuck;
    }

private:
    // Of corners that are meant to lie on a side, far from the origin.
    static constexpr double Rounding = 1e-10;

    using Key = std::tuple<double, double, double>;
    using Box = qx2dBoundingBox<double>;
    struct Place {
        std::size_t ring, index;
    };
    // From the place to the next one. The box has room for the moves of both, as no point moves twice.
    struct Side {
        Place place;
        Box box;
        const Box& GetBoundingBox() const { return box; }
    };
    template<class T> using Pointer = const T*;
    using Tree = qxBoundingBoxesTree<Side, Pointer, qxBBoxTreeConstContainer>;

    // The height counts here, so points of space one above the other are not equal, though the
    // tests for crossings look at the plan.
    static Key GetKey(const Point& point) {
        if constexpr (requires { point.z; })
            return {point.x, point.y, point.z};
        else
            return {point.x, point.y, 0};
    }
    static Plan GetPlan(const Point& point) { return {point.x, point.y}; }
    Point& At(const Place& place) { return mRings[place.ring][place.index]; }
    Point& After(const Place& place) {
        qxRing<Point>& ring = mRings[place.ring];
        return ring[(place.index + 1) % ring.size()];
    }
    Point& Before(const Place& place) {
        qxRing<Point>& ring = mRings[place.ring];
        return ring[(place.index + ring.size() - 1) % ring.size()];
    }

    void BuildTree() {
        for (std::size_t ring = 0; ring < mRings.size(); ++ring)
            for (std::size_t i = 0; i < mRings[ring].size(); ++i) {
                const Place place{ring, i};
                Side& side = mSides.emplace_back(place, Box(GetPlan(At(place)), GetPlan(After(place))));
                side.box.Inflate(std::abs(mDistance) + mClearance);
            }
        // Pointers into mSides are taken only now that it is complete, since a growing vector
        // would move its elements and leave the tree with dangling pointers. For the same reason
        // mSides must not change afterwards.
        typename Tree::Elements elements;
        for (const Side& side : mSides) elements.push_back(&side);
        mTree = Tree(std::move(elements));
    }

    // Those that a move of the point can bring its two sides to.
    std::vector<Place> FindSidesNear(const Place& place) {
        struct Search : Tree::qxBoundingBoxTreeTraverserFunctor {
            const Box& GetBox() const override { return box; }
            void Process(const Side& side) override { found.push_back(side.place); }
            Box box;
            std::vector<Place> found;
        } search;
        for (const Point& point : {Before(place), At(place), After(place)}) search.box.Add(GetPlan(point));
        search.box.Inflate(std::abs(mDistance));
        mTree.Traverse(Tree::Root, search);
        return search.found;
    }

    bool SeparatePair(const Place& first, const Place& second) {
        // Both lists are found before either point moves. The margins of the boxes make them cover
        // the sides in reach for all steps tried below.
        const std::vector<Place> nearFirst = FindSidesNear(first), nearSecond = FindSidesNear(second);
        // Where several outlines meet, other sides may fill both angles: then the way out is the outer side.
        for (const double start : {mDistance, -mDistance})
            for (double step = start; std::abs(step) > mSmallestStep; step /= 2) {
                // Both points are tried at each length, and one move is enough to part them. With
                // a distance of 1 and a smallest step of 0.3 the steps are 1 and 0.5, then -1 and
                // -0.5; 0.25 is no longer tried.
                const bool firstMoved = TryShiftPoint(first, nearFirst, step),
                           secondMoved = TryShiftPoint(second, nearSecond, step);
                if (firstMoved || secondMoved) return true;
            }
        return false;
    }

    // When the way along the bisector is blocked, directions tilted towards the previous and then
    // towards the next corner are tried at the same length.
    bool TryShiftPoint(const Place& place, const std::vector<Place>& sidesNear, double distance) {
        return ShiftPoint(place, sidesNear, distance, 1, 1) || ShiftPoint(place, sidesNear, distance, 2, 1) ||
               ShiftPoint(place, sidesNear, distance, 1, 2);
    }

    // With equal weights the point moves along the bisector.
    bool ShiftPoint(const Place& place, const std::vector<Place>& sidesNear, double distance,
                    double previousWeight, double nextWeight) {
        const Point previous = Before(place), next = After(place), before = At(place);
        const Point back = (previous - before).GetNormalized(), ahead = (next - before).GetNormalized();
        constexpr double straight = 1e-16;
        Point direction = previousWeight * back + nextWeight * ahead;
        // On a straight run the two unit vectors cancel out and leave no bisector, so the point
        // goes square to the side: heading along (1, 0) gives (0, -1), the right-hand side for a
        // positive distance. The weights have no effect there.
        if ((back + ahead).Length2() <= straight) {
            direction = Point();
            direction.x = ahead.y;
            direction.y = -ahead.x;
        }
        const Point moved = before + distance * direction.GetNormalized();
        // It must neither leave what surrounds it nor take the place of another corner.
        const auto isBarred = [&](const Place& side) {
            return At(side) == moved || DoSegmentsCross(before, moved, At(side), After(side));
        };
        if (std::any_of(sidesNear.begin(), sidesNear.end(), isBarred)) return false;
        // The point is written before the check because DoMeet reads the sides from the rings, and
        // those have to include the moved ones. A failed check puts the old point back.
        At(place) = moved;
        const auto isMet = [&](const Place& side) {
            return DoMeet(previous, moved, side) || DoMeet(next, moved, side);
        };
        if (std::none_of(sidesNear.begin(), sidesNear.end(), isMet)) return true;
        At(place) = before;
        return false;
    }

    // Whether the side that has moved crosses another one, or one's corner has come to lie on the other.
    // Corners that both share are separated in their own turn. Those beside the end that stays don't count,
    // as no move leads away from them.
    bool DoMeet(const Point& end, const Point& moved, const Place& side) {
        const Point &corner = At(side), &next = After(side);
        return DoSegmentsCross(end, moved, corner, next) ||
               (corner != moved && ((IsNear(corner, end, moved) && !IsNear(corner, end, end)) ||
                                    (next != moved && IsNear(moved, corner, next))));
    }
    bool IsNear(const Point& point, const Point& start, const Point& end) const {
        const auto isBeside = [this](double p, double a, double b) {
            return p < std::min(a, b) - mClearance || p > std::max(a, b) + mClearance;
        };
        if (isBeside(point.x, start.x, end.x) || isBeside(point.y, start.y, end.y)) return false;
        return qxMinSquaredDistance::SquaredDistancePointToSegment(GetPlan(point), GetPlan(start),
                                                                   GetPlan(end)) <= mClearance * mClearance;
    }

    Rings& mRings;
    double mDistance, mSmallestStep, mClearance;
    std::vector<Side> mSides;
    Tree mTree;
};

} // namespace

template<class Point>
bool SeparateTouchingPoints(std::vector<qxRing<Point>>& rings, double distance, double smallestStep) {
    // With a distance of 0 equal points are left as they are, and that counts as success. A
    // negative distance tries the side away from the angle first.
    return distance == 0 || Separator<Point>(rings, distance, smallestStep).Separate();
}

template bool SeparateTouchingPoints(std::vector<qxRing<qxTPoint2d<double>>>&, double, double);
template bool SeparateTouchingPoints(std::vector<qxRing<qxTPoint3d<double>>>&, double, double);

} // namespace cadcam
