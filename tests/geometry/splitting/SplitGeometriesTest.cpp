/*
 * Splits plane and space elements at the points where they meet, in float and double, and checks
 * what comes out. A table of small cases fixes the exact pieces, their order and the number of
 * points. Random elements then check properties instead: the total length survives, pieces end
 * exactly on listed points, and pieces of lines meet only near their ends. The last test takes the
 * set of unique points by itself and shows how coordinates are merged on each axis, which also
 * explains why ends in the table move slightly.
 */
#include "geometry/contour/CalculateIntersections.h"
#include "geometry/contour/GeometryConversion.h"
#include "geometry/core/qxGeometryUtils.h"
#include "geometry/splitting/qxSplitGeometries.h"
#include "geometry/splitting/qxUniquePointsSet.h"
#include "tests/Thrown.h"

#include <gtest/gtest.h>
#include <random>

using namespace cadcam;

namespace {

// gtest builds a new fixture for each test, so each one starts from the same seed and its random
// numbers don't depend on which tests ran before.
template<class T> class SplitGeometries : public testing::Test {
protected:
    using Point = qxTPoint2d<T>;
    using Line = qx2dLine<T>;
    using Arc = qx2dArc<T>;
    using Pointer = misc::qxAutoPointer<qx2dGeometry<T>>;
    // How far a computed position may be off. It follows the precision of T, so it is no splitting
    // tolerance.
    static constexpr T eps = std::is_same_v<T, float> ? T(1e-5) : T(1e-12);

    T Random(T low, T high) { return std::uniform_real_distribution<T>(low, high)(random); }
    // Braces evaluate from left to right, so x is drawn before y with any compiler.
    Point RandomPoint(T size) { return {Random(0, size), Random(0, size)}; }

    std::mt19937 random{11};
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(SplitGeometries, Precisions);

} // namespace

TYPED_TEST(SplitGeometries, CutsElementsWhereverTheyMeet) {
    using Test = SplitGeometries<TypeParam>;
    using Point = typename Test::Point;
    using Line = typename Test::Line;
    using Arc = typename Test::Arc;
    using Pointer = typename Test::Pointer;
    struct Case {
        const char* name;
        std::vector<Pointer> elements;
        // A list of n joints stands for n - 1 pieces, each running from one joint to the next in
        // the direction of the element. Elements that should leave no piece are not listed.
        std::vector<std::pair<std::size_t, std::vector<Point>>> pieces; // by element: start, joints, end
        // Points that several pieces share count once: two crossing lines have four ends and one
        // crossing, which makes 5.
        std::size_t pointCount;
    };
    const auto line = [](Point from, Point to) { return Pointer(new Line(from, to)); };
    const auto at = [](double x, double y) { return Point(TypeParam(x), TypeParam(y)); };
    const auto point = [&](double x, double y) { return Pointer(new qx2dPoint<TypeParam>(at(x, y))); };
    // All cases use a tolerance of 0.01. Overlapping lines are also cut in the middle of the
    // shared stretch, 5 to 10, hence 7.5. The circle is cut where it reaches its extreme x and y.
    // In the last case y values within 0.01 of the smallest in their group take that value: the
    // arc ends at y = -0.0040 and joins -0.0135, while its start at 0 joins -0.003. In the same
    // way x = 1 becomes 0.995.
    const Case cases[] = {
        {"nothing", {}, {}, 0},
        {"alone", {line({4, 1}, {0, 0})}, {{0, {{4, 1}, {0, 0}}}}, 2},
        {"crossing",
         {line({0, 0}, {4, 4}), line({4, 0}, {0, 4})},
         {{0, {{0, 0}, {2, 2}, {4, 4}}}, {1, {{4, 0}, {2, 2}, {0, 4}}}},
         5},
        {"ending on another",
         {line({0, 0}, {4, 0}), line({2, 0}, {2, 4})},
         {{0, {{0, 0}, {2, 0}, {4, 0}}}, {1, {{2, 0}, {2, 4}}}},
         4},
        {"overlapping",
         {line({0, 0}, {10, 0}), line({15, 0}, {5, 0})},
         {{0, {{0, 0}, {5, 0}, {7.5, 0}, {10, 0}}}, {1, {{15, 0}, {10, 0}, {7.5, 0}, {5, 0}}}},
         5},
        {"nearly level", {line({0, 0}, {10, TypeParam(0.005)})}, {{0, {{0, 0}, {10, 0}}}}, 2},
        {"points cut and are no pieces",
         {point(1, 0), line({3, 0}, {3, 0}), line({0, 0}, {4, 0})},
         {{2, {{0, 0}, {1, 0}, {3, 0}, {4, 0}}}},
         4},
        {"circle",
         {Pointer(new Arc({0, 0}, 1, 90, -360))},
         {{0, {{0, 1}, {1, 0}, {0, -1}, {-1, 0}, {0, 1}}}},
         4},
        {"arc met by its twin",
         {Pointer(new Arc({0, 0}, 1, 0, 90)), Pointer(new Arc({0, 0}, 1, 90, -90))},
         {{0, {{1, 0}, {0, 1}}}, {1, {{0, 1}, {1, 0}}}},
         2},
        {"starting shortly before another's end",
         {line({0, 5}, at(0.1, 0)), line({0, 0}, {10, 0})},
         {{0, {{0, 5}, at(0.1, 0)}}, {1, {{0, 0}, at(0.1, 0), {10, 0}}}},
         4},
        {"nearly a circle, with ends that the points move",
         {Pointer(new Arc({0, 0}, 1, 0, TypeParam(359.77))), point(0.995, -0.0135), point(0.995, -0.003)},
         {{0, {at(0.995, -0.003), {0, 1}, at(-1, -0.003), {0, -1}, at(0.995, -0.0135)}}},
         5},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // The stray point must be gone afterwards, or each count would be one too high.
        std::vector<Point> points{{9, 9}};
        const auto pieces = qxSplitGeometries::SplitGeometries(c.elements, TypeParam(0.01), &points);
        EXPECT_EQ(points.size(), c.pointCount);
        // One iterator runs through all the expected elements, so the pieces must come in the
        // order of their elements and, within an element, from its start to its end.
        auto piece = pieces.begin();
        for (const auto& [index, joints] : c.pieces)
            for (std::size_t i = 1; i < joints.size(); ++i, ++piece) {
                // Has to stop the test, because the next lines dereference the iterator.
                ASSERT_NE(piece, pieces.end());
                EXPECT_EQ(piece->sourceIndex, index);
                EXPECT_LT((piece->geometry->GetStartPoint() - joints[i - 1]).Length(), this->eps);
                EXPECT_LT((piece->geometry->GetEndPoint() - joints[i]).Length(), this->eps);
            }
        // Catches surplus pieces, which the loop above doesn't see.
        EXPECT_EQ(piece, pieces.end());
    }
    // A polyline isn't split into its segments but refused, even when it is empty.
    const std::vector<Pointer> wrong{Pointer(new qx2dPolyLine<TypeParam>)};
    EXPECT_EQ(Thrown([&] { qxSplitGeometries::SplitGeometries(wrong, TypeParam(1)); }).message,
              u"Not implemented");
}

// Whatever the size of the elements and the tolerance: pieces share the points where they meet, bulge out of
// no box, and nothing is lost.
TYPED_TEST(SplitGeometries, LosesNothing) {
    using Test = SplitGeometries<TypeParam>;
    using T = TypeParam;
    for (int run = 0; run < 3000; ++run) {
        // The exponent is drawn evenly, so small sizes are as frequent as large ones. The
        // tolerance may exceed the size, as with 1e-2 and 1e-4, and then whole elements can shrink
        // to a point.
        const T size = std::pow(T(10), this->Random(-4, 3)),
                tolerance = std::is_same_v<T, float> ? T(1e-3) : std::pow(T(10), this->Random(-8, -2));
        // Another pointer type than in the table above, so the splitting has to accept both.
        std::vector<boost::shared_ptr<qx2dGeometry<T>>> elements;
        // About half of the elements are lines, and about a third of the arcs are full circles.
        // The order in which constructor arguments are evaluated is left to the compiler, so a run
        // number names the same elements only with the same compiler.
        for (int i = 0; i < 8; ++i)
            if (this->random() % 2)
                elements.emplace_back(new
                                      typename Test::Line(this->RandomPoint(size), this->RandomPoint(size)));
            else
                elements.emplace_back(new typename Test::Arc(
                    this->RandomPoint(size), this->Random(size / 1000, size), this->Random(0, 360),
                    this->random() % 3 ? this->Random(-360, 360) : T(360)));
        std::vector<qxTPoint2d<T>> points;
        const auto pieces = qxSplitGeometries::SplitGeometries(elements, tolerance, &points);

        // Both start at zero, and an element that vanished stays there. It passes below only if it
        // was short compared with the tolerance.
        std::vector<T> lengths(elements.size()), counts(elements.size());
        for (const auto& [piece, index] : pieces) {
            lengths[index] += piece->GetLength();
            ++counts[index];
            ASSERT_TRUE(qxGeometryUtils::IsBoundingBoxSpannedByEndPoints(*piece)) << run;
            // The comparison is exact: an end that is merely close to a listed point fails.
            ASSERT_NE(std::find(points.begin(), points.end(), piece->GetStartPoint()), points.end());
            ASSERT_NE(std::find(points.begin(), points.end(), piece->GetEndPoint()), points.end());
        }
        // Moving ends to shared points changes lengths, so the margin grows with the number of
        // pieces. Three pieces at a tolerance of 0.001 may differ by 8 * 0.001 * 4 = 0.032, plus a
        // little for rounding.
        for (std::size_t i = 0; i < elements.size(); ++i)
            ASSERT_NEAR(lengths[i], elements[i]->GetLength(),
                        1e-6 + 8 * tolerance * (counts[i] + 1) + elements[i]->GetLength() * this->eps)
                << run << ' ' << i;
    }
}

TYPED_TEST(SplitGeometries, LeavesNoCrossings) {
    using Test = SplitGeometries<TypeParam>;
    using T = TypeParam;
    const T tolerance = T(1e-3);
    std::vector<typename Test::Pointer> lines;
    for (int i = 0; i < 60; ++i)
        lines.emplace_back(new typename Test::Line(this->RandomPoint(10), this->RandomPoint(10)));
    const auto pieces =
        qxSplitGeometries::GetGeometries(qxSplitGeometries::SplitGeometries(lines, tolerance));
    // Without any cut there would be 60 pieces, and the loops below would have little to check.
    EXPECT_GT(pieces.size(), 500);
    for (const auto& a : pieces)
        for (const auto& b : pieces) {
            // Both loops walk the same list, so a piece meets itself once and is skipped by its
            // address.
            if (a.Get() == b.Get()) continue;
            ASSERT_TRUE(qxGeometryUtils::IsLine<T>(*a));
            const qx2dGeometry<T>&first = *a, &second = *b;
            for (const auto& meeting : CalculateIntersections(first, second)) {
                // Only the ends of the first piece are looked at. Each pair comes up in both
                // orders, so a meeting has to be near an end of either piece.
                const T toEnd = std::min((meeting.point - first.GetStartPoint()).Length(),
                                         (meeting.point - first.GetEndPoint()).Length());
                ASSERT_LT(toEnd, 10 * tolerance);
            }
        }
}

TYPED_TEST(SplitGeometries, CutsLinesOfSpaceAsSeenFromAbove) {
    using T = TypeParam;
    using Point = qxTPoint3d<T>;
    using Pointer = misc::qxAutoPointer<qx3dGeometry<T>>;
    // From above, the first and third line cross at (3, 4), halfway along the first. The upright
    // second line is a mere point there and lies off the others, so it neither cuts nor leaves a
    // piece.
    const std::vector<Pointer> elements{Pointer(new qx3dLine<T>(Point(0, 0, 5), Point(6, 8, 9))),
                                        Pointer(new qx3dLine<T>(Point(1, 1, 0), Point(1, 1, 7))),
                                        Pointer(new qx3dLine<T>(Point(3, 9, 1), Point(3, -1, 1)))};
    const auto pieces = qxSplitGeometries::SplitGeometries(elements, T(1e-4));
    // Heights play no part in finding the crossing, and each line keeps its own: 7 on the first, 1
    // on the third.
    const std::pair<std::size_t, std::array<Point, 2>> expected[] = {{0, {{{0, 0, 5}, {3, 4, 7}}}},
                                                                     {0, {{{3, 4, 7}, {6, 8, 9}}}},
                                                                     {2, {{{3, 9, 1}, {3, 4, 1}}}},
                                                                     {2, {{{3, 4, 1}, {3, -1, 1}}}}};
    ASSERT_EQ(pieces.size(), std::size(expected));
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        EXPECT_EQ(pieces[i].sourceIndex, expected[i].first);
        EXPECT_LT((pieces[i].geometry->GetStartPoint() - expected[i].second[0]).Length(), this->eps);
        EXPECT_LT((pieces[i].geometry->GetEndPoint() - expected[i].second[1]).Length(), this->eps);
    }
    // Even an arc that lies flat in the plane is refused when it comes as an element of space.
    const std::vector<Pointer> arcs{Pointer(new qx3dArc<T>(Convert2dTo3d(qx2dArc<T>({0, 0}, 1, 0, 90))))};
    EXPECT_EQ(Thrown([&] { qxSplitGeometries::SplitGeometries(arcs, T(1)); }).message,
              u"cadcam::qxSplitGeometries::Get2dGeometry: qxSplitGeometries: Unexpected 3d type");
}

TYPED_TEST(SplitGeometries, UnifyPointsOnEachAxis) {
    using T = TypeParam;
    using Point = qxTPoint2d<T>;
    // With a tolerance of 1, a group reaches 1 up from its smallest value. The x values 0 and 0.5
    // become 0, and 1.25 starts a new group although it is only 0.75 from 0.5.
    qxUniquePointsSet<T> set(1);
    // Nothing can be looked up before Finalize.
    EXPECT_ANY_THROW(set.Find({0, 0}));
    for (const T x : {1.75, 0., 1.25, 0.5}) set.Insert({x, 3});
    set.Insert({5, T(2.5)});
    // Values that can't be ordered or grouped are refused and leave no trace in the points below.
    EXPECT_ANY_THROW(set.Insert({0, std::numeric_limits<T>::quiet_NaN()}));
    EXPECT_ANY_THROW(set.Insert({std::numeric_limits<T>::infinity(), 0}));
    set.Finalize();
    // Five inserted points become three, sorted by x. The y values 2.5 and 3 both become 2.5.
    EXPECT_EQ(set.GetPoints(), (std::vector<Point>{{0, 2.5}, {1.25, 2.5}, {5, 2.5}}));
    EXPECT_EQ(set.Find({T(1.75), 3}), Point(1.25, 2.5));
    // The points at x = 0 and x = 5 lie on the border of the box and don't count as inside.
    EXPECT_EQ(set.GetPointsInBox({{0, 0}, {5, 9}}), (std::vector<Point>{{1.25, 2.5}}));
    // Values that belong to no group can't be found: -1 is below them all, and y = 4 is above 2.5
    // + 1.
    EXPECT_ANY_THROW(set.Find({-1, 3}));
    EXPECT_ANY_THROW(set.Find({5, 4}));
    // Finalize closes the set for good, even for a point that would fit a group.
    EXPECT_ANY_THROW(set.Insert({0, 0}));
}
