/*
 * Checks the meshes the factory builds by measuring them rather than by comparing stored
 * triangles. One helper adds up a volume whose sign tells which way the faces look, another asks
 * whether the edges pair up, and the volume means something just for meshes that pass the second.
 * Shapes, revolved profiles and boxes go through these, flat pieces through a summed area, and
 * refused input is pinned by its message or exception type. The last test covers how finely a
 * profile is divided and how it is split into shapes.
 */
#include "geometry/mesh/qxMeshFactory.h"
#include "geometry/mesh/qxRevolveProfileSrv.h"
#include "tests/Thrown.h"

#include <gtest/gtest.h>
#include <map>

using namespace cadcam;

namespace {

using Factory = qxMeshFactory<double>;
using Mesh = qxTMesh<double>;
using Point = qxTPoint3d<double>;
constexpr double Pi = 3.141592653589793;

// Negative when the faces look inwards.
double SignedVolume(const Mesh& mesh) {
    double volume = 0;
    // Each triangle spans a tetrahedron with the origin, and its signed volume is a sixth of the
    // triple product. On a closed mesh the parts outside the body cancel, so the position of the
    // body doesn't matter.
    for (std::size_t i = 0; i < mesh.GetTriangles().size(); ++i)
        volume += Dot(mesh.GetTrianglePoint(i, 0),
                      Cross(mesh.GetTrianglePoint(i, 1), mesh.GetTrianglePoint(i, 2))) /
                  6;
    return volume;
}

bool IsWatertight(const Mesh& mesh) {
    // Counts directed edges. Neighbours facing the same way run along their common edge in
    // opposite directions, so (a, b) and (b, a) must both occur exactly once. A hole lacks the
    // reverse edge, a flipped neighbour raises a count to 2, and an empty mesh is not taken as
    // closed.
    std::map<std::pair<std::uint32_t, std::uint32_t>, int> edges;
    for (const auto& triangle : mesh.GetTriangles())
        for (int i = 0; i < 3; ++i) ++edges[{triangle.point[i], triangle.point[(i + 1) % 3]}];
    for (const auto& [edge, count] : edges) {
        const auto back = edges.find({edge.second, edge.first});
        if (count != 1 || back == edges.end() || back->second != 1) return false;
    }
    return !edges.empty();
}

auto MakePoint(double x, double y, double z) {
    return misc::qxAutoPointer<qx3dPoint<double>>(new qx3dPoint<double>(x, y, z));
}

} // namespace

TEST(MeshFactory, MeshesOfShapesAreClosedAndFillThem) {
    const auto a = MakePoint(1, 2, 3), b = MakePoint(4, -2, 5);
    // b - a is (3, -4, 2), and 9 + 16 + 4 = 29.
    const double h = std::sqrt(29.), tolerance = 1e-3;
    // The sign is 1 for the box, whose faces look outwards, and -1 for the round shapes, whose
    // faces look inwards. Half a percent of the volume is allowed because flat facets replace the
    // curved surface.
    const auto check = [&](const qx3dShape<double>& shape, double volume, double sign) {
        const auto mesh = Factory::CreateShapeMesh(shape, measures::qxInch, tolerance);
        EXPECT_TRUE(IsWatertight(*mesh));
        EXPECT_NEAR(sign * SignedVolume(*mesh), volume, volume * 5e-3);
        const auto box = shape.GetBoundingBox(), found = std::as_const(*mesh).GetBoundingBox();
        EXPECT_LE((box.min - found.min).Length() + (box.max - found.max).Length(), 20 * tolerance);
    };
    check(qxBox<double>(a, 2, 3, 4, MakePoint(1, 1, 0), 30), 24, 1);
    check(qxCylinder<double>(a, b, 7, 2), Pi * 4 * h, -1);
    // A truncated cone holds Pi * h * (R * R + R * r + r * r) / 3; radii 2 and 1 give (4 + 2 + 1)
    // / 3.
    check(qxTruncatedCone<double>(a, b, 7, 2, 1), Pi * h * 7 / 3, -1);
    check(qxCone<double>(a, b, 7, 2), Pi * h * 4 / 3, -1);
    check(qxSphere<double>(a, 2), Pi * 32 / 3, -1);
}

TEST(MeshFactory, RevolvedProfilesFaceOutwardsAboutXAndZ) {
    for (std::int32_t axis : {0, 1, 2})
        for (bool downwards : {false, true})
            for (bool flip : {false, true}) {
                qx2dPolyLine<double> profile({{0, 1}, {1, 2}, {3, 1}});
                if (downwards) profile.Reverse();
                const auto mesh = Factory::CreateRevolved(1, profile, 5., flip, 3, 4, 5, axis);
                EXPECT_TRUE(IsWatertight(*mesh));
                // About axes 0 and 2 the unflipped mesh looks outwards, about axis 1 the flipped
                // one does. Reversing the profile must not change this, so downwards has no part
                // in the expected value.
                EXPECT_EQ(SignedVolume(*mesh) > 0, (axis == 1) == flip);
                const auto wedge =
                    Factory::CreateRevolvedSegment(1, profile, -90., -30., 30., 1, 2, 3, flip, 3, axis, 0);
                EXPECT_TRUE(IsWatertight(*wedge));
                // Two ranges of the same width, one ending at zero and one starting there. As 0.1
                // has no exact binary form, a division that hinged on rounding at one end would
                // give them different triangle counts.
                const auto toZero =
                    Factory::CreateRevolvedSegment(1, profile, -60., 0., 0.1, 1, 2, 3, flip, 3, axis, 0);
                const auto fromZero =
                    Factory::CreateRevolvedSegment(1, profile, 0., 60., 0.1, 1, 2, 3, flip, 3, axis, 0);
                EXPECT_EQ(toZero->GetTrianglesCount(), fromZero->GetTrianglesCount());
            }
    // Both points lie on the axis, so there is no radius to revolve.
    const qx2dPolyLine<double> flat({{0, 3}, {0, 0}});
    EXPECT_NO_THROW(Factory::CreateRevolvedProfile(1, qx2dPolyLine<double>({{5, 0}, {5, 3}}), 0.1, 0, false));
    EXPECT_EQ(MessageOf([&] { Factory::CreateRevolvedProfile(1, flat, 0.1, 1, false); }),
              "Profile could not be revolved. ( maxRadius = 0)");
    EXPECT_THROW(Factory::CreateRevolved(1, flat, 0., false, 0, 0, 0, 0), misc::qxException);
}

TEST(MeshFactory, SimpleSurfaces) {
    const auto area = [](const Mesh& mesh) {
        // The face normals used here are as long as twice the triangle's area, so half their sum
        // is the area of a flat mesh, pointing to the side it faces.
        Point sum;
        for (const auto& triangle : mesh.GetTriangles()) sum += triangle.faceNormal / 2.;
        return sum;
    };
    EXPECT_NEAR(area(*Factory::CreateDisc(1, 2., 360, 1, false)).y, 4 * Pi, 1e-2);
    EXPECT_NEAR(area(*Factory::CreateDisc(1, 2., 360, 2, true)).z, -4 * Pi, 1e-2);
    EXPECT_EQ(
        MessageOf([] { Factory::CreateDiscSegment(1, 1., 0, 180, 1, 0); }),
        "cadcam::qxMeshFactory<double,struct cadcam::qxTPoint3d<double>,struct cadcam::qxTPoint3d<double> "
        ">::CreateDiscSegment: At least three steps are required for segments > 180\u00B0. Otherwise "
        "triangles degenerate or flip.");
    const qx3dBoundingBox<double> cube({0, 0, 0}, {10, 10, 10});
    // Four sides without top and bottom, each cut into 2 x 2 squares of edge 5 with two triangles
    // a square: 4 * 4 * 2 = 32.
    EXPECT_EQ(Factory::CreateBoxSides(cube, 5, 1)->GetTriangles().size(), 32u);
    EXPECT_TRUE(IsWatertight(*Factory::CreateBox(cube, 1)));
    EXPECT_NEAR(SignedVolume(*Factory::CreateBox(cube, 1)), 1000, 1e-9);
    // Three edges give two triangles each; end caps would raise the count to 8.
    EXPECT_EQ(Factory::CreateExtrudedLoop({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, {0, 0, 1}, 1, 1)
                  ->GetTriangles()
                  .size(),
              6u);
    const auto ball = Factory::CreateSphereMesh(1, {1, 2, 3}, 2, 5, false, 2);
    EXPECT_TRUE(IsWatertight(*ball));
    // Positive, so unlike the mesh made from a sphere shape this one looks outwards.
    EXPECT_NEAR(SignedVolume(*ball), Pi * 32 / 3, 0.2);
}

TEST(RevolveProfile, StepsAndShapes) {
    using PolyLine = qx3dPolyLine<double>;
    const auto steps = [](double tolerance, double radius) {
        const misc::qxAutoPointer<PolyLine> profile(new PolyLine({{radius, 0, 0}, {0, 1, 0}}));
        return qxRevolveProfileSrv<double>(tolerance).GetStepCount(profile, 2);
    };
    // The counts fit five times the whole part of pi / acos(1 - tolerance / radius), held to at
    // most 360. For 0.01 and 10 that is 5 * 70 = 350, for 0.001 and 10 it would be 1110, and for 1
    // and 1.5 it is 5 * 2 = 10.
    EXPECT_EQ(steps(0.01, 10), 350);
    EXPECT_EQ(steps(0.5, 100), 155);
    EXPECT_EQ(steps(0.001, 10), 360);
    EXPECT_EQ(steps(1, 1.5), 10);
    qx3dShapeList<double> shapes;
    const qxRevolveProfileSrv<double> service(0.1);
    // One upright piece, one slanting from radius 10 to 6 and one running to the axis. The
    // repeated point (6, 0, 9) has no length and must not add a fourth shape.
    service.CreateShapes(misc::qxAutoPointer<PolyLine>(
                             new PolyLine({{10, 0, 0}, {10, 0, 5}, {6, 0, 9}, {6, 0, 9}, {0, 0, 12}})),
                         shapes);
    EXPECT_EQ(shapes.GetCount(), 3u);
    // The profile turns back on itself from height 5 to 4 at the same radius, which is refused.
    EXPECT_THROW(service.CreateShapes(
                     misc::qxAutoPointer<PolyLine>(new PolyLine({{1, 0, 0}, {1, 0, 5}, {1, 0, 4}})), shapes),
                 qxcadcamException);
}
