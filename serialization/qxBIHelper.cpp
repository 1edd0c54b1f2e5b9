/*
 * Reads the units, 2d geometry, shapes and meshes that larger records contain. Contours, polylines
 * and shapes go to the readers for their number type, while mesh bodies are read here in the
 * layout that the version calls for. All readers work on one stream, so records must be requested
 * in the order in which they were written. The mesh tables last as long as the helper, and a
 * repeated reference is resolved only by the helper that read the mesh.
 */
#include "serialization/qxBIHelper.h"

#include "geometry/mesh/qxMeshConverter.h"
#include "geometry/mesh/qxTMeshBuilder.h"
#include "misc/src/qxmiscException.h"
#include "serialization/StreamCounts.h"
#include "serialization/StreamVersion.h"

namespace cadcam {
namespace {

// Nothing relies on indices that a damaged stream may hold. Hosts' meshes may name normals that they don't
// have: the checker never asks for them.
template<class T>
void CheckIndices(std::vector<typename qxTMesh<T>::Triangle>& triangles, std::size_t points,
                  std::size_t normals) {
    // Only indices beyond the list become -1; with three normals, 2 stays and 3 is replaced.
    // Values that are already negative are kept.
    constexpr std::int32_t none = -1;
    for (auto& triangle : triangles) {
        // A bad corner can't be replaced, so it ends the read. Being unsigned, an index stored as
        // -1 also fails this test.
        for (const std::uint32_t point : triangle.point)
            if (point >= points) throw qxmiscException(qxmiscException::IndexOutOfBounds);
        for (std::int32_t& normal : triangle.normal)
            if (normal >= 0 && std::size_t(normal) >= normals) normal = none;
    }
}

} // namespace

// Only mReader gets the settings for compact data and two-byte characters. The version isn't
// checked here; that is left to CheckVersion.
qxBIHelper::qxBIHelper(misc::qxBinInputStream& stream, std::uint32_t version, bool compact, bool twoByteChars,
                       bool longSizes)
    : mStream(stream), mReader(&stream, compact, twoByteChars, longSizes),
      mGeometryReaders(qxBI2dGeometry<double>(stream, version, longSizes),
                       qxBI2dGeometry<float>(stream, version, longSizes)),
      mShapeReaders(qxBI3dShape<double>(stream), qxBI3dShape<float>(stream)), mVersion(version) {}

std::uint32_t qxBIHelper::GetMaximumVersion() const {
    return SessionLogVersion;
}

std::uint32_t qxBIHelper::GetMinimumVersion() const {
    return OldestStreamVersion;
}

void qxBIHelper::CheckVersion() const {
    CheckStreamVersion(mVersion, GetMinimumVersion(), GetMaximumVersion());
}

misc::qxBinInputStream& qxBIHelper::operator>>(std::int32_t& units) {
    return mReader.Read(units);
}

// Reads into a separate object and copies it at the end, so a failure leaves the caller's contour
// as it was.
template<class T> misc::qxBinInputStream& qxBIHelper::ReadContour(qx2dContour<T>& contour) {
    auto& reader = std::get<qxBI2dGeometry<T>>(mGeometryReaders);
    reader.ExpectGeometryType(qxBIO2dGeometry::Contour);
    misc::qxAutoPointer<qx2dGeometry<T>> record;
    reader >> record;
    // The expected type was enforced during the read, which is what makes this cast valid.
    contour = static_cast<const qx2dContour<T>&>(*record);
    return mStream;
}

misc::qxBinInputStream& qxBIHelper::operator>>(qx2dContour<float>& contour) {
    return ReadContour(contour);
}

misc::qxBinInputStream& qxBIHelper::operator>>(qx2dContour<double>& contour) {
    return ReadContour(contour);
}

misc::qxBinInputStream& qxBIHelper::operator>>(qx2dPolyLine<double>& polyLine) {
    // Up to version 48 there are no type numbers: a 32-bit count is followed directly by pairs of
    // coordinates.
    const bool hasBarePoints = mVersion <= 48;
    if (hasBarePoints) {
        std::uint32_t count;
        mReader.Read(count);
        for (std::size_t left = CheckCount(mStream, count); left > 0; --left) {
            qxTPoint2d<double> point;
            mReader.Read(point.x);
            mReader.Read(point.y);
            polyLine.AddPointIfDistinct(point);
        }
        return mStream;
    }
    auto& reader = std::get<qxBI2dGeometry<double>>(mGeometryReaders);
    reader.ExpectGeometryType(qxBIO2dGeometry::PolyLine);
    misc::qxAutoPointer<qx2dGeometry<double>> record;
    reader >> record;
    polyLine = static_cast<const qx2dPolyLine<double>&>(*record);
    return mStream;
}

template<class T> qxTPoint3d<T> qxBIHelper::ReadPoint() {
    qxTPoint3d<T> point;
    mReader.Read(point.x);
    mReader.Read(point.y);
    mReader.Read(point.z);
    return point;
}

misc::qxBinInputStream& qxBIHelper::operator>>(qxTPoint3d<double>& point) {
    point = ReadPoint<double>();
    return mStream;
}

template<class T> misc::qxBinInputStream& qxBIHelper::ReadPointList(std::vector<qxTPoint3d<T>>& points) {
    // The raw count passes through CheckCount before it controls the loop, as ReadCount isn't used
    // for this layout.
    points.clear();
    for (std::size_t left = ReadCount(mReader, mStream); left > 0; --left) points.push_back(ReadPoint<T>());
    return mStream;
}

// Loose triangles, as old streams have them; their common corners are found again.
template<class T> void qxBIHelper::ReadSoup(qxTMesh<T>& mesh) {
    // Up to version 9 the count has 32 bits and triangles come without normals.
    const bool hasNormals = mVersion > 9;
    std::uint32_t shortCount = 0;
    if (!hasNormals) mReader.Read(shortCount);
    std::size_t left = hasNormals ? ReadCount(mReader, mStream) : CheckCount(mStream, shortCount);

    qxTMeshBuilder<T> builder(qxTraits<T>::Eps);
    for (; left > 0; --left) {
        // The corners must be read in this order, which also decides the direction of a computed
        // normal.
        const auto p0 = ReadPoint<T>(), p1 = ReadPoint<T>(), p2 = ReadPoint<T>();
        // For corners (0,0,0), (1,0,0) and (0,1,0) this is (-1,1,0) x (-1,0,0), which points to
        // (0,0,1).
        builder.AddTriangle(p0, p1, p2, hasNormals ? ReadPoint<T>() : Cross(p2 - p1, p0 - p1));
    }
    mesh.AssignWeldingPoints(builder);
}

template<class T> void qxBIHelper::ReadIndexedBody(qxTMesh<T>& mesh) {
    // Versions 101 to 111 have neither field, 112 to 960 have units only, and later ones have
    // both. Without units the mesh keeps those it was made with.
    const bool hasUnits = mVersion > 111, hasNormals = mVersion >= 961;
    if (hasUnits) {
        std::int32_t units;
        mReader.Read(units);
        mesh.SetUnits(units, false);
    }
    const auto points = misc::MakeAuto<typename qxTMesh<T>::Points>();
    ReadPointList(*points);
    const auto triangles = misc::MakeAuto<typename qxTMesh<T>::Triangles>();
    for (std::size_t left = ReadCount(mReader, mStream); left > 0; --left) {
        auto& triangle = triangles->emplace_back();
        for (std::uint32_t& point : triangle.point) point = std::uint32_t(mReader.ReadSize());
        triangle.faceNormal = ReadPoint<T>();
        // These indices come before the list of normals, so they can't be checked until that list
        // has been read.
        if (hasNormals)
            for (std::int32_t& normal : triangle.normal) mReader.Read(normal);
    }
    typename qxTMesh<T>::Normals normals;
    if (hasNormals) ReadPointList(normals);

    // Must run before the mesh gets the triangles. Where the stream has no normals the size is 0,
    // so no index of 0 or more remains.
    CheckIndices<T>(*triangles, points->size(), normals.size());
    mesh.SetPointsAndTriangles(points, triangles);
    mesh.GetNormals() = std::move(normals);
}

// A reference of 0 means no mesh, a new one is followed by the body, and a known one by nothing.
// So 7, 7, 0 gives a mesh, the same object again and an empty pointer.
template<class T> misc::qxBinInputStream& qxBIHelper::ReadMesh(misc::qxAutoPointer<qxTMesh<T>>& mesh) {
    // Float and double meshes have separate tables, so a reference found in one is unknown in the
    // other.
    auto& known = std::get<MeshTable<T>>(mMeshes);
    std::int64_t reference = 0;
    // Version 921 again lacks references, like 788 and before; there each record carries its own
    // body.
    const bool hasReference = mVersion > 788 && mVersion != 921;
    if (hasReference) {
        reference = std::int64_t(mReader.Read64());
        if (reference == 0) {
            mesh = nullptr;
            return mStream;
        }
        if (const auto found = known.find(reference); found != known.end()) {
            mesh = found->second;
            return mStream;
        }
    }
    mesh = misc::MakeAuto<qxTMesh<T>>(measures::qxMetric);
    // The table shares the object with the caller, so changes made to the mesh later show through
    // every reference to it.
    if (hasReference) known.emplace(reference, mesh);
    const bool isIndexed = mVersion > 100;
    if (isIndexed)
        ReadIndexedBody(*mesh);
    else
        ReadSoup(*mesh);
    return mStream;
}

misc::qxBinInputStream& qxBIHelper::ReadRecordMesh(misc::qxAutoPointer<qxTMesh<float>>& mesh) {
    // The same limit as for references: 788 still has double meshes, 789 float ones.
    const bool holdsDoubles = mVersion <= 788;
    if (!holdsDoubles) return ReadMesh(mesh);
    std::int32_t units; // the mesh has its own
    *this >> units;
    misc::qxAutoPointer<qxTMesh<double>> source;
    // Versions that get here have no references, so the source is never empty and can be
    // dereferenced below.
    ReadMesh(source);
    const auto converted = misc::MakeAuto<qxTMesh<float>>(measures::qxMetric);
    qxMeshConverter::Convert(*source, *converted);
    mesh = converted;
    return mStream;
}

// The 64-bit value only tells whether a shape follows. It isn't remembered, so shapes, unlike
// meshes, are read anew each time.
template<class T> misc::qxBinInputStream& qxBIHelper::ReadShape(misc::qxAutoPointer<qx3dShape<T>>& shape) {
    if (mReader.Read64() == 0)
        shape = nullptr;
    else
        std::get<qxBI3dShape<T>>(mShapeReaders).ReadTaggedShape(shape);
    return mStream;
}

// These member templates are defined in this source file, so both number types must be
// instantiated here for other files to link.
#define QX_HELPER_READS(T)                                                                                   \
    template misc::qxBinInputStream& qxBIHelper::ReadPointList(std::vector<qxTPoint3d<T>>&);                 \
    template misc::qxBinInputStream& qxBIHelper::ReadMesh(misc::qxAutoPointer<qxTMesh<T>>&);                 \
    template misc::qxBinInputStream& qxBIHelper::ReadShape(misc::qxAutoPointer<qx3dShape<T>>&);
QX_HELPER_READS(float)
QX_HELPER_READS(double)

} // namespace cadcam
