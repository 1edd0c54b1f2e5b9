#include "geometry/joining/SeparateTouchingPoints.h"

#include "geometry/contour/LinesIntersection.h"

#include <algorithm>
#include <map>
#include <tuple>

namespace cadcam {
namespace {

using Plan = qxTPoint2d<double>;
constexpr double Eps = qxTraits<double>::Eps;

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

    explicit Separator(Rings& rings) : mRings(rings) {}

    bool Separate(double distance) {
        std::map<Key, std::vector<Place>> equalPoints;
        for (std::size_t ring = 0; ring < mRings.size(); ++ring)
            for (std::size_t i = 0; i < mRings[ring].size(); ++i)
                equalPoints[GetKey(mRings[ring][i])].push_back({ring, i});
        for (const auto& [key, places] : equalPoints)
            for (std::size_t i = 0; i < places.size(); ++i)
                for (std::size_t k = i + 1; k < places.size(); ++k)
                    if (At(places[i]) == At(places[k]) && !SeparatePair(places[i], places[k], distance))
                        return false;
        return true;
    }

private:
    using Key = std::tuple<double, double, double>;
    struct Place {
        std::size_t ring, index;
    };

    static Key GetKey(const Point& point) {
        if constexpr (requires { point.z; })
            return {point.x, point.y, point.z};
        else
            return {point.x, point.y, 0};
    }
    Point& At(const Place& place) { return mRings[place.ring][place.index]; }

    bool SeparatePair(const Place& first, const Place& second, double distance) {
        // Where several outlines meet, other sides may fill both angles: then the way out is the outer side.
        for (const double start : {distance, -distance})
            for (double step = start; std::abs(step) > Eps; step /= 2) {
                const bool firstMoved = TryShiftPoint(first, step), secondMoved = TryShiftPoint(second, step);
                if (firstMoved || secondMoved) return true;
            }
        return false;
    }

    bool TryShiftPoint(const Place& place, double distance) {
        return ShiftPoint(place, distance, 1, 1) || ShiftPoint(place, distance, 2, 1) ||
               ShiftPoint(place, distance, 1, 2);
    }

    // With equal weights the point moves along the bisector.
    bool ShiftPoint(const Place& place, double distance, double previousWeight, double nextWeight) {
        const qxRing<Point>& ring = mRings[place.ring];
        const std::size_t count = ring.size();
        const Point previous = ring[(place.index + count - 1) % count],
                    next = ring[(place.index + 1) % count], before = At(place);
        const Point back = (previous - before).GetNormalized(), ahead = (next - before).GetNormalized();
        constexpr double straight = 1e-16;
        Point direction = previousWeight * back + nextWeight * ahead;
        if ((back + ahead).Length2() <= straight) {
            direction = Point();
            direction.x = ahead.y;
            direction.y = -ahead.x;
        }
        const Point moved = before + distance * direction.GetNormalized();
        // It must neither leave what surrounds it nor take the place of another corner.
        const auto isBarred = [&](const qxRing<Point>& other) {
            return DoesCross(before, moved, other) ||
                   std::find(other.begin(), other.end(), moved) != other.end();
        };
        if (std::any_of(mRings.begin(), mRings.end(), isBarred)) return false;
        At(place) = moved;
        const auto isCrossed = [&](const qxRing<Point>& other) {
            return DoesCross(previous, moved, other) || DoesCross(moved, next, other);
        };
        if (std::none_of(mRings.begin(), mRings.end(), isCrossed)) return true;
        At(place) = before;
        return false;
    }

    static bool DoesCross(const Point& start, const Point& end, const qxRing<Point>& ring) {
        for (std::size_t i = 0; i < ring.size(); ++i)
            if (DoSegmentsCross(start, end, ring[i], ring[(i + 1) % ring.size()])) return true;
        return false;
    }

    Rings& mRings;
};

} // namespace

template<class Point> bool SeparateTouchingPoints(std::vector<qxRing<Point>>& rings, double distance) {
    return distance == 0 || Separator<Point>(rings).Separate(distance);
}

template bool SeparateTouchingPoints(std::vector<qxRing<qxTPoint2d<double>>>&, double);
template bool SeparateTouchingPoints(std::vector<qxRing<qxTPoint3d<double>>>&, double);

} // namespace cadcam
