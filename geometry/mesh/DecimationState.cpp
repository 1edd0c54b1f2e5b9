/*
 * Prepares the data by vertex and face that collapses start from: unit normals, and for each
 * vertex the sum of its faces' plane quadrics. UpdateFaceNormal has to be called again for a face
 * whose corners have changed.
 */
#include "geometry/mesh/DecimationState.h"

namespace OpenMeshUtils::qxMeshDecimator {

// Of the accumulated errors and the face points only one is sized; the other stays empty and
// mustn't be indexed.
DecimationState::DecimationState(WorkingMesh& mesh, const Parameters& parameters)
    : mesh(mesh), parameters(parameters), quadrics(mesh.n_vertices()),
      accumulatedErrors(parameters.useVertexErrors ? mesh.n_vertices() : 0),
      collapseErrors(mesh.n_vertices()), targets(mesh.n_vertices()), priorities(mesh.n_vertices(), -0.5f),
      heapPositions(mesh.n_vertices(), -1), regions(mesh.n_vertices(), NoRegion), faceNormals(mesh.n_faces()),
      facePoints(parameters.useVertexErrors ? 0 : mesh.n_faces()) {
    for (const auto f : mesh.faces()) { // leaves deleted ones out
        // Has to come first, as the quadric below reads this normal.
        UpdateFaceNormal(f);
        const auto corners = GetCorners(f);
        const Point p0 = GetPoint(corners[0]);
        const double area = cross(GetPoint(corners[1]) - p0, GetPoint(corners[2]) - p0).norm() * 0.5;
        // Weighted by area, so a face without area adds nothing.
        const Quadric quadric = Quadric(faceNormals[f.idx()], p0) * area;
        for (const VertexHandle v : corners) quadrics[v.idx()] += quadric;
    }
}

// Keeps the face's winding, which the normal's sign depends on.
std::array<OpenMesh::VertexHandle, 3> DecimationState::GetCorners(FaceHandle f) const {
    const auto h = mesh.halfedge_handle(f);
    return {mesh.to_vertex_handle(h), mesh.to_vertex_handle(mesh.next_halfedge_handle(h)),
            mesh.from_vertex_handle(h)};
}

void DecimationState::UpdateFaceNormal(FaceHandle f) {
    const auto corners = GetCorners(f);
    const Point p0 = GetPoint(corners[0]);
    const Point n = cross(GetPoint(corners[1]) - p0, GetPoint(corners[2]) - p0);
    const double length = n.norm();
    faceNormals[f.idx()] = length > 0 ? n / length : Point(0, 0, 0);
}

} // namespace OpenMeshUtils::qxMeshDecimator
