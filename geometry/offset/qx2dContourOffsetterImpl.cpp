/*
 * Offsets sets of lines and arcs in the plane by a distance, and can take polygons as input or
 * give them as result. The offset itself runs in double: one of two cores passes its step,
 * OffsetOutside or OffsetLeft, to OffsetUntilClosed, which repeats it with a growing tolerance.
 * Both steps tidy the outlines, build a graph of them, offset its edges, add arcs at the vertices,
 * select pieces between the intersections and join these into contours. No state is kept between
 * calls, as the tolerances are derived anew from coordinates and distance.
 */
#include "geometry/offset/qx2dContourOffsetterImpl.h"

#include "geometry/contour/NegligibleLength.h"
#include "geometry/contour/SplitAtYExtrema.h"
#include "geometry/contour/qx2dSubGeometryCalculator.h"
#include "geometry/contour/qxPolyLineUtils.h"
#include "geometry/contour/qxScaleCalculator.h"
#include "geometry/core/qxGeometryUtils.h"
#include "geometry/joining/JoinIntoClosedContours.h"
#include "geometry/joining/qx2dContourGapCloser.h"
#include "geometry/offset/FixContourJoints.h"
#include "geometry/offset/OffsetPieces.h"
#include "geometry/offset/PrecisionOfContours.h"
#include "geometry/offset/VertexArcs.h"
#include "geometry/offset/qx2dOverlapSegmentsFinder.h"
#include "geometry/offset/qxPolygonizerUtils.h"
#include "geometry/polygon/ContourOrientation.h"
#include "geometry/polygon/qx2dMultipleClosedPolyLine.h"
#include "geometry/reduction/qxParallelSegmentsEliminator.h"

#include <algorithm>
#include <limits>

namespace cadcam {
namespace {

using Contours = std::vector<qx2dContour<double>>;

// Where two curves meet almost tangentially, an error shifts their crossing by about the square
// root of radius times error, so the tolerance grows with that root. For a scale of 100 and a
// distance of 1 the rounding is about 2.2e-14 and the result about 6e-7.
double CalculateTolerance(double scale, double distance) {
    const double rounding = scale * std::numeric_limits<double>::epsilon();
    return 4 * std::sqrt((std::abs(distance) + rounding) * rounding);
}
double GetScale(const Contours& contours) {
    double scale = 0;
    for (const auto& contour : contours)
        scale = std::max(scale, qxScaleCalculator::Calculate<double>(contour));
    return scale;
}

// The largest coordinate of the outlines themselves, as centres of arcs can lie far beyond them.
double GetExtent(const Contours& contours) {
    qx2dBoundingBox<double> box;
    for (const auto& contour : contours) box.Add(contour.GetBoundingBox());
    return box.IsInitialized() ? qxGeometryUtils::LargestCoordinate(box) : 0;
}

// Beside arcs that bulge by less than a millionth of their length, rounding at their centres would show.
Contours StraightenFlatArcs(const Contours& contours) {
    // An arc bulges by about an eighth of its sweep in radians times its length, so 8e-6 radians
    // make the millionth. The sweep angle is compared in degrees.
    constexpr double flattest = 8e-6 * qxTraits<double>::RadToDeg;
    Contours straightened = contours;
    for (auto& contour : straightened)
        for (auto& element : contour.EditElements()) {
            // This points into the element that is about to be replaced, so the line takes its end
            // points before the assignment. Both ends stay where they were, which keeps neighbours
            // joined.
            const auto* arc = dynamic_cast<const qx2dArc<double>*>(&*element);
            if (arc && std::abs(arc->GetSweepAngle()) <= flattest)
                element = misc::MakeAuto<qx2dLine<double>>(arc->GetStartPoint(), arc->GetEndPoint());
        }
    return straightened;
}

bool AreAllClosed(const Contours& contours) {
    // A contour of no length counts as closed, and so does an empty set, so an offset that
    // swallows its outlines whole is a valid result.
    return std::all_of(contours.begin(), contours.end(), [](const qx2dContour<double>& contour) {
        return IsContourLengthNegligible(contour, 0.) || contour.IsClosed();
    });
}

// Elements about as long as the tolerance would be torn apart when points that close become one. An offset
// leaves other tiny ones where a corner hardly turns or an arc is cut near its end. The next offset would add
// more at both their ends, and so on from pass to pass, so they are joined to neighbours that go on alike.
Contours RemoveTinyElements(const Contours& contours, double distance, double tolerance) {
    const double torn = 5 * tolerance, tiny = std::abs(distance) / 100;
    Contours cleaned = contours;
    for (auto& contour : cleaned) {
        const auto hasElementUpTo = [&contour](double longest) {
            return std::ranges::any_of(contour.GetElements(), [longest](const auto& element) {
                return element->GetLength() <= longest;
            });
        };
        if (hasElementUpTo(torn)) {
            auto closed = qx2dContourGapCloser::CloseGaps(contour, torn, true);
            // When closing the gaps leaves nothing, the contour stays as it was, tiny elements
            // included, and goes without the second step too.
            if (closed.GetElements().empty()) continue;
            contour = std::move(closed);
        }
        if (hasElementUpTo(tiny) && contour.IsValid(0))
            qxParallelSegmentsEliminator::Eliminate(contour, tolerance, false);
    }
    return cleaned;
}

// Raw offsets that run along each other cancel out.
template<template<class> class Ptr>
void RemoveOverlaps(qxOffsetRecords<double, Ptr>& offsets, double tolerance) {
    std::vector<Ptr<qx2dGeometry<double>>> geometries;
    for (const auto& offset : offsets) geometries.push_back(offset.geometry);
    const auto intervals = qx2dOverlapSegmentsFinder::GetNonOverlappingIntervals(geometries, tolerance);
    // Fewer than two offsets yield no intervals, which means that nothing can overlap, not that
    // nothing is left.
    if (intervals.empty()) return;
    qxOffsetRecords<double, Ptr> kept;
    for (std::size_t i = 0; i < offsets.size(); ++i) {
        if (intervals[i] == std::vector<double>{0, 1}) {
            kept.push_back(offsets[i]);
            continue;
        }
        // Parts come in pairs: {0, 0.25, 0.75, 1} becomes two records, one for the first quarter
        // and one for the last. An element without parts vanishes.
        for (std::size_t k = 0; k < intervals[i].size(); k += 2) {
            intersect::qx2dSubGeometryCalculator<double> part(intervals[i][k], intervals[i][k + 1]);
            std::as_const(*offsets[i].geometry).AcceptVisitor(part);
            // An overlap that reaches an end of the element can leave a mere point there, which
            // would be an offset of no length.
            if (part.result->GetStartPoint() == part.result->GetEndPoint()) continue;
            kept.push_back(offsets[i]);
            kept.back().geometry = CopyGeometryTo<Ptr>(std::as_const(*part.result));
        }
    }
    offsets = std::move(kept);
}

// Overlaps are removed before the arcs at the vertices are added, so only offsets of edges cancel
// each other. The selected pieces are then filtered against the cleaned outlines, with a flag that
// depends on the sign of the distance, before they are joined.
Contours OffsetOutside(const Contours& contours, double distance, double tolerance) {
    const double scale = GetScale(contours), mergeTolerance = 15 * tolerance;
    const Contours cleaned = RemoveTinyElements(contours, distance, tolerance);
    const auto graph = MakeContourGraph<double, boost::shared_ptr>(cleaned, tolerance, false);
    qxOffsetRecords<double, boost::shared_ptr> offsets;
    GetOffsetEdges(graph, offsets, offsets, distance);
    // This is less than a sixth of the smallest tolerance that OffsetUntilClosed passes, which is
    // at least 512 roundings, so offsets cancel when they practically coincide and stay when they
    // merely run near each other.
    RemoveOverlaps(offsets, scale * std::numeric_limits<double>::epsilon() * 80);
    AddVertexArcs(graph, offsets, nullptr, distance, mergeTolerance);
    auto pieces =
        SelectOffsetPieces(offsets, CalculateIntersectionsOnOffsetGeometries(offsets, {}, mergeTolerance),
                           graph, distance, tolerance);
    FilterGeometries(pieces, cleaned, !(distance > 0));
    auto result = qx2dContourUtils::JoinIntoClosedContours(SplitContourAtYExtrema(pieces, tolerance),
                                                           mergeTolerance, true);
    for (auto& contour : result) FixContourJoints(contour);
    return result;
}

// Also takes open outlines. Unlike in OffsetOutside the distance is negated for edges and arcs
// alike, and collapsing chains leave the graph before the edges are offset. The cutting records
// are filled alongside the offsets and handed to the intersections, but not to SelectOffsetPieces,
// so they can split offsets without being offered as pieces themselves.
Contours OffsetLeft(const Contours& contours, double distance, double tolerance) {
    const double mergeTolerance = 11 * tolerance;
    auto graph = MakeContourGraph<double, misc::qxAutoPointer>(
        RemoveTinyElements(contours, distance, tolerance), tolerance, true);
    graph.RemoveCollapsingChains(distance);
    qxOffsetRecords<double, misc::qxAutoPointer> offsets, cutting;
    GetOffsetEdges(graph, offsets, cutting, -distance);
    AddVertexArcs(graph, offsets, &cutting, -distance, mergeTolerance);
    const auto pieces = SelectOffsetPieces(
        offsets, CalculateIntersectionsOnOffsetGeometries(offsets, cutting, mergeTolerance), graph, distance,
        tolerance);
    return qx2dContourUtils::JoinIntoClosedContours(SplitContourAtYExtrema(pieces, tolerance), mergeTolerance,
                                                    true);
}

// Where offsets of neighbours meet at a tiny angle, their ends can miss each other, and outlines that touch
// but for about the tolerance can contradict each other. A larger tolerance settles both. When none does, the
// first open result comes back, or else the error.
template<class Step>
Contours OffsetUntilClosed(Step offset, const Contours& given, double distance, bool mayBeOpen = false) {
    const double extent = GetExtent(given);
    // For outlines that reach 1000 this holds up to a distance of 1e-7, and they come back as deep
    // copies, neither straightened nor cleaned.
    const bool isLostInRounding = std::abs(distance) <= 1e-10 * extent;
    if (isLostInRounding) return qx2dContour<double>::CopyDeep(given);
    const Contours contours = StraightenFlatArcs(given);
    // The scale is measured after flat arcs have become lines, so that arcs which are gone cannot
    // inflate the tolerance. The larger of both bounds wins.
    const double rounding = 512 * std::numeric_limits<double>::epsilon() * GetScale(contours), // on arcs
        tolerance = std::max(CalculateTolerance(extent + std::abs(distance), distance), rounding);
    Contours open;
    // Each attempt starts from the same contours with ten times the tolerance of the last, and the
    // first success wins, so the result is no coarser than it has to be. Where open results are
    // allowed, the first attempt that does not throw is taken.
    for (const double factor : {1, 10, 100, 1000}) {
        try {
            Contours result = offset(contours, distance, factor * tolerance);
            if (mayBeOpen || AreAllClosed(result)) return result;
            // An open result is never empty, because an empty one passes as closed, so an empty
            // variable means that no attempt has got this far yet.
            if (open.empty()) open = std::move(result);
        } catch (const misc::qxException&) {
            if (factor == 1000 && open.empty()) throw;
        }
    }
    return open;
}

// Open input is refused before any work. An open result that OffsetUntilClosed hands back after
// its last attempt becomes an exception here instead of reaching the caller.
Contours OffsetContourOutsideCore(const Contours& contours, double distance) {
    if (!AreAllClosed(contours))
        throw misc::qxException(0, u"cadcam::qx2dContourOffsetterImpl::ValidateInput: Doesn't support open "
                                   u"contours.");
    Contours result = OffsetUntilClosed(OffsetOutside, contours, distance);
    if (!AreAllClosed(result))
        throw misc::qxException(0, u"cadcam::qx2dContourOffsetterImpl::ValidateOutput: Produces open contour "
                                   u"by unknown mistake.");
    return result;
}

Contours OffsetContourLeftCore(const Contours& contours, double distance) {
    // One open contour is enough to accept open results for the whole set. If all are closed, an
    // open result makes OffsetUntilClosed try larger tolerances, but it may still come back, as
    // nothing is thrown here.
    const bool mayBeOpen = !AreAllClosed(contours);
    return OffsetUntilClosed(OffsetLeft, contours, distance, mayBeOpen);
}

// Finds one scale across all polygons, so that they share a single tolerance for the cleaning. The
// distance only widens this tolerance; nothing is offset here.
template<class T> Contours CleanPolygons(const std::vector<qx2dPolyLine<T>>& polygons, double distance) {
    std::vector<qx2dPolyLine<double>> cleaned;
    double scale = 0;
    for (const auto& polygon : polygons) {
        std::vector<qxTPoint2d<double>> points(polygon.GetPoints().begin(), polygon.GetPoints().end());
        for (const auto& point : points) scale = std::max(scale, qxGeometryUtils::LargestCoordinate(point));
        cleaned.emplace_back(std::move(points));
    }
    qxParallelSegmentsEliminator::Eliminate(cleaned, CalculateTolerance(scale + std::abs(distance), distance),
                                            false);
    return qxPolyLineUtils::ToContours(cleaned);
}

// Float has too few digits for the steps of an offset: only the result is rounded.
const Contours& ToDouble(const Contours& contours) {
    // No copy is made: the result refers to the caller's outlines and lives no longer than they
    // do.
    return contours;
}
Contours ToDouble(const std::vector<qx2dContour<float>>& contours) {
    return ToDoubleContours(contours);
}
template<class T> std::vector<qx2dContour<T>> Round(Contours contours) {
    if constexpr (std::is_same_v<T, double>)
        return contours;
    else
        return ToFloatContours(contours);
}

template<class T>
std::vector<qx2dPolyLine<T>> Polygonize(const std::vector<qx2dContour<T>>& offsets, T tolerance) {
    return qxPolygonizerUtils::PolygonizeIntersectionFree(offsets, tolerance, false, true);
}

// Taking outlines apart that touch can turn their holes round.
template<class T>
std::vector<qx2dPolyLine<T>> PolygonizeRegions(const std::vector<qx2dContour<T>>& offsets, T tolerance) {
    auto polyLines = Polygonize(offsets, tolerance);
    qx2dContourUtils::OrientClosed(polyLines, false);
    return polyLines;
}

// The limit depends on the number type of the caller, so this is asked before the distance becomes
// a double.
template<class T> bool IsNothing(T distance) {
    return std::abs(distance) <= qxTraits<T>::Eps;
}

} // namespace

template<class T>
auto qx2dContourOffsetterImpl::OffsetContoursOutside(const Contours<T>& contours, T distance) -> Contours<T> {
    // This way out comes before the check for closed contours, so open ones pass here but throw
    // for a larger distance.
    if (IsNothing(distance)) return qx2dContour<T>::CopyDeep(contours);
    return Round<T>(OffsetContourOutsideCore(ToDouble(contours), distance));
}
template<class T>
auto qx2dContourOffsetterImpl::OffsetContoursLeft(const Contours<T>& contours, T distance) -> Contours<T> {
    if (IsNothing(distance)) return qx2dContour<T>::CopyDeep(contours);
    return Round<T>(OffsetContourLeftCore(ToDouble(contours), distance));
}
template<class T>
auto qx2dContourOffsetterImpl::ConvertPolygonsToContours(const PolyLines<T>& polygons, T distance)
    -> Contours<T> {
    return Round<T>(CleanPolygons(polygons, distance));
}
template<class T>
auto qx2dContourOffsetterImpl::OffsetPolygonsOutside(const PolyLines<T>& polygons, T distance)
    -> Contours<T> {
    if (IsNothing(distance)) return qxPolyLineUtils::ToContours(polygons);
    return Round<T>(OffsetContourOutsideCore(CleanPolygons(polygons, distance), distance));
}
template<class T>
auto qx2dContourOffsetterImpl::OffsetPolygonsLeft(const PolyLines<T>& polygons, T distance) -> Contours<T> {
    if (IsNothing(distance)) return qxPolyLineUtils::ToContours(polygons);
    return Round<T>(OffsetContourLeftCore(CleanPolygons(polygons, distance), distance));
}

// Goes on to polylines even when the distance is next to nothing, so the result is oriented either
// way.
template<class T>
auto qx2dContourOffsetterImpl::OffsetContoursToPolygons(const Contours<T>& contours, T distance, T tolerance)
    -> PolyLines<T> {
    return PolygonizeRegions(OffsetContoursOutside(contours, distance), tolerance);
}
template<class T>
auto qx2dContourOffsetterImpl::OffsetPolylinesToPolygons(const PolyLines<T>& polygons, T distance,
                                                         T tolerance) -> PolyLines<T> {
    // An offset no larger than the allowed error is not made: with a tolerance of 0.1 a distance
    // of -0.05 returns the polygons untouched, neither cleaned nor oriented.
    if (tolerance >= std::abs(distance)) return polygons;
    return PolygonizeRegions(OffsetPolygonsOutside(polygons, distance), tolerance);
}
// Weighs the distance with IsNothing instead of against the tolerance, and keeps the direction in
// which each polyline comes out, as no orientation follows.
template<class T>
auto qx2dContourOffsetterImpl::OffsetPolygonsLeftToPolygons(const PolyLines<T>& polygons, T distance,
                                                            T tolerance) -> PolyLines<T> {
    if (IsNothing(distance)) return polygons;
    return Polygonize(OffsetPolygonsLeft(polygons, distance), tolerance);
}
template<class T>
auto qx2dContourOffsetterImpl::OffsetPolygonsToPolygons(const Polygons<T>& polygons, T distance, T tolerance)
    -> Polygons<T> {
    if (tolerance >= std::abs(distance)) return polygons;
    using Polygon = qx2dMultipleClosedPolyLine<T>;
    return Polygon::CreateFromPolyLines(
        OffsetPolylinesToPolygons(Polygon::CollectPolyLines(polygons), distance, tolerance), 2, false);
}

// The opposite distance comes first. What that pass swallows is gone before the second one starts,
// so strips or gaps, depending on the sign, that are narrower than twice the distance do not come
// back.
template<class T>
auto qx2dContourOffsetterImpl::OffsetContoursBackAndForth(const Contours<T>& contours, T distance)
    -> Contours<T> {
    return OffsetContoursOutside(OffsetContoursOutside(contours, -distance), distance);
}
// Both passes weigh the tolerance against the same absolute distance, so either both run or
// neither does. Each replaces arcs by chords on its own, so the deviations of both can add up.
template<class T>
auto qx2dContourOffsetterImpl::OffsetPolylinesBackAndForth(const PolyLines<T>& polygons, T distance,
                                                           T tolerance) -> PolyLines<T> {
    return OffsetPolylinesToPolygons(OffsetPolylinesToPolygons(polygons, -distance, tolerance), distance,
                                     tolerance);
}
template<class T>
auto qx2dContourOffsetterImpl::OffsetPolygonsBackAndForth(const Polygons<T>& polygons, T distance,
                                                          T tolerance) -> Polygons<T> {
    return OffsetPolygonsToPolygons(OffsetPolygonsToPolygons(polygons, -distance, tolerance), distance,
                                    tolerance);
}

#define QX_OFFSETS(T, Result, Operation, Outlines, ...)                                                      \
    template qx2dContourOffsetterImpl::Result<T> qx2dContourOffsetterImpl::Operation(                        \
        const Outlines<T>&, T __VA_OPT__(, ) __VA_ARGS__);
// The template bodies live in this file, so a new public method needs a line here, or callers
// elsewhere fail to link. The trailing T stands for the tolerance that some of them take.
#define QX_PRECISION(T)                                                                                      \
    QX_OFFSETS(T, Contours, OffsetContoursOutside, Contours)                                                 \
    QX_OFFSETS(T, Contours, OffsetContoursLeft, Contours)                                                    \
    QX_OFFSETS(T, Contours, OffsetContoursBackAndForth, Contours)                                            \
    QX_OFFSETS(T, Contours, ConvertPolygonsToContours, PolyLines)                                            \
    QX_OFFSETS(T, Contours, OffsetPolygonsOutside, PolyLines)                                                \
    QX_OFFSETS(T, Contours, OffsetPolygonsLeft, PolyLines)                                                   \
    QX_OFFSETS(T, PolyLines, OffsetContoursToPolygons, Contours, T)                                          \
    QX_OFFSETS(T, PolyLines, OffsetPolylinesToPolygons, PolyLines, T)                                        \
    QX_OFFSETS(T, PolyLines, OffsetPolygonsLeftToPolygons, PolyLines, T)                                     \
    QX_OFFSETS(T, PolyLines, OffsetPolylinesBackAndForth, PolyLines, T)                                      \
    QX_OFFSETS(T, Polygons, OffsetPolygonsToPolygons, Polygons, T)                                           \
    QX_OFFSETS(T, Polygons, OffsetPolygonsBackAndForth, Polygons, T)
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam
