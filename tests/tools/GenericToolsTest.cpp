/*
 * Exercises the container that stacks tool parts along z and the two generic tools: the revolved
 * one, which stacks its parts, and the general one, which gives each part its own placement
 * matrix. Small builders make cylinders and wrap them as parts or as placed entries, so expected
 * boxes and heights can be added up by hand. The tests then look at offsets and boxes by part
 * kind, at copies that must not share changes with their source, at unit conversion, and at what
 * is refused on construction. The shared stack of four parts feeds several tests and has to stay
 * as it is.
 */
#include "tests/Thrown.h"
#include "tests/tools/Failures.h"
#include "tools/qxGenericRevolvedTool.h"
#include "tools/qxGenericTool.h"
#include "tools/qxSolidDefinitionVisitors.h"
#include "tools/qxToolTypeQuery.h"

#include <gtest/gtest.h>
#include <limits>

using namespace cadcam;
using measures::qxInch;
using measures::qxMetric;

namespace {

using Codes = std::vector<std::uint32_t>;
using Box = qx3dBoundingBox<double>;
using P3 = qxTPoint3d<double>;
using Revolved = qxRevolvedSolidDefinition<double>;
using Placement = qxMatrix4<double>;
using CuttingPart = qxCuttingPartDefinition<double>;
using NonCuttingPart = qxNonCuttingPartDefinition<double>;

// The two points are (radius, height) pairs of the half profile that is turned about the z axis.
// The bottom lies at 0, so stacking or placing alone decides where a part ends up.
Revolved Cylinder(double radius, double height) {
    return Revolved(qx2dPolyLine<double>({{radius, 0}, {radius, height}}), qxMetric);
}
template<class Part>
misc::qxAutoPointer<qxToolPartDefinition<double>> MakePart(double radius, double height) {
    return misc::MakeAuto<Part>(Cylinder(radius, height));
}
// Wraps fresh copies of the part and the matrix, so the same part can be placed several times with
// different matrices.
template<class Part> qxToolPartEntry<Part> Place(const Part& part, const Placement& placement) {
    return {misc::MakeAuto<Part>(part), misc::MakeAuto<Placement>(placement)};
}

// Listed from the cutting end upwards: the cutting part fills z from 0 to 20, the non-cutting one
// 20 to 50, the arbor 50 to 60 and the holder 60 to 100. The offsets and boxes expected below
// follow from these heights.
const qxToolPartsContainer::Parts stack{MakePart<CuttingPart>(5, 20), MakePart<NonCuttingPart>(4, 30),
                                        MakePart<qxArbor>(6, 10), MakePart<qxHolder>(20, 40)};

TEST(ToolPartsContainer, StacksItsParts) {
    const qxToolPartsContainer container(stack), empty;
    EXPECT_EQ(container.GetCuttingParts().front().offset, 0);
    EXPECT_EQ(container.GetNonCuttingParts().front().offset, 20);
    EXPECT_EQ(container.GetArbors().front().offset, 50);
    EXPECT_EQ(container.GetHolders().front().offset, 60);
    EXPECT_EQ(container.GetPartsBox(qxArborFlag), Box({-6, -6, 50}, {6, 6, 60}));
    // Flags combine into one box around the chosen parts, including the gap between them: the
    // holder gives the width, the cutting part the lower end.
    EXPECT_EQ(container.GetPartsBox(qxHolderFlag | qxCuttingPartFlag), Box({-20, -20, 0}, {20, 20, 100}));
    // The diameter is that of the cutting part, 2 * 5, though the arbor and the holder are wider.
    EXPECT_EQ(container.GetDiameter(), 10);
    EXPECT_EQ(container.GetMinimum(), 0);
    EXPECT_EQ(container.GetToolParts().size(), 2u);
    EXPECT_TRUE(empty.GetToolParts().empty() && !empty.GetPartsBox(qxAllPartsFlag).IsInitialized());
    EXPECT_EQ(empty.GetDiameter(), 0);

    // An arbor between the tool's parts lifts the upper one, but not as seen without arbors.
    const qxToolPartsContainer mixed({MakePart<CuttingPart>(5, 20), MakePart<qxArbor>(6, 10),
                                      misc::MakeAuto<qxHolder>(qxMetric), MakePart<NonCuttingPart>(4, 30)});
    // The full stack counts the arbor, 20 + 10, while the references to tool parts skip it and
    // give 20. The holder without a shape adds no height.
    EXPECT_EQ(mixed.GetNonCuttingParts().front().offset, 30);
    EXPECT_EQ(mixed.GetToolPartRefs().back().offset, 20);
}

TEST(ToolPartsContainer, OwnsItsParts) {
    qxToolPartsContainer container(stack), copy;
    copy = container;
    EXPECT_TRUE(copy == container);
    // Converts the copy's parts. If the assignment had shared them, the container and the global
    // stack would change as well, which the checks after it would show.
    copy.SetPartsUnits(qxInch);
    EXPECT_NEAR(copy.GetDiameter(), 10 / 25.4, 1e-12);
    EXPECT_EQ(copy.GetToolParts().front(), copy.GetParts().front());
    EXPECT_FALSE(copy == container);
    EXPECT_EQ(container.GetDiameter(), 10);
    EXPECT_EQ(stack.front()->GetUnits(), qxMetric);
    qxToolPartsContainer::Parts turned(stack);
    // Swaps two entries in the local list only. The same parts in another order make a different
    // container.
    std::swap(turned.front(), *std::next(turned.begin()));
    EXPECT_FALSE(qxToolPartsContainer(turned) == container);
}

TEST(ToolPartsContainer, ChecksToolPartsOnly) {
    // The third segment ends at (25, 5), a point on the first one, so the profile runs into
    // itself.
    const qx2dPolyLine<double> crossing({{20, 0}, {30, 10}, {25, 10}, {25, 5}, {20, 30}});
    const Revolved wrong(crossing, qxMetric);
    const auto create = [](const auto& part) {
        return GetFailures(
            [&] { qxToolPartsContainer({misc::MakeAuto<std::decay_t<decltype(part)>>(part)}); });
    };
    // The same bad profile passes as a holder and fails as a cutting or non-cutting part, with a
    // code for each kind. Only the outermost code is compared there, by at(0).
    EXPECT_EQ(create(qxHolder(wrong)), Codes{});
    EXPECT_EQ(create(CuttingPart(wrong)).at(0), 2244u);
    EXPECT_EQ(create(NonCuttingPart(wrong)).at(0), 2245u);
    EXPECT_EQ(create(CuttingPart(qxMeshSolidDefinition<double>(qxMetric))), Codes{2172});

    const qxToolPartsContainer container(stack);
    // The list hands out the parts themselves, so a shape can be exchanged after the construction
    // checks have run. The diameter is then asked of a wire where a revolved shape is needed, and
    // the conversion throws.
    container.GetParts().front()->AssignSolidDefinition(qxWireSolidDefinition<double>(1, 1, qxMetric, false));
    EXPECT_EQ(MessageOf([&] { container.GetDiameter(); }),
              "Illegal conversion of qxWireSolidDefinition& to qxRevolvedSolidDefinition& type object");
}

TEST(GenericRevolvedTool, StacksArborAndHolder) {
    const qxHolder holder(Cylinder(20, 40));
    const qxArbor arbor(Cylinder(6, 10));
    const qxGenericRevolvedTool tool(holder, arbor, NonCuttingPart(Cylinder(4, 30)),
                                     CuttingPart(Cylinder(5, 20)), qxMetric);
    // The tool height covers the cutting and non-cutting parts, 20 + 30; arbor and holder count
    // only in the height of all parts.
    EXPECT_EQ(tool.GetToolHeight(), 50);
    EXPECT_EQ(tool.GetPartsHeight(qxAllPartsFlag), 100);
    EXPECT_EQ(tool.GetDiameter(), 10);
    EXPECT_TRUE(tool.GetHolder() == holder && tool.GetArbor() == arbor);
    // The constructor takes the parts from the holder down, yet the container holds them from the
    // cutting end up.
    EXPECT_TRUE(tool.GetPartsContainer() == qxToolPartsContainer(stack));

    // Given as a list alone, the same parts count, and the tool has no holder of its own.
    const qxGenericRevolvedTool listed(stack, qxMetric);
    EXPECT_EQ(listed.GetBoundingBox(qxAllPartsFlag), tool.GetBoundingBox(qxAllPartsFlag));
    EXPECT_EQ(listed.GetHolder().GetHeight(), 0);
    EXPECT_TRUE(IsGenericRevolvedTool(listed) && IsRevolvedTool(listed));
    EXPECT_EQ(&qxToolCaster::CastToGenericRevolvedTool(listed), &listed);
    // A generic revolved tool passes as a revolved tool but isn't one of the typed ones, so this
    // cast throws.
    EXPECT_EQ(MessageOf([&] { qxToolCaster::CastToTypedRevolvedTool(listed); }),
              "cadcam::qxToolCaster::qxCasting2TypedRevolvedChecker::Default: "
              "qxCasting2TypedRevolvedChecker: illegal casting");
    EXPECT_FALSE(qxGenericRevolvedTool().GetBoundingBox(qxAllPartsFlag).IsInitialized());
}

TEST(GenericRevolvedTool, UnitsAndText) {
    qxGenericRevolvedTool tool(stack, qxMetric);
    tool.SetText("T1");
    qxGenericRevolvedTool copy(tool);
    EXPECT_TRUE(copy == tool);
    copy.SetText("T2");
    EXPECT_FALSE(copy == tool);
    copy = tool;
    // With false the measures are converted, 100 becoming 100 / 25.4. With true, further down, the
    // numbers stay and only the unit changes.
    copy.SetUnits(qxInch, false);
    EXPECT_NEAR(copy.GetPartsHeight(qxAllPartsFlag), 100 / 25.4, 1e-12);
    EXPECT_EQ(tool.GetPartsHeight(qxAllPartsFlag), 100);
    copy = tool;
    copy.SetUnits(qxInch, true);
    EXPECT_EQ(copy.GetPartsHeight(qxAllPartsFlag), 100);
}

TEST(GenericTool, PlacesItsParts) {
    const CuttingPart part(Cylinder(5, 20));
    const auto raised = Placement::CreateTranslation({0, 0, 50});
    const auto lying = Placement::CreateRotationDeg({1, 0, 0}, 90);
    const qxHolder holder(Cylinder(10, 30));
    const qxGenericTool tool({Place(holder, raised), Place(holder, Placement::CreateTranslation({0, 0, 60}))},
                             {}, {}, {Place(part, raised), Place(part, lying)}, qxMetric);
    // The raised cylinder reaches z = 70. The lying one, turned by 90 degrees about x, sends z to
    // -y and so covers y from -20 to 0 and z from -5 to 5. Together they give the expected box;
    // the tolerance is for the rounded cosine of 90 degrees.
    const Box box = tool.GetBoundingBox(qxCuttingPartFlag), expected({-5, -20, -5}, {5, 5, 70});
    for (int i = 0; i < 3; ++i) {
        EXPECT_NEAR(box.min[i], expected.min[i], 1e-12);
        EXPECT_NEAR(box.max[i], expected.max[i], 1e-12);
    }
    // The holders fill 50 to 80 and 60 to 90. The height is the span of both, 40, not the sum of
    // 60.
    EXPECT_EQ(tool.GetHoldersHeight(), 40);
    EXPECT_EQ(tool.GetArborsHeight(), 0);
    EXPECT_FALSE(HasHolder(tool));
    EXPECT_EQ(MessageOf([&] { tool.GetHolder(); }), "GetHolder's result is undefined for a GenericTool.");
    EXPECT_FALSE(qxGenericTool().GetBoundingBox(qxAllPartsFlag).IsInitialized());

    constexpr double infinity = std::numeric_limits<double>::infinity();
    const CuttingPart wire(qxWireSolidDefinition<double>(2, 0, qxMetric, true));
    // The wire has no end along z. A plain matrix product would multiply 0 by infinity, which is
    // NaN, so the finite sides at 1 show that the endless axis is handled apart.
    EXPECT_EQ(qxGenericTool({}, {}, {}, {Place(wire, raised)}, qxMetric).GetBoundingBox(qxCuttingPartFlag),
              Box({-1, -1, -infinity}, {1, 1, infinity}));
}

TEST(GenericTool, HasOnePartOfEachKind) {
    const auto holder = Place(qxHolder(Cylinder(10, 30)), Placement::CreateTranslation({0, 0, 60}));
    const auto arbor = Place(qxArbor(Cylinder(8, 10)), Placement::CreateTranslation({0, 0, 50}));
    const auto shank =
        Place(qxNonCuttingPartDefinition<double>(Cylinder(5, 30)), Placement::CreateTranslation({0, 0, 20}));
    const auto cutter = Place(CuttingPart(Cylinder(5, 20)), Placement());
    const qxGenericTool tool(holder, arbor, shank, cutter, qxMetric);
    EXPECT_TRUE(tool == qxGenericTool({holder}, {arbor}, {shank}, {cutter}, qxMetric));
    EXPECT_EQ(tool.GetBoundingBox(qxNonCuttingPartFlag), Box({-5, -5, 20}, {5, 5, 50}));
}

TEST(GenericTool, RefusesPlacementsThatDistort) {
    // Four departures from a pure turn and shift: a stretched axis, a last element other than 1, a
    // NaN, and a skew of 1e-6 that is still tolerated. A NaN fails every ordered comparison, so a
    // test for "too far off" alone would let it pass. The arbor has no shape, which leaves the
    // matrix as the cause of a refusal.
    Placement scaled, divided, broken, nearly;
    scaled[0] = 2;
    divided[15] = 2;
    broken[7] = std::nan("");
    nearly[1] = 1e-6;
    const auto create = [](const Placement& placement) {
        return MessageOf([&] { qxGenericTool({}, {Place(qxArbor(qxMetric), placement)}, {}, {}, qxMetric); });
    };
    for (const Placement& placement : {scaled, divided, broken})
        EXPECT_EQ(create(placement), "Non isometric matrix passed to qxGenericTool");
    EXPECT_EQ(create(nearly), "");
}

TEST(GenericTool, CopiesChangeTheirUnitsAlone) {
    const auto entry = Place(CuttingPart(Cylinder(5, 20)), Placement::CreateTranslation({1, 2, 50}));
    const qxGenericTool tool({}, {}, {}, {entry}, qxMetric);
    qxGenericTool copy(tool);
    EXPECT_TRUE(copy == tool);
    copy.SetUnits(qxInch, false);
    // The shift has to be converted with the part: z ends at 50 + 20 and x at 1 + 5, both divided
    // by 25.4.
    EXPECT_NEAR(copy.GetBoundingBox(qxAllPartsFlag).max.z, 70 / 25.4, 1e-12);
    EXPECT_NEAR(copy.GetBoundingBox(qxAllPartsFlag).max.x, 6 / 25.4, 1e-12);
    EXPECT_EQ(tool.GetBoundingBox(qxAllPartsFlag).max.z, 70);
    EXPECT_FALSE(copy == tool);
    // What was converted can be built again.
    const qxGenericTool rebuilt({}, {}, {}, copy.GetCuttingParts(), qxInch);
    EXPECT_TRUE(rebuilt == copy);
}

TEST(GenericTool, IsATurningToolWhenItsInsertsAreUnturned) {
    qxExtrudedContourProfile<double> profile;
    profile.contours.emplace_back(qx2dPolyLine<double>({{0, 0}, {1, 0}, {1, 1}, {0, 0}}));
    const CuttingPart insert(qxExtrudedSolidDefinition<double>(profile, {0, 0, 1}, qxMetric)),
        cutter(Cylinder(5, 20));
    const auto isTurningTool = [](const qxGenericTool::CuttingParts& parts) {
        return IsTurningTool(qxGenericTool({}, {}, {}, parts, qxMetric));
    };
    const Placement moved = Placement::CreateTranslation({1, 2, 3});
    Placement turned = moved;
    // So slight a turn is within what the constructor accepts, since 1e-6 passes above, yet it is
    // enough to stop the tool from being a turning tool.
    turned[1] = 1e-9;
    EXPECT_TRUE(isTurningTool({Place(insert, moved)}));
    // One turned insert or one revolved cutter among the cutting parts is enough for a no, and so
    // is having no cutting part.
    EXPECT_FALSE(isTurningTool({Place(insert, moved), Place(insert, turned)}));
    EXPECT_FALSE(isTurningTool({Place(insert, moved), Place(cutter, moved)}));
    EXPECT_FALSE(isTurningTool({}));
}

} // namespace
