#pragma once
#include "geometry/core/qxTPoint.h"

#include <vector>

namespace cadcam {

using qxClosedRing = std::vector<qxTPoint2d<double>>; // its last point repeats the first

// Where outlines of two sets touch, they get the same corners: one that lies within the tolerance of a corner
// of the other set moves there, and one within the tolerance of a side becomes a corner of that side too.
// What was a shared side but for rounding then is one exactly.
void ShareCorners(const std::vector<qxClosedRing*>& first, const std::vector<qxClosedRing*>& second,
                  double tolerance);

// The same for outlines of one set, and within each of them: the way back of a spike then is the way there.
// Corners move to earlier ones.
void ShareCorners(const std::vector<qxClosedRing*>& rings, double tolerance);

} // namespace cadcam
