#pragma once
#include "geometry/mesh/qxTMesh.h"

namespace cadcam {

// Of a body that was turned about the z axis: drops pairs of triangles between the axis and an edge that have
// the same corners and face opposite ways. They remain where the outline runs from the axis to a ring and
// back.
template<class T> void RemoveMembranes(qxTMesh<T>&);

} // namespace cadcam
