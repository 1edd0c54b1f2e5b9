#pragma once
#include "geometry/core/qx2dGeometry.h"

namespace cadcam {

// Whether lines meet anywhere but where two of them share an end, found in one sweep from left to right.
// Equal neighbours in the list, ends inside another line, and more than two ends in one point count as well.
template<class T> bool DoLinesMeetBySweep(std::vector<qx2dLine<T>> lines);

extern template bool DoLinesMeetBySweep(std::vector<qx2dLine<float>>);
extern template bool DoLinesMeetBySweep(std::vector<qx2dLine<double>>);

} // namespace cadcam
