#pragma once
#include "geometry/contour/GeometryTraits.h"

// A parameter runs from 0 at the start of an element to 1 at its end, in proportion to the length. Both ends
// are exact: 0 and 1 give the stored points, and those give 0 and 1.
namespace cadcam::qxGeometryEvaluator {

// Lines and arcs go on beyond their ends, contours and polylines don't.
template<class E> qxPointOf<E> GetPointFromParameter(const E& element, qxScalarOf<E> parameter);
template<class A> qxPointOf<A> GetPointFromParameterFromStart(const A& arc, qxScalarOf<A> t);
template<class A> qxPointOf<A> GetPointFromParameterFromEnd(const A& arc, qxScalarOf<A> t); // backwards
template<class C> qxPointOf<C> GetContPointFromParameterTemplate(const C& contour, qxScalarOf<C> parameter);
template<class C> qxPointOf<C> GetContPointFromParameterFromStartTemplate(const C&, qxScalarOf<C> t);
template<class C> qxPointOf<C> GetContPointFromParameterFromEndTemplate(const C&, qxScalarOf<C> t);
template<class P> qxPointOf<P> GetPolyPointFromParameterTemplate(const P& polyLine, qxScalarOf<P> parameter);
template<class P>
qxPointOf<P> GetPolyPointFromParameterFromStartOrEndTemplate(const P&, qxScalarOf<P> t, bool fromStart);
// True for exactly 0 and 1.
template<class E> bool IsEndParameter(const E& element, qxScalarOf<E> parameter, qxPointOf<E>& point);

// Whether the point lies on the element. The tolerance grows with the point's coordinates.
template<class E>
bool IsPointOnGeometry(const E& element, const qxPointOf<E>& point, qxScalarOf<E> tolerance);
template<class E> bool IsEndPoint(const E& element, const qxPointOf<E>& point, qxScalarOf<E>& parameter);
// These throw for a point that doesn't lie on the element.
template<class E> qxScalarOf<E> GetParameterFromPoint(const E& element, const qxPointOf<E>& point);
template<class E> qxScalarOf<E> GetParameterFromPointTemplate(const E& lineOrArc, const qxPointOf<E>& point);
template<class C> qxScalarOf<C> GetParameterFromPointContourTemplate(const C& contour, const qxPointOf<C>&);
template<class P>
qxScalarOf<P> GetParameterFromPointContourTemplate(const P& polyLine, qxScalarOf<P> length,
                                                   const qxPointOf<P>& point);
template<class C> qxScalarOf<C> GetContourLengthFromStartToPointTemplate(const C&, const qxPointOf<C>&);
template<class C> qxScalarOf<C> GetContourLengthFromEndToPointTemplate(const C&, const qxPointOf<C>&);
template<class P>
qxScalarOf<P> GetPolyLengthFromStartOrEndToPointTemplate(const P&, const qxPointOf<P>&, bool fromStart);
template<class E> qxScalarOf<E> GetLengthFromStartToPoint(const E& element, const qxPointOf<E>& point) {
    return GetParameterFromPoint(element, point) * element.GetLength();
}

// Of the foot on a line, of the direction from an arc's centre, or of the nearest point of a contour or
// polyline. Lines and arcs may give parameters beyond 1, lines below 0 too.
template<class E> qxScalarOf<E> GetProjectionPointParameter(const E& element, const qxPointOf<E>& point);
template<class P> auto GetSegmentProjectionParameter(const P& a, const P& b, const P& point) {
    const auto length2 = (b - a).Length2();
    return length2 == 0 ? length2 : Dot(point - a, b - a) / length2;
}
template<class L> qxPointOf<L> GetProjectionPoint(const L& line, const qxPointOf<L>& point) {
    const auto &start = line.GetStartPoint(), &end = line.GetEndPoint();
    return start + (end - start) * GetSegmentProjectionParameter(start, end, point);
}

} // namespace cadcam::qxGeometryEvaluator
