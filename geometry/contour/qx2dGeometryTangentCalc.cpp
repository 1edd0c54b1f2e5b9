/*
 * Finds the direction of travel and a tangent line at a parameter of an element. Each static
 * function makes a visitor for the parameter, lets the geometry call the matching Visit and reads
 * the result from the visitor's public fields. A polyline is reduced to its first or last segment.
 * A contour picks one element by length and asks a second visitor with that element's own
 * parameter.
 */
#include "geometry/contour/qx2dGeometryTangentCalc.h"

#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/core/qxScalarMath.h"

#include <algorithm>

namespace cadcam {

// The parameter is checked against 0 to 1 before any Visit can use it. Kinds of geometry without
// an overload here end in ThrowNotImplemented.
template<class T>
qx2dGeometryTangentCalc<T>::qxDirectionCalcVisitor::qxDirectionCalcVisitor(T parameter)
    : qx2dTraits<T>::Visitor(ThrowNotImplemented), mParameter(qxRangedValue<T>(0, 1).Check(parameter)) {}

template<class T> void qx2dGeometryTangentCalc<T>::qxDirectionCalcVisitor::Visit(const qx2dLine<T>& line) {
    direction = line.GetEndPoint() - line.GetStartPoint();
    tangentLine = line;
}

template<class T>
void qx2dGeometryTangentCalc<T>::qxDirectionCalcVisitor::Visit(const qx2dPolyLine<T>& polyLine) {
    // Never returns normally, so the code after each check can rely on it.
    const auto fail = [](const char* text) {
        throw misc::qxException(0, std::string("cadcam::qx2dGeometryTangentCalc<") + qxTraits<T>::Word +
                                       ">::qxDirectionCalcVisitor::Visit: " + text);
    };
    const auto& points = polyLine.GetPoints();
    if (points.size() < 2) fail("Can't determine tangent for empty polyline");
    if (!IsAtStart() && !IsAtEnd()) fail("Custom parameter direction is not implemented!");
    // With 4 points the end uses first = 2, the segment from points[2] to points[3]. The size
    // check above keeps the subtraction from wrapping round.
    const std::size_t first = IsAtStart() ? 0 : points.size() - 2;
    Visit(qx2dLine<T>(points[first], points[first + 1]));
}

template<class T> void qx2dGeometryTangentCalc<T>::qxDirectionCalcVisitor::Visit(const qx2dArc<T>& arc) {
    const qxTPoint2d<T> center = arc.GetCenter();
    // At the ends the arc's own points are used, so no rotation adds rounding there.
    qxTPoint2d<T> point = IsAtEnd() ? arc.GetEndPoint() : arc.GetStartPoint(), radial = point - center;
    if (!IsAtEnd() && !IsAtStart()) {
        // The sweep is in degrees, so the part of it up to the parameter is converted to radians
        // and the start radius is turned by it.
        const T angle = arc.GetSweepAngle() * qxTraits<T>::DegToRad * mParameter;
        const T cosine = T(mathdef::Cos(angle)), sine = T(mathdef::Sin(angle));
        radial = {radial.x * cosine - radial.y * sine, radial.x * sine + radial.y * cosine};
        point = center + radial.GetNormalized() * arc.GetRadius();
    }
    // The radius turned a quarter counterclockwise points along a positive sweep, and a negative
    // one flips it. For centre (0, 0), radius 2, start angle 0 and sweep 90, parameter 0 gives
    // direction (0, 2) and the line from (2, 0) to (2, 2). Parameter 1 gives (-2, 0) and the line
    // from (2, 2) to (0, 2).
    direction = qxTPoint2d<T>(-radial.y, radial.x) * T(arc.GetSweepAngle() < 0 ? -1 : 1);
    tangentLine =
        mParameter < T(0.5) ? qx2dLine<T>(point, point + direction) : qx2dLine<T>(point - direction, point);
}

// At a joint the element that ends there counts.
template<class T>
void qx2dGeometryTangentCalc<T>::qxDirectionCalcVisitor::Visit(const qx2dContour<T>& contour) {
    const auto& elements = contour.GetElements();
    if (elements.empty()) throw misc::qxException(0, u"Can't determine tangent for empty contour");
    if (IsAtStart()) return UseElement(*elements.front(), 0);
    if (IsAtEnd()) return UseElement(*elements.back(), 1);
    // With elements of length 3 and 5 and parameter 0.5 the target is 4. The first element ends at
    // 3, so the second is used at (4 - 3) / 5 = 0.2.
    const T target = contour.GetLength() * mParameter;
    T walked = 0;
    for (const auto& element : elements) {
        // Elements without length are passed over, as they would divide by zero. Eps lets an
        // element count that misses the target by rounding, and the clamp then keeps its parameter
        // within 0 to 1.
        const T length = element->GetLength();
        if (length > 0 && walked + length >= target - qxTraits<T>::Eps)
            return UseElement(*element, std::clamp((target - walked) / length, T(0), T(1)));
        walked += length;
    }
    throw misc::qxException(0, u"Can't reach geometry with needed param");
}

template<class T>
void qx2dGeometryTangentCalc<T>::qxDirectionCalcVisitor::UseElement(const qx2dGeometry<T>& element,
                                                                    T parameter) {
    // A polyline inside a contour still knows its direction only at its own ends, so a parameter
    // that falls within it throws.
    qxDirectionCalcVisitor visitor(parameter);
    element.AcceptVisitor(visitor);
    direction = visitor.direction;
    tangentLine = visitor.tangentLine;
}

template<class T>
qxTPoint2d<T> qx2dGeometryTangentCalc<T>::CalcDirection(const qx2dGeometry<T>& geometry, T parameter) {
    qxDirectionCalcVisitor visitor(parameter);
    geometry.AcceptVisitor(visitor);
    return visitor.direction;
}

template<class T>
qxTPoint2d<T> qx2dGeometryTangentCalc<T>::CalcDirectionAtPoint(const qx2dGeometry<T>& geometry,
                                                               const qxTPoint2d<T>& point) {
    // On a contour this point is first turned into a parameter, so at a joint the rule for
    // contours decides.
    return CalcDirection(geometry, qxGeometryEvaluator::GetParameterFromPoint(geometry, point));
}

template<class T>
qx2dLine<T> qx2dGeometryTangentCalc<T>::GetStartTangentLine(const qx2dGeometry<T>& geometry) {
    qxDirectionCalcVisitor visitor(0);
    geometry.AcceptVisitor(visitor);
    return visitor.tangentLine;
}

template<class T> qx2dLine<T> qx2dGeometryTangentCalc<T>::GetEndTangentLine(const qx2dGeometry<T>& geometry) {
    qxDirectionCalcVisitor visitor(1);
    geometry.AcceptVisitor(visitor);
    return visitor.tangentLine;
}

template struct qx2dGeometryTangentCalc<float>;
template struct qx2dGeometryTangentCalc<double>;

} // namespace cadcam
