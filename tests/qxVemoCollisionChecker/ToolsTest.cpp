/*
 * Puts tools beside or through balls, plates, boxes and meshes and compares the checker's events
 * with answers worked out from the tools' drawings, from samples of the move, or from a second
 * order of calls. A test fills a Session with objects, then pairs, then placements, and reads its
 * Check as strings such as "mill/ball collides 2". That last number is 0 when the session has no
 * depths, otherwise 1 plus the number of depths that were exceeded. MakeEndMill and Pieces
 * describe the same mill and must change together, since GetDistances and many numbers in the
 * tests rest on them. Random places come from fixed seeds, so a failure can be repeated.
 */
#include "geometry/core/qxPlacementInterpolation.h"
#include "tests/Thrown.h"
#include "tests/qxVemoCollisionChecker/CheckerFixture.h"
#include "tools/qxDrills.h"
#include "tools/qxExtrudedTools.h"
#include "tools/qxGenericTool.h"
#include "tools/qxMills.h"
#include "tools/qxOutlinePath.h"
#include "tools/qxRevolvedSolidDefinition.h"
#include "tools/qxSawingTools.h"
#include "tools/qxSolidDefinitionVisitors.h"
#include "tools/qxSpecialTools.h"

#include <algorithm>
#include <random>

using namespace checkertest;

namespace {

using Tool = qxAutoPointer<const qxTool>;
using Point = qxTPoint3d<double>;
constexpr auto Metric = measures::qxMetric;

// A cylinder around the tool's z axis, with the tip of the tool at height 0.
struct Piece {
    const char* name;
    double radius, bottom, top;
};
// Follows the arguments in MakeEndMill: a diameter of 10 gives the radius 5, the flutes end at 20,
// the shaft at 60, and a holder of 50 by 30 sits on top. Its arbor is empty and has no entry.
constexpr Piece Pieces[] = {{"Flute Part", 5, 0, 20}, {"Shaft Part", 5, 20, 60}, {"Holder Part", 25, 60, 90}};

Tool MakeEndMill() {
    return Tool(new cadcam::qxEndMill(10, cadcam::CreateHolderDefinition(50, 30, Metric), 60, 20,
                                      cadcam::qxArbor(Metric), Metric));
}

constexpr double Height = 90;

// From the point to a piece that is smaller by the depth. What becomes of an end that meets another piece is
// left open: it is longer or shorter by the depth.
std::pair<double, double> GetDistances(const Piece& piece, const Point& point, double depth) {
    // A piece that is thinner than the depth has nothing left there, so it counts as far away. At
    // depth 6 this holds for flutes and shaft, whose radius is 5, but not for the holder.
    if (piece.radius < depth) return {1e9, 1e9};
    // The outer ends at 0 and 90 always move in by the depth. The joints at 20 and 60 move by
    // jointShift, which may be negative.
    const auto measure = [&](double jointShift) {
        const double bottom = piece.bottom + (piece.bottom == 0 ? depth : jointShift),
                     top = piece.top - (piece.top == Height ? depth : jointShift);
        // The way to the side and the way to the nearer end are each zero inside the piece. For
        // the flutes at depth 0, the point (8, 0, -4) is 3 outside and 4 below, so 5 away.
        return std::hypot(std::max(std::hypot(point.x, point.y) - (piece.radius - depth), 0.0),
                          std::max({bottom - point.z, point.z - top, 0.0}));
    };
    // The shorter distance comes first, as it belongs to the longer piece. At depth 2 the flutes
    // reach up to 22 for the first value and to 18 for the second.
    return {measure(-depth), measure(depth)};
}

Matrix MakePlacement(std::mt19937& random, double size) {
    std::uniform_real_distribution<float> unit(-1, 1);
    const qxTPoint3d<float> axis(unit(random), unit(random), unit(random));
    // The turn goes up to 180 degrees either way around a random axis, and the translation up to
    // size either way along x, y and z.
    Matrix placement = Matrix::CreateRotationDeg(axis.GetNormalized(), 180 * unit(random));
    placement.SetTranslation(
        {float(size) * unit(random), float(size) * unit(random), float(size) * unit(random)});
    return placement;
}

// A wavy sheet of small triangles around the origin, which hardly any place along a move meets.
qxAutoPointer<qxTMesh<float>> MakeSheet(int size, float wave) {
    qxTMesh<float>::Points points;
    qxTMesh<float>::Triangles triangles;
    // Points are stored in rows of size + 1: with size 20, the point (1, 0) has number 21.
    const auto number = [size](int i, int j) { return std::uint32_t(i * (size + 1) + j); };
    for (int i = 0; i <= size; ++i)
        for (int j = 0; j <= size; ++j) {
            // The points lie 1 apart, and an even size puts the middle one at the origin: 20
            // reaches from -10 to 10. With a wave of 0 the sheet is flat at height 0.
            const float x = float(i - size / 2), y = float(j - size / 2);
            points.push_back({x, y, wave * std::sin(0.3f * x) * std::cos(0.2f * y)});
            // The last row and column only close the cells before them and start none. Size 20
            // gives 441 points and 800 triangles.
            if (i == size || j == size) continue;
            triangles.push_back({{number(i, j), number(i + 1, j), number(i + 1, j + 1)}, {-1, -1, -1}, {}});
            triangles.push_back({{number(i, j), number(i + 1, j + 1), number(i, j + 1)}, {-1, -1, -1}, {}});
        }
    return qxAutoPointer<qxTMesh<float>>(new qxTMesh<float>(points, triangles, Metric));
}

} // namespace

// A ball at random places beside the tool. What each part does is known from its drawing.
TEST(Tools, CollideByTheirPartsAsDeepAsTheyAre) {
    // Centres within Unsure of a limit are left out, because there the tolerance of 0.01 could
    // decide the answer instead of the drawing.
    constexpr double BallRadius = 3, Unsure = 0.03;
    const std::set<double> depths{0.5, 2, 6};
    std::mt19937 random(1);
    std::uniform_real_distribution<double> unit(0, 1);
    for (const bool toolFirst : {true, false}) {
        Session session(0.01, depths, 0.0, true, "");
        qxVemoCollisionChecker& checker = session.checker;
        checker.AddObject("mill", MakeEndMill(), 0.01);
        // The empty arbor is told when the mill is added, before any pair or check.
        EXPECT_EQ(session.log, Strings{"mill lacks mill (Arbor Part)"});
        checker.AddObject("ball", MakeBall(BallRadius));
        if (toolFirst)
            checker.AddCollisionPair("mill", "ball", {8.0, 4.0});
        else
            checker.AddCollisionPair("ball", "mill", {8.0, 4.0});
        int collisions = 0;
        for (int i = 0; i < 3000; ++i) {
            // The centre lies up to 35 from the axis, and between 10 below the tip and 10 above
            // the top of the holder.
            const double angle = 6.3 * unit(random), radius = 35 * unit(random);
            const Point center(radius * std::cos(angle), radius * std::sin(angle), 110 * unit(random) - 10);
            Strings expected;
            bool isSure = true;
            for (const Piece& piece : Pieces) {
                const auto isNear = [&](double depth, double distance) {
                    const auto [shortest, longest] = GetDistances(piece, center, depth);
                    const double reach = BallRadius + distance;
                    // A place is sure when the limit doesn't lie between the two distances or
                    // close to them. Both then give the same answer, so it doesn't matter that the
                    // longer one is returned. One unsure comparison is enough to drop the place.
                    isSure = isSure && (shortest > reach + Unsure || longest < reach - Unsure);
                    return longest < reach;
                };
                const std::string part = "mill (" + std::string(piece.name) + ")",
                                  names = toolFirst ? part + "/ball" : "ball/" + part;
                // A ball within 4 is also within 8, so the nearest case has to be asked first. The
                // zone is the place in the list {8, 4}: 4 is zone 1 and 8 is zone 0.
                if (isNear(0, 0)) {
                    int index = 1;
                    // A ball that is 3 deep in the side of the holder exceeds 0.5 and 2 but not 6,
                    // which gives 1 + 2 = 3.
                    for (double depth : depths) index += isNear(depth, 0);
                    expected.push_back(names + " collides " + std::to_string(index));
                    ++collisions;
                } else if (isNear(0, 4)) {
                    expected.push_back(names + " nears 4 zone 1");
                } else if (isNear(0, 8)) {
                    expected.push_back(names + " nears 8 zone 0");
                }
            }
            if (!isSure) continue;
            // Both objects move by the same placement, so they stand to each other as in the
            // drawing while the world's axes differ. The ball is round and needs just its centre
            // moved.
            const Matrix placement = MakePlacement(random, 300);
            Point place = center;
            place.Transform(qxMatrix<double, 4, 4>(placement), false);
            checker.ObjectChanged("mill", placement);
            checker.ObjectChanged("ball", At(place.x, place.y, place.z));
            ASSERT_EQ(session.Check(), expected) << center.x << ' ' << center.y << ' ' << center.z;
        }
        EXPECT_GT(collisions, 300);
    }
}

// Also between the start and the end, and by the deepest place of the way.
TEST(Tools, AreFollowedAlongTheirMove) {
    // The band is wider than in the test above, since the expected gap comes from single places
    // along the way and from the shorter of two distances.
    constexpr double BallRadius = 6, Unsure = 0.5;
    Session session(0.01, std::set<double>{1}, true, false, 0.0, false, "");
    qxVemoCollisionChecker& checker = session.checker;
    checker.AddObject("mill", MakeEndMill(), 0.01);
    checker.AddObject("ball", MakeBall(BallRadius));
    checker.AddCollisionPair("mill", "ball", {8.0, 4.0});
    std::mt19937 random(2);
    std::map<std::string, int> counts;
    for (int i = 0; i < 300; ++i) {
        const Matrix start = MakePlacement(random, 60);
        // The turn grows in steps of 3 from 0 to 87 degrees, so some moves are straight. The shift
        // is up to 6 along x and 39 along z.
        Matrix end = start * Matrix::CreateRotationDeg({1, 0, 0}, 3 * float(i % 30));
        end.SetTranslation(start.GetTranslation() + qxTPoint3d<float>(float(i % 7), 0, float(i % 40)));
        // The ball stays at the world's origin. For every place on the way it is brought into the
        // tool's coordinates by the inverse placement, and the smallest gap to any piece is kept.
        const auto getGap = [&](double depth) {
            double least = 1e9;
            for (const Matrix& placement : cadcam::InterpolateMatrices(start, end, 2000)) {
                Point center;
                center.Transform(qxMatrix<double, 4, 4>(placement.GetInverse()), false);
                for (const Piece& piece : Pieces)
                    least = std::min(least, GetDistances(piece, center, depth).first - BallRadius);
            }
            return least;
        };
        const double gap = getGap(0), deepGap = getGap(1);
        const auto isUnsure = [](double difference) { return std::abs(difference) < Unsure; };
        if (isUnsure(gap) || isUnsure(gap - 4) || isUnsure(gap - 8) || isUnsure(deepGap)) continue;
        // The first case that fits decides. deepGap measures to pieces that are smaller by 1, the
        // session's depth, so a value below zero means that the ball is deeper than that.
        const std::string expected = gap > 8       ? ""
                                     : gap > 4     ? "mill/ball nears 8 zone 0"
                                     : gap > 0     ? "mill/ball nears 4 zone 1"
                                     : deepGap > 0 ? "mill/ball collides 1"
                                                   : "mill/ball collides 2";
        checker.ObjectChanged("mill", start, end);
        const Strings events = session.Check();
        ASSERT_EQ(events.empty() ? "" : events[0], expected) << i << ' ' << gap << ' ' << deepGap;
        ++counts[expected];
    }
    // The chain has five answers and four are expected to occur. "collides 1" has hardly any room:
    // it needs a gap of -0.5 or less with a deepGap of 0.5 or more, and at a flat side the two
    // differ by just 1.
    EXPECT_EQ(counts.size(), 4u);
}

// Also while they turn about several axes at once, and fast. Balls touch the holder all around.
TEST(Tools, StayRoundAlongTheirMove) {
    constexpr double BallRadius = 3, Depth = 1.5;
    Session session(0.01, std::set<double>(), true, true, 0.0, false, "");
    qxVemoCollisionChecker& checker = session.checker;
    checker.AddObject("mill", MakeEndMill(), 0.01);
    checker.AddObject("ball", MakeBall(BallRadius));
    checker.AddCollisionPair("mill", "ball");
    const struct {
        qxTPoint3d<float> about;
        float degrees;
    } turns[] = {{{0.48f, 0.6f, 0.64f}, 60}, {{0.48f, 0.6f, 0.64f}, 120}, {{0.6f, 0.8f, 0}, 178}};
    for (const auto& [about, degrees] : turns) {
        const Matrix end = Matrix::CreateRotationDeg(about, degrees);
        // The third column of the turn is where the mill's z axis points at the end.
        const Point lastAxis(end(0, 2), end(1, 2), end(2, 2));
        for (const double t : {0.45, 0.495, 0.503})
            for (double around = 0; around < 6.2; around += 0.2) {
                // The mill is round, so the direction of its axis is all that counts; it is
                // blended from the first and the last one. The ball sits at 75, halfway up the
                // holder, and 25 + 3 - 1.5 = 26.5 from the axis, so 1.5 deep.
                const Point axis = (Point(0, 0, 1 - t) + lastAxis * t).GetNormalized(),
                            side = Cross(axis, {1, 0, 0}).GetNormalized(),
                            across = side * std::cos(around) + Cross(axis, side) * std::sin(around),
                            ball = axis * 75 + across * (25 + BallRadius - Depth);
                const Matrix place = At(ball.x, ball.y, ball.z);
                // The same place as start and end makes the ball stand still. With one placement
                // it would be swept from where the last ball was.
                checker.ObjectChanged("ball", place, place);
                checker.ObjectChanged("mill", At(0), end);
                EXPECT_EQ(session.Check().size(), 1u) << degrees << ' ' << t << ' ' << around;
            }
    }
}

TEST(Tools, KeepTheirMarksAndDistancesWhenTheWorkpieceComesLate) {
    Session session(0.01, std::set<double>{0.5}, 0.0, true, "");
    qxVemoCollisionChecker& checker = session.checker;
    checker.AddObject("mill", MakeEndMill(), 0.01);
    checker.AddObject("plate", qxAutoPointer<qx3dShape<double>>());
    // A pair may name a single part of a tool, and it may be made while the plate has no shape
    // yet.
    checker.AddCollisionPair("mill (Holder Part)", "plate", 5.0);
    checker.AddCollisionPair("mill (Shaft Part)", "plate");
    // The holder's lower end is now at 60 - 58 = 2 and the shaft reaches from -38 to 2. The plate
    // lies between -2 and 0, so it is 2 from the holder and the shaft passes through it.
    checker.ObjectChanged("mill", At(0, 0, -58));
    checker.ObjectChanged("plate", At(0, 0, -1));
    checker.AddObject("plate", MakeBox(200, 200, 2)); // its top is 2 below the holder
    const Strings partsAlone{"mill (Holder Part)/plate nears 5 zone 0", "mill (Shaft Part)/plate collides 2"};
    EXPECT_EQ(session.Check(), partsAlone);

    // The tool's own pair takes them in.
    checker.AddCollisionPair("mill", "plate");
    // The distance of 5 belonged to the holder's own pair. The tool's pair has none, so the holder
    // is no longer told.
    EXPECT_EQ(session.Check(), Strings{"mill (Shaft Part)/plate collides 2"});
    checker.SetSafetyDistances("mill", "plate", {3.0});
    EXPECT_EQ(session.Check().size(), 2u);
    checker.SetIgnoreObjectParts("mill", "plate", cadcam::qxNonCuttingPartFlag, 0);
    // The flag takes out the shaft but leaves the holder.
    EXPECT_EQ(session.Check(), Strings{"mill (Holder Part)/plate nears 3 zone 0"});
    checker.AddObject("mill", MakeEndMill(), 0.01); // makes its pairs anew
    EXPECT_EQ(session.Check(), Strings{"mill (Holder Part)/plate nears 3 zone 0"});
    checker.EnableCollisionPair("mill", "plate", false);
    EXPECT_EQ(session.Check(), Strings());
    checker.RemoveCollisionPair("mill", "plate");
    // The pairs of single parts that were made first must not come back once the tool's pair is
    // gone.
    EXPECT_TRUE(session.Impl().pairs.empty());
}

// Turning tools have no shaft, and this mill has one. Nothing would be left of it at the second tolerance.
TEST(Tools, KeepTheirPartsWhenOthersAreAddedInTheirPlace) {
    const Tool mill = MakeEndMill(),
               lathe(new cadcam::qxRoundTurningTool(cadcam::CreateDefaultTurningHolder(6, Metric), 3, 10));
    // The parts are expected to stay those of the first tool, whether the second has fewer, more
    // or the same ones.
    for (const auto& [first, second] : {std::pair(mill, lathe), {lathe, mill}, {mill, mill}}) {
        Session session(0.01, 0.0, true, "");
        qxVemoCollisionChecker& checker = session.checker;
        checker.AddObject("tool", first, 0.01);
        checker.AddObject("ball", MakeBall(1));
        checker.AddCollisionPair("tool", "ball");
        const auto getParts = [&checker] {
            std::set<std::string> parts;
            for (const auto& pair : checker.GetCollisionPairs("ball", true))
                parts.insert(ToAnsi(pair.firstObjectId));
            return parts;
        };
        const auto parts = getParts();
        // The mill has flutes, shaft and holder, the turning tool all but the shaft.
        EXPECT_EQ(parts.size(), first == mill ? 3u : 2u);
        // 6 is more than the mill's radius of 5 at flutes and shaft.
        checker.SetCollisionDetectionTolerance(6, {});
        checker.AddObject("tool", second, 0.01);
        EXPECT_EQ(getParts(), parts);
    }
}

// Ignored parts don't count as deep either, and a part isn't deeper in something than it is thick.
TEST(Tools, MeasureDepthsByWhatIsThere) {
    Session session(0.01, std::set<double>{0.5, 3, 6}, 0.0, false, "");
    qxVemoCollisionChecker& checker = session.checker;
    checker.AddObject("mill", MakeEndMill(), 0.01);
    checker.AddObject("plate", MakeBox(200, 200, 10));
    checker.AddCollisionPair("mill", "plate");
    checker.ObjectChanged("mill", At(0, 0, -62)); // the holder is 2 below the plate's top, at 5
    // This puts the plate between -10 and 0 and the holder's lower end at -2, so the holder is 2
    // deep. The shaft goes right through and counts with its radius of 5: more than 0.5 and 3,
    // less than 6, hence 3. Without the shaft the holder's 2 exceeds 0.5 alone, hence 2.
    checker.ObjectChanged("plate", At(0, 0, -5));
    EXPECT_EQ(session.Check(), Strings{"mill/plate collides 3"}); // the shaft goes through
    checker.SetIgnoreObjectParts("mill", "plate", cadcam::qxNonCuttingPartFlag, 0);
    EXPECT_EQ(session.Check(), Strings{"mill/plate collides 2"});
    EXPECT_EQ(checker.CheckCollisionForObject("mill", false).size(), 1u);

    Session thin(0.01, std::set<double>{0.5, 3, 6}, 0.0, true, "");
    thin.checker.AddObject("mill", MakeEndMill(), 0.01);
    thin.checker.AddObject("plate", MakeBox(200, 200, 10));
    thin.checker.AddCollisionPair("mill", "plate");
    // The flutes now reach from -10 to 10 through a plate between -5 and 5, and the shaft begins
    // above it.
    thin.checker.ObjectChanged("mill", At(0, 0, -10));
    EXPECT_EQ(thin.Check(), Strings{"mill (Flute Part)/plate collides 3"});
    const auto events = thin.checker.CheckCollisionForObject("mill", false);
    ASSERT_EQ(events.size(), 1u);
    // The flutes can't be deeper than their radius of 5, so the margin is 6, the first depth that
    // isn't reached.
    EXPECT_EQ(dynamic_cast<const qxVemoCollisionEvent&>(*events[0]).GetRightMargin(), 6);
}

TEST(Tools, TellHowFarTheyAreApart) {
    Session session(0.5, std::set<double>(), 0.0, false, "");
    qxVemoCollisionChecker& checker = session.checker;
    checker.AddObject("mill", MakeEndMill(), 0.01);
    checker.AddObject("ball", MakeBall(3));
    checker.AddCollisionPair("ball", "mill", 7.7);
    // The ball's near side is at 15.4 - 3 = 12.4 and the mill's side at 5. The gap of 7.4 is
    // within the 7.7 of the pair, which the log shows as a whole number.
    checker.ObjectChanged("ball", At(15.4, 0, 10));
    EXPECT_EQ(session.Check(), Strings{"ball/mill nears 7 zone 0"});
    const auto found = checker.GetSpatialInformation("ball", "mill");
    // The session's coarse tolerance of 0.5 must not show in the distance or in the points.
    EXPECT_NEAR(found.distance, 7.4, 1e-5);
    EXPECT_NEAR(found.firstPoint.x, 12.4, 1e-5);
    EXPECT_NEAR(found.secondPoint.x, 5, 1e-5);
}

TEST(Tools, GiveTheSameAnswersOnAnyNumberOfThreads) {
    const auto sheet = MakeSheet(20, 2);
    const auto run = [&](int threads) {
        Session session(0.01, std::set<double>{0.5, 2}, true, true, 0.0, true, "");
        qxVemoCollisionChecker& checker = session.checker;
        checker.SetMaxNumberOfParallelChecks(threads);
        // Every run starts its own engine with the same seed, so both see the same places.
        std::mt19937 random(6);
        const std::vector<std::string> mills{"mill 1", "mill 2", "mill 3"};
        for (const std::string& mill : mills) checker.AddObject(mill, MakeEndMill(), 0.01);
        for (int i = 0; i < 20; ++i) {
            const std::string id = "part " + std::to_string(i);
            // One part in four is a ball, the other fifteen share one sheet.
            if (i % 4)
                checker.AddObject(id, sheet);
            else
                checker.AddObject(id, MakeBall(5));
            checker.ObjectChanged(id, MakePlacement(random, 80));
            for (const std::string& mill : mills) checker.AddCollisionPair(mill, id, 3.0);
        }
        Strings all;
        for (int step = 0; step < 5; ++step) {
            for (const std::string& mill : mills) checker.ObjectChanged(mill, MakePlacement(random, 80));
            // The order of events within a step may depend on the threads, so they are sorted
            // before they are compared.
            Strings events = session.Check();
            std::sort(events.begin(), events.end());
            all.insert(all.end(), events.begin(), events.end());
        }
        // Makes sure that the second run really has a team of threads; otherwise two single runs
        // would be compared.
        EXPECT_GT(session.Impl().teamSize, threads > 1 ? 1 : 0);
        return all;
    };
    const Strings expected = run(1);
    EXPECT_GT(expected.size(), 50u);
    EXPECT_EQ(run(8), expected);
}

TEST(Tools, AreCopiedWhenTheirProfilesAreOptimised) {
    const Tool mill = MakeEndMill();
    // Both pointers lead to the same mill until the call puts a changed copy in one of them. The
    // original must stay as it is, for others may hold it.
    Tool optimised = mill, none;
    qxVemoCollisionChecker::OptimizeToolPartProfiles(optimised);
    EXPECT_NE(optimised.Get(), mill.Get());
    EXPECT_EQ(dynamic_cast<const cadcam::qxEndMill&>(*optimised),
              dynamic_cast<const cadcam::qxEndMill&>(*mill));
    EXPECT_EQ(MessageOf([&] { qxVemoCollisionChecker::OptimizeToolPartProfiles(none); }),
              "Accessing QX_NULL pointer");
}

// A small ball touches holders and arbors where they are, and as deep as they are.
TEST(Tools, MayHaveRoundHoldersAndArbors) {
    using Holder = cadcam::qxHolder;
    using Solid = cadcam::qxRevolvedSolidDefinition<double>;
    constexpr double Shank = 60;
    // The points give radius and height above the holder's lower end. The arc of bulged around (5,
    // 20) has the radius hypot(15, 20) = 25, so this holder is widest at height 20, with 30.
    const cadcam::qxHolder wide = cadcam::CreateHolderDefinition(60, 20, Metric),
                           stepped = cadcam::CreateHolderDefinition(
                               {{10.3, 0}, {10.3, 11}, {13.9, 11}, {13.9, 22.2}, {10.5, 37.4}}, Metric),
                           bulged(Solid(cadcam::qxOutlinePath({0, 0})
                                            .LineTo({20, 0})
                                            .ArcTo({5, 20}, {20, 40})
                                            .LineTo({0, 40})
                                            .GetContour(),
                                        Metric));
    // The rounded arbor is 14 high and ends in a quarter circle of radius 4 around (6, 10). It
    // sits between shank and holder, so wide begins 14 above the shank.
    const cadcam::qxArbor none(Metric), rounded(Solid(cadcam::qxOutlinePath({0, 0})
                                                          .LinesTo({{10, 0}, {10, 10}})
                                                          .ArcTo({6, 10}, {6, 14})
                                                          .LineTo({0, 14})
                                                          .GetContour(),
                                                      Metric));
    // In the last two cases the distance from (6, 10) decides. At (9.7, 13.3) it is 4.96, so the
    // ball of 0.5 stays 0.46 clear of the arc. At (9.4, 12.6) it is 4.28, so the ball is 0.22
    // deep, less than the first depth of 0.4.
    const struct {
        const Holder& holder;
        const cadcam::qxArbor& arbor;
        double radius, height; // of the ball's centre, above the shank
        Strings events;
    } cases[] = {{stepped, none, 13.9 - 0.5, 16, {"mill/ball collides 2"}}, // 1 deep
                 {bulged, none, 30 - 0.5, 20, {"mill/ball collides 2"}},
                 {bulged, none, 30 + 0.6, 20, {}},
                 {wide, rounded, 9.7, 13.3, {}}, // between the rounded edge and the holder
                 {wide, rounded, 9.4, 12.6, {"mill/ball collides 1"}}};
    for (const auto& c : cases) {
        Session session(0.01, std::set<double>{0.4, 2.8}, 0.0, false, "");
        session.checker.AddObject(
            "mill", Tool(new cadcam::qxEndMill(10, c.holder, Shank, 20, c.arbor, Metric)), 0.01);
        session.checker.AddObject("ball", MakeBall(0.5));
        session.checker.AddCollisionPair("mill", "ball");
        session.checker.ObjectChanged("ball", At(c.radius, 0, Shank + c.height));
        EXPECT_EQ(session.Check(), c.events) << c.radius << " " << c.height;
    }
}

TEST(Tools, AreRefusedOrChecked) {
    Session session(0.01, 0.0, false, "");
    // Gives the message of a refusal, or an empty string if the tool is taken. The id is the same
    // each time, so a tool takes the place of the one before.
    const auto add = [&](const qxTool& tool) {
        return MessageOf([&] { session.checker.AddObject("tool", misc::WrapUnowned(tool), 0.01); });
    };
    const cadcam::qxArbor noArbor(Metric);
    const auto rounded =
        cadcam::CreateHolderDefinition({{0, 0}, {20, 0}, {25, 2}, {25, 30}, {0, 30}}, Metric);
    EXPECT_EQ(add(cadcam::qxSpherMill(10, rounded, 60, 20, noArbor, Metric)), "");
    EXPECT_EQ(add(cadcam::qxDrill(10, rounded, 60, 20, noArbor, 118, Metric)), "");
    EXPECT_EQ(add(cadcam::qxWireTool(2, 50, Metric, true)), "");
    EXPECT_EQ(add(cadcam::qxSpotDrill()), "qxTool2PrimitiveConversionFactory: Not Implemented");
}

// A small ball beside tools that don't turn. Their drawings tell what it meets, and how deep.
TEST(Tools, CollideWhenTheyAreMeshes) {
    const cadcam::qxHolder disc = cadcam::CreateHolderDefinition(60, 30, Metric);
    const cadcam::qxArbor pin = cadcam::CreateArborDefinition(10, 20, Metric);
    const Tool saw(new cadcam::qxChainSawTool(disc, 20, 0, 1, 100, 8, 500, 300, 80, Metric)),
        lathe(new cadcam::qxRoundTurningTool(cadcam::CreateDefaultTurningHolder(6, Metric), 3, 10)),
        diamond(new cadcam::qxOpticDiamondTool(disc, pin, 1, 40, 0, 10, 0, 0, 20, 6, 4, Metric));

    // A rod of 20 along y, 100 above the tip.
    using Part = cadcam::qxCuttingPartDefinition<double>;
    // The cylinder stands along z from 0 to 20. The turn lays it along y from -20 to 0, which the
    // cases at -20.9 and 1.1 try at both ends.
    const auto lying = qxAutoPointer<qxMatrix<double, 4, 4>>(
        new qxMatrix<double, 4, 4>(Matrix::CreateRotationDeg({1, 0, 0}, 90)));
    lying->SetTranslation({0, 0, 100});
    const Tool generic(new cadcam::qxGenericTool(
        {}, {}, {},
        {{qxAutoPointer<Part>(new Part(*cadcam::CreateHolderDefinition(10, 20, Metric).GetSolidDefinition())),
          lying}},
        Metric));

    // The centre is given in the tool's coordinates. The event is the part's name, a space and the
    // number of the collision, or empty if nothing is met. For "saw, deep", the blade's side is at
    // 4 and the ball reaches down to 2.2, so 1.8 deep: more than 0.5, less than 2.
    const struct {
        const char* name;
        Tool tool;
        Point center;
        const char* event;
    } cases[]{{"saw's tip", saw, {0, 0, -1.1}, ""},
              {"saw's tip", saw, {0, 0, -0.9}, "Flute Part 1"},
              {"saw's side", saw, {0, 4.9, 250}, "Flute Part 1"},
              {"saw, deep", saw, {0, 3.2, 250}, "Flute Part 2"},
              {"saw's rounded corner", saw, {49, 0, 1}, ""},
              {"saw's holder from below", saw, {0, 20, 498.9}, ""},
              {"saw's holder from below", saw, {0, 20, 499.2}, "Holder Part 1"},
              {"saw's holder, deep", saw, {0, 20, 500.1}, "Holder Part 2"},
              {"insert's edge", lathe, {0, -1.5, -6.1}, ""},
              {"insert's edge", lathe, {0, -1.5, -5.9}, "Flute Part 1"},
              {"insert's face", lathe, {0, 0.9, -3}, "Flute Part 1"},
              {"lathe holder", lathe, {0, -5, 100.9}, "Holder Part 1"},
              {"lathe holder", lathe, {0, -5, 101.1}, ""},
              {"diamond's tip", diamond, {-0.5, 0, -1.1}, ""},
              {"diamond's tip", diamond, {-0.1, 0, -0.9}, "Flute Part 1"},
              {"diamond's shank", diamond, {0.9, 0, 10}, "Shaft Part 1"},
              {"diamond's arbor", diamond, {-4, 5.8, 30}, "Arbor Part 1"},
              {"diamond's holder", diamond, {20, 0, 39.1}, "Holder Part 1"},
              {"rod", generic, {0, -20.9, 100}, "Flute Part 1"},
              {"rod", generic, {0, -10, 106.1}, ""},
              {"rod", generic, {0, 1.1, 100}, ""}};
    for (const auto& c : cases)
        for (const bool split : {false, true}) {
            Session session(0.01, std::set<double>{0.5, 2}, 0.0, split, "");
            session.checker.AddObject("tool", c.tool, 0.01);
            session.checker.AddObject("ball", MakeBall(1));
            session.checker.AddCollisionPair("tool", "ball");
            // Tool and ball are shifted alike, so a mesh that was checked without its placement
            // would give other answers.
            session.checker.ObjectChanged("tool", At(7, 8, 9));
            session.checker.ObjectChanged("ball", At(c.center.x + 7, c.center.y + 8, c.center.z + 9));
            const std::string event = c.event;
            // "Flute Part 1" becomes "tool (Flute Part)/ball collides 1" when parts are told apart
            // and "tool/ball collides 1" when they are not.
            Strings expected;
            if (!event.empty())
                expected.push_back((split ? "tool (" + event.substr(0, event.size() - 2) + ")" : "tool") +
                                   "/ball collides " + event.back());
            EXPECT_EQ(session.Check(), expected) << c.name << ' ' << c.center.x << ' ' << c.center.z;
        }

    // The holder is deeper in the plate than the blade is thick.
    Session session(0.01, std::set<double>{0.5, 2, 5}, 0.0, false, "");
    session.checker.AddObject("saw", saw, 0.01);
    session.checker.AddObject("plate", MakeBox(200, 200, 14));
    session.checker.AddCollisionPair("saw", "plate");
    // The holder now begins at 0 and the plate's top is at 7, so the holder is 7 deep and exceeds
    // all three depths. The blade is 8 thick and can't be deeper than 4, which would give 3.
    session.checker.ObjectChanged("saw", At(0, 0, -500));
    EXPECT_EQ(session.Check(), Strings{"saw/plate collides 4"});
}

// Tools that are meshes are looked at in places along their way, which an inch doesn't make rarer.
TEST(Tools, FindSmallThingsOnTheirWayInAnyUnits) {
    for (const auto units : {measures::qxMetric, measures::qxInch}) {
        // The scene has the same size in both units. Its way of 254 millimetres is the 10 from -5
        // to 5 in inches, so places taken at a fixed distance in bare numbers would be far fewer
        // there.
        const double unit = units == Metric ? 1 : 1 / 25.4;
        const auto lathe = qxAutoPointer<qxTool>(
            new cadcam::qxRoundTurningTool(cadcam::CreateDefaultTurningHolder(6, Metric), 3, 10));
        lathe->SetUnits(units, false);
        Session session(0.01 * unit, std::set<double>(), true, true, 0.0, false, "");
        session.checker.AddObject("tool", Tool(lathe), 0.01 * unit);
        session.checker.AddObject("ball", MakeBall(2 * unit));
        session.checker.AddCollisionPair("tool", "ball");
        // The ball of radius 2 stands beside the middle of the way, clear of both ends, so it has
        // to be found in between.
        session.checker.ObjectChanged("ball", At(0, 7 * unit, 50 * unit));
        session.checker.ObjectChanged("tool", At(0, -127 * unit), At(0, 127 * unit));
        EXPECT_EQ(session.Check(), Strings{"tool/ball collides 0"});
    }
}

// Objects, pairs, distances, marks and placements may come in nearly any order.
TEST(Tools, GiveTheSameAnswersWheneverTheyCome) {
    std::mt19937 random(4);
    // Gives a number from 0 to count - 1.
    const auto pick = [&](int count) { return int(random() % unsigned(count)); };
    std::size_t events = 0;
    for (int round = 0; round < 60; ++round) {
        const bool components = pick(2);
        const int mode = pick(2);
        const std::vector<std::string> ids{"mill", "drill", "box", "cube"};
        std::vector<Matrix> placements;
        for (std::size_t i = 0; i < ids.size(); ++i) placements.push_back(MakePlacement(random, 25));
        struct Pair {
            std::string first, second;
            double distance;
            unsigned firstMarks, secondMarks;
            bool reversed;
        };
        std::vector<Pair> pairs;
        // j stays below i, so two objects come together once at most, and about three times in
        // four. The distance is 0, 5 or 10.
        for (std::size_t i = 0; i < ids.size(); ++i)
            for (std::size_t j = 0; j < i; ++j)
                if (pick(4)) pairs.push_back({ids[i], ids[j], 5. * pick(3), 0, 0, pick(2) == 1});
        // About a third of the pairs get marks from 0 to 15 for their first object; the second
        // object's marks stay 0.
        for (Pair& pair : pairs)
            if (pick(3) == 0) pair.firstMarks = unsigned(pick(16));

        const auto addObject = [&](qxVemoCollisionChecker& checker, const std::string& id) {
            const cadcam::qxArbor noArbor(Metric);
            if (id == "mill") checker.AddObject(id, MakeEndMill(), 0.01);
            if (id == "drill")
                checker.AddObject(id,
                                  Tool(new cadcam::qxDrill(8, cadcam::CreateHolderDefinition(40, 20, Metric),
                                                           60, 40, noArbor, 118, Metric)),
                                  0.01);
            if (id == "box") checker.AddObject(id, MakeBox(30, 20, 10));
            if (id == "cube") checker.AddObject(id, MakeCubeMesh(25));
        };
        // Adds the id without a body, but as the same kind of object, tool or shape, that
        // addObject will put there later.
        const auto addNothing = [](qxVemoCollisionChecker& checker, const std::string& id) {
            if (id == "mill" || id == "drill")
                checker.AddObject(id, Tool(), 0.01);
            else
                checker.AddObject(id, qxAutoPointer<qx3dShape<double>>());
        };
        const auto addPair = [](qxVemoCollisionChecker& checker, const Pair& pair) {
            // The pair starts with a distance of 77 that the next call must replace. When
            // reversed, that call adds the pair again with its objects the other way round.
            checker.AddCollisionPair(pair.first, pair.second, 77.0);
            if (pair.reversed)
                checker.AddCollisionPair(pair.second, pair.first, pair.distance);
            else
                checker.SetSafetyDistances(pair.first, pair.second, {pair.distance});
            checker.SetIgnoreObjectParts(pair.first, pair.second, pair.firstMarks, pair.secondMarks);
        };
        // With objectsFirst the order is objects, pairs, placements. Otherwise it is empty
        // objects, placements, pairs, and then the real objects, so pairs and placements must
        // outlast the change.
        const auto run = [&](bool objectsFirst) {
            Session session(0.01, std::set<double>{0.5, 3}, mode == 1, false, 0.0, components, "");
            qxVemoCollisionChecker& checker = session.checker;
            std::vector<std::string> order = ids;
            // The engine is shared by both runs, so their objects come in different orders; hence
            // the events are sorted at the end.
            std::shuffle(order.begin(), order.end(), random);
            for (const std::string& id : order) {
                if (objectsFirst)
                    addObject(checker, id);
                else
                    addNothing(checker, id);
            }
            const auto place = [&] {
                for (std::size_t i = 0; i < ids.size(); ++i) checker.ObjectChanged(ids[i], placements[i]);
            };
            if (!objectsFirst) place();
            for (const Pair& pair : pairs) addPair(checker, pair);
            if (objectsFirst)
                place();
            else
                for (const std::string& id : order) addObject(checker, id);
            Strings log = session.Check();
            std::sort(log.begin(), log.end());
            return log;
        };
        const Strings expected = run(true);
        ASSERT_EQ(run(false), expected) << round;
        events += expected.size();
    }
    EXPECT_GT(events, 100u);
}

// Between two placements, also when the tool turns. The other checker looks at many places of the move.
TEST(Tools, AreSweptThroughMeshes) {
    Session swept(0.01, std::set<double>{1}, true, true, 0.0, false, ""),
        sampled(0.01, std::set<double>(), 0.0, false, "");
    const auto sheet = MakeSheet(60, 4);
    for (Session* session : {&swept, &sampled}) {
        session->checker.AddObject("mill", MakeEndMill(), 0.01);
        session->checker.AddObject("sheet", sheet);
        session->checker.AddCollisionPair("mill", "sheet", 2.0);
    }
    // These distances enclose the 2.0 of the other checker. Below 1.9 at a sampled place, the
    // sweep must tell a near miss; with nothing below 2.4 it must tell nothing. What lies between
    // proves neither and isn't judged.
    sampled.checker.SetSafetyDistances("mill", "sheet", {2.4, 1.9, 0.4});
    // Makes sure that the pair was set up for sweeping at all.
    EXPECT_EQ(swept.Impl().pairs.begin()->second.checker->dynamicEntries.size(), 1u);
    std::mt19937 random(3);
    int hits = 0, nears = 0, free = 0;
    for (int i = 0; i < 150; ++i) {
        const Matrix start = MakePlacement(random, 70);
        Matrix end = start * Matrix::CreateRotationDeg({1, 0, 0}, float(i % 4 * 15));
        end.SetTranslation(start.GetTranslation() +
                           qxTPoint3d<float>(float(i % 7), float(i % 40) - 20, float(i % 11)));
        std::set<std::string> seen;
        for (const Matrix& placement : cadcam::InterpolateMatrices(start, end, 60)) {
            sampled.checker.ObjectChanged("mill", placement);
            // Cuts off "mill/sheet ", which is 11 characters long, so the keys begin with
            // "collides" or "nears".
            for (const std::string& event : sampled.Check()) seen.insert(event.substr(11));
        }
        swept.checker.ObjectChanged("mill", start, end);
        const Strings events = swept.Check();
        // Cuts off the last number and the space before it: "mill/sheet collides 2" becomes
        // "mill/sheet collides". The depth isn't compared, since the sampled checker has no
        // depths.
        const std::string event =
            events.empty() ? "" : events[0].substr(0, events[0].find_last_not_of("012"));
        // A hit at a sampled place must be found by the sweep as well. Places within 0.4 are left
        // out below, because the mill might touch the sheet between two samples.
        if (seen.contains("collides 0")) {
            ASSERT_EQ(event, "mill/sheet collides") << i;
            ++hits;
        } else if (seen.contains("nears 1 zone 1") && !seen.contains("nears 0 zone 2")) {
            ASSERT_EQ(events, Strings{"mill/sheet nears 2 zone 0"}) << i;
            ++nears;
        } else if (seen.empty()) {
            ASSERT_EQ(event, "") << i;
            ++free;
        }
    }
    // Each of the three verdicts must have come up, or its branch would have shown nothing.
    EXPECT_GT(hits, 20);
    EXPECT_GT(nears, 0);
    EXPECT_GT(free, 20);
}

TEST(Tools, HitWhatIsSoundInADamagedMesh) {
    for (const float damage : {INFINITY, NAN}) {
        for (const bool swept : {false, true}) {
            // The first triangle uses the damaged point and the second has three sound ones. That
            // one lies at height 5 across the mill, whose flutes reach from 0 to 20.
            const qxTMesh<float>::Points points{{-20, 0, 5}, {20, 0, 5}, {0, 30, 5}, {damage, 0, 5}};
            const qxTMesh<float>::Triangles triangles{{{0, 1, 3}, {-1, -1, -1}, {}},
                                                      {{0, 1, 2}, {-1, -1, -1}, {}}};
            const qxAutoPointer<qxTMesh<float>> mesh(new qxTMesh<float>(points, triangles, Metric));
            Session session(0.01, std::set<double>{0.5}, swept, swept, 0.0, false, "");
            session.checker.AddObject("mill", MakeEndMill(), 0.01);
            session.checker.AddObject("plate", mesh);
            session.checker.AddCollisionPair("mill", "plate");
            EXPECT_EQ(session.Check(), Strings{"mill/plate collides 2"}) << damage << swept;
            // The tip is at 6 now, above the triangle. Start and end are the same, so the sweep
            // doesn't include the way up from 0.
            session.checker.ObjectChanged("mill", At(0, 0, 6), At(0, 0, 6));
            EXPECT_EQ(session.Check(), Strings()) << damage << swept;
        }
    }
}

// As from a magazine to the spindle. Which way isn't known, and only the places before and after count.
TEST(Tools, MayTurnOver) {
    const Matrix over = Matrix::CreateRotationDeg({1, 0, 0}, 180);
    for (const bool swept : {true, false}) {
        Session session(0.01, std::set<double>{0.5}, true, swept, 0.0, false, "");
        qxVemoCollisionChecker& checker = session.checker;
        checker.AddObject("mill", MakeEndMill(), 0.01);
        checker.AddObject("cube", MakeCubeMesh(10));
        checker.AddCollisionPair("mill", "cube");
        // The holder is at 60 to 90 above the start, and below x = 100 after the mill has turned
        // over. So the first two cubes are in it before or after the move, and the other two are
        // free at both ends.
        for (const auto& [place, isHit] : {std::pair(At(0, 0, 80), true),
                                           {At(100, 0, -80), true},
                                           {At(100, 0, 80), false},
                                           {At(0, 0, -80), false}}) {
            checker.ObjectChanged("cube", place, place);
            checker.ObjectChanged("mill", At(0), At(100) * over);
            EXPECT_EQ(session.Check().size(), isHit ? 1u : 0u) << swept << place.GetTranslation().x;
        }
    }
}

// Hosts put what isn't in use wherever it is out of the way.
TEST(Tools, MayComeFromVeryFarAway) {
    Session session(0.01, std::set<double>(), true, true, 0.0, false, "");
    session.checker.AddObject("mill", MakeEndMill(), 0.01);
    session.checker.AddObject("cube", MakeCubeMesh(20));
    session.checker.AddCollisionPair("mill", "cube");
    // The largest float is about 3.4e38, so the last distance still fits, but the squares of the
    // last two don't.
    for (const double distance : {1e6, 1e9, 1e20, 1e38})
        for (float angle = 0; angle < 170; angle += 10) {
            const Matrix turn = Matrix::CreateRotationDeg({0.6f, 0.8f, 0}, angle);
            // The end alone gives the collision: the cube reaches to x = 10, and the mill, 5
            // around x = 12, begins at 7.
            session.checker.ObjectChanged("mill", At(distance, 0, -distance) * turn, At(12, 0, -30));
            EXPECT_EQ(session.Check().size(), 1u) << distance << ' ' << angle;
        }
}

// Clamps on a rotary table, whose origin is far away. They are beside the mill before and after the turn.
TEST(Tools, MeetWhatTurnsPastThem) {
    const auto mesh = MakeCubeMesh(25);
    // Moves the points and not the object, so that the origin around which it turns stays 290
    // away.
    for (auto& point : mesh->GetPoints()) point.x += 290;
    const qxAutoPointer<qx3dShape<double>> shape(
        new cadcam::qxBox<double>(MakePoint(290, 0, 0), 25, 25, 25, MakePoint(0, 0, 1), 0));
    const Matrix turn = Matrix::CreateRotationDeg({0, 0, 1}, 12);
    for (const bool millFirst : {true, false}) {
        Session session(0.01, std::set<double>(), true, true, 0.0, false, "");
        qxVemoCollisionChecker& checker = session.checker;
        checker.AddObject("mill", MakeEndMill(), 0.01);
        checker.ObjectChanged("mill", At(290));
        checker.AddObject("mesh", mesh);
        checker.AddObject("shape", shape);
        const auto turnClamps = [&](const Matrix& start, const Matrix& end) {
            for (const char* clamp : {"mesh", "shape"}) checker.ObjectChanged(clamp, start, end);
        };
        for (const char* clamp : {"mesh", "shape"})
            checker.AddCollisionPair(millFirst ? "mill" : clamp, millFirst ? clamp : "mill");
        turnClamps(turn, turn);
        EXPECT_EQ(session.Check(), Strings());
        // At 12 degrees either way the clamps are 290 * sin 12 = 60 off the mill's axis along y,
        // so they can be met between the two ends only.
        turnClamps(turn, turn.GetInverse());
        EXPECT_EQ(session.Check().size(), 2u) << millFirst;
    }
}

// Parts that are mirrored or scaled by their placements are met where they stand, as deep as there.
TEST(Tools, MeetPartsOfAnySizeOnTheirWay) {
    const auto mesh = MakeCubeMesh(4);
    for (auto& point : mesh->GetPoints()) point.x += 50;
    const qxAutoPointer<qx3dShape<double>> shape(
        new cadcam::qxBox<double>(MakePoint(50, 0, 0), 4, 4, 4, MakePoint(0, 0, 1), 0));
    Matrix mirrored, large, small;
    mirrored(0, 0) = -1;
    for (int i = 0; i < 3; ++i) large(i, i) = 2, small(i, i) = 0.5;
    for (const bool swept : {true, false})
        for (const bool millFirst : {true, false})
            for (const Matrix& placement : {mirrored, large, small}) {
                Session session(0.01, std::set<double>{1, 3}, true, swept, 0.0, false, "");
                qxVemoCollisionChecker& checker = session.checker;
                checker.AddObject("mill", MakeEndMill(), 0.01);
                checker.AddObject("mesh", mesh);
                checker.AddObject("shape", shape);
                for (const char* part : {"mesh", "shape"}) {
                    checker.ObjectChanged(part, placement);
                    checker.AddCollisionPair(millFirst ? "mill" : part, millFirst ? part : "mill", 1.0);
                }
                // The part's middle and half its edge scale with the placement: mirrored it is at
                // -50 with a reach of 5 + 2 = 7, doubled at 100 with 9, halved at 25 with 6.
                const float middle = 50 * placement(0, 0), reach = 5 + 2 * std::abs(placement(0, 0));
                for (const float gap : {1.5f, 0.5f, -0.5f, -2.0f}) {
                    const float x = middle + reach + gap;
                    // The last tenth of the way leads towards the part, so the end is the nearest
                    // place. Looking at the end alone and following the move must therefore agree.
                    checker.ObjectChanged("mill", At(x + 0.1), At(x));
                    const Strings expected = session.Check(true);
                    EXPECT_EQ(expected.size(), gap > 1 ? 0u : 2u);
                    EXPECT_EQ(session.Check(), expected) << swept << millFirst << middle << ' ' << gap;
                }
            }
}

// Their way is as long as it is in the world.
TEST(Tools, MeetScaledPartsThatTurnPastThem) {
    const auto clamp = MakeCubeMesh(5);
    for (auto& point : clamp->GetPoints()) point.x += 145;
    Matrix large;
    for (int i = 0; i < 3; ++i) large(i, i) = 2;
    // The scale comes first and the turn after it, which takes the clamp's middle from 145 to 290,
    // where the mill stands.
    const auto turned = [&](float angle) { return Matrix::CreateRotationDeg({0, 0, 1}, angle) * large; };
    Session session(0.01, std::set<double>(), true, true, 0.0, false, "");
    session.checker.AddObject("clamp", clamp);
    session.checker.AddObject("mill", MakeEndMill(), 0.01);
    session.checker.ObjectChanged("mill", At(290));
    session.checker.AddCollisionPair("clamp", "mill");
    // 60 degrees at 290 make a way of about 304, twice the 152 that the clamp's own coordinates
    // would give. The mill stands at 0 degrees, between the ends.
    session.checker.ObjectChanged("clamp", turned(33), turned(-27));
    EXPECT_EQ(session.Check().size(), 1u);
}

// Hosts get such placements when they add up many small turns in single precision.
TEST(Tools, AreSweptWithPlacementsThatAreALittleOff) {
    Matrix off;
    for (int i = 0; i < 3; ++i) off(i, i) = 1 + 5e-5f;
    Session session(0.01, std::set<double>(), true, true, 0.0, false, "");
    session.checker.AddObject("mill", MakeEndMill(), 0.01);
    session.checker.AddObject("speck", MakeCubeMesh(0.1f));
    session.checker.AddCollisionPair("mill", "speck");
    for (float x = -2; x <= 2; x += 0.5f) { // the mill is there for three millimetres of its way
        // At y = 4.75 a mill of radius 5 covers 2 * sqrt(25 - 22.56), about 3.1, of its way of
        // 2000. A small error of the sweep would miss the speck.
        session.checker.ObjectChanged("speck", At(x, 4.75, 5));
        session.checker.ObjectChanged("mill", At(-1000) * off, At(1000) * off);
        EXPECT_EQ(session.Check(), Strings{"mill/speck collides 0"}) << x;
    }
}

// What a check has followed isn't followed again when only the other object moves on.
TEST(Tools, StandWhereTheirCheckedMovesEnded) {
    for (const bool swept : {true, false}) {
        Session session(0.01, std::set<double>{0.5}, true, swept, 0.0, false, "");
        qxVemoCollisionChecker& checker = session.checker;
        checker.AddObject("mill", MakeEndMill(), 0.01);
        checker.AddObject("plate", MakeSheet(20, 0));
        checker.AddCollisionPair("mill", "plate");
        checker.ObjectChanged("plate", At(0, 0, 5));
        checker.ObjectChanged("mill", At(-80, 0, 0), At(80, 0, 0));
        EXPECT_EQ(session.Check(), Strings{"mill/plate collides 2"}) << "on its way through the plate";
        // The check above has followed the mill to x = 80, and there it stands from now on. The
        // plate reaches from -10 to 10 and moves up without coming near it.
        checker.ObjectChanged("plate", At(0, 0, 10));
        EXPECT_EQ(session.Check(), Strings());
        EXPECT_EQ(session.Check(true), Strings());
        EXPECT_EQ(session.Check(), Strings()) << "the plate's move once more";
        // The plate goes from x = 0 to 160 and passes the mill at 80, which is clear of both ends.
        checker.ObjectChanged("plate", At(160, 0, 10));
        EXPECT_EQ(session.Check(), Strings{"mill/plate collides 2"}) << "the plate comes by";
        checker.ObjectChanged("mill", At(80, 0, 50));
        EXPECT_EQ(session.Check(), Strings()) << "away from where the plate has passed";

        checker.ObjectChanged("mill", At(0, 0, 10), At(0, 0, 50));
        EXPECT_EQ(session.Check(true), Strings());
        // Check(true) has looked at the ends of the moves and not used them up. So the mill's way
        // from 10 to 50 is still to be followed, and it meets the plate that now stands at 40. The
        // mill's last place, with the tip at 50, is clear of it.
        checker.ObjectChanged("plate", At(0, 0, 40), At(0, 0, 40));
        EXPECT_EQ(session.Check(), Strings{"mill/plate collides 2"}) << "only looked at where it stood";
    }
}

TEST(Tools, AreSweptAsTheirPairsSay) {
    Session session(0.01, std::set<double>{0.5, 3}, true, true, 0.0, false, "");
    qxVemoCollisionChecker& checker = session.checker;
    checker.AddObject("mill", MakeEndMill(), 0.01);
    checker.AddObject("plate", MakeSheet(60, 0));
    checker.AddCollisionPair("plate", "mill");
    const auto sweep = [&] { // the tip goes 2 deep below the plate and back, the holder stays above
        checker.ObjectChanged("mill", At(-50, 0, -2), At(50, 0, -2));
        return session.Check();
    };
    EXPECT_EQ(sweep(), Strings{"plate/mill collides 2"});
    EXPECT_EQ(session.Check(true), Strings()); // it stands beside the plate
    // The flutes reach from -2 to 18 and are all that meets the plate, so nothing is left when
    // they are ignored.
    checker.SetIgnoreToolCuttingParts("plate", "mill", true);
    EXPECT_EQ(sweep(), Strings());
    checker.SetIgnoreToolCuttingParts("plate", "mill", false);
    EXPECT_EQ(sweep(), Strings{"plate/mill collides 2"});
    checker.ObjectChanged("mill", At(-50, 0, 3), At(50, 0, 3));
    // The distances are given per axis. The tip passes 3 above the plate, so 2 along z is too
    // little and 9 is enough, whatever x and y allow.
    checker.SetSafetyDistances("plate", "mill", std::vector<qxTPoint3d<double>>{{9, 9, 2}});
    EXPECT_EQ(session.Check(), Strings());
    // The mill stands at 50, well beside the plate that ends at 30. The event therefore shows that
    // new distances have the last move followed again.
    checker.SetSafetyDistances("plate", "mill", std::vector<qxTPoint3d<double>>{{2, 2, 9}});
    EXPECT_EQ(session.Check(), Strings{"plate/mill nears 2 zone 0"});
    // The axes are those of the world, wherever the objects' own ones point.
    const Matrix turn = Matrix::CreateRotationDeg({0, 1, 0}, 90);
    checker.ObjectChanged("plate", turn);
    checker.ObjectChanged("mill", turn * At(-50, 0, 3), turn * At(50, 0, 3));
    EXPECT_EQ(session.Check(), Strings());
    // The turn has brought the direction from plate to tip onto the world's x axis, so now the
    // first number must be the large one.
    checker.SetSafetyDistances("plate", "mill", std::vector<qxTPoint3d<double>>{{9, 2, 2}});
    EXPECT_EQ(session.Check(), Strings{"plate/mill nears 9 zone 0"});

    // Every new workpiece is checked in its own shape, and the old ones are forgotten.
    for (int i = 0; i < 50; ++i) {
        checker.RemoveObject("plate");
        checker.AddObject("plate", MakeSheet(i % 2 ? 60 : 4, 0));
        checker.AddCollisionPair("plate", "mill");
        // At y = 20 the way crosses the large sheet, which reaches to 30, and passes the small
        // one, which ends at 2. A shape left from the round before would give the wrong count.
        checker.ObjectChanged("mill", At(-50, 20, -2), At(50, 20, -2));
        ASSERT_EQ(session.Check().size(), i % 2 ? 1u : 0u) << i;
    }
    EXPECT_LE(session.Impl().preparedObstacles.GetCount(), 2u);
}

// The other object of the mesh stays as it was added, also for pairs and depths that are made later.
TEST(Tools, MeetObjectsOfAMeshThatChangedBetweenThem) {
    Session session(0.01, std::set<double>{1}, true, true, 0.0, false, "");
    session.checker.AddObject("mill", MakeEndMill(), 0.01);
    const auto mesh = MakeSheet(60, 0);
    // The mesh shrinks from 60 to 4 after "old" was added and before "new" is. At y = 20 the mill
    // can meet the large sheet only, so "old" must have kept its shape.
    for (const char* id : {"old", "new"}) {
        session.checker.AddObject(id, mesh);
        session.checker.AddCollisionPair("mill", id);
        *mesh = *MakeSheet(4, 0);
    }
    for (int i = 0; i < 2; ++i) {
        session.checker.ObjectChanged("mill", At(-50, 20, -2), At(50, 20, -2));
        EXPECT_EQ(session.Check(), Strings{"mill/old collides 2"});
        // The second round gets a pair made after the mesh has changed, and that must use the
        // shape from the time when "old" was added.
        session.checker.RemoveCollisionPair("mill", "old");
        session.checker.AddCollisionPair("mill", "old");
    }
}

// A host may keep one mesh for its workpiece and change it with every cut.
TEST(Tools, MeetAMeshAsItWasAddedLast) {
    Session session(0.01, std::set<double>{1}, true, true, 0.0, false, "");
    session.checker.AddObject("mill", MakeEndMill(), 0.01);
    const auto mesh = MakeSheet(60, 0);
    // The pointer stays the same while the mesh behind it changes, so what was prepared for an
    // earlier round can't be recognised by the pointer alone.
    for (const int size : {60, 4, 60}) {
        *mesh = *MakeSheet(size, 0);
        session.checker.RemoveObject("sheet");
        session.checker.AddObject("sheet", mesh);
        session.checker.AddCollisionPair("mill", "sheet");
        session.checker.ObjectChanged("mill", At(-50, 20, -2), At(50, 20, -2));
        EXPECT_EQ(session.Check().size(), size == 60 ? 1u : 0u);
    }
}

TEST(Tools, MeetManyObjectsOfOneMeshWithoutCopiesOfIt) {
    Session session(0.01, std::set<double>{1}, true, true, 0.0, false, "");
    session.checker.AddObject("mill", MakeEndMill(), 0.01);
    const auto mesh = MakeSheet(60, 0);
    for (const char* clamp : {"left", "middle", "right"}) {
        session.checker.AddObject(clamp, mesh);
        session.checker.AddCollisionPair("mill", clamp);
    }
    EXPECT_EQ(session.Impl().preparedObstacles.GetCount(), 1u);
}

TEST(Tools, StandStillWhenOnlyOthersMove) {
    Session session(0.01, std::set<double>{1}, true, true, 0.0, false, "");
    session.checker.AddObject("mill", MakeEndMill(), 0.01);
    session.checker.AddObject("cube", MakeCubeMesh(4));
    session.checker.AddCollisionPair("mill", "cube");
    session.checker.ObjectChanged("cube", At(0, 500));
    session.checker.ObjectChanged("mill", At(-100), At(100));
    EXPECT_EQ(session.Check(), Strings());
    session.checker.ObjectChanged("cube", At(0, 200), At(0, 0)); // onto the way that the mill has gone before
    EXPECT_EQ(session.Check(), Strings());
    // The mill goes back from 100 to -100 and meets the cube, which stands at the origin by now.
    session.checker.ObjectChanged("mill", At(-100));
    EXPECT_EQ(session.Check().size(), 1u);
    // Nothing has changed since the last check, so the same result is told again, although the
    // mill stands at -100, clear of the cube.
    EXPECT_EQ(session.Check().size(), 1u);
    session.checker.SetSafetyDistances("mill", "cube", std::vector<double>{1}); // the same move again
    EXPECT_EQ(session.Check().size(), 1u);
    session.checker.AddObject("other", MakeCubeMesh(4));
    session.checker.ObjectChanged("other", At(0, 0, 500));
    EXPECT_EQ(session.Check(), Strings()); // the mill has left the cube behind
}

TEST(Tools, FollowAMoveAgainWhenAnObstacleHasComeInItsWay) {
    qxVemoCollisionChecker checker(0.01, {}, true, true, 0, false, "");
    checker.AddObject("mill", MakeEndMill(), 0.01);
    checker.AddObject("clamp", MakeCubeMesh(4));
    checker.AddCollisionPair("mill", "clamp");
    // The mill's move is the same in all three rounds and just the clamp is elsewhere, so an
    // answer remembered from the round before would be wrong each time.
    for (const int way : {200, 0, 200}) {
        checker.ObjectChanged("clamp", At(0, way));
        // At this moment the mill stands still, and the clamp's own way doesn't touch it.
        EXPECT_TRUE(checker.CheckCollisionForObject("clamp", false).empty());
        checker.ObjectChanged("mill", At(-100), At(100));
        EXPECT_EQ(checker.CheckCollisionForObject("mill", false).size(), way == 0 ? 1u : 0u);
    }
}

TEST(Tools, FollowEachMoveOnceWhenObjectsAreCheckedOneByOne) {
    // The rows build on each other. Each gives one object a new end, its start being where it
    // stood, then asks about one object and expects that many events.
    const struct {
        const char *what, *moved;
        Matrix end;
        const char* checked;
        std::size_t events;
    } steps[]{{"the mill keeps clear", "mill", At(100), "mill", 0},
              {"the cube comes", "cube", At(0), "cube", 0},
              {"the cube leaves", "cube", At(200, 100), "cube", 0},
              {"the mill goes where the cube was", "mill", At(0), "mill", 0},
              {"the mill works there", "mill", At(0, 1), "mill", 0},
              {"the mill goes through the cube, unseen", "mill", At(400, 201), "other", 0},
              {"the mill is asked for", "other", At(0, 0, 500), "mill", 1},
              {"the cube moves, far behind the mill", "cube", At(200, 101), "mill", 0}};
    for (const bool swept : {true, false})
        for (const bool looksBetween : {true, false}) {
            qxVemoCollisionChecker checker(0.01, {}, true, swept, 0, false, "");
            checker.AddObject("mill", MakeEndMill(), 0.01);
            for (const char* id : {"cube", "other"}) {
                checker.AddObject(id, MakeCubeMesh(4));
                checker.ObjectChanged(id, At(0, 0, -500));
                checker.AddCollisionPair("mill", id);
            }
            // In the sixth row the mill goes from (0, 1) to (400, 201) and halfway, at (200, 101),
            // passes 1 beside the cube's middle. Asking about "other" must not use that move up,
            // for the seventh row still expects its collision. After that the mill stands at the
            // end of its way.
            for (const auto& step : steps) {
                checker.ObjectChanged(step.moved, step.end);
                EXPECT_EQ(checker.CheckCollisionForObject(step.checked, false).size(), step.events)
                    << swept << looksBetween << ' ' << step.what;
                if (looksBetween) checker.CheckCollisionForObject("mill", true); // forgets results, not moves
            }
        }
}

// With several threads, all pairs are checked before the first of them is reported.
TEST(Tools, FollowAMoveAgainWhenTheHostDidNotHearWhatTheyMet) {
    // Throws at the first collision, as a host might that breaks the check off, so the rest is not
    // told.
    struct Stopper : qxVemoCollisionCheckerNotificationHandler {
        void OnCollisionEvent(const qxVemoCollisionEvent&, const unsigned int&) override { throw 1; }
        void OnProximityEvent(const qxVemoProximityEvent&) override {}
        void ObjectComponentsCheckingDisabled(const std::set<qxstring>&, const qxstring&) override {}
    };
    for (const int threads : {1, 2}) {
        qxVemoCollisionChecker checker(0.01, {}, true, true, 0, false, "");
        // Sets the number of threads directly, so that both ways of checking are tried whatever
        // the machine has.
        qxVemoCollisionCheckerAccess::ImplOf(checker).teamSize = threads;
        checker.RegisterNotificationHandler(
            qxAutoPointer<qxVemoCollisionCheckerNotificationHandler>(new Stopper), false);
        checker.AddObject("mill", MakeEndMill(), 0.01);
        for (const char* id : {"near", "far"}) {
            checker.AddObject(id, MakeCubeMesh(4));
            checker.AddCollisionPair("mill", id);
        }
        checker.ObjectChanged("far", At(50));
        checker.ObjectChanged("mill", At(-100), At(100));
        EXPECT_THROW(checker.CheckCollision(false), int);
        checker.ObjectChanged("far", At(50, 1));
        // The mill stands at x = 100, clear of the cube at 50. The event can come only from the
        // mill's move, which must still count as not followed after the check that was broken off.
        EXPECT_EQ(checker.CheckCollisionForObject("far", false).size(), 1u) << threads;
    }
}
