/*
 * Checks how threads get their priority, number and floating-point state, and how qxOmpForEach
 * spreads a loop over them. The thread count lives in the parameter storage and can be overridden
 * for the process alone, which the loop tests use to get a team of known size. Errors from a loop
 * body must reach the caller as exceptions, whether the loop runs in parallel or not.
 */
#include "misc/src/qxThreadUtils.h"

#include "misc/src/qxFloatScope.h"
#include "misc/src/qxOmpForEach.h"
#include "misc/src/qxParamStorage.h"
#include "misc/src/qxmiscException.h"
#include "tests/Thrown.h"

#include <atomic>
#include <boost/exception/all.hpp>
#include <cstdlib>
#include <gtest/gtest.h>
#include <omp.h>
#include <sched.h>
#include <set>
#include <thread>

using misc::qxThreadUtils;

TEST(qxThreadUtils, PrioritiesComeBack) {
    const std::string path = testing::TempDir() + "qxThreadUtilsTest";
    // Keeps the stored thread count of this test out of the regular settings.
    setenv("QX_REGISTRY_FILE", path.c_str(), 1);
    // Normal comes last, so the thread goes on as it started.
    for (const std::uint32_t priority : {misc::TP_BELOW_NORMAL, misc::TP_BACKGROUND, misc::TP_NORMAL}) {
        qxThreadUtils::SetThreadPriority(priority);
        EXPECT_EQ(qxThreadUtils::GetThreadPriority(), priority);
    }
    EXPECT_FALSE(qxThreadUtils::TrySetThreadPriority(3));
    for (const bool background : {false, true}) {
        // The mode decides how far a scope lowers the priority: to background or just below
        // normal.
        qxOpenMPParams::SetThreadBackgroundMode(background);
        {
            // With false the scope leaves the priority alone.
            const qxThreadPriorityScope idle(false);
            EXPECT_EQ(qxThreadUtils::GetThreadPriority(), misc::TP_NORMAL);
            const qxThreadPriorityScope scope(true);
            EXPECT_EQ(qxThreadUtils::GetThreadPriority(),
                      background ? misc::TP_BACKGROUND : misc::TP_BELOW_NORMAL);
        }
        EXPECT_EQ(qxThreadUtils::GetThreadPriority(), misc::TP_NORMAL);
    }

    misc::qxWinRegParamStorage stored(u"QX", u"Orvane", u"OpenmpParams");
    const std::uint32_t processors = qxOpenMPParams::GetNumberOfProcessors();
    // Nothing is stored yet, so the count is the number of processors. The next line shows that it
    // is in the storage afterwards.
    EXPECT_EQ(qxOpenMPParams::GetThreadCount(), std::int32_t(processors));
    EXPECT_EQ(stored.Get<std::uint32_t>(u"ThreadCount"), processors);
    EXPECT_FALSE(qxOpenMPParams::IsDebugThreadCountStored());
    // With false the count holds for this process only, and the stored one stays.
    qxOpenMPParams::SetThreadCount(3, false);
    EXPECT_EQ(qxOpenMPParams::GetThreadCount(), 3);
    EXPECT_EQ(stored.Get<std::uint32_t>(u"ThreadCount"), processors);
    EXPECT_THROW(qxOpenMPParams::SetThreadCount(0, true), misc::qxException);
    // Reading the stored count again drops the 3 set above.
    qxOpenMPParams::ReloadThreadCount();
    EXPECT_EQ(qxOpenMPParams::GetThreadCount(), std::int32_t(processors));
    std::remove(path.c_str());
    std::remove((path + ".lock").c_str());
}

TEST(qxThreadUtils, OtherClassesOfThreadsStayWhatTheyAre) {
    // The policy is set on a thread of its own and ends with it, so later tests are not slowed
    // down.
    std::thread([] {
        const sched_param none{};
        ASSERT_EQ(sched_setscheduler(0, SCHED_IDLE, &none), 0);
        // The idle class is merely reported as below normal. The scope must put back the real
        // policy, as going by the reported priority would move the thread to another class.
        EXPECT_EQ(qxThreadUtils::GetThreadPriority(), misc::TP_BELOW_NORMAL);
        { const qxThreadPriorityScope scope(true); }
        EXPECT_EQ(sched_getscheduler(0), SCHED_IDLE);
    }).join();
}

// Four threads make the results independent of the machine. Reloading afterwards drops this count.
class qxOmpForEachTest : public testing::Test {
protected:
    void SetUp() override { qxOpenMPParams::SetThreadCount(4, false); }
    void TearDown() override { qxOpenMPParams::ReloadThreadCount(); }
};

TEST_F(qxOmpForEachTest, RunsEachIndexOnce) {
    for (const std::uint32_t schedule : {0, 1, 2})
        for (const bool parallel : {false, true}) {
            // The counters are atomic because several threads may increase them. Index 10 is
            // included and 90 is not, and every index outside the range must stay at 0.
            std::vector<std::atomic<int>> calls(100);
            qxOmpForEach({3, schedule, parallel}, 10, 90, [&](int i) { ++calls[i]; });
            for (int i = 0; i < 100; ++i) EXPECT_EQ(calls[i], i >= 10 && i < 90) << i;
            qxOmpForEach({3, schedule, parallel}, 5, 5, [&](int) { FAIL(); });
        }
    const auto runUnknownSchedule = [](bool parallel) {
        return MessageOf([=] { qxOmpForEach({1, 7, parallel}, 0, 2, [](int) {}); });
    };
    EXPECT_EQ(runUnknownSchedule(true), "Unknown OpenMP schedule type");
    // A serial loop does not look at the schedule, so the unknown 7 goes unnoticed.
    EXPECT_EQ(runUnknownSchedule(false), "");
}

TEST_F(qxOmpForEachTest, ThreadsCalculateLikeTheCaller) {
    constexpr std::uint32_t up = 0x200;
    const qxFloatControlScope rounding(up, platform::RoundingControl);
    std::atomic<int> differences = 0, teamSize = 0, innerTeamSize = 0;
    qxOmpForEach({}, 0, 50, [&](int) {
        // Counts the iterations that round differently from the caller, so a single worker without
        // the caller's state is enough to fail.
        differences += (platform::GetFloatControl() & platform::RoundingControl) != up;
        teamSize = omp_get_num_threads();
        const int thread = omp_get_thread_num();
        // An inner loop has to stay on the thread that reached it. A new team would number its
        // threads from 0 again, and the numbers would differ for the outer threads above 0.
        qxOmpForEach({}, 0, 3, [&](int) { innerTeamSize = omp_get_thread_num() == thread ? 1 : 2; });
    });
    EXPECT_EQ(differences, 0);
    EXPECT_EQ(teamSize, 4);
    EXPECT_EQ(innerTeamSize, 1);
}

TEST_F(qxOmpForEachTest, CallerGetsTheError) {
    // This one can be caught as either base, and the messages below show that the standard one is
    // tried first.
    struct Failure : virtual std::exception, virtual boost::exception {
        const char* what() const noexcept override { return "it"; }
    };
    struct BoostFailure : boost::exception {};
    for (const bool parallel : {false, true}) {
        const auto run = [=](auto fail) {
            return MessageOf([&] {
                qxOmpForEach({1, 0, parallel}, 0, 8, [&](int i) {
                    if (i == 5) fail();
                });
            });
        };
        EXPECT_EQ(run([] { throw Failure(); }), "STL exception: it caught in loop body");
        EXPECT_EQ(run([] { throw BoostFailure(); }).find("boost exception: "), 0u);
        EXPECT_EQ(run([] { throw 1; }), "Unknown exception in omp for each inside loop!");
        // The library's own exceptions pass through with their type, so a user break can still be
        // recognized.
        EXPECT_THROW(qxOmpForEach({1, 0, parallel}, 0, 2,
                                  [](int) { throw qxmiscException(qxmiscException::UserBreak); }),
                     qxmiscException);
    }
    std::set<int> indices;
    EXPECT_EQ(MessageOf([&] {
                  // The loop is serial, so a plain set will do, and the indices after the failing
                  // one must not run.
                  qxOmpForEach({1, 0, false}, 0, 8, [&](int i) {
                      indices.insert(i);
                      if (i == 2) throw qxException(0, "stop");
                  });
              }),
              "stop");
    EXPECT_EQ(indices, (std::set<int>{0, 1, 2}));
}
