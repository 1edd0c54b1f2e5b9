/*
 * Compares two moves, either by the equality of their own kind or by tolerances for position and
 * direction. Moves of different kinds are never equal, but a marked five-axis move counts as a
 * five-axis one.
 */
#include "toolpath/qxMovesCompMethods.h"

#include "geometry/core/qxVectorAngles.h"
#include "toolpath/qxMoveVisitors.h"

namespace cadcam::qxMovesCompMethods {
namespace {

using Type = qxMoveTypeVisitor::Type;

Type GetKind(const qxCNCMove& move) {
    const Type type = GetTypeOfMove(move);
    return type == Type::MarkedFiveAxis ? Type::FiveAxis : type;
}

template<class Move> const Move& As(const qxCNCMove& move) {
    return static_cast<const Move&>(move);
}

} // namespace

bool Compare(const qxCNCMove& a, const qxCNCMove& b) {
    const Type kind = GetKind(a);
    if (kind != GetKind(b)) return false;
    // The static casts rest on the kinds found above, since a cast to a type that the move doesn't
    // have would be undefined behaviour.
    if (kind == Type::SixAxis) return As<qx6axMove>(a) == As<qx6axMove>(b);
    if (kind == Type::FiveAxis) return As<qx5axMove>(a) == As<qx5axMove>(b);
    return a == b;
}

bool ExactCompare(const qxCNCMove& a, const qxCNCMove& b, double positionTolerance, double minCosine) {
    const Type kind = GetKind(a);
    if (kind != GetKind(b)) return false;
    // The comparison of positions is strict: a distance equal to the tolerance is a difference,
    // and with a tolerance of 0 not even a move and itself are the same.
    const bool haveSamePose =
        SquaredDistance(a.GetPosition(), b.GetPosition()) < positionTolerance * positionTolerance &&
        IsSameDirectionCos(a.GetOrientation(), b.GetOrientation(), minCosine);
    if (kind != Type::SixAxis) return haveSamePose;
    // Sides that can't be compared are reported wherever the moves are.
    return IsSameDirectionCos(As<qx6axMove>(a).GetSide(), As<qx6axMove>(b).GetSide(), minCosine) &&
           haveSamePose;
}

} // namespace cadcam::qxMovesCompMethods
