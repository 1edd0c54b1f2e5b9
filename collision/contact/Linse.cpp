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

LensProfile::LensProfile(double height, double diameter, double flatRadius, double bottomZ)
    : height(height), diameter(diameter), flatRadius(std::max(flatRadius, 0.0)), bottomZ(bottomZ),
      midZ(bottomZ + height / 2), topZ(bottomZ + height),
      offset(CentreOffset(height, diameter - 2 * this->flatRadius)), arcRadius(height / 2 + offset) {
    if (!(height >= kTolerance)) throw WerkzeugFehler();
    boundRadius =
        std::max({std::hypot(diameter / 2, midZ), std::hypot(this->flatRadius, bottomZ),
                  std::hypot(this->flatRadius, topZ), ReachOfArc(Centre(true)), ReachOfArc(Centre(false))});
}

Linse::Linse(double height, double diameter, double bottomZ) : LensProfile(height, diameter, 0, bottomZ) {
    if (!(height <= diameter)) throw WerkzeugFehler();
}

Linse_flach::Linse_flach(double height, double diameter, double flatRadius, double bottomZ)
    : LensProfile(height, diameter, flatRadius, bottomZ) {
    if (!(flatRadius >= -kTolerance && 2 * flatRadius + height - kTolerance <= diameter))
        throw WerkzeugFehler();
}

double LensProfile::RadiusAt(double z) const {
    if (z < bottomZ || z > topZ) return 0;
    if (z == midZ) return diameter / 2;
    const double rise = z - Centre(z > midZ).z;
    return flatRadius + std::sqrt(std::max(arcRadius * arcRadius - rise * rise, 0.0));
}

// Beyond the normals of both arcs at the rim. The halves of the lens are images of each other.
bool LensProfile::IsNearestToRim(const MeridianPoint& p) const {
    return (diameter / 2 - flatRadius) * (std::abs(p.z - midZ) + offset) < offset * (p.r - flatRadius);
}

NearestSide LensProfile::SideNearestTo(const MeridianPoint& p, double atRim) const {
    const double over = std::max(p.r - flatRadius, 0.0);
    const MeridianPoint fromRim{p.r - diameter / 2, p.z - midZ};
    const double rimDistance = std::hypot(fromRim.r, fromRim.z);
    const bool onRim = rimDistance <= atRim;
    if (onRim || (std::abs(p.z - midZ) < kTolerance && p.r < diameter / 2)) {
        if (over <= kTolerance) return {NearestSide::Deepest, -height / 2, {}};
        const double length = std::hypot(over, offset);
        return {NearestSide::Ridge,
                onRim ? 0 : std::min(length - arcRadius, 0.0),
                {over / length, offset / length},
                {over / length, -offset / length}};
    }
    if (IsNearestToRim(p))
        return {NearestSide::Single, rimDistance, {fromRim.r / rimDistance, fromRim.z / rimDistance}};
    // An arc and its face are all the points as far from a level disc.
    const double rise = p.z - Centre(p.z > midZ).z, length = std::hypot(over, rise);
    return {NearestSide::Single, length - arcRadius, {over / length, rise / length}};
}

double LensProfile::HeightOfNearest(const AxialLine& line) const {
    const double r = RadialDistanceAt(line, midZ), over = r - flatRadius;
    if (over <= kTolerance) return midZ;
    if (r <= diameter / 2 + kTolerance) {
        // Through the disc of the rim: up or down it may get deeper, as seen from the centre of an arc.
        const double outwards = over * line.a * (midZ - line.zc) / r;
        if (std::abs(outwards) <= offset) return midZ;
        return HeightNearestTo(Centre(outwards < 0), line);
    }
    const double z = HeightNearestTo({diameter / 2, midZ}, line);
    return IsNearestToRim({RadialDistanceAt(line, z), z}) ? z : HeightNearestTo(Centre(z > midZ), line);
}

MeridianPoint LensProfile::Farthest(const MeridianPoint& direction) const {
    const bool upper = direction.z > 0;
    const MeridianPoint centre = Centre(upper);
    const MeridianPoint p{centre.r + arcRadius * direction.r, centre.z + arcRadius * direction.z};
    return upper == (p.z > midZ) ? p : MeridianPoint{diameter / 2, midZ};
}

} // namespace prof
