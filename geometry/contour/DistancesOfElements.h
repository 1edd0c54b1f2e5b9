/*
 * Declares squared distances between lines, arcs and polylines, so a caller compares them with a
 * squared limit or takes the root. Most bodies are in the source file and are compiled for float
 * and double, as listed by the macro at the end. The short overloads for two polylines are defined
 * here and pass on to those that also report the nearest points.
 */
#pragma once
#include "geometry/contour/DistancesOfLines.h"

// Smallest squared distances between two elements, 0 where they cross. An empty polyline throws.
namespace cadcam {

template<class T> T SquaredDistanceLineToArc(const qx2dLine<T>&, const qx2dArc<T>&);
template<class T> T SquaredDistanceLineToPolyline(const qx2dLine<T>&, const qx2dPolyLine<T>&);
template<class T> T SquaredDistanceArcToPolyline(const qx2dArc<T>&, const qx2dPolyLine<T>&);
// The nearest points are written in the order of the arguments, one on each polyline. Where two
// segments cross, both receive the same point.
template<class T>
T CalculateToGeometry(const qx2dPolyLine<T>& first, const qx2dPolyLine<T>& second, qxTPoint2d<T>& onFirst,
                      qxTPoint2d<T>& onSecond);
template<class T> T CalculateToGeometry(const qx2dPolyLine<T>& first, const qx2dPolyLine<T>& second) {
    qxTPoint2d<T> onFirst, onSecond;
    return CalculateToGeometry(first, second, onFirst, onSecond);
}
template<class T> T SquaredDistanceLineTo3dPolyline(const qx3dLine<T>&, const qx3dPolyLine<T>&);
// Endless, with nothing written, when one has no segment.
template<class T>
T SquaredDistancePolylineToPolyline3d(const qx3dPolyLine<T>& first, const qx3dPolyLine<T>& second,
                                      qxTPoint3d<T>& onFirst, qxTPoint3d<T>& onSecond);
template<class T>
T SquaredDistancePolylineToPolyline3d(const qx3dPolyLine<T>& first, const qx3dPolyLine<T>& second) {
    // These can stay unset when there is no segment, so just the distance is handed on.
    qxTPoint3d<T> onFirst, onSecond;
    return SquaredDistancePolylineToPolyline3d(first, second, onFirst, onSecond);
}

#define QX_DISTANCES_OF_ELEMENTS(PREFIX, T)                                                                  \
    PREFIX template T SquaredDistanceLineToArc(const qx2dLine<T>&, const qx2dArc<T>&);                       \
    PREFIX template T SquaredDistanceLineToPolyline(const qx2dLine<T>&, const qx2dPolyLine<T>&);             \
    PREFIX template T SquaredDistanceArcToPolyline(const qx2dArc<T>&, const qx2dPolyLine<T>&);               \
    PREFIX template T CalculateToGeometry(const qx2dPolyLine<T>&, const qx2dPolyLine<T>&, qxTPoint2d<T>&,    \
                                          qxTPoint2d<T>&);                                                   \
    PREFIX template T SquaredDistanceLineTo3dPolyline(const qx3dLine<T>&, const qx3dPolyLine<T>&);           \
    PREFIX template T SquaredDistancePolylineToPolyline3d(const qx3dPolyLine<T>&, const qx3dPolyLine<T>&,    \
                                                          qxTPoint3d<T>&, qxTPoint3d<T>&);
// With extern, files that include this don't instantiate the templates again but link to the one
// copy. Another template with its body in the source file needs an entry in the macro too, or its
// callers won't link.
QX_DISTANCES_OF_ELEMENTS(extern, float)
QX_DISTANCES_OF_ELEMENTS(extern, double)

} // namespace cadcam
