#include "collision/primitives/qxCollPrimitiveGeo.h"

#include "collision/primitives/RethrowSolverError.h"

#include <utility>

namespace cc {

qxCheckRes qxCollPrimitiveGeo::TestTriangle(const collTri& triangle) {
    qxCheckRes result;
    try {
        result = CheckTriangle(triangle);
    } catch (...) {
        RethrowSolverError();
    }
    if (result.entry > result.exit) std::swap(result.entry, result.exit);
    if (result.HasException()) result.exception->Raise();
    return result;
}

} // namespace cc
