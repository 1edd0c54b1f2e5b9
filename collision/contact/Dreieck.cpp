/*
 * Derives a triangle's plane and the inward directions of its edges once, and answers its queries
 * from them. Distances to a profile are left to the frame, which gets the triangle's own start
 * indices; the distance to a point is worked out here from the edges its foot lies beyond. A
 * translation query rebuilds the triangle in the profile's frame and picks one of two methods by
 * the direction of travel.
 */
#include "collision/contact/Dreieck.h"

#include "collision/contact/ProfErrors.h"

namespace prof {

namespace {

constexpr double kTolerance = 1e-9;

// The distance from q to an edge, or nothing when its foot lies beyond an end; s is the place of the foot.
bool ReachesEdge(const Dreieck& triangle, int i, const Vec3& q, double& s, double& distance) {
    // Both results are set even when the answer is false, because callers then read from s which
    // end was passed.
    s = dot3(q - triangle.P[i], triangle.e[i]) / (triangle.L[i] * triangle.L[i]);
    distance = len3(triangle.P[i] + s * triangle.e[i] - q);
    return s > -kTolerance && s < 1 + kTolerance;
}

} // namespace

Dreieck::Dreieck(const Vec3& p0, const Vec3& p1, const Vec3& p2) : P{p0, p1, p2} {
    for (int i = 0; i < 3; ++i) {
        e[i] = P[(i + 1) % 3] - P[i];
        L[i] = len3(e[i]);
    }
    n = cross3(e[2], e[0]);
    const double doubleArea = len3(n);
    // The length is twice the area, 12 for legs of 3 and 4. The negated test makes NaN vertices
    // throw too.
    if (!(doubleArea >= 1e-9)) throw DreiecksFehler();
    n = n * (1 / doubleArea);
    f = -dot3(n, P[0]);
    for (int i = 0; i < 3; ++i) {
        m[i] = cross3(n, e[i]);
        norm3(m[i]);
        // The next edge leads from edge i to the opposite vertex, so its sign along m[i] tells the
        // inner side.
        if (dot3(m[i], e[(i + 1) % 3]) < 0) m[i] = -m[i];
        k[i] = -dot3(m[i], P[i]);
    }
}

double Dreieck::Distance(const Tippunkt& frame, const Werkzeug& profile, Vec3& normal) {
    return frame.MeasureTriangle(profile, *this, normal, vertexStart, edgeStart);
}

double Dreieck::DistanceWitness(const Tippunkt& frame, Werkzeug& profile, Vec3& witness) {
    return frame.MeasureTriangleWitness(profile, *this, witness, vertexStart, edgeStart);
}

double Dreieck::DistanceToPoint(const Vec3& q) const {
    const double height = dot3(n, q) + f;
    const Vec3 foot = q - height * n;
    int outside = 0, inner = 0, outer = 0;
    for (int i = 0; i < 3; ++i) {
        if (dot3(m[i], foot) + k[i] > -kTolerance) {
            inner = i;
        } else {
            outer = i;
            ++outside;
        }
    }

    double s, distance;
    switch (outside) {
    case 0:
        return std::abs(height);
    case 1:
        if (ReachesEdge(*this, outer, q, s, distance)) return distance;
        return len3(q - P[s > 0 ? (outer + 1) % 3 : outer]);
    case 2: {
        // Beyond both edges at one vertex, the foot can still belong to either of them.
        const int vertex = (inner + 2) % 3, previous = (vertex + 2) % 3;
        // With inner = 0 the vertex is 2. Edge 2 runs from P[2] to P[0], so s > 0 beyond its end
        // means P[0]; edge 1 runs from P[1] to P[2], so s < 0 means P[1]. What remains is the
        // corner P[2].
        if (ReachesEdge(*this, vertex, q, s, distance)) return distance;
        if (s > 0) return len3(q - P[inner]);
        if (ReachesEdge(*this, previous, q, s, distance)) return distance;
        return len3(q - P[s < 0 ? previous : vertex]);
    }
    default:
        // No point of the plane lies beyond all three edges, but NaN coordinates get here because
        // they fail every comparison.
        throw DreiecksFehler();
    }
}

int Dreieck::TranslationInterval(const Tippunkt& frame, const Werkzeug& profile, const Vec3& dLocal,
                                 double iv[2]) {
    const Dreieck local(frame.ToLocalPoint(P[0]), frame.ToLocalPoint(P[1]), frame.ToLocalPoint(P[2]));
    const double across = dot3(dLocal, local.n);
    // The method for travel across the plane divides by this product, so nearly parallel travel
    // takes the other one, without its small part across the plane.
    if (std::abs(across) < 1e-8) return local.TranslationInPlane(profile, dLocal - across * local.n, iv);
    return local.TranslationAcrossPlane(profile, dLocal, iv);
}

} // namespace prof
