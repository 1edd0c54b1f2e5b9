/*
 * Keeps the registry behind the facade: which objects exist, what they were made from, where they
 * were last placed and whether they are enabled. Adding an object runs through PrepareObject,
 * which clears what belonged to the old one, then stores the new source and its components, and
 * ends in RecreatePairs. That order matters, because new pairs read the stored tools, kept meshes
 * and components. A placement goes through UpdatePlacement, which filters repeats, to the
 * components and, with dynamic checking, on to the checkers of the object's pairs.
 */
#include "qxVemoCollisionChecker/src/qxCollisionCheck.h"

#include "qxVemoCollisionChecker/src/RequireFinite.h"
#include "qxVemoCollisionChecker/src/qxCollisionCheckerSetterVisitor.h"

namespace {
constexpr std::size_t ObstaclesInCache = 1000;
}

qxCollisionCheck::qxCollisionCheck(const double& tolerance, const Thresholds& additionalDepthThresholds,
                                   bool dynamicChecking, bool componentsChecking,
                                   double defaultProximityThreshold, bool keepMeshes)
    : mTolerance(tolerance), mDynamicChecking(dynamicChecking),
      mAdditionalDepthThresholds(additionalDepthThresholds), mOperationCache(ObstaclesInCache),
      mComponents(componentsChecking), mKeepMeshes(keepMeshes) {
    RequireFinite(u"The checker", tolerance, additionalDepthThresholds, defaultProximityThreshold);
    // Without parameters, GetEffectiveProximityThreshold returns an empty threshold, so pairs that
    // are given none of their own have none.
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
    // Thresholds for single parts need a tool that is split into components. This concerns tools
    // added later; those already registered stay as they are.
    if (parameters && parameters->perToolPartThresholds) mComponents.SetComponentsChecking(true);
}

void qxCollisionCheck::PrepareObject(const qxstring& id, bool hasObject) {
    mObjects[id].enabled = true;
    // An empty entry, not a missing one: it lets the first placement through, whatever it is,
    // while UpdatePlacement refuses an id without an entry.
    mLastPlacements[id].reset();
    mTeamSize = -1;
    // Has to come before the caller stores its new source, which would be erased otherwise.
    DropSources(id);
    if (hasObject) return;
    mComponents.RemoveComponents(id);
    RecreatePairs(id);
}

// What the pairs of the id were made from.
void qxCollisionCheck::DropSources(const qxstring& id) {
    mTools.erase(id);
    mKeptMeshes.erase(id);
    mConvertedMeshes.erase(id);
}

void qxCollisionCheck::AddObject(const qxstring& id, const ToolPtr& tool, const double& toolTolerance,
                                 const qxAutoPointer<Thresholds>& depthThresholds, bool componentsChecking) {
    PrepareObject(id, bool(tool));
    if (!tool) return;
    // Needed before RecreatePairs, since MakeDynamicChecker looks the tool up here.
    mTools[id] = tool;
    // Thresholds given for the tool replace those of the checker; the two sets aren't merged.
    const cc::ToolObjects objects = cc::CreateToolObjects(
        tool, id, toolTolerance, mTolerance, componentsChecking || IsComponentsCheckingEnabled(),
        mNotifyDisabledComponents, depthThresholds ? *depthThresholds : mAdditionalDepthThresholds);
    mComponents.AddComponents(id, objects);
    RecreatePairs(id);
    for (const HandlerPtr& handler : mNotificationHandlers)
        handler->ObjectComponentsCheckingDisabled(objects.partNames, id);
}

void qxCollisionCheck::AddObject(const qxstring& id, const qxAutoPointer<qx3dShape<double>>& shape) {
    PrepareObject(id, bool(shape));
    if (!shape) return;
    mComponents.AddComponentObject(id, cc::CreateFromShape(shape, id));
    RecreatePairs(id);
}

void qxCollisionCheck::AddObject(const qxstring& id, const qxAutoPointer<qxTMesh<float>>& mesh) {
    PrepareObject(id, bool(mesh));
    if (!mesh) return;
    mComponents.AddComponentObject(id, cc::CreateFromMesh(mesh, id));
    // Also before RecreatePairs: MakeChecker makes a dynamic checker only if it finds the mesh
    // here.
    if (mKeepMeshes) mKeptMeshes[id] = mesh;
    RecreatePairs(id);
}

// Each in the order in which it was declared. While one of the objects has nothing to check, the pair waits.
void qxCollisionCheck::RecreatePairs(const qxstring& id) {
    // Collected first, as copies, because the loop below erases the entries and changes the id
    // lists they come from. The set also merges the entries for single components into one pair of
    // objects.
    std::set<ObjectPair> owners;
    for (const PairId pairId : mObjects.at(id).pairIds) owners.insert(mPairs.at(pairId).owners);
    for (const auto& [first, second] : owners) {
        if (HasComponents(first) && HasComponents(second)) {
            RemoveCollisionPair(first, second);
            AddCollisionPair(first, second, ThresholdPtr());
        } else {
            // The entries stay, since they are what remembers that the pair was declared.
            for (const PairId pairId : GetPairIds(first, second)) mPairs.at(pairId).info.usable = false;
        }
    }
}

void qxCollisionCheck::RemoveObject(const qxstring& id) {
    // Must come first: ErasePair looks up both owners in mObjects and throws if one is gone.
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
    // mPairVector still points to the erased entries, so it has to be marked as outdated.
    // Settings, handlers and the worker thread outlive a reset.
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
        // A pair is active only if its other object is enabled, too. Enabling an object also turns
        // on pairs that EnableCollisionPair had turned off.
        pair.info.active = AreEnabled(pair.owners);
    }
}

bool qxCollisionCheck::UpdatePlacement(const qxstring& id, const Matrix& placement, bool force) {
    RequireFinite(u"The placement of " + id, placement);
    const auto last = mLastPlacements.find(id);
    if (last == mLastPlacements.end()) return false;
    // With dynamic checking, a repeated placement still counts as a move, so that ChangePlacement
    // passes it on to the checkers.
    if (last->second && std::ranges::equal(last->second->m, placement.m)) return mDynamicChecking || force;
    last->second = placement;
    return true;
}

void qxCollisionCheck::ChangePlacement(const qxstring& id, const Matrix* start, const Matrix& end) {
    if (start) RequireFinite(u"The placement of " + id, *start);
    if (!UpdatePlacement(id, end, false)) return;
    // Without dynamic checking, moving the components is all there is to do.
    if (!mComponents.SetTransformation(id, end) || !mDynamicChecking) return;
    const auto tool = mTools.find(id);
    const ToolPtr toolOrNull = tool == mTools.end() ? ToolPtr() : tool->second;
    qxTransformCollisionCheckerUpdater updater(toolOrNull, start, end, false);
    // Pairs that are usable but inactive get the move as well, so they are up to date when they
    // are enabled again.
    for (const PairId pairId : mObjects.at(id).pairIds)
        if (const CollisionPairEntry& pair = mPairs.at(pairId); pair.info.usable)
            pair.checker->Accept(updater);
}
