/*
 * Decides whether one closed outline, or one set of polygons, lies within another. For a single
 * pair, a comparison of bounding boxes comes first, and only then are the pieces of the inner
 * outline searched for one that lies outside. Sets go another way: once no two of their lines
 * intersect, the start point of each line tells where the whole line is. A pair that can't be
 * judged, such as one with an open outer outline, ends in an exception.
 */
#include "geometry/polygon/Containment.h"

#include "geometry/contour/PolyLineIntersections.h"
#include "geometry/contour/qxScaleCalculator.h"
#include "geometry/polygon/PiecesInside.h"

#include <algorithm>

namespace cadcam {
namespace {

// Refuses most of what lies outside at little cost.
template<class Outline> bool IsBoxWithin(const Outline& outer, const Outline& inner) {
    using T = typename Outline::Scalar;
    auto box = outer.GetBoundingBox();
    // The margin grows with the coordinates, as rounding does: at a scale of 99 it is 1000 Eps.
    // Without it, an inner outline that touches the outer one from within could be refused here
    // before the exact test.
    box.Inflate(10 * qxTraits<T>::Eps * (1 + qxScaleCalculator::Calculate<T>(outer)));
    return IsBoxInsideBox(inner.GetBoundingBox(), box);
}

} // namespace

template<class T> bool IsPolygonInsidePolygon(const qx2dPolyLine<T>& outer, const qx2dPolyLine<T>& inner) {
    const auto fail = [](const char* message) {
        throw misc::qxException(
            0, misc::qxstring("`anonymous-namespace'::IsPolygonInsidePolygonCalculate: ") + message);
    };
    const auto &outerPoints = outer.GetPoints(), &innerPoints = inner.GetPoints();
    // The order counts: an empty outer polygon holds nothing and gives false, even if the inner
    // one is empty too. Only after that is an empty inner one an error.
    if (outerPoints.empty()) return false;
    if (innerPoints.empty()) fail("IsPolygonInsidePolygon: empty inner polygon isn't supported.");
    if (!outer.IsClosed()) fail("IsPolygonInsidePolygon: provided outer polygon is open.");
    if (outerPoints.size() == 1) return innerPoints == outerPoints;
    // A lone point has no segments to test, so it is located directly. Everything but qxOutside
    // counts, so a point on the boundary is within.
    if (innerPoints.size() == 1) return GetPointLocation(innerPoints[0], outer, T(0)) != qxOutside;
    return IsBoxWithin(outer, inner) && !IsSomeOfPolyLineSegmentsOut(inner, outer);
}

template<class T> bool IsContourInsideContour(const qx2dContour<T>& outer, const qx2dContour<T>& inner) {
    const auto fail = [](const char* message) { throw misc::qxException(0, message); };
    if (outer.GetElements().empty()) return false;
    if (inner.GetElements().empty()) fail("IsContourInsideContour: empty inner contour isn't supported.");
    if (!outer.IsClosed()) fail("IsContourInsideContour: provided outer contour must be closed.");
    if (!inner.IsClosed()) fail("IsContourInsideContour: provided inner contour must be closed.");
    return IsBoxWithin(outer, inner) && !HasPieceOutside(inner, outer);
}

template<class T>
bool AreAllStartPointsLocated(const std::vector<qx2dPolyLine<T>>& polyLines,
                              const std::vector<qx2dPolyLine<T>>& region, qxPointLocation location) {
    // One point speaks for a whole line only where the line doesn't cross the region's boundary,
    // which the caller has to make sure of. For no lines at all the answer is true.
    return std::all_of(polyLines.begin(), polyLines.end(), [&](const qx2dPolyLine<T>& polyLine) {
        return GetPointLocation(polyLine.GetStartPoint(), region, qxTraits<T>::Eps) == location;
    });
}

template<class T>
bool DoAnyPolyLinesIntersect(const std::vector<qx2dPolyLine<T>>& polyLines, const qx2dPolyLine<T>& other) {
    return std::any_of(polyLines.begin(), polyLines.end(), [&other](const qx2dPolyLine<T>& polyLine) {
        return DoPolyLinesIntersect(polyLine, other);
    });
}
template<class T>
bool DoAnyPolyLinesIntersect(const std::vector<qx2dPolyLine<T>>& first,
                             const std::vector<qx2dPolyLine<T>>& second) {
    return std::any_of(second.begin(), second.end(), [&first](const qx2dPolyLine<T>& polyLine) {
        return DoAnyPolyLinesIntersect(first, polyLine);
    });
}

template<class T>
bool IsPolygonSetInsidePolygonSet(const std::vector<qx2dPolyLine<T>>& outer,
                                  const std::vector<qx2dPolyLine<T>>& inner) {
    // The intersections must be ruled out first, since start points prove nothing about lines that
    // cross. The outer lines are located too, because the inner set may surround a hole of the
    // outer one without touching it: the hole then starts inside the inner set, and the answer is
    // false.
    return !DoAnyPolyLinesIntersect(outer, inner) && AreAllStartPointsLocated(outer, inner, qxOutside) &&
           AreAllStartPointsLocated(inner, outer, qxInside);
}

// The templates are defined in this source file, so other sources can link only to the instances
// listed here. A new scalar type needs its own QX_PRECISION line.
#define QX_PRECISION(T)                                                                                      \
    template bool AreAllStartPointsLocated(const std::vector<qx2dPolyLine<T>>&,                              \
                                           const std::vector<qx2dPolyLine<T>>&, qxPointLocation);            \
    template bool DoAnyPolyLinesIntersect(const std::vector<qx2dPolyLine<T>>&, const qx2dPolyLine<T>&);      \
    template bool DoAnyPolyLinesIntersect(const std::vector<qx2dPolyLine<T>>&,                               \
                                          const std::vector<qx2dPolyLine<T>>&);                              \
    template bool IsPolygonInsidePolygon(const qx2dPolyLine<T>&, const qx2dPolyLine<T>&);                    \
    template bool IsContourInsideContour(const qx2dContour<T>&, const qx2dContour<T>&);                      \
    template bool IsPolygonSetInsidePolygonSet(const std::vector<qx2dPolyLine<T>>&,                          \
                                               const std::vector<qx2dPolyLine<T>>&);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam
