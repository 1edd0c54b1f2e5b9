/*
 * Compares lenses, with and without flat faces, with an outline built from the same four measures,
 * and then pins down single answers by hand. The parameterised tests share a fixture that makes
 * the profile and its outline together, so both must read the measures alike. The plain tests
 * mostly use two lenses of thickness 2 whose arcs have radius 2.5, which keeps the expected
 * numbers short.
 */
#include "collision/contact/Linse.h"

#include "collision/contact/ProfErrors.h"
#include "collision/contact/Punkt.h"
#include "tests/collision/contact/ProfileChecks.h"

#include <gtest/gtest.h>
#include <memory>

using namespace prof;

namespace {

struct Measures {
    // Thickness along the axis, greatest diameter, radius of the flat faces (0 for none) and
    // height of the lowest point.
    double a, b, rf, z0;
};
// GoogleTest finds this by argument-dependent lookup, so it has to stay in the namespace of
// Measures.
void PrintTo(const Measures& m, std::ostream* out) {
    *out << "a " << m.a << " b " << m.b << " rf " << m.rf << " z0 " << m.z0;
}

class Lenses : public testing::TestWithParam<Measures> {
protected:
    // Must be declared before outline, whose initialiser reads m.z0.
    const Measures& m = GetParam();
    std::unique_ptr<LensProfile> lens;
    Outline outline{m.z0};

    Lenses() {
        if (m.rf == 0)
            lens = std::make_unique<Linse>(m.a, m.b, m.z0);
        else
            lens = std::make_unique<Linse_flach>(m.a, m.b, m.rf, m.z0);
        // An arc of this radius has the given height over half the chord.
        const double half = m.b / 2 - m.rf, height = m.a / 2;
        // For the measures 2, 6, 1, 0 half is 2 and height 1, which gives (4 + 1) / 2 = 2.5.
        const double radius = (half * half + height * height) / (2 * height);
        // The arcs meet at mid height, and their centres lie at radius rf, off the axis when there
        // are faces. Without faces the two lines shrink to points, which the outline measures by
        // their ends.
        outline.LineTo(m.z0, m.rf)
            .ArcTo(m.z0 + height, m.b / 2, m.z0 + radius, m.rf)
            .ArcTo(m.z0 + m.a, m.rf, m.z0 + m.a - radius, m.rf)
            .LineTo(m.z0 + m.a, 0);
    }
};

TEST_P(Lenses, MeasureDistances) {
    ExpectDistances(*lens, outline);
}
TEST_P(Lenses, MeasureTriangles) {
    ExpectTriangleDistances(*lens, outline);
}
TEST_P(Lenses, AreTouchedAtTheirRim) {
    ExpectTrianglesAtRim(*lens, outline, m.z0 + m.a / 2, m.b / 2);
}
TEST_P(Lenses, FindTranslations) {
    ExpectTranslations(*lens, outline);
}
TEST_P(Lenses, MeetWhatTheyMoveInto) {
    ExpectMoves(*lens);
}

// Sharp and blunt, without and with faces; a ball, a torus and a lens that is nearly a disc.
INSTANTIATE_TEST_SUITE_P(Linse, Lenses,
                         testing::Values(Measures{2, 4, 0, 0}, Measures{3, 4, 0, -2}, Measures{4, 4, 0, -2},
                                         Measures{0.1, 6, 0, -1}, Measures{2, 6, 1, 0},
                                         Measures{0.5, 7, 3, -2}, Measures{2, 4, 1, -1},
                                         Measures{3, 6, 0.01, -3}));

// The thickness may equal b - 2 * rf, where the arcs become quarter circles, but not exceed it:
// 3.9 - 2 = 1.9 is too narrow for 2. A face radius a rounding error below zero is let through.
TEST(Linse, IsNotThickerThanItsArcsAreWide) {
    EXPECT_THROW(Linse(2.5, 2, 0), WerkzeugFehler);
    EXPECT_THROW(Linse(1e-10, 1, 0), WerkzeugFehler);
    EXPECT_THROW(Linse(1, std::nan(""), 0), WerkzeugFehler);
    EXPECT_THROW(Linse_flach(2, 3.9, 1, 0), WerkzeugFehler);
    EXPECT_THROW(Linse_flach(2, 6, -0.1, 0), WerkzeugFehler);
    EXPECT_NO_THROW(Linse_flach(2, 6, -1e-10, 0));
}

TEST(Linse, ReachesAsFarAsItsBoundRadius) {
    // The farthest point from the tip may be the rim, an end on the axis or a point within an arc.
    // In the last case the arcs have radius 1 about (z 5, r 1), so the far point lies 1 beyond
    // that centre.
    const struct {
        Measures m;
        double radius;
    } cases[] = {{{2, 4, 0, 0}, std::sqrt(5)},
                 {{2, 4, 0, -5}, 5},
                 {{2, 4, 0, 1}, 3},
                 {{2, 6, 1, 0}, std::sqrt(10)},
                 {{2, 4, 1, 4}, std::hypot(5, 1) + 1}};
    for (const auto& c : cases)
        EXPECT_NEAR(Linse_flach(c.m.a, c.m.b, c.m.rf, c.m.z0).boundRadius, c.radius, 1e-12);
}

TEST(Linse, IsWidestAtItsRim) {
    const Linse lens(2, 4, 0);
    const Linse_flach flat(2, 6, 1, 0);
    const struct {
        double z, radius, flatRadius;
    } cases[] = {{0, 0, 1}, {0.5, 1.5, 2.5}, {1, 2, 3}, {2, 0, 1}, {2.0001, 0, 0}};
    // At z = 0.5 the arc about z = 2.5 gives sqrt(6.25 - 4) = 1.5, and the faces add 1. Past the
    // top the radius is 0 and nothing is thrown.
    for (const auto& c : cases) {
        EXPECT_NEAR(lens.RadiusAt(c.z), c.radius, 1e-12);
        EXPECT_NEAR(flat.RadiusAt(c.z), c.flatRadius, 1e-12);
    }
}

// At mid height both arcs are equally near, and so a vertex is deepest unless its triangle leads inwards.
TEST(Linse, HasARidgeBetweenItsArcs) {
    const Linse lens(2, 4, 0);
    const struct {
        Vec3 arriving;
        int side;
    } cases[] = {{{0, 0, 1}, 0}, {{1, 0, 0}, 1}, {{-1, 0, 0}, -1}, {{1, 0, 0.6}, 1}, {{1, 0, 0.7}, 0}};
    // The outward directions from the two arcs are (1, 0, -1.5) and (1, 0, 1.5). Going back along
    // (1, 0, 0.6) leads deeper from both, as 1 - 0.9 > 0, but along (1, 0, 0.7) from one only, as
    // 1 - 1.05 < 0.
    for (const auto& c : cases) {
        Vec3 n;
        int side = 5, none = 5;
        double distance = 0;
        EXPECT_EQ(lens.PointDistance({1, 0, 1}, &c.arriving, side, nullptr, none, n, distance), c.side <= 0);
        EXPECT_EQ(side, c.side);
        EXPECT_NEAR(distance, std::hypot(1, 1.5) - 2.5, 1e-12);
        // Neither arc is nearer, so no single normal is given.
        EXPECT_EQ(len3(n), 0);
    }
}

TEST(Linse, TellsOnWhichSideAVectorLeavesTheSurface) {
    const Linse lens(2, 4, 0);
    const Linse_flach flat(2, 6, 1, 0);
    // Straight up from the sharp rim leaves the solid although it points inwards from the lower
    // arc.
    EXPECT_EQ(lens.SurfaceSide({2, 0, 1}, {0, 0, 1}, {}, 1), 1);
    EXPECT_EQ(lens.SurfaceSide({2, 0, 1}, {-1, 0, 0}, {}, 1), -1);
    EXPECT_EQ(lens.SurfaceSide({0, 0, 2}, {1, 0, 0}, {}, 1), 0);
    EXPECT_EQ(flat.SurfaceSide({0.5, 0, 0}, {0, 0, -1}, {}, 1), 1);
    EXPECT_EQ(flat.SurfaceSide({0.5, 0, 2}, {0, 0, -1}, {}, 1), -1);
}

TEST(Linse, FindsTheIntervalOfAPathAlongItsAxis) {
    const Linse lens(2, 4, 0);
    const Linse_flach flat(2, 6, 1, 0);
    // At x = 2 the upper arc, centred at z = -0.5 and radius 1, is sqrt(6.25 - 1) - 0.5 high. The
    // point starts at 5, so it enters at 5 - top and leaves through the mirrored lower arc at 3 +
    // top.
    const double top = std::sqrt(5.25) - 0.5;
    const struct {
        const Werkzeug& profile;
        double x;
        int found;
        double in, out;
    } cases[] = {
        {lens, 0, 2, 3, 5}, {flat, 0.5, 2, 3, 5}, {flat, 2, 2, 5 - top, 3 + top}, {flat, 3.5, 0, 0, 0}};
    for (const auto& c : cases) {
        double iv[2] = {0, 0};
        EXPECT_EQ(c.profile.PointTranslationInterval(Punkt({c.x, 0, 5}), {0, 0, 1}, iv), c.found);
        EXPECT_NEAR(iv[0], c.in, 1e-8);
        EXPECT_NEAR(iv[1], c.out, 1e-8);
    }
    double iv[2];
    EXPECT_THROW(lens.PointTranslationInterval(Punkt({0, 0, 1}), {0, 0, 0}, iv), WerkzeugFehler);
}

TEST(Linse, FindsTheExtremeFeatures) {
    const Linse_flach flat(2, 6, 1, 0);
    Feature plus, minus;
    // Along the axis the bottom face comes first and the top second, whichever way the direction
    // points.
    for (const double z : {1.0, -1.0}) {
        flat.ExtremeFeatures({0, 0, z}, 0, plus, minus);
        EXPECT_EQ(plus.kind, 2);
        EXPECT_EQ(plus.radius, 1);
        EXPECT_EQ(plus.p1.z, 0);
        EXPECT_EQ(minus.p1.z, 2);
    }
    flat.ExtremeFeatures({0.96, 0, 0.28}, 0, plus, minus); // flatter than the arcs are at the rim
    // The arcs' normals at the rim are (0.8, 0, 0.6) and (0.8, 0, -0.6); any direction between
    // them has the rim as its farthest point.
    EXPECT_NEAR(len3(plus.p1 - Vec3{3, 0, 1}), 0, 1e-12);
    EXPECT_NEAR(len3(minus.p1 - Vec3{-3, 0, 1}), 0, 1e-12);
    Vec3 point;
    EXPECT_TRUE(flat.PlaneSectionPoint({1, 0, 0}, -3, point));
    EXPECT_NEAR(len3(point - Vec3{3, 0, 1}), 0, 1e-12);
    EXPECT_FALSE(flat.PlaneSectionPoint({0, 0, 1}, -2.000001, point));
}

} // namespace
