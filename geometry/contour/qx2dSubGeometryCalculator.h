#pragma once
#include "geometry/core/qx2dGeometry.h"
#include "geometry/core/qxGeometryConstVisitorParam.h"

namespace intersect {

// Cuts the piece between two parameters out of a line or an arc; other elements throw. It runs from the first
// to the second, so maybe backwards.
template<class T> class qx2dSubGeometryCalculator : public cadcam::qx2dGeometryConstVisitorParam<T> {
public:
    using Result = misc::qxAutoPointer<cadcam::qx2dGeometry<T>>;

    qx2dSubGeometryCalculator(T first, T second);
    static Result CalculateBetweenPoints(const cadcam::qx2dGeometry<T>& element, const qxTPoint2d<T>& first,
                                         const qxTPoint2d<T>& second);

    using cadcam::qx2dGeometryConstVisitorParam<T>::Visit;
    void Visit(const cadcam::qx2dArc<T>&) override;
    void Visit(const cadcam::qx2dLine<T>&) override;

    Result result;

private:
    T mFirst, mSecond;
};

extern template class qx2dSubGeometryCalculator<float>;
extern template class qx2dSubGeometryCalculator<double>;

} // namespace intersect
