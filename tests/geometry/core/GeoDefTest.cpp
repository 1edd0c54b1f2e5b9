/*
 * Checks coordinate systems with none to three axes, and the arcs, circles, ellipses and helices
 * that are placed in them. Arcs are built from a bulge, from three points, from a centre or from
 * an anchored corner, and then asked for the points and the sweep that went in. Angles are in
 * radians. Input that defines no shape is checked by the text of the exception, which MessageOf
 * returns.
 */
#include "geometry/core/geoDef/qxTCircle.h"
#include "geometry/core/geoDef/qxTHelix.h"
#include "tests/Thrown.h"

#include <gtest/gtest.h>

using namespace geoDef;

namespace {

using System = qxTAbstractCoordSystem3d<double>;
using Vector = System::Vector;
using Arc = qxTArcCircle<double, System>;
using FlatSystem = qxTAbstractCoordSystem2d<double>;

constexpr CornerType End{1}, Start{2};
const Vector X(1, 0, 0), Y(0, 1, 0), Z(0, 0, 1);

// Takes flat and spatial vectors alike, which is why the message shows just the first two
// coordinates.
template<class V> void ExpectNear(const V& a, const V& b, double tolerance = 1e-9) {
    EXPECT_LE((a - b).Length(), tolerance) << a[0] << ' ' << a[1] << " / " << b[0] << ' ' << b[1];
}

} // namespace

TEST(GeoDef, SystemsIgnoreTheAxesThatTheyLack) {
    const Vector o(1, 2, 3);
    // The single axis uses the first coordinate, (1, 1, 1) + 2 * Z = (1, 1, 3), and leaves 5 and 7
    // out.
    ExpectNear(qxTiCoordSystem3d<double>(Vector(1, 1, 1), Z).TransformPoint({2, 5, 7}), Vector(1, 1, 3));
    // The result is the offset from the origin in outer coordinates. Measured along Y, -X and Z it
    // would read (2, -3, 1).
    ExpectNear(qxTijkCoordSystem3d<double>(o, Y, -X, Z).ProjectPoint({4, 4, 4}), Vector(3, 2, 1));
    ExpectNear(qxTCoordSystem3d<double>(o).TransformPoint({4, 4, 4}), Vector(5, 6, 7));
    qxTCSijkGetter<double> axes;
    qxTijCoordSystem3d<double>(o, X * 2., Y * 3.).Accept(axes);
    // The missing third axis is the cross product of the other two at their full lengths, 2 * 3 =
    // 6, and is not normalized.
    ExpectNear(axes.k, Z * 6.);
    EXPECT_EQ(MessageOf([&] { qxTCoordSystem3d<double>(o).Accept(axes); }),
              "Unable to get Helix coordinates from an qxTCoordSystem3d");
}

TEST(GeoDef, ArcsMeetThePointsThatMadeThem) {
    const Vector a(3, 1, 0), b(-1, 4, 0);
    for (double bulge : {0.1, 0.5, 1., 3., -0.1, -0.5, -1., -3.}) {
        const Arc arc(a, b, Z, bulge);
        ExpectNear(arc.GetCornerPoint(Start), a);
        ExpectNear(arc.GetCornerPoint(End), b);
        const double sweep = arc.GetBaseGeometry().GetSweepAngle();
        // A negative bulge takes the rest of the turn the other way round: 0.5 sweeps 1.8546,
        // while -0.5 sweeps 1.8546 - 6.2832 = -4.4286.
        EXPECT_NEAR(sweep, 4 * std::atan(std::abs(bulge)) - (bulge < 0 ? 2 * Pi : 0), 1e-12);
        // A hundredth of the sweep stays far below half a turn, so the sign of the cross product
        // tells the direction even for long arcs.
        const Vector center = arc.GetCoordSystem()->GetOrigin(), ahead = arc.GetPoint(sweep / 100);
        EXPECT_EQ((a - center).Cross(ahead - center)[2] > 0, bulge > 0);
    }
    for (double angle : {0.5, Pi / 2, 2., Pi, Pi + 1e-6, 4., 6., 2 * Pi - 1e-6}) {
        const Vector center(7, 7, 0),
            start = center + X * 2.,
            inner = Arc({2, 0, angle / 3}, End, qxTijCoordSystem3d<double>(center, X, Y))
                        .GetCoordSystem()
                        ->GetOrigin();
        const auto at = [&](double t) { return center + X * (2 * std::cos(t)) + Y * (2 * std::sin(t)); };
        ExpectNear(inner, center * 2. - at(angle / 3)); // anchored at its end, the arc's centre lies opposite
        // The centre is given 5 above the plane along the normal, which must not move the arc. The
        // last argument of 2 adds one full turn to the sweep.
        const Arc byPoints(start, at(angle / 3), at(angle)),
            byCenter(start, at(angle), center + Z * 5., Z, 2);
        ExpectNear(byPoints.GetCornerPoint(End), at(angle), 1e-8);
        ExpectNear(byPoints.GetPoint(angle / 3), at(angle / 3), 1e-8);
        EXPECT_NEAR(byPoints.GetBaseGeometry().GetSweepAngle(), angle, 1e-8);
        EXPECT_NEAR(byCenter.GetBaseGeometry().GetSweepAngle(), angle + 2 * Pi, 1e-8);
        ExpectNear(byCenter.GetCornerPoint(End), at(angle), 1e-8);
    }
    const Vector aside(3.1, -1.3, 0); // on a half turn whose sweep is rounded to more than Pi
    const Arc half(Vector(-1.9, 3.7, 0), aside, Vector(4.1, -0.30000000000000004, 0));
    // Seen from the centre (1.1, 1.7), start and middle point lie at (-3, 2) and (2, -3), so the
    // cosine between them is -12 / 13.
    ExpectNear(half.GetPoint(std::acos(-12. / 13)), aside);
    for (double radius : {1e4, 1e6}) { // a millimetre of a large circle
        // At a radius of 1e6 the cosine of the sweep differs from 1 by only 5e-13, so a sweep
        // taken from an arc cosine would miss the tolerance.
        const Arc shortArc(X * radius, X * std::sqrt(radius * radius - 1) + Y, Vector(0, 0, 0), Z, 0);
        EXPECT_NEAR(shortArc.GetBaseGeometry().GetSweepAngle() * radius, 1, 1e-6);
        const auto at = [radius](double y) { return X * std::sqrt(radius * radius - y * y) + Y * y; };
        EXPECT_NEAR(Arc(at(0), at(0.5), at(1)).GetBaseGeometry().GetLength(), 1, 1e-6);
    }
    EXPECT_EQ(MessageOf([&] { Arc(a, a, b); }), "Passed points does not define an circle.");
    EXPECT_EQ(MessageOf([&] { Arc(a, b, Z, 0.); }), "Zero bulge factor not allowed");
}

TEST(GeoDef, CirclesAndHelices) {
    const qxTCircle<double, FlatSystem> flat({0, 0}, {1, 1}, {2, 0});
    ExpectNear(flat.GetPoint(0), {0, 0});
    // The direction follows the three points, here clockwise over (1, 1).
    ExpectNear(flat.GetPoint(Pi / 2), {1, 1});
    const qxTCircle<double, System> circle(Vector(), 2, Z * 5.);
    // With only a normal given, a quarter turn from the start leads to -Y, and the length of the
    // normal does not matter.
    ExpectNear(circle.GetPoint(Pi / 2), Y * -2.);
    const qxTEllipse<double, System> ellipse(Vector(), X * 4., 0.5, Z);
    ExpectNear(ellipse.GetPoint(Pi / 2), Y * -2.);
    EXPECT_EQ(MessageOf([&] { qxTEllipse<double, System>(Vector(), X + Z, 1, Z); }),
              "Major radius and normal are not perpendicular.");

    const qxTHelix<double, System> helix(Arc(X, Y, -X), 0.5),
        same(helix.GetBaseGeometry(), *helix.GetCoordSystem());
    // The helix climbs 0.5 per radian, so half a turn lifts it by Pi / 2.
    ExpectNear(helix.GetPoint(Pi), -X + Z * (Pi / 2));
    EXPECT_TRUE(helix == same);
    EXPECT_TRUE(helix.IsEqual(same, 0.1, 0.99));
    // The last argument is a limit that has to be exceeded: at 1 even an equal helix counts as
    // different.
    EXPECT_FALSE(helix.IsEqual(same, 0.1, 1));
}
