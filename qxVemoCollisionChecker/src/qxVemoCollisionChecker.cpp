/*
 * Implements the public checker as a thin front on qxVemoCollisionCheckerImpl, which holds the
 * state and does the work. A typical operation passes its raw arguments to the session log, then
 * has its numbers tested for being finite, then turns string ids into indices and calls the
 * implementation. Logging comes first so that a call that is refused, or that fails later, is in
 * the log as well. Simple getters and the registration of handlers are not logged.
 */
#include "qxVemoCollisionChecker/include/qxVemoCollisionChecker.h"

#include "qxVemoCollisionChecker/include/qxCollisionCheckHelper.h"
#include "qxVemoCollisionChecker/src/RequireFinite.h"
#include "qxVemoCollisionChecker/src/qxColLegacyToolCreationMethod.h"
#include "qxVemoCollisionChecker/src/qxVemoCollisionCheckerImpl.h"
#include "qxVemoCollisionChecker/src/qxVemoCollisionCheckerSettings.h"
#include "tools/ToolParts.h"
#include "tools/qxToolPartDefinitionOptimizer.h"

#include <algorithm>
#include <cmath>
#include <omp.h>

using Log = qxVemoCollCheckingSessionSerializer;
using Point = qxTPoint3d<double>;

namespace {

// Makes a list with one entry, which GetSafetyDistance later reads back through its x. A distance
// of 0 still gives one entry, not an empty list.
std::vector<Point> MakeDefaultSafetyDistances(double distance) {
    return {{distance, distance, distance}};
}

// Spreads each distance over the three axes and keeps the order: {2, 5} becomes (2, 2, 2), (5, 5,
// 5). An empty list stays empty.
std::vector<Point> ToPoints(const std::vector<double>& distances) {
    std::vector<Point> points;
    for (double d : distances) points.push_back({d, d, d});
    return points;
}

// The settings beside the host program win over the host's argument, even when they name no file.
qxstring ChooseLogFile(const qxstring& argument) {
    return qxVemoCollisionCheckerSettings::OfHostProgram().GetValueOr(u"logFile", argument);
}

// The first thing that every recorded operation does.
template<class... P, class... A>
void Record(qxVemoCollisionCheckerImpl& impl, void (Log::*write)(P...), const A&... arguments) {
    // Without a recorder the operation simply goes on unlogged. P and A are deduced separately, so
    // an argument need not have exactly the parameter's type and converts in this call. The
    // methods of Log have distinct names because an overloaded one could not be deduced from its
    // address alone.
    if (impl.recorder) (impl.recorder.get()->*write)(arguments...);
}

} // namespace

qxVemoCollisionCheckerImpl::qxVemoCollisionCheckerImpl() {
    // at() throws for an index that has no name, where operator[] would quietly add an empty one
    // to the table.
    indexName = [this](unsigned index) { return names.at(index); };
    toolMethods.back() = std::make_unique<col::core::qxColLegacyToolCreationMethod>();
}

// Lets the helper derive the depth thresholds from the tolerance and the list 2, 3, 10, then
// continues with the constructor that takes thresholds.
qxVemoCollisionChecker::qxVemoCollisionChecker(double tolerance, double safetyDistance,
                                               bool componentsChecking, const qxstring& logFile)
    : qxVemoCollisionChecker(
          tolerance, qxCollisionCheckHelper::GetAdditionalDepthThresholds(tolerance, {2.0, 3.0, 10.0}),
          safetyDistance, componentsChecking, logFile) {}

// Passes false for both dynamic flags. The mode therefore stays Static, and a later
// SetDynamicCollisionEnabled(true) gives Static too.
qxVemoCollisionChecker::qxVemoCollisionChecker(double tolerance,
                                               const std::set<double>& additionalDepthThresholds,
                                               double safetyDistance, bool componentsChecking,
                                               const qxstring& logFile)
    : qxVemoCollisionChecker(tolerance, additionalDepthThresholds, false, false, safetyDistance,
                             componentsChecking, logFile) {}

// The other two constructors end up here, so set up new state in this one. The two flags choose
// the mode: allowed and on gives Dynamic, allowed but off gives AlongMotion, and not allowed
// leaves the initial Static, whatever dynamicCheckingOn says.
qxVemoCollisionChecker::qxVemoCollisionChecker(double tolerance,
                                               const std::set<double>& additionalDepthThresholds,
                                               bool dynamicCheckingAllowed, bool dynamicCheckingOn,
                                               double safetyDistance, bool componentsChecking,
                                               const qxstring& logFile)
    : mImpl(std::make_unique<qxVemoCollisionCheckerImpl>()) {
    // Here the numbers are tested before the log is opened, while the operations further down log
    // first.
    RequireFinite(u"The checker", tolerance, additionalDepthThresholds, safetyDistance);
    const qxstring name = ChooseLogFile(logFile);
    // Without an existing folder for the file, the recorder stays null and the checker works
    // without a log.
    if (qxVemoCollisionCheckerSettings::IsInExistingFolder(name))
        mImpl->recorder =
            std::make_unique<Log>(name, tolerance, additionalDepthThresholds, safetyDistance,
                                  componentsChecking, dynamicCheckingAllowed, dynamicCheckingOn);
    mImpl->tolerance = tolerance;
    mImpl->depthThresholds = additionalDepthThresholds;
    mImpl->componentsChecking = componentsChecking;
    mImpl->SetDefaultSafetyDistances(MakeDefaultSafetyDistances(safetyDistance));
    mImpl->dynamicAllowed = dynamicCheckingAllowed;
    mImpl->dynamicOn = dynamicCheckingOn;
    if (dynamicCheckingAllowed)
        mImpl->SetCheckMode(dynamicCheckingOn ? qxVemoCollisionCheckerImpl::Dynamic
                                              : qxVemoCollisionCheckerImpl::AlongMotion);
}

// Closes the log before anything else goes.
qxVemoCollisionChecker::~qxVemoCollisionChecker() {
    mImpl->recorder.reset();
}

// Only stores the two values; objects already added are not touched here. A tool added later
// without thresholds of its own gets the new ones.
void qxVemoCollisionChecker::SetCollisionDetectionTolerance(const double& tolerance,
                                                            const std::set<double>& thresholds) {
    Record(*mImpl, &Log::WriteSetCollisionDetectionTolerance, tolerance, thresholds);
    RequireFinite(u"The tolerance", tolerance, thresholds);
    mImpl->tolerance = tolerance;
    mImpl->depthThresholds = thresholds;
}

// The reference leads into the checker's state: it shows later changes of the tolerance and must
// not be used after the checker is gone. The same goes for GetAdditionalDepthThresholds.
const double& qxVemoCollisionChecker::GetCollisionDetectionTolerance() const {
    return mImpl->tolerance;
}

const std::set<double>& qxVemoCollisionChecker::GetAdditionalDepthThresholds() const {
    return mImpl->depthThresholds;
}

// Reports the x of the first default distance, which stands for all axes because the constructor
// sets the three alike. An empty list gives 0.
double qxVemoCollisionChecker::GetSafetyDistance() const {
    return mImpl->defaultSafetyDistances.empty() ? 0.0 : mImpl->defaultSafetyDistances.front().x;
}

// Switching off leads to Static, not back to the AlongMotion that the constructor may have chosen.
// Switching on without dynamicAllowed also gives Static and reports nothing, so a caller who needs
// to know has to ask IsDynamicCollisionEnabled.
void qxVemoCollisionChecker::SetDynamicCollisionEnabled(bool enabled) {
    Record(*mImpl, &Log::WriteSetDynamicCollisionEnabled, enabled);
    mImpl->SetCheckMode(enabled && mImpl->dynamicAllowed ? qxVemoCollisionCheckerImpl::Dynamic
                                                         : qxVemoCollisionCheckerImpl::Static);
}

// AlongMotion counts as not dynamic here, even though it is only chosen when dynamic checking is
// allowed.
bool qxVemoCollisionChecker::IsDynamicCollisionEnabled() const {
    return mImpl->checkMode == qxVemoCollisionCheckerImpl::Dynamic;
}

void qxVemoCollisionChecker::Reset() {
    Record(*mImpl, &Log::WriteReset);
    mImpl->Reset();
}

// The pointer comes by non-const reference, so the optimizer can put another tool in the caller's
// variable. Call it before AddObject, which takes and logs the tool as it is by then.
void qxVemoCollisionChecker::OptimizeToolPartProfiles(qxAutoPointer<const qxTool>& tool) {
    cadcam::qxToolPartDefinitionOptimizer::Optimize(tool);
}

// Takes the thresholds and the componentsChecking flag from the checker as they stand at this
// moment. The tolerance belongs to this tool and does not change the checker's own.
void qxVemoCollisionChecker::AddObject(const qxstring& id, const qxAutoPointer<const qxTool>& tool,
                                       const double& tolerance) {
    Record(*mImpl, &Log::WriteAddObjectTool, id, tool, tolerance);
    RequireFinite(id, tolerance);
    mImpl->AddTool(id, tool, tolerance, mImpl->depthThresholds, mImpl->componentsChecking);
}

void qxVemoCollisionChecker::AddObject(const qxstring& id, const qxAutoPointer<const qxTool>& tool,
                                       const double& tolerance,
                                       const std::set<double>& additionalDepthThresholds) {
    Record(*mImpl, &Log::WriteAddObjectToolWithAdditionalDepthThresholds, id, tool, tolerance,
           additionalDepthThresholds);
    RequireFinite(id, tolerance, additionalDepthThresholds);
    // Throws when the thresholds are below the checker's tolerance. It has to come before AddTool,
    // so that a refused call leaves the objects as they were.
    mImpl->CheckDepthThresholds(additionalDepthThresholds);
    mImpl->AddTool(id, tool, tolerance, additionalDepthThresholds, mImpl->componentsChecking);
}

// The flag given here replaces the checker's componentsChecking for this tool alone; the stored
// setting stays as it is.
void qxVemoCollisionChecker::AddObject(const qxstring& id, const qxAutoPointer<const qxTool>& tool,
                                       const double& tolerance,
                                       const std::set<double>& additionalDepthThresholds,
                                       bool componentsChecking) {
    Record(*mImpl, &Log::WriteAddObjectToolWithAdditionalDepthThresholdsEnableComponentsChecking, id, tool,
           tolerance, additionalDepthThresholds, componentsChecking);
    RequireFinite(id, tolerance, additionalDepthThresholds);
    mImpl->CheckDepthThresholds(additionalDepthThresholds);
    mImpl->AddTool(id, tool, tolerance, additionalDepthThresholds, componentsChecking);
}

// Unlike tools, which go on by their id, shapes and meshes go on by index. The lookup registers a
// new id before the shape is handed over.
void qxVemoCollisionChecker::AddObject(const qxstring& id, const qxAutoPointer<qx3dShape<double>>& shape) {
    Record(*mImpl, &Log::WriteAddObjectShape, id, shape);
    mImpl->AddShapeObject(mImpl->FindIndex(id), shape);
}

void qxVemoCollisionChecker::AddObject(const qxstring& id, const qxAutoPointer<qxTMesh<float>>& mesh) {
    Record(*mImpl, &Log::WriteAddObjectMesh, id, mesh);
    mImpl->AddMeshObject(mImpl->FindIndex(id), mesh);
}

// RemoveRecord returns a bool that is dropped here, so the caller is not told whether there was an
// object to remove.
void qxVemoCollisionChecker::RemoveObject(const qxstring& id) {
    Record(*mImpl, &Log::WriteRemoveObject, id);
    mImpl->RemoveRecord(mImpl->FindIndex(id));
}

void qxVemoCollisionChecker::EnableObject(const qxstring& id, bool enabled) {
    Record(*mImpl, &Log::WriteEnableObject, id, enabled);
    mImpl->EnableObject(mImpl->FindIndex(id), enabled);
}

// False means either disabled or not added; IsObjectAdded tells the two apart.
bool qxVemoCollisionChecker::IsObjectEnabled(const qxstring& id) {
    const qxVemoObjectRecord* record = mImpl->FindRecord(mImpl->FindIndex(id));
    return record && record->enabled;
}

// FindIndex registers an id it does not know, so even this question adds an entry to the tables of
// ids, though not an object. Being known by id is therefore not the same as being added, and only
// the record counts. The other queries by id share this side effect.
bool qxVemoCollisionChecker::IsObjectAdded(const qxstring& id) const {
    return mImpl->FindRecord(mImpl->FindIndex(id));
}

bool qxVemoCollisionChecker::IsTool(const qxstring& id) const {
    const qxVemoObjectRecord* record = mImpl->FindRecord(mImpl->FindIndex(id));
    return record && record->IsTool();
}

// Counts as a mesh whatever was added and is not a tool, so the answer does not tell a mesh from a
// shape. An id without an object gives false both here and in IsTool.
bool qxVemoCollisionChecker::IsMesh(const qxstring& id) const {
    const qxVemoObjectRecord* record = mImpl->FindRecord(mImpl->FindIndex(id));
    return record && !record->IsTool();
}

void qxVemoCollisionChecker::ObjectChanged(const qxstring& id, const qxMatrix<float, 4, 4>& start,
                                           const qxMatrix<float, 4, 4>& end) {
    Record(*mImpl, &Log::WriteObjectChanged, id, start, end);
    RequireFinite(u"The placement of " + id, start, end);
    // The implementation takes the final placement first and the start second, the reverse of this
    // method's parameters. Both have the same type, so a mix-up would compile and turn the motion
    // round.
    mImpl->ObjectChanged(mImpl->FindIndex(id), end, start);
}

void qxVemoCollisionChecker::ObjectChanged(const qxstring& id, const qxMatrix<float, 4, 4>& placement) {
    Record(*mImpl, &Log::WriteObjectChangedSimple, id, placement);
    RequireFinite(u"The placement of " + id, placement);
    // The empty braces make an empty optional: the object gets a new placement without a start for
    // its motion.
    mImpl->ObjectChanged(mImpl->FindIndex(id), placement, {});
}

void qxVemoCollisionChecker::AddCollisionPair(const qxstring& firstId, const qxstring& secondId) {
    Record(*mImpl, &Log::WriteAddCollisionPairNoSafetyDistances, firstId, secondId);
    const auto [first, second] = mImpl->FindIndices(firstId, secondId);
    // The braces give an empty optional, meaning that the caller named no distances. That is a
    // different value from the empty list that the overloads with a vector can pass on.
    mImpl->AddPair(first, second, {});
}

// One distance for all axes per entry; ToPoints turns the list into the form that the overload
// with points passes on directly.
void qxVemoCollisionChecker::AddCollisionPair(const qxstring& firstId, const qxstring& secondId,
                                              const std::vector<double>& safetyDistances) {
    Record(*mImpl, &Log::WriteAddCollisionPairSafetyDistances, firstId, secondId, safetyDistances);
    RequireFinite(firstId + u", " + secondId, safetyDistances);
    const auto [first, second] = mImpl->FindIndices(firstId, secondId);
    mImpl->AddPair(first, second, ToPoints(safetyDistances));
}

void qxVemoCollisionChecker::AddCollisionPair(const qxstring& firstId, const qxstring& secondId,
                                              const std::vector<Point>& safetyDistances) {
    Record(*mImpl, &Log::WriteAddCollisionPairNonUniformSafetyDistances, firstId, secondId, safetyDistances);
    RequireFinite(firstId + u", " + secondId, safetyDistances);
    const auto [first, second] = mImpl->FindIndices(firstId, secondId);
    mImpl->AddPair(first, second, safetyDistances);
}

void qxVemoCollisionChecker::AddCollisionPair(const qxstring& firstId, const qxstring& secondId,
                                              double safetyDistance) {
    Record(*mImpl, &Log::WriteAddCollisionPairSafetyDistance, firstId, secondId, safetyDistance);
    RequireFinite(firstId + u", " + secondId, safetyDistance);
    const auto [first, second] = mImpl->FindIndices(firstId, secondId);
    // The braces make a list of one element, not a list of that length: 2.5 becomes {2.5} and then
    // the single point (2.5, 2.5, 2.5).
    mImpl->AddPair(first, second, ToPoints({safetyDistance}));
}

void qxVemoCollisionChecker::RemoveCollisionPair(const qxstring& firstId, const qxstring& secondId) {
    Record(*mImpl, &Log::WriteRemoveCollisionPair, firstId, secondId);
    const auto [first, second] = mImpl->FindIndices(firstId, secondId);
    mImpl->RemovePair(first, second);
}

// Returns the pairs by their ids, so that a caller can add them again. Only the ids come back,
// without safety distances or the enabled state.
const std::list<std::pair<qxstring, qxstring>>
qxVemoCollisionChecker::RemoveCollisionPairsInvolvingGivenObject(const qxstring& id) {
    Record(*mImpl, &Log::WriteRemoveCollisionPairsWithObject, id);
    return mImpl->RemovePairsOf(mImpl->FindIndex(id));
}

void qxVemoCollisionChecker::EnableCollisionPair(const qxstring& firstId, const qxstring& secondId,
                                                 bool enable) {
    Record(*mImpl, &Log::WriteEnableCollisionPair, firstId, secondId, enable);
    const auto [first, second] = mImpl->FindIndices(firstId, secondId);
    mImpl->EnablePair(first, second, enable);
}

// Not logged, since it only reads the pairs. The id still goes through FindIndex and is registered
// if it is new.
std::vector<qxVemoCollisionChecker::CollisionPairInfo>
qxVemoCollisionChecker::GetCollisionPairs(const qxstring& id, bool componentLevel) const {
    return mImpl->GetPairs(mImpl->FindIndex(id), componentLevel);
}

void qxVemoCollisionChecker::SetSafetyDistances(const qxstring& firstId, const qxstring& secondId,
                                                const std::vector<double>& safetyDistances) {
    Record(*mImpl, &Log::WriteSetSafetyDistances, firstId, secondId, safetyDistances);
    RequireFinite(firstId + u", " + secondId, safetyDistances);
    const auto [first, second] = mImpl->FindIndices(firstId, secondId);
    // After ToPoints this is the same call that the overload with points makes, so the two differ
    // only in their log entry and in whether the axes can have different distances.
    mImpl->SetSafetyDistances(first, second, ToPoints(safetyDistances));
}

void qxVemoCollisionChecker::SetSafetyDistances(const qxstring& firstId, const qxstring& secondId,
                                                const std::vector<Point>& safetyDistances) {
    Record(*mImpl, &Log::WriteSetNonUniformSafetyDistances, firstId, secondId, safetyDistances);
    RequireFinite(firstId + u", " + secondId, safetyDistances);
    const auto [first, second] = mImpl->FindIndices(firstId, secondId);
    mImpl->SetSafetyDistances(first, second, safetyDistances);
}

void qxVemoCollisionChecker::SetIgnoreObjectParts(const qxstring& firstId, const qxstring& secondId,
                                                  unsigned int firstParts, unsigned int secondParts) {
    Record(*mImpl, &Log::WriteSetIgnoreObjectParts, firstId, secondId, firstParts, secondParts);
    // The first id has its own statement because a lookup can register a new id, and C++ does not
    // fix the order in which arguments are evaluated. This way, two new ids are registered in the
    // same order on every run.
    const qxVemoIndex first = mImpl->FindIndex(firstId);
    mImpl->SetIgnoreObjectParts(first, mImpl->FindIndex(secondId), firstParts, secondParts);
}

void qxVemoCollisionChecker::SetIgnoreToolCuttingParts(const qxstring& firstId, const qxstring& secondId,
                                                       bool ignore) {
    // The bool becomes 1 or 0 as the parts argument of both objects. The log shows this call as
    // SetIgnoreObjectParts, so it needs no operation of its own there.
    SetIgnoreObjectParts(firstId, secondId, ignore, ignore);
}

void qxVemoCollisionChecker::SetToolPartSafetyDistances(
    const qxAutoPointer<ToolPartSafetyDistances>& distances) {
    Record(*mImpl, &Log::WriteSetToolPartSafetyDistances, distances);
    // Null leaves the present distances as they are, although the call is already in the log.
    if (!distances) return;
    RequireFinite(u"The safety distances of tool parts", distances->holderDistance, distances->arborDistance,
                  distances->nonCuttingDistance);
    const auto onAllAxes = [](double d) { return Point(d, d, d); };
    // Replaces the whole table, so nothing from an earlier call remains. Cutting parts get a
    // default Point, since the caller's structure has no distance for them. Pairs that exist
    // already are not updated here.
    mImpl->toolPartDistances = {
        {GetKind(cadcam::qxCuttingPartFlag).number, Point()},
        {GetKind(cadcam::qxNonCuttingPartFlag).number, onAllAxes(distances->nonCuttingDistance)},
        {GetKind(cadcam::qxArborFlag).number, onAllAxes(distances->arborDistance)},
        {GetKind(cadcam::qxHolderFlag).number, onAllAxes(distances->holderDistance)}};
}

// Builds the answer from the table, reading only x because the setter gives all axes the same
// value. A kind without an entry, as before the first call of the setter, reports 0.
const qxAutoPointer<qxVemoCollisionChecker::ToolPartSafetyDistances>&
qxVemoCollisionChecker::GetToolPartSafetyDistances() const {
    const auto distanceOf = [this](cadcam::qxToolPartFlags part) {
        const auto found = mImpl->toolPartDistances.find(GetKind(part).number);
        return found == mImpl->toolPartDistances.end() ? 0.0 : found->second.x;
    };
    auto& reported = mImpl->reportedPartDistances;
    // The object is made once and then overwritten by every call. A caller who keeps the pointer
    // sees its values change with the next call and has to copy them to compare.
    if (!reported) reported = qxAutoPointer<ToolPartSafetyDistances>(new ToolPartSafetyDistances);
    *reported = {distanceOf(cadcam::qxHolderFlag), distanceOf(cadcam::qxArborFlag),
                 distanceOf(cadcam::qxNonCuttingPartFlag)};
    return reported;
}

// Differs from CheckCollisionNoSerialization only in the log entry. Both are const, yet the check
// can change the state behind mImpl, because const does not reach through the pointer.
bool qxVemoCollisionChecker::CheckCollision(bool forceStaticChecking) const {
    Record(*mImpl, &Log::WriteCheckCollision, forceStaticChecking);
    return CheckCollisionNoSerialization(forceStaticChecking);
}

// A check started here is absent from the log, so a replayed session does not repeat it.
bool qxVemoCollisionChecker::CheckCollisionNoSerialization(bool forceStaticChecking) const {
    return mImpl->Check(forceStaticChecking);
}

std::vector<qxAutoPointer<qxVemoObjectInterferenceEvent>>
qxVemoCollisionChecker::CheckCollisionForObject(const qxstring& id, bool forceStaticChecking) {
    Record(*mImpl, &Log::WriteCheckCollisionForObject, id, forceStaticChecking);
    return mImpl->CheckObject(mImpl->FindIndex(id), forceStaticChecking);
}

bool qxVemoCollisionChecker::SimulateMotion(const std::vector<std::vector<DecoratedMatrix>>& steps,
                                            const SimulationTraits& traits, int& lastStep) {
    Record(*mImpl, &Log::WriteSimulateMotion, steps, traits);
    // Goes through all steps before the simulation starts, so that a number that is not finite in
    // a late step turns up before any object has moved.
    for (const auto& step : steps)
        for (const DecoratedMatrix& moved : step) RequireFinite(u"A placement of " + moved.id, moved.matrix);
    return mImpl->SimulateMotion(steps, traits, lastStep);
}

// Logged although it is a question, unlike the simple getters, so a replay asks it again at the
// same point of the session.
const qxVemoCollisionChecker::SpatialInformation
qxVemoCollisionChecker::GetSpatialInformation(const qxstring& firstId, const qxstring& secondId) {
    Record(*mImpl, &Log::WriteGetSpatialInformation, firstId, secondId);
    const auto [first, second] = mImpl->FindIndices(firstId, secondId);
    return mImpl->GetSpatialInformation(first, second);
}

void qxVemoCollisionChecker::SetMaxNumberOfParallelChecks(int count) {
    Record(*mImpl, &Log::WriteSetMaxNumberOfParallelChecks, count);
    // Any negative count means one check per processor: on a machine with 8 processors, -1 gives
    // 8. Otherwise the count is raised to at least 1, so 0 gives 1 and 6 stays 6. Neither field
    // can get a value below 1 here.
    mImpl->maxParallelChecks = mImpl->teamSize = count < 0 ? omp_get_num_procs() : std::max(count, 1);
}

int qxVemoCollisionChecker::GetRequiredNumberOfParallelChecks(
    const std::vector<std::vector<DecoratedMatrix>>* steps) const {
    return mImpl->GetRequiredNumberOfParallelChecks(steps);
}

void qxVemoCollisionChecker::RunCheckOnSeparateThread(bool on) {
    Record(*mImpl, &Log::WriteRunCheckOnSeparateThread, on);
    // The thread is made on the first request, and a second request keeps the one that exists.
    // IsCheckRanOnSeparateThread reports whether there is one.
    if (on && !mImpl->worker) mImpl->worker = std::make_unique<qxCollisionCheckerPersistentThread>();
}

bool qxVemoCollisionChecker::IsCheckRanOnSeparateThread() const {
    return bool(mImpl->worker);
}

// Adds the handler to those already registered and does not look for duplicates, so the same
// handler given twice is in the list twice. The flag is a single one for the checker: the latest
// registration decides it for all handlers.
void qxVemoCollisionChecker::RegisterNotificationHandler(
    qxAutoPointer<qxVemoCollisionCheckerNotificationHandler> handler, bool notifyDisabledComponents) {
    mImpl->handlers.push_back(handler);
    mImpl->notifyDisabledComponents = notifyDisabledComponents;
}

void qxVemoCollisionChecker::ThreadSafeNotification(bool enable) {
    Record(*mImpl, &Log::WriteThreadSafeNotification, enable);
}
