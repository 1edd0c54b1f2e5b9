/*
 * Checks, in float and double, how CloseGaps makes the elements of a contour meet. Random outlines
 * are shaken by less than the tolerance and must come back closed with nearly the same area, while
 * small handmade contours pin down the number of elements, the length and the end points. Further
 * cases look at arcs near a full turn, nested contours, polylines and the warning for a result
 * without elements.
 */
#include "geometry/joining/qx2dContourGapCloser.h"
#include "platform/DebugOutput.h"
#include "tests/geometry/joining/OutlinePieces.h"

using namespace cadcam;
using qx2dContourGapCloser::CloseGaps;

namespace {

template<class T> class GapCloser : public OutlinePieces<T> {};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(GapCloser, Precisions);

// Lives outside the test so that the listener can count without capturing anything.
int warnings;

} // namespace

TYPED_TEST(GapCloser, LetsOutlinesMeetExactly) {
    using T = TypeParam;
    const T tolerance = T(0.01);
    for (int i = 0; i < 1000; ++i) {
        const bool mayChangeArcs = i % 2;
        const auto outline = this->RandomOutline({this->Random(-50, 50), this->Random(-50, 50)}, 20);
        // Either end at a joint strays by up to 0.0033, so a gap is at most 0.0067 wide and stays
        // below the tolerance of 0.01.
        const auto closed = CloseGaps(this->Shake(outline, tolerance / 3), tolerance, mayChangeArcs);
        ASSERT_TRUE(closed.IsClosed());
        // The area changes by about the length of the outline times the distance it moves; a
        // circle of radius 20 is about 126 long.
        EXPECT_NEAR(GetContourSignedArea(closed), GetContourSignedArea(outline), 130 * tolerance);
        if (mayChangeArcs) {
            EXPECT_EQ(closed.GetElements().size(), outline.GetElements().size());
        }
    }
}

TYPED_TEST(GapCloser, BridgesWideGapsAndLeavesOutTinyElements) {
    using T = TypeParam;
    const auto line = [this](T x0, T y0, T x1, T y1) { return this->Line({x0, y0}, {x1, y1}); };
    const T tolerance = T(0.1);
    const auto tiny = [&](T x) { return line(x, 0, x + T(0.09), 0); };
    struct Case {
        std::vector<misc::qxAutoPointer<qx2dGeometry<T>>> elements;
        std::size_t count;
        T length;
    };
    // In the first case a gap of 2 gets a bridge, hence 3 elements. In the second the tiny line
    // goes, and the 0.09 it leaves is closed without a bridge. Three tiny lines become a single
    // one from 0 to 2.09. The half circle is 0.157 long, but its ends are just 0.1 apart, so it
    // gives way to a bridge from 1 to 2.
    const Case cases[] = {
        {{line(0, 0, 1, 0), line(3, 0, 4, 0)}, 3, 4},
        {{line(0, 0, 1, 0), tiny(1), line(T(1.09), 0, 2, 0)}, 2, 2},
        {{tiny(0), tiny(1), tiny(2)}, 1, T(2.09)},
        {{line(0, 0, 1, 0), this->Arc({2, 0}, T(0.05), 180, 180), line(2, 0, 3, 0)}, 3, 3},
        {{line(0, 0, 9, 0), this->Arc({9, 0}, 50, 0, T(0.09))}, 2, 59}, // shorter than the tolerance
        {{this->ArcOverChord({0, 0}, {3, 0}, T(1e-5)), this->ArcOverChord({3, 0}, {3, 4}, T(1e-5))}, 2, 7},
        {{line(0, 0, 1, 0), this->Line({1, 0}, {1, 0}), line(1, 0, 1, 1)}, 2, 2}};
    for (const Case& c : cases) {
        const auto closed = CloseGaps(this->ContourOf(c.elements), tolerance, true);
        EXPECT_EQ(closed.GetElements().size(), c.count);
        EXPECT_TRUE(closed.IsValid(0));
        // The ends of the contour hold even where the first or last element itself is left out, as
        // with the three tiny lines.
        EXPECT_EQ(closed.GetStartPoint(), c.elements.front()->GetStartPoint());
        EXPECT_EQ(closed.GetEndPoint(), c.elements.back()->GetEndPoint());
        EXPECT_NEAR(closed.GetLength(), c.length, c.length > 10 ? 1 : T(1e-5));
    }
}

TYPED_TEST(GapCloser, WarnsWhenNothingIsLeft) {
    using T = TypeParam;
    warnings = 0;
    platform::SetDebugOutputListener([](const misc::qxstring& text) {
        ++warnings;
        EXPECT_EQ(text.Text().find(u"cadcam::qx2dContourGapCloser::CloseGaps:\tWarning: "), 0u);
    });
    using Element = misc::qxAutoPointer<qx2dGeometry<T>>;
    const Element hollow(new qx2dContour<T>(this->ContourOf({Element(new qx2dPolyLine<T>)})));
    const auto tinySquare = qx2dContour<T>(qx2dPolyLine<T>({{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}}));
    // An empty contour has nothing to lose and gives no warning; the two calls below start with
    // elements and end with none, which gives one warning each.
    EXPECT_TRUE(CloseGaps(qx2dContour<T>(), T(1), true).GetElements().empty());
    EXPECT_EQ(warnings, 0);
    EXPECT_TRUE(CloseGaps(this->ContourOf({hollow}), T(1), true).GetElements().empty());
    EXPECT_TRUE(CloseGaps(tinySquare, T(2), true).GetElements().empty());
    EXPECT_EQ(warnings, 2);
    // The listener would otherwise stay in place for later tests and fail them on output with
    // another prefix.
    platform::SetDebugOutputListener(nullptr);
}

// Only the side where the gap is may move.
TYPED_TEST(GapCloser, KeepsCirclesInPlace) {
    using T = TypeParam;
    const T tolerance = T(0.01), gap = T(0.005);
    for (const T turn : {90, 180, 270, 320, 359, 360})
        for (const bool isClockwise : {false, true})
            for (const bool isGapBehind : {false, true}) {
                const auto arc = this->Arc({3, 4}, 10, 30, isClockwise ? -turn : turn);
                const auto &start = arc->GetStartPoint(), &end = arc->GetEndPoint();
                const auto far = qxTPoint2d<T>(100, 100), step = qxTPoint2d<T>(gap, gap);
                const auto closed = CloseGaps(
                    this->ContourOf(isGapBehind ? std::vector{arc, this->Line(end + step, far)}
                                                : std::vector{this->Line(far, start + step),
                                                              this->Line(start + step, start + step), arc}),
                    tolerance, true);
                EXPECT_TRUE(closed.IsValid(0));
                T sweep = 0;
                // The arc may come back in several pieces, so their sweeps are added up. At 359
                // degrees its ends are only 0.17 apart; scaling the whole arc to move one end by
                // 0.007 could change the radius by about 0.4, far beyond the 0.01 allowed here.
                for (const auto& element : closed.GetElements())
                    if (const auto* piece = dynamic_cast<const qx2dArc<T>*>(&*element)) {
                        sweep += piece->GetSweepAngle();
                        EXPECT_LT((piece->GetCenter() - qxTPoint2d<T>(3, 4)).Length(), 2 * gap);
                        EXPECT_NEAR(piece->GetRadius(), 10, 2 * gap);
                    }
                EXPECT_NEAR(sweep, isClockwise ? -turn : turn, 0.1);
            }
}

TYPED_TEST(GapCloser, KeepsNestedContoursAndPolylines) {
    using T = TypeParam;
    using Element = misc::qxAutoPointer<qx2dGeometry<T>>;
    const T gap = T(0.005);
    const Element arc = this->Arc({10, 1}, 1, 270, 90),
                  nested(new qx2dContour<T>(this->ContourOf({arc, this->Line({11, 1 + gap}, {11, 5})}))),
                  polyLine(new qx2dPolyLine<T>({{11, 5 + gap}, {8, 6}, {8, 6 + gap}, {7, 7}, {0, gap}}));
    const auto closed =
        CloseGaps(this->ContourOf({this->Line({0, 0}, {10, -gap}), nested, polyLine}), T(0.01), true);
    ASSERT_TRUE(closed.IsClosed());
    ASSERT_EQ(closed.GetElements().size(), 3u);
    const auto* inner = dynamic_cast<const qx2dContour<T>*>(&**std::next(closed.GetElements().begin()));
    ASSERT_TRUE(inner);
    // The arc has a gap at both ends, so its untouched middle is expected as the second element,
    // with the centre exactly where it was.
    const auto* kept = dynamic_cast<const qx2dArc<T>*>(&**std::next(inner->GetElements().begin()));
    ASSERT_TRUE(kept);
    EXPECT_EQ(kept->GetCenter(), qxTPoint2d<T>(10, 1));
    const auto* thinned = dynamic_cast<const qx2dPolyLine<T>*>(&*closed.GetElements().back());
    ASSERT_TRUE(thinned);
    // Of the points (8, 6) and (8, 6.005), which are closer than the tolerance, one has to go.
    EXPECT_EQ(thinned->GetPoints().size(), 4u);
}
