/*
 * Measures how far two moves are apart, by their positions and by the tips of their axes, and
 * offers the check for a user break that long comparisons call as they go.
 */
#include "toolpath/qxRealComparePolyLines.h"

#include "misc/src/qxmiscException.h"

namespace cadcam {

void qxRealComparePolyLines::Store(const qxCNCMove& move) {
    mPosition = move.GetPosition();
    // Needs mAxisLength to be set before. With a length of 100, unit directions 0.01 radians apart
    // put the tips about 1 apart.
    mTip = mPosition + mAxisLength * move.GetOrientation();
}

qxMoveDistances GetMoveDistances(const qxCNCMove& a, const qxCNCMove& b, double axisLength) {
    const qxRealComparePolyLines first(a, axisLength), second(b, axisLength);
    return {(first.GetPosition() - second.GetPosition()).Length(),
            (first.GetTip() - second.GetTip()).Length()};
}

void CheckAbort(const misc::qxAutoPointer<interact::qxUpdateHandlerInterface>& handler) {
    if (handler && handler->IsUserBreak()) throw qxmiscException(qxmiscException::UserBreak);
}

} // namespace cadcam
