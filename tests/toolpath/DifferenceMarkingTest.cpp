/*
 * Builds small toolpaths with known differences, lets the marking functions compare them and
 * checks the markers as text. GetMarkers reads the markers a toolpath holds for its moves, while
 * markersOf in one of the tests reads those inside the moves themselves. The later tests compare
 * whole contours, which may differ in order, direction, starting point and number of moves without
 * being marked. A marker's letters stand before the point of its move, so ".d..d.." means that the
 * second and fourth of five moves are marked.
 */
#include "toolpath/DifferenceMarking.h"

#include "tests/Thrown.h"
#include "toolpath/qxUpdateMarkedMoveVisitor.h"

#include <gtest/gtest.h>
#include <random>

using namespace cadcam;
using Point = qxTPoint3d<double>;
using misc::MakeAuto;

static const Point upright(0, 0, 1);
static const qxPathTolerances tolerances{0.1, 0.1, 10};

template<class Move = qxCNCMove>
static qxCNCMovePtr MoveTo(const Point& position, const Point& axis = upright) {
    return MakeAuto<Move>(qxCNCMove(position, axis, 0, false, 0, 0));
}

// One letter for each marker.
class Letters : public qxMoveMarkerVisitor {
public:
    void Visit(qxToolPathDifferentOrientationMarker&) override { text += 'o'; }
    void Visit(qxToolPathDifferentPositionMarker&) override { text += 'p'; }
    void Visit(qxToolPathVisualDifferenceMarker&) override { text += 'v'; }
    void Visit(qxToolPathDifferenceMarker&) override { text += 'd'; }
    void Add(const qxGenericMarkers& markers) {
        for (const auto& marker : markers) marker->GetMarker()->AcceptVisitor(*this);
    }
    std::string text;
};

// The markers of all moves, with a point behind each move.
static std::string GetMarkers(const qxToolPath& toolPath) {
    Letters letters;
    for (const qxCNCMovePtr& move : toolPath) {
        if (toolPath.HasMarkers(move)) letters.Add(toolPath.GetMarkers(move));
        letters.text += '.';
    }
    return letters.text;
}

// Five moves along x; the second tilts, the fourth lies elsewhere.
template<class Move> static qxToolPath MakeToolPath(bool isChanged) {
    // The tilted axis (0.6, 0, 0.8) has length 1 like the upright one, so it differs in direction
    // alone. The fourth move lies 1 away from its partner, far more than the 0.1 in the
    // tolerances.
    qxToolPath toolPath(measures::qxMetric);
    for (int i = 0; i < 5; ++i)
        toolPath.AddMove(MoveTo<Move>({double(i), isChanged && i == 3 ? 1. : 0, 0},
                                      isChanged && i == 1 ? Point(0.6, 0, 0.8) : upright));
    return toolPath;
}

TEST(DifferenceMarking, MarksMovesOfEitherToolPath) {
    qxToolPath first = MakeToolPath<qxCNCMove>(true), second = MakeToolPath<qxCNCMove>(false);
    // A last argument of 0 sets no limit here: both differences are marked in both toolpaths.
    MarkDifferencesBothWays(first, second, tolerances, nullptr, 0);
    EXPECT_EQ(GetMarkers(first), ".d..d..");
    EXPECT_EQ(GetMarkers(second), ".d..d..");
    // With a limit of 1 only the second move gets another marker. It is added to the one from the
    // first call, not put in its place.
    MarkDifferences(first, second, tolerances, first.GetMarkersMap(), nullptr, 1);
    EXPECT_EQ(GetMarkers(first), ".dd..d..");

    qxGenericMarkersMap& markers = first.GetMarkersMap();
    markers.clear();
    // The type only chooses which marker is put, not which differences count: the tilted move gets
    // a position marker as well.
    MarkDifferencesOfType<qxToolPathDifferentPositionMarker>(first, second, tolerances, markers, nullptr, 0);
    // The limit holds for each toolpath on its own, so both get one marker at the second move. The
    // second toolpath still has its markers from the first call.
    MarkDifferencesOfTypeBothWays<qxToolPathDifferentOrientationMarker>(first, second, tolerances, markers,
                                                                        second.GetMarkersMap(), nullptr, 1);
    EXPECT_EQ(GetMarkers(first), ".po..p..");
    EXPECT_EQ(GetMarkers(second), ".do..d..");
}

TEST(DifferenceMarking, TellsPositionsFromOrientations) {
    // Takes the toolpaths by value, so each comparison has its own pair to put markers on.
    const auto mark = [](qxToolPath first, qxToolPath second, std::int32_t max = 0) {
        qxDifferenceTypeTPCompareMark::MarkDifferences(first, second, tolerances, nullptr, max);
        return GetMarkers(first) + " " + GetMarkers(second);
    };
    const auto plain = MakeToolPath<qxCNCMove>;
    EXPECT_EQ(mark(plain(false), plain(false)), "..... .....");
    EXPECT_EQ(mark(plain(true), plain(false)), ".o..p.. .o..p..");
    // One orientation and one position marker appear in each toolpath despite the limit of 1, so
    // the kinds are counted separately.
    EXPECT_EQ(mark(plain(true), plain(false), 1), ".o..p.. .o..p..");
    // Moves without a partner count as differing in position, whichever of the toolpaths is the
    // empty one.
    EXPECT_EQ(mark(plain(true), qxToolPath(measures::qxMetric)), "p.p.p.p.p. ");
    EXPECT_EQ(mark(qxToolPath(measures::qxMetric), plain(true)), " p.p.p.p.p.");
}

TEST(DifferenceMarking, MarkedMovesKeepTheirMarkers) {
    const auto markersOf = [](const qxToolPath& toolPath) {
        Letters letters;
        for (const qxCNCMovePtr& move : toolPath) {
            // The cast gives null for other kinds of moves, which then add just their point.
            if (const auto* marked = dynamic_cast<const qx5axMarkedMove*>(&*move);
                marked && marked->GetMarkers())
                letters.Add(*marked->GetMarkers());
            letters.text += '.';
        }
        return letters.text;
    };
    qxToolPath first = MakeToolPath<qx5axMarkedMove>(true), second = MakeToolPath<qx5axMarkedMove>(false);
    qxDifferenceTypeTPCompareMark::MarkDifferences(first, second, tolerances, nullptr, 0);
    EXPECT_EQ(markersOf(first), ".o..p..");
    EXPECT_EQ(markersOf(second), ".o..p..");
    // When both toolpaths consist of marked moves, the moves carry the markers and the maps stay
    // empty.
    EXPECT_TRUE(first.GetMarkersMap().empty() && second.GetMarkersMap().empty());

    // With other moves in one of them the toolpaths hold the markers.
    qxToolPath other = MakeToolPath<qx5axMove>(false);
    qxDifferenceTypeTPCompareMark::MarkDifferences(first, other, tolerances, nullptr, 0);
    // These are still the markers of the first comparison. Had the second one written into the
    // moves too, each letter would appear twice.
    EXPECT_EQ(markersOf(first), ".o..p..");
    EXPECT_EQ(GetMarkers(first), ".o..p..");

    // On request each marked move is treated as one, whatever the others are.
    qxToolPath mixed = MakeToolPath<qx5axMarkedMove>(true);
    // A plain sixth move, for which the other toolpath with its five moves has no partner.
    mixed.AddMove(MoveTo({9, 0, 0}));
    // The final true sends orientation and position markers into the five marked moves. The plain
    // one can't hold any, so its difference marker goes into the map.
    MarkDifferences(mixed, other, tolerances, mixed.GetMarkersMap(), nullptr, 0, true);
    EXPECT_EQ(markersOf(mixed), ".o..p...");
    EXPECT_EQ(GetMarkers(mixed), ".....d.");

    // The type is looked at only when a marked move is visited: the plain move leaves the visitor
    // without an update and without an error, the marked one throws.
    qxUpdateMarkedMoveVisitor invalid(qxDifferenceType(3));
    (*other.begin())->AcceptVisitor(invalid);
    EXPECT_FALSE(invalid.IsUpdated());
    EXPECT_EQ(MessageOf([&] { (*first.begin())->AcceptVisitor(invalid); }), "Invalid difference type.");
}

TEST(DifferenceMarking, EndsWhenTheUserWantsTo) {
    // Asks for the break from the first query on, so each function has to throw code 6000 before
    // it has put any marker into the maps.
    struct Stopped : interact::qxUpdateHandlerGeneric {
        bool IsUserBreak() override { return true; }
    };
    qxToolPath first = MakeToolPath<qxCNCMove>(true), second = MakeToolPath<qxCNCMove>(false);
    const auto handler = MakeAuto<Stopped>();
    for (const auto& mark : std::initializer_list<std::function<void()>>{
             [&] { MarkDifferencesBothWays(first, second, tolerances, handler, 0); },
             [&] { qxDifferenceTypeTPCompareMark::MarkDifferences(first, second, tolerances, handler, 0); },
             [&] { MarkVisualDifferencesByContours(first, second, 0.1, handler, 100); }})
        EXPECT_EQ(Thrown(mark).code, 6000u);
    EXPECT_TRUE(first.GetMarkersMap().empty() && second.GetMarkersMap().empty());
}

// Contours, each behind a link that leads to its entry.
using Contours = std::vector<std::vector<Point>>;

static qxToolPath MakeToolPath(const Contours& contours) {
    qxToolPath toolPath(measures::qxMetric);
    toolPath.PrepareForInsertion();
    toolPath.GetChildren().front()->PrepareForInsertion();
    // A reference, as the sections pushed below have to land in the toolpath itself. AddMove then
    // puts its moves into the last of them.
    auto& sections = toolPath.GetChildren().front()->GetChildren().front()->GetChildren();
    sections.clear();
    for (const auto& positions : contours) {
        sections.push_back(MakeAuto<qxTPLink>(qxTPAttributes(), 0u));
        // The first position becomes the last move of the link, and the contour begins with the
        // second one. The list of positions must not be empty.
        toolPath.AddMove(MoveTo(positions.front()));
        sections.push_back(MakeAuto<qxTPContour>());
        for (std::size_t i = 1; i < positions.size(); ++i) toolPath.AddMove(MoveTo(positions[i]));
    }
    return toolPath;
}

// Plain pointers, to compare which moves there are and in what order, not just their values.
static std::vector<qxCNCMove*> GetMoves(const qxToolPath& toolPath) {
    std::vector<qxCNCMove*> moves;
    for (const auto& move : toolPath) moves.push_back(&*move);
    return moves;
}

// Around a rectangle from some point on it, back to this point.
static std::vector<Point> GoAround(const Point& corner, int movesCount, double start, bool isReversed) {
    std::vector<Point> positions;
    // Turns a way along the outline into a point. The rectangle is 4 by 2, so one round is 12 long
    // and longer ways wrap around: both 5 and 17 give (4, 1) from the corner.
    const auto at = [&](double way) {
        way -= 12 * std::floor(way / 12);
        const Point offset = way < 4    ? Point(way, 0, 0)
                             : way < 6  ? Point(4, way - 4, 0)
                             : way < 10 ? Point(10 - way, 2, 0)
                                        : Point(0, 12 - way, 0);
        return corner + offset;
    };
    // Each corner and points between them.
    std::vector<double> ways = {0, 4, 6, 10};
    // Spreads the further points evenly, half a step in from the corner: for 8 moves they lie at
    // 1.5, 4.5, 7.5 and 10.5. For 4 moves the loop doesn't run, so nothing is divided by zero.
    for (int i = 4; i < movesCount; ++i) ways.push_back(12. * (i - 3.5) / (movesCount - 4));
    // Puts all ways behind the start and at most one round ahead, so that sorting gives the order
    // of travel. From 4 on, the corners 0, 4, 6, 10 become 6, 10, 12, 16.
    for (double& way : ways) way = way <= start ? way + 12 : way;
    std::sort(ways.begin(), ways.end());
    positions.push_back(at(start));
    for (const double way : ways) positions.push_back(at(way));
    // If the start is itself one of the points, the last way already leads back to it, as 16 does
    // for a start of 4. Otherwise the round is closed here.
    if (ways.back() != start + 12) positions.push_back(at(start));
    if (isReversed) std::reverse(positions.begin(), positions.end());
    return positions;
}

TEST(MarkVisualDifferencesByContours, AcceptsOtherOrdersDirectionsAndStarts) {
    // The fixed seed yields the same numbers in each run; the trial is printed to find a failing
    // case again.
    std::mt19937 random(8);
    for (int trial = 0; trial < 300; ++trial) {
        const int contoursCount = 1 + random() % 4;
        const auto make = [&](int movesCount) {
            Contours contours;
            for (int i = 0; i < contoursCount; ++i)
                contours.push_back(
                    GoAround({i * 10., i * 3., 0}, movesCount, random() % 24 * 0.5, random() % 2));
            if (random() % 2) std::reverse(contours.begin(), contours.end());
            return MakeToolPath(contours);
        };
        // The first toolpath has just the corners and its starting points, the second up to 28
        // points more on the same outlines. Contours thus have to be matched by shape, not move by
        // move.
        qxToolPath first = make(4), second = make(4 + 4 * int(random() % 8));
        const auto firstMoves = GetMoves(first), secondMoves = GetMoves(second);
        MarkVisualDifferencesByContours(first, second, 1e-6, nullptr, 1000);
        EXPECT_EQ(first.GetMarkersMap().size() + second.GetMarkersMap().size(), 0u) << trial;
        // Comparing contours in another order or direction must not rearrange the toolpaths
        // themselves.
        EXPECT_EQ(GetMoves(first), firstMoves);
        EXPECT_EQ(GetMoves(second), secondMoves);
    }
}

TEST(MarkVisualDifferencesByContours, MarksWhatHasNoPartner) {
    const auto makeRow = [](double y, int movesCount) {
        std::vector<Point> positions;
        for (int i = 0; i < movesCount; ++i) positions.emplace_back(i, y, 0);
        return positions;
    };
    const Contours rows = {makeRow(0, 4), makeRow(5, 5), makeRow(9, 6)};
    struct Case {
        Contours first, second;
        std::int32_t max;
        std::string firstMarkers, secondMarkers;
    };
    // A row has its first move in the link; the contour takes it over.
    for (const Case& c : {
             // The rows have 4, 5 and 6 moves, hence 15 points. Without its partner the third row
             // is marked from the tenth move on. A limit of 5 covers the first row and one move of
             // the second, and applies to each toolpath separately. Unlike in the functions above,
             // 0 means no markers at all.
             Case{rows, rows, 100, "...............", "..............."},
             Case{rows, {rows[0], rows[1]}, 100, ".........v.v.v.v.v.v.", "........."},
             Case{rows, {rows[0], rows[1]}, 2, ".........v.v.....", "........."},
             Case{rows, {makeRow(3, 5)}, 5, "v.v.v.v.v...........", "v.v.v.v.v."},
             Case{rows, {makeRow(3, 5)}, 0, "...............", "....."},
         }) {
        qxToolPath first = MakeToolPath(c.first), second = MakeToolPath(c.second);
        MarkVisualDifferencesByContours(first, second, 0.1, nullptr, c.max);
        EXPECT_EQ(GetMarkers(first), c.firstMarkers) << c.max;
        EXPECT_EQ(GetMarkers(second), c.secondMarkers) << c.max;
    }
    // A toolpath without any content is an error here, while the marking by orientation and
    // position accepts one.
    qxToolPath none(measures::qxMetric), toolPath = MakeToolPath(rows);
    EXPECT_EQ(MessageOf([&] { MarkVisualDifferencesByContours(toolPath, none, 0.1, nullptr, 9); }),
              "Accessing QX_NULL pointer");
}
