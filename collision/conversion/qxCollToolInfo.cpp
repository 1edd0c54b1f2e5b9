/*
 * Passes a frame or a movement on to each of a part's lists, and lowers the three offsets of every
 * active part by one common distance.
 */
#include "collision/conversion/qxCollToolInfo.h"

namespace cc {

void qxCollToolPart::SetPosition(const qxCollFrame& frame) {
    for (auto& list : lists) list.SetPosition(frame);
}

void qxCollToolPart::SetMovement(const qxCollFramePair& movement) {
    for (auto& list : lists) list.SetMovement(movement);
}

void qxCollToolInfo::SubtractFromOffsets(double distance) {
    for (auto& part : parts) {
        if (!part.isActive) continue;
        part.offsets.bottom -= distance;
        part.offsets.top -= distance;
        part.offsets.axial -= distance;
    }
}

} // namespace cc
