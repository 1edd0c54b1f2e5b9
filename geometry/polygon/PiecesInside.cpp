/*
 * Tells whether some piece of a line, arc, polyline or contour lies inside or outside a region.
 * Each element is cut where it meets the region's boundary; between two cuts it can't change
 * sides, so the middle of a piece speaks for all of it. The search ends at the first piece with
 * the wanted location. Regions can be a polyline, several of them, a tree of their segments or a
 * contour, and most public functions only choose a location or a route to the same search.
 */
#include "geometry/polygon/PiecesInside.h"

#include "geometry/contour/ArcOrLineVisitors.h"
#include "geometry/contour/IntersectionQueries.h"
#include "geometry/contour/Overlaps.h"
#include "geometry/contour/PolyLineIntersections.h"
#include "geometry/contour/SplitAtYExtrema.h"
#include "geometry/contour/TouchingNodes.h"
#include "geometry/contour/TreeIntersections.h"
#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/contour/qxScaleCalculator.h"

#include <algorithm>
#include <cmath>

namespace cadcam {
namespace {

// The middle of each piece between two cuts tells where the piece lies.
template<class T, class GetPoint, class Locate>
bool FindPiece(std::vector<T> cuts, const GetPoint& getPoint, const Locate& locate, qxPointLocation location,
               T& pieceStart) {
    // NaN has no place in an order, so std::sort would have undefined behavior with it.
    if (std::any_of(cuts.begin(), cuts.end(), [](T cut) { return std::isnan(cut); }))
        throw misc::qxException(0, u"`anonymous-namespace'::IsSomeOfDisjointSegmentsIn: Intersection "
                                   u"parameters must be sorted!");
    // The ends of the element close the first and last piece. Without any cuts, the whole element
    // is a single piece, judged at 0.5.
    cuts.insert(cuts.end(), {T(0), T(1)});
    std::sort(cuts.begin(), cuts.end());
    for (std::size_t i = 1; i < cuts.size(); ++i) {
        // Cuts 0.6 and 0.2 become 0, 0.2, 0.6, 1, with middles 0.1, 0.4 and 0.8. If only the
        // middle at 0.4 matches, pieceStart becomes 0.2. When nothing matches, pieceStart keeps
        // its old value, so it may only be read after a result of true.
        if (locate(getPoint((cuts[i - 1] + cuts[i]) / 2)) != location) continue;
        pieceStart = cuts[i - 1];
        return true;
    }
    return false;
}

template<class T> qx2dBoundingBox<T> GetBox(const qx2dPolyLine<T>& polyLine) {
    return polyLine.GetBoundingBox();
}
template<class T> qx2dBoundingBox<T> GetBox(const std::vector<qx2dPolyLine<T>>& polyLines) {
    return GetPolyLinesBoundingBox(polyLines);
}
template<class T> qx2dBoundingBox<T> GetBox(const qx2dPolyLineSegmentsTree<T>& segments) {
    return segments.GetTree().GetBoundingBox();
}

// Rounding moves the middle of a piece that runs along the boundary by a part of the coordinates of either.
template<class Region, class T> auto LocateInPolyLines(const Region& region, const qx2dGeometry<T>& element) {
    constexpr T eps = qxTraits<T>::Eps;
    T scale = qxScaleCalculator::Calculate(element);
    // The region's coordinates count as well as the element's, because a short element near the
    // origin may be compared with a far larger region. An empty region has no box to read.
    if (const qx2dBoundingBox<T> box = GetBox(region); box.IsInitialized())
        scale = std::max({scale, -box.min.x, -box.min.y, box.max.x, box.max.y});
    // At a scale of 5 the lower bound of 10 Eps holds, at 1000 the tolerance is 1000 Eps. The
    // result refers to the region and mustn't outlive it.
    return [&region, tolerance = std::max(10 * eps, eps * scale)](const qxTPoint2d<T>& point) {
        return GetPointLocation(point, region, tolerance);
    };
}

template<class T, class Region>
bool IsSomeOfGeometryPiecesIn(const qx2dGeometry<T>& element, const Region& region, qxPointLocation location,
                              T& pieceStart) {
    std::vector<T> cuts;
    // Here only the intersections make cuts. Straight segments take another route, which adds the
    // corners of the region that they touch.
    AppendIntersectionParameters(element, region, cuts);
    return FindPiece(
        cuts, [&](T parameter) { return qxGeometryEvaluator::GetPointFromParameter(element, parameter); },
        LocateInPolyLines(region, element), location, pieceStart);
}

template<class T>
bool IsSomeOfArcPiecesIn(const qx2dGeometry<T>& arc, const std::vector<qx2dPolyLine<T>>& polyLines,
                         qxPointLocation location) {
    std::vector<T> contacts;
    for (const qx2dPolyLine<T>& polyLine : polyLines)
        if (AppendIntersectionParameters(arc, polyLine, contacts)) return true;
    const qxTPoint2d<T> middle = qxGeometryEvaluator::GetPointFromParameter(arc, T(0.5));
    return LocateInPolyLines(polyLines, arc)(middle) == location;
}

template<class T, class Region>
bool IsSomeOfPiecesIn(const qx2dGeometry<T>& lineOrArc, const Region& region, qxPointLocation location,
                      T& pieceStart) {
    // The visitor sorts out lines, which need only their two end points. Everything else is
    // handled as a curve, by a route that depends on the type of the region.
    qx2dArcOrLineConstVisitor<T> kind;
    lineOrArc.AcceptVisitor(kind);
    if (kind.line)
        return IsSomeOfDisjointSegmentsIn(lineOrArc.GetStartPoint(), lineOrArc.GetEndPoint(), region,
                                          location, pieceStart);
    if constexpr (std::is_same_v<Region, std::vector<qx2dPolyLine<T>>>)
        return IsSomeOfArcPiecesIn(lineOrArc, region, location);
    else
        return IsSomeOfGeometryPiecesIn(lineOrArc, region, location, pieceStart);
}

template<class T, class Region>
bool IsSomeOfSegmentsOfPolyLineIn(const qx2dPolyLine<T>& polyLine, const Region& region,
                                  qxPointLocation location) {
    const auto& points = polyLine.GetPoints();
    T pieceStart;
    // Takes each pair of neighboring points as a segment. Fewer than two points make no segment,
    // so the answer is false.
    for (std::size_t i = 1; i < points.size(); ++i) {
        if (IsSomeOfDisjointSegmentsIn(points[i - 1], points[i], region, location, pieceStart)) return true;
        // Often the first side tells. Otherwise fine curves would take seconds without a tree.
        if constexpr (std::is_same_v<Region, qx2dPolyLine<T>>) {
            constexpr std::size_t fewestPoints = 50;
            // Reached only once the first segment has given no match. Both polylines need 50
            // points before a tree is worth building: two of 1000 points would otherwise mean
            // about a million pairs of segments. The call with the tree starts over at the first
            // segment and can't come back here, since its region is of another type.
            if (i == 1 && std::min(points.size(), region.GetPoints().size()) >= fewestPoints)
                return IsSomeOfSegmentsOfPolyLineIn(polyLine, qx2dPolyLineSegmentsTree<T>({region}),
                                                    location);
        }
    }
    return false;
}

} // namespace

template<class T, class Region>
bool IsSomeOfDisjointSegmentsIn(const qxTPoint2d<T>& start, const qxTPoint2d<T>& end, const Region& region,
                                qxPointLocation location, T& pieceStart) {
    // The line serves to find the intersections and the scale; the points themselves are
    // calculated from start and end. From (0, 0) to (10, 0) through a square that reaches from x =
    // 2 to x = 6, the cuts are 0.2 and 0.6. The middles lie at x = 1, 4 and 8, so a search for
    // qxInside sets pieceStart to 0.2.
    const qx2dLine<T> line(start, end);
    std::vector<T> cuts;
    AppendIntersectionParameters(line, region, cuts);
    // Corners of the region that touch the segment are cuts too. A segment can run along a side
    // and leave it at a corner, and its parts then lie differently, so one middle mustn't speak
    // for both.
    CollectTouchingNodeParameters(start, end, region, cuts);
    return FindPiece(
        cuts, [&](T parameter) { return start + (end - start) * parameter; },
        LocateInPolyLines<Region, T>(region, line), location, pieceStart);
}

template<class T, class Region>
bool IsSomeOfPolyLineSegmentsIn(const qx2dPolyLine<T>& polyLine, const Region& region) {
    // True as soon as one piece lies inside. A false result doesn't mean that the polyline is
    // outside, since it may also run along the boundary.
    return IsSomeOfSegmentsOfPolyLineIn(polyLine, region, qxInside);
}
template<class T, class Region>
bool IsSomeOfPolyLineSegmentsOut(const qx2dPolyLine<T>& polyLine, const Region& region) {
    // IsPolygonInsidePolygon relies on this: if no piece is outside, the polyline is within the
    // region, touching allowed.
    return IsSomeOfSegmentsOfPolyLineIn(polyLine, region, qxOutside);
}

template<class T, class Region>
bool IsSomeOfSegmentsIn(const qx2dGeometry<T>& lineOrArc, const Region& region) {
    // Needed by the shared search but of no interest to the caller.
    T pieceStart;
    return IsSomeOfPiecesIn(lineOrArc, region, qxInside, pieceStart);
}

template<class T, class Region>
bool IsSomeOfContourPiecesIn(const qx2dContour<T>& contour, const Region& region, qxPointLocation location) {
    const auto& elements = contour.GetElements();
    T pieceStart;
    // Stops at the first element with a matching piece. A contour without elements gives false.
    return std::any_of(elements.begin(), elements.end(), [&](const auto& element) {
        return IsSomeOfPiecesIn<T>(*element, region, location, pieceStart);
    });
}

template<class T>
bool HasPieceWithLocation(const qx2dContour<T>& contour, const qx2dContour<T>& outline,
                          qxPointLocation location) {
    // The split outline serves only to locate points, through a tree that is built once for all
    // elements. The cuts are taken from the outline as it was passed in.
    const qx2dContour<T> split = SplitContourAtYExtrema(outline);
    const qx2dGeometryTree<T, misc::qxAutoPointer> tree(
        {split.GetElements().begin(), split.GetElements().end()});
    // In contrast to LocateInPolyLines, the tolerance follows the scale of the outline alone and
    // has no lower bound.
    const T tolerance = qxScaleCalculator::Calculate<T>(outline) * qxTraits<T>::Eps;
    const auto locate = [&](const qxTPoint2d<T>& point) { return GetPointLocation(point, tree, tolerance); };
    for (const auto& holder : contour.GetElements()) {
        const qx2dGeometry<T>& element = *holder;
        std::vector<T> cuts;
        // Elements of every kind go the same way here, without a separate route for lines.
        AppendIntersectionParameters(element, outline, cuts);
        const auto getPoint = [&](T parameter) {
            return qxGeometryEvaluator::GetPointFromParameter(element, parameter);
        };
        T pieceStart;
        if (FindPiece(cuts, getPoint, locate, location, pieceStart)) return true;
    }
    return false;
}

template<class T>
bool HasPieceWithLocation(const qx2dContour<T>& contour, const qx2dPolyLineSegmentsTree<T>& region,
                          qxPointLocation location) {
    // The same search as for polylines, only that the contour's elements are lines and arcs and
    // the tree spares a pass over all segments.
    return IsSomeOfContourPiecesIn(contour, region, location);
}
template<class T>
bool HasPieceWithLocation(const qx2dGeometry<T>& lineOrArc, const qx2dPolyLineSegmentsTree<T>& region,
                          qxPointLocation location, T& pieceStart) {
    // The one public function for a single element that hands pieceStart on. With a tree as
    // region, both the route for lines and that for arcs set it when they find a piece.
    return IsSomeOfPiecesIn(lineOrArc, region, location, pieceStart);
}

template<class T>
bool IntersectsOrStartsInside(const qx2dGeometry<T>& element, const qx2dContour<T>& outline) {
    // Without an intersection the element lies wholly on one side of the outline, so its start
    // point decides. The order also saves locating the point where an intersection is found.
    return DoGeometriesIntersect<T>(element, outline) ||
           GetPointLocation(element.GetStartPoint(), outline, qxTraits<T>::Eps) == qxInside;
}

// Each kind of region needs its own instances, because the region is a template parameter of these
// functions. Another kind would also need overloads of GetBox and GetPointLocation.
#define QX_REGION(T, Region)                                                                                 \
    template bool IsSomeOfDisjointSegmentsIn(const qxTPoint2d<T>&, const qxTPoint2d<T>&, const Region&,      \
                                             qxPointLocation, T&);                                           \
    template bool IsSomeOfPolyLineSegmentsIn(const qx2dPolyLine<T>&, const Region&);                         \
    template bool IsSomeOfPolyLineSegmentsOut(const qx2dPolyLine<T>&, const Region&);                        \
    template bool IsSomeOfSegmentsIn(const qx2dGeometry<T>&, const Region&);                                 \
    template bool IsSomeOfContourPiecesIn(const qx2dContour<T>&, const Region&, qxPointLocation);
#define QX_PRECISION(T)                                                                                      \
    QX_REGION(T, qx2dPolyLine<T>)                                                                            \
    QX_REGION(T, std::vector<qx2dPolyLine<T>>)                                                               \
    QX_REGION(T, qx2dPolyLineSegmentsTree<T>)                                                                \
    template bool HasPieceWithLocation(const qx2dContour<T>&, const qx2dContour<T>&, qxPointLocation);       \
    template bool HasPieceWithLocation(const qx2dContour<T>&, const qx2dPolyLineSegmentsTree<T>&,            \
                                       qxPointLocation);                                                     \
    template bool HasPieceWithLocation(const qx2dGeometry<T>&, const qx2dPolyLineSegmentsTree<T>&,           \
                                       qxPointLocation, T&);                                                 \
    template bool IntersectsOrStartsInside(const qx2dGeometry<T>&, const qx2dContour<T>&);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam
