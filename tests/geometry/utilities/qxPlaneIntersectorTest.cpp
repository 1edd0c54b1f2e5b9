#include "geometry/utilities/qxPlaneIntersector.h"

#include "tests/Thrown.h"

#include <gtest/gtest.h>
#include <random>

using namespace cadcam;
using intersect::qxPlaneIntersector;

namespace {

template<class T> class PlaneIntersector : public testing::Test {};
using Scalars = testing::Types<float, double>;
TYPED_TEST_SUITE(PlaneIntersector, Scalars);

TYPED_TEST(PlaneIntersector, FindsTheCommonPoint) {
    using T = TypeParam;
    using Point = qxTPoint3d<T>;
    using Plane = qxTPlane<T>;
    const Point corner(3, -2, 5);
    const Plane a({1, 1, 0}, corner), b({0, 1, -2}, corner), c({1, 0, 1}, corner);
    Point found;
    ASSERT_TRUE(qxPlaneIntersector<T>::IntersectThreePlanes(a, b, c, found));
    EXPECT_LE(SquaredDistance(found, corner), T(1e-10));

    const Plane parallel({2, 2, 0}, {0, 0, 0});
    found = corner;
    EXPECT_FALSE(qxPlaneIntersector<T>::IntersectThreePlanes(a, b, parallel, found));
    EXPECT_EQ(found, corner);
    const std::string scalar = std::is_same_v<T, float> ? "float" : "double";
    EXPECT_EQ(MessageOf([&] { qxPlaneIntersector<T>::IntersectThreePlanes(found, a, b, parallel); }),
              "intersect::qxPlaneIntersector<" + scalar + ">::IntersectThreePlanes: failed");
    EXPECT_EQ(found, Point(0, 0, 0));
}

TEST(IntersectLineQuadric, EntersAtTheFirstPoint) {
    using Point = qxTPoint3d<double>;
    // x^2 + y^2 = 4, with its constant split over mixed terms in a way that is not symmetric
    qxMatrix<double, 4, 4> cylinder;
    cylinder(2, 2) = 0;
    cylinder(3, 3) = -4;
    cylinder(0, 1) = 7;
    cylinder(1, 0) = -7;
    const struct {
        Point direction, origin;
        bool meets;
        Point entry;
    } cases[] = {
        {{1, 0, 0}, {-9, 0, 5}, true, {-2, 0, 5}}, {{-1, 0, 0}, {-9, 0, 5}, true, {2, 0, 5}},
        {{1, 0, 1}, {0, 2, 0}, true, {0, 2, 0}},                                      // touches
        {{1, 0, 0}, {0, 3, 0}, false, {}},         {{0, 0, 1}, {1, 1, 0}, false, {}}, // along the axis
    };
    for (const auto& c : cases) {
        Point entry(1, 2, 3);
        EXPECT_EQ(IntersectLineQuadric(cylinder, c.direction, c.origin, entry), c.meets) << &c - cases;
        EXPECT_EQ(entry, c.meets ? c.entry : Point(1, 2, 3)) << &c - cases;
    }

    // x^2 = z: a line along z meets it once
    qxMatrix<double, 4, 4> parabola;
    parabola(1, 1) = parabola(2, 2) = parabola(3, 3) = 0;
    parabola(2, 3) = -1;
    Point entry;
    ASSERT_TRUE(IntersectLineQuadric(parabola, {0, 0, 2}, {3, 1, 0}, entry));
    EXPECT_EQ(entry, Point(3, 1, 9));
}

} // namespace
