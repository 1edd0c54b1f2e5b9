#pragma once
#include "collision/primitives/qxPrimitiveVector.h"

#include <optional>

namespace cc {

// The point about which a tool's profile tilts: the lower edge of its lowest solid, or the centre of its arc.
// Of equally low ones the last counts. x is the radius and y the height.
class qxToolRotationCenterFinder {
public:
    // Throws for meshes.
    void Add(const qxCollPrimitiveGeo&);
    // Nothing when there were only lenses.
    const std::optional<cadcam::qxTPoint2d<double>>& GetCenter() const { return mCenter; }

private:
    std::optional<cadcam::qxTPoint2d<double>> mCenter;
    double mLowestBottom = 0;
};

} // namespace cc
