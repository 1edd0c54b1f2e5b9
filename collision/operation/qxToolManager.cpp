/*
 * Builds the collision variants of one tool and keeps them, so that a repeated request gets the
 * same qxCollTool. GetTool, GetClearanceTableTool and GetToolForClearance all lead to GetVariant,
 * which searches the list and otherwise lets BuildTool combine the options, the part data from
 * MakeInfo and, if the tool has mesh parts, surfaces made from the obstacle. SetToolInfo must come
 * first; it empties the variants and the clearance table, so a table has to be set again after it.
 */
#include "collision/operation/qxToolManager.h"

#include "collision/operation/qxcollControlException.h"
#include "collision/solid/Factories.h"
#include "tools/qxGenericRevolvedTool.h"
#include "tools/qxGenericTool.h"
#include "tools/qxSolidDefinitionVisitors.h"
#include "tools/qxToolTypeQuery.h"

#include <algorithm>
#include <cmath>

namespace cc {
namespace {

constexpr double Same = 1e-12;

// Generic tools are asked for four kinds of parts, generic revolved ones for all in their
// container. Of other tools only holder and arbor are looked at, each only if present.
bool HasMesh(const cadcam::qxTool& tool) {
    const auto isMesh = [](const auto& part) {
        return cadcam::GetSolidKind(*part.GetSolidDefinition()) == cadcam::qxSolidKind::Mesh;
    };
    if (cadcam::qxToolTypeQuery(tool).GetToolFamily() == cadcam::qxGenericFamily) {
        const auto& generic = cadcam::qxToolCaster::CastToGenericTool(tool);
        const auto isAnyMesh = [&](const auto& entries) {
            return std::ranges::any_of(entries, [&](const auto& entry) { return isMesh(*entry.part); });
        };
        return isAnyMesh(generic.GetHolders()) || isAnyMesh(generic.GetArbors()) ||
               isAnyMesh(generic.GetNonCuttingParts()) || isAnyMesh(generic.GetCuttingParts());
    }
    if (cadcam::IsGenericRevolvedTool(tool))
        return std::ranges::any_of(
            cadcam::qxToolCaster::CastToGenericRevolvedTool(tool).GetPartsContainer().GetParts(),
            [&](const auto& part) { return isMesh(*part); });
    return (cadcam::HasHolder(tool) && isMesh(tool.GetHolder())) ||
           (cadcam::HasArbor(tool) && isMesh(tool.GetArbor()));
}

} // namespace

double qxCollOpToolParams::GetOffsetValue() const {
    if (std::abs(offsetXY - offsetZ) > Same)
        throw misc::qxException(0,
                                "cc::qxCollOpToolParams::GetOffsetValue: Can't get common offset, XY and Z "
                                "offsets are different");
    return offsetXY;
}

bool qxCollOpToolParams::IsNear(const qxCollOpToolParams& other) const {
    return std::abs(depthThreshold - other.depthThreshold) <= Same &&
           std::abs(offsetXY - other.offsetXY) <= Same && std::abs(offsetZ - other.offsetZ) <= Same;
}

qxToolManager::qxToolManager(double tolerance, const misc::qxAutoPointer<CollOptMesh>& obstacle)
    : mTolerance(tolerance), mObstacle(obstacle) {}

void qxToolManager::SetToolInfo(const ToolPtr& tool, const qxCollOpSettings& settings, std::int32_t units,
                                bool hasConeExtensions) {
    mTool = tool;
    // The second copy outlasts SetSettings: tolerances, clearance angle, clipping and extender
    // length are read from it.
    mSettings = mSettingsOfTool = settings;
    mUnits = units;
    mHasConeExtensions = hasConeExtensions;
    mVariants.clear();
    mTableOffsets.clear();
}

qxCollTool& qxToolManager::GetTool(const qxCollOpToolParams& params) {
    return GetVariant(params, 0);
}

qxCollTool& qxToolManager::GetVariant(const qxCollOpToolParams& params, double clearanceAngle) {
    const auto known = std::ranges::find_if(mVariants, [&](const Variant& variant) {
        // Settings and angle must match exactly, offsets within 1e-12. mSettingsOfTool needs no
        // comparison, as it changes only where the list is emptied.
        return variant.params.IsNear(params) && variant.settings == mSettings &&
               variant.clearanceAngle == clearanceAngle;
    });
    if (known != mVariants.end()) return known->tool;
    // The tool is built before the list grows, so a failed build leaves no entry. A std::list
    // keeps earlier variants in place, which the returned references rely on.
    mVariants.push_back({params, mSettings, clearanceAngle, BuildTool(params, clearanceAngle)});
    return mVariants.back().tool;
}

qxCollTool qxToolManager::BuildTool(const qxCollOpToolParams& params, double clearanceAngle) {
    if (!mTool) throw qxcollControlException(qxcollControlException::ToolIsMissing);
    qxCollToolOptions options;
    options.hasConeExtensions = mHasConeExtensions;
    options.clearanceAngle = mSettingsOfTool.clearanceAngle + clearanceAngle;
    options.clipLow = mSettingsOfTool.clipLow;
    options.clipHigh = mSettingsOfTool.clipHigh;
    options.clipShift = mSettingsOfTool.clipValue;
    // Made at most once and kept for later tools, since the obstacle stays the same.
    if (!mCheckSurfaces && HasMesh(*mTool)) CreateCheckSurfaces();
    return {*mTool, MakeInfo(params), options, mCheckSurfaces};
}

qxCollToolInfo qxToolManager::MakeInfo(const qxCollOpToolParams& params) const {
    // Solids without a tolerance would split their moves for ever.
    constexpr double leastTolerance = 0.01;
    const double tolerance = mTolerance <= Same ? leastTolerance : mTolerance;
    const auto toleranceFor = [&](const double(&extra)[2]) {
        // Only the upper extra widens the tolerance: with 0.01, an extra of 0.5 gives 0.25, while
        // one of 0.01 leaves 0.01.
        return qxTolerance(mUnits, std::max(tolerance, std::abs(extra[1]) / 2));
    };
    const qxTolerance ofTool(mUnits, tolerance), ofHolder = toleranceFor(mSettingsOfTool.holderExtra),
                                                 ofArbor = toleranceFor(mSettingsOfTool.arborExtra);
    const auto offsets = [&params](const double(&extra)[2]) {
        // Z takes the lower extra only. Offsets of 1 in XY and 2 in Z with extras 0.1 and 0.3 give
        // 1.1, 1.3 and 2.1.
        return qxCollToolOffsets{params.offsetXY + extra[0], params.offsetXY + extra[1],
                                 params.offsetZ + extra[0]};
    };
    constexpr double none[2] = {};

    const qxCollOpSettings& s = mSettings;
    // The extender shares the holder's tolerance but not its extras, and needs a length above
    // zero.
    qxCollToolInfo info{{{{ofHolder, offsets(s.holderExtra), s.holderActive},
                          {ofArbor, offsets(s.arborExtra), s.arborActive},
                          {ofTool, offsets(s.nonCuttingExtra), s.nonCuttingActive},
                          {ofTool, offsets(none), s.cuttingActive},
                          {ofHolder, offsets(none), s.extenderActive && mSettingsOfTool.extenderLength > 0}}},
                        mSettingsOfTool.extenderLength,
                        s.cuttingPartFlag};
    info.SubtractFromOffsets(params.depthThreshold);
    return info;
}

void qxToolManager::CreateCheckSurfaces() {
    mCheckSurfaces =
        solid::CreateCollObjectFactory()->CreateFrom3dObject(*mObstacle->GetMesh(), u"checkSurfaces");
}

void qxToolManager::SetClearanceTable(double start, double first, double last, std::size_t count) {
    // The negated comparisons also reject NaN. Nothing of the old table is lost when this throws.
    if (count < 2 || !(first > start) || !(last > start))
        throw misc::qxException(0, "A clearance table needs two offsets above its start.");
    // From start 0, first 8 and last 1 with 4 entries, the ratio is 0.5 and the table 8, 4, 2, 1.
    const double ratio = std::pow((last - start) / (first - start), 1.0 / double(count - 1));
    mTableStart = start;
    mTableOffsets.clear();
    for (std::size_t i = 0; i + 1 < count; ++i)
        mTableOffsets.push_back(start + (first - start) * std::pow(ratio, double(i)));
    // Stored as given, so that rounding in the powers can't shift it.
    mTableOffsets.push_back(last);
}

qxCollTool& qxToolManager::GetClearanceTableTool(std::size_t index) {
    const double offset = mTableOffsets.at(index);
    return GetVariant({0, offset, offset}, 0);
}

qxCollTool& qxToolManager::GetToolForClearance(const qxCollOpToolParams& params, double clearanceAngle) {
    constexpr double step = 0.0001, rightAngle = 90;
    if (std::abs(clearanceAngle) > Same) {
        if (!(clearanceAngle > 0 && clearanceAngle < rightAngle))
            throw misc::qxException(0, "A clearance angle must be between 0 and 90 degrees.");
        // Rounding up lets close angles share a variant: 12.34561 and 12.34568 both become
        // 12.3457. GetVariant's exact comparison depends on this.
        return GetVariant(params, std::ceil(clearanceAngle / step) * step);
    }
    if (mTableOffsets.empty()) return GetTool(params);
    // Throws when XY and Z differ, as a table entry holds one offset for both. An offset of 3 less
    // a threshold of 0.5 needs 2.5 and gets 4 from the table 8, 4, 2, 1.
    const double offset = params.GetOffsetValue() - params.depthThreshold;
    std::size_t best = mTableOffsets.size();
    for (std::size_t i = 0; i < mTableOffsets.size(); ++i)
        if (mTableOffsets[i] >= offset - Same &&
            (best == mTableOffsets.size() || mTableOffsets[i] < mTableOffsets[best]))
            best = i;
    // An offset above the whole table gets a variant of its own.
    return best < mTableOffsets.size() ? GetClearanceTableTool(best) : GetTool(params);
}

} // namespace cc
