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

const qxTPSection& GetSectionAt(const qxMovePosition& move) {
    return *move.GetChildIterator().GetChildIterator().GetChild();
}

std::uint32_t GetLinkKind(const qxMovePosition& move) {
    constexpr std::uint32_t notPartOfLink = 2640;
    const qxSectionInfo info = GetSectionInfo(move);
    if (!info.isLink) throw qxcadcamException(notPartOfLink);
    return info.linkType;
}

} // namespace cadcam
