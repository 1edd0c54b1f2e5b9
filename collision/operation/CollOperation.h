#pragma once
#include "collision/operation/qxRetractContext.h"
#include "collision/operation/qxToolManager.h"

namespace cc {

struct qxAxisLine {
    qxCollFrame::Point point, direction;
};
// Missing values are -1e308.
struct qxDropResult3d {
    bool noContact = true;
    qxCollFrame::Point position{-1e308, -1e308, -1e308}, contactPoint{-1e308, -1e308, -1e308};
};
struct qxDropResult2d {
    bool noContact = true;
    double height = -1e308;
    qxCollFrame::Point contactPoint;
};
struct qxDirectionCollisionResult {
    bool free = true;
    double distance = 1e308; // below 0 when the tool collides already and has to go back
};

// Answers questions about one tool and one obstacle. It serves one thread; copies share only the obstacle.
class CollOperation {
public:
    using Point = qxCollFrame::Point;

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
    bool CheckPosition(const qxCollFrame&, const qxCollOpToolParams&);
    // Bits, see GetPartFlag.
    std::uint32_t GetCollidingPartsMove(const qxCollFramePair&, const qxCollOpToolParams&);
    std::uint32_t GetCollidingPartsPosition(const qxCollFrame&, const qxCollOpToolParams&);
    // When along a move the tool collides, and when first: 1 for never.
    CollisionIntervalList GetCheckInfo(const qxCollFramePair&, const qxCollOpToolParams&,
                                       interact::qxUpdateHandlerExecutant* reporter = nullptr);
    double GetFirstContactParameter(const qxCollFramePair&, const qxCollOpToolParams&);
    qxDirectionCollisionResult FindCollisionAlongDirection(const qxCollFrame&, const Point& direction,
                                                           double length, const qxCollOpToolParams&);

    // Moves a colliding tool along the vector until it is free; the answer is a multiple of the vector.
    double RetractAlongVector(qxCollFrame&, const Point& vector, const qxCollOpToolParams&);
    double RetractStepWithWitness(qxCollFrame&, const Point& vector, const qxCollOpToolParams&,
                                  Point& contactPoint); // one pass

    // Where a tool comes to rest that stands along the line and comes back out of the obstacle, or is let
    // down from above at a point. They need the extender.
    qxDropResult3d DropTool3d(const qxAxisLine&, const qxCollOpToolParams&);
    qxDropResult2d DropTool2d(double x, double y, const qxCollOpToolParams&);
    // Where it first touches when it comes against the line's direction. The contact point isn't looked for.
    qxDropResult3d DropAlongLine(const qxAxisLine&, const qxCollOpToolParams&);
    // The same for an upright tool whose tip comes down from the top of the obstacle to its bottom.
    qxDropResult2d DropVertically(double x, double y, const qxCollOpToolParams&);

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
    double Retract(qxCollFrame&, const Point& vector, const qxCollOpToolParams&, Point* contactPoint);
    // The obstacle's box, grown so far that a tool outside it touches nothing: where the line enters and
    // leaves it.
    std::vector<Point> FindEndsOfTravel(const qxAxisLine&, const qxCollOpToolParams&);

    std::int32_t mUnits;
    qxCollOpSettings mSettings;
    misc::qxAutoPointer<CollOptMesh> mObstacle;
    qxToolManager mTools;
    qxCollFilterManager mFilters;
    qxCheckCollTool mCheck{*mObstacle, mFilters};
};

} // namespace cc
