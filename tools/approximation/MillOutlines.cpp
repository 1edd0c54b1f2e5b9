/*
 * Turns the parameters of a mill into half a cross-section, x being the distance from the axis and
 * y the height, shrunk inwards by the profile tolerance. An overload picked by the tool's type
 * draws the tip, starting on the axis at the height of the tolerance, and adds a flank or a
 * leaning side where the tool has one. The path then goes through CompleteShaft or
 * CompleteStraightShaft, which extend it upwards and divide it where the flutes end. The slot mill
 * builds its two parts itself, as its disc is closed on top. Tolerances that leave no radius are
 * refused with an exception.
 */
#include "geometry/core/qxScalarMath.h"
#include "tools/MillParameters.h"
#include "tools/approximation/ShaftOutline.h"

namespace cadcam {

namespace {

using Point = qxTPoint2d<double>;

// Height gained per unit of width for an angle over the horizontal, or width per unit of height
// for one off the vertical: 45 degrees give 1.
double GetSlope(double degrees) {
    return mathdef::Tan(ToRadians(degrees));
}

// The side leans outwards by the angle. Its rise is counted from the real tip, so that it ends further
// inside.
void AddLeaningSide(qxOutlinePath& path, double angle, double top, double profileTolerance) {
    // With an angle of 45 degrees, a top of 10 and a tolerance of 0.1, a path at {4.9, 0.1} gets a
    // rise of 10 and ends at {14.9, 10}. A negative angle leans the side inwards. A path that has
    // reached the top stays as it is.
    const Point start = path.GetEnd();
    const double rise = top - (start.y - profileTolerance);
    if (start.y < top) path.LineTo({start.x + GetSlope(angle) * rise, top});
}

} // namespace

qxShaftOutline DrawShaft(const qxEndMill& tool, double profileTolerance) {
    return CompleteShaft(DrawTip(profileTolerance, GetShrunkRadius(tool, profileTolerance)), tool,
                         profileTolerance);
}

qxShaftOutline DrawShaft(const qxBullMill& tool, double profileTolerance) {
    const double radius = GetShrunkRadius(tool, profileTolerance);
    const double corner = GetShrunkCornerRadius(tool.GetCornerRadius(), profileTolerance);
    // The corner starts its own radius before the side and turns by 90 degrees, so it ends upright
    // at the full radius. For diameter 10, corner 2 and tolerance 0.1 the flat ends at 3, the
    // center is {3, 2} as in the real tool, and the arc ends at {4.9, 2}.
    return CompleteShaft(DrawTip(profileTolerance, radius - corner, corner, 90), tool, profileTolerance);
}

// A hollow corner widens the tool above its tip.
qxShaftOutline DrawShaft(const qxRadMill& tool, double profileTolerance) {
    qxOutlinePath path = DrawTip(profileTolerance, GetShrunkRadius(tool, profileTolerance));
    const double corner = GetShrunkCornerRadius(tool.GetCornerRadius(), profileTolerance);
    // The center lies outside the tip, at its height, so the arc leaves the edge upwards and bends
    // outwards, clockwise.
    const Point center = path.GetEnd() + Point(corner, 0);
    // The shoulder length caps the arc. With a corner of 5 and room for only 3, it stops sqrt(25 -
    // 9) = 4 short of the center, which makes the tool 1 wider than its tip.
    const double height = std::min(corner, tool.GetShoulderLength() - center.y);
    if (corner > 0 && height > ParameterTolerance)
        path.ArcTo(center, center + Point(-std::sqrt(Squared(corner) - Squared(height)), height), true);
    return CompleteStraightShaft(path, tool);
}

qxShaftOutline DrawShaft(const qxSpherMill& tool, double profileTolerance) {
    const double radius =
        GetShrunkRadius(tool, profileTolerance, "profile tolerance larger than toolRadius or cornerRadius");
    // No flat, just a quarter circle: diameter 10 and tolerance 0.1 give a radius of 4.9 around
    // the real center at height 5.
    return CompleteShaft(DrawTip(profileTolerance, 0, radius, 90), tool, profileTolerance);
}

// The neck runs straight from the ball to the shank. It begins no lower than the real one, or it would stick
// out of that.
qxShaftOutline DrawShaft(const qxLolMill& tool, double profileTolerance) {
    const double radius = GetShrunkRadius(tool, profileTolerance);
    // The clamp keeps neck / radius between 0 and 1, where the arcsine is defined.
    const double neck = std::clamp(tool.GetOutsideDiameter() / 2 - profileTolerance, 0.0, radius);
    // The ball goes on past its widest point until it has narrowed to the neck. With radius 5 and
    // neck 2.5 the arcsine is 30 degrees, so the arc turns by 150 and ends at x = 5 * sin(150) =
    // 2.5.
    qxOutlinePath path =
        DrawTip(profileTolerance, 0, radius, 180 - std::asin(neck / radius) * qxTraits<double>::RadToDeg);
    const bool hasShank = tool.GetShoulderLength() - tool.GetFluteLength() > GeometricTolerance;
    if (!hasShank || !tool.HasDifferentShoulderDiameter()) return CompleteStraightShaft(path, tool);
    const double ball = tool.GetBallRadius();
    // How far above its center the unshrunk ball is as wide as the neck: ball radius 5 and neck
    // radius 3 give 4, so the real neck starts at 9. The inner maximum covers a neck that is wider
    // than the ball.
    const double overlap = std::sqrt(std::max(0.0, Squared(ball) - Squared(tool.GetOutsideDiameter() / 2)));
    // This has to precede AddNeckAndShank, which starts its slope wherever the path ends.
    AddSideUpTo(ball + overlap, path);
    AddNeckAndShank(path, tool, profileTolerance);
    return CompleteStraightShaft(path, tool);
}

qxShaftOutline DrawShaft(const qxFaceMill& tool, double profileTolerance) {
    const double angle = std::max(0.0, 90 - tool.GetTaperAngle()); // over the horizontal
    const double corner = GetShrunkCornerRadius(tool.GetCornerRadius(), profileTolerance);
    // The corner starts at the radius here instead of ending there, so it lies outside the flat.
    qxOutlinePath path = DrawTip(profileTolerance, GetShrunkRadius(tool, profileTolerance), corner, angle);
    const Point start = path.GetEnd();
    const double outerRadius = tool.GetOutsideDiameter() / 2 - profileTolerance;
    // The flank keeps the direction in which the corner ends. At 45 degrees, from {10, 0.1} to an
    // outer radius of 20, it would end at height 10.1; AddFlank cuts it at the shoulder length.
    AddFlank(path, {outerRadius, start.y + GetSlope(angle) * (outerRadius - start.x)},
             tool.GetShoulderLength());
    return CompleteStraightShaft(path, tool);
}

qxShaftOutline DrawShaft(const qxChamferMill& tool, double profileTolerance) {
    const double angle = 90 - tool.GetTaperAngle(); // over the horizontal
    // A tip narrower than the tolerance becomes a point instead of being refused, so the check
    // below looks at the outer radius.
    const double radius = std::max(0.0, tool.GetDiameter() / 2 - profileTolerance);
    const double outerRadius = tool.GetOutsideDiameter() / 2 - profileTolerance;
    if (outerRadius <= GeometricTolerance)
        throw misc::qxException(0, "profile tolerance larger than toolRadius");
    const double corner = GetShrunkCornerRadius(tool.GetCornerRadius(), profileTolerance);
    // Flat and cone would meet at the radius. An arc that touches both has to start tan(angle / 2)
    // * corner before that: the whole corner at 90 degrees, 0.577 of it at 60.
    qxOutlinePath path = DrawTip(profileTolerance, radius - GetSlope(angle / 2) * corner, corner, angle);
    // The cone ends where the real one does, or goes straight outwards from a corner above that.
    const double start = path.GetEnd().y, top = GetSlope(angle) * (outerRadius - radius);
    // Nothing is added when both the cone and the flutes end no higher than the corner.
    if (std::max(top, tool.GetFluteLength()) > start)
        AddFlank(path, {outerRadius, std::max(start, top)}, tool.GetShoulderLength());
    return CompleteShaft(path, tool, profileTolerance);
}

qxShaftOutline DrawShaft(const qxDoveMill& tool, double profileTolerance) {
    const double angle = tool.GetTaperAngle();
    // The corner is handed over unshrunk, as DrawUndercutTip shrinks it itself and needs the real
    // one when nothing is left of it.
    qxOutlinePath path = DrawUndercutTip(tool, tool.GetCornerRadius(), angle, profileTolerance);
    AddLeaningSide(path, -angle, tool.GetFluteLength(), profileTolerance);
    return CompleteShaft(path, tool, profileTolerance);
}

// Without a shoulder, the taper runs up to the arbor.
qxShaftOutline DrawShaft(const qxTaperMill& tool, double profileTolerance) {
    // Zero is allowed, since a taper may run to a point.
    const double radius = std::max(0.0, tool.GetDiameter() / 2 - profileTolerance);
    const double corner = GetShrunkCornerRadius(tool.GetCornerRadius(), profileTolerance);
    const double angle = tool.GetTaperAngle();
    // A side that leans by 10 degrees off the vertical is reached after a turn of 80, so arc and
    // side join without a kink.
    qxOutlinePath path = DrawTip(profileTolerance, radius - corner, corner, 90 - angle);
    AddLeaningSide(path, angle,
                   tool.HasDifferentShoulderDiameter() ? tool.GetFluteLength() : tool.GetShoulderLength(),
                   profileTolerance);
    return CompleteShaft(path, tool, profileTolerance);
}

// A disc, closed on both sides, on a neck that reaches up to the arbor.
qxShaftOutline DrawShaft(const qxSlotMill& tool, double profileTolerance) {
    const double radius = tool.GetDiameter() / 2 - profileTolerance;
    if (radius < 0) throw misc::qxException(0, "profile tolerance larger than toolRadius");
    const double lowerCorner = GetShrunkCornerRadius(tool.GetLowerCornerRadius(), profileTolerance);
    const double upperCorner = GetShrunkCornerRadius(tool.GetUpperCornerRadius(), profileTolerance);

    qxShaftOutline shaft;
    qxOutlinePath disc = DrawTip(profileTolerance, radius - lowerCorner, lowerCorner, 90);
    // The top comes down by the tolerance as the bottom went up by it. With flutes of 10,
    // tolerance 0.1 and an upper corner shrunk to 1.9, the side ends at 8 and the arc at 9.9.
    const double sideTop = tool.GetFluteLength() - profileTolerance - upperCorner;
    if (disc.GetEnd().y < sideTop) disc.LineTo({radius, sideTop});
    if (upperCorner > 0) {
        const Point center = disc.GetEnd() - Point(upperCorner, 0);
        AddArc(disc, center, center + Point(0, upperCorner));
    }
    const double top = disc.GetEnd().y, topRadius = disc.GetEnd().x;
    // A disc that the tolerance takes up leaves the cutting part empty, while the neck may still
    // be drawn.
    if (top > profileTolerance) shaft.cuttingPart = disc.LineTo({0, top}).GetContour();

    const double neckTop = tool.GetShoulderLength(), realTop = std::max(top, tool.GetFluteLength());
    const double neck = tool.GetShoulderDefinitionExtender().GetShoulderDiameter() / 2 - profileTolerance;
    // No neck is drawn when it would end within the disc or has no width left.
    if (neckTop <= realTop || neck <= 0) return shaft;
    const double foot = std::min(neck, topRadius); // what is wider than the disc begins above the real one
    // Starts on the lowered top of the disc, so that both parts touch. For a disc 8 wide on top
    // and a neck of 12, it rises at 8 to the real top and only there widens to 12.
    shaft.nonCuttingPart =
        qxOutlinePath({0, top})
            .LinesTo({{foot, top}, {foot, realTop}, {neck, realTop}, {neck, neckTop}, {0, neckTop}})
            .GetContour();
    return shaft;
}

namespace {

// A tip that bulges downwards around its flat middle, and the corner between it and the side.
qxOutlinePath DrawConvexTip(double height, double radius, double flatRadius, double tipRadius,
                            double cornerRadius) {
    const double flat = std::max(flatRadius, radius - tipRadius); // or the bulge wouldn't reach the side
    // The corner touches the bulge from within, so their centers lie the difference of the radii
    // apart. The sine of the angle at which they touch is the sideways distance over that. For
    // radius 10, flat 2, bulge 12 and corner 2 it is 6 / 10.
    const double inner = tipRadius - cornerRadius, aside = radius - flat - cornerRadius;
    // Equal radii put both centers in one place and would divide by zero. The cap keeps rounding
    // from pushing the arcsine and the root below out of range.
    const double sine = inner > GeometricTolerance ? std::min(1.0, aside / inner) : 0;
    qxOutlinePath path = DrawTip(height, flat, tipRadius, std::asin(sine) * qxTraits<double>::RadToDeg);
    // In that example the corner's center is at {8, height + 12 - 10 * 0.8}, which is 4 above the
    // tip. Without a corner, the bulge itself ends at the radius.
    const Point center(radius - cornerRadius, height + tipRadius - inner * std::sqrt(1 - Squared(sine)));
    if (cornerRadius > 0) AddArc(path, center, center + Point(cornerRadius, 0));
    return path;
}

} // namespace

qxShaftOutline DrawShaft(const qxConvexTipMill& tool, double profileTolerance) {
    const double radius = tool.GetDiameter() / 2 - profileTolerance;
    // The flat shrinks in proportion to the radius: for diameter 20, flat 4 and tolerance 1 it
    // becomes 3.6 beside a radius of 9.
    const double flatRadius = tool.GetFlatnessRadius() * radius / (tool.GetDiameter() / 2);
    if (radius - tool.GetCornerRadius() < flatRadius - GeometricTolerance)
        throw misc::qxException(0, "profile flathnes to large");
    // Called only for its exception; the result is the radius from above.
    GetShrunkRadius(tool, profileTolerance);
    return CompleteShaft(DrawConvexTip(profileTolerance, radius, flatRadius,
                                       GetShrunkCornerRadius(tool.GetConvexTipRadius(), profileTolerance),
                                       GetShrunkCornerRadius(tool.GetCornerRadius(), profileTolerance)),
                         tool, profileTolerance);
}

qxShaftOutline DrawShaft(const qxBarrelLensMill& tool, double profileTolerance) {
    const double radius = tool.GetDiameter() / 2 - profileTolerance;
    if (radius - tool.GetCornerRadius() < -GeometricTolerance)
        throw misc::qxException(0, "Corner radius too large");
    GetShrunkRadius(tool, profileTolerance);
    // With a flat of 0 the bulge starts at the axis, unless the lens radius is too short to reach
    // the side from there.
    return CompleteShaft(DrawConvexTip(profileTolerance, radius, 0,
                                       GetShrunkCornerRadius(tool.GetLensRadius(), profileTolerance),
                                       GetShrunkCornerRadius(tool.GetCornerRadius(), profileTolerance)),
                         tool, profileTolerance);
}

} // namespace cadcam
