#include "collision/contact/MeridianLine.h"

#include "collision/contact/ProfErrors.h"
#include "collision/contact/Werkzeug.h"

#include <algorithm>

namespace prof {

namespace {

constexpr double kTolerance = 1e-9;
constexpr double kParallel = 1e-8;
constexpr double kResidual = 1e-10;
// A line counts as level below this rise, or above this square of run over rise.
constexpr double kLevelRise = 1e-6, kLevelSteepness = 1e9;

Vec3 Mirrored(const Vec3& v) {
    return {v.x, v.y, -v.z};
}

// A test for the mirror image in a level plane, where top and bottom change places and the slope its sign.
template<class Test>
bool MirroredTest(Test test, double k, const Vec3* d1, int& side1, const Vec3* d2, int& side2) {
    const Vec3 m1 = d1 ? Mirrored(*d1) : Vec3(), m2 = d2 ? Mirrored(*d2) : Vec3();
    return test(-k, d1 ? &m1 : nullptr, side1, d2 ? &m2 : nullptr, side2);
}

// The side of a direction that runs by this much outwards.
int SideOfSlope(double k, double outwards, double z) {
    if (std::abs(z) <= kTolerance || outwards / z >= k - kTolerance) return 0;
    return z > 0 ? -1 : 1;
}

} // namespace

AxisPassage::AxisPassage(const Vec3& p, const Vec3& d) : t(-dot2(p, d) / dot2(d, d)) {
    const Vec3 nearest = p + t * d;
    line = {dot2(d, d) / (d.z * d.z), nearest.z, len2(nearest)};
    level = std::abs(d.z) < kLevelRise || line.a > kLevelSteepness;
}

double RadialDistanceAt(const AxialLine& line, double z) {
    const double rise = z - line.zc;
    return std::sqrt(rise * line.a * rise + line.m * line.m);
}

double AxisPointDistance(const AxialLine& line, double h, double& zNearest) {
    zNearest = (line.a * line.zc + h) / (line.a + 1);
    return std::hypot(zNearest - h, RadialDistanceAt(line, zNearest));
}

double HyperbolaSlopeResidual(const MeridianPoint& p, const AxialLine& line, double z) {
    const double r = RadialDistanceAt(line, z);
    return (z - p.z) + (r - p.r) * line.a * (z - line.zc) / r;
}

double HyperbolaDistance(const MeridianPoint& p, const AxialLine& line, double& zNearest) {
    // The nearest height lies between that of the point and that where the line is as far from the axis, or
    // nearest to it.
    double z0 = p.z, f0 = HyperbolaSlopeResidual(p, line, z0);
    double z1 = line.zc;
    if (line.m < p.r && line.a > 0) {
        const double reach = std::sqrt((p.r * p.r - line.m * line.m) / line.a);
        z1 += line.zc > z0 ? -reach : reach;
    }
    double f1 = z1 - z0;
    if (std::abs(f0) < kResidual) {
        z1 = z0;
    } else if (std::abs(f1) >= kResidual && std::abs(z1 - z0) > kTolerance) {
        if (f0 * f1 > 0) {
            Diagnose("z0=%.10f  z1=%.10f\n", z0, z1);
            Diagnose("f0=%.10f  f1=%.10f\n", f0, f1);
            Diagnose("para: %.10f %.10f %.10f\n", line.a, line.zc, line.m);
            Diagnose("punkt: %.10f %.10f\n", p.z, p.r);
            Diagnose("z0: %.10f  z1: %.10f\n", z0, z1);
            throw WerkzeugFehler();
        }
        // Regula falsi; the end that stays gets less weight each time. Far away, rounding exceeds the
        // residual.
        for (int tries = 0; tries < 100 && std::abs(f1) > kResidual; ++tries) {
            const double z2 = z1 - (z1 - z0) * f1 / (f1 - f0);
            const double f2 = HyperbolaSlopeResidual(p, line, z2);
            if (f2 * f1 > 0) {
                f0 *= f1 / (f2 + f1);
            } else {
                z0 = z1;
                f0 = f1;
            }
            z1 = z2;
            f1 = f2;
            if (std::abs(z1 - z0) <= kTolerance) break;
        }
    }
    zNearest = z1;
    return std::hypot(z1 - p.z, RadialDistanceAt(line, z1) - p.r);
}

int ConeLineHeights(const AxialLine& line, double s, double q, double heights[2]) {
    // The heights count from the line's point nearest to the axis or from the apex, whichever belongs to the
    // flatter of the two: all the digits are needed there.
    const bool fromLine = line.a >= s * s;
    const double origin = fromLine ? line.zc : -q / s;
    const double rise = origin - line.zc, radius = fromLine ? s * origin + q : 0;
    const double a = line.a - s * s, b = 2 * (line.a * rise - s * radius);
    const double c = line.a * rise * rise + line.m * line.m - radius * radius;
    int count = 0;
    const auto add = [&](double z) {
        if (s * z + radius >= 0) heights[count++] = origin + z;
    };
    if (std::abs(a) <= kTolerance) {
        if (std::abs(b) <= kTolerance) throw WerkzeugFehler();
        add(-c / b);
        return count;
    }
    const double p = b / (2 * a), discriminant = p * p - c / a;
    if (discriminant < -kTolerance) return 0;
    const double w = std::sqrt(std::max(discriminant, 0.0));
    if (w < kTolerance) {
        add(-p);
    } else {
        add(-p - w);
        add(w - p);
    }
    return count;
}

bool SlopeWedgeTestLeft(double k, const Vec3* d1, int& side1, const Vec3* d2, int& side2) {
    if (d1) side1 = SideOfSlope(k, d1->y, d1->z);
    if (d2) side2 = SideOfSlope(k, d2->y, d2->z);
    if (!IsNearestPoint(d1, side1, d2, side2)) return false;
    if (!d1 || !d2) return true;
    // The obstacle has a direction that keeps its distance from the face only when both lead up or both down;
    // that one has to lead towards the flank.
    const bool bothDown = d1->z < -kTolerance && d2->z <= kTolerance,
               bothUp = d1->z >= -kTolerance && d2->z > kTolerance;
    if (!bothDown && !bothUp) return true;
    return d1->z / (d1->z + d2->z) * (d1->y + d2->y) - d1->y >= 0;
}

bool SlopeWedgeTestRight(double k, const Vec3* d1, int& side1, const Vec3* d2, int& side2) {
    return MirroredTest(SlopeWedgeTestLeft, k, d1, side1, d2, side2);
}

bool RadialWedgeTestLeft(double k, const Vec3* d1, int& side1, const Vec3* d2, int& side2) {
    // Up and down alike, what is less steep than the flank leads nearer to it.
    if (d1) side1 = SideOfSlope(k, std::copysign(len2(*d1), d1->z), d1->z);
    if (d2) side2 = SideOfSlope(k, std::copysign(len2(*d2), d2->z), d2->z);
    if (!IsNearestPoint(d1, side1, d2, side2)) return false;
    if (!d1 || !d2 || (d1->z >= -kTolerance && d2->z <= -kTolerance)) return true;

    // The directions between -d1 and d2 that are as steep as the flank may not lead up.
    const Vec3 sum = *d1 + *d2;
    double t[2];
    const int count =
        quadsolve(dot2(sum, sum) - k * k * sum.z * sum.z, -2 * (dot2(*d1, sum) - k * k * d1->z * sum.z),
                  dot2(*d1, *d1) - k * k * d1->z * d1->z, t);
    if (count != 2) return true;
    return std::none_of(t, t + 2, [&](double s) { return 0 < s && s < 1 && sum.z * s - d1->z > 0; });
}

bool RadialWedgeTestRight(double k, const Vec3* d1, int& side1, const Vec3* d2, int& side2) {
    return MirroredTest(RadialWedgeTestLeft, k, d1, side1, d2, side2);
}

bool AxisSideTest(const Vec3& sideA, const Vec3& sideB, const Vec3& inward, const Vec3& normal) {
    const Vec3 edge = cross3(normal, inward);
    const double a = std::abs(dot3(edge, sideA)), b = std::abs(dot3(edge, sideB));
    if (a < kParallel && b < kParallel)
        return dot3(inward, sideA) >= -kParallel || dot3(inward, sideB) >= -kParallel;
    // The edge nears one side as it leaves the other, so of the planes between both the one along it counts.
    return dot3(inward, b * sideA + a * sideB) >= -kParallel * (a + b);
}

bool ConeSideTestLeft(double k, const Vec3& inward, const Vec3& normal) {
    // The plane of the triangle has directions steeper than the flank, and they lie on the inward side.
    return inward.z <= 0 || k * len2(normal) <= std::abs(normal.z);
}

bool ConeSideTestRight(double k, const Vec3& inward, const Vec3& normal) {
    return ConeSideTestLeft(-k, Mirrored(inward), Mirrored(normal));
}

} // namespace prof
