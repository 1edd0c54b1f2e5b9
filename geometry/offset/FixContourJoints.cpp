/*
 * Walks round a closed contour and trims neighbours that cross near their common joint. Each pair
 * is copied, the copies are cut back to the crossing, and they replace the originals only if the
 * joint ends up clean and no arc has turned into the rest of its circle. A refused pair stays as
 * it was. An element changed at one joint goes on to the next joint in its changed form.
 */
#include "geometry/offset/FixContourJoints.h"

#include "geometry/contour/ArcOrLineVisitors.h"
#include "geometry/contour/IntersectionQueries.h"
#include "geometry/contour/qx2dSelfIntersectionChecker.h"
#include "geometry/contour/qxArcCreator.h"
#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/core/qxGeometryCopy.h"

#include <optional>

namespace cadcam {
namespace {

// The crossing farthest from the joint; nothing when the two only meet at an end of the arc.
template<class T>
std::optional<qxTPoint2d<T>> FindCrossing(const qx2dArc<T>& arc, const qx2dGeometry<T>& other,
                                          bool isJointAtEnd) {
    std::vector<T> parameters;
    if (!AppendIntersectionParameters(static_cast<const qx2dGeometry<T>&>(arc), other, parameters)) return {};
    // Parameters run along the arc from 0 to 1, so the crossing farthest from a joint at the end
    // has the lowest one: of 0.9 and 1, it is 0.9.
    const auto [low, high] = std::minmax_element(parameters.begin(), parameters.end());
    const bool isAtEnd = std::abs(*high) <= qxTraits<T>::Eps || std::abs(*high - 1) <= qxTraits<T>::Eps;
    if (*low == *high && isAtEnd) return {};
    return qxGeometryEvaluator::GetPointFromParameter(arc, isJointAtEnd ? *low : *high);
}

// The new arc passes through the middle of the old one, so it keeps its side and direction. If the
// point lies off the old circle, center and radius change a little.
template<class T> void MoveEnd(qx2dArc<T>& arc, const qxTPoint2d<T>& point, bool isEnd) {
    const qxTPoint2d<T> middle = qxGeometryEvaluator::GetPointFromParameter(arc, T(0.5));
    arc = isEnd ? *qxArcCreator::CreateArcThroughPoints(arc.GetStartPoint(), middle, point)
                : *qxArcCreator::CreateArcThroughPoints(point, middle, arc.GetEndPoint());
}

// These answer whether the joint is clean. The line begins just beyond the crossing, off the circle.
template<class T> bool FixArcLineJoint(qx2dArc<T>& arc, qx2dLine<T>& line, bool isJointAtArcEnd) {
    const auto crossing = FindCrossing<T>(arc, line, isJointAtArcEnd);
    if (!crossing) return true;
    constexpr T gap = qxTraits<T>::Eps;
    // A point this far along a tangent lies exactly the gap outside the circle, by Pythagoras: (r
    // + gap)² - r² = gap * (2r + gap). For a radius of 10 and a gap of 0.001 the step is about
    // 0.141.
    const T step = std::sqrt(gap * (2 * arc.GetRadius() + gap));
    const qxTPoint2d<T> along = (line.GetEndPoint() - line.GetStartPoint()).GetNormalized() * step;
    const qxTPoint2d<T> joint = isJointAtArcEnd ? *crossing + along : *crossing - along;
    if (isJointAtArcEnd)
        line.SetStartPoint(joint);
    else
        line.SetEndPoint(joint);
    MoveEnd(arc, joint, isJointAtArcEnd);
    return !qx2dSelfIntersectionChecker::DoNeighboursIntersect<T>(arc, line);
}

template<class T> bool FixArcArcJoint(qx2dArc<T>& first, qx2dArc<T>& second, bool isJointAtFirstEnd) {
    auto joint = FindCrossing<T>(first, second, isJointAtFirstEnd);
    if (!joint) return true;
    const qxTPoint2d<T> fromCenter = *joint - second.GetCenter();
    // The crossing was computed on the first arc, so it may be slightly off the second circle; it
    // is pulled onto that one before both arcs take it as their end.
    if (std::abs(fromCenter.Length() - second.GetRadius()) > qxTraits<T>::Eps)
        joint = second.GetCenter() + fromCenter.GetNormalized() * second.GetRadius();
    MoveEnd(first, *joint, isJointAtFirstEnd);
    MoveEnd(second, *joint, !isJointAtFirstEnd);
    return !qx2dSelfIntersectionChecker::DoNeighboursIntersect<T>(first, second);
}

template<class T> bool FixJoint(qx2dGeometry<T>& previous, qx2dGeometry<T>& current) {
    constexpr int mostAttempts = 5;
    // The comparison is exact. Any other pair is treated as meeting at the start of the previous
    // element and the end of the current one.
    const bool isJoint = previous.GetEndPoint() == current.GetStartPoint();
    qx2dArcOrLineVisitor<T> first, second;
    previous.AcceptVisitor(first);
    current.AcceptVisitor(second);
    if (first.line && second.line) return true;
    // Moving a joint reshapes the arcs, which can bring up a new crossing, so the fix is repeated
    // a few times.
    for (int i = 0; i < mostAttempts; ++i) {
        const bool isClean = !first.arc    ? FixArcLineJoint(*second.arc, *first.line, !isJoint)
                             : !second.arc ? FixArcLineJoint(*first.arc, *second.line, isJoint)
                                           : FixArcArcJoint(*first.arc, *second.arc, isJoint);
        if (isClean) return true;
    }
    return !qx2dSelfIntersectionChecker::DoNeighboursIntersect(previous, current);
}

// A joint that moves past the middle of an arc leaves the rest of its circle instead of a shorter arc.
template<class T> bool IsTurnedRound(const qx2dGeometry<T>& before, const qx2dGeometry<T>& after) {
    constexpr T largestGain = 1; // degrees; joints with lines move a little outwards
    qx2dArcOrLineConstVisitor<T> first, second;
    before.AcceptVisitor(first);
    after.AcceptVisitor(second);
    if (!first.arc) return false;
    const T sweep = first.arc->GetSweepAngle(), newSweep = second.arc->GetSweepAngle();
    // A sweep of 30 degrees may become 20 or 30.5, but not 330 or -330.
    return sweep * newSweep < 0 || std::abs(newSweep) > std::abs(sweep) + largestGain;
}

} // namespace

template<class T> void FixContourJoints(qx2dContour<T>& contour) {
    auto& elements = contour.EditElements();
    // Two elements of a closed outline meet at both ends, so the crossing farthest from one joint
    // would be the other joint.
    if (elements.size() < 3) return;
    // Points to the slot in the contour, not to the element, so that a replacement is stored there
    // and seen by the next pair. Starting with the last slot covers the joint that closes the
    // outline.
    auto* previous = &elements.back();
    for (auto& current : elements) {
        const auto first = qxGeometryCopy::CopyGeometry2dPtr(std::as_const(**previous)),
                   second = qxGeometryCopy::CopyGeometry2dPtr(std::as_const(*current));
        if (FixJoint(*first, *second) && !IsTurnedRound<T>(**previous, *first) &&
            !IsTurnedRound<T>(*current, *second)) {
            *previous = first;
            current = second;
        }
        previous = &current;
    }
}

template void FixContourJoints(qx2dContour<float>&);
template void FixContourJoints(qx2dContour<double>&);

} // namespace cadcam
