/*
 * Tests the removal of points and contour elements that a coarser shape can stand in for within a
 * given tolerance. The eliminator changes its argument in place, so a test builds the input, runs
 * it and compares what is left with a written list, with a slow reference walk, or with figures
 * such as area, length and element counts. Two fixtures supply the input: one for polylines in 2D
 * and 3D, one for 2D contours of lines and arcs. Random shapes complement the hand-made cases, and
 * the last two tests cover the variant that must not let contours cross.
 */
#include "geometry/contour/qx2dSelfIntersectionChecker.h"
#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/contour/qxPolyLineUtils.h"
#include "geometry/reduction/qxParallelSegmentsEliminator.h"
#include "tests/Thrown.h"
#include "tests/geometry/joining/OutlinePieces.h"

using namespace cadcam;
using Eliminator = qxParallelSegmentsEliminator;

namespace {

// Fixture for polylines, run for 2D and 3D points in both precisions. Cases are written as x and y
// only, and MakePoint adds the height where the point type has one, so one table serves all four
// types.
template<class P> class ParallelSegments : public testing::Test {
protected:
    using T = qxScalarOf<P>;
    using Point = qxPointOf<P>;

    static P PolyLine(const std::vector<std::pair<T, T>>& points) {
        P polyLine;
        for (const auto& [x, y] : points) polyLine.GetPoints().push_back(MakePoint(x, y));
        return polyLine;
    }
    static Point MakePoint(T x, T y) {
        // The height is a linear function of x and y, so points on one line in the plane stay on
        // one line in space. Distances off a line can grow, though: (0, 1) is 1 from the line
        // through (-10, 0) and (10, 0) in 2D, but about 1.41 in 3D. Tolerances in the tables have
        // to suit both.
        if constexpr (requires { Point().z; })
            return Point(x, y, x / 2 - y);
        else
            return Point(x, y);
    }
    // Tries every segment against every point under it.
    static P Walk(const P& polyLine, T tolerance) {
        // Needs at least one point, because front() is read without a check. A single point skips
        // the loop and is returned alone.
        const auto& points = polyLine.GetPoints();
        P kept;
        qxPolyLineAppender<P>(kept).AppendPoint(points.front());
        for (std::size_t from = 0, to; from + 1 < points.size(); from = to) {
            // Extends the run while all points passed so far stay near the segment to the next
            // candidate, and stops at the first failure even if a later candidate would fit again.
            // With x at 0, 10, 5 and tolerance 1, the candidate 5 leaves 10 a distance of 5 beyond
            // the segment's end, so 10 is kept. As to starts at from + 1, the outer loop moves on
            // by at least one point.
            for (to = from + 1; to + 1 < points.size(); ++to)
                if (std::any_of(points.begin() + from, points.begin() + to + 1, [&](const Point& point) {
                        // The distance is squared, so it is compared with the squared tolerance.
                        return qxMinSquaredDistance::SquaredDistancePointToSegment(
                                   point, points[from], points[to + 1]) > tolerance * tolerance;
                    }))
                    break;
            qxPolyLineAppender<P>(kept).AppendPoint(points[to]);
        }
        return kept;
    }
    T Random(T low, T high) { return std::uniform_real_distribution<T>(low, high)(random); }

    // The fixed seed belongs to the fixture object, and googletest makes a new one for each test,
    // so the numbers drawn don't depend on which tests ran before.
    std::mt19937 random{1};
};
using PolyLines =
    testing::Types<qx2dPolyLine<float>, qx2dPolyLine<double>, qx3dPolyLine<float>, qx3dPolyLine<double>>;
TYPED_TEST_SUITE(ParallelSegments, PolyLines);

// Fixture for contours. The base class depends on T, so its members have to be reached through
// this-> or a using declaration.
template<class T> class CleanedContours : public OutlinePieces<T> {
protected:
    using typename OutlinePieces<T>::Contour;
    // Cuts the elements into pieces; the cut points of lines stray by up to the distance.
    Contour CutUp(const Contour& outline, T distance) {
        Contour cut;
        for (const auto& element : outline.GetElements()) {
            // Null for whatever is not an arc; such elements are cut along the straight line
            // between their ends.
            const auto* arc = dynamic_cast<const qx2dArc<T>*>(&*element);
            qxTPoint2d<T> from = element->GetStartPoint();
            for (int i = 1; i <= 4; ++i) {
                const T part = T(i) / 4;
                // The last piece takes the element's own end point instead of a computed one, so
                // neither rounding nor shaking opens a gap to the next element. Cut points of arcs
                // are not shaken, since the pieces reuse the centre and must lie on the same
                // circle.
                const auto to =
                    i == 4 ? element->GetEndPoint()
                    : arc  ? qxGeometryEvaluator::GetPointFromParameter(*arc, part)
                           : this->Shaken(element->GetStartPoint() +
                                              (element->GetEndPoint() - element->GetStartPoint()) * part,
                                          distance);
                cut.AddGeometry(arc ? misc::qxAutoPointer<qx2dGeometry<T>>(
                                          new qx2dArc<T>(arc->GetCenter(), from, to, arc->IsClockwise()))
                                    : this->Line(from, to));
                // Starting the next piece at the very point where this one ended keeps the pieces
                // joined, also after a shaken cut.
                from = to;
            }
        }
        return cut;
    }
    static std::size_t CountArcs(const Contour& contour) {
        const auto& elements = contour.GetElements();
        return std::size_t(std::count_if(elements.begin(), elements.end(), [](const auto& element) {
            return dynamic_cast<const qx2dArc<T>*>(&*element);
        }));
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(CleanedContours, Precisions);

// Records the reported values in a list owned by the caller. It holds only a reference, so the
// list must outlive the receiver.
struct ProgressList : qxProgressReceiver {
    std::vector<double>& values;
    explicit ProgressList(std::vector<double>& list) : values(list) {}
    void SetProgress(double value) override { values.push_back(value); }
};

} // namespace

TYPED_TEST(ParallelSegments, AreJoined) {
    using T = typename TestFixture::T;
    using Points = std::vector<std::pair<T, T>>;
    struct Case {
        Points points;
        T tolerance;
        bool keepStartPoint;
        Points kept;
    };
    // Starts in the middle of its lower side. Without keepStartPoint the start (1, 0) goes and the
    // loop begins and ends at (2, 0) instead.
    const Points loop{{1, 0}, {2, 0}, {2, 2}, {0, 2}, {0, 0}, {1, 0}};
    // The start lies near enough to the straight line, but not what was left out beside it.
    const Points bow{{0, 1}, {10, 0}, {10, -9}, {-10, -9}, {-10, 0}, {0, 1}};
    // The added point is 1.1 above the line from (0, 1) to (10, 0) and may go with tolerance 1.5.
    // It is 1.6 above the line from (-10, 0) to (10, 0), so the start must then stay although it
    // is itself near enough to that line.
    Points bowWithTop(bow);
    bowWithTop.insert(bowWithTop.begin() + 1, {5, T(1.6)});
    Points bowWithTail(bow); // comes through its start once before it ends there
    bowWithTail.insert(bowWithTail.end() - 1, {{-5, T(1.55)}, {0, 1}, {0, 0}});
    // Far below Eps, to show that a minute line returning to its start keeps its three points,
    // while one ending elsewhere shrinks to its first point.
    const T tiny = qxTraits<T>::Eps / 4;
    const Case cases[] = {{{{0, 0}, {1, 0}, {2, 0}}, 0, false, {{0, 0}, {2, 0}}},
                          {{{0, 0}, {10, 0}, {5, 0}}, 1, false, {{0, 0}, {10, 0}, {5, 0}}},
                          {{{0, 0}, {10, 0}, {T(9.5), 0}, {20, 0}}, 1, false, {{0, 0}, {20, 0}}},
                          {{{0, 0}, {1, 0}, {1, 0}, {1, 1}}, 0, false, {{0, 0}, {1, 0}, {1, 1}}},
                          {loop, T(1e-3), false, {{2, 0}, {2, 2}, {0, 2}, {0, 0}, {2, 0}}},
                          {loop, T(1e-3), true, loop},
                          {bowWithTop, T(1.5), false, bow},
                          {bowWithTail, T(1.5), false, bow},
                          {{{0, 0}, {tiny, 0}, {0, 0}}, 1, false, {{0, 0}, {tiny, 0}, {0, 0}}},
                          {{{0, 0}, {tiny, tiny}, {tiny, 0}}, 1, false, {{0, 0}}},
                          {{{0, 0}, {1, 0}}, 5, false, {{0, 0}, {1, 0}}},
                          {{}, 1, false, {}}};
    std::vector<TypeParam> set;
    for (const Case& c : cases) {
        TypeParam polyLine = this->PolyLine(c.points);
        Eliminator::Eliminate(polyLine, c.tolerance, c.keepStartPoint);
        EXPECT_EQ(polyLine.GetPoints(), this->PolyLine(c.kept).GetPoints());
    }
}

TYPED_TEST(ParallelSegments, AreTheSameAsWithEveryPointTried) {
    using T = typename TestFixture::T;
    for (int i = 0; i < 300; ++i) {
        // Noise reaches up to 1.3 times the tolerance in each coordinate, so runs are broken by
        // stray points as well as by the turns.
        const T tolerance = std::pow(T(10), this->Random(-4, 0)), noise = tolerance * this->Random(0, T(1.3));
        T x = this->Random(-9, 9), y = this->Random(-9, 9), angle = 0;
        TypeParam polyLine;
        for (int k = 0; k < 150; ++k) {
            if (k % 40 == 0) angle = this->Random(0, 6);
            // Steps may go slightly backwards, which tests the distance to a segment's ends. Odd
            // rounds take steps of up to 1; even rounds scale them to 3 times the tolerance, so
            // that the points crowd together and noise weighs more.
            const T step = this->Random(T(-0.1), 1) * (i % 2 ? 1 : 3 * tolerance);
            x += step * std::cos(angle);
            y += step * std::sin(angle);
            polyLine.GetPoints().push_back(
                this->MakePoint(x + this->Random(-noise, noise), y + this->Random(-noise, noise)));
        }
        // Taken before the eliminator changes the polyline. Walk always keeps the first point and
        // has no special treatment of closed lines, so it is a fit reference only for lines whose
        // ends don't meet.
        const TypeParam expected = this->Walk(polyLine, tolerance);
        Eliminator::Eliminate(polyLine, tolerance, false);
        ASSERT_EQ(polyLine.GetPoints(), expected.GetPoints());
    }
}

// The point before the last one repeats it, and is the last that the tolerance lets the notch reach.
TYPED_TEST(ParallelSegments, LeaveOutlinesClosed) {
    using T = typename TestFixture::T;
    const T tiny = qxTraits<T>::Eps * T(0.8);
    TypeParam outline = this->PolyLine({{0, 0}, {10, 0}, {10, 10}, {0, 10}, {1, 5}, {tiny, 0}, {0, 0}});
    const auto& points = outline.GetPoints();
    const auto toSide = [&points](std::size_t end) {
        return std::sqrt(
            qxMinSquaredDistance::SquaredDistancePointToSegment(points[4], points[3], points[end]));
    };
    // Makes sure that the two distances differ in this precision; otherwise the tolerance halfway
    // between them would not separate the last two points.
    ASSERT_LT(toSide(5), toSide(6));
    Eliminator::Eliminate(outline, (toSide(5) + toSide(6)) / 2, false);
    EXPECT_EQ(outline.GetPoints(), this->PolyLine({{0, 0}, {10, 0}, {10, 10}, {0, 10}, {0, 0}}).GetPoints());
}

TYPED_TEST(ParallelSegments, TellTheProgress) {
    const TypeParam straight = this->PolyLine({{0, 0}, {1, 0}, {2, 0}, {3, 0}, {4, 0}});
    std::vector<TypeParam> both{straight, straight};
    std::vector<double> values;
    Eliminator::Eliminate(both, typename TestFixture::T(0.1), false,
                          Eliminator::Progress(new ProgressList(values)));
    // The two lines share the range equally: 0.4, 0.6 and 0.8 of the first give 0.2, 0.3 and 0.4,
    // and the second adds 0.5 to these. No closing 1 is reported.
    const double expected[] = {0.2, 0.3, 0.4, 0.7, 0.8, 0.9};
    ASSERT_EQ(values.size(), 6u);
    for (int i = 0; i < 6; ++i) EXPECT_NEAR(values[i], expected[i], 1e-12);
}

TYPED_TEST(CleanedContours, GetTheirElementsBack) {
    using T = TypeParam;
    const T tolerance = T(0.01);
    int differences = 0;
    for (int i = 0; i < 300; ++i) {
        const auto outline = this->RandomOutline({this->Random(-50, 50), this->Random(-50, 50)}, 20);
        const bool keepStartPoint = i % 2;
        // Cut points stray by 0.002 against a tolerance of 0.01, which leaves room to join the
        // pieces of a line again.
        auto cleaned = this->CutUp(outline, tolerance / 5);
        Eliminator::Eliminate(cleaned, tolerance, keepStartPoint);
        ASSERT_TRUE(cleaned.IsClosed());
        differences += cleaned.GetElements().size() != outline.GetElements().size() ||
                       this->CountArcs(cleaned) != this->CountArcs(outline);
        // Matching counts alone would not show a moved corner or a changed arc, so the area must
        // agree too, within 1.3.
        EXPECT_NEAR(GetContourSignedArea(cleaned), GetContourSignedArea(outline), 130 * tolerance);
    }
    EXPECT_LT(differences, 6); // neighbours may happen to lie on one circle
}

TYPED_TEST(CleanedContours, HoldTogetherWhereElementsVanish) {
    using T = TypeParam;
    using Elements = std::vector<misc::qxAutoPointer<qx2dGeometry<T>>>;
    // Half of Eps, for elements short enough to vanish. Their neighbours must then be made to
    // meet.
    const T eps = qxTraits<T>::Eps, tiny = eps / 2;
    const auto line = [this](T x0, T y0, T x1, T y1) { return this->Line({x0, y0}, {x1, y1}); };
    const auto arc = [this](T x0, T y0, T x1, T y1, T bulge) {
        return this->ArcOverChord({x0, y0}, {x1, y1}, bulge);
    };
    // The centre is 1 to the left of the given point, so the circle starts and ends at that point.
    const auto circle = [this](T x, T y) { return this->Arc({x - 1, y}, 1, 0, 360); };
    struct Case {
        Elements elements;
        std::size_t lines, arcs;
    };
    // The two numbers are the lines and arcs expected afterwards. With tolerance 0.01 an arc of
    // bulge 1e-4 merges into the lines beside it, while one of 0.2 stays and keeps them apart.
    const Case cases[] = {
        {{line(0, 0, 1, 0), line(1, 0, 2, 0), line(2, 0, 3, 0)}, 1, 0},
        {{line(0, 0, 1, 0), arc(1, 0, 2, 0, T(1e-4)), line(2, 0, 3, 0)}, 1, 0},
        {{line(0, 0, 1, 0), arc(1, 0, 2, 0, T(0.2)), line(2, 0, 3, 0)}, 2, 1},
        {{arc(0, 0, 1, 0, T(0.2)), line(1, 0, 1, tiny), arc(1, tiny, 3, 0, T(0.3))}, 0, 2},
        {{arc(0, 0, 1, 0, T(0.2)), line(1, 0, 1, tiny)}, 0, 1},
        {{line(0, 0, tiny, 0), arc(tiny, 0, 3, 0, T(0.3))}, 0, 1},
        // Lines that run out and back.
        {{arc(0, 0, 1, 0, T(0.2)), line(1, 0, 1, T(1e-3)), line(1, T(1e-3), 1, tiny),
          arc(1, tiny, 3, 0, T(0.3))},
         0,
         2},
        // A circle that a tiny line leads to comes in halves.
        {{line(0, 0, 1, 0), arc(1, 0, 2, 0, T(0.3)), line(2, 0, 2, tiny), circle(2, tiny)}, 1, 3},
        {{circle(2, 0)}, 0, 1},
        // A square between two arcs has to stay where they meet, in the middle of its side.
        {{arc(0, 0, 5, 0, T(0.3)), line(5, 0, 6, 0), line(6, 0, 6, 2), line(6, 2, 4, 2), line(4, 2, 4, 0),
          line(4, 0, 5, 0), arc(5, 0, 9, 0, T(0.3))},
         5,
         2}};
    for (const Case& c : cases) {
        auto contour = this->ContourOf(c.elements);
        const T length = contour.GetLength();
        Eliminator::Eliminate(contour, T(1e-2), false);
        EXPECT_TRUE(contour.IsValid(0));
        // The outer ends must stay exactly in place, even where the first or last element was a
        // vanishing one.
        EXPECT_EQ(contour.GetStartPoint(), c.elements.front()->GetStartPoint());
        EXPECT_EQ(contour.GetEndPoint(), c.elements.back()->GetEndPoint());
        EXPECT_EQ(this->CountArcs(contour), c.arcs) << &c - cases;
        EXPECT_EQ(contour.GetElements().size(), c.arcs + c.lines) << &c - cases;
        // Lines running out and back cost the most length, about 1e-3 each way, hence a bound just
        // above 2e-3.
        EXPECT_NEAR(contour.GetLength(), length, 3e-3);
    }
}

TYPED_TEST(CleanedContours, KeepPolylinesInTheirShape) {
    using T = TypeParam;
    auto contour = this->ContourOf(
        {this->Line({0, 0}, {1, 0}),
         misc::qxAutoPointer<qx2dGeometry<T>>(new qx2dPolyLine<T>({{1, 0}, {2, 0}, {2, 5}, {0, 0}}))});
    Eliminator::Eliminate(contour, T(1e-3), true);
    // The line and the first leg of the polyline become one side from (0, 0) to (2, 0). With the
    // other two legs that makes a triangle of base 2 and height 5, so its area is 5.
    EXPECT_EQ(contour.GetElements().size(), 3u);
    EXPECT_EQ(GetContourSignedArea(contour), 5);
}

TYPED_TEST(CleanedContours, StayWhenNothingWouldBeLeft) {
    using T = TypeParam;
    const T tiny = qxTraits<T>::Eps * T(0.6);
    // An empty contour stays empty, a closed one there and back keeps both lines, and an open one
    // is reduced to a single element rather than to none.
    std::vector<qx2dContour<T>> contours{
        qx2dContour<T>(),
        this->ContourOf({this->Line({0, 0}, {tiny / 2, 0}), this->Line({tiny / 2, 0}, {0, 0})}),
        this->ContourOf({this->Line({0, 0}, {tiny, 0}), this->Line({tiny, 0}, {tiny, tiny}),
                         this->Line({tiny, tiny}, {0, tiny})})};
    Eliminator::Eliminate(contours, T(1), false);
    EXPECT_EQ(contours[0].GetElements().size(), 0u);
    EXPECT_EQ(contours[1].GetElements().size(), 2u);
    EXPECT_EQ(contours[2].GetElements().size(), 1u);
    qx2dPolyLine<T> polyLine({{0, 0}, {1, 0}});
    // Moving the end by less than Eps is accepted. The next call asks for a move of 1 and must
    // throw.
    Eliminator::CorrectPolylineLastPoint(polyLine, {1, tiny});
    EXPECT_EQ(polyLine.GetEndPoint(), qxTPoint2d<T>(1, tiny));
    EXPECT_EQ(MessageOf([&] {
                  Eliminator::CorrectPolylineLastPoint(polyLine, {2, 0});
              }),
              "cadcam::qxParallelSegmentsEliminator::CorrectPolylineLastPoint: Can't move polyline end point "
              "that far.");
    // The gap is only 0.6 of Eps, yet the contour counts as not continuous and is refused.
    auto open = this->ContourOf({this->Line({0, 0}, {1, 0}), this->Line({1, tiny}, {2, 0})});
    EXPECT_EQ(MessageOf([&] { Eliminator::Eliminate(open, T(1), false); }),
              "cadcam::qxParallelSegmentsEliminator::Eliminate: Can't eliminate non continuous contour.");
}

// What bows out by less than the tolerance is cut off, unless something lies there.
TYPED_TEST(CleanedContours, DontCrossEachOther) {
    using T = TypeParam;
    const auto lines = [](const std::vector<qxTPoint2d<T>>& points) {
        return qx2dContour<T>(qx2dPolyLine<T>(points));
    };
    // Seven elements. Both dips of the lower side are 0.8 deep, less than the tolerance of 1, so
    // the side can become one line along y = 0, which leaves four.
    const auto bowed =
        lines({{0, 0}, {5, T(-0.8)}, {10, 0}, {15, T(-0.8)}, {20, 0}, {20, 10}, {0, 10}, {0, 0}});
    const auto box = [&](T x, T y) {
        return lines({{x, y}, {x + T(0.2), y}, {x + T(0.2), y + T(0.2)}, {x, y + T(0.2)}, {x, y}});
    };
    struct Case {
        std::vector<qx2dContour<T>> others;
        bool keepStartPoint;
        std::size_t elements;
    };
    // The box at y = -0.1 reaches up to 0.1 and would be crossed by the line along y = 0, so the
    // whole lower side stays. Boxes from -0.5 to -0.3 don't touch that line and don't prevent it.
    // Only crossings matter here, not on which side of the outline a box ends up.
    const Case cases[] = {{{}, true, 4},
                          {{box(5, 5)}, false, 4},
                          {{box(5, T(-0.1))}, true, 7}, // between the run and its chord
                          {{box(5, T(-0.1))}, false, 7},
                          {{box(5, T(-0.5)), box(6, T(-0.5))}, true, 4}}; // wholly beyond the chord
    for (const Case& c : cases) {
        std::vector<qx2dContour<T>> contours(c.others);
        contours.push_back(bowed);
        Eliminator::EliminateIntersectionFree(contours, T(1), c.keepStartPoint);
        EXPECT_EQ(contours.back().GetElements().size(), c.elements) << &c - cases;
        EXPECT_TRUE(contours.back().IsClosed());
        EXPECT_FALSE(qx2dSelfIntersectionChecker::HasSelfIntersections(contours));
    }
}

TYPED_TEST(CleanedContours, DontBeginToCrossThemselves) {
    using T = TypeParam;
    int crossing = 0;
    for (int i = 0; i < 200; ++i) {
        // Rings within each other, closer than the tolerance.
        const int count = 40;
        std::vector<qx2dContour<T>> contours;
        for (int ring = 0; ring < 3; ++ring) {
            qx2dPolyLine<T> polyLine;
            for (int k = 0; k < count; ++k) {
                // The radii fall into the bands 10 to 10.2, 10.3 to 10.5 and 10.6 to 10.8. Between
                // neighbouring points a side sags by only about 0.03, less than the gap of 0.1, so
                // the rings don't cross at first. The tolerance of 0.4 is wide enough for a
                // shortcut to reach the next ring.
                const T angle = T(2 * M_PI) * k / count,
                        radius = 10 + T(0.3) * ring + this->Random(0, T(0.2));
                polyLine.GetPoints().push_back({radius * std::cos(angle), radius * std::sin(angle)});
            }
            polyLine.Close();
            contours.emplace_back(polyLine);
        }
        // A copy, so that both variants start from the same rings.
        auto plain = contours;
        Eliminator::Eliminate(plain, T(0.4), false);
        crossing += qx2dSelfIntersectionChecker::HasSelfIntersections(plain);
        Eliminator::EliminateIntersectionFree(contours, T(0.4), false);
        EXPECT_FALSE(qx2dSelfIntersectionChecker::HasSelfIntersections(contours));
        for (const auto& contour : contours) EXPECT_TRUE(contour.IsClosed());
    }
    // Shows that the rings are a real trial: plain elimination must make them cross in more than a
    // quarter of the rounds, or the checks above would prove little.
    EXPECT_GT(crossing, 50);
}
