#pragma once
#include "geometry/core/qxTPoint.h"

namespace cadcam {

// How moves and what belongs to them are told apart. Not a number is near nothing.
inline bool AreNear(double a, double b) {
    return std::abs(a - b) <= qxTraits<double>::Eps;
}

} // namespace cadcam
