#pragma once
#include "collision/contact/Kreisscheibe.h"
#include "collision/contact/Simplex.h"

#include <memory>

namespace prof {

// The part of a profile between two heights, closed by discs where it has a width there. Doesn't own the
// profile. Throws WerkzeugFehler unless z0 < z1.
class Werkzeugscheibe {
public:
    Werkzeugscheibe(Werkzeug& profile, double z0, double z1);
    Werkzeugscheibe(const Werkzeugscheibe&) = delete;
    virtual ~Werkzeugscheibe() = default;

    Werkzeug& profile;
    const double z0, radius0, z1, radius1;
    const std::unique_ptr<Kreisscheibe> bottomDisk, topDisk; // empty where the profile ends in a point
};

// Signed distances at a time of the motion; the witness is the tool's nearest point in the world.
double ProfileDistanceAt(const Motion&, double t, Werkzeug&, Simplex&);
double ProfileWitnessAt(const Motion&, double t, Werkzeug&, Simplex&, Vec3& witness);
double SliceDistanceAt(const Motion&, double t, const Werkzeugscheibe&, Simplex&);
double SliceWitnessAt(const Motion&, double t, const Werkzeugscheibe&, Simplex&, Vec3& witness);
// As Motion::ContactInterval. Throws DecreaseIntervalMayHelpFehler where the contact has a gap: then ask for
// parts of the time.
int SliceContactInterval(const Motion&, const Werkzeugscheibe&, Simplex&, double iv[2], double t0, double t1);

} // namespace prof
