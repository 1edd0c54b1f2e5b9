#pragma once
#include "collision/contact/Werkzeug.h"

namespace prof {

class Kante;
class Dreieck;

// The frame of a placed profile: its tip is the origin, its axis the local z.
struct Tippunkt {
    Mat3 rot;
    Vec3 trans;
    Mat3 invRot;
    Vec3 origin;
    bool valid = false;

    Tippunkt() = default;
    Tippunkt(const Vec3& origin, const Vec3& unitAxis);

    Vec3 ToLocalPoint(const Vec3&) const;
    Vec3 ToLocalVector(const Vec3&) const;
    Vec3 ToWorldPoint(const Vec3&) const;
    Vec3 ToWorldVector(const Vec3&) const;

    // The signed distance between the placed profile and an obstacle. The direction is the profile's outward
    // normal at its nearest point, zero when they touch or overlap; the witness is the profile's own one. The
    // start indices say which feature to try first, and receive the one that was nearest.
    double MeasurePoint(const Werkzeug&, const Vec3& q, Vec3& direction) const;
    double MeasureEdge(const Werkzeug&, const Kante&, Vec3& direction, int& start) const;
    double MeasureTriangle(const Werkzeug&, const Dreieck&, Vec3& direction, int& vertexStart,
                           int& edgeStart) const;
    double MeasurePointWitness(Werkzeug&, const Vec3& q, Vec3& witness) const;
    double MeasureEdgeWitness(Werkzeug&, const Kante&, Vec3& witness, int& start) const;
    double MeasureTriangleWitness(Werkzeug&, const Dreieck&, Vec3& witness, int& vertexStart,
                                  int& edgeStart) const;
};

} // namespace prof
