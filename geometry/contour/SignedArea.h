#pragma once
#include "geometry/core/qx2dGeometry.h"

// Counter-clockwise outlines have positive areas. An open outline throws.
namespace cadcam {

template<class T> int GetSign(T value) {
    return value > 0 ? 1 : value < 0 ? -1 : 0;
}
template<class T>
T GetTriangleSignedArea(const qxTPoint2d<T>& p1, const qxTPoint2d<T>& p2, const qxTPoint2d<T>& p3) {
    return Cross(p1 - p2, p3 - p2) / 2;
}

template<class T> T GetPolygonSignedArea(const qx2dPolyLine<T>&);
template<class T> T GetPolygonsSignedArea(const std::vector<qx2dPolyLine<T>>&);
template<class T> T GetContourSignedArea(const qx2dContour<T>&); // of lines and arcs
template<class T> T GetArcSectorSignedArea(const qx2dArc<T>&);
template<class T> T GetArcSegmentSignedArea(const qx2dArc<T>&); // between the arc and its chord

} // namespace cadcam
