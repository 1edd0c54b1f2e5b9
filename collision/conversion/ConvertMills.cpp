/*
 * Breaks cutting tools down into spheres, tori, cones and cylinders stacked along the axis, with
 * height 0 at the lowest point of the tool. A conversion halves the diameters, works out the
 * heights and radii at which one primitive hands over to the next, and appends the pieces to the
 * tip, cutting and nonCutting lists of the sections. AddShoulder builds neck and shank from the
 * radius at the top of the flutes and the height below which the tip leaves no room for them.
 * Corner radii pass through WithoutTrace first, so a test against zero tells sharp tools from
 * rounded ones.
 */
#include "collision/conversion/ToolSections.h"
#include "tools/qxDrills.h"

#include <cmath>
#include <numbers>

namespace cc {

namespace {

// Computed lengths that differ by no more than this count as equal.
constexpr double Slack = 1e-12;
// A point is a disc of this radius: the contact solver has no sharper cones.
constexpr double PointRadius = 1e-5f;
// Sizes up to this count as nothing. It also serves as the bottom radius of cones that would
// otherwise start at a radius of zero.
constexpr double SmallestSize = 1e-9;

double ToRadians(double degrees) {
    return degrees * std::numbers::pi / 180;
}

// Offset types.
constexpr std::uint32_t SharpEnds = 0;
// For pieces whose ends meet a neighbour. RoundBottom goes to a piece that is itself the bottom of
// the tool, RoundEnds to a slot mill's disc without corners.
constexpr std::uint32_t SideOnly = 1;
constexpr std::uint32_t RoundEnds = 2;
constexpr std::uint32_t RoundBottom = 3;

// Rounding can leave a trace of a radius, for which the contact solver has no ring.
double WithoutTrace(double radius) {
    // A radius of exactly 1e-9 and a negative one become 0 too.
    return radius > SmallestSize ? radius : 0;
}

// The ring of a rounded corner, which ends at a height on its way up. Further up a large one would stand out
// of the rest of the flutes.
void AddCornerRing(qxPrimitiveVector& section, double ringRadius, double corner, double end,
                   double widestAbove, double flutesTop) {
    if (end <= SmallestSize) return; // the side goes on as flat as the tip
    // The whole ring is 2 * corner high. With a corner of 2, flutes of 10 and a ring radius within
    // widestAbove it fits; with a corner of 6 it would reach 12, so it is cut off at the height
    // where the flank takes over.
    if (ringRadius <= widestAbove + Slack && 2 * corner <= flutesTop + Slack)
        section.AddTorusOrSphere(ringRadius, corner, 0);
    else
        section.AddTruncatedTorusSphereOrBarrel(ringRadius, corner, 0, 0, end, SideOnly);
}

// Takes two heights, not a length, and adds nothing when they meet or cross. Callers can thus pass
// flutes that end below the tip.
void AddCylinderUpTo(double top, qxPrimitiveVector& section, double radius, double bottom,
                     std::uint32_t offsetType) {
    if (top > bottom + Slack) section.AddCylinder(radius, top - bottom, bottom, offsetType);
}

// A shank no longer than the tolerance of its section is left out.
void AddShank(ToolSections& sections, double radius, double bottom, double top) {
    if (top - bottom > sections.nonCutting.GetTolerance().GetValue() + Slack)
        sections.nonCutting.AddCylinder(radius, top - bottom, bottom, SideOnly);
}

} // namespace

// With a radius of 5, flutes up to 20, a shoulder base at 30, a shank radius of 8 and a tool
// height of 80, this gives a cone from 20 to 30 that widens from 5 to 8, and a cylinder from 30 to
// 80.
void AddShoulder(ToolSections& sections, const cadcam::qxTypedRevolvedTool& tool, double radius,
                 double tipHeight) {
    const double smallestHeight = sections.nonCutting.GetTolerance().GetValue() + Slack;
    const auto& shoulder = tool.GetShoulderDefinitionExtender();
    const double shankRadius = shoulder.GetShoulderDiameter() / 2, height = tool.GetToolHeight();
    // Short flutes may end below the top of the tip; the neck then starts above the tip.
    const double neckBottom = std::max(tool.GetCuttingPartHeight(), tipHeight);
    const double shoulderBase = shoulder.GetShoulderBaseLength(), neckHeight = shoulderBase - neckBottom;

    double shankBottom = neckBottom;
    // Without a difference in radius no cone is needed: the shank itself starts at neckBottom and
    // covers the neck.
    if (neckHeight > smallestHeight && std::abs(radius - shankRadius) > Slack) {
        sections.nonCutting.AddConeOrCylinder(radius, shankRadius, neckHeight, neckBottom, SideOnly);
        shankBottom = shoulderBase;
    } else if (shankRadius > radius + Slack) { // around the tip, if it is said to begin there
        // A shoulder base of 3 below a neckBottom of 5 makes the wider shank start at 3. A shank
        // that is not wider stays at neckBottom.
        shankBottom = std::min(neckBottom, shoulderBase);
    }
    AddShank(sections, shankRadius, shankBottom, height);
}

void ConvertEndMill(const cadcam::qxEndMill& mill, ToolSections& sections) {
    const double radius = mill.GetDiameter() / 2, height = mill.GetCuttingPartHeight();
    AddShoulder(sections, mill, radius);
    // Flutes no higher than the tolerance give no cylinder, so such a mill has nothing but its
    // shank.
    if (height > sections.cutting.GetTolerance().GetValue())
        sections.cutting.AddCylinder(radius, height, 0, RoundBottom);
}

// The corner takes up the lowest part of the flutes. A diameter of 20, a corner of 3 and a cutting
// height of 25 give a ring at 0 and a cylinder of radius 10 from 3 to 25.
void ConvertBullMill(const cadcam::qxBullMill& mill, ToolSections& sections) {
    const double radius = mill.GetDiameter() / 2, corner = WithoutTrace(mill.GetCornerRadius());
    const double height = mill.GetCuttingPartHeight() - corner;
    AddShoulder(sections, mill, radius, corner);
    if (corner > 0) sections.tip.AddTorusOrSphere(radius, corner, 0);
    if (height > sections.cutting.GetTolerance().GetValue())
        sections.cutting.AddCylinder(radius, height, corner, corner > 0 ? SideOnly : RoundBottom);
}

// The cylinder starts at the centre of the ball, where the ball is as wide as the flutes, so the
// upper half of the ball lies inside it.
void ConvertSpherMill(const cadcam::qxSpherMill& mill, ToolSections& sections) {
    const double radius = mill.GetDiameter() / 2, height = mill.GetCuttingPartHeight() - radius;
    AddShoulder(sections, mill, radius, radius);
    if (radius > 0) sections.tip.AddSphere(radius, 0);
    if (height > sections.cutting.GetTolerance().GetValue())
        sections.cutting.AddCylinder(radius, height, radius, SideOnly);
}

void ConvertTaperMill(const cadcam::qxTaperMill& mill, ToolSections& sections) {
    // The flank touches the corner circle below the circle's centre, since it leans outwards. With
    // a diameter of 10, a corner of 2 and 30 degrees, that is at a height of 2 - 1 = 1 and a
    // radius of 3 + 1.73 = 4.73.
    const double corner = WithoutTrace(mill.GetCornerRadius()), angle = ToRadians(mill.GetTaperAngle());
    const bool hasCorner = corner > 0;
    const double bottom = hasCorner ? corner - std::sin(angle) * corner : 0;
    const double bottomRadius = mill.GetDiameter() / 2 - corner + (hasCorner ? std::cos(angle) * corner : 0);
    // Flutes that end below the point of contact leave no cone. The top radius then equals the
    // bottom radius, from which the shoulder goes on.
    const double height = std::max(0.0, mill.GetCuttingPartHeight() - bottom);
    const double topRadius = bottomRadius + std::tan(angle) * height;
    if (hasCorner) sections.tip.AddTorusOrSphere(mill.GetDiameter() / 2, corner, 0);
    if (height > 0)
        sections.cutting.AddConeOrCylinder(bottomRadius, topRadius, height, bottom,
                                           hasCorner ? SideOnly : RoundBottom);
    AddShoulder(sections, mill, topRadius, bottom);
}

void ConvertDoveMill(const cadcam::qxDoveMill& mill, ToolSections& sections) {
    // The flank leans inwards here, so it touches the corner circle above the centre. With a
    // diameter of 10, a corner of 2 and 30 degrees, the cone starts at 2 + 1 = 3 with a radius of
    // 4.73; flutes of 8 let it narrow over a height of 5 to about 1.85.
    const double corner = WithoutTrace(mill.GetCornerRadius()), angle = ToRadians(mill.GetTaperAngle());
    const bool hasCorner = corner > 0;
    const double bottom = hasCorner ? corner + std::sin(angle) * corner : 0;
    const double bottomRadius = mill.GetDiameter() / 2 - corner + (hasCorner ? std::cos(angle) * corner : 0);
    const double height = mill.GetCuttingPartHeight() - bottom;
    const double topRadius = bottomRadius - std::tan(angle) * height;
    if (hasCorner) sections.tip.AddTorusOrSphere(mill.GetDiameter() / 2, corner, 0);
    sections.cutting.AddConeOrCylinder(bottomRadius, topRadius, height, bottom,
                                       hasCorner ? SideOnly : RoundBottom);
    AddShoulder(sections, mill, topRadius);
}

void ConvertSlotMill(const cadcam::qxSlotMill& mill, ToolSections& sections) {
    const double radius = mill.GetDiameter() / 2, height = mill.GetCuttingPartHeight();
    const double lower = WithoutTrace(mill.GetLowerCornerRadius()),
                 upper = WithoutTrace(mill.GetUpperCornerRadius());
    // The corners may use up the whole height but not overlap: 2.5 and 2 on a disc of 4 leave -0.5
    // and throw.
    const double middle = height - lower - upper;
    if (middle < -Slack) throw misc::qxException(7003, "tool is defined wrong");

    // Passing the shank's own radius keeps AddShoulder from making a cone: the neck goes straight
    // down to the disc.
    AddShoulder(sections, mill, mill.GetShoulderDefinitionExtender().GetShoulderDiameter() / 2);
    const bool hasLower = lower > 0, hasUpper = upper > 0;
    if (middle > sections.cutting.GetTolerance().GetValue() + Slack)
        sections.cutting.AddCylinder(radius, middle, lower, hasLower || hasUpper ? SideOnly : RoundEnds);
    // A whole ring would stand out of the disc when its corner is larger than half of it.
    const auto addCorner = [&](qxPrimitiveVector& section, double corner, bool isUpper) {
        // On a disc of 4 a corner of 3 would need a ring of 6, so half a ring is used. The lower
        // one covers 0 to 3; the upper one is the top half of its ring, placed to cover 1 to 4.
        if (2 * corner <= height + Slack)
            section.AddTorusOrSphere(radius, corner, isUpper ? height - 2 * corner : 0);
        else if (isUpper)
            section.AddTruncatedTorusSphereOrBarrel(radius, corner, height - corner, corner, 2 * corner,
                                                    SharpEnds);
        else
            section.AddTruncatedTorusSphereOrBarrel(radius, corner, 0, 0, corner, SharpEnds);
    };
    if (hasLower) addCorner(sections.tip, lower, false);
    // Two corners of 2 on a disc of 4 share one ring, which the lower corner has already added
    // whole.
    const bool isSameRing = std::abs(middle) <= Slack && std::abs(lower - upper) <= Slack;
    if (hasUpper && !isSameRing) addCorner(sections.cutting, upper, true);
}

void ConvertFaceMill(const cadcam::qxFaceMill& mill, ToolSections& sections) {
    const double radius = mill.GetDiameter() / 2, outerRadius = mill.GetOutsideDiameter() / 2;
    // The angle is turned to count from the flat face, so its tangent is height per radius.
    const double corner = WithoutTrace(mill.GetCornerRadius()), angle = ToRadians(90 - mill.GetTaperAngle());
    const double height = mill.GetCuttingPartHeight();

    // The corner lies outside the face: its circle is centred above the rim of the face. With a
    // face radius of 20, an outer radius of 25, a corner of 2 and 45 degrees, the taper starts at
    // a radius of 21.41 and a height of 0.59, and reaches the outer radius at 4.17.
    double taperRadius = radius, taperBottom = 0;
    if (corner > 0) {
        taperRadius += corner * std::sin(angle);
        taperBottom += corner * (1 - std::cos(angle));
        AddCornerRing(sections.tip, radius + corner, corner, taperBottom, outerRadius, height);
    }
    const double taperTop = taperBottom + std::tan(angle) * (outerRadius - taperRadius);
    if (taperTop > taperBottom + Slack) {
        sections.tip.AddConeOrCylinder(taperRadius, outerRadius, taperTop - taperBottom, taperBottom,
                                       SideOnly);
    }
    // Flutes above the taper go to the tip as well; this conversion puts nothing into the cutting
    // section.
    if (height - Slack > taperTop)
        sections.tip.AddCylinder(outerRadius, height - taperTop, taperTop, SideOnly);

    // A mill that was made without a shoulder has one of the diameter of its face, but goes on as wide as its
    // flutes end.
    const double shoulderBase = mill.GetShoulderDefinitionExtender().GetShoulderBaseLength();
    // A shoulder base above the flutes also counts as a shoulder of its own, even with an
    // unchanged diameter.
    if (mill.HasDifferentShoulderDiameter() || shoulderBase > mill.GetFluteLength() + Slack)
        AddShoulder(sections, mill, outerRadius, taperTop);
    else
        AddShank(sections, outerRadius, std::max(height, taperTop), mill.GetToolHeight());
}

void ConvertChamferMill(const cadcam::qxChamferMill& mill, ToolSections& sections) {
    const double radius = mill.GetDiameter() / 2, outerRadius = mill.GetOutsideDiameter() / 2;
    const double height = mill.GetCuttingPartHeight(), angle = ToRadians(mill.GetTaperAngle());
    // The angle counts from the axis here, so the slope is radius per height. From a radius of 2
    // to 10 at 45 degrees the taper ends at a height of 8.
    const double slope = std::tan(angle), taperTop = (outerRadius - radius) / slope;
    const double corner = WithoutTrace(mill.GetCornerRadius());
    double taperBottom = 0;
    if (corner > 0) {
        taperBottom = (1 - std::sin(angle)) * corner;
        // The corner circle must touch both the bottom and the taper, which moves its centre
        // inwards from the sharp edge. With a radius of 2, a corner of 1 and 45 degrees, the inset
        // is 0.71 - 0.29 = 0.41 and the ring radius 2.59.
        const double inset = std::cos(angle) * corner - slope * taperBottom;
        AddCornerRing(sections.tip, radius - inset + corner, corner, taperBottom, outerRadius, height);
    }

    // Heights are enough, since the radius follows from the slope. A mill that ends in a point has
    // a radius of 0 at the bottom, which is raised to SmallestSize.
    const auto addTaper = [&](qxPrimitiveVector& section, double bottom, double top,
                              std::uint32_t offsetType) {
        if (top - bottom > SmallestSize)
            section.AddConeOrCylinder(std::max(radius + slope * bottom, SmallestSize), radius + slope * top,
                                      top - bottom, bottom, offsetType);
    };
    // Flutes of 5 on a taper that ends at 8 cut from 0 to 5; the rest, from 5 to 8, goes to the
    // nonCutting section below.
    addTaper(sections.cutting, taperBottom, std::min(taperTop, height), corner > 0 ? SideOnly : RoundBottom);
    AddCylinderUpTo(height, sections.cutting, outerRadius, std::max(taperTop, taperBottom), SideOnly);
    // The taper goes on above short flutes.
    addTaper(sections.nonCutting, std::max(taperBottom, height), taperTop, SideOnly);
    AddShoulder(sections, mill, outerRadius, std::max(taperTop, taperBottom));
}

void ConvertDrill(const cadcam::qxDrill& drill, ToolSections& sections) {
    const double radius = drill.GetDiameter() / 2;
    // The tip angle spans both flanks, hence its half. A diameter of 10 and 118 degrees give a tip
    // about 3 high.
    const double tipHeight = radius / std::tan(ToRadians(drill.GetTipAngle() / 2));
    AddShoulder(sections, drill, radius, tipHeight);
    // A flat tip of 180 degrees has a height of almost zero because the tangent is huge; the
    // cylinder then starts at the bottom without a cone.
    if (std::abs(tipHeight) > Slack)
        sections.cutting.AddConeOrCylinder(PointRadius, radius, tipHeight, 0, SideOnly);
    AddCylinderUpTo(drill.GetCuttingPartHeight(), sections.cutting, radius, tipHeight, SharpEnds);
}

void ConvertCtrDrill(const cadcam::qxCtrDrill& drill, ToolSections& sections) {
    const double radius = drill.GetDiameter() / 2, tipRadius = WithoutTrace(drill.GetTipDiameter() / 2);
    const double tipHeight = tipRadius / std::tan(ToRadians(drill.GetTipAngle() / 2));
    const double coneHeight = (radius - tipRadius) / std::tan(ToRadians(drill.GetShoulderAngle() / 2));
    // The tip length includes the point and is raised to the point's height if it is shorter. With
    // a tip radius of 2, a body radius of 5, a tip length of 5 and a shoulder angle of 60 degrees,
    // the cone is 3 / tan(30) = 5.2 high and ends at 10.2.
    const double tipLength = std::max(drill.GetTipLength(), tipHeight), coneTop = tipLength + coneHeight;
    AddShoulder(sections, drill, radius, coneTop);
    if (std::abs(tipHeight) > Slack)
        sections.cutting.AddConeOrCylinder(PointRadius, tipRadius, tipHeight, 0, SideOnly);
    if (tipRadius > 0) AddCylinderUpTo(tipLength, sections.cutting, tipRadius, tipHeight, SharpEnds);
    // Without a tip radius there is neither point nor pilot, and this cone begins as a point
    // itself.
    if (std::abs(coneHeight) > Slack)
        sections.cutting.AddConeOrCylinder(std::max(tipRadius, PointRadius), radius, coneHeight, tipLength,
                                           SideOnly);
    AddCylinderUpTo(drill.GetCuttingPartHeight(), sections.cutting, radius, coneTop, SharpEnds);
}

void ConvertReamer(const cadcam::qxReamer& reamer, ToolSections& sections) {
    // The chamfer distance is a share of the radius, and the lead goes in as far as it goes up. A
    // radius of 5 and a distance of 0.2 give a cone from 4 to 5 over a height of 1.
    const double radius = reamer.GetDiameter() / 2, leadHeight = reamer.GetChamferDistance() * radius;
    AddShoulder(sections, reamer, reamer.GetShoulderDefinitionExtender().GetShoulderDiameter() / 2,
                leadHeight);
    const bool hasLead = leadHeight > Slack;
    if (hasLead)
        sections.cutting.AddConeOrCylinder(std::max(radius - leadHeight, SmallestSize), radius, leadHeight, 0,
                                           RoundBottom);
    AddCylinderUpTo(reamer.GetCuttingPartHeight(), sections.cutting, radius, leadHeight,
                    hasLead ? SideOnly : RoundBottom);
}

namespace {

// The neck of a lollipop mill runs along a cone from the ball to the shoulder.
void AddNeck(const cadcam::qxLolMill& mill, ToolSections& sections) {
    const double ballRadius = mill.GetBallRadius(), neckRadius = mill.GetOutsideDiameter() / 2;
    const auto& shoulder = mill.GetShoulderDefinitionExtender();
    const double shankRadius = shoulder.GetShoulderDiameter() / 2;
    const double shankBottom = shoulder.GetShoulderBaseLength();
    const double cuttingHeight = mill.GetCuttingPartHeight();
    // How far above its centre the ball is as narrow as the neck: 4 for a ball of 5 and a neck of
    // 3, so the neck leaves the ball at 9. The neck must not be wider than the ball, or the root
    // is not a number.
    const double overlap = std::sqrt(ballRadius * ballRadius - neckRadius * neckRadius);
    const double neckBottom = ballRadius + overlap;
    // Below neckBottom this extends the cone downwards, since lerp also takes shares outside 0 to
    // 1. From 3 at 9 to 7 at 29, the radius at 5 is 2.2.
    const auto getRadius = [&](double height) {
        return std::lerp(neckRadius, shankRadius, (height - neckBottom) / (shankBottom - neckBottom));
    };
    const auto addShank = [&] {
        AddCylinderUpTo(mill.GetToolHeight(), sections.nonCutting, shankRadius, shankBottom, SideOnly);
    };

    // When the flutes end below the centre of the ball, the neck starts at the ball's surface and
    // stays out of it.
    if (cuttingHeight < ballRadius - Slack) {
        if (shankBottom > neckBottom)
            sections.nonCutting.AddConeOrCylinder(neckRadius, shankRadius, shankBottom - neckBottom,
                                                  neckBottom, SideOnly);
        return addShank();
    }

    // Into the ball, unless the cone would come out of it again or end in a point on the way.
    double bottom = ballRadius, bottomRadius = getRadius(ballRadius);
    // Depth below neckBottom at which a widening cone shrinks to a point. From 3 at 9 to 15 at 17
    // that is 2, less than the overlap of 4, so the cone starts half way down, at 8 with a radius
    // of 1.5. Equal radii have no apex, which the first test below keeps out.
    const double toApex = (shankBottom - neckBottom) * neckRadius / (shankRadius - neckRadius);
    if (shankRadius > neckRadius && overlap > toApex) {
        bottom = neckBottom - toApex / 2;
        bottomRadius = neckRadius / 2;
    } else if (bottomRadius > ballRadius) {
        bottom = neckBottom;
        bottomRadius = neckRadius;
    }
    // Flutes that reach past the ball cut along the neck. The cone is split at their end, and
    // AddShoulder takes it on from the same radius.
    if (cuttingHeight > neckBottom) {
        const double radius = getRadius(cuttingHeight);
        AddShoulder(sections, mill, radius);
        sections.cutting.AddConeOrCylinder(bottomRadius, radius, cuttingHeight - bottom, bottom, SideOnly);
    } else {
        if (shankBottom > cuttingHeight && shankBottom > neckBottom)
            sections.nonCutting.AddConeOrCylinder(bottomRadius, shankRadius, shankBottom - bottom, bottom,
                                                  SideOnly);
        addShank();
    }
}

} // namespace

void ConvertLolMill(const cadcam::qxLolMill& mill, ToolSections& sections) {
    const double ballRadius = mill.GetBallRadius(), neckRadius = mill.GetOutsideDiameter() / 2;
    const double cuttingHeight = mill.GetCuttingPartHeight();
    const double shankBottom = mill.GetShoulderDefinitionExtender().GetShoulderBaseLength();
    // Flutes, shoulder base and tool all end at one height, so there is no room for a conical neck
    // whatever the shoulder diameter says.
    const bool hasNoNeck = std::abs(cuttingHeight - shankBottom) <= Slack &&
                           std::abs(mill.GetToolHeight() - shankBottom) <= Slack;
    if (mill.HasDifferentShoulderDiameter() && !hasNoNeck) {
        AddNeck(mill, sections);
    } else {
        // The plain neck is a cylinder from the centre of the ball upwards.
        AddShoulder(sections, mill, neckRadius, ballRadius);
        if (cuttingHeight > ballRadius)
            sections.cutting.AddCylinder(neckRadius, cuttingHeight - ballRadius, ballRadius, SideOnly);
    }
    if (ballRadius > 0) sections.tip.AddSphere(ballRadius, 0);
}

} // namespace cc
