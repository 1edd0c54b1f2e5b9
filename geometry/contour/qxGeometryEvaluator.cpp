/*
 * Converts between points and parameters from 0 to 1 along lines, arcs, polylines and contours, in
 * the plane and in space. Calls with a general geometry go through a visitor back into the same
 * function with the concrete type, where the branch for that kind does the work. Contours and
 * polylines are walked by length until the element that holds the target is reached, and that
 * element is then evaluated by itself. Exact ends are answered before any calculation, and the
 * second half is measured from the end, which keeps rounding errors small. Elements without length
 * and points off the geometry throw in many of these paths.
 */
#include "geometry/contour/qxGeometryEvaluator.h"

#include "geometry/contour/NegligibleLength.h"
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/core/qxScalarMath.h"
#include "geometry/core/qxVectorAngles.h"
#include "geometry/core/qxVectorRotations.h"
#include "misc/src/AngleFunctions.h"

#include <algorithm>

namespace cadcam::qxGeometryEvaluator {
namespace {

template<class T> constexpr T Eps = qxTraits<T>::Eps;

constexpr const char16_t *ZeroLength = u"Impossible to evaluate zero-length geometry.",
                         *OutOfRange = u"Param should be within [0, 1] range",
                         *NotOnGeometry = u"Point is not on the given geometry.";

[[noreturn]] void Fail(const char16_t* operation, const char16_t* message) {
    throw misc::qxException(0,
                            misc::qxstring(u"cadcam::qxGeometryEvaluator::") + operation + u": " + message);
}

// Both ends have a slack of Eps, and a parameter that is not a number fails both comparisons.
template<class T> bool IsInRange(T parameter) {
    return parameter + Eps<T> >= 0 && 1 + Eps<T> >= parameter;
}

template<class E> bool HasNoLength(const E& element) {
    if constexpr (qxIsPolyLineKind<E>)
        return IsPolyLineLengthNegligible(element, qxScalarOf<E>(0));
    else if constexpr (qxIsContourKind<E>)
        return IsContourLengthNegligible(element, qxScalarOf<E>(0));
    else
        return IsGeometryLengthNegligible(element, qxScalarOf<E>(0));
}

template<class E> void CheckLength(const E& element, const char16_t* operation) {
    if (HasNoLength(element)) Fail(operation, ZeroLength);
}

// Lines and arcs without length still have their one point.
template<class E>
void CheckLengthBeyondEnds(const E& element, qxScalarOf<E> parameter, const char16_t* operation) {
    // Within the range a lengthless element can answer with its point; beyond it there is no
    // direction to continue in.
    if (!IsInRange(parameter)) CheckLength(element, operation);
}

// A positive parameter turns in the direction of travel.
template<class T> qxTPoint2d<T> TurnedAlong(const qx2dArc<T>& arc, const qxTPoint2d<T>& v, T parameter) {
    // The sign of the sweep carries the direction. With a sweep of -90 and a parameter of 0.5 the
    // vector turns 45 degrees clockwise.
    const T angle = arc.GetSweepAngle() * parameter * qxTraits<T>::DegToRad;
    const T cosine = T(mathdef::Cos(angle)), sine = T(mathdef::Sin(angle));
    return {v.x * cosine - v.y * sine, v.x * sine + v.y * cosine};
}
template<class T> qxTPoint3d<T> TurnedAlong(const qx3dArc<T>& arc, const qxTPoint3d<T>& v, T parameter) {
    const qxTPoint3d<T> axis = arc.GetNormal() * T(arc.IsReversed() ? -1 : 1);
    // RotateAboutAxis would refuse large and far arcs, whose radii aren't quite perpendicular to the axis.
    return RotateAwayFrom(v, Cross(axis, v), arc.GetSweepAngleDeg() * (parameter * -qxTraits<T>::DegToRad));
}

// Brings a call on the base type to the overload for the concrete type. Each Visit calls
// GetPointFromParameter again, but now with a type that has its own branch, so the recursion stops
// after one step. Kinds without a Visit here reach ThrowNotImplemented.
template<class Traits> class PointFromParameterVisitor : public Traits::Visitor {
public:
    explicit PointFromParameterVisitor(typename Traits::Scalar parameter)
        : Traits::Visitor(ThrowNotImplemented), mParameter(parameter) {}
    using Traits::Visitor::Visit;
    void Visit(const typename Traits::PolyLine& g) override { point = GetPointFromParameter(g, mParameter); }
    void Visit(const typename Traits::Contour& g) override { point = GetPointFromParameter(g, mParameter); }
    void Visit(const typename Traits::Arc& g) override { point = GetPointFromParameter(g, mParameter); }
    void Visit(const typename Traits::Line& g) override { point = GetPointFromParameter(g, mParameter); }

    typename Traits::Point point;

private:
    typename Traits::Scalar mParameter;
};

// The way back, built like the visitor above. It keeps a reference to the point, so it must not
// outlive the caller's point.
template<class Traits> class ParamFromPointVisitor : public Traits::Visitor {
public:
    explicit ParamFromPointVisitor(const typename Traits::Point& point)
        : Traits::Visitor(ThrowNotImplemented), mPoint(point) {}
    using Traits::Visitor::Visit;
    void Visit(const typename Traits::PolyLine& g) override { parameter = GetParameterFromPoint(g, mPoint); }
    void Visit(const typename Traits::Contour& g) override { parameter = GetParameterFromPoint(g, mPoint); }
    void Visit(const typename Traits::Arc& g) override { parameter = GetParameterFromPoint(g, mPoint); }
    void Visit(const typename Traits::Line& g) override { parameter = GetParameterFromPoint(g, mPoint); }

    typename Traits::Scalar parameter = 0;

private:
    const typename Traits::Point& mPoint;
};

// Finds the element at a part of the length, counted from the start or from the end. At a joint the element
// that the walk reaches first wins.
template<class C>
qxPointOf<C> GetPointAlongContour(const C& contour, qxScalarOf<C> t, bool fromStart,
                                  const char16_t* operation) {
    using T = qxScalarOf<C>;
    using Geometry = typename qxTraitsOf<C>::Geometry;
    CheckLength(contour, operation);
    if (!IsInRange(t)) Fail(operation, OutOfRange);
    qxPointOf<C> point;
    // At t = 0 or 1, the stored end is returned without a walk. Counted from the end, t = 0 is the
    // contour's end point, hence the 1 - t.
    if (IsEndParameter(contour, fromStart ? t : 1 - t, point)) return point;
    const T target = contour.GetLength() * t;
    const auto& elements = contour.GetElements();
    // A generic lambda, because forward and reverse iterators have different types. With lengths
    // 2, 3 and 5 and t = 0.4 the target is 4. From the start it falls in the second element at (4
    // - 2) / 3; from the end it falls in the last one at 4 / 5, which is the parameter 0.2 there.
    const auto walk = [&](auto i, auto end) {
        T walked = 0;
        const Geometry* last = nullptr;
        for (; i != end; ++i) {
            const Geometry& element = **i;
            const T length = element.GetLength();
            if (length > 0) last = &element;
            // Elements without length are passed over, since the division below needs a length.
            if (length > 0 && target + Eps<T> >= walked && walked + length + Eps<T> >= target) {
                // The slack of Eps admits targets slightly outside the element, and the clamp puts
                // them back on its end.
                const T local = std::clamp((target - walked) / length, T(0), T(1));
                return GetPointFromParameter(element, fromStart ? local : 1 - local);
            }
            walked += length;
        }
        // This relies on the length check at the top: if no element had a length, last would be
        // null.
        return fromStart ? last->GetEndPoint() : last->GetStartPoint(); // rounding left the target beyond it
    };
    return fromStart ? walk(elements.begin(), elements.end()) : walk(elements.rbegin(), elements.rend());
}

// A direction just outside the arc, as the tolerance admits it, belongs to the nearer end.
template<class T> T FoldParameter(const qx2dArc<T>& arc, T t) {
    const T period = 360 / std::abs(arc.GetSweepAngle());
    t -= std::floor(t / period) * period;
    return std::min(t, period - t) <= std::abs(t - 1) ? T(0) : T(1);
}

} // namespace

// The comparison is exact on purpose: just 0 and 1 give the stored end points, unchanged by
// arithmetic. Otherwise point is left as it was.
template<class E> bool IsEndParameter(const E& element, qxScalarOf<E> parameter, qxPointOf<E>& point) {
    if (parameter != 0 && parameter != 1) return false;
    point = parameter == 0 ? element.GetStartPoint() : element.GetEndPoint();
    return true;
}

// Lines and arcs accept parameters outside 0 to 1 and continue along their course, while contours
// and polylines throw for them.
template<class E> qxPointOf<E> GetPointFromParameter(const E& element, qxScalarOf<E> parameter) {
    qxPointOf<E> point;
    if constexpr (qxIsLineKind<E>) {
        CheckLengthBeyondEnds(element, parameter, u"GetPointFromParameter");
        // Weighted this way, 0 and 1 give the ends themselves, so no separate check is needed. A
        // parameter of 1.5 lies half a length past the end.
        return parameter * element.GetEndPoint() + (1 - parameter) * element.GetStartPoint();
    } else if constexpr (qxIsArcKind<E>) {
        CheckLengthBeyondEnds(element, parameter, u"GetPointFromParameter");
        if (IsEndParameter(element, parameter, point)) return point;
        // Starting from the nearer end keeps the turn at half the sweep or less within the range,
        // and makes the piece meet its stored end closely.
        return parameter < qxScalarOf<E>(0.5) ? GetPointFromParameterFromStart(element, parameter)
                                              : GetPointFromParameterFromEnd(element, 1 - parameter);
    } else if constexpr (qxIsContourKind<E>) {
        return GetContPointFromParameterTemplate(element, parameter);
    } else if constexpr (qxIsPolyLineKind<E>) {
        return GetPolyPointFromParameterTemplate(element, parameter);
    } else {
        // Reached through the base type, so a lengthless line or arc throws here even at its ends,
        // although its own branch above would return the point.
        CheckLength(element, u"GetPointFromParameter");
        if (IsEndParameter(element, parameter, point)) return point;
        PointFromParameterVisitor<qxTraitsOf<E>> visitor(parameter);
        element.AcceptVisitor(visitor);
        return visitor.point;
    }
}

// Just the displacement is calculated and then added to the stored start, so a small t gives a
// point close to it even when the centre is far away. For the centre (0, 0), the start (1, 0), a
// sweep of 180 and t = 0.5, the displacement is (-1, 1) and the point (0, 1).
template<class A> qxPointOf<A> GetPointFromParameterFromStart(const A& arc, qxScalarOf<A> t) {
    CheckLengthBeyondEnds(arc, t, u"GetPointFromParameterFromStart");
    qxPointOf<A> point;
    if (IsEndParameter(arc, t, point)) return point;
    const qxPointOf<A> start = arc.GetStartPoint(), radial = start - arc.GetCenter();
    return start + (TurnedAlong(arc, radial, t) - radial);
}

// Here t counts backwards from the end: 0.25 is the parameter 0.75 of the arc. So the turn takes
// -t, and the check for the ends takes 1 - t.
template<class A> qxPointOf<A> GetPointFromParameterFromEnd(const A& arc, qxScalarOf<A> t) {
    CheckLengthBeyondEnds(arc, t, u"GetPointFromParameterFromEnd");
    qxPointOf<A> point;
    if (IsEndParameter(arc, 1 - t, point)) return point;
    const qxPointOf<A> end = arc.GetEndPoint(), radial = end - arc.GetCenter();
    return end + (TurnedAlong(arc, radial, -t) - radial);
}

template<class C> qxPointOf<C> GetContPointFromParameterTemplate(const C& contour, qxScalarOf<C> parameter) {
    CheckLength(contour, u"GetContPointFromParameterTemplate");
    qxPointOf<C> point;
    if (IsEndParameter(contour, parameter, point)) return point;
    // A parameter of 0.8 becomes 0.2 from the end. Parameters outside the range go the same way
    // and are refused in the walk, which checks its t.
    return parameter < qxScalarOf<C>(0.5) ? GetContPointFromParameterFromStartTemplate(contour, parameter)
                                          : GetContPointFromParameterFromEndTemplate(contour, 1 - parameter);
}

template<class C> qxPointOf<C> GetContPointFromParameterFromStartTemplate(const C& contour, qxScalarOf<C> t) {
    return GetPointAlongContour(contour, t, true, u"GetContPointFromParameterFromStartTemplate");
}

template<class C> qxPointOf<C> GetContPointFromParameterFromEndTemplate(const C& contour, qxScalarOf<C> t) {
    return GetPointAlongContour(contour, t, false, u"GetContPointFromParameterFromEndTemplate");
}

template<class P> qxPointOf<P> GetPolyPointFromParameterTemplate(const P& polyLine, qxScalarOf<P> parameter) {
    CheckLength(polyLine, u"GetPolyPointFromParameterTemplate");
    qxPointOf<P> point;
    if (IsEndParameter(polyLine, parameter, point)) return point;
    const bool fromStart = parameter < qxScalarOf<P>(0.5);
    return GetPolyPointFromParameterFromStartOrEndTemplate(polyLine, fromStart ? parameter : 1 - parameter,
                                                           fromStart);
}

// For (0, 0), (3, 0), (3, 4) and t = 0.2 from the end, the target is 1.4 of the length 7. The
// first piece backwards runs from (3, 4) to (3, 0), so local is 1.4 / 4 = 0.35 and the point (3,
// 2.6).
template<class P>
qxPointOf<P> GetPolyPointFromParameterFromStartOrEndTemplate(const P& polyLine, qxScalarOf<P> t,
                                                             bool fromStart) {
    using T = qxScalarOf<P>;
    constexpr const char16_t* operation = u"GetPolyPointFromParameterFromStartOrEndTemplate";
    CheckLength(polyLine, operation);
    if (!IsInRange(t)) Fail(operation, OutOfRange);
    qxPointOf<P> point;
    if (IsEndParameter(polyLine, fromStart ? t : 1 - t, point)) return point;
    const auto& points = polyLine.GetPoints();
    const T target = polyLine.GetLength() * t;
    T walked = 0;
    for (std::size_t i = 1; i < points.size(); ++i) {
        // Going backwards, a is still the point that is reached first, so the same interpolation
        // serves both directions.
        const auto &a = fromStart ? points[i - 1] : points[points.size() - i],
                   &b = fromStart ? points[i] : points[points.size() - 1 - i];
        const T length = (b - a).Length();
        if (length > 0 && target + Eps<T> >= walked && walked + length + Eps<T> >= target) {
            const T local = (target - walked) / length;
            return local * b + (1 - local) * a;
        }
        walked += length;
    }
    Fail(operation, u"Calculation failed");
}

// The given tolerance is a lower limit. Far from the origin coordinates have less absolute
// precision, so a point at (1000, 0) may be 1000 * Eps away. The distance comes squared, and
// squaring the limit saves the root.
template<class E>
bool IsPointOnGeometry(const E& element, const qxPointOf<E>& point, qxScalarOf<E> tolerance) {
    using T = qxScalarOf<E>;
    T size = std::max({T(1), std::abs(point.x), std::abs(point.y)});
    if constexpr (requires { point.z; }) size = std::max(size, std::abs(point.z));
    const T allowed = std::max(tolerance, Eps<T> * size);
    return allowed * allowed >= qxMinSquaredDistance::CalculateToGeometry(point, element);
}

// Where start and end coincide, as on closed outlines, the start wins and the parameter is 0. It
// is written just when the function returns true.
template<class E> bool IsEndPoint(const E& element, const qxPointOf<E>& point, qxScalarOf<E>& parameter) {
    const bool isStart = point == element.GetStartPoint();
    if (!isStart && !(point == element.GetEndPoint())) return false;
    parameter = isStart ? 0 : 1;
    return true;
}

template<class E> qxScalarOf<E> GetParameterFromPoint(const E& element, const qxPointOf<E>& point) {
    using T = qxScalarOf<E>;
    if constexpr (qxIsContourKind<E>) {
        return GetParameterFromPointContourTemplate(element, point);
    } else if constexpr (qxIsPolyLineKind<E>) {
        return GetParameterFromPointContourTemplate(element, element.GetLength(), point);
    } else if constexpr (std::is_same_v<E, qx2dArc<T>>) {
        // The projection measures a full turn in the direction of travel, so a point a hair before
        // the start gives a large parameter instead of a small negative one. Folding takes it to
        // the nearer end.
        const T t = GetParameterFromPointTemplate(element, point);
        return IsInRange(t) ? t : FoldParameter(element, t);
    } else if constexpr (qxIsLineKind<E> || qxIsArcKind<E>) {
        return GetParameterFromPointTemplate(element, point);
    } else {
        CheckLength(element, u"GetParameterFromPoint");
        T parameter;
        if (IsEndPoint(element, point, parameter)) return parameter;
        ParamFromPointVisitor<qxTraitsOf<E>> visitor(point);
        element.AcceptVisitor(visitor);
        return visitor.parameter;
    }
}

// The point has to lie on the element, since a projection would give some parameter for distant
// points too. The ends are compared first, so they give exactly 0 or 1 rather than a rounded
// value.
template<class E> qxScalarOf<E> GetParameterFromPointTemplate(const E& element, const qxPointOf<E>& point) {
    if (!IsPointOnGeometry(element, point, Eps<qxScalarOf<E>>))
        Fail(u"GetParameterFromPointTemplate", NotOnGeometry);
    qxScalarOf<E> parameter;
    return IsEndPoint(element, point, parameter) ? parameter : GetProjectionPointParameter(element, point);
}

// Points of the second half are measured from the end, which is nearer.
template<class C>
qxScalarOf<C> GetParameterFromPointContourTemplate(const C& contour, const qxPointOf<C>& point) {
    const auto length = contour.GetLength();
    if (length == 0) Fail(u"GetParameterFromPointContourTemplate", ZeroLength);
    qxScalarOf<C> parameter;
    if (IsEndPoint(contour, point, parameter)) return parameter;
    // The length from the start just decides the half. At 8 of 10 the parameter 0.8 is measured
    // again from the end, as 1 - 2 / 10.
    parameter = GetContourLengthFromStartToPointTemplate(contour, point) / length;
    return parameter < qxScalarOf<C>(0.5)
               ? parameter
               : 1 - GetContourLengthFromEndToPointTemplate(contour, point) / length;
}

// The caller supplies the length, which must be that of this polyline, as the walked lengths are
// divided by it.
template<class P>
qxScalarOf<P> GetParameterFromPointContourTemplate(const P& polyLine, qxScalarOf<P> length,
                                                   const qxPointOf<P>& point) {
    if (length == 0) Fail(u"GetParameterFromPointContourTemplate", ZeroLength);
    qxScalarOf<P> parameter;
    if (IsEndPoint(polyLine, point, parameter)) return parameter;
    parameter = GetPolyLengthFromStartOrEndToPointTemplate(polyLine, point, true) / length;
    return parameter < qxScalarOf<P>(0.5)
               ? parameter
               : 1 - GetPolyLengthFromStartOrEndToPointTemplate(polyLine, point, false) / length;
}

template<class C>
qxScalarOf<C> GetContourLengthFromStartToPointTemplate(const C& contour, const qxPointOf<C>& point) {
    using T = qxScalarOf<C>;
    if (!IsPointOnGeometry(contour, point, Eps<T>))
        Fail(u"GetContourLengthFromStartToPointTemplate", NotOnGeometry);
    T parameter, walked = 0;
    if (IsEndPoint(contour, point, parameter)) return parameter == 0 ? 0 : contour.GetLength();
    for (const auto& holder : contour.GetElements()) {
        const typename qxTraitsOf<C>::Geometry& element = *holder;
        // The first element in order that holds the point decides, so at a joint it is the earlier
        // one.
        if (IsPointOnGeometry(element, point, Eps<T>))
            return walked + GetParameterFromPoint(element, point) * element.GetLength();
        walked += element.GetLength();
    }
    // The contour as a whole accepted the point but no single element did; it then counts as lying
    // at the end.
    return walked;
}

// The mirror of the function above: elements are taken from the last to the first, so the last one
// that holds the point decides. The result is the length that is left after the point.
template<class C>
qxScalarOf<C> GetContourLengthFromEndToPointTemplate(const C& contour, const qxPointOf<C>& point) {
    using T = qxScalarOf<C>;
    constexpr const char16_t* operation = u"GetContourLengthFromEndToPointTemplate";
    CheckLength(contour, operation);
    if (!IsPointOnGeometry(contour, point, Eps<T>)) Fail(operation, NotOnGeometry);
    T parameter, walked = 0;
    if (IsEndPoint(contour, point, parameter)) return parameter == 0 ? contour.GetLength() : 0;
    const auto& elements = contour.GetElements();
    for (auto i = elements.rbegin(); i != elements.rend(); ++i) {
        const typename qxTraitsOf<C>::Geometry& element = **i;
        const T length = element.GetLength();
        if (IsPointOnGeometry(element, point, Eps<T>)) {
            // Close to a joint the sum of whole lengths is returned, without going through a
            // rounded parameter. The start is tested first, so on an element that is closed in
            // itself the whole length counts.
            if (SquaredDistance(element.GetStartPoint(), point) <= qxTraits<T>::Eps2) return walked + length;
            if (SquaredDistance(element.GetEndPoint(), point) <= qxTraits<T>::Eps2) return walked;
            return walked + length * (1 - GetParameterFromPoint(element, point));
        }
        walked += length;
    }
    return walked;
}

// No check in advance whether the point lies on the polyline: the walk itself finds out, and
// throws at its end when no segment held the point.
template<class P>
qxScalarOf<P> GetPolyLengthFromStartOrEndToPointTemplate(const P& polyLine, const qxPointOf<P>& point,
                                                         bool fromStart) {
    using T = qxScalarOf<P>;
    constexpr const char16_t* operation = u"GetPolyLengthFromStartOrEndToPointTemplate";
    CheckLength(polyLine, operation);
    T parameter, walked = 0;
    // The start seen from the start and the end seen from the end are 0 away; the other two cases
    // are the whole length.
    if (IsEndPoint(polyLine, point, parameter))
        return (parameter == 0) == fromStart ? 0 : polyLine.GetLength();
    const auto& points = polyLine.GetPoints();
    for (std::size_t i = 1; i < points.size(); ++i) {
        // The segment keeps the polyline's own direction in both walks. Backwards, its parameter
        // therefore counts from the wrong side for the sum, and 1 - t turns it round.
        const std::size_t first = fromStart ? i - 1 : points.size() - 1 - i;
        const typename qxTraitsOf<P>::Line segment(points[first], points[first + 1]);
        if (IsPointOnGeometry(segment, point, Eps<T>)) {
            const T t = GetParameterFromPointTemplate(segment, point);
            return walked + segment.GetLength() * (fromStart ? t : 1 - t);
        }
        walked += segment.GetLength();
    }
    Fail(operation, NotOnGeometry);
}

// Gives a parameter without asking whether the point lies on the element. On arcs the result can
// exceed 1 when the direction to the point is outside the sweep.
template<class E> qxScalarOf<E> GetProjectionPointParameter(const E& element, const qxPointOf<E>& point) {
    using T = qxScalarOf<E>;
    if constexpr (qxIsLineKind<E>) {
        return GetSegmentProjectionParameter(element.GetStartPoint(), element.GetEndPoint(), point);
    } else {
        CheckLength(element, u"GetProjectionPointParameter");
        T parameter;
        if (IsEndPoint(element, point, parameter)) return parameter;
        if constexpr (std::is_same_v<E, qx2dArc<T>>) {
            // Multiplying by the sign makes the angle grow in the direction of travel. For an arc
            // from 90 degrees with sweep -90, a point at 45 gives 45 / 90 = 0.5. A point at 135
            // gives -45, wrapped to 315, and so 3.5, which GetParameterFromPoint folds to 0.
            const T sweep = element.GetSweepAngle(), sign = sweep > 0 ? 1 : -1;
            T along = (GetDirectionAngleDeg(point - element.GetCenter()) -
                       GetDirectionAngleDeg(element.GetStartPoint() - element.GetCenter())) *
                      sign;
            return misc::WrapAngle360(along) / std::abs(sweep);
        } else if constexpr (qxIsArcKind<E>) {
            const auto& center = element.GetCenter();
            const auto axis = element.GetNormal() * T(element.IsReversed() ? -1 : 1);
            // The angles below are measured in the plane of the arc, so a point off it is first
            // dropped onto that plane.
            auto foot = qxTPlane<T>(axis, center).Project(point);
            const T size = std::max({T(1), std::abs(foot.x), std::abs(foot.y), std::abs(foot.z)});
            // A point that is in the plane within rounding is used as it stands, so that it can
            // still equal an end exactly.
            if ((foot - point).Length() <= Eps<T> * size) foot = point;
            // Above the centre there is no direction to measure; the start is taken.
            if (SquaredDistance(foot, center) <= qxTraits<T>::Eps2) return 0;
            if (IsEndPoint(element, foot, parameter)) return parameter;
            T before =
                GetAngInRad(element.GetStartPoint() - center, foot - center, axis) * qxTraits<T>::RadToDeg;
            T after =
                GetAngInRad(foot - center, element.GetEndPoint() - center, axis) * qxTraits<T>::RadToDeg;
            // The angles to the start and to the end add up to the sweep when the point is inside.
            // Outside there is one turn too many: on an arc from 0 to 90 degrees, a point at 180
            // gives 180 + 270 = 450, wrapped to 90, and the parameter 2. A full circle stays at
            // 360, as the test is strict.
            T sweep = misc::WrapAngle360(before) + misc::WrapAngle360(after);
            if (sweep > 360) misc::WrapAngle360(sweep);
            return before / sweep;
        } else if constexpr (qxIsContourKind<E> || qxIsPolyLineKind<E>) {
            qxPointOf<E> closest;
            // The search for the nearest point also yields its parameter; the point itself is not
            // needed here.
            qxMinSquaredDistance::CalculateToGeometry(point, element, parameter, closest);
            return parameter;
        }
    }
}

// The functions that take every kind of element, the general geometry among them, are instantiated
// through this list.
#define QX_ELEMENT(E, T)                                                                                     \
    template qxPointOf<E<T>> GetPointFromParameter(const E<T>&, T);                                          \
    template bool IsEndParameter(const E<T>&, T, qxPointOf<E<T>>&);                                          \
    template bool IsPointOnGeometry(const E<T>&, const qxPointOf<E<T>>&, T);                                 \
    template bool IsEndPoint(const E<T>&, const qxPointOf<E<T>>&, T&);                                       \
    template T GetParameterFromPoint(const E<T>&, const qxPointOf<E<T>>&);
// The functions that exist just for certain kinds. One use covers a whole dimension, so the plane
// and space versions stay in step.
#define QX_KINDS(Line, Arc, PolyLine, Contour, P, T)                                                         \
    template P<T> GetPointFromParameterFromStart(const Arc<T>&, T);                                          \
    template P<T> GetPointFromParameterFromEnd(const Arc<T>&, T);                                            \
    template P<T> GetContPointFromParameterTemplate(const Contour<T>&, T);                                   \
    template P<T> GetContPointFromParameterFromStartTemplate(const Contour<T>&, T);                          \
    template P<T> GetContPointFromParameterFromEndTemplate(const Contour<T>&, T);                            \
    template P<T> GetPolyPointFromParameterTemplate(const PolyLine<T>&, T);                                  \
    template P<T> GetPolyPointFromParameterFromStartOrEndTemplate(const PolyLine<T>&, T, bool);              \
    template T GetParameterFromPointTemplate(const Line<T>&, const P<T>&);                                   \
    template T GetParameterFromPointTemplate(const Arc<T>&, const P<T>&);                                    \
    template T GetParameterFromPointContourTemplate(const Contour<T>&, const P<T>&);                         \
    template T GetParameterFromPointContourTemplate(const PolyLine<T>&, T, const P<T>&);                     \
    template T GetContourLengthFromStartToPointTemplate(const Contour<T>&, const P<T>&);                     \
    template T GetContourLengthFromEndToPointTemplate(const Contour<T>&, const P<T>&);                       \
    template T GetPolyLengthFromStartOrEndToPointTemplate(const PolyLine<T>&, const P<T>&, bool);            \
    template T GetProjectionPointParameter(const Line<T>&, const P<T>&);                                     \
    template T GetProjectionPointParameter(const Arc<T>&, const P<T>&);                                      \
    template T GetProjectionPointParameter(const PolyLine<T>&, const P<T>&);                                 \
    template T GetProjectionPointParameter(const Contour<T>&, const P<T>&);
#define QX_PRECISION(T)                                                                                      \
    QX_FOR_EACH_ELEMENT(QX_ELEMENT, T)                                                                       \
    QX_KINDS(qx2dLine, qx2dArc, qx2dPolyLine, qx2dContour, qxTPoint2d, T)                                    \
    QX_KINDS(qx3dLine, qx3dArc, qx3dPolyLine, qx3dContour, qxTPoint3d, T)
// The bodies are in this source, so float and double are the precisions that others can link. A
// new function template has to be entered in one of the lists above.
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam::qxGeometryEvaluator
