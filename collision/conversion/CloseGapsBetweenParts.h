#pragma once
#include "geometry/mesh/qxTMesh.h"

#include <vector>

namespace cc {

// The parts of a tool, from the tip upwards, each of which was made smaller by the offset: what touched
// before stands apart. The narrower of two faces that lie opposite each other is moved to the other one.
// Empty pointers are parts that the tool doesn't have.
void CloseGapsBetweenParts(const std::vector<misc::qxAutoPointer<cadcam::qxTMesh<double>>>& parts,
                           double offset);

} // namespace cc
