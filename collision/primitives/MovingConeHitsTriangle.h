#pragma once
#include "collision/primitives/MoveSteps.h"
#include "collision/primitives/SolverShape.h"
#include "collision/primitives/qxCollSolids.h"

namespace cc {

// The contact along a step of the cone's move without the solver's own search for it: for the steps where
// that gives no usable interval. Records a failure when the triangle is only grazed.
qxCheckRes MovingConeHitsTriangle(const qxCollCone&, const SolverShape&, const MoveStep&, const collTri&);

} // namespace cc
