/*
 * Builds meshes for generic, turning, wire, revolved and Ravlin tools and compares them with
 * bodies whose size can be worked out by hand. Tools are mostly sent through MeshOf, where the
 * creator visits them and hands out the mesh; flags choose the parts and an offset shrinks them
 * from their sides. The results are judged by closedness, volume and bounding box. Some tests use
 * the revolved creator directly to look at its rings and profile, and the last one checks the
 * intersection of a line with a circle.
 */
#include "tests/Thrown.h"
#include "tests/misc/TempFolder.h"
#include "tests/tools/meshes/Bodies.h"
#include "tools/meshes/qxIntersectLineWithCircle.h"
#include "tools/qxEachTool.h"
#include "tools/qxRevolvedToolMeshCreator.h"
#include "tools/qxSolidDefinitionVisitors.h"
#include "tools/qxToolMeshCreator.h"

#include <gtest/gtest.h>
#include <random>

using namespace cadcam;

namespace {

using bodies::GetVolume;
using bodies::IsClosed;
using Matrix = qxMatrix<double, 4, 4>;

// Accept has to come before GetMesh, which throws while no tool has been visited, as a test below
// shows. The mesh is returned by value because the creator ends with this function.
template<class T = double>
qxTMesh<T> MeshOf(const qxTool& tool, double offset, int parts, double tolerance = 0.001) {
    qxToolMeshCreator<T> creator{T(tolerance), T(offset), std::uint32_t(parts)};
    tool.Accept(creator);
    return *creator.GetMesh();
}

template<class Part> Part MakeBox(double x, double y, double z) {
    qxExtrudedPolylineProfile<double> profile;
    // The contour is closed by repeating its first point. The box has a corner at the origin and
    // extends to (x, y, z), which the expected positions below rely on.
    profile.contours.emplace_back(std::vector<qxTPoint2d<double>>{{0, 0}, {x, 0}, {x, y}, {0, y}, {0, 0}});
    profile.planeNormal.SetPoint({0, 0, 1});
    return Part(qxExtrudedSolidDefinition<double>(profile, qx3dPoint<double>(0, 0, z), 1));
}

TEST(ToolMesh, GenericPartsStandWhereTheirMatricesPutThem) {
    using CuttingPart = qxCuttingPartDefinition<double>;
    // A quarter turn followed by a shift: (x, y) goes to (10 - y, x). The box of 4 by 2 by 6 thus
    // covers x from 8 to 10 and y from 0 to 4, which gives the least corner (8, 0, 0) expected
    // below.
    const auto turned = misc::MakeAuto<Matrix>(Matrix::CreateTranslation({10, 0, 0})); // x to y, y to -x
    (*turned)(0, 0) = (*turned)(1, 1) = 0;
    (*turned)(0, 1) = -1;
    (*turned)(1, 0) = 1;
    const qxGenericTool tool({{misc::MakeAuto<qxHolder>(MakeBox<qxHolder>(4, 4, 4)),
                               misc::MakeAuto<Matrix>(Matrix::CreateTranslation({0, 0, 20}))}},
                             {}, {}, {{misc::MakeAuto<CuttingPart>(MakeBox<CuttingPart>(4, 2, 6)), turned}},
                             1);
    for (const double offset : {0.0, 0.5}) {
        const auto part = MeshOf(tool, offset, qxCuttingPartFlag), all = MeshOf(tool, offset, qxAllPartsFlag);
        // Both faces of a direction lose the offset: 48 becomes 3 * 1 * 5 = 15 at 0.5. The cubic
        // holder goes from 64 to 27, found as the difference between the whole mesh and this part.
        EXPECT_NEAR(GetVolume(part), (4 - 2 * offset) * (2 - 2 * offset) * (6 - 2 * offset), 1e-9);
        EXPECT_LT((part.ComputeBoundingBox().min - bodies::Point(8 + offset, offset, offset)).Length(), 1e-9);
        EXPECT_NEAR(GetVolume(all) - GetVolume(part), std::pow(4 - 2 * offset, 3), 1e-9);
        EXPECT_NEAR(all.ComputeBoundingBox().max.z, 24 - offset, 1e-9);
        EXPECT_TRUE(IsClosed(all));
    }
    EXPECT_TRUE(MeshOf(tool, 0, qxArborFlag).GetTriangles().empty());
    EXPECT_NEAR(GetVolume(MeshOf<float>(tool, 0, qxCuttingPartFlag)), 48, 1e-4);
}

TEST(ToolMesh, TurningTools) {
    const qxTriangleTurningTool typed;
    const qxRoundTurningTool round(CreateDefaultTurningHolder(6, 1), 3, 10);
    // The casts give the list a single element type; two different pointer types would keep the
    // compiler from deducing it.
    for (const qxTool* tool : {static_cast<const qxTool*>(&typed), static_cast<const qxTool*>(&round)}) {
        const auto insert = MeshOf(*tool, 0, qxCuttingPartFlag), holder = MeshOf(*tool, 0, qxHolderFlag);
        EXPECT_TRUE(IsClosed(insert));
        EXPECT_TRUE(IsClosed(holder));
        EXPECT_GT(GetVolume(holder), GetVolume(insert));
        EXPECT_LT(GetVolume(MeshOf(*tool, 0.1, qxCuttingPartFlag)), GetVolume(insert));
        EXPECT_TRUE(MeshOf(*tool, 0, qxNonCuttingPartFlag).GetTriangles().empty());
    }
    // The offset of 0.5 takes the radius from 5 to 4.5 and the thickness from 3 to 2. The
    // tolerance allows for chords in place of the circle.
    EXPECT_NEAR(GetVolume(MeshOf(round, 0.5, qxCuttingPartFlag)), M_PI * 4.5 * 4.5 * 2, 0.1);
}

TEST(ToolMesh, Wires) {
    const double cylinder = M_PI / 4 * 9;
    EXPECT_NEAR(GetVolume(MeshOf(qxWireTool(1, 9, 1, true), 0, qxAllPartsFlag)), cylinder, 0.01);
    // With false the volume matches a wire that has one rounded end: its last half unit shrinks
    // from a cylinder of pi / 8 to a hemisphere of pi / 12, a loss of pi / 24.
    EXPECT_NEAR(GetVolume(MeshOf(qxWireTool(1, 9, 1, false), 0, qxAllPartsFlag)), cylinder - M_PI / 24, 0.01);
}

TEST(ToolMesh, RefusesWhatHasNone) {
    // No tool has been accepted here, so there is no mesh to hand out.
    EXPECT_EQ(MessageOf([] { qxToolMeshCreator<double>(0.01, 0, 15).GetMesh(); }),
              "Accessing QX_NULL pointer");
    EXPECT_EQ(MessageOf([] { MeshOf(qxGenericSawingTool(), 0, 15); }),
              "qxSawingToolMeshCreator: Not implemented!");
    // The revolved creator takes its tool in the constructor and refuses it there, before a mesh
    // is asked for.
    EXPECT_EQ(MessageOf([] { qxRevolvedToolMeshCreator<double>(qxWireTool(), 0.01, 0, 15); }),
              "qxRevolvedToolMeshCreator: Not implemented!");
    EXPECT_EQ(Thrown([] { qxRevolvedToolMeshCreator<double>(qxGenericExtrudedTool(), 0.01, 0, 15); }).code,
              2176u);
}

// An end mill of radius 5 with a round arbor and a cubic holder.
TEST(RevolvedToolMesh, StacksItsParts) {
    // The tool is 40 long, with 30 of it cutting, and the arbor adds 20, so the holder begins at
    // 60. Offsets leave these starting heights alone and move the faces inwards from them.
    const qxEndMill mill(10, MakeBox<qxHolder>(8, 8, 8), 40, 30, CreateArborDefinition(12, 20, 1), 1);
    for (const double offset : {0.0, 0.5}) {
        const auto holder = MeshOf(mill, offset, qxHolderFlag), all = MeshOf(mill, offset, qxAllPartsFlag);
        EXPECT_NEAR(holder.ComputeBoundingBox().min.z, 60 + offset, 1e-9);
        EXPECT_NEAR(GetVolume(holder), std::pow(8 - 2 * offset, 3), 1e-9);
        const double arbor = M_PI * std::pow(6 - offset, 2) * (20 - 2 * offset);
        EXPECT_NEAR(GetVolume(MeshOf(mill, offset, qxArborFlag)), arbor, 0.001 * arbor);
        EXPECT_TRUE(IsClosed(all));
        // The sum leaves out the mill itself, so the whole mesh must hold more.
        EXPECT_GT(GetVolume(all), GetVolume(holder) + arbor);
    }
    EXPECT_NEAR(GetVolume(MeshOf(mill, 0, qxCuttingPartFlag | qxNonCuttingPartFlag)), M_PI * 25 * 40, 5);

    qxRevolvedToolMeshCreator<double> creator(mill, 0.01, 0, qxCuttingPartFlag);
    // Passing true turns the surface inside out, which shows as a negative volume. Only the
    // cutting length of 30 is meshed, hence about -2356.
    EXPECT_NEAR(GetVolume(*creator.CreateMesh(true)), -M_PI * 25 * 30, 5);
    ASSERT_GE(creator.GetRings().size(), 10u);
    // Rings and profile have to agree in their number of points, since points of neighboring rings
    // are joined one to one.
    for (const auto& ring : creator.GetRings())
        EXPECT_EQ(ring->GetPoints().size(), creator.GetProfile().GetPoints().size());
    const TempFolder folder;
    creator.WriteProfile(folder / "profile.txt");
    EXPECT_TRUE(folder.Has("profile.txt"));
}

// The neck of such a holder goes first.
TEST(RevolvedToolMesh, HolderFallsApart) {
    // Two discs of radius 20 and height 10 are joined by a neck of radius 3. An offset of 4 uses
    // up the neck and leaves two discs of radius 16 and height 2, so a single mesh has to hold two
    // closed bodies.
    const qxEndMill mill(
        10, CreateHolderDefinition({{0, 0}, {20, 0}, {20, 10}, {3, 10}, {3, 20}, {20, 20}, {20, 30}}, 1), 40,
        30, CreateArborDefinition(12, 20, 1), 1);
    const auto holder = MeshOf(mill, 4, qxHolderFlag);
    EXPECT_TRUE(IsClosed(holder));
    EXPECT_NEAR(GetVolume(holder), 2 * M_PI * 16 * 16 * 2, 60);
}

// Discs and rings of random sizes, stacked. Once they have shrunk, none touches another.
TEST(RevolvedToolMesh, PartsMayLieApart) {
    std::mt19937 random(1);
    const auto draw = [&](double low, double high) {
        return std::uniform_real_distribution<double>(low, high)(random);
    };
    constexpr double offset = 0.25;
    for (int i = 0; i < 50; ++i) {
        qxGenericRevolvedTool::Parts parts;
        double volume = 0;
        const int count = 2 + i % 3;
        for (int k = 0; k < count; ++k) {
            const bool isRing = draw(0, 3) > 1;
            // Walls and heights are at least 1, more than the 0.5 that two offsets take away, so
            // no part vanishes and the formula below stays valid.
            const double inner = isRing ? draw(1, 5) : 0, outer = inner + draw(1, 6), height = draw(1, 6);
            std::vector<qxTPoint2d<double>> outline{{inner, 0}, {outer, 0}, {outer, height}, {inner, height}};
            // A ring needs a closed outline. That of a disc starts and ends on the axis and stays
            // open.
            if (isRing) outline.push_back(outline.front());
            const qxRevolvedSolidDefinition<double> solid(
                qx2dContour<double>(qx2dPolyLine<double>(std::move(outline))), 1);
            // With two to four parts there is at least one of either kind, and the cutting parts
            // come first in the list.
            if (k < count / 2)
                parts.push_back(misc::MakeAuto<qxCuttingPartDefinition<double>>(solid));
            else
                parts.push_back(misc::MakeAuto<qxHolder>(solid));
            // Shrinking widens a bore. A ring from 2 to 5 with height 3 keeps radii 2.25 to 4.75
            // and height 2.5, which is 43.75 pi.
            const double bore = isRing ? inner + offset : 0;
            volume += M_PI * (std::pow(outer - offset, 2) - bore * bore) * (height - 2 * offset);
        }
        const auto mesh = MeshOf(qxGenericRevolvedTool(parts, 1), offset, qxAllPartsFlag);
        EXPECT_TRUE(IsClosed(mesh)) << i;
        EXPECT_NEAR(GetVolume(mesh), volume, 0.001 * volume) << i;
    }
}

// The outline runs along the end of the disc to the ring and back.
TEST(RevolvedToolMesh, DiscKeepsItsEndBelowARing) {
    const auto makePart = [](std::vector<qxTPoint2d<double>> outline) {
        return misc::MakeAuto<qxHolder>(qxRevolvedSolidDefinition<double>(
            qx2dContour<double>(qx2dPolyLine<double>(std::move(outline))), 1));
    };
    const qxGenericRevolvedTool tool(
        {makePart({{0, 0}, {2, 0}, {2, 3}, {0, 3}}), makePart({{2, 0}, {4, 0}, {4, 5}, {2, 5}, {2, 0}})}, 1);
    const auto mesh = MeshOf(tool, 0, qxAllPartsFlag);
    EXPECT_TRUE(IsClosed(mesh));
    // The disc holds 2 * 2 * 3 = 12 and the ring (16 - 4) * 5 = 60, both times pi. Losing the
    // disc's end where the ring begins would leave the mesh open.
    EXPECT_NEAR(GetVolume(mesh), M_PI * (4 * 3 + 12 * 5), 0.1);
}

TEST(RevolvedToolMesh, ProfileIsLedToTheAxis) {
    const auto close = [](std::vector<qxTPoint2d<double>> points) {
        return qxCloseProfileToAxis<double>(qx2dPolyLine<double>(std::move(points)))->GetPoints();
    };
    using Points = std::vector<bodies::Point>;
    // A point within rounding of its predecessor is dropped, and the open end is led to the axis
    // at its own height. The outline's second coordinate becomes z. A closed outline and an empty
    // one come back without an added point.
    EXPECT_EQ(close({{0, 0}, {5, 0}, {5, 1e-13}, {5, 9}}),
              (Points{{0, 0, 0}, {5, 0, 0}, {5, 0, 9}, {0, 0, 9}}));
    EXPECT_EQ(close({{5, 0}, {5, 9}, {6, 9}, {5, 0}}), (Points{{5, 0, 0}, {5, 0, 9}, {6, 0, 9}, {5, 0, 0}}));
    EXPECT_EQ(close({}), Points{});
}

qxRavlinTool MakeRavlinTool(const std::array<double, 8>& parameters) {
    return {qxHolder(1), qxArbor(1), parameters, 1};
}

// The sum of its slices, whose widths follow from the height.
double GetRavlinVolume(const std::array<double, 8>& p, double length) {
    // Walks back from the face in steps of x. The sides draw in along a circle of radius p[6]
    // while the bottom rises, so length must not exceed p[6] or the square root has no value.
    const double lean = std::tan(p[4] * M_PI / 180), rise = std::tan(p[5] * M_PI / 180), r = p[2],
                 corner = M_PI / 2 - p[4] * M_PI / 180;
    constexpr int steps = 400;
    double volume = 0;
    for (int i = 0; i < steps; ++i) {
        const double x = (i + 0.5) * length / steps, in = p[6] - std::sqrt(p[6] * p[6] - x * x),
                     bottom = rise * x, center = p[0] / 2 - r - in + lean * bottom,
                     arcTop = bottom + r * (1 - std::cos(corner)), arcWidth = center + r * std::sin(corner),
                     topWidth = lean * p[3] + p[0] / 2 - in;
        for (int k = 0; k < steps; ++k) {
            const double z = bottom + (k + 0.5) * (p[3] - bottom) / steps, down = bottom + r - z;
            // Up to arcTop the side is the corner's arc, with down the depth below its center;
            // above, it runs straight to topWidth. At x = 0 the first case has its center at 3,
            // its arc up to 0.83 and a top half width of 5.06.
            const double half = z < arcTop
                                    ? center + std::sqrt(r * r - down * down)
                                    : arcWidth + (z - arcTop) / (p[3] - arcTop) * (topWidth - arcWidth);
            volume += 2 * half * (p[3] - bottom) / steps * length / steps;
        }
    }
    return volume;
}

TEST(RavlinToolMesh, HasItsVolume) {
    const struct {
        std::array<double, 8> parameters;
        double length;
    } cases[]{{{8, 0, 1, 6, 10, 5, 500, 3}, 3},
              {{8, 0, 1, 6, 10, 5, 500, 25.7}, 25.7},
              {{8, 0, 1, 6, 0, 5, 2, 25.7}, 2},
              {{2, 0, 1, 6, 10, 5, 3, 2}, 2}};
    for (const auto& c : cases) {
        // No part flag is set, yet a body is expected: this tool is meshed regardless of the
        // flags.
        const auto mesh = MeshOf(MakeRavlinTool(c.parameters), 0, 0);
        EXPECT_TRUE(IsClosed(mesh));
        EXPECT_NEAR(mesh.ComputeBoundingBox().min.x, -c.length, 1e-9);
        // Half the width equals the corner radius here. At x = 1 the arc's center already lies at
        // about -0.16, beyond the middle, and the slices would count the overlap twice.
        if (c.parameters[0] == 2) continue; // its corners overlap further back
        const double volume = GetRavlinVolume(c.parameters, c.length);
        EXPECT_NEAR(GetVolume(mesh), volume, 0.01 * volume);
    }
    // The body ends where its sides meet.
    const auto narrow = MeshOf(MakeRavlinTool({2, 0, 1, 6, 10, 5, 3, 9}), 0, 0);
    EXPECT_EQ(narrow.ComputeBoundingBox().min.x, -3);

    const auto small = MeshOf(MakeRavlinTool({8, 0, 1, 6, 10, 5, 500, 3}), 0.25, 0).ComputeBoundingBox();
    EXPECT_NEAR(small.max.x, -0.25, 1e-12);
    EXPECT_NEAR(small.min.x, -2.75, 1e-12);
    EXPECT_NEAR(small.max.z, 5.75, 1e-12);
    EXPECT_NEAR(small.min.z, 0.25, 1e-12);
}

TEST(IntersectLineWithCircle, Cases) {
    // The results are multiples of the direction, not distances: doubling the direction halves
    // them. A tangent gives the same value twice, and a direction of zero finds nothing, even from
    // inside the circle.
    const auto meet = [](qxTPoint2d<double> point, qxTPoint2d<double> direction) {
        const auto result = qxIntersectLineWithCircle<double>(point, direction, {0, 0}, 1);
        return std::tuple(result.found, result.t1, result.t2);
    };
    EXPECT_EQ(meet({0, 0}, {1, 0}), std::tuple(true, -1.0, 1.0));
    EXPECT_EQ(meet({0, 0}, {2, 0}), std::tuple(true, -0.5, 0.5));
    EXPECT_EQ(meet({3, 1}, {1, 0}), std::tuple(true, -3.0, -3.0));
    EXPECT_FALSE(std::get<0>(meet({0, 1.1}, {1, 0})));
    EXPECT_FALSE(std::get<0>(meet({0, 0}, {0, 0})));
}

} // namespace
