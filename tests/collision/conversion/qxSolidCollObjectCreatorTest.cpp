/*
 * Checks how collision objects are made from tools: the names and numbers of their parts, the
 * members of the resulting groups, and their size once an offset is applied. Tools are built from
 * plain dimensions, handed to CreateFromTool with a choice of parts, and judged by member names,
 * flags and bounding boxes. A positive offset shrinks the tool and a negative one lets it grow.
 * The last test takes the way through CreateToolObjects instead.
 */
#include "collision/conversion/qxSolidCollObjectCreator.h"

#include "collision/conversion/CreateToolObjects.h"
#include "geometry/mesh/qxMeshFactory.h"
#include "tests/Thrown.h"
#include "tools/qxMeshSolidDefinition.h"
#include "tools/qxMills.h"
#include "tools/qxSawingTools.h"

#include <gtest/gtest.h>

namespace {

using Creator = cc::qxSolidCollObjectCreator;
using cadcam::qxToolPartFlags;
using Group = collision::qxCollGroup<double>;
using Tool = misc::qxAutoPointer<const cadcam::qxTool>;
using Strings = std::vector<std::string>;

const cadcam::qxHolder Disc = cadcam::CreateHolderDefinition(60, 30, measures::qxMetric);

// This mill has flutes, a shaft and a holder, but its arbor, given by units alone, yields no part.
// Several expectations below rest on that.
Tool MakeMill() {
    return Tool(
        new cadcam::qxEndMill(10, Disc, 60, 20, cadcam::qxArbor(measures::qxMetric), measures::qxMetric));
}

} // namespace

TEST(SolidCollObjectCreator, NamesPartsAndNumbersThemFromTheTip) {
    // The parts are bits: 1 flute, 2 shaft, 4 arbor and 8 holder, so 5 means flute and arbor. A
    // given name stands alone if all parts are chosen and is followed by the part in brackets if
    // only one is.
    const struct {
        const char* name;
        int parts;
        const char* expected;
    } cases[]{{"", 1, "Flute Part"},
              {"", 5, "Flute Part + Arbor Part"},
              {"", 15, "Flute Part + Shaft Part + Arbor Part + Holder Part"},
              {"n", 2, "n (Shaft Part)"},
              {"n", 15, "n"}};
    for (const auto& c : cases)
        EXPECT_EQ(Creator::MakePartName(c.name, qxToolPartFlags(c.parts)), c.expected);
    for (unsigned i = 0; i < 4; ++i) {
        EXPECT_EQ(int(Creator::ToToolPartInformation(i)), 1 << i);
        EXPECT_EQ(Creator::ToPartIndex(qxToolPartFlags(1 << i)), i);
    }
    // Four is the first index past the holder, and 3 below combines two flags, so neither has a
    // counterpart.
    EXPECT_EQ(MessageOf([] { Creator::ToToolPartInformation(4); }),
              "Can not convert given index to ToolPartInformation!");
    EXPECT_EQ(MessageOf([] { Creator::ToPartIndex(qxToolPartFlags(3)); }),
              "Can not convert given ToolPartInformation to index!");
}

TEST(SolidCollObjectCreator, MakesAGroupWithAMemberForEachPart) {
    const Tool saw(new cadcam::qxChainSawTool(Disc, 20, 0, 1, 100, 8, 500, 300, 80, measures::qxMetric));
    const struct {
        Tool tool;
        const char* group;
        Strings members;
        // Flags are compared in order, from the tip to the holder. The mill's lack 4 for want of
        // an arbor, and the saw has neither shaft nor arbor.
        std::vector<std::uint32_t> flags;
    } cases[]{
        {MakeMill(), "t, offset 0.5000", Strings(3, "t, offset 0.5000"), {1, 2, 8}},
        {saw, "", {"t, offset 0.5000 (Flute Part)", "t, offset 0.5000 (Holder Part)"}, {1, 8}},
    };
    for (const auto& c : cases) {
        const auto object = Creator::CreateFromTool(c.tool, "t", cadcam::qxAllPartsFlag, 0.01, 0.5);
        EXPECT_EQ(object->name, c.group);
        Strings members;
        std::vector<std::uint32_t> flags;
        // The cast to a reference throws if the object is no group, which fails the test at once.
        for (const auto& member : dynamic_cast<const Group&>(*object).GetMembers()) {
            members.push_back(ToAnsi(member->name));
            flags.push_back(member->flags);
        }
        EXPECT_EQ(members, c.members);
        EXPECT_EQ(flags, c.flags);
    }
    // An empty tool gives a null object, and so does asking for a part that the tool lacks, here
    // the arbor. Neither throws, so callers have to check the result.
    EXPECT_FALSE(Creator::CreateFromTool({}, "t", cadcam::qxAllPartsFlag, 0.01, 0));
    EXPECT_FALSE(Creator::CreateFromTool(MakeMill(), "t", cadcam::qxArborFlag, 0.01, 0));
    EXPECT_EQ(Thrown([&] { Creator::CreateFromTool(saw, "t", cadcam::qxNonCuttingPartFlag, 0.01, 0); }).code,
              191u);
}

// The corner is higher than the flutes, so that cones take the place of its ring.
TEST(SolidCollObjectCreator, RoundedToolsMayGrow) {
    const Tool mill(new cadcam::qxFaceMill(30, Disc, 50, 1, cadcam::qxArbor(measures::qxMetric), 5, 45, 10,
                                           cadcam::qxGivenCornerRadius, measures::qxMetric));
    const auto object = Creator::CreateFromTool(mill, "t", cadcam::qxCuttingPartFlag, 0.01, -0.5);
    // The tip is at 0 before growing, so an offset of -0.5 has to move the lowest point to -0.5,
    // even with cones in place of the ring.
    EXPECT_NEAR(object->GetBoundingBox().min.z, -0.5, 0.01);
}

// By much more than they are thick.
TEST(SolidCollObjectCreator, DiscsMayGrow) {
    const auto units = measures::qxMetric;
    const Tool mill(new cadcam::qxSlotMill(80, Disc, 0.5, cadcam::qxArbor(units), 0, cadcam::qxNoCornerRadius,
                                           50, cadcam::qxShoulder(16, 0.5, units), units));
    const auto object = Creator::CreateFromTool(mill, "t", cadcam::qxAllPartsFlag, 0.01, -3);
    // Half the diameter of 80 plus the growth of 3 makes 43.
    EXPECT_NEAR(object->GetBoundingBox().max.x, 43, 1e-6);
}

// The rest of the tool can be had alone.
TEST(SolidCollObjectCreator, RefusesHoldersGivenByMeshes) {
    const cadcam::qxHolder box(cadcam::qxMeshSolidDefinition<double>(
        cadcam::qxMeshFactory<double>::CreateBox({{-10, -10, 0}, {10, 10, 5}}, measures::qxMetric)));
    const Tool mill(
        new cadcam::qxEndMill(10, box, 60, 20, cadcam::qxArbor(measures::qxMetric), measures::qxMetric));
    // Only the choice of parts differs between the calls, so a refusal can be put down to the
    // holder.
    const auto create = [&](qxToolPartFlags parts) {
        return Creator::CreateFromTool(mill, "t", parts, 0.01, 0.5);
    };
    EXPECT_EQ(MessageOf([&] { create(cadcam::qxAllPartsFlag); }), "mesh not implemented yet");
    // Without the holder the same mill converts: half of 10 less the offset of 0.5 is 4.5.
    EXPECT_NEAR(create(cadcam::qxCuttingPartFlag)->GetBoundingBox().max.x, 4.5, 1e-9);
}

TEST(CreateToolObjects, NamesThePartsOfANamelessTool) {
    std::set<qxstring> names;
    for (const auto& [name, object] : cc::CreateToolObjects(MakeMill(), "", 0.01, 0, true, false, {}).objects)
        names.insert(name);
    // With no name given, the parts are named by their kind alone. Being a set, it checks neither
    // order nor repeated names.
    EXPECT_EQ(names, (std::set<qxstring>{"Flute Part", "Shaft Part", "Holder Part"}));
}
