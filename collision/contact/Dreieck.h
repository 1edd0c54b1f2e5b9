#pragma once
#include "collision/contact/Simplex.h"

namespace prof {

// A triangle with what its queries need. Edge i runs from vertex i to the next one. Throws DreiecksFehler
// when the vertices lie on a line.
class Dreieck : public Simplex {
public:
    Vec3 P[3];
    Vec3 e[3];
    double L[3]; // edge lengths
    Vec3 n;      // unit normal; the plane is n x + f = 0
    double f;
    Vec3 m[3];           // unit vectors in the plane, from edge i towards the opposite vertex
    double k[3];         // a point x of the plane lies on the inner side of edge i when m[i] x + k[i] >= 0
    int vertexStart = 0; // where the next distance query starts
    int edgeStart = 0;

    Dreieck(const Vec3& p0, const Vec3& p1, const Vec3& p2);

    double Distance(const Tippunkt&, const Werkzeug&, Vec3& normal) override;
    double DistanceWitness(const Tippunkt&, Werkzeug&, Vec3& witness) override;
    double DistanceToPoint(const Vec3& q) const override;
    int TranslationInterval(const Tippunkt&, const Werkzeug&, const Vec3& dLocal, double iv[2]) override;
    int PartSide(const HohlWerkzeugTeil&, const Motion&, double t) override;
    int HollowIntervals(const HohlWerkzeugTeil& outer, const HohlWerkzeugTeil& inner, const Motion&,
                        int capacity, double* ein, double* aus, double t0, double t1) override;

private:
    // For a triangle in the profile's frame and a profile that moves along d, in the triangle's plane or
    // through it.
    int TranslationInPlane(const Werkzeug&, const Vec3& d, double iv[2]) const;
    int TranslationAcrossPlane(const Werkzeug&, const Vec3& d, double iv[2]) const;
};

} // namespace prof
