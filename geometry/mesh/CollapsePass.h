#pragma once
#include "geometry/mesh/DecimationState.h"
#include "geometry/mesh/TriangleDistanceData.h"

#include <OpenMesh/Tools/Utils/HeapT.hh>
#include <optional>

namespace OpenMeshUtils::qxMeshDecimator {

// Collapses vertices into neighbours, always the one with the smallest error next. One thread's work: it
// keeps a queue of its own and touches nothing outside its region, if it has one.
class CollapsePass {
public:
    using VertexHandle = OpenMesh::VertexHandle;

    explicit CollapsePass(DecimationState& state, std::optional<std::int32_t> region = {})
        : mState(state), mMesh(state.mesh), mParameters(state.parameters), mRegion(region), mQueue({&state}) {
    }
    void Run(const std::vector<VertexHandle>&);

private:
    using FaceHandle = OpenMesh::FaceHandle;
    using HalfedgeHandle = OpenMesh::HalfedgeHandle;
    using Point = DecimationState::Point;

    struct HeapInterface {
        bool less(VertexHandle a, VertexHandle b) const {
            return state->priorities[a.idx()] < state->priorities[b.idx()];
        }
        bool greater(VertexHandle a, VertexHandle b) const { return less(b, a); }
        int get_heap_position(VertexHandle v) const { return state->heapPositions[v.idx()]; }
        void set_heap_position(VertexHandle v, int position) const {
            state->heapPositions[v.idx()] = position;
        }
        DecimationState* state = nullptr;
    };
    struct CollapseCandidate {
        float error;
        HalfedgeHandle halfedge;
    };
    struct MovedFace {
        FaceHandle face;
        TriangleDistanceData triangle;
        Point normal; // of length 1
    };
    struct TestPoint {
        TestPoint(const OpenMesh::Vec3f& position) : position(position) {}
        OpenMesh::Vec3f position;
        FaceHandle face; // the nearest one
        float squaredDistance = 3e38f;
    };

    bool IsEligible(VertexHandle v) const { return !mRegion || mState.regions[v.idx()] == *mRegion; }
    bool HasTarget(VertexHandle v) const { return mState.targets[v.idx()].is_valid(); }

    // Sets the vertex's target, error and priority; false when it has to stay.
    bool FindCollapseTarget(VertexHandle);
    bool CollectCandidates(VertexHandle);
    bool HasNeighboursOfSeveralColours() const;
    float GetRingError(VertexHandle) const;
    TriangleDistanceData GetTriangle(FaceHandle) const;
    bool MoveFaces(VertexHandle, HalfedgeHandle);
    std::optional<float> TestVertexDeviation(VertexHandle, HalfedgeHandle, float ringError);
    float GetSharpEdgesDeviation(VertexHandle, VertexHandle target) const;
    std::optional<float> TestPointDeviation(VertexHandle, HalfedgeHandle);
    bool KeepsTopology(VertexHandle, HalfedgeHandle) const;

    void CollapseVertex(VertexHandle);
    void SpreadError(VertexHandle);
    void CollectTestPoints(VertexHandle);
    void UpdatePointDistances(float nearEnough);
    void ReexamineAround(VertexHandle, float error);
    void Reexamine(VertexHandle);

    DecimationState& mState;
    WorkingMesh& mMesh;
    const Parameters& mParameters;
    std::optional<std::int32_t> mRegion;
    OpenMesh::Utils::HeapT<VertexHandle, HeapInterface> mQueue;

    // Of the vertex that is examined; kept for their storage.
    std::vector<CollapseCandidate> mCandidates;
    std::vector<VertexHandle> mSortedRing;
    std::vector<MovedFace> mMovedFaces;
    std::vector<TestPoint> mTestPoints;
};

} // namespace OpenMeshUtils::qxMeshDecimator
