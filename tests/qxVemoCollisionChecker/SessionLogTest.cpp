/*
 * Records sessions of the collision checker in log files, plays them back through the
 * Deserializer, and compares both the events heard and the bytes of the new log. RunSession and
 * RunToolSession drive a checker that writes a log and return what its listener heard; Replay
 * collects the same kind of list from the played log. A log has its end once its checker is
 * destroyed, so the checker goes out of scope before the file is read. Other tests cut the log
 * off, damage it or leave it out, and look at the errors that come.
 */
#include "qxVemoCollisionChecker/include/qxVemoCollCheckingSessionDeserializer.h"
#include "tests/Thrown.h"
#include "tests/qxVemoCollisionChecker/CheckerFixture.h"
#include "tools/qxEachTool.h"

#include <filesystem>
#include <fstream>
#include <random>

using namespace checkertest;
using Deserializer = qxVemoCollCheckingSessionDeserializer;

namespace {

class SessionLogTest : public testing::Test {
protected:
    SessionLogTest() {
        // mkdtemp writes over the six X at the end of the name, so it needs a string that may be
        // changed; folder copies the result before name is gone.
        std::string name = (std::filesystem::temp_directory_path() / "sessionXXXXXX").string();
        folder = mkdtemp(name.data());
    }
    ~SessionLogTest() override { std::filesystem::remove_all(folder); }

    std::string PathOf(const std::string& name) const { return (folder / name).string(); }
    std::string Read(const std::string& name) const {
        std::ifstream file(PathOf(name), std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    void Write(const std::string& name, const std::string& bytes) const {
        // Replaces an older file of that name. The temporary stream closes it at the end of the
        // statement, so the loops can write and replay under one name.
        std::ofstream(PathOf(name), std::ios::binary) << bytes;
    }
    // What the handler hears while the log is played.
    Strings Replay(const std::string& name, const std::string& newName) const {
        Strings log;
        Replay(name, newName, log);
        return log;
    }
    // Adds to a list of the caller, so what was heard before an exception is kept; the test of cut
    // off logs compares that part.
    void Replay(const std::string& name, const std::string& newName, Strings& log) const {
        Deserializer player(PathOf(name),
                            qxAutoPointer<qxVemoCollisionCheckerNotificationHandler>(new Listener(log)));
        // PathOf("") would give the folder itself, so an empty name is passed on as it is, for
        // callers that want no second log.
        player.PreparePlay(newName.empty() ? "" : PathOf(newName));
        for (bool more = true; more;) {
            try {
                more = player.Next();
            } catch (const qxException& e) {
                // This is the error of a log that breaks off, and trying again there could loop
                // without end. After others the loop goes on, as more is still true, and their
                // messages are logged the way RunSession logs its own.
                if (e.GetErrorCode() == 2018) throw;
                log.push_back(ToAnsi(e.GetMessage()));
            }
        }
    }

    std::filesystem::path folder;
};

// Takes the bytes as they lie in memory. The length follows from the argument's type, so callers
// must spell it out: 2 takes four bytes as std::uint32_t and eight as std::uint64_t.
template<class T> std::string Bytes(T value) {
    return {reinterpret_cast<const char*>(&value), sizeof value};
}

// Calls every operation that is recorded, but for those with tools.
Strings RunSession(const std::string& logFile) {
    using Checker = qxVemoCollisionChecker;
    Session session(0.01, std::set<double>{0.5, 1}, true, false, 0.25, false, logFile);
    Checker& checker = session.checker;
    const auto mesh = MakeCubeMesh(2);
    checker.AddObject("A", mesh);
    checker.AddObject("B", mesh);
    checker.AddObject("C", MakeBall(1));
    // D and E have null pointers, one as a shape and one as a tool, so the log must also hold
    // objects without a body.
    checker.AddObject("D", qxAutoPointer<qx3dShape<double>>());
    checker.AddObject("E", qxAutoPointer<const qxTool>(), 0.01);
    checker.AddCollisionPair("A", "B");
    checker.AddCollisionPair("A", "C", 2.0);
    checker.AddCollisionPair("B", "C", std::vector<double>{1, 3});
    checker.AddCollisionPair("A", "D", std::vector<qxTPoint3d<double>>{{1, 2, 3}});
    checker.SetMaxNumberOfParallelChecks(2);
    checker.RunCheckOnSeparateThread(true);
    checker.ThreadSafeNotification(true);
    checker.CheckCollision(false);
    checker.ObjectChanged("A", At(2.1));
    checker.ObjectChanged("C", At(0), At(0, 3.5));
    checker.CheckCollision(true);
    checker.CheckCollisionForObject("A", false);
    checker.SetSafetyDistances("A", "B", std::vector<double>{0.5});
    checker.SetSafetyDistances("A", "C", std::vector<qxTPoint3d<double>>{{9, 9, 9}});
    checker.SetIgnoreObjectParts("A", "B", 1, 2);
    checker.SetCollisionDetectionTolerance(0.02, {0.5});
    checker.SetDynamicCollisionEnabled(true);
    checker.SetToolPartSafetyDistances({});
    checker.SetToolPartSafetyDistances(
        qxAutoPointer<Checker::ToolPartSafetyDistances>(new Checker::ToolPartSafetyDistances{1, 2, 3}));
    checker.GetSpatialInformation("A", "B");
    try {
        checker.AddCollisionPair("A", "unknown");
    } catch (const qxException& e) {
        session.log.push_back(ToAnsi(e.GetMessage()));
    }
    int last = 0;
    checker.SimulateMotion({{{"A", At(1)}, {"B", At(5)}}, {{"B", At(1)}}}, {false}, last);
    checker.EnableCollisionPair("A", "B", false);
    checker.EnableObject("C", false);
    checker.RemoveCollisionPair("B", "C");
    // A with C is the pair that this call still finds, since B with C went in the line before.
    checker.RemoveCollisionPairsInvolvingGivenObject("C");
    checker.RemoveObject("D");
    checker.CheckCollision(false);
    checker.Reset();
    // The list is copied first and the session destroyed after that, so the log is finished when
    // the caller gets the events.
    return session.log;
}

// Each tool dips its tip into a plate.
template<class... Tools> Strings RunToolSession(const std::string& logFile) {
    Session session(0.01, std::set<double>{0.5}, 0.0, false, logFile);
    auto& checker = session.checker;
    checker.AddObject("plate", MakeBox(200, 200, 2));
    // The comma fold below runs from left to right, so a class keeps its id and its way of being
    // added as long as the list of Tools stays the same.
    int number = 0;
    const auto add = [&](const qxAutoPointer<const qxTool>& tool) {
        const qxstring id(std::to_string(++number));
        const auto addAs = [&] {
            // Three overloads take turns: tool 1 comes with {0.1, 0.2}, tool 2 with {0.3} and
            // true, tool 3 with neither, and tool 4 is added like tool 1.
            if (number % 3 == 0) return checker.AddObject(id, tool, 0.01);
            if (number % 3 == 1) return checker.AddObject(id, tool, 0.01, {0.1, 0.2});
            return checker.AddObject(id, tool, 0.01, {0.3}, true);
        };
        const std::string error = MessageOf(addAs);
        if (!error.empty()) session.log.push_back(error);
        // The plate is 2 thick around the origin, so its top is at 1 and a tip at 0.75 is 0.25
        // deep in it.
        checker.ObjectChanged(id, At(0, 0, 0.75));
        checker.AddCollisionPair(id, "plate");
    };
    (add(misc::MakeAuto<Tools>()), ...);
    checker.CheckCollision(false);
    return session.log;
}

} // namespace

TEST_F(SessionLogTest, ReplaysToolsOfEveryClass) {
    using namespace cadcam;
    Strings events = RunToolSession<
        qxEndMill, qxBullMill, qxRadMill, qxSpherMill, qxLolMill, qxFaceMill, qxChamferMill, qxDoveMill,
        qxTaperMill, qxSlotMill, qxConvexTipMill, qxDrill, qxSpotDrill, qxCtrDrill, qxCSink, qxCntrBore,
        qxReamer, qxTapLH, qxTapRH, qxBoreBar, qxBarrelMill, qxBarrelTangentMill, qxBarrelLensMill,
        qxBarrelTaperMill, qxBarrelBarrSecMill, qxBarrelDProfMill, qxBarrelAdvancedMill,
        qxGenericRevolvedTool, qxTriangleTurningTool, qxDiamondTurningTool, qxParallelogramTurningTool,
        qxSquareTurningTool, qxOctagonalTurningTool, qxPentagonalTurningTool, qxRoundTurningTool,
        qxHexagonalTurningTool, qxGrooveTurningTool, qxContourTurningTool, qxGenericExtrudedTool, qxWireTool,
        qxOpticDiamondTool, qxRavlinTool, qxChainSawTool, qxGenericSawingTool, qxGenericTool>(
        PathOf("first"));
    std::erase_if(events,
                  [](const auto& event) { return event.find("lacks") != event.npos; }); // told to hosts only
    // Without enough collisions the comparison below would say little about the tools.
    EXPECT_GE(
        std::ranges::count_if(events, [](const auto& event) { return event.find("collides") != event.npos; }),
        12);
    EXPECT_EQ(Replay("first", "second"), events);
    EXPECT_EQ(Read("second"), Read("first"));
}

// An object that the log can't hold leaves no trace in it.
TEST_F(SessionLogTest, StaysReadableBehindARefusedObject) {
    struct HostsTool : cadcam::qxWireTool {
        // Shows itself to the visitor as a plain qxTool, so the visitor can't tell which class it
        // has. SilentTool calls no Visit at all.
        void Accept(cadcam::qxToolVisitor& visitor) const override {
            visitor.Visit(static_cast<const qxTool&>(*this));
        }
        using qxWireTool::Accept;
    };
    struct SilentTool : HostsTool {
        void Accept(cadcam::qxToolVisitor&) const override {}
        using qxWireTool::Accept;
    };
    // Both rounds record A and B, and the first also tries the refused objects between them. The
    // names choose the branch and the file.
    for (const std::string name : {"with", "without"}) {
        Session session(0.01, 0.0, false, PathOf(name));
        session.checker.AddObject("A", MakeBall(1));
        if (name == "with") {
            const auto refusal = [&](const qxAutoPointer<const qxTool>& tool) {
                return Thrown([&] { session.checker.AddObject("T", tool, 0.01); }).code;
            };
            EXPECT_EQ(refusal(misc::MakeAuto<HostsTool>()), 2339u);
            EXPECT_EQ(refusal(misc::MakeAuto<SilentTool>()), 2339u);

            using Mesh = qxTMesh<float>;
            const auto refuse = [&](const auto& object) {
                return MessageOf([&] { session.checker.AddObject("M", object); });
            };
            const qxAutoPointer<qx3dShape<double>> withoutCenter(new cadcam::qxSphere<double>({}, 1));
            EXPECT_EQ(refuse(withoutCenter), "Accessing QX_NULL pointer");
            const qxAutoPointer<Mesh> withoutPoints(new Mesh(
                qxAutoPointer<Mesh::Points>(), qxAutoPointer<Mesh::Triangles>(), measures::qxMetric));
            EXPECT_EQ(refuse(withoutPoints), "Accessing QX_NULL pointer");
            const auto damaged = MakeCubeMesh(2);
            // The cube's points are numbered 0 to 7, so 8 is the first index out of bounds. Five
            // sound triangles come before this one.
            damaged->GetTriangles()[5].point[0] = 8;
            EXPECT_EQ(refuse(damaged), "Index out of bounds. Max index accepted: 7, index given: 8.");
        }
        session.checker.AddObject("B", MakeCubeMesh(4));
    }
    EXPECT_EQ(Read("with"), Read("without"));
}

TEST_F(SessionLogTest, ReplaysToTheSameEventsAndBytes) {
    const Strings events = RunSession(PathOf("first"));
    EXPECT_GT(events.size(), 8u);
    EXPECT_EQ(Replay("first", "second"), events);
    EXPECT_EQ(Read("second"), Read("first"));
    EXPECT_EQ(Replay("first", "first"), events); // onto itself
    // "first" has just been written anew by its own replay, while "second" still holds the bytes
    // from before.
    EXPECT_EQ(Read("first"), Read("second"));
}

TEST_F(SessionLogTest, HasTheBytesThatOthersRead) {
    {
        qxVemoCollisionChecker checker(0.01, std::set<double>(), 0.0, false, PathOf("log"));
        checker.RemoveObject("A1");
    }
    // The header takes 29 bytes: 4 + 2 + 8 + 4 + 8 + 3. The zeros come from a count because a
    // literal would end at the first of them.
    const std::string header = Bytes(std::uint32_t(2149)) + "\1\1" + Bytes(0.01) + Bytes(std::uint32_t(0)) +
                               Bytes(0.0) + std::string(3, '\0'),
                      end = Bytes(std::uint32_t(100000));
    // An octal escape ends after three digits, so the literal is A, 0, 1, 0: two characters of two
    // bytes. The 64 bit size before it counts characters, not bytes.
    EXPECT_EQ(Read("log"),
              header + Bytes(std::uint32_t(3)) + Bytes(std::uint64_t(2)) + std::string("A\0001\0", 4) + end);
    { qxVemoCollisionChecker bareName(0.01, 0.0, false, "log without a folder"); }
    EXPECT_FALSE(std::filesystem::exists("log without a folder"));

    // An old log: short sizes and characters, no thresholds, and a check without an argument.
    Write("old", Bytes(std::uint32_t(820)) + std::string(2, '\0') + Bytes(0.5) + Bytes(0.0) + '\0' +
                     Bytes(std::uint32_t(10)) + Bytes(std::uint32_t(3)) + Bytes(std::uint32_t(2)) + "A1" +
                     Bytes(std::uint32_t(8)) + end);
    EXPECT_EQ(Replay("old", "new"), Strings());
    // The new log holds the two calls in the present form: an eight byte size, two bytes for a
    // character, and a zero byte as the argument that the old check lacked.
    EXPECT_NE(Read("new").find(Bytes(std::uint32_t(3)) + Bytes(std::uint64_t(2)) +
                               std::string("A\0001\0", 4) + Bytes(std::uint32_t(8)) + '\0' + end),
              std::string::npos);
}

TEST_F(SessionLogTest, NamesTheFileThatCantBeWritten) {
    const std::string name = PathOf("taken");
    std::filesystem::create_directory(name);
    try {
        qxVemoCollisionChecker(0.01, 0.0, false, name);
        // Reached if the constructor didn't throw, though a directory has the name of the log.
        FAIL();
    } catch (const qxException& error) {
        EXPECT_NE(ToAnsi(error.GetFullMessage()).find(name), std::string::npos);
    }
}

// As one is whose checker was never destroyed.
TEST_F(SessionLogTest, PlaysUpToTheEndOfACutOffLog) {
    RunSession(PathOf("shapes"));
    RunToolSession<cadcam::qxEndMill, cadcam::qxContourTurningTool, cadcam::qxGenericTool>(PathOf("tools"));
    std::mt19937 random(3);
    for (const std::string name : {"shapes", "tools"}) {
        const std::string whole = Read(name);
        const Strings events = Replay(name, "");
        std::size_t longest = 0;
        for (int i = 0; i < 150; ++i) {
            // The first round takes the empty file. The others keep at most all bytes but one, so
            // the log always lacks its end.
            const std::size_t length = i == 0 ? 0 : random() % whole.size();
            Write("cut off", whole.substr(0, length));
            Strings heard;
            ASSERT_EQ(Thrown([&] { Replay("cut off", "", heard); }).code, 2018u) << name << length;
            ASSERT_LE(heard.size(), events.size());
            // What was heard must be the beginning of the whole list. The size is checked first,
            // because the end of the range must not lie behind that of events.
            ASSERT_TRUE(std::ranges::equal(heard, Strings(events.begin(), events.begin() + heard.size())));
            longest = std::max(longest, heard.size());
        }
        EXPECT_GT(longest, 0u);
    }
}

// Nothing tells a wrong number from a right one, but it must not bring down the host.
TEST_F(SessionLogTest, AnswersDamageWithErrorsOfTheLibrary) {
    RunSession(PathOf("shapes"));
    RunToolSession<cadcam::qxEndMill, cadcam::qxContourTurningTool, cadcam::qxGenericTool>(PathOf("tools"));
    std::mt19937 random(3);
    int refused = 0;
    for (const std::string name : {"shapes", "tools"}) {
        const std::string whole = Read(name);
        for (int i = 0; i < 150; ++i) {
            std::string damaged = whole;
            // The first 100 bytes stay as they are and three places behind them get random values.
            // The log must be longer than 100 bytes, or the modulus would be zero or wrap around.
            for (int k = 0; k < 3; ++k) damaged[100 + random() % (whole.size() - 100)] = char(random());
            Write("damaged", damaged);
            try {
                Replay("damaged", "");
            } catch (const qxException&) {
                // Counts the errors that leave Replay: a broken off log, or what is thrown before
                // its loop. Others are caught and logged in there.
                ++refused;
            } catch (const std::exception& error) {
                ADD_FAILURE() << name << i << ": " << error.what();
            }
        }
    }
    EXPECT_GT(refused, 20);
}

TEST_F(SessionLogTest, DoesNothingWithoutItsFile) {
    Deserializer absent(PathOf("absent"), {});
    absent.SetMaxNumberOfThreads(2);
    absent.Play(PathOf("new"));
    EXPECT_FALSE(std::filesystem::exists(PathOf("new")));
    // Without a file Play returns quietly, but Next throws.
    EXPECT_EQ(MessageOf([&] { absent.Next(); }), "Accessing QX_NULL pointer");
}
