#pragma once
#include "qxVemoCollisionChecker/include/qxVemoTypes.h"
#include "tools/qxToolMeshBase.h"

#include <set>

// The names of a tool's parts, as they stand in the component ids that the checker reports.
class qxCollisionCheckHelper {
public:
    static const qxstring GetToolCuttingPartID() { return GetKind(cadcam::qxCuttingPartFlag).name; }
    static const qxstring GetToolNonCuttingPartID() { return GetKind(cadcam::qxNonCuttingPartFlag).name; }
    static const qxstring GetToolArborPartID() { return GetKind(cadcam::qxArborFlag).name; }
    static const qxstring GetToolHolderPartID() { return GetKind(cadcam::qxHolderFlag).name; }
    // The part whose name occurs in the text; all parts when there is none.
    static cadcam::qxToolMeshBase<float>::MeshToolType GetToolPartSelector(const qxstring& partId);
    // Depths from factors of the tolerance.
    static const std::set<double> GetAdditionalDepthThresholds(double tolerance,
                                                               const std::set<double>& factors);
};
