#pragma once
#include "geometry/mesh/qx3dShape.h"
#include "geometry/mesh/qxTMesh.h"
#include "serialization/qxBO2dGeometry.h"
#include "serialization/qxBO3dShape.h"

#include <map>
#include <tuple>

namespace cadcam {

// The writing of units, 2d geometry, shapes and meshes that the writers of larger types share. A mesh with
// the same triangles as one written before is only referred to. The stream must outlive the helper.
class qxBOHelper {
public:
    qxBOHelper(misc::qxBinOutputStream& stream, bool compact);

    misc::qxBinOutputStream& WriteInt(std::int32_t);
    misc::qxBinOutputStream& operator<<(const qx2dContour<float>&);
    misc::qxBinOutputStream& operator<<(const qx2dContour<double>&);
    misc::qxBinOutputStream& operator<<(const qx2dPolyLine<double>&);
    template<class T> misc::qxBinOutputStream& WritePoint(const qxTPoint3d<T>&);
    template<class T> misc::qxBinOutputStream& WritePointList(const std::vector<qxTPoint3d<T>>&);
    // Empty pointers are written as absent ones.
    misc::qxBinOutputStream& WriteMesh(const misc::qxAutoPointer<const qxTMesh<float>>&);
    misc::qxBinOutputStream& WriteMesh(const misc::qxAutoPointer<const qxTMesh<double>>&);
    misc::qxBinOutputStream& WriteShape(const misc::qxAutoPointer<const qx3dShape<float>>&);
    misc::qxBinOutputStream& WriteShape(const misc::qxAutoPointer<const qx3dShape<double>>&);

private:
    // Copies, as the host may change its mesh after it was written.
    template<class T> using MeshTable = std::map<std::int64_t, misc::qxAutoPointer<const qxTMesh<T>>>;

    template<class T> void WriteReferenceOrMesh(const qxTMesh<T>*);
    template<class T> void WriteBody(const qxTMesh<T>&);
    template<class T> void WriteOptionalShape(const qx3dShape<T>*);

    misc::qxBinOutputStream& mStream;
    misc::qxBOBasicTypes mWriter;
    std::tuple<qxBO2dGeometry<double>, qxBO2dGeometry<float>> mGeometryWriters;
    std::tuple<qxBO3dShape<double>, qxBO3dShape<float>> mShapeWriters;
    std::tuple<MeshTable<double>, MeshTable<float>> mMeshes;
    std::int64_t mNextMeshId = 1;
};

} // namespace cadcam
using cadcam::qxBOHelper;
