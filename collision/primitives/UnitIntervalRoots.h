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

} // namespace cc
