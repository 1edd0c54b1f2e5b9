#include "collision/conversion/CollisionToolOffsetter.h"

#include "collision/conversion/OffsetEdges.h"
#include "collision/conversion/SolidDefinitionOffsetter.h"
#include "tools/qxSolidDefinitionVisitors.h"

#include <cmath>

namespace cc {

namespace {

constexpr double Slack = 1e-12;

bool IsOffset(const qxCollToolOffsets& offsets) {
    return std::max({std::abs(offsets.bottom), std::abs(offsets.top), std::abs(offsets.axial)}) > Slack;
}
bool IsEven(const qxCollToolOffsets& offsets) {
    return offsets.bottom == offsets.top && offsets.bottom == offsets.axial;
}

bool IsMesh(const cadcam::qxSolidDefinition<double>& solid) {
    return cadcam::GetSolidKind(solid) == cadcam::qxSolidKind::Mesh;
}

void AddToOutline(const qxCollToolPart& part, ProfileOutline& outline) {
    for (const auto& list : part.lists)
        for (std::size_t i = 0; i < list.GetCount(); ++i) outline.Add(list.GetPrimitive(i));
}

} // namespace

std::vector<qxCollToolPart>
CollisionToolOffsetter::OffsetTool(const std::vector<ConvertedToolPart>& converted,
                                   const qxCollToolInfo& info) const {
    std::vector<qxCollToolPart> parts;
    ProfileOutline originalTool, offsetTool;
    for (std::size_t i = 0; i < converted.size(); ++i) {
        parts.push_back(OffsetPart(converted[i], info.parts[i].offsets));
        AddToOutline(converted[i].part, originalTool);
        AddToOutline(parts[i], offsetTool);
    }
    for (std::size_t i = 0; i < converted.size(); ++i) {
        const auto& offsets = info.parts[i].offsets;
        const bool isOffsetAsAWhole = !converted[i].sources.empty();
        if (!IsEven(offsets) || isOffsetAsAWhole) continue;
        if (offsets.bottom > Slack)
            AddMissingRims(parts[i], converted[i].part, offsets.bottom, offsetTool, mMode == Mode::ThreeAxis);
        if (offsets.bottom < -Slack) TrimShrunkEnds(parts[i], originalTool, -offsets.bottom);
    }
    return parts;
}

qxCollToolPart CollisionToolOffsetter::OffsetPart(const ConvertedToolPart& converted,
                                                  const qxCollToolOffsets& offsets) const {
    if (converted.part.lists.empty() || !IsOffset(offsets)) return converted.part;

    qxCollToolPart result{{}, converted.part.tolerance, converted.part.isActive};
    // The ends of what shrinks are trimmed afterwards.
    const Mode mode = IsEven(offsets) && offsets.bottom < 0 ? Mode::SidesOnly : mMode;
    for (std::size_t i = 0; i < converted.part.lists.size(); ++i) {
        const auto& original = converted.part.lists[i];
        qxPrimitiveVector list(result.tolerance);
        if (i < converted.sources.size() && IsMesh(*converted.sources[i].solid)) {
            const auto& source = converted.sources[i];
            // The margin reaches in all directions.
            cadcam::qxMeshSolidExtractor extractor;
            source.solid->Accept(extractor);
            list.PushBack(std::make_unique<qxCollMesh>(extractor.GetDefinition().GetMesh(), source.height,
                                                       result.tolerance, mObstacle, offsets.bottom));
        } else if (i < converted.sources.size() && (IsEven(offsets) || original.GetCount() > 1)) {
            const auto& source = converted.sources[i];
            cadcam::qxRevolvedSolidExtractor extractor;
            source.solid->Accept(extractor);
            list = SolidDefinitionOffsetter::Offset(extractor.GetDefinition(), source.height,
                                                    result.tolerance, offsets);
        } else {
            qxPrimitiveListOffsetFactory(mode).OffsetVector(original, list, offsets);
        }
        if (list.GetCount() > 0) result.lists.push_back(std::move(list));
    }
    return result;
}

} // namespace cc
