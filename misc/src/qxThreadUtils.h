#pragma once
#include "misc/src/qxstring.h"

#include <optional>

// How many threads the library's loops use, as the user has set it for this machine. Read once; what isn't
// set yet is written back.
struct qxOpenMPParams {
    static void initialize();
    static std::int32_t GetThreadCount();
    static std::uint32_t GetDebugThreadCount();
    static bool IsDebugThreadCountStored();
    static bool IsThreadBackgroundModeEnabled();
    // Counts of 0 throw. Without persist the next process has the old ones.
    static void SetThreadCount(std::uint32_t count, bool persist);
    static void SetDebugThreadCount(std::uint32_t count, bool persist);
    static void StoreThreadCount(std::uint32_t count);
    static void ReloadThreadCount();
    static void SetThreadBackgroundMode(bool);
    static bool IsInParallel();
    static std::uint32_t GetNumberOfProcessors();

private:
    struct State;
    static State& GetState();
};

// Lets others go first while it lives. Belongs to the thread that makes it.
class qxThreadPriorityScope {
public:
    explicit qxThreadPriorityScope(bool enable);
    ~qxThreadPriorityScope();
    qxThreadPriorityScope(const qxThreadPriorityScope&) = delete;
    qxThreadPriorityScope& operator=(const qxThreadPriorityScope&) = delete;

private:
    std::int32_t mSavedPriority = 0;
    bool mActive = false;
};

namespace misc {

enum qxThreadPriority : std::uint32_t { TP_NORMAL = 0, TP_BELOW_NORMAL = 1, TP_BACKGROUND = 2 };

// Of the calling thread.
struct qxThreadUtils {
    static void SetThreadPriority(std::uint32_t priority);
    static std::uint32_t GetThreadPriority();
    static std::optional<std::uint32_t> TryGetThreadPriority();
    static bool TrySetThreadPriority(std::uint32_t priority);
    static void SetThreadName(const qxstring& name);
};

} // namespace misc
using misc::qxThreadUtils;
