/*
 * Covers the strip around an arc, closed at both ends by radial sides instead of round caps. The
 * constructor lays out the border, at which the base class splits an element, and the point test
 * then tells which parts are covered.
 */
#include "geometry/cutters/qx2dArcStripCutter.h"

#include "geometry/core/qxVectorAngles.h"
#include "misc/src/AngleFunctions.h"

namespace intersect {

template<class T>
qx2dArcStripCutter<T>::qx2dArcStripCutter(const qx2dArc<T>& arc, T halfWidth)
    : mArc(arc), mInnerRadius(arc.GetRadius() - halfWidth), mOuterRadius(arc.GetRadius() + halfWidth) {
    // Radius 1 and half width 2 would give -1. With 0 the radial sides start at the centre, and no
    // inner arc is added.
    if (mInnerRadius <= qxTraits<T>::Eps) mInnerRadius = 0;
    const auto makeSide = [&arc](T radius) {
        return misc::MakeAuto<qx2dArc<T>>(arc.GetCenter(), radius, arc.GetStartAngle(), arc.GetSweepAngle());
    };
    const auto inner = makeSide(mInnerRadius), outer = makeSide(mOuterRadius);
    if (mInnerRadius > 0) this->mSides.push_back(inner);
    this->mSides.push_back(outer);
    this->mSides.emplace_back(new qx2dLine<T>(inner->GetStartPoint(), outer->GetStartPoint()));
    this->mSides.emplace_back(new qx2dLine<T>(inner->GetEndPoint(), outer->GetEndPoint()));
    for (const auto& side : this->mSides) this->mBox.Add(side->GetBoundingBox());
}

template<class T> bool qx2dArcStripCutter<T>::IsPointInside(const qxTPoint2d<T>& point) const {
    constexpr T eps = qxTraits<T>::Eps;
    const qxTPoint2d<T> fromCenter = point - mArc.GetCenter();
    const T distance = fromCenter.Length();
    if (distance > mOuterRadius + eps || distance < mInnerRadius - eps) return false;
    if (distance == 0) return true; // where the sides of a sector meet
    const T sweep = mArc.GetSweepAngle();
    T first = mArc.GetStartAngle() + std::min(T(0), sweep);
    // The loop below only raises the angle. In a range from -30 to 30 a direction of 350 would
    // never become -10, so the range is wrapped first. From 350 to 370, a direction of 5 is raised
    // to 365 and is inside.
    misc::WrapAngle360(first);
    T angle = cadcam::GetDirectionAngleDeg(fromCenter);
    while (angle < first - eps) angle += 360;
    return angle <= first + std::abs(sweep) + eps;
}

template class qx2dArcStripCutter<float>;
template class qx2dArcStripCutter<double>;

} // namespace intersect
