/*
 * Drives a cylindrical mill towards a box and compares what the sweep reports: contact at a graded
 * depth, nearness or nothing. Wall owns the sweep and its cache and turns an event into a short
 * text, so a test sets a move, calls Check and compares strings. A mill of radius 5 at x reaches
 * to x + 5, which is its depth in the wall. Placements carry over from one check to the next, so
 * the order of moves and checks matters.
 */
#include "qxVemoCollisionChecker/src/qxToolDynamicCollisionChecker.h"

#include "geometry/mesh/qxMeshFactory.h"
#include "tests/Thrown.h"
#include "tests/qxVemoCollisionChecker/CheckerFixture.h"
#include "tools/qxExtrudedTools.h"
#include "tools/qxMills.h"

using checkertest::At;

namespace {

using Sweep = qxToolDynamicCollisionChecker;
constexpr auto Metric = measures::qxMetric;

// Its flutes are 20 long, the shank above them is as wide.
Sweep::ToolPtr MakeMill(double diameter) {
    return Sweep::ToolPtr(
        new cadcam::qxEndMill(diameter, cadcam::qxHolder(Metric), 60, 20, cadcam::qxArbor(Metric), Metric));
}

// An end mill of 10 across beside a wall, whose face is at x = 0.
struct Wall {
    // Declared before sweep, whose constructor takes it, so it is built first and destroyed last.
    cc::CollOptMeshCache cache{10};
    Sweep sweep;

    explicit Wall(const std::set<double>& depths, double proximity = 0)
        : sweep(MakeMill(10), cadcam::qxAllPartsFlag,
                cadcam::qxMeshFactory<double>::CreateBox({{0, -50, -50}, {50, 50, 50}}, Metric), 0.01, depths,
                ProximityThresholdFactory::Create(proximity), cache) {}

    std::string Check() {
        const auto event = sweep.Check();
        // Margins are told in tenths with the rest cut off, so 0.9 becomes 9.
        if (const auto* hit = dynamic_cast<const qxVemoCollisionEvent*>(event.Get()))
            return std::to_string(int(10 * hit->GetLeftMargin())) + " to " +
                   std::to_string(int(10 * hit->GetRightMargin()));
        if (const auto* near = dynamic_cast<const qxVemoProximityEvent*>(event.Get()))
            return "near " + std::to_string(int(near->GetThreshold())) + " " +
                   std::to_string(near->GetZoneIdx());
        return "";
    }
};

} // namespace

TEST(ToolDynamicCollisionChecker, BracketsTheDepthOfAMove) {
    // Ending at -2.5 is 2.5 deep, between the grades 2 and 3. Ending at 0 is 5 deep, past the last
    // grade, which leaves the right margin 0. At -5.5 the gap is 0.5, within a proximity of 1; at
    // -6.5 it is 1.5.
    const struct {
        double from, to, proximity;
        const char *first, *second;              // nothing moves between the two
    } cases[]{{-4, -20, 0, "9 to 20", "0 to 0"}, // 1 deep at its start
              {-20, -2.5, 0, "20 to 30", "0 to 0"},
              {-20, 0, 0, "30 to 0", "0 to 0"},
              {-20, -5.5, 0, "", ""},
              {-20, -5.5, 1, "near 1 -1", ""},
              {-20, -6.5, 1, "", ""},
              {-20, -2.5, 1, "20 to 30", "0 to 0"}};
    for (const auto& c : cases) {
        Wall wall({0.5, 0.9, 2, 3}, c.proximity);
        // Otherwise the first move would start at its own end, and the case from -4 to -20 would
        // miss its contact.
        wall.sweep.ClearFirstPlacement();
        wall.sweep.SetToolMove(At(c.from), At(c.to));
        wall.sweep.SetObstacleMove(At(0), At(0));
        EXPECT_EQ(wall.Check(), c.first) << c.from << ' ' << c.to;
        // A contact is told again with zero margins, even where the tool ended clear at -20;
        // nearness is not.
        EXPECT_EQ(wall.Check(), c.second) << c.from << ' ' << c.to;
    }
    // Without a single depth there is nothing to grade by, and the check throws.
    Wall ungraded({});
    EXPECT_EQ(Thrown([&] { ungraded.Check(); }).code, 1u);
}

TEST(ToolDynamicCollisionChecker, HasNoMoveBeforeItsFirstCheck) {
    Wall wall({0.5});
    wall.sweep.SetToolMove(At(20), At(-20));
    // The start at 20, inside the wall, is dropped in favour of the end.
    EXPECT_EQ(wall.sweep.GetRelativeStartPlacement(), At(-20));
    EXPECT_EQ(wall.Check(), "");
    wall.sweep.SetToolMove(At(20), At(-20));
    EXPECT_EQ(wall.Check(), "5 to 0");
    wall.sweep.ToolPlacementChanged(At(-30));
    EXPECT_EQ(wall.Check(), "");
    wall.sweep.ObstaclePlacementChanged(At(-60)); // through the tool
    EXPECT_EQ(wall.sweep.GetRelativeMotion().start.origin,
              cc::qxCollFrame::Point(-20, 0, 0)); // still that of its own move
    // The tool at -30 seen from an obstacle at -60 is at 30.
    EXPECT_EQ(wall.sweep.GetRelativeMotion().end.origin, cc::qxCollFrame::Point(30, 0, 0));
    EXPECT_EQ(wall.Check(), "5 to 0");

    EXPECT_EQ(Thrown([&] { wall.sweep.SetTool(MakeMill(0.02)); }).code, 191u);
    const Sweep::ToolPtr insert(
        new cadcam::qxRoundTurningTool(cadcam::CreateDefaultTurningHolder(6, Metric), 3, 10));
    EXPECT_NE(MessageOf([&] { wall.sweep.SetTool(insert); }).find("Illegal casting"), std::string::npos);
    wall.sweep.SetTool(MakeMill(20));
    // The obstacle is still at -60, so the mill ends at -9 relative to it and its radius of 10
    // reaches 1 past the face.
    wall.sweep.SetToolMove(At(50), At(-69)); // appears 1 deep in the wall
    EXPECT_EQ(wall.Check(), "5 to 0");
}

TEST(ToolDynamicCollisionChecker, LooksAtAPlaceEveryThreeUnits) {
    Wall wall({0.5});
    wall.sweep.ClearFirstPlacement();
    // One place more than the whole steps of 3, but at least 11 and at most 501: 59 has 19 steps
    // and gives 20 places.
    for (const auto& [way, places] : {std::pair(0, 11), {59, 20}, {1500, 501}, {9000, 501}}) {
        wall.sweep.SetToolMove(At(0), At(way));
        EXPECT_EQ(wall.sweep.GetInterpolatedRelativePlacements().size(), std::size_t(places)) << way;
    }
}
