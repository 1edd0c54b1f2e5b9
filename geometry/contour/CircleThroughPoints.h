#pragma once
#include "geometry/core/qx3dGeometry.h"
#include "geometry/core/qxScalarMath.h"

#include <cmath>

// Constructions on the circle through three points, for points and point elements of the plane and of space.
namespace cadcam {

template<class T> const qxTPoint2d<T>& CoordinatesOf(const qxTPoint2d<T>& p) {
    return p;
}
template<class T> const qxTPoint3d<T>& CoordinatesOf(const qxTPoint3d<T>& p) {
    return p;
}
template<class T> const qxTPoint2d<T>& CoordinatesOf(const qx2dPoint<T>& p) {
    return p.GetPoint();
}
template<class T> const qxTPoint3d<T>& CoordinatesOf(const qx3dPoint<T>& p) {
    return p.GetPoint();
}
template<class P> using qxCoordinatesOf = std::remove_cvref_t<decltype(CoordinatesOf(std::declval<P>()))>;
template<class P> using qxCoordinateOf = decltype(qxCoordinatesOf<P>::x);

template<class P> void SetCoordinates(P& p, const qxCoordinatesOf<P>& coordinates) {
    if constexpr (requires { p.SetPoint(coordinates); })
        p.SetPoint(coordinates);
    else
        p = coordinates;
}

template<class T> qx2dPoint<T> operator+(const qx2dPoint<T>& a, const qx2dPoint<T>& b) {
    return qx2dPoint<T>(a.GetPoint() + b.GetPoint());
}
template<class T> qx2dPoint<T> operator/(const qx2dPoint<T>& p, T divisor) {
    return qx2dPoint<T>({p.GetPoint().x / divisor, p.GetPoint().y / divisor});
}
template<class T> qx3dPoint<T> operator/(const qx3dPoint<T>& p, T divisor) {
    return qx3dPoint<T>(p.GetPoint().x / divisor, p.GetPoint().y / divisor, p.GetPoint().z / divisor);
}

// How a step along a circle is given; all other values are lengths too.
enum qxStepKind : std::int32_t { qxStepRadians = 0, qxStepDegrees = 1, qxStepLength = 2 };

// False, with nothing written, when the points lie on a line.
template<class P>
bool GetCircleThroughPoints(const P& point0, const P& point1, const P& point2, P& center,
                            qxCoordinateOf<P>& radius) {
    using T = qxCoordinateOf<P>;
    const auto &p0 = CoordinatesOf(point0), &p1 = CoordinatesOf(point1), &p2 = CoordinatesOf(point2);
    const auto u = p0 - p2, w = p2 - p1, v = p1 - p0;
    const T uu = Dot(u, u), ww = Dot(w, w), uw = Dot(u, w), d = -2 * (uu * ww - uw * uw);
    if (d == 0) return false;
    const T alpha = Dot(u, v) * ww / d, beta = Dot(w, v) * uu / d;
    const auto found = alpha * p0 + beta * p1 + (1 - alpha - beta) * p2;
    radius = (p0 - found).Length();
    SetCoordinates(center, found);
    return true;
}

// The next of equally spaced points.
template<class P> void ExtrapolateOnLine(const P& p0, const P& p1, const P& p2, P& result) {
    SetCoordinates(result,
                   CoordinatesOf(p0) + qxCoordinateOf<P>(3) * (CoordinatesOf(p2) - CoordinatesOf(p1)));
}

// Goes on from p2 along the circle; points on a line go on along the line, whatever the step.
template<class P>
void ExtrapolateOnCircle(const P& p0, const P& p1, const P& p2, P& result, qxCoordinateOf<P> step,
                         std::int32_t stepKind) {
    using T = qxCoordinateOf<P>;
    using V = qxCoordinatesOf<P>;
    V center;
    T radius;
    if (!GetCircleThroughPoints<V>(CoordinatesOf(p0), CoordinatesOf(p1), CoordinatesOf(p2), center, radius))
        return ExtrapolateOnLine(p0, p1, p2, result);
    T angle = stepKind == qxStepRadians   ? step
              : stepKind == qxStepDegrees ? step * T(3.141592653589793) / 180
                                          : step / radius;
    const V z0 = (CoordinatesOf(p0) - center) / radius, z1 = (CoordinatesOf(p1) - center) / radius,
            z2 = (CoordinatesOf(p2) - center) / radius;
    const auto cross0 = Cross(z1, z0), cross2 = Cross(z1, z2);
    // Coordinates along z1 and towards the side of z0.
    const T x0 = Dot(z1, z0), x2 = Dot(z1, z2);
    T y0, y2;
    if constexpr (requires { z0.z; }) {
        y0 = cross0.Length();
        y2 = Dot(cross0, cross2) > 0 ? cross2.Length() : -cross2.Length();
    } else {
        y0 = std::abs(cross0);
        y2 = (cross0 > 0 && cross2 > 0) || (cross0 < 0 && cross2 < 0) ? std::abs(cross2) : -std::abs(cross2);
    }
    const auto angleOf = [](T y, T x) {
        const T a = std::atan2(y, x);
        return a < 0 ? a + T(6.283185307179586) : a;
    };
    if (angleOf(y2, x2) > angleOf(y0, x0)) angle = -angle;
    const T cosine = std::cos(angle), sine = std::sin(angle), x = radius * (x2 * cosine - y2 * sine),
            y = radius * (y2 * cosine + x2 * sine);
    if (y0 != 0) {
        const T t = y / y0;
        SetCoordinates(result, center + (x - x0 * t) * z1 + t * z0);
    } else {
        const T t = y / y2;
        SetCoordinates(result, center + (x - x2 * t) * z1 + t * z2);
    }
}

// The angles at the centre between neighbours: signed in the plane, clockwise ones positive. Of points on a
// line, the distances.
template<class P>
void GetCircleAngleSteps(const P& p0, const P& p1, const P& p2, const P& p3, qxCoordinateOf<P>& step01,
                         qxCoordinateOf<P>& step12, qxCoordinateOf<P>& step23) {
    using T = qxCoordinateOf<P>;
    using V = qxCoordinatesOf<P>;
    const V points[] = {CoordinatesOf(p0), CoordinatesOf(p1), CoordinatesOf(p2), CoordinatesOf(p3)};
    V center;
    T radius;
    const bool isCircle = GetCircleThroughPoints(points[0], points[1], points[2], center, radius);
    const auto step = [&](int i) -> T {
        const V &a = points[i], &b = points[i + 1];
        if (!isCircle) return (b - a).Length();
        const V za = (a - center) / radius, zb = (b - center) / radius;
        if constexpr (requires { za.z; })
            return std::atan2(Cross(za, zb).Length(), Dot(za, zb));
        else
            return std::atan2(Cross(zb, za), Dot(za, zb));
    };
    step01 = step(0);
    step12 = step(1);
    step23 = step(2);
}

// Two arcs that are run through together: the second one's step keeps to the first one's, as it did before.
template<class P>
void ExtrapolateSynchronizedArcs(const P& a0, const P& b0, const P& a1, const P& b1, const P& a2, const P& b2,
                                 P& aNext, P& bNext, qxCoordinateOf<P> step, std::int32_t stepKind) {
    using T = qxCoordinateOf<P>;
    ExtrapolateOnCircle(a0, a1, a2, aNext, step, stepKind);
    T a01, a12, a23, b01, b12, unused;
    GetCircleAngleSteps(a0, a1, a2, aNext, a01, a12, a23);
    GetCircleAngleSteps(b0, b1, b2, aNext, b01, b12, unused);
    for (T* angle : {&a01, &a12, &a23, &b01, &b12}) *angle = std::abs(*angle);
    const T bStep = a12 == 0 ? 0 : a01 == 0 ? b12 * a23 / a12 : (2 * b12 / a12 - b01 / a01) * a23;
    ExtrapolateOnCircle(b0, b1, b2, bNext, bStep, qxStepRadians);
}

// From the origin of a ray to a circle or sphere, 0 when that lies behind. False when the line misses it.
template<class P>
bool GetRayCircleDistance(const P& center, qxCoordinateOf<P> radius, const P& origin, const P& direction,
                          qxCoordinateOf<P>& distance) {
    using T = qxCoordinateOf<P>;
    const auto w = CoordinatesOf(origin) - CoordinatesOf(center);
    const auto& d = CoordinatesOf(direction);
    const T dd = Dot(d, d), b = Dot(d, w), discriminant = b * b - (Dot(w, w) - radius * radius) * dd;
    if (!(dd > 0 && discriminant >= 0)) {
        distance = qxTraits<T>::Huge;
        return false;
    }
    T root = std::sqrt(discriminant);
    if (-b > root) root = -root;
    distance = root > b ? (root - b) / std::sqrt(dd) : 0;
    return true;
}

} // namespace cadcam
