/*
 * Checks meshes that are built from flat outlines, both filled polygons and the plates and prisms
 * extruded from them, in single and double precision. The fixture makes outlines with a seeded
 * random generator, places them in space, and measures the results by area, directed area and
 * signed volume. Two of these measures also check as they go: GetVolume fails a test when an edge
 * lacks its counterpart, GetDirectedArea when a stored normal disagrees with its triangle. Later
 * tests use corners that stand in line, touch or nearly coincide, and input that has to be
 * refused.
 */
#include "geometry/mesh/ComputeFaceNormals.h"
#include "geometry/mesh/PrismMesh.h"
#include "geometry/mesh/qxMeshFactory.h"
#include "geometry/mesh/qxPlanarPolygonMesher.h"
#include "tests/Thrown.h"

#include <gtest/gtest.h>
#include <map>
#include <numbers>
#include <random>

using namespace cadcam;

namespace {

template<class T> class FlatMeshes : public testing::Test {
protected:
    using Point = qxTPoint3d<T>;
    using Points = std::vector<Point>;
    using Plan = qxTPoint2d<T>;
    using Mesh = qxTMesh<T>;
    using MeshPtr = misc::qxAutoPointer<Mesh>;
    using Mesher = qxPlanarPolygonMesher<T>;
    // An absolute limit for areas and volumes of about a hundred. Tests that add up more or larger
    // terms multiply it by 10.
    static constexpr double tolerance = std::is_same_v<T, float> ? 1e-3 : 1e-9;

    // Draws in double precision and rounds afterwards, so both precisions use up the generator in
    // the same way and see the same shapes.
    T Random(double low, double high) { return T(std::uniform_real_distribution<double>(low, high)(random)); }
    // Runs anticlockwise and does not repeat its first corner at the end.
    static std::vector<Plan> Square(T x, T y, T size) {
        return {{x, y}, {x + size, y}, {x + size, y + size}, {x, y + size}};
    }
    // In a plane of its own, and in either direction.
    Points Place(std::vector<Plan> corners, const Point& x, const Point& y) {
        // The two coin tosses cover outlines of either direction, with and without the first
        // corner repeated at the end.
        if (random() % 2) std::reverse(corners.begin(), corners.end());
        if (random() % 2) corners.push_back(corners.front());
        Points points;
        // The plane passes through (3, 5, -2). Areas stay as they are only if x and y have unit
        // length and are perpendicular, which the caller has to see to.
        for (const Plan& corner : corners) points.push_back(Point(3, 5, -2) + x * corner.x + y * corner.y);
        return points;
    }
    // The sum of cross products: twice the area along each axis.
    static Point GetDirectedArea(const Mesh& mesh) {
        Point sum;
        for (std::size_t i = 0; i < mesh.GetTrianglesCount(); ++i) {
            const Point a = mesh.GetTrianglePoint(i, 0), b = mesh.GetTrianglePoint(i, 1),
                        c = mesh.GetTrianglePoint(i, 2);
            const Point twice = Cross(b - a, c - a);
            // Halved, so the sum is the area itself: a flat mesh of area 77 that faces up gives 77
            // times the up vector. Triangles turned the wrong way are subtracted.
            sum += twice / 2;
            // The comparison is strict, so a triangle without area fails as well. Meshes that need
            // such triangles to be closed cannot be measured with this method.
            EXPECT_GT(Dot(twice, mesh.GetTriangles()[i].faceNormal), 0);
        }
        return sum;
    }
    // Without signs, overlapping triangles add up instead of cancelling. Together with
    // GetDirectedArea this shows whether a flat mesh covers its outline exactly once.
    static double GetArea(const Mesh& mesh) {
        double area = 0;
        for (std::size_t i = 0; i < mesh.GetTrianglesCount(); ++i) {
            const Point a = mesh.GetTrianglePoint(i, 0);
            area += Cross(mesh.GetTrianglePoint(i, 1) - a, mesh.GetTrianglePoint(i, 2) - a).Length() / 2;
        }
        return area;
    }
    // Positive when the mesh faces outwards; every edge must have its counterpart.
    static double GetVolume(const Mesh& mesh) {
        // Edges are keyed by the exact coordinates of both ends, not by index. Points stored twice
        // still match, but a difference in the last bit leaves a gap.
        std::map<std::array<T, 6>, int> edges;
        double volume = 0;
        for (std::size_t i = 0; i < mesh.GetTrianglesCount(); ++i) {
            Points p;
            for (int k = 0; k < 3; ++k) p.push_back(mesh.GetTrianglePoint(i, k));
            // The signed volume of the tetrahedron between the triangle and the origin. The sum
            // means something only for a closed mesh, which the count of edges below confirms.
            volume += Dot(Cross(p[0], p[1]), p[2]) / 6;
            for (int k = 0; k < 3; ++k) {
                const Point &a = p[k], &b = p[(k + 1) % 3];
                // An edge adds one for its own direction and takes one from the reverse, so a pair
                // of neighbours brings both entries back to zero.
                ++edges[{a.x, a.y, a.z, b.x, b.y, b.z}];
                --edges[{b.x, b.y, b.z, a.x, a.y, a.z}];
            }
        }
        for (const auto& [edge, count] : edges) EXPECT_EQ(count, 0);
        return volume;
    }
    // A plate with a hole, an island in the hole, and a piece beside it.
    std::vector<std::vector<Plan>> Outlines() {
        std::vector<std::vector<Plan>> outlines{Square(4, 4, 2), Square(0, 0, 10), Square(2, 2, 6),
                                                Square(12, 0, 3)};
        // The shuffle takes away any hint from the order: what is a hole and what an island has to
        // follow from how the outlines lie within each other.
        std::shuffle(outlines.begin(), outlines.end(), random);
        return outlines;
    }
    // The plate of 100 less the hole of 36, plus the island of 4 and the separate piece of 9,
    // makes 77.
    static constexpr double outlinesArea = 100 - 36 + 4 + 9;

    // GoogleTest makes a new fixture for each test, so the sequence starts again from this seed
    // and does not depend on which tests ran before.
    std::mt19937 random{11};
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(FlatMeshes, Precisions);

} // namespace

TYPED_TEST(FlatMeshes, HaveFaceNormals) {
    using Mesh = typename TestFixture::Mesh;
    using Point = typename TestFixture::Point;
    Mesh mesh({{0, 0, 0}, {3, 0, 0}, {0, 4, 0}, {6, 0, 0}}, typename Mesh::Triangles(3), measures::qxMetric);
    // The first triangle faces up, the second has its three points on the x axis, and the third is
    // the first one reversed.
    const std::uint32_t corners[3][3] = {{0, 1, 2}, {0, 1, 3}, {0, 2, 1}};
    for (int i = 0; i < 3; ++i) std::copy_n(corners[i], 3, mesh.GetTriangles()[i].point);
    EXPECT_EQ(Thrown([&] { ComputeFaceNormals(mesh); }).code, 2189); // its second triangle is flat
    const auto& triangles = mesh.GetTriangles();
    EXPECT_EQ(triangles[0].faceNormal, Point(0, 0, 1));
    // The third triangle has an area, yet its normal is still zero: the work goes in order and
    // stops at the flat triangle, keeping the normals computed before it.
    EXPECT_EQ(triangles[2].faceNormal, Point(0, 0, 0));
}

TYPED_TEST(FlatMeshes, FillOutlinesInSpace) {
    using T = TypeParam;
    using Point = typename TestFixture::Point;
    using Mesher = typename TestFixture::Mesher;
    for (int i = 0; i < 50; ++i) {
        // The cross product makes y perpendicular to x, and both are normalized, as Place needs
        // for areas to be kept.
        const Point x = Point(this->Random(-1, 1), this->Random(-1, 1), this->Random(-1, 1)).GetNormalized(),
                    y = Cross(x, Point(this->Random(-1, 1), this->Random(-1, 1), this->Random(-1, 1)))
                            .GetNormalized();
        Point up = Cross(x, y);
        // Up may now point against the turn from x to y, so the side the mesh faces has to come
        // from up and not from the direction of the outlines.
        if (up.z < 0) up = T(-1) * up;
        std::vector<std::vector<Point>> outlines;
        for (const auto& outline : this->Outlines()) outlines.push_back(this->Place(outline, x, y));

        const auto flat = Mesher::CreateMeshFromPlanarContours(outlines, up, 2, T(1e-5), measures::qxMetric);
        // Right only if each triangle faces up; one turned over would reduce the sum, while the
        // area below would stay the same.
        EXPECT_LT((this->GetDirectedArea(*flat) - up * T(this->outlinesArea)).Length(), this->tolerance);
        EXPECT_NEAR(this->GetArea(*flat), this->outlinesArea, this->tolerance);
        EXPECT_EQ(flat->GetNormals(), std::vector<Point>{up});
        // The flat mesh lies 2 above the plane of the outlines, measured along up from the point
        // that Place starts at.
        for (const Point& point : flat->GetPoints()) EXPECT_NEAR(Dot(point - Point(3, 5, -2), up), 2, 1e-5);

        const auto solid =
            Mesher::CreateExtrudedMeshFromContours(outlines, up, -1, 2, T(1e-5), measures::qxMetric);
        // From -1 to 2 the plate is 3 thick, which gives 3 * 77 = 231.
        EXPECT_NEAR(this->GetVolume(*solid), 3 * this->outlinesArea, 10 * this->tolerance);
        const auto inverse =
            Mesher::CreateExtrudedMeshFromContours(outlines, up, 2, -1, T(1e-5), measures::qxMetric);
        // With the heights swapped the mesh is still closed but faces inwards, so the volume is
        // -231.
        EXPECT_NEAR(this->GetVolume(*inverse), -3 * this->outlinesArea, 10 * this->tolerance);
    }
}

// Triangles between such corners have no area, but the mesh needs their sides.
TYPED_TEST(FlatMeshes, AreClosedWhereHolesStandInLine) {
    using T = TypeParam;
    for (int i = 0; i < 100; ++i) {
        // Turning by an arbitrary angle makes rounding push the corners slightly to either side of
        // their common line.
        const double turn = this->Random(0, 6), cosine = std::cos(turn), sine = std::sin(turn);
        std::vector<qx2dPolyLine<T>> outlines;
        // The left sides of the first three holes all lie on x = 2, so six of their corners stand
        // in one line before the turn.
        for (const auto& square : {this->Square(0, 0, 9), this->Square(2, 1, 1), this->Square(2, 3, 2),
                                   this->Square(2, 6, 2), this->Square(6, 6, 2)}) {
            qx2dPolyLine<T>& outline = outlines.emplace_back();
            for (const auto& p : square)
                outline.AddPointIfDistinct({T(p.x * cosine - p.y * sine), T(p.x * sine + p.y * cosine)});
            outline.Close();
        }
        const auto prism = CreatePrismMeshBetweenHeights<T>(measures::qxMetric, outlines, 0, 2);
        // The plate of 81 loses one hole of 1 and three of 4, which leaves 68, or 136 at a height
        // of 2.
        EXPECT_NEAR(this->GetVolume(*prism), 2 * (81 - 1 - 3 * 4), 10 * this->tolerance);
    }
}

// The outline's sides have no corners there.
TYPED_TEST(FlatMeshes, AreClosedWhereHolesTouchSides) {
    using T = TypeParam;
    for (int i = 0; i < 100; ++i) {
        // The first round is not turned, so the holes touch the sides exactly. In the others
        // rounding may leave them just short of a side or just across it.
        const double turn = i ? this->Random(0, 6) : 0, cosine = std::cos(turn), sine = std::sin(turn);
        std::vector<qx2dPolyLine<T>> outlines;
        // Each hole is a diamond of area 2. Two touch the lower side at x = 2 and x = 4 and meet
        // each other at (3, 1); the third touches the right side at (9, 4).
        for (const std::vector<qxTPoint2d<double>>& corners :
             {std::vector<qxTPoint2d<double>>{{0, 0}, {9, 0}, {9, 9}, {0, 9}},
              {{1, 1}, {2, 0}, {3, 1}, {2, 2}},
              {{3, 1}, {4, 0}, {5, 1}, {4, 2}},
              {{7, 4}, {8, 3}, {9, 4}, {8, 5}}}) {
            qx2dPolyLine<T>& outline = outlines.emplace_back();
            for (const auto& p : corners)
                outline.AddPointIfDistinct({T(p.x * cosine - p.y * sine), T(p.x * sine + p.y * cosine)});
            outline.Close();
        }
        const auto prism = CreatePrismMeshBetweenHeights<T>(measures::qxMetric, outlines, 0, 2);
        EXPECT_NEAR(this->GetVolume(*prism), 2 * (81 - 3 * 2), 10 * this->tolerance);
        // The same corners, already turned and rounded, go to the other mesher as points at height
        // 3, so both have to cope with the same contacts.
        std::vector<typename TestFixture::Points> inSpace;
        for (const auto& outline : outlines) {
            inSpace.emplace_back();
            for (const auto& corner : outline.GetPoints()) inSpace.back().push_back({corner.x, corner.y, 3});
        }
        const auto plate = TestFixture::Mesher::CreateExtrudedMeshFromContours(inSpace, {0, 0, 1}, 0, 2,
                                                                               T(1e-3), measures::qxMetric);
        EXPECT_NEAR(this->GetVolume(*plate), 2 * (81 - 3 * 2), 10 * this->tolerance);
        // Far away, single precision moves the corners by up to half a thousandth.
        for (auto& outline : inSpace)
            for (auto& corner : outline) corner += typename TestFixture::Point(0, 9000, 0);
        // The last two numbers are the height and the tolerance. Even with a tolerance as large as
        // 1, the holes have to keep their area.
        const auto farAway =
            TestFixture::Mesher::CreateMeshFromPlanarContours(inSpace, {0, 0, 1}, 0, 1, measures::qxMetric);
        EXPECT_NEAR(this->GetArea(*farAway), 81 - 3 * 2, 0.02);
    }
}

// The corners of a round side hardly matter, but for the one that is touched.
TYPED_TEST(FlatMeshes, AreClosedWhereHolesTouchRoundSides) {
    using T = TypeParam;
    using Point = typename TestFixture::Point;
    constexpr int corners = 200;
    // In single precision the numbers near 10 are about 1e-6 apart, so there the gap of 1e-7 can
    // vanish in rounding, while in double precision it remains.
    for (const double gap : {0.0, 1e-7})
        for (int i = 0; i < corners; i += 7) {
            const auto at = [](double place, double radius) {
                const double angle = 2 * std::numbers::pi * place / corners;
                return Point(T(radius * std::cos(angle)), T(radius * std::sin(angle)), 0);
            };
            std::vector<typename TestFixture::Points> outlines(2);
            for (int k = 0; k < corners; ++k) outlines[0].push_back(at(k, 10));
            // The first corner meets corner i of the round side, or nearly so. The second lies
            // opposite, 15 away, and the third 4 to the side, so the hole has an area of 30.
            outlines[1] = {at(i, 10 - gap), at(i + corners / 2, 5), at(i + corners / 4, 4)};
            const auto plate = TestFixture::Mesher::CreateExtrudedMeshFromContours(
                outlines, {0, 0, 1}, 0, 1, T(1e-3), measures::qxMetric);
            // The area of a regular polygon with 200 corners and radius 10, about 314.1. The limit
            // of 0.5 used below leaves room for corners that are dropped.
            const double area = corners / 2 * 100 * std::sin(2 * std::numbers::pi / corners);
            EXPECT_NEAR(this->GetVolume(*plate), area - 15 * 4 / 2, 0.5) << i;
        }
}

TYPED_TEST(FlatMeshes, HaveNoWallsInsideWhereCornersAreWelded) {
    using T = TypeParam;
    // The fourth point lies only half an Eps from the corner (0, 1). Once the two are welded, a
    // wall between them would have no width.
    const qx2dPolyLine<T> outline({{0, 0}, {1, 0}, {1, 1}, {qxTraits<T>::Eps / 2, 1}, {0, 1}, {0, 0}});
    const auto prism = CreatePrismMeshBetweenHeights<T>(measures::qxMetric, {outline}, 0, 1);
    // Two triangles for each of the six sides of a cube; a wall between the welded corners would
    // add to that.
    EXPECT_EQ(prism->GetTrianglesCount(), 12);
}

TYPED_TEST(FlatMeshes, RefuseWhatIsNotFlat) {
    using T = TypeParam;
    using Points = typename TestFixture::Points;
    const auto getError = [](const Points& polygon) {
        const auto error = Thrown([&] {
            qxMeshFactory<T>::CreatePlanarPolygon(polygon, {0, 0, 1}, T(0.01), measures::qxMetric);
        });
        return std::pair(int(error.code), ToAnsi(error.message));
    };
    const auto isCode = [&](int code, const Points& polygon) { EXPECT_EQ(getError(polygon).first, code); };
    // A corner 0.005 off the plane is within the 0.01 allowed and must not give an error code,
    // while 0.02 in the next case is too much.
    EXPECT_EQ(getError({{0, 0, 0}, {9, 0, 0}, {9, 9, 0}, {5, 5, T(0.005)}, {0, 9, 0}}).first, -1);
    EXPECT_EQ(getError({{0, 0, 0}, {9, 0, 0}, {9, 9, 0}, {4, 5, T(0.02)}, {0, 9, 0}}).second,
              "Given points are not in one plane.");
    // The sides from (0, 0) to (9, 9) and from (9, 0) to (0, 9) cross in the middle.
    EXPECT_EQ(getError({{0, 0, 0}, {9, 9, 0}, {9, 0, 0}, {0, 9, 0}}).second,
              "Given points do not form a self-intersection free polygon.");
    // Three corners in one line span no plane. The code is the one that ComputeFaceNormals gives
    // for a flat triangle.
    isCode(2189, {{0, 0, 0}, {1, 1, 1}, {2, 2, 2}});
}

// A hundredth of a millimetre is less than that of an inch.
TYPED_TEST(FlatMeshes, LoseNeedlessPoints) {
    using T = TypeParam;
    const typename TestFixture::Points outline{{0, 0, 0}, {1, T(-0.002), 0}, {2, 0, 0},
                                               {2, 2, 0}, {1, 2, 0},         {0, 2, 0}};
    // The point at (1, 2) lies exactly in line and goes in both units. The one that is 0.002 off
    // goes in millimetres, but in inches that is 0.05 mm, so 5 points stay.
    for (const auto& [units, count] : {std::pair(measures::qxMetric, 4), std::pair(measures::qxInch, 5)})
        EXPECT_EQ(
            qxMeshFactory<T>::CreatePlanarPolygon(outline, {0, 0, 1}, T(0.01), units)->GetPoints().size(),
            count);
}

// The hole would stick out of the plate without the point that bulges around it.
TYPED_TEST(FlatMeshes, KeepPointsBetweenNeighbours) {
    using T = TypeParam;
    // The side bulges by 0.008, less than the tolerance of 0.01, so alone it could be
    // straightened. The tip of the hole reaches 0.004 into that bulge and would then lie outside.
    const auto plate = qxPlanarPolygonMesher<T>::CreateMeshFromPlanarContours(
        {{{0, 0, 0}, {1, T(-0.008), 0}, {2, 0, 0}, {2, 2, 0}, {0, 2, 0}},
         {{1, T(-0.004), 0}, {T(1.5), 1, 0}, {T(0.5), 1, 0}}},
        {0, 0, 1}, 0, T(0.01), measures::qxMetric);
    // The bulge adds 2 * 0.008 / 2 to the square of 4. The hole has a base of 1 and a height of
    // 1.004, so it takes away 0.502.
    EXPECT_NEAR(this->GetArea(*plate), 4.008 - 0.502, 1e-5);
}

TYPED_TEST(FlatMeshes, KeepIndicesOfPolygons) {
    using T = TypeParam;
    using Points = typename TestFixture::Points;
    using Indices = std::vector<std::uint64_t>;
    const Points points{{0, 0, 0}, {9, 0, 0}, {9, 9, 0}, {0, 9, 0}, {3, 3, 0},
                        {6, 3, 0}, {6, 6, 0}, {3, 6, 0}, {0, 0, 5}, {7, 7, 7}};
    const Points normals{{0, 0, 1}, {0, 0, -1}, {1, 0, 0}};
    // The first list says how many outlines each polygon has, the second how many corners each
    // outline has, and the third holds the point indices, one after another. Normal indices go
    // with the corners and may be left out.
    const auto create = [&](const Indices& outlineCounts, const Indices& cornerCounts, const Indices& corners,
                            const Indices& normalIndices = {}) {
        return qxMeshFactory<T>::CreatePolygonFaces(outlineCounts, cornerCounts, corners, points,
                                                    normalIndices, normals, measures::qxMetric);
    };
    // Whatever the direction of the hole, and with the outer outline either way.
    for (const Indices& hole : {Indices{4, 5, 6, 7}, Indices{7, 6, 5, 4}})
        for (const bool isClockwise : {false, true}) {
            Indices corners{0, 1, 2, 3};
            if (isClockwise) std::reverse(corners.begin(), corners.end());
            corners.insert(corners.end(), hole.begin(), hole.end());
            const auto plate = create({2}, {4, 4}, corners);
            // The outer outline alone decides which way the face looks: 81 - 9 = 72 upwards, or
            // downwards when it runs clockwise.
            EXPECT_EQ(this->GetDirectedArea(*plate), qxTPoint3d<T>(0, 0, isClockwise ? -72 : 72));
            EXPECT_NEAR(this->GetArea(*plate), 72, 1e-6);
            // Points 8 and 9 are not used and are left out, while the others keep their order.
            EXPECT_EQ(plate->GetPoints(), Points(points.begin(), points.begin() + 8));
            // Without normal indices the corners refer to no normal, which is stored as -1.
            EXPECT_EQ(plate->GetTriangles()[0].normal[0], -1);
        }
    // Corners may be repeated, the first one at the end too.
    EXPECT_NEAR(this->GetArea(*create({1}, {6}, {0, 1, 1, 2, 3, 0})), 81, 1e-6);
    // The first corner repeated at the end adds nothing, so this is a single triangle.
    EXPECT_EQ(create({1}, {4}, {0, 1, 2, 0})->GetTrianglesCount(), 1);
    // Triangles may lie in other planes.
    const auto mixed = create({1, 1}, {3, 4}, {0, 3, 8, 0, 1, 2, 3}, {2, 2, 2, 0, 0, 0, 0});
    ASSERT_EQ(mixed->GetTrianglesCount(), 3);
    // The corners 0, 3 and 8 lie in the plane x = 0 and turn so that the face looks along x. The
    // square after it adds the other two triangles.
    EXPECT_EQ(mixed->GetTriangles()[0].faceNormal, qxTPoint3d<T>(1, 0, 0));
    EXPECT_EQ(mixed->GetTriangles()[0].normal[2], 2);
    EXPECT_EQ(mixed->GetTriangles()[1].normal[0], 0);
    // The list of normals is kept whole, even though nothing uses index 1, so the indices stay
    // valid.
    EXPECT_EQ(mixed->GetNormals(), normals);

    using RangeError = misc::qxIdxRangeException<std::uint64_t>;
    // The counts promise more than the lists hold: four corners where three are given, and below
    // that two outlines with a single corner count.
    EXPECT_THROW(create({1}, {4}, {0, 1, 2}), RangeError);
    EXPECT_THROW(create({2}, {4}, {0, 1, 2, 3}), RangeError);
    // The largest possible count must be refused as well, so adding it to a position must not wrap
    // around and pass as a small number.
    EXPECT_THROW(create({1}, {~0ull}, {0, 1, 2, 3}), RangeError);
    // Valid indices end at 9 for the ten points and at 2 for the three normals, so 10 here and 3
    // below are the first that are out of range.
    EXPECT_THROW(create({1}, {3}, {0, 1, 10}), RangeError);
    EXPECT_THROW(create({1}, {3}, {0, 1, 2}, {0, 1, 3}), RangeError);
    // Once normal indices are given, there has to be one for each corner.
    EXPECT_THROW(create({1}, {3}, {0, 1, 2}, {0, 1}), RangeError);
    EXPECT_EQ(Thrown([&] { create({1}, {2}, {0, 1}); }).code, 2216);
    // No polygons at all is valid input and gives a mesh without triangles.
    EXPECT_EQ(create({}, {}, {})->GetTrianglesCount(), 0);
}

TYPED_TEST(FlatMeshes, BoundPrisms) {
    using T = TypeParam;
    using Point = typename TestFixture::Point;
    std::vector<qx2dPolyLine<T>> outlines;
    for (const auto& outline : this->Outlines()) {
        outlines.emplace_back(outline).Close();
        // Turns some outlines round, holes and outer ones alike, since their direction must not
        // decide what gets filled.
        if (this->random() % 2) outlines.back().Reverse();
    }
    for (const Point& shift : {Point(0, 0, 2), Point(0, 0, -2), Point(1, T(-0.5), 2), Point(1, 3, -2)}) {
        const auto prism = qxMeshFactory<T>::CreateExtrudedContours(measures::qxMetric, outlines, 5, shift);
        // Moving the top sideways does not change the volume, so each shift gives 2 * 77 = 154. It
        // is positive for downward shifts too, so the mesh faces outwards either way.
        EXPECT_NEAR(this->GetVolume(*prism), 2 * this->outlinesArea, this->tolerance);
        this->GetDirectedArea(*prism); // compares the normals
        // The outlines lie at height 5, so an upward shift leaves the bottom at 5 and a downward
        // one takes it to 3.
        EXPECT_EQ(prism->GetBoundingBox().min.z, std::min(T(5), 5 + shift.z));
    }
    // Here the heights may come in either order: the volume stays positive, unlike with
    // CreateExtrudedMeshFromContours, where swapped heights turn the mesh inside out.
    const auto prism = CreatePrismMeshBetweenHeights<T>(measures::qxMetric, outlines, 2, 0);
    EXPECT_NEAR(this->GetVolume(*prism), 2 * this->outlinesArea, this->tolerance);
}
