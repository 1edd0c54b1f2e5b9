#pragma once
#include "geometry/core/qx2dGeometry.h"

namespace cadcam {

// Rounds the selected corners of a closed polygon, or all of them, with arcs of one radius. A radius of
// nothing leaves it sharp; a corner where the polygon runs straight on throws.
qx2dContour<double> CreateCornerSmoothedContour(const qx2dPolyLine<double>& polygon, double radius,
                                                const std::vector<std::size_t>& selection = {});

} // namespace cadcam
