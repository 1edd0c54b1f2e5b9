/*
 * Turns arcs, polylines and contours of space into those of the plane and back. A visitor tells
 * the lines of a contour from its arcs, and each element is converted by its own overload and
 * added in the old order. Direction needs the most care: the plane keeps it in the sign of an
 * arc's sweep, space in the normal. Each call builds a new object and leaves its input alone.
 */
#include "geometry/contour/GeometryConversion.h"

#include "geometry/contour/ArcOrLineVisitors.h"
#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/core/qxMatrix.h"
#include "geometry/core/qxVectorAngles.h"

namespace cadcam {

template<class T> qx2dArc<T> Convert3dTo2d(const qx3dArc<T>& arc, T) {
    // The length of this vector in space becomes the radius, which fits the flattened arc only if
    // the arc lies level.
    const qxTPoint3d<T> fromCenter = arc.GetStartPoint() - arc.GetCenter();
    // Seen from above, a normal that points up means counter-clockwise, and a reversed arc turns
    // that round. For a normal of (0, 0, -1) and a reversed arc the product is 1, so the sweep
    // keeps its sign.
    const bool isCounterClockwise = (arc.IsReversed() ? -1 : 1) * arc.GetNormal().z > 0;
    return {Convert3dTo2d(arc.GetCenter()),
            fromCenter.Length(),
            GetDirectionAngleDeg(Convert3dTo2d(fromCenter)),
            arc.GetSweepAngleDeg() * (isCounterClockwise ? 1 : -1),
            Convert3dTo2d(arc.GetStartPoint()),
            Convert3dTo2d(arc.GetEndPoint())};
}

template<class T> qx2dPolyLine<T> Convert3dTo2d(const qx3dPolyLine<T>& polyLine, T) {
    qx2dPolyLine<T> result;
    result.GetPoints().reserve(polyLine.GetPoints().size());
    // A step along z falls onto a single point, as (1, 2, 0) and (1, 2, 5) do. The result can
    // therefore have fewer points than the input, and indices need not match.
    for (const qxTPoint3d<T>& p : polyLine.GetPoints()) result.AddPointIfDistinct(Convert3dTo2d(p));
    return result;
}

template<class T> qx2dContour<T> Convert3dTo2d(const qx3dContour<T>& contour, T) {
    qx2dContour<T> result;
    qx3dArcOrLineVisitor<T> kind;
    for (const auto& element : contour.GetElements()) {
        // One visitor serves all elements, so the branch below relies on each visit leaving just
        // the pointer of the current kind set.
        std::as_const(*element).AcceptVisitor(kind);
        if (kind.arc)
            result.AddGeometry(misc::MakeAuto<qx2dArc<T>>(Convert3dTo2d(*kind.arc)));
        else
            result.AddGeometry(misc::MakeAuto<qx2dLine<T>>(Convert3dTo2d(*kind.line)));
    }
    return result;
}

// The sweep isn't passed on, only the end points and a normal that points up for a positive sweep
// and down otherwise.
template<class T> qx3dArc<T> Convert2dTo3d(const qx2dArc<T>& arc, T height) {
    const qxTPoint3d<T> center = Convert2dTo3d(arc.GetCenter(), height),
                        start = Convert2dTo3d(arc.GetStartPoint(), height),
                        end = Convert2dTo3d(arc.GetEndPoint(), height),
                        normal(0, 0, arc.GetSweepAngle() > 0 ? T(1) : T(-1));
    return {center, start - center, end - center, normal, start, end, qxTraits<T>::Eps};
}

template<class T> qx3dPolyLine<T> Convert2dTo3d(const qx2dPolyLine<T>& polyLine, T height) {
    qx3dPolyLine<T> result;
    result.Reserve(polyLine.GetPoints().size());
    for (const qxTPoint2d<T>& p : polyLine.GetPoints()) result.AddPoint(Convert2dTo3d(p, height));
    return result;
}

template<class T> qx3dContour<T> Convert2dTo3d(const qx2dContour<T>& contour, T height) {
    qx3dContour<T> result;
    const auto add = [&result, height](const auto& element) {
        const auto converted = Convert2dTo3d(element, height);
        result.AddGeometry(misc::MakeAuto<std::remove_const_t<decltype(converted)>>(converted));
    };
    qx2dArcOrLineConstVisitor<T> kind;
    for (const auto& element : contour.GetElements()) {
        std::as_const(*element).AcceptVisitor(kind);
        if (kind.line) {
            add(*kind.line);
        } else if (const qx2dArc<T>& arc = *kind.arc; std::abs(arc.GetSweepAngle()) == 360) {
            // Start and end of a full circle coincide, so end points and normal alone couldn't
            // tell it from an arc without length. It is cut at half its sweep: a circle around (0,
            // 0) from (1, 0) becomes an arc to (-1, 0) and one back, both in the old direction.
            // The result then has one element more than the input.
            const qxTPoint2d<T> opposite = qxGeometryEvaluator::GetPointFromParameter(arc, T(0.5));
            add(qx2dArc<T>(arc.GetCenter(), arc.GetStartPoint(), opposite, arc.IsClockwise()));
            add(qx2dArc<T>(arc.GetCenter(), opposite, arc.GetEndPoint(), arc.IsClockwise()));
        } else {
            add(arc);
        }
    }
    return result;
}

template<class T> qx3dPolyLine<T> Convert2dTo3d(const qx2dPolyLine<T>& polyLine, const qx3dLine<T>& line) {
    // The line must have a length, or there is no direction to normalize.
    const qxTPoint3d<T> origin = line.GetStartPoint(),
                        direction = (line.GetEndPoint() - origin).GetNormalized();
    const auto placement = qxMatrix<T, 4, 4>::CreateRotationBetweenVectors(direction, {0, 0, 1}, origin);
    // The points are laid at height 0 first and then moved in place, so their number and order
    // stay the same.
    qx3dPolyLine<T> result = Convert2dTo3d(polyLine);
    for (qxTPoint3d<T>& p : result.GetPoints()) p.Transform(placement, false);
    return result;
}

QX_GEOMETRY_CONVERSION(, float)
QX_GEOMETRY_CONVERSION(, double)

} // namespace cadcam
