/*
 * Runs the checks and turns what they find into events. Check and SimulateMotion tell the
 * handlers, while CheckObject collects the events for its caller; each of them sizes the team and
 * ends up in CheckPairs. That reports kept results at once and has changed pairs checked, either
 * on the spot or by RunParallel, which hands them to the team. Reports are made on the calling
 * thread, between or after the checks. The counters of moves decide which moves the next check
 * still has to follow, so they are set before and after a run in a fixed order.
 */
#include "misc/src/qxParallelError.h"
#include "platform/Threads.h"
#include "qxVemoCollisionChecker/src/qxVemoCollisionCheckerImpl.h"

#include <algorithm>

namespace {

constexpr std::int32_t PairsPerChunk = 20;
constexpr std::int64_t MostThreadsPerProcessor = 4; // hosts may ask for any number
constexpr double ShareOfObjects = 0.33, ObjectsPerThread = 3.0, ShareOfPairs = 0.5;

// Static checking for the length of a call, also when an exception ends it.
class StaticCheckingScope {
public:
    // The mode is saved before the body changes it.
    StaticCheckingScope(qxVemoCollisionCheckerImpl& impl, bool force) : mImpl(impl), mMode(impl.checkMode) {
        if (force) mImpl.SetCheckMode(qxVemoCollisionCheckerImpl::Static);
    }
    StaticCheckingScope(const StaticCheckingScope&) = delete;
    // Going back through SetCheckMode also drops the results of the forced static check, which
    // don't hold for the former mode.
    ~StaticCheckingScope() { mImpl.SetCheckMode(mMode); }

private:
    qxVemoCollisionCheckerImpl& mImpl;
    std::uint8_t mMode;
};

} // namespace

// A result holds for the mode that it was found in, so a change makes the pairs be checked anew.
// Setting the same mode again keeps the results.
void qxVemoCollisionCheckerImpl::SetCheckMode(std::uint8_t mode) {
    if (mode == checkMode) return;
    checkMode = mode;
    for (const auto& [key, pair] : pairs) ForgetResult(pair);
}

// The smaller of two estimates counts, so that neither few objects nor few pairs get many threads.
// 100 objects give 100 * 0.33 / 3 = 11 and 400 pairs give 400 * 0.5 / 20 = 10, which makes 10
// threads if maxParallelChecks allows them.
std::int32_t qxVemoCollisionCheckerImpl::GetTeamSize() const {
    const auto byObjects = std::int32_t(double(objects.size()) * ShareOfObjects / ObjectsPerThread);
    const auto byPairs = std::int32_t(double(pairs.size()) * ShareOfPairs / PairsPerChunk);
    return std::min(maxParallelChecks, std::max(1, std::min(byObjects, byPairs)));
}

void qxVemoCollisionCheckerImpl::SizeTeam() {
    if (maxParallelChecks == 1) return;
    chunkSize = PairsPerChunk;
    teamSize = GetTeamSize();
}

bool qxVemoCollisionCheckerImpl::Check(bool forceStatic) {
    SizeTeam();
    // Must be read before the scope below switches to Static. Such a check leaves the counters of
    // moves alone, so that the next dynamic check still follows the moves made so far.
    const bool areMovesLeftOut = forceStatic && checkMode != Static;
    const StaticCheckingScope scope(*this, forceStatic);
    bool anyResult = false;
    if (areMovesLeftOut)
        CheckPairs(GetAllPairs(), MakeHandlerReport(anyResult));
    else
        CheckAllMoves(anyResult);
    return anyResult;
}

// Handlers may move objects meanwhile, which is a matter for the next check.
void qxVemoCollisionCheckerImpl::CheckAllMoves(bool& anyResult) {
    // Stays false while handlers run and when an exception ends the check. ObjectChanged then
    // doesn't end the moves of other objects, and they are followed again.
    movesWereChecked = false;
    // Taken before the first report: a move that a handler makes gets a higher number, by which
    // EndMove knows that it wasn't checked yet.
    checkedMoves = moveCount;
    CheckPairs(GetAllPairs(), MakeHandlerReport(anyResult));
    movesWereChecked = true;
}

// Leaves movesWereChecked as it is, since the pairs of other objects weren't looked at. The
// handlers hear nothing of these events.
std::vector<qxAutoPointer<qxVemoObjectInterferenceEvent>>
qxVemoCollisionCheckerImpl::CheckObject(qxVemoIndex index, bool forceStatic) {
    using EventPtr = qxAutoPointer<qxVemoObjectInterferenceEvent>;
    std::vector<EventPtr> events;
    SizeTeam();
    const StaticCheckingScope scope(*this, forceStatic);
    CheckPairs(CollectObjectPairs(index), [&](const qxVemoPairResult& result) {
        if (std::holds_alternative<qxVemoCollisionData>(result.data))
            events.push_back(EventPtr(new qxVemoCollisionEvent(MakeCollisionEvent(result).first)));
        else
            events.push_back(EventPtr(new qxVemoProximityEvent(MakeProximityEvent(result))));
    });
    return events;
}

qxVemoCollisionCheckerImpl::PairIndices qxVemoCollisionCheckerImpl::CollectObjectPairs(qxVemoIndex index) {
    PairIndices indices;
    const auto collect = [&](const qxVemoObjectRecord& record) {
        for (const qxVemoCollisionPairEntry* pair : record.pairs) {
            // A negative index means that the pair has no record to check.
            if (pair->recordIndex < 0) continue;
            const auto found = std::size_t(pair->recordIndex);
            // an object paired with itself lists that pair twice
            if (std::find(indices.begin(), indices.end(), found) == indices.end()) indices.push_back(found);
        }
    };
    const qxVemoObjectRecord* record = FindRecord(index);
    // An unknown object has no pairs, which is no error.
    if (!record) return indices;
    if (record->composite && !record->components.empty())
        for (const qxVemoObjectRecord* component : record->components) collect(*component);
    else
        collect(*record);
    return indices;
}

void qxVemoCollisionCheckerImpl::ReportCachedResult(std::size_t index, const Report& report) const {
    // Also passes over a pair that a handler has removed or moved since the list was made.
    if (pairStates[index] != qxVemoPairState::HasResult) return;
    // A copy, as the host may remove this pair or add others during the report.
    const qxVemoPairResult result = pairRecords[index].result;
    // A move counts as followed only when the host hears what it met. An exception or a move by a handler can
    // prevent that, and then the next check has to find it again.
    if (checkMode != Static) pairRecords[index].entry->followedMoves = moveCount;
    report(result);
}

// One thread checks and reports pair after pair. Several report the pairs that didn't change before those
// that they check. While a report is under way, the host may take away, add and move whatever it likes.
template<class Indices>
void qxVemoCollisionCheckerImpl::CheckPairs(const Indices& indices, const Report& report) {
    PairIndices workList;
    for (const std::size_t index : indices) {
        // Relies on the order of the states: those up to NoResult have nothing to check or to
        // report.
        if (pairStates[index] <= qxVemoPairState::NoResult) continue;
        if (!IsNearAndChanged(index))
            ReportCachedResult(index, report);
        else if (teamSize > 1)
            workList.push_back(index);
        else {
            CheckPair(index, checkMode);
            ReportCachedResult(index, report);
        }
    }
    if (workList.empty()) return;
    // If a check throws, this does too, and none of the pairs in the work list is reported in this
    // run.
    RunParallel(workList);
    for (const std::size_t index : workList) ReportCachedResult(index, report);
}

void qxVemoCollisionCheckerImpl::RunParallel(const PairIndices& workList) {
    // asking the system takes as long as ten pairs
    static const std::int64_t mostThreads = MostThreadsPerProcessor * platform::GetProcessorsCount();
    const auto count = std::int64_t(workList.size());
    // Three pairs never get more than three threads. The chunk below gives each thread about eight
    // turns: 400 pairs on 10 threads make chunks of 5, and 3 pairs on 3 threads give 0, which is
    // raised to 1.
    const auto threads = std::int32_t(std::min({std::int64_t(teamSize), count, mostThreads}));
    // few pairs can take nearly all the time
    const auto chunk = std::clamp<std::int64_t>(count / (8 * threads), 1, chunkSize);
    misc::qxParallelError error;
    RunTask([&] {
        team.Run(threads, count, chunk, [&](std::int64_t i) {
            const std::size_t index = workList[std::size_t(i)];
            // The team's step mustn't throw, so a failure is kept here and the other pairs are
            // still checked.
            try {
                // a report before may have moved or removed the pair
                if (pairStates[index] == qxVemoPairState::NeedsCheck) CheckPair(index, checkMode);
            } catch (...) {
                error.Capture();
            }
        });
    });
    // Only now has the last thread let go of the error and the work list.
    error.Rethrow();
}

// With a worker, the task runs on its thread while the caller waits, so the task may refer to the
// caller's variables. What it throws comes back as a value and is thrown again here.
void qxVemoCollisionCheckerImpl::RunTask(const std::function<void()>& task) {
    if (!worker) return task();
    if (const std::exception_ptr error = worker->PostTask(task).get()) std::rethrow_exception(error);
}

// A handler may register others.
void qxVemoCollisionCheckerImpl::NotifyHandlers(
    const std::function<void(qxVemoCollisionCheckerNotificationHandler&)>& call) {
    // The count is taken first, so a handler registered during the call doesn't hear of this
    // event. An index stays valid when the list grows.
    const std::size_t count = handlers.size();
    for (std::size_t i = 0; i < count; ++i) call(*handlers[i]);
}

// The report refers to the caller's flag and mustn't outlive it. The flag is set even if there are
// no handlers.
qxVemoCollisionCheckerImpl::Report qxVemoCollisionCheckerImpl::MakeHandlerReport(bool& anyResult) {
    return [this, &anyResult](const qxVemoPairResult& result) {
        anyResult = true;
        if (handlers.empty()) return;
        if (std::holds_alternative<qxVemoCollisionData>(result.data)) {
            const auto [event, depthIndex] = MakeCollisionEvent(result);
            NotifyHandlers([&](auto& handler) { handler.OnCollisionEvent(event, depthIndex); });
        } else {
            const qxVemoProximityEvent event = MakeProximityEvent(result);
            NotifyHandlers([&](auto& handler) { handler.OnProximityEvent(event); });
        }
    };
}

std::pair<qxVemoCollisionEvent, unsigned int>
qxVemoCollisionCheckerImpl::MakeCollisionEvent(const qxVemoPairResult& result) const {
    constexpr double margin = 1e-12;
    const auto& data = std::get<qxVemoCollisionData>(result.data);
    // The depth is that of the tool; the second object's counts unless the first one is a tool.
    const qxVemoMargins& depth = data.firstIsTool ? data.first : data.second;
    qxVemoCollisionEvent event(indexName(ObjectOf(result.first)), indexName(ObjectOf(result.second)),
                               depth.left, depth.right);
    event.SetFirstObjectCollidingComponentId(GetComponentId(result.first));
    event.SetSecondObjectCollidingComponentId(GetComponentId(result.second));
    unsigned int depthIndex = 0;
    if (depth.left != depth.right) {
        ++depthIndex;
        // Needs the thresholds in rising order. With 0.1 and 0.5, a right margin of 0.5 passes the
        // first and stops at the second, which gives 2; a right margin of 0 passes both and gives
        // 3. The tiny margin keeps rounding from counting a threshold as reached.
        for (double threshold : depthThresholds) {
            if (depth.right > 0 && !(depth.right > threshold + margin)) break;
            ++depthIndex;
        }
    }
    return {event, depthIndex};
}

qxVemoProximityEvent qxVemoCollisionCheckerImpl::MakeProximityEvent(const qxVemoPairResult& result) const {
    // Throws for a collision, so callers look at the kind of result first.
    const auto& data = std::get<qxVemoProximityData>(result.data);
    qxVemoProximityEvent event(indexName(ObjectOf(result.first)), indexName(ObjectOf(result.second)),
                               data.threshold.x, data.zone);
    event.SetFirstObjectCollidingComponentId(GetComponentId(result.first));
    event.SetSecondObjectCollidingComponentId(GetComponentId(result.second));
    return event;
}

bool qxVemoCollisionCheckerImpl::SimulateMotion(const std::vector<Step>& steps,
                                                const qxVemoCollisionChecker::SimulationTraits& traits,
                                                int& last) {
    if (steps.empty()) return false;
    chunkSize = PairsPerChunk;
    // Must come before the next line, which starts from this size.
    teamSize = GetTeamSize();
    teamSize = std::min(maxParallelChecks, GetRequiredNumberOfParallelChecks(&steps));
    bool anyResult = false;
    std::size_t checked = 0;
    while (checked < steps.size() && !(anyResult && traits.stopAtFirstCollision)) {
        ApplyStepPlacements(steps[checked]);
        // Starts over at each step, so it tells of the step checked last.
        anyResult = false;
        CheckAllMoves(anyResult);
        ++checked;
    }
    // The position of the step checked last: after three steps it is 2.
    last = int(checked) - 1; // an exception leaves it alone
    return anyResult;
}

// One after another: the objects of a pair share its record, in which each of them drops the last result.
void qxVemoCollisionCheckerImpl::ApplyStepPlacements(const Step& step) {
    misc::qxParallelError error;
    RunTask([&] {
        for (const qxVemoCollisionChecker::DecoratedMatrix& moved : step) {
            try {
                // Without a start, the move begins where the step before ended, so the steps join
                // into one path. An object that fails doesn't keep the others from being moved.
                ObjectChanged(FindIndex(moved.id), moved.matrix, {});
            } catch (...) {
                error.Capture();
            }
        }
    });
    error.Rethrow();
}

int qxVemoCollisionCheckerImpl::GetRequiredNumberOfParallelChecks(const std::vector<Step>* steps) const {
    if (!steps) return teamSize;
    if (steps->empty()) return 1;
    if (steps->front().size() < 2) return teamSize;
    if (teamSize >= 2 || maxParallelChecks < 2) return std::max(teamSize, 1);
    // Few pairs may still be worth a team when many objects move. Judged by the first step alone:
    // 40 moved objects give 40 * 0.33 / 3 = 4 threads, and it takes 19 to get a second one.
    const auto byMoves = int(double(steps->front().size()) * ShareOfObjects / ObjectsPerThread);
    return std::max(1, std::min(maxParallelChecks, byMoves));
}
