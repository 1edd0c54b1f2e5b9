/*
 * Cuts a piece out of a line or an arc by turning two parameters into points and building a new
 * element between them. CalculateBetweenPoints asks the evaluator for the parameters of its two
 * points, then sends a calculator through the element as a visitor, and the matching Visit leaves
 * the piece in result. Other kinds of element end in ThrowNotImplemented.
 */
#include "geometry/contour/qx2dSubGeometryCalculator.h"

#include "geometry/contour/qxArcCreator.h"
#include "geometry/contour/qxGeometryEvaluator.h"

namespace intersect {

using namespace cadcam;

template<class T>
qx2dSubGeometryCalculator<T>::qx2dSubGeometryCalculator(T first, T second)
    : qx2dGeometryConstVisitorParam<T>(ThrowNotImplemented), mFirst(first), mSecond(second) {}

template<class T>
auto qx2dSubGeometryCalculator<T>::CalculateBetweenPoints(const qx2dGeometry<T>& element,
                                                          const qxTPoint2d<T>& first,
                                                          const qxTPoint2d<T>& second) -> Result {
    const T secondParameter = qxGeometryEvaluator::GetParameterFromPoint(element, second);
    qx2dSubGeometryCalculator calculator(qxGeometryEvaluator::GetParameterFromPoint(element, first),
                                         secondParameter);
    element.AcceptVisitor(calculator);
    return calculator.result;
}

template<class T> void qx2dSubGeometryCalculator<T>::Visit(const qx2dLine<T>& line) {
    result = misc::MakeAuto<qx2dLine<T>>(qxGeometryEvaluator::GetPointFromParameter(line, mFirst),
                                         qxGeometryEvaluator::GetPointFromParameter(line, mSecond));
}

template<class T> void qx2dSubGeometryCalculator<T>::Visit(const qx2dArc<T>& arc) {
    constexpr T eps = qxTraits<T>::Eps;
    const qxTPoint2d<T> start = qxGeometryEvaluator::GetPointFromParameter(arc, mFirst),
                        end = qxGeometryEvaluator::GetPointFromParameter(arc, mSecond);
    // A first parameter past 1 can have come round to the arc's start again. With a sweep of 270
    // degrees, 4/3 is that start; up to 0.5 the middle must then be 0.25, not 11/12.
    const bool isOnceAround = mFirst > 1 && (arc.GetStartPoint() - start).Length() <= eps;
    const T middleParameter = ((isOnceAround ? 0 : mFirst) + mSecond) / 2;
    const qxTPoint2d<T> middle = qxGeometryEvaluator::GetPointFromParameter(arc, middleParameter);
    // Twice the area of the triangle: points this close to one line give no usable centre.
    if (std::abs(Cross(middle - start, middle - end)) <= eps)
        result = misc::MakeAuto<qx2dLine<T>>(start, end);
    else
        result = qxArcCreator::CreateArcThroughPoints(start, middle, end);
}

template class qx2dSubGeometryCalculator<float>;
template class qx2dSubGeometryCalculator<double>;

} // namespace intersect
