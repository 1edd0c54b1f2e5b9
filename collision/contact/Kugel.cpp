/*
 * Answers the queries for a sphere on the z axis by reducing them to its centre at height zc. The
 * distances of a point, line or plane are those from the centre less r, so they are negative
 * inside and -r at the centre. The line queries go through PointDistance, and the witness variants
 * run the plain query first and build the witness from its results.
 */
#include "collision/contact/Kugel.h"

#include "collision/contact/ProfErrors.h"
#include "collision/contact/Punkt.h"

#include <algorithm>

namespace prof {

Kugel::Kugel(double r, double z0) : r(r), z0(z0), ztop(z0 + 2 * r), zc(z0 + r) {
    if (!(r >= 1e-9)) throw WerkzeugFehler();
    // The centre's distance from the origin plus r: z0 = 2 and r = 3 give 8.
    boundRadius = std::abs(z0 + r) + r;
}

bool Kugel::PointDistance(const Vec3& p, const Vec3* u, int& su, const Vec3* w, int& sw, Vec3& n,
                          double& dist) const {
    n = p - Vec3{0, 0, zc};
    const double length = len3(n);
    // At the centre no direction is nearest, so the distance is set to exactly -r, which the line
    // queries test for, and n is not normalized.
    dist = -r;
    if (length < 1e-9) return true;
    dist = length - r;
    n = n * (1 / length);
    return IsNearestPoint(n, u, su, w, sw);
}

bool Kugel::PointDistanceWitness(const Vec3& p, const Vec3* u, int& su, const Vec3* w, int& sw, Vec3& n,
                                 double& dist) {
    const bool nearest = PointDistance(p, u, su, w, sw, n, dist);
    witness = dist <= 0 ? p : Vec3{0, 0, zc} + r * n;
    return nearest;
}

bool Kugel::LineDistance(const Vec3& p, const Vec3& d, const Vec3* u, const Vec3*, Vec3& n,
                         double& dist) const {
    // The foot of the perpendicular from the centre; d must not be null. With zc = 5, p = (2, 0,
    // 0) and d = (0, 0, 1), t is 5 and the distance 2 - r.
    const double t = (zc * d.z - dot3(p, d)) / dot3(d, d);
    int none = 0;
    PointDistance(p + t * d, nullptr, none, nullptr, none, n, dist);
    return dist == -r || !u || dot3(n, *u) >= 0;
}

bool Kugel::LineDistanceWitness(const Vec3& p, const Vec3& d, const Vec3* u, const Vec3* w, Vec3& n,
                                double& dist) {
    const bool nearest = LineDistance(p, d, u, w, n, dist);
    const Vec3 centre{0, 0, zc};
    // If the line enters the sphere, dist + r leads back to its point nearest to the centre;
    // otherwise r leads to the surface.
    witness = dist == -r ? centre : centre + (dist <= 0 ? dist + r : r) * n;
    return nearest;
}

double Kugel::PlaneDistance(const Vec3& a, const Vec3& n, Vec3& dir) const {
    // The centre's signed distance from the plane, for n of length 1. dir leads from the centre to
    // the plane, and is -n if the plane passes through the centre.
    const double d = zc * n.z - dot3(a, n);
    dir = d >= 0 ? -n : n;
    return std::abs(d) - r;
}

double Kugel::PlaneDistanceWitness(const Vec3& a, const Vec3& n, Vec3& dir) {
    const double dist = PlaneDistance(a, n, dir);
    witness = Vec3{0, 0, zc} + std::min(dist + r, r) * dir;
    return dist;
}

double Kugel::RadiusAt(double z) const {
    if (z < z0 || z > ztop) return 0;
    return std::sqrt(std::max(r * r - (z - zc) * (z - zc), 0.0));
}

int Kugel::PointTranslationInterval(const Punkt& q, const Vec3& d, double iv[2]) const {
    const Vec3 fromCentre = q.p - Vec3{0, 0, zc};
    const int count =
        quadsolve(dot3(d, d), -2 * dot3(d, fromCentre), dot3(fromCentre, fromCentre) - r * r, iv);
    if (count == 3) throw WerkzeugFehler();
    // A path that only touches has one root, which serves as both entry and exit.
    if (count == 1) iv[1] = iv[0];
    return count == 0 ? 0 : 2;
}

bool Kugel::PlaneSectionPoint(const Vec3& n, double k, Vec3& point) const {
    const double s = zc * n.z + k;
    if (std::abs(s) > r + 1e-9) return false;
    // The foot of the centre on the plane n * x + k = 0, which is the middle of the section.
    point = Vec3{0, 0, zc} - s * n;
    return true;
}

void Kugel::ExtremeFeatures(const Vec3& v, double, Feature& plus, Feature& minus) const {
    plus.kind = minus.kind = 0;
    plus.p1 = Vec3{0, 0, zc} + r * v;
    minus.p1 = Vec3{0, 0, zc} - r * v;
}

int Kugel::SurfaceSide(const Vec3& p, const Vec3& v, const Vec3&, int) const {
    return SideOfNormal(v, p - Vec3{0, 0, zc});
}

void Kugel::EdgeTranslationInterval(const Kante& edge, const EdgeQuery& query, EdgeEnd& in, EdgeEnd& out,
                                    const VertexHint&, const VertexHint&) const {
    // The section's two points that the moving line of the edge reaches first and last.
    const double offset = zc * query.n.z + query.k;
    const Vec3 centre = Vec3{0, 0, zc} - offset * query.n;
    // The section is a circle: r = 5 and a plane 3 from the centre give 4. The max covers a plane
    // that just touches.
    const double radius = std::sqrt(std::max(r * r - offset * offset, 0.0));
    SetEdgeEnds(edge, query, {centre + radius * query.m}, {centre - radius * query.m}, in, out);
}

} // namespace prof
