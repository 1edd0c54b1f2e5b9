#pragma once
#include "geometry/core/qxTPoint.h"

#include <vector>

namespace cadcam {

using qxClosedRing = std::vector<qxTPoint2d<double>>; // its last point repeats the first

// Where outlines touch each other or themselves, they get the same corners: one that lies within the
// tolerance of an earlier corner moves there, and one within the tolerance of a side becomes a corner of that
// side too. What was a shared side but for rounding then is one exactly, and the way back of a spike is the
// way there.
void ShareCorners(const std::vector<qxClosedRing*>& rings, double tolerance);

} // namespace cadcam
