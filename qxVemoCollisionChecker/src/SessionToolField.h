#pragma once
#include "qxVemoCollisionChecker/include/qxVemoTypes.h"

namespace cadcam {
class qxBICadcamTypes2;
class qxBOCadcamTypes;
} // namespace cadcam

// A tool in a session log: its units and the tool itself.
void WriteTool(cadcam::qxBOCadcamTypes&, const qxTool&);
qxAutoPointer<const qxTool> ReadTool(cadcam::qxBICadcamTypes2&);
