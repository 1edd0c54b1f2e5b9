/*
 * Rotates vectors and points about axes, lines and within planes, and rounds values to steps.
 * RotateAwayFrom is the core: RotateInPlane checks its input before calling it, and
 * RotateAboutAxis supplies the second direction of the plane by a cross product.
 * RotatePointAboutLine goes through GetCirclePoint instead. The sense of a positive angle differs
 * between the functions, so check it at each before exchanging one for another.
 */
#include "geometry/core/qxVectorRotations.h"

#include "geometry/core/qxScalarMath.h"
#include "geometry/core/qxVectorAngles.h"

#include <numbers>

namespace cadcam {
namespace {

constexpr std::uint32_t ZeroVector = 2254, ParallelVectors = 2257, NotPerpendicular = 2258;
constexpr double TinySquare = 1e-24, Tiny = 1e-12;

template<class T> void CheckNotZero(const qxTPoint3d<T>& a, const qxTPoint3d<T>& b) {
    // Also rejects lengths up to 1e-12, not just exact zeros.
    if (a.Length2() <= T(TinySquare) || b.Length2() <= T(TinySquare)) throw qxcadcamException(ZeroVector);
}
template<class T> void CheckPerpendicular(const qxTPoint3d<T>& a, const qxTPoint3d<T>& b) {
    // The dot product is not normalised, so long vectors must be closer to a right angle to pass.
    if (std::abs(Dot(a, b)) > qxTraits<T>::Eps) throw qxcadcamException(NotPerpendicular);
}
template<class T> T RoundToMultiple(T value, T step) {
    // The sign below is value / size, which would be 0 / 0.
    if (value == 0) return value;
    const T size = std::abs(value), sign = value / size, rest = std::fmod(size, step);
    // Halves go away from zero: with step 1, 2.5 becomes 3 and -2.5 becomes -3. The step must be
    // positive.
    return (step * T(0.5) > rest ? size - rest : step - rest + size) * sign;
}

} // namespace

template<class T>
qxTPoint3d<T> GetCirclePoint(const qxTPoint3d<T>& u, const qxTPoint3d<T>& w, T angle, T radius) {
    // The angle runs from u towards w: 0 gives u and a quarter turn w, each times the radius. It
    // is a circle only if both are perpendicular unit vectors, which is not checked.
    return (u * T(mathdef::Cos(angle)) + w * T(mathdef::Sin(angle))) * radius;
}

template<class T> qxTPoint3d<T> RotateAwayFrom(const qxTPoint3d<T>& a, const qxTPoint3d<T>& b, T angle) {
    // Returned before b is normalised, so a zero b does not throw here.
    if (angle == 0) return a;
    const qxTPoint3d<T> unitB = b.GetNormalized();
    // The vector is split into a part along b and one across it, which are then turned as two
    // plane coordinates.
    T along = Dot(a, unitB);
    qxTPoint3d<T> across = a;
    if (std::abs(along) <= qxTraits<T>::Eps)
        along = 0;
    else
        across = a - ProjectOnDirection(a, ProjectOnDirection(a, b));
    const T length = across.Length(), co = T(mathdef::Cos(angle)), si = T(mathdef::Sin(angle));
    // For a = (3, 4, 0), b = (0, 1, 0) and a quarter turn, along is 4 and length 3, giving (4, -3,
    // 0): the length is kept. An across of exactly zero, from a parallel to b, would throw here.
    return across.GetNormalized() * (length * co + along * si) + unitB * (along * co - length * si);
}

template<class T> qxTPoint3d<T> RotateInPlane(const qxTPoint3d<T>& a, const qxTPoint3d<T>& b, T angle) {
    // Must come first, because a zero vector would also count as parallel and report the wrong
    // code.
    CheckNotZero(a, b);
    if (AreParallel(a, b, T(TinySquare))) throw qxcadcamException(ParallelVectors);
    return RotateAwayFrom(a, b, angle);
}

template<class T> qxTPoint3d<T> RotateAboutAxis(const qxTPoint3d<T>& v, const qxTPoint3d<T>& axis, T angle) {
    CheckNotZero(v, axis);
    CheckPerpendicular(v, axis);
    // The cross product points a quarter turn counter-clockwise of v, and the turn goes away from
    // it: about z, (1, 0, 0) goes to (0, -1, 0) in a positive quarter turn.
    return RotateAwayFrom(v, Cross(axis, v), angle);
}

template<class T>
qxTPoint3d<T> RotatePointAboutLine(const qxTPoint3d<T>& point, const qxTPoint3d<T>& direction, T angle,
                                   const qxTPoint3d<T>& origin) {
    CheckNotZero(point, direction);
    // Both checks take the point as measured from the coordinate origin, not from the line's
    // origin.
    CheckPerpendicular(direction, point);
    if (std::abs(double(angle)) <= Tiny || std::abs(double(angle) - 2 * std::numbers::pi) <= Tiny)
        return point;
    const qxTPoint3d<T> r = point - origin;
    if (r.Length() <= Tiny) return point;
    // Of two unit vectors, so the length of across is the sine of the angle between r and the
    // line, whatever the distance.
    const qxTPoint3d<T> unit = direction.GetNormalized(), across = Cross(r.GetNormalized(), unit);
    if (across.Length() <= Tiny) return point; // it lies on the line
    const qxTPoint3d<T> side = across.GetNormalized(), radial = Cross(unit, side);
    // The foot of the point on the line plus a circle about it. With the angle negated, a positive
    // quarter turn about z takes (1, 0, 0) to (0, 1, 0), opposite to RotateAboutAxis.
    return origin + unit * Dot(unit, r) + GetCirclePoint(radial, side, -angle, Dot(radial, r));
}

// A positive angle turns y towards -z; the two functions below turn x towards z and x towards -y.
template<class T> qxTPoint3d<T> RotateAboutX(const qxTPoint3d<T>& v, T angle) {
    const T co = T(mathdef::Cos(angle)), si = T(mathdef::Sin(angle));
    return {v.x, v.y * co + v.z * si, v.z * co - v.y * si};
}
template<class T> qxTPoint3d<T> RotateAboutY(const qxTPoint3d<T>& v, T angle) {
    const T co = T(mathdef::Cos(angle)), si = T(mathdef::Sin(angle));
    return {v.x * co - v.z * si, v.y, v.x * si + v.z * co};
}
template<class T> qxTPoint3d<T> RotateAboutZ(const qxTPoint3d<T>& v, T angle) {
    const T co = T(mathdef::Cos(angle)), si = T(mathdef::Sin(angle));
    return {v.x * co + v.y * si, v.y * co - v.x * si, v.z};
}

double RoundToStep(double value, double step) {
    return RoundToMultiple(value, step);
}

template<class T> T SnapCoordinate(T value, T tolerance) {
    // Only small coordinates are rounded, so larger ones keep their exact bits.
    if (value == 0 || std::abs(value) > tolerance) return value;
    constexpr T unit = qxTraits<T>::Eps;
    constexpr T step = std::is_same_v<T, float> ? T(0.001) : T(1e-6);
    // The grid is unit times step, 1e-9 in float and 1e-18 in double: in float 2.4e-9 becomes
    // 2e-9, and in double 4e-19 becomes 0.
    return RoundToMultiple(value / unit, step) * unit;
}
template<class T> qxTPoint3d<T> SnapCoordinates(const qxTPoint3d<T>& v, T tolerance) {
    return {SnapCoordinate(v.x, tolerance), SnapCoordinate(v.y, tolerance), SnapCoordinate(v.z, tolerance)};
}
template<class T> qxTPoint3d<T> SnapAndNormalize(const qxTPoint3d<T>& v) {
    // Snapping first clears rounding residue, so (4e-19, 0, 1) in double becomes exactly (0, 0,
    // 1). If every coordinate snaps to zero, GetNormalized throws.
    return SnapCoordinates(v, T(1e-5)).GetNormalized();
}

#define QX_INSTANTIATE(T)                                                                                    \
    template qxTPoint3d<T> GetCirclePoint(const qxTPoint3d<T>&, const qxTPoint3d<T>&, T, T);                 \
    template qxTPoint3d<T> RotateAwayFrom(const qxTPoint3d<T>&, const qxTPoint3d<T>&, T);                    \
    template qxTPoint3d<T> RotateInPlane(const qxTPoint3d<T>&, const qxTPoint3d<T>&, T);                     \
    template qxTPoint3d<T> RotateAboutAxis(const qxTPoint3d<T>&, const qxTPoint3d<T>&, T);                   \
    template qxTPoint3d<T> RotatePointAboutLine(const qxTPoint3d<T>&, const qxTPoint3d<T>&, T,               \
                                                const qxTPoint3d<T>&);                                       \
    template qxTPoint3d<T> RotateAboutX(const qxTPoint3d<T>&, T);                                            \
    template qxTPoint3d<T> RotateAboutY(const qxTPoint3d<T>&, T);                                            \
    template qxTPoint3d<T> RotateAboutZ(const qxTPoint3d<T>&, T);                                            \
    template T SnapCoordinate(T, T);                                                                         \
    template qxTPoint3d<T> SnapCoordinates(const qxTPoint3d<T>&, T);                                         \
    template qxTPoint3d<T> SnapAndNormalize(const qxTPoint3d<T>&);
QX_INSTANTIATE(float)
QX_INSTANTIATE(double)
#undef QX_INSTANTIATE

} // namespace cadcam
