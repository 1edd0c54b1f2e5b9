/*
 * Checks queries on polylines and contours in float and double: self-intersection, signed area,
 * distances, overlaps and touching nodes. A shared fixture supplies closed squares, random stars
 * and a seeded generator. Random stars are judged by comparing all pairs of segments, while small
 * outlines have results that can be worked out by hand. Exceptions are part of what is expected,
 * for repeated points, NaN coordinates, empty polylines and a contour that holds a bare point.
 */
#include "geometry/contour/DistancesOfElements.h"
#include "geometry/contour/Overlaps.h"
#include "geometry/contour/PolyLineProximity.h"
#include "geometry/contour/SignedArea.h"
#include "geometry/contour/TouchingNodes.h"
#include "geometry/contour/qx2dSelfIntersectionChecker.h"
#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/contour/qxMinSquaredDistance.h"

#include <gtest/gtest.h>
#include <random>

using namespace cadcam;

namespace {

template<class T> class Outlines : public testing::Test {
protected:
    using PolyLine = qx2dPolyLine<T>;
    using Checker = qx2dSelfIntersectionChecker;
    int Random(int low, int high) { return std::uniform_int_distribution<int>(low, high)(random); }
    // Runs counterclockwise, which makes the signed area positive, and repeats the first point to
    // close the outline.
    static PolyLine Square(T x, T y, T size) {
        return PolyLine({{x, y}, {x + size, y}, {x + size, y + size}, {x, y + size}, {x, y}});
    }
    // A closed star that crosses itself only when points stray from their directions.
    PolyLine Star(int count, T stray) {
        std::vector<qxTPoint2d<T>> points;
        for (int i = 0; i < count; ++i) {
            // With 60 to 90 points, neighbouring directions lie 0.07 to 0.105 apart. At stray 0
            // the angles only rise, so no sides cross; at 0.08 two neighbours can move up to 0.16
            // towards each other and swap their order.
            const T angle = T(2 * M_PI * i / count) + stray * T(this->Random(-100, 100)) / 100,
                    radius = T(this->Random(50, 100));
            points.push_back({radius * std::cos(angle), radius * std::sin(angle)});
        }
        points.push_back(points.front());
        return PolyLine(points);
    }

    // Googletest builds a new fixture for each test, so each one starts from the same seed,
    // whatever ran before it.
    std::mt19937 random{1};
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(Outlines, Precisions);

} // namespace

TYPED_TEST(Outlines, CrossThemselvesOrNot) {
    using T = TypeParam;
    using Checker = qx2dSelfIntersectionChecker;
    int crossing = 0;
    for (int i = 0; i < 300; ++i) {
        const int count = this->Random(60, 90);
        const std::vector<qx2dPolyLine<T>> polyLines{this->Star(count, T(i % 3 ? 0.08 : 0))};
        const std::vector<qx2dContour<T>> contours{qx2dContour<T>(polyLines.front())};
        const bool expected = Checker::HasSelfIntersectionsByPairs(polyLines);
        if (i % 3 == 0) {
            EXPECT_FALSE(expected);
        }
        crossing += expected;
        EXPECT_EQ(Checker::HasSelfIntersections(polyLines), expected);
        EXPECT_EQ(Checker::HasSelfIntersections(contours), expected);
    }
    // Of the 200 stars with stray, more than 40 must cross and at least 11 must not, so that both
    // answers are really tested.
    EXPECT_GT(crossing, 40);
    EXPECT_LT(crossing, 190);
}

// From (1, 2) to the tip at (0, 2) and back beyond the first corner; the long side has many points.
TYPED_TEST(Outlines, MayNotRunBackOverThemselves) {
    using T = TypeParam;
    std::vector<qxTPoint2d<T>> corners;
    for (int i = 0; i <= 64; ++i) corners.push_back({4 - T(3 * i) / 64, 2 + T(3 * i) / 64});
    corners.insert(corners.end(), {{1, 2}, {0, 2}, {4, 2}});
    for (int turn = 0; turn < 4; ++turn) {
        // A quarter turn is free of rounding, so the overlap from (0, 2) to (1, 2) stays exact in
        // all four directions. The last turn restores the original position.
        for (auto& corner : corners) corner = {-corner.y, corner.x};
        EXPECT_TRUE(qx2dSelfIntersectionChecker::HasSelfIntersections(qx2dPolyLine<T>(corners))) << turn;
    }
}

// But for rounding, the side from (3, 0) to the far left runs through the corner at (0, 0).
TYPED_TEST(Outlines, CrossThemselvesBesideCornersThatTouch) {
    using T = TypeParam;
    for (const double left : {-2, -400}) {
        // The crossing to be found lies elsewhere: the side from (0, 0) to (2, 3) meets the one
        // from (left, 0) to (1, 1), for left = -2 at (4/7, 6/7). However the touch at (0, 0) is
        // rounded, it must not hide that crossing.
        std::vector<qxTPoint2d<double>> corners{{0, 0}, {2, 3}, {3, 0}, {left, 0}};
        for (int i = 0; i < 64; ++i) corners.push_back({1 - i / 64., 1 - i / 64.});
        corners.push_back(corners.front());
        for (int i = 0; i < 1000; ++i) {
            const double c = std::cos(i), s = std::sin(i);
            std::vector<qxTPoint2d<T>> turned; // about the middle of that side
            for (const auto& p : corners) {
                // For left = -400 this puts the corner at (0, 0) 200 away from the centre of
                // rotation, where floats can be about 1.5e-5 apart.
                const double x = p.x - left / 2;
                turned.push_back({T(c * x - s * p.y + 5), T(s * x + c * p.y - 1)});
            }
            EXPECT_TRUE(qx2dSelfIntersectionChecker::HasSelfIntersections(qx2dPolyLine<T>(turned)))
                << left << ' ' << i;
        }
    }
}

// Boxes of slanted lines all overlap, so that only a sweep ends in time.
TYPED_TEST(Outlines, OfManySlantedLinesAreCheckedQuickly) {
    using T = TypeParam;
    std::vector<qxTPoint2d<T>> points;
    // The teeth shift by at most 7999 while their sides extend about 9000 in x and y, hence the
    // overlap of all boxes. Comparing the 15999 segments by pairs would take some 128 million
    // tests.
    constexpr int teeth = 8000;
    for (int i = 0; i < teeth; ++i) {
        points.push_back({T(i), T(-i)});
        points.push_back({T(i + 9000.5), T(9000.5 - i)});
    }
    const qx2dPolyLine<T> zigzag(points);
    EXPECT_FALSE(qx2dSelfIntersectionChecker::HasSelfIntersections(zigzag));
    EXPECT_FALSE(qx2dSelfIntersectionChecker::HasSelfIntersections(qx2dContour<T>(zigzag)));
    // Moves the upper end of tooth 4000 from (13000.5, 5000.5) to (12997.5, 5003.5), which is the
    // upper end of tooth 3997, so its sides cut through the teeth between.
    points[teeth + 1] = points[teeth - 1] + qxTPoint2d<T>(-2, 2);
    EXPECT_TRUE(qx2dSelfIntersectionChecker::HasSelfIntersections(qx2dPolyLine<T>(points)));
    // Ordering comparisons with NaN are false, which leaves a sweep without a valid order, so an
    // exception is expected instead of an answer.
    points[teeth].x = std::numeric_limits<T>::quiet_NaN();
    EXPECT_THROW(qx2dSelfIntersectionChecker::HasSelfIntersections(qx2dPolyLine<T>(points)),
                 misc::qxException);
}

TYPED_TEST(Outlines, HaveTheSameAreaWhereverTheyLie) {
    using T = TypeParam;
    // Powers of two keep corners and area exact. Products of coordinates near 4096 are about 2^24,
    // where floats are 2 apart, so an area of 1/64 would vanish unless it is summed relative to a
    // nearby point. For double it is 2^-40 against steps of 2^-28.
    const T size = std::is_same_v<T, float> ? T(0.125) : T(1.0 / 1048576), away = 4096;
    EXPECT_EQ(GetPolygonSignedArea(this->Square(away, away, size)), size * size);
    EXPECT_EQ(GetContourSignedArea(qx2dContour<T>(this->Square(away, away, size))), size * size);
}

TYPED_TEST(Outlines, MayOnlyShareJoints) {
    using T = TypeParam;
    using Checker = qx2dSelfIntersectionChecker;
    using PolyLine = qx2dPolyLine<T>;
    const auto square = this->Square(0, 0, 10);
    EXPECT_FALSE(Checker::HasSelfIntersections(square));
    EXPECT_TRUE(Checker::HasSelfIntersections(PolyLine({{0, 0}, {9, 0}, {0, 0}})));
    EXPECT_TRUE(Checker::HasSelfIntersections(PolyLine({{0, 0}, {9, 0}, {4, 0}})));
    EXPECT_TRUE(Checker::HasSelfIntersections(PolyLine({{0, 0}, {9, 0}, {9, 9}, {5, 0}})));
    EXPECT_FALSE(Checker::HasSelfIntersections(std::vector<PolyLine>{square, this->Square(2, 2, 3)}));
    // Separate outlines have no joint between them, so even the single common point (10, 10)
    // counts as an intersection.
    EXPECT_TRUE(Checker::HasSelfIntersections(std::vector<PolyLine>{square, this->Square(10, 10, 3)}));
    EXPECT_THROW(Checker::HasSelfIntersections(PolyLine({{0, 0}, {0, 0}, {9, 0}})), misc::qxException);

    qx2dContour<T> circle; // in two halves
    circle.AddGeometry(
        misc::MakeAuto<qx2dArc<T>>(qxTPoint2d<T>(0, 0), qxTPoint2d<T>(5, 0), qxTPoint2d<T>(-5, 0), false));
    circle.AddGeometry(
        misc::MakeAuto<qx2dArc<T>>(qxTPoint2d<T>(0, 0), qxTPoint2d<T>(-5, 0), qxTPoint2d<T>(5, 0), false));
    EXPECT_FALSE(Checker::HasSelfIntersections(circle));
    // AddGeometry stands outside the expected throw: the contour accepts the point, and the check
    // refuses it.
    circle.AddGeometry(misc::MakeAuto<qx2dPoint<T>>());
    EXPECT_THROW(Checker::HasSelfIntersections(circle), misc::qxException);
}

TYPED_TEST(Outlines, Distances) {
    using T = TypeParam;
    const qx2dArc<T> arc({0, 0}, 5, 0, 180);
    EXPECT_NEAR(SquaredDistanceLineToArc(qx2dLine<T>({-9, 7}, {9, 7}), arc), 4, 1e-4);
    EXPECT_EQ(SquaredDistanceLineToArc(qx2dLine<T>({0, 0}, {0, 7}), arc), 0);
    const auto square = this->Square(0, 0, 10);
    // Distances go to the outline, not to the area it encloses: (5, 7) is 3 below the top side,
    // which gives 9 although the line lies inside.
    EXPECT_EQ(SquaredDistanceLineToPolyline(qx2dLine<T>({5, 5}, {5, 7}), square), 9);
    EXPECT_EQ(SquaredDistanceLineToPolyline(qx2dLine<T>({5, -5}, {6, 15}), square), 0);
    EXPECT_NEAR(SquaredDistanceArcToPolyline(arc, this->Square(-1, 6, 2)), 1, 1e-4);
    qxTPoint2d<T> a, b;
    const qx2dPolyLine<T> tip({{5, 12}, {4, 20}});
    EXPECT_EQ(CalculateToGeometry(square, tip, a, b), 4);
    EXPECT_EQ(a, qxTPoint2d<T>(5, 10));
    EXPECT_EQ(b, qxTPoint2d<T>(5, 12));
    EXPECT_EQ(CalculateToGeometry(square, qx2dPolyLine<T>({{5, -1}, {5, 11}}), a, b), 0);
    EXPECT_THROW(CalculateToGeometry(square, qx2dPolyLine<T>(), a, b), misc::qxException);
    // These cross in plan but lie 3 apart in z, giving 9. AreWithinDistance takes the plain
    // distance, not its square, and includes the limit itself.
    const qx3dPolyLine<T> below({{0, 0, 0}, {10, 0, 0}}), above({{5, -5, 3}, {5, 5, 3}});
    EXPECT_EQ(SquaredDistancePolylineToPolyline3d(below, above), 9);
    EXPECT_TRUE(AreWithinDistance(below, above, T(3)));
    EXPECT_FALSE(AreWithinDistance(below, above, T(2.9)));
    EXPECT_EQ(SquaredDistanceLineTo3dPolyline(qx3dLine<T>({5, 1, 1}, {5, 1, 9}), above), 0);
}

// However the coordinates are rounded, the nearest point has a parameter.
TYPED_TEST(Outlines, NearestPoints) {
    using T = TypeParam;
    std::uniform_real_distribution<T> place(-50, 50);
    const auto randomPoint = [&] { return qxTPoint2d<T>(place(this->random), place(this->random)); };
    for (int i = 0; i < 5000; ++i) {
        std::vector<qxTPoint2d<T>> points;
        for (int k = this->Random(2, 7); k > 0; --k) points.push_back(randomPoint());
        const qx2dPolyLine<T> polyLine(points);
        const qxTPoint2d<T> p = randomPoint();
        const auto check = [&p](const auto& element) {
            T parameter;
            qxTPoint2d<T> closest;
            // The distance has to match the closest point, and the parameter, turned back into a
            // point, has to land there again.
            const T distance2 = qxMinSquaredDistance::CalculateToGeometry(p, element, parameter, closest);
            EXPECT_NEAR(std::sqrt(distance2), (closest - p).Length(), 1e-4);
            EXPECT_LT((qxGeometryEvaluator::GetPointFromParameter(element, parameter) - closest).Length(),
                      1e-3);
        };
        ASSERT_NO_THROW(check(polyLine)) << i;
        ASSERT_NO_THROW(check(qx2dContour<T>(polyLine))) << i;
    }
    const std::vector squares{this->Square(0, 0, 1), this->Square(5, 0, 4)};
    std::uint64_t index;
    typename std::vector<qxTPoint2d<T>>::const_iterator segment;
    T parameter;
    // The nearest place to (11, 1) is (9, 1) on the second square. The segment is given by its
    // start (9, 0), and the parameter is the share of that side, 1 / 4, not a place on the whole
    // polyline.
    EXPECT_EQ(qxMinSquaredDistance::CalculateToGeometry<qx2dPolyLine<T>>({11, 1}, squares, index, segment,
                                                                         parameter),
              4);
    EXPECT_EQ(index, 1u);
    EXPECT_EQ(*segment, qxTPoint2d<T>(9, 0));
    EXPECT_EQ(parameter, T(0.25));
}

TYPED_TEST(Outlines, Overlaps) {
    using T = TypeParam;
    using Box = qx2dBoundingBox<T>;
    const Box unit({0, 0}, {1, 1});
    EXPECT_EQ(ClassifyBoxesOverlap(unit, Box({1, 1}, {2, 2})), qxBoxesShareCorner);
    EXPECT_EQ(ClassifyBoxesOverlap(unit, Box({1, 0}, {2, 1})), qxBoxesShareEdge);
    EXPECT_EQ(ClassifyBoxesOverlap(unit, unit), qxBoxesShareArea);
    EXPECT_EQ(ClassifyBoxesOverlap(unit, Box({1.5, 0}, {2, 1})), qxBoxesDisjoint);
    EXPECT_TRUE(IsOverlapping(unit, qx2dLine<T>({-1, 0.5}, {2, 0.5})));
    // Both ends are outside, but the line enters the left side at y = 0.85. The next one passes x
    // = 0 at about y = 1.57 and misses, although its bounding box overlaps the unit box.
    EXPECT_TRUE(IsOverlapping(unit, qx2dLine<T>({-0.5, 0.2}, {0.5, 1.5})));
    EXPECT_FALSE(IsOverlapping(unit, qx2dLine<T>({-1, 0.5}, {0.4, 2})));
    EXPECT_FALSE(IsOverlapping(unit, qx2dLine<T>({-1, 2}, {2, 2})));
    const auto inner = this->Square(2, 2, 1), outer = this->Square(0, 0, 9), far = this->Square(20, 0, 1);
    EXPECT_TRUE(IsOverlapping(outer, inner));
    EXPECT_TRUE(IsOverlapping(unit, outer));
    EXPECT_FALSE(IsOverlapping(Box(), outer));
    EXPECT_FALSE(IsOverlapping(inner, far));
    EXPECT_TRUE(IsOverlapping(std::vector{far, inner}, std::vector{outer}));
    EXPECT_FALSE(IsOverlapping(std::vector{inner}, std::vector{outer, this->Square(1, 1, 5)})); // in a hole
    EXPECT_TRUE(IsPointInTriangle<T>({1, 1}, {0, 0}, {0, 3}, {3, 0}));
    EXPECT_FALSE(IsPointInTriangle<T>({2, 2}, {0, 0}, {0, 3}, {3, 0}));
    EXPECT_TRUE(IsPointNearTriangle<T>({2, 2}, 1, {0, 0}, {0, 3}, {3, 0}));
    // Direction does not matter: the common stretch runs from (1, 1) to (2, 2). A single shared
    // end, as in the next case, is no overlap.
    EXPECT_TRUE(AreSegmentsCollinearOverlapping(qx2dLine<T>({0, 0}, {2, 2}), qx2dLine<T>({5, 5}, {1, 1})));
    EXPECT_FALSE(AreSegmentsCollinearOverlapping(qx2dLine<T>({0, 0}, {2, 2}), qx2dLine<T>({5, 5}, {2, 2})));
}

TYPED_TEST(Outlines, PointsNearSegments) {
    using T = TypeParam;
    using PolyLine = qx2dPolyLine<T>;
    const PolyLine base({{0, 0}, {10, 0}}), above({{0, 2}, {10, 2}}), corner({{0, 0}, {4, 0}, {4, 3}});
    EXPECT_TRUE(IsPointWithinDistance(qxTPoint2d<T>(5, 2), base, T(2)));
    EXPECT_FALSE(IsPointWithinDistance(qxTPoint2d<T>(5, 2), base, T(1.999)));
    EXPECT_TRUE(AreEqualWithinDistance(corner, PolyLine({{4, 3}, {4, 0}, {0, 0}}), T(0.001)));
    // The points of the first polyline are measured against the second, not the reverse: (5, 3) is
    // 3 away from base, yet the answer is true.
    EXPECT_TRUE(ArePointsWithinDistance(base, PolyLine({{0, 0}, {5, 3}, {10, 0}}), T(0.1)));
    EXPECT_FALSE(DoTouchWithinDistance(base, above, T(1)));
    EXPECT_TRUE(DoTouchWithinDistance(base, above, T(2.5)));
    EXPECT_TRUE(DoTouchWithinDistance(base, PolyLine({{5, -9}, {5, 9}}), T(0.1)));

    // The nodes (2, 0) and (8, 0) lie on the line of length 10, hence 0.2 and 0.8. The tree must
    // return them in the same order as the direct search.
    const PolyLine zigzag({{0, 5}, {2, 0}, {4, 5}, {8, 0}, {9, 5}, {0, 5}});
    std::vector<T> inTree, inOrder;
    const qx2dLine<T> line(base.GetStartPoint(), base.GetEndPoint());
    CollectTouchingNodeParameters(line, zigzag, inOrder);
    CollectTouchingNodeParameters(line.GetStartPoint(), line.GetEndPoint(),
                                  qx2dPolyLineSegmentsTree<T>({zigzag}), inTree);
    EXPECT_EQ(inOrder, (std::vector<T>{T(0.2), T(0.8)}));
    EXPECT_EQ(inTree, inOrder);
}
