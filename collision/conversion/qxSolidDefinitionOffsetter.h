#pragma once
#include "tools/qxSolidDefinition.h"

namespace cc {

// Makes the solid of a tool's part larger on all sides, or smaller by a negative offset. Meshes take the help
// of the sibling library, and stay as they are without it. Holders of turning tools throw.
struct qxSolidDefinitionOffsetter {
    using SolidPtr = misc::qxAutoPointer<cadcam::qxSolidDefinition<double>>;

    static SolidPtr Offset(const cadcam::qxSolidDefinition<double>&, double offset, double tolerance);

private:
    class qxSolidDefinitionOffsetterVisitor;
};

} // namespace cc
