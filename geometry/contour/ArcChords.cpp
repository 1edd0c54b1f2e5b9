/*
 * Derives the largest chord angle from the ratio of tolerance to radius, and from that the number
 * of chords for a sweep.
 */
#include "geometry/contour/ArcChords.h"

#include "geometry/core/qxTPoint.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace cadcam {

template<class T> T GetArcSegmentStepAngle(T tolerance, T radius) {
    // A ratio above 1 is cut to 1, a step of half a turn. Tolerance 0.01 on radius 10 gives 0.001,
    // a step of about 0.0894 and 18 chords for 90 degrees.
    const T ratio = tolerance / radius, sagitta = ratio < 0 ? T(0) : std::min(T(1), ratio);
    // Twice the arc cosine of 1 - sagitta, which would lose the digits of small ones.
    const T step = T(4 * std::atan2(std::sqrt(double(sagitta)), std::sqrt(2 - double(sagitta))));
    return std::max(step, qxTraits<T>::Eps);
}

template<class T> std::uint64_t GetArcSegmentCount(T tolerance, T radius, T sweep) {
    constexpr double most = 1.8e19; // of what the result can hold
    const double count =
        std::ceil(sweep * qxTraits<double>::DegToRad / double(GetArcSegmentStepAngle(tolerance, radius)));
    // Negated so that NaN is caught too.
    if (!(std::abs(count) < most)) return std::numeric_limits<std::uint64_t>::max();
    return std::max<std::uint64_t>(1, std::uint64_t(std::abs(count)));
}

template float GetArcSegmentStepAngle(float, float);
template double GetArcSegmentStepAngle(double, double);
template std::uint64_t GetArcSegmentCount(float, float, float);
template std::uint64_t GetArcSegmentCount(double, double, double);

} // namespace cadcam
