#pragma once
#include "geometry/core/qx2dGeometry.h"

namespace cadcam {

// Copies of profiles; x is the radius and y the height.
template<class T> qx2dContour<T> ShiftContourInHeight(const qx2dContour<T>&, T distance);
template<class T> qx2dPolyLine<T> ShiftPolyLineInHeight(const qx2dPolyLine<T>&, T distance);
template<class T> qx2dContour<T> ShiftContourInWidth(const qx2dContour<T>&, T distance);
template<class T> qx2dContour<T> ScaleContour(const qx2dContour<T>&, T factor);
template<class T> qx2dContour<T> MirrorContour(const qx2dContour<T>&, bool aboutXAxis); // or about the y axis
template<class T> qx2dContour<T> RotateContourDeg(const qx2dContour<T>&, T angle);

// Removes the first and the last element where they end at the height at which they began.
template<class T> void TrimHorizontalEnds(qx2dContour<T>&);

} // namespace cadcam
