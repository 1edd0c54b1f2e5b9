/*
 * Measures how near two segments come: in the plane by a crossing test and the four ends, in space
 * by comparing five candidate pairs of points. The planar function returns just the distance, the
 * spatial one also the point on each segment. Both get the distances of the ends from the same
 * point-to-segment function.
 */
#include "geometry/contour/DistancesOfLines.h"

#include "geometry/contour/SegmentIntersection.h"
#include "geometry/contour/qxMinSquaredDistance.h"

#include <algorithm>

namespace cadcam {

template<class T> T SquaredDistanceLineToLine(const qx2dLine<T>& first, const qx2dLine<T>& second) {
    const qxTPoint2d<T> a0 = first.GetStartPoint(), a1 = first.GetEndPoint(), b0 = second.GetStartPoint(),
                        b1 = second.GetEndPoint();
    // In the plane, segments that don't cross are nearest at an end of one of them, so after this
    // test four distances are enough.
    if (DoSegmentsIntersect(a0, a1, b0, b1)) return 0;
    const auto distance2 = [](const auto& point, const auto& start, const auto& end) {
        return qxMinSquaredDistance::SquaredDistancePointToSegment(point, start, end);
    };
    return std::min(
        {distance2(a1, b0, b1), distance2(a0, b0, b1), distance2(b1, a0, a1), distance2(b0, a0, a1)});
}

// One of the four ends is a nearest point, or both are those of the two infinite lines. Where these are
// nearly parallel, their nearest points can be anywhere, so the ends always count.
template<class T>
T SquaredDistanceSegmentToSegment3d(const qx3dLine<T>& first, const qx3dLine<T>& second,
                                    qxTPoint3d<T>& onFirst, qxTPoint3d<T>& onSecond) {
    const qxTPoint3d<T> a0 = first.GetStartPoint(), a1 = first.GetEndPoint(), b0 = second.GetStartPoint(),
                        b1 = second.GetEndPoint(), u = a1 - a0, v = b1 - b0, w = a0 - b0;
    // The first two pairs start from the ends of the first segment, the next two from those of the
    // second, and their gaps are filled in below. The fifth is for the interiors and stays out of
    // the choice while it is Huge.
    struct {
        qxTPoint3d<T> onFirst, onSecond;
        T distance2;
    } pairs[] = {{a0, {}, 0}, {a1, {}, 0}, {{}, b0, 0}, {{}, b1, 0}, {{}, {}, qxTraits<T>::Huge}};
    const T uu = Dot(u, u), uv = Dot(u, v), vv = Dot(v, v), det = uv * uv - uu * vv;
    // The determinant is 0 for parallel segments and for a segment without length, where the
    // division would fail.
    if (std::abs(det) > qxTraits<T>::Eps) {
        // These are the fractions of u and v at which the infinite lines are nearest. For (0, 0,
        // 0) to (4, 0, 0) and (1, -1, 3) to (1, 1, 3), det is -64, s is 0.25 and t is 0.5. That
        // gives (1, 0, 0) and (1, 0, 3) with a squared distance of 9, where the ends give 10 or
        // more.
        const T s = (vv * Dot(w, u) - Dot(v, w) * uv) / det, t = (uv * Dot(w, u) - uu * Dot(v, w)) / det;
        const auto isWithin = [](T parameter) {
            return parameter >= -qxTraits<T>::Eps && parameter <= 1 + qxTraits<T>::Eps;
        };
        if (isWithin(s) && isWithin(t)) {
            const qxTPoint3d<T> p = a0 + u * s, q = b0 + v * t;
            pairs[4] = {p, q, SquaredDistance(p, q)};
        }
    }
    T parameter;
    for (auto& end : {&pairs[0], &pairs[1]})
        end->distance2 = qxMinSquaredDistance::SquaredDistancePointToSegment(end->onFirst, b0, b1, parameter,
                                                                             end->onSecond);
    for (auto& end : {&pairs[2], &pairs[3]})
        end->distance2 = qxMinSquaredDistance::SquaredDistancePointToSegment(end->onSecond, a0, a1, parameter,
                                                                             end->onFirst);
    // Of equal distances the earliest wins, so an end is preferred to the interior pair.
    const auto& nearest =
        *std::min_element(std::begin(pairs), std::end(pairs),
                          [](const auto& x, const auto& y) { return x.distance2 < y.distance2; });
    onFirst = nearest.onFirst;
    onSecond = nearest.onSecond;
    return nearest.distance2;
}

QX_DISTANCES_OF_LINES(, float)
QX_DISTANCES_OF_LINES(, double)

} // namespace cadcam
