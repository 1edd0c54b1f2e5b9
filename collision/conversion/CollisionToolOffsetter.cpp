/*
 * Offsets the parts of a tool in two passes. The first grows or shrinks each part by what its
 * directions have in common and collects the outlines of the tool before and after. The second
 * needs those outlines complete: it adds rims to grown parts, trims the ends of shrunk ones
 * against their neighbours, and then applies what single directions have beyond the common offset.
 * Parts given by solids are done after the first pass.
 */
#include "collision/conversion/CollisionToolOffsetter.h"

#include "collision/conversion/OffsetEdges.h"
#include "collision/conversion/SolidDefinitionOffsetter.h"
#include "collision/primitives/qxCollSolids.h"
#include "tools/qxSolidDefinitionVisitors.h"

#include <algorithm>
#include <cmath>

namespace cc {

namespace {

constexpr double Slack = 1e-12;

bool IsOffset(const qxCollToolOffsets& offsets) {
    return std::max({std::abs(offsets.bottom), std::abs(offsets.top), std::abs(offsets.axial)}) > Slack;
}
// An exact comparison suffices for offsets from GetCommonOffsets, which puts one and the same
// value into all three.
bool IsEven(const qxCollToolOffsets& offsets) {
    return offsets.bottom == offsets.top && offsets.bottom == offsets.axial;
}

bool IsMesh(const cadcam::qxSolidDefinition<double>& solid) {
    return cadcam::GetSolidKind(solid) == cadcam::qxSolidKind::Mesh;
}

// The cast yields null for any other kind of solid, so a mixed or longer list is never taken for a
// cylinder.
bool IsCylinder(const qxPrimitiveVector& list) {
    return list.GetCount() == 1 && dynamic_cast<const qxCollCylinder*>(&list.GetPrimitive(0));
}

void AddToOutline(const qxCollToolPart& part, ProfileOutline& outline) {
    for (const auto& list : part.lists)
        for (std::size_t i = 0; i < list.GetCount(); ++i) outline.Add(list.GetPrimitive(i));
}

// What all directions have in common. Parts that are offset as a whole don't tell them apart.
qxCollToolOffsets GetCommonOffsets(const ConvertedToolPart& part, const qxCollToolOffsets& offsets) {
    // With different offsets at bottom and top the whole offset is applied at once; the second
    // pass then finds it uneven and skips the part.
    if (!part.sources.empty() || offsets.bottom != offsets.top) return offsets;
    const double common = qxPrimitiveListOffsetFactory::GetCommonOffset(offsets);
    return {common, common, common};
}

void AddRest(qxCollToolPart& part, const qxCollToolOffsets& common, const qxCollToolOffsets& offsets) {
    // If the offsets are 2, 2 and 5 and the common one is 2, the rest is 0, 0 and 3. It is applied
    // by the offset type of each solid.
    const qxCollToolOffsets rest{offsets.bottom - common.bottom, offsets.top - common.top,
                                 offsets.axial - common.axial};
    if (!IsOffset(rest)) return;
    for (auto& list : part.lists) {
        qxPrimitiveVector moved(list.GetTolerance());
        qxPrimitiveListOffsetFactory(qxToolPrimitiveOffsetFactory::ByOffsetType)
            .OffsetVector(list, moved, rest);
        list = std::move(moved);
    }
}

} // namespace

std::vector<qxCollToolPart>
CollisionToolOffsetter::OffsetTool(const std::vector<ConvertedToolPart>& converted,
                                   const qxCollToolInfo& info) const {
    std::vector<qxCollToolPart> parts;
    ProfileOutline originalTool, offsetTool;
    // The entries of info.parts have to match the converted parts by index. Each round appends
    // exactly one part, even an empty one, so parts[i] matches, too.
    for (std::size_t i = 0; i < converted.size(); ++i) {
        parts.push_back(OffsetPart(converted[i], GetCommonOffsets(converted[i], info.parts[i].offsets)));
        AddToOutline(converted[i].part, originalTool);
        AddToOutline(parts[i], offsetTool);
    }
    for (std::size_t i = 0; i < converted.size(); ++i) {
        const bool isOffsetAsAWhole = !converted[i].sources.empty();
        const auto& offsets = info.parts[i].offsets;
        const auto common = GetCommonOffsets(converted[i], offsets);
        if (!IsEven(common) || isOffsetAsAWhole) continue;
        // Rims are judged by the grown tool, trimming by the tool as it was. Both come before the
        // rest is added, so that the rest also moves what they have changed. A common offset of
        // zero needs neither, but may still have a rest.
        if (common.bottom > Slack)
            AddMissingRims(parts[i], converted[i].part, common.bottom, offsetTool, mMode == Mode::ThreeAxis);
        if (common.bottom < -Slack) TrimShrunkEnds(parts[i], originalTool, -common.bottom);
        AddRest(parts[i], common, offsets);
    }
    return parts;
}

qxCollToolPart CollisionToolOffsetter::OffsetPart(const ConvertedToolPart& converted,
                                                  const qxCollToolOffsets& offsets) const {
    // Also spares parts without an offset the rebuilding from their solids.
    if (converted.part.lists.empty() || !IsOffset(offsets)) return converted.part;

    qxCollToolPart result{{}, converted.part.tolerance, converted.part.isActive};
    // The ends of what shrinks are trimmed afterwards.
    const Mode mode = IsEven(offsets) && offsets.bottom < 0 ? Mode::SidesOnly : mMode;
    for (std::size_t i = 0; i < converted.part.lists.size(); ++i) {
        const auto& original = converted.part.lists[i];
        qxPrimitiveVector list(result.tolerance);
        // The sources run parallel to the lists. Typed parts have none, so the index is checked
        // before it is used.
        if (i < converted.sources.size() && IsMesh(*converted.sources[i].solid)) {
            const auto& source = converted.sources[i];
            // The margin reaches in all directions.
            cadcam::qxMeshSolidExtractor extractor;
            source.solid->Accept(extractor);
            const auto& mesh = extractor.GetDefinition().GetMesh();
            const auto size = mesh.GetBoundingBox().GetSize();
            // The margin acts on both sides: a mesh of 10 by 4 by 6 with an offset of -2.5 would
            // have a thickness of 4 - 5 = -1 and is dropped.
            if (std::min({size.x, size.y, size.z}) + 2 * offsets.bottom < 0) continue; // nothing is left
            list.PushBack(std::make_unique<qxCollMesh>(mesh, source.height, result.tolerance, mObstacle,
                                                       offsets.bottom));
        } else if (i < converted.sources.size() && (IsEven(offsets) || !IsCylinder(original))) {
            // Offsets the outline of the solid as one piece instead of its primitives. The
            // exception is an uneven offset of a solid that became a single cylinder, which goes
            // the way of typed pieces below.
            const auto& source = converted.sources[i];
            cadcam::qxRevolvedSolidExtractor extractor;
            source.solid->Accept(extractor);
            list = SolidDefinitionOffsetter::Offset(extractor.GetDefinition(), source.height,
                                                    result.tolerance, offsets);
        } else {
            qxPrimitiveListOffsetFactory(mode).OffsetVector(original, list, offsets);
        }
        // Lists of which nothing is left are dropped, so the lists of the result need not match
        // the converted ones by index.
        if (list.GetCount() > 0) result.lists.push_back(std::move(list));
    }
    return result;
}

} // namespace cc
