#pragma once
#include "geometry/contour/CalculateIntersections.h"
#include "geometry/contour/GeometryTraits.h"
#include "geometry/contour/SegmentIntersection.h"
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/core/qxGeometryUtils.h"

#include <algorithm>
#include <optional>

// Begin here to find out whether and where two elements meet: lines, arcs and contours of them; others throw.
// Results are appended, and the answer is true when there were any new ones.
//
// For a polyline take PolyLineIntersections.h, for one element against many TreeIntersections.h, for an
// outline against itself qx2dSelfIntersectionChecker.h, for infinite lines LinesIntersection.h. What these
// build on: SegmentIntersection.h (two segments, within tolerances), LineArcIntersections.h (pairs of lines
// and arcs), CalculateIntersections.h (chooses by kind) and IntersectionRecord.h (their answer).
namespace cadcam {

template<class E>
concept qx2dElement = std::is_base_of_v<qx2dGeometry<typename E::Scalar>, E>;
// Polylines have functions of their own.
template<class E>
concept qx2dElementButPolyLine = qx2dElement<E> && !qxIsPolyLineKind<E>;

template<qx2dElement A, qx2dElement B, class T = typename A::Scalar>
bool AppendIntersectionPoints(const A& first, const B& second,
                              std::vector<qx2dIntersectionRecord<T>>& records) {
    const auto found = CalculateIntersections(first, second);
    records.insert(records.end(), found.begin(), found.end());
    return !found.empty();
}
// Lines give one point, that of an overlap is its middle.
template<qx2dElement A, qx2dElement B, class T = typename A::Scalar>
bool AppendIntersectionPoints(const A& first, const B& second, std::vector<qxTPoint2d<T>>& points) {
    if constexpr (qxIsLineKind<A> && qxIsLineKind<B>) {
        const qxTPoint2d<T> start = first.GetStartPoint(), end = first.GetEndPoint();
        T parameter;
        if (!DoSegmentsIntersect(start, end, second.GetStartPoint(), second.GetEndPoint(), parameter))
            return false;
        points.push_back(start + parameter * (end - start));
        return true;
    } else {
        const auto found = CalculateIntersections(first, second);
        for (const auto& record : found) points.push_back(record.point);
        return !found.empty();
    }
}

template<qx2dElement A, qx2dElementButPolyLine B, class T = typename A::Scalar>
bool AppendIntersectionParameters(const A& first, const B& second, std::vector<T>& onFirst) {
    const auto found = CalculateIntersections(first, second);
    for (const auto& record : found) onFirst.push_back(record.paramOnFirst);
    return !found.empty();
}
template<qx2dElement A, qx2dElement B, class T = typename A::Scalar>
bool AppendIntersectionParameters(const A& first, const B& second, std::vector<T>& onFirst,
                                  std::vector<T>& onSecond) {
    const auto found = CalculateIntersections(first, second);
    for (const auto& record : found) {
        onFirst.push_back(record.paramOnFirst);
        onSecond.push_back(record.paramOnSecond);
    }
    return !found.empty();
}
// Parameters along the elements of the contour, and the index of the element for each. True when there are
// any parameters, older ones included.
template<class T>
bool AppendContourIntersectionParameters(const qx2dGeometry<T>& lineOrArc, const qx2dContour<T>& contour,
                                         std::vector<std::uint64_t>& indices, std::vector<T>& parameters) {
    std::uint64_t index = 0;
    for (const auto& element : contour.GetElements()) {
        const std::size_t before = parameters.size();
        AppendIntersectionParameters(std::as_const(*element), lineOrArc, parameters);
        indices.insert(indices.end(), parameters.size() - before, index++);
    }
    return !parameters.empty();
}

template<class T> bool DoGeometriesIntersect(const qx2dGeometry<T>& first, const qx2dGeometry<T>& second) {
    return !CalculateIntersections(first, second).empty();
}
template<class T>
bool DoesGeometryIntersectContours(const qx2dGeometry<T>& element,
                                   const std::vector<qx2dContour<T>>& contours) {
    return std::any_of(contours.begin(), contours.end(), [&](const qx2dContour<T>& contour) {
        return DoGeometriesIntersect<T>(contour, element);
    });
}
template<class T> bool DoContoursIntersect(const qx2dContour<T>& first, const qx2dContour<T>& second) {
    const qx2dBoundingBox<T> box = second.GetBoundingBox();
    const auto isNear = [&box](const qx2dGeometry<T>& element) {
        return qx2dBoundingBox<T>::IsOverlapping(element.GetBoundingBox(), box, 0);
    };
    if (!isNear(first)) return false;
    for (const auto& a : first.GetElements())
        if (isNear(*a))
            for (const auto& b : second.GetElements())
                if (DoGeometriesIntersect<T>(*a, *b)) return true;
    return false;
}

// The parameter of a point that lies on the element but for rounding.
template<qx2dElement E, class T = typename E::Scalar>
std::optional<T> FindTouch(const E& element, const qxTPoint2d<T>& point) {
    const T tolerance = qxTraits<T>::Eps * std::max(T(1), qxGeometryUtils::LargestCoordinate(point));
    T parameter;
    qxTPoint2d<T> closest;
    if (qxMinSquaredDistance::CalculateToGeometry(point, element, parameter, closest) > tolerance * tolerance)
        return {};
    return parameter;
}
template<class T>
bool DoPointAndGeometryIntersect(const qxTPoint2d<T>& point, const qx2dGeometry<T>& element) {
    return qxMinSquaredDistance::CalculateToGeometry(point, element) < qxTraits<T>::Eps2;
}
template<class T>
bool DoPointAndGeometryIntersect(const qx2dGeometry<T>& element, const qxTPoint2d<T>& point) {
    return DoPointAndGeometryIntersect(point, element);
}

} // namespace cadcam
