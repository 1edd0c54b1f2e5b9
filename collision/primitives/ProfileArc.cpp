/*
 * Describes the round profile of spheres, tori and barrels, whole or truncated, as one circular
 * arc beside the axis. The overloads translate the measures of a solid into absolute heights and a
 * signed center radius. AddTo then trims the arc to the part that has a usable radius and hands it
 * to a list as a truncated solid.
 */
#include "collision/primitives/ProfileArc.h"

#include "collision/primitives/qxPrimitiveVector.h"

#include <cmath>

namespace cc {

namespace {

ProfileArc MakeArc(const qxCollPrimitiveGeo& primitive, double centerRadius, double centerHeight,
                   double radius) {
    return {centerRadius, centerHeight, radius, primitive.GetBottomZ(), primitive.GetTopZ()};
}

} // namespace

double ProfileArc::GetRadiusAt(double height) const {
    const double rise = height - centerHeight;
    // The outer side of the circle counts: center radius 10, radius 5 and rise 3 give 14. Heights
    // beyond the circle give the center radius, as the root is kept from going negative.
    return centerRadius + std::sqrt(std::max(0.0, radius * radius - rise * rise));
}

bool ProfileArc::TrimToAxis() {
    constexpr double SmallestRadius = 1e-5, SmallestHeight = 1e-9;
    // This is how far the profile must stand out from its center to reach the smallest radius. It
    // is 0 unless the center lies almost on the axis or beyond it.
    const double inner = std::max(0.0, SmallestRadius - centerRadius);
    if (radius <= inner + SmallestHeight) return false;
    // With a center radius of -3 and a radius of 5, about 4 remains above and below the center.
    // The check before keeps the root real.
    const double reach = std::sqrt(radius * radius - inner * inner);
    bottom = std::max(bottom, centerHeight - reach);
    top = std::min(top, centerHeight + reach);
    return top - bottom > SmallestHeight;
}

void ProfileArc::AddTo(qxPrimitiveVector& list, std::uint32_t offsetType) {
    if (!TrimToAxis()) return;
    const double lowest = centerHeight - radius;
    // The bottom is passed as an absolute height, the two cuts as heights over the lowest point of
    // the whole circle. A center at 7 with radius 5, cut at 4 and 10, gives 2 and 8.
    list.AddTruncatedTorusSphereOrBarrel(centerRadius + radius, radius, bottom, bottom - lowest, top - lowest,
                                         offsetType);
}

ProfileArc GetProfileArc(const qxCollSphere& sphere) {
    return MakeArc(sphere, 0, sphere.GetBottomZ() + sphere.GetRadius(), sphere.GetRadius());
}

ProfileArc GetProfileArc(const qxCollTorus& torus) {
    return MakeArc(torus, torus.GetCenterRadius(), torus.GetBottomZ() + torus.GetTubeRadius(),
                   torus.GetTubeRadius());
}

ProfileArc GetProfileArc(const qxCollBarrel& barrel) {
    // The center of a barrel's arc lies across the axis, hence the negative radius.
    return MakeArc(barrel, -barrel.GetCenterOffset(), barrel.GetBottomZ() + barrel.GetArcCenterHeight(),
                   barrel.GetProfileRadius());
}

ProfileArc GetProfileArc(const qxCollBarrelAdvanced& barrel) {
    return MakeArc(barrel, barrel.GetCenterRadius(), barrel.GetBottomZ() + barrel.GetCenterHeight(),
                   barrel.GetProfileRadius());
}

ProfileArc GetProfileArc(const qxCollTruncatedSphere& sphere) {
    // The center is measured from the bottom of the whole sphere, while MakeArc takes the limits
    // from the truncated one.
    return MakeArc(sphere, 0, sphere.GetWholeBottomZ() + sphere.GetRadius(), sphere.GetRadius());
}

ProfileArc GetProfileArc(const qxCollTruncatedTorus& torus) {
    return MakeArc(torus, torus.GetCenterRadius(), torus.GetWholeBottomZ() + torus.GetTubeRadius(),
                   torus.GetTubeRadius());
}

ProfileArc GetProfileArc(const qxCollTruncatedBarrel& barrel) {
    // The largest radius is the profile radius less the offset, so a largest radius of 2 and an
    // offset of 3 give back 5.
    return MakeArc(barrel, -barrel.GetCenterOffset(), barrel.GetWholeBottomZ() + barrel.GetArcCenterHeight(),
                   barrel.GetLargestRadius() + barrel.GetCenterOffset());
}

ProfileArc GetProfileArc(const qxCollTruncatedBarrelAdvanced& barrel) {
    return MakeArc(barrel, barrel.GetCenterRadius(), barrel.GetWholeBottomZ() + barrel.GetCenterHeight(),
                   barrel.GetLargestRadius() - barrel.GetCenterRadius());
}

} // namespace cc
