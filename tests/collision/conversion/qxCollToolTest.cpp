/*
 * Checks that tool definitions become collision solids of the right size, with and without
 * offsets, clearance angles, clipping and cone extensions. Most tests build a qxCollTool from a
 * mill and a qxCollToolInfo, then compare the widest radius found at a height with a value from
 * geometry or from the outline of the same tool without offsets. MakeEachMill supplies the tools
 * that several tests share, and they pick single ones by name. Bores and meshes can't be judged by
 * their outer radius, so those tests look for collisions instead.
 */
#include "collision/conversion/qxCollTool.h"

#include "collision/solid/Factories.h"
#include "geometry/mesh/qxMeshFactory.h"
#include "tests/Thrown.h"
#include "tests/collision/primitives/Outline.h"
#include "tools/qxBarrelAdvancedMill.h"
#include "tools/qxDrills.h"
#include "tools/qxGenericRevolvedTool.h"
#include "tools/qxMeshSolidDefinition.h"
#include "tools/qxRevolvedSolidDefinition.h"
#include "tools/qxSpecialTools.h"

#include <gtest/gtest.h>
#include <numbers>

using namespace cc;

namespace {

const auto Metric = measures::qxMetric;
const qxTolerance Tolerance(Metric, 0.01);
// The 40 is a diameter: on a tool that sticks out by 50, this holder has a radius of 20 from 50 to
// 55.
const cadcam::qxHolder Holder = cadcam::CreateHolderDefinition(40, 5, Metric);
const cadcam::qxArbor NoArbor(Metric);

// One offset serves all three directions of each part; above zero it grows the tool, below zero it
// shrinks it. The extender is switched off, and a test that wants one has to switch it on and give
// its length.
qxCollToolInfo MakeInfo(double offset) {
    const qxCollToolPartInfo part{Tolerance, {offset, offset, offset}, true};
    qxCollToolInfo info{{part, part, part, part, part}};
    info.parts[qxExtender].isActive = false;
    return info;
}

// Takes the widest solid of all parts at this height, since neighbouring solids may overlap. The
// start value of -1 stays if none is there, so that a gap differs from a solid that ends in a
// point of radius 0. A narrow solid inside a wider one goes unnoticed.
double MeasureToolRadius(qxCollTool& tool, double height) {
    double radius = -1;
    for (unsigned part = 0; part < qxCollToolPartCount; ++part)
        for (auto& list : tool.GetPart(qxCollToolPartIndex(part)).lists)
            radius = std::max(radius, MeasureRadius(list, height));
    return radius;
}

// They stand from 0 to 55, with the holder above 50.
using Tools = std::vector<std::pair<const char*, std::unique_ptr<cadcam::qxTool>>>;
// The names serve as keys: the tests below look tools up by them, so a name that changes here has
// to change there too. A tool added here is also run through OffsetToolsFollowTheParallelBody,
// which relies on its standing between 0 and 55.
Tools MakeEachMill() {
    using namespace cadcam;
    // A shoulder has the diameter of the neck and the height where it is reached. Behind flutes
    // that end at 20 with a radius of 5, the narrow one tapers to 4 at 25, with 4.5 half way. If
    // that height equals the end of the flutes, there is a sudden step instead.
    const qxShoulder narrow(8, 25, Metric), wide(14, 25, Metric);
    Tools tools;
    // The parameter keeps the mill's own type, and the copy is made with it. A copy made as a
    // plain qxTool would lose what makes it this kind of mill.
    const auto add = [&tools](const char* name, auto tool) {
        tools.emplace_back(name, std::make_unique<decltype(tool)>(tool));
    };
    add("end mill", qxEndMill(10, Holder, 50, 20, NoArbor, Metric));
    add("end mill with a narrow neck", qxEndMill(10, Holder, 50, 20, NoArbor, narrow, Metric));
    add("end mill with a sudden shank",
        qxEndMill(10, Holder, 50, 20, NoArbor, qxShoulder(14, 20, Metric), Metric));
    add("bull mill with a thin shank",
        qxBullMill(10, Holder, 50, 20, NoArbor, 2, qxShoulder(6, 21, Metric), Metric));
    add("end mill with a wide shank", qxEndMill(10, Holder, 50, 20, NoArbor, wide, Metric));
    add("bull mill", qxBullMill(10, Holder, 50, 20, NoArbor, 2, Metric));
    add("ball mill", qxSpherMill(10, Holder, 50, 20, NoArbor, Metric));
    add("taper mill", qxTaperMill(10, Holder, 50, 20, NoArbor, 1, 10, qxGivenCornerRadius, Metric));
    add("sharp taper mill", qxTaperMill(10, Holder, 50, 20, NoArbor, 0, 10, qxNoCornerRadius, Metric));
    add("taper mill with short flutes",
        qxTaperMill(20, Holder, 50, 2, NoArbor, 8, 10, qxGivenCornerRadius, narrow, Metric));
    add("dovetail mill", qxDoveMill(10, Holder, 50, 5, NoArbor, 0.5, 20, qxGivenCornerRadius, Metric));
    add("lollipop mill", qxLolMill(10, Holder, 50, 20, NoArbor, 6, Metric));
    add("lollipop mill with a neck", qxLolMill(10, Holder, 50, 20, NoArbor, 6, wide, Metric));
    add("slot mill",
        qxSlotMill(30, Holder, 6, NoArbor, 1, 2, qxGivenCornerRadius, 50, qxShoulder(12, 6, Metric), Metric));
    add("sharp slot mill",
        qxSlotMill(30, Holder, 6, NoArbor, 0, qxNoCornerRadius, 50, qxShoulder(12, 6, Metric), Metric));
    add("face mill", qxFaceMill(30, Holder, 50, 20, NoArbor, 1, 40, 45, qxGivenCornerRadius, Metric));
    add("face mill with a thin shank", qxFaceMill(30, Holder, 50, 20, NoArbor, 1, 40, 45, qxGivenCornerRadius,
                                                  qxShoulder(22, 20, Metric), Metric));
    add("sharp face mill", qxFaceMill(30, Holder, 50, 20, NoArbor, 0, 40, 45, qxNoCornerRadius, Metric));
    add("chamfer mill", qxChamferMill(4, Holder, 50, 20, NoArbor, 0, 60, 20, qxNoCornerRadius, Metric));
    add("chamfer mill with a thin shank",
        qxChamferMill(4, Holder, 50, 2, NoArbor, 0, 60, 20, qxNoCornerRadius, narrow, Metric));
    add("chamfer mill whose shank begins beside its taper",
        qxChamferMill(4, Holder, 50, 2, NoArbor, 0, 60, 20, qxNoCornerRadius, qxShoulder(24, 3, Metric),
                      Metric));
    add("drill", qxDrill(10, Holder, 50, 40, NoArbor, 118, Metric));
    // Flutes may end below the widest place of the tip.
    add("ball mill with short flutes", qxSpherMill(10, Holder, 50, 2, NoArbor, Metric));
    add("drill with short flutes", qxDrill(10, Holder, 50, 1, NoArbor, 90, Metric));
    add("face mill with short flutes",
        qxFaceMill(30, Holder, 50, 2, NoArbor, 0, 40, 45, qxNoCornerRadius, Metric));
    add("lollipop mill with short flutes", qxLolMill(10, Holder, 50, 1, NoArbor, 8, Metric));
    add("slender drill", qxDrill(10, Holder, 50, 40, NoArbor, 60, Metric));
    add("centre drill", qxCtrDrill(10, Holder, 50, 20, NoArbor, 118, 60, 3, 5, Metric));
    add("centre drill with a long tip", qxCtrDrill(10, Holder, 50, 20, NoArbor, 60, 60, 6, 1, Metric));
    add("reamer", qxReamer(10, Holder, 50, 40, NoArbor, Metric, 0.2));
    add("reamer with short flutes", qxReamer(10, Holder, 50, 1, NoArbor, Metric, 0.6));
    add("barrel mill", qxBarrelMill(10, 20, Holder, 50, 18, NoArbor, 0.1, 12, Metric));
    add("sharp barrel mill", qxBarrelMill(10, 20, Holder, 50, 18, NoArbor, 0, 12, Metric));
    add("tangent barrel mill", qxBarrelTangentMill(16, 80, 3, Holder, 50, 30, NoArbor, Metric));
    add("taper barrel mill", qxBarrelTaperMill(16, 20, 4, 500, 8, 0, Holder, 50, 20, NoArbor, Metric));
    add("flat taper barrel mill", qxBarrelTaperMill(16, 20, 2, 250, 1, 4, Holder, 50, 20, NoArbor, Metric));
    add("barrel section mill",
        qxBarrelBarrSecMill(16, 0.8, 20, 0.8, 20, 7.25, Holder, 50, 9.5, NoArbor, Metric));
    add("double-profile mill", qxBarrelDProfMill(20, 20, 1.9, 20, Holder, 50, 10, NoArbor, Metric));
    add("double-profile mill with a thin shank",
        qxBarrelDProfMill(25.5, 118, 5, 44.5, Holder, 50, 7, NoArbor, qxShoulder(17, 7.5, Metric), Metric));
    add("lens mill", qxBarrelLensMill(10, Holder, 50, 20, NoArbor, 1, 10, Metric));
    add("lens mill with short flutes", qxBarrelLensMill(10, Holder, 50, 0.5, NoArbor, 1, 10, Metric));
    add("convex-tip mill", qxConvexTipMill(10, Holder, 50, 20, NoArbor, 1, 10, 1, Metric));
    add("convex-tip mill without an edge", qxConvexTipMill(10, Holder, 50, 20, NoArbor, 1, 4.1, 0.9, Metric));
    add("sharp convex-tip mill", qxConvexTipMill(10, Holder, 50, 20, NoArbor, 0, 10, 0, Metric));
    const auto addHolder = [&add](const char* name, const std::vector<qxTPoint2d<double>>& profile) {
        // These tools stick out by only 30, and their holders are 25 high, so they too end at 55.
        add(name, qxEndMill(10, CreateHolderDefinition(profile, Metric), 30, 20, NoArbor, Metric));
    };
    addHolder("stepped holder", {{10, 0}, {12, 3}, {12, 8}, {20, 8}, {20, 11}, {15, 15}, {15, 25}});
    std::vector<qxTPoint2d<double>> wave;
    // The angle runs to 6, not quite a full turn, so the radius swings between 12 and 18 over a
    // hundred short pieces. They lean both outwards and inwards, which tries the joints between
    // many thin solids.
    for (int i = 0; i <= 100; ++i) wave.emplace_back(15 + 3 * std::sin(0.06 * i), 0.25 * i);
    addHolder("curved holder", wave);
    // The axial position is the height of the arc's centre, and so of the widest place. With 8,
    // the expected arc below has its centre at (-2, 8); 1.3 puts the widest place close to the
    // corner at the tip.
    const auto makeAdvanced = [](double axialPosition, std::uint32_t cornerRadiusType) {
        qxBarrelAdvancedMill::AxialPositionDefinition axial;
        axial.SetValue(axialPosition);
        return qxBarrelAdvancedMill(qxBarrelAdvancedMill::FluteHeightDefinition(), axial,
                                    qxBarrelAdvancedMill::RadialPositionDefinition(), cornerRadiusType, 1, 50,
                                    12, Holder, NoArbor, Metric);
    };
    add("advanced barrel mill", makeAdvanced(8, qxGivenCornerRadius));
    add("advanced barrel mill that is widest near its tip", makeAdvanced(1.3, qxGivenCornerRadius));
    add("sharp advanced barrel mill", makeAdvanced(8, qxNoCornerRadius));
    return tools;
}

} // namespace

// Calculated from the drawings.
TEST(CollTool, ToolsHaveTheirShapes) {
    const double tan10 = std::tan(10 * std::numbers::pi / 180), cos10 = std::cos(10 * std::numbers::pi / 180);
    // The arc of radius 12 about -2 gives a greatest radius of 10. At the end of the flutes, 18,
    // it has to meet the shank's radius of 5, which is 7 from the centre. As 12² - 7² is 95, the
    // centre lies √95 lower, at about 8.25.
    const double barrelCenter = 18 - std::sqrt(95);
    // Gives the outer crossing of a circle at a height. A centre below zero lies beyond the axis,
    // as it does for barrels: a radius of 20 about -10 leaves 10 at the widest place. The height
    // must be within the circle, or the root is not a number.
    const auto getArcRadius = [](double height, double center, double centerHeight, double radius) {
        return center + std::sqrt(radius * radius - (height - centerHeight) * (height - centerHeight));
    };
    const struct {
        // As a std::string this is compared by its characters when the tool is looked up. Two
        // plain character pointers would be compared by address.
        std::string name;
        // Pairs of a height and the radius there, kept off the steps, where rounding would decide
        // which solid is met. The bull mill's corner of radius 2 has its centre at (3, 2), so at
        // 0.4 the radius is 3 + √(4 - 1.6²) = 4.2. Above the holder, at 56, -1 is expected.
        std::vector<std::pair<double, double>> radii;
    } cases[] = {
        {"end mill", {{0.1, 5}, {49, 5}, {51, 20}, {54, 20}, {56, -1}}},
        {"end mill with a narrow neck", {{19, 5}, {22.5, 4.5}, {26, 4}, {49, 4}}},
        {"end mill with a sudden shank", {{19, 5}, {21, 7}}},
        {"bull mill", {{0.4, 3 + std::sqrt(4 - 1.6 * 1.6)}, {2, 5}, {19, 5}}},
        {"ball mill", {{1, 3}, {5, 5}, {19, 5}}},
        // The side touches the corner, whose centre is at (4, 1).
        {"taper mill", {{1, 4 + 1 / cos10}, {11, 4 + 1 / cos10 + 10 * tan10}}},
        {"sharp taper mill", {{10, 5 + 10 * tan10}}},
        {"taper mill with short flutes", {{16.5 - 4 * tan10 * cos10, 3 + 4 * cos10}, {26, 4}}},
        {"lollipop mill", {{1, 3}, {5, 5}, {10, 3}, {19, 3}}},
        {"slot mill", {{0.4, 14.8}, {3, 15}, {5.2, 13 + std::sqrt(4 - 1.2 * 1.2)}, {7, 6}, {49, 6}}},
        {"sharp slot mill", {{0.1, 15}, {5.9, 15}, {7, 6}}},
        {"face mill", {{0.2, 15.6}, {3, 15 + std::sqrt(2.0) + 2}, {10, 20}, {19, 20}, {21, 20}, {49, 20}}},
        {"face mill with a thin shank", {{19, 20}, {21, 11}, {49, 11}}},
        {"sharp face mill", {{3, 18}, {10, 20}}},
        {"chamfer mill", {{1, 2 + std::sqrt(3.0)}, {10, 10}}},
        {"chamfer mill with a thin shank",
         {{4, 2 + 4 * std::sqrt(3.0)}, {12.5 + 4 / std::sqrt(3.0), 7}, {26, 4}}},
        {"chamfer mill whose shank begins beside its taper", {{2.5, 2 + 2.5 * std::sqrt(3.0)}, {3.1, 12}}},
        {"drill", {{1, std::tan(59 * std::numbers::pi / 180)}, {10, 5}}},
        {"ball mill with short flutes", {{2.5, std::sqrt(25 - 2.5 * 2.5)}, {5.1, 5}}},
        {"lollipop mill with short flutes", {{1.5, std::sqrt(25 - 3.5 * 3.5)}, {12, 4}}},
        {"drill with short flutes", {{3, 3}, {5.1, 5}}},
        {"face mill with short flutes", {{3, 18}, {5.1, 20}}},
        {"centre drill", {{3, 1.5}, {6, 1.5 + std::tan(std::numbers::pi / 6)}, {15, 5}}},
        {"centre drill with a long tip",
         {{3, std::sqrt(3.0)}, {3 * std::sqrt(3.0) + 1, 3 + 1 / std::sqrt(3.0)}}},
        {"reamer", {{0.5, 4.5}, {10, 5}}},
        {"reamer with short flutes", {{2, 4}, {3.1, 5}}},
        {"barrel mill",
         {{4, getArcRadius(4, -2, barrelCenter, 12)}, {17, getArcRadius(17, -2, barrelCenter, 12)}}},
        {"sharp advanced barrel mill",
         {{0.1, getArcRadius(0.1, -2, 8, 12)}, {10, getArcRadius(10, -2, 8, 12)}}},
        {"barrel section mill", {{3, getArcRadius(3, -10, 7.25, 20)}, {8, getArcRadius(8, -10, 7.25, 20)}}},
        {"double-profile mill", {{0.5, getArcRadius(0.5, 0, 20, 20)}, {5, getArcRadius(5, -10, 10, 20)}}},
        {"double-profile mill with a thin shank", {{8, 8.5}}},
        {"lens mill", {{0.5, getArcRadius(0.5, 0, 10, 10)}, {10, 5}}},
        {"lens mill with short flutes", {{0.8, getArcRadius(0.8, 0, 10, 10)}, {2, 5}}},
        {"convex-tip mill", {{0.5, getArcRadius(0.5, 1, 10, 10)}, {10, 5}}},
        {"convex-tip mill without an edge", {{1, getArcRadius(1, 0.9, 4.1, 4.1)}, {5, 5}}},
    };
    const Tools tools = MakeEachMill();
    for (const auto& c : cases) {
        const auto tool = std::ranges::find(tools, c.name, &Tools::value_type::first);
        // Stops here if the name is unknown, because the next line already uses the tool found.
        ASSERT_NE(tool, tools.end()) << c.name;
        qxCollTool converted(*tool->second, MakeInfo(0));
        for (const auto& [height, radius] : c.radii)
            EXPECT_NEAR(MeasureToolRadius(converted, height), radius, 1e-4) << c.name << " at " << height;
    }
}

// What the contact solver can't hold is left out, and not the whole part with it.
TEST(CollTool, MillsMayHaveNextToNothingOfACorner) {
    const auto measure = [](const qxTool& tool, double height) {
        qxCollTool converted(tool, MakeInfo(0));
        return MeasureToolRadius(converted, height);
    };
    const double tan30 = std::tan(std::numbers::pi / 6);
    // A corner this small must act like a sharp edge. The leaning sides then start from the radius
    // 5 at the height 0, and at 1 they have moved by tan 30°, about 0.58: outwards on the taper
    // and face mills, inwards on the dovetail mill.
    for (const double trace : {2e-15, 1e-10}) { // as rounding leaves them
        const std::uint32_t given = cadcam::qxGivenCornerRadius;
        EXPECT_NEAR(measure(cadcam::qxBullMill(10, Holder, 50, 20, NoArbor, trace, Metric), 1), 5, 1e-6);
        EXPECT_NEAR(measure(cadcam::qxTaperMill(10, Holder, 50, 20, NoArbor, trace, 30, given, Metric), 1),
                    5 + tan30, 1e-6);
        EXPECT_NEAR(measure(cadcam::qxDoveMill(10, Holder, 50, 5, NoArbor, trace, 30, given, Metric), 1),
                    5 - tan30, 1e-6);
        EXPECT_NEAR(measure(cadcam::qxFaceMill(10, Holder, 50, 20, NoArbor, trace, 20, 30, given, Metric), 1),
                    5 + tan30, 1e-6);
        EXPECT_NEAR(measure(cadcam::qxSlotMill(30, Holder, 6, NoArbor, trace, given, 50,
                                               cadcam::qxShoulder(12, 6, Metric), Metric),
                            1),
                    15, 1e-6);
        // The tip is 5 long and has next to no width. At 6 the cone of 60 degrees above it has
        // opened over a height of 1, which gives tan 30° again.
        EXPECT_NEAR(measure(cadcam::qxCtrDrill(10, Holder, 50, 20, NoArbor, 118, 60, trace, 5, Metric), 6),
                    tan30, 1e-4);
    }
    // The side goes on as flat as the tip.
    EXPECT_NEAR(measure(cadcam::qxFaceMill(30, Holder, 50, 20, NoArbor, 1, 30, 90,
                                           cadcam::qxGivenCornerRadius, Metric),
                        0.1),
                15, 1e-6);
    // Between the corners there is hardly anything left of the lens.
    EXPECT_NEAR(measure(cadcam::qxBarrelLensMill(10, Holder, 50, 20, NoArbor, 4.99999, 900, Metric), 1), 3,
                1e-4);
}

// The ball is as wide as the mill, and the corners are as high as the flutes or higher.
TEST(CollTool, MillsMayLackTheirSides) {
    qxCollTool ball(cadcam::qxBarrelTangentMill(10, 80, 5, Holder, 50, 20, NoArbor, Metric), MakeInfo(0.5));
    EXPECT_NEAR(MeasureToolRadius(ball, 10), 5.5, 1e-6);
    // The corner is as high as the flutes, 2, and its centre is at (3, 2), so at half that height
    // the radius is 3 + √(4 - 1). The same mill turned into an advanced barrel mill has to give
    // the same result.
    const cadcam::qxBarrelMill disc(10, 10, Holder, 50, 2, NoArbor, 2, 30, Metric);
    qxCollTool barrel(disc, MakeInfo(0)), advanced(*disc.ToBarrelAdvancedMill(), MakeInfo(0));
    for (qxCollTool* tool : {&barrel, &advanced})
        EXPECT_NEAR(MeasureToolRadius(*tool, 1), 3 + std::sqrt(3.0), 1e-6);
    const cadcam::qxChamferMill chamfer(30, Holder, 50, 2, NoArbor, 4, 20, 40, cadcam::qxGivenCornerRadius,
                                        Metric);
    qxCollTool corner(chamfer, MakeInfo(0));
    const double angle = 20 * std::numbers::pi / 180;
    // The side leans outwards by 20 degrees from the radius 15 at the height 0. The corner's
    // centre is 4 above the floor and 4 away from that side, which puts it at about 12.2. At the
    // height 1 it is 3 below the centre, and √(16 - 9) is added.
    const double center = 15 - 4 * (std::cos(angle) - std::tan(angle) * (1 - std::sin(angle)));
    EXPECT_NEAR(MeasureToolRadius(corner, 1), center + std::sqrt(7.0), 1e-6);

    const cadcam::qxFaceMill face(30, Holder, 50, 1, NoArbor, 5, 45, 10, cadcam::qxGivenCornerRadius, Metric);
    qxCollTool grown(face, MakeInfo(0.5));
    // The corner of radius 5 about (15, 5) has grown to 5.5. At 2.5 below its centre that leaves
    // √(5.5² - 2.5²), which is √24.
    EXPECT_NEAR(MeasureToolRadius(grown, 2.5), 15 + std::sqrt(24.0), 1e-3);
}

// The arc reaches the upper diameter at 15.97.
TEST(CollTool, BarrelsReachUpToTheEndOfTheirFlutes) {
    const cadcam::qxBarrelBarrSecMill mill(16, 0.8, 20, 0.8, 20, 7.25, Holder, 50, 18, NoArbor, Metric);
    qxCollTool tool(mill, MakeInfo(0));
    // The last three heights lie between 15.97 and the end of the flutes at 18. The arc must go on
    // inwards there, down to about 7.17 at 17.5, and not stop at the shank's radius of 8.
    for (const double height : {15.0, 16.0, 16.5, 17.5})
        EXPECT_NEAR(MeasureToolRadius(tool, height), std::sqrt(400 - (height - 7.25) * (height - 7.25)) - 10,
                    1e-4)
            << height;
}

// The ring of the upper corner would reach below the tip.
TEST(CollTool, BarrelsStandOnTheirTips) {
    const cadcam::qxBarrelTaperMill mill(16, 30, 0.5, 100, 6, 12, Holder, 50, 20, NoArbor, Metric);
    qxCollTool tool(mill, MakeInfo(0));
    // As the widest solid is measured, any piece that hangs below the tip would show here, however
    // small its part of the tool.
    EXPECT_EQ(MeasureToolRadius(tool, -0.1), -1);
    EXPECT_NEAR(MeasureToolRadius(tool, 4.5), 8, 1e-3);
}

// A safety distance holds everywhere, and a depth threshold counts what is really that deep.
TEST(CollTool, OffsetToolsFollowTheParallelBody) {
    constexpr double Distance = 0.5;
    for (const auto& [name, tool] : MakeEachMill()) {
        qxCollTool plain(*tool, MakeInfo(0)), grown(*tool, MakeInfo(Distance)),
            shrunk(*tool, MakeInfo(-Distance));
        // The outline is sampled from the tool without offsets, so this test compares the offset
        // solids with the plain ones and leaves the plain shapes to ToolsHaveTheirShapes. It
        // reaches to 56, past the top of the tools at 55, so that their upper faces belong to it.
        const Outline outline(0, 56,
                              [&plain = plain](double height) { return MeasureToolRadius(plain, height); });
        // Starts and ends beyond the grown tool, which reaches from -0.5 to 55.5, so that solids
        // that stand out at either end are found too.
        for (double height = -1; height < 57; height += 0.13) {
            // The grown tool may not be smaller than this, or a collision could be missed. The
            // upper limit below uses 1.42, just over √2: where two faces at a right angle both
            // move by 0.5, their sharp edge ends up 0.71 away from the old one.
            const double outer = outline.GetGrown(height, Distance);
            const double grownRadius = MeasureToolRadius(grown, height);
            EXPECT_GT(grownRadius, outer - 0.01) << name << " at " << height;
            // At most, edges stay sharp.
            EXPECT_LE(grownRadius, outline.GetGrown(height, 1.42 * Distance)) << name << " at " << height;

            // A step may end up to one distance too low or too high in the shrunk tool. The radius
            // therefore only has to reach the smallest of the three values half a unit below, at,
            // and half a unit above the height.
            const auto getInner = [&](double shift) { return outline.GetShrunk(height + shift, Distance); };
            const double shrunkRadius = MeasureToolRadius(shrunk, height);
            EXPECT_LT(shrunkRadius, getInner(0) + 0.02) << name << " at " << height;
            // Steps lose their inner corners.
            EXPECT_GT(shrunkRadius, std::min({getInner(-Distance), getInner(0), getInner(Distance)}) - 0.15)
                << name << " at " << height;
        }
    }
}

// Sides that lean differently move apart, and arcs reach further down.
TEST(CollTool, WideMarginsHaveNoGaps) {
    constexpr double Distance = 3;
    // From the end of the flutes to 33.5 the radius goes from 15 to 14.75, so the solid above
    // leans slightly while the flutes stand straight. Moved by 3, their sides no longer meet by
    // themselves.
    const cadcam::qxBullMill leaning(30, Holder, 50, 25, NoArbor, 14.5,
                                     cadcam::qxShoulder(29.5, 33.5, Metric), Metric);
    const cadcam::qxBarrelTaperMill barrel(16, 30, 2, 250, 1, 4, Holder, 50, 20, NoArbor, Metric);
    // The list needs its type spelled out, as no common type is deduced from pointers to two
    // different classes.
    for (const cadcam::qxTypedRevolvedTool* mill :
         std::initializer_list<const cadcam::qxTypedRevolvedTool*>{&leaning, &barrel}) {
        qxCollTool plain(*mill, MakeInfo(0)), grown(*mill, MakeInfo(Distance));
        // The outline ends at 40, below the holder, and the heights at 36, so a distance of 3
        // never reaches the place where it was cut off.
        const Outline outline(0, 40, [&](double height) { return MeasureToolRadius(plain, height); });
        // The step is small because a gap between two solids can be very low. The check is an
        // assertion, so one gap ends the test instead of filling the output.
        for (double height = -2.9; height < 36; height += 0.0137)
            ASSERT_GT(MeasureToolRadius(grown, height), outline.GetGrown(height, Distance) - 0.03)
                << mill->GetDiameter() << " at " << height;
    }
}

// Every point of the tool's section turns about its lowest edge; what comes out is as wide as the outermost.
TEST(CollTool, ClearanceHoldsTheTiltedTool) {
    constexpr double Degrees = 2;
    const double cosine = std::cos(Degrees * std::numbers::pi / 180),
                 sine = std::sin(Degrees * std::numbers::pi / 180);
    const struct {
        std::string name;
        // The tools turn about their lowest edge, or about the centre of the arc they stand on:
        // (5, 0) for the end mill, (3, 2) for the bull mill's corner, and the middle of the ball
        // for the ball mill.
        double centerRadius, centerHeight;
    } cases[] = {{"end mill", 5, 0},  {"bull mill", 3, 2},
                 {"ball mill", 0, 5}, {"end mill with a sudden shank", 5, 0},
                 {"drill", 0, 0},     {"sharp slot mill", 15, 0}};
    const Tools tools = MakeEachMill();
    for (const auto& c : cases) {
        const auto& tool = *std::ranges::find(tools, c.name, &Tools::value_type::first)->second;
        qxCollToolOptions options;
        options.clearanceAngle = Degrees;
        qxCollTool plain(tool, MakeInfo(0)), tilted(tool, MakeInfo(0), options);

        constexpr double Cell = 0.1;
        // Holds the greatest radius found in each slice 0.1 high, from -2 to 78. Starting below
        // zero leaves room for points outside the centre, which sink when they turn. A slice that
        // no point reaches keeps -1, as MeasureToolRadius does for a gap.
        std::vector<double> widest(800, -1);
        for (double height = 0.005; height < 55; height += 0.01) {
            const double outer = MeasureToolRadius(plain, height);
            // Steps get shorter towards the outside, from a fifth of the way left down to 0.02.
            // The outermost points decide the result, so the inner ones may be sparse; with a
            // radius of 20 the first step is 4.
            for (double x = 0; x < outer; x += std::max(0.02, 0.2 * (outer - x))) {
                const double dx = x - c.centerRadius, dy = height - c.centerHeight;
                // Turns the point outwards above the centre. For the end mill, the point (5, 50)
                // goes to a radius of 5 + 50 sin 2°, about 6.74, and sinks a little, to 49.97.
                const double y = c.centerHeight + cosine * dy - sine * dx;
                auto& cell = widest.at(std::size_t((y + 2) / Cell));
                cell = std::max(cell, c.centerRadius + cosine * dx + sine * dy);
            }
        }
        // Measures in the middle of each slice and allows for its two neighbours, since next to a
        // step either radius may be the right one. The first and the last slice have just one
        // neighbour and are left out.
        for (std::size_t i = 1; i + 1 < widest.size(); ++i) {
            const double radius = MeasureToolRadius(tilted, (double(i) + 0.5) * Cell - 2);
            const auto [low, high] = std::minmax({widest[i - 1], widest[i], widest[i + 1]});
            EXPECT_GT(radius, low - 0.05) << c.name << " at " << double(i) * Cell - 2;
            EXPECT_LT(radius, high + 0.05) << c.name << " at " << double(i) * Cell - 2;
        }
    }
}

TEST(CollTool, TiltedToolsStayWhole) {
    qxCollToolOptions options;
    options.clearanceAngle = 2;
    // Between the flutes and the neck.
    const cadcam::qxEndMill necked(20, Holder, 60, 25, NoArbor, cadcam::qxShoulder(12, 25, Metric), Metric);
    qxCollTool shrunk(necked, MakeInfo(-0.5), options);
    // The shrunk flutes end near this height, and the neck has 5.5 left. Turning by 2 degrees
    // moves it out by about 0.85 up here, so it must still have more than 6; a hole between the
    // two solids would give less.
    EXPECT_GT(MeasureToolRadius(shrunk, 24.95), 6);

    // Some of its solids turn beyond the axis.
    options.clearanceAngle = 10;
    const cadcam::qxBarrelLensMill lens(20, Holder, 40, 10, NoArbor, 9, 40, Metric);
    qxCollTool grown(lens, MakeInfo(1), options);
    // Grown by 1, the shank has a radius of 11 before it is tilted. Leaning outwards it must have
    // more, and a solid lost at the axis must not take it away.
    EXPECT_GT(MeasureToolRadius(grown, 9), 11);

    // The bore closes on its way down.
    const cadcam::qxHolder sleeve =
        cadcam::CreateHolderDefinition({{2, 0}, {20, 0}, {20, 20}, {18, 20}, {2, 0}}, Metric);
    qxCollTool bored(cadcam::qxEndMill(10, sleeve, 50, 20, NoArbor, Metric), MakeInfo(0), options);
    // The holder's outer side has the radius 20 upright, so a larger one shows that the solid with
    // its bore was kept and turned.
    EXPECT_GT(MeasureToolRadius(bored, 60), 20);
}

// A wall that only touches a neck isn't deep in the flutes.
TEST(CollTool, VanishedNecksLeaveAGap) {
    const cadcam::qxEndMill mill(20, Holder, 60, 25, NoArbor, cadcam::qxShoulder(6, 25, Metric), Metric);
    qxCollTool shrunk(mill, MakeInfo(-3.1));
    // Taking 3.1 off leaves 6.9 of the flutes' radius 10 and nothing of the neck's radius 3.
    EXPECT_NEAR(MeasureToolRadius(shrunk, 15), 6.9, 1e-6);
    // The flutes' upper face at 25 sinks to 21.9, so 23 is already free. At 60 there is no holder
    // either: it is 5 high and loses 3.1 at both ends.
    for (const double height : {23.0, 30.0, 45.0, 60.0}) EXPECT_EQ(MeasureToolRadius(shrunk, height), -1);
}

TEST(CollTool, PartsAreBuiltAsAsked) {
    const cadcam::qxEndMill mill(10, Holder, 50, 20, NoArbor, cadcam::qxShoulder(8, 25, Metric), Metric);
    auto info = MakeInfo(0);
    info.parts[qxHolder].isActive = false;
    info.parts[qxExtender].isActive = true;
    info.extenderLength = 100;
    qxCollTool tool(mill, info);
    // The box is 10 by 10 by 50. The extender is active and reaches to 150, but it doesn't count
    // here.
    EXPECT_NEAR(tool.GetDiagonal(), std::hypot(10, 10, 50), 1e-5) << "without the holder";
    EXPECT_EQ(tool.GetToolRadius(), 5);
    auto& extender = tool.GetPart(qxExtender).lists.at(0);
    // The extender goes on from 50 with the neck's radius of 4, not the 5 of the flutes, and its
    // length of 100 takes it to 150.
    EXPECT_NEAR(MeasureRadius(extender, 51), 4, 1e-6);
    EXPECT_NEAR(extender.GetHighestPrimitive()->GetTopZ(), 150, 1e-5);

    // Only what is active moves.
    tool.SetPosition({{100, 0, 0}, {0, 0, 1}, {1, 0, 0}});
    EXPECT_EQ(tool.GetPart(qxHolder).lists.at(0).GetPrimitive(0).GetPosition().origin.x, 0);
    EXPECT_EQ(tool.GetPart(qxCutting).lists.at(0).GetPrimitive(0).GetPosition().origin.x, 100);
    // A copy has solids of its own: moving it back to the default position must leave the first
    // tool at 100.
    qxCollTool copy = tool;
    copy.SetPosition({});
    EXPECT_EQ(tool.GetPart(qxCutting).lists.at(0).GetPrimitive(0).GetPosition().origin.x, 100);

    // With the tip still marked as active, leaving out the cutting part is refused with 7005, the
    // code for gaps. Once isTipActive is cleared, the same choice of parts is accepted and the
    // cutting part is simply empty.
    info.parts[qxCutting].isActive = false;
    EXPECT_EQ(Thrown([&] { qxCollTool(mill, info); }).code, 7005u);
    info.isTipActive = false;
    EXPECT_TRUE(qxCollTool(mill, info).GetPart(qxCutting).lists.empty());
}

TEST(CollTool, KeepsWhatLiesInABand) {
    const cadcam::qxEndMill mill(10, Holder, 50, 20, NoArbor, Metric);
    qxCollToolOptions options;
    // The limits refer to the tool before it is shifted. What lies between 10 and 52 ends up
    // between 15 and 57, so the holder, which begins at 50, keeps its lowest 2 and starts at 55.
    options.clipLow = 10;
    options.clipHigh = 52;
    options.clipShift = 5;
    qxCollTool clipped(mill, MakeInfo(0), options);
    EXPECT_EQ(MeasureToolRadius(clipped, 14.9), -1);
    EXPECT_NEAR(MeasureToolRadius(clipped, 15.1), 5, 1e-6);
    EXPECT_NEAR(MeasureToolRadius(clipped, 56.9), 20, 1e-6);
    EXPECT_EQ(MeasureToolRadius(clipped, 57.1), -1);
}

TEST(CollTool, ConesFillTheSpaceUnderWideParts) {
    const cadcam::qxEndMill mill(10, Holder, 50, 20, cadcam::CreateArborDefinition(10, 40, Metric), Metric);
    qxCollToolOptions options;
    options.hasConeExtensions = true;
    qxCollTool tool(mill, MakeInfo(0), options);
    // The holder stands above the arbor, at 90. Its cone is half its radius high.
    EXPECT_NEAR(MeasureToolRadius(tool, 85), 0.01 + (20 - 0.01) / 2, 1e-3);
    // The cone begins at 80 with a radius of 0.01, so below that the arbor's own 5 is left. It is
    // measured at 85, where it is already about 10 wide; near its lower end it would be hidden
    // inside the arbor.
    EXPECT_NEAR(MeasureToolRadius(tool, 79), 5, 1e-6);
}

// Holders of a listed tool are among its parts.
TEST(CollTool, GenericToolsHaveAllTheirParts) {
    using namespace cadcam;
    const auto makeSolid = [](double radius, double height) {
        return qxRevolvedSolidDefinition<double>(
            qx2dPolyLine<double>({{0, 0}, {radius, 0}, {radius, height}, {0, height}}), Metric);
    };
    // Each solid is drawn from 0, and the tool stacks them in the order of this list: flutes to
    // 10, shank to 30, then the two holders to 35 and 40.
    qxGenericRevolvedTool::Parts parts;
    const auto add = [&parts](auto part) {
        parts.push_back(misc::qxAutoPointer<qxToolPartDefinition<double>>(new decltype(part)(part)));
    };
    add(qxCuttingPartDefinition<double>(makeSolid(4, 10)));
    add(qxNonCuttingPartDefinition<double>(makeSolid(3, 20)));
    add(qxHolderDefinition<double>(makeSolid(10, 5)));
    add(qxHolderDefinition<double>(makeSolid(20, 5)));
    const qxGenericRevolvedTool tool(parts, Metric);
    for (const double offset : {0.0, 0.5, -0.5}) {
        qxCollTool converted(tool, MakeInfo(offset));
        // The heights keep at least 2 away from the joints, so an offset of 0.5 moves the sides
        // there without letting a neighbour reach in.
        for (const auto& [height, radius] : {std::pair(5, 4), {20, 3}, {32, 10}, {38, 20}})
            EXPECT_NEAR(MeasureToolRadius(converted, height), radius + offset, 1e-5) << height;
    }
}

TEST(CollTool, ToolsWithoutAConversionAreRefused) {
    const auto messageFor = [](const cadcam::qxTool& tool) {
        return MessageOf([&tool] { qxCollTool(tool, MakeInfo(0)); });
    };
    EXPECT_EQ(messageFor(cadcam::qxSpotDrill()), "qxTool2PrimitiveConversionFactory: Not Implemented");
    EXPECT_EQ(messageFor(cadcam::qxWireTool(1, 50, Metric, true)),
              "Can't convert infinite wire tool to primitive.");
    // The last argument decides: with true the wire is infinite and refused above, while this one
    // becomes a cylinder half as wide as its diameter of 2.
    qxCollTool wire(cadcam::qxWireTool(2, 50, Metric, false), MakeInfo(0));
    EXPECT_NEAR(MeasureToolRadius(wire, 49), 1, 1e-6);
    EXPECT_EQ(wire.GetToolRadius(), 1);
}

// More at the upper end than at the tip, and more downwards than sideways.
TEST(CollTool, OffsetsMayDiffer) {
    const cadcam::qxEndMill mill(10, Holder, 50, 20, NoArbor, Metric);
    auto info = MakeInfo(0);
    // The third number is the axial offset. The tip moves from 0 down to -2, while the side only
    // goes from 5 to 5.5.
    info.parts[qxCutting].offsets = {0.5, 0.5, 2};
    info.parts[qxNonCutting].offsets = {1, 1, 0};
    qxCollTool tool(mill, info);
    // The wide margin leaves open how the corner between the two different offsets is shaped; here
    // it only matters that something stands this low.
    EXPECT_NEAR(MeasureToolRadius(tool, -1.9), 5, 0.5);
    EXPECT_EQ(MeasureToolRadius(tool, -2.1), -1);
    EXPECT_NEAR(MeasureToolRadius(tool, 10), 5.5, 1e-6);
    EXPECT_NEAR(MeasureToolRadius(tool, 30), 6, 1e-6);

    const cadcam::qxHolder sleeve =
        cadcam::CreateHolderDefinition({{6, 0}, {10, 0}, {10, 20}, {6, 20}, {6, 0}}, Metric);
    info.parts[qxHolder].offsets = {1, 1, 3};
    qxCollTool sleeved(cadcam::qxEndMill(10, sleeve, 50, 20, NoArbor, Metric), info);
    // The bored holder takes its side offset of 1 on the outside, from 10 to 11, although its
    // axial offset is 3.
    EXPECT_NEAR(MeasureToolRadius(sleeved, 60), 11, 1e-6);
}

// The tool goes on growing downwards when its sides have stopped.
TEST(CollTool, TallerMarginsHoldTheToolOnItsWay) {
    auto info = MakeInfo(1);
    for (auto& part : info.parts) part.offsets.axial = 3;
    const Tools tools = MakeEachMill();
    for (const std::string name : {"sharp face mill", "slot mill", "lollipop mill", "barrel mill"}) {
        const auto& tool = *std::ranges::find(tools, name, &Tools::value_type::first)->second;
        qxCollTool plain(tool, MakeInfo(0)), grown(tool, info);
        const Outline outline(0, 25, [&](double height) { return MeasureToolRadius(plain, height); });
        // The axial offset of 3 is made up of the sideways 1 and a way of 2 straight down. The
        // body grown by 1 must therefore fit in at each point of that way, which means comparing
        // with the outline up to 2 higher. The outline ends at 25, beyond the 23 that can matter.
        for (double height = -3.9; height < 20; height += 0.23)
            for (const double way : {0, 1, 2})
                EXPECT_GT(MeasureToolRadius(grown, height), outline.GetGrown(height + way, 1) - 0.03)
                    << name << " at " << height;
    }
}

TEST(CollTool, BoresGrowNarrowerAndShrinkWider) {
    const cadcam::qxHolder sleeve = cadcam::CreateHolderDefinition(
        {{6, 0}, {10, 0}, {10, 5}, {20, 5}, {20, 20}, {6, 20}, {6, 0}}, Metric);
    const cadcam::qxEndMill mill(10, sleeve, 50, 20, NoArbor, Metric);
    for (const double offset : {0.0, 0.5, -0.5}) {
        qxCollTool tool(mill, MakeInfo(offset));
        tool.SetPosition({});
        // MeasureToolRadius only sees the outside, so a tiny triangle probes the material itself.
        // Its corners are at most 0.01 apart, less than the 0.05 that it is kept away from the
        // expected wall, so it lies clearly on one side of it.
        const auto touches = [&tool](double radius, double height) {
            const collTri::Point a(radius, 0, height), b(radius, 0.01, height), c(radius, 0, height + 0.01);
            for (auto& list : tool.GetPart(qxHolder).lists)
                for (std::size_t i = 0; i < list.GetCount(); ++i)
                    if (list.GetPrimitive(i).TestTriangle({a, b, c}).collides) return true;
            return false;
        };
        // One height is in the lower, narrower half of the sleeve and one in the wider half above,
        // as the bore runs through both. An offset of 0.5 brings its wall from 6 to 5.5, and -0.5
        // moves it to 6.5.
        for (const double height : {52.0, 62.0}) {
            EXPECT_FALSE(touches(6 - offset - 0.05, height)) << offset << " at " << height;
            EXPECT_TRUE(touches(6 - offset + 0.05, height)) << offset << " at " << height;
        }
        EXPECT_TRUE(touches(10 + offset - 0.05, 52)) << offset;
        EXPECT_FALSE(touches(10 + offset + 0.05, 52)) << offset;
    }
}

TEST(CollTool, SidesMayBeBarelyBent) {
    using Point = cadcam::qxTPoint2d<double>;
    // For the largest of these radii a double near 8 - radius is exact only to some millionths,
    // which is why the margin below is 2e-5. Such arcs are almost straight lines and must still
    // come out as sides of the right width.
    for (double radius = 1e4; radius < 1e11; radius *= 3.3) {
        for (const double widest : {0.0, 5.0}) {
            const auto at = [&](double height) {
                // Uses the parabola that touches the arc at its widest place, because a root of
                // the huge squares would lose the small difference. Even for a radius of 1e4 it
                // strays from the circle by less than 1e-10; the side bends by 0.00125 there over
                // a height of 5.
                return Point(8 - (height - widest) * (height - widest) / (2 * radius), height);
            };
            cadcam::qx2dContour<double> side;
            side.AddGeometry(misc::MakeAuto<cadcam::qx2dLine<double>>(Point(0, 0), at(0)));
            side.AddGeometry(
                misc::MakeAuto<cadcam::qx2dArc<double>>(Point(8 - radius, widest), at(0), at(5), false));
            side.AddGeometry(misc::MakeAuto<cadcam::qx2dLine<double>>(at(5), Point(0, 5)));
            const cadcam::qxHolder holder(cadcam::qxRevolvedSolidDefinition<double>(side, Metric));
            qxCollTool tool(cadcam::qxEndMill(6, holder, 30, 20, NoArbor, Metric), MakeInfo(0));
            for (const double height : {0.5, 2.5, 4.5})
                EXPECT_NEAR(MeasureToolRadius(tool, 30 + height), at(height).x, 2e-5)
                    << radius << " at " << height;
        }
    }
}

// A holder given by a mesh stays where it is, whatever its safety distance.
TEST(CollTool, MeshesKeepTheirDistanceOnAllSides) {
    const auto makePlate = [](double low, double high) {
        return qxMeshFactory<double>::CreateBox({{-10, -10, low}, {10, 10, high}}, Metric);
    };
    const cadcam::qxHolder holder(cadcam::qxMeshSolidDefinition<double>(makePlate(0, 5)));
    const cadcam::qxEndMill mill(10, holder, 50, 20, NoArbor, Metric);
    // The holder's plate lies between 50 and 55, so both obstacles leave a gap of 0.3, one above
    // and one below. A distance of 0.2 must not close it and 0.4 must.
    for (const auto& [low, high] : {std::pair(55.3, 60.0), {40.0, 49.7}}) {
        const auto plate =
            solid::CreateCollObjectFactory()->CreateFrom3dObject(*makePlate(low, high), "plate");
        for (const double distance : {0.2, 0.4}) {
            qxCollTool tool(mill, MakeInfo(distance), {}, plate);
            tool.SetPosition({});
            // The cast to a reference throws if the holder was turned into something other than a
            // mesh, which fails the test.
            auto& mesh = dynamic_cast<qxCollMesh&>(tool.GetPart(qxHolder).lists.at(0).GetPrimitive(0));
            EXPECT_EQ(mesh.CheckMain().collides, distance > 0.3) << low;
        }
    }
    // The rest of the tool may be thicker than its holder.
    qxCollTool shrunk(mill, MakeInfo(-3), {},
                      solid::CreateCollObjectFactory()->CreateFrom3dObject(*makePlate(0, 1), "plate"));
    // The plate is 5 thick, less than the 6 that go when 3 are taken off on both faces, so nothing
    // of the holder is left. The mill keeps a radius of 5 - 3 = 2.
    EXPECT_TRUE(shrunk.GetPart(qxHolder).lists.empty());
    EXPECT_NEAR(MeasureToolRadius(shrunk, 10), 2, 1e-6);
}
