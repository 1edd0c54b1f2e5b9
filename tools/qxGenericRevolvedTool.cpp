/*
 * Keeps a revolved tool as a list of parts beside the holder and arbor that its base class knows.
 * The constructors that take a holder and an arbor append copies of both to the list, because the
 * bounding box is read from the list alone. Scaling has to reach the base and the list alike.
 */
#include "tools/qxGenericRevolvedTool.h"

namespace cadcam {

namespace {

using Parts = qxGenericRevolvedTool::Parts;

// Copies as the declared type of the argument, so pass the exact type of the part.
template<class Part> misc::qxAutoPointer<qxToolPartDefinition<double>> Copy(const Part& part) {
    return misc::MakeAuto<Part>(part);
}

Parts WithArborAndHolder(Parts parts, const qxHolder& holder, const qxArbor& arbor) {
    parts.push_back(Copy(arbor));
    parts.push_back(Copy(holder));
    return parts;
}

} // namespace

qxGenericRevolvedTool::qxGenericRevolvedTool()
    : qxConcreteTool(qxHolder(measures::qxMetric), CreateArborDefinition(1, 0.5, measures::qxMetric),
                     measures::qxMetric) {}

// The list is taken as it is: the holder and arbor made for the base are not added to it.
qxGenericRevolvedTool::qxGenericRevolvedTool(const Parts& parts, std::int32_t units)
    : qxConcreteTool(qxHolder(units), qxArbor(units), units), mParts(parts) {}

qxGenericRevolvedTool::qxGenericRevolvedTool(const qxHolder& holder, const qxArbor& arbor, const Parts& parts,
                                             std::int32_t units)
    : qxConcreteTool(holder, arbor, units), mParts(WithArborAndHolder(parts, holder, arbor)) {}

// The list ends up in the order cutting, non-cutting, arbor, holder.
qxGenericRevolvedTool::qxGenericRevolvedTool(const qxHolder& holder, const qxArbor& arbor,
                                             const qxNonCuttingPartDefinition<double>& nonCuttingPart,
                                             const qxCuttingPartDefinition<double>& cuttingPart,
                                             std::int32_t units)
    : qxGenericRevolvedTool(holder, arbor, Parts{Copy(cuttingPart), Copy(nonCuttingPart)}, units) {}

bool qxGenericRevolvedTool::operator==(const qxGenericRevolvedTool& other) const {
    return this == &other || (IsEqual(other) && mParts == other.mParts && mText == other.mText);
}

void qxGenericRevolvedTool::Scale(std::int32_t units, const double& factor) {
    qxRevolvedTool::Scale(units, factor);
    // The parts get the new units and only learn whether the factor is 1, not its value.
    mParts.SetPartsUnits(units, factor == 1.0);
}

qx3dBoundingBox<double> qxGenericRevolvedTool::GetBoundingBox(qxToolPartFlags parts) const {
    return mParts.GetPartsBox(parts);
}

} // namespace cadcam
