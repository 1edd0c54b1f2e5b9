#include "collision/solid/FindDeepestLevel.h"
#include "geometry/core/MatrixColumns.h"
#include "geometry/core/qxPlacementInterpolation.h"
#include "qxVemoCollisionChecker/src/qxVemoCollisionCheckerImpl.h"
#include "tools/qxTool.h"

#include <algorithm>
#include <cmath>

using col::core::qxColChecker;
using col::core::qxColObject;

namespace {

using Matrix = qxVemoCollisionCheckerImpl::Matrix;
using Box = cadcam::qx3dBoundingBox<double>;
using Point = qxTPoint3d<double>;

Point FarthestCorner(const Box& box) {
    return {std::max(-box.min.x, box.max.x), std::max(-box.min.y, box.max.y),
            std::max(-box.min.z, box.max.z)};
}

// What no point of an object within the box exceeds when it moves from the start to the end. The placements
// may scale it.
double GetLongestWay(const Matrix& start, const Matrix& end, const Box& box) {
    Point farthest = FarthestCorner(box);
    for (int axis = 0; axis < 3; ++axis) farthest[axis] *= cadcam::GetColumn(end, axis).Length();
    return (Point(end.GetTranslation()) - Point(start.GetTranslation())).Length() +
           cadcam::GetFastestTurn(start, end) * farthest.Length();
}

Box PlaceBox(const Box& box, const Matrix& placement) {
    const qxMatrix<double, 4, 4> matrix(placement);
    Box placed;
    for (int i = 0; i < 8; ++i) {
        Point corner(i & 1 ? box.min.x : box.max.x, i & 2 ? box.min.y : box.max.y,
                     i & 4 ? box.min.z : box.max.z);
        corner.Transform(matrix, false);
        placed.Add(corner);
    }
    return placed;
}

// Within any of the pair's distances. All sides are looked at, as this takes less time than foreseeing
// wrongly which one tells two boxes apart.
bool AreNear(const Box& a, const Box& b, const Point& margins) {
    const auto isBeyond = [](double min, double max, double gap) {
        constexpr double rounding = 1e-12; // of boxes that touch
        return min - gap > max + rounding * (std::abs(min) + std::abs(max));
    };
    const Point gap = margins * 2;
    return !(isBeyond(a.min.x, b.max.x, gap.x) | isBeyond(b.min.x, a.max.x, gap.x) |
             isBeyond(a.min.y, b.max.y, gap.y) | isBeyond(b.min.y, a.max.y, gap.y) |
             isBeyond(a.min.z, b.max.z, gap.z) | isBeyond(b.min.z, a.max.z, gap.z));
}

bool IsInInches(const qxVemoObjectRecord& record) {
    if (const auto* tool = std::get_if<qxVemoToolSource>(&record.source))
        return tool->tool->GetUnits() == measures::qxInch;
    const auto* mesh = std::get_if<qxAutoPointer<qxTMesh<float>>>(&record.source);
    return mesh && (*mesh)->GetUnits() == measures::qxInch;
}

// Where the first object is near the second one during the latest move, as if the second one had stood at its
// end all the time.
std::vector<Matrix> SampleRelativeMotion(const qxVemoCollisionPairEntry& pair) {
    constexpr double millimetresPerStep = 3;
    constexpr std::uint32_t fewestSteps = 10, mostSteps = 500;
    const qxColObject &first = *pair.first->base, &second = *pair.second->base;
    const std::uint64_t pastMoves = pair.checker->pastMoves;
    const Matrix start = second.GetStart(pastMoves).GetInverse() * first.GetStart(pastMoves);
    const Matrix end = second.placement.GetInverse() * first.placement;
    const double way =
        GetLongestWay(second.placement * start, first.placement, first.unmovedBox) *
        (IsInInches(*pair.first) || IsInInches(*pair.second) ? measures::GetInchToMetricFactor() : 1);
    const std::uint32_t steps =
        way < millimetresPerStep * mostSteps ? std::uint32_t(way / millimetresPerStep) : mostSteps;
    std::vector<Matrix> placements = cadcam::InterpolateMatrices(start, end, std::max(steps, fewestSteps));
    // Blends have axes of length 1 and no mirrored sides.
    Matrix shape;
    if (!placements.empty() && end.IsMirroringOrNonRigid()) shape = placements.back().GetInverse() * end;
    for (Matrix& placement : placements) placement = second.placement * placement * shape;
    std::erase_if(placements, [&](const Matrix& placement) {
        return !AreNear(PlaceBox(first.unmovedBox, placement), second.box, pair.boxMargins);
    });
    return placements;
}

// Placements that a host adds up from many turns in single precision are a little off, and do so, too.
bool KeepsSize(const Matrix& placement) {
    constexpr double negligible = 1e-3;
    for (int axis = 0; axis < 3; ++axis)
        if (!(std::abs(cadcam::GetColumn(placement, axis).Length() - 1) <= negligible)) return false;
    return true;
}

// Sweeps take both objects in their own sizes.
bool CanBeSwept(const qxVemoCollisionPairEntry& pair) {
    return !pair.checker->dynamicEntries.empty() && KeepsSize(pair.first->base->placement) &&
           KeepsSize(pair.second->base->placement);
}

// The box that an object had at the origin, moved with it: where a turned object is, it fits far better than
// one along the axes of the world.
struct TurnedBox {
    TurnedBox(const Box& box, const Matrix& placement)
        : middle(placement.GetTranslation()), size(middle.Length()) {
        for (int axis = 0; axis < 3; ++axis) {
            sides[axis] = Point(cadcam::GetColumn(placement, axis));
            middle += sides[axis] * ((box.min[axis] + box.max[axis]) / 2);
            halfEdges[axis] = sides[axis] * ((box.max[axis] - box.min[axis]) / 2);
            size += sides[axis].Length() * std::max(std::abs(box.min[axis]), std::abs(box.max[axis]));
        }
    }

    Point middle, sides[3], halfEdges[3];
    double size; // of the numbers that went into it
};

bool AreNear(const TurnedBox& a, const TurnedBox& b, const Point& margins) {
    constexpr double rounding = 1e-6; // more than the tests themselves are unsure of
    const double unsure = rounding * (a.size + b.size);
    const Point between = b.middle - a.middle, gap = margins * 2 + Point(unsure, unsure, unsure);
    for (const TurnedBox* box : {&a, &b})
        for (const Point& side : box->sides) {
            double reach = gap.x * std::abs(side.x) + gap.y * std::abs(side.y) + gap.z * std::abs(side.z);
            for (int i = 0; i < 3; ++i)
                reach += std::abs(Dot(a.halfEdges[i], side)) + std::abs(Dot(b.halfEdges[i], side));
            if (std::abs(Dot(between, side)) > reach) return false;
        }
    return true;
}

bool BoxesOverlap(const qxVemoCollisionPairRecord& record) {
    const qxColObject &a = *record.first->base, &b = *record.second->base;
    return AreNear(a.box, b.box, record.boxMargins) &&
           AreNear(TurnedBox(a.unmovedBox, a.placement), TurnedBox(b.unmovedBox, b.placement),
                   record.boxMargins);
}

// During the latest move. Whichever object is followed from the other one, and however their moves are
// blended: none of its points was farther from where it is now than the way.
bool MayHaveMet(const qxVemoCollisionPairRecord& record) {
    if (!record.entry->dynamicCapable || record.entry->staticOnly) return BoxesOverlap(record);
    constexpr double sharpEdge = 1.5; // sweeps don't round the edges of a tool that they grow
    const qxColObject &a = *record.first->base, &b = *record.second->base;
    const double shift = a.GetWay().shift + b.GetWay().shift, turn = a.GetWay().turn + b.GetWay().turn;
    double way = shift;
    if (turn > 0) {
        const auto reachOf = [](const qxColObject& object) {
            const Point origin(object.placement.GetTranslation());
            return FarthestCorner({object.box.min - origin, object.box.max - origin}).Length();
        };
        const Point between(a.placement.GetTranslation() - b.placement.GetTranslation());
        way += turn * (between.Length() + shift + reachOf(a) + reachOf(b));
    }
    return AreNear(a.box, b.box, record.boxMargins * sharpEdge + Point(way, way, way) / 2);
}

// A pair follows each move once, also when the host checks one object after another: what hasn't moved since
// stands still.
void EndFollowedMoves(qxVemoCollisionPairEntry& pair) {
    if (std::max(pair.first->base->latestMove, pair.second->base->latestMove) > pair.followedMoves)
        pair.checker->pastMoves = pair.followedMoves;
}

} // namespace

// Whether the pair still needs its check: most pairs of a machine are far apart, which their boxes tell.
bool qxVemoCollisionCheckerImpl::IsNearAndChanged(std::size_t index) {
    qxVemoPairState& state = pairStates[index];
    const qxVemoCollisionPairRecord& record = pairRecords[index];
    if (state == qxVemoPairState::NeedsCheck &&
        !(checkMode == Static ? BoxesOverlap(record) : MayHaveMet(record))) {
        state = qxVemoPairState::NoResult;
        if (checkMode != Static) {
            EndFollowedMoves(*record.entry);
            record.entry->followedMoves = moveCount;
        }
    }
    return state == qxVemoPairState::NeedsCheck;
}

void qxVemoCollisionCheckerImpl::CheckPair(std::size_t index, std::uint8_t mode) {
    qxVemoCollisionPairRecord& record = pairRecords[index];
    qxVemoCollisionPairEntry& pair = *record.entry;
    if (!pair.dynamicCapable || pair.staticOnly)
        mode = Static;
    else if (mode == Dynamic && !CanBeSwept(pair))
        mode = AlongMotion;
    if (mode != Static) EndFollowedMoves(pair);
    const Outcome outcome = mode == Static    ? EvaluateThresholds(pair, *pair.checker, TestStatic)
                            : mode == Dynamic ? TestSwept(pair)
                                              : TestAlongMotion(pair);
    if (outcome == Outcome::Collision) {
        if (!pair.hasDepthCheckers) MakeDepthCheckers(pair);
        qxVemoCollisionData data;
        data.firstIsTool = pair.first->IsTool();
        data.first = ComputeMargins(pair, *pair.first, pair.firstDepthCheckers, mode);
        data.second = ComputeMargins(pair, *pair.second, pair.secondDepthCheckers, mode);
        record.result = {FirstOf(pair.key), SecondOf(pair.key), data};
    } else if (outcome == Outcome::Proximity) {
        const qxTPoint3d<double>& threshold = pair.thresholds[std::size_t(pair.zone)];
        const auto& given = pair.givenThresholds;
        const auto position = std::find(given.begin(), given.end(), threshold) - given.begin();
        record.result = {FirstOf(pair.key), SecondOf(pair.key),
                         qxVemoProximityData{threshold, std::int32_t(position)}};
    }
    pairStates[index] = outcome == Outcome::None ? qxVemoPairState::NoResult : qxVemoPairState::HasResult;
    if (mode != Static && outcome == Outcome::None) pair.followedMoves = moveCount;
}

qxVemoCollisionCheckerImpl::Outcome
qxVemoCollisionCheckerImpl::EvaluateThresholds(qxVemoCollisionPairEntry& pair, qxColChecker& checker,
                                               Evaluator isHit) {
    if (!pair.thresholds.empty()) {
        const auto count = std::int32_t(pair.thresholds.size());
        const std::int32_t start = pair.areNested ? pair.zone : count - 1; // from which none is left out
        const std::int32_t zone = solid::FindDeepestLevel(count, start, [&](std::int32_t level) {
            SetZoneDistances(pair, checker, level);
            return isHit(checker);
        });
        pair.zone = std::max(zone, 0);
        if (zone < 0) return Outcome::None;
        if (zone != count - 1) return Outcome::Proximity;
    }
    checker.SetSafetyDistances({});
    if (isHit(checker)) return Outcome::Collision;
    return pair.thresholds.empty() ? Outcome::None : Outcome::Proximity;
}

void qxVemoCollisionCheckerImpl::SetZoneDistances(const qxVemoCollisionPairEntry& pair, qxColChecker& checker,
                                                  std::int32_t zone) {
    checker.SetSafetyDistances(pair.thresholds[std::size_t(zone)], std::max(pair.baseDistance, 0.0));
}

bool qxVemoCollisionCheckerImpl::TestStatic(const qxColChecker& checker) {
    return std::any_of(checker.staticEntries.begin(), checker.staticEntries.end(),
                       [](const auto& entry) { return !entry.ignored && entry.checker->TestLevel(0); });
}

// Copies can be moved while other pairs test the objects themselves.
void qxVemoCollisionCheckerImpl::MakeMotionChecker(qxVemoCollisionPairEntry& pair) {
    pair.motionChecker = MakeCheckerObject(pair.first->base->Clone(), pair.second->base->Clone());
    MarkIgnoredParts(pair);
}

// A collision anywhere on the way counts more than any distance, and the least distance more than the first.
qxVemoCollisionCheckerImpl::Outcome
qxVemoCollisionCheckerImpl::TestAlongMotion(qxVemoCollisionPairEntry& pair) {
    std::int32_t narrowest = -1;
    const std::vector<Matrix> placements = SampleRelativeMotion(pair);
    if (placements.empty()) return Outcome::None;
    if (!pair.motionChecker) MakeMotionChecker(pair);
    const qxColObject &first = *pair.first->base, &second = *pair.second->base;
    const TurnedBox secondBox(second.unmovedBox, second.placement);
    pair.motionChecker->second->SetPlacement(second.placement);
    for (const Matrix& placement : placements) {
        if (!AreNear(TurnedBox(first.unmovedBox, placement), secondBox, pair.boxMargins)) continue;
        pair.motionChecker->first->SetPlacement(placement);
        const Outcome outcome = EvaluateThresholds(pair, *pair.motionChecker, TestStatic);
        if (outcome == Outcome::Collision) return outcome;
        if (outcome == Outcome::Proximity) narrowest = std::max(narrowest, pair.zone);
    }
    pair.zone = std::max(narrowest, 0);
    return narrowest < 0 ? Outcome::None : Outcome::Proximity;
}

// Sweeps grow a tool alike on all sides: distances that differ by axis are measured at places along the move.
qxVemoCollisionCheckerImpl::Outcome qxVemoCollisionCheckerImpl::TestSwept(qxVemoCollisionPairEntry& pair) {
    const auto isUniform = [](const Point& distance) {
        return distance.x == distance.y && distance.y == distance.z;
    };
    if (std::ranges::all_of(pair.thresholds, isUniform))
        return EvaluateThresholds(pair, *pair.checker, TestDynamic);
    pair.checker->SetSafetyDistances({});
    return TestDynamic(*pair.checker) ? Outcome::Collision : TestAlongMotion(pair);
}

bool qxVemoCollisionCheckerImpl::TestComponentAlongMotion(const qxVemoCollisionPairEntry& pair,
                                                          const qxColChecker& checker) {
    if (checker.staticEntries.empty()) return false; // nothing is left at this depth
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
    if (!checkers.empty() || record.vanishingDepth > 0) margins.left = record.tolerance;
    for (const auto& [depth, checker] : checkers) {
        if (!checker->first || !checker->second) continue;
        const auto follow = [](qxColObject& object, const std::shared_ptr<qxColObject>& base) {
            if (!base || &object == base.get()) return;
            object.SetPlacement(base->placement);
            object.SetPreviousPlacement(base->previous);
            object.latestMove = base->latestMove;
        };
        follow(*checker->first, pair.first->base);
        follow(*checker->second, pair.second->base);
        checker->pastMoves = pair.checker->pastMoves;
        const bool isSwept = mode == Dynamic && !checker->dynamicEntries.empty();
        const bool isHit = mode == Static ? TestStatic(*checker)
                           : isSwept      ? TestDynamic(*checker)
                                          : TestComponentAlongMotion(pair, *checker);
        if (!isHit) {
            margins.right = depth;
            return margins;
        }
        margins.left = depth;
    }
    margins.right = record.vanishingDepth;
    return margins;
}
