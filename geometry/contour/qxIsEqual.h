#pragma once
#include "geometry/core/qx2dGeometry.h"
#include "geometry/core/qx3dGeometry.h"

// Exact: elements of the same kind with the same numbers. On request an element also equals itself run
// backwards, but for an arc in space, which throws.
namespace cadcam::qxIsEqual {

template<class T>
bool AreEqual(const qx2dGeometry<T>& first, const qx2dGeometry<T>& second, bool acceptReversed);
template<class T>
bool AreEqual(const qx3dGeometry<T>& first, const qx3dGeometry<T>& second, bool acceptReversed);

// Within a small tolerance; an empty box equals none.
template<class T> bool AreEqual(const qx2dBoundingBox<T>& a, const qx2dBoundingBox<T>& b);
template<class T> bool AreEqual(const qx3dBoundingBox<T>& a, const qx3dBoundingBox<T>& b);

} // namespace cadcam::qxIsEqual
