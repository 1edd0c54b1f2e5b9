/*
 * Checks the qxCollisionCheck facade by the events that its listener hears, written as short
 * strings. Two tests feed random placements and moves to the facade and to the current checker and
 * expect equal logs; others use tools and shapes with distances simple enough to work out by hand.
 * OlderSession ties a facade to a log that its Check method clears before each run, so events from
 * adding a tool must be read before the next check. A pair needs both objects added first, and
 * whether a single placement counts as a move depends on what the facade has been told before.
 */
#include "qxVemoCollisionChecker/src/qxCollisionCheck.h"
#include "qxVemoCollisionChecker/src/qxCollisionCheckerSetterVisitor.h"
#include "tests/Thrown.h"
#include "tests/qxVemoCollisionChecker/CheckerFixture.h"
#include "tools/qxExtrudedTools.h"
#include "tools/qxMills.h"

#include <algorithm>
#include <omp.h>
#include <random>

using namespace checkertest;

namespace {

using Tool = qxAutoPointer<const qxTool>;
using Point = qxTPoint3d<double>;
constexpr auto Metric = measures::qxMetric;
// A default-constructed pointer, passed for pairs without a threshold of their own. The number
// given to the facade's constructor then applies, as the last step of
// PartsHaveThresholdsOfTheirOwn shows with its 5.
const qxCollisionCheck::ThresholdPtr DefaultThreshold;

// Flutes to a height of 20, a shank to 60, a holder of 50 across to 90.
Tool MakeEndMill(double diameter = 10) {
    // The mill stands along z with its tip at the origin. By default flutes and shank reach 5 from
    // the axis and the holder 25; the expected distances below follow from these radii.
    return Tool(new cadcam::qxEndMill(diameter, cadcam::CreateHolderDefinition(50, 30, Metric), 60, 20,
                                      cadcam::qxArbor(Metric), Metric));
}

// The log is declared before the facade, because the facade holds a listener that writes to it and
// has to be destroyed first. A copied session would still log into the original.
struct OlderSession {
    Strings log;
    qxCollisionCheck facade;

    OlderSession(const std::set<double>& depths, bool dynamic, bool components, double threshold)
        : facade(0.01, depths, dynamic, components, threshold, true) {
        facade.RegisterNotificationHandler(qxCollisionCheck::HandlerPtr(new Listener(log)), true);
    }
    void AddTool(const qxstring& id, const Tool& tool) { facade.AddObject(id, tool, 0.01, {}, false); }
    Strings Check(bool onlyStatic = false) {
        log.clear();
        const bool found = facade.CheckCollision(onlyStatic);
        // The returned flag and the events must agree in every check: true exactly when something
        // was heard.
        EXPECT_EQ(found, !log.empty());
        return log;
    }
};

// Turns by up to 180 degrees either way about a random axis and shifts by up to the given size
// along each coordinate.
Matrix MakePlacement(std::mt19937& random, float size) {
    std::uniform_real_distribution<float> unit(-1, 1);
    Matrix placement = Matrix::CreateRotationDeg(
        qxTPoint3d<float>(unit(random), unit(random), unit(random)).GetNormalized(), 180 * unit(random));
    placement.SetTranslation({size * unit(random), size * unit(random), size * unit(random)});
    return placement;
}

} // namespace

// The current checker, which has tests of its own, hears the same.
TEST(OlderFacade, ReportsWhatTheCheckerReports) {
    const std::set<double> depths{0.5, 2, 6};
    const std::vector<double> zones{1, 4};
    std::mt19937 random(1);
    for (const bool components : {false, true})
        for (const bool dynamic : {false, true}) {
            Session session(0.01, depths, dynamic, dynamic, 4.0, components, "");
            OlderSession older(depths, dynamic, components, 4);
            const Tool mill = MakeEndMill();
            session.checker.AddObject("T", mill, 0.01);
            older.AddTool("T", mill);
            const auto addFixture = [&](const char* id, const auto& fixture) {
                session.checker.AddObject(id, fixture);
                older.facade.AddObject(id, fixture);
                // The facade gets the pair the other way round on purpose, so its events name the
                // two objects in the opposite order. The loop after the check swaps them back.
                session.checker.AddCollisionPair("T", id, zones);
                older.facade.AddCollisionPair(id, "T", zones);
            };
            addFixture("Ball", MakeBall(8));
            addFixture("Box", MakeBox(20, 10, 5));
            addFixture("Mesh", MakeCubeMesh(15));
            int collisions = 0;
            for (int k = 0; k < 300; ++k) {
                for (const char* id : {"T", "Ball", "Box", "Mesh"}) {
                    const Matrix placement = MakePlacement(random, 30);
                    session.checker.ObjectChanged(id, placement);
                    older.facade.ObjectChanged(id, placement);
                }
                session.log.clear();
                session.checker.CheckCollision(true);
                // The flag limits the check to the present places, so both must agree on this even
                // when they are set up for moves.
                Strings expected = session.log, heard = older.Check(true);
                for (std::string& event : heard) { // the pairs were added the other way round
                    const auto slash = event.find('/');
                    // One of the two searches fails and gives npos, the largest value, so the
                    // smaller result is the verb that is there. Part names contain spaces, so
                    // searching for a bare space wouldn't do.
                    const auto verb = std::min(event.find(" collides"), event.find(" nears"));
                    // For "Box/T collides 0" the slash is at 3 and the verb at 5, which gives
                    // "T/Box collides 0".
                    event = event.substr(slash + 1, verb - slash - 1) + "/" + event.substr(0, slash) +
                            event.substr(verb);
                }
                // The order of events isn't compared here, only which ones occur.
                std::ranges::sort(expected);
                std::ranges::sort(heard);
                ASSERT_EQ(heard, expected) << k;
                collisions += int(heard.size());
            }
            // Makes sure that the equal logs weren't mostly empty.
            EXPECT_GT(collisions, 100);
        }
}

// Also when nothing touches at either end of the move.
TEST(OlderFacade, SweepsToolsThroughMeshes) {
    const std::set<double> depths{0.5, 2, 6};
    std::mt19937 random(2);
    Session session(0.01, depths, true, true, 0.0, true, "");
    OlderSession older(depths, true, true, 0);
    const Tool mill = MakeEndMill();
    session.checker.AddObject("T", mill, 0.01);
    older.AddTool("T", mill);
    for (const auto& [id, edge] : {std::pair("A", 15.0f), std::pair("B", 6.0f)}) {
        const auto cube = MakeCubeMesh(edge);
        session.checker.AddObject(id, cube);
        older.facade.AddObject(id, cube);
        session.checker.AddCollisionPair("T", id);
        older.facade.AddCollisionPair("T", id, DefaultThreshold);
    }
    int collisions = 0, onTheWay = 0;
    std::map<std::string, Matrix> places;
    for (int k = 0; k < 400; ++k) {
        for (const char* id : {"T", "A", "B"}) {
            // In the first round there is no earlier place to stand still at, so the test for k
            // comes first and a move is always made.
            if (k > 0 && random() % 3 == 0) { // stands still, which the current checker wants to be told
                session.checker.ObjectChanged(id, places[id], places[id]);
                // The facade hears of the tool's unchanged place but is told nothing about a mesh
                // that stands still. Both have to mean the same as the current checker's move from
                // a place to itself.
                if (*id == 'T') older.facade.ObjectChanged(id, places[id]);
                continue;
            }
            const Matrix end = MakePlacement(random, 50);
            Matrix start = k > 0 ? places[id] : end;
            // These nine elements are the rotation. With it taken from the end and the translation
            // from the last place, the move is a pure shift.
            for (int i : {0, 1, 2, 4, 5, 6, 8, 9, 10}) start[i] = end[i]; // without a turn
            session.checker.ObjectChanged(id, start, end);
            older.facade.ObjectChanged(id, start, end);
            places[id] = end;
        }
        Strings expected = session.Check(), heard = older.Check();
        std::ranges::sort(expected);
        std::ranges::sort(heard);
        ASSERT_EQ(heard, expected) << k;
        EXPECT_EQ(older.Check().size(), heard.size()); // nothing has moved since
        collisions += int(heard.size());
        // The check of present places sees the ends of the moves alone. What the full check finds
        // beyond that was met on the way.
        onTheWay += int(heard.size()) - int(older.Check(true).size());
    }
    EXPECT_GT(collisions, 50);
    // Without enough such contacts the test would say little about sweeping.
    EXPECT_GT(onTheWay, 20);
}

TEST(OlderFacade, MovesBeginWhereTheyAreSaidTo) {
    OlderSession older({}, true, false, 0);
    // The facade is set up for moves, without components and without a threshold.
    older.AddTool("T", MakeEndMill());
    older.facade.AddObject("M", MakeCubeMesh(10));
    older.facade.AddCollisionPair("T", "M", DefaultThreshold);
    const Strings hit{"T/M collides 0"}, none;
    const auto move = [&](double from, double to) { older.facade.ObjectChanged("T", At(from), At(to)); };
    older.facade.ObjectChanged("T", At(-50)); // put there, not moved from the origin
    EXPECT_EQ(older.Check(), none);
    // A later single placement is a move from the last one. From -50 to 50 the tool passes through
    // the cube at the origin, though both ends are free.
    older.facade.ObjectChanged("T", At(50));
    EXPECT_EQ(older.Check(), hit);
    // The end at 50 is clear of the cube, which reaches to 5.
    EXPECT_EQ(older.Check(true), none);
    EXPECT_EQ(older.Check(), hit); // of the same move
    // A change after a check begins a new step. The tool isn't mentioned in it and so stands at
    // 50.
    older.facade.ObjectChanged("M", At(0, 1));
    EXPECT_EQ(older.Check(), none); // the tool's move is over
    move(50, -50);
    // No check lies between the two changes, so the tool's move still counts although the mesh is
    // placed after it.
    older.facade.ObjectChanged("M", At(0, 0));
    EXPECT_EQ(older.Check(), hit);

    // Replacing the tool keeps its pair: the next move is found without adding the pair again.
    older.AddTool("T", MakeEndMill()); // changed
    move(-50, 50);
    EXPECT_EQ(older.Check(), hit);
}

// What can't be swept is tried at places on the way. The objects, which other checkers share, stay where they
// are.
TEST(OlderFacade, FallsBackToPlacesOnTheWay) {
    const auto tool = cc::CreateToolObjects(MakeEndMill(), "T", 0.01, 0.01, false, false, {0.5, 2, 6});
    const auto object = tool.objects.at("T");
    const auto cube = cc::CreateFromShape(MakeBox(3, 40, 40), "B");
    // The tool waits at x = -30, away from the box, which reaches 1.5 to either side of the
    // origin.
    object->placement = qxMatrix<double, 4, 4>::CreateTranslation({-30, 0, 0});
    object->Update();
    const auto check = [&](const std::vector<double>& thresholds, double first, double last, double height) {
        qxStaticCollisionChecker checker(object, cube, tool.thresholdObjects.at("T"), 0.01,
                                         ProximityThresholdFactory::Create(thresholds));
        std::vector<Matrix> places;
        for (double x = first; x <= last; ++x) places.push_back(At(x, 0, height));
        qxInterpolationChecker interpolation(places);
        checker.Accept(interpolation);
        // Asked after the places have been tried. It would find something if the shared object had
        // been left at one of the places that collide.
        EXPECT_FALSE(checker.Check(false));
        Strings log;
        qxCollisionCheck facade(0.01, {0.5, 2, 6}, false, false, 0, false);
        facade.RegisterNotificationHandler(qxCollisionCheck::HandlerPtr(new Listener(log)), false);
        // A result exists only if something was found. The facade has no objects of its own here;
        // it serves as a visitor that turns the result into an event for the listener.
        if (interpolation.GetResult()) interpolation.GetResult()->AcceptVisitor(facade);
        // Exactly one character stands before the verb in this log, and substr drops it.
        return log.empty() ? std::string() : log.front().substr(1);
    };
    EXPECT_EQ(check({}, -30, 30, -30), " collides 3"); // nothing is left of the flutes 6 deep
    // The tip passes 10 above the top of the box at 20. Without a threshold that is nothing to
    // report.
    EXPECT_EQ(check({}, -30, 30, 30), "");
    // The tip is 2 above the box, within both 10 and 3; the narrower threshold, zone 1, is the one
    // reported.
    EXPECT_EQ(check({10, 3}, -30, 30, 22), " nears 3 zone 1");
    // The way ends at x = -10, where the flutes and shank reach to -5 and the box begins at -1.5.
    // The gap of 3.5 is more than 3 but less than 10.
    EXPECT_EQ(check({10, 3}, -30, -10, -30), " nears 10 zone 0");
}

TEST(OlderFacade, GradesTheDepthFromAnyThresholdOn) {
    const auto tool = cc::CreateToolObjects(MakeEndMill(), "T", 0.01, 0.01, false, false, {0.5, 2, 4});
    const auto threshold = ProximityThresholdFactory::Create(3.0);
    qxStaticCollisionChecker checker(tool.objects.at("T"), cc::CreateFromShape(MakeBall(5), "B"),
                                     tool.thresholdObjects.at("T"), 0.01, threshold);
    EXPECT_EQ(checker.GetTolerance(), 0.01);
    EXPECT_EQ(checker.GetProximityThreshold().Get(), threshold.Get());
    const auto place = [&](double x) {
        checker.SetPlacements({}, qxMatrix<double, 4, 4>::CreateTranslation({x, 0, 10}));
    };
    // The tool's radius of 5 and the ball's of 5 make 10, so at a distance of 7 they overlap by 3.
    // That lies between the depths 2 and 4, which become the event's margins, whichever of the two
    // starting indices is used.
    place(7); // 3 deep
    for (const std::size_t start : {0, 2}) {
        const auto event = checker.DepthCheck(start);
        ASSERT_TRUE(event);
        EXPECT_EQ(dynamic_cast<const qxVemoCollisionEvent&>(*event).GetLeftMargin(), 2);
        EXPECT_EQ(dynamic_cast<const qxVemoCollisionEvent&>(*event).GetRightMargin(), 4);
        EXPECT_EQ(event->GetSecondObjectId(), "B");
    }
    // With three additional depths the index 3 is still accepted and finds nothing at this
    // overlap; 4 is past the end and throws.
    EXPECT_FALSE(checker.DepthCheck(3));
    EXPECT_EQ(MessageOf([&] { checker.DepthCheck(4); }),
              "Invalid additional depth threshold index specified");
    // The radii and the threshold of 3 add up to 13, so 12.9 is just within it and 13.1 just
    // outside.
    place(12.9);
    EXPECT_TRUE(checker.Check(true));
    place(13.1);
    EXPECT_FALSE(checker.Check(true));
}

TEST(OlderFacade, PairsFollowTheirObjects) {
    OlderSession older({}, true, false, 0);
    qxCollisionCheck& facade = older.facade;
    const Strings none;
    Point point;
    older.AddTool("T", MakeEndMill());
    facade.AddObject("M", MakeCubeMesh(2));
    facade.AddCollisionPair("M", "T", DefaultThreshold);
    facade.AddCollisionPair("T", "M", DefaultThreshold); // the same one
    EXPECT_EQ(facade.GetCollisionPairs().size(), 1u);
    facade.ObjectChanged("T", At(20));
    EXPECT_EQ(older.Check(), none);
    // The new cube reaches to 20, where the tool's axis is. The pair still exists after the object
    // has been replaced.
    facade.AddObject("M", MakeCubeMesh(40));
    facade.ObjectChanged("T", At(20));
    EXPECT_EQ(older.Check(), Strings{"M/T collides 0"});
    EXPECT_EQ(older.Check(true), Strings{"M/T collides 0"});
    // The tool begins at x = 15, so the ball of 5 is clear of it. The ball of 25 that follows
    // isn't.
    facade.AddObject("M", MakeBall(5)); // no mesh any more
    EXPECT_EQ(older.Check(), none);
    facade.AddObject("M", MakeBall(25));
    EXPECT_EQ(older.Check(), Strings{"M/T collides 0"});

    facade.EnableCollisionPair("T", "M", false);
    EXPECT_EQ(older.Check(), none);
    facade.EnableObject("M", false);
    // Pair and object are switched separately, and the pair is checked only while both are on.
    facade.EnableCollisionPair("T", "M", true);
    EXPECT_EQ(older.Check(), none);
    facade.EnableObject("M", true);
    EXPECT_EQ(older.Check().size(), 1u);
    using Pairs = std::list<qxCollisionCheck::ObjectPair>;
    // The pair comes back with its names in the order of the first adding, whichever name it is
    // asked for by.
    EXPECT_EQ(facade.RemoveCollisionPairsInvolvingGivenObject("T"), (Pairs{{"M", "T"}}));
    EXPECT_FALSE(facade.IsCollisionPairAdded("M", "T"));

    // A pair of an object with itself is kept in the list like any other, though the check that
    // follows reports nothing for it.
    facade.AddCollisionPairs({{"T", "M"}, {"M", "M"}});
    EXPECT_EQ(facade.GetCollisionPairs().size(), 2u);
    EXPECT_EQ(older.Check(true).size(), 1u); // nothing collides with itself
    facade.RemoveCollisionPair("M", "M");
    EXPECT_EQ(facade.GetCollisionPairs().size(), 1u);
    // Removing an object takes its pairs with it.
    facade.RemoveObject("M");
    EXPECT_TRUE(facade.GetCollisionPairs().empty());
    EXPECT_FALSE(facade.IsObjectAdded("M"));
    EXPECT_TRUE(facade.IsTool("T"));
    facade.AddObject("M", MakeBall(25));
    facade.AddCollisionPair("M", "T", DefaultThreshold);
    EXPECT_EQ(older.Check().size(), 1u);
    // An empty tool leaves the name known but without a shape: it is no longer a tool and has no
    // components. The pair stays, because a tool added later under this name collides again below.
    older.AddTool("T", {}); // taken out of its holder
    EXPECT_EQ(older.Check(), none);
    EXPECT_FALSE(facade.IsTool("T"));
    EXPECT_FALSE(facade.HasComponents("T"));
    EXPECT_TRUE(facade.IsObjectAdded("T"));
    facade.ObjectChanged("M", At(1));
    // With nothing to measure against, the distance is this huge number and no exception is
    // thrown.
    EXPECT_EQ(facade.GetDistance("M", "T", point, point), 1e308);
    facade.AddObject("M", MakeBall(24));
    older.AddTool("T", MakeEndMill()); // another one
    EXPECT_EQ(older.Check(), Strings{"M/T collides 0"});
    facade.Reset();
    EXPECT_FALSE(facade.IsObjectAdded("T"));
}

TEST(OlderFacade, IgnoredPartsAndThresholdsReachEitherOrderAndMode) {
    for (const bool toolFirst : {true, false})
        for (const bool dynamic : {true, false}) {
            OlderSession older({}, dynamic, true, 0);
            qxCollisionCheck& facade = older.facade;
            older.AddTool("T", MakeEndMill());
            facade.AddObject("M", MakeCubeMesh(10));
            facade.AddCollisionPair(toolFirst ? "T" : "M", toolFirst ? "M" : "T", DefaultThreshold);
            // The cube reaches from 15 to 25 in height and the flutes end at 20, so flutes and
            // shaft are both hit and give one event each.
            facade.ObjectChanged("M", At(0, 0, 20)); // across the flutes' end
            EXPECT_EQ(older.Check().size(), 2u);
            // The flags follow the order of the names in the call, not that of the pair: first the
            // parts ignored on T, then those on M.
            facade.SetIgnoreObjectParts("T", "M", cadcam::qxCuttingPartFlag, 0);
            const Strings shaft = older.Check();
            ASSERT_EQ(shaft.size(), 1u);
            EXPECT_NE(shaft.front().find("Shaft Part"), std::string::npos);
            // Names and flags are both swapped. The new flags replace the earlier ones, so the
            // flutes are heard again and the shaft is not.
            facade.SetIgnoreObjectParts("M", "T", 0, cadcam::qxNonCuttingPartFlag);
            EXPECT_NE(older.Check().front().find("Flute Part"), std::string::npos);

            facade.ObjectChanged("M", At(15, 0, 10), At(15, 0, 10)); // 5 beside the flutes
            EXPECT_TRUE(older.Check().empty());
            // The gap is 15 - 5 - 5 = 5, so a threshold of 6 reports it.
            facade.SetProximityThreshold("T", "M", std::vector{6.0});
            EXPECT_EQ(older.Check().size(), 1u);
            Point onTool, onMesh;
            EXPECT_NEAR(facade.GetDistance("T", "M", onTool, onMesh), 5, 1e-6);
            EXPECT_NEAR(onTool.x, 5, 1e-6);
            EXPECT_NEAR(onMesh.x, 10, 1e-6);
            // With the names swapped the points swap as well; each stays with its own object.
            facade.GetDistance("M", "T", onMesh, onTool);
            EXPECT_NEAR(onTool.x, 5, 1e-6);
        }
}

TEST(OlderFacade, PartsHaveThresholdsOfTheirOwn) {
    OlderSession older({}, false, false, 5);
    qxCollisionCheck& facade = older.facade;
    facade.GetProximityDetectionParameters()->perToolPartThresholds = true;
    facade.SetProximityDetectionParameters(
        qxCollisionCheck::ParametersPtr(facade.GetProximityDetectionParameters()));
    // The session was set up without components; thresholds per part turn them on.
    EXPECT_TRUE(facade.IsComponentsCheckingEnabled());
    older.AddTool("T", MakeEndMill());
    facade.AddObject("M", MakeBox(2, 2, 200));
    facade.AddCollisionPair("T", "M", DefaultThreshold);
    // The box reaches 1 from its centre and the shaft 5, so the gap to the shaft is 0.1. The
    // holder, with its radius of 25, is hit.
    facade.ObjectChanged("M", At(6 + 0.1));
    EXPECT_EQ(older.Check(), (Strings{"T (Holder Part)/M collides 0", "T (Shaft Part)/M nears 0 zone -1"}));
    // The holder's 25 and the box's 1 make 26, which leaves a gap of 1.9, within the holder's own
    // threshold of 2.
    facade.ObjectChanged("M", At(26 + 1.9));
    EXPECT_EQ(older.Check(), Strings{"T (Holder Part)/M nears 2 zone -1"});
    facade.SetProximityThreshold("T", "M", DefaultThreshold);
    // With the pair's threshold set explicitly to the default one, the facade's 5 replaces the
    // holder's 2, so a gap of 4.9 is heard.
    facade.ObjectChanged("M", At(26 + 4.9));
    EXPECT_EQ(older.Check(), Strings{"T (Holder Part)/M nears 5 zone -1"});
}

// Pairs of one tool share its objects.
TEST(OlderFacade, ThreadsHearTheSameInTheSameOrder) {
    constexpr int objects = 60;
    std::mt19937 random(3);
    OlderSession older({0.5, 2}, true, true, 3);
    qxCollisionCheck& facade = older.facade;
    older.AddTool("T", MakeEndMill());
    for (int i = 0; i < objects; ++i) {
        const qxstring id(std::to_string(i));
        // Meshes and balls take turns, so that both kinds are among the pairs that run in
        // parallel.
        if (i % 2)
            facade.AddObject(id, MakeCubeMesh(float(2 + i % 7)));
        else
            facade.AddObject(id, MakeBall(2 + i % 7));
        facade.AddCollisionPair("T", id, DefaultThreshold);
    }
    std::size_t events = 0;
    for (int k = 0; k < 20; ++k) {
        for (int i = 0; i < objects; ++i)
            facade.ObjectChanged(qxstring(std::to_string(i)), MakePlacement(random, 30));
        facade.ObjectChanged("T", MakePlacement(random, 10));
        // The run with a single check at a time gives the reference, including the order of
        // events.
        facade.SetMaxNumberOfParallelChecks(1);
        ASSERT_EQ(facade.GetRequiredNumberOfThreads(), 1);
        facade.RunCheckOnSeparateThread(false);
        const Strings expected = older.Check(k % 2);
        events += expected.size();
        facade.SetMaxNumberOfParallelChecks(4);
        // The machine's processor count limits the number, so on a small machine fewer than 4
        // threads are expected.
        ASSERT_EQ(facade.GetRequiredNumberOfThreads(), std::min(omp_get_num_procs(), 4));
        facade.RunCheckOnSeparateThread(true);
        facade.SetProximityThreshold("T", "1", DefaultThreshold); // looks again
        EXPECT_EQ(older.Check(k % 2), expected);
        // Without this setting the events may arrive in any order, so they are sorted before the
        // comparison.
        facade.ThreadSafeNotification(false);
        Strings unordered = older.Check(k % 2), sorted = expected;
        std::ranges::sort(unordered);
        std::ranges::sort(sorted);
        EXPECT_EQ(unordered, sorted);
        facade.ThreadSafeNotification(true);
    }
    EXPECT_GT(events, 100u);
}

TEST(OlderFacade, Refuses) {
    OlderSession older({}, false, false, 0);
    qxCollisionCheck& facade = older.facade;
    facade.AddObject("A", MakeBall(1));
    // An object without a shape is accepted and counts as added.
    facade.AddObject("B", qxAutoPointer<qx3dShape<double>>());
    EXPECT_TRUE(facade.IsObjectAdded("B"));
    // A pair with a shapeless object is dropped without an exception, while one with an unknown
    // name is refused below.
    facade.AddCollisionPair("A", "B", DefaultThreshold); // has nothing to check yet
    EXPECT_FALSE(facade.IsCollisionPairAdded("A", "B"));
    Point point;
    using Exception = qxVemoCollisionCheckException;
    EXPECT_EQ(Thrown([&] { facade.AddCollisionPair("A", "C", DefaultThreshold); }).code,
              Exception::InvalidCollisionPair);
    EXPECT_EQ(Thrown([&] { facade.GetDistance("A", "C", point, point); }).code,
              Exception::ObjectDoesNotExist);
    // Both objects exist here, so the missing pair is what gets reported. An unknown name has a
    // code of its own.
    EXPECT_EQ(Thrown([&] { facade.GetDistance("A", "B", point, point); }).code, Exception::NoCollisionPair);
    EXPECT_EQ(MessageOf([&] { facade.SetProximityThreshold("A", "B", DefaultThreshold); }),
              "Given collision pair for setting proximity threshold does not exist!");
    EXPECT_EQ(MessageOf([&] { facade.SetIgnoreObjectParts("A", "B", 1, 0); }),
              "Given collision pair for setting ignore object parts does not exist!");
    // A placement that isn't a number must be refused with some message; which one is left open.
    EXPECT_NE(MessageOf([&] { facade.ObjectChanged("A", At(NAN)); }), "");
}

TEST(OlderFacade, NamesPartsThatAreTooThinToBeChecked) {
    for (const bool components : {true, false}) {
        OlderSession older({0.5}, false, components, 0);
        older.AddTool("T", MakeEndMill(0.015));
        // Read straight from the log, since a check would clear it. The parts are named even when
        // components aren't checked separately.
        EXPECT_EQ(older.log, Strings{"T lacks T (Flute Part) T (Shaft Part)"});
        older.AddTool("T", MakeEndMill());
        // A tool of normal size gives an event with an empty list, which tells the listener that
        // nothing is lacking any more.
        EXPECT_EQ(older.log.back(), "T lacks");
        older.AddTool("T", MakeEndMill(0.015));
        older.facade.AddObject("M", MakeBox(2, 2, 200));
        older.facade.AddCollisionPair("T", "M", DefaultThreshold);
        // The box reaches up to 100 and so crosses the holder, which is at 60 to 90. The thin
        // parts give no event.
        EXPECT_EQ(older.Check().size(), 1u); // the holder
    }
}

// Only bodies of revolution can be swept.
TEST(OlderFacade, FollowsTurningToolsOnTheirWay) {
    const Tool insert(new cadcam::qxRoundTurningTool(cadcam::CreateDefaultTurningHolder(6, Metric), 3, 10));
    OlderSession older({0.5}, true, false, 0);
    older.AddTool("T", insert);
    older.facade.AddObject("M", MakeCubeMesh(10));
    older.facade.AddCollisionPair("M", "T", DefaultThreshold);
    // Both ends are clear of the cube around the origin, so a hit can come only from the way
    // between them.
    older.facade.ObjectChanged("T", At(-50), At(50));
    EXPECT_EQ(older.Check(), Strings{"M/T collides 2"});
    EXPECT_EQ(older.Check(true), Strings());
    // From (50, 0) to (50, 50) the tool stays away from the cube.
    older.facade.ObjectChanged("T", At(50, 50));
    EXPECT_EQ(older.Check(), Strings());

    OlderSession split({0.5}, false, true, 0);
    split.AddTool("T", insert);
    EXPECT_TRUE(split.facade.HasComponents("T"));
    // The slab is far wider than the tool, so insert and holder are both hit and show up as
    // separate parts.
    split.facade.AddObject("M", MakeBox(200, 200, 20));
    split.facade.AddCollisionPair("T", "M", DefaultThreshold);
    EXPECT_EQ(split.Check(), (Strings{"T (Flute Part)/M collides 2", "T (Holder Part)/M collides 2"}));
}
