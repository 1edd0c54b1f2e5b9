/*
 * Checks intersections of polylines, arcs, contours, rays and triangles in float and double. On an
 * integer grid, an exact test of segment pairs gives the expected number of meetings, which the
 * map, list and tree results all have to match. Off the grid, direct searches through the segments
 * serve as the reference for the trees. Further cases fix how corners on an arc, results behind a
 * ray's origin and rays without a direction are treated.
 */
#include "geometry/contour/PolyLineIntersections.h"

#include "geometry/contour/IntersectionQueries.h"
#include "geometry/contour/TreeIntersections.h"
#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/contour/qxIsIntersect.h"

#include <gtest/gtest.h>
#include <random>

namespace {

using cadcam::qxIsIntersect;
namespace evaluator = cadcam::qxGeometryEvaluator;

template<class T> class PolyLineIntersections : public testing::Test {
protected:
    using Point = qxTPoint2d<T>;
    int Random(int low, int high) { return std::uniform_int_distribution<int>(low, high)(random); }
    // On a grid polylines touch, overlap and share corners all the time.
    Point GridPoint() { return {T(Random(0, 9)), T(Random(0, 9))}; }
    Point AnyPoint() { return {T(Random(-9999, 9999)) / 1000, T(Random(-9999, 9999)) / 1000}; }
    template<class MakePoint> qx2dPolyLine<T> MakePolyLine(int count, MakePoint makePoint) {
        std::vector<Point> points;
        for (int i = 0; i < count; ++i) points.push_back(makePoint());
        return qx2dPolyLine<T>(points);
    }

    std::mt19937 random{1};
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(PolyLineIntersections, Precisions);

// Exact on a grid.
template<class P> bool DoMeet(const P& a, const P& b, const P& c, const P& d) {
    const auto side = [](const P& p, const P& q, const P& r) {
        const auto area = Cross(q - p, r - p);
        return (area > 0) - (area < 0);
    };
    // On the line through p and q the dot product is negative between them and zero at either end:
    // for p = (0, 0) and q = (4, 0) it is -3 at (3, 0) but 5 at (5, 0). If p equals q, side is 0
    // for any r, and the product is zero just where r is that same point.
    const auto isBetween = [&](const P& p, const P& q, const P& r) {
        return side(p, q, r) == 0 && Dot(p - r, q - r) <= 0;
    };
    // The first part finds proper crossings, where each segment has its ends strictly on both
    // sides of the other; touching and overlapping segments are left to isBetween.
    return (side(a, b, c) * side(a, b, d) < 0 && side(c, d, a) * side(c, d, b) < 0) || isBetween(a, b, c) ||
           isBetween(a, b, d) || isBetween(c, d, a) || isBetween(c, d, b);
}

TYPED_TEST(PolyLineIntersections, AreThoseOfTheSegments) {
    using T = TypeParam;
    const auto gridPoint = [this] { return this->GridPoint(); };
    int meetings = 0;
    for (int i = 0; i < 2000; ++i) {
        const auto a = this->MakePolyLine(this->Random(2, 4), gridPoint),
                   b = this->MakePolyLine(this->Random(2, 4), gridPoint);
        const auto &p = a.GetPoints(), &q = b.GetPoints();
        std::size_t expected = 0;
        // Counts pairs of segments, not places: two polylines that meet in an inner corner of both
        // count 4. The calls below must report one parameter for each pair, even where segments
        // overlap.
        for (std::size_t j = 1; j < p.size(); ++j)
            for (std::size_t k = 1; k < q.size(); ++k) expected += DoMeet(p[j - 1], p[j], q[k - 1], q[k]);
        meetings += expected > 0;

        ASSERT_EQ(cadcam::DoPolyLinesIntersect(a, b), expected > 0) << i;
        std::map<std::uint64_t, std::vector<T>> onA, onB;
        ASSERT_EQ(cadcam::CalculatePolyLinesIntersectionParameters(a, b, onA, onB), expected > 0);
        const auto count = [](const auto& map) {
            std::size_t sum = 0;
            for (const auto& [segment, parameters] : map) sum += parameters.size();
            return sum;
        };
        ASSERT_EQ(count(onA), expected);
        ASSERT_EQ(count(onB), expected);

        std::vector<T> parameters, inTree;
        ASSERT_EQ(cadcam::AppendPolyLinesIntersectionParameters(a, b, parameters), expected > 0);
        ASSERT_EQ(parameters.size(), expected);
        // Random grid points may all coincide. Such a polyline can still meet b, but having no
        // length, its parameters are not turned back into points.
        if (a.GetLength() > 0) {
            for (const T t : parameters)
                ASSERT_TRUE(cadcam::qxMinSquaredDistance::CalculateToGeometry(
                                evaluator::GetPointFromParameter(a, t), b) < 1e-8);
        }
        const cadcam::qx2dPolyLineSegmentsTree<T> tree({b});
        ASSERT_EQ(cadcam::AppendIntersectionParameters(a, tree, inTree), expected > 0);
        ASSERT_EQ(inTree, parameters);
    }
    // Makes sure that the comparison covers enough polylines that do meet.
    EXPECT_GT(meetings, 500);
}

TYPED_TEST(PolyLineIntersections, AreFoundInTrees) {
    using T = TypeParam;
    const auto anyPoint = [this] { return this->AnyPoint(); };
    std::vector<qx2dPolyLine<T>> polyLines;
    typename cadcam::qx2dElementsTree<T, cadcam::qxBBoxTreeConstContainer>::Elements elements;
    for (int i = 0; i < 20; ++i) {
        const auto start = anyPoint();
        polyLines.push_back(this->MakePolyLine(3, [&] { return start + anyPoint() / T(10); }));
        elements.emplace_back(new qx2dContour<T>(polyLines.back()));
    }
    const cadcam::qx2dPolyLineSegmentsTree<T> segments(polyLines);
    const cadcam::qx2dElementsTree<T, cadcam::qxBBoxTreeConstContainer> tree(elements);
    for (int i = 0; i < 300; ++i) {
        const auto center = anyPoint(), end = center + anyPoint() / T(5);
        const qx2dLine<T> line(center, end);
        // The radius is the length of the line, so the line runs from the centre to the arc's
        // circle.
        const qx2dArc<T> arc(center, (end - center).Length(), T(this->Random(0, 359)),
                             T(this->Random(1, 360)));
        std::vector<T> expected, found;
        // The search through the plain list is the reference for the tree, down to the order of
        // the results.
        cadcam::AppendIntersectionParameters(line, polyLines, expected);
        ASSERT_EQ(cadcam::AppendIntersectionParameters(line, segments, found), !expected.empty());
        ASSERT_EQ(found, expected);

        std::vector<qxTPoint2d<T>> expectedPoints, points;
        for (const auto& polyLine : polyLines)
            for (auto it = polyLine.LinesBegin(); it != polyLine.LinesEnd(); ++it)
                cadcam::AppendIntersectionPoints(*it, arc, expectedPoints);
        ASSERT_EQ(cadcam::AppendIntersectionPoints(arc, segments, points), !expectedPoints.empty());
        ASSERT_EQ(points, expectedPoints);

        qx2dContour<T> contour;
        contour.AddGeometry(typename qx2dGeometry<T>::Ptr(new qx2dLine<T>(line)));
        contour.AddGeometry(typename qx2dGeometry<T>::Ptr(new qx2dArc<T>(arc)));
        // The contour consists of the line and the arc, so it meets the polylines if either part
        // does, and its points are those of both parts together.
        const bool meets = !expected.empty() || !expectedPoints.empty();
        ASSERT_EQ(cadcam::DoesContourIntersectTree(contour, tree), meets);
        points.clear();
        ASSERT_EQ(cadcam::AppendIntersectionPoints(contour, segments, points), meets);
        ASSERT_EQ(points.size(), expected.size() + expectedPoints.size());
        // Parameters are refused for a contour with an arc, whether or not it meets anything.
        ASSERT_THROW(cadcam::AppendIntersectionParameters(contour, segments, found), misc::qxException);
    }
}

// The corner lies on the arc, whatever rounding does to the crossings of the two segments.
TYPED_TEST(PolyLineIntersections, IncludeCorners) {
    using T = TypeParam;
    for (int angle = 5; angle < 180; angle += 5) {
        const qx2dArc<T> arc({1, 2}, 3, 0, 180);
        const auto corner = evaluator::GetPointFromParameter(arc, T(angle) / 180);
        // The first segment ends on the arc and the second leaves the circle from there, so
        // rounding may put both crossings just beyond their segments.
        const qx2dPolyLine<T> polyLine({{1, 2}, corner, corner * T(3)});
        std::vector<T> parameters;
        std::vector<cadcam::qx2dSegmentHit<T>> hits;
        EXPECT_TRUE(cadcam::AppendArcPolyLineIntersectionParameters(arc, polyLine, parameters, hits));
        ASSERT_EQ(hits.size(), parameters.size());
        EXPECT_TRUE(std::any_of(hits.begin(), hits.end(), [&](const auto& hit) {
            // A hit points into the polyline's own points, so the polyline has to outlive it. The
            // corner must appear as the start of the second segment, with parameter near 0.
            return hit.start == &polyLine.GetPoints()[1] && std::abs(hit.parameter) < 1e-5;
        })) << angle;
        for (const T t : parameters) EXPECT_NEAR(t, T(angle) / 180, 1e-5);
    }
}

TYPED_TEST(PolyLineIntersections, OfRays) {
    using T = TypeParam;
    using Point = qxTPoint2d<T>;
    const qx2dPolyLine<T> zigzag({{-2, -1}, {-2, 1}, {0, 0}, {4, 1}, {4, -1}});
    std::vector<T> parameters{7};
    // The second point is a direction: from (1, 0) in steps of (2, 0), the side at x = 4 is
    // reached after 3 / 2 = 1.5. Sides behind the origin do not count, and the 7 stays because
    // results are appended.
    EXPECT_TRUE(qxIsIntersect::CheckRayTemplate(Point(1, 0), Point(2, 0), zigzag, parameters));
    EXPECT_EQ(parameters, (std::vector<T>{7, 1.5}));
    EXPECT_FALSE(qxIsIntersect::CheckRayTemplate(Point(5, 0), Point(2, 0), std::vector{zigzag}, parameters));

    Point point;
    // The line goes on beyond the two points that define it: the meeting at (4, 4) lies past (4,
    // 1). For CheckRays the last vector is a direction instead, and the meeting must lie ahead of
    // both origins.
    EXPECT_TRUE(qxIsIntersect::CheckRayLine(Point(0, 0), Point(1, 1), Point(4, 0), Point(4, 1), point));
    EXPECT_EQ(point, Point(4, 4));
    EXPECT_FALSE(qxIsIntersect::CheckRayLine(Point(0, 0), Point(-1, 1), Point(4, 0), Point(4, 1), point));
    EXPECT_TRUE(qxIsIntersect::CheckRays(Point(0, 0), Point(1, 1), Point(4, 0), Point(0, 1), point));
    EXPECT_FALSE(qxIsIntersect::CheckRays(Point(0, 0), Point(1, 1), Point(4, 0), Point(0, -1), point));
    try {
        qxIsIntersect::CheckRays(Point(0, 0), Point(1, 1), Point(4, 0), Point(0, 0), point);
        ADD_FAILURE();
    } catch (const misc::qxException& e) {
        EXPECT_EQ(e.GetMessage(), misc::qxstring("cadcam::qxIsIntersect::CheckRays: qxIsIntersect: Ray "
                                                 "direction vector have zero length."));
    }
}

TYPED_TEST(PolyLineIntersections, OfRaysWithTriangles) {
    using T = TypeParam;
    const auto point = [this] {
        return qxTPoint3d<T>(T(this->Random(-9, 9)), T(this->Random(-9, 9)), T(this->Random(-9, 9)));
    };
    for (int i = 0; i < 1000; ++i) {
        const auto a = point(), b = point(), c = point(), origin = point();
        // The offsets keep the target off the edges: u and v are never 0, and u + v is a multiple
        // of 0.1 plus 0.08, so never 1. For example, 0.55 + 0.43 = 0.98 is inside and 0.65 + 0.43
        // = 1.08 outside.
        const T u = T(this->Random(-5, 15)) / 10 + T(0.05), v = T(this->Random(-5, 15)) / 10 + T(0.03);
        const auto direction = a + (b - a) * u + (c - a) * v - origin;
        // Leaves out triangles without area and rays in or nearly parallel to the triangle's
        // plane, for which u and v settle nothing.
        if (std::abs(Dot(direction, Cross(b - a, c - a))) < 0.1) continue;
        const bool isInside = u > 0 && v > 0 && u + v < 1;
        ASSERT_EQ(qxIsIntersect::CheckRayTriangle(origin, direction, a, b, c), isInside) << i;
        // The target lies at direction * 1 from the origin, so the reversed ray leaves the plane
        // behind it.
        ASSERT_FALSE(qxIsIntersect::CheckRayTriangle(origin, direction * T(-1), a, b, c));
    }
}

} // namespace
