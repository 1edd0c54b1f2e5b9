/*
 * Checks the outlines of whole tools by the volume they enclose when revolved, which is compared
 * with the formulas for cylinders and truncated cones. Generic tools show how parts are stacked
 * and how flags select them, end mills how the neck, the shank and the tolerance shape the
 * outline, and wires the simplest case. The last test fixes which tools have no outline and how
 * that is reported.
 */
#include "geometry/contour/qx2dSelfIntersectionChecker.h"
#include "tests/Thrown.h"
#include "tests/tools/profiles/Outlines.h"
#include "tools/qxEachTool.h"
#include "tools/qxRevolvedToolApproximation.h"
#include "tools/qxSolidDefinitionVisitors.h"

#include <gtest/gtest.h>
#include <random>

using namespace cadcam;
using measures::qxMetric;
using profiles::GetVolume;

namespace {

using Contour = qx2dContour<double>;
using CuttingPart = qxCuttingPartDefinition<double>;
using NonCuttingPart = qxNonCuttingPartDefinition<double>;

// Runs from the axis along the bottom, up the side and back to the axis, so that revolving it
// gives a full cylinder. Part decides which section of the tool it counts towards.
template<class Part>
misc::qxAutoPointer<qxToolPartDefinition<double>> MakeCylinder(double radius, double height) {
    return misc::MakeAuto<Part>(qxRevolvedSolidDefinition<double>(
        profiles::Chain<double>({{0, 0}, {radius, 0}, {radius, height}, {0, height}}), qxMetric));
}
double GetCylinderVolume(double radius, double height) {
    return M_PI * radius * radius * height;
}

} // namespace

TEST(OutlinesOfGenericTools, StackTheirParts) {
    // This holder is a mesh without a profile. It adds neither volume nor height, so the parts
    // listed after it are stacked as if it weren't there.
    const auto mesh = misc::MakeAuto<qxHolder>(qxMeshSolidDefinition<double>(qxMetric));
    const qxGenericRevolvedTool tool({MakeCylinder<CuttingPart>(5, 20), MakeCylinder<CuttingPart>(3, 10),
                                      MakeCylinder<NonCuttingPart>(4, 30), mesh, MakeCylinder<qxArbor>(6, 10),
                                      MakeCylinder<qxHolder>(20, 40), MakeCylinder<qxHolder>(25, 15)},
                                     qxMetric);
    const auto outline = CreateRevolvedToolApproximation(tool, 0, 0);
    ASSERT_TRUE(outline);
    const double cutting = GetCylinderVolume(5, 20) + GetCylinderVolume(3, 10),
                 nonCutting = GetCylinderVolume(4, 30), arbor = GetCylinderVolume(6, 10),
                 holder = GetCylinderVolume(20, 40) + GetCylinderVolume(25, 15);
    EXPECT_NEAR(GetVolume(outline->GetCuttingPartContour()), cutting, 1e-6);
    EXPECT_NEAR(GetVolume(outline->GetNonCuttingPartContour()), nonCutting, 1e-6);
    EXPECT_NEAR(GetVolume(outline->GetArborContour()), arbor, 1e-6);
    EXPECT_NEAR(GetVolume(outline->GetHolderContour()), holder, 1e-6);
    // The parts below the holder are 20 + 10 + 30 + 10 = 70 high; with its own 40 + 15 the tool
    // ends at 125.
    EXPECT_EQ(outline->GetHolderContour().GetBoundingBox().min.y, 70);

    const Contour whole = outline->GetPartsContour({});
    EXPECT_NEAR(GetVolume(whole), cutting + nonCutting + arbor + holder, 1e-6);
    EXPECT_EQ(whole.GetEndPoint(), qxTPoint2d<double>(0, 125));
    EXPECT_NEAR(GetVolume(outline->GetPartsContour({false, true, true, false})), nonCutting + arbor, 1e-6);
    EXPECT_TRUE(outline->GetPartsContour({false, false, false, false}).GetElements().empty());
    // The arbor alone is one cylinder, which takes four points: two on the axis and two on the
    // rim.
    EXPECT_EQ(outline->GetPartsPolyline({false, false, true, false}, 0.01).GetPoints().size(), 4u);
    EXPECT_TRUE(CreateRevolvedToolApproximation(tool, 0, 0, {true, true, true, false})
                    ->GetHolderContour()
                    .GetElements()
                    .empty());
}

// The neck widens or narrows from the flutes to the shank; without a neck the shank begins with a step.
TEST(OutlinesOfMills, ReachTheShankBelowItsTop) {
    std::mt19937 random(1);
    const auto draw = [&](double low, double high) {
        return std::uniform_real_distribution<double>(low, high)(random);
    };
    for (int i = 0; i < 300; ++i) {
        // Every third tool has no neck, and every second one no tolerance. The tolerance is at
        // most 0.9, less than the shortest flutes of 1 and the smallest radius of 2, so the flutes
        // and the shank don't vanish.
        const double radius = draw(2, 30), flutes = draw(1, 20), top = flutes + draw(1, 60),
                     shank = draw(2, 30), base = i % 3 ? draw(flutes, top) : flutes,
                     t = i % 2 ? draw(0, 0.9) : 0;
        const qxEndMill tool(2 * radius, qxHolder(qxMetric), top, flutes, qxArbor(qxMetric),
                             qxShoulder(2 * shank, base, qxMetric), qxMetric);
        const auto outline = CreateRevolvedToolApproximation(tool, 0, t);
        ASSERT_TRUE(outline);
        // The neck is a truncated cone between the shrunk radii: 2 and 4 over a height of 3 give
        // 28 * pi. Its volume is 0 where the shank begins right at the flutes.
        const double r = radius - t, s = shank - t,
                     neck = M_PI / 3 * (r * r + r * s + s * s) * (base - flutes);
        // The tolerance shortens the flutes at the bottom but not at the top, where the shaft goes
        // on.
        EXPECT_NEAR(GetVolume(outline->GetCuttingPartContour()), GetCylinderVolume(r, flutes - t), 1e-6);
        EXPECT_NEAR(GetVolume(outline->GetNonCuttingPartContour()), neck + GetCylinderVolume(s, top - base),
                    1e-6);
        EXPECT_EQ(outline->GetCuttingPartContour().GetStartPoint(), qxTPoint2d<double>(0, t));
        EXPECT_EQ(outline->GetCuttingPartContour().GetBoundingBox().max.x, r);
        const Contour whole = outline->GetPartsContour({});
        EXPECT_NEAR(GetVolume(whole),
                    GetCylinderVolume(r, flutes - t) + neck + GetCylinderVolume(s, top - base), 0.01);
        EXPECT_FALSE(qx2dSelfIntersectionChecker::HasSelfIntersections(whole)) << i;
    }
    EXPECT_EQ(MessageOf([] { CreateRevolvedToolApproximation(qxEndMill(), 0, 100); }),
              "profile tolerance larger than toolRadius");
}

TEST(OutlinesOfWires, AreCylinders) {
    const auto outline = CreateRevolvedToolApproximation(qxWireTool(0.5, 80, qxMetric, false), 0, 0);
    ASSERT_TRUE(outline);
    EXPECT_NEAR(GetVolume(outline->GetPartsContour({})), GetCylinderVolume(0.25, 80), 1e-9);
    // Only the last argument differs from the wire above, and it alone makes the result empty.
    EXPECT_FALSE(CreateRevolvedToolApproximation(qxWireTool(0.5, 80, qxMetric, true), 0, 0));
}

// The lack of an outline is reported in two ways: an empty pointer for the first three tools and
// an exception with code 2020 for the other two. A caller that takes tools of every kind has to
// handle both.
TEST(ToolOutlines, ExistForBodiesOfRevolutionOnly) {
    EXPECT_FALSE(CreateRevolvedToolApproximation(qxGenericTool(), 0, 0));
    EXPECT_FALSE(CreateRevolvedToolApproximation(qxChainSawTool(), 0, 0));
    EXPECT_FALSE(CreateRevolvedToolApproximation(qxGenericExtrudedTool(), 0, 0));
    EXPECT_EQ(Thrown([] { CreateRevolvedToolApproximation(qxSquareTurningTool(), 0, 0); }).code, 2020u);
    EXPECT_EQ(Thrown([] { CreateRevolvedToolApproximation(qxOpticDiamondTool(), 0, 0); }).code, 2020u);
    EXPECT_EQ(ToAnsi(qxtoolapproximationException(2176).GetMessage()),
              "Couldn't handle qxGenericExtrudedTool object");
}
