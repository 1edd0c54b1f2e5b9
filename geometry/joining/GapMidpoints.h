#pragma once
#include "geometry/core/qx2dGeometry.h"

// Elements whose ends nearly meet are made anew, so that they meet halfway.
namespace cadcam {

// A line or an arc between other ends. An arc runs through its old middle point; equal ends give a circle.
template<class T>
misc::qxAutoPointer<qx2dGeometry<T>>
ReconstructGeometry(const qx2dGeometry<T>&, const qxTPoint2d<T>& newStart, const qxTPoint2d<T>& newEnd);
// The same, but nearly full arcs come in two halves, so that the far side of the circle stays where it is.
template<class T>
void AppendReconstructed(const qx2dGeometry<T>&, const qxTPoint2d<T>& newStart, const qxTPoint2d<T>& newEnd,
                         qx2dContour<T>& output);
// All joints, whatever their width. The last element meets the first one if it did so within the tolerance.
template<class T> qx2dContour<T> ReconstructWithGapMidpoints(const qx2dContour<T>&, T tolerance);
// Leaves out those that aren't longer than the tolerance then.
template<class T>
std::vector<qx2dContour<T>> ReconstructAndDropNegligible(const std::vector<qx2dContour<T>>&, T tolerance);

} // namespace cadcam
