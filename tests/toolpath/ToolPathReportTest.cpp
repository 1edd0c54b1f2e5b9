/*
 * Checks how two tool paths are judged against each other and how the outcome is put into words.
 * Compare runs the comparison on small built paths and folds the report into a verdict and two
 * strings. The expected texts show that properties are compared between moves whose positions
 * match, while positions and axes are judged for the paths as a whole. Move numbers and attributes
 * also have their texts tested on their own.
 */
#include "tests/Thrown.h"
#include "toolpath/qxMoveDifferenceTable.h"
#include "toolpath/qxTPAttributesComparer.h"
#include "toolpath/qxTPUtils.h"

#include <gtest/gtest.h>
#include <random>

using namespace cadcam;
using Point = qxTPoint3d<double>;
using Attributes = qxTPAttributes;
using misc::MakeAuto;

static const Point upright(0, 0, 1);

static qxCNCMovePtr MoveTo(const Point& position, const Point& axis = upright) {
    return MakeAuto<qxCNCMove>(position, axis, 1000, false, 0, 0);
}

// Appends to the last slice of the last pass and makes these levels where they are missing. The
// returned reference stays valid because the path keeps the section after the local pointer is
// gone.
template<class Section = qxTPContour, class... Arguments>
static Section& AddSection(qxToolPath& toolPath, const Arguments&... arguments) {
    if (toolPath.GetChildren().empty()) toolPath.GetChildren().push_back(MakeAuto<qxTPPass>());
    qxTPPass& pass = *toolPath.GetChildren().back();
    if (pass.GetChildren().empty()) pass.GetChildren().push_back(MakeAuto<qxTPSlice>());
    const auto section = MakeAuto<Section>(arguments...);
    pass.GetChildren().back()->GetChildren().push_back(section);
    return *section;
}

static qxToolPath MakeToolPath(const std::vector<Point>& positions) {
    qxToolPath toolPath(measures::qxMetric);
    for (const Point& position : positions) toolPath.AddMove(MoveTo(position));
    return toolPath;
}

// Verdict 0 stands for equal paths, 1 for poses that agree move by move within the tolerances, 2
// for paths that agree as lines with their moves placed differently, and 3 for more than that, a
// changed property included.
struct Comparison {
    int verdict;
    std::string properties; // of the five first rows, without those that are equal
    std::string poses;
    bool operator==(const Comparison&) const = default;
};
static std::ostream& operator<<(std::ostream& out, const Comparison& c) {
    return out << c.verdict << " [" << c.properties << "] " << c.poses;
}

// The first five rows hold properties, the last two positions and axes. Since rows reading Eq are
// left out, an empty properties string means that all five are equal.
static Comparison Compare(const qxToolPath& first, const qxToolPath& second, double tolerance = 0.01) {
    qxTPComparisonReport report;
    const int verdict =
        qxTPUtils::CompareToolpaths(first, second, {tolerance, tolerance, 10}, 0.9999, report);
    EXPECT_EQ(report.size(), 7u);
    Comparison result{verdict, "", ToAnsi(report[5].second + " " + report[6].second)};
    std::string categories;
    for (const auto& [category, text] : report) categories += ToAnsi(category) + " ";
    for (int row = 0; row < 5; ++row)
        if (report[row].second != "Eq")
            result.properties += ToAnsi(report[row].first + " " + report[row].second);
    // The order of the rows depends on the verdict: link comes second for equal paths and fourth
    // otherwise.
    EXPECT_EQ(categories, verdict ? "attr type feed link movereport xyz abc "
                                  : "attr link type feed movereport xyz abc ");
    return result;
}

TEST(CompareToolpaths, NamesDifferentProperties) {
    const auto make = [] {
        qxToolPath toolPath(measures::qxMetric);
        AddSection(toolPath);
        for (int i = 0; i < 5; ++i) toolPath.AddMove(MoveTo({double(i), 0, 0}));
        return toolPath;
    };
    const qxToolPath toolPath = make();
    EXPECT_EQ(Compare(toolPath, make()), (Comparison{0, "", "Eq Eq"}));

    struct Case {
        std::function<void(qxToolPath&, qxCNCMove& third)> change;
        const char* difference;
    };
    // Numbers in the texts count from 1, so the third move, at offset 2, appears as 3, and a
    // change to all five as 1-5.
    for (const Case& c : {
             Case{[](auto&, auto&m) { m.SetFeedrate(1200); }, "feed 1000.0000->1200.0000:3;"},
             Case{[](auto&t, auto&) {
                      for (const auto& move : t) move->SetFeedrate(5);
                  },
                  "feed 1000.0000->5.0000:1-5;"},
             Case{[](auto&, auto&m) { m.SetRapid(true); }, "type Rapid move status:0->1:3;"},
             Case{[](auto&, auto&m) { m.SetCollisionState(-1); }, "type Collision state:0->-1:3;"},
             Case{[](auto&, auto&m) { m.SetParameterization(0.5); },
                  "type Parameterization against original path:0.000000->0.500000:3;"},
             Case{[](auto&t, auto&m) {
                      m.SetMoveType(MOVE_OFFSET);
                      m.SetFeedrate(7);
                      // Even an empty report makes the move count as having one.
                      t.GetMoveReportsMapper().SetMoveReports(t.begin(), {});
                  },
                  "type MOVE_NORMAL->MOVE_OFFSET:3;feed 1000.0000->7.0000:3;movereport "
                  "NoReport->HasReport:1;"},
         }) {
        qxToolPath changed = make();
        c.change(changed, **std::next(changed.begin(), 2));
        EXPECT_EQ(Compare(toolPath, changed), (Comparison{3, c.difference, "Eq Eq"}));
    }
}

TEST(CompareToolpaths, ComparesSectionsOfMoves) {
    const auto make = [](bool isLink) {
        Attributes attributes;
        // The section with this attribute holds moves 2 and 3; the move before it is the same in
        // both paths.
        attributes.SetAttribute<Attributes::ROTATION_NUMBER>(isLink ? 2 : 1);
        qxToolPath toolPath(measures::qxMetric);
        AddSection(toolPath).AddMove(MoveTo({0, 0, 0}));
        qxTPSection& section = isLink
                                   ? static_cast<qxTPSection&>(AddSection<qxTPLink>(toolPath, attributes, 0u))
                                   : AddSection(toolPath, attributes);
        for (int i = 1; i < 3; ++i) section.AddMove(MoveTo({double(i), 0, 0}));
        return toolPath;
    };
    EXPECT_EQ(Compare(make(false), make(true)),
              (Comparison{3, "attr ROTATION_NUMBER:1->2:2;3;link 0->1:2;3;", "Eq Eq"}));

    // A link has partners in links of its type only.
    qxToolPath other = make(true);
    static_cast<qxTPLink&>(*other.GetChildren().front()->GetChildren().front()->GetChildren().back())
        .SetLinkType(7);
    // The moves of the link go without partners, and the single move of the contour accounts for
    // the equal properties.
    EXPECT_EQ(Compare(make(true), other), (Comparison{1, "", "Eq Eq"}));
}

TEST(CompareToolpaths, JudgesPoses) {
    const std::vector<Point> line = {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {3, 0, 0}};
    const qxToolPath toolPath = MakeToolPath(line);
    // Expected where no move has its position in the other path, which leaves no pair to compare
    // properties on.
    const std::string none = "attr n/atype n/afeed n/alink n/amovereport n/a";
    struct Case {
        std::vector<Point> positions;
        double tolerance;
        Comparison expected;
    };
    // The path to compare with has moves at x = 0, 1, 2 and 3. A shift of 0.5 passes at tolerance
    // 1 but not at 0.5, as moves have to be closer than the tolerance to pair up; there the lines
    // still agree, and at 0.1 they don't. Where the ends agree, inner moves may lie elsewhere on
    // the line or be absent, which gives 2. A path that ends at x = 2 is 1 too short.
    for (const Case& c : {
             Case{{{0.5, 0, 0}, {1.5, 0, 0}, {2.5, 0, 0}, {3.5, 0, 0}}, 1, {1, none, "Tol Eq"}},
             Case{{{0.5, 0, 0}, {1.5, 0, 0}, {2.5, 0, 0}, {3.5, 0, 0}}, 0.5, {2, none, "Tol Eq"}},
             Case{{{0.5, 0, 0}, {1.5, 0, 0}, {2.5, 0, 0}, {3.5, 0, 0}}, 0.1, {3, none, "Dif Eq"}},
             Case{{{0, 0, 0}, {1.5, 0, 0}, {2.5, 0, 0}, {3, 0, 0}}, 0.1, {2, "", "Tol Eq"}},
             Case{{{0, 0, 0}, {3, 0, 0}}, 0.1, {2, "", "Tol Tol"}},
             Case{{{0, 0, 0}, {2, 0, 0}}, 0.1, {3, "", "Dif Dif"}},
             Case{{{0, 0, 0}}, 0.1, {3, "", "Dif Dif"}},
             Case{{}, 0.1, {3, none, "Dif Dif"}},
         }) {
        const qxToolPath other = MakeToolPath(c.positions);
        EXPECT_EQ(Compare(toolPath, other, c.tolerance), c.expected) << c.positions.size();
        EXPECT_EQ(Compare(other, toolPath, c.tolerance), c.expected) << c.positions.size();
    }
    // The contours lie elsewhere by little, and in another order.
    const std::vector<Point> moved = {{2.001, 0, 0}, {3.001, 0, 0}, {0.001, 0, 0}, {1.001, 0, 0}};
    EXPECT_EQ(Compare(toolPath, MakeToolPath(moved)), (Comparison{1, none, "Tol Eq"}));

    // A tilt of 1e-3 has a cosine of about 0.9999995, above the 0.9999 that Compare passes. The
    // later tilt of 0.1 has about 0.995 and fails.
    qxToolPath tilted = MakeToolPath(line);
    (*tilted.begin())->SetOrientation({0, 1e-3, 1});
    EXPECT_EQ(Compare(toolPath, tilted), (Comparison{1, "", "Eq Tol"}));
    (*tilted.begin())->SetOrientation({0, 0.1, 1});
    EXPECT_EQ(Compare(toolPath, tilted), (Comparison{3, "", "Eq Dif"}));
    (*tilted.begin())->SetOrientation({});
    // An axis of length zero has no direction, and the comparison throws before it has written a
    // single row.
    qxTPComparisonReport report;
    EXPECT_EQ(Thrown([&] {
                  qxTPUtils::CompareToolpaths(toolPath, tilted, {1, 1, 1}, 0.9, report);
              }).code,
              2189u);
    EXPECT_TRUE(report.empty());
}

// A path along y, with x almost the same for all moves.
TEST(CompareToolpaths, SeesThroughRounding) {
    // The generator starts from the same seed in each call, so paths made with the same arguments
    // are identical, noise included. Neighbours lie 1 apart in y, and their axes differ by 0.5e-3
    // in angle.
    const auto make = [](double x, double noise) {
        std::mt19937 random(3);
        std::uniform_real_distribution<double> unit(-1, 1);
        qxToolPath toolPath(measures::qxMetric);
        for (int i = 0; i < 1000; ++i) {
            const double tilt = i * 0.5e-3;
            toolPath.AddMove(
                MoveTo({x + noise * unit(random), double(i), 0}, {std::sin(tilt), 0, std::cos(tilt)}));
        }
        return toolPath;
    };
    // Noise of 1e-9 is too large to count as equal but far below the tolerance of 0.01.
    EXPECT_EQ(Compare(make(50, 0), make(50, 1e-9)).poses, "Tol Eq");
    EXPECT_EQ(Compare(make(50, 0), make(50, 1e-9)).verdict, 1);

    // Neighbours differ by a few units in the last place, which is about what makes positions equal.
    for (const double x : {2000., 5000.}) {
        const qxToolPath toolPath = make(x, 1e-12);
        qxToolPath other = make(x, 1e-12);
        (*std::next(other.begin(), 499))->SetFeedrate(1);
        // The changed move is at offset 499 and has to meet its own counterpart, or other numbers
        // would show up.
        EXPECT_EQ(Compare(toolPath, other), (Comparison{3, "feed 1000.0000->1.0000:500;", "Eq Eq"}));
    }
}

TEST(FormatDifferenceTable, ShortensRuns) {
    const auto format = [&](const std::set<qxMoveNumberPair>& pairs) {
        return ToAnsi(FormatDifferenceTable({{"text", pairs}}));
    };
    // Numbers 3 to 5 are joined to a run, and as its last pair has another number in the second
    // path, that 7 follows in brackets. Two numbers in a row, as in the next case, aren't joined.
    EXPECT_EQ(format({{3, 3}, {4, 4}, {5, 7}, {9, 9}}), "text:3-5(7);9;");
    EXPECT_EQ(format({{3, 3}, {4, 4}, {9, 9}}), "text:3;4;9;");
    EXPECT_EQ(format({{6, 2}}), "text:6(2);");
    EXPECT_EQ(format({{2, 2}, {2, 5}}), "text:2;2(5);");
    EXPECT_EQ(FormatDifferenceTable({}), "");
}

TEST(qxTPAttributesComparer, NamesDifferentAttributes) {
    Attributes first, second;
    const auto lines = [&] { return qxTPAttributesComparer::CompareAll(first, second); };
    EXPECT_TRUE(lines().empty());
    first.SetAttribute<Attributes::AC_GEODESIC_LINK>(true);
    first.SetAttribute<Attributes::IMPELLER_AROUND_BLADE_CW>(true);
    second.SetAttribute<Attributes::IMPELLER_AROUND_BLADE_CW>(false);
    first.SetAttribute<Attributes::GOUGE_FLAGS>(4294967295u);
    second.SetAttribute<Attributes::GOUGE_FLAGS>(4294967295u);
    second.SetAttribute<Attributes::AC_GEODESIC_DISTANCE>(0.25);
    // The lines don't follow the order in which the attributes were set. An attribute set on one
    // side only is listed, and the equal GOUGE_FLAGS give no line.
    EXPECT_EQ(lines(), (std::vector<qxstring>{
                           "IMPELLER_AROUND_BLADE_CW:1->0",
                           "AC_GEODESIC_DISTANCE:Attribute is empty->0.25000000000000000000",
                           "AC_GEODESIC_LINK:1->Attribute is empty",
                       }));

    EXPECT_EQ(GetAttributeName(35), "RAVLIN_INCOMPLET_CUT");
    EXPECT_EQ(GetAttributeName(72), "AC_ADDITIVE_CONTOUR_HOLLOW_VOLUME");
    // 72 still has a name, while the keys 0 and 73 have none.
    for (const int key : {-1, 0, 73})
        EXPECT_EQ(MessageOf([&] { GetAttributeName(key); }), "String not found");
}
