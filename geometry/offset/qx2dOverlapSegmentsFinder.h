#pragma once
#include "geometry/core/qx2dGeometry.h"

#include <boost/smart_ptr/shared_ptr.hpp>

namespace cadcam {

// Finds where lines and arcs lie on each other, whichever way they run.
struct qx2dOverlapSegmentsFinder {
    // For each element the parts that lie on no other, as parameters: where each starts and ends, one part
    // after the other. Nothing at all for fewer than two elements.
    template<class T, template<class> class Ptr>
    static std::vector<std::vector<T>>
    GetNonOverlappingIntervals(const std::vector<Ptr<qx2dGeometry<T>>>& elements, T tolerance);

private:
    template<class T, template<class> class Ptr> class GeometriesOverlapCheckerFunctor;
};

} // namespace cadcam
