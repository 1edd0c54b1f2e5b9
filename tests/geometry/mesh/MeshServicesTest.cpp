/*
 * Checks services that work on finished meshes and shapes: straightening a turned box, hulls and
 * smallest rectangles in the plane, moving shapes by a matrix, and writing STL files. The
 * geometric tests place a known body with a matrix, run the service and compare with the known
 * extents, the original points or a slow exhaustive search. Random placements come from seeded
 * generators. The STL test runs as a sequence on one temporary file, where a later write depends
 * on what the earlier one left.
 */
#include "geometry/mesh/BoxAlignment.h"
#include "geometry/mesh/qx3dObjectTransformation.h"
#include "geometry/mesh/qxMeshFactory.h"
#include "geometry/mesh/qxOrientedBoxCalculator.h"
#include "geometry/mesh/qxWriteSTL.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <random>

using namespace cadcam;

namespace {

using Matrix = qxMatrix<double, 4, 4>;
using Mesh = qxTMesh<double>;
using Point = qxTPoint3d<double>;

auto MakePoint(double x, double y, double z) {
    return misc::qxAutoPointer<qx3dPoint<double>>(new qx3dPoint<double>(x, y, z));
}

// The box has one corner at the origin before it is placed. The mesh is copied out of the
// factory's pointer, so Transform changes a local object.
Mesh MakeTurnedBox(double x, double y, double z, const Matrix& placement) {
    Mesh mesh = *qxMeshFactory<double>::CreateBox({{0, 0, 0}, {x, y, z}}, measures::qxMetric);
    Transform(mesh, placement);
    return mesh;
}

Matrix RandomPlacement(std::mt19937& random) {
    std::uniform_real_distribution<double> unit(-1, 1);
    const Point axis = Point(unit(random), unit(random), unit(random)).GetNormalized();
    // The right factor acts first: the body is turned about the origin and then shifted. The order
    // in which the draws are made is partly left to the compiler, so no test may count on one
    // particular placement.
    return Matrix::CreateTranslation({unit(random), unit(random), unit(random)}) *
           Matrix::CreateRotationDeg(axis, 180 * unit(random));
}

} // namespace

TEST(OrientedBox, ComesBackToItsExtents) {
    std::mt19937 random(7);
    for (int i = 0; i < 200; ++i) {
        const Matrix placement = RandomPlacement(random);
        // Its volume is 10 * 2 * 5 = 100, whichever way it is turned.
        const Mesh original = MakeTurnedBox(10, 2, 5, placement);
        Mesh mesh(original);
        mesh = original; // points of its own
        Matrix back;
        // Moves the mesh itself and hands out the matrix that leads back to the old place.
        const bool aligned = AlignBoxLikeMesh(0.05, mesh, back);
        const double volume = std::as_const(mesh).GetBoundingBox().GetVolume();
        if (!aligned) { // it stood almost straight
            // A box left as it stands may have an upright bounding box up to a tenth larger than
            // itself.
            EXPECT_LE(volume, 110);
            continue;
        }
        EXPECT_NEAR(volume, 100, 1e-6);
        // Points are compared by index, so aligning must also keep their number and order.
        for (std::size_t p = 0; p < original.GetPoints().size(); ++p) {
            Point point = std::as_const(mesh).GetPoints()[p];
            point.Transform(back, false);
            EXPECT_LE((point - original.GetPoints()[p]).Length(), 1e-9);
        }
    }
    Mesh straight = MakeTurnedBox(1, 1, 1, Matrix());
    Matrix placement;
    // A cube that already stands straight gives false, which is no error; a mesh without points
    // throws.
    EXPECT_FALSE(AlignBoxLikeMesh(0.05, straight, placement));
    Mesh empty(measures::qxMetric);
    EXPECT_THROW(AlignBoxLikeMesh(0.05, empty, placement), misc::qxException);
}

TEST(OrientedBox, IsTurnedNoMoreThanItHasTo) {
    for (const Point& axis : {Point(1, 0, 0), Point(0, 1, 0), Point(0, 0, 1)})
        for (const double angle : {30, -30, 20}) {
            // A box turned by 30 degrees becomes upright after -30 but also after 60. The smaller
            // turn is expected, and since the whole matrix is compared, no shift may be mixed in.
            const Mesh mesh = MakeTurnedBox(10, 1, 3, Matrix::CreateRotationDeg(axis, angle));
            const Matrix back = qxOrientedBoxCalculator<double>(0.05).GetRotation(mesh),
                         expected = Matrix::CreateRotationDeg(axis, -angle);
            for (std::size_t i = 0; i < 16; ++i) EXPECT_NEAR(back[i], expected[i], 1e-9) << angle;
        }
}

TEST(OrientedBox, HullsAndRectangles) {
    using Flat = qxTPoint2d<double>;
    qx2dPolyLine<double> hull;
    qxHull2dUtils<double>::GetConvexHullPolyline({{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0.5, 0.5}}, hull);
    // The inner point is dropped, and the outline runs counterclockwise and repeats its first
    // point to close.
    EXPECT_EQ(hull.GetPoints(), (std::vector<Flat>{{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}}));
    std::mt19937 random(3);
    std::uniform_real_distribution<double> unit(0, 1);
    for (int i = 0; i < 100; ++i) {
        std::vector<Flat> points;
        const int count = i % 10 ? 12 : 150; // of many points most are dropped at once
        for (int k = 0; k < count; ++k) points.push_back({unit(random) * 5, unit(random)});
        qxConvexHull2d<double> chains;
        // The hull is computed from a copy, so points stays as drawn for the search below.
        std::vector<Flat> sorted(points);
        qxHull2dUtils<double>::ComputeConvexHull(sorted, chains);
        const auto best = qxHull2dUtils<double>::ComputeMinimalAreaRectangle(chains);
        // Reference value by brute force. A smallest rectangle has a side along an edge of the
        // hull, and that edge runs through two of the points, so trying the direction of every
        // pair must meet it. Other directions just give rectangles that are no smaller.
        double smallest = 1e9; // along every line through two points
        for (const Flat& a : points)
            for (const Flat& b : points) {
                if (a == b) continue;
                // The spread of the points along u and along its perpendicular v gives the two
                // side lengths. Equal points were skipped because they have no direction.
                const Flat u = (b - a).GetNormalized(), v(-u.y, u.x);
                double lo[2] = {1e9, 1e9}, hi[2] = {-1e9, -1e9};
                for (const Flat& p : points) {
                    lo[0] = std::min(lo[0], Dot(p, u));
                    hi[0] = std::max(hi[0], Dot(p, u));
                    lo[1] = std::min(lo[1], Dot(p, v));
                    hi[1] = std::max(hi[1], Dot(p, v));
                }
                smallest = std::min(smallest, (hi[0] - lo[0]) * (hi[1] - lo[1]));
            }
        EXPECT_NEAR(best.GetArea(), smallest, 1e-9);
    }
}

TEST(ObjectTransformation, BoxesGoWhereTheMatrixCarriesThem) {
    std::mt19937 random(5);
    for (int i = 0; i < 50; ++i) {
        const qxBox<double> box(MakePoint(1, 2, 3), 2, 3, 4, MakePoint(1, 1, 0), i % 3 * 90.);
        Matrix placement = RandomPlacement(random);
        // The special cases replace the random placement. When i is 0 or 35 both conditions hold,
        // and the half turn wins over the mirror.
        if (i % 5 == 0) placement = Matrix::CreateMirror({0, 0, 1});
        if (i % 7 == 0) placement = Matrix::CreateRotationDeg({0, 1, 0}, 180);
        // Called through the base class, so the real type must be found at run time; the
        // dynamic_cast to a reference throws if the result is no box.
        const auto moved = qx3dObjectTransformation::Transform<double>(
            static_cast<const qx3dShape<double>&>(box), placement);
        const auto& movedBox = dynamic_cast<const qxBox<double>&>(*moved);
        for (int corner = 0; corner < 8; ++corner) {
            // The three bits of the number pick the sides: 5 is binary 101 and gives corner (1, 0,
            // 1).
            Point expected = box.GetCorner(corner & 1, corner >> 1 & 1, corner >> 2)->GetPoint();
            expected.Transform(placement, false);
            // Looks for the nearest corner because a mirror or turn may change which corner bears
            // which number.
            double nearest = 1e9;
            for (int k = 0; k < 8; ++k)
                nearest = std::min(
                    nearest, (movedBox.GetCorner(k & 1, k >> 1 & 1, k >> 2)->GetPoint() - expected).Length());
            EXPECT_LE(nearest, 1e-9);
        }
    }
    const qxCylinder<double> cylinder(MakePoint(0, 0, 0), MakePoint(0, 0, 5), 7, 2);
    const auto moved = qx3dObjectTransformation::Transform<double>(
        static_cast<const qx3dObject<double>&>(cylinder), Matrix::CreateTranslation({1, 2, 3}));
    EXPECT_EQ(dynamic_cast<const qxCylinder<double>&>(*moved).GetCenter2()->GetPoint(), Point(1, 2, 8));
    // Transform returns a new object; the source keeps its place.
    EXPECT_EQ(cylinder.GetCenter1()->GetPoint(), Point());
}

TEST(Stl, WritesWhatOthersRead) {
    // The process id keeps test runs at the same time from sharing a file.
    const auto path = std::filesystem::temp_directory_path() / ("stl" + std::to_string(getpid()));
    const auto read = [&path] {
        std::ifstream file(path, std::ios::binary);
        return std::string(std::istreambuf_iterator<char>(file), {});
    };
    const misc::qxFileName name(path.string());
    // 1e39 exceeds the range of float and 1e-40 lies below its smallest normal value. The text
    // must show them as 3e+38 and 0, while the face normal 0 0 0.5 is written without being
    // brought to length 1.
    const Mesh mesh({{0, 0, 0}, {1e39, 0, 0}, {0, 1e-40, 0}}, {{{0, 1, 2}, {-1, -1, -1}, {0, 0, 0.5}}}, 1);
    qxWriteSTL(name, mesh, false, true, true);
    EXPECT_EQ(read(),
              "solid ascii\r\n  facet normal 0 0 0.5\r\n    outer loop\r\n      vertex 0 0 0\r\n"
              "      vertex 3e+38 0 0\r\n      vertex 0 0 0\r\n    endloop\r\n  endfacet\r\nendsolid\r\n");
    qxSaveMeshAsSTL(mesh, name.GetFullName()); // the old header would make it look like text
    std::string binary = read();
    // 80 bytes of header, 4 for the triangle count and 50 for the one triangle.
    ASSERT_EQ(binary.size(), 134u);
    EXPECT_EQ(binary.substr(0, 9), "STL File ");
    // The count 1 with its low byte first. The length is given because the literal contains zero
    // bytes.
    EXPECT_EQ(binary.substr(80, 4), std::string("\1\0\0\0", 4));
    // Saving over a binary file must keep the header found there, so the changed first byte has to
    // survive.
    binary[0] = 'X';
    // The stream is a temporary, closed at the end of the statement, so the bytes are on file
    // before the next save looks at them.
    std::ofstream(path, std::ios::binary) << binary;
    qxSaveMeshAsSTL(mesh, name.GetFullName());
    EXPECT_EQ(read(), binary);
    std::filesystem::remove(path);
    EXPECT_THROW(qxWriteSTL(misc::qxFileName("/no/such/folder/x"), mesh, true, false, true),
                 misc::qxException);
}
