/*
 * Checks the bytes that qxLog writes, and that it does without a temporary folder. File name,
 * format and minimum level are shared by the whole process, so the calls build on each other.
 */
#include "misc/src/qxLog.h"

#include <fstream>
#include <gtest/gtest.h>
#include <iterator>

// In a process of its own, as the first name is found only once.
TEST(qxLogDeathTest, DoesWithoutATemporaryFolder) {
    // This style starts the program anew for the child, so no earlier test has fixed the name
    // there.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto log = [] {
        setenv("TMPDIR", "/there/is/no/such/folder", 1);
        qxLog::Write(u"lost");
        std::exit(qxLog::GetFileName().IsEmpty() ? 0 : 1);
    };
    EXPECT_EXIT(log(), testing::ExitedWithCode(0), "");
}

TEST(qxLog, WritesLines) {
    EXPECT_NE(qxLog::GetFileName().Text().find(u"qxlog-"), std::u16string::npos);
    const std::string path = testing::TempDir() + "qxLogTest.txt";
    std::remove(path.c_str());
    qxLog::SetFileName(path);
    qxLog::SetFormat(false, true, true);
    qxLog::Write(u"first", u"here", 7, qxLog::Warning);
    qxLog::SetMinimumLevel(qxLog::Error);
    qxLog::Write(u"dropped", {}, qxLog::NoLineNumber, qxLog::Warning);
    qxLog::Instance() << u"second";
    for (int run = 0; run < 2; ++run) {
        try {
            const qxLogScope scope(u"work");
            // The second scope is left by an exception, which its closing line must show.
            if (run == 1) throw 1;
        } catch (int) {
        }
    }
    std::ifstream file(path, std::ios::binary);
    const std::string bytes((std::istreambuf_iterator<char>(file)), {});
    std::string text;
    // The file is UTF-16, so every second byte is enough for ASCII text. Of the byte order mark
    // only 0xFF remains.
    for (std::size_t i = 0; i < bytes.size(); i += 2) text += bytes[i];
    EXPECT_EQ(text, "\xFFWarning:first, location: here:7\r\nsecond\r\n"
                    "-> [0] work\r\n<- [0] work\r\n-> [1] work\r\n<- [1] work [exception]\r\n");
    std::remove(path.c_str());
}
