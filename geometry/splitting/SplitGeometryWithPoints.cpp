#include "geometry/splitting/SplitGeometryWithPoints.h"

#include "geometry/contour/qxArcCreator.h"
#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/contour/qxScaleCalculator.h"
#include "geometry/core/qxGeometryCopy.h"
#include "geometry/core/qxGeometryUtils.h"

#include <algorithm>
#include <limits>
#include <numbers>

namespace cadcam {
namespace {

template<class T> using Element = misc::qxAutoPointer<qx2dGeometry<T>>;

// A point of the set that lies on the element.
template<class T> struct Cut {
    T parameter;
    std::size_t candidate; // its position among the points near the element
    qxTPoint2d<T> point;
};

// Within how far a point of the set lies on the element: it was moved by up to the tolerance on each axis.
template<class T> T GetReach(const qx2dGeometry<T>& element, T tolerance) {
    return qxScaleCalculator::Calculate(element) * std::numeric_limits<T>::epsilon() +
           T(std::numbers::sqrt2) * tolerance;
}

template<class T>
std::vector<Cut<T>> FindCuts(const qx2dGeometry<T>& element, const qxUniquePointsSet<T>& points,
                             T tolerance) {
    const T reach = GetReach(element, tolerance);
    qx2dBoundingBox<T> box = element.GetBoundingBox();
    box.Inflate(std::max(reach, tolerance));
    const std::vector<qxTPoint2d<T>> candidates = points.GetPointsInBox(box);
    const qxTPoint2d<T> start = points.Find(element.GetStartPoint()),
                        end = points.Find(element.GetEndPoint());

    std::vector<Cut<T>> cuts;
    for (std::size_t i = 0; i < candidates.size(); ++i) {
        const qxTPoint2d<T>& point = candidates[i];
        if (point == start && point == end) {
            cuts.push_back({0, i, point});
            cuts.push_back({1, i, point});
            continue;
        }
        T parameter;
        qxTPoint2d<T> closest;
        const T distance2 = qxMinSquaredDistance::CalculateToGeometry(point, element, parameter, closest);
        // Where an arc nearly closes, its start can have come to lie beside its end, and the other way round.
        if (point == start && parameter > T(0.5)) parameter = 0;
        if (point == end && parameter < T(0.5)) parameter = 1;
        if (std::abs(distance2) <= reach * reach && 0 <= parameter && parameter <= 1)
            cuts.push_back({parameter, i, point});
    }
    std::sort(cuts.begin(), cuts.end(), [](const Cut<T>& a, const Cut<T>& b) {
        return std::tie(a.parameter, a.candidate) < std::tie(b.parameter, b.candidate);
    });
    const auto isSame = [](const Cut<T>& a, const Cut<T>& b) { return a.candidate == b.candidate; };
    cuts.erase(std::unique(cuts.begin(), cuts.end(), isSame), cuts.end());
    return cuts;
}

// Whether the first two cuts are so close to the element's start that either could be it.
template<class T>
bool HasShortFirstPiece(const std::vector<Cut<T>>& cuts, bool isReversed, T parameterReach, T tolerance) {
    if (cuts.size() < 3) return false;
    const auto getDistance = [&](std::size_t i) {
        return isReversed ? std::abs(cuts[cuts.size() - 1 - i].parameter - 1) : std::abs(cuts[i].parameter);
    };
    return getDistance(0) <= parameterReach &&
           (getDistance(1) <= tolerance || getDistance(1) < 2 * parameterReach);
}

// Moves the centre so that an arc no longer bulges out of the box of its ends. Its extreme point comes to lie
// on the nearer end. Nothing when that isn't possible.
template<class T> misc::qxAutoPointer<qx2dArc<T>> FitArcInBoundingBoxOfEndpoints(const qx2dArc<T>& arc) {
    const qxTPoint2d<T> start = arc.GetStartPoint(), end = arc.GetEndPoint(), sum = start + end,
                        chord = end - start;
    qxTPoint2d<T> center = arc.GetCenter();
    const qxTPoint2d<T> toStart = center - start, toEnd = center - end;
    const auto getNearer = [](T a, T b) { return std::abs(b) > std::abs(a) ? a : b; };
    if (toStart.x * toEnd.x < 0) {
        if (chord.y == 0) return {};
        center.x -= getNearer(toStart.x, toEnd.x);
        center.y = ((sum.x - 2 * center.x) * chord.x / chord.y + sum.y) / 2;
    }
    if (toStart.y * toEnd.y < 0) {
        if (chord.x == 0) return {};
        center.y -= getNearer(toStart.y, toEnd.y);
        center.x = ((sum.y - 2 * center.y) * chord.y / chord.x + sum.x) / 2;
    }
    const auto fitted = misc::MakeAuto<qx2dArc<T>>(center, start, end, arc.GetSweepAngle() < 0);
    if (!qxGeometryUtils::IsBoundingBoxSpannedByEndPoints(*fitted)) return {};
    return fitted;
}

template<class T> bool IsAlmostStraight(const qx2dArc<T>& arc, T reach) {
    const T chord = (arc.GetEndPoint() - arc.GetStartPoint()).Length(), length = arc.GetLength(),
            bulge = length * std::abs(arc.GetSweepAngle()) * qxTraits<T>::DegToRad / 8; // of flat ones
    return chord == 0 ? length == 0 : std::abs(length / chord - 1) <= T(1e-8f) && bulge <= reach;
}

// A piece of an arc, through the three points. It is a line when no sound arc goes through them: moved ends
// can be that far off when the piece is hardly longer than the tolerance. Float takes small arcs far from the
// origin for lines, so the centre is computed in double.
template<class T>
Element<T> MakeArcPiece(const qxTPoint2d<T>& start, const qxTPoint2d<T>& middle, const qxTPoint2d<T>& end,
                        T reach) {
    using Precise = qxTPoint2d<double>;
    const auto precise =
        qxArcCreator::CreateArcOrLine(Precise(start), Precise(middle), Precise(end), double(reach));
    if (precise && qxGeometryUtils::IsArc(*precise)) {
        const auto& preciseArc = static_cast<const qx2dArc<double>&>(*precise);
        auto arc = misc::MakeAuto<qx2dArc<T>>(qxTPoint2d<T>(preciseArc.GetCenter()), start, end,
                                              preciseArc.GetSweepAngle() < 0);
        if (arc->GetBoundingBox() != qx2dBoundingBox<T>(start, end))
            arc = arc->GetRadius() > reach ? FitArcInBoundingBoxOfEndpoints(*arc) : nullptr;
        if (arc && !IsAlmostStraight(*arc, reach)) return arc;
    }
    return misc::MakeAuto<qx2dLine<T>>(start, end);
}

} // namespace

template<class T>
qxSplitGeometryResult<T> SplitGeometryWithPoints(const qx2dGeometry<T>& original,
                                                 const qxUniquePointsSet<T>& points, T tolerance) {
    // Elements that run along each other in opposite directions must be cut alike, to the bit.
    const qxTPoint2d<T> start = original.GetStartPoint(), end = original.GetEndPoint();
    const bool isReversed = std::tie(start.x, start.y) > std::tie(end.x, end.y);
    const Element<T> element = qxGeometryCopy::CopyGeometry2dPtr(original);
    if (isReversed) element->Reverse();

    const T reach = GetReach<T>(*element, tolerance);
    std::vector<Cut<T>> cuts = FindCuts<T>(*element, points, tolerance);
    qxSplitGeometryResult<T> result;
    result.shortFirstPiece = HasShortFirstPiece(cuts, isReversed, reach / element->GetLength(), tolerance);
    if (cuts.size() == 3 && cuts[0].candidate == cuts[2].candidate) return result; // there and back
    const bool isLine = qxGeometryUtils::IsLine(original);
    for (std::size_t i = 1; i < cuts.size(); ++i) {
        const Cut<T>&from = cuts[i - 1], &to = cuts[i];
        const qxTPoint2d<T> middle = qxGeometryEvaluator::GetPointFromParameter(
            std::as_const(*element), (from.parameter + to.parameter) / 2);
        result.pieces.push_back(isLine ? Element<T>(new qx2dLine<T>(from.point, to.point))
                                       : MakeArcPiece(from.point, middle, to.point, reach));
    }
    if (isReversed) {
        std::reverse(result.pieces.begin(), result.pieces.end());
        for (const Element<T>& piece : result.pieces) piece->Reverse();
    }
    return result;
}

template qxSplitGeometryResult<float> SplitGeometryWithPoints(const qx2dGeometry<float>&,
                                                              const qxUniquePointsSet<float>&, float);
template qxSplitGeometryResult<double> SplitGeometryWithPoints(const qx2dGeometry<double>&,
                                                               const qxUniquePointsSet<double>&, double);

} // namespace cadcam
