#pragma once
#include "collision/conversion/qxCollToolInfo.h"
#include "collision/primitives/qxToolPrimitiveOffsetFactory.h"

namespace cc {

// Offsets whole lists, one primitive after the other.
class qxPrimitiveListOffsetFactory {
public:
    using Mode = qxToolPrimitiveOffsetFactory::Mode;

    explicit qxPrimitiveListOffsetFactory(Mode mode) : mMode(mode) {}

    // Throws when there is no offset at all.
    void OffsetVector(const qxPrimitiveVector&, qxPrimitiveVector& target, const qxCollToolOffsets&) const;

private:
    Mode mMode;
};

} // namespace cc
