/*
 * Checks that qxToolPath, a tree of passes, slices, sections and fits, behaves like one flat list
 * of moves, and that the markers, reports and attributes kept with it follow along. Markers and
 * reports belong to move objects, not to places in the list, so a move that occurs twice has one
 * entry and a deep copy has to carry the entries over to its new moves. MakeRandomToolPath
 * supplies shapes with many empty containers for the walking test, and MakeRichToolPath the
 * toolpath from which the copy and equality tests start.
 */
#include "tests/Thrown.h"
#include "toolpath/qxMoveVisitors.h"
#include "toolpath/qxSectionFitInfoGetter.h"
#include "toolpath/qxSectionInfoGetter.h"

#include <gtest/gtest.h>
#include <random>

using namespace cadcam;
using Point = qxTPoint3d<double>;
using measures::qxInch;
using measures::qxMetric;
using misc::MakeAuto;

static qxCNCMovePtr MoveTo(double x) {
    return MakeAuto<qxCNCMove>(Point(x, 0, 0), Point(0, 0, 1), 0, false, 0, 0);
}

static std::vector<double> PlacesOf(const qxToolPath& toolPath) {
    std::vector<double> places;
    for (const qxCNCMovePtr& move : toolPath) places.push_back(move->GetPosition().x);
    return places;
}

static qxMoveGenericMarkerPtr Number(std::uint64_t value) {
    return MakeAuto<qxMoveGenericMarker>(value);
}

// Containers of random sizes, many of them empty. The moves' places count up from 0.
static qxToolPath MakeRandomToolPath(std::mt19937& random) {
    qxToolPath toolPath(qxMetric);
    double place = 0;
    // Runs fill from 0 to most times; the count is drawn once, before the first run. Taking the
    // remainder of mt19937's output, which the standard fixes, gives the same toolpaths with every
    // library.
    const auto repeat = [&](int most, auto fill) {
        for (int count = int(random() % (most + 1)); count > 0; --count) fill();
    };
    repeat(3, [&] {
        const auto pass = toolPath.GetChildren().emplace_back(MakeAuto<qxTPPass>());
        repeat(3, [&] {
            const auto slice = pass->GetChildren().emplace_back(MakeAuto<qxTPSlice>());
            repeat(3, [&] {
                const auto section = slice->GetChildren().emplace_back(MakeAuto<qxTPContour>());
                repeat(3, [&] {
                    const auto fit = section->GetChildren().emplace_back(MakeAuto<qxTPPolyLineFit>());
                    repeat(2, [&] { fit->AddMove(MoveTo(place++)); });
                });
            });
        });
    });
    return toolPath;
}

TEST(qxToolPath, MakesMissingContainers) {
    // Both ways of adding a first move have to create the whole chain of pass, slice, section and
    // fit, with a contour and a polyline as the kinds chosen.
    for (const bool atFront : {false, true}) {
        qxToolPath toolPath(qxMetric);
        EXPECT_EQ(toolPath.begin(), toolPath.end());
        atFront ? toolPath.AddMoveAtFront(MoveTo(1)) : toolPath.AddMove(MoveTo(1));
        EXPECT_EQ(toolPath.GetMovesCount(), 1);
        const qxTPSection& section =
            *toolPath.GetChildren().front()->GetChildren().front()->GetChildren().front();
        EXPECT_FALSE(GetSectionInfo(section).isLink);
        EXPECT_EQ(section.GetCount(), 0u);
        EXPECT_EQ(GetKindOfFit(*section.GetChildren().front()), qxSectionFitInfoGetter::PolyLineFit);
        EXPECT_EQ(&**toolPath.begin(), &*section.GetChildren().front()->GetMoves().front());
    }
    const qxTPLink link({}, 7);
    EXPECT_TRUE(GetSectionInfo(link).isLink);
    EXPECT_EQ(GetSectionInfo(link).linkType, 7u);
}

TEST(qxToolPath, WalksAndInsertsLikeOneList) {
    std::mt19937 random(3);
    for (int round = 0; round < 500; ++round) {
        qxToolPath toolPath = MakeRandomToolPath(random);
        // A plain vector takes the same insertions and serves as the model. Places count up from
        // 0, so it starts as the list of its own indexes.
        std::vector<double> expected(toolPath.GetMovesCount());
        for (std::size_t i = 0; i < expected.size(); ++i) expected[i] = double(i);
        for (int i = 0; i < 5; ++i) {
            // The size itself is a valid index and inserts at the end, which is the only choice
            // for a toolpath without moves.
            const std::size_t index = random() % (expected.size() + 1);
            const auto position = std::next(toolPath.begin(), std::ptrdiff_t(index));
            const auto inserted = toolPath.Insert(position, MoveTo(-i));
            expected.insert(expected.begin() + std::ptrdiff_t(index), -i);
            ASSERT_EQ((*inserted)->GetPosition().x, -i);
            // An iterator taken before the insertion stays good and still names the move, or the
            // end, that now follows the new one.
            ASSERT_EQ(std::next(inserted), position);
        }
        ASSERT_EQ(PlacesOf(toolPath), expected);
        auto position = toolPath.end();
        for (std::size_t i = expected.size(); i-- > 0;)
            ASSERT_EQ((*--position)->GetPosition().x, expected[i]);
        ASSERT_EQ(position, toolPath.begin());
    }
}

TEST(qxToolPath, ConvertsEachMoveOnce) {
    qxToolPath toolPath(qxMetric);
    // Conversion is by 25.4, so 254 becomes 10 and the auxiliary point's 25.4 becomes 1, while the
    // auxiliary vector is a direction and, like the feedrate, keeps its numbers.
    const auto first = MakeAuto<qx5axMove>(*MoveTo(254), Point(25.4, 0, 0), Point(1, 0, 0), 0, true);
    first->SetFeedrate(100);
    toolPath.AddMove(first);
    // Its axis isn't a unit vector, so its side can't be computed.
    toolPath.AddMove(MakeAuto<qx6axMove>(qx5axMove(qxCNCMove({50.8, 0, 0}, {0, 0, 2}, 0, false, 0, 0)), 1.));
    toolPath.AddMove(first);
    // The same move now occurs twice in a pass that itself occurs twice. Converting it at each of
    // the four visits would give 254 / 25.4^4, about 0.0006, instead of 10.
    toolPath.GetChildren().push_back(toolPath.GetChildren().front());
    toolPath.SetUnits(qxInch, false);
    EXPECT_NEAR(first->GetPosition().x, 10, 1e-12);
    EXPECT_NEAR(first->GetAuxiliaryPoint().x, 1, 1e-12);
    EXPECT_EQ(first->GetAuxiliaryVector(), Point(1, 0, 0));
    EXPECT_EQ(first->GetFeedrate(), 100);
    EXPECT_NEAR((*std::next(toolPath.begin()))->GetPosition().x, 2, 1e-12);
    toolPath.SetUnits(qxMetric, false);
    EXPECT_NEAR(first->GetPosition().x, 254, 1e-10);

    // A null move makes the conversion throw, and that must leave everything as it was: positions
    // and units both stay metric.
    toolPath.AddMove(nullptr);
    EXPECT_THROW(toolPath.SetUnits(qxInch, false), misc::qxException);
    EXPECT_NEAR(first->GetPosition().x, 254, 1e-10);
    EXPECT_EQ(toolPath.GetUnits(), qxMetric);
}

// With a closed contour, a link, attributes, a marked move, markers and reports.
static qxToolPath MakeRichToolPath() {
    qxToolPath toolPath(qxMetric);
    const auto first = MoveTo(0);
    // The same object is added at both ends, so whatever is attached to move 0 also belongs to
    // move 3.
    for (const auto& move : {first, MoveTo(1), MoveTo(2), first}) toolPath.AddMove(move);
    auto& sections = toolPath.GetChildren().front()->GetChildren().front()->GetChildren();
    sections.front()->SetAttribute<qxTPAttributes::ROTATION_NUMBER>(3);
    sections.push_back(MakeAuto<qxTPLink>(qxTPAttributes(), 5));
    auto marked = MakeAuto<qx5axMarkedMove>();
    marked->AddMarker(Number(9));
    // Goes into the link, now the last section, as move 4.
    toolPath.AddMove(marked);
    toolPath.AddMove(MoveTo(6));
    auto position = toolPath.begin();
    for (const std::uint64_t value : {1, 2, 3}) toolPath.AttachMarker(position++, Number(value));
    qxMoveReports reports;
    reports.SetGrindingReport(MakeAuto<qxMoveGrindingReport>(0.5));
    // position has advanced to move 3, which is move 0 again, so that object has both a marker and
    // a report. The next call takes no position and serves the last move.
    toolPath.GetMoveReportsMapper().SetMoveReports(position, reports);
    toolPath.GetMoveReportsMapper().AttachMoveReports(reports);
    return toolPath;
}

TEST(qxToolPath, DeepCopySharesNothing) {
    const qxToolPath source = MakeRichToolPath();
    qxToolPath copy(qxInch);
    // This move and its marker have to vanish in the copying, whereas the target's unit stays.
    // Equality does not look at units.
    copy.AddMove(MoveTo(99));
    copy.AttachMarker(Number(99));
    copy.DeepCopy(source);
    EXPECT_EQ(copy, source);
    EXPECT_EQ(copy.GetUnits(), qxInch);
    EXPECT_EQ(copy.GetMarkersMap().size(), 4u); // the closed contour's ends are two moves now

    // The cast throws std::bad_cast if copying has turned the marked move into a plain one.
    const auto markedMove = [](const qxToolPath& toolPath) -> qx5axMarkedMove& {
        return dynamic_cast<qx5axMarkedMove&>(**std::next(toolPath.begin(), 4));
    };
    markedMove(copy).AddMarker(Number(8));
    EXPECT_EQ(markedMove(source).GetMarkers()->size(), 1u);
    EXPECT_EQ(markedMove(copy).GetMarkers()->size(), 2u);

    const auto lastReport = [](const qxToolPath& toolPath) {
        return toolPath.GetMoveReportsMapper().GetMoveReports(std::prev(toolPath.end())).GetGrindingReport();
    };
    const qxToolPath shallow(source);
    EXPECT_EQ(shallow, source);
    EXPECT_EQ(lastReport(shallow), lastReport(source));
    lastReport(copy)->SetValue(2);
    EXPECT_EQ(lastReport(source)->GetValue(), 0.5);
    EXPECT_FALSE(copy == source);

    copy.AddMove(MoveTo(7));
    (*copy.begin())->SetPosition({5, 5, 5});
    EXPECT_EQ(source.GetMovesCount(), 6);
    EXPECT_EQ((*source.begin())->GetPosition(), Point());

    copy.DeepCopy(copy);
    EXPECT_EQ(copy.GetMovesCount(), 7);
    // The null pass makes the copying fail, and a failed copy has to leave its target as it was,
    // here with seven moves.
    qxToolPath broken(source);
    broken.GetChildren().push_back(nullptr);
    EXPECT_THROW(copy.DeepCopy(broken), misc::qxException);
    EXPECT_EQ(copy.GetMovesCount(), 7);
    copy.DeepCopy(qxToolPath(qxMetric));
    EXPECT_EQ(copy, qxToolPath(qxInch));
}

TEST(qxToolPath, EqualityLooksAtEverything) {
    const qxToolPath source = MakeRichToolPath();
    const auto firstSlice = [](qxToolPath& toolPath) -> qxTPSlice& {
        return *toolPath.GetChildren().front()->GetChildren().front();
    };
    const auto reportsOf = [](qxToolPath& toolPath, std::ptrdiff_t move) {
        return toolPath.GetMoveReportsMapper().GetMoveReports(std::next(toolPath.begin(), move));
    };
    struct Case {
        const char* name;
        std::function<void(qxToolPath&)> change;
        bool equal;
    };
    // Each change starts from a fresh deep copy. The first case shows that splitting the closed
    // contour's shared move into two does not count as a difference.
    const Case cases[] = {
        {"nothing", [](qxToolPath&) {}, true},
        {"move",
         [](qxToolPath& t) {
             (*std::next(t.begin()))->SetPosition({1, 1, 1});
         },
         false},
        {"more moves", [](qxToolPath& t) { t.AddMove(MoveTo(1)); }, false},
        {"attribute",
         [&](qxToolPath& t) {
             firstSlice(t).GetChildren().front()->SetAttribute<qxTPAttributes::ROTATION_NUMBER>(4);
         },
         false},
        {"link type",
         [&](qxToolPath& t) { dynamic_cast<qxTPLink&>(*firstSlice(t).GetChildren().back()).SetLinkType(6); },
         false},
        {"marker", [](qxToolPath& t) { t.SetMarkers(t.begin(), {Number(7)}); }, false},
        {"more markers", [](qxToolPath& t) { t.AttachMarker(Number(7)); }, false},
        {"empty markers", [](qxToolPath& t) { t.SetMarkers(t.begin(), {}); }, false},
        {"report", [&](qxToolPath& t) { reportsOf(t, 3).GetGrindingReport()->SetValue(1); }, false},
        {"report elsewhere",
         [&](qxToolPath& t) {
             // Held by value, so the report lives on when its entry is removed. It goes from move
             // 3 to move 2, so the number of entries stays the same and only the place differs.
             const qxMoveReports reports = reportsOf(t, 3);
             t.GetMoveReportsMapper().RemoveMoveReports(*std::next(t.begin(), 3));
             t.GetMoveReportsMapper().SetMoveReports(std::next(t.begin(), 2), reports);
         },
         false},
        {"erased move",
         [&](qxToolPath& t) {
             // The move gets a marker and a report before it is erased from its fit. Entries for
             // moves that are no longer in the toolpath must not affect equality.
             t.AddMove(MoveTo(1));
             t.AttachMarker(Number(7));
             t.GetMoveReportsMapper().AttachMoveReports({});
             qxTPSectionFit& fit = *firstSlice(t).GetChildren().back()->GetChildren().back();
             fit.EraseMoves(std::prev(fit.end()), fit.end());
         },
         true}};
    for (const Case& c : cases) {
        qxToolPath copy(qxMetric);
        copy.DeepCopy(source);
        c.change(copy);
        EXPECT_EQ(copy == source, c.equal) << c.name;
        EXPECT_EQ(source == copy, c.equal) << c.name;
    }
}

TEST(qxToolPath, KeepsMarkersByMove) {
    qxToolPath toolPath(qxMetric);
    const auto marker = Number(1), other = Number(2);
    EXPECT_EQ(MessageOf([&] { toolPath.AttachMarker(marker); }),
              "No moves are present in the toolpath, cannot attach any marker");
    for (const double place : {1, 2}) toolPath.AddMove(MoveTo(place));
    // The empty pass at the end must not hide the last move from std::prev or from AttachMarker
    // without a position.
    toolPath.GetChildren().push_back(MakeAuto<qxTPPass>());
    const auto last = std::prev(toolPath.end());
    toolPath.AttachMarker(marker);
    toolPath.AttachMarker(last, other);
    EXPECT_EQ(toolPath.GetMarkers(last), (qxGenericMarkers{marker, other}));
    // This marker is already there, so attaching it again leaves two.
    toolPath.AttachMarkers({other});
    EXPECT_EQ(toolPath.GetMarkers(last).size(), 2u);
    toolPath.SetMarkers(toolPath.begin(), {other});
    // Listed in toolpath order: the first move leads although it was marked last.
    const qxToolPath::MarkedMoves marked = toolPath.GetMarkers();
    ASSERT_EQ(marked.size(), 2u);
    EXPECT_EQ(marked.front().first, *toolPath.begin());
    toolPath.RemoveMarkers(last);
    EXPECT_FALSE(toolPath.HasMarkers(last));
    EXPECT_EQ(MessageOf([&] { toolPath.GetMarkers(last); }),
              "No generic markers are found for the current position");
    EXPECT_EQ(MessageOf([&] { toolPath.RemoveMarkers(last); }),
              "Marker selected for removing could not be found");
}

TEST(qxMoveReports, CompareByWhatTheySay) {
    qxMoveReports a, b;
    const auto set = [](qxMoveReports& reports, double value) {
        reports.SetSwarfReport(MakeAuto<qxMoveSwarfReport>(value, 2., 3.));
        reports.SetEngagementReport(MakeAuto<qxMoveEngagementReport>(value));
    };
    set(a, 1);
    EXPECT_FALSE(a == b);
    set(b, 1 + 5e-13);
    // Values 5e-13 apart count as equal and values 2e-12 apart do not, so the tolerance lies in
    // between.
    EXPECT_EQ(a, b);
    set(b, 1 + 2e-12);
    EXPECT_FALSE(a == b);
    b.DeepCopyFrom(a);
    EXPECT_EQ(a, b);
    EXPECT_FALSE(a.GetSwarfReport() == b.GetSwarfReport());
    EXPECT_EQ(qxMoveGeodesicReport(), qxMoveGeodesicReport(2, 2));
    qxMoveAdaptiveRoughReport rough;
    rough.SetDirection(1);
    EXPECT_EQ(MessageOf([&] { rough.SetDirection(2); }),
              "cadcam::qxMoveAdaptiveRoughReport::SetDirection: Invalid enum value");
    EXPECT_EQ(rough.GetDirection(), 1u);

    qxToolPath toolPath(qxMetric);
    qxMoveReportsToolPathMapper& mapper = toolPath.GetMoveReportsMapper();
    EXPECT_EQ(
        MessageOf([&] { mapper.AttachMoveReports(a); }),
        "qxMoveReportsToolPathMapper -> No moves are present in the toolpath, cannot attach move report");
    toolPath.AddMove(MoveTo(1));
    mapper.AttachMoveReports(a);
    // Attaching replaces the whole set of reports: an empty set leaves the entry but takes away
    // the swarf report.
    mapper.AttachMoveReports({});
    EXPECT_EQ(mapper.GetCount(), 1u);
    EXPECT_FALSE(mapper.GetMoveReports(toolPath.begin()).GetSwarfReport());
    mapper.RemoveMoveReports(*toolPath.begin());
    EXPECT_EQ(MessageOf([&] { mapper.GetMoveReports(toolPath.begin()); }),
              "qxMoveReportsToolPathMapper ->  No move report found for the given toolpath move.");
    EXPECT_EQ(MessageOf([&] { mapper.RemoveMoveReports(*toolPath.begin()); }),
              "qxMoveReportsToolPathMapper ->  Report selected for removing could not be found.");
}

TEST(qxTPAttributes, KeepValuesByKey) {
    qxTPAttributes map;
    EXPECT_EQ(MessageOf([&] { map.GetAttribute<qxTPAttributes::GOUGE_FLAGS>(); }), "Attribute not set");
    map.SetAttribute<qxTPAttributes::AC_GEODESIC_DISTANCE>(1.5);
    const qxTPAttributes copy = map;
    // The copy keeps its own value, and a difference of 1e-10 is enough to make the maps unequal.
    map.SetAttribute<qxTPAttributes::AC_GEODESIC_DISTANCE>(1.5000000001);
    EXPECT_FALSE(map == copy);
    EXPECT_EQ(copy.GetAttribute<qxTPAttributes::AC_GEODESIC_DISTANCE>(), 1.5);
    map.SetAttribute<qxTPAttributes::NON_CUTTING>(false);
    // Copying overwrites the distance with 1.5 but keeps NON_CUTTING, which copy lacks. Its value
    // is false, yet being set at all makes the maps differ.
    map.CopyAttributes(copy);
    EXPECT_FALSE(map == copy);
    EXPECT_EQ(map.GetCount(), 2u);
    int count = 0;
    // Keys are visited in ascending order from 1 to 72 without gaps, so adding a key means raising
    // the number below.
    qxTPAttributes::ForEachKey([&]<qxTPAttributes::Key K>() { EXPECT_EQ(K, ++count); });
    EXPECT_EQ(count, 72);
}
