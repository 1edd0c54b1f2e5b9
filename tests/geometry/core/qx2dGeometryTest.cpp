/*
 * Checks arcs, contours, polylines and boxes in the plane, the first three in float and in double.
 * Arcs must keep given end points, survive reversal and stay unchanged when new values are
 * refused. For contours it matters which operations share elements and which clone them, as a
 * reversal of one contour must not show in another. Boxes have an empty state, which takes part in
 * comparisons but has no size.
 */
#include "geometry/core/qxGeometryCopy.h"

#include <gtest/gtest.h>
#include <random>

namespace {

template<class T> class Elements2d : public testing::Test {
protected:
    using Point = qxTPoint2d<T>;
    using Ptr = misc::qxAutoPointer<qx2dGeometry<T>>;
    static constexpr double Near = std::is_same_v<T, float> ? 2e-4 : 1e-11;
    static Ptr Line(Point a, Point b) { return Ptr(new qx2dLine<T>(a, b)); }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(Elements2d, Precisions);

TYPED_TEST(Elements2d, ArcBoxesAreExact) {
    using T = TypeParam;
    std::mt19937 random(3);
    std::uniform_real_distribution<double> start(0, 360), sweep(-360, 360);
    for (int i = 0; i < 200; ++i) {
        qx2dArc<T> arc({3, -2}, 10, T(start(random)), T(sweep(random)));
        // Reversing changes the direction only, so the box has to cover the same points.
        if (i % 2) arc.Reverse();
        qx2dBoundingBox<T> sampled;
        // Samples lie at most 0.18 degrees apart, so they miss an extreme point by no more than 10
        // * (1 - cos(0.09 degrees)) = 1.2e-5. The tolerance of 3e-4 leaves room for the rounding
        // of float.
        for (int k = 0; k <= 2000; ++k) {
            const double a = (arc.GetStoredStartAngle() + arc.GetStoredSweepAngle() * k / 2000.) * M_PI / 180;
            sampled.Add({T(3 + 10 * std::cos(a)), T(-2 + 10 * std::sin(a))});
        }
        const auto& box = arc.GetBoundingBox();
        EXPECT_NEAR(box.min.x, sampled.min.x, 3e-4);
        EXPECT_NEAR(box.min.y, sampled.min.y, 3e-4);
        EXPECT_NEAR(box.max.x, sampled.max.x, 3e-4);
        EXPECT_NEAR(box.max.y, sampled.max.y, 3e-4);
    }
}

TYPED_TEST(Elements2d, ReversedArcsReadBackwards) {
    using T = TypeParam;
    qx2dArc<T> arc({0, 0}, 1, 300, 90);
    const auto start = arc.GetStartPoint(), end = arc.GetEndPoint();
    arc.Reverse();
    // The arc ends at 300 + 90 = 390 degrees, which is brought back to 30 and becomes the new
    // start.
    EXPECT_EQ(arc.GetStartAngle(), 30);
    EXPECT_EQ(arc.GetSweepAngle(), -90);
    EXPECT_TRUE(arc.IsClockwise());
    EXPECT_EQ(arc.GetStartPoint(), end);
    EXPECT_EQ(arc.GetEndPoint(), start);
    arc.Reverse();
    EXPECT_EQ(arc.GetStartAngle(), 300);
    const qx2dArc<T> circle({1, 2}, 3, 77, -360);
    // Computed separately, from 77 and from 77 - 360 = -283 degrees, the two points could differ
    // by rounding.
    EXPECT_EQ(circle.GetStartPoint(), circle.GetEndPoint());
    EXPECT_THROW(arc.Set({0, 0}, 1, 361, 0), misc::qxRangeException<T>);
    // Comparisons with a NaN are false, so a check that only asks for too small or too large
    // values would let it through.
    const T none = std::numeric_limits<T>::quiet_NaN();
    EXPECT_THROW(arc.Set({0, 0}, none, 0, 90), misc::qxRangeException<T>);
    EXPECT_THROW(arc.Set({0, 0}, 1, none, 90), misc::qxRangeException<T>);
    EXPECT_THROW(arc.Set({0, 0}, 1, 0, none), misc::qxRangeException<T>);
    EXPECT_EQ(arc.GetStartAngle(), 300); // unchanged
}

TYPED_TEST(Elements2d, ArcsKeepTheGivenEndPoints) {
    using T = TypeParam;
    using Point = qxTPoint2d<T>;
    const Point start(T(0.6), T(0.8)), end(-1, 0);
    qx2dArc<T> arc({0, 0}, start, end, true);
    EXPECT_EQ(arc.GetStartPoint(), start);
    EXPECT_EQ(arc.GetEndPoint(), end);
    // The start lies at 53.13 degrees and the end at 180. Counterclockwise that is 126.87, so
    // clockwise it becomes 126.87 - 360 = -233.13.
    EXPECT_NEAR(arc.GetSweepAngle(), 180 - 53.13010235415598 - 360, this->Near);
    // Equal end points are ambiguous: clockwise they mean a full circle, counterclockwise an empty
    // arc.
    EXPECT_EQ(qx2dArc<T>({0, 0}, start, start, true).GetSweepAngle(), -360);
    EXPECT_EQ(qx2dArc<T>({0, 0}, start, start, false).GetSweepAngle(), 0);
    // The end lies at distance 2 from the centre but the start at 1, so no circle passes through
    // both.
    EXPECT_THROW(qx2dArc<T>({0, 0}, start, {2, 0}, true), misc::qxException);

    const qx2dArc<T> exact({0, 0}, 1, arc.GetStartAngle(), arc.GetSweepAngle(), start, end);
    EXPECT_EQ(exact.GetEndPoint(), end);
    try {
        // The angles lead to (0, 1), and the given end misses that by 0.01.
        qx2dArc<T>({0, 0}, 1, 0, 90, {1, 0}, {0, T(1.01)});
        FAIL();
    } catch (const misc::qxException& e) {
        EXPECT_EQ(e.GetMessage(),
                  misc::qxstring(std::string("cadcam::qx2dArc<") + qxTraits<T>::Word +
                                 ">::qx2dArc: Arc end points are in conflict with other data."));
    }
}

TYPED_TEST(Elements2d, RefusedArcsStayAsTheyAre) {
    qx2dArc<TypeParam> arc({1, 2}, 3, 40, 50);
    // The sweep is refused although centre and radius are valid, so all values have to be checked
    // before the first is stored.
    EXPECT_THROW(arc.Set({0, 0}, 1, 0, 400), misc::qxException);
    EXPECT_EQ(arc.GetCenter(), (qxTPoint2d<TypeParam>(1, 2)));
    EXPECT_EQ(arc.GetRadius(), 3);
}

TYPED_TEST(Elements2d, ContoursShareOrCloneTheirElements) {
    using T = TypeParam;
    qx2dContour<T> triangle;
    triangle.AddGeometry(this->Line({0, 0}, {4, 0}));
    triangle.AddGeometry(this->Line({4, 0}, {0, 3}));
    EXPECT_FALSE(triangle.IsClosed());
    triangle.AddGeometry(this->Line({0, 3}, {0, 0}));
    EXPECT_TRUE(triangle.IsClosed());
    // The sides are 4, 5 and 3 long.
    EXPECT_EQ(triangle.GetLength(), 12);

    // The copy constructor clones the elements, whereas assignment shares them between both
    // contours.
    const qx2dContour<T> clone(triangle);
    qx2dContour<T> shared;
    shared = triangle;
    EXPECT_NE(clone.GetElements().front().Get(), triangle.GetElements().front().Get());
    EXPECT_EQ(shared.GetElements().front().Get(), triangle.GetElements().front().Get());
    // Appending a contour to itself must take just the three elements that it had before the call.
    shared.AppendContour(shared);
    EXPECT_EQ(shared.GetElements().size(), 6u);

    triangle.Reverse();
    EXPECT_TRUE(triangle.IsClosed());
    EXPECT_EQ(triangle.GetElements().front()->GetEndPoint(), (qxTPoint2d<T>(0, 3)));
    // The elements were shared with the reversed triangle, so the reversal must not have changed
    // them in place.
    EXPECT_EQ(shared.GetStartPoint(), (qxTPoint2d<T>(0, 0)));
    EXPECT_EQ(shared.GetElements().front()->GetEndPoint(), (qxTPoint2d<T>(4, 0)));
    EXPECT_THROW(qx2dContour<T>().IsClosed(), misc::qxException);
}

TYPED_TEST(Elements2d, PolyLinesClose) {
    using T = TypeParam;
    qx2dPolyLine<T> line;
    // The second (1, 1) is skipped, which leaves three of four points.
    for (int i : {0, 1, 1, 2}) line.AddPointIfDistinct({T(i), T(i * i)});
    EXPECT_EQ(line.GetPoints().size(), 3u);
    // Added directly, this point lies within half the tolerance of the start. Closing must
    // therefore not add a fifth point.
    line.GetPoints().push_back({qxTraits<T>::Eps / 2, 0});
    line.Close();
    EXPECT_TRUE(line.IsClosed());
    EXPECT_EQ(line.GetPoints().size(), 4u);
    int segments = 0;
    // Four points form three segments, and a segment of no length would not be counted.
    for (auto i = line.LinesBegin(); !(i == line.LinesEnd()); ++i) segments += i->GetLength() > 0;
    EXPECT_EQ(segments, 3);
    EXPECT_THROW(*line.LinesEnd(), misc::qxException);
    EXPECT_THROW(qx2dPolyLine<T>().Close(), misc::qxException);
    EXPECT_THROW(qx2dPolyLine<T>().GetStartPoint(), misc::qxException);
}

TEST(Boxes, InflateOverlapAndMeasure) {
    qx2dBoundingBox<double> box({2, 1}, {0, 0}), empty;
    box.Inflate(0.5);
    EXPECT_EQ(box, qx2dBoundingBox<double>({-0.5, -0.5}, {2.5, 1.5}));
    // Boxes that only touch, here at x = 2.5, overlap even with a tolerance of zero.
    EXPECT_TRUE(qx2dBoundingBox<double>::IsOverlapping(box, {{2.5, 0}, {4, 1}}, 0));
    EXPECT_FALSE(qx2dBoundingBox<double>::IsOverlapping(box, empty, 0));
    // The height of 2 would become 2 - 2.2 = -0.2, which empties the whole box although the width
    // would still be 0.8.
    box.Inflate(-1.1);
    EXPECT_FALSE(box.IsInitialized());
    EXPECT_THROW(box.GetSize(), misc::qxException);
}

} // namespace
