#pragma once
#include "geometry/contour/LineArcIntersections.h"

namespace cadcam {

// Where two elements meet: lines, arcs and contours of them. Parameters run along the whole contour, and a
// crossing at one of its joints may be reported twice. Other elements throw.
template<class T>
std::vector<qx2dIntersectionRecord<T>> CalculateIntersections(const qx2dGeometry<T>& first,
                                                              const qx2dGeometry<T>& second);
// In the order of the second contour.
template<class T>
std::vector<qx2dIntersectionRecord<T>> CalculateIntersections(const qx2dContour<T>& first,
                                                              const qx2dContour<T>& second);

#define QX_INTERSECTIONS(PREFIX, T)                                                                          \
    PREFIX template std::vector<qx2dIntersectionRecord<T>> CalculateIntersections(const qx2dGeometry<T>&,    \
                                                                                  const qx2dGeometry<T>&);   \
    PREFIX template std::vector<qx2dIntersectionRecord<T>> CalculateIntersections(const qx2dContour<T>&,     \
                                                                                  const qx2dContour<T>&);
QX_INTERSECTIONS(extern, float)
QX_INTERSECTIONS(extern, double)

} // namespace cadcam
