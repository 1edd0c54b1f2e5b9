/*
 * Each overload reduces its input to one largest measure and hands it to the first, which
 * multiplies it by a fixed multiple of the type's Eps. The result is purely proportional and has
 * no lower limit, so a measure of 0 gives a tolerance of 0.
 */
#pragma once
#include "geometry/contour/qxScaleCalculator.h"
#include "geometry/core/qxGeometryUtils.h"

#include <algorithm>
#include <concepts>

// Tolerances that grow with the coordinates, as their rounding does.
namespace cadcam {

// The constraint admits plain numbers only, which leaves elements and vectors to the overloads
// below.
template<std::floating_point T> T GetScaledTolerance(const T& largestCoordinate) {
    return largestCoordinate * qxTraits<T>::Eps * 10000;
}
template<class T> T GetScaledTolerance(const qx2dGeometry<T>& element) {
    return GetScaledTolerance(qxScaleCalculator::Calculate(element));
}
// Of all together; nothing gives 0.
template<class T> T GetScaledTolerance(const std::vector<qx2dContour<T>>& contours) {
    T scale = 0;
    for (const qx2dContour<T>& contour : contours)
        for (const auto& element : contour.GetElements())
            scale = std::max(scale, qxScaleCalculator::Calculate(std::as_const(*element)));
    return GetScaledTolerance(scale);
}
template<class T> T GetScaledTolerance(const std::vector<qx2dPolyLine<T>>& polyLines) {
    qx2dBoundingBox<T> box;
    for (const qx2dPolyLine<T>& polyLine : polyLines) box.Add(polyLine.GetBoundingBox());
    // A box to which nothing was added has no coordinates to measure.
    return GetScaledTolerance(box.IsInitialized() ? qxGeometryUtils::LargestCoordinate(box) : T(0));
}

} // namespace cadcam
