/*
 * Runs a loop body over a range of indices, either in the calling thread or in an OpenMP team.
 * GetThreadCount decides which, and both ways pass each call through LoopError::Guard, so no
 * exception leaves the parallel region. Guard turns the remaining indices into empty passes after
 * an error, and Rethrow delivers the stored one when the loop is over.
 */
#include "misc/src/qxOmpForEach.h"

#include "misc/src/qxException.h"
#include "misc/src/qxFloatScope.h"
#include "misc/src/qxThreadUtils.h"

#include <algorithm>
#include <atomic>
#include <boost/exception/diagnostic_information.hpp>
#include <mutex>
#include <omp.h>

namespace {

// Of all threads the last one to fail wins.
class LoopError {
public:
    // Does nothing once there was an error.
    template<class Call> void Guard(Call call) {
        if (mHasError) return;
        try {
            // The order of the handlers matters: library errors must be met first to keep their
            // type, and an exception that is both std and boost is reported as std.
            call();
        } catch (const qxException&) {
            Store(std::current_exception());
        } catch (const std::exception& error) {
            StoreText(qxstring("STL exception: ") + error.what() + " caught in loop body");
        } catch (const boost::exception& error) {
            StoreText(qxstring("boost exception: ") + boost::diagnostic_information_what(error) +
                      " caught in loop body");
        } catch (...) {
            StoreText("Unknown exception in omp for each inside loop!");
        }
    }
    void Rethrow() const {
        if (mError) std::rethrow_exception(mError);
    }

private:
    void StoreText(const qxstring& text) { Store(std::make_exception_ptr(qxException(0, text))); }
    void Store(const std::exception_ptr& error) {
        // The lock keeps two failing threads from writing mError at once. Rethrow reads it without
        // the lock, which is fine only after the team has joined.
        const std::lock_guard lock(mMutex);
        mError = error;
        mHasError = true;
    }

    std::atomic<bool> mHasError = false;
    std::mutex mMutex;
    std::exception_ptr mError;
};

// A nested call gets 1, unless the surrounding region has just one thread and OpenMP allows more
// than one active level.
std::int32_t GetThreadCount(const qxOmpForEachParams& params) {
    const bool isInTeam = omp_get_num_threads() > 1;
    const bool canFork = !omp_in_parallel() || omp_get_max_active_levels() > 1;
    return params.parallel && !isInTeam && canFork ? qxOpenMPParams::GetThreadCount() : 1;
}

// How the loops of this thread share their indices, while it lives.
class ScheduleScope {
public:
    explicit ScheduleScope(const qxOmpForEachParams& params) {
        // Indexed by qxOmpScheduleType, so the order must match its enumerators.
        constexpr omp_sched_t kinds[] = {omp_sched_dynamic, omp_sched_static, omp_sched_guided};
        if (params.scheduleType >= std::size(kinds)) throw qxException(0, "Unknown OpenMP schedule type");
        omp_get_schedule(&mSavedKind, &mSavedChunkSize);
        omp_set_schedule(kinds[params.scheduleType], params.chunkSize);
    }
    ~ScheduleScope() { omp_set_schedule(mSavedKind, mSavedChunkSize); }
    ScheduleScope(const ScheduleScope&) = delete;
    ScheduleScope& operator=(const ScheduleScope&) = delete;

private:
    omp_sched_t mSavedKind;
    int mSavedChunkSize;
};

} // namespace

// The team never exceeds the number of indices: 3 indices with 8 threads available make a team of
// 3. The difference is taken in 64 bits because a range from -2,000,000,000 to 2,000,000,000
// doesn't fit into 32.
void qxOmpForEach(const qxOmpForEachParams& params, std::int32_t begin, std::int32_t end,
                  const std::function<void(std::int32_t)>& body) {
    LoopError error;
    const std::int32_t threadCount = GetThreadCount(params);
    if (threadCount < 2) {
        for (std::int32_t i = begin; i < end; ++i) error.Guard([&] { body(i); });
    } else {
        const ScheduleScope schedule(params);
        // Created in the caller's thread, before the team starts, so that each worker can copy
        // from it.
        const qxFloatControlScope callersState;
        // More threads than indices would only wait.
        const auto teamSize = int(std::clamp<std::int64_t>(std::int64_t(end) - begin, 1, threadCount));
#pragma omp parallel for schedule(runtime) num_threads(teamSize)
        for (std::int32_t i = begin; i < end; ++i)
            error.Guard([&] {
                const qxThreadPriorityScope priority(true);
                const qxFloatControlScope state(callersState);
                body(i);
            });
    }
    error.Rethrow();
}
