/*
 * Cuts arcs at the multiples of 90 degrees that they pass, and rebuilds contours from the pieces.
 * A visitor receives each element of a contour, splits arcs, copies lines and points, and appends
 * the results to the output in their old order. The tolerance is either given for the whole
 * contour or derived for each element from its own scale.
 */
#include "geometry/contour/SplitAtYExtrema.h"

#include "geometry/contour/GeometryTraits.h"
#include "geometry/contour/qxScaleCalculator.h"
#include "geometry/core/qxScalarMath.h"

#include <algorithm>

namespace cadcam {
namespace {

template<class T> class SplitterVisitor : public qx2dTraits<T>::Visitor {
public:
    // Elements without an overload here end in ThrowNotImplemented. The output is held by
    // reference and must outlive the visitor.
    SplitterVisitor(qx2dContour<T>& output, T tolerance)
        : qx2dTraits<T>::Visitor(ThrowNotImplemented), mOutput(output), mTolerance(tolerance) {}
    using qx2dTraits<T>::Visitor::Visit;
    void Visit(const qx2dArc<T>& arc) override {
        for (const qx2dArc<T>& piece : SplitArcAtYExtrema(arc, mTolerance)) Append(piece);
    }
    void Visit(const qx2dLine<T>& line) override { Append(line); }
    void Visit(const qx2dPoint<T>& point) override { Append(point); }

private:
    template<class E> void Append(const E& piece) {
        mOutput.AddGeometry(misc::qxAutoPointer<qx2dGeometry<T>>(new E(piece)));
    }

    qx2dContour<T>& mOutput;
    T mTolerance;
};

} // namespace

template<class T> std::vector<qx2dArc<T>> SplitArcAtYExtrema(const qx2dArc<T>& arc, T tolerance) {
    constexpr int mostQuarters = 8; // from the x axis, either way
    constexpr T eps = qxTraits<T>::Eps;
    const T start = arc.GetStartAngle(), sweep = arc.GetSweepAngle(), radius = arc.GetRadius();
    const T lo = std::min(start, start + sweep), hi = std::max(start, start + sweep);
    const T direction = sweep > 0 ? 1 : sweep < 0 ? -1 : 0;
    std::vector<qxTPoint2d<T>> points{arc.GetStartPoint()};
    for (int quarter = -mostQuarters; quarter <= mostQuarters; ++quarter) {
        // Multiplying by the direction visits the angles in the order in which the arc passes
        // them. From 45 degrees with a sweep of 180 the cuts are at 90 and 180; with a sweep of
        // -180 they are at 0 and -90. Without a sweep no angle passes the next test.
        const T angle = T(90 * quarter) * direction;
        if (!(angle - eps > lo && hi - eps > angle)) continue;
        const double nearerEnd = std::min(hi - angle, angle - lo) * qxTraits<double>::DegToRad;
        // The chord from the cut to the nearer end of the arc. One degree away on a radius of 10
        // it is about 0.17, so a tolerance of 0.2 prevents the cut.
        if (T(std::abs(2 * radius * mathdef::Sin(nearerEnd / 2))) > tolerance)
            points.push_back(arc.GetCenter() +
                             qxTPoint2d<T>(mathdef::CosDeg(angle), mathdef::SinDeg(angle)) * radius);
    }
    points.push_back(arc.GetEndPoint());
    // Only the two ends were collected, so the arc is returned as it is, not rebuilt from its
    // points.
    if (points.size() == 2) return {arc};
    std::vector<qx2dArc<T>> pieces;
    // Neighbouring pieces are built from the same point, so no gap opens between them, and the
    // outer ones keep the ends of the arc.
    for (std::size_t i = 1; i < points.size(); ++i)
        pieces.emplace_back(arc.GetCenter(), points[i - 1], points[i], direction < 0);
    return pieces;
}

template<class T> qx2dContour<T> SplitContourAtYExtrema(const qx2dContour<T>& contour, T tolerance) {
    qx2dContour<T> output;
    SplitterVisitor<T> splitter(output, tolerance);
    for (const auto& element : contour.GetElements()) std::as_const(*element).AcceptVisitor(splitter);
    return output;
}

// An arc that hardly bulges has a far centre, which must not keep the others from being cut.
template<class T> qx2dContour<T> SplitContourAtYExtrema(const qx2dContour<T>& contour) {
    qx2dContour<T> output;
    for (const auto& element : contour.GetElements()) {
        SplitterVisitor<T> splitter(output, qxScaleCalculator::Calculate<T>(*element) * qxTraits<T>::Eps);
        std::as_const(*element).AcceptVisitor(splitter);
    }
    return output;
}

#define QX_PRECISION(T)                                                                                      \
    template std::vector<qx2dArc<T>> SplitArcAtYExtrema(const qx2dArc<T>&, T);                               \
    template qx2dContour<T> SplitContourAtYExtrema(const qx2dContour<T>&, T);                                \
    template qx2dContour<T> SplitContourAtYExtrema(const qx2dContour<T>&);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam
