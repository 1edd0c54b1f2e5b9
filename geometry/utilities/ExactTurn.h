#pragma once
#include "geometry/core/qxTPoint.h"

namespace cadcam {

// 1 when the path turns left at b, -1 when it turns right, 0 when the points lie on one line; rounding never
// decides.
int GetExactTurn(const qxTPoint2d<double>& a, const qxTPoint2d<double>& b, const qxTPoint2d<double>& c);

} // namespace cadcam
