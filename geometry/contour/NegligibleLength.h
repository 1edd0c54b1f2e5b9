/*
 * Tells whether the length of an element is negligible by negating the result of ScanLength for
 * the given tolerance, with the contour and polyline variants as other names for the same test.
 */
#pragma once
#include "geometry/contour/LengthLimits.h"

// Whether an element is too short to count.
namespace cadcam {

template<class E>
bool IsGeometryLengthNegligible(const E& element, qxScalarOf<E> tolerance = qxTraits<qxScalarOf<E>>::Eps) {
    return !ScanLength(element, qxLengthTolerance<qxScalarOf<E>>{tolerance});
}
template<class E>
bool IsContourLengthNegligible(const E& contour, qxScalarOf<E> tolerance = qxTraits<qxScalarOf<E>>::Eps) {
    return IsGeometryLengthNegligible(contour, tolerance);
}
template<class E>
bool IsPolyLineLengthNegligible(const E& polyLine, qxScalarOf<E> tolerance = qxTraits<qxScalarOf<E>>::Eps) {
    return IsGeometryLengthNegligible(polyLine, tolerance);
}

} // namespace cadcam
