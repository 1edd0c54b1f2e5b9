/*
 * Cuts lines and arcs by a directed segment and sorts the pieces into those on its left and those
 * on its right. For an arc, the crossings are computed in double and turned into piece ends, given
 * as parts of the arc's length; each piece then gets a reference point that decides its side. An
 * arc whose pieces all lie on one side is handed over whole. A line is cut once at most, and its
 * split can be reported as impossible.
 */
#include "geometry/splitting/SplitByLine.h"

#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/utilities/WMAdapter.h"

#include <algorithm>

namespace intersect {
namespace {

using Point = qxTPoint2d<double>;

// Elements aren't cut this close to their ends.
constexpr double NearEnd = 1e-6;

// How far a point lies to the right of the line, times the line's length.
template<class T> double MeasureToTheRight(const qx2dLine<T>& line, const qxTPoint2d<T>& point) {
    // Widened to double before subtracting, so that float coordinates lose less in the
    // differences. For a line from (0, 0) to (10, 0), the point (3, -2) gives 20, its distance of
    // 2 times the length 10. Points on the left give negative values.
    const Point start(line.GetStartPoint()), end(line.GetEndPoint());
    return Cross(Point(point) - start, end - start);
}
// A point on the line isn't right of it.
template<class T> bool IsPointRightOfLine(const qx2dLine<T>& line, const qxTPoint2d<T>& point) {
    return MeasureToTheRight(line, point) > 0;
}

template<class T, class E>
void AddBySide(const E& element, const qx2dLine<T>& splitter, const qxTPoint2d<T>& reference,
               qx2dPieces<T>& left, qx2dPieces<T>& right) {
    (IsPointRightOfLine(splitter, reference) ? right : left).emplace_back(new E(element));
}

// Float can't hold the ends of shorter arcs at this distance from the origin, nor their angles.
template<class T> double GetShortestArc(const qx2dArc<T>& arc) {
    return std::max(NearEnd, 2 * double(qxTraits<T>::Eps) * (arc.GetCenter().Length() + arc.GetRadius()));
}

// Crossings with a long line can miss the circle by more than an arc's ends may.
template<class T> qxTPoint2d<T> MoveOntoCircle(const qx2dArc<T>& arc, const qxTPoint2d<T>& point) {
    const Point center(arc.GetCenter()), radius = Point(point) - center;
    // A quarter of the rounding part of GetShortestArc. Within it the point stays the same to the
    // bit; beyond it, the point moves along its radius.
    const double tolerance = qxTraits<T>::Eps * (center.Length() + arc.GetRadius()) / 2;
    if (std::abs(radius.Length() - arc.GetRadius()) <= tolerance) return point;
    return qxTPoint2d<T>(center + radius.GetNormalized() * double(arc.GetRadius()));
}

// A place along an arc, as a part of its length.
template<class T> struct Cut {
    double parameter;
    qxTPoint2d<T> point;
};

// Where the arc crosses the segment, in order along the arc.
template<class T> std::vector<Cut<T>> FindCrossings(const qx2dArc<T>& arc, const qx2dLine<T>& splitter) {
    const Point start(splitter.GetStartPoint()), along = Point(splitter.GetEndPoint()) - start,
                                                 center(arc.GetCenter());
    const double length = along.Length(), radius = arc.GetRadius();
    if (length == 0 || arc.GetLength() == 0) return {};
    const Point direction = along / length, normal(-direction.y, direction.x);
    // Positive when the centre is left of the line. With a segment from (0, 0) to (10, 0), a
    // centre at (5, 3) and a radius of 5, the distance is 3, the foot (5, 0) and half the chord 4.
    // The crossings are then (1, 0) and (9, 0), at positions 0.1 and 0.9.
    const double distance = Cross(direction, center - start);
    if (std::abs(distance) >= radius) return {};

    qx2dArc<double> precise(center, radius, arc.GetStoredStartAngle(), arc.GetStoredSweepAngle());
    if (arc.IsReversed()) precise.Reverse();
    const Point foot = center - distance * normal;
    // The product loses fewer digits than a difference of squares when the line nearly touches the
    // circle.
    const double halfChord = std::sqrt((radius - distance) * (radius + distance));
    std::vector<Cut<T>> cuts;
    for (const double offset : {-halfChord, halfChord}) {
        const Point point = foot + offset * direction;
        const double position = Dot(point - start, direction) / length;
        if (std::abs(position - 0.5) > 0.5 + qxTraits<double>::Eps) continue;
        const double parameter = cadcam::qxGeometryEvaluator::GetProjectionPointParameter(precise, point);
        if (parameter <= 1) cuts.push_back({parameter, MoveOntoCircle(arc, qxTPoint2d<T>(point))});
    }
    // The offsets follow the splitter's direction, not the arc's, and GetPieceEnds needs the cuts
    // in order.
    std::sort(cuts.begin(), cuts.end(),
              [](const auto& a, const auto& b) { return a.parameter < b.parameter; });
    return cuts;
}

// The ends of the pieces. A full circle has no ends of its own: its pieces start at the first crossing.
template<class T> std::vector<Cut<T>> GetPieceEnds(const qx2dArc<T>& arc, const qx2dLine<T>& splitter) {
    std::vector<Cut<T>> cuts = FindCrossings(arc, splitter);
    const double shortest = GetShortestArc(arc) / arc.GetLength();
    if (std::abs(arc.GetSweepAngle()) == 360) {
        // Parameters 0.2 and 0.7 give the pieces 0.2 to 0.7 and 0.7 to 1.2. One crossing alone, or
        // two that almost coincide, can't divide a circle, so the empty result leaves it whole.
        if (cuts.size() < 2) return {};
        const double between = cuts[1].parameter - cuts[0].parameter;
        if (std::min(between, 1 - between) <= shortest) return {};
        cuts.push_back({cuts[0].parameter + 1, cuts[0].point});
        return cuts;
    }
    std::vector<Cut<T>> ends{{0, arc.GetStartPoint()}};
    // A cut too near the previous one or the arc's ends is passed over, and the pieces beside it
    // become one.
    for (const Cut<T>& cut : cuts)
        if (cut.parameter - ends.back().parameter > shortest && 1 - cut.parameter > shortest)
            ends.push_back(cut);
    ends.push_back({1, arc.GetEndPoint()});
    return ends;
}

// The middle of a piece tells on which side it lies. Where it touches the line, the farther quarter does, as
// the line can touch the other one.
template<class T>
qxTPoint2d<T> GetReferencePoint(const qx2dArc<T>& arc, double from, double to, const qx2dLine<T>& line) {
    const auto getPoint = [&](double part) {
        return cadcam::qxGeometryEvaluator::GetPointFromParameter(arc, T(from + part * (to - from)));
    };
    const auto measure = [&](const qxTPoint2d<T>& point) { return std::abs(MeasureToTheRight(line, point)); };
    const qxTPoint2d<T> middle = getPoint(0.5);
    // The measure has the line's length as a factor, so the limit needs it too.
    if (measure(middle) > GetShortestArc(arc) * line.GetLength()) return middle;
    const qxTPoint2d<T> first = getPoint(0.25), last = getPoint(0.75);
    return measure(first) > measure(last) ? first : last;
}

} // namespace

template<class T>
bool SplitLineByLine(const qx2dLine<T>& line, const qx2dLine<T>& splitter, qx2dPieces<T>& left,
                     qx2dPieces<T>& right) {
    const qxTPoint2d<T> start = line.GetStartPoint(), end = line.GetEndPoint();
    std::vector<qxTPoint2d<T>> points;
    const bool isCrossing = cadcam::WMAdapter::IntersectSegments(line, splitter, points);
    // Without a single place to cut, both lists stay as they were and the caller has to decide.
    if (!isCrossing && !points.empty()) return false;

    // Reads points[0], so a crossing must have been reported first. A crossing too near an end
    // doesn't cut: the line goes whole to the side of its middle.
    const auto isFar = [&](const qxTPoint2d<T>& from) { return (points[0] - from).Length() > T(NearEnd); };
    if (isCrossing && isFar(start) && isFar(end)) {
        // The farther end decides, as rounding can put the other one on either side.
        const double ofStart = MeasureToTheRight(splitter, start), ofEnd = MeasureToTheRight(splitter, end);
        // With 3 at the start and 1e-9 at the end, both seem to be on the right. The start counts,
        // so its part goes right and the other one left.
        const bool startsRight = std::abs(ofStart) >= std::abs(ofEnd) ? ofStart > 0 : ofEnd < 0;
        (startsRight ? right : left).emplace_back(new qx2dLine<T>(start, points[0]));
        (startsRight ? left : right).emplace_back(new qx2dLine<T>(points[0], end));
    } else {
        AddBySide(line, splitter, (start + end) / 2, left, right);
    }
    return true;
}

template<class T>
void SplitArcByLine(const qx2dArc<T>& arc, const qx2dLine<T>& splitter, qx2dPieces<T>& left,
                    qx2dPieces<T>& right) {
    const std::vector<Cut<T>> ends = GetPieceEnds(arc, splitter);
    std::vector<qxTPoint2d<T>> references;
    for (std::size_t i = 1; i < ends.size(); ++i)
        references.push_back(GetReferencePoint(arc, ends[i - 1].parameter, ends[i].parameter, splitter));
    const auto isRight = [&](const qxTPoint2d<T>& point) { return IsPointRightOfLine(splitter, point); };
    const auto rightCount = std::count_if(references.begin(), references.end(), isRight);
    // Without references the count is 0 too, so an uncut circle also comes here. The arc is
    // copied, not rebuilt from its ends, which coincide for a full circle.
    if (rightCount == 0 || rightCount == std::ssize(references)) {
        const qxTPoint2d<T> reference =
            references.empty() ? GetReferencePoint(arc, 0, 1, splitter) : references[0];
        AddBySide(arc, splitter, reference, left, right);
        return;
    }
    for (std::size_t i = 0; i < references.size(); ++i)
        AddBySide(qx2dArc<T>(arc.GetCenter(), ends[i].point, ends[i + 1].point, arc.IsClockwise()), splitter,
                  references[i], left, right);
}

template<class T>
void SplitArcAtPoint(const qx2dArc<T>& arc, const qxTPoint2d<T>& point,
                     misc::qxAutoPointer<qx2dGeometry<T>>& first,
                     misc::qxAutoPointer<qx2dGeometry<T>>& second) {
    // This corrects the distance from the centre but not the place along the arc, so the point has
    // to lie within the sweep.
    const qxTPoint2d<T> cut = MoveOntoCircle(arc, point);
    const auto makePiece = [&](const qxTPoint2d<T>& start, const qxTPoint2d<T>& end) {
        return misc::qxAutoPointer<qx2dGeometry<T>>(
            new qx2dArc<T>(arc.GetCenter(), start, end, arc.IsClockwise()));
    };
    // Both pieces exist before either output is assigned, so first or second may be the pointer
    // that holds the arc.
    const auto before = makePiece(arc.GetStartPoint(), cut), after = makePiece(cut, arc.GetEndPoint());
    first = before;
    second = after;
}

#define QX_SPLIT_BY_LINE(T)                                                                                  \
    template bool SplitLineByLine(const qx2dLine<T>&, const qx2dLine<T>&, qx2dPieces<T>&, qx2dPieces<T>&);   \
    template void SplitArcByLine(const qx2dArc<T>&, const qx2dLine<T>&, qx2dPieces<T>&, qx2dPieces<T>&);     \
    template void SplitArcAtPoint(const qx2dArc<T>&, const qxTPoint2d<T>&,                                   \
                                  misc::qxAutoPointer<qx2dGeometry<T>>&,                                     \
                                  misc::qxAutoPointer<qx2dGeometry<T>>&);
QX_SPLIT_BY_LINE(float)
QX_SPLIT_BY_LINE(double)

} // namespace intersect
