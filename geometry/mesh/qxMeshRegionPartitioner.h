#pragma once
#include "geometry/mesh/DecimationState.h"

namespace OpenMeshUtils {

// Finds parts of the surface that can be thinned out at the same time: no edge joins two of them. They grow
// over what is flattest first and stop at sharp edges.
class qxMeshRegionPartitioner {
public:
    using VertexHandle = OpenMesh::VertexHandle;
    using Regions = std::vector<std::vector<VertexHandle>>;

    explicit qxMeshRegionPartitioner(qxMeshDecimator::DecimationState&);
    // Writes each vertex's region into the state, too.
    Regions Partition();

private:
    struct HeapInterface {
        bool less(VertexHandle a, VertexHandle b) const {
            return partitioner->mDistances[a.idx()] < partitioner->mDistances[b.idx()];
        }
        bool greater(VertexHandle a, VertexHandle b) const { return less(b, a); }
        int get_heap_position(VertexHandle v) const { return partitioner->mHeapPositions[v.idx()]; }
        void set_heap_position(VertexHandle v, int position) const {
            partitioner->mHeapPositions[v.idx()] = position;
        }
        qxMeshRegionPartitioner* partitioner = nullptr;
    };

    void ComputeVertexNormals();
    void FindSmallBodies();
    bool IsFree(VertexHandle, std::int32_t region) const;
    bool IsAcceptable(VertexHandle from, VertexHandle, std::int32_t region) const;
    float GetDistanceFrom(VertexHandle from, VertexHandle) const;
    std::vector<VertexHandle> Grow(VertexHandle seed, std::int32_t region);

    WorkingMesh& mMesh;
    qxMeshDecimator::DecimationState& mState;
    float mMaxDeviation, mMinCosine;
    std::size_t mMaxSize, mMinSize;
    std::vector<OpenMesh::Vec3d> mNormals;
    std::vector<float> mDistances; // from the seed, summed over the planes on the way
    std::vector<int> mHeapPositions;
    std::vector<bool> mInSmallBody;
};

} // namespace OpenMeshUtils
