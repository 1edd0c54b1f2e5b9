/*
 * Manages the pairs of objects and builds their checkers. A declared pair becomes one entry for
 * each combination of a component of the first object with one of the second; the entry lives in
 * mPairs, and its id is listed with both owners. Operations on a pair of names intersect these two
 * lists and then treat the entries found alike. Checkers have the tool first, whatever order the
 * caller used, so results and settings that depend on the order are swapped by means of
 * isToolSecond. Whatever adds or erases entries must call PairsChanged.
 */
#include "geometry/mesh/qxMeshConverter.h"
#include "qxVemoCollisionChecker/include/qxCollisionCheckHelper.h"
#include "qxVemoCollisionChecker/include/qxVemoCollisionCheckException.h"
#include "qxVemoCollisionChecker/src/qxCollisionCheck.h"
#include "qxVemoCollisionChecker/src/qxCollisionCheckerSetterVisitor.h"

using Exception = qxVemoCollisionCheckException;

namespace {

qxstring JoinIds(const qxstring& first, const qxstring& second) {
    return first + u", " + second;
}

} // namespace

auto qxCollisionCheck::GetPairIds(const qxstring& first, const qxstring& second) const -> PairIds {
    const auto a = mObjects.find(first), b = mObjects.find(second);
    if (a == mObjects.end() || b == mObjects.end()) return {};
    // Walking the shorter list keeps this cheap when one object, such as a tool, is paired with
    // many. With the lists {0, 1, 2} and {1, 2, 5} the result is {1, 2}, in whichever order the
    // names are given. An unknown name gives an empty set.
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
    // mPairVector holds pointers to entries of mPairs, which dangle once an entry is erased, and
    // it lacks entries that are new. The team size depends on the number of entries.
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
    // A tool with four components and a mesh with one give four entries. Their ids follow one
    // another, which RemoveCollisionPairsInvolvingGivenObject relies on.
    for (const auto& [firstId, firstComponent] : mComponents.GetComponents(owners.first))
        for (const auto& [secondId, secondComponent] : mComponents.GetComponents(owners.second)) {
            // A Side only refers to the ids and components, so it must not outlive this step or a
            // change of the container.
            const Side first{owners.first, firstId, firstComponent},
                second{owners.second, secondId, secondComponent};
            // For two tools the order stays as declared.
            const bool isToolSecond = second.IsTool() && !first.IsTool();
            const CheckerPtr checker =
                isToolSecond ? MakeChecker(second, first, threshold) : MakeChecker(first, second, threshold);
            // The ids and owners keep the declared order; only the checker has its sides swapped.
            // The entry starts as usable, because both objects have a component if this point is
            // reached.
            mPairs[mNextPairId] = {
                {firstId, secondId, true, AreEnabled(owners)}, owners, isToolSecond, checker};
            // For an object paired with itself, both lines insert into the same set, which then
            // holds the id once.
            mObjects.at(owners.first).pairIds.insert(mNextPairId);
            mObjects.at(owners.second).pairIds.insert(mNextPairId);
            ++mNextPairId;
            PairsChanged();
        }
}

// Looks at what the component's id says beyond the object's, which may contain anything.
std::uint32_t qxCollisionCheck::Side::GetToolParts() const {
    if (!IsTool()) return 0;
    // An object id that happens to contain the name of a part would otherwise select that part. A
    // component with the object's own id stands for the whole tool. The others must have ids that
    // begin with the object's id, as its length is what gets cut off.
    return qxCollisionCheckHelper::GetToolPartSelector(
        componentId == objectId ? qxstring() : qxstring(componentId.Text().substr(objectId.Text().size())));
}

auto qxCollisionCheck::MakeChecker(const Side& first, const Side& second, const ThresholdPtr& given)
    -> CheckerPtr {
    // The first side decides about the part, since it is the tool if there is one; for a pair
    // without a tool, GetToolParts gives 0.
    const ThresholdPtr threshold = GetEffectiveProximityThreshold(given, first.GetToolParts());
    // The plain pointer is kept beside the owning one because GetDepthThresholds is asked of this
    // type below. The depth table comes from the first side and is empty if that isn't a tool.
    auto* checker = new qxStaticCollisionChecker(
        first.component.object, second.component.object,
        first.component.smallerObjects.value_or(cc::ThresholdTable()), first.IsTool() ? mTolerance : 0,
        threshold, second.IsTool() ? mTolerance : 0);
    const CheckerPtr staticChecker(checker);
    // Sweeping needs the tool itself and the mesh of the obstacle. A shape, another tool or a mesh
    // that was added while meshes weren't kept has no entry in mKeptMeshes, so such a pair is
    // checked statically.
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
    // The objects may have been moved before the pair was made, so the sweep has to begin where
    // they are now.
    const Matrix toolPlacement(tool.component.object->placement),
        obstaclePlacement(obstacle.component.object->placement);
    // The same matrix as start and end describes an object at rest, until ChangePlacement reports
    // a move.
    sweep->SetToolMove(toolPlacement, toolPlacement);
    sweep->SetObstacleMove(obstaclePlacement, obstaclePlacement);
    return CheckerPtr(new qxDynamicCollisionChecker(staticChecker, sweep, parts, depths.size() > 1));
}

qxAutoPointer<qxTMesh<double>> qxCollisionCheck::GetConvertedMesh(const qxstring& id) {
    qxAutoPointer<qxTMesh<double>>& converted = mConvertedMeshes[id];
    // Converted at the first request and then shared by the pairs of this obstacle: four tool
    // components against one mesh need one conversion. DropSources forgets the result when the
    // object is replaced. The mesh must have been kept, or the lookup throws.
    if (!converted) {
        const qxTMesh<float>& mesh = *mKeptMeshes.at(id);
        converted = qxAutoPointer<qxTMesh<double>>(new qxTMesh<double>(mesh.GetUnits()));
        cadcam::qxMeshConverter::Convert(mesh, *converted);
    }
    return converted;
}

void qxCollisionCheck::EnableCollisionPair(const qxstring& first, const qxstring& second, bool enable) {
    // Enabling has no effect while one of the objects is disabled; the pair becomes active when
    // EnableObject enables that object.
    for (const PairId id : GetPairIds(first, second))
        mPairs.at(id).info.active = enable && AreEnabled({first, second});
}

bool qxCollisionCheck::IsCollisionPairAdded(const qxstring& first, const qxstring& second) const {
    return !GetPairIds(first, second).empty();
}

void qxCollisionCheck::ErasePair(PairId id) {
    const auto pair = mPairs.find(id);
    // The owners are read from the entry, so it is erased last. The id must exist, as the result
    // of the search isn't tested.
    mObjects.at(pair->second.owners.first).pairIds.erase(id);
    mObjects.at(pair->second.owners.second).pairIds.erase(id);
    mPairs.erase(pair);
    PairsChanged();
}

void qxCollisionCheck::RemoveCollisionPair(const qxstring& first, const qxstring& second) {
    // GetPairIds returns a set of its own, so erasing doesn't disturb the loop.
    for (const PairId id : GetPairIds(first, second)) ErasePair(id);
}

auto qxCollisionCheck::RemoveCollisionPairsInvolvingGivenObject(const qxstring& id) -> std::list<ObjectPair> {
    const auto object = mObjects.find(id);
    if (object == mObjects.end()) return {};
    std::list<ObjectPair> removed;
    // Loops over a copy, because ErasePair takes ids out of the original list.
    for (const PairId pairId : PairIds(object->second.pairIds)) {
        // This reference dies with the entry, so the names are copied into the result before
        // ErasePair.
        const ObjectPair& owners = mPairs.at(pairId).owners;
        // The entries of one pair of objects follow one another.
        if (removed.empty() || removed.back() != owners) removed.push_back(owners);
        ErasePair(pairId);
    }
    return removed;
}

auto qxCollisionCheck::GetCollisionPairs() const -> std::list<CollisionPairInfo> {
    std::list<CollisionPairInfo> infos;
    // Lists entries, not pairs of objects, by ascending id: a tool with four components against a
    // mesh appears four times.
    for (const auto& [id, pair] : mPairs) infos.push_back(pair.info);
    return infos;
}

auto qxCollisionCheck::GetEffectiveProximityThreshold(const ThresholdPtr& given,
                                                      std::uint32_t toolParts) const -> ThresholdPtr {
    // A given threshold wins over the parameters, and without parameters there is none.
    if (given) return given;
    if (!mProximityDetectionParameters) return {};
    const auto& parameters = *mProximityDetectionParameters;
    double threshold = parameters.defaultThreshold;
    if (parameters.perToolPartThresholds) {
        // The flags are compared as a whole, so just a single part gets its own value. With the
        // initial parameters and thresholds per part, a holder gets 2 and an arbor 0.5, while a
        // whole tool, or 0 for no tool, keeps the default of 5.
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
        // True if the checker's first side is the caller's first object. For a pair declared as
        // mesh and tool, isToolSecond is true: a call with mesh and tool gives false, and the
        // parts are swapped; a call with tool and mesh gives true, and they are passed as they
        // are.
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
    // If no entry is usable, this value is returned and the two points are left as they were.
    double smallest = 1e308;
    for (const PairId id : ids) {
        const CollisionPairEntry& pair = mPairs.at(id);
        // Only usable counts here, so the distance of a disabled pair can still be asked for.
        if (!pair.info.usable) continue;
        Point a, b;
        const double distance = pair.checker->GetDistance(a, b);
        // Written as a negation so that a distance that isn't a number is skipped as well.
        if (!(distance < smallest)) continue;
        smallest = distance;
        // The opposite test to the one in SetIgnoreObjectParts: it holds if the checker's first
        // side is the caller's second object, so the points have to change places.
        if ((pair.owners.first == first) == pair.isToolSecond) std::swap(a, b);
        onFirst = a;
        onSecond = b;
    }
    return smallest;
}
