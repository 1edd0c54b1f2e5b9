#include "platform/Threads.h"

#include "platform/Errors.h"

#include <pthread.h>
#include <sched.h>
#include <unistd.h>

namespace platform {

static thread_local bool isInBackground = false;
static thread_local int priorityBefore = 0;

int GetThreadPriority() {
    return sched_getscheduler(0) == SCHED_BATCH ? -1 : 0;
}

bool SetThreadPriority(int priority) {
    const sched_param none{};
    if (sched_setscheduler(0, priority < 0 ? SCHED_BATCH : SCHED_OTHER, &none) == 0) return true;
    SetLastErrorFromErrno();
    return false;
}

bool BeginBackgroundMode() {
    if (isInBackground) {
        SetLastError(ErrorBackgroundModeBegun);
        return false;
    }
    priorityBefore = GetThreadPriority();
    return isInBackground = SetThreadPriority(-1);
}

bool EndBackgroundMode() {
    if (!isInBackground) {
        SetLastError(ErrorBackgroundModeNotBegun);
        return false;
    }
    isInBackground = false;
    return SetThreadPriority(priorityBefore);
}

void SetThreadName(const misc::qxstring& name) {
    constexpr std::size_t longest = 15;
    pthread_setname_np(pthread_self(), misc::ToAnsi(name).substr(0, longest).c_str());
}

std::uint32_t GetProcessorsCount() {
    const long count = sysconf(_SC_NPROCESSORS_ONLN);
    return count > 0 ? std::uint32_t(count) : 1;
}

} // namespace platform
