#pragma once
#include "geometry/contour/qx2dPolyLineSegmentsTree.h"
#include "geometry/core/qx2dGeometry.h"

#include <boost/shared_ptr.hpp>

namespace cadcam {

enum qxPointLocation : std::int32_t { qxOutside = 0, qxInside = 1, qxOnBoundary = 2 };

template<class T, template<class> class Ptr>
using qx2dGeometryTree = qxBoundingBoxesTree<qx2dGeometry<T>, Ptr, qxBBoxTreeContainer>;

// Where a point lies in closed outlines; a point within the tolerance of one is on the boundary. Of several
// outlines the odd ones count, so that holes are outside.
template<class T>
std::int32_t GetPointLocation(const qxTPoint2d<T>& point, const qx2dPolyLine<T>& polygon, T tolerance);
template<class T>
std::int32_t GetPointLocation(const qxTPoint2d<T>& point, const std::vector<qx2dPolyLine<T>>& polygons,
                              T tolerance);
template<class T>
std::int32_t GetPointLocation(const qxTPoint2d<T>& point, const qx2dPolyLineSegmentsTree<T>& polygons,
                              T tolerance);
template<class T>
std::int32_t GetPointLocation(const qxTPoint2d<T>& point, const qx2dLinesTree<T>& segments, T tolerance);
template<class T>
std::int32_t GetPointLocation(const qxTPoint2d<T>& point, const qx2dContour<T>& contour, T tolerance);
template<class T>
std::int32_t GetPointLocation(const qxTPoint2d<T>& point, const std::vector<qx2dContour<T>>& contours,
                              T tolerance);
template<class T>
std::int32_t GetPointLocation(const qxTPoint2d<T>& point, const qx2dBoundingBox<T>& box, T tolerance);
template<class T>
std::int32_t GetPointLocation(const qxTPoint3d<T>& point, const qx3dBoundingBox<T>& box, T tolerance);

// For the elements of outlines that SplitContourAtYExtrema has cut. Others throw, but for those in trees.
template<class T, template<class> class Ptr>
std::int32_t GetPointLocation(const qxTPoint2d<T>& point, const std::vector<Ptr<qx2dGeometry<T>>>& elements,
                              T tolerance);
template<class T, template<class> class Ptr>
std::int32_t GetPointLocation(const qxTPoint2d<T>& point, const qx2dGeometryTree<T, Ptr>& elements,
                              T tolerance);
// How often a ray to the right meets the elements, and how many of them the point touches.
template<class T, template<class> class Ptr>
void CountRightRayIntersections(const qxTPoint2d<T>& point, const qx2dGeometryTree<T, Ptr>& elements,
                                T tolerance, std::uint64_t& crossings, std::uint64_t& touches);
template<class T>
void CountRightRayIntersections(const qxTPoint2d<T>& point, const qx2dLinesTree<T>& segments, T tolerance,
                                std::uint64_t& crossings, std::uint64_t& touches);
template<class T>
bool CrossesRightRay(const qxTPoint2d<T>& point, const qx2dGeometry<T>& element, T tolerance);

} // namespace cadcam
