/*
 * Intersects lines, rays and circles with solids and planes, and planes with spheres and
 * cylinders. Lines and rays against solids go through a Wild Magic intersector and FindPoints,
 * while everything with a plane is solved here from signed distances along the normal. A plane is
 * the set of points whose dot product with its normal equals its offset, and the formulas that
 * take a qxTPlane need that normal to have unit length. Results are a yes or no with points, a
 * WMIntersectionResult, or a curve, with an exception where no such curve exists.
 */
#include "geometry/utilities/PrimitiveIntersections.h"
#include "geometry/utilities/WMConversion.h"

#include <Wm5IntrLine3Capsule3.h>
#include <Wm5IntrLine3Cylinder3.h>
#include <Wm5IntrLine3Sphere3.h>
#include <Wm5IntrLine3Torus3.h>
#include <Wm5IntrRay3Sphere3.h>

namespace cadcam::WMAdapter {
namespace {

template<class T> constexpr T Eps = qxTraits<T>::Eps;

template<class T> mathdef::qxTVector3<T> ToVector(const qxTPoint3d<T>& p) {
    return {p.x, p.y, p.z};
}

template<class T> WMIntersectionResult<T> MakeResult(std::vector<qxTPoint3d<T>> points) {
    // The kind is the number of points, 0 for a miss. It has to be read before the vector is moved
    // away.
    const auto kind = std::int32_t(points.size());
    return {kind, std::move(points)};
}

} // namespace

template<class T>
bool IntersectLineCapsule(const qx3dLine<T>& line, const qx3dLine<T>& axis, T radius,
                          std::vector<qxTPoint3d<T>>& points) {
    // The axis goes in as a segment, so its two ends bound the capsule. The cylinder below takes
    // its axis as a line and its length from height.
    return FindPoints(Wm5::IntrLine3Capsule3<T>(ToLine(line), {ToSegment(axis), radius}), points);
}

template<class T>
bool IntersectLineCylinder(const qx3dLine<T>& line, const qx3dLine<T>& axis, T radius, T height,
                           std::vector<qxTPoint3d<T>>& points) {
    return FindPoints(Wm5::IntrLine3Cylinder3<T>(ToLine(line), {ToLine(axis), radius, height}), points);
}

template<class T>
bool IntersectLineSphere(const qx3dLine<T>& line, const qxTPoint3d<T>& center, T radius,
                         std::vector<qxTPoint3d<T>>& points) {
    return FindPoints(Wm5::IntrLine3Sphere3<T>(ToLine(line), {Convert(center), radius}), points);
}

template<class T>
bool IntersectLineTorus(const qx3dLine<T>& line, T centerRadius, T tubeRadius,
                        std::vector<qxTPoint3d<T>>& points) {
    return FindPoints(Wm5::IntrLine3Torus3<T>(ToLine(line), {centerRadius, tubeRadius}), points);
}

template<class T>
WMIntersectionResult<T> IntersectLineCylinder(const qx3dLine<T>& line, const qxCylinder<T>& cylinder,
                                              bool isEndless) {
    const Wm5::Cylinder3<T> converted = Convert(cylinder, isEndless);
    // Read back from the converted cylinder, so that the parallel test and the intersector work
    // with the same axis.
    const qxTPoint3d<T> middle = Convert(converted.Axis.Origin), axis = Convert(converted.Axis.Direction);
    const qxTPoint3d<T> way = line.GetEndPoint() - line.GetStartPoint();
    // Both directions have unit length, so the length of their cross product is the sine of the
    // angle between them. A parallel line has no separate points on an endless cylinder; on one
    // with ends it can still pierce the caps, which is left to the intersector.
    if (isEndless && Cross(way.GetNormalized(), axis).Length() <= Eps<T>) {
        // Crossing with the unit axis drops the part along it: a start 10 along and 3 beside the
        // axis gives 3. A line on the surface itself still counts as inside.
        const T distance = Cross(line.GetStartPoint() - middle, axis).Length();
        if (distance > cylinder.GetRadius()) return {};
        return {qxLine, {line.GetStartPoint(), line.GetEndPoint()}};
    }
    std::vector<qxTPoint3d<T>> points;
    FindPoints(Wm5::IntrLine3Cylinder3<T>(ToLine(line), converted), points);
    return MakeResult(std::move(points));
}

template<class T>
WMIntersectionResult<T>
IntersectLineSphere(const qx3dLine<T>& line,
                    const misc::qxAutoPointer<geoDef::qxTAbstractCoordSystem3d<T>>& system,
                    const geoDef::qxTSphereBase<T>& sphere) {
    std::vector<qxTPoint3d<T>> points;
    // The sphere geometry contributes only its radius; its place comes from the coordinate system.
    FindPoints(Wm5::IntrLine3Sphere3<T>(ToLine(line), Convert(system, sphere.GetRadius())), points);
    return MakeResult(std::move(points));
}

template<class T>
WMIntersectionResult<T> IntersectRaySphere(const qxTPoint3d<T>& origin, const qxTPoint3d<T>& direction,
                                           const qxTPoint3d<T>& center, T radius) {
    std::vector<qxTPoint3d<T>> points;
    // Wild Magic expects unit directions, so the caller may pass one of any length but zero.
    FindPoints(Wm5::IntrRay3Sphere3<T>({Convert(origin), Convert(direction.GetNormalized())},
                                       {Convert(center), radius}),
               points);
    return MakeResult(std::move(points));
}

template<class T>
WMIntersectionResult<T> IntersectLinePlane(const qx3dLine<T>& line, const qxTPlane<T>& plane) {
    const qxTPoint3d<T> start = line.GetStartPoint(), way = (line.GetEndPoint() - start).GetNormalized();
    // The height is the start's signed distance from the plane, and rise is how much of it one
    // unit of way gains. For the plane z = 2 and a line from z = 5 straight down, height is 3 and
    // rise is -1, so the point lies 3 units along the way, at z = 2.
    const T height = Dot(plane.normal, start) - plane.offset, rise = Dot(plane.normal, way);
    // This test must precede the division. The point may lie beyond either end, as the line is
    // endless.
    if (std::abs(rise) > Eps<T>) return {qxPoints, {start - height / rise * way}};
    if (std::abs(height) > Eps<T>) return {};
    return {qxLine, {start}};
}

template<class T>
WMIntersectionResult<T> IntersectCirclePlane(const qxTPoint3d<T>& center, const qxTPoint3d<T>& normal,
                                             T radius, const qxTPlane<T>& plane) {
    // The steepest way to the plane within the circle's own.
    const qxTPoint3d<T> upright = normal.GetNormalized();
    // Taking away the part along the circle's normal leaves a vector in the circle's plane. Its
    // length is the sine of the angle between the two planes.
    const qxTPoint3d<T> steepest = plane.normal - Dot(plane.normal, upright) * upright;
    const T sine = steepest.Length();
    // Parallel planes have no steepest direction, and the divisions by sine below need this exit.
    if (sine <= Eps<T>) return {};
    // One unit along the steepest way climbs only by sine, so the height is divided by it to get
    // the signed distance inside the circle's plane.
    const T distance = (plane.offset - Dot(plane.normal, center)) / sine;
    if (std::abs(distance) > radius) return {};
    // The vector steepest has length sine, hence the second division to make it a unit step.
    const qxTPoint3d<T> middle = center + distance / sine * steepest;
    // Half the chord by Pythagoras: radius 5 and distance 3 give 4. The check against the radius
    // above keeps the root from going negative.
    const T halfChord = std::sqrt(radius * radius - distance * distance);
    // A circle that just touches the plane gives one point, not two nearly equal ones.
    if (halfChord <= Eps<T>) return {qxPoints, {middle}};
    // The two factors are perpendicular, so their product also has length sine; dividing by it
    // makes along exactly half a chord long.
    const qxTPoint3d<T> along = halfChord / sine * Cross(upright, steepest);
    return {qxPoints, {middle - along, middle + along}};
}

template<class T>
geoDef::qxTCircle<T, geoDef::qxTAbstractCoordSystem3d<T>>
IntersectPlaneSphere(const qxTPoint3d<T>& center, T radius, const qxTPlane<T>& plane) {
    const T distance = plane.offset - Dot(plane.normal, center);
    // A sphere that only touches the plane throws too, as its circle would have no radius. Written
    // as a negation, the test also catches values that are not numbers.
    if (!(std::abs(distance) < radius)) throw misc::qxException(0, "Sphere to plane intersection error");
    return {ToVector(center + distance * plane.normal), std::sqrt(radius * radius - distance * distance),
            ToVector(plane.normal)};
}

template<class T>
geoDef::qxTEllipse<T, geoDef::qxTAbstractCoordSystem3d<T>>
IntersectPlaneCylinder(const qxTPoint3d<T>& axisPoint, const qxTPoint3d<T>& axisDirection, T radius,
                       const qxTPoint3d<T>& planePoint, const qxTPoint3d<T>& planeNormal) {
    const qxTPoint3d<T> axis = axisDirection.GetNormalized(), normal = planeNormal.GetNormalized();
    const T cosine = std::abs(Dot(axis, normal));
    // A plane along the axis cuts the cylinder in straight lines or not at all, and the divisions
    // below need a cosine above zero.
    if (cosine <= Eps<T>) throw misc::qxException(0, "Cylinder to plane intersection error");
    // The centre is where the axis pierces the plane. The quotient keeps the sign of the dot
    // product, so it does not matter which way either direction points.
    const qxTPoint3d<T> center = axisPoint + Dot(planePoint - axisPoint, normal) / Dot(axis, normal) * axis;
    // The major radius climbs along the axis. Across it there is none that does.
    qxTPoint3d<T> major = axis - Dot(axis, normal) * normal;
    if (major.Length() <= Eps<T>) major = planePoint - center;
    // The given point is the centre itself and shows no direction, so one perpendicular to the
    // normal is taken.
    if (major.Length() <= Eps<T>) major = normal.GetOrthogonal();
    major.Normalize();
    major = (major - Dot(major, normal) * normal).GetNormalized(); // a short one was hardly perpendicular
    // The slant stretches the radius in one direction only. With radius 3 and cosine 0.5 the major
    // radius is 6, and the ratio 0.5 brings the minor one back to 3.
    return {ToVector(center), ToVector(radius / cosine * major), cosine, ToVector(normal)};
}

// IntersectLineCylinder and IntersectLineSphere appear twice because each has two overloads; the
// parameter lists tell them apart.
#define QX_INTERSECTIONS_3D(T)                                                                               \
    template bool IntersectLineCapsule(const qx3dLine<T>&, const qx3dLine<T>&, T,                            \
                                       std::vector<qxTPoint3d<T>>&);                                         \
    template bool IntersectLineCylinder(const qx3dLine<T>&, const qx3dLine<T>&, T, T,                        \
                                        std::vector<qxTPoint3d<T>>&);                                        \
    template bool IntersectLineSphere(const qx3dLine<T>&, const qxTPoint3d<T>&, T,                           \
                                      std::vector<qxTPoint3d<T>>&);                                          \
    template bool IntersectLineTorus(const qx3dLine<T>&, T, T, std::vector<qxTPoint3d<T>>&);                 \
    template WMIntersectionResult<T> IntersectLineCylinder(const qx3dLine<T>&, const qxCylinder<T>&, bool);  \
    template WMIntersectionResult<T> IntersectLineSphere(                                                    \
        const qx3dLine<T>&, const misc::qxAutoPointer<geoDef::qxTAbstractCoordSystem3d<T>>&,                 \
        const geoDef::qxTSphereBase<T>&);                                                                    \
    template WMIntersectionResult<T> IntersectRaySphere(const qxTPoint3d<T>&, const qxTPoint3d<T>&,          \
                                                        const qxTPoint3d<T>&, T);                            \
    template WMIntersectionResult<T> IntersectLinePlane(const qx3dLine<T>&, const qxTPlane<T>&);             \
    template WMIntersectionResult<T> IntersectCirclePlane(const qxTPoint3d<T>&, const qxTPoint3d<T>&, T,     \
                                                          const qxTPlane<T>&);                               \
    template geoDef::qxTCircle<T, geoDef::qxTAbstractCoordSystem3d<T>> IntersectPlaneSphere(                 \
        const qxTPoint3d<T>&, T, const qxTPlane<T>&);                                                        \
    template geoDef::qxTEllipse<T, geoDef::qxTAbstractCoordSystem3d<T>> IntersectPlaneCylinder(              \
        const qxTPoint3d<T>&, const qxTPoint3d<T>&, T, const qxTPoint3d<T>&, const qxTPoint3d<T>&);
QX_INTERSECTIONS_3D(float)
QX_INTERSECTIONS_3D(double)

} // namespace cadcam::WMAdapter
