#include "collision/contact/Linse.h"

#include "collision/contact/ProfErrors.h"

#include <algorithm>

namespace prof {

namespace {

constexpr double kTolerance = 1e-9;

// How far the arcs' centres are from the height of the rim, for arcs that are as wide as this together.
double CentreOffset(double thickness, double width) {
    return std::max((width * width - thickness * thickness) / (4 * thickness), 0.0);
}

} // namespace

LensProfile::LensProfile(double a, double b, double rf, double z0)
    : a(a), b(b), rf(std::max(rf, 0.0)), z0(z0), zm(z0 + a / 2), z1(z0 + a),
      offset(CentreOffset(a, b - 2 * this->rf)), R(a / 2 + offset) {
    if (!(a >= kTolerance)) throw WerkzeugFehler();
    boundRadius = std::max({std::hypot(b / 2, zm), std::hypot(this->rf, z0), std::hypot(this->rf, z1),
                            ReachOfArc(Centre(true)), ReachOfArc(Centre(false))});
}

Linse::Linse(double a, double b, double z0) : LensProfile(a, b, 0, z0) {
    if (!(a <= b)) throw WerkzeugFehler();
}

Linse_flach::Linse_flach(double a, double b, double rf, double z0) : LensProfile(a, b, rf, z0) {
    if (!(rf >= -kTolerance && 2 * rf + a - kTolerance <= b)) throw WerkzeugFehler();
}

double LensProfile::RadiusAt(double z) const {
    if (z < z0 || z > z1) return 0;
    if (z == zm) return b / 2;
    const double rise = z - Centre(z > zm).z;
    return rf + std::sqrt(std::max(R * R - rise * rise, 0.0));
}

// Beyond the normals of both arcs at the rim. The halves of the lens are images of each other.
bool LensProfile::IsNearestToRim(const MeridianPoint& p) const {
    return (b / 2 - rf) * (std::abs(p.z - zm) + offset) < offset * (p.r - rf);
}

NearestSide LensProfile::SideNearestTo(const MeridianPoint& p, double atRim) const {
    const double over = std::max(p.r - rf, 0.0);
    const MeridianPoint fromRim{p.r - b / 2, p.z - zm};
    const double rimDistance = std::hypot(fromRim.r, fromRim.z);
    const bool onRim = rimDistance <= atRim;
    if (onRim || (std::abs(p.z - zm) < kTolerance && p.r < b / 2)) {
        if (over <= kTolerance) return {NearestSide::Deepest, -a / 2, {}};
        const double length = std::hypot(over, offset);
        return {NearestSide::Ridge,
                onRim ? 0 : std::min(length - R, 0.0),
                {over / length, offset / length},
                {over / length, -offset / length}};
    }
    if (IsNearestToRim(p))
        return {NearestSide::Single, rimDistance, {fromRim.r / rimDistance, fromRim.z / rimDistance}};
    // An arc and its face are all the points as far from a level disc.
    const double rise = p.z - Centre(p.z > zm).z, length = std::hypot(over, rise);
    return {NearestSide::Single, length - R, {over / length, rise / length}};
}

double LensProfile::HeightOfNearest(const AxialLine& line) const {
    const double r = RadialDistanceAt(line, zm), over = r - rf;
    if (over <= kTolerance) return zm;
    if (r <= b / 2 + kTolerance) {
        // Through the disc of the rim: up or down it may get deeper, as seen from the centre of an arc.
        const double outwards = over * line.a * (zm - line.zc) / r;
        if (std::abs(outwards) <= offset) return zm;
        return HeightNearestTo(Centre(outwards < 0), line);
    }
    const double z = HeightNearestTo({b / 2, zm}, line);
    return IsNearestToRim({RadialDistanceAt(line, z), z}) ? z : HeightNearestTo(Centre(z > zm), line);
}

MeridianPoint LensProfile::Farthest(const MeridianPoint& direction) const {
    const bool upper = direction.z > 0;
    const MeridianPoint centre = Centre(upper);
    const MeridianPoint p{centre.r + R * direction.r, centre.z + R * direction.z};
    return upper == (p.z > zm) ? p : MeridianPoint{b / 2, zm};
}

} // namespace prof
