/*
 * Checks whether segments, arcs, contours and polygons lie inside others, above all where they
 * touch or share a border and rounding could tip the answer. Most tests build their outlines from
 * plain coordinates and then turn and shift them together by a random amount, so the expected
 * answer stays the same while the rounding differs. Move has to come before the outlines of a
 * round are built, because outlines built before and after it don't belong together. The same
 * question is put to polygons, contours and search trees where they offer it, and the answers must
 * agree.
 */
#include "geometry/polygon/Containment.h"

#include "geometry/polygon/PiecesInside.h"

#include <cmath>
#include <gtest/gtest.h>
#include <optional>
#include <random>

using namespace cadcam;

namespace {

template<class T> class Containment : public testing::Test {
protected:
    using Point = qxTPoint2d<T>;
    using PolyLine = qx2dPolyLine<T>;
    using Element = misc::qxAutoPointer<qx2dGeometry<T>>;

    double Random(double low, double high) {
        return std::uniform_real_distribution<double>(low, high)(random);
    }
    // A new place for all outlines of a round.
    void Move(double distance) {
        angle = Random(0, 2 * M_PI);
        const double direction = Random(0, 2 * M_PI);
        // The farther from the origin, the coarser the coordinates: around 1000 a float has steps
        // of about 0.00006.
        origin = {distance * std::cos(direction), distance * std::sin(direction)};
    }
    // Turned and shifted in double and rounded to T only at the end, so a point is off by little
    // more than one rounding.
    Point Place(double x, double y) const {
        return Point(T(origin.x + x * std::cos(angle) - y * std::sin(angle)),
                     T(origin.y + x * std::sin(angle) + y * std::cos(angle)));
    }
    PolyLine Polygon(const std::vector<qxTPoint2d<double>>& corners) const {
        PolyLine polygon;
        for (const auto& corner : corners) polygon.GetPoints().push_back(Place(corner.x, corner.y));
        polygon.Close();
        return polygon;
    }
    PolyLine Square(double half) const {
        return Polygon({{-half, -half}, {half, -half}, {half, half}, {-half, half}});
    }
    // The start angle isn't turned along with the centre. For a full circle it only decides where
    // the outline begins and ends.
    qx2dContour<T> Circle(double x, double y, double radius, double start) const {
        qx2dContour<T> circle;
        circle.AddGeometry(Element(new qx2dArc<T>(Place(x, y), T(radius), T(start), 360)));
        return circle;
    }

    // The seed is fixed and each test gets a fixture of its own, so a failing round can be
    // repeated.
    std::mt19937 random{1};
    double angle = 0;
    qxTPoint2d<double> origin;
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(Containment, Precisions);

// The part of a segment within a square around the origin.
struct Interval {
    // Fractions of the way from the first to the second point. The whole segment is the beginning,
    // and clipping can only shorten it.
    double start = 0, end = 1;
    bool IsEmpty() const { return start >= end; }
};
// Cuts the segment with one pair of parallel sides after the other. From (-4, -2) to (4, 2) with
// half 1, x allows 0.375 to 0.625 and y 0.25 to 0.75, so 0.375 to 0.625 is left. If the square is
// missed, the start ends up behind the end.
Interval Clip(const qxTPoint2d<double>& a, const qxTPoint2d<double>& b, double half) {
    Interval interval;
    for (const auto& [from, step] : {std::pair(a.x, b.x - a.x), std::pair(a.y, b.y - a.y)}) {
        const double low = (-half - from) / step, high = (half - from) / step;
        // On a segment that runs backwards the high side is met first, so the two are put in order
        // here.
        interval.start = std::max(interval.start, std::min(low, high));
        interval.end = std::min(interval.end, std::max(low, high));
    }
    return interval;
}

} // namespace

TYPED_TEST(Containment, FindsPiecesOfSegments) {
    using T = TypeParam;
    for (int i = 0; i < 2000; ++i) {
        this->Move(i % 2 ? 0 : 50);
        const qxTPoint2d<double> a(this->Random(-5, 5), this->Random(-5, 5)),
            b(this->Random(-5, 5), this->Random(-5, 5));
        const Interval outer = Clip(a, b, 3), hole = Clip(a, b, 1);
        // A nearly empty interval means that the segment passes a corner very closely. Rounding
        // may then decide either way, so the round is skipped.
        if (std::min(std::abs(outer.start - outer.end), std::abs(hole.start - hole.end)) < 1e-3)
            continue; // a corner is touched within rounding
        std::optional<double> inside, outside;
        if (!outer.IsEmpty()) {
            inside = outer.start;
            // The hole starts at exactly 0 only if the segment begins in it, since clipping never
            // goes below 0. The first piece inside then begins where the hole ends.
            if (!hole.IsEmpty() && hole.start == 0) inside = hole.end;
            // The segment never leaves the hole, so no piece is inside.
            if (inside == 1) inside.reset();
        }
        // In order of the way: the start is already outside or in the hole, or the segment enters
        // the hole, or it leaves the outer square. If none of these happens, there is no piece
        // outside.
        if (outer.IsEmpty() || outer.start > 0 || (!hole.IsEmpty() && hole.start == 0))
            outside = 0;
        else if (!hole.IsEmpty())
            outside = hole.start;
        else if (outer.end < 1)
            outside = outer.end;

        // Both squares run the same way round, so the inner one is a hole by its nesting, not by
        // its direction.
        const std::vector<qx2dPolyLine<T>> ring{this->Square(3), this->Square(1)};
        const qx2dPolyLineSegmentsTree<T> tree(ring);
        const auto start = this->Place(a.x, a.y), end = this->Place(b.x, b.y);
        const auto check = [&](const auto& region, qxPointLocation location, std::optional<double> expected) {
            // The -1 must still be there if nothing is found, as the comparison below expects.
            T pieceStart = -1;
            EXPECT_EQ(IsSomeOfDisjointSegmentsIn(start, end, region, location, pieceStart),
                      expected.has_value());
            EXPECT_NEAR(pieceStart, expected.value_or(-1), 1e-3);
        };
        check(ring, qxInside, inside);
        check(ring, qxOutside, outside);
        check(tree, qxInside, inside);
        check(tree, qxOutside, outside);
        // The outer square alone has no hole, so the first piece starts where the segment enters
        // it.
        check(ring[0], qxInside, outer.IsEmpty() ? std::nullopt : std::optional(outer.start));
    }
}

TYPED_TEST(Containment, FindsPiecesOfArcs) {
    using T = TypeParam;
    const std::vector<qx2dPolyLine<T>> square{this->Square(1)};
    const qx2dPolyLineSegmentsTree<T> tree(square);
    struct Case {
        qx2dArc<T> arc;
        bool isInside, isOutside;
    };
    // The first arc passes around the square at a distance of 5, so an answer taken from its chord
    // or its ends alone would be wrong. The third has its centre on a side and is half inside and
    // half outside.
    const Case cases[] = {{{{0, 0}, 5, 0, 180}, false, true}, // its chord runs through the square
                          {{{0, 0}, T(0.5), 0, 180}, true, false},
                          {{{1, 0}, T(0.5), 0, 360}, true, true},
                          {{{2, 0}, T(0.5), 0, 360}, false, true}};
    for (const auto& [arc, isInside, isOutside] : cases) {
        EXPECT_EQ(IsSomeOfSegmentsIn<T>(arc, square), isInside);
        EXPECT_EQ(IsSomeOfSegmentsIn<T>(arc, square[0]), isInside);
        EXPECT_EQ(IsSomeOfSegmentsIn<T>(arc, tree), isInside);
        qx2dContour<T> contour;
        contour.AddGeometry(misc::qxAutoPointer<qx2dGeometry<T>>(new qx2dArc<T>(arc)));
        EXPECT_EQ(HasPieceInside(contour, tree), isInside);
        EXPECT_EQ(HasPieceOutside(contour, qx2dContour<T>(square[0])), isOutside);
        EXPECT_EQ(IntersectsOrStartsInside<T>(contour, qx2dContour<T>(square[0])), isInside);
    }
    // Both ends of the first line are outside, and only its middle crosses the square.
    const qx2dPolyLine<T> through({{-3, 0}, {3, 0}}), beside({{-3, 0}, {-3, 3}, {0, 3}});
    for (const auto& [polyLine, isInside] : {std::pair(through, true), std::pair(beside, false)}) {
        EXPECT_EQ(IsSomeOfSegmentsIn(polyLine, square), isInside);
        EXPECT_EQ(IsSomeOfSegmentsIn(polyLine, tree), isInside);
    }
    // A single point is treated as a piece too.
    EXPECT_TRUE(IsSomeOfSegmentsIn(qx2dPoint<T>({0, 0}), tree));
    EXPECT_FALSE(IsSomeOfSegmentsIn(qx2dPoint<T>({2, 0}), tree));
    EXPECT_TRUE(IntersectsOrStartsInside(qx2dPoint<T>({0, 0}), qx2dContour<T>(square[0])));
    // An empty contour has no pieces, so none of them is outside.
    EXPECT_FALSE(IsSomeOfContourPiecesIn(qx2dContour<T>(), square, qxOutside));
}

TYPED_TEST(Containment, IsDecidedByThePieces) {
    using T = TypeParam;
    const std::vector<qxTPoint2d<double>> ell{{0, 0}, {10, 0}, {10, 4}, {4, 4}, {4, 10}, {0, 10}};
    struct Case {
        std::vector<qxTPoint2d<double>> corners;
        bool isInside;
    };
    // Sharing a border or a corner is allowed, and the outline is inside itself. The corners alone
    // don't decide: those of the triangle (1, 1), (9, 1), (1, 9) are all inside, but its long side
    // follows x + y = 10 and cuts off the inner corner at (4, 4).
    const Case cases[] = {{ell, true},
                          {{{1, 1}, {3, 1}, {2, 2}}, true},
                          {{{1, 0}, {7, 0}, {2, 2}}, true},
                          {{{4, 4}, {1, 1}, {3, 1}}, true},
                          {{{0, 0}, {10, 0}, {10, 4}, {0, 4}}, true},
                          {{{0, 3}, {7, 0}, {10, 2}, {4, 4}, {3, 10}}, true},
                          {{{1, 1}, {9, 1}, {1, 9}}, false}, // the notch reaches into it
                          {{{1, -0.02}, {7, 0}, {2, 2}}, false},
                          {{{4, 4}, {10, 4}, {10, 10}}, false}, // touches it from outside
                          {{{4, 4}, {10, 4}, {4, 10}}, false},
                          {{{12, 0}, {15, 0}, {15, 3}}, false},
                          {{{-1, -1}, {11, -1}, {11, 11}, {-1, 11}}, false}};
    for (int i = 0; i < 1000; ++i) {
        // Half of the rounds take place far out, where rounding is coarsest. Even there the 0.02
        // by which one triangle sticks out must be noticed.
        this->Move(i % 4 == 0 ? 0 : i % 4 == 1 ? 30 : 1000);
        const auto outer = this->Polygon(ell);
        for (const auto& [corners, isInside] : cases) {
            const auto inner = this->Polygon(corners);
            EXPECT_EQ(IsPolygonInsidePolygon(outer, inner), isInside)
                << i << ' ' << &corners - &cases[0].corners;
            EXPECT_EQ(IsContourInsideContour(qx2dContour<T>(outer), qx2dContour<T>(inner)), isInside)
                << i << ' ' << &corners - &cases[0].corners;
        }
    }
}

// A side that runs through the origin has coordinates of all sizes.
TYPED_TEST(Containment, AtLongSides) {
    for (int i = 0; i < 1000; ++i) {
        this->Move(0);
        // One side of the inner triangle lies on the long side of the outer one. After turning,
        // its ends are on that side only within rounding and must still count as inside, whereas
        // 0.1 beyond it must not.
        const auto outer = this->Polygon({{-700, 0}, {900, 0}, {0, 1000}}),
                   inner = this->Polygon({{1, 0}, {3, 0}, {2, 1}}),
                   outside = this->Polygon({{1, -0.1}, {3, 0}, {2, 1}});
        EXPECT_TRUE(IsPolygonInsidePolygon(outer, inner));
        EXPECT_FALSE(IsPolygonInsidePolygon(outer, outside));
        EXPECT_TRUE(IsContourInsideContour(qx2dContour(outer), qx2dContour(inner)));
        EXPECT_FALSE(IsContourInsideContour(qx2dContour(outer), qx2dContour(outside)));
    }
}

// The notch ends in the middle of a side of the inner one, where rounding may keep them apart.
TYPED_TEST(Containment, AtNotches) {
    for (int i = 0; i < 1000; ++i) {
        this->Move(i % 2 ? 0 : 100);
        // The notch is the triangle (-20, 0), (0, 8), (0, 0). All corners of the inner triangle
        // are inside or on the border, but the left half of its lower side runs along the open
        // side of the notch, outside the outer polygon.
        const auto outer = this->Polygon({{-20, 0}, {0, 8}, {0, 0}, {20, 0}, {20, 30}, {-20, 30}}),
                   inner = this->Polygon({{-20, 0}, {20, 0}, {0, 20}});
        EXPECT_FALSE(IsPolygonInsidePolygon(outer, inner)) << i;
        EXPECT_FALSE(IsContourInsideContour(qx2dContour(outer), qx2dContour(inner))) << i;
        EXPECT_TRUE(IsSomeOfPolyLineSegmentsOut(inner, qx2dPolyLineSegmentsTree<TypeParam>({outer}))) << i;
    }
}

TYPED_TEST(Containment, OfCirclesThatTouch) {
    for (int i = 0; i < 1000; ++i) {
        this->Move(i % 2 ? 0 : 500);
        const auto outer = this->Circle(0, 0, 10, this->Random(0, 360));
        const double radius = this->Random(1, 9);
        // The circles share their centre, touch from inside, stick out by 0.05, touch from
        // outside, and lie apart. Touching from inside still counts as inside. The random start
        // angles put the ends of the arcs at other places each time.
        const std::pair<double, bool> distances[] = {
            {0, true}, {10 - radius, true}, {10.05 - radius, false}, {10 + radius, false}, {25, false}};
        for (const auto& [distance, isInside] : distances)
            EXPECT_EQ(IsContourInsideContour(outer, this->Circle(distance, 0, radius, this->Random(0, 360))),
                      isInside)
                << i << ' ' << radius << ' ' << distance;
    }
}

TYPED_TEST(Containment, RefusesWhatHasNoInside) {
    using T = TypeParam;
    using PolyLine = qx2dPolyLine<T>;
    const PolyLine square = this->Square(1), open({{0, 0}, {1, 0}}), point({{0, 0}});
    // An empty outer polygon contains nothing, which is an answer and not an error. An empty inner
    // one is an error, but only if the outer one isn't empty.
    EXPECT_FALSE(IsPolygonInsidePolygon(PolyLine(), PolyLine()));
    EXPECT_TRUE(IsPolygonInsidePolygon(point, point));
    EXPECT_FALSE(IsPolygonInsidePolygon(point, open));
    EXPECT_TRUE(IsPolygonInsidePolygon(square, point));
    // The inner line may be open, while an open outer one is refused.
    EXPECT_TRUE(IsPolygonInsidePolygon(square, PolyLine({{0, 0}, {1, 1}})));
    EXPECT_THROW(IsPolygonInsidePolygon(square, PolyLine()), misc::qxException);
    EXPECT_THROW(IsPolygonInsidePolygon(open, square), misc::qxException);
    const qx2dContour<T> contour(square), openContour(open);
    EXPECT_FALSE(IsContourInsideContour(qx2dContour<T>(), contour));
    // Contours are stricter than polygons: here the inner one has to be closed as well.
    EXPECT_THROW(IsContourInsideContour(contour, openContour), misc::qxException);
    EXPECT_THROW(IsContourInsideContour(openContour, contour), misc::qxException);
    EXPECT_THROW(IsContourInsideContour(contour, qx2dContour<T>()), misc::qxException);
}

TYPED_TEST(Containment, OfPolygonsWithHoles) {
    using T = TypeParam;
    const std::vector<qx2dPolyLine<T>> ring{this->Square(9), this->Square(4)};
    // A unit square that starts at x. The material of the ring begins at 4 and ends at 9.
    const auto small = [this](double x) {
        return std::vector{this->Polygon({{x, 0}, {x + 1, 0}, {x + 1, 1}, {x, 1}})};
    };
    EXPECT_TRUE(DoAnyPolyLinesIntersect(ring, small(3.5)[0]));
    EXPECT_FALSE(DoAnyPolyLinesIntersect(ring, small(6)));
    EXPECT_TRUE(AreAllStartPointsLocated(small(6), ring, qxInside));
    EXPECT_TRUE(IsPolygonSetInsidePolygonSet(ring, small(6)));
    // From here on the square lies in the hole, across its border, against its border and beyond
    // the ring.
    EXPECT_FALSE(IsPolygonSetInsidePolygonSet(ring, small(0)));
    EXPECT_FALSE(IsPolygonSetInsidePolygonSet(ring, small(3.5)));
    // This square lies in the material and only touches the hole along x = 4. Unlike with single
    // polygons, a shared border isn't inside here.
    EXPECT_FALSE(IsPolygonSetInsidePolygonSet(ring, small(4)));
    EXPECT_FALSE(IsPolygonSetInsidePolygonSet(ring, small(12)));
}
