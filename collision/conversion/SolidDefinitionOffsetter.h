#pragma once
#include "collision/conversion/qxCollToolInfo.h"
#include "tools/qxRevolvedSolidDefinition.h"

namespace cc {

// The solids of a body of revolution that starts at a height, and has grown or shrunk as a whole. The axial
// offset plays no part.
class SolidDefinitionOffsetter {
public:
    static qxPrimitiveVector Offset(const cadcam::qxRevolvedSolidDefinition<double>&, double height,
                                    const qxTolerance&, const qxCollToolOffsets&);
};

} // namespace cc
