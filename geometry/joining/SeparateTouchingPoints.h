#pragma once
#include "geometry/core/qxTPoint.h"

#include <vector>

namespace cadcam {

// A closed outline without its closing point.
template<class Point> using qxRing = std::vector<Point>;

// Moves equal points of the rings apart, each into the angle between its own two sides, by the distance or by
// less where it would make them cross or touch, but never by less than the smallest step. False when there is
// no room for that. Points of space are seen along z.
template<class Point>
bool SeparateTouchingPoints(std::vector<qxRing<Point>>& rings, double distance, double smallestStep);

extern template bool SeparateTouchingPoints(std::vector<qxRing<qxTPoint2d<double>>>&, double, double);
extern template bool SeparateTouchingPoints(std::vector<qxRing<qxTPoint3d<double>>>&, double, double);

} // namespace cadcam
