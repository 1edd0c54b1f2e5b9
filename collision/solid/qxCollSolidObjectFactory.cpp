/*
 * Makes leaves and groups from geometry, and new leaves from two existing ones. Conversions are
 * passed on to ConvertObject and ConvertGeometry, and groups are put together in MakeGroup. Sums
 * and hulls share CombineObjects, which checks the operands, folds their shape placements in and
 * calls the kernel function it was given. The operands stay unchanged, and the result shares their
 * shapes.
 */
#include "collision/solid/qxCollSolidObjectFactory.h"

#include "collision/solid/Conversion.h"
#include "collision/solid/qxSolidAdaptersException.h"
#include "kernel/DtPlacedShape.h"

namespace solid {
namespace {

using Group = collision::qxCollGroup<double>;

ObjectPtr MakeGroup(const std::list<ObjectPtr>& members, const misc::qxstring& name) {
    auto* group = new Group;
    // Owns the group from here on, so that it is freed if adding a member throws.
    const ObjectPtr object(group);
    group->name = name;
    for (const ObjectPtr& member : members) group->Add(member);
    return object;
}

// The shape with its place within the object folded in.
ShapePtr GetFramedShape(const qxCollSolidObject& object) {
    const ShapePtr shape = object.GetShapeHandle();
    // Most of the work is saved when the shape sits at the object's origin: the operand's handle
    // is then shared as it is.
    if (object.GetShapePlacement() == Matrix4d()) return shape;
    double matrix[16];
    ToKernelMatrix(object.GetShapePlacement(), matrix);
    DT_Shape* framed = DT_NewPlacedShape(shape->Get(), matrix);
    if (!framed) throw qxSolidAdaptersException(qxSolidAdaptersException::NotConvex);
    // The framed shape refers to the original, which is therefore handed over as its operand.
    return MakeShape(framed, {shape});
}

ObjectPtr CombineObjects(const ObjectPtr& first, const ObjectPtr& second,
                         DT_Shape* (*combine)(DT_Shape*, DT_Shape*)) {
    // Groups throw here, so callers must go through the leaves themselves.
    const qxCollSolidObject &a = AsSolid(first), &b = AsSolid(second);
    // The result has room for one rotation only and takes it from the first operand, so both must
    // be turned alike.
    if (a.placement.IsRotationPartDifferent(b.placement))
        throw qxSolidAdaptersException(qxSolidAdaptersException::Rotated);
    const ShapePtr shapeA = GetFramedShape(a), shapeB = GetFramedShape(b);
    DT_Shape* combined = combine(shapeA->Get(), shapeB->Get());
    if (!combined) throw qxSolidAdaptersException(qxSolidAdaptersException::NotConvex);
    // The new handle holds both operand shapes, so the result outlives the two objects without
    // harm. Its own shape placement is the default one, as those of the operands are already
    // folded in.
    const ObjectPtr result =
        MakeSolidObject(MakeShape(combined, {shapeA, shapeB}), a.name + " + " + b.name, Matrix4d());
    result->placement = a.placement;
    // For a sum, places add like the shapes do: operands at (1, 0, 0) and (2, 3, 0) put it at (3,
    // 3, 0).
    result->placement.SetTranslation(a.placement.GetTranslation() + b.placement.GetTranslation());
    result->flags = a.flags + b.flags;
    // The placement was written directly, and the kernel doesn't see it before this call.
    result->Update();
    return result;
}

} // namespace

ObjectPtr qxCollSolidObjectFactory::CreateFrom3dGeometry(const cadcam::qx3dGeometry<double>& geometry,
                                                         const misc::qxstring& name) {
    return ConvertGeometry(geometry, name);
}
ObjectPtr qxCollSolidObjectFactory::CreateFrom2dGeometry(const cadcam::qx2dGeometry<double>& geometry,
                                                         const misc::qxstring& name) {
    return ConvertGeometry(geometry, name);
}
ObjectPtr qxCollSolidObjectFactory::CreatePlacedFrom3dObject(const cadcam::qx3dObject<double>& object,
                                                             const Matrix4d& creationMatrix,
                                                             const misc::qxstring& name) {
    return ConvertObject(object, creationMatrix, name);
}
ObjectPtr qxCollSolidObjectFactory::CreateFrom3dObject(const cadcam::qx3dObject<double>& object,
                                                       const misc::qxstring& name) {
    return ConvertObject(object, Matrix4d(), name);
}
ObjectPtr qxCollSolidObjectFactory::CreateGroup(const std::list<ObjectPtr>& members,
                                                const misc::qxstring& name) {
    return MakeGroup(members, name);
}

ObjectPtr qxCollSolidObjectFactory::CreateGroupFrom3dObjects(const cadcam::qx3dShapeList<double>& objects,
                                                             const misc::qxstring& name) {
    std::list<ObjectPtr> members;
    // Names come afterwards, for all members together. A member that can't be converted throws
    // before any group exists.
    for (const auto& object : objects) members.push_back(ConvertObject(*object, Matrix4d(), {}));
    collision::NameShapeMembers(members, 0u, name);
    return MakeGroup(members, name);
}

// Differs from CreateHull only in the kernel function passed on; both answer null for shapes they
// can't combine, which becomes NotConvex.
ObjectPtr qxCollSolidObjectFactory::CreateMinkowskiSum(const ObjectPtr& a, const ObjectPtr& b) {
    return CombineObjects(a, b, DT_NewMinkowski);
}
ObjectPtr qxCollSolidObjectFactory::CreateHull(const ObjectPtr& a, const ObjectPtr& b) {
    return CombineObjects(a, b, DT_NewHull);
}

} // namespace solid
