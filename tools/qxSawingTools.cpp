/*
 * Describes sawing tools by a holder, an arbor and a blade. The base class validates the holder
 * and the blade thickness and takes care of both when units change; the chain saw adds the other
 * blade dimensions and checks them after the base has been built. The generic tool knows the
 * thickness alone and therefore can't give a bounding box.
 */
#include "tools/qxSawingTools.h"

#include "tools/MillParameters.h"
#include "tools/qxSolidDefinitionVisitors.h"
#include "tools/qxToolPartsContainer.h"

namespace cadcam {

namespace {

// Meshes and other solids are taken as they are.
void ValidateHolder(const qxHolder& holder) {
    if (GetSolidKind(*holder.GetSolidDefinition()) == qxSolidKind::Revolved)
        ValidateHolderPartProfile(holder);
}

} // namespace

// The arbor is created from nothing but the holder's units, not from the units passed for the
// tool.
qxSawingTool::qxSawingTool(const qxHolder& holder, double bladeThickness, std::int32_t units)
    : qxTool(units), mHolder(holder), mArbor(holder.GetUnits()), mBladeThickness(bladeThickness) {
    RunChecks(2300, [&] {
        ValidateHolder(holder);
        RequireLength(bladeThickness, 2302);
    });
}

void qxSawingTool::Scale(std::int32_t units, const double& factor) {
    mHolder.SetUnits(units, factor == 1.0);
    mArbor.SetUnits(units, factor == 1.0);
    mBladeThickness *= factor;
}

void qxSawingTool::ReplaceHolder(const qxHolder& holder) {
    // Validation comes before the assignments, so an exception leaves the old holder and arbor.
    // The arbor is then created anew, in the units of the new holder.
    RunChecks(2300, [&] { ValidateHolder(holder); });
    mHolder = holder;
    mArbor = qxArbor(holder.GetUnits());
}

bool qxSawingTool::IsEqual(const qxSawingTool& other) const {
    return HasSameUnits(other) && mHolder == other.mHolder && mArbor == other.mArbor &&
           AreClose(mBladeThickness, other.mBladeThickness);
}

// The default blade is 5 thick in metric units, with an empty holder.
qxGenericSawingTool::qxGenericSawingTool()
    : qxGenericSawingTool(CreateEmptyHolder(), 5, measures::qxMetric) {}

qxGenericSawingTool::qxGenericSawingTool(const qxHolder& holder, double bladeThickness, std::int32_t units)
    : qxConcreteTool(holder, bladeThickness, units) {}

bool qxGenericSawingTool::operator==(const qxGenericSawingTool& other) const {
    return IsEqual(other);
}

// Nothing tells the length and width of its blade.
qx3dBoundingBox<double> qxGenericSawingTool::GetBoundingBox(qxToolPartFlags) const {
    throw qxcadcamException(2685);
}

qxChainSawTool::qxChainSawTool()
    : qxChainSawTool(CreateDefaultHolder(6), 20, 0, 1, 100, 5, 500, 300, 80, measures::qxMetric) {}

qxChainSawTool::qxChainSawTool(const qxHolder& holder, double cornerRadius, std::int32_t option1,
                               std::int32_t option2, double bladeWidth, double bladeThickness,
                               double bladeLength, double straightBladeLength, double bladeUpperWidth,
                               std::int32_t units)
    : qxConcreteTool(holder, bladeThickness, units), mCornerRadius(cornerRadius), mOption1(option1),
      mOption2(option2), mBladeWidth(bladeWidth), mBladeLength(bladeLength),
      mStraightBladeLength(straightBladeLength), mBladeUpperWidth(bladeUpperWidth) {
    RequireLength(cornerRadius, 2163);
    RequireLength(bladeWidth, 2303);
    RequireLength(bladeLength, 2304);
    RequireLength(straightBladeLength, 2305);
    // The straight part may not be longer than the blade, but this applies just when option2 is 0.
    // With a blade of 500, a straight length of 300 passes either way, while 600 passes only with
    // a nonzero option2.
    Require(option2 != 0 || straightBladeLength - GeometricTolerance <= bladeLength, 2306);
    RequireLength(bladeUpperWidth, 2307);
}

// The two options are whole numbers and compared exactly; the lengths may differ within the
// tolerance of AreClose.
bool qxChainSawTool::operator==(const qxChainSawTool& other) const {
    return IsEqual(other) && AreClose(mCornerRadius, other.mCornerRadius) && mOption1 == other.mOption1 &&
           mOption2 == other.mOption2 && AreClose(mBladeWidth, other.mBladeWidth) &&
           AreClose(mBladeLength, other.mBladeLength) &&
           AreClose(mStraightBladeLength, other.mStraightBladeLength) &&
           AreClose(mBladeUpperWidth, other.mBladeUpperWidth);
}

void qxChainSawTool::Scale(std::int32_t units, const double& factor) {
    qxSawingTool::Scale(units, factor);
    // The blade thickness is missing from this list because the base class has scaled it already;
    // listing it would apply the factor twice. The options aren't lengths and keep their values.
    for (double* length :
         {&mCornerRadius, &mBladeWidth, &mBladeLength, &mStraightBladeLength, &mBladeUpperWidth})
        *length *= factor;
}

qx3dBoundingBox<double> qxChainSawTool::GetBoundingBox(qxToolPartFlags parts) const {
    const double width = mBladeWidth / 2, thickness = GetBladeThickness() / 2;
    qx3dBoundingBox<double> stack, box;
    // The blade is centred on the axis and starts at zero: a width of 100, a thickness of 5 and a
    // length of 500 give (-50, -2.5, 0) to (50, 2.5, 500). It has to be stacked before the holder,
    // which sits above it.
    AddStackedPart(stack, box, parts, {{-width, -thickness, 0}, {width, thickness, mBladeLength}},
                   qxCuttingPartFlag);
    AddStackedPart(stack, box, parts, GetHolder().GetSolidDefinition()->GetBoundingBox(), qxHolderFlag);
    return box;
}

} // namespace cadcam
