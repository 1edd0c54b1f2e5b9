/*
 * Turns profiles and slices into the two walls of a hollow tool and checks that they fit together.
 * The end heights and radii of a profile are read according to its concrete type, while a slice
 * carries its own. The public constructors make both walls and hand them to the private one, which
 * takes ownership of them and throws when they don't fit. The walls only refer to the profile or
 * slice they were made from, so that has to outlive the tool.
 */
#include "collision/contact/HohlWerkzeug.h"

#include "collision/contact/AsyTonne.h"
#include "collision/contact/Konus.h"
#include "collision/contact/Linse.h"
#include "collision/contact/ProfErrors.h"
#include "collision/contact/Torus.h"

namespace prof {

namespace {
constexpr double SmallestRadius = 1e-9;
}

std::unique_ptr<HohlWerkzeugTeil> HohlWerkzeugTeilMacher::Make(Werkzeug& profile) const {
    const auto make = [&profile](double z0, double z1, double r0, double r1) {
        return std::make_unique<HohlWerkzeugTeil_wz>(profile, z0, z1, r0, r1);
    };
    if (const auto* torus = dynamic_cast<const Torus*>(&profile)) {
        // The radius at the bottom height stands for both ends.
        const double ring = torus->RadiusAt(torus->z0);
        return make(torus->z0, torus->ztop, ring, ring);
    }
    if (const auto* cone = dynamic_cast<const Konus*>(&profile))
        return make(cone->z0, cone->z1, cone->r1, cone->r2);
    if (const auto* barrel = dynamic_cast<const AsyTonne*>(&profile))
        return make(barrel->bottomZ, barrel->topZ, barrel->bottomRadius, barrel->topRadius);
    if (const auto* lens = dynamic_cast<const Linse_flach*>(&profile);
        lens && lens->flatRadius >= SmallestRadius)
        return make(lens->bottomZ, lens->topZ, lens->flatRadius, lens->flatRadius);
    // A lens whose flat is too small ends up here, like a profile of a type not listed above.
    throw NichtAlsHohlWerkzeugTeilMoeglichFehler();
}

std::unique_ptr<HohlWerkzeugTeil> HohlWerkzeugTeilMacher::Make(const Werkzeugscheibe& slice) const {
    // Negated so that a NaN radius throws as well.
    if (!(slice.radius0 >= SmallestRadius && slice.radius1 >= SmallestRadius)) throw HohlWerkzeugTeilFehler();
    return std::make_unique<HohlWerkzeugTeil_wzs>(slice);
}

HohlWerkzeug::HohlWerkzeug(std::unique_ptr<HohlWerkzeugTeil> outerWall,
                           std::unique_ptr<HohlWerkzeugTeil> innerWall)
    : outer(std::move(outerWall)), inner(std::move(innerWall)) {
    // These names are the members; the parameters have been moved from and are empty by now.
    // Heights are compared exactly, so 10 and 10.0000001 don't fit, whereas equal radii do.
    const bool fits =
        inner->BottomHeight() == outer->BottomHeight() && inner->TopHeight() == outer->TopHeight() &&
        inner->BottomRadius() <= outer->BottomRadius() && inner->TopRadius() <= outer->TopRadius();
    if (!fits) throw HohlWerkzeugFehler();
}

HohlWerkzeug::HohlWerkzeug(Werkzeug& outer, Werkzeug& inner)
    : HohlWerkzeug(HohlWerkzeugTeilMacher().Make(outer), HohlWerkzeugTeilMacher().Make(inner)) {}
HohlWerkzeug::HohlWerkzeug(Werkzeug& outer, const Werkzeugscheibe& inner)
    : HohlWerkzeug(HohlWerkzeugTeilMacher().Make(outer), HohlWerkzeugTeilMacher().Make(inner)) {}
HohlWerkzeug::HohlWerkzeug(const Werkzeugscheibe& outer, const Werkzeugscheibe& inner)
    : HohlWerkzeug(HohlWerkzeugTeilMacher().Make(outer), HohlWerkzeugTeilMacher().Make(inner)) {}
HohlWerkzeug::HohlWerkzeug(const Werkzeugscheibe& outer, Werkzeug& inner)
    : HohlWerkzeug(HohlWerkzeugTeilMacher().Make(outer), HohlWerkzeugTeilMacher().Make(inner)) {}

} // namespace prof
