#pragma once
#include "geometry/mesh/qx3dShape.h"
#include "geometry/mesh/qxTMesh.h"
#include "serialization/qxBI2dGeometry.h"
#include "serialization/qxBI3dShape.h"

#include <map>
#include <tuple>

namespace cadcam {

// The reading of units, 2d geometry, shapes and meshes that the readers of larger types share. A mesh stands
// in a stream once; later records refer to it and share the object. The stream must outlive the helper.
class qxBIHelper {
public:
    qxBIHelper(misc::qxBinInputStream& stream, std::uint32_t version, bool compact, bool twoByteChars,
               bool longSizes);
    virtual ~qxBIHelper() = default;

    virtual std::uint32_t GetMaximumVersion() const;
    virtual misc::qxBinInputStream& operator>>(std::int32_t& units);
    // A record of another type throws and leaves the object as it was.
    virtual misc::qxBinInputStream& operator>>(qx2dContour<float>&);
    virtual misc::qxBinInputStream& operator>>(qx2dContour<double>&);
    virtual misc::qxBinInputStream& operator>>(qx2dPolyLine<double>&);

    std::uint32_t GetMinimumVersion() const;
    void CheckVersion() const;

    misc::qxBinInputStream& operator>>(qxTPoint3d<double>&);
    template<class T> misc::qxBinInputStream& ReadPointList(std::vector<qxTPoint3d<T>>&);
    // Meshes and shapes may be absent, which gives an empty pointer.
    template<class T> misc::qxBinInputStream& ReadMesh(misc::qxAutoPointer<qxTMesh<T>>&);
    template<class T> misc::qxBinInputStream& ReadShape(misc::qxAutoPointer<qx3dShape<T>>&);
    // The float mesh of a record that old streams hold as units and a double mesh.
    misc::qxBinInputStream& ReadRecordMesh(misc::qxAutoPointer<qxTMesh<float>>&);

    // For the single values between the records.
    misc::qxBIBasicTypes& GetReader() { return mReader; }

private:
    template<class T> using MeshTable = std::map<std::int64_t, misc::qxAutoPointer<qxTMesh<T>>>;

    template<class T> qxTPoint3d<T> ReadPoint();
    template<class T> misc::qxBinInputStream& ReadContour(qx2dContour<T>&);
    template<class T> void ReadSoup(qxTMesh<T>&);
    template<class T> void ReadIndexedBody(qxTMesh<T>&);

    misc::qxBinInputStream& mStream;
    misc::qxBIBasicTypes mReader;
    std::tuple<qxBI2dGeometry<double>, qxBI2dGeometry<float>> mGeometryReaders;
    std::tuple<qxBI3dShape<double>, qxBI3dShape<float>> mShapeReaders;
    std::uint32_t mVersion;
    std::tuple<MeshTable<double>, MeshTable<float>> mMeshes;
};

} // namespace cadcam
using cadcam::qxBIHelper;
