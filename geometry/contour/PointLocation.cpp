/*
 * Tells whether a point lies outside, inside or on the boundary of closed outlines by counting
 * what a ray to the right meets: an odd count is inside, and a touch within the tolerance
 * outweighs it. Polylines are walked segment by segment. Contours are cut at their y extrema
 * first, and their elements go to RightRayIntersectionChecker, one by one from a list or through a
 * tree's traversal. The checker adds to two counters of its caller, which have to be zeroed
 * before, and ToLocation turns them into the answer. Boxes need no ray, just comparisons.
 */
#include "geometry/contour/PointLocation.h"

#include "geometry/contour/ArcOrLineVisitors.h"
#include "geometry/contour/SplitAtYExtrema.h"
#include "geometry/contour/qxMinSquaredDistance.h"
#include "geometry/core/qxGeometryUtils.h"
#include "misc/src/AngleFunctions.h"

namespace cadcam {
namespace {

// Segments belong to the ray's height half open, their upper ends included, so that a corner counts once
// where the outline passes the ray and twice or never where it turns back.
template<class T>
bool CrossesToTheRight(const qxTPoint2d<T>& p, const qxTPoint2d<T>& a, const qxTPoint2d<T>& b) {
    // With p at height 1, an outline through (2,0), (2,1) and (2,2) counts once: the first segment
    // has its upper end at that height, and the second fails the strict test of its lower end. A
    // peak at (2,1) counts for both its segments, a valley for neither.
    const qxTPoint2d<T>&upper = a.y > b.y ? a : b, &lower = a.y > b.y ? b : a;
    if (upper.y == p.y) return upper.x > p.x;
    if (!(upper.y > p.y && lower.y < p.y)) return false;
    return a.x + (b.x - a.x) * ((p.y - a.y) / (b.y - a.y)) >= p.x;
}

template<class T>
std::int32_t GetPointLocationCalculate(const qxTPoint2d<T>& p, const qx2dPolyLine<T>& polygon, T tolerance) {
    if (!polygon.IsClosed())
        throw misc::qxException(0, u"`anonymous-namespace'::GetPointLocationCalculate: Open polylines not "
                                   u"supported");
    const auto& points = polygon.GetPoints();
    const T tolerance2 = tolerance * tolerance;
    // A single point has no segments for the loop; it can be touched but encloses nothing.
    if (points.size() == 1) return tolerance2 >= SquaredDistance(p, points[0]) ? qxOnBoundary : qxOutside;
    int crossings = 0;
    for (std::size_t i = 1; i < points.size(); ++i) {
        const qxTPoint2d<T>&a = points[i - 1], &b = points[i];
        if ((a.y < p.y - tolerance && b.y < p.y - tolerance) ||
            (a.y > p.y + tolerance && b.y > p.y + tolerance))
            continue;
        // A nearly level segment is judged by its x range, widened by the tolerance, without
        // computing a distance.
        if (std::abs(a.y - b.y) <= tolerance) {
            if (p.x + tolerance >= std::min(a.x, b.x) && std::max(a.x, b.x) + tolerance >= p.x)
                return qxOnBoundary;
            // CrossesToTheRight would take the end of a level segment at the ray's height for a
            // crossing, although the neighbours already settle the parity there.
            if (a.y == b.y) continue;
        } else if (tolerance2 >= qxMinSquaredDistance::SquaredDistancePointToSegment(p, a, b)) {
            return qxOnBoundary;
        }
        crossings += CrossesToTheRight(p, a, b);
    }
    // The parity is the enum value itself: 3 crossings give 1, qxInside, and 2 give 0, qxOutside.
    return crossings & 1;
}

// The x at which an element that neither turns nor bulges meets the height of the point.
template<class T> class RightRayIntersectionCalculatorVisitor : public qx2dTraits<T>::Visitor {
public:
    explicit RightRayIntersectionCalculatorVisitor(const qxTPoint2d<T>& p)
        : qx2dTraits<T>::Visitor(ThrowNotImplemented), mPoint(p) {}
    using qx2dTraits<T>::Visitor::Visit;
    // Solves the endless line through both ends, so a level line would divide by zero and a height
    // beyond the ends still yields an x. Count rules out both before it asks.
    void Visit(const qx2dLine<T>& line) override {
        const qxTPoint2d<T>&a = line.GetStartPoint(), &b = line.GetEndPoint();
        x = (mPoint.y - a.y) * (b.x - a.x) / (b.y - a.y) + a.x;
    }
    // The circle has two points at this height, half a chord left and right of the centre. An arc
    // without a y extremum between its ends stays on one side, and the angle at its middle tells
    // which. With radius 5 and a height of 3 above the centre, half is 4: an arc from 0 to 90
    // degrees has its middle at 45 and gets the centre's x + 4, one from 90 to 180 has it at 135
    // and gets x - 4.
    void Visit(const qx2dArc<T>& arc) override {
        const T height = mPoint.y - arc.GetCenter().y, radius = arc.GetRadius();
        // Rounding may put the height slightly beyond the radius, and the root of a negative
        // number would be NaN.
        const T half = std::sqrt(std::max(T(0), radius * radius - height * height));
        T middle = arc.GetStartAngle() + arc.GetSweepAngle() / 2;
        misc::WrapAngle360(middle);
        x = arc.GetCenter().x + (middle < 90 || middle > 270 ? half : -half);
    }

    T x = 0;

private:
    const qxTPoint2d<T>& mPoint;
};

// Sorts elements into touched, crossed by the ray and neither. It compares their end points with
// the point, so an element must not reach beyond the box these span. For a plain list the caller
// calls Count itself, and the box goes unused.
template<class T, class Tree>
class RightRayIntersectionChecker : public Tree::qxBoundingBoxTreeTraverserFunctor {
public:
    // The strip runs to the right for the ray, but starts left of the point, since an element just
    // left of it may still be touched.
    RightRayIntersectionChecker(const qxTPoint2d<T>& point, T tolerance, std::uint64_t& crossings,
                                std::uint64_t& touches)
        : mPoint(point), mTolerance(tolerance),
          mBox({point.x - 2 * tolerance, point.y - tolerance}, {qxTraits<T>::Huge, point.y + tolerance}),
          mCrossings(crossings), mTouches(touches) {}

    const qx2dBoundingBox<T>& GetBox() const override { return mBox; }
    void Process(typename Tree::Reached& element) override { Count(element); }
    void Count(const qx2dGeometry<T>& element) {
        constexpr T eps = qxTraits<T>::Eps;
        const qxTPoint2d<T>&p = mPoint, &s = element.GetStartPoint(), &e = element.GetEndPoint();
        const T minX = std::min(s.x, e.x), maxX = std::max(s.x, e.x);
        const T lower = std::min(s.y, e.y), upper = std::max(s.y, e.y);
        // Exact comparison finds a level element through the point even with a tolerance of 0,
        // whatever the rounding of a distance.
        const bool isOnLevelElement = p.y == lower && p.y == upper && minX <= p.x && p.x <= maxX;
        if (isOnLevelElement || IsTouching(element, lower, upper)) {
            ++mTouches;
            return;
        }
        // The half open rule of CrossesToTheRight, which also drops level elements, as their lower
        // and upper are equal. An element that begins right of the point is a crossing without
        // computing where. Otherwise the intersection decides: a line from (0,0) to (4,4) meets
        // the height of the point (1,2) at x = 2, a crossing.
        if (!(lower < p.y && p.y <= upper) || p.x - eps > maxX) return;
        // The point doesn't touch the element, so a tolerance could only miss one that lies just beyond it.
        mCrossings += minX - eps > p.x || CrossesRightRay(p, element, T(0));
    }

private:
    // Comparing heights first spares the distance for elements out of reach.
    bool IsTouching(const qx2dGeometry<T>& element, T lower, T upper) const {
        if (!(lower - mTolerance <= mPoint.y && mPoint.y <= upper + mTolerance)) return false;
        return mTolerance >=
               std::sqrt(std::max(T(0), qxMinSquaredDistance::CalculateToGeometry(mPoint, element)));
    }

    const qxTPoint2d<T> mPoint;
    T mTolerance;
    qx2dBoundingBox<T> mBox;
    // Owned by the caller; the checker adds to them and doesn't reset them.
    std::uint64_t &mCrossings, &mTouches;
};

// One touch decides, whatever the crossings: 3 crossings with 1 touch are qxOnBoundary, 3 without
// are qxInside.
std::int32_t ToLocation(std::uint64_t crossings, std::uint64_t touches) {
    return touches > 0 ? qxOnBoundary : std::int32_t(crossings & 1);
}

template<class T, class Tree>
void CountInTree(const qxTPoint2d<T>& point, const Tree& tree, T tolerance, std::uint64_t& crossings,
                 std::uint64_t& touches) {
    crossings = touches = 0;
    RightRayIntersectionChecker<T, Tree> checker(point, tolerance, crossings, touches);
    tree.Traverse(Tree::Root, checker);
}

// The tree type is named just to give the checker its base class; no tree is built.
template<class T, template<class> class Ptr>
void CountRightRayIntersectionCalculate(const qxTPoint2d<T>& point,
                                        const std::vector<Ptr<qx2dGeometry<T>>>& elements, T tolerance,
                                        std::uint64_t& crossings, std::uint64_t& touches) {
    // The checker reads ranges off the end points, so an arc bulging beyond them would be
    // miscounted silently.
    if (!qxGeometryUtils::AllBoundingBoxesSpannedByEndPoints(elements))
        throw misc::qxException(0,
                                u"`anonymous-namespace'::CountRightRayIntersectionCalculate: Bad input "
                                u"geomteries. Extremum points of every geometry must be in the endpoints.");
    crossings = touches = 0;
    RightRayIntersectionChecker<T, qx2dGeometryTree<T, Ptr>> checker(point, tolerance, crossings, touches);
    for (const auto& element : elements) checker.Count(*element);
}

} // namespace

// Doesn't ask whether the element reaches the point's height, so callers have to check that first,
// as Count does.
template<class T>
bool CrossesRightRay(const qxTPoint2d<T>& point, const qx2dGeometry<T>& element, T tolerance) {
    RightRayIntersectionCalculatorVisitor<T> visitor(point);
    element.AcceptVisitor(visitor);
    return visitor.x > point.x + tolerance;
}

template<class T>
std::int32_t GetPointLocation(const qxTPoint2d<T>& point, const qx2dPolyLine<T>& polygon, T tolerance) {
    return GetPointLocationCalculate(point, polygon, tolerance);
}

template<class T>
std::int32_t GetPointLocation(const qxTPoint2d<T>& point, const std::vector<qx2dPolyLine<T>>& polygons,
                              T tolerance) {
    std::int32_t around = 0;
    for (const qx2dPolyLine<T>& polygon : polygons) {
        const std::int32_t location = GetPointLocationCalculate(point, polygon, tolerance);
        // The boundary of one outline settles it, even inside another. Later outlines aren't
        // looked at, so an open one among them doesn't throw.
        if (location == qxOnBoundary) return location;
        around += location;
    }
    // A point in a square and in its hole gives 1 + 1 = 2, even and so outside. No outlines give
    // 0, outside too.
    return around & 1;
}

template<class T>
std::int32_t GetPointLocation(const qxTPoint2d<T>& point, const qx2dPolyLineSegmentsTree<T>& polygons,
                              T tolerance) {
    return GetPointLocation(point, polygons.GetTree(), tolerance);
}
template<class T>
std::int32_t GetPointLocation(const qxTPoint2d<T>& point, const qx2dLinesTree<T>& segments, T tolerance) {
    std::uint64_t crossings, touches;
    CountRightRayIntersections(point, segments, tolerance, crossings, touches);
    return ToLocation(crossings, touches);
}

template<class T>
std::int32_t GetPointLocation(const qxTPoint2d<T>& point, const qx2dContour<T>& contour, T tolerance) {
    return GetPointLocation(point, std::vector<qx2dContour<T>>{contour}, tolerance);
}

// The elements of outlines and holes go into one list, since a single parity over all of them
// leaves holes outside.
template<class T>
std::int32_t GetPointLocation(const qxTPoint2d<T>& point, const std::vector<qx2dContour<T>>& contours,
                              T tolerance) {
    std::vector<misc::qxAutoPointer<qx2dGeometry<T>>> elements;
    for (const qx2dContour<T>& contour : contours) {
        const qx2dContour<T> split = SplitContourAtYExtrema(contour);
        elements.insert(elements.end(), split.GetElements().begin(), split.GetElements().end());
    }
    return GetPointLocation(point, elements, tolerance);
}

template<class T, template<class> class Ptr>
std::int32_t GetPointLocation(const qxTPoint2d<T>& point, const std::vector<Ptr<qx2dGeometry<T>>>& elements,
                              T tolerance) {
    std::uint64_t crossings, touches;
    CountRightRayIntersectionCalculate<T, Ptr>(point, elements, tolerance, crossings, touches);
    return ToLocation(crossings, touches);
}

template<class T, template<class> class Ptr>
void CountRightRayIntersections(const qxTPoint2d<T>& point, const qx2dGeometryTree<T, Ptr>& elements,
                                T tolerance, std::uint64_t& crossings, std::uint64_t& touches) {
    CountInTree(point, elements, tolerance, crossings, touches);
}
template<class T>
void CountRightRayIntersections(const qxTPoint2d<T>& point, const qx2dLinesTree<T>& segments, T tolerance,
                                std::uint64_t& crossings, std::uint64_t& touches) {
    CountInTree(point, segments, tolerance, crossings, touches);
}

template<class T, template<class> class Ptr>
std::int32_t GetPointLocation(const qxTPoint2d<T>& point, const qx2dGeometryTree<T, Ptr>& elements,
                              T tolerance) {
    std::uint64_t crossings, touches;
    CountRightRayIntersections<T, Ptr>(point, elements, tolerance, crossings, touches);
    return ToLocation(crossings, touches);
}

// Beyond a side by more than t is outside, deeper than t from all sides is inside, and the rest is
// boundary. In a box from 0 to 10 with t = 1, x = 11 is still boundary. A box no wider than 2 t
// has no inside.
template<class T> std::int32_t GetPointLocation(const qxTPoint2d<T>& p, const qx2dBoundingBox<T>& box, T t) {
    if (box.min.x - t > p.x || p.x - t > box.max.x || box.min.y - t > p.y || p.y - t > box.max.y)
        return qxOutside;
    const bool isInside =
        p.x - t > box.min.x && box.max.x - t > p.x && p.y - t > box.min.y && box.max.y - t > p.y;
    return isInside ? qxInside : qxOnBoundary;
}

// Outside in the plane or in z is outside. A z within t of the bottom or top turns even an inside
// of the plane into boundary.
template<class T> std::int32_t GetPointLocation(const qxTPoint3d<T>& p, const qx3dBoundingBox<T>& box, T t) {
    const std::int32_t flat = GetPointLocation(
        qxTPoint2d<T>(p.x, p.y), qx2dBoundingBox<T>({box.min.x, box.min.y}, {box.max.x, box.max.y}), t);
    if (flat == qxOutside || box.min.z - t > p.z || p.z - t > box.max.z) return qxOutside;
    return p.z - t > box.min.z && box.max.z - t > p.z ? flat : qxOnBoundary;
}

#define QX_POINTER(T, Ptr)                                                                                   \
    template std::int32_t GetPointLocation<T, Ptr>(const qxTPoint2d<T>&,                                     \
                                                   const std::vector<Ptr<qx2dGeometry<T>>>&, T);             \
    template std::int32_t GetPointLocation<T, Ptr>(const qxTPoint2d<T>&, const qx2dGeometryTree<T, Ptr>&,    \
                                                   T);                                                       \
    template void CountRightRayIntersections<T, Ptr>(const qxTPoint2d<T>&, const qx2dGeometryTree<T, Ptr>&,  \
                                                     T, std::uint64_t&, std::uint64_t&);
// The templates are defined in this source file, so others can link just what is instantiated
// here. Another pointer type needs its own QX_POINTER line.
#define QX_PRECISION(T)                                                                                      \
    QX_POINTER(T, misc::qxAutoPointer)                                                                       \
    QX_POINTER(T, boost::shared_ptr)                                                                         \
    template std::int32_t GetPointLocation(const qxTPoint2d<T>&, const qx2dPolyLine<T>&, T);                 \
    template std::int32_t GetPointLocation(const qxTPoint2d<T>&, const std::vector<qx2dPolyLine<T>>&, T);    \
    template std::int32_t GetPointLocation(const qxTPoint2d<T>&, const qx2dPolyLineSegmentsTree<T>&, T);     \
    template std::int32_t GetPointLocation(const qxTPoint2d<T>&, const qx2dLinesTree<T>&, T);                \
    template void CountRightRayIntersections(const qxTPoint2d<T>&, const qx2dLinesTree<T>&, T,               \
                                             std::uint64_t&, std::uint64_t&);                                \
    template std::int32_t GetPointLocation(const qxTPoint2d<T>&, const qx2dContour<T>&, T);                  \
    template std::int32_t GetPointLocation(const qxTPoint2d<T>&, const std::vector<qx2dContour<T>>&, T);     \
    template std::int32_t GetPointLocation(const qxTPoint2d<T>&, const qx2dBoundingBox<T>&, T);              \
    template std::int32_t GetPointLocation(const qxTPoint3d<T>&, const qx3dBoundingBox<T>&, T);              \
    template bool CrossesRightRay(const qxTPoint2d<T>&, const qx2dGeometry<T>&, T);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam
