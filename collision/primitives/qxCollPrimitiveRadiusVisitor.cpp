/*
 * Finds the radii at the top and the bottom of a primitive. The constructor sends an EndRadii
 * visitor through the primitive and copies the two values it has collected. Cones, barrels and
 * truncated solids give their real end radii, while spheres, lenses and tori give one radius for
 * both ends.
 */
#include "collision/primitives/qxCollPrimitiveRadiusVisitor.h"

#include "collision/primitives/CollisionHollowGeometry.h"
#include "collision/primitives/qxCollMesh.h"
#include "collision/primitives/qxCollSolids.h"
#include "collision/primitives/qxCollTruncated.h"

namespace cc {

namespace {

class EndRadii : public qxCollPrimitiveGeoConstVisitor {
public:
    double top = 0, bottom = 0;

    void Visit(const qxCollMesh& mesh) override {
        // Half the longer side of the box, which already contains the mesh's margin. The corners
        // of the box can lie farther out.
        const auto size = mesh.GetBox().GetSize();
        Set(std::max(size.x, size.y) / 2);
    }
    // The outer solid calls back into this same visitor and sets the radii; the bore has no
    // influence.
    void Visit(const CollisionHollowGeometry& hollow) override { hollow.GetOuter().Accept(*this); }
    void Visit(const qxCollTruncatedBarrelAdvanced& barrel) override { SetCuts(barrel); }
    void Visit(const qxCollTruncatedBarrel& barrel) override { SetCuts(barrel); }
    void Visit(const qxCollTruncatedTorus& torus) override { SetCuts(torus); }
    void Visit(const qxCollTruncatedSphere& sphere) override { SetCuts(sphere); }
    void Visit(const qxCollLens& lens) override { Set(lens.GetLensRadius()); }
    void Visit(const qxCollBarrelAdvanced& barrel) override {
        Set(barrel.GetTopRadius(), barrel.GetBottomRadius());
    }
    void Visit(const qxCollBarrel& barrel) override { Set(barrel.GetTopRadius(), barrel.GetBottomRadius()); }
    void Visit(const qxCollTorus& torus) override { Set(torus.GetWidestRadius()); }
    void Visit(const qxCollSphere& sphere) override { Set(sphere.GetRadius()); }
    void Visit(const qxCollCylinder& cylinder) override { Set(cylinder.GetRadius()); }
    void Visit(const qxCollCone& cone) override { Set(cone.GetTopRadius(), cone.GetBottomRadius()); }
    // Reached by kinds without a Visit of their own, so that they don't pass silently with both
    // radii 0.
    void Visit(const qxCollPrimitiveGeo&) override {
        throw misc::qxException(0, "visitor called for unknown geometry, please implement visitor function");
    }

private:
    void Set(double topRadius, double bottomRadius) {
        top = topRadius;
        bottom = bottomRadius;
    }
    void Set(double radius) { Set(radius, radius); }
    // The ends are where the solid is cut, not where the whole solid would end.
    void SetCuts(const qxCollPrimitiveTruncatedGeo& solid) {
        Set(solid.GetUpperCutRadius(), solid.GetLowerCutRadius());
    }
};

} // namespace

qxCollPrimitiveRadiusVisitor::qxCollPrimitiveRadiusVisitor(const qxCollPrimitiveGeo& primitive) {
    EndRadii radii;
    primitive.Accept(radii);
    mTopRadius = radii.top;
    mBottomRadius = radii.bottom;
}

} // namespace cc
