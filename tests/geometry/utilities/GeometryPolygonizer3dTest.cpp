/*
 * Turns curves of space into polylines and compares them with points computed from sine and
 * cosine. Single arcs and helices must use the fewest chords that the tolerance allows, evenly
 * spread. Contours must become one polyline each, without doubled joints and without those that
 * have no length.
 */
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/utilities/qx3dGeometryPolygonizer.h"
#include "tests/Thrown.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace cadcam;

namespace {
template<class T> class GeometryPolygonizer3d : public testing::Test {};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(GeometryPolygonizer3d, Precisions);
} // namespace

TYPED_TEST(GeometryPolygonizer3d, FollowsCurvesWithinTheTolerance) {
    using T = TypeParam;
    using Point = qxTPoint3d<T>;
    using Element = misc::qxAutoPointer<qx3dGeometry<T>>;
    // x and y are perpendicular and of length 1, as 0.36 + 0.64 = 1, so axis has length 1 too. The
    // plane is tilted, which shows mistakes that a level one would hide.
    const Point center(3, -2, 7), x(1, 0, 0), y(0, T(0.6), T(0.8)), axis = Cross(x, y);
    const T radius = 10, tolerance = T(0.01);
    // The arc ends at -y, which is 270 degrees on from x around the axis.
    const auto arc = misc::MakeAuto<qx3dArc<T>>(center, radius * x, T(-10) * y, axis, center + radius * x,
                                                center - radius * y, T(1e-3)); // three quarters
    const auto reversed = misc::MakeAuto<qx3dArc<T>>(*arc);
    reversed->Reverse();
    // 900 degrees are 2.5 turns. The first helix gets an axis of length 2 and still rises by 5, so
    // only the direction of the axis counts.
    const struct {
        Element curve;
        T turns, height;
    } cases[] = {
        {arc, T(0.75), 0},
        {reversed, T(-0.75), 0},
        {misc::MakeAuto<qx3dHelix<T>>(center, radius * x, T(2) * axis, T(900), T(5)), T(2.5), 5},
        {misc::MakeAuto<qx3dHelix<T>>(center, radius * x, axis, T(-900), T(-5)), T(-2.5), -5},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        qx3dPolyLine<T> chords({{1, 1, 1}}); // is replaced
        Polygonize3dGeometry(std::as_const(*c.curve), chords, tolerance);
        const auto& points = chords.GetPoints();
        EXPECT_EQ(points.front(), c.curve->GetStartPoint());
        EXPECT_EQ(points.back(), c.curve->GetEndPoint());
        // A chord of this angle is off by the tolerance.
        const double most = 2 * std::acos(1 - double(tolerance) / radius);
        // The angle is 2 * acos(0.999) = 0.0894, so three quarters of a turn, 4.712, need 52.7 and
        // thus 53 chords.
        EXPECT_EQ(points.size() - 1, std::size_t(std::ceil(std::abs(c.turns) * 2 * M_PI / most)));
        // The reversed arc starts at -y, so the angle can't be assumed to be 0.
        const double first = std::atan2(Dot(points[0] - center, y), Dot(points[0] - center, x));
        for (std::size_t i = 0; i < points.size(); ++i) {
            // The points divide angle and height evenly, so the last chord is no shorter than the
            // others.
            const double part = double(i) / (points.size() - 1), angle = first + part * c.turns * 2 * M_PI;
            const Point expected = center + T(radius * std::cos(angle)) * x +
                                   T(radius * std::sin(angle)) * y + T(part * c.height) * axis;
            ASSERT_LT((points[i] - expected).Length(), 30 * qxTraits<T>::Eps) << i;
        }
    }
}

TYPED_TEST(GeometryPolygonizer3d, JoinsElements) {
    using T = TypeParam;
    using Point = qxTPoint3d<T>;
    const Point a(0, 0, 1), b(4, 0, 2), c(4, 4, 3), d(0, 4, 4);
    qx3dContour<T> contour;
    contour.AddGeometry(misc::MakeAuto<qx3dLine<T>>(a, b));
    contour.AddGeometry(misc::MakeAuto<qx3dPolyLine<T>>(std::vector{b, c, d}));
    // Copied before the closing line is added, so contour itself stays open.
    qx3dContour<T> closed = contour, dot;
    closed.AddGeometry(misc::MakeAuto<qx3dLine<T>>(d, a));
    dot.AddGeometry(misc::MakeAuto<qx3dLine<T>>(a, a));
    std::vector<qx3dPolyLine<T>> polyLines(3);
    // The line from a to a and the empty contour leave no polyline, so three old entries shrink to
    // two.
    PolygonizeContours({contour, dot, qx3dContour<T>(), closed}, polyLines, T(0.1));
    ASSERT_EQ(polyLines.size(), 2);
    // b ends the line and starts the polyline but appears once. Only the closed contour repeats
    // its first point.
    EXPECT_EQ(polyLines[0].GetPoints(), (std::vector{a, b, c, d}));
    EXPECT_EQ(polyLines[1].GetPoints(), (std::vector{a, b, c, d, a}));

    // A polyline passed by itself keeps its points as they are, even the doubled one.
    const qx3dPolyLine<T> pausing({a, a, b});
    Polygonize3dGeometry(pausing, polyLines[0], T(1));
    EXPECT_EQ(polyLines[0].GetPoints(), pausing.GetPoints());

    EXPECT_EQ(MessageOf([&] { Polygonize3dGeometry(qx3dPoint<T>(a), polyLines[0], T(1)); }),
              "Not implemented");
}
