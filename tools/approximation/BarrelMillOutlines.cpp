#include "tools/BarrelProfile.h"
#include "tools/MillParameters.h"
#include "tools/approximation/ShaftOutline.h"

namespace cadcam {

namespace {

using Point = qxTPoint2d<double>;

// An arc of a shrunk profile. Its centre stays where it is.
struct ShrunkArc {
    Point center;
    double radius; // 0 when the tolerance takes the arc up

    ShrunkArc(const Point& center, double realRadius, double profileTolerance)
        : center(center), radius(GetShrunkCornerRadius(realRadius, profileTolerance)) {}

    // In the direction of the point. Where that is the centre of an arc inside, both touch.
    Point GetPointTowards(const Point& point) const {
        const Point direction = point - center;
        return center + radius / direction.Length() * direction;
    }
    // On the right, at the height or as near as the circle comes to it.
    Point GetPointAt(double height) const {
        const double rise = std::clamp(height - center.y, -radius, radius);
        return center + Point(std::sqrt(Squared(radius) - Squared(rise)), rise);
    }
};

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

// The shrunk arc ends beside the shrunk upper radius, and a line leads there. When its centre lies above the
// flutes, it ends with them.
void AddProfileArc(qxOutlinePath& path, const ShrunkArc& arc, const Point& end) {
    if (path.GetEnd().y >= end.y) return;
    if (arc.center.y > end.y) return AddArc(path, arc.center, arc.GetPointAt(end.y));
    AddArc(path, arc.center, arc.GetPointTowards(end));
    path.LineTo(end);
}

} // namespace

qxShaftOutline DrawShaft(const qxBarrelMill& tool, double profileTolerance) {
    const double radius = GetShrunkRadius(tool, profileTolerance);
    const double corner = GetShrunkCornerRadius(tool.GetCornerRadius(), profileTolerance);
    const double profileRadius = tool.GetProfileRadius() - profileTolerance, height = tool.GetFluteLength();
    const BarrelProfileGeometry profile =
        Raise(ComputeBarrelMillFilletParameters(radius, profileRadius, corner,
                                                tool.GetProfileAxialPosition() - profileTolerance),
              profileTolerance);
    qxOutlinePath path = DrawBarrelTip(profile, profileTolerance);
    AddProfileArc(path, {profile.profileCentre, tool.GetProfileRadius(), profileTolerance},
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
    AddProfileArc(path, {profile.profileCentre, tool.GetProfileRadius(), profileTolerance},
                  {radius, profile.profileCentre.y});
    return CompleteShaft(path, tool, profileTolerance);
}

qxShaftOutline DrawShaft(const qxBarrelAdvancedMill& tool, double profileTolerance) {
    GetShrunkRadius(tool, profileTolerance);
    const BarrelProfileGeometry profile =
        ComputeFillet(tool, tool.GetEffectiveCornerRadius(), profileTolerance);
    qxOutlinePath path = DrawBarrelTip(profile, profileTolerance);
    AddProfileArc(path, {profile.profileCentre, tool.GetProfileRadius(), profileTolerance},
                  {tool.GetUpperDiameter() / 2 - profileTolerance, tool.GetFluteLength()});
    return CompleteShaft(path, tool, profileTolerance);
}

namespace {

// Where two circles meet, next to the point.
Point GetEdge(const ShrunkArc& first, const ShrunkArc& second, const Point& near) {
    const Point way = second.center - first.center;
    const double along =
        (way.Length2() + Squared(first.radius) - Squared(second.radius)) / (2 * way.Length2());
    const double aside = std::sqrt(std::max(0.0, Squared(first.radius) / way.Length2() - Squared(along)));
    const Point middle = first.center + along * way, offset = aside * Point(way.y, -way.x);
    return SquaredDistance(middle + offset, near) < SquaredDistance(middle - offset, near) ? middle + offset
                                                                                           : middle - offset;
}

// A side between two corners, up to the end of the upper one. Without that, the side ends at an edge.
qxOutlinePath DrawSideBetweenCorners(const ShrunkArc& corner, const ShrunkArc& side,
                                     const ShrunkArc& upperCorner, const Point& end, const Point& edge,
                                     double profileTolerance) {
    qxOutlinePath path({0, profileTolerance});
    const auto addArcUpTo = [&](const ShrunkArc& arc, const Point& arcEnd) {
        if (arc.radius == 0 || arcEnd.y <= path.GetEnd().y) return; // nothing is left above the tip
        if (path.GetContour().GetElements().empty()) path.LineTo(arc.GetPointAt(profileTolerance));
        AddArc(path, arc.center, arcEnd);
    };
    addArcUpTo(corner, side.GetPointTowards(corner.center));
    addArcUpTo(side, upperCorner.radius > 0 ? side.GetPointTowards(upperCorner.center) : edge);
    addArcUpTo(upperCorner, end);
    return path;
}

} // namespace

qxShaftOutline DrawShaft(const qxBarrelTaperMill& tool, double profileTolerance) {
    const double radius = GetShrunkRadius(tool, profileTolerance);
    const BarrelProfileGeometry profile = ComputeBarrelTaperProfile(
        tool.GetDiameter(), tool.GetTaperAngle(), tool.GetCornerRadius(), tool.GetProfileRadius(),
        tool.GetUpperCornerRadius(), tool.GetTipDiameter());
    const ShrunkArc corner(profile.lowerCentre, tool.GetCornerRadius(), profileTolerance),
        side(profile.profileCentre, tool.GetProfileRadius(), profileTolerance),
        upperCorner(profile.upperCentre, tool.GetUpperCornerRadius(), profileTolerance);
    const double aside = radius - side.center.x;
    const Point edge(radius, side.center.y - std::sqrt(std::max(0.0, Squared(side.radius) - Squared(aside))));
    return CompleteShaft(DrawSideBetweenCorners(corner, side, upperCorner, {radius, upperCorner.center.y},
                                                edge, profileTolerance),
                         tool, profileTolerance);
}

// The upper corner ends at the real height of the flutes.
qxShaftOutline DrawShaft(const qxBarrelBarrSecMill& tool, double profileTolerance) {
    GetShrunkRadius(tool, profileTolerance);
    const double height = tool.GetFluteLength(), upperRadius = tool.GetUpperDiameter() / 2 - profileTolerance;
    const BarrelProfileGeometry profile = ComputeBarrelSectionProfile(
        tool.GetUpperDiameter(), tool.GetUpperCornerRadius(), tool.GetProfileRadius(), tool.GetCornerRadius(),
        tool.GetDiameter(), tool.GetProfileAxialPosition(), height);
    const ShrunkArc corner(profile.lowerCentre, tool.GetCornerRadius(), profileTolerance),
        side(profile.profileCentre, tool.GetProfileRadius(), profileTolerance);
    ShrunkArc upperCorner({}, tool.GetUpperCornerRadius(), profileTolerance);
    upperCorner.center =
        ShrunkArc(side.center, side.radius, upperCorner.radius).GetPointAt(height - upperCorner.radius);

    qxOutlinePath path =
        DrawSideBetweenCorners(corner, side, upperCorner, upperCorner.center + Point(0, upperCorner.radius),
                               side.GetPointAt(height), profileTolerance);
    if (tool.GetShoulderLength() > height) path.LineTo({upperRadius, height});
    return CompleteShaft(path, tool, profileTolerance);
}

// The corner lies between two profile arcs.
qxShaftOutline DrawShaft(const qxBarrelDProfMill& tool, double profileTolerance) {
    const Point end(GetShrunkRadius(tool, profileTolerance), tool.GetFluteLength());
    const BarrelProfileGeometry profile =
        ComputeDoubleProfile(tool.GetDiameter(), tool.GetUpperProfileRadius(), tool.GetCornerRadius(),
                             tool.GetLowerProfileRadius(), tool.GetFluteLength());
    const ShrunkArc lower(profile.lowerCentre, tool.GetLowerProfileRadius(), profileTolerance),
        corner(profile.upperCentre, tool.GetCornerRadius(), profileTolerance),
        upper(profile.profileCentre, tool.GetUpperProfileRadius(), profileTolerance);
    qxOutlinePath path({0, profileTolerance});
    if (corner.radius > 0) {
        AddArc(path, lower.center, lower.GetPointTowards(corner.center));
        AddArc(path, corner.center, upper.GetPointTowards(corner.center));
    } else {
        const Point edge = GetEdge(lower, upper, corner.center);
        if (edge.x <= 0)
            path.LineTo(edge); // nothing is left of the lower arc
        else
            AddArc(path, lower.center, edge.y < end.y ? edge : lower.GetPointAt(end.y));
    }
    if (path.GetEnd().y < end.y) AddArc(path, upper.center, end);
    return CompleteShaft(path, tool, profileTolerance);
}

} // namespace cadcam
