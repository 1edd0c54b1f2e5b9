#pragma once
#include "geometry/core/qx2dGeometry.h"

namespace cadcam {

// Elements that follow each other in a closed outline, and cross near their joint, are shortened to the
// crossing, so that no tiny loop is left there.
template<class T> void FixContourJoints(qx2dContour<T>&);

} // namespace cadcam
