/*
 * Provides small fixed-size vectors and builds orthonormal frames from them. Division,
 * normalisation and the frame functions rest on one another: Normalize scales by a reciprocal, and
 * UnitCross and Orthonormalize depend on its answer of zero for vectors that are too short.
 * Callers therefore test for a zero vector where they would otherwise catch an exception. Indices
 * are not checked.
 */
#pragma once
#include <bit>
#include <cmath>
#include <cstdint>
#include <type_traits>

namespace mathdef {

// The vectors of coordinate systems. Their lengths never fail: what is too short to normalise becomes zero,
// and a division by zero gives a large number in place of infinity. Comparisons go by the stored bits.
template<class T, int N> struct qxTVector {
    static constexpr T Huge = std::is_same_v<T, float> ? T(3e38) : T(1e308);
    // Kept in double and compared with the length, not with its square.
    static constexpr double ShortestLength = 1e-12;

    T c[N]{};

    constexpr qxTVector() = default;
    // Takes exactly N values and casts each to T, so whole numbers may be passed inside braces.
    template<class... U>
    requires(sizeof...(U) == N) constexpr qxTVector(U... coordinates) : c{T(coordinates)...} {}

    constexpr T& operator[](std::int32_t i) { return c[i]; }
    constexpr const T& operator[](std::int32_t i) const { return c[i]; }
    constexpr T& x() { return c[0]; }
    constexpr T& y() { return c[1]; }
    constexpr T& z() requires(N > 2) { return c[2]; }
    constexpr T x() const { return c[0]; }
    constexpr T y() const { return c[1]; }
    constexpr T z() const requires(N > 2) { return c[2]; }

    // By the coordinates' bit patterns as unsigned numbers: -1, 0 or 1.
    std::int32_t Compare(const qxTVector& other) const {
        using Bits = std::conditional_t<std::is_same_v<T, float>, std::uint32_t, std::uint64_t>;
        for (int i = 0; i < N; ++i) {
            const Bits a = std::bit_cast<Bits>(c[i]), b = std::bit_cast<Bits>(other.c[i]);
            // The first differing coordinate decides. The sign is the top bit, so negative numbers
            // rank above positive ones: 1 comes before -1, and -1 before -2. This is a consistent
            // order even with NaNs, but not a numeric one.
            if (a != b) return a < b ? -1 : 1;
        }
        return 0;
    }
    bool operator==(const qxTVector& o) const { return Compare(o) == 0; }
    bool operator<(const qxTVector& o) const { return Compare(o) < 0; }
    bool operator<=(const qxTVector& o) const { return Compare(o) <= 0; }
    bool operator>(const qxTVector& o) const { return Compare(o) > 0; }
    bool operator>=(const qxTVector& o) const { return Compare(o) >= 0; }

    qxTVector& operator+=(const qxTVector& o) {
        for (int i = 0; i < N; ++i) c[i] += o.c[i];
        return *this;
    }
    qxTVector& operator-=(const qxTVector& o) {
        for (int i = 0; i < N; ++i) c[i] -= o.c[i];
        return *this;
    }
    qxTVector& operator*=(T s) {
        for (T& coordinate : c) coordinate *= s;
        return *this;
    }
    qxTVector& operator/=(T s) {
        // Multiplying by the reciprocal may differ from a true division in the last bits.
        if (s != 0) return *this *= 1 / s;
        // The signs are lost: (-1, 0) divided by 0 gives Huge in both coordinates.
        for (T& coordinate : c) coordinate = Huge;
        return *this;
    }
    friend qxTVector operator+(qxTVector a, const qxTVector& b) { return a += b; }
    friend qxTVector operator-(qxTVector a, const qxTVector& b) { return a -= b; }
    friend qxTVector operator*(qxTVector a, T s) { return a *= s; }
    friend qxTVector operator*(T s, qxTVector a) { return a *= s; }
    friend qxTVector operator/(qxTVector a, T s) { return a /= s; }
    // A zero coordinate becomes -0, which the bitwise comparison tells apart from 0: the negative
    // of (1, 0) does not equal (-1, 0).
    qxTVector operator-() const {
        qxTVector negated;
        for (int i = 0; i < N; ++i) negated.c[i] = -c[i];
        return negated;
    }

    T Dot(const qxTVector& o) const {
        T sum = c[0] * o.c[0];
        for (int i = 1; i < N; ++i) sum += c[i] * o.c[i];
        return sum;
    }
    T SquaredLength() const { return Dot(*this); }
    T Length() const { return std::sqrt(SquaredLength()); }
    qxTVector& Normalize() {
        const T length = Length();
        // A NaN length fails the comparison as well and gives the zero vector.
        return double(length) > ShortestLength ? *this *= 1 / length : *this = qxTVector();
    }
    qxTVector GetNormalized() const { return qxTVector(*this).Normalize(); }

    qxTVector Cross(const qxTVector& o) const requires(N == 3) {
        return {c[1] * o.c[2] - c[2] * o.c[1], c[2] * o.c[0] - c[0] * o.c[2], c[0] * o.c[1] - c[1] * o.c[0]};
    }
    qxTVector UnitCross(const qxTVector& o) const requires(N == 3) { return Cross(o).Normalize(); }

    // u, v and w become a right-handed frame; w is normalised first unless it has unit length.
    static void GenerateComplementBasis(qxTVector& u, qxTVector& v, qxTVector& w,
                                        bool isUnit) requires(N == 3) {
        if (!isUnit) w.Normalize();
        // Taking the larger of x and y keeps the root below at no less than about 0.7 for a unit
        // w, so r stays small. A w that is zero or normalises to zero must not come here.
        const bool alongX = std::abs(w[0]) >= std::abs(w[1]);
        const T side = alongX ? w[0] : w[1], r = T(1 / double(std::sqrt(side * side + w[2] * w[2])));
        u = alongX ? qxTVector(-w[2] * r, T(0), w[0] * r) : qxTVector(T(0), w[2] * r, -w[1] * r);
        // With u perpendicular to the unit w, this makes u cross v equal w. For w = (0, 0, 1), u
        // is (-1, 0, 0) and v is (0, -1, 0).
        v = w.Cross(u);
    }
    // The order matters: u keeps its direction, v loses its part along u, and w its parts along
    // both, each step needing the earlier vectors at unit length. From u = (2, 0, 0) and v = (3,
    // 4, 0) come (1, 0, 0) and (0, 1, 0). A vector that depends on the earlier ones can end as
    // zero, and the handedness is not checked.
    static void Orthonormalize(qxTVector& u, qxTVector& v, qxTVector& w) requires(N == 3) {
        u.Normalize();
        v = (v - u.Dot(v) * u).Normalize();
        w = (w - (v.Dot(w) * v + u.Dot(w) * u)).Normalize();
    }
};

template<class T> using qxTVector2 = qxTVector<T, 2>;
template<class T> using qxTVector3 = qxTVector<T, 3>;

} // namespace mathdef
