/*
 * Checks that Resolver takes crossing outlines apart without changing which points lie inside.
 * ResolveToTouching yields outlines that may still share corners, and Resolve also shifts those
 * corners apart by a given distance. Random outlines are judged by properties, with IsInside and
 * HasCrossings as simple independent measures, and handmade ones by their exact points. Contours,
 * polylines with heights, unsuitable input and corners that can't be shifted have cases of their
 * own.
 */
#include "geometry/contour/SignedArea.h"
#include "geometry/contour/qx2dSelfIntersectionChecker.h"
#include "geometry/joining/qx2dSelfintersectionResolver.h"
#include "geometry/polygon/qx2dMultipleClosedPolyLine.h"
#include "tests/Thrown.h"
#include "tests/geometry/joining/OutlinePieces.h"

using namespace cadcam;
using Resolver = qx2dSelfintersectionResolver;

namespace {

template<class T> class SelfintersectionResolver : public OutlinePieces<T> {
protected:
    using PolyLine = qx2dPolyLine<T>;
    using PolyLines = std::vector<PolyLine>;
    using Point = qxTPoint2d<T>;

    static PolyLine Closed(std::vector<Point> points) {
        PolyLine polyLine(std::move(points));
        polyLine.Close();
        return polyLine;
    }
    // On a coarse grid corners coincide, sides overlap and run back.
    PolyLines RandomOutlines(bool onGrid) {
        PolyLines outlines;
        for (int count = 1 + int(this->random() % 3); count > 0; --count) {
            std::vector<Point> points;
            for (int i = 3 + int(this->random() % 8); i > 0; --i) {
                Point point(this->Random(-5, 5), this->Random(-5, 5));
                if (onGrid) point = {std::round(point.x), std::round(point.y)};
                points.push_back(point);
            }
            if (points.front() != points.back()) outlines.push_back(Closed(points));
        }
        return outlines;
    }
    static bool IsInside(const Point& p, const PolyLines& outlines) { // of an odd number
        bool isInside = false;
        for (const PolyLine& outline : outlines)
            for (auto line = outline.LinesBegin(); line != outline.LinesEnd(); ++line) {
                const Point &a = line->GetStartPoint(), &b = line->GetEndPoint();
                // Counts the sides that a ray to the right of the point crosses. As only one of
                // the two comparisons includes equality by its negation, a corner at the height of
                // the point counts once for a line passing through it, and level sides are skipped
                // before the division by their height of 0.
                if ((a.y > p.y) != (b.y > p.y) && a.x + (p.y - a.y) / (b.y - a.y) * (b.x - a.x) > p.x)
                    isInside = !isInside;
            }
        return isInside;
    }
    static bool HasCrossings(const PolyLines& outlines) {
        std::vector<qx2dLine<T>> sides;
        for (const PolyLine& outline : outlines)
            for (auto line = outline.LinesBegin(); line != outline.LinesEnd(); ++line) sides.push_back(*line);
        const auto getSide = [](const qx2dLine<T>& line, const Point& point) {
            const Point along = line.GetEndPoint() - line.GetStartPoint();
            return Cross(along, point - line.GetStartPoint()) / along.Length();
        };
        // True if b lies on one side of the line through a, give or take the tolerance. Sides that
        // just touch or overlap along one line pass, and so does a side compared with itself.
        const auto isApart = [&](const qx2dLine<T>& a, const qx2dLine<T>& b) {
            const T tolerance = T(Tolerance);
            const T start = getSide(a, b.GetStartPoint()), end = getSide(a, b.GetEndPoint());
            return std::min(start, end) > -tolerance || std::max(start, end) < tolerance;
        };
        for (const auto& a : sides)
            for (const auto& b : sides)
                if (!isApart(a, b) && !isApart(b, a)) return true;
        return false;
    }
    static constexpr double Tolerance = std::is_same_v<T, float> ? 1e-5 : 1e-7;
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(SelfintersectionResolver, Precisions);

} // namespace

TYPED_TEST(SelfintersectionResolver, TakesOutlinesApartWhereTheyCross) {
    using T = TypeParam;
    int resolvedCount = 0;
    for (int i = 0; i < 4000; ++i) {
        const auto outlines = this->RandomOutlines(i % 2 == 0);
        typename TestFixture::PolyLines touching;
        const bool isResolved = Resolver::ResolveToTouching(outlines, touching);
        resolvedCount += isResolved;
        ASSERT_FALSE(this->HasCrossings(touching)) << i;
        for (const auto& outline : touching) {
            ASSERT_TRUE(outline.IsClosed());
            // Counter-clockwise outlines are promised only when something was resolved; otherwise
            // the input may keep its direction.
            ASSERT_TRUE(!isResolved || GetPolygonSignedArea(outline) > 0) << i;
        }
        for (int k = 0; k < 30; ++k) {
            const qxTPoint2d<T> point(this->Random(-5, 5), this->Random(-5, 5));
            // A point within an odd number of input outlines has to be within an odd number of
            // results, so overlaps and holes keep their meaning.
            ASSERT_EQ(this->IsInside(point, outlines), this->IsInside(point, touching)) << i;
        }
    }
    // Makes sure that a good part of the random input really has something to resolve.
    EXPECT_GT(resolvedCount, 2000);
}

TYPED_TEST(SelfintersectionResolver, MovesCornersApart) {
    using T = TypeParam;
    for (int i = 0; i < 1000; ++i) {
        const auto outlines = this->RandomOutlines(false);
        typename TestFixture::PolyLines touching;
        Resolver::ResolveToTouching(outlines, touching);
        const auto resolved = Resolver::Resolve(outlines, T(0.001));
        // Shifting must neither add nor remove outlines or points, so both results can be compared
        // point by point.
        ASSERT_EQ(resolved.size(), touching.size());
        ASSERT_FALSE(this->HasCrossings(resolved)) << i;
        std::vector<qxTPoint2d<T>> corners;
        for (std::size_t k = 0; k < resolved.size(); ++k) {
            const auto &points = resolved[k].GetPoints(), &before = touching[k].GetPoints();
            ASSERT_EQ(points.size(), before.size());
            // One percent on top of the distance leaves room for rounding.
            for (std::size_t n = 0; n < points.size(); ++n)
                ASSERT_LE((points[n] - before[n]).Length(), T(0.00101)) << i;
            // A closed polyline repeats its first point at the end, so the first is skipped; it
            // would look like two corners in one place.
            corners.insert(corners.end(), points.begin() + 1, points.end());
        }
        // Sorting brings equal corners side by side, where adjacent_find sees them.
        std::sort(corners.begin(), corners.end(),
                  [](const auto& a, const auto& b) { return std::tie(a.x, a.y) < std::tie(b.x, b.y); });
        ASSERT_EQ(std::adjacent_find(corners.begin(), corners.end()), corners.end()) << i;
    }
}

// But for rounding, the second outline has a corner on a side of the first one.
TYPED_TEST(SelfintersectionResolver, MovesCornersBesideOthersThatTouch) {
    using T = TypeParam;
    for (int i = 0; i < 100; ++i) {
        // Turns by i radians and shifts in double, and rounds to T last. The corner (4, 0) of the
        // second outline then falls on the side from (1, 0) to (6, 0) of the first, or slightly to
        // either side of it.
        const auto turned = [c = std::cos(i), s = std::sin(i)](double x, double y) {
            return qxTPoint2d<T>(T(x * c - y * s + 5), T(x * s + y * c - 1));
        };
        const typename TestFixture::PolyLines outlines{
            this->Closed({turned(6, 0), turned(4, 2), turned(1, 0)}),
            this->Closed({turned(3, 3), turned(4, 0), turned(6, 2), turned(1, 6)})};
        EXPECT_NO_THROW(Resolver::Resolve(outlines, T(0.01))) << i;
    }
}

// On a grid many outlines meet in one place and have sides in common. Some leave no way out.
TYPED_TEST(SelfintersectionResolver, FindsRoomWhereManyMeet) {
    using T = TypeParam;
    int resolved = 0, refused = 0;
    for (int i = 0; i < 2000; ++i) {
        const auto outlines = this->RandomOutlines(true);
        typename TestFixture::PolyLines apart;
        const std::string message = MessageOf([&] { apart = Resolver::Resolve(outlines, T(0.01)); });
        if (message.empty()) {
            ++resolved;
            ASSERT_FALSE(qx2dSelfIntersectionChecker::HasSelfIntersections(apart)) << i;
        } else {
            ++refused;
            // No other failure is accepted, so an unexpected error can't pass as a refusal.
            ASSERT_EQ(message, "cadcam::qx2dSelfintersectionResolver::Resolve: Cannot shift touching points");
        }
    }
    // With 2000 rounds this allows at most 9 refusals.
    EXPECT_LT(refused * 200, resolved);
}

TYPED_TEST(SelfintersectionResolver, FollowsTheOuterBoundary) {
    using T = TypeParam;
    using Points = std::vector<qxTPoint2d<T>>;
    using PolyLines = typename TestFixture::PolyLines;
    const auto closed = TestFixture::Closed;
    // The bow tie crosses itself at (1, 1) and its signed area is 0, as its halves run in opposite
    // directions. Resolved, it is a single outline that passes (1, 1) twice and goes round both
    // halves counter-clockwise.
    const auto square = closed({{0, 0}, {1, 0}, {1, 1}, {0, 1}}),
               bowTie = closed({{0, 0}, {2, 2}, {2, 0}, {0, 2}});
    const struct {
        PolyLines input;
        bool isResolved;
        std::vector<Points> output;
    } cases[] = {
        {{square}, false, {square.GetPoints()}},
        {{bowTie}, true, {{{0, 0}, {1, 1}, {2, 0}, {2, 2}, {1, 1}, {0, 2}, {0, 0}}}},
        // A spike, a repeated point, and one that would be left over at the start.
        {{closed({{1, 0}, {0, 0}, {3, 0}, {3, 3}, {3, 3}, {0, 3}, {0, 0}})},
         false,
         {{{0, 0}, {3, 0}, {3, 3}, {0, 3}, {0, 0}}}},
        {{closed({{0, 0}, {4, 0}, {1, 0}}), square}, false, {square.GetPoints()}},
        // Neighbours become one, whose common side has no area.
        {{square, closed({{1, 0}, {1, 1}, {2, 1}, {2, 0}})},
         true,
         {{{0, 0}, {1, 0}, {2, 0}, {2, 1}, {1, 1}, {0, 1}, {0, 0}}}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        PolyLines output;
        EXPECT_EQ(Resolver::ResolveToTouching(c.input, output), c.isResolved);
        ASSERT_EQ(output.size(), c.output.size());
        // The points must match in order too, including the one where the outline starts. For the
        // two neighbours, (1, 0) and (1, 1) stay as corners although the sides run straight on
        // there.
        for (std::size_t i = 0; i < output.size(); ++i) EXPECT_EQ(output[i].GetPoints(), c.output[i]);
    }
    const auto separate = Resolver::Resolve(bowTie, T(0.01));
    // The two visits to (1, 1) move 0.01 down and 0.01 up, which opens a passage 0.02 high between
    // the halves.
    EXPECT_NEAR(separate.GetPoints()[1].y, 0.99, 1e-6);
    EXPECT_NEAR(separate.GetPoints()[4].y, 1.01, 1e-6);
    // An outline that only runs back and forth leaves an empty polyline, not an error.
    EXPECT_TRUE(Resolver::Resolve(closed({{0, 0}, {4, 0}, {1, 0}}), T(0)).GetPoints().empty());
    auto outline = bowTie;
    // The function object changes the outline in place and has to agree with Resolve.
    SelfIntersectionResolver<T>{T(0.01)}(outline);
    EXPECT_EQ(outline.GetPoints(), separate.GetPoints());

    EXPECT_EQ(MessageOf([] {
                  Resolver::Resolve(qx2dPolyLine<T>({{0, 0}, {1, 0}, {1, 1}}), T(0));
              }),
              "cadcam::qx2dSelfintersectionResolver::PrepareInput: Can't process open polyLine.");
    EXPECT_EQ(Thrown([] { Resolver::Resolve(qx2dPolyLine<T>(), T(0)); }).code, 2190);
}

TYPED_TEST(SelfintersectionResolver, TakesContours) {
    using T = TypeParam;
    const auto circleAt = [](T x) { return TestFixture::ContourOf({TestFixture::Arc({x, 0}, 5, 0, -360)}); };
    // With radius 5 and centres 11 apart, the circles leave a gap of 1 and stay separate.
    const auto apart = Resolver::Resolve(std::vector{circleAt(0), circleAt(11)}, T(0));
    ASSERT_EQ(apart.size(), 2);
    EXPECT_EQ(apart[0].GetElements().size(), 1);
    const auto crossing = Resolver::Resolve(std::vector{circleAt(0), circleAt(5)}, T(0));
    ASSERT_EQ(crossing.size(), 2); // both together, and what they share
    // The area shared by two circles of radius 5 whose centres are 5 apart, about 30.7. The outer
    // boundary encloses 50 pi less this lens, and a point in the lens is inside both results, just
    // as it was inside both circles.
    const double lens = 2 * 25 * (M_PI / 3 - std::sqrt(3) / 4);
    EXPECT_NEAR(GetContourSignedArea(crossing[0]), 50 * M_PI - lens, 0.5);
    EXPECT_NEAR(GetContourSignedArea(crossing[1]), lens, 0.5);
}

TEST(SelfintersectionResolver3d, CarriesTheHeight) {
    const qx3dPolyLine<double> bowTie({{0, 0, 0}, {2, 2, 2}, {2, 0, 5}, {0, 2, 7}, {0, 0, 0}});
    const auto points = Resolver::Resolve(bowTie, 0.).GetPoints();
    // Halfway along the first side the height is 1, while on the side that crosses it, from 5 to
    // 7, it is 6. Both visits to the crossing take the height from the first side.
    const std::vector<qxTPoint3d<double>> expected{{0, 0, 0}, {1, 1, 1}, {2, 0, 5}, {2, 2, 2},
                                                   {1, 1, 1}, {0, 2, 7}, {0, 0, 0}};
    ASSERT_EQ(points.size(), expected.size());
    for (std::size_t i = 0; i < points.size(); ++i) EXPECT_LT((points[i] - expected[i]).Length(), 1e-12) << i;
    const auto moved = Resolver::Resolve(bowTie, 0.01).GetPoints();
    EXPECT_NE(moved[1], moved[4]);
}
