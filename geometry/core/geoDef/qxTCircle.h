/*
 * Circles and ellipses as radii plus a coordinate system, with area, length and points on the
 * curve. A point is worked out in the shape's own frame from an angle in radians and then goes
 * through ToSpace, so the lengths and directions of the system's axes shape the result too. The
 * constructors that take vectors first derive the radii and a system and then hand them on to the
 * plain constructor, where the base class clones the system.
 */
#pragma once
#include "geometry/core/geoDef/qxTArcCircle.h"

namespace geoDef {

// Only a positive radius is ever taken over.
template<class T> class qxTCircleBase : public qxTBaseGeometry2d<T> {
public:
    // Goes through the setter, so a refused radius leaves the 0 of the member initialiser.
    explicit qxTCircleBase(T radius) { SetRadius(radius); }
    const T& GetRadius() const { return mRadius; }
    void SetRadius(T radius) {
        // NaN fails this test as well. A refused value leaves the former radius, and the caller
        // gets no sign of it.
        if (radius > 0) mRadius = radius;
    }
    T GetArea() const { return T(Pi * mRadius * mRadius); }
    T GetLength() const { return T(mRadius * (2 * Pi)); }

private:
    T mRadius = 0;
};

// Unlike the circle's, these radii are stored as given: neither their sign nor which one is larger
// is checked.
template<class T> class qxTEllipseBase : public qxTBaseGeometry2d<T> {
public:
    qxTEllipseBase(T majorRadius, T minorRadius) : mMajorRadius(majorRadius), mMinorRadius(minorRadius) {}
    const T& GetMajorRadius() const { return mMajorRadius; }
    const T& GetMinorRadius() const { return mMinorRadius; }
    void SetMajorRadius(T radius) { mMajorRadius = radius; }
    void SetMinorRadius(T radius) { mMinorRadius = radius; }
    T GetArea() const { return T(Pi * mMajorRadius * mMinorRadius); }
    // An approximation, exact for a circle.
    T GetLength() const {
        // For radii 2 and 1 this is Pi * (9 - sqrt(5 * 7)), about 9.69. With both equal to r the
        // root is 4r, which leaves 2 * Pi * r.
        const T a = mMajorRadius, b = mMinorRadius;
        return T(Pi * (3 * a + 3 * b - std::sqrt((3 * b + a) * (3 * a + b))));
    }

private:
    T mMajorRadius, mMinorRadius;
};

template<class T, class CS>
class qxTCircle final : public qxTPlaced2d<qxTCircle<T, CS>, qxTCircleBase<T>, T, CS> {
public:
    using Vector = typename CS::Vector;

    qxTCircle(const qxTCircleBase<T>& base, const CS& system,
              const qxAttachedReferencePtr& attachedReference = {})
        : qxTCircle::qxTPlaced2d(base, system, attachedReference) {}
    // Counter-clockwise about the normal.
    qxTCircle(const Vector& center, T radius, const Vector& normal,
              const qxAttachedReferencePtr& attachedReference = {}) requires
        std::is_same_v<Vector, mathdef::qxTVector3<T>>
        : qxTCircle(qxTCircleBase<T>(radius), AcrossNormal(center, normal), attachedReference) {}
    // Starts at the first point and goes through the others in their order.
    qxTCircle(const Vector& startPoint, const Vector& innerPoint, const Vector& endPoint,
              const qxAttachedReferencePtr& attachedReference = {})
        : qxTCircle(qxTArcCircle<T, CS>(startPoint, innerPoint, endPoint), attachedReference) {}

    Vector GetPoint(T t) const {
        return this->ToSpace(this->mBase.GetRadius() * std::cos(t), this->mBase.GetRadius() * std::sin(t));
    }

private:
    // Takes the arc's radius and system and drops its sweep. The arc may be a temporary, because
    // its system is cloned before the constructor returns.
    qxTCircle(const qxTArcCircle<T, CS>& arc, const qxAttachedReferencePtr& attachedReference)
        : qxTCircle(qxTCircleBase<T>(arc.GetBaseGeometry().GetRadius()), *arc.GetCoordSystem(),
                    attachedReference) {}
    // The normal comes by value, so the caller's vector stays as it is. Points run from i towards
    // j, so these two decide the sense of rotation.
    static qxTijCoordSystem3d<T> AcrossNormal(const mathdef::qxTVector3<T>& center,
                                              mathdef::qxTVector3<T> normal) {
        mathdef::qxTVector3<T> i, j;
        mathdef::qxTVector3<T>::GenerateComplementBasis(i, j, normal, false);
        return qxTijCoordSystem3d<T>(center, i, j);
    }
};

template<class T, class CS>
class qxTEllipse final : public qxTPlaced2d<qxTEllipse<T, CS>, qxTEllipseBase<T>, T, CS> {
public:
    using Vector = typename CS::Vector;

    qxTEllipse(const qxTEllipseBase<T>& base, const CS& system,
               const qxAttachedReferencePtr& attachedReference = {})
        : qxTEllipse::qxTPlaced2d(base, system, attachedReference) {}
    // Clockwise about the normal, from the tip of the major radius on.
    qxTEllipse(const Vector& center, const Vector& majorRadiusVector, const T& ratio, const Vector& normal,
               const qxAttachedReferencePtr& attachedReference = {}) requires
        std::is_same_v<Vector, mathdef::qxTVector3<T>>
        : qxTEllipse({majorRadiusVector.Length(), majorRadiusVector.Length() * ratio},
                     AlongMajor(center, majorRadiusVector.GetNormalized(), normal.GetNormalized()),
                     attachedReference) {}

    // t is the parameter of the ellipse, not the angle at which the point is seen from the centre:
    // with radii 2 and 1, t = Pi / 4 gives (1.41, 0.71) in the own frame, which lies at about 27
    // degrees.
    Vector GetPoint(T t) const {
        return this->ToSpace(this->mBase.GetMajorRadius() * std::cos(t),
                             this->mBase.GetMinorRadius() * std::sin(t));
    }

private:
    // Expects unit vectors, since the dot product is then the cosine of their angle and one Eps
    // fits ellipses of any size. For major (1, 0, 0) and normal (0, 0, 1) the cross product is (0,
    // -1, 0), so a quarter turn leads to the negative side of y.
    static qxTijCoordSystem3d<T> AlongMajor(const mathdef::qxTVector3<T>& center,
                                            const mathdef::qxTVector3<T>& major,
                                            const mathdef::qxTVector3<T>& normal) {
        if (std::abs(major.Dot(normal)) > cadcam::qxTraits<T>::Eps)
            throw misc::qxException(0, u"Major radius and normal are not perpendicular.");
        return qxTijCoordSystem3d<T>(center, major, major.Cross(normal));
    }
};

} // namespace geoDef
