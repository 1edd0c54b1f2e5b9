/*
 * Checks the convex queries (intersection, closest points, penetration depth, casts and hull
 * support) against answers worked out by another route, such as a formula, a separating-axis test
 * or a plain scan. Random cases come from a generator with a fixed seed, so the index that many
 * assertions print leads back to the same case. A shape is usually paired with a placement in a
 * DT_Transform, and the queries hand their results back through v, pa and pb. Cases near a
 * boundary are skipped or given a tolerance where rounding could tip them either way.
 */
#include "kernel/DtConvex.h"
#include "kernel/DtPenetration.h"
#include "kernel/DtPolyhedron.h"
#include "tests/kernel/KernelFixture.h"

// C linkage leaves only the name for the linker to match, so a change of the parameter or result
// type must be made by hand on both sides.
extern "C" int CountSphereContactsInC(double distance);

namespace {

// The radii add up to 2, so the two distances lie 0.001 on either side of the touch.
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
        // Parameter of the point on the segment nearest to the centre; the clamp picks an end
        // point when the foot of the perpendicular falls outside a..b.
        const double t = std::clamp(Dot(center - a, along) / along.length2(), 0., 1.);
        const double expected = (center - a - along * t).length() - radius;
        DT_Vec3 pa, pb, v;
        EXPECT_EQ(Convex_intersect(sphere, segment, v), expected < 0);
        // The third argument limits the squared distance, and the result is squared too: 1e6
        // admits gaps up to 1000, far more than these points can reach.
        const double dist2 = Convex_closest_points(sphere, segment, 1e6, pa, pb);
        // A negative value means overlap, where there is no distance to compare.
        if (expected < 0) continue;
        EXPECT_NEAR(std::sqrt(dist2), expected, 1e-3 * expected + 1e-6);
        EXPECT_NEAR((pa - center).length(), radius, 1e-2 * radius);
        if (expected > 0.01) {
            // A limit of 0.9 times the true squared distance is just too small, so the query has
            // to report DT_Infinite instead of a distance.
            EXPECT_EQ(Convex_closest_points(sphere, segment, expected * expected * 0.9, pa, pb), DT_Infinite);
        }
    }
}

// Boxes that stand parallel: their overlap on each axis tells all.
TEST(Convex, MeasuresTheDepthOfBoxes) {
    Random random(2);
    // Whole sizes and offsets make boxes that touch exactly come up often, with a depth of
    // precisely 0.
    const auto whole = [&](double low, double high) { return std::floor(random(low, high)); };
    for (int i = 0; i < 2000; ++i) {
        const DT_Box a({whole(1, 5), whole(1, 5), whole(1, 5)}), b({whole(1, 5), whole(1, 5), whole(1, 5)});
        DT_Placement placementA, placementB;
        placementB.origin = {whole(-5, 5), whole(-5, 5), whole(-5, 5)};
        // The smallest overlap of the three axes is the shortest way out. Half sizes 3 and 2 with
        // centres 4 apart overlap by 3 + 2 - 4 = 1; a negative value on one axis already means the
        // boxes are apart.
        double depth = 1e9;
        for (int k = 0; k < 3; ++k)
            depth = std::min(depth, a.half[k] + b.half[k] - std::abs(placementB.origin[k]));
        DT_Vec3 v, pa, pb;
        const DT_Transform first(placementA, a), second(placementB, b);
        const bool met = Convex_penetration_depth(first, second, v, pa, pb);
        // Mere touching, depth 0, counts as no penetration here, whereas Convex_intersect on
        // triangles further down counts a touch as a meeting.
        ASSERT_EQ(met, depth > 0) << i;
        if (!met) continue;
        ASSERT_NEAR(v.length(), depth, 1e-6) << i;
        // v leads from pb to pa, so moving the second body by v, or the first by -v, undoes the
        // overlap.
        ASSERT_NEAR((pa - pb - v).length(), 0, 1e-6);
        for (int k = 0; k < 3; ++k) { // the points belong to the boxes
            ASSERT_LE(std::abs(pa[k]), a.half[k] + 1e-9) << i;
            ASSERT_LE(std::abs(pb[k] - placementB.origin[k]), b.half[k] + 1e-9) << i;
        }
    }
}

// Builds a random rotation with its origin left at the default. The cross product makes y
// perpendicular to x whatever their lengths, so both can be scaled to 1 afterwards; z then needs
// no scaling, and the three form a right-handed frame.
DT_Placement Turn(Random& random) {
    DT_Vec3 x = random.point(1), y = Cross(x, random.point(1));
    x = x * (1 / x.length());
    y = y * (1 / y.length());
    const DT_Vec3 z = Cross(x, y);
    DT_Placement placement;
    for (int i = 0; i < 3; ++i) {
        // The axes become the columns of the basis, which column(k) reads back as unit vectors in
        // the tests below.
        placement.basis[i][0] = x[i];
        placement.basis[i][1] = y[i];
        placement.basis[i][2] = z[i];
    }
    return placement;
}

// The flat sides of their difference have round rims, so that many support points lie in one plane, but for
// the rounding of a turn.
TEST(Convex, FindsTheDepthOfShapesWithRims) {
    Random random(8);
    // Scales a body to 0.9 about its own origin. When even the shrunken pair meets, the full-sized
    // pair overlaps by a clear amount, so a depth must be found and no borderline case gets
    // through.
    const auto shrink = [](DT_Placement placement) {
        for (auto& row : placement.basis)
            for (double& element : row) element *= 0.9;
        return placement;
    };
    const auto size = [&] { return std::pow(10, random(-1, 1.5)); }; // from needles to discs
    int overlaps = 0;
    for (int i = 0; i < 60000; ++i) {
        const DT_Cylinder cylinder(size(), size());
        const DT_Cone cone(size(), size());
        DT_Placement placementA = Turn(random), placementB = Turn(random);
        // Odd rounds move the pair up to 1e4 from the origin on each axis, where coordinates carry
        // coarser rounding; even rounds leave the first body at the origin.
        placementA.origin = random.point(i % 2 ? 1e4 : 0);
        placementB.origin = placementA.origin + random.point(1);
        const DT_Placement smallA = shrink(placementA), smallB = shrink(placementB);
        DT_Vec3 v, pa, pb;
        if (!Convex_intersect(DT_Transform(smallA, cylinder), DT_Transform(smallB, cone), v)) continue;
        ++overlaps;
        const DT_Transform a(placementA, cylinder), b(placementB, cone);
        ASSERT_TRUE(Convex_penetration_depth(a, b, v, pa, pb)) << i;
        // The sum is the reach of the difference of the bodies along v, times the length of v. For
        // an exact depth vector it equals v.length2(), so a v that stops short of the surface
        // fails. Boxes with half sizes 3 and 2, centres 4 apart on x, give v = 1 and 3 - 2 = 1.
        ASSERT_GT(v.length2(), 0.99 * (a.SupportValue(v) + b.SupportValue(-v))) << i;
        // The depth is the least over all directions, so it can't exceed the way out along any
        // axis of either body. The columns have length 1, which makes the support values plain
        // distances.
        for (const DT_Placement& placement : {placementA, placementB})
            for (int k = 0; k < 3; ++k)
                for (const DT_Vec3& way : {placement.column(k), -placement.column(k)})
                    ASSERT_LE(v.length(), a.SupportValue(way) + b.SupportValue(-way) + 1e-9) << i;
    }
    // Rounds without overlap are skipped, so this keeps the test from passing on hardly any cases.
    EXPECT_GT(overlaps, 10000);
}

// A body that has hardly sunk into a wide plate: its lowest point tells the depth.
TEST(Convex, FindsTheDepthOfShallowContacts) {
    Random random(9);
    const DT_Box plate({300, 300, 50});
    const auto size = [&] { return random(1, 60); };
    for (int i = 0; i < 3000; ++i) {
        const DT_Sphere ball(size());
        const DT_Cylinder cylinder(size(), size());
        const DT_Cone cone(size(), size());
        const DT_Ellipsoid ellipsoid({size(), size(), size()});
        for (const DT_Convex* shape :
             std::initializer_list<const DT_Convex*>{&ball, &cylinder, &cone, &ellipsoid}) {
            // Depths spread evenly over the powers of ten from 0.0001 to 1, hence the tolerance
            // below is relative to the depth.
            const double depth = std::pow(10, random(-4, 0));
            const DT_Placement placementA = Turn(random);
            DT_Placement placementB = Turn(random);
            const DT_Vec3 up = placementA.column(2);
            // The support value is taken while the body is still at the origin, and tells how far
            // it reaches below its own centre. A ball of radius 10 sunk by 0.1 gets its centre at
            // 50 - 0.1 + 10 = 59.9, so its lowest point is at 49.9, under the face at 50.
            placementB.origin = up * (50 - depth + DT_Transform(placementB, *shape).SupportValue(-up));
            DT_Vec3 v, pa, pb;
            const DT_Transform a(placementA, plate), b(placementB, *shape);
            ASSERT_TRUE(Convex_penetration_depth(a, b, v, pa, pb)) << i;
            ASSERT_NEAR((v - up * depth).length(), 0, 1e-3 * depth) << i;
        }
    }
}

TEST(Convex, MarginsMeetBeforeTheBodies) {
    const DT_Sphere ball(1);
    DT_Placement a, b;
    b.origin = {3, 0, 0};
    DT_Vec3 v, pa, pb;
    // Captures the placements and results by reference: a change to b.origin or v outside takes
    // effect in the next call, and v may hold the outcome of the last one, so it is set anew each
    // time.
    const auto meet = [&](double marginA, double marginB) {
        const DT_Margin first({marginA, marginA, marginA}), second({marginB, marginB, marginB});
        return Convex_margin_penetration_depth({ball, a, first}, {ball, b, second}, v, pa, pb);
    };
    v = {1, 0, 0};
    // The balls leave a gap of 3 - 1 - 1 = 1. Margins of 0.7 and 0.5 bridge it, with points at 1 +
    // 0.7 = 1.7 and 3 - 1 - 0.5 = 1.5; 0.4 and 0.5 add up to only 0.9.
    EXPECT_TRUE(meet(0.7, 0.5));
    EXPECT_NEAR(pa.x, 1.7, 1e-6);
    EXPECT_NEAR(pb.x, 1.5, 1e-6);
    v = {1, 0, 0};
    EXPECT_FALSE(meet(0.4, 0.5));
    // Concentric bodies have a depth too.
    b.origin = {};
    v = {};
    EXPECT_TRUE(meet(0, 0));
    // Every direction out is equally short, 1 + 1 = 2, so only the length can be checked, and
    // loosely.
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
        // Squaring gives a t² + 2 b t + c = 0. For s = (-5, 0, 0) and d = (10, 0, 0), a = 100, b =
        // -50, c = 21 and the discriminant is 400, so t = (50 - 20) / 100 = 0.3, where the centres
        // are 2 apart.
        const double a = d.length2(), b = Dot(s, d), c = s.length2() - 4, discriminant = b * b - a * c;
        // Leaves out near grazes and starts that almost touch. The discriminant over a is 4 minus
        // the squared distance of the line from the centre, so dividing by a makes the bound
        // independent of the length of the cast.
        if (std::abs(discriminant) < 1e-2 * a || std::abs(c) < 1e-3) continue;
        // A negative c means the balls overlap at the start, and the touch is at 0. The max keeps
        // the root defined on a miss, where t goes unused.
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

// Whole numbers make rays meet edges and corners of the search's own planes.
TEST(Convex, SearchesForRaysEndSoon) {
    // Overrides SupportPoint alone, so RayCast runs the general search of DT_Convex and can be
    // compared with the box's own answer. The throw turns an endless search into a failure. It
    // keeps a reference, so the box must outlive it.
    struct CountedBox : DT_Convex {
        explicit CountedBox(const DT_Box& b) : box(b) {}
        DT_Vec3 SupportPoint(const DT_Vec3& v) const override {
            if (++calls > 50) throw std::runtime_error("the search doesn't end");
            return box.SupportPoint(v);
        }
        const DT_Box& box;
        mutable int calls = 0;
    };
    const auto expectSame = [](const DT_Box& box, const DT_Vec3& source, const DT_Vec3& target) {
        double found = 1, own = 1;
        DT_Vec3 normal;
        // A fresh temporary for each cast starts the count at 0 again.
        const bool hit = CountedBox(box).RayCast(source, target, found, normal);
        if (hit) { // grazes may be missed, but nothing else, and no hit is invented
            EXPECT_TRUE(box.RayCast(source, target, own, normal));
            EXPECT_NEAR(found, own, 1e-9);
        } else {
            // After a miss, a box smaller by a billionth must be missed as well; only a ray that
            // merely grazes the full box gets past this.
            EXPECT_FALSE(DT_Box(box.half * (1 - 1e-9)).RayCast(source, target, own, normal));
        }
        return hit;
    };
    // Both fixed rays enter at 0.5: this one through y = -1 on its way from -5 to 3, the next
    // through z = 2 on its way from 6 to -2.
    EXPECT_TRUE(expectSame(DT_Box({2, 1, 2}), {0, -5, -4}, {0, 3, 5}));
    EXPECT_TRUE(expectSame(DT_Box({4, 3, 2}), {-4, 0, 6}, {6, 0, -2}));
    Random random(5);
    const auto whole = [&](double low, double high) { return std::floor(random(low, high)); };
    for (int i = 0; i < 20000; ++i) {
        const DT_Box box({whole(1, 5), whole(1, 5), whole(1, 5)});
        const DT_Vec3 source{whole(-8, 9), whole(-8, 9), whole(-8, 9)};
        expectSame(box, source, {whole(-8, 9), whole(-8, 9), whole(-8, 9)});
    }
}

TEST(Convex, CastsTellWhenContactBeginsAndEnds) {
    const DT_Box resting({1, 1, 1}), moving({1, 1, 1});
    DT_CastInterval interval;
    // The boxes touch while their centres differ by at most 1 + 1 = 2 on each axis. From x = -6 to
    // 4 the way is 10 long, so -2 is reached at 0.4 and 2 at 0.8.
    const struct {
        DT_Vec3 source, target;
        double entry, exit;
    } cases[] = {
        {{-6, 0, 0}, {4, 0, 0}, 0.4, 0.8}, // through
        {{-1, 0, 0}, {1, 0, 0}, 0, 1},     // never apart
        {{-6, 0, 0}, {-2, 0, 0}, 1, 1},    // touches at the end
        {{0, 0, 0}, {0, 8, 0}, 0, 0.25},   // leaves
    };
    for (const auto& c : cases) {
        ASSERT_TRUE(GetCastInterval(resting, moving, c.source, c.target, interval));
        EXPECT_NEAR(interval.entry, c.entry, 1e-9);
        EXPECT_NEAR(interval.exit, c.exit, 1e-9);
    }
    EXPECT_FALSE(GetCastInterval(resting, moving, {-6, 2.001, 0}, {4, 2.001, 0}, interval));
}

// Corners at whole numbers let the separating axes be compared exactly.
TEST(Convex, TrianglesMeetUnlessAnAxisSeparatesThem) {
    Random random(6);
    DT_Vec3 p[6];
    DT_VertexBase base;
    base.points = reinterpret_cast<const char*>(p);
    const uint32_t first[] = {0, 1, 2}, second[] = {3, 4, 5};
    // The triangles are built once and must read their corners through base, so that they follow p
    // as each round rewrites it in place.
    const DT_Triangle a(base, first), b(base, second);
    int meetings = 0;
    for (int i = 0; i < 20000; ++i) {
        for (DT_Vec3& q : p)
            for (int k = 0; k < 3; ++k) q[k] = 1000 + std::floor(random(-4, 5));
        const DT_Vec3 normalA = Cross(p[1] - p[0], p[2] - p[0]), normalB = Cross(p[4] - p[3], p[5] - p[3]);
        // Corners on one line give no normal, and the axes made from it would vanish.
        if (normalA == DT_Vec3() || normalB == DT_Vec3()) continue;
        // Seventeen candidates: the two normals, six directions in the planes across an edge,
        // which decide for coplanar triangles, and nine products of an edge from each. Parallel
        // edges yield zero vectors, which the loop below skips.
        std::vector<DT_Vec3> axes{normalA, normalB};
        for (int j = 0; j < 3; ++j) {
            const DT_Vec3 edge = p[(j + 1) % 3] - p[j];
            axes.push_back(Cross(normalA, edge));
            axes.push_back(Cross(normalB, p[3 + (j + 1) % 3] - p[3 + j]));
            for (int k = 0; k < 3; ++k) axes.push_back(Cross(edge, p[3 + (k + 1) % 3] - p[3 + k]));
        }
        double gap = -1; // above 0 when they are apart, 0 when they only touch
        // The lowest value of one triangle minus the highest of the other, tried both ways round.
        // The axes aren't scaled to length 1, so only the sign of gap has a meaning.
        for (const DT_Vec3& axis : axes)
            if (axis != DT_Vec3())
                gap = std::max({gap, -a.SupportValue(-axis) - b.SupportValue(axis),
                                -b.SupportValue(-axis) - a.SupportValue(axis)});
        DT_Vec3 v, pa, pb;
        const bool met = Convex_intersect(a, b, v);
        ASSERT_EQ(met, gap <= 0) << i;
        const double dist2 = Convex_closest_points(a, b, 1e6, pa, pb);
        if (met) {
            ++meetings;
            EXPECT_EQ(v, DT_Vec3());
            ASSERT_NEAR(dist2, 0, 1e-12);
            DT_Vec3 start;
            ASSERT_TRUE(Convex_common_point(a, b, start, pa, pb));
            ASSERT_NEAR((pa - pb).length(), 0, 1e-6);
        } else {
            // The closest points lie on parallel planes that hold the triangles apart.
            const DT_Vec3 apart = pa - pb;
            ASSERT_NEAR(apart.length2(), dist2, 1e-9);
            ASSERT_NEAR(-a.SupportValue(-apart) - b.SupportValue(apart), dist2, 1e-6 * (1 + dist2));
            ASSERT_GT(Dot(v, -b.SupportPoint(v) + a.SupportPoint(-v)), 0); // v separates
            // Marks pa to show that a query that exceeds its limit leaves the output alone. With a
            // limit of 0, any gap is too far.
            pa = {7, 7, 7};
            ASSERT_EQ(Convex_closest_points(a, b, 0, pa, pb), DT_Infinite);
            ASSERT_EQ(pa, (DT_Vec3{7, 7, 7}));
        }
    }
    EXPECT_GT(meetings, 2000);
}

// The search meets ever longer and thinner simplices there.
TEST(Convex, SmallBallsMeetLargeTriangles) {
    Random random(8);
    const uint32_t corners[] = {0, 1, 2};
    for (double size : {100., 1000., 10000.}) {
        const DT_Vec3 points[] = {{-size, -size, 0}, {size, -size, 0}, {0, size, 0}};
        DT_VertexBase base;
        base.points = reinterpret_cast<const char*>(points);
        const DT_Triangle triangle(base, corners);
        for (int i = 0; i < 2000; ++i) {
            const DT_Sphere ball(random(0.1, 3));
            DT_Placement placement;
            // Within size / 5 of the middle the centre is well inside the outline of the triangle,
            // so the height alone decides; at most 0.99 of the radius, it ensures a meeting.
            placement.origin = random.point(size / 5);
            placement.origin.z = ball.radius * random(-0.99, 0.99);
            const DT_Transform placed(placement, ball);
            DT_Vec3 v, pa, pb;
            ASSERT_TRUE(Convex_intersect(placed, triangle, v)) << size << ' ' << ball.radius;
            ASSERT_NEAR(Convex_closest_points(placed, triangle, 1e6, pa, pb), 0, 1e-6);
        }
    }
}

// Only the height of its lowest point decides about a slender part above the middle of a table.
TEST(Convex, SlenderPartsMeetALargeBox) {
    Random random(9);
    const DT_Box table({5000, 5000, 50});
    DT_Placement below;
    // Puts the top face of the table at z = 0.
    below.origin = {0, 0, -50};
    const DT_Transform placedTable(below, table);
    const DT_Cylinder rod(0.5, 40);
    for (int i = 0; i < 100000; ++i) {
        const double angle = random(0, 3.2), c = std::cos(angle), s = std::sin(angle);
        DT_Placement placement;
        const double basis[3][3] = {{c, 0, s}, {0, 1, 0}, {-s, 0, c}},
                     turned[3][3] = {{1, 0, 0}, {0, c, -s}, {0, s, c}};
        // Odd rounds turn the rod about the y axis, even rounds about the x axis.
        const auto& chosen = i % 2 ? basis : turned;
        std::copy(&chosen[0][0], &chosen[0][0] + 9, &placement.basis[0][0]);
        placement.origin = random.point(3000);
        // The height must be 0 before the support value is taken, as that value then tells how far
        // the rod reaches below its centre; adding gap sets the lowest point at exactly z = gap.
        placement.origin.z = 0;
        const double gap = random(-1, 1);
        if (std::abs(gap) < 1e-3) continue; // touches, as far as shapes of this size can tell
        placement.origin.z = gap + DT_Transform(placement, rod).SupportValue({0, 0, -1});
        const DT_Transform placed(placement, rod);
        DT_Vec3 v, pa, pb;
        ASSERT_EQ(Convex_intersect(placed, placedTable, v), gap <= 0) << i << ' ' << gap;
        const double distance = std::sqrt(Convex_closest_points(placed, placedTable, 1e6, pa, pb));
        ASSERT_NEAR(distance, std::max(gap, 0.), 1e-4 + 1e-3 * gap * gap) << i;
    }
}

// Compares support values rather than points, since several corners may be equally far along v.
// The hull is built on the memory of points, which must stay in place meanwhile. A failed ASSERT
// leaves only this helper, and the calling test goes on.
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
    // Small counts and the flat variant, with all points at z = 1, give hulls without volume. From
    // the seventh point on, each seventh is drawn in towards the middle, to supply points inside
    // the hull.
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
    // Integer division gives each pair of points the same angle, one at z = 0 and one at z = 1:
    // twelve angles, 30 degrees apart.
    for (int i = 0; i < 24; ++i)
        prism.push_back({std::cos(i / 2 * M_PI / 6), std::sin(i / 2 * M_PI / 6), double(i % 2)});
    ExpectHullOf(prism, random);
    std::vector<DT_Vec3> disc; // with the square of its size in neighbours it would fill gigabytes
    for (int i = 0; i < 30000; ++i)
        disc.push_back({std::cos(i * M_PI / 15000), std::sin(i * M_PI / 15000), 0});
    ExpectHullOf(disc, random);

    std::vector<DT_Vec3> roof; // many edges meet at both ends of its ridge
    // Two rings of 40 points, the upper one turned by half a step, are each split and pulled 3
    // apart along x. The ridge ends added below stand over the centres of the half circles, so
    // each end sees many rim points.
    for (int i = 0; i < 80; ++i) {
        const double angle = i * M_PI / 20 + (i < 40 ? 0 : M_PI / 40), x = std::cos(angle);
        roof.push_back({x + (x > 0 ? 3 : -3), std::sin(angle), i < 40 ? -1. : 0.});
    }
    roof.push_back({0, 0, -2});
    roof.push_back({-3, 0, 3});
    roof.push_back({3, 0, 1});
    ExpectHullOf(roof, random);
}

} // namespace
