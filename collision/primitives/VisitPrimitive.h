/*
 * Lets callers handle primitives and interiors with a few lambdas instead of a visitor class. The
 * lambdas are merged into one overloaded function object, and FunctionVisitor overrides Visit for
 * each listed kind with a call of it. Accept picks the Visit at run time, while the compiler has
 * already chosen the lambda for each kind.
 */
#pragma once
#include "collision/primitives/CollisionHollowGeometry.h"
#include "collision/primitives/qxCollMesh.h"
#include "collision/primitives/qxCollSolids.h"
#include "collision/primitives/qxCollTruncated.h"

namespace cc {

// The using declaration puts the call operators into one overload set; without it a call would be
// ambiguous.
template<class... Functions> struct Overloaded : Functions... { using Functions::operator()...; };

// Overrides the visit of each kind, by a call of the function.
template<class Visitor, class Function, class... Kinds> struct FunctionVisitor : Visitor {
    // Keeps a reference, so the function object must outlive the visitor, as the locals below do.
    explicit FunctionVisitor(Function& function) : function(function) {}
    using Visitor::Visit;

    Function& function;
};
// Peels off one kind per level and adds its override, until the general template above ends the
// recursion at the real visitor.
template<class Visitor, class Function, class Kind, class... Kinds>
struct FunctionVisitor<Visitor, Function, Kind, Kinds...> : FunctionVisitor<Visitor, Function, Kinds...> {
    using FunctionVisitor<Visitor, Function, Kinds...>::FunctionVisitor;
    using FunctionVisitor<Visitor, Function, Kinds...>::Visit;
    // Overload resolution sees the kind's static type, so a lambda for a base serves the kinds
    // without a closer one. A kind that no lambda accepts, or two equally well, fails to compile.
    void Visit(Kind& kind) override { this->function(kind); }
};

// Calls the function that fits the primitive best: the one for its own class, or else for a base of it.
template<class... Functions>
void VisitPrimitive(const qxCollPrimitiveGeo& primitive, const Functions&... functions) {
    // Copies the lambdas, but what they capture by reference is still the caller's. They are
    // called as const, so mutable ones don't compile.
    const Overloaded<Functions...> function{functions...};
    // A new kind belongs in this list and in the one for changeable primitives; its position
    // doesn't matter.
    FunctionVisitor<qxCollPrimitiveGeoConstVisitor, const Overloaded<Functions...>, const qxCollMesh,
                    const CollisionHollowGeometry, const qxCollTruncatedBarrelAdvanced,
                    const qxCollTruncatedBarrel, const qxCollTruncatedTorus, const qxCollTruncatedSphere,
                    const qxCollLens, const qxCollBarrelAdvanced, const qxCollBarrel, const qxCollTorus,
                    const qxCollSphere, const qxCollCylinder, const qxCollCone, const qxCollPrimitiveGeo>
        visitor(function);
    primitive.Accept(visitor);
}
template<class... Functions>
void VisitPrimitive(qxCollPrimitiveGeo& primitive, const Functions&... functions) {
    const Overloaded<Functions...> function{functions...};
    FunctionVisitor<qxCollPrimitiveGeoVisitor, const Overloaded<Functions...>, qxCollMesh,
                    CollisionHollowGeometry, qxCollTruncatedBarrelAdvanced, qxCollTruncatedBarrel,
                    qxCollTruncatedTorus, qxCollTruncatedSphere, qxCollLens, qxCollBarrelAdvanced,
                    qxCollBarrel, qxCollTorus, qxCollSphere, qxCollCylinder, qxCollCone, qxCollPrimitiveGeo>
        visitor(function);
    primitive.Accept(visitor);
}

template<class... Functions>
void VisitInterior(const CollisionInteriorGeometry& interior, const Functions&... functions) {
    // Both interior kinds need a lambda that accepts them.
    const Overloaded<Functions...> function{functions...};
    FunctionVisitor<CollisionInteriorGeometryConstVisitor, const Overloaded<Functions...>,
                    const CollisionInteriorCone, const CollisionInteriorCylinder>
        visitor(function);
    interior.Accept(visitor);
}
template<class... Functions>
void VisitInterior(CollisionInteriorGeometry& interior, const Functions&... functions) {
    const Overloaded<Functions...> function{functions...};
    FunctionVisitor<CollisionInteriorGeometryVisitor, const Overloaded<Functions...>, CollisionInteriorCone,
                    CollisionInteriorCylinder>
        visitor(function);
    interior.Accept(visitor);
}

} // namespace cc
