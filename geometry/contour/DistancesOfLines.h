/*
 * Declares the distance between two segments in the plane and in space, which the distances of
 * polylines build on. The bodies are compiled once, for float and double.
 */
#pragma once
#include "geometry/core/qx3dGeometry.h"

// Squared distances between two segments.
namespace cadcam {

template<class T> T SquaredDistanceLineToLine(const qx2dLine<T>&, const qx2dLine<T>&);
// Both points are written in every case, also for parallel segments, where many pairs can be
// equally near and one of them includes an end.
template<class T>
T SquaredDistanceSegmentToSegment3d(const qx3dLine<T>& first, const qx3dLine<T>& second,
                                    qxTPoint3d<T>& onFirst, qxTPoint3d<T>& onSecond);
template<class T> T SquaredDistanceSegmentToSegment3d(const qx3dLine<T>& first, const qx3dLine<T>& second) {
    qxTPoint3d<T> onFirst, onSecond;
    return SquaredDistanceSegmentToSegment3d(first, second, onFirst, onSecond);
}

#define QX_DISTANCES_OF_LINES(PREFIX, T)                                                                     \
    PREFIX template T SquaredDistanceLineToLine(const qx2dLine<T>&, const qx2dLine<T>&);                     \
    PREFIX template T SquaredDistanceSegmentToSegment3d(const qx3dLine<T>&, const qx3dLine<T>&,              \
                                                        qxTPoint3d<T>&, qxTPoint3d<T>&);
QX_DISTANCES_OF_LINES(extern, float)
QX_DISTANCES_OF_LINES(extern, double)

} // namespace cadcam
