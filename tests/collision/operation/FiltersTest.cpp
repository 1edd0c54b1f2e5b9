/*
 * Checks the steps that come before the exact tests of triangles: the overlap of triangle and box,
 * the boxes around primitives, the filter that offers candidate triangles, and the cached grid it
 * searches. Each is held against a slower, plainer method, such as clipping a polygon or asking
 * the primitive about every triangle. The rule behind the filter tests is that it may offer too
 * much but must never leave out a triangle that is touched, nor offer one twice in a pass. A
 * filter is started with a placement or a move and then advanced until AtEnd.
 */
#include "collision/operation/CollFilterBoxBased.h"
#include "collision/operation/TriangleBoxOverlap.h"
#include "collision/primitives/BoundingBoxFactory.h"
#include "collision/primitives/CollisionHollowGeometry.h"
#include "collision/primitives/qxCollTruncated.h"
#include "tests/collision/operation/Obstacles.h"

#include <gtest/gtest.h>

namespace {

using Primitive = std::unique_ptr<qxCollPrimitiveGeo>;

using Filters = Obstacles;

std::vector<Primitive> MakePrimitives() {
    const qxTolerance tolerance(measures::qxMetric, 0.01);
    std::vector<Primitive> all;
    all.push_back(std::make_unique<qxCollCylinder>(0, 3, 10, 1, tolerance));
    all.push_back(std::make_unique<qxCollCylinder>(15, 0.5, 20, 1, tolerance));
    all.push_back(std::make_unique<qxCollCone>(2, 2, 12, 6, 1, tolerance));
    all.push_back(std::make_unique<qxCollCone>(-3, 7, 0.01, 6, 1, tolerance));
    all.push_back(std::make_unique<qxCollSphere>(4, 5, tolerance));
    all.push_back(std::make_unique<qxCollTorus>(3, 8, 2, tolerance));
    all.push_back(std::make_unique<qxCollTruncatedSphere>(1, 6, tolerance, 2, 5, 1));
    all.push_back(std::make_unique<qxCollTruncatedTorus>(1, 9, 3, tolerance, 1, 4, 1));
    return all;
}

// The polygon that is left of the triangle when it is cut by the box's six sides.
bool IsClippedTriangleLeft(const TriangleCorners<double>& triangle, const Point& center, const Point& half) {
    std::vector<Point> polygon(triangle.begin(), triangle.end());
    // The two sides of each axis follow one another, the upper one first.
    for (int side = 0; side < 6; ++side) {
        const int axis = side / 2;
        const double sign = side % 2 ? -1 : 1;
        // How far a point lies within the side; negative means outside. With a half size of 1 and
        // a centre at 0, a point at 3 has the depth -2 for the upper side.
        const auto depth = [&](const Point& p) { return half[axis] - sign * (p[axis] - center[axis]); };
        std::vector<Point> left;
        for (std::size_t i = 0; i < polygon.size(); ++i) {
            const Point &p = polygon[i], &q = polygon[(i + 1) % polygon.size()];
            const double a = depth(p), b = depth(q);
            // Points exactly on a side are kept, so mere touching counts as overlap.
            if (a >= 0) left.push_back(p);
            // Adds the point where an edge crosses the side. With depths 1 and -3 that is 1 / 4 of
            // the way from p to q. Ends that lie on the side are left to the line above, which
            // would otherwise add them twice.
            if ((a > 0 && b < 0) || (a < 0 && b > 0)) left.push_back(p + (q - p) * (a / (a - b)));
        }
        polygon = left;
    }
    return !polygon.empty();
}

} // namespace

TEST_F(Filters, TrianglesAndBoxesOverlap) {
    int overlapping = 0;
    for (int i = 0; i < 20000; ++i) {
        const TriangleCorners<double> triangle{RandomPoint(4), RandomPoint(4), RandomPoint(4)};
        const Point center = RandomPoint(1), half(Random(0, 2), Random(0, 2), Random(0, 2));
        const bool expected = IsClippedTriangleLeft(triangle, center, half);
        overlapping += expected;
        ASSERT_EQ(IsTriangleOverlappingAxisAlignedBox(triangle, center, half), expected) << i;
        // Turns the box's axes by a quarter about z. With the half sizes in x and y swapped it is
        // the same box again, so the answer must be the same.
        const cadcam::qxMatrix<double, 3, 3> turned({0, 1, 0, -1, 0, 0, 0, 0, 1});
        ASSERT_EQ(IsTriangleOverlappingBox(triangle, center, turned, {half.y, half.x, half.z}), expected);
    }
    // Between a quarter and three quarters of the cases must overlap, so that a function with a
    // constant answer couldn't get through.
    EXPECT_GT(overlapping, 5000);
    EXPECT_LT(overlapping, 15000);
    const TriangleCorners<double> above{Point(0, 0, 1), Point(1, 0, 1), Point(0, 1, 1)};
    // The triangle lies in the plane of the box's top and counts as touching. Lowering the box by
    // as little as 1e-12 separates them, so no tolerance is hidden in the test.
    EXPECT_TRUE(IsTriangleOverlappingAxisAlignedBox<double>(above, {0, 0, 0}, {1, 1, 1}));
    EXPECT_FALSE(IsTriangleOverlappingAxisAlignedBox<double>(above, {0, 0, -1e-12}, {1, 1, 1}));
}

TEST_F(Filters, BoxesHoldWhatTheyAreMadeFor) {
    const qxTolerance tolerance(measures::qxMetric, 0.01);
    const auto boxOf = [](const qxCollPrimitiveGeo& primitive, const Point& axis) {
        return BoundingBoxFactory::CreateStatic(primitive, {{0, 0, 0}, axis, {0, 1, 0}});
    };
    // With the axis along x, the length of 10 shows up in x and the radius of 2 on both sides in y
    // and z.
    EXPECT_EQ(boxOf(qxCollCylinder(0, 2, 10, 1, tolerance), {1, 0, 0}),
              CollOptMesh::Box({0, -2, -2}, {10, 2, 2}));
    EXPECT_EQ(boxOf(qxCollTorus(0, 5, 1, tolerance), {0, 0, 1}), CollOptMesh::Box({-5, -5, 0}, {5, 5, 2}));
    // The first number is the sphere's lowest point and not its centre, so it spans 5 to 7.
    EXPECT_EQ(boxOf(qxCollSphere(5, 1, tolerance), {0, 0, 1}), CollOptMesh::Box({-1, -1, 5}, {1, 1, 7}));

    // Rims of a cylinder whose axis turns evenly, or is blended, while its tip travels.
    const qxCollCylinder cylinder(0, 5, 100, 1, tolerance);
    for (int i = 0; i < 200; ++i) {
        const Point axis0 = RandomPoint(1).GetNormalized();
        Point side = Cross(axis0, RandomPoint(1)).GetNormalized();
        // Up to 3 radians, just short of half a turn, where the way between the two axes would no
        // longer be definite.
        const double turn = Random(0, 3);
        const Point axis1 = axis0 * std::cos(turn) + side * std::sin(turn);
        const qxCollFramePair move(RandomPoint(50), RandomPoint(50), axis0, axis1, {1, 0, 0}, {1, 0, 0});
        const auto box = BoundingBoxFactory::CreateDynamic(cylinder, move);
        for (int k = 0; k < 200; ++k) {
            // Picks a moment of the move and a point on one of the two rims: radius 5, at height 0
            // for even k and 100 for odd k.
            const double t = Random(0, 1), angle = turn * t;
            // Odd runs turn the axis at an even rate, even runs use the move's own blend. One box
            // has to hold both.
            const Point axis = i % 2 ? axis0 * std::cos(angle) + side * std::sin(angle) : move.AxisAt(t),
                        across = Cross(axis, RandomPoint(1)).GetNormalized(),
                        p = move.start.origin + (move.end.origin - move.start.origin) * t +
                            axis * (k % 2 ? 100.0 : 0.0) + across * 5.0;
            for (int c = 0; c < 3; ++c) {
                // The slack covers rounding only; the box may be larger than needed but not
                // smaller.
                ASSERT_GE(p[c], box.min[c] - 1e-9) << i;
                ASSERT_LE(p[c], box.max[c] + 1e-9) << i;
            }
        }
    }
}

// Whatever a primitive touches is among the triangles that it is given, at places and along moves, in grids
// of every shape; and what lies far away isn't.
TEST_F(Filters, FindEveryTriangleThatIsTouched) {
    const auto primitives = MakePrimitives();
    struct {
        int count;
        double extent, size, thickness;
    } meshes[] = {{3000, 40, 4, 1}, {2000, 40, 60, 1}, {3000, 60, 2, 0}, {4000, 10, 0.5, 0.01}, {1, 5, 5, 1}};
    int touched = 0;
    std::size_t offered = 0, all = 0;
    for (const auto& m : meshes) {
        const CollOptMesh obstacle(*reporter, {MakeMesh(m.count, m.extent, m.size, m.thickness)});
        for (const auto order : {CollFilterBoxBased::FromMiddle, CollFilterBoxBased::Ascending}) {
            CollFilterBoxBased filter(obstacle, order);
            for (int i = 0; i < 40; ++i) {
                // A quarter of the runs keep their axis, a quarter tilt it slightly and the rest
                // turn it far.
                const double turn = i % 4 == 0 ? 0 : i % 4 == 1 ? 0.1 : 1;
                const Point axis = RandomPoint(1).GetNormalized(), start = RandomPoint(m.extent);
                const qxCollFramePair move(start, start + RandomPoint(30), axis,
                                           (axis + RandomPoint(turn)).GetNormalized(), {1, 0, 0}, {1, 0, 0});
                // There are eight primitives and three ways to start the filter, so within 24 runs
                // each primitive meets each way.
                const auto& primitive = primitives[i % primitives.size()];
                // Counts how often each triangle is offered.
                std::vector<int> found(obstacle.GetTriangles().size());
                const auto pass = [&] {
                    for (; !filter.AtEnd(); filter.MoveNext()) ++found[filter.GetCurrent()];
                };
                if (i % 3 == 0) {
                    // The primitive is placed as well as the filter, because CheckTriangle below
                    // is asked about the same place.
                    primitive->SetPosition(move.start);
                    filter.StartPosition(*primitive, move.start);
                    pass();
                } else if (i % 3 == 1) {
                    primitive->SetMovement(move);
                    filter.StartMove(*primitive, move);
                    pass();
                } else { // parts, which have many triangles in common
                    primitive->SetMovement(move);
                    // Begin opens one pass for all four parts. A triangle that was passed in one
                    // part must not come again in the next, which the count of at most 1 checks.
                    filter.Begin();
                    for (const double t : {0.0, 0.25, 0.5, 0.75}) {
                        filter.StartPart(*primitive, move.SubPair(t, t + 0.25), 0.1);
                        filter.AtEnd(); // what is found but not passed comes again
                        filter.StartPart(*primitive, move.SubPair(t, t + 0.25), 0.1);
                        pass();
                    }
                }
                all += found.size();
                for (std::size_t k = 0; k < found.size(); ++k) {
                    ASSERT_LE(found[k], 1);
                    offered += found[k];
                    // For moves this asks about the whole way, even where the filter was given it
                    // in quarters, so together the quarters must have offered every triangle
                    // touched.
                    if (!primitive->CheckTriangle(obstacle.GetTriangles()[k]).collides) continue;
                    ++touched;
                    ASSERT_EQ(found[k], 1) << m.count << ' ' << i << ' ' << k;
                    if (k % 7 == 0) {
                        // Reporting hits affects where later searches begin, and the runs that
                        // follow must still offer all they should.
                        filter.ReportHit();
                    }
                }
            }
        }
    }
    // The two limits guard the test itself: enough triangles have to be touched, and a filter that
    // simply offers everything would fail the second.
    EXPECT_GT(touched, 5000);
    EXPECT_LT(offered, all / 2);
}

TEST_F(Filters, StartWhereHitsWere) {
    const CollOptMesh obstacle(*reporter, {MakeMesh(2000, 20, 1)});
    CollFilterBoxBased filter(obstacle, CollFilterBoxBased::Ascending);
    const qxCollSphere ball(0, 15, qxTolerance(measures::qxMetric, 0.01));
    filter.StartPosition(ball, qxCollFrame());
    // Goes well into the candidates, so that finding the hit early the next time can't be due to
    // its usual place.
    for (int i = 0; i < 100; ++i) filter.MoveNext();
    const std::uint32_t hit = filter.GetCurrent();
    filter.ReportHit();
    filter.StartPosition(ball, qxCollFrame());
    std::uint32_t before = 0;
    for (; filter.GetCurrent() != hit; filter.MoveNext()) ++before;
    // Without the report it would take 100 steps to get there again.
    EXPECT_LT(before, 20u);

    while (!filter.AtEnd()) filter.MoveNext();
    EXPECT_TRUE(filter.AtEnd());
    EXPECT_THROW(filter.GetCurrent(), misc::qxException);
    qxCollFrame nowhere;
    // A position that isn't a number is refused instead of being turned into a place in the grid.
    nowhere.origin.x = std::numeric_limits<double>::quiet_NaN();
    EXPECT_THROW(filter.StartPosition(ball, nowhere), misc::qxException);
    // Far outside the mesh there are no candidates, and the filter is at its end at once.
    filter.StartPosition(ball, {{500, 0, 0}, {0, 0, 1}, {1, 0, 0}});
    EXPECT_TRUE(filter.AtEnd());
}

TEST_F(Filters, GridsAndTheirCache) {
    const MeshPtr mesh = MakeMesh(50, 10, 3);
    CollOptMeshCache cache(2);
    const auto obstacle = cache.GetOrCreate({mesh}, *reporter);
    // The same mesh must give the very same object, not an equal one that was built again.
    EXPECT_EQ(cache.GetOrCreate({mesh}, *reporter).Get(), obstacle.Get());
    EXPECT_EQ(obstacle->GetMesh()->GetTrianglesCount(), mesh->GetTrianglesCount());
    for (int i = 0; i < 20; ++i) cache.GetOrCreate({MakeMesh(5, 10, 3)}, *reporter);
    EXPECT_EQ(cache.GetCount(), 2u);
    // Twenty other meshes went through a cache of two in the meantime, yet this obstacle, which
    // the test still holds, is found again.
    EXPECT_EQ(cache.GetOrCreate({mesh}, *reporter).Get(), obstacle.Get());
    EXPECT_THROW(CollOptMesh(*reporter, {}), misc::qxException);

    // A long flat strip still has few triangles in each cubicle.
    cadcam::qxTMeshBuilder<double> strip(1e-12);
    // Makes a strip 3000 long and 1 wide. A grid with equal counts along its sides would waste
    // them on the short ones and crowd the long one.
    for (int i = 0; i < 30000; ++i)
        strip.AddTriangle({i * 0.1, 0, 0}, {i * 0.1 + 0.1, 0, 0}, {i * 0.1, 1, 0}, {0, 0, 1});
    const MeshPtr longMesh(new cadcam::qxTMesh<double>(measures::qxMetric));
    longMesh->AssignWeldingPoints(strip);
    const CollOptMesh grid(*reporter, {longMesh});
    std::size_t most = 0;
    const auto& counts = grid.GetGrid().counts;
    for (std::uint32_t x = 0; x < counts[0]; ++x)
        for (std::uint32_t y = 0; y < counts[1]; ++y)
            most = std::max(most, grid.GetCubicle({x, y, 0}).triangles.size());
    // With 30000 triangles and at most 10 in each, they must be spread over at least 3000
    // cubicles.
    EXPECT_LE(most, 10u);
}
