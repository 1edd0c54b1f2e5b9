/*
 * Tests how arcs and circles are built from points, heights, radii and tangents, and how contours
 * are converted between the plane and space. Most tests start from a known circle, hand some of
 * its data to a function and compare the result with what the circle says. Everything runs in
 * float and in double with a tolerance to match. Input without a solution gives an empty pointer,
 * false or an exception, depending on the function, and the tests fix which.
 */
#include "geometry/contour/CircleThroughPoints.h"
#include "geometry/contour/GeometryConversion.h"
#include "geometry/contour/qx2dSubGeometryCalculator.h"
#include "geometry/contour/qxArcCreator.h"

#include <gtest/gtest.h>
#include <random>

using namespace cadcam;

namespace {

template<class T> class Arcs : public testing::Test {
protected:
    using Point = qxTPoint2d<T>;
    static constexpr T eps = std::is_same_v<T, float> ? T(2e-4) : T(1e-9);
    T Random(T low, T high) { return std::uniform_real_distribution<T>(low, high)(random); }
    static Point At(T degrees, T radius = 1) {
        return {T(radius * std::cos(degrees * M_PI / 180)), T(radius * std::sin(degrees * M_PI / 180))};
    }
    static void ExpectNear(const Point& a, const Point& b) {
        // The tolerance grows with the distance from the origin, as rounding errors do.
        EXPECT_LE((a - b).Length(), eps * (1 + a.Length()));
    }

    std::mt19937 random{1};
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(Arcs, Precisions);

} // namespace

TYPED_TEST(Arcs, RunThroughTheirPoints) {
    using T = TypeParam;
    for (int i = 0; i < 500; ++i) {
        // Odd rounds turn counterclockwise and even ones clockwise. Sweeps near 0 or 360 are left
        // out, because their three points come too close together.
        const T start = this->Random(0, 360), sweep = this->Random(10, 340) * (i % 2 ? 1 : -1);
        const auto from = this->At(start, 5), middle = this->At(start + sweep / 2, 5),
                   to = this->At(start + sweep, 5);
        const auto arc = qxArcCreator::CreateArcThroughPoints(from, middle, to);
        EXPECT_NEAR(arc->GetSweepAngle(), sweep, 360 * this->eps);
        EXPECT_EQ(arc->GetStartPoint(), from);
        EXPECT_EQ(arc->GetEndPoint(), to);

        // The height of the arc over its chord, r - r * cos(sweep / 2). A sweep of 180 gives 5,
        // and larger ones give more than the radius. Its sign tells the direction.
        const T height = (5 - 5 * T(std::cos(sweep / 2 * M_PI / 180)));
        const auto byHeight = qxArcCreator::CreateArcByHeight(from, to, sweep > 0 ? height : -height);
        EXPECT_NEAR(byHeight->GetSweepAngle(), sweep, 3600 * this->eps);
        // Two arcs of one radius and direction join the points; a negative radius chooses the one
        // above 180 degrees.
        const auto byRadius =
            qxArcCreator::CreateArcByRadius(from, to, T(std::abs(sweep) > 180 ? -5 : 5), sweep < 0);
        EXPECT_NEAR(byRadius->GetSweepAngle(), sweep, 3600 * this->eps);

        // The points are given against the direction of the arc, and the piece has to follow their
        // order.
        const auto piece = intersect::qx2dSubGeometryCalculator<T>::CalculateBetweenPoints(*arc, to, middle);
        this->ExpectNear(piece->GetStartPoint(), to);
        this->ExpectNear(piece->GetEndPoint(), middle);
        EXPECT_NEAR(piece->GetLength(), arc->GetLength() / 2, 50 * this->eps);
    }
    // Equal ends with another point between them mean a full circle, but three equal points give
    // nothing.
    EXPECT_EQ(qxArcCreator::CreateArcThroughPoints<T>({0, 0}, {2, 0}, {0, 0})->GetSweepAngle(), 360);
    EXPECT_FALSE(qxArcCreator::CreateArcOrLine<T>({0, 0}, {0, 0}, {0, 0}));
    // The middle point lies beyond the end, so not even a line passes through the points in this
    // order.
    EXPECT_FALSE(qxArcCreator::CreateArcOrLine<T>({0, 0}, {3, 0}, {2, 0}));
    EXPECT_EQ(qxArcCreator::CreateArcOrLine<T>({0, 0}, {1, 0}, {2, 0})->GetLength(), 2);
    // The points are 2 apart, so no radius below 1 can reach both.
    EXPECT_THROW(qxArcCreator::CreateArcByRadius<T>({0, 0}, {2, 0}, T(0.9), false), misc::qxException);
    EXPECT_THROW(qxArcCreator::CreateArcThroughPoints<T>({0, 0}, {1, 0}, {2, 0}), misc::qxException);
}

TYPED_TEST(Arcs, JoinElementsTangentially) {
    using T = TypeParam;
    const qx2dLine<T> up({0, 0}, {0, 1}), right({1, 2}, {5, 2}), down({3, 1}, {3, 0}),
        downLater({3, 0}, {3, -1});
    // Leaves (0, 1) upwards and arrives at (1, 2) to the right, which is a quarter turn clockwise
    // about (1, 1).
    const auto arc = qxArcCreator::CreateTangentArc<T>(up, right, {});
    this->ExpectNear(arc->GetCenter(), {1, 1});
    EXPECT_NEAR(arc->GetSweepAngle(), -90, 1e-3);
    this->ExpectNear(qxArcCreator::CreateTangentArc<T>(up, down, {})->GetCenter(), {1.5, 1});
    // Turning from up to down takes a half circle, whose ends are level. Here they are at y = 1
    // and y = 0.
    EXPECT_THROW(qxArcCreator::CreateTangentArc<T>(up, downLater, {}), misc::qxException);
    // The second line starts where the first one ends, so there is no gap for an arc.
    EXPECT_FALSE(qxArcCreator::CreateTangentArc<T>(up, qx2dLine<T>({0, 1}, {1, 1}), {}));
    const T tolerance = T(1e-3);
    // With false as the last argument the arc runs the other way, counterclockwise and towards the
    // end of up.
    const auto turned = qxArcCreator::CreateTangentArcWithRadius<T>(up, right, 1, tolerance, {}, false);
    EXPECT_GT(turned->GetSweepAngle(), 0);
    this->ExpectNear(turned->GetEndPoint(), {0, 1});
    // Only a radius of 1 fits these ends and directions, and 2 is off by far more than the
    // tolerance.
    EXPECT_THROW(qxArcCreator::CreateTangentArcWithRadius<T>(up, right, 2, tolerance, {}, false),
                 misc::qxException);
    for (const T side : {-1, 1}) { // arrives upwards, from either side
        // For side = 1 the arc goes from (-1, -1) to the origin about (-1, 0), from 270 to 360
        // degrees. The other side is its mirror image.
        const auto arriving = qxArcCreator::CreateArcToPointWithTangent<T>({-side, -1}, {0, 0}, {0, 1});
        this->ExpectNear(arriving->GetCenter(), {-side, 0});
        EXPECT_NEAR(arriving->GetSweepAngle(), 90 * side, 1e-3);
    }
}

TYPED_TEST(Arcs, CirclesThroughPointsGoOn) {
    using T = TypeParam;
    const auto at = [this](T degrees, T radius) { return this->At(degrees, radius); };
    qxTPoint2d<T> center(7, 7), next, nextOuter;
    T radius = 7;
    EXPECT_FALSE(GetCircleThroughPoints<qxTPoint2d<T>>({0, 0}, {1, 1}, {2, 2}, center, radius));
    // A failure on points in one line leaves the radius as it was.
    EXPECT_EQ(radius, 7);
    qx3dPoint<T> center3d;
    EXPECT_TRUE(GetCircleThroughPoints(qx3dPoint<T>(1, 0, 0), {0, 1, 0}, {0, 0, 1}, center3d, radius));
    EXPECT_NEAR(radius, std::sqrt(2. / 3), this->eps);
    // The step continues in the direction of the points, so 60 becomes 70, and for the reversed
    // points below 0 becomes -10.
    ExtrapolateOnCircle(at(0, 1), at(30, 1), at(60, 1), next, T(10), qxStepDegrees);
    this->ExpectNear(next, at(70, 1));
    ExtrapolateOnCircle(at(60, 1), at(30, 1), at(0, 1), next, T(10), qxStepDegrees);
    this->ExpectNear(next, at(-10, 1));
    // While the inner arc makes steps of 30, the outer one makes 20 and then 40. That growth goes
    // on with 60, from 60 to 120; repeating the last step would give only 100.
    ExtrapolateSynchronizedArcs(at(0, 1), at(0, 2), at(30, 1), at(20, 2), at(60, 1), at(60, 2), next,
                                nextOuter, T(30), qxStepDegrees);
    this->ExpectNear(next, at(90, 1));
    this->ExpectNear(nextOuter, at(120, 2));
    T distance;
    // The distance is a length and not a multiple of the direction: from x = -2 to the circle at x
    // = -1 it is 1, though the direction is 2 long.
    EXPECT_TRUE(GetRayCircleDistance<qxTPoint2d<T>>({0, 0}, 1, {-2, 0}, {2, 0}, distance));
    EXPECT_NEAR(distance, 1, this->eps);
    // The start lies past the circle and the ray leads away from it. This still counts as a hit,
    // with distance 0, as the line itself meets the circle; the line at y = 2 below doesn't.
    EXPECT_TRUE(GetRayCircleDistance<qxTPoint2d<T>>({0, 0}, 1, {2, 0}, {1, 0}, distance));
    EXPECT_EQ(distance, 0);
    EXPECT_FALSE(GetRayCircleDistance<qxTPoint2d<T>>({0, 0}, 1, {-2, 2}, {1, 0}, distance));
}

TYPED_TEST(Arcs, ContoursGoToSpaceAndBack) {
    using T = TypeParam;
    qx2dContour<T> contour;
    contour.AddGeometry(misc::MakeAuto<qx2dArc<T>>(this->At(0, 0), T(2), T(30), T(-200)));
    contour.AddGeometry(misc::MakeAuto<qx2dLine<T>>(contour.GetEndPoint(), this->At(10, 9)));
    contour.AddGeometry(misc::MakeAuto<qx2dArc<T>>(this->At(0, 0), T(2), T(30), T(360)));
    const qx3dContour<T> raised = Convert2dTo3d(contour, T(7));
    EXPECT_EQ(raised.GetElements().size(), 4u);
    EXPECT_EQ(raised.GetStartPoint().z, 7);
    const qx2dContour<T> back = Convert3dTo2d(raised);
    // The way to space and back may divide elements differently, but must keep the length and the
    // start.
    EXPECT_NEAR(back.GetLength(), contour.GetLength(), 30 * this->eps);
    this->ExpectNear(back.GetStartPoint(), contour.GetStartPoint());

    const qx2dPolyLine<T> flat(std::vector<qxTPoint2d<T>>{{0, 0}, {1, 0}});
    // The contour's origin goes to the start of the line, and its x axis runs across the line: the
    // end keeps y = 2 instead of moving along.
    const auto across = Convert2dTo3d(flat, qx3dLine<T>({1, 2, 3}, {1, 5, 3}));
    EXPECT_EQ(across.GetStartPoint(), qxTPoint3d<T>(1, 2, 3));
    EXPECT_NEAR(across.GetEndPoint().y, 2, this->eps);
    // The first two points differ only in z and fall together in the plane, so only two of the
    // three remain.
    EXPECT_EQ(Convert3dTo2d(qx3dPolyLine<T>({{0, 0, 0}, {0, 0, 5}, {1, 0, 0}})).GetPoints(),
              flat.GetPoints());
}
