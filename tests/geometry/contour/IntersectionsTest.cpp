/*
 * Checks intersections of lines, arcs and contours against a slow search that walks along one
 * element and watches for a change of side. Connect and RandomContour build the random shapes,
 * SearchCrossings finds the crossings to expect, and the records are then matched in number, in
 * position and in their parameters on both inputs. Random shapes hardly ever touch, so touching,
 * overlapping, shared ends and extreme sizes have tests of their own. The last test treats lines
 * as infinite.
 */
#include "geometry/contour/IntersectionQueries.h"
#include "geometry/contour/LinesIntersection.h"
#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/contour/qxMinSquaredDistance.h"

#include <gtest/gtest.h>
#include <random>

namespace {

using cadcam::CalculateIntersections;
namespace evaluator = cadcam::qxGeometryEvaluator;
using Point = qxTPoint2d<double>;
using Element = misc::qxAutoPointer<qx2dGeometry<double>>;

// GoogleTest makes a new fixture for each test, so the generator starts from seed 1 again and a
// test draws the same numbers whichever others run.
class Intersections : public testing::Test {
protected:
    double Random(double low, double high) {
        return std::uniform_real_distribution<double>(low, high)(random);
    }
    Point RandomPoint() { return {Random(-5, 5), Random(-5, 5)}; }
    Element Connect(const Point& start, const Point& end) {
        if (Random(0, 1) < 0.5) return Element(new qx2dLine<double>(start, end));
        // across is as long as the chord and at right angles to it. A centre shifted along it from
        // the middle is equally far from both ends, as an arc through them requires.
        const Point chord = end - start, across(-chord.y, chord.x);
        return Element(
            new qx2dArc<double>((start + end) / 2 + across * Random(-1, 1), start, end, Random(0, 1) < 0.5));
    }
    qx2dContour<double> RandomContour(int count) {
        qx2dContour<double> contour;
        const Point first = RandomPoint();
        Point start = first;
        const bool isClosed = count > 2 && Random(0, 1) < 0.5;
        for (int i = 0; i < count; ++i) {
            const Point end = isClosed && i == count - 1 ? first : RandomPoint();
            contour.AddGeometry(Connect(start, end));
            start = end;
        }
        return contour;
    }

    std::mt19937 random{1};
};

// On which side of the whole line or circle.
double Side(const qx2dGeometry<double>& element, const Point& p) {
    // Negative inside the circle; the cross product for lines below is not scaled to a distance,
    // so callers may use just the sign.
    if (const auto* arc = dynamic_cast<const qx2dArc<double>*>(&element))
        return (p - arc->GetCenter()).Length() - arc->GetRadius();
    return Cross(element.GetEndPoint() - element.GetStartPoint(), p - element.GetStartPoint());
}

// Walks along the first element in small steps and watches the side.
void SearchCrossings(const qx2dGeometry<double>& first, const qx2dGeometry<double>& second,
                     std::vector<Point>& crossings) {
    // Two crossings within one step would cancel out, so the steps have to be shorter than the
    // gaps between crossings.
    constexpr int steps = 1000;
    const auto side = [&](double t) { return Side(second, evaluator::GetPointFromParameter(first, t)); };
    double before = side(0);
    for (int i = 1; i <= steps; ++i) {
        double low = double(i - 1) / steps, high = double(i) / steps;
        const double after = side(high);
        if ((before > 0) != (after > 0)) {
            // Fifty halvings shrink a step of 1e-3 to about 1e-18, far below the 1e-9 accepted
            // afterwards; low stays on the side where the step began.
            for (int j = 0; j < 50; ++j) {
                const double middle = (low + high) / 2;
                ((side(middle) > 0) == (before > 0) ? low : high) = middle;
            }
            const Point p = evaluator::GetPointFromParameter(first, low);
            // Side looks at the whole line or circle, so a hit beyond the ends of second is
            // dropped here. The distance is squared: 1e-18 means 1e-9.
            if (cadcam::qxMinSquaredDistance::CalculateToGeometry(p, second) < 1e-18) crossings.push_back(p);
        }
        before = after;
    }
}

TEST_F(Intersections, OfContoursEqualThoseOfASearch) {
    std::size_t count = 0;
    for (int i = 0; i < 400; ++i) {
        const qx2dContour<double> a = RandomContour(1 + i % 4), b = RandomContour(1 + i / 4 % 4);
        std::vector<Point> expected;
        for (const auto& first : a.GetElements())
            for (const auto& second : b.GetElements()) SearchCrossings(*first, *second, expected);
        // A contour of one element is passed as that bare element, so elements and contours meet
        // in each combination.
        const auto plain = [](const qx2dContour<double>& c) -> const qx2dGeometry<double>& {
            if (c.GetElements().size() > 1) return c;
            return *c.GetElements().front();
        };
        const qx2dGeometry<double>&first = plain(a), &second = plain(b);
        const auto records = CalculateIntersections(first, second);
        ASSERT_EQ(records.size(), expected.size()) << i;
        count += records.size();
        ASSERT_EQ(cadcam::DoContoursIntersect(a, b), !expected.empty());
        ASSERT_EQ(cadcam::DoesGeometryIntersectContours(first, std::vector{b}), !expected.empty());
        std::vector<std::uint64_t> indices;
        std::vector<double> parameters;
        // Each call appends to the same two vectors, so the totals cover the crossings of a as a
        // whole; an index names the element of b that the parameter belongs to.
        for (const auto& element : a.GetElements())
            cadcam::AppendContourIntersectionParameters(*element, b, indices, parameters);
        ASSERT_EQ(parameters.size(), expected.size());
        ASSERT_EQ(indices.size(), expected.size());
        for (std::size_t j = 0; j < indices.size(); ++j) {
            const auto& element = *std::next(b.GetElements().begin(), std::ptrdiff_t(indices[j]));
            const Point p = evaluator::GetPointFromParameter(std::as_const(*element), parameters[j]);
            ASSERT_LT(cadcam::qxMinSquaredDistance::CalculateToGeometry(p, a), 1e-18);
        }
        for (const auto& record : records) {
            ASSERT_LT((evaluator::GetPointFromParameter(first, record.paramOnFirst) - record.point).Length(),
                      1e-9);
            ASSERT_LT(
                (evaluator::GetPointFromParameter(second, record.paramOnSecond) - record.point).Length(),
                1e-9);
            ASSERT_TRUE(std::any_of(expected.begin(), expected.end(), [&](const Point& p) {
                return (p - record.point).Length() < 1e-9;
            })) << i;
        }
    }
    EXPECT_GT(count, 400u);
}

template<class T> void CheckTouching() {
    const qx2dLine<T> line({0, 0}, {4, 0});
    // touching is the left half of a circle around (4, 0) and meets arc at its first point (2, 0).
    // sameCircle shares the quarter from 90 to 180 degrees with arc.
    const qx2dArc<T> arc({0, 0}, 2, 0, 180), touching({4, 0}, 2, 90, 180), sameCircle({0, 0}, 2, 90, 180);
    const auto count = [](const qx2dGeometry<T>& a, const qx2dGeometry<T>& b) {
        EXPECT_EQ(CalculateIntersections(b, a).size(), CalculateIntersections(a, b).size());
        return CalculateIntersections(a, b).size();
    };
    EXPECT_EQ(count(line, qx2dLine<T>({3, 0}, {9, 0})), 2u); // both ends of the overlap
    EXPECT_EQ(count(line, qx2dLine<T>({4, 0}, {9, 0})), 2u); // the shared point, as an end of each
    EXPECT_EQ(count(line, qx2dLine<T>({4, 0}, {9, 1})), 1u);
    EXPECT_EQ(count(line, qx2dLine<T>({3, 0}, {3, 0})), 1u);
    EXPECT_EQ(count(qx2dLine<T>({3, 0}, {3, 0}), qx2dLine<T>({3, 0}, {3, 0})), 1u);
    EXPECT_EQ(count(line, qx2dLine<T>({0, 1}, {4, 1})), 0u);
    EXPECT_EQ(count(line, arc), 1u);
    EXPECT_GE(count(qx2dLine<T>({-3, 2}, {3, 2}), arc), 1u);
    EXPECT_EQ(count(qx2dLine<T>({-3, -2}, {3, -2}), arc), 0u);
    EXPECT_EQ(count(arc, touching), 1u);
    // Overlapping arcs of one circle give no points, unlike the overlapping lines above, which
    // give the ends.
    EXPECT_EQ(count(arc, sameCircle), 0u);
    EXPECT_EQ(count(qx2dLine<T>({0, 2}, {0, 2}), arc), 1u);
    EXPECT_EQ(count(qx2dLine<T>({1, 0}, {T(1 + 1e-13), 0}), arc), 0u);

    const qx2dContour<T> corner(qx2dPolyLine<T>({{0, -1}, {2, 0}, {0, 1}}));
    // The polyline's joint lies on the line, so either of its segments may report it; each record
    // must still name the same point and the middle of both inputs.
    for (const auto& record : CalculateIntersections(corner, line)) {
        EXPECT_EQ(record.point, qxTPoint2d<T>(2, 0));
        EXPECT_NEAR(record.paramOnFirst, 0.5, 1e-6);
        EXPECT_NEAR(record.paramOnSecond, 0.5, 1e-6);
    }
    EXPECT_GE(count(corner, line), 1u);
    EXPECT_TRUE(cadcam::DoPointAndGeometryIntersect(qxTPoint2d<T>(3, 0), line));
    EXPECT_FALSE(cadcam::DoPointAndGeometryIntersect(arc, qxTPoint2d<T>(0, 1)));
    std::vector<qxTPoint2d<T>> points;
    EXPECT_TRUE(cadcam::AppendIntersectionPoints(line, qx2dLine<T>({3, 0}, {9, 0}), points));
    // Here the overlap from 3 to 4 becomes one point in its middle, where CalculateIntersections
    // gives two.
    EXPECT_EQ(points, (std::vector<qxTPoint2d<T>>{{3.5, 0}}));
    std::vector<T> onLine, onArc;
    EXPECT_TRUE(cadcam::AppendIntersectionParameters(arc, line, onArc, onLine));
    EXPECT_EQ(onArc, std::vector<T>{0});
    EXPECT_EQ(onLine, std::vector<T>{0.5});

    EXPECT_THROW(CalculateIntersections(line, qx2dContour<T>()), qxcadcamException);
    EXPECT_THROW(CalculateIntersections(line, qx2dPoint<T>({0, 0})), misc::qxException);
    EXPECT_THROW(CalculateIntersections(corner, qx2dPolyLine<T>({{0, 0}, {1, 1}})), misc::qxException);
}

TEST_F(Intersections, OfTouchingElements) {
    CheckTouching<float>();
    CheckTouching<double>();
}

TEST_F(Intersections, IncludeSharedEnds) {
    for (int i = 0; i < 3000; ++i) {
        // a ends where b starts, so the crossing is at the limit of both ranges and must not be
        // lost to rounding.
        const Point shared = RandomPoint();
        const Element a = Connect(RandomPoint(), shared), b = Connect(shared, RandomPoint());
        const auto records = CalculateIntersections<double>(*a, *b);
        ASSERT_TRUE(std::any_of(records.begin(), records.end(), [&](const auto& record) {
            return (record.point - shared).Length() < 1e-9;
        })) << i;
    }
}

// Where a line runs into a fillet, and where arcs meet at any angle, the crossing slides along both.
template<class T> void CheckSharedEndsOfArcs() {
    std::mt19937 random(3);
    std::uniform_real_distribution<T> number(0, 1);
    for (int i = 0; i < 3000; ++i) {
        const T angle = T(2 * M_PI) * number(random), radius = 50 * number(random) + T(0.1),
                turn = i % 2 ? 0 : number(random);
        const auto at = [](T a, T length) {
            return qxTPoint2d<T>(T(length * std::cos(a)), T(length * std::sin(a)));
        };
        // The arc turns counterclockwise from shared, where its direction is angle + 90 degrees.
        // The line arrives from angle - 90 degrees, so in odd runs, with turn = 0, it joins
        // smoothly; otherwise it comes from outside the circle at up to 1 radian.
        const qxTPoint2d<T> center(100 * number(random), 100 * number(random)),
            shared = center + at(angle, radius), end = center + at(angle + 1, radius),
            outside = shared + at(angle - T(M_PI / 2) + turn, 1 + 20 * number(random));
        const qx2dArc<T> arc(center, shared, end, false);
        const auto records = CalculateIntersections(qx2dLine<T>(outside, shared), arc);
        ASSERT_TRUE(std::any_of(records.begin(), records.end(), [&](const auto& record) {
            return (record.point - shared).Length() <= 1000 * qxTraits<T>::Eps;
        })) << i;
    }
}

TEST_F(Intersections, IncludeSharedEndsOfFillets) {
    CheckSharedEndsOfArcs<float>();
    CheckSharedEndsOfArcs<double>();
}

TEST_F(Intersections, OfArcsOfVeryDifferentSizes) {
    const qx2dArc<double> small({0, 0}, 0.01, 270, 180);
    for (const double y : {-1e6, 1e6}) {
        // The large arc bulges by 100 * 100 / 2e6 = 5e-3 at its middle, half the radius of the
        // small one. With its centre above, it hangs below the x axis, hence the clockwise turn
        // for y > 0.
        const qx2dArc<double> large({0, y}, {100, 0}, {-100, 0}, y > 0);
        const double height = y > 0 ? -5e-3 : 5e-3; // of the large one at its middle
        for (const auto& records :
             {CalculateIntersections(small, large), CalculateIntersections(large, small)}) {
            ASSERT_EQ(records.size(), 1u);
            EXPECT_NEAR(records[0].point.x, std::sqrt(0.01 * 0.01 - height * height), 1e-8);
            EXPECT_NEAR(records[0].point.y, height, 1e-8);
        }
    }
}

// Rounding decides where they touch, but that point lies on them.
TEST_F(Intersections, OfNearlyEqualCircles) {
    for (int i = 0; i < 1000; ++i) {
        const Point center = RandomPoint() * 20, moved = center + RandomPoint() * 1e-9;
        const double radius = Random(10, 20);
        // Adding the shift to the radius makes outer enclose inner and touch it in one point. No
        // record is demanded, but one that is found has to lie on the circle.
        const qx2dArc<double> inner(center, radius, 0, 360),
            outer(moved, radius + (moved - center).Length(), 0, 360);
        for (const auto& record : CalculateIntersections(inner, outer))
            EXPECT_NEAR((record.point - center).Length(), radius, 1e-7);
    }
}

// A short segment on one that is a million times longer.
TEST_F(Intersections, AreRefinedOnLongSegments) {
    for (int i = 0; i < 1000; ++i) {
        const Point start = RandomPoint() * 1e5, end = RandomPoint() * 1e5;
        const double t = Random(0.1, 0.9);
        const Point near = start + t * (end - start), half = RandomPoint() / 100;
        const qx2dLine<double> along(start, end), across(near - half, near + half);
        const auto records = CalculateIntersections(along, across);
        ASSERT_EQ(records.size(), 1u);
        // A small error across a line moves the crossing by that error divided by the sine of the
        // angle: at 30 degrees 1e-9 becomes 2e-9.
        const double sine = std::abs(Cross((end - start).GetNormalized(), half.GetNormalized()));
        ASSERT_LT((records[0].point - near).Length(), 1e-9 / sine);
    }
}

TEST_F(Intersections, OfInfiniteLines) {
    for (int i = 0; i < 1000; ++i) {
        // Half of them are nearly parallel, so that they meet far away.
        const Point start = RandomPoint(), d1 = RandomPoint(),
                    d2 = i % 2 ? RandomPoint() : d1 + Point(-d1.y, d1.x) * 1e-13;
        const double t = Random(-9, 9), u = Random(-9, 9);
        const Point meeting = start + d1 * t;
        Point point;
        double onFirst, onSecond;
        // meeting lies at t on the first line and at u on the second, both mostly outside 0 to 1,
        // so the lines must be taken as endless. For nearly parallel ones it is enough that a
        // point is found.
        ASSERT_TRUE(cadcam::CalcLinesIntersectionPoint<double>(
            {start, start + d1}, {meeting - d2 * u, meeting - d2 * u + d2}, point, onFirst, onSecond));
        if (i % 2) {
            const double sine = std::abs(Cross(d1, d2)) / (d1.Length() * d2.Length());
            ASSERT_LT((point - meeting).Length(), 1e-11 / sine) << i;
            ASSERT_NEAR(onSecond, u, 1e-11 / sine / d2.Length()) << i;
        }
    }
    Point point(7, 7);
    // Parallel lines leave point untouched; for lines that coincide the start of the first is
    // returned.
    EXPECT_FALSE(cadcam::CalcLinesIntersectionPoint<double>({{0, 0}, {1, 0}}, {{0, 1}, {1, 1}}, point));
    EXPECT_EQ(point, Point(7, 7));
    EXPECT_TRUE(cadcam::CalcLinesIntersectionPoint<double>({{1, 0}, {2, 0}}, {{5, 0}, {3, 0}}, point));
    EXPECT_EQ(point, Point(1, 0));
}

} // namespace
