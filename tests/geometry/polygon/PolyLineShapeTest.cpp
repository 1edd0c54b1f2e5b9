/*
 * Checks the small helpers for polylines: convexity and turns, rotation, ranges with tolerances,
 * points in plates with holes, grouping by containment, removal of flat outlines, and areas
 * without a sign. Most tests are tables of inputs with the expected answer, run in float and
 * double. The last one shows what the conversion from double to float does to points far from the
 * origin.
 */
#include "geometry/polygon/PolyLineShape.h"

#include "geometry/contour/qx2dContourUtils.h"
#include "geometry/polygon/PolyLineSets.h"
#include "geometry/polygon/UnsignedArea.h"
#include "tests/Thrown.h"

#include <gtest/gtest.h>

using namespace cadcam;

namespace {

template<class T> class PolyLineShape : public testing::Test {
protected:
    using Points = std::vector<qxTPoint2d<T>>;
    static qx2dPolyLine<T> Square(T low, T high) {
        return qx2dPolyLine<T>({{low, low}, {high, low}, {high, high}, {low, high}, {low, low}});
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(PolyLineShape, Precisions);

} // namespace

TYPED_TEST(PolyLineShape, IsConvexWhenItTurnsOneWay) {
    using T = TypeParam;
    // The variants cover a corner on a straight side, a missing closing point, a dent, and a dent
    // with a repeated point. The corner (1.2, 1.2) lies beyond the line from (2, 0) to (0, 2), so
    // it is a dent too. As it is also the start, it shows only if the turn across the closing
    // point is looked at.
    const std::pair<typename TestFixture::Points, bool> cases[] = {
        {{{0, 0}, {2, 0}, {2, 2}, {0, 2}, {0, 0}}, true},
        {{{0, 0}, {1, 0}, {2, 0}, {2, 2}, {0, 2}, {0, 0}}, true},
        {{{0, 0}, {2, 0}, {2, 2}, {0, 2}}, true},
        {{{0, 0}, {2, 0}, {1, 1}, {2, 2}, {0, 2}}, false},
        {{{0, 0}, {2, 0}, {2, 1}, {1, 1}, {1, 2}, {0, 2}, {0, 0}}, false},
        {{{0, 0}, {2, 0}, {2, 1}, {1, 1}, {1, 1}, {1, 2}, {0, 2}, {0, 0}}, false},
        {{{T(1.2), T(1.2)}, {2, 0}, {2, 2}, {0, 2}, {T(1.2), T(1.2)}}, false},
        {{{T(1.2), T(1.2)}, {2, 0}, {2, 2}, {0, 2}}, false},
        {{{0, 0}, {5, 1}, {1, 5}}, true},
        {{}, true}};
    for (const auto& [points, isConvex] : cases) {
        qx2dPolyLine<T> polyLine(points);
        EXPECT_EQ(IsConvexPolyLine(polyLine), isConvex);
        // Reversing swaps left and right turns, which mustn't change the answer.
        polyLine.Reverse();
        EXPECT_EQ(IsConvexPolyLine(polyLine), isConvex);
    }
    const qx2dPoint<T> origin(qxTPoint2d<T>(0, 0)), right(qxTPoint2d<T>(1, 0)), up(qxTPoint2d<T>(1, 1));
    // Left turns give 1, right turns -1 and straight on 0.
    EXPECT_EQ(CalcTurn(origin, right, up), 1);
    EXPECT_EQ(CalcTurn(up, right, origin), -1);
    EXPECT_EQ(CalcTurn(origin, right, right * T(2)), 0);
}

TYPED_TEST(PolyLineShape, TurnsAboutTheOrigin) {
    using T = TypeParam;
    qx2dPolyLine<T> polyLine({{1, 0}, {0, 2}});
    RotatePolyLine(polyLine, qxTraits<T>::Eps / 2);
    EXPECT_EQ(polyLine.GetPoints().front(), qxTPoint2d<T>(1, 0));
    // Degrees, counter-clockwise about the origin: (1, 0) goes to (0, 1) and (0, 2) to (-2, 0).
    RotatePolyLine(polyLine, T(90));
    EXPECT_LT((polyLine.GetPoints().front() - qxTPoint2d<T>(0, 1)).Length(), 1e-6);
    EXPECT_LT((polyLine.GetPoints().back() - qxTPoint2d<T>(-2, 0)).Length(), 1e-6);
}

TYPED_TEST(PolyLineShape, RangesIncludeTheirBoundsOrNot) {
    using T = TypeParam;
    // A tolerance widens a bound that is included and narrows one that is not. With 0.1, 2.05
    // passes an included maximum of 2, as the limit becomes 2.1, but 1.95 fails an excluded one,
    // as the limit becomes 1.9.
    const std::tuple<T, bool, bool, T, bool> cases[] = {
        {1, false, true, 0, false},          {1, true, true, 0, true},
        {T(2.05), true, true, T(0.1), true}, {T(2.05), true, true, 0, false},
        {2, true, false, 0, false},          {T(1.05), false, true, T(0.1), false},
        {T(1.95), true, false, 0, true},     {T(1.95), true, false, T(0.1), false}};
    for (const auto& [value, includeMin, includeMax, tolerance, isInside] : cases)
        EXPECT_EQ(IsValueInRange(value, T(1), T(2), includeMin, includeMax, tolerance), isInside);
}

TYPED_TEST(PolyLineShape, PointsInHolesAreOutside) {
    using T = TypeParam;
    const std::vector<qx2dPolyLine<T>> plate{this->Square(0, 10), this->Square(4, 6)};
    EXPECT_TRUE(IsPointInsidePolyLines(plate, {2, 2}, T(1e-5)));
    EXPECT_FALSE(IsPointInsidePolyLines(plate, {5, 5}, T(1e-5)));
    // The edge of the hole still belongs to the plate.
    EXPECT_TRUE(IsPointInsidePolyLines(plate, {5, 4}, T(1e-5)));
    EXPECT_FALSE(IsPointInsidePolyLines({}, {5, 4}, T(1e-5)));
}

TYPED_TEST(PolyLineShape, OutlinesAreGroupedByTheOutermost) {
    using T = TypeParam;
    using Groups = std::vector<std::vector<qx2dPolyLine<T>>>;
    const auto squares = [this](const std::vector<std::pair<T, T>>& sizes) {
        std::vector<qx2dPolyLine<T>> set;
        for (const auto& [low, high] : sizes) set.push_back(this->Square(low, high));
        return set;
    };
    // Outlines are named by their low corner. The outermost comes first in its group wherever it
    // stood in the input, and deeper levels join the same group instead of making their own.
    const std::pair<std::vector<std::pair<T, T>>, std::vector<std::vector<T>>> cases[] = {
        {{{0, 1}, {2, 3}}, {{0}, {2}}},
        {{{4, 5}, {0, 9}}, {{0, 4}}},
        {{{0, 9}, {1, 8}, {2, 7}}, {{0, 1, 2}}},
        {{{1, 2}, {20, 21}, {3, 4}, {0, 9}}, {{0, 1, 3}, {20}}}};
    for (const auto& [sizes, lows] : cases) {
        Groups groups{squares({{-50, 50}})}; // isn't looked at
        GroupPolyLinesByContainment(squares(sizes), groups);
        // Found groups go behind what the vector already holds, so they start at index 1.
        ASSERT_EQ(groups.size(), lows.size() + 1);
        for (std::size_t i = 0; i < lows.size(); ++i) {
            std::vector<T> found;
            for (const auto& member : groups[i + 1]) found.push_back(member.GetStartPoint().x);
            EXPECT_EQ(found, lows[i]);
        }
    }
}

TYPED_TEST(PolyLineShape, OutlinesWithoutAreaAreRemoved) {
    using T = TypeParam;
    const qx2dPolyLine<T> open({{0, 0}, {1, 0}}), flat({{0, 0}, {1, 0}, {0, 0}});
    std::vector<qx2dPolyLine<T>> set{open, qx2dPolyLine<T>(), flat, this->Square(0, 1)};
    RemoveDegeneratePolyLines(set, true);
    EXPECT_EQ(set.size(), 2u);
    // This call gets only the two outlines that the first one left.
    EXPECT_EQ(Thrown([&] { RemoveDegeneratePolyLines(set, false); }).code, 2192u);
}

TYPED_TEST(PolyLineShape, AreasDontDependOnTheDirection) {
    using T = TypeParam;
    qx2dPolyLine<T> square = this->Square(0, 4), hole = this->Square(1, 3);
    // Reversed to get a negative signed area, which must still count as 16. The plate is 16 less
    // the hole of 4.
    square.Reverse();
    EXPECT_EQ(GetArea(square), 16);
    EXPECT_EQ(GetArea(qx2dContour<T>(square)), 16);
    const qx2dMultipleClosedPolyLine<T> plate({square, hole}, {0, 1});
    EXPECT_EQ(GetArea(plate), 12);
    EXPECT_EQ(GetArea(std::vector{plate, plate}), 24);
    // For half a circle the chord is a diameter, so the triangle between sector and segment is
    // empty and both have half the area of the circle.
    const qx2dArc<T> half({1, 1}, 1, 90, -180);
    EXPECT_NEAR(GetSectorArea(half), M_PI / 2, 1e-6);
    EXPECT_NEAR(GetSegmentArea(half), M_PI / 2, 1e-6);
    EXPECT_EQ(GetTriangleArea<T>({0, 0}, {0, 2}, {3, 0}), 3);
}

TEST(PolyLinePrecision, ConversionJoinsPointsThatCoincide) {
    // Near 1e8, neighbouring floats are 8 apart. 1e8 + 1 therefore rounds to 1e8 and joins the
    // first point, while 1e8 + 100 stays apart. A double keeps all three.
    const qx2dPolyLine<double> fine({{1e8, 0}, {1e8 + 1, 0}, {1e8 + 100, 0}});
    EXPECT_EQ(qx2dContourUtils::ConvertPolyLine<float>(fine)->GetPoints().size(), 2u);
    EXPECT_EQ(qx2dContourUtils::ConvertPolyLine<double>(fine)->GetPoints().size(), 3u);
}
