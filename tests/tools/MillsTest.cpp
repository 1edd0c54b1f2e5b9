/*
 * Puts the typed revolved tools, from end mills to bore bars, through their defaults, unit
 * changes, stacking, refusals and casts. A table of default tools hides the concrete types behind
 * function pointers, so one loop can treat them alike, and GetLengths collects the numbers a tool
 * can tell. Refusals are compared as lists of error codes, the outermost first and its causes
 * after it. A random test then checks that whatever the constructors accept has finite measures,
 * and the last tests cover derived radii, type queries, casts and visitors.
 */
#include "tests/Thrown.h"
#include "tests/tools/Failures.h"
#include "tools/qxDrills.h"
#include "tools/qxToolTypeQuery.h"
#include "tools/qxWireSolidDefinition.h"

#include <functional>
#include <gtest/gtest.h>
#include <limits>
#include <random>

using namespace cadcam;
using measures::qxInch;
using measures::qxMetric;

namespace {

using Codes = std::vector<std::uint32_t>;
using Box = qx3dBoundingBox<double>;

// Fails every ordered comparison, so a check that only looks for values below a limit lets it
// through. That is why it is tried beside 0 and -1.
const double nan = std::nan("");
// Shared by the tests below: the holder is 40 wide and 30 high, the arbor 12 wide and 10 high, as
// the boxes of the stacked end mill show.
const qxHolder holder = CreateHolderDefinition(40, 30, qxMetric);
const qxArbor arbor = CreateArborDefinition(12, 10, qxMetric);

// All lengths that a tool tells.
template<class Tool> std::vector<double> GetLengths(const Tool& tool) {
    // The length and order of the list depend on the tool's type, so two lists can be compared by
    // index only when they come from the same type.
    std::vector<double> lengths;
// Adds the value only if the tool has such a getter. This has to stay inside a template: for a
// type that doesn't depend on a parameter, a missing getter in the requires expression would be a
// compile error instead of false.
#define QX_LENGTH(Getter)                                                                                    \
    if constexpr (requires { tool.Getter(); }) lengths.push_back(tool.Getter());
    QX_LENGTH(GetDiameter)
    QX_LENGTH(GetFluteLength)
    QX_LENGTH(GetShoulderLength)
    QX_LENGTH(GetCornerRadius)
    QX_LENGTH(GetLowerCornerRadius)
    QX_LENGTH(GetUpperCornerRadius)
    QX_LENGTH(GetOutsideDiameter)
    QX_LENGTH(GetUpperDiameter)
    QX_LENGTH(GetShoulderUpperDiameter)
    QX_LENGTH(GetTipDiameter)
    QX_LENGTH(GetTipLength)
    QX_LENGTH(GetConvexTipRadius)
    QX_LENGTH(GetFlatnessRadius)
#undef QX_LENGTH
    lengths.push_back(tool.GetShoulderDefinitionExtender().GetShoulderDiameter());
    lengths.push_back(tool.GetShoulderDefinitionExtender().GetShoulderBaseLength());
    // The four kinds of parts are bits 1, 2, 4 and 8, so 1 to 15 runs through every combination
    // except the empty one.
    for (int parts = 1; parts < 16; ++parts) {
        const Box box = tool.GetBoundingBox(qxToolPartFlags(parts));
        // A combination without any shape has no box and is skipped, since its corners would mean
        // nothing. The y values are left out because a body turned about z has the same extent in
        // x and y.
        if (box.IsInitialized()) lengths.insert(lengths.end(), {box.min.x, box.min.z, box.max.x, box.max.z});
    }
    return lengths;
}

// One default-built tool with the values expected of it. The tool is held by its base type; the
// two function pointers remember the concrete type and may be given only a tool of that type,
// because they cast without a check.
struct DefaultTool {
    misc::qxAutoPointer<qxTypedRevolvedTool> tool;
    int type;
    double diameter, fluteLength, shoulderLength, shoulderDiameter, shoulderStart;
    bool (*equalsDefault)(const qxTool&);
    std::vector<double> (*getLengths)(const qxTool&);
};
// A shoulder diameter or start of 0 means "not given" and falls back to the tool's diameter or
// flute length. The lambdas capture nothing, which is what lets them convert to plain function
// pointers.
template<class Tool>
DefaultTool Default(int type, double diameter, double flute, double length, double shoulder = 0,
                    double start = 0) {
    return {misc::qxAutoPointer<qxTypedRevolvedTool>(new Tool),
            type,
            diameter,
            flute,
            length,
            shoulder ? shoulder : diameter,
            start ? start : flute,
            [](const qxTool& tool) { return static_cast<const Tool&>(tool) == Tool(); },
            [](const qxTool& tool) { return GetLengths(static_cast<const Tool&>(tool)); }};
}

// The numbers in a row are the type, diameter, flute length and shoulder length, then the
// shoulder's diameter and start where they differ from the diameter and flute length. The first
// row is type 10 with diameter 10, flute 20 and shoulder 40, so its shoulder is 10 wide and starts
// at 20.
std::vector<DefaultTool> GetDefaultTools() {
    // The taper widens the radius 3 over the full 30 of length at 8 degrees: 3 + 30 * 0.1405 =
    // 7.216, so the diameter is about 14.43.
    const double taper = 2 * (3 + 30 * std::tan(8 * M_PI / 180));
    return {Default<qxEndMill>(10, 10, 20, 40),
            Default<qxBullMill>(19, 10, 25, 40),
            Default<qxRadMill>(15, 1, 1, 1.5),
            Default<qxSpherMill>(11, 10, 25, 40),
            Default<qxLolMill>(18, 10, 10, 40, 6),
            Default<qxFaceMill>(13, 1, 1, 1.5),
            Default<qxChamferMill>(12, 2, 20, 25, 20, 20),
            Default<qxDoveMill>(16, 20, 6, 40, 8),
            Default<qxTaperMill>(17, 6, 28, 30, taper, 30),
            Default<qxSlotMill>(14, 50, 4, 4),
            Default<qxConvexTipMill>(21, 10, 20, 40),
            Default<qxDrill>(3, 8, 50, 80),
            Default<qxSpotDrill>(2, 1, 1, 1.5),
            Default<qxCtrDrill>(1, 1, 1, 1.5),
            Default<qxCSink>(9, 1, 1, 1.5),
            Default<qxCntrBore>(8, 1, 1, 1.5),
            Default<qxReamer>(6, 0.2, 1, 1.6),
            Default<qxTapLH>(5, 1, 1, 1.5),
            Default<qxTapRH>(4, 1, 1, 1.5),
            Default<qxBoreBar>(7, 1, 1, 1.5)};
}

TEST(Mills, DefaultsAndKinds) {
    for (const DefaultTool& d : GetDefaultTools()) {
        SCOPED_TRACE(d.type);
        const qxToolTypeQuery query(*d.tool);
        EXPECT_EQ(query.GetToolType(), d.type);
        EXPECT_EQ(query.GetToolFamily(), qxRevolvedFamily);
        EXPECT_TRUE(query.IsTypedTool() && IsRevolvedTool(*d.tool) && HasHolder(*d.tool));
        // Compares addresses: the cast must return the same object, not a copy.
        EXPECT_EQ(&qxToolCaster::CastToTypedRevolvedTool(*d.tool), d.tool.Get());
        const auto& shoulder = d.tool->GetShoulderDefinitionExtender();
        EXPECT_EQ(d.tool->GetDiameter(), d.diameter);
        EXPECT_EQ(d.tool->GetFluteLength(), d.fluteLength);
        EXPECT_EQ(d.tool->GetShoulderLength(), d.shoulderLength);
        EXPECT_NEAR(shoulder.GetShoulderDiameter(), d.shoulderDiameter, 1e-12);
        EXPECT_EQ(shoulder.GetShoulderBaseLength(), d.shoulderStart);
        // False even where the shoulder's width isn't the tool's diameter, as for qxLolMill with 6
        // and 10. It turns true for a shoulder passed in, as in the end mill test below.
        EXPECT_FALSE(d.tool->HasDifferentShoulderDiameter());
    }
}

TEST(Mills, UnitsThereAndBack) {
    for (const DefaultTool& d : GetDefaultTools()) {
        SCOPED_TRACE(d.type);
        const std::vector<double> metric = d.getLengths(*d.tool);
        EXPECT_TRUE(d.equalsDefault(*d.tool));
        // The false asks for converted measures, so the tool keeps its size and its numbers
        // change. Converting back can leave rounding errors, which is why the result is compared
        // with a tolerance.
        d.tool->SetUnits(qxInch, false);
        EXPECT_FALSE(d.equalsDefault(*d.tool));
        const std::vector<double> inch = d.getLengths(*d.tool);
        d.tool->SetUnits(qxMetric, false);
        const std::vector<double> back = d.getLengths(*d.tool);
        // Stops the test on a mismatch, because the loop reads both lists by the same index. The
        // lists would differ in length if a part's box were lost in the conversion.
        ASSERT_EQ(metric.size(), inch.size());
        for (std::size_t i = 0; i < metric.size(); ++i) {
            EXPECT_NEAR(inch[i] * 25.4, metric[i], 1e-9) << i;
            EXPECT_NEAR(back[i], metric[i], 1e-9) << i;
        }
    }
}

TEST(EndMill, StacksItsParts) {
    // The shoulder length 40 comes before the flute length 20. From below, the cutting part fills
    // z from 0 to 20, the shoulder of diameter 8 fills 20 to 40, the arbor 40 to 50 and the holder
    // 50 to 80.
    const qxEndMill mill(10, holder, 40, 20, arbor, qxShoulder(8, 30, qxMetric), qxMetric);
    // The masks add up the bits of the parts. Mask 5 takes the cutting part and the arbor, and its
    // box also spans the shoulder between them; mask 0 gives a box that was never set.
    const struct {
        int parts;
        Box box;
    } cases[] = {
        {1, {{-5, -5, 0}, {5, 5, 20}}},
        {2, {{-4, -4, 20}, {4, 4, 40}}},
        {4, {{-6, -6, 40}, {6, 6, 50}}},
        {8, {{-20, -20, 50}, {20, 20, 80}}},
        {15, {{-20, -20, 0}, {20, 20, 80}}},
        {5, {{-6, -6, 0}, {6, 6, 50}}},
        {0, {}},
    };
    for (const auto& c : cases) EXPECT_EQ(mill.GetBoundingBox(qxToolPartFlags(c.parts)), c.box) << c.parts;
    EXPECT_EQ(mill.GetCuttingPartHeight(), 20);
    // The tool's height ends where the shoulder does; the arbor's 10 is added only in the call
    // after it, and the holder in neither.
    EXPECT_EQ(mill.GetToolHeight(), 40);
    EXPECT_EQ(mill.GetToolHeightWithArbor(), 50);
    EXPECT_TRUE(mill.HasDifferentShoulderDiameter());
}

TEST(EndMill, AWrongHolderIsRefused) {
    // Makes the holder inside the guarded call, so a failure while the profile is turned into a
    // holder would be reported in the same way as one from the mill.
    const auto create = [](const std::vector<qxTPoint2d<double>>& profile) {
        return GetFailures(
            [&] { qxEndMill(10, CreateHolderDefinition(profile, qxMetric), 40, 20, arbor, qxMetric); });
    };
    EXPECT_EQ(create({{20, 0}, {20, 10}}), Codes{});
    EXPECT_EQ(create({{20, 0}, {30, 10}, {25, 10}, {25, 5}, {20, 30}}).at(0), 2106u); // crosses itself
    qxEndMill mill;
    const qxEndMill before(mill);
    // The holder is good and the arbor's profile runs into itself at (25, 5). The exchange has to
    // fail as a whole: the mill still equals its earlier copy, so the good holder wasn't taken
    // over either.
    EXPECT_EQ(GetFailures([&] {
                  mill.ReplaceParts(holder, CreateArborDefinition(
                                                {{20, 0}, {30, 10}, {25, 10}, {25, 5}, {20, 30}}, qxMetric));
              }).at(0),
              2106u);
    EXPECT_TRUE(mill == before);
    mill.ReplaceParts(holder, arbor);
    EXPECT_TRUE(mill.GetHolder() == holder && mill.GetArbor() == arbor);
}

TEST(Mills, WrongParametersTellTheReason) {
    // Given explicitly where the diameter is 0. Without it, an end mill of diameter 0 ends with
    // 2185, the same code as qxShoulder(0, 1); with it, the mill's own codes 2158 and 2105 come
    // out.
    const qxShoulder thick(20, 20, qxMetric);
    // Many rows come in pairs around a limit. A corner radius of 5 on diameter 10 is accepted and
    // 5.1 is not. A drill of diameter 10 with a 90 degree point has a tip 5 long, so a length of 5
    // passes and 4.9 fails. A flute of 20 on a length of 19.99 gives 2103, while an excess of only
    // 5e-7 gets past that check and ends with 2187.
    const struct {
        std::function<void()> create;
        // Codes from the outermost error to its causes. An empty list means the tool is accepted,
        // and a single code an error without a cause.
        Codes failures;
    } cases[] = {
        {[&] { qxEndMill(10, holder, 19.99, 20, arbor, qxMetric); }, {2158, 2103}},
        {[&] { qxEndMill(10, holder, 20, 20.0000005, arbor, qxMetric); }, {2187}},
        {[&] { qxEndMill(10, holder, 20, 0, arbor, qxMetric); }, {2158, 2103}},
        {[&] { qxEndMill(-1, holder, 20, 20, arbor, qxMetric); }, {2158, 2105}},
        {[&] { qxEndMill(nan, holder, 20, 20, arbor, qxMetric); }, {2158, 2105}},
        {[&] { qxEndMill(0, holder, 20, 20, arbor, qxMetric); }, {2185}},
        {[&] { qxEndMill(0, holder, 20, 20, arbor, thick, qxMetric); }, {2158, 2105}},
        {[&] { qxEndMill(10, holder, 20, 20, arbor, 3); }, {2141}},
        {[&] { qxShoulder(0, 1, qxMetric); }, {2185}},
        {[&] { qxShoulder(1, nan, qxMetric); }, {2186}},
        {[&] { qxBullMill(10, holder, 20, 20, arbor, -1, qxMetric); }, {2116, 2163}},
        {[&] { qxBullMill(10, holder, 20, 20, arbor, 5.1, qxMetric); }, {2116, 2117}},
        {[&] { qxBullMill(10, holder, 20, 20, arbor, 5, qxMetric); }, {}},
        {[&] { qxRadMill(0, holder, 20, 20, arbor, 1, thick, qxMetric); }, {2158, 2105}},
        {[&] { qxLolMill(10, holder, 20, 20, arbor, 11, qxMetric); }, {2316, 2191}},
        {[&] { qxLolMill(10, holder, 20, 20, arbor, 6, qxShoulder(5, 20, qxMetric), qxMetric); },
         {2316, 2240}},
        {[&] { qxLolMill(10, holder, 20, 4, arbor, 6, qxShoulder(7, 4, qxMetric), qxMetric); }, {2316, 2241}},
        {[&] { qxLolMill(10, holder, 20, 4, arbor, 6, qxMetric); }, {}},
        {[&] { qxFaceMill(10, holder, 20, 20, arbor, 1, 30, 91, 1, qxMetric); }, {2133, 2122}},
        {[&] { qxFaceMill(10, holder, 20, 20, arbor, 1, 30, 90, 1, qxMetric); }, {}},
        {[&] { qxFaceMill(10, holder, 20, 20, arbor, 1, 9, 45, 1, qxMetric); }, {2133, 2123}},
        {[&] { qxFaceMill(10, holder, 20, 20, arbor, 1, 30, 45, 3, qxMetric); }, {2133, 2109}},
        {[&] { qxChamferMill(10, holder, 4, 4, arbor, 0, 45, 20, 0, qxMetric); }, {3423}},
        {[&] { qxChamferMill(10, holder, 20, 20, arbor, -1, 45, 20, 1, qxMetric); }, {2121, 2163}},
        {[&] { qxChamferMill(0, holder, 20, 20, arbor, 0, 45, 20, 3, thick, qxMetric); }, {2121, 2109}},
        {[&] { qxChamferMill(0, holder, 20, 20, arbor, 0, 45, 20, 1, thick, qxMetric); }, {2121, 2251}},
        {[&] { qxChamferMill(0, holder, 20, 20, arbor, 0, 45, 20, 0, thick, qxMetric); }, {}},
        {[&] { qxChamferMill(10, holder, 20, 20, arbor, 13, 45, 20, 1, qxMetric); }, {2121, 2152}},
        {[&] { qxChamferMill(10, holder, 20, 20, arbor, 1, 90, 20, 1, qxMetric); }, {2121, 2122}},
        {[&] { qxDoveMill(20, holder, 40, 12, arbor, 0, 45, 1, thick, qxMetric); }, {2127, 2141}},
        {[&] { qxDoveMill(20, holder, 40, 6, arbor, -1, 45, 1, thick, qxMetric); }, {2127, 2163}},
        {[&] { qxTaperMill(6, holder, 30, 28, arbor, 1, 8, 3, qxMetric); }, {2109}},
        {[&] { qxTaperMill(6, holder, 30, 20, arbor, 1, 8, 3, thick, qxMetric); }, {2126, 2109}},
        {[&] { qxTaperMill(6, holder, 30, 28, arbor, 4, 8, 1, qxMetric); }, {2126, 2117}},
        {[&] { qxTaperMill(6, holder, 30, 28, arbor, nan, 8, 1, qxMetric); }, {2185}},
        {[&] { qxSlotMill(50, holder, 4, arbor, 3, 1, qxMetric); }, {2124, 2125}},
        {[&] { qxSlotMill(50, holder, 4, arbor, 3, 2, 1, qxMetric); }, {2124, 3424}},
        {[&] { qxSlotMill(4, holder, 9, arbor, 3, 1, 1, qxMetric); }, {2124, 2336}},
        {[&] { qxSlotMill(6, holder, 8, arbor, 0, 2, qxMetric); }, {2124, 2336}}, // the full radius is 4
        {[&] { qxConvexTipMill(10, holder, 20, 20, arbor, 1, 10, 4, qxMetric); }, {2421, 2234}},
        {[&] { qxConvexTipMill(10, holder, 20, 20, arbor, 1, 4, 0.5, qxMetric); }, {2421, 2422}},
        {[&] { qxDrill(10, holder, 5, 5, arbor, 90, qxMetric); }, {}},
        {[&] { qxDrill(10, holder, 4.9, 4, arbor, 90, qxMetric); }, {2115, 2112}},
        {[&] { qxDrill(10, holder, 5, 5, arbor, 0, qxMetric); }, {2115, 2228}},
        {[&] { qxDrill(10, holder, 5, 5, arbor, 180, qxMetric); }, {}},
        {[&] { qxSpotDrill(1, holder, 500, 5, arbor, 0.5, qxMetric); }, {2118, 2113}},
        {[&] { qxCtrDrill(10, holder, 50, 5, arbor, 90, 60, 10, qxMetric); }, {}},
        {[&] { qxCtrDrill(10, holder, 50, 5, arbor, 90, 60, 10 + 1e-9, qxMetric); }, {2111, 2279}},
        {[&] { qxCtrDrill(10, holder, 50, 5, arbor, 90, 0, qxMetric); }, {2111, 2114}},
        {[&] { qxCSink(10, holder, 50, 5, arbor, -3, 1, 90, qxMetric); }, {}},
        {[&] { qxCSink(10, holder, 50, 5, arbor, 6, 0, 90, qxMetric); }, {2132, 2117}},
        {[&] { qxCntrBore(0, holder, 50, 5, arbor, qxShoulder(1, 5, qxMetric), qxMetric); }, {2158, 2105}},
        {[&] { qxReamer(10, holder, 50, 5, arbor, qxMetric, 1.5); }, {}},
        {[&] { qxReamer(10, holder, 50, 5, arbor, qxMetric, nan); }, {2158, 0}},
        {[&] { qxReamer().SetChamferDistance(1.5); }, {0}},
        {[&] { qxTapLH(10, holder, 50, 5, arbor, 1, 4, 90, 7, qxMetric); }, {2119, 2109}},
        {[&] { qxTapRH(10, holder, 50, 5, arbor, 1, 1, 0.5, 7, qxMetric); }, {2120, 2113}},
        {[&] { qxBoreBar(1, holder, 1, 1, arbor, 0, 89, 1, qxMetric); }, {2131, 2024}},
        {[&] { qxBoreBar(1, holder, 1, 1, arbor, 0, 90, 1, qxMetric); }, {2131, 2122}},
    };
    // The difference of the addresses is the row's index, which tells a failing row from its
    // neighbours.
    for (const auto& c : cases) EXPECT_EQ(GetFailures(c.create), c.failures) << &c - cases;
}

TEST(Mills, CornerRadiusTypes) {
    // A given radius as small as 5e-7 changes the type to "no corner", though the number itself is
    // kept. With a full corner the passed radius 3 is dropped and 0 is reported, because the type
    // alone describes the corner.
    const qxFaceMill tiny(10, holder, 20, 20, arbor, 5e-7, 30, 45, qxGivenCornerRadius, qxMetric),
        full(10, holder, 20, 20, arbor, 3, 30, 45, qxFullCornerRadius, qxMetric);
    EXPECT_EQ(tiny.GetCornerRadiusType(), qxNoCornerRadius);
    EXPECT_EQ(tiny.GetCornerRadius(), 5e-7);
    EXPECT_EQ(full.GetCornerRadiusType(), qxFullCornerRadius);
    EXPECT_EQ(full.GetCornerRadius(), 0);
    // The third measure after the arbor, 30, is the outside diameter, and it sets the widest
    // radius to 15.
    EXPECT_EQ(full.GetCuttingPartBox().max.x, 15);
    const qxChamferMill chamfer(10, holder, 25, 20, arbor, 0, 45, 20, qxFullCornerRadius, qxMetric);
    // The arc touches the flat bottom and the 45 degree cone, and its tangent length is radius *
    // tan(22.5 degrees). A full corner uses up the whole bottom radius of 5, so the corner radius
    // is 5 / 0.4142 = 12.07.
    EXPECT_NEAR(chamfer.GetCornerRadius(), 5 / std::tan(M_PI / 8), 1e-12);
    const qxTaperMill taper(10, holder, 25, 20, arbor, 0, 10, qxFullCornerRadius, qxMetric);
    EXPECT_EQ(taper.GetCornerRadius(), 5);
    // For a slot mill the thickness sets the limit: type 2 is the full corner, half of 4.
    EXPECT_EQ(qxSlotMill(50, holder, 4, arbor, 0, 2, qxMetric).GetUpperCornerRadius(), 2);
}

// The taper touches the corner arc: both have the same direction where they meet.
TEST(TaperMill, TheCornerLeadsIntoTheTaper) {
    // The corner of radius 2 has its centre at x = 5 - 2 = 3 and y = 2, which the checks below
    // rely on.
    const qxTaperMill mill(10, holder, 25, 20, arbor, 2, 10, qxGivenCornerRadius, qxMetric);
    const auto start = mill.GetCornerTangentPoint();
    const double a = 10 * M_PI / 180;
    EXPECT_NEAR(std::hypot(start.x - 3, start.y - 2), 2, 1e-12);
    // The taper runs in the direction (sin a, cos a). A zero product with the line from the centre
    // means a right angle, hence a smooth passage. The point is (3 + 2 * cos 10, 2 - 2 * sin 10),
    // about (4.97, 1.65).
    EXPECT_NEAR((start.x - 3) * std::sin(a) + (start.y - 2) * std::cos(a), 0, 1e-12);
    // From there the taper widens over the remaining height: 4.97 + 18.35 * 0.1763 = 8.205, which
    // makes a diameter of 16.41.
    EXPECT_NEAR(mill.GetUpperDiameter(), 2 * (start.x + (20 - start.y) * std::tan(a)), 1e-12);
    EXPECT_NEAR(mill.GetUpperDiameter(), 2 * mill.GetCuttingPartBox().max.x, 1e-12);
    EXPECT_NEAR(mill.GetShoulderUpperDiameter(), mill.GetShoulderDefinitionExtender().GetShoulderDiameter(),
                1e-12);
}

// Whatever a host passes, a tool that exists has a finite shape.
TEST(Mills, RandomParametersAreRefusedOrFinite) {
    // The fixed seed makes runs repeatable with the same library. The distributions may be
    // computed differently by another standard library, so the exact mix of tools can change
    // there.
    std::mt19937 random(1);
    const auto value = [&](double low, double high) {
        // Of the 61 equally likely draws, four give 0, NaN, infinity or -1, about 6.6 percent.
        // More would hide the accepted tools, since one bad parameter is often enough for a
        // refusal.
        switch (std::uniform_int_distribution<>(0, 60)(random)) {
        case 0:
            return 0.0;
        case 1:
            return nan;
        case 2:
            return std::numeric_limits<double>::infinity();
        case 3:
            return -1.0;
        default:
            return std::uniform_real_distribution<>(low, high)(random);
        }
    };
    // Runs one past the three corner types 0 to 2, so an unknown type is tried as well.
    const auto type = [&] { return std::uint32_t(std::uniform_int_distribution<>(0, 3)(random)); };
    // Shared with the creators by reference and without a value until the loop below sets them. A
    // creator must not be called before that.
    double d, s, l;
    const auto length = [&] { return value(0.1, 10); };
    const auto angle = [&] { return value(0, 100); };
    // Each creator draws the parameters beyond d, s and l for itself. The order in which C++
    // evaluates function arguments is open, so which draw lands in which parameter may vary with
    // the compiler.
    const std::function<std::vector<double>()> creators[] = {
        [&] { return GetLengths(qxEndMill(d, holder, s, l, arbor, qxMetric)); },
        [&] { return GetLengths(qxBullMill(d, holder, s, l, arbor, length(), qxMetric)); },
        [&] { return GetLengths(qxRadMill(d, holder, s, l, arbor, length(), qxMetric)); },
        [&] { return GetLengths(qxSpherMill(d, holder, s, l, arbor, qxMetric)); },
        [&] { return GetLengths(qxLolMill(d, holder, s, l, arbor, length(), qxMetric)); },
        [&] {
            return GetLengths(
                qxFaceMill(d, holder, s, l, arbor, length(), 3 * length(), angle(), type(), qxMetric));
        },
        [&] {
            return GetLengths(
                qxChamferMill(d, holder, s, l, arbor, length(), angle(), 3 * length(), type(), qxMetric));
        },
        [&] { return GetLengths(qxDoveMill(d, holder, s, l, arbor, length(), angle(), type(), qxMetric)); },
        [&] { return GetLengths(qxTaperMill(d, holder, s, l, arbor, length(), angle(), type(), qxMetric)); },
        [&] { return GetLengths(qxSlotMill(d, holder, l, arbor, length(), length(), type(), qxMetric)); },
        [&] {
            return GetLengths(
                qxConvexTipMill(d, holder, s, l, arbor, length(), 3 * length(), length(), qxMetric));
        },
        [&] { return GetLengths(qxDrill(d, holder, s, l, arbor, 2 * angle(), qxMetric)); },
        [&] { return GetLengths(qxSpotDrill(d, holder, s, l, arbor, 2 * angle(), qxMetric)); },
        [&] {
            return GetLengths(
                qxCtrDrill(d, holder, s, l, arbor, 2 * angle(), 2 * angle(), length(), length(), qxMetric));
        },
        [&] { return GetLengths(qxCSink(d, holder, s, l, arbor, length(), type(), 2 * angle(), qxMetric)); },
        [&] { return GetLengths(qxCntrBore(d, holder, s, l, arbor, qxMetric)); },
        [&] { return GetLengths(qxReamer(d, holder, s, l, arbor, qxMetric, value(0, 1))); },
        [&] {
            return GetLengths(qxTapRH(d, holder, s, l, arbor, length(), type(), 2 * angle(), 0, qxMetric));
        },
        [&] { return GetLengths(qxBoreBar(d, holder, s, l, arbor, length(), angle(), type(), qxMetric)); },
    };
    for (const auto& create : creators) {
        int accepted = 0;
        for (int i = 0; i < 1000; ++i) {
            // The shoulder length is built on the flute length, set just before it, so that it is
            // usually the longer one. Independent draws would often be refused for that reason
            // alone and say little about the rest.
            d = value(1, 20), l = value(1, 20), s = l + value(0, 20);
            std::vector<double> lengths;
            // A refusal is a valid outcome and is skipped. GetFailures catches only the library's
            // own exception, so one of another kind still fails the test.
            if (!GetFailures([&] { lengths = create(); }).empty()) continue;
            ++accepted;
            ASSERT_TRUE(std::ranges::all_of(lengths, [](double x) { return std::isfinite(x); }))
                << &create - creators;
        }
        // Guards against an empty success: if a creator's tools were nearly all refused, the check
        // for finite values would have had nothing to look at.
        EXPECT_GT(accepted, 5) << &create - creators;
    }
}

TEST(Mills, DiametersAndRadiiThatFollowFromOthers) {
    const qxArbor cone = CreateArborDefinition(6, 8, 10, measures::qxMetric);
    // The first diameter is the one at the arbor's lower end, 6 here. A wire has no such revolved
    // profile, and the answer is then 0.
    EXPECT_NEAR(qxLolMill::GetArborFirstDiameter(cone), 6, 1e-12);
    const qxArbor wire(qxWireSolidDefinition<double>(3, 10, measures::qxMetric, false));
    EXPECT_EQ(qxLolMill::GetArborFirstDiameter(wire), 0);

    // Hides the shared holder of the same name. This one has no shape, and the mills below are
    // built with it all the same.
    const qxHolder holder(measures::qxMetric);
    // The index is the corner type: type 0 ignores the passed radius 1, type 1 keeps it, and type
    // 2 takes half the diameter 6.
    const double expected[] = {0, 1, 3}; // without a corner, as given, full
    for (std::uint32_t type = 0; type < 3; ++type)
        EXPECT_EQ(
            qxTaperMill(6, holder, 30, 28, cone, 1, 8, type, measures::qxMetric).GetCornerRadiusByType(),
            expected[type]);
}

TEST(ToolTypes, QueriesAndCasts) {
    const qxEndMill mill;
    qxToolTypeQuery query;
    EXPECT_EQ(MessageOf([&] { query.GetToolType(); }), "No tool provided yet.");
    // The query remembers the tool passed here, and that is why the next call can ask for the
    // family without one. Asked before any tool was given, it throws.
    EXPECT_EQ(query.GetToolType(mill), 10);
    EXPECT_EQ(query.GetToolFamily(), 0);
    EXPECT_EQ(&qxToolCaster::CastToRevolvedTool(mill), &mill);
    EXPECT_EQ(MessageOf([&] { qxToolCaster::CastToWireTool(mill); }),
              "cadcam::qxToolCaster::qxCasting2WireChecker::Default: qxCasting2WireChecker: Illegal casting");
    // An empty pointer is cast to an empty pointer without an error, whereas a tool of the wrong
    // kind throws.
    EXPECT_FALSE(qxToolCaster::CastToTypedExtrudedTool({}));
    EXPECT_NE(MessageOf([&] {
                  qxToolCaster::CastToTypedExtrudedTool(misc::qxAutoPointer<const qxTool>(new qxEndMill));
              }),
              "");
    EXPECT_FALSE(IsTurningTool(mill) || IsWireTool(mill) || IsGenericRevolvedTool(mill));
    EXPECT_TRUE(HaveSameToolFamily(mill, qxDrill()));
    // The corner radius decides the kind: half the diameter is a ball nose, something between that
    // and 0 a bull nose, and 0 a flat end.
    EXPECT_TRUE(IsBallNose(10, 5) && IsBullNose(10, 2) && !IsBullNose(10, 0) && IsFlatEnd(0));

    qxToolVisitor visitor;
    qxToolBranchVisitor branches;
    // Neither visitor has a handler for an end mill, and the visit then ends in error 2020 instead
    // of passing silently.
    EXPECT_EQ(GetFailures([&] { mill.Accept(visitor); }), Codes{2020});
    EXPECT_EQ(GetFailures([&] { mill.Accept(branches); }), Codes{2020});
}

} // namespace
