#pragma once
#include <cstdint>

// Angles in degrees unless the name says otherwise; each function exists for float and double.
namespace misc {

template<class T> bool IsInInterval(T min, T max, T value) {
    return min <= value && value <= max;
}

// These change their argument and return it.
template<class T> T& WrapAngle360(T& angle); // [0, 360)
template<class T> T& WrapAngle180(T& angle); // (-180, 180]
template<class T> T& WrapAngle2Pi(T& angle); // [0, 2 pi], radians
template<class T> void WrapAnglePair2Pi(T& start, T& end);
template<class T> T& WrapAngleHalfPi(T& angle); // (-pi/2, pi/2] by steps of pi, radians
// Looks for a shift by whole turns that brings the angle into the range.
template<class T> bool ShiftAngleIntoRange(T& angle, T lower, T upper);

// Counter-clockwise, in [0, 360).
template<class T> T AngleFromToDeg(T from, T to);
template<class T> T GetSmallerArcDeg(T a, T b);
template<class T> T GetLargerArcDeg(T a, T b);
// How many turns bring b within 180 degrees of a.
template<class T> std::int32_t GetTurnsToNearest(T a, T b);
// Whether the angle lies on the counter-clockwise arc from start to end; equal ends make a full circle.
template<class T> bool IsAngleInRangeDeg(T start, T end, T angle);
template<class T> bool IsAngleInRangeDegTol(T start, T end, T angle, T tolerance);

// The central angle between two directions, in radians: from longitude and latitude in radians, or from
// azimuth and polar angle in degrees.
template<class T> T SphericalDistance(T longitude1, T latitude1, T longitude2, T latitude2);
template<class T> T SphericalDistanceDeg(T azimuth1, T polar1, T azimuth2, T polar2);

std::int32_t WrapIndex(const std::int32_t& index, const std::int32_t& count);

} // namespace misc
