#pragma once
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/core/geoDef/qxTCircle.h"
#include "geometry/core/geoDef/qxTSolidBases.h"
#include "geometry/mesh/qx3dShape.h"
#include "geometry/utilities/WMAdapter.h"

// Where pairs of simple curves and shapes meet. Points are appended to those that the caller has; the answer
// is true when the two meet.
namespace cadcam::WMAdapter {

// Endless lines. Of two that are the same, the middle between their inner ends.
template<class T>
bool IntersectLines(const qx2dLine<T>&, const qx2dLine<T>&, std::vector<qxTPoint2d<T>>& points);
// Arcs of one circle can share a part of it: then there are no points, but the first part that the first arc
// shares, counter-clockwise. The points are replaced.
template<class T>
bool IntersectArcs(const qx2dArc<T>&, const qx2dArc<T>&, std::vector<qxTPoint2d<T>>& points,
                   misc::qxAutoPointer<qx2dArc<T>>& overlap);
template<class T>
bool IntersectArcSegment(const qx2dArc<T>&, const qx2dLine<T>&, std::vector<qxTPoint2d<T>>& points);
template<class T> // with the border
bool IntersectSegmentBox(const qx2dLine<T>&, const qx2dBoundingBox<T>&, std::vector<qxTPoint2d<T>>& points);
template<class T> // the points are replaced
bool IntersectSegmentCircle(const geoDef::qxTSegment<T, geoDef::qxTAbstractCoordSystem2d<T>>&,
                            const geoDef::qxTCircle<T, geoDef::qxTAbstractCoordSystem2d<T>>&,
                            std::vector<mathdef::qxTVector2<T>>& points);
// Touching within the tolerance counts, and so does a segment within the triangle.
template<class T>
bool TestSegmentTriangle(const qxTPoint2d<T>& corner1, const qxTPoint2d<T>& corner2,
                         const qxTPoint2d<T>& corner3, const qxTPoint2d<T>& start, const qxTPoint2d<T>& end,
                         T tolerance);

// Endless lines with the surfaces of solids.
template<class T> // all points within the radius of a segment
bool IntersectLineCapsule(const qx3dLine<T>&, const qx3dLine<T>& axis, T radius,
                          std::vector<qxTPoint3d<T>>& points);
template<class T> // closed at both ends; its middle is the start of the axis
bool IntersectLineCylinder(const qx3dLine<T>&, const qx3dLine<T>& axis, T radius, T height,
                           std::vector<qxTPoint3d<T>>& points);
template<class T>
bool IntersectLineSphere(const qx3dLine<T>&, const qxTPoint3d<T>& center, T radius,
                         std::vector<qxTPoint3d<T>>& points);
template<class T> // about the z axis, with its centre at the origin
bool IntersectLineTorus(const qx3dLine<T>&, T centerRadius, T tubeRadius, std::vector<qxTPoint3d<T>>& points);

// A line along an endless cylinder lies in it altogether, and is returned by its ends.
template<class T>
WMIntersectionResult<T> IntersectLineCylinder(const qx3dLine<T>&, const qxCylinder<T>&, bool isEndless);
template<class T>
WMIntersectionResult<T> IntersectLineSphere(const qx3dLine<T>&,
                                            const misc::qxAutoPointer<geoDef::qxTAbstractCoordSystem3d<T>>&,
                                            const geoDef::qxTSphereBase<T>&);
template<class T> // a ray that starts within the sphere leaves it only
WMIntersectionResult<T> IntersectRaySphere(const qxTPoint3d<T>& origin, const qxTPoint3d<T>& direction,
                                           const qxTPoint3d<T>& center, T radius);
template<class T> // a line within the plane is returned by its start
WMIntersectionResult<T> IntersectLinePlane(const qx3dLine<T>&, const qxTPlane<T>&);
template<class T> // nothing for a circle within the plane
WMIntersectionResult<T> IntersectCirclePlane(const qxTPoint3d<T>& center, const qxTPoint3d<T>& normal,
                                             T radius, const qxTPlane<T>&);

// These throw when there is no such curve.
template<class T>
geoDef::qxTCircle<T, geoDef::qxTAbstractCoordSystem3d<T>> IntersectPlaneSphere(const qxTPoint3d<T>& center,
                                                                               T radius, const qxTPlane<T>&);
template<class T> // for a plane across the axis, the major radius points towards the given point
geoDef::qxTEllipse<T, geoDef::qxTAbstractCoordSystem3d<T>>
IntersectPlaneCylinder(const qxTPoint3d<T>& axisPoint, const qxTPoint3d<T>& axisDirection, T radius,
                       const qxTPoint3d<T>& planePoint, const qxTPoint3d<T>& planeNormal);

} // namespace cadcam::WMAdapter
