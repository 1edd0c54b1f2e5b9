/*
 * Reads the geometry of a fitted helix by sending a visitor into the fit from the constructor. The
 * fit calls back the overload for its own type, and the helix overload fills the object under
 * construction through mTarget. If the visit throws, no object comes into being.
 */
#include "toolpath/qxHelixFitInfoGetter.h"

#include "geometry/core/qxVectorAngles.h"
#include "toolpath/HelixVectors.h"
#include "toolpath/qxTPHelixFit.h"

#include <numbers>

namespace cadcam {

class qxHelixFitInfoGetter::HelixFitInfoGetter : public qxTPSFitVisitor {
public:
    explicit HelixFitInfoGetter(qxHelixFitInfoGetter& target) : mTarget(target) {}
    using qxTPSFitVisitor::Visit;
    void Visit(const qxTPHelixFit&) override;
    void Visit(const qxTPPolyLineFit&) override {
        constexpr std::uint32_t unexpectedSectionType = 2247;
        throw qxcadcamException(unexpectedSectionType);
    }

private:
    qxHelixFitInfoGetter& mTarget;
};

void qxHelixFitInfoGetter::HelixFitInfoGetter::Visit(const qxTPHelixFit& fit) {
    const qxTPHelixFit::Helix& helix = *fit.GetHelix();
    const auto& base = helix.GetBaseGeometry3d();
    const qxHelixFrame frame(helix);
    // With i = (1, 0, 0), j = (0, 1, 0) and k = (0, 0, -1) the angle is pi, so the frame is
    // left-handed and the axis becomes (0, 0, 1).
    const bool isRightHanded = GetAngleByAcos(frame.k, Cross(frame.i, frame.j)) < std::numbers::pi / 2;

    mTarget.mSweepAngle = base.GetSweepAngle();
    mTarget.mHeight = base.GetRisePerRadian() * base.GetSweepAngle();
    mTarget.mAxis = isRightHanded ? frame.k : frame.k * -1;
    mTarget.mStartPoint = ToPoint(helix.GetPoint(0));
    mTarget.mEndPoint = ToPoint(helix.GetPoint(base.GetSweepAngle()));
    // The fit must hold at least one move for front and back.
    mTarget.mStartOrientation = fit.GetMoves().front()->GetOrientation();
    mTarget.mEndOrientation = fit.GetMoves().back()->GetOrientation();
    // Projects the start point onto the axis, so both must be set by now. With origin (0, 0, 0)
    // and axis (0, 0, 1), a start of (5, 0, 3) gives the centre (0, 0, 3).
    mTarget.mCenter = frame.origin + Dot(mTarget.mStartPoint - frame.origin, mTarget.mAxis) * mTarget.mAxis;
}

qxHelixFitInfoGetter::qxHelixFitInfoGetter(const qxTPSectionFit& fit) {
    HelixFitInfoGetter getter(*this);
    fit.AcceptVisitor(getter);
}

} // namespace cadcam
