/*
 * Keeps the world box of an object in step with its placement and margin, and sends ray casts,
 * shape casts and pair tests to the routine for the kinds of shape involved. The setters work on a
 * copy of the placement or margin and hand it to the object, which then computes its box anew and
 * raises boxCount. Pair tests turn convex sides into placed shapes for the searches, and pair.v
 * carries the direction found by one search into the next.
 */
#include "kernel/DtObject.h"

#include "kernel/DtConvex.h"
#include "kernel/DtPenetration.h"

#include <atomic>

// Atomic, so that objects created at the same time in several threads still get different numbers.
// The first one gets 0.
static std::atomic<uint32_t> objectCounter{0};

DT_Object::DT_Object(void* c, const DT_Shape& s) : client(c), shape(s), number(objectCounter++) {
    DT_UpdateBBox();
}

void DT_Object::setPlacement(const DT_Placement& p) {
    placement = p;
    DT_UpdateBBox();
}

void DT_Object::DT_SetMarginVector(const DT_Vec3& m) {
    // An equal margin leaves boxCount alone, so that scenes don't take over a box that hasn't
    // changed.
    if (m == margin.values()) return;
    margin = DT_Margin(m);
    DT_UpdateBBox();
}

DT_BBox DT_Object::DT_GrownBBox(const DT_Vec3& extra) const {
    const DT_Margin extraMargin(extra);
    if (extraMargin.isZero()) return box;
    // The pair test measures a distance that differs between the axes along those of the first object, which
    // may be turned; the largest component covers every direction.
    const DT_Vec3& e = extraMargin.values();
    // An extra margin of 0.1, 0.3 and 0.2 thus moves all six sides out by 0.3.
    const double most = std::max({e.x, e.y, e.z});
    DT_BBox grown = box;
    for (int i = 0; i < 3; ++i) {
        grown.min(i) -= most;
        grown.max(i) += most;
    }
    return grown;
}

void DT_Object::DT_UpdateBBox() {
    // Box and count have to change together: a new box under the old count would go unnoticed by
    // the scenes.
    shape.GetBBox(placement, margin, box);
    ++boxCount;
}

bool DT_Object::DT_ObjectRayCastCore(const DT_Vec3& source, const DT_Vec3& target, double& parameter,
                                     DT_Vec3& normal) const {
    // The parameter goes in as the farthest one allowed and comes out as that of the hit. The
    // convex case below casts against the bare shape, without the margin.
    if (shape.GetType() == DT_Shape::Complex)
        return Complex_ray_cast(side(), source, target, parameter, normal);
    return DT_Transform(placement, side().convex()).RayCast(source, target, parameter, normal);
}

int DT_Object::DT_ObjectShapeCastCore(const DT_Shape& cast, const DT_Placement& castPlacement,
                                      const DT_Vec3& source, const DT_Vec3& target,
                                      DT_CastReport& report) const {
    if (cast.GetType() == DT_Shape::Complex) { // each of its parts moves by itself
        const auto& parts = static_cast<const DT_Complex&>(cast);
        // The parts share one report, so its count runs on from part to part. A result other than
        // zero ends the whole cast and is handed up; zero goes on with the next part.
        for (uint32_t i = 0; i < parts.partCount(); ++i)
            if (const int result =
                    DT_ObjectShapeCastCore(parts.part(i), castPlacement, source, target, report))
                return result;
        return 0;
    }
    const DT_Transform moving(castPlacement, static_cast<const DT_Convex&>(cast));
    if (shape.GetType() == DT_Shape::Complex)
        return Complex_shape_cast(side(), moving, source, target, report);
    DT_CastInterval interval;
    if (!GetCastInterval(DT_Transform(placement, side().convex()), moving, source, target, interval))
        return 0;
    // Counted before the callback runs, so a hit whose callback ends the cast is included.
    ++report.count;
    return report.callback(report.clientData, report.client, 0, interval.entry, interval.exit);
}

static bool IsComplex(const DT_Object& object) {
    return object.shape.GetType() == DT_Shape::Complex;
}

// The second side of a pair is complex only when the first is.
int IntersectPair(DT_Encounter& pair, const DT_Vec3& safetyDistance, bool inWorld, DT_TestContext& context) {
    const DT_Margin& margin = pair.first->margin;
    const DT_Margin grown = inWorld ? margin.grownInWorldBy(safetyDistance, pair.first->placement)
                                    : margin.grownBy(safetyDistance);
    // Only the first side takes the safety distance. Growing one side is enough, as the test
    // depends on the difference of the two shapes; adding it to both would count it twice.
    const DT_Side a{pair.first->shape, pair.first->placement, grown}, b = pair.second->side();
    // The second object has to be asked first: if it is complex, so is the first. The other way
    // round, a pair of two complex shapes would end up in the routine for a complex and a convex
    // one.
    if (IsComplex(*pair.second)) return Complex_intersect(a, b, context);
    if (IsComplex(*pair.first)) return Complex_convex_intersect(a, b, context);
    const DT_PlacedConvex placedA(a.convex(), a.placement, a.margin),
        placedB(b.convex(), b.placement, b.margin);
    // While the shapes stay apart, pair.v holds a direction that separates them, and the next
    // search tries it first; after small motions a single support point on each side often settles
    // the matter.
    return Convex_intersect(placedA, placedB, pair.v) ? DT_ReportContact(context, 0, 0, {}, {}) : 0;
}

int FindCommonPoint(DT_Encounter& pair, DT_TestContext& context) {
    const DT_Side a = pair.first->side(), b = pair.second->side();
    if (IsComplex(*pair.second)) return Complex_common_point(a, b, context);
    if (IsComplex(*pair.first)) return Complex_convex_common_point(a, b, context);
    const DT_PlacedConvex placedA(a.convex(), a.placement, a.margin),
        placedB(b.convex(), b.placement, b.margin);
    DT_Vec3 pa, pb;
    // The points are read only after the search has reported success, since it need not have set
    // them otherwise.
    return Convex_common_point(placedA, placedB, pair.v, pa, pb) ? DT_ReportContact(context, 0, 0, pa, pb)
                                                                 : 0;
}

int FindPenetrationDepth(DT_Encounter& pair, DT_TestContext& context) {
    const DT_Side a = pair.first->side(), b = pair.second->side();
    if (IsComplex(*pair.second)) return Complex_penetration_depth(a, b, context);
    if (IsComplex(*pair.first)) return Complex_convex_penetration_depth(a, b, context);
    DT_Vec3 pa, pb;
    // Takes the sides rather than placed shapes, because it needs the margins apart from the
    // bodies. With uniform margins of 0.3 and 0.2 on rigidly placed bodies 0.4 apart, the distance
    // alone gives a depth of 0.1; the costlier polytope is left for bodies that overlap
    // themselves, uneven margins or a zero pair.v.
    return Convex_margin_penetration_depth(a, b, pair.v, pa, pb) ? DT_ReportContact(context, 0, 0, pa, pb)
                                                                 : 0;
}

double FindClosestPoints(const DT_Object& first, const DT_Object& second, double maxDist2, DT_Vec3& pa,
                         DT_Vec3& pb) {
    const DT_Side a = first.side(), b = second.side();
    if (IsComplex(first) && IsComplex(second)) return Complex_closest_points(a, b, maxDist2, pa, pb);
    if (IsComplex(first)) return Complex_convex_closest_points(a, b, maxDist2, pa, pb);
    // Here the order of the objects is free, so the complex one is moved to the front. The points
    // are swapped along with the sides, which keeps pa on the first object.
    if (IsComplex(second)) return Complex_convex_closest_points(b, a, maxDist2, pb, pa);
    const DT_PlacedConvex placedA(a.convex(), a.placement, a.margin),
        placedB(b.convex(), b.placement, b.margin);
    return Convex_closest_points(placedA, placedB, maxDist2, pa, pb);
}

DT_Object* DT_CreateObject(void* client, DT_Shape* shape) {
    return new DT_Object(client, *shape);
}
void DT_DestroyObject(DT_Object* object) {
    delete object;
}

void DT_SetPosition(DT_Object* object, const double p[3]) {
    DT_Placement placement = object->placement;
    placement.origin = ToVec3(p);
    // The basis stays as it is, so a position can be set before or after orientation and scaling.
    placement.flags |= DT_Placement::Translation;
    object->setPlacement(placement);
}

void DT_SetOrientation(DT_Object* object, const double q[4]) {
    // Dividing by the squared length spares the caller from normalising: 0, 0, 2, 2 gives s = 0.25
    // and the first row 0, -1, 0, a quarter turn about z. The quaternion must not be zero.
    const double x = q[0], y = q[1], z = q[2], w = q[3], s = 2 / (x * x + y * y + z * z + w * w);
    DT_Placement placement = object->placement;
    const double basis[3][3] = {{1 - s * (y * y + z * z), s * (x * y - w * z), s * (x * z + w * y)},
                                {s * (x * y + w * z), 1 - s * (x * x + z * z), s * (y * z - w * x)},
                                {s * (x * z - w * y), s * (y * z + w * x), 1 - s * (x * x + y * y)}};
    std::copy(&basis[0][0], &basis[0][0] + 9, &placement.basis[0][0]);
    // The new basis replaces the old one with any scaling in it, hence the cleared flag. Scaling
    // has to be set again after each change of orientation.
    placement.flags = (placement.flags | DT_Placement::Rotation) & ~DT_Placement::Scaling;
    object->setPlacement(placement);
}

void DT_SetScaling(DT_Object* object, const double f[3]) {
    DT_Placement placement = object->placement;
    // Multiplies the columns of the present basis, so calls add up: scaling by 2 twice gives 4.
    for (auto& row : placement.basis)
        for (int j = 0; j < 3; ++j) row[j] *= f[j];
    placement.flags |= DT_Placement::Scaling;
    object->setPlacement(placement);
}

void DT_SetMatrixd(DT_Object* object, const double m[16]) {
    // Replaces the whole placement, including what earlier calls set for position, orientation and
    // scaling.
    object->setPlacement(DT_Placement::fromMatrix(m));
}
void DT_SetMatrixf(DT_Object* object, const float m[16]) {
    object->setPlacement(DT_Placement::fromMatrix(m));
}
void DT_GetMatrixd(DT_Object* object, double m[16]) {
    object->placement.toMatrix(m);
}
void DT_GetMatrixf(DT_Object* object, float m[16]) {
    object->placement.toMatrix(m);
}
void DT_SetMargin(DT_Object* object, double margin) {
    object->DT_SetMarginVector({margin, margin, margin});
}
void DT_SetMarginNonuniform(DT_Object* object, const double margin[3]) {
    object->DT_SetMarginVector(ToVec3(margin));
}
void DT_GetBBox(DT_Object* object, double min[3], double max[3]) {
    Store(object->box.minimum(), min);
    Store(object->box.maximum(), max);
}

double DT_GetClosestPair(DT_Object* o1, DT_Object* o2, double bound, double p1[3], double p2[3]) {
    // The caller's values are loaded first because the search leaves the points unwritten beyond
    // the bound; storing them below then gives the caller back what was there.
    DT_Vec3 onFirst = ToVec3(p1), onSecond = ToVec3(p2);
    const double dist2 = FindClosestPoints(*o1, *o2, bound * bound, onFirst, onSecond);
    Store(onFirst, p1);
    Store(onSecond, p2);
    return std::sqrt(dist2);
}

bool DT_ObjectRayCast(DT_Object* object, const double source[3], const double target[3], double maxParam,
                      double* param, double normal[3]) {
    DT_Vec3 n;
    // maxParam is a copy of the caller's value and serves as both limit and result. On a miss,
    // param and normal stay untouched.
    if (!object->DT_ObjectRayCastCore(ToVec3(source), ToVec3(target), maxParam, n)) return false;
    *param = maxParam;
    Store(n, normal);
    return true;
}

uint32_t DT_ObjectShapeCast(DT_Object* object, DT_Shape* shape, const float* matrix, const double source[3],
                            const double target[3], DT_CastCallback callback, void* clientData) {
    DT_CastReport report{0, callback, clientData, object->client};
    // Without a matrix the cast shape starts from the default placement.
    const DT_Placement placement = matrix ? DT_Placement::fromMatrix(matrix) : DT_Placement();
    object->DT_ObjectShapeCastCore(*shape, placement, ToVec3(source), ToVec3(target), report);
    return report.count;
}
