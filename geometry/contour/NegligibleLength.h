#pragma once
#include "geometry/core/qx2dGeometry.h"
#include "geometry/core/qx3dGeometry.h"

// Whether an element is too short to count. The search stops as soon as the length exceeds the tolerance.
namespace cadcam {

template<class T> bool IsGeometryLengthNegligible(const qx2dGeometry<T>& g, T tolerance = qxTraits<T>::Eps) {
    return std::abs(g.GetLength()) <= tolerance;
}
template<class T> bool IsGeometryLengthNegligible(const qx3dGeometry<T>& g, T tolerance = qxTraits<T>::Eps) {
    return std::abs(g.GetLength()) <= tolerance;
}

template<template<class> class Contour, class T>
bool IsContourLengthNegligible(const Contour<T>& contour, T tolerance = qxTraits<T>::Eps) {
    T length = 0;
    for (const auto& element : contour.GetElements()) {
        length += element->GetLength();
        if (!(std::abs(length) <= tolerance)) return false;
    }
    return true;
}

template<template<class> class PolyLine, class T>
bool IsPolyLineLengthNegligible(const PolyLine<T>& polyLine, T tolerance = qxTraits<T>::Eps) {
    const auto& points = polyLine.GetPoints();
    T length = 0;
    for (std::size_t i = 1; i < points.size(); ++i) {
        length += (points[i] - points[i - 1]).Length();
        if (!(std::abs(length) <= tolerance)) return false;
    }
    return true;
}

} // namespace cadcam
