/*
 * Checks the mesh class together with the builder that feeds it and the converter between
 * precisions. Triangles go into a builder, the mesh welds their corners into numbered points, and
 * tests then merge, append, transform or copy it. Merge joins points that coincide, while Append
 * puts the other mesh behind its own without joining anything. Welding is tested both on small
 * exact cases and on random near-duplicates, where general rules are checked instead of fixed
 * results. Calls that throw are followed by a look at the target, which must be unchanged.
 */
#include "geometry/mesh/qxMeshConverter.h"
#include "geometry/mesh/qxTMeshBuilder.h"

#include <gtest/gtest.h>
#include <map>
#include <random>
#include <set>

namespace {

template<class T> using P = qxTPoint3d<T>;

template<class T> qxTMesh<T> Weld(const qxTMeshBuilder<T>& builder, int units = 1) {
    qxTMesh<T> mesh(units);
    mesh.AssignWeldingPoints(builder);
    return mesh;
}

template<class T> class MeshTest : public testing::Test {
protected:
    // Two triangles that share the edge from q to r.
    qxTMesh<T> Square(T x = 0) {
        qxTMeshBuilder<T> builder(qxTraits<T>::Eps);
        // The first triangle runs from q to r and the second from r to q, so both face up.
        const P<T> p(x, 0, 0), q(x + 1, 0, 0), r(x, 1, 0), s(x + 1, 1, 0), up(0, 0, 1);
        builder.AddTriangle(p, q, r, up);
        builder.AddTriangle(q, s, r, up);
        return Weld(builder);
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(MeshTest, Precisions);

TYPED_TEST(MeshTest, WeldsSharedCornersInAscendingOrder) {
    const auto square = this->Square();
    using T = TypeParam;
    // Points are ordered by x and then by y. The second triangle q, s, r therefore gets the
    // indices 2, 3, 1.
    EXPECT_EQ(square.GetPoints(), (std::vector<P<T>>{{0, 0, 0}, {0, 1, 0}, {1, 0, 0}, {1, 1, 0}}));
    EXPECT_EQ(square.GetTriangles()[1].point[0], 2u);
    EXPECT_EQ(square.GetTriangles()[1].point[2], 1u);
}

// Coordinates that differ by less than the tolerance form long chains here; no point may keep a twin.
TEST(Mesh, WeldsEveryDuplicateAlongChainsOfNearPoints) {
    // The x values lie on steps of 4e-7 under a tolerance of 1e-6: neighbours up to two steps
    // apart are close enough to join, three steps are not. Closeness thus doesn't carry over along
    // the chain.
    qxTMeshBuilder<float> builder(1e-6f);
    std::mt19937 random(7);
    std::uniform_int_distribution<int> step(0, 60);
    std::set<std::pair<float, float>> distinct;
    for (int i = 0; i < 3000; ++i) {
        P<float> corner[3];
        // The rows start at 0, 10 and 20, which keeps the corners of one triangle far apart.
        for (int k = 0; k < 3; ++k)
            corner[k] = {float(step(random) * 4e-7), float(10 * k + step(random) % 3), 0};
        builder.AddTriangle(corner[0], corner[1], corner[2], {0, 0, 1});
    }
    const auto mesh = Weld(builder);
    // A second point with exactly the same coordinates can't be inserted and fails here. z is 0
    // throughout and needs no place in the key.
    for (const auto& p : mesh.GetPoints())
        EXPECT_TRUE(distinct.insert({p.x, p.y}).second) << p.x << ' ' << p.y;
    for (std::size_t i = 0; i < mesh.GetTrianglesCount(); ++i)
        for (int k = 0; k < 3; ++k) {
            // The builder holds three points for each triangle, so 3 * i + k is the corner before
            // welding. This needs the mesh to keep the builder's triangles in number and order.
            const auto welded = mesh.GetTrianglePoint(i, k), own = (*builder.points)[3 * i + k];
            EXPECT_NEAR(welded.x, own.x, 1e-6);
            EXPECT_EQ(welded.y, own.y);
        }
}

TYPED_TEST(MeshTest, MergeJoinsTheCommonEdge) {
    using T = TypeParam;
    auto mesh = this->Square();
    const auto other = this->Square(1);
    mesh.Merge(other);
    // 4 + 4 points, less the two on the common edge at x = 1. The added triangles follow the
    // mesh's own in their old order.
    EXPECT_EQ(mesh.GetPoints().size(), 6u);
    ASSERT_EQ(mesh.GetTrianglesCount(), 4u);
    for (std::size_t i = 0; i < 2; ++i)
        for (int k = 0; k < 3; ++k) EXPECT_EQ(mesh.GetTrianglePoint(i + 2, k), other.GetTrianglePoint(i, k));
    EXPECT_EQ(mesh.GetBoundingBox().max, (P<T>(2, 1, 0)));
    // Source and target are the same object here. The points find themselves again and stay 6, but
    // the triangles double, as Merge doesn't look for repeated ones.
    mesh.Merge(mesh);
    EXPECT_EQ(mesh.GetPoints().size(), 6u);
    EXPECT_EQ(mesh.GetTrianglesCount(), 8u);

    auto turned = this->Square(-2); // onto the first square's place
    // A half turn with x' = -x - 1 and y' = 1 - y. It lands on the first square but reverses the
    // ascending order of the points, so Merge can't take that order for granted after a Transform.
    Transform(turned, qxMatrix4<T>({-1, 0, 0, -1, 0, -1, 0, 1, 0, 0, 1, 0, 0, 0, 0, 1}));
    auto square = this->Square();
    square.Merge(turned);
    EXPECT_EQ(square.GetPoints().size(), 4u);
}

TYPED_TEST(MeshTest, AppendOffsetsPointsAndNormals) {
    using T = TypeParam;
    auto mesh = this->Square(), other = this->Square(3);
    mesh.GetNormals().assign(2, {0, 0, 1});
    other.GetNormals().assign(1, {0, 0, 1});
    // One corner gets a normal, the others keep -1 for none.
    other.GetTriangles()[0].normal[1] = 0;
    other.GetTriangles()[0].faceNormal = P<T>(9, 9, 9);
    mesh.Append(other);
    const auto& added = mesh.GetTriangles()[2];
    // The 4 points and 2 normals already present are added to the indices. -1 must stay -1, and
    // the wrong face normal (9, 9, 9) is replaced by one computed from the corners.
    EXPECT_EQ(added.point[0], other.GetTriangles()[0].point[0] + 4);
    EXPECT_EQ(added.normal[0], -1);
    EXPECT_EQ(added.normal[1], 2);
    EXPECT_EQ(added.faceNormal, (P<T>(0, 0, 1)));
    // Appending to itself must double the old content once, although the vectors grow while they
    // are being read.
    mesh.Append(mesh);
    EXPECT_EQ(mesh.GetTrianglesCount(), 8u);
    EXPECT_EQ(mesh.GetPoints().size(), 16u);
    // Triangles are left but their points are gone, so nothing may be added.
    other.GetPoints().clear();
    mesh.Append(other);
    EXPECT_EQ(mesh.GetTrianglesCount(), 8u);
}

TYPED_TEST(MeshTest, RefusesToJoinOtherUnitsOrPrecisions) {
    using T = TypeParam;
    auto mesh = this->Square(), inches = this->Square();
    inches.SetUnits(2, true);
    EXPECT_THROW(mesh.Merge(inches), misc::qxException);
    EXPECT_THROW(mesh.Append(inches), misc::qxException);
    // The welding tolerance belongs to the mesh, and meshes welded with different ones are not
    // merged.
    qxTMeshBuilder<T> rough(T(1e-3));
    rough.AddTriangle({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1});
    EXPECT_THROW(mesh.Merge(Weld(rough)), misc::qxException);
    EXPECT_EQ(mesh.GetTrianglesCount(), 2u);
}

TYPED_TEST(MeshTest, TransformKeepsNormalsPerpendicular) {
    using T = TypeParam;
    auto mesh = this->Square();
    mesh.GetNormals().push_back({1, 0, 0});
    mesh.GetTriangles()[1].faceNormal = {};
    // Starts as the identity; x becomes 2x + 5, so the square reaches from 5 to 7.
    qxMatrix<T, 4, 4> stretch;
    stretch(0, 0) = 2;
    stretch(0, 3) = 5;
    Transform(mesh, stretch);
    EXPECT_EQ(mesh.GetBoundingBox().min, (P<T>(5, 0, 0)));
    EXPECT_EQ(mesh.GetBoundingBox().max, (P<T>(7, 1, 0)));
    // Normals go through the inverse transpose: doubling x halves the normal's x, and the length
    // is not brought back to 1. A zero face normal stays zero.
    EXPECT_EQ(mesh.GetNormals()[0], (P<T>(T(0.5), 0, 0)));
    EXPECT_TRUE(mesh.GetTriangles()[1].faceNormal.IsZero());

    const auto before = mesh;
    // Flattening z leaves the matrix without an inverse, which the normals need. It must be
    // refused before a point has moved.
    qxMatrix<T, 4, 4> flat;
    flat(2, 2) = 0;
    EXPECT_THROW(Transform(mesh, flat), misc::qxException);
    EXPECT_TRUE(mesh == before);
}

TYPED_TEST(MeshTest, SharesVectorsOnlyWhenGivenPointers) {
    using T = TypeParam;
    using Mesh = qxTMesh<T>;
    misc::qxAutoPointer<typename Mesh::Points> points(new
                                                      typename Mesh::Points{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}});
    misc::qxAutoPointer<typename Mesh::Triangles> triangles(new typename Mesh::Triangles(1));
    (*triangles)[0].point[1] = 1;
    (*triangles)[0].point[2] = 2;
    // a and b work on the same two vectors, while copying a mesh duplicates its content.
    Mesh a(points, triangles, 1), b(points, triangles, 1), copy(a);
    // With true the face normal is computed anew: (4, 0, 0) x (0, 1, 0) = (0, 0, 4), twice the
    // triangle's area.
    a.SetPoint(1, {4, 0, 0}, true);
    EXPECT_EQ(b.GetTrianglePoint(0, 1).x, 4);
    EXPECT_EQ(copy.GetTrianglePoint(0, 1).x, 1);
    EXPECT_EQ(a.GetTriangles()[0].faceNormal, (P<T>(0, 0, 4)));
    // Assignment must detach b from the shared vectors; writing into them would change a back to
    // 1.
    b = copy;
    EXPECT_EQ(a.GetTrianglePoint(0, 1).x, 4);

    Mesh c(points, triangles, 1);
    c = a; // also apart from the mesh whose vectors it had
    a.SetPoint(1, {6, 0, 0}, false);
    EXPECT_EQ(c.GetTrianglePoint(0, 1).x, 4);
}

TYPED_TEST(MeshTest, ChecksIndices) {
    auto mesh = this->Square();
    // The indices 2, 3 and 4 are the first ones past the end of the triangles, corners and points.
    EXPECT_THROW(mesh.GetTrianglePoint(2, 0), misc::qxException);
    EXPECT_THROW(mesh.GetTrianglePoint(0, 3), misc::qxException);
    EXPECT_THROW(mesh.SetPoint(4, {}, true), misc::qxException);
    // The square has points 0 to 3. The bad corner is found by whichever call reads it, and Merge
    // must notice it before it has touched the target.
    mesh.GetTriangles()[0].point[2] = 4;
    auto other = this->Square(1);
    EXPECT_THROW(other.Merge(mesh), misc::qxException);
    EXPECT_EQ(other.GetPoints().size(), 4u);
    EXPECT_THROW(mesh.GetBoundingBox(), misc::qxException);
    EXPECT_THROW(mesh.SetTriangleAdditionalData(), misc::qxException);
}

// Whatever is dropped or joined, each edge keeps its two triangles.
TEST(MeshBuilder, ClosedMeshesStayClosed) {
    std::mt19937 random(5);
    std::uniform_int_distribution<int> step(0, 3);
    for (int round = 0; round < 200; ++round) {
        qxTMeshBuilder<float> builder(1e-6f);
        std::vector<P<float>> rim; // of two pyramids, with points that nearly coincide
        for (int i = 0; i < 40; ++i) {
            // i / 4 is an integer division, so four points in a row share one of ten angles. The
            // shifts of up to 1.5e-6 make some of them join under the tolerance of 1e-6 and leave
            // others apart.
            const float angle = float(i / 4 * 0.6 + step(random) * 5e-7);
            rim.push_back({std::cos(angle), std::sin(angle), float(step(random) * 5e-7)});
        }
        for (std::size_t i = 0; i < rim.size(); ++i) {
            const auto &a = rim[i], &b = rim[(i + 1) % rim.size()];
            // The upper and the lower triangle use the rim edge in opposite directions, and the
            // tips differ just in the sign of z.
            builder.AddTriangle(a, b, {0, 0, 1}, {0, 0, 1});
            builder.AddTriangle(b, a, {0, 0, -1}, {0, 0, -1});
        }
        const auto mesh = Weld(builder);
        // Adds 1 for an edge run from the lower to the higher index and -1 for the reverse. Zero
        // also admits more than two triangles at an edge, which joining near points can bring
        // about. A triangle left with two equal corners would add a lone -1 and be found.
        std::map<std::pair<std::uint32_t, std::uint32_t>, int> balance;
        for (const auto& triangle : mesh.GetTriangles())
            for (int k = 0; k < 3; ++k) {
                const auto from = triangle.point[k], to = triangle.point[(k + 1) % 3];
                balance[std::minmax(from, to)] += from < to ? 1 : -1;
            }
        for (const auto& [edge, sum] : balance) ASSERT_EQ(sum, 0) << round;
    }
}

TEST(MeshBuilder, LeavesOutTrianglesWithoutArea) {
    qxTMeshBuilder<double> builder(1e-12);
    // Two corners closer than the tolerance, then three corners on a line, are both no triangle.
    // An infinite coordinate throws instead of giving false.
    EXPECT_FALSE(builder.IsValidTriangle({0, 0, 0}, {1, 0, 0}, {1, 1e-13, 0}));
    EXPECT_FALSE(builder.IsValidTriangle({0, 0, 0}, {1, 0, 0}, {2, 0, 0}));
    EXPECT_TRUE(builder.IsValidTriangle({0, 0, 0}, {1, 0, 0}, {0, 1, 0}));
    EXPECT_THROW(
        builder.IsValidTriangle({0, 0, 0}, {1, 0, 0}, {0, std::numeric_limits<double>::infinity(), 0}),
        misc::qxException);
}

TEST(MeshConverter, KeepsTopologyAndFlushesFaceNormals) {
    qxTMesh<double> source(2);
    source.GetPoints() = {{0.1, 0, 0}, {1, 0, 0}, {0, 1, 0}};
    // 1e-39 is too small for a normal float, 1e-30 is not. In the face normal the former becomes
    // 0, while the same value among the normals below survives as a tiny positive number.
    source.GetTriangles().push_back({{0, 1, 2}, {-1, 0, -1}, {1e-39, 1e-30, 1}});
    source.GetNormals() = {{1e-39, 0, 1}};
    qxTMesh<float> target(1);
    // The old points and units of the target must be replaced, not added to.
    target.GetPoints().resize(5);
    qxMeshConverter::Convert(source, target);
    EXPECT_EQ(target.GetUnits(), 2);
    ASSERT_EQ(target.GetPoints().size(), 3u);
    EXPECT_EQ(target.GetPoints()[0].x, 0.1f);
    EXPECT_EQ(target.GetTriangles()[0].normal[1], 0);
    EXPECT_EQ(target.GetTriangles()[0].faceNormal, (P<float>(0, 1e-30f, 1)));
    EXPECT_GT(target.GetNormals()[0].x, 0);

    // Converting a mesh onto itself must not empty it before it is read.
    qxMeshConverter::Convert(target, target);
    EXPECT_EQ(target.GetPoints().size(), 3u);
}

} // namespace
