/*
 * Checks the outlines that qxTurningToolHelper derives for inserts and holders of lathe tools, and
 * the corner smoother that rounds polylines. Expected shapes are worked out independently from the
 * parameters: rounded inserts as a core polygon with a radius around it, grooving inserts by their
 * areas and boxes, holders as lists of corners. The outlines share one frame, in which the centre
 * of the insert's cutting corner or of the whole insert is the origin, so the tests depend on
 * position as well as on shape. Random parameters come from a generator with a fixed seed.
 */
#include "geometry/contour/SignedArea.h"
#include "geometry/contour/qx2dGeometryPolygonizer.h"
#include "geometry/contour/qx2dSelfIntersectionChecker.h"
#include "geometry/contour/qxMinSquaredDistance.h"
#include "tests/Thrown.h"
#include "tools/generic/Polyline2dCornerSmoother.h"
#include "tools/qxExtrudedTools.h"
#include "tools/qxMills.h"
#include "tools/qxTurningToolHelper.h"

#include <functional>
#include <gtest/gtest.h>
#include <random>

using namespace cadcam;
using measures::qxMetric;
using qxTurningToolHelper::GetHolderContour;
using qxTurningToolHelper::GetInsertContour;

namespace {

using Point = qxTPoint2d<double>;
using Points = std::vector<Point>;
using Contour = qx2dContour<double>;

// The values are passed on as plain numbers to the holder's definition, so their order matters.
enum InsertType : std::uint32_t {
    Triangle,
    Diamond,
    Parallelogram,
    Square,
    Octagon,
    Pentagon,
    Round,
    Hexagon,
    Groove
};

// The fixed seed makes the engine repeat its sequence in every run. How the distribution turns it
// into doubles is left to the standard library, so the drawn values may differ between platforms.
class Random {
public:
    double operator()(double low, double high) {
        return std::uniform_real_distribution<double>(low, high)(mEngine);
    }

private:
    std::mt19937 mEngine{1};
};

qxTurningSolidDefinition<double> GetDefaultHolder(std::uint32_t insertType, std::uint32_t type) {
    return qxTurningSolidDefinition<double>(qxMetric, insertType, type);
}

// Nothing while the parameters contradict one another.
template<class Tool, class... Parameters> std::optional<Tool> TryCreate(const Parameters&... parameters) {
    // Only qxException counts as a contradiction; anything else that is thrown reaches the test.
    try {
        return Tool(parameters...);
    } catch (const qxException&) {
        return {};
    }
}

// Angles are in degrees and run anticlockwise from the x axis, so -90 points down.
Point At(double degrees, double distance) {
    return Point(std::cos(degrees * M_PI / 180), std::sin(degrees * M_PI / 180)) * distance;
}

// The apothem is the distance from the centre to a side, and the corners lie farther out by 1 /
// cos(pi / sides): for a hexagon with apothem 4 at about 4.62. The start angle is the direction of
// the first corner.
Points GetRegularPolygon(int sides, double apothem, double startAngle) {
    Points corners;
    for (int i = 0; i < sides; ++i)
        corners.push_back(At(startAngle + 360.0 * i / sides, apothem / std::cos(M_PI / sides)));
    return corners;
}

void ExpectSimple(const Contour& outline) {
    EXPECT_TRUE(outline.IsClosed());
    EXPECT_FALSE(qx2dSelfIntersectionChecker::HasSelfIntersections(outline));
}

// A rounded polygon is all that lies within the radius of the polygon of its corners' centres.
void ExpectRounded(const Contour& outline, Points centers, double radius) {
    // The centres are taken by value because the first one is repeated here to close the polygon.
    // A single centre becomes a segment of length zero, and the expected outline a circle.
    centers.push_back(centers.front());
    const qx2dPolyLine<double> core(centers);
    ExpectSimple(outline);
    // The straight parts are as long as the core's sides, and the arcs together make one full
    // turn. A square of 10 with radius 1 has core sides of 8, hence 32 + 2 * pi.
    EXPECT_NEAR(outline.GetLength(), core.GetLength() + 2 * M_PI * radius, 1e-9);
    const auto polygon = qx2dGeometryPolygonizer<double>::Polygonize(outline, 1e-3);
    // The polygon's points lie on the outline itself, so each must be exactly one radius away from
    // the nearest core side, however coarse the chords between them are.
    for (const Point& point : polygon.GetPoints()) {
        double nearest = 1e9;
        for (std::size_t i = 1; i < centers.size(); ++i)
            nearest = std::min(nearest, qxMinSquaredDistance::SquaredDistancePointToSegment(
                                            point, centers[i - 1], centers[i]));
        EXPECT_NEAR(std::sqrt(nearest), radius, 1e-9);
    }
}

// The direction of the side that leaves the cutting corner to the right.
double GetUpperSide(const qxTurningSolidDefinition<double>& holder, double cornerAngle) {
    // Which letter holds the angle depends on the holder's type. Types 4, 5 and 6 point the
    // corner's bisector straight down: a corner of 90 degrees has its sides at -45 and -135. Type
    // 10 points it along x, with sides at 45 and -45.
    switch (holder.GetType()) {
    case 0:
    case 2:
        return -holder.GetParameterF();
    case 8:
        return -holder.GetParameterD();
    case 10:
        return cornerAngle / 2;
    case 4:
    case 5:
    case 6:
        return cornerAngle / 2 - 90;
    default:
        return -holder.GetParameterG();
    }
}

// The other side, which follows clockwise, is the first one.
Points GetParallelogram(double side1, double side2, double upperSide, double cornerAngle) {
    // For a corner of 90 degrees and an upper side at 0, the first side points straight down. The
    // corners then follow anticlockwise: origin, below it, the opposite corner, and the end of the
    // upper side.
    const Point first = At(upperSide - cornerAngle, side1), second = At(upperSide, side2);
    return {{0, 0}, first, first + second, second};
}

constexpr std::uint32_t straightHolders[]{0, 1, 2, 3, 4, 5, 6, 8, 9, 10};

} // namespace

TEST(InsertOutlines, AreRoundedAroundTheCuttingCorner) {
    Random random;
    for (int i = 0; i < 50; ++i) {
        // The radius stays below the apothem, so the core never shrinks to nothing. Each value
        // needs the one before it, which the order of the declarations ensures.
        const double apothem = random(1, 10), radius = apothem * random(0.01, 0.99), core = apothem - radius;
        for (const std::uint32_t type : straightHolders) {
            SCOPED_TRACE(type);
            const auto getHolder = [&](InsertType insert) {
                return qxHolder(GetDefaultHolder(insert, type));
            };
            const auto solid = GetDefaultHolder(Square, type);
            // The centres of the round corners lie one radius inside each side, so a side of 2 *
            // apothem leaves 2 * core between them.
            ExpectRounded(
                GetInsertContour(qxSquareTurningTool(getHolder(Square), 3, radius, 2 * apothem), true),
                GetParallelogram(2 * core, 2 * core, GetUpperSide(solid, 90), 90), radius);

            // Opposite sides of the diamond are 2 * apothem apart, and its core's are 2 * core
            // apart. A side that crosses this distance at a slant is longer by 1 / sine: apothem
            // 5, radius 1 and 30 degrees give 8 / 0.5 = 16.
            const double angle = random(20, 90), sine = std::sin(angle * M_PI / 180);
            const qxDiamondTurningTool diamond(getHolder(Diamond), 3, radius, 2 * apothem, angle);
            ExpectRounded(
                GetInsertContour(diamond, true),
                GetParallelogram(2 * core / sine, 2 * core / sine, GetUpperSide(solid, angle), angle),
                radius);

            // The lower limits are what the two round corners need, 2 * radius across and 2 *
            // radius / sine along the side. The factor of at least 1.01 keeps both core sides
            // longer than zero.
            const double width = 2 * radius * random(1.01, 5), length = 2 * radius / sine * random(1.01, 5);
            const qxParallelogramTurningTool other(getHolder(Parallelogram), 3, radius, angle, width, length);
            ExpectRounded(GetInsertContour(other, true),
                          GetParallelogram(length - 2 * radius / sine, (width - 2 * radius) / sine,
                                           GetUpperSide(solid, angle), angle),
                          radius);
        }
        // Triangles have fixed directions for each holder type, so GetUpperSide does not apply.
        // With type 1 the sides point to -60 and -120 degrees.
        for (const auto& [type, upperSide] :
             {std::pair(0u, 0.0), {1u, -60.0}, {2u, -60.0}, {3u, -30.0}, {8u, 0.0}}) {
            // The side of an equilateral triangle whose inscribed circle has the radius of core.
            const double side = 2 * std::sqrt(3) * core;
            const qxTriangleTurningTool tool(qxHolder(GetDefaultHolder(Triangle, type)), 3, radius,
                                             2 * apothem);
            ExpectRounded(GetInsertContour(tool, true),
                          {{0, 0}, At(upperSide - 60, side), At(upperSide, side)}, radius);
        }
    }
}

TEST(InsertOutlines, OfManySidesAreCentred) {
    const auto getHolder = [](InsertType insert) { return qxHolder(GetDefaultHolder(insert, 0)); };
    // The size of 10 is measured between opposite sides, which gives an apothem of 5, and the
    // corner radius of 1 leaves 4 for the core. A corner points straight up.
    ExpectRounded(GetInsertContour(qxHexagonalTurningTool(getHolder(Hexagon), 3, 1, 10), false),
                  GetRegularPolygon(6, 4, 90), 1);
    ExpectRounded(GetInsertContour(qxPentagonalTurningTool(getHolder(Pentagon), 3, 1, 10), false),
                  GetRegularPolygon(5, 4, 90), 1);
    ExpectRounded(GetInsertContour(qxOctagonalTurningTool(getHolder(Octagon), 3, 5, 10), false), {{0, 0}},
                  5); // nothing but corners
    // A round insert is one full circle rather than a chain of arcs.
    const Contour round = GetInsertContour(qxRoundTurningTool(getHolder(Round), 3, 12), false);
    EXPECT_EQ(round.GetElements().size(), 1u);
    EXPECT_NEAR(round.GetLength(), 12 * M_PI, 1e-12);
    EXPECT_EQ(round.GetBoundingBox().min, Point(-6, -6));
}

namespace {

double GetArea(const Contour& outline) {
    return std::abs(GetContourSignedArea(outline));
}

// What a round corner takes away from a sharp one, and how far it reaches along the sides.
double GetReach(double radius, double angle) {
    // The distance from the sharp corner to the point where the arc touches the side. The angle is
    // the inner one, in radians; at 90 degrees the reach equals the radius.
    return radius / std::tan(angle / 2);
}
double GetCut(double radius, double angle) {
    // The two touching points, the corner and the arc's centre span a kite of area radius * reach,
    // from which the arc's sector is taken off. Radius 1 at 90 degrees gives 1 - pi / 4, about
    // 0.215.
    return radius * (GetReach(radius, angle) - radius * (M_PI - angle) / 2);
}

// The sides of wide heads (types 3 and 4) lead past their round corners, not exactly along them: nothing.
std::optional<double> GetHeadArea(const qxGrooveTurningTool& tool) {
    const double b = tool.GetParameterB(), radius = tool.GetCornerRadius(),
                 angle = tool.GetParameterE() * M_PI / 180, slope = std::tan(angle);
    // A rectangle with two round corners.
    if (tool.GetGrooveType() == 0) return b * tool.GetParameterC() - 2 * GetCut(radius, M_PI_2);
    if (tool.GetGrooveType() == 1) {
        // Here b is only the flat part between the two arcs, so both reaches are added to get the
        // width between the sharp corners. The head widens by height * slope on either side, and
        // the mean width is therefore top + height * slope.
        const double height = tool.GetParameterA() - tool.GetParameterC(),
                     top = b + 2 * GetReach(radius, M_PI_2 + angle);
        return (top + height * slope) * height - 2 * GetCut(radius, M_PI_2 + angle);
    }
    if (tool.GetGrooveType() == 2) {
        // The left side is measured up to the sharp corner: c ends at the top of the arc, so the
        // radius is exchanged for the reach. The top falls by b * slope across the width, half of
        // which is lost on average, and only the left corner is round.
        const double left = tool.GetParameterC() - radius + GetReach(radius, M_PI_2 - angle);
        return (left - b * slope / 2) * b - GetCut(radius, M_PI_2 - angle);
    }
    return {};
}

} // namespace

TEST(GrooveInserts, StandOnTheirBody) {
    Random random;
    int counts[5]{};
    for (int i = 0; i < 5000; ++i) {
        // Types repeat every 5 rounds and holders every 3, so each type meets both holders.
        const std::uint32_t type = std::uint32_t(i) % 5;
        // The arguments are the radius, then A to E. The compiler may evaluate them in any order,
        // so a draw can land in another parameter, but each range stays with its own.
        const auto tool = TryCreate<qxGrooveTurningTool>(
            qxHolder(GetDefaultHolder(Groove, i % 3 ? 0 : 2)), 3.0, type, random(0.01, 2), random(3, 10),
            random(1, 8), random(1, 8), random(1, 10), random(0, 50));
        if (!tool) continue;
        const double a = tool->GetParameterA(), b = tool->GetParameterB(), c = tool->GetParameterC(),
                     d = tool->GetParameterD(), slope = std::tan(tool->GetParameterE() * M_PI / 180);
        // Tops that fall so steeply that they cut into the body, or miss it
        const bool isSteep = (type == 2 && b * slope > c) || (type == 4 && (b + d) / 2 * slope > a - c - 0.1);
        const Contour whole = GetInsertContour(*tool, false), head = GetInsertContour(*tool, true);
        // Only type 4 is dropped here. Steep tops of type 2 still have to give simple outlines and
        // the right box, and just skip the areas below.
        if (type == 4 && isSteep && (b - d) / 2 * slope > a - c - 2) continue;
        SCOPED_TRACE(testing::Message() << type << ": " << a << ' ' << b << ' ' << c << ' ' << d << ' '
                                        << tool->GetParameterE() << ' ' << tool->GetCornerRadius());
        ExpectSimple(whole);
        ExpectSimple(head);
        ++counts[type];

        const auto& box = whole.GetBoundingBox();
        // The origin is the centre of the cutting corner, so the outline goes one radius beyond it
        // and a - radius the other way. Holder type 2, used when i is divisible by 3, lays the
        // insert along x instead of y.
        EXPECT_NEAR(i % 3 ? box.max.y : -box.min.x, tool->GetCornerRadius(), 1e-12);
        EXPECT_NEAR(i % 3 ? -box.min.y : box.max.x, a - tool->GetCornerRadius(), 1e-12);
        if (isSteep) continue;
        // What the whole has beyond the head is the body, a rectangle of width d. Its length is a
        // - c for types 0 and 2, and c itself for the others.
        EXPECT_NEAR(GetArea(whole) - GetArea(head), d * (type == 0 || type == 2 ? a - c : c), 1e-9);
        // Types 3 and 4 have no expected area, so the head's own area stands in and the comparison
        // holds by itself.
        EXPECT_NEAR(GetArea(head), GetHeadArea(*tool).value_or(GetArea(head)), 1e-9);
    }
    // Each type is tried 1000 times. This keeps the test from passing merely because nearly all
    // parameters contradicted one another.
    for (const int count : counts) EXPECT_GT(count, 100);
}

namespace {

using Letters = std::array<double, 9>;

qxHolder MakeHolder(std::uint32_t insertType, std::uint32_t type, const Letters& letters) {
    qxTurningSolidDefinitionParameters<double> parameters(qxMetric, insertType, type);
    // Letters that a case leaves out at the end are zero, as the array is filled from a shorter
    // list.
    parameters.parameters = letters;
    return qxHolder(qxTurningSolidDefinition<double>(parameters));
}

void ExpectCorners(const Contour& outline, const Points& corners, const Point& translation = {0, 0}) {
    EXPECT_TRUE(outline.IsClosed());
    // A wrong count ends this function here, before an index could run past the expected corners.
    // The calling test goes on.
    ASSERT_EQ(outline.GetElements().size(), corners.size());
    std::size_t i = 0;
    for (const auto& element : outline.GetElements()) {
        // The start points are compared one by one, so an outline must also begin at the expected
        // corner and run in the expected direction.
        EXPECT_NEAR((element->GetStartPoint() - translation - corners[i]).Length(), 0, 1e-9) << i;
        ++i;
    }
}

const double r = std::sqrt(50); // of a side of 10 in both directions

} // namespace

TEST(HolderOutlines, CarryInsertsWithStraightSides) {
    const double height = std::sqrt(75); // of a side of 10 that leans by 30 degrees
    // The corners run anticlockwise from the cutting corner. The first letter, 100, is the depth
    // of the far end, and the third, 20, the width of the shank. The points at -30 on the neutral
    // holder lie on straight lines, but they count as corners since the outline keeps them.
    const Points slopingTop{{0, 0}, {0, -30}, {10, -30}, {10, -100}, {30, -100}, {30, -30}},
        beveledTop{{0, 0}, {0, -30}, {10, -30}, {10, -100}, {30, -100}, {30, -20}, {15, 0}},
        neutral{{0, 0}, {-10, -10}, {-10, -30}, {-10, -100}, {10, -100}, {10, -30}, {10, -10}};
    const struct {
        InsertType insert;
        std::uint32_t type;
        Letters letters;
        Points corners;
    } cases[]{
        {Square, 0, {100, 30, 20, 30, 45, 35}, slopingTop},
        {Square, 1, {100, 30, 20, 30, 20, 15, 35}, beveledTop},
        {Square,
         2,
         {100, 30, 20, 30, 45, 30},
         {{0, 0}, {-5, -height}, {-5, -30}, {10, -30}, {10, -100}, {30, -100}, {30, -30}}},
        {Square,
         3,
         {100, 30, 20, 30, 20, 15, 45},
         {{0, 0}, {-r, -r}, {-r, -30}, {10, -30}, {10, -100}, {30, -100}, {30, -35}, {15, -15}}},
        {Square, 4, {100, 30, 20}, neutral},
        {Square, 5, {100, 30, 20, 45}, neutral},
        {Square,
         6,
         {100, 30, 20, 30, 45},
         {{0, 0}, {-r, -r}, {-r, -30}, {10 - r, -30}, {10 - r, -100}, {30 - r, -100}, {30 - r, r - 30}}},
        {Square,
         8,
         {100, 30, 20, 45, 20, 10},
         {{0, 0}, {-r, -r}, {-r, -30}, {-r, -100}, {20 - r, -100}, {20 - r, r - 30}, {10 - r, r - 10}}},
        {Square,
         9,
         {100, 30, 20, 30, 20, 15, 35},
         {{0, 0}, {0, -20}, {10, -30}, {10, -100}, {30, -100}, {30, -20}, {15, 0}}},
        {Square,
         10,
         {100, 30, 20, 30, 20, 15},
         {{0, 0},
          {r, -r},
          {10 + r, r - 30},
          {10 + r, r - 100},
          {30 + r, r - 100},
          {30 + r, r - 20},
          {15 + r, r},
          {r, r}}},
        {Triangle, 0, {100, 30, 20, 30, 20, 15}, beveledTop},
        {Triangle,
         1,
         {100, 30, 20, 30, 45},
         {{0, 0}, {-5, -height}, {-5, -30}, {5, -30}, {5, -100}, {25, -100}, {25, -25}}},
        {Triangle, 2, {100, 30, 20}, {{0, 0}, {-10, -30}, {-10, -100}, {10, -100}, {10, -30}}},
        {Triangle, 3, {100, 30, 20, 30, 45, 30}, slopingTop},
        {Triangle,
         8,
         {100, 70, 20, 30, 20, 15, 10},
         {{0, 0}, {0, -10}, {10, -30}, {10, -100}, {30, -100}, {30, -20}, {15, 0}}},
    };
    for (const auto& c : cases) {
        // The loop variable refers to the element itself, so the difference of the addresses is
        // the index of the case.
        SCOPED_TRACE(&c - cases);
        const qxHolder holder = MakeHolder(c.insert, c.type, c.letters);
        // Both sizes give the insert a core side of 10, on which the expected corners rely. The
        // square has 12 - 2 * 1; the triangle's apothem of 1 + 5 / sqrt(3) less the radius gives 2
        // * sqrt(3) * 5 / sqrt(3).
        if (c.insert == Square)
            ExpectCorners(GetHolderContour(qxSquareTurningTool(holder, 3, 1, 12)), c.corners);
        else
            ExpectCorners(GetHolderContour(qxTriangleTurningTool(holder, 3, 1, 2 + 10 / std::sqrt(3))),
                          c.corners);
    }
}

// The insert's sides run along the holder's, whatever their lengths are.
TEST(HolderOutlines, FollowTheInsert) {
    const qxHolder holder = MakeHolder(Parallelogram, 2, {100, 30, 20, 30, 45, 30});
    const qxParallelogramTurningTool tool(holder, 3, 1, 80, 8, 14);
    const Contour insert = GetInsertContour(tool, false), outline = GetHolderContour(tool);
    // The start of the second element is the end of the holder's side along the insert.
    const Point corner = (*std::next(outline.GetElements().begin()))->GetStartPoint();
    // That side ends at the centre of the insert's next round corner: it is as long as the core
    // side, 14 - 2 / sin(80 degrees), about 11.97, and one radius away from the insert's outline.
    EXPECT_NEAR(corner.Length(), 14 - 2 / std::sin(80 * M_PI / 180), 1e-9);
    EXPECT_NEAR(std::sqrt(qxMinSquaredDistance::CalculateToGeometry(corner, insert)), 1, 1e-9);
}

TEST(HolderOutlines, EndWhereTheirParametersLeaveNoRoom) {
    const auto getDiamond = [](std::uint32_t type, const Letters& letters, double angle) {
        return GetHolderContour(qxDiamondTurningTool(MakeHolder(Diamond, type, letters), 3, 1, 10, angle));
    };
    // The sides of pointed inserts on neutral holders end below the usual shoulder, or only at the far end.
    const double depth = 15 / std::tan(17.5 * M_PI / 180), end = 100 * std::tan(5 * M_PI / 180);
    ExpectCorners(getDiamond(4, {100, 30, 30}, 35),
                  {{0, 0}, {-15, -depth}, {-15, -100}, {15, -100}, {15, -depth}});
    // Type 5 takes the slope from its fourth letter, 17.5, and not from the insert's corner of 60
    // degrees, so the outline is the same as before.
    ExpectCorners(getDiamond(5, {100, 30, 30, 17.5}, 60),
                  {{0, 0}, {-15, -depth}, {-15, -100}, {15, -100}, {15, -depth}});
    ExpectCorners(getDiamond(4, {100, 30, 30}, 10), {{0, 0}, {-end, -100}, {end, -100}});
    // Inserts that are longer than the seat, and shoulders that are deeper than the shank
    const Letters letters{100, 30, 20, 30, 45, 30};
    // The core side is 60 - 2 = 58 long and leans by 30 degrees, so it ends about 50 deep, past
    // the 30 of the second letter.
    ExpectSimple(GetHolderContour(qxSquareTurningTool(MakeHolder(Square, 2, letters), 3, 1, 60)));
    ExpectSimple(GetHolderContour(qxSquareTurningTool(qxHolder(GetDefaultHolder(Square, 8)), 3, 1, 20)));
    // The neck is 8 wide and the shank 60, so shoulders at 45 degrees need 26 of depth. Starting
    // from 90 they would end at 116, beyond the length of 100.
    ExpectSimple(GetHolderContour(qxRoundTurningTool(MakeHolder(Round, 0, {100, 90, 60, 8, 45}), 3, 12)));
    ExpectSimple(GetHolderContour(qxRoundTurningTool(MakeHolder(Round, 1, {100, 90, 60, 8, 45, 20}), 3, 12)));
}

TEST(HolderOutlines, CarryRoundInserts) {
    const qxHolder centered = MakeHolder(Round, 0, {100, 30, 20, 8, 45}),
                   oneSided = MakeHolder(Round, 1, {100, 30, 20, 8, 45, 14});
    // The neck of 8 reaches from -4 to 4 and the shank from -10 to 10, so the shoulders go down by
    // 6, from -30 to -36.
    ExpectCorners(GetHolderContour(qxRoundTurningTool(centered, 3, 12)),
                  {{-4, 0}, {-4, -30}, {-10, -36}, {-10, -100}, {10, -100}, {10, -36}, {4, -30}, {4, 0}});
    // Here the width of 20 is measured from the neck's left side, from -4 to 16, and the sixth
    // letter makes the shank 14 wide, from 2 to 16. The right shoulder covers 12 and ends at -42.
    ExpectCorners(
        GetHolderContour(qxRoundTurningTool(oneSided, 3, 12)),
        {{-4, 0}, {-4, -30}, {-4, -36}, {2, -42}, {2, -100}, {16, -100}, {16, -42}, {4, -30}, {4, 0}});

    // Clamping holders start at the insert's outermost points.
    const auto check = [](InsertType insert, const auto& create) {
        const auto tool = create(MakeHolder(insert, 8, {100, 70, 20, 30, 20, 15, 3, 2, 45}));
        // These inserts are centred and symmetric about the y axis, so the greatest x also tells
        // how far they reach to the left. For the round one, (6, 6), the holder starts at (-4, 3):
        // 2 to the right of the left edge and 3 below the top.
        const Point outermost = GetInsertContour(tool, false).GetBoundingBox().max;
        ExpectCorners(GetHolderContour(tool),
                      {{0, 0}, {0, -20}, {10, -30}, {10, -100}, {30, -100}, {30, -20}, {15, 0}},
                      Point(2 - outermost.x, outermost.y - 3));
    };
    check(Round, [](const qxHolder& holder) { return qxRoundTurningTool(holder, 3, 12); });
    check(Hexagon, [](const qxHolder& holder) { return qxHexagonalTurningTool(holder, 3, 1, 12); });
    check(Octagon, [](const qxHolder& holder) { return qxOctagonalTurningTool(holder, 3, 1, 12); });
    check(Pentagon, [](const qxHolder& holder) { return qxPentagonalTurningTool(holder, 3, 1, 12); });
}

TEST(HolderOutlines, CarryGroovingInserts) {
    const auto getTool = [](std::uint32_t type, const Letters& letters, std::uint32_t groove) {
        // The default tool only supplies A to D for its groove type; radius and angle are set to
        // 0.5 and 0 below.
        const qxGrooveTurningTool defaults(groove, qxMetric);
        return qxGrooveTurningTool(MakeHolder(Groove, type, letters), 3, groove, 0.5,
                                   defaults.GetParameterA(), defaults.GetParameterB(),
                                   defaults.GetParameterC(), defaults.GetParameterD(), 0);
    };
    // Where the body ends and the head begins, seen from the centre of the left corner
    const Point foot(-0.5, -4.5), middleFoot(-2.5, -4.5);
    const Letters straight{100, 30, 20, 6, 45}, sideways{100, 30, 20, 6};
    // The neck is 6 wide and the shank 20, so it stands out by 7 on both sides, and the shoulders
    // at 45 degrees end at -37.
    const auto centered = [](double top) {
        return Points{{0, top}, {0, -30}, {-7, -37}, {-7, -100}, {13, -100}, {13, -37}, {6, -30}, {6, top}};
    };
    ExpectCorners(GetHolderContour(getTool(0, straight, 0)), centered(0), foot);
    // With false, the neck of groove type 0 ends 3 lower, while type 3 below keeps its full
    // height.
    ExpectCorners(GetHolderContour(getTool(0, straight, 0), false), centered(-3), foot);
    ExpectCorners(GetHolderContour(getTool(0, straight, 1)), centered(0), middleFoot);
    ExpectCorners(GetHolderContour(getTool(0, straight, 3), false), centered(0), Point(-1.5, -4.5));
    // The left side is straight, so the right shoulder covers the whole difference of 14 and ends
    // at -44.
    ExpectCorners(GetHolderContour(getTool(1, straight, 0)),
                  {{0, 0}, {0, -100}, {20, -100}, {20, -44}, {6, -30}, {6, 0}}, foot);
    // The neck lies along x and meets the shank at 30. The shank still runs along y, 100 long from
    // 6 to -94, and the 3 left out by false now shows in x.
    ExpectCorners(GetHolderContour(getTool(2, sideways, 0), false),
                  {{3, 0}, {30, 0}, {30, -94}, {50, -94}, {50, 6}, {3, 6}}, Point(4.5, -0.5));
}

TEST(TurningTools, HaveLengths) {
    const auto square = [](double size) {
        return Contour(qx2dPolyLine<double>({{0, 0}, {size, 0}, {size, 2 * size}, {0, 2 * size}, {0, 0}}));
    };
    const qxContourTurningTool contourTool(
        qxHolder(qxContourTurningSolidDefinition<double>(square(50), 10, 1, 0, qxMetric)), square(10), 3);
    // The holder's length is its extent along y, 2 * 50. GetLength of an outline is the way around
    // it: 300 for 50 by 100 and 60 for 10 by 20.
    EXPECT_EQ(qxTurningToolHelper::GetHolderLength(contourTool), 100);
    EXPECT_EQ(GetHolderContour(contourTool).GetLength(), 300);
    EXPECT_EQ(GetInsertContour(contourTool, false).GetLength(), 60);
    EXPECT_EQ(qxTurningToolHelper::GetHolderLength(qxRoundTurningTool()), 100);
    for (const auto& [groove, length] : {std::pair(0u, 5), {1u, 5}, {2u, 5}, {3u, 5}, {4u, 5}})
        EXPECT_EQ(qxTurningToolHelper::GetCuttingPartLength(qxGrooveTurningTool(groove, qxMetric)), length);
    // A free outline has no parameter that tells the length of its cutting part, and the answer is
    // 0 instead of an exception.
    EXPECT_EQ(qxTurningToolHelper::GetCuttingPartLength(contourTool), 0);
    EXPECT_EQ(qxTurningToolHelper::GetMinCornerRadius(qxRoundTurningTool()), 5);
    EXPECT_NEAR(qxTurningToolHelper::GetMinCornerRadius(qxSquareTurningTool()), 1, 1e-12);

    const std::string helper = "cadcam::qxTurningToolHelper::", hidden = "`anonymous-namespace'::";
    // The calls are stored and run only in the loop below, where each has to throw its text. The
    // first one refers to contourTool, which outlives the table.
    const struct {
        std::function<void()> ask;
        std::string text;
    } cases[]{
        {[&] { qxTurningToolHelper::GetMinCornerRadius(contourTool); },
         helper + "GetMinCornerRadius: No arc found!"},
        {[] { qxTurningToolHelper::GetHolderLength(qxContourTurningTool()); },
         helper + "HolderLengthCalculator::Visit: Can't calculate the length!"},
        {[] { qxTurningToolHelper::GetHolderLength(qxEndMill()); },
         helper + "HolderLengthCalculator::Default: Unexpected solid!"},
        {[] { GetHolderContour(qxContourTurningTool()); },
         hidden + "TypedExtrudedToolHolderConverter::Visit: Solid can't be empty!"},
        {[] { GetInsertContour(qxEndMill(), false); },
         hidden +
             "TypeExtrudedToolCuttingPartDefinitionGetter::Default: Unsupported qxTypedExtrudedTool tool"},
    };
    for (const auto& c : cases) EXPECT_EQ(MessageOf(c.ask), c.text);
    // These two are recognised by the code of the exception instead of its text.
    EXPECT_EQ(Thrown([] { GetHolderContour(qxEndMill()); }).code, 2020u);
    EXPECT_EQ(Thrown([] { qxTurningToolHelper::GetCuttingPartLength(qxEndMill()); }).code, 2020u);
}

TEST(RoundCorners, OnlyWhereSelected) {
    const qx2dPolyLine<double> square({{0, 0}, {2, 0}, {2, 2}, {0, 2}, {0, 0}}),
        straight({{0, 0}, {1, 0}, {2, 0}, {2, 2}, {0, 0}});
    // The numbers are indices of the polyline's points, here (2, 0) and (0, 2). Four sides and two
    // arcs make 6 elements.
    const Contour two = CreateCornerSmoothedContour(square, 0.5, {1, 3});
    EXPECT_TRUE(two.IsClosed());
    EXPECT_EQ(two.GetElements().size(), 6u);
    // Each arc takes 0.25 * (1 - pi / 4) off the square of 4. The area is positive because the
    // points run anticlockwise.
    EXPECT_NEAR(GetContourSignedArea(two), 4 - 2 * 0.25 * (1 - M_PI / 4), 1e-12);
    // Without indices all corners are chosen, but a radius this small leaves the square as it was.
    EXPECT_EQ(CreateCornerSmoothedContour(square, 1e-12).GetLength(), 8);
    // The point (1, 0) lies on a straight line and is no obstacle as long as it is not selected:
    // four sides and one arc.
    EXPECT_EQ(CreateCornerSmoothedContour(straight, 0.1, {3}).GetElements().size(), 5u);
    // An inner corner is filled.
    const qx2dPolyLine<double> angle({{0, 0}, {4, 0}, {4, 2}, {2, 2}, {2, 4}, {0, 4}, {0, 0}});
    // The L covers 12, and the arc at (2, 2) adds 1 - pi / 4 instead of taking it away.
    EXPECT_NEAR(GetContourSignedArea(CreateCornerSmoothedContour(angle, 1, {3})), 12 + 1 - M_PI / 4, 1e-12);

    const std::string where = "Polyline2dCornerSmoother::";
    // Now the point on the straight line is chosen too, and there is no arc to be found for it.
    EXPECT_EQ(MessageOf([&] { CreateCornerSmoothedContour(straight, 0.1); }),
              where + "Build: Unexpected arc found.");
    EXPECT_EQ(MessageOf([] {
                  CreateCornerSmoothedContour(qx2dPolyLine<double>({{0, 0}, {1, 0}, {1, 1}}), 1);
              }),
              where + "CreateArcs: Input polyline is not closed.");
    // This one is closed, since both points coincide, but has too few points to have a corner.
    EXPECT_EQ(MessageOf([] {
                  CreateCornerSmoothedContour(qx2dPolyLine<double>({{0, 0}, {0, 0}}), 1);
              }),
              where + "CreateArcs: Unexpected input polyline's points count.");
}
