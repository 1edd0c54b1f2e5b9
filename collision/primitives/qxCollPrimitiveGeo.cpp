/*
 * Asks a primitive for its contact with a triangle, settles an exception of a moving check on a
 * clone, and returns entry and exit in ascending order.
 */
#include "collision/primitives/qxCollPrimitiveGeo.h"

#include "collision/primitives/BetwPointsExcHandling.h"
#include "collision/primitives/RethrowSolverError.h"

#include <utility>

namespace cc {

qxCheckRes qxCollPrimitiveGeo::TestTriangle(const collTri& triangle) try {
    qxCheckRes result = CheckTriangle(triangle);
    if (result.HasException()) {
        // A standing primitive has no move to settle the exception over.
        if (!IsMoving()) result.exception->Raise();
        result = BetwPointsExcHandling(triangle).Settle(*Clone());
    }
    if (result.entry > result.exit) std::swap(result.entry, result.exit);
    return result;
} catch (...) {
    RethrowSolverError();
}

} // namespace cc
