#pragma once
#include "geometry/cutters/qx2dGeometryInflatedCutter.h"

namespace intersect {

// The strip on both sides of an arc, with its border. Where the half width reaches the centre it is a sector.
template<class T> class qx2dArcStripCutter : public qx2dGeometryInflatedCutter<T> {
public:
    qx2dArcStripCutter(const qx2dArc<T>& arc, T halfWidth);

protected:
    bool IsPointInside(const qxTPoint2d<T>&) const override;

private:
    qx2dArc<T> mArc;
    T mInnerRadius, mOuterRadius;
};

extern template class qx2dArcStripCutter<float>;
extern template class qx2dArcStripCutter<double>;

} // namespace intersect
