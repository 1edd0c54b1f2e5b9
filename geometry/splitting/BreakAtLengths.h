#pragma once
#include "geometry/core/qx2dGeometry.h"
#include "geometry/core/qx3dGeometry.h"

// Takes outlines of lines and arcs apart. Lengths are measured along an outline from its start, and ascend.
namespace cadcam::qx2dContourUtils {

// What lies between two lengths along a line or an arc. Nothing when the element has no length, or when it
// ends before the first or begins behind the second.
template<class T> misc::qxAutoPointer<qx2dGeometry<T>> GetSubGeometry(const qx2dGeometry<T>&, T from, T to);

// A copy whose elements end at each of the lengths, or a polyline with a point there. What is hardly longer
// than nothing is left out.
template<class Outline>
Outline BreakAtLengths(const Outline&, const std::vector<typename Outline::Scalar>& lengths);
// The parts of a closed contour between the lengths, beginning with the one that holds its start.
template<class T>
std::vector<qx2dContour<T>> SplitByLengths(const qx2dContour<T>&, const std::vector<T>& lengths);

// Every arc by itself, and all lines between two arcs together.
template<class Contour> std::vector<Contour> SplitOnHomogeneousContours(const Contour&);
// The lines between two arcs as a polyline; throws for contours with gaps.
std::vector<qx2dPolyLine<double>> GetSubPolys(const qx2dContour<double>&);
std::vector<qx3dPolyLine<double>> GetSubPolys(const qx3dContour<double>&);

} // namespace cadcam::qx2dContourUtils
