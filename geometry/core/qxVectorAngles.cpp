/*
 * Measures angles between vectors, converts between directions and spherical angles, and finds
 * normals and projections. Most angles come from Atan2 of a cross and a dot product, where the
 * vectors' lengths cancel out; the acos variants normalise first. Tolerances on products of
 * unnormalised vectors, as in AreParallel and GetAngInRad, are absolute and so depend on the
 * lengths passed in. Failures found here throw a text, while a zero vector met by Normalize throws
 * that method's numbered exception.
 */
#include "geometry/core/qxVectorAngles.h"

#include "geometry/core/qxScalarMath.h"
#include "misc/src/AngleFunctions.h"

#include <numbers>

namespace cadcam {
namespace {

// Compared with squared lengths, so it stands for a length of 1e-12.
constexpr double TinySquare = 1e-24;

[[noreturn]] void Throw(const char* text) {
    throw misc::qxException(0, text);
}

template<class P> auto AngleOfUnitVectors(const P& a, const P& b) {
    using T = decltype(P::x);
    T cosine = Dot(a.GetNormalized(), b.GetNormalized());
    // Rounding can push the product of two unit vectors just past 1; dividing the magnitude by the
    // value leaves exactly 1 or -1.
    if (cosine > 1 || cosine < -1) cosine = std::abs(cosine) / cosine;
    // The cosine is flat near its ends: 1e-10 below 1 is already an angle of about 1.4e-5 radians.
    // GetAngleBetween keeps such small angles apart.
    return mathdef::SafeAcosTol(cosine, T(1e-10));
}

} // namespace

template<class T> T GetDirectionAngleDeg(const qxTPoint2d<T>& v) {
    T angle = mathdef::Atan2(v.y, v.x) * qxTraits<T>::RadToDeg;
    // Atan2 gives negative angles below the x axis: (0, -1) comes out as -90 and is wrapped to
    // 270.
    return misc::WrapAngle360(angle);
}

template<class T> T GetSignedAngle(const qxTPoint2d<T>& a, const qxTPoint2d<T>& b) {
    // Both arguments carry the same factor, the product of the lengths, so nothing needs
    // normalising: (2, 0) and (0, 3) give 6 and 0, a quarter turn.
    return mathdef::Atan2(Cross(a, b), Dot(a, b));
}

template<class T> T GetClockwiseAngleDeg(const qxTPoint2d<T>& a, const qxTPoint2d<T>& b) {
    // The minus sign turns the counter-clockwise angle into a clockwise one: from (1, 0) to (0, 1)
    // it is -90, returned as 270.
    const T angle = -qxTraits<T>::RadToDeg * GetSignedAngle(a, b);
    return angle < 0 ? angle + 360 : angle;
}

template<class T> T GetAngleBetween(const qxTPoint3d<T>& a, const qxTPoint3d<T>& b) {
    // The length of the cross product is never negative, so the result carries no sense of
    // rotation.
    return mathdef::Atan2(Cross(a, b).Length(), Dot(a, b));
}

template<class T> T GetAngleByAcos(const qxTPoint2d<T>& a, const qxTPoint2d<T>& b) {
    return AngleOfUnitVectors(a, b);
}
template<class T> T GetAngleByAcos(const qxTPoint3d<T>& a, const qxTPoint3d<T>& b) {
    return AngleOfUnitVectors(a, b);
}

template<class T> T GetAngInRad(const qxTPoint3d<T>& a, const qxTPoint3d<T>& b, const qxTPoint3d<T>& n) {
    const qxTPoint3d<T> across = Cross(a, b);
    // Its sign tells on which side of the normal the turn from a to b runs. A value near zero
    // leaves that open, and only then are the inputs examined for the cause.
    const T side = Dot(n, across);
    if (std::abs(side) <= qxTraits<T>::Eps) {
        // Zero lengths must be ruled out before the parallel case: a zero vector also has a zero
        // cross product, and its dot product of 0 would make the answer pi.
        if (a.Length2() < TinySquare)
            Throw("Internal Error: first vector length is 0. (function GetAngInRad)");
        if (b.Length2() < TinySquare)
            Throw("Internal Error: second vector length is 0. (function GetAngInRad)");
        if (n.Length2() < TinySquare)
            Throw("Internal Error: normal vector length is 0. (function GetAngInRad)");
        if (across.Length2() < TinySquare) return Dot(a, b) > 0 ? T(0) : std::numbers::pi_v<T>;
        if (AreParallel(a, n, T(TinySquare)))
            Throw("Internal Error: normal vector paralel with first vector. (function GetAngInRad)");
        if (AreParallel(b, n, T(TinySquare)))
            Throw("Internal Error: normal vector paralel with second vector. (function GetAngInRad)");
    }
    const T angle = mathdef::Atan2(across.Length(), Dot(a, b));
    // For a = (1, 0, 0) and b = (0, 1, 0) the normal (0, 0, 1) gives pi/2 and (0, 0, -1) gives
    // -pi/2. The length of the normal does not affect the angle.
    return side < 0 ? -angle : angle;
}

template<class T> void GetDirectionFromAnglesDeg(T azimuth, T polar, qxTPoint3d<T>& direction) {
    // The distance from the z axis, by which the direction in the xy plane is scaled: azimuth 90
    // and polar 90 give (0, 1, 0).
    const T sine = mathdef::SinDeg(polar);
    direction = {mathdef::CosDeg(azimuth) * sine, mathdef::SinDeg(azimuth) * sine, mathdef::CosDeg(polar)};
}

template<class T> void GetSphericalAnglesDeg(const qxTPoint3d<T>& v, T& azimuth, T& polar) {
    // For a unit vector z is the cosine of the polar angle; another length would give a wrong
    // angle here. The conversion to degrees is done in double for float too.
    polar = T(double(mathdef::SafeAcosTol(v.z, T(1e-10))) * qxTraits<double>::RadToDeg);
    const T sideways = std::sqrt(v.x * v.x + v.y * v.y);
    // On the z axis every azimuth describes the same direction, so 0 stands for them all.
    azimuth = 0;
    if (sideways > 1e-12) azimuth = GetDirectionAngleDeg(qxTPoint2d<T>(v.x / sideways, v.y / sideways));
}

template<class T> void GetSphericalAnglesOfVectorDeg(qxTPoint3d<T>& vector, T& azimuth, T& polar) {
    // Stricter than Normalize, which rejects only an exact zero.
    if (vector.Length() < 1e-12) Throw("Can't get angles from zero length vector");
    vector.Normalize();
    GetSphericalAnglesDeg(vector, azimuth, polar);
}

template<class T> bool AreOpposite(const qxTPoint3d<T>& a, const qxTPoint3d<T>& b) {
    // The sum may be up to 1e-3 long in float and 1e-6 in double. (1, 0, 0) and (-2, 0, 0) do not
    // count as opposite, but two zero vectors do.
    return (a + b).Length2() <= (std::is_same_v<T, float> ? T(1e-6) : T(1e-12));
}
template<class T> bool AreParallel(const qxTPoint3d<T>& a, const qxTPoint3d<T>& b, T tolerance) {
    // The tolerance applies to the squared product of both lengths and the sine. Antiparallel
    // vectors pass, and so does a zero vector.
    return Cross(a, b).Length2() <= tolerance;
}
template<class T> bool IsClockwiseOrParallel2d(const qxTPoint2d<T>& a, const qxTPoint2d<T>& b) {
    // The cross product of unit vectors is the sine of the turn from a to b, so exactly opposite
    // vectors pass as well.
    return Cross(a.GetNormalized(), b.GetNormalized()) <= 1e-12;
}
template<class T> bool IsSameDirectionCos(const qxTPoint3d<T>& a, const qxTPoint3d<T>& b, T cosine) {
    // A larger cosine means a narrower cone: 0.5 accepts angles below 60 degrees.
    return Dot(a.GetNormalized(), b.GetNormalized()) > cosine;
}

template<class T> qxTPoint3d<T> GetNormalToVector(const qxTPoint3d<T>& v) {
    constexpr T shortest = qxTraits<T>::Eps2;
    if (v.Length2() <= shortest) Throw("Can`t create normal to zero length vector");
    const qxTPoint3d<T> unit = v.GetNormalized();
    // The first axis not parallel to the vector is used: (1, 0, 0) fails with x, and crossing it
    // with y gives (0, 0, 1).
    for (const qxTPoint3d<T>& axis : {qxTPoint3d<T>(1, 0, 0), qxTPoint3d<T>(0, 1, 0), qxTPoint3d<T>(0, 0, 1)})
        if (const qxTPoint3d<T> normal = Cross(unit, axis); normal.Length2() > shortest)
            return normal.GetNormalized();
    // A vector can be parallel to one axis at most, so a finite one has returned by the second;
    // NaN coordinates fail each comparison and end here.
    Throw("Error, while try to get normal to vector");
}

// Rounding leaves the cross product a little off both vectors; it is straightened in turns.
template<class T> qxTPoint3d<T> GetPrecisionNormal(const qxTPoint3d<T>& a, const qxTPoint3d<T>& b) {
    constexpr T shortest = qxTraits<T>::Eps2, tolerance = qxTraits<T>::Eps;
    constexpr int mostPasses = 10;
    if (a.Length2() <= shortest || b.Length2() <= shortest) return {};
    const qxTPoint3d<T> unitA = a.GetNormalized(), unitB = b.GetNormalized();
    qxTPoint3d<T> normal = Cross(unitA, unitB);
    if (normal.Length2() <= shortest) return {};
    // At unit length the dot products below are sines of the tilt and can be held against a fixed
    // tolerance, even when a and b were almost parallel.
    normal.Normalize();
    T offA = Dot(normal, unitA);
    for (int pass = 0; pass < mostPasses; ++pass) {
        if (std::abs(offA) > tolerance) normal -= unitA * offA;
        if (const T offB = Dot(normal, unitB); std::abs(offB) > tolerance) normal -= unitB * offB;
        // Removing the part along b brings back some along a unless the two are perpendicular, so
        // a is measured again. If their cosine is 0.5, an error of 1e-3 shrinks to 2.5e-4 in one
        // pass; the closer to parallel, the slower this goes.
        offA = Dot(normal, unitA);
        if (std::abs(offA) <= tolerance) return normal.GetNormalized();
    }
    Throw("Can`t get precision normal");
}

template<class T> qxTPoint3d<T> ProjectOnDirection(const qxTPoint3d<T>& a, const qxTPoint3d<T>& direction) {
    const qxTPoint3d<T> unit = direction.GetNormalized();
    // The length and sign of the direction cancel out: (3, 4, 0) on (2, 0, 0) gives (3, 0, 0), and
    // GetPerpendicularComponent returns the remaining (0, 4, 0).
    return unit * Dot(a, unit);
}
template<class T>
qxTPoint3d<T> GetPerpendicularComponent(const qxTPoint3d<T>& a, const qxTPoint3d<T>& direction) {
    return a - ProjectOnDirection(a, direction);
}
template<class T>
qxTPoint3d<T> ProjectPointOnPlane(const qxTPoint3d<T>& point, const qxTPoint3d<T>& unitNormal, T offset) {
    // The bracket is the signed distance from the plane, provided the normal has unit length: (0,
    // 0, 5) with normal (0, 0, 1) and offset 2 moves by -3 to (0, 0, 2).
    return point - unitNormal * (Dot(unitNormal, point) - offset);
}

// The templates are defined only in this file, so a new one needs a line here to be usable
// elsewhere.
#define QX_INSTANTIATE(T)                                                                                    \
    template T GetDirectionAngleDeg(const qxTPoint2d<T>&);                                                   \
    template T GetSignedAngle(const qxTPoint2d<T>&, const qxTPoint2d<T>&);                                   \
    template T GetClockwiseAngleDeg(const qxTPoint2d<T>&, const qxTPoint2d<T>&);                             \
    template T GetAngleBetween(const qxTPoint3d<T>&, const qxTPoint3d<T>&);                                  \
    template T GetAngleByAcos(const qxTPoint2d<T>&, const qxTPoint2d<T>&);                                   \
    template T GetAngleByAcos(const qxTPoint3d<T>&, const qxTPoint3d<T>&);                                   \
    template T GetAngInRad(const qxTPoint3d<T>&, const qxTPoint3d<T>&, const qxTPoint3d<T>&);                \
    template void GetDirectionFromAnglesDeg(T, T, qxTPoint3d<T>&);                                           \
    template void GetSphericalAnglesDeg(const qxTPoint3d<T>&, T&, T&);                                       \
    template void GetSphericalAnglesOfVectorDeg(qxTPoint3d<T>&, T&, T&);                                     \
    template bool AreOpposite(const qxTPoint3d<T>&, const qxTPoint3d<T>&);                                   \
    template bool AreParallel(const qxTPoint3d<T>&, const qxTPoint3d<T>&, T);                                \
    template bool IsClockwiseOrParallel2d(const qxTPoint2d<T>&, const qxTPoint2d<T>&);                       \
    template bool IsSameDirectionCos(const qxTPoint3d<T>&, const qxTPoint3d<T>&, T);                         \
    template qxTPoint3d<T> GetNormalToVector(const qxTPoint3d<T>&);                                          \
    template qxTPoint3d<T> GetPrecisionNormal(const qxTPoint3d<T>&, const qxTPoint3d<T>&);                   \
    template qxTPoint3d<T> ProjectOnDirection(const qxTPoint3d<T>&, const qxTPoint3d<T>&);                   \
    template qxTPoint3d<T> GetPerpendicularComponent(const qxTPoint3d<T>&, const qxTPoint3d<T>&);            \
    template qxTPoint3d<T> ProjectPointOnPlane(const qxTPoint3d<T>&, const qxTPoint3d<T>&, T);
QX_INSTANTIATE(float)
QX_INSTANTIATE(double)
#undef QX_INSTANTIATE

} // namespace cadcam
