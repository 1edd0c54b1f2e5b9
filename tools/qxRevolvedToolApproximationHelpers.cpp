/*
 * Moves the profile of a revolved tool by an offset and returns the half right of the axis again.
 * The profile is made into a polygon, completed to a whole section, offset, and cut at x = 0; the
 * remaining outlines are then cleaned up and strung together into one contour. The calculation
 * runs in double, and a float profile is converted on the way in and out.
 */
#include "tools/qxRevolvedToolApproximationHelpers.h"

#include "geometry/contour/qx2dContourUtils.h"
#include "geometry/contour/qx2dGeometryPolygonizer.h"
#include "geometry/joining/JoinIntoClosedContours.h"
#include "geometry/offset/qx2dContourOffsetterImpl.h"
#include "geometry/reduction/qxParallelSegmentsEliminator.h"
#include "geometry/splitting/qx2dContourSplit.h"
#include "geometry/utilities/EliminateArcs.h"
#include "tools/qxOutlinePath.h"

#include <algorithm>
#include <cmath>

namespace cadcam {

namespace {

using PolyLine = qx2dPolyLine<double>;
using Contour = qx2dContour<double>;

constexpr double Tolerance = 1e-6, JoiningTolerance = 1e-5;

// Two neighbouring points have to lie on the axis. A profile that merely touches it in one point,
// or ends there, doesn't count.
bool HasSegmentOnAxis(const PolyLine& profile) {
    return std::ranges::adjacent_find(profile.GetPoints(), [](const auto& p, const auto& q) {
               return std::abs(p.x) <= Tolerance && std::abs(q.x) <= Tolerance;
           }) != profile.GetPoints().end();
}

// An offset of the half section alone would move the axis, too.
PolyLine GetWholeSection(const PolyLine& profile) {
    PolyLine whole(profile);
    // A closed profile without a segment on the axis, such as the section of a ring, is complete
    // in itself and is used as it is. The others lack their second half or run along the axis. The
    // profile must have points here, which OffsetProfilePolyline ensures by returning early for an
    // empty one.
    const bool isClosed =
        SquaredDistance(whole.GetStartPoint(), whole.GetEndPoint()) <= Tolerance * Tolerance;
    if (!isClosed || HasSegmentOnAxis(profile)) {
        auto section = misc::MakeAuto<PolyLine>();
        qxCloseAndRebasePolyLine(profile, section);
        whole = *section;
    }
    whole.Close();
    qxParallelSegmentsEliminator::Eliminate(whole, Tolerance, false);
    return whole;
}

// The half of an outline on the right of the axis: one that surrounds the axis is left open there.
std::vector<Contour> CutAtAxis(const Contour& outline) {
    const qx2dBoundingBox<double> box = outline.GetBoundingBox();
    const double height = box.max.y - box.min.y;
    // An outline without height has no area to cut.
    if (height <= qxTraits<double>::Eps) return {};
    Contour left, right;
    // The line runs upwards, so the part with positive x lies on its right. It overshoots by one
    // height at both ends: for an outline from 0 to 30 it goes from -30 to 60 and surely crosses
    // it. An outline that can't be split goes to the second contour, which keeps a ring beside the
    // axis whole.
    intersect::qx2dContourSplit<double> split(left, right, {{0, box.min.y - height}, {0, box.max.y + height}},
                                              intersect::ImpossibleSplitOption::ToSecond);
    outline.AcceptVisitor(split);
    return qx2dContourUtils::JoinIntoClosedContours(right, JoiningTolerance, true);
}

void SharpenCorners(Contour& outline, double offset) {
    auto sharp = misc::MakeAuto<Contour>();
    // Offsetting rounds corners with arcs whose radius is the offset; twice that is their
    // diameter, so an offset of -2 gives 4. The section was a polygon before, so the arcs found
    // here come from the offset and not from the profile.
    EliminateArcs({std::abs(2 * offset)}, sharp, misc::MakeAuto<Contour>(outline), true);
    outline = *sharp;
}

PolyLine ToPolyLine(const Contour& outline, double chordTolerance) {
    PolyLine line = qx2dGeometryPolygonizer<double>::Polygonize(outline, chordTolerance);
    auto& points = line.GetPoints();
    if (points.empty()) return line;
    // The ends of an open outline were made by the cut and may miss the axis slightly. Setting an
    // x of 0.000004 to exactly 0 keeps a tiny hole from remaining around the axis. Closed outlines
    // have no such ends.
    if (!line.IsClosed())
        for (qxTPoint2d<double>* end : {&points.front(), &points.back()})
            if (std::abs(end->x) <= JoiningTolerance) end->x = 0;
    qxParallelSegmentsEliminator::Eliminate(line, Tolerance, false);
    return line;
}

Contour Offset(const PolyLine& profile, double chordTolerance, double offset, bool sharpCorners) {
    std::vector<Contour> outlines;
    for (const Contour& moved :
         qx2dContourOffsetterImpl::OffsetPolygonsOutside<double>({GetWholeSection(profile)}, -offset))
        for (Contour& outline : CutAtAxis(moved)) {
            if (sharpCorners) SharpenCorners(outline, offset);
            const PolyLine line = ToPolyLine(outline, chordTolerance);
            // Drops single points and slivers that don't reach beyond the axis, which would add
            // nothing to the solid.
            if (line.GetPoints().size() > 1 && line.GetBoundingBox().max.x > Tolerance)
                outlines.emplace_back(line);
        }
    return StringTogether(std::move(outlines));
}

} // namespace

template<class T>
qx2dContour<T> qxRevolvedToolApproximationHelpers<T>::OffsetProfile(const qx2dContour<T>& profile,
                                                                    T chordTolerance, T offset,
                                                                    bool sharpCorners) {
    // Without an offset the profile keeps its arcs, as it is returned before being made into a
    // polygon.
    if (profile.GetElements().empty() || std::abs(offset) <= qxTraits<T>::Eps) return profile;
    return OffsetProfilePolyline(qx2dGeometryPolygonizer<T>::Polygonize(profile, chordTolerance),
                                 chordTolerance, offset, sharpCorners);
}

template<class T>
qx2dContour<T> qxRevolvedToolApproximationHelpers<T>::OffsetProfilePolyline(const qx2dPolyLine<T>& profile,
                                                                            T chordTolerance, T offset,
                                                                            bool sharpCorners) {
    if (profile.GetPoints().empty() || std::abs(offset) <= qxTraits<T>::Eps)
        return qx2dContourUtils::ConvertPolyLineToContour(profile);
    if constexpr (std::is_same_v<T, double>)
        return Offset(profile, chordTolerance, offset, sharpCorners);
    else
        return qx2dContourUtils::ConvertContour<T>(Offset(*qx2dContourUtils::ConvertPolyLine<double>(profile),
                                                          chordTolerance, offset, sharpCorners));
}

template struct qxRevolvedToolApproximationHelpers<float>;
template struct qxRevolvedToolApproximationHelpers<double>;

} // namespace cadcam
