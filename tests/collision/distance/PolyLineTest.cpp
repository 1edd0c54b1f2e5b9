/*
 * Measures distances from points to polylines in space and in the plane, and checks the closest
 * point, the segment's index and the parameter that come with them. In space the expected value is
 * found by trying many points on each segment; in the plane it is known beforehand. The last test
 * checks by error code that polylines without a segment are refused.
 */
#include "collision/distance/DistCalc.h"
#include "collision/solid/Factories.h"

#include <cmath>
#include <gtest/gtest.h>
#include <random>

namespace {

using Point = qxTPoint3d<double>;

// A helix of 200 segments; the expected distance comes from finely spaced points along it.
TEST(PolyLineDistance, MeasuresInSpace) {
    std::vector<Point> points;
    for (int i = 0; i <= 200; ++i)
        points.push_back({10 * std::cos(0.2 * i), 10 * std::sin(0.2 * i), 0.1 * i});
    const qx3dPolyLine<double> line(points);
    const auto calculator = solid::Create3dDistCalcPolyLine(line);
    EXPECT_EQ(&calculator->GetPolyLine(), &line);
    std::mt19937 random(1);
    std::uniform_real_distribution<double> unit(-1, 1);
    for (int i = 0; i < 100; ++i) {
        const Point query(20 * unit(random), 20 * unit(random), 30 * unit(random));
        double expected = 1e300, parameter;
        // A segment is about 2 long, so its samples are 0.01 apart and the best one is at most
        // 0.005 off along the line. At a distance of 0.1 that adds only about 0.0001, well within
        // the margin.
        for (std::size_t k = 0; k + 1 < points.size(); ++k)
            for (int j = 0; j <= 200; ++j)
                expected = std::min(expected,
                                    (points[k] + (points[k + 1] - points[k]) * (j / 200.) - query).Length());
        Point closest;
        std::size_t segment;
        const double distance = calculator->GetDistance(query, closest, parameter, segment);
        ASSERT_NEAR(distance, expected, 1e-3);
        ASSERT_NEAR((closest - query).Length(), distance, 1.1e-3);
        ASSERT_LT(segment, 200u);
        // The parameter runs from 0 to 1 within the segment, not along the whole polyline, so
        // point, segment and parameter can be checked against each other.
        const Point onSegment = points[segment] + (points[segment + 1] - points[segment]) * parameter;
        ASSERT_NEAR((closest - onSegment).Length(), 0, 1e-9);
    }
}

TEST(PolyLineDistance, MeasuresInThePlane) {
    const qx2dPolyLine<double> line({{0, 0}, {10, 0}, {10, 10}});
    const auto calculator = solid::Create2dDistCalcPolyLine(line);
    qxTPoint2d<double> closest;
    double parameter;
    std::size_t segment;
    // The query is 3 to the right of the upright second segment, half way up, hence the parameter
    // 0.5 and the index 1, counted from 0.
    EXPECT_NEAR(calculator->GetDistance({13, 5}, closest, parameter, segment), 3, 1e-5);
    EXPECT_EQ(closest, qxTPoint2d<double>(10, 5));
    EXPECT_EQ(parameter, 0.5);
    EXPECT_EQ(segment, 1u);
    // Farther away than the kernel looks.
    EXPECT_EQ(calculator->GetDistance({-3e6, -4e6}, closest, parameter, segment), 5e6);
    // The query lies to the lower left of the whole line, so its first corner is nearest; 3e6 and
    // 4e6 make the distance of 5e6.
    EXPECT_EQ(closest, qxTPoint2d<double>(0, 0));
    EXPECT_EQ(segment, 0u);
}

TEST(PolyLineDistance, RefusesPolyLinesWithoutSegments) {
    double parameter;
    std::size_t segment;
    // Returns -1 if nothing was thrown, since 0 is itself one of the expected error codes.
    // Creation and query both run inside the lambda, so either of them may refuse.
    const auto codeOf = [](auto measure) {
        try {
            measure();
        } catch (const misc::qxException& e) {
            return int(e.GetErrorCode());
        }
        return -1;
    };
    const qx3dPolyLine<double> point3d({{1, 2, 3}});
    const qx2dPolyLine<double> none, point2d({{1, 2}});
    qxTPoint2d<double> closest;
    Point closest3d;
    EXPECT_EQ(codeOf([&] {
                  solid::Create3dDistCalcPolyLine(point3d)->GetDistance({}, closest3d, parameter, segment);
              }),
              10003);
    for (const auto& [line, code] : {std::pair(&none, 10001), std::pair(&point2d, 0)})
        EXPECT_EQ(codeOf([&, l = line] {
                      solid::Create2dDistCalcPolyLine(*l)->GetDistance({}, closest, parameter, segment);
                  }),
                  code);
}

} // namespace
