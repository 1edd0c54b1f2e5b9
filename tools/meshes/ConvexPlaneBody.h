#pragma once
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/mesh/qxTMesh.h"

namespace cadcam {

// The body that lies behind all planes, whose normals point out of it. Every triangle has corners of its own.
// Faces in the junction plane can be left out, where two bodies are to become one.
misc::qxAutoPointer<qxTMesh<double>> MeshConvexPlaneBody(const std::vector<qxTPlane<double>>&,
                                                         const qxTPlane<double>& junction, std::int32_t units,
                                                         bool skipJunctionFaces);

// Makes one point of those that lie closer together, and drops the triangles that lose a corner by it and the
// points that nothing uses. Made for a few hundred points.
void WeldMeshPoints(qxTMesh<double>&, double squaredTolerance);

} // namespace cadcam
