#pragma once
#include "geometry/polygon/ShareCorners.h"
#include "geometry/polygon/qx2dPolygonBooleanUtils.h"

namespace cadcam {

// Combines what two sets of rings enclose; holes run the other way than what they are cut out of. Exact but
// for new corners, which lie on a grid of a few billionths of the size, so that it doesn't matter how the
// rings touch. Of each polygon of the result, the outer ring comes first and runs clockwise. It can pass a
// corner twice, where holes touch there.
std::vector<std::vector<qxClosedRing>>
OverlayOnGrid(const std::vector<qxClosedRing*>& first, const std::vector<qxClosedRing*>& second,
              qx2dPolygonBooleanUtils::qx2dBooleanOperationType operation);

} // namespace cadcam
