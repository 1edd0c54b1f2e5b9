/*
 * Turns 3D geometry into polylines whose chords keep to a tolerance. The visitor appends what it
 * meets to one shared output, so the elements of a contour join up in the order they are visited.
 * Arcs and helices go through the same chord builder, an arc being a helix without height.
 * Polygonize3dGeometry clears the output before it starts the visitor, and PolygonizeContours
 * repeats that for each contour.
 */
#include "geometry/utilities/qx3dGeometryPolygonizer.h"

#include "geometry/contour/ArcChords.h"
#include "geometry/contour/GeometryTraits.h"
#include "geometry/core/qxScalarMath.h"

namespace cadcam {
namespace {

// Chords around the axis that rise evenly along it. They begin and end at the element's own end points.
template<class T> struct CurvePolygonizer {
    const qx3dGeometry<T>& curve;
    qxTPoint3d<T> center, axis;
    T radius, sweepDeg, height;

    void AppendTo(qx3dPolyLine<T>& output, T tolerance) const {
        // The vector from the centre to the start is split into its part along the axis (level)
        // and the part square to it (ahead). As the axis is normalized, left is as long as ahead
        // and a quarter turn further, so cosine and sine of the two trace the circle.
        const qxTPoint3d<T> along = axis.GetNormalized(), start = curve.GetStartPoint() - center,
                            level = along * Dot(along, start), ahead = start - level,
                            left = Cross(along, start);
        // The count needs the size of the sweep, while its sign stays in the angles below and sets
        // the sense of turning.
        const std::uint64_t count = GetArcSegmentCount(tolerance, radius, std::abs(sweepDeg));
        constexpr std::uint64_t mostChords = 1 << 26; // keeps the points of one curve below two gigabytes
        if (count > mostChords) throw misc::qxException(0, u"Polygonization tolerance is too small");
        output.AddPoint(curve.GetStartPoint());
        // Just the inner points are computed: with a sweep of 90 degrees, a height of 6 and 3
        // chords they lie at 30 and 60 degrees, raised by 2 and 4. With a count of 0 or 1 there
        // are none.
        for (std::uint64_t i = 1; i < count; ++i) {
            const T part = T(i) / T(count);
            output.AddPoint(center + level + ahead * T(mathdef::CosDeg(part * sweepDeg)) +
                            left * T(mathdef::SinDeg(part * sweepDeg)) + along * (part * height));
        }
        output.AddPoint(curve.GetEndPoint());
        // Makes the polyline finish exactly at the curve's end even if AddPoint didn't store that
        // point. A single point is also the start and stays.
        if (output.GetPoints().size() > 1) output.GetPoints().back() = curve.GetEndPoint();
    }
};

} // namespace

template<class T> void qx3dGeometryPolygonizer<T>::Visit(const qx3dPolyLine<T>& polyLine) {
    // Into an empty output the points are copied as they are, without passing through AddPoint.
    if (mOutput.GetPoints().empty()) {
        mOutput.GetPoints() = polyLine.GetPoints();
        return;
    }
    for (const auto& point : polyLine.GetPoints()) mOutput.AddPoint(point);
}

template<class T> void qx3dGeometryPolygonizer<T>::Visit(const qx3dContour<T>& contour) {
    if (contour.GetElements().empty()) return;
    for (const auto& element : contour.GetElements()) std::as_const(*element).AcceptVisitor(*this);
    // The ends must be exactly equal, a tolerance isn't applied. Close acts on the whole output,
    // which therefore should hold nothing from before this contour.
    const bool isClosed = contour.IsValid(0) && contour.GetStartPoint() == contour.GetEndPoint();
    if (isClosed && mOutput.GetPoints().size() > 1) mOutput.Close();
}

template<class T> void qx3dGeometryPolygonizer<T>::Visit(const qx3dHelix<T>& helix) {
    CurvePolygonizer<T>{helix,
                        helix.GetCenter(),
                        helix.GetAxis(),
                        helix.GetStartVector().Length(),
                        helix.GetSweepAngleDeg(),
                        helix.GetHeight()}
        .AppendTo(mOutput, mTolerance);
}

template<class T> void qx3dGeometryPolygonizer<T>::Visit(const qx3dArc<T>& arc) {
    // A reversed arc turns by the same sweep about the opposite axis: 90 degrees from (0, 1, 0)
    // about (0, 0, -1) lead to (1, 0, 0), about (0, 0, 1) to (-1, 0, 0).
    const bool isReversed = arc.IsReversed();
    CurvePolygonizer<T>{arc,
                        arc.GetCenter(),
                        isReversed ? T(-1) * arc.GetNormal() : arc.GetNormal(),
                        (isReversed ? arc.GetEndVector() : arc.GetStartVector()).Length(),
                        arc.GetSweepAngleDeg(),
                        0}
        .AppendTo(mOutput, mTolerance);
}

template<class T> void qx3dGeometryPolygonizer<T>::Visit(const qx3dLine<T>& line) {
    mOutput.AddPoint(line.GetStartPoint());
    mOutput.AddPoint(line.GetEndPoint());
}

template<class T> void qx3dGeometryPolygonizer<T>::Visit(const qx3dPoint<T>&) {
    ThrowNotImplemented();
}

template<class T>
void Polygonize3dGeometry(const qx3dGeometry<T>& geometry, qx3dPolyLine<T>& output, T tolerance) {
    // The geometry must not be the output itself, as its points would be gone before the visit.
    output.GetPoints().clear();
    qx3dGeometryPolygonizer<T> polygonizer(output, tolerance);
    geometry.AcceptVisitor(polygonizer);
}

template<class T>
void PolygonizeContours(const std::vector<qx3dContour<T>>& contours, std::vector<qx3dPolyLine<T>>& output,
                        T tolerance) {
    output.clear();
    for (const qx3dContour<T>& contour : contours) {
        qx3dPolyLine<T> polyLine;
        Polygonize3dGeometry(contour, polyLine, tolerance);
        // Contours that give fewer than two points are skipped, so the output's indices can differ
        // from those of the contours.
        if (polyLine.GetPoints().size() > 1) output.push_back(std::move(polyLine));
    }
}

#define QX_POLYGONIZER(T)                                                                                    \
    template class qx3dGeometryPolygonizer<T>;                                                               \
    template void Polygonize3dGeometry(const qx3dGeometry<T>&, qx3dPolyLine<T>&, T);                         \
    template void PolygonizeContours(const std::vector<qx3dContour<T>>&, std::vector<qx3dPolyLine<T>>&, T);
QX_POLYGONIZER(float)
QX_POLYGONIZER(double)

} // namespace cadcam
