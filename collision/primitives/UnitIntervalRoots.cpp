/*
 * Finds roots by recursion over derivatives: the roots of the derivative cut the unit interval
 * into pieces without a turn, and each piece whose ends differ in sign is bisected. For t^2 - t +
 * 0.1875 the cut is at 0.5, where the value is -0.0625, and the halves yield 0.25 and 0.75.
 */
#include "collision/primitives/UnitIntervalRoots.h"

#include <cmath>

namespace cc {

namespace {

constexpr double kZero = 1e-12; // values below this count as none

double Evaluate(const Polynomial& p, int degree, double t) {
    double value = 0;
    for (int i = degree; i >= 0; --i) value = value * t + p[i];
    return value;
}

// Needs values of opposite sign at the ends. It stops when no double lies between them.
double Bisect(const Polynomial& p, int degree, double from, double to) {
    const bool isRising = Evaluate(p, degree, from) < 0;
    for (;;) {
        const double middle = (from + to) / 2;
        if (middle <= from || middle >= to) return middle;
        ((Evaluate(p, degree, middle) < 0) == isRising ? from : to) = middle;
    }
}

// Between two neighbouring extrema there is one root at most.
UnitIntervalRoots FindRoots(const Polynomial& p, int degree) {
    UnitIntervalRoots roots;
    if (degree == 0) return roots;
    Polynomial derivative{};
    for (int i = 1; i <= degree; ++i) derivative[i - 1] = i * p[i];

    double from = 0, valueAtFrom = Evaluate(p, degree, 0);
    const auto add = [&](double t) { roots.values[roots.count++] = t; };
    const auto advanceTo = [&](double to) {
        const double value = Evaluate(p, degree, to);
        // A near zero at a cut is itself the root. The next piece then starts from a near zero and
        // isn't bisected, which would find the same root again.
        if (std::abs(value) < kZero)
            add(to);
        else if (std::abs(valueAtFrom) >= kZero && (value < 0) != (valueAtFrom < 0))
            add(Bisect(p, degree, from, to));
        from = to;
        valueAtFrom = value;
    };
    if (std::abs(valueAtFrom) < kZero) add(0);
    for (const double extremum : FindRoots(derivative, degree - 1))
        if (extremum > from && extremum < 1) advanceTo(extremum);
    advanceTo(1);
    return roots;
}

} // namespace

UnitIntervalRoots FindUnitIntervalRoots(const Polynomial& p) {
    int degree = int(p.size()) - 1;
    while (degree > 0 && std::abs(p[degree]) <= kZero) --degree;
    return FindRoots(p, degree);
}

} // namespace cc
