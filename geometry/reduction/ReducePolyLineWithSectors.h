#pragma once
#include "geometry/core/qx2dGeometry.h"

namespace cadcam {

// Fewer points, each within the tolerance of a given one, so that all given points lie within the tolerance
// of the new segments. Spikes keep their points. Nothing when no such polyline is found.
template<class T>
misc::qxAutoPointer<qx2dPolyLine<T>> ReducePolyLineWithSectors(const qx2dPolyLine<T>&, T tolerance);

} // namespace cadcam
