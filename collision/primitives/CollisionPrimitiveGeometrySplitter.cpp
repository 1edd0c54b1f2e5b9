/*
 * Cuts a cone or cylinder, solid or bore, at a height over its bottom into two new pieces of the
 * same kind. A visitor picks the case, and the pieces are left in lower and upper for the caller
 * to take. Solids also get a bottom height, an offset type and a tolerance; bores have only their
 * measures.
 */
#include "collision/primitives/CollisionPrimitiveGeometrySplitter.h"

#include "collision/primitives/VisitPrimitive.h"

#include <cmath>

namespace cc {

// The pieces of a cylinder overlap by twice this much.
constexpr double Overlap = 1e-12;

CollisionPrimitiveGeometrySplitter::CollisionPrimitiveGeometrySplitter(const qxCollPrimitiveGeo& primitive,
                                                                       double height,
                                                                       const qxTolerance& tolerance) {
    const double bottom = primitive.GetBottomZ();
    VisitPrimitive(
        primitive,
        [&](const qxCollCylinder& whole) {
            const double radius = whole.GetRadius();
            const auto type = whole.GetOffsetType();
            lower = std::make_unique<qxCollCylinder>(bottom, radius, height + Overlap, type, tolerance);
            // The upper piece starts lower by the overlap and is higher by the same amount, so its
            // top stays where the top of the whole is.
            upper = std::make_unique<qxCollCylinder>(bottom + height - Overlap, radius,
                                                     whole.GetHeight() - height + Overlap, type, tolerance);
        },
        [&](const qxCollCone& whole) {
            // The mantle is straight, so the radius at the cut follows from the share of the
            // height: radii 4 and 2 over a height of 10, cut at 5, give 3.
            const double radius =
                std::lerp(whole.GetBottomRadius(), whole.GetTopRadius(), height / whole.GetHeight());
            const auto type = whole.GetOffsetType();
            lower = std::make_unique<qxCollCone>(bottom, whole.GetBottomRadius(), radius, height, type,
                                                 tolerance);
            // The pieces of a cone meet in one disc of equal radius and don't overlap. A cut at 0
            // or at the full height would leave one of them without height.
            upper = std::make_unique<qxCollCone>(bottom + height, radius, whole.GetTopRadius(),
                                                 whole.GetHeight() - height, type, tolerance);
        },
        [](const qxCollPrimitiveGeo&) {
            throw misc::qxException(0, "Splitter not implemented for this geometry");
        });
}

CollisionInteriorGeometrySplitter::CollisionInteriorGeometrySplitter(const CollisionInteriorGeometry& bore,
                                                                     double height) {
    VisitInterior(
        bore,
        [&](const CollisionInteriorCylinder& whole) {
            // The heights are those of the solid pieces, so that a bore still matches its solid
            // after both are cut.
            lower = std::make_unique<CollisionInteriorCylinder>(whole.radius, height + Overlap);
            upper =
                std::make_unique<CollisionInteriorCylinder>(whole.radius, whole.height - height + Overlap);
        },
        [&](const CollisionInteriorCone& whole) {
            const double radius = std::lerp(whole.bottomRadius, whole.topRadius, height / whole.height);
            lower = std::make_unique<CollisionInteriorCone>(whole.bottomRadius, radius, height);
            upper = std::make_unique<CollisionInteriorCone>(radius, whole.topRadius, whole.height - height);
        });
}

} // namespace cc
