/*
 * Pins down when two tools count as equal and how a record keeps tools under numbers. A record is
 * built from one tool or filled with a map of tools, and then hands out a tool by number or picks
 * one itself. Tools are held by pointer, so the tests look at which object comes back as well as
 * at its values. Equality of records goes by the contents of tools and meshes, not by their
 * addresses.
 */
#include "tests/Thrown.h"
#include "tools/qxEachTool.h"
#include "tools/qxToolComparator.h"
#include "tools/qxToolRecord.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace cadcam;
using measures::qxInch;
using measures::qxMetric;
using misc::MakeAuto;

namespace {

const qxHolder holder = CreateHolderDefinition(40, 30, qxMetric);
const qxArbor arbor = CreateArborDefinition(12, 10, qxMetric);

qxEndMill MakeMill(double diameter, std::int32_t units = qxMetric) {
    return {diameter, holder, 40, 20, arbor, units};
}

} // namespace

TEST(ToolComparator, ComparesToolsOfEveryClass) {
    const auto check = []<class Tool>(const Tool& tool) {
        SCOPED_TRACE(typeid(Tool).name());
        EXPECT_TRUE(AreEqual(tool, Tool(tool)));
        Tool inch(tool);
        inch.SetUnits(qxInch, false);
        EXPECT_FALSE(AreEqual(tool, inch));
    };
    // Ravlin and optic diamond tools are absent from the list below, because comparing two of them
    // throws, as TellsToolsApart shows.
    const auto checkAll = [&]<class... Tools>(std::type_identity<std::tuple<Tools...>>) {
        (check(Tools()), ...);
    };
    checkAll(
        std::type_identity<std::tuple<
            qxEndMill, qxBullMill, qxRadMill, qxSpherMill, qxLolMill, qxFaceMill, qxChamferMill, qxDoveMill,
            qxTaperMill, qxSlotMill, qxConvexTipMill, qxDrill, qxSpotDrill, qxCtrDrill, qxCSink, qxCntrBore,
            qxReamer, qxTapLH, qxTapRH, qxBoreBar, qxBarrelMill, qxBarrelTangentMill, qxBarrelLensMill,
            qxBarrelTaperMill, qxBarrelBarrSecMill, qxBarrelDProfMill, qxBarrelAdvancedMill,
            qxGenericRevolvedTool, qxTriangleTurningTool, qxDiamondTurningTool, qxParallelogramTurningTool,
            qxSquareTurningTool, qxOctagonalTurningTool, qxPentagonalTurningTool, qxRoundTurningTool,
            qxHexagonalTurningTool, qxGrooveTurningTool, qxContourTurningTool, qxGenericExtrudedTool,
            qxWireTool, qxChainSawTool, qxGenericSawingTool, qxGenericTool>>());
}

TEST(ToolComparator, TellsToolsApart) {
    const qxEndMill mill = MakeMill(10);
    const qxRavlinTool ravlin;
    const qxOpticDiamondTool diamond;
    EXPECT_FALSE(AreEqual(mill, MakeMill(11)));
    EXPECT_FALSE(AreEqual(mill, qxSpherMill(10, holder, 40, 20, arbor, qxMetric))); // equally high
    EXPECT_FALSE(AreEqual(mill, ravlin));
    EXPECT_FALSE(AreEqual(qxGenericSawingTool(), mill));
    EXPECT_FALSE(
        AreEqual(qxGenericSawingTool(holder, 5, qxMetric), qxGenericSawingTool(holder, 6, qxMetric)));
    // An object equals itself even in classes that can't be compared; a second object of such a
    // class throws 2020.
    EXPECT_TRUE(AreEqual(ravlin, ravlin) && AreEqual(diamond, diamond));
    EXPECT_EQ(Thrown([&] { AreEqual(ravlin, qxRavlinTool()); }).code, 2020u);
    EXPECT_EQ(Thrown([&] { AreEqual(diamond, qxOpticDiamondTool()); }).code, 2020u);

    // Accept passes the tool on as a plain qxTool, which brings the comparator to its branch for
    // the abstract class. The using declaration keeps inherited overloads from being hidden.
    struct HostsTool : qxEndMill {
        using qxEndMill::Accept;
        void Accept(qxToolVisitor& visitor) const override {
            visitor.Visit(static_cast<const qxTool&>(*this));
        }
    };
    EXPECT_EQ(MessageOf([] { AreEqual(HostsTool(), qxEndMill()); }), "Can't compare abstract class qxTool");
}

TEST(ToolRecord, StoresLatheToolsAsSolids) {
    const qxToolRecord::ToolPointer mill = MakeAuto<qxEndMill>(MakeMill(10));
    EXPECT_EQ(qxToolRecord(mill, "a", "b", 1, 0).GetTool(0), mill);
    const qxToolRecord::ToolPointer insert = MakeAuto<qxTriangleTurningTool>();
    // The constructor turns an insert into an extruded solid and throws if its last argument is 0.
    // SetTools doesn't convert: it stores the insert as given.
    qxToolRecord record(insert, "a", "b", 1, 0.01);
    EXPECT_TRUE(dynamic_cast<const qxGenericExtrudedTool*>(record.GetTool().Get()));
    EXPECT_NE(MessageOf([&] { qxToolRecord(insert, "a", "b", 1, 0); }), "");
    record.SetTools({{0, insert}});
    EXPECT_EQ(record.GetTool(), insert);
    EXPECT_TRUE(qxToolRecord({}, "a", "b", 1, 0).GetTools().empty());
}

TEST(ToolRecord, PrefersSomeNumbers) {
    const auto tool = [] { return qxToolRecord::ToolPointer(new qxEndMill); };
    qxToolRecord::Tools tools{{1, tool()}};
    qxToolRecord record;
    EXPECT_FALSE(record.GetTool());
    // The numbers are added so that the newest one wins each time: 3 beats 1, 2 beats 3 and 0
    // beats 2.
    for (const std::int32_t number : {1, 3, 2, 0}) {
        tools[number] = tool();
        record.SetTools(tools);
        EXPECT_EQ(record.GetTool(), tools[number]) << number;
    }
    // An empty entry at 0 is passed over in favour of 2, but asking for number 0 still gives the
    // empty pointer, as does a missing number.
    tools[0] = nullptr;
    record.SetTools(tools);
    EXPECT_EQ(record.GetTool(), tools[2]);
    EXPECT_FALSE(record.GetTool(0) || record.GetTool(7));
}

TEST(ToolRecord, ConvertsItsOwnTools) {
    const qxToolRecord::ToolPointer mill = MakeAuto<qxEndMill>(MakeMill(25.4));
    qxToolRecord record;
    // The same mill stands under two numbers with an empty entry between them. Converting has to
    // get past the null and still leave one shared mill, 1 inch wide from 25.4 mm.
    record.SetTools({{0, mill}, {1, nullptr}, {5, mill}});
    const qxToolRecord metric(record);
    record.SetUnits(qxInch);
    EXPECT_NEAR(dynamic_cast<const qxEndMill&>(*record.GetTool(5)).GetDiameter(), 1, 1e-12);
    EXPECT_EQ(record.GetTool(0), record.GetTool(5));
    EXPECT_EQ(metric.GetTool(0)->GetUnits(), qxMetric);
    EXPECT_FALSE(record == metric);
}

TEST(ToolRecord, Equality) {
    const auto mesh = [](float x) {
        return MakeAuto<qxTMesh<float>>(qxTMesh<float>::Points{{x, 0, 0}, {0, 1, 0}, {0, 0, 1}},
                                        qxTMesh<float>::Triangles{{{0, 1, 2}, {-1, -1, -1}, {1, 1, 1}}},
                                        qxMetric);
    };
    const auto mill = [](double diameter) {
        return qxToolRecord::ToolPointer(new qxEndMill(MakeMill(diameter)));
    };
    const qxToolRecord record(mill(10), "a", "b", 1, 0.5, {{3, mesh(1)}});
    // Each record differs from the first in one thing, so a field left out of the comparison shows
    // up by its index.
    const qxToolRecord others[] = {
        {mill(11), "a", "b", 1, 0.5, {{3, mesh(1)}}}, {mill(10), "x", "b", 1, 0.5, {{3, mesh(1)}}},
        {mill(10), "a", "x", 1, 0.5, {{3, mesh(1)}}}, {mill(10), "a", "b", 2, 0.5, {{3, mesh(1)}}},
        {mill(10), "a", "b", 1, 0.6, {{3, mesh(1)}}}, {mill(10), "a", "b", 1, 0.5, {{3, mesh(2)}}},
        {mill(10), "a", "b", 1, 0.5, {{4, mesh(1)}}}, {mill(10), "a", "b", 1, 0.5},
        {{}, "a", "b", 1, 0.5, {{3, mesh(1)}}},
    };
    for (const qxToolRecord& other : others) EXPECT_FALSE(record == other) << &other - others;
    // The mill and the mesh are new objects here, so their contents decide.
    EXPECT_TRUE(record == qxToolRecord(mill(10), "a", "b", 1, 0.5, {{3, mesh(1)}}));

    qxToolRecord more(record);
    // The order of the operands matters: each tool of the left record needs its equal on the
    // right, while extra tools on the right don't count.
    more.SetTools({{0, mill(10)}, {5, mill(12)}});
    EXPECT_TRUE(record == more);
    EXPECT_FALSE(more == record);
    more = record;
    more.SetFlag(true);
    EXPECT_FALSE(record == more);
    // NaN isn't equal to itself, so comparing with a copy fails; the same object passes because
    // identity is enough.
    const qxToolRecord unknown({}, "", "", 0, std::nan(""));
    EXPECT_TRUE(unknown == unknown);
    EXPECT_FALSE(unknown == qxToolRecord(unknown));
}
