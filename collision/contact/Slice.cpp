/*
 * Answers distance and contact questions for a slice of a profile by asking the whole profile
 * first and correcting at the cuts. The witness decides: where its local height lies beyond a cut
 * that has a disc, the distance to that disc replaces the profile's. For contact over time, the
 * profile's interval is found first and Cutter then trims it at the bottom and the top. The frame
 * is rebuilt from the motion at the same t, because witnesses come back in world coordinates and
 * heights are local.
 */
#include "collision/contact/Slice.h"

#include "collision/contact/ProfErrors.h"

#include <algorithm>

namespace prof {
namespace {

double RadiusBetween(const Werkzeug& profile, double z0, double z1, double z) {
    // Runs while radius0 is initialised, before the discs are made. The negated test also refuses
    // NaN.
    if (!(z0 < z1)) throw WerkzeugFehler();
    return profile.RadiusAt(z);
}

std::unique_ptr<Kreisscheibe> MakeDisk(double radius, double z) {
    return radius > 0 ? std::make_unique<Kreisscheibe>(radius, z) : nullptr;
}

// Keeps only what touches on one side of a cut. Beside the contact with the cut's disc itself, one look tells
// for the whole stretch.
class Cutter {
public:
    Cutter(const Motion& motion, Werkzeug& profile, Simplex& obstacle)
        : motion(motion), profile(profile), obstacle(obstacle) {}

    // False when nothing is left.
    bool Cut(const Kreisscheibe& disk, double height, bool keepAbove, double iv[2]) const {
        double touching[2];
        const auto isCutOff = [&](double from, double to) {
            const double t = (from + to) / 2;
            Vec3 witness;
            // The middle of a contact stretch should touch. A clear distance there means the
            // contact has a gap, and one look can't speak for the whole stretch.
            if (ProfileWitnessAt(motion, t, profile, obstacle, witness) > 2e-9)
                throw DecreaseIntervalMayHelpFehler();
            Tippunkt frame;
            motion.FrameAt(t, frame);
            const double z = frame.ToLocalPoint(witness).z;
            return keepAbove ? height > z : z > height;
        };
        if (motion.ContactIntervalUnsigned(disk, obstacle, touching, iv[0], iv[1]) == 0)
            return !isCutOff(iv[0], iv[1]);
        // With contact over 0.2..0.8 and the disc touching over 0.4..0.5, the looks are at 0.3 and
        // 0.65. If the first is cut off, the interval starts at 0.4; the disc's own contact stays
        // in either case.
        if (touching[0] > iv[0] && isCutOff(iv[0], touching[0])) iv[0] = touching[0];
        if (iv[1] > touching[1] && isCutOff(touching[1], iv[1])) iv[1] = touching[1];
        return true;
    }

private:
    const Motion& motion;
    Werkzeug& profile;
    Simplex& obstacle;
};

} // namespace

Werkzeugscheibe::Werkzeugscheibe(Werkzeug& profile, double z0, double z1)
    : profile(profile), z0(z0), radius0(RadiusBetween(profile, z0, z1, z0)), z1(z1),
      radius1(profile.RadiusAt(z1)), bottomDisk(MakeDisk(radius0, z0)), topDisk(MakeDisk(radius1, z1)) {}

double ProfileDistanceAt(const Motion& motion, double t, Werkzeug& profile, Simplex& obstacle) {
    Tippunkt frame;
    motion.FrameAt(t, frame);
    Vec3 normal;
    return obstacle.Distance(frame, profile, normal);
}

double ProfileWitnessAt(const Motion& motion, double t, Werkzeug& profile, Simplex& obstacle, Vec3& witness) {
    Tippunkt frame;
    motion.FrameAt(t, frame);
    return obstacle.DistanceWitness(frame, profile, witness);
}

double SliceDistanceAt(const Motion& motion, double t, const Werkzeugscheibe& slice, Simplex& obstacle) {
    Vec3 witness;
    return SliceWitnessAt(motion, t, slice, obstacle, witness);
}

double SliceWitnessAt(const Motion& motion, double t, const Werkzeugscheibe& slice, Simplex& obstacle,
                      Vec3& witness) {
    const double distance = ProfileWitnessAt(motion, t, slice.profile, obstacle, witness);
    if (!slice.bottomDisk && !slice.topDisk) return distance;
    Tippunkt frame;
    motion.FrameAt(t, frame);
    const double z = frame.ToLocalPoint(witness).z;
    if (slice.bottomDisk && slice.z0 > z)
        return ProfileWitnessAt(motion, t, *slice.bottomDisk, obstacle, witness);
    if (slice.topDisk && z > slice.z1) return ProfileWitnessAt(motion, t, *slice.topDisk, obstacle, witness);
    // In an overlap the way out through a cut face can be shorter than through the profile's side.
    // Between heights 0 and 10, a distance of -3 with the witness at height 1 becomes max(-3, -1,
    // -9) = -1.
    double depth = distance;
    if (distance < 0 && slice.bottomDisk) depth = std::max(depth, slice.z0 - z);
    if (distance < 0 && slice.topDisk) depth = std::max(depth, z - slice.z1);
    return depth;
}

int SliceContactInterval(const Motion& motion, const Werkzeugscheibe& slice, Simplex& obstacle, double iv[2],
                         double t0, double t1) {
    const int status = motion.ContactInterval(slice.profile, obstacle, iv, t0, t1);
    if (status == 0) return 0;
    const Cutter cutter(motion, slice.profile, obstacle);
    if (slice.bottomDisk && !cutter.Cut(*slice.bottomDisk, slice.z0, true, iv)) return 0;
    if (slice.topDisk && !cutter.Cut(*slice.topDisk, slice.z1, false, iv)) return 0;
    return status;
}

} // namespace prof
