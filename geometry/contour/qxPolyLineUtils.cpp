/*
 * Measures, compares, cuts, refines and turns polylines. Several functions share one way to name a
 * place: an index parameter, whose whole part is the index of a point and whose fraction runs
 * along the segment after it, so 2.25 lies a quarter of the way from point 2 to point 3. A
 * nearest-point search yields such a parameter, and other functions turn it into a point, a
 * length, a new begin or a cut. Ranges of points include the first index and leave out the last.
 */
#include "geometry/contour/qxPolyLineUtils.h"

#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/core/qxGeometryUtils.h"

#include <cmath>

namespace cadcam {
namespace {

[[noreturn]] void Fail(const char* function, const char* message) {
    throw misc::qxException(0, std::string("cadcam::qxPolyLineUtils::") + function + ": " + message);
}

// Copies from first up to, but without, last; the copy is empty if first isn't below last. The
// callers see to it that last doesn't exceed the point count.
template<class P> P CopyPoints(const P& polyLine, std::size_t first, std::size_t last) {
    P copy;
    qxPolyLineAppender<P> appender(copy);
    for (std::size_t i = first; i < last; ++i) appender.AppendPoint(polyLine.GetPoints()[i]);
    return copy;
}

} // namespace

template<class P> qxScalarOf<P> qxPolyLineUtils::GetMinSegmentLength(const P& polyLine) {
    const auto& points = polyLine.GetPoints();
    if (points.size() < 2)
        Fail("GetMinSegmentLength", "Unable to find min segment length in zero length polygon");
    auto shortest = qxTraits<qxScalarOf<P>>::Huge;
    for (std::size_t i = 1; i < points.size(); ++i)
        shortest = std::min(shortest, (points[i] - points[i - 1]).Length());
    return shortest;
}

// The limit is given squared: to find segments under 0.1, pass 0.01. A segment of exactly the
// limit doesn't count.
template<class P>
bool qxPolyLineUtils::HasSegmentsLessLength(const P& polyLine, qxScalarOf<P> squaredLength) {
    const auto& points = polyLine.GetPoints();
    if (points.size() < 2) Fail("HasSegmentsLessLength", "Unexpected polyline point count");
    for (std::size_t i = 1; i < points.size(); ++i)
        if (SquaredDistance(points[i - 1], points[i]) < squaredLength) return true;
    return false;
}

// Adds up the segments between the points first and last - 1: first = 1 and last = 4 cover the two
// segments 1-2 and 2-3. A range of one point gives 0.
template<class P>
qxScalarOf<P> qxPolyLineUtils::GetSubPolylineLength(const P& polyLine, std::uint64_t first,
                                                    std::uint64_t last) {
    const auto& points = polyLine.GetPoints();
    if (first >= points.size() || last > points.size()) Fail("GetSubPolylineLength", "Index out of range");
    qxScalarOf<P> length = 0;
    for (std::uint64_t i = first + 1; i < last; ++i) length += (points[i] - points[i - 1]).Length();
    return length;
}

template<class C>
qxScalarOf<C> qxPolyLineUtils::GetLengthOnContourFromStartToPoint(const C& contour, const qxPointOf<C>& point,
                                                                  qxScalarOf<C> tolerance) {
    qxScalarOf<C> parameter;
    qxPointOf<C> closest;
    // The parameter is a share of the whole length, so 0.35 on a contour of length 10 gives 3.5.
    // It belongs to the nearest point, not to the given one.
    const auto distance2 = qxMinSquaredDistance::CalculateToGeometry(point, contour, parameter, closest);
    if (!(std::sqrt(distance2) <= tolerance))
        Fail("GetLengthOnContourFromStartToPoint", "point does not belong to contour");
    return contour.GetLength() * parameter;
}

// Takes the first segment within the tolerance, not the nearest, so where the polyline crosses
// itself the earlier pass counts. On (0, 0), (10, 0), (10, 5) the point (10, 2) is 2 off the first
// segment; with a smaller tolerance walked becomes 10 and the result 12.
template<class P>
qxScalarOf<P> qxPolyLineUtils::GetLengthOnPolylineFromStartToPoint(const P& polyLine,
                                                                   const qxPointOf<P>& point,
                                                                   qxScalarOf<P> tolerance) {
    const auto& points = polyLine.GetPoints();
    qxScalarOf<P> walked = 0;
    for (std::size_t i = 1; i < points.size(); ++i) {
        const auto distance2 =
            qxMinSquaredDistance::SquaredDistancePointToSegment(point, points[i - 1], points[i]);
        if (std::sqrt(distance2) <= tolerance) return walked + (point - points[i - 1]).Length();
        walked += (points[i] - points[i - 1]).Length();
    }
    Fail("GetLengthOnPolylineFromStartToPoint", "Point does not belong to polyline");
}

template<class P> std::vector<typename qxTraitsOf<P>::Line> qxPolyLineUtils::GetLines(const P& polyLine) {
    const auto& points = polyLine.GetPoints();
    std::vector<typename qxTraitsOf<P>::Line> lines;
    for (std::size_t i = 1; i < points.size(); ++i) lines.emplace_back(points[i - 1], points[i]);
    return lines;
}

template<class P> P qxPolyLineUtils::GetPolyLine(const std::vector<qxPointOf<P>>& points) {
    P polyLine;
    qxPolyLineAppender<P> appender(polyLine);
    for (const auto& point : points) appender.AppendPoint(point);
    return polyLine;
}

// Compares point by point in order, so a closed polyline that begins elsewhere or runs the other
// way counts as different, as does another number of points.
template<class P> bool qxPolyLineUtils::AreEqual(const P& a, const P& b) {
    const auto &first = a.GetPoints(), &second = b.GetPoints();
    return std::equal(
        first.begin(), first.end(), second.begin(), second.end(),
        [](const auto& p, const auto& q) { return SquaredDistance(p, q) <= qxTraits<qxScalarOf<P>>::Eps2; });
}

template<class P>
qxPointOf<P> qxPolyLineUtils::GetPointFromIndexParameter(const P& polyLine, qxScalarOf<P> parameter) {
    const auto& points = polyLine.GetPoints();
    if (parameter <= 0) return polyLine.GetStartPoint();
    // Negated so that a parameter that is no number ends here too, before the conversion to an
    // index.
    if (!(parameter <= qxScalarOf<P>(points.size()) - 1)) return polyLine.GetEndPoint();
    // For 2.25 end is 3 and beforeEnd 0.75, so point 3 weighs 0.25 and point 2 weighs 0.75.
    // Rounding up keeps i on the last point at the upper limit, where rounding down would need a
    // point after it.
    const auto end = std::ceil(parameter), beforeEnd = end - parameter;
    const auto i = std::size_t(end);
    return points[i] * (1 - beforeEnd) + points[i - 1] * beforeEnd;
}

// Undoes GetPointFromIndexParameter for a point on a polyline that doesn't cross itself; a point
// beside it gets the nearest place. An inner corner comes from the earlier segment, point 1 as 0 +
// 1.
template<class P>
qxScalarOf<P> qxPolyLineUtils::GetIndexParameterFromPoint(const P& polyLine, const qxPointOf<P>& point) {
    const auto& points = polyLine.GetPoints();
    if (points.size() < 2) return 0;
    auto segment = points.begin();
    qxScalarOf<P> parameter;
    qxPointOf<P> closest;
    qxMinSquaredDistance::CalculateToGeometry(point, polyLine, segment, parameter, closest);
    return qxScalarOf<P>(segment - points.begin()) + parameter;
}

template<class P>
qxScalarOf<P> qxPolyLineUtils::GetLengthFromStartToIndexParameter(const P& polyLine,
                                                                  qxScalarOf<P> parameter) {
    const auto& points = polyLine.GetPoints();
    if (parameter <= 0) return 0;
    if (!(parameter <= qxScalarOf<P>(points.size()) - 1)) return polyLine.GetLength();
    // On (0, 0), (4, 0), (4, 6) the parameter 1.5 gives whole = 1: the way to point 1 is 4, the
    // rest to (4, 3) is 3, together 7. The + 1 is there because the range leaves out its last
    // index.
    const auto whole = std::size_t(parameter);
    return GetSubPolylineLength(polyLine, 0, whole + 1) +
           (GetPointFromIndexParameter(polyLine, parameter) - points[whole]).Length();
}

template<class P> void qxPolyLineUtils::SetBeginAtIndexParameter(qxScalarOf<P> parameter, P& closedPolyLine) {
    if (!(parameter > 0 && parameter <= qxScalarOf<P>(closedPolyLine.GetPoints().size()) - 1)) return;
    P turned = closedPolyLine; // an open one throws and stays as it is
    // Points into the copy, which is the one that gets the new point. Rounded up, 2.25 gives point
    // 3, the one after the new begin.
    const auto next = turned.GetPoints().begin() + std::ptrdiff_t(std::ceil(parameter));
    turned.SetBegin(
        InsertPointIfDistinct(turned, next, GetPointFromIndexParameter(closedPolyLine, parameter)));
    closedPolyLine = std::move(turned);
}

// The cut point ends the head and begins the tail: four points cut at 1.5 give points 0, 1 and the
// cut, then the cut and points 2, 3. Outside the range one side is the whole polyline and the
// other is empty.
template<class P>
std::pair<P, P> qxPolyLineUtils::SplitAtIndexParameter(const P& polyLine, qxScalarOf<P> parameter) {
    const std::size_t count = polyLine.GetPoints().size();
    if (parameter <= 0) return {P(), polyLine};
    if (!(parameter <= qxScalarOf<P>(count) - 1)) return {polyLine, P()};
    const auto next = std::size_t(std::ceil(parameter));
    const auto point = GetPointFromIndexParameter(polyLine, parameter);
    P head = CopyPoints(polyLine, 0, next), tail;
    qxPolyLineAppender<P>(head).AppendPoint(point);
    qxPolyLineAppender<P> appender(tail);
    appender.AppendPoint(point);
    for (std::size_t i = next; i < count; ++i) appender.AppendPoint(polyLine.GetPoints()[i]);
    return {head, tail};
}

template<class P>
P qxPolyLineUtils::GetSubPolyline(const P& polyLine, std::uint64_t first, std::uint64_t last) {
    const std::size_t count = polyLine.GetPoints().size();
    if (first >= count || last > count) Fail("GetSubPolyline", "Can't get subpolyline. Index out of range");
    return CopyPoints(polyLine, first, last);
}

template<class P> void qxPolyLineUtils::CloseIfNearlyClosed(P& polyLine, qxScalarOf<P> tolerance) {
    auto& points = polyLine.GetPoints();
    // Moves the last point instead of adding one, so the count stays. Two points are left alone,
    // as they would fall into one place.
    if (points.size() > 2 && (points.back() - points.front()).Length() < tolerance)
        points.back() = points.front();
}

template<class P> void qxPolyLineUtils::ShortenFromStart(P& polyLine, qxScalarOf<P> length) {
    using T = qxScalarOf<P>;
    auto& points = polyLine.GetPoints();
    if (points.size() < 2) return;
    // Rounding errors grow with the numbers, so the tolerance scales with the largest of 1, the
    // length and the coordinates.
    const T tolerance = std::max({T(1), polyLine.GetLength(),
                                  qxGeometryUtils::LargestCoordinate(polyLine.GetBoundingBox())}) *
                        qxTraits<T>::Eps;
    if (length <= tolerance) return;
    std::size_t first = 0;
    T walked = 0;
    // Ends at the first point whose way from the start reaches the length, within the tolerance,
    // or at the last point if the polyline is too short; that point alone is then left.
    while (first + 1 < points.size() && walked < length - tolerance) {
        ++first;
        walked += (points[first] - points[first - 1]).Length();
    }
    // With x at 0, 4 and 10 and length 6, walked is 10 at the last point. Going back 10 - 6 = 4
    // puts the start at 6, written over the passed point 4, so 6 and 10 are left.
    if (walked > length + tolerance) { // into the last segment that was passed
        const auto start =
            points[first] + (points[first - 1] - points[first]).GetNormalized() * (walked - length);
        points[--first] = start;
    }
    points.erase(points.begin(), points.begin() + std::ptrdiff_t(first));
}

void qxPolyLineUtils::IncreaseLinesNumberInPolyline(qx2dPolyLine<double>& polyLine,
                                                    std::uint64_t leastCount) {
    const double length = polyLine.GetLength();
    if (length <= qxTraits<double>::Eps) return;
    if (leastCount == 0)
        Fail("IncreaseLinesNumberInPolyline", "Min number of lines should be greater than 0");
    // No piece is to be longer than this, and rounding up in each segment gives at least
    // leastCount pieces: segments of 3 and 7 with 4 wanted have a step of 2.5 and get 2 and 3
    // pieces.
    const double step = length / double(leastCount);
    const auto& points = std::as_const(polyLine).GetPoints();
    qx2dPolyLine<double> finer({points.front()});
    for (std::size_t i = 1; i < points.size(); ++i) {
        const double count = std::ceil((points[i] - points[i - 1]).Length() / step);
        for (double k = 1; k <= count; ++k)
            finer.AddPointIfDistinct(points[i] * (k / count) + points[i - 1] * (1 - k / count));
    }
    // Has to wait until after the loop, as points refers to the old polyline.
    polyLine = std::move(finer);
}

// Keeps the points up to position and returns those from it on, so both parts hold that point. A
// closed polyline isn't cut: it begins at position afterwards, and the result is empty. position
// must point into this polyline.
qx2dPolyLine<double> qxPolyLineUtils::SplitAtPoint(qx2dPolyLine<double>& polyLine,
                                                   std::vector<qxTPoint2d<double>>::iterator position) {
    auto& points = polyLine.GetPoints();
    if (polyLine.IsClosed()) {
        polyLine.SetBegin(position);
        return {};
    }
    if (position == points.end()) return {};
    auto tail = CopyPoints(polyLine, std::size_t(position - points.begin()), points.size());
    points.erase(position + 1, points.end());
    return tail;
}

// The corner is that of the bounding box, and a point has to equal it. A diamond has no such point
// and keeps its begin.
void qxPolyLineUtils::SetBeginAtLowerLeftCorner(qx2dPolyLine<double>& closedPolyLine) {
    auto& points = closedPolyLine.GetPoints();
    const auto corner = std::find(points.begin(), points.end(), closedPolyLine.GetBoundingBox().min);
    if (corner != points.end()) closedPolyLine.SetBegin(corner);
}

#define QX_POLYLINE_UTILS(P, C)                                                                              \
    template qxScalarOf<P> qxPolyLineUtils::GetMinSegmentLength(const P&);                                   \
    template bool qxPolyLineUtils::HasSegmentsLessLength(const P&, qxScalarOf<P>);                           \
    template qxScalarOf<P> qxPolyLineUtils::GetSubPolylineLength(const P&, std::uint64_t, std::uint64_t);    \
    template qxScalarOf<C> qxPolyLineUtils::GetLengthOnContourFromStartToPoint(                              \
        const C&, const qxPointOf<C>&, qxScalarOf<C>);                                                       \
    template qxScalarOf<P> qxPolyLineUtils::GetLengthOnPolylineFromStartToPoint(                             \
        const P&, const qxPointOf<P>&, qxScalarOf<P>);                                                       \
    template std::vector<qxTraitsOf<P>::Line> qxPolyLineUtils::GetLines(const P&);                           \
    template P qxPolyLineUtils::GetPolyLine(const std::vector<qxPointOf<P>>&);                               \
    template bool qxPolyLineUtils::AreEqual(const P&, const P&);                                             \
    template qxPointOf<P> qxPolyLineUtils::GetPointFromIndexParameter(const P&, qxScalarOf<P>);              \
    template qxScalarOf<P> qxPolyLineUtils::GetIndexParameterFromPoint(const P&, const qxPointOf<P>&);       \
    template qxScalarOf<P> qxPolyLineUtils::GetLengthFromStartToIndexParameter(const P&, qxScalarOf<P>);     \
    template void qxPolyLineUtils::SetBeginAtIndexParameter(qxScalarOf<P>, P&);                              \
    template std::pair<P, P> qxPolyLineUtils::SplitAtIndexParameter(const P&, qxScalarOf<P>);                \
    template P qxPolyLineUtils::GetSubPolyline(const P&, std::uint64_t, std::uint64_t);                      \
    template void qxPolyLineUtils::CloseIfNearlyClosed(P&, qxScalarOf<P>);                                   \
    template void qxPolyLineUtils::ShortenFromStart(P&, qxScalarOf<P>);
QX_POLYLINE_UTILS(qx2dPolyLine<float>, qx2dContour<float>)
QX_POLYLINE_UTILS(qx2dPolyLine<double>, qx2dContour<double>)
QX_POLYLINE_UTILS(qx3dPolyLine<float>, qx3dContour<float>)
QX_POLYLINE_UTILS(qx3dPolyLine<double>, qx3dContour<double>)

template<class T> std::vector<std::uint64_t> FindRedundantHorizontalPoints(const qx2dPolyLine<T>& polyLine) {
    constexpr T eps = qxTraits<T>::Eps;
    const auto& points = polyLine.GetPoints();
    std::vector<std::uint64_t> redundant;
    // Goes through the runs of neighbouring points at one height. Heights are compared with the
    // run's first point and not with the previous one, so a gentle slope can't stretch a run
    // without limit.
    for (std::size_t start = 0, end; start < points.size(); start = end) {
        end = start + 1;
        while (end < points.size() && std::abs(points[end].y - points[start].y) <= eps) ++end;
        // The braces matter: given a list, std::minmax returns copies; given two plain arguments
        // it would return references to temporaries that are soon gone.
        const auto [nearer, farther] = std::minmax({std::abs(points[start].x), std::abs(points[end - 1].x)});
        for (std::size_t i = start + 1; i + 1 < end; ++i) {
            const T x = std::abs(points[i].x);
            // Reports an inner point unless its distance from x = 0 is clearly between those of
            // the run's ends. With x at 0, 2, 5 and 3 the ends give 0 and 3, so 2 stays and 5 is
            // reported.
            if (!(x - eps > nearer && farther - eps > x)) redundant.push_back(i);
        }
    }
    return redundant;
}

template<class T> bool RemoveRedundantHorizontalPoints(qx2dPolyLine<T>& polyLine) {
    const std::vector<std::uint64_t> redundant = FindRedundantHorizontalPoints(polyLine);
    // Goes from the back, as removing point 3 first would turn point 5 into point 4 and spoil the
    // indices still to come.
    for (auto i = redundant.rbegin(); i != redundant.rend(); ++i) polyLine.RemovePoint(std::size_t(*i));
    return !redundant.empty();
}

template std::vector<std::uint64_t> FindRedundantHorizontalPoints(const qx2dPolyLine<float>&);
template std::vector<std::uint64_t> FindRedundantHorizontalPoints(const qx2dPolyLine<double>&);
template bool RemoveRedundantHorizontalPoints(qx2dPolyLine<float>&);
template bool RemoveRedundantHorizontalPoints(qx2dPolyLine<double>&);

} // namespace cadcam
