#pragma once
#include "collision/primitives/CollisionInteriorGeometry.h"
#include "collision/primitives/qxCollPrimitiveGeo.h"

namespace cc {

// Both pieces of a cone or cylinder that is cut at a height over its bottom. Others throw.
struct CollisionPrimitiveGeometrySplitter {
    std::unique_ptr<qxCollPrimitiveGeo> lower, upper;

    CollisionPrimitiveGeometrySplitter(const qxCollPrimitiveGeo&, double height, const qxTolerance&);
};

// The same for a bore.
struct CollisionInteriorGeometrySplitter {
    std::unique_ptr<CollisionInteriorGeometry> lower, upper;

    CollisionInteriorGeometrySplitter(const CollisionInteriorGeometry&, double height);
};

} // namespace cc
