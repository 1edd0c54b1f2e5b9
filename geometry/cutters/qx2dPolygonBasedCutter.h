#pragma once
#include "geometry/cutters/qx2dGeometryInflatedCutter.h"

namespace intersect {

// The line with each end moved to its left by a distance of its own. One without length throws.
template<class T> qx2dLine<T> MoveSideways(const qx2dLine<T>&, T startDistance, T endDistance);

// A band on both sides of a line, whose half width changes evenly between the ends. A line without length has
// none.
template<class T> class qx2dPolygonBasedCutter : public qx2dGeometryInflatedCutter<T> {
protected:
    qx2dPolygonBasedCutter(const qx2dLine<T>&, T startHalfWidth, T endHalfWidth);
    bool IsPointInside(const qxTPoint2d<T>&) const override; // without the border
    void AppendSplitParameters(const qx2dGeometry<T>&, std::vector<T>& parameters) const override;

private:
    qx2dPolyLine<T> mPolygon;
};

extern template class qx2dPolygonBasedCutter<float>;
extern template class qx2dPolygonBasedCutter<double>;

} // namespace intersect
