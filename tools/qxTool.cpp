/*
 * Measures tools along z and stacks the boxes of their parts.
 */
#include "tools/qxTool.h"

namespace cadcam {

double qxTool::GetPartsHeight(qxToolPartFlags parts) const {
    const qx3dBoundingBox<double> box = GetBoundingBox(parts);
    return box.IsInitialized() ? box.max.z - box.min.z : 0.0;
}

void qxTool::AddStackedPart(qx3dBoundingBox<double>& stack, qx3dBoundingBox<double>& result,
                            qxToolPartFlags requested, const qx3dBoundingBox<double>& part,
                            qxToolPartFlags partFlag) {
    // Needs flags that grow in stacking order. Parts above the highest requested one are skipped,
    // while lower ones still lift the stack: on a body 4 high, an arbor from 0 to 10 lands at 4 to
    // 14.
    if (requested < partFlag || !part.IsInitialized()) return;
    qx3dBoundingBox<double> placed = part;
    if (stack.IsInitialized()) {
        placed.min.z += stack.max.z;
        placed.max.z += stack.max.z;
    }
    stack.Add(placed);
    if (requested & partFlag) result.Add(placed);
}

} // namespace cadcam
