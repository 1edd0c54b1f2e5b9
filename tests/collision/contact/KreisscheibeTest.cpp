/*
 * Holds a disc of radius 2 that lies 1 above its tip against answers found by other means: an
 * outline, a quadratic, a second motion type and fixed numbers. The fixture rebuilds disc, frame
 * and engine for every test, so a reported index leads back to the same case. The random tests
 * drop cases where rounding decides the answer, and two of them count their hits so that they
 * cannot pass on misses alone.
 */
#include "collision/contact/Kreisscheibe.h"

#include "collision/contact/Bewegung.h"
#include "collision/contact/Dreieck.h"
#include "collision/contact/Kante.h"
#include "collision/contact/ProfErrors.h"
#include "collision/contact/Punkt.h"
#include "collision/contact/Translation.h"
#include "tests/collision/contact/ProfileChecks.h"

#include <gtest/gtest.h>
#include <random>

using namespace prof;

namespace {

struct KreisscheibeTest : testing::Test {
    Kreisscheibe disc{2, 1};
    const Tippunkt frame{{}, {0, 0, 1}};
    std::mt19937 engine{3};

    // With round set, coordinates are multiples of a half, 1.3 becoming 1.5, so that exact
    // alignments come up which free numbers hardly ever give.
    Vec3 RandomPoint(double size, bool round) {
        std::uniform_real_distribution<> number(-size, size);
        const auto coordinate = [&] { return round ? std::round(2 * number(engine)) / 2 : number(engine); };
        return {coordinate(), coordinate(), coordinate()};
    }
};

TEST_F(KreisscheibeTest, MeasuresDistances) {
    const Outline outline = Outline(1).LineTo(1, 2);
    ExpectDistances(disc, outline);
    ExpectTriangleDistances(disc, outline);
}

// Where an edge pierces the disc's plane, the place moves on a straight line as the disc does.
TEST_F(KreisscheibeTest, FindsTheTranslationsThroughAnEdge) {
    int found = 0;
    for (int i = 0; i < 20000 && !HasFailure(); ++i) {
        const Vec3 a = RandomPoint(4, i % 2), e = RandomPoint(4, i % 2), d = RandomPoint(3, i % 2);
        // timeAt divides by d.z, and an edge along d would have a step of length zero, by which
        // pastAxis divides.
        if (len3(cross3(e, d)) < 1e-3 || std::abs(d.z) < 1e-3) continue;
        // After time t the disc has moved by t * d, so the edge's point a + s * e is in its plane
        // when a.z + s * e.z - t * d.z is 1.
        const auto timeAt = [&](double s) { return (a.z + s * e.z - 1) / d.z; };
        const Vec3 start = a - timeAt(0) * d, step = e - (e.z / d.z) * d;
        double s[2] = {0, 0};
        // Solves |start + s * step| = 2 for the places where the edge crosses the rim; from and to
        // then clip them to the edge.
        const int count = quadsolve(dot2(step, step), 2 * dot2(start, step), dot2(start, start) - 4, s);
        const double from = std::max(s[0], 0.0), to = std::min(s[1], 1.0);
        const bool meets = count == 2 && from < to;
        // Where the place only touches the disc, either answer is right.
        const double pastAxis = std::abs(start.x * step.y - start.y * step.x) / len2(step);
        if (std::abs(pastAxis - 2) < 1e-6 || (count == 2 && std::abs(from - to) < 1e-6)) continue;

        double iv[2];
        Kante edge(a, a + e);
        SCOPED_TRACE(testing::Message() << i << ": " << a.x << ' ' << a.y << ' ' << a.z << "  " << e.x << ' '
                                        << e.y << ' ' << e.z << "  " << d.x << ' ' << d.y << ' ' << d.z);
        ASSERT_EQ(edge.TranslationInterval(frame, disc, d, iv), meets ? 2 : 0);
        if (!meets) continue;
        ++found;
        // The times fall along the edge when e.z and d.z differ in sign, hence the sorting.
        EXPECT_NEAR(iv[0], std::min(timeAt(from), timeAt(to)), 1e-7);
        EXPECT_NEAR(iv[1], std::max(timeAt(from), timeAt(to)), 1e-7);
    }
    EXPECT_GT(found, 1000);
}

TEST_F(KreisscheibeTest, IsCarriedThroughAPoint) {
    int found = 0;
    for (int i = 0; i < 5000 && !HasFailure(); ++i) {
        const Vec3 start = RandomPoint(4, false), d = RandomPoint(6, false);
        Vec3 axis = RandomPoint(1, false);
        norm3(axis);
        Punkt point(RandomPoint(3, false));
        const Tippunkt placed(start, axis);
        double expected[2] = {-1, -1}, iv[2] = {-1, -1};
        // The direction has to be given in the disc's frame. The motion below covers only the
        // times 0 to 1, so earlier and later meetings count as misses.
        const bool meets = point.TranslationInterval(placed, disc, placed.ToLocalVector(d), expected) &&
                           expected[0] >= 0 && expected[0] <= 1;
        const Bewegung motion(start, axis, start + d, axis);
        ASSERT_EQ(motion.ContactIntervalUnsigned(disc, point, iv, 0, 1), meets ? 2 : 0);
        if (!meets) continue;
        ++found;
        // A disc without thickness passes the point in an instant, so both ends are the same time.
        EXPECT_NEAR(iv[0], expected[0], 1e-6);
        EXPECT_NEAR(iv[1], expected[0], 1e-6);
    }
    EXPECT_GT(found, 100);
}

TEST_F(KreisscheibeTest, MeetsPointsInItsPlaneOnly) {
    double iv[2];
    // The plane has a tolerance: 2e-9 above it is a miss, 5e-10 still a hit.
    EXPECT_EQ(disc.PointTranslationInterval(Punkt({4, 0, 1 + 2e-9}), {1, 0, 0}, iv), 0);
    ASSERT_EQ(disc.PointTranslationInterval(Punkt({4, 0, 1 + 5e-10}), {1, 0, 0}, iv), 2);
    // The rim reaches x = 4 after 4 - 2 and leaves it after 4 + 2.
    EXPECT_NEAR(iv[0], 2, 1e-12);
    EXPECT_NEAR(iv[1], 6, 1e-12);
    EXPECT_THROW(disc.PointTranslationInterval(Punkt({2, 0, 1}), {0, 0, 0}, iv), WerkzeugFehler);
}

TEST_F(KreisscheibeTest, IsCutByAPlane) {
    Vec3 point;
    EXPECT_TRUE(disc.PlaneSectionPoint({0, 0, 1}, -1, point)); // it lies in the plane
    EXPECT_EQ(point.z, 1);
    EXPECT_FALSE(disc.PlaneSectionPoint({0, 0, 1}, -1.1, point));
    // Along this normal the disc spans 0.8 * 1 - 0.6 * 2 = -0.4 to 0.8 * 1 + 0.6 * 2 = 2, so 1.9
    // cuts it and 2.1 does not.
    EXPECT_TRUE(disc.PlaneSectionPoint({0.6, 0, 0.8}, -1.9, point));
    EXPECT_NEAR(0.6 * point.x + 0.8 * point.z, 1.9, 1e-12);
    EXPECT_EQ(point.z, 1);
    EXPECT_FALSE(disc.PlaneSectionPoint({0.6, 0, 0.8}, -2.1, point));
}

TEST_F(KreisscheibeTest, HasNoSectionOfItsOwn) {
    EXPECT_THROW(disc.RadiusAt(1), WerkzeugFehler);
    Feature plus, minus;
    disc.ExtremeFeatures({0, 0, 1}, 0, plus, minus);
    for (const Feature& rim : {plus, minus}) {
        EXPECT_EQ(rim.kind, 2);
        EXPECT_EQ(rim.radius, 2);
        EXPECT_EQ(rim.p1.z, 1);
    }
}

TEST_F(KreisscheibeTest, SlidesPastEdgesThatEndInItsPlane) {
    double iv[2];
    // Only the edge at z = -2 lies in the disc's plane. Its end (-4, 2.5) is nearest when the
    // slide stops, still 1.58 from the centre and so out of reach of the radius 1.5.
    Dreieck ahead({2.5, -2.5, 0}, {-4, 2.5, -2}, {-3, 4.5, -2});
    EXPECT_EQ(Translation({-1, -3.5, -2}, {0, 0, 1}, {-3.5, 1, -2})
                  .ContactInterval(Kreisscheibe(1.5, 0), ahead, iv, 0, 1),
              0);
    for (int i = 0; i < 20000; ++i) {
        Vec3 start = RandomPoint(4, true), end = RandomPoint(4, true), a = RandomPoint(4, true);
        start.z = end.z = a.z; // the disc is 1 above its tip
        // Puts the corner a exactly into the plane in which the disc slides.
        a.z += 1;
        const Vec3 b = RandomPoint(4, true), c = RandomPoint(4, true);
        if (len3(end - start) < 0.1 || len3(cross3(b - a, c - a)) < 0.1) continue;
        Dreieck triangle(a, b, c);
        const Translation slide(start, {0, 0, 1}, end);
        const Bewegung same(start, {0, 0, 1}, end, {0, 0, 1});
        double expected[2];
        // Looks at the times only after a hit, as they are unset otherwise. Shorter contacts may
        // be found by one motion and missed by the other.
        const auto lasts = [](int found, const double* t) { return found > 0 && t[1] - t[0] > 1e-3; };
        int found = 0;
        ASSERT_NO_THROW(found = slide.ContactInterval(disc, triangle, iv, 0, 1)) << i;
        const int expectedFound = same.ContactInterval(disc, triangle, expected, 0, 1);
        if (lasts(found, iv) || lasts(expectedFound, expected)) {
            ASSERT_EQ(found > 0, expectedFound > 0) << i;
            EXPECT_NEAR(iv[0], expected[0], 1e-4) << i; // grazing takes longer or not
            EXPECT_NEAR(iv[1], expected[1], 1e-4) << i;
        }
    }
}

} // namespace
