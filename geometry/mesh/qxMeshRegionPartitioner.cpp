/*
 * Splits the vertices of a mesh into separate regions that are nearly flat. Partition computes
 * vertex normals, marks connected parts that are too small, and then lets Grow spread from one
 * free seed after another. The region numbers in the shared decimation state show who owns a
 * vertex, and both the choice of seeds and the growth depend on them.
 */
#include "geometry/mesh/qxMeshRegionPartitioner.h"

#include <OpenMesh/Tools/Utils/HeapT.hh>
#include <algorithm>

namespace OpenMeshUtils {

using qxMeshDecimator::NoRegion;

namespace {

// A divisor of 0 practically lifts the limit. Otherwise 10000 vertices with a divisor of 8 and a
// capacity of 500 allow 1250, while 1000 vertices give 125 and are raised to 500.
std::size_t GetMaxSize(std::size_t vertices, const qxMeshDecimator::Parameters& parameters) {
    if (parameters.regionCountDivisor == 0) return std::numeric_limits<std::int32_t>::max();
    return std::max<std::size_t>(vertices / parameters.regionCountDivisor, parameters.minRegionCapacity);
}

} // namespace

qxMeshRegionPartitioner::qxMeshRegionPartitioner(qxMeshDecimator::DecimationState& state)
    : mMesh(state.mesh), mState(state), mMaxDeviation(state.parameters.regionMaxDeviation),
      mMinCosine(std::cos(state.parameters.regionMaxAngle)),
      mMaxSize(GetMaxSize(mMesh.n_vertices(), state.parameters)), mMinSize(state.parameters.minRegionSize),
      mNormals(mMesh.n_vertices(), OpenMesh::Vec3d(0, 0, 0)), mDistances(mMesh.n_vertices()),
      mHeapPositions(mMesh.n_vertices(), -1), mInSmallBody(mMesh.n_vertices()) {}

qxMeshRegionPartitioner::Regions qxMeshRegionPartitioner::Partition() {
    ComputeVertexNormals();
    FindSmallBodies();
    Regions regions;
    for (const VertexHandle seed : mMesh.vertices()) {
        const auto isFree = [this](VertexHandle v) { return mState.regions[v.idx()] == NoRegion; };
        const auto ring = mMesh.vv_range(seed);
        if (mInSmallBody[seed.idx()] || !isFree(seed) || !std::all_of(ring.begin(), ring.end(), isFree))
            continue;
        std::vector<VertexHandle> region = Grow(seed, std::int32_t(regions.size()));
        // A region's number is its index in the result. One that stayed too small gives its
        // vertices back, and the next attempt uses the same number.
        if (region.size() >= mMinSize)
            regions.push_back(std::move(region));
        else
            for (const VertexHandle v : region) mState.regions[v.idx()] = NoRegion;
    }
    return regions;
}

void qxMeshRegionPartitioner::ComputeVertexNormals() {
    for (const auto f : mMesh.faces())
        for (const VertexHandle v : mState.GetCorners(f)) mNormals[v.idx()] += mState.faceNormals[f.idx()];
    // normalize_cond() leaves a zero vector alone, so a vertex without faces doesn't lead to a
    // division by 0.
    for (OpenMesh::Vec3d& normal : mNormals) normal.normalize_cond();
}

// These can't hold a region. Looked for once, as otherwise each of their vertices would try in vain.
void qxMeshRegionPartitioner::FindSmallBodies() {
    std::vector<bool> seen(mMesh.n_vertices());
    std::vector<VertexHandle> body;
    for (const VertexHandle first : mMesh.vertices()) {
        if (seen[first.idx()]) continue;
        seen[first.idx()] = true;
        body.assign(1, first);
        // The list grows while it is walked, hence the index: push_back could invalidate an
        // iterator.
        for (std::size_t k = 0; k < body.size(); ++k)
            for (const VertexHandle v : mMesh.vv_range(body[k]))
                if (!seen[v.idx()]) {
                    seen[v.idx()] = true;
                    body.push_back(v);
                }
        if (body.size() < mMinSize)
            for (const VertexHandle v : body) mInSmallBody[v.idx()] = true;
    }
}

std::vector<OpenMesh::VertexHandle> qxMeshRegionPartitioner::Grow(VertexHandle seed, std::int32_t region) {
    std::vector<VertexHandle> members{seed};
    OpenMesh::Utils::HeapT<VertexHandle, HeapInterface> queue({this});
    queue.insert(seed);
    while (!queue.empty()) {
        const VertexHandle u = queue.front();
        queue.pop_front();
        const auto ring = mMesh.vv_range(u);
        // A vertex passes the region on to its whole ring or to none of it. If it fails, it stays
        // a member on the rim.
        if (std::all_of(ring.begin(), ring.end(),
                        [&](VertexHandle w) { return IsAcceptable(u, w, region); })) {
            mState.regions[u.idx()] = region; // the seed isn't in it yet
            for (const VertexHandle w : ring) {
                if (mState.regions[w.idx()] == region) continue;
                mDistances[w.idx()] = GetDistanceFrom(u, w);
                queue.insert(w);
                mState.regions[w.idx()] = region;
                members.push_back(w);
            }
        }
        // A plane is never cut.
        if (members.size() > mMaxSize && mDistances[u.idx()] > 1e-6f) break;
    }
    // pop_front() resets the heap position of each vertex it takes out, so none still counts as
    // queued in the next Grow.
    for (; !queue.empty(); queue.pop_front()) {
    }
    return members;
}

bool qxMeshRegionPartitioner::IsFree(VertexHandle v, std::int32_t region) const {
    return mState.regions[v.idx()] == NoRegion || mState.regions[v.idx()] == region;
}

// As the ring of v must be free of other regions, no edge ever joins two regions.
bool qxMeshRegionPartitioner::IsAcceptable(VertexHandle from, VertexHandle v, std::int32_t region) const {
    if (mState.regions[v.idx()] == region) return true;
    if (mState.regions[v.idx()] != NoRegion) return false;
    const auto ring = mMesh.vv_range(v);
    return std::all_of(ring.begin(), ring.end(), [&](VertexHandle w) { return IsFree(w, region); }) &&
           dot(mNormals[from.idx()], mNormals[v.idx()]) >= mMinCosine &&
           GetDistanceFrom(from, v) <= mMaxDeviation;
}

// Adds the height of the step over the tangent plane at v to what the path has gathered so far. A
// step of (1, 0, 0.1) with normal (0, 0, 1) and 0.2 at from gives 0.3.
float qxMeshRegionPartitioner::GetDistanceFrom(VertexHandle from, VertexHandle v) const {
    const OpenMesh::Vec3d way = mState.GetPoint(v) - mState.GetPoint(from);
    return float(std::abs(dot(way, mNormals[v.idx()]))) + mDistances[from.idx()];
}

} // namespace OpenMeshUtils
