/*
 * Checks the small pieces around the checker one by one: how thresholds are ordered, what
 * exceptions carry, how events name tool parts, how settings are read and how the thread ends. The
 * tests share no state.
 */
#include "qxVemoCollisionChecker/include/ProximityThreshold.h"
#include "qxVemoCollisionChecker/include/qxCollisionCheckHelper.h"
#include "qxVemoCollisionChecker/include/qxVemoCollisionCheckException.h"
#include "qxVemoCollisionChecker/include/qxVemoObjectInterferenceEvent.h"
#include "qxVemoCollisionChecker/src/qxCollisionCheckerPersistentThread.h"
#include "qxVemoCollisionChecker/src/qxVemoCollisionCheckerSettings.h"
#include "tests/Thrown.h"

#include <gtest/gtest.h>
#include <sstream>

using Point = qxTPoint3d<double>;
using Exception = qxVemoCollisionCheckException;
using Causes = std::vector<misc::qxExceptionRecord>;

TEST(ProximityThresholds, StandFromTheLargestToTheSmallest) {
    using Factory = ProximityThresholdFactory;
    const auto thresholds = Factory::Create(std::vector{1.0, 3.0, 0.0, 2.0, 3.0});
    // The second number is the place in the list as given. The zero is left out, and of the two
    // equal distances the later one, at 4, comes first.
    const std::pair<Point, int> expected[]{{{3, 3, 3}, 4}, {{3, 3, 3}, 1}, {{2, 2, 2}, 3}, {{1, 1, 1}, 0}};
    for (std::size_t i = 0; i < 4; ++i) EXPECT_EQ(thresholds->GetThresholdAt(i), expected[i]) << i;
    EXPECT_EQ(MessageOf([&] { thresholds->GetThresholdAt(4); }), "Index exceeds proximity threshold size");
    EXPECT_EQ(thresholds->GetHalvedThresholds(1).back(), Point(1, 1, 1));
    // The smallest threshold, 1, becomes 0.5 with -1 but stays whole with 1 above.
    EXPECT_EQ(thresholds->GetHalvedThresholds(-1).back(), Point(0.5, 0.5, 0.5));
    // A single distance has no place in a list, so its index is -1.
    EXPECT_EQ(Factory::Create(5.0)->GetThresholdAt(0), std::pair(Point(5, 5, 5), -1));
    // If no threshold above zero is left, there is no object at all, and callers have to test for
    // that.
    EXPECT_FALSE(Factory::Create(0.0) || Factory::Create(Point()) || Factory::Create(std::vector{0.0, 0.0}));
    EXPECT_EQ(MessageOf([] {
                  Factory::Create(std::vector{1.0, -1.0});
              }),
              "Negative proximity thresholds are not allowed!");
}

TEST(CheckerExceptions, CarryTheirDetailsAsCauses) {
    const qxException deeper(2, "deeper"), previous(1, "previous", &deeper);
    const qxCollisionCheckFormatException format(Exception::InvalidCollisionPair, "A, B", &previous);
    EXPECT_EQ(format.GetErrorCode(), 52u);
    EXPECT_EQ(format.GetMessage(), "Invalid collision pair");
    // The detail comes first with code 0, then the previous exception, then that one's own causes.
    EXPECT_EQ(format.GetInnerExceptions(), (Causes{{0, "A, B"}, {1, "previous"}, {2, "deeper"}}));
    // The first record becomes the exception itself, and the others go ahead of the previous
    // exception.
    const Exception bits({{7, "X"}, {8, "Y"}, {9, "Z"}}, &previous);
    EXPECT_EQ(bits.GetErrorCode(), 7u);
    EXPECT_EQ(bits.GetInnerExceptions(), (Causes{{8, "Y"}, {9, "Z"}, {1, "previous"}, {2, "deeper"}}));
    EXPECT_EQ(Exception(Exception::errorIDD(2)).GetMessage(), "");
    bool isPlain = false;
    try {
        format.Raise();
    } catch (const Exception&) {
    } catch (const qxException&) {
        // Reached only if Raise throws a qxException that isn't an Exception, so handlers for the
        // special type don't see it.
        isPlain = true;
    }
    EXPECT_TRUE(isPlain);
}

TEST(CheckerEvents, TellThePartByItsName) {
    // Each part has its own bit, and an id that names none gets all of them, 1 + 2 + 4 + 8 = 15.
    // Case matters, and the shaft wins over the arbor even if it is named later.
    const std::pair<const char*, unsigned> cases[]{{"T (Flute Part)", 1},
                                                   {"T (Shaft Part)", 2},
                                                   {"T (Arbor Part)", 4},
                                                   {"T (Holder Part)", 8},
                                                   {"T", 15},
                                                   {"T (flute part)", 15},
                                                   {"Arbor Part of Shaft Part", 2}};
    qxVemoCollisionEvent event;
    for (const auto& [id, type] : cases) {
        event.SetSecondObjectCollidingComponentId(id);
        EXPECT_EQ(event.GetSecondObjectCollidingComponentType(), type) << id;
    }
    // The first id was never set, which also counts as all parts.
    EXPECT_EQ(event.GetFirstObjectCollidingComponentType(), 15u);
}

TEST(DepthThresholds, ShrinkWithTheirFactorsBelowZero) {
    const auto scale = [](double tolerance) {
        return qxCollisionCheckHelper::GetAdditionalDepthThresholds(tolerance, {2, 10});
    };
    EXPECT_EQ(scale(0.5), (std::set<double>{1, 5}));
    // Below zero the factors divide: -1 / 2 and -1 / 10. Above zero they multiply, and at zero
    // both products are the same single entry.
    EXPECT_EQ(scale(-1), (std::set<double>{-0.5, -0.1}));
    EXPECT_EQ(scale(0), std::set<double>{0});
}

TEST(CheckerSettings, TakeTheFirstLineOfEachKey) {
    // A line is split at its first '=', so the value may contain another one, and blanks, tabs and
    // the carriage return around key and value are dropped.
    std::istringstream lines("no value\n \tlogFile\t = C:\\a=b \r\nlogFile = other\nLogFile = third\nempty=");
    const qxVemoCollisionCheckerSettings settings(lines);
    EXPECT_EQ(settings.GetValue("logFile"), qxstring("C:\\a=b"));
    // A key with nothing after '=' counts as set, so the argument isn't used; a line without '='
    // sets nothing.
    EXPECT_EQ(settings.GetValueOr("empty", "argument"), "");
    EXPECT_EQ(settings.GetValueOr("no value", "argument"), "argument");
}

TEST(CheckerThread, RunsWhatWasPostedBeforeItsEnd) {
    for (int i = 0; i < 100; ++i) {
        // Declared outside the block, so that it outlives the thread that writes it.
        bool hasRun = false;
        {
            qxCollisionCheckerPersistentThread thread;
            // The block ends right after posting, often before the thread has begun. Its
            // destructor has to run the task and wait for it, or the plain bool would be read too
            // early; a hundred rounds vary the timing.
            thread.PostTask([&] { hasRun = true; });
        }
        ASSERT_TRUE(hasRun) << i;
    }
}
