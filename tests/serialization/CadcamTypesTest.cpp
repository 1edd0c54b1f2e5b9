/*
 * Checks how contours, polylines, units and versions are read back, from streams that a writer
 * filled or that were put together byte by byte. Two readers are used: MakeTypesReader builds the
 * one for cadcam types, and ByteStream::MakeReader the helper beneath many of the records. Both
 * rewind the stream first, so one stream can be read several times under different versions.
 * Failures are compared as text through GetError, which holds the code and the message.
 */
#include "serialization/qxBICadcamTypes2.h"
#include "serialization/qxBOCadcamTypes.h"
#include "tests/serialization/ByteStream.h"

namespace {

constexpr const char* DifferentType = "0 Geometry type is differs from expected geometry type";

// The version is handed in and not read from the stream, so a test can read the same bytes as any
// version.
qxBICadcamTypes2 MakeTypesReader(ByteStream& stream, std::uint32_t version, bool compact = false) {
    stream.Seek(0);
    return {stream, version, compact, nullptr, true, true};
}

// The accepted range is 3 to 2149 with both ends included, hence a case on either side of each
// end.
TEST(CadcamTypes, KnownVersionsOnly) {
    const std::string refusal = "2335 This file cannot be loaded, the software version does not match.";
    const struct {
        std::uint32_t version;
        std::string error;
    } cases[] = {{2, refusal}, {3, ""}, {2149, ""}, {2150, refusal}};
    ByteStream stream;
    for (const auto& [version, error] : cases) {
        // The types reader already refuses in its constructor, before anything is read, so an
        // empty stream will do.
        EXPECT_EQ(GetError([&] { MakeTypesReader(stream, version); }), error) << version;
        EXPECT_EQ(GetError([&] { stream.MakeReader(version).CheckVersion(); }), error) << version;
    }
    try {
        MakeTypesReader(stream, 2150);
    } catch (const qxcadcamException& error) {
        // The outer message is a general one; the version that was found and the known range are
        // in the first inner exception.
        EXPECT_EQ(misc::ToAnsi(error.GetInnerExceptions().at(0).message),
                  "binary log file version doesn't match logger supported versions.\n"
                  "Version read: 2150, version known: 3 to 2149. Cannot process this file.");
    }
}

TEST(CadcamTypes, UnitsFollowTheCompactForm) {
    ByteStream stream;
    qxBOCadcamTypes(stream, true).GetHelper().WriteInt(-2);
    // A plain int would take 4 bytes. The reader has to be told about the compact form too, since
    // it could not find the value otherwise.
    EXPECT_EQ(stream.GetSize(), 2u);
    std::int32_t units = 0;
    MakeTypesReader(stream, 2149, true) >> units;
    EXPECT_EQ(units, -2);
}

TEST(CadcamTypes, ContourReplacesWhatWasThere) {
    qx2dContour<double> source, target;
    source.AddGeometry(misc::MakeAuto<qx2dPoint<double>>(qxTPoint2d<double>(1, 2)));
    target.AddGeometry(misc::MakeAuto<qx2dPoint<double>>());
    target.AddGeometry(misc::MakeAuto<qx2dPoint<double>>());
    ByteStream stream;
    qxBOHelper writer(stream, true);
    writer << source;
    // Although the writer is compact, the record has full widths: a 4 byte type, an 8 byte count,
    // then the point with its own type and two doubles, 32 bytes in all.
    EXPECT_EQ(stream.GetBytes(), ByteStream(4, Size(1), 0, 1., 2.).GetBytes()); // never compact
    // Follows the contour in the same stream, so that the second read meets a polyline where a
    // contour is expected.
    writer << qx2dPolyLine<double>({{3, 4}});

    auto reader = MakeTypesReader(stream, 2149);
    reader >> target;
    ASSERT_EQ(target.GetElements().size(), 1u);
    EXPECT_EQ(target.GetStartPoint(), qxTPoint2d<double>(1, 2));
    EXPECT_EQ(GetError([&] { reader >> target; }), DifferentType);
    // The failed read leaves the contour from the first read in place.
    EXPECT_EQ(target.GetElements().size(), 1u);
}

TEST(CadcamTypes, FloatContour) {
    qx2dContour<float> source, target;
    source.AddGeometry(misc::MakeAuto<qx2dPoint<float>>(qxTPoint2d<float>(1, 2)));
    ByteStream stream;
    qxBOHelper(stream, false) << source;
    stream.MakeReader() >> target;
    EXPECT_EQ(target.GetStartPoint(), qxTPoint2d<float>(1, 2));
}

TEST(CadcamTypes, PolyLineHasBarePointsInOldStreams) {
    qx2dPolyLine<double> polyLine({{9, 9}});
    // Version 48 has a 32 bit count and bare coordinates, without a type for the polyline or its
    // points.
    ByteStream empty(std::uint32_t(0)), old(std::uint32_t(3), 1., 2., 1., 2., 3., 4.);
    empty.MakeReader(48) >> polyLine;
    EXPECT_EQ(polyLine.GetPoints().size(), 1u);
    old.MakeReader(48) >> polyLine;
    // This old form appends to the points that are there. The repeated (1, 2) is joined with its
    // neighbour, so three stored points add two.
    EXPECT_EQ(polyLine.GetPoints(), (std::vector<qxTPoint2d<double>>{{9, 9}, {1, 2}, {3, 4}}));

    ByteStream stream(5, Size(1), 0, 7., 8.);
    stream.MakeReader(392) >> polyLine;
    // With a full geometry record the old points are replaced instead.
    EXPECT_EQ(polyLine.GetPoints(), (std::vector<qxTPoint2d<double>>{{7, 8}}));
    ByteStream contour(4, Size(0));
    // Version 49 already expects a typed record, so the contour type 4 is noticed.
    EXPECT_EQ(GetError([&] { contour.MakeReader(49) >> polyLine; }), DifferentType);

    // The count promises over four billion points and one is there; reading has to stop at the end
    // of the data.
    ByteStream damaged(~std::uint32_t(0), 1., 2.);
    EXPECT_EQ(GetError([&] { damaged.MakeReader(48) >> polyLine; }), EndOfStream);
}

TEST(CadcamTypes, PolyLineInSpace) {
    ByteStream stream(Size(4), 0., 0., 0., 0., 0., 0., 1., 0., 0., 1., 0., 1e-13);
    qx3dPolyLine<double> polyLine({{5, 5, 5}});
    MakeTypesReader(stream, 2149) >> polyLine;
    // Neighbours that are equal or 1e-13 apart become one point, which turns four into two, and
    // the earlier (5, 5, 5) is gone.
    EXPECT_EQ(polyLine.GetPoints(), (std::vector<qxTPoint3d<double>>{{0, 0, 0}, {1, 0, 0}}));
    ByteStream damaged(Size(1) << 60, 0., 0., 0.);
    EXPECT_EQ(GetError([&] { MakeTypesReader(damaged, 2149) >> polyLine; }), EndOfStream);
}

// Whatever a single wrong byte does, reading ends with a value or with one of the library's errors.
TEST(CadcamTypes, AnyDamagedByteIsSurvived) {
    ByteStream intact;
    qxBOHelper writer(intact, false);
    qxTMesh<float>::Triangles triangles(1);
    triangles[0].point[1] = 1;
    const auto mesh = misc::MakeAuto<qxTMesh<float>>(qxTMesh<float>::Points{{1, 2, 3}, {4, 5, 6}},
                                                     qxTMesh<float>::Normals{{0, 0, 1}}, triangles, 1);
    qx2dContour<double> contour;
    contour.AddGeometry(misc::MakeAuto<qx2dArc<double>>(qxTPoint2d<double>(1, 1), 2., 30., 100.));
    contour.AddGeometry(
        misc::MakeAuto<qx2dPolyLine<double>>(std::vector<qxTPoint2d<double>>{{1, 2}, {3, 4}}));
    writer.WriteMesh(mesh);
    writer << contour;
    writer.WriteShape(misc::MakeAuto<qxCylinder<double>>());
    // An equal mesh is written as a mere reference to the first, so the damage also reaches a
    // reference and the record it points to.
    writer.WriteMesh(mesh);

    const auto readAll = [](ByteStream& stream) {
        auto reader = stream.MakeReader();
        misc::qxAutoPointer<qxTMesh<float>> first, second;
        misc::qxAutoPointer<qx3dShape<double>> shape;
        qx2dContour<double> read;
        reader.ReadMesh(first);
        reader >> read;
        reader.ReadShape(shape);
        reader.ReadMesh(second);
        // Walks over the points of a mesh that was accepted, so that a bad one shows up here.
        if (first) first->GetBoundingBox();
    };
    EXPECT_EQ(GetError([&] { readAll(intact); }), "");
    int errors = 0;
    // Flips the lowest bit, the highest bit and all bits of each byte in turn. GetError catches
    // the library's exceptions alone, so one of another kind would fail the test.
    for (std::size_t i = 0; i < intact.GetSize(); ++i)
        for (const int mask : {0x01, 0x80, 0xff}) {
            ByteStream damaged(intact);
            static_cast<char*>(damaged.GetStreamBuffer())[i] ^= char(mask);
            errors += !GetError([&] { readAll(damaged); }).empty();
        }
    // Many changes merely give another coordinate and read well, so a lower bound is asked for and
    // not an error each time.
    EXPECT_GT(errors, 100);
}

} // namespace
