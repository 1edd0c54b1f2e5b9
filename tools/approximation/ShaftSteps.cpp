/*
 * Provides the steps from which outlines of revolved tools are put together. A path begins with a
 * tip, gets sides, a neck and a shank from the bottom up, and is finally divided at the flute
 * length into a cutting and a non-cutting part. The steps that extend a path continue from its
 * current end and mostly do nothing when it is already high enough, so their order matters.
 */
#include "geometry/core/qxScalarMath.h"
#include "tools/MillParameters.h"
#include "tools/approximation/ShaftOutline.h"
#include "tools/approximation/SplitProfileAtHeights.h"

namespace cadcam {

double GetShrunkRadius(const qxTypedRevolvedTool& tool, double profileTolerance, const char* refusal) {
    const double radius = tool.GetDiameter() / 2 - profileTolerance;
    // A remainder within the geometric tolerance counts as nothing, so callers may divide by the
    // result.
    if (radius <= GeometricTolerance) throw misc::qxException(0, refusal);
    return radius;
}

double GetShrunkCornerRadius(double cornerRadius, double profileTolerance) {
    const double radius = cornerRadius - profileTolerance;
    // A corner of 2 becomes 1.9 with a tolerance of 0.1, one of 0.05 becomes 0 and thereby a sharp
    // edge.
    return radius > GeometricTolerance ? radius : 0;
}

void AddArc(qxOutlinePath& path, const qxTPoint2d<double>& center, const qxTPoint2d<double>& end) {
    if (SquaredDistance(path.GetEnd(), end) <= Squared(ParameterTolerance))
        path.LineTo(end);
    else
        path.ArcTo(center, end);
}

qxOutlinePath DrawTip(double height, double width, double cornerRadius, double angle) {
    qxOutlinePath path({0, height});
    path.LineTo({width, height});
    const qxTPoint2d<double> center(width, height + cornerRadius);
    // 0 degrees point down, 90 outwards, and more than 90 back inwards above the widest point.
    // With width 3, height 0.1, corner 1.9 and 90 degrees the arc ends at {4.9, 2}. Without a
    // corner it shrinks to the end of the flat.
    const qxTPoint2d<double> direction(mathdef::SinDeg(angle), -mathdef::CosDeg(angle));
    AddArc(path, center, center + cornerRadius * direction);
    return path;
}

qxOutlinePath DrawUndercutTip(const qxTypedRevolvedTool& tool, double cornerRadius, double angle,
                              double profileTolerance) {
    const double radius = GetShrunkRadius(tool, profileTolerance);
    const double corner = GetShrunkCornerRadius(cornerRadius, profileTolerance);
    // Turning past 90 degrees takes the arc beyond its widest point, until it heads inwards along
    // the side.
    if (corner > 0) return DrawTip(profileTolerance, radius - corner, corner, 90 + angle);
    // An edge above the real corner may lie outside the side, which leans away from it.
    const double cornerEnd = (1 + mathdef::SinDeg(angle)) * cornerRadius;
    // Width of the real side at the height of the tolerance, followed from the end of the real
    // corner. For diameter 10, tolerance 0.1, 60 degrees and no corner it is 5 - 1.732 * 0.1 =
    // 4.827, less than the shrunk radius of 4.9, so the smaller one is taken.
    const double sideRadius = tool.GetDiameter() / 2 - (1 - mathdef::CosDeg(angle)) * cornerRadius -
                              mathdef::Tan(ToRadians(angle)) * (profileTolerance - cornerEnd);
    return DrawTip(profileTolerance, std::min(radius, sideRadius));
}

void AddFlank(qxOutlinePath& path, const qxTPoint2d<double>& end, double top) {
    const qxTPoint2d<double> start = path.GetEnd();
    // From {2, 0} to {12, 20} with a top of 5, a quarter of the line remains and ends at {4.5, 5}.
    // The division is sound, as the start is below the top and the end above it. A path already at
    // the top gets nothing.
    if (end.y <= top)
        path.LineTo(end);
    else if (start.y < top)
        path.LineTo({std::lerp(start.x, end.x, (top - start.y) / (end.y - start.y)), top});
}

void AddSideUpTo(double height, qxOutlinePath& path) {
    if (path.GetEnd().y < height) path.LineTo({path.GetEnd().x, height});
}

// A neck without length is a step.
void AddNeckAndShank(qxOutlinePath& path, const qxTypedRevolvedTool& tool, double profileTolerance) {
    const double start = path.GetEnd().y, top = tool.GetShoulderLength();
    if (start >= top - GeometricTolerance) return;
    const auto& shoulder = tool.GetShoulderDefinitionExtender();
    const double radius = shoulder.GetShoulderDiameter() / 2 - profileTolerance;
    // The neck slopes to the shank's radius at the shoulder base. A base below the start would
    // lead the path downwards, so the start's height is used instead.
    path.LinesTo({{radius, std::max(start, shoulder.GetShoulderBaseLength())}, {radius, top}});
}

namespace {

// At the height of the raised tip, when the tolerance takes up the flutes.
double GetNeckRadius(const qxTypedRevolvedTool& tool, double fluteRadius, double profileTolerance) {
    const auto& shoulder = tool.GetShoulderDefinitionExtender();
    const double bottom = tool.GetFluteLength(), top = shoulder.GetShoulderBaseLength();
    const double radius = shoulder.GetShoulderDiameter() / 2 - profileTolerance;
    // With flutes up to 1, a base at 3 and a tolerance of 2, radii of 4 and 8 give 6. The caller
    // makes sure that the tolerance exceeds the flute length, so top - bottom can't be zero here.
    return profileTolerance < top
               ? std::lerp(fluteRadius, radius, (profileTolerance - bottom) / (top - bottom))
               : radius;
}

// Divides the outline where the flutes end.
qxShaftOutline SplitAtCuttingHeight(const qxOutlinePath& path, const qxTypedRevolvedTool& tool) {
    if (path.GetContour().GetElements().empty()) return {};
    const double height = tool.GetFluteLength();
    auto bands = SplitProfileAtHeights<double>(path.GetContour(), {height});
    auto &flutes = bands[0].EditElements(), &shank = bands[1].EditElements();
    // A shank that is wider than the flutes has the step itself.
    if (!flutes.empty()) {
        // The split leaves a line along the cutting height with the lower band. One that runs
        // outwards is the underside of the shank and is moved to its front; one that runs inwards
        // stays with the flutes.
        const auto start = flutes.back()->GetStartPoint(), end = flutes.back()->GetEndPoint();
        if (AreClose(start.y, height) && AreClose(end.y, height) && end.x > start.x)
            shank.splice(shank.begin(), flutes, std::prev(flutes.end()));
    }
    return {std::move(bands[0]), std::move(bands[1])};
}

} // namespace

qxShaftOutline CompleteShaft(qxOutlinePath path, const qxTypedRevolvedTool& tool, double profileTolerance) {
    if (!tool.HasDifferentShoulderDiameter()) return CompleteStraightShaft(std::move(path), tool);
    const double flutes = tool.GetFluteLength();
    // The tip would lie above the flutes, where the tool already has its neck or shank, so it is
    // drawn anew with the width found there. A path that has risen further is kept.
    if (profileTolerance > flutes && path.GetEnd().y <= profileTolerance)
        path = DrawTip(profileTolerance, GetNeckRadius(tool, path.GetEnd().x, profileTolerance));
    // The side has to reach the end of the flutes first, or the neck would slope from the tip.
    AddSideUpTo(flutes, path);
    AddNeckAndShank(path, tool, profileTolerance);
    return SplitAtCuttingHeight(path, tool);
}

qxShaftOutline CompleteStraightShaft(qxOutlinePath path, const qxTypedRevolvedTool& tool) {
    AddSideUpTo(tool.GetShoulderLength(), path);
    return SplitAtCuttingHeight(path, tool);
}

} // namespace cadcam
