#pragma once
#include "geometry/contour/qxGeometryEvaluator.h"

#include <utility>

// When one end of a nearly full arc moves, a single new arc tilts the whole circle, and its far side moves by
// many times as much. Cut in the middle, only the half beside that end has to follow.
namespace cadcam {

template<class T> bool IsNearlyFullArc(const qx2dArc<T>& arc) {
    constexpr T longestToFit = 300; // degrees
    const T turn = std::abs(arc.GetSweepAngle());
    return turn > longestToFit && turn != 360;
}

template<class T> std::pair<qx2dArc<T>, qx2dArc<T>> HalveArc(const qx2dArc<T>& arc) {
    const qxTPoint2d<T> middle = qxGeometryEvaluator::GetPointFromParameter(arc, T(0.5));
    return {qx2dArc<T>(arc.GetCenter(), arc.GetStartPoint(), middle, arc.IsClockwise()),
            qx2dArc<T>(arc.GetCenter(), middle, arc.GetEndPoint(), arc.IsClockwise())};
}

} // namespace cadcam
