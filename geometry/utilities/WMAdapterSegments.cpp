#include "geometry/utilities/WMAdapter.h"

#include <Wm5IntrSegment2Segment2.h>

namespace cadcam::WMAdapter {

template<class T>
bool IntersectSegments(const qx2dLine<T>& first, const qx2dLine<T>& second,
                       std::vector<qxTPoint2d<T>>& points) {
    const auto convert = [](const qx2dLine<T>& line) {
        const qxTPoint2d<T>&start = line.GetStartPoint(), &end = line.GetEndPoint();
        return Wm5::Segment2<T>(Wm5::Vector2<T>(start.x, start.y), Wm5::Vector2<T>(end.x, end.y));
    };
    const Wm5::Segment2<T> segment1 = convert(first), segment2 = convert(second);
    Wm5::IntrSegment2Segment2<T> intersector(segment1, segment2);
    if (!intersector.Find()) return false;
    if (intersector.GetQuantity() == 1) {
        points.emplace_back(intersector.GetPoint(0).X(), intersector.GetPoint(0).Y());
        return true;
    }
    points.push_back(first.GetStartPoint());
    points.push_back(first.GetEndPoint());
    return false;
}

template bool IntersectSegments(const qx2dLine<float>&, const qx2dLine<float>&,
                                std::vector<qxTPoint2d<float>>&);
template bool IntersectSegments(const qx2dLine<double>&, const qx2dLine<double>&,
                                std::vector<qxTPoint2d<double>>&);

} // namespace cadcam::WMAdapter
