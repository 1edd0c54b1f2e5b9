#pragma once
#include "geometry/core/qx2dGeometry.h"

// Cheap answers before exact intersections are computed. Touching counts, unless it says otherwise.
namespace cadcam {

// 1 below, 4 above, 2 left of and 8 right of the box.
template<class T> int GetOutCode(const qxTPoint2d<T>& p, const qx2dBoundingBox<T>& box) {
    return (p.y < box.min.y ? 1 : p.y > box.max.y ? 4 : 0) + (p.x < box.min.x ? 2 : p.x > box.max.x ? 8 : 0);
}

enum qxIntervalsOverlap : std::int32_t { qxIntervalsDisjoint, qxIntervalsTouch, qxIntervalsOverlapping };
template<class T> qxIntervalsOverlap ClassifyIntervalsOverlap(T minA, T maxA, T minB, T maxB) {
    const T low = std::max(minA, minB), high = std::min(maxA, maxB);
    return low > high ? qxIntervalsDisjoint : low == high ? qxIntervalsTouch : qxIntervalsOverlapping;
}
enum qxBoxesOverlap : std::int32_t {
    qxBoxesDisjoint,
    qxBoxesShareCorner,
    qxBoxesShareEdge,
    qxBoxesShareArea
};
template<class T>
qxBoxesOverlap ClassifyBoxesOverlap(const qx2dBoundingBox<T>& a, const qx2dBoundingBox<T>& b) {
    const int x = ClassifyIntervalsOverlap(a.min.x, a.max.x, b.min.x, b.max.x),
              y = ClassifyIntervalsOverlap(a.min.y, a.max.y, b.min.y, b.max.y);
    return x && y ? qxBoxesOverlap(x + y - 1) : qxBoxesDisjoint;
}
template<class T> bool IsOverlapping(const qx3dBoundingBox<T>& a, const qx3dBoundingBox<T>& b, T tolerance) {
    return !(b.min.x - tolerance > a.max.x || b.min.y - tolerance > a.max.y ||
             b.min.z - tolerance > a.max.z || a.min.x - tolerance > b.max.x ||
             a.min.y - tolerance > b.max.y || a.min.z - tolerance > b.max.z);
}
template<class T> qx2dBoundingBox<T> GetPolyLinesBoundingBox(const std::vector<qx2dPolyLine<T>>& polyLines) {
    qx2dBoundingBox<T> box;
    for (const auto& polyLine : polyLines) box.Add(polyLine.GetBoundingBox());
    return box;
}

// The edge is vertical or horizontal, others throw; its upper end doesn't belong to it.
template<class T>
bool IsAxisParallelSegmentCrossing(const qxTPoint2d<T>& edgeStart, const qxTPoint2d<T>& edgeEnd,
                                   const qxTPoint2d<T>& start, const qxTPoint2d<T>& end);
// Corners on a line make a triangle of that whole line.
template<class T>
bool IsPointInTriangle(const qxTPoint2d<T>& p, const qxTPoint2d<T>& a, const qxTPoint2d<T>& b,
                       const qxTPoint2d<T>& c);
template<class T>
bool IsPointNearTriangle(const qxTPoint2d<T>& p, T distance, const qxTPoint2d<T>& a, const qxTPoint2d<T>& b,
                         const qxTPoint2d<T>& c);
// For points in the regions beyond the corners.
template<class T> bool IsPointNearBox(const qxTPoint2d<T>& p, T distance, const qx2dBoundingBox<T>& box);
// On one line, exactly, and in more than one point.
template<class T> bool AreSegmentsCollinearOverlapping(const qx2dLine<T>&, const qx2dLine<T>&);

// A line that merely touches the top or the right side of the box may be missed.
template<class T> bool IsOverlapping(const qx2dBoundingBox<T>& box, const qx2dLine<T>& line);
// The polylines are closed, and what they enclose counts; of several the odd ones, so that holes don't.
template<class T> bool IsOverlapping(const qx2dBoundingBox<T>& box, const qx2dPolyLine<T>& polygon);
template<class T> bool IsOverlapping(const qx2dPolyLine<T>& a, const qx2dPolyLine<T>& b);
template<class T>
bool IsOverlapping(const std::vector<qx2dPolyLine<T>>& a, const std::vector<qx2dPolyLine<T>>& b);

#define QX_OVERLAPS(PREFIX, T)                                                                               \
    PREFIX template bool IsAxisParallelSegmentCrossing(const qxTPoint2d<T>&, const qxTPoint2d<T>&,           \
                                                       const qxTPoint2d<T>&, const qxTPoint2d<T>&);          \
    PREFIX template bool IsPointInTriangle(const qxTPoint2d<T>&, const qxTPoint2d<T>&, const qxTPoint2d<T>&, \
                                           const qxTPoint2d<T>&);                                            \
    PREFIX template bool IsPointNearTriangle(const qxTPoint2d<T>&, T, const qxTPoint2d<T>&,                  \
                                             const qxTPoint2d<T>&, const qxTPoint2d<T>&);                    \
    PREFIX template bool IsPointNearBox(const qxTPoint2d<T>&, T, const qx2dBoundingBox<T>&);                 \
    PREFIX template bool AreSegmentsCollinearOverlapping(const qx2dLine<T>&, const qx2dLine<T>&);            \
    PREFIX template bool IsOverlapping(const qx2dBoundingBox<T>&, const qx2dLine<T>&);                       \
    PREFIX template bool IsOverlapping(const qx2dBoundingBox<T>&, const qx2dPolyLine<T>&);                   \
    PREFIX template bool IsOverlapping(const qx2dPolyLine<T>&, const qx2dPolyLine<T>&);                      \
    PREFIX template bool IsOverlapping(const std::vector<qx2dPolyLine<T>>&,                                  \
                                       const std::vector<qx2dPolyLine<T>>&);
QX_OVERLAPS(extern, float)
QX_OVERLAPS(extern, double)

} // namespace cadcam
