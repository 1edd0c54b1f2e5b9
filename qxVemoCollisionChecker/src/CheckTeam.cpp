/*
 * Shares the numbers of a loop among the caller and helper threads that sleep between loops. Run
 * hires the helpers it lacks, deals out the shares and starts working alone; helpers are called
 * only when the loop proves long or the last one was. Whoever finishes a share goes on with the
 * next one, and Run returns once no helper is busy. The lock guards the calls and the count of
 * busy helpers, while the shares are taken by atomic steps.
 */
#include "qxVemoCollisionChecker/src/CheckTeam.h"

#include <algorithm>
#include <system_error>

using Clock = std::chrono::steady_clock;

// Waking three threads takes about as long.
static constexpr std::chrono::microseconds WorthACall{30};

CheckTeam::~CheckTeam() {
    {
        const std::lock_guard lock(mMutex);
        // Set under the lock, or a helper just about to wait could miss the wake-up and never be
        // joined.
        mStop = true;
    }
    for (Helper& helper : mHelpers) {
        helper.called.notify_one();
        helper.thread.join();
    }
}

void CheckTeam::Run(std::int32_t threads, std::int64_t count, std::int64_t chunk,
                    const std::function<void(std::int64_t)>& step) {
    const std::size_t helpers = Hire(std::size_t(std::max(threads, 1) - 1));
    ShareOut(helpers + 1, count, chunk, step);
    WorkAndCallHelpers();
    WaitForHelpers();
}

// Tells how many of them there are.
std::size_t CheckTeam::Hire(std::size_t helpers) {
    while (mHelpers.size() < helpers) {
        Helper& helper = mHelpers.emplace_back();
        try {
            // The new helper is counted already, so numbers begin with 1; share 0 is the caller's.
            // The deque keeps the reference valid as it grows.
            helper.thread = std::thread([this, &helper, number = mHelpers.size()] { Help(helper, number); });
        } catch (const std::system_error&) {
            mHelpers.pop_back(); // the system has no more threads, so fewer do the work
            return mHelpers.size();
        }
    }
    return helpers;
}

void CheckTeam::ShareOut(std::size_t threads, std::int64_t count, std::int64_t chunk,
                         const std::function<void(std::int64_t)>& step) {
    const std::lock_guard lock(mMutex);
    mStep = &step;
    mChunk = chunk;
    mThreads = threads;
    while (mShares.size() < threads) mShares.emplace_back();
    for (std::size_t i = 0; i < threads; ++i) {
        // 10 numbers on 3 threads make the shares 0 to 2, 3 to 5 and 6 to 9.
        mShares[i].next = std::int64_t(i) * count / std::int64_t(threads);
        mShares[i].end = std::int64_t(i + 1) * count / std::int64_t(threads);
    }
}

// Loops that follow each other are alike: after a long one, the helpers are called at once.
void CheckTeam::WorkAndCallHelpers() {
    std::size_t sharesDone = 0;
    auto start = Clock::now();
    const auto isLong = [&] { return Clock::now() - start > WorthACall; };
    while (!mWasLong && !isLong())
        if (!WorkOnChunk(0, sharesDone)) return;
    CallHelpers();
    start = Clock::now();
    while (WorkOnChunk(0, sharesDone)) {
    }
    mWasLong = isLong();
}

void CheckTeam::CallHelpers() {
    for (std::size_t i = 0; i + 1 < mThreads; ++i) {
        {
            const std::lock_guard lock(mMutex);
            mHelpers[i].isCalled = true;
        }
        mHelpers[i].called.notify_one();
    }
}

void CheckTeam::WaitForHelpers() {
    std::unique_lock lock(mMutex);
    // A helper takes its call and counts itself busy under one lock, so after this it is either
    // counted or stays asleep.
    for (Helper& helper : mHelpers) helper.isCalled = false; // who hasn't begun comes too late
    lock.unlock();
    // their last chunks mostly take less time than falling asleep and waking up
    for (int i = 0; i < 100 && mBusy; ++i) std::this_thread::yield();
    lock.lock();
    mDone.wait(lock, [this] { return mBusy == 0; });
}

void CheckTeam::Help(Helper& helper, std::size_t number) {
    std::unique_lock lock(mMutex);
    for (;;) {
        helper.called.wait(lock, [&] { return helper.isCalled || mStop; });
        if (mStop) return;
        helper.isCalled = false;
        ++mBusy;
        lock.unlock();
        for (std::size_t sharesDone = 0; WorkOnChunk(number, sharesDone);) {
        }
        lock.lock();
        if (--mBusy == 0) mDone.notify_one();
    }
}

bool CheckTeam::WorkOnChunk(std::size_t firstShare, std::size_t& sharesDone) {
    for (; sharesDone < mThreads; ++sharesDone) {
        Share& share = mShares[(firstShare + sharesDone) % mThreads];
        // The start may run past the end. A share from 3 to 5 with chunks of 2 gives 3 and 4, then
        // 5 alone; the next try gets 7 and moves on to another share.
        const std::int64_t first = share.next.fetch_add(mChunk);
        if (first >= share.end) continue;
        for (std::int64_t i = first; i < std::min(first + mChunk, share.end); ++i) (*mStep)(i);
        return true;
    }
    return false;
}
