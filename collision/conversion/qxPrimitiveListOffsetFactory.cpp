/*
 * Offsets a list of primitives whose radial, axial and top offsets may differ. The offsets are
 * split into a common part, which goes first, and radial and axial rests. Each step rebuilds the
 * list from the one before, and only the last list is appended to the target.
 */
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

double qxPrimitiveListOffsetFactory::GetCommonOffset(const qxCollToolOffsets& offsets) {
    // Bottom 3 and axial 1 give 1, bottom 3 and axial -2 give 0, and bottom -1 and axial -3 give
    // -1. The result never exceeds the bottom offset, so the radial rest is never negative.
    return std::max(std::min(offsets.bottom, offsets.axial), std::min(0.0, offsets.bottom));
}

void qxPrimitiveListOffsetFactory::OffsetVector(const qxPrimitiveVector& list, qxPrimitiveVector& target,
                                                const qxCollToolOffsets& offsets) const {
    // The rest of the larger one comes after it.
    const double common = GetCommonOffset(offsets);
    const double radialRest = offsets.bottom - common, axialRest = offsets.axial - common;
    // The radial step moves the top as well, so its share is taken off beforehand: with top 4 and
    // a radial rest of 2, the common step gets 2.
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
