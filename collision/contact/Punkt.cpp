/*
 * Answers the solver's queries for a single point by handing it to the frame, the profile or the
 * tool part, which do the measuring.
 */
#include "collision/contact/Punkt.h"

#include "collision/contact/HohlWerkzeugTeil.h"

namespace prof {

double Punkt::Distance(const Tippunkt& frame, const Werkzeug& profile, Vec3& normal) {
    return frame.MeasurePoint(profile, p, normal);
}

double Punkt::DistanceWitness(const Tippunkt& frame, Werkzeug& profile, Vec3& witness) {
    return frame.MeasurePointWitness(profile, p, witness);
}

double Punkt::DistanceToPoint(const Vec3& q) const {
    return len3(q - p);
}

// Only the point is converted here; dLocal must already be in the frame's local coordinates.
int Punkt::TranslationInterval(const Tippunkt& frame, const Werkzeug& profile, const Vec3& dLocal,
                               double iv[2]) {
    return profile.PointTranslationInterval(Punkt(frame.ToLocalPoint(p)), dLocal, iv);
}

// A positive distance gives -1; a distance of exactly 0 counts with the negative ones and gives 1.
int Punkt::PartSide(const HohlWerkzeugTeil& part, const Motion& motion, double t) {
    return part.DistanceAt(t, motion, *this) > 0 ? -1 : 1;
}

} // namespace prof
