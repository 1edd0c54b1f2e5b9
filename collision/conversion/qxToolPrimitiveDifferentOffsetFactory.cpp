#include "collision/conversion/qxToolPrimitiveDifferentOffsetFactory.h"

#include "collision/primitives/VisitPrimitive.h"

#include <cmath>

namespace cc {
namespace {

constexpr double Slack = 1e-12;

class Widener {
public:
    Widener(qxPrimitiveVector& target, double offset) : mTarget(target), mOffset(offset) {}

    void Append(const qxCollCylinder& cylinder) {
        mTarget.AddCylinder(cylinder.GetRadius() + mOffset, cylinder.GetHeight(), cylinder.GetBottomZ(),
                            cylinder.GetOffsetType());
    }
    void Append(const qxCollCone& cone) {
        mTarget.AddConeOrCylinder(cone.GetBottomRadius() + mOffset, cone.GetTopRadius() + mOffset,
                                  cone.GetHeight(), cone.GetBottomZ(), cone.GetOffsetType());
    }
    void Append(const qxCollSphere& sphere) {
        const double radius = sphere.GetRadius();
        mTarget.AddTorusOrSphere(radius + mOffset, radius, sphere.GetBottomZ());
        mTarget.AddCylinder(mOffset, radius, sphere.GetBottomZ(), 3);
    }
    void Append(const qxCollTorus& torus) {
        mTarget.AddTorusOrSphere(torus.GetCenterRadius() + torus.GetTubeRadius() + mOffset,
                                 torus.GetTubeRadius(), torus.GetBottomZ());
    }
    void Append(const qxCollLens& lens) {
        mTarget.AddLens(lens.GetDiameter() + 2 * mOffset, lens.GetArcRadius(), lens.GetBottomZ(),
                        lens.GetOffsetType(), lens.GetFlatnessRadius() + mOffset, lens.GetCarried1(),
                        lens.GetCarried2());
    }

private:
    qxPrimitiveVector& mTarget;
    double mOffset;
};

// Moves the lower end down, and the upper end of what is round or slanted with it. A cylinder fills the rest.
class Lengthener {
public:
    Lengthener(qxPrimitiveVector& target, double offset) : mTarget(target), mOffset(offset) {}

    void Append(const qxCollCylinder& cylinder) {
        mTarget.AddCylinder(cylinder.GetRadius(), cylinder.GetHeight() + mOffset,
                            cylinder.GetBottomZ() - mOffset, cylinder.GetOffsetType());
    }
    void Append(const qxCollCone& cone) {
        const double bottom = cone.GetBottomZ(), height = cone.GetHeight();
        const auto type = cone.GetOffsetType();
        if (mOffset > 0 && cone.GetBottomRadius() > cone.GetTopRadius()) {
            mTarget.AddConeOrCylinder(cone.GetBottomRadius(), cone.GetTopRadius(), height, bottom, type);
            return Fill(cone.GetBottomRadius(), bottom, type);
        }
        mTarget.AddConeOrCylinder(cone.GetBottomRadius(), cone.GetTopRadius(), height, bottom - mOffset,
                                  type);
        Fill(cone.GetTopRadius(), bottom + height, type);
    }
    void Append(const qxCollSphere& sphere) {
        const double radius = sphere.GetRadius(), bottom = sphere.GetBottomZ();
        mTarget.AddSphere(radius, bottom - mOffset);
        Fill(radius, bottom + radius, 3);
    }
    void Append(const qxCollTorus& torus) {
        mTarget.AddTorusOrSphere(torus.GetCenterRadius() + torus.GetTubeRadius(), torus.GetTubeRadius(),
                                 torus.GetBottomZ() - mOffset);
    }
    void Append(const qxCollLens& lens) {
        Fill(lens.GetLensRadius(), lens.GetBottomZ() + lens.GetHeight() / 2, 1);
        mTarget.AddLens(lens.GetDiameter(), lens.GetArcRadius(), lens.GetBottomZ() - mOffset,
                        lens.GetOffsetType(), lens.GetFlatnessRadius(), lens.GetCarried1(),
                        lens.GetCarried2());
    }

private:
    void Fill(double radius, double top, std::uint32_t type) {
        if (mOffset > 0) mTarget.AddCylinder(radius, mOffset, top - mOffset, type);
    }

    qxPrimitiveVector& mTarget;
    double mOffset;
};

template<class Method>
void AppendBy(Method method, qxPrimitiveVector& target, const qxCollPrimitiveGeo& primitive) {
    VisitPrimitive(
        primitive, [&](const qxCollCylinder& kind) { method.Append(kind); },
        [&](const qxCollCone& kind) { method.Append(kind); },
        [&](const qxCollSphere& kind) { method.Append(kind); },
        [&](const qxCollTorus& kind) { method.Append(kind); },
        [&](const qxCollLens& kind) { method.Append(kind); },
        [&](const qxCollBarrelAdvanced& barrel) { target.PushBack(barrel.Clone()); },
        [&](const qxCollTruncatedBarrelAdvanced& barrel) { target.PushBack(barrel.Clone()); },
        [](const qxCollPrimitiveGeo&) { throw misc::qxException(0, "Not supported now"); });
}

} // namespace

void qxToolPrimitiveDifferentOffsetFactory::Append(qxPrimitiveVector& target,
                                                   const qxCollPrimitiveGeo& primitive, double radialOffset,
                                                   double axialOffset) {
    const bool isRadial = std::abs(radialOffset) > Slack, isAxial = std::abs(axialOffset) > Slack;
    if (isRadial && isAxial) throw misc::qxException(0, "Don't support simultaneous XY and Z offsets.");
    if (isRadial)
        AppendBy(Widener(target, radialOffset), target, primitive);
    else if (isAxial)
        AppendBy(Lengthener(target, axialOffset), target, primitive);
    else
        target.PushBack(primitive.Clone());
}

} // namespace cc
