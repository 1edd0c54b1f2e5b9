#pragma once
#include "collision/contact/Motion.h"

namespace prof {

// The general motion: the tip travels on a straight line while the axis turns at a constant rate.
class Bewegung : public Motion {
public:
    // From (0, 0, 0) to (5, 0, 0) with the axis along z.
    Bewegung();
    // The axes are unit vectors.
    Bewegung(const Vec3& startPoint, const Vec3& startAxis, const Vec3& endPoint, const Vec3& endAxis);

    int ContactInterval(const Werkzeug&, Simplex&, double iv[2], double t0, double t1) const override;
    int ContactIntervalUnsigned(const Werkzeug&, Simplex&, double iv[2], double t0, double t1) const override;
    void FrameAt(double t, Tippunkt& frame) const override;
    HeightTrack HeightSamples(const Vec3& p, double t0, double t1) const override;
    SlabPieces HeightSlabIntervals(const Vec3& p, double t0, double t1, double zlo,
                                   double zhi) const override;

private:
    class Search;

    // Above the tip, along the axis at t.
    double HeightAt(double t, const Vec3& inStartFrame) const;

    Tippunkt start; // turned about its axis so that the tool tilts in its yz plane
    double phi;     // the whole turn
    Vec3 D;         // the whole displacement
    Vec3 L;         // the same in the start frame
    double lenL;
};

} // namespace prof
