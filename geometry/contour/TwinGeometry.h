#pragma once
#include "geometry/core/qx2dGeometry.h"

namespace cadcam {

// Whether two elements are the same but for rounding: of one kind, run the same way. Points have no twins.
template<class T> bool IsTwinGeometry(const qx2dGeometry<T>& a, const qx2dGeometry<T>& b);

} // namespace cadcam
