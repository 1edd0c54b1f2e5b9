#pragma once
#include "qxVemoCollisionChecker/include/qxVemoCollisionChecker.h"

#include <algorithm>

// Tools are tested smaller by their tolerance. What was measured to them is made good.
inline void GrowTools(qxVemoCollisionChecker::SpatialInformation& found, double firstTolerance,
                      double secondTolerance) {
    const double growth = firstTolerance + secondTolerance;
    if (!(growth > 0) || !(found.distance > 0)) return;
    const double share = std::min(1.0, found.distance / growth); // they meet between the two
    const qxTPoint3d<double> direction = (found.secondPoint - found.firstPoint) / found.distance;
    found.firstPoint += direction * (firstTolerance * share);
    found.secondPoint -= direction * (secondTolerance * share);
    found.distance -= growth * share;
}
