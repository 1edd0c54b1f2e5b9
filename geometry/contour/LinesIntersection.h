#pragma once
#include "geometry/core/qx2dGeometry.h"

// Where the infinite lines through two segments meet.
namespace cadcam {

// 0 is the start of a segment and 1 its end. Lines that lie on each other give 0 and 0; parallel ones that
// are apart give false and leave the parameters alone.
template<class T>
bool CalcLinesIntersectionParameters(const qx2dLine<T>& first, const qx2dLine<T>& second, T& onFirst,
                                     T& onSecond);
// For lines whose determinant has lost its digits.
template<class T>
bool CalcNearParallelLinesIntersectionParameters(const qx2dLine<T>& first, const qx2dLine<T>& second,
                                                 T& onFirst, T& onSecond);

template<class T>
bool CalcLinesIntersectionPoint(const qx2dLine<T>& first, const qx2dLine<T>& second, qxTPoint2d<T>& point,
                                T& onFirst, T& onSecond) {
    if (!CalcLinesIntersectionParameters(first, second, onFirst, onSecond)) return false;
    point = first.GetStartPoint() + onFirst * (first.GetEndPoint() - first.GetStartPoint());
    return true;
}
template<class T>
bool CalcLinesIntersectionPoint(const qx2dLine<T>& first, const qx2dLine<T>& second, qxTPoint2d<T>& point) {
    T onFirst, onSecond;
    return CalcLinesIntersectionPoint(first, second, point, onFirst, onSecond);
}

#define QX_LINES_INTERSECTION(PREFIX, T)                                                                     \
    PREFIX template bool CalcLinesIntersectionParameters(const qx2dLine<T>&, const qx2dLine<T>&, T&, T&);    \
    PREFIX template bool CalcNearParallelLinesIntersectionParameters(const qx2dLine<T>&, const qx2dLine<T>&, \
                                                                     T&, T&);
QX_LINES_INTERSECTION(extern, float)
QX_LINES_INTERSECTION(extern, double)

} // namespace cadcam
