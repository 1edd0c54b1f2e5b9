/*
 * Finds where tangents touch circles and arcs, and the common tangent of two arcs. The tangent
 * point on the full circle is calculated first; if the arc doesn't reach it, an end of the arc
 * takes its place. The common tangent alternates this step between both arcs until neither point
 * moves noticeably.
 */
#include "geometry/contour/CommonTangents.h"
#include "geometry/core/qxVectorAngles.h"
#include "geometry/core/qxcadcamException.h"
#include "misc/src/AngleFunctions.h"

namespace cadcam {

namespace {

using Point = qxTPoint2d<double>;
constexpr double eps = qxTraits<double>::Eps;

bool IsInSector(const qx2dArc<double>& arc, const Point& point) {
    constexpr double tolerance = eps * qxTraits<double>::RadToDeg;
    const double angle = GetDirectionAngleDeg(point - arc.GetCenter());
    // The angle is measured from the start in the direction of travel, so a clockwise arc swaps
    // the arguments. A point slightly before the start comes out just below 360, which the second
    // comparison accepts.
    const double along = arc.IsClockwise() ? misc::AngleFromToDeg(angle, arc.GetStartAngle())
                                           : misc::AngleFromToDeg(arc.GetStartAngle(), angle);
    return along <= std::abs(arc.GetSweepAngle()) + tolerance || along >= 360 - tolerance;
}

} // namespace

Point TangentPointOnCircle(const Point& from, const Point& center, double radius, bool left) {
    const Point toCenter = center - from;
    const double distance = toCenter.Length();
    if (distance == 0) throw qxcadcamException(2189);
    if (distance <= radius) return from;
    // From (0, 0) to a circle of radius 3 around (5, 0), sine is 0.6 and cosine 0.8, and the left
    // tangent touches at (3.2, 2.4). The check above keeps sine below 1; the factored form keeps
    // digits when it is close to 1.
    const double sine = radius / distance, cosine = std::sqrt((1 - sine) * (1 + sine));
    const Point sideways = Point(-toCenter.y, toCenter.x) * (left ? sine : -sine);
    return from + (toCenter * cosine + sideways) * cosine;
}

Point TangentPointOnArc(const Point& from, const qx2dArc<double>& arc, bool left) {
    const Point touching = TangentPointOnCircle(from, arc.GetCenter(), arc.GetRadius(), left);
    if (IsInSector(arc, touching)) return touching;
    const Point &start = arc.GetStartPoint(), &end = arc.GetEndPoint();
    // Seen from the given point, the end lying further to the wanted side is chosen; if both lie
    // in one direction, the end counts as the left one.
    const bool isEndLeftOfStart = Cross(start - from, end - from) >= 0;
    return isEndLeftOfStart == left ? end : start;
}

// Each end is moved to where the tangent from the other one touches, which settles within a few rounds.
std::pair<Point, Point> CommonTangentOfArcs(const qx2dArc<double>& first, const qx2dArc<double>& second,
                                            bool leftOfFirst, bool leftOfSecond) {
    constexpr int maxRounds = 20;
    const Point between = second.GetCenter() - first.GetCenter();
    const Point along = between.Length() <= eps ? Point(1, 0) : between.GetNormalized(),
                left(-along.y, along.x);
    // Each flag means the side as seen from the other arc, so a tangent along the same side of
    // both needs opposite flags. The first value of onSecond is replaced before a tangent is drawn
    // from it and serves just the test for settling.
    Point onFirst = first.GetCenter() + left * (leftOfSecond ? first.GetRadius() : -first.GetRadius()),
          onSecond = second.GetCenter() + left * (leftOfFirst ? -second.GetRadius() : second.GetRadius());
    for (int round = 0; round < maxRounds; ++round) {
        const Point lastOnFirst = onFirst, lastOnSecond = onSecond;
        onSecond = TangentPointOnArc(onFirst, second, leftOfSecond);
        onFirst = TangentPointOnArc(onSecond, first, leftOfFirst);
        if ((onFirst - lastOnFirst).Length() <= eps && (onSecond - lastOnSecond).Length() <= eps) break;
    }
    // If the rounds run out first, the last pair is returned without an error.
    return {onFirst, onSecond};
}

} // namespace cadcam
