/*
 * Checks welding, removal of repeated triangles and merging of whole meshes, in float and in
 * double. Small meshes are written down as points and corner indices, larger ones are grids put
 * together from columns whose edges coincide. The results are compared by exact indices and
 * counts, because the order of points and triangles is part of what is promised. Several tests
 * also look at the inputs afterwards: vectors shared with others and targets of refused calls must
 * stay as they were.
 */
#include "geometry/mesh/MergeMeshes.h"
#include "geometry/mesh/qxMeshUtils.h"
#include "geometry/mesh/qxTMeshBuilder.h"
#include "tests/Thrown.h"

#include <gtest/gtest.h>
#include <random>

namespace {

using cadcam::qxMeshUtils;

template<class T> class MeshUtils : public testing::Test {
protected:
    using Mesh = qxTMesh<T>;
    using Point = qxTPoint3d<T>;
    using MeshPtr = misc::qxAutoPointer<Mesh>;

    // Takes the corner indices unchecked, so tests can also build meshes that refer to missing
    // points.
    static Mesh MakeMesh(const std::vector<Point>& points,
                         const std::vector<std::array<std::uint32_t, 3>>& corners) {
        typename Mesh::Triangles triangles(corners.size());
        for (std::size_t i = 0; i < corners.size(); ++i)
            std::copy(corners[i].begin(), corners[i].end(), triangles[i].point);
        return Mesh(points, triangles, 1);
    }
    static std::vector<std::array<std::uint32_t, 3>> Corners(const Mesh& mesh) {
        std::vector<std::array<std::uint32_t, 3>> corners;
        for (const auto& triangle : mesh.GetTriangles())
            corners.push_back({triangle.point[0], triangle.point[1], triangle.point[2]});
        return corners;
    }
    // A column of a grid, from (x, 0) to (x + 1, rows).
    static MeshPtr MakeColumn(T x, int rows, T shift = 0) {
        cadcam::qxTMeshBuilder<T> builder(cadcam::qxTraits<T>::Eps);
        for (int y = 0; y < rows; ++y) {
            // The shift moves just the left edge, p and r; the right edge stays at x + 1. Without
            // a shift the right edge of one column matches the left edge of the next exactly.
            const Point p(x + shift, y, 0), q(x + 1, y, 0), r(x + shift, y + 1, 0), s(x + 1, y + 1, 0);
            builder.AddTriangle(p, q, r, {0, 0, 1});
            builder.AddTriangle(q, s, r, {0, 0, 1});
        }
        MeshPtr mesh(new Mesh(1));
        // A column ends up with 2 * (rows + 1) points and 2 * rows triangles.
        mesh->AssignWeldingPoints(builder);
        return mesh;
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(MeshUtils, Precisions);

} // namespace

TYPED_TEST(MeshUtils, WeldsPointsOfOneCell) {
    using T = TypeParam;
    // Cells are 0.1 wide and centred on multiples of 0.1. Thus 0.06 and 0.14 fall together
    // although 0.08 apart, while 0.04 and 0.06 stay separate. The half at -0.05 rounds away from
    // zero and joins -0.1.
    const std::vector<qxTPoint3d<T>> points{{5, 5, 5},       {T(0.06), 0, 0},  {T(0.14), T(-0.0), 0},
                                            {T(0.04), 0, 0}, {T(-0.05), 1, 0}, {T(-0.1), 1, 0}};
    auto mesh = this->MakeMesh(points, {{2, 3, 4}, {1, 3, 5}});
    qxMeshUtils::WeldPoints(mesh, T(0.1));
    // The first point of a cell that a triangle uses stands for the cell, here 0.14 and not 0.06,
    // and new numbers follow that order of use. The unused (5, 5, 5) disappears.
    EXPECT_EQ(mesh.GetPoints(), (std::vector{points[2], points[3], points[4]}));
    EXPECT_EQ(this->Corners(mesh), (std::vector<std::array<std::uint32_t, 3>>{{0, 1, 2}, {0, 1, 2}}));

    // With tolerance 0 only equal points join: 0 and -0 count as equal, but the next number after
    // 1 stays a point of its own.
    const T next = std::nextafter(T(1), T(2));
    auto exact =
        this->MakeMesh({{1, 0, 0}, {1, T(-0.0), 0}, {next, 0, 0}, {0, 1, 0}}, {{0, 2, 3}, {1, 3, 2}});
    qxMeshUtils::WeldPoints(exact, 0);
    EXPECT_EQ(exact.GetPoints().size(), 3u);
    EXPECT_EQ(this->Corners(exact)[1], (std::array<std::uint32_t, 3>{0, 2, 1}));
}

TYPED_TEST(MeshUtils, LeavesOthersAndBrokenMeshesAlone) {
    using T = TypeParam;
    using Mesh = qxTMesh<T>;
    // The mesh is built on these very vectors. The lone triangle names point 0 three times, so one
    // point is left for the mesh, but welding must give it a new vector instead of shrinking the
    // shared one.
    misc::qxAutoPointer<typename Mesh::Points> points(new typename Mesh::Points(4));
    misc::qxAutoPointer<typename Mesh::Triangles> triangles(new typename Mesh::Triangles(1));
    Mesh mesh(points, triangles, 1);
    qxMeshUtils::WeldPoints(mesh, 0);
    EXPECT_EQ(mesh.GetPoints().size(), 1u);
    EXPECT_EQ(points->size(), 4u); // shared with the mesh before
    // Index 1 is now just past the end. The call has to fail without having changed the points.
    mesh.GetTriangles()[0].point[2] = 1;
    EXPECT_THROW(qxMeshUtils::WeldPoints(mesh, 0), misc::qxIdxRangeException<std::uint64_t>);
    EXPECT_EQ(mesh.GetPoints().size(), 1u);
}

TYPED_TEST(MeshUtils, DropsRepeatedTriangles) {
    const std::vector<qxTPoint3d<TypeParam>> points(3);
    // Triangles are compared by their indices in order: {1, 2, 0} is the same triangle begun at
    // another corner, yet it stays. Of equal ones the first is kept, even when others lie between.
    std::vector meshes{this->MakeMesh(points, {{0, 1, 2}, {0, 1, 2}, {1, 2, 0}, {0, 1, 2}})};
    qxMeshUtils::RemoveDuplicateTrianglesOfAll(meshes);
    EXPECT_EQ(this->Corners(meshes[0]), (std::vector<std::array<std::uint32_t, 3>>{{0, 1, 2}, {1, 2, 0}}));
}

TYPED_TEST(MeshUtils, MergesNeighboursIntoOneMesh) {
    using T = TypeParam;
    const int columns = 37, rows = 4;
    std::vector<typename TestFixture::MeshPtr> meshes;
    for (int x = 0; x < columns; ++x) meshes.push_back(this->MakeColumn(T(x), rows));
    // Neighbours arrive in mixed order, so merging can't rely on the next mesh touching the
    // previous one.
    std::shuffle(meshes.begin(), meshes.end(), std::mt19937(1));
    auto target = *this->MakeColumn(columns, rows);
    cadcam::MergeMeshes(target, meshes.begin(), meshes.end());
    // With the target there are 38 columns of 4 rows: 39 * 5 = 195 points and 2 * 38 * 4 = 304
    // triangles.
    EXPECT_EQ(target.GetPoints().size(), (columns + 2u) * (rows + 1u));
    EXPECT_EQ(target.GetTrianglesCount(), 2u * (columns + 1) * rows);
    double area = 0;
    for (std::size_t i = 0; i < target.GetTrianglesCount(); ++i) {
        const auto p = target.GetTrianglePoint(i, 0);
        // The area is signed, so a triangle that got wrong corners or turned over would change the
        // sum of 152.
        area += Cross(target.GetTrianglePoint(i, 1) - p, target.GetTrianglePoint(i, 2) - p).z / 2;
    }
    EXPECT_NEAR(area, (columns + 1) * rows, 1e-4);
    EXPECT_EQ(meshes.front()->GetTrianglesCount(), 2u * rows);
    EXPECT_EQ(target.GetBoundingBox().max.x, columns + 1);
}

TYPED_TEST(MeshUtils, MergesPointsOfTheFirstMesh) {
    using T = TypeParam;
    // Half the welding tolerance, so the left edges of the two columns count as the same points.
    // The surviving points must carry the coordinates of the mesh that came first.
    const T shift = cadcam::qxTraits<T>::Eps / 2;
    const std::vector meshes{this->MakeColumn(0, 1, shift), this->MakeColumn(0, 1)};
    qxTMesh<T> target(1);
    cadcam::MergeMeshes(target, meshes.begin(), meshes.end());
    EXPECT_EQ(target.GetPoints().size(), 4u);
    EXPECT_EQ(target.GetPoints()[0].x, shift);
}

TYPED_TEST(MeshUtils, MergesOnlyWhatFits) {
    using T = TypeParam;
    using MeshPtr = typename TestFixture::MeshPtr;
    auto target = *this->MakeColumn(0, 1);
    std::vector<MeshPtr> meshes;
    cadcam::MergeMeshes(target, meshes.begin(), meshes.end());
    // Its triangle refers to points that don't exist; without points the mesh adds nothing and its
    // indices are not an error.
    meshes = {MeshPtr(new qxTMesh<T>(this->MakeMesh({}, {{0, 1, 2}})))}; // no points
    cadcam::MergeMeshes(target, meshes.begin(), meshes.end());
    EXPECT_EQ(target.GetTrianglesCount(), 2u);
    // Units are compared even for a mesh that is empty. The refusal leaves the target with its two
    // triangles.
    meshes.push_back(MeshPtr(new qxTMesh<T>(2)));
    EXPECT_EQ(Thrown([&] { cadcam::MergeMeshes(target, meshes.begin(), meshes.end()); }).code, 3512u);
    EXPECT_EQ(target.GetTrianglesCount(), 2u);
}
