/*
 * Compares the flat, corner and side radii computed for many kinds of tool with values worked out
 * by hand. Small factories build the mills that come in several corner types, and one shared
 * helper asks for both end radii or expects an exception. Heights along tapered sides and the
 * widest part above the cutter have tests of their own. Several error texts are compared in full,
 * visitor and method names included.
 */
#include "tests/Thrown.h"
#include "tools/generic/qxToolRadiusCalculator.h"
#include "tools/qxEachTool.h"
#include "tools/qxTurningSolidDefinition.h"

#include <gtest/gtest.h>

using namespace cadcam;
using measures::qxMetric;
using qxToolRadiusCalculator::GetCornerRadius;
using qxToolRadiusCalculator::GetFlatRadius;
using qxToolRadiusCalculator::GetRadiusOnHeight;

namespace {

const qxHolder holder = CreateHolderDefinition(30, 20, qxMetric);
const qxArbor arbor = CreateArborDefinition(8, 12, 10, qxMetric);

constexpr double none = -1; // asking throws

// The trace names the tool type, because a failure is reported inside this helper and not at the
// calling line. A radius of -1 can stand for an exception as no expected radius is negative.
template<class Tool> void Check(const Tool& tool, double flat, double corner) {
    SCOPED_TRACE(typeid(Tool).name());
    const auto ask = [&](double (*getRadius)(const qxTool&), double expected) {
        if (expected == none)
            EXPECT_THROW(getRadius(tool), qxException);
        else
            EXPECT_NEAR(getRadius(tool), expected, 1e-9);
    };
    ask(GetFlatRadius, flat);
    ask(GetCornerRadius, corner);
}

// The corner radius 0.5 and the profile radius 12 return in the expected values below, so change
// them together.
qxBarrelAdvancedMill MakeBarrelMill(std::uint32_t cornerRadiusType) {
    using Mill = qxBarrelAdvancedMill;
    return {Mill::FluteHeightDefinition(),
            Mill::AxialPositionDefinition(),
            Mill::RadialPositionDefinition(),
            cornerRadiusType,
            0.5,
            30,
            12,
            holder,
            arbor,
            qxMetric};
}
// Half of 10 is the end radius, 2 the corner radius and 20 degrees the slope of the side, written
// as M_PI / 9 in the expected heights.
qxTaperMill MakeTaperMill(std::uint32_t cornerRadiusType) {
    return {10, holder, 40, 20, arbor, 2, 20, cornerRadiusType, qxMetric};
}
qxChamferMill MakeChamferMill(std::uint32_t cornerRadiusType) {
    return {10, holder, 40, 20, arbor, 1, 45, 20, cornerRadiusType, qxMetric};
}
qxContourTurningTool MakeRoundInsert(double radius, const qxTPoint2d<double>& center) {
    qx2dContour<double> outline;
    outline.AddGeometry(misc::MakeAuto<qx2dArc<double>>(center, radius, 0, 360));
    return {qxHolder(qxContourTurningSolidDefinition<double>(qxMetric)), outline, 3};
}

} // namespace

TEST(ToolRadiusCalculator, KnowsEndsAndCorners) {
    // For end and bull mills, flat and corner radius add up to half the diameter: 5 + 0 and 3 + 2.
    // Ball ends have no flat at all.
    Check(qxEndMill(10, holder, 40, 20, arbor, qxMetric), 5, 0);
    Check(qxBullMill(10, holder, 40, 20, arbor, 2, qxMetric), 3, 2);
    Check(qxSpherMill(10, holder, 40, 20, arbor, qxMetric), 0, 5);
    Check(qxLolMill(10, holder, 40, 20, arbor, 6, qxMetric), 0, 5);
    // Here the flat radius is the whole half of 50; the corner's 0.5 is not taken off, unlike for
    // the bull mill.
    Check(qxSlotMill(50, holder, 4, arbor, 0.5, 1, qxGivenCornerRadius, qxMetric), 25, 0.5);
    Check(qxDrill(), 0, none);
    Check(qxReamer(), none, none);
    Check(qxGenericRevolvedTool(holder, arbor, qxNonCuttingPartDefinition<double>(qxMetric),
                                qxCuttingPartDefinition<double>(qxMetric), qxMetric),
          none, 0);
    Check(MakeTaperMill(qxNoCornerRadius), 5, 0);
    Check(MakeTaperMill(qxGivenCornerRadius), 3, 2);
    Check(MakeTaperMill(qxFullCornerRadius), 0, 5);
    // An arc of radius r between the flat end and a side at 45 degrees takes r * tan(22.5) off the
    // flat, here 5 - 0.414 = 4.586. A full corner uses up all of the 5, so the next line solves 5
    // = r * tan(22.5) for r, about 12.07.
    Check(MakeChamferMill(qxGivenCornerRadius), 5 - std::tan(M_PI / 8), 1);
    Check(MakeChamferMill(qxFullCornerRadius), 0, 5 / std::tan(M_PI / 8));

    // The ends of barrel mills, from their circles: the corner's lies inside the profile's and touches it.
    const qxBarrelAdvancedMill sharp = MakeBarrelMill(qxNoCornerRadius);
    // At height 0 the profile circle of radius 12 gives the sharp end. A corner circle of 0.5 that
    // touches it from inside has its centre 11.5 from the profile's centre and at height 0.5, and
    // the flat ends below that centre. The sharp mill's position serves both checks, so it must
    // not depend on the corner type.
    const double axial = sharp.GetProfileAxialPosition(), radial = sharp.GetProfileRadialPosition();
    Check(sharp, radial + std::sqrt(12 * 12 - axial * axial), 0);
    Check(MakeBarrelMill(qxGivenCornerRadius),
          radial + std::sqrt(11.5 * 11.5 - (axial - 0.5) * (axial - 0.5)), 0.5);

    Check(qxGrooveTurningTool(0, qxMetric), 1.5, 0.5);
    Check(qxGrooveTurningTool(1, qxMetric), 0.5, 0.5);
    Check(qxGrooveTurningTool(2, qxMetric), 0, 0.5);
    Check(qxRoundTurningTool(qxHolder(qxTurningSolidDefinition<double>(qxMetric, 6)), 3, 12), none, 6);
    Check(MakeRoundInsert(6, {0, 0}), none, 0); // all corner is none
    // The centre lies 2 from the origin, which leaves 6 - 2 = 4. In the case that throws, the
    // centre is 6 away, as far as the radius, and nothing is left.
    Check(MakeRoundInsert(6, {2, 0}), none, 4);
    EXPECT_EQ(MessageOf([] {
                  GetCornerRadius(MakeRoundInsert(6, {6, 0}));
              }),
              "cadcam::qxToolRadiusCalculator::qxToolCornerRadiusVisitor::Visit: Arc corner center must be "
              "inside insert.");
    EXPECT_EQ(MessageOf([] { GetFlatRadius(qxReamer()); }),
              "cadcam::qxToolRadiusCalculator::qxFlatRadiusCalcVisitor::Default: qxFlatRadiusCalcVisitor: "
              "improper tool!");
}

TEST(ToolRadiusCalculator, FollowsTheSideOfTaperedMills) {
    // The reference member keeps each temporary mill alive as long as the array, because the
    // braces bind it directly. A constructor in this struct would end that and leave the
    // references dangling.
    const struct {
        const qxTool& tool;
        double height, radius;
    } cases[]{
        {MakeTaperMill(qxNoCornerRadius), 10, 5 + 10 * std::tan(M_PI / 9)},
        {MakeTaperMill(qxGivenCornerRadius), 0, 3},
        {MakeTaperMill(qxGivenCornerRadius), 1, 3 + std::sqrt(3)},
        // A line that is 2 away from the corner's centre
        {MakeTaperMill(qxGivenCornerRadius), 10, 3 + (2 + 8 * std::sin(M_PI / 9)) / std::cos(M_PI / 9)},
        {MakeChamferMill(qxNoCornerRadius), 3, 8},
        {MakeChamferMill(qxGivenCornerRadius), 3, 8},
        {MakeChamferMill(qxGivenCornerRadius), 5.2, 10},
        {MakeChamferMill(qxGivenCornerRadius), 15, 10},
    };
    // On chamfer mills the radius grows by 1 per unit of height, 5 + 3 = 8, until half the
    // diameter of 20 stops it: at 5.2 it is 10 and not 10.2. The taper mill at height 1 is still
    // on its corner, whose centre is at radius 3 and height 2: 3 + sqrt(4 - 1). The number printed
    // on failure is the index of the case.
    for (const auto& c : cases)
        EXPECT_NEAR(GetRadiusOnHeight(c.tool, c.height), c.radius, 1e-9) << &c - cases;
    EXPECT_EQ(MessageOf([] { GetRadiusOnHeight(MakeTaperMill(0), -1); }),
              "cadcam::qxToolRadiusCalculator::qxToolRadOnHeightVisitor::Visit: Can't find tool radius on "
              "negative height.");
    // Even a plain end mill is refused here, with code 2020.
    EXPECT_EQ(Thrown([] { GetRadiusOnHeight(qxEndMill(), 1); }).code, 2020u);
}

TEST(ToolRadiusCalculator, FindsTheWidestPartAboveTheTool) {
    // The holder's diameter of 30 decides, as the arbor is narrower. A turning tool has no such
    // radius and throws.
    EXPECT_EQ(qxToolRadiusCalculator::GetMaxHolderArborRadius(qxEndMill(10, holder, 40, 20, arbor, qxMetric)),
              15);
    EXPECT_THROW(qxToolRadiusCalculator::GetMaxHolderArborRadius(qxSquareTurningTool()), qxException);
}
