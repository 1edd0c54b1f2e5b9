#include "geometry/utilities/qxDistCalcPolyLine.h"

#include <gtest/gtest.h>

namespace {

template<class T> void CheckPlane() {
    using Point = qxTPoint2d<T>;
    const qx2dPolyLine<T> line({{0, 0}, {4, 0}, {4, 0}, {4, 4}, {8, 4}});
    const qxDistCalcPolyLine<qx2dPolyLine<T>> calculator(line);
    const struct {
        Point point, closest;
        T distance, parameter;
        std::size_t segment;
    } cases[] = {{{1, -2}, {1, 0}, 2, T(0.25), 0},
                 {{7, -4}, {4, 0}, 5, 1, 0}, // a corner belongs to the first of its segments
                 {{3, 7}, {4, 4}, std::sqrt(T(10)), 1, 2},
                 {{11, 8}, {8, 4}, 5, 1, 3},
                 {{5, 3}, {4, 3}, 1, T(0.75), 2}};
    for (const auto& c : cases) {
        Point closest;
        T parameter;
        std::size_t segment;
        EXPECT_EQ(calculator.CalcClosestPoint(c.point, closest, parameter, segment), c.distance);
        EXPECT_EQ(closest, c.closest);
        EXPECT_EQ(parameter, c.parameter);
        EXPECT_EQ(segment, c.segment);
        EXPECT_EQ(calculator.CalcDistanceToPoint(c.point), c.distance);
    }
    EXPECT_EQ(calculator.CalcDistanceToSegment({2, -1}, {3, 1}), 0);
    EXPECT_EQ(calculator.CalcDistanceToSegment({8, 4}, {9, 9}), 0);
    EXPECT_EQ(calculator.CalcDistanceToSegment({1, -3}, {3, -3}), 3);
}

template<class T> void CheckSpace() {
    using Point = qxTPoint3d<T>;
    const qx3dPolyLine<T> line({{0, 0, 0}, {10, 0, 0}, {10, 0, 10}});
    const qxDistCalcPolyLine<qx3dPolyLine<T>> calculator(line);
    Point closest;
    T parameter;
    std::size_t segment;
    EXPECT_EQ(calculator.CalcClosestPoint({13, 4, 5}, closest, parameter, segment), 5);
    EXPECT_EQ(closest, Point(10, 0, 5));
    EXPECT_EQ(parameter, T(0.5));
    EXPECT_EQ(segment, 1u);
    EXPECT_NEAR(calculator.CalcDistanceToSegment({5, -5, 3}, {5, 5, 3}), 3,
                1e-5); // skew, nearest inside both
}

template<class TPolyLine> void CheckSinglePoint(double huge) {
    typename qxIDistCalcPolyLine<TPolyLine>::TPoint closest;
    typename qxIDistCalcPolyLine<TPolyLine>::T parameter;
    std::size_t segment;
    for (const TPolyLine& line : {TPolyLine(), TPolyLine({closest})}) {
        const qxDistCalcPolyLine<TPolyLine> calculator(line);
        EXPECT_EQ(calculator.CalcDistanceToPoint(closest), decltype(parameter)(huge));
        EXPECT_EQ(calculator.CalcDistanceToSegment(closest, closest), decltype(parameter)(huge));
        EXPECT_THROW(calculator.CalcClosestPoint(closest, closest, parameter, segment), misc::qxException);
    }
}

TEST(DistCalcPolyLine, FindsTheFirstNearestSegment) {
    CheckPlane<float>();
    CheckPlane<double>();
    CheckSpace<float>();
    CheckSpace<double>();
}

TEST(DistCalcPolyLine, HasNoClosestPointWithoutSegments) {
    CheckSinglePoint<qx2dPolyLine<float>>(3e38);
    CheckSinglePoint<qx3dPolyLine<double>>(1e308);
}

} // namespace
