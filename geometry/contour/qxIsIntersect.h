/*
 * Declares tests for whether a ray meets an endless line, another ray, polylines or a triangle, as
 * static templates without any state. The 2D tests hand back what they find through their last
 * argument, a point or a growing list of ray parameters, while the triangle test answers with a
 * bare yes or no. The header carries declarations only, and the extern lines at its end promise
 * instantiations for float and double.
 */
#pragma once
#include "geometry/contour/IntersectionRecord.h"
#include "geometry/core/qx2dGeometry.h"

namespace cadcam {

// What a ray hits. Its direction needs no unit length, but a length; parameters count in that length.
struct qxIsIntersect {
    template<class T> using IntersectionPoint = qx2dIntersectionRecord<T>;

    // The infinite line through two points.
    template<class T>
    static bool CheckRayLine(const qxTPoint2d<T>& origin, const qxTPoint2d<T>& direction,
                             const qxTPoint2d<T>& linePoint1, const qxTPoint2d<T>& linePoint2,
                             qxTPoint2d<T>& point);
    // Rays on one line always meet, in the first origin.
    template<class T>
    static bool CheckRays(const qxTPoint2d<T>& origin1, const qxTPoint2d<T>& direction1,
                          const qxTPoint2d<T>& origin2, const qxTPoint2d<T>& direction2,
                          qxTPoint2d<T>& point);
    // A polyline, or a vector of them. Appends where on the ray it is hit, segment by segment.
    template<class T, class PolyLines>
    static bool CheckRayTemplate(const qxTPoint2d<T>& origin, const qxTPoint2d<T>& direction,
                                 const PolyLines& polyLines, std::vector<T>& parameters);
    // Takes the triangle by its three corners. There is no output argument, so a caller that needs
    // the place of the hit has to work it out separately.
    template<class T>
    static bool CheckRayTriangle(const qxTPoint3d<T>& origin, const qxTPoint3d<T>& direction,
                                 const qxTPoint3d<T>& v0, const qxTPoint3d<T>& v1, const qxTPoint3d<T>& v2);
};

// PREFIX goes in front of each entry: with extern the list declares the instantiations, with an
// empty argument the same list would define them. CheckRayTemplate stands twice, for one polyline
// and for a vector of them; another container needs its own entry.
#define QX_IS_INTERSECT(PREFIX, T)                                                                           \
    PREFIX template bool qxIsIntersect::CheckRayLine(const qxTPoint2d<T>&, const qxTPoint2d<T>&,             \
                                                     const qxTPoint2d<T>&, const qxTPoint2d<T>&,             \
                                                     qxTPoint2d<T>&);                                        \
    PREFIX template bool qxIsIntersect::CheckRays(const qxTPoint2d<T>&, const qxTPoint2d<T>&,                \
                                                  const qxTPoint2d<T>&, const qxTPoint2d<T>&,                \
                                                  qxTPoint2d<T>&);                                           \
    PREFIX template bool qxIsIntersect::CheckRayTemplate(const qxTPoint2d<T>&, const qxTPoint2d<T>&,         \
                                                         const qx2dPolyLine<T>&, std::vector<T>&);           \
    PREFIX template bool qxIsIntersect::CheckRayTemplate(                                                    \
        const qxTPoint2d<T>&, const qxTPoint2d<T>&, const std::vector<qx2dPolyLine<T>>&, std::vector<T>&);   \
    PREFIX template bool qxIsIntersect::CheckRayTriangle(const qxTPoint3d<T>&, const qxTPoint3d<T>&,         \
                                                         const qxTPoint3d<T>&, const qxTPoint3d<T>&,         \
                                                         const qxTPoint3d<T>&);
// For a scalar type other than these two the header promises no body to link with.
QX_IS_INTERSECT(extern, float)
QX_IS_INTERSECT(extern, double)

} // namespace cadcam
