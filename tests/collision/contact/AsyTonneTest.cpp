/*
 * Holds two barrel classes, one tall and one flat, against an outline drawn from the same measures
 * and against values worked out by hand. The parameterised fixture builds barrel and outline
 * together, and its tests hand them to shared checks of distances, triangles, rims, translations
 * and moves. The remaining tests construct barrels directly and look at the measures they accept,
 * their radii and bounds, the depth on the axis, surface sides and extreme features.
 */
#include "collision/contact/AsyTonne.h"

#include "collision/contact/ProfErrors.h"
#include "collision/contact/Punkt.h"
#include "tests/collision/contact/ProfileChecks.h"

#include <gtest/gtest.h>
#include <memory>

using namespace prof;

namespace {

struct Measures {
    double r0, r1, h, R, z0;
    bool tall = false;

    // The flag alone picks the class, so measures that contradict it reach the constructor and
    // make it throw.
    std::unique_ptr<AsyTonne> Make() const {
        if (tall) return std::make_unique<AsyTonne_hoch>(r0, r1, h, R, z0);
        return std::make_unique<AsyTonne_flach>(r0, r1, h, R, z0);
    }
};
void PrintTo(const Measures& m, std::ostream* out) {
    *out << "r0 " << m.r0 << " r1 " << m.r1 << " h " << m.h << " R " << m.R << " z0 " << m.z0;
}

class Barrels : public testing::TestWithParam<Measures> {
protected:
    // Must stay ahead of barrel and outline, which are initialised from it in order of
    // declaration.
    const Measures& m = GetParam();
    std::unique_ptr<AsyTonne> barrel = m.Make();
    Outline outline{m.z0};

    Barrels() {
        // From the middle of the chord to the centre of the arc.
        const double chord = std::hypot(m.h, m.r1 - m.r0), sine = chord / (2 * m.R);
        // The centre lies R * sqrt(1 - sine * sine) from the chord's middle, at right angles to
        // the chord. Dividing by chord lets back scale the vector (r1 - r0, -h), which is as long
        // as the chord. For r0 = r1 = 3, h = 2, R = 1.5 and z0 = 0, back is 0.559 and the centre
        // sits at height 1 and radius 1.882.
        const double back = m.R * std::sqrt(1 - sine * sine) / chord;
        outline.LineTo(m.z0, m.r0)
            .ArcTo(m.z0 + m.h, m.r1, m.z0 + m.h / 2 + back * (m.r1 - m.r0), (m.r0 + m.r1) / 2 - back * m.h)
            .LineTo(m.z0 + m.h, 0);
    }
};

TEST_P(Barrels, MeasureDistances) {
    ExpectDistances(*barrel, outline);
}
TEST_P(Barrels, MeasureTriangles) {
    ExpectTriangleDistances(*barrel, outline);
}
TEST_P(Barrels, AreTouchedAtTheirRims) {
    ExpectTrianglesAtRim(*barrel, outline, m.z0, m.r0);
    ExpectTrianglesAtRim(*barrel, outline, m.z0 + m.h, m.r1);
}
TEST_P(Barrels, FindTranslations) {
    ExpectTranslations(*barrel, outline);
}
TEST_P(Barrels, MeetWhatTheyMoveInto) {
    ExpectMoves(*barrel);
}

// Wide and tall, with the centre of the arc before, on and beyond the axis, and the widest place at mid
// height, elsewhere and at a face.
INSTANTIATE_TEST_SUITE_P(AsyTonne, Barrels,
                         testing::Values(Measures{3, 3, 2, 1.5, 0, false}, Measures{3, 2.5, 2, 2, -1, false},
                                         Measures{3, 3, 2, 1, -1, false}, Measures{2, 1.8, 2, 5, -1, false},
                                         Measures{3, 3, 1, 20, -2, false},
                                         Measures{1 + std::sqrt(3), 3, 1, 2, 0, false},
                                         Measures{1, 1, 4, 10, 0, true}, Measures{1, 1.5, 4, 8, -2, true},
                                         Measures{1.5, 1, 4.5, 20, -3, true},
                                         Measures{0.3, 0.3, 4, 2.5, -2, true},
                                         Measures{2, 2, 0.02, 500, 0.5, false}));

TEST(AsyTonne, TakesOnlyTheMeasuresOfItsClass) {
    const auto takes = [](Measures m, bool tall) {
        m.tall = tall;
        try {
            m.Make();
            return true;
        } catch (const WerkzeugFehler&) {
            return false;
        }
    };
    // With end radii of 5 and R = 50, a height of 20 needs the tall class and 10 the flat one. The
    // arc must span its chord: a height of 10 has a half chord of 5, so R = 4.9 fails while R = 5
    // just fits.
    const struct {
        Measures m;
        bool flach, hoch;
    } cases[] = {
        {{5, 5, 20, 50, 0}, false, true},      {{5, 5, 10, 50, 0}, true, false},
        {{10, 10, 2, 3, 0}, true, false},      {{5, 5, 10, 4.9, 0}, false, false}, // too small for the chord
        {{8, 3, 2, 3, 0}, false, false},                                           // centred below the barrel
        {{5, 5, 10, 5, 0}, true, false},                                           // half a circle
        {{5e-10, 5, 10, 50, 0}, false, false}, {{5, 5e-10, 10, 50, 0}, false, false},
        {{5, 5, 5e-10, 50, 0}, false, false},  {{5, 5, 10, std::nan(""), 0}, false, false},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(takes(c.m, false), c.flach) << testing::PrintToString(c.m);
        EXPECT_EQ(takes(c.m, true), c.hoch) << testing::PrintToString(c.m);
    }
}

TEST(AsyTonne, IsTheWidestBesideTheCentreOfItsArc) {
    const AsyTonne_hoch barrel(5, 5, 20, 50, 0);
    // The centre lies sqrt(50 * 50 - 10 * 10) = sqrt(2400) inward of radius 5, so the radius at
    // mid height is about 6.01. Beyond the faces it is 0, even 1e-9 below.
    const double radii[][2] = {{0, 5}, {20, 5}, {10, 55 - std::sqrt(2400)}, {-1e-9, 0}, {20.0001, 0}};
    for (const auto& [z, radius] : radii) EXPECT_NEAR(barrel.RadiusAt(z), radius, 1e-12) << z;
    // The bound is taken from the origin, not from the axis. Here the top rim is farthest; the
    // flat barrel lies around the origin and reaches farthest at its widest place, 10.17 against
    // 10.05 at a rim.
    EXPECT_NEAR(barrel.boundRadius, std::hypot(20, 5), 1e-12);
    EXPECT_NEAR(AsyTonne_flach(10, 10, 2, 3, -1).boundRadius, 13 - std::sqrt(8), 1e-12);
}

// Deep inside, the faces are nearer towards the ends and the side all round in between.
TEST(AsyTonne, IsDeepestOnItsAxis) {
    const AsyTonne_hoch tall(5, 5, 20, 50, 0);
    const AsyTonne_flach wide(10, 10, 2, 3, 0);
    const double toSide = std::sqrt(2400) - 5 - 50;
    const struct {
        const Werkzeug& profile;
        double z, distance, normal;
    } cases[] = {
        {tall, 2, -2, -1}, {tall, 18, -2, 1}, {tall, 10, toSide, 0}, {wide, 1, -1, 0}, {wide, 0.5, -0.5, -1}};
    for (const auto& c : cases) {
        Vec3 n, dir;
        int none = 0;
        double distance = 0;
        EXPECT_TRUE(c.profile.PointDistance({0, 0, c.z}, nullptr, none, nullptr, none, n, distance));
        EXPECT_NEAR(distance, c.distance, 1e-12);
        EXPECT_EQ(n.z, c.normal);
        // The horizontal plane through this point also holds the axis point at the same height, so
        // it is as deep although (3, 4) lies off the axis.
        EXPECT_NEAR(c.profile.PlaneDistance({3, 4, c.z}, {0, 0, 1}, dir), c.distance, 1e-12);
    }
}

TEST(AsyTonne, TellsOnWhichSideAVectorLeavesTheSurface) {
    const AsyTonne_hoch barrel(5, 5, 20, 50, 0);
    // 1 is out of the body, -1 into it and 0 along the surface, as for a vertical vector at the
    // widest place.
    const struct {
        Vec3 p, v;
        int side;
    } cases[] = {{{5, 0, 0}, {0, 0, -1}, 1},      {{5, 0, 0}, {1, 0, 0}, 1},
                 {{5, 0, 0}, {-0.6, 0, 0.8}, -1}, {{3, 0, 20}, {0, 0, 1}, 1},
                 {{3, 0, 20}, {1, 0, 0}, 0},      {{0, 55 - std::sqrt(2400), 10}, {0, 0, 1}, 0}};
    for (const auto& c : cases)
        EXPECT_EQ(barrel.SurfaceSide(c.p, c.v, {}, 1), c.side) << c.p.z << ' ' << c.v.x;
}

TEST(AsyTonne, FindsTheExtremeFeatures) {
    const AsyTonne_hoch barrel(5, 5, 20, 50, 0);
    Feature plus, minus;
    for (const double z : {1.0, -1.0}) {
        barrel.ExtremeFeatures({0, 0, z}, 0, plus, minus);
        EXPECT_EQ(plus.kind, 2);
        EXPECT_EQ(plus.p1.z, 0);
        EXPECT_EQ(minus.radius, 5);
        EXPECT_EQ(minus.p1.z, 20);
    }
    barrel.ExtremeFeatures({0.6, 0, 0.8}, 0, plus, minus);
    EXPECT_NEAR(len3(plus.p1 - Vec3{5, 0, 20}), 0, 1e-12);
    EXPECT_NEAR(len3(minus.p1 - Vec3{-5, 0, 0}), 0, 1e-12);
    Vec3 point;
    // The plane is n * p + d = 0, so -10 stands for height 10, and -20.000001 lies just above the
    // top.
    EXPECT_TRUE(barrel.PlaneSectionPoint({0, 0, 1}, -10, point));
    EXPECT_NEAR(len3(point - Vec3{0, 0, 10}), 0, 1e-12);
    EXPECT_FALSE(barrel.PlaneSectionPoint({0, 0, 1}, -20.000001, point));
}

} // namespace
