#include "collision/contact/Zylinder.h"

#include "collision/contact/ProfErrors.h"
#include "collision/contact/Punkt.h"
#include "tests/collision/contact/ProfileChecks.h"

#include <gtest/gtest.h>
#include <memory>

using namespace prof;

namespace {

struct Measures {
    double h, r, z0;
};
void PrintTo(const Measures& m, std::ostream* out) {
    *out << "h " << m.h << " r " << m.r << " z0 " << m.z0;
}

class Cylinders : public testing::TestWithParam<Measures> {
protected:
    static std::unique_ptr<Werkzeug> Make(const Measures& m) {
        if (m.h > 2 * m.r) return std::make_unique<Zylinder_hoch>(m.h, m.r, m.z0);
        return std::make_unique<Zylinder_flach>(m.h, m.r, m.z0);
    }
    const Measures& m = GetParam();
    std::unique_ptr<Werkzeug> cylinder = Make(m);
    Outline outline = Outline(m.z0).LineTo(m.z0, m.r).LineTo(m.z0 + m.h, m.r).LineTo(m.z0 + m.h, 0);
};

TEST_P(Cylinders, MeasureDistances) {
    ExpectDistances(*cylinder, outline);
}
TEST_P(Cylinders, MeasureTriangles) {
    ExpectTriangleDistances(*cylinder, outline);
}
TEST_P(Cylinders, FindTranslations) {
    ExpectTranslations(*cylinder, outline);
}
TEST_P(Cylinders, MeetWhatTheyMoveInto) {
    ExpectMoves(*cylinder);
}

// Tall and flat, one at the limit between them, a thin one and nearly a disc.
INSTANTIATE_TEST_SUITE_P(Zylinder, Cylinders,
                         testing::Values(Measures{4, 1, 0}, Measures{1, 2, 0}, Measures{3, 1.5, -1.5},
                                         Measures{5, 0.4, -2}, Measures{0.01, 3, 0.5}));

TEST(Zylinder, TakesOnlyTheMeasuresOfItsClass) {
    EXPECT_THROW(Zylinder_hoch(2, 1, 0), WerkzeugFehler);
    EXPECT_NO_THROW(Zylinder_flach(2, 1, 0));
    EXPECT_THROW(Zylinder_flach(2.01, 1, 0), WerkzeugFehler);
    EXPECT_THROW(Zylinder_hoch(2, 5e-10, 0), WerkzeugFehler);
    EXPECT_THROW(Zylinder_flach(5e-10, 1, 0), WerkzeugFehler);
}

// On the axis of a tall cylinder and in the middle of a flat one there is no nearest surface point.
TEST(Zylinder, HasNoNormalAtItsDeepestPoints) {
    const Zylinder_hoch tall(4, 1, 0);
    const Zylinder_flach flat(1, 2, 0);
    const struct {
        const Werkzeug& cylinder;
        Vec3 p;
        double distance;
        Vec3 n;
    } cases[] = {{tall, {0, 0, 2}, -1, {}},
                 {tall, {0, 0, 3}, -1, {}},
                 {tall, {0.5, 0, 2}, -0.5, {1, 0, 0}},
                 {tall, {0, 0, 0.5}, -0.5, {0, 0, -1}},
                 {flat, {1, 0, 0.5}, -0.5, {}},
                 {flat, {1.9, 0, 0.5}, -0.1, {1, 0, 0}}};
    for (const auto& c : cases) {
        // An obstacle that arrives and leaves in any direction is as deep as it gets.
        const Vec3 u{0.6, 0, 0.8}, w{0, 0.8, 0.6};
        Vec3 n;
        int su = 0, sw = 0;
        double distance = 0;
        const bool nearest = c.cylinder.PointDistance(c.p, &u, su, &w, sw, n, distance);
        EXPECT_NEAR(distance, c.distance, 1e-15);
        EXPECT_NEAR(len3(n - c.n), 0, 1e-15);
        if (len3(c.n) == 0) {
            EXPECT_TRUE(nearest);
        }
    }
}

// A point that stays where it is has no interval unless it is outside.
TEST(Zylinder, NeedsADirectionForAPointInside) {
    const Zylinder_hoch cylinder(4, 1, 0);
    double iv[2];
    EXPECT_THROW(cylinder.PointTranslationInterval(Punkt({0, 0, 2}), {0, 0, 0}, iv), WerkzeugFehler);
    EXPECT_EQ(cylinder.PointTranslationInterval(Punkt({3, 0, 2}), {0, 0, 0}, iv), 0);
    EXPECT_EQ(cylinder.PointTranslationInterval(Punkt({3, 0, 2}), {0, 0, 1}, iv), 0);
}

} // namespace
