#pragma once
#include "geometry/mesh/DecimatorWorkingMesh.h"

#include <OpenMesh/Core/Geometry/QuadricT.hh>
#include <limits>

namespace OpenMeshUtils::qxMeshDecimator {

constexpr std::int32_t NoRegion = std::numeric_limits<std::int32_t>::min();

// What one decimation knows of the mesh's vertices and faces, by their index. Threads that work on different
// regions write different elements.
struct DecimationState {
    using Point = OpenMesh::Vec3d;
    using VertexHandle = OpenMesh::VertexHandle;
    using FaceHandle = OpenMesh::FaceHandle;
    // In single precision they are noise far from the origin.
    using Quadric = OpenMesh::Geometry::QuadricT<double>;

    DecimationState(WorkingMesh&, const Parameters&);

    Point GetPoint(VertexHandle v) const { return OpenMesh::vector_cast<Point>(mesh.point(v)); }
    std::array<VertexHandle, 3> GetCorners(FaceHandle) const;
    void UpdateFaceNormal(FaceHandle);

    WorkingMesh& mesh;
    const Parameters& parameters;

    std::vector<Quadric> quadrics;
    std::vector<float> accumulatedErrors; // with vertex errors only
    std::vector<float> collapseErrors;
    std::vector<OpenMesh::HalfedgeHandle> targets; // from the vertex to the one that it is collapsed into
    std::vector<float> priorities;
    std::vector<int> heapPositions; // -1: not in the queue
    std::vector<std::int32_t> regions;

    std::vector<Point> faceNormals;                       // (0, 0, 0) for a face without area
    std::vector<std::vector<OpenMesh::Vec3f>> facePoints; // without vertex errors only
};

} // namespace OpenMeshUtils::qxMeshDecimator
