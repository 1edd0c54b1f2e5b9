/*
 * Turns a primitive into a single line or arc that follows its outer side upwards. VisitPrimitive
 * finds the actual kind and overload resolution then picks the matching MakeSide: lines for
 * cylinders and cones, arcs for round solids, an exception for the rest. The flat ends aren't part
 * of the result.
 */
#include "collision/primitives/qxPrimitive2ContourConvertor.h"

#include "collision/primitives/ProfileArc.h"
#include "collision/primitives/VisitPrimitive.h"

namespace cc {
namespace {

using Point = cadcam::qxTPoint2d<double>;
using Side = cadcam::qx2dGeometry<double>::Ptr;

Side MakeLine(double bottomRadius, double topRadius, const qxCollPrimitiveGeo& primitive) {
    return Side(new cadcam::qx2dLine<double>({bottomRadius, primitive.GetBottomZ()},
                                             {topRadius, primitive.GetTopZ()}));
}

Side MakeArc(const Point& center, const Point& start, const Point& end) {
    // The centre is on the axis side of the arc and the start is the lower end, so the same
    // direction flag fits them.
    return Side(new cadcam::qx2dArc<double>(center, start, end, false));
}

Side MakeSide(const qxCollCylinder& cylinder) {
    return MakeLine(cylinder.GetRadius(), cylinder.GetRadius(), cylinder);
}
Side MakeSide(const qxCollCone& cone) {
    return MakeLine(cone.GetBottomRadius(), cone.GetTopRadius(), cone);
}
// The lower half will do: solids above a lens cover the other one.
Side MakeSide(const qxCollLens& lens) {
    // An arc radius of 5, a diameter of 8, a flat radius of 1 and a height of 2 give the centre
    // (1, 5), the start (1, 0) and the end (4, 1), which is 5 from the centre.
    const double bottom = lens.GetBottomZ();
    return MakeArc({lens.GetFlatnessRadius(), bottom + lens.GetArcRadius()},
                   {lens.GetFlatnessRadius(), bottom}, {lens.GetLensRadius(), bottom + lens.GetHeight() / 2});
}
// Taken by kinds that have a GetProfileArc. It matches them exactly and so goes before the
// overload for the base class.
template<class Round>
requires requires(const Round& round) {
    GetProfileArc(round);
}
Side MakeSide(const Round& round) {
    const ProfileArc arc = GetProfileArc(round);
    return MakeArc({arc.centerRadius, arc.centerHeight}, {arc.GetRadiusAt(arc.bottom), arc.bottom},
                   {arc.GetRadiusAt(arc.top), arc.top});
}
// The return type is needed although nothing returns: the generic lambda in Convert must compile
// for these kinds too.
[[noreturn]] Side MakeSide(const qxCollMesh&) {
    throw misc::qxException(0, "ContourFromPrimitiveGetter -> not implemented for qxCollMesh");
}
[[noreturn]] Side MakeSide(const CollisionHollowGeometry&) {
    throw misc::qxException(0, "ContourFromPrimitiveGetter -> not implemented for CollisionHollowGeometry");
}
// Catches kinds without an overload of their own, through the conversion to their base class.
[[noreturn]] Side MakeSide(const qxCollPrimitiveGeo&) {
    throw misc::qxException(
        0, "ContourFromPrimitiveGetter not implemented for this geometry (qxCollPrimitiveGeo)!");
}

} // namespace

void qxPrimitive2ContourConvertor::Convert(cadcam::qx2dContour<double>& contour,
                                           const qxCollPrimitiveGeo& primitive) {
    // MakeSide runs before AddGeometry, so when it throws, nothing has been added to the contour.
    VisitPrimitive(primitive, [&contour](const auto& kind) { contour.AddGeometry(MakeSide(kind)); });
}

} // namespace cc
