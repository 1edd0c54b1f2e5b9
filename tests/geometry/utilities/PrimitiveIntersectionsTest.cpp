/*
 * Compares the intersections of lines, rays, circles, arcs, planes and solids with independent
 * checks, in float and double. For solids, random lines are sampled against a height function that
 * is negative inside, and the sign changes are counted against the points found. Planar cases and
 * special positions use tables with known results. The remaining checks put the found points or
 * curves back into the equations of both shapes.
 */
#include "geometry/utilities/PrimitiveIntersections.h"

#include "tests/Thrown.h"

#include <functional>
#include <gtest/gtest.h>
#include <random>

using namespace cadcam;
using namespace cadcam::WMAdapter;

namespace {

// GoogleTest makes a new fixture for each test, so each one starts with the same seed and with
// empty tallies, whatever ran before it.
template<class T> class PrimitiveIntersections : public testing::Test {
protected:
    using Point = qxTPoint3d<T>;
    using FlatPoint = qxTPoint2d<T>;
    using Line = qx3dLine<T>;
    static constexpr double exactness = std::is_same_v<T, float> ? 2e-3 : 1e-5;

    T Random(double low, double high) { return T(std::uniform_real_distribution<>(low, high)(mEngine)); }
    Point RandomPoint(double size = 5) {
        return {Random(-size, size), Random(-size, size), Random(-size, size)};
    }
    FlatPoint RandomFlatPoint() { return {Random(-5, 5), Random(-5, 5)}; }

    // The points where a line passes through a surface, as its heights over it tell.
    void ExpectCrossings(const Line& line, const std::vector<Point>& found,
                         const std::function<double(const Point&)>& heightAt) {
        // The samples run from 30 before the line's start to 30 after it, in steps of 0.015. Start
        // points lie at most 5 * sqrt(3), about 8.7, from the origin, so both ends of this stretch
        // are clear of the bounded solids used here.
        const Point direction = (line.GetEndPoint() - line.GetStartPoint()).GetNormalized();
        constexpr int count = 4000;
        int crossings = 0;
        // Starting with a positive height treats the line as outside before the first sample. A
        // line that is already inside there, as can happen with the endless cylinder, still counts
        // as having entered.
        double previous = 1;
        for (int i = 0; i <= count; ++i) {
            const double height = heightAt(line.GetStartPoint() + T(60.0 * i / count - 30) * direction);
            crossings += (height < 0) != (previous < 0);
            previous = height;
        }
        // Each point found must lie on the surface. This is checked at once, while a wrong number
        // of points is only tallied because the sampling itself can miss a crossing.
        for (const Point& point : found) EXPECT_NEAR(heightAt(point), 0, exactness);
        mWrongCounts += crossings != int(found.size());
        ++mCounts;
    }
    // A line can dip into a surface between two samples.
    void ExpectCountsToAgree() const { EXPECT_LE(mWrongCounts, mCounts / 100); }

private:
    std::mt19937 mEngine{11};
    int mWrongCounts = 0, mCounts = 0;
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(PrimitiveIntersections, Precisions);

double DistanceToSegment(const qxTPoint3d<double>& p, const qxTPoint3d<double>& a,
                         const qxTPoint3d<double>& b) {
    return std::sqrt(qxMinSquaredDistance::SquaredDistancePointToSegment(p, a, b));
}

} // namespace

TYPED_TEST(PrimitiveIntersections, OfLinesWithSolids) {
    using T = TypeParam;
    using Point = qxTPoint3d<T>;
    using Wide = qxTPoint3d<double>;
    // Runs 300 random lines against one solid. findPoints calls the function under test and
    // heightAt describes the same solid independently, so both must be given the same
    // measurements.
    const auto measure = [&](const char* name, auto findPoints, auto heightAt) {
        SCOPED_TRACE(name);
        for (int i = 0; i < 300; ++i) {
            const qx3dLine<T> line(this->RandomPoint(), this->RandomPoint());
            std::vector<Point> points;
            const bool doMeet = findPoints(line, points);
            // The returned flag and the list must tell the same story: true exactly when there are
            // points.
            EXPECT_EQ(doMeet, !points.empty());
            this->ExpectCrossings(line, points, heightAt);
        }
        this->ExpectCountsToAgree();
    };
    const Point a = this->RandomPoint(3), b = this->RandomPoint(3);
    // The heights are computed in double even for float shapes, so that the check adds little
    // rounding of its own to the error it measures.
    const Wide wideA(a), wideB(b), axis = (wideB - wideA).GetNormalized();
    const qx3dLine<T> axisLine(a, b);
    // The larger of the excess over the radius 2 and the excess over half the height is negative
    // only where both are, that is, inside. On the axis, 3 from the middle of a cylinder of height
    // 5, it is max(-2, 0.5) = 0.5, so outside. Beyond the rim it is not the true distance, but the
    // sign and the zero are all that count.
    const auto inCylinder = [=](const Wide& p, const Wide& middle, double height) {
        return std::max(Cross(p - middle, axis).Length() - 2, std::abs(Dot(p - middle, axis)) - height / 2);
    };

    measure(
        "capsule",
        [&](const auto& line, auto& points) { return IntersectLineCapsule(line, axisLine, T(2), points); },
        [&](const Point& p) { return DistanceToSegment(Wide(p), wideA, wideB) - 2; });
    measure(
        "sphere", [&](const auto& line, auto& points) { return IntersectLineSphere(line, a, T(3), points); },
        [&](const Point& p) { return (Wide(p) - wideA).Length() - 3; });
    // This overload takes the height separately. The check places the middle of the cylinder at a,
    // so b gives only the direction of the axis and not the far end.
    measure(
        "cylinder",
        [&](const auto& line, auto& points) {
            return IntersectLineCylinder(line, axisLine, T(2), T(5), points);
        },
        [&](const Point& p) { return inCylinder(Wide(p), wideA, 5); });
    // The torus lies around the z axis at the origin: 3 from the axis to the middle of the tube
    // and 1 for the tube. At (4, 0, 0) the height is hypot(4 - 3, 0) - 1 = 0. A line can cross it
    // up to four times.
    measure(
        "torus", [&](const auto& line, auto& points) { return IntersectLineTorus(line, T(3), T(1), points); },
        [&](const Point& p) { return std::hypot(std::hypot(p.x, p.y) - 3, double(p.z)) - 1; });

    const auto wrap = [](const Point& p) { return misc::MakeAuto<qx3dPoint<T>>(p); };
    const qxCylinder<T> cylinder(wrap(a), wrap(b), 7, T(2));
    // Here the cylinder runs from a to b, so its middle is halfway between them. For the endless
    // one a height of 1e9 keeps the end faces far away from the samples.
    for (const bool isEndless : {false, true})
        measure(
            "cylinder shape",
            [&](const auto& line, auto& points) {
                const auto result = IntersectLineCylinder(line, cylinder, isEndless);
                // For random lines the kind doubles as the number of points. The special kinds for
                // lines along the axis are checked after the loop.
                EXPECT_EQ(result.kind, int(result.points.size()));
                points = result.points;
                return result.kind != qxNothing;
            },
            [&](const Point& p) {
                return inCylinder(Wide(p), (wideA + wideB) / 2.0, isEndless ? 1e9 : (wideB - wideA).Length());
            });
    // A line along the axis never meets the side. It stays inside an endless cylinder over its
    // whole length, and inside a limited one only between the end faces.
    EXPECT_EQ(IntersectLineCylinder(axisLine, cylinder, true).kind, qxLine);
    EXPECT_EQ(IntersectLineCylinder(axisLine, cylinder, false).kind, qxSegment);
}

TYPED_TEST(PrimitiveIntersections, OfRaysAndPlanes) {
    using T = TypeParam;
    using Point = qxTPoint3d<T>;
    const Point origin(0, 0, 0), x(1, 0, 0), z(0, 0, 1);
    // The direction is 3 long, not 1, and must not stretch the distances. A ray from outside gives
    // both points, nearest first; one from inside gives only the point ahead; one pointing away
    // gives none.
    EXPECT_EQ(IntersectRaySphere(Point(-9, 0, 0), T(3) * x, origin, T(2)).points,
              (std::vector<Point>{{-2, 0, 0}, {2, 0, 0}}));
    EXPECT_EQ(IntersectRaySphere(Point(1, 0, 0), T(3) * x, origin, T(2)).points,
              std::vector<Point>{Point(2, 0, 0)});
    EXPECT_EQ(IntersectRaySphere(Point(9, 0, 0), x, origin, T(2)).kind, qxNothing);
    const misc::qxAutoPointer<geoDef::qxTAbstractCoordSystem3d<T>> system(
        new geoDef::qxTCoordSystem3d<T>(mathdef::qxTVector3<T>(5, 0, 0)));
    // The coordinate system moves the sphere to (5, 0, 0). The line is given from 0 to 1 but meets
    // it at 4 and 6, so its ends do not limit it.
    EXPECT_EQ(IntersectLineSphere(qx3dLine<T>(origin, x), system, geoDef::qxTSphereBase<T>(1)).points,
              (std::vector<Point>{{4, 0, 0}, {6, 0, 0}}));

    const qxTPlane<T> plane(z, Point(0, 0, 3));
    // The first line climbs by 1 for each step of 1 in x and reaches z = 3 at (4, 1, 3), beyond
    // its given end. A line within the plane is reported as a line with its start point, and a
    // parallel one beside the plane gives nothing.
    const struct {
        Point start, end;
        int kind;
        std::vector<Point> points;
    } lines[] = {{{1, 1, 0}, {2, 1, 1}, qxPoints, {{4, 1, 3}}},
                 {{1, 1, 3}, {2, 1, 3}, qxLine, {{1, 1, 3}}},
                 {{1, 1, 2}, {2, 1, 2}, qxNothing, {}}};
    for (const auto& c : lines) {
        const auto result = IntersectLinePlane(qx3dLine<T>(c.start, c.end), plane);
        EXPECT_EQ(result.kind, c.kind);
        ASSERT_EQ(result.points.size(), c.points.size());
        for (std::size_t i = 0; i < c.points.size(); ++i)
            EXPECT_LT((result.points[i] - c.points[i]).Length(), 1e-5);
    }

    for (int i = 0; i < 200; ++i) {
        const Point center = this->RandomPoint(), normal = this->RandomPoint();
        const T radius = this->Random(1, 8);
        const auto result = IntersectCirclePlane(center, normal, radius, plane);
        // A circle rises and falls from its center by its radius times the sine of the angle
        // between its normal and z. With radius 4 and 30 degrees that is 2, so a center 1.5 from
        // the plane gives two points and one 2.5 away gives none.
        const double sine = Cross(normal.GetNormalized(), z).Length();
        EXPECT_EQ(result.points.size(), std::abs(center.z - 3) < radius * sine ? 2u : 0u);
        for (const Point& point : result.points) {
            EXPECT_NEAR(point.z, 3, this->exactness);
            EXPECT_NEAR((point - center).Length(), radius, this->exactness);
            // The normal is not of unit length and can be up to about 8.7 long. It magnifies the
            // error by as much, hence the tenfold tolerance.
            EXPECT_NEAR(Dot(point - center, normal), 0, 10 * this->exactness);
        }
    }
    // A circle lying within the plane has no single points to report and counts as nothing.
    EXPECT_EQ(IntersectCirclePlane(Point(0, 0, 3), z, T(2), plane).kind, qxNothing);
}

TYPED_TEST(PrimitiveIntersections, AreCurvesOfPlanes) {
    using T = TypeParam;
    using Point = qxTPoint3d<T>;
    for (int i = 0; i < 2000; ++i) {
        // The plane passes at most sqrt(3) from the center, less than the radius 4, so it surely
        // cuts the sphere. IntersectPlaneSphere would throw otherwise.
        const Point center = this->RandomPoint(), axis = this->RandomPoint(), normal = this->RandomPoint(),
                    onPlane = center + this->RandomPoint(1);
        const qxTPlane<T> plane(normal, onPlane);
        // A plane nearly parallel to the axis cuts a very long ellipse. Its major radius is 4
        // divided by this cosine, so the limit of 0.1 keeps it to 40 at most.
        if (std::abs(Dot(plane.normal, axis.GetNormalized())) < 0.1) continue;
        const auto circle = IntersectPlaneSphere(center, T(4), plane);
        const auto ellipse = IntersectPlaneCylinder(center, axis, T(4), onPlane, normal);
        // The parameter is an angle in radians, so 0 to 5 spreads six points over most of the
        // curve.
        for (T t = 0; t < 6; ++t) {
            const auto p = circle.GetPoint(t), q = ellipse.GetPoint(t);
            const Point onCircle(p.x(), p.y(), p.z()), onEllipse(q.x(), q.y(), q.z());
            EXPECT_NEAR((onCircle - center).Length(), 4, this->exactness);
            EXPECT_NEAR(Dot(plane.normal, onCircle), plane.offset, this->exactness);
            // The cross product with the unit axis gives the distance from the axis, which is the
            // radius for any point on the cylinder's side.
            EXPECT_NEAR(Cross(onEllipse - center, axis.GetNormalized()).Length(), 4, this->exactness);
            EXPECT_NEAR(Dot(plane.normal, onEllipse), plane.offset, this->exactness);
        }
        EXPECT_GE(ellipse.GetBaseGeometry().GetMajorRadius(), ellipse.GetBaseGeometry().GetMinorRadius());
    }
    const Point origin(0, 0, 0), z(0, 0, 1);
    // A plane square to the axis gives no direction for a longer radius: both are 2. The given
    // point (0, 7, 3) lies off the axis, yet the curve must be centered on the axis and start at y
    // = 2.
    const auto across = IntersectPlaneCylinder(origin, z, T(2), Point(0, 7, 3), z);
    EXPECT_EQ(across.GetBaseGeometry().GetMinorRadius(), 2);
    EXPECT_NEAR(across.GetPoint(0).y(), 2, 1e-6);
    // The plane contains the axis, so the section is two straight lines and no ellipse. In the
    // next case the plane is 3 away from a sphere of radius 2.
    EXPECT_EQ(MessageOf([&] { IntersectPlaneCylinder(origin, z, T(2), origin, Point(1, 0, 0)); }),
              "Cylinder to plane intersection error");
    EXPECT_EQ(MessageOf([&] { IntersectPlaneSphere(origin, T(2), qxTPlane<T>(z, Point(0, 0, 3))); }),
              "Sphere to plane intersection error");
}

TYPED_TEST(PrimitiveIntersections, OfFlatCurves) {
    using T = TypeParam;
    using Point = qxTPoint2d<T>;
    using Points = std::vector<Point>;
    const auto expect = [&](const Points& found, const Points& expected) {
        ASSERT_EQ(found.size(), expected.size());
        for (std::size_t i = 0; i < found.size(); ++i) EXPECT_LT((found[i] - expected[i]).Length(), 1e-5);
    };
    // Lines extend beyond their ends, so the first pair meets at (9, 9). For lines on top of each
    // other the expected point is midway between the two inner ends: 1 and 2 give 1.5 where they
    // overlap, and 2 and 5 give 3.5 across a gap.
    const struct {
        qx2dLine<T> first, second;
        Points points;
    } lines[] = {{{{0, 0}, {1, 1}}, {{9, 0}, {9, 1}}, {{9, 9}}},
                 {{{0, 0}, {2, 0}}, {{1, 0}, {5, 0}}, {{T(1.5), 0}}},
                 {{{3, 0}, {3, 2}}, {{3, 9}, {3, 5}}, {{3, T(3.5)}}},
                 {{{0, 0}, {2, 0}}, {{0, 1}, {5, 1}}, {}}};
    for (const auto& c : lines) {
        Points points;
        EXPECT_EQ(IntersectLines(c.first, c.second, points), !c.points.empty());
        expect(points, c.points);
    }

    const qx2dBoundingBox<T> box({0, 0}, {4, 4});
    // The calls add to the same list, so it holds the points of the first two segments at the end.
    // The third segment lies wholly inside the box and touches no side.
    Points points;
    EXPECT_TRUE(IntersectSegmentBox(qx2dLine<T>({-1, 1}, {9, 1}), box, points));
    EXPECT_TRUE(IntersectSegmentBox(qx2dLine<T>({1, 2}, {1, 9}), box, points));
    EXPECT_FALSE(IntersectSegmentBox(qx2dLine<T>({1, 2}, {1, 3}), box, points));
    expect(points, {{0, 1}, {4, 1}, {1, 4}});

    // IntersectArcSegment also adds to the list, so the box points have to go first.
    points.clear();
    const qx2dArc<T> arc({0, 0}, 5, 0, 90);
    // The line y = 3 meets the full circle at x = -4 and x = 4, but only the second is on the
    // quarter arc. The next segment ends at sqrt(18), about 4.24 from the center, short of the
    // radius 5.
    EXPECT_TRUE(IntersectArcSegment(arc, qx2dLine<T>({-9, 3}, {9, 3}), points));
    EXPECT_FALSE(IntersectArcSegment(arc, qx2dLine<T>({0, 0}, {3, 3}), points));
    expect(points, {{4, 3}});

    const geoDef::qxTiCoordSystem2d<T> alongX({1, 0}, mathdef::qxTVector2<T>(1, 0));
    const geoDef::qxTSegment<T, geoDef::qxTAbstractCoordSystem2d<T>> segment(geoDef::qxTSegmentBase<T>(8),
                                                                             alongX);
    const geoDef::qxTCircle<T, geoDef::qxTAbstractCoordSystem2d<T>> circle(geoDef::qxTCircleBase<T>(2),
                                                                           alongX);
    // Seven entries are put in beforehand to show that this function replaces the list instead of
    // adding to it. The circle lies around (1, 0) with radius 2, hence -1 and 3.
    std::vector<mathdef::qxTVector2<T>> vectors(7);
    EXPECT_TRUE(IntersectSegmentCircle(segment, circle, vectors));
    EXPECT_EQ(vectors, (std::vector<mathdef::qxTVector2<T>>{{-1, 0}, {3, 0}}));
}

TYPED_TEST(PrimitiveIntersections, OfArcs) {
    using T = TypeParam;
    using Arc = qx2dArc<T>;
    const auto at = [](double degrees) {
        return qxTPoint2d<T>(T(2 + 5 * std::cos(degrees * M_PI / 180)),
                             T(1 + 5 * std::sin(degrees * M_PI / 180)));
    };
    const auto make = [](T start, T sweep) { return Arc({2, 1}, 5, start, sweep); };
    // A sweep of 0 means that no overlap is expected. Overlaps run counter-clockwise even when
    // both arcs run clockwise: 90 to 0 and 150 to 60 share 60 to 90. Where the arcs share two
    // stretches, only one is expected. The last pair has centers 6 apart, so the circles meet 3
    // above the first center and 4 to either side, at atan(3 / 4), about 36.87 degrees, and its
    // mirror image.
    const struct {
        Arc first, second;
        std::vector<double> points; // by their angles
        double start = 0, sweep = 0;
    } cases[] = {{make(0, 90), make(60, 90), {}, 60, 30},
                 {make(90, -90), make(150, -90), {}, 60, 30},
                 {make(0, 90), make(90, 90), {90}},
                 {make(0, 180), make(180, 180), {0, 180}},
                 {make(0, 90), make(100, 90), {}},
                 {make(300, 100), make(350, 20), {}, 350, 20},
                 {make(350, 20), make(300, 100), {}, 350, 20},
                 {make(0, 300), make(200, 300), {}, 0, 140}, // and from 200 to 300
                 {make(0, 360), make(200, 300), {}, 200, 300},
                 {make(20, 30), make(200, -360), {}, 20, 30},
                 {make(0, 180), Arc({2, 7}, 5, 0, -180), {36.869897645844, 143.130102354156}}};
    for (const auto& c : cases) {
        // The three entries must be gone afterwards, also where the arcs do not meet at all.
        std::vector<qxTPoint2d<T>> points(3);
        misc::qxAutoPointer<Arc> overlap;
        EXPECT_EQ(IntersectArcs(c.first, c.second, points, overlap), c.sweep != 0 || !c.points.empty());
        ASSERT_EQ(points.size(), c.points.size());
        for (const double angle : c.points)
            EXPECT_TRUE(std::any_of(points.begin(), points.end(),
                                    [&](const auto& p) { return (p - at(angle)).Length() < 1e-4; }));
        // The overlap pointer stays null when the arcs share at most single points, so it has to
        // be tested before use.
        ASSERT_EQ(overlap != nullptr, c.sweep != 0);
        if (!overlap) continue;
        EXPECT_NEAR(overlap->GetStartAngle(), c.start, 1e-3);
        EXPECT_NEAR(overlap->GetSweepAngle(), c.sweep, 1e-3);
    }
}

TYPED_TEST(PrimitiveIntersections, TestTriangles) {
    using T = TypeParam;
    using Point = qxTPoint2d<T>;
    // The slanted side runs along x + y = 4. The point (2.005, 2) is about 0.0035 outside it,
    // within the tolerance of 0.01, while (2.1, 2) is about 0.07 outside. With middle as third
    // corner the triangle shrinks to the stretch from 0 to 4 on the x axis, which can still be
    // hit.
    const Point a(0, 0), b(4, 0), c(0, 4), middle(2, 0);
    const struct {
        Point corner3, start, end;
        bool expected;
    } cases[] = {{c, {1, 1}, {1, 1}, true},        {c, {1, 1}, {T(1.1), 1}, true},
                 {c, {-1, 1}, {9, 1}, true},       {c, {3, 3}, {9, 3}, false},
                 {c, {T(2.005), 2}, {9, 2}, true}, {c, {T(2.1), 2}, {9, 2}, false},
                 {middle, {3, -1}, {3, 1}, true}, // without area
                 {middle, {5, 0}, {5, 0}, false},  {middle, {3, 1}, {3, 2}, false}};
    for (const auto& t : cases)
        EXPECT_EQ(TestSegmentTriangle(a, b, t.corner3, t.start, t.end, T(0.01)), t.expected) << t.start.x;
}
