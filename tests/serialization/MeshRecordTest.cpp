/*
 * Checks mesh records: the present layout byte by byte, the sharing of equal meshes within a
 * stream, the layouts of older versions and the errors for damaged data. MakeMesh gives a small
 * mesh that is equal on every call, and the streams for old versions are put together by hand.
 * Writer and reader both remember the meshes of their stream, so meshes must be read in the order
 * in which they were written, by one reader. An empty pointer is a valid mesh to write and comes
 * back empty.
 */
#include "serialization/StreamCounts.h"
#include "tests/serialization/ByteStream.h"

namespace {

template<class T> using Mesh = misc::qxAutoPointer<qxTMesh<T>>;

// Two triangles with a common edge, in inches, and a normal that one corner uses.
template<class T> Mesh<T> MakeMesh(T height = 1) {
    const typename qxTMesh<T>::Points points = {{0, 0, 0}, {2, 0, 0}, {0, 2, 0}, {2, 2, height}};
    typename qxTMesh<T>::Triangles triangles(2);
    // Corner indexes, normal indexes with -1 for none, and the face normal, which is the cross
    // product of two edges and not of length 1: 2 times 2 gives 4.
    triangles[0] = {{0, 1, 2}, {-1, 0, -1}, {0, 0, 4}};
    // The corners would give another face normal than (0, 0, 3), so a reader that calculated it
    // anew would be noticed.
    triangles[1] = {{1, 3, 2}, {-1, -1, -1}, {0, 0, 3}};
    return misc::MakeAuto<qxTMesh<T>>(points, typename qxTMesh<T>::Normals{{0, 1, 0}}, triangles,
                                      measures::qxInch);
}

template<class T> class MeshRecord : public testing::Test {};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(MeshRecord, Precisions);

TYPED_TEST(MeshRecord, HoldsTheWholeMesh) {
    using T = TypeParam;
    const auto mesh = MakeMesh<T>();
    ByteStream stream;
    qxBOHelper(stream, false).WriteMesh(mesh);

    // The number of the mesh, its units and the count of points. Counts and corner indexes take 8
    // bytes, units and normal indexes 4.
    ByteStream expected(Size(1), 2, Size(4));
    for (const auto& p : mesh->GetPoints()) expected.Put(p.x, p.y, p.z);
    // For each triangle the corners come first, then the face normal, then the normal indexes; the
    // list of normals ends the record.
    expected.Put(Size(2), Size(0), Size(1), Size(2), T(0), T(0), T(4), -1, 0, -1);
    expected.Put(Size(1), Size(3), Size(2), T(0), T(0), T(3), -1, -1, -1);
    expected.Put(Size(1), T(0), T(1), T(0));
    EXPECT_EQ(stream.GetBytes(), expected.GetBytes());

    Mesh<T> read;
    stream.MakeReader().ReadMesh(read);
    EXPECT_TRUE(stream.IsAtEnd());
    EXPECT_TRUE(*read == *mesh);
    EXPECT_EQ(read->GetUnits(), measures::qxInch);
    EXPECT_EQ(read->GetNormals(), mesh->GetNormals());
    EXPECT_EQ(read->GetTriangles()[0].normal[1], 0);
    // The box is not part of the record, so it has to follow from the points that were read.
    EXPECT_EQ(read->GetBoundingBox().max, qxTPoint3d<T>(2, 2, 1));
}

TEST(MeshRecords, EqualMeshesAreWrittenOnce) {
    ByteStream stream;
    qxBOHelper writer(stream, false);
    // Gives the bytes that one mesh adds: a whole body, or 8 for a reference alone.
    const auto sizeOf = [&](auto&& mesh) {
        const auto before = stream.GetSize();
        writer.WriteMesh(mesh);
        return stream.GetSize() - before;
    };
    const auto mesh = MakeMesh<float>();
    const auto body = sizeOf(mesh);
    EXPECT_GT(body, 100u);
    EXPECT_EQ(sizeOf(mesh), 8u);
    // Another object with the same contents; meshes are compared by value and not by address.
    EXPECT_EQ(sizeOf(MakeMesh<float>()), 8u);
    EXPECT_EQ(sizeOf(Mesh<float>()), 8u);
    EXPECT_GT(sizeOf(MakeMesh<double>()), body); // no float mesh is taken for it
    mesh->SetPoint(0, {0, 0, -5}, true);
    // The changed mesh needs a body of its own although its address is known, and it is as long as
    // the first because the counts are the same.
    EXPECT_EQ(sizeOf(mesh), body);
    EXPECT_EQ(sizeOf(MakeMesh<float>()), 8u); // the one that was written is still known

    auto reader = stream.MakeReader();
    Mesh<float> meshes[4], changed, last;
    Mesh<double> other;
    for (auto& m : meshes) reader.ReadMesh(m);
    reader.ReadMesh(other);
    reader.ReadMesh(changed);
    reader.ReadMesh(last);
    EXPECT_TRUE(stream.IsAtEnd());
    // A reference gives the very object that was read before, so the pointers share one mesh and a
    // change through one shows in the others.
    EXPECT_EQ(meshes[0].Get(), meshes[1].Get());
    EXPECT_EQ(meshes[0].Get(), meshes[2].Get());
    EXPECT_FALSE(meshes[3]);
    EXPECT_EQ(meshes[0].Get(), last.Get());
    EXPECT_TRUE(*changed == *mesh);
    EXPECT_FALSE(*changed == *last);
    EXPECT_TRUE(*other == *MakeMesh<double>());
}

TEST(MeshRecords, IndexedLayoutsOfOldVersions) {
    // Old bodies have neither normal indexes nor a list of normals. The corners run 2, 1, 0, so
    // the first one is the last point, (0, 1, 0).
    ByteStream body(Size(3), 0.f, 0.f, 0.f, 1.f, 0.f, 0.f, 0.f, 1.f, 0.f);
    body.Put(Size(1), Size(2), Size(1), Size(0), 0.f, 0.f, 1.f);
    // Units came with version 112 and the number of the mesh with 789, but 921 is without the
    // number again.
    const struct {
        std::uint32_t version;
        bool hasReference, hasUnits;
    } cases[] = {{101, false, false}, {111, false, false}, {112, false, true}, {788, false, true},
                 {921, false, true},  {789, true, true},   {960, true, true}};
    for (const auto& [version, hasReference, hasUnits] : cases) {
        ByteStream stream;
        if (hasReference) stream.Put(Size(5));
        if (hasUnits) stream.Put(2);
        std::string bytes = body.GetBytes();
        std::size_t size = bytes.size();
        stream.Write(bytes.data(), size);
        Mesh<float> mesh;
        stream.MakeReader(version).ReadMesh(mesh);
        EXPECT_TRUE(stream.IsAtEnd()) << version;
        // Without units in the stream the mesh gets 1.
        EXPECT_EQ(mesh->GetUnits(), hasUnits ? 2 : 1) << version;
        EXPECT_EQ(mesh->GetTrianglePoint(0, 0), qxTPoint3d<float>(0, 1, 0)) << version;
        EXPECT_EQ(mesh->GetTriangles()[0].normal[0], -1);
    }
}

TEST(MeshRecords, LooseTrianglesOfOldVersions) {
    // The second triangle shares an edge with the first; the third has two equal corners.
    const double corners[3][9] = {
        {0, 0, 0, 2, 0, 0, 0, 2, 0}, {2, 0, 0, 2, 2, 0, 0, 2, 0}, {0, 0, 0, 0, 0, 0, 1, 1, 1}};
    // Version 9 has a 32 bit count and corners alone; version 10 has a 64 bit count and a face
    // normal after each triangle.
    ByteStream oldest(std::uint32_t(3)), soup(Size(3));
    for (const auto& triangle : corners) {
        for (const double value : triangle) oldest.Put(value), soup.Put(value);
        soup.Put(0., 0., 7.);
    }
    Mesh<double> mesh;
    oldest.MakeReader(9).ReadMesh(mesh);
    EXPECT_TRUE(oldest.IsAtEnd());
    // The triangle with two equal corners is dropped, and the two corners on the common edge are
    // merged: six corners make four points.
    EXPECT_EQ(mesh->GetTrianglesCount(), 2u);
    EXPECT_EQ(mesh->GetPoints().size(), 4u);
    // Calculated from the corners, as version 9 stores none; version 10 below keeps the stored 7,
    // which the corners would not give.
    EXPECT_EQ(mesh->GetTriangles()[0].faceNormal, qxTPoint3d<double>(0, 0, 4));
    soup.MakeReader(10).ReadMesh(mesh);
    EXPECT_TRUE(soup.IsAtEnd());
    EXPECT_EQ(mesh->GetPoints().size(), 4u);
    EXPECT_EQ(mesh->GetTriangles()[1].faceNormal, qxTPoint3d<double>(0, 0, 7));

    // 3.2e38 is still a finite float, yet it is refused as infinite.
    ByteStream infinite(std::uint32_t(1), 0.f, 0.f, 0.f, 3.2e38f, 0.f, 0.f, 0.f, 1.f, 0.f);
    Mesh<float> floatMesh;
    EXPECT_EQ(GetError([&] { infinite.MakeReader(9).ReadMesh(floatMesh); }),
              "3514 Operation failed because meshes have infinity points");
}

TEST(MeshRecords, OldRecordsHoldDoublesForFloatMeshes) {
    // This form has one more int ahead of the units, and its coordinates are doubles whatever the
    // type of the mesh.
    ByteStream stream(1, 2, Size(3), 0., 0., 0., 1., 0., 0., 0., 1., 0.);
    stream.Put(Size(1), Size(0), Size(1), Size(2), 0., 0., 1.);
    Mesh<float> mesh;
    stream.MakeReader(788).ReadRecordMesh(mesh);
    EXPECT_TRUE(stream.IsAtEnd());
    EXPECT_EQ(mesh->GetUnits(), measures::qxInch);
    EXPECT_EQ(mesh->GetTrianglePoint(0, 2), qxTPoint3d<float>(0, 1, 0));

    ByteStream current;
    qxBOHelper(current, false).WriteMesh(MakeMesh<float>());
    // At the present version the same call reads what WriteMesh writes, with floats for a float
    // mesh.
    current.MakeReader().ReadRecordMesh(mesh);
    EXPECT_TRUE(*mesh == *MakeMesh<float>());
}

// Before anybody reserves memory for them.
TEST(StreamCounts, RefuseMoreElementsThanCanBeLeft) {
    ByteStream stream(1., 2., 3.);
    stream.Seek(0);
    // Three doubles are 24 bytes, just what is left; a fourth would need 32.
    EXPECT_EQ(cadcam::CheckCount(stream, 3, sizeof(double)), 3u);
    EXPECT_NE(GetError([&] { cadcam::CheckCount(stream, 4, sizeof(double)); }), "");
}

TEST(MeshRecords, DamagedMeshesEndInAnError) {
    const auto error = [](ByteStream stream) {
        Mesh<float> mesh;
        return GetError([&] { stream.MakeReader().ReadMesh(mesh); });
    };
    const Size huge = Size(1) << 60;
    // The huge count stands in turn for the points, the triangles and the normals, as each list
    // has a count of its own to check.
    EXPECT_EQ(error(ByteStream(Size(1), 1, huge, 0.f, 0.f, 0.f)), EndOfStream);
    EXPECT_EQ(error(ByteStream(Size(1), 1, Size(0), huge, Size(0))), EndOfStream);
    EXPECT_EQ(error(ByteStream(Size(1), 1, Size(0), Size(0), huge)), EndOfStream);
    EXPECT_EQ(error(ByteStream(Size(1), 3, Size(0), Size(0), Size(0))), "2141 Unknown Units");
    // A mesh with one point and one normal, so 0 is the only valid index for either; the arguments
    // set the last corner and its normal.
    const auto triangle = [](Size point, int normal) {
        ByteStream stream(Size(1), 1, Size(1), 0.f, 0.f, 0.f);
        stream.Put(Size(1), Size(0), Size(0), point, 0.f, 0.f, 1.f, -1, -1, normal);
        stream.Put(Size(1), 0.f, 0.f, 1.f);
        return stream;
    };
    EXPECT_EQ(error(triangle(0, 0)), "");
    // A corner without a point makes the mesh unusable, so it is an error.
    EXPECT_EQ(error(triangle(1, 0)), "10011 Index out of bounds");

    ByteStream withoutNormal = triangle(0, 1); // which is no reason to lose a mesh
    Mesh<float> mesh;
    withoutNormal.MakeReader().ReadMesh(mesh);
    // The index of a missing normal is replaced by -1, as if the corner had none, and the rest of
    // the mesh is kept.
    EXPECT_EQ(mesh->GetTriangles()[0].normal[2], -1);
}

} // namespace
