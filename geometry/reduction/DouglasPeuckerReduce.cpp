/*
 * Thins out polylines: the ends stay, and between two kept points the farthest one is kept too if
 * it is too far from their segment. Both public functions let MarkKeptPoints mark the points first
 * and then copy the marked ones in order. DouglasPeuckerReduce calculates in the precision of its
 * input, keeps points at exactly the tolerance and settles the seam of a closed polyline before it
 * copies. DouglasPeuckerReduceRecursive calculates in double, drops points at exactly the
 * tolerance and looks at the seam afterwards.
 */
#include "geometry/reduction/DouglasPeuckerReduce.h"

#include "geometry/contour/qxMinSquaredDistance.h"

#include <algorithm>
#include <limits>

namespace cadcam {
namespace {

template<class T> using Points = std::vector<qxTPoint2d<T>>;
using KeepMarks = std::vector<bool>;

template<class T>
T DistancePointToSegment(const qxTPoint2d<T>& p, const qxTPoint2d<T>& a, const qxTPoint2d<T>& b) {
    return std::sqrt(qxMinSquaredDistance::SquaredDistancePointToSegment(p, a, b));
}

template<class T> struct Farthest {
    std::size_t index = 0;
    // Stays negative if there is no point between the two. Real distances start at 0, so even a
    // point on the segment is found.
    T distance = -1;
};
// Of the points between the two; the first of equally far ones.
template<class T>
Farthest<T> FindFarthestPoint(const Points<T>& points, std::size_t first, std::size_t last) {
    Farthest<T> farthest;
    for (std::size_t i = first + 1; i < last; ++i) {
        const T distance = DistancePointToSegment(points[i], points[first], points[last]);
        if (distance > farthest.distance) farthest = {i, distance};
    }
    return farthest;
}

// Both ends, and what lies too far from the segments between the points that are kept already.
template<class T, class IsTooFar> KeepMarks MarkKeptPoints(const Points<T>& points, IsTooFar isTooFar) {
    // Needs at least one point. For (0,0), (1,0.1), (2,3), (4,0) and a tolerance of 1, the third
    // is farthest with 3 and is kept. The second is then about 0.78 from the segment (0,0) to
    // (2,3) and goes.
    KeepMarks marks(points.size());
    marks.front() = marks.back() = true;
    // A list of open ranges takes the place of recursion, so long polylines don't use up the call
    // stack. Each split lies strictly inside its range, so the ranges shrink until nothing is left
    // between their ends.
    std::vector<std::pair<std::size_t, std::size_t>> ranges{{0, points.size() - 1}};
    while (!ranges.empty()) {
        const auto [first, last] = ranges.back();
        ranges.pop_back();
        const auto [index, distance] = FindFarthestPoint(points, first, last);
        if (distance < 0 || !isTooFar(distance)) continue;
        marks[index] = true;
        ranges.emplace_back(first, index);
        ranges.emplace_back(index, last);
    }
    return marks;
}

// Where a closed polyline starts, it may run straight on. The result then starts at the point before.
template<class T>
void DropClosedSeamPoint(const Points<T>& points, T tolerance, KeepMarks& marks, qx2dPolyLine<T>& result) {
    // Looks for the kept neighbours on both sides of the seam and tests everything between them
    // against their segment. A square that starts at (1,0) in the middle of its side has the
    // neighbours (2,0) and (0,0), and the seam lies on their segment.
    const std::size_t last = points.size() - 1;
    std::size_t next = 1, previous = last - 1;
    while (next < last && !marks[next]) ++next;
    while (previous > 0 && !marks[previous]) --previous;
    if (previous == 0) previous = last - 1;
    const auto isNear = [&](const qxTPoint2d<T>& point) {
        return DistancePointToSegment(point, points[next], points[previous]) < tolerance;
    };
    if (next == previous || !std::all_of(points.begin(), points.begin() + std::ptrdiff_t(next), isNear) ||
        !std::all_of(points.begin() + std::ptrdiff_t(previous), points.end(), isNear))
        return;
    // The seam is stored at both ends, so both marks go. The point before it keeps its mark and is
    // also put first, which closes the result again.
    marks.front() = marks.back() = false;
    result.AddPointIfDistinct(points[previous]);
}

// The allowed difference grows with the coordinates: about 2.2e-10 at a million, and never less
// than epsilon itself.
bool IsPairOfEqualPoints(const Points<double>& points) {
    const auto areEqual = [](double a, double b) {
        return a == b || std::abs(a - b) <= std::numeric_limits<double>::epsilon() *
                                                std::max({1.0, std::abs(a), std::abs(b)});
    };
    return points.size() == 2 && areEqual(points[0].x, points[1].x) && areEqual(points[0].y, points[1].y);
}

Points<double> DouglasPeuckerReducePoints(const Points<double>& points, double tolerance) {
    Points<double> kept(points);
    // With a negative tolerance all points stay.
    if (points.size() > 2 && tolerance >= 0) {
        const KeepMarks marks =
            MarkKeptPoints(points, [tolerance](double distance) { return distance > tolerance; });
        kept.clear();
        for (std::size_t i = 0; i < points.size(); ++i)
            if (marks[i]) kept.push_back(points[i]);
    }
    // A closed polyline that lies wholly within the tolerance of its start leaves just its two
    // equal ends, which become one point.
    if (IsPairOfEqualPoints(kept)) kept.pop_back();
    return kept;
}

} // namespace

template<class T> qx2dPolyLine<T> DouglasPeuckerReduce(const qx2dPolyLine<T>& polyLine, T tolerance) {
    const Points<T>& points = polyLine.GetPoints();
    if (points.size() < 3) return polyLine;
    KeepMarks marks = MarkKeptPoints(points, [tolerance](T distance) { return distance >= tolerance; });
    qx2dPolyLine<T> result;
    // Has to come before the copying, as it clears marks and adds the first point.
    if (polyLine.IsClosed()) DropClosedSeamPoint(points, tolerance, marks, result);
    for (std::size_t i = 0; i < points.size(); ++i)
        if (marks[i]) result.AddPointIfDistinct(points[i]);
    // A closed result of three points runs to one point and back, so a single segment is left of
    // it.
    if (result.GetPoints().size() == 3 && result.IsClosed()) result.GetPoints().pop_back();
    return result;
}

template<class T>
qx2dPolyLine<T> DouglasPeuckerReduceRecursive(const qx2dPolyLine<T>& polyLine, T tolerance) {
    Points<double> points;
    for (const qxTPoint2d<T>& point : polyLine.GetPoints()) points.emplace_back(point.x, point.y);
    qx2dPolyLine<T> result;
    for (const qxTPoint2d<double>& point : DouglasPeuckerReducePoints(points, tolerance))
        result.AddPointIfDistinct({T(point.x), T(point.y)});

    Points<T>& kept = result.GetPoints();
    if (kept.size() < 3 || !result.IsClosed()) return result;
    const qxTPoint2d<T> firstSegment = kept[1] - kept[0], lastSegment = kept.back() - *(kept.end() - 2);
    // Compares the two segments as vectors, with their lengths: (1,0) and (1,0) drop the seam,
    // whereas (3,0) and (1,0) keep it for a tolerance of 0.1, although both run the same way.
    if (SquaredDistance(firstSegment, lastSegment) <= tolerance * tolerance) {
        kept.erase(kept.begin());
        kept.pop_back();
        // Closes the polyline at its new start. The point is copied first, because adding to the
        // vector can move the element it comes from.
        result.AddPointIfDistinct(qxTPoint2d<T>(kept.front()));
    }
    return result;
}

#define QX_PRECISION(T)                                                                                      \
    template qx2dPolyLine<T> DouglasPeuckerReduce(const qx2dPolyLine<T>&, T);                                \
    template qx2dPolyLine<T> DouglasPeuckerReduceRecursive(const qx2dPolyLine<T>&, T);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam
