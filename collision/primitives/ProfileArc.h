#pragma once
#include "collision/primitives/qxCollSolids.h"
#include "collision/primitives/qxCollTruncated.h"

namespace cc {

class qxPrimitiveVector;

// The side of a round solid: the outer half of a circle, between two heights.
struct ProfileArc {
    double centerRadius, centerHeight, radius;
    double bottom, top;

    double GetRadiusAt(double height) const;
    // Ends it where it meets the axis. False when nothing is left.
    bool TrimToAxis();
    // Makes a solid of it, unless nothing is left.
    void AddTo(qxPrimitiveVector&, std::uint32_t offsetType);
};

ProfileArc GetProfileArc(const qxCollSphere&);
ProfileArc GetProfileArc(const qxCollTorus&);
ProfileArc GetProfileArc(const qxCollBarrel&);
ProfileArc GetProfileArc(const qxCollBarrelAdvanced&);
ProfileArc GetProfileArc(const qxCollTruncatedSphere&);
ProfileArc GetProfileArc(const qxCollTruncatedTorus&);
ProfileArc GetProfileArc(const qxCollTruncatedBarrel&);
ProfileArc GetProfileArc(const qxCollTruncatedBarrelAdvanced&);

} // namespace cc
