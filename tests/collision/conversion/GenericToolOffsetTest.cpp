/*
 * Offsets generic tools and single solids, turns them into shapes and meshes, and compares the
 * results with sizes worked out by hand. The helpers build small solids, and MakeEntries wraps
 * them as tool parts at a given height, so the expected boxes follow from radius, height and
 * offset. Volumes are compared where a box would not show a change inside, and error codes where a
 * solid cannot be handled. A positive offset makes a part larger in the offsetter but smaller in
 * the shape and mesh functions tested at the end.
 */
#include "collision/conversion/CreateFromGenericTool.h"
#include "collision/conversion/CreateToolMeshes.h"
#include "collision/conversion/ToolShapeLists.h"
#include "collision/conversion/qxCollTool.h"
#include "collision/conversion/qxGenericToolOffsetter.h"
#include "collision/conversion/qxGenericToolToShapesConverter.h"
#include "geometry/mesh/qxTMeshBuilder.h"
#include "tests/Thrown.h"
#include "tools/qxMills.h"
#include "tools/qxSolidDefinitionVisitors.h"
#include "tools/qxToolPartMeshCreator.h"

#include <filesystem>
#include <gtest/gtest.h>
#include <numbers>

namespace {

using namespace cadcam;
using cc::qxGenericToolOffsetter;
using cc::qxGenericToolToShapesConverter;
using Point = qxTPoint3d<double>;
using Matrix = qxMatrix<double, 4, 4>;
using Solid = qxSolidDefinition<double>;
using Box = qx3dBoundingBox<double>;

constexpr std::int32_t Metric = measures::qxMetric;

qx2dContour<double> MakeOutline(std::vector<qxTPoint2d<double>> corners) {
    return qx2dContour<double>(qx2dPolyLine<double>(std::move(corners)));
}
// Repeats the first corner at the end, since a contour that stays clear of the axis has nothing
// else to close it.
qx2dContour<double> MakeRectangle(double x0, double y0, double x1, double y1) {
    return MakeOutline({{x0, y0}, {x1, y0}, {x1, y1}, {x0, y1}, {x0, y0}});
}
// x is the radius and y the height. The outline starts and ends on the axis, so the side along it
// needs no line.
qxRevolvedSolidDefinition<double> MakeCylinder(double radius, double height) {
    return {MakeOutline({{0, 0}, {radius, 0}, {radius, height}, {0, height}}), Metric};
}

// Adds up the signed tetrahedra between the origin and the triangles. What lies outside the solid
// cancels out, but only if the mesh is closed and its triangles are wound alike; facing outwards,
// they give a positive volume.
double GetVolume(const Solid& solid) {
    qxToolPartMeshCreator<double> creator(0, 0.01);
    solid.Accept(creator);
    const qxTMesh<double>& mesh = creator.GetMesh();
    double volume = 0;
    for (std::size_t t = 0; t < mesh.GetTrianglesCount(); ++t)
        volume += Dot(mesh.GetTrianglePoint(t, 0),
                      Cross(mesh.GetTrianglePoint(t, 1), mesh.GetTrianglePoint(t, 2))) /
                  6;
    return volume;
}

void ExpectBox(const Box& box, const Point& min, const Point& max, double accuracy = 1e-9) {
    for (int axis = 0; axis < 3; ++axis) {
        EXPECT_NEAR(box.min[axis], min[axis], accuracy) << "axis " << axis;
        EXPECT_NEAR(box.max[axis], max[axis], accuracy) << "axis " << axis;
    }
}

// The outermost points of a grid on a cube's faces.
misc::qxAutoPointer<qxTMesh<double>> MakeCube(double size, int cells) {
    // Triangles add their corners separately, and the builder welds those that coincide. With one
    // cell per side, 12 triangles bring 36 corners, of which 8 points remain.
    qxTMeshBuilder<double> builder(1e-12);
    for (int axis = 0; axis < 3; ++axis)
        for (const int side : {0, cells})
            for (int i = 0; i < cells; ++i)
                for (int j = 0; j < cells; ++j) {
                    // Swapping u and v on the side at 0 reverses the winding there, so that both
                    // sides face outwards. side is 0 or cells, which puts the face at 0 or at
                    // size.
                    const auto at = [&](int u, int v) {
                        Point p;
                        p[axis] = side * size / cells;
                        p[(axis + 1) % 3] = (side > 0 ? u : v) * size / cells;
                        p[(axis + 2) % 3] = (side > 0 ? v : u) * size / cells;
                        return p;
                    };
                    builder.AddTriangle(at(i, j), at(i + 1, j), at(i + 1, j + 1), {});
                    builder.AddTriangle(at(i, j), at(i + 1, j + 1), at(i, j + 1), {});
                }
    const misc::qxAutoPointer<qxTMesh<double>> mesh(new qxTMesh<double>(Metric));
    mesh->AssignWeldingPoints(builder);
    return mesh;
}

template<class Part>
qxToolPartEntries<Part> MakeEntries(std::initializer_list<const Solid*> solids, double z) {
    qxToolPartEntries<Part> entries;
    for (const Solid* solid : solids) {
        const auto placement = misc::MakeAuto<Matrix>();
        placement->SetTranslation({0, 0, z});
        entries.push_back({misc::MakeAuto<Part>(*solid), placement});
    }
    return entries;
}

} // namespace

TEST(GenericToolOffsetter, ExtrudedPartsGrowOnAllSides) {
    qxExtrudedContourProfile<double> profile;
    profile.contours = {MakeRectangle(0, 0, 20, 10), MakeRectangle(5, 4, 9, 6)};
    profile.planeOffset = 3;
    for (const double z : {10.0, -10.0}) {
        const qxExtrudedSolidDefinition<double> solid(profile, {0, 0, z}, Metric);
        for (const double offset : {0.0, 0.5, -0.5}) {
            const auto moved = qxGenericToolOffsetter::OffsetSolidDefinition(solid, offset, 0.01);
            Box expected = solid.GetBoundingBox();
            expected.min = expected.min - Point(offset, offset, offset);
            expected.max = expected.max + Point(offset, offset, offset);
            ExpectBox(moved->GetBoundingBox(), expected.min, expected.max);
            qxExtrudedSolidExtractor extractor;
            moved->Accept(extractor);
            const auto& contours = extractor.GetDefinition().GetProfile().contours;
            ASSERT_EQ(contours.size(), 2u);
            std::vector<double> widths;
            for (const auto& contour : contours)
                widths.push_back(contour.GetBoundingBox().max.x - contour.GetBoundingBox().min.x);
            // Sorting puts the hole first, whatever order the contours come back in.
            std::ranges::sort(widths);
            // More material means a narrower hole: an offset of 0.5 takes it from 4 to 3, while
            // the outside goes from 20 to 21.
            EXPECT_NEAR(widths[0], 4 - 2 * offset, 1e-9); // the hole
            EXPECT_NEAR(widths[1], 20 + 2 * offset, 1e-9);
        }
        // Moving both long sides in by 5 uses up the whole width of 10, and an empty result has a
        // box that was never filled.
        EXPECT_FALSE(
            qxGenericToolOffsetter::OffsetSolidDefinition(solid, -5, 0.01)->GetBoundingBox().IsInitialized());
    }
}

// The arc of its rounded end was drawn a little too far out.
TEST(GenericToolOffsetter, ExtrudedPartsMayHaveRoundedNumbers) {
    // The straight sides end at x = 15, but the arc has its centre at 15.004. The offset has to
    // cope with this gap of 0.004, and the far end lies at 15.004 + 5 = 20.004.
    auto outline = MakeOutline({{15, 10}, {0, 10}, {0, 0}, {15, 0}});
    outline.AddGeometry(misc::MakeAuto<qx2dArc<double>>(qxTPoint2d<double>(15.004, 5), 5.0, 270.0, 180.0));
    qxExtrudedContourProfile<double> profile;
    profile.contours = {outline};
    const qxExtrudedSolidDefinition<double> solid(profile, {0, 0, 10}, Metric);
    for (const double offset : {0.0, 0.5, -0.5})
        ExpectBox(qxGenericToolOffsetter::OffsetSolidDefinition(solid, offset, 0.01)->GetBoundingBox(),
                  {-offset, -offset, -offset}, {20.004 + offset, 10 + offset, 10 + offset}, 0.01);
}

TEST(GenericToolOffsetter, RevolvedPartsAndWiresGrow) {
    const auto cylinder = MakeCylinder(5, 20);
    for (const double offset : {1.0, -1.0})
        ExpectBox(qxGenericToolOffsetter::OffsetSolidDefinition(cylinder, offset, 0.01)->GetBoundingBox(),
                  {-5 - offset, -5 - offset, -offset}, {5 + offset, 5 + offset, 20 + offset}, 1e-5);
    EXPECT_FALSE(qxGenericToolOffsetter::OffsetSolidDefinition(cylinder, -5.1, 0.01)
                     ->GetBoundingBox()
                     .IsInitialized());

    // The neck goes, and a bore gets wider.
    const qxRevolvedSolidDefinition<double> spool(
        MakeOutline({{0, 0}, {10, 0}, {10, 10}, {3, 10}, {3, 20}, {10, 20}, {10, 30}, {0, 30}}), Metric);
    // The discs, 10 in radius and 10 high, keep a radius of 6 and a height of 2, from 4 to 6 and
    // from 24 to 26. The neck has a radius of 3, less than the offset, and vanishes.
    const auto discs = qxGenericToolOffsetter::OffsetSolidDefinition(spool, -4, 0.01);
    ExpectBox(discs->GetBoundingBox(), {-6, -6, 4}, {6, 6, 26}, 1e-5);
    double volume = 2 * std::numbers::pi * 36 * 2;
    // Where the neck joined a disc, only the edge at radius 3 limits the offset, so a dome
    // remains. On the axis it is 4 - sqrt(16 - 9) = 1.35 high, at x = 3 it is 0. The loop adds it
    // up in rings 0.01 wide, for both discs.
    for (double x = 0.005; x < 3; x += 0.01) // above the discs, 4 away from the edges of the neck
        volume += 2 * 2 * std::numbers::pi * x * 0.01 * (4 - std::sqrt(16 - (3 - x) * (3 - x)));
    EXPECT_NEAR(GetVolume(*discs), volume, 1);
    const qxRevolvedSolidDefinition<double> tube(MakeRectangle(4, 0, 10, 30), Metric);
    // The bore widens from 4 to 5, the outside shrinks from 10 to 9 and the length from 30 to 28.
    EXPECT_NEAR(GetVolume(*qxGenericToolOffsetter::OffsetSolidDefinition(tube, -1, 0.01)),
                std::numbers::pi * (81 - 25) * 28, 10);

    const qxWireSolidDefinition<double> wire(0.5, 100, Metric, false);
    qxWireSolidExtractor thinner;
    qxGenericToolOffsetter::OffsetSolidDefinition(wire, -0.1, 0.01)->Accept(thinner);
    EXPECT_NEAR(thinner.GetDefinition().GetDiameter(), 0.3, 1e-12);
    // Twice 0.25 uses up the whole diameter of 0.5. Unlike a cylinder that vanishes, a wire then
    // throws.
    EXPECT_EQ(Thrown([&] { qxGenericToolOffsetter::OffsetSolidDefinition(wire, -0.25, 0.01); }).code, 2173u);
    EXPECT_EQ(Thrown([] {
                  qxGenericToolOffsetter::OffsetSolidDefinition(qxTurningSolidDefinition<double>(Metric), 1,
                                                                0.01);
              }).code,
              2030u);
}

TEST(GenericToolOffsetter, MeshesNeedTheSiblingLibrary) {
    const qxMeshSolidDefinition<double> cube(MakeCube(10, 8));
    const auto offset = [&](double tolerance) {
        qxMeshSolidExtractor extractor;
        qxGenericToolOffsetter::OffsetSolidDefinition(cube, 1, tolerance)->Accept(extractor);
        return extractor.GetDefinition();
    };
    const auto library = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "qxVelmora.dll";
    // A library left behind by an earlier run would spoil the first case, and remove accepts that
    // there is none. Without the library the cube has to come back as it was.
    std::filesystem::remove(library);
    EXPECT_TRUE(offset(0.05) == cube);

    std::filesystem::create_symlink(QX_MESH_OFFSETTER_STUB, library);
    const auto larger = offset(0.05);
    ExpectBox(larger.GetBoundingBox(), {-1, -1, -1}, {11, 11, 11});
    // The cube went in with 6 * 8 * 8 * 2 = 768 triangles; a plain box needs two for each of its
    // six faces.
    EXPECT_EQ(larger.GetMesh().GetTrianglesCount(), 12u);                    // thinned out
    EXPECT_EQ(MessageOf([&] { offset(0.1); }), "Accessing QX_NULL pointer"); // the library refused
    std::filesystem::remove(library);
}

TEST(GenericToolOffsetter, PartsStayWhereTheyAre) {
    const auto flute = MakeCylinder(3, 10), shank = MakeCylinder(5, 30), holder = MakeCylinder(20, 40);
    const qxGenericTool tool(MakeEntries<qxHolderDefinition<double>>({&holder}, 40), {},
                             MakeEntries<qxNonCuttingPartDefinition<double>>({&shank}, 10),
                             MakeEntries<qxCuttingPartDefinition<double>>({&flute, &flute}, 0), Metric);
    const auto larger = qxGenericToolOffsetter::Offset(tool, 1, 0.01);
    ASSERT_EQ(larger->GetCuttingParts().size(), 2u);
    ASSERT_EQ(larger->GetHolders().size(), 1u);
    EXPECT_TRUE(larger->GetArbors().empty());
    // Both tools share one matrix object, so changing it through one tool would also move the part
    // in the other.
    EXPECT_EQ(larger->GetHolders()[0].placement.Get(), tool.GetHolders()[0].placement.Get());
    // The holder, from 40 to 80, decides the sides and the top, and the flutes at 0 decide the
    // bottom; each moves out by 1.
    ExpectBox(larger->GetBoundingBox(qxAllPartsFlag), {-21, -21, -1}, {21, 21, 81});
    ExpectBox(tool.GetBoundingBox(qxAllPartsFlag), {-20, -20, 0}, {20, 20, 80});
}

template<class T> class GenericToolShapes : public testing::Test {};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(GenericToolShapes, Precisions);

TYPED_TEST(GenericToolShapes, PartsBecomeShapesInTheToolsFrame) {
    using T = TypeParam;
    const auto shank = MakeCylinder(5, 30);
    const qxMeshSolidDefinition<double> cube(MakeCube(10, 1));
    const qxWireSolidDefinition<double> wire(4, 10, Metric, false), endless(4, 10, Metric, true),
        shortWire(4, 2.5, Metric, false);
    const qxGenericTool tool(MakeEntries<qxHolderDefinition<double>>({&cube}, 30), {},
                             MakeEntries<qxNonCuttingPartDefinition<double>>({&shank}, 10),
                             MakeEntries<qxCuttingPartDefinition<double>>({&wire, &endless, &shortWire}, 2),
                             Metric);
    qxGenericToolToShapesConverter::ToolPartShapes<T> shapes;
    qxGenericToolToShapesConverter::Convert(tool, shapes);
    const auto getBox = [](const qx3dShapeList<T>& list) {
        qx3dBoundingBox<T> box;
        for (const auto& shape : list) box.Add(shape->GetBoundingBox());
        return Box(Point(box.min), Point(box.max));
    };
    EXPECT_EQ(shapes.arbors.GetCount(), 0u);
    EXPECT_EQ(shapes.holders.GetCount(), 1u);
    ExpectBox(getBox(shapes.holders), {0, 0, 30}, {10, 10, 40}, 1e-5);
    EXPECT_EQ(shapes.nonCuttingParts.GetCount(), 1u);
    ExpectBox(getBox(shapes.nonCuttingParts), {-5, -5, 10}, {5, 5, 40}, 1e-5);
    // The rounded tip is part of the wire's length of 10, so the box starts at the placement's 2
    // and not a radius below it.
    ExpectBox(getBox(shapes.cuttingParts), {-2, -2, 2}, {2, 2, 12}, 1e-5);

    const auto convert = [](const Solid& solid) {
        return qxGenericToolToShapesConverter::ConvertSolidDefinition<T>(solid, Matrix());
    };
    EXPECT_EQ(convert(wire)->GetCount(), 2u); // a ball and a cylinder
    EXPECT_EQ(convert(endless)->GetCount(), 1u);
    // A whole ball of diameter 4 would stick out at the top of a wire that is 2.5 long, so the tip
    // has to be cut off there.
    ExpectBox(getBox(*convert(shortWire)), {-2, -2, 0}, {2, 2, 2.5}, 0.02);
    EXPECT_EQ(Thrown([&] { convert(qxContourTurningSolidDefinition<double>(Metric)); }).code, 3414u);
}

TEST(CreateFromGenericToolShapes, MakesTheChosenPartsSmaller) {
    const auto flute = MakeCylinder(3, 10), holder = MakeCylinder(20, 40);
    const qxGenericTool tool(MakeEntries<qxHolderDefinition<double>>({&holder}, 10), {}, {},
                             MakeEntries<qxCuttingPartDefinition<double>>({&flute}, 0), Metric);
    const auto create = [&](int parts) {
        return cc::CreateFromGenericToolShapes(tool, "T", qxToolPartFlags(parts), 0.01, 0.5);
    };
    const auto whole = create(qxAllPartsFlag);
    EXPECT_EQ(whole->name, "T, offset 0.5000");
    ExpectBox(whole->GetBoundingBox(), {-19.5, -19.5, 0.5}, {19.5, 19.5, 49.5}, 1e-4);
    // The flute loses 0.5 at its upper end too, although the holder begins right there.
    ExpectBox(create(qxCuttingPartFlag)->GetBoundingBox(), {-2.5, -2.5, 0.5}, {2.5, 2.5, 9.5}, 1e-4);
    EXPECT_FALSE(create(qxArborFlag)->GetBoundingBox().IsInitialized());
}

TEST(ToolShapeLists, CountsAndRanges) {
    cc::ToolMeshes meshes;
    // Just one slot is filled; the others must count as 0 points.
    meshes[2] = MakeCube(1, 1);
    EXPECT_EQ(cc::CountPoints(meshes), 8u);
    const cadcam::qxEndMill mill(10, cadcam::CreateHolderDefinition(50, 30, Metric), 60, 20,
                                 cadcam::qxArbor(Metric), Metric);
    const cc::qxCollToolPartInfo part{cc::qxTolerance(Metric, 0.01), {}, true};
    cc::ToolShapeLists shapes;
    cc::FillShapeLists(cc::qxCollTool(mill, {{part, part, part, part, part}}), shapes);
    EXPECT_EQ(cc::CountShapes(shapes), 3u);
    EXPECT_EQ(shapes[cc::qxSolidCollObjectCreator::ToPartIndex(qxArborFlag)].GetCount(), 0u);
    // The tolerance widens an inclusive end and narrows an exclusive one. With 0.02, an inclusive
    // 1 lets 0.99 pass, while an exclusive 1 turns 1.01 away because it is below 1.02.
    EXPECT_TRUE(cc::IsWithinRange(0.99, 1, 2, true, true, 0.02));
    EXPECT_FALSE(cc::IsWithinRange(1.01, 1, 2, false, true, 0.02));
    EXPECT_TRUE(cc::IsWithinRange(2.01, 1, 2, false, true, 0.02));
    EXPECT_FALSE(cc::IsWithinRange(1.99, 1, 2, false, false, 0.02));
}

TEST(CreateToolMeshes, BodiesShrinkAsAWholeOrPartByPart) {
    const cadcam::qxEndMill mill(10, cadcam::CreateHolderDefinition(50, 30, Metric), 60, 20,
                                 cadcam::qxArbor(Metric), Metric);
    const auto whole = cc::CreateRevolvedToolMesh(mill, qxAllPartsFlag, 0.01, 1);
    // The holder's radius of 25 becomes 24, and the total length of 60 + 30 now runs from 1 to 89.
    ExpectBox(whole->GetBoundingBox(), {-24, -24, 1}, {24, 24, 89}, 0.02);
    const auto flutes = cc::CreatePartMesh(mill, qxCuttingPartFlag, 0.01, 1);
    ExpectBox(flutes->GetBoundingBox(), {-4, -4, 1}, {4, 4, 20}, 0.02); // up to the shank
    EXPECT_EQ(cc::CreatePartMesh(mill, qxArborFlag, 0.01, 0)->GetTrianglesCount(), 0u);
    // The flutes have a radius of 5, so this offset would leave nothing of them.
    EXPECT_EQ(Thrown([&] { cc::CreateRevolvedToolMesh(mill, qxAllPartsFlag, 0.01, 5); }).code, 191u);
}
