/*
 * Checks how a caller built with other settings than the library is reported, by exception or by
 * message box. A hook stands in for the box: it counts the calls and returns the answer the test
 * has chosen. It refers to local variables, so it is removed at the end.
 */
#include "misc/src/qxCompatibilityChecker.h"

#include "platform/MessageBox.h"

#include <gtest/gtest.h>

TEST(qxCompatibilityChecker, ReportsDifferences) {
    setenv("QX_REGISTRY_FILE", (testing::TempDir() + "qxCompatibilityCheckerTest").c_str(), 1);
    int shown = 0, answer = platform::MessageOk;
    platform::SetMessageBoxHook([&](const qxstring&, const qxstring&, int) {
        ++shown;
        return answer;
    });
    misc::qxCompatibilityChecker checker;
    checker.revision = 1;
    checker.compilerVersion = 1916;
    // Revision and compiler version alone don't make the call throw. Once the debug flag differs
    // as well, the message lists all three.
    EXPECT_NO_THROW(misc::CheckCompatibility(checker, false));
    checker.isDebugBuild = 1;
    try {
        misc::CheckCompatibility(checker, false);
        FAIL();
    } catch (const std::exception& e) {
        EXPECT_EQ(
            std::string(e.what()).find(
                "Visual Studio Version Mismatch!\nYour compiler: Unknown Version, Quenterra compiled with: "
                "Unknown Version\n\nDEBUG / RELEASE Mismatch!\nYour configuration is: RELEASE, Quenterra "
                "compiled as: DEBUG\n\nRevision of Quenterra-Library Mismatch! (Not critical)\nExpected: "
                "840843, Quenterra compiled with: 1\n\nMake sure"),
            0u);
    }
    EXPECT_NO_THROW(misc::CheckCompatibility(checker, true));
    answer = platform::MessageCancel;
    EXPECT_THROW(misc::CheckCompatibility(checker, true), std::exception);
    // With reportOnce no third box appears, so the Cancel still set as answer has no effect.
    checker.reportOnce = true;
    EXPECT_NO_THROW(misc::CheckCompatibility(checker, true));
    EXPECT_EQ(shown, 2);
    platform::SetMessageBoxHook({});
}
