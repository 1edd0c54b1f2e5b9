/*
 * Replaces the polygon test of its base by one in the line's own directions, which counts the
 * border as inside.
 */
#include "geometry/cutters/qx2dRectangleCutter.h"

namespace intersect {

template<class T> bool qx2dRectangleCutter<T>::IsPointInside(const qxTPoint2d<T>& point) const {
    constexpr T rounding = std::is_same_v<T, float> ? T(1e-9) : T(1e-15); // of places on the border
    const qxTPoint2d<T> along = mLine.GetEndPoint() - mLine.GetStartPoint(),
                        offset = point - mLine.GetStartPoint();
    // Both tests are scaled by the length to avoid a division. For (0, 0) to (10, 0) and half
    // width 2, the point (4, 2) has position 40 of 100 and cross product 20, just within 2 times
    // 10.
    const T position = Dot(offset, along), length2 = along.Length2(), slack = rounding * length2;
    return position >= -slack && position <= length2 + slack &&
           std::abs(Cross(offset, along)) <= mHalfWidth * std::sqrt(length2) * (1 + rounding);
}

template class qx2dRectangleCutter<float>;
template class qx2dRectangleCutter<double>;

} // namespace intersect
