/*
 * Straightens polylines and contours by joining runs of points that one chord can replace within
 * the tolerance. The Eliminate variants rely on GetEliminatedPolyline, which walks from kept point
 * to kept point and may then remove a start that lies on a straight run. For contours,
 * ContourEliminator gathers neighbouring lines, and arcs flat enough to be one, into a polyline,
 * and hands other arcs to the arc merger. Lines and arcs never wait at the same time, as adding
 * one kind first writes out the other, which keeps the order of the contour.
 */
#include "geometry/reduction/qxParallelSegmentsEliminator.h"

#include "geometry/contour/ArcOrLineVisitors.h"
#include "geometry/contour/NegligibleLength.h"
#include "geometry/contour/qx2dArcMerger.h"
#include "geometry/contour/qx2dContourUtils.h"
#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/contour/qxPolyLineUtils.h"
#include "geometry/joining/GapMidpoints.h"
#include "geometry/reduction/ChordWalk.h"

#include <optional>

namespace cadcam {
namespace {

// The share of the whole progress, from 0 to 1, that one polyline covers.
struct ProgressRange {
    double low = 0, high = 1;
};

// Where the polyline starts, it may run straight on. The points that were left out on both sides of the start
// have to lie near the new segment too.
template<class P>
void DropStraightStart(P& closed, const std::vector<qxPointOf<P>>& leftOut, qxScalarOf<P> tolerance) {
    auto& points = closed.GetPoints();
    if (points.size() < 4 || points.front() != points.back()) return;
    const qxPointOf<P> second = points[1], beforeLast = *(points.end() - 2);
    const bool areNear = std::all_of(leftOut.begin(), leftOut.end(), [&](const auto& point) {
        return qxMinSquaredDistance::SquaredDistancePointToSegment(point, second, beforeLast) <=
               tolerance * tolerance;
    });
    if (!areNear) return;
    // Without the start, the rest has to differ from the new first point, or closing would leave
    // an outline of one point.
    const bool hasExtent = std::any_of(points.begin() + 2, points.end() - 1, [&second](const auto& point) {
        return SquaredDistance(point, second) > qxTraits<qxScalarOf<P>>::Eps2;
    });
    if (!hasExtent) return;
    // Both copies of the start go before Close runs, which has to join the new ends.
    points.pop_back();
    points.erase(points.begin());
    closed.Close();
}

template<class P>
P GetEliminatedPolyline(const P& source, qxScalarOf<P> tolerance, bool keepStartPoint,
                        const qxParallelSegmentsEliminator::Progress& progress = {},
                        const ProgressRange& range = {}) {
    const auto& points = source.GetPoints();
    if (points.size() < 3) return source;
    const auto report = [&](std::size_t point) {
        // The second of four polylines has the range 0.25 to 0.5, so point 50 of 100 reports
        // 0.375.
        if (progress)
            progress->SetProgress(double(point) * (range.high - range.low) / double(points.size()) +
                                  range.low);
    };

    P result;
    qxPolyLineAppender<P> appender(result);
    appender.AppendPoint(points.front());
    ChordWalk<qxPointOf<P>> walk(points, tolerance);
    const std::size_t last = points.size() - 1;
    std::size_t second = 0, beforeLast = 0;
    for (std::size_t kept = 0; kept != last;) {
        const std::size_t before = kept, count = result.GetPoints().size();
        kept = walk.FindEnd(kept, last, report);
        appender.AppendPoint(points[kept]);
        if (result.GetPoints().size() == count) continue; // it repeats the point before
        // Indices are taken only when a point was added, so beforeLast and second stay the given
        // points next to the start in the result.
        beforeLast = before;
        if (second == 0) second = kept;
    }
    // The end was left out where it repeats the point before.
    if (result.GetPoints().size() > 1 && source.IsClosed()) result.GetPoints().back() = points.back();
    if (!keepStartPoint) {
        // What the chords beside the start left out, with the start itself. If 0, 3, 7 and 9 are
        // kept of ten points, these are 8, 9, 0, 1 and 2, all of which have to be near a segment
        // between 3 and 7.
        std::vector<qxPointOf<P>> aroundStart(points.begin() + std::ptrdiff_t(beforeLast) + 1, points.end());
        aroundStart.insert(aroundStart.end(), points.begin(), points.begin() + std::ptrdiff_t(second));
        DropStraightStart(result, aroundStart, tolerance);
    }
    // A closed polyline whose walk leaves a single point is returned unchanged.
    if (result.GetPoints().size() == 1 && source.IsClosed()) return source;
    return result;
}

template<class P>
void EliminateEach(std::vector<P>& polyLines, qxScalarOf<P> tolerance, bool keepStartPoint,
                   const qxParallelSegmentsEliminator::Progress& progress) {
    const double count = double(polyLines.size());
    // Each polyline gets an equal share, whatever its number of points. An empty list never
    // divides by count.
    for (std::size_t i = 0; i < polyLines.size(); ++i)
        polyLines[i] = GetEliminatedPolyline(polyLines[i], tolerance, keepStartPoint, progress,
                                             {double(i) / count, double(i + 1) / count});
}

[[noreturn]] void Fail(const char* operation, const char* message) {
    throw misc::qxException(0, std::string("cadcam::qxParallelSegmentsEliminator::") + operation + ": " +
                                   message);
}

// Passes on a contour's elements. Lines wait until an arc follows, and arcs until a line does.
template<class T> class ContourEliminator {
public:
    using Point = qxTPoint2d<T>;
    using Element = misc::qxAutoPointer<qx2dGeometry<T>>;

    ContourEliminator(T tolerance, bool keepStartPoint)
        : mTolerance(tolerance), mKeepStartPoint(keepStartPoint) {}

    void Add(const Element& element) {
        qx2dArcOrLineConstVisitor<T> kind;
        std::as_const(*element).AcceptVisitor(kind);
        // An arc that passes for a chord joins the lines, and only its ends matter from then on.
        if (kind.arc && !IsChord(*kind.arc))
            AddArc(element);
        else
            AddLine(element->GetStartPoint(), element->GetEndPoint());
    }

    qx2dContour<T> Finish(const Point& end) {
        // Arcs go first: if any wait, no lines do, and what isAlone finds has to include them.
        AppendMergedArcs();
        // Among arcs the lines have to begin where the last arc ends, even where they run in a circle.
        const bool isAlone = mOutput.GetElements().empty();
        // The call comes before isAlone because it writes out the lines. A contour of lines alone
        // may lose its start point and may come out empty, which Eliminate deals with.
        if (AppendEliminatedPolyline(end, mKeepStartPoint || !isAlone) || isAlone) return std::move(mOutput);
        // The last element is built anew to lead to the end, so that lines too short to stay leave
        // no gap.
        const Element last = mOutput.GetElements().back();
        mOutput.EditElements().pop_back();
        AppendReconstructed<T>(*last, Point(last->GetStartPoint()), end, mOutput);
        return std::move(mOutput);
    }

private:
    // A flat arc that goes on with the circle of those before it stays with them.
    bool IsChord(const qx2dArc<T>& arc) const {
        const Point &start = arc.GetStartPoint(), &end = arc.GetEndPoint();
        // Without a distance between its ends, as in a full circle, an arc has no chord to stand
        // for it.
        if (!IsArcFlat(arc) || SquaredDistance(start, end) <= qxTraits<T>::Eps2) return false;
        const auto* last = mArcs.empty() ? nullptr : dynamic_cast<const qx2dArc<T>*>(&*mArcs.back());
        qx2dArc<T> merged;
        return !last || !qx2dArcMerger::IsPossibleToMergeArcs(*last, arc, mTolerance, merged);
    }
    bool IsArcFlat(const qx2dArc<T>& arc) const {
        if (arc.GetLength() <= mTolerance) return true;
        const Point middle = qxGeometryEvaluator::GetPointFromParameter(arc, T(0.5));
        // The middle is the point of the arc farthest from its chord. With radius 10 and 10
        // degrees that is about 0.038, flat at tolerance 0.05.
        return qxMinSquaredDistance::SquaredDistancePointToSegment(
                   middle, arc.GetStartPoint(), arc.GetEndPoint()) <= mTolerance * mTolerance;
    }

    void AddLine(const Point& start, const Point& end) {
        AppendMergedArcs();
        // Elements follow each other without gaps, so after the first start only the ends are
        // needed.
        if (mLines.GetPoints().empty()) mLines.AddPointIfDistinct(start);
        mLines.AddPointIfDistinct(end);
    }

    void AddArc(const Element& arc) {
        // Read before the lines are written out, as that empties them.
        const Point start = mLines.GetPoints().empty() ? arc->GetStartPoint() : mLines.GetStartPoint();
        if (AppendEliminatedPolyline(arc->GetStartPoint(), true)) {
            mArcs.push_back(arc);
            return;
        }
        // The lines came down to a point, so the arc is built anew from where they began, to keep
        // the contour continuous.
        qx2dContour<T> extended;
        AppendReconstructed<T>(*arc, start, Point(arc->GetEndPoint()), extended);
        mArcs.insert(mArcs.end(), extended.GetElements().begin(), extended.GetElements().end());
    }

    void AppendMergedArcs() {
        if (mArcs.empty()) return;
        qx2dArcMerger::MergeArcs(mArcs, mTolerance);
        for (const Element& arc : mArcs) mOutput.AddGeometry(arc);
        mArcs.clear();
    }

    // False when the lines shrink to a point, so that an arc beside them has to bridge what is left.
    bool AppendEliminatedPolyline(const Point& end, bool keepStartPoint) {
        // No lines means no gap either.
        if (mLines.GetPoints().empty()) return true;
        // A single point is also where the lines begin and is left alone.
        if (mLines.GetPoints().size() > 1) // the last points may have been left out, as they coincide
            qxParallelSegmentsEliminator::CorrectPolylineLastPoint(mLines, end);
        const qx2dPolyLine<T> kept = GetEliminatedPolyline(mLines, mTolerance, keepStartPoint);
        const auto& points = kept.GetPoints();
        for (std::size_t i = 1; i < points.size(); ++i)
            mOutput.AddGeometry(Element(new qx2dLine<T>(points[i - 1], points[i])));
        mLines.GetPoints().clear();
        return points.size() > 1;
    }

    const T mTolerance;
    const bool mKeepStartPoint;
    qx2dContour<T> mOutput;
    qx2dPolyLine<T> mLines;
    qx2dArcMerger::Elements<T> mArcs;
};

} // namespace

template<class T>
void qxParallelSegmentsEliminator::Eliminate(qx2dPolyLine<T>& polyLine, T tolerance, bool keepStartPoint,
                                             Progress progress) {
    polyLine = GetEliminatedPolyline(polyLine, tolerance, keepStartPoint, progress);
}
template<class T>
void qxParallelSegmentsEliminator::Eliminate(qx3dPolyLine<T>& polyLine, T tolerance, bool keepStartPoint,
                                             Progress progress) {
    polyLine = GetEliminatedPolyline(polyLine, tolerance, keepStartPoint, progress);
}
template<class T>
void qxParallelSegmentsEliminator::Eliminate(std::vector<qx2dPolyLine<T>>& polyLines, T tolerance,
                                             bool keepStartPoint, Progress progress) {
    EliminateEach(polyLines, tolerance, keepStartPoint, progress);
}
template<class T>
void qxParallelSegmentsEliminator::Eliminate(std::vector<qx3dPolyLine<T>>& polyLines, T tolerance,
                                             bool keepStartPoint, Progress progress) {
    EliminateEach(polyLines, tolerance, keepStartPoint, progress);
}

template<class T>
void qxParallelSegmentsEliminator::CorrectPolylineLastPoint(qx2dPolyLine<T>& polyLine,
                                                            const qxTPoint2d<T>& point) {
    if (polyLine.GetPoints().empty()) return;
    // The end moves by no more than Eps; anything farther throws. The first point of a closed
    // polyline does not follow.
    if (SquaredDistance(polyLine.GetEndPoint(), point) > qxTraits<T>::Eps2)
        Fail("CorrectPolylineLastPoint", "Can't move polyline end point that far.");
    polyLine.GetPoints().back() = point;
}

template<class T>
void qxParallelSegmentsEliminator::Eliminate(qx2dContour<T>& contour, T tolerance, bool keepStartPoint) {
    if (contour.GetElements().empty()) return;
    if (!contour.IsValid(0)) Fail("Eliminate", "Can't eliminate non continuous contour.");
    // Add would take any other curve for a line between its ends, so such a contour is flattened
    // first. flat holds those elements until the loop is done.
    std::optional<qx2dContour<T>> flat;
    const auto& elements = contour.GetElements();
    const bool isFlat = std::all_of(elements.begin(), elements.end(), [](const auto& element) {
        return qxGeometryUtils::IsLine<T>(*element) || qxGeometryUtils::IsArc<T>(*element);
    });
    if (!isFlat) flat = qx2dContourUtils::FlattenContour(contour);

    // The end comes from the contour itself rather than from the flattened copy, so it stays
    // exact.
    const qxTPoint2d<T> start = contour.GetStartPoint(), end = contour.GetEndPoint();
    ContourEliminator<T> eliminator(tolerance, keepStartPoint);
    for (const auto& element : flat ? flat->GetElements() : elements) eliminator.Add(element);
    qx2dContour<T> eliminated = eliminator.Finish(end);
    if (eliminated.GetElements().empty()) {
        // An empty result leaves a negligible contour, or one whose ends meet, as it was, since a
        // line between the ends would have next to no length; others become that one line.
        if (IsContourLengthNegligible(contour) || start == end) return;
        eliminated.AddGeometry(misc::qxAutoPointer<qx2dGeometry<T>>(new qx2dLine<T>(start, end)));
    }
    // Assigned last, so the contour is unchanged if anything above throws.
    contour = std::move(eliminated);
}

template<class T>
void qxParallelSegmentsEliminator::Eliminate(std::vector<qx2dContour<T>>& contours, T tolerance,
                                             bool keepStartPoint) {
    // If one contour throws, those before it are already changed.
    for (qx2dContour<T>& contour : contours) Eliminate(contour, tolerance, keepStartPoint);
}

// The templates are defined here and not in the header, so other files can use only the types
// instantiated below. Contours take no progress.
#define QX_OUTLINE(Outline, T)                                                                               \
    template void qxParallelSegmentsEliminator::Eliminate(Outline<T>&, T, bool, Progress);                   \
    template void qxParallelSegmentsEliminator::Eliminate(std::vector<Outline<T>>&, T, bool, Progress);
#define QX_PRECISION(T)                                                                                      \
    QX_OUTLINE(qx2dPolyLine, T)                                                                              \
    QX_OUTLINE(qx3dPolyLine, T)                                                                              \
    template void qxParallelSegmentsEliminator::CorrectPolylineLastPoint(qx2dPolyLine<T>&,                   \
                                                                         const qxTPoint2d<T>&);              \
    template void qxParallelSegmentsEliminator::Eliminate(qx2dContour<T>&, T, bool);                         \
    template void qxParallelSegmentsEliminator::Eliminate(std::vector<qx2dContour<T>>&, T, bool);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam
