/*
 * Blends two moves of one class into a new move between them. InterpolateMoves learns the class of
 * both through a visitor and calls its weighted constructor; the five-axis one adds auxiliary data
 * to the plain blend, and the six-axis one goes through InterpolateSixAxis, which also keeps the
 * side at a right angle to the axis. Positions are weighted sums that nothing divides by the
 * total, so the two weights have to add up to 1.
 */
#include "toolpath/MoveInterpolation.h"

#include "toolpath/qxMoveVisitors.h"

#include <numbers>

namespace cadcam {
namespace {

using Point = qxCNCMove::Point;
constexpr double Pi = std::numbers::pi, Tolerance = qxTraits<double>::Eps;

qx5axMove WithAuxiliaryData(const qxCNCMove& move, double weight1, const qx5axMove& move1, double weight2,
                            const qx5axMove& move2) {
    // Blending needs auxiliary data at both ends. The id is kept if the moves share it; ids 3 and
    // 4 give blended data with id 0.
    if (!move1.HasAuxiliaryData() || !move2.HasAuxiliaryData())
        return qx5axMove(move, Point(), Point(0, 0, 1), 0, false);
    const std::uint64_t id = move1.GetAuxiliaryId();
    return qx5axMove(move, weight1 * move1.GetAuxiliaryPoint() + weight2 * move2.GetAuxiliaryPoint(),
                     weight1 * move1.GetAuxiliaryVector() + weight2 * move2.GetAuxiliaryVector(),
                     id == move2.GetAuxiliaryId() ? id : 0, true);
}

// How a six-axis tool is held: unit vectors at a right angle. No side stands for a free one.
struct Pose {
    Point axis, side;
};

// Leaves out the part of v along the normal, so v has to be at a right angle to unitNormal.
Point Turn(const Point& v, const Point& unitNormal, double angle) {
    return v * std::cos(angle) + Cross(unitNormal, v) * std::sin(angle);
}

// A tool that ends upside down turns over its first side. On the way it also turns about itself by what its
// side would miss at the end.
Pose TurnOver(const Pose& start, const Pose& end, double part) {
    const Point hinge = Cross(start.side, start.axis).GetNormalized();
    Point over = start.side.GetNormalized();
    if (over.z < 0) over *= -1;
    const bool endsOpposite = (start.side + end.side).Length2() <= Tolerance;
    // Either way the sine goes from -1 to 1, which takes the axis from start.axis to its opposite.
    // Halfway the axis is over, or -over when the sides are opposite.
    const double angle = endsOpposite ? (1.5 - part) * Pi : (part - 0.5) * Pi;
    const Point axis =
        (over * std::cos(angle) - start.axis.GetNormalized() * std::sin(angle)).GetNormalized();
    const Point side = Cross(axis, hinge).GetNormalized();
    if (end.side.IsZero()) return {axis, side};
    // Turning over alone brings the side to -start.side. What is missing is the signed angle from
    // there to end.side about the end axis.
    const Point reached = -1 * start.side;
    const double missing = std::atan2(Dot(end.axis, Cross(reached, end.side)), Dot(reached, end.side));
    return {axis, Turn(side, axis, part * missing)};
}

Point InterpolateSide(const Point& axis, const Pose& start, double weight1, const Pose& end, double weight2) {
    const double angle = Pi * weight2 / (weight1 + weight2);
    if ((start.side - end.side).Length2() <= Tolerance) return start.side;
    // Opposite sides would cancel out halfway, so the side makes half a turn about the axis
    // instead.
    if ((start.side + end.side).Length2() <= Tolerance) {
        const Point across = Cross(axis, start.side).GetNormalized();
        return across * std::sin(angle) + Cross(across, axis).GetNormalized() * std::cos(angle);
    }
    // Take axis z with side x going to axis x with side z. Halfway the blended axis and the
    // blended side would both point along x+z, with nothing left at a right angle. The two cross
    // products, -y and y, cancel and so reveal this case; the side then swings through across,
    // which is -y.
    const Point across = Cross(start.side, start.axis);
    if ((across + Cross(end.side, end.axis)).Length2() > Tolerance)
        return weight1 * start.side + weight2 * end.side;
    // Both axes and both sides lie in one plane, but the sides point to different sides of their axes.
    return Cross(axis, across) * std::cos(angle) + across * std::sin(angle);
}

Pose Interpolate(const Pose& start, double weight1, const Pose& end, double weight2) {
    // Opposite axes add up to zero halfway and leave no direction to normalize.
    if ((start.axis + end.axis).Length2() <= Tolerance)
        return TurnOver(start, end, weight2 / (weight1 + weight2));
    const Point axis = (weight1 * start.axis + weight2 * end.axis).GetNormalized();
    if (start.side.IsZero() || end.side.IsZero()) return {axis, Point()};
    const Point side = InterpolateSide(axis, start, weight1, end, weight2);
    // Takes away the part of the side that runs along the blended axis.
    return {axis, Cross(axis, Cross(side, axis)).GetNormalized()};
}

double InterpolateFeedrate(double weight1, const qxCNCMove& move1, double weight2, const qxCNCMove& move2) {
    // The six-axis result is rapid only if both moves are, so a mixed pair takes the feedrate of
    // the move that isn't rapid.
    if (move1.IsRapid() != move2.IsRapid()) return (move1.IsRapid() ? move2 : move1).GetFeedrate();
    return weight1 * move1.GetFeedrate() + weight2 * move2.GetFeedrate();
}

qx6axMove InterpolateSixAxis(double weight1, const qx6axMove& move1, double weight2, const qx6axMove& move2) {
    const Pose pose = Interpolate({move1.GetOrientation(), move1.GetSide()}, weight1,
                                  {move2.GetOrientation(), move2.GetSide()}, weight2);
    const qxCNCMove move(weight1 * move1.GetPosition() + weight2 * move2.GetPosition(), pose.axis,
                         InterpolateFeedrate(weight1, move1, weight2, move2),
                         move1.IsRapid() && move2.IsRapid(), move2.GetCollisionState(),
                         weight1 * move1.GetParameterization() + weight2 * move2.GetParameterization());
    return qx6axMove(WithAuxiliaryData(move, weight1, move1, weight2, move2), pose.side);
}

} // namespace

// The feedrate comes from the second move whatever the weights, unlike in InterpolateSixAxis,
// which blends it.
qxCNCMove::qxCNCMove(double weight1, const qxCNCMove& move1, double weight2, const qxCNCMove& move2)
    : qxCNCMove(weight1 * move1.GetPosition() + weight2 * move2.GetPosition(),
                (weight1 * move1.GetOrientation() + weight2 * move2.GetOrientation()).GetNormalized(),
                move2.mFeedrate, move2.mRapid, move2.mCollisionState,
                weight1 * move1.mParameterization + weight2 * move2.mParameterization) {}

qx5axMove::qx5axMove(double weight1, const qx5axMove& move1, double weight2, const qx5axMove& move2)
    : qx5axMove(
          WithAuxiliaryData(qxCNCMove(weight1, move1, weight2, move2), weight1, move1, weight2, move2)) {}

qx6axMove::qx6axMove(double weight1, const qx6axMove& move1, double weight2, const qx6axMove& move2)
    : qx6axMove(InterpolateSixAxis(weight1, move1, weight2, move2)) {}

qxCNCMovePtr InterpolateMoves(const qxMovePair& pair, double weight1, double weight2) {
    qxMoveTypeAndDataVisitor first, second;
    pair.first->AcceptVisitor(first);
    pair.second->AcceptVisitor(second);
    if (first.GetType() != second.GetType()) throw misc::qxException(0, "Mixed move type defined");
    const auto interpolate = [&]<class Move>(const Move& move1, const Move& move2) -> qxCNCMovePtr {
        return misc::MakeAuto<Move>(weight1, move1, weight2, move2);
    };
    switch (first.GetType()) {
    case qxMoveTypeVisitor::Plain:
        return interpolate(first.GetCNCMove(), second.GetCNCMove());
    case qxMoveTypeVisitor::ThreeAxis:
        return interpolate(first.Get3axMove(), second.Get3axMove());
    case qxMoveTypeVisitor::FiveAxis:
        return interpolate(first.Get5axMove(), second.Get5axMove());
    default:
        throw misc::qxException(0, "Undefined move type");
    }
}

// With a = 1 and b = 4 the weights are 0.75 and 0.25. b must not be 0.
qxCNCMovePtr InterpolateMoveAt(double a, double b, const qxMovePair& pair) {
    return InterpolateMoves(pair, 1 - a / b, a / b);
}

} // namespace cadcam
