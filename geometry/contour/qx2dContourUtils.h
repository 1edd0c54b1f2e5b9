#pragma once
#include "geometry/core/qx2dGeometry.h"
#include "geometry/core/qxGeometryCopy.h"

// Outlines in other forms.
namespace cadcam::qx2dContourUtils {

// Appends the rectangle around everything in the vector, with a margin.
template<class T> void AddBox(std::vector<qx2dContour<T>>&, T margin);
template<class T> void AddBox(std::vector<qx2dPolyLine<T>>&, T margin);
// The rectangle runs clockwise, up its left side first.
template<class T> void ConvertBox(const qx2dBoundingBox<T>&, qx2dContour<T>&);
template<class T> void ConvertBox(const qx2dBoundingBox<T>&, qx2dPolyLine<T>&);

// Lines only: a single point gives an empty contour.
template<class T> qx2dContour<T> ConvertPolyLineToContour(const qx2dPolyLine<T>&);
// Points that coincide in the other precision are joined.
template<class T, class S> misc::qxAutoPointer<qx2dPolyLine<T>> ConvertPolyLine(const qx2dPolyLine<S>&);
// New elements in one level: points, lines and arcs. ConvertContour may change the precision and makes each
// from its defining numbers, FlattenContour copies them.
template<class T, class S> qx2dContour<T> ConvertContour(const qx2dGeometry<S>&);
template<class T> qx2dContour<T> FlattenContour(const qx2dGeometry<T>&);

template<class T>
std::vector<misc::qxAutoPointer<qx2dGeometry<T>>> CollectArcs(const std::vector<qx2dContour<T>>&);

// Deep copies of all elements.
template<template<class> class Ptr, class T>
std::vector<Ptr<qx2dGeometry<T>>> CopyGeometries(const qx2dContour<T>& contour) {
    std::vector<Ptr<qx2dGeometry<T>>> copies;
    copies.reserve(contour.GetElements().size());
    for (const auto& element : contour.GetElements()) {
        qxGeometryCopy::qx2dGeometryCopyVisitor<T, Ptr> visitor;
        std::as_const(*element).AcceptVisitor(visitor);
        copies.push_back(visitor.GetResult());
    }
    return copies;
}
template<template<class> class Ptr, class T>
std::vector<Ptr<qx2dGeometry<T>>> CopyGeometries(const std::vector<qx2dContour<T>>& contours) {
    std::vector<Ptr<qx2dGeometry<T>>> copies;
    for (const qx2dContour<T>& contour : contours) {
        const auto more = CopyGeometries<Ptr>(contour);
        copies.insert(copies.end(), more.begin(), more.end());
    }
    return copies;
}
template<class Contours> auto CollectGeometries(const Contours& contours) {
    return CopyGeometries<misc::qxAutoPointer>(contours);
}

} // namespace cadcam::qx2dContourUtils
