/*
 * Combines two sets of rings by moving them onto an integer grid, where Boost.Polygon does the
 * Boolean operation without rounding. One grid serves both sets: it is sized from all corners,
 * takes in the rings and remembers which corner went to which grid point. The resulting outlines
 * go back through the same grid, which restores known corners and calculates only new ones.
 */
#include "geometry/polygon/OverlayOnGrid.h"

#include "geometry/core/qxBoundingBox.h"

#include <algorithm>
#include <cmath>
#include <map>

// A host may have a Boost.Polygon that compares in fewer digits. Neither may use the other's functions.
#pragma GCC visibility push(hidden)
#include <boost/polygon/polygon.hpp>
#pragma GCC visibility pop

// In which Boost.Polygon compares the heights of sides. With coordinates of 29 bits, heights that differ can
// have 87 bits in common; taken for equal, they cost whole polygons or a crash.
template<> struct boost::polygon::high_precision_type<int> { using type = __float128; };

namespace cadcam {
namespace {

namespace bp = boost::polygon;
using Point = qxTPoint2d<double>;
using Box = qx2dBoundingBox<double>;
using GridPoint = bp::point_data<int>;
using GridSet = bp::polygon_set_data<int>;

// The longer side of the box spans at least 2^28 and less than 2^29 cells. For a length of 100,
// ilogb gives 6 and the cell is 2^-22, so the side takes 419430400 cells. The length must be above
// zero, which OverlayOnGrid checks beforehand.
class Grid {
public:
    // Products of two differences of coordinates fit into 64 bits.
    explicit Grid(const Box& box)
        : mOrigin(box.min),
          mCell(std::exp2(std::ilogb(std::max(box.max.x - box.min.x, box.max.y - box.min.y)) - 28)) {}

    GridSet Add(const std::vector<qxClosedRing*>& rings) {
        GridSet set;
        std::vector<GridPoint> points;
        for (const qxClosedRing* ring : rings) {
            points.clear();
            for (const Point& corner : *ring) {
                const Point place = (corner - mOrigin) / mCell;
                points.emplace_back(int(std::lround(place.x)), int(std::lround(place.y)));
                // The first corner on a grid point stays. Corners of both sets that round to the
                // same point therefore come back as one and the same corner.
                mCorners.try_emplace(points.back(), corner);
            }
            // Every ring is declared clockwise, whatever its direction. One that runs the other
            // way thus counts negatively and cuts its area out.
            set.insert_vertex_sequence(points.begin(), points.end(), bp::CLOCKWISE, false);
        }
        return set;
    }

    // Corners come back unchanged.
    Point GetPoint(const GridPoint& point) const {
        const auto corner = mCorners.find(point);
        return corner != mCorners.end() ? corner->second : mOrigin + mCell * Point(point.x(), point.y());
    }

private:
    Point mOrigin;
    double mCell;
    std::map<GridPoint, Point> mCorners;
};

// Boost.Polygon's run the other way.
template<class Outline> qxClosedRing GetRing(const Outline& outline, const Grid& grid) {
    qxClosedRing ring;
    for (const GridPoint& point : outline) ring.push_back(grid.GetPoint(point));
    std::ranges::reverse(ring);
    return ring;
}

GridSet Combine(const GridSet& a, const GridSet& b,
                qx2dPolygonBooleanUtils::qx2dBooleanOperationType operation) {
    using bp::operators::operator*, bp::operators::operator-, bp::operators::operator^,
        bp::operators::operator+;
    // The operators live in a namespace of their own, where they aren't found without the using
    // declarations. Operations not named here are treated as a union.
    switch (operation) {
    case qx2dPolygonBooleanUtils::qxIntersection:
        return a * b;
    case qx2dPolygonBooleanUtils::qxDifference:
        return a - b;
    case qx2dPolygonBooleanUtils::qxSymmetricDifference:
        return a ^ b;
    default:
        return a + b;
    }
}

} // namespace

std::vector<std::vector<qxClosedRing>>
OverlayOnGrid(const std::vector<qxClosedRing*>& first, const std::vector<qxClosedRing*>& second,
              qx2dPolygonBooleanUtils::qx2dBooleanOperationType operation) {
    Box box;
    for (const auto& rings : {first, second})
        for (const qxClosedRing* ring : rings)
            for (const Point& corner : *ring) box.Add(corner);
    // Corners without width or height enclose nothing, and would leave the grid without a usable
    // cell size.
    if (!(box.max.x > box.min.x && box.max.y > box.min.y)) return {};

    Grid grid(box);
    // Both sets must be added before any ring is read back, since GetPoint looks corners up in
    // what Add recorded.
    const GridSet a = grid.Add(first), b = grid.Add(second);
    std::vector<bp::polygon_with_holes_data<int>> outlines;
    Combine(a, b, operation).get(outlines);

    std::vector<std::vector<qxClosedRing>> polygons;
    for (const auto& outline : outlines) {
        std::vector<qxClosedRing>& polygon = polygons.emplace_back();
        polygon.push_back(GetRing(outline, grid));
        for (auto hole = outline.begin_holes(); hole != outline.end_holes(); ++hole)
            polygon.push_back(GetRing(*hole, grid));
    }
    return polygons;
}

} // namespace cadcam
