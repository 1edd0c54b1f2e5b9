/*
 * Measures how far points, lines and planes are from a level disc, then subtracts r to get the
 * distance from the rounded solid around it. Point and line queries share one route: NearestOfDisc
 * and NearestOfLine find the closest spots, and MeasurePoint turns them into a normal, a signed
 * distance and a witness. The Witness variants store that witness in the inherited member, so it
 * lasts until the next such query. The translation and section queries build on Farthest, which
 * needs a unit direction.
 */
#include "collision/contact/RoundedDisc.h"

#include "collision/contact/MeridianLine.h"
#include "collision/contact/OutermostOfSection.h"

#include <algorithm>

namespace prof {

namespace {
constexpr double kTolerance = 1e-9;
} // namespace

RoundedDisc::RoundedDisc(double R, double r, double zc) : R(R), r(r), zc(zc) {
    // Radius of a sphere about the local origin that holds the solid: the rim is the disc's
    // farthest part, and r goes on top. R = 3, zc = 4 and r = 1 give 5 + 1 = 6.
    boundRadius = std::hypot(zc, R) + r;
}

Vec3 RoundedDisc::NearestOfDisc(const Vec3& p) const {
    const double radius = len2(p), scale = radius > R ? R / radius : 1;
    return {scale * p.x, scale * p.y, zc};
}

bool RoundedDisc::MeasurePoint(const Vec3& p, Vec3& n, double& dist, Vec3* witness) const {
    const Vec3 nearest = NearestOfDisc(p), toPoint = p - nearest;
    const double length = len3(toPoint);
    const bool apart = length >= kTolerance;
    // Closer than the tolerance there is no direction to normalise, so n is zero and the distance
    // is the full depth, -r.
    n = apart ? toPoint * (1 / length) : Vec3();
    dist = (apart ? length : 0) - r;
    if (witness) *witness = dist > 0 ? nearest + r * n : p;
    return apart;
}

bool RoundedDisc::PointDistance(const Vec3& p, const Vec3* u, int& su, const Vec3* w, int& sw, Vec3& n,
                                double& dist, Vec3* witness) const {
    return !MeasurePoint(p, n, dist, witness) || IsNearestPoint(n, u, su, w, sw);
}

// The point of a line that is nearest to the disc.
Vec3 RoundedDisc::NearestOfLine(const Vec3& p, const Vec3& d) const {
    if (len2(d) < kTolerance) return {p.x, p.y, zc};
    const auto pointAt = [&](double z) { return p + ((z - p.z) / d.z) * d; };
    if (std::abs(d.z) > kTolerance) {
        const Vec3 crossing = pointAt(zc);
        if (len2(crossing) <= R) return crossing;
    }

    const AxisPassage passage(p, d);
    if (passage.level) return p + std::clamp(passage.t, 0.0, 1.0) * d;
    if (passage.line.m < kTolerance) { // the rim where the line crosses the height of the disc is nearest
        const Vec3 rim = NearestOfDisc(pointAt(zc));
        return p + (dot3(rim - p, d) / dot3(d, d)) * d;
    }
    double z = 0;
    // Turned about the axis, a skew line traces a hyperbola in the plane of radius and height,
    // where the rim is the single point (R, zc). What comes back is the height of the nearest
    // point.
    HyperbolaDistance({R, zc}, passage.line, z);
    return pointAt(z);
}

bool RoundedDisc::LineDistance(const Vec3& p, const Vec3& d, const Vec3* u, Vec3& n, double& dist,
                               Vec3* witness) const {
    return !MeasurePoint(NearestOfLine(p, d), n, dist, witness) || !u || SideOfNormal(*u, n) >= 0;
}

double RoundedDisc::PlaneDistance(const Vec3& a, const Vec3& n, Vec3& dir, Vec3* witness) const {
    Vec3 nearest{0, 0, zc};
    const double tilt = len2(n);
    if (tilt >= kTolerance) {
        // Where the plane cuts that of the disc, or the rim on that side.
        const double fromAxis = std::clamp(dot3(n, a - nearest) / tilt, -R, R) / tilt;
        nearest = {fromAxis * n.x, fromAxis * n.y, zc};
    }
    const double gap = dot3(n, a - nearest);
    const bool cut = std::abs(gap) < kTolerance;
    dir = cut ? Vec3() : gap > 0 ? n : -n;
    const double length = cut ? 0 : std::abs(gap);
    if (witness) *witness = nearest + std::min(length, r) * dir;
    return length - r;
}

bool RoundedDisc::PointDistance(const Vec3& p, const Vec3* u, int& su, const Vec3* w, int& sw, Vec3& n,
                                double& dist) const {
    return PointDistance(p, u, su, w, sw, n, dist, nullptr);
}
bool RoundedDisc::PointDistanceWitness(const Vec3& p, const Vec3* u, int& su, const Vec3* w, int& sw, Vec3& n,
                                       double& dist) {
    return PointDistance(p, u, su, w, sw, n, dist, &witness);
}
bool RoundedDisc::LineDistance(const Vec3& p, const Vec3& d, const Vec3* u, const Vec3*, Vec3& n,
                               double& dist) const {
    return LineDistance(p, d, u, n, dist, nullptr);
}
bool RoundedDisc::LineDistanceWitness(const Vec3& p, const Vec3& d, const Vec3* u, const Vec3*, Vec3& n,
                                      double& dist) {
    return LineDistance(p, d, u, n, dist, &witness);
}
double RoundedDisc::PlaneDistance(const Vec3& a, const Vec3& n, Vec3& dir) const {
    return PlaneDistance(a, n, dir, nullptr);
}
double RoundedDisc::PlaneDistanceWitness(const Vec3& a, const Vec3& n, Vec3& dir) {
    return PlaneDistance(a, n, dir, &witness);
}

// The rim point on the side of the direction, moved on by r along it. A vertical direction has no
// such side and gets the point on the axis, which is as far out as the rest of that flat face.
Vec3 RoundedDisc::Farthest(const Vec3& direction) const {
    const double tilt = len2(direction), reach = tilt > 0 ? R / tilt : 0;
    return {(reach + r) * direction.x, (reach + r) * direction.y, zc + r * direction.z};
}

bool RoundedDisc::PlaneSectionPoint(const Vec3& n, double k, Vec3& point) const {
    const Vec3 centre{0, 0, zc};
    const bool level = len2(n) < kTolerance;
    const Vec3 toFarthest = level ? Vec3{0, 0, r * n.z} : Farthest(n) - centre;
    const double toPlane = -k - dot3(n, centre), reach = dot3(n, toFarthest);
    if (!(std::abs(toPlane) <= reach + kTolerance)) return false;
    // Shortening the way from the centre to the farthest point stays inside, because the solid is
    // convex and symmetric about its centre. A bare disc in a level plane has no reach, which
    // would divide by zero.
    point = reach < kTolerance ? centre : centre + (toPlane / reach) * toFarthest;
    return true;
}

void RoundedDisc::ExtremeFeatures(const Vec3& v, double, Feature& plus, Feature& minus) const {
    if (len2(v) < kTolerance) {
        plus = {2, {0, 0, zc - r}, {}, R};
        minus = {2, {0, 0, zc + r}, {}, R};
    } else {
        plus = {0, Farthest(v), {}, 0};
        minus = {0, Farthest(-v), {}, 0};
    }
}

void RoundedDisc::EdgeTranslationInterval(const Kante& edge, const EdgeQuery& query, EdgeEnd& in,
                                          EdgeEnd& out, const VertexHint&, const VertexHint&) const {
    const auto farthest = [this](const Vec3& direction) { return Farthest(direction); };
    const auto outermost = [&](const Vec3& direction) {
        const bool isWholeDisc =
            r < kTolerance && len2(query.n) < kTolerance; // which no other direction narrows
        return isWholeDisc ? EdgeContact{Farthest(direction), 0}
                           : OutermostOfSection(query, direction, farthest);
    };
    SetEdgeEnds(edge, query, outermost(query.m), outermost(-query.m), in, out);
}

} // namespace prof
