#pragma once
#include "geometry/core/qx2dGeometry.h"

namespace cadcam {

// What a reduction of a polyline has to respect, point by point.
template<class T> struct SpikeMarks {
    std::vector<bool> isKept;
    std::vector<T> tolerances; // 0 for kept points
};

// Keeps the tip of every spike, where the polyline folds back clockwise at less than 10 degrees, and the
// points where its sides end; along them the tolerance is less. The ends of an open polyline are kept too.
template<class T> SpikeMarks<T> MarkSpikes(const qx2dPolyLine<T>&, T tolerance);

} // namespace cadcam
