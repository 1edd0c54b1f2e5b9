/*
 * Splits lines, arcs and nested contours by a line and checks what lands on its left and on its
 * right. The split functions append to two lists of pieces, which the fixture holds, so a test has
 * to clear them before it counts anew. Random arcs are judged by three rules: no piece reaches
 * over to the other side, the lengths add up, and the pieces join. Tangents, shared ends and lines
 * along the splitter have cases of their own. Seen along the direction of the splitter, right is
 * positive.
 */
#include "geometry/splitting/SplitByLine.h"

#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/splitting/qx2dContourSplit.h"
#include "geometry/utilities/WMAdapter.h"
#include "tests/Thrown.h"

#include <gtest/gtest.h>
#include <random>

using namespace cadcam;
using namespace intersect;

namespace {

template<class T> class SplitByLine : public testing::Test {
protected:
    using Point = qxTPoint2d<T>;
    static constexpr bool isFloat = std::is_same_v<T, float>;

    T Random(T low, T high) { return std::uniform_real_distribution<T>(low, high)(random); }
    // Every third number lies on a coarse grid, where tangents and shared points are common.
    T RandomOrGrid(T low, T high) {
        const T value = Random(low, high);
        // Angles are multiplied by 10 afterwards, so on the grid they are multiples of 10 degrees
        // and meet the quarters of the circle.
        return random() % 3 ? value : std::round(value);
    }
    // For the line from (0, -10) to (0, 10) and the point (3, 0) the cross product of (3, 10) and
    // (0, 20) is 60, and divided by the length of 20 it gives 3. Points on the left get a negative
    // distance.
    static T DistanceToTheRight(const qx2dLine<T>& line, const Point& point) {
        const Point along = line.GetEndPoint() - line.GetStartPoint();
        return Cross(point - line.GetStartPoint(), along) / along.Length();
    }

    std::mt19937 random{7};
    qx2dPieces<T> left, right;
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(SplitByLine, Precisions);

// The sum of the lengths, and how far the pieces reach over to the other side.
template<class T, class Side>
std::pair<double, T> Measure(const qx2dPieces<T>& pieces, const Side& getDistanceBeyond) {
    double length = 0;
    // Starts at 0, so a piece that keeps to its side yields 0 and not a negative number.
    T beyond = 0;
    for (const auto& piece : pieces) {
        length += piece->GetLength();
        // The samples leave out the ends, which may lie on the splitter, but come close to them.
        for (const T t : {0.01, 0.25, 0.5, 0.75, 0.99})
            beyond = std::max(beyond, getDistanceBeyond(qxGeometryEvaluator::GetPointFromParameter(
                                          std::as_const(*piece), t)));
    }
    return {length, beyond};
}

} // namespace

TYPED_TEST(SplitByLine, CutsArcsWhereverTheyCross) {
    using T = TypeParam;
    const T tolerance = this->isFloat ? T(2e-3) : T(3e-6);
    int cutCount = 0;
    for (int i = 0; i < 40000; ++i) {
        // One arc in five is a full circle, in turn to the left and to the right.
        const T sweep = i % 5 ? this->RandomOrGrid(-36, 36) * 10 : i % 2 ? T(360) : T(-360);
        if (std::abs(sweep) < 1) continue;
        qx2dArc<T> arc({this->RandomOrGrid(-20, 20), this->RandomOrGrid(-20, 20)},
                       std::max(T(0.1), this->RandomOrGrid(0, 20)), this->RandomOrGrid(0, 36) * 10, sweep);
        if (i % 7 == 0) arc.Reverse();
        const T height = this->RandomOrGrid(-20, 20);
        // Either a level line or a steep one from top to bottom. The arcs stay within 40 of the
        // origin in both directions, so the splitter reaches past them and acts like an endless
        // line.
        const qx2dLine<T> splitter = i % 2 ? qx2dLine<T>({-500, height}, {500, height})
                                           : qx2dLine<T>({this->Random(-30, 30), 900}, {height, -900});
        this->left.clear();
        this->right.clear();
        SplitArcByLine(arc, splitter, this->left, this->right);

        const auto getDistance = [&](const auto& point) { return this->DistanceToTheRight(splitter, point); };
        const auto [leftLength, beyondLeft] = Measure<T>(this->left, getDistance);
        // Right pieces must not reach over to the left, so the distance changes its sign.
        const auto [rightLength, beyondRight] =
            Measure<T>(this->right, [&](const auto& point) { return -getDistance(point); });
        ASSERT_LE(beyondLeft, tolerance) << i;
        ASSERT_LE(beyondRight, tolerance) << i;
        ASSERT_NEAR(leftLength + rightLength, arc.GetLength(), tolerance) << i;

        qx2dPieces<T> pieces = this->left;
        pieces.insert(pieces.end(), this->right.begin(), this->right.end());
        // Counts the arcs that were really cut. The demand for 10000 of them at the end keeps the
        // test from passing on arcs that the splitter misses.
        cutCount += pieces.size() > 1;
        for (const auto& piece : pieces) { // each ends where another starts, or with the arc
            const auto& end = piece->GetEndPoint();
            ASSERT_TRUE(end == arc.GetEndPoint() ||
                        std::any_of(pieces.begin(), pieces.end(),
                                    [&](const auto& next) { return next->GetStartPoint() == end; }))
                << i;
            // Pieces must turn the same way as their arc.
            ASSERT_EQ(std::signbit(dynamic_cast<const qx2dArc<T>&>(*piece).GetSweepAngle()),
                      std::signbit(arc.GetSweepAngle()));
        }
    }
    EXPECT_GT(cutCount, 10000);

    this->left.clear(), this->right.clear();
    const qx2dLine<T> axis({0, -10}, {0, 10});
    // Arcs without a sweep are points, here (-2, 1) and (2, 1), and go to their side uncut. The
    // circle of radius 0 below lies on the splitter itself and goes to the left, which makes 2 and
    // 1.
    for (const T x : {-2, 2}) SplitArcByLine(qx2dArc<T>({x, 0}, 1, 90, 0), axis, this->left, this->right);
    SplitArcByLine(qx2dArc<T>({0, 0}, 0, 90, 360), axis, this->left, this->right);
    EXPECT_EQ(this->left.size(), 2);
    EXPECT_EQ(this->right.size(), 1);
}

TYPED_TEST(SplitByLine, LeavesWhatTouchesOnItsSide) {
    using T = TypeParam;
    const qx2dLine<T> axis({0, -20}, {0, 20});
    for (const T sweep : {360, 180, 90}) { // the middle of each arc lies on the axis
        // The leftmost point of this circle is (0, 3), and the mirrored one below touches the axis
        // there from the left. The arcs must stay whole, so the lists grow by one arc for each
        // sweep.
        SplitArcByLine(qx2dArc<T>({5, 3}, 5, 180 - sweep / 2, sweep), axis, this->left, this->right);
        SplitArcByLine(qx2dArc<T>({-5, 3}, 5, sweep / 2, -sweep), axis, this->left, this->right);
    }
    EXPECT_EQ(this->left.size(), 3);
    EXPECT_EQ(this->right.size(), 3);
    // Even the quarter reaches to 5 - 5 * cos(45) = 1.46, so a sliver near the axis would be
    // noticed.
    for (const auto& arc : this->right) EXPECT_GT(arc->GetBoundingBox().max.x, 1);
    // A short one lies nearly on the axis from its start to its middle, and touches it in between.
    const T shortSweep = this->isFloat ? T(0.6) : T(0.12);
    // It touches the axis after a quarter of its sweep, so start and middle are equally far from
    // it: 5 * (1 - cos(0.15)) is about 1.7e-5 in float, and in double about 7e-7. It still has to
    // stay in one piece on the right.
    SplitArcByLine(qx2dArc<T>({5, 3}, 5, 180 - shortSweep / 4, shortSweep), axis, this->left, this->right);
    EXPECT_EQ(this->right.size(), 4);

    for (int i = 0; i < 2000; ++i) { // lines that start on the splitter, as near as rounding allows
        // The end lies to the left of all these splitters. The start is rounded and may fall
        // slightly to either side, but that must not give a second piece on the right.
        const typename TestFixture::Point from(this->Random(-50, 0), this->Random(-50, 0)),
            to(this->Random(1, 50), this->Random(1, 50)), start = from + this->Random(0, 1) * (to - from),
                                                          end(-30, 60);
        this->left.clear(), this->right.clear();
        ASSERT_TRUE(SplitLineByLine({start, end}, {from, to}, this->left, this->right));
        ASSERT_EQ(this->left.size(), 1) << i;
        ASSERT_NEAR(this->left[0]->GetLength(), (end - start).Length(), 1e-3) << i;
    }
}

TYPED_TEST(SplitByLine, CutsArcsAtPoints) {
    using T = TypeParam;
    for (int i = 0; i < 1000; ++i) {
        // With a sweep of at least 20 degrees and a parameter from 0.1 to 0.9 the cut stays well
        // away from the ends, where cutting an arc is refused.
        const qx2dArc<T> arc({this->Random(-50, 50), 3}, this->Random(1, 100), this->Random(0, 360),
                             this->Random(20, 360) * (i % 2 ? 1 : -1));
        const T parameter = this->Random(T(0.1), T(0.9));
        misc::qxAutoPointer<qx2dGeometry<T>> first, second;
        SplitArcAtPoint(arc, qxGeometryEvaluator::GetPointFromParameter(arc, parameter), first, second);
        ASSERT_EQ(first->GetStartPoint(), arc.GetStartPoint());
        ASSERT_EQ(first->GetEndPoint(), second->GetStartPoint());
        ASSERT_EQ(second->GetEndPoint(), arc.GetEndPoint());
        // The parameter is a share of the length, so it gives the lengths of both parts directly.
        ASSERT_NEAR(first->GetLength(), parameter * arc.GetLength(), this->isFloat ? 1e-3 : 1e-9);
        ASSERT_NEAR(second->GetLength(), (1 - parameter) * arc.GetLength(), this->isFloat ? 1e-3 : 1e-9);
    }
}

TYPED_TEST(SplitByLine, DealsLinesOut) {
    using T = TypeParam;
    using Point = qxTPoint2d<T>;
    const qx2dLine<T> axis({0, -10}, {0, 10}); // x > 0 is right
    struct Case {
        Point start, end;
        std::vector<Point> left, right; // start and end of each piece
        // False for a line that shares a stretch with the splitter, which belongs to neither side.
        // Then both lists stay empty.
        bool isPossible = true;
    };
    // The splitter ends at y = 10. The line at y = 11 passes above it and is not cut; its middle
    // at x = 0.5 puts it on the right. From 9 to 30 a stretch is shared, but from 10 to 15 just a
    // point, so that line can be dealt out and goes to the left.
    const Case cases[] = {
        {{-1, 0}, {1, 0}, {{-1, 0}, {0, 0}}, {{0, 0}, {1, 0}}},
        {{3, 1}, {-1, 1}, {{0, 1}, {-1, 1}}, {{3, 1}, {0, 1}}},
        {{0, 1}, {5, 1}, {}, {{0, 1}, {5, 1}}},       // starts there
        {{-1, 11}, {2, 11}, {}, {{-1, 11}, {2, 11}}}, // beyond the segment the middle decides
        {{0, 2}, {0, -3}, {}, {}, false},
        {{0, 9}, {0, 30}, {}, {}, false},
        {{0, 12}, {0, 15}, {{0, 12}, {0, 15}}, {}}, // on one line, but apart
        {{0, 10}, {0, 15}, {{0, 10}, {0, 15}}, {}}, // sharing an end
        {{4, 4}, {4, 4}, {}, {{4, 4}, {4, 4}}},
    };
    // Puts the start and end of the pieces one after the other, the form in which the cases list
    // them.
    const auto getEnds = [](const qx2dPieces<T>& pieces) {
        std::vector<Point> ends;
        for (const auto& piece : pieces) {
            ends.push_back(piece->GetStartPoint());
            ends.push_back(piece->GetEndPoint());
        }
        return ends;
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(testing::Message() << c.start.x << ' ' << c.start.y << ' ' << c.end.x << ' ' << c.end.y);
        qx2dPieces<T> left, right;
        EXPECT_EQ(SplitLineByLine({c.start, c.end}, axis, left, right), c.isPossible);
        EXPECT_EQ(getEnds(left), c.left);
        EXPECT_EQ(getEnds(right), c.right);
    }
}

TYPED_TEST(SplitByLine, FindsWhereSegmentsMeet) {
    using T = TypeParam;
    using Points = std::vector<qxTPoint2d<T>>;
    struct Case {
        qx2dLine<T> second;
        // True just for a single common point. Segments on one line give false even when they
        // overlap, but then there are points, while a miss leaves the list empty. So a caller has
        // to look at both.
        bool isOnePoint;
        Points points;
    };
    const qx2dLine<T> first({0, 0}, {4, 0});
    const Case cases[] = {
        {{{1, -1}, {1, 1}}, true, {{1, 0}}}, {{{1, 1}, {1, 2}}, false, {}},
        {{{0, 1}, {4, 1}}, false, {}},       {{{2, 0}, {6, 0}}, false, {{0, 0}, {4, 0}}},
        {{{5, 0}, {6, 0}}, false, {}},
    };
    for (const Case& c : cases) {
        Points points;
        EXPECT_EQ(WMAdapter::IntersectSegments(first, c.second, points), c.isOnePoint);
        EXPECT_EQ(points, c.points);
    }
    // Coordinates too large to calculate with, infinite ones and those that are no number must
    // throw instead of passing for a miss.
    for (const T far : {std::numeric_limits<T>::max(), std::numeric_limits<T>::infinity(),
                        std::numeric_limits<T>::quiet_NaN()}) {
        Points points;
        EXPECT_THROW(WMAdapter::IntersectSegments(first, {{0, 0}, {0, far}}, points), misc::qxException);
    }
}

TYPED_TEST(SplitByLine, DealsOutlinesOut) {
    using T = TypeParam;
    // Takes elements made with new and hands them over to pointers that own them, in the order
    // given.
    const auto makeContour = [](auto... elements) {
        qx2dContour<T> contour;
        (contour.AddGeometry(misc::qxAutoPointer<qx2dGeometry<T>>(elements)), ...);
        return contour;
    };
    // The line lies on the splitter and cannot be split. The polyline gives two pieces on the left
    // and one on the right, as its way back crosses over, and the half circle in the inner contour
    // gives one on either side. That makes 3 and 2 without the line, and the options decide where
    // the line is added.
    const qx2dContour<T> outline =
        makeContour(new qx2dLine<T>({0, 0}, {0, 5}), new qx2dPolyLine<T>({{0, 5}, {-1, 5}, {1, 5}}),
                    new qx2dContour<T>(makeContour(new qx2dArc<T>({0, 0}, 1, 0, 180))));
    const auto split = [](const qx2dGeometry<T>& element, ImpossibleSplitOption impossible) {
        qx2dContour<T> left, right;
        // The visitor writes into left and right while it walks through the element, so they are
        // counted after AcceptVisitor.
        qx2dContourSplit<T> splitter(left, right, {{0, -10}, {0, 10}}, impossible);
        element.AcceptVisitor(splitter);
        return std::make_pair(left.GetElements().size(), right.GetElements().size());
    };
    using Sizes = std::pair<std::size_t, std::size_t>;
    EXPECT_EQ(split(outline, ImpossibleSplitOption::ToFirst), Sizes(4, 2));
    EXPECT_EQ(split(outline, ImpossibleSplitOption::ToSecond), Sizes(3, 3));
    EXPECT_EQ(split(outline, ImpossibleSplitOption::ToBoth), Sizes(4, 3));
    EXPECT_EQ(split(outline, ImpossibleSplitOption::Drop), Sizes(3, 2));
    const auto getText = [&](const qx2dGeometry<T>& element, ImpossibleSplitOption impossible) {
        return Thrown([&] { split(element, impossible); }).message;
    };
    EXPECT_EQ(getText(outline, ImpossibleSplitOption::Throw), u"Split geoemtry impossible");
    // The number stands for an option that the split does not know. It comes to light because the
    // outline holds a line that cannot be split.
    EXPECT_EQ(getText(outline, ImpossibleSplitOption(6)), u"Unknown type of impossible split option");
    EXPECT_EQ(getText(qx2dPoint<T>({1, 1}), ImpossibleSplitOption::Drop), u"Unable to split a point");
}
