/*
 * Compares tool paths move by move within tolerances, marks the moves that differ, and looks moves
 * up by position through an index. Fill builds the same ten moves each time, so a test can shift a
 * few of them and expect exactly those to be found. The lookup is checked against a plain search
 * through the entries.
 */
#include "toolpath/ToolPathEquality.h"

#include "tests/Thrown.h"
#include "toolpath/qxMovePositionIndex.h"
#include "toolpath/qxSectionInfoGetter.h"
#include "toolpath/qxTPHelixFit.h"

#include <gtest/gtest.h>
#include <random>

using namespace cadcam;
using Point = qxTPoint3d<double>;
using misc::MakeAuto;

static qxCNCMovePtr MoveTo(const Point& position) {
    return MakeAuto<qxCNCMove>(position, Point(0, 0, 1), 0, false, 0, 0);
}

// Two sections of five moves each.
static void Fill(qxToolPath& toolPath) {
    // Each round adds a contour to the same slice, and the moves that follow go into it. The calls
    // for insertion come first because front() needs a child at either level.
    for (int section = 0; section < 2; ++section) {
        toolPath.PrepareForInsertion();
        toolPath.GetChildren().front()->PrepareForInsertion();
        toolPath.GetChildren().front()->GetChildren().front()->GetChildren().push_back(
            MakeAuto<qxTPContour>());
        for (int i = 0; i < 5; ++i) toolPath.AddMove(MoveTo({double(i), double(section), 0}));
    }
}

TEST(ToolPathEquality, MarksDifferingMoves) {
    const qxPoseTolerances tolerances{0.1, 0.999};
    qxToolPath reference(measures::qxMetric);
    Fill(reference);
    struct Case {
        std::vector<int> moved;
        std::int32_t maxMoves;
        std::vector<int> marked;
    };
    // A limit of 0 means no limit, so moves 2, 4 and 7 are all marked, while limits of 1 and 2
    // stop after the first one or two. The limit doesn't change the verdict.
    for (const Case& c : {Case{{}, 0, {}}, Case{{2, 4, 7}, 0, {2, 4, 7}}, Case{{2, 4, 7}, 1, {2}},
                          Case{{2, 4, 7}, 2, {2, 4}}}) {
        qxToolPath toolPath(measures::qxMetric);
        Fill(toolPath);
        // Move 0 is shifted by 0.05, within the tolerance of 0.1, and so must not be marked; the
        // others end up 1 away in z.
        const auto at = [&](int i) { return std::next(toolPath.begin(), i); };
        (*at(0))->SetPosition({0.05, 0, 0});
        for (const int i : c.moved) (*at(i))->SetPosition({0, 0, 1});
        EXPECT_EQ(EqualWithinTolerances(toolPath, reference, tolerances), c.moved.empty());
        EXPECT_EQ(MarkDifferingMoves(toolPath, reference, tolerances, c.maxMoves), c.moved.empty());
        std::vector<int> marked;
        for (int i = 0; i < 10; ++i)
            if (toolPath.HasMarkers(at(i))) marked.push_back(i);
        EXPECT_EQ(marked, c.marked);
    }
    // Of the first section nothing is compared, as the numbers of its moves differ.
    qxToolPath longer(measures::qxMetric);
    Fill(longer);
    longer.AddMoveAtFront(MoveTo({9, 9, 9}));
    (*std::prev(longer.end()))->SetPosition({0, 0, 1});
    EXPECT_FALSE(MarkDifferingMoves(longer, reference, tolerances, 0));
    EXPECT_EQ(longer.GetMarkersMap().size(), 1u);

    qxTPPolyLineFit moved, still;
    for (const double x : {0., 1., 2.}) {
        moved.AddMove(MoveTo({x, 1, 0}));
        still.AddMove(MoveTo({x, 0, 0}));
    }
    for (const std::int32_t maxMoves : {0, 2}) {
        qxGenericMarkersMap markers;
        qxMoveMarking marking{markers, maxMoves};
        EXPECT_FALSE(MarkDifferingMoves(moved, still, tolerances, marking));
        EXPECT_EQ(markers.size(), maxMoves == 0 ? 3u : 2u);
        // Without a limit the marked moves aren't counted: three markers are set and the count
        // stays 0.
        EXPECT_EQ(marking.markedMoves, maxMoves);
    }
}

TEST(ToolPathEquality, ComparesHelixesWithinTolerances) {
    const auto makeContour = [](double x, bool isHelix) {
        const qxCNCMoveList moves = {MoveTo({x, 0, 0}), MoveTo({x - 20, 0, 5})};
        qxTPContour contour;
        if (isHelix)
            contour.GetChildren().push_back(MakeAuto<qxTPHelixFit>(moves.front(), Point(0, 0, 1), 1., 0.1, 1.,
                                                                   moves.begin(), moves.end()));
        else
            for (const auto& move : moves) contour.AddMove(move);
        return contour;
    };
    const qxPoseTolerances tolerances{0.1, 0.999};
    const qxTPContour helix = makeContour(10, true), line = makeContour(10, false);
    EXPECT_TRUE(EqualWithinTolerances(helix, makeContour(10, true), tolerances));
    EXPECT_FALSE(
        EqualWithinTolerances(helix, makeContour(10.05, true), tolerances)); // the start is compared exactly
    EXPECT_FALSE(EqualWithinTolerances(helix, line, tolerances));
    // For single moves the tolerance holds at the start, too: 0.05 is within 0.1, 0.2 is not.
    EXPECT_TRUE(EqualWithinTolerances(line, makeContour(10.05, false), tolerances));
    EXPECT_FALSE(EqualWithinTolerances(line, makeContour(10.2, false), tolerances));
}

TEST(qxMovePositionIndex, NumbersMovesAndKnowsTheirSections) {
    qxToolPath toolPath(measures::qxMetric);
    for (int i = 0; i < 3; ++i) toolPath.AddMove(MoveTo({double(i), 0, 0}));
    auto& sections = toolPath.GetChildren().front()->GetChildren().front()->GetChildren();
    const qxCNCMoveList helix = {MoveTo({10, 0, 0}), MoveTo({0, 10, 0}), MoveTo({-10, 0, 0})};
    // The helix follows the three moves in the same section. Its three entries share the number 4,
    // and the moves of the link go on with 5 and 6.
    sections.front()->GetChildren().push_back(
        MakeAuto<qxTPHelixFit>(helix.front(), Point(0, 0, 1), 1., 0.1, 1., helix.begin(), helix.end()));
    sections.push_back(MakeAuto<qxTPLink>(qxTPAttributes(), 7));
    for (int i = 0; i < 2; ++i) toolPath.AddMove(MoveTo({double(i), 0, 0}));

    const qxMovePositionIndex index(toolPath);
    std::vector<std::uint64_t> numbers;
    for (const qxIndexedMove& move : index.GetMoves()) numbers.push_back(move.moveNumber);
    EXPECT_EQ(numbers, (std::vector<std::uint64_t>{1, 2, 3, 4, 4, 4, 5, 6}));
    // The entries refer to the section and the move inside the path, not to copies, so the path
    // has to stay in place while the index is used.
    EXPECT_EQ(&index.GetMoves().back().attributes, &*sections.back());
    EXPECT_EQ(index.GetMoves().back().linkType, 7u);
    EXPECT_EQ(&index.GetMoves().back().move, &*std::prev(toolPath.end()));
    EXPECT_EQ(GetLinkKind(std::prev(toolPath.end())), 7u);
    EXPECT_FALSE(GetSectionInfo(toolPath.begin()).isLink);
    EXPECT_EQ(Thrown([&] { GetLinkKind(toolPath.begin()); }).code, 2640u);
}

// Positions with rounding noise, in a plane and around cell borders, against a look at every move.
TEST(qxMovePositionIndex, FindsAndSortsMovesUpToRounding) {
    std::mt19937 random(6);
    // Offsets reach 8e-13 either way, so equality within 1e-12 isn't transitive: of the offsets
    // -8e-13, 0 and 8e-13 the middle one equals both others, which are 1.6e-12 apart.
    const auto noisy = [&](double value) { return value + (int(random() % 5) - 2) * 4e-13; };
    for (const double scale : {1., 1e-6, 2000.}) {
        // In the y coordinate random() is unsigned, so subtracting 3 may wrap, and the cast to int
        // brings back -3 to 2. With six values each, y and z give 36 places for 1500 moves.
        qxToolPath toolPath(measures::qxMetric);
        for (int i = 0; i < 1500; ++i)
            toolPath.AddMove(MoveTo(
                {noisy(scale), noisy(scale * int(random() % 6 - 3)), noisy(scale * int(random() % 6))}));
        // NaN equals nothing, itself included, so this move is expected to have no hit.
        toolPath.AddMove(MoveTo({std::nan(""), 0, 0}));
        toolPath.AddMove(MoveTo({1e300, 0, 0}));
        qxMovePositionIndex index(toolPath);
        qxMovePositionIndex::Moves all;
        for (const qxIndexedMove& move : index.GetMoves()) {
            qxMovePositionIndex::Moves expected;
            for (const qxIndexedMove& other : index.GetMoves())
                if (other.position.IsEqualTol(move.position, 1e-12)) expected.push_back(&other);
            qxMovePositionIndex::Moves found;
            // Each call accepts only entries behind the last hit, so the loop walks through the
            // hits in the order of the index and ends at the null pointer.
            while (const auto* next = index.FindMoveAt(move.position, [&](const qxIndexedMove& other) {
                return found.empty() || &other > found.back();
            }))
                found.push_back(next);
            ASSERT_EQ(found, expected);
            // Filled back to front, so that the sort has to restore the order of the numbers at
            // each place.
            all.insert(all.begin(), &move);
        }
        for (const qxIndexedMove& move : index.GetMoves()) {
            // Earlier entries at the same place are shut out, so the first hit has to be the move
            // itself, until StopFinding takes it out.
            const auto isWanted = [&](const qxIndexedMove& other) { return &other >= &move; };
            ASSERT_EQ(index.FindMoveAt(move.position, isWanted),
                      std::isnan(move.position.x) ? nullptr : &move);
            index.StopFinding(move);
            ASSERT_NE(index.FindMoveAt(move.position, isWanted), &move);
        }
        qxMovePositionIndex::SortByPosition(all);
        ASSERT_TRUE(std::isnan(all.back()->position.x));
        // Rounding removes the noise and leaves whole grid numbers. Apart from noise, x is the
        // same for all moves but the one at 1e300, which has to come last before NaN.
        const auto cellOf = [scale](const qxIndexedMove& move) {
            return std::tuple(move.position.x > 1e299, std::round(move.position.y / scale),
                              std::round(move.position.z / scale), move.moveNumber);
        };
        for (std::size_t i = 1; i + 1 < all.size(); ++i) ASSERT_LT(cellOf(*all[i - 1]), cellOf(*all[i]));
    }
    // x differs by 0.2 and decides, although y and z are smaller. In the next case 0.05 counts as
    // equal, and in the third 1e-13 leaves the decision to y.
    EXPECT_TRUE(PositionLess(0.1, {1, 2, 3}, {1.2, 0, 0}));
    EXPECT_FALSE(PositionLess(0.1, {1, 2, 3}, {1.05, 2, 3}));
    EXPECT_TRUE(PositionLess(1e-12, {1e-13, 0, 0}, {0, 1, 0}));
}
