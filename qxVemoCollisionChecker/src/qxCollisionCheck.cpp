#include "qxVemoCollisionChecker/src/qxCollisionCheck.h"

#include "geometry/mesh/qxMeshConverter.h"
#include "misc/src/qxParallelError.h"
#include "qxVemoCollisionChecker/include/qxCollisionCheckHelper.h"
#include "qxVemoCollisionChecker/include/qxVemoCollisionCheckException.h"
#include "qxVemoCollisionChecker/src/RequireFinite.h"
#include "qxVemoCollisionChecker/src/qxCollisionCheckerSetterVisitor.h"

#include <omp.h>

using Exception = qxVemoCollisionCheckException;

namespace {

constexpr std::size_t ObstaclesInCache = 1000;

qxstring JoinIds(const qxstring& first, const qxstring& second) {
    return first + u", " + second;
}

} // namespace

qxCollisionCheck::qxCollisionCheck(const double& tolerance, const Thresholds& additionalDepthThresholds,
                                   bool dynamicChecking, bool componentsChecking,
                                   double defaultProximityThreshold, bool keepMeshes)
    : mTolerance(tolerance), mDynamicChecking(dynamicChecking),
      mAdditionalDepthThresholds(additionalDepthThresholds), mOperationCache(ObstaclesInCache),
      mComponents(componentsChecking), mKeepMeshes(keepMeshes) {
    RequireFinite(u"The checker", tolerance, additionalDepthThresholds, defaultProximityThreshold);
    if (defaultProximityThreshold == 0) return;
    mProximityDetectionParameters = ParametersPtr(new qxCollisionCheckerProximityDetectionParameters);
    mProximityDetectionParameters->defaultThreshold = defaultProximityThreshold;
}

void qxCollisionCheck::SetCollisionDetectionTolerance(const double& tolerance,
                                                      const Thresholds& additionalDepthThresholds) {
    RequireFinite(u"The tolerance", tolerance, additionalDepthThresholds);
    mTolerance = tolerance;
    mAdditionalDepthThresholds = additionalDepthThresholds;
}

void qxCollisionCheck::SetProximityDetectionParameters(const ParametersPtr& parameters) {
    mProximityDetectionParameters = parameters;
    if (parameters && parameters->perToolPartThresholds) mComponents.SetComponentsChecking(true);
}

// ---- objects

void qxCollisionCheck::PrepareObject(const qxstring& id) {
    mObjects[id].enabled = true;
    mLastPlacements[id].reset();
    mTeamSize = -1;
}

// What the pairs of the id were made from.
void qxCollisionCheck::DropSources(const qxstring& id) {
    mTools.erase(id);
    mKeptMeshes.erase(id);
    mConvertedMeshes.erase(id);
}

void qxCollisionCheck::AddObject(const qxstring& id, const ToolPtr& tool, const double& toolTolerance,
                                 const qxAutoPointer<Thresholds>& depthThresholds, bool componentsChecking) {
    PrepareObject(id);
    if (!tool) return;
    DropSources(id);
    mTools[id] = tool;
    const cc::ToolObjects objects = cc::CreateToolObjects(
        tool, id, toolTolerance, mTolerance, componentsChecking || IsComponentsCheckingEnabled(),
        mNotifyDisabledComponents, depthThresholds ? *depthThresholds : mAdditionalDepthThresholds);
    mComponents.AddComponents(id, objects);
    RecreatePairs(id);
    for (const HandlerPtr& handler : mNotificationHandlers)
        handler->ObjectComponentsCheckingDisabled(objects.partNames, id);
}

void qxCollisionCheck::AddObject(const qxstring& id, const qxAutoPointer<qx3dShape<double>>& shape) {
    PrepareObject(id);
    if (!shape) return;
    DropSources(id);
    mComponents.AddComponentObject(id, cc::CreateFromShape(shape, id));
    RecreatePairs(id);
}

void qxCollisionCheck::AddObject(const qxstring& id, const qxAutoPointer<qxTMesh<float>>& mesh) {
    PrepareObject(id);
    if (!mesh) return;
    DropSources(id);
    mComponents.AddComponentObject(id, cc::CreateFromMesh(mesh, id));
    if (mKeepMeshes) mKeptMeshes[id] = mesh;
    RecreatePairs(id);
}

// Each in the order in which it was declared.
void qxCollisionCheck::RecreatePairs(const qxstring& id) {
    std::set<ObjectPair> owners;
    for (const PairId pairId : mObjects.at(id).pairIds) owners.insert(mPairs.at(pairId).owners);
    for (const auto& [first, second] : owners) {
        RemoveCollisionPair(first, second);
        AddCollisionPair(first, second, ThresholdPtr());
    }
}

void qxCollisionCheck::RemoveObject(const qxstring& id) {
    RemoveCollisionPairsInvolvingGivenObject(id);
    mLastPlacements.erase(id);
    mObjects.erase(id);
    DropSources(id);
    mComponents.RemoveComponents(id);
    mTeamSize = -1;
}

void qxCollisionCheck::Reset() {
    mObjects.clear();
    mComponents.ClearComponents();
    mLastPlacements.clear();
    mPairs.clear();
    mNextPairId = 0;
    mKeptMeshes.clear();
    mConvertedMeshes.clear();
    mTools.clear();
    PairsChanged();
}

bool qxCollisionCheck::IsObjectEnabled(const qxstring& id) const {
    const auto object = mObjects.find(id);
    return object != mObjects.end() && object->second.enabled;
}

void qxCollisionCheck::EnableObject(const qxstring& id, bool enable) {
    const auto object = mObjects.find(id);
    if (object == mObjects.end() || object->second.enabled == enable) return;
    object->second.enabled = enable;
    for (const PairId pairId : object->second.pairIds) {
        CollisionPairEntry& pair = mPairs.at(pairId);
        pair.info.active = AreEnabled(pair.owners);
    }
}

bool qxCollisionCheck::UpdatePlacement(const qxstring& id, const Matrix& placement, bool force) {
    RequireFinite(u"The placement of " + id, placement);
    const auto last = mLastPlacements.find(id);
    if (last == mLastPlacements.end()) return false;
    if (last->second && std::ranges::equal(last->second->m, placement.m)) return mDynamicChecking || force;
    last->second = placement;
    return true;
}

void qxCollisionCheck::ChangePlacement(const qxstring& id, const Matrix* start, const Matrix& end) {
    if (start) RequireFinite(u"The placement of " + id, *start);
    if (!UpdatePlacement(id, end, false)) return;
    if (!mComponents.SetTransformation(id, end) || !mDynamicChecking) return;
    const auto tool = mTools.find(id);
    const ToolPtr toolOrNull = tool == mTools.end() ? ToolPtr() : tool->second;
    qxTransformCollisionCheckerUpdater updater(toolOrNull, start, end, false);
    for (const PairId pairId : mObjects.at(id).pairIds) mPairs.at(pairId).checker->Accept(updater);
}

// ---- pairs

auto qxCollisionCheck::GetPairIds(const qxstring& first, const qxstring& second) const -> PairIds {
    const auto a = mObjects.find(first), b = mObjects.find(second);
    if (a == mObjects.end() || b == mObjects.end()) return {};
    const bool isFirstShorter = a->second.pairIds.size() < b->second.pairIds.size();
    const PairIds &few = (isFirstShorter ? a : b)->second.pairIds,
                  &many = (isFirstShorter ? b : a)->second.pairIds;
    PairIds shared;
    for (const PairId id : few) {
        const ObjectPair& owners = mPairs.at(id).owners;
        // An object that is paired with itself has other pairs in its list, too.
        if (many.contains(id) && (first != second || owners.first == owners.second)) shared.insert(id);
    }
    return shared;
}

auto qxCollisionCheck::GetExistingPairIds(const qxstring& first, const qxstring& second,
                                          const qxstring& error) const -> PairIds {
    PairIds ids = GetPairIds(first, second);
    if (ids.empty()) throw qxException(0, error);
    return ids;
}

bool qxCollisionCheck::AreEnabled(const ObjectPair& owners) const {
    return IsObjectEnabled(owners.first) && IsObjectEnabled(owners.second);
}

void qxCollisionCheck::PairsChanged() {
    mIsPairVectorValid = false;
    mTeamSize = -1;
}

void qxCollisionCheck::AddCollisionPair(const qxstring& first, const qxstring& second,
                                        const ThresholdPtr& threshold) {
    if (!IsObjectAdded(first) || !IsObjectAdded(second))
        throw qxCollisionCheckFormatException(Exception::InvalidCollisionPair, JoinIds(first, second));
    if (IsCollisionPairAdded(first, second))
        EnableCollisionPair(first, second, true);
    else
        CreatePairs({first, second}, threshold);
}
void qxCollisionCheck::AddCollisionPair(const qxstring& first, const qxstring& second,
                                        const std::vector<double>& thresholds) {
    AddCollisionPair(first, second, ProximityThresholdFactory::Create(thresholds));
}
void qxCollisionCheck::AddCollisionPair(const qxstring& first, const qxstring& second,
                                        const std::vector<Point>& thresholds) {
    AddCollisionPair(first, second, ProximityThresholdFactory::Create(thresholds));
}
void qxCollisionCheck::AddCollisionPairs(const std::list<ObjectPair>& pairs) {
    for (const auto& [first, second] : pairs) AddCollisionPair(first, second, ThresholdPtr());
}

// One for each component of the first with each of the second.
void qxCollisionCheck::CreatePairs(const ObjectPair& owners, const ThresholdPtr& threshold) {
    for (const auto& [firstId, firstComponent] : mComponents.GetComponents(owners.first))
        for (const auto& [secondId, secondComponent] : mComponents.GetComponents(owners.second)) {
            const Side first{owners.first, firstId, firstComponent},
                second{owners.second, secondId, secondComponent};
            const bool isToolSecond = second.IsTool() && !first.IsTool();
            const CheckerPtr checker =
                isToolSecond ? MakeChecker(second, first, threshold) : MakeChecker(first, second, threshold);
            mPairs[mNextPairId] = {
                {firstId, secondId, true, AreEnabled(owners)}, owners, isToolSecond, checker};
            mObjects.at(owners.first).pairIds.insert(mNextPairId);
            mObjects.at(owners.second).pairIds.insert(mNextPairId);
            ++mNextPairId;
            PairsChanged();
        }
}

// Looks at what the component's id says beyond the object's, which may contain anything.
std::uint32_t qxCollisionCheck::Side::GetToolParts() const {
    if (!IsTool()) return 0;
    return qxCollisionCheckHelper::GetToolPartSelector(
        componentId == objectId ? qxstring() : qxstring(componentId.Text().substr(objectId.Text().size())));
}

auto qxCollisionCheck::MakeChecker(const Side& first, const Side& second, const ThresholdPtr& given)
    -> CheckerPtr {
    const ThresholdPtr threshold = GetEffectiveProximityThreshold(given, first.GetToolParts());
    auto* checker = new qxStaticCollisionChecker(
        first.component.object, second.component.object,
        first.component.smallerObjects.value_or(cc::ThresholdTable()), first.IsTool() ? mTolerance : 0,
        threshold, second.IsTool() ? mTolerance : 0);
    const CheckerPtr staticChecker(checker);
    if (!mDynamicChecking || !mKeepMeshes || !first.IsTool() || !mKeptMeshes.contains(second.objectId))
        return staticChecker;
    return MakeDynamicChecker(first, second, threshold, staticChecker, checker->GetDepthThresholds());
}

auto qxCollisionCheck::MakeDynamicChecker(const Side& tool, const Side& obstacle,
                                          const ThresholdPtr& threshold, const CheckerPtr& staticChecker,
                                          const Thresholds& depths) -> CheckerPtr {
    const std::uint32_t parts = tool.GetToolParts();
    const qxAutoPointer<qxToolDynamicCollisionChecker> sweep(new qxToolDynamicCollisionChecker(
        mTools.at(tool.objectId), parts, GetConvertedMesh(obstacle.objectId), mTolerance, depths, threshold,
        mOperationCache));
    const Matrix toolPlacement(tool.component.object->placement),
        obstaclePlacement(obstacle.component.object->placement);
    sweep->SetToolMove(toolPlacement, toolPlacement);
    sweep->SetObstacleMove(obstaclePlacement, obstaclePlacement);
    return CheckerPtr(new qxDynamicCollisionChecker(staticChecker, sweep, parts, depths.size() > 1));
}

qxAutoPointer<qxTMesh<double>> qxCollisionCheck::GetConvertedMesh(const qxstring& id) {
    qxAutoPointer<qxTMesh<double>>& converted = mConvertedMeshes[id];
    if (!converted) {
        const qxTMesh<float>& mesh = *mKeptMeshes.at(id);
        converted = qxAutoPointer<qxTMesh<double>>(new qxTMesh<double>(mesh.GetUnits()));
        cadcam::qxMeshConverter::Convert(mesh, *converted);
    }
    return converted;
}

void qxCollisionCheck::EnableCollisionPair(const qxstring& first, const qxstring& second, bool enable) {
    for (const PairId id : GetPairIds(first, second))
        mPairs.at(id).info.active = enable && AreEnabled({first, second});
}

bool qxCollisionCheck::IsCollisionPairAdded(const qxstring& first, const qxstring& second) const {
    return !GetPairIds(first, second).empty();
}

void qxCollisionCheck::ErasePair(PairId id) {
    const auto pair = mPairs.find(id);
    mObjects.at(pair->second.owners.first).pairIds.erase(id);
    mObjects.at(pair->second.owners.second).pairIds.erase(id);
    mPairs.erase(pair);
    PairsChanged();
}

void qxCollisionCheck::RemoveCollisionPair(const qxstring& first, const qxstring& second) {
    for (const PairId id : GetPairIds(first, second)) ErasePair(id);
}

auto qxCollisionCheck::RemoveCollisionPairsInvolvingGivenObject(const qxstring& id) -> std::list<ObjectPair> {
    const auto object = mObjects.find(id);
    if (object == mObjects.end()) return {};
    std::list<ObjectPair> removed;
    for (const PairId pairId : PairIds(object->second.pairIds)) {
        const ObjectPair& owners = mPairs.at(pairId).owners;
        // The entries of one pair of objects follow one another.
        if (removed.empty() || removed.back() != owners) removed.push_back(owners);
        ErasePair(pairId);
    }
    return removed;
}

auto qxCollisionCheck::GetCollisionPairs() const -> std::list<CollisionPairInfo> {
    std::list<CollisionPairInfo> infos;
    for (const auto& [id, pair] : mPairs) infos.push_back(pair.info);
    return infos;
}

// ---- settings of pairs

auto qxCollisionCheck::GetEffectiveProximityThreshold(const ThresholdPtr& given,
                                                      std::uint32_t toolParts) const -> ThresholdPtr {
    if (given) return given;
    if (!mProximityDetectionParameters) return {};
    const auto& parameters = *mProximityDetectionParameters;
    double threshold = parameters.defaultThreshold;
    if (parameters.perToolPartThresholds) {
        if (toolParts == cadcam::qxCuttingPartFlag) threshold = 0;
        if (toolParts == cadcam::qxNonCuttingPartFlag) threshold = parameters.nonCuttingThreshold;
        if (toolParts == cadcam::qxArborFlag) threshold = parameters.arborThreshold;
        if (toolParts == cadcam::qxHolderFlag) threshold = parameters.holderThreshold;
    }
    return ProximityThresholdFactory::Create(threshold);
}

void qxCollisionCheck::SetProximityThreshold(const qxstring& first, const qxstring& second,
                                             const ThresholdPtr& threshold) {
    for (const PairId id : GetExistingPairIds(
             first, second, u"Given collision pair for setting proximity threshold does not exist!"))
        mPairs.at(id).checker->SetProximityThreshold(GetEffectiveProximityThreshold(threshold, 0));
}
void qxCollisionCheck::SetProximityThreshold(const qxstring& first, const qxstring& second,
                                             const std::vector<double>& thresholds) {
    SetProximityThreshold(first, second, ProximityThresholdFactory::Create(thresholds));
}
void qxCollisionCheck::SetProximityThreshold(const qxstring& first, const qxstring& second,
                                             const std::vector<Point>& thresholds) {
    SetProximityThreshold(first, second, ProximityThresholdFactory::Create(thresholds));
}

void qxCollisionCheck::SetIgnoreObjectParts(const qxstring& first, const qxstring& second,
                                            unsigned firstParts, unsigned secondParts) {
    for (const PairId id : GetExistingPairIds(
             first, second, u"Given collision pair for setting ignore object parts does not exist!")) {
        const CollisionPairEntry& pair = mPairs.at(id);
        if ((pair.owners.first == first) != pair.isToolSecond)
            pair.checker->SetIgnoredParts(firstParts, secondParts);
        else
            pair.checker->SetIgnoredParts(secondParts, firstParts);
    }
}

double qxCollisionCheck::GetDistance(const qxstring& first, const qxstring& second, Point& onFirst,
                                     Point& onSecond) {
    for (const qxstring& id : {first, second})
        if (!IsObjectAdded(id)) throw qxCollisionCheckFormatException(Exception::ObjectDoesNotExist, id);
    const PairIds ids = GetPairIds(first, second);
    if (ids.empty())
        throw qxCollisionCheckFormatException(Exception::NoCollisionPair, JoinIds(first, second));
    double smallest = 1e308;
    for (const PairId id : ids) {
        const CollisionPairEntry& pair = mPairs.at(id);
        Point a, b;
        const double distance = pair.checker->GetDistance(a, b);
        if (!(distance < smallest)) continue;
        smallest = distance;
        if ((pair.owners.first == first) == pair.isToolSecond) std::swap(a, b);
        onFirst = a;
        onSecond = b;
    }
    return smallest;
}

// ---- checks and events

bool qxCollisionCheck::CheckCollision(bool onlyStatic) {
    Events events;
    bool isAnyFound = false;
    const auto check = [&] {
        isAnyFound = CheckPairs(onlyStatic, mThreadSafeNotification ? &events : nullptr);
    };
    if (!mWorker)
        check();
    else if (const std::exception_ptr error = mWorker->PostTask(check).get())
        std::rethrow_exception(error);
    for (const auto& [pairId, event] : events) event->AcceptVisitor(*this);
    return isAnyFound;
}

bool qxCollisionCheck::CheckPairs(bool onlyStatic, Events* events) {
    if (!mIsPairVectorValid) {
        mPairVector.clear();
        for (const auto& [id, pair] : mPairs) mPairVector.emplace_back(id, &pair);
        mIsPairVectorValid = true;
    }
    const int threads = GetRequiredNumberOfThreads();
    const auto count = std::int64_t(mPairVector.size());
    std::atomic<bool> isAnyFound = false;
    std::mutex reports;
    qxParallelError firstError;
#pragma omp parallel for schedule(dynamic, 20) num_threads(threads) if (threads > 1)
    for (std::int64_t i = 0; i < count; ++i) {
        const auto& [id, pair] = mPairVector[std::size_t(i)];
        if (!pair->info.usable || !pair->info.active) continue;
        try {
            const auto event = pair->checker->Check(onlyStatic);
            if (!event) continue;
            event->SetFirstObjectId(pair->owners.first);
            event->SetSecondObjectId(pair->owners.second);
            event->SetFirstObjectCollidingComponentId(pair->info.first);
            event->SetSecondObjectCollidingComponentId(pair->info.second);
            isAnyFound = true;
            const std::lock_guard lock(reports);
            if (events)
                events->emplace(id, event);
            else
                event->AcceptVisitor(*this);
        } catch (...) { // the other pairs are checked all the same
            firstError.Capture();
        }
    }
    firstError.Rethrow();
    return isAnyFound;
}

// Small scenes aren't worth a team.
int qxCollisionCheck::GetRequiredNumberOfThreads() {
    constexpr double shareOfObjects = 0.33, objectsPerThread = 3, shareOfPairs = 0.5, pairsPerThread = 20;
    if (mTeamSize < 0) {
        const int byObjects = int(double(mObjects.size()) * shareOfObjects / objectsPerThread),
                  byPairs = int(double(mPairs.size()) * shareOfPairs / pairsPerThread);
        mTeamSize = std::max(1, std::min({mMaxParallelChecks, byObjects, byPairs}));
    }
    return mTeamSize;
}

void qxCollisionCheck::SetMaxNumberOfParallelChecks(int count) {
    const int processors = omp_get_num_procs();
    mMaxParallelChecks = std::max(1, count < 0 || count > processors ? processors : count);
    mTeamSize = -1;
}

void qxCollisionCheck::RunCheckOnSeparateThread(bool on) {
    if (!on)
        mWorker.reset();
    else if (!mWorker)
        mWorker = std::make_shared<qxCollisionCheckerPersistentThread>();
}

void qxCollisionCheck::RegisterNotificationHandler(HandlerPtr handler, bool notifyDisabledComponents) {
    mNotificationHandlers.push_back(std::move(handler));
    mNotifyDisabledComponents = notifyDisabledComponents;
}

void qxCollisionCheck::Visit(const qxVemoProximityEvent& event) {
    for (const HandlerPtr& handler : mNotificationHandlers) handler->OnProximityEvent(event);
}

void qxCollisionCheck::Visit(const qxVemoCollisionEvent& event) {
    const unsigned depthIndex = GetDepthThresholdIndex(event);
    for (const HandlerPtr& handler : mNotificationHandlers) handler->OnCollisionEvent(event, depthIndex);
}

void qxCollisionCheck::Visit(const qxVemoObjectInterferenceEvent&) {
    throw qxVemoCollisionCheckException(Exception::VisitingAbstractClass);
}

unsigned qxCollisionCheck::GetDepthThresholdIndex(const qxVemoCollisionEvent& event) const {
    constexpr double slack = 1e-12;
    const double right = event.GetRightMargin();
    if (event.GetLeftMargin() == right) return 0;
    unsigned index = 1;
    for (const double threshold : mAdditionalDepthThresholds) {
        if (right > 0 && !(right > threshold + slack)) break;
        ++index;
    }
    return index;
}
