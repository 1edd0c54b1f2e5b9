#pragma once
#include "geometry/core/qx2dGeometry.h"

namespace cadcam {

// Cuts a profile into one band more than there are heights, from the lowest one up. What runs along a height
// belongs to the band below. Heights aren't sorted: nothing is left between one and a lower one after it.
template<class T>
std::vector<qx2dContour<T>> SplitProfileAtHeights(const qx2dContour<T>& profile,
                                                  const std::vector<T>& heights);

} // namespace cadcam
