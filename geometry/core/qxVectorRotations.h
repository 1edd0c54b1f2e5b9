#pragma once
#include "geometry/core/qxTPoint.h"

// Angles are in radians.
namespace cadcam {

template<class T>
qxTPoint3d<T> GetCirclePoint(const qxTPoint3d<T>& u, const qxTPoint3d<T>& w, T angle, T radius);
// Turns a in the plane of both vectors, away from b. RotateInPlane refuses vectors that span no plane.
template<class T> qxTPoint3d<T> RotateAwayFrom(const qxTPoint3d<T>& a, const qxTPoint3d<T>& b, T angle);
template<class T> qxTPoint3d<T> RotateInPlane(const qxTPoint3d<T>& a, const qxTPoint3d<T>& b, T angle);
// The vector must be perpendicular to the axis. A positive angle turns clockwise about it.
template<class T> qxTPoint3d<T> RotateAboutAxis(const qxTPoint3d<T>& v, const qxTPoint3d<T>& axis, T angle);
// Counter-clockwise; the point, as a vector, must be perpendicular to the direction.
template<class T>
qxTPoint3d<T> RotatePointAboutLine(const qxTPoint3d<T>& point, const qxTPoint3d<T>& direction, T angle,
                                   const qxTPoint3d<T>& origin);
// The coordinates of v in a frame that is turned counter-clockwise.
template<class T> qxTPoint3d<T> RotateAboutX(const qxTPoint3d<T>& v, T angle);
template<class T> qxTPoint3d<T> RotateAboutY(const qxTPoint3d<T>& v, T angle);
template<class T> qxTPoint3d<T> RotateAboutZ(const qxTPoint3d<T>& v, T angle);

double RoundToStep(double value, double step); // half a step away from zero
// Values within the tolerance go to a very fine grid, which rids them of rounding noise.
template<class T> T SnapCoordinate(T value, T tolerance);
template<class T> qxTPoint3d<T> SnapCoordinates(const qxTPoint3d<T>& v, T tolerance);
template<class T> qxTPoint3d<T> SnapAndNormalize(const qxTPoint3d<T>& v);

} // namespace cadcam
