/*
 * Converts points, directions and axes between world coordinates and a tilted frame, partly as
 * round trips that must return the input, and checks which frames count as valid. A last test
 * covers the distances between two moves and the check for a user break.
 */
#include "toolpath/qxAxisFrame.h"

#include "tests/Thrown.h"
#include "toolpath/qxRealComparePolyLines.h"

#include <gtest/gtest.h>

using Point = qxAxisFrame::Point;

TEST(qxAxisFrame, ConvertsBothWays) {
    // x and y have length 1 and a dot product of (2 + 2 - 4) / 9 = 0, so the cross product
    // completes a right-handed frame.
    const Point x = Point(1, 2, 2) / 3, y = Point(2, 1, -2) / 3, z = Cross(x, y), origin(1, 2, 3),
                p(-4, 5, 0.5);
    const qxAxisFrame frame(origin, x, y, z);
    const auto isNear = [](const Point& a, const Point& b) { return a.IsEqualTol(b, 1e-14); };
    EXPECT_EQ(frame.PointToLocal(origin), Point());
    EXPECT_TRUE(isNear(frame.PointToLocal(origin + 2 * x - y + 4 * z), {2, -1, 4}));
    EXPECT_TRUE(isNear(frame.PointToWorld(frame.PointToLocal(p)), p));
    EXPECT_TRUE(isNear(frame.DirectionToWorld(frame.DirectionToLocal(p)), p));
    EXPECT_TRUE(isNear(frame.UnitDirectionToLocal(3 * y), {0, 1, 0}));
    EXPECT_EQ(Thrown([&] { frame.UnitDirectionToWorld({}); }).code, 2189u);

    using Axis = qxAxisFrame::Axis;
    // With the code of a frame axis the two points p are ignored: the result runs from the origin
    // to origin + x.
    const Axis ownX = frame.AxisToWorld({qxAxisFrame::XAxis, p, p}, false);
    EXPECT_EQ(ownX.code, qxAxisFrame::GeneralAxis);
    EXPECT_TRUE(isNear(ownX.p, origin) && isNear(ownX.q, origin + x));
    EXPECT_EQ(frame.AxisToLocal(ownX, false).code, qxAxisFrame::XAxis);
    // The flag makes the second point a direction, so the place p doesn't matter. In the next case
    // both are points, and a line parallel to x that misses the origin stays general.
    EXPECT_EQ(frame.AxisToLocal({qxAxisFrame::GeneralAxis, p, 5 * z}, true).code, qxAxisFrame::ZAxis);
    EXPECT_EQ(frame.AxisToLocal({qxAxisFrame::GeneralAxis, p, p + x}, false).code, qxAxisFrame::GeneralAxis);
}

TEST(qxAxisFrame, IsValidWhenRightHanded) {
    const auto isValid = [](const Point& x, const Point& y, const Point& z) {
        return qxAxisFrame({}, x, y, z).IsValid();
    };
    EXPECT_TRUE(isValid({2, 0, 0}, {0, 3, 0}, {0, 0, 4}));
    // Lengths are free, but the error in the right angle is accepted at 5e-7 and refused at 2e-6.
    EXPECT_TRUE(isValid({1, 0, 0}, {5e-7, 1, 0}, {0, 0, 1}));
    EXPECT_FALSE(isValid({1, 0, 0}, {0, 1, 0}, {0, 0, -1}));
    EXPECT_FALSE(isValid({1, 0, 0}, {2e-6, 1, 0}, {0, 0, 1}));
    EXPECT_EQ(Thrown([&] { isValid({}, {0, 1, 0}, {0, 0, 1}); }).code, 2189u);
}

TEST(qxRealComparePolyLines, MeasuresPositionsAndTips) {
    using namespace cadcam;
    const qx3axMove upright({0, 0, 0}, {0, 0, 1}, 0, false, 0, 0);
    const qx5axMove tilted(qxCNCMove({3, 0, 0}, {1, 0, 0}, 0, false, 0, 0));
    const qxMoveDistances distances = GetMoveDistances(upright, tilted, 10);
    EXPECT_EQ(distances.position, 3);
    // The tips lie 10 along the axes, at (0, 0, 10) and (13, 0, 0).
    EXPECT_DOUBLE_EQ(distances.tip, std::hypot(13, 10));

    struct Stopped : interact::qxUpdateHandlerGeneric {
        bool IsUserBreak() override { return true; }
    };
    CheckAbort(nullptr);
    CheckAbort(misc::MakeAuto<interact::qxUpdateHandlerGeneric>());
    EXPECT_EQ(Thrown([] { CheckAbort(misc::MakeAuto<Stopped>()); }).code, 6000u);
}
