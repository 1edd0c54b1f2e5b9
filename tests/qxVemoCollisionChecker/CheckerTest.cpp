/*
 * Runs whole checks through the checker's interface and compares the written events with gaps that
 * are known from the geometry or measured. A test adds objects, then pairs, moves something and
 * checks, often several times in one session, since what is remembered from one check must not
 * survive a change. Shapes of edge 2 or radius 1 begin around the origin, so two of them with
 * centres 2 + g apart along x leave a gap of g. Tools get stacked cubes as their parts, and that
 * replacement has to be in place before the tool is added.
 */
#include "tests/qxVemoCollisionChecker/CheckerFixture.h"
#include "tools/qxDrills.h"

#include <algorithm>
#include <functional>
#include <random>

using namespace checkertest;

namespace {

// Joins the message and its causes with '|', as in "Invalid collision pair|A, B". A call that
// throws nothing gives an empty text, and anything other than a qxException passes through to the
// test.
template<class F> std::string MessageOf(const F& call) {
    try {
        call();
    } catch (const qxException& e) {
        std::string text = ToAnsi(e.GetMessage());
        for (const auto& cause : e.GetInnerExceptions()) text += '|' + ToAnsi(cause.message);
        return text;
    }
    return "";
}

// Both have edge 2 and the same centre, so they collide until one is moved. One is a shape and the
// other a mesh, which takes both kinds through the same check.
void AddPairOfBoxes(qxVemoCollisionChecker& checker) {
    checker.AddObject("A", MakeBox(2, 2, 2));
    checker.AddObject("B", MakeCubeMesh(2));
    checker.AddCollisionPair("A", "B");
}

class StubTool : public qxTool {
public:
    StubTool() : qxTool(measures::qxMetric) {}
    void Scale(std::int32_t, const double&) override {}
    // Throws an int, which MessageOf doesn't catch, so a test in which the checker asks the tool
    // for its own geometry fails at once.
    const cadcam::qxHolderDefinition<double>& GetHolder() const override { throw 0; }
    const cadcam::qxArborDefinition<double>& GetArbor() const override { throw 0; }
    cadcam::qx3dBoundingBox<double> GetBoundingBox(cadcam::qxToolPartFlags) const override { return {}; }
    void Accept(cadcam::qxToolBranchVisitor&) const override {}
    void Accept(cadcam::qxToolVisitor&) const override {}
};

// Four cubes of edge 2 on top of each other, the first around the origin; smaller by the depth on each side.
class StackOfCubes : public col::core::qxColToolCreationMethod {
public:
    std::vector<col::core::qxColPart> CreateParts(const col::core::qxColToolRequest& request) override {
        std::vector<col::core::qxColPart> parts;
        for (std::uint8_t kind = 1; kind <= lastKind; ++kind) {
            // A selector of zero asks for all parts, any other value for the part of that kind
            // alone.
            if (request.selector && request.selector != kind) continue;
            // The centres stay at z = 0, 2, 4 and 6 whatever the depth is. A depth of 0.1 gives
            // cubes of edge 1.8, so neighbours that touched are then 0.2 apart.
            const double edge = 2 - 2 * request.depth;
            const cadcam::qxBox<double> box(MakePoint(0, 0, 2 * (kind - 1)), edge, edge, edge,
                                            MakePoint(0, 0, 1), 0);
            parts.push_back({solid::qxCollSolidObjectFactory().CreateFrom3dObject(box, qxstring()), kind});
        }
        return parts;
    }
    // A smaller number leaves out the upper cubes, as if the tool had no such parts.
    int lastKind = 4;
};

const qxAutoPointer<const qxTool> tool(new StubTool);

StackOfCubes& UseStubTools(Session& session) {
    auto method = std::make_unique<StackOfCubes>();
    StackOfCubes& cubes = *method;
    // Takes the place of the last method in the list. Moving the pointer doesn't move the object,
    // so the returned reference stays good while the session keeps the method; settings such as
    // lastKind are made through it before a tool is added.
    session.Impl().toolMethods.back() = std::move(method);
    return cubes;
}

} // namespace

TEST(Checker, ReportsCollisionsAndForgetsThemWhenObjectsPart) {
    Session session(0.01, 0.0, false, "");
    AddPairOfBoxes(session.checker);
    EXPECT_EQ(session.Check(), Strings{"A/B collides 0"});
    EXPECT_EQ(session.Check(), Strings{"A/B collides 0"}); // from memory
    // A gap of 0.001 ends the remembered collision, and an overlap of 0.001 below brings it back.
    session.checker.ObjectChanged("A", At(2.001));
    EXPECT_EQ(session.Check(), Strings());
    session.checker.ObjectChanged("A", At(1.999));
    EXPECT_EQ(session.Check(), Strings{"A/B collides 0"});
    session.checker.EnableObject("B", false);
    EXPECT_EQ(session.Check(), Strings());
    session.checker.EnableObject("B", true);
    // B is enabled again by now, so only the switched off pair can keep this check silent.
    session.checker.EnableCollisionPair("A", "B", false);
    EXPECT_EQ(session.Check(), Strings());
    session.checker.Reset();
    EXPECT_FALSE(session.checker.IsObjectAdded("A"));
    EXPECT_EQ(session.Check(), Strings());
}

// A placement may shrink its object, but never the distance that the host asked for.
TEST(Checker, KeepsTheDistancesOfScaledObjects) {
    Matrix smaller;
    for (int i = 0; i < 3; ++i) smaller(i, i) = 0.5f;
    for (const bool isMesh : {false, true})
        for (const char* scaled : {"A", "B"}) {
            Session session(0.01, 0.0, false, "");
            for (const char* id : {"A", "B"})
                isMesh ? session.checker.AddObject(id, MakeCubeMesh(2))
                       : session.checker.AddObject(id, MakeBox(2, 2, 2));
            session.checker.AddCollisionPair("A", "B", {2.0});
            for (const double gap : {0.5, 1.9, 2.1, 5.0}) {
                // The scaled object reaches 0.5 from its centre and the other one 1, so centres
                // 1.5 + gap apart leave exactly the gap. If the distance of 2 shrank with the
                // object to 1, the gap of 1.9 would be missed.
                session.checker.ObjectChanged(scaled, At(1.5 + gap) * smaller);
                EXPECT_EQ(session.Check().size(), gap < 2) << isMesh << scaled << gap;
            }
        }
}

// Long thin objects beside their origins, whose boxes say little about them when they are turned.
TEST(Checker, FindsWhatIsNearHoweverItIsTurned) {
    constexpr double distance = 3;
    constexpr float size = 20;
    Session session(0.01, distance, false, "");
    for (const auto& [id, shift] : {std::pair("A", 15), {"B", -4}}) {
        // A bar of 30 by 2 turned by 45 degrees in its plane fills an upright box of about 22.6 by
        // 22.6, so two such boxes can overlap deeply while the bars are far apart.
        const auto bar = new cadcam::qxBox<double>(MakePoint(shift, 3, 0), 30, 2, 0.5, MakePoint(0, 0, 1), 0);
        session.checker.AddObject(id, qxAutoPointer<qx3dShape<double>>(bar));
    }
    session.checker.AddCollisionPair("A", "B");
    std::mt19937 random(1);
    std::uniform_real_distribution<float> unit(-1, 1);
    for (int i = 0; i < 20000; ++i) {
        // Changes after every two steps, so that both A and B get flat and tilted placements. The
        // axis keeps its z of 1 and can be normalized even when the tilt is 0.
        const float tilt = float(i / 2 % 2); // in half of the cases they lie flat
        const qxTPoint3d<float> axis(tilt * unit(random), tilt * unit(random), 1);
        Matrix placement = Matrix::CreateRotationDeg(axis.GetNormalized(), 180 * unit(random));
        placement.SetTranslation({size * unit(random), size * unit(random), size * unit(random)});
        // One object moves per step and the other stays where an earlier step put it, so each
        // check has to combine a new placement with an old one.
        session.checker.ObjectChanged(i % 2 ? "A" : "B", placement);
        // The measured distance serves as the reference for the check. Within 0.001 of the limit,
        // rounding may decide either way, so those placements are skipped.
        const double gap = session.checker.GetSpatialInformation("A", "B").distance;
        if (std::abs(gap - distance) < 1e-3) continue;
        ASSERT_EQ(session.Check().size(), gap < distance) << gap;
    }
}

TEST(Checker, FindsTheNarrowestThresholdOnEveryWay) {
    Session session(0.01, 0.0, false, "");
    AddPairOfBoxes(session.checker);
    // The zone is the place in this list as given, not in order of size: 2 is zone 0, 5 is zone 1
    // and 1 is zone 2.
    session.checker.SetSafetyDistances("A", "B", std::vector<double>{2, 5, 1});
    // Gives the first event as text, or an empty one if there was none.
    const auto at = [&](double gap) {
        session.checker.ObjectChanged("A", At(2 + gap));
        const Strings events = session.Check();
        return events.empty() ? "" : events[0];
    };
    std::mt19937 random(1);
    for (int i = 0; i < 200; ++i) {
        // The gaps jump up and down at random, so each answer has to be right whatever the pair's
        // last state was. A gap of 1.5 lies within 5 and 2 but not within 1, and the narrowest
        // that holds is 2, zone 0.
        const double gap = std::uniform_real_distribution(-1.0, 6.0)(random);
        EXPECT_EQ(at(gap), gap > 5   ? ""
                           : gap > 2 ? "A/B nears 5 zone 1"
                           : gap > 1 ? "A/B nears 2 zone 0"
                           : gap > 0 ? "A/B nears 1 zone 2"
                                     : "A/B collides 0")
            << gap;
    }
    // Leaves the pair within the threshold of 5, so there is a remembered state when the
    // thresholds are taken away.
    at(3);
    session.checker.SetSafetyDistances("A", "B", std::vector<double>());
    EXPECT_EQ(session.Check(), Strings()); // and not the collision of a threshold that is gone
}

TEST(Checker, FindsThresholdsThatReachFartherOnOneAxisOnly) {
    Session session(0.01, 0.0, false, "");
    AddPairOfBoxes(session.checker);
    // Each point holds one distance per axis. The pair is near a zone only if the gap keeps within
    // it on all three axes.
    session.checker.SetSafetyDistances("A", "B", std::vector<qxTPoint3d<double>>{{9, 2, 2}, {2, 2, 8}});
    for (const double before : {0, 50}) { // in the other box, or far away
        const auto checkAt = [&](const Matrix& placement) {
            // The check in between makes the checker remember a known state, colliding at 0 or far
            // off at 50, before the placement in question is tried.
            session.checker.ObjectChanged("A", At(before));
            session.Check();
            session.checker.ObjectChanged("A", placement);
            return session.Check();
        };
        EXPECT_EQ(checkAt(At(7)), Strings{"A/B nears 9 zone 0"});
        // The gap along y is 5, more than the 2 that both zones allow there.
        EXPECT_EQ(checkAt(At(0, 7)), Strings());
        // The gap of 5 along z is within the 8 of zone 1. The event still says 2, which is the
        // zone's distance along x.
        EXPECT_EQ(checkAt(At(0, 0, 7)), Strings{"A/B nears 2 zone 1"});
    }
}

TEST(Checker, GivesTheSameEventsForAnyNumberOfThreads) {
    const auto run = [](int threads, bool ownThread) {
        Session session(0.01, std::set<double>(), 0.5, false, "");
        session.checker.SetMaxNumberOfParallelChecks(threads);
        if (ownThread) session.checker.RunCheckOnSeparateThread(true);
        constexpr int count = 40;
        // Even numbers are balls and odd ones cubes, so the pairs mix both kinds.
        const auto id = [](int i) { return qxstring("O" + std::to_string(i)); };
        for (int i = 0; i < count; ++i) {
            if (i % 2)
                session.checker.AddObject(id(i), MakeCubeMesh(2));
            else
                session.checker.AddObject(id(i), MakeBall(1));
            // A pair needs both of its objects, so each new object is paired with those before it,
            // which makes 780 pairs in all.
            for (int j = 0; j < i; ++j)
                session.checker.AddCollisionPair(id(j), id(i),
                                                 std::vector<qxTPoint3d<double>>{{0.1, 0.8, 0.3}});
        }
        Strings all;
        // The fixed seed gives each run the same placements; without it the lists couldn't be
        // compared.
        std::mt19937 random(5);
        std::uniform_real_distribution<float> place(-8, 8);
        for (int step = 0; step < 10; ++step) {
            for (int i = 0; i < count; ++i) {
                Matrix m = Matrix::CreateRotationDeg({0, 0, 1}, 10 * place(random));
                // Values in braces are evaluated from left to right, so the random numbers reach
                // x, y and z in the same order everywhere.
                m.SetTranslation({place(random), place(random), place(random)});
                session.checker.ObjectChanged(id(i), m);
            }
            Strings events = session.Check();
            // Sorted within a step, so the order of events in one check doesn't matter here, but
            // an event that moves to another step does.
            std::sort(events.begin(), events.end());
            all.insert(all.end(), events.begin(), events.end());
        }
        // The team stays at four however many threads are allowed: 1 gives 1 and 8 gives 4.
        EXPECT_EQ(session.Impl().teamSize, std::min(threads, 4));
        return all;
    };
    const Strings expected = run(1, false);
    // Makes sure that the comparison below isn't one of nearly empty lists.
    EXPECT_GT(expected.size(), 50u);
    EXPECT_EQ(run(8, false), expected);
    EXPECT_EQ(run(8, true), expected);
}

TEST(Checker, KeepsPairsWhenObjectsComeLate) {
    Session session(0.01, 0.0, false, "");
    auto& checker = session.checker;
    // A null mesh reserves the id and its kind. The object can be paired and placed, but takes
    // part in no collision until its mesh is added.
    checker.AddObject("A", qxAutoPointer<qxTMesh<float>>());
    EXPECT_TRUE(checker.IsMesh("A"));
    checker.AddObject("B", MakeBall(1));
    checker.AddCollisionPair("A", "B", 10.0);
    checker.AddCollisionPair("A", "B", {1.0, 3.0}); // instead
    checker.ObjectChanged("A", At(4));
    EXPECT_EQ(session.Check(), Strings());
    // The placement given before the mesh still holds: the cube spans 3 to 5 in x and the ball
    // ends at 1, so the gap is 2, within 3 but not within 1.
    checker.AddObject("A", MakeCubeMesh(2));
    EXPECT_EQ(session.Check(), Strings{"A/B nears 3 zone 1"});
    // The same distances in another order: 3 is now first, so the event names zone 0.
    checker.SetSafetyDistances("A", "B", {3.0, 1.0});
    EXPECT_EQ(session.Check(), Strings{"A/B nears 3 zone 0"});
    checker.ObjectChanged("A", At(6));
    EXPECT_EQ(session.Check(), Strings());
    checker.ObjectChanged("A", At(4));
    // At this place a cube of edge 20 would swallow the ball, so the unchanged event shows that
    // the first mesh was kept.
    checker.AddObject("A", MakeCubeMesh(20)); // too late: the id is taken
    EXPECT_EQ(session.Check(), Strings{"A/B nears 3 zone 0"});
    // Replaces the distances of the existing pair. The gap of 2 is more than 1, so nothing is
    // reported, and the list below still has one pair.
    checker.AddCollisionPair("B", "A", 1.0); // the same pair again
    EXPECT_EQ(session.Check(), Strings());
    EXPECT_EQ(checker.GetCollisionPairs("B", false).size(), 1u);
    // Takes the pairs of A along, and a new pair with the missing id is refused.
    checker.RemoveObject("A");
    EXPECT_TRUE(checker.GetCollisionPairs("B", false).empty());
    EXPECT_EQ(MessageOf([&] { checker.AddCollisionPair("A", "B"); }), "Invalid collision pair|A, B");
}

TEST(Checker, TellsHowFarAPairIsApart) {
    Session session(0.01, 0.0, false, "");
    auto& checker = session.checker;
    AddPairOfBoxes(checker);
    // The faces are at x = 1 and x = 4, and the shift of 0.5 in y keeps them opposite each other.
    // Many points are then equally near, so only their x is compared.
    checker.ObjectChanged("B", At(5, 0.5));
    const auto found = checker.GetSpatialInformation("A", "B");
    EXPECT_NEAR(found.distance, 3, 1e-6);
    EXPECT_NEAR(found.firstPoint.x, 1, 1e-6);
    EXPECT_NEAR(found.secondPoint.x, 4, 1e-6);
    // Unlike adding a pair, this question depends on the order of the two ids.
    EXPECT_EQ(MessageOf([&] { checker.GetSpatialInformation("B", "A"); }),
              "No collision pair defined for the given objects|B, A");
    EXPECT_EQ(MessageOf([&] { checker.GetSpatialInformation("X", "Y"); }),
              "Specified object does not exist|X");
    checker.EnableObject("A", false);
    EXPECT_EQ(MessageOf([&] { checker.GetSpatialInformation("A", "B"); }),
              "Can not retrieve distance for inactive object pair|A, B");
}

TEST(Checker, SimulatesMotionStepByStep) {
    using Steps = std::vector<std::vector<qxVemoCollisionChecker::DecoratedMatrix>>;
    Session session(0.01, 0.0, false, "");
    AddPairOfBoxes(session.checker);
    // The first step moves A twice, with gaps of 7 and 3 left. Only the second step, with A at 1,
    // collides.
    const Steps steps{{{"A", At(9)}, {"A", At(5)}}, {{"A", At(1)}}, {{"A", At(7)}}};
    int last = -1;
    EXPECT_FALSE(session.checker.SimulateMotion({}, {true}, last));
    EXPECT_EQ(last, -1);
    // With true the run ends at the first step that collides, and last holds its index, 1.
    EXPECT_TRUE(session.checker.SimulateMotion(steps, {true}, last));
    EXPECT_EQ(last, 1);
    // SimulateMotion is called past Session::Check, so the log still holds the events of the run
    // before.
    session.log.clear();
    // With false the run goes on to step 2. The collision on the way is written down, but the
    // result is that of the last step, which has none.
    EXPECT_FALSE(session.checker.SimulateMotion(steps, {false}, last));
    EXPECT_EQ(last, 2);
    EXPECT_EQ(session.log, Strings{"A/B collides 0"});
    session.checker.ObjectChanged("A", At(0));
    EXPECT_EQ(session.checker.CheckCollisionForObject("B", false).size(), 1u);
    // An unknown id gives an empty list here instead of an exception.
    EXPECT_TRUE(session.checker.CheckCollisionForObject("unknown", false).empty());
}

// A step of the host's kinematics that fails must not switch the check off in silence.
TEST(Checker, RefusesNumbersThatArentFinite) {
    Session session(0.01, 0.0, false, "");
    qxVemoCollisionChecker& checker = session.checker;
    AddPairOfBoxes(checker);
    Matrix broken = At(1);
    // The argument is just above 1, where acos has no value and gives NaN, as rounding in an
    // angle's calculation easily does.
    broken(1, 2) = std::acos(1.0000001f);
    int last = 0;
    const double infinity = std::numeric_limits<double>::infinity();
    EXPECT_EQ(MessageOf([&] { checker.ObjectChanged("A", broken); }),
              "The placement of A: numbers have to be finite");
    EXPECT_NE(MessageOf([&] { checker.ObjectChanged("A", broken, At(0)); }), "");
    // The good first step mustn't remain either: with A at 9 the check at the end would find
    // nothing.
    EXPECT_NE(MessageOf([&] { checker.SimulateMotion({{{"A", At(9)}}, {{"A", broken}}}, {}, last); }), "");
    EXPECT_NE(MessageOf([&] { checker.SetSafetyDistances("A", "B", {infinity}); }), "");
    EXPECT_NE(MessageOf([&] { checker.AddCollisionPair("A", "B", -infinity); }), "");
    EXPECT_NE(MessageOf([&] { checker.SetCollisionDetectionTolerance(std::nan(""), {}); }), "");
    EXPECT_NE(MessageOf([&] { qxVemoCollisionChecker(infinity, 0.0, false, ""); }), "");
    for (const auto& shape : {MakeBall(std::nan("")), MakeBall(infinity), MakeBox(1, -infinity, 1)})
        EXPECT_EQ(MessageOf([&] { checker.AddObject("C", shape); }),
                  "The shape: numbers have to be finite|C");
    EXPECT_EQ(session.Check(), Strings{"A/B collides 0"}); // where it stood
}

TEST(Checker, NamesWhatItRefuses) {
    Session session(0.01, 0.0, false, "");
    // A mesh without triangles is refused, while a null pointer to a mesh is accepted as an object
    // that comes later.
    const qxAutoPointer<qxTMesh<float>> empty(new qxTMesh<float>(measures::qxMetric));
    EXPECT_EQ(MessageOf([&] { session.checker.AddObject("door", empty); }),
              "An empty mesh was passed for cadcam to solid conversion|door");
    const qxAutoPointer<const qxTool> tap(new cadcam::qxTapRH);
    EXPECT_EQ(MessageOf([&] { session.checker.AddObject("tap", tap, 0.01); }),
              "qxTool2PrimitiveConversionFactory: Not Implemented|tap");
    EXPECT_EQ(MessageOf([&] { session.checker.SetSafetyDistances("tap", "door", {1.0}); }),
              "Given collision pair for setting proximity threshold does not exist!|tap, door");
    const qxAutoPointer<qx3dShape<double>> withoutCenter(new cadcam::qxSphere<double>({}, 1));
    // This session gets a file name as its last argument. The refusal has to carry the same
    // message and id in both sessions.
    Session recorded(0.01, 0.0, false, qxstring(testing::TempDir() + "refused.log"));
    for (Session* any : {&session, &recorded})
        EXPECT_EQ(MessageOf([&] { any->checker.AddObject("ball", withoutCenter); }),
                  "Accessing QX_NULL pointer|ball");
}

// Calls something when the first collision is reported.
class Meddler : public qxVemoCollisionCheckerNotificationHandler {
public:
    explicit Meddler(std::function<void()> act) : mAct(std::move(act)) {}
    void OnCollisionEvent(const qxVemoCollisionEvent&, const unsigned int&) override {
        // The function is taken out before it is called, so collisions found by a check inside it
        // don't start it again. What runs is a temporary of its own, which no longer depends on
        // the member.
        if (mAct) std::exchange(mAct, nullptr)();
    }

private:
    std::function<void()> mAct;
};

TEST(Checker, MayBeChangedByItsHandlers) {
    for (int threads : {1, 8}) {
        for (const char* action : {"add", "remove", "reset", "check"}) {
            Session session(0.01, 0.0, false, "");
            qxVemoCollisionChecker& checker = session.checker;
            checker.SetMaxNumberOfParallelChecks(threads);
            const auto id = [](int i) { return "O" + std::to_string(i); };
            constexpr int count = 40;
            for (int i = 0; i < count; ++i) checker.AddObject(id(i), MakeBall(1));
            for (int i = 1; i < count; ++i)
                for (int j = 0; j < i; ++j) checker.AddCollisionPair(id(j), id(i));
            // This check comes before the Meddler is registered, so that all 780 collisions are
            // remembered when it acts.
            session.Check();
            const std::size_t all = session.log.size();
            EXPECT_EQ(all, std::size_t(count * (count - 1) / 2));
            // Pairs of two even numbers keep their remembered result, the others have to be
            // computed anew. All balls still overlap, so the handler's changes meet both sorts of
            // pairs in one check.
            for (int i = 1; i < count; i += 2) checker.ObjectChanged(id(i), At(0.1)); // the others are known
            // The name is copied into the function, while the checker and the ids are used by
            // reference, as they live longer than the handler's one call.
            const auto act = [&, name = std::string(action)] {
                if (name == "add")
                    for (int i = 0; i < 1000; ++i) {
                        checker.AddObject("new" + id(i), MakeBall(1));
                        checker.AddCollisionPair("new" + id(i), id(0));
                    }
                if (name == "remove")
                    for (int i = 1; i < count; ++i) checker.RemoveObject(id(i));
                if (name == "reset") checker.Reset();
                // Goes to the checker and not to Session::Check, which would empty the log in the
                // middle of the outer check.
                if (name == "check") checker.CheckCollision(false);
            };
            checker.RegisterNotificationHandler(
                qxAutoPointer<qxVemoCollisionCheckerNotificationHandler>(new Meddler(act)), false);
            const Strings events = session.Check();
            const std::string name = action;
            // Pairs added during a check wait for the next one, giving 780 now and 1780 later.
            // After a removal or reset nothing follows the event that caused it. An inner check
            // reports its 780 and the outer one still reports its own, 1560 in all.
            EXPECT_EQ(events.size(), name == "add" ? all : name == "check" ? 2 * all : 1) << action;
            const std::size_t left = name == "add" ? all + 1000 : name == "check" ? all : 0;
            EXPECT_EQ(session.Check().size(), left) << action;
        }
    }
}

TEST(Checker, LeavesTheLastStepAloneWhenOneFails) {
    Session session(0.01, 0.0, false, "");
    AddPairOfBoxes(session.checker);
    session.checker.RegisterNotificationHandler(
        qxAutoPointer<qxVemoCollisionCheckerNotificationHandler>(new Meddler([] { throw 1; })), false);
    int last = -1;
    // The first step at 9 passes and the second throws from the handler. The int comes through
    // unchanged, and last isn't written, not even with the index of the step that passed.
    EXPECT_THROW(session.checker.SimulateMotion({{{"A", At(9)}}, {{"A", At(1)}}}, {}, last), int);
    EXPECT_EQ(last, -1);
}

TEST(Checker, StartsNoMoreThreadsThanItCanUse) {
    Session session(0.01, 0.0, false, "");
    AddPairOfBoxes(session.checker);
    session.checker.SetMaxNumberOfParallelChecks(std::numeric_limits<int>::max());
    // The limit is the largest int and the step holds 20000 moves, so neither of them keeps the
    // number of threads small.
    const std::vector<qxVemoCollisionChecker::DecoratedMatrix> step(20000, {"A", At(1)});
    int last = 0;
    EXPECT_TRUE(session.checker.SimulateMotion({step}, {}, last));
}

TEST(Checker, SplitsToolsIntoTheirParts) {
    Session session(0.01, std::set<double>{0.1, 0.4}, 0.0, true, "");
    UseStubTools(session).lastKind = 3;
    auto& checker = session.checker;
    checker.AddObject("M", MakeCubeMesh(2));
    checker.AddObject("T", tool, 0.01);
    // The missing part is told while the tool is being added, so the log is read before a Check
    // could empty it.
    EXPECT_EQ(session.log, Strings{"T lacks T (Holder Part)"});
    qxVemoCollisionChecker::ToolPartSafetyDistances distances{5, 4, 2};
    checker.SetToolPartSafetyDistances(misc::WrapUnowned(distances));
    // Given without a distance, the pair takes those of the tool's parts: 4 for the arbor and 2
    // for the shaft.
    checker.AddCollisionPair("T", "M");
    EXPECT_EQ(checker.GetCollisionPairs("M", false).size(), 1u);
    // With true each of the three parts counts as a pair of its own, with false the tool is one.
    EXPECT_EQ(checker.GetCollisionPairs("M", true).size(), 3u);

    checker.ObjectChanged("T", At(0, 0, 1.8)); // the tip is 0.2 deep in the cube
    // Cube M ends at z = 1. The flute starts at 0.8 and would still reach in if shrunk by 0.1, but
    // not by 0.4. The shaft starts at 2.8, a gap of 1.8, and the arbor at 4.8, a gap of 3.8.
    EXPECT_EQ(session.Check(), (Strings{"T (Flute Part)/M collides 2", "T (Shaft Part)/M nears 2 zone 0",
                                        "T (Arbor Part)/M nears 4 zone 0"}));
    // Silences the flute alone; the shaft and the arbor still report that they are near.
    checker.SetIgnoreToolCuttingParts("T", "M", true);
    EXPECT_EQ(session.Check().size(), 2u);
    checker.SetIgnoreToolCuttingParts("T", "M", false);
    EXPECT_EQ(session.Check().size(), 3u);
    // A part can be removed by its own id without the rest of the tool.
    checker.RemoveObject("T (Flute Part)");
    EXPECT_EQ(session.Check().size(), 2u);
    // A distance of 0 replaces those of the parts, and the shaft and the arbor only came near.
    checker.AddCollisionPair("M", "T", 0.0); // the other way round it is the same pair
    EXPECT_EQ(session.Check().size(), 0u);
    EXPECT_EQ(checker.RemoveCollisionPairsInvolvingGivenObject("T"),
              (std::list<std::pair<qxstring, qxstring>>{{"T", "M"}}));
    EXPECT_TRUE(session.Impl().pairs.empty());
}

// A tool that jumps over a wall collides on its way; two pairs that share the tool don't disturb each other.
TEST(Checker, ChecksToolsAlongTheirMove) {
    for (bool dynamic : {false, true}) {
        Session session(0.01, std::set<double>{0.1, 0.4}, true, dynamic, 0.0, false, "");
        UseStubTools(session);
        auto& checker = session.checker;
        // All pairs share the tool, so several threads may work with its move at once.
        checker.SetMaxNumberOfParallelChecks(8);
        checker.AddObject("T", tool, 0.01);
        Strings expected;
        for (int i = 0; i < 60; ++i) {
            const std::string id = "W" + std::to_string(i);
            checker.AddObject(id, MakeBox(0.5, 100, 100));
            checker.ObjectChanged(id, At(-50 + 3 * i));
            checker.AddCollisionPair("T", id);
            // On its way the tool covers x from -1 to 51. Wall 17 stands at 1 and wall 33 at 49,
            // both within; wall 16 ends at -1.75 and wall 34 begins at 51.75.
            if (i > 16 && i < 34) expected.push_back("T/" + id);
        }
        checker.ObjectChanged("T", At(0), At(50));
        Strings hit;
        // Keeps the ids and drops the rest, since the depth may differ from wall to wall. The
        // order is compared as well.
        for (const std::string& event : session.Check()) hit.push_back(event.substr(0, event.find(' ')));
        EXPECT_EQ(hit, expected);
        // After the check the tool stands at the end of its move.
        EXPECT_EQ(session.Impl().FindRecord(session.Impl().FindIndex("T"))->base->placement, At(50));
        // The tool now covers 49 to 51 and wall 33 ends at 49.25, so they overlap by 0.25.
        EXPECT_EQ(session.Check(true), Strings{"T/W33 collides 2"}); // only where it stands
    }
}

// A mesh is turned for its own sake when it is registered; nobody may notice.
TEST(Checker, KeepsMeshesWhereTheyAre) {
    Session session(0.01, 0.0, false, "");
    const auto mesh = MakeCubeMesh(2);
    const Matrix turn = Matrix::CreateRotationDeg(qxTPoint3d<float>(1, 2, 3).GetNormalized(), 40);
    Transform(*mesh, turn);
    session.checker.AddObject("A", mesh);
    session.checker.AddObject("B", MakeBall(1));
    session.checker.AddCollisionPair("A", "B");
    // Undoes the turn made before the mesh was added, so the cube stands upright again with its
    // face at x = 1. The ball begins at 4, which leaves 3; a turn of the checker's own that leaked
    // out would change this.
    session.checker.ObjectChanged("A", turn.GetInverse());
    session.checker.ObjectChanged("B", At(5));
    EXPECT_NEAR(session.checker.GetSpatialInformation("A", "B").distance, 3, 1e-5);
}
