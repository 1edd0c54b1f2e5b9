#pragma once
#include "geometry/cutters/qx2dGeometryInflatedCutter.h"

namespace intersect {

// A disc without its border. One whose radius is hardly more than nothing has no points.
template<class T> class qx2dCircleCutter : public qx2dGeometryInflatedCutter<T> {
public:
    qx2dCircleCutter(const qxTPoint2d<T>& center, T radius);

protected:
    bool IsPointInside(const qxTPoint2d<T>&) const override;

private:
    qxTPoint2d<T> mCenter;
    T mRadius;
};

extern template class qx2dCircleCutter<float>;
extern template class qx2dCircleCutter<double>;

} // namespace intersect
