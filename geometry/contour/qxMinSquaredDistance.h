#pragma once
#include "geometry/contour/GeometryTraits.h"

namespace cadcam {

// The points x with normal * x = offset.
template<class T> struct qxTPlane {
    qxTPoint3d<T> normal;
    T offset;
    qxTPlane(const qxTPoint3d<T>& normal, const qxTPoint3d<T>& point);
    qxTPoint3d<T> Project(const qxTPoint3d<T>& p) const { return p + (offset - Dot(normal, p)) * normal; }
};

// Squared distances of a point. The parameter is that of the nearest point on the element, from 0 to 1; at
// equal distances the first element wins. An empty polyline or contour throws.
struct qxMinSquaredDistance {
    template<class T> static T SquaredDistance2d(const qxTPoint2d<T>& p, const qxTPoint2d<T>& q) {
        return SquaredDistance(p, q);
    }
    template<class T> static T SquaredDistance3d(const qxTPoint3d<T>& p, const qxTPoint3d<T>& q) {
        return SquaredDistance(p, q);
    }
    template<class P>
    static auto SquaredDistancePointToSegment(const P& p, const P& a, const P& b, decltype(P::x)& parameter,
                                              P& closest) {
        const P d = b - a;
        const auto s = Dot(p - a, d), length2 = Dot(d, d);
        parameter = s <= 0 ? 0 : s >= length2 ? 1 : s / length2;
        closest = parameter == 0 ? a : parameter == 1 ? b : a + parameter * d;
        return SquaredDistance(closest, p);
    }
    template<class P> static auto SquaredDistancePointToSegment(const P& p, const P& a, const P& b) {
        decltype(P::x) parameter;
        P closest;
        return SquaredDistancePointToSegment(p, a, b, parameter, closest);
    }

    // Any element: line, arc, polyline, contour, or one that is only known as geometry.
    template<class E>
    static qxScalarOf<E> CalculateToGeometry(const qxPointOf<E>& p, const E& element,
                                             qxScalarOf<E>& parameter, qxPointOf<E>& closest);
    template<class E> static qxScalarOf<E> CalculateToGeometry(const qxPointOf<E>& p, const E& element);

    // The segment is given by its first point, and the parameter runs along it.
    template<class P>
    static qxScalarOf<P> CalculateToGeometry(const qxPointOf<P>& p, const P& polyLine,
                                             typename std::vector<qxPointOf<P>>::const_iterator& segment,
                                             qxScalarOf<P>& parameter, qxPointOf<P>& closest);
    // The element of a contour, and the parameter along it.
    template<class C>
    static qxScalarOf<C> CalculateToGeometry(const qxPointOf<C>& p, const C& contour,
                                             typename C::Elements::const_iterator& element,
                                             qxScalarOf<C>& parameter);
    // The nearest of several polylines or contours.
    template<class E>
    static qxScalarOf<E> CalculateToGeometry(const qxPointOf<E>& p, const std::vector<E>& elements,
                                             std::uint64_t& index, qxPointOf<E>& closest);
    template<class P>
    static qxScalarOf<P> CalculateToGeometry(const qxPointOf<P>& p, const std::vector<P>& polyLines,
                                             std::uint64_t& index,
                                             typename std::vector<qxPointOf<P>>::const_iterator& segment,
                                             qxScalarOf<P>& parameter);

    // An endless line; the parameter isn't limited.
    template<class P>
    static auto CalculateToLine(const P& p, const P& a, const P& b, decltype(P::x)& parameter, P& foot) {
        const auto length2 = SquaredDistance(a, b);
        if (length2 == 0) Fail(u"CalculateToLine", u"Impossible to calculate distance to degenerate line");
        parameter = Dot(p - a, b - a) / length2;
        foot = a + parameter * (b - a);
        return SquaredDistance(foot, p);
    }
    template<class T>
    static T CalculateToPlane(const qxTPoint3d<T>& p, const qxTPoint3d<T>& q1, const qxTPoint3d<T>& q2,
                              const qxTPoint3d<T>& q3);
    // Whether the direction of a point in the arc's plane lies on the arc.
    template<class T>
    static bool IsWithinSweepAngle(const qxTPoint3d<T>& p, const qx3dArc<T>& arc, qxTPoint3d<T>& closest,
                                   T& parameter);

private:
    template<class Traits> class TSquaredDistanceCalculateVisitor;
    [[noreturn]] static void Fail(const char16_t* function, const char16_t* message);
    template<class T>
    static T ToArc(const qxTPoint2d<T>& p, const qx2dArc<T>& arc, T& parameter, qxTPoint2d<T>& closest);
    template<class T>
    static T ToArc(const qxTPoint3d<T>& p, const qx3dArc<T>& arc, T& parameter, qxTPoint3d<T>& closest);
};

} // namespace cadcam
