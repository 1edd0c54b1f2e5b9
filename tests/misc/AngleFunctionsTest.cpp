/*
 * Checks helpers that wrap angles, shift them by whole turns into a range and measure arcs, for
 * float and double alike. The cases gather at the seams: range ends, differences lost to rounding,
 * infinite limits and arcs that run through zero. Whole degrees are compared exactly, while
 * results in radians get a tolerance.
 */
#include "misc/src/AngleFunctions.h"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>
#include <numbers>

namespace {

template<class T> class AngleTest : public testing::Test {};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(AngleTest, Precisions);

TYPED_TEST(AngleTest, Wraps) {
    using T = TypeParam;
    const auto wrap360 = [](double a) {
        T x(a);
        return misc::WrapAngle360(x);
    };
    const auto wrap180 = [](double a) {
        T x(a);
        return misc::WrapAngle180(x);
    };
    EXPECT_EQ(wrap360(360), 0);
    EXPECT_EQ(wrap360(-90), 270);
    EXPECT_EQ(wrap360(725), 5);
    // Adding 360 to such a tiny negative angle rounds to 360 itself, which lies outside the range
    // and has to become 0.
    EXPECT_EQ(wrap360(-1e-20), 0);
    // The range leaves out -180 and includes 180.
    EXPECT_EQ(wrap180(-180), 180);
    EXPECT_EQ(wrap180(540), 180);
    T start = T(-0.5), end = T(1);
    // The pair moves together: the start goes to 2 pi - 0.5 and the end keeps its distance of 1.5,
    // even though that takes it past 2 pi.
    misc::WrapAnglePair2Pi(start, end);
    EXPECT_NEAR(start, 2 * std::numbers::pi - 0.5, 1e-6);
    EXPECT_NEAR(end - start, 1.5, 1e-6);
    T huge = std::numeric_limits<T>::max(), infinite = std::numeric_limits<T>::infinity();
    EXPECT_LE(misc::WrapAngle2Pi(huge), 7);
    EXPECT_TRUE(std::isnan(misc::WrapAngle180(infinite)));
    // The remainder operator alone would give -1 here.
    EXPECT_EQ(misc::WrapIndex(-1, 5), 4);
    EXPECT_EQ(misc::WrapIndex(12, 5), 2);
}

TYPED_TEST(AngleTest, ShiftsIntoRanges) {
    using T = TypeParam;
    T a = -350;
    EXPECT_TRUE(misc::ShiftAngleIntoRange<T>(a, 0, 20));
    EXPECT_EQ(a, 10);
    a = -350;
    // Whole turns lead from -350 to 10 and 370, and neither lies between 20 and 30.
    EXPECT_FALSE(misc::ShiftAngleIntoRange<T>(a, 20, 30));
    a = 725;
    EXPECT_TRUE(misc::ShiftAngleIntoRange<T>(a, 0, 20));
    EXPECT_EQ(a, 5);
    const T infinite = std::numeric_limits<T>::infinity();
    // With one side open, the shift stops at the first fit: 5 goes down one turn to -355. From
    // there, one turn up gives 5, still below 10, so it takes two to reach 365.
    EXPECT_TRUE(misc::ShiftAngleIntoRange<T>(a, -infinite, 0));
    EXPECT_EQ(a, -355);
    EXPECT_TRUE(misc::ShiftAngleIntoRange<T>(a, 10, infinite));
    EXPECT_EQ(a, 365);
    EXPECT_FALSE(misc::ShiftAngleIntoRange<T>(a, infinite, infinite));
    EXPECT_EQ(misc::GetTurnsToNearest<T>(0, 200), -1);
    // One turn gives -180 and two give 180, equally near to 0; the tie goes to 180.
    EXPECT_EQ(misc::GetTurnsToNearest<T>(0, -540), 2);
}

TYPED_TEST(AngleTest, MeasuresArcs) {
    using T = TypeParam;
    EXPECT_EQ(misc::AngleFromToDeg<T>(350, 10), 20);
    EXPECT_EQ(misc::AngleFromToDeg<T>(10, 350), 340);
    EXPECT_EQ(misc::GetSmallerArcDeg<T>(350, 10), 20);
    EXPECT_EQ(misc::GetLargerArcDeg<T>(10, 350), 340);
    // The range runs upwards from the first angle to the second, through zero if need be. Equal
    // ends stand for the full circle.
    EXPECT_TRUE(misc::IsAngleInRangeDeg<T>(350, 10, 5));
    EXPECT_FALSE(misc::IsAngleInRangeDeg<T>(10, 350, 5));
    EXPECT_TRUE(misc::IsAngleInRangeDeg<T>(30, 30, 200));
    EXPECT_TRUE(misc::IsAngleInRangeDegTol<T>(10, 20, 21, 1));
    EXPECT_FALSE(misc::IsAngleInRangeDegTol<T>(10, 20, 22, 1));
    EXPECT_NEAR(misc::SphericalDistance<T>(0, 0, T(std::numbers::pi / 2), 0), std::numbers::pi / 2, 1e-6);
    // The arguments are in degrees, but the distance comes back in radians.
    EXPECT_NEAR(misc::SphericalDistanceDeg<T>(0, 90, 90, 90), std::numbers::pi / 2, 1e-6);
}

} // namespace
