/*
 * Tests a ray against an endless line, a second ray, polylines and a triangle. In the plane the
 * ray becomes a line from origin to origin + direction, so its parameter counts multiples of
 * direction and a negative one lies behind the origin. The outputs change only on a hit. A
 * direction of almost no length throws in the plane, but gives false for the triangle.
 */
#include "geometry/contour/qxIsIntersect.h"

#include "geometry/contour/LinesIntersection.h"
#include "geometry/contour/PolyLineIntersections.h"

namespace cadcam {
namespace {

// A line needs two distinct points, so a length of exactly Eps is refused as well.
template<class T> void CheckLength(const qxTPoint2d<T>& vector, const char16_t* function) {
    if (vector.Length() <= qxTraits<T>::Eps)
        throw misc::qxException(0, misc::qxstring(function) +
                                       u": qxIsIntersect: Ray direction vector have zero length.");
}

} // namespace

template<class T>
bool qxIsIntersect::CheckRayLine(const qxTPoint2d<T>& origin, const qxTPoint2d<T>& direction,
                                 const qxTPoint2d<T>& linePoint1, const qxTPoint2d<T>& linePoint2,
                                 qxTPoint2d<T>& point) {
    for (const qxTPoint2d<T>& vector : {direction, linePoint2 - linePoint1})
        CheckLength(vector, u"cadcam::qxIsIntersect::CheckRayLine");
    T onRay, onLine;
    // onLine isn't tested, so the hit may lie outside the two given points. From (0, 0) with
    // direction (2, 0), the line through (6, -1) and (6, 1) gives onRay 3 and the point (6, 0).
    if (!CalcLinesIntersectionParameters(qx2dLine<T>(origin, origin + direction),
                                         qx2dLine<T>(linePoint1, linePoint2), onRay, onLine) ||
        onRay < 0)
        return false;
    point = origin + onRay * direction;
    return true;
}

template<class T>
bool qxIsIntersect::CheckRays(const qxTPoint2d<T>& origin1, const qxTPoint2d<T>& direction1,
                              const qxTPoint2d<T>& origin2, const qxTPoint2d<T>& direction2,
                              qxTPoint2d<T>& point) {
    for (const qxTPoint2d<T>& direction : {direction1, direction2})
        CheckLength(direction, u"cadcam::qxIsIntersect::CheckRays");
    T onFirst, onSecond;
    if (!CalcLinesIntersectionParameters(qx2dLine<T>(origin1, origin1 + direction1),
                                         qx2dLine<T>(origin2, origin2 + direction2), onFirst, onSecond) ||
        !(onFirst >= 0 && onSecond >= 0))
        return false;
    point = origin1 + onFirst * direction1;
    return true;
}

template<class T, class PolyLines>
bool qxIsIntersect::CheckRayTemplate(const qxTPoint2d<T>& origin, const qxTPoint2d<T>& direction,
                                     const PolyLines& polyLines, std::vector<T>& parameters) {
    CheckLength(direction, u"`anonymous-namespace'::CheckRayTemplate");
    std::vector<T> onLine;
    AppendRayPolyLineParameters(qx2dLine<T>(origin, origin + direction), polyLines, onLine);
    // Filtering a local list leaves the caller's earlier parameters alone and keeps them out of
    // the return value.
    std::erase_if(onLine, [](T parameter) { return parameter < 0; });
    parameters.insert(parameters.end(), onLine.begin(), onLine.end());
    return !onLine.empty();
}

// By the signs of volumes, so that nothing is divided.
template<class T>
bool qxIsIntersect::CheckRayTriangle(const qxTPoint3d<T>& origin, const qxTPoint3d<T>& direction,
                                     const qxTPoint3d<T>& v0, const qxTPoint3d<T>& v1,
                                     const qxTPoint3d<T>& v2) {
    constexpr T eps = qxTraits<T>::Eps;
    const qxTPoint3d<T> e1 = v1 - v0, e2 = v2 - v0, w = origin - v0, normal = Cross(e1, e2);
    // The weights b1 and b2 stay multiplied by |det|, so their sum is held against |det| instead
    // of 1. For the triangle (0, 0, 0), (1, 0, 0), (0, 1, 0) and a ray from (0.25, 0.25, 1) along
    // (0, 0, -1), det is -1 and both weights are 0.25, a hit.
    const T det = Dot(direction, normal), sign = det < 0 ? -1 : 1;
    if (std::abs(det) <= eps) return false;
    const T b1 = sign * Dot(direction, Cross(w, e2)), b2 = sign * Dot(direction, Cross(e1, w));
    return b1 >= -eps && b2 >= -eps && b1 + b2 <= std::abs(det) + eps && -sign * Dot(w, normal) >= -eps;
}

QX_IS_INTERSECT(, float)
QX_IS_INTERSECT(, double)

} // namespace cadcam
