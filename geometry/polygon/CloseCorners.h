#pragma once
#include "geometry/polygon/ShareCorners.h"

namespace cadcam {

// Whether a corner of the outlines lies that near to a side that it doesn't belong to.
bool DoCornersComeClose(const std::vector<qxClosedRing*>& rings, double distance);

} // namespace cadcam
