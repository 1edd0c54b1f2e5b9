/*
 * Copies a toolpath level by level: a container copies its children through CopyChildren, and the
 * overloads of CopyOf choose how a child is made. Sections and fits are known by their base class
 * alone, so visitors find the actual type and leave the copy in a member. At the bottom the moves
 * are cloned together with their markers. The toolpath adds its own markers and reports at the
 * end.
 */
#include "toolpath/qxMoveVisitors.h"
#include "toolpath/qxTPHelixFit.h"

// Copies of toolpaths that share nothing with their source. Everything is copied before the target changes.
namespace cadcam {
namespace {

class FitCopier : public qxTPSFitVisitor {
public:
    using qxTPSFitVisitor::Visit;
    void Visit(const qxTPHelixFit& fit) override { Copy(fit); }
    void Visit(const qxTPPolyLineFit& fit) override { Copy(fit); }

    misc::qxAutoPointer<qxTPSectionFit> copy;

private:
    template<class Fit> void Copy(const Fit& fit) {
        const auto fresh = misc::MakeAuto<Fit>(fit);
        fresh->DeepCopy(fit);
        copy = fresh;
    }
};

class SectionCopier : public qxTPSVisitor {
public:
    using qxTPSVisitor::Visit;
    // Fill handles the link as a plain section, so the link type goes in here, while the default
    // attributes are replaced by CopyAttributes in qxTPSection::DeepCopy.
    void Visit(const qxTPLink& link) override {
        Fill(misc::MakeAuto<qxTPLink>(qxTPAttributes(), link.GetLinkType()), link);
    }
    void Visit(const qxTPContour& contour) override { Fill(misc::MakeAuto<qxTPContour>(), contour); }

    misc::qxAutoPointer<qxTPSection> copy;

private:
    void Fill(const misc::qxAutoPointer<qxTPSection>& fresh, const qxTPSection& source) {
        fresh->DeepCopy(source);
        copy = fresh;
    }
};

template<class Copier, class Child> misc::qxAutoPointer<Child> CopyWith(const Child& child) {
    Copier copier;
    child.AcceptVisitor(copier);
    return copier.copy;
}
misc::qxAutoPointer<qxTPSectionFit> CopyOf(const qxTPSectionFit& fit) {
    return CopyWith<FitCopier>(fit);
}
misc::qxAutoPointer<qxTPSection> CopyOf(const qxTPSection& section) {
    return CopyWith<SectionCopier>(section);
}
// The two overloads above win over this template when a child is given by its base class
// qxTPSectionFit or qxTPSection.
template<class Container> misc::qxAutoPointer<Container> CopyOf(const Container& container) {
    auto copy = misc::MakeAuto<Container>();
    copy->DeepCopy(container);
    return copy;
}

template<class Child> auto CopyChildren(const qxMovesAccessor<Child>& source) {
    typename qxMovesAccessor<Child>::Children copies;
    for (const auto& child : source.GetChildren()) copies.push_back(CopyOf(*child));
    return copies;
}

} // namespace

qxCNCMovePtr DeepCopyWithMarkers(const qxCNCMove& move) {
    const qxCNCMovePtr copy = DeepCopy(move);
    if (GetTypeOfMove(move) != qxMoveTypeVisitor::MarkedFiveAxis) return copy;
    const auto& marked = static_cast<const qx5axMarkedMove&>(*copy);
    if (!marked.GetMarkers()) return copy;
    // The copy's list of markers is cloned and a second marked move is built around the clone, so
    // that the result has a list of its own.
    return misc::MakeAuto<qx5axMarkedMove>(
        marked, misc::MakeAuto<qxGenericMarkers>(CloneMarkers(*marked.GetMarkers())));
}

// Works for a fit copied onto itself too, as the old moves stay in place until the swap.
void qxTPSectionFit::DeepCopy(const qxTPSectionFit& source) {
    qxCNCMoveList copies;
    for (const qxCNCMovePtr& move : source.mMoves) copies.push_back(DeepCopyWithMarkers(*move));
    mMoves.swap(copies);
}

void qxTPHelixFit::DeepCopy(const qxTPHelixFit& source) {
    // Without cadcam:: the member DeepCopy would hide the free function for moves.
    const qxCNCMovePtr startMove = cadcam::DeepCopy(*source.mStartMove);
    const auto helix =
        misc::MakeAuto<Helix>(source.mHelix->GetBaseGeometry3d(), *source.mHelix->GetCoordSystem());
    // Start move and helix are made before this call replaces the moves. If making them fails, the
    // fit still is as it was.
    qxTPSectionFit::DeepCopy(source);
    mStartMove = startMove;
    mHelix = helix;
    mDistanceTolerance = source.mDistanceTolerance;
    mAngleToleranceDeg = source.mAngleToleranceDeg;
}

void qxTPSection::DeepCopy(const qxTPSection& source) {
    if (this == &source) return;
    Children fits = CopyChildren(source);
    Clear();
    CopyAttributes(source);
    GetChildren().swap(fits);
}

void qxTPSlice::DeepCopy(const qxTPSlice& source) {
    if (this != &source) GetChildren() = CopyChildren(source);
}

void qxTPPass::DeepCopy(const qxTPPass& source) {
    if (this != &source) GetChildren() = CopyChildren(source);
}

void qxToolPath::DeepCopy(const qxToolPath& source) {
    if (this == &source) return;
    qxToolPath copy(GetUnits());
    copy.GetChildren() = CopyChildren(source);
    if (!source.mMarkers.empty()) {
        iterator position = copy.begin();
        // Both toolpaths are walked in step, which relies on the copy having the same moves in the
        // same order. The position advances for unmarked moves as well: markers of the third move
        // are set after two steps.
        for (const qxCNCMovePtr& move : source) {
            if (source.HasMarkers(move)) copy.SetMarkers(position, CloneMarkers(source.GetMarkers(move)));
            ++position;
        }
    }
    copy.mReports.CopyMoveReports(source.mReports, true);
    *this = copy;
}

} // namespace cadcam
