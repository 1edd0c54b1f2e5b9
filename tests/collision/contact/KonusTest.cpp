/*
 * Tests truncated cones, which four classes share out by whether they widen or narrow upwards and
 * whether they are steep or flat. The parameterised fixture picks the fitting class, draws the
 * same cone as an outline and hands them to shared checks. The other tests use measures whose
 * answers follow by hand or by scaling, and probe places where rounding matters: the rims, the
 * limit between steep and flat, and the tolerance around the surface.
 */
#include "collision/contact/Konus.h"

#include "collision/contact/Dreieck.h"
#include "collision/contact/ProfErrors.h"
#include "collision/contact/Punkt.h"
#include "tests/collision/contact/ProfileChecks.h"

#include <gtest/gtest.h>
#include <memory>
#include <random>

using namespace prof;

namespace {

struct Measures {
    double h, r1, r2, z0;
};
void PrintTo(const Measures& m, std::ostream* out) {
    *out << "h " << m.h << " r1 " << m.r1 << " r2 " << m.r2 << " z0 " << m.z0;
}

std::unique_ptr<Konus> MakeCone(const Measures& m) {
    // At h = 2 * sqrt(r1 * r2) a ball fits that touches both faces and the flank. Radii 1 and 4
    // have this limit at h = 4, and the limit itself belongs to the flat classes.
    const bool steep = m.h > 2 * std::sqrt(m.r1 * m.r2);
    // Equal radii would end in a rechts class, which refuses them, so the two must differ.
    if (m.r1 < m.r2) {
        if (steep) return std::make_unique<Konus_links_hoch>(m.h, m.r1, m.r2, m.z0);
        return std::make_unique<Konus_links_flach>(m.h, m.r1, m.r2, m.z0);
    }
    if (steep) return std::make_unique<Konus_rechts_hoch>(m.h, m.r1, m.r2, m.z0);
    return std::make_unique<Konus_rechts_flach>(m.h, m.r1, m.r2, m.z0);
}

class Cones : public testing::TestWithParam<Measures> {
protected:
    const Measures& m = GetParam();
    std::unique_ptr<Konus> cone = MakeCone(m);
    Outline outline = Outline(m.z0).LineTo(m.z0, m.r1).LineTo(m.z0 + m.h, m.r2).LineTo(m.z0 + m.h, 0);
};

TEST_P(Cones, MeasureDistances) {
    ExpectDistances(*cone, outline);
}
TEST_P(Cones, MeasureTriangles) {
    ExpectTriangleDistances(*cone, outline);
}
TEST_P(Cones, AreTouchedAtTheirRims) {
    ExpectTrianglesAtRim(*cone, outline, m.z0, m.r1);
    ExpectTrianglesAtRim(*cone, outline, m.z0 + m.h, m.r2);
}
TEST_P(Cones, FindTranslations) {
    ExpectTranslations(*cone, outline);
}
TEST_P(Cones, MeetWhatTheyMoveInto) {
    ExpectMoves(*cone);
}

// Steep and flat, growing and shrinking, one just at the limit, nearly a disc and nearly a cylinder.
INSTANTIATE_TEST_SUITE_P(Konus, Cones,
                         testing::Values(Measures{4, 1, 2, 0}, Measures{4, 2, 1, 0},
                                         Measures{3, 0.1, 1, -2.5}, Measures{2, 1, 2, 0},
                                         Measures{0.5, 2, 1, -1}, Measures{4.5, 1.5, 3, -3},
                                         Measures{4, 1, 4, -2}, Measures{4, 4, 1, -2},
                                         Measures{0.01, 0.1, 4, 0}, Measures{3, 1, 1.00001, -1}));

TEST(Konus, TakesOnlyTheMeasuresOfItsClass) {
    const auto takes = [](const char* cone, const Measures& m) {
        // A string, because == on two const char pointers compares addresses. A name that matches
        // none of the four would count as taken.
        const std::string name = cone;
        try {
            if (name == "links hoch") Konus_links_hoch(m.h, m.r1, m.r2, m.z0);
            if (name == "links flach") Konus_links_flach(m.h, m.r1, m.r2, m.z0);
            if (name == "rechts hoch") Konus_rechts_hoch(m.h, m.r1, m.r2, m.z0);
            if (name == "rechts flach") Konus_rechts_flach(m.h, m.r1, m.r2, m.z0);
            return true;
        } catch (const WerkzeugFehler&) {
            return false;
        }
    };
    const struct {
        Measures measures;
        const char* cone; // the only class that takes them, if any
    } cases[] = {
        {{4.01, 1, 4, 0}, "links hoch"},
        {{4, 1, 4, 0}, "links flach"},
        {{4.01, 4, 1, 0}, "rechts hoch"},
        {{4, 4, 1, 0}, "rechts flach"},
        {{4, 2, 2, 0}, ""},
        {{4, 5e-10, 1, 0}, ""},
        {{4, 1, 5e-10, 0}, ""},
        {{5e-10, 1, 2, 0}, ""},
        {{std::nan(""), 1, 2, 0}, ""},
        {{4, std::nan(""), 2, 0}, ""},
    };
    for (const auto& c : cases)
        for (const char* cone : {"links hoch", "links flach", "rechts hoch", "rechts flach"})
            EXPECT_EQ(takes(cone, c.measures), std::string(cone) == c.cone)
                << cone << ' ' << testing::PrintToString(c.measures);
}

TEST(Konus, MeasuresLargeOnesAsWell) {
    const Tippunkt frame({}, {0, 0, 1});
    std::mt19937 engine{2};
    std::uniform_real_distribution<> number(-6, 6);
    const auto point = [&] { return Vec3{number(engine), number(engine), number(engine) / 2 + 1}; };
    for (const Measures& m : {Measures{4, 1, 2, 0}, Measures{2, 1, 2, 0}, Measures{0.5, 2, 1, 0}}) {
        const auto small = MakeCone(m), large = MakeCone({500 * m.h, 500 * m.r1, 500 * m.r2, 0});
        for (int i = 0; i < 20000; ++i) {
            const Vec3 a = point(), b = point(), c = point();
            Dreieck triangle(a, b, c), scaled(500 * a, 500 * b, 500 * c);
            Vec3 normal;
            const double distance = triangle.Distance(frame, *small, normal);
            // Scaling the lengths by 500 scales the distance alike, whereas a fixed tolerance
            // inside the computation wouldn't scale. The 0.05 allowed here is 1e-4 in the small
            // cone's units.
            ASSERT_NEAR(scaled.Distance(frame, *large, normal), 500 * distance, 0.05) << i;
        }
    }
}

// Points beside a rim at nearly the height of its face are nearest to the rim, and so the normal leads there.
TEST(Konus, MeasuresFromTheRimWhatIsBesideIt) {
    const Konus_links_hoch cone(4, 1, 2, 0);
    for (const double above : {-5e-10, 0.0, 5e-10})
        for (const double beside : {2e-9, 1e-6, 1.0}) {
            Vec3 n;
            int none = 0;
            double distance = 0;
            cone.PointDistance({2 + beside, 0, 4 + above}, nullptr, none, nullptr, none, n, distance);
            EXPECT_NEAR(distance, std::hypot(beside, above), 1e-15);
            // The normal is the unit vector from the rim point (2, 0, 4): beside = 2e-9 and above
            // = 5e-10 give a length of 2.06e-9 and a z of 0.24, with x still at 0.97.
            EXPECT_NEAR(n.z, above / std::hypot(beside, above), 1e-6);
            EXPECT_GT(n.x, 0.9);
        }
}

// A triangle that leads away from a rim, give or take the tolerance, isn't as deep as its plane.
TEST(Konus, IsTouchedAtARim) {
    const Konus_rechts_flach cone(0.2, 3, 0.1, -2);
    const Tippunkt frame({}, {0, 0, 1});
    std::mt19937 engine{1};
    std::uniform_real_distribution<> offset(-1e-9, 1e-9);
    for (int i = 0; i < 2000; ++i) {
        const Vec3 rim = i % 2 ? Vec3{3, 0, -2} : Vec3{0.1, 0, -1.8};
        const Vec3 away = i % 2 ? Vec3{2, 0, -1} : Vec3{0.1, 0, 2};
        const Vec3 p = rim + Vec3{offset(engine), offset(engine), offset(engine)};
        // One side runs through p along the rim's tangent and the third corner leads outward, so
        // the contact stays at the rim. The offsets move p by up to 1.7e-9, which the bound of
        // 3e-9 covers.
        Dreieck triangle(p - Vec3{0, 1, 0}, p + Vec3{0, 2, 0}, p + away);
        Vec3 normal;
        ASSERT_NEAR(triangle.Distance(frame, cone, normal), 0, 3e-9);
    }
}

// Whatever is within 1e-9 of the surface touches it.
TEST(Konus, TouchesWithinTheTolerance) {
    const Konus_links_flach cone(2, 1, 2, 0);
    // The flank gains 1 in radius over a height of 2, so a step along the radius counts 2 /
    // sqrt(5) = sqrt(0.8) of its length across it. Dividing by this places a point at the wanted
    // distance.
    const double flank = std::sqrt(0.8); // across the flank, per unit of radius
    // Half the tolerance must come out as 0 and twice the tolerance unchanged. The last point is
    // 5e-10 below mid height and still expected at a depth of 1, which the bound of 1e-14 tells
    // from 1 - 5e-10.
    const struct {
        Vec3 p;
        double distance;
    } cases[] = {{{1.5 + 5e-10 / flank, 0, 1}, 0},
                 {{1.5 + 2e-9 / flank, 0, 1}, 2e-9},
                 {{0.5, 0, 2 + 5e-10}, 0},
                 {{0.5, 0, 2 + 2e-9}, 2e-9},
                 {{0.5, 0, -5e-10}, 0},
                 {{0.2, 0, 1 - 5e-10}, -1}};
    for (const auto& c : cases) {
        Vec3 n;
        int none = 0;
        double distance = 0;
        EXPECT_TRUE(cone.PointDistance(c.p, nullptr, none, nullptr, none, n, distance));
        EXPECT_NEAR(distance, c.distance, 1e-14);
    }
}

TEST(Konus, HasARadiusBetweenItsFaces) {
    const Konus_rechts_flach cone(2, 2, 1, 0);
    EXPECT_EQ(cone.RadiusAt(0), 2);
    // A quarter of the way up, the radius has lost a quarter of the difference of 1. Both faces
    // belong to the cone, and 1e-12 beyond them the radius is 0.
    EXPECT_EQ(cone.RadiusAt(0.5), 1.75);
    EXPECT_EQ(cone.RadiusAt(2), 1);
    EXPECT_EQ(cone.RadiusAt(2 + 1e-12), 0);
    EXPECT_EQ(cone.RadiusAt(-1e-12), 0);
}

// The tolerance is a share of the way between the faces.
TEST(Konus, MeetsAPlaneThatTouchesIt) {
    const Konus_links_hoch cone(4, 1, 2, 0);
    Vec3 point;
    // 5e-10 over a height of 4 is a share of 1.25e-10 and passes; the point stays on the plane
    // instead of moving to the face.
    EXPECT_TRUE(cone.PlaneSectionPoint({0, 0, 1}, -4.0000000005, point));
    EXPECT_NEAR(point.z, 4.0000000005, 1e-12);
    EXPECT_FALSE(cone.PlaneSectionPoint({0, 0, 1}, -4.00001, point));
}

TEST(Konus, FindsTheExtremeFeatures) {
    const Konus_links_hoch cone(4, 1, 2, 0);
    Feature plus, minus;
    // Along the axis plus is the bottom and minus the top, whichever way the direction points.
    for (const double z : {1.0, -1.0}) {
        cone.ExtremeFeatures({0, 0, z}, 0, plus, minus);
        EXPECT_EQ(plus.kind, 2);
        EXPECT_EQ(plus.radius, 1);
        EXPECT_EQ(minus.kind, 2);
        EXPECT_EQ(minus.p1.z, 4);
    }
    // This direction is square to the flank, which rises 4 per unit of radius, so plus is the
    // whole line from radius 1 to 2, while on the opposite side a single point of the top rim
    // remains.
    const double length = std::sqrt(1 + 0.0625);
    cone.ExtremeFeatures({1 / length, 0, -0.25 / length}, 0, plus, minus);
    EXPECT_EQ(plus.kind, 1);
    EXPECT_EQ(plus.p1.x, 1);
    EXPECT_EQ(plus.p2.x, 2);
    EXPECT_EQ(minus.kind, 0);
    EXPECT_EQ(minus.p1.x, -2);
}

TEST(Konus, TellsOnWhichSideAVectorLeavesTheSurface) {
    const Konus_links_hoch cone(4, 1, 2, 0);
    // The cone widens by 0.25 per unit of height, so straight up from the flank leads inside. (1,
    // 0, 4) follows the flank and gives 0, and the slightly flatter (1, 0, 3.9) leaves it.
    const struct {
        Vec3 p, v;
        int side;
    } cases[] = {{{1.5, 0, 2}, {1, 0, 4}, 0}, {{1.5, 0, 2}, {1, 0, 3.9}, 1},  {{1.5, 0, 2}, {0, 0, 1}, -1},
                 {{0.5, 0, 0}, {1, 0, 0}, 0}, {{0.5, 0, 0}, {0, 0, -1}, 1},   {{0.5, 0, 4}, {0, 0, -1}, -1},
                 {{2, 0, 4}, {0, 0, 1}, 1},   {{2, 0, 4}, {-1, 0, -0.1}, -1}, {{2, 0, 4}, {-1, 0, 0}, 0},
                 {{1, 0, 0}, {0.1, 0, 1}, -1}};
    for (const auto& c : cases)
        EXPECT_EQ(cone.SurfaceSide(c.p, c.v, {0, 0, 0}, 1), c.side) << c.p.z << ' ' << c.v.x << ' ' << c.v.z;
}

TEST(Konus, FindsTheIntervalOfAPathAlongItsFlankOrAxis) {
    const Konus_links_hoch cone(4, 1, 2, 0);
    // The cone moves by t * d, so q - t * d must lie in it, and t isn't limited to 0 to 1. For q =
    // (5, 0, 3) and d = (1, 0, 0.5) the flank is met where 5 - t = 1.75 - t / 8, at t = 26 / 7,
    // and the bottom face passes at t = 6.
    const struct {
        Vec3 q, d;
        int found;
        double in, out;
    } cases[] = {{{0, 0, 10}, {0, 0, 1}, 2, 6, 10},        {{2, 0, 4}, {0.25, 0, 1}, 2, 0, 4},
                 {{2.001, 0, 4}, {0.25, 0, 1}, 0, 0, 0},   {{5, 0, 2}, {1, 0, 0}, 2, 3.5, 6.5},
                 {{5, 0, 3}, {1, 0, 0.5}, 2, 26.0 / 7, 6}, {{5, 0, 6}, {1, 0, 0}, 0, 0, 0},
                 {{1.5, 5, 2}, {0, 1, 0}, 2, 5, 5},        {{0, 0, 2}, {0, 0, 1e-5}, 2, -2e5, 2e5}};
    for (const auto& c : cases) {
        double iv[2] = {0, 0};
        EXPECT_EQ(cone.PointTranslationInterval(Punkt(c.q), c.d, iv), c.found);
        EXPECT_NEAR(iv[0], c.in, 1e-9);
        EXPECT_NEAR(iv[1], c.out, 1e-9);
    }
}

} // namespace
