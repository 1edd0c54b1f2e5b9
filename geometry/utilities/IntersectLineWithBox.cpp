/*
 * Leaves the search to WMAdapter and adds the number of points found.
 */
#include "geometry/utilities/IntersectLineWithBox.h"

#include "geometry/utilities/WMAdapter.h"

namespace intersect {

qxLineBoxIntersection<float> IntersectLineWithBox(const qx3dLine<float>& line,
                                                  const qx3dBoundingBox<float>& box) {
    auto found = cadcam::WMAdapter::IntersectLineBox(line, box, false);
    // Braces evaluate from left to right, so the size is read before the points are moved away.
    return {std::int32_t(found.points.size()), std::move(found.points)};
}

} // namespace intersect
