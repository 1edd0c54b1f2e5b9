#pragma once
#include "toolpath/qxCNCMove.h"

namespace cadcam {

// Two moves of one class. What can't be weighted, such as the rapid flag, comes from the second.
struct qxMovePair {
    qxCNCMovePtr first, second;
};

// A new move of their class. Six-axis and marked moves throw; the former have a constructor for this.
qxCNCMovePtr InterpolateMoves(const qxMovePair&, double weight1, double weight2);
// At a/b of the way from the first to the second.
qxCNCMovePtr InterpolateMoveAt(double a, double b, const qxMovePair&);

} // namespace cadcam
