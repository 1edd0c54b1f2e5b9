/*
 * Checks the records of whole toolpaths and of the things inside them: sections, helix fits,
 * markers and move reports. Record and ReadInto carry objects to bytes and back, in the full form
 * or the compact one, and the expected bytes are largely put together by hand. MakeRichToolPath
 * serves the round trip and the damage test, while MakeRow gives plain moves whose record is cut
 * short and continued with hand-made markers or reports. Markers find their moves by
 * parameterization and reports by position, so the order and the numbers of the moves matter.
 */
#include "tests/serialization/CadcamRecords.h"
#include "toolpath/HelixVectors.h"
#include "toolpath/qxSectionInfoGetter.h"

#include <numbers>

using namespace toolbytes;
using measures::qxInch;
using measures::qxMetric;
using misc::qxAutoPointer;
using Point = qxTPoint3d<double>;

namespace {

constexpr const char* UnknownSection = "2253 Unknown toolpath section type";
constexpr const char* OutOfBounds = "2052 Index out of bounds";

// The parameterization tells the moves apart, also in their records.
template<class Move = qx3axMove> qxAutoPointer<Move> MoveTo(const Point& place, double parameterization) {
    const auto move = MakeAuto<Move>();
    move->SetPosition(place);
    move->SetParameterization(parameterization);
    return move;
}

qxMoveGenericMarkerPtr Number(std::uint64_t value, std::uint32_t type = 1) {
    return MakeAuto<qxMoveGenericMarker>(value, type);
}

// Half a turn upwards.
qxAutoPointer<qxTPHelixFit> MakeHelixFit() {
    // The start (1, 0, 0) is handed over apart and is not among the fit's moves. On radius 1 each
    // move is a quarter turn further and one unit higher, which makes a rise of 2 over the half
    // turn.
    const qxCNCMoveList moves{MoveTo({0, 1, 1}, 20), MoveTo({-1, 0, 2}, 21)};
    return MakeAuto<qxTPHelixFit>(MoveTo({1, 0, 0}, 19), Point(0, 0, 1), 1., 0.01, 5., moves.begin(),
                                  moves.end());
}

qxMoveReports MakeReports() {
    // The numbers 1 to 9 are all different, so that values in the wrong place can be told in the
    // bytes. ReadsEveryVersion spells out the same values and must follow a change here.
    qxMoveReports reports;
    reports.SetSwarfReport(MakeAuto<qxMoveSwarfReport>(1, 2, 3));
    reports.SetGeodesicReport(MakeAuto<qxMoveGeodesicReport>(4, 5));
    reports.SetGrindingReport(MakeAuto<qxMoveGrindingReport>(6));
    reports.SetExtrusionReport(MakeAuto<qxMoveExtrusionReport>(7));
    reports.SetEngagementReport(MakeAuto<qxMoveEngagementReport>(8));
    const auto drilling = MakeAuto<qxMoveDrillingReport>();
    drilling->SetFlag2(true);
    reports.SetDrillingReport(drilling);
    const auto welding = MakeAuto<qxMoveWeldingReport>();
    welding->SetCode(9);
    // The numbers in the setters are not the places in the record: flags 3, 5 and 8 come out as
    // the third, sixth and seventh of eight.
    welding->SetFlag3(true);
    welding->SetFlag5(true);
    welding->SetFlag8(true);
    reports.SetWeldingReport(welding);
    reports.SetLayerTimeReport(MakeAuto<qxMoveLayerTimeReport>(false));
    const auto rough = MakeAuto<qxMoveAdaptiveRoughReport>();
    rough->SetDirection(1);
    reports.SetAdaptiveRoughReport(rough);
    return reports;
}

// Two passes with every kind of section, fit and move, with attributes, markers and reports.
qxToolPath MakeRichToolPath() {
    qxToolPath toolPath(qxInch);
    toolPath.AddMove(MoveTo({1, 2, 3}, 1));
    const auto five = MoveTo<qx5axMove>({4, 5, 6}, 2);
    five->SetAuxiliaryPoint({7, 8, 9});
    five->SetAuxiliaryId(10);
    toolPath.AddMove(five);
    // The moves added above have already made a pass, a slice and a section, so these front
    // elements exist.
    qxTPSlice& slice = *toolPath.GetChildren().front()->GetChildren().front();
    slice.GetChildren().front()->SetAttribute<qxTPAttributes::ROTATION_NUMBER>(3);
    // The link becomes the last section of the slice, and moves added from here on go into it.
    slice.GetChildren().push_back(MakeAuto<qxTPLink>(qxTPAttributes(), 5));
    toolPath.AddMove(MoveTo<qx5axMarkedMove>({1, 1, 1}, 3));
    toolPath.AddMove(MoveTo<qx6axMove>({2, 2, 2}, 4));
    toolPath.AddMove(MakeAuto<qx6axMove>(*MoveTo<qx5axMove>({3, 3, 3}, 5), 0.5));

    const auto pass = toolPath.GetChildren().emplace_back(MakeAuto<qxTPPass>());
    // This slice stays empty, so that a count of zero inside a filled toolpath is written and read
    // too.
    pass->GetChildren().push_back(MakeAuto<qxTPSlice>());
    const auto contour = MakeAuto<qxTPContour>();
    contour->GetChildren().push_back(MakeHelixFit());
    pass->GetChildren().emplace_back(MakeAuto<qxTPSlice>())->GetChildren().push_back(contour);
    toolPath.AddMove(MoveTo({-1, 0, 5}, 22));

    // The toolpath has eight moves by now, two of them inside the helix fit. Markers go to the
    // second and the fifth, which gets two, and the reports to the third; ComesBackEqual counts on
    // these places.
    toolPath.AttachMarker(std::next(toolPath.begin()), Number(11));
    toolPath.AttachMarker(std::next(toolPath.begin(), 4), Number(12, 7));
    toolPath.AttachMarker(std::next(toolPath.begin(), 4), Number(~Size(0)));
    toolPath.GetMoveReportsMapper().SetMoveReports(std::next(toolPath.begin(), 2), MakeReports());
    toolPath.GetMoveReportsMapper().AttachMoveReports({});
    return toolPath;
}

qxToolPath MakeRow(std::initializer_list<double> parameterizations) {
    qxToolPath toolPath(qxMetric);
    // The moves all lie at one point, so only the parameterization can tell them apart.
    for (const double parameterization : parameterizations) toolPath.AddMove(MoveTo({}, parameterization));
    return toolPath;
}

} // namespace

TEST(ToolpathRecord, ComesBackEqual) {
    const qxToolPath source = MakeRichToolPath();
    // Both start out metric while the source is in inches, so the units must come from the record.
    qxToolPath read(qxMetric), compact(qxMetric);
    EXPECT_EQ(ReadInto(read, Record(source)), "");
    EXPECT_EQ(read.GetUnits(), qxInch);
    EXPECT_TRUE(read == source);
    EXPECT_EQ(Record(read), Record(source));
    EXPECT_EQ(ReadInto(compact, Record(source, true), 2149, true), "");
    // The compact result is compared by the full records of its moves alone; a difference in
    // sections, attributes or markers would not be noticed here.
    EXPECT_TRUE(std::equal(compact.begin(), compact.end(), source.begin(), source.end(),
                           [](const auto& a, const auto& b) { return Record(*a) == Record(*b); }));

    // What is there stays, and what comes with the new moves goes to them.
    const std::string record = Record(source);
    EXPECT_EQ(ReadInto(read, record), "");
    EXPECT_EQ(read.GetMovesCount(), 2 * source.GetMovesCount());
    // The source has eight moves with markers on 1 and 4 and reports on 2. After the second
    // reading the new copies have to be on 8 + 1 = 9, 8 + 4 = 12 and 8 + 2 = 10.
    for (const int move : {1, 4, 9, 12}) EXPECT_TRUE(read.HasMarkers(std::next(read.begin(), move))) << move;
    EXPECT_TRUE(read.GetMoveReportsMapper().HasMoveReports(std::next(read.begin(), 10)));
}

TEST(ToolpathRecord, CompactFormKeepsTiltedHelixesUsable) {
    // The two directions are at right angles, since 1 * 2 + 2 * (-1) + 3 * 0 = 0. The moves below
    // therefore lie on opposite sides of the axis at radius 10, with the second one 5 higher. No
    // axis of the helix is parallel to z, which a simpler helix would leave untested.
    const Point axis = Point(1, 2, 3).GetNormalized(), side = Point(2, -1, 0).GetNormalized();
    const qxCNCMoveList moves{MoveTo(10 * side, 1), MoveTo(-10 * side + 5 * axis, 2)};
    const qxTPHelixFit fit(moves.front(), axis, 1, 0.01, 5, moves.begin(), moves.end());
    qxAutoPointer<qxTPSectionFit> read;
    EXPECT_EQ(ReadInto(read, Record<qxTPSectionFit>(fit, true), 2149, true), "");
    const auto& readFit = static_cast<qxTPHelixFit&>(*read);
    // The fit covers half a turn, so the helix that was read must reach the last move at an angle
    // of pi.
    const Point end = ToPoint(readFit.GetHelix()->GetPoint(std::numbers::pi));
    EXPECT_TRUE(end.IsWithinDistance(moves.back()->GetPosition(), 1e-4));
    // A point of the first helix, one radian along, has to be accepted by the second one within
    // its tolerances.
    const qxCNCMoveList onHelix{MoveTo(ToPoint(fit.GetHelix()->GetPoint(1)), 3)};
    EXPECT_TRUE(readFit.IsRunOnHelix(onHelix.begin(), onHelix.end()));
}

TEST(ToolpathRecord, HoldsTheContainersInOrder) {
    const std::string first = Record(*MoveTo({}, 1)), second = Record(*MoveTo({}, 2));
    // An empty toolpath is its units, 2 for inches, a count of zero passes, no markers and the
    // flag that says there are no reports.
    EXPECT_EQ(Record(qxToolPath(qxInch)), Bytes(2, 0, Size(0), false));
    qxToolPath toolPath = MakeRow({1});
    auto& sections = toolPath.GetChildren().front()->GetChildren().front()->GetChildren();
    sections.push_back(MakeAuto<qxTPLink>(qxTPAttributes(), 5));
    sections.back()->SetAttribute<qxTPAttributes::ROTATION_NUMBER>(3);
    toolPath.AddMove(MoveTo({}, 2));
    // Units 1, one pass, one slice and two sections. Tag 0 is the contour and tag 1 the link; each
    // has one fit of kind 0 with one move. The contour ends with no attributes, the link with its
    // type 5 and one attribute: key 14, a length of 4 bytes and the value 3.
    EXPECT_EQ(Record(toolPath), Bytes(1, 1, 1, 2, 0, 1, 0, 1, first, Size(0), 1, 1, 0, 1, second, 5, Size(1),
                                      14, Size(4), 3, Size(0), false));

    const qxAutoPointer<qxTPSectionFit> helixFit = MakeHelixFit();
    const auto& fit = static_cast<const qxTPHelixFit&>(*helixFit);
    const qxHelixFrame frame(*fit.GetHelix());
    const auto& helix = fit.GetHelix()->GetBaseGeometry3d();
    // Fit kind 1 with two moves, which come before the start move. Then follow radius, rise per
    // radian and sweep, the frame's origin and three axes, and the two tolerances. The helix
    // numbers are taken from the fit, so this checks their order; ReadsBothFormsOfHelixes checks
    // them against fixed values.
    std::string bytes = Bytes(1, 2);
    for (const auto& move : fit.GetMoves()) bytes += Record(*move);
    bytes += Record(*MoveTo({1, 0, 0}, 19)) +
             Bytes(helix.GetRadius(), helix.GetRisePerRadian(), helix.GetSweepAngle());
    for (const Point& p : {frame.origin, frame.i, frame.j, frame.k}) bytes += Bytes(p.x, p.y, p.z);
    EXPECT_EQ(Record(*helixFit), bytes + Bytes(0.01, 5.));

    // Reaches the visitor as a plain qxTPSection, which is neither contour nor link, so the writer
    // has no tag for it.
    struct Unknown : qxTPSection {
        Unknown() : qxTPSection(qxTPAttributes()) {}
        void AcceptVisitor(qxTPSVisitor& visitor) const override { visitor.Visit(*this); }
    };
    EXPECT_EQ(GetError([] { Record(static_cast<const qxTPSection&>(Unknown())); }), UnknownSection);
    // A move that is null has to stop the writing with an error.
    toolPath.AddMove(nullptr);
    EXPECT_NE(GetError([&] { Record(toolPath); }), "");
}

TEST(ToolpathRecord, ReadsOldStreams) {
    // The move record changes over time: oldest has an extra int, here 99, ahead of the axis, old
    // goes without it, and move adds a parameterization of 7. The markers name the same 7, which
    // is how they find this move. The reports belong to move 0 and have five zero bytes, one for
    // each kind known to version 1000.
    const std::string start = Bytes(2, 1., 0., 0., 0., false), axis = Bytes(0, 0., 0., 1.),
                      oldest = start + Bytes(99) + axis, old = start + axis, move = old + Bytes(7.),
                      attributes = Bytes(Size(1), 14, Size(4), 3),
                      markers = Bytes(Size(1), Size(1), 7., Size(9), 1),
                      reports = Bytes(true, Size(1), 0) + std::string(5, '\0');
    // Neighbouring versions enclose each change: the link type comes with 72, units with 117,
    // attributes with 280, markers with 283, fits inside a section with 359 and reports with 1000.
    // Before 72 a link is expected to have type 2, and before 117 the toolpath is metric.
    const struct {
        std::uint32_t version;
        std::string bytes;
        std::uint32_t linkType = 5;
        std::int32_t units = qxInch;
        bool hasAttribute = true, hasMarker = true, hasReports = false;
    } cases[] = {
        {32, Bytes(1, 1, 1, 1, 1, oldest), 2, qxMetric, false, false},
        {71, Bytes(1, 1, 1, 1, 1, oldest), 2, qxMetric, false, false},
        {72, Bytes(1, 1, 1, 1, 1, oldest, 5), 5, qxMetric, false, false},
        {116, Bytes(1, 1, 1, 1, 1, old, 5), 5, qxMetric, false, false},
        {117, Bytes(2, 1, 1, 1, 1, 1, old, 5), 5, qxInch, false, false},
        {279, Bytes(2, 1, 1, 1, 1, 1, move, 5), 5, qxInch, false, false},
        {280, Bytes(2, 1, 1, 1, 1, 1, move, 5, attributes), 5, qxInch, true, false},
        {282, Bytes(2, 1, 1, 1, 1, 1, move, 5, attributes), 5, qxInch, true, false},
        {283, Bytes(2, 1, 1, 1, 1, 1, move, 5, attributes, markers)},
        {358, Bytes(2, 1, 1, 1, 1, 1, move, 5, attributes, markers)},
        {359, Bytes(2, 1, 1, 1, 1, 1, 0, 1, move, 5, attributes, markers)},
        {999, Bytes(2, 1, 1, 1, 1, 1, 0, 1, move, 5, attributes, markers)},
        {1000, Bytes(2, 1, 1, 1, 1, 1, 0, 1, move, 5, attributes, markers, reports), 5, qxInch, true, true,
         true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.version);
        qxToolPath toolPath(qxMetric);
        ASSERT_EQ(ReadInto(toolPath, c.bytes, c.version), "");
        EXPECT_EQ(toolPath.GetUnits(), c.units);
        ASSERT_EQ(toolPath.GetMovesCount(), 1);
        EXPECT_EQ((*toolPath.begin())->GetPosition(), Point(1, 0, 0));
        const qxTPSection& section =
            *toolPath.GetChildren().front()->GetChildren().front()->GetChildren().front();
        EXPECT_EQ(section.GetChildren().size(), 1u);
        EXPECT_TRUE(GetSectionInfo(section).isLink);
        EXPECT_EQ(GetSectionInfo(section).linkType, c.linkType);
        // The count is that of the section's attributes, so the flag turns into 1 or 0.
        EXPECT_EQ(section.GetCount(), std::uint64_t(c.hasAttribute));
        EXPECT_EQ(toolPath.HasMarkers(toolPath.begin()), c.hasMarker);
        EXPECT_EQ(toolPath.GetMoveReportsMapper().HasMoveReports(toolPath.begin()), c.hasReports);
    }
    // Version 31 has a bare list of moves without passes, slices or sections; both moves must end
    // up in a single pass.
    qxToolPath list(qxMetric);
    EXPECT_EQ(ReadInto(list, Bytes(2, oldest, oldest), 31), "");
    EXPECT_EQ(list.GetMovesCount(), 2);
    EXPECT_EQ(list.GetChildren().size(), 1u);
}

TEST(ToolpathRecord, ReadsBothFormsOfHelixes) {
    // The start move stands last, after the two moves of the fit. The old form has only the axis,
    // a 1 and the distance tolerance, so the reader has to work the helix out from the moves. The
    // new form states it: radius 1, a rise of 2 / pi per radian and a sweep of pi, which gives the
    // height 2 of the last move.
    const std::string end = Record(*MoveTo({-1, 0, 2}, 2)),
                      moves = Bytes(Record(*MoveTo({0, 1, 1}, 1)), end, Record(*MoveTo({1, 0, 0}, 0))),
                      oldHelix = Bytes(0., 0., 1., 1., 0.25),
                      helix = Bytes(1., 2 / std::numbers::pi, std::numbers::pi, 0., 0., 0., 1., 0., 0., 0.,
                                    1., 0., 0., 0., 1., 0.25);
    const struct {
        std::uint32_t version;
        const std::string& helix;
        // One tolerance of 60 degrees in three notations: its cosine 0.5 in version 376, radians
        // in 377 and degrees from 378 on.
        double angle;
    } cases[] = {{376, oldHelix, 0.5}, {377, oldHelix, 1.0471975511965976},
                 {378, oldHelix, 60},  {535, oldHelix, 60},
                 {536, helix, 60},     {2149, helix, 60}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.version);
        qxAutoPointer<qxTPSectionFit> read;
        ASSERT_EQ(ReadInto(read, Bytes(1, 2, moves, c.helix, c.angle), c.version), "");
        const auto& fit = dynamic_cast<const qxTPHelixFit&>(*read);
        EXPECT_EQ(fit.GetMoves().size(), 2u);
        EXPECT_EQ(fit.GetStartMove()->GetPosition(), Point(1, 0, 0));
        EXPECT_EQ(fit.GetDistanceTolerance(), 0.25);
        EXPECT_NEAR(fit.GetAngleToleranceDeg(), 60, 1e-12);
        // Points are given as parts of the sweep. Halfway the angle is pi / 2 and the height pi /
        // 2 * 2 / pi = 1, which is the first move, and at the end it is the second.
        for (const auto& [part, place] :
             {std::pair(0., Point(1, 0, 0)), {0.5, {0, 1, 1}}, {1., {-1, 0, 2}}}) {
            const double angle = part * fit.GetHelix()->GetBaseGeometry3d().GetSweepAngle();
            EXPECT_TRUE(ToPoint(fit.GetHelix()->GetPoint(angle)).IsWithinDistance(place, 1e-12)) << part;
        }
        EXPECT_EQ(
            ReadInto(read, Bytes(1, 0, end, c.helix, c.angle), c.version),
            "0 cadcam::qxTPHelixFit::qxTPHelixFit: Invalid helix fit parameters, empty list of points is "
            "not allowed");
        // The failed reading must leave the pointer on the fit that was there before.
        EXPECT_EQ(&*read, &fit);
    }
}

TEST(ToolpathRecord, MarkersFindTheirMovesAgain) {
    qxToolPath source = MakeRow({1, 2, 3});
    source.AddMove(*source.begin()); // closes the contour
    source.AttachMarker(source.begin(), Number(5));
    // A difference marker is not written. The first move is therefore recorded with one marker
    // instead of two, and the second, which has nothing else, with a count of zero.
    source.AttachMarker(source.begin(),
                        MakeAuto<qxMoveGenericMarker>(std::make_unique<qxToolPathDifferenceMarker>()));
    source.AttachMarker(std::next(source.begin()),
                        MakeAuto<qxMoveGenericMarker>(std::make_unique<qxToolPathDifferenceMarker>()));
    ByteStream stream;
    qxBOCadcamTypes(stream, false).WriteMarkers(source);
    // Two marked moves, each with its number of markers and its parameterization, then a value and
    // a type for each marker. The first move stands in the contour twice but is recorded once.
    EXPECT_EQ(stream.GetBytes(), Bytes(Size(2), Size(1), 1., Size(5), 1, Size(0), 2.));

    const std::string row = [] {
        const std::string record = Record(MakeRow({1, 2, 3, 4, 3}));
        // The nine bytes are the Size of the empty markers, 8, and the flag for the reports, 1.
        return record.substr(0, record.size() - 9); // without markers and reports
    }();
    const auto read = [&](qxToolPath& toolPath, const std::string& markers) {
        // Version 999 is the last one without reports, so the row and the markers make a whole
        // record.
        return ReadInto(toolPath, row + markers, 999);
    };
    qxToolPath toolPath(qxMetric);
    // The third and the fifth move share the parameterization 3. Both entries name it, and both
    // have to go to the third move, the first that matches. The type -1 is read as the largest
    // unsigned number.
    EXPECT_EQ(read(toolPath, Bytes(Size(2), Size(2), 3., Size(8), 7, Size(9), 4, Size(1), 3., Size(10), -1)),
              "");
    ASSERT_EQ(toolPath.GetMarkers().size(), 1u);
    const qxGenericMarkers& markers = toolPath.GetMarkers(std::next(toolPath.begin(), 2));
    ASSERT_EQ(markers.size(), 2u);
    EXPECT_TRUE(*markers.front() == *Number(8, 7));
    EXPECT_TRUE(*markers.back() == *Number(10, ~0u));

    const std::string notFound = "0 Error in markers deserialization: marker not found!";
    // Entries must follow the order of the moves: once 3 is found, the search does not go back to
    // 1, although the row has such a move.
    EXPECT_EQ(read(toolPath, Bytes(Size(2), Size(0), 3., Size(0), 1.)), notFound);
    // NaN equals nothing, itself included, so no move can match it.
    EXPECT_EQ(read(toolPath, Bytes(Size(1), Size(0), std::nan(""))), notFound);
    // Five markers are announced and none follow; the end of the stream has to come out as an
    // error about markers.
    EXPECT_EQ(read(toolPath, Bytes(Size(1), Size(5), 3.)),
              "2249 Error occurred during reading markers from original toolpath");
}

TEST(ToolpathRecord, ReportsFindTheirMovesAgain) {
    // Takes off the flag for the reports but leaves the empty markers in place.
    const std::string record = Record(MakeRow({0, 0, 0})), row = record.substr(0, record.size() - 1);
    const auto grinding = [](double value) {
        // Nine kinds of report, of which only the third is present; a zero byte stands for each
        // one that is missing.
        return Bytes(false, false, true, value, '\0', '\0', '\0', '\0', '\0', '\0');
    };
    const auto read = [&](qxToolPath& toolPath, const std::string& reports) {
        return ReadInto(toolPath, row + reports);
    };
    qxToolPath toolPath(qxMetric);
    // Each entry starts with the position of its move. Position 2 comes twice, and the later entry
    // replaces the earlier one, so two moves keep reports and the last one has the value 3.
    EXPECT_EQ(read(toolPath, Bytes(true, Size(3), 0, grinding(1), 2, grinding(2), 2, grinding(3))), "");
    const auto& mapper = toolPath.GetMoveReportsMapper();
    EXPECT_EQ(mapper.GetCount(), 2u);
    EXPECT_EQ(mapper.GetMoveReports(toolPath.begin()).GetGrindingReport()->GetValue(), 1);
    EXPECT_EQ(mapper.GetMoveReports(std::prev(toolPath.end())).GetGrindingReport()->GetValue(), 3);
    // Positions may repeat but not fall, and with three moves they end at 2. These records go from
    // 1 back to 0, past the end, and below zero.
    for (const std::string& damaged :
         {Bytes(true, Size(2), 1, grinding(1), 0, grinding(2)), Bytes(true, Size(1), 3, grinding(1)),
          Bytes(true, Size(1), -1, grinding(1))})
        EXPECT_EQ(read(toolPath, damaged), OutOfBounds);
    // The record's flag says there are no reports, and the mapper has to be empty afterwards,
    // although an earlier reading filled it.
    EXPECT_EQ(read(toolPath, Bytes(false)), "");
    EXPECT_TRUE(mapper.IsEmpty());
}

TEST(MoveReportsRecord, ReadsEveryVersion) {
    // Each kind of report starts with a flag that it is present. Adaptive rough, with direction 1,
    // comes before layer time, the opposite of the order in MakeReports.
    const std::string current =
        Bytes(true, 1., 2., 3., true, 4., 5., true, 6., true, 7., true, 8., true, false, true, false, false,
              true, 9, false, false, true, false, false, true, true, false, true, 1, true, false);
    EXPECT_EQ(Record(MakeReports()), current);
    qxMoveReports whole;
    EXPECT_EQ(ReadInto(whole, current), "");
    EXPECT_TRUE(whole == MakeReports());

    const std::string flags = Bytes(true, false, true, false), unused = Bytes(1., 2., 3., 4., 5.);
    // The place counts the kinds of report in record order, from 0 for swarf to 8 for layer time.
    // What an old form lacks is filled in: the third swarf number becomes 0 and the second
    // geodesic number 2. The single number that drilling had before 2035 turns into its last flag.
    // Both ends of each range of versions are tried.
    const struct {
        std::size_t place;
        std::uint32_t oldestVersion, newestVersion;
        // An int 0 among the current bytes is short for four flags that are false.
        std::string bytes, currentBytes;
    } cases[] = {
        {0, 1000, 2069, Bytes(1., 2.), Bytes(1., 2., 0.)},
        {0, 2070, 2149, Bytes(1., 2., 3.), Bytes(1., 2., 3.)},
        {1, 1000, 2044, Bytes(1.), Bytes(1., 2.)},
        {1, 2045, 2149, Bytes(1., 3.), Bytes(1., 3.)},
        {2, 1000, 2149, Bytes(1.), Bytes(1.)},
        {3, 1000, 2081, "", Bytes(0.)},
        {3, 2082, 2149, Bytes(1.), Bytes(1.)},
        {4, 1000, 2149, Bytes(1.), Bytes(1.)},
        {5, 1097, 2034, Bytes(9.), Bytes(false, false, false, true)},
        {5, 2035, 2149, flags, flags},
        {6, 2020, 2024, Bytes(7, flags, unused), Bytes(7, flags, 0)},
        {6, 2025, 2026, Bytes(7, flags, false, true, unused), Bytes(7, flags, false, true, false, false)},
        {6, 2027, 2036, Bytes(7, flags, false, true), Bytes(7, flags, false, true, false, false)},
        {6, 2037, 2149, Bytes(7, flags, flags), Bytes(7, flags, flags)},
        {7, 2049, 2149, Bytes(1), Bytes(1)},
        {8, 2068, 2149, Bytes(false), Bytes(false)},
    };
    for (const auto& c : cases)
        for (const std::uint32_t version : {c.oldestVersion, c.newestVersion}) {
            SCOPED_TRACE(testing::Message() << version << " place " << c.place);
            // Five kinds are there from version 1000, and each gate that the version has reached
            // adds one. Version 2025 has passed 1097 and 2020 and so has seven.
            std::size_t kinds = 5;
            for (const std::uint32_t gate : {1097, 2020, 2049, 2068}) kinds += version >= gate;
            const std::string before(c.place, '\0');
            qxMoveReports reports;
            EXPECT_EQ(
                ReadInto(reports, before + '\1' + c.bytes + std::string(kinds - 1 - c.place, '\0'), version),
                "");
            // Writing uses the current layout with all nine kinds, so 8 - place zero bytes follow
            // whatever version was read.
            EXPECT_EQ(Record(reports), before + '\1' + c.currentBytes + std::string(8 - c.place, '\0'));
        }
    qxMoveReports reports;
    // Seven absent kinds lead up to the adaptive rough report, whose direction 2 is refused.
    EXPECT_EQ(ReadInto(reports, std::string(7, '\0') + Bytes(true, 2, false)),
              "0 cadcam::qxMoveAdaptiveRoughReport::SetDirection: Invalid enum value");
}

TEST(ToolpathRecord, CompactFormRefusesWhatItCantCount) {
    qxToolPath toolPath(qxMetric);
    // 65535 is the largest number that sixteen bits hold. The compact form has to manage this many
    // moves in one section and refuse the next one, where a wrapped count would give 0.
    for (int i = 0; i < 65535; ++i) toolPath.AddMove(MoveTo({}, 0));
    qxToolPath read(qxMetric);
    EXPECT_EQ(ReadInto(read, Record(toolPath, true), 2149, true), "");
    EXPECT_EQ(read.GetMovesCount(), 65535);
    toolPath.AddMove(MoveTo({}, 0));
    EXPECT_EQ(GetError([&] { Record(toolPath, true); }), "8006 Value is out of range");
}

// Whatever a few wrong bytes do, reading ends with a toolpath that can be used or with one of the library's
// errors.
TEST(ToolpathRecord, DamagedBytesAreSurvived) {
    qxToolPath intact(qxMetric);
    // A count of -1 in turn for the passes, the sections of a slice and the moves of a fit; each
    // has to run into the end of the stream.
    for (const std::string& damaged : {Bytes(1, -1), Bytes(1, 1, 1, -1), Bytes(1, 1, 1, 1, 0, 1, 0, -1)})
        EXPECT_EQ(ReadInto(intact, damaged), EndOfStream);
    EXPECT_EQ(ReadInto(intact, Bytes(1, 1, 1, 1, 2)), UnknownSection);
    // Here the section is a valid contour and the kind of its fit is unknown, but the message is
    // the same as for a section.
    EXPECT_EQ(ReadInto(intact, Bytes(1, 1, 1, 1, 0, 1, 2)), UnknownSection);
    EXPECT_EQ(ReadInto(intact, Bytes(3, 0)), "2141 Unknown Units");
    // None of the failed readings above may leave a move behind.
    EXPECT_EQ(intact.begin(), intact.end());

    const std::string record = Record(MakeRichToolPath());
    int errors = 0;
    for (std::size_t i = 0; i < record.size(); ++i)
        for (const int mask : {0x01, 0x80, 0xff}) {
            std::string damaged = record;
            damaged[i] ^= char(mask);
            ByteStream stream = MakeStream(damaged);
            errors += !GetError([&] {
                           // A new toolpath for each damaged record, since reading adds to what is
                           // already there.
                           qxToolPath read(qxMetric);
                           qxBICadcamTypes2(stream, 2149, false, nullptr, true, true) >> read;
                           // Copying and writing go through what was read, so a toolpath that was
                           // accepted but is broken inside fails here at the latest. Errors from
                           // these steps are counted too.
                           qxToolPath(qxMetric).DeepCopy(read);
                           Record(read);
                       }).empty();
        }
    // Many damaged bytes are plain coordinates and still read well; the bound only makes sure that
    // a fair number of errors is noticed at all.
    EXPECT_GT(errors, 100);
}
