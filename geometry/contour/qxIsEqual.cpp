/*
 * Compares two geometry elements whose kinds are known only at run time, and two bounding boxes.
 * Compare sends a visitor holding the first element to the second, and a nested visitor holding
 * the second goes back to the first, so that both types are fixed when IsSame compares the
 * numbers. The answer returns through the result fields, inner to outer. Contours lead back into
 * AreEqual for their elements, while boxes need no visitor.
 */
#include "geometry/contour/qxIsEqual.h"

#include "geometry/contour/GeometryTraits.h"
#include "geometry/core/qxGeometryUtils.h"

namespace cadcam::qxIsEqual {
namespace {

template<class T> bool IsSame(const qx2dPoint<T>& a, const qx2dPoint<T>& b) {
    return a.GetPoint() == b.GetPoint();
}
template<class T> bool IsSame(const qx3dPoint<T>& a, const qx3dPoint<T>& b) {
    return a.GetPoint() == b.GetPoint();
}
template<class T> bool IsSame(const qx2dArc<T>& a, const qx2dArc<T>& b) {
    return a.GetStartAngle() == b.GetStartAngle() && a.GetSweepAngle() == b.GetSweepAngle() &&
           a.GetRadius() == b.GetRadius() && a.GetCenter() == b.GetCenter();
}
// The vectors of a reversed arc are swapped back first, so the flag itself isn't compared. An arc
// with the flag set and vectors s and e matches an unflagged one with e and s, if points, sweep
// and centre agree too.
template<class T> bool IsSame(const qx3dArc<T>& a, const qx3dArc<T>& b) {
    const auto startOf = [](const qx3dArc<T>& arc) {
        return arc.IsReversed() ? arc.GetEndVector() : arc.GetStartVector();
    };
    const auto endOf = [](const qx3dArc<T>& arc) {
        return arc.IsReversed() ? arc.GetStartVector() : arc.GetEndVector();
    };
    return a.GetStartPoint() == b.GetStartPoint() && a.GetEndPoint() == b.GetEndPoint() &&
           startOf(a) == startOf(b) && endOf(a) == endOf(b) && a.GetSweepAngleDeg() == b.GetSweepAngleDeg() &&
           a.GetCenter() == b.GetCenter();
}
template<class E> bool IsSame(const E& a, const E& b) {
    if constexpr (qxIsPolyLineKind<E>) {
        return a.GetPoints() == b.GetPoints();
    } else if constexpr (qxIsContourKind<E>) {
        using Geometry = const typename qxTraitsOf<E>::Geometry;
        // Giving both ends makes contours with different element counts unequal instead of reading
        // past the shorter one. Elements are matched in order and with false, because
        // IsSameReversed turns a contour as a whole; with true, a contour with just one element
        // turned would pass, and arcs in space would throw.
        return std::equal(a.GetElements().begin(), a.GetElements().end(), b.GetElements().begin(),
                          b.GetElements().end(), [](const auto& p, const auto& q) {
                              return AreEqual(static_cast<Geometry&>(*p), static_cast<Geometry&>(*q), false);
                          });
    } else {
        return a.GetStartPoint() == b.GetStartPoint() && a.GetEndPoint() == b.GetEndPoint();
    }
}

// The first visit, of one element, sends a second one to the other; that one compares when the kinds agree.
// Captured is the kind of the element that is held.
template<class Traits, class Captured> class IsEqualVisitor : public Traits::Visitor {
public:
    IsEqualVisitor(const Captured& captured, bool acceptReversed)
        : Traits::Visitor(ThrowNotImplemented), mCaptured(captured), mAcceptReversed(acceptReversed) {}
    using Traits::Visitor::Visit;
    void Visit(const typename Traits::PolyLine& g) override { Compare(g); }
    void Visit(const typename Traits::Contour& g) override { Compare(g); }
    void Visit(const typename Traits::Arc& g) override {
        // With reversal allowed, an arc in space throws whichever of the two elements it is,
        // before kinds or numbers are compared.
        if constexpr (!qxIsPlane)
            if (mAcceptReversed)
                throw misc::qxException(
                    0, u"qx3dGeometryEqualityChecker: Reverse function for qx3dArc isn't implemented.");
        Compare(g);
    }
    void Visit(const typename Traits::Line& g) override { Compare(g); }
    void Visit(const typename Traits::PointElement& g) override { Compare(g); }

    bool result = false;

private:
    static constexpr bool qxIsPlane = std::is_same_v<Traits, qx2dTraits<typename Traits::Scalar>>;

    template<class E> void Compare(const E& visited) {
        // In the outer visitor Captured is still the base class, so only the visited kind is known
        // here.
        if constexpr (std::is_same_v<Captured, typename Traits::Geometry>) {
            IsEqualVisitor<Traits, E> second(visited, mAcceptReversed);
            mCaptured.AcceptVisitor(second);
            result = second.result;
        } else if constexpr (std::is_same_v<Captured, E>) {
            result = IsSame(mCaptured, visited) || (mAcceptReversed && IsSameReversed(visited));
        } else {
            // Different kinds never match, not even a line and a polyline through the same two
            // points.
            result = false;
        }
    }
    template<class E> bool IsSameReversed(const E& visited) const {
        if constexpr (std::is_same_v<E, typename Traits::PointElement>) return false;
        // Reverse changes its object and visited is const, so a copy is turned.
        E reversed(visited);
        reversed.Reverse();
        return IsSame(mCaptured, reversed);
    }

    // Held by reference, so the element must outlive the visitor.
    const Captured& mCaptured;
    bool mAcceptReversed;
};

template<class Geometry> bool Compare(const Geometry& first, const Geometry& second, bool acceptReversed) {
    IsEqualVisitor<qxTraitsOf<Geometry>, Geometry> visitor(first, acceptReversed);
    second.AcceptVisitor(visitor);
    return visitor.result;
}

// Two empty boxes are unequal too; the tolerance test is reached only when both are initialized.
template<class Box, class T> bool CompareBoxes(const Box& a, const Box& b, T tolerance) {
    return a.IsInitialized() && b.IsInitialized() && qxGeometryUtils::AreBoundingBoxesEqual(a, b, tolerance);
}

} // namespace

template<class T>
bool AreEqual(const qx2dGeometry<T>& first, const qx2dGeometry<T>& second, bool acceptReversed) {
    return Compare(first, second, acceptReversed);
}
template<class T>
bool AreEqual(const qx3dGeometry<T>& first, const qx3dGeometry<T>& second, bool acceptReversed) {
    return Compare(first, second, acceptReversed);
}
template<class T> bool AreEqual(const qx2dBoundingBox<T>& a, const qx2dBoundingBox<T>& b) {
    return CompareBoxes(a, b, qxTraits<T>::Eps);
}
template<class T> bool AreEqual(const qx3dBoundingBox<T>& a, const qx3dBoundingBox<T>& b) {
    return CompareBoxes(a, b, qxTraits<T>::Eps);
}

#define QX_PRECISION(T)                                                                                      \
    template bool AreEqual(const qx2dGeometry<T>&, const qx2dGeometry<T>&, bool);                            \
    template bool AreEqual(const qx3dGeometry<T>&, const qx3dGeometry<T>&, bool);                            \
    template bool AreEqual(const qx2dBoundingBox<T>&, const qx2dBoundingBox<T>&);                            \
    template bool AreEqual(const qx3dBoundingBox<T>&, const qx3dBoundingBox<T>&);
// The template bodies are in this file, so other files can link only with the scalar types listed
// here.
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam::qxIsEqual
