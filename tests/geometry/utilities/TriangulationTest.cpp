/*
 * Cuts polygons with holes into triangles and checks that these cover the polygon exactly, then
 * tests meshes made from such polygons and lines cut by boxes. Random outlines are built from
 * corners and placed by a shared angle and origin, which Turn changes. ExpectFilled checks area,
 * direction and shared edges; where shapes touch, only the area is compared, through GetFilledArea
 * and GetArea. ExactTurn is tested by itself because the direction checks rest on it.
 */
#include "geometry/contour/SignedArea.h"
#include "geometry/utilities/ExactTurn.h"
#include "geometry/utilities/IntersectLineWithBox.h"
#include "geometry/utilities/WMAdapter.h"
#include "tests/Thrown.h"

#include <gtest/gtest.h>
#include <map>
#include <random>

using namespace cadcam;
using namespace cadcam::WMAdapter;

namespace {

template<class T> class Triangulation : public testing::Test {
protected:
    using Point = qxTPoint2d<T>;
    using PolyLine = qx2dPolyLine<T>;
    using PolyLines = std::vector<PolyLine>;
    using Edge = std::pair<std::pair<T, T>, std::pair<T, T>>;

    double Random(double low, double high) {
        return std::uniform_real_distribution<double>(low, high)(random);
    }
    int Count(int low, int high) { return std::uniform_int_distribution<int>(low, high)(random); }
    // The placement holds for all polygons made until the next call. An outline and its holes must
    // therefore be made without a call in between, or they would no longer fit together.
    void Turn() {
        angle = Random(0, 2 * M_PI);
        origin = {Random(-50, 50), Random(-50, 50)};
    }
    // Turned and moved, with up to three more points on every side, and in either direction.
    PolyLine Polygon(const std::vector<qxTPoint2d<double>>& corners) {
        PolyLine polygon;
        for (std::size_t i = 0; i < corners.size(); ++i) {
            const auto from = corners[i], step = corners[(i + 1) % corners.size()] - from;
            const int pieces = Count(1, 4);
            for (int k = 0; k < pieces; ++k) {
                // Since k stays below pieces, the end of a side is left to the next side, and no
                // corner is added twice.
                const auto p = from + step * (double(k) / pieces);
                polygon.GetPoints().push_back({T(origin.x + p.x * std::cos(angle) - p.y * std::sin(angle)),
                                               T(origin.y + p.x * std::sin(angle) + p.y * std::cos(angle))});
            }
        }
        // Rings are closed: the first point is repeated at the end, before the direction is
        // possibly reversed.
        polygon.GetPoints().push_back(polygon.GetPoints().front());
        if (Count(0, 1)) polygon.Reverse();
        return polygon;
    }
    PolyLine Box(double x, double y, double size) {
        return Polygon({{x, y}, {x + size, y}, {x + size, y + size}, {x, y + size}});
    }
    PolyLine Star(double smallest, double largest) {
        const int count = Count(3, 12);
        std::vector<qxTPoint2d<double>> corners;
        for (int i = 0; i < count; ++i) {
            // Each corner stays within the first 0.3 of its own sector, so the directions only
            // increase and the outline cannot cross itself. With 3 corners the widest gap is 1.3 *
            // 120 = 156 degrees, less than half a turn, so the origin is always inside.
            const double direction = 2 * M_PI * (i + Random(0, 0.3)) / count,
                         radius = Random(smallest, largest);
            corners.push_back({radius * std::cos(direction), radius * std::sin(direction)});
        }
        return Polygon(corners);
    }
    static double GetArea(const PolyLines& polygon) {
        double area = 0;
        // The ring must be taken by reference, since the outline is recognized by its address. The
        // first ring counts as positive and the others as holes, whichever way they run.
        for (const PolyLine& ring : polygon)
            area += std::abs(GetPolygonSignedArea(ring)) * (&ring == &polygon.front() ? 1 : -1);
        return area;
    }

    static double GetFilledArea(const PolyLines& polygon) {
        std::vector<Point> points;
        // The triangles hold indices that count through the points of all rings in turn, closing
        // points included, so the list has to be joined in the same way.
        for (const PolyLine& ring : polygon)
            points.insert(points.end(), ring.GetPoints().begin(), ring.GetPoints().end());
        double area = 0;
        for (const auto& [a, b, c] : EarClipPolygon(polygon))
            area += std::abs(GetTriangleSignedArea(points[a], points[b], points[c]));
        return area;
    }

    // The triangles run counter-clockwise and share their edges, but for the sides of the polygon.
    static void ExpectFilled(const PolyLines& polygon) {
        std::vector<Point> points;
        for (const PolyLine& ring : polygon)
            points.insert(points.end(), ring.GetPoints().begin(), ring.GetPoints().end());
        std::map<Edge, int> edges;
        // An edge adds to its own direction and takes from the opposite one. Two triangles on
        // either side of an edge run along it in opposite directions and cancel out. The keys are
        // coordinates, so equal points with different indices count as one.
        const auto count = [&edges](const Point& a, const Point& b, int number) {
            edges[{{a.x, a.y}, {b.x, b.y}}] += number;
            edges[{{b.x, b.y}, {a.x, a.y}}] -= number;
        };
        double area = 0;
        for (const auto& triangle : EarClipPolygon(polygon)) {
            const Point &a = points.at(triangle[0]), &b = points.at(triangle[1]), &c = points.at(triangle[2]);
            // The turn must be above zero, so triangles without area are refused as well as
            // clockwise ones.
            EXPECT_GT(GetExactTurn({a.x, a.y}, {b.x, b.y}, {c.x, c.y}), 0);
            // The corners go in backwards so that counter-clockwise triangles add a positive area.
            area += GetTriangleSignedArea(c, b, a);
            for (const auto& [from, to] : {std::pair(a, b), std::pair(b, c), std::pair(c, a)})
                count(from, to, 1);
        }
        EXPECT_NEAR(area, GetArea(polygon), 1e-3);
        for (const PolyLine& ring : polygon) {
            // The triangles follow an outline counter-clockwise and a hole clockwise. The
            // direction is 1 if the ring already runs that way and -1 if not; taking the sides off
            // accordingly must leave every edge at 0.
            const int direction = (GetPolygonSignedArea(ring) > 0) == (&ring == &polygon.front()) ? 1 : -1;
            for (std::size_t i = 1; i < ring.GetPoints().size(); ++i)
                count(ring.GetPoints()[i - 1], ring.GetPoints()[i], -direction);
        }
        for (const auto& [edge, number] : edges) ASSERT_EQ(number, 0);
    }

    std::mt19937 random{1};
    // Until Turn is called, shapes stay where their corners put them, without rounding from a
    // rotation.
    double angle = 0;
    qxTPoint2d<double> origin{0, 0};
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(Triangulation, Precisions);

} // namespace

TEST(ExactTurn, KnowsThePointBesideTheLine) {
    std::mt19937 random(1);
    const auto whole = [&random](std::int64_t size) {
        return std::uniform_int_distribution<std::int64_t>(-size, size)(random);
    };
    for (int i = 0; i < 20000; ++i) {
        // The sizes go from 1 to 2^51. Coordinates stay below 2^53, so double holds them exactly,
        // and scaling by a power of two keeps them so.
        const std::int64_t size = std::int64_t(1) << (i % 52), dx = whole(size / 4), dy = whole(size / 4),
                           k = whole(2);
        // The third point is a multiple of the step from a, shifted by at most one unit each way,
        // so it lies on the line or just beside it. With dx = 4, dy = 2, k = 2 and a shift of 1 in
        // x the turn is 4 * 4 - 2 * 9 = -2.
        const std::int64_t ax = whole(size / 4), ay = whole(size / 4), bx = ax + dx, by = ay + dy,
                           cx = ax + k * dx + whole(1), cy = ay + k * dy + whole(1);
        // The differences can have about 50 bits, so their products need more than 64.
        const __int128 turn = __int128(bx - ax) * (cy - ay) - __int128(by - ay) * (cx - ax);
        const double unit = std::ldexp(1.0, -40);
        EXPECT_EQ(GetExactTurn({ax * unit, ay * unit}, {bx * unit, by * unit}, {cx * unit, cy * unit}),
                  turn > 0   ? 1
                  : turn < 0 ? -1
                             : 0);
    }
}

TYPED_TEST(Triangulation, FillsPolygonsWithHoles) {
    for (int i = 0; i < 1000; ++i) {
        this->Turn();
        std::vector polygon{this->Star(15, 40)};
        // The hole always fits: the outline's corners are at least 15 out and at most 156 degrees
        // apart, so no side comes closer to the origin than 15 * cos(78), about 3.1.
        if (i % 3) polygon.push_back(this->Star(1, 2));
        this->ExpectFilled(polygon);
    }
    this->Turn();
    std::vector plate{this->Box(0, 0, 100)};
    // Each hole starts 2 into its cell of 10 and is at most 6 wide, so at least 4 remain between
    // neighbors.
    for (int i = 0; i < 100; ++i)
        plate.push_back(this->Box(i % 10 * 10 + 2, i / 10 * 10 + 2, this->Random(1, 6)));
    this->ExpectFilled(plate);
}

TYPED_TEST(Triangulation, FillsWhatTouches) {
    using T = TypeParam;
    for (int i = 0; i < 300; ++i) {
        // The first round is not turned, so the contacts are exact. In later rounds rounding can
        // part touching shapes or push them slightly into each other.
        if (i) this->Turn();
        // Holes touch each other, a corner of the outline and a side of it.
        const std::vector polygon{this->Box(0, 0, 10), this->Box(2, 2, 2), this->Box(4, 4, 2),
                                  this->Polygon({{0, 0}, {2, 1}, {1, 2}}),
                                  this->Polygon({{8, 0}, {9, 2}, {7, 2}})};
        EXPECT_NEAR(this->GetFilledArea(polygon), this->GetArea(polygon), 1e-3);
    }
    const struct {
        std::vector<std::vector<qxTPoint2d<double>>> plate;
        double area;
    } cases[] = {
        // Three holes have a corner in common, and one of them stands on a side.
        {{{{8, 0}, {8, 8}, {0, 8}, {0, 0}, {8, 0}},
          {{4, 4}, {5, 5}, {6, 4}, {4, 4}},
          {{6, 4}, {6, 6}, {7, 5}, {6, 4}},
          {{8, 4}, {6, 4}, {7, 3}, {8, 4}}},
         64 - 3},
        // Two holes have a side in common, and one of them another with the outline.
        {{{{8, 0}, {8, 8}, {0, 8}, {0, 0}, {8, 0}},
          {{6, 3}, {8, 4}, {6, 5}, {6, 3}},
          {{6, 5}, {8, 4}, {8, 6}, {6, 5}}},
         64 - 4},
        // A line that the outline runs along there and back stands between the hole and all corners.
        {{{{0, 0},
           {3, 0},
           {3, 1},
           {6, 1},
           {6, 7},
           {3, 7},
           {6, 7},
           {6, 1},
           {3, 1},
           {3, 0},
           {8, 0},
           {8, 8},
           {0, 8},
           {0, 0}},
          {{4, 3}, {5, 4}, {4, 5}, {4, 3}}},
         64 - 1},
    };
    // The plates are turned through a full circle in small steps. Shared corners round alike, but
    // a corner in the middle of a side can fall on either side of it, which must not change the
    // area by more than 1e-3.
    for (const auto& [plate, area] : cases)
        for (double angle = 0; angle < 6.3; angle += 0.01) {
            std::vector<qx2dPolyLine<T>> turned;
            for (const auto& ring : plate) {
                turned.emplace_back();
                for (const auto& p : ring)
                    turned.back().GetPoints().emplace_back(T(p.x * std::cos(angle) - p.y * std::sin(angle)),
                                                           T(p.x * std::sin(angle) + p.y * std::cos(angle)));
            }
            EXPECT_NEAR(this->GetFilledArea(turned), area, 1e-3);
        }
    // Points that repeat, and sides that run out and back.
    const qx2dPolyLine<T> whiskers(
        {{0, 0}, {0, 0}, {4, 0}, {9, 0}, {4, 0}, {4, 4}, {2, 4}, {2, 2}, {2, 4}, {0, 4}, {0, 0}, {0, 0}});
    // Without the repeated points and the sides that run out and back, five corners remain: those
    // of the square and (2, 4) on its upper side. Five corners make 5 - 2 = 3 triangles.
    EXPECT_EQ(EarClipPolygon(std::vector{whiskers}).size(), 3u);
}

TYPED_TEST(Triangulation, LeavesOutHolesWithoutArea) {
    using T = TypeParam;
    const qx2dPolyLine<T> square({{0, 0}, {4, 0}, {4, 4}, {0, 4}, {0, 0}}),
        sliver({{1, 1}, {2, 1}, {3, 1}, {1, 1}}), thin({{1, 1}, {1, T(1 + 1e-13)}, {3, 1}, {1, 1}});
    // Two triangles are just the square, so both holes are ignored. In float the second corner of
    // thin rounds onto the first; in double the hole keeps an area of about 1e-13.
    EXPECT_EQ(EarClipPolygon(std::vector{square, sliver, thin}).size(), 2u);
    // The first ring is the outline. If it has no area the result is empty, even though a proper
    // square follows.
    EXPECT_TRUE(EarClipPolygon(std::vector{sliver, square}).empty());
    EXPECT_TRUE(EarClipPolygon(std::vector<qx2dPolyLine<T>>()).empty());
    const qx2dPolyLine<T> crossing({{0, 0}, {4, 4}, {4, 0}, {0, 5}, {0, 0}}),
        across({{3, 1}, {6, 1}, {6, 2}, {3, 2}, {3, 1}});
    EXPECT_EQ(Thrown([&] { EarClipPolygon(std::vector{crossing}); }).code, 7053u);
    // The hole reaches from x = 3 to x = 6 across the square's side at x = 4. Like an outline that
    // crosses itself, this has to end in an error and not in a partial result.
    const auto error = Thrown([&] { EarClipPolygon(std::vector{square, across}); });
    EXPECT_EQ(error.code, 7053u);
    EXPECT_EQ(ToAnsi(error.message), "Contour triangulation error");
    constexpr T noNumber = std::numeric_limits<T>::quiet_NaN();
    const qx2dPolyLine<T> broken({{0, 0}, {4, 0}, {4, noNumber}, {0, 4}, {0, 0}});
    // Comparisons with NaN are false, so a corner without a number could slip through tests of
    // order. It must lead to the same error.
    EXPECT_EQ(Thrown([&] { EarClipPolygon(std::vector{broken}); }).code, 7053u);
}

TYPED_TEST(Triangulation, MakesMeshesInAnyPlane) {
    using T = TypeParam;
    // The boxes are listed from the inside out, so the nesting has to come from their positions
    // and not from their order. The area is 100 - 16 for the hole, + 4 for the island and + 1 for
    // the box apart, 89 in all.
    const std::vector plates{this->Box(2, 2, 2), this->Box(1, 1, 4), this->Box(0, 0, 10),
                             this->Box(20, 0, 1)}; // an island in a hole
    for (const int mode : {0, 1, 2, 3})
        for (const bool flip : {false, true}) {
            misc::qxAutoPointer<qxTMesh<T>> mesh;
            TriangulatePolyLines(mesh, plates, T(7), 2, flip, mode);
            EXPECT_EQ(mesh->GetUnits(), 2);
            EXPECT_EQ(mesh->GetTriangles().empty(), mode == 3);
            qxTPoint3d<T> area(0, 0, 0);
            // Half the face normal counts as the triangle's area pointing along its direction, so
            // the sum shows both the total area and the side the mesh faces.
            for (const auto& triangle : mesh->GetTriangles()) area += triangle.faceNormal / T(2);
            const T size = (100 - 16 + 4 + 1) * (flip ? -1 : 1);
            // Modes 0, 1 and 2 face along z, against y and along x, and flipping reverses each.
            // Mode 3 gives a mesh without triangles, so its sum is zero.
            const qxTPoint3d<T> expected[] = {{0, 0, size}, {0, -size, 0}, {size, 0, 0}, {0, 0, 0}};
            EXPECT_LT((area - expected[mode]).Length(), 1e-3);
            for (const auto& p : mesh->GetPoints()) EXPECT_EQ(mode == 0 ? p.z : mode == 1 ? p.y : p.x, 7);
        }
}

TYPED_TEST(Triangulation, CutsLinesWithBoxes) {
    using T = TypeParam;
    using Points = std::vector<qxTPoint3d<T>>;
    const qx3dBoundingBox<T> box({0, 0, 0}, {4, 4, 4});
    struct Case {
        qxTPoint3d<T> start, end;
        bool asSegment;
        Points points;
    };
    // As a segment, ends inside the box are themselves results: from (2, 2, 2) to (2, 2, 9) it
    // gives the start and the exit at z = 4. Otherwise the line is extended both ways, so one from
    // x = 5 to 9 still meets the box at 0 and 4.
    const Case cases[] = {{{1, 2, 2}, {2, 2, 2}, true, {{1, 2, 2}, {2, 2, 2}}},
                          {{1, 2, 2}, {2, 2, 2}, false, {{0, 2, 2}, {4, 2, 2}}},
                          {{2, 2, 2}, {2, 2, 9}, true, {{2, 2, 2}, {2, 2, 4}}},
                          {{5, 2, 2}, {9, 2, 2}, true, {}},
                          {{5, 2, 2}, {9, 2, 2}, false, {{0, 2, 2}, {4, 2, 2}}},
                          {{5, 5, 0}, {5, 5, 1}, false, {}}};
    for (const Case& c : cases) {
        const auto result = IntersectLineBox(qx3dLine<T>(c.start, c.end), box, c.asSegment);
        EXPECT_EQ(result.kind, int(c.points.size()));
        ASSERT_EQ(result.points.size(), c.points.size());
        for (std::size_t i = 0; i < c.points.size(); ++i)
            EXPECT_LT((result.points[i] - c.points[i]).Length(), 1e-5);
    }
    const auto found = intersect::IntersectLineWithBox({{5, 1, 1}, {9, 1, 1}}, {{0, 0, 0}, {4, 4, 4}});
    EXPECT_EQ(found.quantity, 2);
    EXPECT_EQ(found.points, (std::vector<qxTPoint3d<float>>{{0, 1, 1}, {4, 1, 1}}));

    const qx3dLine<T> point({1, 1, 1}, {1, 1, 1});
    // Equal ends give no direction in which to extend the line, so this is an error. The next call
    // checks that a box without corners is refused too.
    EXPECT_EQ(Thrown([&] { IntersectLineBox(point, box, false); }).code, 2189u);
    EXPECT_EQ(MessageOf([&] { IntersectLineBox(point, qx3dBoundingBox<T>(), true); }),
              "Uninitialized bounding box used");
}
