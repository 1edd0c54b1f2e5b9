/*
 * Builds convex bodies from planes with outward normals and checks their triangles, volume and
 * corner count. A box has known numbers; random cuts are compared with a volume computed from the
 * planes alone. Welding is used to count the true corners and is also tested by itself on a
 * triangle that collapses.
 */
#include "tools/meshes/ConvexPlaneBody.h"

#include "tests/tools/meshes/Bodies.h"

#include <gtest/gtest.h>
#include <random>

using namespace cadcam;

namespace {

using namespace bodies;

// Each plane is given by its outward normal and a point on it, which makes a cube from -size to
// size.
std::vector<Plane> GetBoxPlanes(double size) {
    return {{{1, 0, 0}, {size, 0, 0}},   {{-1, 0, 0}, {-size, 0, 0}}, {{0, 1, 0}, {0, size, 0}},
            {{0, -1, 0}, {0, -size, 0}}, {{0, 0, 1}, {0, 0, size}},   {{0, 0, -1}, {0, 0, -size}}};
}

TEST(ConvexPlaneBody, Box) {
    const std::vector<Plane> planes = GetBoxPlanes(1);
    auto box = MeshConvexPlaneBody(planes, planes[4], 1, false);
    EXPECT_EQ(box->GetTrianglesCount(), 12u);
    // Before welding each triangle owns its three corners, 12 * 3 = 36. Afterwards the corners are
    // shared and 8 remain.
    EXPECT_EQ(box->GetPoints().size(), 36u);
    WeldMeshPoints(*box, 1e-24);
    EXPECT_EQ(box->GetPoints().size(), 8u);
    EXPECT_NEAR(GetVolume(*box), 8, 1e-12);

    const auto open = MeshConvexPlaneBody(planes, planes[4], 1, true);
    // The flag leaves out one face, which is two triangles.
    EXPECT_EQ(open->GetTrianglesCount(), 10u);
    // The first two planes ask for x <= 0 and x >= 1, so no point remains.
    const std::vector<Plane> nothing{
        {{1, 0, 0}, {0, 0, 0}}, {{-1, 0, 0}, {1, 0, 0}}, {{0, 1, 0}, {0, 0, 0}}, {{0, 0, 1}, {0, 0, 0}}};
    EXPECT_EQ(MeshConvexPlaneBody(nothing, planes[4], 1, false)->GetTrianglesCount(), 0u);
}

TEST(ConvexPlaneBody, RandomCuts) {
    std::mt19937 random(1);
    std::normal_distribution<> any;
    for (int i = 0; i < 100; ++i) {
        std::vector<Plane> planes = GetBoxPlanes(2);
        for (int cut = 0; cut < 20; ++cut) {
            const Point normal = Point(any(random), any(random), any(random)).GetNormalized();
            // Every cut stays at least 1 from the origin, so the unit ball survives and the body
            // is never empty.
            planes.push_back({normal, (1 + 0.3 * std::abs(any(random))) * normal});
        }
        const auto body = MeshConvexPlaneBody(planes, planes[0], 1, false);
        const double volume = GetVolume(*body);
        ASSERT_NEAR(volume, SumPyramids(planes), 1e-9 * volume);
        WeldMeshPoints(*body, 1e-24);
        ASSERT_NEAR(GetVolume(*body), volume, 1e-9 * volume);
        // Closed: a body of triangles has half as many as corners beyond two.
        ASSERT_EQ(body->GetTrianglesCount(), 2 * body->GetPoints().size() - 4);
    }
}

TEST(WeldMeshPoints, DropsWhatCollapses) {
    using Triangle = qxTMesh<double>::Triangle;
    // Points 2 and 3 are 1e-13 apart. That is within the limit because it is a squared distance:
    // 1e-26 against 1e-24. The first triangle then has two equal corners and goes, and so does
    // point 0, which no triangle uses. Old index 4 thus becomes 2.
    qxTMesh<double> mesh(
        {{9, 9, 9}, {0, 0, 0}, {1, 0, 0}, {1, 1e-13, 0}, {0, 1, 0}},
        {Triangle{.point = {1, 2, 3}, .faceNormal = {}}, Triangle{.point = {1, 3, 4}, .faceNormal = {}}}, 1);
    WeldMeshPoints(mesh, 1e-24);
    EXPECT_EQ(mesh.GetPoints(), (std::vector<Point>{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}));
    ASSERT_EQ(mesh.GetTrianglesCount(), 1u);
    EXPECT_EQ(mesh.GetTriangles()[0].point[2], 2u);
}

} // namespace
