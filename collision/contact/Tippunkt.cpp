/*
 * Places a profile in the world and measures its signed distance to points, edges and triangles.
 * The obstacle is taken into the profile's local frame, where the Measure templates try its
 * features in turn, and the answer is taken back to world coordinates. Which answer that is
 * depends on the query object: DirectionQuery gives a normal, WitnessQuery a point, and both run
 * through the same search. The start indices belong to the caller and are changed as the search
 * goes on, so repeated calls for neighbouring positions tend to end at the first try.
 */
#include "collision/contact/Tippunkt.h"

#include "collision/contact/Dreieck.h"
#include "collision/contact/Kante.h"
#include "collision/contact/ProfErrors.h"

namespace prof {

namespace {

// What a measurement hands back in world coordinates: the direction from the profile, or its witness. Both
// ask the same questions in the same order.
class DirectionQuery {
public:
    DirectionQuery(const Tippunkt& frame, const Werkzeug& profile, Vec3& out)
        : frame(frame), profile(profile), out(out) {
        out = {};
    }
    bool Point(const Vec3& p, const Vec3* u, int& su, const Vec3* w, int& sw) {
        return profile.PointDistance(p, u, su, w, sw, normal, distance);
    }
    bool Line(const Vec3& p, const Vec3& d, const Vec3* u, const Vec3* w) {
        return profile.LineDistance(p, d, u, w, normal, distance);
    }
    void Plane(const Vec3& a, const Vec3& n) { distance = profile.PlaneDistance(a, n, normal); }
    double Result() {
        // The normal is local until here. In contact or overlap the output keeps the zero vector
        // from the constructor, whatever the profile left in the normal.
        if (distance > 0) out = frame.ToWorldVector(normal);
        return distance;
    }
    static void Report(const char* message) { Diagnose("%s", message); }

private:
    const Tippunkt& frame;
    const Werkzeug& profile;
    Vec3& out;
    Vec3 normal;
    double distance = 0;
};

class WitnessQuery {
public:
    WitnessQuery(const Tippunkt& frame, Werkzeug& profile, Vec3& out)
        : frame(frame), profile(profile), out(out) {
        out = {};
    }
    bool Point(const Vec3& p, const Vec3* u, int& su, const Vec3* w, int& sw) {
        return profile.PointDistanceWitness(p, u, su, w, sw, normal, distance);
    }
    bool Line(const Vec3& p, const Vec3& d, const Vec3* u, const Vec3* w) {
        return profile.LineDistanceWitness(p, d, u, w, normal, distance);
    }
    void Plane(const Vec3& a, const Vec3& n) { distance = profile.PlaneDistanceWitness(a, n, normal); }
    double Result() {
        // The profile holds just one witness, which the next witness query overwrites, so this
        // must directly follow the query that settled the distance. It is also why the profile
        // can't be const here.
        out = frame.ToWorldPoint(profile.witness);
        return distance;
    }
    static void Report(const char*) {}

private:
    const Tippunkt& frame;
    Werkzeug& profile;
    Vec3& out;
    Vec3 normal;
    double distance = 0;
};

template<class Query> double Measure(const Tippunkt& frame, Query query, const Vec3& q) {
    int none = 0;
    query.Point(frame.ToLocalPoint(q), nullptr, none, nullptr, none);
    return query.Result();
}

// The two ends, from the one that was nearest last time, then what lies between.
template<class Query> double Measure(const Tippunkt& frame, Query query, const Kante& edge, int& start) {
    const Vec3 a = frame.ToLocalPoint(edge.A), b = frame.ToLocalPoint(edge.B);
    const Vec3 along = frame.ToLocalVector(edge.e);
    int arriving = 0, leaving = 0, none = 0;
    for (int tries = 0; tries < 2; ++tries) {
        if (start == 1 ? query.Point(b, &along, arriving, nullptr, none)
                       : query.Point(a, nullptr, none, &along, leaving))
            return query.Result();
        start = 1 - start;
    }
    // With neither end nearest, the edge must approach the profile from A and move away again
    // towards B. Other signs contradict the two failed tries, so the search stops instead of
    // measuring a line whose nearest point may lie beyond the ends.
    if (leaving != -1 || arriving != 1) {
        Query::Report("Stelle2\n");
        throw KantenFehler();
    }
    if (!query.Line(a, along, nullptr, nullptr)) {
        Query::Report("Stelle1\n");
        throw KantenFehler();
    }
    return query.Result();
}

// Vertices, edges, then the face: the first feature from which the rest of the triangle leads away is
// nearest.
template<class Query>
double Measure(const Tippunkt& frame, Query query, const Dreieck& triangle, int& vertexStart,
               int& edgeStart) {
    Vec3 vertices[3], edges[3];
    for (int i = 0; i < 3; ++i) edges[i] = frame.ToLocalVector(triangle.e[i]);

    int arriving[3] = {}, leaving[3] = {};
    for (int tries = 0; tries < 3; ++tries) {
        const int i = vertexStart;
        vertices[i] = frame.ToLocalPoint(triangle.P[i]);
        // Edge i runs from vertex i to the next one, so edge (i + 2) % 3 is the one that arrives
        // here: at vertex 0 edge 2 arrives and edge 0 leaves. The signs are kept for the edge
        // search below.
        if (query.Point(vertices[i], &edges[(i + 2) % 3], arriving[i], &edges[i], leaving[i]))
            return query.Result();
        vertexStart = (i + 1) % 3;
    }

    const Vec3 normal = frame.ToLocalVector(triangle.n);
    for (int tries = 0; tries < 3; ++tries) {
        const int i = edgeStart;
        // An edge can hold the nearest point between its ends only if it leads closer from its
        // first vertex and away again at its second. This spares the line query for the others.
        if (leaving[i] == -1 && arriving[(i + 1) % 3] == 1) {
            const Vec3 inward = frame.ToLocalVector(triangle.m[i]);
            if (query.Line(vertices[i], edges[i], &inward, &normal)) return query.Result();
        }
        edgeStart = (i + 1) % 3;
    }
    // Reached only after three failed vertex tries, so vertices[0] has been filled in, whichever
    // vertex came first. Both start indices have gone full circle and are back at their old
    // values.
    query.Plane(vertices[0], normal);
    return query.Result();
}

} // namespace

Tippunkt::Tippunkt(const Vec3& origin, const Vec3& axis) : origin(origin), valid(true) {
    const double horizontal = len2(axis);
    if (horizontal < 1e-9) {
        // Turning y and z together is a half turn about x; turning z alone would mirror the
        // profile.
        if (axis.z < 0) rot.m[4] = rot.m[8] = -1;
    } else {
        // The rows are the local axes in world coordinates: a level one square to the axis, one
        // square to both, and the axis itself. They are orthonormal only for a unit axis, and the
        // transpose below is the inverse only then. For the axis (1, 0, 0) the rows are (0, -1,
        // 0), (0, 0, -1) and (1, 0, 0).
        rot = {{axis.y / horizontal, -axis.x / horizontal, 0, axis.x * axis.z / horizontal,
                axis.y * axis.z / horizontal, -horizontal, axis.x, axis.y, axis.z}};
    }
    invRot = transpose3(rot);
    trans = -matvec3(rot, origin);
}

Vec3 Tippunkt::ToLocalPoint(const Vec3& p) const {
    return ToLocalVector(p) + trans;
}
Vec3 Tippunkt::ToLocalVector(const Vec3& v) const {
    if (!valid) throw TippunktFehler();
    return matvec3(rot, v);
}
Vec3 Tippunkt::ToWorldPoint(const Vec3& p) const {
    return ToWorldVector(p) + origin;
}
Vec3 Tippunkt::ToWorldVector(const Vec3& v) const {
    if (!valid) throw TippunktFehler();
    return matvec3(invRot, v);
}

double Tippunkt::MeasurePoint(const Werkzeug& profile, const Vec3& q, Vec3& direction) const {
    return Measure(*this, DirectionQuery(*this, profile, direction), q);
}
double Tippunkt::MeasureEdge(const Werkzeug& profile, const Kante& edge, Vec3& direction, int& start) const {
    return Measure(*this, DirectionQuery(*this, profile, direction), edge, start);
}
double Tippunkt::MeasureTriangle(const Werkzeug& profile, const Dreieck& triangle, Vec3& direction,
                                 int& vertexStart, int& edgeStart) const {
    return Measure(*this, DirectionQuery(*this, profile, direction), triangle, vertexStart, edgeStart);
}
double Tippunkt::MeasurePointWitness(Werkzeug& profile, const Vec3& q, Vec3& witness) const {
    return Measure(*this, WitnessQuery(*this, profile, witness), q);
}
double Tippunkt::MeasureEdgeWitness(Werkzeug& profile, const Kante& edge, Vec3& witness, int& start) const {
    return Measure(*this, WitnessQuery(*this, profile, witness), edge, start);
}
double Tippunkt::MeasureTriangleWitness(Werkzeug& profile, const Dreieck& triangle, Vec3& witness,
                                        int& vertexStart, int& edgeStart) const {
    return Measure(*this, WitnessQuery(*this, profile, witness), triangle, vertexStart, edgeStart);
}

} // namespace prof
