#pragma once
#include "collision/primitives/qxPrimitiveVector.h"

namespace cc {

// Makes grown copies of primitives, or shrunk ones for negative offsets. How a primitive grows depends on its
// offset type:
//   0  its ends move outwards, with sharp edges
//   1  its ends stay and only the side moves: its neighbours go on from there
//   2  both edges are rounded
//   3  the lower edge is rounded, the top moves up
//   4  the bottom moves down, the upper edge is rounded
//   5  it never appears in an offset tool
//   6  cylinders only: like 1 when growing, like 0 when shrinking
// Lenses have types of their own: 4 keeps to the measures of the tool's tip, 5 scales, 6 gets a ring around
// its edge.
class qxToolPrimitiveOffsetFactory {
public:
    enum Mode {
        ByOffsetType,
        Rough,     // all but lenses as type 0
        SidesOnly, // all but lenses as type 1
        ThreeAxis  // only what an upright tool touches first
    };

    // Appends one copy or several, or none when the primitive vanishes. Only cylinders and cones can grow
    // more at one end than at the other, and with types above 1 only roughly: everything else throws then.
    static void Append(qxPrimitiveVector& target, const qxCollPrimitiveGeo&, double bottomOffset,
                       double topOffset, Mode);
};

} // namespace cc
