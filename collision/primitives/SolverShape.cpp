/*
 * Builds the profiles that the contact solver works with and asks it for contacts at rest or along
 * a motion. The Make functions check the measures and choose between the solver's flat and tall
 * classes by proportion; a barrel with hardly any bulge falls back to a cone, and a cone with
 * nearly equal radii to a cylinder. SolverShape then sends its queries to the slice if it has one,
 * or else to the whole profile. Solver states become a qxCheckRes, while most solver exceptions
 * pass through.
 */
#include "collision/primitives/SolverShape.h"

#include "collision/contact/AsyTonne.h"
#include "collision/contact/ProfErrors.h"
#include "collision/contact/Zylinder.h"

#include <algorithm>

namespace cc {

namespace {

constexpr double kSmallest = 1e-9; // measure that the solver takes

// Status 2 means contact and 0 none; another status becomes an exception in the result. The
// interval is read for status 2 alone, so callers may pass it uninitialised.
qxCheckRes MakeCheckRes(int status, const double interval[2]) {
    qxCheckRes result;
    if (status == 2)
        result = {true, interval[0], interval[1], {}};
    else if (status != 0)
        result.SetException(7001, "prof coll interval exception");
    return result;
}

// Halves the time for as long as the solver asks for it.
void FindSliceContact(const prof::Motion& motion, const prof::Werkzeugscheibe& slice, prof::Simplex& obstacle,
                      double t0, double t1, qxCheckRes& result) {
    // From a whole motion of length 1, pieces down to 1/64 = 0.0156 are still tried. Halving once
    // more gives 0.0078, which is refused, and this bounds the recursion.
    constexpr double shortest = 0.010000000001;
    if (t1 - t0 <= shortest) {
        result.SetException(7007, "Check interval with exception handling failed");
        return;
    }
    try {
        double interval[2];
        const int status = prof::SliceContactInterval(motion, slice, obstacle, interval, t0, t1);
        const qxCheckRes found = MakeCheckRes(status, interval);
        // An error in one piece doesn't discard contacts found in others. The pieces share one
        // result, whose interval runs from the earliest entry to the latest exit and so covers
        // gaps between them.
        if (found.HasException()) result.exception = found.exception;
        if (!found.collides) return;
        result.collides = true;
        result.entry = std::min(result.entry, found.entry);
        result.exit = std::max(result.exit, found.exit);
    } catch (const prof::DecreaseIntervalMayHelpFehler&) {
        const double middle = (t0 + t1) / 2;
        FindSliceContact(motion, slice, obstacle, t0, middle, result);
        FindSliceContact(motion, slice, obstacle, middle, t1, result);
    }
}

} // namespace

bool SolverShape::Touches(const prof::Tippunkt& placement, const prof::Bewegung& still,
                          prof::Simplex& obstacle) const {
    constexpr double rounding = 1e-12; // of a distance to a cut
    if (mSlice) return prof::SliceDistanceAt(still, 0, *mSlice, obstacle) <= rounding;
    prof::Vec3 normal;
    return obstacle.Distance(placement, *mProfile, normal) <= 0;
}

qxCheckRes SolverShape::FindContact(const prof::Motion& motion, prof::Simplex& obstacle) const {
    if (mSlice) {
        qxCheckRes result;
        FindSliceContact(motion, *mSlice, obstacle, 0, 1, result);
        return result;
    }
    double interval[2];
    return MakeCheckRes(motion.ContactInterval(*mProfile, obstacle, interval, 0, 1), interval);
}

SolverShape::Profile MakeCylinderProfile(double height, double radius, double bottomZ) {
    height = std::max(height, kSmallest);
    radius = std::max(radius, kSmallest);
    // A height of 4 with radius 2 is still flat; anything taller takes the other class.
    if (2 * radius >= height) return std::make_unique<prof::Zylinder_flach>(height, radius, bottomZ);
    return std::make_unique<prof::Zylinder_hoch>(height, radius, bottomZ);
}

SolverShape::Profile MakeConeProfile(double height, double bottomRadius, double topRadius, double bottomZ) {
    // Written as a negated test so that NaN is refused too.
    if (!(height >= kSmallest && bottomRadius >= kSmallest && topRadius >= kSmallest))
        throw prof::WerkzeugFehler();
    if (std::abs(bottomRadius - topRadius) < kSmallest)
        return MakeCylinderProfile(height, bottomRadius, bottomZ);
    const auto make = [&]<class Cone>(std::type_identity<Cone>) -> SolverShape::Profile {
        return std::make_unique<Cone>(height, bottomRadius, topRadius, bottomZ);
    };
    // Compares the height with twice the geometric mean of the radii: for 1 and 4 the limit is 4.
    // For equal radii it is the diameter, as for cylinders.
    const bool isTall = height > 2 * std::sqrt(bottomRadius * topRadius);
    if (topRadius > bottomRadius)
        return isTall ? make(std::type_identity<prof::Konus_links_hoch>())
                      : make(std::type_identity<prof::Konus_links_flach>());
    return isTall ? make(std::type_identity<prof::Konus_rechts_hoch>())
                  : make(std::type_identity<prof::Konus_rechts_flach>());
}

SolverShape::Profile MakeBarrelProfile(double bottomRadius, double topRadius, double height, double arcRadius,
                                       double bottomZ) {
    if (!(height >= kSmallest && bottomRadius >= kSmallest && topRadius >= kSmallest))
        throw prof::WerkzeugFehler();
    // In the half section the chord runs from the lower rim to the upper one, and the arc's centre lies on
    // its middle normal.
    const double growth = topRadius - bottomRadius, chord = std::hypot(height, growth);
    // An arc spans no chord longer than its diameter.
    if (!(chord / 2 <= arcRadius)) throw prof::WerkzeugFehler();
    const double toCenter = std::sqrt(arcRadius * arcRadius - chord * chord / 4);
    if (std::abs(arcRadius - toCenter) / arcRadius < kSmallest)
        return MakeConeProfile(height, bottomRadius, topRadius, bottomZ);

    // The centre lies inwards from the chord's middle, and higher when the top is the wider end.
    // With both rims at 6, height 8 and arc radius 5, toCenter is 3, so the centre is at half
    // height and radius 3.
    const double centerZ = bottomZ + height / 2 + toCenter * growth / chord;
    const double centerRadius = (bottomRadius + topRadius) / 2 - toCenter * height / chord;
    if (centerZ < bottomZ - kSmallest || centerZ > bottomZ + height + kSmallest ||
        centerRadius > bottomRadius + kSmallest || centerRadius > topRadius + kSmallest)
        throw prof::WerkzeugFehler();

    const double reach = arcRadius + bottomZ;
    // Works out to (arcRadius - c) * (arcRadius + c - height), where c is the centre's height
    // above the bottom: how far the full circle reaches below the bottom times how far above the
    // top. For arc radius 5, height 8 and c = 4 it is 1, so a centre radius of 3 gives the flat
    // class and -2 the tall one.
    const double w = reach * reach - (reach - centerZ) * (height + 2 * bottomZ) - centerZ * centerZ;
    if (std::sqrt(std::max(w, 0.0)) + centerRadius >= 0)
        return std::make_unique<prof::AsyTonne_flach>(bottomRadius, topRadius, height, arcRadius, bottomZ);
    return std::make_unique<prof::AsyTonne_hoch>(bottomRadius, topRadius, height, arcRadius, bottomZ);
}

SolverShape::Profile MakeBarrelProfileToCenter(double bottomRadius, double topRadius, double largestRadius,
                                               double height, double arcRadius, double centerHeight) {
    // With the centre at or above the height, topRadius is ignored and the barrel ends at the
    // centre. A height of 8 with the centre at 10 gives a barrel 10 high.
    if (centerHeight + 1e-12 >= height)
        return MakeBarrelProfile(bottomRadius, largestRadius, centerHeight, arcRadius, 0);
    return MakeBarrelProfile(bottomRadius, topRadius, height, arcRadius, 0);
}

} // namespace cc
