/*
 * Runs the shared profile checks on tori of several proportions and pins single results that can
 * be worked out by hand. The fixture builds the torus and its outline from the same three numbers,
 * so both describe one body. That body has no hole: its flat faces reach the axis.
 */
#include "collision/contact/Torus.h"

#include "collision/contact/ProfErrors.h"
#include "collision/contact/Punkt.h"
#include "tests/collision/contact/ProfileChecks.h"

#include <gtest/gtest.h>

using namespace prof;

namespace {

struct Measures {
    double R, r, z0;
};
void PrintTo(const Measures& m, std::ostream* out) {
    *out << "R " << m.R << " r " << m.r << " z0 " << m.z0;
}

class Tori : public testing::TestWithParam<Measures> {
protected:
    const Measures& m = GetParam();
    Torus torus{m.R, m.r, m.z0};
    // Height comes first, then radius. For R 5, r 1 and z0 0 the outline goes out to radius 5,
    // around a half circle that reaches 6 at height 1, and back to the axis at height 2.
    Outline outline =
        Outline(m.z0).LineTo(m.z0, m.R).ArcTo(m.z0 + 2 * m.r, m.R, m.z0 + m.r, m.R).LineTo(m.z0 + 2 * m.r, 0);
};

TEST_P(Tori, MeasureDistances) {
    ExpectDistances(torus, outline);
}
TEST_P(Tori, MeasureTriangles) {
    ExpectTriangleDistances(torus, outline);
}
TEST_P(Tori, FindTranslations) {
    ExpectTranslations(torus, outline);
}
TEST_P(Tori, MeetWhatTheyMoveInto) {
    ExpectMoves(torus);
}

// With a thin tube, a thick one and one of the ring's own radius; nearly a disc and nearly a sphere.
INSTANTIATE_TEST_SUITE_P(Torus, Tori,
                         testing::Values(Measures{3, 0.5, 0}, Measures{1, 2, -1}, Measures{1.5, 1.5, -3},
                                         Measures{4, 0.01, 0.5}, Measures{0.01, 2, -2}));

TEST(Torus, NeedsATube) {
    EXPECT_THROW(Torus(5, 5e-10, 0), WerkzeugFehler);
    // NaN compares false with everything, so a plain test for a small r would accept it.
    EXPECT_THROW(Torus(5, std::nan(""), 0), WerkzeugFehler);
}

TEST(Torus, IsWidestInTheMiddle) {
    const Torus torus(5, 1, 0);
    const double heights[] = {0, 1, 2, 2.5, -0.1}, radii[] = {5, 6, 5, 0, 0};
    for (int i = 0; i < 5; ++i) EXPECT_EQ(torus.RadiusAt(heights[i]), radii[i]);
}

TEST(Torus, FindsTheExtremeFeatures) {
    const Torus torus(5, 1, 0);
    Feature plus, minus;
    torus.ExtremeFeatures({0, 0, -1}, 0, plus, minus);
    EXPECT_EQ(plus.kind, 2);
    EXPECT_EQ(plus.p1.z, 0);
    EXPECT_EQ(plus.radius, 5);
    EXPECT_EQ(minus.p1.z, 2);
    torus.ExtremeFeatures({0.6, 0, 0.8}, 0, plus, minus);
    EXPECT_EQ(plus.kind, 0);
    // The tube's centre is at (5, 0, 1) and the direction adds 0.6 and 0.8, which gives (5.6, 0,
    // 1.8).
    EXPECT_NEAR(len3(plus.p1 - Vec3{5.6, 0, 1.8}), 0, 1e-15);
    EXPECT_NEAR(len3(minus.p1 - Vec3{-5.6, 0, 0.2}), 0, 1e-15);
}

TEST(Torus, FindsTheIntervalOfAPathAlongItsAxis) {
    const Torus torus(5, 1, 0);
    // At x = 5.5 the path passes 0.5 beside the tube's centre, so half the chord is sqrt(1 -
    // 0.25). The centre rises from height 1 to the point's 3 in a time of 2.
    const double half = std::sqrt(0.75);
    const struct {
        double x;
        int found;
        double in, out;
    } cases[] = {{3, 2, 1, 3}, {5.5, 2, 2 - half, 2 + half}, {6.1, 0, 0, 0}};
    for (const auto& c : cases) {
        double iv[2] = {0, 0};
        EXPECT_EQ(torus.PointTranslationInterval(Punkt({c.x, 0, 3}), {0, 0, 1}, iv), c.found);
        EXPECT_NEAR(iv[0], c.in, 1e-8);
        EXPECT_NEAR(iv[1], c.out, 1e-8);
    }
    double iv[2];
    const Torus wide(3, 1, 0);
    for (const double face : {0, 2}) { // a point slides over it
        ASSERT_EQ(wide.PointTranslationInterval(Punkt({5, 0, face}), {1, 0, 0}, iv), 2);
        EXPECT_NEAR(iv[0], 2, 1e-7);
        EXPECT_NEAR(iv[1], 8, 1e-7);
    }
    EXPECT_THROW(torus.PointTranslationInterval(Punkt({3, 0, 1}), {0, 0, 0}, iv), WerkzeugFehler);
}

} // namespace
