/*
 * Maps the class of a primitive to an enumerator. GetType lets VisitPrimitive find the actual
 * class, and overload resolution among the TypeOf functions then picks the value at compile time.
 */
#include "collision/conversion/qxCollPrimitiveTypeTeller.h"

#include "collision/primitives/VisitPrimitive.h"

namespace cc {
namespace {

using Type = qxCollPrimitiveType;

Type TypeOf(const qxCollTorus&) {
    return Type::Torus;
}
Type TypeOf(const qxCollSphere&) {
    return Type::Sphere;
}
Type TypeOf(const qxCollCylinder&) {
    return Type::Cylinder;
}
Type TypeOf(const qxCollCone&) {
    return Type::Cone;
}
Type TypeOf(const qxCollBarrel&) {
    return Type::Barrel;
}
Type TypeOf(const qxCollBarrelAdvanced&) {
    return Type::BarrelAdvanced;
}
Type TypeOf(const qxCollLens&) {
    return Type::Lens;
}
Type TypeOf(const qxCollTruncatedSphere&) {
    return Type::TruncatedSphere;
}
Type TypeOf(const qxCollTruncatedTorus&) {
    return Type::TruncatedTorus;
}
Type TypeOf(const qxCollTruncatedBarrel&) {
    return Type::TruncatedBarrel;
}
Type TypeOf(const qxCollTruncatedBarrelAdvanced&) {
    return Type::TruncatedBarrelAdvanced;
}
Type TypeOf(const CollisionHollowGeometry&) {
    return Type::Hollow;
}
Type TypeOf(const qxCollMesh&) {
    return Type::Mesh;
}
// The base class is the weakest match, so this is reached only by primitives without an overload
// of their own.
Type TypeOf(const qxCollPrimitiveGeo&) {
    return Type::Other;
}

} // namespace

qxCollPrimitiveType qxCollPrimitiveTypeTeller::GetType(const qxCollPrimitiveGeo& primitive) {
    auto type = Type::Other;
    // The lambda is generic, so it is compiled once for each class visited, and each instance
    // calls the overload that fits.
    VisitPrimitive(primitive, [&type](const auto& kind) { type = TypeOf(kind); });
    return type;
}

} // namespace cc
