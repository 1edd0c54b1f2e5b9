#pragma once
#include "collision/operation/CollOperation.h"
#include "qxVemoCollisionChecker/include/ProximityThreshold.h"
#include "qxVemoCollisionChecker/include/qxVemoObjectInterferenceEvent.h"

#include <set>

// Checks a tool against a mesh while both move, everywhere between their placements. The verdict lasts until
// one of them is moved.
class qxToolDynamicCollisionChecker {
public:
    using Matrix = cadcam::qxMatrix<float, 4, 4>;
    using ToolPtr = misc::qxAutoPointer<const cadcam::qxTool>;

    qxToolDynamicCollisionChecker(const ToolPtr&, std::uint32_t toolParts, const cc::MeshPtr& obstacle,
                                  double tolerance, const std::set<double>& depthThresholds,
                                  const misc::qxAutoPointer<ProximityThreshold>&, cc::CollOptMeshCache&);

    // Until the first check, and after another tool, an object has been where it is now.
    void SetToolMove(const Matrix& start, const Matrix& end) { SetMove(mTool, start, end); }
    void SetObstacleMove(const Matrix& start, const Matrix& end) { SetMove(mObstacle, start, end); }
    void ToolPlacementChanged(const Matrix& placement) { SetMove(mTool, mTool.end, placement); }
    void ObstaclePlacementChanged(const Matrix& placement) { SetMove(mObstacle, mObstacle.end, placement); }
    // Both stay where their moves have ended.
    void EndMoves() {
        SetMove(mTool, mTool.end, mTool.end);
        SetMove(mObstacle, mObstacle.end, mObstacle.end);
    }
    void ClearFirstPlacement() { mIsFirstPlacement = false; }
    void SetProximityThreshold(const misc::qxAutoPointer<ProximityThreshold>&);
    void SetTool(const ToolPtr&);           // a revolved one, wider than the tolerance
    void SetToolParts(std::uint32_t parts); // those that count

    // Builds the tool for the smallest depth, so that the first check doesn't wait for it.
    void Prepare();
    // A collision event with its margins, a proximity event, or nothing. The event has no objects.
    misc::qxAutoPointer<qxVemoObjectInterferenceEvent> Check();

    // Of the tool in the obstacle's coordinates.
    cc::qxCollFramePair GetRelativeMotion() const;
    Matrix GetRelativeStartPlacement() const;
    Matrix GetRelativeEndPlacement() const;
    std::vector<Matrix> GetInterpolatedRelativePlacements() const;

private:
    struct Move {
        Matrix start, end;
    };
    void SetMove(Move&, const Matrix& start, const Matrix& end);
    bool DoesCollide(const cc::qxCollOpToolParams&);
    misc::qxAutoPointer<qxVemoObjectInterferenceEvent> MakeProximityEvent();
    misc::qxAutoPointer<qxVemoObjectInterferenceEvent> MakeCollisionEvent();
    void PrepareDepthThresholds();

    std::unique_ptr<cc::CollOperation> mOperation;
    Move mTool, mObstacle;
    enum { Unknown, Free, Colliding } mVerdict = Unknown;
    bool mIsFirstPlacement = true;
    std::set<double> mDepthThresholds;
    std::size_t mPreparedCount = 0; // thresholds behind the first whose tools exist
    double mProximityThreshold;
};
