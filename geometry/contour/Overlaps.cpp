/*
 * Tests whether points, lines, boxes, triangles and polygons touch, cross or cover one another.
 * The polygon tests go from cheap to expensive: the bounding boxes, then whether a start point
 * lies inside the other side, and last the crossings of the outlines. A box becomes a closed
 * rectangle to be tested against a polygon, while for a line the outcodes of its ends choose which
 * edges of the box are tested.
 */
#include "geometry/contour/Overlaps.h"

#include "geometry/contour/PointLocation.h"
#include "geometry/contour/PolyLineIntersections.h"
#include "geometry/contour/SignedArea.h"
#include "geometry/contour/qxMinSquaredDistance.h"

namespace cadcam {
namespace {

template<class T, class Region> bool IsInside(const qxTPoint2d<T>& p, const Region& region, T tolerance) {
    return GetPointLocation(p, region, tolerance) == qxInside;
}

} // namespace

template<class T>
bool IsAxisParallelSegmentCrossing(const qxTPoint2d<T>& edgeStart, const qxTPoint2d<T>& edgeEnd,
                                   const qxTPoint2d<T>& start, const qxTPoint2d<T>& end) {
    const auto areEqual = [](T a, T b) { return std::abs(a - b) <= qxTraits<T>::Eps; };
    const bool isVertical = areEqual(edgeStart.x, edgeEnd.x), isHorizontal = areEqual(edgeStart.y, edgeEnd.y);
    // A segment parallel to the edge counts as not crossing, even when it lies on it. This also
    // keeps the divisors below from being 0.
    if ((isVertical && areEqual(start.x, end.x)) || (isHorizontal && areEqual(start.y, end.y))) return false;
    // The greater end is left out: an edge from 0 to 2 is met at 0 but not at 2.
    const auto isWithin = [](T value, T a, T b) { return std::min(a, b) <= value && value < std::max(a, b); };
    qxTPoint2d<T> crossing;
    if (isVertical) {
        // The height of the segment's line at the edge's x: from (0, 0) to (4, 2), x = 2 gives (2
        // * 2 - 0 + 0) / 4 = 1.
        const T x = edgeStart.x,
                y = ((end.y - start.y) * x - end.y * start.x + start.y * end.x) / (end.x - start.x);
        if (!isWithin(y, edgeStart.y, edgeEnd.y)) return false;
        crossing = {x, y};
    } else if (isHorizontal) {
        const T y = edgeStart.y,
                x = ((end.x - start.x) * y - start.y * end.x + end.y * start.x) / (end.y - start.y);
        if (!isWithin(x, edgeStart.x, edgeEnd.x)) return false;
        crossing = {x, y};
    } else {
        throw misc::qxException(0, "Segment must be vertical or horizontal");
    }
    // The crossing lies on the line through the segment: on its side of the start, and not beyond its end.
    return Dot(crossing - start, end - start) >= 0 &&
           SquaredDistance(crossing, start) <= SquaredDistance(end, start);
}

template<class T>
bool IsPointInTriangle(const qxTPoint2d<T>& p, const qxTPoint2d<T>& a, const qxTPoint2d<T>& b,
                       const qxTPoint2d<T>& c) {
    // Each sign tells on which side of an edge the point lies, and 0 that it is on the edge's
    // line.
    const int sides[] = {GetSign(Cross(b - a, p - a)), GetSign(Cross(c - b, p - b)),
                         GetSign(Cross(a - c, p - c))};
    const auto [lowest, highest] = std::minmax_element(std::begin(sides), std::end(sides));
    // The point is inside when no two signs oppose each other, whichever way round the triangle
    // runs: 1, 0, 1 is inside and 1, -1, 1 is not.
    return *lowest >= 0 || *highest <= 0;
}

template<class T>
bool IsPointNearTriangle(const qxTPoint2d<T>& p, T distance, const qxTPoint2d<T>& a, const qxTPoint2d<T>& b,
                         const qxTPoint2d<T>& c) {
    // Squares are compared, which saves the root but needs a distance that is not negative.
    const auto isNear = [&](const qxTPoint2d<T>& start, const qxTPoint2d<T>& end) {
        return qxMinSquaredDistance::SquaredDistancePointToSegment(p, start, end) <= distance * distance;
    };
    return IsPointInTriangle(p, a, b, c) || isNear(a, b) || isNear(b, c) || isNear(c, a);
}

template<class T> bool IsPointNearBox(const qxTPoint2d<T>& p, T distance, const qx2dBoundingBox<T>& box) {
    const bool isFlatHere =
                   p.x >= box.max.x && p.x <= box.min.x, // the box has no width, and p is on its line
        isLowHere = p.y >= box.max.y && p.y <= box.min.y;
    if (isFlatHere && isLowHere) return true;
    if (isFlatHere) return p.y < box.max.y ? p.y + distance >= box.min.y : box.max.y >= p.y - distance;
    if (isLowHere) return p.x < box.max.x ? p.x + distance >= box.min.x : box.max.x >= p.x - distance;
    const qxTPoint2d<T> corner(p.x >= box.max.x ? box.max.x : box.min.x,
                               p.y >= box.max.y ? box.max.y : box.min.y);
    return SquaredDistance(p, corner) <= distance * distance;
}

template<class T> bool AreSegmentsCollinearOverlapping(const qx2dLine<T>& first, const qx2dLine<T>& second) {
    const qxTPoint2d<T> a = first.GetStartPoint(), u = first.GetEndPoint() - a, c = second.GetStartPoint(),
                        e = second.GetEndPoint();
    // Both ends of the second segment must lie on the line through the first. The comparison has
    // no tolerance, so the slightest deviation counts as apart.
    if (Cross(e - c, u) != 0 || Cross(c - a, u) != 0) return false;
    // These are positions along the first segment times its squared length, which saves a
    // division. Segments from 0 to 4 and from 4 to 6 give 16 and 24 against a length of 16: 16 >
    // 16 fails, so touching ends are no overlap.
    const T t0 = Dot(c - a, u), t1 = Dot(e - a, u);
    return std::min(u.Length2(), std::max(t0, t1)) > std::max(T(0), std::min(t0, t1));
}

template<class T> bool IsOverlapping(const qx2dBoundingBox<T>& box, const qx2dLine<T>& line) {
    const qxTPoint2d<T> start = line.GetStartPoint(), end = line.GetEndPoint();
    const int startCode = GetOutCode(start, box), endCode = GetOutCode(end, box);
    if (startCode == 0 && endCode == 0) return true;
    // A common bit puts both ends beyond the same side of the box, where the line can't reach it.
    if (startCode & endCode) return false;
    const qxTPoint2d<T> topLeft(box.min.x, box.max.y), bottomRight(box.max.x, box.min.y);
    // The codes have to match the bits of GetOutCode: 1 goes with the edge at min.y, 4 with max.y,
    // 8 with max.x and 2 with min.x.
    const struct {
        int code;
        const qxTPoint2d<T>&start, &end;
    } edges[] = {
        {1, box.min, bottomRight}, {4, topLeft, box.max}, {8, bottomRight, box.max}, {2, box.min, topLeft}};
    // Only edges whose side one of the ends lies beyond are tested.
    return std::any_of(std::begin(edges), std::end(edges), [&](const auto& edge) {
        return ((startCode | endCode) & edge.code) &&
               IsAxisParallelSegmentCrossing(edge.start, edge.end, start, end);
    });
}

template<class T> bool IsOverlapping(const qx2dBoundingBox<T>& box, const qx2dPolyLine<T>& polygon) {
    if (!box.IsInitialized()) return false; // its corners would span the whole plane
    const qx2dPolyLine<T> rectangle(
        {box.min, {box.max.x, box.min.y}, box.max, {box.min.x, box.max.y}, box.min});
    return IsOverlapping(rectangle, polygon);
}

template<class T> bool IsOverlapping(const qx2dPolyLine<T>& a, const qx2dPolyLine<T>& b) {
    constexpr T eps = qxTraits<T>::Eps;
    // This comes first because an empty polygon has no start point for the tests below.
    if (a.GetPoints().empty() || b.GetPoints().empty() ||
        !qx2dBoundingBox<T>::IsOverlapping(a.GetBoundingBox(), b.GetBoundingBox(), 0))
        return false;
    // A polygon that lies wholly inside the other crosses no outline, but then its start point is
    // inside as well. Both directions are needed, as either one may be the inner one.
    return IsInside(a.GetStartPoint(), b, eps) || IsInside(b.GetStartPoint(), a, eps) ||
           DoPolyLinesIntersect(a, b);
}

template<class T>
bool IsOverlapping(const std::vector<qx2dPolyLine<T>>& a, const std::vector<qx2dPolyLine<T>>& b) {
    if (!qx2dBoundingBox<T>::IsOverlapping(GetPolyLinesBoundingBox(a), GetPolyLinesBoundingBox(b), 0))
        return false;
    // Each start point is located against the whole other list at once, and without the tolerance
    // that single polygons get.
    const auto startsInside = [](const auto& polyLines, const auto& region) {
        return std::any_of(polyLines.begin(), polyLines.end(), [&region](const qx2dPolyLine<T>& polyLine) {
            return !polyLine.GetPoints().empty() && IsInside(polyLine.GetStartPoint(), region, T(0));
        });
    };
    if (startsInside(a, b) || startsInside(b, a)) return true;
    // Each pair is tested until one meets, so the time grows with the product of both counts.
    for (const auto& first : a)
        for (const auto& second : b)
            if (DoPolyLinesIntersect(first, second)) return true;
    return false;
}

QX_OVERLAPS(, float)
QX_OVERLAPS(, double)

} // namespace cadcam
