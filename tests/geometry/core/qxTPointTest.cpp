/*
 * Checks 2D and 3D points for whole-number and floating coordinates: access, transforms,
 * comparison, text and unit vectors. The first fixture runs for int as well, so its numbers are
 * chosen to come out whole; the second needs fractions and runs for float and double only. The
 * last test covers the exception that the points throw.
 */
#include "geometry/core/qxMatrix.h"

#include <gtest/gtest.h>
#include <limits>
#include <random>

namespace {

using cadcam::qxcadcamException;

template<class T> class PointTest : public testing::Test {
protected:
    using Point = qxTPoint3d<T>;
};
using Coordinates = testing::Types<int, float, double>;
TYPED_TEST_SUITE(PointTest, Coordinates);

TYPED_TEST(PointTest, IsReadByCoordinate) {
    typename TestFixture::Point p(1, 2, 3);
    EXPECT_EQ(p[2], 3);
    p[0] = 7;
    EXPECT_EQ(p.Data()[0], 7);
    // EXPECT_THROW can't look at the error code, so the exception is caught by hand, and
    // ADD_FAILURE reports an index that was accepted.
    try {
        p[3] = 0;
        ADD_FAILURE();
    } catch (const qxcadcamException& e) {
        EXPECT_EQ(e.GetErrorCode(), 2250u);
    }
}

TYPED_TEST(PointTest, MatricesMoveAndScalePointsButOnlyTurnVectors) {
    using T = TypeParam;
    using Point = typename TestFixture::Point;
    qxMatrix<T, 4, 4> m;
    // The last column holds the translation. A point is moved by it, while a vector, marked by the
    // true flag, keeps its coordinates.
    m(0, 3) = 10, m(1, 3) = 20, m(2, 3) = 30;
    Point point(1, 2, 3), vector = point;
    point.Transform(m, false);
    vector.Transform(m, true);
    EXPECT_EQ(point, Point(11, 22, 33));
    EXPECT_EQ(vector, Point(1, 2, 3));

    qxMatrix<T, 4, 4> half;
    // A point is divided by the resulting w of 2, so (2, 4, 6) becomes (1, 2, 3). The vector skips
    // that division.
    half(3, 3) = 2;
    point = vector = {2, 4, 6};
    point.Transform(half, false);
    vector.Transform(half, true);
    EXPECT_EQ(point, Point(1, 2, 3));
    EXPECT_EQ(vector, Point(2, 4, 6));

    // Continues with the point (1, 2, 3) from above: x and y are exchanged to (2, 1, 3), then 5 is
    // added to z.
    qxMatrix<T, 3, 3> swap({0, 1, 0, 1, 0, 0, 0, 0, 1});
    point.Transform(swap, {0, 0, 5});
    EXPECT_EQ(point, Point(2, 1, 8));
}

TYPED_TEST(PointTest, ComparesWithinInclusiveTolerances) {
    using T = TypeParam;
    using Point = typename TestFixture::Point;
    // The tolerance applies to each coordinate by itself: both differences are exactly 2 and pass,
    // though the points are about 2.83 apart. IsWithinDistance measures the real distance, 5 for
    // (3, 4, 0) and a little more for (3, 4, 1).
    EXPECT_TRUE(Point(0, 0, 0).IsEqualTol({T(2), 0, T(-2)}, 2));
    EXPECT_FALSE(Point(0, 0, 0).IsEqualTol({T(3), 0, 0}, 2));
    EXPECT_TRUE(Point(0, 0, 0).IsWithinDistance({3, 4, 0}, 5));
    EXPECT_FALSE(Point(0, 0, 0).IsWithinDistance({3, 4, 1}, 5));
    Point p(-2, 1, 3);
    // -2 lies just on the bound and still becomes 0.
    p.ZeroSmallCoordinates(2);
    EXPECT_EQ(p, Point(0, 0, 3));
}

TEST(Point, WholeNumbersTruncateAndWrap) {
    using Point = qxTPoint3d<int>;
    EXPECT_EQ(Point(1, 1, 0).Length(), 1);
    // 3 / 5 and 4 / 5 both truncate to 0, so a whole-number vector can normalise to null without
    // an exception.
    EXPECT_EQ(Point(3, 4, 0).GetNormalized(), Point());
    EXPECT_EQ(Point(5, 0, 0).GetNormalized(), Point(1, 0, 0));
    // A vector along an axis must still give a unit vector when its squared length is useless.
    // 65536 squared is 2^32 and wraps to 0, while 46341 squared just exceeds the largest int.
    for (int big : {65536, 46341, std::numeric_limits<int>::min()}) // the square wraps to 0, below 0, to 0
        EXPECT_EQ(Point(big, 0, 0).GetNormalized(), Point(big < 0 ? -1 : 1, 0, 0));
    EXPECT_EQ(Point(1, -2, 3).ToString(), misc::qxstring("(1, -2, 3)"));
}

TEST(Point, TextHasFiveDecimals) {
    const qxTPoint3d<double> p(1, 2.5, -3);
    EXPECT_EQ(p.ToString(), misc::qxstring("(1.00000, 2.50000, -3.00000)"));
    EXPECT_EQ(qxTPoint3d<float>(p).ToString(1), misc::qxstring("(1.0, 2.5, -3.0)"));
    // A precision of 0 gives six decimals, not none.
    EXPECT_EQ(p.ToString(0), misc::qxstring("(1.000000, 2.500000, -3.000000)"));
}

template<class T> class UnitVectorTest : public testing::Test {};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(UnitVectorTest, Precisions);

TYPED_TEST(UnitVectorTest, AnyLengthButZeroIsNormalised) {
    using T = TypeParam;
    using Point = qxTPoint3d<T>;
    const double near = 4 * std::numeric_limits<T>::epsilon();
    // The scales run from subnormal numbers to near the largest value, so plain squares would
    // underflow at one end and overflow at the other. The sides 3 and 4 give a length of 5, hence
    // 0.6 and 0.8.
    for (const T scale :
         {std::numeric_limits<T>::denorm_min() * 1024, std::numeric_limits<T>::min(),
          std::sqrt(std::numeric_limits<T>::min()), T(1), std::numeric_limits<T>::max() / 8}) {
        const Point unit = Point(3 * scale, 0, -4 * scale).GetNormalized();
        EXPECT_NEAR(unit.x, 0.6, near) << scale;
        EXPECT_NEAR(unit.z, -0.8, near) << scale;
        const qxTPoint2d<T> flat = qxTPoint2d<T>(3 * scale, -4 * scale).GetNormalized();
        EXPECT_NEAR(flat.x, 0.6, near) << scale;
        EXPECT_NEAR(flat.y, -0.8, near) << scale;
    }
    EXPECT_THROW(Point().GetNormalized(), qxcadcamException);
    EXPECT_THROW(Point().GetOrthogonal(), qxcadcamException);
    EXPECT_THROW(qxTPoint2d<T>().Normalize(), qxcadcamException);
    EXPECT_EQ(Point().GetNormalizedOrZero(), Point());
}

TYPED_TEST(UnitVectorTest, OrthogonalIsUnitAndPerpendicular) {
    using T = TypeParam;
    using Point = qxTPoint3d<T>;
    // The axes pin down which of the many perpendicular vectors is returned: x gives y, y gives z
    // and z gives x.
    EXPECT_EQ(Point(1, 0, 0).GetOrthogonal(), Point(0, 1, 0));
    EXPECT_EQ(Point(0, 0, 1).GetOrthogonal(), Point(1, 0, 0));
    EXPECT_EQ(Point(0, 1, 0).GetOrthogonal(), Point(0, 0, 1));
    EXPECT_NEAR((Point(1, 1, 1).GetOrthogonal() - Point(1, 0, -1).GetNormalized()).Length(), 0, 1e-7);
    std::mt19937 random(5);
    std::uniform_real_distribution<double> coordinate(-10, 10);
    for (int i = 0; i < 100; ++i) {
        const Point p(T(coordinate(random)), T(coordinate(random)), T(coordinate(random)));
        const Point normal = p.GetOrthogonal();
        EXPECT_NEAR(normal.Length(), 1, 1e-6);
        // p isn't normalised and can be 17 long, which scales the rounding error, so this bound is
        // wider than the one for the length.
        EXPECT_NEAR(Dot(normal, p), 0, 2e-5);
    }
}

TEST(CadcamException, KeepsItsTypeAndCauses) {
    EXPECT_EQ(qxcadcamException(2018).GetMessage(), misc::qxstring("cadcam error 2018."));
    // The code is printed as a signed number.
    EXPECT_EQ(qxcadcamException(4294967295u).GetMessage(), misc::qxstring("cadcam error -1."));
    EXPECT_EQ(qxcadcamException(9999).GetMessage(),
              misc::qxstring("Memory requirements exceeded available memory."));
    // The clone is made through the base class and must still find 2250 in its cause, and Raise
    // must throw the derived type.
    const qxcadcamException cause(2250), error(2189, &cause);
    const misc::qxAutoPointer<misc::qxException> clone = error.Clone();
    EXPECT_EQ(*clone, error);
    EXPECT_TRUE(clone->HasErrorCode(2250));
    EXPECT_THROW(clone->Raise(), qxcadcamException);
}

} // namespace
