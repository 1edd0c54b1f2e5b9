#include "toolpath/qxSectionInfoGetter.h"

namespace cadcam {
namespace {

class qxSectionInfoGetter : public qxTPSVisitor {
public:
    using qxTPSVisitor::Visit;
    void Visit(const qxTPLink& link) override { info = {true, link.GetLinkType()}; }
    void Visit(const qxTPContour&) override { info = {false, 0}; }

    qxSectionInfo info{};
};

} // namespace

qxSectionInfo GetSectionInfo(const qxTPSection& section) {
    qxSectionInfoGetter visitor;
    section.AcceptVisitor(visitor);
    return visitor.info;
}

} // namespace cadcam
