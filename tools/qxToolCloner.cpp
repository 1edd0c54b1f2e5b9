/*
 * Copies a tool as its own concrete class, which the cloner learns when the tool accepts it.
 */
#include "tools/qxToolCloner.h"

#include "tools/qxEachTool.h"

namespace cadcam {

namespace {

class qxToolCloner : public qxEachTool<qxToolCloner> {
public:
    template<class Tool> void Handle(const Tool& tool) { mClone = misc::MakeAuto<Tool>(tool); }
    using qxEachTool::Visit;
    // Known only as qxTool, a tool has no class to be built from, so there is an exception instead
    // of an empty clone.
    void Visit(const qxTool&) override { throw qxcadcamException(2339); }
    const misc::qxAutoPointer<qxTool>& GetClone() const { return mClone; }

private:
    misc::qxAutoPointer<qxTool> mClone;
};

} // namespace

misc::qxAutoPointer<qxTool> CloneTool(const qxTool& tool) {
    qxToolCloner cloner;
    tool.Accept(cloner);
    return cloner.GetClone();
}

} // namespace cadcam
