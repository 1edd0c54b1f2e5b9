/*
 * Tests the outlines of the cutting and non-cutting parts of tools, mostly by their width at
 * random heights. Tools drawn at random are turned into one contour, which is cut at a height to
 * get a radius. That radius is compared with the solids of the collision code where a kind has
 * them, and with a formula where it doesn't. Outlines with a tolerance are held between the exact
 * outline and one shrunk by about twice the tolerance. Corners worked out by hand and the messages
 * of refused tolerances complete this.
 */
#include "collision/conversion/qxTool2PrimitiveConversionFactory.h"
#include "collision/primitives/ProfileOutline.h"
#include "geometry/contour/qx2dSelfIntersectionChecker.h"
#include "tests/Thrown.h"
#include "tests/tools/approximation/RandomTools.h"
#include "tests/tools/profiles/Outlines.h"
#include "tools/qxRevolvedToolApproximation.h"

#include <gtest/gtest.h>
#include <set>

using namespace cadcam;
using random_tools::Shaft;

namespace {

using Contour = qx2dContour<double>;
using Point = qxTPoint2d<double>;

constexpr auto Metric = measures::qxMetric;

double ToRadians(double degrees) {
    return degrees * M_PI / 180;
}

// Both parts, one after the other.
Contour DrawShaft(const qxTool& tool, double profileTolerance) {
    // The four flags ask for the cutting part, the non-cutting part, the arbor and the holder, in
    // that order.
    const auto outline =
        CreateRevolvedToolApproximation(tool, 0, profileTolerance, {true, true, false, false});
    Contour shaft = outline->GetCuttingPartContour();
    for (const auto& element : outline->GetNonCuttingPartContour().GetElements()) shaft.AddGeometry(element);
    return shaft;
}

// The widest place at the height; -1 where there is nothing.
double GetRadius(const Contour& outline, double height) {
    // Cuts each element with a horizontal line at the height and keeps the largest x. Elements
    // that aren't arcs are treated as straight.
    double widest = -1;
    for (const auto& element : outline.GetElements()) {
        const Point start = element->GetStartPoint(), end = element->GetEndPoint();
        if (const auto* arc = dynamic_cast<const qx2dArc<double>*>(element.Get())) {
            const double rise = height - arc->GetCenter().y;
            if (std::abs(rise) > arc->GetRadius()) continue;
            // A clockwise arc has a negative sweep, which is added to the start to get the lower
            // end. A start of 90 with a sweep of -90 gives 0, and the arc covers 0 to 90.
            const double sweep = arc->GetSweepAngle(), first = arc->GetStartAngle() + std::min(0.0, sweep);
            for (const double side : {-1, 1}) {
                const double aside = side * std::sqrt(arc->GetRadius() * arc->GetRadius() - rise * rise);
                const double angle = std::atan2(rise, aside) * 180 / M_PI - first;
                // Brings the angle into the range from 0 to 360 before comparing. For an arc from
                // 270 to 360, a crossing at -45 is -315 from the start, which wraps to 45 and lies
                // within the sweep of 90.
                if (angle - 360 * std::floor(angle / 360) <= std::abs(sweep))
                    widest = std::max(widest, arc->GetCenter().x + aside);
            }
        } else if ((start.y <= height) != (end.y <= height)) {
            // Reached only if the ends lie on different sides of the height, so a horizontal
            // element can't cause a division by zero. From (4, 0) to (6, 10), a height of 5 gives
            // 5.
            widest = std::max(widest, std::lerp(start.x, end.x, (height - start.y) / (end.y - start.y)));
        }
    }
    // A place where the outline merely touches the axis counts as nothing too.
    return widest > 0 ? widest : -1;
}

// Of what lies deeper than the distance; -1 where nothing does.
double GetShrunkRadius(const Contour& outline, double height, double distance) {
    // A point is deeper than the distance if the half circle of that radius around it, on the side
    // away from the axis, stays inside. Take a cylinder of radius 5 standing on 0 and a distance
    // of 1: height 3 gives 4, but height 0.5 gives -1, because the half circle reaches below the
    // bottom.
    double narrowest = GetRadius(outline, height) - distance;
    for (int degrees = -90; degrees <= 90; degrees += 5) {
        const double angle = ToRadians(degrees);
        narrowest = std::min(narrowest, GetRadius(outline, height + distance * std::sin(angle)) -
                                            distance * std::cos(angle));
    }
    return narrowest > 0 ? narrowest : -1;
}

cc::ProfileOutline ConvertToSolids(const qxTool& tool) {
    const cc::qxCollToolPartInfo part{cc::qxTolerance(Metric, 1e-4), {}, true};
    cc::ProfileOutline solids;
    for (const auto& converted :
         cc::qxTool2PrimitiveConversionFactory::Convert(tool, {{part, part, part, part, part}}, {}))
        for (const auto& list : converted.part.lists)
            for (std::size_t i = 0; i < list.GetCount(); ++i) solids.Add(list.GetPrimitive(i));
    return solids;
}

} // namespace

TEST(OutlinesOfShafts, AreAsWideAsTheToolsSolids) {
    // Solids of these have shanks of their own, so only the flutes are compared.
    const std::set<std::string> fluted{"face mill", "centre drill", "reamer", "barrel section mill"};
    const std::set<std::string> withoutSolids{"radius mill", "spot drill", "countersink",
                                              "counterbore", "tap",        "boring bar"};
    // Solids of some are wider: those of wide corners, whose whole ring is filled, and of short pilots.
    const std::set<std::string> partlyWider{"taper barrel mill", "centre drill"};
    random_tools::Random random(3);
    for (const auto& kind : random_tools::GetKinds()) {
        if (withoutSolids.contains(kind.name)) continue;
        int count = 0, agreeing = 0;
        // Only converted tools count, so each kind compared gets its 60 however many conversions
        // throw. A throw from a kind other than the one named below ends the test.
        while (count < 60) {
            const auto tool = kind.Make(random, true);
            cc::ProfileOutline solids;
            try {
                solids = ConvertToSolids(*tool);
            } catch (...) {
                ASSERT_STREQ(kind.name, "barrel section mill"); // whose corner reaches beyond the axis
                continue;
            }
            ++count;
            const Contour shaft = DrawShaft(*tool, 0);
            const double top =
                fluted.contains(kind.name) ? tool->GetFluteLength() : tool->GetShoulderLength();
            bool agrees = true;
            for (int k = 0; k < 20; ++k) {
                const double height = random(0, top);
                // Positive where the solid is wider. Some tools of the kinds in partlyWider may be
                // so, but a solid narrower than the outline fails for every kind.
                const double difference = solids.GetRadius(height) - GetRadius(shaft, height);
                agrees = agrees && std::abs(difference) < 1e-3;
                EXPECT_GT(difference, -1e-3) << kind.name << ' ' << count << " at " << height;
            }
            agreeing += agrees;
        }
        EXPECT_GE(agreeing, partlyWider.contains(kind.name) ? 30 : count) << kind.name;
    }
}

namespace {

// The radii of tools that aren't converted into solids.
double GetExpectedRadius(const qxRadMill& tool, double height) {
    // The corner is hollow and widens the tool upwards. With a diameter of 10 and a corner of 2
    // the radius is 5 at the bottom and 7 from height 2 on, where min() also keeps the root from
    // going negative.
    const double corner = tool.GetCornerRadius(), rise = std::min(height, corner);
    return tool.GetDiameter() / 2 + corner - std::sqrt(corner * corner - rise * rise);
}
double GetExpectedRadius(const qxSpotDrill& tool, double height) {
    return std::min(tool.GetDiameter() / 2, height * std::tan(ToRadians(tool.GetTipAngle() / 2)));
}
double GetExpectedRadius(const qxCntrBore& tool, double) {
    return tool.GetDiameter() / 2;
}
// A cone around a ball, cut off where it leaves that.
template<class Tool> double GetExpectedRadius(const Tool& tool, double height) {
    // For a ball of 0.5 and a tip angle of 120, the ball ends at 0.5 * (1 - sin 60) = 0.066987.
    // Both expressions give 0.25 there, the corner that the tap has in the table of cases further
    // down. A ball of 0 leaves the plain cone. Tools with an overload of their own don't come
    // here, as a plain function is preferred to the template.
    const double ball = tool.GetCornerRadius(), angle = ToRadians(tool.GetTipAngle() / 2);
    const double cone = (height - ball + ball / std::sin(angle)) * std::tan(angle);
    const bool isOnBall = height < ball * (1 - std::sin(angle));
    return std::min(tool.GetDiameter() / 2, isOnBall ? std::sqrt(height * (2 * ball - height)) : cone);
}
double GetExpectedRadius(const qxBoreBar& tool, double height) {
    const double corner = tool.GetCornerRadius(), angle = ToRadians(tool.GetTaperAngle());
    // Measured from the centre of the corner, and constant above the flutes. The arc passes into
    // the taper at corner * sin(angle), where both expressions agree: for a corner of 2 and an
    // angle of 30 this is at 1, and both give 1.732.
    const double rise = std::min(height, tool.GetFluteLength()) - corner;
    return tool.GetDiameter() / 2 - corner +
           (rise < corner * std::sin(angle) ? std::sqrt(corner * corner - rise * rise)
                                            : corner / std::cos(angle) - rise * std::tan(angle));
}

template<class Tool> void CompareWithFormula(const char* name) {
    random_tools::Random random(4);
    const auto kinds = random_tools::GetKinds();
    // The name must be one from GetKinds, as the result is used without a check, and Tool must be
    // the class which that kind makes. The cast below picks the overload of the formula by that
    // class.
    const auto kind = std::ranges::find(kinds, std::string_view(name), &random_tools::Kind::name);
    for (int i = 0; i < 60; ++i) {
        const auto tool = kind->Make(random, true);
        const Contour shaft = DrawShaft(*tool, 0);
        for (int k = 0; k < 20; ++k) {
            const double height = random(0, tool->GetShoulderLength());
            ASSERT_NEAR(GetRadius(shaft, height), GetExpectedRadius(dynamic_cast<Tool&>(*tool), height), 1e-9)
                << name << ' ' << i << " at " << height;
        }
    }
}

} // namespace

TEST(OutlinesOfShafts, FollowTheParametersOfToolsWithoutSolids) {
    CompareWithFormula<qxRadMill>("radius mill");
    CompareWithFormula<qxSpotDrill>("spot drill");
    CompareWithFormula<qxCSink>("countersink");
    CompareWithFormula<qxCntrBore>("counterbore");
    CompareWithFormula<qxTapRH>("tap");
    CompareWithFormula<qxBoreBar>("boring bar");
}

TEST(OutlinesOfShafts, LieInsideTheToolByTheProfileTolerance) {
    random_tools::Random random(5);
    for (const auto& kind : random_tools::GetKinds()) {
        for (int i = 0; i < 50; ++i) {
            // Flutes shorter than the tip don't make the outline cross itself either.
            const bool hasLongFlutes = i % 2;
            const auto tool = kind.Make(random, hasLongFlutes);
            const double smallest = std::min(tool->GetDiameter() / 2, tool->GetFluteLength());
            // The tolerance is at most a fifth of the radius or the flute length, whichever is
            // smaller. The tools that get a plain 0 have even numbers, so those with long flutes
            // all have a drawn one.
            const double tolerance = i % 4 ? random(0, 0.2) * smallest : 0;
            SCOPED_TRACE(kind.name + (' ' + std::to_string(i)) + " by " + std::to_string(tolerance));
            Contour shaft, exact;
            try {
                shaft = DrawShaft(*tool, tolerance);
                exact = DrawShaft(*tool, 0);
            } catch (const misc::qxException& refusal) {
                // A corner nearly as wide as the mill.
                const std::string text = ToAnsi(refusal.GetMessage());
                ASSERT_TRUE(text == "Corner radius too large" || text == "profile flathnes to large") << text;
                continue;
            }
            ASSERT_FALSE(shaft.GetElements().empty());
            EXPECT_EQ(shaft.GetStartPoint().x, 0);
            EXPECT_GE(shaft.GetStartPoint().y, tolerance);
            const Contour whole = CreateRevolvedToolApproximation(*tool, 0, tolerance)->GetPartsContour({});
            EXPECT_FALSE(qx2dSelfIntersectionChecker::HasSelfIntersections(whole));

            if (!hasLongFlutes) continue;
            // The tool goes on above its shank, in the arbor.
            const Point end = exact.GetEndPoint();
            // GetShrunkRadius looks up to its distance above the height. Past the end of the
            // outline it would find -1, and the lower bound would then hold for a shaft of
            // whatever width.
            exact.AddGeometry(profiles::Line<double>(end, end + Point(0, 100)));
            for (int k = 0; k < 20; ++k) {
                const double height = random(0, tool->GetShoulderLength()), radius = GetRadius(shaft, height);
                // With a tolerance of 0.1, a cylinder of radius 5 may come out between 4.799 and
                // 5.005, apart from rounding.
                EXPECT_LE(radius, GetRadius(exact, height) + 0.05 * tolerance + 1e-9) << height;
                EXPECT_GE(radius, GetShrunkRadius(exact, height, 2.01 * tolerance) - 1e-6) << height;
            }
        }
    }
}

// Where the elements end, calculated by hand from the circles that touch one another.
TEST(OutlinesOfShafts, HaveTheirCornersWhereTheArcsMeet) {
    const qxHolder holder(Metric);
    const qxArbor arbor(Metric);
    const qxBarrelMill barrel(8, 10, holder, 40, 15, arbor, 1, 20, Metric);
    // The corner's centre is at x = 5 - 1 = 4 and 8 - 1 = 7 away from the centre of the tip's arc
    // at (0, 8), hence at height 8 - sqrt(49 - 16). The arcs touch on the line through both
    // centres, 8 / 7 of the way from the upper one.
    const qxBarrelLensMill lens(10, holder, 40, 20, arbor, 1, 8, Metric);
    const qxConvexTipMill convex(10, holder, 40, 20, arbor, 1, 20, 2, Metric);
    const qxTaperMill taper(10, holder, 50, 20, arbor, 1, 10, qxGivenCornerRadius, Metric);
    const qxTapRH tap(10, holder, 40, 20, arbor, 0.5, qxGivenCornerRadius, 120, 0, Metric);
    const qxSlotMill slot(50, holder, 4, arbor, 1, qxGivenCornerRadius, 40, qxShoulder(12, 10, Metric),
                          Metric);
    const struct {
        const char* name;
        const qxTool& tool;
        double tolerance;
        std::vector<Point> corners;
    } cases[] = {
        {"barrel", barrel, 0, {{0, 0}, {2.345315, 0}, {3.258226, 0.591842}, {4, 15}, {4, 40}}},
        // The shrunk arc ends beside the shrunk upper radius.
        {"shrunk barrel",
         barrel,
         0.1,
         {{0, 0.1}, {2.345315, 0.1}, {3.166935, 0.632658}, {3.895229, 14.998424}, {3.9, 15}, {3.9, 40}}},
        {"lens",
         lens,
         0,
         {{0, 0}, {4 * 8 / 7.0, 8 - 8 * std::sqrt(33) / 7}, {5, 8 - std::sqrt(33)}, {5, 20}, {5, 40}}},
        {"shrunk convex tip",
         convex,
         0.1,
         {{0, 0.1}, {1.96, 0.1}, {4.096632, 0.215036}, {4.9, 1.109833}, {4.9, 20}, {4.9, 40}}},
        {"shrunk taper mill",
         taper,
         0.1,
         {{0, 0.1}, {4, 0.1}, {4.886327, 0.843717}, {8.270968, 20}, {13.571539, 50}}},
        {"tap", tap, 0, {{0, 0}, {0.25, 0.066987}, {5, 2.809401}, {5, 20}, {5, 40}}},
        {"slot mill",
         slot,
         0,
         {{0, 0}, {24, 0}, {25, 1}, {25, 3}, {24, 4}, {0, 4}, {6, 4}, {6, 40}, {0, 40}}},
    };
    for (const auto& c : cases) {
        // Elements contribute their ends, so the start is supplied here; the test with random
        // tolerances checks where outlines really begin.
        std::vector<Point> corners{{0, c.tolerance}};
        const Contour shaft = DrawShaft(c.tool, c.tolerance);
        for (const auto& element : shaft.GetElements()) corners.push_back(element->GetEndPoint());
        EXPECT_EQ(corners.size(), c.corners.size()) << c.name;
        // A different number of corners doesn't stop the test, so the shorter list sets the limit.
        // A squared distance of 1e-11 is about 3e-6, which suits corners given to six decimals.
        for (std::size_t i = 0; i < std::min(corners.size(), c.corners.size()); ++i)
            EXPECT_LT(SquaredDistance(corners[i], c.corners[i]), 1e-11)
                << c.name << ' ' << i << ": " << corners[i].x << ' ' << corners[i].y;
    }
}

TEST(OutlinesOfShafts, RefuseTolerancesThatLeaveNoRadius) {
    // Gives the message of the exception, or an empty text if the outline is drawn.
    const auto refusal = [](const qxTool& tool, double tolerance) {
        return MessageOf([&] { DrawShaft(tool, tolerance); });
    };
    const qxHolder holder(Metric);
    const qxArbor arbor(Metric);
    EXPECT_EQ(refusal(qxBullMill(), 5), "profile tolerance larger than toolRadius");
    EXPECT_EQ(refusal(qxSpherMill(), 5), "profile tolerance larger than toolRadius or cornerRadius");
    EXPECT_EQ(refusal(qxCntrBore(), 0.5), "profile tolerance larger than toolRadius or cornerRadius");
    // This text and the next are the two refusals that the test with random tolerances accepts, so
    // they have to change together.
    EXPECT_EQ(refusal(qxBarrelLensMill(10, holder, 40, 20, arbor, 4.5, 8, Metric), 0.6),
              "Corner radius too large");
    EXPECT_EQ(refusal(qxConvexTipMill(10, holder, 40, 20, arbor, 4.5, 8, 0, Metric), 0.6),
              "profile flathnes to large");
    // These go on as points, as long as anything is left.
    EXPECT_EQ(refusal(qxChamferMill(), 1.5), "");
    EXPECT_EQ(refusal(qxTaperMill(), 3), "");
    EXPECT_EQ(refusal(qxChamferMill(), 10), "profile tolerance larger than toolRadius");
    // A tool that is lower than the tolerance vanishes.
    EXPECT_TRUE(DrawShaft(qxEndMill(50, holder, 2, 2, arbor, Metric), 3).GetElements().empty());
}
