#pragma once
#include "collision/contact/Simplex.h"

namespace prof {

// The straight edge from A to B. Throws KantenFehler when it is shorter than 1e-9.
class Kante : public Simplex {
public:
    Vec3 A, B;
    Vec3 e; // B - A
    double length;
    int endpointHint = 0; // the end at which the next distance query starts

    Kante(const Vec3& a, const Vec3& b);

    // 0 at A, 1 at B.
    double ParameterOf(const Vec3& x) const;

    double Distance(const Tippunkt&, const Werkzeug&, Vec3& normal) override;
    double DistanceWitness(const Tippunkt&, Werkzeug&, Vec3& witness) override;
    double DistanceToPoint(const Vec3& q) const override;
    int TranslationInterval(const Tippunkt&, const Werkzeug&, const Vec3& dLocal, double iv[2]) override;
    int PartSide(const HohlWerkzeugTeil&, const Motion&, double t) override;
    int HollowIntervals(const HohlWerkzeugTeil& outer, const HohlWerkzeugTeil& inner, const Motion&,
                        int capacity, double* ein, double* aus, double t0, double t1) override;
};

} // namespace prof
