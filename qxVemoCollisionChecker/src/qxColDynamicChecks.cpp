#include "geometry/mesh/qxMeshConverter.h"
#include "qxVemoCollisionChecker/src/qxRaisePending.h"
#include "qxVemoCollisionChecker/src/qxVemoCollisionCheckerImpl.h"

#include <stdexcept>

// Everything that sweeps a tool along its path stands here.

using col::core::qxColChecker;
using col::core::qxColDynamicEntry;

void qxColChecker::SetSafetyDistances(double x, double y, double z) {
    distances = {x, y, z};
    for (const qxColStaticEntry& entry : staticEntries) entry.checker->SetSingleLevel(distances);
    if (!dynamicEntries.empty()) qxRaisePending(u"Tools can't be swept along their path yet.");
}

// A pair that can't be swept is checked at places along the move instead.
void qxVemoCollisionCheckerImpl::AddDynamicEntry(qxColChecker& checker, const qxVemoObjectRecord& first,
                                                 const qxVemoObjectRecord& second, double depth,
                                                 std::optional<double> depthTolerance) {
    try {
        const qxColDynamicEntry entry =
            MakeDynamicChecker(first.source, second.source, depth, depthTolerance.value_or(depth));
        checker.dynamicEntries.assign(1, entry);
    } catch (...) {
        return;
    }
    checker.SetSafetyDistances(checker.distances.x, checker.distances.y, checker.distances.z);
}

qxColDynamicEntry qxVemoCollisionCheckerImpl::MakeDynamicChecker(qxVemoSource first, qxVemoSource second,
                                                                 double /*depth*/,
                                                                 double /*depthTolerance*/) {
    qxColDynamicEntry entry;
    entry.toolIsSecond = second.index() == 0;
    if ((first.index() == 0) == entry.toolIsSecond)
        throw std::runtime_error("Unsupported pair for dynamic checking");
    if (entry.toolIsSecond) std::swap(first, second);
    const auto& mesh = std::get<qxAutoPointer<qxTMesh<float>>>(second);
    std::erase_if(obstacleCache, [](const auto& known) { return known.second.source.UseCount() == 1; });
    qxVemoObstacle& obstacle = obstacleCache[mesh.Get()];
    if (!obstacle.mesh) {
        qxAutoPointer<qxTMesh<double>> converted(new qxTMesh<double>(mesh->GetUnits()));
        cadcam::qxMeshConverter::Convert(*mesh, *converted);
        obstacle = {mesh, converted};
    }
    qxRaisePending(u"Tools can't be swept along their path yet.");
}

bool qxVemoCollisionCheckerImpl::TestDynamic(const qxColChecker&) {
    qxRaisePending(u"Tools can't be swept along their path yet.");
}
