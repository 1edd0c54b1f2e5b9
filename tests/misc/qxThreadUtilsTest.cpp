#include "misc/src/qxThreadUtils.h"

#include "misc/src/qxParamStorage.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <sched.h>
#include <thread>

using misc::qxThreadUtils;

TEST(qxThreadUtils, PrioritiesComeBack) {
    const std::string path = testing::TempDir() + "qxThreadUtilsTest";
    setenv("QX_REGISTRY_FILE", path.c_str(), 1);
    for (const std::uint32_t priority : {misc::TP_BELOW_NORMAL, misc::TP_BACKGROUND, misc::TP_NORMAL}) {
        qxThreadUtils::SetThreadPriority(priority);
        EXPECT_EQ(qxThreadUtils::GetThreadPriority(), priority);
    }
    EXPECT_FALSE(qxThreadUtils::TrySetThreadPriority(3));
    for (const bool background : {false, true}) {
        qxOpenMPParams::SetThreadBackgroundMode(background);
        {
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
    EXPECT_EQ(qxOpenMPParams::GetThreadCount(), std::int32_t(processors));
    EXPECT_EQ(stored.Get<std::uint32_t>(u"ThreadCount"), processors);
    EXPECT_FALSE(qxOpenMPParams::IsDebugThreadCountStored());
    qxOpenMPParams::SetThreadCount(3, false);
    EXPECT_EQ(qxOpenMPParams::GetThreadCount(), 3);
    EXPECT_EQ(stored.Get<std::uint32_t>(u"ThreadCount"), processors);
    EXPECT_THROW(qxOpenMPParams::SetThreadCount(0, true), misc::qxException);
    qxOpenMPParams::ReloadThreadCount();
    EXPECT_EQ(qxOpenMPParams::GetThreadCount(), std::int32_t(processors));
    std::remove(path.c_str());
    std::remove((path + ".lock").c_str());
}

TEST(qxThreadUtils, OtherClassesOfThreadsStayWhatTheyAre) {
    std::thread([] {
        const sched_param none{};
        ASSERT_EQ(sched_setscheduler(0, SCHED_IDLE, &none), 0);
        EXPECT_EQ(qxThreadUtils::GetThreadPriority(), misc::TP_BELOW_NORMAL);
        { const qxThreadPriorityScope scope(true); }
        EXPECT_EQ(sched_getscheduler(0), SCHED_IDLE);
    }).join();
}
