/*
 * Wraps angles into fixed ranges and answers questions about arcs, turns and distances on a
 * sphere. The arc tests first bring their own copies of the angles into one turn and then compare
 * plain numbers, treating an arc that passes 0 as a case of its own. Functions that wrap by
 * stepping first cut huge values down, so that their loops stay short. The templates are defined
 * here and not in the header, so callers can use just the types instantiated at the end.
 */
#include "misc/src/AngleFunctions.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace misc {
namespace {

template<class T> struct AngleConstants;
template<> struct AngleConstants<float> {
    static constexpr float Pi = 3.1415927f, TwoPi = 6.2831855f, DegToRad = 0.017453292f, Tolerance = 1e-6f;
};
template<> struct AngleConstants<double> {
    static constexpr double Pi = std::numbers::pi, TwoPi = 2 * std::numbers::pi,
                            DegToRad = 0.017453292519943295, Tolerance = 1e-12;
};

// An angle this many periods away is brought near first: stepping would take long, or never end.
constexpr int MostSteps = 10000;
template<class T> void BringNear(T& angle, T period) {
    // The negated test also catches NaN. An infinite angle becomes NaN in fmod, and since
    // comparisons with NaN are false, the loops of the callers end at once. The sign of a finite
    // angle is kept.
    if (!(std::abs(angle) <= MostSteps * period)) angle = std::fmod(angle, period);
}

} // namespace

template<class T> T& WrapAngle360(T& angle) {
    // Rounding down handles both signs: 370 becomes 10, and -30 becomes -30 + 360 = 330.
    angle -= std::floor(angle / 360) * 360;
    // A tiny negative angle such as -1e-20 gains a full turn and rounds to exactly 360, which lies
    // outside the range.
    if (angle >= 360) angle = 0;
    if (angle < 0) {
        angle += 360;
        if (angle == 360) angle = 0;
    }
    return angle;
}

template<class T> T& WrapAngle180(T& angle) {
    // The upper bound belongs to the range and the lower does not: 540 ends at 180, and so does
    // -180.
    BringNear<T>(angle, 360);
    while (angle > 180) angle = T(double(angle) - 360);
    while (angle <= -180) angle = T(double(angle) + 360);
    return angle;
}

template<class T> T& WrapAngle2Pi(T& angle) {
    // The second angle only satisfies the pair function and is dropped. An angle of exactly 2 pi
    // stays as it is.
    T end = 0;
    WrapAnglePair2Pi(angle, end);
    return angle;
}

// Only start is brought into [0, 2 pi]. The end moves by the same amount, which keeps the sweep
// between them, so it may lie outside: -1 and 1 become about 5.28 and 7.28.
template<class T> void WrapAnglePair2Pi(T& start, T& end) {
    constexpr T turn = AngleConstants<T>::TwoPi;
    const T before = start;
    BringNear(start, turn);
    // Makes the end follow whatever BringNear took off the start.
    end += start - before;
    while (start > turn) {
        start -= turn;
        end -= turn;
    }
    while (start < 0) {
        start += turn;
        end += turn;
    }
}

template<class T> T& WrapAngleHalfPi(T& angle) {
    using C = AngleConstants<T>;
    constexpr T quarter = C::Pi / 2;
    // The tolerance shifts both bounds up by the same amount. An angle that rounding left just
    // above -pi/2 therefore moves to just above pi/2, and both ends of the same line direction
    // give nearly the same value.
    BringNear(angle, C::Pi);
    while (angle > quarter + C::Tolerance) angle -= C::Pi;
    while (angle <= -(quarter - C::Tolerance)) angle += C::Pi;
    return angle;
}

template<class T> bool ShiftAngleIntoRange(T& angle, T lower, T upper) {
    if (IsInInterval(lower, upper, angle)) return true;
    // The angle is outside the range here, so it is either below lower or above upper.
    const T nearest = angle <= upper ? lower : upper; // one of the bounds may well be infinite
    if (!std::isfinite(angle) || !std::isfinite(nearest)) return false;
    if (const T away = angle - nearest; std::abs(away) > MostSteps * T(360))
        angle = nearest + std::fmod(away, T(360));
    if (angle <= upper) {
        // Whole turns can jump over a range narrower than 360, so passing the upper bound means
        // that no shift fits.
        while (angle < upper) {
            angle += 360;
            if (IsInInterval(lower, upper, angle)) return true;
        }
        return false;
    }
    while (angle > lower) {
        angle -= 360;
        // The angle keeps its last shift on failure: 350 for the range 10 to 20 returns false and
        // leaves -10.
        if (angle < lower) return false;
        if (angle <= upper) return true;
    }
    return false;
}

template<class T> T AngleFromToDeg(T from, T to) {
    WrapAngle360(from);
    WrapAngle360(to);
    // From 350 to 10, the end counts as 370, which gives 20.
    return (to < from ? to + 360 : to) - from;
}

template<class T> T GetSmallerArcDeg(T a, T b) {
    const auto [low, high] = std::minmax({WrapAngle360(a), WrapAngle360(b)});
    // The two arcs between the angles add up to a full turn: for 350 and 10 they are 340 and 20,
    // so the result is 20.
    return std::min(high - low, low + 360 - high);
}

template<class T> T GetLargerArcDeg(T a, T b) {
    const auto [low, high] = std::minmax({a, b});
    return std::max(high - low, low + 360 - high);
}

template<class T> std::int32_t GetTurnsToNearest(T a, T b) {
    const T difference = b - a;
    // The cast drops the fraction, and the missing turn is added below: a difference of 370 gives
    // 190 / 360, hence 0, and the result -1 takes b to 10 degrees from a.
    const auto turns = std::int32_t((std::abs(double(difference)) - 180) / 360);
    if (difference < -180) return turns + 1;
    return difference > 180 ? -(turns + 1) : 0;
}

template<class T> bool IsAngleInRangeDeg(T start, T end, T angle) {
    // Must come before wrapping, which would turn the sweep from 10 to 380 into the short arc from
    // 10 to 20.
    if (end - start >= 360) return true;
    WrapAngle360(start);
    WrapAngle360(end);
    WrapAngle360(angle);
    if (start == end) return true;
    // With start above end the arc passes 0: from 350 to 10 it holds both 355 and 5.
    return start < end ? start <= angle && angle <= end : angle >= start || angle <= end;
}

template<class T> bool IsAngleInRangeDegTol(T start, T end, T angle, T tolerance) {
    // A sweep that misses the full turn by no more than the tolerance counts as full: 359.6 does
    // with a tolerance of 0.5.
    if (end - start >= 360 - tolerance) return true;
    WrapAngle360(start);
    WrapAngle360(end);
    WrapAngle360(angle);
    const bool fromStart = angle + tolerance >= start, toEnd = angle <= end + tolerance;
    return start + tolerance >= end ? fromStart || toEnd : fromStart && toEnd;
}

// The form that is accurate for small and for opposite angles too.
template<class T> T SphericalDistance(T longitude1, T latitude1, T longitude2, T latitude2) {
    const T d = std::abs(longitude2 - longitude1);
    const T sin1 = std::sin(latitude1), cos1 = std::cos(latitude1), sin2 = std::sin(latitude2),
            cos2 = std::cos(latitude2);
    // These are the parts of the second direction at right angles to the first, so their root is
    // the sine of the central angle. With the cosine beside it, atan2 gives a result from 0 to pi.
    const T across = cos2 * std::sin(d), along = cos1 * sin2 - sin1 * cos2 * std::cos(d);
    return std::atan2(std::sqrt(across * across + along * along), sin1 * sin2 + cos1 * cos2 * std::cos(d));
}

template<class T> T SphericalDistanceDeg(T azimuth1, T polar1, T azimuth2, T polar2) {
    constexpr double pi = std::numbers::pi;
    constexpr T toRadians = AngleConstants<T>::DegToRad;
    // Latitude is measured from the equator and the polar angle from the pole, so polar 0 becomes
    // pi / 2. Taking both azimuths from pi only mirrors them, which leaves the distance unchanged.
    return SphericalDistance(T(pi - WrapAngle360(azimuth1) * toRadians), T(pi / 2 - polar1 * toRadians),
                             T(pi - WrapAngle360(azimuth2) * toRadians), T(pi / 2 - polar2 * toRadians));
}

std::int32_t WrapIndex(const std::int32_t& index, const std::int32_t& count) {
    // Without a positive count there is nothing to wrap into, and a count of 0 would divide by
    // zero.
    if (count <= 0) return index;
    // The remainder takes the sign of the index: for -1 and 5 it is -1, which becomes 4.
    const std::int32_t rest = index % count;
    return rest < 0 ? rest + count : rest;
}

// A function template added above needs a line here as well, or callers in other source files fail
// to link.
#define QX_INSTANTIATE(T)                                                                                    \
    template T& WrapAngle360(T&);                                                                            \
    template T& WrapAngle180(T&);                                                                            \
    template T& WrapAngle2Pi(T&);                                                                            \
    template void WrapAnglePair2Pi(T&, T&);                                                                  \
    template T& WrapAngleHalfPi(T&);                                                                         \
    template bool ShiftAngleIntoRange(T&, T, T);                                                             \
    template T AngleFromToDeg(T, T);                                                                         \
    template T GetSmallerArcDeg(T, T);                                                                       \
    template T GetLargerArcDeg(T, T);                                                                        \
    template std::int32_t GetTurnsToNearest(T, T);                                                           \
    template bool IsAngleInRangeDeg(T, T, T);                                                                \
    template bool IsAngleInRangeDegTol(T, T, T, T);                                                          \
    template T SphericalDistance(T, T, T, T);                                                                \
    template T SphericalDistanceDeg(T, T, T, T);
QX_INSTANTIATE(float)
QX_INSTANTIATE(double)
#undef QX_INSTANTIATE

} // namespace misc
