/*
 * Keeps tools of 45 classes beside the bytes of their records and uses the pairs in both
 * directions. GetRecords builds them; one test writes each tool, reads the bytes and writes the
 * result again, and another damages the bytes one at a time. Further tests give qxBITools bad
 * codes, counts and versions and compare the error texts, or check that a shared mesh is stored
 * once and that a failed write leaves the stream empty. Tool and bytes are tied only by their
 * equal numbers, so they must be changed together.
 */
#include "serialization/qxBITools.h"
#include "serialization/qxBOTools.h"
#include "tests/serialization/ToolBytes.h"

using namespace toolbytes;

namespace {

// The bytes serve both as the expected output for the tool and as input for the reader.
struct Record {
    qxAutoPointer<qxTool> tool;
    std::string bytes;
};

// Fits the classes whose own values have the same order in constructor and record and come right
// before the common fields. The types matter as well, since own is turned into bytes as it stands:
// 7 takes the width of an int and 7. that of a double.
template<class Tool, class... Own> Record Revolved(int code, const Own&... own) {
    return {MakeRevolved<Tool>(own...), Bytes(code, 1, own..., CommonFields())};
}

// Every number of a record differs from its neighbours.
std::vector<Record> GetRecords() {
    const std::string insertHolder = PartBytes(TurningHolder(1));
    using Advanced = qxBarrelAdvancedMill;
    Advanced::FluteHeightDefinition fluteHeight;
    Advanced::AxialPositionDefinition axialPosition;
    Advanced::RadialPositionDefinition radialPosition;
    // The axial position keeps its default type 0, while the other two get type 1 with the values
    // 16 and 20. In the record each definition is a 1, its type and its value, so these two read
    // 1, 1, 16 and 1, 1, 20.
    fluteHeight.SetType(1), fluteHeight.SetValue(16);
    radialPosition.SetType(1), radialPosition.SetValue(20);
    // The expected bytes take the diameters and profile positions that are not given here from the
    // tool's getters; for those the test checks the place and not the value.
    const auto advanced = MakeAuto<Advanced>(fluteHeight, axialPosition, radialPosition, 1u, 0.125, 40., 12.,
                                             Holder(), Arbor(), qxShoulder(8, 32, 1), 1);
    const auto contour = MakeSquare(4);

    // Entries written out in full belong to tools that Revolved can't describe. The reamer's 0.5
    // follows the common fields, the lens mill swaps its two values, and the chamfer mill moves
    // its 1 ahead of the 45. A diameter given among a barrel mill's own values may appear only in
    // the common fields: the taper mill's leading 10 is there, and so is the 20 that the DProf
    // mill starts with, hence CommonFields(20).
    std::vector<Record> records{
        Revolved<qxCtrDrill>(1, 118., 60., 2., 1.),
        Revolved<qxSpotDrill>(2, 90.),
        Revolved<qxDrill>(3, 118.),
        Revolved<qxTapRH>(4, 0.25, 1, 118., 7),
        Revolved<qxTapLH>(5, 0.25, 1, 118., 7),
        {MakeAuto<qxReamer>(10., Holder(), 40., 16., Arbor(), qxShoulder(8, 32, 1), 1, 0.5),
         Bytes(6, 1, CommonFields(), 0.5)},
        Revolved<qxBoreBar>(7, 0.25, 5., 1),
        Revolved<qxCntrBore>(8),
        Revolved<qxCSink>(9, 0.25, 1, 90.),
        Revolved<qxEndMill>(10),
        Revolved<qxSpherMill>(11),
        {MakeRevolved<qxChamferMill>(0.25, 45., 14., 1), Bytes(12, 1, 0.25, 1, 45., 14., CommonFields())},
        Revolved<qxFaceMill>(13, 0.25, 14., 45., 1),
        {MakeAuto<qxSlotMill>(10., Holder(), 16., Arbor(), 0.25, 0.5, 1u, 40., qxShoulder(8, 32, 1), 1),
         Bytes(14, 1, 0.25, 0.5, 1, CommonFields())},
        Revolved<qxRadMill>(15, 2.),
        Revolved<qxDoveMill>(16, 0.25, 5., 1),
        Revolved<qxTaperMill>(17, 0.25, 5., 1),
        Revolved<qxLolMill>(18, 6.),
        Revolved<qxBullMill>(19, 0.5),
        {MakeAuto<qxBarrelMill>(8., 10., Holder(), 40., 16., Arbor(), 0.125, 40., qxShoulder(8, 32, 1), 1),
         Bytes(20, 1, 8., 0.125, 40., CommonFields())},
        Revolved<qxConvexTipMill>(21, 1., 12., 2.),
        {MakeAuto<qxTriangleTurningTool>(TurningHolder(0), 3., 0.5, 10.),
         Bytes(22, 3., PartBytes(TurningHolder(0)), 0.5, 10.)},
        {MakeAuto<qxDiamondTurningTool>(TurningHolder(1), 3., 0.5, 10., 80.),
         Bytes(23, 3., insertHolder, 0.5, 10., 80.)},
        {MakeAuto<qxParallelogramTurningTool>(TurningHolder(2), 3., 0.5, 85., 10., 12.),
         Bytes(24, 3., PartBytes(TurningHolder(2)), 0.5, 85., 10., 12.)},
        {MakeAuto<qxSquareTurningTool>(TurningHolder(3), 3., 0.5, 10.),
         Bytes(25, 3., PartBytes(TurningHolder(3)), 0.5, 10.)},
        {MakeAuto<qxPentagonalTurningTool>(TurningHolder(5), 3., 0.5, 10.),
         Bytes(26, 3., PartBytes(TurningHolder(5)), 0.5, 10.)},
        {MakeAuto<qxRoundTurningTool>(TurningHolder(6), 3., 10.),
         Bytes(27, 3., PartBytes(TurningHolder(6)), 10.)},
        {MakeAuto<qxOctagonalTurningTool>(TurningHolder(4), 3., 0.5, 10.),
         Bytes(28, 3., PartBytes(TurningHolder(4)), 0.5, 10.)},
        {MakeAuto<qxHexagonalTurningTool>(TurningHolder(7), 3., 0.5, 10.),
         Bytes(29, 3., PartBytes(TurningHolder(7)), 0.5, 10.)},
        {MakeAuto<qxGrooveTurningTool>(TurningHolder(8), 3., 0u, 0.5, 8., 4., 5., 6., 2.),
         Bytes(31, 3., PartBytes(TurningHolder(8)), 0, 0.5, 8., 4., 5., 6., 2.)},
        {MakeAuto<qxGenericExtrudedTool>(CuttingPart(Extruded()), Holder(), 1),
         Bytes(40, 1, PartBytes(CuttingPart(Extruded())), PartBytes(Holder()))},
        {MakeAuto<qxWireTool>(0.25, 50., 1, false), Bytes(41, 1, 0.25, 50., false)},
        {MakeAuto<qxGenericSawingTool>(Holder(), 5., 1), Bytes(42, 1, 5., PartBytes(Holder()))},
        {MakeAuto<qxChainSawTool>(Holder(), 20., 3, 4, 100., 5., 500., 300., 80., 1),
         Bytes(43, 1, 20., 3, 4, 100., 5., 500., 300., 80., PartBytes(Holder()))},
        {advanced, Bytes(46, 1, 12., 0.125, advanced->GetReferenceDiameter(), advanced->GetUpperDiameter(), 1,
                         advanced->GetProfileAxialPosition(), advanced->GetProfileRadialPosition(), 1, 1, 16.,
                         1, 0, axialPosition.GetValue(), 1, 1, 20., CommonFields(20))},
        {MakeAuto<qxOpticDiamondTool>(Holder(), Arbor(), 0.5, 60., 1, 25., -15., 0, 4., 2., 1., 1),
         Bytes(47, 1, 0.5, 60., 1, 25., -15., 0, 4., 2., 1., PartBytes(Holder()), PartBytes(Arbor()))},
        {MakeAuto<qxRavlinTool>(Holder(), Arbor(), std::array{1., 2., 3., 4., 5., 6., 7., 8.}, 1),
         Bytes(48, 1, 1., 2., 3., 4., 5., 6., 7., 8., PartBytes(Holder()), PartBytes(Arbor()))},
        {MakeAuto<qxContourTurningTool>(TurningHolder(0), contour, 3.),
         Bytes(49, ContourBytes(contour), 3., PartBytes(TurningHolder(0)))},
        {MakeAuto<qxBarrelTangentMill>(10., 20., 1., Holder(), 40., 16., Arbor(), qxShoulder(8, 32, 1), 1),
         Bytes(50, 1, 10., 20., 1., CommonFields())},
        {MakeRevolved<qxBarrelLensMill>(1., 12.), Bytes(51, 1, 12., 1., CommonFields())},
        {MakeAuto<qxBarrelTaperMill>(10., 20., 2., 250., 4., 0.5, Holder(), 40., 16., Arbor(),
                                     qxShoulder(8, 32, 1), 1),
         Bytes(52, 1, 20., 2., 250., 4., 0.5, CommonFields())},
        {MakeAuto<qxBarrelBarrSecMill>(16., 0.75, 20., 0.5, 20., 7.25, Holder(), 40., 16., Arbor(),
                                       qxShoulder(8, 32, 1), 1),
         Bytes(53, 1, 16., 0.75, 20., 0.5, 7.25, CommonFields(20))},
        {MakeAuto<qxBarrelDProfMill>(20., 24., 1.75, 20., Holder(), 40., 16., Arbor(), qxShoulder(8, 32, 1),
                                     1),
         Bytes(54, 1, 24., 1.75, 20., CommonFields(20))},
    };

    const auto generic = MakeAuto<qxGenericRevolvedTool>(Holder(), Arbor(),
                                                         qxNonCuttingPartDefinition<double>(Cylinder(4, 16)),
                                                         CuttingPart(Cylinder(5, 8)), 1);
    generic->SetText("T12");
    // The parts are numbered from the cutting one, 0, over the non-cutting one, 1, and the arbor,
    // 2, to the holder, 3, which is the reverse of the constructor's order. The text comes last,
    // as a Size of 3 and three UTF-16 units.
    records.push_back(
        {generic, Bytes(30, 1, Size(4), 0, SolidBytes(Cylinder(5, 8)), 1, SolidBytes(Cylinder(4, 16)), 2,
                        PartBytes(Arbor()), 3, PartBytes(Holder()), Size(3), u'T', u'1', u'2')});

    // Pairs a part with a matrix that moves it along z. The lambda is a template because the
    // entry's type depends on the class of the part.
    const auto at = []<class Part>(const Part& part, double z) {
        return qxToolPartEntry<Part>{
            MakeAuto<Part>(part),
            MakeAuto<qxMatrix<double, 4, 4>>(qxMatrix<double, 4, 4>::CreateTranslation({0, 0, z}))};
    };
    // The sixteen numbers go row by row, with the shift at the end of the third row, so z is the
    // twelfth.
    const auto matrix = [](double z) {
        return Bytes(1., 0., 0., 0., 0., 1., 0., 0., 0., 0., 1., z, 0., 0., 0., 1.);
    };
    const CuttingPart cutter(Extruded());
    // All four counts stand ahead of the parts, the two arbors first and the missing non-cutting
    // parts last. Then come arbors, holder and cutter, each followed by its matrix. The shifts 6,
    // 5, 7 and 1 differ so that a matrix given to the wrong part would show, and 6 before 5 proves
    // that the arbors keep their order.
    records.push_back(
        {MakeAuto<qxGenericTool>(
             qxGenericTool::Holders{at(Holder(), 7)}, qxGenericTool::Arbors{at(Arbor(), 6), at(Arbor(), 5)},
             qxGenericTool::NonCuttingParts(), qxGenericTool::CuttingParts{at(cutter, 1)}, 1),
         Bytes(45, 1, Size(2), Size(1), Size(1), Size(0), PartBytes(Arbor()), matrix(6), PartBytes(Arbor()),
               matrix(5), PartBytes(Holder()), matrix(7), PartBytes(cutter), matrix(1))});
    return records;
}

} // namespace

TEST(ToolRecords, HoldEveryClass) {
    const auto records = GetRecords();
    // The codes are 1 to 31, 40 to 43 and 45 to 54, which makes 31 + 4 + 10 = 45. A tool class
    // added to GetRecords changes this number.
    EXPECT_EQ(records.size(), 45u);
    for (const auto& [tool, bytes] : records) {
        SCOPED_TRACE(typeid(*tool).name());
        EXPECT_EQ(Write(*tool), bytes);
        const auto read = ReadWhole(bytes);
        EXPECT_EQ(typeid(*read), typeid(*tool));
        // Equal bytes stand in for a comparison of fields: a value that the reader drops would be
        // missing or different in the second writing.
        EXPECT_EQ(Write(*read), bytes);
    }
}

TEST(ToolRecords, RefuseWhatTheyDontKnow) {
    // The same three lengths that CommonFields begins with, so that a record can be correct up to
    // its first part and go wrong there.
    const std::string lengths = Bytes(10., 16., 40.);
    const std::string unknownTool = "2339 Unknown tool type", endOfStream = EndOfStream;
    // Codes 32, 44 and 55 lie next to codes in use. Code 41 is the wire tool in version 2149 but
    // unknown in 697, so the version decides which codes count. The cases with Size(1) << 60 claim
    // more elements than a stream could hold and have to end like a stream that is cut off.
    const struct {
        std::uint32_t version;
        std::string bytes, error;
        // Units to fall back on; the case with 0 has none, and version 24 can't be read without
        // them.
        std::int32_t defaultUnits = 1;
    } cases[] = {
        {2149, Bytes(0), unknownTool},
        {2149, Bytes(32), unknownTool},
        {2149, Bytes(44), unknownTool},
        {2149, Bytes(55), unknownTool},
        {2149, Bytes(-1), unknownTool},
        {698, Bytes(9999), unknownTool},
        {697, Bytes(41), unknownTool},
        {697, Bytes(-1), unknownTool},
        {2149, Bytes(10, 1, lengths, 1, 6), "2183 Unknown solid definition."},
        {2149, Bytes(30, 1, Size(1), 4, 1), "2184 Unknown tool part definition."},
        {24, Bytes(8), "2139 Default units should be defined", 0},
        {2149, Bytes(10, 1, lengths), endOfStream},
        // More than there can be.
        {2149, Bytes(30, 1, Size(1) << 60), endOfStream},
        {2149, Bytes(45, 1, Size(1) << 60, Size(0), Size(0), Size(0)), endOfStream},
        {2149, Bytes(40, 1, 1, 1, Size(1) << 60), endOfStream},
    };
    for (const auto& c : cases) {
        // The distance from the start of the table is the index of the case.
        SCOPED_TRACE(&c - cases);
        ByteStream stream = MakeStream(c.bytes);
        // Made outside GetError, so an error from opening would fail the test and not be taken for
        // one from ReadTool.
        qxBITools reader(stream, c.version, false, nullptr, true, true, c.defaultUnits);
        EXPECT_EQ(GetError([&] { reader.ReadTool(); }), c.error);
    }
}

TEST(ToolRecords, HaveKnownVersionsOnly) {
    // Stays empty throughout: the version is judged when the reader is made, before a byte is
    // needed.
    ByteStream stream;
    const auto open = [&](std::uint32_t version) {
        return GetError([&] { qxBITools(stream, version, false, nullptr, true, true, 1); });
    };
    // The accepted versions reach from 3 to 2149; the tests take both ends and the number just
    // outside each.
    EXPECT_EQ(open(3), "");
    EXPECT_EQ(open(2149), "");
    EXPECT_NE(open(2), "");
    EXPECT_EQ(open(2150), "2335 This file cannot be loaded, the software version does not match.\n"
                          "File version: 2150\nSoftware version: 2149\n"
                          "Please use a software version that is equal or newer than the file version.");
}

TEST(ToolRecords, HoldSharedMeshesOnce) {
    // The last triple of each triangle is its unit normal and has to agree with the order of the
    // corners. For 0, 2, 1 the edges (0, 1, 0) and (1, 0, 0) have the cross product (0, 0, -1).
    const auto mesh =
        MakeAuto<qxTMesh<double>>(qxTMesh<double>::Points{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 5}},
                                  qxTMesh<double>::Triangles{{{0, 2, 1}, {-1, -1, -1}, {0, 0, -1}},
                                                             {{0, 1, 3}, {-1, -1, -1}, {0, -1, 0}}},
                                  1);
    const qxMeshSolidDefinition<double> solid(mesh);
    const qxRavlinTool tool(qxHolder{solid}, qxArbor{solid}, {1, 2, 3, 4, 5, 6, 7, 8}, 1);
    const std::string bytes = Write(tool);
    // The arbor is written after the holder and ends the record. Its solid is two ints, the second
    // being 2 for a mesh, and the mark Size(1) of the mesh already stored: 4 + 4 + 8 = 16 bytes,
    // without points or triangles.
    EXPECT_EQ(bytes.substr(bytes.size() - 16), Bytes(1, 2, Size(1)));

    const auto read = ReadWhole(bytes);
    const auto getMesh = [](const qxToolPartDefinition<double>& part) {
        return dynamic_cast<const qxMeshSolidDefinition<double>&>(*part.GetSolidDefinition())
            .GetMeshPointer();
    };
    // Both parts must point to one mesh after reading, not to two equal ones.
    EXPECT_EQ(getMesh(read->GetHolder()), getMesh(read->GetArbor()));
    EXPECT_TRUE(read->GetHolder() == tool.GetHolder());
}

TEST(ToolRecords, AreWrittenWholeOrNotAtAll) {
    // The holder could be written, but the arbor entry has a matrix and no part. The writer has to
    // notice this before the code and the counts reach the stream.
    const qxGenericTool tool({{MakeAuto<qxHolder>(Holder()), MakeAuto<qxMatrix<double, 4, 4>>()}},
                             {{nullptr, MakeAuto<qxMatrix<double, 4, 4>>()}}, {}, {}, 1);
    ByteStream stream;
    EXPECT_NE(GetError([&] { qxBOTools(stream, false) << tool; }), "");
    EXPECT_EQ(stream.GetSize(), 0u);
}

// Whatever a single wrong byte does, reading ends with a tool that can be used or with an error.
TEST(ToolRecords, SurviveAnyDamagedByte) {
    int errors = 0;
    for (const auto& [tool, bytes] : GetRecords()) {
        std::string damaged = bytes;
        for (std::size_t i = 0; i < bytes.size(); ++i) {
            // Takes turns by position: the lowest bit, the highest bit, then all eight. This gives
            // small changes to codes and counts as well as large and negative ones without trying
            // each mask on each byte.
            damaged[i] ^= char(i % 3 == 0 ? 0x01 : i % 3 == 1 ? 0x80 : 0xff);
            errors += !GetError([&] {
                           ByteStream stream = MakeStream(damaged);
                           // Writing the tool makes the library go through what was read, so a
                           // tool that was accepted but can't be used shows up here. An error from
                           // this step counts like one from reading.
                           Write(*qxBITools(stream, 2149, false, nullptr, true, true, 1).ReadTool());
                       }).empty();
            // Puts the byte back, so that there is one wrong byte at a time.
            damaged[i] = bytes[i];
        }
    }
    // Many changed numbers still make a valid tool, so errors are not expected everywhere. The
    // bound keeps the test from passing with a reader that accepts whatever it gets.
    EXPECT_GT(errors, 1000);
}
