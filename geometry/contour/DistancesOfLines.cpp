#include "geometry/contour/DistancesOfLines.h"

#include "geometry/contour/SegmentIntersection.h"
#include "geometry/contour/qxMinSquaredDistance.h"

#include <algorithm>

namespace cadcam {

template<class T> T SquaredDistanceLineToLine(const qx2dLine<T>& first, const qx2dLine<T>& second) {
    const qxTPoint2d<T> a0 = first.GetStartPoint(), a1 = first.GetEndPoint(), b0 = second.GetStartPoint(),
                        b1 = second.GetEndPoint();
    if (DoSegmentsIntersect(a0, a1, b0, b1)) return 0;
    const auto distance2 = [](const auto& point, const auto& start, const auto& end) {
        return qxMinSquaredDistance::SquaredDistancePointToSegment(point, start, end);
    };
    return std::min(
        {distance2(a1, b0, b1), distance2(a0, b0, b1), distance2(b1, a0, a1), distance2(b0, a0, a1)});
}

// The nearest points of the two infinite lines count when both lie within the segments. Otherwise, and for
// parallel lines, one of the four ends is a nearest point.
template<class T>
T SquaredDistanceSegmentToSegment3d(const qx3dLine<T>& first, const qx3dLine<T>& second,
                                    qxTPoint3d<T>& onFirst, qxTPoint3d<T>& onSecond) {
    const qxTPoint3d<T> a0 = first.GetStartPoint(), a1 = first.GetEndPoint(), b0 = second.GetStartPoint(),
                        b1 = second.GetEndPoint(), u = a1 - a0, v = b1 - b0, w = a0 - b0;
    const T uu = Dot(u, u), uv = Dot(u, v), vv = Dot(v, v), det = uv * uv - uu * vv;
    if (std::abs(det) > qxTraits<T>::Eps) {
        const T s = (vv * Dot(w, u) - Dot(v, w) * uv) / det, t = (uv * Dot(w, u) - uu * Dot(v, w)) / det;
        const auto isWithin = [](T parameter) {
            return parameter >= -qxTraits<T>::Eps && parameter <= 1 + qxTraits<T>::Eps;
        };
        if (isWithin(s) && isWithin(t)) {
            onFirst = a0 + u * s;
            onSecond = b0 + v * t;
            return SquaredDistance(onFirst, onSecond);
        }
    }
    struct {
        qxTPoint3d<T> onFirst, onSecond;
        T distance2;
    } ends[] = {{a0, {}, 0}, {a1, {}, 0}, {{}, b0, 0}, {{}, b1, 0}};
    T parameter;
    for (auto& end : {&ends[0], &ends[1]})
        end->distance2 = qxMinSquaredDistance::SquaredDistancePointToSegment(end->onFirst, b0, b1, parameter,
                                                                             end->onSecond);
    for (auto& end : {&ends[2], &ends[3]})
        end->distance2 = qxMinSquaredDistance::SquaredDistancePointToSegment(end->onSecond, a0, a1, parameter,
                                                                             end->onFirst);
    const auto& nearest =
        *std::min_element(std::begin(ends), std::end(ends),
                          [](const auto& x, const auto& y) { return x.distance2 < y.distance2; });
    onFirst = nearest.onFirst;
    onSecond = nearest.onSecond;
    return nearest.distance2;
}

QX_DISTANCES_OF_LINES(, float)
QX_DISTANCES_OF_LINES(, double)

} // namespace cadcam
