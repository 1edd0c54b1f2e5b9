/*
 * Rebuilds a contour so that its elements join exactly. Empty containers are dropped first, then a
 * visitor takes the elements in order and holds back the last line or arc until ConnectPoint
 * learns where the next one begins. Gaps within the tolerance are closed by moving an end where
 * possible, wider ones by a connecting line. The Visit methods share the current position, the
 * element that waits and the output, so elements have to arrive in contour order. Nested contours
 * are closed by a visitor of their own.
 */
#include "geometry/joining/qx2dContourGapCloser.h"

#include "geometry/contour/ArcOrLineVisitors.h"
#include "geometry/core/qxScalarMath.h"
#include "geometry/joining/NearlyFullArc.h"
#include "platform/DebugOutput.h"

#include <optional>
#include <tuple>

namespace cadcam::qx2dContourGapCloser {
namespace {

// Polylines without points and contours without elements have no ends that could be joined.
template<class T> class EmptyNestedContainersRemover : public qx2dGeometryVisitorParam<T> {
public:
    EmptyNestedContainersRemover()
        : qx2dGeometryVisitorParam<T>([this](qx2dGeometry<T>&) { mIsEmpty = false; }) {}
    using qx2dGeometryVisitorParam<T>::Visit;
    void Visit(qx2dPolyLine<T>& polyLine) override { mIsEmpty = polyLine.GetPoints().empty(); }
    void Visit(qx2dContour<T>& contour) override {
        // The elements go first, as a contour that holds nothing but empty polylines is empty
        // itself. The flag is set afterwards because the recursion has overwritten it.
        RemoveEmptyElements(contour);
        mIsEmpty = contour.GetElements().empty();
    }

    void RemoveEmptyElements(qx2dContour<T>& contour) {
        contour.EditElements().remove_if([this](const auto& element) {
            element->AcceptVisitor(*this);
            return mIsEmpty;
        });
    }

private:
    bool mIsEmpty = false;
};

// Moves the end of an arc and keeps its start, its sweep and its direction. False when there is no such arc.
template<class T> bool FitArcEndToPoint(qx2dArc<T>& arc, const qxTPoint2d<T>& end) {
    const qxTPoint2d<T> start = arc.GetStartPoint(), half = (end - start) / T(2);
    if (arc.GetEndPoint() == end) return true;
    // The same sweep over a new chord needs a radius of half the chord / sin(sweep / 2). For a
    // quarter circle with a new chord of 10 this is 5 / 0.7071 = 7.07, with the center 5 away from
    // the chord. Without a chord, or with a sine of 0, no radius can be derived.
    const T halfLength = half.Length(), sine = std::abs(mathdef::SinDeg(arc.GetSweepAngle() / 2));
    if (halfLength <= qxTraits<T>::Eps || sine == 0) return false;

    const T radius = halfLength / sine,
            height = std::sqrt(std::max(T(0), radius * radius - halfLength * halfLength));
    const qxTPoint2d<T> toCenter = qxTPoint2d<T>(-half.y, half.x) * (height / halfLength),
                        left = start + half + toCenter, right = start + half - toCenter;
    // Two centers fit the chord, one on each side. The one nearer to the old center is taken,
    // since the absolute value of the sine no longer tells a sweep above 180 degrees from one
    // below.
    const bool isRightNearer =
        SquaredDistance(right, arc.GetCenter()) < SquaredDistance(left, arc.GetCenter());
    arc = qx2dArc<T>(isRightNearer ? right : left, start, end, arc.IsClockwise());
    return true;
}

// The last line or arc waits until it is known where the next element begins, as its end may have to move.
template<class T> class qx2dGapCloserVisitor : public qx2dGeometryConstVisitor<T> {
public:
    using Point = qxTPoint2d<T>;

    qx2dGapCloserVisitor(T tolerance, bool mayChangeArcs)
        : mTolerance(tolerance), mMayChangeArcs(mayChangeArcs) {}

    // Ends within the tolerance of the wanted ones are moved there.
    qx2dContour<T> Close(const qx2dContour<T>& contour, const std::optional<Point>& wantedStart = {},
                         const std::optional<Point>& wantedEnd = {}) {
        const Point &start = contour.GetStartPoint(), &end = contour.GetEndPoint();
        const bool isClosed = IsWithinTolerance(start, end);
        // At first nothing waits: equal mStart and mEnd stand for a line without length, which
        // Emit leaves out.
        mStart = mEnd = wantedStart && IsWithinTolerance(*wantedStart, start) ? *wantedStart : start;
        mTargetEnd = isClosed ? mStart : wantedEnd && IsWithinTolerance(*wantedEnd, end) ? *wantedEnd : end;
        for (const auto& element : contour.GetElements()) std::as_const(*element).AcceptVisitor(*this);
        ConnectPoint(mTargetEnd, isClosed);
        return std::move(mOutput);
    }

    using qx2dGeometryConstVisitor<T>::Visit;
    void Visit(const qx2dCurve<T>&) override {
        throw misc::qxException(0, "Contour gap closing is not implemented for qx2dCurve segment.");
    }
    void Visit(const qx2dPoint<T>& point) override { ConnectPoint(point.GetPoint(), false); }
    void Visit(const qx2dLine<T>&) override;
    void Visit(const qx2dArc<T>&) override;
    void Visit(const qx2dPolyLine<T>&) override;
    void Visit(const qx2dContour<T>&) override;

private:
    bool IsWithinTolerance(const Point& a, const Point& b) const {
        return mTolerance * mTolerance >= SquaredDistance(a, b);
    }
    bool ConnectPoint(const Point&, bool force);
    void CloseGapAfterArc(const Point&);
    void EmitPending();
    template<class Element> void Emit(const Element& element) {
        if (element.GetLength() != 0)
            mOutput.AddGeometry(misc::qxAutoPointer<qx2dGeometry<T>>(new Element(element)));
    }

    const T mTolerance;
    const bool mMayChangeArcs;
    qx2dContour<T> mOutput;
    Point mTargetEnd;
    Point mStart, mEnd; // of the element that waits: a line, unless there is an arc
    std::optional<qx2dArc<T>> mArc;
};

// False when the output doesn't reach the point: it is near enough, and nothing waits that could be moved.
template<class T> bool qx2dGapCloserVisitor<T>::ConnectPoint(const Point& point, bool force) {
    if (mEnd == point) {
        EmitPending();
        return true;
    }
    if (!IsWithinTolerance(mEnd, point)) {
        EmitPending();
    } else if (mArc) {
        if (mMayChangeArcs) {
            CloseGapAfterArc(point);
            return true;
        }
        EmitPending();
        if (!force) return false;
    } else if (mStart == mEnd && !force) {
        // The next element then begins at mEnd instead of at the point, so it is its start that
        // moves over the gap.
        return false;
    }
    // This either moves the end of the waiting line or, when nothing waits any more, draws a new
    // line to the point.
    mEnd = point;
    EmitPending();
    return true;
}

template<class T> void qx2dGapCloserVisitor<T>::EmitPending() {
    if (mArc)
        Emit(*mArc);
    else
        Emit(qx2dLine<T>(mStart, mEnd));
    mArc.reset();
    mStart = mEnd;
}

template<class T> void qx2dGapCloserVisitor<T>::CloseGapAfterArc(const Point& point) {
    // An arc of 350 degrees goes out as two of 175, and only the second one changes its shape.
    if (IsNearlyFullArc(*mArc)) {
        const auto [first, second] = HalveArc(*mArc);
        Emit(first);
        mArc = second;
    }
    const bool isFitted = FitArcEndToPoint(*mArc, point);
    EmitPending();
    mEnd = point;
    // When no arc fits, this draws a line from the arc's old end to the point. Setting mStart
    // afterwards keeps the shift of a fitted arc from being taken for a line that waits.
    if (!isFitted) EmitPending();
    mStart = point;
}

template<class T> void qx2dGapCloserVisitor<T>::Visit(const qx2dLine<T>& line) {
    // Gaps left by dropped lines add up, as mEnd stays: with a tolerance of 1 and three lines of
    // 0.6 in one direction, the next element finds a gap of 1.8 and gets a connecting line.
    if (mTolerance >= line.GetLength()) return;
    ConnectPoint(line.GetStartPoint(), false);
    mEnd = line.GetEndPoint();
}

template<class T> void qx2dGapCloserVisitor<T>::Visit(const qx2dArc<T>& original) {
    if (mTolerance >= original.GetRadius() || mTolerance >= original.GetLength()) return;
    const bool isStraight = mTolerance >= std::abs(original.GetSweepAngle());
    if (isStraight) return Visit(qx2dLine<T>(original.GetStartPoint(), original.GetEndPoint()));
    qx2dArc<T> arc = original;
    if (!ConnectPoint(arc.GetStartPoint(), !mMayChangeArcs)) {
        // Nothing waits, so that the arc's own start moves.
        std::optional<qx2dArc<T>> rest;
        if (IsNearlyFullArc(arc)) std::tie(arc, rest) = HalveArc(arc);
        // FitArcEndToPoint moves only ends, so the arc is turned round to make its start one, and
        // turned back afterwards.
        arc.Reverse();
        const bool isFitted = FitArcEndToPoint(arc, mEnd);
        arc.Reverse();
        if (!isFitted) {
            mEnd = arc.GetStartPoint();
            EmitPending();
        }
        if (rest) {
            Emit(arc);
            arc = *rest;
        }
    }
    mStart = arc.GetStartPoint();
    mEnd = arc.GetEndPoint();
    mArc = arc;
}

template<class T> void qx2dGapCloserVisitor<T>::Visit(const qx2dPolyLine<T>& polyLine) {
    const auto& points = polyLine.GetPoints();
    ConnectPoint(points.front(), false);
    qx2dPolyLine<T> thinned({mEnd});
    // Distances are measured from the last point kept, so a chain of small steps doesn't vanish:
    // with a tolerance of 1, inner points at 0.4, 0.9 and 1.3 after a start at 0 leave just the
    // one at 1.3.
    const auto add = [&](const Point& point) {
        if (!IsWithinTolerance(thinned.GetEndPoint(), point)) thinned.AddPointIfDistinct(point);
    };
    for (std::size_t i = 1; i + 1 < points.size(); ++i) add(points[i]);
    // The polyline is emitted at once and can't be changed later, so its last point is moved to
    // the wanted end now.
    if (points.size() > 1) add(IsWithinTolerance(points.back(), mTargetEnd) ? mTargetEnd : points.back());
    mStart = mEnd = thinned.GetEndPoint();
    mOutput.AddGeometry(misc::qxAutoPointer<qx2dGeometry<T>>(new qx2dPolyLine<T>(thinned)));
}

// It stays a contour of its own, whose arcs keep their shape.
template<class T> void qx2dGapCloserVisitor<T>::Visit(const qx2dContour<T>& nested) {
    // The nested contour gets the present position and the final end as its wanted ends, so that
    // it gives way rather than what is already placed.
    const qx2dContour<T> closed = qx2dGapCloserVisitor(mTolerance, false).Close(nested, mEnd, mTargetEnd);
    if (closed.GetElements().empty()) return;
    ConnectPoint(closed.GetStartPoint(), true);
    mStart = mEnd = closed.GetEndPoint();
    mOutput.AddGeometry(misc::qxAutoPointer<qx2dGeometry<T>>(new qx2dContour<T>(closed)));
}

} // namespace

template<class T> qx2dContour<T> CloseGaps(const qx2dContour<T>& contour, T tolerance, bool mayChangeArcs) {
    qx2dContour<T> cleaned(contour);
    if (cleaned.GetElements().empty()) return cleaned;
    EmptyNestedContainersRemover<T>().RemoveEmptyElements(cleaned);
    qx2dContour<T> closed;
    if (!cleaned.GetElements().empty())
        closed = qx2dGapCloserVisitor<T>(tolerance, mayChangeArcs).Close(cleaned);
    if (closed.GetElements().empty())
        platform::WriteDebugOutput(
            u"cadcam::qx2dContourGapCloser::CloseGaps:\tWarning: contour degenerated to zero: all segments "
            u"were smaller than specified tolerance, returning empty contour !!\n");
    else if (!closed.IsValid(0))
        throw misc::qxException(0, "Contounr gap closing failed!");
    return closed;
}

template qx2dContour<float> CloseGaps(const qx2dContour<float>&, float, bool);
template qx2dContour<double> CloseGaps(const qx2dContour<double>&, double, bool);

} // namespace cadcam::qx2dContourGapCloser
