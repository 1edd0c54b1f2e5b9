/*
 * Applies a matrix, stored row by row, to points, lines, arcs, polylines and contours. Lines and
 * arcs are rebuilt from their moved points. A contour sends its elements to a visitor that is
 * given the new contour to fill, and a polyline takes the same way, wrapped in a contour and
 * polygonized afterwards.
 */
#include "geometry/contour/qx2dContourTransformationVisitor.h"

#include "geometry/contour/qx2dGeometryPolygonizer.h"

namespace cadcam {

template<class T> qxTPoint2d<T> Transform2dPoint(const qxTPoint2d<T>& p, const qxMatrix<T, 3, 3>& m) {
    // The third row isn't used, so the matrix has to be affine, with the shift in m[2] and m[5].
    // The rows 0 -1 5 and 1 0 0 take (2, 3) to (-3 + 5, 2) = (2, 2).
    return {p.x * m[0] + p.y * m[1] + m[2], p.x * m[3] + p.y * m[4] + m[5]};
}

template<class T> qx2dLine<T> Transform2dLine(const qx2dLine<T>& line, const qxMatrix<T, 3, 3>& m) {
    return {Transform2dPoint(line.GetStartPoint(), m), Transform2dPoint(line.GetEndPoint(), m)};
}

template<class T> qx2dArc<T> Transform2dArc(const qx2dArc<T>& arc, const qxMatrix<T, 3, 3>& m) {
    // The new radius is the distance of the moved start from the moved center, so the matrix must
    // keep circles round.
    const qxTPoint2d<T> center = Transform2dPoint(arc.GetCenter(), m),
                        start = Transform2dPoint(arc.GetStartPoint(), m), radial = start - center;
    T startAngle = std::atan2(radial.y, radial.x) * qxTraits<T>::RadToDeg;
    // The function atan2 gives -180 to 180 degrees; -90, for example, becomes 270.
    if (startAngle < 0) startAngle += 360;
    // True if the determinant is negative. A mirroring reverses the direction of the arc: with
    // m[0] = -1, m[4] = 1 and zeros beside them, 0 > -1 holds, and a sweep of 90 becomes -90.
    const bool mirrors = m[3] * m[1] > m[4] * m[0];
    return {center,     radial.Length(),
            startAngle, mirrors ? -arc.GetSweepAngle() : arc.GetSweepAngle(),
            start,      Transform2dPoint(arc.GetEndPoint(), m)};
}

template<class T>
qx2dPolyLine<T> Transform2dPolyLine(const qx2dPolyLine<T>& polyLine, const qxMatrix<T, 3, 3>& m) {
    constexpr T tolerance = 0.01f; // there are no arcs that it could matter for
    return qx2dGeometryPolygonizer<T>::Polygonize(Transform2dContour(qx2dContour<T>(polyLine), m), tolerance);
}

template<class T>
qx2dContour<T> Transform2dContour(const qx2dContour<T>& contour, const qxMatrix<T, 3, 3>& m) {
    qx2dContour<T> moved;
    qx2dContourTransformationVisitor<T> visitor(moved, m);
    for (const auto& element : contour.GetElements()) std::as_const(*element).AcceptVisitor(visitor);
    return moved;
}

#define QX_TRANSFORM(T, Name, Element) template Element<T> Name(const Element<T>&, const qxMatrix<T, 3, 3>&);
#define QX_PRECISION(T)                                                                                      \
    QX_TRANSFORM(T, Transform2dPoint, qxTPoint2d)                                                            \
    QX_TRANSFORM(T, Transform2dLine, qx2dLine)                                                               \
    QX_TRANSFORM(T, Transform2dArc, qx2dArc)                                                                 \
    QX_TRANSFORM(T, Transform2dPolyLine, qx2dPolyLine)                                                       \
    QX_TRANSFORM(T, Transform2dContour, qx2dContour)
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam
