/*
 * Finds the real roots of a quadratic equation. Cases with a zero coefficient are settled first,
 * without touching the stored discriminant; the general case stores it and weighs it against its
 * possible error. The roots are written only when the result is one root or two.
 */
#include "geometry/contour/QuadraticEquation.h"

#include <algorithm>
#include <cmath>

namespace cadcam {

template<class T> int SolveQuadraticEquation(qxQuadraticEquation<T>& equation, T& x1, T& x2) {
    const T a2 = equation.a2, a1 = equation.a1, a0 = equation.a0;
    const auto oneRoot = [&](T root) {
        x1 = x2 = root;
        return qxOneRoot;
    };
    if (a2 == 0) return a1 != 0 ? oneRoot(-a0 / a1) : a0 == 0 ? qxEverything : qxNothing;
    if (a1 == 0) {
        if (a0 == 0) return oneRoot(0);
        const T square = -a0 / a2;
        if (square < 0) return qxNoRealRoot;
        x1 = std::sqrt(square);
        x2 = -x1;
        return qxTwoRoots;
    }
    if (a0 == 0) {
        x1 = -a1 / a2;
        x2 = 0;
        return qxTwoRoots;
    }
    const T discriminant = equation.discriminant = a1 * a1 - 4 * a2 * a0;
    const T e = equation.coefficientError, r = equation.relativeEpsilon;
    // The most that b * b - 4ac can shift when each coefficient is off by e: the products with e,
    // and e * e five times over.
    const T ofCoefficients = (4 * std::abs(a2) + 2 * std::abs(a1) + 4 * std::abs(a0)) * e + 5 * e * e;
    const T ofArithmetic = (std::abs(4 * a2 * a0) + a1 * a1) * (r * r + 2 * r);
    if (std::max(ofCoefficients, ofArithmetic) >= std::abs(discriminant)) return oneRoot(a1 / (-2 * a2));
    if (discriminant < 0) return qxNoRealRoot;
    // For x^2 - 3x + 2 the discriminant is 1 and q is 2, so the roots are 2 / 1 and 2 / 2. As a1
    // isn't zero here, neither is q.
    const T root = std::sqrt(discriminant),
            q = T(-0.5) * (a1 >= 0 ? a1 + root : a1 - root); // nothing cancels
    x1 = q / a2;
    x2 = a0 / q;
    return x1 == x2 ? qxOneRoot : qxTwoRoots;
}

template int SolveQuadraticEquation(qxQuadraticEquation<float>&, float&, float&);
template int SolveQuadraticEquation(qxQuadraticEquation<double>&, double&, double&);

} // namespace cadcam
