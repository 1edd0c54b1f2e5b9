#include "collision/contact/AsyTonne.h"

#include "collision/contact/Pegasus.h"
#include "collision/contact/ProfErrors.h"

#include <algorithm>

namespace prof {

namespace {
constexpr double kTolerance = 1e-9;
} // namespace

AsyTonne::AsyTonne(double r0, double r1, double h, double R, double z0, bool tall)
    : h(h), r0(r0), r1(r1), R(R), z0(z0), zm(z0 + h / 2), z1(z0 + h) {
    if (!(h >= kTolerance && r0 >= kTolerance && r1 >= kTolerance)) throw WerkzeugFehler();
    const double chord = std::hypot(h, r1 - r0);
    if (!(chord / 2 <= R)) throw WerkzeugFehler();
    const double fromChord = std::sqrt(R * R - chord * chord / 4);
    centre = {(r0 + r1) / 2 - fromChord * h / chord, zm + fromChord * (r1 - r0) / chord};
    if (!(centre.z >= z0 - kTolerance && centre.z <= z1 + kTolerance)) throw WerkzeugFehler();
    if (!(centre.r <= std::min(r0, r1) + kTolerance)) throw WerkzeugFehler();

    // A circle that touches both faces and the side has its centre at this radius. At the limit either class
    // will do, since callers compute it for themselves.
    const double play = R - h / 2, aside = zm - centre.z;
    const double medialRadius = centre.r + std::sqrt(std::max(play * play - aside * aside, 0.0));
    if (tall ? medialRadius >= kTolerance : medialRadius < -kTolerance) throw WerkzeugFehler();

    boundRadius = std::max({std::hypot(r0, z0), std::hypot(r1, z1), ReachOfArc(centre)});
}

double AsyTonne::RadiusAt(double z) const {
    if (z < z0 || z > z1) return 0;
    const double rise = z - centre.z;
    return centre.r + std::sqrt(std::max(R * R - rise * rise, 0.0));
}

double AsyTonne::SideDistance(const MeridianPoint& p) const {
    return std::hypot(std::max(p.r - centre.r, 0.0), p.z - centre.z) - R;
}

// Between the normals of the arc at its ends.
bool AsyTonne::IsBetweenRims(const MeridianPoint& p) const {
    const double r = p.r - centre.r, z = p.z - centre.z;
    return (r0 - centre.r) * z + (centre.z - z0) * r >= 0 && (centre.r - r1) * z + (z1 - centre.z) * r >= 0;
}

NearestSide AsyTonne::SideNearestTo(const MeridianPoint& p, double atRim) const {
    const bool top = p.z > zm;
    const MeridianPoint rim = Rim(top), face{0, top ? 1.0 : -1.0};
    const double toFace = FaceDistance(top, p.z), toSide = SideDistance(p);
    const MeridianPoint side{std::max(p.r - centre.r, 0.0) / (toSide + R), (p.z - centre.z) / (toSide + R)};
    const double toRim = std::hypot(p.r - rim.r, p.z - rim.z);
    if (toRim <= atRim) return {NearestSide::Ridge, 0, face, side};

    if (toFace > 0 && p.r > rim.r && !IsBetweenRims(p))
        return {NearestSide::Single, toRim, {(p.r - rim.r) / toRim, (p.z - rim.z) / toRim}};
    if (toFace > kTolerance && p.r <= rim.r) return {NearestSide::Single, toFace, face};
    if (toSide > kTolerance) return {NearestSide::Single, toSide, side};

    // Inside, or touching.
    const double distance = std::min(std::max(toFace, toSide), 0.0), sideIsNearer = toSide - toFace;
    if (std::abs(p.z - zm) < kTolerance && sideIsNearer < kTolerance)
        return {NearestSide::Deepest, -h / 2, {}};
    if (p.r < kTolerance && centre.r < 0 && sideIsNearer > -kTolerance)
        return {NearestSide::Axis, distance, side};
    if (std::abs(sideIsNearer) < kTolerance) return {NearestSide::Ridge, distance, face, side};
    return {NearestSide::Single, distance, sideIsNearer > 0 ? side : face};
}

double AsyTonne::HeightOfNearest(const AxialLine& line) const {
    const auto pointAt = [&](double z) { return MeridianPoint{RadialDistanceAt(line, z), z}; };
    if (SideDistance(pointAt(zm)) < kTolerance - h / 2) return zm;

    double z = centre.z;
    if (pointAt(z).r > centre.r) z = HeightNearestTo(centre, line);
    if (SideDistance(pointAt(z)) > 0 && IsBetweenRims(pointAt(z))) return z;

    const bool top = z > zm;
    if (FaceDistance(top, z) > 0) {
        const MeridianPoint rim = Rim(top);
        if (pointAt(rim.z).r > rim.r) return HeightNearestTo(rim, line);
        z = rim.z;
    }
    // Where the face is nearer than the side, the line is deepest on the ridge between them. That has to be
    // met more closely than the tolerance of the ridge, which is that of the search too.
    const auto sideIsNearer = [&](double height) {
        return 100 * (SideDistance(pointAt(height)) - FaceDistance(top, height));
    };
    const double last = sideIsNearer(z);
    return last >= 0 ? z : Pegasus(zm, sideIsNearer(zm), z, last, sideIsNearer);
}

MeridianPoint AsyTonne::Farthest(const MeridianPoint& direction) const {
    const MeridianPoint p{centre.r + R * direction.r, centre.z + R * direction.z};
    return p.z < z0 ? Rim(false) : p.z > z1 ? Rim(true) : p;
}

} // namespace prof
