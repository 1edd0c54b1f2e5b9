/*
 * Checks how positions along a polyline are found from a parameter between 0 and 1, the share of
 * the total length, and how tolerances follow the size of coordinates. Each test runs for float
 * and double. Short polylines with round lengths let most results be compared exactly.
 */
#include "geometry/utilities/ScaledTolerance.h"
#include "geometry/utilities/qxPolylineEvaluator.h"
#include "tests/Thrown.h"

#include <gtest/gtest.h>

using namespace cadcam;
using namespace cadcam::qxGeometryEvaluator;

namespace {

template<class T> class PolylineEvaluator : public testing::Test {};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(PolylineEvaluator, Precisions);

} // namespace

TYPED_TEST(PolylineEvaluator, FindsPointsByTheirShareOfTheLength) {
    using T = TypeParam;
    using Indices = std::vector<std::uint64_t>;
    // The segments are 1, 1 and 2 long, 4 in all. Parameter 0.75 therefore means length 3, which
    // is 1 into the last segment, at (2, 1). A parameter on an inner corner belongs to the segment
    // that starts there, but 1 stays in the last segment.
    const qxPolylineEvaluator<qx2dPolyLine<T>> evaluator(qx2dPolyLine<T>({{0, 0}, {1, 0}, {1, 1}, {3, 1}}));
    const struct {
        T parameter;
        qxTPoint2d<T> point;
        std::uint64_t segment;
    } cases[] = {
        {0, {0, 0}, 0}, {T(0.125), {0.5, 0}, 0}, {T(0.25), {1, 0}, 1}, {T(0.75), {2, 1}, 2}, {1, {3, 1}, 2}};
    for (const auto& c : cases) {
        const auto [point, segment] = evaluator.GetPointWithIdx(c.parameter);
        EXPECT_EQ(point, c.point);
        EXPECT_EQ(segment, c.segment);
    }
    // The corners lie at parameters 0, 0.25, 0.5 and 1. Both limits are included, and a range
    // given backwards holds no corner.
    EXPECT_EQ(evaluator.GetPntsBetween(T(0.3), T(0.6)), Indices{2});
    EXPECT_EQ(evaluator.GetPntsBetween(T(0.2), T(0.5)), (Indices{1, 2}));
    EXPECT_EQ(evaluator.GetPntsBetween(0, 1), (Indices{0, 1, 2, 3}));
    EXPECT_EQ(evaluator.GetPntsBetween(T(0.9), T(0.1)), Indices{});

    const std::string kind = std::is_same_v<T, float> ? "float" : "double";
    EXPECT_EQ(MessageOf([&] { evaluator.Evaluate(T(1.001)); }),
              "cadcam::qxGeometryEvaluator::qxPolylineEvaluator<class cadcam::qx2dPolyLine<" + kind +
                  "> >::GetPointWithIdx: Invalid evaluation parameter");
    // A NaN limit must end in an error and not in an empty list, although comparisons with NaN are
    // false.
    EXPECT_NE(MessageOf([&] { evaluator.GetPntsBetween(0, std::numeric_limits<T>::quiet_NaN()); }), "");
}

TYPED_TEST(PolylineEvaluator, MeasuresFromAboveOrInSpace) {
    using T = TypeParam;
    const qx3dPolyLine<T> polyLine({{0, 0, 0}, {0, 0, 10}, {10, 0, 10}});
    // Seen from above, the first, vertical segment has no length, so corner 1 is at parameter 0
    // and half the length is (5, 0, 10). In space it is 10 of 20, so the corner is at 0.5.
    const qxPolylineEvaluator<qx3dPolyLine<T>> planar(polyLine, true), spatial(polyLine);
    EXPECT_EQ(planar.GetParam(1), 0);
    EXPECT_EQ(spatial.GetParam(1), T(0.5));
    EXPECT_EQ(planar.Evaluate(T(0.5)), (qxTPoint3d<T>(5, 0, 10)));
    EXPECT_EQ(spatial.Evaluate(T(0.5)), (qxTPoint3d<T>(0, 0, 10)));
    EXPECT_EQ(GetPolylineLength(polyLine, true), 10);

    const qxTPoint2d<T> point(4, 2);
    // One point, or three equal ones, give a total length of 0, where a share of the length has no
    // meaning. The point itself is expected.
    for (const std::size_t count : {1, 3}) {
        const qx2dPolyLine<T> still(std::vector<qxTPoint2d<T>>(count, point));
        EXPECT_EQ(qxPolylineEvaluator<qx2dPolyLine<T>>(still).Evaluate(1), point);
    }
    EXPECT_NE(MessageOf([] { qxPolylineEvaluator<qx2dPolyLine<T>>(qx2dPolyLine<T>()).Evaluate(0); }), "");
}

TYPED_TEST(PolylineEvaluator, TolerancesGrowWithTheCoordinates) {
    using T = TypeParam;
    // The tolerance is this unit times the largest absolute coordinate: 15 for the arc, which
    // starts at (15, 0), and 7 for the polyline because of its -7. A list takes its largest
    // member, and without points the result is 0.
    const T unit = std::is_same_v<T, float> ? T(0.01) : T(1e-8);
    qx2dContour<T> contour;
    contour.AddGeometry(misc::MakeAuto<qx2dArc<T>>(qxTPoint2d<T>(10, 0), T(5), T(0), T(90)));
    const qx2dPolyLine<T> polyLine({{1, 2}, {-7, 3}}), none;
    EXPECT_FLOAT_EQ(GetScaledTolerance(T(2)), 2 * unit);
    EXPECT_FLOAT_EQ(GetScaledTolerance(contour), 15 * unit);
    EXPECT_FLOAT_EQ(GetScaledTolerance(std::vector{contour, qx2dContour<T>(polyLine)}), 15 * unit);
    EXPECT_FLOAT_EQ(GetScaledTolerance(std::vector{polyLine, none}), 7 * unit);
    EXPECT_EQ(GetScaledTolerance(std::vector{none}), 0);
}
