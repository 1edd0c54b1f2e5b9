/*
 * Describes a tool as four lists of parts, each part with a matrix that places it in the tool. The
 * constructor admits only rigid placements, and scaling keeps them rigid by changing translations
 * alone. Boxes are taken from the solids and carried through the placements, whereas the heights
 * use only vertical positions. Parts and placements are held by pointer and may be shared, so
 * changes are made on copies.
 */
#include "tools/qxGenericTool.h"

#include <algorithm>
#include <cmath>

namespace cadcam {

namespace {

using Box = qx3dBoundingBox<double>;
using Placement = qxMatrix4<double>;

// Neither scales nor distorts.
bool IsRigidPlacement(const Placement& placement) {
    // The last element has to be 1, as another value would act as a scale on the whole, and the
    // translation has to be finite.
    const qxTPoint3d<double> translation = placement.GetTranslation();
    return placement.IsRigid() && std::abs(placement[15] - 1) <= qxTraits<double>::Eps &&
           std::isfinite(translation.x) && std::isfinite(translation.y) && std::isfinite(translation.z);
}

// Entries must have a placement, as the pointer is followed without a test.
template<class Entries> void ValidatePlacements(const Entries& entries) {
    for (const auto& entry : entries)
        if (!IsRigidPlacement(*entry.placement))
            throw misc::qxException(0, "Non isometric matrix passed to qxGenericTool");
}

// Each axis by itself: an endless wire has infinite corners, of which only zeros would make a NaN.
Box TransformBox(const Box& box, const Placement& placement) {
    // A box without content has no corners to transform.
    if (!box.IsInitialized()) return box;
    Box placed;
    for (int row = 0; row < 3; ++row) {
        placed.min[row] = placed.max[row] = placement(row, 3);
        for (int column = 0; column < 3; ++column) {
            const double factor = placement(row, column);
            if (factor == 0) continue;
            // A negative factor swaps the ends: a range of 1 to 3 with factor -1 and translation 5
            // becomes 2 to 4. The inner braces matter, as they make minmax return values instead
            // of references to temporaries.
            const auto [low, high] = std::minmax({factor * box.min[column], factor * box.max[column]});
            placed.min[row] += low;
            placed.max[row] += high;
        }
    }
    return placed;
}

template<class Entries> void AddPartsBoundingBox(const Entries& entries, Box& box) {
    for (const auto& entry : entries)
        box.Add(TransformBox(entry.part->GetSolidDefinition()->GetBoundingBox(), *entry.placement));
}

// From the lowest to the highest part, as if none of them were turned.
template<class Entries> double GetPartsHeightRange(const Entries& entries) {
    if (entries.empty()) return 0;
    // The limits start the wrong way round, so that the first part replaces both. Parts at 0 and
    // 30 with heights of 10 and 20 give 50, the gap between them included.
    double low = qxTraits<double>::Huge, high = -low;
    for (const auto& entry : entries) {
        const double bottom = entry.placement->GetTranslation().z;
        low = std::min(low, bottom);
        high = std::max(high, bottom + entry.part->GetHeight());
    }
    return high - low;
}

// The parts may belong to other tools too: this one gets parts of its own.
template<class Part>
qxToolPartEntries<Part> ScaleParts(const qxToolPartEntries<Part>& entries, std::int32_t units,
                                   double factor) {
    qxToolPartEntries<Part> scaled;
    for (const auto& entry : entries) {
        const auto part = misc::MakeAuto<Part>(*entry.part);
        part->SetUnits(units, factor == 1.0);
        const auto placement = misc::MakeAuto<Placement>(*entry.placement);
        // Only the translation takes the factor, as a scaled rotation would no longer be rigid.
        // With a factor of 25.4, a part placed at a height of 2 moves to 50.8.
        placement->SetTranslation(placement->GetTranslation() * factor);
        scaled.push_back({part, placement});
    }
    return scaled;
}

// Compares the pointed-to values pair by pair, so the same parts in another order count as
// different. Lists of unequal length differ too, as both ends are given.
template<class Entries> bool AreEqual(const Entries& a, const Entries& b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](const auto& first, const auto& second) {
        return *first.placement == *second.placement && *first.part == *second.part;
    });
}

} // namespace

qxGenericTool::qxGenericTool() : qxConcreteTool(measures::qxMetric) {}

qxGenericTool::qxGenericTool(const Holders& holders, const Arbors& arbors,
                             const NonCuttingParts& nonCuttingParts, const CuttingParts& cuttingParts,
                             std::int32_t units)
    : qxConcreteTool(units), mHolders(holders), mArbors(arbors), mNonCuttingParts(nonCuttingParts),
      mCuttingParts(cuttingParts) {
    ValidatePlacements(arbors);
    ValidatePlacements(holders);
    ValidatePlacements(cuttingParts);
    ValidatePlacements(nonCuttingParts);
}

bool qxGenericTool::operator==(const qxGenericTool& other) const {
    return this == &other || (HasSameUnits(other) && AreEqual(mCuttingParts, other.mCuttingParts) &&
                              AreEqual(mArbors, other.mArbors) && AreEqual(mHolders, other.mHolders) &&
                              AreEqual(mNonCuttingParts, other.mNonCuttingParts));
}

// The new lists are complete before the first member is replaced. If copying or converting a part
// throws, the tool keeps its old parts.
void qxGenericTool::Scale(std::int32_t units, const double& factor) {
    Arbors arbors = ScaleParts(mArbors, units, factor);
    Holders holders = ScaleParts(mHolders, units, factor);
    CuttingParts cuttingParts = ScaleParts(mCuttingParts, units, factor);
    mNonCuttingParts = ScaleParts(mNonCuttingParts, units, factor);
    mArbors = std::move(arbors);
    mHolders = std::move(holders);
    mCuttingParts = std::move(cuttingParts);
}

// There may be several holders or none, so no single one can be returned; the same goes for the
// arbor.
const qxHolder& qxGenericTool::GetHolder() const {
    throw misc::qxException(0, "GetHolder's result is undefined for a GenericTool.");
}

const qxArbor& qxGenericTool::GetArbor() const {
    throw misc::qxException(0, "GetArbor's result is undefined for a GenericTool.");
}

Box qxGenericTool::GetBoundingBox(qxToolPartFlags parts) const {
    // Stays as constructed when no flag matches or the chosen lists are empty.
    Box box;
    if (parts & qxCuttingPartFlag) AddPartsBoundingBox(mCuttingParts, box);
    if (parts & qxNonCuttingPartFlag) AddPartsBoundingBox(mNonCuttingParts, box);
    if (parts & qxArborFlag) AddPartsBoundingBox(mArbors, box);
    if (parts & qxHolderFlag) AddPartsBoundingBox(mHolders, box);
    return box;
}

double qxGenericTool::GetHoldersHeight() const {
    return GetPartsHeightRange(mHolders);
}

double qxGenericTool::GetArborsHeight() const {
    return GetPartsHeightRange(mArbors);
}

} // namespace cadcam
