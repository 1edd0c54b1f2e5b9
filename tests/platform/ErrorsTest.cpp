/*
 * Checks that the last error belongs to its thread and that messages end in one line break, with a
 * text given along with a code ahead of the stock one.
 */
#include "platform/Errors.h"

#include <cerrno>
#include <gtest/gtest.h>
#include <thread>

using namespace platform;

namespace {

TEST(Errors, EachThreadHasItsOwn) {
    SetLastError(ErrorSharingViolation);
    std::thread([] {
        EXPECT_EQ(GetLastError(), ErrorNone);
        errno = ENOENT;
        // The new thread began at ErrorNone; what it stores here must not reach the value of the
        // outer thread.
        SetLastErrorFromErrno();
        EXPECT_EQ(GetLastError(), ErrorFileNotFound);
    }).join();
    EXPECT_EQ(GetLastError(), ErrorSharingViolation);
}

TEST(Errors, MessagesEndInALineBreak) {
    EXPECT_EQ(SystemMessage(ErrorFileNotFound), misc::qxstring("File not found.\r\n"));
    // An unknown code gives an empty text, without a line break.
    EXPECT_EQ(SystemMessage(123456), misc::qxstring());

    SetLastError(ErrorModuleNotFound, "libx.so: cannot open");
    EXPECT_EQ(SystemMessage(ErrorModuleNotFound), misc::qxstring("libx.so: cannot open\r\n"));
    // The text stored with ErrorModuleNotFound counts for that code only.
    EXPECT_EQ(SystemMessage(ErrorAccessDenied), misc::qxstring("Access denied.\r\n"));
    SetLastError(ErrorModuleNotFound, std::string(10000, 'x'));
    // Long texts are cut to 512 characters before the line break's two are added.
    EXPECT_EQ(SystemMessage(ErrorModuleNotFound).Text().size(), 512u + 2);
    SetLastError(ErrorModuleNotFound);
    EXPECT_EQ(SystemMessage(ErrorModuleNotFound), misc::qxstring("Library not found.\r\n"));
}

} // namespace
