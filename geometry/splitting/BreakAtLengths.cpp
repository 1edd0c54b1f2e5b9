/*
 * Cuts outlines of lines and arcs at lengths walked from their start, and sorts their elements
 * into parts. BreakAtLengths hands the elements in order to one LengthBreaker, which remembers the
 * walked length and the next cut and gets the pieces from GetSubGeometry. SplitByLengths filters
 * the lengths, breaks the contour at them and then groups the pieces. The other functions need no
 * lengths and group by kind of element, an arc ending a run of lines.
 */
#include "geometry/splitting/BreakAtLengths.h"

#include "geometry/contour/ArcOrLineVisitors.h"
#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/contour/qxPolyLineUtils.h"
#include "geometry/core/qxGeometryCopy.h"
#include "geometry/core/qxGeometryUtils.h"
#include "geometry/joining/ContinueContour.h"
#include "misc/src/AngleFunctions.h"

#include <algorithm>

namespace cadcam::qx2dContourUtils {
namespace {

template<class T> constexpr T Eps = qxTraits<T>::Eps;

// Hands on the pieces of the elements between the lengths.
template<class T> class LengthBreaker {
public:
    explicit LengthBreaker(const std::vector<T>& lengths) : mLengths(lengths) {}

    // Needs the elements in their order along the outline, as the walked length and the next cut
    // carry over. With lengths 3, 10 and 12 and elements 10 and 5 long, the first gives 0 to 3 and
    // 3 to 10. The second starts at 10, skips that length and gives 0 to 2 and 2 to 5.
    template<class Take> void Break(const qx2dGeometry<T>& element, const Take& take) {
        const T start = mWalked, elementLength = element.GetLength(), end = start + elementLength;
        while (mNext < mLengths.size() && mLengths[mNext] <= start + Eps<T>) ++mNext;
        // Of an element that is hardly longer than the tolerance there may be no piece.
        const auto cut = [&](T from, T to) {
            if (const auto piece = GetSubGeometry(element, from, to)) take(piece);
        };
        T last = start;
        for (; mNext < mLengths.size(); ++mNext) {
            const T length = mLengths[mNext];
            if (length - Eps<T> <= last || length >= end - Eps<T>) break;
            cut(last - start, length - start);
            last = length;
        }
        // The difference of the sums would miss the element's end by their rounding, and leave a gap there.
        if (end - last > Eps<T>) cut(last - start, elementLength);
        mWalked = end;
    }

private:
    // Held by reference, so the lengths must outlive the breaker.
    const std::vector<T>& mLengths;
    std::size_t mNext = 0;
    T mWalked = 0;
};

// Those that cut a closed contour of this length, each once. Both ends are one place.
template<class T> std::vector<T> GetCuts(const std::vector<T>& lengths, T total) {
    std::vector<T> cuts;
    // Relies on ascending lengths, as it compares with the last one kept. Of 3, 3, 7 and 12 on a
    // contour of length 10, it keeps 3 and 7.
    for (const T length : lengths)
        if (length <= total + Eps<T> && (cuts.empty() || length > cuts.back() + Eps<T>))
            cuts.push_back(length);
    return cuts;
}

template<class Contour> auto GetStraightRuns(const Contour& contour) {
    using PolyLine = typename qxTraitsOf<Contour>::PolyLine;
    const std::string function = "cadcam::qx2dContourUtils::GetSubPolys: ";
    if (!contour.IsValid(0))
        throw misc::qxException(0, function + "Discontinuous contours are not supported");
    std::vector<PolyLine> runs(1);
    const auto append = [&runs](const auto& point) {
        qxPolyLineAppender<PolyLine>(runs.back()).AppendPoint(point);
    };
    // Drops a run without length, such as the single point left between two adjoining arcs or
    // behind an arc that ends the contour.
    const auto finishRun = [&runs] {
        if (runs.back().GetLength() <= Eps<double>) runs.pop_back();
    };
    for (const auto& element : contour.GetElements()) {
        append(std::as_const(*element).GetStartPoint());
        // An arc's start point still goes to the run before it, and its end point opens the next.
        // The new run has to follow finishRun at once, which may have emptied the list.
        if (qxGeometryUtils::IsArc(*element)) {
            finishRun();
            runs.emplace_back();
        } else if (!qxGeometryUtils::IsLine(*element)) {
            throw misc::qxException(0, function + "Unknown geometry type");
        }
        append(std::as_const(*element).GetEndPoint());
    }
    finishRun();
    return runs;
}

} // namespace

template<class T>
misc::qxAutoPointer<qx2dGeometry<T>> GetSubGeometry(const qx2dGeometry<T>& element, T from, T to) {
    const T length = element.GetLength();
    if (std::abs(length) <= Eps<T>) return {};
    // Turns lengths into parameters, 0 at the start and 1 at the end: 2.5 on an element of length
    // 10 gives 0.25. Lengths within the tolerance of an end snap to it first, as the division
    // would enlarge their error on an element shorter than 1.
    const T first = std::abs(from) <= Eps<T> ? 0 : from / length,
            second = std::abs(to - length) <= Eps<T> ? 1 : to / length;
    const auto isInside = [](T parameter) { return parameter >= -Eps<T> && parameter <= 1 + Eps<T>; };
    if (!isInside(first) && !isInside(second)) return {};
    if (std::abs(first) <= Eps<T> && std::abs(second - 1) <= Eps<T>)
        return qxGeometryCopy::CopyGeometry2dPtr(element);

    qx2dArcOrLineConstVisitor<T> kind;
    element.AcceptVisitor(kind);
    const qxTPoint2d<T> start = qxGeometryEvaluator::GetPointFromParameter(element, first),
                        end = qxGeometryEvaluator::GetPointFromParameter(element, second);
    if (kind.line) return misc::MakeAuto<qx2dLine<T>>(start, end);
    // The ends of a short piece may round to one direction, which would make it a full circle.
    const T sweep = kind.arc->GetSweepAngle();
    // The sweep keeps its sign, so this holds for both directions. For an arc that starts at 340
    // degrees and sweeps 60, the second half starts at 340 + 30 = 370, wrapped to 10, and sweeps
    // 30.
    T startAngle = kind.arc->GetStartAngle() + sweep * first;
    misc::WrapAngle360(startAngle);
    return misc::MakeAuto<qx2dArc<T>>(kind.arc->GetCenter(), kind.arc->GetRadius(), startAngle,
                                      std::clamp(sweep * (second - first), T(-360), T(360)), start, end);
}

template<class Outline>
Outline BreakAtLengths(const Outline& outline, const std::vector<typename Outline::Scalar>& lengths) {
    using T = typename Outline::Scalar;
    LengthBreaker<T> breaker(lengths);
    Outline broken;
    if constexpr (qxIsPolyLineKind<Outline>) {
        const auto& points = outline.GetPoints();
        for (std::size_t i = 1; i < points.size(); ++i)
            breaker.Break(qx2dLine<T>(points[i - 1], points[i]), [&broken](const auto& piece) {
                broken.AddPointIfDistinct(std::as_const(*piece).GetStartPoint());
                broken.AddPointIfDistinct(std::as_const(*piece).GetEndPoint());
            });
    } else {
        for (const auto& element : outline.GetElements())
            breaker.Break(std::as_const(*element),
                          [&broken](const auto& piece) { broken.AddGeometry(piece); });
    }
    return broken;
}

template<class T>
std::vector<qx2dContour<T>> SplitByLengths(const qx2dContour<T>& contour, const std::vector<T>& lengths) {
    const T total = contour.GetLength();
    const std::vector<T> cuts = GetCuts(lengths, total);
    if (cuts.empty()) return {contour};
    std::vector<qx2dContour<T>> parts;
    std::size_t next = 0;
    T walked = 0;
    const qx2dContour<T> broken = BreakAtLengths(contour, cuts);
    for (const auto& element : broken.GetElements()) {
        const T length = std::as_const(*element).GetLength();
        // Compares the middle of the piece, as the summed lengths can miss a cut by rounding, and
        // half a piece is ample margin. With cuts at 3 and 7, a piece from 3 to 5 has its middle
        // at 4 and opens a part, and one from 5 to 7 stays in it.
        const bool isBehindCut = next < cuts.size() && walked + length / 2 > cuts[next];
        if (isBehindCut || parts.empty()) parts.emplace_back();
        next += isBehindCut;
        parts.back().AddGeometry(element);
        walked += length;
    }
    // Unless there is a cut where the contour closes, the last part runs on into the first. Cuts
    // at 3 and 7 of 10 give 0 to 3, 3 to 7 and 7 to 10; the last is joined with the first and
    // takes its place. A single cut leaves one part that starts and ends there.
    const bool isCutAtStart = std::abs(cuts.front()) <= Eps<T> || std::abs(cuts.back() - total) <= Eps<T>;
    if (!isCutAtStart && parts.size() > 1) {
        JoinContours(parts.back(), parts.front());
        parts.front() = std::move(parts.back());
        parts.pop_back();
    }
    return parts;
}

template<class Contour> std::vector<Contour> SplitOnHomogeneousContours(const Contour& contour) {
    std::vector<Contour> parts;
    bool isInLines = false;
    const Contour copy(contour);
    for (const auto& element : copy.GetElements()) {
        const bool isLine = qxGeometryUtils::IsLine(*element);
        if (!isLine && !qxGeometryUtils::IsArc(*element))
            throw misc::qxException(
                0, u"cadcam::qx2dContourUtils::SplitOnHomogeneousContours: Unexpected geometry type.");
        const bool isNegligible = std::as_const(*element).GetLength() <= qxTraits<qxScalarOf<Contour>>::Eps;
        // A line within a run is added even when negligible, so that the run gets no gap. Other
        // negligible elements are dropped but still end the run, so the lines before and after a
        // tiny arc go to separate parts.
        if (!(isLine && isInLines)) {
            isInLines = isLine && !isNegligible;
            if (isNegligible) continue;
            parts.emplace_back();
        }
        parts.back().AddGeometry(element);
    }
    return parts;
}

std::vector<qx2dPolyLine<double>> GetSubPolys(const qx2dContour<double>& contour) {
    return GetStraightRuns(contour);
}
std::vector<qx3dPolyLine<double>> GetSubPolys(const qx3dContour<double>& contour) {
    return GetStraightRuns(contour);
}

#define QX_BREAK_AT_LENGTHS(T)                                                                               \
    template misc::qxAutoPointer<qx2dGeometry<T>> GetSubGeometry(const qx2dGeometry<T>&, T, T);              \
    template qx2dContour<T> BreakAtLengths(const qx2dContour<T>&, const std::vector<T>&);                    \
    template qx2dPolyLine<T> BreakAtLengths(const qx2dPolyLine<T>&, const std::vector<T>&);                  \
    template std::vector<qx2dContour<T>> SplitByLengths(const qx2dContour<T>&, const std::vector<T>&);       \
    template std::vector<qx2dContour<T>> SplitOnHomogeneousContours(const qx2dContour<T>&);                  \
    template std::vector<qx3dContour<T>> SplitOnHomogeneousContours(const qx3dContour<T>&);
QX_BREAK_AT_LENGTHS(float)
QX_BREAK_AT_LENGTHS(double)

} // namespace cadcam::qx2dContourUtils
