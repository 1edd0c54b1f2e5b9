#pragma once
#include "tools/qxExtrudedTools.h"

namespace cadcam {

// The insert of a grooving tool: a head that cuts, on a body that stands on the x axis.
qx2dContour<double> BuildGrooveInsertContour(const qxGrooveTurningTool&, bool headOnly);

// Moves the centre of the head's left corner to the origin.
qxTPoint2d<double> GetTranslatePoint(const qxGrooveTurningTool&);

// Otherwise the head stands in the middle of the body.
inline bool IsHeadAtSide(const qxGrooveTurningTool& tool) {
    return tool.GetGrooveType() == 0 || tool.GetGrooveType() == 2;
}
inline double GetHeadHeight(const qxGrooveTurningTool& tool) {
    return IsHeadAtSide(tool) ? tool.GetParameterC() : tool.GetParameterA() - tool.GetParameterC();
}
inline double GetBodyHeight(const qxGrooveTurningTool& tool) {
    return IsHeadAtSide(tool) ? tool.GetParameterA() - tool.GetParameterC() : tool.GetParameterC();
}

} // namespace cadcam
