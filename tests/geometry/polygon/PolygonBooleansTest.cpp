/*
 * Checks intersection, difference, symmetric difference and union of two sets of outlines, mostly
 * by area. Tests build sets whose overlap is known from a grid, from triangles or from a formula,
 * and compare it with the negated sum of signed areas, since outer outlines of a result run
 * clockwise and holes the other way. Sides that nearly coincide, slivers, spikes and outlines that
 * cross themselves put the handling of rounding to the test. The tests with contours also pass a
 * tolerance and check that arcs come back as arcs, with their length.
 */
#include "geometry/contour/SignedArea.h"
#include "geometry/contour/qx2dSelfIntersectionChecker.h"
#include "geometry/polygon/PolyLineShape.h"
#include "geometry/polygon/RestoreArcs.h"
#include "geometry/polygon/qx2dPolygonBooleanUtils.h"
#include "tests/Thrown.h"
#include "tests/geometry/joining/OutlinePieces.h"

#include <boost/polygon/polygon.hpp>

using namespace cadcam;
using namespace cadcam::qx2dPolygonBooleanUtils;

namespace {

template<class T> class PolygonBooleans : public OutlinePieces<T> {
protected:
    using PolyLine = qx2dPolyLine<T>;
    static constexpr int Size = 9; // of the grid

    struct Rectangle {
        int x0, y0, x1, y1;
        // Equal rectangles contain each other, so duplicates are refused as well.
        bool Contains(const Rectangle& o) const {
            return x0 <= o.x0 && y0 <= o.y0 && o.x1 <= x1 && o.y1 <= y1;
        }
        // (x, y) is the lower corner of a unit cell, so the upper bounds are excluded: from 2 to 4
        // covers the cells 2 and 3.
        bool Covers(int x, int y) const { return x0 <= x && x < x1 && y0 <= y && y < y1; }
    };
    // None within another one, which would be a hole.
    std::vector<Rectangle> RandomRectangles() {
        std::vector<Rectangle> rectangles;
        // One to four attempts. Refused ones aren't repeated, but the first has nothing to collide
        // with, so the set is never empty.
        for (int i = this->random() % 4; i >= 0; --i) {
            // At most 7, which keeps the divisor Size - 1 - x at 1 or more below. The far side
            // then lies between x + 1 and 8.
            const int x = this->random() % (Size - 1), y = this->random() % (Size - 1);
            const Rectangle r{x, y, x + 1 + int(this->random() % (Size - 1 - x)),
                              y + 1 + int(this->random() % (Size - 1 - y))};
            // Rectangles may overlap without one containing the other, so a set needn't be
            // disjoint.
            if (std::none_of(rectangles.begin(), rectangles.end(),
                             [&r](const Rectangle& o) { return o.Contains(r) || r.Contains(o); }))
                rectangles.push_back(r);
        }
        return rectangles;
    }
    // On slanted axes, in either direction. The noise moves each side.
    std::vector<PolyLine> Place(const std::vector<Rectangle>& rectangles, double noise = 0) {
        std::vector<PolyLine> polyLines;
        // The axes (0.8, 0.6) and (-0.6, 0.8) have length 1 and a right angle between them, so
        // areas stay those of the grid. Most corners get rounded, though, and sides that coincide
        // on the grid needn't do so exactly here.
        const auto at = [](double x, double y) {
            return qxTPoint2d<T>(T(0.8 * x - 0.6 * y), T(0.6 * x + 0.8 * y));
        };
        // Without noise no random number is drawn. With it, each side is drawn once and used for
        // both of its corners, so the outline remains a rectangle.
        const auto moved = [&](int place) { return noise > 0 ? place + this->Random(-noise, noise) : place; };
        for (const Rectangle& r : rectangles) {
            const double x0 = moved(r.x0), y0 = moved(r.y0), x1 = moved(r.x1), y1 = moved(r.y1);
            polyLines.push_back(PolyLine({at(x0, y0), at(x1, y0), at(x1, y1), at(x0, y1), at(x0, y0)}));
            if (this->random() % 2) polyLines.back().Reverse();
        }
        return polyLines;
    }
    // Gives the exact area, as each cell measures 1. A cell that several rectangles of a set cover
    // counts once, just as it must in the result. The last branch is the symmetric difference.
    static int CountCells(const std::vector<Rectangle>& a, const std::vector<Rectangle>& b,
                          unsigned operation) {
        const auto covers = [](const std::vector<Rectangle>& rectangles, int x, int y) {
            return std::any_of(rectangles.begin(), rectangles.end(),
                               [x, y](const Rectangle& r) { return r.Covers(x, y); });
        };
        int count = 0;
        for (int x = 0; x < Size; ++x)
            for (int y = 0; y < Size; ++y) {
                const bool inA = covers(a, x, y), inB = covers(b, x, y);
                count += operation == qxIntersection ? inA && inB
                         : operation == qxDifference ? inA && !inB
                         : operation == qxUnion      ? inA || inB
                                                     : inA != inB;
            }
        return count;
    }
    static double GetArcLength(const qx2dContour<T>& contour) {
        double length = 0;
        // Lines are left out, so a result whose arcs remained chords has an arc length of 0.
        for (const auto& element : contour.GetElements())
            if (dynamic_cast<const qx2dArc<T>*>(&*element)) length += element->GetLength();
        return length;
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(PolygonBooleans, Precisions);

} // namespace

TYPED_TEST(PolygonBooleans, CoverWhatTheyShould) {
    using T = TypeParam;
    for (int i = 0; i < 400; ++i) {
        const auto a = this->RandomRectangles(), b = this->RandomRectangles();
        for (const unsigned operation : {qxIntersection, qxDifference, qxSymmetricDifference, qxUnion}) {
            std::vector<qx2dPolyLine<T>> result;
            // Place is called anew for each operation, so the directions of the outlines change
            // while the expected area does not.
            BooleanOperation(this->Place(a), this->Place(b), result, operation);
            // Outer ones run clockwise.
            EXPECT_NEAR(-GetPolygonsSignedArea(result), this->CountCells(a, b, operation), 1e-4)
                << i << ' ' << operation;
        }
    }
}

// Sides that touch but for a little.
TYPED_TEST(PolygonBooleans, TakeNoisyOutlines) {
    using T = TypeParam;
    for (const double noise : {1e-9, 1e-7, 1e-6, 3e-6, 1e-5, 1e-4})
        for (int i = 0; i < 1000; ++i) {
            const auto a = this->RandomRectangles(), b = this->RandomRectangles();
            // Relies on the operations being the numbers 0 to 3, so each gets 250 of the 1000
            // pairs.
            const unsigned operation = i % 4;
            std::vector<qx2dPolyLine<T>> result;
            BooleanOperation(this->Place(a, noise), this->Place(b, noise), result, operation);
            // Moving a side changes the area by its length times the shift, so the allowance grows
            // with the noise, up to 1e-3 + 100 * 1e-4 = 0.011.
            EXPECT_NEAR(-GetPolygonsSignedArea(result), this->CountCells(a, b, operation), 1e-3 + 100 * noise)
                << i << ' ' << operation << ' ' << noise;
        }
}

// Triangles of a net, of which each set has some.
TYPED_TEST(PolygonBooleans, TakeTrianglesThatMeetInNoisyCorners) {
    using T = TypeParam;
    using Point = qxTPoint2d<T>;
    constexpr int size = 5;
    for (const T noise : {T(0), T(1e-8), T(1e-6), T(3e-6), T(1e-5), T(1e-4)})
        for (int i = 0; i < 25; ++i) {
            Point net[size][size];
            for (int x = 0; x < size; ++x)
                for (int y = 0; y < size; ++y) net[x][y] = this->Shaken(Point(x, y), T(0.3));
            std::vector<qx2dPolyLine<T>> a, b;
            double areaOfA = 0, areaOfB = 0, common = 0;
            const auto add = [&](const Point& p1, const Point& p2, const Point& p3) {
                // Drawn independently, so a triangle may land in one set, in both or in neither.
                const bool inA = this->random() % 2, inB = this->random() % 2;
                // Measured before the noise is added, whose effect the allowance below covers.
                const double area = std::abs(GetTriangleSignedArea(p1, p2, p3));
                for (auto* set : {inA ? &a : nullptr, inB ? &b : nullptr}) {
                    if (!set) continue;
                    // Corners are shaken for each set and each triangle separately. Sides that
                    // were shared now miss or cross each other slightly, even between the two
                    // copies of one triangle.
                    set->push_back(qx2dPolyLine<T>(
                        {this->Shaken(p1, noise), this->Shaken(p2, noise), this->Shaken(p3, noise)}));
                    // Repeats the first corner as it was shaken. Shaking p1 once more for the end
                    // would leave the outline open.
                    set->back().Close();
                }
                areaOfA += inA * area;
                areaOfB += inB * area;
                common += (inA && inB) * area;
            };
            for (int x = 1; x < size; ++x)
                for (int y = 1; y < size; ++y) {
                    // The two halves of a cell, split along the diagonal from its lower to its
                    // upper corner.
                    add(net[x - 1][y - 1], net[x][y - 1], net[x][y]);
                    add(net[x - 1][y - 1], net[x][y], net[x - 1][y]);
                }
            // The order must follow the values of the operations, which serve as the index below:
            // intersection 0, difference 1, symmetric difference 2, union 3. The same holds for
            // the other arrays of this name.
            const double expected[] = {common, areaOfA - common, areaOfA + areaOfB - 2 * common,
                                       areaOfA + areaOfB - common};
            for (const unsigned operation : {qxIntersection, qxDifference, qxSymmetricDifference, qxUnion}) {
                std::vector<qx2dPolyLine<T>> result;
                BooleanOperation(a, b, result, operation);
                EXPECT_NEAR(-GetPolygonsSignedArea(result), expected[operation], 1e-3 + 100 * noise)
                    << i << ' ' << operation << ' ' << noise;
            }
        }
}

// Like some hosts, this program has a Boost.Polygon of its own, which compares in fewer digits. The test
// below fails where the library uses functions of it.
TEST(HostsOfPolygonBooleans, MayUseBoostPolygon) {
    using namespace boost::polygon;
    const auto triangle = [](const std::vector<point_data<int>>& corners) {
        polygon_set_data<int> set;
        set.insert_vertex_sequence(corners.begin(), corners.end(), COUNTERCLOCKWISE, false);
        return set;
    };
    // Two triangles of 800 each that share the triangle (0, 0), (40, 0), (20, 20) of 400. The
    // union is one outline of 800 + 800 - 400 = 1200.
    const polygon_set_data<int> both =
        operators::operator+(triangle({{0, 0}, {40, 0}, {0, 40}}), triangle({{0, 0}, {40, 0}, {40, 40}}));
    std::vector<polygon_with_holes_data<int>> outlines;
    both.get(outlines);
    ASSERT_EQ(outlines.size(), 1);
    EXPECT_EQ(area(outlines.front()), 1200);
}

// Sides lie on others but for the rounding to tenths, and cross them at the smallest angles.
TYPED_TEST(PolygonBooleans, LoseNothingBetweenSidesThatHardlyCross) {
    using T = TypeParam;
    const auto triangle = [](const qxTPoint2d<double>& p1, const qxTPoint2d<double>& p2,
                             const qxTPoint2d<double>& p3) {
        return qx2dPolyLine<T>({qxTPoint2d<T>(p1), qxTPoint2d<T>(p2), qxTPoint2d<T>(p3), qxTPoint2d<T>(p1)});
    };
    // The triangles within a set overlap too and don't all run the same way. Those of a measure
    // 5617.3 and 8425.95, more than areaOfA together, because what they share counts once. The
    // same goes for b with twice 2808.65.
    const std::vector a{triangle({105.8, 6.4}, {211.6, 12.8}, {99.4, 112.2}),
                        triangle({208.4, 65.7}, {105.8, 6.4}, {96.2, 165.1})},
        b{triangle({145.9, 221.2}, {46.5, 109}, {49.7, 56.1}),
          triangle({149.1, 168.3}, {43.3, 161.9}, {46.5, 109})};
    const double common = 234.0542, areaOfA = 10298.3833, areaOfB = 4681.0833;
    const double expected[] = {common, areaOfA - common, areaOfA + areaOfB - 2 * common,
                               areaOfA + areaOfB - common};
    for (const unsigned operation : {qxIntersection, qxDifference, qxSymmetricDifference, qxUnion}) {
        std::vector<qx2dPolyLine<T>> result;
        BooleanOperation(a, b, result, operation);
        EXPECT_NEAR(-GetPolygonsSignedArea(result), expected[operation], 0.01) << operation;
    }
}

// What lies on both sides of a crossing touches there.
TYPED_TEST(PolygonBooleans, KeepBothSidesOfCrossings) {
    using T = TypeParam;
    using Corners = std::vector<qxTPoint2d<double>>;
    const auto square = [](const Corners& corners) {
        qx2dPolyLine<T> polyLine(std::vector<qxTPoint2d<T>>(corners.begin(), corners.end()));
        polyLine.Close();
        return std::vector{polyLine};
    };
    for (const auto& [first, second] :
         {std::pair<Corners, Corners>({{75, 10.3}, {-10.3, 75}, {-75, -10.3}, {10.3, -75}},
                                      {{49.4, 10.3}, {-35.9, 75}, {-100.6, -10.3}, {-15.3, -75}}),
          {{{-46.3, 55.1}, {-55.1, -46.3}, {46.3, -55.1}, {55.1, 46.3}},
           {{-15.5, 28.1}, {-24.3, -73.3}, {77.1, -82.1}, {85.9, 19.3}}}}) {
        // The references a and b stand in for the structured bindings, which a lambda can't
        // portably capture by name.
        const auto areaOf = [&, &a = first, &b = second](unsigned operation) {
            std::vector<qx2dPolyLine<T>> result;
            BooleanOperation(square(a), square(b), result, operation);
            return -GetPolygonsSignedArea(result);
        };
        // The second square is the first one moved, by (-25.6, 0) in one pair and by (30.8, -27)
        // in the other. Both have the same area, so each has equally much outside the other, and
        // the symmetric difference must be twice the difference. No area needs to be known for
        // that.
        EXPECT_NEAR(areaOf(qxSymmetricDifference), 2 * areaOf(qxDifference), 0.01);
    }
}

TYPED_TEST(PolygonBooleans, NeverKeepWhatIsToBeRemoved) {
    using T = TypeParam;
    // On the slanted axes of Place, a is the L with the corners (1, 0), (1, 2), (3, 2), (3, 4),
    // (6, 4), (6, 0) and an area of 16. There b runs from 2 to 6 and from 0 to 1, along the long
    // side of a, and takes 4 away, which leaves 12.
    const std::vector a{qx2dPolyLine<T>({{T(0.8), T(0.6)},
                                         {T(-0.4), T(2.2)},
                                         {T(1.2), T(3.4)},
                                         {0, 5},
                                         {T(2.4), T(6.8)},
                                         {T(4.8), T(3.6)},
                                         {T(0.8), T(0.6)}})},
        b{qx2dPolyLine<T>({{T(1.6), T(1.2)}, {1, 2}, {T(4.2), T(4.4)}, {T(4.8), T(3.6)}, {T(1.6), T(1.2)}})};
    std::vector<qx2dPolyLine<T>> result;
    BooleanOperation(a, b, result, qxDifference);
    EXPECT_NEAR(-GetPolygonsSignedArea(result), 12, 1e-5);
}

// One with 12 left of x = 4 and 3 right of it, which run in opposite directions.
TYPED_TEST(PolygonBooleans, KeepBothLoopsOfOutlinesThatCrossThemselves) {
    using PolyLine = qx2dPolyLine<TypeParam>;
    const PolyLine loops({{0, 0}, {6, 3}, {6, 0}, {0, 6}, {0, 0}}),
        beside({{6, 0}, {7, 0}, {7, 3}, {6, 3}, {6, 0}}), right({{4, 0}, {9, 0}, {9, 9}, {4, 9}, {4, 0}});
    const auto getArea = [&loops](const PolyLine& other, unsigned operation) {
        std::vector<PolyLine> result;
        BooleanOperation({loops}, {other}, result, operation);
        return -GetPolygonsSignedArea(result);
    };
    // The strip beside measures 3 and shares the side at x = 6, so the union is 12 + 3 + 3. The
    // other outline starts at x = 4, exactly where the loops cross, and so takes the loop of 3 and
    // leaves that of 12.
    EXPECT_NEAR(getArea(beside, qxUnion), 18, 1e-5);
    EXPECT_NEAR(getArea(right, qxIntersection), 3, 1e-5);
    EXPECT_NEAR(getArea(right, qxDifference), 12, 1e-5);
}

TYPED_TEST(PolygonBooleans, GiveArcsBack) {
    using T = TypeParam;
    const T tolerance = T(0.01);
    // Farther from the origin, coordinates have fewer digits left for the shape itself.
    for (const T place : {0, 300, 3000})
        for (int i = 0; i < 60; ++i) {
            const qxTPoint2d<T> center(place * this->Random(-1, 1), place * this->Random(-1, 1));
            const auto outline = this->RandomOutline(center, 20);
            if (qx2dSelfIntersectionChecker::HasSelfIntersections(outline)) continue; // cuts arcs
            std::vector<qx2dContour<T>> result;
            // A full circle that starts anywhere. It lies apart from the outline, so the union has
            // nothing to cut and all arcs must return complete.
            const std::vector apart{
                this->ContourOf({this->Arc(center + qxTPoint2d<T>(100, 0), 5, this->Random(0, 360), 360)})};
            BooleanOperation({outline}, apart, result, qxUnion, tolerance);
            ASSERT_EQ(result.size(), 2u);
            // The order of the results isn't relied upon: the circle is the one with a single
            // element, and it is moved to the second place.
            if (result[0].GetElements().size() == 1) std::swap(result[0], result[1]);
            EXPECT_TRUE(result[0].IsClosed());
            // The allowances below grow with the distance from the origin, as rounding does.
            const T rounding = (1 + place) * qxTraits<T>::Eps;
            EXPECT_NEAR(this->GetArcLength(result[0]), this->GetArcLength(outline), 500 * rounding);
            ASSERT_EQ(result[1].GetElements().size(), 1u);
            // The restored circle must close exactly, not just within a tolerance, and be 2 * pi *
            // 5 long.
            EXPECT_EQ(result[1].GetElements().front()->GetStartPoint(), result[1].GetEndPoint());
            EXPECT_NEAR(result[1].GetLength(), 10 * M_PI, 100 * rounding);
        }
}

// A dome under a cap that fits: what is left of each has its whole arc.
TYPED_TEST(PolygonBooleans, GiveSharedArcsBack) {
    using T = TypeParam;
    for (int i = 0; i < 200; ++i) {
        const T r = this->Random(2, 30), top = 2 * r, bottom = -this->Random(1, 20);
        // All outlines share the half circle from (r, 0) to (-r, 0). With a height of 2 * r the
        // rest lies above it and makes the cap, with a negative height it lies below and makes the
        // dome.
        const auto closed = [&](T height) {
            return this->ContourOf({this->Arc({0, 0}, r, 0, 180), this->Line({-r, 0}, {-r, height}),
                                    this->Line({-r, height}, {r, height}), this->Line({r, height}, {r, 0})});
        };
        // The two have the arc in common but no area, so the difference is the first outline
        // unchanged: one arc and three lines. Both orders are tried, as the arc bulges out of the
        // dome but into the cap.
        for (const auto& [first, second] : {std::pair(bottom, top), std::pair(top, bottom)}) {
            std::vector<qx2dContour<T>> result;
            BooleanOperation({closed(first)}, {closed(second)}, result, qxDifference, T(0.1));
            ASSERT_EQ(result.size(), 1u);
            EXPECT_EQ(result[0].GetElements().size(), 4u) << i;
            EXPECT_NEAR(this->GetArcLength(result[0]), M_PI * r, 1e-4 * r) << i;
        }
    }
}

// Lines between points of an arc aren't parts of it, even if the outline begins with them.
TYPED_TEST(PolygonBooleans, TellArcsFromTheirChords) {
    using T = TypeParam;
    for (int i = 0; i < 100; ++i) {
        // Both directions, from short arcs to ones that are nearly closed.
        const T start = this->Random(0, 360), sweep = this->Random(40, 320) * (i % 2 ? 1 : -1);
        const auto arc = this->Arc({50, 20}, 10, start, sweep);
        const auto chord = this->Line(arc->GetEndPoint(), arc->GetStartPoint());
        // Every third outline begins with the chord, whose two ends lie on the arc just like the
        // ends of the arc's own pieces.
        const auto outline = this->ContourOf(i % 3 ? std::vector{arc, chord} : std::vector{chord, arc});
        std::vector<qx2dContour<T>> result;
        // A union with an empty set leaves the shape alone, so only the way from arcs to lines and
        // back is at work.
        BooleanOperation({outline}, {}, result, qxUnion, T(0.01));
        ASSERT_EQ(result.size(), 1u);
        EXPECT_TRUE(result[0].IsClosed());
        // The result runs clockwise whichever way the outline went. A wrongly replaced chord would
        // show here: half a circle of radius 10 with its chord has an area of 157.08.
        EXPECT_NEAR(GetContourSignedArea(result[0]), -std::abs(GetContourSignedArea(outline)), 0.01);
    }
}

// In drawings, straight sides of polylines often have bulges that are rounding only.
TYPED_TEST(PolygonBooleans, TakeBulgesOfNothingForLines) {
    using T = TypeParam;
    const qx2dPolyLine<T> square({{50, 0}, {80, 0}, {80, 30}, {50, 30}, {50, 0}});
    for (const T bulge :
         this->isFloat ? std::vector<T>{T(1e-6), T(1e-5)} : std::vector<T>{T(1e-15), T(1e-12)}) {
        const auto outline =
            this->ContourOf({this->ArcOverChord({10, 10}, {110, 12}, bulge), this->Line({110, 12}, {112, 60}),
                             this->Line({112, 60}, {55, 40}), this->Line({55, 40}, {12, 38}),
                             this->Line({12, 38}, {10, 10})});
        std::vector<qx2dContour<T>> result;
        BooleanOperation({outline}, {qx2dContour<T>(square)}, result, qxUnion, T(0.01));
        ASSERT_EQ(result.size(), 1u);
        // No element may come back as an arc, not even a tiny one, hence the exact comparison.
        EXPECT_EQ(this->GetArcLength(result[0]), 0);
        // The outline alone has 3403. The square sticks out below the side with the bulge, which
        // rises from 10.8 to 11.4 between x = 50 and 80, and so adds 30 * 11.1 = 333.
        EXPECT_NEAR(GetContourSignedArea(result[0]), -3736, 0.01);
    }
}

// Rounding hides the angle between their ends.
TYPED_TEST(PolygonBooleans, KeepTinyChords) {
    using T = TypeParam;
    for (int i = 0; i < 100; ++i) {
        // About 3.6e-5 in float. Seen from the center of the arc, a step of this length turns by
        // just one epsilon.
        const T angle = this->Random(1, 359), radius = 300, step = radius * std::numeric_limits<T>::epsilon();
        const auto out = qxTPoint2d<T>(std::cos(angle * T(M_PI / 180)), std::sin(angle * T(M_PI / 180)));
        // At right angles to out, so the tiny steps follow the tangent of the arc at the origin,
        // with or against its direction.
        const qxTPoint2d<T> along = qxTPoint2d<T>(out.y, -out.x) * T(i % 2 ? 1 : -1);
        const qx2dPolyLine<T> outline({{0, 0}, along * step, along * (2 * step), out * T(10), {0, 0}});
        // The center lies 300 behind the origin, so the middle of this short arc passes through
        // the origin, where the tiny sides are.
        const auto arc = this->ContourOf({this->Arc(out * -radius, radius, angle - 1, 2)});
        const auto restored = qx2dContourUtils::RestoreArcs<T>(qx2dContour<T>(outline), {arc}, T(0.01));
        // Only the way out and back counts, 10 each. An element without length would mean that a
        // tiny side was lost instead of kept.
        EXPECT_NEAR(restored.GetLength(), 20, 0.001);
        for (const auto& element : restored.GetElements()) EXPECT_GT(element->GetLength(), 0);
    }
}

TYPED_TEST(PolygonBooleans, CutArcs) {
    using T = TypeParam;
    const T radius = 10, tolerance = T(0.001);
    for (const T place : {0, 500})
        for (int i = 0; i < 40; ++i) {
            const qxTPoint2d<T> center(place, -place);
            // Half the angle of the part above height, seen from the center: pi / 2 when the cut
            // goes through the center, more when it lies below.
            const T height = this->Random(-9, 9), half = std::acos(height / radius);
            const auto circle = this->ContourOf({this->Arc(center, radius, this->Random(0, 360), -360)});
            // Wider than the circle and reaching beyond its top, so that only the lower side cuts
            // it.
            const qx2dPolyLine<T> above({center + qxTPoint2d<T>(-20, height),
                                         center + qxTPoint2d<T>(20, height), center + qxTPoint2d<T>(20, 30),
                                         center + qxTPoint2d<T>(-20, 30),
                                         center + qxTPoint2d<T>(-20, height)});
            std::vector<qx2dContour<T>> result;
            BooleanOperation({circle}, {qx2dContour<T>(above)}, result, qxIntersection, tolerance);
            ASSERT_EQ(result.size(), 1u);
            // The sector less the triangle below it. For a height of 5, half is 1.0472 and the
            // area 10 * (10.472 - 4.330) = 61.42, negative since the result runs clockwise.
            EXPECT_NEAR(GetContourSignedArea(result[0]), -radius * (half * radius - height * std::sin(half)),
                        0.05);
            EXPECT_NEAR(this->GetArcLength(result[0]), 2 * half * radius, 1.2); // lines up to the next chords
        }
}

// Lines there and back, and slivers: beside other outlines of their set, alone, and where a hole would be.
TYPED_TEST(PolygonBooleans, IgnoreOutlinesThatEncloseNothing) {
    using T = TypeParam;
    using PolyLine = qx2dPolyLine<T>;
    for (int i = 0; i < 300; ++i) {
        // Every third round stays parallel to the axes, and every second has a width of 0, where
        // the way back lies exactly on the way there.
        const T turn = i % 3 ? this->Random(0, 360) : 0, start = this->Random(-6, 2),
                height = this->Random(-3, 3), length = this->Random(1, 9), width = i % 2 ? T(1e-6) : 0;
        const auto outline = [turn](std::vector<qxTPoint2d<T>> corners) {
            // The first corner is repeated before turning, so both ends get the same coordinates.
            corners.push_back(corners.front());
            PolyLine polyLine(corners);
            RotatePolyLine(polyLine, turn);
            return polyLine;
        };
        const auto square = [&outline](T half) {
            return outline({{-half, -half}, {half, -half}, {half, half}, {-half, half}});
        };
        // Goes along one line and returns at a distance of width. Its place is random, so it may
        // cross the plate, lie in it or miss it.
        const PolyLine flat = outline({{start, height},
                                       {start + length, height},
                                       {start + length / 2, height + width},
                                       {start + length / 3, height + width}});
        const std::vector<PolyLine> plate{square(2)};
        // Here area is that of the outlines without the flat one, and common is what they share
        // with the plate of 16. The rectangle of 3 by 4 misses the plate, while the square of 40
        // by 40 surrounds both the plate and the flat outline, which lies where a hole would.
        const struct {
            std::vector<PolyLine> outlines;
            double area, common;
        } cases[] = {{{flat}, 0, 0},
                     {{flat, outline({{5, 5}, {8, 5}, {8, 9}, {5, 9}})}, 12, 0},
                     {{square(20), flat}, 1600, 16}};
        for (const auto& [outlines, area, common] : cases) {
            // For the large square this gives 16, 1584, 1584 and 1600. The flat outline appears in
            // none of the terms, as it must change nothing.
            const double expected[] = {common, area - common, area + 16 - 2 * common, area + 16 - common};
            for (const unsigned operation : {qxIntersection, qxDifference, qxSymmetricDifference, qxUnion}) {
                std::vector<PolyLine> result;
                BooleanOperation(outlines, plate, result, operation);
                EXPECT_NEAR(-GetPolygonsSignedArea(result), expected[operation], 2e-3)
                    << i << ' ' << area << ' ' << operation;
            }
        }
    }
}

// Where rounding keeps the way back from lying on the way there.
TYPED_TEST(PolygonBooleans, IgnoreSpikes) {
    using T = TypeParam;
    using PolyLine = qx2dPolyLine<T>;
    // The line at height leaves the right side of the square and returns to it. With tip below 2
    // it is a slit into the square, above 2 a spike out of it. On the way back a branch goes off
    // halfway, up or down. Every third round has a width of 0, so that the ways coincide before
    // turning.
    for (int i = 0; i < 300; ++i) {
        const T turn = this->Random(0, 360), height = this->Random(-1, 1), tip = this->Random(-1, 6),
                middle = (tip + 2) / 2, branch = this->Random(-1, 1), cut = this->Random(-1, 1),
                width = i % 3 ? T(2e-7) : 0;
        PolyLine square({{-2, -2},
                         {2, -2},
                         {2, height},
                         {tip, height},
                         {middle, height + width / 2},
                         {middle, branch},
                         {middle + width, height + width},
                         {2, height + width},
                         {2, 2},
                         {-2, 2}}),
            overshooting({{-2, -2}, {4, -2}, {2, -2}, {2, 2}, {-2, 2}}),
            plate({{cut, -3}, {cut + 5, -3}, {cut + 5, 3}, {cut, 3}});
        for (PolyLine* outline : {&square, &overshooting, &plate}) {
            outline->Close();
            RotatePolyLine(*outline, turn);
        }
        // The plate is 5 by 6 and reaches beyond the square on three sides, so they share a strip
        // of 4 by 2 - cut. With cut = 1 the areas are 4, 12, 38 and 42. The total of 46 is 16 +
        // 30, without anything for the spikes.
        const double common = 4 * (2 - cut), expected[] = {common, 16 - common, 46 - 2 * common, 46 - common};
        for (const PolyLine& outline : {square, overshooting})
            for (const unsigned operation : {qxIntersection, qxDifference, qxSymmetricDifference, qxUnion}) {
                std::vector<PolyLine> result;
                BooleanOperation({outline}, {plate}, result, operation);
                EXPECT_NEAR(-GetPolygonsSignedArea(result), expected[operation], 1e-3)
                    << i << ' ' << operation;
            }
    }
}

TYPED_TEST(PolygonBooleans, HandleHolesAndEmptySets) {
    using T = TypeParam;
    using PolyLine = qx2dPolyLine<T>;
    const auto square = [](T half) {
        return PolyLine({{-half, -half}, {half, -half}, {half, half}, {-half, half}, {-half, -half}});
    };
    // The ring is the larger square with the smaller one as its hole, and middle lies within that
    // hole without touching it.
    const std::vector ring{square(3), square(2)}, middle{square(1)},
        nothing{PolyLine({{0, 0}, {9, 9}, {0, 0}})};
    std::vector<PolyLine> result;
    BooleanOperation(ring, middle, result, qxUnion);
    EXPECT_EQ(GetPolygonsSignedArea(result), -(36 - 16 + 4));
    // The same vector is used again and again, so each call has to replace what the one before
    // left in it.
    BooleanOperation(ring, middle, result, qxIntersection);
    EXPECT_TRUE(result.empty());
    BooleanOperation(ring, nothing, result, qxDifference);
    EXPECT_EQ(GetPolygonsSignedArea(result), -(36 - 16));
    BooleanOperation({}, ring, result, qxSymmetricDifference);
    EXPECT_EQ(GetPolygonsSignedArea(result), -(36 - 16));
    // The operations end at 3. A refused call leaves the result alone, which the next line shows
    // by the area from before.
    EXPECT_EQ(MessageOf([&] { BooleanOperation(ring, middle, result, 4); }), "Operation is not defined.");
    EXPECT_EQ(GetPolygonsSignedArea(result), -(36 - 16));
    EXPECT_EQ(MessageOf([&] {
                  BooleanOperation({PolyLine({{0, 0}, {1, 0}, {1, 1}})}, ring, result, qxUnion);
              }),
              "src must be closed poly line.");
    // A single coordinate that isn't a number is enough to refuse the whole operation.
    PolyLine broken = square(1);
    broken.GetPoints()[1].x = std::numeric_limits<T>::quiet_NaN();
    EXPECT_EQ(MessageOf([&] { BooleanOperation({broken}, ring, result, qxDifference); }),
              "Corners of outlines are too far away, or no numbers.");
    // Outlines without points are skipped in both sets instead of being refused as open.
    BooleanOperation({PolyLine(), square(1)}, {PolyLine()}, result, qxUnion);
    EXPECT_EQ(GetPolygonsSignedArea(result), -4);
}
