/*
 * Checks angles between vectors in the plane and in space, the normals and projections built from
 * them, and the snapping of small coordinates. Plane and spherical angles are verified by sweeping
 * known directions, normals by random vectors from a fixed seed. Degenerate input is tested
 * separately, since some functions throw on it and others return a null vector or a fixed angle.
 */
#include "geometry/core/qxVectorAngles.h"

#include "geometry/core/qxVectorRotations.h"

#include <gtest/gtest.h>
#include <numbers>
#include <random>

namespace {

using std::numbers::pi;

template<class T> class VectorAnglesTest : public testing::Test {
protected:
    using Point = qxTPoint3d<T>;
    static constexpr double Near = std::is_same_v<T, float> ? 1e-5 : 1e-12;
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(VectorAnglesTest, Precisions);

TYPED_TEST(VectorAnglesTest, PlaneAnglesFollowTheDirection) {
    using T = TypeParam;
    for (int a = -170; a <= 180; a += 10)
        for (int b = -170; b <= 180; b += 10) {
            // The length of 2 shows that the angle functions don't need unit vectors.
            const auto at = [](int degrees) {
                return qxTPoint2d<T>(T(2 * std::cos(degrees * pi / 180)),
                                     T(2 * std::sin(degrees * pi / 180)));
            };
            // The counterclockwise turn from a to b. The difference can be as low as -350, and
            // adding 720 keeps the operand of % positive.
            const int turn = (b - a + 720) % 360;
            // std::remainder compares modulo a full turn, so -90 matches 270. The clockwise angle
            // is the negative of the turn, which is why it is added on the next line.
            EXPECT_NEAR(std::remainder(cadcam::GetSignedAngle(at(a), at(b)) * 180 / pi - turn, 360), 0, 1e-3);
            EXPECT_NEAR(std::remainder(cadcam::GetClockwiseAngleDeg(at(a), at(b)) + turn, 360), 0, 1e-3);
            // The cosine can't tell the sides apart, so only the smaller angle is expected. The
            // tolerance is wide because acos is steep near 0 and 180 degrees, where a rounding
            // error of 6e-8 already shifts a float result by about 0.02 degrees.
            EXPECT_NEAR(cadcam::GetAngleByAcos(at(a), at(b)) * 180 / pi, std::min(turn, 360 - turn), 0.05);
        }
    EXPECT_EQ(cadcam::GetDirectionAngleDeg<T>({-1, 0}), 180);
    EXPECT_EQ(cadcam::GetDirectionAngleDeg<T>({0, -1}), 270);
    EXPECT_THROW(cadcam::GetAngleByAcos<T>({1, 0}, {0, 0}), cadcam::qxcadcamException);
    EXPECT_TRUE(cadcam::IsClockwiseOrParallel2d<T>({1, 0}, {3, -1}));
    // Opposite directions count as parallel too.
    EXPECT_TRUE(cadcam::IsClockwiseOrParallel2d<T>({1, 0}, {-3, 0}));
    EXPECT_FALSE(cadcam::IsClockwiseOrParallel2d<T>({1, 0}, {3, 1}));
}

TYPED_TEST(VectorAnglesTest, SphericalAnglesRebuildTheDirection) {
    using T = TypeParam;
    using Point = typename TestFixture::Point;
    for (int azimuth = 0; azimuth < 360; azimuth += 30)
        for (int polar = 30; polar < 180; polar += 30) {
            Point direction;
            cadcam::GetDirectionFromAnglesDeg(T(azimuth), T(polar), direction);
            // The function must undo this factor: it normalises the vector in place, which the
            // length check below relies on.
            direction *= 5;
            T a, p;
            cadcam::GetSphericalAnglesOfVectorDeg(direction, a, p);
            EXPECT_NEAR(direction.Length(), 1, this->Near);
            EXPECT_NEAR(std::remainder(a - azimuth, 360), 0, 1e-3);
            EXPECT_NEAR(p, polar, 1e-3);
        }
    // Start values other than 0 show that the pole really sets the azimuth to 0.
    T azimuth = 1, polar = 1;
    cadcam::GetSphericalAnglesDeg<T>({0, 0, -1}, azimuth, polar);
    EXPECT_EQ(azimuth, 0);
    EXPECT_EQ(polar, 180);
    Point zero;
    EXPECT_THROW(cadcam::GetSphericalAnglesOfVectorDeg(zero, azimuth, polar), misc::qxException);
}

TYPED_TEST(VectorAnglesTest, AngleAboutANormalNamesWhatIsDegenerate) {
    using T = TypeParam;
    using Point = typename TestFixture::Point;
    const Point x(1, 0, 0), y(0, 1, 0), z(0, 0, 1), zero;
    EXPECT_NEAR(cadcam::GetAngInRad(x, y, z), pi / 2, this->Near);
    EXPECT_NEAR(cadcam::GetAngInRad(x, y, z * T(-1)), -pi / 2, this->Near);
    EXPECT_EQ(cadcam::GetAngInRad(x, x, z), 0);
    // For opposite vectors either sign would fit; the positive one is expected.
    EXPECT_EQ(cadcam::GetAngInRad(x, x * T(-1), z), std::numbers::pi_v<T>);

    const struct {
        Point a, b, normal;
        const char* text;
    } cases[] = {
        {zero, y, z, "Internal Error: first vector length is 0. (function GetAngInRad)"},
        {x, zero, z, "Internal Error: second vector length is 0. (function GetAngInRad)"},
        {x, y, zero, "Internal Error: normal vector length is 0. (function GetAngInRad)"},
        {x, y, x, "Internal Error: normal vector paralel with first vector. (function GetAngInRad)"},
        {x, y, y, "Internal Error: normal vector paralel with second vector. (function GetAngInRad)"},
    };
    // A null vector also has a null cross product with the normal, so the first three texts appear
    // only if lengths are tested before parallelism. The texts are compared letter by letter.
    for (const auto& c : cases) try {
            cadcam::GetAngInRad(c.a, c.b, c.normal);
            ADD_FAILURE() << c.text;
        } catch (const misc::qxException& e) {
            EXPECT_EQ(e.GetMessage(), misc::qxstring(c.text));
        }
}

TYPED_TEST(VectorAnglesTest, NormalsArePerpendicular) {
    using T = TypeParam;
    using Point = typename TestFixture::Point;
    std::mt19937 random(3);
    std::uniform_real_distribution<double> coordinate(-1, 1);
    const auto next = [&] {
        return Point(T(coordinate(random)), T(coordinate(random)), T(coordinate(random)));
    };
    for (int i = 0; i < 200; ++i) {
        // Even rounds make b nearly parallel to a, at most 0.01 away per coordinate. There the
        // cross product loses digits to cancellation, which is the hard case for the normal.
        const Point a = next(), b = i % 2 ? next() : a + next() * T(0.01),
                    normal = cadcam::GetPrecisionNormal(a, b);
        EXPECT_NEAR(Dot(normal, a.GetNormalized()), 0, 2 * qxTraits<T>::Eps);
        EXPECT_NEAR(Dot(normal, b.GetNormalized()), 0, 2 * qxTraits<T>::Eps);
        // Perpendicular alone would also accept the opposite normal.
        EXPECT_GT(Dot(normal, Cross(a, b)), 0);
        EXPECT_NEAR(Dot(cadcam::GetNormalToVector(a), a), 0, this->Near);
        EXPECT_NEAR(Dot(cadcam::GetPerpendicularComponent(a, b), b), 0, this->Near);
        EXPECT_NEAR(Dot(cadcam::ProjectPointOnPlane(a, normal, T(0.5)), normal), 0.5, this->Near);
    }
    // Parallel or null input gives a null vector here, whereas GetNormalToVector throws.
    EXPECT_EQ(cadcam::GetPrecisionNormal<T>({1, 0, 0}, {2, 0, 0}), Point());
    EXPECT_EQ(cadcam::GetPrecisionNormal<T>({1, 0, 0}, {0, 0, 0}), Point());
    EXPECT_THROW(cadcam::GetNormalToVector(Point()), misc::qxException);
    // The cosine differs from -1 by only about 1.25e-7, which is within the float tolerance but
    // not within the one for double.
    EXPECT_EQ(cadcam::AreOpposite<T>({1, 0, 0}, {-1, 0, T(0.0005)}), (std::is_same_v<T, float>));
    EXPECT_TRUE(cadcam::IsSameDirectionCos<T>({1, 0, 0}, {5, 1, 0}, T(0.9)));
    EXPECT_FALSE(cadcam::IsSameDirectionCos<T>({1, 0, 0}, {-5, 1, 0}, T(0.9)));
}

TYPED_TEST(VectorAnglesTest, SnappingRidsOfNoiseOnly) {
    using T = TypeParam;
    EXPECT_EQ(cadcam::SnapCoordinate<T>(T(0.5), T(0.1)), T(0.5));
    // Small coordinates are rounded to multiples of this grid, so 7.4 steps become 7 and 0.3 of a
    // step becomes 0, while the 0.5 above stays as it is.
    const T grid = std::is_same_v<T, float> ? T(1e-9) : T(1e-18);
    EXPECT_NEAR(cadcam::SnapCoordinate<T>(T(7.4) * grid, T(0.1)) / grid, 7, 1e-3);
    EXPECT_NEAR(cadcam::SnapCoordinate<T>(T(-7.6) * grid, T(0.1)) / grid, -8, 1e-3);
    EXPECT_EQ(cadcam::SnapCoordinate<T>(T(0.3) * grid, T(0.1)), 0);
    EXPECT_NEAR(cadcam::SnapAndNormalize<T>({3, T(0.3) * grid, 4}).z, 0.8, this->Near);
    // Snapping leaves nothing but zeros, and a null vector can't be normalised.
    EXPECT_THROW(cadcam::SnapAndNormalize<T>({T(0.3) * grid, 0, 0}), cadcam::qxcadcamException);
}

} // namespace
