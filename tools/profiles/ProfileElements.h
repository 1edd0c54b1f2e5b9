#pragma once
#include "geometry/core/qx2dGeometry.h"

// What a profile is made of.
namespace cadcam::qxRevolvedProfileValidation {

// Looks into nested contours and polylines too.
template<class T> bool ContainsPoints(const qx2dContour<T>&);
template<class T> bool ContainsArcs(const qx2dContour<T>&);
template<class T> bool HasNestedElements(const qx2dContour<T>&); // contours or polylines
template<class T> bool IsLineOnAxis(const qx2dGeometry<T>&, T tolerance);

// Whether an element is too small to keep. Of an arc that is one whose radius, length or sweep in degrees is
// within the tolerance; points always are.
template<class T> bool HasDegeneratedSegments(const qx2dGeometry<T>&, T tolerance);
// Neighbours whose cross product, an area, is within the tolerance.
template<class T> bool HasParallelConsecutiveLines(const qx2dContour<T>&, T tolerance);
template<class T> bool IsDescendingProfile(const qx2dContour<T>&); // never rises, and never leaves x >= 0

// Nobody asks these yet.
template<class T> bool ContainsCurves(const qx2dContour<T>&);
template<class T> bool IsFlatProfile(const qx2dContour<T>&);

} // namespace cadcam::qxRevolvedProfileValidation
