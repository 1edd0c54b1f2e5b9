#include "geometry/core/qxScalarMath.h"
#include "tools/MillParameters.h"
#include "tools/approximation/ShaftOutline.h"

namespace cadcam {

namespace {

using Point = qxTPoint2d<double>;

// The rise of a cone for each unit of radius. The included angle is in degrees.
double GetConeSlope(double includedAngle) {
    return mathdef::Tan(ToRadians(90 - includedAngle / 2));
}

// A cone that leads to the radius.
void AddCone(qxOutlinePath& path, const qxTypedRevolvedTool& tool, double includedAngle, double radius) {
    const Point start = path.GetEnd();
    AddFlank(path, tool, {radius, start.y + GetConeSlope(includedAngle) * (radius - start.x)});
}

// A cone whose point is rounded. A rounding wider than the tool ends at its side.
qxOutlinePath DrawRoundedCone(const qxTypedRevolvedTool& tool, double includedAngle, double cornerRadius,
                              double profileTolerance) {
    const double radius = GetShrunkRadius(tool, profileTolerance);
    const double corner = GetShrunkCornerRadius(cornerRadius, profileTolerance);
    double angle = 90 - includedAngle / 2;
    if (corner * mathdef::SinDeg(angle) > radius)
        angle = std::asin(radius / corner) * qxTraits<double>::RadToDeg;
    qxOutlinePath path = DrawTip(profileTolerance, 0, corner, angle);
    AddCone(path, tool, includedAngle, radius);
    return path;
}

} // namespace

qxShaftOutline DrawShaft(const qxDrill& tool, double profileTolerance) {
    return CompleteShaft(DrawRoundedCone(tool, tool.GetTipAngle(), 0, profileTolerance), tool,
                         profileTolerance);
}

// The cone ends where the real one does.
qxShaftOutline DrawShaft(const qxSpotDrill& tool, double profileTolerance) {
    const double radius = GetShrunkRadius(tool, profileTolerance);
    qxOutlinePath path({0, profileTolerance});
    AddFlank(path, tool, {radius, GetConeSlope(tool.GetTipAngle()) * radius});
    return CompleteStraightShaft(path, tool);
}

qxShaftOutline DrawShaft(const qxCtrDrill& tool, double profileTolerance) {
    const double radius = GetShrunkRadius(tool, profileTolerance);
    const double pilotRadius = tool.GetTipDiameter() / 2 - profileTolerance;
    const double pilotTop = tool.GetTipLength() + profileTolerance;
    qxOutlinePath path({0, profileTolerance});
    if (pilotRadius > GeometricTolerance) {
        const double tipTop = GetConeSlope(tool.GetTipAngle()) * pilotRadius;
        AddFlank(path, tool, {pilotRadius, tipTop});
        AddFlank(path, tool, {pilotRadius, std::max(tipTop, pilotTop)});
    } else {
        // Nothing is left of the pilot: the cone begins as a point.
        path = qxOutlinePath({0, pilotTop - GetConeSlope(tool.GetShoulderAngle()) * pilotRadius});
    }
    AddCone(path, tool, tool.GetShoulderAngle(), radius);
    return CompleteStraightShaft(path, tool);
}

qxShaftOutline DrawShaft(const qxCSink& tool, double profileTolerance) {
    return CompleteStraightShaft(
        DrawRoundedCone(tool, tool.GetTipAngle(), tool.GetCornerRadius(), profileTolerance), tool);
}

qxShaftOutline DrawShaft(const qxCntrBore& tool, double profileTolerance) {
    const double radius =
        GetShrunkRadius(tool, profileTolerance, "profile tolerance larger than toolRadius or cornerRadius");
    return CompleteStraightShaft(DrawTip(profileTolerance, radius), tool);
}

// The lead ends where the real one does, but not below the tip.
qxShaftOutline DrawShaft(const qxReamer& tool, double profileTolerance) {
    const double radius = GetShrunkRadius(tool, profileTolerance);
    const double lead = std::max(0.0, tool.GetChamferDistance()) * radius;
    qxOutlinePath path = DrawTip(profileTolerance, std::max(0.0, radius - lead));
    AddFlank(path, tool, {radius, std::max(lead, profileTolerance)});
    return CompleteShaft(path, tool, profileTolerance);
}

qxShaftOutline DrawShaft(const qxTapRH& tool, double profileTolerance) {
    return CompleteStraightShaft(
        DrawRoundedCone(tool, tool.GetTipAngle(), tool.GetCornerRadius(), profileTolerance), tool);
}

qxShaftOutline DrawShaft(const qxTapLH& tool, double profileTolerance) {
    return CompleteStraightShaft(
        DrawRoundedCone(tool, tool.GetTipAngle(), tool.GetCornerRadius(), profileTolerance), tool);
}

// The side leans inwards up to the end of the flutes.
qxShaftOutline DrawShaft(const qxBoreBar& tool, double profileTolerance) {
    const double radius = GetShrunkRadius(tool, profileTolerance), angle = tool.GetTaperAngle();
    const double corner = GetShrunkCornerRadius(tool.GetCornerRadius(), profileTolerance);
    qxOutlinePath path = DrawTip(profileTolerance, radius - corner, corner, 90 + angle);
    const Point start = path.GetEnd();
    const double top = tool.GetFluteLength();
    if (start.y < top) path.LineTo({start.x - mathdef::Tan(ToRadians(angle)) * (top - start.y), top});
    return CompleteStraightShaft(path, tool);
}

} // namespace cadcam
