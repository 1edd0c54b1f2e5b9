/*
 * Describes a helix by radius, sweep and rise per radian in a frame of its own and places it by a
 * system. It derives straight from the 3d geometry, so it holds its base and accepts visitors by
 * its own code. The rise reaches space through the third axis; a system of two leaves the curve
 * flat.
 */
#pragma once
#include "geometry/core/geoDef/qxTArcCircle.h"

namespace geoDef {

// The height is rise times angle: 0.5 over a sweep of 4 * Pi climbs about 6.28 in two turns.
template<class T> class qxTHelixBase : public qxTBaseGeometry3d<T> {
public:
    // The sweep comes before the rise here but after it in the members. Both are of type T, so
    // swapped arguments compile unnoticed.
    qxTHelixBase(T radius, T sweepAngle, T risePerRadian)
        : mRadius(radius), mRisePerRadian(risePerRadian), mSweepAngle(sweepAngle) {}
    const T& GetRadius() const { return mRadius; }
    const T& GetRisePerRadian() const { return mRisePerRadian; }
    const T& GetSweepAngle() const { return mSweepAngle; }
    void SetRadius(T radius) { mRadius = radius; }
    void SetRisePerRadian(T rise) { mRisePerRadian = rise; }
    void SetSweepAngle(T angle) { mSweepAngle = angle; }
    T GetProjectedLength() const { return mRadius * mSweepAngle; } // seen along the axis
    bool operator==(const qxTHelixBase&) const;

private:
    T mRadius, mRisePerRadian, mSweepAngle;
};

// Starts at the first axis and winds around the third one.
template<class T, class CS> class qxTHelix final : public qxTGeometry3d<T, CS> {
public:
    using Vector = typename CS::Vector;

    qxTHelix(const qxTHelixBase<T>& base, const CS& system,
             const qxAttachedReferencePtr& attachedReference = {});
    // Over the arc, from its first axis on.
    qxTHelix(const qxTArcCircle<T, CS>& arc, T risePerRadian,
             const qxAttachedReferencePtr& attachedReference = {});

    Vector GetPoint(T angle) const;
    // Measured on the circle below, like GetProjectedLength; the climb does not count.
    T AngleToLength(T angle) const { return mBase.GetRadius() * angle; }
    const qxTHelixBase<T>& GetBaseGeometry() const override { return mBase; }
    const qxTHelixBase<T>& GetBaseGeometry3d() const override { return mBase; }
    void SetBaseGeometry(const qxTHelixBase<T>& base) { mBase = base; }
    void Accept3dVisitor(qxTGeometry3dVisitor<T, CS>& visitor) override { visitor.Visit(*this); }
    void Accept3dVisitor(qxTGeometry3dVisitor<T, CS>& visitor) const override { visitor.Visit(*this); }

    // Throws for two separate helices if either system has fewer than two axes.
    bool operator==(const qxTHelix&) const;
    // The cosines of the angles between the axes have to exceed the tolerance.
    bool IsEqual(const qxTHelix&, T distanceTolerance, T cosineTolerance) const;

private:
    qxTHelixBase<T> mBase;
};

// The members defined in the source file exist for these two scalar types; another type needs a
// line here and one there.
extern template class qxTHelixBase<float>;
extern template class qxTHelixBase<double>;
extern template class qxTHelix<float, qxTAbstractCoordSystem3d<float>>;
extern template class qxTHelix<double, qxTAbstractCoordSystem3d<double>>;

} // namespace geoDef
