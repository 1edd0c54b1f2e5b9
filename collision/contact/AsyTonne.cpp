/*
 * Measures distances to a barrel whose side is a circular arc, in a half plane of radius r and
 * height z. The constructor refuses unfit measures and fixes the arc's centre, on which the other
 * methods rest. SideNearestTo and HeightOfNearest compare signed distances to face and side,
 * negative inside, where the larger one belongs to the nearer surface.
 */
#include "collision/contact/AsyTonne.h"

#include "collision/contact/Pegasus.h"
#include "collision/contact/ProfErrors.h"

#include <algorithm>

namespace prof {

namespace {
constexpr double kTolerance = 1e-9;
} // namespace

AsyTonne::AsyTonne(double bottomRadius, double topRadius, double height, double arcRadius, double bottomZ,
                   bool tall)
    : height(height), bottomRadius(bottomRadius), topRadius(topRadius), arcRadius(arcRadius),
      bottomZ(bottomZ), midZ(bottomZ + height / 2), topZ(bottomZ + height) {
    // The negated comparison refuses a NaN too.
    if (!(height >= kTolerance && bottomRadius >= kTolerance && topRadius >= kTolerance))
        throw WerkzeugFehler();
    const double chord = std::hypot(height, topRadius - bottomRadius);
    if (!(chord / 2 <= arcRadius)) throw WerkzeugFehler();
    // Radii of 3, a height of 8, an arc radius of 5 and bottomZ 0 give a chord of 8, fromChord 3
    // and a centre at r 0, z 4.
    const double fromChord = std::sqrt(arcRadius * arcRadius - chord * chord / 4);
    centre = {(bottomRadius + topRadius) / 2 - fromChord * height / chord,
              midZ + fromChord * (topRadius - bottomRadius) / chord};
    if (!(centre.z >= bottomZ - kTolerance && centre.z <= topZ + kTolerance)) throw WerkzeugFehler();
    // RadiusAt takes the outer root of the circle, so no rim may lie on its inner half.
    if (!(centre.r <= std::min(bottomRadius, topRadius) + kTolerance)) throw WerkzeugFehler();

    // A circle that touches both faces and the side has its centre at this radius. At the limit either class
    // will do, since callers compute it for themselves.
    const double play = arcRadius - height / 2, aside = midZ - centre.z;
    // For the barrel with radii of 3, play is 1 and aside 0, so medialRadius is 1: the wide class
    // accepts it, the tall one throws.
    const double medialRadius = centre.r + std::sqrt(std::max(play * play - aside * aside, 0.0));
    if (tall ? medialRadius >= kTolerance : medialRadius < -kTolerance) throw WerkzeugFehler();

    boundRadius =
        std::max({std::hypot(bottomRadius, bottomZ), std::hypot(topRadius, topZ), ReachOfArc(centre)});
}

double AsyTonne::RadiusAt(double z) const {
    if (z < bottomZ || z > topZ) return 0;
    const double rise = z - centre.z;
    return centre.r + std::sqrt(std::max(arcRadius * arcRadius - rise * rise, 0.0));
}

double AsyTonne::SideDistance(const MeridianPoint& p) const {
    // Radii below the centre's count as equal to it; there the distance depends on height alone.
    return std::hypot(std::max(p.r - centre.r, 0.0), p.z - centre.z) - arcRadius;
}

// Between the normals of the arc at its ends.
bool AsyTonne::IsBetweenRims(const MeridianPoint& p) const {
    const double r = p.r - centre.r, z = p.z - centre.z;
    // Two cross products: p must lie above the ray from the centre through the bottom rim and
    // below the one through the top rim.
    return (bottomRadius - centre.r) * z + (centre.z - bottomZ) * r >= 0 &&
           (centre.r - topRadius) * z + (topZ - centre.z) * r >= 0;
}

NearestSide AsyTonne::SideNearestTo(const MeridianPoint& p, double atRim) const {
    const bool top = p.z > midZ;
    const MeridianPoint rim = Rim(top), face{0, top ? 1.0 : -1.0};
    const double toFace = FaceDistance(top, p.z), toSide = SideDistance(p);
    const MeridianPoint side{std::max(p.r - centre.r, 0.0) / (toSide + arcRadius),
                             (p.z - centre.z) / (toSide + arcRadius)};
    const double toRim = std::hypot(p.r - rim.r, p.z - rim.z);
    if (toRim <= atRim) return {NearestSide::Ridge, 0, face, side};

    if (toFace > 0 && p.r > rim.r && !IsBetweenRims(p))
        return {NearestSide::Single, toRim, {(p.r - rim.r) / toRim, (p.z - rim.z) / toRim}};
    if (toFace > kTolerance && p.r <= rim.r) return {NearestSide::Single, toFace, face};
    if (toSide > kTolerance) return {NearestSide::Single, toSide, side};

    // Inside, or touching.
    const double distance = std::min(std::max(toFace, toSide), 0.0), sideIsNearer = toSide - toFace;
    // In the barrel with radii of 3, the point at r 1, z 4 is 4 from both faces and from the side,
    // hence deepest. At r 2 the side is only 3 away and wins.
    if (std::abs(p.z - midZ) < kTolerance && sideIsNearer < kTolerance)
        return {NearestSide::Deepest, -height / 2, {}};
    // With the centre beyond the axis, the side is equally near all round a point on the axis, so
    // no single normal will do.
    if (p.r < kTolerance && centre.r < 0 && sideIsNearer > -kTolerance)
        return {NearestSide::Axis, distance, side};
    if (std::abs(sideIsNearer) < kTolerance) return {NearestSide::Ridge, distance, face, side};
    return {NearestSide::Single, distance, sideIsNearer > 0 ? side : face};
}

double AsyTonne::HeightOfNearest(const AxialLine& line) const {
    const auto pointAt = [&](double z) { return MeridianPoint{RadialDistanceAt(line, z), z}; };
    if (SideDistance(pointAt(midZ)) < kTolerance - height / 2) return midZ;

    double z = centre.z;
    if (pointAt(z).r > centre.r) z = HeightNearestTo(centre, line);
    if (SideDistance(pointAt(z)) > 0 && IsBetweenRims(pointAt(z))) return z;

    const bool top = z > midZ;
    if (FaceDistance(top, z) > 0) {
        const MeridianPoint rim = Rim(top);
        if (pointAt(rim.z).r > rim.r) return HeightNearestTo(rim, line);
        z = rim.z;
    }
    // Where the face is nearer than the side, the line is deepest on the ridge between them. That has to be
    // met more closely than the tolerance of the ridge, which is that of the search too.
    const auto sideIsNearer = [&](double at) {
        return 100 * (SideDistance(pointAt(at)) - FaceDistance(top, at));
    };
    // At midZ the side is the nearer one, or the first test would have returned. A negative value
    // here therefore brackets the ridge for Pegasus.
    const double last = sideIsNearer(z);
    return last >= 0 ? z : Pegasus(midZ, sideIsNearer(midZ), z, last, sideIsNearer);
}

MeridianPoint AsyTonne::Farthest(const MeridianPoint& direction) const {
    const MeridianPoint p{centre.r + arcRadius * direction.r, centre.z + arcRadius * direction.z};
    // A direction whose point on the full circle lies beyond a face gets the rim of that face.
    return p.z < bottomZ ? Rim(false) : p.z > topZ ? Rim(true) : p;
}

} // namespace prof
