#pragma once
#include "geometry/core/qx2dGeometry.h"

namespace cadcam {

// Appends the polyline in pieces, so that every loop, from the first of two segments that cross to the end of
// the second, is one of them. Inner loops come first. The tolerance is a part of a segment's length that it
// may miss the other by.
template<class T>
void SplitPolyLineAtLoops(const qx2dPolyLine<T>&, std::vector<qx2dPolyLine<T>>& pieces, T parameterTolerance);

} // namespace cadcam
