/*
 * Decides whether two segments of the plane meet, and where. Cross products tell on which side of
 * one segment's line the ends of the other lie, and both the crossing test and the parameter along
 * a segment are derived from them. Bounding boxes are compared first, then segments that are mere
 * points, then each segment against the line of the other. The parameter assumes that the segments
 * meet; the refinement repeats its calculation on shorter pieces.
 */
#include "geometry/contour/SegmentIntersection.h"

#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/contour/qxMinSquaredDistance.h"

#include <algorithm>
#include <cmath>

namespace cadcam {

// Each side term is the mean of those from both ends of the line; ends that lie exactly on it decide first.
template<class T>
CrossProductTerms<T> CalculateCrossProductTerms(const qxTPoint2d<T>& p1, const qxTPoint2d<T>& p2,
                                                const qxTPoint2d<T>& q1, const qxTPoint2d<T>& q2) {
    const qxTPoint2d<T> d = q2 - q1;
    const T det = Cross(d, p2 - p1);
    // A shared end gets a side term of exactly zero, so rounding can't push it off the line. The
    // other term follows from sideA - sideB = det.
    if (p2 == q1 || p2 == q2) return {det, det, 0};
    if (p1 == q1 || p1 == q2) return {det, 0, -det};
    const T k1 = Cross(p1 - q1, d), k2 = Cross(p2 - q1, d), k3 = Cross(p1 - q2, d), k4 = Cross(p2 - q2, d);
    if (k1 == 0 && k3 == 0) return {det, 0, -det};
    if (k2 == 0 && k4 == 0) return {det, det, 0};
    return {det, (k1 + k3) / 2, (k2 + k4) / 2};
}

template<class T>
bool IsSegmentCrossingLine(const qxTPoint2d<T>& a1, const qxTPoint2d<T>& a2, const qxTPoint2d<T>& b1,
                           const qxTPoint2d<T>& b2) {
    const auto [det, sideA, sideB] = CalculateCrossProductTerms(b1, b2, a1, a2);
    // Both terms must lie between 0 and det. For the line from (0, 0) to (4, 0) and the segment
    // from (1, -1) to (1, 3), det is 16, sideA 4 and -sideB 12, so they meet. For parallels det is
    // 0, and only terms of exactly zero pass.
    const T low = std::min(det, T(0)), high = std::max(det, T(0));
    return low <= sideA && sideA <= high && low <= -sideB && -sideB <= high;
}

template<class T>
static bool IsPointOnSegment(const qxTPoint2d<T>& point, const qxTPoint2d<T>& start,
                             const qxTPoint2d<T>& end) {
    // The projection is left multiplied by the squared length, which saves a division. A point
    // beyond either end is refused, even one within the tolerance of that end.
    const T along = Dot(point - start, end - start);
    return along >= 0 && along <= (end - start).Length2() &&
           qxMinSquaredDistance::SquaredDistancePointToSegment(point, start, end) < qxTraits<T>::Eps2;
}

template<class T>
bool DoesDegenerateSegmentTouch(const qxTPoint2d<T>& start1, const qxTPoint2d<T>& end1,
                                const qxTPoint2d<T>& start2, const qxTPoint2d<T>& end2) {
    const auto coincide = [](const auto& a, const auto& b) {
        return SquaredDistance(a, b) <= qxTraits<T>::Eps2;
    };
    const bool isPoint1 = coincide(start1, end1), isPoint2 = coincide(start2, end2);
    if (isPoint1 && isPoint2) return coincide(start1, start2);
    return (isPoint1 && IsPointOnSegment(start1, start2, end2)) ||
           (isPoint2 && IsPointOnSegment(start2, start1, end1));
}

template<class T>
bool DoSegmentsIntersect(const qxTPoint2d<T>& start1, const qxTPoint2d<T>& end1, const qxTPoint2d<T>& start2,
                         const qxTPoint2d<T>& end2) {
    const qx2dBoundingBox<T> box1(start1, end1), box2(start2, end2);
    // Segments on one line pass both line tests even with a gap between them, so it is the boxes
    // that tell them apart. The tests for points come before the line tests because they allow a
    // tolerance.
    return qx2dBoundingBox<T>::IsOverlapping(box1, box2, 0) &&
           (DoesDegenerateSegmentTouch(start1, end1, start2, end2) ||
            (IsSegmentCrossingLine(start1, end1, start2, end2) &&
             IsSegmentCrossingLine(start2, end2, start1, end1)));
}

template<class T>
T CalcSegmentIntersectionParameter(const qxTPoint2d<T>& start1, const qxTPoint2d<T>& end1,
                                   const qxTPoint2d<T>& start2, const qxTPoint2d<T>& end2) {
    const auto [det, sideA, sideB] = CalculateCrossProductTerms(start1, end1, start2, end2);
    const T p1 = qxGeometryEvaluator::GetSegmentProjectionParameter(start1, end1, start2),
            p2 = qxGeometryEvaluator::GetSegmentProjectionParameter(start1, end1, end2);
    // The part of the first segment that the second one covers when projected onto it. With
    // projections at 0.5 and 2.5 it runs from 0.5 to 1, and parallel segments get its middle,
    // 0.75.
    const T low = std::max(T(0), std::min(p1, p2)), high = std::min(T(1), std::max(p1, p2));
    if (det == 0) return (low + high) / 2;
    // The mean of sideA / det and 1 + sideB / det, two forms of the same parameter. With det 16,
    // sideA 4 and sideB -12 it is 8 / 32 = 0.25. Limiting it to the covered part holds back the
    // errors of a small det.
    const T crossing = (sideA + sideB + det) / (2 * det);
    return low > crossing ? low : high < crossing ? high : crossing;
}

// The side terms lose precision with the length of the segments. Only a piece of 2% around its estimate
// stands for a segment that is far longer than the other, and for both when the estimates disagree.
template<class T>
void CalcRefinedSegmentsIntersection(const qxTPoint2d<T>& start1, const qxTPoint2d<T>& end1,
                                     const qxTPoint2d<T>& start2, const qxTPoint2d<T>& end2,
                                     qxTPoint2d<T>& point1, qxTPoint2d<T>& point2, T& parameter1,
                                     T& parameter2, std::vector<qx2dIntersectionRecord<T>>& records) {
    constexpr T shortest = T(0.01), margin = T(0.01);
    const T length1 = (end1 - start1).Length(), length2 = (end2 - start2).Length();
    // With lengths 500 and 2 the first segment is cut, as 2 isn't more than 5. An estimate of 0.3
    // then leaves the piece from 0.29 to 0.31, which is 10 long.
    bool isWhole1 = length2 > shortest * length1, isWhole2 = length1 > shortest * length2;
    if (isWhole1 && isWhole2 && SquaredDistance(point1, point2) > qxTraits<T>::Eps)
        isWhole1 = isWhole2 = false;
    struct Window {
        qxTPoint2d<T> start, end;
    };
    const auto getWindow = [](bool isWhole, const auto& start, const auto& end, T parameter) -> Window {
        if (isWhole) return {start, end};
        return {start + std::max(T(0), parameter - margin) * (end - start),
                start + std::min(T(1), parameter + margin) * (end - start)};
    };
    const Window a = getWindow(isWhole1, start1, end1, parameter1),
                 b = getWindow(isWhole2, start2, end2, parameter2);
    parameter1 = CalcSegmentIntersectionParameter(a.start, a.end, b.start, b.end);
    parameter2 = CalcSegmentIntersectionParameter(b.start, b.end, a.start, a.end);
    point1 = a.start + parameter1 * (a.end - a.start);
    point2 = b.start + parameter2 * (b.end - b.start);
    // The new parameters belong to the pieces, so the point is projected onto the whole segments
    // for the record. Both parameters come from point1, which keeps the record consistent in
    // itself.
    records.push_back({qxGeometryEvaluator::GetSegmentProjectionParameter(start1, end1, point1),
                       qxGeometryEvaluator::GetSegmentProjectionParameter(start2, end2, point1), point1});
}

QX_SEGMENT_INTERSECTION(, float)
QX_SEGMENT_INTERSECTION(, double)

} // namespace cadcam
