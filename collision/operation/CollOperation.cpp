#include "collision/operation/CollOperation.h"

namespace cc {

CollOperation::CollOperation(interact::qxUpdateHandlerExecutant& reporter, std::int32_t units,
                             const std::vector<MeshPtr>& obstacles, CollOptMeshCache& cache,
                             const qxCollOpSettings& settings, double tolerance)
    : CollOperation(units, cache.GetOrCreate(obstacles, reporter), settings, tolerance) {}

CollOperation::CollOperation(std::int32_t units, const misc::qxAutoPointer<CollOptMesh>& obstacle,
                             const qxCollOpSettings& settings, double tolerance)
    : mUnits(units), mSettings(settings), mObstacle(obstacle), mTools(tolerance, obstacle),
      mFilters(*obstacle) {}

CollOperation::CollOperation(const CollOperation& other)
    : mUnits(other.mUnits), mSettings(other.mSettings), mObstacle(other.mObstacle), mTools(other.mTools),
      mFilters(*mObstacle) {}

void CollOperation::SetToolInfo(const qxToolManager::ToolPtr& tool, const qxCollOpSettings& settings,
                                bool toolBuildFlag) {
    mSettings = settings;
    SetToolInfo(tool, toolBuildFlag);
}
void CollOperation::SetToolInfo(const qxToolManager::ToolPtr& tool, bool toolBuildFlag) {
    mTools.SetToolInfo(tool, mSettings, mUnits, toolBuildFlag);
}

void CollOperation::SetSettings(const qxCollOpSettings& settings) {
    mSettings = settings;
    mTools.SetSettings(settings);
}

bool CollOperation::CheckMove(const qxCollFramePair& move, const qxCollOpToolParams& params) {
    return mMoveCheck.CheckCollision(mTools.GetTool(params), move);
}
std::uint32_t CollOperation::GetCollidingPartsMove(const qxCollFramePair& move,
                                                   const qxCollOpToolParams& params) {
    return mMoveCheck.GetCollidingParts(mTools.GetTool(params), move);
}

} // namespace cc
