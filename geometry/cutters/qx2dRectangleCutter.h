#pragma once
#include "geometry/cutters/qx2dPolygonBasedCutter.h"

namespace intersect {

// With its border. The sign of the half width doesn't matter.
template<class T> class qx2dRectangleCutter : public qx2dPolygonBasedCutter<T> {
public:
    qx2dRectangleCutter(const qx2dLine<T>& line, T halfWidth)
        : qx2dPolygonBasedCutter<T>(line, halfWidth, halfWidth), mLine(line),
          mHalfWidth(std::abs(halfWidth)) {}

protected:
    bool IsPointInside(const qxTPoint2d<T>&) const override;

private:
    qx2dLine<T> mLine;
    T mHalfWidth;
};

extern template class qx2dRectangleCutter<float>;
extern template class qx2dRectangleCutter<double>;

} // namespace intersect
