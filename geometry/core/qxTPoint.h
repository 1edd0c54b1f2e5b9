/*
 * Holds points and directions of two or three coordinates as plain values, with their arithmetic,
 * products and matrix transforms. The compound operators do the work in place; the free operators
 * take their first operand by value and apply the compound one to that copy. Squared lengths are
 * computed in the coordinate type, so they can overflow before a root is taken. Simple members are
 * inline, while those that throw or format live in qxTPoint.cpp and exist for the types
 * instantiated there.
 */
#pragma once

#include "geometry/core/qxcadcamException.h"

#include <cmath>
#include <cstddef>
#include <cstdint>
#include <type_traits>

namespace cadcam {

// A declaration is enough here, because the Transform members need the full type only where they
// are instantiated; qxTPoint.cpp includes qxMatrix.h for that.
template<class T, int R, int C> struct qxMatrix;

// Constants that differ between float and double.
template<class T> struct qxTraits;
template<> struct qxTraits<float> {
    static constexpr const char* Word = "float";
    // Eps2 is the square of Eps, so that squared lengths can be tested without a root.
    static constexpr float Eps = 1e-6f, Eps2 = 1e-12f;
    static constexpr float Huge = 3e38f; // the bounds of the empty box
    static constexpr float RadToDeg = 57.29578f, DegToRad = 0.017453292f;
};
template<> struct qxTraits<double> {
    static constexpr const char* Word = "double";
    static constexpr double Eps = 1e-12, Eps2 = 1e-24;
    static constexpr double Huge = 1e308;
    static constexpr double RadToDeg = 57.29577951308232, DegToRad = 0.017453292519943295;
};

// A position or a direction in the plane.
template<class T> struct qxTPoint2d {
    T x{}, y{};

    constexpr qxTPoint2d() = default;
    constexpr qxTPoint2d(T xValue, T yValue) : x(xValue), y(yValue) {}
    template<class U>
    requires(!std::is_same_v<U, T>) explicit constexpr qxTPoint2d(const qxTPoint2d<U>& o)
        : x(T(o.x)), y(T(o.y)) {}

    // Exact comparison by value: 0 equals -0, and a NaN equals nothing, itself included. The
    // vectors in qxTVector.h compare by bits instead.
    constexpr bool operator==(const qxTPoint2d&) const = default;
    constexpr qxTPoint2d& operator+=(const qxTPoint2d& o) {
        x += o.x;
        y += o.y;
        return *this;
    }
    constexpr qxTPoint2d& operator-=(const qxTPoint2d& o) {
        x -= o.x;
        y -= o.y;
        return *this;
    }
    constexpr qxTPoint2d& operator*=(T s) {
        x *= s;
        y *= s;
        return *this;
    }
    // The divisor comes by value, so p /= p.x divides both coordinates by the old x. A zero
    // divisor is not tested for.
    constexpr qxTPoint2d& operator/=(T s) {
        x /= s;
        y /= s;
        return *this;
    }

    constexpr T Length2() const { return x * x + y * y; }
    T Length() const { return std::sqrt(Length2()); }
    void Normalize(); // an exactly zero vector throws
    qxTPoint2d GetNormalized() const;
};

// A position or a direction in space; also with int coordinates, whose arithmetic wraps and truncates.
template<class T> struct qxTPoint3d {
    T x{}, y{}, z{};

    constexpr qxTPoint3d() = default;
    constexpr qxTPoint3d(T xValue, T yValue, T zValue) : x(xValue), y(yValue), z(zValue) {}
    template<class U>
    requires(!std::is_same_v<U, T>) explicit constexpr qxTPoint3d(const qxTPoint3d<U>& o)
        : x(T(o.x)), y(T(o.y)), z(T(o.z)) {}

    constexpr bool operator==(const qxTPoint3d&) const = default;
    // The branches yield references to the members, so the result can be assigned to.
    // ThrowBadIndex is declared to return T& only to fit into this chain.
    constexpr T& operator[](std::size_t i) { return i == 0 ? x : i == 1 ? y : i == 2 ? z : ThrowBadIndex(); }
    constexpr const T& operator[](std::size_t i) const { return const_cast<qxTPoint3d&>(*this)[i]; }
    // The coordinates lie one after another from x, so the pointer may be read as an array of
    // three.
    T* Data() { return &x; }
    const T* Data() const { return &x; }

    constexpr qxTPoint3d& operator+=(const qxTPoint3d& o) {
        x += o.x;
        y += o.y;
        z += o.z;
        return *this;
    }
    constexpr qxTPoint3d& operator-=(const qxTPoint3d& o) {
        x -= o.x;
        y -= o.y;
        z -= o.z;
        return *this;
    }
    constexpr qxTPoint3d& operator*=(T s) {
        x *= s;
        y *= s;
        z *= s;
        return *this;
    }
    constexpr qxTPoint3d& operator/=(T s) {
        x /= s;
        y /= s;
        z /= s;
        return *this;
    }

    constexpr T Length2() const { return x * x + y * y + z * z; }
    T Length() const {
        // The sum is formed in T and only then widened. With int, (50000, 0, 0) gives 2500000000,
        // which wraps to -1794967296; the length returned is then 0, and Normalize takes that as
        // its sign to go through double.
        const double squared = Length2();
        if constexpr (std::is_integral_v<T>)
            if (squared < 0) return 0; // the sum of squares has wrapped
        // For int the root is cut to a whole number: (1, 1, 1) has length 1.
        return T(std::sqrt(squared));
    }
    constexpr bool IsZero() const { return x == 0 && y == 0 && z == 0; }
    bool IsEqualTol(const qxTPoint3d& o, T tolerance) const;       // for each coordinate, inclusive
    bool IsWithinDistance(const qxTPoint3d& o, T tolerance) const; // inclusive

    // An exactly zero vector throws, except where a zero vector is the answer.
    void Normalize();
    qxTPoint3d GetNormalized() const;
    qxTPoint3d GetNormalizedOrZero() const;
    qxTPoint3d GetOrthogonal() const; // some unit vector perpendicular to this one

    void ZeroSmallCoordinates(T tolerance);
    misc::qxstring ToString(std::uint16_t precision = 5) const;

    // Multiplied builds a complete new point before the assignment, so no row sees a coordinate
    // that has already been changed.
    void Transform(const qxMatrix<T, 3, 3>& m) { *this = Multiplied(m); }
    void Transform(const qxMatrix<T, 3, 3>& m, const qxTPoint3d& translation) {
        *this = Multiplied(m) += translation;
    }
    // A vector is neither translated nor divided by the fourth coordinate.
    void Transform(const qxMatrix<T, 4, 4>& m, bool isVector) {
        // Points are columns and the translation stands in column 3, so a zero here drops it for
        // vectors.
        const T w = isVector ? T(0) : T(1);
        const auto row = [&](int r) { return m(r, 0) * x + m(r, 1) * y + m(r, 2) * z + m(r, 3) * w; };
        // Taken before the assignment below, because row reads the coordinates. With an identity
        // matrix changed to have translation (4, 0, 0) and 2 in the last corner, the point (2, 0,
        // 0) becomes (6, 0, 0) / 2 = (3, 0, 0), while the vector (2, 0, 0) stays as it is.
        const T scale = row(3);
        *this = {row(0), row(1), row(2)};
        if (!isVector && scale != T(1)) *this /= scale;
    }

private:
    [[noreturn]] static T& ThrowBadIndex() { throw qxcadcamException(2250); }
    qxTPoint3d Multiplied(const qxMatrix<T, 3, 3>& m) const {
        const auto row = [&](int r) { return m(r, 0) * x + m(r, 1) * y + m(r, 2) * z; };
        return {row(0), row(1), row(2)};
    }
};

// Keeps the operators below from being considered for types that are not points.
template<class P>
concept qxPointType = requires(P p) {
    p.x;
    p.y;
    p += p;
};
template<qxPointType P> constexpr P operator+(P a, const P& b) {
    return a += b;
}
template<qxPointType P> constexpr P operator-(P a, const P& b) {
    return a -= b;
}
// P is deduced from the point alone and the factor converts to its coordinate type. A double point
// can be multiplied by 2, but an int point multiplied by 0.5 is multiplied by 0.
template<qxPointType P> constexpr P operator*(P a, decltype(P::x) s) {
    return a *= s;
}
template<qxPointType P> constexpr P operator*(decltype(P::x) s, P a) {
    return a *= s;
}
template<qxPointType P> constexpr P operator/(P a, decltype(P::x) s) {
    return a /= s;
}

template<class T> constexpr T Dot(const qxTPoint2d<T>& a, const qxTPoint2d<T>& b) {
    return a.x * b.x + a.y * b.y;
}
template<class T> constexpr T Dot(const qxTPoint3d<T>& a, const qxTPoint3d<T>& b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
// The product of the lengths and the sine of the angle from a to b; positive when b lies
// counter-clockwise of a, as (1, 0) and (0, 1) give 1.
template<class T> constexpr T Cross(const qxTPoint2d<T>& a, const qxTPoint2d<T>& b) {
    return a.x * b.y - a.y * b.x;
}
// Perpendicular to both by the right-hand rule, x cross y being z. Parallel vectors give zero, and
// swapping the arguments flips the sign.
template<class T> constexpr qxTPoint3d<T> Cross(const qxTPoint3d<T>& a, const qxTPoint3d<T>& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
template<qxPointType P> constexpr auto SquaredDistance(const P& a, const P& b) {
    return (b - a).Length2();
}

// Arrays of points are read and written as runs of coordinates.
static_assert(sizeof(qxTPoint2d<float>) == 8 && std::is_trivially_copyable_v<qxTPoint2d<float>>);
static_assert(sizeof(qxTPoint3d<double>) == 24 && std::is_trivially_copyable_v<qxTPoint3d<double>>);

// Keep this list in step with the instantiations in qxTPoint.cpp; for another coordinate type the
// members defined there would have no code to link to.
extern template struct qxTPoint2d<float>;
extern template struct qxTPoint2d<double>;
extern template struct qxTPoint3d<int>;
extern template struct qxTPoint3d<float>;
extern template struct qxTPoint3d<double>;

} // namespace cadcam

using cadcam::qxTPoint2d;
using cadcam::qxTPoint3d;
using cadcam::qxTraits;
