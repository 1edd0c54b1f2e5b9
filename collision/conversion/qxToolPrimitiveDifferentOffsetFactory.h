#pragma once
#include "collision/primitives/qxPrimitiveVector.h"

namespace cc {

// Makes copies of primitives that are wider, or longer at their lower end.
class qxToolPrimitiveDifferentOffsetFactory {
public:
    // One of the offsets has to be 0. Advanced barrels stay as they are; hollow and truncated primitives,
    // barrels and meshes throw.
    static void Append(qxPrimitiveVector& target, const qxCollPrimitiveGeo&, double radialOffset,
                       double axialOffset);
};

} // namespace cc
