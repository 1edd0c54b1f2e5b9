#pragma once
#include "collision/primitives/qxCollPrimitiveGeo.h"

namespace cc {

// Lengthens a primitive at one end by a little more than the length, along its own side. Where its side
// doesn't reach that far, the primitive stays and a cylinder that covers the rest is returned.
class qxCollPrimitiveGeoStretcher {
public:
    using Cover = std::unique_ptr<qxCollPrimitiveGeo>;

    static Cover StretchUp(qxCollPrimitiveGeo&, double length);
    static Cover StretchDown(qxCollPrimitiveGeo&, double length);
};

} // namespace cc
