/*
 * Takes outlines apart and checks that JoinIntoClosedContours puts them together again, in float
 * and double. CutUp splits the elements of an outline, shakes the ends and may turn pieces round;
 * the tests shuffle the pieces, join them and compare signed areas with those of the source.
 * Handmade inputs cover loops that touch, pieces that stay open, directions, arcs near a full turn
 * and unsuitable elements. ReconstructGeometry, which CutUp relies on, and
 * PolygonizeAndJoinClosedContours have tests of their own.
 */
#include "geometry/joining/JoinIntoClosedContours.h"

#include "geometry/contour/qx2dSubGeometryCalculator.h"
#include "geometry/joining/GapMidpoints.h"
#include "tests/geometry/joining/OutlinePieces.h"

#include <algorithm>

using namespace cadcam;
using namespace cadcam::qx2dContourUtils;

namespace {

template<class T> class Joiner : public OutlinePieces<T> {
protected:
    using Element = misc::qxAutoPointer<qx2dGeometry<T>>;

    // Pieces of all elements, turned round at random unless they are directed.
    std::vector<Element> CutUp(const qx2dContour<T>& outline, T shake, bool areDirected) {
        std::vector<Element> pieces;
        for (const auto& element : outline.GetElements()) {
            T from = 0;
            while (from < 1) {
                // Positions run from 0 to 1 along the element. A cut beyond 0.8 moves to the end,
                // so no piece is shorter than a fifth of the element and there are at most three,
                // for example 0 to 0.35, 0.35 to 0.7 and 0.7 to 1.
                T to = from + this->Random(T(0.3), 1);
                if (to > T(0.8)) to = 1;
                intersect::qx2dSubGeometryCalculator<T> cut(from, to);
                std::as_const(*element).AcceptVisitor(cut);
                const auto start = this->Shaken(cut.result->GetStartPoint(), shake),
                           end = this->Shaken(cut.result->GetEndPoint(), shake);
                pieces.push_back(ReconstructGeometry(*cut.result, start, end));
                if (!areDirected && this->random() % 2) pieces.back()->Reverse();
                from = to;
            }
        }
        return pieces;
    }
    // Sorted, so that loops can be compared without knowing the order in which they were found.
    static std::vector<T> GetAreas(const std::vector<qx2dContour<T>>& contours) {
        std::vector<T> areas;
        for (const auto& contour : contours) areas.push_back(GetContourSignedArea(contour));
        std::sort(areas.begin(), areas.end());
        return areas;
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(Joiner, Precisions);

} // namespace

TYPED_TEST(Joiner, KeepsShortArcsShortWhereTheirEndsMove) {
    for (const auto sweep : {1, -60}) {
        const auto arc = this->Arc({0, 0}, 1, 0, TypeParam(sweep));
        const auto &start = arc->GetStartPoint(), &end = arc->GetEndPoint();
        // Moves one end along the chord, to between a fifth and one and a half times its length.
        // For 60 degrees the chord is 1 long, so at 0.2 the new arc must stay below 0.26; one that
        // went the long way round its circle would be far longer.
        for (const auto part : {0.2, 0.4, 0.6, 1.5}) {
            const auto moved = start + TypeParam(part) * (end - start);
            EXPECT_LT(ReconstructGeometry(std::as_const(*arc), start, moved)->GetLength(),
                      1.3 * (moved - start).Length());
            EXPECT_LT(ReconstructGeometry(std::as_const(*arc), moved, start)->GetLength(),
                      1.3 * (moved - start).Length());
        }
    }
}

TYPED_TEST(Joiner, PutsOutlinesTogetherAgain) {
    using T = TypeParam;
    const T tolerance = T(0.01);
    for (int i = 0; i < 200; ++i) {
        const bool areDirected = i % 2;
        std::vector<qx2dContour<T>> outlines;
        std::vector<typename Joiner<T>::Element> pieces;
        for (int j = 0; j < 4; ++j) {
            // The centres lie more than 30 apart and the corners within 10 of them, so the
            // outlines keep clear of each other. They also rise from left to right, which gives
            // the results an order to be compared in although the pieces are shuffled.
            outlines.push_back(this->RandomOutline({T(30 * j - 50), T(10 * j)}, 10));
            const auto cut = this->CutUp(outlines.back(), tolerance / 3, areDirected);
            pieces.insert(pieces.end(), cut.begin(), cut.end());
        }
        std::shuffle(pieces.begin(), pieces.end(), this->random);
        const auto joined = JoinIntoClosedContours(this->ContourOf(pieces), tolerance, areDirected);
        ASSERT_EQ(joined.size(), outlines.size());
        for (std::size_t j = 0; j < joined.size(); ++j) {
            EXPECT_TRUE(joined[j].IsClosed());
            const T area = GetContourSignedArea(joined[j]);
            // Without directions an outline may come back either way round, so only the size of
            // its area counts. With directions it has to stay counter-clockwise, that is,
            // positive.
            EXPECT_NEAR(areDirected ? area : std::abs(area), GetContourSignedArea(outlines[j]),
                        70 * tolerance);
        }
    }
}

// Each loop closes by itself, though its neighbours' ends lie in the same place.
TYPED_TEST(Joiner, KeepsDirectedOutlinesThatTouchApart) {
    using T = TypeParam;
    for (int i = 0; i < 300; ++i) {
        const int count = 2 + i % 4;
        std::vector<typename Joiner<T>::Element> pieces;
        std::vector<T> areas;
        const T turn = this->Random(0, 6);
        for (int j = 0; j < count; ++j) {
            // Each triangle takes the first half of its share of the full turn. With four of them,
            // each spans 45 degrees and the next begins 90 degrees after it, so they meet nowhere
            // but at the hub.
            const T low = turn + T(2 * M_PI) * j / count, high = low + T(M_PI) / count;
            // The hubs are at most 0.002 apart, well within the tolerance of 0.01, so nearness
            // alone can't tell which end belongs to which loop.
            const qxTPoint2d<T> hub(this->Random(-T(1e-3), T(1e-3)), 0),
                a = qxTPoint2d<T>(std::cos(low), std::sin(low)) * this->Random(5, 9),
                b = qxTPoint2d<T>(std::cos(high), std::sin(high)) * this->Random(5, 9);
            areas.push_back(Cross(a, b) / 2);
            for (const auto& [from, to] : {std::pair(hub, a), std::pair(a, b), std::pair(b, hub)})
                pieces.push_back(this->Line(from, to));
        }
        std::shuffle(pieces.begin(), pieces.end(), this->random);
        std::sort(areas.begin(), areas.end());
        const auto found = this->GetAreas(JoinIntoClosedContours(this->ContourOf(pieces), T(0.01), true));
        ASSERT_EQ(found.size(), areas.size());
        // The expected areas take the hub to be at the origin. Its offset of up to 0.001 changes
        // an area by less than 0.007, as the side opposite is shorter than 13.
        for (std::size_t j = 0; j < areas.size(); ++j) EXPECT_NEAR(found[j], areas[j], 0.02);
    }
}

TYPED_TEST(Joiner, KeepsTheDirectionOfMostOfAnOutline) {
    using T = TypeParam;
    const T gap = T(0.1); // closed by a piece that runs against the others, and comes first
    const auto joined =
        JoinIntoClosedContours(this->ContourOf({this->Line({0, 0}, {0, gap}), this->Line({0, 0}, {5, 0}),
                                                this->Line({5, 0}, {0, 5}), this->Line({0, 5}, {0, gap})}),
                               T(0.01), true);
    ASSERT_EQ(joined.size(), 1u);
    // Half of 5 times 5. The sign is positive because the three long lines run counter-clockwise;
    // following the first piece would give -12.5.
    EXPECT_EQ(GetContourSignedArea(joined[0]), 12.5);
}

TYPED_TEST(Joiner, LeavesOpenWhatIsOpen) {
    using T = TypeParam;
    const T tolerance = T(0.01);
    const auto line = [this](T x0, T y0, T x1, T y1) { return this->Line({x0, y0}, {x1, y1}); };
    const auto circle = this->Arc({30, 0}, 2, 0, -360);
    const auto joined = JoinIntoClosedContours(
        this->ContourOf({line(5, 0, 4, 0), line(0, 0, 1, 0), line(1 + 2 * tolerance, 0, 2, 0), circle,
                         line(7, 7, 7 + tolerance / 2, 7), line(20, 0, 25, 0), line(25, 0, 20, 5),
                         line(20, 5, 20, 0)}),
        tolerance);
    // Eight elements make five contours: the triangle, three single lines and the circle. The
    // lines ending at 1 and starting at 1.02 stay apart, as their gap is twice the tolerance, and
    // the line of half the tolerance is dropped.
    ASSERT_EQ(joined.size(), 5u);
    EXPECT_EQ(GetContourSignedArea(joined[0]), 12.5); // the part that was closed already
    const T starts[] = {20, 0, 1 + 2 * tolerance, 5, 32};
    for (int i = 0; i < 5; ++i) EXPECT_EQ(joined[i].GetStartPoint().x, starts[i]);
    // The circle keeps its clockwise direction, hence the minus sign.
    EXPECT_NEAR(GetContourSignedArea(joined[4]), -4 * M_PI, 1e-5);
    EXPECT_TRUE(JoinIntoClosedContours(qx2dContour<T>(), tolerance).empty());
    // A point has no ends to join and is refused, even next to a proper line.
    const typename Joiner<T>::Element point(new qx2dPoint<T>({1, 1}));
    EXPECT_THROW(JoinIntoClosedContours(this->ContourOf({line(0, 0, 1, 0), point}), tolerance),
                 misc::qxException);
}

TYPED_TEST(Joiner, MovesNearlyFullArcsOnlyBesideTheGap) {
    using T = TypeParam;
    const T gap = T(0.002);
    for (const T turn : {200, 320, 359, 360})
        for (const bool isClockwise : {false, true}) {
            const auto arc = this->Arc({3, 4}, 10, 0, isClockwise ? -turn : turn);
            const auto joined = JoinIntoClosedContours(
                this->ContourOf({arc, this->Line(arc->GetEndPoint() + qxTPoint2d<T>(gap, gap), {40, 40})}),
                T(0.005));
            ASSERT_EQ(joined.size(), 1u);
            EXPECT_TRUE(joined[0].IsValid(0));
            const auto box = joined[0].GetBoundingBox();
            // The arc starts at (13, 4), and in either direction each of the turns passes its
            // leftmost point at x = -7. If the whole arc were adjusted to the gap, and not just
            // its end, this side would shift.
            EXPECT_NEAR(box.min.x, -7, 2 * gap);
            // Counter-clockwise, the lowest point at y = -6 comes after 270 degrees, which a turn
            // of 200 doesn't reach.
            if (turn > 300) {
                EXPECT_NEAR(box.min.y, -6, 2 * gap);
            }
        }
}

TYPED_TEST(Joiner, WantsExactlyOneOutlineForAPolyline) {
    using T = TypeParam;
    // A square with side 9 and a half circle on its right. The top line runs against the others,
    // so joining has to turn pieces round.
    const auto square = [this](T x) {
        return std::vector{this->Line({x, 0}, {x + 9, 0}), this->Line({x, 9}, {x + 9, 9}),
                           this->Line({x, 9}, {x, 0}), this->Arc({x + 9, T(4.5)}, T(4.5), 270, 180)};
    };
    auto pieces = square(0);
    // This short leftover doesn't close and must not keep the one real outline from being found.
    pieces.push_back(this->Line({50, 50}, {50, T(50.01)}));
    const auto polyLine = PolygonizeAndJoinClosedContours(this->ContourOf(pieces), T(0.01), T(0.02));
    const auto* points = dynamic_cast<const qx2dPolyLine<T>*>(&*polyLine);
    ASSERT_TRUE(points && points->IsClosed());
    EXPECT_NEAR(std::abs(GetPolygonSignedArea(*points)), 81 + M_PI * 4.5 * 4.5 / 2, 0.2);
    // The second outline starts at x = 20, clear of the first, which ends at 13.5. Two outlines
    // are refused just like none.
    const auto more = square(20);
    pieces.insert(pieces.end(), more.begin(), more.end());
    EXPECT_THROW(PolygonizeAndJoinClosedContours(this->ContourOf(pieces), T(0.01), T(0.02)),
                 qxcadcamException);
    EXPECT_THROW(PolygonizeAndJoinClosedContours(qx2dContour<T>(), T(0.01), T(0.02)), qxcadcamException);
}
