#pragma once
#include "geometry/mesh/qxMeshDecimator.h"

#include <OpenMesh/Core/Mesh/TriMesh_ArrayKernelT.hh>

// The decimator on meshes of OpenMesh, which callers of qxMeshDecimator.h needn't know.
namespace OpenMeshUtils {

struct MeshTraits : OpenMesh::DefaultTraits {
    VertexAttributes(OpenMesh::Attributes::Status);
    HalfedgeAttributes(OpenMesh::Attributes::Status | OpenMesh::Attributes::PrevHalfedge);
    EdgeAttributes(OpenMesh::Attributes::Status);
    FaceAttributes(OpenMesh::Attributes::Status);
};
using WorkingMesh = OpenMesh::TriMesh_ArrayKernelT<MeshTraits>;

namespace qxMeshDecimator {

constexpr float SmallestTolerance = 1e-6f;

struct Parameters {
    float tolerance = SmallestTolerance;
    // Errors add up at the vertices. Otherwise the faces keep the points that were removed from them, which
    // is slower and more exact.
    bool useVertexErrors = true;
    std::int32_t maxCollapses = 0; // of one pass, unless it is bounded by the tolerance
    bool errorBounded = true;
    bool ignoreColours = false; // otherwise a vertex between several colours stays
    float regionMaxAngle = 1.04f;
    float regionMaxDeviation = 10;
    std::uint32_t regionCountDivisor = 16; // a region has this part of the vertices at most ...
    std::uint32_t minRegionSize = 100;
    std::uint32_t minRegionCapacity = 25000; // ... or this many
    std::uint64_t parallelPointThreshold = 500;
    std::uint64_t maxFacePoints = 100; // of more, every second one is read
    std::uint64_t maxValence = 150;    // vertices with more neighbours stay
    std::uint32_t maxCandidateTries = 5;
};

// Welds points with equal coordinates. A triangle that doesn't fit its neighbours gets corners of its own.
template<class T> void ImportMesh(WorkingMesh&, const cadcam::qxTMesh<T>& source);
template<class T> void ExportMesh(const WorkingMesh&, cadcam::qxTMesh<T>& target);

// Without the global pass, only what lies well inside flat regions is thinned out.
void Run(WorkingMesh&, const Parameters&, bool globalPass, interact::qxUpdateHandlerExecutant::Ptr reporter);
void RunSerial(WorkingMesh&, const Parameters&);

void Decimate(WorkingMesh&, float tolerance, bool useVertexErrors, bool globalPass, bool ignoreColours,
              float regionMaxAngle, float regionMaxDeviation, std::uint32_t regionCountDivisor,
              std::uint32_t minRegionSize, std::uint32_t minRegionCapacity, std::uint64_t maxFacePoints,
              std::uint64_t parallelPointThreshold, std::uint64_t maxValence, std::uint32_t maxCandidateTries,
              interact::qxUpdateHandlerExecutant::Ptr reporter);
// Knows no tolerance, and may end up to two triangles below the target. A target of 0 removes what the
// smallest tolerance allows.
void DecimateToFaceCount(WorkingMesh&, std::int32_t target, bool useVertexErrors, bool ignoreColours);

} // namespace qxMeshDecimator
} // namespace OpenMeshUtils
