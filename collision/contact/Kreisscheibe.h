#pragma once
#include "collision/contact/RoundedDisc.h"

namespace prof {

// A flat disc about the axis, which closes a slice of a profile or the hollow of a tool. It has no inside:
// its distances are never negative, and a motion can carry it through an obstacle.
class Kreisscheibe : public RoundedDisc {
public:
    Kreisscheibe(double radius, double height) : RoundedDisc(radius, 0, height) {}

    [[noreturn]] double RadiusAt(double z) const override; // a disc can't be sliced: throws WerkzeugFehler
    int PointTranslationInterval(const Punkt& q, const Vec3& d, double iv[2]) const override;
    int SurfaceSide(const Vec3& p, const Vec3& v, const Vec3& d, int contactSign) const override;
};

} // namespace prof
