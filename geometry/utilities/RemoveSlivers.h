#pragma once
#include "geometry/utilities/EarClipper.h"

namespace cadcam {

// Where corners of different outlines lie on one line, triangles between them have no area to speak of. Left
// out, they would leave the mesh open there. So each of them and its neighbour behind the longest side share
// what they cover along the other diagonal, which changes nothing else.
void RemoveSlivers(const std::vector<EarClipper::Point>& points, std::vector<EarClipper::Triangle>& triangles,
                   double tolerance);

} // namespace cadcam
