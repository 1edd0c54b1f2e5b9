#include "collision/contact/Torus.h"

#include "collision/contact/Pegasus.h"
#include "collision/contact/ProfErrors.h"
#include "collision/contact/Punkt.h"

#include <algorithm>
#include <limits>

namespace prof {

namespace {

constexpr double kTolerance = 1e-9;

} // namespace

Torus::Torus(double R, double r, double z0) : RoundedDisc(R, r, z0 + r), z0(z0), ztop(z0 + 2 * r) {
    if (!(r >= kTolerance)) throw WerkzeugFehler();
}

double Torus::RadiusAt(double z) const {
    if (z < z0 || z > ztop) return 0;
    return R + std::sqrt(std::max(r * r - (z - zc) * (z - zc), 0.0));
}

int Torus::PointTranslationInterval(const Punkt& q, const Vec3& d, double iv[2]) const {
    const double speed = len3(d);
    if (speed == 0) {
        if (len3(q.p - NearestOfDisc(q.p)) > r) return 0;
        throw WerkzeugFehler(); // inside for ever
    }

    // The way along which the point is within the cylinder around the torus.
    const Vec3 along = d * (1 / speed);
    double in = -std::numeric_limits<double>::infinity(), out = -in;
    const auto clip = [&](double a, double b) {
        in = std::max(in, std::min(a, b));
        out = std::min(out, std::max(a, b));
    };
    if (along.z != 0)
        clip((q.p.z - z0) / along.z, (q.p.z - ztop) / along.z);
    else if (q.p.z < z0 || q.p.z > ztop)
        return 0;
    if (len2(along) >= kTolerance) {
        double t[2];
        const int count =
            quadsolve(dot2(along, along), -2 * dot2(q.p, along), dot2(q.p, q.p) - (R + r) * (R + r), t);
        if (count == 0) return 0;
        clip(t[0], t[count - 1]);
    }
    if (!(in <= out)) return 0;

    // There it nears the disc up to one place and then leaves it. The ring is of the fourth degree, and where
    // its tube is thick the roots lie too close together for a closed form.
    const auto fromDisc = [&](double way) {
        const Vec3 x = q.p - way * along;
        return x - NearestOfDisc(x);
    };
    const auto leaving = [&](double way) { return -dot3(fromDisc(way), along); };
    const auto distance = [&](double way) { return len3(fromDisc(way)) - r; };
    const double first = leaving(in), last = leaving(out);
    const double nearest = first >= 0 ? in : last <= 0 ? out : Pegasus(in, first, out, last, leaving);
    const double depth = distance(nearest);
    if (depth > kTolerance) return 0;
    const auto surface = [&](double outside) {
        const double gap = distance(outside);
        if (!(gap > 0)) return outside / speed;
        if (depth < -kTolerance) return Pegasus(outside, gap, nearest, depth, distance) / speed;
        // By halves, because the point can slide along a face and touch it all the way.
        double inside = nearest;
        for (int halvings = 0; halvings < 55; ++halvings) {
            const double way = (inside + outside) / 2;
            (distance(way) <= std::max(depth, 0.0) ? inside : outside) = way;
        }
        return inside / speed;
    };
    iv[0] = surface(in);
    iv[1] = surface(out);
    return 2;
}

int Torus::SurfaceSide(const Vec3& p, const Vec3& v, const Vec3&, int) const {
    return SideOfNormal(v, (p - NearestOfDisc(p)) * (1 / r));
}

} // namespace prof
