/*
 * Moves and mirrors arcs, contours, points and polylines and compares the copies with coordinates
 * worked out by hand. ExpectArc compares a copied arc's angles and ends exactly, and
 * CreateNestedContour supplies a contour within a contour to show that copying reaches the inner
 * elements. Calls through a base reference check which shapes can be handled when only the base
 * type is known. The last test covers degrees and radians by themselves.
 */
#include "geometry/utilities/qx2dFlipper.h"
#include "geometry/utilities/qx2dTranslator.h"
#include "geometry/utilities/qxAngle.h"
#include "tests/Thrown.h"

#include <gtest/gtest.h>
#include <random>

using namespace cadcam;

namespace {

using Point = qxTPoint2d<double>;
using Arc = qx2dArc<double>;
using Geometry = qx2dGeometry<double>;

void ExpectArc(const Arc& arc, const Point& center, double startAngle, double sweep, const Point& start,
               const Point& end) {
    EXPECT_EQ(arc.GetCenter(), center);
    EXPECT_EQ(arc.GetStartAngle(), startAngle);
    EXPECT_EQ(arc.GetSweepAngle(), sweep);
    EXPECT_EQ(arc.GetStartPoint(), start);
    EXPECT_EQ(arc.GetEndPoint(), end);
}

// A line, a reversed arc, and both again in an inner contour.
qx2dContour<double> CreateNestedContour() {
    qx2dContour<double> inner;
    inner.AddGeometry(misc::MakeAuto<qx2dLine<double>>(Point(5, 1), Point(0, 2)));
    // The arc is built from (2, 0) to (0, 2) and then reversed, so it starts where the line ends
    // and the contour ends at (2, 0).
    const auto arc = misc::MakeAuto<Arc>(Point(0, 0), 2, 0, 90);
    arc->Reverse();
    inner.AddGeometry(arc);
    qx2dContour<double> outer(inner);
    outer.AddGeometry(misc::MakeAuto<qx2dContour<double>>(inner));
    return outer;
}

} // namespace

TEST(MovedCopies, ArcsKeepTheirAngles) {
    const Arc arc({0, 0}, 1, 0, 90);
    ExpectArc(qx2dTranslator::Translate(arc, {5, 0}), {5, 0}, 0, 90, {6, 0}, {5, 1});
    ExpectArc(qx2dFlipper::FlipAboutXAxis(arc), {0, 0}, 0, -90, {1, 0}, {0, -1});
    // Mirroring about the y axis turns an angle a into 180 - a, so the start goes from 0 to 180
    // and the sweep changes sign. The half turn below adds 180 and keeps the sweep.
    ExpectArc(qx2dFlipper::FlipAboutYAxis(arc), {0, 0}, 180, -90, {-1, 0}, {0, 1});
    ExpectArc(qx2dFlipper::FlipAboutOrigin(arc), {0, 0}, 180, 90, {-1, 0}, {0, -1});

    std::mt19937 random(1);
    std::uniform_real_distribution<double> angle(0, 360), sweep(-360, 360);
    for (int i = 0; i < 500; ++i) {
        Arc other({3, -4}, 5, angle(random), sweep(random));
        if (i % 2) other.Reverse(); // the copies check their ends against their angles
        // Two mirrorings, one about each axis, make a half turn about the origin. The end points
        // must match exactly, while the sweeps may differ by rounding.
        const Arc twice = qx2dFlipper::FlipAboutXAxis(qx2dFlipper::FlipAboutYAxis(other)),
                  turned = qx2dFlipper::FlipAboutOrigin(other);
        EXPECT_EQ(twice.GetEndPoint(), turned.GetEndPoint());
        EXPECT_NEAR(twice.GetSweepAngle(), turned.GetSweepAngle(), 1e-12);
    }
}

TEST(MovedCopies, OfContoursAreDeep) {
    const qx2dContour<double> contour = CreateNestedContour();
    const auto check = [&](const qx2dContour<double>& copy, const Point& lineStart, const Point& arcEnd) {
        ASSERT_EQ(copy.GetElements().size(), 3u);
        EXPECT_EQ(copy.GetStartPoint(), lineStart);
        EXPECT_EQ(copy.GetEndPoint(), arcEnd);
        // The last element is the nested contour. It stays valid only if its line and arc were
        // moved together and still join.
        EXPECT_TRUE(copy.GetElements().back()->IsValid(1e-12));
    };
    check(qx2dTranslator::Translate(contour, {1, 10}), {6, 11}, {3, 10});
    check(qx2dFlipper::FlipAboutXAxis(contour), {5, -1}, {2, 0});
    check(qx2dFlipper::FlipAboutYAxis(contour), {-5, 1}, {-2, 0});
    check(qx2dFlipper::FlipAboutOrigin(contour), {-5, -1}, {-2, 0});
    // Four copies have been made by now, and the source must still start where it did.
    EXPECT_EQ(contour.GetStartPoint(), Point(5, 1));
    EXPECT_TRUE(qx2dTranslator::Translate(qx2dContour<double>(), {1, 1}).GetElements().empty());
}

TEST(MovedCopies, PointsAreFlippedAndPolyLinesMoved) {
    // The point (1, 0) is given twice but expected once, so four points become three after the
    // move by (2, 3).
    const qx2dPolyLine<double> polyLine({{0, 0}, {1, 0}, {1, 0}, {1, 1}});
    const qx2dPoint<double> point({1, 2});
    const std::vector<Point> moved{{2, 3}, {3, 3}, {3, 4}};
    EXPECT_EQ(qx2dTranslator::Translate(polyLine, {2, 3}).GetPoints(), moved);
    EXPECT_EQ(qx2dTranslator::Translate(static_cast<const Geometry&>(polyLine), {2, 3})->GetEndPoint(),
              moved.back());
    EXPECT_EQ(qx2dFlipper::FlipAboutOrigin(point).GetPoint(), Point(-1, -2));
    EXPECT_EQ(qx2dFlipper::FlipAboutYAxis(static_cast<const Geometry&>(point))->GetEndPoint(), Point(-1, 2));
    // Through the base type a point can be flipped but not translated, and a polyline the other
    // way round. Either refusal has to raise an error.
    EXPECT_EQ(MessageOf([&] {
                  qx2dTranslator::Translate(static_cast<const Geometry&>(point), {2, 3});
              }),
              "Not implemented");
    EXPECT_EQ(MessageOf([&] { qx2dFlipper::FlipAboutXAxis(static_cast<const Geometry&>(polyLine)); }),
              "Not implemented");
}

TEST(Angles, KnowTheirUnit) {
    using Degrees = measures::qxAngleDegree<double>;
    using Radians = measures::qxAngleRadian<double>;
    EXPECT_EQ(Radians(Degrees(180)).GetValue(), M_PI);
    EXPECT_TRUE(Degrees(Radians(M_PI / 2)).IsEqual(Degrees(90)));
    Degrees degrees(0);
    Radians radians(M_PI);
    radians.ToDegree(degrees);
    EXPECT_EQ(degrees.GetValue(), 180);
    Degrees(90).ToRadian(radians);
    EXPECT_EQ(radians.GetValue(), M_PI / 2);
    // The same difference of 5e-7 separates two angles in double but not in float, so the
    // tolerance depends on the number type.
    EXPECT_FALSE(Degrees(1).IsEqual(Degrees(1 + 5e-7)));
    EXPECT_TRUE(measures::qxAngleDegree<float>(1).IsEqual(measures::qxAngleDegree<float>(1 + 5e-7f)));
    // The columns are the input, the value within (-180, 180] and the value within [0, 360). For
    // example, -190 + 360 = 170 fits both ranges, while -90 becomes 270 only in the second.
    const double cases[][3]{{180, 180, 180},  {-180, 180, 180}, {540, 180, 180},
                            {-190, 170, 170}, {-90, -90, 270},  {720, 0, 0}};
    for (const auto& [angle, half, full] : cases) {
        Degrees wrapped(angle);
        wrapped.NormalizeTo180();
        EXPECT_EQ(wrapped.GetValue(), half);
        wrapped.SetValue(angle);
        wrapped.NormalizeTo360();
        EXPECT_EQ(wrapped.GetValue(), full);
    }
}
