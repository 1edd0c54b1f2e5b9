#pragma once
#include "geometry/core/qx2dGeometry.h"
#include "geometry/splitting/qxUniquePointsSet.h"

namespace cadcam {

template<class T> struct qxSplitGeometryResult {
    std::vector<misc::qxAutoPointer<qx2dGeometry<T>>> pieces; // along the element
    // The first piece is a leftover between two points of the set at the element's start.
    bool shortFirstPiece = false;
};

// Cuts one line or arc at the points of the set that lie on it. Each piece starts and ends at such a point
// exactly, and has its extreme coordinates there.
template<class T>
qxSplitGeometryResult<T> SplitGeometryWithPoints(const qx2dGeometry<T>& element,
                                                 const qxUniquePointsSet<T>& points, T tolerance);

extern template qxSplitGeometryResult<float> SplitGeometryWithPoints(const qx2dGeometry<float>&,
                                                                     const qxUniquePointsSet<float>&, float);
extern template qxSplitGeometryResult<double>
SplitGeometryWithPoints(const qx2dGeometry<double>&, const qxUniquePointsSet<double>&, double);

} // namespace cadcam
