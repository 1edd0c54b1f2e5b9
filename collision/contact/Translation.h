#pragma once
#include "collision/contact/Motion.h"

namespace prof {

// A straight move with a fixed axis, solved in closed form.
class Translation : public Motion {
public:
    Translation() : Translation({0, 0, 0}, {0, 0, 1}, {5, 0, 0}) {}
    // The axis is a unit vector. Throws TranslationsFehler when the ends are closer than 1e-7.
    Translation(const Vec3& start, const Vec3& axis, const Vec3& end);

    int ContactInterval(const Werkzeug&, Simplex&, double iv[2], double t0, double t1) const override;
    int ContactIntervalUnsigned(const Werkzeug& profile, Simplex& obstacle, double iv[2], double t0,
                                double t1) const override {
        return ContactInterval(profile, obstacle, iv, t0, t1);
    }
    void FrameAt(double t, Tippunkt& frame) const override;
    HeightTrack HeightSamples(const Vec3& p, double t0, double t1) const override;
    SlabPieces HeightSlabIntervals(const Vec3& p, double t0, double t1, double zlo,
                                   double zhi) const override;

private:
    Vec3 A, axis;
    Vec3 d, dProfile; // the whole way, in the world's and in the profile's coordinates

    double HeightAt(double t, const Vec3& p) const { return dot3(axis, p - A) - t * dProfile.z; }
};

} // namespace prof
