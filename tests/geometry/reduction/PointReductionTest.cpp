/*
 * Shortens polylines with several reductions and checks how far the results stray and which points
 * survive, once in float and once in double. Noisy wavy circles come from a generator that starts
 * from the same seed in each test, so a failure repeats, while small polylines made by hand pin
 * down the exact choices. The curves are judged by distance: the given points must lie within the
 * tolerance of the reduced line, with a little room for rounding. The last test takes the sector
 * and the ray crossing by themselves.
 */
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/reduction/DirectionSector.h"
#include "geometry/reduction/DouglasPeuckerReduce.h"
#include "geometry/reduction/ReducePolyLineWithSectors.h"
#include "geometry/reduction/SimplifyPolyLine.h"
#include "geometry/reduction/SpikeMarks.h"
#include "tests/Thrown.h"

#include <cmath>
#include <gtest/gtest.h>
#include <random>

using namespace cadcam;

namespace {

template<class T> class PointReduction : public testing::Test {
protected:
    using Point = qxTPoint2d<T>;
    using Points = std::vector<Point>;
    using PolyLine = qx2dPolyLine<T>;

    T Random(T low, T high) { return std::uniform_real_distribution<T>(low, high)(random); }
    // The points go round a circle of radius 20 that swings in and out by 3. The last one stops a
    // step before the full turn, so the curve is open until a test calls Close().
    PolyLine RandomCurve(int count, T noise) {
        Points points;
        const T waves = this->Random(0, 6);
        for (int i = 0; i < count; ++i) {
            const T angle = T(2 * M_PI) * i / count, radius = 20 + 3 * std::sin(waves * angle);
            points.push_back({radius * std::cos(angle) + Random(-noise, noise),
                              radius * std::sin(angle) + Random(-noise, noise)});
        }
        return PolyLine(points);
    }
    static T GetDistance(const Point& point, const PolyLine& polyLine) {
        return std::sqrt(qxMinSquaredDistance::CalculateToGeometry(point, polyLine));
    }
    static Point Direction(T degrees) {
        return Point(std::cos(degrees * T(M_PI / 180)), std::sin(degrees * T(M_PI / 180)));
    }

    std::mt19937 random{1};
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(PointReduction, Precisions);

} // namespace

TYPED_TEST(PointReduction, StaysNearEveryPoint) {
    using T = TypeParam;
    using PolyLine = qx2dPolyLine<T>;
    // Two reductions return a new polyline and SimplifyPolyLine changes its argument, so the
    // lambdas bring them to one signature.
    const std::pair<const char*, void (*)(PolyLine&, T)> reductions[] = {
        {"split", [](PolyLine& p, T tolerance) { p = DouglasPeuckerReduce(p, tolerance); }},
        {"split inclusively",
         [](PolyLine& p, T tolerance) { p = DouglasPeuckerReduceRecursive(p, tolerance); }},
        {"sectors", SimplifyPolyLine<T>}};
    for (int i = 0; i < 200; ++i) {
        // The exponent is spread evenly, so small tolerances from 0.001 up come as often as large
        // ones. Noise of a third in both coordinates moves a point by less than half the
        // tolerance.
        const T tolerance = std::pow(T(10), this->Random(-3, 0));
        PolyLine polyLine = this->RandomCurve(200, tolerance / 3);
        if (i % 2) polyLine.Close();
        for (const auto& [name, reduce] : reductions) {
            PolyLine reduced(polyLine);
            reduce(reduced, tolerance);
            EXPECT_EQ(reduced.IsClosed(), polyLine.IsClosed()) << name;
            // Neighbours lie about 0.63 apart, so leaving one point out makes a chord of 1.26, and
            // on a radius of 20 that point is 1.26 * 1.26 / (8 * 20) = 0.01 away from it. Below
            // that, nearly all points may have to stay.
            if (tolerance > T(0.01)) {
                EXPECT_LT(reduced.GetPoints().size(), 190u) << name;
            }
            // A closed result may start at another point, as the square in the next test does.
            if (!polyLine.IsClosed()) {
                EXPECT_EQ(reduced.GetStartPoint(), polyLine.GetStartPoint()) << name;
                EXPECT_EQ(reduced.GetEndPoint(), polyLine.GetEndPoint()) << name;
            }
            for (const auto& point : polyLine.GetPoints())
                ASSERT_LE(this->GetDistance(point, reduced), tolerance + T(1e-5)) << name;
        }
    }
}

TYPED_TEST(PointReduction, SplitsWherePointsLieTooFar) {
    using T = TypeParam;
    using Points = typename TestFixture::Points;
    struct Case {
        Points points;
        T tolerance;
        // The two functions differ for a point exactly at the tolerance: the middle of bent is 1
        // away from its chord and stays in kept, but goes in keptInclusively.
        Points kept, keptInclusively;
    };
    const Points line{{0, 0}, {1, 0}, {2, 0}}, bent{{0, 0}, {1, 1}, {2, 0}},
        square{{1, 0}, {2, 0}, {2, 2}, {0, 2}, {0, 0}, {1, 0}};
    // The square starts in the middle of a side. That point goes, and the result starts at a
    // corner, (0, 0) or (2, 0) depending on the function. A closed triangle smaller than the
    // tolerance shrinks to one point, while an open segment keeps both ends even when it is
    // shorter than the tolerance.
    const Case cases[] = {
        {line, 0, line, {{0, 0}, {2, 0}}},
        {bent, 1, bent, {{0, 0}, {2, 0}}},
        {square, T(0.1), {{0, 0}, {2, 0}, {2, 2}, {0, 2}, {0, 0}}, {{2, 0}, {2, 2}, {0, 2}, {0, 0}, {2, 0}}},
        {{{0, 0}, {5, 0}, {0, 0}}, 1, {{0, 0}, {5, 0}}, {{0, 0}, {5, 0}, {0, 0}}},
        {{{0, 0}, {T(0.1), 0}, {0, T(0.1)}, {0, 0}}, 1, {{0, T(0.1)}}, {{0, 0}}},
        {{{0, 0}, {1, 0}}, 5, {{0, 0}, {1, 0}}, {{0, 0}, {1, 0}}},
        {{}, 1, {}, {}}};
    for (const Case& c : cases) {
        EXPECT_EQ(DouglasPeuckerReduce(qx2dPolyLine<T>(c.points), c.tolerance).GetPoints(), c.kept);
        EXPECT_EQ(DouglasPeuckerReduceRecursive(qx2dPolyLine<T>(c.points), c.tolerance).GetPoints(),
                  c.keptInclusively);
    }
}

TYPED_TEST(PointReduction, KeepsSpikes) {
    using T = TypeParam;
    // Out along the x axis, and back at the angle.
    const auto spike = [this](T degrees) {
        const qxTPoint2d<T> tip(10, 0), back = this->Direction(180 + degrees);
        return qx2dPolyLine<T>({{0, 0}, {5, 0}, tip, tip + back * 5, tip + back * 9, {1, -20}});
    };
    // At -5 the line turns back to the left, above the axis, and the tip and the end of the way
    // back are kept besides the two ends. At 5 it turns to the right, at 0 it runs back on itself,
    // and at -15 the spike is too wide, so just the ends remain.
    const std::tuple<T, std::vector<bool>> cases[] = {{-5, {1, 0, 1, 0, 1, 1}},
                                                      {5, {1, 0, 0, 0, 0, 1}},
                                                      {-15, {1, 0, 0, 0, 0, 1}},
                                                      {0, {1, 0, 0, 0, 0, 1}}};
    for (const auto& [degrees, isKept] : cases) {
        const SpikeMarks<T> marks = MarkSpikes(spike(degrees), T(0.1));
        EXPECT_EQ(marks.isKept, isKept) << degrees;
        // A kept point has a tolerance of zero and the others do not, so both lists must tell the
        // same story.
        for (std::size_t i = 0; i < isKept.size(); ++i) EXPECT_EQ(marks.tolerances[i] == 0, isKept[i]);
    }
    // The tip is about 10 away from the line between the ends, well within 20, so it survives
    // because of its mark. The four points are the marked ones.
    qx2dPolyLine<T> polyLine = spike(-5);
    SimplifyPolyLine(polyLine, T(20)); // a segment across it would do
    EXPECT_EQ(polyLine.GetPoints().size(), 4u);

    // Where a closed polyline starts, the tip has two positions.
    polyLine = qx2dPolyLine<T>({{10, 0}, {0, T(-0.5)}, {-5, 9}, {-9, 0}, {0, 0}, {10, 0}});
    // Forwards the tip is a right turn: the cross product of (10, 0) and (-10, -0.5) is -5.
    // Reversed it is a left turn and gets marked, at both of its positions.
    for (const bool isReversed : {false, true}) {
        const auto isKept = MarkSpikes(polyLine, T(0.01)).isKept;
        EXPECT_EQ(isKept.front(), isReversed);
        EXPECT_EQ(isKept.back(), isReversed);
        polyLine.Reverse();
    }
    // The vector holds three times false: here not even the ends are marked.
    EXPECT_EQ(MarkSpikes(qx2dPolyLine<T>({{0, 0}, {1, 0}, {0, T(0.01)}}), T(1)).isKept, std::vector<bool>(3));
}

// Moved points save more than given ones can.
TYPED_TEST(PointReduction, MovesPointsWithinTheTolerance) {
    using T = TypeParam;
    std::size_t moved = 0, given = 0;
    for (int i = 0; i < 200; ++i) {
        auto polyLine = this->RandomCurve(200, T(0.02));
        if (i % 2) polyLine.Close();
        const auto reduced = ReducePolyLineWithSectors(polyLine, T(0.1));
        // A curve without a result is left out of both sums, so they compare the same curves.
        if (!reduced) continue;
        EXPECT_EQ(reduced->IsClosed(), polyLine.IsClosed());
        for (const auto& point : polyLine.GetPoints())
            ASSERT_LE(this->GetDistance(point, *reduced), T(0.1001));
        moved += reduced->GetPoints().size();
        given += DouglasPeuckerReduce(polyLine, T(0.1)).GetPoints().size();
    }
    // Makes sure that enough curves gave a result for the comparison to mean something.
    EXPECT_GT(given, 3000u);
    EXPECT_LT(moved, given * 9 / 10);
    const qx2dPolyLine<T> tiny({{0, 0}, {T(0.01), 0}, {0, T(0.01)}, {0, 0}});
    EXPECT_EQ(ReducePolyLineWithSectors(tiny, T(1))->GetPoints().size(), 1u);
}

TYPED_TEST(PointReduction, LooksBetweenDirections) {
    using T = TypeParam;
    // 0.6 is the sine of the half angle, so its tangent is 0.6 / 0.8. At x = 5, which is 4 from
    // the tip, the sector reaches from 1 - 3 = -2 to 1 + 3 = 4.
    const auto sector = MakeSector<T>({1, 1}, {5, 0}, T(0.6)); // slopes of 3/4
    const std::pair<qxTPoint2d<T>, bool> points[] = {{{1, 1}, true},        {{5, T(3.9)}, true},
                                                     {{5, T(4.1)}, false},  {{5, T(-1.9)}, true},
                                                     {{5, T(-2.1)}, false}, {{-3, 1}, false}};
    for (const auto& [point, isInside] : points) EXPECT_EQ(IsPointInSector(sector, point), isInside);

    struct Case {
        qxTPoint2d<T> direction, center;
        std::optional<std::pair<T, T>> crossing; // at these places on the x axis
    };
    // With the centre 3 off the axis and a radius of 5 half the chord is 4, hence 10 - 4 and 10 +
    // 4. At 5 off both places coincide, at 6 there are none. A start within the circle is itself
    // the near place.
    const Case cases[] = {{{2, 0}, {10, 0}, {{5, 15}}},  {{2, 0}, {10, 3}, {{6, 14}}},
                          {{2, 0}, {10, 5}, {{10, 10}}}, {{2, 0}, {10, 6}, {}},
                          {{2, 0}, {1, 0}, {{0, 5}}},    {{-2, 0}, {10, 3}, {{6, 14}}}};
    for (const Case& c : cases) {
        const auto crossing = CrossRayWithCircle<T>({0, 0}, c.direction, c.center, 5);
        ASSERT_EQ(bool(crossing), bool(c.crossing));
        if (!crossing) continue;
        EXPECT_LT((crossing->near - qxTPoint2d<T>(c.crossing->first, 0)).Length(), 1e-5);
        EXPECT_LT((crossing->far - qxTPoint2d<T>(c.crossing->second, 0)).Length(), 1e-5);
    }
    EXPECT_EQ(MessageOf([] {
                  CrossRayWithCircle<T>({0, 0}, {0, 0}, {1, 1}, 1);
              }),
              "Can`t use zero length crossing ray");
}
