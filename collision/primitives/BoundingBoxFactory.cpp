#include "collision/primitives/BoundingBoxFactory.h"

#include "collision/primitives/VisitPrimitive.h"

#include <cmath>

namespace cc {

namespace {

using Box = BoundingBoxFactory::Box;
using Point = qxCollFrame::Point;

// The exact box of a disc across the frame's axis, grown on all sides.
Box GetDiscBox(const qxCollFrame& frame, double height, double radius, double margin = 0) {
    const auto getExtent = [&](double a, double b) { return radius * std::hypot(a, b) + margin; };
    const Point& axis = frame.axis;
    const Point center = frame.origin + height * axis;
    const Point extent(getExtent(axis.y, axis.z), getExtent(axis.x, axis.z), getExtent(axis.x, axis.y));
    return {center - extent, center + extent};
}

Box GetConeBox(const qxCollFrame& frame, double bottom, double bottomRadius, double top, double topRadius) {
    Box box = GetDiscBox(frame, bottom, bottomRadius);
    box.Add(GetDiscBox(frame, top, topRadius));
    return box;
}

Box GetBox(const qxCollSolid& solid, const qxCollFrame& frame) {
    const double radius = solid.GetWidestRadius();
    return GetConeBox(frame, solid.GetBottomZ(), radius, solid.GetTopZ(), radius);
}
Box GetBox(const qxCollCone& cone, const qxCollFrame& frame) {
    return GetConeBox(frame, cone.GetBottomZ(), cone.GetBottomRadius(), cone.GetTopZ(), cone.GetTopRadius());
}
Box GetBox(const qxCollSphere& sphere, const qxCollFrame& frame) {
    return GetDiscBox(frame, sphere.GetBottomZ() + sphere.GetRadius(), 0, sphere.GetRadius());
}
Box GetBox(const qxCollTorus& torus, const qxCollFrame& frame) {
    return GetDiscBox(frame, torus.GetBottomZ() + torus.GetTubeRadius(), torus.GetCenterRadius(),
                      torus.GetTubeRadius());
}
// However the mesh is turned about its axis.
Box GetBox(const qxCollMesh& mesh, const qxCollFrame& frame) {
    const auto& box = mesh.GetBox();
    const double radius = std::hypot(std::max(-box.min.x, box.max.x), std::max(-box.min.y, box.max.y));
    return GetConeBox(frame, mesh.GetBottomZ() + box.min.z, radius, mesh.GetBottomZ() + box.max.z, radius);
}
[[noreturn]] Box GetBox(const qxCollPrimitiveGeo&, const qxCollFrame&) {
    throw misc::qxException(0, "bounding box factory exception 1");
}

// Between the ends and the middle of a turn, every point swings on an arc and leaves the straight way between
// these places. It does so all the more as blended axes turn slowly at first and fast in the middle, while
// the origin travels evenly. No two points of half the arc are further apart than its ends.
double GetBulge(double turn) {
    return std::min((1 - std::cos(turn / 4)) / std::max(std::cos(turn / 2), 1e-12), 2 * std::sin(turn / 4));
}

} // namespace

Box BoundingBoxFactory::CreateStatic(const qxCollPrimitiveGeo& primitive, const qxCollFrame& frame) {
    Box box;
    VisitPrimitive(
        primitive, [&](const auto& kind) { box = GetBox(kind, frame); },
        [&](const CollisionHollowGeometry& hollow) { box = CreateStatic(hollow.GetOuter(), frame); });
    return box;
}

Box BoundingBoxFactory::CreateDynamic(const qxCollPrimitiveGeo& primitive, const qxCollFramePair& movement,
                                      double lag) {
    Box box;
    for (const double t : {0.0, 0.5, 1.0}) box.Add(CreateStatic(primitive, movement.FrameAt(t)));
    const double turn = std::acos(std::clamp(Dot(movement.start.axis, movement.end.axis), -1.0, 1.0));
    if (turn > 1e-7) {
        const double bulge = primitive.GetBoundingRadius() * (GetBulge(turn) + lag);
        box.min = box.min - Point(bulge, bulge, bulge);
        box.max = box.max + Point(bulge, bulge, bulge);
    }
    return box;
}

} // namespace cc
