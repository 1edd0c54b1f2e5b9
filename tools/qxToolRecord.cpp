/*
 * Bundles tools filed under numbers with two texts, an integer, a tolerance and meshes. The
 * constructor files its tool under 0, GetTool looks tools up, and SetUnits swaps in converted
 * clones. Tools are held by pointer and may be shared, which is why SetUnits doesn't alter one in
 * place.
 */
#include "tools/qxToolRecord.h"

#include "tools/qxExtrudedTools.h"
#include "tools/qxGenericExtrudedConversion.h"
#include "tools/qxToolCloner.h"
#include "tools/qxToolComparator.h"

#include <algorithm>

namespace cadcam {

qxToolRecord::qxToolRecord(const ToolPointer& tool, const misc::qxstring& firstText,
                           const misc::qxstring& secondText, std::int32_t integer, double tolerance,
                           const Meshes& meshes)
    : mFirstText(firstText), mSecondText(secondText), mInteger(integer), mTolerance(tolerance),
      mMeshes(meshes) {
    // Without a tool the map stays empty. A typed extruded tool is turned into a generic one, with
    // the tolerance passed to the conversion.
    if (!tool) return;
    if (const auto insert = dynamic_cast<const qxTypedExtrudedTool*>(tool.Get()))
        mTools[0] = ConvertTypedToGenericExtruded(*insert, tolerance);
    else
        mTools[0] = tool;
}

// Tools that only the other record has don't count.
bool qxToolRecord::operator==(const qxToolRecord& other) const {
    if (this == &other) return true;
    if (mFirstText != other.mFirstText || mSecondText != other.mSecondText || mInteger != other.mInteger ||
        mTolerance != other.mTolerance || mFlag != other.mFlag)
        return false;
    const bool haveEqualTools = std::ranges::all_of(mTools, [&other](const auto& entry) {
        const auto& [number, tool] = entry;
        if (!tool) return true;
        // A missing counterpart comes back as null and makes the records unequal.
        const ToolPointer counterpart = other.GetTool(number);
        return counterpart && AreEqual(*tool, *counterpart);
    });
    return haveEqualTools && std::ranges::equal(mMeshes, other.mMeshes, [](const auto& a, const auto& b) {
               return a.first == b.first && *a.second == *b.second;
           });
}

qxToolRecord::ToolPointer qxToolRecord::GetTool(std::int32_t number) const {
    const auto found = mTools.find(number);
    return found == mTools.end() ? ToolPointer() : found->second;
}

qxToolRecord::ToolPointer qxToolRecord::GetTool() const {
    // The first number that holds a tool wins, in this order; a null entry is passed over.
    for (const std::int32_t number : {0, 2, 3, 1})
        if (const ToolPointer tool = GetTool(number)) return tool;
    return {};
}

void qxToolRecord::SetUnits(std::int32_t units) {
    std::map<const qxTool*, ToolPointer> converted; // a tool under several numbers stays one
    // Work on a copy: should cloning or converting throw, mTools is still the old map.
    Tools tools = mTools;
    for (auto& [number, tool] : tools) {
        // Entries already in these units keep their pointer.
        if (!tool || tool->GetUnits() == units) continue;
        ToolPointer& result = converted[tool.Get()];
        if (!result) {
            const auto clone = CloneTool(*tool);
            clone->SetUnits(units, false);
            result = clone;
        }
        tool = result;
    }
    mTools.swap(tools);
}

} // namespace cadcam
