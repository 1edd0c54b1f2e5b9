/*
 * Solves polynomials up to degree four in closed form and holds the matrix and n-vector helpers
 * that aren't inline. The quartic is shifted to lose its cubic term, then either solved in y^2 or
 * split into two quadratics by a root of its cubic resolvent. That root comes from kubsolve and is
 * polished by polyrefine before the split. Roots go into the caller's array, which needs room for
 * as many as the degree. Nothing is kept between calls; failures throw MathFehler.
 */
#include "collision/contact/ProfMath.h"

#include "collision/contact/ProfErrors.h"
#include "geometry/core/qxScalarMath.h"

#include <algorithm>

namespace prof {

namespace {

constexpr double kTwoPi = 6.28318530717958;

// quartsolve picks its path by q == 0 exactly. Without this, a q that is only rounding would go
// through the resolvent, whose constant term -q^2 would then be almost nothing.
double ZeroIfTiny(double x) {
    return std::abs(x) < 1e-12 ? 0 : x;
}

// The even quartic y^4 + p y^2 + r.
int SolveBiquadratic(double p, double r, double roots[4]) {
    // Solved as a quadratic in y^2. For y^4 - 5 y^2 + 4 this is 6.25 - 4 = 2.25, so y^2 is 1 or 4
    // and the roots are -2, -1, 1, 2.
    const double discriminant = p * p / 4 - r;
    if (std::abs(discriminant) < 1e-12) {
        // Both values of y^2 coincide at -p / 2, which is negative for a positive p and leaves no
        // real y.
        if (p > 0) return 0;
        if (p == 0) {
            roots[0] = 0;
            return 1;
        }
        const double s = std::sqrt(-p / 2);
        roots[0] = -s, roots[1] = s;
        return 2;
    }
    if (discriminant < 0) return 0;
    // Here y^2 factors out, leaving y^2 = 0 and y^2 = -p. p can't be 0 any more, as the
    // discriminant would have been caught above.
    if (r == 0) {
        if (p > 0) {
            roots[0] = 0;
            return 1;
        }
        const double s = std::sqrt(-p);
        roots[0] = -s, roots[1] = 0, roots[2] = s;
        return 3;
    }
    const double smaller = -p / 2 - std::sqrt(discriminant), larger = std::sqrt(discriminant) - p / 2;
    if (larger < 0) return 0;
    const double outer = std::sqrt(larger);
    if (smaller < 0) {
        roots[0] = -outer, roots[1] = outer;
        return 2;
    }
    const double inner = std::sqrt(smaller);
    roots[0] = -outer, roots[1] = -inner, roots[2] = inner, roots[3] = outer;
    return 4;
}

// The positive root of the resolvent of y^4 + p y^2 + q y + r, q != 0.
double SolveResolvent(double p, double q, double r) {
    // In ascending order, as polyrefine wants them. The value at 0 is -q^2, below zero, while the
    // cubic grows without bound, so a positive root exists; kubsolve sorts ascending, so the last
    // one is it.
    const double coefficients[] = {-q * q, p * p - 4 * r, 2 * p, 1};
    double roots[3];
    const int count = kubsolve(coefficients[3], coefficients[2], coefficients[1], coefficients[0], roots);
    if (count == 0) {
        Diagnose("quartsolve: kubische Gleichung hat keine Loesung!\n");
        throw MathFehler();
    }
    double root = roots[count - 1];
    try {
        root = polyrefine(3, coefficients, root, 5);
    } catch (const MathFehler&) {
        // Beside a double root the slope vanishes; the closed form is as good as it gets.
    }
    // Written as a negation so that NaN is refused too. The caller takes the square root and
    // divides by it.
    if (!(root > 0)) {
        Diagnose(" quartsolve: kubische Gleichung hat keine positive Loesung!");
        throw MathFehler();
    }
    return root;
}

} // namespace

Mat3 matmul3(const Mat3& a, const Mat3& b) {
    Mat3 product;
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j)
            product.m[3 * i + j] =
                a.m[3 * i] * b.m[j] + a.m[3 * i + 1] * b.m[3 + j] + a.m[3 * i + 2] * b.m[6 + j];
    return product;
}

double dotn(const double* a, const double* b, int n) {
    double sum = 0;
    for (int i = 0; i < n; ++i) sum += a[i] * b[i];
    return sum;
}

// The vector must not be zero, since its length is the divisor.
void normn(double* v, int n) {
    const double length = std::sqrt(dotn(v, v, n));
    for (int i = 0; i < n; ++i) v[i] /= length;
}

// out may be x or y itself, because each element is read before it is written.
void lincombn(double a, const double* x, double b, const double* y, double* out, int n) {
    for (int i = 0; i < n; ++i) out[i] = a * x[i] + b * y[i];
}

int quadsolve(double a, double b, double c, double roots[2]) {
    // Only an exact 0 counts as linear; a tiny a still goes through the quadratic formula.
    if (a == 0) {
        if (b == 0) return c == 0 ? 3 : 0;
        roots[0] = -c / b;
        return 1;
    }
    // Dividing by a first keeps the roots ascending for either sign of a. For x^2 - 3x + 2, half
    // is -1.5 and the discriminant 0.25, which gives 1 and 2.
    const double half = b / a * 0.5, discriminant = half * half - c / a;
    if (discriminant < 0) return 0;
    if (discriminant == 0) {
        roots[0] = -half;
        return 1;
    }
    roots[0] = -half - std::sqrt(discriminant);
    roots[1] = std::sqrt(discriminant) - half;
    return 2;
}

int kubsolve(double a, double b, double c, double d, double roots[3]) {
    if (a == 0) {
        Diagnose("kubsolve: a=0\n");
        throw MathFehler();
    }
    // The reduced cubic y^3 + p y + q, with x = y - shift.
    const double b1 = b / a, c1 = c / a, d1 = d / a, shift = b1 / 3;
    const double p = c1 - b1 * b1 / 3, q = 2 * b1 * b1 * b1 / 27 - b1 * c1 / 3 + d1;
    const double discriminant = q * q * 0.25 + p * p * p / 27;

    // Has to come before the test of q: with both 0 there is a triple root, which is reported
    // once.
    if (p == 0) {
        roots[0] = std::cbrt(-q) - shift;
        return 1;
    }
    if (q == 0) {
        if (p > 0) {
            roots[0] = -shift;
            return 1;
        }
        const double s = std::sqrt(-p);
        roots[0] = -s - shift, roots[1] = -shift, roots[2] = s - shift;
        return 3;
    }
    if (discriminant > 0) {
        const double s = std::sqrt(discriminant);
        roots[0] = std::cbrt(-q / 2 - s) + std::cbrt(s - q / 2) - shift;
        return 1;
    }
    // A simple root w and a double root -w / 2. For y^3 - 3y + 2, w = cbrt(-8) = -2 and the double
    // root is 1.
    if (discriminant == 0) {
        const double w = std::cbrt(-4 * q);
        roots[0] = std::min(w, -w / 2) - shift;
        roots[1] = std::max(w, -w / 2) - shift;
        return 2;
    }
    // Three real roots. The negative discriminant implies p < 0, so the square root is real and s
    // isn't 0.
    const double s = std::sqrt(p * p * p / -27), k = 2 * std::cbrt(s);
    const double angle = mathdef::SafeAcos(q / (-2 * s));
    roots[0] = k * mathdef::Cos(angle / 3) - shift;
    roots[1] = k * mathdef::Cos((angle + kTwoPi) / 3) - shift;
    roots[2] = k * mathdef::Cos((angle - kTwoPi) / 3) - shift;
    // The cosines come out as largest, smallest and middle, because angle / 3 lies between 0 and
    // 60 degrees.
    std::sort(roots, roots + 3);
    return 3;
}

int quartsolve(double a, double b, double c, double d, double e, double roots[4]) {
    if (a == 0) {
        Diagnose("quartsolve: a=0\n");
        throw MathFehler();
    }
    // The reduced quartic y^4 + p y^2 + q y + r, with x = y - b1 / 4.
    const double b1 = b / a, c1 = c / a, d1 = d / a, e1 = e / a;
    const double p = ZeroIfTiny(c1 - 3 * b1 * b1 / 8);
    const double q = ZeroIfTiny(b1 * b1 * b1 / 8 - b1 * c1 / 2 + d1);
    const double r = ZeroIfTiny(b1 * b1 * c1 / 16 - 3 * b1 * b1 * b1 * b1 / 256 - b1 * d1 / 4 + e1);

    int count = 0;
    if (q == 0) {
        count = SolveBiquadratic(p, r, roots);
    } else {
        // It splits into y^2 + s y + (z + p - q/s)/2 and y^2 - s y + (z + p + q/s)/2.
        const double z = SolveResolvent(p, q, r), root = -std::sqrt(z);
        // For y^4 - 25 y^2 + 60 y - 36 the largest resolvent root is 25. s = -5 gives y^2 - 5y + 6
        // with the roots 2 and 3, s = 5 gives y^2 + 5y - 6 with -6 and 1.
        for (const double s : {root, -root}) {
            const double discriminant = z / 4 - (z + p - q / s) / 2;
            if (discriminant == 0) roots[count++] = -s / 2;
            if (discriminant > 0) {
                roots[count++] = -s / 2 - std::sqrt(discriminant);
                roots[count++] = -s / 2 + std::sqrt(discriminant);
            }
        }
        // Each pair ascends, but the pairs may overlap or come in the wrong order, as 2, 3, -6, 1
        // above.
        std::sort(roots, roots + count);
    }
    for (int i = 0; i < count; ++i) roots[i] -= b1 / 4;
    return count;
}

double polyrefine(int degree, const double* coefficients, double x, int maxSteps) {
    double correction = 1;
    for (int step = 0; step < maxSteps; ++step) {
        // Dividing by (x - root) three times leaves the value, the slope and half the curvature.
        double c[6] = {};
        // A fresh copy for each step, since the division overwrites the coefficients.
        std::copy(coefficients, coefficients + degree + 1, c);
        for (int pass = 0; pass < 3; ++pass)
            for (int i = degree - 1; i >= pass; --i) c[i] += x * c[i + 1];

        // Tested before the slope, so that an x which already hits a double root is returned
        // instead of throwing.
        if (std::abs(c[0]) < 1e-30) return x;
        if (std::abs(c[1]) < 1e-30) throw MathFehler();
        const double slope2 = c[1] * c[1], bend = c[2] * c[0];
        if (slope2 != 0 && bend != 0 && slope2 != 2 * bend) correction = 1 / (1 - 2 * bend / slope2);
        const double change = c[0] * correction / c[1];
        if (std::abs(change) < 1e-15 * std::abs(x)) return x;
        x -= change;
    }
    return x;
}

} // namespace prof
