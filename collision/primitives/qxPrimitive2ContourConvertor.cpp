#include "collision/primitives/qxPrimitive2ContourConvertor.h"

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
    return Side(new cadcam::qx2dArc<double>(center, start, end, false));
}

Side MakeArc(const Point& center, double bottomRadius, double topRadius,
             const qxCollPrimitiveGeo& primitive) {
    return MakeArc(center, {bottomRadius, primitive.GetBottomZ()}, {topRadius, primitive.GetTopZ()});
}

Side MakeArc(const Point& center, const qxCollPrimitiveTruncatedGeo& truncated) {
    return MakeArc(center, truncated.GetLowerCutRadius(), truncated.GetUpperCutRadius(), truncated);
}

double GetWholeBottomZ(const qxCollPrimitiveTruncatedGeo& truncated) {
    return truncated.GetBottomZ() - truncated.GetLowerCutHeight();
}

Side MakeSide(const qxCollCylinder& cylinder) {
    return MakeLine(cylinder.GetRadius(), cylinder.GetRadius(), cylinder);
}
Side MakeSide(const qxCollCone& cone) {
    return MakeLine(cone.GetBottomRadius(), cone.GetTopRadius(), cone);
}
Side MakeSide(const qxCollSphere& sphere) {
    return MakeArc({0, sphere.GetBottomZ() + sphere.GetRadius()}, 0, 0, sphere);
}
Side MakeSide(const qxCollTorus& torus) {
    const double center = torus.GetCenterRadius();
    return MakeArc({center, torus.GetBottomZ() + torus.GetTubeRadius()}, center, center, torus);
}
Side MakeSide(const qxCollBarrel& barrel) {
    return MakeArc({-barrel.GetCenterOffset(), barrel.GetBottomZ() + barrel.GetArcCenterHeight()},
                   barrel.GetBottomRadius(), barrel.GetTopRadius(), barrel);
}
Side MakeSide(const qxCollBarrelAdvanced& barrel) {
    return MakeArc({barrel.GetCenterRadius(), barrel.GetBottomZ() + barrel.GetCenterHeight()},
                   barrel.GetBottomRadius(), barrel.GetTopRadius(), barrel);
}
// The lower half will do: solids above a lens cover the other one.
Side MakeSide(const qxCollLens& lens) {
    const double bottom = lens.GetBottomZ();
    return MakeArc({lens.GetFlatnessRadius(), bottom + lens.GetArcRadius()},
                   {lens.GetFlatnessRadius(), bottom}, {lens.GetLensRadius(), bottom + lens.GetHeight() / 2});
}
Side MakeSide(const qxCollTruncatedSphere& sphere) {
    return MakeArc({0, GetWholeBottomZ(sphere) + sphere.GetRadius()}, sphere);
}
Side MakeSide(const qxCollTruncatedTorus& torus) {
    return MakeArc({torus.GetCenterRadius(), GetWholeBottomZ(torus) + torus.GetTubeRadius()}, torus);
}
Side MakeSide(const qxCollTruncatedBarrel& barrel) {
    return MakeArc({-barrel.GetCenterOffset(), GetWholeBottomZ(barrel) + barrel.GetArcCenterHeight()},
                   barrel);
}
Side MakeSide(const qxCollTruncatedBarrelAdvanced& barrel) {
    return MakeArc({barrel.GetCenterRadius(), GetWholeBottomZ(barrel) + barrel.GetCenterHeight()}, barrel);
}
[[noreturn]] Side MakeSide(const qxCollMesh&) {
    throw misc::qxException(0, "ContourFromPrimitiveGetter -> not implemented for qxCollMesh");
}
[[noreturn]] Side MakeSide(const CollisionHollowGeometry&) {
    throw misc::qxException(0, "ContourFromPrimitiveGetter -> not implemented for CollisionHollowGeometry");
}
[[noreturn]] Side MakeSide(const qxCollPrimitiveGeo&) {
    throw misc::qxException(
        0, "ContourFromPrimitiveGetter not implemented for this geometry (qxCollPrimitiveGeo)!");
}

} // namespace

void qxPrimitive2ContourConvertor::Convert(cadcam::qx2dContour<double>& contour,
                                           const qxCollPrimitiveGeo& primitive) {
    VisitPrimitive(primitive, [&contour](const auto& kind) { contour.AddGeometry(MakeSide(kind)); });
}

} // namespace cc
