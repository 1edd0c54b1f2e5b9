#pragma once
#include "collision/primitives/qxCollSolids.h"

namespace cc {

// Cones and cylinders that leave all checks to the contact solver, which hollow solids are made of.
class qxCollConeBelcot : public qxCollCone {
public:
    explicit qxCollConeBelcot(const qxCollCone& cone) : qxCollCone(cone) {}
    std::unique_ptr<qxCollPrimitiveGeo> Clone() const override {
        return std::make_unique<qxCollConeBelcot>(*this);
    }

private:
    const char* GetKindName() const override { return "qxCollConeBelcot"; }
};

class qxCollCylinderBelcot : public qxCollCylinder {
public:
    explicit qxCollCylinderBelcot(const qxCollCylinder& cylinder) : qxCollCylinder(cylinder) {}
    std::unique_ptr<qxCollPrimitiveGeo> Clone() const override {
        return std::make_unique<qxCollCylinderBelcot>(*this);
    }
    qxCheckRes CheckLine(const Point&, const Point&) override { return {}; }
};

} // namespace cc
