#pragma once
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>

// Helps a thread with a loop of a millisecond or less, many times a second. The caller never waits for a
// helper that hasn't begun, and no helper burns time between two loops: where other work keeps the processors
// busy, the teams of OpenMP make such loops many times as slow as one thread.
class CheckTeam {
public:
    CheckTeam() = default;
    CheckTeam(const CheckTeam&) = delete;
    ~CheckTeam();

    // Calls the step, which mustn't throw, with each number below the count; a thread takes a chunk at a
    // time. It begins with the same share of the numbers in every loop, so that what belongs to them stays in
    // its processor's cache, and goes on with what the others have left.
    void Run(std::int32_t threads, std::int64_t count, std::int64_t chunk,
             const std::function<void(std::int64_t)>& step);

private:
    struct alignas(64) Share { // of the numbers; on a line of the cache for itself
        std::atomic<std::int64_t> next = 0;
        std::int64_t end = 0;
    };
    struct Helper {
        std::condition_variable called;
        bool isCalled = false;
        std::thread thread;
    };

    std::size_t Hire(std::size_t helpers);
    void ShareOut(std::size_t threads, std::int64_t count, std::int64_t chunk,
                  const std::function<void(std::int64_t)>& step);
    void WorkAndCallHelpers();
    void CallHelpers();
    void WaitForHelpers();
    void Help(Helper&, std::size_t number);
    bool WorkOnChunk(std::size_t firstShare, std::size_t& sharesDone);

    std::deque<Helper> mHelpers;
    std::mutex mMutex;
    std::condition_variable mDone;
    std::atomic<std::int32_t> mBusy = 0; // helpers; changes under the lock
    bool mStop = false;
    bool mWasLong = false; // the last loop, with all helping

    // the loop under way
    const std::function<void(std::int64_t)>* mStep = nullptr;
    std::int64_t mChunk = 1;
    std::size_t mThreads = 1;
    std::deque<Share> mShares;
};
