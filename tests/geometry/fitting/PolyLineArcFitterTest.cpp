#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/fitting/PointRunFitting.h"
#include "geometry/fitting/qxPolyLineArcFitter.h"

#include <gtest/gtest.h>

using namespace cadcam;
using namespace cadcam::qxPolyLineArcFitterInternal;

namespace {

using Point = qxTPoint3d<double>;
using FlatPoint = qxTPoint2d<double>;
using PolyLine = qx3dPolyLine<double>;
using Contour = qx3dContour<double>;

const qxPolyLineArcFitter kFitter(1000);

// A quarter of a circle between two unit vectors, in chords.
void AddQuarter(std::vector<Point>& points, const Point& center, double radius, const Point& from,
                const Point& to) {
    for (int i = 0; i <= 40; ++i) {
        const double angle = i * M_PI / 80;
        const Point point = center + radius * (std::cos(angle) * from + std::sin(angle) * to);
        if (points.empty() || (point - points.back()).Length() > 1e-9) points.push_back(point);
    }
}

double FindLargestDistance(const Contour& fitted, const PolyLine& polyLine) {
    double farthest = 0;
    for (const Point& point : polyLine.GetPoints())
        farthest = std::max(farthest, qxMinSquaredDistance::CalculateToGeometry(point, fitted));
    for (const auto& element : fitted.GetElements())
        for (int i = 0; i <= 20; ++i)
            farthest = std::max(
                farthest,
                qxMinSquaredDistance::CalculateToGeometry(
                    qxGeometryEvaluator::GetPointFromParameter(std::as_const(*element), i / 20.0), polyLine));
    return std::sqrt(farthest);
}

FlatPoint OnCircle(double degrees) {
    return {3 + 5 * std::cos(degrees * M_PI / 180), 1 + 5 * std::sin(degrees * M_PI / 180)};
}

} // namespace

TEST(PolyLineArcFitter, FitsEveryPlaneByItself) {
    // Level at z = 5, then upright, then in a tilted plane.
    std::vector<Point> points;
    AddQuarter(points, {0, 0, 5}, 10, {1, 0, 0}, {0, 1, 0});
    AddQuarter(points, {0, 10, 10}, 5, {0, 0, -1}, {0, 1, 0});
    const Point tilted = Point(1, 0, 2).GetNormalized();
    AddQuarter(points, {0, 7, 10}, 8, {0, 1, 0}, tilted);
    const PolyLine polyLine(points);

    constexpr double tolerance = 0.01;
    const Contour fitted = kFitter.FitInAnyPlane(polyLine, tolerance);
    EXPECT_LE(fitted.GetElements().size(), 6u);
    EXPECT_LE(FindLargestDistance(fitted, polyLine), tolerance);
    EXPECT_TRUE(fitted.IsValid(tolerance));
    EXPECT_LT((fitted.GetStartPoint() - points.front()).Length(), tolerance);
    EXPECT_LT((fitted.GetEndPoint() - points.back()).Length(), tolerance);

    // The tilted part stays as it is.
    const Contour inCoordinatePlanes = kFitter.FitInCoordinatePlanes(polyLine, tolerance);
    EXPECT_GE(inCoordinatePlanes.GetElements().size(), 40u);
    EXPECT_LE(inCoordinatePlanes.GetElements().size(), 48u);
    EXPECT_LE(FindLargestDistance(inCoordinatePlanes, polyLine), tolerance);
}

TEST(PolyLineArcFitter, LaysRunsIntoTheirPlane) {
    const PolyLine nearlyFlat({{6, 9, -0.07}, {7, 4, 0}, {10, 0, 0}, {7, 3, 0.07}, {3, 6, 0}});
    EXPECT_LE(FindLargestDistance(kFitter.FitInAnyPlane(nearlyFlat, 0.1), nearlyFlat), 0.1);
}

TEST(PolyLineArcFitter, KeepsSlightTilts) {
    // Over a metre the plane rises by a hundredth.
    std::vector<Point> points;
    const double slope = 1e-5;
    AddQuarter(points, {}, 1000, {1, 0, slope}, {0, 1, 0});
    const Contour fitted = kFitter.Fit(PolyLine(points), 1e-6, 0.5, true);
    ASSERT_EQ(fitted.GetElements().size(), 1u);
    EXPECT_NEAR(fitted.GetStartPoint().z, 1000 * slope, 1e-6);
    EXPECT_NEAR(fitted.GetEndPoint().z, 0, 1e-6);
}

TEST(PolyLineArcFitter, LeavesShortAndDegeneratePolylines) {
    const Point a{0, 0, 0}, b{1, 1, 1}, c{2, 0, 5};
    const std::vector<std::pair<std::vector<Point>, std::size_t>> cases{
        {{a, b, c}, 2}, {{a, a, a, a, a}, 0}, {{a, b, b, a, b, a}, 4}, {{}, 0}, {{a, a, b, b, c, c}, 2}};
    for (const auto& [points, count] : cases)
        EXPECT_EQ(kFitter.FitInAnyPlane(PolyLine(points), 0.01).GetElements().size(), count);
}

TEST(PointRunFitting, FindsSingleElements) {
    std::vector<FlatPoint> counterClockwise, clockwise, circle;
    for (int i = 0; i <= 20; ++i) {
        counterClockwise.push_back(OnCircle(300 + 10 * i));
        clockwise.push_back(OnCircle(30 - 10 * i));
        circle.push_back(OnCircle(-18 * (i % 20)));
    }
    const auto first = FitArcToPoints(counterClockwise, 0.05, 100),
               second = FitArcToPoints(clockwise, 0.05, 100);
    ASSERT_TRUE(first && second);
    EXPECT_NEAR(first->GetRadius(), 5, 0.05);
    EXPECT_NEAR(first->GetSweepAngle(), 200, 2);
    EXPECT_NEAR(second->GetSweepAngle(), -200, 2);
    EXPECT_EQ(second->GetEndPoint(), clockwise.back());
    EXPECT_FALSE(FitArcToPoints(counterClockwise, 0.05, 4));
    EXPECT_FALSE(FitArcToPoints(circle, 0.05, 100)); // its ends are one point

    qxElements elements;
    EXPECT_FALSE(AddLineForPoints(clockwise, 0.05, elements));
    EXPECT_TRUE(AddLineForPoints(std::vector<FlatPoint>{{0, 0}, {1, 0.04}, {4, 0}}, 0.05, elements));
    EXPECT_FALSE(AddLineForPoints(std::vector<FlatPoint>{{0, 0}, {5, 0}, {4, 0}}, 0.05, elements));
    EXPECT_TRUE(AddArcForPoints(clockwise, 0.05, 100, elements));
    EXPECT_FALSE(AddCircleForPoints(clockwise, 0.1, {3, 1}, 5, elements));
    EXPECT_FALSE(AddCircleForPoints(circle, 0.01, {3, 1}, 5, elements)); // the chords are too far inside
    ASSERT_TRUE(AddCircleForPoints(circle, 0.1, {3, 1}, 5, elements));
    ASSERT_EQ(elements.size(), 3u);
    EXPECT_EQ(dynamic_cast<const qx2dArc<double>&>(*elements.back()).GetSweepAngle(), -360);
}

TEST(PointRunFitting, ArcsReachAsFarAsTheirPoints) {
    const qx2dArc<double> arc({3, 1}, 5, 350, 100); // up to 90 degrees
    const struct {
        std::vector<FlatPoint> run;
        bool isWithin;
    } cases[] = {{{OnCircle(350), OnCircle(20), OnCircle(90)}, true},
                 {{OnCircle(0), OnCircle(92)}, false},
                 {{OnCircle(348), OnCircle(20)}, false},
                 {{OnCircle(10), {3.2, 1}, OnCircle(20)}, false}};
    for (const auto& c : cases) EXPECT_EQ(IsArcWithinPointsTolerance(arc, c.run, 0.01), c.isWithin);
    // Both ends of a long arc, joined by the way that it leaves out.
    const qx2dArc<double> longArc({3, 1}, 5, 0, 300);
    EXPECT_FALSE(
        IsArcWithinPointsTolerance(longArc, std::vector<FlatPoint>{OnCircle(0), OnCircle(300)}, 0.01));
}
