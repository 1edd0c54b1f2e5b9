/*
 * Builds convex hulls in the plane and in space and checks them by point count, bounding box and
 * volume. Input without area or volume has to give an empty result, also when the output held
 * something before.
 */
#include "geometry/utilities/WMAdapter.h"

#include <gtest/gtest.h>
#include <random>

using namespace cadcam;

namespace {

template<class T> class ConvexHulls : public testing::Test {};
using Scalars = testing::Types<float, double>;
TYPED_TEST_SUITE(ConvexHulls, Scalars);

TYPED_TEST(ConvexHulls, OfTheCornersOfABox) {
    using T = TypeParam;
    qx2dPolyLine<T> outline;
    // The inner point and the second (1, 1) must drop out. Four corners remain, and the first is
    // repeated to close the outline.
    WMAdapter::ConvexHull2d<T>({{0, 0}, {1, 1}, {T(0.5), T(0.5)}, {1, 0}, {0, 1}, {1, 1}}, outline, 0);
    EXPECT_EQ(outline.GetPoints().size(), 5u);
    EXPECT_TRUE(outline.IsClosed());
    EXPECT_EQ(outline.GetBoundingBox(), qx2dBoundingBox<T>({0, 0}, {1, 1}));

    std::vector<qxTPoint3d<T>> points{{1, 1, 1}}, triangles;
    // The bits of i pick the corners of a cube of side 2. The point (1, 1, 1) lies inside it.
    for (int i = 0; i < 8; ++i) points.emplace_back(T(i & 1) * 2, T(i >> 1 & 1) * 2, T(i >> 2) * 2);
    for (const bool exact : {false, true}) {
        WMAdapter::ConvexHull3d<T>(points, triangles, 0, exact);
        // Six faces of two triangles, with three points each.
        EXPECT_EQ(triangles.size(), 36u);
        T volume = 0;
        // Sums signed tetrahedra from the origin, so triangles facing inward would give -8.
        for (std::size_t i = 0; i < triangles.size(); i += 3)
            volume += Dot(triangles[i], Cross(triangles[i + 1], triangles[i + 2])) / 6;
        EXPECT_NEAR(volume, 8, 1e-5); // outward
    }
}

TYPED_TEST(ConvexHulls, OfFlatPointsAreEmpty) {
    using T = TypeParam;
    // Filled beforehand to show that the output is emptied.
    qx2dPolyLine<T> outline({{1, 2}});
    std::vector<qxTPoint3d<T>> triangles{{1, 2, 3}};
    WMAdapter::ConvexHull2d<T>({{0, 0}, {1, 1}, {2, 2}}, outline, 0);
    WMAdapter::ConvexHull3d<T>({{0, 0, 1}, {1, 0, 1}, {1, 1, 1}, {0, 1, 1}}, triangles, 0);
    EXPECT_TRUE(outline.GetPoints().empty() && triangles.empty());
    WMAdapter::ConvexHull2d<T>({}, outline, 0);
    WMAdapter::ConvexHull3d<T>({}, triangles, 0);
    EXPECT_TRUE(outline.GetPoints().empty() && triangles.empty());
}

// Rounding lifts points off a slanted plane, which must neither make a body of them nor stop the process.
TEST(FlatConvexHulls, OfSlantedPlanesAreEmpty) {
    using Point = qxTPoint3d<double>;
    std::mt19937 random(1);
    std::uniform_real_distribution<> any(-1, 1);
    const auto anyPoint = [&] { return Point(any(random), any(random), any(random)); };
    for (int i = 0; i < 2000; ++i) {
        const Point origin = anyPoint(), u = anyPoint(), v = anyPoint();
        std::vector<Point> points, triangles;
        // Combinations of u and v keep all eight points in one plane through origin, up to
        // rounding.
        for (int k = 0; k < 8; ++k) points.push_back(origin + any(random) * u + any(random) * v);
        WMAdapter::ConvexHull3d(points, triangles, 0.0);
        ASSERT_TRUE(triangles.empty());
    }
}

} // namespace
