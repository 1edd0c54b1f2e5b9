#pragma once
#include "geometry/core/qx2dGeometry.h"
#include "geometry/splitting/qxUniquePointsSet.h"

#include <boost/smart_ptr/shared_ptr.hpp>

namespace cadcam {

// All places where lines, arcs and points are to be cut: their ends, the quarter turns of arcs, and where two
// of them meet. Lines that overlap give the middle of the overlap. The set is finalized.
template<class T, template<class> class Ptr>
qxUniquePointsSet<T> CalculateSplitPoints(const std::vector<Ptr<qx2dGeometry<T>>>& elements, T tolerance);

} // namespace cadcam
