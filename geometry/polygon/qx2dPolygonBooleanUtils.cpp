// The compiler doesn't see that Boost.Geometry sets every box before it reads it.
#pragma GCC diagnostic ignored "-Wmaybe-uninitialized"
#define BOOST_ALLOW_DEPRECATED_HEADERS // Boost.Geometry includes some
#include "geometry/polygon/qx2dPolygonBooleanUtils.h"

#include "geometry/contour/SignedArea.h"
#include "geometry/contour/qx2dContourUtils.h"
#include "geometry/contour/qx2dGeometryPolygonizer.h"
#include "geometry/contour/qx2dSelfIntersectionChecker.h"
#include "geometry/joining/qx2dSelfintersectionResolver.h"
#include "geometry/polygon/CloseCorners.h"
#include "geometry/polygon/OverlayOnGrid.h"
#include "geometry/polygon/RestoreArcs.h"
#include "geometry/polygon/ShareCorners.h"
#include "geometry/reduction/RemoveShortSegments.h"
#include "geometry/reduction/qxParallelSegmentsEliminator.h"

#include <boost/exception/diagnostic_information.hpp>
#include <boost/geometry.hpp>
#include <boost/geometry/geometries/polygon.hpp>
#include <boost/geometry/geometries/register/point.hpp>
#include <map>

// The macro specialises traits of Boost.Geometry and so has to stand outside the namespaces below.
// With it Boost reads and writes x and y directly, and rings of these points need no conversion.
BOOST_GEOMETRY_REGISTER_POINT_2D(cadcam::qxTPoint2d<double>, double, cs::cartesian, x, y)

namespace cadcam::qx2dPolygonBooleanUtils {
namespace {

namespace bg = boost::geometry;

// Coordinates of either precision fit in without a change.
using Point = qxTPoint2d<double>;
using Polygon = bg::model::polygon<Point>; // outer rings run clockwise, like those of the sets
using Ring = Polygon::ring_type;
using MultiPolygon = bg::model::multi_polygon<Polygon>;
using Box = qx2dBoundingBox<double>;

// A triangle takes four points, as its first corner is repeated at the end: A, B, C, A. Anything
// shorter runs forth and back at best.
constexpr std::size_t FewestPoints = 4; // of a closed outline that encloses anything

// A flat list of outlines, in which nothing tells an outer one from a hole.
template<class T> using PolyLines = std::vector<qx2dPolyLine<T>>;
// Here the contours are grouped, and each set knows which of its contours are holes.
template<class T> using Sets = std::vector<qx2dMultipleClosedPolyLine<T>>;

// Expects a set with a single contour that is no hole, because every such contour replaces the
// outer ring. Holes are collected in their order.
template<class T> Polygon ToPolygon(const qx2dMultipleClosedPolyLine<T>& set) {
    Polygon polygon;
    for (std::uint64_t i = 0; i < set.GetContoursCount(); ++i) {
        Ring ring;
        for (const auto& point : set.GetContour(i).GetPoints()) ring.push_back(Point(point.x, point.y));
        if (set.IsHole(i))
            polygon.inners().push_back(std::move(ring));
        else
            polygon.outer() = std::move(ring);
    }
    return polygon;
}

// Takes one polygon as well as a whole multi-polygon, since Boost visits the points of both in the
// same way, those of holes included.
template<class Polygons> Box GetBox(const Polygons& polygons) {
    Box box;
    bg::for_each_point(polygons, [&box](const Point& point) { box.Add(point); });
    return box;
}

// The pointers lead into the polygons themselves, so that ShareCorners can change the corners in
// place. They hold only as long as no polygon or hole is added, removed or moved. Each outer ring
// comes right before its own holes.
std::vector<qxClosedRing*> GetRings(MultiPolygon& polygons) {
    std::vector<qxClosedRing*> rings;
    for (Polygon& polygon : polygons) {
        rings.push_back(&polygon.outer());
        for (Ring& hole : polygon.inners()) rings.push_back(&hole);
    }
    return rings;
}

// Compares boxes instead of outlines, so the answer errs to one side: members whose boxes overlap
// count as not apart even if they don't meet, as does one that lies in the hole of another. That
// costs only speed, because Overlay then takes the slower way.
bool AreApart(const MultiPolygon& members) {
    std::vector<Box> boxes;
    for (const Polygon& member : members) {
        const Box box = GetBox(member);
        if (std::any_of(boxes.begin(), boxes.end(),
                        [&box](const Box& other) { return Box::IsOverlapping(box, other, 0); }))
            return false;
        boxes.push_back(box);
    }
    return true;
}

// Calls itself once for the symmetric difference, with the operands swapped. A value beyond the
// four cases would give an empty result, but PerformOperation turns those away before.
MultiPolygon OverlayCrossing(const MultiPolygon& a, const MultiPolygon& b,
                             qx2dBooleanOperationType operation) {
    MultiPolygon result;
    switch (operation) {
    case qxIntersection:
        bg::intersection(a, b, result);
        break;
    case qxDifference:
        bg::difference(a, b, result);
        break;
    case qxSymmetricDifference: {
        // Boost unites both differences, and can lose one, as they touch where the outlines cross.
        bg::difference(a, b, result);
        // What is only in b shares no area with what is only in a, so the parts can simply be
        // appended. Squares from (0,0) to (2,2) and from (1,1) to (3,3) leave two L shapes that
        // meet at (2,1) and (1,2) and stay separate members.
        const MultiPolygon rest = OverlayCrossing(b, a, qxDifference);
        result.insert(result.end(), rest.begin(), rest.end());
        break;
    }
    case qxUnion:
        bg::union_(a, b, result);
        break;
    }
    return result;
}

// A closed outline that passes a corner twice is two there.
template<class T> void CutAtRepeatedCorners(const qx2dPolyLine<T>& outline, PolyLines<T>& loops) {
    // The path holds the corners that no loop has taken yet. For A B C D B E A the second B cuts
    // off B C D B and leaves A B; then E is added, and the last A cuts off A B E A. Inner loops
    // therefore come out before the one around them. Corners only count as repeated if their
    // coordinates are exactly equal.
    std::vector<qxTPoint2d<T>> path;
    std::map<std::pair<T, T>, std::size_t> places; // in the path
    for (const qxTPoint2d<T>& corner : outline.GetPoints()) {
        // For a corner that is known already, try_emplace leaves the stored index alone, and that
        // is where the loop begins.
        const auto [place, isNew] = places.try_emplace({corner.x, corner.y}, path.size());
        if (isNew) {
            path.push_back(corner);
            continue;
        }
        const auto start = path.begin() + std::ptrdiff_t(place->second);
        loops.emplace_back(std::vector(start, path.end())).GetPoints().push_back(corner);
        // The corners that left with the loop have to be forgotten, or a later visit would find an
        // index beyond the end of the path. The repeated corner itself stays in both, as the
        // outline goes on from there.
        for (auto i = start + 1; i != path.end(); ++i) places.erase({i->x, i->y});
        path.erase(start + 1, path.end());
    }
}

// Takes both operands by value because ShareCorners works on their rings through pointers. The
// overlay then gets rings that were matched to each other first, for which it needs the rings of
// both in one list.
MultiPolygon OverlayTouching(MultiPolygon a, MultiPolygon b, qx2dBooleanOperationType operation,
                             double tolerance) {
    const std::vector<qxClosedRing*> ringsOfA = GetRings(a), ringsOfB = GetRings(b);
    std::vector<qxClosedRing*> rings = ringsOfB;
    rings.insert(rings.end(), ringsOfA.begin(), ringsOfA.end());
    ShareCorners(rings, tolerance);

    // Corners of others that are left in a straight side go. Rounding moved them by a cell of the grid.
    const auto withoutNeedlessCorners = [rounding = tolerance / 50](qx2dPolyLine<double>& loop) {
        // The start corner isn't kept either, since the overlay may have begun the loop in the
        // middle of a straight side.
        qxParallelSegmentsEliminator::Eliminate(loop, rounding, false);
        return Ring(loop.GetPoints().begin(), loop.GetPoints().end());
    };
    MultiPolygon result;
    // Each item holds the rings of one polygon, the outer one and its holes. They are cut into
    // loops, and the loop with the smallest signed area moves to the front: clockwise ones count
    // as negative, so of -100, 4 and -0.001 the first is the outer one, although the last runs
    // clockwise too. At least one loop has to come out, as the smallest is swapped without a
    // check.
    for (const std::vector<qxClosedRing>& polygon : OverlayOnGrid(ringsOfA, ringsOfB, operation)) {
        PolyLines<double> loops;
        for (const qxClosedRing& ring : polygon) CutAtRepeatedCorners(qx2dPolyLine<double>(ring), loops);
        // Rounding can turn a thin hole round, but no loop encloses more than the outer one.
        std::iter_swap(loops.begin(), std::ranges::min_element(loops, {}, GetPolygonSignedArea<double>));
        result.emplace_back().outer() = withoutNeedlessCorners(loops.front());
        for (std::size_t i = 1; i < loops.size(); ++i)
            result.back().inners().push_back(withoutNeedlessCorners(loops[i]));
    }
    return result;
}

// Boost.Geometry is several times as fast, but rounds to a ten-millionth of the size, and can take what
// touches there for what lies inside. So it only gets outlines that cross or lie apart.
template<class T> MultiPolygon Overlay(MultiPolygon a, MultiPolygon b, qx2dBooleanOperationType operation) {
    // At least one operand has points here, because PerformOperation returns early when both are
    // empty.
    Box box = GetBox(a);
    box.Add(GetBox(b));
    // The largest absolute coordinate: a box from (-7,2) to (3,5) gives 7. The tolerance follows
    // the size of the outlines, 1.5e-4 for a diagonal of 500, but also their distance from the
    // origin, since small outlines far out have coarser coordinates.
    const double largest = std::max({-box.min.x, -box.min.y, box.max.x, box.max.y}),
                 tolerance = std::max(3e-7 * box.GetDiagonalLength(), qxTraits<T>::Eps / 3 * largest);
    std::vector<qxClosedRing*> rings = GetRings(a);
    for (qxClosedRing* ring : GetRings(b)) rings.push_back(ring);
    constexpr double safety = 10;
    // The cheap box tests come first and spare the corner test if they fail. Corners must stay ten
    // tolerances apart for the fast way, which leaves a margin for its rounding.
    if (AreApart(a) && AreApart(b) && !DoCornersComeClose(rings, safety * tolerance))
        return OverlayCrossing(a, b, operation);
    // The pointers in the list of rings must not be used from here on, as the outlines are handed
    // over.
    return OverlayTouching(std::move(a), std::move(b), operation, tolerance);
}

// Those with points.
template<class T> PolyLines<T> GetClosedOutlines(const PolyLines<T>& polyLines) {
    PolyLines<T> outlines;
    for (const qx2dPolyLine<T>& polyLine : polyLines) {
        // Empty ones are skipped before the closed test, so they are no error.
        if (polyLine.GetPoints().empty()) continue;
        if (!polyLine.IsClosed()) throw misc::qxException(0, "src must be closed poly line.");
        // A finite coordinate isn't enough, its square has to be finite too: 2e19 fits into a
        // float, but 4e38 exceeds its largest value of about 3.4e38.
        for (const qxTPoint2d<T>& point : polyLine.GetPoints())
            if (!std::isfinite(point.Length2()))
                throw misc::qxException(0, "Corners of outlines are too far away, or no numbers.");
        outlines.push_back(polyLine);
    }
    return outlines;
}

// Boost.Geometry takes off what loops enclose that run the other way than their outline. So each loop of an
// outline that crosses itself becomes one of its own.
template<class T> PolyLines<T> SeparateLoops(const PolyLines<T>& outlines) {
    // Tiny sides are left out for the test alone, while the outlines themselves go on unchanged.
    // Both lists are read with the same index, so they have to stay in step.
    const PolyLines<T> withoutTinySides = RemoveNegligibleSegments(outlines);
    PolyLines<T> separate;
    for (std::size_t i = 0; i < outlines.size(); ++i) {
        // A triangle has four points and can't cross itself, so the test starts with five.
        if (withoutTinySides[i].GetPoints().size() > FewestPoints &&
            qx2dSelfIntersectionChecker::HasSelfIntersections(withoutTinySides[i])) {
            PolyLines<T> touching;
            // Each outline is resolved alone, so crossings between different outlines stay for the
            // overlay. A bow tie through (0,0), (2,2), (2,0) and (0,2) crosses itself at (1,1);
            // once that is a corner of both strands, the cut makes two triangles of it.
            qx2dSelfintersectionResolver::ResolveToTouching<qx2dPolyLine<T>>({outlines[i]}, touching);
            for (const qx2dPolyLine<T>& loops : touching) CutAtRepeatedCorners(loops, separate);
        } else {
            separate.push_back(outlines[i]);
        }
    }
    return separate;
}

// Only the contours of a set are used, not its grouping: separating the loops can change their
// number, so they are grouped anew. One set can thus become several members. A part whose outer
// ring has too few points goes together with its holes.
template<class T> MultiPolygon ToMultiPolygon(const Sets<T>& sets) {
    MultiPolygon members;
    for (const auto& set : sets)
        for (const auto& part : qx2dMultipleClosedPolyLine<T>::CreateFromPolyLines(
                 SeparateLoops(GetClosedOutlines(set.GetContours())), 2, false))
            if (Polygon polygon = ToPolygon(part); polygon.outer().size() >= FewestPoints)
                members.push_back(std::move(polygon));
    return members;
}

// Corners can fall together when they are rounded to T: 1.00000001 and 1.00000002 are both 1 as
// float. A triangle that loses a corner this way is left as A B A, three points, and comes back
// empty, which the caller has to check.
template<class T> qx2dPolyLine<T> RingToPolyLine(const Ring& ring) {
    qx2dPolyLine<T> polyLine;
    for (const Point& point : ring) polyLine.AddPointIfDistinct({T(point.x), T(point.y)});
    if (polyLine.GetPoints().size() < 2) return {};
    polyLine.Close(); // its last point may have been left out
    return polyLine.GetPoints().size() < FewestPoints ? qx2dPolyLine<T>() : polyLine;
}

// Each polygon becomes one set. If its outer ring collapses, its holes go as well, whereas a
// collapsed hole goes alone.
template<class T> Sets<T> FromMultiPolygon(const MultiPolygon& polygons) {
    Sets<T> sets;
    for (const Polygon& polygon : polygons) {
        std::vector<qx2dPolyLine<T>> contours{RingToPolyLine<T>(polygon.outer())};
        if (contours.front().GetPoints().empty()) continue;
        for (const Ring& hole : polygon.inners())
            if (auto contour = RingToPolyLine<T>(hole); !contour.GetPoints().empty())
                contours.push_back(std::move(contour));
        // Made after the collapsed holes are gone, so that there is one number per contour left:
        // an outer one with two holes gets 0, 1, 1.
        qxContourIndices inclusionNumbers(contours.size(), 1);
        inclusionNumbers.front() = 0;
        sets.emplace_back(contours, inclusionNumbers);
    }
    return sets;
}

// The number is checked before it is cast, which relies on the union being the last operation. An
// undefined one is thus an error even for empty operands. A single empty operand goes through the
// overlay like any other.
template<class T>
MultiPolygon PerformOperation(const MultiPolygon& a, const MultiPolygon& b, std::uint32_t operation) {
    if (operation > qxUnion) throw misc::qxException(0, "Operation is not defined.");
    if (a.empty() && b.empty()) return {};
    return Overlay<T>(a, b, qx2dBooleanOperationType(operation));
}

// Exceptions of this library pass through unchanged. Without the first handler, a later one would
// replace their message.
template<class T> Sets<T> Combine(const Sets<T>& first, const Sets<T>& second, std::uint32_t operation) {
    try {
        return FromMultiPolygon<T>(
            PerformOperation<T>(ToMultiPolygon(first), ToMultiPolygon(second), operation));
    } catch (const misc::qxException&) {
        throw;
    } catch (const std::exception& error) {
        throw misc::qxException(0, "Exception from boost::geometry: " + boost::diagnostic_information(error));
    } catch (...) {
        throw misc::qxException(0, "Unknown exception from boost.geometry");
    }
}

// Outlines are checked before they are grouped into sets, and outside the handlers of Combine. The
// result is a flat list again, with holes next to outer outlines.
template<class T>
PolyLines<T> CombinePolyLines(const PolyLines<T>& first, const PolyLines<T>& second,
                              std::uint32_t operation) {
    using Set = qx2dMultipleClosedPolyLine<T>;
    return Set::CollectPolyLines(Combine(Set::CreateFromPolyLines(GetClosedOutlines(first), 0, false),
                                         Set::CreateFromPolyLines(GetClosedOutlines(second), 0, false),
                                         operation));
}

} // namespace

// The result is assigned only once it is complete, so it may be the same object as an operand, and
// it keeps its old value if Combine throws.
template<class T>
void BooleanOperation(const Sets<T>& first, const Sets<T>& second, Sets<T>& result, std::uint32_t operation) {
    result = Combine(first, second, operation);
}

template<class T>
void BooleanOperation(const std::vector<qx2dPolyLine<T>>& first, const std::vector<qx2dPolyLine<T>>& second,
                      std::vector<qx2dPolyLine<T>>& result, std::uint32_t operation) {
    result = CombinePolyLines(first, second, operation);
}

// Arcs are replaced by chords within the tolerance, combined as polylines, and looked for again in
// the outcome. The same tolerance serves both ways.
template<class T>
void BooleanOperation(const std::vector<qx2dContour<T>>& first, const std::vector<qx2dContour<T>>& second,
                      std::vector<qx2dContour<T>>& result, std::uint32_t operation, T tolerance) {
    using Polygonizer = qx2dGeometryPolygonizer<T>;
    const auto polyLines = CombinePolyLines(Polygonizer::Polygonize(first, tolerance),
                                            Polygonizer::Polygonize(second, tolerance), operation);
    // One contour serves as a container for the arcs of both operands. They come from the contours
    // as given, because the polygonized ones have none left.
    std::vector<qx2dContour<T>> arcs(1);
    for (const auto* contours : {&second, &first})
        for (const auto& arc : qx2dContourUtils::CollectArcs(*contours)) arcs[0].AddGeometry(arc);
    result = qx2dContourUtils::RestoreArcs(std::vector<qx2dContour<T>>(polyLines.begin(), polyLines.end()),
                                           arcs, tolerance);
}

// The templates are defined in this source file, so other sources can only link the precisions
// instantiated here.
#define QX_PRECISION(T)                                                                                      \
    template void BooleanOperation(const Sets<T>&, const Sets<T>&, Sets<T>&, std::uint32_t);                 \
    template void BooleanOperation(const std::vector<qx2dPolyLine<T>>&, const std::vector<qx2dPolyLine<T>>&, \
                                   std::vector<qx2dPolyLine<T>>&, std::uint32_t);                            \
    template void BooleanOperation(const std::vector<qx2dContour<T>>&, const std::vector<qx2dContour<T>>&,   \
                                   std::vector<qx2dContour<T>>&, std::uint32_t, T);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam::qx2dPolygonBooleanUtils
