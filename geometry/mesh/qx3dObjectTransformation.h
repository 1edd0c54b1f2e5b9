#pragma once
#include "geometry/core/qx3dGeometry.h"
#include "geometry/mesh/qx3dShape.h"

// New objects of the same kind, moved by a matrix. Of a shape the points move and the box turns; radii and
// edge lengths stay, whatever the matrix scales.
namespace cadcam::qx3dObjectTransformation {

template<class T>
misc::qxAutoPointer<qx3dGeometry<T>> Transform(const qx3dGeometry<T>&, const qxMatrix<T, 4, 4>&);
template<class T>
misc::qxAutoPointer<qx3dObject<T>> Transform(const qx3dObject<T>&, const qxMatrix<T, 4, 4>&);
template<class T> misc::qxAutoPointer<qx3dShape<T>> Transform(const qx3dShape<T>&, const qxMatrix<T, 4, 4>&);

} // namespace cadcam::qx3dObjectTransformation
