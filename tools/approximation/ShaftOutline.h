#pragma once
#include "tools/qxBarrelAdvancedMill.h"
#include "tools/qxDrills.h"
#include "tools/qxOutlinePath.h"

// Outlines of the cutting and the non-cutting part of tools that are described by parameters. They start on
// the axis above the tip and lie inside the tool by the profile tolerance.
namespace cadcam {

struct qxShaftOutline {
    qx2dContour<double> cuttingPart, nonCuttingPart;
};

// Mills
qxShaftOutline DrawShaft(const qxEndMill&, double profileTolerance);
qxShaftOutline DrawShaft(const qxBullMill&, double profileTolerance);
qxShaftOutline DrawShaft(const qxRadMill&, double profileTolerance);
qxShaftOutline DrawShaft(const qxSpherMill&, double profileTolerance);
qxShaftOutline DrawShaft(const qxLolMill&, double profileTolerance);
qxShaftOutline DrawShaft(const qxFaceMill&, double profileTolerance);
qxShaftOutline DrawShaft(const qxChamferMill&, double profileTolerance);
qxShaftOutline DrawShaft(const qxDoveMill&, double profileTolerance);
qxShaftOutline DrawShaft(const qxTaperMill&, double profileTolerance);
qxShaftOutline DrawShaft(const qxSlotMill&, double profileTolerance);
qxShaftOutline DrawShaft(const qxConvexTipMill&, double profileTolerance);

// Barrel mills
qxShaftOutline DrawShaft(const qxBarrelMill&, double profileTolerance);
qxShaftOutline DrawShaft(const qxBarrelTangentMill&, double profileTolerance);
qxShaftOutline DrawShaft(const qxBarrelAdvancedMill&, double profileTolerance);
qxShaftOutline DrawShaft(const qxBarrelLensMill&, double profileTolerance);
qxShaftOutline DrawShaft(const qxBarrelTaperMill&, double profileTolerance);
qxShaftOutline DrawShaft(const qxBarrelDProfMill&, double profileTolerance);
qxShaftOutline DrawShaft(const qxBarrelBarrSecMill&, double profileTolerance);

// Tools for holes
qxShaftOutline DrawShaft(const qxDrill&, double profileTolerance);
qxShaftOutline DrawShaft(const qxSpotDrill&, double profileTolerance);
qxShaftOutline DrawShaft(const qxCtrDrill&, double profileTolerance);
qxShaftOutline DrawShaft(const qxCSink&, double profileTolerance);
qxShaftOutline DrawShaft(const qxCntrBore&, double profileTolerance);
qxShaftOutline DrawShaft(const qxReamer&, double profileTolerance);
qxShaftOutline DrawShaft(const qxTapRH&, double profileTolerance);
qxShaftOutline DrawShaft(const qxTapLH&, double profileTolerance);
qxShaftOutline DrawShaft(const qxBoreBar&, double profileTolerance);

// The steps that they share.

// Throws when the tolerance leaves nothing of the radius.
double GetShrunkRadius(const qxTypedRevolvedTool&, double profileTolerance,
                       const char* refusal = "profile tolerance larger than toolRadius");
// Nothing when the tolerance takes the corner up.
double GetShrunkCornerRadius(double cornerRadius, double profileTolerance);
// Counter-clockwise. One too short to have a direction becomes a line.
void AddArc(qxOutlinePath&, const qxTPoint2d<double>& center, const qxTPoint2d<double>& end);
// Flat from the axis up to the width. There a corner follows that turns the outline by the angle, in degrees.
qxOutlinePath DrawTip(double height, double width, double cornerRadius = 0, double angle = 0);
// The tip of a tool whose side leans inwards by the angle, in degrees, up to the end of the corner.
qxOutlinePath DrawUndercutTip(const qxTypedRevolvedTool&, double cornerRadius, double angle,
                              double profileTolerance);
// As LineTo, but the line ends at the top at the latest.
void AddFlank(qxOutlinePath&, const qxTPoint2d<double>& end, double top);
// Straight up, unless the path has got there.
void AddSideUpTo(double height, qxOutlinePath&);
// The neck and the shank; the neck begins where the path ends.
void AddNeckAndShank(qxOutlinePath&, const qxTypedRevolvedTool&, double profileTolerance);
// Both parts, with the shank that the tool describes.
qxShaftOutline CompleteShaft(qxOutlinePath tip, const qxTypedRevolvedTool&, double profileTolerance);
// For tools whose shoulder plays no part.
qxShaftOutline CompleteStraightShaft(qxOutlinePath tip, const qxTypedRevolvedTool&);

} // namespace cadcam
