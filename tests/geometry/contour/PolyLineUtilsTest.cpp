/*
 * Checks measuring, locating, cutting and closing of polylines, with the same cases run in the
 * plane and in space, in float and double. The fixture builds polylines from pairs of x and y and
 * compares results point by point. Most cases use an open corner with sides 4 and 3 or a closed
 * unit square. Places are given as index parameters, whose whole part picks a segment and whose
 * fraction a position on it, or as lengths from an end. A last test edits outlines in the plane in
 * place.
 */
#include "geometry/contour/qxPolyLineUtils.h"
#include "tests/Thrown.h"

#include <functional>
#include <gtest/gtest.h>

using namespace cadcam;
using Utils = qxPolyLineUtils;

namespace {

// The same polylines in the plane and in space.
template<class P> class PolyLineUtils : public testing::Test {
protected:
    using T = qxScalarOf<P>;
    using Point = qxPointOf<P>;
    static Point At(double x, double y) {
        Point point;
        point.x = T(x);
        point.y = T(y);
        return point;
    }
    static P Line(const std::vector<std::pair<double, double>>& points) {
        P polyLine;
        for (const auto& [x, y] : points) polyLine.GetPoints().push_back(At(x, y));
        return polyLine;
    }
    static void ExpectNear(const P& polyLine, const std::vector<std::pair<double, double>>& expected) {
        // The & belongs to points alone. The other list is a copy, which it has to be, because the
        // polyline made by Line is gone after this statement.
        const auto &points = polyLine.GetPoints(), other = Line(expected).GetPoints();
        ASSERT_EQ(points.size(), other.size());
        for (std::size_t i = 0; i < points.size(); ++i) EXPECT_LT((points[i] - other[i]).Length(), 1e-6) << i;
    }
    const P corner = Line({{0, 0}, {4, 0}, {4, 3}}), square = Line({{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}});
};
using Kinds =
    testing::Types<qx2dPolyLine<float>, qx2dPolyLine<double>, qx3dPolyLine<float>, qx3dPolyLine<double>>;
TYPED_TEST_SUITE(PolyLineUtils, Kinds);

} // namespace

TYPED_TEST(PolyLineUtils, MeasureLengths) {
    const auto& corner = this->corner;
    const TypeParam dot = this->Line({{1, 1}});
    EXPECT_EQ(Utils::GetMinSegmentLength(corner), 3);
    EXPECT_EQ(Utils::GetSubPolylineLength(corner, 0, 3), 7);
    // The last index is exclusive: 2 to 3 holds one point and so has no length, while 0 to 3
    // covers the whole corner, 4 + 3 = 7.
    EXPECT_EQ(Utils::GetSubPolylineLength(corner, 2, 3), 0);
    // The limit is compared with squared lengths and is itself excluded: the shorter side gives 9,
    // which is less than 10 but not less than 9.
    EXPECT_TRUE(Utils::HasSegmentsLessLength(corner, 10)); // of squares
    EXPECT_FALSE(Utils::HasSegmentsLessLength(corner, 9));

    const auto beside = this->At(2, 0.5);
    // The point lies 0.5 beside the first side. The polyline version measures straight from the
    // start to the point itself, the contour version to its foot at (2, 0), which gives 2. Both
    // refuse it once the tolerance drops to 0.25.
    EXPECT_NEAR(Utils::GetLengthOnPolylineFromStartToPoint(corner, beside, 1), std::hypot(2, 0.5), 1e-6);
    EXPECT_NEAR(
        Utils::GetLengthOnContourFromStartToPoint(typename qxTraitsOf<TypeParam>::Contour(corner), beside, 1),
        2, 1e-6);
    const std::pair<std::string, std::function<void()>> failures[] = {
        {"GetLengthOnPolylineFromStartToPoint: Point does not belong to polyline",
         [&] { Utils::GetLengthOnPolylineFromStartToPoint(corner, beside, 0.25); }},
        {"GetLengthOnContourFromStartToPoint: point does not belong to contour",
         [&] {
             Utils::GetLengthOnContourFromStartToPoint(typename qxTraitsOf<TypeParam>::Contour(corner),
                                                       beside, 0.25);
         }},
        {"GetMinSegmentLength: Unable to find min segment length in zero length polygon",
         [&] { Utils::GetMinSegmentLength(dot); }},
        {"HasSegmentsLessLength: Unexpected polyline point count",
         [&] { Utils::HasSegmentsLessLength(dot, 1); }},
        {"GetSubPolylineLength: Index out of range", [&] { Utils::GetSubPolylineLength(corner, 0, 4); }},
        {"GetSubPolyline: Can't get subpolyline. Index out of range",
         [&] { Utils::GetSubPolyline(corner, 3, 3); }},
    };
    for (const auto& [message, call] : failures)
        EXPECT_EQ(MessageOf(call), "cadcam::qxPolyLineUtils::" + message);
}

TYPED_TEST(PolyLineUtils, FindPlacesByIndex) {
    using T = qxScalarOf<TypeParam>;
    const auto& corner = this->corner;
    // Parameter 1.25 lies a quarter up the second side, at (4, 0.75), after a length of 4 + 0.75.
    // Beyond the ends the place is clamped and one part stays empty, whereas exactly at the end,
    // at 2, the tail still holds the last point.
    const struct {
        double parameter, x, y, length;
        std::vector<std::pair<double, double>> head, tail;
    } cases[] = {
        {-3, 0, 0, 0, {}, {{0, 0}, {4, 0}, {4, 3}}},
        {0.5, 2, 0, 2, {{0, 0}, {2, 0}}, {{2, 0}, {4, 0}, {4, 3}}},
        {1, 4, 0, 4, {{0, 0}, {4, 0}}, {{4, 0}, {4, 3}}},
        {1.25, 4, 0.75, 4.75, {{0, 0}, {4, 0}, {4, 0.75}}, {{4, 0.75}, {4, 3}}},
        {2, 4, 3, 7, {{0, 0}, {4, 0}, {4, 3}}, {{4, 3}}},
        {9, 4, 3, 7, {{0, 0}, {4, 0}, {4, 3}}, {}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.parameter);
        const auto point = this->At(c.x, c.y);
        EXPECT_EQ(Utils::GetPointFromIndexParameter(corner, T(c.parameter)), point);
        // The way back cannot restore parameters beyond the ends: -3 returns as 0 and 9 as 2.
        EXPECT_EQ(Utils::GetIndexParameterFromPoint(corner, point), std::clamp(c.parameter, 0., 2.));
        EXPECT_EQ(Utils::GetLengthFromStartToIndexParameter(corner, T(c.parameter)), c.length);
        const auto [head, tail] = Utils::SplitAtIndexParameter(corner, T(c.parameter));
        this->ExpectNear(head, c.head);
        this->ExpectNear(tail, c.tail);
    }
    // A start within a side adds a node, which is also repeated at the end: 1.5 turns five points
    // into six. Whole parameters reuse a corner, and 4 is the same place as 0.
    const std::pair<double, std::vector<std::pair<double, double>>> turns[] = {
        {0, {{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}}},
        {1.5, {{1, 0.5}, {1, 1}, {0, 1}, {0, 0}, {1, 0}, {1, 0.5}}},
        {2, {{1, 1}, {0, 1}, {0, 0}, {1, 0}, {1, 1}}},
        {4, {{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}}},
    };
    for (const auto& [parameter, expected] : turns) {
        TypeParam turned = this->square;
        Utils::SetBeginAtIndexParameter(T(parameter), turned);
        this->ExpectNear(turned, expected);
    }
    TypeParam open = corner;
    EXPECT_NE(MessageOf([&] { Utils::SetBeginAtIndexParameter(T(0.5), open); }), "");
    EXPECT_EQ(open.GetPoints(), corner.GetPoints());
}

TYPED_TEST(PolyLineUtils, CutAndClose) {
    using T = qxScalarOf<TypeParam>;
    // Negative lengths cut nothing. A cut of 4 ends exactly at the corner without doubling it, and
    // one longer than the total of 7 leaves the last point.
    const std::pair<double, std::vector<std::pair<double, double>>> cuts[] = {
        {-2, {{0, 0}, {4, 0}, {4, 3}}}, {0, {{0, 0}, {4, 0}, {4, 3}}}, {2, {{2, 0}, {4, 0}, {4, 3}}},
        {4, {{4, 0}, {4, 3}}},          {5, {{4, 1}, {4, 3}}},         {10, {{4, 3}}},
    };
    for (const auto& [length, expected] : cuts) {
        TypeParam rest = this->corner;
        Utils::ShortenFromStart(rest, T(length));
        this->ExpectNear(rest, expected);
    }
    TypeParam rest = this->corner;
    Utils::ShortenFromEnd(rest, T(2));
    this->ExpectNear(rest, {{0, 0}, {4, 0}, {4, 1}});

    const TypeParam repeated = this->Line({{0, 0}, {1, 0}, {1, 0}, {2, 0}});
    this->ExpectNear(Utils::GetSubPolyline(repeated, 0, 4), {{0, 0}, {1, 0}, {2, 0}});
    this->ExpectNear(Utils::GetSubPolyline(repeated, 2, 1), {});
    this->ExpectNear(Utils::GetPolyLine<TypeParam>(repeated.GetPoints()), {{0, 0}, {1, 0}, {2, 0}});
    // Unlike the sub-polylines above, which drop repeated points, this keeps the segment of zero
    // length: 3 + 2 lines.
    EXPECT_EQ(Utils::GetLines(std::vector{repeated, this->corner}).size(), 5);
    EXPECT_EQ(Utils::GetPointsCount(std::vector{repeated, this->corner}), 7);
    EXPECT_EQ(Utils::GetPoints(std::vector{repeated, this->corner})[1], this->corner.GetPoints());

    TypeParam gap = this->Line({{0, 0}, {1, 0}, {0, 0.25}});
    EXPECT_FALSE(Utils::AreEqual(std::vector{gap}, {this->corner}));
    // A gap equal to the tolerance stays open. When it is closed, the last point moves onto the
    // first and none is added.
    Utils::CloseIfNearlyClosed(gap, T(0.25));
    EXPECT_FALSE(gap.IsClosed());
    Utils::CloseIfNearlyClosed(gap, T(0.3));
    EXPECT_TRUE(gap.IsClosed());
    EXPECT_TRUE(Utils::AreEqual(std::vector{gap}, {this->Line({{0, 0}, {1, 0}, {0, 0}})}));
}

using PolyLineUtils2d = PolyLineUtils<qx2dPolyLine<double>>;
TEST_F(PolyLineUtils2d, EditOutlines) {
    const auto increase = [](qx2dPolyLine<double> polyLine, std::uint64_t count) {
        Utils::IncreaseLinesNumberInPolyline(polyLine, count);
        return polyLine;
    };
    const auto line = Line({{0, 0}, {3, 0}, {3, 1}});
    ExpectNear(increase(line, 1), {{0, 0}, {3, 0}, {3, 1}});
    // The number is a minimum: asking for 3 cuts the long side in three and leaves the short one
    // whole, which makes 4 lines.
    ExpectNear(increase(line, 3), {{0, 0}, {1, 0}, {2, 0}, {3, 0}, {3, 1}});
    EXPECT_EQ(increase(line, 8).GetPoints().size(), 9);
    EXPECT_EQ(MessageOf([&] { increase(line, 0); }),
              "cadcam::qxPolyLineUtils::IncreaseLinesNumberInPolyline: Min number "
              "of lines should be greater than 0");
    // Without any length there is nothing to divide, and even a count of 0 is accepted.
    ExpectNear(increase(Line({{1, 1}, {1, 1}}), 0), {{1, 1}, {1, 1}});

    auto open = Line({{0, 0}, {1, 0}, {2, 0}, {3, 0}});
    ExpectNear(Utils::SplitAtPoint(open, open.GetPoints().end()), {});
    // An open polyline keeps the head and returns the tail, and both contain the point of the
    // split. A closed one, below, is not split: it merely begins at that point, and the result is
    // empty.
    ExpectNear(Utils::SplitAtPoint(open, open.GetPoints().begin() + 1), {{1, 0}, {2, 0}, {3, 0}});
    ExpectNear(open, {{0, 0}, {1, 0}});
    auto closed = square;
    ExpectNear(Utils::SplitAtPoint(closed, closed.GetPoints().begin() + 2), {});
    ExpectNear(closed, {{1, 1}, {0, 1}, {0, 0}, {1, 0}, {1, 1}});
    Utils::SetBeginAtLowerLeftCorner(closed);
    ExpectNear(closed, {{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}});
    // No corner is both lowest and leftmost here: the start stays at (1, 0), the lowest, rather
    // than moving to (0, 1), the leftmost.
    auto triangle = Line({{1, 0}, {0, 1}, {2, 2}, {1, 0}});
    Utils::SetBeginAtLowerLeftCorner(triangle);
    ExpectNear(triangle, {{1, 0}, {0, 1}, {2, 2}, {1, 0}});
}
