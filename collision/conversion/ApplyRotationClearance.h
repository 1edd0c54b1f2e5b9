#pragma once
#include "collision/conversion/qxCollToolInfo.h"

namespace cc {

// Widens a tool, by its parts, into the body of revolution that holds it when its profile tilts outwards
// about its lowest edge by an angle in degrees. Throws for meshes.
void ApplyRotationClearance(std::vector<qxCollToolPart>&, double angle);

} // namespace cc
