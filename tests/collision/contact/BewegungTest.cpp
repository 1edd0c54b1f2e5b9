/*
 * Checks a motion that carries a tip along a line while its axis turns: the frame at a moment, the
 * height of a point over time, the stretches spent in a slab of heights, and the contact search
 * with signed and unsigned distances. Reference answers come from dense sampling through FrameAt
 * or from moves simple enough to solve by hand. Two obstacles with their own Distance let the
 * tests count the search's queries and feed it a distance without a sign.
 */
#include "collision/contact/Bewegung.h"

#include "collision/contact/Dreieck.h"
#include "collision/contact/Kugel.h"
#include "collision/contact/ProfErrors.h"
#include "collision/contact/Punkt.h"
#include "collision/contact/Zylinder.h"
#include "tests/collision/contact/ProfileChecks.h"

#include <gtest/gtest.h>
#include <limits>
#include <random>

using namespace prof;

namespace {

// Counts how often the search asks for a distance.
struct CountedTriangle : Dreieck {
    using Dreieck::Dreieck;
    int count = 0;
    double Distance(const Tippunkt& frame, const Werkzeug& profile, Vec3& normal) override {
        ++count;
        return Dreieck::Distance(frame, profile, normal);
    }
};

Vec3 Unit(Vec3 v) {
    norm3(v);
    return v;
}

TEST(BewegungTest, FramesFollowTipAndAxis) {
    const Vec3 start{1, 2, 3}, end{4, -1, 0}, startAxis = Unit({1, 2, 2}), endAxis = Unit({-2, 1, 2});
    const Bewegung motion(start, startAxis, end, endAxis);
    for (const double t : {0.0, 0.5, 1.0}) {
        Tippunkt frame;
        motion.FrameAt(t, frame);
        // At 0, 0.5 and 1 a normalised blend of the axes equals a steady turn, so these moments
        // suit either way of turning.
        const Vec3 axis = Unit(startAxis * (1 - t) + endAxis * t); // exact in the middle too
        const Vec3 tip = start + t * (end - start), above = frame.ToLocalPoint(tip + 2 * axis);
        EXPECT_NEAR(len3(above - Vec3{0, 0, 2}), 0, 1e-12);
        EXPECT_NEAR(len3(frame.ToWorldPoint({0, 0, 2}) - tip - 2 * axis), 0, 1e-12);
    }
    // Upside down, and without a turn.
    Tippunkt frame;
    Bewegung({1, 0, 0}, {0, 0, -1}, {2, 0, 0}, {0, 0, -1}).FrameAt(0.7, frame);
    EXPECT_NEAR(frame.ToLocalPoint({1, 0, -1}).z, 1, 1e-15);
}

TEST(BewegungTest, HeightsRunBetweenTheirExtremes) {
    std::mt19937 engine(3);
    std::uniform_real_distribution<> number(-5, 5);
    const auto vector = [&] { return Vec3{number(engine), number(engine), number(engine)}; };
    for (int i = 0; i < 3000; ++i) {
        // Every fifth move keeps the tip in place and every seventh keeps the axis, so pure turns,
        // pure shifts and, at multiples of 35, standing still are covered too.
        const Vec3 from = vector(), to = i % 5 == 0 ? from : vector(), p = vector(), axis = Unit(vector());
        const Vec3 endAxis = i % 7 == 0 ? axis : Unit(vector());
        const Bewegung motion(from, axis, to, endAxis);
        const auto height = [&](double t) {
            Tippunkt frame;
            motion.FrameAt(t, frame);
            return frame.ToLocalPoint(p).z;
        };
        const HeightTrack track = motion.HeightSamples(p, 0, 1);
        const double zlo = -1.5, zhi = 2;
        const SlabPieces slab = motion.HeightSlabIntervals(p, 0, 1, zlo, zhi);
        constexpr int kSteps = 200;
        // Advances along with t and can reach track.n - 1; entry track.n is read then, so n counts
        // the pieces between samples.
        int k = 0;
        for (int step = 0; step <= kSteps; ++step) {
            const double t = double(step) / kSteps, z = height(t);
            while (k + 1 < track.n && track.t[k + 1] < t) ++k;
            ASSERT_LE(track.t[k], t);
            // The height may not leave the range spanned by the two samples around t, which fails
            // if an extreme between them is missed.
            ASSERT_LE(std::min(track.z[k], track.z[k + 1]), z + 1e-9) << i;
            ASSERT_GE(std::max(track.z[k], track.z[k + 1]), z - 1e-9) << i;
            if (std::abs(z - zlo) < 1e-6 || std::abs(z - zhi) < 1e-6) continue;
            bool inside = false;
            for (int j = 0; j < slab.n; ++j) inside |= slab.p[j].tIn <= t && t <= slab.p[j].tOut;
            ASSERT_EQ(inside, zlo < z && z < zhi) << i << " at " << t;
        }
    }
}

TEST(BewegungTest, LevelsOpenASlabOnlyWhenCrossed) {
    const Bewegung along({0, 0, 0}, {0, 0, 1}, {1, 0, 0}, {0, 0, 1}),
        down({0, 0, 0}, {0, 0, 1}, {0, 0, -2}, {0, 0, 1});
    EXPECT_EQ(along.HeightSlabIntervals({0, 0, 2}, 0, 1, 0, 2).n, 0);
    EXPECT_EQ(along.HeightSlabIntervals({0, 0, 1}, 0, 1, 0, 2).n, 1);
    // The tip sinks by 2, so the height grows as 1 + 2t and reaches 2 at t = 0.5; zOut must be the
    // level itself, not a rounded height.
    const SlabPieces leaves = down.HeightSlabIntervals({0, 0, 1}, 0, 1, 0, 2);
    ASSERT_EQ(leaves.n, 1);
    EXPECT_EQ(leaves.p[0].tIn, 0);
    EXPECT_NEAR(leaves.p[0].tOut, 0.5, 1e-9);
    EXPECT_EQ(leaves.p[0].zOut, 2);
}

TEST(BewegungTest, FindsContacts) {
    Kugel sphere(2, -1);
    ExpectMoves(sphere);
}

TEST(BewegungTest, NeedsFewDistances) {
    // A ball that skims a wall, with and without a turn about its centre.
    Kugel ball(5, 0);
    const Vec3 tilted = Unit({0.3, 0.2, 1});
    for (const double gap : {1e-2, 1e-4, 1e-6, 1e-8}) {
        for (const Vec3& endAxis : {Vec3{0, 0, 1}, tilted}) {
            const Vec3 centre{0, 0, 5}, end = centre + Vec3{30, 0, 0};
            CountedTriangle wall({-100, -100, -gap}, {200, -100, -gap}, {0, 200, -gap});
            // Ending the tip 5 below the centre along the end axis keeps the centre on its
            // straight line at height 5, so the gap stays the same even with a turn.
            const Bewegung motion({0, 0, 0}, {0, 0, 1}, end - 5 * endAxis, endAxis);
            double iv[2];
            EXPECT_EQ(motion.ContactInterval(ball, wall, iv, 0, 1), 0);
            // Steps no longer than the gap would take 3e9 queries over the 30 units at 1e-8, so
            // the search has to use more than the bare distance.
            EXPECT_LT(wall.count, 10) << gap;
        }
    }
}

// A wall without thickness: behind it the distance grows again.
struct Sheet : Punkt {
    using Punkt::Punkt;
    // Measures from the tip and ignores the profile, so contact means that the tip itself meets
    // the plane at p.x.
    double Distance(const Tippunkt& frame, const Werkzeug&, Vec3& normal) override {
        const double x = p.x - frame.origin.x;
        normal = {x > 0 ? 1.0 : -1.0, 0, 0};
        return std::abs(x);
    }
};

TEST(BewegungTest, FindsContactsWithoutASign) {
    const Kugel dot(1e-6, 0);
    const Bewegung motion({0, 0, 0}, {0, 0, 1}, {3, 1, 0}, {0, 0, 1});
    double iv[2];
    // The tip's x runs from 0 to 3, so it meets the sheet at t = x / 3 for a single moment and
    // both ends agree; 0 and 3 try the two ends of the move.
    for (const double x : {0.0, 1.0, 2.3, 3.0}) {
        Sheet sheet({x, 0, 0});
        ASSERT_EQ(motion.ContactIntervalUnsigned(dot, sheet, iv, 0, 1), 2);
        EXPECT_NEAR(iv[0], x / 3, 1e-8);
        EXPECT_NEAR(iv[1], x / 3, 1e-8);
    }
    Sheet beyond({3.1, 0, 0});
    EXPECT_EQ(motion.ContactIntervalUnsigned(dot, beyond, iv, 0, 1), 0);
}

TEST(BewegungTest, ContactsThatPauseLastUntilTheirEnd) {
    // The point leaves through the top, comes back through it and leaves through the side.
    const Zylinder_flach profile(8, 5, 0);
    const double tilt = 0.17453;
    const Bewegung motion({3, -2, 1}, {0, 0, 1}, {18, -5, 1},
                          {0.8 * std::sin(tilt), 0.6 * std::sin(tilt), std::cos(tilt)});
    const Vec3 point{5.3989, -0.6042, 8.9804};
    double last = 0;
    int changes = 0;
    // Starts as true because the point begins inside, so the three changes are out, in and out
    // again.
    bool wasInside = true;
    for (double t = 0; t <= 1; t += 1e-5) {
        Tippunkt frame;
        motion.FrameAt(t, frame);
        const Vec3 local = frame.ToLocalPoint(point);
        const bool isInside = len2(local) <= 5 && local.z >= 0 && local.z <= 8;
        if (isInside) last = t;
        changes += isInside != wasInside;
        wasInside = isInside;
    }
    ASSERT_EQ(changes, 3);
    Punkt obstacle(point);
    double iv[2];
    // One interval from the start to the last exit is wanted, with the pause included; the scan
    // above knows that exit to within its step of 1e-5.
    ASSERT_EQ(motion.ContactInterval(profile, obstacle, iv, 0, 1), 2);
    EXPECT_EQ(iv[0], 0);
    EXPECT_NEAR(iv[1], last, 1e-5);
}

TEST(BewegungTest, EndsOnUnusableMoves) {
    Kugel ball(1, 0);
    Dreieck triangle({5, 0, 0}, {5, 1, 0}, {5, 0, 1});
    double iv[2];
    const double nan = std::numeric_limits<double>::quiet_NaN();
    const Bewegung lost({0, 0, 0}, {0, 0, 1}, {nan, 0, 0}, {0, 0, 1}),
        still({0, 0, 0}, {0, 0, 1}, {0, 0, 0}, {0, 0, 1});
    EXPECT_THROW(lost.ContactInterval(ball, triangle, iv, 0, 1), BewegungsFehler);
    EXPECT_THROW(lost.ContactIntervalUnsigned(ball, triangle, iv, 0, 1), BewegungsFehler);
    EXPECT_EQ(still.ContactInterval(ball, triangle, iv, 0, 1), 0);
    // This is the centre of the ball, so contact lasts from 0 to 1 although nothing moves.
    Punkt inside({0, 0, 1});
    ASSERT_EQ(still.ContactInterval(ball, inside, iv, 0, 1), 2);
    EXPECT_EQ(iv[0], 0);
    EXPECT_EQ(iv[1], 1);
}

} // namespace
