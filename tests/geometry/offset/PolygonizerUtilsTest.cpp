/*
 * Turns contours of arcs and lines into polylines and checks that the chords stay within the
 * tolerance and don't cross where the contours don't. Random rings of two nearly touching circles
 * are the hard case; the plain conversion is run beside the careful one to prove that the rings
 * are hard enough. The other tests fix what happens to crossing, empty and degenerate outlines,
 * and to groups of them in two and three dimensions.
 */
#include "geometry/contour/qx2dSelfIntersectionChecker.h"
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/offset/qxPolygonizerUtils.h"
#include "tests/Thrown.h"
#include "tests/geometry/joining/OutlinePieces.h"

using namespace cadcam;
using Utils = qxPolygonizerUtils;

namespace {
template<class T> class PolygonizerUtils : public OutlinePieces<T> {
protected:
    using Base = OutlinePieces<T>;
    // The start angle decides where the chords of the full circle begin, and so how the corners of
    // two circles lie to each other.
    static qx2dContour<T> Circle(T x, T radius, T start = 0) {
        return Base::ContourOf({Base::Arc({x, 0}, radius, start, 360)});
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(PolygonizerUtils, Precisions);
} // namespace

// Chords of neighbouring arcs cross although the arcs don't.
TYPED_TEST(PolygonizerUtils, KeepsChordsApart) {
    using T = TypeParam;
    const T tolerance = T(0.1);
    int crossingCount = 0;
    for (int i = 0; i < 200; ++i) {
        // The shift is at most half the gap, so the inner circle stays at least gap / 2 away from
        // the outer one. That can be as little as 0.005, far below the tolerance of 0.1 by which a
        // chord may cut into its arc. The gap must be declared before the shift that uses it.
        const T radius = this->Random(5, 50), gap = this->Random(T(0.01), T(0.2)),
                shift = this->Random(0, gap / 2);
        const std::vector<qx2dContour<T>> ring{this->Circle(0, radius),
                                               this->Circle(shift, radius - gap, this->Random(0, 90))};
        // The plain conversion is expected to fail now and then; its crossings are only counted.
        crossingCount += qx2dSelfIntersectionChecker::HasSelfIntersections(
            Utils::PolygonizeAndClean(ring, tolerance, false));
        const auto polyLines = Utils::PolygonizeIntersectionFree(ring, tolerance, i % 2 == 0, true);
        ASSERT_FALSE(qx2dSelfIntersectionChecker::HasSelfIntersections(polyLines)) << i;
        for (const auto& polyLine : polyLines)
            for (const auto& point : polyLine.GetPoints())
                ASSERT_LE(std::sqrt(std::min(qxMinSquaredDistance::CalculateToGeometry(point, ring[0]),
                                             qxMinSquaredDistance::CalculateToGeometry(point, ring[1]))),
                          tolerance)
                    << i;
    }
    // If plain chords hardly ever crossed, the rounds above would prove nothing.
    EXPECT_GT(crossingCount, 20);
}

TYPED_TEST(PolygonizerUtils, TakesOutlinesThatCross) {
    using T = TypeParam;
    // Two circles of radius 5, each through the centre of the other, with an empty contour between
    // them.
    const std::vector<qx2dContour<T>> crossing{this->Circle(0, 5), {}, this->Circle(5, 5)};
    const auto polygonize = [&](bool mayCross) {
        std::vector<double> areas;
        // An empty polyline has no area to ask for and is entered as 0, so the areas keep the
        // places of the outlines.
        for (const auto& polyLine : Utils::PolygonizeIntersectionFree(crossing, T(0.01), true, mayCross))
            areas.push_back(polyLine.GetPoints().empty() ? 0 : GetPolygonSignedArea(polyLine));
        return areas;
    };
    // The area common to both circles, about 30.7 of 78.5.
    const double circle = 25 * M_PI, lens = 50 * (M_PI / 3 - std::sqrt(3) / 4);
    // When outlines may cross, each input keeps its place, even the empty one. Otherwise the
    // result is the outline of the union and that of the common part, both counter-clockwise, and
    // together they still have the area of two circles.
    const auto kept = polygonize(true), separated = polygonize(false);
    ASSERT_EQ(kept.size(), 3);
    EXPECT_NEAR(kept[0], circle, 0.3);
    EXPECT_EQ(kept[1], 0);
    ASSERT_EQ(separated.size(), 2);
    EXPECT_NEAR(separated[0], 2 * circle - lens, 0.6);
    EXPECT_NEAR(separated[1], lens, 0.3);

    // Neither outline encloses anything: one has no length and the other returns on itself.
    // Nothing is left of them, not even empty entries.
    const qx2dContour<T> dot(qx2dPolyLine<T>({{1, 1}, {1, 1}})),
        outAndBack(qx2dPolyLine<T>({{0, 0}, {1, 0}, {0, 0}}));
    EXPECT_TRUE(Utils::PolygonizeIntersectionFree<T>({dot, outAndBack}, T(0.01), false, true).empty());
    qx2dPolyLine<T> chords;
    // One chord over a quarter of the unit circle is off by 1 - cos(45°), about 0.29. That is
    // within the tolerance of 1, so two points are enough.
    Utils::Polygonize(qx2dArc<T>({0, 0}, 1, 0, 90), chords, T(1));
    EXPECT_EQ(chords.GetPoints().size(), 2);
}

TEST(PolygonizerUtilsGroups, LoseWhatIsEmpty) {
    const qx2dContour<double> square(qx2dPolyLine<double>({{0, 0}, {1, 0}, {1, 1}, {0, 0}}));
    // Empty contours go first, then groups left without any. The third group therefore moves up to
    // index 1.
    const std::vector<std::vector<qx2dContour<double>>> groups{{square, {}}, {{}}, {square, square}};
    std::vector<std::vector<qx2dPolyLine<double>>> polyLines;
    Utils::Polygonize(groups, polyLines, 0.1);
    ASSERT_EQ(polyLines.size(), 2);
    EXPECT_EQ(polyLines[0].size(), 1);
    // The closing point is kept, so three corners give four points.
    EXPECT_EQ(polyLines[1][1].GetPoints().size(), 4);
    std::vector<std::vector<qx2dContour<double>>> copies;
    Utils::Polygonize(groups, copies, 0.1);
    ASSERT_EQ(copies.size(), 2);
    // Different addresses show that the result has elements of its own and shares none with the
    // input.
    EXPECT_NE(&*copies[0][0].GetElements().front(), &*square.GetElements().front());

    const qx3dContour<double> line(qx3dPolyLine<double>({{0, 0, 0}, {1, 0, 5}}));
    std::vector<qx3dPolyLine<double>> polyLines3d;
    Utils::Polygonize(std::vector<qx3dContour<double>>{{}, line}, polyLines3d, 0.1);
    ASSERT_EQ(polyLines3d.size(), 1);
    // The ends of a straight piece are taken over exactly, height included.
    EXPECT_EQ(polyLines3d[0].GetEndPoint(), qxTPoint3d<double>(1, 0, 5));
    std::vector<qx3dContour<double>> copies3d;
    Utils::Polygonize(std::vector<qx3dContour<double>>{{}, line}, copies3d, 0.1);
    EXPECT_EQ(copies3d.size(), 1);
}
