/*
 * Joins neighbouring arcs of a contour that run the same way on one circle. MergeArcs for a
 * contour works on a copy of its element list, derives a tolerance from the size and place of the
 * arcs, and may turn the list of a closed contour so that its start doesn't split a run. The
 * MergeArcs for lists then walks through once and offers each arc, together with the last result,
 * to IsPossibleToMergeArcs, which fits a common circle and checks it before it builds the joined
 * arc.
 */
#include "geometry/contour/qx2dArcMerger.h"

#include "geometry/contour/qxArcCreator.h"
#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/core/qxGeometryUtils.h"
#include "geometry/core/qxVectorAngles.h"
#include "misc/src/AngleFunctions.h"

#include <algorithm>

namespace cadcam {
namespace {

[[noreturn]] void Fail(const char* function, const char* message) {
    throw misc::qxException(0, std::string("cadcam::qx2dArcMerger::") + function + ": " + message);
}

// Null for other kinds of element, which is how they end a run of arcs.
template<class T> const qx2dArc<T>* AsArc(const qx2dGeometry<T>& element) {
    return dynamic_cast<const qx2dArc<T>*>(&element);
}

// The largest coordinate on the whole circle.
template<class T> T GetScale(const qx2dArc<T>& arc) {
    return qxGeometryUtils::LargestCoordinate(arc.GetCenter()) + arc.GetRadius();
}

template<class T> std::vector<qxTPoint2d<T>> TakeSamples(const qx2dArc<T>& first, const qx2dArc<T>& second) {
    // Two inner points of each arc, and the middle between the end of the first and the start of
    // the second. That one must stay last, because IsPossibleToMergeArcs takes it from the back.
    std::vector<qxTPoint2d<T>> samples;
    for (const auto* arc : {&first, &second})
        for (const T parameter : {T(0.3), T(0.6)})
            samples.push_back(qxGeometryEvaluator::GetPointFromParameter(*arc, parameter));
    samples.push_back((second.GetStartPoint() + first.GetEndPoint()) / 2);
    return samples;
}

// Moves the start of a closed contour out of a run of arcs of one circle. The tolerance grows with the radii.
template<class T> void StartBetweenCircles(qx2dArcMerger::Elements<T>& elements, T& tolerance) {
    // Moves on while the element and the one before it, counted around the end, are arcs of nearly
    // equal radius; centers aren't compared. For A, B, line, C with arcs of radius 5, start stops
    // at 2 and the order becomes line, C, A, B. If it reaches count, the rotation changes nothing.
    std::size_t start = 0;
    for (const std::size_t count = elements.size(); start < count; ++start) {
        const auto *first = AsArc(*elements[start]), *last = AsArc(*elements[(start + count - 1) % count]);
        if (!first || !last) break;
        const T allowed = std::min(first->GetRadius(), last->GetRadius()) * T(1e-9);
        // Raised before the radii are compared, so the pair that ends the search counts too.
        tolerance = std::max(tolerance, allowed);
        if (std::abs(last->GetRadius() - first->GetRadius()) > allowed) break;
    }
    std::rotate(elements.begin(), elements.begin() + std::ptrdiff_t(start), elements.end());
}

} // namespace

template<class T>
qx2dContour<T> qx2dArcMerger::MergeArcs(const qx2dContour<T>& contour, bool keepStartElement) {
    Elements<T> elements(contour.GetElements().begin(), contour.GetElements().end());
    // At least 1, so that the tolerance doesn't shrink towards 0 for small arcs near the origin.
    T scale = 1;
    for (const auto& element : elements)
        if (const auto* arc = AsArc(*element)) scale = std::max(scale, GetScale(*arc));
    T tolerance = scale * qxTraits<T>::Eps;
    // An open contour has to keep its first element, and the caller can ask for the same with
    // keepStartElement.
    if (elements.size() >= 3 && !keepStartElement && contour.IsClosed())
        StartBetweenCircles(elements, tolerance);
    MergeArcs(elements, tolerance);
    qx2dContour<T> merged;
    merged.EditElements().assign(elements.begin(), elements.end());
    return merged;
}

template<class T> void qx2dArcMerger::MergeArcs(Elements<T>& elements, T tolerance) {
    Elements<T> result;
    // Either null or the arc at the back of result, which is why a merge may replace that entry.
    const qx2dArc<T>* last = nullptr;
    for (const auto& element : elements) {
        const auto* arc = AsArc(*element);
        qx2dArc<T> merged;
        if (last && arc && IsPossibleToMergeArcs(*last, *arc, tolerance, merged)) {
            // The joined arc becomes the candidate for the next one, so three quarter circles grow
            // step by step: 90 + 90 = 180, then 180 + 90 = 270.
            const auto joined = misc::MakeAuto<qx2dArc<T>>(merged);
            last = joined.Get();
            result.back() = joined;
        } else {
            last = arc;
            result.push_back(element);
        }
    }
    elements = std::move(result);
}

template<class T>
bool qx2dArcMerger::IsPossibleToMergeArcs(const qx2dArc<T>& first, const qx2dArc<T>& second, T tolerance,
                                          qx2dArc<T>& merged) {
    constexpr T eps = qxTraits<T>::Eps;
    const bool isClockwise = first.GetSweepAngle() < 0;
    // Arcs of opposite direction are never joined. A sweep of 0 counts as counterclockwise.
    if (isClockwise != (second.GetSweepAngle() < 0)) return false;

    const auto &start = first.GetStartPoint(), &end = second.GetEndPoint();
    const auto samples = TakeSamples(first, second);
    qxTPoint2d<T> center;
    // Where the arcs lead back to their start, start and end are the same point. The sample
    // farthest from it then takes the place of the end, so that the fit gets two distinct points.
    if (!GetAverageCircleCenter(samples, start, end == start ? GetFartherPoint(start, samples) : end, center))
        return false;
    const T startRadius = (start - center).Length(), endRadius = (end - center).Length();
    // Each sample must be as far from the center as the start is. The middle of the joint is among
    // them, so arcs that meet off the common circle are refused too.
    if (std::any_of(samples.begin(), samples.end(), [&](const auto& sample) {
            return std::abs((sample - center).Length() - startRadius) > tolerance;
        }))
        return false;
    const T scale = std::max({T(1), GetScale(first), GetScale(second)});
    if (std::abs(startRadius - endRadius) > scale * eps) return false;

    // Where both ends meet, the angle between them doesn't tell a full circle from nothing.
    T clockwise = GetClockwiseAngleDeg(start - center, end - center);
    misc::WrapAngle360(clockwise);
    const T sum = first.GetSweepAngle() + second.GetSweepAngle();
    // For a quarter turn counterclockwise from start to end, clockwise is 270. The sweep is then
    // 360 - 270 = 90, or -270 if the arcs run clockwise.
    T sweep = isClockwise ? -clockwise : 360 - clockwise;
    constexpr T allowedDifference = 30;
    // Two clockwise halves end where they began, which gives a sweep of 0; their sum of -360 shows
    // that the full circle is meant.
    if (std::abs(sweep) <= eps && std::abs(std::abs(sum) - 360) <= allowedDifference)
        sweep = isClockwise ? -360 : 360;
    // The ends fix the sweep only up to whole turns. Two arcs of 200 degrees end 40 past the
    // start, so sweep is 40 but sum is 400, and they aren't joined.
    if (std::abs(sweep - sum) > allowedDifference) return false;
    qx2dArc<T> joined;
    try {
        // The radii at both ends may differ slightly, so their mean is used, while start and end
        // are passed on unchanged to keep the contact with the neighbours.
        joined = qx2dArc<T>(center, (startRadius + endRadius) / 2, GetDirectionAngleDeg(start - center),
                            sweep, start, end);
    } catch (const misc::qxException&) {
        // An arc that can't be created is reported as an error, not as a refusal to merge.
        Fail("IsPossibleToMergeArcs", "Can't create arc.");
    }
    // A second arc that turns back ends before the place where the two meet, which would be cut off.
    const T allowed = 2 * tolerance + scale * eps;
    if (qxMinSquaredDistance::CalculateToGeometry(samples.back(), joined) > allowed * allowed) return false;
    // Written only on success; after a refusal merged is as the caller left it.
    merged = joined;
    return true;
}

template<class T>
qxTPoint2d<T> qx2dArcMerger::GetFartherPoint(const qxTPoint2d<T>& from,
                                             const std::vector<qxTPoint2d<T>>& points) {
    if (points.empty()) Fail("GetFartherPoint", "Points container must not be empty.");
    qxTPoint2d<T> farthest = points.front();
    // With >= the last of several equally far points wins, so the result depends on their order.
    for (const auto& point : points)
        if (SquaredDistance(from, point) >= SquaredDistance(from, farthest)) farthest = point;
    return farthest;
}

#define QX_ARC_MERGER(T)                                                                                     \
    template qx2dContour<T> qx2dArcMerger::MergeArcs(const qx2dContour<T>&, bool);                           \
    template void qx2dArcMerger::MergeArcs(Elements<T>&, T);                                                 \
    template bool qx2dArcMerger::IsPossibleToMergeArcs(const qx2dArc<T>&, const qx2dArc<T>&, T,              \
                                                       qx2dArc<T>&);                                         \
    template qxTPoint2d<T> qx2dArcMerger::GetFartherPoint(const qxTPoint2d<T>&,                              \
                                                          const std::vector<qxTPoint2d<T>>&);
QX_ARC_MERGER(float)
QX_ARC_MERGER(double)

} // namespace cadcam
