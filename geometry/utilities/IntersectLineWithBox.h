#pragma once
#include "geometry/core/qx3dGeometry.h"

namespace intersect {

template<class T> struct qxLineBoxIntersection {
    std::int32_t quantity = 0; // of the points: 0, 1 or 2
    std::vector<qxTPoint3d<T>> points;
};

// Where a line, endless on both sides, enters and leaves the box. One without length throws.
qxLineBoxIntersection<float> IntersectLineWithBox(const qx3dLine<float>&, const qx3dBoundingBox<float>&);

} // namespace intersect
