/*
 * Tests how near two polylines come to each other. In the plane, vertices of one are measured
 * against segments of the other, and inflated bounding boxes refuse far points before an exact
 * distance is worked out. In space, a single minimum squared distance decides.
 */
#include "geometry/contour/PolyLineProximity.h"

#include "geometry/contour/DistancesOfElements.h"
#include "geometry/contour/PointLocation.h"
#include "geometry/contour/PolyLineIntersections.h"

namespace cadcam {

template<class T>
bool IsAnyPointWithinDistance(const qx2dPolyLine<T>& a, const qx2dPolyLine<T>& b, T distance) {
    const auto isNear = [distance](const qxTPoint2d<T>& p, qx2dBoundingBox<T> box) {
        box.Inflate(distance);
        return GetPointLocation(p, box, qxTraits<T>::Eps) == qxInside;
    };
    const auto& segments = b.GetPoints();
    for (const qxTPoint2d<T>& p : a.GetPoints()) {
        if (!isNear(p, b.GetBoundingBox())) continue;
        for (std::size_t i = 1; i < segments.size(); ++i)
            if (isNear(p, {segments[i - 1], segments[i]}) &&
                qxMinSquaredDistance::SquaredDistancePointToSegment(p, segments[i - 1], segments[i]) <=
                    distance * distance)
                return true;
    }
    return false;
}

// The shortest way between segments that don't cross starts at an end of one of them, so vertices
// are measured both ways. Crossing segments may have all ends far off, which is left to the
// intersection test.
template<class T> bool DoTouchWithinDistance(const qx2dPolyLine<T>& a, const qx2dPolyLine<T>& b, T distance) {
    return IsAnyPointWithinDistance(a, b, distance) || IsAnyPointWithinDistance(b, a, distance) ||
           DoPolyLinesIntersect(a, b);
}

template<class T> bool AreWithinDistance(const qx3dPolyLine<T>& a, const qx3dPolyLine<T>& b, T distance) {
    // Taking the root instead of squaring the distance keeps a negative distance from matching.
    return distance >= std::sqrt(SquaredDistancePolylineToPolyline3d(a, b));
}

QX_POLYLINE_PROXIMITY(, float)
QX_POLYLINE_PROXIMITY(, double)

} // namespace cadcam
