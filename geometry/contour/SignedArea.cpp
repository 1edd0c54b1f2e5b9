/*
 * Computes signed areas of polygons, of contours made of lines and arcs, and of single arcs. An
 * outline is split into triangles that fan out from its first point, and their signed areas are
 * added up, so parts traversed the other way are subtracted. A contour treats an arc as its chord
 * and then adds the piece between chord and arc.
 */
#include "geometry/contour/SignedArea.h"

#include "geometry/contour/ArcOrLineVisitors.h"

namespace cadcam {
namespace {

constexpr std::uint32_t OpenOutline = 2192;

// Less its sine, an angle in radians. Their difference would lose the digits of small ones.
double SubtractSine(double angle) {
    const double square = angle * angle;
    // Above 0.1 radians the plain difference is precise enough; below, the first three terms of
    // its series are summed. Both keep the sign of the angle.
    if (square > 0.01) return angle - std::sin(angle);
    return angle * square / 6 * (1 - square / 20 * (1 - square / 42));
}

} // namespace

template<class T> T GetPolygonSignedArea(const qx2dPolyLine<T>& polygon) {
    const auto& points = polygon.GetPoints();
    // Having no segment, such a polygon counts as empty and doesn't reach the exception for open
    // ones.
    if (points.size() < 2) return 0;
    if (!polygon.IsClosed()) throw qxcadcamException(OpenOutline);
    T twice = 0;
    const qxTPoint2d<T>& origin = points.front(); // small outlines may lie far from that of the plane
    // For a square of side 2 the cross products are 0, 4, 4 and 0, and half their sum is 4. The
    // closing point equals the origin, so its term vanishes.
    for (std::size_t i = 1; i < points.size(); ++i)
        twice += Cross(points[i - 1] - origin, points[i] - origin);
    return twice / 2;
}

template<class T> T GetPolygonsSignedArea(const std::vector<qx2dPolyLine<T>>& polygons) {
    T area = 0;
    for (const qx2dPolyLine<T>& polygon : polygons) area += GetPolygonSignedArea(polygon);
    return area;
}

template<class T> T GetContourSignedArea(const qx2dContour<T>& contour) {
    if (!contour.IsClosed()) throw qxcadcamException(OpenOutline);
    T area = 0;
    const qxTPoint2d<T> origin = contour.GetStartPoint();
    for (const auto& holder : contour.GetElements()) {
        const qx2dGeometry<T>& element = *holder;
        qx2dArcOrLineConstVisitor<T> kind;
        element.AcceptVisitor(kind);
        // A full circle has a chord of length zero, so this adds nothing and its whole area comes
        // from the arc segment.
        area += Cross(element.GetStartPoint() - origin, element.GetEndPoint() - origin) / 2;
        if (kind.arc) area += GetArcSegmentSignedArea(*kind.arc);
    }
    return area;
}

template<class T> T GetArcSectorSignedArea(const qx2dArc<T>& arc) {
    return T(0.5) * arc.GetRadius() * arc.GetRadius() * (arc.GetSweepAngle() * qxTraits<T>::DegToRad);
}

template<class T> T GetArcSegmentSignedArea(const qx2dArc<T>& arc) {
    const double radius = arc.GetRadius();
    // A half circle of radius 2 gives 4 / 2 * pi, about 6.28. A negative sweep makes the area
    // negative.
    return T(radius * radius / 2 * SubtractSine(arc.GetSweepAngle() * qxTraits<double>::DegToRad));
}

#define QX_PRECISION(T)                                                                                      \
    template T GetPolygonSignedArea(const qx2dPolyLine<T>&);                                                 \
    template T GetPolygonsSignedArea(const std::vector<qx2dPolyLine<T>>&);                                   \
    template T GetContourSignedArea(const qx2dContour<T>&);                                                  \
    template T GetArcSectorSignedArea(const qx2dArc<T>&);                                                    \
    template T GetArcSegmentSignedArea(const qx2dArc<T>&);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam
