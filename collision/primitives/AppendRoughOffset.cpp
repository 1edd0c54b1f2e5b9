/*
 * Appends rough copies of a primitive, offset equally in both factory distances; a negative
 * distance shrinks it, perhaps to nothing.
 */
#include "collision/primitives/AppendRoughOffset.h"

#include "collision/primitives/qxToolPrimitiveOffsetFactory.h"

namespace cc {

void AppendRoughOffset(qxPrimitiveVector& target, const qxCollPrimitiveGeo& primitive, double distance) {
    qxToolPrimitiveOffsetFactory::Append(target, primitive, distance, distance,
                                         qxToolPrimitiveOffsetFactory::Rough);
}

} // namespace cc
