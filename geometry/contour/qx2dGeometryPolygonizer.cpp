/*
 * Turns geometry into polylines with a visitor that appends points to one output. The static
 * functions empty the output, create a visitor for each geometry and let the geometry call the
 * matching Visit. Each element continues from the last point so far, so a joint shared by two
 * elements appears once. Arcs are cut into chords by the tolerance, abstract curves into a fixed
 * count, and the nesting depth tells the outermost contour when to close the result.
 */
#include "geometry/contour/qx2dGeometryPolygonizer.h"

#include "geometry/contour/ArcChords.h"
#include "geometry/contour/NegligibleLength.h"
#include "geometry/core/qxScalarMath.h"

namespace cadcam {

template<class T>
void qx2dGeometryPolygonizer<T>::Polygonize(const qx2dGeometry<T>& geometry, PolyLine& polyLine,
                                            T tolerance) {
    // The visitor only appends, so points from earlier use have to go first.
    polyLine.GetPoints().clear();
    qx2dGeometryPolygonizer polygonizer(polyLine, tolerance);
    geometry.AcceptVisitor(polygonizer);
}

template<class T>
qx2dPolyLine<T> qx2dGeometryPolygonizer<T>::Polygonize(const qx2dGeometry<T>& geometry, T tolerance) {
    PolyLine polyLine;
    Polygonize(geometry, polyLine, tolerance);
    return polyLine;
}

template<class T>
void qx2dGeometryPolygonizer<T>::Polygonize(const std::vector<qx2dContour<T>>& contours,
                                            std::vector<PolyLine>& polyLines, T tolerance) {
    polyLines.clear();
    for (const qx2dContour<T>& contour : contours) {
        PolyLine polyLine = Polygonize(contour, tolerance);
        // Contours that end up with fewer than two points are left out, so an index in the result
        // needn't match the index of its contour.
        if (polyLine.GetPoints().size() > 1) polyLines.push_back(std::move(polyLine));
    }
}

template<class T>
std::vector<qx2dPolyLine<T>>
qx2dGeometryPolygonizer<T>::Polygonize(const std::vector<qx2dContour<T>>& contours, T tolerance) {
    std::vector<PolyLine> polyLines;
    Polygonize(contours, polyLines, tolerance);
    return polyLines;
}

template<class T> void qx2dGeometryPolygonizer<T>::Visit(const qx2dCurve<T>& curve) {
    // The count holds for a curve of any size, as the tolerance isn't used here.
    constexpr int count = 50;
    PolyLine polyLine;
    curve.Polygonize(count, polyLine);
    Visit(polyLine);
}

// Only the points at its beginning that repeat the last one so far are left out.
template<class T> void qx2dGeometryPolygonizer<T>::Visit(const qx2dPolyLine<T>& polyLine) {
    auto& points = mOutput.GetPoints();
    const auto& added = polyLine.GetPoints();
    auto first = added.begin();
    // If the output ends at (1, 0), then adding (1, 0), (1, 0), (2, 0) appends only (2, 0). With
    // an empty output everything is copied.
    if (!points.empty())
        while (first != added.end() && SquaredDistance(points.back(), *first) <= qxTraits<T>::Eps2) ++first;
    points.insert(points.end(), first, added.end());
}

template<class T> void qx2dGeometryPolygonizer<T>::Visit(const qx2dContour<T>& contour) {
    // A tiny contour is represented by its start point alone. At depth 0 it also replaces what the
    // output held, while a nested one must keep the points of its elder siblings.
    if (!contour.GetElements().empty() && IsContourLengthNegligible(contour)) {
        if (mDepth == 0) mOutput.GetPoints().clear();
        return mOutput.AddPointIfDistinct(contour.GetStartPoint());
    }
    ++mDepth;
    for (const auto& element : contour.GetElements()) std::as_const(*element).AcceptVisitor(*this);
    --mDepth;
    if (mDepth != 0) return; // the outermost contour closes the polyline
    // Only a contour whose ends are exactly equal gets closed. Computed arc points can leave the
    // polyline's last point slightly off its first, which is why IsClosed is asked separately.
    if (IsContourLengthNegligible(contour, T(0)) || contour.GetStartPoint() != contour.GetEndPoint()) return;
    if (!IsPolyLineLengthNegligible(mOutput, T(0)) && !mOutput.IsClosed()) mOutput.Close();
}

template<class T> void qx2dGeometryPolygonizer<T>::Visit(const qx2dLine<T>& line) {
    mOutput.AddPointIfDistinct(line.GetStartPoint());
    mOutput.AddPointIfDistinct(line.GetEndPoint());
}

template<class T> void qx2dGeometryPolygonizer<T>::Visit(const qx2dPoint<T>& point) {
    mOutput.AddPointIfDistinct(point.GetPoint());
}

template<class T> void qx2dGeometryPolygonizer<T>::CompileArc(const qx2dArc<T>& arc) {
    constexpr double smallestRadius = 1e-12;
    constexpr std::uint64_t mostChords = 1 << 26; // keeps the points of one arc below a gigabyte
    const T radius = arc.GetRadius(), sweep = arc.GetSweepAngle();
    const qxTPoint2d<T> center = arc.GetCenter();
    // With such a small radius the centre stands for the whole arc.
    if (std::abs(radius) < smallestRadius) return mOutput.AddPointIfDistinct(center);
    // The sign of the sweep matters only for the direction, so the count comes from its size. The
    // limit is checked before any point is added.
    const std::uint64_t count = GetArcSegmentCount(mTolerance, radius, std::abs(sweep));
    if (count > mostChords)
        throw misc::qxException(0, misc::qxstring("cadcam::qx2dGeometryPolygonizer<") + qxTraits<T>::Word +
                                       ">::CompileArc: Polygonized arc size exceeded 1Gb memory."
                                       "Polygonization tolerance is too small");
    mOutput.AddPointIfDistinct(arc.GetStartPoint());
    // The step keeps the sign of the sweep: from 90 degrees with a sweep of -90 and 3 chords, the
    // points lie at 90, 60, 30 and 0. Multiplying by i avoids adding up rounding errors, and both
    // ends come from the arc itself.
    const T step = sweep / T(count);
    for (std::uint64_t i = 1; i < count; ++i) {
        const T angle = arc.GetStartAngle() + T(i) * step;
        mOutput.AddPointIfDistinct(
            {center.x + radius * mathdef::CosDeg(angle), center.y + radius * mathdef::SinDeg(angle)});
    }
    mOutput.AddPointIfDistinct(arc.GetEndPoint());
}

template class qx2dGeometryPolygonizer<float>;
template class qx2dGeometryPolygonizer<double>;

} // namespace cadcam
