#pragma once
#include "qxVemoCollisionChecker/src/qxCollisionChecker.h"
#include "qxVemoCollisionChecker/src/qxToolDynamicCollisionChecker.h"

// Sweeps a tool, the first object, along its move. A tool that can't be swept is checked at places on the
// way. The moves since the last check belong together.
class qxDynamicCollisionChecker : public qxCollisionCheckerDecorator {
public:
    using ToolCheckerPtr = qxAutoPointer<qxToolDynamicCollisionChecker>;
    using ToolPtr = qxToolDynamicCollisionChecker::ToolPtr;
    using Matrix = qxToolDynamicCollisionChecker::Matrix;

    // The parts are the qxToolPartFlags that the tool checker was made for. A collision is graded when it has
    // several depth thresholds.
    qxDynamicCollisionChecker(const CheckerPtr& decorated, const ToolCheckerPtr&, std::uint32_t toolParts,
                              bool gradesCollisions);

    EventPtr Check(bool onlyStatic) override;
    void SetProximityThreshold(const ThresholdPtr&) override;
    void SetIgnoredParts(std::uint32_t firstParts, std::uint32_t secondParts) override;
    void Accept(qxCollisionCheckerSetterVisitor&) override;

    void SetTool(const ToolPtr&);
    void SetToolMove(const Matrix& start, const Matrix& end);
    void SetObstacleMove(const Matrix& start, const Matrix& end);
    // From where they were at the last check. Before the first one there was no move.
    void ToolPlacementChanged(const Matrix&);
    void ObstaclePlacementChanged(const Matrix&);

private:
    void Prepare();
    void BeginMove();
    EventPtr CheckMove();

    ToolCheckerPtr mToolChecker;
    std::uint32_t mToolParts, mCheckedParts;
    bool mGradesCollisions, mIsDynamicUnavailable = false, mWasChecked = false;
    bool mIsResultKnown = false;
    EventPtr mResult;
};
