/*
 * Finds the tool part that an id names, and turns factors into depths.
 */
#include "qxVemoCollisionChecker/include/qxCollisionCheckHelper.h"

cadcam::qxToolMeshBase<float>::MeshToolType
qxCollisionCheckHelper::GetToolPartSelector(const qxstring& partId) {
    using Mesh = cadcam::qxToolMeshBase<float>;
    for (const cadcam::qxToolPartKind& part : cadcam::qxToolPartKinds)
        if (partId.Text().find(part.name) != std::u16string::npos) return Mesh::MeshToolType(part.flag);
    return Mesh::All;
}

const std::set<double> qxCollisionCheckHelper::GetAdditionalDepthThresholds(double tolerance,
                                                                            const std::set<double>& factors) {
    std::set<double> depths;
    // Larger factors give larger depths for either sign: with factor 2, a tolerance of 0.5 gives
    // 1, and -0.5 gives -0.25.
    for (double factor : factors) depths.insert(tolerance >= 0 ? factor * tolerance : tolerance / factor);
    return depths;
}
