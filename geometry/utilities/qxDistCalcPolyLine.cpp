/*
 * Finds how far a point or a segment is from a polyline by measuring against its lines one after
 * the other and keeping the nearest. The three queries share this search, and small overloads hide
 * from it how 2D and 3D polylines differ. The cost grows with the number of lines, as nothing is
 * kept between calls.
 */
#include "geometry/utilities/qxDistCalcPolyLine.h"

#include "geometry/contour/DistancesOfLines.h"
#include "geometry/contour/qxMinSquaredDistance.h"

#include <algorithm>

namespace cadcam {
namespace {

// The 2D and 3D polylines name their line iterators differently, which these overloads even out
// for the search.
template<class T> auto LinesBegin(const qx2dPolyLine<T>& polyLine) {
    return polyLine.LinesBegin();
}
template<class T> auto LinesBegin(const qx3dPolyLine<T>& polyLine) {
    return polyLine.GetLinesBegin();
}
template<class T> auto LinesEnd(const qx2dPolyLine<T>& polyLine) {
    return polyLine.LinesEnd();
}
template<class T> auto LinesEnd(const qx3dPolyLine<T>& polyLine) {
    return polyLine.GetLinesEnd();
}

// Serves points. For two lines the overloads below are more specialized and take precedence.
template<class TPoint, class TLine> auto GetSquaredDistance(const TPoint& point, const TLine& line) {
    return qxMinSquaredDistance::SquaredDistancePointToSegment(point, line.GetStartPoint(),
                                                               line.GetEndPoint());
}
template<class T> T GetSquaredDistance(const qx2dLine<T>& a, const qx2dLine<T>& b) {
    return SquaredDistanceLineToLine(a, b);
}
template<class T> T GetSquaredDistance(const qx3dLine<T>& a, const qx3dLine<T>& b) {
    return SquaredDistanceSegmentToSegment3d(a, b);
}

template<class TPolyLine> struct NearestLine {
    typename qxIDistCalcPolyLine<TPolyLine>::T distance;
    typename TPolyLine::LineIterator line;
    std::size_t index;
};

// From a point or a line.
template<class TPolyLine, class Query>
NearestLine<TPolyLine> FindNearestLine(const TPolyLine& polyLine, const Query& query) {
    using T = typename qxIDistCalcPolyLine<TPolyLine>::T;
    // Without lines the result stays at Huge with the end iterator and index 0. The plain distance
    // queries then return Huge.
    NearestLine<TPolyLine> nearest{qxTraits<T>::Huge, LinesBegin(polyLine), 0};
    std::size_t index = 0;
    for (auto line = LinesBegin(polyLine), end = LinesEnd(polyLine); line != end; ++line, ++index) {
        // Rounding may leave a square slightly below zero, whose root would be NaN.
        const T distance = std::sqrt(std::max(GetSquaredDistance(query, *line), T(0)));
        if (nearest.distance > distance) nearest = {distance, line, index};
    }
    return nearest;
}

} // namespace

template<class TPolyLine>
auto qxDistCalcPolyLine<TPolyLine>::CalcClosestPoint(const TPoint& point, TPoint& closest, T& parameter,
                                                     std::size_t& segment) const -> T {
    // Needs a polyline with at least one line, because the nearest one is dereferenced.
    const auto nearest = FindNearestLine(this->GetPolyLine(), point);
    const TPoint start = nearest.line->GetStartPoint(), end = nearest.line->GetEndPoint();
    segment = nearest.index;
    // The search keeps just distances, so the winning line is measured again to get the parameter
    // and the closest point.
    qxMinSquaredDistance::SquaredDistancePointToSegment(point, start, end, parameter, closest);
    return nearest.distance;
}

template<class TPolyLine>
auto qxDistCalcPolyLine<TPolyLine>::CalcDistanceToSegment(const TPoint& start, const TPoint& end) const -> T {
    using Line = std::remove_cvref_t<decltype(*LinesBegin(this->GetPolyLine()))>;
    // Made into a line of the polyline's own kind, the two ends select the overloads that measure
    // line to line.
    return FindNearestLine(this->GetPolyLine(), Line(start, end)).distance;
}

template<class TPolyLine>
auto qxDistCalcPolyLine<TPolyLine>::CalcDistanceToPoint(const TPoint& point) const -> T {
    return FindNearestLine(this->GetPolyLine(), point).distance;
}

template class qxDistCalcPolyLine<qx2dPolyLine<float>>;
template class qxDistCalcPolyLine<qx2dPolyLine<double>>;
template class qxDistCalcPolyLine<qx3dPolyLine<float>>;
template class qxDistCalcPolyLine<qx3dPolyLine<double>>;

} // namespace cadcam
