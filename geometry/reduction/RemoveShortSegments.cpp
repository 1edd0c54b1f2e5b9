/*
 * Drops points that lie too close to the last point kept, while the basic rule leaves the first
 * and last points where they are. The overloads for many polylines apply it to each, with a given
 * tolerance or with one derived from the longest segment. The variants that keep closedness also
 * treat ends within the tolerance as meeting, and let an outline without extent vanish.
 */
#include "geometry/reduction/RemoveShortSegments.h"

#include "geometry/contour/qxPolyLineUtils.h"

#include <algorithm>

namespace cadcam {

template<class T> qx2dPolyLine<T> RemoveShortSegments(const qx2dPolyLine<T>& polyLine, T tolerance) {
    const auto& points = polyLine.GetPoints();
    if (points.size() < 3) return polyLine;
    qx2dPolyLine<T> kept({points.front()});
    // Measured from the last kept point, not from the neighbour, so a run of tiny steps still
    // leaves a point once it has moved far enough: steps of 0.04 at tolerance 0.1 keep every third
    // point.
    const auto isNearLast = [&](const qxTPoint2d<T>& point) {
        return (point - kept.GetEndPoint()).Length() < tolerance;
    };
    for (const qxTPoint2d<T>& point : points)
        if (!isNearLast(point)) kept.AddPointIfDistinct(point);
    // The last point takes the place of a kept one near it: 0, 1, 1.05 at tolerance 0.1 becomes 0,
    // 1.05. A lone first point is not given up for it.
    if (isNearLast(points.back()) && kept.GetPoints().size() > 1) kept.GetPoints().pop_back();
    kept.AddPointIfDistinct(points.back());
    return kept;
}

template<class T>
std::vector<qx2dPolyLine<T>> RemoveShortSegments(const std::vector<qx2dPolyLine<T>>& polyLines, T tolerance) {
    std::vector<qx2dPolyLine<T>> cleaned;
    cleaned.reserve(polyLines.size());
    for (const qx2dPolyLine<T>& polyLine : polyLines)
        cleaned.push_back(RemoveShortSegments(polyLine, tolerance));
    return cleaned;
}

template<class T>
std::vector<qx2dPolyLine<T>> RemoveNegligibleSegments(const std::vector<qx2dPolyLine<T>>& polyLines) {
    constexpr T negligiblePart = T(1e-10);
    std::vector<qx2dPolyLine<T>> withSegments(polyLines);
    // Only this copy loses polylines without a segment, for measuring; the result still contains
    // them. A longest segment of 200 sets the tolerance to 2e-8.
    std::erase_if(withSegments, HasFewerThanTwoPoints<T>);
    return RemoveShortSegments(polyLines,
                               qxPolyLineUtils::GetMaxSegmentLength(withSegments) * negligiblePart);
}

template<class T> void RemoveShortSegmentsKeepClosed(qx2dPolyLine<T>& polyLine, T tolerance) {
    auto& points = polyLine.GetPoints();
    if (points.empty()) return;
    bool isClosed = polyLine.IsClosed();
    if (!isClosed && SquaredDistance(points.back(), points.front()) <= tolerance * tolerance) {
        points.pop_back();
        isClosed = true;
    }
    polyLine = RemoveShortSegments(polyLine, tolerance);
    if (!isClosed) return;
    const qxTPoint2d<T> start = points.front();
    // Points that all coincide can't form an outline; the emptied polyline is then dropped by the
    // overload for many.
    const bool hasExtent = std::any_of(points.begin(), points.end(), [&start](const qxTPoint2d<T>& point) {
        return SquaredDistance(point, start) > qxTraits<T>::Eps2;
    });
    if (hasExtent)
        polyLine.Close();
    else
        points.clear();
}

template<class T> void RemoveShortSegmentsKeepClosed(std::vector<qx2dPolyLine<T>>& polyLines, T tolerance) {
    std::vector<qx2dPolyLine<T>> cleaned(polyLines);
    for (qx2dPolyLine<T>& polyLine : cleaned) RemoveShortSegmentsKeepClosed(polyLine, tolerance);
    std::erase_if(cleaned, [](const qx2dPolyLine<T>& polyLine) { return polyLine.GetPoints().empty(); });
    polyLines = std::move(cleaned);
}

#define QX_PRECISION(T)                                                                                      \
    template qx2dPolyLine<T> RemoveShortSegments(const qx2dPolyLine<T>&, T);                                 \
    template std::vector<qx2dPolyLine<T>> RemoveShortSegments(const std::vector<qx2dPolyLine<T>>&, T);       \
    template std::vector<qx2dPolyLine<T>> RemoveNegligibleSegments(const std::vector<qx2dPolyLine<T>>&);     \
    template void RemoveShortSegmentsKeepClosed(qx2dPolyLine<T>&, T);                                        \
    template void RemoveShortSegmentsKeepClosed(std::vector<qx2dPolyLine<T>>&, T);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam
