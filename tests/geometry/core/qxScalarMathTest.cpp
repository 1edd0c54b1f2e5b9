/*
 * Compares the scalar functions with the standard library over several turns, then pins the
 * results where they differ from it on purpose: exact zeros, clamped arguments, signed zeros and
 * one stored bit pattern.
 */
#include "geometry/core/qxScalarMath.h"

#include <bit>
#include <cmath>
#include <gtest/gtest.h>
#include <limits>
#include <numbers>

using std::numbers::pi;

namespace {

TEST(ScalarMath, AgreesWithThePlatform) {
    for (double x = -40; x < 40; x += 0.0137) {
        EXPECT_NEAR(mathdef::Sin(x), std::sin(x), 4e-16);
        EXPECT_NEAR(mathdef::Cos(x), std::cos(x), 4e-16);
        // Compares the ratio, as the tangent grows without bound near odd quarter turns and an
        // absolute tolerance would fail there.
        EXPECT_NEAR(mathdef::Tan(x) / std::tan(x), 1, 1e-13);
        EXPECT_NEAR(mathdef::FastSinFloat(float(x)), std::sin(float(x)), 3e-6);
        EXPECT_NEAR(mathdef::FastCosFloat(float(x)), std::cos(float(x)), 3e-6);
    }
}

TEST(ScalarMath, WholeQuarterTurnsAreExact) {
    for (double a : {-270., -90., 90., 270.}) EXPECT_EQ(mathdef::CosDeg(a), 0);
    for (float a : {-360.f, -180.f, 180.f, 360.f}) EXPECT_EQ(mathdef::SinDeg(a), 0);
    EXPECT_EQ(mathdef::Cos(0), 1);
    // Not the C library's last bit; stored contours hold this one.
    EXPECT_EQ(std::bit_cast<std::uint64_t>(mathdef::Sin(0.75)), 0x3fe5cffc16bf8f0eu);
    EXPECT_EQ(mathdef::SinDeg(90.), 1);
    // Past the first turn the result is no longer an exact zero.
    EXPECT_NE(mathdef::CosDeg(450.), 0);
}

TEST(ScalarMath, InverseFunctionsStayInRange) {
    // Arguments beyond 1 are clamped, where std::acos would return NaN.
    EXPECT_EQ(mathdef::SafeAcos(1.0000001), 0);
    EXPECT_EQ(mathdef::SafeAcos(-1.5), pi);
    EXPECT_EQ(mathdef::SafeAcosTol(0.99999999999, 1e-10), 0);
    EXPECT_EQ(mathdef::SafeAsin(-2), -pi / 2);
    EXPECT_EQ(mathdef::Atan2(0., -0.), pi);
    EXPECT_EQ(mathdef::Atan2(-0., -0.), -pi);
    // std::atan2 gives -pi here.
    EXPECT_EQ(mathdef::Atan2(-0., -1.), pi);
    EXPECT_TRUE(mathdef::SignBit(mathdef::Atan2(-0., 0.)));
    EXPECT_EQ(mathdef::Atan2(1., 0.), pi / 2);
}

TEST(ScalarMath, ComparesAbsolutelyNearZeroOnly) {
    const auto near = [](double a, double b, double tolerance) {
        return mathdef::IsNearlyEqual(&a, &b, tolerance);
    };
    EXPECT_TRUE(near(1, 1.5, 0.6));
    // At this size the given tolerance of 10 doesn't count, and even 0.05 is too much. The next
    // line passes with a tolerance of 0, because 1e-10 is tiny relative to 1000.
    EXPECT_FALSE(near(1000, 1000.05, 10));
    EXPECT_TRUE(near(1000, 1000 + 1e-10, 0));
    EXPECT_TRUE(mathdef::IsNaN(-std::numeric_limits<float>::quiet_NaN()));
}

} // namespace
