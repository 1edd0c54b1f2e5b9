/*
 * Reduces polylines in place with qx2dPolyReductor and compares the points left over. Short
 * polylines have their exact results listed, and long random ones are checked for how many points
 * go and how far the rest strays.
 */
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/reduction/qx2dPolyReductor.h"

#include <gtest/gtest.h>
#include <random>

using namespace cadcam;

namespace {
template<class T> class PolyReductor : public testing::Test {};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(PolyReductor, Precisions);
} // namespace

TYPED_TEST(PolyReductor, KeepsWhatMatters) {
    using T = TypeParam;
    using Points = std::vector<qxTPoint2d<T>>;
    // Polylines that fit into the tolerance as a whole shrink to their last point, not their
    // first: (0, 0), (0.05, 0) leaves (0.05, 0). Where a line runs back on itself, the turning
    // point at (2, 0) stays.
    const struct {
        Points before, after;
    } cases[] = {
        {{{0, 0}, {1, 0}, {2, 0}, {3, 0}, {4, 0}, {5, 0}}, {{0, 0}, {5, 0}}},
        {{{0, 0}, {1, 0}, {2, 0}, {2, 1}, {2, 2}}, {{0, 0}, {2, 0}, {2, 2}}},
        {{{0, 0}, {1, 0}, {2, 0}, {1, 0}, {0, 0}}, {{0, 0}, {2, 0}, {0, 0}}},
        {{{0, 0}, {T(0.01), 0}, {T(0.02), T(0.01)}, {T(0.03), 0}}, {{T(0.03), 0}}},
        {{{0, 0}, {T(0.05), 0}}, {{T(0.05), 0}}},
        {{}, {}},
    };
    for (const auto& c : cases) {
        qx2dPolyLine<T> polyLine(c.before);
        qx2dPolyReductor<T>(polyLine, T(0.1)).Reduce();
        EXPECT_EQ(polyLine.GetPoints(), c.after) << &c - cases;
    }
}

// All three points lie on one line, but without (1, 0) the way out to x = 1 would be lost.
TYPED_TEST(PolyReductor, KeepsTurningPointsWithoutTolerance) {
    const std::vector<qxTPoint2d<TypeParam>> points{{0, 0}, {1, 0}, {-2, 0}};
    qx2dPolyLine<TypeParam> polyLine(points);
    qx2dPolyReductor<TypeParam>(polyLine, 0).Reduce();
    EXPECT_EQ(polyLine.GetPoints(), points);
}

TYPED_TEST(PolyReductor, FollowsThePolyLine) {
    using T = TypeParam;
    std::mt19937 random(3);
    const T tolerance = T(0.1);
    double farthest = 0;
    for (int i = 0; i < 200; ++i) {
        qx2dPolyLine<T> polyLine;
        // The direction drifts by about 0.1 radians a step, so the line winds smoothly, in steps
        // of 0.15 on average.
        T direction = 0;
        qxTPoint2d<T> point;
        for (int k = 0; k < 300; ++k) {
            // A step can be next to nothing, and the input should have no repeated points.
            polyLine.AddPointIfDistinct(point);
            direction += std::normal_distribution<T>(0, T(0.1))(random);
            point += qxTPoint2d<T>(std::cos(direction), std::sin(direction)) *
                     std::uniform_real_distribution<T>(0, T(0.3))(random);
        }
        qx2dPolyLine<T> reduced = polyLine;
        qx2dPolyReductor<T>(reduced, tolerance).Reduce();
        ASSERT_LT(reduced.GetPoints().size(), 150);
        for (const auto& p : polyLine.GetPoints())
            farthest =
                std::max(farthest, std::sqrt(double(qxMinSquaredDistance::CalculateToGeometry(p, reduced))));
    }
    // The result may stray farther than the tolerance itself; what is demanded over the 200 lines
    // is 3 * 0.1 = 0.3.
    EXPECT_LT(farthest, 3 * tolerance);
}
