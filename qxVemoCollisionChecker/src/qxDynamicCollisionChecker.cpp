/*
 * Answers a check with a sweep of the tool's move or, where the sweep can't be prepared, with
 * static checks at places along the way. The setters pass their changes on to mToolChecker and
 * drop the stored result, which Check otherwise returns again. mIsResultKnown also separates the
 * moves: one that finds a known result ends the earlier ones first, while a tool move and an
 * obstacle move before the same check count together.
 */
#include "qxVemoCollisionChecker/src/qxDynamicCollisionChecker.h"

#include "qxVemoCollisionChecker/src/qxCollisionCheckerSetterVisitor.h"

qxDynamicCollisionChecker::qxDynamicCollisionChecker(const CheckerPtr& decorated,
                                                     const ToolCheckerPtr& toolChecker,
                                                     std::uint32_t toolParts, bool gradesCollisions)
    : qxCollisionCheckerDecorator(decorated), mToolChecker(toolChecker), mToolParts(toolParts),
      mCheckedParts(toolParts), mGradesCollisions(gradesCollisions) {
    Prepare();
}

void qxDynamicCollisionChecker::Prepare() {
    mIsDynamicUnavailable = false;
    try {
        mToolChecker->ClearFirstPlacement(); // which moves count is decided here
        mToolChecker->Prepare();
    } catch (...) {
        mIsDynamicUnavailable = true;
    }
}

auto qxDynamicCollisionChecker::Check(bool onlyStatic) -> EventPtr {
    if (onlyStatic) return GetDecoratedChecker()->Check(false);
    if (!mIsResultKnown) mResult = CheckMove();
    // Set after CheckMove has returned, so that a check that throws is tried again by the next
    // one.
    mIsResultKnown = mWasChecked = true;
    return mResult;
}

auto qxDynamicCollisionChecker::CheckMove() -> EventPtr {
    if (mCheckedParts == 0) return {};
    if (mIsDynamicUnavailable) {
        qxInterpolationChecker interpolation(mToolChecker->GetInterpolatedRelativePlacements());
        GetDecoratedChecker()->Accept(interpolation);
        return interpolation.GetResult();
    }
    const EventPtr event = mToolChecker->Check();
    // With a single depth of 0.1, the sweep gives a left margin of 0.1; it is reported as 0, as
    // qxStaticCollisionChecker does with a single depth.
    if (auto* collision = dynamic_cast<qxVemoCollisionEvent*>(event.Get()); collision && !mGradesCollisions) {
        collision->SetLeftMargin(0);
        collision->SetRightMargin(0);
    }
    return event;
}

void qxDynamicCollisionChecker::SetProximityThreshold(const ThresholdPtr& threshold) {
    GetDecoratedChecker()->SetProximityThreshold(threshold);
    mToolChecker->SetProximityThreshold(threshold);
    mIsResultKnown = false;
}

void qxDynamicCollisionChecker::SetIgnoredParts(std::uint32_t firstParts, std::uint32_t secondParts) {
    GetDecoratedChecker()->SetIgnoredParts(firstParts, secondParts);
    mCheckedParts = mToolParts & ~firstParts;
    // For mToolParts 6 and firstParts 2, 4 is left to check. With no part left, the tool checker
    // keeps its old parts, and CheckMove answers before using it.
    if (mCheckedParts != 0) mToolChecker->SetToolParts(mCheckedParts);
    mIsResultKnown = false;
}

void qxDynamicCollisionChecker::Accept(qxCollisionCheckerSetterVisitor& visitor) {
    visitor.Visit(*this);
}

void qxDynamicCollisionChecker::SetTool(const ToolPtr& tool) {
    mWasChecked = mIsResultKnown = false;
    try {
        mToolChecker->SetTool(tool);
    } catch (...) {
        // Returning here keeps the flag, which Prepare would clear, so checks fall back on
        // interpolation.
        mIsDynamicUnavailable = true;
        return;
    }
    Prepare();
}

// What moved before the last check stands still now.
void qxDynamicCollisionChecker::BeginMove() {
    if (mIsResultKnown) mToolChecker->EndMoves();
    mIsResultKnown = false;
}

void qxDynamicCollisionChecker::SetToolMove(const Matrix& start, const Matrix& end) {
    BeginMove();
    mToolChecker->SetToolMove(start, end);
}
void qxDynamicCollisionChecker::SetObstacleMove(const Matrix& start, const Matrix& end) {
    BeginMove();
    mToolChecker->SetObstacleMove(start, end);
}
void qxDynamicCollisionChecker::ToolPlacementChanged(const Matrix& placement) {
    // Before any check with this tool there is no earlier place to come from, so the move starts
    // and ends here.
    if (!mWasChecked) return SetToolMove(placement, placement);
    BeginMove();
    mToolChecker->ToolPlacementChanged(placement);
}
void qxDynamicCollisionChecker::ObstaclePlacementChanged(const Matrix& placement) {
    if (!mWasChecked) return SetObstacleMove(placement, placement);
    BeginMove();
    mToolChecker->ObstaclePlacementChanged(placement);
}
