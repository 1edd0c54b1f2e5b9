#pragma once
#include "geometry/core/qx2dGeometry.h"

namespace cadcam {

// Thins a polyline out in place. The points that stay are given ones, turning points and the end among them;
// the others lie within about three tolerances of it.
template<class T> class qx2dPolyReductor {
public:
    qx2dPolyReductor(qx2dPolyLine<T>& polyLine, T tolerance)
        : mPolyLine(polyLine), mTolerance(tolerance * T(1.2)) {}
    void Reduce();
    void ReduceOnce(); // leaves more points, some of them near each other

private:
    void RemoveClosePoints();

    qx2dPolyLine<T>& mPolyLine;
    T mTolerance;
};

extern template class qx2dPolyReductor<float>;
extern template class qx2dPolyReductor<double>;

} // namespace cadcam
