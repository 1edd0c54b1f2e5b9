#include "misc/src/qxUpdateHandlerStatistics.h"

#include "misc/src/NumberText.h"
#include "misc/src/qxLog.h"
#include "platform/Clock.h"

namespace interact {
namespace {

constexpr std::uint32_t DefaultThreshold = 10000;

struct State {
    std::uint32_t threshold = DefaultThreshold, calls = 0;
    std::uint64_t firstTime = 0, lastTime = 0; // 0: none yet
    qxstring previousOperation;
    qxUpdateHandlerStatistics::Records records;
    std::mutex lock;
};

std::atomic<bool> isEnabled{false};

State& GetState() {
    static State& state = *new State;
    return state;
}

} // namespace

bool qxUpdateHandlerStatistics::IsEnabled() {
    return isEnabled;
}
void qxUpdateHandlerStatistics::SetEnabled(bool enabled) {
    isEnabled = enabled;
}

std::uint32_t qxUpdateHandlerStatistics::GetThresholdSeconds() {
    const std::lock_guard guard(GetState().lock);
    return GetState().threshold / 1000;
}
void qxUpdateHandlerStatistics::SetThresholdSeconds(std::uint32_t seconds) {
    const std::lock_guard guard(GetState().lock);
    GetState().threshold = seconds * 1000;
}

auto qxUpdateHandlerStatistics::GetRecords() -> Records {
    const std::lock_guard guard(GetState().lock);
    return GetState().records;
}

void qxUpdateHandlerStatistics::Reset() {
    State& state = GetState();
    const std::lock_guard guard(state.lock);
    isEnabled = false;
    state.lastTime = state.calls = 0;
    state.threshold = DefaultThreshold;
    state.previousOperation = {};
    state.records.clear();
}

void qxUpdateHandlerStatistics::Record(const qxUpdateHandlerExecutant& executant) {
    const std::uint64_t now = platform::GetMilliseconds();
    State& state = GetState();
    const std::lock_guard guard(state.lock);
    ++state.calls;
    if (state.firstTime == 0) state.firstTime = now;
    if (state.lastTime == 0) {
        state.lastTime = now;
        return;
    }
    const std::uint64_t pause = now - state.lastTime;
    if (pause >= state.threshold)
        state.records.emplace(executant.GetName() + u"_" + misc::ToString(now),
                              qxUpdateHandlerGapRecord{std::uint32_t(pause), state.calls,
                                                       executant.GetStepsCount(), executant.GetStart(),
                                                       executant.GetEnd(), executant.GetStep(),
                                                       state.previousOperation, now - state.firstTime});
    state.lastTime = now;
    state.previousOperation = executant.GetName();
}

void DumpProgress(const qxProgressOperation& operation, const qxProgressValue& progress,
                  const qxstring& operationPath, const qxstring& logFile) {
    if (operationPath.IsEmpty()) return;
    using misc::ToString;
    qxLog::SetFileName(logFile);
    qxLog::SetMinimumLevel(0);
    qxLog::Write(u"Operation: " + ToString(operation.operation));
    qxLog::Write(u"Object type " + ToString(std::uint32_t(operation.objectType)) + u": " +
                 ToString(progress.step) + u" of " + ToString(operation.stepsCount));
    qxLog::Write(u"Progress value: " + ToString(progress.value) + u" Overall progress: " +
                 ToString(progress.overall));
}

} // namespace interact
