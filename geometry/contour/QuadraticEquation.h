#pragma once

namespace cadcam {

// a2 x^2 + a1 x + a0 = 0, and how far rounding can be trusted: an absolute error of the coefficients and a
// relative one of the arithmetic. A discriminant within them counts as zero.
template<class T> struct qxQuadraticEquation {
    T a2, a1, a0;
    T discriminant = 0;
    T coefficientError = 0, relativeEpsilon = 0;
};

enum qxSolutions : int {
    qxTwoRoots = 0,
    qxNoRealRoot = 1,
    qxOneRoot = 2, // stored twice
    qxEverything = 3,
    qxNothing = 4
};

template<class T> int SolveQuadraticEquation(qxQuadraticEquation<T>&, T& x1, T& x2);

} // namespace cadcam
