/*
 * Puts one line, arc or full circle in place of a run of points, provided that the run keeps to
 * the tolerance. For an arc, FitArcToPoints narrows the centres on the bisector between the ends
 * until they suit the points and segments, then IsArcWithinPointsTolerance rejects a way round
 * that leaves points outside the sweep. The caller's list stays as it was when a fit fails.
 */
#include "geometry/fitting/PointRunFitting.h"

#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/core/qxVectorAngles.h"
#include "geometry/cutters/PathCutters.h"
#include "geometry/fitting/FeasibleCenters.h"

namespace cadcam::qxPolyLineArcFitterInternal {
namespace {

using Point = qxTPoint2d<double>;
using Arc = qx2dArc<double>;

constexpr double Eps = qxTraits<double>::Eps;

bool IsOnCircle(const Point& point, const Point& center, double radius, double tolerance) {
    return std::abs((point - center).Length() - radius) <= tolerance + Eps;
}

double GetPolylineLength(qxPointRun run) {
    double length = 0;
    for (std::size_t i = 1; i < run.size(); ++i) length += (run[i - 1] - run[i]).Length();
    return length;
}

} // namespace

// Testing the points is enough: the distance to a segment is convex, so what lies between two near
// points is near as well.
bool CanFitLineToPoints(qxPointRun run, double tolerance) {
    return std::all_of(run.begin(), run.end(), [&](const Point& point) {
        return std::sqrt(qxMinSquaredDistance::SquaredDistancePointToSegment(point, run.front(),
                                                                             run.back())) <= tolerance + Eps;
    });
}

std::optional<Arc> FitArcToPoints(qxPointRun run, double tolerance, double maximumRadius) {
    using namespace qxContourArcFitterInternal;
    if (run.size() < 2) return {};
    const Point &start = run.front(), &end = run.back();
    const double chord = (start - end).Length();
    // Equal ends give the bisector no direction, so closed runs get no arc here. Ends 30 apart
    // can't lie on a circle of radius 10.
    if (chord <= Eps || chord > 2 * maximumRadius) return {};

    const qxBisector bisector(start, end);
    qxIntervals centers = GetCentersForMaxRadius(bisector, maximumRadius);
    for (std::size_t i = 0; i < run.size(); ++i) {
        Intersect(centers, GetCentersForPoint(run[i], bisector, tolerance));
        if (i > 0) Intersect(centers, GetCentersForSegmentInterior(run[i - 1], run[i], bisector, tolerance));
    }
    if (centers.empty()) return {};
    // The middle of the lowest range keeps away from both its limits. Later ranges aren't tried,
    // even if this centre fails below.
    const Point center = bisector.GetCenter((centers[0].low + centers[0].high) / 2);

    const double startAngle = GetDirectionAngleDeg(start - center);
    double sweep = GetDirectionAngleDeg(end - center) - startAngle;
    if (sweep <= 0) sweep += 360;
    // Keeps out the long way round. Two points 10 apart on a circle of radius 10 allow 20: the arc
    // of 60 degrees is 10.5 long, the one of 300 degrees 52.4.
    const double longest = 2 * GetPolylineLength(run) + Eps;
    for (const double signedSweep : {sweep, sweep - 360}) {
        const Arc arc(center, (start - center).Length(), startAngle, signedSweep, start, end);
        if (arc.GetLength() <= longest && IsArcWithinPointsTolerance(arc, run, tolerance)) return arc;
    }
    return {};
}

bool IsArcWithinPointsTolerance(const Arc& arc, qxPointRun run, double tolerance) {
    constexpr double angleTolerance = 1e-8;
    const double reach = std::abs(arc.GetSweepAngle()) / 2 + angleTolerance;
    // Angles count from the middle of the arc, so the wrap at 360 does no harm: with start 350 and
    // sweep 20 the middle is 360, and a point at 5 degrees gives 5, within the reach of 10.
    const double middle = arc.GetStartAngle() + arc.GetSweepAngle() / 2;
    double previous = 0;
    for (std::size_t i = 0; i < run.size(); ++i) {
        if (!IsOnCircle(run[i], arc.GetCenter(), arc.GetRadius(), tolerance)) return false;
        const double angle = std::remainder(GetDirectionAngleDeg(run[i] - arc.GetCenter()) - middle, 360);
        if (std::abs(angle) > reach) return false;
        // Between two points the run takes the shorter way, which may lead past the ends of the arc.
        if (i > 0 && std::abs(angle - previous) > 180 && reach < 180) return false;
        previous = angle;
    }
    return true;
}

bool AddLineForPoints(qxPointRun run, double tolerance, qxElements& elements) {
    if (!CanFitLineToPoints(run, tolerance)) return false;
    elements.push_back(misc::MakeAuto<qx2dLine<double>>(run.front(), run.back()));
    return true;
}

bool AddArcForPoints(qxPointRun run, double tolerance, double maximumRadius, qxElements& elements) {
    const auto arc = FitArcToPoints(run, tolerance, maximumRadius);
    if (arc) elements.push_back(misc::MakeAuto<Arc>(*arc));
    return arc.has_value();
}

bool AddCircleForPoints(qxPointRun run, double tolerance, const Point& center, double radius,
                        qxElements& elements) {
    qx2dPolyLine<double> polyLine;
    for (const Point& point : run) {
        if (!IsOnCircle(point, center, radius, tolerance)) return false;
        polyLine.AddPointIfDistinct(point);
    }
    const auto& points = polyLine.GetPoints();
    if (points.size() < 2 || !polyLine.IsClosed()) return false;
    const Point start = points[0] - center;
    // The first step tells the direction: from (1, 0) to (0, 1) about the origin the product is 1,
    // so the circle turns counter-clockwise.
    const double sweep = Cross(start, points[1] - center) >= 0 ? 360 : -360;
    const Arc circle(center, radius, GetDirectionAngleDeg(start), sweep);
    if (!intersect::IsWithinOffset(circle, polyLine, tolerance)) return false;
    elements.push_back(misc::MakeAuto<Arc>(circle));
    return true;
}

} // namespace cadcam::qxPolyLineArcFitterInternal
