#pragma once
#include "collision/conversion/qxCollToolInfo.h"
#include "collision/primitives/ProfileOutline.h"

namespace cc {

// Pieces that are offset one by one don't make up the parallel body of the tool: most of them keep their ends
// where they were, though their neighbours are narrower or missing.

// Whether a list has neither bores, which rims would close, nor meshes.
bool IsPlain(const qxPrimitiveVector&);

// Rounds the edges of the original's plain lists where the grown tool doesn't reach, or the lowest ones only.
void AddMissingRims(qxCollToolPart& grown, const qxCollToolPart& original, double distance,
                    ProfileOutline& grownTool, bool lowestOnly);
// Cuts off what is less than the distance below the surface of the original tool.
void TrimShrunkEnds(qxCollToolPart& shrunk, const ProfileOutline& originalTool, double distance);

} // namespace cc
