#include "geometry/utilities/WMAdapter.h"
#include "geometry/utilities/WMConversion.h"

#include <Wm5IntrLine3Box3.h>
#include <Wm5IntrSegment3Box3.h>

namespace cadcam::WMAdapter {
namespace {

template<class T, class Intersector> WMIntersectionResult<T> Find(Intersector&& intersector) {
    WMIntersectionResult<T> result;
    if (!intersector.Find()) return result;
    if (intersector.GetIntersectionType() > Wm5::Intersector<T, Wm5::Vector3<T>>::IT_SEGMENT)
        throw misc::qxException(0, "Internal Error : Invalid intersection type!!!");
    result.kind = intersector.GetQuantity();
    for (int i = 0; i < intersector.GetQuantity(); ++i)
        result.points.push_back(Convert(intersector.GetPoint(i)));
    return result;
}

} // namespace

template<class T>
WMIntersectionResult<T> IntersectLineBox(const qx3dLine<T>& line, const qx3dBoundingBox<T>& box,
                                         bool asSegment) {
    const Wm5::Box3<T> solid = Convert(box);
    if (asSegment) {
        const Wm5::Segment3<T> segment = ToSegment(line);
        return Find<T>(Wm5::IntrSegment3Box3<T>(segment, solid, true));
    }
    const Wm5::Line3<T> endless = ToLine(line);
    return Find<T>(Wm5::IntrLine3Box3<T>(endless, solid));
}

template WMIntersectionResult<float> IntersectLineBox(const qx3dLine<float>&, const qx3dBoundingBox<float>&,
                                                      bool);
template WMIntersectionResult<double> IntersectLineBox(const qx3dLine<double>&,
                                                       const qx3dBoundingBox<double>&, bool);

} // namespace cadcam::WMAdapter
