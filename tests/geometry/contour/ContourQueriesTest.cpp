/*
 * Checks the queries on contours by comparing independent ways to the same answer: parameters
 * against points, nearest points against random ones, point location on curves against location in
 * a fine polygon, and signed areas against each other. MakeOutline supplies the closed shape that
 * several tests share, and MakeContour builds it and the smaller ones from elements listed in
 * walking order. Points too near a boundary to be judged are left out, and fixed seeds make the
 * random cases repeatable. The remaining tests use small inputs with results worked out by hand.
 */
#include "geometry/contour/LengthLimits.h"
#include "geometry/contour/PointLocation.h"
#include "geometry/contour/QuadraticEquation.h"
#include "geometry/contour/SignedArea.h"
#include "geometry/contour/SplitAtYExtrema.h"
#include "geometry/contour/TwinGeometry.h"
#include "geometry/contour/qx2dContourTransformationVisitor.h"
#include "geometry/contour/qx2dContourUtils.h"
#include "geometry/contour/qx2dGeometryPolygonizer.h"
#include "geometry/contour/qx2dGeometryTangentCalc.h"
#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/contour/qxIsEqual.h"
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/contour/qxPolyLineUtils.h"
#include "tests/Thrown.h"

#include <gtest/gtest.h>
#include <random>

using namespace cadcam;

namespace {

using Point = qxTPoint2d<double>;
using Point3 = qxTPoint3d<double>;
using Contour = qx2dContour<double>;
using PolyLine = qx2dPolyLine<double>;
using Arc = qx2dArc<double>;
using Line = qx2dLine<double>;
using Element = misc::qxAutoPointer<qx2dGeometry<double>>;
constexpr double Pi = 3.141592653589793;

// The fold over the comma runs from left to right, so the contour keeps the order of the
// arguments. Each is copied to the heap and handed over as an Element.
template<class... E> Contour MakeContour(const E&... elements) {
    Contour contour;
    (contour.AddGeometry(Element(new E(elements))), ...);
    return contour;
}

// A keyhole: a line, a half circle outwards, a line and a quarter circle inwards.
Contour MakeOutline() {
    // Each element starts where the one before ends: (4, 0), (4, 2), (1, 2), (0, 3) and back to
    // (0, 0), counterclockwise. The polyline holds two segments, so the five elements become six
    // once it is broken up.
    return MakeContour(Line({0, 0}, {4, 0}), Arc({4, 1}, 1, 270, 180), Line({4, 2}, {1, 2}),
                       Arc({1, 3}, 1, 270, -90), PolyLine({{0, 3}, {-1, 1}, {0, 0}}));
}

} // namespace

// Parameters go to points and back, and the nearest point is nearer than any other.
TEST(ContourQueries, ParametersDistancesAndProjections) {
    const Contour outline = MakeOutline();
    std::vector<Element> all(outline.GetElements().begin(), outline.GetElements().end());
    all.push_back(Element(new Contour(outline)));
    std::mt19937 random(2);
    std::uniform_real_distribution<double> place(-3, 7), unit(0, 1);
    for (const Element& holder : all) {
        const qx2dGeometry<double>& element = *holder;
        for (int i = 0; i < 200; ++i) {
            const double t = unit(random);
            const Point on = qxGeometryEvaluator::GetPointFromParameter(element, t);
            EXPECT_NEAR(qxGeometryEvaluator::GetParameterFromPoint(element, on), t, 1e-9);
            const Point p(place(random), place(random));
            double parameter;
            Point closest;
            const double distance =
                std::sqrt(qxMinSquaredDistance::CalculateToGeometry(p, element, parameter, closest));
            EXPECT_NEAR((closest - p).Length(), distance, 1e-9);
            EXPECT_LE(distance, (on - p).Length() + 1e-12);
            EXPECT_LE((qxGeometryEvaluator::GetPointFromParameter(element, parameter) - closest).Length(),
                      1e-9);
        }
    }
    EXPECT_EQ(qxGeometryEvaluator::GetPointFromParameter(Line({0, 0}, {1, 2}), 2.), Point(2, 4));
    // Just beyond the end of a short contour within another.
    const Contour nested = MakeContour(MakeContour(Line({0, 0}, {1e-4, 0})), Line({1e-4, 0}, {10, 0}));
    // The parameter lies 5e-13 past the joint. Relative to the inner contour of length 1e-4 that
    // is 1 + 5e-9, beyond the allowed range, yet the result must be the joint and not an
    // exception.
    EXPECT_EQ(qxGeometryEvaluator::GetPointFromParameter(nested, (1e-4 + 5e-13) / 10), Point(1e-4, 0));
    EXPECT_EQ(
        MessageOf([&] { qxGeometryEvaluator::GetPointFromParameter(outline, -0.2); }),
        "cadcam::qxGeometryEvaluator::GetContPointFromParameterFromStartTemplate: Param should be within "
        "[0, 1] range");
    EXPECT_EQ(
        MessageOf([&] {
            qxGeometryEvaluator::GetParameterFromPoint(Line({0, 0}, {2, 0}), Point(1, 1e-3));
        }),
        "cadcam::qxGeometryEvaluator::GetParameterFromPointTemplate: Point is not on the given geometry.");
    EXPECT_EQ(MessageOf([] { qxMinSquaredDistance::CalculateToGeometry(Point(), PolyLine()); }),
              "cadcam::qxMinSquaredDistance::CalculateToGeometry: Impossible to calculate distance to epmty "
              "polyline");
}

TEST(ContourQueries, ArcsInSpace) {
    qx3dArc<double> arc({1, 1, 1}, {2, 0, 0}, {0, 0, 2}, {0, -1, 0}, {3, 1, 1}, {1, 1, 3}, 1e-9);
    for (bool reversed : {false, true}) {
        for (double t : {0., 0.2, 0.5, 0.9, 1.}) {
            const double angle = (reversed ? 1 - t : t) * Pi / 2;
            const Point3 expected(1 + 2 * std::cos(angle), 1, 1 + 2 * std::sin(angle));
            const Point3 on = qxGeometryEvaluator::GetPointFromParameter(arc, t);
            EXPECT_LE((on - expected).Length(), 1e-12);
            double parameter;
            Point3 closest;
            // Within the plane the point is twice as far from the centre as on, so 2 beyond the
            // arc, and it is 4 out of the plane, which gives 4 + 16. Neither shift changes the
            // nearest point, so the parameter stays t.
            EXPECT_NEAR(qxMinSquaredDistance::CalculateToGeometry(on * 2. + Point3(-1, 3, -1), arc, parameter,
                                                                  closest),
                        4 + 16, 1e-9);
            EXPECT_NEAR(parameter, t, 1e-9);
            EXPECT_NEAR(qxGeometryEvaluator::GetParameterFromPoint(arc, on), t, 1e-9);
        }
        arc.Reverse();
    }
}

template<class T> void CheckLargeAndFarArcsInSpace(double tolerance) {
    std::mt19937 random(3);
    std::uniform_real_distribution<double> unit(-1, 1);
    const auto randomPoint = [&] { return Point3(unit(random), unit(random), unit(random)); };
    const auto round = [](const Point3& p) { return qxTPoint3d<T>(T(p.x), T(p.y), T(p.z)); };
    for (const double radius : {1., 1e4})
        for (int i = 0; i < 1000; ++i) {
            const Point3 center = randomPoint() * 1e4, axis = randomPoint().GetNormalized(),
                         x = Cross(axis, randomPoint()).GetNormalized() * radius, y = Cross(axis, x);
            // Rounding to T moves the ends slightly off the circle; the arc still has to be
            // accepted and evaluated without an exception.
            const qx3dArc<T> arc(round(center), round(x), round(y), round(axis), round(center + x),
                                 round(center + y), T(tolerance));
            const auto middle = round(center + (x + y) / std::sqrt(2));
            ASSERT_NO_THROW(EXPECT_LT(
                (qxGeometryEvaluator::GetPointFromParameter(arc, T(0.5)) - middle).Length(), tolerance));
            ASSERT_NO_THROW(
                EXPECT_NEAR(std::sqrt(qxMinSquaredDistance::CalculateToGeometry(middle + round(axis), arc)),
                            1, tolerance));
        }
}

TEST(ContourQueries, LargeAndFarArcsInSpace) {
    // Near 1e4 neighbouring floats are about 0.001 apart, so 0.02 leaves room for some twenty
    // rounding steps.
    CheckLargeAndFarArcsInSpace<float>(0.02);
    CheckLargeAndFarArcsInSpace<double>(1e-9);
}

TEST(ContourQueries, LocatesPointsLikeThePolygon) {
    const Contour outline = MakeOutline();
    const Contour hole = MakeContour(Arc({2, 1}, 0.5, 0, -360));
    const std::vector<Contour> both{outline, hole};
    const auto polygons = qx2dGeometryPolygonizer<double>::Polygonize(both, 1e-6);
    const Contour flat = qx2dContourUtils::FlattenContour(outline);
    const std::vector<Contour> flatBoth{flat, hole};
    std::vector<Element> pieces;
    for (const Contour& contour : flatBoth) {
        const Contour split = SplitContourAtYExtrema(contour);
        pieces.insert(pieces.end(), split.GetElements().begin(), split.GetElements().end());
    }
    const qx2dGeometryTree<double, misc::qxAutoPointer> tree(pieces);
    const qx2dPolyLineSegmentsTree<double> segments(polygons);
    std::mt19937 random(4);
    std::uniform_real_distribution<double> place(-2, 6);
    int inside = 0;
    // Every third point gets y = i % 4, so 0, 3, 2, 1 in turn. These are the heights of the
    // outline's corners, where a crossing is easily counted twice or not at all.
    for (int i = 0; i < 5000; ++i) {
        // many points level with corners
        const Point p(place(random), i % 3 ? place(random) : i % 4);
        // The polygons are made with a tolerance of 1e-6, so with a band of 1e-5 left out the
        // remaining points are on the same side of curve and chord.
        const std::int32_t expected = GetPointLocation(p, polygons, 1e-5);
        if (expected == qxOnBoundary) continue;
        inside += expected;
        EXPECT_EQ(GetPointLocation(p, flatBoth, 1e-9), expected) << p.x << ' ' << p.y;
        EXPECT_EQ((GetPointLocation<double, misc::qxAutoPointer>(p, tree, 1e-9)), expected);
        EXPECT_EQ(GetPointLocation(p, segments.GetTree(), 1e-9), expected);
    }
    // The shape covers about 10.5 of the 64 square units drawn from, so evenly spread points would
    // give some 820; the check guards against a run that compares hardly anything but outside
    // points.
    EXPECT_GT(inside, 500);
    EXPECT_EQ(GetPointLocation(Point(5, 1), flat, 1e-9), qxOnBoundary);
    EXPECT_EQ(GetPointLocation(Point(0.05, 0.5), qx2dBoundingBox<double>({0, 0}, {1, 1}), 0.1), qxOnBoundary);

    EXPECT_NEAR(GetContourSignedArea(flat), GetPolygonSignedArea(polygons[0]), 1e-5);
    EXPECT_NEAR(GetContourSignedArea(hole), -Pi / 4, 1e-12);
    // The top side is an arc of radius 1e10 that rises 50 * 50 / 2e10 = 1.25e-7 above its chord.
    // It must add almost nothing to 100 * 20, although its centre is far away.
    const Contour crowned =
        MakeContour(Line({0, 0}, {100, 0}), Line({100, 0}, {100, 20}),
                    Arc({50, 20 - 1e10}, {100, 20}, {0, 20}, false), Line({0, 20}, {0, 0}));
    EXPECT_NEAR(GetContourSignedArea(crowned), 2000, 1e-4);
    EXPECT_THROW(GetPolygonSignedArea(PolyLine({{0, 0}, {1, 0}, {1, 1}})), qxcadcamException);
}

// A circle that is cut a little beyond its highest and lowest points by a side that hardly bulges.
TEST(ContourQueries, LocatesPointsBesideHardlyBulgingSides) {
    // The circle of radius 20 ends 1e-3 to the left of its extreme points, a mere x * x / 40 =
    // 2.5e-8 short of them in height. The closing arc of radius 1e10 bulges by 400 / 2e10 = 2e-8.
    const double x = -1e-3, y = std::sqrt(400 - x * x);
    const Contour half =
        MakeContour(Arc({0, 0}, {x, -y}, {x, y}, false), Arc({x + 1e10, 0}, {x, y}, {x, -y}, false));
    EXPECT_EQ(GetPointLocation(Point(5, 0), half, 1e-9), qxInside);
    EXPECT_EQ(GetPointLocation(Point(-5, 0), half, 1e-9), qxOutside);
}

// Rounding must not put them on the other side.
TEST(ContourQueries, LocatesPointsJustBeyondTheTolerance) {
    const qx2dPolyLineSegmentsTree<double> outline(
        {PolyLine({{0, -1}, {1e6 - 0.125, -1}, {1e6 + 0.125, 1}, {0, 1}, {0, -1}})});
    // The slanted side crosses y = 0 at x = 1e6. From there nextafter walks inwards by one double
    // at a time, about 1.2e-10, so some 86 points are tried within 1e-8 of the side.
    for (Point p(1e6, 0); p.x > 1e6 - 1e-8; p.x = std::nextafter(p.x, 0))
        EXPECT_NE(GetPointLocation(p, outline, 1e-9), qxOutside) << 1e6 - p.x;
}

TEST(ContourQueries, CompareLengthsWithLimits) {
    const std::vector<Arc> arcs{Arc({0, 0}, 1, 0, 180), Arc({0, 0}, 1, 0, 90)};
    Contour contour;
    for (const Arc& arc : arcs) contour.AddGeometry(Element(new Arc(arc)));
    const double whole = 1.5 * Pi;
    for (const double limit : {1., 4., whole - 1e-9, whole, 5.}) {
        double total = -1;
        EXPECT_EQ(IsLongerThan(contour, limit), limit < whole);
        EXPECT_EQ(IsLongerThan(arcs, limit), limit < whole);
        // The third argument is added to the limit: 4 + 1 exceeds 4.71, so the answer is no and
        // total receives the length.
        EXPECT_EQ(IsLongerThan(arcs, limit, 1., total), limit + 1 < whole);
        EXPECT_NEAR(total, limit + 1 < whole ? -1 : whole, 1e-12); // known only when all were added
    }
}

TEST(ContourQueries, Equations) {
    const auto solve = [](double a2, double a1, double a0, double error = 0) {
        qxQuadraticEquation<double> equation{a2, a1, a0, 0, error, 0};
        double x1 = 0, x2 = 0;
        const int code = SolveQuadraticEquation(equation, x1, x2);
        return std::tuple(code, x1, x2);
    };
    EXPECT_EQ(solve(1, -3, 2), std::tuple(qxTwoRoots, 2., 1.));
    // The discriminant is -4e-9. The allowed error of 1e-6 lets it pass for zero and gives a
    // double root, while the next line without it finds none.
    EXPECT_EQ(solve(1, -2, 1 + 1e-9, 1e-6), std::tuple(qxOneRoot, 1., 1.));
    EXPECT_EQ(solve(1, -2, 1 + 1e-9), std::tuple(qxNoRealRoot, 0., 0.));
    EXPECT_EQ(solve(0, 2, -4), std::tuple(qxOneRoot, 2., 2.));
    EXPECT_EQ(solve(0, 0, 5), std::tuple(qxNothing, 0., 0.));
}

TEST(ContourQueries, ComparesElements) {
    using qxIsEqual::AreEqual;
    const qx2dGeometry<double>& line = *Element(new Line({0, 0}, {1, 0}));
    // back is the same path walked the other way: the elements swap places and each one also runs
    // backwards.
    const Contour there = MakeContour(Line({0, 0}, {1, 0}), Arc({1, 1}, 1, 270, 90)),
                  back = MakeContour(Arc({1, 1}, 1, 0, -90), Line({1, 0}, {0, 0}));
    const auto compare = [](const qx2dGeometry<double>& a, const qx2dGeometry<double>& b, bool reversed) {
        return AreEqual(a, b, reversed);
    };
    (void)line;
    EXPECT_TRUE(compare(Line({0, 0}, {1, 0}), Line({0, 0}, {1, 0}), false));
    EXPECT_FALSE(compare(Line({0, 0}, {1, 0}), Line({1, 0}, {0, 0}), false));
    EXPECT_TRUE(compare(Line({0, 0}, {1, 0}), Line({1, 0}, {0, 0}), true));
    // Both cover the same points, but elements of different types are not equal.
    EXPECT_FALSE(compare(Line({0, 0}, {1, 0}), PolyLine({{0, 0}, {1, 0}}), true));
    EXPECT_TRUE(compare(there, back, true));
    EXPECT_FALSE(compare(there, back, false));

    const auto areTwins = [](const qx2dGeometry<double>& a, const qx2dGeometry<double>& b) {
        return IsTwinGeometry(a, b);
    };
    EXPECT_TRUE(areTwins(Line({0, 0}, {1, 0}), Line({0, 5e-13}, {1, 0})));
    EXPECT_FALSE(areTwins(Line({0, 0}, {1, 0}), Line({0, 2e-12}, {1, 0})));
    EXPECT_FALSE(areTwins(Arc({0, 0}, 1, 0, 180), Arc({0, 0}, 1, 0, -180)));
    EXPECT_TRUE(areTwins(there, Contour(there)));
    EXPECT_FALSE(areTwins(there, back));
}

TEST(ContourQueries, ConvertsAndTransforms) {
    const Contour outline = MakeOutline();
    EXPECT_EQ(qx2dContourUtils::ConvertContour<float>(outline).GetElements().size(), 6u);
    std::vector<Contour> contours{outline};
    qx2dContourUtils::AddBox(contours, 1.);
    EXPECT_EQ(contours.back().GetBoundingBox(), qx2dBoundingBox<double>({-2, -1}, {6, 4}));

    // Entries 0 and 4 scale x by -2 and y by 2. The determinant is -4, so the area below grows
    // fourfold and changes sign, because mirroring turns the walking direction round.
    qxMatrix<double, 3, 3> mirrored;
    mirrored[0] = -2;
    mirrored[4] = 2;
    mirrored[2] = 5;
    const Contour flat = qx2dContourUtils::FlattenContour(outline),
                  moved = Transform2dContour(flat, mirrored);
    EXPECT_TRUE(moved.IsClosed());
    EXPECT_NEAR(GetContourSignedArea(moved), -4 * GetContourSignedArea(flat), 1e-9);
    EXPECT_EQ(Transform2dContour(outline, mirrored).GetElements().size(), 5u);

    const Arc arc({0, 0}, 2, 90, -90);
    const auto tangent = [](const qx2dGeometry<double>& g, double t) {
        return qx2dGeometryTangentCalc<double>::CalcDirection(g, t);
    };
    EXPECT_LE((tangent(arc, 0) - Point(2, 0)).Length(), 1e-12);
    EXPECT_LE((tangent(arc, 1) - Point(0, -2)).Length(), 1e-12);
    // The lengths are 1 and 3, so 0.25 is exactly the corner, where the direction of the element
    // that ends there is taken.
    EXPECT_EQ(tangent(MakeContour(Line({0, 0}, {1, 0}), Line({1, 0}, {1, 3})), 0.25), Point(1, 0));

    PolyLine square({{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}});
    // The doubled (0, 0) becomes a single point and the new first point (1, 1) is repeated at the
    // end instead, so the square stays closed with five points.
    square.SetBegin(square.GetPoints().begin() + 2);
    EXPECT_EQ(square.GetPoints(), (std::vector<Point>{{1, 1}, {0, 1}, {0, 0}, {1, 0}, {1, 1}}));
    PolyLine profile({{0, 0}, {5, 0}, {3, 0}, {3, 2}});
    EXPECT_TRUE(RemoveRedundantHorizontalPoints(profile));
    EXPECT_EQ(profile.GetPoints(), (std::vector<Point>{{0, 0}, {3, 0}, {3, 2}}));
}
