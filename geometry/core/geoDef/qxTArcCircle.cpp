/*
 * Builds arcs in the plane and in space from a center, from three points or from a bulge, and
 * places existing ones by a corner. Each way ends in a base, with radius, start angle and sweep in
 * radians, and a coordinate system to put it in. The arcs built from points start at angle 0: the
 * system's origin is the center and its first axis runs through the start point.
 * CreateArcCoordSystem then picks the second axis so that the sweep leads to the end point.
 */
#include "geometry/core/geoDef/qxTArcCircle.h"

#include "geometry/core/qxScalarMath.h"

namespace geoDef {
namespace {

using mathdef::qxTVector;

template<class T> constexpr T Eps = cadcam::qxTraits<T>::Eps;
constexpr double LooseEps = 1e-6f; // the same in both precisions

// In the plane it is the perpendicular of the first vector, whatever the second one is.
template<class T> qxTVector<T, 3> Cross(const qxTVector<T, 3>& a, const qxTVector<T, 3>& b) {
    return a.Cross(b);
}
// A quarter turn clockwise: (1, 0) gives (0, -1).
template<class T> qxTVector<T, 2> Cross(const qxTVector<T, 2>& a, const qxTVector<T, 2>&) {
    return {a[1], -a[0]};
}

template<class T> qxTVector<T, 3> InSpace(const qxTVector<T, 3>& v) {
    return v;
}
// Lifted to z = 0, plane vectors can use the same cross product formulas as those in space.
template<class T> qxTVector<T, 3> InSpace(const qxTVector<T, 2>& v) {
    return {v[0], v[1], T(0)};
}

// Shifts the point along the normal until its dot product with it equals the height: normal (0, 0,
// 1), point (2, 3, 5) and height 1 give (2, 3, 1). The normal must have unit length for this.
template<class V, class T> V ProjectAlong(const V& normal, const V& p, T height) {
    return p - (p.Dot(normal) - height) * normal;
}

} // namespace

template<class T, class CS>
qxTArcCircle<T, CS>::qxTArcCircle(const Base& base, const CS& system,
                                  const qxAttachedReferencePtr& attachedReference)
    : qxTArcCircle::qxTPlaced2d(base, system, attachedReference) {}
template<class T, class CS>
qxTArcCircle<T, CS>::qxTArcCircle(const Base& base, CornerType corner, const CS& system,
                                  const qxAttachedReferencePtr& attachedReference)
    : qxTArcCircle(AnchorCorner(base, corner, system), attachedReference) {}
template<class T, class CS>
qxTArcCircle<T, CS>::qxTArcCircle(const Vector& start, const Vector& end, const Vector& center,
                                  const Vector& normal, T radius, std::uint32_t turns,
                                  const qxAttachedReferencePtr& attachedReference)
    : qxTArcCircle(FromCenter(start, end, center, normal, radius, turns), attachedReference) {}
// The radius is measured from the start to the center after the center has been moved into the
// start's plane, just as FromCenter moves it. Its radius check would otherwise fail for a center
// above that plane.
template<class T, class CS>
qxTArcCircle<T, CS>::qxTArcCircle(const Vector& start, const Vector& end, const Vector& center,
                                  const Vector& normal, std::uint32_t turns,
                                  const qxAttachedReferencePtr& attachedReference)
    : qxTArcCircle(start, end, center, normal,
                   (start - ProjectAlong(normal, center, start.Dot(normal))).Length(), turns,
                   attachedReference) {}
template<class T, class CS>
qxTArcCircle<T, CS>::qxTArcCircle(const Vector& start, const Vector& inner, const Vector& end,
                                  const qxAttachedReferencePtr& attachedReference)
    : qxTArcCircle(FromThreePoints(start, inner, end), attachedReference) {}
template<class T, class CS>
qxTArcCircle<T, CS>::qxTArcCircle(const Vector& start, const Vector& end, const Vector& normal, T bulge,
                                  const qxAttachedReferencePtr& attachedReference)
    : qxTArcCircle(FromBulge(start, end, normal, bulge), attachedReference) {}

// The angle counts from the first axis of the placement and isn't limited to the sweep.
template<class T, class CS> typename CS::Vector qxTArcCircle<T, CS>::GetPoint(T angle) const {
    const T radius = this->mBase.GetRadius();
    return this->ToSpace(T(radius * mathdef::Cos(angle)), T(radius * mathdef::Sin(angle)));
}

template<class T, class CS> typename CS::Vector qxTArcCircle<T, CS>::GetCornerPoint(CornerType corner) const {
    if (corner != 1 && corner != 2) throw misc::qxException(0, u"Unknown ArcCircle corner type.");
    const Base& base = this->mBase;
    // Corner 1 is the end of the arc, corner 2 its start.
    return GetPoint(corner == 1 ? base.GetStartAngle() + base.GetSweepAngle() : base.GetStartAngle());
}

template<class T, class CS>
typename qxTArcCircle<T, CS>::Parts qxTArcCircle<T, CS>::AnchorCorner(const Base& base, CornerType corner,
                                                                      const CS& system) {
    // A trial arc in the given system shows where the corner would lie. With the origin at (5, 0)
    // and the corner at (7, 0), the shift is (-2, 0), which brings the corner to the old origin.
    // The clone leaves the caller's system as it was.
    const Vector place = qxTArcCircle(base, system).GetCornerPoint(corner);
    const CoordSystemPtr moved = system.Clone();
    moved->Translate(system.GetOrigin() - place);
    return {base, moved};
}

template<class T, class CS>
typename qxTArcCircle<T, CS>::Parts
qxTArcCircle<T, CS>::FromCenter(const Vector& start, const Vector& end, const Vector& centerAbove,
                                const Vector& normal, T radius, std::uint32_t turns) {
    // The start point fixes the plane. End and center may lie above or below it and are moved into
    // it along the normal.
    const T height = start.Dot(normal), r = std::abs(radius);
    const Vector flatEnd = ProjectAlong(normal, end, height),
                 center = ProjectAlong(normal, centerAbove, height);
    if (std::abs((center - start).Length() - r) > LooseEps)
        throw misc::qxException(0, u"Invalid radius passed (distance from startPoint to centerPoint must be "
                                   u"equal with radius)");
    const Vector u = (start - center).GetNormalized(), v = (flatEnd - center).GetNormalized();
    // In space this is the direction a quarter turn ahead of the start about the normal, which
    // makes it a good reference for the second axis.
    const Vector quarterAhead = r * Cross(normal, u).GetNormalized();

    const T cosine = u.Dot(v);
    // The arc cosine can't tell short arcs from none.
    T sweep = (start - flatEnd).Length() <= LooseEps
                  ? mathdef::SafeAcosTol(cosine, T(1e-10))
                  : std::atan2(InSpace(u).Cross(InSpace(v)).Length(), cosine);
    // The angle so far is at most Pi and has no direction. In space, with normal z, start
    // direction x and end direction -y, it is Pi / 2, but the cross product points to -z, so the
    // arc takes the long way of 1.5 Pi.
    if (Cross(u, v).Dot(normal) < 0) sweep = T(2 * Pi - sweep);
    // An end that falls on the start means a full circle, not an empty arc.
    if (std::abs(sweep) <= Eps<T>) sweep = T(2 * Pi);
    // 0 and 1 both mean no extra turn. Without the test, 0 - 1 would wrap round to a huge unsigned
    // number.
    const double moreTurns = turns ? turns - 1 : 0;
    // Only the base gets the extra turns. The coordinate system needs the plain sweep, because its
    // comparison with Pi would take 2.5 Pi for an arc whose end lies on the far side.
    return {Base(r, 0, T(moreTurns * 2 * Pi + sweep)),
            CreateArcCoordSystem(start - center, quarterAhead, flatEnd - center, center, sweep)};
}

template<class T, class CS>
typename qxTArcCircle<T, CS>::Parts
qxTArcCircle<T, CS>::FromThreePoints(const Vector& start, const Vector& inner, const Vector& end) {
    const Vector center = CalculateCircleCenter(start, inner, end);
    const Vector s = start - center, i = inner - center, e = end - center;
    const T sweep = CalculateThreePointSweep(s, i, e);
    // The reference has to lie on the side to which the arc turns first. That matters from 1.5 Pi on only, as
    // the end tells it better before. At Pi, rounding would decide where the inner point lies.
    const bool isBeyondHalf = sweep > 1.25 * Pi && s.Dot(s) * i.Dot(e) > s.Dot(i) * s.Dot(e);
    // With angles counted from the start, the second test asks whether sin(inner) * sin(end) is
    // positive. For an inner point at 270 degrees and an end at 300 it is, and the negated vector
    // points to 90 degrees, where the arc goes first.
    return {Base(s.Length(), 0, sweep), CreateArcCoordSystem(s, isBeyondHalf ? -i : i, e, center, sweep)};
}

template<class T, class CS>
typename qxTArcCircle<T, CS>::Parts qxTArcCircle<T, CS>::FromBulge(const Vector& start, const Vector& end,
                                                                   const Vector& normal, T bulge) {
    if (std::abs(normal.Dot(start - end)) > Eps<T>)
        throw misc::qxException(0, u"start and end point must be in the same plane defined by normalToPlane");
    const T b = std::abs(bulge);
    // This has to precede the division by b. It also makes the sign test below clear, as b - bulge
    // is then either 0 or more than twice the tolerance.
    if (b <= Eps<T>) throw misc::qxException(0, u"Zero bulge factor not allowed");
    // The bulge is the tangent of a quarter of the sweep. A chord of 4 with bulge 0.5 gives the
    // radius 4 / 2 * 1.25 = 2.5 and a center 1.5 beside the chord's middle, which fits 2 * 2 + 1.5
    // * 1.5 = 2.5 * 2.5.
    const T radius = (start - end).Length() / (4 * b) * (b * b + 1);
    const bool clockwise = std::abs(b - bulge) > Eps<T>;
    const T sweep = T(4 * std::atan(b) - (clockwise ? 2 * Pi : 0));

    const Vector along = (end - start).GetNormalized(), aside = Cross(normal, along).GetNormalized();
    const T length = (end - start).Dot(along), height = (1 / b - b) * T(0.25) * length;
    const Vector middle = start + length / 2 * along, center = middle + height * aside;
    // The halfway point of the arc serves as reference, since it lies on the side where the arc
    // goes first. In the example above it is at 1.5 - 2.5 = -1, across the chord from the center.
    const Vector top = middle + (clockwise ? height + radius : height - radius) * aside;
    return {Base(radius, 0, sweep),
            CreateArcCoordSystem(start - center, top - center, end - center, center, sweep)};
}

template<class T, class CS>
typename CS::Vector qxTArcCircle<T, CS>::CalculateCircleCenter(const Vector& p1, const Vector& p2,
                                                               const Vector& p3) {
    const Vector s1 = p2 - p1, s2 = p3 - p2, s3 = p1 - p3;
    // The center is a weighted mean of the points. Dot products suffice for the weights, so it
    // works in both dimensions. (1, 0), (0, 1), (-1, 0) give d = (4 * 2 - 4) * -2 = -8 and the
    // weights 0.5, 0 and 0.5, hence (0, 0). Points on one line make d zero.
    const T across = s3.Dot(s2), d = (s3.Dot(s3) * s2.Dot(s2) - across * across) * -2;
    if (d == 0) throw misc::qxException(0, u"Passed points does not define an circle.");
    const T alpha = s3.Dot(s1) * s2.Dot(s2) / d, beta = s2.Dot(s1) * s3.Dot(s3) / d;
    return alpha * p1 + beta * p2 + (1 - alpha - beta) * p3;
}

template<class T, class CS>
T qxTArcCircle<T, CS>::CalculateThreePointSweep(const Vector& startInPlane, const Vector& innerInPlane,
                                                const Vector& endInPlane) {
    const auto start = InSpace(startInPlane), inner = InSpace(innerInPlane), end = InSpace(endInPlane);
    if ((start - inner).Length() <= Eps<T> || (end - inner).Length() <= Eps<T>)
        throw misc::qxException(0, u"Inner point is equal with start point or end point.");
    // The vectors must start at the center. The result is positive whichever way the arc runs; the
    // direction is left to the coordinate system. Start (1, 0), inner (0, -1) and end (0, 1) have
    // a shorter way of Pi / 2, but the inner point isn't on it, so the sweep is 1.5 Pi.
    const auto normal = start.Cross(end);
    const T shorterWay = std::atan2(normal.Length(), start.Dot(end));
    // For opposite ends the normal vanishes and this is false, which does no harm: both ways are
    // Pi long.
    const bool isBetween = normal.Dot(start.Cross(inner)) > 0 && normal.Dot(inner.Cross(end)) > 0;
    return isBetween ? shorterWay : T(2 * Pi - shorterWay);
}

template<class T, class CS>
typename CS::Vector qxTArcCircle<T, CS>::CalculateOrthogonalVector(const Vector& base,
                                                                   const Vector& direction) {
    // Takes away the part along the base: base (2, 0) and direction (3, 4) leave (0, 4),
    // normalized to (0, 1).
    const Vector unit = base.GetNormalized(), rest = direction - direction.Dot(unit) * unit;
    // Written as a negation so that a length that isn't a number throws too.
    if (!(rest.Length() > Eps<T>))
        throw misc::qxException(0,
                                u"Can not build orthogonal vector on base, base and direction are colinear");
    return rest.GetNormalized();
}

// The second axis points to where the arc turns first, or away from there when it runs backwards. Of the
// reference and the end, the one that lies further beside the start's direction tells it better.
template<class T, class CS>
typename qxTArcCircle<T, CS>::CoordSystemPtr
qxTArcCircle<T, CS>::CreateArcCoordSystem(const Vector& start, const Vector& reference, const Vector& end,
                                          const Vector& center, T sweep) {
    const Vector along = start.GetNormalized();
    const auto getDistance = [&along](const Vector& v) { return (v - v.Dot(along) * along).Length(); };
    const bool byReference = getDistance(reference) > getDistance(end);
    const Vector side = CalculateOrthogonalVector(start, byReference ? reference : end);
    // The reference has to lie where the arc goes first, so only the sign of the sweep matters for
    // it. The end changes sides at half a turn: at 1.5 Pi it lies at 270 degrees and its side must
    // be flipped, while at -1.5 Pi it lies at 90 degrees and already fits.
    const bool opposite = byReference ? sweep < 0 : sweep > Pi || (sweep < 0 && sweep > -Pi);
    CoordSystemPtr system;
    // The quotient of the sizes is the dimension, 2 or 3, as long as a vector holds nothing but
    // its coordinates.
    MakeCoordSystem<qxTAxesCoordSystem<T, sizeof(Vector) / sizeof(T), 2>>(system, center, along,
                                                                          opposite ? -side : side);
    return system;
}

// The member templates are defined in this source file, so a further scalar type or coordinate
// system needs its own line here.
template class qxTArcCircle<float, qxTAbstractCoordSystem2d<float>>;
template class qxTArcCircle<double, qxTAbstractCoordSystem2d<double>>;
template class qxTArcCircle<float, qxTAbstractCoordSystem3d<float>>;
template class qxTArcCircle<double, qxTAbstractCoordSystem3d<double>>;

} // namespace geoDef
