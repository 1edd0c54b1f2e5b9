/*
 * Meets two segments through Wild Magic after checking that their coordinates are small enough.
 * One common point is appended and answered with true. A shared stretch is answered with false but
 * appends two points, so callers must look at the points to tell it from a miss, which appends
 * none.
 */
#include "geometry/utilities/WMAdapter.h"
#include "geometry/utilities/WMConversion.h"
#include "misc/src/qxmiscException.h"

#include <Wm5IntrSegment2Segment2.h>
#include <cmath>

namespace cadcam::WMAdapter {
namespace {

// Where squares overflow, Wild Magic ends the program.
template<class T> void RequireMeasurable(const qx2dLine<T>& line) {
    // For float, an end on an axis passes up to about 4.6e18, where 16 times the square nears the
    // largest value. Values that are not numbers fail as well.
    const T margin = 16;
    for (const qxTPoint2d<T>& end : {line.GetStartPoint(), line.GetEndPoint()})
        if (!std::isfinite(margin * (end.x * end.x + end.y * end.y)))
            throw qxmiscException(qxmiscException::ValueOutOfRange);
}

} // namespace

template<class T>
bool IntersectSegments(const qx2dLine<T>& first, const qx2dLine<T>& second,
                       std::vector<qxTPoint2d<T>>& points) {
    RequireMeasurable(first);
    RequireMeasurable(second);
    const Wm5::Segment2<T> segment1 = ToSegment(first), segment2 = ToSegment(second);
    Wm5::IntrSegment2Segment2<T> intersector(segment1, segment2);
    if (!intersector.Find()) return false;
    if (intersector.GetQuantity() == 1) {
        points.push_back(Convert(intersector.GetPoint(0)));
        return true;
    }
    // These are the ends of the whole first segment, not of the part that both share.
    points.push_back(first.GetStartPoint());
    points.push_back(first.GetEndPoint());
    return false;
}

template bool IntersectSegments(const qx2dLine<float>&, const qx2dLine<float>&,
                                std::vector<qxTPoint2d<float>>&);
template bool IntersectSegments(const qx2dLine<double>&, const qx2dLine<double>&,
                                std::vector<qxTPoint2d<double>>&);

} // namespace cadcam::WMAdapter
