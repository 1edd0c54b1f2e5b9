/*
 * Compares lengths with a limit by adding up parts until a condition is met. ScanLength walks
 * through the element, and a small object with an IsMet function decides, so the same walk serves
 * a limit as well as a test for negligible length. The IsLongerThan overloads for elements build
 * the condition and either pass the total on or drop it, while lists of arcs have a loop of their
 * own.
 */
#pragma once
#include "geometry/contour/GeometryTraits.h"

// Whether an element is longer than a limit. The search stops as soon as that is certain; only otherwise the
// total length is known and stored.
namespace cadcam {

template<class T> struct qxLengthTolerance { // met by a length that isn't negligible
    T tolerance;
    // Written as a negation, so that a length that is not a number counts as met.
    bool IsMet(T length) const { return !(tolerance >= std::abs(length)); }
};
template<class T> struct qxLengthLimit {
    T limit, tolerance;
    // A length of exactly limit + tolerance isn't longer yet: with 10 and 0.5, 10.5 fails and 10.6
    // passes.
    bool IsMet(T length) const { return length > limit + tolerance; }
};

template<class E, class Condition>
bool ScanLength(const E& element, const Condition& condition, qxScalarOf<E>& total) {
    using T = qxScalarOf<E>;
    T length = 0;
    // Stopping early is right because lengths aren't negative, so a sum above the limit stays
    // there. With steps of 3, 4 and 5, a limit of 6 and no tolerance, the sum of 7 ends the search
    // and the last step is never measured.
    const auto add = [&](T part) { return condition.IsMet(length += part); };
    if constexpr (qxIsContourKind<E>) {
        for (const auto& part : element.GetElements())
            if (add(part->GetLength())) return true;
    } else if constexpr (qxIsPolyLineKind<E>) {
        const auto& points = element.GetPoints();
        for (std::size_t i = 1; i < points.size(); ++i)
            if (add((points[i] - points[i - 1]).Length())) return true;
    } else {
        const bool isMet = add(element.GetLength());
        total = length; // a single element is measured in any case
        return isMet;
    }
    // A contour or polyline without parts arrives here with a total of 0 and gives false whatever
    // the limit, as the condition was never asked.
    total = length;
    return false;
}
template<class E, class Condition> bool ScanLength(const E& element, const Condition& condition) {
    qxScalarOf<E> total;
    return ScanLength(element, condition, total);
}

// Read the total only after false or for a single element; after true, a contour or polyline
// leaves it as it was.
template<class E>
bool IsLongerThan(const E& element, qxScalarOf<E> limit, qxScalarOf<E> tolerance, qxScalarOf<E>& total) {
    return ScanLength(element, qxLengthLimit<qxScalarOf<E>>{limit, tolerance}, total);
}
template<class E>
bool IsLongerThan(const E& element, qxScalarOf<E> limit,
                  qxScalarOf<E> tolerance = qxTraits<qxScalarOf<E>>::Eps) {
    return ScanLength(element, qxLengthLimit<qxScalarOf<E>>{limit, tolerance});
}
inline bool IsLongerThan(const std::vector<qx2dArc<double>>& arcs, double limit, double tolerance,
                         double& total) {
    const qxLengthLimit<double> condition{limit, tolerance};
    double length = 0;
    // The sum is tested after each arc, so the rest of the list isn't measured once the answer is
    // certain, and total then keeps its old value.
    for (const qx2dArc<double>& arc : arcs)
        if (condition.IsMet(arc.GetLength()) || condition.IsMet(length += arc.GetLength())) return true;
    total = length;
    return false;
}
inline bool IsLongerThan(const std::vector<qx2dArc<double>>& arcs, double limit,
                         double tolerance = qxTraits<double>::Eps) {
    double total;
    return IsLongerThan(arcs, limit, tolerance, total);
}

// Seen along z.
template<class T> T GetXYLength(const qx3dPolyLine<T>& polyLine) {
    const auto& points = polyLine.GetPoints();
    T length = 0;
    for (std::size_t i = 1; i < points.size(); ++i) {
        // Height is left out of each step, so (0, 0, 0) to (3, 4, 12) counts 5 rather than 13, and
        // a vertical step counts nothing.
        const qxTPoint3d<T> step = points[i] - points[i - 1];
        length += qxTPoint2d<T>(step.x, step.y).Length();
    }
    return length;
}
inline double GetGeometryLength(const qx2dGeometry<double>& element) {
    return element.GetLength();
}

} // namespace cadcam
