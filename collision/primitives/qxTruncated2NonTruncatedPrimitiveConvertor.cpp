#include "collision/primitives/qxTruncated2NonTruncatedPrimitiveConvertor.h"

#include "collision/primitives/VisitPrimitive.h"

namespace cc {
namespace {

using Primitive = std::unique_ptr<qxCollPrimitiveGeo>;

Primitive MakeWhole(const qxCollTruncatedSphere& sphere) {
    return std::make_unique<qxCollSphere>(sphere.GetWholeBottomZ(), sphere.GetRadius(),
                                          sphere.GetTolerance());
}
Primitive MakeWhole(const qxCollTruncatedTorus& torus) {
    return std::make_unique<qxCollTorus>(torus.GetWholeBottomZ(),
                                         torus.GetTubeRadius() + torus.GetCenterRadius(),
                                         torus.GetTubeRadius(), torus.GetTolerance());
}
Primitive MakeWhole(const qxCollTruncatedBarrel& barrel) {
    return std::make_unique<qxCollBarrel>(barrel.GetHeight(), barrel.GetTopRadius(),
                                          barrel.GetLargestRadius(), barrel.GetCenterOffset(),
                                          barrel.GetWholeBottomZ(), barrel.GetTolerance());
}
Primitive MakeWhole(const qxCollTruncatedBarrelAdvanced& barrel) {
    return std::make_unique<qxCollBarrelAdvanced>(
        barrel.GetProfileHeight(), barrel.GetTopRadius(), barrel.GetLargestRadius(), barrel.GetCenterRadius(),
        barrel.GetCenterHeight(), barrel.GetWholeBottomZ(), barrel.GetTolerance());
}

[[noreturn]] void ThrowNotTruncated(const char* kind) {
    throw misc::qxException(0, "qxTruncated2NonTruncatedPrimitiveConvertor-> Error - " + std::string(kind) +
                                   " is not a truncated primitive!");
}
[[noreturn]] Primitive MakeWhole(const qxCollLens&) {
    ThrowNotTruncated("qxCollLens");
}
[[noreturn]] Primitive MakeWhole(const qxCollBarrelAdvanced&) {
    ThrowNotTruncated("qxCollBarrelAdvanced");
}
[[noreturn]] Primitive MakeWhole(const qxCollBarrel&) {
    ThrowNotTruncated("qxCollBarrel");
}
[[noreturn]] Primitive MakeWhole(const qxCollTorus&) {
    ThrowNotTruncated("qxCollTorus");
}
[[noreturn]] Primitive MakeWhole(const qxCollSphere&) {
    ThrowNotTruncated("qxCollSphere");
}
[[noreturn]] Primitive MakeWhole(const qxCollCylinder&) {
    ThrowNotTruncated("qxCollCylinder");
}
[[noreturn]] Primitive MakeWhole(const qxCollCone&) {
    ThrowNotTruncated("qxCollCone");
}
[[noreturn]] Primitive MakeWhole(const qxCollMesh&) {
    throw misc::qxException(0,
                            "qxTruncated2NonTruncatedPrimitiveConvertor -> not implemented for qxCollMesh");
}
[[noreturn]] Primitive MakeWhole(const CollisionHollowGeometry&) {
    throw misc::qxException(
        0, "qxTruncated2NonTruncatedPrimitiveConvertor -> not implemented for CollisionHollowGeometry");
}
[[noreturn]] Primitive MakeWhole(const qxCollPrimitiveGeo&) {
    throw misc::qxException(0, "qxTruncated2NonTruncatedPrimitiveConvertor not implemented for this geometry "
                               "(qxCollPrimitiveGeo)!");
}

} // namespace

std::unique_ptr<qxCollPrimitiveGeo>
qxTruncated2NonTruncatedPrimitiveConvertor::Convert(const qxCollPrimitiveGeo& truncated) {
    Primitive whole;
    VisitPrimitive(truncated, [&whole](const auto& kind) { whole = MakeWhole(kind); });
    return whole;
}

} // namespace cc
