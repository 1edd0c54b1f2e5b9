#pragma once
#include "geometry/contour/IntersectionRecord.h"
#include "geometry/core/qx2dGeometry.h"

namespace cadcam {

// Where lines and arcs meet. Lines that overlap give the ends of the overlap, a shared end point twice; arcs
// of one circle give nothing. A line that touches an arc may give the same point twice.
template<class T>
std::vector<qx2dIntersectionRecord<T>> CalculateIntersections(const qx2dLine<T>& first,
                                                              const qx2dLine<T>& second);
template<class T>
std::vector<qx2dIntersectionRecord<T>> CalculateIntersections(const qx2dLine<T>& first,
                                                              const qx2dArc<T>& second);
template<class T>
std::vector<qx2dIntersectionRecord<T>> CalculateIntersections(const qx2dArc<T>& first,
                                                              const qx2dArc<T>& second);

#define QX_LINE_ARC_INTERSECTIONS(PREFIX, T)                                                                 \
    PREFIX template std::vector<qx2dIntersectionRecord<T>> CalculateIntersections(const qx2dLine<T>&,        \
                                                                                  const qx2dLine<T>&);       \
    PREFIX template std::vector<qx2dIntersectionRecord<T>> CalculateIntersections(const qx2dLine<T>&,        \
                                                                                  const qx2dArc<T>&);        \
    PREFIX template std::vector<qx2dIntersectionRecord<T>> CalculateIntersections(const qx2dArc<T>&,         \
                                                                                  const qx2dArc<T>&);
QX_LINE_ARC_INTERSECTIONS(extern, float)
QX_LINE_ARC_INTERSECTIONS(extern, double)

} // namespace cadcam
