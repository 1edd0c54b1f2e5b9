/*
 * Checks the collision operation, which moves a milling tool against an obstacle mesh and tells
 * which parts touch it, when, and how far the tool may go. The fixture builds the tool, the
 * obstacles and an operation that already knows the tool. Simple walls and specks give answers
 * that can be worked out by hand; random meshes are compared with a dense sampling of the move or
 * tested just beside the place that was found. Colliding parts are passed around as a bit mask
 * with one flag for each part.
 */
#include "collision/operation/CollOperation.h"

#include "collision/contact/Dreieck.h"
#include "collision/primitives/SolverShape.h"
#include "tests/collision/operation/Obstacles.h"
#include "tools/qxMills.h"

namespace {

using measures::qxMetric;

// Each test gets its own mill and mesh cache, which the operations made within the test share.
class Operation : public Obstacles {
protected:
    // Radii 5 up to 40, 3 up to 50, 8 up to 60, 20 up to 90.
    const misc::qxAutoPointer<const cadcam::qxTool> mill{new cadcam::qxEndMill(
        10, cadcam::CreateHolderDefinition(40, 30, qxMetric), 50, 40,
        cadcam::CreateArborDefinition(16, 10, qxMetric), cadcam::qxShoulder(6, 40, qxMetric), qxMetric)};
    CollOptMeshCache cache{1000};

    static qxCollOpSettings AllParts() {
        qxCollOpSettings settings;
        settings.arborActive = settings.holderActive = settings.cuttingActive = settings.nonCuttingActive =
            true;
        return settings;
    }
    // The tool must be set before anything is checked: an operation without one throws, as a later
    // test shows.
    CollOperation MakeOperation(const MeshPtr& obstacle, double tolerance = 0.01) {
        CollOperation operation(*reporter, qxMetric, {obstacle}, cache, AllParts(), tolerance);
        operation.SetToolInfo(mill, false);
        return operation;
    }
    // An upright rectangle in the plane of the given x, 10 wide in y, made of two triangles that
    // share a diagonal.
    static MeshPtr MakeWall(double x, double bottom, double top) {
        cadcam::qxTMeshBuilder<double> builder(1e-12);
        builder.AddTriangle({x, -5, bottom}, {x, 5, bottom}, {x, 5, top}, {1, 0, 0});
        builder.AddTriangle({x, -5, bottom}, {x, 5, top}, {x, -5, top}, {1, 0, 0});
        MeshPtr wall(new cadcam::qxTMesh<double>(qxMetric));
        wall->AssignWeldingPoints(builder);
        return wall;
    }
};

// Places the parts densely along the move and asks the solver about every triangle.
std::uint32_t SampleMove(qxCollTool& tool, const CollOptMesh& obstacle, const qxCollFramePair& move) {
    constexpr int steps = 400;
    std::uint32_t colliding = 0;
    // Rounding can push the product of two unit axes slightly beyond 1, for which acos would give
    // NaN.
    const double turn = std::acos(std::clamp(Dot(move.start.axis, move.end.axis), -1.0, 1.0));
    // The unit vector at right angles to the start axis, in the plane of the turn. It is zero if
    // the axes are equal, and then the axis below stays as it is.
    const Point side = (move.end.axis - move.start.axis * std::cos(turn)).GetNormalizedOrZero();
    for (int i = 0; i <= steps; ++i) {
        const double t = double(i) / steps;
        // The origin moves in a straight line while the axis turns at an even rate: half way
        // through a turn of 90 degrees it stands at 45.
        const qxCollFrame frame(move.start.origin + (move.end.origin - move.start.origin) * t,
                                move.start.axis * std::cos(turn * t) + side * std::sin(turn * t), {1, 0, 0});
        tool.SetPosition(frame);
        for (unsigned part = 0; part < qxExtender; ++part) {
            const auto index = qxCollToolPartIndex(part);
            // A part that has touched once keeps its flag, so testing it at later steps could add
            // nothing.
            if (colliding & GetPartFlag(index)) continue;
            for (auto& list : tool.GetPart(index).lists)
                for (std::size_t k = 0; k < list.GetCount(); ++k)
                    for (const CTriang& triangle : obstacle.GetTriangles())
                        if (list.GetPrimitive(k).TestTriangle(triangle).collides)
                            colliding |= GetPartFlag(index);
        }
    }
    return colliding;
}

} // namespace

// The wall stands between two placements that are both free.
TEST_F(Operation, FindsWallsBetweenPlacements) {
    // The flags follow the parts upwards from the tip: 1 up to 40, 2 up to 50, 4 up to 60 and 8 up
    // to 90. A wall from 20 to 70 meets all four, hence 15; the last two walls stay below the tip
    // or above the holder.
    struct {
        double bottom, top;
        std::uint32_t parts;
    } walls[] = {{10, 30, 1}, {41, 49, 2}, {51, 58, 4}, {61, 80, 8}, {20, 70, 15}, {-20, -1, 0}, {92, 99, 0}};
    for (const auto& wall : walls) {
        auto operation = MakeOperation(MakeWall(0, wall.bottom, wall.top));
        const qxCollFramePair through({-100, 0, 0}, {100, 0, 0}, {0, 0, 1}),
            beside({-100, 26, 0}, {100, 26, 0}, {0, 0, 1});
        EXPECT_EQ(operation.GetCollidingPartsMove(through, {}), wall.parts);
        EXPECT_EQ(operation.CheckMove(through, {}), wall.parts != 0);
        EXPECT_FALSE(operation.CheckMove(beside, {}));
        // The walls end at y = 5, so 21 are left beside the tool's axis. The holder's radius of 20
        // falls short by 1, and the extra 1.5 closes that gap; the other parts are far too thin.
        EXPECT_EQ(operation.CheckMove(beside, {0, 1.5, 1.5}), bool(wall.parts & 8));

        qxCollOpSettings withoutHolder = AllParts();
        withoutHolder.holderActive = false;
        operation.SetSettings(withoutHolder);
        // Masks out the holder's flag, so the wall that gave 15 must now give 7.
        EXPECT_EQ(operation.GetCollidingPartsMove(through, {}), wall.parts & 7);
    }
}

TEST_F(Operation, KnowsHowDeepAContactIs) {
    auto operation = MakeOperation(MakeWall(4.5, 10, 30)); // 0.5 within the flute
    const qxCollFramePair down({0, 0, 5}, {0, 0, 1}, {0, 0, 1});
    // The flute reaches 5 and the wall stands at 4.5. Taking 0.4 off leaves 4.6, which still
    // touches; taking 0.6 off leaves 4.4, which doesn't.
    EXPECT_TRUE(operation.CheckMove(down, {0.4, 0, 0}));
    EXPECT_FALSE(operation.CheckMove(down, {0.6, 0, 0}));
    // A copy has to take the tool along, or this check would throw like the one without a tool.
    CollOperation copy(operation);
    EXPECT_TRUE(copy.CheckMove(down, {0.4, 0, 0}));
    CollOperation withoutTool(qxMetric, operation.GetMesh(), AllParts(), 0.01);
    EXPECT_THROW(withoutTool.CheckMove(down, {}), misc::qxException);
}

TEST_F(Operation, AgreesWithDensePlacements) {
    int colliding = 0, free = 0;
    for (int i = 0; i < 60; ++i) {
        auto operation = MakeOperation(MakeMesh(i % 2 ? 60 : 6, 60, i % 2 ? 5 : 40), i % 7 ? 0.01 : 0);
        const Point axis = RandomPoint(1).GetNormalized(), start = RandomPoint(60);
        // Every fifth move stays in place and every third doesn't turn, so some, such as the one
        // with i = 15, do neither.
        const qxCollFramePair move(start, start + RandomPoint(i % 5 ? 30 : 0), axis,
                                   (axis + RandomPoint(i % 3 ? 0.5 : 0)).GetNormalized(), {1, 0, 0},
                                   {1, 0, 0});
        qxToolManager tools(0.01, operation.GetMesh());
        tools.SetToolInfo(mill, AllParts(), qxMetric, false);
        // The sampling brackets the answer. What a slightly smaller tool touches must be found,
        // and nothing may be found that a slightly larger tool doesn't touch; in between,
        // tolerance and step width may decide.
        const std::uint32_t surely = SampleMove(tools.GetTool({0.05, 0, 0}), *operation.GetMesh(), move),
                            perhaps = SampleMove(tools.GetTool({0, 0.1, 0.1}), *operation.GetMesh(), move),
                            found = operation.GetCollidingPartsMove(move, {});
        // With surely = 1 and perhaps = 7, a result of 3 passes both checks, while 8 fails both.
        ASSERT_EQ(found & surely, surely) << i;
        ASSERT_EQ(found & ~perhaps, 0u) << i;
        EXPECT_EQ(operation.CheckMove(move, {}), found != 0);
        ++(found ? colliding : free);
    }
    // Makes sure that both outcomes occur often enough for the comparison to mean something.
    EXPECT_GT(colliding, 15);
    EXPECT_GT(free, 5);
}

// The tool turns far while it travels, and meets a speck in its holder's or its flute's way.
TEST_F(Operation, FollowsFarTurns) {
    // Heights and radii are chosen just inside the tool: 19 of the holder's 20 below its end at
    // 90, and 4.5 of the flute's 5 below its end at 40.
    struct {
        double turnDeg, height, radius, wayX;
    } specks[] = {{174, 89, 19, 50}, {110, 39, 4.5, -50}, {85, 39, 4.5, -50}};
    for (const auto& [turnDeg, height, radius, wayX] : specks) {
        const double turn = turnDeg * M_PI / 180;
        const qxCollFramePair move({0, 0, 0}, {wayX, 0, 30}, {0, 0, 1}, {std::sin(turn), 0, std::cos(turn)},
                                   {1, 0, 0}, {1, 0, 0});
        for (double t = 0.1; t < 0.9; t += 0.02) {
            const qxCollFrame frame = move.FrameAt(t);
            // At right angles to the axis, within the plane of the turn; for an upright axis it
            // points to -x.
            const Point across = Cross(frame.axis, {0, 1, 0}),
                        inTool = frame.origin + frame.axis * height + across * radius;
            cadcam::qxTMeshBuilder<double> builder(1e-12);
            builder.AddTriangle(inTool, inTool + across * 0.1, inTool + Point(0, 0.1, 0), {0, 0, 1});
            MeshPtr speck(new cadcam::qxTMesh<double>(qxMetric));
            speck->AssignWeldingPoints(builder);
            // The speck was placed inside the tool at the time t, so the move must collide; it
            // lies deep enough for the allowance of 0.01 not to matter.
            EXPECT_TRUE(MakeOperation(speck).CheckMove(move, {0.01, 0, 0})) << turnDeg << ' ' << t;
        }
    }
}

TEST_F(Operation, TellsWhenContactsAre) {
    auto operation = MakeOperation(MakeWall(0, 10, 30));
    const qxCollFramePair through({-100, 0, 0}, {100, 0, 0}, {0, 0, 1});
    const auto contacts = operation.GetCheckInfo(through, {});
    ASSERT_EQ(contacts.size(), 1u);
    // With a radius of 5 the tool touches the wall while its x is between -5 and 5. On the way
    // from -100 to 100 that is 95 / 200 = 0.475 to 105 / 200 = 0.525.
    EXPECT_NEAR(contacts[0].start, 0.475, 1e-5);
    EXPECT_NEAR(contacts[0].end, 0.525, 1e-5);
    EXPECT_NEAR(operation.GetFirstContactParameter(through, {}), 0.475, 1e-5);
    const auto ahead =
        operation.FindCollisionAlongDirection({{-50, 0, 0}, {0, 0, 1}, {1, 0, 0}}, {2, 0, 0}, 100, {});
    EXPECT_FALSE(ahead.free);
    // The distance is a true length, although the direction given has length 2: from x = -50 to
    // the first touch at -5.
    EXPECT_NEAR(ahead.distance, 45, 1e-3);
    const auto inside =
        operation.FindCollisionAlongDirection({{-2, 0, 0}, {0, 0, 1}, {1, 0, 0}}, {1, 0, 0}, 100, {});
    // The tool starts in contact, so the distance is negative: it entered the wall at x = -5, 3
    // behind its start at -2.
    EXPECT_NEAR(inside.distance, -3, 1e-3);
    EXPECT_TRUE(
        operation.FindCollisionAlongDirection({{-50, 0, 0}, {0, 0, 1}, {1, 0, 0}}, {-1, 0, 0}, 100, {}).free);

    CollisionIntervalList intervals{{0.1, 0.3}, {0.5, 0.6}};
    // Overlapping intervals are joined, here to 0.1 to 0.4. The next one only touches its
    // neighbour at 0.6 and is joined too; the last stands apart and stays on its own.
    InsertInterval(intervals, {0.2, 0.4});
    InsertInterval(intervals, {0.6, 0.7});
    InsertInterval(intervals, {0.8, 0.9});
    EXPECT_EQ(intervals, (CollisionIntervalList{{0.1, 0.4}, {0.5, 0.7}, {0.8, 0.9}}));
    EXPECT_THROW(InsertInterval(intervals, {0.4, 0.2}), misc::qxException);
}

// Above random triangles: the tool is let down, comes from the side, and is pulled out.
TEST_F(Operation, ToolsComeToRestOnTheObstacle) {
    qxCollOpSettings withExtender = AllParts();
    withExtender.extenderActive = true;
    withExtender.extenderLength = 500;
    for (int i = 0; i < 30; ++i) {
        auto operation = MakeOperation(MakeMesh(30, 30, 20));
        // The tool has no extender yet, and dropping it is refused until SetToolInfo adds one.
        EXPECT_THROW(operation.DropTool2d(0, 0, {}), misc::qxException);
        operation.SetToolInfo(mill, withExtender, false);
        // Tests 1e-3 beyond the resting place, along the axis, so that the tolerance of the
        // contact doesn't decide.
        const auto isFreeAbove = [&](const Point& position, const Point& axis) {
            return !operation.CheckPosition({position + axis * 1e-3, axis, {1, 0, 0}}, {});
        };
        const auto distanceToObstacle = [&](const Point& p) {
            double nearest = 1e9;
            for (const CTriang& t : operation.GetMesh()->GetTriangles())
                nearest = std::min(
                    nearest,
                    prof::Dreieck(ToVec3(t[0]), ToVec3(t[1]), ToVec3(t[2])).DistanceToPoint(ToVec3(p)));
            return nearest;
        };
        const double x = Random(-20, 20), y = Random(-20, 20);
        const auto down = operation.DropTool2d(x, y, {});
        ASSERT_FALSE(down.noContact);
        EXPECT_TRUE(isFreeAbove({x, y, down.height}, {0, 0, 1}));
        // Together with the check above this pins the height down from both sides: free 1e-3
        // higher, colliding 1e-2 lower.
        EXPECT_TRUE(operation.CheckPosition({{x, y, down.height - 1e-2}, {0, 0, 1}, {1, 0, 0}}, {}));

        EXPECT_LE(distanceToObstacle(down.contactPoint), 1e-3);

        // The tip starts within the obstacle's box, where the shank may be free already.
        const auto tip = operation.DropVertically(x, y, {});
        // Tells whether the tool would fit with its tip at the top of the obstacle's box. If so,
        // it must be able to sink below that height, and if not, it mustn't end up lower.
        const bool isFreeOnTop =
            !operation.CheckPosition({{x, y, operation.GetMeshBox().max.z}, {0, 0, 1}, {1, 0, 0}}, {});
        EXPECT_EQ(tip.height < operation.GetMeshBox().max.z, isFreeOnTop);
        if (isFreeOnTop && !tip.noContact) {
            EXPECT_TRUE(isFreeAbove({x, y, tip.height}, {0, 0, 1}));
            EXPECT_TRUE(operation.CheckPosition({{x, y, tip.height - 1e-2}, {0, 0, 1}, {1, 0, 0}}, {}));
        }

        const Point axis = RandomPoint(1).GetNormalized();
        const auto out = operation.DropTool3d({RandomPoint(10), axis * 3.0}, {});
        ASSERT_FALSE(out.noContact);
        EXPECT_TRUE(isFreeAbove(out.position, axis));
        EXPECT_LE(distanceToObstacle(out.contactPoint), 1e-3);
        EXPECT_TRUE(operation.CheckPosition({out.position - axis * 1e-2, axis, {1, 0, 0}}, {}));

        qxCollFrame stuck(RandomPoint(20), axis, {1, 0, 0});
        const Point start = stuck.origin, way = RandomPoint(3);
        // The frame itself is moved, and the result counts multiples of the vector, not a length:
        // the new origin is start + way * moved.
        const double moved = operation.RetractAlongVector(stuck, way, {});
        EXPECT_NEAR((stuck.origin - start - way * moved).Length(), 0, 1e-6);
        stuck.origin += way.GetNormalized() * 1e-3;
        // If the tool didn't have to move, or couldn't, there is nothing to check here.
        EXPECT_FALSE(moved > 0 && operation.CheckPosition(stuck, {}));
    }
}
