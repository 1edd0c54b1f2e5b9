// All kinds of solids through the same moves, against a fine sequence of placements.
#include "collision/contact/Dreieck.h"
#include "collision/primitives/SolverShape.h"
#include "collision/primitives/collTri.h"
#include "tests/collision/primitives/SolidKinds.h"

#include <gtest/gtest.h>
#include <random>

using namespace cc;

namespace {

using Point = qxCollFrame::Point;

// HoldsDeeply probes a diamond with half diagonals of this length. The ball inside it has the
// radius 0.015 / sqrt(2), about 0.0106, just above the tolerance of 0.01.
constexpr double kDeep = 0.015; // holds a ball of the tolerance

// The solid turns about the frame's origin and bottomZ is its height over it, so the same turn
// moves a high solid much farther: at 150, a turn of 20 degrees swings the bottom along an arc of
// about 52.
struct Move {
    const char* name;
    double bottomZ;
    Point way;
    double turn; // degrees
} const kMoves[] = {{"Straight", 0, {20, 5, 2}, 0},        {"OnTheTip", 0, {15, -3, 0}, 10},
                    {"FarTurnOnTheTip", 0, {5, 0, 3}, 80}, {"HighAboveTheTip", 150, {10, 4, 1}, 20},
                    {"QuarterTurn", 40, {0, 0, 0}, 90},    {"FarTurnWithAWay", 60, {8, 0, 30}, 150}};

class Random {
public:
    double In(double from, double to) { return std::uniform_real_distribution<>(from, to)(mEngine); }
    Point Vector(double size) { return {In(-size, size), In(-size, size), In(-size, size)}; }

private:
    std::mt19937 mEngine{7};
};

qxCollFramePair ToPair(const Move& move) {
    const double angle = move.turn * qxTraits<double>::DegToRad;
    // The tilted axis keeps the length one, since 0.8 and 0.6 are the sides of a unit triangle: a
    // turn of 90 degrees ends at (0.8, 0.6, 0).
    const Point start{3, -2, 1}, tilted{std::sin(angle) * 0.8, std::sin(angle) * 0.6, std::cos(angle)};
    return {start, start + move.way, {0, 0, 1}, tilted, {1, 0, 0}, {0, 1, 0}};
}

// The height over the origin and the distance from the axis.
std::pair<double, double> LocalOf(const Point& point, const qxCollFrame& frame) {
    const Point toPoint = point - frame.origin;
    // Both values rely on an axis of length one. A point 4 up along the axis and 3 aside gives {4,
    // 3}.
    return {Dot(toPoint, frame.axis), Cross(toPoint, frame.axis).Length()};
}

// How far a triangle is from the solid at a placement; negative inside.
class Gauge {
public:
    explicit Gauge(const qxCollSolid& solid) : mShape(solid.MakeShape()), mShapeZ(solid.GetShapeZ()) {}

    double Measure(const collTri& triangle, const qxCollFrame& frame) const {
        // The shape counts its heights from its own zero, which lies mShapeZ along the axis from
        // the frame's origin.
        const prof::Vec3 point = ToVec3(frame.origin + mShapeZ * frame.axis), axis = ToVec3(frame.axis);
        // A move that starts and ends at the same place, so that the distance functions for moves
        // give the one at this placement when asked at 0.
        const prof::Bewegung still(point, axis, point, axis);
        prof::Dreieck simplex(ToVec3(triangle[0]), ToVec3(triangle[1]), ToVec3(triangle[2]));
        // A shape has either a slice or just its profile to measure by, and each needs its own
        // function.
        if (mShape.GetSlice()) return prof::SliceDistanceAt(still, 0, *mShape.GetSlice(), simplex);
        return prof::ProfileDistanceAt(still, 0, mShape.GetProfile(), simplex);
    }

private:
    SolverShape mShape;
    double mShapeZ;
};

class SolidMoves : public testing::TestWithParam<Move> {};

} // namespace

// Checks both directions with tiny triangles. A point that the kind's own outline holds deeply at
// some placement must be found, with an entry and exit that enclose those placements; and at the
// reported entry and exit the point must be near the solid, so that the range isn't too wide
// either.
TEST_P(SolidMoves, FindWhatAFineSequenceOfPlacementsFinds) {
    const Move& move = GetParam();
    const qxCollFramePair pair = ToPair(move);
    // Seeded anew in each test, then shared by all kinds in turn, so inserting a kind changes the
    // triangles of those after it.
    Random random;
    for (const SolidKind& kind : MakeSolidKinds()) {
        SCOPED_TRACE(kind.name);
        const auto solid = kind.make(move.bottomZ);
        solid->SetMovement(pair);
        int hits = 0;
        for (int i = 0; i < 200; ++i) {
            // Choosing the point around a random placement on the way, up to 0.5 past the ends and
            // 6 from the axis, gives a mix of hits and near misses even for long or winding moves.
            const qxCollFrame somewhere = pair.FrameAt(random.In(0, 1));
            const Point out = Cross(somewhere.axis, random.Vector(1)).GetNormalized();
            const Point point = somewhere.origin +
                                (move.bottomZ + random.In(-0.5, kind.height + 0.5)) * somewhere.axis +
                                random.In(0, 6) * out;
            // The other corners are at most 0.003 * sqrt(3), about 0.005, from the point, so the
            // point can stand for the whole triangle in the comparisons below.
            const Point corners[] = {point, point + random.Vector(0.003), point + random.Vector(0.003)};
            const qxCheckRes found = solid->TestTriangle({corners[0], corners[1], corners[2]});

            constexpr int count = 1000;
            // Both start outside 0 to 1; last stays negative if no placement holds the point
            // deeply.
            double first = 2, last = -1;
            for (int k = 0; k <= count; ++k) {
                const auto [z, r] = LocalOf(point, pair.FrameAt(double(k) / count));
                if (!kind.HoldsDeeply(z - move.bottomZ, r, kDeep)) continue;
                first = std::min(first, double(k) / count);
                last = double(k) / count;
            }
            if (last >= 0) {
                ++hits;
                ASSERT_TRUE(found.collides) << "missed at " << first;
                // Inequalities, because the contact may begin before the point is deep inside and
                // end after it has left that depth.
                EXPECT_LE(found.entry, first);
                EXPECT_GE(found.exit, last);
            }
            if (!found.collides) continue;
            for (const double t : {found.entry, found.exit}) {
                const auto [z, r] = LocalOf(point, pair.FrameAt(t));
                EXPECT_TRUE(kind.IsNear(z - move.bottomZ, r, 0.015)) << "at " << t << ": " << z << " " << r;
            }
        }
        // Makes sure that enough of the 200 triangles took part in the comparison for each kind.
        EXPECT_GT(hits, 40);
    }
}

// Repeats the comparison with triangles several units wide, which can meet the solid with an edge
// or their inner area. One point no longer stands for them, so Gauge measures the whole triangle.
// It needs a qxCollSolid.
TEST_P(SolidMoves, TouchLargeTrianglesToo) {
    const Move& move = GetParam();
    const qxCollFramePair pair = ToPair(move);
    Random random;
    for (const SolidKind& kind : MakeSolidKinds()) {
        SCOPED_TRACE(kind.name);
        const auto solid = kind.make(move.bottomZ);
        const auto* whole = dynamic_cast<const qxCollSolid*>(solid.get());
        if (!whole) continue; // hollow
        const Gauge gauge(*whole);
        int hits = 0, free = 0;
        for (int i = 0; i < 60; ++i) {
            const qxCollFrame somewhere = pair.FrameAt(random.In(0, 1));
            const Point middle =
                somewhere.origin + (move.bottomZ + kind.height / 2) * somewhere.axis + random.Vector(9);
            const Point corners[] = {middle + random.Vector(6), middle + random.Vector(6),
                                     middle + random.Vector(6)};
            const collTri triangle(corners[0], corners[1], corners[2]);
            // Set again for each triangle, because the placement checks at the end of this loop
            // replace the move with a position.
            solid->SetMovement(pair);
            const qxCheckRes found = solid->TestTriangle(triangle);
            for (int k = 0; k <= 100; ++k) {
                // Gauge is negative inside, so depth grows inwards. Shallower contacts than kDeep
                // prove nothing, as the solver may leave them out.
                const double t = k / 100.0, depth = -gauge.Measure(triangle, pair.FrameAt(t));
                if (depth < kDeep) continue;
                ASSERT_TRUE(found.collides) << "missed at " << t << ", " << depth << " deep";
                ASSERT_LE(found.entry, t);
                ASSERT_GE(found.exit, t);
            }
            ++(found.collides ? hits : free);
            if (!found.collides) continue;
            // At both ends of the reported range the triangle may be off the solid by kDeep at
            // most, which keeps the range from being too generous.
            for (const double t : {found.entry, found.exit})
                EXPECT_LE(gauge.Measure(triangle, pair.FrameAt(t)), kDeep) << "at " << t;

            // The checks at placements have forms of their own.
            for (const double t : {found.entry, (found.entry + found.exit) / 2, found.exit - 0.01}) {
                const qxCollFrame frame = pair.FrameAt(t);
                const double distance = gauge.Measure(triangle, frame);
                solid->SetPosition(frame);
                // So close to touching, rounding decides, and either answer is accepted.
                if (std::abs(distance) < 1e-6) continue;
                EXPECT_EQ(solid->TestTriangle(triangle).collides, distance < 0) << distance;
            }
        }
        EXPECT_GT(hits, 5);
        EXPECT_GT(free, 5);
    }
}

// The move's name becomes part of the test's name, so gtest needs it to be unique and made of
// letters and digits.
INSTANTIATE_TEST_SUITE_P(, SolidMoves, testing::ValuesIn(kMoves),
                         [](const auto& info) { return std::string(info.param.name); });
