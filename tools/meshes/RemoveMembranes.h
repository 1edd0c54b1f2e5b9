#pragma once
#include "geometry/mesh/qxTMesh.h"

namespace cadcam {

// Drops triangles that have the same corners and face opposite ways. They remain where an outline that was
// turned about the axis runs there and back.
template<class T> void RemoveMembranes(qxTMesh<T>&);

} // namespace cadcam
