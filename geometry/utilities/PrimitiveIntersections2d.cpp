/*
 * Finds where two plane curves meet, by three routes. Lines, boxes and circles are converted for
 * Wild Magic intersectors, arcs go to AppendIntersectionPoints, and the triangle test is worked
 * out here from crossings, distances and sides. Around these calls stands the handling of what the
 * plain point search does not settle: equal lines, arcs of one circle, and ends of a clipped
 * segment that lie inside a box. The functions share no state, so they can be called in any order.
 */
#include "geometry/contour/IntersectionQueries.h"
#include "geometry/contour/PointLocation.h"
#include "geometry/utilities/PrimitiveIntersections.h"
#include "geometry/utilities/WMConversion.h"

#include <Wm5IntrLine2Line2.h>
#include <Wm5IntrSegment2Box2.h>
#include <Wm5IntrSegment2Circle2.h>

namespace cadcam::WMAdapter {

template<class T>
bool IntersectLines(const qx2dLine<T>& first, const qx2dLine<T>& second, std::vector<qxTPoint2d<T>>& points) {
    const Wm5::Line2<T> line1 = ToLine(first), line2 = ToLine(second);
    Wm5::IntrLine2Line2<T> intersector(line1, line2);
    if (!intersector.Find()) return false;
    // Find also succeeds for two equal lines, which have no single point. Only a quantity of 1
    // gives GetPoint a meaning.
    if (intersector.GetQuantity() == 1) {
        points.push_back(Convert(intersector.GetPoint()));
        return true;
    }
    std::array ends{first.GetStartPoint(), first.GetEndPoint(), second.GetStartPoint(), second.GetEndPoint()};
    // On a vertical line all ends have about the same x, so sorting by x would leave their order
    // to rounding.
    const bool isUpright = std::abs(ends[0].x - ends[1].x) <= qxTraits<T>::Eps;
    // Once sorted, the two middle entries are the inner ends. Lines given by x from 0 to 4 and
    // from 6 to 10 on one axis yield (4 + 6) / 2 = 5.
    std::sort(ends.begin(), ends.end(),
              [=](const auto& a, const auto& b) { return isUpright ? a.y < b.y : a.x < b.x; });
    points.push_back((ends[1] + ends[2]) / T(2));
    return true;
}

template<class T>
bool IntersectArcs(const qx2dArc<T>& first, const qx2dArc<T>& second, std::vector<qxTPoint2d<T>>& points,
                   misc::qxAutoPointer<qx2dArc<T>>& overlap) {
    constexpr T eps = qxTraits<T>::Eps;
    overlap = {};
    points.clear();
    // Arcs whose centres or radii differ by more than Eps lie on different circles and meet in
    // points, so overlap stays empty.
    if (SquaredDistance(first.GetCenter(), second.GetCenter()) > eps * eps ||
        std::abs(first.GetRadius() - second.GetRadius()) > eps)
        return AppendIntersectionPoints(first, second, points);

    // Degrees on the common circle, counter-clockwise from where the first arc begins.
    const auto findLowEnd = [](const qx2dArc<T>& arc) {
        // A negative sweep runs clockwise, so the low end is where it stops: start 90 with sweep
        // -60 covers 30 to 90 and gives 30.
        return arc.GetStartAngle() + std::min(arc.GetSweepAngle(), T(0));
    };
    const T begin = findLowEnd(first), sweep1 = std::abs(first.GetSweepAngle()),
            sweep2 = std::abs(second.GetSweepAngle());
    // Brings an angle into the turn that begins at 0: -30 becomes -30 + 360 = 330.
    const auto wrap = [](T angle) { return angle - 360 * std::floor(angle / 360); };
    const auto share = [&](T low, T high) {
        overlap =
            misc::MakeAuto<qx2dArc<T>>(first.GetCenter(), first.GetRadius(), wrap(begin + low), high - low);
        // An earlier round of the loop below may have left a touching point, and a shared part
        // must come without points.
        points.clear();
        return true;
    };
    const T offset = wrap(findLowEnd(second) - begin);
    if (sweep2 >= 360) return share(0, sweep1);
    // A full circle has no ends to clip against, so the second arc is shared in one piece even
    // where it passes the first arc's beginning.
    if (sweep1 >= 360) return share(offset, offset + sweep2);
    const T smallest = 100 * eps; // degrees; what is shorter is a point
    // The second arc is also tried one turn lower, as it may reach over the first arc's beginning.
    // With the first from 0 to 90 and the second from 350 to 390, offset is 350: the round from
    // -10 shares 0 to 30, which the round from 350 would miss. Two half circles that complete each
    // other touch once in each round and give two points.
    for (const T from : {offset - 360, offset}) {
        const T low = std::max(T(0), from), high = std::min(sweep1, from + sweep2);
        if (high - low > smallest) return share(low, high);
        if (high - low < -smallest) continue;
        const double angle = double(begin + low) * qxTraits<double>::DegToRad;
        points.push_back(first.GetCenter() +
                         first.GetRadius() * qxTPoint2d<T>(T(std::cos(angle)), T(std::sin(angle))));
    }
    return !points.empty();
}

template<class T>
bool IntersectArcSegment(const qx2dArc<T>& arc, const qx2dLine<T>& segment,
                         std::vector<qxTPoint2d<T>>& points) {
    return AppendIntersectionPoints(arc, segment, points);
}

template<class T>
bool IntersectSegmentBox(const qx2dLine<T>& segment, const qx2dBoundingBox<T>& box,
                         std::vector<qxTPoint2d<T>>& points) {
    std::vector<qxTPoint2d<T>> ends; // of the part within the box; one can be an end of the segment
    // False asks for the border instead of the filled box, so a segment wholly inside gives no
    // ends.
    FindPoints(Wm5::IntrSegment2Box2<T>(ToSegment(segment), Convert(box), false), ends);
    // Clipping also returns an end of the segment that lies inside. For a box from 0 to 10 and a
    // segment from (5, 5) to (15, 5), (5, 5) is dropped and (10, 5) stays.
    std::erase_if(ends, [&](const qxTPoint2d<T>& end) {
        return GetPointLocation(end, box, qxTraits<T>::Eps) == qxInside;
    });
    points.insert(points.end(), ends.begin(), ends.end());
    return !ends.empty();
}

template<class T>
bool IntersectSegmentCircle(const geoDef::qxTSegment<T, geoDef::qxTAbstractCoordSystem2d<T>>& segment,
                            const geoDef::qxTCircle<T, geoDef::qxTAbstractCoordSystem2d<T>>& circle,
                            std::vector<mathdef::qxTVector2<T>>& points) {
    const auto getEnd = [&](int corner) {
        return Convert(segment.GetCornerPoint(geoDef::CornerType(corner)));
    };
    std::vector<qxTPoint2d<T>> found;
    FindPoints(
        Wm5::IntrSegment2Circle2<T>({getEnd(1), getEnd(2)}, {Convert(circle.GetCoordSystem()->GetOrigin()),
                                                             circle.GetBaseGeometry().GetRadius()}),
        found);
    points.clear();
    for (const qxTPoint2d<T>& point : found) points.emplace_back(point.x, point.y);
    return !points.empty();
}

template<class T>
bool TestSegmentTriangle(const qxTPoint2d<T>& corner1, const qxTPoint2d<T>& corner2,
                         const qxTPoint2d<T>& corner3, const qxTPoint2d<T>& start, const qxTPoint2d<T>& end,
                         T tolerance) {
    const qxTPoint2d<T> corners[] = {corner1, corner2, corner3, corner1};
    const auto isNear = [&](const qxTPoint2d<T>& point, const qxTPoint2d<T>& a, const qxTPoint2d<T>& b) {
        return qxMinSquaredDistance::SquaredDistancePointToSegment(point, a, b) <= tolerance * tolerance;
    };
    int leftOf = 0, rightOf = 0; // sides that the start lies strictly left or right of
    for (int i = 0; i < 3; ++i) {
        const qxTPoint2d<T>&a = corners[i], &b = corners[i + 1];
        // When two segments do not cross, their least distance is found at an end of one of them.
        // Hence both ends are measured against the side, and the side's first corner against the
        // segment; its second corner has its turn in the next round.
        if (DoSegmentsIntersect(start, end, a, b) || isNear(start, a, b) || isNear(end, a, b) ||
            isNear(a, start, end))
            return true;
        const T side = Cross(b - a, start - a);
        leftOf += side > 0;
        rightOf += side < 0;
    }
    // Here the segment neither crosses nor comes near a side, so it is wholly inside or wholly
    // outside and its start decides. Either count may reach 3, as the corners can run in either
    // direction. For (0, 0), (4, 0), (0, 4) and a start at (1, 1) the sides are 4, 8 and 4, so
    // leftOf is 3.
    return leftOf == 3 || rightOf == 3;
}

// The header only declares these templates, so other sources can link them just for the types
// instantiated here. A new function needs an entry too.
#define QX_INTERSECTIONS_2D(T)                                                                               \
    template bool IntersectLines(const qx2dLine<T>&, const qx2dLine<T>&, std::vector<qxTPoint2d<T>>&);       \
    template bool IntersectArcs(const qx2dArc<T>&, const qx2dArc<T>&, std::vector<qxTPoint2d<T>>&,           \
                                misc::qxAutoPointer<qx2dArc<T>>&);                                           \
    template bool IntersectArcSegment(const qx2dArc<T>&, const qx2dLine<T>&, std::vector<qxTPoint2d<T>>&);   \
    template bool IntersectSegmentBox(const qx2dLine<T>&, const qx2dBoundingBox<T>&,                         \
                                      std::vector<qxTPoint2d<T>>&);                                          \
    template bool IntersectSegmentCircle(const geoDef::qxTSegment<T, geoDef::qxTAbstractCoordSystem2d<T>>&,  \
                                         const geoDef::qxTCircle<T, geoDef::qxTAbstractCoordSystem2d<T>>&,   \
                                         std::vector<mathdef::qxTVector2<T>>&);                              \
    template bool TestSegmentTriangle(const qxTPoint2d<T>&, const qxTPoint2d<T>&, const qxTPoint2d<T>&,      \
                                      const qxTPoint2d<T>&, const qxTPoint2d<T>&, T);
QX_INTERSECTIONS_2D(float)
QX_INTERSECTIONS_2D(double)

} // namespace cadcam::WMAdapter
