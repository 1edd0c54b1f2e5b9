/*
 * Gives the tapering band of its base a public constructor, which takes the half widths before the
 * line.
 */
#pragma once
#include "geometry/cutters/qx2dPolygonBasedCutter.h"

namespace intersect {

// Without its border.
template<class T> struct qx2dTrapezeCutter : qx2dPolygonBasedCutter<T> {
    qx2dTrapezeCutter(T startHalfWidth, T endHalfWidth, const qx2dLine<T>& line)
        : qx2dPolygonBasedCutter<T>(line, startHalfWidth, endHalfWidth) {}
};

} // namespace intersect
