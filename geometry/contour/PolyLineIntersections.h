#pragma once
#include "geometry/core/qx2dGeometry.h"

#include <cstdint>
#include <map>

// Whether and where polylines meet other elements, segment by segment. Results are appended in the order of
// the segments, and the answer is true when there were any new ones.
namespace cadcam {

template<class T> bool IsPointOnPolyLine(const qxTPoint2d<T>& point, const qx2dPolyLine<T>& polyLine);
template<class T> bool DoesLineIntersectPolyLine(const qx2dLine<T>& line, const qx2dPolyLine<T>& polyLine);
template<class T> bool DoPolyLinesIntersect(const qx2dPolyLine<T>& first, const qx2dPolyLine<T>& second);

// Parameters on the first element. A crossing at a joint of the polyline is reported for both segments.
template<class T>
bool AppendIntersectionParameters(const qx2dLine<T>& line, const qx2dPolyLine<T>& polyLine,
                                  std::vector<T>& parameters);
template<class T>
bool AppendIntersectionParameters(const qx2dLine<T>& line, const std::vector<qx2dPolyLine<T>>& polyLines,
                                  std::vector<T>& parameters) {
    bool found = false;
    for (const auto& polyLine : polyLines) found |= AppendIntersectionParameters(line, polyLine, parameters);
    return found;
}
template<class T>
bool AppendIntersectionParameters(const qx2dGeometry<T>& element, const qx2dPolyLine<T>& polyLine,
                                  std::vector<T>& parameters);
// Along the whole first polyline.
template<class T>
bool AppendPolyLinesIntersectionParameters(const qx2dPolyLine<T>& first, const qx2dPolyLine<T>& second,
                                           std::vector<T>& parameters);

// The same places seen from the polyline: a segment's first point, and the parameter on that segment.
template<class T> struct qx2dSegmentHit {
    const qxTPoint2d<T>* start;
    T parameter;
};
template<class T>
bool AppendArcPolyLineIntersectionParameters(const qx2dArc<T>& arc, const qx2dPolyLine<T>& polyLine,
                                             std::vector<T>& parameters,
                                             std::vector<qx2dSegmentHit<T>>& hits);
template<class T>
bool AppendLinePolyLineIntersectionParameters(const qx2dLine<T>& line, const qx2dPolyLine<T>& polyLine,
                                              std::vector<T>& parameters,
                                              std::vector<qx2dSegmentHit<T>>& hits);

// The parameters on each segment that meets the other polyline, by the segment's index. True when onFirst has
// any, or when a polyline of one point lies on the other, which leaves the maps alone.
template<class T>
bool CalculatePolyLinesIntersectionParameters(const qx2dPolyLine<T>& first, const qx2dPolyLine<T>& second,
                                              std::map<std::uint64_t, std::vector<T>>& onFirst,
                                              std::map<std::uint64_t, std::vector<T>>& onSecond);

// Where the infinite line through two points meets a segment; a segment that lies on it counts with its
// middle.
template<class T>
bool CalculateRaySegmentParameters(const qxTPoint2d<T>& origin, const qxTPoint2d<T>& through,
                                   const qxTPoint2d<T>& start, const qxTPoint2d<T>& end, T& onRay,
                                   T& onSegment);
// Parameters on the ray, those behind its start included.
template<class T>
bool AppendRayPolyLineParameters(const qx2dLine<T>& ray, const qx2dPolyLine<T>& polyLine,
                                 std::vector<T>& parameters);
template<class T>
bool AppendRayPolyLineParameters(const qx2dLine<T>& ray, const std::vector<qx2dPolyLine<T>>& polyLines,
                                 std::vector<T>& parameters) {
    bool found = false;
    for (const auto& polyLine : polyLines) found |= AppendRayPolyLineParameters(ray, polyLine, parameters);
    return found;
}

#define QX_POLYLINE_INTERSECTIONS(PREFIX, T)                                                                 \
    PREFIX template bool IsPointOnPolyLine(const qxTPoint2d<T>&, const qx2dPolyLine<T>&);                    \
    PREFIX template bool DoesLineIntersectPolyLine(const qx2dLine<T>&, const qx2dPolyLine<T>&);              \
    PREFIX template bool DoPolyLinesIntersect(const qx2dPolyLine<T>&, const qx2dPolyLine<T>&);               \
    PREFIX template bool AppendIntersectionParameters(const qx2dLine<T>&, const qx2dPolyLine<T>&,            \
                                                      std::vector<T>&);                                      \
    PREFIX template bool AppendIntersectionParameters(const qx2dGeometry<T>&, const qx2dPolyLine<T>&,        \
                                                      std::vector<T>&);                                      \
    PREFIX template bool AppendPolyLinesIntersectionParameters(const qx2dPolyLine<T>&,                       \
                                                               const qx2dPolyLine<T>&, std::vector<T>&);     \
    PREFIX template bool AppendArcPolyLineIntersectionParameters(                                            \
        const qx2dArc<T>&, const qx2dPolyLine<T>&, std::vector<T>&, std::vector<qx2dSegmentHit<T>>&);        \
    PREFIX template bool AppendLinePolyLineIntersectionParameters(                                           \
        const qx2dLine<T>&, const qx2dPolyLine<T>&, std::vector<T>&, std::vector<qx2dSegmentHit<T>>&);       \
    PREFIX template bool CalculatePolyLinesIntersectionParameters(                                           \
        const qx2dPolyLine<T>&, const qx2dPolyLine<T>&, std::map<std::uint64_t, std::vector<T>>&,            \
        std::map<std::uint64_t, std::vector<T>>&);                                                           \
    PREFIX template bool CalculateRaySegmentParameters(const qxTPoint2d<T>&, const qxTPoint2d<T>&,           \
                                                       const qxTPoint2d<T>&, const qxTPoint2d<T>&, T&, T&);  \
    PREFIX template bool AppendRayPolyLineParameters(const qx2dLine<T>&, const qx2dPolyLine<T>&,             \
                                                     std::vector<T>&);
QX_POLYLINE_INTERSECTIONS(extern, float)
QX_POLYLINE_INTERSECTIONS(extern, double)

} // namespace cadcam
