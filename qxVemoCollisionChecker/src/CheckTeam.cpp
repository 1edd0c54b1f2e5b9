#include "qxVemoCollisionChecker/src/CheckTeam.h"

#include <algorithm>
#include <system_error>

CheckTeam::~CheckTeam() {
    {
        const std::lock_guard lock(mMutex);
        mStop = true;
    }
    mCalled.notify_all();
    for (std::thread& helper : mHelpers) helper.join();
}

void CheckTeam::Run(std::int32_t threads, std::int64_t count, std::int64_t chunk,
                    const std::function<void(std::int64_t)>& step) {
    const auto helpers = std::size_t(std::max(threads, 1) - 1);
    try {
        while (mHelpers.size() < helpers) mHelpers.emplace_back([this] { Help(); });
    } catch (const std::system_error&) {
        // the system has no more threads, so fewer do the work
    }
    {
        const std::lock_guard lock(mMutex);
        mStep = &step;
        mCount = count;
        mChunk = chunk;
        mNext = 0;
        mWanted = std::int32_t(std::min(helpers, mHelpers.size()));
    }
    for (std::size_t i = 0; i < helpers; ++i) mCalled.notify_one();
    WorkOnLoop();
    std::unique_lock lock(mMutex);
    mWanted = 0;
    mDone.wait(lock, [this] { return mBusy == 0; });
}

void CheckTeam::Help() {
    std::unique_lock lock(mMutex);
    for (;;) {
        mCalled.wait(lock, [this] { return mWanted > 0 || mStop; });
        if (mStop) return;
        --mWanted;
        ++mBusy;
        lock.unlock();
        WorkOnLoop();
        lock.lock();
        if (--mBusy == 0) mDone.notify_one();
    }
}

void CheckTeam::WorkOnLoop() {
    for (std::int64_t first; (first = mNext.fetch_add(mChunk)) < mCount;)
        for (std::int64_t i = first; i < std::min(first + mChunk, mCount); ++i) (*mStep)(i);
}
