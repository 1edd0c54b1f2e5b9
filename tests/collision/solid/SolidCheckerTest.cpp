/*
 * Compares the answers of a checker for pairs of solids with distances worked out by hand or by
 * brute force. A test builds two objects, gives them to the checker with a list of distances
 * called levels, and then asks whether a level is touched, which one, or how far apart the objects
 * are. Most checkers live on while their objects move, so a new placement is followed by Update
 * before the next question. Further tests cover the contacts told to a receiver, combined shapes,
 * refused input and use by several threads.
 */
#include "collision/solid/Conversion.h"
#include "collision/solid/qxCollSolidChecker.h"
#include "collision/solid/qxSolidAdaptersException.h"
#include "tests/collision/solid/SolidFixture.h"

#include <random>
#include <thread>

namespace {

using solid::qxCollSolidChecker;

// Every kind of shape reaches as far as its formula says, wherever it stands.
TEST(SolidObject, ShapesKeepTheirGeometry) {
    // The expected distances follow from the sizes. The box is turned by 90 degrees, so its side
    // of 4 lies along x and reaches x = 2, which is 3 from the probe at 5; unturned it would reach
    // only 1. The sphere ends at z = 5, 4 below its probe at 9.
    const auto a = At(0, 0, 0), b = At(0, 0, 4);
    struct {
        misc::qxAutoPointer<qx3dObject<double>> shape;
        Point probe;
        double distance;
    } cases[] = {
        {misc::MakeAuto<qxBox<double>>(a, 2, 4, 6, At(0, 0, 1), 90), {5, 0, 0}, 3},
        {misc::MakeAuto<qxCylinder<double>>(a, b, 7, 1), {0, 0, 6}, 2},
        {misc::MakeAuto<qxCylinder<double>>(a, b, 7, 1), {3, 0, 3.9}, 2},
        {misc::MakeAuto<qxTruncatedCone<double>>(a, b, 7, 1, 3), {5, 0, 4}, 2},
        {misc::MakeAuto<qxTruncatedCone<double>>(a, b, 7, 3, 1), {5, 0, 0}, 2},
        {misc::MakeAuto<qxCone<double>>(a, b, 7, 3), {0, 0, 5}, 1},
        {misc::MakeAuto<qxClosedTorus<double>>(a, At(0, 0, 1), 2), {4, 0, 0.5}, 1.5},
        {misc::MakeAuto<qxClosedTorus<double>>(a, At(0, 0, 1), 2), {0, 0, 3}, 2},
        {misc::MakeAuto<qxSphere<double>>(At(1, 2, 3), 2), {1, 2, 9}, 4},
    };
    // Shape and probe get the same placement, which leaves their distance as it was.
    const Matrix placement =
        Matrix::CreateTranslation({7, -3, 2}) * Matrix::CreateRotationDeg({0.6, 0, 0.8}, 37);
    int i = 0;
    for (const auto& c : cases) {
        const ObjectPtr object = Make(*c.shape), probe = Make(qx3dPoint<double>(c.probe));
        for (const ObjectPtr& o : {object, probe}) {
            o->placement = placement;
            o->Update();
        }
        // The checker gets a clone, so this also fails if a copy loses its shape or placement.
        qxCollSolidChecker checker(object->Clone(), probe, std::vector<double>{0.0});
        Point onShape, onProbe;
        EXPECT_NEAR(checker.GetDistance(onShape, onProbe), c.distance, 1e-5 * c.distance) << i;
        // A level just below the true distance must miss and one just above must hit, which pins
        // the threshold to a ten-thousandth of the distance.
        checker.SetSingleLevel({c.distance * 0.9999, c.distance * 0.9999, c.distance * 0.9999});
        EXPECT_FALSE(checker.TestLevel(0)) << i;
        checker.SetSingleLevel({c.distance * 1.0001, c.distance * 1.0001, c.distance * 1.0001});
        EXPECT_TRUE(checker.TestLevel(0)) << i++;
    }
}

TEST(SolidChecker, MeasuresPlacedMeshes) {
    const auto mesh = Plate(10);
    const double radius = 2;
    const ObjectPtr plate = Make(mesh), ball = Make(qxSphere<double>(At(1, 2, 3), radius));
    qxCollSolidChecker checker(ball, plate, std::vector<double>{0.0});
    // The fixed seed makes a failing round come back in the next run.
    std::mt19937 random(1);
    std::uniform_real_distribution<double> unit(-1, 1);
    const auto point = [&](double size) {
        return Point(size * unit(random), size * unit(random), size * unit(random));
    };
    const auto placement = [&] {
        return Matrix::CreateTranslation(point(10)) *
               Matrix::CreateRotationDeg(point(1).GetNormalized(), 180 * unit(random));
    };
    for (int i = 0; i < 200; ++i) {
        Place(plate, placement());
        Place(ball, placement());
        // The centre goes from the ball's own frame to the world and then into the plate's frame,
        // because DistanceToMesh knows the mesh only as it was built.
        Point center(1, 2, 3), onBall, onPlate;
        center.Transform(ball->placement, false);
        const Matrix toPlate = plate->placement.GetInverse();
        Point local = center;
        local.Transform(toPlate, false);
        const double expected = DistanceToMesh(local, mesh) - radius;
        // This comes before the skip below, so overlapping pairs are tested for contact as well.
        EXPECT_EQ(checker.Check(), expected <= 0) << i;
        // The tolerances shrink with the distance, and overlapping objects have a negative one, so
        // close pairs are not measured.
        if (expected < 0.01) continue;
        ASSERT_NEAR(checker.GetDistance(onBall, onPlate), expected, 1e-5 * expected) << i;
        // The two nearest points must lie on their own surfaces, and their gap must be the
        // reported distance.
        EXPECT_NEAR((onBall - center).Length(), radius, 1e-5 * expected) << i;
        EXPECT_NEAR((onBall - onPlate).Length(), expected, 1e-5 * expected) << i;
        onPlate.Transform(toPlate, false);
        EXPECT_NEAR(DistanceToMesh(onPlate, mesh), 0, 1e-9) << i;
    }
}

TEST(SolidChecker, SearchesItsLevelsFromTheLastOne) {
    const ObjectPtr ball = Make(qxSphere<double>(At(0, 0, 0), 1)),
                    other = Make(qxSphere<double>(At(0, 0, 0), 1));
    // Both radii are 1, so a shift of 2 + gap leaves exactly gap between the surfaces; a negative
    // gap makes them overlap.
    const auto moveTo = [&](double gap) {
        other->placement = Matrix::CreateTranslation({2 + gap, 0, 0});
        other->Update();
    };
    qxCollSolidChecker checker(ball, other, std::vector<double>{2, 1, 0}); // count twice
    EXPECT_TRUE(checker.AreLevelsDescending());
    // Level 1 reaches 2 * 1 = 2 and covers the gap of 1.5, while level 2 reaches 0 and doesn't. A
    // gap of 3 needs level 0 with its 2 * 2 = 4, and 5 is beyond them all.
    moveTo(1.5);
    EXPECT_TRUE(checker.Check());
    EXPECT_EQ(checker.GetLevelIndex(), 1);
    moveTo(3);
    EXPECT_TRUE(checker.Check());
    EXPECT_EQ(checker.GetLevelIndex(), 0);
    moveTo(5);
    EXPECT_FALSE(checker.Check());
    moveTo(-0.5);
    EXPECT_TRUE(checker.Check());
    EXPECT_TRUE(checker.IsLastLevel());
    EXPECT_THROW(checker.TestLevel(3), std::out_of_range);
    // The balls still overlap here, but without a level there is nothing to touch.
    EXPECT_FALSE(qxCollSolidChecker(ball, other, std::vector<double>()).Check());
}

// Whatever the objects are, however they are turned, and whichever was made first.
TEST(SolidChecker, DistancesFollowTheAxesOfTheWorld) {
    const Point distance(2, 4, 8);
    const auto isNear = [&](const ObjectPtr& a, const ObjectPtr& b) {
        qxCollSolidChecker checker(a, b, std::vector<double>{0.0});
        // Unlike the levels given to the constructor, this distance counts once, and separately
        // for the x, y and z axis of the world.
        checker.SetSingleLevel(distance);
        return checker.TestLevel(0);
    };
    for (const bool probeIsFirst : {false, true}) {
        // The probe is made before the cylinder in one round and after it in the other, and both
        // argument orders are tried, so the result can't depend on which object comes first.
        const auto makeProbe = [] { return Make(qxSphere<double>(At(0, 0, 0), 1)); };
        ObjectPtr probe = probeIsFirst ? makeProbe() : ObjectPtr();
        const ObjectPtr cylinder = Make(qxCylinder<double>(At(0, 0, -1), At(0, 0, 1), 7, 1));
        if (!probe) probe = makeProbe();
        for (int axis = 0; axis < 3; ++axis)
            for (const double part : {0.999, 1.001}) {
                Point place;
                // Ball and cylinder both reach 1 along every axis, so 2 is where they touch. Along
                // y the limit is 2 + 4 = 6: at 5.996 the pair is near, at 6.004 it isn't.
                place.Data()[axis] = 2 + part * distance.Data()[axis];
                // The ball looks the same however it is turned, so a change in the result would
                // mean that the distance had turned with it.
                Place(probe, Matrix::CreateTranslation(place) * Matrix::CreateRotationDeg({0.6, 0, 0.8}, 50));
                EXPECT_EQ(isNear(cylinder, probe), part < 1) << axis;
                EXPECT_EQ(isNear(probe, cylinder), part < 1) << axis;
            }
    }

    // Where the distances are the units, those of a mesh are 1.
    const auto mesh = Plate(4);
    const ObjectPtr plate = Make(mesh), point = Make(*At(0, 0, 0));
    std::mt19937 random(4);
    std::uniform_real_distribution<double> number(-1, 1);
    const auto vector = [&](double size) {
        return Point(size * number(random), size * number(random), size * number(random));
    };
    int hits = 0;
    for (int i = 0; i < 500; ++i) {
        Place(plate, Matrix::CreateTranslation(vector(3)) *
                         Matrix::CreateRotationDeg(vector(1).GetNormalized(), 180 * number(random)));
        const Point place(9 * number(random), 9 * number(random), 12 * number(random));
        Place(point, Matrix::CreateTranslation(place));
        // Dividing by 2, 4 and 8 turns the different distances into a plain one of 1: a gap of 4
        // along y becomes 4 / 4 = 1.
        const auto inUnits = [&](Point p) { return Point(p.x / 2, p.y / 4, p.z / 8); };
        auto scaled = mesh;
        // The mesh has to be placed before it is scaled, since the distances belong to the world's
        // axes and not to those of the plate.
        for (auto& p : scaled.GetPoints()) {
            p.Transform(plate->placement, false);
            p = inUnits(p);
        }
        const double expected = DistanceToMesh(inUnits(place), scaled);
        // So close to the limit, rounding decides the answer.
        if (std::abs(expected - 1) < 1e-6) continue;
        ASSERT_EQ(isNear(point, plate), expected < 1) << i << ' ' << expected;
        hits += expected < 1;
    }
    // Makes sure that the random placements didn't nearly all miss, which would leave the hits
    // untested.
    EXPECT_GT(hits, 50);
}

struct ContactCounter : collision::qxCollEvent<double> {
    int count = 0;
    void OnCollision(const ObjectPtr&, const ObjectPtr&, const PointPtr&, const PointPtr&, std::uint32_t,
                     std::uint32_t) override {
        ++count;
    }
};

// With a receiver each test of a touching pair reports one contact, whatever the level.
TEST(SolidChecker, TestsAnUnchangedPairAtMostTwice) {
    const ObjectPtr ball = Make(qxSphere<double>(At(0, 0, 0), 1));
    // The receiver holds the counter; the raw pointer is only there to read and reset the count.
    auto* counter = new ContactCounter;
    const qxCollSolidChecker::EventPtr receiver(counter);
    qxCollSolidChecker checker(ball, ball->Clone(), receiver, std::vector<double>{4, 3, 2, 1, 0});
    EXPECT_TRUE(checker.Check());
    // Coinciding balls touch at all five levels, so five contacts mean that the first search tried
    // each of them. The second search must make use of that result.
    EXPECT_EQ(counter->count, 5);
    counter->count = 0;
    EXPECT_TRUE(checker.Check());
    EXPECT_LE(counter->count, 2);
}

TEST(SolidChecker, NamesTheTouchingTriangle) {
    const auto mesh = Plate(10);
    const ObjectPtr plate = Make(mesh), needle = Make(qx3dLine<double>({3.7, 5.2, -1}, {3.7, 5.2, 1}));
    auto* seen = new collision::qxCollEventGet<double>;
    const qxCollSolidChecker::EventPtr receiver(seen);
    qxCollSolidChecker checker(needle, plate, receiver, std::vector<double>{0.0});
    ASSERT_TRUE(checker.Check());
    EXPECT_EQ(seen->GetSecondObject()->name, misc::qxstring("part"));
    EXPECT_EQ(seen->GetFirstObject().Get(), needle.Get());
    // The needle is vertical, so x and y of the contact are known exactly, while z depends on the
    // wave of the plate.
    const Point touched = seen->GetSecondPoint()->GetPoint();
    EXPECT_NEAR(touched.x, 3.7, 1e-9);
    EXPECT_NEAR(touched.y, 5.2, 1e-9);
    // Both triangles of a cell have the whole cell as their box, here x 3 to 4 and y 5 to 6, so
    // this accepts either half.
    qx2dBoundingBox<double> triangle;
    for (int k = 0; k < 3; ++k) {
        const Point p = mesh.GetTrianglePoint(seen->GetSecondComponent(), k);
        triangle.Add({p.x, p.y});
    }
    EXPECT_TRUE(qx2dBoundingBox<double>::IsOverlapping(triangle, {{3.7, 5.2}, {3.7, 5.2}}, 0));

    // The needle still pierces the plate, but its flag now matches the mask for first objects, and
    // the contact no longer counts.
    needle->flags = 4;
    checker.ignoreFirst = 4;
    EXPECT_FALSE(checker.Check());
}

// It is no obstacle to itself, but to what only one of them holds.
TEST(SolidChecker, TestsALeafThatBothObjectsHold) {
    solid::qxCollSolidObjectFactory factory;
    const ObjectPtr shared = Make(qxSphere<double>(At(0, 0, 0), 1)),
                    onlyFirst = Make(qxSphere<double>(At(10, 0, 0), 1)),
                    onlySecond = Make(qxSphere<double>(At(20, 0, 0), 1));
    auto* seen = new collision::qxCollEventGet<double>;
    const qxCollSolidChecker::EventPtr receiver(seen);
    qxCollSolidChecker checker(factory.CreateGroup({shared, onlyFirst}, "first"),
                               factory.CreateGroup({onlySecond, shared}, "second"), receiver,
                               std::vector<double>{0.0});
    // The centres are 10 apart, so the only pair in contact is the shared ball with itself.
    EXPECT_FALSE(checker.Check());
    for (const ObjectPtr& own : {onlyFirst, onlySecond}) {
        // A copy is needed, because Place overwrites the placement and the object has to go back
        // before the other one is tried.
        const Matrix placement = own->placement;
        // Either object ends up at x = 1, from 10 - 9 or 20 - 19, where it overlaps the shared
        // ball in the other group.
        Place(own, Matrix::CreateTranslation({own.Get() == onlyFirst.Get() ? -9. : -19., 0, 0}));
        EXPECT_TRUE(checker.Check());
        EXPECT_EQ(seen->GetFirstObject().Get(), (own.Get() == onlyFirst.Get() ? own : shared).Get());
        Place(own, placement);
    }
}

TEST(SolidObject, CombinesConvexLeaves) {
    solid::qxCollSolidObjectFactory factory;
    ObjectPtr sum, hull;
    {
        const ObjectPtr ball = Make(qxSphere<double>(At(0, 0, 0), 1)),
                        far = Make(qxSphere<double>(At(10, 0, 0), 1));
        const ObjectPtr cone = Make(qxTruncatedCone<double>(At(0, 0, 0), At(0, 0, 4), 7, 2, 1));
        ball->flags = 1;
        cone->flags = 2;
        sum = factory.CreateMinkowskiSum(cone, ball);
        hull = factory.CreateHull(ball, far);
        // The operands now have different placements, and a hull of them is refused, as is one
        // with a mesh.
        far->placement = Matrix::CreateRotationDeg({0, 0, 1}, 10);
        EXPECT_THROW(factory.CreateHull(ball, far), qxSolidAdaptersException);
        EXPECT_THROW(factory.CreateHull(ball, Make(Plate(2))), qxSolidAdaptersException);
    } // the operands are gone, their shapes aren't
    EXPECT_EQ(sum->name, misc::qxstring("part + part"));
    // The flags of both operands are joined: 1 | 2 = 3.
    EXPECT_EQ(sum->flags, 3u);
    // The ball adds its radius of 1 on every side: the cone's top rises from 4 to 5 and its widest
    // radius grows from 2 to 3. The hull spans both balls, from 0 - 1 to 10 + 1.
    EXPECT_NEAR(sum->GetBoundingBox().max.z, 5, 1e-9);
    EXPECT_NEAR(sum->GetBoundingBox().max.x, 3, 1e-9);
    EXPECT_NEAR(hull->GetBoundingBox().min.x, -1, 1e-9);
    EXPECT_NEAR(hull->GetBoundingBox().max.x, 11, 1e-9);
}

TEST(SolidObject, RefusesWhatHasNoSolid) {
    solid::qxCollSolidObjectFactory factory;
    const auto codeOf = [](auto convert) {
        try {
            convert();
        } catch (const misc::qxException& e) {
            return int(e.GetErrorCode());
        }
        // Tells a conversion that went through from one that threw code 0, as the default arc does
        // below.
        return -1;
    };
    EXPECT_EQ(codeOf([&] { Make(qxTMesh<double>(1)); }), 10000);
    EXPECT_EQ(codeOf([&] { factory.CreateFrom2dGeometry(qx2dPolyLine<double>(), "a"); }), 10001);
    EXPECT_EQ(codeOf([&] { factory.CreateFrom3dGeometry(qx3dPolyLine<double>({{0, 0, 0}}), "a"); }), 10003);
    EXPECT_EQ(codeOf([&] { factory.CreateFrom2dGeometry(qx2dArc<double>(), "a"); }), 0);
    auto broken = Plate(2);
    // Eight triangles have at most 24 corners, so there can't be a point 99.
    broken.GetTriangles()[3].point[1] = 99;
    EXPECT_THROW(Make(broken), misc::qxIdxRangeException<std::uint64_t>);
    EXPECT_NEAR(Make(Plate(2))->GetBoundingBox().max.x, 2, 1e-9); // the failure left nothing behind
    // A single point is enough for a flat polyline, though not for the one in space above.
    EXPECT_TRUE(factory.CreateFrom2dGeometry(qx2dPolyLine<double>({{0, 0}}), "a"));
}

// An object joins and leaves checkers on one thread only; the tests run side by side.
TEST(SolidChecker, SharedObjectsServeManyThreads) {
    const ObjectPtr plate = Make(Plate(30));
    std::vector<ObjectPtr> balls;
    std::vector<std::unique_ptr<qxCollSolidChecker>> checkers;
    for (int t = 0; t < 4; ++t) {
        balls.push_back(Make(qxSphere<double>(At(0, 0, 0), 1)));
        // All four checkers share the plate, as first object in odd rounds and as second in even
        // ones, but each has a ball of its own.
        checkers.push_back(std::make_unique<qxCollSolidChecker>(
            t % 2 ? plate : balls[t], t % 2 ? balls[t] : plate, std::vector<double>{0.0}));
    }
    std::vector<std::thread> threads;
    // The number t is copied into the thread, because the loop changes it while the threads run.
    for (int t = 0; t < 4; ++t)
        threads.emplace_back([&, t] {
            for (int i = 0; i < 200; ++i) {
                const bool hits = i % 2;
                // The wave stays within 0.2 of z = 0. A ball of radius 1 at height 0.5 reaches
                // down to -0.5 and touches, at 1.5 it ends at 0.5 and misses.
                Place(balls[t], Matrix::CreateTranslation({5. + t, 5. + i * 0.1, hits ? 0.5 : 1.5}));
                EXPECT_EQ(checkers[t]->Check(), hits);
            }
        });
    for (auto& thread : threads) thread.join();
}

} // namespace
