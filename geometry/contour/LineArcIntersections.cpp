/*
 * Finds where two lines, two arcs, or a line and an arc meet, as records of the parameter on the
 * first element, the parameter on the second, and the point. The pairs with an arc first try
 * elements without length, then calculate the crossings of the whole line or circle, pull them
 * onto shared ends and keep those that FindParameter places on both elements. When nothing is
 * left, a line and an arc fall back to the tangent test and then to the shared ends. Two lines
 * must pass a test for meeting at all, and then take a collinear, a direct or a refined
 * calculation.
 */
#include "geometry/contour/LineArcIntersections.h"

#include "geometry/contour/QuadraticEquation.h"
#include "geometry/contour/SegmentIntersection.h"
#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/core/qxGeometryUtils.h"

#include <limits>
#include <optional>
#include <tuple>

namespace cadcam {
namespace {

template<class T> using Records = std::vector<qx2dIntersectionRecord<T>>;
using qxGeometryEvaluator::GetProjectionPointParameter;
using qxGeometryUtils::LargestCoordinate;

// Both ends count, so a crossing at a shared end belongs to both elements. NaN fails the
// comparisons and counts as outside.
template<class T> bool IsWithinElement(T parameter) {
    return parameter >= 0 && parameter <= 1;
}

// The parameter of a point on the whole line or circle, when the element reaches it. Rounding can put a
// shared end just beyond the element: it counts as the end.
template<class E, class T>
std::optional<T> FindParameter(const E& element, const qxTPoint2d<T>& point, T projected) {
    if (IsWithinElement(projected)) return projected;
    // Rounding errors grow with the coordinates, and so does the tolerance: a largest coordinate
    // of 1000 allows 1000 Eps, while anything up to 1 allows a single Eps.
    const T tolerance = qxTraits<T>::Eps * std::max(T(1), LargestCoordinate(point));
    const auto isNear = [&](const qxTPoint2d<T>& end) { return (end - point).Length() <= tolerance; };
    // The start goes first, so a point near both ends of a tiny or closed element gets 0.
    if (isNear(element.GetStartPoint())) return T(0);
    if (isNear(element.GetEndPoint())) return T(1);
    return {};
}
template<class E, class T> std::optional<T> FindParameter(const E& element, const qxTPoint2d<T>& point) {
    return FindParameter(element, point, GetProjectionPointParameter(element, point));
}

template<class A, class B, class T = typename A::Scalar>
std::vector<qxTPoint2d<T>> GetSharedEnds(const A& first, const B& second) {
    std::vector<qxTPoint2d<T>> shared;
    // An element that starts and ends in the same point can give that point twice.
    for (const qxTPoint2d<T>& end : {first.GetStartPoint(), first.GetEndPoint()})
        if (end == second.GetStartPoint() || end == second.GetEndPoint()) shared.push_back(end);
    return shared;
}

// A shared end is one of the crossings. Where the elements meet at a small angle, rounding moves the
// calculated crossing along both of them, far beyond their ends.
template<class T>
void SnapToSharedEnds(std::vector<qxTPoint2d<T>>& crossings, const std::vector<qxTPoint2d<T>>& sharedEnds) {
    // Without crossings, min_element would return the end iterator, which must not be written to.
    if (crossings.empty()) return;
    // Each shared end replaces the crossing nearest to it, however far away that is. With
    // crossings at (0, 0) and (4, 0) and a shared end at (4.1, 0), the second one becomes (4.1,
    // 0). If two ends compete for a single crossing, the later one stays.
    for (const qxTPoint2d<T>& end : sharedEnds)
        *std::min_element(crossings.begin(), crossings.end(), [&end](const auto& a, const auto& b) {
            return SquaredDistance(a, end) < SquaredDistance(b, end);
        }) = end;
}

// Elements without length are points, which meet an element where they lie on it.
template<class A, class B, class T = typename A::Scalar>
Records<T> IntersectNegligibleElement(const A& first, const B& second) {
    const bool isPoint1 = first.GetLength() <= qxTraits<T>::Eps,
               isPoint2 = second.GetLength() <= qxTraits<T>::Eps;
    const qxTPoint2d<T>&point1 = first.GetStartPoint(), &point2 = second.GetStartPoint();
    if (isPoint1 && isPoint2) {
        if (SquaredDistance(point1, point2) <= qxTraits<T>::Eps2) return {{0, 0, point1}};
    } else if (isPoint1) {
        // The distance decides whether the point meets the element. FindParameter can still refuse
        // it, when the projection falls beyond the element and neither end is near enough.
        if (qxMinSquaredDistance::CalculateToGeometry(point1, second) < qxTraits<T>::Eps2) {
            if (const auto onSecond = FindParameter(second, point1)) return {{0, *onSecond, point1}};
        }
    } else if (isPoint2) {
        if (qxMinSquaredDistance::CalculateToGeometry(point2, first) < qxTraits<T>::Eps2) {
            if (const auto onFirst = FindParameter(first, point2)) return {{*onFirst, 0, point2}};
        }
    }
    // Empty stands for two cases, no element without length and one that misses the other. The
    // callers go on with the general calculation in both.
    return {};
}

// Orders arcs, so that the points of two don't depend on which comes first.
template<class T> bool IsGreater(const qx2dArc<T>& a, const qx2dArc<T>& b) {
    // The centre's y decides first, and the later fields only break ties. Arcs that agree in all
    // five fields are not greater either way; their circles are then the same, and the order has
    // no effect.
    const auto key = [](const qx2dArc<T>& arc) {
        return std::make_tuple(arc.GetCenter().y, arc.GetCenter().x, arc.GetRadius(), arc.GetStartAngle(),
                               arc.GetSweepAngle());
    };
    return key(a) > key(b);
}

template<class T>
std::vector<qxTPoint2d<T>> IntersectCircles(const qxTPoint2d<T>& center1, T radius1,
                                            const qxTPoint2d<T>& center2, T radius2) {
    // Taken from the circle that reaches furthest: a largest centre coordinate of 100 and a radius
    // of 10 give 110 Eps.
    const T tolerance = std::max(LargestCoordinate(center1) + radius1, LargestCoordinate(center2) + radius2) *
                        qxTraits<T>::Eps;
    const T distance = (center2 - center1).Length();
    // Circles meet when the distance of their centres lies between the difference and the sum of
    // the radii: with 5 and 3, from 2 to 8. The tolerance widens both limits, so that touching
    // circles are not lost to rounding. Centres that nearly coincide are refused, because they
    // give no usable direction for the chord. The condition is negated as a whole, so NaN ends
    // here too.
    if (!(distance <= radius1 + radius2 + tolerance && std::abs(radius1 - radius2) - tolerance <= distance &&
          distance > tolerance))
        return {};
    const qxTPoint2d<T> along = (center2 - center1).GetNormalized(), across(-along.y, along.x);
    // Circles that touch from outside give one point, the mean of the estimates from either
    // centre. Those that touch from inside go on below and can give the same point twice.
    if (std::abs(distance - (radius1 + radius2)) <= tolerance)
        return {((center2 - along * radius2) + (center1 + along * radius1)) / 2};
    // From the smaller circle, as the squares of a large one would hide the other. Rounding can still put the
    // chord outside it, and far where the centres nearly coincide.
    const bool isFirstSmaller = radius1 <= radius2;
    // toChord runs from the smaller centre towards the larger one, and is negative when the chord
    // lies on the far side. Radii 3 and 4 at distance 5 give (1 * 9 + 9) / 10 = 1.8, and
    // halfChord2 is 1.2 * 4.8 = 5.76, so halfChord is 2.4. Differences of squares are written as
    // products, which keeps digits that subtracting two large squares would lose. The clamp keeps
    // halfChord2 from going negative.
    const T small = std::min(radius1, radius2), large = std::max(radius1, radius2),
            toChord = std::clamp(((distance - large) * (distance + large) + small * small) / (2 * distance),
                                 -small, small),
            halfChord2 = (small - toChord) * (small + toChord);
    const T halfChord = halfChord2 <= qxTraits<T>::Eps2 ? 0 : std::sqrt(halfChord2);
    // along points from the first centre to the second, so the offset changes sign when it is
    // measured from the second.
    const qxTPoint2d<T> middle = isFirstSmaller ? center1 + toChord * along : center2 - toChord * along;
    return {middle + halfChord * across, middle - halfChord * across};
}

// A line that just touches the circle can miss it by a rounding error: then the foot of the centre decides.
template<class T> Records<T> IntersectTangent(const qx2dLine<T>& line, const qx2dArc<T>& arc) {
    const qxTPoint2d<T> foot = qxGeometryEvaluator::GetProjectionPoint(line, arc.GetCenter());
    // Machine epsilon instead of Eps: the foot may miss the elements by rounding, but not by a
    // real gap.
    const T tolerance = std::max(LargestCoordinate(foot), LargestCoordinate(arc.GetCenter())) *
                        std::numeric_limits<T>::epsilon();
    T onLine, onArc;
    qxTPoint2d<T> closest;
    const T toLine2 = qxMinSquaredDistance::CalculateToGeometry(foot, line, onLine, closest),
            toArc2 = qxMinSquaredDistance::CalculateToGeometry(foot, arc, onArc, closest);
    // A negative squared distance would give NaN here, which no comparison finds greater than the
    // tolerance, and the foot would pass.
    if (std::sqrt(std::max(T(0), toLine2)) > tolerance || std::sqrt(std::max(T(0), toArc2)) > tolerance)
        return {};
    return {{onLine, onArc, foot}};
}

// For lines that are known to meet.
template<class T> Records<T> IntersectCollinear(const qx2dLine<T>& first, const qx2dLine<T>& second) {
    const auto isPoint = [](const qx2dLine<T>& line) { return line.GetStartPoint() == line.GetEndPoint(); };
    const auto getParameter = [](const qx2dLine<T>& line, const qxTPoint2d<T>& point) {
        // As the lines meet, a parameter outside 0 to 1 can only be a rounding error, and is moved
        // to the nearest end.
        return std::clamp(GetProjectionPointParameter(line, point), T(0), T(1));
    };
    // A line without length gives no direction to project on, so points are dealt with before the
    // loop below.
    if (isPoint(first)) return {{0, getParameter(second, first.GetStartPoint()), first.GetStartPoint()}};
    if (isPoint(second)) return {{getParameter(first, second.GetStartPoint()), 0, second.GetStartPoint()}};
    Records<T> records;
    // The overlap ends at those of the four end points that lie on both lines. On one axis, lines
    // from 0 to 4 and from 2 to 6 give first 4, with the parameters 1 and 0.5, and then 2, with
    // 0.5 and 0.
    for (const qxTPoint2d<T>& point :
         {first.GetStartPoint(), first.GetEndPoint(), second.GetStartPoint(), second.GetEndPoint()}) {
        const T onFirst = GetProjectionPointParameter(first, point),
                onSecond = GetProjectionPointParameter(second, point);
        if (IsWithinElement(onFirst) && IsWithinElement(onSecond))
            records.push_back({onFirst, onSecond, point});
    }
    return records;
}

} // namespace

template<class T> Records<T> CalculateIntersections(const qx2dArc<T>& first, const qx2dArc<T>& second) {
    Records<T> records = IntersectNegligibleElement(first, second);
    if (!records.empty()) return records;
    // Only the circles change places. The parameters are still found on first and second, so the
    // records follow the order of the arguments.
    const bool isSwapped = IsGreater(second, first);
    const qx2dArc<T>&greater = isSwapped ? second : first, &lesser = isSwapped ? first : second;
    std::vector<qxTPoint2d<T>> crossings =
        IntersectCircles(greater.GetCenter(), greater.GetRadius(), lesser.GetCenter(), lesser.GetRadius());
    SnapToSharedEnds(crossings, GetSharedEnds(first, second));
    for (const qxTPoint2d<T>& point : crossings) {
        const auto onFirst = FindParameter(first, point), onSecond = FindParameter(second, point);
        if (onFirst && onSecond) records.push_back({*onFirst, *onSecond, point});
    }
    return records;
}

template<class T> Records<T> CalculateIntersections(const qx2dLine<T>& line, const qx2dArc<T>& arc) {
    Records<T> records = IntersectNegligibleElement(line, arc);
    if (!records.empty()) return records;

    const qxTPoint2d<T> start = line.GetStartPoint(), d = line.GetEndPoint() - start,
                        fromCenter = start - arc.GetCenter();
    const T radius = arc.GetRadius(), epsilon = std::numeric_limits<T>::epsilon();
    // The point start + t * d is on the circle when its squared distance from the centre equals
    // the squared radius. A line from (-2, 0) to (2, 0) and a circle of radius 1 around the origin
    // give 16t² - 16t + 3 = 0, with the roots 0.25 and 0.75 for x = -1 and x = 1.
    qxQuadraticEquation<T> equation{d.Length2(), 2 * Dot(fromCenter, d),
                                    fromCenter.Length2() - radius * radius, -1};
    T roots[2] = {};
    const int solutions = SolveQuadraticEquation(equation, roots[0], roots[1]);

    // Two roots that are this close are a single one, torn apart by rounding.
    const T scale = std::max({LargestCoordinate(start), LargestCoordinate(line.GetEndPoint()),
                              LargestCoordinate(arc.GetCenter()) + radius});
    // Parameters count in lengths of the line, so this is the length of the chord.
    const T between = line.GetLength() * (roots[0] - roots[1]);
    // A line that runs e inside a circle of radius r cuts off a chord whose square is about 8 * r
    // * e. With scale * epsilon as e, a shorter chord can be rounding alone: its roots are
    // dropped, and IntersectTangent decides.
    const bool isReliable =
        solutions == qxOneRoot || (solutions != qxNoRealRoot && solutions != qxNothing &&
                                   (2 * radius + scale * epsilon) * scale * epsilon * 4 <= between * between);
    std::vector<qxTPoint2d<T>> crossings;
    // For a root of 1 the end point is taken as it is, since start + d can round to a neighbouring
    // point.
    if (isReliable)
        for (const T root : roots) crossings.push_back(root == 1 ? line.GetEndPoint() : start + root * d);
    const std::vector<qxTPoint2d<T>> sharedEnds = GetSharedEnds(line, arc);
    SnapToSharedEnds(crossings, sharedEnds);
    for (const qxTPoint2d<T>& point : crossings) {
        const auto onLine = FindParameter(line, point), onArc = FindParameter(arc, point);
        if (onLine && onArc) records.push_back({*onLine, *onArc, point});
    }
    // Reached both when the roots were dropped and when no crossing lies on both elements.
    if (records.empty()) records = IntersectTangent(line, arc);
    // A shared end is a meeting point even where the calculations above found none.
    if (records.empty())
        for (const qxTPoint2d<T>& end : sharedEnds)
            records.push_back({*FindParameter(line, end), *FindParameter(arc, end), end});
    return records;
}

template<class T> Records<T> CalculateIntersections(const qx2dLine<T>& first, const qx2dLine<T>& second) {
    const qxTPoint2d<T> start1 = first.GetStartPoint(), end1 = first.GetEndPoint(),
                        start2 = second.GetStartPoint(), end2 = second.GetEndPoint();
    if (!DoSegmentsIntersect(start1, end1, start2, end2)) return {};
    // A line without length has a cross product of 0 as well, so points also go this way.
    if (Cross(end1 - start1, end2 - start2) == 0) return IntersectCollinear(first, second);

    // The same crossing is estimated twice, once along each segment, so that the two results can
    // check each other.
    T onFirst = CalcSegmentIntersectionParameter(start1, end1, start2, end2),
      onSecond = CalcSegmentIntersectionParameter(start2, end2, start1, end1);
    qxTPoint2d<T> point1 = start1 + onFirst * (end1 - start1), point2 = start2 + onSecond * (end2 - start2);
    if (SquaredDistance(point1, point2) <= qxTraits<T>::Eps2) return {{onFirst, onSecond, point1}};
    // The estimates differ: one that lies on both segments is the better one.
    const bool isOnSecond = qxGeometryEvaluator::IsPointOnGeometry(second, point1, qxTraits<T>::Eps),
               isOnFirst = qxGeometryEvaluator::IsPointOnGeometry(first, point2, qxTraits<T>::Eps);
    // Each point is tested against the segment it was not calculated on. If both pass or both
    // fail, the test can't choose between them, and the refined calculation follows.
    if (isOnFirst != isOnSecond) return {{onFirst, onSecond, isOnFirst ? point2 : point1}};
    Records<T> records;
    CalcRefinedSegmentsIntersection(start1, end1, start2, end2, point1, point2, onFirst, onSecond, records);
    return records;
}

// The template bodies are only in this file, so another scalar type needs a line here and an
// extern one in the header.
QX_LINE_ARC_INTERSECTIONS(, float)
QX_LINE_ARC_INTERSECTIONS(, double)

} // namespace cadcam
