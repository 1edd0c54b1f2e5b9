#pragma once
#include "geometry/core/qx2dGeometry.h"
#include "geometry/mesh/qxTMesh.h"

namespace cadcam {

// The solid over what closed outlines enclose, holes left out: from one height up or down along the shift,
// which may lean. It faces outwards.
template<class T>
misc::qxAutoPointer<qxTMesh<T>> CreatePrismMesh(std::int32_t units,
                                                const std::vector<qx2dPolyLine<T>>& outlines, T height,
                                                const qxTPoint3d<T>& shift);
template<class T>
misc::qxAutoPointer<qxTMesh<T>>
CreatePrismMeshBetweenHeights(std::int32_t units, const std::vector<qx2dPolyLine<T>>& outlines, T z0, T z1);

} // namespace cadcam
