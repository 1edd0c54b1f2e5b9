#include "kernel/DtConvex.h"
#include "kernel/DtPenetration.h"
#include "kernel/DtPolyhedron.h"
#include "tests/kernel/KernelFixture.h"

extern "C" int CountSphereContactsInC(double distance);

namespace {

TEST(Kernel, WorksFromC) {
    EXPECT_EQ(CountSphereContactsInC(1.999), 1);
    EXPECT_EQ(CountSphereContactsInC(2.001), 0);
}

TEST(Convex, MeasuresABallAndASegment) {
    Random random(1);
    for (int i = 0; i < 300; ++i) {
        const DT_Vec3 a = random.point(3), b = random.point(3);
        const double radius = random(0.1, 2);
        DT_Placement placement;
        placement.origin = random.point(10);
        const DT_Vec3 center = placement.origin, along = b - a;
        const DT_Sphere ball(radius);
        const DT_Transform sphere(placement, ball);
        const DT_LineSegment segment(a, b);
        const double t = std::clamp(Dot(center - a, along) / along.length2(), 0., 1.);
        const double expected = (center - a - along * t).length() - radius;
        DT_Vec3 pa, pb, v;
        EXPECT_EQ(Convex_intersect(sphere, segment, v), expected < 0);
        const double dist2 = Convex_closest_points(sphere, segment, 1e6, pa, pb);
        if (expected < 0) continue;
        EXPECT_NEAR(std::sqrt(dist2), expected, 1e-3 * expected + 1e-6);
        EXPECT_NEAR((pa - center).length(), radius, 1e-2 * radius);
        if (expected > 0.01) {
            EXPECT_EQ(Convex_closest_points(sphere, segment, expected * expected * 0.9, pa, pb), DT_Infinite);
        }
    }
}

// Boxes that stand parallel: their overlap on each axis tells all.
TEST(Convex, MeasuresTheDepthOfBoxes) {
    Random random(2);
    const auto whole = [&](double low, double high) { return std::floor(random(low, high)); };
    for (int i = 0; i < 2000; ++i) {
        const DT_Box a({whole(1, 5), whole(1, 5), whole(1, 5)}), b({whole(1, 5), whole(1, 5), whole(1, 5)});
        DT_Placement placementA, placementB;
        placementB.origin = {whole(-5, 5), whole(-5, 5), whole(-5, 5)};
        double depth = 1e9;
        for (int k = 0; k < 3; ++k)
            depth = std::min(depth, a.half[k] + b.half[k] - std::abs(placementB.origin[k]));
        DT_Vec3 v, pa, pb;
        const DT_Transform first(placementA, a), second(placementB, b);
        const bool met = Convex_penetration_depth(first, second, v, pa, pb);
        ASSERT_EQ(met, depth > 0) << i;
        if (!met) continue;
        ASSERT_NEAR(v.length(), depth, 1e-6) << i;
        ASSERT_NEAR((pa - pb - v).length(), 0, 1e-6);
    }
}

TEST(Convex, MarginsMeetBeforeTheBodies) {
    const DT_Sphere ball(1);
    DT_Placement a, b;
    b.origin = {3, 0, 0};
    const DT_Transform first(a, ball), second(b, ball);
    const auto margin = [](double m) { return DT_Margin({m, m, m}); };
    DT_Vec3 v{1, 0, 0}, pa, pb;
    EXPECT_TRUE(Convex_margin_penetration_depth(first, margin(0.7), second, margin(0.5), v, pa, pb));
    EXPECT_NEAR(pa.x, 1.7, 1e-6);
    EXPECT_NEAR(pb.x, 1.5, 1e-6);
    v = {1, 0, 0};
    EXPECT_FALSE(Convex_margin_penetration_depth(first, margin(0.4), second, margin(0.5), v, pa, pb));
    // Concentric bodies have a depth too.
    b.origin = {};
    v = {};
    EXPECT_TRUE(Convex_margin_penetration_depth(first, DT_Margin(), second, DT_Margin(), v, pa, pb));
    EXPECT_NEAR(v.length(), 2, 0.05);
}

TEST(Convex, CastsFindTheFirstTouch) {
    Random random(3);
    const DT_Sphere small(0.5), big(1.5);
    for (int i = 0; i < 300; ++i) {
        DT_Placement placement;
        placement.origin = random.point(3);
        const DT_Transform resting(placement, big);
        const DT_Vec3 source = random.point(8), target = random.point(8), d = target - source;
        // |source + t d - center| = 2
        const DT_Vec3 s = source - placement.origin;
        const double a = d.length2(), b = Dot(s, d), c = s.length2() - 4, discriminant = b * b - a * c;
        if (std::abs(discriminant) < 1e-2 * a || std::abs(c) < 1e-3) continue;
        const double t = c < 0 ? 0 : (-b - std::sqrt(std::max(0., discriminant))) / a;
        const bool hits = c < 0 || (discriminant > 0 && t >= 0 && t <= 1);
        double found;
        DT_Vec3 normal;
        ASSERT_EQ(resting.ConvexCast(small, source, target, found, normal), hits) << i;
        if (hits) {
            EXPECT_NEAR(found, t, 1e-4);
        }
    }
}

TEST(Convex, GenericRayCastEnds) {
    DT_Placement placement;
    placement.origin = {-2, 2, -1};
    const DT_Box box({2, 1, 2});
    double parameter = 1, own = 1;
    DT_Vec3 normal;
    const DT_Transform placed(placement, box);
    ASSERT_TRUE(placed.RayCast({-2, -3, -5}, {-2, 5, 4}, parameter, normal));
    EXPECT_NEAR(parameter, 0.5, 1e-9);
    ASSERT_TRUE(box.RayCast({0, -5, -4}, {0, 3, 5}, own, normal));
    EXPECT_NEAR(own, 0.5, 1e-12);
    EXPECT_EQ(normal, (DT_Vec3{0, -1, 0}));
}

void ExpectHullOf(const std::vector<DT_Vec3>& points, Random& random) {
    std::vector<uint32_t> indices;
    for (uint32_t i = 0; i < points.size(); ++i) indices.push_back(i);
    DT_VertexBase base;
    base.points = reinterpret_cast<const char*>(points.data());
    DT_Polyhedron hull;
    hull.BuildHullLevels(base, indices);
    for (int i = 0; i < 300; ++i) {
        const DT_Vec3 v = random.point(1);
        double best = -1e9;
        for (const DT_Vec3& p : points) best = std::max(best, Dot(v, p));
        ASSERT_NEAR(hull.SupportValue(v), best, 1e-9) << points.size();
    }
}

TEST(Polyhedron, AnswersLikeAScan) {
    Random random(4);
    for (int count : {1, 3, 4, 5, 20, 400})
        for (int flat = 0; flat < 2; ++flat) {
            std::vector<DT_Vec3> points;
            for (int i = 0; i < count; ++i) {
                points.push_back(random.point(5) * (i % 7 == 6 ? 0.1 : 1));
                if (flat) points.back().z = 1;
            }
            ExpectHullOf(points, random);
        }
    std::vector<DT_Vec3> prism; // its later levels are flat
    for (int i = 0; i < 24; ++i)
        prism.push_back({std::cos(i / 2 * M_PI / 6), std::sin(i / 2 * M_PI / 6), double(i % 2)});
    ExpectHullOf(prism, random);
}

} // namespace
