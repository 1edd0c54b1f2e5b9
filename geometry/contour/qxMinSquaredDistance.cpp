/*
 * Finds the squared distance of a point from lines, arcs, polylines, contours and planes, mostly
 * with the nearest point and its parameter. A compile-time branch picks the method by element
 * type; geometry known by its base class goes through a visitor, which comes back to the same
 * function with the concrete type. Polylines and contours first seek their nearest part, then turn
 * the parameter along it into one along the whole length. Angles are in degrees for 2D arcs and in
 * radians for 3D ones. Nothing is kept between calls.
 */
#include "geometry/contour/qxMinSquaredDistance.h"

#include "geometry/contour/NegligibleLength.h"
#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/core/qxVectorAngles.h"
#include "misc/src/AngleFunctions.h"

#include <algorithm>

namespace cadcam {
namespace {

template<class T> constexpr T Eps = qxTraits<T>::Eps;
template<class T> constexpr T FullTurn = T(6.283185307179586);

// The normal about which an arc is run through counter-clockwise.
template<class T> qxTPoint3d<T> TurningAxis(const qx3dArc<T>& arc) {
    // For a reversed arc the negated normal turns a clockwise run into a counter-clockwise one, so
    // angles about it grow in the direction of travel.
    return arc.GetNormal() * T(arc.IsReversed() ? -1 : 1);
}

template<class T>
T AngleAbout(const qxTPoint3d<T>& from, const qxTPoint3d<T>& to, const qxTPoint3d<T>& axis) {
    // A negative angle gets one turn added: -1.571 becomes 4.712 and can be compared with a sweep
    // measured the same way.
    const T angle = GetAngInRad(from, to, axis);
    return angle < 0 ? angle + FullTurn<T> : angle;
}

// From the parameter along one part to that along all of them, 0 when they have no length. Counted from the
// nearer end, so that both ends are exact.
template<class Iterator, class T, class GetLength>
T GetParameterInWhole(Iterator begin, Iterator end, Iterator part, T parameter, GetLength getLength) {
    if (begin == end) return 0;
    // With parts of length 2, 3 and 5 and parameter 0.5 on the second, toStart becomes 1.5 + 2 and
    // toEnd 1.5 + 5, which gives 3.5 / 10 = 0.35.
    T toStart = parameter * getLength(part), toEnd = (1 - parameter) * getLength(part);
    for (; begin != part; ++begin) toStart += getLength(begin);
    for (++part; part != end; ++part) toEnd += getLength(part);
    const T whole = toStart + toEnd;
    return whole == 0 ? 0 : toStart < toEnd ? toStart / whole : 1 - toEnd / whole;
}

// Where the arc is nearest to a point in its plane. False when the point lies beside the arc's angle.
template<class T>
bool FindNearestWithinSweep(const qxTPoint3d<T>& inPlane, const qx3dArc<T>& arc, qxTPoint3d<T>& closest,
                            T& parameter) {
    // Vectors from the centre. They swap in step with the axis that TurningAxis flips; changing
    // one without the other would measure the rest of the circle.
    const qxTPoint3d<T>&center = arc.GetCenter(),
          &start = arc.IsReversed() ? arc.GetEndVector() : arc.GetStartVector(),
          &end = arc.IsReversed() ? arc.GetStartVector() : arc.GetEndVector();
    const qxTPoint3d<T> axis = TurningAxis(arc);
    // Coinciding ends mean a full circle. Their angle would be about 0 and useless as a divisor
    // below.
    const T sweep =
        SquaredDistance(start, end) > qxTraits<T>::Eps2 ? AngleAbout(start, end, axis) : FullTurn<T>;
    const T angle = AngleAbout(start, inPlane - center, axis);
    // The outputs stay untouched here, and ToArc goes on to compare the end points.
    if (angle > sweep) return false;
    // The start vector's length serves as radius. The centre itself has no direction to follow, so
    // both callers rule it out first.
    closest = center + (inPlane - center).GetNormalized() * start.Length();
    parameter = std::clamp(angle / sweep, T(0), T(1));
    return true;
}

} // namespace

template<class T>
qxTPlane<T>::qxTPlane(const qxTPoint3d<T>& direction, const qxTPoint3d<T>& point) : normal(), offset() {
    // A direction of almost no length can't be scaled to 1 and throws. Direction (0, 0, 2) and
    // point (1, 1, 3) give the normal (0, 0, 1) and offset 3; Project then moves (5, 5, 7) by 3 -
    // 7 = -4 to (5, 5, 3).
    const T length = direction.Length();
    if (length <= Eps<T>) throw misc::qxException(0, u"Can't build plane.");
    normal = direction / length;
    offset = Dot(normal, point);
}

void qxMinSquaredDistance::Fail(const char16_t* function, const char16_t* message) {
    throw misc::qxException(0,
                            misc::qxstring(u"cadcam::qxMinSquaredDistance::") + function + u": " + message);
}

// Recovers the concrete type of an element known by its base class. AcceptVisitor calls the
// matching Visit, and CalculateToGeometry then reads the results from the public fields.
template<class Traits> class qxMinSquaredDistance::TSquaredDistanceCalculateVisitor : public Traits::Visitor {
public:
    using Point = typename Traits::Point;

    explicit TSquaredDistanceCalculateVisitor(const Point& p)
        : Traits::Visitor(ThrowNotImplemented), mPoint(p) {}
    using Traits::Visitor::Visit;
    void Visit(const typename Traits::PolyLine& g) override { Measure(g); }
    void Visit(const typename Traits::Contour& g) override { Measure(g); }
    void Visit(const typename Traits::Arc& g) override { Measure(g); }
    void Visit(const typename Traits::Line& g) override { Measure(g); }
    void Visit(const typename Traits::PointElement& g) override {
        closest = g.GetPoint();
        parameter = 0;
        squaredDistance = SquaredDistance(closest, mPoint);
    }

    // Both stay at -1, which no distance or parameter can be, until a Visit has run.
    typename Traits::Scalar squaredDistance = -1, parameter = -1;
    Point closest;

private:
    // The element's static type is concrete here, so the call takes that type's branch and not the
    // visitor again, which would recurse without end.
    template<class E> void Measure(const E& element) {
        squaredDistance = CalculateToGeometry(mPoint, element, parameter, closest);
    }

    const Point& mPoint;
};

// The sweep carries the direction in its sign, and multiplying by that sign lets a clockwise arc
// be treated like the other kind. From 90 degrees with sweep -90, a point at 45 degrees gives
// along = (45 - 90) * -1 = 45 and the parameter 45 * -1 / -90 = 0.5.
template<class T>
T qxMinSquaredDistance::ToArc(const qxTPoint2d<T>& p, const qx2dArc<T>& arc, T& parameter,
                              qxTPoint2d<T>& closest) {
    const T sweep = arc.GetSweepAngle();
    const auto useEnd = [&](bool atStart) {
        parameter = atStart ? 0 : 1;
        closest = atStart ? arc.GetStartPoint() : arc.GetEndPoint();
        return SquaredDistance(closest, p);
    };
    if (std::abs(sweep) <= Eps<T>) return useEnd(true);
    const T sign = sweep > 0 ? 1 : -1;
    T along = (GetDirectionAngleDeg(p - arc.GetCenter()) - arc.GetStartAngle()) * sign;
    misc::WrapAngle360(along); // in the direction of travel
    // The tolerance lets a point a hair past the end still count; the clamp then holds the
    // parameter at 1.
    if (sweep * sign >= along - Eps<T>) {
        parameter = std::clamp(along * sign / sweep, T(0), T(1));
        closest = qxGeometryEvaluator::GetPointFromParameter(arc, parameter);
        // The nearest point lies on the ray from the centre through p, so the distance is the
        // difference of the radii, inside the circle too: radius 5 and p at 3 give 4.
        const T gap = arc.GetRadius() - (p - arc.GetCenter()).Length();
        return gap * gap;
    }
    // At equal distances the comparison is false and the end point is taken.
    return useEnd(SquaredDistance(arc.GetEndPoint(), p) > SquaredDistance(arc.GetStartPoint(), p));
}

template<class T>
T qxMinSquaredDistance::ToArc(const qxTPoint3d<T>& p, const qx3dArc<T>& arc, T& parameter,
                              qxTPoint3d<T>& closest) {
    const auto useEnd = [&](bool atStart) {
        parameter = atStart ? 0 : 1;
        closest = atStart ? arc.GetStartPoint() : arc.GetEndPoint();
        return SquaredDistance(closest, p);
    };
    // The height of p above the arc's plane is the same for all points of the arc, so the nearest
    // in the plane is also nearest in space.
    const qxTPoint3d<T> inPlane = qxTPlane<T>(TurningAxis(arc), arc.GetCenter()).Project(p);
    // On the axis all points of the arc are equally far, and no direction is left to measure an
    // angle to.
    if (SquaredDistance(inPlane, arc.GetCenter()) <= Eps<T>) return useEnd(true);
    // Measured from p and not from its projection, so height counts: 3 above the plane and 4
    // outside the circle give 25.
    if (FindNearestWithinSweep(inPlane, arc, closest, parameter)) return SquaredDistance(closest, p);
    return useEnd(SquaredDistance(arc.GetEndPoint(), p) - Eps<T> > SquaredDistance(arc.GetStartPoint(), p));
}

// Expects a position, not an offset from the centre. Where ToArc projects any point, this throws
// for one off the plane or on the centre. On false, closest and parameter are left as they were.
template<class T>
bool qxMinSquaredDistance::IsWithinSweepAngle(const qxTPoint3d<T>& p, const qx3dArc<T>& arc,
                                              qxTPoint3d<T>& closest, T& parameter) {
    const qxTPoint3d<T>& center = arc.GetCenter();
    if (SquaredDistance(p, center) <= Eps<T>)
        Fail(u"IsWithinSweepAngle", u"Point direction must be non-zero length.");
    const qxTPoint3d<T> inPlane = qxTPlane<T>(TurningAxis(arc), center).Project(p);
    if (SquaredDistance(p, inPlane) > Eps<T>) Fail(u"IsWithinSweepAngle", u"Point must be on the arc plane.");
    return FindNearestWithinSweep(inPlane, arc, closest, parameter);
}

template<class P>
qxScalarOf<P>
qxMinSquaredDistance::CalculateToGeometry(const qxPointOf<P>& p, const P& polyLine,
                                          typename std::vector<qxPointOf<P>>::const_iterator& segment,
                                          qxScalarOf<P>& parameter, qxPointOf<P>& closest) {
    const auto& points = polyLine.GetPoints();
    if (points.empty()) Fail(u"CalculateToGeometry", u"Impossible to calculate distance to epmty polyline");
    // Gives valid results even if no distance below compares as smaller, as with coordinates that
    // are no number. The iterator points into the polyline's own points.
    segment = points.begin();
    parameter = 0;
    closest = points.front();
    // A lone point has no segment to visit, so its own distance is the result.
    auto smallest = points.size() == 1 ? SquaredDistance(closest, p) : qxTraits<qxScalarOf<P>>::Huge;
    for (auto i = points.begin(); points.end() - i > 1; ++i) {
        qxScalarOf<P> along;
        qxPointOf<P> nearest;
        const auto distance = SquaredDistancePointToSegment(p, i[0], i[1], along, nearest);
        // The negation also skips a distance that is no number. A corner is equally near on both
        // its segments; the earlier one stays, with parameter 1.
        if (!(distance < smallest)) continue;
        smallest = distance;
        segment = i;
        parameter = along;
        closest = nearest;
    }
    return smallest;
}

template<class C>
qxScalarOf<C> qxMinSquaredDistance::CalculateToGeometry(const qxPointOf<C>& p, const C& contour,
                                                        typename C::Elements::const_iterator& element,
                                                        qxScalarOf<C>& parameter) {
    using Geometry = const typename qxTraitsOf<C>::Geometry;
    const auto& elements = contour.GetElements();
    if (elements.empty()) Fail(u"CalculateToGeometry", u"Impossible to calculate distance to empty contour");
    auto smallest = qxTraits<qxScalarOf<C>>::Huge;
    element = elements.begin();
    parameter = 0;
    for (auto i = elements.begin(); i != elements.end(); ++i) {
        qxScalarOf<C> along;
        qxPointOf<C> nearest;
        // The cast to the base class leads to the visitor, since the elements of one contour can
        // differ in type. The nearest point is dropped; a caller that needs it rebuilds it from
        // the parameter.
        const auto distance = CalculateToGeometry(p, static_cast<Geometry&>(**i), along, nearest);
        if (!(distance < smallest)) continue;
        smallest = distance;
        element = i;
        parameter = along;
    }
    return smallest;
}

template<class E>
qxScalarOf<E> qxMinSquaredDistance::CalculateToGeometry(const qxPointOf<E>& p, const E& element,
                                                        qxScalarOf<E>& parameter, qxPointOf<E>& closest) {
    using Traits = qxTraitsOf<E>;
    if constexpr (qxIsLineKind<E>) {
        return SquaredDistancePointToSegment(p, element.GetStartPoint(), element.GetEndPoint(), parameter,
                                             closest);
    } else if constexpr (qxIsArcKind<E>) {
        return ToArc(p, element, parameter, closest);
    } else if constexpr (qxIsPolyLineKind<E>) {
        typename std::vector<qxPointOf<E>>::const_iterator segment;
        // Throws for an empty polyline, before std::prev below could step in front of its first
        // point.
        const auto distance = CalculateToGeometry(p, element, segment, parameter, closest);
        const auto& points = element.GetPoints();
        // Segments are named by their first point, so the range ends before the last one. Halfway
        // along the second of two segments of length 2 and 8 this gives 0.6.
        parameter = GetParameterInWhole(points.begin(), std::prev(points.end()), segment, parameter,
                                        [](auto i) { return (i[1] - i[0]).Length(); });
        return distance;
    } else if constexpr (qxIsContourKind<E>) {
        typename E::Elements::const_iterator nearest;
        const auto distance = CalculateToGeometry(p, element, nearest, parameter);
        const typename Traits::Geometry& part = **nearest;
        // Needs the parameter along the part, so it has to come before the conversion to the whole
        // contour overwrites it. A part of negligible length answers with its start.
        closest = IsGeometryLengthNegligible(part, qxScalarOf<E>(0))
                      ? part.GetStartPoint()
                      : qxGeometryEvaluator::GetPointFromParameter(part, parameter);
        const auto& parts = element.GetElements();
        parameter = GetParameterInWhole(parts.begin(), parts.end(), nearest, parameter,
                                        [](auto i) { return (*i)->GetLength(); });
        return distance;
    } else {
        TSquaredDistanceCalculateVisitor<Traits> visitor(p);
        element.AcceptVisitor(visitor);
        parameter = visitor.parameter;
        closest = visitor.closest;
        return visitor.squaredDistance;
    }
}

template<class E>
qxScalarOf<E> qxMinSquaredDistance::CalculateToGeometry(const qxPointOf<E>& p, const E& element) {
    qxScalarOf<E> parameter;
    qxPointOf<E> closest;
    // Polylines and contours use the overloads that stop at the nearest part, without adding up
    // lengths for a parameter that is dropped here.
    if constexpr (qxIsPolyLineKind<E>) {
        typename std::vector<qxPointOf<E>>::const_iterator segment;
        return CalculateToGeometry(p, element, segment, parameter, closest);
    } else if constexpr (qxIsContourKind<E>) {
        typename E::Elements::const_iterator nearest;
        return CalculateToGeometry(p, element, nearest, parameter);
    } else {
        return CalculateToGeometry(p, element, parameter, closest);
    }
}

template<class E>
qxScalarOf<E> qxMinSquaredDistance::CalculateToGeometry(const qxPointOf<E>& p, const std::vector<E>& elements,
                                                        std::uint64_t& index, qxPointOf<E>& closest) {
    if (elements.empty())
        Fail(u"CalculateToGeometry", u"Impossible to calculate distance to empty polylines vector");
    auto smallest = qxTraits<qxScalarOf<E>>::Huge;
    index = 0; // of a point that is no number, too
    for (std::uint64_t i = 0; i < elements.size(); ++i) {
        qxScalarOf<E> parameter;
        qxPointOf<E> nearest;
        const auto distance = CalculateToGeometry(p, elements[i], parameter, nearest);
        if (!(distance < smallest)) continue;
        smallest = distance;
        index = i;
        closest = nearest;
    }
    return smallest;
}

template<class P>
qxScalarOf<P> qxMinSquaredDistance::CalculateToGeometry(
    const qxPointOf<P>& p, const std::vector<P>& polyLines, std::uint64_t& index,
    typename std::vector<qxPointOf<P>>::const_iterator& segment, qxScalarOf<P>& parameter) {
    qxPointOf<P> closest;
    // Finds the index; the chosen polyline is then measured again for its segment and parameter.
    CalculateToGeometry(p, polyLines, index, closest);
    return CalculateToGeometry(p, polyLines[index], segment, parameter, closest);
}

template<class T>
T qxMinSquaredDistance::CalculateToPlane(const qxTPoint3d<T>& p, const qxTPoint3d<T>& q1,
                                         const qxTPoint3d<T>& q2, const qxTPoint3d<T>& q3) {
    const qxTPoint3d<T> normal = Cross(q2 - q1, q3 - q1);
    // The test is for exactly 0, so a very thin triangle still defines a plane.
    if (normal.Length2() == 0)
        Fail(u"CalculateToPlane", u"Impossible to calculate distance to degenerate plane.");
    // For (0, 0, 0), (1, 0, 0) and (0, 2, 0) the cross product is (0, 0, 2); the point (5, 5, -3)
    // gets -3 and returns 9, whichever side it is on.
    const T distance = Dot(normal / normal.Length(), p - q1);
    return distance * distance;
}

#define QX_ELEMENT(E, T)                                                                                     \
    template T qxMinSquaredDistance::CalculateToGeometry(const qxPointOf<E<T>>&, const E<T>&);               \
    template T qxMinSquaredDistance::CalculateToGeometry(const qxPointOf<E<T>>&, const E<T>&, T&,            \
                                                         qxPointOf<E<T>>&);
#define QX_CONTAINERS(PolyLine, Contour, P, T)                                                               \
    template T qxMinSquaredDistance::CalculateToGeometry(const P<T>&, const PolyLine<T>&,                    \
                                                         std::vector<P<T>>::const_iterator&, T&, P<T>&);     \
    template T qxMinSquaredDistance::CalculateToGeometry(const P<T>&, const Contour<T>&,                     \
                                                         Contour<T>::Elements::const_iterator&, T&);
// The overloads for a vector of elements are instantiated in 2D alone. A new combination needs an
// entry here, as the bodies stand in this source file and not in the header.
#define QX_PRECISION(T)                                                                                      \
    QX_FOR_EACH_ELEMENT(QX_ELEMENT, T)                                                                       \
    QX_CONTAINERS(qx2dPolyLine, qx2dContour, qxTPoint2d, T)                                                  \
    QX_CONTAINERS(qx3dPolyLine, qx3dContour, qxTPoint3d, T)                                                  \
    template T qxMinSquaredDistance::CalculateToGeometry(                                                    \
        const qxTPoint2d<T>&, const std::vector<qx2dPolyLine<T>>&, std::uint64_t&, qxTPoint2d<T>&);          \
    template T qxMinSquaredDistance::CalculateToGeometry(                                                    \
        const qxTPoint2d<T>&, const std::vector<qx2dContour<T>>&, std::uint64_t&, qxTPoint2d<T>&);           \
    template T qxMinSquaredDistance::CalculateToGeometry(                                                    \
        const qxTPoint2d<T>&, const std::vector<qx2dPolyLine<T>>&, std::uint64_t&,                           \
        std::vector<qxTPoint2d<T>>::const_iterator&, T&);                                                    \
    template T qxMinSquaredDistance::CalculateToPlane(const qxTPoint3d<T>&, const qxTPoint3d<T>&,            \
                                                      const qxTPoint3d<T>&, const qxTPoint3d<T>&);           \
    template bool qxMinSquaredDistance::IsWithinSweepAngle(const qxTPoint3d<T>&, const qx3dArc<T>&,          \
                                                           qxTPoint3d<T>&, T&);                              \
    template struct qxTPlane<T>;
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam
