/*
 * Moves the segments of a polyline sideways by a distance that changes linearly with y, and trims
 * what the moved segments and the arcs between them have too much. The points are widened to
 * double first, and OffsetInDouble then cleans the path, finds a width for each point, builds a
 * chain of moved segments and arcs, and cuts it with cutters made from the same path, widths and
 * arcs. Widths belong to points by index, so the path must not change once they are computed.
 */
#include "geometry/offset/OffsetPolygonWithCutters.h"

#include "geometry/contour/SplitAtYExtrema.h"
#include "geometry/core/qxVectorAngles.h"
#include "geometry/cutters/qx2dCutterUtils.h"
#include "geometry/cutters/qx2dPolygonBasedCutter.h"
#include "geometry/offset/PrecisionOfContours.h"
#include "geometry/reduction/RemoveShortSegments.h"
#include "geometry/reduction/qxParallelSegmentsEliminator.h"

namespace cadcam {
namespace {

// The tolerance grows with the polygon: a diagonal of 100 gives 1e-6. Segments of no length have
// to go, as they have no direction in which to be moved sideways.
qx2dPolyLine<double> RemoveNeedlessPoints(const qx2dPolyLine<double>& polygon) {
    const double tolerance = 1e-8 * polygon.GetBoundingBox().GetDiagonalLength();
    qx2dPolyLine<double> reduced = RemoveShortSegments(polygon, tolerance);
    qxParallelSegmentsEliminator::Eliminate(reduced, tolerance, false);
    return reduced;
}

// How far each point moves, which is never negative.
std::vector<double> InterpolateOffsets(const qx2dPolyLine<double>& polygon, double distanceAtZero,
                                       double distanceAtHeight, bool grow, double height) {
    // A flat path has no height to divide by; all its points then get distanceAtZero.
    const double rise = height > 0 ? (distanceAtHeight - distanceAtZero) / height : 0;
    std::vector<double> widths;
    for (const auto& point : polygon.GetPoints()) {
        // With 1 at zero and 3 at a height of 10, a point at y = 5 gets 2. Nothing is clamped to
        // the height: y = 15 gives 4.
        const double distance = distanceAtZero + rise * point.y;
        // Shrinking takes negative distances, so -2 becomes a width of 2. A distance of the other
        // sign gives 0, and the point stays where it is.
        widths.push_back(std::max(0., grow ? distance : -distance));
    }
    return widths;
}

// From the direction of the point before the corner counter-clockwise to that of the point after it, which is
// more than the gap between the moved segments: cutters take away the rest.
misc::qxAutoPointer<qx2dArc<double>> MakeJointArc(const qxTPoint2d<double>& before,
                                                  const qxTPoint2d<double>& corner,
                                                  const qxTPoint2d<double>& after, double radius) {
    const double start = GetDirectionAngleDeg(before - corner);
    // Coming from the west (180) and leaving to the north (90), the sweep is 360 - 180 + 90 = 270.
    // That includes the gap on the right side, from south to east.
    double sweep = 360 - start + GetDirectionAngleDeg(after - corner);
    if (sweep > 360) sweep -= 360;
    return misc::MakeAuto<qx2dArc<double>>(corner, radius, start, sweep);
}

// Every segment moved to its right, and arcs about the corners where they don't meet.
struct SegmentOffsets {
    qx2dContour<double> chain;
    // The arcs that are also in the chain, listed apart because cutters are made from them.
    std::vector<misc::qxAutoPointer<qx2dArc<double>>> joints;
};
SegmentOffsets OffsetPolylineSegments(const qx2dPolyLine<double>& polygon,
                                      const std::vector<double>& widths) {
    const auto& points = polygon.GetPoints();
    std::vector<qx2dLine<double>> moved;
    // Negative widths move to the right. Both ends have their own width, so a moved segment need
    // not be parallel to the old one.
    for (std::size_t i = 1; i < points.size(); ++i)
        moved.push_back(
            intersect::MoveSideways<double>({points[i - 1], points[i]}, -widths[i - 1], -widths[i]));

    SegmentOffsets offsets;
    for (std::size_t i = 0; i < moved.size(); ++i) {
        offsets.chain.AddGeometry(misc::MakeAuto<qx2dLine<double>>(moved[i]));
        const bool isLast = i + 1 == moved.size();
        if (isLast && !polygon.IsClosed()) break;
        // A closed polygon repeats its first point at the end: A B C A has three segments, and the
        // one after C A is A B. That is why the point after the last corner is points[1].
        const qx2dLine<double>& next = moved[isLast ? 0 : i + 1];
        // Also holds where the width is 0, so no arc of radius 0 is made.
        if (SquaredDistance(moved[i].GetEndPoint(), next.GetStartPoint()) <= qxTraits<double>::Eps2) continue;
        offsets.joints.push_back(
            MakeJointArc(points[i], points[i + 1], points[isLast ? 1 : i + 2], widths[i + 1]));
        offsets.chain.AddGeometry(offsets.joints.back());
    }
    return offsets;
}

qx2dContour<double> OffsetInDouble(const qx2dPolyLine<double>& polygon, double distanceAtZero,
                                   double distanceAtHeight, bool grow, double height) {
    if (polygon.GetPoints().empty()) return {};
    if (polygon.GetPoints().size() == 1)
        throw misc::qxException(0, u"Offset undefined when input is single-point polygon");
    qx2dPolyLine<double> path = polygon;
    if (!grow) path.Reverse(); // so that its right side is the inner one
    path = RemoveNeedlessPoints(path);
    if (height <= 0) height = path.GetBoundingBox().GetSize().y;

    // Only now, as removing points would shift the indexes, and a height that wasn't given comes
    // from the cleaned path.
    const std::vector<double> widths =
        InterpolateOffsets(path, distanceAtZero, distanceAtHeight, grow, height);
    const SegmentOffsets offsets = OffsetPolylineSegments(path, widths);
    auto cutters = intersect::qx2dCutterUtils<double>::CreateTrapezeCutters(path, widths);
    const auto discs = intersect::qx2dCutterUtils<double>::CreateCircleCutters(offsets.joints);
    cutters.insert(cutters.end(), discs.begin(), discs.end());

    qx2dContour<double> outline = SplitContourAtYExtrema(offsets.chain);
    intersect::qx2dCutterUtils<double>::TrimContourWithCutters(outline,
                                                               intersect::qx2dCutterTree<double>(cutters));
    // Back to the direction of the input. Shrinking can leave nothing to reverse.
    if (!grow && !outline.GetElements().empty()) outline.Reverse();
    return outline;
}

} // namespace

// Float has too few digits to tell where sides meet: only the result is rounded.
template<class T>
qx2dContour<T> OffsetPolygonWithCutters(const qx2dPolyLine<T>& polygon, T distanceAtZero, T distanceAtHeight,
                                        bool grow, T height) {
    const auto& points = polygon.GetPoints();
    const qx2dPolyLine<double> precise(std::vector<qxTPoint2d<double>>(points.begin(), points.end()));
    const qx2dContour<double> offset =
        OffsetInDouble(precise, distanceAtZero, distanceAtHeight, grow, height);
    if constexpr (std::is_same_v<T, double>) {
        return offset;
    } else {
        // One contour goes in, so at most one comes back; none does when all its elements round to
        // points.
        const auto rounded = ToFloatContours({offset});
        return rounded.empty() ? qx2dContour<T>() : rounded.front();
    }
}

template qx2dContour<float> OffsetPolygonWithCutters(const qx2dPolyLine<float>&, float, float, bool, float);
template qx2dContour<double> OffsetPolygonWithCutters(const qx2dPolyLine<double>&, double, double, bool,
                                                      double);

} // namespace cadcam
