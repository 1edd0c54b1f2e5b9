/*
 * Covers an open disc, whose border is a single full circle and whose inside is tested by squared
 * distance.
 */
#include "geometry/cutters/qx2dCircleCutter.h"

namespace intersect {

template<class T>
qx2dCircleCutter<T>::qx2dCircleCutter(const qxTPoint2d<T>& center, T radius)
    : mCenter(center), mRadius(radius) {
    this->mSides.emplace_back(new qx2dArc<T>(center, radius, 0, 360));
    this->mBox = {center, center};
    this->mBox.Inflate(radius);
}

template<class T> bool qx2dCircleCutter<T>::IsPointInside(const qxTPoint2d<T>& point) const {
    // For radius 2 the limit is 4 minus 5 Eps. For radius 0 it is negative, so no point passes.
    const T radius2 = mRadius * mRadius;
    return SquaredDistance(point, mCenter) < radius2 - (radius2 + 1) * qxTraits<T>::Eps;
}

template class qx2dCircleCutter<float>;
template class qx2dCircleCutter<double>;

} // namespace intersect
