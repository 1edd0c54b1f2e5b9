#pragma once
#include "collision/operation/qxCheckCollToolDynamic.h"
#include "collision/operation/qxToolManager.h"

namespace cc {

// Answers questions about one tool and one obstacle. It serves one thread; copies share only the obstacle.
class CollOperation {
public:
    // The obstacle comes from the cache, and is built when it isn't there.
    CollOperation(interact::qxUpdateHandlerExecutant&, std::int32_t units,
                  const std::vector<MeshPtr>& obstacles, CollOptMeshCache&, const qxCollOpSettings&,
                  double tolerance);
    CollOperation(std::int32_t units, const misc::qxAutoPointer<CollOptMesh>&, const qxCollOpSettings&,
                  double tolerance);
    CollOperation(const CollOperation&);
    CollOperation& operator=(const CollOperation&) = delete;

    // Every question below needs a tool.
    void SetToolInfo(const qxToolManager::ToolPtr&, const qxCollOpSettings&, bool toolBuildFlag);
    void SetToolInfo(const qxToolManager::ToolPtr&, bool toolBuildFlag);
    const qxCollOpSettings& GetSettings() const { return mSettings; }
    void SetSettings(const qxCollOpSettings&); // the tool stays

    // The move is that of the tool's tip in the obstacle's coordinates.
    bool CheckMove(const qxCollFramePair&, const qxCollOpToolParams&);
    std::uint32_t GetCollidingPartsMove(const qxCollFramePair&, const qxCollOpToolParams&); // see GetPartFlag

    double GetTolerance() const { return mTools.GetTolerance(); }
    const misc::qxAutoPointer<CollOptMesh>& GetMesh() const { return mObstacle; }
    double GetGridDiagonal() const { return mObstacle->GetDiagonal(); }
    const CollOptMesh::Box& GetMeshBox() const { return mObstacle->GetMeshBox(); }
    double GetToolExtent(const qxCollOpToolParams& params) { return mTools.GetTool(params).GetDiagonal(); }
    bool IsExtenderActive(const qxCollOpToolParams& params) {
        return mTools.GetTool(params).GetPart(qxExtender).isActive;
    }
    void RewindFilters() { mFilters.Rewind(); }

private:
    std::int32_t mUnits;
    qxCollOpSettings mSettings;
    misc::qxAutoPointer<CollOptMesh> mObstacle;
    qxToolManager mTools;
    qxCollFilterManager mFilters;
    qxCheckCollToolDynamic mMoveCheck{*mObstacle, mFilters};
};

} // namespace cc
