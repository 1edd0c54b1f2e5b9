/*
 * Folds Linux scheduling policy and real-time priority into one number, and builds a background
 * mode on it. BeginBackgroundMode remembers the number that GetThreadPriority returns, and
 * EndBackgroundMode hands it back to SetThreadPriority. That state is kept per thread, so both
 * calls must come from the same thread.
 */
#include "platform/Threads.h"

#include "platform/Errors.h"

#include <pthread.h>
#include <sched.h>
#include <unistd.h>

namespace platform {

static thread_local bool isInBackground = false;
// Has a meaning only while isInBackground is true.
static thread_local int priorityBefore = 0;

// Real-time threads have priorities of 1 to 99 under each of the two policies.
static constexpr int RoundRobin = 100, Idle = -2;

int GetThreadPriority() {
    sched_param parameters{};
    sched_getparam(0, &parameters);
    switch (sched_getscheduler(0)) {
    case SCHED_BATCH:
        return -1;
    case SCHED_IDLE:
        return Idle;
    case SCHED_FIFO:
        return parameters.sched_priority;
    case SCHED_RR:
        return RoundRobin + parameters.sched_priority;
    default:
        return 0;
    }
}

bool SetThreadPriority(int priority) {
    // 50 is SCHED_FIFO at 50, 150 is SCHED_RR at 50. The other policies accept no priority but 0.
    const sched_param parameters{.sched_priority = priority > 0 ? priority % RoundRobin : 0};
    const int policy = priority == Idle        ? SCHED_IDLE
                       : priority < 0          ? SCHED_BATCH
                       : priority == 0         ? SCHED_OTHER
                       : priority > RoundRobin ? SCHED_RR
                                               : SCHED_FIFO;
    if (sched_setscheduler(0, policy, &parameters) == 0) return true;
    SetLastErrorFromErrno();
    return false;
}

bool IsInBackgroundMode() {
    return isInBackground;
}

bool BeginBackgroundMode() {
    if (isInBackground) {
        SetLastError(ErrorBackgroundModeBegun);
        return false;
    }
    priorityBefore = GetThreadPriority();
    // A thread already below normal keeps its policy and still counts as in background. If
    // lowering fails, the flag stays false, so EndBackgroundMode will refuse.
    return isInBackground = priorityBefore < 0 || SetThreadPriority(-1);
}

bool EndBackgroundMode() {
    if (!isInBackground) {
        SetLastError(ErrorBackgroundModeNotBegun);
        return false;
    }
    isInBackground = false;
    // Nothing was changed for a thread that began below normal, so there is nothing to restore.
    return priorityBefore < 0 || SetThreadPriority(priorityBefore);
}

void SetThreadName(const misc::qxstring& name) {
    // Linux allows 16 bytes with the terminating zero and rejects longer names instead of cutting
    // them.
    constexpr std::size_t longest = 15;
    pthread_setname_np(pthread_self(), misc::ToAnsi(name).substr(0, longest).c_str());
}

std::uint32_t GetProcessorsCount() {
    const long count = sysconf(_SC_NPROCESSORS_ONLN);
    // sysconf returns -1 on failure; callers then get 1.
    return count > 0 ? std::uint32_t(count) : 1;
}

} // namespace platform
