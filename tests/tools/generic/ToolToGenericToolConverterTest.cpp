/*
 * Converts tools of many kinds into the generic form, which is a list of placed parts for each
 * role, and checks that parts, places and sizes survive. Mills and stacks are judged by the
 * heights and volumes of their parts and by an unchanged bounding box. Lathe tools and wires are
 * compared part by part with solids built another way. Saws and diamonds are judged by their
 * extent and number of parts.
 */
#include "tests/Thrown.h"
#include "tests/tools/profiles/Outlines.h"
#include "tools/qxEachTool.h"
#include "tools/qxGenericExtrudedConversion.h"
#include "tools/qxSolidDefinitionVisitors.h"
#include "tools/qxToolToGenericToolConverter.h"

#include <gtest/gtest.h>

using namespace cadcam;
using measures::qxInch;
using measures::qxMetric;

namespace {

using CuttingPart = qxCuttingPartDefinition<double>;
using NonCuttingPart = qxNonCuttingPartDefinition<double>;

// The holder is 30 high and the arbor 10; the heights expected in the tests are sums of these and
// the cutter's lengths.
const qxHolder holder = CreateHolderDefinition(40, 30, qxMetric);
const qxArbor arbor = CreateArborDefinition(12, 10, qxMetric);

// The z at which a part's own origin is placed in the tool, so for stacked parts it is the total
// height of everything below.
template<class Part> double GetHeight(const qxToolPartEntry<Part>& entry) {
    return entry.placement->GetTranslation().z;
}
// Works only for parts with a revolved solid, since the contour is read as a profile to be turned
// about the axis.
template<class Part> double GetVolume(const qxToolPartEntry<Part>& entry) {
    return profiles::GetVolume(CastToRevolvedSolid(*entry.part->GetSolidDefinition()).GetContour());
}

} // namespace

TEST(ToolToGenericToolConverter, StacksThePartsOfMills) {
    // The mill is 50 long, with 20 of it cutting at radius 5 and the remaining 30 a shoulder of
    // radius 4. The arbor therefore starts at 50 and the holder at 50 + 10 = 60.
    qxEndMill mill(10, holder, 50, 20, arbor, qxShoulder(8, 20, qxMetric), qxMetric);
    const auto tool = qxToolToGenericToolConverter::Convert(mill);
    // A fatal check, because the lines below index into these lists.
    ASSERT_EQ(tool->GetHolders().size() + tool->GetArbors().size() + tool->GetNonCuttingParts().size() +
                  tool->GetCuttingParts().size(),
              4u);
    EXPECT_EQ(GetHeight(tool->GetArbors()[0]), 50);
    EXPECT_EQ(GetHeight(tool->GetHolders()[0]), 60);
    EXPECT_NEAR(GetVolume(tool->GetCuttingParts()[0]), M_PI * 25 * 20, 1e-6);
    EXPECT_NEAR(GetVolume(tool->GetNonCuttingParts()[0]), M_PI * 16 * 30, 1e-6);
    EXPECT_EQ(tool->GetBoundingBox(qxAllPartsFlag), mill.GetBoundingBox(qxAllPartsFlag));
    // The generic tool has to take its units from the mill and not from a default.
    mill.SetUnits(qxInch, false);
    EXPECT_EQ(qxToolToGenericToolConverter::Convert(mill)->GetUnits(), qxInch);
}

TEST(ToolToGenericToolConverter, KeepsEveryPartOfAStack) {
    // Copies the part behind a pointer to the common base. The return type is spelled out so that
    // cutting parts, other parts and holders can stand in one braced list.
    const auto makePart =
        []<class Part>(const Part& part) -> misc::qxAutoPointer<qxToolPartDefinition<double>> {
        return misc::MakeAuto<Part>(part);
    };
    // Only the outer wall is given; the profile has no lines from the wall to the axis.
    const auto cylinder = [](double radius, double height) {
        return qxRevolvedSolidDefinition<double>(profiles::Chain<double>({{radius, 0}, {radius, height}}),
                                                 qxMetric);
    };
    // Lengths of 20 and 30 put the first holder at 50 and the second, on top of its 30, at 80. The
    // two are equal in content, so this also shows that equal parts are not merged into one.
    const qxGenericRevolvedTool stack({makePart(CuttingPart(cylinder(5, 20))),
                                       makePart(NonCuttingPart(cylinder(4, 30))), makePart(holder),
                                       makePart(holder)},
                                      qxMetric);
    const auto tool = qxToolToGenericToolConverter::Convert(stack);
    ASSERT_EQ(tool->GetHolders().size(), 2u);
    EXPECT_EQ(GetHeight(tool->GetHolders()[0]), 50);
    EXPECT_EQ(GetHeight(tool->GetHolders()[1]), 80);
    EXPECT_TRUE(tool->GetArbors().empty());
    EXPECT_EQ(tool->GetBoundingBox(qxAllPartsFlag), stack.GetBoundingBox(qxAllPartsFlag));
}

TEST(ToolToGenericToolConverter, SeparatesBodiesThatLieApart) {
    // The outline is passed on as it stands. The first one begins and ends on the axis and may
    // stay open there, while the ring from radius 4 to 8 does not touch the axis and has to repeat
    // its first point.
    const auto makePart = [](std::vector<qxTPoint2d<double>> outline) {
        return misc::MakeAuto<CuttingPart>(
            qxRevolvedSolidDefinition<double>(profiles::Chain<double>(std::move(outline)), qxMetric));
    };
    const auto tool = qxToolToGenericToolConverter::Convert(qxGenericRevolvedTool(
        {makePart({{0, 0}, {2, 0}, {2, 3}, {0, 3}}), makePart({{4, 0}, {8, 0}, {8, 5}, {4, 5}, {4, 0}})},
        qxMetric));
    ASSERT_EQ(tool->GetCuttingParts().size(), 2u);
    // A cylinder of radius 2 and height 3, then a ring of height 5. If the two were joined into
    // one body, neither volume would match.
    EXPECT_NEAR(GetVolume(tool->GetCuttingParts()[0]), M_PI * 4 * 3, 1e-9);
    EXPECT_NEAR(GetVolume(tool->GetCuttingParts()[1]), M_PI * (64 - 16) * 5, 1e-9);
}

TEST(ToolToGenericToolConverter, TakesLatheToolsAndWires) {
    const qxSquareTurningTool square;
    const auto lathe = qxToolToGenericToolConverter::Convert(square);
    // A second route to the same parts: the extruded form is made first and its solids are
    // compared with those converted directly. Converting either the extruded or the generic tool
    // once more must change nothing.
    const auto solids = ConvertToGenericExtruded(square, 0.0038);
    EXPECT_TRUE(*lathe->GetCuttingParts().at(0).part == solids->GetCuttingPart());
    EXPECT_TRUE(*lathe->GetHolders().at(0).part == solids->GetHolder());
    EXPECT_TRUE(*qxToolToGenericToolConverter::Convert(*solids) == *lathe);
    EXPECT_TRUE(*qxToolToGenericToolConverter::Convert(*lathe) == *lathe);

    // A wire consists of its cutting part alone, and both length and the last flag must reach the
    // solid unchanged.
    const auto wire = qxToolToGenericToolConverter::Convert(qxWireTool(0.5, 80, qxMetric, true));
    EXPECT_TRUE(wire->GetHolders().empty() && wire->GetArbors().empty() &&
                wire->GetNonCuttingParts().empty());
    EXPECT_TRUE(*wire->GetCuttingParts().at(0).part ==
                CuttingPart(qxWireSolidDefinition<double>(0.5, 80, qxMetric, true)));
    EXPECT_EQ(Thrown([] { qxToolToGenericToolConverter::Convert(qxRavlinTool()); }).code, 2020u);
}

TEST(ToolToGenericToolConverter, TakesSawsAndDiamondsAsMeshes) {
    const qxChainSawTool saw;
    const auto sawing = qxToolToGenericToolConverter::Convert(saw);
    // The holder sits where the blade ends. The width is compared only to within 0.01, while the
    // blade length must match exactly.
    EXPECT_EQ(GetHeight(sawing->GetHolders().at(0)), saw.GetBladeLength());
    EXPECT_TRUE(*sawing->GetHolders()[0].part == saw.GetHolder());
    EXPECT_NEAR(sawing->GetBoundingBox(qxCuttingPartFlag).max.x, saw.GetBladeWidth() / 2, 0.01);

    const qxOpticDiamondTool diamond;
    const auto parts = qxToolToGenericToolConverter::Convert(diamond);
    EXPECT_NEAR(parts->GetBoundingBox(qxNonCuttingPartFlag).max.z, diamond.GetLength(), 1e-9);
    // Counts what remains beside the non-cutting part, whose top was just found to be at the
    // tool's full length.
    EXPECT_EQ(parts->GetHolders().size() + parts->GetArbors().size() + parts->GetCuttingParts().size(), 3u);
}
