#include "tools/meshes/ConvexPlaneBody.h"

#include <gtest/gtest.h>
#include <random>

using namespace cadcam;

namespace {

using Point = qxTPoint3d<double>;
using Plane = qxTPlane<double>;

std::vector<Plane> GetBoxPlanes(double size) {
    return {{{1, 0, 0}, {size, 0, 0}},   {{-1, 0, 0}, {-size, 0, 0}}, {{0, 1, 0}, {0, size, 0}},
            {{0, -1, 0}, {0, -size, 0}}, {{0, 0, 1}, {0, 0, size}},   {{0, 0, -1}, {0, 0, -size}}};
}

double GetVolume(const qxTMesh<double>& mesh) {
    double volume = 0;
    for (const auto& t : mesh.GetTriangles())
        volume += Dot(mesh.GetPoints()[t.point[0]],
                      Cross(mesh.GetPoints()[t.point[1]], mesh.GetPoints()[t.point[2]])) /
                  6;
    return volume;
}

// What the other planes leave of a large square in each plane is the base of a pyramid with its top in the
// origin.
double SumPyramids(const std::vector<Plane>& planes) {
    double sum = 0;
    for (const Plane& base : planes) {
        const Point u = Cross(base.normal, std::abs(base.normal.x) < 0.8 ? Point(1, 0, 0) : Point(0, 1, 0))
                            .GetNormalized(),
                    v = Cross(base.normal, u), centre = base.offset * base.normal;
        std::vector<Point> face{centre - 99 * u - 99 * v, centre + 99 * u - 99 * v, centre + 99 * u + 99 * v,
                                centre - 99 * u + 99 * v};
        for (const Plane& cut : planes) {
            if (&cut == &base) continue;
            std::vector<Point> rest;
            for (std::size_t i = 0; i < face.size(); ++i) {
                const Point &p = face[i], &q = face[(i + 1) % face.size()];
                const double above = Dot(cut.normal, p) - cut.offset, next = Dot(cut.normal, q) - cut.offset;
                if (above <= 0) rest.push_back(p);
                if (above * next < 0) rest.push_back(p + above / (above - next) * (q - p));
            }
            face = rest;
        }
        for (std::size_t i = 2; i < face.size(); ++i) sum += Dot(face[0], Cross(face[i - 1], face[i])) / 6;
    }
    return sum;
}

TEST(ConvexPlaneBody, Box) {
    const std::vector<Plane> planes = GetBoxPlanes(1);
    auto box = MeshConvexPlaneBody(planes, planes[4], 1, false);
    EXPECT_EQ(box->GetTrianglesCount(), 12u);
    EXPECT_EQ(box->GetPoints().size(), 36u);
    WeldMeshPoints(*box, 1e-24);
    EXPECT_EQ(box->GetPoints().size(), 8u);
    EXPECT_NEAR(GetVolume(*box), 8, 1e-12);

    const auto open = MeshConvexPlaneBody(planes, planes[4], 1, true);
    EXPECT_EQ(open->GetTrianglesCount(), 10u);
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
    qxTMesh<double> mesh(
        {{9, 9, 9}, {0, 0, 0}, {1, 0, 0}, {1, 1e-13, 0}, {0, 1, 0}},
        {Triangle{.point = {1, 2, 3}, .faceNormal = {}}, Triangle{.point = {1, 3, 4}, .faceNormal = {}}}, 1);
    WeldMeshPoints(mesh, 1e-24);
    EXPECT_EQ(mesh.GetPoints(), (std::vector<Point>{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}));
    ASSERT_EQ(mesh.GetTrianglesCount(), 1u);
    EXPECT_EQ(mesh.GetTriangles()[0].point[2], 2u);
}

} // namespace
