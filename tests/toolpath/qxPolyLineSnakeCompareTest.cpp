/*
 * Checks how the moves of one path are compared with the polyline through the moves of another, by
 * position and by a tip that shows the tilt of the tool. The first tests use short lines whose
 * differences can be worked out by hand; then come a user break and waves of different point
 * density. The last test sends random walks through FindDifferences and through FindStepByStep,
 * which measures segment by segment, and wants equal lists. A change to the search rules therefore
 * has to be made in both.
 */
#include "toolpath/qxPolyLineSnakeCompare.h"

#include "geometry/contour/qxMinSquaredDistance.h"
#include "tests/Thrown.h"
#include "toolpath/qxToolPath.h"

#include <gtest/gtest.h>
#include <optional>
#include <random>

using namespace cadcam;
using Point = qxTPoint3d<double>;
using Path = qxPolyLineSnakeCompare::Path;
using Differences = qxPolyLineDifferences;

static const Point upright(0, 0, 1);
constexpr auto Wrong = qxPositionDiffers, Tilted = qxOrientationDiffers;

static qxCNCMoveList MakeMoves(const std::vector<Point>& positions, const Point& axis = upright) {
    qxCNCMoveList moves;
    for (const Point& position : positions)
        moves.push_back(misc::MakeAuto<qxCNCMove>(position, axis, 0, false, 0, 0));
    return moves;
}

static qxCNCMoveList MakeLine(int count) {
    std::vector<Point> positions;
    for (int i = 0; i < count; ++i) positions.emplace_back(i, 0, 0);
    return MakeMoves(positions);
}

// The defaults allow 0.1 for the position and 0.1 for the tip at an axis length of 1. A max of 0
// sets no limit on the number of differences.
static Differences Find(const qxCNCMoveList& examined, const qxCNCMoveList& reference,
                        const qxPathTolerances& tolerances = {0.1, 0.1, 1}, std::int32_t max = 0) {
    return qxPolyLineSnakeCompare::FindDifferences(examined, reference, tolerances, nullptr, max);
}

TEST(qxPolyLineSnakeCompare, FindsMovesOffTheReference) {
    const qxCNCMoveList line = MakeLine(6);
    EXPECT_EQ(Find(line, line), Differences());
    EXPECT_EQ(Find(MakeLine(3), line), Differences());
    EXPECT_EQ(Find(line, MakeLine(3)), Differences({{3, Wrong}, {4, Wrong}, {5, Wrong}}));

    qxCNCMoveList changed = MakeLine(6);
    (*std::next(changed.begin(), 2))->SetOrientation({1, 0, 0});
    (*std::next(changed.begin(), 4))->SetPosition({4, 0.5, 0});
    // Move 2 keeps its place, but its tip goes from (2, 0, 1) to (3, 0, 0), 1 below the tips of
    // the reference. Move 4 is 0.5 aside, so it counts as a wrong position although its axis is
    // right.
    EXPECT_EQ(Find(changed, line), Differences({{2, Tilted}, {4, Wrong}}));
    EXPECT_EQ(Find(changed, line, {0.5, 0.5, 0}), Differences()); // a distance may equal its tolerance

    // What only the reference has is passed over.
    const qxCNCMoveList detour =
        MakeMoves({{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {2, 3, 0}, {3, 3, 0}, {3, 0, 0}, {4, 0, 0}, {5, 0, 0}});
    EXPECT_EQ(Find(line, detour, {0.1, 0.1, 0}), Differences());
    EXPECT_EQ(Find(detour, line, {0.1, 0.1, 0}), Differences({{3, Wrong}, {4, Wrong}}));
}

TEST(qxPolyLineSnakeCompare, ComparesWithFewerThanTwoMoves) {
    const qxCNCMoveList none, line = MakeLine(3), origin = MakeLine(1);
    EXPECT_EQ(Find(none, line), Differences());
    EXPECT_EQ(Find(line, none), Differences({{0, Wrong}, {1, Wrong}, {2, Wrong}}));
    EXPECT_EQ(Find(line, none, {1, 1, 0}, 2), Differences({{0, Wrong}, {1, Wrong}}));
    qxCNCMoveList moves = MakeMoves({{0.5, 0, 0}, {2, 0, 0}, {0, 0, 0}});
    moves.back()->SetOrientation({1, 0, 0});
    // A single reference move acts as a point: move 0 is 0.5 away and fits, move 1 is 2 away, and
    // move 2 has the right place but its tip at (10, 0, 0) instead of (0, 0, 10).
    EXPECT_EQ(Find(moves, origin, {1, 1, 10}), Differences({{1, Wrong}, {2, Tilted}}));

    const auto hasNone = [](const qxCNCMoveList& examined, const qxCNCMoveList& reference) {
        return qxPolyLineSnakeCompare::HasNoDifferences(Path(examined, 1), Path(reference, 1), {0.1, 0.1, 1},
                                                        nullptr);
    };
    EXPECT_TRUE(hasNone(none, none));
    EXPECT_FALSE(hasNone(none, line));
    // FindDifferences reports each move of this pair, whereas HasNoDifferences accepts it: a
    // reference without moves sets no path to follow.
    EXPECT_TRUE(hasNone(line, none));
    EXPECT_TRUE(hasNone(line, origin)); // nothing to follow
    EXPECT_TRUE(hasNone(line, line));
    EXPECT_FALSE(hasNone(MakeMoves({{0, 0, 0}, {1, 1, 0}, {2, 0, 0}}), line));
    EXPECT_FALSE(hasNone(MakeMoves({{1.5, 0, 0}, {2, 0, 0}}), line)); // starts elsewhere
}

TEST(qxPolyLineSnakeCompare, EndsWhenTheUserWantsTo) {
    struct Stopped : interact::qxUpdateHandlerGeneric {
        bool IsUserBreak() override { return true; }
    };
    const auto handler = misc::MakeAuto<Stopped>();
    for (const int count : {0, 1, 3}) {
        const auto find = [&](int examined) {
            return Thrown([&] {
                       qxPolyLineSnakeCompare::FindDifferences(MakeLine(examined), MakeLine(count), {},
                                                               handler, 0);
                   })
                .code;
        };
        EXPECT_EQ(find(3), 6000u);
        EXPECT_EQ(find(0), std::uint32_t(-1));
    }
    const qxPolyLineSnakeCompare::Path line(MakeLine(3), 0), aside(MakeMoves({{0, 5, 0}}), 0);
    EXPECT_EQ(Thrown([&] { qxPolyLineSnakeCompare::HasNoDifferences(aside, line, {}, handler); }).code,
              6000u);
}

// Only the density of the points differs, and the tool tilts on the way.
TEST(qxPolyLineSnakeCompare, FollowsPathsWithOtherPoints) {
    const auto makeWave = [](int count, double tilt) {
        qxCNCMoveList moves;
        for (int i = 0; i <= count; ++i) {
            const double t = 60. * i / count;
            moves.push_back(misc::MakeAuto<qxCNCMove>(
                Point(t, std::sin(t), 0), Point(std::sin(tilt), 0, std::cos(tilt)), 0, false, 0, 0));
        }
        return moves;
    };
    const qxPathTolerances tolerances{0.02, 0.02, 10};
    const qxCNCMoveList reference = makeWave(4000, 0), tilted = makeWave(1500, 0.2);
    for (const int count : {1500, 4000, 9000})
        EXPECT_EQ(Find(makeWave(count, 0), reference, tolerances), Differences()) << count;
    // With an axis length of 10 the tilt of 0.2 lowers the tips by 10 * (1 - cos 0.2), about 0.2
    // and ten times the tolerance, so no other part of the reference can hide it.
    const Differences differences = Find(tilted, reference, tolerances);
    EXPECT_EQ(differences.size(), tilted.size());
    for (const auto& difference : differences) EXPECT_EQ(difference.type, Tilted) << difference.moveIndex;
}

// The same search step by step, without passing over anything at once.
static Differences FindStepByStep(const Path& examined, const Path& reference, const qxPathTolerances& t) {
    struct Segment {
        std::size_t start, end;
    };
    const std::size_t end = reference.positions.size();
    // Skips points whose position and tip both coincide with the start, so a tilt on the spot
    // still makes a segment. s.end may reach end, which the loops take as the end of the
    // reference.
    const auto next = [&](Segment& s) {
        s.start = s.end;
        do ++s.end;
        while (s.end < end && (reference.positions[s.end] - reference.positions[s.start]).Length() <= 1e-12 &&
               (reference.tips[s.end] - reference.tips[s.start]).Length() <= 1e-12);
    };
    Segment best{0, 1}, runStart = best, previous = best, resume = best;
    bool wasWithin = false;
    Differences differences;
    for (std::size_t k = 0; k < examined.positions.size(); ++k) {
        // Still set if the last search ran off the end of the reference inside a run. No gap has
        // then moved resume, so it is done here.
        if (std::exchange(wasWithin, false)) resume = previous;
        const std::size_t target = resume.end;
        bool isFound = false, isNewRun = true, isTargetReached = false, hasPosition = false;
        double nearest = 1e308;
        const auto measure = [&](const Segment& s) {
            const auto distance = [&](const Point& p, const std::vector<Point>& line) {
                return std::sqrt(
                    qxMinSquaredDistance::SquaredDistancePointToSegment(p, line[s.start], line[s.end]));
            };
            const qxMoveDistances d{distance(examined.positions[k], reference.positions),
                                    distance(examined.tips[k], reference.tips)};
            // One segment near enough in position, even with its tip too far off, turns a
            // difference from Wrong into Tilted.
            hasPosition |= d.position <= t.position;
            return d;
        };
        const auto fits = [&](const qxMoveDistances& d) {
            return d.position <= t.position && d.tip <= t.tip;
        };
        for (Segment s = best; s.end < end; previous = s, next(s)) {
            isTargetReached |= s.start == target;
            const qxMoveDistances d = measure(s);
            if (fits(d)) {
                if (isNewRun && !isFound) best = s;
                if (isNewRun) runStart = s;
                isNewRun = false;
                isFound = wasWithin = true;
                // The run with the nearest position wins, and best becomes its first segment
                // rather than the nearest one, so that the next move may lie anywhere in the run.
                // At equal distance the earlier run stays.
                if (d.position < nearest) {
                    nearest = d.position;
                    best = runStart;
                }
                continue;
            }
            if (isFound && wasWithin) resume = previous;
            // The first move takes the first run that fits, even if a later pass of the reference
            // comes nearer.
            if (isFound && k == 0) break;
            isNewRun = true;
            wasWithin = false;
            if (!isTargetReached) continue;
            if (isFound) break;
            // Looks past a detour of the reference. In FindsMovesOffTheReference the move (3, 0,
            // 0) is 3 away from the segment from (2, 3, 0) to (3, 3, 0), but the one after it
            // fits. The walk gives up once position and tip are both no nearer than at s.
            Segment ahead = s;
            for (next(ahead); ahead.end < end; next(ahead)) {
                const qxMoveDistances a = measure(ahead);
                if (fits(a)) {
                    isFound = wasWithin = true;
                    nearest = a.position;
                    s = best = ahead;
                    break;
                }
                if (a.position >= d.position && a.tip >= d.tip) break;
            }
            if (!isFound) break;
        }
        if (!isFound) differences.push_back({k, hasPosition ? Tilted : Wrong});
    }
    return differences;
}

TEST(qxPolyLineSnakeCompare, PassesOverNothingThatMatters) {
    std::mt19937 random(5);
    const auto number = [&](int end) { return int(random() % end); };
    std::size_t found = 0;
    for (int trial = 0; trial < 4000; ++trial) {
        // Grids of only 2 to 5 places a side make the walks cross, retrace themselves and stay on
        // the spot, and tolerances of 0, 0.5 or 1 often equal a distance exactly.
        const int size = 2 + number(4);
        const auto makeWalk = [&] {
            qxCNCMoveList moves;
            Point p(number(size), number(size), 0);
            for (int i = 2 + number(40); i > 0; --i) {
                p[number(2)] = number(size);
                const Point axis = number(4) ? upright : Point(0.6, 0, 0.8);
                moves.push_back(misc::MakeAuto<qxCNCMove>(p, axis, 0, false, 0, 0));
            }
            return moves;
        };
        const qxPathTolerances tolerances{0.5 * number(3), 0.5 * number(3), 1. * number(2)};
        const qxCNCMoveList reference = makeWalk();
        qxCNCMoveList examined = number(2) ? makeWalk() : reference;
        if (number(2)) examined.erase(std::next(examined.begin(), number(examined.size())));
        const Path a(examined, tolerances.axisLength), b(reference, tolerances.axisLength);
        const Differences expected = FindStepByStep(a, b, tolerances);
        found += expected.size();
        ASSERT_EQ(qxPolyLineSnakeCompare::FindDifferences(a, b, tolerances, nullptr, 0), expected) << trial;
    }
    // Equal lists would prove little if nearly all of them were empty.
    EXPECT_GT(found, 1000u);
}
