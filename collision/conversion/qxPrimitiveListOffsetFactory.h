#pragma once
#include "collision/conversion/qxCollToolInfo.h"
#include "collision/primitives/qxToolPrimitiveOffsetFactory.h"

namespace cc {

// Offsets whole lists, one primitive after the other.
class qxPrimitiveListOffsetFactory {
public:
    using Mode = qxToolPrimitiveOffsetFactory::Mode;

    explicit qxPrimitiveListOffsetFactory(Mode mode) : mMode(mode) {}

    // At the lower end: as much as it moves in all directions.
    static double GetCommonOffset(const qxCollToolOffsets&);

    // Throws when there is no offset at all.
    void OffsetVector(const qxPrimitiveVector&, qxPrimitiveVector& target, const qxCollToolOffsets&) const;

private:
    Mode mMode;
};

} // namespace cc
