#pragma once
#include "collision/contact/Werkzeug.h"

namespace prof {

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

    double MeasurePoint(const Werkzeug&, const Vec3& q, Vec3& direction) const;
    double MeasurePointWitness(Werkzeug&, const Vec3& q, Vec3& witness) const;
};

} // namespace prof
