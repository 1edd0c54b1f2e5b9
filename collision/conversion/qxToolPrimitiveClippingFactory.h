#pragma once
#include "collision/conversion/qxCollToolInfo.h"

namespace cc {

// Keeps what lies between two heights, and moves it up.
class qxToolPrimitiveClippingFactory {
public:
    // Throws for meshes. Lenses stay whole wherever they are.
    static void Append(qxPrimitiveVector& target, const qxCollPrimitiveGeo&, double low, double high,
                       double shift);
    static void ClipPart(qxCollToolPart&, double low, double high, double shift);
};

} // namespace cc
