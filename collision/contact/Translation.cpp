/*
 * Moves a profile in a straight line, with time 0 at the start and 1 at the end. As the axis is
 * fixed, the way has constant local coordinates, and heights along the axis change linearly with
 * time. Contact is first ruled out cheaply from the distance at t0, then solved from the start
 * frame and clipped to the time asked for.
 */
#include "collision/contact/Translation.h"

#include "collision/contact/ProfErrors.h"
#include "collision/contact/Simplex.h"

#include <algorithm>

namespace prof {

Translation::Translation(const Vec3& start, const Vec3& unitAxis, const Vec3& end)
    : A(start), axis(unitAxis), d(end - start) {
    if (!(len3(d) >= 1e-7)) throw TranslationsFehler();
    dProfile = Tippunkt(A, axis).ToLocalVector(d);
}

void Translation::FrameAt(double t, Tippunkt& frame) const {
    frame = Tippunkt(A + t * d, axis);
}

int Translation::ContactInterval(const Werkzeug& profile, Simplex& obstacle, double iv[2], double t0,
                                 double t1) const {
    Tippunkt frame;
    FrameAt(t0, frame);
    Vec3 normal;
    const double distance = obstacle.Distance(frame, profile, normal);
    if (distance > 1e-8) {
        // The gap can't close faster than the motion along the normal. A distance of 2 closing at
        // 4 from t0 = 0.1 allows no contact before 0.6.
        const double closing = dot3(normal, d);
        if (closing <= 0 || distance / closing + t0 > t1) return 0;
    }
    FrameAt(0, frame);
    if (const int found = obstacle.TranslationInterval(frame, profile, dProfile, iv); found != 2)
        return found;
    if (iv[0] > t1 || iv[1] < t0) return 0;
    iv[0] = std::max(iv[0], t0);
    iv[1] = std::min(iv[1], t1);
    return 2;
}

HeightTrack Translation::HeightSamples(const Vec3& p, double t0, double t1) const {
    HeightTrack track;
    track.n = 1;
    track.t[0] = t0;
    track.t[1] = t1;
    track.z[0] = HeightAt(t0, p);
    track.z[1] = HeightAt(t1, p);
    return track;
}

SlabPieces Translation::HeightSlabIntervals(const Vec3& p, double t0, double t1, double zlo,
                                            double zhi) const {
    SlabPieces pieces;
    const double start = HeightAt(t0, p), end = HeightAt(t1, p);
    if (std::max(start, end) < zlo || std::min(start, end) > zhi) return pieces;
    // The height that a limit allows, and when the point is there.
    const auto limit = [&](double z, double t, double& tAt, double& zAt) {
        zAt = std::clamp(z, zlo, zhi);
        // Only a moved height gets here, and then start and end differ, so dProfile.z isn't zero.
        // Height 12 at time 0, falling by 20, meets a limit of 10 at 0.1.
        tAt = zAt == z ? t : (HeightAt(0, p) - zAt) / dProfile.z;
    };
    pieces.n = 1;
    limit(start, t0, pieces.p[0].tIn, pieces.p[0].zIn);
    limit(end, t1, pieces.p[0].tOut, pieces.p[0].zOut);
    return pieces;
}

} // namespace prof
