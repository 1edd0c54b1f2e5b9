#pragma once
#include "collision/contact/Konus.h"

namespace prof {

// A cylinder about the axis, from height z0 to z0 + h: hoch is higher than wide, flach is not. Each throws
// WerkzeugFehler for the measures of the other.
class Zylinder_hoch : public Konus {
public:
    Zylinder_hoch(double h, double r, double z0) : Konus(h, r, r, z0, Flank::Upright, true) {}
};
class Zylinder_flach : public Konus {
public:
    Zylinder_flach(double h, double r, double z0) : Konus(h, r, r, z0, Flank::Upright, false) {}
};

} // namespace prof
