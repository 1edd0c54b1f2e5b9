#pragma once
#include "tools/qxTool.h"

// Tools without such a radius throw.
namespace cadcam::qxToolRadiusCalculator {

double GetFlatRadius(const qxTool&); // of the flat end face, 0 for tips and balls
double GetCornerRadius(const qxTool&);
double GetRadiusOnHeight(const qxTool&, double height); // of taper and chamfer mills
double GetMaxHolderArborRadius(const qxTool&);

} // namespace cadcam::qxToolRadiusCalculator
