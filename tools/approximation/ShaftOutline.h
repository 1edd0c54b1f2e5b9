#pragma once
#include "tools/qxMills.h"
#include "tools/qxOutlinePath.h"

// Outlines of the cutting and the non-cutting part of tools that are described by parameters. They start on
// the axis above the tip and lie inside the tool by the profile tolerance.
namespace cadcam {

struct qxShaftOutline {
    qx2dContour<double> cuttingPart, nonCuttingPart;
};

qxShaftOutline DrawShaft(const qxEndMill&, double profileTolerance);

// The steps that they share.

// Throws when the tolerance leaves nothing of the radius.
double GetShrunkRadius(const qxTypedRevolvedTool&, double profileTolerance);
// From the end of the tip up the flutes, to the shank and to its top.
void AddShank(qxOutlinePath&, const qxTypedRevolvedTool&, double profileTolerance);
// The same without the flutes, which end where the path does.
void AddShankAboveFlutes(qxOutlinePath&, const qxTypedRevolvedTool&, double profileTolerance);
// Divides the outline of both parts where the flutes end.
qxShaftOutline SplitAtCuttingHeight(const qxOutlinePath&, const qxTypedRevolvedTool&);

} // namespace cadcam
