/*
 * Sets each triangle's normal from its corner points; it has to run again once points move.
 */
#include "geometry/mesh/ComputeFaceNormals.h"

namespace cadcam {

template<class T> void ComputeFaceNormals(qxTMesh<T>& mesh) {
    const auto& points = std::as_const(mesh).GetPoints();
    for (auto& triangle : mesh.GetTriangles()) {
        const auto &a = points.at(triangle.point[0]), &b = points.at(triangle.point[1]),
                   &c = points.at(triangle.point[2]);
        // The order of the corners decides which side the normal points to.
        triangle.faceNormal = Cross(b - a, c - a).GetNormalized();
    }
}

template void ComputeFaceNormals(qxTMesh<float>&);
template void ComputeFaceNormals(qxTMesh<double>&);

} // namespace cadcam
