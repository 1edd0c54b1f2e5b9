/*
 * Translates points, vectors, lines, arcs, boxes, cylinders and spheres into the types of Wild
 * Magic, so that its algorithms can run on them. Points and vectors carry over coordinate by
 * coordinate, and the larger shapes are built on those overloads. The way back exists for points,
 * 2D segments and 2D arcs. FindPoints uses it to run an intersector and collect what it finds in
 * the library's own point type.
 */
#pragma once
#include "geometry/core/geoDef/qxTCoordSystem.h"
#include "geometry/core/qx2dGeometry.h"
#include "geometry/core/qx3dGeometry.h"
#include "geometry/core/qxVectorAngles.h"
#include "geometry/mesh/qx3dShape.h"

#include <Wm5Arc2.h>
#include <Wm5Box2.h>
#include <Wm5Box3.h>
#include <Wm5Cylinder3.h>
#include <Wm5Intersector.h>
#include <Wm5Line2.h>
#include <Wm5Line3.h>
#include <Wm5Segment2.h>
#include <Wm5Segment3.h>
#include <Wm5Sphere3.h>
#include <limits>

// The library's shapes as those of Wild Magic. Only its adapters include this.
namespace cadcam::WMAdapter {

template<class T> Wm5::Vector2<T> Convert(const qxTPoint2d<T>& p) {
    return {p.x, p.y};
}
template<class T> Wm5::Vector3<T> Convert(const qxTPoint3d<T>& p) {
    return {p.x, p.y, p.z};
}
template<class T> qxTPoint2d<T> Convert(const Wm5::Vector2<T>& v) {
    return {v.X(), v.Y()};
}
template<class T> qxTPoint3d<T> Convert(const Wm5::Vector3<T>& v) {
    return {v.X(), v.Y(), v.Z()};
}
template<class T> Wm5::Vector2<T> Convert(const mathdef::qxTVector2<T>& v) {
    return {v.x(), v.y()};
}
template<class T> Wm5::Vector3<T> Convert(const mathdef::qxTVector3<T>& v) {
    return {v.x(), v.y(), v.z()};
}

// A line can become a bounded segment or an endless line, and overloads can't differ in their
// return type alone, hence the names ToSegment and ToLine.
template<class T> Wm5::Segment2<T> ToSegment(const qx2dLine<T>& line) {
    return {Convert(line.GetStartPoint()), Convert(line.GetEndPoint())};
}
template<class T> Wm5::Segment3<T> ToSegment(const qx3dLine<T>& line) {
    return {Convert(line.GetStartPoint()), Convert(line.GetEndPoint())};
}
// Through the line's start. One without a length throws.
template<class T> Wm5::Line3<T> ToLine(const qx3dLine<T>& line) {
    // Wild Magic expects a unit direction, so that parameters along the line are distances.
    return {Convert(line.GetStartPoint()),
            Convert((line.GetEndPoint() - line.GetStartPoint()).GetNormalized())};
}
// Through the middle of the line.
template<class T> Wm5::Line2<T> ToLine(const qx2dLine<T>& line) {
    const Wm5::Segment2<T> segment = ToSegment(line);
    return {segment.Center, segment.Direction};
}
template<class T> qx2dLine<T> Convert(const Wm5::Segment2<T>& segment) {
    return {Convert(segment.P0), Convert(segment.P1)};
}

// Arcs of Wild Magic always run counter-clockwise.
template<class T> Wm5::Arc2<T> Convert(const qx2dArc<T>& arc) {
    const auto start = Convert(arc.GetStartPoint()), end = Convert(arc.GetEndPoint());
    // Swapping the ends of a clockwise arc covers the same points: from 90 down to 0 degrees
    // becomes from 0 up to 90. The sense of turning is lost, so converting back gives a
    // counter-clockwise arc.
    const bool isClockwise = arc.IsClockwise();
    return {Convert(arc.GetCenter()), arc.GetRadius(), isClockwise ? end : start, isClockwise ? start : end};
}
template<class T> qx2dArc<T> Convert(const Wm5::Arc2<T>& arc) { // without a sweep when its ends coincide
    const qxTPoint2d<T> center = Convert(arc.Center);
    const qxTPoint2d<T> toStart = (Convert(arc.End0) - center).GetNormalized(),
                        toEnd = (Convert(arc.End1) - center).GetNormalized();
    // For a small angle d in radians the dot product is about 1 - d * d / 2, so ends less than
    // about sqrt(2 * Eps) apart count as coinciding.
    const bool hasSweep = std::abs(Dot(toStart, toEnd) - 1) > qxTraits<T>::Eps;
    // Clockwise from end to start is the same angle as counter-clockwise from start to end: with
    // these at 0 and 90 degrees the sweep is 90.
    return {center, arc.Radius, GetDirectionAngleDeg(toStart),
            hasSweep ? GetClockwiseAngleDeg(toEnd, toStart) : T(0)};
}

template<class T> Wm5::Box2<T> Convert(const qx2dBoundingBox<T>& box) { // an empty one throws
    // Wild Magic takes the centre and half the size along each axis: a box from (0, 0) to (4, 2)
    // gives (2, 1) with extents 2 and 1.
    const qxTPoint2d<T> half = box.GetSize() / T(2);
    return {Convert(box.min + half), Wm5::Vector2<T>::UNIT_X, Wm5::Vector2<T>::UNIT_Y, half.x, half.y};
}
template<class T> Wm5::Box3<T> Convert(const qx3dBoundingBox<T>& box) { // an empty one throws
    const qxTPoint3d<T> half = box.GetSize() / T(2);
    return {Convert(box.min + half),
            Wm5::Vector3<T>::UNIT_X,
            Wm5::Vector3<T>::UNIT_Y,
            Wm5::Vector3<T>::UNIT_Z,
            half.x,
            half.y,
            half.z};
}

// One without a height throws, though endless, as it has no direction.
template<class T> Wm5::Cylinder3<T> Convert(const qxCylinder<T>& cylinder, bool isEndless) {
    const qxTPoint3d<T> center1 = cylinder.GetCenter1()->GetPoint(),
                        center2 = cylinder.GetCenter2()->GetPoint(), axis = center2 - center1;
    // The height spreads evenly to both sides of the axis origin, so that has to be the middle
    // between the two centres.
    return {{Convert((center1 + center2) / T(2)), Convert(axis.GetNormalized())},
            cylinder.GetRadius(),
            isEndless ? T(std::numeric_limits<float>::max()) : axis.Length()};
}
template<class T>
Wm5::Sphere3<T> Convert(const misc::qxAutoPointer<geoDef::qxTAbstractCoordSystem3d<T>>& system, T radius) {
    return {Convert(system->GetOrigin()), radius};
}

// Appends the points that an intersector finds.
template<class Intersector, class Point>
bool FindPoints(Intersector&& intersector, std::vector<Point>& points) {
    if (!intersector.Find()) return false;
    // Types after IT_SEGMENT, such as a ray or a line, can't be given by a few points. The check
    // comes before the first point is appended, so a throw leaves the list as it was.
    if (intersector.GetIntersectionType() > int(Wm5::Intersector<double, Wm5::Vector3<double>>::IT_SEGMENT))
        throw misc::qxException(0, "Internal Error : Invalid intersection type!!!");
    for (int i = 0; i < intersector.GetQuantity(); ++i) points.push_back(Convert(intersector.GetPoint(i)));
    return true;
}

} // namespace cadcam::WMAdapter
