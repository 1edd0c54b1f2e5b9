/*
 * Checks the wire, sawing, optic diamond and ravlin tools: the boxes of their parts, changes of
 * units, comparison and the codes reported for wrong parameters. Boxes are asked for by part
 * flags, which lets a test look at the cutting part and the holder separately. The tests share one
 * constant metric holder and arbor, and tests that change a tool work on their own copy. A last
 * group of checks on the diamond draws thousands of random shapes from a fixed seed and tests
 * whether the points, normals and equation of its clearance surface fit together.
 */
#include "tests/Thrown.h"
#include "tests/tools/Failures.h"
#include "tools/qxOpticDiamondGeometry.h"
#include "tools/qxSawingTools.h"
#include "tools/qxSolidDefinitionVisitors.h"
#include "tools/qxToolTypeQuery.h"

#include <functional>
#include <gtest/gtest.h>
#include <random>

using namespace cadcam;
using measures::qxInch;
using measures::qxMetric;

namespace {

using Box = qx3dBoundingBox<double>;
using Codes = std::vector<std::uint32_t>;
using Point = qxTPoint3d<double>;

const double nan = std::nan("");
// The sizes return in the expected boxes below: a diameter of 40 gives -20..20 in x and y, and the
// holder starts the arbor's height of 10 above the cutting part and is 30 high.
const qxHolder holder = CreateHolderDefinition(40, 30, qxMetric);
const qxArbor arbor = CreateArborDefinition(12, 10, qxMetric);

void ExpectNear(const Box& a, const Box& b) {
    for (int axis = 0; axis < 3; ++axis) {
        EXPECT_NEAR(a.min[axis], b.min[axis], 1e-12) << axis;
        EXPECT_NEAR(a.max[axis], b.max[axis], 1e-12) << axis;
    }
}

TEST(WireTool, IsACuttingPartAlone) {
    const qxWireTool wire(0.2, 50, qxMetric, false), flat(0.2, 50, qxMetric, true);
    EXPECT_EQ(wire.GetBoundingBox(qxAllPartsFlag), Box({-0.1, -0.1, 0}, {0.1, 0.1, 50}));
    // No part of the wire answers to these flags. The box is then uninitialised rather than of
    // size zero, so callers should ask IsInitialized before they use it.
    EXPECT_FALSE(wire.GetBoundingBox(qxToolPartFlags(14)).IsInitialized());
    EXPECT_EQ(wire.GetToolHeight(), 50);
    // Asking for a part that the tool doesn't have throws; HasHolder and HasArbor tell beforehand.
    EXPECT_EQ(MessageOf([&] { wire.GetHolder(); }), "WireTool has no holder!");
    EXPECT_EQ(MessageOf([&] { wire.GetArbor(); }), "WireTool has no arbor!");
    EXPECT_FALSE(HasHolder(wire) || HasArbor(wire));
    // The last constructor flag decides the reported tool type, but it doesn't count in the
    // comparison below.
    EXPECT_EQ(qxToolTypeQuery(wire).GetToolType(), 44);
    EXPECT_EQ(qxToolTypeQuery(flat).GetToolType(), 41);
    EXPECT_TRUE(IsWireTool(flat) && wire == flat);
    // Compares addresses: the cast must return the same object, not a copy.
    EXPECT_EQ(&qxToolCaster::CastToWireTool(wire), &wire);

    qxWireTool inch(wire);
    inch.SetUnits(qxInch, false);
    EXPECT_DOUBLE_EQ(inch.GetLength(), 50 / 25.4);
    EXPECT_DOUBLE_EQ(inch.GetDiameter(), 0.2 / 25.4);
    EXPECT_FALSE(inch == wire);
}

TEST(SawingTools, DefaultsAndBoxes) {
    const qxChainSawTool saw;
    EXPECT_EQ(saw.GetBoundingBox(qxCuttingPartFlag), Box({-50, -2.5, 0}, {50, 2.5, 500}));
    // The holder sits on the 500 long blade and adds 30 in z. It also widens y to 25, while x
    // keeps the 50 of the blade, which is wider than the holder.
    EXPECT_EQ(saw.GetBoundingBox(qxCuttingPartFlag | qxHolderFlag), Box({-50, -25, 0}, {50, 25, 530}));
    EXPECT_EQ(saw.GetToolHeight(), 500);
    EXPECT_EQ(qxToolTypeQuery(saw).GetToolType(), 43);
    EXPECT_TRUE(IsSawingTool(saw) && saw == qxChainSawTool());

    const qxGenericSawingTool generic;
    EXPECT_EQ(generic.GetBladeThickness(), 5);
    EXPECT_EQ(qxToolTypeQuery(generic).GetToolType(), 42);
    // The generic saw knows a blade thickness but can't give a box; the request is reported as a
    // failure.
    EXPECT_EQ(GetFailures([&] { generic.GetBoundingBox(qxAllPartsFlag); }), Codes{2685});
}

TEST(ChainSaw, AllLengthsFollowTheUnits) {
    qxChainSawTool saw;
    saw.SetUnits(qxInch, false);
    // The first entry names its type, from which the list's element type is deduced, so the others
    // can be plain braces. The holder's height is included because the tool has to convert its
    // parts too.
    for (const auto& [inch, metric] : {std::pair(saw.GetCornerRadius(), 20.0),
                                       {saw.GetBladeThickness(), 5.0},
                                       {saw.GetBladeWidth(), 100.0},
                                       {saw.GetBladeLength(), 500.0},
                                       {saw.GetStraightBladeLength(), 300.0},
                                       {saw.GetBladeUpperWidth(), 80.0},
                                       {saw.GetHolder().GetHeight(), 30.0}})
        EXPECT_DOUBLE_EQ(inch * 25.4, metric);
    EXPECT_FALSE(saw == qxChainSawTool());
    saw.SetUnits(qxMetric, false);
    // 500 for the blade and 30 for the holder, with room for the rounding of two conversions.
    EXPECT_NEAR(saw.GetBoundingBox(qxAllPartsFlag).max.z, 530, 1e-9);
}

TEST(SawingTools, WrongParametersTellTheReason) {
    // The point (25, 5) lies on the edge from (20, 0) to (30, 10), so the outline touches itself
    // and can't serve as a holder's profile.
    const std::vector<qxTPoint2d<double>> crossing{{20, 0}, {30, 10}, {25, 10}, {25, 5}, {20, 30}};
    const qxHolder wrong = CreateHolderDefinition(crossing, qxMetric);
    const qxHolder solid{qxExtrudedSolidDefinition<double>(qxMetric)};
    // The constructors are wrapped in functions because they have to run inside GetFailures. A
    // straight length of 501 on a blade of 500 is refused only if the flag before the width is 0.
    // In the row with two wrong values the thickness of 0 is reported and the radius of 0 isn't,
    // so the order of the checks matters.
    const struct {
        std::function<void()> create;
        Codes failures;
    } cases[] = {
        {[&] { qxChainSawTool(holder, 20, 0, 0, 100, 5, 500, 500, 80, qxMetric); }, {}},
        {[&] { qxChainSawTool(holder, 20, 0, 0, 100, 5, 500, 501, 80, qxMetric); }, {2306}},
        {[&] { qxChainSawTool(holder, 20, 0, 1, 100, 5, 500, 501, 80, qxMetric); }, {}},
        {[&] { qxChainSawTool(holder, 0, 0, 1, 100, 5, 500, 300, 80, qxMetric); }, {2163}},
        {[&] { qxChainSawTool(holder, 20, 0, 1, nan, 5, 500, 300, 80, qxMetric); }, {2303}},
        {[&] { qxChainSawTool(holder, 20, 0, 1, 100, 5, 0, 300, 80, qxMetric); }, {2304}},
        {[&] { qxChainSawTool(holder, 20, 0, 1, 100, 5, 500, 0, 80, qxMetric); }, {2305}},
        {[&] { qxChainSawTool(holder, 20, 0, 1, 100, 5, 500, 300, -1, qxMetric); }, {2307}},
        {[&] { qxChainSawTool(holder, 0, 0, 1, 100, 0, 500, 300, 80, qxMetric); }, {2300, 2302}},
        {[&] { qxGenericSawingTool(solid, 5, qxMetric); }, {}},
    };
    for (const auto& c : cases) EXPECT_EQ(GetFailures(c.create), c.failures) << &c - cases;

    // Only the first code is compared. If nothing was reported, at(0) throws and the test fails as
    // well.
    EXPECT_EQ(GetFailures([&] { qxGenericSawingTool(wrong, 5, qxMetric); }).at(0), 2300u);
    qxChainSawTool saw;
    EXPECT_EQ(GetFailures([&] { saw.ReplaceHolder(wrong); }).at(0), 2300u);
    // A refused holder must leave the tool exactly as it was.
    EXPECT_TRUE(saw == qxChainSawTool());
    saw.ReplaceHolder(holder);
    EXPECT_TRUE(saw.GetHolder() == holder && saw.GetBladeLength() == 500);
}

// The defaults form a valid tool, so a test names only the values it wants to change. Designated
// initialisers have to follow the order of the members.
struct Diamond {
    double radius = 0.5, includedAngle = 60;
    int clearanceType = 0;
    double clearanceAngle = 25, rakeAngle = -15;
    int midPlaneOption = 0;
    double length = 4, width = 2, thickness = 1;

    qxOpticDiamondTool Create() const {
        return {holder,    arbor,          radius, includedAngle, clearanceType, clearanceAngle,
                rakeAngle, midPlaneOption, length, width,         thickness,     qxMetric};
    }
};

TEST(OpticDiamondTool, WrongShapesTellTheReason) {
    // The code can depend on the combination: midPlaneOption = 1 gives 3410 with clearance type 0
    // but 2141 with type 1. A rake of -70 with length 40 and width 10 is refused for type 0 and
    // accepted for type 1.
    const struct {
        Diamond diamond;
        Codes failures;
    } cases[] = {
        {{}, {}},
        {{.clearanceType = 1}, {}},
        {{.radius = 0}, {3400}},
        {{.radius = nan}, {3400}},
        {{.includedAngle = 90}, {3401}},
        {{.rakeAngle = -90}, {3402}},
        {{.clearanceAngle = -1}, {3403}},
        {{.thickness = 0}, {3404}},
        {{.width = 0.5}, {3407}},
        {{.includedAngle = 10}, {3407}},
        {{.length = 0.5}, {3408}},
        {{.thickness = 3}, {3409}},
        {{.midPlaneOption = 1}, {3410}},
        {{.clearanceType = 1, .midPlaneOption = 1}, {2141}},
        {{.rakeAngle = -70, .length = 40, .width = 10}, {2141}},
        {{.clearanceType = 1, .rakeAngle = -70, .length = 40, .width = 10}, {}},
        {{.clearanceType = 1, .rakeAngle = 64, .length = 60, .width = 30}, {}},
        {{.radius = 0.7,
          .clearanceType = 1,
          .clearanceAngle = 10.6,
          .rakeAngle = 89,
          .length = 17,
          .width = 12,
          .thickness = 4.5},
         {2141}}, // no wedge
    };
    for (const auto& c : cases) EXPECT_EQ(GetFailures([&] { c.diamond.Create(); }), c.failures) << &c - cases;
}

TEST(OpticDiamondTool, ValueAndUnits) {
    const qxOpticDiamondTool tool = Diamond().Create();
    EXPECT_FALSE(tool == Diamond{.clearanceType = 1}.Create());
    // Numbers are compared with a tolerance that lies between 1e-13 and 1e-9.
    EXPECT_TRUE(tool == Diamond{.radius = 0.5 + 1e-13}.Create());
    EXPECT_FALSE(tool == Diamond{.radius = 0.5 + 1e-9}.Create());
    EXPECT_TRUE(IsOpticDiamondTool(tool));

    // The nose's centre is on the rake plane, radius above the tip.
    const double top = std::sin(15 * M_PI / 180) * 0.5 / std::cos(15 * M_PI / 180);
    // The top is at 0.5 * tan(15 degrees), about 0.134, and the thickness of 1 reaches down from
    // there to about -0.866. The width of 2 gives y and the length of 4 gives z.
    ExpectNear(tool.GetBoundingBox(qxCuttingPartFlag), Box({top - 1, -1, 0}, {top, 1, 4}));
    ExpectNear(tool.GetBoundingBox(qxNonCuttingPartFlag), Box({top - 1, -1, 0}, {top, 1, 4}));
    // The length of 4 and the arbor's 10 put the holder at 14; its height of 30 ends at 44.
    ExpectNear(tool.GetBoundingBox(qxHolderFlag), Box({-20, -20, 14}, {20, 20, 44}));

    qxOpticDiamondTool inch;
    inch = tool;
    inch.SetUnits(qxInch, false);
    EXPECT_DOUBLE_EQ(inch.GetRadius(), 0.5 / 25.4);
    EXPECT_EQ(inch.GetIncludedAngle(), 60);
    EXPECT_DOUBLE_EQ(inch.GetPartsHeight(qxAllPartsFlag), 44 / 25.4);
    qxOpticDiamondTool copy;
    // The target is a default tool, so the units must come along with the numbers.
    copy = inch;
    EXPECT_EQ(copy.GetUnits(), qxInch);
}

// The clearance surface goes through the tip. Its generators lie on it, its normals and its equation agree,
// and an offset is a distance.
TEST(OpticDiamondGeometry, ClearanceSurface) {
    // The fixed seed makes the engine repeat its sequence, so a failing shape can be reproduced.
    std::mt19937 random(1);
    std::uniform_real_distribution<> any(0, 1);
    int accepted = 0;
    for (int i = 0; i < 20000; ++i) {
        // Braced initialisers are evaluated from left to right, so the members draw their numbers
        // in a fixed order. The two remainders of i run through the four combinations of clearance
        // type and mid-plane option.
        const Diamond diamond{.radius = 0.1 + any(random),
                              .includedAngle = 5 + 84 * any(random),
                              .clearanceType = i % 2,
                              .clearanceAngle = 40 * any(random),
                              .rakeAngle = 120 * any(random) - 60,
                              .midPlaneOption = i / 2 % 2,
                              .length = 20 * any(random),
                              .width = 5 * any(random),
                              .thickness = 3 * any(random)};
        // Many random shapes are impossible. The constructor itself sorts them out, and the count
        // at the end makes sure that enough remain.
        if (!GetFailures([&] { diamond.Create(); }).empty()) continue;
        ++accepted;
        const qxOpticDiamondTool tool = diamond.Create();
        const qxOpticDiamondGeometry::ClearanceSurface surface(tool);
        // Evaluates the quadratic form with the point extended by a fourth coordinate of 1. The
        // result is zero for a point on the surface and isn't a distance.
        const auto evaluate = [](const qxMatrix<double, 4, 4>& q, const Point& p) {
            const double x[]{p.x, p.y, p.z, 1};
            double sum = 0;
            for (int row = 0; row < 4; ++row)
                for (int column = 0; column < 4; ++column) sum += x[row] * q(row, column) * x[column];
            return sum;
        };
        const double offset = 0.05 * any(random), angle = 2 * any(random) - 1;
        // The same angle on the offset surface and on the original one, so that the two points can
        // be compared.
        const auto inner = surface.GetGenerator(angle, offset), outer = surface.GetGenerator(angle, 0);
        // The terms of the equation grow with the squares of the centre and the radius. Dividing
        // by this makes the tolerance relative; the 1 keeps the divisor from getting close to
        // zero.
        const double scale = 1 + Dot(surface.centre, surface.centre) + surface.radius * surface.radius;
        ASSERT_NEAR(evaluate(surface.GetQuadric(0), {0, 0, 0}) / scale, 0, 1e-12);
        // A step of 0.3 along the generator has to stay on the surface, which tests its direction
        // and not just its point.
        ASSERT_NEAR(evaluate(surface.GetQuadric(offset), inner.point + 0.3 * inner.direction) / scale, 0,
                    1e-12);
        ASSERT_NEAR(Dot(inner.direction, inner.normal), 0, 1e-12);
        // Projected on the unit normal, the way from the inner to the outer point must be the
        // offset itself. The sign counts: the normal points from the offset surface towards the
        // original one.
        ASSERT_NEAR(Dot(outer.point - inner.point, outer.normal) / std::sqrt(Dot(outer.normal, outer.normal)),
                    offset, 1e-12);
        for (const auto& plane : qxOpticDiamondGeometry::ComputePlanes(tool, surface, offset)) {
            ASSERT_NEAR(Dot(plane.normal, plane.normal), 1, 1e-12);
            ASSERT_TRUE(std::isfinite(plane.offset));
        }
    }
    EXPECT_GT(accepted, 1000);
}

TEST(RavlinTool, NumbersAndBoxes) {
    const std::array<double, 8> numbers{10, 7, 2, 30, 0, 0, 50, 40};
    const qxRavlinTool tool(holder, arbor, numbers, qxMetric);
    EXPECT_EQ(tool.GetBoundingBox(qxCuttingPartFlag), Box({-10, -5, 0}, {0, 5, 30}));
    EXPECT_EQ(tool.GetBoundingBox(qxHolderFlag), Box({-20, -20, 40}, {20, 20, 70}));
    EXPECT_TRUE(IsRavlinTool(tool));

    // Parameters are numbered from 1. Changing any of the eight by 1e-9 must already make the
    // tools unequal.
    for (int number = 1; number <= 8; ++number) {
        qxRavlinTool other(tool);
        EXPECT_TRUE(other == tool);
        other.SetParameter(number, other.GetParameter(number) + 1e-9);
        EXPECT_FALSE(other == tool) << number;
    }

    // The same tool with parameters 5 and 6 set to angles, which changes the box in x and y but
    // not its height.
    qxRavlinTool inclined(holder, arbor, {10, 7, 2, 30, 45, 60, 50, 40}, qxMetric);
    ExpectNear(inclined.GetBoundingBox(qxCuttingPartFlag), Box({-5, -35, 0}, {0, 35, 30}));
    inclined.SetUnits(qxInch, false);
    // These are lengths and follow the units, while the angles 5 and 6 keep their values.
    for (const auto& [number, metric] : {std::pair(1, 10.0), {3, 2.0}, {4, 30.0}, {7, 50.0}, {8, 40.0}})
        EXPECT_DOUBLE_EQ(inclined.GetParameter(number) * 25.4, metric) << number;
    EXPECT_EQ(inclined.GetParameter(5), 45);
    EXPECT_EQ(inclined.GetParameter(6), 60);
    // Cutting part 30, arbor 10 and holder 30.
    EXPECT_DOUBLE_EQ(inclined.GetPartsHeight(qxAllPartsFlag), 70 / 25.4);
}

} // namespace
