/*
 * Checks rotation matrices, Euler angles, mirrors, blended placements and the free functions that
 * turn vectors, in float and in double. Random directions come from the fixture, whose generator
 * is created anew with the same seed for each test. Results are mostly compared by applying a
 * matrix to a point, because different angles or axes can describe the same turn. A last test
 * covers the limits of the plain vector class.
 */
#include "geometry/core/qxPlacementInterpolation.h"
#include "geometry/core/qxTVector.h"
#include "geometry/core/qxVectorAngles.h"
#include "geometry/core/qxVectorRotations.h"

#include <gtest/gtest.h>
#include <numbers>
#include <random>

namespace {

using std::numbers::pi;

template<class T> class Rotations : public testing::Test {
protected:
    using Point = qxTPoint3d<T>;
    using Matrix = qxMatrix4<T>;
    // Float keeps about seven digits, so it needs a far wider tolerance than double.
    static constexpr double Near = std::is_same_v<T, float> ? 3e-5 : 1e-11;

    static void ExpectNear(const Point& a, const Point& b) { EXPECT_NEAR((a - b).Length(), 0, Near); }
    // The point is taken by value because Transform changes it in place. With false the
    // translation takes part too, as the turn about (1, 0, 0) below shows.
    static Point Apply(const Matrix& m, Point p) {
        p.Transform(m, false);
        return p;
    }
    Point RandomDirection() {
        Point p;
        // Very short vectors are drawn again, since normalizing them would magnify their rounding
        // errors.
        do p = {coordinate(), coordinate(), coordinate()};
        while (p.Length() < 0.1);
        p.Normalize();
        return p;
    }
    // Numbers are drawn as double and then rounded, so both precisions see the same sequence.
    T coordinate() { return T(std::uniform_real_distribution<double>(-1, 1)(random)); }
    std::mt19937 random{11};
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(Rotations, Precisions);

TYPED_TEST(Rotations, TurnCounterClockwiseAboutTheirAxis) {
    using T = TypeParam;
    using Matrix = qxMatrix4<T>;
    using Point = qxTPoint3d<T>;
    EXPECT_EQ(this->Apply(Matrix::CreateRotationDeg({0, 0, 1}, 90), {1, 0, 0}), (Point(0, 1, 0)));
    this->ExpectNear(this->Apply(Matrix::CreateRotationAroundPointDeg({0, 0, 1}, {1, 0, 0}, 180), {0, 0, 0}),
                     {2, 0, 0});
    for (int i = 0; i < 50; ++i) {
        const Point axis = this->RandomDirection();
        const Matrix turn = Matrix::CreateRotationDeg(axis, 70);
        EXPECT_TRUE(turn.IsRigid());
        EXPECT_FALSE(turn.IsMirroringOrNonRigid());
        this->ExpectNear(this->Apply(turn, axis), axis);
        const Point side = axis.GetOrthogonal();
        // The angle is measured about the axis and has a sign, so a turn in the wrong direction
        // would not pass.
        EXPECT_NEAR(cadcam::GetAngInRad(side, this->Apply(turn, side), axis), 70 * pi / 180, this->Near);
    }
}

TYPED_TEST(Rotations, LeadOneDirectionOntoAnother) {
    using T = TypeParam;
    using Matrix = qxMatrix4<T>;
    for (int i = 0; i < 50; ++i) {
        const auto from = this->RandomDirection();
        // Every fifth pair is opposite and the one after it equal. Neither case has a definite
        // axis, as the cross product vanishes.
        const auto to = i % 5 == 0 ? from * T(-1) : i % 5 == 1 ? from : this->RandomDirection();
        this->ExpectNear(this->Apply(Matrix::CreateRotationBetweenVectors(to, from, {}), from), to);
        // The offset shrinks from at most 1 to about 4.5e-8 at i = 49, so the directions become
        // nearly parallel and, negated, nearly opposite.
        auto beside = from + this->RandomDirection() * T(std::pow(10, -i * 0.15)); // an arc cosine is coarse
        beside.Normalize();
        for (const auto& nearlyParallel : {beside, beside * T(-1)})
            this->ExpectNear(
                this->Apply(Matrix::CreateRotationBetweenVectors(nearlyParallel, from, {}), from),
                nearlyParallel);
        Matrix toZ, fromZ;
        // The direction need not have unit length. The two matrices undo each other.
        Matrix::CreateRotationsToAndFromZAxis(from * T(3), toZ, fromZ);
        this->ExpectNear(this->Apply(toZ, from), {0, 0, 1});
        this->ExpectNear(this->Apply(fromZ, {0, 0, 1}), from);
    }
    Matrix a, b;
    EXPECT_THROW(Matrix::CreateRotationsToAndFromZAxis({0, 0, 0}, a, b), misc::qxException);
}

TYPED_TEST(Rotations, EulerAnglesRebuildTheMatrix) {
    using T = TypeParam;
    using Matrix = qxMatrix4<T>;
    for (int i = 0; i < 60; ++i) {
        // Every third round sets the middle angle to 90 or -90 degrees, where the other two turns
        // share one axis.
        const T y = i % 3 ? T(90 * this->coordinate()) : T(i % 2 ? 90 : -90);
        const Matrix m = Matrix::CreateFromEulerAnglesDeg(180 * this->coordinate(), y,
                                                          180 * this->coordinate(), 1, 2, 3, 3);
        T ax, ay, az;
        m.GetEulerAnglesDeg(ax, ay, az);
        const Matrix again = Matrix::CreateFromEulerAnglesDeg(ax, ay, az, 1, 2, 3, 9);
        // At 90 degrees many angle triples describe the same turn, so the matrices are compared
        // and not the angles.
        for (int k = 0; k < 16; ++k) EXPECT_NEAR(m[k], again[k], 2e-4) << i;
    }
    EXPECT_EQ(cadcam::RoundToDecimals(1.2345, 2), 1.23);
    EXPECT_EQ(cadcam::RoundToDecimals(-1.235, 2), -1.24);
}

TYPED_TEST(Rotations, MirrorsAndPlanarPlacements) {
    using T = TypeParam;
    using Matrix = qxMatrix4<T>;
    const Matrix mirror = Matrix::CreateMirror({0, 0, 1}, {0, 0, 5});
    // The plane lies at z = 5, so 3 goes to 5 + (5 - 3) = 7.
    EXPECT_EQ(this->Apply(mirror, {1, 2, 3}), (qxTPoint3d<T>(1, 2, 7)));
    // Mirrors keep all lengths and count as rigid, so only the second query tells them from
    // rotations.
    EXPECT_TRUE(mirror.IsRigid());
    EXPECT_TRUE(mirror.IsMirroringOrNonRigid());
    EXPECT_TRUE((qxMatrix4<double>(Matrix::CreateMirror(this->RandomDirection()))).IsMirroringOrNonRigid());
    const auto quarter = qxMatrix3<T>::Create2dRotationAroundPointDeg({1, 1}, 90);
    // The rows are multiplied by (2, 1, 1) by hand: a quarter turn about (1, 1) takes (2, 1) to
    // (1, 2).
    EXPECT_EQ(quarter(0, 0) * 2 + quarter(0, 1) + quarter(0, 2), 1);
    EXPECT_EQ(quarter(1, 0) * 2 + quarter(1, 1) + quarter(1, 2), 2);

    std::int32_t x = 0, y = 0, z = 0;
    EXPECT_TRUE(Matrix::CreateRotationDeg({0, 0, 1}, 90).IsAxisPermutation(x, y, z));
    // Axes are numbered from 1 and signed by direction: X goes to Y (2), Y to -X (-1), and Z stays
    // (3).
    EXPECT_EQ((std::array{x, y, z}), (std::array{2, -1, 3}));
    EXPECT_FALSE(Matrix::CreateRotationDeg({0, 0, 1}, 45).IsAxisPermutation(x, y, z));

    Matrix sheared;
    sheared(0, 1) = T(0.1);
    const Matrix clean = sheared.Orthonormalize();
    EXPECT_TRUE(clean.IsRigid());
    // The sheared Y axis (0.1, 1, 0) keeps its direction and is only normalized, so the X axis has
    // to give way.
    EXPECT_NEAR(clean(0, 1) / clean(1, 1), 0.1, this->Near);
    EXPECT_EQ(clean(2, 2), 1);
}

TYPED_TEST(Rotations, MovesBlendTheirAxes) {
    using T = TypeParam;
    using Matrix = qxMatrix4<T>;
    const auto moved = cadcam::InterpolateMatrices(Matrix(), Matrix::CreateTranslation({10, 0, 0}), 10);
    // Ten steps give eleven placements, as both ends are included, and the fourth has moved by 3.
    ASSERT_EQ(moved.size(), 11u);
    EXPECT_NEAR(moved[3](0, 3), 3, this->Near);
    EXPECT_EQ(moved[3].GetRotationPart(), Matrix());
    const auto flipped = cadcam::InterpolateMatrices(Matrix(), Matrix::CreateRotationDeg({0, 1, 0}, 180), 2);
    // A half turn gives as many placements as the number passed, not one more as the shift above
    // does.
    EXPECT_EQ(flipped.size(), 2u);
    const Matrix turned = Matrix::CreateRotationDeg({T(0.48), T(0.6), T(0.64)}, 120);
    for (const Matrix& placement : cadcam::InterpolateMatrices(Matrix(), turned, 10))
        EXPECT_TRUE(placement.IsRigid());
    // Half a turn about an oblique axis, as that of a head which goes from upright to level.
    for (const auto& axis : {qxTPoint3d<T>(0, 1, 1), {1, 2, 3}, {-3, 1, 2}}) {
        const Matrix level = Matrix::CreateRotationDeg(axis.GetNormalized(), 180);
        // The matrix of a half turn is symmetric, so the axis cannot be read from the differences
        // of mirrored entries.
        const auto halfTurn = cadcam::InterpolateMatrices(Matrix(), level, 10);
        EXPECT_EQ(halfTurn.size(), 10u);
        for (const Matrix& placement : halfTurn) EXPECT_TRUE(placement.IsRigid());
    }
}

TYPED_TEST(Rotations, VectorsTurnAboutLines) {
    using T = TypeParam;
    this->ExpectNear(cadcam::RotatePointAboutLine<T>({1, 0, 0}, {0, 0, 1}, T(pi / 2), {0, 0, 0}), {0, 1, 0});
    // The offset from the line is (2, 0) and turns to (0, 2), which added to x = 1 gives (1, 2,
    // 0). The axis need not have unit length.
    this->ExpectNear(cadcam::RotatePointAboutLine<T>({3, 0, 0}, {0, 0, 2}, T(pi / 2), {1, 0, 5}), {1, 2, 0});
    // This one turns clockwise about the axis, opposite to RotatePointAboutLine with the same
    // numbers.
    this->ExpectNear(cadcam::RotateAboutAxis<T>({1, 0, 0}, {0, 0, 1}, T(pi / 2)), {0, -1, 0});
    this->ExpectNear(cadcam::RotateAwayFrom<T>({1, 0, 0}, {0, 1, 0}, T(pi / 2)), {0, -1, 0});
    // The vector has to be perpendicular to the axis, and in the next call the two vectors must
    // not be parallel, as they would span no plane.
    EXPECT_THROW(cadcam::RotateAboutAxis<T>({1, 0, 1}, {0, 0, 1}, 1), misc::qxException);
    EXPECT_THROW(cadcam::RotateInPlane<T>({1, 0, 0}, {2, 0, 0}, 1), misc::qxException);
    // Halves go away from zero, not to the nearest even number, which would be -2.
    EXPECT_EQ(cadcam::RoundToStep(-2.5, 1), -3);
    this->ExpectNear(cadcam::GetPrecisionNormal<T>({1, 0, 0}, {1, T(1e-3), 0}), {0, 0, 1});
    EXPECT_EQ(cadcam::GetNormalToVector<T>({0, 0, 1}), (qxTPoint3d<T>(0, 1, 0)));
    // A quarter turn counterclockwise from X to Y is three quarters clockwise.
    EXPECT_EQ(cadcam::GetClockwiseAngleDeg<T>({1, 0}, {0, 1}), 270);
}

// Vectors too short to have a direction become zero, and division by zero gives a huge finite
// number instead of infinity.
TEST(Vector, NeverFails) {
    using Vector = mathdef::qxTVector3<double>;
    EXPECT_EQ(Vector(1e-13, -1e-13, 0).Normalize(), Vector());
    EXPECT_EQ((Vector(1, 2, 3) / 0.0)[1], 1e308);
    EXPECT_NE(-Vector(), Vector());
    // The order is not the numeric one: -1 ranks above 1 here.
    EXPECT_GT(Vector(-1, 0, 0), Vector(1, 0, 0));
    Vector u, v, w(0, 0, 1);
    Vector::GenerateComplementBasis(u, v, w, true);
    EXPECT_EQ(u[0], -1);
    EXPECT_EQ(v[1], -1);
}

} // namespace
