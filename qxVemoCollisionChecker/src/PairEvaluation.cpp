#include "collision/solid/FindDeepestLevel.h"
#include "geometry/core/qxPlacementInterpolation.h"
#include "qxVemoCollisionChecker/src/qxVemoCollisionCheckerImpl.h"

#include <algorithm>

using col::core::qxColChecker;
using col::core::qxColObject;

namespace {

using Matrix = qxVemoCollisionCheckerImpl::Matrix;

// Where the first object is, seen from the second one, at the steps of the latest move.
std::vector<Matrix> SampleRelativeMotion(const qxVemoCollisionPairEntry& pair) {
    constexpr std::uint32_t lengthPerStep = 3, fewestSteps = 10, mostSteps = 500;
    const qxColObject &first = *pair.first->base, &second = *pair.second->base;
    const auto startOf = [](const qxColObject& object) { return object.previous.value_or(object.placement); };
    const Matrix start = startOf(second).GetInverse() * startOf(first);
    const Matrix end = second.placement.GetInverse() * first.placement;
    const double way =
        (qxTPoint3d<double>(end.GetTranslation()) - qxTPoint3d<double>(start.GetTranslation())).Length();
    const std::uint32_t steps =
        way < lengthPerStep * mostSteps ? std::uint32_t(way) / lengthPerStep : mostSteps;
    return cadcam::InterpolateMatrices(start, end, std::max(steps, fewestSteps));
}

} // namespace

void qxVemoCollisionCheckerImpl::CheckPair(qxVemoCollisionPairRecord& record, std::uint8_t mode) {
    qxVemoCollisionPairEntry& pair = *record.entry;
    if (!pair.dynamicCapable || pair.staticOnly) mode = Static;
    const Outcome outcome = mode == Static ? EvaluateThresholds(pair, *pair.checker, TestStatic)
                            : mode == Dynamic && !pair.checker->dynamicEntries.empty()
                                ? EvaluateThresholds(pair, *pair.checker, TestDynamic)
                                : TestAlongMotion(pair);
    std::optional<qxVemoPairResult> result;
    if (outcome == Outcome::Collision) {
        qxVemoCollisionData data;
        data.firstIsTool = pair.first->IsTool();
        data.first = ComputeMargins(pair, *pair.first, pair.firstDepthCheckers, mode);
        data.second = ComputeMargins(pair, *pair.second, pair.secondDepthCheckers, mode);
        result = {FirstOf(pair.key), SecondOf(pair.key), data};
    } else if (outcome == Outcome::Proximity) {
        const qxTPoint3d<double>& threshold = pair.thresholds[std::size_t(pair.zone)];
        const auto& given = pair.givenThresholds;
        const auto position = std::find(given.begin(), given.end(), threshold) - given.begin();
        result = {FirstOf(pair.key), SecondOf(pair.key),
                  qxVemoProximityData{threshold, std::int32_t(position)}};
    }
    record.SetResult(result);
    record.needsCheck = false;
}

qxVemoCollisionCheckerImpl::Outcome
qxVemoCollisionCheckerImpl::EvaluateThresholds(qxVemoCollisionPairEntry& pair, qxColChecker& checker,
                                               Evaluator isHit) {
    if (!pair.thresholds.empty()) {
        const auto count = std::int32_t(pair.thresholds.size());
        const std::int32_t zone = solid::FindDeepestLevel(count, pair.zone, [&](std::int32_t level) {
            SetZoneDistances(pair, checker, level);
            return isHit(checker);
        });
        pair.zone = std::max(zone, 0);
        if (zone < 0) return Outcome::None;
        if (zone != count - 1) return Outcome::Proximity;
    }
    checker.SetSafetyDistances(0, 0, 0);
    if (isHit(checker)) return Outcome::Collision;
    return pair.thresholds.empty() ? Outcome::None : Outcome::Proximity;
}

void qxVemoCollisionCheckerImpl::SetZoneDistances(const qxVemoCollisionPairEntry& pair, qxColChecker& checker,
                                                  std::int32_t zone) {
    const qxTPoint3d<double>& threshold = pair.thresholds[std::size_t(zone)];
    const double base = std::max(pair.baseDistance, 0.0);
    checker.SetSafetyDistances(threshold.x + base, threshold.y + base, threshold.z + base);
}

bool qxVemoCollisionCheckerImpl::TestStatic(const qxColChecker& checker) {
    return std::any_of(checker.staticEntries.begin(), checker.staticEntries.end(),
                       [](const auto& entry) { return !entry.ignored && entry.checker->TestLevel(0); });
}

// Moves copies: other pairs test the objects themselves at the same time.
qxVemoCollisionCheckerImpl::Outcome
qxVemoCollisionCheckerImpl::TestAlongMotion(qxVemoCollisionPairEntry& pair) {
    if (!pair.motionChecker)
        pair.motionChecker = MakeCheckerObject(pair.first->base->Clone(), pair.second->base->Clone());
    qxColChecker& checker = *pair.motionChecker;
    for (std::size_t i = 0; i < checker.staticEntries.size(); ++i)
        checker.staticEntries[i].ignored = pair.checker->staticEntries[i].ignored;
    checker.second->SetPlacement(Matrix());
    for (const Matrix& placement : SampleRelativeMotion(pair)) {
        checker.first->SetPlacement(placement);
        const Outcome outcome = EvaluateThresholds(pair, checker, TestStatic);
        if (outcome != Outcome::None) return outcome;
    }
    return Outcome::None;
}

bool qxVemoCollisionCheckerImpl::TestComponentAlongMotion(const qxVemoCollisionPairEntry& pair,
                                                          const qxColChecker& checker) {
    checker.second->SetPlacement(Matrix());
    for (const Matrix& placement : SampleRelativeMotion(pair)) {
        checker.first->SetPlacement(placement);
        if (TestStatic(checker)) return true;
    }
    return false;
}

// Brackets the depth between the last one at which the objects still collide and the first at which they
// don't.
qxVemoMargins qxVemoCollisionCheckerImpl::ComputeMargins(const qxVemoCollisionPairEntry& pair,
                                                         const qxVemoObjectRecord& record,
                                                         const DepthCheckers& checkers, std::uint8_t mode) {
    qxVemoMargins margins;
    if (!checkers.empty()) margins.left = record.tolerance;
    for (const auto& [depth, checker] : checkers) {
        if (!checker->first || !checker->second) continue;
        const auto follow = [](qxColObject& object, const std::shared_ptr<qxColObject>& base) {
            if (!base || &object == base.get()) return;
            object.SetPlacement(base->placement);
            object.SetPreviousPlacement(base->previous);
        };
        follow(*checker->first, pair.first->base);
        follow(*checker->second, pair.second->base);
        const bool isHit = mode != Dynamic                    ? TestStatic(*checker)
                           : !checker->dynamicEntries.empty() ? TestDynamic(*checker)
                                                              : TestComponentAlongMotion(pair, *checker);
        if (!isHit) {
            margins.right = depth;
            return margins;
        }
        margins.left = depth;
    }
    return margins;
}
