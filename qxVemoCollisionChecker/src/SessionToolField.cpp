/*
 * Both functions hand a message to qxRaisePending and leave the stream alone; ReadTool counts on
 * that call not returning.
 */
#include "qxVemoCollisionChecker/src/SessionToolField.h"

#include "qxVemoCollisionChecker/src/qxRaisePending.h"

void WriteTool(cadcam::qxBOCadcamTypes&, const qxTool&) {
    qxRaisePending(u"Tools can't be written to a session log yet.");
}

qxAutoPointer<const qxTool> ReadTool(cadcam::qxBICadcamTypes2&) {
    qxRaisePending(u"Tools can't be read from a session log yet.");
}
