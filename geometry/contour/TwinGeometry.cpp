/*
 * Decides whether two elements agree up to rounding, by dispatching twice. The second element
 * tells its kind to TwinCheckVisitor, which builds another visitor for just that kind and sends it
 * to the first element. Only if the kinds are the same does an overload of AreTwins compare the
 * two. Contours call IsTwinGeometry again for each pair of elements, so nested ones are compared
 * in depth.
 */
#include "geometry/contour/TwinGeometry.h"

#include "geometry/contour/GeometryTraits.h"
#include "geometry/contour/SignedArea.h"
#include "geometry/contour/qxScaleCalculator.h"
#include "geometry/core/qxScalarMath.h"

#include <algorithm>

namespace cadcam {
namespace {

// Points are near within a square, not a circle: x and y may each differ by the full tolerance.
// That is Eps times the larger scale of the two elements, so swapping them doesn't change it.
template<class T> class NearPoints {
public:
    template<class E>
    NearPoints(const E& a, const E& b)
        : mTolerance(qxTraits<T>::Eps *
                     std::max(qxScaleCalculator::Calculate<T>(a), qxScaleCalculator::Calculate<T>(b))) {}
    bool operator()(const qxTPoint2d<T>& p, const qxTPoint2d<T>& q) const {
        return std::abs(p.x - q.x) <= mTolerance && std::abs(p.y - q.y) <= mTolerance;
    }

private:
    T mTolerance;
};

// Goes half the sweep from the start, with its sign: a stored start of 90 and a sweep of -180 give
// the angle 0, the rightmost point of the circle.
template<class T> qxTPoint2d<T> MiddleOf(const qx2dArc<T>& arc) {
    const T angle = arc.GetStoredStartAngle() + arc.GetStoredSweepAngle() / 2;
    return arc.GetCenter() + qxTPoint2d<T>(mathdef::CosDeg(angle), mathdef::SinDeg(angle)) * arc.GetRadius();
}

// Holds even for points in the same place. A contour that contains a point therefore has no twin,
// not even itself.
template<class T> bool AreTwins(const qx2dPoint<T>&, const qx2dPoint<T>&) {
    return false;
}
template<class T> bool AreTwins(const qx2dLine<T>& a, const qx2dLine<T>& b) {
    const NearPoints<T> areNear(a, b);
    // Start is compared with start, so the same line run backwards is no twin.
    return areNear(a.GetStartPoint(), b.GetStartPoint()) && areNear(a.GetEndPoint(), b.GetEndPoint());
}
template<class T> bool AreTwins(const qx2dArc<T>& a, const qx2dArc<T>& b) {
    const NearPoints<T> areNear(a, b);
    // The ends alone don't fix an arc, as a flat and a steep one can share them, hence the middle.
    // The sign of the sweep tells apart full circles run in opposite directions, whose ends and
    // middles are the same.
    return areNear(a.GetStartPoint(), b.GetStartPoint()) && areNear(a.GetEndPoint(), b.GetEndPoint()) &&
           areNear(MiddleOf(a), MiddleOf(b)) && GetSign(a.GetSweepAngle()) == GetSign(b.GetSweepAngle());
}
template<class T> bool AreTwins(const qx2dContour<T>& a, const qx2dContour<T>& b) {
    // This form of std::equal compares the counts as well. Elements are paired by position, so the
    // same closed outline begun at another element isn't recognized. Two empty contours are twins.
    return std::equal(a.GetElements().begin(), a.GetElements().end(), b.GetElements().begin(),
                      b.GetElements().end(),
                      [](const auto& p, const auto& q) { return IsTwinGeometry<T>(*p, *q); });
}

// Compares the visited element with another one of the kind G.
template<class T, class G> class IsTemplateGeometryWithinToleranceVisitor : public qx2dTraits<T>::Visitor {
public:
    explicit IsTemplateGeometryWithinToleranceVisitor(const G& other)
        : qx2dTraits<T>::Visitor(ThrowNotImplemented), mOther(other) {}
    using qx2dTraits<T>::Visitor::Visit;
    void Visit(const qx2dContour<T>& g) override { Compare(g); }
    void Visit(const qx2dArc<T>& g) override { Compare(g); }
    void Visit(const qx2dLine<T>& g) override { Compare(g); }
    void Visit(const qx2dPoint<T>& g) override { Compare(g); }

    bool result = false;

private:
    template<class E> void Compare(const E& visited) {
        // Decided at compile time, because AreTwins has overloads only for two elements of the
        // same kind.
        if constexpr (std::is_same_v<E, G>)
            result = AreTwins(mOther, visited);
        else
            result = false;
    }

    const G& mOther;
};

template<class T> class TwinCheckVisitor : public qx2dTraits<T>::Visitor {
public:
    explicit TwinCheckVisitor(const qx2dGeometry<T>& other)
        : qx2dTraits<T>::Visitor(ThrowNotImplemented), mOther(other) {}
    using qx2dTraits<T>::Visitor::Visit;
    void Visit(const qx2dContour<T>& g) override { Compare(g); }
    void Visit(const qx2dArc<T>& g) override { Compare(g); }
    void Visit(const qx2dLine<T>& g) override { Compare(g); }
    void Visit(const qx2dPoint<T>& g) override { Compare(g); }

    bool result = false;

private:
    template<class E> void Compare(const E& visited) {
        // The kind of visited is settled here and becomes a template argument; the kind of mOther
        // is found by the second visit.
        IsTemplateGeometryWithinToleranceVisitor<T, E> visitor(visited);
        mOther.AcceptVisitor(visitor);
        result = visitor.result;
    }

    const qx2dGeometry<T>& mOther;
};

} // namespace

template<class T> bool IsTwinGeometry(const qx2dGeometry<T>& a, const qx2dGeometry<T>& b) {
    TwinCheckVisitor<T> visitor(a);
    b.AcceptVisitor(visitor);
    return visitor.result;
}

template bool IsTwinGeometry(const qx2dGeometry<float>&, const qx2dGeometry<float>&);
template bool IsTwinGeometry(const qx2dGeometry<double>&, const qx2dGeometry<double>&);

} // namespace cadcam
