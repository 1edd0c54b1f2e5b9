/*
 * Checks the tangents that circles and arcs share, first against touch points worked out by hand,
 * then on random input where just the geometry of the result can be judged. ExpectSegments
 * compares lines in order and direction, so the fixed cases also pin down how the results are
 * sorted. GetSide gives the random tests a signed distance, which tells whether a line touches and
 * on which side it passes. Fixed seeds make the random cases repeat from run to run.
 */
#include "geometry/contour/CommonTangents.h"

#include "geometry/contour/qx2dGeometryTangentCalc.h"
#include "tests/Thrown.h"

#include <gtest/gtest.h>
#include <random>

using namespace cadcam;

namespace {

using Point = qxTPoint2d<double>;
using Lines = std::vector<qx2dLine<double>>;
using Segment = std::array<double, 4>;

void ExpectSegments(const Lines& lines, const std::vector<Segment>& expected) {
    ASSERT_EQ(lines.size(), expected.size());
    for (std::size_t i = 0; i < lines.size(); ++i) {
        const Point start = lines[i].GetStartPoint(), end = lines[i].GetEndPoint();
        EXPECT_NEAR((start - Point(expected[i][0], expected[i][1])).Length(), 0, 1e-5) << i;
        EXPECT_NEAR((end - Point(expected[i][2], expected[i][3])).Length(), 0, 1e-5) << i;
    }
}

// How far the circle lies left of the line, in radii: 1 or -1 for a tangent.
double GetSide(const qx2dLine<double>& line, const Point& center, double radius) {
    // With a unit direction the cross product is the distance from the line in plain units. For a
    // line along +x through the origin, a centre at (0, 1) and radius 1 it gives 1.
    return Cross((line.GetEndPoint() - line.GetStartPoint()).GetNormalized(), center - line.GetStartPoint()) /
           radius;
}

} // namespace

TEST(CommonTangents, RunFromTheSmallerCircleToTheLargerOne) {
    // The outer touch points follow from (2 - 1) / 10 = 0.1 and sqrt(1 - 0.01) = 0.994987, scaled
    // by each radius; the inner ones from (2 + 1) / 10 = 0.3 and 0.953939, on opposite sides of
    // the axis.
    const std::vector<Segment> four{{10.1, -0.994987, 0.2, -1.989975},
                                    {10.1, 0.994987, 0.2, 1.989975},
                                    {9.7, 0.953939, 0.6, -1.907878},
                                    {9.7, -0.953939, 0.6, 1.907878}};
    ExpectSegments(GetCommonTangents({0, 0}, 2, {10, 0}, 1), four);
    ExpectSegments(GetCommonTangents({10, 0}, 1, {0, 0}, 2), four);
    const double s = std::sqrt(0.96);
    ExpectSegments(GetCommonTangents({0, 0}, 1, {10, 0}, 1),
                   {{0, 1, 10, 1}, {0, -1, 10, -1}, {9.8, s, 0.2, -s}, {9.8, -s, 0.2, s}});
    ExpectSegments(GetCommonTangents({0, 0}, 2, {2, 0}, 1),
                   {{2.5, -0.866025, 1, -1.732051}, {2.5, 0.866025, 1, 1.732051}});
    ExpectSegments(GetCommonTangents({0, 0}, 2, {1, 0}, 1), {{2, 0, 2, 0}});
    // At distance 3 = 2 + 1 the circles still count as apart, so both inner tangents are returned,
    // through the touch point (2, 0).
    const Lines touching = GetCommonTangents({0, 0}, 2, {3, 0}, 1);
    ASSERT_EQ(touching.size(), 4u);
    EXPECT_EQ(touching[2].GetStartPoint(), Point(2, 0));
    EXPECT_EQ(touching[3].GetEndPoint(), Point(2, 0));

    EXPECT_EQ(MessageOf([] {
                  GetCommonTangents({0, 0}, 2, {0.5, 0}, 1);
              }),
              "cadcam::qx2dGeometryTangentCalc<double>::GetCommonTangents: Circles have no common tangent.");
    EXPECT_EQ(Thrown([] { GetCommonTangents({1, 2}, 2, {1, 2}, 2); }).code, 2189u);
    EXPECT_EQ(Thrown([] { GetTangentsFromPoint({1, 2}, 2, {1, 2}); }).code, 2189u);
}

// Also for radii that are nearly equal, which is where a construction with their difference fails.
TEST(CommonTangents, TouchBothCircles) {
    std::mt19937 random(1);
    const auto draw = [&](double low, double high) {
        return std::uniform_real_distribution<double>(low, high)(random);
    };
    for (int i = 0; i < 2000; ++i) {
        const Point center1(draw(-10, 10), draw(-10, 10)), center2(draw(-10, 10), draw(-10, 10));
        const double radius1 = draw(0.1, 5),
                     radius2 = i % 2 ? radius1 + std::pow(10, draw(-16, 0)) : draw(0.1, 5),
                     distance = (center2 - center1).Length();
        // Nested circles would throw, and the margin keeps clear of inner touching, where the
        // count drops from two to one.
        if (distance < std::abs(radius1 - radius2) + 0.01) continue;
        const Lines tangents = GetCommonTangents(center1, radius1, center2, radius2);
        ASSERT_EQ(tangents.size(), distance < radius1 + radius2 ? 2u : 4u);
        for (std::size_t k = 0; k < tangents.size(); ++k) {
            const double side1 = GetSide(tangents[k], center1, radius1),
                         side2 = GetSide(tangents[k], center2, radius2);
            EXPECT_NEAR(std::abs(side1), 1, 1e-9);
            // The first two are outer tangents with both circles on one side; an inner one passes
            // between them, so the signs differ.
            EXPECT_NEAR(side1, k < 2 ? side2 : -side2, 1e-9);
        }

        // Full circles, and arcs with a gap where nothing touches, have the tangents of their circles.
        const qx2dArc<double> first(center1, radius1, 0, 360), second(center2, radius2, 90, -360);
        if (tangents.size() == 4) {
            const Lines ofArcs = GetArcsCommonTangents(first, second);
            ASSERT_EQ(ofArcs.size(), 4u);
            const auto isAmong = [&](const qx2dLine<double>& line) {
                return std::any_of(tangents.begin(), tangents.end(), [&](const qx2dLine<double>& other) {
                    return std::min((line.GetStartPoint() - other.GetStartPoint()).Length() +
                                        (line.GetEndPoint() - other.GetEndPoint()).Length(),
                                    (line.GetStartPoint() - other.GetEndPoint()).Length() +
                                        (line.GetEndPoint() - other.GetStartPoint()).Length()) < 1e-7;
                });
            };
            EXPECT_TRUE(std::all_of(ofArcs.begin(), ofArcs.end(), isAmong));
        }
    }
}

// Two arcs side by side: their outer tangents are the sides of their common hull.
TEST(CommonTangents, OfArcsTouchNothingThatIsNotThere) {
    std::mt19937 random(2);
    const auto draw = [&](double low, double high) {
        return std::uniform_real_distribution<double>(low, high)(random);
    };
    for (int i = 0; i < 2000; ++i) {
        // The first arc reaches at most x = 4 and the second begins at 5 or more, so the two
        // cannot overlap.
        const qx2dArc<double> first({0, 0}, draw(0.1, 4), draw(0, 360), draw(-360, 360)),
            second({draw(9, 20), draw(-3, 3)}, draw(0.1, 4), draw(0, 360), draw(-360, 360));
        const Lines sides = GetArcsOuterCommonTangents(first, second);
        ASSERT_EQ(sides.size(), 2u);
        for (const qx2dArc<double>& arc : {first, second})
            for (int k = 0; k <= 100; ++k) {
                // Multiplying by k before dividing keeps this in doubles; k / 100 alone would be
                // an integer and 0 up to the last point.
                const double angle = (arc.GetStartAngle() + arc.GetSweepAngle() * k / 100) * M_PI / 180;
                const Point point =
                    arc.GetCenter() + Point(std::cos(angle), std::sin(angle)) * arc.GetRadius();
                EXPECT_GE(GetSide(sides[0], point, 1), -1e-7) << i;
                EXPECT_LE(GetSide(sides[1], point, 1), 1e-7) << i;
            }
    }
    ExpectSegments(GetArcsCommonTangents({{0, 0}, 1, 270, 180}, {{2, 0}, 1, 90, 180}),
                   {{0, -1, 2, -1}, {0, 1, 2, 1}}); // the inner ones are points
}

TEST(Tangents, AtAPointOfAnElement) {
    using Calc = qx2dGeometryTangentCalc<double>;
    const qx2dArc<double> arc({0, 0}, 2, 0, 180);
    // Directions are not unit vectors: at the top of a counterclockwise arc of radius 2 the result
    // is (-2, 0), as long as the radius.
    EXPECT_NEAR((Calc::CalcDirectionAtPoint(arc, {0, 2}) - Point(-2, 0)).Length(), 0, 1e-12);
    EXPECT_NEAR((Calc::CalcStartDirection(arc) - Point(0, 2)).Length(), 0, 1e-12);
    EXPECT_NEAR((Calc::CalcEndDirection(arc) - Point(0, -2)).Length(), 0, 1e-12);
    // The start line leaves the arc's first point, while the end line arrives at its last one.
    ExpectSegments({Calc::GetStartTangentLine(arc), Calc::GetEndTangentLine(arc)},
                   {{2, 0, 2, 2}, {-2, 2, -2, 0}});
}
