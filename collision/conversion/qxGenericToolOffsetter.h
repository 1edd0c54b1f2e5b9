#pragma once
#include "tools/qxGenericTool.h"

namespace cc {

// Makes every part of a tool larger, or smaller by a negative offset, where it stands. The new tool shares
// the placements.
struct qxGenericToolOffsetter {
    using ToolPtr = misc::qxAutoPointer<cadcam::qxGenericTool>;
    using SolidPtr = misc::qxAutoPointer<cadcam::qxSolidDefinition<double>>;

    static ToolPtr Offset(const cadcam::qxGenericTool&, double offset, double tolerance);
    static ToolPtr OffsetGenericTool(const cadcam::qxGenericTool&, double offset, double tolerance);
    // Leaves the gaps between parts that have shrunk, and gives a copy.
    static ToolPtr CloseGaps(const cadcam::qxGenericTool& offsetTool, const cadcam::qxGenericTool& source,
                             double offset, double tolerance);
    static SolidPtr OffsetSolidDefinition(const cadcam::qxSolidDefinition<double>&, double offset,
                                          double tolerance);
};

} // namespace cc
