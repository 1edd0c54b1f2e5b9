#pragma once
#include "geometry/core/geoDef/qxTSolidBases.h"

namespace geoDef {

// Angles in radians; a positive sweep runs from the first axis to the second.
template<class T> class qxTArcCircleBase : public qxTBaseGeometry2d<T> {
public:
    qxTArcCircleBase(T radius, T startAngle, T sweepAngle)
        : mRadius(radius), mStartAngle(startAngle), mSweepAngle(sweepAngle) {}
    const T& GetRadius() const { return mRadius; }
    const T& GetStartAngle() const { return mStartAngle; }
    const T& GetSweepAngle() const { return mSweepAngle; }
    void SetRadius(T radius) { mRadius = radius; }
    void SetStartAngle(T angle) { mStartAngle = angle; }
    void SetSweepAngle(T angle) { mSweepAngle = angle; }
    T GetLength() const { return mRadius * mSweepAngle; }
    T GetArea() const { return T(0.5 * (mRadius * mSweepAngle) * mRadius); }

private:
    T mRadius, mStartAngle, mSweepAngle;
};

// An arc in the plane or in space. Those made from points start at the first axis, and their system's origin
// is the centre.
template<class T, class CS>
class qxTArcCircle final : public qxTPlaced2d<qxTArcCircle<T, CS>, qxTArcCircleBase<T>, T, CS> {
public:
    using Base = qxTArcCircleBase<T>;
    using Vector = typename CS::Vector;
    using CoordSystemPtr = typename CS::Ptr;

    qxTArcCircle(const Base& base, const CS& system, const qxAttachedReferencePtr& attachedReference = {});
    // Moved so that the corner lies at the system's origin.
    qxTArcCircle(const Base& base, CornerType corner, const CS& system,
                 const qxAttachedReferencePtr& attachedReference = {});
    // Counter-clockwise about the normal; a second turn and more add whole circles.
    qxTArcCircle(const Vector& startPoint, const Vector& endPoint, const Vector& centerPoint,
                 const Vector& normalToPlane, T radius, std::uint32_t turns,
                 const qxAttachedReferencePtr& attachedReference = {});
    // The centre may lie anywhere above or below.
    qxTArcCircle(const Vector& startPoint, const Vector& endPoint, const Vector& centerPoint,
                 const Vector& normalToPlane, std::uint32_t turns,
                 const qxAttachedReferencePtr& attachedReference = {});
    qxTArcCircle(const Vector& startPoint, const Vector& innerPoint, const Vector& endPoint,
                 const qxAttachedReferencePtr& attachedReference = {});
    // The bulge is the tangent of a quarter of the angle. A negative one gives the rest of the same circle,
    // run through clockwise.
    qxTArcCircle(const Vector& startPoint, const Vector& endPoint, const Vector& normalToPlane, T bulge,
                 const qxAttachedReferencePtr& attachedReference = {});

    Vector GetPoint(T angle) const;
    Vector GetCornerPoint(CornerType) const;
    T AngleToLength(T angle) const { return this->mBase.GetRadius() * angle; }

    static Vector CalculateCircleCenter(const Vector& p1, const Vector& p2, const Vector& p3);
    // All from the centre. The angle is never negative.
    static T CalculateThreePointSweep(const Vector& start, const Vector& inner, const Vector& end);
    static Vector CalculateOrthogonalVector(const Vector& base, const Vector& direction);
    // The reference points to the arc's side where the end can't tell it.
    static CoordSystemPtr CreateArcCoordSystem(const Vector& start, const Vector& reference,
                                               const Vector& end, const Vector& center, T sweep);

private:
    struct Parts {
        Base base;
        CoordSystemPtr system;
    };
    qxTArcCircle(const Parts& parts, const qxAttachedReferencePtr& attachedReference)
        : qxTArcCircle(parts.base, *parts.system, attachedReference) {}
    static Parts AnchorCorner(const Base&, CornerType, const CS&);
    static Parts FromCenter(const Vector& start, const Vector& end, const Vector& center,
                            const Vector& normal, T radius, std::uint32_t turns);
    static Parts FromThreePoints(const Vector& start, const Vector& inner, const Vector& end);
    static Parts FromBulge(const Vector& start, const Vector& end, const Vector& normal, T bulge);
};

extern template class qxTArcCircle<float, qxTAbstractCoordSystem2d<float>>;
extern template class qxTArcCircle<double, qxTAbstractCoordSystem2d<double>>;
extern template class qxTArcCircle<float, qxTAbstractCoordSystem3d<float>>;
extern template class qxTArcCircle<double, qxTAbstractCoordSystem3d<double>>;

} // namespace geoDef
