#pragma once
#include <array>

namespace cc {

// A polynomial of any degree up to 6: the coefficient of t^i stands at i.
using Polynomial = std::array<double, 7>;

struct UnitIntervalRoots {
    int count = 0;
    double values[13];

    const double* begin() const { return values; }
    const double* end() const { return values + count; }
};

// The roots from 0 to 1, in ascending order. A root that the polynomial only touches can come twice, or not
// at all. The zero polynomial has none.
UnitIntervalRoots FindUnitIntervalRoots(const Polynomial&);

// The same for single coefficients, that of the highest power first. It may be zero.
inline UnitIntervalRoots SolveCubicInUnitInterval(double a3, double a2, double a1, double a0) {
    return FindUnitIntervalRoots({a0, a1, a2, a3});
}
inline UnitIntervalRoots SolveQuarticInUnitInterval(double a4, double a3, double a2, double a1, double a0) {
    return FindUnitIntervalRoots({a0, a1, a2, a3, a4});
}
inline UnitIntervalRoots SolveQuinticInUnitInterval(double a5, double a4, double a3, double a2, double a1,
                                                    double a0) {
    return FindUnitIntervalRoots({a0, a1, a2, a3, a4, a5});
}
inline UnitIntervalRoots SolveSexticInUnitInterval(double a6, double a5, double a4, double a3, double a2,
                                                   double a1, double a0) {
    return FindUnitIntervalRoots({a0, a1, a2, a3, a4, a5, a6});
}

} // namespace cc
