#pragma once
#include "geometry/core/qxTPoint.h"

// Angles are in radians unless the name says degrees. A zero vector where a direction is needed throws.
namespace cadcam {

template<class T> T GetDirectionAngleDeg(const qxTPoint2d<T>& v);                         // [0, 360)
template<class T> T GetSignedAngle(const qxTPoint2d<T>& a, const qxTPoint2d<T>& b);       // counter-clockwise
template<class T> T GetClockwiseAngleDeg(const qxTPoint2d<T>& a, const qxTPoint2d<T>& b); // [0, 360)
template<class T> T GetAngleBetween(const qxTPoint3d<T>& a, const qxTPoint3d<T>& b);      // [0, pi]
template<class T> T GetAngleByAcos(const qxTPoint2d<T>& a, const qxTPoint2d<T>& b);
template<class T> T GetAngleByAcos(const qxTPoint3d<T>& a, const qxTPoint3d<T>& b);
// From a to b, counter-clockwise about the normal.
template<class T> T GetAngInRad(const qxTPoint3d<T>& a, const qxTPoint3d<T>& b, const qxTPoint3d<T>& normal);

// The azimuth is measured from the x axis, the polar angle from the z axis.
template<class T> void GetDirectionFromAnglesDeg(T azimuth, T polar, qxTPoint3d<T>& direction);
template<class T> void GetSphericalAnglesDeg(const qxTPoint3d<T>& unitVector, T& azimuth, T& polar);
template<class T>
void GetSphericalAnglesOfVectorDeg(qxTPoint3d<T>& vector, T& azimuth, T& polar); // normalises it

template<class T> bool AreOpposite(const qxTPoint3d<T>& a, const qxTPoint3d<T>& b); // of equal length
template<class T> bool AreParallel(const qxTPoint3d<T>& a, const qxTPoint3d<T>& b, T tolerance);
template<class T> bool IsClockwiseOrParallel2d(const qxTPoint2d<T>& a, const qxTPoint2d<T>& b);
template<class T> bool IsSameDirectionCos(const qxTPoint3d<T>& a, const qxTPoint3d<T>& b, T cosine);

template<class T> qxTPoint3d<T> GetNormalToVector(const qxTPoint3d<T>& v);
// The common normal, or zero when there is none.
template<class T> qxTPoint3d<T> GetPrecisionNormal(const qxTPoint3d<T>& a, const qxTPoint3d<T>& b);
template<class T> qxTPoint3d<T> ProjectOnDirection(const qxTPoint3d<T>& a, const qxTPoint3d<T>& direction);
template<class T>
qxTPoint3d<T> GetPerpendicularComponent(const qxTPoint3d<T>& a, const qxTPoint3d<T>& direction);
// The plane is unitNormal * x = offset.
template<class T>
qxTPoint3d<T> ProjectPointOnPlane(const qxTPoint3d<T>& point, const qxTPoint3d<T>& unitNormal, T offset);

} // namespace cadcam
