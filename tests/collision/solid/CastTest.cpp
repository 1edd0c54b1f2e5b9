/*
 * Sends solids along a straight path and checks at which fractions of it they touch, then tests
 * sums and displacements of grouped leaves. The fixture's Make and Place build the objects, and a
 * scene or checker takes them together with a path. One Results object goes from cast to cast
 * within a test, so each cast has to replace what the last one left. Its boundaries are pairs of
 * start and end.
 */
#include "collision/solid/Factories.h"
#include "collision/solid/qxCollSolidScene.h"
#include "collision/solid/qxSolidAdaptersException.h"
#include "tests/collision/solid/SolidFixture.h"

namespace {

using Results = collision::qxCollCastResults;
using Boundaries = std::vector<double>;

// The order of adding matters where intervals only meet: 0.5 to 0.7 extends an earlier 0.2 to 0.5,
// but stays apart from an earlier 0.7 to 0.9.
TEST(SolidScene, UnitesContactIntervals) {
    const struct {
        Boundaries contacts, united;
    } cases[] = {
        {{0.2, 0.4, 0.6, 0.8, 0.3, 0.7}, {0.2, 0.8}}, {{0.2, 0.5, 0.5, 0.7}, {0.2, 0.7}},
        {{0.7, 0.9, 0.5, 0.7}, {0.5, 0.7, 0.7, 0.9}}, {{0.5, 0.5}, {0.5, 0.5}},
        {{0.2, 0.3, 0.6, 0.7, 0, 1}, {0, 1}},         {{0, 1, 0.4, 0.6}, {0, 1}},
        {{0.4, 0.6, 0.1, 0.5}, {0.1, 0.6}},           {{0.8, 0.9, 0.1, 0.2}, {0.1, 0.2, 0.8, 0.9}},
    };
    for (const auto& c : cases) {
        Boundaries united;
        for (std::size_t i = 0; i < c.contacts.size(); i += 2)
            solid::AddContactInterval(united, c.contacts[i], c.contacts[i + 1]);
        EXPECT_EQ(united, c.united);
    }
    Boundaries none;
    EXPECT_THROW(solid::AddContactInterval(none, 0.2, 0.1), misc::qxException);
}

// A wrong count leaves this helper before it can index past the end; the calling test goes on.
void ExpectBoundaries(const Results& results, const Boundaries& expected) {
    ASSERT_EQ(results.boundaries.size(), expected.size());
    for (std::size_t i = 0; i < expected.size(); ++i)
        EXPECT_NEAR(results.boundaries[i], expected[i], 1e-6) << i;
}

// Unit balls stand at x = 5 and x = 15; another one travels from x = 0 to x = 20.
TEST(SolidScene, TellsWhereAMovingObjectTouches) {
    const auto factory = solid::CreateCollObjectFactory();
    const qxSphere<double> unitBall(At(0, 0, 0), 1);
    // One ball is shifted by its placement, the other by its own centre. Balls touch while their
    // centres are within 2, so from x = 3 to 7 and from 13 to 17; divided by 20 that is 0.15 to
    // 0.35 and 0.65 to 0.85.
    const ObjectPtr near = Place(Make(unitBall), Matrix::CreateTranslation({5, 0, 0})),
                    far = Make(qxSphere<double>(At(15, 0, 0), 1)), ball = Make(unitBall);
    const ObjectPtr both = factory->CreateGroup({near, far}, "both");
    const auto scene = solid::CreateCollScene();
    Results results;
    EXPECT_EQ(scene->CastAgainstObjects(ball, both, {0, 0, 0}, {20, 0, 0}, results), 2u);
    ExpectBoundaries(results, {0.15, 0.35, 0.65, 0.85});
    scene->AddObject(near);
    scene->AddObject(far);
    EXPECT_EQ(scene->CastAgainstScene(ball, {0, 0, 0}, {20, 0, 0}, results), 2u);
    ExpectBoundaries(results, {0.15, 0.35, 0.65, 0.85});
    results.kind = Results::FirstContact;
    scene->CastAgainstObjects(ball, both, {0, 0, 0}, {20, 0, 0}, results);
    ExpectBoundaries(results, {0.15, 0.35});
    // At y = 3 the centres stay more than 2 apart, and the boundaries of the cast before must be
    // gone.
    EXPECT_EQ(scene->CastAgainstScene(ball, {0, 3, 0}, {20, 3, 0}, results), 0u);
    EXPECT_TRUE(results.boundaries.empty());
    results.kind = 2;
    EXPECT_THROW(scene->CastAgainstScene(ball, {}, {1, 0, 0}, results), misc::qxException);
}

TEST(SolidScene, CastsAgainstMeshes) {
    // The plate is flat, so the cylinder's bottom at z = 3 arrives after 3 / 10 and its top at z =
    // 5 leaves after 5 / 10. The point has no height, hence an interval of no length.
    const ObjectPtr plate = Make(Plate(10, 0)), mesh = Make(Plate(2)),
                    cylinder = Make(qxCylinder<double>(At(4.5, 4.5, 3), At(4.5, 4.5, 5), 7, 0.5)),
                    point = Make(qx3dPoint<double>(3.3, 6.2, 4));
    const auto scene = solid::CreateCollScene();
    Results results;
    EXPECT_GT(scene->CastAgainstObjects(cylinder, plate, {0, 0, 0}, {0, 0, -10}, results), 1u);
    ExpectBoundaries(results, {0.3, 0.5});
    EXPECT_EQ(scene->CastAgainstObjects(point, plate, {0, 0, 0}, {0, 0, -10}, results), 1u);
    ExpectBoundaries(results, {0.4, 0.4});
    try {
        scene->CastAgainstObjects(mesh, plate, {0, 0, 0}, {0, 0, -10}, results);
        FAIL() << "a mesh was moved";
    } catch (const qxSolidAdaptersException& e) {
        EXPECT_EQ(e.GetErrorCode(), 6301u);
    }
}

TEST(SolidScene, ForgetsAnObjectThatWasAddedTwice) {
    const ObjectPtr ball = Make(qxSphere<double>(At(0, 0, 0), 1));
    const auto scene = solid::CreateCollScene();
    Results results;
    {
        // The moving ball would pass through this one, so the last cast finds nothing only if one
        // removal undoes both additions.
        const ObjectPtr other = Make(qxSphere<double>(At(5, 0, 0), 1));
        scene->AddObject(other);
        scene->AddObject(other);
        scene->RemoveObject(other);
        EXPECT_THROW(scene->RemoveObject(other), misc::qxException);
    }
    EXPECT_EQ(scene->CastAgainstScene(ball, {0, 0, 0}, {10, 0, 0}, results), 0u);
    EXPECT_THROW(scene->AddObject(nullptr), misc::qxException);
}

TEST(ComplexChecker, TestsSumsOfLeaves) {
    const auto factory = solid::CreateCollObjectFactory();
    const auto ballAt = [](double x, double radius) { return Make(qxSphere<double>(At(x, 0, 0), radius)); };
    // The sums lie at x = 0, 3, 20, 23, 40 and 43. A probe of radius 0.1 touches within 2.1 of
    // them: 2.05 hits, 2.15 doesn't.
    const ObjectPtr first = factory->CreateGroup({ballAt(0, 1), ballAt(3, 1)}, "a"),
                    second = factory->CreateGroup({ballAt(0, 1), ballAt(20, 1), ballAt(40, 1)}, "b");
    const auto checker = solid::CreateCollComplexChecker();
    // The sums are balls of radius 2 at the sums of the centres.
    EXPECT_TRUE(checker->CheckSums(first, second, ballAt(43, 0.1)));
    EXPECT_TRUE(checker->CheckSums(first, second, ballAt(20 - 2.05, 0.1)));
    EXPECT_FALSE(checker->CheckSums(first, second, ballAt(20 - 2.15, 0.1)));
}

TEST(ComplexChecker, GrowsMovingLeavesByTheirDisplacement) {
    // Stands at (7, 0, 0) with its length along the world's x axis, from 5 to 9.
    const ObjectPtr bar =
        Place(Make(qxBox<double>(At(0, 2, 0), 1, 4, 1, At(0, 0, 1), 0)),
              Matrix::CreateTranslation({9, 0, 0}) * Matrix::CreateRotationDeg({0, 0, 1}, 90));
    const auto checker = solid::CreateCollComplexChecker();
    const auto hits = [&](const Point& p, const ObjectPtr& moving) {
        return checker->CheckTranslation({0, 0, 0}, {10, 0, 3}, moving, Make(qx3dPoint<double>(p)));
    };
    // The whole box is stretched to x 5 to 19 and z -0.5 to 3.5. So (12, 0, 3.4) hits, although
    // the bar itself gets no higher than z = 2.6 while it passes x = 12.
    const struct {
        Point probe;
        bool hit;
    } cases[] = {{{5.1, 0, 0}, true},   {{4.9, 0, 0}, false},     {{18.9, 0.4, 3.4}, true},
                 {{19.1, 0, 0}, false}, {{12, 0.6, 0}, false},    {{12, 0, 3.6}, false},
                 {{12, 0, 3.4}, true},  {{12, -0.4, -0.4}, true}, {{12, 0, -0.6}, false}};
    for (const auto& c : cases) EXPECT_EQ(hits(c.probe, bar), c.hit) << c.probe.x << ' ' << c.probe.z;
    // Place turns bar itself, so this has to follow the loop.
    EXPECT_FALSE(hits({12, 0, 0}, Place(bar, bar->placement * Matrix::CreateRotationDeg({0, 0, 1}, 10))));
}

} // namespace
