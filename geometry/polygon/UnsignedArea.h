#pragma once
#include "geometry/contour/SignedArea.h"
#include "geometry/polygon/qx2dMultipleClosedPolyLine.h"

// Areas of closed outlines that run in either direction. Open ones throw.
namespace cadcam {

template<class T> T GetArea(const qx2dContour<T>& contour) {
    return std::abs(GetContourSignedArea(contour));
}
template<class T> T GetArea(const qx2dPolyLine<T>& polygon) {
    return std::abs(GetPolygonSignedArea(polygon));
}
template<class T> T GetArea(const qx2dMultipleClosedPolyLine<T>& polygon) { // without its holes
    return std::abs(GetMultiplePolyLineSignedArea(polygon));
}
template<class T> T GetArea(const std::vector<qx2dMultipleClosedPolyLine<T>>& polygons) {
    T area = 0;
    for (const auto& polygon : polygons) area += GetArea(polygon);
    return area;
}

template<class T> T GetSectorArea(const qx2dArc<T>& arc) {
    return std::abs(GetArcSectorSignedArea(arc));
}
template<class T> T GetSegmentArea(const qx2dArc<T>& arc) { // between the arc and its chord
    return std::abs(GetArcSegmentSignedArea(arc));
}
template<class T>
T GetTriangleArea(const qxTPoint2d<T>& p1, const qxTPoint2d<T>& p2, const qxTPoint2d<T>& p3) {
    return std::abs(GetTriangleSignedArea(p1, p2, p3));
}

} // namespace cadcam
