/*
 * Variants of the cone and the cylinder whose placement tests go straight to qxCollSolid, past the
 * shortcuts of their direct bases. They are made by copying an ordinary cone or cylinder.
 */
#pragma once
#include "collision/primitives/qxCollSolids.h"

namespace cc {

// Cones and cylinders that leave all checks to the contact solver, which hollow solids are made of.
class qxCollConeBelcot : public qxCollCone {
public:
    explicit qxCollConeBelcot(const qxCollCone& cone) : qxCollCone(cone) {}
    // Without this override a clone would be a plain cone again and use the closed forms.
    std::unique_ptr<qxCollPrimitiveGeo> Clone() const override {
        return std::make_unique<qxCollConeBelcot>(*this);
    }

private:
    bool TouchesAtPlacement(const Point& point) override { return qxCollSolid::TouchesAtPlacement(point); }
    bool TouchesAtPlacement(const collTri& triangle) override {
        return qxCollSolid::TouchesAtPlacement(triangle);
    }
    const char* GetKindName() const override { return "qxCollConeBelcot"; }
};

class qxCollCylinderBelcot : public qxCollCylinder {
public:
    explicit qxCollCylinderBelcot(const qxCollCylinder& cylinder) : qxCollCylinder(cylinder) {}
    std::unique_ptr<qxCollPrimitiveGeo> Clone() const override {
        return std::make_unique<qxCollCylinderBelcot>(*this);
    }
    qxCheckRes CheckLine(const Point&, const Point&) override { return {}; }

private:
    bool TouchesAtPlacement(const Point& point) override { return qxCollSolid::TouchesAtPlacement(point); }
    bool TouchesAtPlacement(const collTri& triangle) override {
        // A triangle for which LiesOnCap holds doesn't count as touching, whatever the solver
        // would say. The cone above makes no such exception.
        return !LiesOnCap(triangle) && qxCollSolid::TouchesAtPlacement(triangle);
    }
};

} // namespace cc
