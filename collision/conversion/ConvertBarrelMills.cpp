/*
 * Breaks the profiles of barrel-shaped mills down into solids, sorted into the tip and cutting
 * sections, with AddShoulder called for what follows. Each conversion works out the points where
 * the corner, the profile arc and the straight flutes touch, and lets each solid begin where the
 * one below it ends. Corners and straight flutes go through shared helpers, and tips that bulge
 * downwards share ConvexTip. Radii are halved diameters, and heights count from the tip.
 */
#include "collision/conversion/ToolSections.h"
#include "collision/primitives/ProfileArc.h"
#include "tools/BarrelProfile.h"
#include "tools/qxBarrelAdvancedMill.h"

#include <cmath>

namespace cc {

namespace {

constexpr double Slack = 1e-12;
constexpr double SmallestHeight = 1e-9; // of a solid

// Offset types.
constexpr std::uint32_t SideOnly = 1;
constexpr std::uint32_t LensInTool = 4;
constexpr std::uint32_t BesideArc = 6;

void AddFlutesFrom(double bottom, const cadcam::qxTypedRevolvedTool& mill, double radius,
                   ToolSections& sections) {
    // Adds nothing when the arc or corner below already reaches the end of the cutting part.
    const double top = mill.GetCuttingPartHeight();
    if (top - bottom > Slack) sections.cutting.AddCylinder(radius, top - bottom, bottom, BesideArc);
}

// The corner between two heights. The rest of its ring lies within the mill, unless the corner is too large.
// That of a pointed tip has its centre beyond the axis.
void AddCorner(const qxTPoint2d<double>& center, double corner, double bottom, double top,
               const cadcam::qxTypedRevolvedTool& mill, qxPrimitiveVector& section) {
    // On a mill of diameter 20, a corner of 2 centred at (8, 2) reaches out to 10 and down to 0,
    // so the whole ring may be used. A corner of 3 centred at (8, 3) would reach 11, so only its
    // arc from bottom to top is added. These two heights matter in that case only.
    const bool fits = center.x >= 0 && center.x + corner <= mill.GetDiameter() / 2 + Slack &&
                      center.y >= corner - Slack && center.y + corner <= mill.GetCuttingPartHeight() + Slack;
    if (fits)
        section.AddTorusOrSphere(center.x + corner, corner, center.y - corner);
    else
        ProfileArc{center.x, center.y, corner, bottom, top}.AddTo(section, SideOnly);
}

// A tip that bulges downwards, and the corner between it and the side. It is flat up to the flatness radius.
struct ConvexTip {
    // The radii of the large arc at the tip, of the corner, and of the flat middle at whose edge
    // the arc starts.
    double radius, cornerRadius, flatnessRadius;

    void Add(const cadcam::qxTypedRevolvedTool& mill, const char* refusal, ToolSections& sections) const {
        const double millRadius = mill.GetDiameter() / 2, center = millRadius - cornerRadius;
        // The corner touches the large arc from inside, so their centres are the difference of the
        // radii apart. That distance is the hypotenuse, and aside its horizontal leg.
        const double aside = center - flatnessRadius, inner = radius - cornerRadius;
        // No corner can touch both the side and the arc if its centre would have to lie further
        // aside than that distance.
        if (aside > inner + SmallestHeight) throw misc::qxException(0, refusal);
        const double sine = std::min(1.0, aside / inner); // rounding mustn't lead it beyond a quarter turn
        const double cosine = std::sqrt(1 - sine * sine);
        // With the radii 12 for the tip, 2 for the corner and 8 for the mill, and no flat middle,
        // aside is 6 and inner 10, hence sine 0.6 and cosine 0.8. The centre of the corner lies at
        // height 12 - 8 = 4, and the arcs meet at radius 6 + 1.2 = 7.2 and height 12 * 0.2 = 2.4.
        const double cornerHeight = radius - (radius - cornerRadius) * cosine;
        const double height = mill.GetCuttingPartHeight();
        const bool hasCorner = cornerRadius > 1e-6;
        const double tipRadius = hasCorner ? center + sine * cornerRadius : millRadius;
        const double tipHeight = radius * (1 - cosine);
        // A tip that is practically flat gets no lens.
        if (tipHeight > SmallestHeight)
            sections.tip.AddLens(2 * tipRadius, radius, 0, LensInTool, flatnessRadius,
                                 hasCorner ? cornerRadius : 0, height);
        if (hasCorner)
            AddCorner({center, cornerHeight}, cornerRadius, tipHeight, cornerHeight, mill, sections.tip);
        // At the height of its centre the corner runs vertically into the side, so the straight
        // flutes start there.
        AddFlutesFrom(cornerHeight, mill, millRadius, sections);
        AddShoulder(sections, mill, millRadius, cornerHeight);
    }
};

} // namespace

void ConvertBarrelMill(const cadcam::qxBarrelMill& mill, ToolSections& sections) {
    const double radius = mill.GetDiameter() / 2, upperRadius = mill.GetUpperDiameter() / 2;
    // How far the centre of the arc lies beyond the axis: 40 for a profile radius of 50 and a mill
    // radius of 10.
    const double profileRadius = mill.GetProfileRadius(), centerOffset = profileRadius - radius;
    const double height = mill.GetFluteLength();
    AddShoulder(sections, mill, upperRadius);

    double bottom = 0;
    if (mill.HasCornerRadius()) {
        const double corner = mill.GetCornerRadius();
        const auto fillet = cadcam::ComputeBarrelMillFilletParameters(radius, profileRadius, corner,
                                                                      mill.GetProfileAxialPosition());
        // The barrel starts where the corner touches the arc, or at the tip when there is no
        // corner. The corner is cut at the end of the flutes if it would reach past them.
        bottom = fillet.lowerTangent.y;
        AddCorner(fillet.lowerCentre, corner, 0, std::min(bottom, height), mill, sections.tip);
    }
    if (height - bottom > SmallestHeight)
        sections.cutting.AddBarrel(upperRadius, radius, height - bottom, centerOffset, bottom);
}

void ConvertBarrelTangentMill(const cadcam::qxBarrelTangentMill& mill, ToolSections& sections) {
    const double radius = mill.GetDiameter() / 2, upperRadius = mill.GetUpperDiameter() / 2;
    const double profileRadius = mill.GetProfileRadius(), ballRadius = mill.GetCornerRadius();
    // The ball touches the arc from inside, so the centres are inner apart. The centre of the arc
    // is placed so that its widest point has the upper radius.
    const double inner = profileRadius - ballRadius, center = upperRadius - profileRadius;
    const double centerHeight = ballRadius + std::sqrt(inner * inner - center * center);
    // The arcs meet on the line through both centres. With a profile radius of 29, a ball of 4 and
    // an upper radius of 5, inner is 25 and center -24. The centre then lies at height 4 + 7 = 11
    // and the arcs meet at 11 - 7 * 29 / 25 = 2.88, below the centre of the ball.
    const double bottom = centerHeight - (centerHeight - ballRadius) * profileRadius / inner;
    AddShoulder(sections, mill, upperRadius);
    AddCorner({0, ballRadius}, ballRadius, 0, ballRadius, mill, sections.tip);
    if (centerHeight - bottom > SmallestHeight) // a ball as wide as the mill leaves nothing of the arc
        sections.cutting.AddBarrelAdvanced(upperRadius, radius, centerHeight - bottom, center,
                                           centerHeight - bottom, bottom);
    // At the height of its centre the arc is vertical and as wide as the upper radius, so a
    // cylinder continues it.
    AddFlutesFrom(centerHeight, mill, upperRadius, sections);
}

void ConvertBarrelAdvancedMill(const cadcam::qxBarrelAdvancedMill& mill, ToolSections& sections) {
    const double radius = mill.GetDiameter() / 2, upperRadius = mill.GetUpperDiameter() / 2;
    const double profileRadius = mill.GetProfileRadius(), height = mill.GetCuttingPartHeight();
    const double center = mill.GetProfileRadialPosition(), centerHeight = mill.GetProfileAxialPosition();
    // Comes before the return below, so that a mill whose corner takes up all the flutes still has
    // its shoulder.
    AddShoulder(sections, mill, upperRadius);

    double bottom = 0;
    if (mill.GetCornerRadiusType() != cadcam::qxNoCornerRadius) {
        const double corner = mill.GetEffectiveCornerRadius();
        const auto fillet =
            cadcam::ComputeBarrelFilletParameters(profileRadius, corner, centerHeight, center);
        bottom = fillet.lowerTangent.y;
        AddCorner(fillet.lowerCentre, corner, 0, std::min(bottom, height), mill, sections.tip);
        if (height - bottom <= SmallestHeight) return;
    }
    const bool endsBelowCenter = centerHeight >= height - Slack;
    // The plain barrel serves when the widest point of the arc lies between the corner and the end
    // of the flutes. It takes the height of the centre from its own bottom, whereas the truncated
    // one below takes heights from the tip.
    if (bottom < centerHeight - Slack && !endsBelowCenter)
        return sections.cutting.AddBarrelAdvanced(upperRadius, radius, height - bottom, center,
                                                  centerHeight - bottom, bottom);
    const double arcTop =
        endsBelowCenter ? centerHeight + cadcam::GetArcRise(profileRadius, upperRadius - center) : 0;
    sections.cutting.AddTruncatedBarrelAdvanced(bottom, height, upperRadius, radius, center, centerHeight,
                                                bottom, height, SideOnly, arcTop);
}

void ConvertBarrelTaperMill(const cadcam::qxBarrelTaperMill& mill, ToolSections& sections) {
    const double radius = mill.GetUpperDiameter() / 2, tipRadius = mill.GetTipDiameter() / 2;
    const double corner = mill.GetCornerRadius(), upperCorner = mill.GetUpperCornerRadius();
    const double profileRadius = mill.GetProfileRadius();
    AddShoulder(sections, mill, radius);
    const auto profile = cadcam::ComputeBarrelTaperProfile(2 * radius, mill.GetTaperAngle(), corner,
                                                           profileRadius, upperCorner, 2 * tipRadius);
    // The solids follow each other upwards: the corner up to the lower tangent point, the arc
    // between the tangent points, the upper corner up to the height of its centre, then straight
    // flutes.
    const double bottom = profile.lowerTangent.y, top = profile.upperTangent.y;

    // Fills the middle of the tip inside the ring of the corner. A pointed tip has no such middle;
    // its corner is centred on the axis.
    if (tipRadius > Slack) sections.tip.AddCylinder(tipRadius, bottom, 0, BesideArc);
    AddCorner({tipRadius > Slack ? tipRadius : 0, corner}, corner, 0, bottom, mill, sections.tip);
    // The radius plus the position of the centre is the widest reach of the arc: 200 and -190 give
    // 10.
    sections.cutting.AddTruncatedBarrelAdvanced(bottom, top, radius, profileRadius + profile.profileCentre.x,
                                                profile.profileCentre.x, profile.profileCentre.y, bottom, top,
                                                SideOnly, profile.height);
    AddCorner(profile.upperCentre, upperCorner, top, profile.upperCentre.y, mill, sections.cutting);
    AddFlutesFrom(profile.upperCentre.y, mill, radius, sections);
}

void ConvertBarrelBarrSecMill(const cadcam::qxBarrelBarrSecMill& mill, ToolSections& sections) {
    const double radius = mill.GetDiameter() / 2, upperRadius = mill.GetUpperDiameter() / 2;
    const double corner = mill.GetCornerRadius(), upperCorner = mill.GetUpperCornerRadius();
    const double height = mill.GetCuttingPartHeight();
    AddShoulder(sections, mill, radius);
    const auto profile =
        cadcam::ComputeBarrelSectionProfile(2 * upperRadius, upperCorner, mill.GetProfileRadius(), corner,
                                            2 * radius, mill.GetProfileAxialPosition(), height);
    const double bottom = profile.lowerTangent.y, top = profile.upperTangent.y;

    // Fills the tip up to the centre of the corner ring, unless that centre lies on the axis or
    // beyond it.
    if (profile.lowerCentre.x > Slack) sections.tip.AddCylinder(profile.lowerCentre.x, bottom, 0, BesideArc);
    AddCorner(profile.lowerCentre, corner, 0, bottom, mill, sections.tip);
    // The flutes may end above the height at which the arc reaches the upper diameter.
    const bool endsAbove = top > profile.height;
    // In that case the arc is described up to the tangent point of the upper corner, with the
    // radius it has there.
    sections.cutting.AddTruncatedBarrelAdvanced(bottom, top, endsAbove ? profile.upperTangent.x : upperRadius,
                                                radius, profile.profileCentre.x, profile.profileCentre.y,
                                                bottom, top, SideOnly, endsAbove ? top : profile.height);
    // The corner reaches up to the end of the cutting part, so no straight flutes follow.
    AddCorner(profile.upperCentre, upperCorner, top, height, mill, sections.cutting);
}

void ConvertBarrelDProfMill(const cadcam::qxBarrelDProfMill& mill, ToolSections& sections) {
    const double radius = mill.GetDiameter() / 2, height = mill.GetCuttingPartHeight();
    const double tipRadius = mill.GetLowerProfileRadius(), corner = mill.GetCornerRadius();
    AddShoulder(sections, mill, radius);
    const auto profile =
        cadcam::ComputeDoubleProfile(2 * radius, mill.GetUpperProfileRadius(), corner, tipRadius, height);
    const auto& tipEnd = profile.lowerTangent;
    // The tip is a piece of a sphere about the axis and can't be wider than its own radius.
    if (tipEnd.x > tipRadius) throw misc::qxException(0, "Incorrect BarrelDoubleProfileMill params.");

    // The lens ends where the corner touches it, so its diameter and height are those of the
    // tangent point.
    sections.tip.AddLens(2 * tipEnd.x, tipRadius, 0, LensInTool, 0, 0, tipEnd.y);
    const double bottom = profile.upperTangent.y;
    AddCorner(profile.upperCentre, corner, tipEnd.y, profile.upperCentre.y, mill, sections.tip);
    // The centre of the upper arc lies at the end of the flutes, so the arc widens all the way up
    // and reaches the mill radius there.
    if (height - bottom > SmallestHeight) // the corner may reach up to the end of the flutes
        sections.cutting.AddTruncatedBarrelAdvanced(bottom, height, radius, radius, profile.profileCentre.x,
                                                    height, bottom, height, SideOnly, 0);
}

void ConvertBarrelLensMill(const cadcam::qxBarrelLensMill& mill, ToolSections& sections) {
    // A lens-shaped tip is a convex tip without a flat middle.
    ConvexTip{mill.GetLensRadius(), mill.GetCornerRadius(), 0}.Add(mill, "Incorrect BarrelLensMill params.",
                                                                   sections);
}

void ConvertConvexTipMill(const cadcam::qxConvexTipMill& mill, ToolSections& sections) {
    ConvexTip{mill.GetConvexTipRadius(), mill.GetCornerRadius(), mill.GetFlatnessRadius()}.Add(
        mill, "Incorrect ConvexMill params.", sections);
}

} // namespace cc
