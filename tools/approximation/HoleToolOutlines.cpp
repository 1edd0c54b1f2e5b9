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

// A cone that leads to the radius, or up to the top.
void AddCone(qxOutlinePath& path, double includedAngle, double radius, double top) {
    const Point start = path.GetEnd();
    AddFlank(path, {radius, start.y + GetConeSlope(includedAngle) * (radius - start.x)}, top);
}

// For countersinks and taps. A rounded point wider than the tool ends at its side.
template<class Tool> qxShaftOutline DrawRoundedCone(const Tool& tool, double profileTolerance) {
    const double radius = GetShrunkRadius(tool, profileTolerance);
    const double corner = GetShrunkCornerRadius(tool.GetCornerRadius(), profileTolerance);
    double angle = 90 - tool.GetTipAngle() / 2;
    if (corner * mathdef::SinDeg(angle) > radius)
        angle = std::asin(radius / corner) * qxTraits<double>::RadToDeg;
    qxOutlinePath path = DrawTip(profileTolerance, 0, corner, angle);
    AddCone(path, tool.GetTipAngle(), radius, tool.GetShoulderLength());
    return CompleteStraightShaft(path, tool);
}

} // namespace

// Where the tip is taller than the flutes, the neck begins where it really does.
qxShaftOutline DrawShaft(const qxDrill& tool, double profileTolerance) {
    const double radius = GetShrunkRadius(tool, profileTolerance);
    const double realTip = GetConeSlope(tool.GetTipAngle()) * tool.GetDiameter() / 2;
    qxOutlinePath path({0, profileTolerance});
    AddCone(path, tool.GetTipAngle(), radius,
            tool.HasDifferentShoulderDiameter() ? std::max(realTip, tool.GetFluteLength())
                                                : tool.GetShoulderLength());
    AddSideUpTo(realTip, path);
    return CompleteShaft(path, tool, profileTolerance);
}

// The cone ends where the real one does.
qxShaftOutline DrawShaft(const qxSpotDrill& tool, double profileTolerance) {
    const double radius = GetShrunkRadius(tool, profileTolerance);
    qxOutlinePath path({0, profileTolerance});
    AddFlank(path, {radius, GetConeSlope(tool.GetTipAngle()) * radius}, tool.GetShoulderLength());
    return CompleteStraightShaft(path, tool);
}

qxShaftOutline DrawShaft(const qxCtrDrill& tool, double profileTolerance) {
    const double radius = GetShrunkRadius(tool, profileTolerance);
    const double top = tool.GetShoulderLength();
    const double realPilotRadius = tool.GetTipDiameter() / 2, tipSlope = GetConeSlope(tool.GetTipAngle());
    const double pilotRadius = realPilotRadius - profileTolerance;
    // The pilot is at least as long as its own tip.
    const double pilotTop = std::max(tool.GetTipLength(), tipSlope * realPilotRadius) + profileTolerance;
    qxOutlinePath path({0, profileTolerance});
    if (pilotRadius > GeometricTolerance) {
        AddFlank(path, {pilotRadius, tipSlope * pilotRadius}, top);
        AddFlank(path, {pilotRadius, pilotTop}, top);
    } else {
        // Nothing is left of the pilot: the cone begins as a point.
        path = qxOutlinePath({0, pilotTop - GetConeSlope(tool.GetShoulderAngle()) * pilotRadius});
    }
    AddCone(path, tool.GetShoulderAngle(), radius, top);
    return CompleteStraightShaft(path, tool);
}

qxShaftOutline DrawShaft(const qxCSink& tool, double profileTolerance) {
    return DrawRoundedCone(tool, profileTolerance);
}

qxShaftOutline DrawShaft(const qxCntrBore& tool, double profileTolerance) {
    const double radius =
        GetShrunkRadius(tool, profileTolerance, "profile tolerance larger than toolRadius or cornerRadius");
    return CompleteStraightShaft(DrawTip(profileTolerance, radius), tool);
}

// The lead ends where the real one does, but not below the tip.
qxShaftOutline DrawShaft(const qxReamer& tool, double profileTolerance) {
    const double radius = GetShrunkRadius(tool, profileTolerance);
    const double top = tool.GetShoulderLength();
    const double chamfer = std::max(0.0, tool.GetChamferDistance()), lead = chamfer * radius;
    qxOutlinePath path = DrawTip(profileTolerance, std::max(0.0, radius - lead));
    AddFlank(path, {radius, std::max(lead, profileTolerance)}, top);
    AddSideUpTo(std::min(top, chamfer * tool.GetDiameter() / 2), path);
    return CompleteShaft(path, tool, profileTolerance);
}

qxShaftOutline DrawShaft(const qxTapRH& tool, double profileTolerance) {
    return DrawRoundedCone(tool, profileTolerance);
}

qxShaftOutline DrawShaft(const qxTapLH& tool, double profileTolerance) {
    return DrawRoundedCone(tool, profileTolerance);
}

// The side leans inwards up to the end of the flutes.
qxShaftOutline DrawShaft(const qxBoreBar& tool, double profileTolerance) {
    const double angle = tool.GetTaperAngle();
    qxOutlinePath path = DrawUndercutTip(tool, tool.GetCornerRadius(), angle, profileTolerance);
    const Point start = path.GetEnd();
    const double top = tool.GetFluteLength();
    if (start.y < top) path.LineTo({start.x - mathdef::Tan(ToRadians(angle)) * (top - start.y), top});
    return CompleteStraightShaft(path, tool);
}

} // namespace cadcam
