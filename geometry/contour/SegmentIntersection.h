#pragma once
#include "geometry/contour/IntersectionRecord.h"
#include "geometry/core/qx2dGeometry.h"

// Whether two segments of the plane meet. Touching and overlapping count, and shared ends are found exactly.
namespace cadcam {

// Where the points p1 and p2 lie relative to the line through q1 and q2: on different sides, or on it, unless
// the side terms have the same strict sign. sideA - sideB = det.
template<class T> struct CrossProductTerms { T det, sideA, sideB; };
template<class T>
CrossProductTerms<T> CalculateCrossProductTerms(const qxTPoint2d<T>& p1, const qxTPoint2d<T>& p2,
                                                const qxTPoint2d<T>& q1, const qxTPoint2d<T>& q2);

// Whether the segment b meets the infinite line through a1 and a2.
template<class T>
bool IsSegmentCrossingLine(const qxTPoint2d<T>& a1, const qxTPoint2d<T>& a2, const qxTPoint2d<T>& b1,
                           const qxTPoint2d<T>& b2);
// Whether one of the segments is a mere point and lies on the other.
template<class T>
bool DoesDegenerateSegmentTouch(const qxTPoint2d<T>& start1, const qxTPoint2d<T>& end1,
                                const qxTPoint2d<T>& start2, const qxTPoint2d<T>& end2);
template<class T>
bool DoSegmentsIntersect(const qxTPoint2d<T>& start1, const qxTPoint2d<T>& end1, const qxTPoint2d<T>& start2,
                         const qxTPoint2d<T>& end2);
// Where they meet on the first segment, from 0 to 1; of an overlap its middle.
template<class T>
T CalcSegmentIntersectionParameter(const qxTPoint2d<T>& start1, const qxTPoint2d<T>& end1,
                                   const qxTPoint2d<T>& start2, const qxTPoint2d<T>& end2);
template<class T>
bool DoSegmentsIntersect(const qxTPoint2d<T>& start1, const qxTPoint2d<T>& end1, const qxTPoint2d<T>& start2,
                         const qxTPoint2d<T>& end2, T& parameter) {
    if (!DoSegmentsIntersect(start1, end1, start2, end2)) return false;
    parameter = CalcSegmentIntersectionParameter(start1, end1, start2, end2);
    return true;
}
template<class T> bool DoLinesIntersect(const qx2dLine<T>& a, const qx2dLine<T>& b) {
    return DoSegmentsIntersect(a.GetStartPoint(), a.GetEndPoint(), b.GetStartPoint(), b.GetEndPoint());
}
// Computes a crossing again from estimates of it on either segment, and appends it. The estimates are
// replaced; their parameters then run along the pieces of the segments that were looked at.
template<class T>
void CalcRefinedSegmentsIntersection(const qxTPoint2d<T>& start1, const qxTPoint2d<T>& end1,
                                     const qxTPoint2d<T>& start2, const qxTPoint2d<T>& end2,
                                     qxTPoint2d<T>& point1, qxTPoint2d<T>& point2, T& parameter1,
                                     T& parameter2, std::vector<qx2dIntersectionRecord<T>>& records);

#define QX_SEGMENT_INTERSECTION(PREFIX, T)                                                                   \
    PREFIX template CrossProductTerms<T> CalculateCrossProductTerms(                                         \
        const qxTPoint2d<T>&, const qxTPoint2d<T>&, const qxTPoint2d<T>&, const qxTPoint2d<T>&);             \
    PREFIX template bool IsSegmentCrossingLine(const qxTPoint2d<T>&, const qxTPoint2d<T>&,                   \
                                               const qxTPoint2d<T>&, const qxTPoint2d<T>&);                  \
    PREFIX template bool DoesDegenerateSegmentTouch(const qxTPoint2d<T>&, const qxTPoint2d<T>&,              \
                                                    const qxTPoint2d<T>&, const qxTPoint2d<T>&);             \
    PREFIX template T CalcSegmentIntersectionParameter(const qxTPoint2d<T>&, const qxTPoint2d<T>&,           \
                                                       const qxTPoint2d<T>&, const qxTPoint2d<T>&);          \
    PREFIX template void CalcRefinedSegmentsIntersection(                                                    \
        const qxTPoint2d<T>&, const qxTPoint2d<T>&, const qxTPoint2d<T>&, const qxTPoint2d<T>&,              \
        qxTPoint2d<T>&, qxTPoint2d<T>&, T&, T&, std::vector<qx2dIntersectionRecord<T>>&);                    \
    PREFIX template bool DoSegmentsIntersect(const qxTPoint2d<T>&, const qxTPoint2d<T>&,                     \
                                             const qxTPoint2d<T>&, const qxTPoint2d<T>&);
QX_SEGMENT_INTERSECTION(extern, float)
QX_SEGMENT_INTERSECTION(extern, double)

} // namespace cadcam
