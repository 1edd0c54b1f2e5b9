/*
 * Finds where polylines meet points, lines, arcs, rays and each other, one segment at a time.
 * AnySegment stops at the first hit and serves the yes or no questions, while EachSegment goes
 * through all segments to collect parameters. AppendParametersAndHits also records the places on
 * the polyline and checks the joints on their own. Results are added to the caller's containers,
 * which aren't cleared.
 */
#include "geometry/contour/PolyLineIntersections.h"

#include "geometry/contour/IntersectionQueries.h"
#include "geometry/contour/LinesIntersection.h"
#include "geometry/contour/qxGeometryEvaluator.h"

namespace cadcam {
namespace {

// Calls the function with the ends of each segment, until it returns true.
template<class T, class Function> bool AnySegment(const qx2dPolyLine<T>& polyLine, Function function) {
    // A polyline of one point has no segments and gives false, so callers to whom such a point
    // matters treat it themselves.
    const auto& points = polyLine.GetPoints();
    for (std::size_t i = 1; i < points.size(); ++i)
        if (function(points[i - 1], points[i])) return true;
    return false;
}
// The inner function returns false whatever it found, which keeps AnySegment going to the last
// segment.
template<class T, class Function> bool EachSegment(const qx2dPolyLine<T>& polyLine, Function function) {
    bool found = false;
    AnySegment(polyLine, [&](const auto& start, const auto& end) {
        found |= function(start, end);
        return false;
    });
    return found;
}

// Compares the box around the segment, so true means merely that the two may meet.
template<class T>
bool IsOverlapping(const qxTPoint2d<T>& start, const qxTPoint2d<T>& end, const qx2dBoundingBox<T>& box) {
    return qx2dBoundingBox<T>::IsOverlapping(qx2dBoundingBox<T>(start, end), box, 0);
}

// Rounding can put a crossing at a joint just beyond the ends of both segments there. Therefore the first
// point of each segment is checked on its own, unless it is covered.
template<class Element, class T>
bool AppendParametersAndHits(const Element& element, const qx2dPolyLine<T>& polyLine,
                             std::vector<T>& parameters, std::vector<qx2dSegmentHit<T>>& hits) {
    return EachSegment(polyLine, [&](const qxTPoint2d<T>& start, const qxTPoint2d<T>& end) {
        std::vector<T> onSegment;
        const bool found =
            AppendIntersectionParameters(element, qx2dLine<T>(start, end), parameters, onSegment);
        // Covered means that a crossing within Eps of parameter 0 is already recorded; checking
        // the point again would report it twice.
        bool isStartCovered = false;
        for (const T parameter : onSegment) {
            // This is the address of the polyline's own point, so a hit is usable as long as the
            // polyline's points stay in place.
            hits.push_back({&start, parameter});
            isStartCovered |= std::abs(parameter) <= qxTraits<T>::Eps;
        }
        if (isStartCovered) return found;
        const std::optional<T> touch = FindTouch(element, start);
        if (!touch) return found;
        parameters.push_back(*touch);
        hits.push_back({&start, 0});
        return true;
    });
}

} // namespace

// A single point has to be met exactly, whereas segments allow a distance below Eps.
template<class T> bool IsPointOnPolyLine(const qxTPoint2d<T>& point, const qx2dPolyLine<T>& polyLine) {
    if (polyLine.GetPoints().size() == 1) return point == polyLine.GetPoints().front();
    return AnySegment(polyLine, [&](const auto& start, const auto& end) {
        return qxMinSquaredDistance::SquaredDistancePointToSegment(point, start, end) < qxTraits<T>::Eps2;
    });
}

template<class T> bool DoesLineIntersectPolyLine(const qx2dLine<T>& line, const qx2dPolyLine<T>& polyLine) {
    return AnySegment(polyLine, [&](const auto& start, const auto& end) {
        return DoSegmentsIntersect(line.GetStartPoint(), line.GetEndPoint(), start, end);
    });
}

// The outlines alone are compared: a polyline wholly inside another, without meeting it, gives
// false.
template<class T> bool DoPolyLinesIntersect(const qx2dPolyLine<T>& first, const qx2dPolyLine<T>& second) {
    if (first.GetPoints().size() == 1) return IsPointOnPolyLine(first.GetPoints().front(), second);
    if (second.GetPoints().size() == 1) return IsPointOnPolyLine(second.GetPoints().front(), first);
    const qx2dBoundingBox<T> box = second.GetBoundingBox();
    if (!qx2dBoundingBox<T>::IsOverlapping(first.GetBoundingBox(), box, 0)) return false;
    // A segment whose box misses that of the second polyline is spared the walk through its
    // segments.
    return AnySegment(first, [&](const auto& start, const auto& end) {
        return IsOverlapping(start, end, box) && DoesLineIntersectPolyLine(qx2dLine<T>(start, end), second);
    });
}

// Relies on the segment test alone, without the separate check of joints that the overload for
// qx2dGeometry makes.
template<class T>
bool AppendIntersectionParameters(const qx2dLine<T>& line, const qx2dPolyLine<T>& polyLine,
                                  std::vector<T>& parameters) {
    return EachSegment(polyLine, [&](const auto& start, const auto& end) {
        T parameter;
        if (!DoSegmentsIntersect(line.GetStartPoint(), line.GetEndPoint(), start, end, parameter))
            return false;
        parameters.push_back(parameter);
        return true;
    });
}

template<class T>
bool AppendIntersectionParameters(const qx2dGeometry<T>& element, const qx2dPolyLine<T>& polyLine,
                                  std::vector<T>& parameters) {
    std::vector<qx2dSegmentHit<T>> hits;
    return AppendParametersAndHits(element, polyLine, parameters, hits);
}

// Turns parameters on a segment into parameters on the whole length. With segments of lengths 3
// and 1, a hit halfway along the second gives (1 * 0.5 + 3) / 4 = 0.875. Within a segment the
// order is that of the second polyline, so the results needn't ascend.
template<class T>
bool AppendPolyLinesIntersectionParameters(const qx2dPolyLine<T>& first, const qx2dPolyLine<T>& second,
                                           std::vector<T>& parameters) {
    const T wholeLength = first.GetLength();
    T lengthBefore = 0;
    return EachSegment(first, [&](const auto& start, const auto& end) {
        std::vector<T> onSegment;
        const bool found = AppendIntersectionParameters(qx2dLine<T>(start, end), second, onSegment);
        const T length = (end - start).Length();
        for (const T parameter : onSegment)
            parameters.push_back(wholeLength > 0 ? (length * parameter + lengthBefore) / wholeLength : 0);
        // Grows for segments without hits too, or later hits would be placed too early.
        lengthBefore += length;
        return found;
    });
}

template<class T>
bool AppendArcPolyLineIntersectionParameters(const qx2dArc<T>& arc, const qx2dPolyLine<T>& polyLine,
                                             std::vector<T>& parameters,
                                             std::vector<qx2dSegmentHit<T>>& hits) {
    return AppendParametersAndHits(arc, polyLine, parameters, hits);
}
template<class T>
bool AppendLinePolyLineIntersectionParameters(const qx2dLine<T>& line, const qx2dPolyLine<T>& polyLine,
                                              std::vector<T>& parameters,
                                              std::vector<qx2dSegmentHit<T>>& hits) {
    return AppendParametersAndHits(line, polyLine, parameters, hits);
}

// Pass empty maps: earlier entries stay, and those in onFirst can make the answer true.
template<class T>
bool CalculatePolyLinesIntersectionParameters(const qx2dPolyLine<T>& first, const qx2dPolyLine<T>& second,
                                              std::map<std::uint64_t, std::vector<T>>& onFirst,
                                              std::map<std::uint64_t, std::vector<T>>& onSecond) {
    const auto &points1 = first.GetPoints(), &points2 = second.GetPoints();
    if (points1.size() == 1) return IsPointOnPolyLine(points1.front(), second);
    if (points2.size() == 1) return IsPointOnPolyLine(points2.front(), first);
    const qx2dBoundingBox<T> box = second.GetBoundingBox();
    if (!qx2dBoundingBox<T>::IsOverlapping(first.GetBoundingBox(), box, 0)) return false;
    for (std::size_t i = 1; i < points1.size(); ++i) {
        const auto &start1 = points1[i - 1], &end1 = points1[i];
        if (!IsOverlapping(start1, end1, box)) continue;
        for (std::size_t j = 1; j < points2.size(); ++j) {
            const auto &start2 = points2[j - 1], &end2 = points2[j];
            T parameter;
            if (!DoSegmentsIntersect(start1, end1, start2, end2, parameter)) continue;
            // Both maps get one entry for each pair that meets, keyed by the index of the
            // segment's first point.
            onFirst[i - 1].push_back(parameter);
            // The test yields the parameter on the first segment alone, so the other is computed
            // with the roles swapped.
            onSecond[j - 1].push_back(CalcSegmentIntersectionParameter(start2, end2, start1, end1));
        }
    }
    return !onFirst.empty();
}

template<class T>
bool CalculateRaySegmentParameters(const qxTPoint2d<T>& origin, const qxTPoint2d<T>& through,
                                   const qxTPoint2d<T>& start, const qxTPoint2d<T>& end, T& onRay,
                                   T& onSegment) {
    // Neither result is set here, so callers must not read them after false.
    if (!IsSegmentCrossingLine(origin, through, start, end)) return false;
    const auto isZero = [](T value) { return std::abs(value) <= qxTraits<T>::Eps; };
    // Parallel directions and an origin on the segment's line make both products 0. They grow with
    // the lengths, so Eps isn't a distance here. A segment without length also gives 0 twice.
    const bool isOnLine =
        isZero(Cross(origin - through, start - end)) && isZero(Cross(origin - start, start - end));
    if (!isOnLine && CalcLinesIntersectionParameters(qx2dLine<T>(origin, through), qx2dLine<T>(start, end),
                                                     onRay, onSegment)) {
        // Rounding may put the place just beyond an end although the segment passed the test.
        onSegment = std::clamp(onSegment, T(0), T(1));
        return true;
    }
    // The mean of both projections is that of the middle. On a ray from (0,0) through (2,0), a
    // segment from (4,0) to (6,0) projects to 2 and 3, which gives 2.5. Lines for which no
    // intersection could be calculated end here too.
    onRay = (qxGeometryEvaluator::GetSegmentProjectionParameter(origin, through, start) +
             qxGeometryEvaluator::GetSegmentProjectionParameter(origin, through, end)) /
            2;
    onSegment = T(0.5);
    return true;
}

template<class T>
bool AppendRayPolyLineParameters(const qx2dLine<T>& ray, const qx2dPolyLine<T>& polyLine,
                                 std::vector<T>& parameters) {
    return EachSegment(polyLine, [&](const auto& start, const auto& end) {
        T onRay, onSegment;
        if (!CalculateRaySegmentParameters(ray.GetStartPoint(), ray.GetEndPoint(), start, end, onRay,
                                           onSegment))
            return false;
        parameters.push_back(onRay);
        return true;
    });
}

// The header declares these instantiations extern, so their code has to come from here. A new
// template belongs in the macro as well.
QX_POLYLINE_INTERSECTIONS(, float)
QX_POLYLINE_INTERSECTIONS(, double)

} // namespace cadcam
