/*
 * Answers questions about the outline of a revolved profile whose axis is the line x = 0, without
 * changing the profile it is given. Most answers about direction, area and crossings come from a
 * flattened copy: curves become chords, an open outline is closed at the axis or left of it, and
 * the polygon is measured. The remaining checks look at the elements, ends and bounding box
 * directly. Normalization asks these questions to choose its next step, and IsNormedProfile
 * combines them into the full test of the normal form.
 */
#include "tools/qxRevolvedProfileValidation.h"

#include "geometry/contour/SignedArea.h"
#include "geometry/contour/qx2dGeometryPolygonizer.h"
#include "geometry/contour/qx2dSelfIntersectionChecker.h"
#include "geometry/core/qxGeometryCopy.h"
#include "tools/profiles/ProfileElements.h"
#include "tools/profiles/ProfileShape.h"
#include "tools/profiles/RevolvedProfileSteps.h"

namespace cadcam::qxRevolvedProfileValidation {

using namespace qxRevolvedProfileNormalization;

namespace {

constexpr float ChordTolerance = 0.01f;
constexpr double RepairTolerance = 1e-5; // of profiles that are only looked at

template<class T> bool IsEmpty(const qx2dContour<T>& profile) {
    return profile.GetElements().empty();
}

// Both ends are led to the vertical line at x.
template<class T> qx2dPolyLine<T> ClosePolyLineAt(qx2dPolyLine<T> polyLine, T x) {
    if (polyLine.GetPoints().empty() || polyLine.IsClosed()) return polyLine;
    // Copies, because adding points below may move the storage they came from.
    const qxTPoint2d<T> start = polyLine.GetStartPoint(), end = polyLine.GetEndPoint();
    // The end goes first, so the path runs on from the end to x, along that line and back to the
    // start. With x = 0, an outline from (5, 0) to (5, 10) gains (0, 10) and then (0, 0). An end
    // already at x gets no extra point.
    for (const auto& point : {end, start})
        if (std::abs(point.x - x) > T(1e-5)) polyLine.AddPointIfDistinct({x, point.y});
    polyLine.Close();
    return polyLine;
}

} // namespace

template<class T> qx2dPolyLine<T> ProfileToPolyLine(const qx2dContour<T>& profile) {
    // Closing gaps alters the contour, so it is done on a copy.
    qx2dContour<T> copy = qxGeometryCopy::CopyGeometry2d(profile);
    if (ContainsPoints(copy)) CloseProfileGaps(copy, T(RepairTolerance));
    return qx2dGeometryPolygonizer<T>::Polygonize(copy, T(ChordTolerance));
}

template<class T> qx2dPolyLine<T> ClosePolyLineAtAxis(const qx2dPolyLine<T>& polyLine) {
    return ClosePolyLineAt(polyLine, T(0));
}
template<class T> qx2dPolyLine<T> ClosePolyLineLeftOfProfile(const qx2dPolyLine<T>& polyLine) {
    // The closing line stays at least 1 left of the outline and never right of -1: a smallest x of
    // 3 gives -1, one of -4 gives -5. Lines on the axis or beyond it therefore still enclose an
    // area and keep a direction.
    return ClosePolyLineAt(polyLine, std::min(polyLine.GetBoundingBox().min.x - 1, T(-1)));
}

template<class T> bool HasNonZeroArea(const qx2dContour<T>& profile) {
    if (IsEmpty(profile)) return false;
    const auto outline = ClosePolyLineAtAxis(ProfileToPolyLine(profile));
    const auto& points = outline.GetPoints();
    T area = 0; // of the triangles between the origin and each edge
    // Absolute values keep loops of opposite direction from cancelling out. The sum can exceed the
    // real area, so it serves only for the comparison with zero: the unit square from (1, 0) to
    // (2, 1) gives 2.
    for (std::size_t i = 1; i < points.size(); ++i) area += std::abs(Cross(points[i - 1], points[i])) / 2;
    return area > qxTraits<T>::Eps;
}

template<class T> bool IsPolyLineClockwise(const qx2dPolyLine<T>& polyLine) {
    const auto& points = polyLine.GetPoints();
    if (points.empty()) return false;
    if (points.size() == 1) return true;
    // Clockwise means a negative area; one close to zero counts as not clockwise. The points (5,
    // 0), (5, 5), (5, 10) are closed at x = -1 and give +60, so an outline running upwards is
    // counter-clockwise.
    if (points.size() > 2) return GetPolygonSignedArea(ClosePolyLineLeftOfProfile(polyLine)) < -T(1e-6f);

    // A single line counts as counter-clockwise only when it runs to the right and up, or to the left and
    // down.
    constexpr T eps = qxTraits<T>::Eps;
    const auto &start = points.front(), &end = points.back();
    // Within eps, a level or upright line passes one of these two tests whichever way it runs, so
    // reversing it does not change the answer.
    if (start == end || (end.x >= start.x - eps && end.y <= start.y + eps)) return true;
    return end.x <= start.x + eps && end.y >= start.y - eps;
}

template<class T> bool IsClockwiseProfile(const qx2dContour<T>& profile) {
    return !IsEmpty(profile) && IsPolyLineClockwise(ProfileToPolyLine(profile));
}

template<class T> bool IsProfileConnected(const qx2dContour<T>& profile, T tolerance) {
    if (!profile.IsValid(0)) return false;
    const auto &start = profile.GetStartPoint(), &end = profile.GetEndPoint();
    // Ends must either coincide exactly or lie clearly apart. With a tolerance of 0.01, ends 0.005
    // apart are neither closed nor open, and the profile still needs connecting.
    return start == end || SquaredDistance(start, end) > tolerance * tolerance;
}
template<class T> bool NeedsConnecting(const qx2dContour<T>& profile, T tolerance) {
    return !IsProfileConnected(profile, tolerance);
}
template<class T> bool ExtendsBelowAxis(const qx2dGeometry<T>& element, T tolerance) {
    // Below the axis means negative x. Overshoot up to the tolerance is accepted.
    return element.GetBoundingBox().min.x < -tolerance;
}

template<class T> bool IsSelfIntersecting(const qx2dContour<T>& profile) {
    // A profile without area is never reported as crossing itself.
    if (!HasNonZeroArea(profile)) return false;
    qx2dContour<T> copy = qxGeometryCopy::CopyGeometry2d(profile);
    // Normalize asks this about raw input too, so small gaps are closed and the copy is simplified
    // before the check, with a fixed tolerance instead of the caller's.
    CloseProfileGaps(copy, T(RepairTolerance));
    SimplifyProfile(copy, T(RepairTolerance), true);
    return qx2dSelfIntersectionChecker::HasSelfIntersections(
        qx2dGeometryPolygonizer<T>::Polygonize(copy, T(ChordTolerance)));
}

// Accepts the two forms LeadToAxis aims for: closed and away from the axis, or open from the axis
// to the axis. The open form must run upwards, so (0, 0) to (0, 10) passes and the reverse fails.
template<class T> bool HasNormedEnds(const qx2dContour<T>& profile, T tolerance) {
    if (IsEmpty(profile)) return false;
    if (profile.IsClosed(qxTraits<T>::Eps))
        return !HasLineOnAxis(profile, tolerance) && StartsAtLowestInnerStart(profile, tolerance);
    const auto &start = profile.GetStartPoint(), &end = profile.GetEndPoint();
    return std::abs(start.x) <= tolerance && std::abs(end.x) <= tolerance && end.y > start.y + tolerance;
}

template<class T> bool IsNormedProfile(const qx2dContour<T>& profile, T tolerance) {
    // Nothing to normalize counts as normed, although HasNormedEnds alone rejects an empty
    // profile.
    if (IsEmpty(profile)) return true;
    return !ContainsCurves(profile) && !IsSelfIntersecting(profile) && !HasNestedElements(profile) &&
           !ExtendsBelowAxis<T>(profile, tolerance) && IsProfileConnected(profile, tolerance) &&
           !HasParallelConsecutiveLines(profile, tolerance) && IsCounterClockwiseProfile(profile) &&
           HasNormedEnds(profile, tolerance) && !HasDegeneratedSegments<T>(profile, tolerance);
}

// Not the plain opposite of IsPolyLineClockwise: a single point counts as both, an empty line as
// neither.
template<class T> bool IsPolyLineCounterClockwise(const qx2dPolyLine<T>& polyLine) {
    const std::size_t count = polyLine.GetPoints().size();
    return count == 1 || (count > 1 && !IsPolyLineClockwise(polyLine));
}
template<class T> bool IsCounterClockwiseProfile(const qx2dContour<T>& profile) {
    return !IsEmpty(profile) && IsPolyLineCounterClockwise(ProfileToPolyLine(profile));
}

// The corner at the rightmost point, the lowest of several, turns as the whole outline does.
template<class T> bool IsPolyLineClockwiseAtExtremeVertex(const qx2dPolyLine<T>& polyLine) {
    if (polyLine.GetPoints().size() < 2) return polyLine.GetPoints().size() == 1;
    const auto closed = ClosePolyLineAtAxis(polyLine);
    const auto& points = closed.GetPoints();
    const std::size_t count = points.size() - 1; // the last one repeats the first
    std::size_t corner = 0;
    for (std::size_t i = 1; i < count; ++i) {
        const auto step = points[i] - points[corner];
        // Among points equally far right the lowest must win, as one in the middle of an upright
        // right edge would show no turn.
        if (step.x > T(1e-5) || (step.x >= -T(1e-5) && step.y <= T(1e-5))) corner = i;
    }
    // Only the previous index has to wrap. After the last corner, corner + 1 reaches the repeated
    // first point.
    const auto &previous = points[(corner + count - 1) % count], &next = points[corner + 1];
    // A negative cross product is a right turn. For (0, 0), (0, 2), (2, 2), (2, 0) the corner is
    // (2, 0), and the edges (0, -2) and (-2, 0) give -4: clockwise.
    return Cross(points[corner] - previous, next - points[corner]) < -T(1e-6f);
}

template<class T> bool DoesNotExtendBelowAxis(const qx2dGeometry<T>& element, T tolerance) {
    return !ExtendsBelowAxis(element, tolerance);
}
template<class T> bool IsValidNonSelfIntersectingProfile(const qx2dContour<T>& profile) {
    return !ContainsCurves(profile) && !IsSelfIntersecting(profile);
}
template<class T> bool StartsAtLowestInnerStart(const qx2dContour<T>& profile, T tolerance) {
    // The search yields a position among the profile's own elements, so equality with begin()
    // means no rotation is needed. Open profiles always fail.
    return !IsEmpty(profile) && profile.IsClosed(qxTraits<T>::Eps) &&
           FindLowestInnerStart(profile, tolerance) == profile.GetElements().begin();
}
template<class T> bool StartsAtHighestInnerStart(const qx2dContour<T>& profile, T tolerance) {
    return !IsEmpty(profile) && profile.IsClosed(qxTraits<T>::Eps) &&
           FindHighestInnerStart(profile, tolerance) == profile.GetElements().begin();
}

// The templates are defined in this source file, so other files can link only to what is
// instantiated here. A new public function needs an entry in this list.
#define QX_PROFILE_VALIDATION(T)                                                                             \
    template qx2dPolyLine<T> ProfileToPolyLine(const qx2dContour<T>&);                                       \
    template qx2dPolyLine<T> ClosePolyLineAtAxis(const qx2dPolyLine<T>&);                                    \
    template qx2dPolyLine<T> ClosePolyLineLeftOfProfile(const qx2dPolyLine<T>&);                             \
    template bool HasNonZeroArea(const qx2dContour<T>&);                                                     \
    template bool IsPolyLineClockwise(const qx2dPolyLine<T>&);                                               \
    template bool IsClockwiseProfile(const qx2dContour<T>&);                                                 \
    template bool IsProfileConnected(const qx2dContour<T>&, T);                                              \
    template bool NeedsConnecting(const qx2dContour<T>&, T);                                                 \
    template bool ExtendsBelowAxis(const qx2dGeometry<T>&, T);                                               \
    template bool IsSelfIntersecting(const qx2dContour<T>&);                                                 \
    template bool IsNormedProfile(const qx2dContour<T>&, T);                                                 \
    template bool IsPolyLineCounterClockwise(const qx2dPolyLine<T>&);                                        \
    template bool IsPolyLineClockwiseAtExtremeVertex(const qx2dPolyLine<T>&);                                \
    template bool IsCounterClockwiseProfile(const qx2dContour<T>&);                                          \
    template bool DoesNotExtendBelowAxis(const qx2dGeometry<T>&, T);                                         \
    template bool IsValidNonSelfIntersectingProfile(const qx2dContour<T>&);                                  \
    template bool HasNormedEnds(const qx2dContour<T>&, T);                                                   \
    template bool StartsAtLowestInnerStart(const qx2dContour<T>&, T);                                        \
    template bool StartsAtHighestInnerStart(const qx2dContour<T>&, T);
QX_PROFILE_VALIDATION(float)
QX_PROFILE_VALIDATION(double)

} // namespace cadcam::qxRevolvedProfileValidation
