#include "geometry/mesh/CollapsePass.h"

#include "geometry/mesh/qxTMeshBuilder.h"
#include "misc/src/qxThreadUtils.h"

#include <algorithm>

namespace OpenMeshUtils::qxMeshDecimator {
namespace {

// Between a face's normals before and after a collapse, and between the faces at an edge that isn't sharp.
constexpr double SmallestTurnCosine = 0.6;
constexpr double NormalNoise = 1e-12;
constexpr float NoError = 1e-6f;

// Zero for a triangle without area.
OpenMesh::Vec3d GetUnitNormal(const TriangleDistanceData& triangle) {
    OpenMesh::Vec3d n = triangle.normal;
    for (double& component : n)
        if (std::abs(component) <= NormalNoise) component = 0;
    const double length = n.norm();
    return length > 0 ? n / length : n;
}

// Whether the triangle will be there when the mesh is written back, whichever corner comes first. Single
// precision loses more of them than double.
bool WillLast(const TriangleDistanceData& triangle) {
    constexpr double surelySeen = 1e-10; // the square of an angle far above rounding; most are wider
    const double longest =
        std::max({triangle.edges[0].sqrnorm(), triangle.edges[1].sqrnorm(), triangle.edges[2].sqrnorm()});
    if (triangle.squaredNormal > surelySeen * longest * longest) return true;
    const auto getCorner = [&](int k) {
        const auto& corner = triangle.corners[k % 3];
        return qxTPoint3d<float>(float(corner[0]), float(corner[1]), float(corner[2]));
    };
    for (int k = 0; k < 3; ++k)
        if (!qxTMeshBuilder<float>::HasArea(getCorner(k), getCorner(k + 1), getCorner(k + 2))) return false;
    return true;
}

} // namespace

void CollapsePass::Run(const std::vector<VertexHandle>& vertices) {
    for (const VertexHandle v : vertices) {
        if (mMesh.status(v).deleted()) continue;
        mQueue.reset_heap_position(v);
        if (HasTarget(v) || FindCollapseTarget(v)) mQueue.insert(v);
    }
    for (std::int32_t collapses = 0; !mQueue.empty();) {
        if (!mParameters.errorBounded && collapses >= mParameters.maxCollapses) break;
        const VertexHandle v = mQueue.front();
        mQueue.pop_front();
        if (!HasTarget(v)) { // withdrawn when a neighbour went
            if (!FindCollapseTarget(v)) continue;
            if (mState.collapseErrors[v.idx()] >= NoError) {
                mQueue.insert(v);
                continue;
            }
        }
        CollapseVertex(v);
        ++collapses;
    }
}

bool CollapsePass::FindCollapseTarget(VertexHandle v) {
    mState.priorities[v.idx()] = -1;
    mState.targets[v.idx()].invalidate();
    if (!CollectCandidates(v)) return false;

    float ringError = 0;
    if (mParameters.useVertexErrors)
        ringError = GetRingError(v);
    else
        CollectTestPoints(v);
    std::ranges::stable_sort(mCandidates, {}, &CollapseCandidate::error);
    if (mCandidates.size() > mParameters.maxCandidateTries) mCandidates.resize(mParameters.maxCandidateTries);
    for (const CollapseCandidate& candidate : mCandidates) {
        const HalfedgeHandle h = candidate.halfedge;
        const std::optional<float> error =
            mParameters.useVertexErrors ? TestVertexDeviation(v, h, ringError) : TestPointDeviation(v, h);
        if (!error || !KeepsTopology(v, h)) continue;
        if (!std::ranges::all_of(mMovedFaces,
                                 [](const MovedFace& moved) { return WillLast(moved.triangle); }))
            continue;
        mState.targets[v.idx()] = h;
        mState.collapseErrors[v.idx()] = *error;
        mState.priorities[v.idx()] =
            mParameters.useVertexErrors ? *error + mState.accumulatedErrors[v.idx()] : *error;
        return true;
    }
    return false;
}

// False when the vertex has to stay whatever the errors are.
bool CollapsePass::CollectCandidates(VertexHandle v) {
    mCandidates.clear();
    mSortedRing.clear();
    if (mMesh.is_boundary(v)) return false; // or without faces
    for (const VertexHandle w : mMesh.vv_range(v)) {
        if (!IsEligible(w)) return false;
        mSortedRing.push_back(w);
    }
    if (mSortedRing.size() > mParameters.maxValence || HasNeighboursOfSeveralColours()) return false;
    for (const HalfedgeHandle h : mMesh.voh_range(v)) {
        const VertexHandle w = mMesh.to_vertex_handle(h);
        const double error =
            std::abs((mState.quadrics[v.idx()] + mState.quadrics[w.idx()])(mState.GetPoint(w)));
        mCandidates.push_back({std::isnan(error) ? HUGE_VALF : float(error), h});
    }
    std::sort(mSortedRing.begin(), mSortedRing.end());
    return true;
}

bool CollapsePass::HasNeighboursOfSeveralColours() const {
    if (mParameters.ignoreColours || !mMesh.has_vertex_colors()) return false;
    return std::ranges::any_of(
        mSortedRing, [&](VertexHandle w) { return mMesh.color(w) != mMesh.color(mSortedRing.front()); });
}

float CollapsePass::GetRingError(VertexHandle v) const {
    float error = mState.accumulatedErrors[v.idx()];
    for (const VertexHandle w : mSortedRing) error = std::max(error, mState.accumulatedErrors[w.idx()]);
    return error;
}

TriangleDistanceData CollapsePass::GetTriangle(FaceHandle f) const {
    const auto corners = mState.GetCorners(f);
    return {mState.GetPoint(corners[0]), mState.GetPoint(corners[1]), mState.GetPoint(corners[2])};
}

// Lists the faces around v that remain, with the corner v at the end of the halfedge. False when one of them
// would turn over or vanish.
bool CollapsePass::MoveFaces(VertexHandle v, HalfedgeHandle h) {
    const FaceHandle left = mMesh.face_handle(h);
    const FaceHandle right = mMesh.face_handle(mMesh.opposite_halfedge_handle(h));
    const VertexHandle w = mMesh.to_vertex_handle(h);
    mMovedFaces.clear();
    for (const FaceHandle f : mMesh.vf_range(v)) {
        if (f == left || f == right) continue;
        auto corners = mState.GetCorners(f);
        std::ranges::replace(corners, v, w);
        const TriangleDistanceData moved(mState.GetPoint(corners[0]), mState.GetPoint(corners[1]),
                                         mState.GetPoint(corners[2]));
        if (!mParameters.useVertexErrors && moved.squaredNormal < NormalNoise) return false;
        const Point normal = GetUnitNormal(moved);
        if (!(dot(normal, mState.faceNormals[f.idx()]) >= SmallestTurnCosine)) return false;
        mMovedFaces.push_back({f, moved, normal});
    }
    return !mMovedFaces.empty();
}

std::optional<float> CollapsePass::TestVertexDeviation(VertexHandle v, HalfedgeHandle h, float ringError) {
    if (!MoveFaces(v, h)) return {};
    const Point old = mState.GetPoint(v);
    const double allowed = mParameters.errorBounded ? mParameters.tolerance - ringError : HUGE_VAL;
    double error = 0;
    for (const auto& [face, triangle, normal] : mMovedFaces) {
        error = std::max(error, std::abs(dot(old - triangle.corners[0], normal)));
        if (!(error < allowed)) return {};
    }
    // At a thin edge the planes run on past the end of the surface, and the old place may lie there.
    double squaredDistance = HUGE_VAL;
    for (const auto& [face, triangle, normal] : mMovedFaces) {
        squaredDistance = std::min(squaredDistance, triangle.GetSquaredDistance(old));
        if (squaredDistance <= error * error) break;
    }
    error = std::max(error, std::sqrt(squaredDistance));
    if (error < allowed)
        error = std::max<double>(error, GetSharpEdgesDeviation(v, mMesh.to_vertex_handle(h)));
    return error < allowed ? std::optional(float(error)) : std::nullopt;
}

// How far sharp edges move away from the surface, or leave it behind. One that goes on to the target may
// bridge a notch in a thin blade, which lies in the planes of its faces, or widen it.
float CollapsePass::GetSharpEdgesDeviation(VertexHandle v, VertexHandle w) const {
    const Point old = mState.GetPoint(v), target = mState.GetPoint(w);
    const auto getNormal = [this](HalfedgeHandle side) {
        return mState.faceNormals[mMesh.face_handle(side).idx()];
    };
    // Where the angle at the corner is halved, the opposite side is the farthest from both of the others.
    const auto getFarthest = [](const Point& corner, const Point& a, const Point& b) {
        const double toA = (a - corner).norm(), toB = (b - corner).norm();
        return (a * toB + b * toA) / (toA + toB);
    };
    double squaredDeviation = 0;
    for (const HalfedgeHandle h : mMesh.voh_range(v)) {
        const VertexHandle u = mMesh.to_vertex_handle(h);
        if (u == w || dot(getNormal(h), getNormal(mMesh.opposite_halfedge_handle(h))) >= SmallestTurnCosine)
            continue;
        const Point end = mState.GetPoint(u), added = getFarthest(old, end, target),
                    removed = getFarthest(target, end, old);
        double fromOld = HUGE_VAL, fromMoved = HUGE_VAL;
        for (const FaceHandle f : mMesh.vf_range(v))
            fromOld = std::min(fromOld, GetTriangle(f).GetSquaredDistance(added));
        for (const MovedFace& moved : mMovedFaces)
            fromMoved = std::min(fromMoved, moved.triangle.GetSquaredDistance(removed));
        squaredDeviation = std::max({squaredDeviation, fromOld, fromMoved});
    }
    return float(std::sqrt(squaredDeviation));
}

std::optional<float> CollapsePass::TestPointDeviation(VertexHandle v, HalfedgeHandle h) {
    constexpr float nearEnough = 1e-6f;
    if (!MoveFaces(v, h)) return {};
    for (TestPoint& point : mTestPoints) point = TestPoint(point.position);
    const std::size_t count = mTestPoints.size();
    for (const VertexHandle u : mMesh.vv_range(v)) {
        const auto way = mMesh.point(u) - mMesh.point(v);
        if (way.norm() > mParameters.tolerance) mTestPoints.push_back({mMesh.point(v) + way * 0.5f});
    }
    UpdatePointDistances(nearEnough);
    float squaredError = 0;
    for (const TestPoint& point : mTestPoints) squaredError = std::max(squaredError, point.squaredDistance);
    mTestPoints.erase(mTestPoints.begin() + std::ptrdiff_t(count), mTestPoints.end());
    const float error =
        std::max(std::sqrt(squaredError), GetSharpEdgesDeviation(v, mMesh.to_vertex_handle(h)));
    if (mParameters.errorBounded && !(error < mParameters.tolerance)) return {};
    return error;
}

// The two vertices may share no neighbours but those of the faces between them. OpenMesh's own test marks
// vertices outside the region, which other threads mark too.
bool CollapsePass::KeepsTopology(VertexHandle v, HalfedgeHandle h) const {
    const auto opposite = [this](HalfedgeHandle side) {
        return mMesh.to_vertex_handle(mMesh.next_halfedge_handle(side));
    };
    const VertexHandle left = opposite(h), right = opposite(mMesh.opposite_halfedge_handle(h));
    if (left == right) return false;
    for (const VertexHandle u : mMesh.vv_range(mMesh.to_vertex_handle(h)))
        if (u != left && u != right && u != v &&
            std::binary_search(mSortedRing.begin(), mSortedRing.end(), u))
            return false;
    return true;
}

void CollapsePass::CollapseVertex(VertexHandle v) {
    const HalfedgeHandle h = mState.targets[v.idx()];
    const VertexHandle w = mMesh.to_vertex_handle(h);
    if (mParameters.useVertexErrors) {
        SpreadError(v);
    } else {
        CollectTestPoints(v);
        for (const FaceHandle f : mMesh.vf_range(v)) mState.facePoints[f.idx()].clear();
    }
    mState.quadrics[w.idx()] += mState.quadrics[v.idx()];
    mMesh.collapse(h);

    mMovedFaces.clear();
    for (const FaceHandle f : mMesh.vf_range(w)) {
        mState.UpdateFaceNormal(f);
        if (mParameters.useVertexErrors) continue;
        mMovedFaces.push_back({f, GetTriangle(f), mState.faceNormals[f.idx()]});
    }
    if (!mParameters.useVertexErrors) {
        UpdatePointDistances(0);
        for (const TestPoint& point : mTestPoints)
            if (point.face.is_valid()) mState.facePoints[point.face.idx()].push_back(point.position);
    }
    ReexamineAround(w, mState.collapseErrors[v.idx()]);
}

// The neighbours take over the error of the collapse: the target all of it, the one farthest behind none.
void CollapsePass::SpreadError(VertexHandle v) {
    const float error = mState.collapseErrors[v.idx()];
    const Point start = mState.GetPoint(v);
    const Point way = mState.GetPoint(mMesh.to_vertex_handle(mState.targets[v.idx()])) - start;
    const auto along = [&](VertexHandle u) { return dot(mState.GetPoint(u) - start, way); };
    double smallest = way.sqrnorm();
    for (const VertexHandle u : mMesh.vv_range(v)) smallest = std::min(smallest, along(u));
    const double range = way.sqrnorm() - smallest;
    for (const VertexHandle u : mMesh.vv_range(v)) {
        const double share = range <= 1e-6 ? 1 : std::clamp((along(u) - smallest) / range, 0.0, 1.0);
        mState.accumulatedErrors[u.idx()] += float(share * error);
    }
}

void CollapsePass::CollectTestPoints(VertexHandle v) {
    mTestPoints.assign(1, {mMesh.point(v)});
    for (const FaceHandle f : mMesh.vf_range(v)) {
        const auto& points = mState.facePoints[f.idx()];
        const std::size_t step = points.size() > mParameters.maxFacePoints ? 2 : 1;
        for (std::size_t k = 0; k < points.size(); k += step) mTestPoints.push_back({points[k]});
    }
}

// To the nearest of the moved faces. Points as near as that to one of them needn't be measured to the others.
void CollapsePass::UpdatePointDistances(float nearEnough) {
    const auto update = [&](TestPoint& point) {
        const Point position = OpenMesh::vector_cast<Point>(point.position);
        for (const auto& [face, triangle, normal] : mMovedFaces) {
            if (point.squaredDistance <= nearEnough) break;
            const auto distance = float(triangle.GetSquaredDistance(position));
            if (!(distance < point.squaredDistance)) continue;
            point.face = face;
            point.squaredDistance = distance;
        }
    };
    const auto count = std::int64_t(mTestPoints.size());
    const bool isWorthATeam = mTestPoints.size() > mParameters.parallelPointThreshold;
#pragma omp parallel for schedule(static) num_threads(qxOpenMPParams::GetThreadCount()) if (isWorthATeam)
    for (std::int64_t k = 0; k < count; ++k) update(mTestPoints[std::size_t(k)]);
}

void CollapsePass::ReexamineAround(VertexHandle w, float error) {
    // Without an error, queued vertices only lose their target and are looked at again when their turn comes.
    const auto look = [&](VertexHandle u) {
        if (error < NoError && mQueue.is_stored(u))
            mState.targets[u.idx()].invalidate();
        else if (IsEligible(u))
            Reexamine(u);
    };
    for (const VertexHandle u : mMesh.vv_range(w)) look(u);
    look(w);
}

void CollapsePass::Reexamine(VertexHandle v) {
    const bool hasTarget = FindCollapseTarget(v);
    const bool isQueued = mQueue.is_stored(v);
    if (hasTarget && isQueued)
        mQueue.update(v);
    else if (hasTarget)
        mQueue.insert(v);
    else if (isQueued)
        mQueue.remove(v);
}

} // namespace OpenMeshUtils::qxMeshDecimator
