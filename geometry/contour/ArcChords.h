#pragma once
#include <cstdint>

namespace cadcam {

// Chords that stay within the tolerance of their arc. The step is the largest angle, in radians, that one
// chord may span; the count is for a sweep in degrees that isn't negative.
template<class T> T GetArcSegmentStepAngle(T tolerance, T radius);
template<class T> std::uint64_t GetArcSegmentCount(T tolerance, T radius, T sweep);

} // namespace cadcam
