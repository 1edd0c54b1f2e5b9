#pragma once
#include "geometry/contour/qx2dPolyLineSegmentsTree.h"

// Appends where on a segment points of polylines lie. Those that lie just beyond its ends give parameters a
// little below 0 or above 1.
namespace cadcam {

// Unsorted; a closed polyline may give its first point twice. The tolerance grows with the coordinates.
template<class T>
void CollectTouchingNodeParameters(const qxTPoint2d<T>& start, const qxTPoint2d<T>& end,
                                   const qx2dPolyLine<T>&, std::vector<T>& parameters);
template<class T>
void CollectTouchingNodeParameters(const qxTPoint2d<T>& start, const qxTPoint2d<T>& end,
                                   const std::vector<qx2dPolyLine<T>>& polyLines,
                                   std::vector<T>& parameters) {
    for (const auto& polyLine : polyLines) CollectTouchingNodeParameters(start, end, polyLine, parameters);
}
// Each value once, in ascending order.
template<class T>
void CollectTouchingNodeParameters(const qxTPoint2d<T>& start, const qxTPoint2d<T>& end,
                                   const qx2dPolyLineSegmentsTree<T>&, std::vector<T>& parameters);

template<class T, class PolyLines>
void CollectTouchingNodeParameters(const qx2dLine<T>& line, const PolyLines& polyLines,
                                   std::vector<T>& parameters) {
    if constexpr (requires { polyLines.GetPolyLines(); })
        CollectTouchingNodeParameters(line, polyLines.GetPolyLines(), parameters);
    else
        CollectTouchingNodeParameters(line.GetStartPoint(), line.GetEndPoint(), polyLines, parameters);
}

#define QX_TOUCHING_NODES(PREFIX, T)                                                                         \
    PREFIX template void CollectTouchingNodeParameters(const qxTPoint2d<T>&, const qxTPoint2d<T>&,           \
                                                       const qx2dPolyLine<T>&, std::vector<T>&);             \
    PREFIX template void CollectTouchingNodeParameters(const qxTPoint2d<T>&, const qxTPoint2d<T>&,           \
                                                       const qx2dPolyLineSegmentsTree<T>&, std::vector<T>&);
QX_TOUCHING_NODES(extern, float)
QX_TOUCHING_NODES(extern, double)

} // namespace cadcam
