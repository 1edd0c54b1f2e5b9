/*
 * Shares one stream among writers for single values, 2d geometry, 3d shapes and meshes, and
 * remembers which meshes it has already written. Contours and polylines go to the geometry writer
 * for their coordinate type, shapes to the shape writer behind a presence mark. A mesh goes out in
 * full the first time and as a bare id afterwards, so one helper has to serve all the output that
 * refers to its meshes; a second helper would start its ids at 1 again.
 */
#include "serialization/qxBOHelper.h"

namespace cadcam {
namespace {

// Also keeps zero free of mesh ids, which start at 1.
constexpr std::uint64_t Absent = 0;
// Readers only ask whether it is zero. One value for all shapes makes equal sessions give equal bytes.
constexpr std::uint64_t ShapePresent = 1;

} // namespace

qxBOHelper::qxBOHelper(misc::qxBinOutputStream& stream, bool compact)
    : mStream(stream), mWriter(&stream, compact),
      mGeometryWriters(qxBO2dGeometry<double>(stream), qxBO2dGeometry<float>(stream)),
      mShapeWriters(qxBO3dShape<double>(stream), qxBO3dShape<float>(stream)) {}

misc::qxBinOutputStream& qxBOHelper::WriteInt(std::int32_t value) {
    return mWriter.Write(value);
}

misc::qxBinOutputStream& qxBOHelper::operator<<(const qx2dContour<float>& contour) {
    return std::get<qxBO2dGeometry<float>>(mGeometryWriters) << contour;
}

misc::qxBinOutputStream& qxBOHelper::operator<<(const qx2dContour<double>& contour) {
    return std::get<qxBO2dGeometry<double>>(mGeometryWriters) << contour;
}

misc::qxBinOutputStream& qxBOHelper::operator<<(const qx2dPolyLine<double>& polyLine) {
    return std::get<qxBO2dGeometry<double>>(mGeometryWriters) << polyLine;
}

template<class T> misc::qxBinOutputStream& qxBOHelper::WritePoint(const qxTPoint3d<T>& point) {
    mWriter.Write(point.x);
    mWriter.Write(point.y);
    return mWriter.Write(point.z);
}

template<class T>
misc::qxBinOutputStream& qxBOHelper::WritePointList(const std::vector<qxTPoint3d<T>>& points) {
    mWriter.Write(points.size());
    for (const auto& point : points) WritePoint(point);
    return mStream;
}

template<class T> void qxBOHelper::WriteBody(const qxTMesh<T>& mesh) {
    // Triangles hold indexes into the point list, so its size is the limit for the check below;
    // with 4 points, 3 passes and 4 throws.
    const std::size_t pointsCount = mesh.GetPoints().size();
    mWriter.Write(mesh.GetUnits());
    WritePointList(mesh.GetPoints());
    mWriter.Write(mesh.GetTriangles().size());
    for (const auto& triangle : mesh.GetTriangles()) {
        for (const std::size_t point : triangle.point) {
            if (point >= pointsCount) // nobody could read the mesh
                throw misc::qxIdxRangeException<std::size_t>(pointsCount - 1, point);
            mWriter.Write(point);
        }
        WritePoint(triangle.faceNormal);
        for (const std::int32_t normal : triangle.normal) mWriter.Write(normal);
    }
    WritePointList(mesh.GetNormals());
}

// Ids count up within the table for one coordinate type. The counter moves only when its value is
// taken in that table: two different double meshes get 1 and 2, and a float mesh after them gets 2
// again, as the float table is still empty. Writing the first double mesh again finds its equal
// copy and puts out just 1.
template<class T> void qxBOHelper::WriteReferenceOrMesh(const qxTMesh<T>* mesh) {
    if (!mesh) {
        mWriter.Write(Absent);
        return;
    }
    auto& written = std::get<MeshTable<T>>(mMeshes);
    for (const auto& [id, copy] : written)
        if (copy->IsEqual(*mesh)) {
            mWriter.Write(std::uint64_t(id));
            return;
        }
    while (written.contains(mNextMeshId)) ++mNextMeshId;
    written.emplace(mNextMeshId, new qxTMesh<T>(*mesh));
    mWriter.Write(std::uint64_t(mNextMeshId));
    WriteBody(*mesh);
}

misc::qxBinOutputStream& qxBOHelper::WriteMesh(const misc::qxAutoPointer<const qxTMesh<float>>& mesh) {
    WriteReferenceOrMesh(mesh.Get());
    return mStream;
}

misc::qxBinOutputStream& qxBOHelper::WriteMesh(const misc::qxAutoPointer<const qxTMesh<double>>& mesh) {
    WriteReferenceOrMesh(mesh.Get());
    return mStream;
}

template<class T> void qxBOHelper::WriteOptionalShape(const qx3dShape<T>* shape) {
    // For an absent shape this zero is the whole record; otherwise the shape's own tag follows.
    mWriter.Write(shape ? ShapePresent : Absent);
    if (shape) std::get<qxBO3dShape<T>>(mShapeWriters).WriteTaggedShape(*shape);
}

misc::qxBinOutputStream& qxBOHelper::WriteShape(const misc::qxAutoPointer<const qx3dShape<float>>& shape) {
    WriteOptionalShape(shape.Get());
    return mStream;
}

misc::qxBinOutputStream& qxBOHelper::WriteShape(const misc::qxAutoPointer<const qx3dShape<double>>& shape) {
    WriteOptionalShape(shape.Get());
    return mStream;
}

#define QX_HELPER_WRITES(T)                                                                                  \
    template misc::qxBinOutputStream& qxBOHelper::WritePoint(const qxTPoint3d<T>&);                          \
    template misc::qxBinOutputStream& qxBOHelper::WritePointList(const std::vector<qxTPoint3d<T>>&);
QX_HELPER_WRITES(float)
QX_HELPER_WRITES(double)

} // namespace cadcam
