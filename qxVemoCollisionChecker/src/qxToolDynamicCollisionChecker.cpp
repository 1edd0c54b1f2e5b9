/*
 * Sweeps a tool along its move relative to an obstacle and tells how deep it collides. Tool and
 * obstacle each have a start and an end; GetRelativeMotion turns both into one motion of the tool
 * in the obstacle's frame, which DoesCollide tests for a given depth or proximity. Check tries the
 * proximity threshold first, if there is one, then the depths in rising order. mVerdict remembers
 * the outcome until a setter resets it. mPreparedCount belongs to the current tool, so a new tool
 * needs PrepareDepthThresholds.
 */
#include "qxVemoCollisionChecker/src/qxToolDynamicCollisionChecker.h"

#include "geometry/core/qxPlacementInterpolation.h"
#include "misc/src/qxUpdateHandlerStatistics.h"
#include "qxVemoCollisionChecker/include/qxVemoCollisionCheckException.h"
#include "tools/qxRevolvedTool.h"
#include "tools/qxToolTypeQuery.h"

using misc::qxAutoPointer;

namespace {

double GetFirst(const qxAutoPointer<ProximityThreshold>& threshold) {
    return threshold ? threshold->GetFirstThreshold().x : 0;
}

cc::qxCollOpSettings GetSettings(std::uint32_t parts) {
    cc::qxCollOpSettings settings;
    settings.cuttingActive = settings.cuttingPartFlag = parts & cadcam::qxCuttingPartFlag;
    settings.nonCuttingActive = parts & cadcam::qxNonCuttingPartFlag;
    settings.arborActive = parts & cadcam::qxArborFlag;
    settings.holderActive = parts & cadcam::qxHolderFlag;
    return settings;
}

// The tool's own axis; a body of revolution looks the same however it is turned about it.
cc::qxCollFrame GetFrame(const qxToolDynamicCollisionChecker::Matrix& placement) {
    return {cc::qxCollFrame::Point(placement.GetTranslation()),
            {placement[2], placement[6], placement[10]},
            {1, 0, 0}};
}

bool IsTurnedOver(const cc::qxCollFramePair& motion) {
    // For unit axes this takes in directions up to about 0.001 rad, or 0.06 degrees, from
    // opposite.
    constexpr double practicallyOpposite = 1e-6; // squared length of the sum of two directions
    return (motion.start.axis + motion.end.axis).Length2() < practicallyOpposite;
}

} // namespace

qxToolDynamicCollisionChecker::qxToolDynamicCollisionChecker(
    const ToolPtr& tool, std::uint32_t toolParts, const cc::MeshPtr& obstacle, double tolerance,
    const std::set<double>& depthThresholds, const qxAutoPointer<ProximityThreshold>& proximity,
    cc::CollOptMeshCache& obstacles)
    : mDepthThresholds(depthThresholds), mProximityThreshold(GetFirst(proximity)) {
    interact::qxUpdateHandlerManager progress(
        qxAutoPointer<interact::qxUpdateHandlerOperationTree>(new interact::qxUpdateHandlerOperationTree(
            qxAutoPointer<interact::qxUpdateHandlerInterface>(new interact::qxUpdateHandlerGeneric))));
    mOperation = std::make_unique<cc::CollOperation>(*progress.GetRootExecutant(), tool->GetUnits(),
                                                     std::vector<cc::MeshPtr>{obstacle}, obstacles,
                                                     GetSettings(toolParts), tolerance);
    mOperation->SetToolInfo(tool, false);
    PrepareDepthThresholds();
}

void qxToolDynamicCollisionChecker::SetMove(Move& move, const Matrix& start, const Matrix& end) {
    // A first placement has nowhere to come from, so its start is dropped and the object stands
    // still at the end.
    move = {mIsFirstPlacement ? end : start, end};
    mVerdict = Unknown;
}

void qxToolDynamicCollisionChecker::SetProximityThreshold(
    const qxAutoPointer<ProximityThreshold>& threshold) {
    mIsFirstPlacement = false;
    mVerdict = Unknown;
    mProximityThreshold = GetFirst(threshold);
}

void qxToolDynamicCollisionChecker::SetTool(const ToolPtr& tool) {
    const double radius = cadcam::qxToolCaster::CastToRevolvedTool(*tool).GetDiameter() / 2;
    // Comes before any change, so a refused tool leaves the earlier one in use. With a tolerance
    // of 3, a diameter of 6 is refused and 6.1 passes.
    if (mOperation->GetTolerance() + 1e-12 >= radius)
        throw qxVemoCollisionCheckException(qxVemoCollisionCheckException::ProfileToleranceTooLarge);
    mObstacle.start = mObstacle.end;
    mVerdict = Unknown;
    mOperation->SetToolInfo(tool, false);
    PrepareDepthThresholds();
    mIsFirstPlacement = true;
}

void qxToolDynamicCollisionChecker::SetToolParts(std::uint32_t parts) {
    mOperation->SetSettings(GetSettings(parts));
    mVerdict = Unknown;
}

bool qxToolDynamicCollisionChecker::DoesCollide(const cc::qxCollOpToolParams& tool) {
    const cc::qxCollFramePair motion = GetRelativeMotion();
    if (!IsTurnedOver(motion)) return mOperation->CheckMove(motion, tool);
    // It may have turned either way, so the turn itself is left out.
    cc::qxCollFrame beforeTurn = motion.start, afterTurn = motion.end;
    // Both halves meet midway: on a way from x 0 to x 10, the first goes to 5 with the start axis,
    // the second on from 5 with the end axis.
    beforeTurn.origin = afterTurn.origin = (motion.start.origin + motion.end.origin) / 2;
    return mOperation->CheckMove({motion.start, beforeTurn}, tool) ||
           mOperation->CheckMove({afterTurn, motion.end}, tool);
}

void qxToolDynamicCollisionChecker::Prepare() {
    // Lets the exception through if even the smallest depth can't be prepared;
    // qxDynamicCollisionChecker then turns to interpolation.
    if (!mDepthThresholds.empty()) mOperation->GetToolExtent({*mDepthThresholds.begin(), 0, 0});
}

// A tool that can't be shrunk so far has no collision of that depth.
void qxToolDynamicCollisionChecker::PrepareDepthThresholds() {
    mPreparedCount = 0;
    try {
        for (auto depth = mDepthThresholds.begin(); depth != mDepthThresholds.end(); ++depth) {
            // The first depth is left to Prepare, which reports its failure, so the count covers
            // those after it. If of 0.1, 0.5 and 1 the last one throws, the count ends at 1.
            if (depth == mDepthThresholds.begin()) continue;
            mOperation->GetToolExtent({*depth, 0, 0});
            ++mPreparedCount;
        }
    } catch (...) {
    }
}

qxAutoPointer<qxVemoObjectInterferenceEvent> qxToolDynamicCollisionChecker::Check() {
    if (mVerdict == Colliding) return qxAutoPointer<qxVemoObjectInterferenceEvent>(new qxVemoCollisionEvent);
    if (mVerdict == Free) return {};
    qxAutoPointer<qxVemoObjectInterferenceEvent> event;
    if (mProximityThreshold != 0) event = MakeProximityEvent();
    // Where not even the tool with the proximity threshold around it hits, it can't collide
    // itself, so the depths are spared.
    if (mProximityThreshold == 0 || event) {
        if (const auto collision = MakeCollisionEvent()) {
            event = collision;
            mVerdict = Colliding;
        }
    }
    // Not reached when a sweep throws, so the verdict stays unknown and the next check tries
    // again.
    if (mVerdict == Unknown) mVerdict = Free;
    mIsFirstPlacement = false;
    return event;
}

qxAutoPointer<qxVemoObjectInterferenceEvent> qxToolDynamicCollisionChecker::MakeProximityEvent() {
    if (!DoesCollide({0, mProximityThreshold, mProximityThreshold})) return {};
    return qxAutoPointer<qxVemoObjectInterferenceEvent>(
        new qxVemoProximityEvent({}, {}, mProximityThreshold, -1));
}

qxAutoPointer<qxVemoObjectInterferenceEvent> qxToolDynamicCollisionChecker::MakeCollisionEvent() {
    if (mDepthThresholds.empty())
        throw qxVemoCollisionCheckException(qxVemoCollisionCheckException::UnknownException);
    double left = 0, right = 0;
    bool isAnyHit = false;
    std::size_t count = 0;
    for (const double depth : mDepthThresholds) {
        // With mPreparedCount at 1, the depths at index 0 and 1 are swept, and the one at index 2
        // becomes the right margin without a sweep.
        if (count++ > mPreparedCount) { // nothing is left of the tool at this depth
            right = depth;
            break;
        }
        try {
            if (!DoesCollide({depth, 0, 0})) {
                right = depth;
                break;
            }
        } catch (...) {
            // A failure at the first depth leaves the question open and goes to the caller; after
            // a hit, the depth found so far is kept and right stays 0.
            if (!isAnyHit) throw;
            mPreparedCount = 0; // what is known of the depth has to do
            break;
        }
        left = depth;
        isAnyHit = true;
    }
    if (!isAnyHit) return {};
    return qxAutoPointer<qxVemoObjectInterferenceEvent>(new qxVemoCollisionEvent({}, {}, left, right));
}

// Not by the constructor, which refuses a tool that is turned over.
cc::qxCollFramePair qxToolDynamicCollisionChecker::GetRelativeMotion() const {
    cc::qxCollFramePair motion;
    motion.start = GetFrame(GetRelativeStartPlacement());
    motion.end = GetFrame(GetRelativeEndPlacement());
    return motion;
}
auto qxToolDynamicCollisionChecker::GetRelativeStartPlacement() const -> Matrix {
    // An obstacle's move becomes the opposite move of the tool: if it goes from x 0 to x 10
    // unturned while the tool stands, the tool's relative x falls by 10.
    return mObstacle.start.GetInverse() * mTool.start;
}
auto qxToolDynamicCollisionChecker::GetRelativeEndPlacement() const -> Matrix {
    return mObstacle.end.GetInverse() * mTool.end;
}
auto qxToolDynamicCollisionChecker::GetInterpolatedRelativePlacements() const -> std::vector<Matrix> {
    constexpr double unitsPerStep = 3, fewest = 10, most = 500;
    const Matrix start = GetRelativeStartPlacement(), end = GetRelativeEndPlacement();
    const double way = (end.GetTranslation() - start.GetTranslation()).Length();
    // A way of 100.7 gives floor(100 / 3) = 33 steps. A short way or a pure turn gets 10, and
    // anything from 1500 on gets 500.
    const auto steps = std::uint32_t(std::clamp(std::floor(std::floor(way) / unitsPerStep), fewest, most));
    return cadcam::InterpolateMatrices(start, end, steps);
}
