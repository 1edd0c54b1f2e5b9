#include "tools/qxToolVisitor.h"

#include "tools/qxEachTool.h"

namespace cadcam {

namespace {

[[noreturn]] void ThrowUnhandledTool() {
    throw qxcadcamException(2020);
}

} // namespace

#define QX_TOOL(CLASS)                                                                                       \
    void qxToolVisitor::Visit(const CLASS& tool) {                                                           \
        Default(tool);                                                                                       \
    }
QX_TOOL(qxContourTurningTool)
QX_TOOL(qxRavlinTool)
QX_TOOL(qxOpticDiamondTool)
QX_TOOL(qxGenericTool)
QX_TOOL(qxDiamondTurningTool)
QX_TOOL(qxGrooveTurningTool)
QX_TOOL(qxHexagonalTurningTool)
QX_TOOL(qxOctagonalTurningTool)
QX_TOOL(qxRoundTurningTool)
QX_TOOL(qxPentagonalTurningTool)
QX_TOOL(qxSquareTurningTool)
QX_TOOL(qxParallelogramTurningTool)
QX_TOOL(qxTriangleTurningTool)
QX_TOOL(qxChainSawTool)
QX_TOOL(qxGenericSawingTool)
QX_TOOL(qxWireTool)
QX_TOOL(qxGenericExtrudedTool)
QX_TOOL(qxGenericRevolvedTool)
QX_TOOL(qxConvexTipMill)
QX_TOOL(qxBarrelTaperMill)
QX_TOOL(qxBarrelTangentMill)
QX_TOOL(qxBarrelLensMill)
QX_TOOL(qxBarrelDProfMill)
QX_TOOL(qxBarrelBarrSecMill)
QX_TOOL(qxBarrelAdvancedMill)
QX_TOOL(qxBarrelMill)
QX_TOOL(qxTapRH)
QX_TOOL(qxTapLH)
QX_TOOL(qxTaperMill)
QX_TOOL(qxSpotDrill)
QX_TOOL(qxSpherMill)
QX_TOOL(qxSlotMill)
QX_TOOL(qxReamer)
QX_TOOL(qxRadMill)
QX_TOOL(qxLolMill)
QX_TOOL(qxFaceMill)
QX_TOOL(qxEndMill)
QX_TOOL(qxDrill)
QX_TOOL(qxDoveMill)
QX_TOOL(qxCtrDrill)
QX_TOOL(qxCSink)
QX_TOOL(qxCntrBore)
QX_TOOL(qxChamferMill)
QX_TOOL(qxBullMill)
QX_TOOL(qxBoreBar)
QX_TOOL(qxTool)
#undef QX_TOOL

void qxToolVisitor::Default(const qxTool&) {
    ThrowUnhandledTool();
}

#define QX_BRANCH(CLASS)                                                                                     \
    void qxToolBranchVisitor::Visit(const CLASS& tool) {                                                     \
        Default(tool);                                                                                       \
    }
QX_BRANCH(qxRavlinTool)
QX_BRANCH(qxOpticDiamondTool)
QX_BRANCH(qxGenericTool)
QX_BRANCH(qxSawingTool)
QX_BRANCH(qxWireTool)
QX_BRANCH(qxExtrudedTool)
QX_BRANCH(qxRevolvedTool)
QX_BRANCH(qxTool)
#undef QX_BRANCH

void qxToolBranchVisitor::Default(const qxTool&) {
    ThrowUnhandledTool();
}

} // namespace cadcam
