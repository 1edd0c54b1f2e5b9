/*
 * Finds the span of times, in multiples of d, during which a profile that starts at the origin of
 * its own frame touches a triangle given in that frame. Both methods join the contact times of the
 * three edges into one hull. Travel across the plane adds the moments when the profile's extreme
 * features reach the plane, if they land on the triangle. The result is 2 with both bounds in iv,
 * or 0 with iv left as it was.
 */
#include "collision/contact/Dreieck.h"
#include "collision/contact/Kante.h"

#include <algorithm>
#include <limits>

// A profile that travels on a straight line first meets a triangle on its border, or in its middle with the
// point, line or circle of the profile that lies farthest ahead.
namespace prof {
namespace {

constexpr double kTolerance = 1e-9;

struct Hull {
    // Starts inverted, from plus to minus infinity, so that in > out marks a hull to which nothing
    // was added.
    double in = std::numeric_limits<double>::infinity(), out = -in;

    void Add(double t) {
        in = std::min(in, t);
        out = std::max(out, t);
    }
    int Result(double iv[2]) const {
        if (in > out) return 0;
        iv[0] = in;
        iv[1] = out;
        return 2;
    }
};

Hull FindBorderContact(const Dreieck& triangle, const Werkzeug& profile, const Vec3& d) {
    const Tippunkt atOrigin({0, 0, 0}, {0, 0, 1});
    Hull hull;
    for (int i = 0; i < 3; ++i) {
        Kante edge(triangle.P[i], triangle.P[(i + 1) % 3]);
        double iv[2];
        // Time between the contacts of two edges ends up in the hull as well: [1, 2] and [4, 5]
        // give [1, 5].
        if (edge.TranslationInterval(atOrigin, profile, d, iv) == 0) continue;
        hull.Add(iv[0]);
        hull.Add(iv[1]);
    }
    return hull;
}

double Inside(const Dreieck& triangle, int edge, const Vec3& x) {
    return dot3(triangle.m[edge], x) + triangle.k[edge];
}

bool Contains(const Dreieck& triangle, const Vec3& x) {
    return Inside(triangle, 0, x) > -kTolerance && Inside(triangle, 1, x) > -kTolerance &&
           Inside(triangle, 2, x) > -kTolerance;
}

// Whether a point, segment or circle in the triangle's plane touches the triangle.
bool Touches(const Dreieck& triangle, const Feature& feature) {
    // These have to keep the order of the values in feature.kind, which is compared with them.
    enum Kind { Point, Segment, Circle };
    if (Contains(triangle, feature.p1)) return true;
    if (feature.kind == Point) return false;
    if (feature.kind == Segment) {
        if (Contains(triangle, feature.p2)) return true;
        for (int i = 0; i < 3; ++i) {
            const double a = Inside(triangle, i, feature.p1), b = Inside(triangle, i, feature.p2);
            // Both ends can lie outside while the middle crosses the triangle. The signs differ,
            // so b - a isn't zero; a = -1 and b = 3 put the crossing at 3/4 p1 + 1/4 p2.
            if (a * b < 0 && Contains(triangle, lincomb3(b / (b - a), feature.p1, -a / (b - a), feature.p2)))
                return true;
        }
        return false;
    }
    // Here p1 is the centre, and the circle counts as a filled disc: a triangle wholly within it
    // touches too.
    return triangle.DistanceToPoint(feature.p1) < feature.radius + kTolerance;
}

} // namespace

int Dreieck::TranslationInPlane(const Werkzeug& profile, const Vec3& d, double iv[2]) const {
    return FindBorderContact(*this, profile, d).Result(iv);
}

int Dreieck::TranslationAcrossPlane(const Werkzeug& profile, const Vec3& d, double iv[2]) const {
    Hull hull = FindBorderContact(*this, profile, d);
    Feature ahead, behind;
    profile.ExtremeFeatures(n, f, ahead, behind);
    for (Feature feature : {ahead, behind}) {
        // Needs travel that isn't parallel to the plane, which TranslationInterval sees to. A
        // feature at height 6 with dot3(n, d) = -2 arrives at t = 3.
        const double t = -(dot3(n, feature.p1) + f) / dot3(n, d); // when it reaches the plane
        const auto project = [&](const Vec3& x) {
            const Vec3 moved = x + t * d;
            // Takes out the height that is left, since t is worked out for p1 alone.
            return moved - (dot3(n, moved) + f) * n;
        };
        feature.p1 = project(feature.p1);
        feature.p2 = project(feature.p2);
        if (Touches(*this, feature)) hull.Add(t);
    }
    return hull.Result(iv);
}

} // namespace prof
