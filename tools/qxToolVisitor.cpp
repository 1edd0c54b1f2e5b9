/*
 * Gives the two visitors their fallback behaviour: each Visit defined here passes the tool on to
 * Default, and Default throws qxcadcamException 2020. A derived visitor therefore overrides just
 * the classes it handles or, as qxToolPartChecker does, Default itself to catch the rest.
 */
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
// The list macro makes one Visit per listed tool class; qxTool gets its own line after it.
QX_FOR_EACH_TOOL(QX_TOOL)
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
