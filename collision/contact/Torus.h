#pragma once
#include "collision/contact/RoundedDisc.h"

namespace prof {

// The solid of a torus tip: a ring of radius R and tube radius r, filled to its two flat faces of radius R at
// heights z0 and ztop. Throws WerkzeugFehler for a tube radius below 1e-9.
class Torus : public RoundedDisc {
public:
    const double z0, ztop;

    Torus(double R, double r, double z0);

    double RadiusAt(double z) const override;
    int PointTranslationInterval(const Punkt& q, const Vec3& d, double iv[2]) const override;
    int SurfaceSide(const Vec3& p, const Vec3& v, const Vec3& d, int contactSign) const override;
};

} // namespace prof
