#pragma once
#include "toolpath/qxTPHelixFit.h"

namespace cadcam {

// Tells which kind of fit it visits, and copies the fit when asked to.
class qxSectionFitInfoGetter : public qxTPSFitVisitor {
public:
    enum Kind : std::uint32_t { None, PolyLineFit, HelixFit };

    explicit qxSectionFitInfoGetter(bool makeCopies) : mMakeCopies(makeCopies) {}
    void Visit(const qxTPHelixFit&) override;
    void Visit(const qxTPPolyLineFit&) override;
    using qxTPSFitVisitor::Visit;

    Kind GetKind() const { return mKind; }
    // The copies share nothing with the visited fit. These throw when there is none.
    const misc::qxAutoPointer<qxTPHelixFit>& GetHelix() const;
    const misc::qxAutoPointer<qxTPPolyLineFit>& GetPolyline() const;

private:
    bool mMakeCopies;
    Kind mKind = None;
    misc::qxAutoPointer<qxTPPolyLineFit> mPolyLine;
    misc::qxAutoPointer<qxTPHelixFit> mHelix;
};
qxSectionFitInfoGetter::Kind GetKindOfFit(const qxTPSectionFit&);
inline bool IsPolylineFit(const qxTPSectionFit& fit) {
    return GetKindOfFit(fit) == qxSectionFitInfoGetter::PolyLineFit;
}

} // namespace cadcam
