/*
 * Reads tool records of old stream versions and checks that they become the expected tools. The
 * tests fill tables of version, bytes, expected tool and codes of lost data, and Check reads and
 * compares them row by row. Tools are compared through Write, so a field counts if it is part of
 * the written record. Rows mostly come in pairs around the version where a field was added,
 * dropped or stored otherwise. Version 921 stands apart: its class numbers and fields differ from
 * those of the versions just below it.
 */
#include "tests/serialization/ToolBytes.h"

using namespace toolbytes;

namespace {

struct OldRecord {
    std::uint32_t version;
    std::string bytes;
    qxAutoPointer<qxTool> expected;
    std::vector<std::uint32_t> lostData = {};
};

// They are compared by what they write today.
void Check(const std::vector<OldRecord>& records) {
    for (const auto& [version, bytes, expected, lostData] : records) {
        SCOPED_TRACE(std::to_string(version) + " " + typeid(*expected).name());
        std::vector<qxBILostData> lost;
        qxAutoPointer<qxTool> tool;
        EXPECT_EQ(GetError([&] { tool = ReadWhole(bytes, version, &lost); }), "");
        if (!tool) continue;
        EXPECT_EQ(typeid(*tool), typeid(*expected));
        EXPECT_EQ(Write(*tool), Write(*expected));
        std::vector<std::uint32_t> codes;
        for (const auto& [text, code] : lost) {
            codes.push_back(code);
            EXPECT_EQ(text, "BinLostData");
        }
        EXPECT_EQ(codes, lostData);
    }
}

const std::string arbor = PartBytes(Arbor()), holder = PartBytes(Holder()), noPart = PartBytes(qxHolder(1));
// The bytes have 16 before 40, while the constructors take 40 before 16. These constants are
// initialized in the order they stand in, so oldCommon has to stay below the strings it joins.
const std::string lengths = Bytes(10., 16., 40.);
// How records of revolved tools ended before they had a shoulder.
const std::string oldCommon = lengths + arbor + holder;

template<class Tool, class... Own> qxAutoPointer<qxTool> WithoutShoulder(const Own&... own) {
    return MakeAuto<Tool>(10., Holder(), 40., 16., Arbor(), own..., 1);
}

// A profile without any type number: 2u is the count of points, then come radius, 0 and radius,
// height. BarePoints(6, 8) is thus the side of a cylinder 12 wide and 8 high.
std::string BarePoints(double radius, double height) {
    return Bytes(2u, radius, 0., radius, height);
}
std::string PolyLineBytes(const std::vector<qxTPoint2d<double>>& points) {
    std::string bytes = Bytes(5, Size(points.size()));
    for (const auto& point : points) bytes += Bytes(0, point.x, point.y);
    return bytes;
}

} // namespace

TEST(OldToolRecords, HoldPartsInManyForms) {
    const auto mill = [](const qxShoulder& shoulder) {
        return MakeAuto<qxEndMill>(10., Holder(), 40., 16., Arbor(), shoulder, 1);
    };
    const auto plain = mill({10, 16, 1}), stepped = mill({8, 32, 1});
    const auto profile = [](const RevolvedSolid& solid) { return ContourBytes(solid.GetContour()); };
    const int code = 8;
    // In versions 3 and 21 the parts are plain numbers. The arbor's 12 and 48 give the radius 12 /
    // 2 = 6 and, above the tool's length, the height 48 - 40 = 8; the holder's 40 and 32 give
    // radius 20 and height 32. Version 22 stores the holder as points, 24 the arbor too, 49 both
    // as contours and 61 both as whole parts. In the last row the arbor ends at 30, below 40, so
    // no height is left and the tool gets an empty arbor.
    Check({
        {3, Bytes(code, lengths, 12., 48., 40., 32.), plain},
        {21, Bytes(code, lengths, 12., 48., 40., 32.), plain},
        {22, Bytes(code, lengths, 12., 48., BarePoints(20, 32)), plain},
        {24, Bytes(code, lengths, BarePoints(6, 8), BarePoints(20, 32)), plain},
        {25, Bytes(code, 1, lengths, 1, BarePoints(6, 8), 1, BarePoints(20, 32)), plain},
        {48, Bytes(code, 1, lengths, 1, BarePoints(6, 8), 1, BarePoints(20, 32)), plain},
        {49, Bytes(code, 1, lengths, 1, profile(Cylinder(6, 8)), 1, profile(Cylinder(20, 32))), plain},
        {60, Bytes(code, 1, lengths, 1, profile(Cylinder(6, 8)), 1, profile(Cylinder(20, 32))), plain},
        {61, Bytes(code, 1, oldCommon), plain},
        {129, Bytes(code, 1, oldCommon), plain},
        {130, Bytes(code, 1, oldCommon, 8., 32.), stepped},
        {131, Bytes(code, 1, oldCommon, 1, 8., 32.), stepped},
        // An arbor that ended within the tool.
        {21, Bytes(code, lengths, 12., 30., 40., 32.),
         MakeAuto<qxEndMill>(10., Holder(), 40., 16., qxArbor(1), qxShoulder(10, 16, 1), 1)},
    });
}

TEST(OldToolRecords, LackFieldsOfRevolvedTools) {
    const std::string common = CommonFields();
    const auto drill = [](double tipDiameter, double tipLength) {
        return MakeRevolved<qxCtrDrill>(118., 60., tipDiameter, tipLength);
    };
    const auto reamer = [](double chamfer) {
        return MakeAuto<qxReamer>(10., Holder(), 40., 16., Arbor(), qxShoulder(8, 32, 1), 1, chamfer);
    };
    // Up to version 2118 the record has one radius, 0.5, which serves as the upper one too; in
    // 2119 the upper one has its own field, here 0.25. For version 551 the same bytes as for 552
    // give a tool that is built without the 40 and the shoulder.
    const auto slotMill = [](double upperRadius) {
        return MakeAuto<qxSlotMill>(10., Holder(), 16., Arbor(), 0.5, upperRadius, 1u, 40.,
                                    qxShoulder(8, 32, 1), 1);
    };
    const auto barrelMill =
        MakeAuto<qxBarrelMill>(8., 10., Holder(), 40., 16., Arbor(), 0.125, 40., qxShoulder(8, 32, 1), 1);
    const auto taperMill = [](double tipDiameter) {
        return MakeAuto<qxBarrelTaperMill>(10., 20., 2., 250., 4., tipDiameter, Holder(), 40., 16., Arbor(),
                                           qxShoulder(8, 32, 1), 1);
    };
    const double twoThirds = 10 * 0.6666666666666666;
    // A higher version doesn't mean more fields. The drill has its tip diameter 2 in version 729
    // and its tip length 1 in 832, yet in 921 it lacks both and gets about 6.67 and 5, as in 728.
    // Class numbers move as well: this drill is 1 in 832 and 5 in 921, the reamer 6 in 823 and 12
    // in 921. A row with just a class number expects the tool that the default constructor makes.
    Check({
        {728, Bytes(1, 1, 118., 60., common), drill(twoThirds, 5)},
        {729, Bytes(1, 1, 118., 60., 2., common), drill(2, 5)},
        {831, Bytes(1, 1, 118., 60., 2., common), drill(2, 5)},
        {832, Bytes(1, 1, 118., 60., 2., 1., common), drill(2, 1)},
        {921, Bytes(5, 1, 118., 60., common), drill(twoThirds, 5)},
        {822, Bytes(6, 1, common), reamer(0)},
        {823, Bytes(6, 1, common, 0.5), reamer(0.5)},
        {921, Bytes(12, 1, common), reamer(0)},
        {551, Bytes(13, 1, 0.5, 1, common), MakeAuto<qxSlotMill>(10., Holder(), 16., Arbor(), 0.5, 1u, 1)},
        {552, Bytes(13, 1, 0.5, 1, common), slotMill(0.5)},
        {2118, Bytes(14, 1, 0.5, 1, common), slotMill(0.5)},
        {2119, Bytes(14, 1, 0.5, 0.25, 1, common), slotMill(0.25)},
        {740, Bytes(20, 1, 8., 0.125, 40., common), barrelMill},
        {741, Bytes(20, 1, 8., 0.125, 40., 1., 2, 3, 4, 5., 6, 7., common), barrelMill},
        {753, Bytes(20, 1, 8., 0.125, 40., 1., 2, 3, 4, 5., 6, 7., common), barrelMill},
        {754, Bytes(20, 1, 8., 0.125, 40., common), barrelMill},
        {286, Bytes(21, 1, 1., 12., common), MakeRevolved<qxConvexTipMill>(1., 12., 0.)},
        {287, Bytes(21, 1, 1., 12., 2., common), MakeRevolved<qxConvexTipMill>(1., 12., 2.)},
        {1118, Bytes(52), MakeAuto<qxBarrelTaperMill>()},
        {1119, Bytes(52, 1, 20., 2., 250., 4., common), taperMill(0)},
        {2030, Bytes(52, 1, 20., 2., 250., 4., common), taperMill(0)},
        {2031, Bytes(52, 1, 20., 2., 250., 4., 0.5, common), taperMill(0.5)},
        {2084, Bytes(53), MakeAuto<qxBarrelBarrSecMill>()},
        {2085, Bytes(53, 1, 16., 0.75, 20., 0.5, 7.25, CommonFields(20)),
         MakeAuto<qxBarrelBarrSecMill>(16., 0.75, 20., 0.5, 20., 7.25, Holder(), 40., 16., Arbor(),
                                       qxShoulder(8, 32, 1), 1)},
        {2084, Bytes(54), MakeAuto<qxBarrelDProfMill>()},
        {2085, Bytes(54, 1, 24., 1.75, 20., CommonFields(20)),
         MakeAuto<qxBarrelDProfMill>(20., 24., 1.75, 20., Holder(), 40., 16., Arbor(), qxShoulder(8, 32, 1),
                                     1)},
    });
}

TEST(OldToolRecords, GetAShoulderThatFitsWideTools) {
    const std::string common = CommonFields();
    const auto barrelMill = [](const auto&... shoulder) {
        return MakeAuto<qxBarrelMill>(8., 10., Holder(), 40., 16., Arbor(), 0.125, 40., shoulder..., 1);
    };
    // The two rows of a pair have the same bytes and differ in the expected tool, which has the
    // shoulder 8, 32 in version 154 but is built without one in 153.
    Check({
        {153, Bytes(2, 1, 0.25, 1, 45., 14., common), WithoutShoulder<qxChamferMill>(0.25, 45., 14., 1)},
        {154, Bytes(2, 1, 0.25, 1, 45., 14., common), MakeRevolved<qxChamferMill>(0.25, 45., 14., 1)},
        {153, Bytes(6, 1, 0.25, 5., 1, common), WithoutShoulder<qxDoveMill>(0.25, 5., 1)},
        {154, Bytes(6, 1, 0.25, 5., 1, common), MakeRevolved<qxDoveMill>(0.25, 5., 1)},
        {153, Bytes(16, 1, 0.25, 5., 1, common), WithoutShoulder<qxTaperMill>(0.25, 5., 1)},
        {154, Bytes(16, 1, 0.25, 5., 1, common), MakeRevolved<qxTaperMill>(0.25, 5., 1)},
        {153, Bytes(20, 1, 8., 0.125, 40., common), barrelMill()},
        {154, Bytes(20, 1, 8., 0.125, 40., common), barrelMill(qxShoulder(8, 32, 1))},
        // A pointed mill, whose diameter is no shoulder.
        {129, Bytes(2, 1, 0., 0, 45., 14., 0., 16., 40., arbor, holder),
         MakeAuto<qxChamferMill>(0., Holder(), 40., 16., Arbor(), 0., 45., 14., 0u, 1)},
    });
}

TEST(OldToolRecords, AreRepaired) {
    const auto lolMill = [](double fluteLength, double outsideDiameter, const auto&... shoulder) {
        return MakeAuto<qxLolMill>(16., Holder(), 40., fluteLength, Arbor(), outsideDiameter, shoulder..., 1);
    };
    const std::string common = CommonFields(16);
    const std::string shortFlutes = Bytes(16., 6., 40., arbor, holder, 1, 8., 32.);
    const std::string oldTaperMill =
        Bytes(16, 1, 6., 5., 1, lengths, 1, BarePoints(6, 8), 1, BarePoints(20, 32));
    // In version 301 the flute length 6 becomes 8 and the shoulder widens from 8 to 12, the
    // outside diameter; 19 and 20 are reported. An outside diameter of 0 becomes 8 there, with
    // code 21. Version 302 takes the record as it stands: the outside diameter 6 stays below the
    // shoulder's 8 and nothing is reported.
    Check({
        // A lollipop mill without outside diameter is as wide as its arbor.
        {153, Bytes(10, 1, common), lolMill(16, 12), {19}},
        {154, Bytes(10, 1, common), lolMill(16, 12, qxShoulder(12, 32, 1)), {19}},
        {155, Bytes(10, 1, 8., common), lolMill(16, 8, qxShoulder(8, 32, 1))},
        {301, Bytes(10, 1, 12., shortFlutes), lolMill(8, 12, qxShoulder(12, 32, 1)), {19, 20}},
        {301, Bytes(10, 1, 0., common), lolMill(16, 8, qxShoulder(8, 32, 1)), {21}},
        {302, Bytes(10, 1, 6., common), lolMill(16, 6, qxShoulder(8, 32, 1))},
        {32, oldTaperMill, MakeAuto<qxTaperMill>(12., Holder(), 40., 16., Arbor(), 6., 5., 1u, 1), {4}},
    });
    // The bytes that version 32 repairs, widening the tool from 10 to 12 and reporting 4, are an
    // error one version later. The limit of this repair must not move.
    EXPECT_NE(GetError([&] { ReadWhole(oldTaperMill, 33); }), "");

    // The profile touches itself: its first edge runs from 20, 0 to 30, 10 and passes through 25,
    // 5, which is where the third edge ends.
    const std::string crossing = Bytes(1, 0) + ContourBytes(qx2dContour<double>(qx2dPolyLine<double>(
                                                   {{20, 0}, {30, 10}, {25, 10}, {25, 5}, {20, 30}})));
    const auto mill = [](const qxHolder& itsHolder, const qxArbor& itsArbor) {
        return MakeAuto<qxEndMill>(10., itsHolder, 40., 16., itsArbor, qxShoulder(8, 32, 1), 1);
    };
    // An unusable profile costs just the part it belongs to: the holder or the arbor becomes an
    // empty one, reported as 29 or 28, and the rest of the tool stays. Version 365 refuses the
    // same record with the broken holder.
    Check({{364, Bytes(8, 1, lengths, arbor, crossing, 1, 8., 32.), mill(qxHolder(1), Arbor()), {29}},
           {364, Bytes(8, 1, lengths, crossing, holder, 1, 8., 32.), mill(Holder(), qxArbor(1)), {28}}});
    EXPECT_NE(GetError([&] { ReadWhole(Bytes(8, 1, lengths, arbor, crossing, 1, 8., 32.), 365); }), "");
}

// A sawing tool says nothing but its holder.
TEST(OldToolRecords, HoldSolidsInManyForms) {
    const auto saw = [](const qxSolidDefinition<double>& solid) {
        return MakeAuto<qxGenericSawingTool>(qxHolder(solid), 5., 1);
    };
    // The record of version 839 has no direction, and y is expected for it. From 840 the direction
    // 0, 0, 1 stands between the 0.5 and the position 0, 0, 3, so those rows expect z.
    const auto extruded = [](const qx3dPoint<double>& normal) {
        return qxExtrudedSolidDefinition<double>({{MakeSquare(4)}, 0.5, normal}, {0, 0, 3}, 1);
    };
    const qx3dPoint<double> y(0, 1, 0), z(0, 0, 1);
    const std::string outline = PolyLineBytes({{0, 0}, {4, 0}, {4, 4}, {0, 4}, {0, 0}}),
                      square = ContourBytes(MakeSquare(4));
    const qxTurningSolidDefinition<double> turning(1, 1, 2);
    const qxHolder turningHolder(turning);
    const std::string turningBytes = PartBytes(turningHolder);
    const qxWireSolidDefinition<double> oldWire(0, 0, 1, true), wire(2, 30, 1, false);
    const qxContourTurningSolidDefinition<double> oldContour(1), contour(MakeSquare(4), 8, 0, 0, 1);
    // After the 5. and a 1 comes the number that tells the forms apart: 1 for extruded, 3 for
    // turning, 4 for wire and 5 for contour turning solids. In version 921 they are as short as in
    // the lowest rows. The extruded solid again has no direction, and the other three hold nothing
    // but their number, though 648, 836 and 919 already store their fields.
    Check({
        {839, Bytes(42, 1, 5., 1, 1, Size(1), outline, 0.5, 0., 0., 3.), saw(extruded(y))},
        {840, Bytes(42, 1, 5., 1, 1, Size(1), outline, 0.5, 0., 0., 1., 0., 0., 3.), saw(extruded(z))},
        {880, Bytes(42, 1, 5., 1, 1, Size(1), outline, 0.5, 0., 0., 1., 0., 0., 3.), saw(extruded(z))},
        {881, Bytes(42, 1, 5., 1, 1, Size(1), square, 0.5, 0., 0., 1., 0., 0., 3.), saw(extruded(z))},
        {921, Bytes(24, 1, 5., 1, 1, Size(1), outline, 0.5, 0., 0., 3.), saw(extruded(y))},
        {647, Bytes(24, 1, 5., 1, 3), saw(qxTurningSolidDefinition<double>(1))},
        {648, Bytes(24, 1, 5., turningBytes), saw(turning)},
        {921, Bytes(24, 1, 5., 1, 3), saw(qxTurningSolidDefinition<double>(1))},
        {835, Bytes(42, 1, 5., 1, 4), saw(oldWire)},
        {836, Bytes(42, 1, 5., 1, 4, 2., 30., false), saw(wire)},
        {921, Bytes(24, 1, 5., 1, 4), saw(oldWire)},
        {918, Bytes(42, 1, 5., 1, 5), saw(oldContour)},
        {919, Bytes(42, 1, 5., 1, 5, square, 8., 0, 0), saw(contour)},
        {921, Bytes(24, 1, 5., 1, 5), saw(oldContour)},
    });

    // A profile with a bottom, which the side alone replaces.
    const auto withBottom = [](double bottom) {
        // With bottom 4 the profile runs inwards from 8, 0 to 4, 0, up the side to 4, 20 and
        // outwards to 9, 20. Version 364 must leave just the side from 4, 0 to 4, 20, while in 365
        // the same bytes must not be trimmed to it.
        return Bytes(
            8, 1, lengths, arbor, 1, 0,
            ContourBytes(qx2dContour<double>(qx2dPolyLine<double>({{8, 0}, {bottom, 0}, {4, 20}, {9, 20}}))),
            1, 8., 32.);
    };
    const auto trimmed =
        MakeAuto<qxEndMill>(10., qxHolder(RevolvedSolid(qx2dPolyLine<double>({{4, 0}, {4, 20}}), 1)), 40.,
                            16., Arbor(), qxShoulder(8, 32, 1), 1);
    Check({{364, withBottom(4), trimmed}});
    EXPECT_NE(Write(*ReadWhole(withBottom(4), 365)), Write(*trimmed));
}

TEST(OldToolRecords, LackFieldsOfTurningTools) {
    const std::string squareHolder = PartBytes(TurningHolder(3)), grooveHolder = PartBytes(TurningHolder(8));
    // Four values that the expected tools have nothing for, stored up to version 716. Later rows
    // get shorter still: the 1 before the 3 is gone in 747, and the 4 before the 0.5 in 916.
    const std::string dropped = Bytes(1., true, 2, 3);
    const auto triangle = MakeAuto<qxTriangleTurningTool>(TurningHolder(0), 3., 0.5, 10.);
    const auto square = MakeAuto<qxSquareTurningTool>(TurningHolder(3), 3., 0.5, 10.);
    const auto groove = MakeAuto<qxGrooveTurningTool>(TurningHolder(8), 3., 0u, 0.5, 8., 4., 5., 6., 2.);
    const auto contour = MakeAuto<qxContourTurningTool>(TurningHolder(0), MakeSquare(4), 3.);
    const auto oldContour = MakeAuto<qxContourTurningTool>(
        qxHolder(qxContourTurningSolidDefinition<double>(1)), MakeSquare(4), 3.);
    const std::string outline = ContourBytes(MakeSquare(4)), grooveFields = Bytes(0, 0.5, 8., 4., 5., 6., 2.);
    // Records up to version 647 have no holder, so the tool gets one that suits its class,
    // TurningHolder(3) for the square tool and TurningHolder(8) for the groove tool. The contour
    // tool is different: without a stored holder, up to 918, it gets a contour turning solid that
    // has no outline.
    Check({
        {594, Bytes(26), MakeAuto<qxTriangleTurningTool>()},
        {595, Bytes(26, 1, 3., dropped, 4., 0.5, 10.), triangle},
        {600, Bytes(29), MakeAuto<qxSquareTurningTool>()},
        {601, Bytes(29, 1, 3., dropped, 4., 0.5, 10.), square},
        {647, Bytes(29, 1, 3., dropped, 4., 0.5, 10.), square},
        {648, Bytes(29, 1, 3., dropped, squareHolder, 4., 0.5, 10.), square},
        {716, Bytes(25, 1, 3., dropped, squareHolder, 4., 0.5, 10.), square},
        {717, Bytes(25, 1, 3., squareHolder, 4., 0.5, 10.), square},
        {746, Bytes(25, 1, 3., squareHolder, 4., 0.5, 10.), square},
        {747, Bytes(25, 3., squareHolder, 4., 0.5, 10.), square},
        {915, Bytes(25, 3., squareHolder, 4., 0.5, 10.), square},
        {916, Bytes(25, 3., squareHolder, 0.5, 10.), square},
        {921, Bytes(29), MakeAuto<qxSquareTurningTool>()},
        {600, Bytes(34), MakeAuto<qxGrooveTurningTool>()},
        {601, Bytes(34, 1, 3., dropped, grooveFields), groove},
        {800, Bytes(31, 3., grooveHolder, grooveFields), groove},
        {914, Bytes(49), MakeAuto<qxContourTurningTool>()},
        {915, Bytes(49, outline, 3.), oldContour},
        {918, Bytes(49, outline, 3.), oldContour},
        {919, Bytes(49, outline, 3., PartBytes(TurningHolder(0))), contour},
    });
    // Those that were empty take the units of what surrounds them.
    ByteStream stream(29);
    stream.Seek(0);
    EXPECT_EQ(qxBITools(stream, 600, false, nullptr, true, true, 2).ReadTool()->GetUnits(), 2);
}

TEST(OldToolRecords, LackFieldsOfSpecialTools) {
    const qxNonCuttingPartDefinition<double> shank(Cylinder(4, 16));
    const CuttingPart cutter(Cylinder(5, 8)), insert(Extruded());
    const std::string cutterBytes = PartBytes(cutter), shankBytes = PartBytes(shank),
                      insertBytes = PartBytes(insert),
                      oldInsertBytes =
                          Bytes(1, 1, Size(1), PolyLineBytes({{0, 0}, {4, 0}, {4, 4}, {0, 4}, {0, 0}}), 0.5,
                                0., 0., 3.);
    const auto revolved = [&](const char* text) {
        const auto tool = MakeAuto<qxGenericRevolvedTool>(Holder(), Arbor(), shank, cutter, 1);
        tool->SetText(text);
        return tool;
    };
    const qxGenericRevolvedTool::Parts parts{MakeAuto<CuttingPart>(cutter), MakeAuto<qxHolder>(Holder())};
    // An entry is a kind and then the part, 0 for the cutter and 1 for the shank. Version 259
    // stores the two without count and kinds. In 2066 the holder is an entry too, of kind 3, and
    // the separate arbor and holder are gone.
    const std::string list = Bytes(Size(2), 0, cutterBytes, 1, shankBytes), text = Bytes(Size(1), u'T');
    // Versions 745 and 899 have a place for an arbor between insert and holder, which noPart fills
    // if there is none. If there is an arbor but no holder, the arbor's cylinder 6, 8 becomes the
    // holder. With both, 899 gives an error, while 921 builds a qxGenericTool that keeps them in
    // separate lists.
    const auto extruded = MakeAuto<qxGenericExtrudedTool>(insert, Holder(), 1);
    const qxExtrudedSolidDefinition<double> oldSolid({{MakeSquare(4)}, 0.5}, {0, 0, 3}, 1);
    const CuttingPart oldInsert(oldSolid);
    const auto placed = []<class Part>(const Part& part) {
        return qxToolPartEntries<Part>{{MakeAuto<Part>(part), MakeAuto<qxMatrix<double, 4, 4>>()}};
    };
    // The last value is missing up to version 1072, and 2.2 is expected in its place.
    const auto ravlin = [](double last) {
        return MakeAuto<qxRavlinTool>(Holder(), Arbor(), std::array{1., 2., 3., 4., 5., 6., 7., last}, 1);
    };
    const auto saw = MakeAuto<qxChainSawTool>(Holder(), 20., 3, 4, 100., 5., 500., 300., 80., 1);
    // Wire tools hold floats up to version 1025 and doubles in 1026. 0.25 and 50 are exact in
    // both, so the widened values still match byte by byte. The flag at the end is missing in 598
    // and 921, where true is expected.
    Check({
        {259, Bytes(22, 1, cutterBytes, shankBytes, arbor, holder), revolved("")},
        {260, Bytes(22, 1, list, arbor, holder), revolved("")},
        {1030, Bytes(30, 1, list, arbor, holder), revolved("")},
        {1031, Bytes(30, 1, list, arbor, holder, text), revolved("T")},
        {2065, Bytes(30, 1, list, arbor, holder, text), revolved("T")},
        {2066, Bytes(30, 1, Size(2), 0, cutterBytes, 3, holder, Size(0)),
         MakeAuto<qxGenericRevolvedTool>(parts, 1)},

        {744, Bytes(40, 1, oldInsertBytes, holder), MakeAuto<qxGenericExtrudedTool>(oldInsert, Holder(), 1)},
        {745, Bytes(40, 1, oldInsertBytes, noPart, holder),
         MakeAuto<qxGenericExtrudedTool>(oldInsert, Holder(), 1)},
        {899, Bytes(40, 1, insertBytes, arbor, noPart),
         MakeAuto<qxGenericExtrudedTool>(insert, qxHolder(Cylinder(6, 8)), 1)},
        {900, Bytes(40, 1, insertBytes, holder), extruded},
        {921, Bytes(19, 1, oldInsertBytes, noPart, holder),
         MakeAuto<qxGenericExtrudedTool>(oldInsert, Holder(), 1)},
        {921, Bytes(19, 1, oldInsertBytes, arbor, holder),
         MakeAuto<qxGenericTool>(placed(Holder()), placed(Arbor()), qxGenericTool::NonCuttingParts(),
                                 placed(oldInsert), 1)},

        {598, Bytes(23, 1, 0.25f, 50.f), MakeAuto<qxWireTool>(0.25, 50., 1, true)},
        {599, Bytes(23, 1, 0.25f, 50.f, false), MakeAuto<qxWireTool>(0.25, 50., 1, false)},
        {921, Bytes(23, 1, 0.25f, 50.f), MakeAuto<qxWireTool>(0.25, 50., 1, true)},
        {1025, Bytes(41, 1, 0.25f, 50.f, false), MakeAuto<qxWireTool>(0.25, 50., 1, false)},
        {1026, Bytes(41, 1, 0.25, 50., false), MakeAuto<qxWireTool>(0.25, 50., 1, false)},

        {423, Bytes(24), MakeAuto<qxGenericSawingTool>()},
        {424, Bytes(24, 1, 7., holder), MakeAuto<qxGenericSawingTool>(Holder(), 7., 1)},
        {422, Bytes(25, 1), MakeAuto<qxChainSawTool>()},
        {423, Bytes(25, 1, 20., 3, 4, 100., 5., 500., 300., 80., holder), saw},

        {876, Bytes(47), MakeAuto<qxOpticDiamondTool>()},
        {877, Bytes(47, 1, 0.5, 60., 1, 25., -15., 0, 4., 2., 1., holder, arbor),
         MakeAuto<qxOpticDiamondTool>(Holder(), Arbor(), 0.5, 60., 1, 25., -15., 0, 4., 2., 1., 1)},
        {876, Bytes(48), MakeAuto<qxRavlinTool>()},
        {877, Bytes(48, 1, 1., 2., 3., 4., 5., 6., 7., holder, arbor), ravlin(2.2)},
        {1072, Bytes(48, 1, 1., 2., 3., 4., 5., 6., 7., holder, arbor), ravlin(2.2)},
        {1073, Bytes(48, 1, 1., 2., 3., 4., 5., 6., 7., 8., holder, arbor), ravlin(8)},
    });
    EXPECT_EQ(GetError([&] { ReadWhole(Bytes(40, 1, insertBytes, arbor, holder), 899); }),
              "0 Experimental support for qxGenericExtrudedTool with arbors and holders was removed "
              "cadcam::qxBITools::operator >>");
}

// Numbers of classes whose records haven't changed since.
TEST(OldToolRecords, NumberTheirClassesOtherwise) {
    const std::string common = CommonFields();
    // The row for this tool takes today's record and puts 35 in place of its first four bytes, the
    // class number. That works while the fields are still stored as in version 921; once they
    // change, the old bytes have to be spelled out.
    const auto barrelAdvanced = MakeAuto<qxBarrelAdvancedMill>();
    // The same number stands for different classes: 8 is qxEndMill in version 697, qxCntrBore in
    // 698 and qxEndMill again in 921.
    Check({
        {697, Bytes(0, 1, 0.25, 5., 1, common), MakeRevolved<qxBoreBar>(0.25, 5., 1)},
        {697, Bytes(1, 1, 0.5, common), MakeRevolved<qxBullMill>(0.5)},
        {697, Bytes(3, 1, common), MakeRevolved<qxCntrBore>()},
        {697, Bytes(4, 1, 0.25, 1, 90., common), MakeRevolved<qxCSink>(0.25, 1, 90.)},
        {697, Bytes(7, 1, 118., common), MakeRevolved<qxDrill>(118.)},
        {697, Bytes(8, 1, common), MakeRevolved<qxEndMill>()},
        {698, Bytes(8, 1, common), MakeRevolved<qxCntrBore>()},
        {921, Bytes(8, 1, common), MakeRevolved<qxEndMill>()},
        {697, Bytes(9, 1, 0.25, 14., 45., 1, common), MakeRevolved<qxFaceMill>(0.25, 14., 45., 1)},
        {697, Bytes(11, 1, 2., common), MakeRevolved<qxRadMill>(2.)},
        {697, Bytes(14, 1, common), MakeRevolved<qxSpherMill>()},
        {697, Bytes(15, 1, 90., common), MakeRevolved<qxSpotDrill>(90.)},
        {697, Bytes(17, 1, 0.25, 1, 118., 7, common), MakeRevolved<qxTapLH>(0.25, 1, 118., 7)},
        {697, Bytes(18, 1, 0.25, 1, 118., 7, common), MakeRevolved<qxTapRH>(0.25, 1, 118., 7)},
        {921, Bytes(27), MakeAuto<qxDiamondTurningTool>()},
        {921, Bytes(28), MakeAuto<qxParallelogramTurningTool>()},
        {921, Bytes(30), MakeAuto<qxPentagonalTurningTool>()},
        {921, Bytes(31), MakeAuto<qxRoundTurningTool>()},
        {921, Bytes(32), MakeAuto<qxOctagonalTurningTool>()},
        {921, Bytes(33), MakeAuto<qxHexagonalTurningTool>()},
        {921, Bytes(35) + Write(*barrelAdvanced).substr(4), barrelAdvanced},
        {921, Bytes(36, 1, 10., 20., 1., common),
         MakeAuto<qxBarrelTangentMill>(10., 20., 1., Holder(), 40., 16., Arbor(), qxShoulder(8, 32, 1), 1)},
        {921, Bytes(37, 1, 12., 1., common), MakeRevolved<qxBarrelLensMill>(1., 12.)},
        {921, Bytes(38), MakeAuto<qxBarrelTaperMill>()},
        {921, Bytes(39), MakeAuto<qxBarrelBarrSecMill>()},
        {921, Bytes(40), MakeAuto<qxBarrelDProfMill>()},
    });
    // An unknown class number gives a null tool here and not an error, so whoever reads tools has
    // to test the result.
    EXPECT_FALSE(ReadWhole(Bytes(9999), 697));
}
