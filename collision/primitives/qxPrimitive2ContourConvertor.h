#pragma once
#include "collision/primitives/qxCollPrimitiveGeo.h"
#include "geometry/core/qx2dGeometry.h"

namespace cc {

// The outer side of a primitive, from its bottom to its top: x is the radius and y the height.
class qxPrimitive2ContourConvertor {
public:
    // Adds the side to the contour. Throws for meshes and hollow primitives.
    static void Convert(cadcam::qx2dContour<double>&, const qxCollPrimitiveGeo&);
};

} // namespace cc
