/*
 * Finds out by a visit whether a fit is a helix or a polyline, and keeps a copy of it on request.
 * The kind is that of the last fit visited, while a copy stays until another of its own kind
 * replaces it.
 */
#include "toolpath/qxSectionFitInfoGetter.h"

namespace cadcam {
namespace {

template<class Fit> misc::qxAutoPointer<Fit> CopyOf(const Fit& fit) {
    auto copy = misc::MakeAuto<Fit>(fit);
    copy->DeepCopy(fit);
    return copy;
}

template<class Fit>
const misc::qxAutoPointer<Fit>& Checked(const misc::qxAutoPointer<Fit>& fit, bool madeCopies,
                                        const char* message) {
    if (fit) return fit;
    // Without copying, a missing fit is reported as a null pointer. With it, the message tells
    // that no fit of this kind has been visited.
    if (!madeCopies) misc::ThrowNullPointer();
    throw misc::qxException(0, message);
}

} // namespace

void qxSectionFitInfoGetter::Visit(const qxTPHelixFit& fit) {
    mKind = HelixFit;
    if (mMakeCopies) mHelix = CopyOf(fit);
}

void qxSectionFitInfoGetter::Visit(const qxTPPolyLineFit& fit) {
    mKind = PolyLineFit;
    if (mMakeCopies) mPolyLine = CopyOf(fit);
}

const misc::qxAutoPointer<qxTPHelixFit>& qxSectionFitInfoGetter::GetHelix() const {
    return Checked(mHelix, mMakeCopies,
                   "cadcam::qxTPSection::qxSectionFitInfoGetter::GetHelix: Helix is not initialized!");
}

const misc::qxAutoPointer<qxTPPolyLineFit>& qxSectionFitInfoGetter::GetPolyline() const {
    return Checked(mPolyLine, mMakeCopies,
                   "cadcam::qxTPSection::qxSectionFitInfoGetter::GetPolyline: Polyline is not initialized!");
}

qxSectionFitInfoGetter::Kind GetKindOfFit(const qxTPSectionFit& fit) {
    // Only the kind is wanted, so the fit isn't copied.
    qxSectionFitInfoGetter getter(false);
    fit.AcceptVisitor(getter);
    // The kind is still None when the fit led to neither of the overloads above, so the one for
    // the base type is called.
    if (getter.GetKind() == qxSectionFitInfoGetter::None) getter.Visit(fit); // which throws
    return getter.GetKind();
}

} // namespace cadcam
