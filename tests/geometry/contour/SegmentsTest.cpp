/*
 * Checks whether and where two segments meet in the plane, and how far apart segments are in the
 * plane and in space. Fixed tables cover crossing, touching, overlapping, parallel and point-like
 * segments. Random segments in space are compared with results found in another way: a nested
 * search, or the distances of the four ends if the segments are parallel. The generators have
 * fixed seeds, so the index printed on a failure leads back to the same input.
 */
#include "geometry/contour/DistancesOfLines.h"
#include "geometry/contour/SegmentIntersection.h"
#include "geometry/contour/qxMinSquaredDistance.h"

#include <gtest/gtest.h>
#include <random>

namespace {

template<class T> void CheckIntersections() {
    // Segments include their ends, so touching in one point counts as meeting, and a segment with
    // equal ends acts as a point. The case with index 3 stops 0.001 short of the other segment and
    // must not meet it.
    const struct {
        qxTPoint2d<T> a1, a2, b1, b2;
        bool meet;
    } cases[] = {
        {{0, 0}, {4, 4}, {0, 4}, {4, 0}, true},  {{0, 0}, {4, 4}, {4, 4}, {9, 1}, true},
        {{0, 0}, {4, 0}, {2, 0}, {2, 5}, true},  {{0, 0}, {4, 0}, {2, T(0.001)}, {2, 5}, false},
        {{0, 0}, {4, 0}, {3, 0}, {9, 0}, true},  {{0, 0}, {4, 0}, {5, 0}, {9, 0}, false},
        {{0, 0}, {4, 4}, {5, 5}, {5, 5}, false}, {{0, 0}, {4, 4}, {3, 3}, {3, 3}, true},
        {{0, 0}, {4, 4}, {4, 4}, {4, 4}, true},  {{1, 1}, {1, 1}, {1, 1}, {1, 1}, true},
        {{1, 1}, {1, 1}, {1, 2}, {1, 2}, false}, {{0, 0}, {4, 1}, {0, T(0.1)}, {4, T(1.1)}, false},
        {{0, 0}, {4, 4}, {3, 0}, {4, 1}, false}, {{0, 0}, {10, 0}, {3, 0}, {7, T(1e-14)}, true},
    };
    for (const auto& c : cases)
        for (const bool turned : {false, true}) {
            // The answer must depend neither on the direction of the second segment nor on which
            // segment is passed first, so each case runs in four ways.
            const auto &b1 = turned ? c.b2 : c.b1, &b2 = turned ? c.b1 : c.b2;
            EXPECT_EQ(cadcam::DoSegmentsIntersect(c.a1, c.a2, b1, b2), c.meet) << &c - cases;
            EXPECT_EQ(cadcam::DoSegmentsIntersect(b1, b2, c.a1, c.a2), c.meet) << &c - cases;
        }
}

TEST(Segments, Intersect) {
    CheckIntersections<float>();
    CheckIntersections<double>();
}

// The middle of whole numbers lies exactly on the line; where the other end lies must not matter.
template<class T> void CheckTouchingEnds() {
    std::mt19937 random(1);
    // Halves of such sums, for example (-9 + 4) / 2 = -2.5, are exact even in float, so the middle
    // carries no rounding error.
    const auto whole = [&random] { return T(std::uniform_int_distribution<int>(-9, 9)(random)); };
    const auto any = [&random] { return std::uniform_real_distribution<T>(-9, 9)(random); };
    for (int i = 0; i < 1000; ++i) {
        const qxTPoint2d<T> start(whole(), whole()), end(whole(), whole()), middle = (start + end) / T(2),
                                                                            away(any(), any());
        // The touching end comes first in one call and last in the other, and the segments change
        // places too.
        EXPECT_TRUE(cadcam::DoSegmentsIntersect(start, end, middle, away)) << i;
        EXPECT_TRUE(cadcam::DoSegmentsIntersect(away, middle, start, end)) << i;
    }
}

TEST(Segments, TouchWithEitherEnd) {
    CheckTouchingEnds<float>();
    CheckTouchingEnds<double>();
}

TEST(Segments, TellWhereTheyMeet) {
    // The parameter is the fraction of the way from a1 to a2. In the second case the overlap runs
    // from x = 2 to x = 4, so its middle 3 gives 3 / 4 = 0.75.
    const struct {
        qxTPoint2d<double> a1, a2, b1, b2;
        double parameter;
    } cases[] = {{{0, 0}, {4, 0}, {1, -1}, {1, 3}, 0.25},
                 {{0, 0}, {4, 0}, {2, 0}, {9, 0}, 0.75}, // the middle of an overlap
                 {{0, 0}, {4, 0}, {4, 0}, {9, 5}, 1},
                 {{0, 0}, {8, 4}, {0, 4}, {8, 0}, 0.5}};
    for (const auto& c : cases) {
        // No valid fraction is -1, so a call that leaves the output alone fails the comparison.
        double parameter = -1;
        EXPECT_TRUE(cadcam::DoSegmentsIntersect(c.a1, c.a2, c.b1, c.b2, parameter));
        EXPECT_DOUBLE_EQ(parameter, c.parameter);
    }
}

TEST(Segments, DistanceInThePlane) {
    const qx2dLine<double> line({0, 0}, {4, 0});
    const auto distance2 = [&](const qx2dLine<double>& other) {
        return cadcam::SquaredDistanceLineToLine(line, other);
    };
    EXPECT_EQ(distance2({{2, -1}, {2, 1}}), 0);
    EXPECT_EQ(distance2({{1, 3}, {9, 3}}), 9);
    // The nearest points are (4, 0) and (7, 4), which gives 3 * 3 + 4 * 4 = 25.
    EXPECT_EQ(distance2({{7, 4}, {7, 9}}), 25);
}

// Returns the squared distance, and measures to the segment, not to the endless line through it.
double DistanceToLine(const qxTPoint3d<double>& point, const qx3dLine<double>& line) {
    return cadcam::qxMinSquaredDistance::SquaredDistancePointToSegment(point, line.GetStartPoint(),
                                                                       line.GetEndPoint());
}

// The squared distance is convex along either segment, so nested searches find its minimum.
double SearchDistance(const qx3dLine<double>& a, const qx3dLine<double>& b) {
    const auto at = [&](double s) {
        return DistanceToLine(a.GetStartPoint() + (a.GetEndPoint() - a.GetStartPoint()) * s, b);
    };
    // Each round drops a third of the range, on the side where the larger value shows that the
    // minimum cannot lie. After 200 rounds (2/3)^200, about 6e-36, is left, which is below what a
    // double can resolve.
    double low = 0, high = 1;
    for (int i = 0; i < 200; ++i) {
        const double left = low + (high - low) / 3, right = high - (high - low) / 3;
        (at(left) < at(right) ? high : low) = at(left) < at(right) ? right : left;
    }
    return at(low);
}

TEST(Segments, DistanceInSpace) {
    std::mt19937 random(1);
    std::uniform_int_distribution<int> coordinate(-3, 3); // parallel and degenerate ones come up often
    const auto point = [&] {
        return qxTPoint3d<double>(coordinate(random), coordinate(random), coordinate(random));
    };
    for (int i = 0; i < 2000; ++i) {
        const qx3dLine<double> a(point(), point()), b(point(), point());
        qxTPoint3d<double> onA, onB;
        const double distance2 = cadcam::SquaredDistanceSegmentToSegment3d(a, b, onA, onB);
        ASSERT_NEAR(distance2, SearchDistance(a, b), 1e-9) << i;
        // The returned points have to fit the returned distance, and each has to lie on its own
        // segment.
        ASSERT_NEAR((onA - onB).Length2(), distance2, 1e-12);
        ASSERT_NEAR(DistanceToLine(onA, a), 0, 1e-12);
        ASSERT_NEAR(DistanceToLine(onB, b), 0, 1e-12);
    }
}

// Between parallel segments the smallest distance is also reached at one of the four ends, so four
// point distances give the expected value.
TEST(Segments, ParallelOnesInSpaceAreNoFartherApartThanTheirEnds) {
    std::mt19937 random(2);
    std::uniform_real_distribution<double> coordinate(-300, 300);
    const auto point = [&] {
        return qxTPoint3d<double>(coordinate(random), coordinate(random), coordinate(random));
    };
    for (int i = 0; i < 2000; ++i) {
        const auto start = point(), direction = point(), otherStart = point();
        // The factor lies between -3 and 3, so the second segment may run the opposite way or be
        // much shorter than the first.
        const qx3dLine<double> a(start, start + direction),
            b(otherStart, otherStart + direction * (coordinate(random) / 100));
        qxTPoint3d<double> onA, onB;
        const double distance2 = cadcam::SquaredDistanceSegmentToSegment3d(a, b, onA, onB);
        // Coordinates of the two segments differ by at most 1800, so no squared distance exceeds 3
        // * 1800 * 1800 = 9.72e6 and this start value is always replaced.
        double nearestEnd2 = 1e9;
        for (const auto& end : {a.GetStartPoint(), a.GetEndPoint()})
            nearestEnd2 = std::min(nearestEnd2, DistanceToLine(end, b));
        for (const auto& end : {b.GetStartPoint(), b.GetEndPoint()})
            nearestEnd2 = std::min(nearestEnd2, DistanceToLine(end, a));
        ASSERT_NEAR(distance2, nearestEnd2, 1e-6) << i;
    }
}

} // namespace
