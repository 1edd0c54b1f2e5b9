// New colours of a mesh start without a value, as OpenMesh means them to.
#pragma GCC diagnostic ignored "-Wmaybe-uninitialized"
#include "collision/distance/qxSolidDistCalcMesh.h"
#include "geometry/mesh/qxMeshConverter.h"
#include "geometry/mesh/qxMeshRegionPartitioner.h"
#include "geometry/mesh/qxTMeshBuilder.h"
#include "misc/src/qxThreadUtils.h"
#include "tests/Thrown.h"

#include <functional>
#include <gtest/gtest.h>
#include <numbers>
#include <set>

namespace {

using Mesh = qxTMesh<double>;
using Point = qxTPoint3d<double>;
using OpenMeshUtils::qxMeshDecimator::DecimateMesh::CollapseEdges;
namespace decimator = OpenMeshUtils::qxMeshDecimator;

using Corners = std::array<std::uint32_t, 3>;

// Points and triangles keep the order they are given in, with no builder in between. The seam
// tests need that, since they refer to points by index and try the same triangles in several
// orders.
Mesh MakeMesh(const std::vector<Point>& points, const std::vector<Corners>& corners) {
    Mesh mesh(points, Mesh::Triangles(corners.size()), measures::qxMetric);
    for (std::size_t i = 0; i < corners.size(); ++i)
        std::ranges::copy(corners[i], mesh.GetTriangles()[i].point);
    return mesh;
}

// A sheet of quads, two triangles each; columns and rows may close on themselves.
Mesh MakeSheet(int columns, int rows, const std::function<Point(int, int)>& at) {
    qxTMeshBuilder<double> builder(1e-12);
    for (int i = 0; i < columns; ++i)
        for (int j = 0; j < rows; ++j) {
            // The last quads also ask for column i + 1 = columns, one beyond the sheet. It closes
            // round its columns only when at gives exactly the same point there as for column 0.
            const Point corners[] = {at(i, j), at(i + 1, j), at(i + 1, j + 1), at(i, j + 1)};
            // Both triangles turn the same way and share the diagonal between corners[0] and
            // corners[2], once in each direction, which is the pairing that IsClosed looks for.
            builder.AddTriangle(corners[0], corners[1], corners[2], {});
            builder.AddTriangle(corners[0], corners[2], corners[3], {});
        }
    Mesh mesh(measures::qxMetric);
    mesh.AssignWeldingPoints(builder);
    return mesh;
}

// Turns an outline of (radius, height), from the lower end of the axis to the upper one.
Mesh MakeRevolved(const std::vector<std::pair<double, double>>& outline, int stepsPerLine, int around,
                  const Point& center) {
    const int rows = int(outline.size() - 1) * stepsPerLine;
    return MakeSheet(around, rows, [&](int i, int j) {
        const auto k = std::size_t(j / stepsPerLine);
        const double part = double(j % stepsPerLine) / stepsPerLine;
        // The last row falls on the last outline point, which has no successor. With the cutter's
        // 7 points and 12 steps, j = 72 gives k = 6 and part = 0, so outline[7] is never read.
        const auto from = outline[k], to = part > 0 ? outline[k + 1] : from;
        const double radius = std::lerp(from.first, to.first, part),
                     z = std::lerp(from.second, to.second, part);
        // Wrapping i gives the last column an angle of exactly 0 again. In floating point the sine
        // of 2 * pi is not quite 0, so without this the seam would get two slightly different
        // lines of points.
        const double angle = 2 * std::numbers::pi * (i % around) / around;
        return center + Point(radius * std::cos(angle), radius * std::sin(angle), z);
    });
}

// Seventy rows of 120 quads at a radius of 20. The radius at both poles is set to 0 by hand
// because sin(pi) comes out slightly above 0, and the 120 corners there have to be one point.
Mesh MakeSphere(const Point& center) {
    std::vector<std::pair<double, double>> outline;
    for (int k = 0; k <= 70; ++k) {
        const double angle = std::numbers::pi * k / 70;
        outline.emplace_back(k % 70 == 0 ? 0 : 20 * std::sin(angle), -20 * std::cos(angle));
    }
    return MakeRevolved(outline, 1, 120, center);
}

// A shank of radius 5, a flat ring at height 40, a cone, and a wide cylinder up to 90. The center
// is the lower end of the axis, not the middle of the body.
Mesh MakeCutterWithHolder(const Point& center) {
    return MakeRevolved({{0, 0}, {5, 0}, {5, 40}, {20, 40}, {25, 60}, {25, 90}, {0, 90}}, 12, 90, center);
}

// Each side rises only 2 over a radius of 50, so the two sides meet at the rim at an angle of
// about 4.6 degrees.
Mesh MakeDisc(const Point& center) { // sharp at the rim
    return MakeRevolved({{0, -2}, {50, 0}, {0, 2}}, 40, 120, center);
}

// The box spans 40 along each axis, starting at center, which is therefore a corner. Six sides of
// 30 by 30 cells make 10800 triangles, though 12 are enough for the shape.
Mesh MakeBox(const Point& center) {
    constexpr int cells = 30;
    Mesh box(measures::qxMetric);
    qxTMeshBuilder<double> builder(1e-12);
    for (int axis = 0; axis < 3; ++axis)
        for (const int side : {0, cells})
            for (int i = 0; i < cells; ++i)
                for (int j = 0; j < cells; ++j) {
                    const auto at = [&](int u, int v) {
                        int cell[3];
                        cell[axis] = side;
                        // For axis 0, u runs along y and v along z on the far side, and their
                        // cross product points to +x. On the side at 0 they change places, which
                        // turns it to -x.
                        cell[(axis + 1) % 3] = side > 0 ? u : v; // faces outwards
                        cell[(axis + 2) % 3] = side > 0 ? v : u;
                        // Scaling whole cell numbers gives two sides that share an edge the same
                        // coordinates there, bit for bit, so their points can be welded.
                        return center + Point(cell[0], cell[1], cell[2]) * (40.0 / cells);
                    };
                    builder.AddTriangle(at(i, j), at(i + 1, j), at(i + 1, j + 1), {});
                    builder.AddTriangle(at(i, j), at(i + 1, j + 1), at(i, j + 1), {});
                }
    box.AssignWeldingPoints(builder);
    return box;
}

// A cylinder cut out of a grid of tetrahedra, as offset meshes are.
Mesh MakeCutCylinder(double radius, double height) {
    constexpr int cells = 10;
    // The six tetrahedra share the cube's diagonal from corner 0 to corner 7. Opposite faces of
    // the cube are split along parallel diagonals, such as 0-6 and 1-7, so neighbouring cubes
    // agree on their common face and the cut has no cracks.
    constexpr int tetrahedra[6][4] = {{0, 1, 3, 7}, {0, 3, 2, 7}, {0, 2, 6, 7},
                                      {0, 6, 4, 7}, {0, 4, 5, 7}, {0, 5, 1, 7}}; // by the bits of x, y and z
    const auto getDistance = [&](const Point& p) {
        return std::max(std::hypot(p.x, p.y) - radius, std::abs(p.z) - height / 2);
    };
    const auto cut = [&](const Point& inside, const Point& outside) {
        // Interpolates to where the distance becomes zero: with -0.3 inside and 0.1 outside, the
        // cut is three quarters of the way out. Starting from the inner point lets tetrahedra that
        // share an edge compute the same cut.
        const double depth = -getDistance(inside);
        return inside + (outside - inside) * (depth / (depth + getDistance(outside)));
    };
    qxTMeshBuilder<double> builder(1e-12);
    for (int cell = 0; cell < cells * cells * cells; ++cell)
        for (const auto& tetrahedron : tetrahedra) {
            std::vector<Point> inside, outside;
            for (const int corner : tetrahedron) {
                // The cell number holds x, y and z as decimal digits: 253 is the cube at x = 3, y
                // = 5, z = 2. The corner's bits then add 0 or 1 to each.
                const Point p(cell % cells + corner % 2, cell / cells % cells + corner / 2 % 2,
                              cell / (cells * cells) + corner / 4);
                const Point centered = p - Point(1, 1, 1) * (cells / 2.0);
                (getDistance(centered) < 0 ? inside : outside).push_back(centered);
            }
            std::vector<Point> sides;
            for (const Point& a : inside)
                for (const Point& b : outside) sides.push_back(cut(a, b));
            // A tetrahedron wholly inside or outside has no cut edges. One or three corners inside
            // give three cuts, and two give four, so no other count gets past this line.
            if (sides.size() < 3) continue;
            // The triangle has to face from the inner corners to the outer ones. Swapping two
            // points turns it round, and does the same for the second triangle below.
            if (Dot(Cross(sides[1] - sides[0], sides[2] - sides[0]), outside[0] - inside[0]) < 0)
                std::swap(sides[1], sides[2]);
            builder.AddTriangle(sides[0], sides[1], sides[2], {});
            // Cuts 0 and 3 have no corner in common and so lie opposite each other. The quad is
            // split along 1-2, which stays the same line when those two were swapped.
            if (sides.size() == 4) builder.AddTriangle(sides[1], sides[3], sides[2], {});
        }
    Mesh mesh(measures::qxMetric);
    mesh.AssignWeldingPoints(builder);
    return mesh;
}

// Adds up signed tetrahedra between center and the triangles, so a closed mesh that faces outwards
// gives a positive volume. Any center would do in exact arithmetic, but one near the body keeps
// the terms small and rounding low when the body is far from the origin.
double GetVolume(const Mesh& mesh, const Point& center) {
    double volume = 0;
    for (std::size_t t = 0; t < mesh.GetTrianglesCount(); ++t)
        volume += Dot(mesh.GetTrianglePoint(t, 0) - center,
                      Cross(mesh.GetTrianglePoint(t, 1) - center, mesh.GetTrianglePoint(t, 2) - center)) /
                  6;
    return volume;
}

// Lengths are added without a sign, so surface that is folded over itself counts again for each
// layer instead of cancelling out.
double GetArea(const Mesh& mesh) {
    double area = 0;
    for (std::size_t i = 0; i < mesh.GetTrianglesCount(); ++i) {
        const Point p = mesh.GetTrianglePoint(i, 0);
        area += Cross(mesh.GetTrianglePoint(i, 1) - p, mesh.GetTrianglePoint(i, 2) - p).Length() / 2;
    }
    return area;
}

// Each directed edge must occur as often as its reverse. Counting with a multiset allows four
// triangles at one edge, as where two bodies touch. Edges are compared by point index, so equal
// points that were not welded count as a gap; an empty mesh passes.
bool IsClosed(const Mesh& mesh) {
    std::multiset<std::pair<std::uint32_t, std::uint32_t>> edges;
    for (const auto& triangle : mesh.GetTriangles())
        for (int k = 0; k < 3; ++k) edges.emplace(triangle.point[k], triangle.point[(k + 1) % 3]);
    return std::ranges::all_of(edges, [&](const auto& edge) {
        return edges.count(edge) == edges.count({edge.second, edge.first});
    });
}

// Of points all over the first surface from the second one.
double GetDeviation(const Mesh& from, const Mesh& to) {
    solid::qxSolidDistCalcMesh distances(to, 1000);
    // Large meshes are sampled at the corners of their triangles only. Smaller ones, whose
    // triangles may be wide, get 15 points each, so that a triangle whose middle strays from the
    // other surface is noticed.
    const int steps = from.GetTrianglesCount() > 5000 ? 1 : 4;
    double deviation = 0;
    for (std::size_t t = 0; t < from.GetTrianglesCount(); ++t) {
        const Point p = from.GetTrianglePoint(t, 0), u = from.GetTrianglePoint(t, 1) - p,
                    v = from.GetTrianglePoint(t, 2) - p;
        for (int i = 0; i <= steps; ++i)
            for (int j = 0; i + j <= steps; ++j)
                deviation = std::max(
                    deviation, distances.GetDistance(p + u * (double(i) / steps) + v * (double(j) / steps)));
    }
    return deviation;
}

struct Body {
    const char* name;
    Mesh (*make)(const Point& center);
    double tolerance;
    // An upper limit that may be reached but not exceeded. It makes sure that decimation really
    // happens, as a mesh left unchanged would pass the other checks.
    std::size_t mostTriangles;
};
class DecimatedBody : public testing::TestWithParam<std::tuple<Body, double>> {};

} // namespace

// CollapseEdges works in place, so an untouched original is kept to measure against. The deviation
// is taken both ways, because a lost part shows only from the original and a part that sticks out
// only from the result.
TEST_P(DecimatedBody, StaysWithinToleranceAndClosed) {
    const auto& [body, offset] = GetParam();
    const Point center(offset, offset, offset);
    const Mesh original = body.make(center);
    ASSERT_TRUE(IsClosed(original));
    Mesh mesh = original;
    CollapseEdges(mesh, body.tolerance, true, {});
    EXPECT_TRUE(IsClosed(mesh));
    EXPECT_LE(mesh.GetTrianglesCount(), body.mostTriangles);
    // About 2e-5 at the origin and 2.2e-4 at an offset of 1000, still well below the smallest
    // tolerance of 0.005.
    const double rounding = 2e-7 * (offset + 100); // single precision inside
    EXPECT_LT(GetDeviation(original, mesh), body.tolerance + rounding);
    EXPECT_LT(GetDeviation(mesh, original), body.tolerance + rounding);
    EXPECT_NEAR(GetVolume(mesh, center), GetVolume(original, center), 0.02 * GetVolume(original, center));
}

// Combines four bodies with two offsets into eight tests. The box has to come down to exactly the
// two triangles per side that it needs.
INSTANTIATE_TEST_SUITE_P(Bodies, DecimatedBody,
                         testing::Combine(testing::Values(Body{"Sphere", MakeSphere, 0.2, 4500},
                                                          Body{"Cutter", MakeCutterWithHolder, 0.02, 1500},
                                                          Body{"Disc", MakeDisc, 0.005, 1000},
                                                          Body{"Box", MakeBox, 0.01, 12}),
                                          testing::Values(0.0, 1000.0)),
                         [](const auto& info) {
                             // Gives names such as SphereFarAway. GoogleTest wants them unique and
                             // made of letters, digits and underscores.
                             return std::get<0>(info.param).name +
                                    std::string(std::get<1>(info.param) > 0 ? "FarAway" : "AtTheOrigin");
                         });

// In single precision a triangle between points on a line has no area.
TEST(Decimator, FlatSurfacesGetNoHoles) {
    // Each radius moves the cuts to other places between the grid points, so the rounding to
    // single precision falls differently every time.
    for (double radius = 2.65; radius < 2.8; radius += 0.007) {
        const Mesh cylinder = MakeCutCylinder(radius, 3.3);
        ASSERT_TRUE(IsClosed(cylinder));
        qxTMesh<float> mesh(measures::qxMetric);
        qxMeshConverter::Convert(cylinder, mesh);
        CollapseEdges(mesh, 0.01f, true, {});
        // Converted back because IsClosed takes a mesh in double precision.
        Mesh result(measures::qxMetric);
        qxMeshConverter::Convert(mesh, result);
        EXPECT_TRUE(IsClosed(result)) << radius;
    }
}

// A tetrahedron whose faces have points of their own on one edge, and what fills the gap between them.
TEST(Decimator, TrianglesWithoutAreaLeaveNoHoles) {
    // Points 0 to 4 lie on the x axis. The face {5, 0, 4} uses the whole edge from 0 to 4, while
    // the faces towards point 6 stop at point 3 on the way.
    const std::vector<Point> points{{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {3, 0, 0},
                                    {6, 0, 0}, {1, 3, 0}, {1, 1, 4}};
    const std::vector<Corners> faces{{3, 0, 6}, {4, 3, 6}, {5, 0, 4}, {0, 5, 6}, {4, 6, 5}};
    // All five triangles have no area. Their inner edges cancel, which leaves 4-0, 0-3 and 3-4,
    // just the counterparts that the faces lack. The list has to start sorted for the loop to see
    // all 120 orders.
    std::vector<Corners> filling{{0, 1, 4}, {0, 2, 1}, {0, 3, 2}, {1, 2, 4}, {2, 3, 4}};
    do {
        std::vector<Corners> corners = filling;
        corners.insert(corners.end(), faces.begin(), faces.end());
        const Mesh original = MakeMesh(points, corners);
        ASSERT_TRUE(IsClosed(original));
        Mesh mesh = original;
        CollapseEdges(mesh, 0.01, true, {});
        EXPECT_TRUE(IsClosed(mesh));
        EXPECT_NEAR(GetVolume(mesh, {}), GetVolume(original, {}), 1e-6);
    } while (std::ranges::next_permutation(filling).found);
}

// Another seam. Its edge runs askew, so that rounding gives what fills the gap an area, and lets it face
// inwards.
TEST(Decimator, SeamsDoNotFold) {
    // The wedge is the triangle of left, the origin and right, moved along the third vector.
    // Points at 0.6 and 0.8 of the way split the seam on the right side only, and 0.6 * 3 has no
    // exact binary value.
    const Point along(3, 15, 3), left(-6, -9, -6), right(5, 4, 3);
    const std::vector<Point> points{left,  left + along,  {0, 0, 0},   along,
                                    right, right + along, along * 0.6, along * 0.8};
    const std::vector<Corners> faces{{2, 4, 6}, {6, 4, 7}, {7, 4, 5}, {7, 5, 3}, {0, 2, 3}, {0, 3, 1},
                                     {4, 1, 5}, {4, 0, 1}, {0, 4, 2}, {1, 3, 5}, {2, 6, 7}, {2, 7, 3}};
    const Mesh wedge = MakeMesh(points, faces);
    ASSERT_TRUE(IsClosed(wedge));
    Mesh mesh = wedge;
    CollapseEdges(mesh, 0.01, true, {});
    EXPECT_TRUE(IsClosed(mesh));
    // A fold would still be closed, so IsClosed cannot see it, but it would add area.
    EXPECT_NEAR(GetArea(mesh), GetArea(wedge), 1e-3);
}

TEST(Decimator, NotchesOfThinBladesStay) {
    constexpr int corners = 10;
    const auto getCorner = [](int i) {
        // Corners alternate between radius 20 and 10, which makes a star with five tips. Wrapping
        // i closes the outline.
        const double angle = 2 * std::numbers::pi * (i % corners) / corners, radius = 20 - 10 * (i % 2);
        return Point(radius * std::cos(angle), radius * std::sin(angle), 0);
    };
    for (const int steps : {1, 4}) {
        const Mesh star = MakeSheet(corners * steps, 2 * steps, [&](int i, int j) { // sharp at the rim
            const Point corner = getCorner(i / steps), next = getCorner(i / steps + 1);
            // Runs from -1 to 1 over the rows. The outline has its full size at 0 and shrinks to a
            // point at both ends, so the star is 1 thick at the axis and has no thickness at the
            // rim.
            const double height = double(j - steps) / steps;
            return (corner + (next - corner) * (double(i % steps) / steps)) * (1 - std::abs(height)) +
                   Point(0, 0, 0.5 * height);
        });
        for (const bool useVertexErrors : {true, false})
            for (const double tolerance : {0.01, 0.05, 1.0}) {
                // Each run starts from the full star again. The largest tolerance equals the
                // greatest thickness, so being close to the surface is not enough to tell the
                // upper side from the lower one.
                Mesh mesh = star;
                CollapseEdges(mesh, tolerance, useVertexErrors, {});
                EXPECT_TRUE(IsClosed(mesh));
                EXPECT_LT(GetDeviation(star, mesh), tolerance);
                // A filled notch shows in this direction, a lost tip in the one above.
                EXPECT_LT(GetDeviation(mesh, star), tolerance);
            }
    }
}

TEST(Decimator, RegionsAreApartAndTheOrderOfTheirThreadsDoesNotMatter) {
    const Mesh original = MakeCutterWithHolder({0, 0, 0});
    const decimator::Parameters parameters{.tolerance = 0.02f, .minRegionCapacity = 400};
    // The thread count is a setting outside this test, so it is remembered here and put back after
    // the runs.
    const auto threads = std::uint32_t(qxOpenMPParams::GetThreadCount());
    std::vector<Mesh> results;
    for (const std::uint32_t count : {1, 3, 4}) {
        OpenMeshUtils::WorkingMesh mesh;
        decimator::ImportMesh(mesh, original);
        decimator::DecimationState state(mesh, parameters);
        // This partition is only inspected. Run receives the mesh and the parameters, but neither
        // this state nor these regions.
        const auto regions = OpenMeshUtils::qxMeshRegionPartitioner(state).Partition();
        ASSERT_GT(regions.size(), 8u);
        for (std::size_t k = 0; k < regions.size(); ++k)
            for (const auto v : regions[k]) ASSERT_EQ(state.regions[std::size_t(v.idx())], std::int32_t(k));
        for (const auto e : mesh.edges()) {
            const auto a = state.regions[std::size_t(e.v0().idx())],
                       b = state.regions[std::size_t(e.v1().idx())];
            // No edge may join two different regions; between them lie points that belong to none.
            // Threads working on separate regions therefore have no edge in common.
            ASSERT_TRUE(a == b || a == decimator::NoRegion || b == decimator::NoRegion);
        }
        qxOpenMPParams::SetThreadCount(count, false);
        decimator::Run(mesh, parameters, true, {});
        decimator::ExportMesh(mesh, results.emplace_back(measures::qxMetric));
    }
    qxOpenMPParams::SetThreadCount(threads, false);
    // The meshes must be equal as a whole, not just similar: the run with one thread is the
    // reference for those with three and four.
    EXPECT_TRUE(results[0] == results[1]);
    EXPECT_TRUE(results[0] == results[2]);
    EXPECT_TRUE(IsClosed(results[0]));
    EXPECT_LT(results[0].GetTrianglesCount(), 1500u);
    EXPECT_LT(GetDeviation(original, results[0]), 0.02);
}

TEST(Decimator, OpenBordersStay) {
    constexpr int cells = 20;
    for (const bool useVertexErrors : {true, false}) {
        qxTMesh<float> sheet(measures::qxMetric);
        // Whole numbers up to 20 are exact in single precision, so the sheet stays flat and a
        // tolerance of 0 can be met.
        qxMeshConverter::Convert(MakeSheet(cells, cells, [](int i, int j) { return Point(i, j, 3); }), sheet);
        CollapseEdges(sheet, 0.0f, useVertexErrors, {});
        // The 80 border points stay, even those in the middle of a straight side, and one inner
        // point is left with 80 triangles around it.
        EXPECT_EQ(std::as_const(sheet).GetPoints().size(), 4 * cells + 1); // a fan
        EXPECT_EQ(sheet.GetTrianglesCount(), 4 * cells);
    }
}

TEST(Decimator, BodiesWithACommonEdgeStayClosed) {
    Mesh boxes = MakeBox({0, 0, 0});
    // The boxes touch only along the vertical edge at x = y = 40. Four triangles meet at each
    // piece of it, while an edge in OpenMesh has room for two.
    boxes.Merge(MakeBox({40, 40, 0}));
    CollapseEdges(boxes, 0.01, true, {});
    EXPECT_TRUE(IsClosed(boxes));
    EXPECT_LT(boxes.GetTrianglesCount(), 600u);
    EXPECT_NEAR(GetVolume(boxes, {0, 0, 0}), 2 * 40 * 40 * 40, 0.1);
}

TEST(Decimator, RemembersRemovedPoints) {
    const Mesh original =
        MakeRevolved({{0, 0}, {5, 0}, {5, 40}, {20, 40}, {25, 60}, {0, 60}}, 4, 40, {0, 0, 0});
    Mesh mesh = original;
    CollapseEdges(mesh, 0.05, false, {});
    EXPECT_TRUE(IsClosed(mesh));
    EXPECT_LT(mesh.GetTrianglesCount(), 600u);
    // Measured from the original only, since that shows whether points removed earlier still
    // count. Without vertex errors the limit is a little wider, 0.06 for a tolerance of 0.05.
    EXPECT_LT(GetDeviation(original, mesh), 1.2 * 0.05);
}

TEST(Decimator, ReachesACountOfTriangles) {
    for (const std::int32_t target : {1000, 501}) {
        OpenMeshUtils::WorkingMesh mesh;
        decimator::ImportMesh(mesh, MakeSphere({0, 0, 0}));
        decimator::DecimateToFaceCount(mesh, target, true, false);
        EXPECT_LE(int(mesh.n_faces()), target);
        // A closed triangle mesh has an even number of faces, and a collapse usually takes away
        // two. A target of 501 can thus only be met with 500, which the margin of 2 allows.
        EXPECT_GE(int(mesh.n_faces()), target - 2);
    }
}

TEST(Decimator, ColoursAreKeptApart) {
    OpenMeshUtils::WorkingMesh mesh;
    decimator::ImportMesh(mesh, MakeBox({0, 0, 0}));
    mesh.request_vertex_colors();
    const auto isRed = [&](OpenMesh::VertexHandle v) { return mesh.point(v)[0] < 20; };
    std::size_t atTheLimit = 0;
    for (const auto v : mesh.vertices()) {
        mesh.set_color(v, isRed(v) ? OpenMeshUtils::WorkingMesh::Color(255, 0, 0)
                                   : OpenMeshUtils::WorkingMesh::Color(0, 0, 0));
        // The columns of points are 4/3 apart, so this catches x = 18.67, which is red, and x =
        // 20, which is not. Each is a ring of 120 points around the box, 240 together.
        atTheLimit += std::abs(mesh.point(v)[0] - 19.3) < 1; // the last red ones and the first others
    }
    decimator::Decimate(mesh, 0.01f, true, true, false, 1.04f, 10, 16, 100, 25000, 100, 500, 150, 5, {});
    // Both rings at the change of colour stay, along with the 8 corners of the box: 248 points.
    EXPECT_EQ(mesh.n_vertices(), atTheLimit + 8);
    // Only the fifth argument differs from the call above, and with it the colours no longer hold
    // any points back.
    decimator::Decimate(mesh, 0.01f, true, true, true, 1.04f, 10, 16, 100, 25000, 100, 500, 150, 5, {});
    EXPECT_EQ(mesh.n_vertices(), 8u);
}

TEST(Decimator, FailuresLeaveTheMeshAlone) {
    const Mesh original = MakeDisc({0, 0, 0}); // two regions
    Mesh endless = original;
    endless.GetPoints()[500].x = HUGE_VAL;
    const Mesh copy = endless;
    EXPECT_EQ(Thrown([&] { CollapseEdges(endless, 0.01, true, {}); }).code, 3514);
    // The copy was taken after the point was moved. Infinity compares equal to itself, which NaN
    // would not, so the points can be compared directly.
    EXPECT_EQ(std::as_const(endless).GetPoints(), copy.GetPoints());

    struct Impatient : interact::qxUpdateHandlerGeneric {
        void ReportOverallPercent(double percent) override { reached = percent; }
        // Waiting until 40 percent has been passed makes the break come in the middle of the work,
        // not before it begins.
        bool IsUserBreak() override { return reached > 40; }
        std::atomic<double> reached = 0;
    };
    // The tree and the registry are declared before the reporter that is built from them, so they
    // are destroyed after it.
    interact::qxUpdateHandlerOperationTree tree(
        misc::qxAutoPointer<interact::qxUpdateHandlerInterface>(new Impatient));
    interact::qxUpdateHandlerOperationRegistry registry;
    const interact::qxUpdateHandlerExecutant::Ptr reporter(new interact::qxUpdateHandlerExecutant(
        u"test", tree, nullptr, tree.GetRootNode(), registry, 1, 0, 1));
    Mesh mesh = original;
    EXPECT_EQ(Thrown([&] { CollapseEdges(mesh, 0.01, true, reporter); }).code, 6000);
    // Compares the whole mesh, so a break must not leave behind a result that is only partly
    // decimated.
    EXPECT_TRUE(mesh == original);
}
