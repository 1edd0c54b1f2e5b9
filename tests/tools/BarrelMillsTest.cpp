/*
 * Checks barrel mills from two sides: the functions that work out their profile arcs, and the mill
 * classes themselves. Random sizes go through the Compute functions, where neighbouring arcs have
 * to be tangent. The mills are then compared with derived defaults, with each other after
 * conversion and with themselves after a change of units, and wrong sizes have to end in
 * particular failure codes. Several cases sit where rounding can push the end of an arc just off
 * its circle.
 */
#include "collision/conversion/qxTool2PrimitiveConversionFactory.h"
#include "tests/tools/Failures.h"
#include "tools/BarrelProfile.h"
#include "tools/qxBarrelAdvancedMill.h"

#include <array>
#include <cmath>
#include <gtest/gtest.h>
#include <random>

using namespace cadcam;
using measures::qxInch;
using measures::qxMetric;

namespace {

using Codes = std::vector<std::uint32_t>;
using Point = qxTPoint2d<double>;

const qxHolder holder = CreateHolderDefinition(40, 30, qxMetric);
const qxArbor arbor = CreateArborDefinition(12, 10, qxMetric);

// Two circles touch at a point: it lies on both, in line with their centres.
void ExpectTouching(const Point& center1, double radius1, const Point& center2, double radius2,
                    const Point& tangent) {
    // The tolerance grows with the radii. The centres lie apart by the difference of the radii,
    // not the sum, because the smaller circle touches the larger from inside: a corner of 1 in a
    // profile of 12 has its centre 11 away from the profile's.
    const double scale = 1e-9 * (1 + radius1 + radius2);
    EXPECT_NEAR((tangent - center1).Length(), radius1, scale);
    EXPECT_NEAR((tangent - center2).Length(), radius2, scale);
    EXPECT_NEAR((center1 - center2).Length(), std::abs(radius1 - radius2), scale);
}

} // namespace

// Whatever sizes are accepted, the arcs meet smoothly.
TEST(BarrelProfile, ArcsTouch) {
    std::mt19937 random(2);
    const auto draw = [&random](double low, double high) {
        return std::uniform_real_distribution(low, high)(random);
    };
    int accepted[5] = {};
    for (int i = 0; i < 4000; ++i) {
        const double diameter = draw(5, 40), radius = draw(5, 100), corner = draw(0, 5);
        const double upperCorner = draw(0.1, 5), height = draw(1, 40), flutes = draw(2, 50);
        const auto attempt = [&](int kind, const auto& check) {
            // Refused sizes are skipped, not failed; exceptions of other types still fail the
            // test. The count rises only when a check has run through, and the loop at the end
            // makes sure that enough sizes got that far.
            try {
                check();
                ++accepted[kind];
            } catch (const qxcadcamException&) {
            }
        };
        attempt(0, [&] {
            // The last argument places the profile centre relative to the axis. It is negative
            // where the radius exceeds half the diameter: diameter 20 and radius 12 give 10 - 12 =
            // -2, so the arc is widest at 10 from the axis.
            const auto p = ComputeBarrelFilletParameters(radius, corner, height, diameter / 2 - radius);
            ExpectTouching(p.lowerCentre, corner, p.profileCentre, radius, p.lowerTangent);
        });
        attempt(1, [&] {
            const auto p = ComputeBarrelMillFilletParameters(diameter / 2, radius, corner, height);
            ExpectTouching(p.lowerCentre, corner, p.profileCentre, radius, p.lowerTangent);
        });
        attempt(2, [&] {
            const auto p = ComputeBarrelSectionProfile(0.8 * diameter, upperCorner, radius, corner, diameter,
                                                       height, flutes);
            ExpectTouching(p.lowerCentre, corner, p.profileCentre, radius, p.lowerTangent);
            ExpectTouching(p.upperCentre, upperCorner, p.profileCentre, radius, p.upperTangent);
        });
        attempt(3, [&] {
            const double tipRadius = draw(5, 100);
            const auto p = ComputeDoubleProfile(diameter, radius, upperCorner, tipRadius, flutes);
            ExpectTouching(p.upperCentre, upperCorner, p.lowerCentre, tipRadius, p.lowerTangent);
            ExpectTouching(p.upperCentre, upperCorner, p.profileCentre, radius, p.upperTangent);
            EXPECT_LE(p.upperCentre.y, flutes + 1e-9);
        });
        attempt(4, [&] {
            const double profileRadius = i % 2 ? 10 * radius : diameter * draw(0.5, 0.6);
            const double upper = diameter * draw(0.01, 0.5);
            const auto p =
                ComputeBarrelTaperProfile(diameter, draw(1, 60), corner, profileRadius, upper, draw(0, 3));
            ExpectTouching(p.lowerCentre, corner, p.profileCentre, profileRadius, p.lowerTangent);
            ExpectTouching(p.upperCentre, upper, p.profileCentre, profileRadius, p.upperTangent);
        });
    }
    for (const int count : accepted) EXPECT_GT(count, 100);
}

TEST(BarrelProfile, TaperAngleIsThatOfTheChord) {
    // The chord runs from the corner's tangent point, about (3.74, 2.59), to where the arc reaches
    // half the diameter, about (8, 14.29). Its slope against the axis is 4.26 / 11.70 = 0.364, the
    // tangent of 20 degrees.
    const auto p = ComputeBarrelTaperProfile(16, 20, 4, 500, 8, 0);
    EXPECT_NEAR(p.profileCentre.x, -463.939166, 1e-6);
    EXPECT_NEAR(p.profileCentre.y, 179.432181, 1e-6);
    EXPECT_NEAR(p.bottom.x, 2.755694, 1e-6);
    EXPECT_NEAR(p.upperTangent.y, 12.987349, 1e-6);
    EXPECT_NEAR(p.upperCentre.y, 15.650466, 1e-6);
    // The circle is 8 from the axis a second time above its centre, at 179.43 + 165.15 = 344.58.
    EXPECT_NEAR(p.height, 344.578855, 1e-6);
    EXPECT_EQ(GetFailures([] { ComputeBarrelTaperProfile(16, 89, 4, 500, 8, 0); }), Codes{3435});
}

TEST(BarrelMills, DefaultsDeriveTheirValues) {
    EXPECT_EQ(qxBarrelMill().GetFluteLength(), 18);
    const qxBarrelTangentMill tangent;
    EXPECT_NEAR(tangent.GetFluteLength(), 11.83072887761029, 1e-12);
    EXPECT_NEAR(tangent.GetReferenceDiameter(), 0.016891447115765956, 1e-12);
    EXPECT_EQ(tangent.GetProfileRadialPosition(), -2);
    EXPECT_NEAR(qxBarrelTaperMill().GetFluteLength(), 15.650466, 1e-6);
    EXPECT_EQ(qxBarrelBarrSecMill().GetShoulderDefinitionExtender().GetShoulderDiameter(), 16);
    EXPECT_EQ(qxBarrelDProfMill().GetFluteLength(), 10);
    EXPECT_TRUE(qxBarrelLensMill().HasCornerRadius());

    const qxBarrelAdvancedMill advanced;
    EXPECT_NEAR(advanced.GetFluteLength(), 18, 1e-12);
    EXPECT_EQ(advanced.GetDiameter(), 20);
    // Twice the arc's distance from the axis at height 0. The arc has radius 12 about x = -2 and
    // is 5 from the axis at height 18, so its centre lies at height 18 - sqrt(144 - 49) = 8.25,
    // and at the tip the arc is sqrt(144 - 8.25^2) - 2 = 6.71 from the axis.
    EXPECT_NEAR(advanced.GetReferenceDiameter(), 2 * (std::sqrt(144 - std::pow(18 - std::sqrt(95), 2)) - 2),
                1e-12);
    const auto converted = qxBarrelMill().ToBarrelAdvancedMill();
    EXPECT_TRUE(*converted == advanced);
    EXPECT_TRUE(*advanced.ConvertToBarrelMill() == qxBarrelMill());
}

TEST(BarrelMills, DiametersDefineTheSameArc) {
    const qxBarrelAdvancedMill byPlace;
    qxBarrelAdvancedMill::FluteHeightDefinition flutes;
    qxBarrelAdvancedMill::AxialPositionDefinition axial;
    qxBarrelAdvancedMill::RadialPositionDefinition radial;
    // Type 1 stands for the flute length and, in the two positions, for diameters; type 0 stands
    // for the upper diameter and the positions themselves. The diameter of 20 has to give a centre
    // at 20 / 2 - 12 = -2, and the upper diameter of 10 has to follow from the arc.
    flutes.SetType(1), flutes.SetValue(18);
    axial.SetType(1), axial.SetValue(byPlace.GetReferenceDiameter());
    radial.SetType(1), radial.SetValue(20);
    const qxBarrelAdvancedMill byDiameter(flutes, axial, radial, qxFullCornerRadius, 0, 30, 12, holder, arbor,
                                          qxMetric);
    EXPECT_NEAR(byDiameter.GetUpperDiameter(), 10, 1e-12);
    EXPECT_NEAR(byDiameter.GetProfileAxialPosition(), byPlace.GetProfileAxialPosition(), 1e-12);
    EXPECT_EQ(byDiameter.GetProfileRadialPosition(), -2);
    // It ends on the axis.
    EXPECT_NEAR(ComputeBarrelFilletParameters(12, byDiameter.GetEffectiveCornerRadius(),
                                              byDiameter.GetProfileAxialPosition(), -2)
                    .lowerCentre.x,
                0, 1e-5);

    EXPECT_EQ(GetFailures([&] { flutes.SetValue(0); }), Codes{2290});
    qxBarrelAdvancedMill::FluteHeightDefinition inchFlutes(qxInch);
    inchFlutes.SetType(1), inchFlutes.SetValue(3), inchFlutes.SetDefault();
    // SetDefault resets the type as well as the value but keeps the unit, so the default of 10 mm
    // reads 10 / 25.4.
    EXPECT_EQ(inchFlutes.GetType(), 0u);
    EXPECT_EQ(inchFlutes.GetValue(), 10 / 25.4);
    EXPECT_EQ(inchFlutes.GetUnits(), qxInch);
    EXPECT_EQ(GetFailures([&] { axial.SetType(2); }), Codes{2286});
    // The centre now lies at height 12.5, more than the profile radius of 12, so the arc cannot
    // come down to height 0.
    axial.SetType(0), axial.SetValue(12.5);
    EXPECT_EQ(GetFailures([&] {
                  qxBarrelAdvancedMill(flutes, axial, radial, 0, 0, 30, 12, holder, arbor, qxMetric);
              }),
              Codes{2284});
}

// Rounding must not move the end of the profile arc off its circle.
TEST(BarrelMills, MayBeWidestAtTheTop) {
    std::mt19937 random(3);
    const auto draw = [&random](double low, double high) {
        return std::uniform_real_distribution(low, high)(random);
    };
    const cc::qxCollToolPartInfo part{cc::qxTolerance(qxMetric, 0.01), {}, true};
    const auto convert = [&part](const qxTool& tool) {
        cc::qxTool2PrimitiveConversionFactory::Convert(tool, {{part, part, part, part, part}}, {});
    };
    for (int i = 0; i < 1000; ++i) {
        const double diameter = draw(10, 40), height = draw(2, 5), radius = draw(20, 300);
        // Both diameters are the same, so the arc ends at its widest point and its centre lies
        // level with the top of the flutes. There a radial error e shifts the height by about
        // sqrt(2 * radius * e): 1e-14 at radius 300 gives 2.4e-6, hence the loose tolerance below.
        const qxBarrelMill mill(diameter, diameter, holder, 30, height, arbor, 0.1, radius, qxMetric);
        const auto advanced = mill.ToBarrelAdvancedMill();
        EXPECT_NEAR(mill.GetProfileAxialPosition(), height, 1e-4);
        EXPECT_NEAR(advanced->GetFluteLength(), height, 1e-12);
        // Nothing is compared here: conversion passes by not throwing.
        convert(mill);
        convert(*advanced);
    }
}

TEST(BarrelMills, WrongSizesAreRefused) {
    const double nan = std::nan("");
    // The codes have to match in order too; qxBarrelMill reports 2167 before the particular one.
    // In the second case an upper radius of 5 and flutes of 5 would put the profile centre at
    // height 5 - sqrt(95) = -4.75, below the tip. The taper mill's upper corner of 9 exceeds half
    // its diameter of 16.
    const struct {
        Codes codes;
        std::function<void()> build;
    } cases[] = {
        {{2167, 2312}, [] { qxBarrelMill(20.1, 20, holder, 30, 18, arbor, 0.1, 12, qxMetric); }},
        {{2167, 2313}, [] { qxBarrelMill(10, 20, holder, 30, 5, arbor, 0.1, 12, qxMetric); }},
        {{2167, 2315}, [] { qxBarrelMill(10, 20, holder, 30, 18, arbor, 12, 12, qxMetric); }},
        {{2167, 2314}, [=] { qxBarrelMill(10, 20, holder, 30, 18, arbor, nan, 12, qxMetric); }},
        {{2298}, [] { qxBarrelTangentMill(20, 10, 0.1, holder, 30, 18, arbor, qxMetric); }},
        {{2297}, [] { qxBarrelTangentMill(20, 12, 10.5, holder, 30, 18, arbor, qxMetric); }},
        {{3430, 3431}, [] { qxBarrelLensMill(10, holder, 40, 20, arbor, 5, 10, qxMetric); }},
        {{3430, 3432}, [] { qxBarrelLensMill(10, holder, 40, 20, arbor, 1, 4, qxMetric); }},
        {{2122}, [] { qxBarrelTaperMill(16, 90, 4, 500, 8, 0, holder, 30, 20, arbor, qxMetric); }},
        {{3436}, [] { qxBarrelTaperMill(16, 20, 4, 500, 9, 0, holder, 30, 20, arbor, qxMetric); }},
        {{3458}, [] { qxBarrelBarrSecMill(20, 0.8, 20, 0.8, 20, 7.25, holder, 60, 9.5, arbor, qxMetric); }},
        {{2284}, [] { qxBarrelBarrSecMill(16, 0.8, 20, 0.8, 20, 20, holder, 60, 30, arbor, qxMetric); }},
        // Its profile arc ends below the flutes.
        {{3446},
         [] { qxBarrelBarrSecMill(28, 0.5, 17.9, 4.2, 30.8, 15, holder, 60, 45.1, arbor, qxMetric); }},
        {{3442}, [] { qxBarrelDProfMill(20, 20, 1.9, 10, holder, 60, 10, arbor, qxMetric); }},
        // The corner would lie above the flutes.
        {{3438}, [] { qxBarrelDProfMill(20, 40, 6, 40, holder, 60, 4, arbor, qxMetric); }},
    };
    for (const auto& c : cases) EXPECT_EQ(GetFailures(c.build), c.codes);
}

TEST(BarrelMills, UnitsThereAndBack) {
    // The mill is taken by value with its own type, so the copy in metric keeps the original
    // numbers to compare with.
    const auto check = [](auto mill) {
        const auto metric = mill;
        EXPECT_TRUE(mill == metric);
        mill.SetUnits(qxInch, false);
        EXPECT_FALSE(mill == metric);
        EXPECT_NEAR(mill.GetFluteLength() * 25.4, metric.GetFluteLength(), 1e-9);
        EXPECT_NEAR(mill.GetShoulderDefinitionExtender().GetShoulderDiameter() * 25.4,
                    metric.GetShoulderDefinitionExtender().GetShoulderDiameter(), 1e-9);
        // Converting there and back rounds, hence the tolerances. Whether the shoulder has a
        // diameter of its own must not flip through that rounding.
        mill.SetUnits(qxMetric, false);
        EXPECT_NEAR(mill.GetCuttingPartHeight(), metric.GetCuttingPartHeight(), 1e-9);
        EXPECT_EQ(mill.HasDifferentShoulderDiameter(), metric.HasDifferentShoulderDiameter());
    };
    check(qxBarrelMill());
    check(qxBarrelTangentMill());
    check(qxBarrelLensMill());
    check(qxBarrelTaperMill());
    check(qxBarrelBarrSecMill());
    check(qxBarrelDProfMill());
    check(qxBarrelAdvancedMill());
}

// From their own numbers, as when they are read from a record.
TEST(BarrelMills, CanBeBuiltAgainAfterAChangeOfUnits) {
    for (const auto& [diameter, angle, corner, profile, upperCorner, tip] :
         {std::array<double, 6>{35, 6, 4.5, 1460, 14.5, 6},
          {8, 1, 2.5, 1660, 4, 1},
          {11, 1, 2, 1650, 3, 5}}) {
        qxBarrelTaperMill mill(diameter, angle, corner, profile, upperCorner, tip, holder, 1000, 0, arbor,
                               qxMetric);
        // The same mill goes on from inch to metric, so the second round rebuilds it from numbers
        // that have been converted twice. The angle does not depend on the unit and is passed as
        // it was.
        for (const auto units : {qxInch, qxMetric}) {
            mill.SetUnits(units, false);
            const qxBarrelTaperMill again(mill.GetDiameter(), angle, mill.GetCornerRadius(),
                                          mill.GetProfileRadius(), mill.GetUpperCornerRadius(),
                                          mill.GetTipDiameter(), mill.GetHolder(), mill.GetShoulderLength(),
                                          mill.GetFluteLength(), mill.GetArbor(),
                                          mill.GetShoulderDefinitionExtender(), units);
            EXPECT_TRUE(again == mill) << diameter;
        }
    }
    // The corner of 160 lies just under half the diameter, 160.5. Only being accepted again is
    // checked here, not equality.
    qxBarrelTangentMill mill(321, 481.5, 160, holder, 1000, 0, arbor, qxMetric);
    mill.SetUnits(qxInch, false);
    mill.SetUnits(qxMetric, false);
    EXPECT_NO_THROW(qxBarrelTangentMill(mill.GetDiameter(), mill.GetProfileRadius(), mill.GetCornerRadius(),
                                        holder, mill.GetShoulderLength(), mill.GetFluteLength(), arbor,
                                        mill.GetShoulderDefinitionExtender(), qxMetric));
}

// Their arc ends where it is widest, which rounding may put off the circle.
TEST(BarrelMills, AdvancedOnesCanBeBuiltAgainToo) {
    for (int height = 1; height <= 50; ++height) {
        qxBarrelAdvancedMill::FluteHeightDefinition flutes;
        flutes.SetValue(30);
        qxBarrelAdvancedMill::AxialPositionDefinition axial;
        axial.SetValue(height);
        qxBarrelAdvancedMill::RadialPositionDefinition radial;
        // The arc is widest at 200 - 185 = 15 from the axis, exactly half the upper diameter of
        // 30. In inches the three numbers are rounded separately, so the upper end can come out a
        // little beyond the widest point.
        radial.SetValue(-185);
        qxBarrelAdvancedMill mill(flutes, axial, radial, qxNoCornerRadius, 0, 1000, 200, holder, arbor,
                                  qxMetric);
        mill.SetUnits(qxInch, false);
        EXPECT_NO_THROW(qxBarrelAdvancedMill(
            mill.GetFluteHeightDefinition(), mill.GetAxialPositionDefinition(),
            mill.GetRadialPositionDefinition(), qxNoCornerRadius, 0, mill.GetShoulderLength(),
            mill.GetProfileRadius(), holder, arbor, mill.GetShoulderDefinitionExtender(), qxInch))
            << height;
    }
}
