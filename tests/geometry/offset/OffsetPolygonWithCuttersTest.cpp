/*
 * Tests offsets whose distance changes linearly with the height, given as the distance at height 0
 * and the one at the top. Random holder sections are compared through scan lines when both
 * distances are equal, and through GetDeviation when they differ. The last two tests work with
 * plain shapes whose moved corners or lengths can be calculated by hand. The flag grow has to
 * match the sign of the distances for the outline to move.
 */
#include "geometry/offset/OffsetPolygonWithCutters.h"

#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/offset/PrecisionOfContours.h"
#include "tests/Thrown.h"
#include "tests/geometry/offset/ScanLines.h"

#include <gtest/gtest.h>
#include <random>

using namespace cadcam;
using PolyLine = qx2dPolyLine<double>;
using Contour = qx2dContour<double>;
using Point = qxTPoint2d<double>;

namespace {

// The full section of a holder with steps and cones, which runs counter-clockwise from (0, 0).
PolyLine RandomSection(std::mt19937& random) {
    const auto get = [&random](double low, double high) {
        return std::uniform_real_distribution<double>(low, high)(random);
    };
    std::vector<Point> half{{0, 0}};
    double y = 0;
    for (int i = 0; i < 4; ++i) {
        half.push_back({get(5, 20), y});
        // Every second step is a cone whose radius changes by up to 2 either way. The four steps
        // add up to a height between 32 and 80.
        half.push_back({half.back().x + (i % 2 ? get(-2, 2) : 0), y += get(8, 20)});
    }
    half.push_back({0, y});
    // Mirrors the half section downwards from the point before the top, so the top on the axis is
    // not doubled. The last mirrored point has an x of -0, which is then replaced by the first
    // point itself.
    for (std::size_t i = half.size() - 1; i-- > 0;) half.push_back({-half[i].x, half[i].y});
    half.back() = half.front();
    return PolyLine(half);
}

// How far a point lies beyond the places that the outline's points have moved to.
double GetDeviation(const PolyLine& polygon, const Point& point, double atZero, double slope) {
    // Each point of the polygon is taken as the centre of a circle whose radius is the distance at
    // its height. The result is 0 if the point lies on the border of all these circles together,
    // positive outside them and negative if it is inside one. The sides are sampled in steps of a
    // 200th, so the result is an approximation.
    double nearest = 1e9;
    for (std::size_t i = 1; i < polygon.GetPoints().size(); ++i)
        for (double part = 0; part <= 1; part += 0.005) {
            const Point p = polygon.GetPoints()[i - 1] * (1 - part) + polygon.GetPoints()[i] * part;
            nearest = std::min(nearest, (p - point).Length() - std::abs(atZero + slope * p.y));
        }
    return nearest;
}

} // namespace

TEST(OffsetPolygonWithCutters, GrowsAndShrinksByOneDistance) {
    std::mt19937 random(3);
    for (int i = 0; i < 300; ++i) {
        const PolyLine section = RandomSection(random);
        const double distance = std::uniform_real_distribution<double>(0.01, 3)(random) * (i % 2 ? 1 : -1);
        const ScanLines before({Contour(section)}),
            after({OffsetPolygonWithCutters(section, distance, distance, distance > 0)});
        const double top = section.GetBoundingBox().max.y;
        // The first scan line runs just below the section, where only a grown one can reach.
        for (const double part : {-0.013, 0.021, 0.237, 0.519, 0.783, 0.971})
            ASSERT_LT(before.GetDifference(after, part * top, distance), 1e-6) << i;
    }
    // Nor does any piece get lost in float.
    const qx2dPolyLine<float> steps({{24, 0},
                                     {24, 20},
                                     {20, 20},
                                     {20, 18},
                                     {14, 18},
                                     {14, 16},
                                     {8, 16},
                                     {8, 20},
                                     {0, 20},
                                     {0, 0},
                                     {24, 0}});
    const ScanLines before({Contour(PolyLine({steps.GetPoints().begin(), steps.GetPoints().end()}))});
    for (float distance = -3; distance < 3; distance += 0.0123f) {
        const ScanLines after(
            ToDoubleContours({OffsetPolygonWithCutters(steps, distance, distance, distance > 0)}));
        for (const double y : {3.13, 14.27, 15.31, 16.57, 17.9})
            ASSERT_LT(before.GetDifference(after, y, distance), 1e-3) << distance << " at " << y;
    }
}

TEST(OffsetPolygonWithCutters, FollowsTheHeight) {
    std::mt19937 random(4);
    for (int i = 0; i < 60; ++i) {
        const PolyLine section = RandomSection(random);
        // Four turns go through both slopes and both signs. The distance is 1 at the narrow end
        // and grows by 0.05 per unit of height: for a height of 40 it runs from 1 to 3 or from 3
        // to 1.
        const double height = section.GetBoundingBox().max.y, slope = i % 4 < 2 ? 0.05 : -0.05,
                     atZero = slope > 0 ? 1 : 1 + 0.05 * height, sign = i % 2 ? 1 : -1;
        const Contour offset =
            OffsetPolygonWithCutters(section, sign * atZero, sign * (atZero + slope * height), i % 2 != 0);
        // Without this check an empty result would pass, as the loop below would have nothing to
        // measure.
        ASSERT_GT(offset.GetElements().size(), 4);
        for (const auto& element : offset.GetElements())
            for (const double part : {0.1, 0.5, 0.9})
                ASSERT_NEAR(
                    GetDeviation(section,
                                 qxGeometryEvaluator::GetPointFromParameter(std::as_const(*element), part),
                                 atZero, slope),
                    0, 0.06)
                    << i;
    }
}

TEST(OffsetPolygonWithCutters, MovesCornersByTheirOwnHeights) {
    const PolyLine cylinder({{0, 0}, {5, 0}, {5, 10}, {-5, 10}, {-5, 0}, {0, 0}});
    const struct {
        double atZero, atHeight, height;
        bool grow;
        Point lowerLeft, upperRight; // of the moved sides
    } cases[] = {
        {-1, -2, 0, false, {-4, 1}, {3, 8}},      {1, 2, 0, true, {-7, -1}, {7, 12}},
        {-2, 3, 0, false, {-5, 2}, {5, 10}}, // the top stays
        {-1, -2, 20, false, {-4, 1}, {3.5, 8.5}}, {-1, -2, 0, true, {-5, 0}, {5, 10}},
    };
    for (const auto& c : cases) {
        const Contour offset = OffsetPolygonWithCutters(cylinder, c.atZero, c.atHeight, c.grow, c.height);
        const auto& box = offset.GetBoundingBox();
        SCOPED_TRACE(&c - cases);
        EXPECT_NEAR(box.min.y, c.lowerLeft.y, 1e-9);
        EXPECT_NEAR(box.max.y, c.upperRight.y, 1e-9);
        // In the first case the bottom rises to 1, where the distance is already 1.1, so the
        // corner lies at -3.9 and not at -4.
        EXPECT_NEAR(box.min.x, c.lowerLeft.x, 0.2); // where the sloping side meets the bottom
        EXPECT_GT(ScanLines({offset}).GetWindings({0.1, 5}), 0);
    }
}

TEST(OffsetPolygonWithCutters, TakesWhatHasNoArea) {
    EXPECT_TRUE(OffsetPolygonWithCutters(qx2dPolyLine<float>(), 1.f, 2.f, true).GetElements().empty());
    EXPECT_EQ(MessageOf([] {
                  OffsetPolygonWithCutters(PolyLine({{1, 1}}), 1., 2., true);
              }),
              "Offset undefined when input is single-point polygon");
    const Contour level = OffsetPolygonWithCutters(PolyLine({{0, 5}, {10, 5}, {0, 5}}), 1., 3., true);
    // A polygon without any height takes the first distance, 1. The line becomes two sides of 10
    // and two half circles of radius 1.
    EXPECT_NEAR(level.GetLength(), 20 + 2 * M_PI, 1e-9);
}
