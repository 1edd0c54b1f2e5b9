/*
 * Compares the contact intervals of hollow tools, sliced tools and shifts without a turn with
 * independent answers. A hollow tool pairs an outer wall with an inner one, and an obstacle
 * reports the intervals in which it meets the material between them. Random moves and obstacles
 * are sampled at many moments, where FrameAt tells how deep a point lies; shifts are checked
 * against the general search instead. Counters at the end make sure that enough draws led to
 * contact.
 */
#include "collision/contact/HohlWerkzeug.h"

#include "collision/contact/Bewegung.h"
#include "collision/contact/Dreieck.h"
#include "collision/contact/Kante.h"
#include "collision/contact/Kugel.h"
#include "collision/contact/ProfErrors.h"
#include "collision/contact/Punkt.h"
#include "collision/contact/Translation.h"
#include "collision/contact/Zylinder.h"

#include <gtest/gtest.h>
#include <random>

using namespace prof;

namespace {

// The seed is fixed and each test that draws has its own instance, so tests don't disturb one
// another's numbers.
class Random {
public:
    double Number(double lo, double hi) { return std::uniform_real_distribution<>(lo, hi)(engine); }
    Vec3 Point(double size) { return {Number(-size, size), Number(-size, size), Number(-size, size)}; }
    Vec3 Direction() {
        Vec3 v = Point(1);
        norm3(v);
        return v;
    }

private:
    std::mt19937 engine{11};
};

// Samples of an obstacle, its border included.
std::vector<Vec3> SamplesOf(const Vec3& a, const Vec3& b, const Vec3& c) {
    // Yields 61 * 62 / 2 = 1891 points. With c equal to b the triangle collapses to the edge from
    // a to b, which is how edges are sampled.
    constexpr int n = 60;
    std::vector<Vec3> samples;
    for (int i = 0; i <= n; ++i)
        for (int j = 0; i + j <= n; ++j)
            samples.push_back(a + double(i) / n * (b - a) + double(j) / n * (c - a));
    return samples;
}

constexpr double Height = 4, Outer = 2, Inner = 1;

// How deep the deepest sample lies in the material of a pipe; negative outside.
double DepthInPipe(const std::vector<Vec3>& samples, const Motion& motion, double t) {
    Tippunkt frame;
    motion.FrameAt(t, frame);
    double depth = -1e9;
    for (const Vec3& sample : samples) {
        const Vec3 p = frame.ToLocalPoint(sample);
        const double r = len2(p);
        // The smallest of the four margins is positive just inside the material: height 2 at
        // radius 1.5 gives 0.5, while radius 0.5, in the hole, gives -0.5.
        depth = std::max(depth, std::min({p.z, Height - p.z, Outer - r, r - Inner}));
    }
    return depth;
}

} // namespace

TEST(HohlWerkzeug, FindsTheMaterialOfAPipe) {
    Zylinder_flach outer(Height, Outer, 0);
    Zylinder_hoch inner(Height, Inner, 0);
    const HohlWerkzeug pipe(outer, inner);
    EXPECT_EQ(pipe.OuterTopRadius(), Outer);
    Random random;
    int contacts = 0, twice = 0;
    for (int i = 0; i < 600 && !testing::Test::HasFailure(); ++i) {
        // Tilts the starting axis by at most about 11.5 degrees; the move ends upright.
        Vec3 tilted = Vec3{0, 0, 1} + 0.2 * random.Direction();
        norm3(tilted);
        const Bewegung motion(random.Point(4), tilted, random.Point(4), {0, 0, 1});
        const Vec3 a = random.Point(3), b = random.Point(3), c = random.Point(3);
        Punkt point(a);
        Kante edge(a, b);
        Dreieck triangle(a, b, c);
        const std::pair<Simplex*, std::vector<Vec3>> obstacles[] = {
            {&point, {a}}, {&edge, SamplesOf(a, b, b)}, {&triangle, SamplesOf(a, b, c)}};
        for (const auto& [obstacle, samples] : obstacles) {
            double in[8], out[8];
            const int n = obstacle->HollowIntervals(pipe.Outer(), pipe.Inner(), motion, 8, in, out, 0, 1);
            contacts += n > 0;
            twice += n > 1;
            for (int k = 0; k <= 50; ++k) {
                const double t = k / 50., depth = DepthInPipe(samples, motion, t);
                bool isReported = false, isNear = false;
                for (int j = 0; j < n; ++j) {
                    isReported |= in[j] <= t && t <= out[j];
                    isNear |= std::abs(in[j] - t) < 0.02 || std::abs(out[j] - t) < 0.02;
                }
                if (depth > 0.02) {
                    EXPECT_TRUE(isReported) << i << ' ' << samples.size() << ' ' << t << ' ' << depth;
                }
                // The obstacle may reach in between its samples, so this margin is wider than the
                // one above. Corners lie at most 6 * sqrt(3) = 10.4 apart, which puts neighbouring
                // samples up to 0.17 apart, and a depth below -0.2 rules out contact. Moments
                // close to a reported end are left out.
                if (depth < -0.2 && !isNear) {
                    EXPECT_FALSE(isReported) << i << ' ' << samples.size() << ' ' << t << ' ' << depth;
                }
            }
        }
    }
    EXPECT_GT(contacts, 300);
    // Without draws that meet the material twice, intervals wrongly joined across the hole could
    // go unnoticed.
    EXPECT_GT(twice, 10);
}

// The point passes the wall on one side, the hole, and at the end the wall on the other side.
TEST(HohlWerkzeug, FindsTheFirstOfTwoContacts) {
    Zylinder_flach outer(1, 5, 0), inner(1, 3, 0);
    const HohlWerkzeug ring(outer, inner);
    const Bewegung motion({0, 0, 0}, {0, 0, 1}, {-8, 0, 2}, {0.6, 0, 0.8});
    Punkt point({-7, 0, 2});
    double in[8], out[8];
    const int n = point.HollowIntervals(ring.Outer(), ring.Inner(), motion, 8, in, out, 0, 1);
    Tippunkt frame;
    motion.FrameAt(0.33, frame);
    const Vec3 p = frame.ToLocalPoint(point.p);
    // At 0.33 the point is about 0.4 high and 4.5 from the axis, well within the wall between
    // radii 3 and 5; this confirms it before the intervals are judged.
    ASSERT_GT(std::min({p.z, 1 - p.z, 5 - len2(p), len2(p) - 3}), 0.3);
    bool isReported = false;
    for (int i = 0; i < n; ++i) isReported |= in[i] <= 0.33 && 0.33 <= out[i];
    EXPECT_TRUE(isReported);
}

TEST(HohlWerkzeug, RefusesWallsThatDoNotFit) {
    Zylinder_flach wide(4, 2, 0), shifted(4, 2, 1e-12);
    Zylinder_hoch narrow(4, 1, 0);
    Kugel ball(1, 0);
    EXPECT_THROW(HohlWerkzeug(wide, shifted), HohlWerkzeugFehler);
    EXPECT_THROW(HohlWerkzeug(narrow, wide), HohlWerkzeugFehler);
    EXPECT_THROW(HohlWerkzeug(ball, narrow), NichtAlsHohlWerkzeugTeilMoeglichFehler);
    // The cap starts at the ball's pole, where there is no width for a bottom disc, and ends at
    // the equator with radius 1.
    const Werkzeugscheibe cap(ball, 0, 1), middle(ball, 0.5, 1.5);
    EXPECT_FALSE(cap.bottomDisk);
    EXPECT_EQ(cap.radius1, 1);
    EXPECT_THROW(HohlWerkzeug(cap, middle), HohlWerkzeugTeilFehler);
    // Walls that coincide are accepted, though they leave no material between them.
    EXPECT_EQ(HohlWerkzeug(middle, middle).BottomHeight(), 0.5);
    EXPECT_THROW(Werkzeugscheibe(ball, 2, 2), WerkzeugFehler);
}

// Points against the slice of a ball, where the answer is known for every moment.
TEST(Slice, TouchesBetweenItsCuts) {
    Kugel ball(2, 0);
    const Werkzeugscheibe slice(ball, 1, 3.5);
    Random random;
    int hits = 0;
    for (int i = 0; i < 2000 && !testing::Test::HasFailure(); ++i) {
        const Bewegung motion(random.Point(3), {0, 0, 1}, random.Point(3), {0, 0, 1});
        const Vec3 p = random.Point(3);
        Punkt point(p);
        double iv[2] = {0, 0};
        int found;
        // The search may give up and ask for a shorter interval; such draws are skipped.
        try {
            found = SliceContactInterval(motion, slice, point, iv, 0, 1);
        } catch (const DecreaseIntervalMayHelpFehler&) {
            continue;
        }
        hits += found != 0;
        for (int k = 0; k <= 40; ++k) {
            const double t = k / 40.;
            Tippunkt frame;
            motion.FrameAt(t, frame);
            const Vec3 q = frame.ToLocalPoint(p);
            // Inside means within the ball centred at height 2 and between the cuts: a point on
            // the axis at height 3 gives min(1, 2, 0.5) = 0.5.
            const double depth = std::min({2 - len3(q - Vec3{0, 0, 2}), q.z - 1, 3.5 - q.z});
            const double distance = SliceDistanceAt(motion, t, slice, point);
            if (std::abs(depth) > 1e-6) {
                EXPECT_EQ(distance<0, depth> 0) << i << ' ' << t;
                // A convex slice that shifts without turning meets a point in one stretch of time,
                // so a single interval describes the contact fully.
                EXPECT_EQ(found && iv[0] <= t && t <= iv[1], depth > 0) << i << ' ' << t << ' ' << depth;
            }
        }
    }
    EXPECT_GT(hits, 100);
}

// The closed form and the search are independent of each other.
TEST(Translation, AgreesWithTheGeneralMotion) {
    Zylinder_flach flat(2, 2, 0);
    Zylinder_hoch tall(5, 1, -1);
    Kugel ball(1.5, 0);
    Random random;
    int hits = 0;
    for (Werkzeug* profile : std::initializer_list<Werkzeug*>{&flat, &tall, &ball})
        for (int i = 0; i < 1500 && !testing::Test::HasFailure(); ++i) {
            const Vec3 axis = random.Direction(), start = random.Point(4), end = random.Point(4);
            const Translation translation(start, axis, end);
            const Bewegung general(start, axis, end, axis);
            // Alternates between large triangles and small ones.
            const double size = i % 2 ? 5 : 0.8;
            Dreieck triangle(random.Point(size), random.Point(size), random.Point(size));
            double closed[2], searched[2];
            const int found = translation.ContactInterval(*profile, triangle, closed, 0, 1);
            const int expected = general.ContactInterval(*profile, triangle, searched, 0, 1);
            EXPECT_EQ(found != 0, expected != 0) << i;
            if (!found || !expected) continue;
            ++hits;
            EXPECT_NEAR(closed[0], searched[0], 1e-6) << i;
            EXPECT_NEAR(closed[1], searched[1], 1e-6) << i;
        }
    EXPECT_GT(hits, 1000);
    EXPECT_THROW(Translation({0, 0, 0}, {0, 0, 1}, {5e-8, 0, 0}), TranslationsFehler);
    // The tip falls by 10, so the point's height is -4 + 10t: it enters at 0 when t = 0.4 and
    // leaves at 2 when t = 0.6.
    const SlabPieces pieces =
        Translation({0, 0, 0}, {0, 0, 1}, {0, 0, -10}).HeightSlabIntervals({0, 0, -4}, 0, 1, 0, 2);
    ASSERT_EQ(pieces.n, 1);
    EXPECT_NEAR(pieces.p[0].tIn, 0.4, 1e-12);
    EXPECT_NEAR(pieces.p[0].tOut, 0.6, 1e-12);
}
