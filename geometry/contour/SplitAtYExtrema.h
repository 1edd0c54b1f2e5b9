#pragma once
#include "geometry/core/qx2dGeometry.h"

namespace cadcam {

// Cuts arcs where they turn or bulge, so that every piece has its extreme coordinates at its ends. Pieces
// with a chord within the tolerance aren't cut off.
template<class T> std::vector<qx2dArc<T>> SplitArcAtYExtrema(const qx2dArc<T>& arc, T tolerance);
template<class T> qx2dContour<T> SplitContourAtYExtrema(const qx2dContour<T>& contour, T tolerance);
template<class T> qx2dContour<T> SplitContourAtYExtrema(const qx2dContour<T>& contour);

} // namespace cadcam
