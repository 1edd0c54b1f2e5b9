/*
 * Sends points from one thread to a debug window polled by another, and checks how long, empty and
 * single-point input arrives.
 */
#include "geometry/core/qxDebugWindow.h"

#include <gtest/gtest.h>
#include <thread>

TEST(qxDebugWindow, ReceivesListsInParts) {
    // Sending needs a window, so Create has to come before the sender thread starts.
    EXPECT_THROW(SendDebugPoint({1, 2, 3}), misc::qxException);
    qxDebugWindowServer window;
    window.Create();
    std::thread sender([] {
        SendDebugPointList(std::vector<qxTPoint3d<float>>(10001, {1, 2, 3}), 5);
        SendDebugPointList({}, 3); // unknown
        ShowInDebugWindow(qxTPoint3d<double>(4, 5, 6));
    });
    // The 10001 points arrive as 9999 and 2, the empty list as a message without points.
    struct {
        std::uint32_t phase, count;
    } const expected[] = {{1, 9999}, {2, 2}, {3, 0}, {0, 1}};
    for (const auto& part : expected) {
        while (ReadDebugStatus() != qxMessageIsPresent) platform::SleepMilliseconds(1);
        const auto message = ReceiveDebugMessage();
        EXPECT_EQ(message->phase, part.phase);
        EXPECT_EQ(message->count, part.count);
        if (part.phase == 0) {
            EXPECT_EQ(message->points[0], qxTPoint3d<float>(4, 5, 6));
        }
        WriteDebugStatus(qxWindowIsReady);
    }
    sender.join();
    window.Close();
    EXPECT_THROW(ReadDebugStatus(), misc::qxException);
}
