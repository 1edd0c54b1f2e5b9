#pragma once
#include "collision/contact/Tippunkt.h"

namespace prof {

class Simplex;

// Height of a point over the tool's tip along a motion: n monotone pieces between n + 1 entries.
struct HeightTrack {
    int n = 0;
    double t[6], z[6];
};
// The pieces of a motion in which a point lies between two heights.
struct SlabPieces {
    int n = 0;
    struct {
        double tIn, zIn, tOut, zOut;
    } p[6];
};

class Motion {
public:
    virtual ~Motion() = default;
    virtual int ContactInterval(const Werkzeug&, Simplex&, double iv[2], double t0, double t1) const = 0;
    virtual int ContactIntervalUnsigned(const Werkzeug&, Simplex&, double iv[2], double t0,
                                        double t1) const = 0;
    virtual void FrameAt(double t, Tippunkt& frame) const = 0;
    virtual HeightTrack HeightSamples(const Vec3& p, double t0, double t1) const = 0;
    virtual SlabPieces HeightSlabIntervals(const Vec3& p, double t0, double t1, double zlo,
                                           double zhi) const = 0;
};

} // namespace prof
