#include "tools/qxSpecialTools.h"

namespace cadcam {

// Wire

qxWireTool::qxWireTool() : qxWireTool(0, 0, measures::qxMetric, false) {}

qxWireTool::qxWireTool(double diameter, double length, std::int32_t units, bool infinite)
    : qxConcreteTool(units), mDiameter(diameter), mLength(length), mInfinite(infinite) {}

// However its ends are drawn.
bool qxWireTool::operator==(const qxWireTool& other) const {
    return mDiameter == other.mDiameter && mLength == other.mLength && HasSameUnits(other);
}

void qxWireTool::Scale(std::int32_t, const double& factor) {
    mDiameter *= factor;
    mLength *= factor;
}

const qxHolder& qxWireTool::GetHolder() const {
    throw misc::qxException(0, "WireTool has no holder!");
}

const qxArbor& qxWireTool::GetArbor() const {
    throw misc::qxException(0, "WireTool has no arbor!");
}

qx3dBoundingBox<double> qxWireTool::GetBoundingBox(qxToolPartFlags parts) const {
    if (!(parts & qxCuttingPartFlag)) return {};
    const double radius = mDiameter / 2;
    return {{-radius, -radius, 0}, {radius, radius, mLength}};
}

} // namespace cadcam
