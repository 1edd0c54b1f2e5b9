/*
 * Converts coordinates, elements and bounding boxes between plane and space. The small conversions
 * are defined here, while those of arcs, polylines and contours are compiled for float and double
 * in the source file. The traits of an element decide whether it is converted or returned as it
 * is.
 */
#pragma once
#include "geometry/contour/GeometryTraits.h"

// Between the plane and space: down along z, and up to a height. What is there already is copied, so that
// code for both kinds can call either. Contours may hold lines and arcs.
namespace cadcam {

// The unnamed number is ignored. It mirrors the height of Convert2dTo3d, so that both directions
// accept the same arguments.
template<class T> qxTPoint2d<T> Convert3dTo2d(const qxTPoint3d<T>& p, T = 0) {
    return {p.x, p.y};
}
template<class T> qx2dPoint<T> Convert3dTo2d(const qx3dPoint<T>& p, T = 0) {
    return qx2dPoint<T>({p.GetPoint().x, p.GetPoint().y});
}
// A line along z becomes one of zero length, as nothing is checked or removed here.
template<class T> qx2dLine<T> Convert3dTo2d(const qx3dLine<T>& line, T = 0) {
    return {Convert3dTo2d(line.GetStartPoint()), Convert3dTo2d(line.GetEndPoint())};
}
// The arc has to lie level: a tilted one looks like part of an ellipse from above, which a
// circular arc can't represent.
template<class T> qx2dArc<T> Convert3dTo2d(const qx3dArc<T>& levelArc, T = 0);
// Without repeated points.
template<class T> qx2dPolyLine<T> Convert3dTo2d(const qx3dPolyLine<T>&, T = 0);
template<class T> qx2dContour<T> Convert3dTo2d(const qx3dContour<T>&, T = 0);
template<class T> qx2dBoundingBox<T> Convert3dTo2d(const qx3dBoundingBox<T>& box) {
    // A box that isn't initialized has no corners worth converting, so a default box is returned.
    if (!box.IsInitialized()) return {};
    return {Convert3dTo2d(box.min), Convert3dTo2d(box.max)};
}

template<class T> qxTPoint3d<T> Convert2dTo3d(const qxTPoint2d<T>& p, T height = 0) {
    return {p.x, p.y, height};
}
template<class T> qx3dPoint<T> Convert2dTo3d(const qx2dPoint<T>& p, T height = 0) {
    return {p.GetPoint().x, p.GetPoint().y, height};
}
template<class T> qx3dLine<T> Convert2dTo3d(const qx2dLine<T>& line, T height = 0) {
    return {Convert2dTo3d(line.GetStartPoint(), height), Convert2dTo3d(line.GetEndPoint(), height)};
}
// Default heights stand in these declarations alone, since C++ doesn't allow repeating them at the
// definitions.
template<class T> qx3dArc<T> Convert2dTo3d(const qx2dArc<T>&, T height = 0);
template<class T> qx3dPolyLine<T> Convert2dTo3d(const qx2dPolyLine<T>&, T height = 0);
template<class T> qx3dContour<T> Convert2dTo3d(const qx2dContour<T>&, T height = 0); // circles in two halves
// Stands across the line at its start, which the origin of the plane comes to lie on.
template<class T> qx3dPolyLine<T> Convert2dTo3d(const qx2dPolyLine<T>&, const qx3dLine<T>& line);

// The traits decide, so a class derived from the geometry of space counts as well.
template<class E>
concept qxElementOfSpace = std::is_same_v<qxTraitsOf<E>, qx3dTraits<qxScalarOf<E>>>;
// The constraint keeps an element of space that has no conversion of its own from coming back
// unchanged; such a call doesn't compile.
template<class E>
requires(!qxElementOfSpace<E>) E Convert3dTo2d(const E& element, qxScalarOf<E> = 0) {
    return element;
}
// Bare coordinates are not elements and have no traits, which rules out the overload above, so
// they need this one.
template<class T> qxTPoint2d<T> Convert3dTo2d(const qxTPoint2d<T>& p, T = 0) {
    return p;
}
template<qxElementOfSpace E> E Convert2dTo3d(const E& element, qxScalarOf<E> = 0) {
    return element;
}
template<class T> qxTPoint3d<T> Convert2dTo3d(const qxTPoint3d<T>& p, T = 0) {
    return p;
}

#define QX_GEOMETRY_CONVERSION(PREFIX, T)                                                                    \
    PREFIX template qx2dArc<T> Convert3dTo2d(const qx3dArc<T>&, T);                                          \
    PREFIX template qx2dPolyLine<T> Convert3dTo2d(const qx3dPolyLine<T>&, T);                                \
    PREFIX template qx2dContour<T> Convert3dTo2d(const qx3dContour<T>&, T);                                  \
    PREFIX template qx3dArc<T> Convert2dTo3d(const qx2dArc<T>&, T);                                          \
    PREFIX template qx3dPolyLine<T> Convert2dTo3d(const qx2dPolyLine<T>&, T);                                \
    PREFIX template qx3dContour<T> Convert2dTo3d(const qx2dContour<T>&, T);                                  \
    PREFIX template qx3dPolyLine<T> Convert2dTo3d(const qx2dPolyLine<T>&, const qx3dLine<T>&);
QX_GEOMETRY_CONVERSION(extern, float)
QX_GEOMETRY_CONVERSION(extern, double)

} // namespace cadcam
