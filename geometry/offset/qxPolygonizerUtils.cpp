/*
 * Turns outlines of lines and arcs into polylines within a tolerance. PolygonizeAndClean replaces
 * arcs by chords and drops needless points and collapsed outlines; PolygonizeIntersectionFree
 * checks its result for crossings and, if there are some, lets a resolver take them apart with
 * growing slack until the check passes, or else throws. The PolygonizeElement overloads serve the
 * Polygonize template of the header, which leaves out what they return false for.
 */
#include "geometry/offset/qxPolygonizerUtils.h"

#include "geometry/contour/IntersectionQueries.h"
#include "geometry/contour/NegligibleLength.h"
#include "geometry/contour/qx2dGeometryPolygonizer.h"
#include "geometry/contour/qx2dSelfIntersectionChecker.h"
#include "geometry/core/qxGeometryUtils.h"
#include "geometry/joining/qx2dSelfintersectionResolver.h"
#include "geometry/reduction/RemoveShortSegments.h"
#include "geometry/reduction/qxParallelSegmentsEliminator.h"
#include "geometry/utilities/qx3dGeometryPolygonizer.h"

namespace cadcam {
namespace {

// Tests each pair once up to the first hit, so the effort grows with the square of the count when
// nothing crosses. A contour that crosses itself is not looked for here.
template<class T> bool DoSomeContoursIntersect(const std::vector<qx2dContour<T>>& contours) {
    for (std::size_t i = 0; i < contours.size(); ++i)
        for (std::size_t k = i + 1; k < contours.size(); ++k)
            if (DoContoursIntersect(contours[i], contours[k])) return true;
    return false;
}

template<class T> qx2dPolyLine<T> PolygonizeContour(const qx2dContour<T>& contour, T tolerance) {
    // A lone element of no length becomes a single point, which EnclosesNothing then discards.
    if (contour.GetElements().size() == 1 && IsContourLengthNegligible(contour, T(0)))
        return qx2dPolyLine<T>({contour.GetStartPoint()});
    qx2dPolyLine<T> polyLine = qx2dGeometryPolygonizer<T>::Polygonize(contour, tolerance);
    if (polyLine.GetPoints().size() > 1 && qxGeometryUtils::IsClosed(contour, qxTraits<T>::Eps))
        polyLine.Close();
    return polyLine;
}

template<class T> bool EnclosesNothing(const qx2dPolyLine<T>& polyLine) {
    const auto& points = polyLine.GetPoints();
    // One point, or a way there and back such as A, B, A. An open line of two points stays.
    return points.size() == 1 || (points.size() == 3 && points.front() == points.back());
}

} // namespace

template<class T>
std::vector<qx2dPolyLine<T>>
qxPolygonizerUtils::PolygonizeAndClean(const std::vector<qx2dContour<T>>& contours, T tolerance,
                                       bool removeParallelSegments) {
    const T negligible = tolerance * T(0.001);
    std::vector<qx2dPolyLine<T>> polyLines;
    for (const qx2dContour<T>& contour : contours) {
        // Chords take half of the tolerance, which leaves room for the cleaning and for the
        // resolver's share of up to an eighth. With a tolerance of 0.1 the chords get 0.05 and the
        // cleaning 0.0001.
        qx2dPolyLine<T> polyLine = RemoveShortSegments(PolygonizeContour(contour, tolerance / 2), negligible);
        if (removeParallelSegments) qxParallelSegmentsEliminator::Eliminate(polyLine, negligible, true);
        // Comes last, as the cleaning itself can reduce a polyline to nothing.
        if (!EnclosesNothing(polyLine)) polyLines.push_back(std::move(polyLine));
    }
    return polyLines;
}

template<class T>
std::vector<qx2dPolyLine<T>>
qxPolygonizerUtils::PolygonizeIntersectionFree(const std::vector<qx2dContour<T>>& contours, T tolerance,
                                               bool removeParallelSegments, bool mayCrossEachOther) {
    // Asks the contours, not the polylines, so only crossings that exist before arcs become chords
    // are excused. A single one limits the check to each polyline by itself, for the whole set.
    const bool areCrossing = mayCrossEachOther && DoSomeContoursIntersect(contours);
    const auto isFree = [areCrossing](const std::vector<qx2dPolyLine<T>>& polyLines) {
        if (!areCrossing) return !qx2dSelfIntersectionChecker::HasSelfIntersections(polyLines);
        return std::none_of(polyLines.begin(), polyLines.end(), [](const qx2dPolyLine<T>& polyLine) {
            return qx2dSelfIntersectionChecker::HasSelfIntersections(polyLine);
        });
    };
    auto polyLines = PolygonizeAndClean(contours, tolerance, removeParallelSegments);
    if (isFree(polyLines)) return polyLines;
    std::erase_if(polyLines, [](const qx2dPolyLine<T>& polyLine) { return polyLine.GetPoints().empty(); });
    // Five attempts, from 1/128 to 1/8 of the tolerance; for 0.1 that is about 0.0008 to 0.0125.
    // Each starts from the same polylines, so the slack does not pile up, and the smallest that
    // works is used. A result with nothing left counts as a failure.
    for (int divisor = 128; divisor >= 8; divisor /= 2) {
        auto resolved = qx2dSelfintersectionResolver::Resolve(polyLines, tolerance / T(divisor));
        if (!resolved.empty() && isFree(resolved)) return resolved;
    }
    throw misc::qxException(0, u"cadcam::qxPolygonizerUtils::PolygonizeIntersectionFree: Unable to produce "
                               u"non-self-intersecting polyline");
}

template<class T>
void qxPolygonizerUtils::Polygonize(const qx2dArc<T>& arc, qx2dPolyLine<T>& output, T tolerance) {
    // The polygonizer takes contours, so a copy of the arc is wrapped in one. No points are
    // cleaned away here.
    qx2dContour<T> contour;
    contour.AddGeometry(misc::MakeAuto<qx2dArc<T>>(arc));
    output = qx2dGeometryPolygonizer<T>::Polygonize(contour, tolerance);
}

bool qxPolygonizerUtils::PolygonizeElement(const qx2dContour<double>& contour, qx2dPolyLine<double>& output,
                                           double tolerance) {
    output = qx2dGeometryPolygonizer<double>::Polygonize(contour, tolerance);
    return output.GetPoints().size() > 1;
}
bool qxPolygonizerUtils::PolygonizeElement(const qx3dContour<double>& contour, qx3dPolyLine<double>& output,
                                           double tolerance) {
    Polygonize3dGeometry(contour, output, tolerance);
    return output.GetPoints().size() > 1;
}
// A contour stays a contour, so its arcs survive and the tolerance goes unused.
bool qxPolygonizerUtils::PolygonizeElement(const qx2dContour<double>& contour, qx2dContour<double>& output,
                                           double) {
    output = qx2dContour<double>(contour);
    return !output.GetElements().empty();
}
bool qxPolygonizerUtils::PolygonizeElement(const qx3dContour<double>& contour, qx3dContour<double>& output,
                                           double) {
    output = qx3dContour<double>(contour);
    return !output.GetElements().empty();
}

#define QX_POLYGONIZER_UTILS(T)                                                                              \
    template std::vector<qx2dPolyLine<T>> qxPolygonizerUtils::PolygonizeIntersectionFree(                    \
        const std::vector<qx2dContour<T>>&, T, bool, bool);                                                  \
    template std::vector<qx2dPolyLine<T>> qxPolygonizerUtils::PolygonizeAndClean(                            \
        const std::vector<qx2dContour<T>>&, T, bool);                                                        \
    template void qxPolygonizerUtils::Polygonize(const qx2dArc<T>&, qx2dPolyLine<T>&, T);
QX_POLYGONIZER_UTILS(float)
QX_POLYGONIZER_UTILS(double)

} // namespace cadcam
