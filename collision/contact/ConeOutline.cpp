#include "collision/contact/ConeOutline.h"

#include "collision/contact/ProfErrors.h"

#include <algorithm>
#include <optional>

namespace prof {

namespace {
constexpr double kTolerance = 1e-9;
} // namespace

ConeOutline::ConeOutline(double z0, double z1, double r1, double r2)
    : z0(z0), z1(z1), r1(r1), r2(r2), zmid((z0 + z1) / 2), slope((r2 - r1) / (z1 - z0)) {
    const double length = std::sqrt(1 + slope * slope);
    flank = {-1 / length, slope / length, (r1 - slope * z0) / length};
    bottomNormalLine = {slope / length, 1 / length, -(slope * r1 + z0) / length};
    topNormalLine = {-slope / length, -1 / length, (slope * r2 + z1) / length};

    // The bisector of the top rim grows by this, and that of the bottom rim is perpendicular to it.
    const double growth = slope + length;
    zMedialLow = z0 + r1 * growth;
    zMedialHigh = z1 - r2 / growth;
    bottomBisector = {-1 / growth, zMedialLow / growth};
    topBisector = {growth, -growth * zMedialHigh};
    const bool steep = zMedialLow < zMedialHigh;
    zDeepest = steep ? zMedialHigh : zmid;
    midMedialRadius = steep ? 0 : bottomBisector.RadiusAt(zmid);
}

ConeOutline::Nearest ConeOutline::NearestSide(const MeridianPoint& p) const {
    if (p.z > z1 && p.r <= r2) {
        if (p.z > z1 + kTolerance) return {Side::Single, p.z - z1, {0, 1}, {p.r, z1}};
    } else if (p.z < z0 && p.r <= r1) {
        if (p.z < z0 - kTolerance) return {Side::Single, z0 - p.z, {0, -1}, {p.r, z0}};
    } else if (const double depth = flank(p); depth < 0 || p.z > z1 || p.z < z0) {
        const bool bottom = bottomNormalLine(p) < 0;
        if (bottom || topNormalLine(p) < 0) {
            const MeridianPoint rim = Rim(bottom);
            const double distance = std::hypot(p.r - rim.r, p.z - rim.z);
            if (distance > kTolerance)
                return {Side::Single, distance, {(p.r - rim.r) / distance, (p.z - rim.z) / distance}, rim};
        } else if (depth < -kTolerance) {
            return {Side::Single, -depth, FlankNormal(), {p.r - depth * flank.r, p.z - depth * flank.z}};
        }
    }
    return NearestInside(p);
}

// For the points of the solid and those that touch it.
ConeOutline::Nearest ConeOutline::NearestInside(const MeridianPoint& p) const {
    const bool bottom = p.z < zmid;
    const MeridianPoint rim = Rim(bottom);
    const double toFace = std::min(bottom ? z0 - p.z : p.z - z1, 0.0);
    // What touches a rim may lead past it on either side, however the rounding places it.
    if (std::hypot(p.r - rim.r, p.z - rim.z) > kTolerance) {
        if (std::abs(p.z - zDeepest) < kTolerance && p.r <= midMedialRadius + kTolerance)
            return {Side::Deepest, zDeepest - z1, {}, p};
        if (p.r <= kTolerance && p.z >= zMedialLow - kTolerance && p.z <= zMedialHigh)
            return {slope > 0 ? Side::FlankAxis : Side::Deepest, -flank(p), FlankNormal(), p};
        const double overBottom = p.r - bottomBisector.RadiusAt(p.z);
        const double overTop = p.r - topBisector.RadiusAt(p.z);
        if (overBottom > kTolerance && overTop > kTolerance)
            return {Side::Single, std::min(-flank(p), 0.0), FlankNormal(), p};
        if ((bottom ? overBottom : overTop) < -kTolerance)
            return {Side::Single, toFace, {0, bottom ? -1.0 : 1.0}, p};
    }
    return {bottom ? Side::BottomRidge : Side::TopRidge, toFace, {}, p};
}

double ConeOutline::HeightOfParallel(double radius) const {
    if (slope == 0) return zmid;
    return std::clamp((radius - topBisector.offset) / topBisector.growth, zDeepest, z1);
}

double ConeOutline::HeightOfCrossing(const AxialLine& line) const {
    // The half of the line that leads from the axis to the height of the deepest points decides.
    const double growth = std::copysign(std::sqrt(line.a), zDeepest - line.zc);
    const double radius = growth * (zDeepest - line.zc);
    if (radius < midMedialRadius + kTolerance || std::abs(zDeepest - line.zc) < kTolerance) return zDeepest;

    const bool top = growth <= slope;
    const MeridianPoint rim = Rim(!top);
    const double rise = rim.z - zDeepest;
    if (radius + rise * growth > rim.r) // passes outside the rim; its point nearest to that
        return zDeepest + ((rim.r - radius) * growth + rise) / (growth * growth + 1);
    if (!top && line.zc >= zMedialLow) return line.zc;
    return (top ? topBisector : bottomBisector).Crossing(radius, growth, zDeepest);
}

double ConeOutline::HeightOfSkew(const AxialLine& line) const {
    // Turned about the axis the line is a hyperbola. Where that runs parallel to the flank it is nearest to
    // it.
    double z = line.zc;
    if (slope >= kTolerance) {
        const double steepness = line.a - slope * slope;
        if (steepness <= 0) return HeightAtRim(line, false);
        z += slope * line.m / std::sqrt(line.a * steepness);
    }
    const MeridianPoint p{RadialDistanceAt(line, z), z};
    if (flank(p) <= 0) {
        if (bottomNormalLine(p) < 0) return HeightAtRim(line, true);
        if (topNormalLine(p) < 0) return HeightAtRim(line, false);
        return z;
    }
    if (z < z0) return HeightAtRim(line, true);
    if (!(z <= z1)) return HeightAtRim(line, false);
    if (RadialDistanceAt(line, zDeepest) < midMedialRadius + kTolerance) return zDeepest;
    if (p.r >= bottomBisector.RadiusAt(z) && p.r >= topBisector.RadiusAt(z)) return z;
    return HeightAtBisector(line, z <= zmid);
}

// For a line that is nowhere nearest to the flank: beside both rims the preferred one is nearest.
double ConeOutline::HeightAtRim(const AxialLine& line, bool bottom) const {
    const double atBottom = RadialDistanceAt(line, z0), atTop = RadialDistanceAt(line, z1);
    if (atBottom > r1 && atTop > r2) {
        double z = 0;
        HyperbolaDistance(Rim(bottom), line, z);
        return z;
    }
    if (RadialDistanceAt(line, zDeepest) < midMedialRadius + kTolerance) return zDeepest;
    const bool entersBottom = atBottom <= r1;
    const double growth = entersBottom ? (z0 - line.zc) * line.a / atBottom : (z1 - line.zc) * line.a / atTop;
    return HeightAtBisector(line, growth > slope);
}

double ConeOutline::HeightAtBisector(const AxialLine& line, bool bottom) const {
    // A line with the slope of the flank may be asymptotic to the bisector that its side suggests, or meet
    // it beyond the cone.
    std::optional<double> beyond;
    for (const bool atBottom : {bottom, !bottom}) {
        const Bisector& bisector = atBottom ? bottomBisector : topBisector;
        double heights[2];
        const int count = ConeLineHeights(line, bisector.growth, bisector.offset, heights);
        if (count == 0) continue;
        const double z = atBottom ? heights[count - 1] : heights[0];
        if (z >= z0 - kTolerance && z <= z1 + kTolerance) return z;
        if (!beyond) beyond = z;
    }
    if (!beyond) throw WerkzeugFehler();
    return *beyond;
}

ConeOutline::PlaneContact ConeOutline::NearestToPlane(double radius, double growth) const {
    const MeridianPoint p{radius, zDeepest};
    if (radius < midMedialRadius + kTolerance) return {Touch::Inside, p, zDeepest - z1};
    if (std::abs(growth - slope) < kTolerance) {
        const double depth = flank(p), z = slope == 0 ? zmid : zDeepest;
        return {Touch::Flank, {depth >= 0 ? radius : r1 + (z - z0) * slope, z}, -depth};
    }
    if (growth < slope) {
        const double z = topBisector.Crossing(radius, growth, zDeepest);
        if (z > z1) return {Touch::Rim, {r2, z1}, 0};
        return {Touch::Inside, {topBisector.RadiusAt(z), z}, z - z1};
    }
    const double z = bottomBisector.Crossing(radius, growth, zDeepest);
    if (z < z0) return {Touch::Rim, {r1, z0}, 0};
    if (z < zMedialLow) return {Touch::Inside, {bottomBisector.RadiusAt(z), z}, z0 - z};
    const MeridianPoint axis{0, zDeepest - radius / growth};
    return {Touch::Inside, axis, -flank(axis)};
}

} // namespace prof
