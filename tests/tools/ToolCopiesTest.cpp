/*
 * Checks the code that makes one tool from another: cloning, giving a tool a new holder and arbor,
 * and optimizing its parts. Tool classes are grouped in type lists by how they answer a request
 * for new parts, and a generic lambda runs over a default tool of each class. Results are compared
 * with the source by the tools' own equality, often after putting back what was meant to change.
 * Handmade tools cover what defaults can't show: stacking heights, tiny contour steps and
 * placements.
 */
#include "tests/Thrown.h"
#include "tests/tools/Failures.h"
#include "tools/qxEachTool.h"
#include "tools/qxGenericExtrudedConversion.h"
#include "tools/qxSolidDefinitionVisitors.h"
#include "tools/qxToolCloner.h"
#include "tools/qxToolPartDefinitionOptimizer.h"
#include "tools/qxToolRecreation.h"
#include "tools/qxToolTypeQuery.h"

#include <gtest/gtest.h>

using namespace cadcam;
using measures::qxMetric;

namespace {

using Codes = std::vector<std::uint32_t>;
using Revolved = qxRevolvedSolidDefinition<double>;

const qxHolder holder = CreateHolderDefinition(40, 30, qxMetric);
const qxArbor arbor = CreateArborDefinition(12, 10, qxMetric);

template<class... Tools> struct ToolClasses {
    // The fold over the comma runs the classes from left to right. Each tool is a temporary that
    // lives until its call returns, so a callback must not keep a reference to it.
    static void ForEach(auto call) { (call(Tools()), ...); }
};
using Revolving =
    ToolClasses<qxEndMill, qxBullMill, qxRadMill, qxSpherMill, qxLolMill, qxFaceMill, qxChamferMill,
                qxDoveMill, qxTaperMill, qxSlotMill, qxConvexTipMill, qxDrill, qxSpotDrill, qxCtrDrill,
                qxCSink, qxCntrBore, qxReamer, qxTapLH, qxTapRH, qxBoreBar, qxBarrelMill, qxBarrelTangentMill,
                qxBarrelLensMill, qxBarrelTaperMill, qxBarrelBarrSecMill, qxBarrelDProfMill,
                qxBarrelAdvancedMill>;
using Saws = ToolClasses<qxChainSawTool, qxGenericSawingTool>;
using WithoutNewParts =
    ToolClasses<qxTriangleTurningTool, qxDiamondTurningTool, qxParallelogramTurningTool, qxSquareTurningTool,
                qxOctagonalTurningTool, qxPentagonalTurningTool, qxRoundTurningTool, qxHexagonalTurningTool,
                qxGrooveTurningTool, qxContourTurningTool, qxWireTool, qxOpticDiamondTool, qxRavlinTool,
                qxGenericTool>;
using Generic = ToolClasses<qxGenericRevolvedTool, qxGenericExtrudedTool>;

int GetType(const qxTool& tool) {
    return qxToolTypeQuery(tool).GetToolType();
}
// A wrong class makes the reference cast throw std::bad_cast, which fails the test. The result
// refers to the tool behind the pointer, so that tool must outlive it.
template<class Tool, class Pointer> const Tool& As(const Pointer& tool) {
    return dynamic_cast<const Tool&>(*tool);
}

TEST(ToolCloner, EveryClass) {
    int count = 0;
    const auto check = [&]<class Tool>(const Tool& tool) {
        SCOPED_TRACE(GetType(tool));
        const auto clone = CloneTool(tool);
        EXPECT_EQ(typeid(*clone), typeid(Tool));
        EXPECT_TRUE(As<Tool>(clone) == tool);
        // Equality alone would also pass if both tools pointed to one solid, so the addresses are
        // compared as well.
        if (HasHolder(tool)) {
            EXPECT_NE(clone->GetHolder().GetSolidDefinition().Get(),
                      tool.GetHolder().GetSolidDefinition().Get());
        }
        ++count;
    };
    Revolving::ForEach(check);
    Saws::ForEach(check);
    WithoutNewParts::ForEach(check);
    Generic::ForEach(check);
    // 27 revolving classes, 2 saws, 14 without new parts and 2 generic ones make 45. A class added
    // to a list must be counted here too.
    EXPECT_EQ(count, 45);
}

// Only the parts and the lengths that were asked for differ.
TEST(ToolRecreation, RevolvedTools) {
    Revolving::ForEach([]<class Tool>(const Tool& tool) {
        SCOPED_TRACE(GetType(tool));
        const auto recreated = RecreateTool(tool, holder, arbor);
        EXPECT_TRUE(recreated->GetHolder() == holder && recreated->GetArbor() == arbor);
        Tool restored(As<Tool>(recreated));
        // With the old parts back in place, equality proves that recreating changed nothing else.
        restored.ReplaceParts(tool.GetHolder(), tool.GetArbor());
        EXPECT_TRUE(restored == tool);

        const double length = tool.GetShoulderLength() + 10;
        const auto longer = RecreateRevolvedTool(tool, holder, arbor, length, tool.GetFluteLength());
        const Tool& typed = As<Tool>(longer);
        EXPECT_EQ(typed.GetShoulderLength(), length);
        EXPECT_EQ(typed.GetShoulderDefinitionExtender().GetShoulderBaseLength(), length);
        // The expected tool takes its typed parameters from the result itself, so the comparison
        // covers the rest. It can't notice a wrong diameter or flute length, hence the two checks
        // after it.
        Tool expected(As<Tool>(recreated));
        expected.CopyTypedParameters(typed);
        EXPECT_TRUE(typed == expected);
        EXPECT_DOUBLE_EQ(typed.GetDiameter(), tool.GetDiameter());
        EXPECT_DOUBLE_EQ(typed.GetFluteLength(), tool.GetFluteLength());
    });
    // A flute of 20 doesn't fit a shoulder length of 10. Only the first failure code is compared.
    EXPECT_EQ(GetFailures([] { RecreateRevolvedTool(qxDrill(), holder, arbor, 10, 20); }).at(0), 2158u);
}

TEST(ToolRecreation, OtherTools) {
    Saws::ForEach([]<class Tool>(const Tool& tool) {
        Tool restored(As<Tool>(RecreateTool(tool, holder, arbor)));
        EXPECT_TRUE(restored.GetHolder() == holder);
        restored.ReplaceHolder(tool.GetHolder());
        EXPECT_TRUE(restored == tool);
        EXPECT_EQ(GetFailures([&] { RecreateRevolvedTool(tool, holder, arbor, 10, 5); }), Codes{2020});
    });
    WithoutNewParts::ForEach([](const auto& tool) {
        EXPECT_EQ(GetFailures([&] { RecreateTool(tool, holder, arbor); }), Codes{2020}) << GetType(tool);
    });
    // The arbor has no part in the expected tool: the cutting part is kept and the holder
    // replaced.
    const qxGenericExtrudedTool extruded;
    EXPECT_TRUE(As<qxGenericExtrudedTool>(RecreateTool(extruded, holder, arbor)) ==
                qxGenericExtrudedTool(extruded.GetCuttingPart(), holder, qxMetric));
}

// Cutting part 20, non-cutting part 30, arbor 10 and holder 40 high.
qxGenericRevolvedTool CreateStackedTool() {
    const auto cylinder = [](double radius, double height) {
        return Revolved(qx2dPolyLine<double>({{radius, 0}, {radius, height}}), qxMetric);
    };
    qxGenericRevolvedTool tool(qxHolder(cylinder(20, 40)), qxArbor(cylinder(6, 10)),
                               qxNonCuttingPartDefinition<double>(cylinder(4, 30)),
                               qxCuttingPartDefinition<double>(cylinder(5, 20)), qxMetric);
    tool.SetText("T12");
    return tool;
}

TEST(ToolRecreation, AGenericToolGetsItsNewHolderOnTop) {
    const auto recreated = RecreateTool(CreateStackedTool(), holder, arbor);
    const auto& tool = As<qxGenericRevolvedTool>(recreated);
    const auto& parts = tool.GetPartsContainer();
    EXPECT_EQ(parts.GetParts().size(), 4u);
    // The holder sits on the other three parts: 20 + 30 + 10 = 60. With its own 30 the whole tool
    // is 90 high, against 100 before.
    EXPECT_EQ(parts.GetHolders().front().offset, 60);
    EXPECT_TRUE(*parts.GetHolders().front().part == holder && *parts.GetArbors().front().part == arbor);
    EXPECT_EQ(tool.GetPartsHeight(qxAllPartsFlag), 90);
    EXPECT_EQ(tool.GetText(), "T12");
}

// Optimizes a second pointer to the same tool, then checks that this pointer now leads to a new
// object. The tool behind the first pointer must stay as it was, because others may share it.
template<class Tool> misc::qxAutoPointer<const qxTool> Optimize(const Tool& tool) {
    const Tool before(tool);
    const misc::qxAutoPointer<const qxTool> given = misc::MakeAuto<Tool>(tool);
    misc::qxAutoPointer<const qxTool> optimized(given);
    qxToolPartDefinitionOptimizer::Optimize(optimized);
    EXPECT_NE(optimized, given);
    EXPECT_TRUE(As<Tool>(given) == before);
    return optimized;
}

TEST(ToolPartDefinitionOptimizer, KeepsTheTool) {
    const auto check = []<class Tool>(const Tool& tool) {
        EXPECT_TRUE(As<Tool>(Optimize(tool)) == tool) << GetType(tool);
    };
    Revolving::ForEach(check);
    Saws::ForEach(check);
    Generic::ForEach(check);
    // Wire and diamond tools are tried one by one, because the turning classes in their list come
    // back as another class, which would fail the cast in check.
    check(qxWireTool(1, 10, qxMetric, false));
    check(qxOpticDiamondTool());
    check(CreateStackedTool());
    check(qxGenericRevolvedTool(CreateStackedTool().GetPartsContainer().GetParts(), qxMetric));
    EXPECT_EQ(Optimize(CreateStackedTool())->GetPartsHeight(qxAllPartsFlag), 100);

    misc::qxAutoPointer<const qxTool> none;
    EXPECT_EQ(MessageOf([&] { qxToolPartDefinitionOptimizer::Optimize(none); }), "Accessing QX_NULL pointer");
}

TEST(ToolPartDefinitionOptimizer, MakesSolidsOfInserts) {
    const qxSquareTurningTool tool;
    EXPECT_TRUE(As<qxGenericExtrudedTool>(Optimize(tool)) == *ConvertTypedToGenericExtruded(tool, 0.01));
}

// In inches the step is too small to count.
TEST(ToolPartDefinitionOptimizer, DropsStepsThatVanishedWithTheUnits) {
    // Six points give five segments, three of them along the side at x = 20. One point is off by
    // 5e-5 mm, about 2e-6 inch. Once that step is dropped the side is a single segment, which
    // leaves three.
    const Revolved stepped(
        qx2dPolyLine<double>({{0, 0}, {20, 0}, {20, 10}, {20 + 5e-5, 20}, {20, 30}, {0, 30}}), qxMetric);
    qxEndMill mill(10, qxHolder(stepped), 40, 20, arbor, qxMetric);
    const auto count = [](const qxTool& tool) {
        return CastToRevolvedSolid(*tool.GetHolder().GetSolidDefinition()).GetContour().GetElements().size();
    };
    EXPECT_EQ(count(mill), 5u);
    mill.SetUnits(measures::qxInch, false);
    EXPECT_EQ(count(mill), 5u);
    const auto optimized = Optimize(mill);
    EXPECT_EQ(count(*optimized), 3u);
    EXPECT_DOUBLE_EQ(optimized->GetPartsHeight(qxAllPartsFlag), mill.GetPartsHeight(qxAllPartsFlag));
}

TEST(ToolPartDefinitionOptimizer, GenericToolsKeepTheirPlacements) {
    using Placement = qxMatrix<double, 4, 4>;
    const auto place = []<class Part>(const Part& part) {
        return qxToolPartEntry<Part>{misc::MakeAuto<Part>(part),
                                     misc::MakeAuto<Placement>(Placement::CreateTranslation({0, 0, 5}))};
    };
    const qxGenericTool tool({place(holder)}, {place(arbor)}, {}, {}, qxMetric);
    const auto optimized = Optimize(tool);
    const auto& result = As<qxGenericTool>(optimized);
    EXPECT_TRUE(result == tool);
    // Placements are carried over as they are, while the part is a new object even though it
    // equals the old one.
    EXPECT_EQ(result.GetHolders()[0].placement, tool.GetHolders()[0].placement);
    EXPECT_NE(result.GetHolders()[0].part, tool.GetHolders()[0].part);
}

} // namespace
