#include "qxVemoCollisionChecker/include/qxCollisionCheckHelper.h"

cadcam::qxToolMeshBase<float>::MeshToolType
qxCollisionCheckHelper::GetToolPartSelector(const qxstring& partId) {
    using Mesh = cadcam::qxToolMeshBase<float>;
    const auto names = [&partId](const qxstring& part) {
        return partId.Text().find(part.Text()) != std::u16string::npos;
    };
    if (names(GetToolCuttingPartID())) return Mesh::CuttingPart;
    if (names(GetToolNonCuttingPartID())) return Mesh::NonCuttingPart;
    if (names(GetToolArborPartID())) return Mesh::Arbor;
    if (names(GetToolHolderPartID())) return Mesh::Holder;
    return Mesh::All;
}

const std::set<double> qxCollisionCheckHelper::GetAdditionalDepthThresholds(double tolerance,
                                                                            const std::set<double>& factors) {
    std::set<double> depths;
    for (double factor : factors) depths.insert(tolerance >= 0 ? factor * tolerance : tolerance / factor);
    return depths;
}
