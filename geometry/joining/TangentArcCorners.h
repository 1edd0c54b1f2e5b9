#pragma once
#include "geometry/core/qx2dGeometry.h"

namespace cadcam::qx2dContourUtils {

// Rounded corners become sharp ones: two lines take the place of an arc that touches both neighbours, unless
// their corner would lie farther from the arc than the distance. Half circles and more stay.
void ReplaceTangentArcsWithCorners(qx2dContour<double>&, double distance);

} // namespace cadcam::qx2dContourUtils
