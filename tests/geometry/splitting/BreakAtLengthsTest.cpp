/*
 * Cuts contours and polylines at lengths measured along them, and splits contours by the kind of
 * their elements, into straight runs and at loops. Random outlines are cut and then walked piece
 * by piece beside the original, while the other tests use figures whose lengths and points can be
 * counted by hand. The fixture takes its random numbers, lines, arcs and contours from
 * OutlinePieces. Except for the straight runs, the tests run in float and double.
 */
#include "geometry/splitting/BreakAtLengths.h"

#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/splitting/SplitPolyLineAtLoops.h"
#include "tests/Thrown.h"
#include "tests/geometry/joining/OutlinePieces.h"

using namespace cadcam;
using namespace cadcam::qx2dContourUtils;

namespace {

template<class T> class BreakAtLengthsOf : public OutlinePieces<T> {
protected:
    using Contour = qx2dContour<T>;
    // Has a length of 40, with corners at 10, 20 and 30, on which the expected lengths below rely.
    static Contour Square() { return Contour(qx2dPolyLine<T>({{0, 0}, {10, 0}, {10, 10}, {0, 10}, {0, 0}})); }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(BreakAtLengthsOf, Precisions);

} // namespace

TYPED_TEST(BreakAtLengthsOf, Outlines) {
    using T = TypeParam;
    const T tolerance = this->isFloat ? T(2e-3) : T(1e-9);
    for (int i = 0; i < 300; ++i) {
        qx2dContour<T> outline = this->RandomOutline({this->Random(-50, 50), 3}, this->Random(1, 50));
        if (i % 2) outline.Reverse();
        const T total = outline.GetLength();
        std::vector<T> lengths;
        for (int k = 0; k < 6; ++k) lengths.push_back(this->Random(0, total));
        // The walk below goes through the lengths once, from front to back, so they have to be in
        // order.
        std::sort(lengths.begin(), lengths.end());
        const auto broken = BreakAtLengths(outline, lengths);
        ASSERT_NEAR(broken.GetLength(), total, tolerance) << i;
        ASSERT_TRUE(broken.IsClosed()) << i;
        T walked = 0;
        auto next = lengths.begin();
        for (const auto& piece : broken.GetElements()) {
            // The middle of a piece must lie where the outline is after the same way. Comparing
            // just the ends would miss an arc that goes round the other side of its circle.
            const auto middle = walked + piece->GetLength() / 2;
            ASSERT_LT((qxGeometryEvaluator::GetPointFromParameter(std::as_const(*piece), T(0.5)) -
                       qxGeometryEvaluator::GetPointFromParameter(outline, middle / total))
                          .Length(),
                      tolerance)
                << i;
            walked += piece->GetLength();
            // A length that the walk has passed without a piece ending there got no cut. It is
            // reported and skipped, so that it does not hold up the lengths after it.
            while (next != lengths.end() && *next < walked - tolerance) {
                ADD_FAILURE() << i << " no cut at " << *next;
                ++next;
            }
            if (next != lengths.end() && std::abs(*next - walked) <= tolerance) ++next;
        }
    }
}

// The ends of a tiny piece have the same direction from the centre.
TYPED_TEST(BreakAtLengthsOf, ArcsNextToTheirEnds) {
    using T = TypeParam;
    // This is a sixth of the circle, where the first arc ends and the second one starts.
    const T radius = 7, length = radius * T(M_PI) / 3;
    for (const T sweep : {-60, 60}) {
        const auto arcs = this->ContourOf(
            {this->Arc({0, 0}, radius, 0, sweep), this->Arc({0, 0}, radius, sweep > 0 ? 60 : 300, sweep)});
        for (int steps = 1; steps < 12; ++steps) {
            T cut = length;
            // Moves the cut to the next larger number, so it lies 1 to 11 of the smallest possible
            // steps behind the joint.
            for (int i = 0; i < steps; ++i) cut = std::nextafter(cut, T(100));
            // If such a piece were taken for a full circle, the sum would grow by 2 * pi * 7,
            // about 44.
            EXPECT_NEAR(BreakAtLengths(arcs, {cut}).GetLength(), 2 * length, 1e-4) << steps;
        }
    }
}

// Behind a long way, rounding makes them look longer than the tolerance.
TYPED_TEST(BreakAtLengthsOf, ElementsTooShortForAPiece) {
    using T = TypeParam;
    // The last segment is just below Eps, and the way before it is long enough for rounding to
    // matter in the given precision.
    const T way = this->isFloat ? 20 : 10000, shortest = qxTraits<T>::Eps * T(0.99);
    const qx2dPolyLine<T> polyLine({{0, 0}, {way, 0}, {way, shortest}});
    const qx2dContour<T> broken = BreakAtLengths(qx2dContour<T>(polyLine), {5});
    // The cut at 5 makes two elements out of the long line, and the short one is gone: the length
    // is exactly that of the way.
    EXPECT_EQ(broken.GetElements().size(), 2u);
    EXPECT_EQ(broken.GetLength(), way);
    EXPECT_EQ(BreakAtLengths(polyLine, {5}).GetPoints().size(), 3u);
}

TYPED_TEST(BreakAtLengthsOf, ClosedContours) {
    using T = TypeParam;
    // The outline is closed, so its start is no cut of its own: the piece across it is joined and
    // comes first. Cuts at 5 and 10 give 30 + 5 = 35 and then 5. A single cut leaves the whole 40,
    // repeated cuts count once, and lengths beyond 40 are ignored. Cuts at 0 or 40 do count, as 0
    // and 20 show.
    const struct {
        std::vector<T> cuts, lengths;
    } cases[] = {
        {{}, {40}},           {{50}, {40}},           {{0}, {40}},
        {{5}, {40}},          {{5, 25}, {20, 20}},    {{0, 20}, {20, 20}},
        {{20, 40}, {20, 20}}, {{5, 5, 25}, {20, 20}}, {{5, 10, 50}, {35, 5}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        std::vector<T> lengths;
        for (const auto& part : SplitByLengths(this->Square(), c.cuts)) {
            lengths.push_back(part.GetLength());
            EXPECT_TRUE(part.IsValid(0));
        }
        EXPECT_EQ(lengths, c.lengths);
    }
    // The first piece starts at the last cut: 25 is 5 behind the corner (10, 10), on the way to
    // (0, 10).
    EXPECT_EQ(SplitByLengths<T>(this->Square(), {5, 25})[0].GetStartPoint(), qxTPoint2d<T>(5, 10));
}

TYPED_TEST(BreakAtLengthsOf, PolyLinesAndSingleElements) {
    using T = TypeParam;
    using Points = std::vector<qxTPoint2d<T>>;
    // The length 30 lies beyond the end and adds no point.
    EXPECT_EQ(BreakAtLengths(qx2dPolyLine<T>({{0, 0}, {10, 0}}), {4, 30}).GetPoints(),
              (Points{{0, 0}, {4, 0}, {10, 0}}));
    EXPECT_TRUE(BreakAtLengths(qx2dPolyLine<T>(), {4}).GetPoints().empty());
    const qx2dLine<T> line({0, 0}, {10, 0});
    // The two numbers are where the part starts and ends, not its start and length. A range behind
    // the end gives no geometry.
    EXPECT_EQ(GetSubGeometry<T>(line, 2, 5)->GetEndPoint(), qxTPoint2d<T>(5, 0));
    EXPECT_FALSE(GetSubGeometry<T>(line, 11, 12));
    EXPECT_FALSE(GetSubGeometry<T>(qx2dLine<T>(), 0, 0));
}

TYPED_TEST(BreakAtLengthsOf, KindsOfElements) {
    using T = TypeParam;
    const auto line = [](T x) { return TestFixture::Line({x, 0}, {x + 1, 0}); };
    const auto arc = TestFixture::Arc({3, 1}, 1, 270, 90);
    // The elements do not join up, as the second line ends at (2, 0) and the arc starts at (3, 0),
    // so kinds alone decide. Lines in a row stay together, two arcs in a row do not, and the line
    // without length is dropped, which leaves 3 of the last 4.
    const auto parts = SplitOnHomogeneousContours(TestFixture::ContourOf(
        {line(0), line(1), arc, arc, TestFixture::Line({5, 0}, {5, 0}), line(5), line(6), line(7)}));
    std::vector<std::size_t> counts;
    for (const auto& part : parts) counts.push_back(part.GetElements().size());
    EXPECT_EQ(counts, (std::vector<std::size_t>{2, 1, 1, 3}));
    EXPECT_EQ(MessageOf([] {
                  SplitOnHomogeneousContours(TestFixture::ContourOf({misc::MakeAuto<qx2dPoint<T>>()}));
              }),
              "cadcam::qx2dContourUtils::SplitOnHomogeneousContours: Unexpected geometry type.");
}

using BreakAtLengthsOfDouble = BreakAtLengthsOf<double>;
TEST_F(BreakAtLengthsOfDouble, StraightRuns) {
    const auto count = [](const qx2dContour<double>& contour) {
        std::vector<std::size_t> counts;
        for (const auto& run : GetSubPolys(contour)) counts.push_back(run.GetPoints().size());
        return counts;
    };
    using Counts = std::vector<std::size_t>;
    const auto quarter = [](double start) { return Arc({0, 0}, 5, start, 90); };
    EXPECT_EQ(count(Square()), Counts{5});
    // The arcs separate the runs and add no points to them: one line gives 2 points, two joined
    // lines give 3.
    EXPECT_EQ(count(ContourOf({Line({9, 0}, {5, 0}), quarter(0), quarter(90), Line({-5, 0}, {-9, 0}),
                               Line({-9, 0}, {-9, 5})})),
              (Counts{2, 3}));
    EXPECT_EQ(count(ContourOf({quarter(0), quarter(90)})), Counts{});
    EXPECT_EQ(MessageOf([&] {
                  // The first quarter ends at (0, 5) and the second starts at (-5, 0), and such a
                  // gap is refused.
                  count(ContourOf({quarter(0), quarter(180)}));
              }),
              "cadcam::qx2dContourUtils::GetSubPolys: Discontinuous contours are not supported");
    EXPECT_EQ(GetSubPolys(qx3dContour<double>(qx3dPolyLine<double>({{0, 0, 1}, {1, 0, 2}, {1, 1, 3}})))[0]
                  .GetEndPoint()
                  .z,
              3);
}

TYPED_TEST(BreakAtLengthsOf, Loops) {
    using T = TypeParam;
    using Points = std::vector<qxTPoint2d<T>>;
    const struct {
        Points polyLine;
        // Pieces are made of given points, without the crossing itself. In the second case the
        // segment to point 4 crosses the first segment, so the piece ends at 4. In the fifth the
        // crossed segment starts at point 1, so the way before it becomes a piece of its own.
        std::vector<std::size_t> ends; // of the pieces, as positions in the polyline
    } cases[] = {
        {{{0, 0}, {4, 0}, {2, 2}}, {2}},
        {{{0, 0}, {4, 0}, {4, 2}, {2, 2}, {2, -2}, {6, -2}}, {4, 5}},
        {{{0, 0}, {4, 0}, {4, 2}, {2, 2}, {2, -2}}, {4}},
        {{{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}}, {4}},
        {{{-9, 0}, {0, 0}, {4, 0}, {4, 2}, {2, 2}, {2, -2}, {6, -2}, {6, -9}}, {1, 5, 7}},
        {{{0, 0}, {10, 0}, {10, 4}, {8, 4}, {8, 2}, {9, 2}, {9, 3}, {T(7.5), 3}, {5, 3}, {5, -2}, {12, -2}},
         {3, 7, 10}},
        {{{0, 0}, {4, 0}, {4, 2}, {2, 0}, {1, -3}, {0, -3}}, {3, 5}}, // only touches
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        std::vector<qx2dPolyLine<T>> pieces(1); // is filled when there is but one
        SplitPolyLineAtLoops(qx2dPolyLine<T>(c.polyLine), pieces, T(0));
        // With several pieces the first entry stays empty and would shift the others.
        if (pieces.front().GetPoints().empty()) pieces.erase(pieces.begin());
        ASSERT_EQ(pieces.size(), c.ends.size());
        std::size_t start = 0;
        // Neighbouring pieces share a point, so the next one starts at the position where this one
        // ended.
        for (std::size_t i = 0; i < pieces.size(); start = c.ends[i++])
            EXPECT_EQ(pieces[i].GetPoints(),
                      Points(c.polyLine.begin() + start, c.polyLine.begin() + c.ends[i] + 1));
    }
}
