/*
 * Builds an offset copy of a tool. Offset first lets OffsetGenericTool replace the solid of each
 * part, group by group, and then hands the new tool to CloseGaps, whose result it returns. The
 * source tool is only read.
 */
#include "collision/conversion/qxGenericToolOffsetter.h"

#include "collision/conversion/qxSolidDefinitionOffsetter.h"
#include "platform/DebugOutput.h"

namespace cc {

auto qxGenericToolOffsetter::Offset(const cadcam::qxGenericTool& tool, double offset, double tolerance)
    -> ToolPtr {
    return CloseGaps(*OffsetGenericTool(tool, offset, tolerance), tool, offset, tolerance);
}

auto qxGenericToolOffsetter::OffsetGenericTool(const cadcam::qxGenericTool& tool, double offset,
                                               double tolerance) -> ToolPtr {
    platform::WriteDebugOutput(u"qxGenericToolOffsetter::OffsetGenericTool:\t"
                               u"WARNING: qxGenericTool offsetting not yet fully implemented !!\n");
    // One lambda serves the four groups, whose parts differ in type. Entries keep their order, and
    // each gets a new part made from the offset solid together with the old placement. Every part
    // needs a solid definition, since it is dereferenced unchecked.
    const auto offsetParts = [&]<class Part>(const cadcam::qxToolPartEntries<Part>& entries) {
        cadcam::qxToolPartEntries<Part> moved;
        for (const auto& entry : entries) {
            const SolidPtr solid =
                OffsetSolidDefinition(*entry.part->GetSolidDefinition(), offset, tolerance);
            moved.push_back({misc::MakeAuto<Part>(*solid), entry.placement});
        }
        return moved;
    };
    const auto cuttingParts = offsetParts(tool.GetCuttingParts());
    const auto nonCuttingParts = offsetParts(tool.GetNonCuttingParts());
    const auto arbors = offsetParts(tool.GetArbors());
    const auto holders = offsetParts(tool.GetHolders());
    // The constructor takes the groups from the holders down to the cutting parts, the reverse of
    // the order in which they are offset above. The units carry over unchanged.
    return misc::MakeAuto<cadcam::qxGenericTool>(holders, arbors, nonCuttingParts, cuttingParts,
                                                 tool.GetUnits());
}

auto qxGenericToolOffsetter::CloseGaps(const cadcam::qxGenericTool& offsetTool, const cadcam::qxGenericTool&,
                                       double, double) -> ToolPtr {
    platform::WriteDebugOutput(u"qxGenericToolOffsetter::CloseGaps:\t"
                               u"WARNING: qxGenericTool gap closing NOT yet implemented !!\n");
    return misc::MakeAuto<cadcam::qxGenericTool>(offsetTool);
}

// Every solid of a tool passes through here, whatever its group.
auto qxGenericToolOffsetter::OffsetSolidDefinition(const cadcam::qxSolidDefinition<double>& solid,
                                                   double offset, double tolerance) -> SolidPtr {
    return qxSolidDefinitionOffsetter::Offset(solid, offset, tolerance);
}

} // namespace cc
