#include "collision/conversion/qxPrimitiveListOffsetFactory.h"

#include "collision/conversion/qxToolPrimitiveDifferentOffsetFactory.h"

#include <cmath>

namespace cc {
namespace {

bool IsOffset(double distance) {
    return std::abs(distance) > 1e-12;
}

template<class Append> qxPrimitiveVector Convert(const qxPrimitiveVector& list, const Append& append) {
    qxPrimitiveVector result(list.GetTolerance());
    for (std::size_t i = 0; i < list.GetCount(); ++i) append(result, list.GetPrimitive(i));
    return result;
}

} // namespace

void qxPrimitiveListOffsetFactory::OffsetVector(const qxPrimitiveVector& list, qxPrimitiveVector& target,
                                                const qxCollToolOffsets& offsets) const {
    // What all directions have in common comes first, the rest of the larger one after it.
    const double common = std::max(std::min(offsets.bottom, offsets.axial), std::min(0.0, offsets.bottom));
    const double radialRest = offsets.bottom - common, axialRest = offsets.axial - common;
    const double commonTop = offsets.top - radialRest;
    const bool hasCommon = IsOffset(common) || IsOffset(commonTop);
    if (!hasCommon && !IsOffset(radialRest) && !IsOffset(axialRest))
        throw misc::qxException(0, "Not common nor different offsets present");

    qxPrimitiveVector result = list;
    if (hasCommon)
        result = Convert(result, [&](qxPrimitiveVector& output, const qxCollPrimitiveGeo& primitive) {
            qxToolPrimitiveOffsetFactory::Append(output, primitive, common, commonTop, mMode);
        });
    if (IsOffset(radialRest))
        result = Convert(result, [&](qxPrimitiveVector& output, const qxCollPrimitiveGeo& primitive) {
            qxToolPrimitiveDifferentOffsetFactory::Append(output, primitive, radialRest, 0);
        });
    if (IsOffset(axialRest))
        result = Convert(result, [&](qxPrimitiveVector& output, const qxCollPrimitiveGeo& primitive) {
            qxToolPrimitiveDifferentOffsetFactory::Append(output, primitive, 0, axialRest);
        });
    target.AppendClones(result);
}

} // namespace cc
