/*
 * Checks the distance, deviation and collision calculators made by the solid factories against
 * values worked out by hand or by a plain search over the mesh. Most tests take plates from the
 * fixture, shift them with Moved, hand them to a calculator and compare the answer within a
 * tolerance, because the kernel's results are approximate. One calculator is also asked hundreds
 * of times in a row, so that anything it keeps from earlier queries would show up as a wrong
 * answer. The last tests move objects by matrices and let a scene end before the object it holds.
 */
#include "collision/distance/DistCalc.h"
#include "collision/distance/qxSolidDistCalc.h"
#include "collision/distance/qxSolidScene.h"
#include "collision/solid/Factories.h"
#include "tests/collision/solid/SolidFixture.h"

#include <random>

namespace {

// Scales about the origin first and shifts afterwards, so the translation itself isn't scaled.
// Plate(20, wave) with scale 10 and {-100, -100, 0} thus reaches from -100 to 100 in x and y.
qxTMesh<double> Moved(const qxTMesh<double>& mesh, const Point& translation, double scale = 1) {
    qxTMesh<double> copy(mesh.GetPoints(), mesh.GetTriangles(), 1);
    for (Point& p : copy.GetPoints()) p = p * scale + translation;
    return copy;
}

TEST(DistCalc, MeasuresMeshes) {
    // The plate spans 0 to 10 in x and y. The one above overlaps it there, so only the height of
    // 2.5 counts; the one beside leaves gaps of 3 and 4, which make 5.
    const auto plate = Plate(10, 0), above = Moved(plate, {3, 4, 2.5}), beside = Moved(plate, {13, 14, 0}),
               slanted = Plate(10, 0.2);
    const auto distance = [](const qxTMesh<double>& a, const qxTMesh<double>& b) {
        return solid::CreateDistCalcMeshMesh(a, b)->GetDistance();
    };
    EXPECT_NEAR(distance(plate, above), 2.5, 1e-5);
    EXPECT_NEAR(distance(plate, beside), 5, 1e-5);
    EXPECT_NEAR(distance(plate, slanted), 0, 1e-9);

    Point point(3.3, 4.1, 7);
    const auto fromPoint = solid::CreateDistCalcMeshPoint(plate, point);
    EXPECT_NEAR(fromPoint->GetSquaredDistance(), 49, 1e-3);
    EXPECT_EQ(&fromPoint->GetSecondObject(), &fromPoint->GetSecondObject());
    EXPECT_EQ(&fromPoint->GetPoint(), &point);

    // The plate ends at x = 10, so the start of the line is 2 beside and 1 above it, which gives
    // the root of 5. The line leads away from there, so its start must be the nearest point.
    const qx3dLine<double> line({12, 5, 1}, {20, 5, 9});
    const auto fromLine = solid::CreateDistCalcMeshLineSegment(plate, line);
    Point onLine;
    EXPECT_NEAR(fromLine->GetDistanceWithLinePoint(onLine), std::sqrt(5), 1e-5);
    EXPECT_NEAR((onLine - Point(12, 5, 1)).Length(), 0, 1e-9);
    EXPECT_EQ(fromLine->GetDistance(), fromLine->GetDistanceWithLinePoint(onLine));
}

TEST(DistCalc, LooksNoFartherThanItsBound) {
    const auto plate = Plate(2, 0);
    solid::qxSolidDistCalcMeshPoint calculator(plate, Point(1, 1, 50));
    // The setter returns the bound that it replaces: 1e6 at first, then the 10 that was set here.
    EXPECT_EQ(calculator.SetMaxDistance(10), 1e6);
    // The point is 50 away, beyond the bound of 10. That is answered with a huge number, not with
    // an exception.
    EXPECT_GT(calculator.GetDistance(), 1e100);
    EXPECT_EQ(calculator.SetMaxDistance(60), 10);
    EXPECT_NEAR(calculator.GetDistance(), 50, 1e-4);
}

// Some of the points are so far away that the kernel's error exceeds the margin of the bound.
TEST(DistCalcMesh, EarlierQueriesDontChangeTheAnswer) {
    std::mt19937 random(1);
    std::uniform_real_distribution<double> unit(-1, 1);
    const struct { double wave, spread, height; } cases[] = {{0.2, 120, 100}, {0.2, 120, 1e4}, {0, 10, 1e4}};
    for (const auto& [wave, spread, height] : cases) {
        const auto plate = Moved(Plate(20, wave), {-100, -100, 0}, 10);
        const auto calculator = solid::CreateDistCalcMesh(plate);
        for (int i = 0; i < 400; ++i) {
            // With no wave the height isn't random, so all the points are 1e4 above a flat plate
            // and their distances are equal but for the kernel's error.
            const Point p(spread * unit(random), spread * unit(random), height * (wave ? unit(random) : 1));
            Point onMesh;
            const double distance = calculator->GetDistanceWithClosestPoint(p, onMesh),
                         expected = DistanceToMesh(p, plate);
            // The margin grows with the distance, about 0.02 at 1e4; the fixed 1e-9 serves points
            // that nearly touch the mesh.
            ASSERT_NEAR(distance, expected, 2e-6 * expected + 1e-9) << i;
            // The returned distance must belong to the returned point, and this is held far more
            // tightly than the distance itself.
            ASSERT_NEAR((onMesh - p).Length(), distance, 1e-9 * distance + 1e-9) << i;
            ASSERT_NEAR(DistanceToMesh(onMesh, plate), 0, 1e-9) << i;
        }
    }
}

TEST(DistCalcMesh, SurvivesAQueryOutOfReach) {
    const auto mesh = Moved(Plate(2, 0), {1000, 0, 0});
    const auto calculator = solid::CreateDistCalcMesh(mesh);
    Point onMesh(7, 7, 7);
    // At 2e6 the query is beyond the initial bound of 1e6. The output point must keep its old
    // value, and the queries after it must work as usual.
    EXPECT_GT(calculator->GetDistanceWithClosestPoint({2e6, 0, 0}, onMesh), 1e100);
    EXPECT_EQ(onMesh, Point(7, 7, 7));
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(calculator->GetDistance({10, 0, 0}), 990, 1e-3);
    EXPECT_NEAR(calculator->GetSquaredDistance({1001, 1, 3}), 9, 1e-4);
    EXPECT_THROW(calculator->GetClosestTriangle({}), misc::qxException);
}

TEST(MaxDeviation, TakesTheLargerSide) {
    const auto plate = Plate(10, 0), above = Moved(plate, {0, 0, 2.5}), larger = Plate(13, 0);
    const auto deviation = [](const qxTMesh<double>& a, const qxTMesh<double>& b) {
        return solid::CreateMaxDevCalcMeshMesh(a, b)->GetDistance();
    };
    EXPECT_NEAR(deviation(plate, plate), 0, 1e-9);
    EXPECT_NEAR(deviation(plate, above), 2.5, 1e-5);
    // The corner (13, 13) is 3 away from (10, 10) in both x and y. Measured from the smaller plate
    // the deviation is 0, so the order of the arguments mustn't matter.
    EXPECT_NEAR(deviation(plate, larger), 3 * std::sqrt(2), 1e-5);
    EXPECT_NEAR(deviation(larger, plate), 3 * std::sqrt(2), 1e-5);
    EXPECT_EQ(deviation(qxTMesh<double>(1), qxTMesh<double>(1)), 0);
}

TEST(CollisionDeterminator, TestsPlacedObjects) {
    const qxBox<double> box(At(5, 0, 0), 1, 1, 1, At(0, 0, 1), 0);
    const auto boxes = solid::CreateCollisionDeterminator(box, box);
    EXPECT_TRUE(boxes->IsColliding());
    boxes->SetFirstMatrix(Matrix::CreateTranslation({2, 0, 0}));
    EXPECT_FALSE(boxes->IsColliding());
    boxes->SetSecondMatrix(Matrix::CreateTranslation({2.5, 0, 0})); // replaces the place at x = 5
    EXPECT_TRUE(boxes->IsColliding());
    // The centres are 1.1 apart. Two upright boxes of side 1 reach 0.5 + 0.5 = 1, but the turned
    // one reaches 0.707 towards the other, and 1.207 is enough.
    boxes->SetSecondMatrix(Matrix::CreateTranslation({3.1, 0, 0}) * Matrix::CreateRotationDeg({0, 0, 1}, 45));
    EXPECT_TRUE(boxes->IsColliding()); // only because it is turned

    const auto plate = Plate(10, 0);
    // The ball's lowest point is 0.1 above the plate, so lifting the plate by 0.2 makes them meet.
    const qxSphere<double> ball(At(5, 5, 2), 1.9);
    const auto mixed = solid::CreateCollisionDeterminator(plate, ball);
    EXPECT_FALSE(mixed->IsColliding());
    mixed->SetFirstMatrix(Matrix::CreateTranslation({0, 0, 0.2}));
    EXPECT_TRUE(mixed->IsColliding());
    EXPECT_THROW(solid::CreateCollisionDeterminator(ball, qx3dLine<double>()), misc::qxException);
}

TEST(SolidScene, DetachesItsObjects) {
    const qxSphere<double> ball(At(0, 0, 0), 1);
    const auto solid = solid::CreateSolidObject(ball);
    {
        solid::qxSolidScene scene;
        scene.AddObject(solid);
        scene.CreateScene();
        // Added both before and after CreateScene, as the scene must let go of the object in
        // either case when it ends.
        scene.AddObject(solid);
    }
    DT_SetPosition(solid->GetObjectHandle(), Point(1, 2, 3).Data()); // tells the scenes that it is in
    // Only the test's own pointer may be left; a higher count would mean that the scene had kept a
    // reference.
    EXPECT_EQ(solid.UseCount(), 1u);
}

} // namespace
