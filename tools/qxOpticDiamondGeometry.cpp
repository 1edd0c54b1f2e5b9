/*
 * Turns a tool's angles and sizes into the surfaces that bound it: a cone or cylinder behind the
 * cutting edge, and a set of planes. The constructor fixes axis, centre and radius so that the
 * curved surface passes through the origin, and the other functions build on these values. The
 * offset moves the faces inwards, so GetQuadric and ComputePlanes need the same one for their
 * results to fit together.
 */
#include "tools/qxOpticDiamondGeometry.h"

#include "geometry/core/qxScalarMath.h"
#include "tools/MillParameters.h"

namespace cadcam::qxOpticDiamondGeometry {

using Point = qxTPoint3d<double>;

// A conical surface stands upright under the edge, a cylindrical one leans back by the clearance angle.
ClearanceSurface::ClearanceSurface(const qxOpticDiamondTool& tool) : radius(tool.GetRadius()) {
    const bool conical = tool.GetClearanceType() == 0;
    const double clearance = ToRadians(tool.GetClearanceAngle()), rake = ToRadians(tool.GetRakeAngle());
    // The centre lies in the rake plane through the origin, at the distance that puts the origin
    // on the surface. The angle used here must stay below 90 degrees, or the cosine reaches zero.
    const double toCentre = radius / mathdef::Cos(conical ? rake : clearance + rake);
    centre = {-mathdef::Sin(rake) * toCentre, 0, mathdef::Cos(rake) * toCentre};
    if (conical) {
        axis = {1, 0, 0};
        reference = {0, 0, -1};
        slope = mathdef::Tan(clearance);
        radiusDivisor = mathdef::Cos(clearance);
        // Carries the radius from the origin's height to the centre's. With radius 10, slope 0.1
        // and a rake of 45 degrees, centre.x is -10 and the radius becomes 9; 10 further along the
        // axis it is 10 again.
        radius += slope * centre.x;
    } else {
        axis = {mathdef::Cos(clearance), 0, -mathdef::Sin(clearance)};
        reference = {-mathdef::Sin(clearance), 0, -mathdef::Cos(clearance)};
        slope = 0;
        radiusDivisor = 1;
    }
}

ClearanceSurface::Generator ClearanceSurface::GetGenerator(double polarAngle, double offset) const {
    const Point outwards =
        mathdef::Cos(polarAngle) * reference + mathdef::Sin(polarAngle) * Cross(axis, reference);
    // Dividing by the cosine of the clearance angle makes the offset count at right angles to a
    // cone's face. The normal is perpendicular to the direction, but longer than 1 on a cone.
    return {centre + (radius - offset / radiusDivisor) * outwards, axis + slope * outwards,
            outwards - slope * axis};
}

// With u the height above the centre along the axis, the points whose distance from the axis is the radius
// there: |X - centre|^2 - u^2 - (radius + slope * u)^2 = 0. Both u and the radius are linear in X.
qxMatrix<double, 4, 4> ClearanceSurface::GetQuadric(double offset) const {
    const double base = -Dot(axis, centre);
    const double height[]{axis.x, axis.y, axis.z, base};
    const double radiusThere[]{slope * axis.x, slope * axis.y, slope * axis.z,
                               radius - offset / radiusDivisor + slope * base};
    // The |X|^2 term needs ones on the first three diagonal places and none are written below, so
    // a new matrix has to start as the identity.
    qxMatrix<double, 4, 4> quadric;
    for (int i = 0; i < 3; ++i) quadric(i, 3) = quadric(3, i) = -centre[i];
    quadric(3, 3) = Dot(centre, centre);
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            quadric(row, column) -= height[row] * height[column] + radiusThere[row] * radiusThere[column];
    return quadric;
}

Planes ComputePlanes(const qxOpticDiamondTool& tool, const ClearanceSurface& surface, double offset) {
    const double included = ToRadians(tool.GetIncludedAngle()), rake = ToRadians(tool.GetRakeAngle()),
                 clearance = ToRadians(tool.GetClearanceAngle());
    const double top = surface.centre.x, side = tool.GetWidth() / 2;
    const Point rakeNormal(mathdef::Cos(rake), 0, mathdef::Sin(rake));
    const Point middleNormal = tool.GetMidPlaneOption() == 0
                                   ? Point(0, 1, 0)
                                   : Point(-mathdef::Sin(clearance), mathdef::Cos(clearance), 0);
    const auto minusFlank = surface.GetGenerator(-included, offset),
               plusFlank = surface.GetGenerator(included, offset);
    // The plane at centre.z goes through the line where the shifted top and rake planes meet. That
    // lowers it by offset * tan(rake / 2), not by the full offset, and also holds for a rake of 0.
    // The next plane contains both flank lines, as these mirror each other in y.
    return {{{{1, 0, 0}, {top - offset, 0, 0}},
             {{-1, 0, 0}, {top - tool.GetThickness() + offset, 0, 0}},
             {{0, -1, 0}, {0, offset - side, 0}},
             {{0, 1, 0}, {0, side - offset, 0}},
             {{0, 0, 1}, {0, 0, tool.GetLength() - offset}},
             {rakeNormal, surface.centre - offset * rakeNormal},
             {{0, 0, 1}, {0, 0, surface.centre.z - offset * mathdef::Tan(rake / 2)}},
             {Cross({0, 1, 0}, minusFlank.direction), minusFlank.point},
             {minusFlank.normal, minusFlank.point},
             {plusFlank.normal, plusFlank.point},
             {middleNormal, -offset * middleNormal}}};
}

} // namespace cadcam::qxOpticDiamondGeometry
