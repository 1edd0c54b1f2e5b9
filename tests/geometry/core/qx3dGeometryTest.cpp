/*
 * Checks 3D arcs, helices, polylines and nested contours, once in float and once in double. The
 * expected numbers are worked out by hand, except for tilted arcs, whose boxes are compared with
 * densely sampled points. Results that pass through roots or trigonometry are compared within a
 * tolerance, the others exactly.
 */
#include "geometry/core/qxGeometryCopy.h"

#include <cmath>
#include <gtest/gtest.h>
#include <numbers>

namespace {

template<class T> class Elements3d : public testing::Test {
protected:
    using Point = qxTPoint3d<T>;
    static constexpr double Near = std::is_same_v<T, float> ? 1e-4 : 1e-11;
    static qx3dArc<T> Arc(Point s, Point e, Point n) { return {{0, 0, 0}, s, e, n, s, e, qxTraits<T>::Eps}; }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(Elements3d, Precisions);

TYPED_TEST(Elements3d, ArcsTurnAboutTheirNormal) {
    const auto quarter = this->Arc({1, 0, 0}, {0, 1, 0}, {0, 0, 1});
    EXPECT_NEAR(quarter.GetLength(), std::numbers::pi / 2, this->Near);
    EXPECT_NEAR(quarter.GetBoundingBox().min.x, 0, this->Near);

    // The normal points down and isn't of unit length. Seen from its tip, the counterclockwise way
    // from (1, 0, 0) to (0, 1, 0) is the long one, through (0, -1, 0) and (-1, 0, 0), so the box
    // reaches -1 on both axes.
    auto rest = this->Arc({1, 0, 0}, {0, 1, 0}, {0, 0, -5});
    EXPECT_NEAR(rest.GetSweepAngleDeg(), 270, this->Near);
    EXPECT_NEAR(rest.GetBoundingBox().min.x, -1, this->Near);
    EXPECT_NEAR(rest.GetBoundingBox().min.y, -1, this->Near);
    // The sweep must stay 270 and not become the 90 degrees that remain, so the turning direction
    // has to flip along with the ends.
    rest.Reverse();
    EXPECT_NEAR(rest.GetSweepAngleDeg(), 270, this->Near);
    EXPECT_EQ(rest.GetStartPoint(), (qxTPoint3d<TypeParam>(0, 1, 0)));
    // Equal ends mean an empty arc, not a full circle.
    EXPECT_EQ(this->Arc({1, 0, 0}, {1, 0, 0}, {0, 0, 1}).GetSweepAngleDeg(), 0);
    // The end is 1.01 from the centre and the start 1, which is no circle.
    EXPECT_THROW(this->Arc({1, 0, 0}, {0, TypeParam(1.01), 0}, {0, 0, 1}), misc::qxException);
}

TYPED_TEST(Elements3d, TiltedArcBoxesMatchTheirPoints) {
    using T = TypeParam;
    using Point = qxTPoint3d<T>;
    Point u(1, 2, -1), n(3, -1, 1);
    u.Normalize();
    n.Normalize();
    // u and n are perpendicular, 3 - 2 - 1 = 0, so v has unit length too and growing angles turn
    // counterclockwise about n.
    const Point v = Cross(n, u);
    for (double sweep : {0.4, 1.7, 3.3, 5.9}) {
        const auto at = [&](double a) { return u * T(5 * std::cos(a)) + v * T(5 * std::sin(a)); };
        const auto arc = this->Arc(at(0.3), at(0.3 + sweep), n);
        qx3dBoundingBox<T> sampled;
        // The largest step is 5.9 / 4000 radians, so a sampled extreme misses the true one by less
        // than 2e-6 at radius 5.
        for (int i = 0; i <= 4000; ++i) sampled.Add(at(0.3 + sweep * i / 4000));
        for (int k = 0; k < 3; ++k) {
            EXPECT_NEAR(arc.GetBoundingBox().min[k], sampled.min[k], 1e-4);
            EXPECT_NEAR(arc.GetBoundingBox().max[k], sampled.max[k], 1e-4);
        }
    }
}

TYPED_TEST(Elements3d, HelixRisesAlongItsAxis) {
    using T = TypeParam;
    // 720 degrees over a height of 10 are two turns, hence a pitch of 5. The axis has length 2,
    // yet the end lies at z = 10, so it gives only the direction.
    const qx3dHelix<T> helix({0, 0, 0}, {1, 0, 0}, {0, 0, 2}, 720, 10);
    EXPECT_EQ(helix.GetPitch(), 5);
    // Unrolled, a turn is the hypotenuse over the pitch 5 and the circumference 2 pi.
    EXPECT_NEAR(helix.GetLength(), 2 * std::sqrt(25 + 4 * std::numbers::pi * std::numbers::pi), this->Near);
    EXPECT_NEAR(helix.GetEndPoint().z, 10, this->Near);
    EXPECT_NEAR(helix.GetEndPoint().x, 1, this->Near);
    EXPECT_THROW(helix.GetBoundingBox(), misc::qxException);
}

TYPED_TEST(Elements3d, Subdivides) {
    using T = TypeParam;
    const qx3dPolyLine<T> square({{0, 0, 0}, {4, 0, 0}, {4, 4, 0}, {0, 4, 0}, {0, 0, 0}});
    EXPECT_EQ(qxSubdividePolyLine<T>(square, 1).GetPoints().size(), 17u);
    const qx3dLine<T> line({0, 0, 0}, {10, 0, 0});
    // The step is an upper bound: 10 / 3 is rounded up to 4 pieces of 2.5.
    EXPECT_EQ(qxSubdivideLine<T>(line, 3).GetPoints()[1].x, T(2.5));
    EXPECT_EQ(qxSubdivideLine<T>(line, 5).GetPoints().size(), 3u);
    EXPECT_THROW(qxSubdivideLine<T>(line, 0), misc::qxException);
    EXPECT_THROW(qxSubdivideLine<T>(line, T(1e-12)), misc::qxException);
}

TYPED_TEST(Elements3d, CopiesAreDeep) {
    using T = TypeParam;
    using Ptr = misc::qxAutoPointer<qx3dGeometry<T>>;
    qx3dContour<T> inner, outer;
    inner.AddGeometry(Ptr(new qx3dLine<T>({0, 0, 0}, {1, 0, 0})));
    outer.AddGeometry(Ptr(new qx3dContour<T>(inner)));
    outer.AddGeometry(Ptr(new qx3dPolyLine<T>({{1, 0, 0}, {2, 0, 0}})));
    const Ptr copy = cadcam::qxGeometryCopy::CopyGeometry3dPtr<T>(outer);
    // If the copy shared its elements, this would also move its start to x = 2.
    outer.Reverse();
    EXPECT_EQ(copy->GetStartPoint().x, 0);
    EXPECT_EQ(outer.GetStartPoint().x, 2);
    EXPECT_EQ(copy->GetLength(), 2);
    EXPECT_EQ(copy->GetBoundingBox(), outer.GetBoundingBox());
    EXPECT_THROW(qx3dPoint<T>().Reverse(), misc::qxException);
}

} // namespace
