/*
 * Checks matrix inverses, the normalising of tiny vectors and the texts of error codes. The
 * matrices are random, but a fixed seed makes failures repeatable.
 */
#include "geometry/core/qxMatrix.h"

#include <gtest/gtest.h>
#include <random>

namespace {

template<class T> class MatrixTest : public testing::Test {};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(MatrixTest, Precisions);

TYPED_TEST(MatrixTest, InverseUndoesTheMatrix) {
    using T = TypeParam;
    std::mt19937 random(1);
    std::uniform_real_distribution<double> element(-2, 2);
    for (int i = 0; i < 50; ++i) {
        qxMatrix4<T> m;
        // The last row keeps its identity values. The 5 added on the diagonal makes a nearly
        // singular matrix unlikely.
        for (int k = 0; k < 12; ++k) m[k] = T(element(random) + (k % 5 == 0 ? 5 : 0));
        const qxMatrix4<T> one = m * m.GetInverse();
        for (int k = 0; k < 16; ++k) EXPECT_NEAR(one[k], k % 5 == 0, 1e-5);
    }
    qxMatrix4<T> flat;
    // Leaves a row of zeros, so there is no inverse.
    flat[10] = 0;
    EXPECT_THROW(flat.GetInverse(), misc::qxMathException);
}

TYPED_TEST(MatrixTest, TinyVectorsNormalize) {
    using T = TypeParam;
    // Squares of such numbers underflow to 0, so a length taken from plain squares would make the
    // vector look null.
    const T tiny = std::is_same_v<T, float> ? T(1e-24) : T(1e-170);
    qxTPoint3d<T> v(3 * tiny, 4 * tiny, 0);
    v.Normalize();
    EXPECT_NEAR(v.x, 0.6, 1e-6);
    EXPECT_NEAR(v.y, 0.8, 1e-6);
    EXPECT_THROW(qxTPoint3d<T>().Normalize(), cadcam::qxcadcamException);
}

TEST(Matrix, ErrorsHaveTheirTexts) {
    EXPECT_EQ(cadcam::qxcadcamException(2189).GetMessage(), misc::qxstring("Can't normalize null vector."));
    EXPECT_EQ(cadcam::qxcadcamException(2229).GetMessage(),
              misc::qxstring("Empty contour doesn't have start/end points"));
    // A code without a text of its own gets one with its number.
    EXPECT_EQ(cadcam::qxcadcamException(1).GetMessage(), misc::qxstring("cadcam error 1."));
}

} // namespace
