/*
 * Simplifies triangle meshes by collapsing edges in a float OpenMesh working copy. ImportMesh
 * welds and loads the triangles, Run collapses region by region in parallel and then, if asked,
 * over the whole mesh, and ExportMesh writes the result back. RunSerial makes a single pass
 * without regions and also serves the reduction to a number of faces. The passes of one run share
 * a DecimationState; RemoveCollapsedElements must come after them, as it renumbers the mesh.
 */
#include "geometry/mesh/CollapsePass.h"
#include "geometry/mesh/qxMeshConverter.h"
#include "geometry/mesh/qxMeshRegionPartitioner.h"
#include "geometry/mesh/qxMeshUtils.h"
#include "geometry/mesh/qxTMeshBuilder.h"
#include "misc/src/qxFloatScope.h"
#include "misc/src/qxParallelError.h"
#include "misc/src/qxThreadUtils.h"

#include <OpenMesh/Core/IO/importer/ImporterT.hh>

namespace OpenMeshUtils::qxMeshDecimator {

using cadcam::qxTMesh;
using interact::qxUpdateHandlerExecutant;

namespace {

using Regions = qxMeshRegionPartitioner::Regions;

std::vector<OpenMesh::VertexHandle> GetAllVertices(const WorkingMesh& mesh) {
    std::vector<OpenMesh::VertexHandle> vertices;
    for (const OpenMesh::VertexHandle v : mesh.vertices()) vertices.push_back(v);
    return vertices;
}

// Each region's vertices stand together with their neighbours.
std::vector<OpenMesh::VertexHandle> GetVerticesByRegion(const DecimationState& state) {
    std::vector<OpenMesh::VertexHandle> vertices;
    std::vector<bool> listed(state.mesh.n_vertices());
    const auto list = [&](OpenMesh::VertexHandle v) {
        if (listed[v.idx()]) return;
        listed[v.idx()] = true;
        vertices.push_back(v);
    };
    for (const OpenMesh::VertexHandle v : state.mesh.vertices()) {
        if (listed[v.idx()]) continue;
        list(v);
        // Neighbours without a region wait for their own turn: if vertex 0 has the neighbours 5
        // and 7 and only 5 has a region, the list begins with 0, 5.
        for (const OpenMesh::VertexHandle w : state.mesh.vv_range(v))
            if (state.regions[w.idx()] != NoRegion) list(w);
    }
    return vertices;
}

// Several threads call this at once, hence the atomic count. With 4 regions the starts report 1/3,
// 2/3, 1 and, capped, 1 again. A single step would divide by zero; Run comes here only with two
// regions or more.
void ReportStart(interact::qxUpdateHandlerTraverser& steps) {
    if (!steps.reporter) return;
    const std::uint64_t step = ++std::atomic_ref(steps.step);
    interact::SetProgress(steps.reporter, std::min(1.0, double(step) / double(steps.stepsCount - 1)));
}

void RegionPass(DecimationState& state, const Regions& regions, interact::qxUpdateHandlerTraverser& steps) {
    qxParallelError error;
    std::atomic<bool> stopped = false;
#pragma omp parallel num_threads(qxOpenMPParams::GetThreadCount())
    {
        const qxThreadPriorityScope priority(true);
#pragma omp for schedule(dynamic, 1)
        for (std::int32_t region = 0; region < std::int32_t(regions.size()); ++region) {
            // An OpenMP loop can't be left early and no exception may escape from it. After a
            // failure the remaining regions are therefore skipped, and the error is rethrown once
            // the threads have joined.
            if (stopped) continue;
            try {
                ReportStart(steps);
                CollapsePass(state, region).Run(regions[std::size_t(region)]);
            } catch (...) {
                stopped = true;
                error.Capture();
            }
        }
    }
    error.Rethrow();
}

// A triangle between three points on a line would be missing when the mesh is written back. Where only
// rounding moves its corners off the line, it may face anywhere, and a collapse could make it a wide one that
// faces inwards. It and its neighbour behind the longest side share what they cover along the other diagonal.
// Of several on one line the one with the longest side comes first: mostly it is the only one whose neighbour
// has an area.
void TurnNeedles(WorkingMesh& mesh) {
    const auto getSides = [&mesh](OpenMesh::FaceHandle f) {
        const auto side = mesh.halfedge_handle(f);
        return std::array{side, mesh.next_halfedge_handle(side), mesh.prev_halfedge_handle(side)};
    };
    const auto getLength2 = [&mesh](OpenMesh::HalfedgeHandle side) {
        return mesh.calc_edge_sqr_length(side);
    };
    const auto isNeedle = [&](OpenMesh::FaceHandle f) {
        const auto at = [&mesh](OpenMesh::HalfedgeHandle side) {
            const auto& p = mesh.point(mesh.to_vertex_handle(side));
            return cadcam::qxTPoint3d<float>(p[0], p[1], p[2]);
        };
        const auto sides = getSides(f);
        const auto a = at(sides[0]), b = at(sides[1]), c = at(sides[2]);
        if (!cadcam::qxTMeshBuilder<float>::HasArea(a, b, c)) return true;
        // Of the coordinates. Where corners are hardly farther apart, turning leaves a needle again.
        const float rounding = 3e-7f * std::max({a.Length(), b.Length(), c.Length()}),
                    shortest = std::sqrt(getLength2(std::ranges::min(sides, {}, getLength2))),
                    longest = std::sqrt(getLength2(std::ranges::max(sides, {}, getLength2)));
        // The cross product equals the longest side times the height above it, so this asks for a
        // height within rounding. At a distance of 100 from the origin rounding is 3e-5, and the
        // shortest side must exceed 3e-4.
        return shortest > 10 * rounding && Cross(b - a, c - a).Length() <= longest * rounding;
    };
    // With needle corners at x = 0, 4 and 10 on the x axis and a neighbour reaching to (5,6), the
    // flip turns the doubled areas 0 and 60 into 24 and 36.
    const auto turn = [&](OpenMesh::FaceHandle f) {
        const auto longest = std::ranges::max(getSides(f), {}, getLength2);
        const auto edge = mesh.edge_handle(longest);
        // This refuses border edges too, so there is a neighbour to look at below.
        if (!mesh.is_flip_ok(edge)) return false;
        const auto neighbour = mesh.opposite_face_handle(longest);
        // A needle with a longer side has to turn first; this one waits for a later round.
        if (isNeedle(neighbour) &&
            getLength2(std::ranges::max(getSides(neighbour), {}, getLength2)) > getLength2(longest))
            return false;
        mesh.flip(edge);
        return true;
    };
    std::vector<OpenMesh::FaceHandle> needles;
    std::ranges::copy_if(mesh.faces(), std::back_inserter(needles), isNeedle);
    constexpr int mostRounds = 100; // grains whose area vanishes might turn for ever
    bool isTurned = true;
    for (int round = 0; isTurned && round < mostRounds; ++round) {
        isTurned = false;
        // A flip keeps both face handles, so the list stays usable, but a neighbour's flip may
        // have cured a face already, and each is tested anew.
        for (const auto f : needles) isTurned |= isNeedle(f) && turn(f);
    }
}

// Handles and indices taken earlier are void afterwards, including those in the regions and the
// state.
void RemoveCollapsedElements(WorkingMesh& mesh) {
    mesh.garbage_collection(true, true, true);
    if (mesh.has_face_normals()) mesh.update_face_normals();
}

} // namespace

// With fewer than two regions there is no parallel pass, and if globalPass is false as well,
// nothing is collapsed. The reporter is told only about the regions.
void Run(WorkingMesh& mesh, const Parameters& parameters, bool globalPass,
         qxUpdateHandlerExecutant::Ptr reporter) {
    const qxFloatExceptionScope scope(false);
    DecimationState state(mesh, parameters);
    const Regions regions = qxMeshRegionPartitioner(state).Partition();
    if (regions.size() < 2) {
        if (globalPass) CollapsePass(state).Run(GetAllVertices(mesh));
    } else {
        interact::qxUpdateHandlerTraverser steps{0, regions.size(), reporter};
        RegionPass(state, regions, steps);
        if (globalPass) CollapsePass(state).Run(GetVerticesByRegion(state));
    }
    RemoveCollapsedElements(mesh);
}

void RunSerial(WorkingMesh& mesh, const Parameters& parameters) {
    const qxFloatExceptionScope scope(false);
    DecimationState state(mesh, parameters);
    CollapsePass(state).Run(GetAllVertices(mesh));
    RemoveCollapsedElements(mesh);
}

void Decimate(WorkingMesh& mesh, float tolerance, bool useVertexErrors, bool globalPass, bool ignoreColours,
              float regionMaxAngle, float regionMaxDeviation, std::uint32_t regionCountDivisor,
              std::uint32_t minRegionSize, std::uint32_t minRegionCapacity, std::uint64_t maxFacePoints,
              std::uint64_t parallelPointThreshold, std::uint64_t maxValence, std::uint32_t maxCandidateTries,
              qxUpdateHandlerExecutant::Ptr reporter) {
    // The names keep the many integers apart: maxFacePoints and parallelPointThreshold stand in
    // another order here than in the parameter list. With SmallestTolerance as the first argument
    // of std::max, a NaN tolerance becomes SmallestTolerance.
    Run(mesh,
        {.tolerance = std::max(SmallestTolerance, tolerance),
         .useVertexErrors = useVertexErrors,
         .ignoreColours = ignoreColours,
         .regionMaxAngle = regionMaxAngle,
         .regionMaxDeviation = regionMaxDeviation,
         .regionCountDivisor = regionCountDivisor,
         .minRegionSize = minRegionSize,
         .minRegionCapacity = minRegionCapacity,
         .parallelPointThreshold = parallelPointThreshold,
         .maxFacePoints = maxFacePoints,
         .maxValence = maxValence,
         .maxCandidateTries = maxCandidateTries},
        globalPass, reporter);
}

// A target of zero or less leaves the default limits in place. From 1000 faces to 400 the limit is
// 600 / 2 + 1 = 301 collapses, which at two faces each leaves 398. A target well above the present
// count allows none.
void DecimateToFaceCount(WorkingMesh& mesh, std::int32_t target, bool useVertexErrors, bool ignoreColours) {
    Parameters parameters{.useVertexErrors = useVertexErrors, .ignoreColours = ignoreColours};
    if (target > 0) {
        parameters.errorBounded = false;
        // Each collapse takes two faces away.
        parameters.maxCollapses = std::max(0, (std::int32_t(mesh.n_faces()) - target) / 2 + 1);
    }
    RunSerial(mesh, parameters);
}

template<class T> void ImportMesh(WorkingMesh& mesh, const qxTMesh<T>& source) {
    // It writes a line for every triangle that doesn't fit its neighbours.
    [[maybe_unused]] static const bool quiet = (omerr().disable(), true);

    qxTMesh<float> welded(source.GetUnits());
    cadcam::qxMeshConverter::Convert(source, welded);
    // Welding follows the conversion because distinct double points may coincide as floats. It
    // also gives adjacent triangles common vertices, without which they would not be neighbours in
    // the working mesh.
    cadcam::qxMeshUtils::WeldPoints(welded, 0);
    OpenMesh::IO::ImporterT<WorkingMesh> importer(mesh);
    // The mesh may hold vertices already, so the new triangles count from here.
    const auto base = std::uint32_t(mesh.n_vertices());
    for (const auto& p : std::as_const(welded).GetPoints())
        importer.add_vertex(OpenMesh::Vec3f(p.x, p.y, p.z));
    for (const auto& triangle : std::as_const(welded).GetTriangles()) {
        const auto [a, b, c] = triangle.point;
        // Welding can bring two corners of a triangle together.
        if (a == b || b == c || c == a) continue;
        const auto at = [&](std::uint32_t corner) { return OpenMesh::VertexHandle(int(base + corner)); };
        importer.add_face({at(a), at(b), at(c)});
    }
    // All faces must be in place by now, as each needle is turned together with its neighbour.
    TurnNeedles(mesh);
}

template<class T> void ExportMesh(const WorkingMesh& mesh, qxTMesh<T>& target) {
    cadcam::qxTMeshBuilder<T> builder(cadcam::qxTraits<T>::Eps);
    for (const auto f : mesh.faces()) { // leaves deleted ones out
        const auto h = mesh.halfedge_handle(f);
        const auto at = [&](OpenMesh::VertexHandle v) {
            const auto& p = mesh.point(v);
            return cadcam::qxTPoint3d<T>(p[0], p[1], p[2]);
        };
        // The half-edge runs from p2 to p0, so p0, p1, p2 keep the face's sense of rotation. The
        // normal follows it and isn't of unit length: (0,0), (1,0), (0,1) give +z.
        const auto p0 = at(mesh.to_vertex_handle(h)),
                   p1 = at(mesh.to_vertex_handle(mesh.next_halfedge_handle(h))),
                   p2 = at(mesh.from_vertex_handle(h));
        builder.AddTriangle(p0, p1, p2, Cross(p2 - p1, p0 - p1));
    }
    target.AssignWeldingPoints(builder);
}

namespace DecimateMesh {

// The work is done on a float copy, so a double mesh also comes back with coordinates of float
// precision.
template<class T>
void CollapseEdges(qxTMesh<T>& mesh, T tolerance, bool useVertexErrors,
                   qxUpdateHandlerExecutant::Ptr reporter) {
    WorkingMesh working;
    interact::SetProgress(reporter, 0);
    ImportMesh(working, mesh);
    const auto part = interact::CreateSubOperation(
        reporter, u" OpenMeshUtils::qxMeshDecimator::DecimateMesh::CollapseEdges", 1, 0.3, 0.6);
    Run(working,
        {.tolerance = std::max(SmallestTolerance, float(tolerance)), .useVertexErrors = useVertexErrors},
        true, part);
    interact::SetProgress(reporter, 1); // may throw, and then the mesh is as it was
    ExportMesh(working, mesh);
}

template void CollapseEdges(qxTMesh<float>&, float, bool, qxUpdateHandlerExecutant::Ptr);
template void CollapseEdges(qxTMesh<double>&, double, bool, qxUpdateHandlerExecutant::Ptr);

} // namespace DecimateMesh

template void ImportMesh(WorkingMesh&, const qxTMesh<float>&);
template void ImportMesh(WorkingMesh&, const qxTMesh<double>&);
template void ExportMesh(const WorkingMesh&, qxTMesh<float>&);
template void ExportMesh(const WorkingMesh&, qxTMesh<double>&);

} // namespace OpenMeshUtils::qxMeshDecimator
