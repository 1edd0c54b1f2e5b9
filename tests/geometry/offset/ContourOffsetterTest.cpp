/*
 * Checks contour offsetting by holding its results against scan lines through the outlines,
 * against areas and lengths worked out by hand, or against distances measured back to the outline.
 * The fixture builds random and fixed outlines, and its Compare is the check that most of the
 * random tests share. Compare counts distances as positive outwards, so for a counter-clockwise
 * outline an offset to the left by d is compared as one to the outside by -d. Further tests cover
 * open chains, float coordinates, polygons with holes and input that must be refused or handed
 * back as a copy.
 */
#include "geometry/contour/qx2dGeometryTangentCalc.h"
#include "geometry/contour/qx2dSelfIntersectionChecker.h"
#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/contour/qxPolyLineUtils.h"
#include "geometry/joining/JoinIntoClosedContours.h"
#include "geometry/offset/PrecisionOfContours.h"
#include "geometry/offset/qx2dContourOffsetterImpl.h"
#include "geometry/polygon/Containment.h"
#include "geometry/polygon/qx2dMultipleClosedPolyLine.h"
#include "tests/Thrown.h"
#include "tests/geometry/offset/HolderProfiles.h"
#include "tests/geometry/offset/ScanLines.h"

using namespace cadcam;
using Offsetter = qx2dContourOffsetterImpl;

namespace {

using Contours = std::vector<qx2dContour<double>>;

class ContourOffsets : public HolderProfiles {
protected:
    // The exponent is drawn evenly, so tiny distances turn up as often as large ones, and the sign
    // is drawn apart from it. Powers from -6 to 1.5 give magnitudes from 1e-6 to about 31.6. With
    // the powers used here the result cannot be 0.
    double RandomDistance(double lowestPower, double highestPower) {
        return std::pow(10, Random(lowestPower, highestPower)) * (RandomInt(0, 1) ? 1 : -1);
    }
    // Expects the corners without the closing one and repeats the first at the end. The list must
    // not be empty, because front() is read. The order is kept, so the caller decides the
    // direction and with it the sign of the area.
    static Contour Polygon(std::vector<Point> corners) {
        corners.push_back(corners.front());
        return Contour(qx2dPolyLine<double>(std::move(corners)));
    }
    static Contour Square(double x, double y, double size) {
        return Polygon({{x, y}, {x + size, y}, {x + size, y + size}, {x, y + size}});
    }

    Contours BulgedOutline() {
        // Outlines that cross themselves are dropped and drawn anew, so callers can rely on a
        // simple one. The number of tries has no limit.
        for (;;) {
            const Contours outline{RandomOutline({Random(-20, 20), Random(-20, 20)}, Random(2, 30))};
            if (!qx2dSelfIntersectionChecker::HasSelfIntersections(outline)) return outline;
        }
    }
    Contours OutlineWithHoles() {
        Contours outlines{RandomOutline({5, -7}, 40)};
        // The inner outlines are centred on x = -3 and x = 13, 16 apart. Each is reversed about
        // half of the time, because a hole has to be recognised by where it lies and not by the
        // way it runs.
        for (const double side : {-1, 1}) {
            outlines.push_back(RandomOutline({5 + 8 * side, -7}, 7));
            if (RandomInt(0, 1)) outlines.back().Reverse();
        }
        return outlines;
    }
    // Columns of whole heights and widths, so that offsets by halves often just touch.
    Contours Columns() {
        std::vector<Point> corners{{0, 0}};
        double x = 0;
        for (int i = RandomInt(2, 8), before = 0; i > 0; --i) {
            // Heights run from 1 to 10, and neighbours differ: adding 1 to 9 modulo 10 cannot lead
            // back to the same value. After a height of 4, before is 3, and a draw of 9 gives 12 %
            // 10 + 1 = 3. Equal heights would put a corner on the outline that doesn't turn it.
            const int height = (before + RandomInt(1, 9)) % 10 + 1;
            corners.insert(corners.end(), {Point(x, height), Point(x + 1, height)});
            before = height - 1;
            x += 1;
            // Widens the column from 1 to between 2 and 4. The right corner and x have to move
            // together, or the side down to the next column would no longer be vertical.
            if (RandomInt(0, 1)) corners.back().x = x += RandomInt(1, 3);
        }
        corners.push_back({x, 0});
        // The corners were collected up the left side and then to the right, which is clockwise.
        // Reversed, the outline encloses a positive area, and its left side is the inner one.
        std::reverse(corners.begin(), corners.end());
        return {Polygon(corners)};
    }
    void Compare(const Contours& outlines, const Contours& offsets, double distance) {
        const ScanLines expected(outlines), actual(offsets);
        qx2dBoundingBox<double> box;
        for (const auto& outline : outlines) box.Add(outline.GetBoundingBox());
        // The box grows with a positive distance but doesn't shrink with a negative one. Some scan
        // lines therefore also run where nothing of the offset may be left.
        box.Inflate(std::max(0., distance));
        for (int i = 0; i < 8; ++i) {
            const double y = Random(box.min.y, box.max.y);
            EXPECT_LT(expected.GetDifference(actual, y, distance), 2e-3) << distance << " at " << y;
        }
        for (const auto& offset : offsets) EXPECT_TRUE(offset.IsClosed());
    }
    // Holes run the other way and count as negative, so the sum is the area that is really
    // covered. No contours give 0.
    static double AreaOf(const Contours& contours) {
        double area = 0;
        for (const auto& contour : contours) area += GetContourSignedArea(contour);
        return area;
    }
};

} // namespace

TEST_F(ContourOffsets, LieAtTheDistanceFromTheOutline) {
    for (int i = 0; i < 400 && !HasFailure(); ++i) {
        // The fine distance suits outlines of any shape. The round one is a multiple of a half up
        // to 6 either way and goes with outlines in whole numbers, where a strip 1 wide is used up
        // exactly at -0.5 and a gap 1 wide closes exactly at 0.5.
        const double fine = RandomDistance(-6, 1.5),
                     round = RandomInt(1, 12) * (RandomInt(0, 1) ? 0.5 : -0.5);
        for (const auto& [outlines, distance] : {std::pair(BulgedOutline(), fine),
                                                 {OutlineWithHoles(), fine},
                                                 {Columns(), round},
                                                 {Contours{RandomHolder(RandomInt(0, 1))}, round}})
            Compare(outlines, Offsetter::OffsetContoursOutside(outlines, distance), distance);
    }
}

TEST_F(ContourOffsets, AreRightWhereOutlinesMeetOrVanish) {
    const double pi = M_PI;
    Contour point, circle;
    point.AddGeometry(Element(new qx2dPoint<double>({3, 4})));
    circle.AddGeometry(Arc({3, 4}, 5, 30, 360));
    // The tab has one rounded corner whose radius equals the distance it is shrunk by. That arc
    // shrinks to a point, so a plain rectangle of 7281.8 by 2492.5 is expected. With these
    // fractions the two radii need not cancel exactly in doubles.
    const double left = 3750.6, right = 12229.6, top = 7440.3, radius = 598.6;
    const Contour largeTab =
        ContourOf({Line({left, left}, {right, left}), Line({right, left}, {right, top - radius}),
                   Element(new qx2dArc<double>({right - radius, top - radius}, {right, top - radius},
                                               {right - radius, top}, false)),
                   Line({right - radius, top}, {left, top}), Line({left, top}, {left, left})});
    const Contour square = Square(0, 0, 10);
    // Expected areas are listed from the largest down, with holes negative, so their number also
    // fixes how many contours must come out.
    struct Case {
        const char* name;
        Contours outlines;
        double distance;
        std::vector<double> areas;
    };
    // Growing a convex outline by d adds its length times d and pi * d * d for the corners: the
    // square of 10 grown by 1 has 100 + 40 + pi. Squares of 10 that overlap by 3e-7 lose that much
    // width over a height of 12, which is the 3.6e-6. The two polygons that start a little apart
    // form an L of area 22000 and length 640. Its inner corner would be counted twice, so 1 goes
    // off: 22000 + 640 - 1 = 22639, and five rounded corners add 5 * pi / 4.
    const Case cases[] = {
        {"convex corners are rounded", {square}, 1, {140 + pi}},
        {"inner ones are not", {square}, -1, {64}},
        {"a hole, whichever way it runs", {square, Square(3, 3, 4)}, 0.5, {120 + pi / 4, -9}},
        {"a hole that grows", {square, Square(3, 3, 4)}, -0.5, {81, -24 - pi / 4}},
        {"all is used up", {square}, -5, {}},
        {"a strip of twice the distance", {Polygon({{0, 0}, {10, 0}, {10, 2}, {0, 2}})}, -1, {}},
        {"a circle", {circle}, 1, {36 * pi}},
        {"a circle of that radius", {circle}, -5, {}},
        {"a corner of that radius, but for rounding",
         {largeTab},
         -radius,
         {(right - left - 2 * radius) * (top - left - 2 * radius)}},
        {"twice the distance apart",
         {square, Square(12, 0, 10)},
         1,
         {2 * 140 + 2 * pi - (4 - pi) / 2 + (4 - pi) / 2}},
        {"a common side", {square, Square(10, 0, 10)}, 1, {260 + pi}},
        {"a common side but for rounding", {square, Square(10 - 3e-7, 3e-7, 10)}, 1, {260 + pi - 3.6e-6}},
        {"sides along each other that start a little apart",
         {Polygon({{50, 0}, {100, 0}, {100, 100}, {0, 100}, {0, 0}}),
          Polygon({{50 - 1e-5, 0}, {120, 0}, {120, -100}, {0, -100}, {0, 0}})},
         1,
         {22639 + 5 * pi / 4}},
        {"a common side is a wall", {square, Square(10, 0, 10)}, -1, {64, 64}},
        {"two on each other are a wall too", {square, square}, 1, {140 + pi, -64}},
        {"which vanishes", {square, square}, -1, {}},
        {"a point", {point}, 1, {pi}},
        {"a point in a square is a hole", {square, point}, -1, {64, -pi}},
        {"nothing", {}, 1, {}},
    };
    for (const Case& c : cases) {
        std::vector<double> areas;
        for (const auto& offset : Offsetter::OffsetContoursOutside(c.outlines, c.distance))
            areas.push_back(GetContourSignedArea(offset));
        // Sorting downwards through reverse iterators makes the check independent of the order in
        // which the contours are returned. The assertion on the sizes has to come before the loop,
        // which indexes both lists.
        std::sort(areas.rbegin(), areas.rend());
        ASSERT_EQ(areas.size(), c.areas.size()) << c.name;
        for (std::size_t i = 0; i < areas.size(); ++i) EXPECT_NEAR(areas[i], c.areas[i], 1e-6) << c.name;
    }
    // Four ends meet where this one is pinched.
    const Contours pinched{Polygon({{4, 9}, {9, 1}, {11, 7}, {5, 10}, {1, 10}, {1, 7}})};
    Compare(pinched, Offsetter::OffsetContoursOutside(pinched, -0.5), -0.5);
}

TEST_F(ContourOffsets, TakeEdgesAndDistancesOfAnySize) {
    for (int i = 0; i < 500 && !HasFailure(); ++i) {
        // The sizes span 1 to 1000, and both distances scale with them: small is between 1e-13 and
        // 1e-4 of the size, large between a hundredth and the whole of it.
        const double size = std::pow(10, Random(0, 3)), small = size * RandomDistance(-13, -4),
                     large = size * RandomDistance(-2, 0);
        std::vector<Point> corners, tornCorners;
        for (int k = 0; k < 7; ++k) {
            // Each corner stays within the first 0.6 of its seventh of the circle. The angles
            // therefore increase, and the polygon runs counter-clockwise around the origin without
            // crossing itself.
            const double angle = 2 * M_PI / 7 * (k + Random(0, 0.6));
            corners.push_back(Point(std::cos(angle), std::sin(angle)) * size * Random(0.6, 1));
            tornCorners.push_back(corners.back());
            // About half of the corners get a second point right beside them. Such an edge can be
            // far shorter than the distance and point in any direction, even backwards.
            if (RandomInt(0, 1)) tornCorners.push_back(Shaken(corners.back(), std::pow(10, Random(-8, -4))));
        }
        const Contours outline{Polygon(corners)}, torn{Polygon(tornCorners)};
        // For a small distance the area changes by the length times the distance. What the corners
        // add or take grows with the square of the distance, for which 9 * small * small leaves
        // room, and 1e-9 * size * size allows for rounding. Left by -small has to equal outside by
        // small, as the polygon runs counter-clockwise.
        for (const auto& offset : {Offsetter::OffsetContoursOutside(outline, small),
                                   Offsetter::OffsetContoursLeft(outline, -small)})
            EXPECT_NEAR(AreaOf(offset) - AreaOf(outline), outline[0].GetLength() * small,
                        1e-9 * size * size + 9 * small * small);
        Compare(torn, Offsetter::OffsetContoursOutside(torn, large), large);
    }
}

// Where a corner hardly turns, each pass leaves tiny elements.
TEST_F(ContourOffsets, DontGrowFromPassToPass) {
    for (const double turn : {-1e-3, 1e-3})
        for (const double distance : {-2, 2}) {
            // The corner at (50, 0) turns by about a thousandth, outwards for a positive turn and
            // inwards for a negative one. Twelve passes of -2 take 24 from each side, which still
            // leaves about 12 of the height of 60, so the last result is not empty.
            const Contours outline{Polygon({{0, 0}, {50, 0}, {100, 50 * turn}, {100, 60}, {0, 60}})};
            Contours offsets = outline;
            for (int i = 0; i < 12; ++i) offsets = Offsetter::OffsetContoursOutside(offsets, distance);
            // Five corners make at most five sides and five arcs when grown in one go, so 20
            // leaves room for some leftovers but not for a few more in every pass.
            EXPECT_LE(offsets.at(0).GetElements().size(), 20u) << turn << " by " << distance;
            EXPECT_NEAR(AreaOf(offsets), AreaOf(Offsetter::OffsetContoursOutside(outline, 12 * distance)),
                        1e-3);
        }
}

TEST_F(ContourOffsets, StayClosedBesideSidesThatHardlyBulge) {
    for (const double height : {1e-3, 0.01, 0.1})
        for (const double distance : {-3e-4, 3e-4}) {
            // The third argument of ArcOverChord is the height of the arc as a part of its chord,
            // so height / 100 over a chord of 100 rises by height. At 1e-3 the radius is 100 * 100
            // / (8 * 1e-3), or 1.25 million.
            const Contours crowned{
                ContourOf({Line({0, 0}, {100, 0}), Line({100, 0}, {100, 20}),
                           ArcOverChord({100, 20}, {0, 20}, height / 100), Line({0, 20}, {0, 0})})};
            // The term in the square of the distance is below 4e-7 here, so the length times the
            // distance is exact enough for a tolerance of 1e-5.
            EXPECT_NEAR(AreaOf(Offsetter::OffsetContoursOutside(crowned, distance)),
                        AreaOf(crowned) + crowned[0].GetLength() * distance, 1e-5);
        }
}

// Their centres lie far away, which must not make the offset coarse.
TEST_F(ContourOffsets, KeepTheirDistanceBesideFlatArcs) {
    for (const double bulge : {1e-3, 1e-4, 1e-5, 1e-6, 1e-7}) {
        // The two arcs are joined by a side of only 4e-7. With a bulge of 1e-7 the arc over the
        // chord of about 14.6 has a radius of some 18 million.
        const Point corner(0, -14), next(0, -14 + 4e-7);
        const Contours outline{ContourOf({Line({3, 13}, {-14, -10}), ArcOverChord({-14, -10}, corner, bulge),
                                          Line(corner, next), ArcOverChord(next, {3, 13}, bulge)})};
        const ScanLines sides(outline);
        const Contours offsets = Offsetter::OffsetContoursOutside(outline, 3.);
        ASSERT_EQ(offsets.size(), 1u);
        // The offset is measured back to the outline in the middle and at the end of each element.
        // The ends matter as much as the middles, since that is where neighbouring elements have
        // to agree.
        for (const auto& element : offsets[0].GetElements())
            for (const double t : {0.5, 1.})
                EXPECT_NEAR(
                    sides.GetDistance(qxGeometryEvaluator::GetPointFromParameter(std::as_const(*element), t)),
                    3, 3e-5)
                    << bulge;
        double length = 0;
        for (const auto& offset : Offsetter::OffsetContoursOutside(ToFloatContours(outline), 3.f))
            length += offset.GetLength();
        // The outline is convex, so growing it by 3 lengthens it by a full turn of that radius, 2
        // * pi * 3.
        EXPECT_NEAR(length, outline[0].GetLength() + 6 * M_PI, 0.01);
    }
}

TEST_F(ContourOffsets, OfFloatsAreAsGoodAsTheirCoordinates) {
    for (int i = 0; i < 500; ++i) {
        const auto outline = ToFloatContours({RandomOutline({Random(-50, 50), 20}, Random(5, 200))});
        const float distance = float(RandomDistance(-5.9, 0.7));
        const auto offsets = Offsetter::OffsetContoursOutside(outline, distance);
        for (const auto& offset : offsets) EXPECT_TRUE(offset.IsClosed());
        // The exact result starts from the coordinates and the distance already rounded to float.
        // What is compared is thus the offsetting alone, not the loss from rounding the input.
        const Contours exact = Offsetter::OffsetContoursOutside(ToDoubleContours(outline), double(distance));
        double length = 0;
        for (const auto& offset : exact) length += offset.GetLength();
        // An error of 2e-5 across the whole length is allowed; floats between 128 and 256 are
        // themselves about 1.5e-5 apart. If the exact offset has vanished, the length and the
        // tolerance are 0, and the float result may have no area either.
        EXPECT_NEAR(AreaOf(ToDoubleContours(offsets)), AreaOf(exact), 2e-5 * length) << distance;
    }
    // Circles come with a start and an end that are equal or nearly so.
    for (const float sweep : {360.f, -360.f, 359.9999f, 200.f}) {
        qx2dContour<float> circle;
        circle.AddGeometry(misc::MakeAuto<qx2dArc<float>>(qxTPoint2d<float>(3, 4), 5.f, 30.f, sweep));
        const auto& first = *circle.GetElements().front();
        // The closing line is added only if the float end points really differ, because a line
        // between equal points would have no length.
        if (first.GetEndPoint() != first.GetStartPoint())
            circle.AddGeometry(misc::MakeAuto<qx2dLine<float>>(first.GetEndPoint(), first.GetStartPoint()));
        const double angle = std::abs(sweep) * M_PI / 180;
        // An arc closed by its chord encloses r * r / 2 * (angle - sin(angle)), and 5 * 5 / 2 is
        // 12.5. For 360 degrees this is the whole circle, 25 * pi.
        EXPECT_NEAR(std::abs(AreaOf(ToDoubleContours({circle}))), 12.5 * (angle - std::sin(angle)), 1e-4);
    }
    for (const double sweep : {360, -360})
        EXPECT_NEAR(AreaOf(ToDoubleContours(ToFloatContours({ContourOf({Arc({3, 4}, 1, 30, sweep)})}))),
                    M_PI * sweep / 360, 1e-5);
    // Corners as small as the rounding don't become circles or nothing.
    for (int i = 0; i < 1000; ++i)
        for (const auto& corner : ToFloatContours({ContourOf(
                 {Arc({Random(1e4, 1e5), Random(1e3, 1e4)}, 1e-3, Random(0, 360), i % 2 ? 60 : -60)})})) {
            // At coordinates of 1e4 and more, floats are about 1e-3 or further apart, as much as
            // the radius of the arc. The true arc of 60 degrees is 1.05 times its chord. More than
            // 4 chords would mean that it had turned into most of a circle, and a chord of 0
            // cannot pass either check.
            const double chord = (corner.GetEndPoint() - corner.GetStartPoint()).Length();
            EXPECT_GT(corner.GetLength(), chord / 2);
            EXPECT_LT(corner.GetLength(), chord * 4);
        }
}

TEST_F(ContourOffsets, ToTheLeftKeepDirections) {
    for (int i = 0; i < 500 && !HasFailure(); ++i) {
        Contours outline = BulgedOutline();
        const double distance = RandomDistance(-3, 1.2);
        // The outline runs counter-clockwise, so its left is the inside and the sign changes for
        // Compare.
        Compare(outline, Offsetter::OffsetContoursLeft(outline, distance), -distance);

        auto& elements = outline[0].EditElements();
        // Dropping at least one element and keeping at least one opens the contour into a chain.
        // The scan lines are built after this, so that distances are measured to the chain and not
        // to the closed outline.
        elements.resize(RandomInt(1, int(elements.size()) - 1));
        const Contours offsets = Offsetter::OffsetContoursLeft(outline, distance);
        const ScanLines chain(outline), offsetChains(offsets);
        for (const auto& offset : offsets)
            for (const auto& element : offset.GetElements())
                for (const double t : {0.01, 0.6, 0.99}) {
                    const Point p = qxGeometryEvaluator::GetPointFromParameter(std::as_const(*element), t);
                    EXPECT_NEAR(chain.GetDistance(p), std::abs(distance), 2e-5);
                }
        // Everything that lies on the left and far enough from the rest is there.
        for (const auto& element : elements)
            for (int k = 0; k < 10; ++k) {
                const double t = Random(0, 1);
                // Turning the direction (x, y) into (-y, x) gives the left-hand normal. A negative
                // distance then leads to the right.
                const Point along =
                                qx2dGeometryTangentCalc<double>::CalcDirection(*element, t).GetNormalized(),
                            p = qxGeometryEvaluator::GetPointFromParameter(std::as_const(*element), t) +
                                Point(-along.y, along.x) * distance;
                // A point counts only if no other part of the chain is nearer than the distance.
                // The 1e-9 keeps rounding from excluding points whose nearest place is the one
                // they came from.
                if (chain.GetDistance(p) >= std::abs(distance) - 1e-9) {
                    EXPECT_LT(offsetChains.GetDistance(p), 1e-4);
                }
            }
    }
}

TEST_F(ContourOffsets, ToTheLeftLoseOnlyWhatRunsThereAndBack) {
    // Two sides between the same points enclose something.
    const Contours segment{ContourOf({Line({1, 1}, {11, 11}), ArcOverChord({11, 11}, {1, 1}, 0.05)})};
    for (const double distance : {0.1, -0.1})
        EXPECT_NEAR(AreaOf(Offsetter::OffsetContoursLeft(segment, distance)),
                    AreaOf(Offsetter::OffsetContoursOutside(segment, -distance)), 1e-6);
    // The last side crosses the one that runs there and back, of which only the end beyond it goes: a square
    // of 4 and a corner of 4.5 by 4.5 remain.
    const Contours crossed{
        Contour(qx2dPolyLine<double>({{0, 0}, {10, 0}, {0, 0}, {0, -5}, {5, -5}, {5, 5}}))};
    // The square gives 4 * 4 = 16 and the corner 2 * 4.5 = 9, together 25.
    double length = 0;
    for (const auto& offset : Offsetter::OffsetContoursLeft(crossed, 0.5)) length += offset.GetLength();
    EXPECT_NEAR(length, 25, 1e-6);
}

TEST_F(ContourOffsets, OfFarSquaresVanishAtHalfTheirSize) {
    for (int i = 0; i < 1000; ++i) {
        // y is x turned by a quarter, so the corners form a square at a random angle with
        // x.Length() as half its side. Offsetting by that length brings opposite sides together.
        const Point center(Random(1e4, 1e5), Random(1e4, 1e5)), x = Shaken({0, 0}, 10), y(-x.y, x.x);
        const Contours square{Polygon({center - x - y, center + x - y, center + x + y, center - x + y})};
        // The area is checked and not the number of contours, since the far corners are rounded
        // and the sides may miss each other by a trace.
        EXPECT_NEAR(AreaOf(Offsetter::OffsetContoursLeft(square, x.Length())), 0, 1e-6);
        EXPECT_NEAR(AreaOf(Offsetter::OffsetContoursOutside(square, -x.Length())), 0, 1e-6);
    }
}

// Rounding leaves slivers of it along its middle. None of them may come back as a whole circle.
TEST_F(ContourOffsets, OfSlotsAsWideAsTheToolStayWithinThem) {
    // The ends are rounded to three decimals, as in 30 * cos(15 degrees) = 28.978. The arcs then
    // miss each other by less than 0.001, which the tolerance of 0.01 for joining bridges.
    const auto endOfSlot = [](int angle) {
        const auto round = [](double value) { return std::round(value * 1e3) / 1e3; };
        return Point(round(30 * std::cos(angle * M_PI / 180)), round(30 * std::sin(angle * M_PI / 180)));
    };
    for (const double radius : {3, 4, 5, 6, 8})
        for (int start = 0; start < 360; start += 15) {
            const int end = (start + 90) % 360;
            const Contours slot = qx2dContourUtils::JoinIntoClosedContours(
                ContourOf({Arc({0, 0}, 30 + radius, start, 90), Arc(endOfSlot(end), radius, end, 180),
                           Arc({0, 0}, 30 - radius, end, -90),
                           Arc(endOfSlot(start), radius, (start + 180) % 360, 180)}),
                0.01);
            // A full circle about the origin, or one around an end of the slot, would show up as a
            // box that sticks out. Having nothing left is fine too.
            for (const Contour& sliver : Offsetter::OffsetContoursOutside(slot, -radius))
                EXPECT_TRUE(IsBoxInsideBox(sliver.GetBoundingBox(), slot[0].GetBoundingBox()))
                    << radius << " from " << start;
        }
}

TEST_F(ContourOffsets, OfPolygonsAreThoseOfTheirOutlines) {
    const auto compare = [&]<class T>(T distance) {
        for (int i = 0; i < 50 && !HasFailure(); ++i) {
            // Points on the way that don't turn it.
            std::vector<qxTPoint2d<T>> points;
            const Contours outline = Columns();
            for (const auto& side : outline[0].GetElements())
                for (const double t : {0., 0.3, 0.9})
                    points.emplace_back(qxGeometryEvaluator::GetPointFromParameter(std::as_const(*side), t));
            points.push_back(points.front());
            const std::vector<qx2dPolyLine<T>> polygons{qx2dPolyLine<T>(points)};
            // Columns run counter-clockwise, so left by -distance and outside by distance must
            // agree for either number type.
            for (const bool isLeft : {false, true}) {
                const auto offsets = isLeft ? Offsetter::OffsetPolygonsLeft(polygons, -distance)
                                            : Offsetter::OffsetPolygonsOutside(polygons, distance);
                Contours precise;
                if constexpr (std::is_same_v<T, float>)
                    precise = ToDoubleContours(offsets);
                else
                    precise = offsets;
                Compare(outline, precise, distance);
            }
            // A distance of 0 keeps the points between the corners: three points per side plus the
            // closing one give as many elements as there are points less one.
            EXPECT_EQ(Offsetter::OffsetPolygonsOutside(polygons, T(0))[0].GetElements().size(),
                      points.size() - 1);
            const auto converted = Offsetter::ConvertPolygonsToContours(polygons, distance);
            EXPECT_TRUE(converted[0].IsClosed());
            if constexpr (std::is_same_v<T, double>) { // rounded points turn the outline
                EXPECT_EQ(converted[0].GetElements().size(), outline[0].GetElements().size());
            }
        }
    };
    for (const double distance : {0.5, -0.5, 1.7}) {
        compare(distance);
        compare(float(distance));
    }
}

TEST_F(ContourOffsets, BecomePolygonsWithHoles) {
    const auto check = [&]<class T>(T tolerance) {
        using Polygon = qx2dMultipleClosedPolyLine<T>;
        const auto makeSquare = [](T low, T high) {
            return qx2dPolyLine<T>({{low, low}, {high, low}, {high, high}, {low, high}, {low, low}});
        };
        const std::vector<qx2dPolyLine<T>> outlines{makeSquare(0, 10), makeSquare(3, 7), makeSquare(20, 21)};
        const auto polygons = Polygon::CreateFromPolyLines(outlines, 2, false);
        const auto getArea = [](const std::vector<Polygon>& set) {
            return std::abs(GetMultiplePolyLinesSignedArea(set));
        };
        // The outer square grows to 140 + pi, the hole shrinks from 4 by 4 to 2 by 2, and the unit
        // square grows to 5 + pi. The order of the two polygons is left open, so their contours
        // are counted together.
        const auto grown = Offsetter::OffsetPolygonsToPolygons(polygons, T(1), tolerance);
        ASSERT_EQ(grown.size(), 2u);
        EXPECT_EQ(grown[0].GetContoursCount() + grown[1].GetContoursCount(), 3u);
        EXPECT_NEAR(getArea(grown), 140 + M_PI - 4 + 5 + M_PI, 0.02);
        // What is thinner than twice the distance is gone, what is narrower is filled.
        EXPECT_NEAR(getArea(Offsetter::OffsetPolygonsBackAndForth(polygons, T(1), tolerance)),
                    84 - 4 * (1 - M_PI / 4), 0.02);
        // A negative distance grows first and shrinks afterwards. Growing by 2.5 fills the hole of
        // 4, while the gap of 10 to the unit square stays open, so 100 + 1 remain.
        EXPECT_NEAR(getArea(Offsetter::OffsetPolygonsBackAndForth(polygons, T(-2.5), tolerance)), 101, 0.02);
        EXPECT_EQ(Offsetter::OffsetPolylinesBackAndForth(outlines, T(1), tolerance).size(), 2u);
        EXPECT_EQ(Offsetter::OffsetContoursBackAndForth(qxPolyLineUtils::ToContours(outlines), T(1)).size(),
                  2u);
        EXPECT_EQ(Offsetter::OffsetContoursToPolygons(qxPolyLineUtils::ToContours(outlines), T(1), tolerance)
                      .size(),
                  3u);
        const auto left = Offsetter::OffsetPolygonsLeftToPolygons({outlines[0]}, T(1), tolerance);
        ASSERT_EQ(left.size(), 1u);
        EXPECT_NEAR(GetPolygonSignedArea(left[0]), 64, 1e-3);
        // Not worth it.
        EXPECT_TRUE(Offsetter::OffsetPolygonsToPolygons(polygons, tolerance, tolerance) == polygons);
        EXPECT_EQ(Offsetter::OffsetPolylinesToPolygons(outlines, tolerance, tolerance)[1].GetPoints(),
                  outlines[1].GetPoints());
    };
    check(0.001);
    check(0.001f);
}

TEST_F(ContourOffsets, AsPolygonsKeepTheDirectionOfHolesThatTouchTheirBorder) {
    std::vector<qx2dPolyLine<float>> rectangles;
    for (const auto& [x, y, right, top] :
         {std::array{1.f, 3.f, 5.f, 6.f}, {5.f, 8.f, 7.f, 10.f}, {3.f, 2.f, 6.f, 4.f}, {0.f, 8.f, 4.f, 9.f}})
        rectangles.push_back(qx2dPolyLine<float>({{x, y}, {right, y}, {right, top}, {x, top}, {x, y}}));
    // Once grown, the rectangles leave a small hole between (4, 7) and (5, 7), with an arc on
    // either side above it and an area of about 0.043. It meets the outer border at (5, 7).
    // Counted with the wrong sign it would shift the sum by about 0.087, well over the tolerance.
    double area = 0;
    for (const auto& polygon : Offsetter::OffsetPolylinesToPolygons(rectangles, 1.f, 0.00105341291f))
        area += GetPolygonSignedArea(polygon);
    EXPECT_NEAR(area, AreaOf(ToDoubleContours(Offsetter::OffsetPolygonsOutside(rectangles, 1.f))), 0.02);
}

TEST_F(ContourOffsets, OfNothingAreCopies) {
    const Contours open{ContourOf({Line({0, 0}, {10, 0}), Line({10, 0}, {10, 10})})},
        square{Square(0, 0, 100)};
    const char* const refusal =
        "cadcam::qx2dContourOffsetterImpl::ValidateInput: Doesn't support open contours.";
    EXPECT_EQ(MessageOf([&] { Offsetter::OffsetContoursOutside(open, 1.); }), refusal);
    EXPECT_EQ(MessageOf([&] { Offsetter::OffsetContoursOutside(open, 2e-12); }), refusal);
    for (const auto& copies :
         {Offsetter::OffsetContoursOutside(open, 1e-12), Offsetter::OffsetContoursLeft(open, -1e-12)}) {
        ASSERT_EQ(copies.size(), 1u);
        // The elements are compared as pointers: the copy must own its own.
        EXPECT_NE(copies[0].GetElements().front(), open[0].GetElements().front());
        EXPECT_EQ(copies[0].GetEndPoint(), open[0].GetEndPoint());
    }
    // True growth would be 400 * 1e-9 = 4e-7, which a double near 1e4 can show. Exact equality
    // therefore means that the square was not moved.
    EXPECT_EQ(AreaOf(Offsetter::OffsetContoursOutside(square, 1e-9)), 1e4);
    const Contours polyLine{ContourOf({Element(new qx2dPolyLine<double>({{0, 0}, {1, 0}, {1, 1}, {0, 0}}))})};
    EXPECT_EQ(MessageOf([&] { Offsetter::OffsetContoursOutside(polyLine, 1.); }), "Not implemented");
}
