#pragma once
#include "geometry/core/qxTPoint.h"

namespace cadcam {

// A point that two elements share, and where it lies on each, from 0 at the start to 1 at the end.
template<class T> struct qx2dIntersectionRecord {
    T paramOnFirst, paramOnSecond;
    qxTPoint2d<T> point;
};

} // namespace cadcam
