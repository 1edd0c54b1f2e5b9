/*
 * Checks that floating-point faults become C++ exceptions while a qxFloatExceptionScope(true)
 * lives, and give infinities again once it has ended. Scopes nest, and each puts back the state it
 * found. The state belongs to a thread, so every thread of a team opens its own scope. A last test
 * covers the program that TryWriteMiniDump starts.
 */
#include "misc/src/qxFloatScope.h"

#include "misc/src/MiniDump.h"
#include "misc/src/qxException.h"
#include "platform/ThrowingMath.h"

#include <cmath>
#include <gtest/gtest.h>
#include <thread>

// Being volatile, these keep the compiler from calculating the results in advance or dropping
// them, so the faults happen at run time.
static volatile double zero = 0, one = 1, huge = 1e308, result;

static double Divide(volatile double& a, volatile double& b) {
    return a / b;
}

TEST(qxFloatScope, FaultsThrowInside) {
    // Repeating shows that a thrown fault leaves nothing behind that would spoil the next scope.
    for (int round = 0; round < 3; ++round) {
        {
            const qxFloatExceptionScope scope(true);
            EXPECT_THROW(result = Divide(one, zero), misc::fe_divide_by_zero);
            EXPECT_THROW(result = Divide(zero, zero), misc::fe_invalid_operation);
            EXPECT_THROW(result = huge * huge, misc::fe_overflow);
            // 1 / 1e308 is already below the smallest normal double, and the second division goes
            // down to zero. Only the base class is expected, so the kind of fault stays open.
            EXPECT_THROW(result = one / huge / huge, misc::float_exception);
            const double third = one / 3; // inexact
            EXPECT_GT(third, 0);
            {
                const qxFloatExceptionScope masked(false);
                EXPECT_TRUE(std::isinf(Divide(one, zero)));
            }
            EXPECT_THROW(result = Divide(one, zero), misc::fe_divide_by_zero);
        }
        EXPECT_TRUE(std::isinf(Divide(one, zero)));
    }
}

TEST(qxFloatScope, FaultsThrowInEveryThread) {
    int thrown = 0;
#pragma omp parallel num_threads(4) reduction(+ : thrown)
    {
        const qxFloatExceptionScope scope(true);
        for (int i = 0; i < 2; ++i) {
            try {
                result = Divide(one, zero);
            } catch (const misc::fe_divide_by_zero&) {
                ++thrown;
            }
            try {
                result = platform::Sqrt(-one);
            } catch (const misc::fe_invalid_operation&) {
                ++thrown;
            }
        }
    }
    // Four threads run two passes with two faults each, which makes 16. A fault that is raised
    // only once per thread would give 8.
    EXPECT_EQ(thrown, 16);
}

TEST(qxFloatScope, FunctionsAndConversionsThrowToo) {
    const qxFloatExceptionScope scope(true);
    EXPECT_THROW(result = platform::Log(-one), misc::fe_invalid_operation);
    EXPECT_THROW(result = platform::Exp(huge), misc::fe_overflow);
    EXPECT_THROW(result = platform::Fmod(one, zero), misc::fe_invalid_operation);
    // The value is far outside the range of any integer type, whereas -1.9 below is just cut
    // towards zero.
    EXPECT_THROW(platform::ToInteger(-huge), misc::fe_invalid_operation);
    EXPECT_EQ(platform::ToInteger(-1.9), -1);
    EXPECT_DOUBLE_EQ(platform::Atan2(one, -one), 2.356194490192345);
}

TEST(qxFloatScope, ThreadsThatStartInsideCalculateAsUsual) {
    const qxFloatExceptionScope scope(true);
    double quotient = 0;
    // The new thread must not inherit the throwing state, as an exception that leaves a thread
    // function ends the program.
    std::thread([&] { quotient = Divide(one, zero); }).join();
    EXPECT_TRUE(std::isinf(quotient));
}

TEST(qxFloatScope, WorkersTakeOverTheState) {
    constexpr std::uint32_t up = 0x200;
    const qxFloatControlScope rounding(up, platform::RoundingControl);
    // Without arguments the scope changes nothing and remembers the current state, which a worker
    // can then take over.
    const qxFloatControlScope saved;
    {
        const qxFloatControlScope nearest(qxFloatControlScope::ToNearest);
        EXPECT_EQ(platform::GetFloatControl() & platform::RoundingControl, 0u);
        const qxFloatControlScope worker(saved);
        EXPECT_EQ(platform::GetFloatControl() & platform::RoundingControl, up);
    }
    EXPECT_EQ(platform::GetFloatControl() & platform::RoundingControl, up);
}

TEST(MiniDump, StartsTheProgram) {
    // This comes first because without settings there is no program to start.
    EXPECT_FALSE(misc::TryWriteMiniDump(nullptr));
    misc::SetMiniDumpSettings(true, false, false, 1, u"\\bin\\true");
    EXPECT_TRUE(misc::TryWriteMiniDump(nullptr));
    EXPECT_THROW(misc::SetMiniDumpSettings(false, false, false, 1, u"missing"), misc::qxException);
}
