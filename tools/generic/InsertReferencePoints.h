#pragma once
#include "geometry/core/qx2dGeometry.h"
#include "tools/qxTool.h"

// Where a lathe tool touches the workpiece when its insert is turned to an angle (degrees). The holder's hand
// tells to which side the tool works; a flipped tool works to the other one.
namespace cadcam::qxTurningToolHelper {

// The corner of the box around the turned insert that leads the way, in the frame in which it is turned.
qxTPoint2d<double> GetReferencePoint(const qxTool&, double angle, bool flipped);
qxTPoint2d<double> GetOppositeReferencePoint(const qxTool&, double angle, bool flipped);
qx2dBoundingBox<double> GetInsertBox(const qxTool&, double angle, bool flipped);

double GetOverallLength(const qxTool&);
double AddHolderLengthToX(const qxTool&, const qxTPoint2d<double>&);

// Brings the outline of an insert to the place where it is drawn. The last argument mirrors it once more.
qx2dContour<double> TransformInsertContour(const qx2dContour<double>&, const qxTool&, double angle,
                                           bool flipped, bool fromBelow, bool halfTurn, bool mirrored);

} // namespace cadcam::qxTurningToolHelper
