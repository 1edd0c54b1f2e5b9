/*
 * Works out points of a helix and compares helices. What needs the axes reads them through AxesOf,
 * which gets a third axis by cross product for a system of two and throws for fewer.
 */
#include "geometry/core/geoDef/qxTHelix.h"

namespace geoDef {
namespace {

template<class T> constexpr T Eps = cadcam::qxTraits<T>::Eps;

template<class CS> qxTCSijkGetter<typename CS::Scalar> AxesOf(const misc::qxAutoPointer<CS>& system) {
    qxTCSijkGetter<typename CS::Scalar> axes;
    std::as_const(*system).Accept(axes);
    return axes;
}

template<class T> qxTijkCoordSystem3d<T> WithThreeAxes(const qxTCSijkGetter<T>& axes) {
    return qxTijkCoordSystem3d<T>(axes.origin, axes.i, axes.j, axes.k);
}

} // namespace

template<class T> bool qxTHelixBase<T>::operator==(const qxTHelixBase& o) const {
    // The tolerance is absolute, for lengths and angles alike. Sweeps that differ by a whole turn
    // count as different.
    const auto isNear = [](T a, T b) { return std::abs(a - b) <= Eps<T>; };
    return this == &o || (isNear(mRadius, o.mRadius) && isNear(mRisePerRadian, o.mRisePerRadian) &&
                          isNear(mSweepAngle, o.mSweepAngle));
}

template<class T, class CS>
qxTHelix<T, CS>::qxTHelix(const qxTHelixBase<T>& base, const CS& system,
                          const qxAttachedReferencePtr& attachedReference)
    : qxTGeometry3d<T, CS>(system, attachedReference), mBase(base) {}

// The arc's system may have two axes, with which TransformPoint would ignore the rise and the
// helix would stay flat; hence the third axis. The arc's start angle is not taken over.
template<class T, class CS>
qxTHelix<T, CS>::qxTHelix(const qxTArcCircle<T, CS>& arc, T risePerRadian,
                          const qxAttachedReferencePtr& attachedReference)
    : qxTHelix({arc.GetBaseGeometry().GetRadius(), arc.GetBaseGeometry().GetSweepAngle(), risePerRadian},
               WithThreeAxes(AxesOf(arc.GetCoordSystem())), attachedReference) {}

template<class T, class CS> typename CS::Vector qxTHelix<T, CS>::GetPoint(T angle) const {
    // Radius 2, rise 0.5 and angle Pi give the local point (-2, 0, 1.57). The angle is not held
    // against the sweep.
    return this->ToSpace(mBase.GetRadius() * std::cos(angle), mBase.GetRadius() * std::sin(angle),
                         angle * mBase.GetRisePerRadian());
}

template<class T, class CS> bool qxTHelix<T, CS>::operator==(const qxTHelix& o) const {
    // Needs no axes, so it answers even for a system that AxesOf would refuse.
    if (this == &o) return true;
    const auto a = AxesOf(this->GetCoordSystem()), b = AxesOf(o.GetCoordSystem());
    // The square is held against Eps itself, so the distance may reach the root of Eps.
    const auto isNear = [](const Vector& p, const Vector& q) { return (p - q).SquaredLength() <= Eps<T>; };
    return isNear(a.i, b.i) && isNear(a.j, b.j) && isNear(a.k, b.k) && isNear(a.origin, b.origin) &&
           mBase == o.mBase;
}

template<class T, class CS>
bool qxTHelix<T, CS>::IsEqual(const qxTHelix& o, T distanceTolerance, T cosineTolerance) const {
    if (this == &o) return true;
    const auto a = AxesOf(this->GetCoordSystem()), b = AxesOf(o.GetCoordSystem());
    // The dot products are cosines only for axes of length 1. A tolerance of 0.999 then lets an
    // axis be off by almost 2.6 degrees. The base is compared with Eps, not with the distance
    // tolerance.
    return a.i.Dot(b.i) > cosineTolerance && a.j.Dot(b.j) > cosineTolerance &&
           a.k.Dot(b.k) > cosineTolerance &&
           (a.origin - b.origin).SquaredLength() <= distanceTolerance * distanceTolerance && mBase == o.mBase;
}

template class qxTHelixBase<float>;
template class qxTHelixBase<double>;
template class qxTHelix<float, qxTAbstractCoordSystem3d<float>>;
template class qxTHelix<double, qxTAbstractCoordSystem3d<double>>;

} // namespace geoDef
