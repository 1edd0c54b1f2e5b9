#pragma once
#include "collision/contact/Simplex.h"

namespace prof {

// One wall of a hollow tool: a whole profile or a slice of one.
class HohlWerkzeugTeil {
public:
    virtual ~HohlWerkzeugTeil() = default;
    virtual double BottomHeight() const = 0;
    virtual double TopHeight() const = 0;
    virtual double BottomRadius() const = 0;
    virtual double TopRadius() const = 0;
    virtual double DistanceAt(double t, const Motion&, Simplex&) const = 0;
    virtual int ContactInterval(const Motion&, Simplex&, double iv[2], double t0, double t1) const = 0;
};

} // namespace prof
