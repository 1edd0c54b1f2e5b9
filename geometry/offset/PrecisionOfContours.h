#pragma once
#include "geometry/core/qx2dGeometry.h"

// Outlines in the other precision. Joints stay exact, as arcs are made anew between their ends.
namespace cadcam {

std::vector<qx2dContour<double>> ToDoubleContours(const std::vector<qx2dContour<float>>&);
// Without lines and arcs so short that their ends become one point.
std::vector<qx2dContour<float>> ToFloatContours(const std::vector<qx2dContour<double>>&);

} // namespace cadcam
