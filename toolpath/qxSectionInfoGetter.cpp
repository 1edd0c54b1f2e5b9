/*
 * Walks the pass, slice and section levels of a toolpath and tells links from contours by sending
 * a visitor through AcceptVisitor. The lists hold plain pointers to the sections inside the
 * toolpath, in path order; they own nothing and go stale once those sections are destroyed.
 */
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

qxSectionList ListPassSections(const qxTPPass& pass) {
    qxSectionList sections;
    for (const auto& slice : pass.GetChildren())
        for (const auto& section : slice->GetChildren()) sections.push_back(&*section);
    return sections;
}

qxSectionList ListSections(const qxToolPath& toolPath) {
    qxSectionList sections;
    for (const auto& pass : toolPath.GetChildren()) {
        const qxSectionList ofPass = ListPassSections(*pass);
        sections.insert(sections.end(), ofPass.begin(), ofPass.end());
    }
    return sections;
}

const qxTPSection& GetSectionAt(const qxMovePosition& move) {
    return *move.GetChildIterator().GetChildIterator().GetChild();
}

std::uint32_t GetLinkKind(const qxMovePosition& move) {
    constexpr std::uint32_t notPartOfLink = 2640;
    const qxSectionInfo info = GetSectionInfo(move);
    // A contour also carries a link type, the filler 0 set by the visitor, so the kind has to be
    // checked before the type means something.
    if (!info.isLink) throw qxcadcamException(notPartOfLink);
    return info.linkType;
}

} // namespace cadcam
