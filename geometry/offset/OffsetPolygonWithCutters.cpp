#include "geometry/offset/OffsetPolygonWithCutters.h"

#include "geometry/contour/SplitAtYExtrema.h"
#include "geometry/core/qxVectorAngles.h"
#include "geometry/cutters/qx2dCutterUtils.h"
#include "geometry/cutters/qx2dPolygonBasedCutter.h"
#include "geometry/reduction/RemoveShortSegments.h"
#include "geometry/reduction/qxParallelSegmentsEliminator.h"

namespace cadcam {
namespace {

template<class T> qx2dPolyLine<T> RemoveNeedlessPoints(const qx2dPolyLine<T>& polygon) {
    const T tolerance = T(1e-8) * polygon.GetBoundingBox().GetDiagonalLength();
    qx2dPolyLine<T> reduced = RemoveShortSegments(polygon, tolerance);
    qxParallelSegmentsEliminator::Eliminate(reduced, tolerance, false);
    return reduced;
}

// How far each point moves, which is never negative.
template<class T>
std::vector<T> InterpolateOffsets(const qx2dPolyLine<T>& polygon, T distanceAtZero, T distanceAtHeight,
                                  bool grow, T height) {
    const T rise = height > 0 ? (distanceAtHeight - distanceAtZero) / height : 0;
    std::vector<T> widths;
    for (const auto& point : polygon.GetPoints()) {
        const T distance = distanceAtZero + rise * point.y;
        widths.push_back(std::max(T(0), grow ? distance : -distance));
    }
    return widths;
}

// From the direction of the point before the corner counter-clockwise to that of the point after it, which is
// more than the gap between the moved segments: cutters take away the rest.
template<class T>
misc::qxAutoPointer<qx2dArc<T>> MakeJointArc(const qxTPoint2d<T>& before, const qxTPoint2d<T>& corner,
                                             const qxTPoint2d<T>& after, T radius) {
    const T start = GetDirectionAngleDeg(before - corner);
    T sweep = 360 - start + GetDirectionAngleDeg(after - corner);
    if (sweep > 360) sweep -= 360;
    return misc::MakeAuto<qx2dArc<T>>(corner, radius, start, sweep);
}

// Every segment moved to its right, and arcs about the corners where they don't meet.
template<class T> struct SegmentOffsets {
    qx2dContour<T> chain;
    std::vector<misc::qxAutoPointer<qx2dArc<T>>> joints;
};
template<class T>
SegmentOffsets<T> OffsetPolylineSegments(const qx2dPolyLine<T>& polygon, const std::vector<T>& widths) {
    const auto& points = polygon.GetPoints();
    std::vector<qx2dLine<T>> moved;
    for (std::size_t i = 1; i < points.size(); ++i)
        moved.push_back(intersect::MoveSideways<T>({points[i - 1], points[i]}, -widths[i - 1], -widths[i]));

    SegmentOffsets<T> offsets;
    for (std::size_t i = 0; i < moved.size(); ++i) {
        offsets.chain.AddGeometry(misc::MakeAuto<qx2dLine<T>>(moved[i]));
        const bool isLast = i + 1 == moved.size();
        if (isLast && !polygon.IsClosed()) break;
        const qx2dLine<T>& next = moved[isLast ? 0 : i + 1];
        if (SquaredDistance(moved[i].GetEndPoint(), next.GetStartPoint()) <= qxTraits<T>::Eps2) continue;
        offsets.joints.push_back(
            MakeJointArc(points[i], points[i + 1], points[isLast ? 1 : i + 2], widths[i + 1]));
        offsets.chain.AddGeometry(offsets.joints.back());
    }
    return offsets;
}

} // namespace

template<class T>
qx2dContour<T> OffsetPolygonWithCutters(const qx2dPolyLine<T>& polygon, T distanceAtZero, T distanceAtHeight,
                                        bool grow, T height) {
    if (polygon.GetPoints().empty()) return {};
    if (polygon.GetPoints().size() == 1)
        throw misc::qxException(0, u"Offset undefined when input is single-point polygon");
    qx2dPolyLine<T> path = polygon;
    if (!grow) path.Reverse(); // so that its right side is the inner one
    path = RemoveNeedlessPoints(path);
    if (height <= 0) height = path.GetBoundingBox().GetSize().y;

    const std::vector<T> widths = InterpolateOffsets(path, distanceAtZero, distanceAtHeight, grow, height);
    const SegmentOffsets<T> offsets = OffsetPolylineSegments(path, widths);
    auto cutters = intersect::qx2dCutterUtils<T>::CreateTrapezeCutters(path, widths);
    const auto discs = intersect::qx2dCutterUtils<T>::CreateCircleCutters(offsets.joints);
    cutters.insert(cutters.end(), discs.begin(), discs.end());

    qx2dContour<T> outline = SplitContourAtYExtrema(offsets.chain);
    intersect::qx2dCutterUtils<T>::TrimContourWithCutters(outline, intersect::qx2dCutterTree<T>(cutters));
    if (!grow && !outline.GetElements().empty()) outline.Reverse();
    return outline;
}

template qx2dContour<float> OffsetPolygonWithCutters(const qx2dPolyLine<float>&, float, float, bool, float);
template qx2dContour<double> OffsetPolygonWithCutters(const qx2dPolyLine<double>&, double, double, bool,
                                                      double);

} // namespace cadcam
