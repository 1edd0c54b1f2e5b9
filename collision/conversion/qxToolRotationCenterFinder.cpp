/*
 * Finds the tilting point of a tool from primitives that are added one after another. Each call to
 * Add gets a candidate from the FindCenter overload for the concrete kind and keeps it if its
 * primitive lies at least as low as the one kept so far.
 */
#include "collision/conversion/qxToolRotationCenterFinder.h"

#include "collision/primitives/VisitPrimitive.h"

namespace cc {
namespace {

using Center = std::optional<cadcam::qxTPoint2d<double>>;

Center FindCenter(const qxCollCylinder& cylinder) {
    return {{cylinder.GetRadius(), cylinder.GetBottomZ()}};
}
Center FindCenter(const qxCollCone& cone) {
    return {{cone.GetBottomRadius(), cone.GetBottomZ()}};
}
Center FindCenter(const qxCollBarrel& barrel) {
    return {{barrel.GetBottomRadius(), barrel.GetBottomZ()}};
}
Center FindCenter(const qxCollBarrelAdvanced& barrel) {
    return {{barrel.GetBottomRadius(), barrel.GetBottomZ()}};
}
Center FindCenter(const qxCollSphere& sphere) {
    return {{0, sphere.GetBottomZ() + sphere.GetRadius()}};
}
Center FindCenter(const qxCollTorus& torus) {
    return {{torus.GetCenterRadius(), torus.GetBottomZ() + torus.GetTubeRadius()}};
}
Center FindCenter(const qxCollTruncatedSphere& sphere) {
    // Measured from the whole bottom and not from the cut, so truncating the sphere does not shift
    // its centre.
    return {{0, sphere.GetWholeBottomZ() + sphere.GetRadius()}};
}
Center FindCenter(const qxCollTruncatedTorus& torus) {
    return {{torus.GetCenterRadius(), torus.GetWholeBottomZ() + torus.GetTubeRadius()}};
}
Center FindCenter(const qxCollPrimitiveTruncatedGeo& barrel) {
    return {{barrel.GetLowerCutRadius(), barrel.GetWholeBottomZ()}};
}
[[noreturn]] Center FindCenter(const qxCollMesh&) {
    throw misc::qxException(0, "cc::qxToolRotationCenterFinder::Visit: not implemented yet");
}
// Lenses, for one.
Center FindCenter(const qxCollPrimitiveGeo&) {
    // An empty result makes Add pass over the primitive, however low it lies.
    return {};
}

} // namespace

void qxToolRotationCenterFinder::Add(const qxCollPrimitiveGeo& primitive) {
    // Only the outer shape of a hollow primitive counts, for the point as well as for the height
    // that is compared.
    if (const auto* hollow = dynamic_cast<const CollisionHollowGeometry*>(&primitive))
        return Add(hollow->GetOuter());
    Center center;
    VisitPrimitive(primitive, [&center](const auto& kind) { center = FindCenter(kind); });
    // The stored height means nothing until a centre exists, hence the test of mCenter first.
    // Bottoms at 4, 2 and 3 leave the point of the one at 2.
    if (!center || (mCenter && primitive.GetBottomZ() > mLowestBottom)) return;
    mCenter = center;
    mLowestBottom = primitive.GetBottomZ();
}

} // namespace cc
