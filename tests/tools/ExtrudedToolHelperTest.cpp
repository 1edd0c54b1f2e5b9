/*
 * Builds flat outlines and holder meshes with the extruded tool helper, once for float and once
 * for double, and measures the results instead of comparing them with stored shapes. An outline
 * passes when its signed area agrees with a closed formula, its element count is right and its
 * elements join into a loop. Calls with impossible measures go through Thrown or MessageOf, which
 * turn the exception into a code or a text to compare. A holder mesh is judged by its bounding box
 * and by the volume summed over its triangles, set against sections of round bars from
 * GetHalfSection.
 */
#include "geometry/contour/SignedArea.h"
#include "tests/Thrown.h"
#include "tools/qxGenericExtrudedToolHelper.h"

#include <gtest/gtest.h>
#include <numbers>

using namespace cadcam;

namespace {

template<class T> class ExtrudedToolOutlines : public testing::Test {
protected:
    using Helper = qxGenericExtrudedToolHelper<T>;
    using Degrees = measures::qxAngleDegree<T>;

    // The area is signed and expected to be positive, so an outline of the right size that runs
    // the other way round fails too. The tolerance is relative to the area, which suits the float
    // case as well.
    static void ExpectOutline(const qx2dContour<T>& outline, double area, std::size_t elements) {
        EXPECT_NEAR(GetContourSignedArea(outline), area, 1e-5 * area);
        EXPECT_EQ(outline.GetElements().size(), elements);
        // Starting from the outline's end makes the first element begin where the last one stops,
        // so the loop checks closure along with the joints.
        auto end = outline.GetEndPoint();
        for (const auto& element : outline.GetElements()) {
            EXPECT_EQ(element->GetStartPoint(), end);
            end = element->GetEndPoint();
        }
    }
    // Of a polygon grown by a radius.
    static double GetGrownArea(double area, double perimeter, double radius) {
        // The sides add strips as wide as the radius, and the rounded corners together make one
        // full circle. A segment of length 6 taken as a flat polygon has area 0 and perimeter 12;
        // grown by 2 it gives 0 + 24 + 12.57 = 36.57.
        return area + perimeter * radius + std::numbers::pi * radius * radius;
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(ExtrudedToolOutlines, Precisions);

double SinDeg(double degrees) {
    return std::sin(degrees * std::numbers::pi / 180);
}

// Adds the signed volumes of the tetrahedra between the origin and the triangles. The sum is the
// enclosed volume only for a closed mesh whose triangles all face outwards; the origin itself may
// lie inside or outside.
double GetVolume(const qxTMesh<double>& mesh) {
    double volume = 0;
    for (const auto& t : mesh.GetTriangles())
        volume += Dot(mesh.GetPoints()[t.point[0]],
                      Cross(mesh.GetPoints()[t.point[1]], mesh.GetPoints()[t.point[2]])) /
                  6;
    return volume;
}

// Of a round bar's section, from its middle up to a height.
double GetHalfSection(double radius, double height) {
    // A height above the bar counts as its top, giving half the disc. Without the limit the square
    // root below would get a negative number and return NaN.
    height = std::min(height, radius);
    return height * std::sqrt(radius * radius - height * height) +
           radius * radius * std::asin(height / radius);
}

void ExpectBox(const qx3dBoundingBox<double>& box, const qxTPoint3d<double>& min,
               const qxTPoint3d<double>& max) {
    EXPECT_LT((box.min - min).Length(), 1e-2) << box.min.x << " " << box.min.y << " " << box.min.z;
    EXPECT_LT((box.max - max).Length(), 1e-2) << box.max.x << " " << box.max.y << " " << box.max.z;
}

const qxMatrix<double, 3, 3> kNoTurn;

} // namespace

TYPED_TEST(ExtrudedToolOutlines, HoldTheirShape) {
    using T = TypeParam;
    using Helper = qxGenericExtrudedToolHelper<T>;
    using Degrees = measures::qxAngleDegree<T>;
    // The measure is a diameter: 4 means radius 2 and area 4 * pi, drawn as a single element.
    this->ExpectOutline(Helper::CreateCircularToolProfile(4), 4 * std::numbers::pi, 1);
    // The length includes the tip. With radius 1 and a 90 degree point the tip is 1 high and has
    // area 1, and the remaining 0.5 of body, 2 wide, adds another 1.
    this->ExpectOutline(Helper::CreateDrillToolProfile(1, T(1.5), Degrees(90)), 2, 5);

    for (const T nose : {T(0), T(0.8)})
        for (const T angle : {35, 80, 90, 120})
            for (const T turn : {0, 33, 250}) {
                // The distance between opposite sides is the circle's diameter 10, so the area is
                // side * 10; at 80 degrees the side is 10.15. Turn and position must not change
                // it. A nose radius grows the rhombus outwards and adds four arcs to the four
                // sides.
                const double side = 10 / SinDeg(angle); // of a rhombus around a circle
                this->ExpectOutline(
                    Helper::CreateDiamondToolProfile(nose, 10, Degrees(angle), Degrees(turn), 50, -70),
                    this->GetGrownArea(side * 10, 4 * side, nose), nose > 0 ? 8 : 4);
            }
    const auto diamond = Helper::CreateDiamondToolProfile(0, 10, Degrees(80), Degrees(0), 3, 4);
    // Without nose or turn, the given position is the first corner and the first side runs along
    // x, here from x = 3 to 13.15.
    EXPECT_LT((diamond.GetStartPoint() - qxTPoint2d<T>(3, 4)).Length(), 1e-5);
    const auto firstEnd = diamond.GetElements().front()->GetEndPoint();
    EXPECT_NEAR(firstEnd.x, 3 + 10 / SinDeg(80), 1e-5);
    EXPECT_NEAR(firstEnd.y, 4, 1e-5);

    // Sharp corners leave 4 elements, and rounding adds 4 arcs. In the last row the radius 2 takes
    // up the whole height of 4, so the two slanted sides shrink to nothing and 6 elements remain.
    const struct {
        T angle1, angle2, radius;
        std::size_t elements;
    } trapezoids[] = {{70, 50, 0, 4}, {70, 50, 1, 8}, {60, 120, T(0.5), 8}, {90, 90, 2, 6}};
    for (const auto& c : trapezoids) {
        // Unlike the diamond's, this radius lies within the given measures, so the polygon to be
        // grown is smaller by the radius on every side: 10 by 4 with radius 1 leaves 8 by 2.
        const double length = 10 - 2 * c.radius, height = 4 - 2 * c.radius;
        const double side1 = height / SinDeg(c.angle1), side2 = height / SinDeg(c.angle2);
        // SinDeg(90 - angle) is the cosine, the part of a side that leans inwards. It is negative
        // above 90 degrees, so with 60 and 120 the two parts cancel and the top is as long as the
        // base.
        const double top = length - side1 * SinDeg(90 - c.angle1) - side2 * SinDeg(90 - c.angle2);
        this->ExpectOutline(
            Helper::CreateTrapezoidProfile(10, 4, Degrees(c.angle1), Degrees(c.angle2), c.radius,
                                           Degrees(200), 5, 6),
            this->GetGrownArea((length + top) / 2 * height, length + top + side1 + side2, c.radius),
            c.elements);
    }

    qx2dContour<T> moved(qx2dPolyLine<T>({{1, 0}, {0, 0}}));
    // The turn comes before the shift: (1, 0) turns to (0, 1) and moves to (1, 1). Shifting first
    // would end at (0, 2).
    Helper::RotateAndTranslate(moved, Degrees(90), 1, 0);
    EXPECT_EQ(moved.GetStartPoint(), (qxTPoint2d<T>(1, 1)));
    EXPECT_EQ(moved.GetEndPoint(), (qxTPoint2d<T>(1, 0)));
}

TYPED_TEST(ExtrudedToolOutlines, RefuseImpossibleMeasures) {
    using T = TypeParam;
    using Helper = qxGenericExtrudedToolHelper<T>;
    using Degrees = measures::qxAngleDegree<T>;
    const T eps = qxTraits<T>::Eps;
    const auto diamond = [](T radius, T diameter, T angle) {
        return Thrown([=] {
                   Helper::CreateDiamondToolProfile(radius, diameter, Degrees(angle), Degrees(0), 0, 0);
               })
            .code;
    };
    const auto drill = [](T radius, T length, T angle) {
        return Thrown([=] { Helper::CreateDrillToolProfile(radius, length, Degrees(angle)); }).code;
    };
    // Wraps to the largest 32-bit number, which stands here for a call that threw nothing.
    const std::uint32_t none(-1);
    EXPECT_EQ(Thrown([] { Helper::CreateCircularToolProfile(0); }).code, 2217u);
    EXPECT_EQ(Thrown([] { Helper::ValidatePolygonizingTolerance(0); }).code, 2218u);
    // A radius below zero by less than Eps is still accepted; at twice Eps it is refused.
    EXPECT_EQ(diamond(-eps / 2, 10, 80), none);
    EXPECT_EQ(diamond(-2 * eps, 10, 80), 2219u);
    EXPECT_EQ(diamond(1, 0, 80), 2220u);
    EXPECT_EQ(diamond(1, 10, 180), 2221u);
    EXPECT_EQ(drill(0, 5, 90), 2222u);
    EXPECT_EQ(drill(1, 0, 90), 2223u);
    EXPECT_EQ(drill(1, 5, 0), 2224u);
    // At 90 degrees the tip of radius 1 is already 1 long, so a length of 1 leaves no body.
    EXPECT_EQ(drill(1, 1, 90), 2225u);

    // Each row breaks one rule, and its message is the end of the expected text. In the last row
    // the sides lean in by 4 / tan(20) = 10.99 each, more than the base of 9 can hold, so the
    // upper corners would change places.
    const struct {
        T length, height, angle1, angle2, radius;
        const char* message;
    } trapezoids[] = {{9, 4, 180, 90, 0, " 0 < sideAngle1 < 180!"},
                      {9, 4, 90, 0, 0, " 0 < sideAngle2 < 180!"},
                      {9, 0, 90, 90, 0, " verticalHeight > 0!"},
                      {0, 4, 90, 90, 0, " horizontalLength > 0!"},
                      {3, 4, 90, 90, 2, " horizontalLength >= 2 * cornerRadius!"},
                      {9, 3, 90, 90, 2, " verticalHeight >= 2 * cornerRadius!"},
                      {9, 4, 20, 20, 0, ", that point 4 is left of point 3!"}};
    for (const auto& c : trapezoids)
        EXPECT_EQ(MessageOf([&] {
                      Helper::CreateTrapezoidProfile(c.length, c.height, Degrees(c.angle1), Degrees(c.angle2),
                                                     c.radius, Degrees(0), 0, 0);
                  }),
                  std::string("Cannot create trapezoid! Please assure") + c.message);
}

TYPED_TEST(ExtrudedToolOutlines, BecomeHoldersWithinAWindow) {
    using Helper = qxGenericExtrudedToolHelper<TypeParam>;
    // A fork whose two prongs reach into the window.
    const qx2dPolyLine<double> fork({{0, -9}, {30, -9}, {30, -4}, {5, -4}, {5, 0}, {30, 0}, {30, 9}, {0, 9}});
    // The window is 20 long around x = 30, and the fork ends at 30, so x runs from 20 to 30. The
    // bar has radius 6 around z = 1 and spans z from -5 to 7.
    const auto holder = Helper::CreateRoundShankHolderWithoutHead(fork, 12, 20, {30, 1}, kNoTurn, 2, 1e-3);
    EXPECT_EQ(holder->GetUnits(), 2);
    ExpectBox(std::as_const(*holder).GetBoundingBox(), {20, -6, -5}, {30, 6, 7});
    // Heights count from the bar's middle at z = 1. The lower prong ends at z = -4 and keeps the
    // slice from 5 to 6 below the middle; the upper one starts at z = 0, 1 below the middle, and
    // keeps all above. Over 10 of length that makes about 45 + 685.
    const double lowerProng = (GetHalfSection(6, 6) - GetHalfSection(6, 5)) * 10,
                 upperProng = (GetHalfSection(6, 6) + GetHalfSection(6, 1)) * 10;
    EXPECT_NEAR(GetVolume(*holder), lowerProng + upperProng, 1);

    // Two ways to end up with nothing: no profile at all, and a window from 80 to 100 that the
    // fork, ending at 30, doesn't reach.
    for (const auto& [profile, x] :
         {std::pair(qx2dPolyLine<double>(), TypeParam(0)), std::pair(fork, TypeParam(90))})
        EXPECT_EQ(MessageOf([&] {
                      Helper::CreateRoundShankHolderWithoutHead(profile, 12, 20, {x, 1}, kNoTurn, 1, 1e-3);
                  }),
                  "Cannot create a holder from an empty holderProfile in "
                  "cadcam::qxGenericExtrudedToolHelper<T>::CreateRoundShankHolderWithoutHead");
}

TYPED_TEST(ExtrudedToolOutlines, BecomeHoldersWithAHeadAndAChamferedShank) {
    using Helper = qxGenericExtrudedToolHelper<TypeParam>;
    const double radius = 10, headRadius = 12, clearance = 20 / 300.0;
    // The shift along the diagonal at which the head's circle of radius 12 passes through the
    // points of the shank's circle on both axes. It is 2.62, or 1.856 in each direction, and
    // 11.856 squared + 1.856 squared = 144.
    const double gap =
                     std::sqrt(headRadius * headRadius - radius * radius / 2) - radius / std::numbers::sqrt2,
                 offset = gap / std::numbers::sqrt2;
    // A 45 degree cut that starts at the middle of the round end removes a wedge of volume 2/3 *
    // radius cubed, here 667.
    const double chamfer = 2 * radius * radius * radius / 3, section = std::numbers::pi * radius * radius;
    const double headSection =
        GetHalfSection(headRadius, 10 + clearance + offset) - GetHalfSection(headRadius, clearance + offset);
    const qx2dPolyLine<double> head({{0, -12}, {15, -12}, {15, 12}, {0, 12}, {0, -12}});

    const auto alone = Helper::CreateRoundShankHolder({}, 1, 20, 100, {50, 3}, kNoTurn, 1, 1e-3);
    ExpectBox(std::as_const(*alone).GetBoundingBox(), {0, -10, -7}, {100, 10, 13});
    EXPECT_NEAR(GetVolume(*alone), section * 100 - chamfer, 20);

    for (const int hand : {1, 0}) {
        // The head replaces the first 15 of the shank, so the full round section counts for 85 of
        // the 100.
        const auto holder = Helper::CreateRoundShankHolder(head, hand, 20, 100, {50, 0}, kNoTurn, 1, 1e-3);
        EXPECT_NEAR(GetVolume(*holder), section * 85 - chamfer + headSection * 15, 20);
        // The head lies on the side of the hand.
        double lowest = 99, highest = -99;
        // Stops short of x = 15, where the shank's own points begin and would hide the extent of
        // the head.
        for (const auto& point : holder->GetPoints())
            if (point.x < 14.9) {
                lowest = std::min(lowest, point.y);
                highest = std::max(highest, point.y);
            }
        const double reach = std::min(headRadius - offset, radius + clearance);
        EXPECT_NEAR(lowest, hand == 1 ? clearance : -reach, 1e-3);
        EXPECT_NEAR(highest, hand == 1 ? reach : -clearance, 1e-3);
    }

    // Turned about z, the shank lies along y.
    const auto turned = Helper::CreateRoundShankHolder(
        {}, 1, 20, 100, {50, 3}, qxMatrix<double, 3, 3>::CreateRotationZDeg(90), 1, 1e-3);
    // The quarter turn sends (x, y) to (-y, x) and leaves z alone, so the length from 0 to 100
    // moves to y.
    ExpectBox(std::as_const(*turned).GetBoundingBox(), {-10, 0, -7}, {10, 100, 13});
}
