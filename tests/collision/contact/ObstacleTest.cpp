/*
 * Tests the obstacles, points, edges and triangles, together with the tip frame that places a tool
 * among them. Distances are compared with nested searches over the same shapes, and the hollow
 * tool with the plain distance of its tip from a point. BallWall serves as the wall of a hollow
 * tool: being a ball about the tip, it looks the same however the axis turns, which makes the
 * right answers easy to state.
 */
#include "collision/contact/Bewegung.h"
#include "collision/contact/Dreieck.h"
#include "collision/contact/HohlWerkzeugTeil.h"
#include "collision/contact/Kante.h"
#include "collision/contact/Kugel.h"
#include "collision/contact/ProfErrors.h"
#include "collision/contact/Punkt.h"
#include "tests/collision/contact/Outline.h"

#include <gtest/gtest.h>
#include <random>

using namespace prof;

namespace {

// A ball about the tip, cut off at the same height above and below.
struct BallWall : HohlWerkzeugTeil {
    // The height must not exceed the radius, or BottomRadius takes the root of a negative number.
    // With both equal the end radii are 0 and nothing is cut off.
    double radius, height;
    Kugel ball;

    BallWall(double radius, double height) : radius(radius), height(height), ball(radius, -radius) {}
    double BottomHeight() const override { return -height; }
    double TopHeight() const override { return height; }
    double BottomRadius() const override { return std::sqrt(radius * radius - height * height); }
    double TopRadius() const override { return BottomRadius(); }
    // Measures to the whole ball; the cut shows only in the heights and end radii.
    double DistanceAt(double t, const Motion& motion, Simplex& obstacle) const override {
        Tippunkt frame;
        Vec3 normal;
        motion.FrameAt(t, frame);
        return obstacle.Distance(frame, ball, normal);
    }
    int ContactInterval(const Motion& motion, Simplex& obstacle, double iv[2], double t0,
                        double t1) const override {
        return motion.ContactInterval(ball, obstacle, iv, t0, t1);
    }
};

class Numbers {
public:
    double operator()() { return std::uniform_real_distribution<>(-4, 4)(engine); }
    // The braces fix the order in which the three numbers are drawn, which keeps the cases the
    // same everywhere.
    Vec3 Point() { return {(*this)(), (*this)(), (*this)()}; }

private:
    // Each Numbers object starts the same sequence anew, so tests do not disturb one another.
    std::mt19937 engine{11};
};

TEST(TippunktTest, MapsBothWays) {
    const Tippunkt down({1, 2, 3}, {0, 0, -1}), tilted({1, 2, 3}, {0.6, 0, 0.8});
    // The axis points down, so a point 2 below the tip is at height 2 in the frame.
    EXPECT_EQ(down.ToLocalPoint({1, 2, 1}).z, 2);
    EXPECT_NEAR(tilted.ToLocalVector({0.6, 0, 0.8}).z, 1, 1e-15);
    for (const Tippunkt& frame : {down, tilted})
        EXPECT_NEAR(len3(frame.ToWorldPoint(frame.ToLocalPoint({4, 5, 7})) - Vec3{4, 5, 7}), 0, 1e-14);
    // A frame made without tip and axis throws until one is assigned or filled in, as DistanceAt
    // does through FrameAt.
    const Tippunkt unbuilt;
    EXPECT_THROW(unbuilt.ToLocalPoint({}), TippunktFehler);
    EXPECT_THROW(unbuilt.ToWorldVector({}), TippunktFehler);
}

TEST(TippunktTest, StartsWhereTheLastSearchEnded) {
    const Kugel ball(1, 0);
    const Tippunkt frame({5, 5, 0}, {0, 0, 1});
    Dreieck triangle({0, 0, 0}, {4, 0, 0}, {4, 4, 0});
    Kante edge({0, 0, 0}, {4, 4, 0});
    Vec3 direction;
    // The ball's centre is (5, 5, 1) and the nearest corner (4, 4, 0), hence sqrt(3) less the
    // radius. That corner is the triangle's third and the edge's second, and its index is kept as
    // the start for the next search.
    EXPECT_NEAR(triangle.Distance(frame, ball, direction), std::sqrt(3) - 1, 1e-12);
    EXPECT_EQ(triangle.vertexStart, 2);
    EXPECT_NEAR(edge.Distance(frame, ball, direction), std::sqrt(3) - 1, 1e-12);
    EXPECT_EQ(edge.endpointHint, 1);
    // The direction leads from the ball towards the obstacle.
    EXPECT_NEAR(len3(direction - Vec3{-1, -1, -1} * (1 / std::sqrt(3))), 0, 1e-12);
}

TEST(ObstacleTest, RefusesDegenerateOnes) {
    EXPECT_THROW(Kante({0, 0, 0}, {0, 0, 5e-10}), SimplexFehler);
    // Corners on one line are a fault of the triangle; coinciding ones are refused as an edge
    // without length would be.
    EXPECT_THROW(Dreieck({0, 0, 0}, {1, 1, 1}, {2, 2, 2}), DreiecksFehler);
    EXPECT_THROW(Dreieck({0, 0, 0}, {0, 0, 0}, {2, 2, 2}), SimplexFehler);
}

TEST(ObstacleTest, MeasuresDistancesToPoints) {
    Numbers number;
    for (int i = 0; i < 500; ++i) {
        const Vec3 a = number.Point(), b = number.Point(), c = number.Point(), q = number.Point();
        const auto edge = [&](const Vec3& p, const Vec3& r) {
            return Outline::Minimum(0, 1, [&](double s) { return len3(p + s * (r - p) - q); });
        };
        EXPECT_NEAR(Kante(a, b).DistanceToPoint(q), edge(a, b), 1e-7);
        // For each s the inner search runs along the parallel to bc at that share of the way from
        // a, so the two together cover the triangle.
        const double nearest =
            Outline::Minimum(0, 1, [&](double s) { return edge(a + s * (b - a), a + s * (c - a)); });
        EXPECT_NEAR(Dreieck(a, b, c).DistanceToPoint(q), nearest, 1e-7);
        // Swapping two corners turns the normal round but must not change the distance.
        EXPECT_NEAR(Dreieck(a, c, b).DistanceToPoint(q), nearest, 1e-7);
    }
}

TEST(ObstacleTest, TellsTheSideOfAWall) {
    const BallWall wall(5, 3);
    const Bewegung still({0, 0, 0}, {0, 0, 1}, {0, 0, 0}, {0, 0, 1});
    struct Case {
        Vec3 a, b, c;
        int side;
    };
    // Side 1 is inside, -1 outside and 0 both. Only the part between the heights -3 and 3 counts:
    // the edge from (0, 0, 0) to (20, 1, 6) is already 10 out at height 3, so that triangle
    // crosses, while one reaching (0, 1, 9) is still within 1 there.
    const Case cases[] = {{{9, 0, 0}, {9, 1, 0}, {9, 0, 1}, -1},  {{0, 0, 0}, {1, 0, 0}, {0, 1, 1}, 1},
                          {{0, 0, 0}, {9, 0, 0}, {0, 1, 0}, 0},   {{0, 0, 0}, {1, 0, 0}, {0, 1, 9}, 1},
                          {{0, 0, 0}, {1, 0, 0}, {20, 1, 6}, 0},  {{0, 0, -9}, {1, 0, -9}, {0, 1, 9}, 1},
                          {{0, 0, -9}, {1, 0, 0}, {0, 1, 9}, 1},  {{9, 0, -9}, {1, 0, 0}, {9, 1, 9}, 0},
                          {{0, 0, -9}, {30, 0, -9}, {0, 1, 9}, 0}};
    for (const Case& c : cases)
        EXPECT_EQ(Dreieck(c.a, c.b, c.c).PartSide(wall, still, 0), c.side) << &c - cases;
    // Nothing of this triangle lies between the wall's ends, so it has no side.
    EXPECT_THROW(Dreieck({0, 0, 4}, {1, 0, 4}, {0, 1, 4}).PartSide(wall, still, 0), HohlWerkzeugTeilFehler);
    // A point exactly on the wall counts as inside.
    EXPECT_EQ(Punkt({5, 0, 0}).PartSide(wall, still, 0), 1);
    EXPECT_EQ(Punkt({5.1, 0, 0}).PartSide(wall, still, 0), -1);
}

TEST(ObstacleTest, PointCrossesAHollowTool) {
    const BallWall outer(3, 3), inner(2, 2);
    Numbers number;
    int twice = 0;
    for (int i = 0; i < 2000; ++i) {
        const Vec3 from = number.Point(), to = number.Point();
        Vec3 axis = number.Point();
        norm3(axis);
        // Only the tip matters to balls about it.
        const Bewegung motion(from, {0, 0, 1}, to, i % 2 ? axis : Vec3{0, 0, 1});
        double ein[3], aus[3];
        Punkt origin({0, 0, 0});
        // A straight path can enter the shell, pass the inner ball and cross the shell again, so
        // there are at most two intervals and room for three is enough.
        const int count = origin.HollowIntervals(outer, inner, motion, 3, ein, aus, 0, 1);
        ASSERT_GE(count, 0);
        for (double t = 0; t <= 1; t += 0.01) {
            const double r = len3(from + t * (to - from));
            // Within 1e-5 of either ball rounding decides.
            if (std::abs(r - 2) < 1e-5 || std::abs(r - 3) < 1e-5) continue;
            bool touches = false;
            for (int k = 0; k < count; ++k) touches |= ein[k] <= t && t <= aus[k];
            ASSERT_EQ(touches, 2 < r && r < 3) << i << " at " << t;
        }
        if (count != 2) continue;
        ++twice;
        // When the intervals do not fit into the room given, the call reports -1 instead of a
        // shortened list.
        EXPECT_EQ(origin.HollowIntervals(outer, inner, motion, 1, ein, aus, 0, 1), -1);
    }
    EXPECT_GT(twice, 20);
}

} // namespace
