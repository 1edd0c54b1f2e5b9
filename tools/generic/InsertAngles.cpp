/*
 * Measures angles between the x axis and the outlines of inserts, in degrees. Both public methods
 * first mirror the outline so that it lies mostly at positive coordinates, and then take the
 * minimum over its elements, with a half turn as the value for no limit. GetInsertAngle looks from
 * the origin and turns its result back to the original side. GetMinTangentAngle looks along
 * tangents to the arc nearest the origin, considers both outlines and leaves its result in
 * mirrored terms.
 */
#include "tools/generic/InsertAngles.h"

#include "geometry/contour/ArcOrLineVisitors.h"
#include "geometry/contour/CommonTangents.h"
#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/contour/qxIsEqual.h"
#include "geometry/core/qxVectorAngles.h"
#include "geometry/utilities/qx2dFlipper.h"
#include "misc/src/AngleFunctions.h"
#include "tools/MillParameters.h"

#include <algorithm>

namespace cadcam {

namespace {

using Point = qxTPoint2d<double>;
using Arc = qx2dArc<double>;
using Line = qx2dLine<double>;
using Contour = qx2dContour<double>;
using Geometry = qx2dGeometry<double>;

constexpr double halfTurn = 180;

double GetPointAngle(const Point& p) {
    // A point at the origin has no direction; a half turn keeps it from winning a minimum.
    if (p.Length2() <= qxTraits<double>::Eps2) return halfTurn;
    double angle = GetDirectionAngleDeg(p);
    return misc::WrapAngle180(angle);
}

// Which coordinates change their sign so that the outline lies mostly at positive ones.
struct Mirroring {
    explicit Mirroring(const Contour& contour) : box(contour.GetBoundingBox()) {}
    Contour MirrorToPositive(const Contour& contour) const {
        const Contour mirrored = x ? qx2dFlipper::FlipAboutYAxis(contour) : Contour(contour);
        return y ? qx2dFlipper::FlipAboutXAxis(mirrored) : mirrored;
    }

    // Must be declared before x and y, which are initialized from it.
    const qx2dBoundingBox<double> box;
    // A box from -8 to 2 is mirrored to -2 to 8. Equal extents aren't mirrored.
    const bool x = std::abs(box.min.x) > std::abs(box.max.x), y = std::abs(box.min.y) > std::abs(box.max.y);
};

// The lowest direction in which an element is seen from the origin.
double GetLowestAngle(const Geometry& element) {
    const Point origin(0, 0);
    const double ends =
        std::min(GetPointAngle(element.GetStartPoint()), GetPointAngle(element.GetEndPoint()));
    qx2dArcOrLineConstVisitor<double> kind;
    element.AcceptVisitor(kind);
    // Seen from the origin, the extremes of a straight line are its ends.
    if (!kind.arc) return ends;

    const Point& center = kind.arc->GetCenter();
    // Seen from a point on the arc itself, the limit is the tangent there, perpendicular to the
    // direction of the centre.
    if (qxGeometryEvaluator::IsPointOnGeometry(*kind.arc, origin, GeometricTolerance)) {
        const bool isLeft = center.x < -GeometricTolerance,
                   isAbove = std::abs(center.x) <= GeometricTolerance && center.y > GeometricTolerance;
        // The sign is chosen so that the tangent points upwards, or to the right if it is level: a
        // centre at (-3, 4) gives (4, 3), about 37 degrees, and one at (0, 5) gives 0.
        const Point tangent(-center.y, center.x);
        return GetPointAngle(isLeft || isAbove ? tangent * -1.0 : tangent);
    }
    double lowest = ends;
    // Tangents exist only from outside the circle, and a touching point counts only if the arc
    // really passes through it.
    if (kind.arc->GetRadius() + GeometricTolerance < center.Length())
        for (const bool left : {false, true}) {
            const Point touching = TangentPointOnCircle(origin, center, kind.arc->GetRadius(), left);
            if (qxGeometryEvaluator::IsPointOnGeometry(*kind.arc, touching, GeometricTolerance))
                lowest = std::min(lowest, GetPointAngle(touching));
        }
    return lowest;
}

// The arc whose centre is nearest to the origin; without arcs, the far corner of the box.
Arc GetCornerArc(const Contour& contour) {
    // Stands in as an arc of radius 0 when the outline has only lines.
    Arc corner(contour.GetBoundingBox().max, 0, 0, 0);
    double nearest = qxTraits<double>::Huge;
    for (const auto& element : contour.GetElements()) {
        qx2dArcOrLineConstVisitor<double> kind;
        std::as_const(*element).AcceptVisitor(kind);
        // A later arc must be nearer by more than the tolerance, so of equally near arcs the first
        // stays.
        if (!kind.arc || kind.arc->GetCenter().Length() >= nearest - GeometricTolerance) continue;
        corner = *kind.arc;
        nearest = corner.GetCenter().Length();
    }
    return corner;
}

double AngleToPoint(const Point& point, const Arc& corner) {
    const double radius = corner.GetRadius();
    // No tangent leads from inside the circle, and points below the axis set no limit. The
    // tolerance applies to squared distances.
    if (SquaredDistance(point, corner.GetCenter()) <= radius * radius + GeometricTolerance ||
        point.y < -GeometricTolerance)
        return halfTurn;
    const auto tangents = GetTangentsFromPoint(corner.GetCenter(), radius, point);
    const auto getAngle = [](const Line& tangent) {
        return GetPointAngle(tangent.GetEndPoint() - tangent.GetStartPoint());
    };
    return std::max(getAngle(tangents[0]), getAngle(tangents[1]));
}

double AngleToArc(const Arc& arc, const Arc& corner) {
    const auto fail = [](const char* text) {
        throw misc::qxException(0, std::string("cadcam::prime::qxPrimeItemVisitor::Visit: ") + text);
    };
    constexpr double rounding = 1e-9;
    const std::vector<Line> tangents = GetArcsOuterCommonTangents(arc, corner);
    if (tangents.size() < 2) fail("No common tangents.");
    double lowest = halfTurn;
    for (const Line& tangent : tangents) {
        const Point &start = tangent.GetStartPoint(), &end = tangent.GetEndPoint(),
                    &center = corner.GetCenter();
        // Tangents may run either way, so each is directed from its end nearer to the corner
        // towards the farther one.
        const bool leadsAway = SquaredDistance(end, center) > SquaredDistance(start, center);
        const double angle = GetPointAngle(leadsAway ? end - start : start - end);
        // Angles run from -180 to 180, so one beyond a half turn shows up as negative; the margin
        // lets rounding errors around 0 pass.
        if (angle < -rounding) fail("Angle can't be bigger than 180 degrees.");
        lowest = std::min(lowest, angle);
    }
    return lowest;
}

double AngleToContour(const Contour& contour, const Arc& corner) {
    double lowest = halfTurn;
    for (const auto& element : contour.GetElements()) {
        // The corner arc is itself part of its outline, and has no pair of common tangents with
        // itself.
        if (qxIsEqual::AreEqual<double>(*element, corner, false)) continue;
        qx2dArcOrLineConstVisitor<double> kind;
        std::as_const(*element).AcceptVisitor(kind);
        lowest = std::min(lowest, kind.arc ? AngleToArc(*kind.arc, corner)
                                           : std::min(AngleToPoint(element->GetStartPoint(), corner),
                                                      AngleToPoint(element->GetEndPoint(), corner)));
    }
    return lowest;
}

} // namespace

double qxTurningToolHelper::GetInsertAngle(const Contour& contour) {
    const Mirroring mirroring(contour);
    const Contour mirrored = mirroring.MirrorToPositive(contour);
    double angle = halfTurn;
    for (const auto& element : mirrored.GetElements()) angle = std::min(angle, GetLowestAngle(*element));
    if (mirroring.x) {
        // A direction along the axis mirrors to a half turn of either sign, so the sign follows
        // the side on which the box reaches further. Equal extents give the negative one.
        if (std::abs(angle) <= GeometricTolerance)
            return std::abs(mirroring.box.max.y) <= std::abs(mirroring.box.min.y) ? -halfTurn : halfTurn;
        // Undoes the mirroring: 30 becomes 150 after a flip in x, and -150 after flips in both
        // directions.
        angle = halfTurn - angle;
    }
    return mirroring.y ? -angle : angle;
}

double qxTurningToolHelper::GetMinTangentAngle(const Contour& first, const Contour& second) {
    // The first outline decides the flips for both, so that they keep their position relative to
    // each other.
    const Mirroring mirroring(first);
    const Contour mirrored = mirroring.MirrorToPositive(first);
    const Arc corner = GetCornerArc(mirrored);
    return std::min(AngleToContour(mirroring.MirrorToPositive(second), corner),
                    AngleToContour(mirrored, corner));
}

} // namespace cadcam
