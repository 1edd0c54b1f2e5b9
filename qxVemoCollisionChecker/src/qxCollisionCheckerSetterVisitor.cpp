/*
 * Carries out requests that depend on the kind of checker, which Accept settles by calling the
 * matching Visit, and throws for a kind that can't serve the request.
 */
#include "qxVemoCollisionChecker/src/qxCollisionCheckerSetterVisitor.h"

#include "qxVemoCollisionChecker/include/qxVemoCollisionCheckException.h"

void qxCollisionCheckerSetterVisitor::Visit(qxCollisionChecker&) {
    throw qxVemoCollisionCheckException(qxVemoCollisionCheckException::VisitingAbstractClass);
}

void qxInterpolationChecker::Visit(qxDynamicCollisionChecker&) {
    throw qxVemoCollisionCheckException(qxVemoCollisionCheckException::InterpolationNotSupported);
}

void qxTransformCollisionCheckerUpdater::Visit(qxDynamicCollisionChecker& checker) {
    if (mTool && mIsNewTool) {
        checker.SetTool(mTool);
        // The tool has to be set first, as SetTool starts the moves afresh. Without a start, this
        // move begins where it ends, so the tool stands still.
        checker.SetToolMove(mStart ? *mStart : mPlacement, mPlacement);
    } else if (mTool) {
        mStart ? checker.SetToolMove(*mStart, mPlacement) : checker.ToolPlacementChanged(mPlacement);
    } else {
        mStart ? checker.SetObstacleMove(*mStart, mPlacement) : checker.ObstaclePlacementChanged(mPlacement);
    }
}
