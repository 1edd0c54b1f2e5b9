#pragma once
#include "geometry/core/qx2dGeometry.h"

// The shape of a profile as a whole.
namespace cadcam::qxRevolvedProfileValidation {

template<class T> qx2dPolyLine<T> ProfileToPolyLine(const qx2dContour<T>&);
// An open polyline comes back closed by a line up or down the axis, or left of the axis and of the polyline.
template<class T> qx2dPolyLine<T> ClosePolyLineAtAxis(const qx2dPolyLine<T>&);
template<class T> qx2dPolyLine<T> ClosePolyLineLeftOfProfile(const qx2dPolyLine<T>&);

template<class T> bool HasNonZeroArea(const qx2dContour<T>&);
// False for an empty one. A single point runs both ways.
template<class T> bool IsPolyLineClockwise(const qx2dPolyLine<T>&);
template<class T> bool IsClockwiseProfile(const qx2dContour<T>&);

// Without any gap, whose ends either meet exactly or are further apart than the tolerance.
template<class T> bool IsProfileConnected(const qx2dContour<T>&, T tolerance);
template<class T> bool NeedsConnecting(const qx2dContour<T>&, T tolerance);
template<class T> bool ExtendsBelowAxis(const qx2dGeometry<T>&, T tolerance); // to x < 0

// Nobody asks these yet.
template<class T> bool IsPolyLineCounterClockwise(const qx2dPolyLine<T>&);
template<class T> bool IsPolyLineClockwiseAtExtremeVertex(const qx2dPolyLine<T>&);
template<class T> bool IsCounterClockwiseProfile(const qx2dContour<T>&);
template<class T> bool DoesNotExtendBelowAxis(const qx2dGeometry<T>&, T tolerance);
template<class T> bool IsValidNonSelfIntersectingProfile(const qx2dContour<T>&);
template<class T> bool HasNormedEnds(const qx2dContour<T>&, T tolerance);
template<class T> bool StartsAtLowestInnerStart(const qx2dContour<T>&, T tolerance);
template<class T> bool StartsAtHighestInnerStart(const qx2dContour<T>&, T tolerance);

} // namespace cadcam::qxRevolvedProfileValidation
