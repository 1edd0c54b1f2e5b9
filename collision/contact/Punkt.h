/*
 * The simplest obstacle, a single point, behind the common Simplex interface, so that the solver
 * can treat it like the others. It holds only its position, and the queries take frame, profile or
 * motion as arguments.
 */
#pragma once
#include "collision/contact/Simplex.h"

namespace prof {

class Punkt : public Simplex {
public:
    Vec3 p;

    // Explicit, so that a plain vector doesn't silently become an obstacle.
    explicit Punkt(const Vec3& point) : p(point) {}

    double Distance(const Tippunkt&, const Werkzeug&, Vec3& normal) override;
    double DistanceWitness(const Tippunkt&, Werkzeug&, Vec3& witness) override;
    double DistanceToPoint(const Vec3& q) const override;
    int TranslationInterval(const Tippunkt&, const Werkzeug&, const Vec3& dLocal, double iv[2]) override;
    int PartSide(const HohlWerkzeugTeil&, const Motion&, double t) override;
    int HollowIntervals(const HohlWerkzeugTeil& outer, const HohlWerkzeugTeil& inner, const Motion&,
                        int capacity, double* ein, double* aus, double t0, double t1) override;
};

} // namespace prof
