#pragma once
#include "geometry/contour/qxMinSquaredDistance.h"

#include <algorithm>

// Whether polylines of the plane or of space are within a distance of each other. But for the last two,
// points are measured against segments; a polyline of one point has none.
namespace cadcam {

template<class P>
bool IsPointWithinDistance(const qxPointOf<P>& point, const P& polyLine, qxScalarOf<P> distance) {
    const auto& points = polyLine.GetPoints();
    for (std::size_t i = 1; i < points.size() && distance >= 0; ++i)
        if (qxMinSquaredDistance::SquaredDistancePointToSegment(point, points[i - 1], points[i]) <=
            distance * distance)
            return true;
    return false;
}
template<class P>
bool IsPointWithinDistance(const qxPointOf<P>& point, const std::vector<P>& polyLines,
                           qxScalarOf<P> distance) {
    return std::any_of(polyLines.begin(), polyLines.end(),
                       [&](const P& polyLine) { return IsPointWithinDistance(point, polyLine, distance); });
}

// Every point of the first; the others may be one polyline or several.
template<class P, class Others>
bool ArePointsWithinDistance(const P& polyLine, const Others& others, qxScalarOf<P> distance) {
    const auto& points = polyLine.GetPoints();
    return std::all_of(points.begin(), points.end(), [&](const qxPointOf<P>& point) {
        return IsPointWithinDistance(point, others, distance);
    });
}
template<class P>
bool ArePointsWithinDistance(const std::vector<P>& polyLines, const std::vector<P>& others,
                             qxScalarOf<P> distance) {
    return std::all_of(polyLines.begin(), polyLines.end(), [&](const P& polyLine) {
        return ArePointsWithinDistance(polyLine, others, distance);
    });
}
template<class P, class T> bool AreEqualWithinDistance(const P& a, const P& b, T distance) {
    return ArePointsWithinDistance(a, b, distance) && ArePointsWithinDistance(b, a, distance);
}

// A point that is just as far as the distance may not count.
template<class T>
bool IsAnyPointWithinDistance(const qx2dPolyLine<T>& a, const qx2dPolyLine<T>& b, T distance);
template<class T> bool DoTouchWithinDistance(const qx2dPolyLine<T>& a, const qx2dPolyLine<T>& b, T distance);
template<class T> bool AreWithinDistance(const qx3dPolyLine<T>& a, const qx3dPolyLine<T>& b, T distance);

#define QX_POLYLINE_PROXIMITY(PREFIX, T)                                                                     \
    PREFIX template bool IsAnyPointWithinDistance(const qx2dPolyLine<T>&, const qx2dPolyLine<T>&, T);        \
    PREFIX template bool DoTouchWithinDistance(const qx2dPolyLine<T>&, const qx2dPolyLine<T>&, T);           \
    PREFIX template bool AreWithinDistance(const qx3dPolyLine<T>&, const qx3dPolyLine<T>&, T);
QX_POLYLINE_PROXIMITY(extern, float)
QX_POLYLINE_PROXIMITY(extern, double)

} // namespace cadcam
