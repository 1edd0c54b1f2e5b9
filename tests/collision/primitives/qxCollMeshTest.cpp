/*
 * Moves box-shaped meshes past a cube and compares the reported contact with times worked out by
 * hand. Times are fractions of the move, from 0 at its start to 1 at its end. A mesh is built
 * together with its obstacle, then gets a movement or a fixed position, and is then asked for the
 * collision. Straight moves, swings about the origin, resting positions, other units and a safety
 * margin are covered.
 */
#include "collision/primitives/qxCollMesh.h"

#include "collision/solid/Factories.h"
#include "geometry/mesh/qxTMeshBuilder.h"
#include "tests/Thrown.h"

#include <gtest/gtest.h>

using namespace cc;

namespace {

using Point = qxCollFrame::Point;

const qxTolerance kTolerance(measures::qxMetric, 0.01);

qxTMesh<double> MakeBox(const Point& min, const Point& max) {
    qxTMeshBuilder<double> builder(1e-12);
    const Point size = max - min;
    // The bits of i choose the larger x, y and z: corner 5 = 1 + 4 has the larger x and z, but the
    // smaller y.
    const auto corner = [&](int i) {
        return min + Point(i & 1 ? size.x : 0, i & 2 ? size.y : 0, i & 4 ? size.z : 0);
    };
    // The corners go round each side so that the cross product below points out of the box;
    // another order would turn the normal inwards.
    const int sides[][4] = {{0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4},
                            {2, 6, 7, 3}, {0, 4, 6, 2}, {1, 3, 7, 5}};
    for (const auto& side : sides)
        for (const int k : {1, 2}) {
            const Point a = corner(side[0]), b = corner(side[k]), c = corner(side[k + 1]);
            builder.AddTriangle(a, b, c, Cross(b - a, c - a).GetNormalized());
        }
    qxTMesh<double> mesh(measures::qxMetric);
    mesh.AssignWeldingPoints(builder);
    return mesh;
}

qxCollMesh::ObjectPtr MakeObstacle(const Point& middle) {
    const Point half(1, 1, 1);
    return solid::CreateCollObjectFactory()->CreateFrom3dObject(MakeBox(middle - half, middle + half),
                                                                "obstacle");
}

} // namespace

TEST(CollMesh, MovesTouchBetweenEntryAndExit) {
    // A cube of 2 from -1 to 1; its bottom height lifts it by 5.
    qxCollMesh mesh(MakeBox({-1, -1, 0}, {1, 1, 2}), 5, kTolerance, MakeObstacle({0, 0, 6}), 0);
    EXPECT_DOUBLE_EQ(mesh.GetTopZ(), 7);
    EXPECT_DOUBLE_EQ(mesh.GetBoundingRadius(), std::sqrt(51));
    const auto check = [&](double from, double to) {
        mesh.SetMovement({{from, 0.1, 0.1}, {to, 0.1, 0.1}, {0, 0, 1}});
        return mesh.CheckMain();
    };
    // Two cubes of half size 1 touch while their middles are at most 2 apart in x. From -10 to 10
    // that is from 8 / 20 to 12 / 20 of the way.
    qxCheckRes found = check(-10, 10);
    ASSERT_TRUE(found.collides);
    EXPECT_NEAR(found.entry, 0.4, 1e-6);
    EXPECT_NEAR(found.exit, 0.6, 1e-6);
    // This move ends in contact, so the exit is 1; the next one starts in contact, so its entry is
    // 0.
    found = check(-10, 1.5);
    EXPECT_NEAR(found.entry, 8 / 11.5, 1e-6);
    EXPECT_EQ(found.exit, 1);
    found = check(-1.5, 8.5);
    EXPECT_EQ(found.entry, 0);
    EXPECT_NEAR(found.exit, 0.35, 1e-6);
    EXPECT_FALSE(check(3, 30).collides);

    // It swings about the frame's origin, and fast.
    const qxCollFrame upright({0, 0, 0}, {0, 0, 1}, {0, 1, 0}), over({0, 0, 0}, {0.3, 0, -1}, {0, 1, 0});
    // Both ends are clear, and the arm sweeps past the obstacle in less than a hundredth of the
    // move, near the middle, where the blended axis turns fastest. Testing a few evenly spaced
    // positions could miss it.
    qxCollMesh turning(MakeBox({-0.5, -2, 0}, {0.5, 2, 2}), 50, kTolerance, MakeObstacle({51, 0, 1}), 0);
    turning.SetMovement({upright, over});
    EXPECT_TRUE(turning.CheckMain().collides);

    // The same frames again, and a copy along the same move.
    mesh.SetMovement(mesh.GetMovement());
    EXPECT_FALSE(mesh.CheckMain().collides);
    found = check(-10, 10);
    mesh.SetMovement(mesh.GetMovement());
    EXPECT_NEAR(mesh.CheckMain().entry, found.entry, 1e-6);
    // The copy takes the movement along and can be checked at once.
    qxCollMesh copy(mesh);
    EXPECT_NEAR(copy.CheckMain().entry, found.entry, 1e-6);
    for (int i = 0; i < 2; ++i) {
        // Raised by 1.9 the mesh begins at 6.9, just below the obstacle's top at 7; raised by 2.1
        // it is clear.
        mesh.SetPosition(i == 0 ? qxCollFrame({0, 0, 1.9}, {0, 0, 1}, {1, 0, 0}) : mesh.GetPosition());
        EXPECT_TRUE(mesh.CheckMain().collides);
    }
    mesh.SetPosition({{0, 0, 2.1}, {0, 0, 1}, {1, 0, 0}});
    found = mesh.CheckMain();
    EXPECT_FALSE(found.collides);
    EXPECT_EQ(std::pair(found.entry, found.exit), std::pair(0.0, 1.0)) << "the whole time";
}

TEST(CollMesh, SwingingArmsMeetWhatIsSmall) {
    qxCollMesh arm(MakeBox({-1, -1, 0}, {1, 1, 200}), 0, kTolerance, MakeObstacle({190 * 0.6, 0, 190 * 0.8}),
                   0);
    arm.SetMovement({{0, 0, 0}, {0, 0, 0}, {0, 0, 1}, {1, 0, 0}, {0, 1, 0}, {0, 1, 0}});
    const qxCheckRes found = arm.CheckMain();
    ASSERT_TRUE(found.collides);
    // The blended axis (t, 0, 1 - t) points at the obstacle, along (0.6, 0, 0.8), when t / (1 - t)
    // = 0.75.
    const double t = 0.6 / 1.4; // of the blended axis
    EXPECT_LT(found.entry, t);
    EXPECT_GT(found.exit, t);
    EXPECT_NEAR(found.entry, t, 0.02);
    EXPECT_NEAR(found.exit, t, 0.02);
}

// An inch is a long way.
TEST(CollMesh, LooksCloselyInEveryUnit) {
    qxCollMesh mesh(MakeBox({-0.1, -0.1, -0.1}, {0.1, 0.1, 0.1}), 0, {measures::qxInch, 0.001},
                    MakeObstacle({0, 0, 0}), 0);
    mesh.SetMovement({{-50, 0, 0}, {50, 0, 0}, {0, 0, 1}});
    // Contact starts at x = -1.1, the sum of the half sizes 0.1 and 1, after 48.9 of 100.
    EXPECT_NEAR(mesh.CheckMain().entry, 0.489, 1e-6);
}

TEST(CollMesh, KeepsItsMargin) {
    qxCollMesh mesh(MakeBox({-1, -1, -1}, {1, 1, 1}), 0, kTolerance, MakeObstacle({5, 0, 0}), 0.5);
    EXPECT_EQ(mesh.GetBox().max, Point(1.5, 1.5, 1.5));
    for (const double gap : {0.4, 0.6}) {
        // The obstacle begins at x = 4 and the mesh without its margin ends at 4 - gap, so gap is
        // the real distance between them.
        mesh.SetPosition({{3 - gap, 0, 0}, {0, 0, 1}, {1, 0, 0}});
        EXPECT_EQ(mesh.CheckMain().collides, gap < 0.5) << gap;
    }
    EXPECT_EQ(MessageOf([&] { mesh.CheckPoint({}); }),
              "cc::qxCollMesh::CheckMain: invalid use of qxCollMesh");
    // A mesh without points has no box to work with, so construction already fails.
    EXPECT_EQ(MessageOf([] {
                  qxCollMesh(qxTMesh<double>(measures::qxMetric), 0, kTolerance, MakeObstacle({}), 0);
              }),
              "Uninitialized bounding box used");
}
