#pragma once
#include "geometry/core/qx2dGeometry.h"

// Offsets whose corners are sharp instead of round, where that isn't too far out and cuts into nothing.
namespace cadcam {

template<class T> struct qxSharpCornerLimits {
    T extensionLength; // how far a corner may reach beyond the arc that it replaces
    // Corners between these angles, in degrees, may reach a thousand times as far first.
    T startAngle = 5, endAngle = 179;
};

// Elsewhere the corner becomes a flatter arc that reaches as far as it may, or the arc stays.
template<class T>
std::vector<qx2dContour<T>> SharpCornersOffsetContourOutside(const std::vector<qx2dContour<T>>& contours,
                                                             T distance, const qxSharpCornerLimits<T>&);
// The corners also keep that clearance from the input.
template<class T>
std::vector<qx2dContour<T>> SharpCornersOffsetContourLeft(const std::vector<qx2dContour<T>>& contours,
                                                          T distance, const qxSharpCornerLimits<T>&,
                                                          T clearance);
// In any outlines: corners are the arcs of the radius that turn that way.
template<class T>
std::vector<qx2dContour<T>> ReplaceArcsWithSharpCorners(const std::vector<qx2dContour<T>>& contours, T radius,
                                                        bool areClockwise, const qxSharpCornerLimits<T>&);

} // namespace cadcam
