#pragma once
#include "geometry/contour/qxScaleCalculator.h"

#include <algorithm>
#include <concepts>

// Tolerances that grow with the coordinates, as their rounding does.
namespace cadcam {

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
    T scale = 0;
    for (const qx2dPolyLine<T>& polyLine : polyLines)
        if (const auto& box = polyLine.GetBoundingBox(); box.IsInitialized())
            scale = std::max(
                {scale, std::abs(box.min.x), std::abs(box.min.y), std::abs(box.max.x), std::abs(box.max.y)});
    return GetScaledTolerance(scale);
}

} // namespace cadcam
