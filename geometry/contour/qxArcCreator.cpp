/*
 * Builds plane arcs from points, heights, radii, tangents and vectors around a centre, by finding
 * the centre and then a signed sweep or a turning direction. The functions hold no state and lean
 * on one another: a radius is turned into a height, the choice between line and arc ends in the
 * three-point arc, and tangent arcs take their centre from where two normals meet. Input without a
 * solution throws in some functions and gives an empty pointer in others, so callers must know
 * which.
 */
#include "geometry/contour/qxArcCreator.h"

#include "geometry/contour/CircleThroughPoints.h"
#include "geometry/contour/LinesIntersection.h"
#include "geometry/contour/qx2dGeometryTangentCalc.h"
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/core/qxVectorAngles.h"

namespace cadcam {
namespace {

[[noreturn]] void Fail(const char* message) {
    throw misc::qxException(0, message);
}

// A quarter turn counter-clockwise that keeps the length: (1, 0) becomes (0, 1).
template<class T> qxTPoint2d<T> LeftOf(const qxTPoint2d<T>& direction) {
    return {-direction.y, direction.x};
}

template<class T>
qxArcCreator::ArcPtr<T> MakeArc(const qxTPoint2d<T>& from, T sweep, T radius, const qxTPoint2d<T>& center) {
    return misc::MakeAuto<qx2dArc<T>>(center, radius, GetDirectionAngleDeg(from), sweep);
}

} // namespace

// The perpendicular bisectors of p1-p2 and p1-p3 meet in the centre. For (0, 0), (2, 0) and (0, 2)
// they are x = 1 and y = 1, giving (1, 1). That lies outside the first short piece built here, so
// the pieces stand for endless lines.
template<class T>
qxTPoint2d<T> GetCircleCenter(const qxTPoint2d<T>& p1, const qxTPoint2d<T>& p2, const qxTPoint2d<T>& p3) {
    const auto bisector = [&p1](const qxTPoint2d<T>& p) {
        const qxTPoint2d<T> middle = (p1 + p) / T(2);
        return qx2dLine<T>(middle, middle - LeftOf(p - p1));
    };
    qxTPoint2d<T> center;
    if (!CalcLinesIntersectionPoint(bisector(p2), bisector(p3), center))
        Fail("GetCircleCenter trough tree points failed.");
    return center;
}

// Points that give no circle with a and b are left out of the mean. When none is left, center
// keeps its old value, so look at the return value first.
template<class T>
bool GetAverageCircleCenter(const std::vector<qxTPoint2d<T>>& points, const qxTPoint2d<T>& a,
                            const qxTPoint2d<T>& b, qxTPoint2d<T>& center) {
    qxTPoint2d<T> sum(0, 0), found;
    T radius;
    int count = 0;
    for (const qxTPoint2d<T>& point : points) {
        if (!GetCircleThroughPoints(a, b, point, found, radius)) continue;
        sum += found;
        ++count;
    }
    if (count) center = sum / T(count);
    return count > 0;
}

template<class T>
auto qxArcCreator::CreateArcThroughPoints(const qxTPoint2d<T>& start, const qxTPoint2d<T>& middle,
                                          const qxTPoint2d<T>& end) -> ArcPtr<T> {
    // The circle begins at angle 0 from its centre, wherever the given start lies.
    if (start == end)
        return misc::MakeAuto<qx2dArc<T>>((start + middle) / T(2), (start - middle).Length() / 2, T(0),
                                          T(360));
    if (middle == start || middle == end)
        Fail("Impossible to create arc through three points where some points coincide.");
    // From (1, 0) through (0, 1) to (-1, 0) the product is 2 * 1 - 0 * 1 = 2, so the arc is
    // counter-clockwise.
    const bool isClockwise = Cross(start - end, middle - end) < 0;
    return misc::MakeAuto<qx2dArc<T>>(GetCircleCenter(start, middle, end), start, end, isClockwise);
}

template<class T>
misc::qxAutoPointer<qx2dGeometry<T>> qxArcCreator::CreateArcOrLine(const qxTPoint2d<T>& start,
                                                                   const qxTPoint2d<T>& middle,
                                                                   const qxTPoint2d<T>& end, T tolerance) {
    constexpr T flattest = 1000; // radius to coordinates
    using Result = misc::qxAutoPointer<qx2dGeometry<T>>;
    if (start == end) return start == middle ? Result() : Result(CreateArcThroughPoints(start, middle, end));
    // Divided by the chord's length, this is the distance of the middle point from the line
    // through the ends. The next test thus compares that distance with the tolerance without
    // dividing; the default infinite tolerance lets finite points go on to the checks below.
    const T twiceArea = std::abs(Cross(middle - start, end - start));
    if (twiceArea > tolerance * (end - start).Length()) return CreateArcThroughPoints(start, middle, end);
    T largest = 0;
    for (const qxTPoint2d<T>& p : {start, middle, end})
        largest = std::max({largest, std::abs(p.x), std::abs(p.y)});
    // Errors in the products grow with the square of the coordinates, so the bound does too; the 1
    // keeps it from vanishing near the origin.
    const T rounding = (largest * largest + 1) * qxTraits<T>::Eps;
    const Result line(new qx2dLine<T>(start, end));
    if (twiceArea <= rounding) {
        // Both products ask whether the middle point projects between the ends. From (0, 0) to
        // (10, 0), a middle of (4, 0) gives 40 and -60 and passes; (12, 0) gives 120 and 20 and is
        // refused.
        const bool isBetween =
            Dot(end - start, middle - start) >= -rounding && Dot(middle - end, end - start) <= rounding;
        return isBetween ? line : Result();
    }
    const ArcPtr<T> arc = CreateArcThroughPoints(start, middle, end);
    // Differing ends make the largest coordinate nonzero, so the division holds. For (0, 0), (5,
    // 0.001), (10, 0) the radius is about 12500, or 1250 times the largest coordinate, which is a
    // line; a middle of (5, 0.01) gives 125 and stays an arc.
    return arc->GetRadius() / largest > flattest ? line : Result(arc);
}

// The height is how far the arc bulges from its chord, on the right of the way from start to end
// when positive. A half chord of 4 and a height of 2 give the radius (16 / 2 + 2) / 2 = 5 and a
// centre 3 to the left. With height 8 the radius is 5 again, but radius - h is -3, so the centre
// changes sides and the longer arc results.
template<class T>
auto qxArcCreator::CreateArcByHeight(const qxTPoint2d<T>& start, const qxTPoint2d<T>& end, T height)
    -> ArcPtr<T> {
    if (start == end) Fail("Impossible to create arc through two coinciding points.");
    const qxTPoint2d<T> middle = (start + end) / T(2), half = end - middle,
                        normal = LeftOf(half).GetNormalized();
    const T w = half.Length(), h = std::abs(height), radius = (w * w / h + h) / 2;
    const qxTPoint2d<T> center = middle + normal * ((radius - h) * (height > 0 ? 1 : -1));
    // Clockwise from end to start is the same angle as counter-clockwise from start to end.
    T sweep = GetClockwiseAngleDeg(end - center, start - center);
    if (height < 0) sweep -= 360;
    return misc::MakeAuto<qx2dArc<T>>(center, radius, GetDirectionAngleDeg(start - center), sweep, start,
                                      end);
}

template<class T>
auto qxArcCreator::CreateArcByRadius(const qxTPoint2d<T>& start, const qxTPoint2d<T>& end, T radius,
                                     bool reverse) -> ArcPtr<T> {
    const T chord = (end - start).Length(), r = std::abs(radius);
    if (chord <= qxTraits<T>::Eps) Fail("Impossible to create arc through two coinciding points.");
    if (chord / 2 - qxTraits<T>::Eps > r) Fail("Invalid Arc diameter.");
    // The check above lets a radius pass that is slightly below half the chord, which would leave
    // a negative number under the root.
    const T toChord = std::sqrt(std::max(T(0), r * r - chord * chord / 4));
    const T minorHeight = chord * chord / 4 / (r + toChord); // r - toChord would lose its digits
    // A chord of 8 and a radius of 5 give toChord 3 and the minor height 16 / 8 = 2; the longer
    // arc on the same chord has height 10 - 2 = 8.
    const T height = radius >= 0 ? minorHeight : 2 * r - minorHeight;
    return CreateArcByHeight(start, end, reverse ? -height : height);
}

template<class T>
auto qxArcCreator::CreateTangentArc(const qx2dLine<T>& first, const qx2dLine<T>& second, PointPtr<T> center)
    -> ArcPtr<T> {
    const qxTPoint2d<T> start = first.GetEndPoint(), end = second.GetStartPoint();
    if (double(SquaredDistance(start, end)) <= 1e-24) return {};
    const qxTPoint2d<T> found = GetTangentArcCenter(center, first, second)->GetPoint();
    // Going along (1, 0) with the centre above the joint gives a negative product, so the arc
    // turns counter-clockwise. The first line alone decides this; the second gives just the end
    // point.
    const bool isClockwise = Cross(start - first.GetStartPoint(), start - found) > 0;
    return misc::MakeAuto<qx2dArc<T>>(found, start, end, isClockwise);
}

template<class T>
auto qxArcCreator::CreateTangentArcWithRadius(const qx2dLine<T>& first, const qx2dLine<T>& second, T radius,
                                              T tolerance, PointPtr<T> center, bool allowClockwise)
    -> ArcPtr<T> {
    const qxTPoint2d<T> found = GetTangentArcCenter(center, first, second)->GetPoint();
    // The distance is to the piece itself, not to its endless line. At a true tangent joint the
    // nearest point is the joint, so both distances equal the radius.
    const auto distanceTo = [&found](const qx2dLine<T>& line) {
        return std::sqrt(qxMinSquaredDistance::SquaredDistancePointToSegment(found, line.GetStartPoint(),
                                                                             line.GetEndPoint()));
    };
    if (std::abs(distanceTo(first) - distanceTo(second)) > tolerance)
        Fail("Arc creator - computed radii are different");
    const ArcPtr<T> arc = CreateTangentArc(first, second, center);
    // Joined elements need no arc, and their radius isn't compared with the given one.
    if (!arc) return arc;
    if (std::abs(arc->GetRadius() - radius) > tolerance)
        Fail("Arc creator - calculated and given radii are different");
    if (!allowClockwise && arc->GetSweepAngle() < -qxTraits<T>::Eps) arc->Reverse();
    return arc;
}

// A given centre is passed on unchecked. Otherwise the normals are raised at the joints, the end
// of the first line and the start of the second, and unlike GetNormalsIntersection this throws
// when they don't meet.
template<class T>
auto qxArcCreator::GetTangentArcCenter(PointPtr<T> center, const qx2dLine<T>& first,
                                       const qx2dLine<T>& second) -> PointPtr<T> {
    if (!center)
        center = GetNormalsIntersection(first.GetEndPoint() - first.GetStartPoint(),
                                        second.GetEndPoint() - second.GetStartPoint(), first.GetEndPoint(),
                                        second.GetStartPoint());
    if (!center) Fail("Arc creator - the center cannot be computed");
    return center;
}

template<class T>
auto qxArcCreator::GetNormalsIntersection(const qxTPoint2d<T>& direction1, const qxTPoint2d<T>& direction2,
                                          const qxTPoint2d<T>& point1, const qxTPoint2d<T>& point2)
    -> PointPtr<T> {
    constexpr T eps = qxTraits<T>::Eps;
    // The product grows with the lengths of the directions, so these affect what counts as
    // parallel. For (1, 0) and (-1, 0) at (0, 0) and (0, 4) the points face each other and (0, 2)
    // is the centre of a half circle; at (0, 0) and (3, 4) the dot product is 3 and there is none.
    if (std::abs(Cross(direction1, direction2)) <= eps) {
        if (!(std::abs(Dot(point2 - point1, direction1)) <= eps)) return {};
        return misc::MakeAuto<qx2dPoint<T>>((point1 + point2) / T(2));
    }
    qxTPoint2d<T> center;
    if (!CalcLinesIntersectionPoint(qx2dLine<T>(point1, point1 + LeftOf(direction1)),
                                    qx2dLine<T>(point2, point2 + LeftOf(direction2)), center))
        return {};
    return misc::MakeAuto<qx2dPoint<T>>(center);
}

template<class T> qx2dLine<T> qxArcCreator::GetTangentLine(const qx2dGeometry<T>& element, bool atEnd) {
    return atEnd ? qx2dGeometryTangentCalc<T>::GetEndTangentLine(element)
                 : qx2dGeometryTangentCalc<T>::GetStartTangentLine(element);
}

// The centre must be equally far from both ends and lie on the normal at the end point, so the
// chord's bisector is met with that normal. A direction along the chord makes the two parallel,
// and the result is empty.
template<class T>
auto qxArcCreator::CreateArcToPointWithTangent(const qxTPoint2d<T>& start, const qxTPoint2d<T>& end,
                                               const qxTPoint2d<T>& direction) -> ArcPtr<T> {
    constexpr T eps2 = qxTraits<T>::Eps2;
    const qxTPoint2d<T> middle = (start + end) / T(2), chord = end - start;
    const PointPtr<T> found = GetNormalsIntersection(chord, direction, middle, end);
    if (!found) return {};
    const qxTPoint2d<T> center = found->GetPoint(), from = start - center, to = end - center;
    if (from.Length2() <= eps2 || to.Length2() <= eps2) return {};
    // From (0, 0) to (2, 0), arriving along (0, 1), the product is -2: counter-clockwise, passing
    // below the chord.
    const bool isClockwise = Cross(direction, chord) >= 0;
    // A centre on the middle of the chord gets an exact half turn, free of rounding in the angles.
    const bool isHalfCircle = !(SquaredDistance(center, middle) > eps2);
    if (isHalfCircle) return MakeArc(from, T(isClockwise ? -180 : 180), from.Length(), center);
    return CreateArcFromVectors(from, to, from.Length(), center, isClockwise);
}

// The sweep is measured counter-clockwise first, and beyond 180 the other way round is shorter:
// 270 becomes -90. Opposite vectors keep their +180.
template<class T>
auto qxArcCreator::CreateMinorArc(const qxTPoint2d<T>& from, const qxTPoint2d<T>& to, T radius,
                                  const qxTPoint2d<T>& center) -> ArcPtr<T> {
    const T sweep = GetClockwiseAngleDeg(to, from);
    if (sweep == 0) return {};
    return MakeArc(from, sweep > 180 + qxTraits<T>::Eps ? sweep - 360 : sweep, radius, center);
}

// The direction is the caller's choice here, even if it is the longer way: from (1, 0) to (0, 1)
// is 90, or -270 when clockwise.
template<class T>
auto qxArcCreator::CreateArcFromVectors(const qxTPoint2d<T>& from, const qxTPoint2d<T>& to, T radius,
                                        const qxTPoint2d<T>& center, bool clockwise) -> ArcPtr<T> {
    const T sweep = GetClockwiseAngleDeg(to, from);
    if (std::abs(sweep) <= qxTraits<T>::Eps) return {};
    return MakeArc(from, clockwise ? sweep - 360 : sweep, radius, center);
}

// The template bodies are in this source alone, so other sources can link just what is
// instantiated here. A new function template needs its line in this list.
#define QX_ARC_CREATOR(T)                                                                                    \
    template qxTPoint2d<T> GetCircleCenter(const qxTPoint2d<T>&, const qxTPoint2d<T>&,                       \
                                           const qxTPoint2d<T>&);                                            \
    template bool GetAverageCircleCenter(const std::vector<qxTPoint2d<T>>&, const qxTPoint2d<T>&,            \
                                         const qxTPoint2d<T>&, qxTPoint2d<T>&);                              \
    template qxArcCreator::ArcPtr<T> qxArcCreator::CreateArcThroughPoints(                                   \
        const qxTPoint2d<T>&, const qxTPoint2d<T>&, const qxTPoint2d<T>&);                                   \
    template misc::qxAutoPointer<qx2dGeometry<T>> qxArcCreator::CreateArcOrLine(                             \
        const qxTPoint2d<T>&, const qxTPoint2d<T>&, const qxTPoint2d<T>&, T);                                \
    template qxArcCreator::ArcPtr<T> qxArcCreator::CreateArcByHeight(const qxTPoint2d<T>&,                   \
                                                                     const qxTPoint2d<T>&, T);               \
    template qxArcCreator::ArcPtr<T> qxArcCreator::CreateArcByRadius(const qxTPoint2d<T>&,                   \
                                                                     const qxTPoint2d<T>&, T, bool);         \
    template qxArcCreator::ArcPtr<T> qxArcCreator::CreateTangentArc(const qx2dLine<T>&, const qx2dLine<T>&,  \
                                                                    PointPtr<T>);                            \
    template qxArcCreator::ArcPtr<T> qxArcCreator::CreateTangentArcWithRadius(                               \
        const qx2dLine<T>&, const qx2dLine<T>&, T, T, PointPtr<T>, bool);                                    \
    template qxArcCreator::PointPtr<T> qxArcCreator::GetTangentArcCenter(PointPtr<T>, const qx2dLine<T>&,    \
                                                                         const qx2dLine<T>&);                \
    template qxArcCreator::PointPtr<T> qxArcCreator::GetNormalsIntersection(                                 \
        const qxTPoint2d<T>&, const qxTPoint2d<T>&, const qxTPoint2d<T>&, const qxTPoint2d<T>&);             \
    template qx2dLine<T> qxArcCreator::GetTangentLine(const qx2dGeometry<T>&, bool);                         \
    template qxArcCreator::ArcPtr<T> qxArcCreator::CreateArcToPointWithTangent(                              \
        const qxTPoint2d<T>&, const qxTPoint2d<T>&, const qxTPoint2d<T>&);                                   \
    template qxArcCreator::ArcPtr<T> qxArcCreator::CreateMinorArc(                                           \
        const qxTPoint2d<T>&, const qxTPoint2d<T>&, T, const qxTPoint2d<T>&);                                \
    template qxArcCreator::ArcPtr<T> qxArcCreator::CreateArcFromVectors(                                     \
        const qxTPoint2d<T>&, const qxTPoint2d<T>&, T, const qxTPoint2d<T>&, bool);
QX_ARC_CREATOR(float)
QX_ARC_CREATOR(double)

} // namespace cadcam
