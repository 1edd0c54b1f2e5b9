/*
 * Turns arcs and contours into point lists and checks that the chords keep within a tolerance, run
 * in the direction of the arc and close exactly. The number of points is compared with
 * GetArcSegmentCount, which is also checked by itself for fixed inputs. MakeContour supplies
 * contours made of lines.
 */
#include "geometry/contour/ArcChords.h"
#include "geometry/contour/qx2dGeometryPolygonizer.h"

#include <gtest/gtest.h>

using namespace cadcam;

namespace {

using Point = qxTPoint2d<double>;
using Polygonizer = qx2dGeometryPolygonizer<double>;

// A closed contour needs its first point repeated at the end, since n points give n - 1 lines.
template<class T> qx2dContour<T> MakeContour(const std::vector<qxTPoint2d<T>>& points) {
    qx2dContour<T> contour;
    for (std::size_t i = 1; i < points.size(); ++i)
        contour.AddGeometry(misc::qxAutoPointer<qx2dGeometry<T>>(new qx2dLine<T>(points[i - 1], points[i])));
    return contour;
}

} // namespace

TEST(Polygonizer, ChordsStayWithinTheTolerance) {
    for (double radius : {0.5, 10., 2000.})
        for (double sweep : {-360., -77., 1., 90., 360.})
            for (double tolerance : {1e-3, 0.1, 5.}) {
                const qx2dArc<double> arc({3, 4}, radius, 20, sweep);
                const auto points = Polygonizer::Polygonize(arc, tolerance).GetPoints();
                EXPECT_EQ(points.front(), arc.GetStartPoint());
                EXPECT_EQ(points.back(), arc.GetEndPoint());
                EXPECT_EQ(points.size(), GetArcSegmentCount(tolerance, radius, std::abs(sweep)) + 1);
                for (std::size_t i = 1; i < points.size(); ++i) {
                    const Point middle = (points[i] + points[i - 1]) / 2, c(3, 4);
                    // The arc rises highest over the middle of a chord, by the radius minus the
                    // distance of that middle from the centre.
                    EXPECT_LE(radius - (middle - c).Length(), std::min(tolerance, radius) + 1e-9);
                    EXPECT_GE(Cross(points[i - 1] - c, points[i] - c) * sweep, -1e-6 * radius * radius);
                }
            }
    // One chord may span 2 * acos(1 - 0.01 / 10) = 0.0894 rad, and 1.5708 / 0.0894 = 17.6 rounds
    // up to 18.
    EXPECT_EQ(GetArcSegmentCount(0.01, 10., 90.), 18u);
    EXPECT_EQ(GetArcSegmentCount(0.001f, 1.f, 360.f), 71u);
    // Zero tolerance still gives a finite count, which equals 2 * pi / 1e-12 rounded up.
    EXPECT_EQ(GetArcSegmentCount(0., 1., 360.), 6283185307180u);
    EXPECT_EQ(GetArcSegmentCount(1., 1., 0.), 1u);
    // Hardly curved ones, 60 long.
    EXPECT_EQ(GetArcSegmentCount(0.01, 1.1e8, 3.125e-5), 1u);
    EXPECT_EQ(GetArcSegmentCount(1e-6, 1e6, 3.438e-3), 22u); // with a height of 4.5e-4
    EXPECT_THROW(Polygonizer::Polygonize(qx2dArc<double>({0, 0}, 1, 0, 90), 0), misc::qxException);
}

TEST(Polygonizer, ClosesContoursExactly) {
    const auto square = MakeContour<double>({{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}});
    EXPECT_EQ(Polygonizer::Polygonize(square, 0.1).GetPoints().size(), 5u);
    // The fourth point lies 5e-7 from the closing one, so the two merge and four of five points
    // are left.
    const auto almost = MakeContour<float>({{0, 0}, {1, 0}, {1, 1}, {0, 5e-7f}, {0, 0}});
    const auto points = qx2dGeometryPolygonizer<float>::Polygonize(almost, 0.1f).GetPoints();
    EXPECT_EQ(points.size(), 4u);
    EXPECT_EQ(points.front(), points.back());
    const auto speck = MakeContour<float>({{1, 1}, {1, 1 + 4e-7f}, {1, 1}});
    EXPECT_EQ(qx2dGeometryPolygonizer<float>::Polygonize(speck, 0.1f).GetPoints().size(), 1u);
    EXPECT_TRUE(Polygonizer::Polygonize(qx2dContour<double>(), 0.1).GetPoints().empty());
    // Empty contours yield no polygon.
    EXPECT_EQ(Polygonizer::Polygonize(std::vector{square, qx2dContour<double>(), square}, 0.1).size(), 2u);
}
