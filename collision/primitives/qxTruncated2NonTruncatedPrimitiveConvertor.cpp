/*
 * Rebuilds an uncut primitive from the measures that its truncated form still holds. Convert lets
 * VisitPrimitive find the concrete kind, and a generic lambda then calls the matching MakeWhole
 * overload. The four truncated kinds return a new solid that the caller owns; the other overloads
 * throw, so Convert doesn't hand back a null pointer for them.
 */
#include "collision/primitives/qxTruncated2NonTruncatedPrimitiveConvertor.h"

#include "collision/primitives/VisitPrimitive.h"

namespace cc {
namespace {

using Primitive = std::unique_ptr<qxCollPrimitiveGeo>;

// The position comes from the whole bottom, not from the cut one, which would shift the sphere.
// The cutting planes themselves are dropped.
Primitive MakeWhole(const qxCollTruncatedSphere& sphere) {
    return std::make_unique<qxCollSphere>(sphere.GetWholeBottomZ(), sphere.GetRadius(),
                                          sphere.GetTolerance());
}
Primitive MakeWhole(const qxCollTruncatedTorus& torus) {
    // The torus takes its outer radius here, hence the sum: tube radius 1 around centre radius 4
    // gives 5.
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
    // The height passed on is that of the profile, where the plain barrel uses GetHeight.
    return std::make_unique<qxCollBarrelAdvanced>(
        barrel.GetProfileHeight(), barrel.GetTopRadius(), barrel.GetLargestRadius(), barrel.GetCenterRadius(),
        barrel.GetCenterHeight(), barrel.GetWholeBottomZ(), barrel.GetTolerance());
}

// Being noreturn, this lets the overloads below end without a return statement.
[[noreturn]] void Throw(const char* text) {
    throw misc::qxException(0, text);
}
// The rejecting overloads still declare Primitive as their result, because the assignment in
// Convert's lambda has to compile for each kind it is instantiated with.
[[noreturn]] Primitive MakeWhole(const qxCollLens&) {
    Throw("qxTruncated2NonTruncatedPrimitiveConvertor-> Error - qxCollLens is not a truncated primitive!");
}
[[noreturn]] Primitive MakeWhole(const qxCollBarrelAdvanced&) {
    Throw("qxTruncated2NonTruncatedPrimitiveConvertor-> Error - qxCollBarrelAdvanced is not a truncated "
          "primitive!");
}
[[noreturn]] Primitive MakeWhole(const qxCollBarrel&) {
    Throw("qxTruncated2NonTruncatedPrimitiveConvertor-> Error - qxCollBarrel is not a truncated primitive!");
}
[[noreturn]] Primitive MakeWhole(const qxCollTorus&) {
    Throw("qxTruncated2NonTruncatedPrimitiveConvertor-> Error - qxCollTorus is not a truncated primitive!");
}
[[noreturn]] Primitive MakeWhole(const qxCollSphere&) {
    Throw("qxTruncated2NonTruncatedPrimitiveConvertor-> Error - qxCollSphere is not a truncated primitive!");
}
[[noreturn]] Primitive MakeWhole(const qxCollCylinder&) {
    Throw(
        "qxTruncated2NonTruncatedPrimitiveConvertor-> Error - qxCollCylinder is not a truncated primitive!");
}
[[noreturn]] Primitive MakeWhole(const qxCollCone&) {
    Throw("qxTruncated2NonTruncatedPrimitiveConvertor-> Error - qxCollCone is not a truncated primitive!");
}
[[noreturn]] Primitive MakeWhole(const qxCollMesh&) {
    throw misc::qxException(0,
                            "qxTruncated2NonTruncatedPrimitiveConvertor -> not implemented for qxCollMesh");
}
[[noreturn]] Primitive MakeWhole(const CollisionHollowGeometry&) {
    Throw("qxTruncated2NonTruncatedPrimitiveConvertor -> not implemented for CollisionHollowGeometry");
}
// Catches kinds without a closer overload. A new truncated kind would therefore compile without
// its own MakeWhole and fail only when converted.
[[noreturn]] Primitive MakeWhole(const qxCollPrimitiveGeo&) {
    throw misc::qxException(0, "qxTruncated2NonTruncatedPrimitiveConvertor not implemented for this geometry "
                               "(qxCollPrimitiveGeo)!");
}

} // namespace

std::unique_ptr<qxCollPrimitiveGeo>
qxTruncated2NonTruncatedPrimitiveConvertor::Convert(const qxCollPrimitiveGeo& truncated) {
    Primitive whole;
    // The overloads sit in an unnamed namespace, where argument-dependent lookup doesn't find
    // them, so each must be declared above this lambda.
    VisitPrimitive(truncated, [&whole](const auto& kind) { whole = MakeWhole(kind); });
    return whole;
}

} // namespace cc
