/*
 * Exercises turning inserts, generic extruded tools and the limits on corner radii. Constructors
 * that take numbers check them and report failures as a list of codes, so many tests build a tool
 * and look at whether, and why, it is refused. The corner radius checks are also asked directly,
 * where a radius that is too large gives false and impossible sizes throw. Converting a tool to
 * other units must leave its copies as they were.
 */
#include "tests/Thrown.h"
#include "tests/tools/Failures.h"
#include "tools/qxExtrudedTools.h"
#include "tools/qxToolTypeQuery.h"
#include "tools/qxTurningToolHelper.h"

#include <functional>
#include <gtest/gtest.h>

using namespace cadcam;
using measures::qxInch;
using measures::qxMetric;
using qxTurningToolHelper::IsCornerRadiusValid;

namespace {

using Codes = std::vector<std::uint32_t>;

// NaN fails each ordered comparison, so it would slip past a check such as x <= 0 and has to be
// tried as well as 0.
const double nan = std::nan("");

// Insert types 0 to 8 stand for triangle, diamond, parallelogram, square, octagon, pentagon,
// round, hexagon and groove; a triangle in a diamond's holder is refused. With 8 as the second
// argument, a round insert of 6 is refused and one of 6.1 accepted.
qxHolder HolderFor(std::uint32_t insertType, std::uint32_t type = 0) {
    return qxHolder(qxTurningSolidDefinition<double>(qxMetric, insertType, type));
}

// The same tool, made from its own numbers.
template<class Tool> Tool Rebuild(const Tool& t) {
    // The getters a class has decide which constructor is used. The first branch asks for both
    // getters because a form angle alone also fits the parallelogram, which belongs to the second
    // branch. No units are passed: they come from the holder.
    if constexpr (requires {
                      t.GetFormAngle();
                      t.GetInscribedCircleDiameter();
                  })
        return Tool(t.GetHolder(), t.GetThickness(), t.GetCornerRadius(), t.GetInscribedCircleDiameter(),
                    t.GetFormAngle());
    else if constexpr (requires { t.GetWidth(); })
        return Tool(t.GetHolder(), t.GetThickness(), t.GetCornerRadius(), t.GetFormAngle(), t.GetWidth(),
                    t.GetCuttingEdgeDistance());
    else if constexpr (requires { t.GetDiameter(); })
        return Tool(t.GetHolder(), t.GetThickness(), t.GetDiameter());
    else
        return Tool(t.GetHolder(), t.GetThickness(), t.GetCornerRadius(), t.GetInscribedCircleDiameter());
}
qxGrooveTurningTool Rebuild(const qxGrooveTurningTool& t) {
    return {t.GetHolder(),     t.GetThickness(),  t.GetGrooveType(), t.GetCornerRadius(), t.GetParameterA(),
            t.GetParameterB(), t.GetParameterC(), t.GetParameterD(), t.GetParameterE()};
}

// Defaults pass the checks, and converting there and back changes nothing but rounding.
template<class Tool> void CheckDefault(const Tool& metric, const Tool& inch, int type) {
    SCOPED_TRACE(type);
    EXPECT_EQ(qxToolTypeQuery(metric).GetToolType(), type);
    EXPECT_TRUE(IsTypedTurningTool(metric));
    EXPECT_EQ(metric.GetThickness(), 3);
    EXPECT_EQ(inch.GetThickness(), 0.11);
    EXPECT_TRUE(Rebuild(metric) == metric);
    EXPECT_EQ(Rebuild(inch).GetUnits(), qxInch);
    EXPECT_EQ(metric.GetToolHeightWithArbor(), 0);

    // Converting isn't the same as asking for the inch default: 3 mm becomes about 0.118 inch,
    // while that default is 0.11 thick.
    Tool converted(metric);
    converted.SetUnits(qxInch, false);
    EXPECT_FALSE(converted == metric);
    EXPECT_DOUBLE_EQ(converted.GetThickness() * 25.4, 3);
    Rebuild(converted); // angles don't change with the units, so the corner still fits
}

TEST(TurningTools, Defaults) {
    CheckDefault(qxTriangleTurningTool(), qxTriangleTurningTool(qxInch), 22);
    CheckDefault(qxDiamondTurningTool(), qxDiamondTurningTool(qxInch), 23);
    CheckDefault(qxParallelogramTurningTool(), qxParallelogramTurningTool(qxInch), 24);
    CheckDefault(qxSquareTurningTool(), qxSquareTurningTool(qxInch), 25);
    CheckDefault(qxOctagonalTurningTool(), qxOctagonalTurningTool(qxInch), 28);
    CheckDefault(qxPentagonalTurningTool(), qxPentagonalTurningTool(qxInch), 26);
    CheckDefault(qxRoundTurningTool(), qxRoundTurningTool(qxInch), 27);
    CheckDefault(qxHexagonalTurningTool(), qxHexagonalTurningTool(qxInch), 29);
    // The five groove types share the tool type 31; number 5 is the first one refused.
    for (std::uint32_t groove = 0; groove < 5; ++groove)
        CheckDefault(qxGrooveTurningTool(groove, qxMetric), qxGrooveTurningTool(groove, qxInch), 31);
}

// In a pair of codes the second gives the reason and the first usually depends on the tool class.
// A bad thickness is the exception, with 2325 for triangles and contours alike. No codes means
// that the tool was made.
TEST(TurningTools, WrongParametersTellTheReason) {
    const qxHolder diamond = HolderFor(1), groove = HolderFor(8);
    // Several rows sit right at a limit. A triangle with an inscribed circle of 10 takes a radius
    // of 5, but not 5 + 1e-9. A parallelogram of 30 degrees with an edge of 12 is 12 * sin 30 = 6
    // high, so 3 fits and 3.1 doesn't. A diamond of 91 degrees with a radius of 6 reports the
    // angle, which is checked before the corner.
    const struct {
        std::function<void()> create;
        Codes failures;
    } cases[] = {
        {[&] { qxTriangleTurningTool(HolderFor(0), 3, 5, 10); }, {}},
        {[&] { qxTriangleTurningTool(HolderFor(0), 3, 5 + 1e-9, 10); }, {2326, 2344}},
        {[&] { qxTriangleTurningTool(HolderFor(0), 0, 1, 10); }, {2325, 2338}},
        {[&] { qxTriangleTurningTool(HolderFor(0), nan, 1, 10); }, {2325, 2338}},
        {[&] { qxTriangleTurningTool(diamond, 3, 1, 10); }, {2326, 2337}},
        {[&] { qxTriangleTurningTool(qxHolder(qxMetric), 3, 1, 10); }, {2326, 2170}},
        {[&] { qxSquareTurningTool(HolderFor(3), 3, 0, 10); }, {2329, 2342}},
        {[&] { qxSquareTurningTool(HolderFor(3), 3, 1, nan); }, {2329, 2343}},
        {[&] { qxDiamondTurningTool(diamond, 3, 1, 10, 90); }, {}},
        {[&] { qxDiamondTurningTool(diamond, 3, 1, 10, 0); }, {2327, 2346}},
        {[&] { qxDiamondTurningTool(diamond, 3, 6, 10, 91); }, {2327, 2346}},
        {[&] { qxParallelogramTurningTool(HolderFor(2), 3, 1, 85, 0, 12); }, {2328, 2347}},
        {[&] { qxParallelogramTurningTool(HolderFor(2), 3, 1, 85, 10, 0); }, {2328, 2348}},
        {[&] { qxParallelogramTurningTool(HolderFor(2), 3, 3, 30, 10, 12); }, {}},
        {[&] { qxParallelogramTurningTool(HolderFor(2), 3, 3.1, 30, 10, 12); }, {2328, 2278}},
        {[&] { qxRoundTurningTool(HolderFor(6), 3, 0); }, {2331, 2349}},
        {[&] { qxRoundTurningTool(HolderFor(6, 8), 3, 6.1); }, {}},
        {[&] { qxRoundTurningTool(HolderFor(6, 8), 3, 6); }, {2331, 2050}},
        {[&] { qxHexagonalTurningTool(HolderFor(7, 8), 3, 1, 6); }, {2333, 2050}},
        {[&] { qxPentagonalTurningTool(HolderFor(5, 8), 3, 1, 6); }, {2330, 2050}},
        {[&] { qxOctagonalTurningTool(HolderFor(4, 8), 3, 1, 6); }, {2332, 2050}},
        {[&] { qxGrooveTurningTool(5, qxMetric); }, {2276}},
        {[&] { qxGrooveTurningTool(groove, 3, 5, 0.5, 8, 4, 5, 6, 0); }, {2334, 2276}},
        {[&] { qxGrooveTurningTool(groove, 3, 0, 0.5, 8, 4, nan, 6, 0); }, {2334, 2260}},
        {[&] { qxGrooveTurningTool(groove, 3, 0, 0.5, 8, 4, 5, 6, 90); }, {2334, 2061}},
        {[&] { qxGrooveTurningTool(groove, 3, 0, 0.5, 5, 4, 5, 6, 0); }, {2334, 2063}},
        {[&] { qxGrooveTurningTool(groove, 3, 0, 0.5, 8, 4, 5, 4, 0); }, {}},
        {[&] { qxGrooveTurningTool(groove, 3, 2, 0.5, 8, 4, 5, 3, 0); }, {2334, 2262}},
        {[&] { qxGrooveTurningTool(groove, 3, 1, 0.5, 8, 4, 5, 4, 0); }, {2334, 2261}},
        {[&] { qxGrooveTurningTool(groove, 3, 3, 0.5, 8, 4, 5, 4, 0); }, {2334, 2277}},
        {[&] { qxGrooveTurningTool(groove, 3, 0, 2.1, 8, 4, 5, 6, 0); }, {2334, 2278}},
        {[&] { qxContourTurningTool(groove, {}, 0); }, {2325, 2338}},
    };
    for (const auto& c : cases) EXPECT_EQ(GetFailures(c.create), c.failures) << &c - cases;
}

TEST(TurningTools, EveryNumberCounts) {
    const qxHolder holder = HolderFor(8);
    const qxGrooveTurningTool tool(holder, 3, 0, 0.5, 8, 4, 5, 6, 0);
    // A thickness off by 1e-13 still counts as the same, while an equal step in the corner radius
    // makes another tool.
    EXPECT_TRUE(tool == qxGrooveTurningTool(holder, 3 + 1e-13, 0, 0.5, 8, 4, 5, 6, 0));
    EXPECT_FALSE(tool == qxGrooveTurningTool(holder, 3, 0, 0.5 + 1e-13, 8, 4, 5, 6, 0));
    EXPECT_FALSE(tool == qxGrooveTurningTool(holder, 3, 2, 0.5, 8, 4, 5, 6, 0));
    EXPECT_FALSE(tool == qxGrooveTurningTool(holder, 3, 0, 0.5, 8, 4, 5, 6, 1));
}

// The corner of a pointed groove is a circle in a triangle.
TEST(CornerRadius, FitsTheGroove) {
    using Point = qxTPoint2d<double>;
    // The radius of the inscribed circle is twice the area divided by the perimeter. The cross
    // product gives the doubled area: for (0, 0), (3, 0), (0, 4) it is 12, the perimeter is 12 and
    // the radius 1.
    const auto getInscribedRadius = [](Point p, Point q, Point r) {
        const double doubleArea = std::abs((q.x - p.x) * (r.y - p.y) - (q.y - p.y) * (r.x - p.x));
        return doubleArea / (std::hypot(q.x - p.x, q.y - p.y) + std::hypot(r.x - q.x, r.y - q.y) +
                             std::hypot(p.x - r.x, p.y - r.y));
    };
    // The triangle has its tip at the origin and one edge rising at the angle up to x = b. The
    // third point is (0, c) for type 2 and ((b - d) / 2, a - c) otherwise: a 10, b 4, c 5, d 2
    // give (1, 5).
    const auto getLargest = [&](std::uint32_t type, double a, double b, double c, double d, double angle) {
        const Point edgeEnd(b, b * std::tan(angle * M_PI / 180));
        return type == 2 ? getInscribedRadius({0, 0}, edgeEnd, {0, c})
                         : getInscribedRadius({0, 0}, edgeEnd, {(b - d) / 2, a - c});
    };
    // Where the limit is a plain number it is half of b, 4 / 2 = 2, or for type 1 half of a - c if
    // that is smaller: (8 - 3) / 2 = 2.5 against 9 / 2. The 1.765 for type 4 checks getLargest
    // itself, which is used for the same sizes in the next row.
    const struct {
        std::uint32_t type;
        double a, b, c, d, angle, largest;
    } cases[] = {
        {0, 8, 4, 5, 6, 0, 2},       {1, 8, 1, 3, 6, 10, 0.5},
        {1, 8, 9, 3, 10, 10, 2.5},   {2, 7, 2, 5, 6, 50, getLargest(2, 7, 2, 5, 6, 50)},
        {3, 10, 4, 5, 2, 0, 2},      {4, 10, 4, 5, 2, 20, getLargest(4, 10, 4, 5, 2, 20)},
        {4, 20, 4, 5, 2, 20, 1.765}, {4, 20, 4, 5, 2, 20, getLargest(4, 20, 4, 5, 2, 20)},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        EXPECT_TRUE(IsCornerRadiusValid(c.largest * 0.999, c.type, c.a, c.b, c.c, c.d, c.angle));
        EXPECT_FALSE(IsCornerRadiusValid(c.largest * 1.001, c.type, c.a, c.b, c.c, c.d, c.angle));
    }
}

// The number of arguments picks the overload: two for an inscribed circle, four for a form angle,
// width and length, seven for a groove. Sizes that make no figure throw, while a radius that is
// merely too large returns false.
TEST(CornerRadius, NonsenseIsRefused) {
    // The whole text is compared, including the name of the checking function, so renaming that
    // function can fail the test.
    const std::string where = "`anonymous-namespace'::Validate: ";
    const struct {
        std::function<void()> ask;
        std::string text;
    } cases[] = {
        {[] { IsCornerRadiusValid(-1, 10); }, "Corner radius must be greater than zero."},
        {[] { IsCornerRadiusValid(nan, 10); }, "Corner radius must be greater than zero."},
        {[] { IsCornerRadiusValid(1, -1); }, "Inscribed circle diameter must be greater than zero."},
        {[] { IsCornerRadiusValid(1, 91, 10, 10); }, "Form angle must be within (0..90] range"},
        {[] { IsCornerRadiusValid(1, 90, -1, 10); }, "Width must be greater than zero."},
        {[] { IsCornerRadiusValid(1, 90, 10, -1); }, "Length must be greater than zero."},
        {[] { IsCornerRadiusValid(1, 0, 8, -4, 5, 6, 0); }, "Groove linear value must be greater than zero."},
        {[] { IsCornerRadiusValid(1, 0, 8, 4, 5, 6, 90); },
         "Groove angle value must be within (0..90] range"},
        {[] { IsCornerRadiusValid(1, 0, 5, 4, 5, 6, 0); }, "A size must be greater than C size"},
        {[] { IsCornerRadiusValid(1, 1, 8, 4, 5, 4, 0); }, "D size must be greater than B size"},
        {[] { IsCornerRadiusValid(1, 3, 8, 4, 5, 4, 0); }, "D size must be less than B size"},
        {[] { IsCornerRadiusValid(1, 5, 8, 4, 5, 4, 0); }, "Invalid groove type."},
    };
    for (const auto& c : cases) EXPECT_EQ(MessageOf(c.ask), where + c.text);
}

qx2dContour<double> CreateSquare(double size) {
    return qx2dContour<double>(qx2dPolyLine<double>({{0, 0}, {size, 0}, {size, size}, {0, size}, {0, 0}}));
}

TEST(ContourTurningTool, HasAnOutlineOfItsOwn) {
    // The insert's outline is 10 wide, while the solid in the holder has an outline 50 wide. The
    // different sizes show which of them a call returns.
    const qxHolder holder(qxContourTurningSolidDefinition<double>(CreateSquare(50), 10, 1, 0, qxMetric));
    const qxContourTurningTool tool(holder, CreateSquare(10), 3);
    qxContourTurningTool inch;
    inch = tool;
    EXPECT_TRUE(inch == tool);
    inch.SetUnits(qxInch, false);
    EXPECT_DOUBLE_EQ(inch.GetContour().GetBoundingBox().max.x, 10 / 25.4);
    EXPECT_EQ(tool.GetContour().GetBoundingBox().max.x, 10);
    EXPECT_FALSE(tool == qxContourTurningTool(holder, CreateSquare(10.1), 3));
    EXPECT_EQ(qxTurningToolHelper::GetContourTurningSolidDefinition(tool).GetContour().GetBoundingBox().max.x,
              50);
    EXPECT_EQ(GetFailures([&] { qxTurningToolHelper::GetTurningSolidDefinition(tool); }), Codes{3414});
    EXPECT_EQ(qxToolTypeQuery(qxContourTurningTool()).GetToolType(), 49);
}

TEST(GenericExtrudedTool, Heights) {
    const auto sweep = [](double low, double high, double z) {
        const qx2dPolyLine<double> outline({{0, low}, {3, low}, {3, high}, {0, high}, {0, low}});
        return qxExtrudedSolidDefinition<double>(qxExtrudedPolylineProfile<double>{{outline}},
                                                 qx3dPoint<double>(0, 0, z), qxMetric);
    };
    using Part = qxCuttingPartDefinition<double>;
    // Without a holder solid the height is that of the cutting outline, 5 - (-2) = 7, and the
    // sweep of 1 adds nothing. With an extruded holder the expected heights come to its top minus
    // its z: 40 + 10 = 50 and 40 - 10 = 30. A revolved cutting part or a turning holder gives 0.
    const struct {
        Part cuttingPart;
        qxHolder holder;
        double height;
    } cases[] = {
        {Part(sweep(-2, 5, 1)), qxHolder(qxMetric), 7},
        {Part(qxRevolvedSolidDefinition<double>(qxMetric)), qxHolder(qxMetric), 0},
        {Part(sweep(-2, 5, 1)), qxHolder(sweep(0, 40, -10)), 50},
        {Part(sweep(-2, 5, 1)), qxHolder(sweep(0, 40, 10)), 30},
        {Part(sweep(-2, 5, 1)), HolderFor(0), 0},
    };
    for (const auto& c : cases)
        EXPECT_EQ(qxGenericExtrudedTool(c.cuttingPart, c.holder, qxMetric).GetToolHeightWithArbor(), c.height)
            << &c - cases;
    // An extruded cutting part without an outline has no box to measure, so asking for the height
    // throws instead of giving 0.
    EXPECT_EQ(MessageOf([&] {
                  qxGenericExtrudedTool(Part(qxExtrudedSolidDefinition<double>(qxMetric)), qxHolder(qxMetric),
                                        qxMetric)
                      .GetToolHeightWithArbor();
              }),
              "Uninitialized bounding box used");

    qxGenericExtrudedTool tool(cases[2].cuttingPart, cases[2].holder, qxMetric);
    // Depending on the flags, the box can come back uninitialized even though the tool has parts,
    // so ask before reading its corners.
    EXPECT_FALSE(tool.GetBoundingBox(qxToolPartFlags(6)).IsInitialized());
    EXPECT_EQ(tool.GetBoundingBox(qxAllPartsFlag).max.z, 40);
    const qxGenericExtrudedTool before(tool);
    tool.SetUnits(qxInch, false);
    EXPECT_DOUBLE_EQ(tool.GetToolHeightWithArbor(), 50 / 25.4);
    EXPECT_EQ(before.GetToolHeightWithArbor(), 50);
    EXPECT_FALSE(tool == before);
}

} // namespace
