#pragma once
#include "collision/contact/Motion.h"

namespace prof {

class HohlWerkzeugTeil;

// An obstacle: a point, an edge or a triangle. The distance queries keep start indices for the next call, so
// one obstacle serves one thread.
class Simplex {
public:
    virtual ~Simplex() = default;
    virtual double Distance(const Tippunkt&, const Werkzeug&, Vec3& normal) = 0;
    virtual double DistanceWitness(const Tippunkt&, Werkzeug&, Vec3& witness) = 0;
    virtual double DistanceToPoint(const Vec3& q) const = 0;
    virtual int TranslationInterval(const Tippunkt&, const Werkzeug&, const Vec3& dLocal, double iv[2]) = 0;
    virtual int PartSide(const HohlWerkzeugTeil&, const Motion&, double t) = 0;
    virtual int HollowIntervals(const HohlWerkzeugTeil& outer, const HohlWerkzeugTeil& inner, const Motion&,
                                int capacity, double* ein, double* aus, double t0, double t1) = 0;
};

} // namespace prof
