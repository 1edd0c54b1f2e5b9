/*
 * Finds the smallest squared distance for pairs that include an arc or a polyline by reducing them
 * to simpler pairs. A polyline against a line or an arc is split up by ToSegments, which hands
 * each segment to a distance function for two simple elements and keeps the smallest result. Two
 * polylines of the plane are compared by their vertices first and searched for crossings after
 * that, while those of space are compared segment by segment. No state is kept between calls.
 */
#include "geometry/contour/DistancesOfElements.h"

#include "geometry/contour/IntersectionQueries.h"
#include "geometry/contour/qxGeometryEvaluator.h"

#include <algorithm>

namespace cadcam {
namespace {

// The smallest distance of an element from the segments of a polyline, or from its only point.
template<class Element, class P, class Distance>
auto ToSegments(const Element& element, const P& polyLine, Distance toLine) {
    using T = qxScalarOf<P>;
    const auto& points = polyLine.GetPoints();
    // Fewer than two points need their own way out, as the loop below runs over pairs of
    // neighbours and would leave the result at Huge.
    if (points.empty())
        return qxMinSquaredDistance::CalculateToGeometry(element.GetStartPoint(), polyLine); // throws
    if (points.size() == 1) return qxMinSquaredDistance::CalculateToGeometry(points.front(), element);
    T smallest = qxTraits<T>::Huge;
    for (std::size_t i = 1; i < points.size(); ++i)
        smallest = std::min(smallest, toLine(element, {points[i - 1], points[i]}));
    return smallest;
}

} // namespace

template<class T> T SquaredDistanceLineToArc(const qx2dLine<T>& line, const qx2dArc<T>& arc) {
    constexpr T eps = qxTraits<T>::Eps;
    // Crossing has to be ruled out first: the candidates below start from the ends and one foot
    // point, and they can all be above 0 while line and arc cross.
    if (DoGeometriesIntersect<T>(line, arc)) return 0;
    const auto distance2 = [](const qxTPoint2d<T>& point, const auto& element) {
        return qxMinSquaredDistance::CalculateToGeometry(point, element);
    };
    T smallest = std::min({distance2(line.GetEndPoint(), arc), distance2(line.GetStartPoint(), arc),
                           distance2(arc.GetEndPoint(), line), distance2(arc.GetStartPoint(), line)});
    // Apart from the ends, a line and an arc that don't cross can only be nearest along the
    // perpendicular from the centre to the line. For a line from (0, 0) to (10, 0) and the lower
    // half of a circle around (5, 5) with radius 2, foot is 0.5, the point is (5, 0) and its
    // squared distance is 9, while the ends give 25 or more.
    const T foot = qxGeometryEvaluator::GetProjectionPointParameter(line, arc.GetCenter());
    if (foot >= -eps && foot <= 1 + eps)
        smallest = std::min(smallest, distance2(qxGeometryEvaluator::GetPointFromParameter(line, foot), arc));
    return smallest;
}

template<class T> T SquaredDistanceLineToPolyline(const qx2dLine<T>& line, const qx2dPolyLine<T>& polyLine) {
    return ToSegments(line, polyLine, [](const qx2dLine<T>& a, const qx2dLine<T>& b) {
        return SquaredDistanceLineToLine(a, b);
    });
}

template<class T> T SquaredDistanceArcToPolyline(const qx2dArc<T>& arc, const qx2dPolyLine<T>& polyLine) {
    return ToSegments(arc, polyLine, [](const qx2dArc<T>& a, const qx2dLine<T>& b) {
        return SquaredDistanceLineToArc(b, a);
    });
}

template<class T>
T CalculateToGeometry(const qx2dPolyLine<T>& first, const qx2dPolyLine<T>& second, qxTPoint2d<T>& onFirst,
                      qxTPoint2d<T>& onSecond) {
    const auto &p = first.GetPoints(), &q = second.GetPoints();
    if (p.empty() || q.empty())
        throw misc::qxException(0, "cadcam::qxMinSquaredDistance::CalculateToGeometry: Distance from empty "
                                   "object is undefined and impossible to calculate.");
    T smallest = qxTraits<T>::Huge;
    // Both calls share smallest, so the second one replaces the pair of points only where it finds
    // something nearer. Among equal distances the first one found stays.
    const auto measure = [&smallest](const auto& points, const auto& polyLine, auto& point, auto& closest) {
        for (const qxTPoint2d<T>& candidate : points) {
            T parameter;
            qxTPoint2d<T> nearest;
            const T distance2 =
                qxMinSquaredDistance::CalculateToGeometry(candidate, polyLine, parameter, nearest);
            if (!(distance2 < smallest)) continue;
            smallest = distance2;
            point = candidate;
            closest = nearest;
        }
    };
    measure(p, second, onFirst, onSecond);
    // The output points are swapped along with the polylines, so that onFirst still receives a
    // point of the first one.
    measure(q, first, onSecond, onFirst);
    // Vertices alone miss a crossing in mid-segment: (0, 0) to (4, 0) and (2, -1) to (2, 1) have
    // measured 1 so far, but they meet at parameter 0.5, the point (2, 0). A distance that is
    // already 0 can't get smaller, so the search through the pairs of segments is skipped.
    for (std::size_t i = 1; i < p.size() && smallest > 0; ++i)
        for (std::size_t k = 1; k < q.size(); ++k) {
            T parameter;
            if (!DoSegmentsIntersect(p[i - 1], p[i], q[k - 1], q[k], parameter)) continue;
            onFirst = onSecond = p[i - 1] + parameter * (p[i] - p[i - 1]);
            return 0;
        }
    return smallest;
}

template<class T>
T SquaredDistanceLineTo3dPolyline(const qx3dLine<T>& line, const qx3dPolyLine<T>& polyLine) {
    return ToSegments(line, polyLine, [](const qx3dLine<T>& a, const qx3dLine<T>& b) {
        return SquaredDistanceSegmentToSegment3d(a, b);
    });
}

template<class T>
T SquaredDistancePolylineToPolyline3d(const qx3dPolyLine<T>& first, const qx3dPolyLine<T>& second,
                                      qxTPoint3d<T>& onFirst, qxTPoint3d<T>& onSecond) {
    const auto &p = first.GetPoints(), &q = second.GetPoints();
    // A crossing needs no test of its own here, since the distance between two segments in space
    // also considers their interiors.
    T smallest = qxTraits<T>::Huge;
    for (std::size_t i = 1; i < p.size(); ++i)
        for (std::size_t k = 1; k < q.size(); ++k) {
            qxTPoint3d<T> a, b;
            const T distance2 =
                SquaredDistanceSegmentToSegment3d(qx3dLine<T>(p[i - 1], p[i]), {q[k - 1], q[k]}, a, b);
            if (!(distance2 < smallest)) continue;
            smallest = distance2;
            onFirst = a;
            onSecond = b;
        }
    return smallest;
}

// The empty prefix turns the macro of the header into explicit instantiations, which have to
// follow the template bodies above.
QX_DISTANCES_OF_ELEMENTS(, float)
QX_DISTANCES_OF_ELEMENTS(, double)

} // namespace cadcam
