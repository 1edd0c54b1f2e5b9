/*
 * Decides cheaply whether a point may lie within a distance of a target, first for a target at
 * rest and then for one that moves between two frames. Prepare replaces the primitives by spheres,
 * cones and cylinders; IsWithinDistance then asks whether the point is near one of them. Meshes
 * and turning parts are covered by larger bodies, so a positive answer can be too cautious.
 * Prepare must come first, as the tests use the axis and solids that it stores.
 */
#include "collision/operation/CollDistApprox.h"

#include "collision/primitives/VisitPrimitive.h"
#include "geometry/core/qxcadcamException.h"

namespace cc {
namespace {

using Point = CollDistApproxIf::Point;

double Square(double x) {
    return x * x;
}

// Around any primitive. A mesh may lie beside the axis.
struct Cylinder {
    double bottom, top, radius;

    explicit Cylinder(const qxCollSolid& solid)
        : bottom(solid.GetBottomZ()), top(solid.GetTopZ()), radius(solid.GetWidestRadius()) {}
    // The farther side counts in x and in y: a box from -3 to 1 and from -2 to 4 gives hypot(3, 4)
    // = 5.
    explicit Cylinder(const qxCollMesh& mesh)
        : bottom(mesh.GetBottomZ() + mesh.GetBox().min.z), top(mesh.GetBottomZ() + mesh.GetBox().max.z),
          radius(std::hypot(std::max(-mesh.GetBox().min.x, mesh.GetBox().max.x),
                            std::max(-mesh.GetBox().min.y, mesh.GetBox().max.y))) {}
    explicit Cylinder(const qxCollPrimitiveGeo&) {
        throw misc::qxException(0, "coll dist appr stat pos exception 1");
    }
};

} // namespace

void CollDistAppStatPos::Prepare(CollTarget target, const qxCollFrame& frame) {
    mSolids.clear();
    mAxis = frame.axis;
    for (const qxCollPrimitiveGeo* primitive : target) Add(*primitive, frame);
}

void CollDistAppStatPos::Add(const qxCollPrimitiveGeo& primitive, const qxCollFrame& frame) {
    const auto add = [&](auto kind, double bottom, double top, double bottomRadius, double topRadius) {
        // The centre lies halfway up: bottom 2 and top 6 put it 4 along the axis, with height 4.
        mSolids.push_back(
            {kind, frame.origin + (bottom + top) / 2 * frame.axis, bottomRadius, topRadius, top - bottom});
    };
    VisitPrimitive(
        primitive, [&](const CollisionHollowGeometry& hollow) { Add(hollow.GetOuter(), frame); },
        [&](const qxCollSphere& sphere) {
            add(Solid::Sphere, sphere.GetBottomZ(), sphere.GetTopZ(), sphere.GetRadius(), sphere.GetRadius());
        },
        [&](const qxCollCone& cone) {
            add(Solid::Cone, cone.GetBottomZ(), cone.GetTopZ(), cone.GetBottomRadius(), cone.GetTopRadius());
        },
        [&](const qxCollCylinder& solid) {
            add(Solid::Cylinder, solid.GetBottomZ(), solid.GetTopZ(), solid.GetRadius(), solid.GetRadius());
        },
        [&](const auto& other) {
            const Cylinder around(other);
            add(Solid::RoundedCylinder, around.bottom, around.top, around.radius, around.radius);
        });
}

bool CollDistAppStatPos::IsWithinDistance(const Point& point, double distance) const {
    return std::ranges::any_of(mSolids, [&](const Solid& solid) { return IsNear(solid, point, distance); });
}

bool CollDistAppStatPos::IsNear(const Solid& solid, const Point& point, double d) const {
    const Point w = point - solid.center;
    if (solid.kind == Solid::Sphere) return w.Length2() <= Square(solid.topRadius + d);

    // The cross product gives the distance from the axis only while the axis has unit length.
    const double along = Dot(w, mAxis), across2 = Cross(w, mAxis).Length2(), half = solid.height / 2,
                 radius = std::max(solid.bottomRadius, solid.topRadius);
    if (std::abs(along) > half + d || across2 > Square(radius + d)) return false;
    // A grown cylinder keeps sharp edges, so a point by the rim passes at up to about 1.41 d.
    if (solid.kind == Solid::Cylinder) return true;
    // Beyond an end and outside the radius, the rim is nearest. With d = 1, a point 0.8 past both
    // is 1.13 away and fails.
    if (solid.kind == Solid::RoundedCylinder)
        return across2 <= Square(radius) || std::abs(along) <= half ||
               Square(std::sqrt(across2) - radius) + Square(std::abs(along) - half) <= d * d;

    // The side of the cone, moved outwards.
    const double slope = (solid.topRadius - solid.bottomRadius) / solid.height,
                 middle = (solid.bottomRadius + solid.topRadius) / 2 + d * std::sqrt(1 + slope * slope);
    // Moving the side by d widens a section by more than d when the side slopes. Radii 2 and 5
    // over height 4 have slope 0.75, so d = 2 adds 2.5 and the middle radius is 6. The clamp stops
    // a negative radius from becoming positive when squared.
    return across2 <= Square(std::max(0.0, middle + along * slope));
}

void CollDistAppDynPos::PrepareMovement(const qxCollFramePair& move, double lag) {
    mAxis = move.start.axis + move.end.axis;
    // Opposite axes cancel out and leave no middle direction to normalize.
    if (mAxis.Length2() == 0) throw cadcam::qxcadcamException(2189);
    mAxis.Normalize();
    mTurnChord = (move.end.axis - move.start.axis).Length() + lag;
}

void CollDistAppDynPos::Prepare(CollTarget target, const qxCollFramePair& move, double lag) {
    // Comes first, because Add needs the chord and the axis.
    PrepareMovement(move, lag);
    mSolids.clear();
    for (const qxCollPrimitiveGeo* primitive : target) Add(*primitive, move);
}

void CollDistAppDynPos::Add(const qxCollPrimitiveGeo& primitive, const qxCollFramePair& move) {
    const auto add = [&](double lower, double height, double radius) -> Solid& {
        // The bulge allows for the turn: a bounding radius of 50 and a chord of 0.02 give 1.
        return mSolids.emplace_back(Solid{move.StartAxisPoint(lower),
                                          move.EndAxisPoint(lower),
                                          radius,
                                          height,
                                          primitive.GetBoundingRadius() * mTurnChord,
                                          false,
                                          {}});
    };
    VisitPrimitive(
        primitive, [&](const CollisionHollowGeometry& hollow) { Add(hollow.GetOuter(), move); },
        [&](const qxCollSphere& sphere) { add(sphere.GetShapeZ(), 0, sphere.GetRadius()).isSphere = true; },
        [&](const qxCollCone& cone) {
            // The sweep bound is prepared in a copy, so the target's cone stays as it is.
            qxCollCone copy(cone);
            copy.PrepareSweepBound(mTurnChord, move, mAxis);
            // The bound narrows the enclosing cylinder; a point must pass both tests.
            add(cone.GetBottomZ(), cone.GetHeight(), cone.GetWidestRadius()).cone = copy.GetSweepBound();
        },
        [&](const auto& other) {
            const Cylinder around(other);
            add(around.bottom, around.top - around.bottom, around.radius);
        });
}

bool CollDistAppDynPos::IsWithinDistance(const Point& point, double distance) const {
    return std::ranges::any_of(mSolids, [&](const Solid& solid) { return IsNear(solid, point, distance); });
}

bool CollDistAppDynPos::IsNear(const Solid& solid, const Point& point, double d) const {
    if (!solid.isSphere)
        return IsNearCylinder(solid, point, d) && (!solid.cone || IsNearCone(*solid.cone, point, d));
    const Point way = solid.end - solid.start;
    // The clamp keeps the nearest point on the path: a projection 13 along a path of 10 becomes t
    // = 1. A path without length uses the start.
    const double length2 = way.Length2(),
                 t = length2 > 0 ? std::clamp(Dot(point - solid.start, way) / length2, 0.0, 1.0) : 0;
    return (point - (solid.start + way * t)).Length2() <= Square(solid.radius + solid.bulge + d);
}

// A grown cylinder that stays parallel to the middle of the turn.
bool CollDistAppDynPos::IsNearCylinder(const Solid& solid, const Point& point, double d) const {
    // Both ends grow: height 10, d = 1 and bulge 0.5 give a length of 13.
    const double growth = d + solid.bulge, length = solid.height + 2 * growth;
    const Point fromStart = point - solid.start, way = solid.end - solid.start;
    const double heightAtStart = Dot(fromStart, mAxis) + growth,
                 heightAtEnd = heightAtStart - Dot(way, mAxis);
    // The height changes evenly along the path, so the point is outside throughout only when it is
    // below at both ends or above at both.
    if (std::max(heightAtStart, heightAtEnd) < 0 || std::min(heightAtStart, heightAtEnd) > length)
        return false;
    const Point w = Cross(fromStart, mAxis), e = Cross(way, mAxis); // seen along the axis, up to a turn
    // Finds the closest approach across the axis. Height and radius may be met at different
    // moments, which again errs towards near.
    const double e2 = e.Length2(), t = e2 > 0 ? std::clamp(Dot(w, e) / e2, 0.0, 1.0) : 0;
    return (w - e * t).Length2() <= Square(solid.radius + growth);
}

bool CollDistAppDynPos::IsNearCone(const qxCollCone::SweepBound& bound, const Point& point, double d) const {
    if (bound.isAlongAxis) return true;
    if (bound.isStationary) {
        const Point w = point - bound.startBottom;
        const double along = Dot(w, mAxis), slope = (bound.topRadius - bound.bottomRadius) / bound.height;
        if (along < -d || along > bound.height + d) return false;
        const double radius = bound.bottomRadius + along * slope + d * std::sqrt(1 + slope * slope);
        // Past the tip the radius turns negative, and its square would accept points that lie
        // outside.
        return radius >= 0 && Cross(w, mAxis).Length2() <= Square(radius);
    }
    // The normals point inwards, so the point may lie at most d outside either plane.
    return Dot(point - bound.sidePoint1, bound.sideNormal1) >= -d &&
           Dot(point - bound.sidePoint2, bound.sideNormal2) >= -d;
}

} // namespace cc
