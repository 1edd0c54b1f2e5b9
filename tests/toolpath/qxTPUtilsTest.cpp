/*
 * Checks the measuring functions of qxTPUtils on toolpaths small enough to work out by hand. Their
 * sections come from AddSection, which fills the last slice of the last pass, so moves follow the
 * order of the calls. The tilt cases vary only the tool axis, while the length and layer cases
 * vary positions under an upright axis. Expected values are derived from the inputs beside them,
 * so the two have to change together.
 */
#include "toolpath/qxTPUtils.h"

#include "tests/Thrown.h"
#include "toolpath/qxTPHelixFit.h"

#include <gtest/gtest.h>
#include <numbers>

using namespace cadcam;
using Point = qxTPoint3d<double>;
using misc::MakeAuto;

static const Point upright(0, 0, 1), lying(0, 1, 0);
constexpr double pi = std::numbers::pi;

static qxCNCMovePtr MoveTo(const Point& position, const Point& axis = upright, double feedrate = 6) {
    return MakeAuto<qxCNCMove>(position, axis, feedrate, false, 0, 0);
}

// Makes a pass or slice only where none exists, so a pass the caller has just pushed receives the
// section.
static qxTPSection& AddSection(qxToolPath& toolPath, bool isLink, const qxTPAttributes& attributes = {}) {
    if (toolPath.GetChildren().empty()) toolPath.GetChildren().push_back(MakeAuto<qxTPPass>());
    qxTPPass& pass = *toolPath.GetChildren().back();
    if (pass.GetChildren().empty()) pass.GetChildren().push_back(MakeAuto<qxTPSlice>());
    auto& sections = pass.GetChildren().back()->GetChildren();
    if (isLink)
        sections.push_back(MakeAuto<qxTPLink>(attributes, 0u));
    else
        sections.push_back(MakeAuto<qxTPContour>(attributes));
    return *sections.back();
}

// Each point gets a contour of its own, so every segment measured runs between sections, not
// inside one.
static qxToolPath MakeToolPath(const std::vector<Point>& positions) {
    qxToolPath toolPath(measures::qxMetric);
    for (const Point& position : positions) AddSection(toolPath, false).AddMove(MoveTo(position));
    return toolPath;
}

// One letter for a move: z and y for its axis, small in contours and large in links, with a point before
// another section and a bar before another pass.
static qxToolPath MakeTilted(const char* moves) {
    qxToolPath toolPath(measures::qxMetric);
    toolPath.GetChildren().push_back(MakeAuto<qxTPPass>());
    qxTPSection* section = nullptr;
    for (; *moves; ++moves) {
        // AddSection would go on filling the old pass, so a bar has to push the new one itself.
        // "|zz" thus begins with an empty pass.
        if (*moves == '|') toolPath.GetChildren().push_back(MakeAuto<qxTPPass>());
        if (*moves == '|' || *moves == '.') {
            section = nullptr;
            continue;
        }
        // Capitals come before small letters in ASCII, so 'Z' < 'a' makes a link. Only a section's
        // first letter decides this.
        if (!section) section = &AddSection(toolPath, *moves < 'a');
        section->AddMove(MoveTo({}, *moves == 'z' || *moves == 'Z' ? upright : lying));
    }
    return toolPath;
}

TEST(qxTPUtils, TellsHowTheToolTilts) {
    // One axis throughout gives 1, links included. "zz|yy" gives 2, as the axis changes only from
    // pass to pass, and "zzy" gives 3, as it changes within one.
    const std::pair<const char*, int> cases[] = {
        {"zz", 1},       {"ZZ.zz.ZZ", 1}, {"zz|yy", 2},    {"ZZ.zz.ZZ|ZZ.yy.ZZ", 2},
        {"zzy", 3},      {"ZZ.yy", 3},    {"ZY.zz", 3},    {"ZZ", 1},
        {"ZY", 3},       {"zz|zz", 1},    {"zz|zz.ZY", 2}, {"zz|yyz", 3},
        {"zz.YY.zz", 3}, {"zz.ZZ.zz", 1}, {"zz|ZZ", 1},    {"zz|YY", 3},
        {"|zz", 1},
    };
    for (const auto& [moves, type] : cases)
        EXPECT_EQ(qxTPUtils::GetToolpathType(MakeTilted(moves)), type) << moves;
    for (const qxToolPath& empty : {qxToolPath(measures::qxMetric), MakeTilted("")})
        EXPECT_EQ(MessageOf([&] { qxTPUtils::GetToolpathType(empty); }),
                  "qxTPUtils::GetToolpathType -> Empty toolpath provided.");
}

TEST(qxTPUtils, MeasuresAnglesAndSegments) {
    struct Case {
        std::vector<Point> positions;
        std::vector<double> angles, lengths;
    };
    const Point o(0, 0, 0), x(3, 0, 0), xx(9, 0, 0), xy(3, 4, 0);
    // Angles lie between the two segments that meet at a point, in radians: pi straight on, 0 for
    // turning back. In {o, x, x, xy} the repeated point adds a length of 0 but no angle. The last
    // case turns by 60 degrees, which leaves 120, or 2 * pi / 3.
    for (const Case& c : {
             Case{{}, {0}, {0}},
             Case{{x}, {0}, {0}},
             Case{{o, x}, {0}, {3}},
             Case{{o, x, xx}, {pi}, {3, 6}},
             Case{{o, x, xy, x}, {pi / 2, 0}, {3, 4, 4}},
             Case{{o, x, x, xy}, {pi / 2}, {3, 0, 4}},
             Case{{o, o, x, xx}, {}, {0, 3, 6}},
             Case{{o, x, {6, std::sqrt(27), 0}}, {2 * pi / 3}, {3, 6}},
         }) {
        const qxToolPath toolPath = MakeToolPath(c.positions);
        const std::vector<double> angles = qxTPUtils::GetVertexAngles(toolPath),
                                  lengths = qxTPUtils::GetSegmentLengths(toolPath);
        ASSERT_EQ(angles.size(), c.angles.size());
        ASSERT_EQ(lengths.size(), c.lengths.size());
        double length = 0;
        for (std::size_t i = 0; i < angles.size(); ++i) EXPECT_NEAR(angles[i], c.angles[i], 1e-12);
        for (std::size_t i = 0; i < lengths.size(); ++i) {
            EXPECT_NEAR(lengths[i], c.lengths[i], 1e-12);
            length += c.lengths[i];
        }
        EXPECT_NEAR(qxTPUtils::GetToolpathLength(toolPath), length, 1e-12);
    }
    const qxToolPath bent = MakeToolPath({o, x, xy, x, xx}), still = MakeToolPath({o, o, x});
    EXPECT_EQ(qxTPUtils::GetMaxSegmentLength(bent), 6);
    EXPECT_EQ(qxTPUtils::GetMinSegmentLength(bent), 3);
    // The largest angle comes in degrees, whereas GetVertexAngles gives radians.
    EXPECT_NEAR(qxTPUtils::GetMaxVertexAngle(bent), 90, 1e-12);
    EXPECT_EQ(qxTPUtils::GetMinVertexAngle(bent), 0);
    EXPECT_EQ(qxTPUtils::GetMaxVertexAngle(still), 0);
    EXPECT_EQ(qxTPUtils::GetMinVertexAngle(still), 0);
}

TEST(qxTPUtils, MeasuresKindsOfSections) {
    qxToolPath toolPath(measures::qxMetric);
    const auto add = [&](bool isLink, double from, double to, const qxTPAttributes& attributes = {}) {
        qxTPSection& section = AddSection(toolPath, isLink, attributes);
        section.AddMove(MoveTo({from, 0, 0}));
        section.AddMove(MoveTo({to, 0, 0}));
    };
    qxTPAttributes attributes;
    attributes.SetAttribute<qxTPAttributes::CRC_ON>(true);
    // The places are one less than powers of two, so the stretches between them are 1, 2, 4, 8,
    // 16, 32 and 64 long, and a wrong sum tells which ones it took.
    add(true, 0, 1);
    AddSection(toolPath, false);
    add(true, 3, 7);
    add(false, 15, 31, attributes);
    add(true, 63, 127);
    qxTPSection& helixes = AddSection(toolPath, false, attributes);
    const qxCNCMoveList moves = {MoveTo({10, 0, 0}), MoveTo({-10, 0, 5})};
    helixes.GetChildren().push_back(
        MakeAuto<qxTPHelixFit>(moves.front(), upright, 1., 0.1, 1., moves.begin(), moves.end()));

    const std::size_t helixMoves = helixes.GetChildren().front()->GetMoves().size();
    // The 2 is the gap between the first two links, across the empty contour. The gaps of 8 and 32
    // on either side of the filled contour belong to neither sum.
    EXPECT_EQ(qxTPUtils::GetLinkLength(toolPath), 1 + 2 + 4 + 64);
    EXPECT_EQ(qxTPUtils::GetPolylineLength(toolPath), 1 + 4 + 16 + 64);
    EXPECT_EQ(qxTPUtils::CountPolylineMoves(toolPath), 8u);
    EXPECT_EQ(qxTPUtils::CountHelixMoves(toolPath), helixMoves);
    EXPECT_EQ(qxTPUtils::CountMovesWithAttributes(toolPath), 2 + helixMoves);
    EXPECT_NEAR(qxTPUtils::GetHelixLength(toolPath), std::hypot(20, 5), 1e-12);
}

TEST(qxTPUtils, FindsLayers) {
    qxToolPath toolPath(measures::qxMetric);
    const auto add = [&](bool isLink, double height, int movesCount) {
        qxTPSection& section = AddSection(toolPath, isLink);
        for (int i = 0; i < movesCount; ++i) section.AddMove(MoveTo({double(i), 0, height}));
        return &section;
    };
    add(false, 0, 4);
    add(true, 1, 3);
    add(false, 2, 1);
    add(false, 3, 3)->AddMove(MoveTo({0, 0, 4}));
    add(false, 5e-13, 2);
    // Only level segments inside a contour make a layer: the link at 1, the single move at 2 and
    // the step up to 4 make none. Height 5e-13 counts as 0, which leaves layers at 0 and 3.
    EXPECT_EQ(qxTPUtils::CountLayers(toolPath, upright), 2u);
    EXPECT_EQ(qxTPUtils::CountLayers(toolPath, {0, 0, 0}), 1u);

    // 10 seconds a segment; the third move stands still for the clock.
    (*std::next(toolPath.begin(), 2))->SetFeedrate(0);
    qxMoveReports reports;
    reports.SetSwarfReport(MakeAuto<qxMoveSwarfReport>(7));
    auto& mapper = toolPath.GetMoveReportsMapper();
    for (const qxCNCMovePtr& move : toolPath) mapper.SetMoveReports(move, reports);
    // The second move loses its entry, so marking has to make a new one there and keep the swarf
    // reports of the others.
    mapper.RemoveMoveReports(*std::next(toolPath.begin()));
    // The layer at 0 takes 30 seconds: 10 each for its second and fourth moves, none for the
    // third, and 10 in the last section. The layer at 3 takes 20, exactly the limit, and gets no
    // plus.
    qxTPUtils::MarkLayerTimes(toolPath, upright, 20);
    std::string marks;
    for (const qxCNCMovePtr& move : toolPath) {
        const qxMoveReports& of = mapper.GetMoveReports(move);
        marks += !of.GetLayerTimeReport() ? '.' : of.GetLayerTimeReport()->GetValue() ? '+' : '-';
        EXPECT_EQ(bool(of.GetSwarfReport()), marks.size() != 2);
    }
    EXPECT_EQ(marks, ".+--...."
                     ".--."
                     ".-");
}
