/*
 * Meets a line with a box through Wild Magic, either as the segment between its ends or as
 * endless. FindPoints fills the result first, and its kind is then the number of points, so a miss
 * gives 0.
 */
#include "geometry/utilities/WMAdapter.h"
#include "geometry/utilities/WMConversion.h"

#include <Wm5IntrLine3Box3.h>
#include <Wm5IntrSegment3Box3.h>

namespace cadcam::WMAdapter {

template<class T>
WMIntersectionResult<T> IntersectLineBox(const qx3dLine<T>& line, const qx3dBoundingBox<T>& box,
                                         bool asSegment) {
    const Wm5::Box3<T> solid = Convert(box);
    WMIntersectionResult<T> result;
    // True takes the box as filled, so a segment wholly inside it returns its own two ends.
    if (asSegment)
        FindPoints(Wm5::IntrSegment3Box3<T>(ToSegment(line), solid, true), result.points);
    else
        FindPoints(Wm5::IntrLine3Box3<T>(ToLine(line), solid), result.points);
    result.kind = std::int32_t(result.points.size());
    return result;
}

template WMIntersectionResult<float> IntersectLineBox(const qx3dLine<float>&, const qx3dBoundingBox<float>&,
                                                      bool);
template WMIntersectionResult<double> IntersectLineBox(const qx3dLine<double>&,
                                                       const qx3dBoundingBox<double>&, bool);

} // namespace cadcam::WMAdapter
