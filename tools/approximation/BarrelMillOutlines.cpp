#include "tools/BarrelProfile.h"
#include "tools/MillParameters.h"
#include "tools/approximation/ShaftOutline.h"

namespace cadcam {

namespace {

using Point = qxTPoint2d<double>;

// The arcs of a shrunk profile stand on the raised tip.
BarrelProfileGeometry Raise(BarrelProfileGeometry profile, double height) {
    for (Point* point : {&profile.lowerCentre, &profile.profileCentre, &profile.bottom, &profile.lowerTangent,
                         &profile.upperTangent, &profile.upperCentre})
        point->y += height;
    return profile;
}

// The flat tip, the corner and the profile arc up to its end.
qxOutlinePath DrawBarrelTip(const BarrelProfileGeometry& profile, double profileTolerance) {
    qxOutlinePath path({0, profileTolerance});
    path.LineTo(profile.bottom);
    AddArc(path, profile.lowerCentre, profile.lowerTangent);
    return path;
}

// The profile arc, which the tolerance has moved inwards, ends beside the upper radius; a line leads there.
// When its centre lies above the flutes, it ends with them.
void AddProfileArc(qxOutlinePath& path, const Point& center, double radius, const Point& end) {
    if (path.GetEnd().y >= end.y) return;
    if (center.y > end.y) {
        AddArc(path, center, {center.x + std::sqrt(Squared(radius) - Squared(center.y - end.y)), end.y});
    } else {
        const Point direction = end - center;
        AddArc(path, center, center + radius / direction.Length() * direction);
        path.LineTo(end);
    }
}

} // namespace

qxShaftOutline DrawShaft(const qxBarrelMill& tool, double profileTolerance) {
    const double radius = GetShrunkRadius(tool, profileTolerance);
    const double corner = GetShrunkCornerRadius(tool.GetCornerRadius(), profileTolerance);
    const double profileRadius = tool.GetProfileRadius() - profileTolerance, height = tool.GetFluteLength();
    const double aside = tool.GetProfileRadius() + tool.GetUpperDiameter() / 2 - tool.GetDiameter() / 2;
    const double rise = std::sqrt(std::max(0.0, Squared(tool.GetProfileRadius()) - Squared(aside)));
    const BarrelProfileGeometry profile = Raise(
        ComputeBarrelMillFilletParameters(radius, profileRadius, corner, height - rise - profileTolerance),
        profileTolerance);
    qxOutlinePath path = DrawBarrelTip(profile, profileTolerance);
    AddProfileArc(path, profile.profileCentre, profileRadius,
                  {tool.GetUpperDiameter() / 2 - profileTolerance, height});
    return CompleteShaft(path, tool, profileTolerance);
}

namespace {

// For mills that give the place of the profile arc's centre.
template<class Mill>
BarrelProfileGeometry ComputeFillet(const Mill& tool, double cornerRadius, double profileTolerance) {
    return Raise(ComputeBarrelFilletParameters(tool.GetProfileRadius() - profileTolerance,
                                               GetShrunkCornerRadius(cornerRadius, profileTolerance),
                                               tool.GetProfileAxialPosition() - profileTolerance,
                                               tool.GetProfileRadialPosition()),
                 profileTolerance);
}

} // namespace

// The profile arc ends at its widest place.
qxShaftOutline DrawShaft(const qxBarrelTangentMill& tool, double profileTolerance) {
    const double radius = GetShrunkRadius(tool, profileTolerance);
    const BarrelProfileGeometry profile = ComputeFillet(tool, tool.GetCornerRadius(), profileTolerance);
    qxOutlinePath path = DrawBarrelTip(profile, profileTolerance);
    AddProfileArc(path, profile.profileCentre, tool.GetProfileRadius() - profileTolerance,
                  {radius, profile.profileCentre.y});
    return CompleteShaft(path, tool, profileTolerance);
}

qxShaftOutline DrawShaft(const qxBarrelAdvancedMill& tool, double profileTolerance) {
    GetShrunkRadius(tool, profileTolerance);
    const BarrelProfileGeometry profile =
        ComputeFillet(tool, tool.GetEffectiveCornerRadius(), profileTolerance);
    qxOutlinePath path = DrawBarrelTip(profile, profileTolerance);
    AddProfileArc(path, profile.profileCentre, tool.GetProfileRadius() - profileTolerance,
                  {tool.GetUpperDiameter() / 2 - profileTolerance, tool.GetFluteLength()});
    return CompleteShaft(path, tool, profileTolerance);
}

namespace {

// An arc of a shrunk profile: the centre stays, and so do the directions in which the arcs meet.
struct ShrunkArc {
    Point center;
    double realRadius, radius;

    Point Shrink(const Point& point) const { return center + radius / realRadius * (point - center); }
};

} // namespace

qxShaftOutline DrawShaft(const qxBarrelTaperMill& tool, double profileTolerance) {
    const double radius = GetShrunkRadius(tool, profileTolerance);
    const BarrelProfileGeometry profile = ComputeBarrelTaperProfile(
        tool.GetDiameter(), tool.GetTaperAngle(), tool.GetCornerRadius(), tool.GetProfileRadius(),
        tool.GetUpperCornerRadius(), tool.GetTipDiameter());
    const auto makeArc = [&](const Point& center, double realRadius) {
        return ShrunkArc{center, realRadius, GetShrunkCornerRadius(realRadius, profileTolerance)};
    };
    const ShrunkArc side = makeArc(profile.profileCentre, tool.GetProfileRadius()),
                    corner = makeArc(profile.lowerCentre, tool.GetCornerRadius()),
                    upperCorner = makeArc(profile.upperCentre, tool.GetUpperCornerRadius());

    // Corners that the tolerance takes up leave edges.
    qxOutlinePath path({0, profileTolerance});
    const auto addArcUpTo = [&](const ShrunkArc& arc, const Point& end) {
        if (end.y <= path.GetEnd().y) return;
        if (path.GetContour().GetElements().empty())
            path.LineTo(
                {arc.center.x +
                     std::sqrt(std::max(0.0, Squared(arc.radius) - Squared(arc.center.y - profileTolerance))),
                 profileTolerance});
        AddArc(path, arc.center, end);
    };
    if (corner.radius > 0) addArcUpTo(corner, corner.Shrink(profile.lowerTangent));
    const Point edge(radius, side.center.y - std::sqrt(std::max(0.0, Squared(side.radius) -
                                                                         Squared(radius - side.center.x))));
    addArcUpTo(side, upperCorner.radius > 0 ? side.Shrink(profile.upperTangent) : edge);
    if (upperCorner.radius > 0) addArcUpTo(upperCorner, {radius, upperCorner.center.y});
    return CompleteShaft(path, tool, profileTolerance);
}

qxShaftOutline DrawShaft(const qxBarrelDProfMill& tool, double profileTolerance) {
    const double radius = GetShrunkRadius(tool, profileTolerance), height = tool.GetFluteLength();
    // An edge is a very small corner.
    const double corner = std::max(tool.GetCornerRadius() - profileTolerance, ParameterTolerance);
    const BarrelProfileGeometry profile = Raise(
        ComputeDoubleProfile(2 * radius, tool.GetUpperProfileRadius() - profileTolerance, corner,
                             tool.GetLowerProfileRadius() - profileTolerance, height - profileTolerance),
        profileTolerance);
    qxOutlinePath path({0, profileTolerance});
    AddArc(path, profile.lowerCentre, profile.lowerTangent);
    AddArc(path, profile.upperCentre, profile.upperTangent);
    AddArc(path, profile.profileCentre, {radius, height});
    return CompleteShaft(path, tool, profileTolerance);
}

qxShaftOutline DrawShaft(const qxBarrelBarrSecMill& tool, double profileTolerance) {
    const double radius = GetShrunkRadius(tool, profileTolerance), height = tool.GetFluteLength();
    const double upperRadius = tool.GetUpperDiameter() / 2 - profileTolerance;
    const BarrelProfileGeometry profile =
        Raise(ComputeBarrelSectionProfile(
                  2 * upperRadius, GetShrunkCornerRadius(tool.GetUpperCornerRadius(), profileTolerance),
                  tool.GetProfileRadius() - profileTolerance,
                  GetShrunkCornerRadius(tool.GetCornerRadius(), profileTolerance), 2 * radius,
                  tool.GetProfileAxialPosition() - profileTolerance, height - profileTolerance),
              profileTolerance);
    qxOutlinePath path = DrawBarrelTip(profile, profileTolerance);
    AddArc(path, profile.profileCentre, profile.upperTangent);
    AddArc(path, profile.upperCentre, {profile.upperCentre.x, height});
    path.LineTo({upperRadius, height});
    return CompleteShaft(path, tool, profileTolerance);
}

} // namespace cadcam
