#pragma once
#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

// Helps a thread with a loop of a millisecond or less, many times a second. The caller never waits for a
// helper that hasn't begun, and no helper burns time between two loops: where other work keeps the processors
// busy, the teams of OpenMP make such loops many times as slow as one thread.
class CheckTeam {
public:
    CheckTeam() = default;
    CheckTeam(const CheckTeam&) = delete;
    ~CheckTeam();

    // Calls the step, which mustn't throw, with each number below the count; a thread takes a chunk at a
    // time.
    void Run(std::int32_t threads, std::int64_t count, std::int64_t chunk,
             const std::function<void(std::int64_t)>& step);

private:
    void Help();
    void WorkOnLoop();

    std::vector<std::thread> mHelpers;
    std::mutex mMutex;
    std::condition_variable mCalled, mDone;
    std::int32_t mWanted = 0, mBusy = 0; // helpers
    bool mStop = false;

    // the loop under way
    const std::function<void(std::int64_t)>* mStep = nullptr;
    std::int64_t mCount = 0, mChunk = 1;
    std::atomic<std::int64_t> mNext = 0;
};
