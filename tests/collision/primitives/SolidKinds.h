/*
 * Pairs solids with descriptions of the same bodies that aren't read from them: a height, a radius
 * over the height and, for hollow ones, a bore. Tests build the solid through make at a bottom
 * height of their choice and ask HoldsDeeply or IsNear about points, whose heights count from the
 * bottom and not from the frame's origin. In MakeSolidKinds, constructor arguments and formulas
 * have to be changed together.
 */
#pragma once
#include "collision/primitives/CollisionHollowGeometry.h"
#include "collision/primitives/qxCollBelcot.h"
#include "collision/primitives/qxCollSolids.h"
#include "collision/primitives/qxCollTruncated.h"

#include <functional>
#include <string>
#include <vector>

// One solid of each kind, with its outline by a formula of its own.
struct SolidKind {
    std::string name;
    double height;
    std::function<double(double)> radiusAt; // over the height above the bottom
    std::function<std::unique_ptr<cc::qxCollPrimitiveGeo>(double bottomZ)> make;
    // Not 0 but -1 for a solid without a bore: HoldsDeeply compares r - depth with it, which is
    // already negative on the axis, as 0 - 0.015, and would fail against 0.
    std::function<double(double)> boreAt = [](double) { return -1.0; };

    // Whether a point, by its height above the bottom and its distance from the axis, lies deeper than this
    // inside, or less than this outside.
    bool HoldsDeeply(double z, double r, double depth) const {
        // Probes the four corners of a diamond around the point: up and down by depth at the same
        // r, then outwards and inwards at the same height.
        for (const double dz : {-depth, 0.0, depth}) {
            const double dr = dz == 0 ? depth : 0;
            if (z + dz < 0 || z + dz > height) return false;
            if (r + dr > radiusAt(z + dz) || r - dr < boreAt(z + dz)) return false;
        }
        return true;
    }
    // Errs towards yes: it takes the widest outline and the narrowest bore of three heights and
    // then adds the distance once more. A no therefore means clearly off the solid.
    bool IsNear(double z, double r, double distance) const {
        if (z < -distance || z > height + distance) return false;
        double widest = 0, narrowest = 1e9;
        for (const double dz : {-distance, 0.0, distance}) {
            // Points up to the distance beyond an end are still near, but the formulas hold
            // between 0 and height only.
            const double at = std::clamp(z + dz, 0.0, height);
            widest = std::max(widest, radiusAt(at));
            narrowest = std::min(narrowest, boreAt(at));
        }
        return r <= widest + distance && r >= narrowest - distance;
    }
};

inline std::vector<SolidKind> MakeSolidKinds(const cc::qxTolerance& tolerance = {1, 0.01}) {
    using namespace cc;
    // Circle around (centerR, centerZ), outer half. The torus with 2, 3, 2 has the radius 5 at z =
    // 2 and 3 at both ends. The maximum keeps rounding at the ends from giving the root of a
    // negative number.
    const auto arc = [](double radius, double centerR, double centerZ) {
        return [=](double z) {
            return centerR + std::sqrt(std::max(radius * radius - (z - centerZ) * (z - centerZ), 0.0));
        };
    };
    const auto line = [](double bottom, double top, double height) {
        return [=](double z) { return bottom + z * (top - bottom) / height; };
    };
    // Two equal caps, mirrored at half the height. For radius 10, flat 0 and height 4 the drop at
    // z = 2 is 8, so the lens is sqrt(100 - 64) = 6 wide there, half of the 12 passed to
    // qxCollLens.
    const auto lens = [](double radius, double flat, double height) {
        return [=](double z) {
            const double drop = radius - std::min(z, height - z);
            return flat + std::sqrt(std::max(radius * radius - drop * drop, 0.0));
        };
    };
    const auto hollow = [=](const qxCollPrimitiveGeo& outer, const auto& bore) {
        return std::make_unique<CollisionHollowGeometry>(outer, bore.Clone());
    };
    std::vector<SolidKind> kinds;
    // The functions outlive this call inside the result, so they capture by value, which also
    // copies what the reference tolerance refers to. The bore isn't a parameter; hollow kinds set
    // it through kinds.back() right after their add.
    const auto add = [&](std::string name, double height, std::function<double(double)> radiusAt, auto make) {
        kinds.push_back({name, height, radiusAt, make});
    };

    add("flat cylinder", 3, line(4, 4, 3),
        [=](double z) { return std::make_unique<qxCollCylinder>(z, 4, 3, 0, tolerance); });
    add("tall cylinder", 12, line(2, 2, 12),
        [=](double z) { return std::make_unique<qxCollCylinder>(z, 2, 12, 0, tolerance); });
    add("widening cone", 6, line(2, 4, 6),
        [=](double z) { return std::make_unique<qxCollCone>(z, 2, 4, 6, 0, tolerance); });
    add("narrowing cone", 12, line(3, 1, 12),
        [=](double z) { return std::make_unique<qxCollCone>(z, 3, 1, 12, 0, tolerance); });
    // Nearly a cylinder: the radii differ by 2e-6 over a height of 15.
    add("slender cone", 15, line(3, 3.000002, 15),
        [=](double z) { return std::make_unique<qxCollCone>(z, 3, 3.000002, 15, 0, tolerance); });
    add("sphere", 6, arc(3, 0, 3), [=](double z) { return std::make_unique<qxCollSphere>(z, 3, tolerance); });
    add("torus", 4, arc(2, 3, 2),
        [=](double z) { return std::make_unique<qxCollTorus>(z, 5, 2, tolerance); });
    // The centre of the arc is placed so that the radius at the top is sqrt(400 - 76) - 15 = 3, as
    // passed to the constructor.
    add("barrel", 10, arc(20, -15, 10 - std::sqrt(76)),
        [=](double z) { return std::make_unique<qxCollBarrel>(10, 3, 5, 15, z, tolerance); });
    // Radii at height 10 of arcs with radius 20 around heights 4 and 12. The distances 6 and 2
    // give about 4.08 and 4.90.
    const double top = std::sqrt(400 - 36) - 15, topBelowCenter = std::sqrt(400 - 4) - 15;
    add("advanced barrel", 10, arc(20, -15, 4),
        [=](double z) { return std::make_unique<qxCollBarrelAdvanced>(10, top, 5, -15, 4, z, tolerance); });
    add("advanced barrel below its centre", 10, arc(20, -15, 12), [=](double z) {
        return std::make_unique<qxCollBarrelAdvanced>(10, topBelowCenter, 5, -15, 12, z, tolerance);
    });
    add("lens", 4, lens(10, 0, 4),
        [=](double z) { return std::make_unique<qxCollLens>(10, 12, z, 0, tolerance, 0, 0, 0); });
    add("flat lens", 2 * (10 - std::sqrt(84)), lens(10, 2, 2 * (10 - std::sqrt(84))),
        [=](double z) { return std::make_unique<qxCollLens>(10, 12, z, 0, tolerance, 2, 0, 0); });
    // Cut out of the full sphere between heights 1 and 5. Its centre at 4 is therefore 3 above the
    // new bottom; the truncated kinds below shift their centres in the same way.
    add("truncated sphere", 4, arc(4, 0, 3),
        [=](double z) { return std::make_unique<qxCollTruncatedSphere>(z, 4, tolerance, 1, 5, 0); });
    add("truncated torus", 2, arc(2, 3, 0.5),
        [=](double z) { return std::make_unique<qxCollTruncatedTorus>(z, 5, 2, tolerance, 1.5, 3.5, 0); });
    // The centre of the arc, at about 1.28 in the whole barrel, ends up below the cut at 3, so
    // this piece narrows from its bottom upwards.
    add("truncated barrel", 4, arc(20, -15, 10 - std::sqrt(76) - 3), [=](double z) {
        return std::make_unique<qxCollTruncatedBarrel>(z, 10, 3, 5, 15, tolerance, 3, 7, 0);
    });
    add("truncated advanced barrel", 6, arc(20, -15, 1), [=](double z) {
        return std::make_unique<qxCollTruncatedBarrelAdvanced>(z, 10, top, 5, -15, 4, tolerance, 3, 9, 0, 0);
    });
    add("truncated advanced barrel below its centre", 6, arc(20, -15, 9), [=](double z) {
        return std::make_unique<qxCollTruncatedBarrelAdvanced>(z, 10, topBelowCenter, 5, -15, 12, tolerance,
                                                               3, 9, 0, 0);
    });
    add("hollow cylinder", 8, line(5, 5, 8), [=](double z) {
        return hollow(qxCollCylinder(z, 5, 8, 0, tolerance), CollisionInteriorCylinder(3, 8));
    });
    kinds.back().boreAt = line(3, 3, 8);
    // The wall thins from 5 - 2 = 3 at the bottom to 3 - 2.5 = 0.5 at the top.
    add("hollow cone", 8, line(5, 3, 8), [=](double z) {
        return hollow(qxCollCone(z, 5, 3, 8, 0, tolerance), CollisionInteriorCone(2, 2.5, 8));
    });
    kinds.back().boreAt = line(2, 2.5, 8);
    return kinds;
}
