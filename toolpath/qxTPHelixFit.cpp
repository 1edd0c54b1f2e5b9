#include "toolpath/qxTPHelixFit.h"

#include "toolpath/HelixVectors.h"
#include "toolpath/MoveInterpolation.h"
#include "toolpath/qxMoveVisitors.h"
#include "toolpath/qxMovesCompMethods.h"

#include <algorithm>
#include <numbers>

namespace cadcam {
namespace {

using Helix = qxTPHelixFit::Helix;
constexpr double Pi = std::numbers::pi;

[[noreturn]] void Throw(const char* function, const char* text) {
    throw misc::qxException(0, misc::qxstring("cadcam::qxTPHelixFit::") + function + ": " + text);
}
[[noreturn]] void ThrowNoMoves(const char* function) {
    Throw(function, "Invalid helix fit parameters, empty list of points is not allowed");
}

// The arc is the helix seen along its axis. It starts at the origin until the helix is made: it has to lie in
// its plane more exactly than points far out can.
qxTPHelixFit::HelixPtr MakeHelix(const qxTPoint3d<double>& start, const qxTPoint3d<double>& axis,
                                 double bulge, const qxTPoint3d<double>& end) {
    const qxTPoint3d<double> way = end - start;
    const double height = Dot(way, axis);
    const qxTPoint3d<double> across = way - height * axis;
    const geoDef::qxTArcCircle<double, geoDef::qxTAbstractCoordSystem3d<double>> arc(
        ToVector({}), ToVector(across), ToVector(axis), bulge);
    const auto helix = misc::MakeAuto<Helix>(arc, height / arc.GetBaseGeometry().GetSweepAngle());
    helix->GetCoordSystem()->Translate(ToVector(start));
    return helix;
}

// Compares moves with those that the helix would have in their place.
class qxHelixFitChecker {
public:
    explicit qxHelixFitChecker(const qxTPHelixFit& fit)
        : mHelix(*fit.GetHelix()), mFrame(mHelix), mEnds{fit.GetStartMove(), fit.GetMoves().back()},
          mDistanceTolerance(fit.GetDistanceTolerance()),
          mMinCosine(std::cos(fit.GetAngleToleranceDeg() * qxTraits<double>::DegToRad)) {}

    // Neighbours may both be on the helix and still cut a corner.
    bool IsMiddleOnHelix(const qxCNCMovePtr& neighbour, const qxCNCMovePtr& move) const {
        return IsOnHelix(*InterpolateMoves({neighbour, move}, 0.5, 0.5));
    }
    bool IsOnHelix(const qxCNCMove& move) const {
        const double sweep = mHelix.GetBaseGeometry3d().GetSweepAngle();
        const double angle = GetAngle(move.GetPosition()), part = sweep == 0 ? 0 : angle / sweep;
        const qxCNCMovePtr ideal = InterpolateMoves(mEnds, 1 - part, part);
        ideal->SetPosition(ToPoint(mHelix.GetPoint(angle)));
        return qxMovesCompMethods::ExactCompare(move, *ideal, mDistanceTolerance, mMinCosine);
    }

private:
    // Of several turns the height tells which one it is. On a single one it would only add its rounding.
    double GetAngle(const qxTPoint3d<double>& position) const {
        constexpr double leastRisePerTurn = 1e-8;
        // Less than half a turn, so that the start of a full circle stays its start.
        constexpr double middleOfTurn = Pi - 1e-6;
        const qxTPoint3d<double> offset = position - mFrame.origin;
        const double inTurn = std::atan2(Dot(offset, mFrame.j), Dot(offset, mFrame.i));
        const double rise = mHelix.GetBaseGeometry3d().GetRisePerRadian();
        const double middle = mHelix.GetBaseGeometry3d().GetSweepAngle() / 2;
        const bool hasTurns = std::abs(middle) > middleOfTurn && std::abs(rise) * 2 * Pi > leastRisePerTurn;
        const double estimate =
            hasTurns ? Dot(offset, mFrame.k) / rise : std::clamp(middle, -middleOfTurn, middleOfTurn);
        return inTurn + 2 * Pi * std::round((estimate - inTurn) / (2 * Pi));
    }

    const Helix& mHelix;
    qxHelixFrame mFrame;
    qxMovePair mEnds;
    double mDistanceTolerance, mMinCosine;
};

} // namespace

qxTPHelixFit::qxTPHelixFit(const qxCNCMovePtr& startMove, const qxTPoint3d<double>& axis, double bulge,
                           double distanceTolerance, double angleToleranceDeg, iterator first, iterator last)
    : qxTPHelixFit(startMove, HelixPtr(), distanceTolerance, angleToleranceDeg, first, last) {
    mHelix = MakeHelix(startMove->GetPosition(), axis, bulge, GetMoves().back()->GetPosition());
}

qxTPHelixFit::qxTPHelixFit(const qxCNCMovePtr& startMove, const HelixPtr& helix, double distanceTolerance,
                           double angleToleranceDeg, iterator first, iterator last)
    : mStartMove(cadcam::DeepCopy(*startMove)), mHelix(helix), mDistanceTolerance(distanceTolerance),
      mAngleToleranceDeg(angleToleranceDeg) {
    if (first == last) ThrowNoMoves("qxTPHelixFit");
    for (; first != last; ++first) qxTPSectionFit::AddMove(*first);
}

void qxTPHelixFit::AddMove(const qxCNCMovePtr& move) {
    InsertMove(GetMoves().empty() ? end() : std::prev(end()), move);
}

void qxTPHelixFit::AddMoveAtFront(const qxCNCMovePtr& move) {
    InsertMove(GetMoves().empty() ? end() : std::next(begin()), move);
}

auto qxTPHelixFit::InsertMove(iterator position, const qxCNCMovePtr& move) -> iterator {
    if (position == begin() || position == end()) // with fewer than two moves there is nothing between them
        Throw("InsertMove", "Moves can not be inserted before the first move of the helix");
    const qxHelixFitChecker checker(*this);
    if (!checker.IsOnHelix(*move) || !checker.IsMiddleOnHelix(*std::prev(position), move) ||
        !checker.IsMiddleOnHelix(*position, move))
        Throw("InsertMove", "Move insertion does not approximate anymore to the helix parameters");
    return Insert(position, move);
}

bool qxTPHelixFit::IsRunOnHelix(iterator first, iterator last) const {
    const qxHelixFitChecker checker(*this);
    for (iterator move = first; move != last; ++move)
        if (!checker.IsOnHelix(**move) ||
            (move != first && !checker.IsMiddleOnHelix(*std::prev(move), *move)))
            return false;
    return true;
}

const qxTPHelixFit::HelixPtr& qxTPHelixFit::GetHelix() const {
    if (GetMoves().empty()) ThrowNoMoves("GetHelix");
    return mHelix;
}

} // namespace cadcam
