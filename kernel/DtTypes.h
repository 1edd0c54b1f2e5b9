/*
 * Provides the vector, box and placement types that the geometry code computes with, all in double
 * precision. Vectors are plain values combined by free functions, and a placement applies its
 * basis row by row through Dot before it adds its origin. Matrices of either precision enter and
 * leave through the two templates, which is why those are defined here. The settings at the end
 * are one object shared by the whole program.
 */
#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

struct DT_Vec3 {
    double x = 0, y = 0, z = 0;

    // Any index other than 0 and 1 yields z; there is no range check.
    constexpr double operator[](int i) const { return i == 0 ? x : i == 1 ? y : z; }
    constexpr double& operator[](int i) { return i == 0 ? x : i == 1 ? y : z; }
    // Exact comparison of the components, without a tolerance.
    constexpr bool operator==(const DT_Vec3&) const = default;
    constexpr DT_Vec3 operator+(const DT_Vec3& b) const { return {x + b.x, y + b.y, z + b.z}; }
    constexpr DT_Vec3 operator-(const DT_Vec3& b) const { return {x - b.x, y - b.y, z - b.z}; }
    constexpr DT_Vec3 operator-() const { return {-x, -y, -z}; }
    constexpr DT_Vec3 operator*(double s) const { return {x * s, y * s, z * s}; }
    constexpr double length2() const { return x * x + y * y + z * z; }
    double length() const { return std::sqrt(length2()); }
};
constexpr double Dot(const DT_Vec3& a, const DT_Vec3& b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
constexpr DT_Vec3 Cross(const DT_Vec3& a, const DT_Vec3& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline DT_Vec3 ToVec3(const double p[3]) {
    return {p[0], p[1], p[2]};
}
inline void Store(const DT_Vec3& v, double out[3]) {
    out[0] = v.x;
    out[1] = v.y;
    out[2] = v.z;
}

// Minimum and maximum alternate: min x, max x, min y, max y, min z, max z.
struct DT_BBox {
    // The default is the single point at the origin, not an empty box, so growing it would keep
    // the origin inside.
    double v[6] = {0, 0, 0, 0, 0, 0};

    double& min(int axis) { return v[2 * axis]; }
    double& max(int axis) { return v[2 * axis + 1]; }
    double min(int axis) const { return v[2 * axis]; }
    double max(int axis) const { return v[2 * axis + 1]; }
    DT_Vec3 minimum() const { return {v[0], v[2], v[4]}; }
    DT_Vec3 maximum() const { return {v[1], v[3], v[5]}; }
};

struct DT_CenterBox {
    DT_Vec3 center, extent; // half the widths

    static DT_CenterBox of(const DT_Vec3& min, const DT_Vec3& max) {
        // For one axis from 1 to 5 this gives center 3 and extent 2.
        return {(min + max) * 0.5, (max - min) * 0.5};
    }
};

// Maps a local point p to basis * p + origin.
struct DT_Placement {
    enum Flags : uint32_t { Translation = 1, Rotation = 2, Scaling = 4 };

    double basis[3][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}; // [row][column]
    DT_Vec3 origin;
    // inverse() relies on Scaling being set whenever the basis is not orthonormal, so code that
    // fills the basis by hand must keep the flags in step.
    uint32_t flags = 0;

    DT_Vec3 row(int i) const { return {basis[i][0], basis[i][1], basis[i][2]}; }
    DT_Vec3 column(int i) const { return {basis[0][i], basis[1][i], basis[2][i]}; }
    // Leaves out the origin, as directions and differences of points need.
    DT_Vec3 turn(const DT_Vec3& v) const { return {Dot(row(0), v), Dot(row(1), v), Dot(row(2), v)}; }
    // Undoes turn() only while the basis is orthonormal.
    DT_Vec3 turnBack(const DT_Vec3& v) const { // by the transposed basis
        return {basis[0][0] * v.x + basis[1][0] * v.y + basis[2][0] * v.z,
                basis[0][1] * v.x + basis[1][1] * v.y + basis[2][1] * v.z,
                basis[0][2] * v.x + basis[1][2] * v.y + basis[2][2] * v.z};
    }
    DT_Vec3 apply(const DT_Vec3& p) const { return turn(p) + origin; }
    DT_Placement inverse() const;
    double distortion() const;                           // 0 when every length stays what it is
    // A uniform scale of 1.000004 gives about 8e-6 and passes, 1.00001 gives about 2e-5 and fails.
    // A mirroring basis keeps lengths and passes too.
    bool isRigid() const { return distortion() < 1e-5; } // but for the rounding of single precision
    DT_Placement operator*(const DT_Placement& inner) const;

    // Column by column, the translation last; the bottom row has no effect.
    template<class T> static DT_Placement fromMatrix(const T m[16]);
    template<class T> void toMatrix(T m[16]) const;
};

template<class T> DT_Placement DT_Placement::fromMatrix(const T m[16]) {
    DT_Placement p;
    // Row i of column j sits at 4 * j + i, so basis[0][2] comes from m[8].
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) p.basis[i][j] = m[4 * j + i];
    p.origin = {double(m[12]), double(m[13]), double(m[14])};
    // The matrix is not examined, so every flag is set, and inverse() then takes the way that
    // holds for any invertible basis.
    p.flags = Translation | Rotation | Scaling;
    return p;
}

template<class T> void DT_Placement::toMatrix(T m[16]) const {
    for (int i = 0; i < 3; ++i) {
        for (int j = 0; j < 3; ++j) m[4 * j + i] = T(basis[i][j]);
        m[12 + i] = T(origin[i]);
        // Entries 3, 7 and 11 are the bottom row, which with m[15] becomes 0, 0, 0, 1.
        m[4 * i + 3] = 0;
    }
    m[15] = 1;
}

// The largest finite value rather than a true infinity, so std::isinf is false for it and
// subtracting it from itself gives 0, not NaN.
constexpr double DT_Infinite = std::numeric_limits<double>::max();
constexpr double DT_Epsilon = std::numeric_limits<double>::epsilon();

// Process-wide; set before checks run.
struct DT_Settings {
    double accuracy2 = 1e-6;
    double tolerance = DT_Epsilon;
};
// Being inline, this is the same object in every source file that includes the header.
inline DT_Settings DT_settings;
