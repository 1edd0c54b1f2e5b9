#pragma once
#include "geometry/core/qx2dGeometry.h"

// Angles of insert outlines in degrees, from -180 to 180. An outline is measured as if it lay mostly at
// positive x and y. It consists of lines and arcs.
namespace cadcam::qxTurningToolHelper {

// The direction of the side that is seen first from the origin, turning counter-clockwise.
double GetInsertAngle(const qx2dContour<double>&);
// Of the tangents from the cutting corner of the first outline to the rest of both.
double GetMinTangentAngle(const qx2dContour<double>& first, const qx2dContour<double>& second);

} // namespace cadcam::qxTurningToolHelper
