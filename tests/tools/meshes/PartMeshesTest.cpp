/*
 * Turns solid definitions into meshes with a visitor and checks that the result is closed and has
 * the right volume. A positive offset takes material off all round and a negative one adds it.
 * Revolved solids are also tested one step earlier, at the offset profile and at the mirrored
 * section. Expected volumes come from formulas, from thin slices or from shifted planes, never
 * from the mesher itself. Random cases use fixed seeds and print the run on failure.
 */
#include "tests/Thrown.h"
#include "tests/tools/meshes/Bodies.h"
#include "tests/tools/profiles/Outlines.h"
#include "tools/qxRevolvedToolApproximationHelpers.h"
#include "tools/qxSolidDefinitionVisitors.h"
#include "tools/qxToolPartMeshCreator.h"

#include <gtest/gtest.h>
#include <numeric>
#include <random>

using namespace cadcam;

namespace {

using bodies::IsClosed;
using bodies::Plane;
using profiles::Chain;
using Corner = qxTPoint2d<double>;
using Corners = std::vector<Corner>;
using Offsetter = qxRevolvedToolApproximationHelpers<double>;

// The solid calls back the creator's method for its own type, which builds the mesh. The mesh is
// returned by value because the creator ends with this function.
template<class T> qxTMesh<T> MeshOf(const qxSolidDefinition<T>& solid, T offset, T tolerance = T(0.001)) {
    qxToolPartMeshCreator<T> creator(offset, tolerance);
    solid.Accept(creator);
    return creator.GetMesh();
}

TEST(CloseAndRebasePolyLine, MirrorsTheProfile) {
    // The right half is followed by its mirror image in reverse order and by the first point
    // again. Points on the axis are not doubled, and a point between others on the axis, such as
    // (0, 4), disappears. Whether the profile was already closed makes no difference.
    const Corners upright{{0, 0}, {5, 0}, {5, 9}, {0, 9}, {-5, 9}, {-5, 0}, {0, 0}};
    const struct {
        Corners profile, section;
    } cases[]{{{}, {}},
              {{{5, 0}}, {{5, 0}, {-5, 0}, {5, 0}}},
              {{{0, 0}, {5, 0}, {5, 9}, {0, 9}}, upright},
              {{{5, 0}, {5, 9}}, {{5, 0}, {5, 9}, {-5, 9}, {-5, 0}, {5, 0}}},
              {{{5, 0}, {5, 9}, {0, 9}, {0, 0}, {5, 0}}, upright},
              {{{0, 0}, {5, 0}, {5, 9}, {0, 9}, {0, 4}, {0, 0}}, upright}};
    for (const auto& c : cases) {
        // The section starts with a stray point to show that old content is replaced, also when
        // the profile is empty.
        auto section = misc::MakeAuto<qx2dPolyLine<double>>(Corners{{1, 1}});
        qxCloseAndRebasePolyLine(qx2dPolyLine<double>(c.profile), section);
        EXPECT_EQ(section->GetPoints(), c.section) << &c - cases;
    }
}

// Of discs of random radii on top of each other: a point stays in the body as long as a ball around it does.
TEST(OffsetProfile, MovesTheSurface) {
    std::mt19937 random(3);
    std::uniform_real_distribution<> radius(1, 20), height(1, 10), distance(-3, 4);
    for (int run = 0; run < 25; ++run) {
        // Each disc adds its lower and its upper outer corner, so the upper ones stand at the even
        // indices 2 to 10. getRadius relies on this: it returns the radius of the first disc whose
        // top lies above z.
        Corners outline{{0, 0}};
        for (int disc = 0; disc < 5; ++disc) {
            outline.push_back({radius(random), outline.back().y});
            outline.push_back({outline.back().x, outline.back().y + height(random)});
        }
        outline.push_back({0, outline.back().y});
        const double offset = distance(random), top = outline.back().y;

        constexpr int steps = 1000;
        // A body that grows also needs slices below 0 and above its top. With an offset of -3 they
        // run from -3 to top + 3.
        const double low = std::min(offset, 0.0), step = (top - 2 * low) / steps;
        const auto getRadius = [&](double z) {
            if (z < 0 || z > top) return 0.0;
            for (std::size_t i = 2; i < outline.size(); i += 2)
                if (z < outline[i].y) return outline[i].x;
            return 0.0;
        };
        std::vector<double> radii;
        for (int i = 0; i < steps; ++i) radii.push_back(getRadius(low + (i + 0.5) * step));
        double expected = 0;
        // Rounded down, so that k * step does not exceed the offset and the root below stays real.
        const int reach = int(std::abs(offset) / step);
        for (int i = 0; i < steps; ++i) {
            double r = radii[std::size_t(i)];
            for (int k = -reach; k <= reach; ++k) {
                // Beyond the slices the radius is 0. When shrinking, these empty neighbours pull r
                // below zero near the ends, which takes the offset off top and bottom too. When
                // growing, only slices that hold material may push the wall outwards.
                const double other = i + k < 0 || i + k >= steps ? 0 : radii[std::size_t(i + k)];
                const double across = std::sqrt(offset * offset - k * k * step * step);
                // A ball around a point on the wall reaches across by sqrt(offset² - distance²) at
                // a slice that far away. With an offset of 2, a wall at radius 5 in the same slice
                // allows 5 - 2 = 3, while one at a distance of 2 still allows its full 5. The
                // smallest limit counts when shrinking and the largest reach when growing.
                r = offset > 0 ? std::min(r, other - across) : other > 0 ? std::max(r, other + across) : r;
            }
            expected += M_PI * std::pow(std::max(r, 0.0), 2) * step;
        }

        const auto moved = Offsetter::OffsetProfile(Chain(outline), 0.01, offset, false);
        const double whole = profiles::GetVolume(Chain(outline));
        // The tolerance is a share of the original volume, as a share of a body that has almost
        // vanished would be too strict for slices and flattened arcs.
        EXPECT_NEAR(profiles::GetVolume(moved), expected, 0.02 * whole) << run << " " << offset;

        const auto mesh = MeshOf<double>(qxRevolvedSolidDefinition<double>(Chain(outline), 1), offset, 0.01);
        EXPECT_EQ(mesh.GetTriangles().empty(), moved.GetElements().empty());
        // Nothing is left to measure, and IsClosed would reject an empty mesh.
        if (mesh.GetTriangles().empty()) continue;
        EXPECT_TRUE(IsClosed(mesh)) << run;
        EXPECT_NEAR(bodies::GetVolume(mesh), expected, 0.02 * whole) << run;
    }
}

TEST(OffsetProfile, SpecialCases) {
    const Corners cylinder{{0, 0}, {5, 0}, {5, 9}, {0, 9}};
    const auto offset = [&](const Corners& corners, double distance, bool sharp = false) {
        return profiles::Corners(Offsetter::OffsetProfile(Chain(corners), 0.01, distance, sharp));
    };
    // An offset this small returns the corners exactly as they were, without any rounding.
    EXPECT_EQ(offset(cylinder, 1e-13), cylinder);
    EXPECT_TRUE(offset({}, 1).empty());
    // 4.5 is half the height of 9, so top and bottom just meet and the result is empty, not flat.
    // An offset of 6 exceeds the radius of 5.
    EXPECT_TRUE(offset(cylinder, 4.5).empty());
    EXPECT_TRUE(offset(cylinder, 6).empty());
    // With sharp corners the cylinder keeps its four points, each moved by 1. Without them the
    // outer corners become arcs, hence the many points in the last check.
    const auto sharp = offset(cylinder, -1, true);
    ASSERT_EQ(sharp.size(), 4u);
    for (std::size_t i = 0; i < 4; ++i)
        EXPECT_LT((sharp[i] - Corners{{0, -1}, {6, -1}, {6, 10}, {0, 10}}[i]).Length(), 1e-9);
    EXPECT_GT(offset(cylinder, -1).size(), 10u);
}

// A wheel on a hub: the web vanishes first, and nothing is left between hub and rim.
TEST(PartMesh, HubAndRimStandApart) {
    // The hub has radius 5, the rim runs from 20 to 26, and both are 10 high; the web between them
    // is 2 thick. Taking 1.5 off each side removes the web and leaves a hub of radius 3.5 and a
    // rim from 21.5 to 24.5, both 7 high.
    const Corners wheel{{0, 0},   {5, 0},   {5, 4},  {20, 4}, {20, 0}, {26, 0},
                        {26, 10}, {20, 10}, {20, 6}, {5, 6},  {5, 10}, {0, 10}};
    const auto mesh = MeshOf<double>(qxRevolvedSolidDefinition<double>(Chain(wheel), 1), 1.5);
    EXPECT_TRUE(IsClosed(mesh));
    const double volume = M_PI * 7 * (3.5 * 3.5 + 24.5 * 24.5 - 21.5 * 21.5);
    EXPECT_NEAR(bodies::GetVolume(mesh), volume, 0.02 * volume);
    for (const auto& t : mesh.GetTriangles()) {
        double inner = 99, outer = 0;
        for (const auto corner : t.point) {
            const double r = std::hypot(mesh.GetPoints()[corner].x, mesh.GetPoints()[corner].y);
            inner = std::min(inner, r);
            outer = std::max(outer, r);
        }
        // A triangle reaching from hub to rim would have corners on both sides of the gap. The
        // volume alone might not show it if it were thin enough.
        EXPECT_TRUE(outer < 5 || inner > 20) << inner << " " << outer;
    }
}

TEST(PartMesh, Wires) {
    // The wire has a diameter of 1. At length 3 it is a rod of 2.5 with a half ball of radius 0.5,
    // whose volume is pi / 12. A length of 0.4 has no room for the half ball and remains a plain
    // cylinder. An infinite wire ignores its length and spans -10000 to 10000.
    const struct {
        double length;
        bool infinite;
        double low, high, volume;
    } cases[]{{0.4, false, 0, 0.4, M_PI / 4 * 0.4},
              {3, false, 0, 3, M_PI / 4 * 2.5 + M_PI / 12},
              {3, true, -10000, 10000, M_PI / 4 * 20000}};
    for (const auto& c : cases) {
        const auto mesh =
            MeshOf<double>(qxWireSolidDefinition<double>(1, c.length, 1, c.infinite), 0, 0.0001);
        EXPECT_TRUE(IsClosed(mesh));
        EXPECT_NEAR(bodies::GetVolume(mesh), c.volume, 0.005 * c.volume);
        EXPECT_EQ(mesh.ComputeBoundingBox().min.z, c.low);
        EXPECT_EQ(mesh.ComputeBoundingBox().max.z, c.high);
    }
}

TEST(PartMesh, OtherSolids) {
    const qxTMesh<double> cube = MeshOf<double>(qxWireSolidDefinition<double>(1, 1, 2, false), 0);
    // A solid that is already a mesh comes back unchanged, and the offset of 0.3 has no effect on
    // it.
    EXPECT_TRUE(MeshOf<double>(qxMeshSolidDefinition<double>(cube), 0.3) == cube);
    // Turning solids without an outline cannot be meshed; the two kinds fail with different codes.
    EXPECT_EQ(Thrown([] { MeshOf<double>(qxTurningSolidDefinition<double>(1), 0); }).code, 2030u);
    EXPECT_EQ(Thrown([] { MeshOf<double>(qxContourTurningSolidDefinition<double>(1), 0); }).code, 3414u);
}

// Every outline must repeat its first corner, as nothing is closed here. The start shifts the
// plate along its normal, and the sweep may lean away from that normal.
template<class T>
qxExtrudedSolidDefinition<T> MakePlate(const std::vector<std::vector<qxTPoint2d<T>>>& outlines,
                                       const qxTPoint3d<T>& normal, const qxTPoint3d<T>& sweep, T start = 0) {
    qxExtrudedPolylineProfile<T> profile;
    for (const auto& outline : outlines) profile.contours.emplace_back(outline);
    profile.planeOffset = start;
    profile.planeNormal.SetPoint(normal);
    return {profile, qx3dPoint<T>(sweep.x, sweep.y, sweep.z), 1};
}

TEST(ExtrudedSolidMesh, StandsInItsBox) {
    const std::vector<Corners> plate{{{0, 0}, {4, 0}, {4, 2}, {0, 2}, {0, 0}}};
    for (const qxTPoint3d<double> normal :
         {qxTPoint3d<double>(1, 0, 0), qxTPoint3d<double>(0, 1, 0), qxTPoint3d<double>(0, 0, 1)})
        for (const double length : {1.0, -3.0})
            for (const double lean : {0.0, 0.5}) {
                // The volume stays 8 * |length| for each normal, so the sweep is counted in the
                // plate's own directions and not in those of space. Leaning does not change it,
                // since only the height over the base matters, and a negative length sweeps the
                // other way without turning the mesh inside out.
                const auto solid = MakePlate<double>(plate, normal, {lean, 0, length}, 7);
                const auto mesh = MeshOf<double>(solid, 0);
                EXPECT_TRUE(IsClosed(mesh));
                EXPECT_NEAR(bodies::GetVolume(mesh), 8 * std::abs(length), 1e-9);
                EXPECT_EQ(mesh.ComputeBoundingBox().min, solid.GetBoundingBox().min);
                EXPECT_EQ(mesh.ComputeBoundingBox().max, solid.GetBoundingBox().max);
                // The outline shrinks within its own plane and the height separately, whether the
                // sweep leans or not. For a length of -3 that is 3.5 * 1.5 * 2.5 = 13.125.
                EXPECT_NEAR(bodies::GetVolume(MeshOf<double>(solid, 0.25)),
                            3.5 * 1.5 * (std::abs(length) - 0.5), 1e-9);
            }
}

// Convex plates, which shrink as the planes around them do and grow by their rim and rounded corners.
TEST(ExtrudedSolidMesh, RandomPlates) {
    std::mt19937 random(11);
    std::uniform_real_distribution<> any(0, 1);
    for (int run = 0; run < 100; ++run) {
        std::vector<double> angles(8);
        for (double& angle : angles) angle = 2 * M_PI * any(random);
        // Sorted angles on an ellipse give a convex outline that runs counterclockwise. Both the
        // outward normals and the positive area below depend on that order.
        std::ranges::sort(angles);
        Corners outline;
        for (const double angle : angles) outline.push_back({9 * std::cos(angle), 5 * std::sin(angle)});
        outline.push_back(outline.front());
        double area = 0, length = 0;
        std::vector<Plane> planes{{{0, 0, 1}, {0, 0, 3}}, {{0, 0, -1}, {0, 0, 0}}};
        for (std::size_t i = 1; i < outline.size(); ++i) {
            const Corner &p = outline[i - 1], &q = outline[i], edge = q - p;
            planes.push_back({{edge.y, -edge.x, 0}, {p.x, p.y, 0}});
            area += Cross(p, q) / 2;
            length += edge.Length();
        }
        // Every second outline runs clockwise, and the mesh must not depend on it. The reversal
        // comes after the planes and the area, which need the original order.
        if (run % 2) std::ranges::reverse(outline);
        const auto solid = MakePlate<double>({outline}, {0, 0, 1}, {0, 0, 3});

        const double offset = any(random);
        // Moves each plane inwards. The sides may pass each other, in which case the expected
        // volume is zero and an empty mesh is accepted.
        for (Plane& plane : planes) plane.offset -= offset;
        const auto small = MeshOf<double>(solid, offset);
        const double volume = bodies::SumPyramids(planes);
        EXPECT_NEAR(bodies::GetVolume(small), volume, 1e-6) << run;
        EXPECT_TRUE(small.GetTriangles().empty() || IsClosed(small)) << run;
        const auto large = MeshOf<double>(solid, -offset, 1e-5);
        EXPECT_TRUE(IsClosed(large)) << run;
        // Growing adds a strip along the rim and, at the corners, sectors that together make one
        // full circle. The ends move out flat by the offset, so the edges between sides and ends
        // are not rounded.
        EXPECT_NEAR(bodies::GetVolume(large),
                    (area + length * offset + M_PI * offset * offset) * (3 + 2 * offset), 0.01);
    }
}

TEST(ExtrudedSolidMesh, FallsApartAndClosesUp) {
    // Two squares of 6 joined by a bar of 1, and a ring with a slit of 1.
    const Corners dumbbell{{0, 0}, {6, 0},   {6, 2.5}, {9, 2.5}, {9, 0}, {15, 0}, {15, 6},
                           {9, 6}, {9, 3.5}, {6, 3.5}, {6, 6},   {0, 6}, {0, 0}};
    // The bar is 1 wide and loses 1 from each side, so it vanishes. The squares shrink from 6 to 4
    // and the height from 4 to 2. The tolerance covers small bulges of up to 0.13 that stay where
    // the bar was attached.
    const auto apart = MeshOf<double>(MakePlate<double>({dumbbell}, {0, 1, 0}, {0, 0, 4}), 1);
    EXPECT_TRUE(IsClosed(apart));
    EXPECT_NEAR(bodies::GetVolume(apart), 2 * 4 * 4 * 2, 1.5);
    // x = 7.5 lies in the middle of the former bar, so each triangle must have all its corners on
    // one side of it.
    for (const auto& t : apart.GetTriangles()) {
        const auto isLeft = [&](std::uint32_t corner) { return apart.GetPoints()[corner].x < 7.5; };
        EXPECT_EQ(isLeft(t.point[0]), isLeft(t.point[1]));
        EXPECT_EQ(isLeft(t.point[0]), isLeft(t.point[2]));
    }

    const Corners ring{{0, 0},   {20, 0},    {20, 9.5},  {15, 9.5}, {15, 5}, {5, 5}, {5, 15},
                       {15, 15}, {15, 10.5}, {20, 10.5}, {20, 20},  {0, 20}, {0, 0}};
    // Both sides of the slit grow by 1, so it closes and a hole of 8 remains inside a square of
    // 22. The outer corners are rounded by a radius of 1 and lose 4 - pi in all. The height grows
    // to 4 + 2 = 6.
    const auto closed = MeshOf<double>(MakePlate<double>({ring}, {0, 0, 1}, {0, 0, 4}), -1, 1e-4);
    EXPECT_TRUE(IsClosed(closed));
    EXPECT_NEAR(bodies::GetVolume(closed), (22 * 22 - 8 * 8 - (4 - M_PI)) * 6, 1);

    // Thinner than what is taken off: flat, in the middle.
    const auto flat = MeshOf<double>(MakePlate<double>({ring}, {0, 0, 1}, {0, 0, 1}, 5), 1);
    // The plate lies between 5 and 6 and should lose 1 on each side. It collapses to its middle
    // plane at 5.5 instead of turning inside out.
    EXPECT_EQ(flat.ComputeBoundingBox().min.z, 5.5);
    EXPECT_EQ(flat.ComputeBoundingBox().max.z, 5.5);
}

// Rectangles with round corners, turned anyhow, whose numbers have as many decimals as drawings give.
TEST(ExtrudedSolidMesh, ArcsWithRoundedNumbers) {
    std::mt19937 random(4);
    std::uniform_real_distribution<> size(10, 40), degrees(0, 90);
    for (int run = 0; run < 200; ++run) {
        // The factor runs from 100 to 100000, so coordinates are rounded to between two and five
        // decimals. Lines and arcs then meet only approximately, and the coarser the rounding, the
        // larger the gaps.
        const double decimals = std::pow(10, 2 + run % 4), width = size(random), height = size(random),
                     radius = 2, turn = degrees(random), angle = turn * M_PI / 180;
        const auto round = [&](double number) { return std::round(number * decimals) / decimals; };
        const auto place = [&](double x, double y) {
            return Corner(round(x * std::cos(angle) - y * std::sin(angle)),
                          round(x * std::sin(angle) + y * std::cos(angle)));
        };
        const double right = width - radius, top = height - radius;
        // Side i runs from ends[2 * i] to ends[2 * i + 1] and is followed by the arc around
        // centers[i]. Both lists go counterclockwise from the bottom edge, and this order has to
        // stay the same in both.
        const Corners centers{place(right, radius), place(right, top), place(radius, top),
                              place(radius, radius)},
            ends{place(radius, 0),     place(right, 0),       place(width, radius), place(width, top),
                 place(right, height), place(radius, height), place(0, top),        place(0, radius)};
        qx2dContour<double> outline;
        for (int side = 0; side < 4; ++side) {
            // Each arc starts a quarter turn after the one before. fmod brings the start back into
            // one turn: side 3 at a turn of 45 gives 585, hence 225.
            outline.AddGeometry(misc::MakeAuto<qx2dLine<double>>(ends[2 * side], ends[2 * side + 1]));
            outline.AddGeometry(misc::MakeAuto<qx2dArc<double>>(
                centers[side], radius, round(std::fmod(270 + 90 * side + turn, 360)), 90.0));
        }
        // The contour check of turning inserts has to put up with the same rounding gaps as the
        // mesh.
        EXPECT_NO_THROW(qxContourTurningSolidDefinition<double>(outline, 3, 1, 0, 1)) << run;
        qxExtrudedContourProfile<double> profile;
        profile.contours.push_back(outline);
        const auto mesh =
            MeshOf<double>(qxExtrudedSolidDefinition<double>(profile, qx3dPoint<double>(0, 0, 3), 1), 0);
        EXPECT_TRUE(IsClosed(mesh)) << run;
        EXPECT_NEAR(bodies::GetVolume(mesh), 3 * (width * height - (4 - M_PI) * radius * radius), 3) << run;
    }
}

TEST(PartMesh, InSinglePrecision) {
    // The same shrinking plate as in double precision, 2.625 in volume, with a wider tolerance.
    // The disc loses 1 all round, which leaves radius 4 and height 7.
    const auto plate = MakePlate<float>({{{0, 0}, {4, 0}, {4, 2}, {0, 2}, {0, 0}}}, {0, 0, 1}, {0, 0, 1});
    EXPECT_NEAR(bodies::GetVolume(MeshOf<float>(plate, 0.25f)), 3.5 * 1.5 * 0.5, 1e-5);
    const qxRevolvedSolidDefinition<float> disc(Chain<float>({{0, 0}, {5, 0}, {5, 9}, {0, 9}}), 1);
    const auto mesh = MeshOf<float>(disc, 1);
    EXPECT_TRUE(IsClosed(mesh));
    EXPECT_NEAR(bodies::GetVolume(mesh), M_PI * 16 * 7, 2);
}

} // namespace
