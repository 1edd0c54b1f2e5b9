/*
 * Builds shapes, tunes the searches and drives the broad phase through plain functions over
 * pointers. Shapes and scenes are made on the heap and stay with the caller until the matching
 * delete function takes them back. Shapes can be nested: a placed convex shape is itself convex,
 * so it can go into a sum or a hull. The broad-phase calls forward to the scene, which some of
 * them find through the proxy.
 */
#include "kernel/BpScene.h"
#include "kernel/DtPlacedShape.h"
#include "kernel/DtShapes.h"

#include <new>

DT_Shape* DT_NewBox(double x, double y, double z) {
    // The box is given by its half extents: edges of 2, 4 and 6 become 1, 2 and 3. When memory
    // runs out, nothrow makes the result null instead of raising an exception.
    return new (std::nothrow) DT_Box({x / 2, y / 2, z / 2});
}
DT_Shape* DT_NewSphere(double radius) {
    return new (std::nothrow) DT_Sphere(radius);
}
DT_Shape* DT_NewCylinder(double radius, double height) {
    return new (std::nothrow) DT_Cylinder(radius, height);
}
DT_Shape* DT_NewCone(double radius, double height) {
    return new (std::nothrow) DT_Cone(radius, height);
}
DT_Shape* DT_NewDisk(double radius) {
    return new (std::nothrow) DT_Disk(radius);
}
DT_Shape* DT_NewBarrel(double radius, double height) {
    return new (std::nothrow) DT_Barrel(radius, height);
}
DT_Shape* DT_NewEllipsoid(double rx, double ry, double rz) {
    return new (std::nothrow) DT_Ellipsoid({rx, ry, rz});
}
DT_Shape* DT_NewPoint(const double p[3]) {
    return new (std::nothrow) DT_Point(ToVec3(p));
}
DT_Shape* DT_NewLineSegment(const double p[3], const double q[3]) {
    return new (std::nothrow) DT_LineSegment(ToVec3(p), ToVec3(q));
}

template<class Combined> static DT_Shape* Combine(DT_Shape* a, DT_Shape* b) {
    // The types have to be tested before the casts, which check nothing themselves; a pair with a
    // complex shape gives null.
    if (a->GetType() != DT_Shape::Convex || b->GetType() != DT_Shape::Convex) return nullptr;
    return new (std::nothrow) Combined(static_cast<DT_Convex&>(*a), static_cast<DT_Convex&>(*b));
}
DT_Shape* DT_NewMinkowski(DT_Shape* a, DT_Shape* b) {
    return Combine<DT_Minkowski>(a, b);
}
DT_Shape* DT_NewHull(DT_Shape* a, DT_Shape* b) {
    return Combine<DT_Hull>(a, b);
}

namespace {

class PlacedShape final : public DT_Convex {
public:
    PlacedShape(const DT_Convex& shape, const DT_Placement& placement)
        : m_placement(placement), m_placed(m_placement, shape) {}
    double SupportValue(const DT_Vec3& v) const override { return m_placed.SupportValue(v); }
    DT_Vec3 SupportPoint(const DT_Vec3& v) const override { return m_placed.SupportPoint(v); }

private:
    // Has to stay ahead of m_placed: members are initialised in the order of their declaration,
    // and m_placed is built from this one.
    const DT_Placement m_placement;
    const DT_Transform m_placed;
};

} // namespace

DT_Shape* DT_NewPlacedShape(DT_Shape* shape, const double matrix[16]) {
    if (shape->GetType() != DT_Shape::Convex) return nullptr;
    return new PlacedShape(static_cast<DT_Convex&>(*shape), DT_Placement::fromMatrix(matrix));
}

void DT_DeleteShape(DT_Shape* shape) {
    delete shape;
}

void DT_SetAccuracy(double accuracy) {
    // Squared because the searches compare it with ratios of squared distances: 0.001 is kept as
    // 1e-6. Zero, negative values and NaN leave the setting as it was.
    if (accuracy > 0) DT_settings.accuracy2 = accuracy * accuracy;
}
void DT_SetTolerance(double tolerance) {
    // Not squared, unlike the accuracy: the overlap search multiplies it as it stands by a squared
    // length.
    if (tolerance > 0) DT_settings.tolerance = tolerance;
}

BP_Scene* BP_CreateScene(void* client, BP_OverlapCallback begin, BP_OverlapCallback end) {
    return new BP_Scene(client, begin, end);
}
void BP_DestroyScene(BP_Scene* scene) {
    delete scene;
}
BP_Proxy* BP_CreateProxy(BP_Scene* scene, void* client, const double min[3], const double max[3]) {
    return scene->createProxy(client, min, max);
}
void BP_DestroyProxy(BP_Scene* scene, BP_Proxy* proxy) {
    scene->destroyProxy(proxy);
}
void BP_SetBBox(BP_Proxy* proxy, const double min[3], const double max[3]) {
    proxy->scene->setBBox(*proxy, min, max);
}
void BP_SetSceneSafetyMargin(BP_Scene* scene, const double m[3]) {
    scene->setSafetyMargin(m);
}
// Takes a proxy, not a scene, and reads the margin of the scene that it belongs to.
void BP_GetSceneSafetyMargin(BP_Proxy* proxy, double m[3]) {
    std::copy_n(proxy->scene->safetyMargin().begin(), 3, m);
}
bool BP_SceneHasSafetyMargin(BP_Proxy* proxy) {
    return proxy->scene->hasSafetyMargin();
}
void* BP_RayCast(BP_Scene* scene, BP_RayCallback callback, void* clientData, const double source[3],
                 const double target[3], double* maxParam) {
    return scene->rayCast(callback, clientData, source, target, maxParam);
}
void* BP_BoxCast(BP_Scene* scene, BP_BoxCallback callback, void* clientData, const double lo[3],
                 const double hi[3], const double source[3], const double target[3]) {
    return scene->boxCast(callback, clientData, lo, hi, source, target);
}
