// Checks that the contact solver leaves open, and the ways in which they are settled.
#include "collision/primitives/MovingConeHitsTriangle.h"
#include "collision/primitives/UnitIntervalRoots.h"
#include "collision/primitives/collTri.h"

#include <gtest/gtest.h>
#include <random>

using namespace cc;

namespace {

using Point = qxCollFrame::Point;

const qxTolerance kTolerance(1, 0.01);

// A cylinder whose checks along a move fail until the move has been parted into so many steps.
class FailingCylinder : public qxCollCylinder {
public:
    FailingCylinder(double radius, std::size_t wantedSteps)
        : qxCollCylinder(0, radius, 10, 0, kTolerance), mWantedSteps(wantedSteps) {}
    // Keeps the type and mWantedSteps in the copy, so that a clone fails under the same conditions
    // as its source.
    std::unique_ptr<qxCollPrimitiveGeo> Clone() const override {
        return std::make_unique<FailingCylinder>(*this);
    }
    // Placements, and moves already parted into at least mWantedSteps positions, go to the real
    // cylinder; other moves fail. A retry with more steps can thus succeed at a chosen count.
    qxCheckRes CheckTriangle(const collTri& triangle) override {
        if (!IsMoving() || GetPositions().size() >= mWantedSteps)
            return qxCollCylinder::CheckTriangle(triangle);
        // The failure is carried in the result instead of being thrown, so the caller can go on to
        // another way of settling the check.
        qxCheckRes result;
        result.SetException(7007, "failed");
        return result;
    }

private:
    std::size_t mWantedSteps;
};

// Beyond the step counts reached in these tests, so that checks along the move keep failing and
// the answer has to come by another way.
constexpr std::size_t kNever = 1000000000;

} // namespace

TEST(BetwPointsExcHandling, SettlesChecksThatFail) {
    // The cylinder moves along x towards a wall, or past its edge.
    const struct {
        const char* name;
        double radius, way;
        std::size_t wantedSteps;
        double wall; // x
        bool collides;
        double slack; // of the entry, in x
    } cases[] = {
        {"by copies", 2, 100, kNever, 50, true, 0.025},
        {"by copies, out of reach", 2, 100, kNever, 103, false, 0},
        {"thinner than the copies' offset, by a retry", 0.02, 100, kNever, 50, true, 0.005},
        {"out of reach of the retry", 0.02, 100, kNever, 100.1, false, 0},
        {"by short steps", 0.02, 0.1, 8, 0.08, true, 1e-6},
        {"by placements", 0.02, 0.1, kNever, 0.08, true, 0.0025},
        {"out of reach at all placements", 0.02, 0.1, kNever, 0.13, false, 0},
    };
    // A wall is in reach if it lies below way + radius. With way 100 and radius 2 that is 102, so
    // the wall at 103 stays free; with way 0.1 and radius 0.02 it is 0.12, so 0.13 does.
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        FailingCylinder cylinder(c.radius, c.wantedSteps);
        const qxCollFramePair move({0, 0, 0}, {c.way, 0, 0}, {0, 0, 1});
        cylinder.SetMovement(move);
        // The triangle stands upright at x = wall between heights 1 and 8, within the cylinder's 0
        // to 10. The side meets it first, not an end, when the axis is at wall - radius.
        const Point corners[] = {{c.wall, -5, 1}, {c.wall, 5, 1}, {c.wall, 0, 8}};
        const qxCheckRes found = cylinder.TestTriangle({corners[0], corners[1], corners[2]});
        ASSERT_EQ(found.collides, c.collides);
        // However the failed check was settled, the move set by the caller must still be in force
        // afterwards.
        EXPECT_TRUE(cylinder.IsMoving());
        if (!c.collides) continue;
        // The entry is a fraction of the way, so the product is the x of the axis at first
        // contact: 0.48 * 100 = 50 - 2 in the first case.
        EXPECT_NEAR(found.entry * c.way, c.wall - c.radius, c.slack);
        EXPECT_GT(found.exit, found.entry);
    }
}

TEST(BetwPointsExcHandling, FindsContactsInTheMiddleOfATurn) {
    // No way at all, so that only the turn tells how many placements are needed.
    FailingCylinder needle(0.02, kNever);
    needle.SetMovement({{0, 0, 0}, {0, 0, 0}, {0, 0, 1}, {0.01, 0, 1}, {1, 0, 0}, {1, 0, 0}});
    // At height 8 the axis moves sideways by 0.08 * t, and the triangle sits at x = 0.04. With
    // radius 0.02 the contact lasts from 0.08 * t = 0.02 to 0.06, which is t = 0.25 to 0.75; both
    // ends of the move are free.
    const Point corners[] = {{0.04, -0.001, 8}, {0.04, 0.001, 8}, {0.04, 0, 8.001}};
    const qxCheckRes found = needle.TestTriangle({corners[0], corners[1], corners[2]});
    ASSERT_TRUE(found.collides);
    // At height 8 a slack of 0.06 in t means 0.0048 sideways, about half the tolerance.
    EXPECT_NEAR(found.entry, 0.25, 0.06);
    EXPECT_NEAR(found.exit, 0.75, 0.06);
}

TEST(UnitIntervalRoots, AreThoseOfTheFactors) {
    // Roots at 0 and 1 themselves count, those outside are dropped, and two roots 1e-4 apart must
    // stay two.
    const struct {
        std::vector<double> factors, expected; // roots
    } cases[] = {{{0.5, 2, -0.3}, {0.5}}, {{0.1, 0.2, 0.3, 0.9, 5, 7}, {0.1, 0.2, 0.3, 0.9}},
                 {{0, 1}, {0, 1}},        {{0.25}, {0.25}},
                 {{-1, 1.5, 3, 4}, {}},   {{0.3, 0.3 + 1e-4, 0.7}, {0.3, 0.3 + 1e-4, 0.7}}};
    for (const auto& c : cases) {
        Polynomial p{1};
        // Multiplies p by (t - root) in place, p[i] being the factor of t^i. Running downwards
        // keeps p[i - 1] at its old value until it has been used. From 1, the root 0.5 gives t -
        // 0.5, and the root 2 then gives t^2 - 2.5t + 1.
        for (const double root : c.factors)
            for (int i = 6; i >= 0; --i) p[i] = (i > 0 ? p[i - 1] : 0) - root * p[i];
        const UnitIntervalRoots found = FindUnitIntervalRoots(p);
        ASSERT_EQ(found.count, int(c.expected.size()));
        for (int i = 0; i < found.count; ++i) EXPECT_NEAR(found.values[i], c.expected[i], 1e-9);
    }
    // With nothing but zeros each t would be a root; the answer expected for this case is none at
    // all.
    EXPECT_EQ(FindUnitIntervalRoots({}).count, 0);

    // The same line each time, t = 0.5.
    for (const UnitIntervalRoots& roots :
         {SolveCubicInUnitInterval(0, 0, 2, -1), SolveQuarticInUnitInterval(0, 0, 0, 2, -1),
          SolveQuinticInUnitInterval(0, 0, 0, 0, 2, -1), SolveSexticInUnitInterval(0, 0, 0, 0, 0, 2, -1)}) {
        // These functions take the highest power first, the other way round than Polynomial, so
        // the closing 2, -1 stand for 2t - 1.
        ASSERT_EQ(roots.count, 1);
        EXPECT_NEAR(roots.values[0], 0.5, 1e-12);
    }
}

TEST(UnitIntervalRoots, LoseNoSimpleRoot) {
    std::mt19937 engine(9);
    for (int i = 0; i < 20000; ++i) {
        Polynomial p{1};
        std::vector<double> expected;
        for (int k = 0; k < 6; ++k) {
            const double root = std::uniform_real_distribution<>(-0.5, 1.5)(engine);
            if (root > 0 && root < 1) expected.push_back(root);
            for (int n = 6; n >= 0; --n) p[n] = (n > 0 ? p[n - 1] : 0) - root * p[n];
        }
        // The gaps below are taken between neighbours and the found roots are compared by index,
        // so both need ascending order.
        std::sort(expected.begin(), expected.end());
        bool isSimple = true; // so far apart that rounding can't join them
        for (std::size_t k = 1; k < expected.size(); ++k) isSimple &= expected[k] - expected[k - 1] > 1e-3;
        if (!isSimple) continue;
        const UnitIntervalRoots found = FindUnitIntervalRoots(p);
        ASSERT_EQ(found.count, int(expected.size())) << i;
        for (int k = 0; k < found.count; ++k) EXPECT_NEAR(found.values[k], expected[k], 1e-6);
    }
}

TEST(MovingConeHitsTriangle, AgreesWithTheSolver) {
    std::mt19937 engine(5);
    const auto in = [&](double from, double to) {
        return std::uniform_real_distribution<>(from, to)(engine);
    };
    const auto vector = [&](double size) { return Point{in(-size, size), in(-size, size), in(-size, size)}; };
    int hits = 0, free = 0;
    for (int i = 0; i < 3000; ++i) {
        qxCollCone cone(in(0, 3), in(0.5, 4), in(0.5, 4), in(1, 8), 0, kTolerance);
        // The end axis leans by up to 0.4 per coordinate, so the cone turns while it travels, and
        // its start stays at the origin.
        cone.SetMovement(
            {{0, 0, 0}, vector(15), {0, 0, 1}, Point{0, 0, 1} + vector(0.4), {1, 0, 0}, {1, 0, 0}});
        const Point middle = vector(12),
                    corners[] = {middle + vector(4), middle + vector(4), middle + vector(4)};
        const collTri triangle(corners[0], corners[1], corners[2]);
        const qxCheckRes expected = cone.CheckTriangle(triangle);
        const SolverShape shape = static_cast<const qxCollSolid&>(cone).MakeShape();
        const qxCheckRes found = cone.GetSteps().Check(triangle, [&](const MoveStep& step) {
            return MovingConeHitsTriangle(cone, shape, step, triangle);
        });
        if (found.HasException()) continue; // a graze
        ASSERT_EQ(found.collides, expected.collides) << i;
        ++(found.collides ? hits : free);
        if (!found.collides) continue;
        EXPECT_NEAR(found.entry, expected.entry, 1e-3) << i;
        EXPECT_NEAR(found.exit, expected.exit, 1e-3) << i;
    }
    // Guards against a test that passes because nearly all triangles were skipped as grazes or
    // gave the same answer.
    EXPECT_GT(hits, 100);
    EXPECT_GT(free, 300);
}
