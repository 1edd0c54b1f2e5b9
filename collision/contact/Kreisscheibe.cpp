#include "collision/contact/Kreisscheibe.h"

#include "collision/contact/ProfErrors.h"
#include "collision/contact/Punkt.h"

#include <algorithm>

namespace prof {

namespace {
constexpr double kTolerance = 1e-9;
} // namespace

double Kreisscheibe::RadiusAt(double) const {
    throw WerkzeugFehler();
}

int Kreisscheibe::PointTranslationInterval(const Punkt& q, const Vec3& d, double iv[2]) const {
    const Vec3& p = q.p;
    const double above = p.z - zc;
    if (std::abs(d.z) >= kTolerance) {
        iv[0] = iv[1] = above / d.z;
        return len2(p - iv[0] * d) <= R ? 2 : 0;
    }
    if (std::abs(above) > kTolerance) return 0;
    const int count = quadsolve(dot2(d, d), -2 * dot2(p, d), dot2(p, p) - R * R, iv);
    if (count == 3) throw WerkzeugFehler();
    if (count == 1) iv[1] = iv[0];
    return count == 0 ? 0 : 2;
}

int Kreisscheibe::SurfaceSide(const Vec3& p, const Vec3& v, const Vec3& d, int contactSign) const {
    if (std::abs(d.z) < kTolerance) { // it slides in its plane, which an obstacle may only touch here
        if (std::abs(v.z) >= kTolerance) return 1;
        Vec3 outwards{p.x, p.y, 0};
        norm3(outwards);
        return SideOfNormal(v, outwards);
    }
    // The side of the disc that the obstacle comes from, at its entry, or leaves to.
    const double side = contactSign * d.z < 0 ? -1 : 1;
    if (len2(p) < R - kTolerance) return std::abs(v.z) < kTolerance ? 0 : side * v.z > 0 ? 1 : -1;
    // Seen along the motion, v leads past the rim or over the disc.
    return std::max(SideOfNormal(v - (v.z / d.z) * d, {p.x, p.y, 0}), SideOfNormal(v, {0, 0, side}));
}

} // namespace prof
