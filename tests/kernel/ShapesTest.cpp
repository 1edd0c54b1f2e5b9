/*
 * Tests convex shapes through their support points, the points that lie farthest in a given
 * direction. The fixture pairs each basic shape with an independent test for containing a point,
 * so that random points inside can be held against the support points. Further tests combine and
 * place shapes, fix which point wins a tie, and check boxes enlarged by a margin. The last ones
 * compare each shape's own ray cast with the general one and start rays from within.
 */
#include "kernel/DtShapes.h"
#include "tests/kernel/KernelFixture.h"

#include <functional>

namespace {

// Refers to a shape owned by the fixture, so tests can recognise a particular shape by its
// address.
struct NamedShape {
    const char* name;
    const DT_Convex& shape;
    std::function<bool(const DT_Vec3&)> contains; // with a little tolerance
    DT_Vec3 atZero;                               // the support point of the zero direction
};

class Shapes : public testing::Test {
protected:
    static constexpr double Slack = 1e-9;
    // The distance from the y axis, around which the cylinder, cone, disk and barrel are round.
    static double radial(const DT_Vec3& p) { return std::hypot(p.x, p.z); }
    // A negative limit beyond the slack can't be met, which is how the cone's test turns down
    // points above its apex.
    static bool within(double value, double limit) { return std::abs(value) <= limit + Slack; }

    DT_Box box{{1, 2, 3}};
    DT_Sphere sphere{2};
    DT_Cylinder cylinder{2, 6};
    DT_Cone cone{2, 6};
    DT_Disk disk{2};
    DT_Barrel barrel{5, 6};
    DT_Ellipsoid ellipsoid{{1, 2, 3}};
    // The formulas follow from the sizes above. The box is given by half widths, the cylinder and
    // cone by radius and full height. The cone's radius at height y is (3 - y) / 3: 2 at the base
    // y = -3, 1 in the middle and 0 at the apex. The barrel is a ball of radius 5 cut off at y =
    // -3 and y = 3.
    std::vector<NamedShape> all{
        {"box",
         box,
         [](const DT_Vec3& p) { return within(p.x, 1) && within(p.y, 2) && within(p.z, 3); },
         {1, 2, 3}},
        {"sphere", sphere, [](const DT_Vec3& p) { return within(p.length(), 2); }, {2, 0, 0}},
        {"cylinder",
         cylinder,
         [](const DT_Vec3& p) { return within(radial(p), 2) && within(p.y, 3); },
         {0, 3, 0}},
        {"cone",
         cone,
         [](const DT_Vec3& p) { return within(p.y, 3) && within(radial(p), (3 - p.y) / 3); },
         {2, -3, 0}},
        {"disk", disk, [](const DT_Vec3& p) { return within(radial(p), 2) && within(p.y, 0); }, {}},
        {"barrel",
         barrel,
         [](const DT_Vec3& p) { return within(p.length(), 5) && within(p.y, 3); },
         {0, 3, 0}},
        {"ellipsoid",
         ellipsoid,
         [](const DT_Vec3& p) {
             return within(DT_Vec3{p.x, p.y / 2, p.z / 3}.length(), 1);
         },
         {1, 0, 0}},
    };
};

TEST_F(Shapes, SupportPointsLieFarthestOut) {
    Random random(1);
    for (const NamedShape& s : all) {
        SCOPED_TRACE(s.name);
        EXPECT_EQ(s.shape.SupportPoint({}), s.atZero);
        std::vector<DT_Vec3> inside;
        while (inside.size() < 300) {
            DT_Vec3 p = random.point(5);
            // A random point hardly ever has y = 0, so without this the loop would practically
            // never fill up for the flat disk.
            if (&s.shape == &disk) p.y = 0;
            if (s.contains(p)) inside.push_back(p);
        }
        for (int i = 0; i < 300; ++i) {
            DT_Vec3 v = random.point(1);
            // The first three directions are exactly -x, -y and -z, where whole faces or rims can
            // tie; random ones would miss these cases.
            if (i < 3) v = {};
            if (i < 3) v[i] = -1;
            const DT_Vec3 farthest = s.shape.SupportPoint(v);
            ASSERT_TRUE(s.contains(farthest));
            ASSERT_NEAR(s.shape.SupportValue(v), Dot(v, farthest), 1e-12);
            // No sampled point may lie farther along v than the support point. Together with the
            // check that this point belongs to the shape, that makes it the extreme one.
            for (const DT_Vec3& p : inside) ASSERT_LE(Dot(v, p), Dot(v, farthest) + Slack);
        }
    }
}

TEST_F(Shapes, ConesTurnFromApexToRimAtTheirSlant) {
    const DT_Cone slanted(3, 4); // its sine is 3/5
    // The direction's sine is 0.61 / 1.006 = 0.606, just above 0.6, so the apex wins: 1.22 against
    // 2.4 - 1.22 = 1.18 for the rim.
    EXPECT_EQ(slanted.SupportPoint({0.8, 0.61, 0}), (DT_Vec3{0, 2, 0}));
    // Here the sine is exactly 3/5. Apex and rim both reach 6, and the rim is returned.
    EXPECT_EQ(slanted.SupportPoint({4, 3, 0}), (DT_Vec3{3, -2, 0}));
    // Straight down, all points of the base tie, and the rim point on the x axis is expected.
    EXPECT_EQ(slanted.SupportPoint({0, -1, 0}), (DT_Vec3{3, -2, 0}));
    // The square of 1e-170 underflows to zero in a double, and the result must still be a proper
    // rim point.
    EXPECT_EQ(slanted.SupportPoint({1e-170, -1, 0}), (DT_Vec3{3, -2, 0}));
}

TEST_F(Shapes, CombinedShapesAddAndEnclose) {
    Random random(2);
    const DT_Minkowski sum(box, sphere);
    const DT_Hull hull(disk, cone);
    DT_Placement placement;
    // The basis scales as well as turns. Its rows take the half widths (1, 2, 3) to 2 * 2 = 4, 1 *
    // 1 = 1 and 3 * 3 = 9.
    const double turn[3][3] = {{0, -2, 0}, {1, 0, 0}, {0, 0, 3}};
    std::copy_n(&turn[0][0], 9, &placement.basis[0][0]);
    placement.origin = {5, 6, 7};
    const DT_Transform placed(placement, box); // 4 x 1 x 9 around the origin
    for (int i = 0; i < 100; ++i) {
        const DT_Vec3 v = random.point(1);
        // Support values of a sum add up, and a sphere of radius 2 contributes twice the length of
        // v.
        EXPECT_NEAR(sum.SupportValue(v), box.SupportValue(v) + 2 * v.length(), 1e-12);
        // The hull reaches as far as the farther of its two parts.
        EXPECT_NEAR(hull.SupportValue(v), std::max(disk.SupportValue(v), cone.SupportValue(v)), 1e-12);
        const double expected =
            Dot(v, placement.origin) + 4 * std::abs(v.x) + std::abs(v.y) + 9 * std::abs(v.z);
        EXPECT_NEAR(placed.SupportValue(v), expected, 1e-12);
        for (const DT_Convex* s : std::initializer_list<const DT_Convex*>{&sum, &hull, &placed})
            EXPECT_NEAR(s->SupportValue(v), Dot(v, s->SupportPoint(v)), 1e-12);
    }
}

TEST_F(Shapes, TheFirstOfEqualVerticesWins) {
    // Points 1 and 2 tie along x. Point 3 is the one with a height, and the triangle, which takes
    // three indices, leaves it out.
    std::vector<DT_Vec3> points{{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 5}};
    DT_VertexBase base;
    // The shapes read the vertices through this pointer, so the vector must not reallocate while
    // they are in use.
    base.points = reinterpret_cast<const char*>(points.data());
    const uint32_t indices[] = {0, 1, 2, 3};
    const DT_Triangle triangle(base, indices);
    const DT_Polytope polytope(base, 4, indices);
    EXPECT_EQ(triangle.SupportPoint({1, 0, 0}), points[1]);
    EXPECT_EQ(polytope.SupportPoint({1, 0, 0}), points[1]);
    EXPECT_EQ(triangle.SupportPoint({}), points[0]);
    EXPECT_EQ(polytope.SupportPoint({}), points[0]);
    // Segments and hulls settle ties the other way: both ends reach 0 along y, and the second is
    // returned.
    EXPECT_EQ(DT_LineSegment(points[0], points[1]).SupportPoint({0, 1, 0}), points[1]);
    EXPECT_EQ(DT_Hull(DT_Point(points[0]), DT_Point(points[1])).SupportPoint({0, 1, 0}), points[1]);

    DT_BBox bounds;
    polytope.GetLocalBBox(bounds);
    EXPECT_EQ(bounds.maximum(), (DT_Vec3{1, 1, 5}));
    triangle.GetLocalBBox(bounds);
    EXPECT_EQ(bounds.maximum(), (DT_Vec3{1, 1, 0}));
    points[1] = {-7, 0, 0}; // shapes follow their vertices
    EXPECT_EQ(triangle.SupportPoint({-1, 0, 0}), points[1]);
    EXPECT_EQ(polytope.SupportValue({-1, 0, 0}), 7);
}

TEST_F(Shapes, BoxesGrowByTheMargin) {
    DT_Placement placement;
    // A quarter turn around z, which swaps the half widths (1, 2, 3) into (2, 1, 3).
    const double turn[3][3] = {{0, -1, 0}, {1, 0, 0}, {0, 0, 1}};
    std::copy_n(&turn[0][0], 9, &placement.basis[0][0]);
    placement.origin = {10, 20, 30};
    // The margin is measured along the box's own axes and turns with it. A margin of 5 along the
    // box's x therefore widens the world's y from 1 to 6, and (1, 2, 3) gives (2 + 2, 1 + 1, 3 +
    // 3).
    const struct {
        DT_Vec3 margin, expected; // half widths in the world
    } cases[] = {
        {{0, 0, 0}, {2, 1, 3}}, {{4, 4, 4}, {6, 5, 7}}, {{5, 0, 0}, {2, 6, 3}}, {{1, 2, 3}, {4, 2, 6}}};
    for (const auto& c : cases) {
        DT_BBox bounds;
        box.GetBBox(placement, DT_Margin(c.margin), bounds);
        EXPECT_NEAR((bounds.minimum() - (placement.origin - c.expected)).length(), 0, 1e-12);
        EXPECT_NEAR((bounds.maximum() - (placement.origin + c.expected)).length(), 0, 1e-12);
    }
}

// The closed forms of box, sphere and triangle against the search that all shapes have.
TEST_F(Shapes, RaysEnterWhereTheSearchFindsThem) {
    Random random(3);
    std::vector<DT_Vec3> points{{-3, -2, 1}, {4, 0, -1}, {0, 3, 0}};
    DT_VertexBase base;
    base.points = reinterpret_cast<const char*>(points.data());
    const uint32_t indices[] = {0, 1, 2};
    const DT_Triangle triangle(base, indices);
    for (const DT_Convex* shape : std::initializer_list<const DT_Convex*>{&box, &sphere, &triangle}) {
        int hits = 0;
        for (int i = 0; i < 1000; ++i) {
            const DT_Vec3 source = random.point(6), target = random.point(3);
            double own = 0.9, found = 0.9;
            DT_Vec3 ownNormal, normal;
            const bool hit = shape->RayCast(source, target, own, ownNormal);
            // The qualified name bypasses the override and runs the general search of the base
            // class.
            ASSERT_EQ(shape->DT_Convex::RayCast(source, target, found, normal), hit) << i;
            ASSERT_NEAR(own, found, 1e-5); // a miss leaves both
            if (!hit) continue;
            ++hits;
            // A normal has to face the ray's origin, not point along the ray.
            ASSERT_LE(Dot(ownNormal, target - source), 0);
            // The normals need not have unit length, so the cosine between them is scaled by both
            // lengths. Rays from within have zero normals, which pass as well.
            ASSERT_NEAR(Dot(ownNormal, normal), ownNormal.length() * normal.length(),
                        1e-3 * normal.length() * ownNormal.length());
        }
        // Guards against a run in which nearly all rays miss and the checks above are skipped.
        EXPECT_GT(hits, 100);
    }
}

TEST_F(Shapes, RaysFromWithinHitAtOnce) {
    for (const NamedShape& s : all) {
        // The starting point has y = 0.1 and so isn't within the flat disk.
        if (&s.shape == &disk) continue;
        SCOPED_TRACE(s.name);
        for (const DT_Vec3& target : {DT_Vec3{9, 8, 7}, DT_Vec3{0.1, 0.1, 0.1}}) { // the second is no segment
            double parameter = 1;
            // Starts as something other than zero, so that the zero normal must have been written
            // by the cast.
            DT_Vec3 normal{1, 1, 1};
            ASSERT_TRUE(s.shape.RayCast({0.1, 0.1, 0.1}, target, parameter, normal));
            EXPECT_EQ(parameter, 0);
            EXPECT_EQ(normal, DT_Vec3());
        }
        double parameter = 1;
        DT_Vec3 normal;
        // A ray without length hits if it starts inside, as above, but misses from outside.
        EXPECT_FALSE(s.shape.RayCast({9, 9, 9}, {9, 9, 9}, parameter, normal));
    }
}

} // namespace
