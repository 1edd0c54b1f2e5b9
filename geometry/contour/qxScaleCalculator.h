#pragma once
#include "geometry/contour/GeometryTraits.h"

namespace cadcam {

// About the largest absolute coordinate of an element. A small part of it makes a tolerance.
struct qxScaleCalculator {
    template<class T> static T Calculate(const qx2dGeometry<T>&);

private:
    template<class T> class qx2dScaleVisitor;
};

extern template float qxScaleCalculator::Calculate(const qx2dGeometry<float>&);
extern template double qxScaleCalculator::Calculate(const qx2dGeometry<double>&);

} // namespace cadcam
