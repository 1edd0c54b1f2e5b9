/*
 * Converts typed lathe tools into generic extruded ones and checks that outlines, units and
 * position survive. The solids of insert and holder are taken out of the generic tool through a
 * visitor, and their areas are compared with those of the outlines that qxTurningToolHelper gives
 * for the typed tool. Further tests cover curves finer than the tolerance, the placement in space
 * for both hands, and the input that is refused.
 */
#include "geometry/contour/SignedArea.h"
#include "tests/Thrown.h"
#include "tools/qxExtrudedTools.h"
#include "tools/qxGenericExtrudedConversion.h"
#include "tools/qxMills.h"
#include "tools/qxSolidDefinitionVisitors.h"
#include "tools/qxTurningToolHelper.h"

#include <gtest/gtest.h>

using namespace cadcam;
using measures::qxInch;
using measures::qxMetric;

namespace {

// The part hands out its solid by a general interface, so the extractor has to visit it before the
// definition can be read.
template<class Part> qxExtrudedSolidDefinition<double> GetSolid(const Part& part) {
    qxExtrudedSolidExtractor extractor;
    part.GetSolidDefinition()->Accept(extractor);
    return extractor.GetDefinition();
}

double GetArea(const qxExtrudedSolidDefinition<double>& solid) {
    // The sign of the area depends on the direction of the outline, which the conversion may
    // change without harm to this check. Only the first contour is measured.
    return std::abs(GetContourSignedArea(solid.GetProfile().contours.at(0)));
}
double GetArea(const qx2dContour<double>& outline) {
    return std::abs(GetContourSignedArea(outline));
}

void CheckConversion(const qxTypedExtrudedTool& tool) {
    const auto generic = ConvertTypedToGenericExtruded(tool, 0.001);
    const auto insert = GetSolid(generic->GetCuttingPart()), holder = GetSolid(generic->GetHolder());
    EXPECT_EQ(generic->GetUnits(), tool.GetUnits());
    // The bound of 1e-9 is far below what chords in place of arcs would cost at a tolerance of
    // 0.001, so rounded corners have to remain arcs.
    EXPECT_NEAR(GetArea(insert), GetArea(qxTurningToolHelper::GetInsertContour(tool, false)), 1e-9);
    EXPECT_NEAR(GetArea(holder), GetArea(qxTurningToolHelper::GetHolderContour(tool)), 1e-9);
}

} // namespace

TEST(GenericExtrudedConversion, KeepsEveryOutline) {
    for (const std::int32_t units : {qxMetric, qxInch}) {
        CheckConversion(qxTriangleTurningTool(units));
        CheckConversion(qxDiamondTurningTool(units));
        CheckConversion(qxParallelogramTurningTool(units));
        CheckConversion(qxSquareTurningTool(units));
        CheckConversion(qxOctagonalTurningTool(units));
        CheckConversion(qxPentagonalTurningTool(units));
        CheckConversion(qxRoundTurningTool(units));
        CheckConversion(qxHexagonalTurningTool(units));
        for (std::uint32_t groove = 0; groove < 5; ++groove)
            CheckConversion(qxGrooveTurningTool(groove, units));
    }
}

// One corner consists of lines that are shorter than the tolerance, the arc of another lies a little too
// high.
TEST(GenericExtrudedConversion, KeepsFineCurvesBesideRoundedArcs) {
    std::vector<qxTPoint2d<double>> corners{{0, 28}, {0, 0}, {40, 0}};
    // A quarter circle of radius 5 about (35, 25) in 1000 chords, each about 0.0079 long and so
    // below the tolerance of 0.01 used further down.
    for (int i = 0; i <= 1000; ++i) {
        const double angle = M_PI / 2 * i / 1000;
        corners.emplace_back(35 + 5 * std::cos(angle), 25 + 5 * std::sin(angle));
    }
    corners.emplace_back(2, 30);
    qx2dContour<double> outline{qx2dPolyLine<double>(corners)};
    // The arc runs from (2, 30.004) to (0, 28.004), while the lines end at (2, 30) and start at
    // (0, 28). Both gaps of 0.004 are within the tolerance.
    outline.AddGeometry(misc::MakeAuto<qx2dArc<double>>(qxTPoint2d<double>(2, 28.004), 2.0, 90.0, 90.0));
    const qxContourTurningTool tool(
        qxHolder(qxContourTurningSolidDefinition<double>(outline, 10, 1, 0, qxMetric)), outline, 3);
    const auto generic = ConvertTypedToGenericExtruded(tool, 0.01);
    // A rectangle of 40 by 30 less what its two round corners take away. Replacing the fine corner
    // by a single chord would cost another 25 * (pi / 4 - 1 / 2), about 7.1, far more than the 0.2
    // allowed.
    const double area = 40 * 30 - (1 - M_PI / 4) * (5 * 5 + 2 * 2);
    EXPECT_NEAR(GetArea(GetSolid(generic->GetCuttingPart())), area, 0.2);
    EXPECT_NEAR(GetArea(GetSolid(generic->GetHolder())), area, 0.2);
}

TEST(GenericExtrudedConversion, StandsTheToolOnItsCorner) {
    // The insert reaches unequally far to both sides of the origin, so that mirroring shows in its
    // box.
    const qx2dContour<double> insert(qx2dPolyLine<double>({{-1, 1}, {-1, -6}, {3, -6}, {3, 1}, {-1, 1}})),
        holder(qx2dPolyLine<double>({{0, 0}, {0, -50}, {20, -50}, {20, 0}, {0, 0}}));
    for (const std::uint32_t hand : {0u, 1u}) {
        const qxContourTurningTool tool(
            qxHolder(qxContourTurningSolidDefinition<double>(holder, 10, hand, 0, qxMetric)), insert, 3);
        // This tolerance is just large enough: 1e-12 is refused as zero.
        const auto generic = ConvertToGenericExtruded(tool, 2e-12);
        // The outlines lie in the plane of x and z, and their thickness runs along y.
        const qx3dBoundingBox<double> insertBox =
                                          generic->GetCuttingPart().GetSolidDefinition()->GetBoundingBox(),
                                      holderBox = generic->GetHolder().GetSolidDefinition()->GetBoundingBox();
        // Hand 0 mirrors x, so -1..3 becomes -3..1. The outline's y turns into -z: 1 becomes -1
        // and -6 becomes 6. The thickness of 3 goes down from y = 0.
        EXPECT_EQ(insertBox.min, qxTPoint3d<double>(hand ? -1 : -3, -3, -1));
        EXPECT_EQ(insertBox.max, qxTPoint3d<double>(hand ? 3 : 1, 0, 6));
        // The holder starts 0.005 below the insert's upper face, and its thickness of 10 takes it
        // down to -10.005.
        EXPECT_EQ(holderBox.min, qxTPoint3d<double>(hand ? 0 : -20, -10.005, 0));
        EXPECT_EQ(holderBox.max, qxTPoint3d<double>(hand ? 20 : 0, -0.005, 50));

        qxContourTurningTool inInches(tool);
        inInches.SetUnits(qxInch, false);
        const auto converted = ConvertToGenericExtruded(inInches, 2e-12);
        // The gap is a length in millimetres, so it has to be divided by 25.4 for a tool in
        // inches.
        EXPECT_NEAR(converted->GetHolder().GetSolidDefinition()->GetBoundingBox().max.y, -0.005 / 25.4,
                    1e-12);
    }
}

TEST(GenericExtrudedConversion, RefusesWhatIsNoLatheTool) {
    const qxSquareTurningTool tool;
    const auto generic = ConvertToGenericExtruded(tool, 0.1);
    // A tool that is generic already is copied into a new, equal object, and even a tolerance of 0
    // is accepted for it.
    const auto copy = ConvertToGenericExtruded(*generic, 0);
    EXPECT_NE(copy, generic);
    EXPECT_TRUE(*copy == *generic);
    EXPECT_EQ(MessageOf([&] { ConvertToGenericExtruded(tool, 1e-12); }),
              "cadcam::qxTypedExtrudedToGenericExtrudedConverter::Convert: Profile tolerance must be greater "
              "than zero.");
    EXPECT_EQ(MessageOf([] { ConvertToGenericExtruded(qxEndMill(), 0.1); }),
              "cadcam::TypedToGenericExtrudedConverter::Default: Unsupported tool type.");
    // The tool itself is of a supported type here; it is the mesh in its holder that has no
    // outline to extrude.
    const qxContourTurningTool meshHolder(qxHolder(qxMeshSolidDefinition<double>(qxMetric)), {}, 3);
    EXPECT_EQ(MessageOf([&] { ConvertToGenericExtruded(meshHolder, 0.1); }),
              "`anonymous-namespace'::TypedExtrudedSolidDefinitionGetter::Default: Unexpected solid!");
}
