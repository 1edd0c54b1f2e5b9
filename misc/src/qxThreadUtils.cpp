/*
 * Keeps the thread counts and the background flag in one state for the whole process, and changes
 * the priority of the calling thread. The functions that read or set these values call initialize
 * first, which loads them from the storage once. Nothing here hands the counts to OpenMP; callers
 * ask for them. The flag decides whether qxThreadPriorityScope uses background mode or a lowered
 * priority.
 */
#include "misc/src/qxThreadUtils.h"

#include "misc/src/NumberText.h"
#include "misc/src/qxParamStorage.h"
#include "platform/Errors.h"
#include "platform/Threads.h"

#include <atomic>
#include <mutex>
#include <omp.h>
#include <utility>

// Passed to the storage as the default, it tells a missing value from a stored one.
constexpr std::uint32_t NotSet = 0xFFFFFFFF;

// The lock is recursive because a custom storage may call back into initialize on the same thread.
// The atomics are read without it.
struct qxOpenMPParams::State {
    std::recursive_mutex lock;
    std::atomic<bool> isInitialised{false};
    bool isBeingInitialised = false; // a custom storage may ask for the counts
    std::unique_ptr<misc::qxWinRegOrCustomParamStorage> storage;
    std::atomic<std::uint32_t> threadCount{NotSet}, debugThreadCount{NotSet};
    std::atomic<bool> isDebugThreadCountStored{false}, isBackgroundMode{false};

    template<class T> void Store(const char16_t* name, T value) {
        // There is no storage while it is still being made, or after making it has thrown.
        if (!storage) throw misc::qxException(0, u"qxOpenMPParams::initialize bad pointer");
        storage->Set(name, value);
    }
    void SetCount(std::atomic<std::uint32_t>& target, const char16_t* name, std::uint32_t count,
                  bool persist) {
        const std::lock_guard guard(lock);
        if (count == 0)
            throw misc::qxException(0, u"qxOpenMPParams invalid number of threads specified for Debug");
        // Memory changes first, so the new count holds in this process even when Store throws.
        target = count;
        if (persist) Store(name, count);
    }
};

constexpr char16_t ThreadCountName[] = u"ThreadCount", DebugThreadCountName[] = u"DebugThreadCount",
                   BackgroundModeName[] = u"EnabledThreadBackgroundMode";

qxOpenMPParams::State& qxOpenMPParams::GetState() {
    // Never deleted, so destructors of static objects can still use it when the process ends.
    static State& state = *new State;
    return state;
}

void qxOpenMPParams::initialize() {
    State& state = GetState();
    if (state.isInitialised) return;
    const std::lock_guard guard(state.lock);
    // The second look at isInitialised serves threads that waited for the lock while another one
    // did the work. A nested call on the initialising thread returns here and sees the values as
    // far as they are loaded.
    if (state.isInitialised || std::exchange(state.isBeingInitialised, true)) return;
    // Made after the guard and so destroyed before it: waiting threads find the flag set once they
    // get the lock.
    struct Finish {
        State& state;
        ~Finish() { state.isInitialised = true; } // a failure isn't tried again
    } finish{state};
    state.storage = std::make_unique<misc::qxWinRegOrCustomParamStorage>(u"QX", u"Orvane", u"OpenmpParams");
    state.isBackgroundMode = state.storage->Get(BackgroundModeName, false);
    state.threadCount = state.storage->Get(ThreadCountName, NotSet);
    // With 8 processors and no stored count, 8 is used and stored, and later processes read that
    // 8.
    if (state.threadCount == NotSet) {
        state.threadCount = GetNumberOfProcessors();
        state.Store(ThreadCountName, state.threadCount.load());
    }
    state.debugThreadCount = state.storage->Get(DebugThreadCountName, NotSet);
    // Taken before the default is written, so it tells what the storage held at the start. It
    // stays false in this process although 1 is stored next.
    state.isDebugThreadCountStored = state.debugThreadCount != NotSet;
    if (!state.isDebugThreadCountStored) {
        state.debugThreadCount = 1;
        state.Store(DebugThreadCountName, 1u);
    }
}

std::int32_t qxOpenMPParams::GetThreadCount() {
    initialize();
    // A nested call before the count is loaded gets NotSet, which comes out as -1.
    return std::int32_t(GetState().threadCount.load());
}
std::uint32_t qxOpenMPParams::GetDebugThreadCount() {
    initialize();
    return GetState().debugThreadCount;
}
bool qxOpenMPParams::IsDebugThreadCountStored() {
    initialize();
    return GetState().isDebugThreadCountStored;
}
bool qxOpenMPParams::IsThreadBackgroundModeEnabled() {
    initialize();
    return GetState().isBackgroundMode;
}

void qxOpenMPParams::SetThreadCount(std::uint32_t count, bool persist) {
    initialize();
    GetState().SetCount(GetState().threadCount, ThreadCountName, count, persist);
}
void qxOpenMPParams::SetDebugThreadCount(std::uint32_t count, bool persist) {
    initialize();
    GetState().SetCount(GetState().debugThreadCount, DebugThreadCountName, count, persist);
}

void qxOpenMPParams::StoreThreadCount(std::uint32_t count) {
    initialize();
    GetState().threadCount = count;
    GetState().Store(ThreadCountName, count);
}

void qxOpenMPParams::ReloadThreadCount() {
    initialize();
    State& state = GetState();
    const std::lock_guard guard(state.lock);
    // Falls back to the number of processors like initialize, but doesn't write it back. Without a
    // storage the count stays as it is.
    if (state.storage) state.threadCount = state.storage->Get(ThreadCountName, GetNumberOfProcessors());
}

void qxOpenMPParams::SetThreadBackgroundMode(bool enabled) {
    initialize();
    State& state = GetState();
    if (enabled == state.isBackgroundMode) return;
    // Stored first: if that throws, the flag keeps its old value.
    state.Store(BackgroundModeName, enabled);
    state.isBackgroundMode = enabled;
}

bool qxOpenMPParams::IsInParallel() {
    return omp_in_parallel() > 0;
}
std::uint32_t qxOpenMPParams::GetNumberOfProcessors() {
    return platform::GetProcessorsCount();
}

// True also when the thread was in the mode already.
static bool SetBackgroundMode(bool enter) {
    // Entering a mode already begun, or leaving one not begun, reports an error that counts as
    // success here. Callers can therefore ask for a state without knowing the present one.
    if (enter ? platform::BeginBackgroundMode() : platform::EndBackgroundMode()) return true;
    const std::uint32_t error = platform::GetLastError();
    return error == platform::ErrorBackgroundModeBegun || error == platform::ErrorBackgroundModeNotBegun;
}

qxThreadPriorityScope::qxThreadPriorityScope(bool enable) {
    if (!enable) return;
    if (qxOpenMPParams::IsThreadBackgroundModeEnabled()) {
        mActive = SetBackgroundMode(true);
        return;
    }
    mSavedPriority = platform::GetThreadPriority();
    // A priority below 0 is low already; it is left alone, and as mActive stays false the
    // destructor restores nothing. A saved 0 becomes -1 until then.
    mActive = mSavedPriority >= 0 && platform::SetThreadPriority(-1);
}

qxThreadPriorityScope::~qxThreadPriorityScope() {
    if (!mActive) return;
    // The mode that is set by now; a failure leaves the thread as it is.
    if (qxOpenMPParams::IsThreadBackgroundModeEnabled())
        SetBackgroundMode(false);
    else
        platform::SetThreadPriority(mSavedPriority);
}

namespace misc {

void qxThreadUtils::SetThreadPriority(std::uint32_t priority) {
    if (priority > TP_BACKGROUND)
        throw qxException(
            0, u"libraries\\misc\\src\\qxthreadutils (173): QX_ASSERT failed (false), Unknown value "
               u"for thread priority)");
    // For the other two values background mode is left first, which also succeeds when the thread
    // wasn't in it. Then TP_NORMAL sets 0 and TP_BELOW_NORMAL sets -1.
    if (priority == TP_BACKGROUND) {
        if (!SetBackgroundMode(true))
            throw qxException(
                0, u"misc::qxThreadUtils::SetThreadPriority: Setting thread background mode failed: " +
                       ToString(platform::GetLastError()));
    } else if (!SetBackgroundMode(false) || !platform::SetThreadPriority(priority == TP_NORMAL ? 0 : -1)) {
        throw qxException(0, u"Setting thread priority failed: " + ToString(platform::GetLastError()));
    }
}

std::uint32_t qxThreadUtils::GetThreadPriority() {
    if (platform::IsInBackgroundMode()) return TP_BACKGROUND;
    // Ranges are folded into two values: -2 reads as TP_BELOW_NORMAL just like -1, and 1 reads as
    // TP_NORMAL.
    return platform::GetThreadPriority() < 0 ? TP_BELOW_NORMAL : TP_NORMAL;
}

std::optional<std::uint32_t> qxThreadUtils::TryGetThreadPriority() {
    try {
        return GetThreadPriority();
    } catch (const qxException&) {
        return {};
    }
}

// False doesn't mean that nothing changed: background mode may have been left before setting the
// priority failed. Exceptions other than qxException still pass through.
bool qxThreadUtils::TrySetThreadPriority(std::uint32_t priority) {
    try {
        SetThreadPriority(priority);
        return true;
    } catch (const qxException&) {
        return false;
    }
}

void qxThreadUtils::SetThreadName(const qxstring& name) {
    platform::SetThreadName(name);
}

} // namespace misc
