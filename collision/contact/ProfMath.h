/*
 * Supplies the vector and matrix arithmetic on which the contact geometry is built, and declares
 * the polynomial solvers. Vectors and matrices are plain values, and the small operations are
 * inline. Functions ending in 2 work on x and y, so with the tool's axis along z they measure
 * across the axis; those ending in 3 use all the parts. Normalising divides by the length
 * unchecked, so callers must not pass a vector of length zero.
 */
#pragma once
#include <cmath>

// Vectors, rotations and polynomial roots of the contact solver, in double.
namespace prof {

struct Vec3 {
    double x = 0, y = 0, z = 0;
};
constexpr Vec3 operator+(const Vec3& a, const Vec3& b) {
    return {a.x + b.x, a.y + b.y, a.z + b.z};
}
constexpr Vec3 operator-(const Vec3& a, const Vec3& b) {
    return {a.x - b.x, a.y - b.y, a.z - b.z};
}
constexpr Vec3 operator-(const Vec3& a) {
    return {-a.x, -a.y, -a.z};
}
constexpr Vec3 operator*(const Vec3& a, double s) {
    return {a.x * s, a.y * s, a.z * s};
}
constexpr Vec3 operator*(double s, const Vec3& a) {
    return a * s;
}

// Starts as the identity, so a default matrix leaves vectors unchanged.
struct Mat3 {
    double m[9] = {1, 0, 0, 0, 1, 0, 0, 0, 1}; // row-major
};

constexpr double dot2(const Vec3& a, const Vec3& b) {
    return a.x * b.x + a.y * b.y;
}
constexpr double dot3(const Vec3& a, const Vec3& b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
constexpr Vec3 cross3(const Vec3& a, const Vec3& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
// The distance from the z axis when v is a point.
inline double len2(const Vec3& v) {
    return std::sqrt(dot2(v, v));
}
inline double len3(const Vec3& v) {
    return std::sqrt(dot3(v, v));
}
// Leaves z as it is, unlike lincomb2 and matvec2, which set it to 0. A vector along z has no
// length here and must not be passed.
inline void norm2(Vec3& v) {
    const double length = len2(v);
    v.x /= length;
    v.y /= length;
}
inline void norm3(Vec3& v) {
    const double length = len3(v);
    v = {v.x / length, v.y / length, v.z / length};
}
constexpr Vec3 lincomb3(double a, const Vec3& x, double b, const Vec3& y) {
    return {a * x.x + b * y.x, a * x.y + b * y.y, a * x.z + b * y.z};
}
constexpr Vec3 matvec3(const Mat3& a, const Vec3& v) {
    return {a.m[0] * v.x + a.m[1] * v.y + a.m[2] * v.z, a.m[3] * v.x + a.m[4] * v.y + a.m[5] * v.z,
            a.m[6] * v.x + a.m[7] * v.y + a.m[8] * v.z};
}
// For a rotation this is also the inverse.
constexpr Mat3 transpose3(const Mat3& a) {
    return {{a.m[0], a.m[3], a.m[6], a.m[1], a.m[4], a.m[7], a.m[2], a.m[5], a.m[8]}};
}
Mat3 matmul3(const Mat3& a, const Mat3& b);

double dotn(const double* a, const double* b, int n);
void normn(double* v, int n);
void lincombn(double a, const double* x, double b, const double* y, double* out, int n);
constexpr Vec3 lincomb2(double a, const Vec3& x, double b, const Vec3& y) {
    return {a * x.x + b * y.x, a * x.y + b * y.y, 0};
}
// The four numbers are row-major, as in Mat3.
constexpr Vec3 matvec2(const double a[4], const Vec3& v) {
    return {a[0] * v.x + a[1] * v.y, a[2] * v.x + a[3] * v.y, 0};
}
// For unit directions.
constexpr bool parallelwithin(double tolerance, const Vec3& d1, const Vec3& d2) {
    // For unit vectors the right side is the squared sine of the angle between them, so opposite
    // directions count as parallel too. The tolerance is thus a sine, close to the angle in
    // radians when small.
    return tolerance * tolerance > 1 - dot3(d1, d2) * dot3(d1, d2);
}
constexpr bool coincidentwithin(double tolerance, const Vec3& p1, const Vec3& p2) {
    // Compares squares to spare the root. The comparison is strict: with tolerance 0 even equal
    // points don't coincide.
    return tolerance * tolerance > dot3(p2 - p1, p2 - p1);
}

// Real roots in ascending order, a double root once; the result is their number. quadsolve answers 3 when
// every x solves the equation.
int quadsolve(double a, double b, double c, double roots[2]);
// Both throw MathFehler when a is 0; they don't fall back to the lower degree.
int kubsolve(double a, double b, double c, double d, double roots[3]);
int quartsolve(double a, double b, double c, double d, double e, double roots[4]);
// Polishes the root x0; the coefficients ascend, degree + 1 of them, and the degree is at most 5.
double polyrefine(int degree, const double* coefficients, double x0, int maxSteps);

} // namespace prof
