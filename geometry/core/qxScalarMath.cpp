/*
 * Sine, cosine and tangent computed from fixed constants, along with inverse functions that accept
 * arguments slightly out of range, comparisons with a tolerance and tests on the bits of a number.
 * The double versions take off multiples of pi or half pi, evaluate a polynomial on the small
 * remainder and restore the sign from the parity of the multiple. The Fast versions do the same in
 * single precision on four lanes at once: GetFastTerms prepares both polynomials, and SineOf and
 * CosineOf pick from them. The scalar Fast functions run a single lane of these.
 */
#include "geometry/core/qxScalarMath.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>
#include <iterator>
#include <limits>
#include <numbers>

namespace mathdef {
namespace {

constexpr double FromBits(std::uint64_t bits) {
    return std::bit_cast<double>(bits);
}

constexpr double OneOverPi = FromBits(0x3fd45f306dc9c883), TwoOverPi = FromBits(0x3fe45f306dc9c883),
                 DegToRad = FromBits(0x3f91df46a2529d39);
// Pi and half pi in parts with short mantissas, so that their products with a number of turns are exact.
constexpr double PiParts[] = {FromBits(0x400921fb54000000), FromBits(0x3e210b4611000000),
                              FromBits(0x3c54c4c662000000), FromBits(0x3a81701b839a2520)};
// Each part is half of its counterpart in PiParts.
constexpr double HalfPiParts[] = {FromBits(0x3ff921fb54000000), FromBits(0x3e110b4611000000),
                                  FromBits(0x3c44c4c662000000), FromBits(0x3a71701b839a2520)};
// Highest power first. These are magnitudes; SineKernel alternates the signs, whereas the tangent
// table carries its own.
constexpr double SinePolynomial[] = {
    FromBits(0x3c62622b22d526be), FromBits(0x3ce94fa618796592), FromBits(0x3d6ae7ea531357bf),
    FromBits(0x3de6124601c23966), FromBits(0x3e5ae64567cb5786), FromBits(0x3ec71de3a5568a50),
    FromBits(0x3f2a01a01a019fc7), FromBits(0x3f8111111111110f), FromBits(0x3fc5555555555555)};
constexpr double TangentPolynomial[] = {
    FromBits(0x3ee544edff52e83a),  -FromBits(0x3efb366e6d9429f7), FromBits(0x3f0b70cbc186548c),
    -FromBits(0x3efffc2ae9f60ac4), FromBits(0x3f12bc52247ad13c),  FromBits(0x3f1539a23b0672a1),
    FromBits(0x3f300c7cc6118688),  FromBits(0x3f4348bd3a0519d7),  FromBits(0x3f57db716a6f0e45),
    FromBits(0x3f6d6d27424f3255),  FromBits(0x3f8226e3dc60384d),  FromBits(0x3f9664f483dd2a6c),
    FromBits(0x3faba1ba1bb771bb),  FromBits(0x3fc111111110f3e1),  FromBits(0x3fd5555555555573)};

// Takes the parts off one by one, largest first. Adding them up beforehand would round away the
// digits that the small parts contribute.
double Reduce(double x, double count, const double (&parts)[4]) {
    for (double part : parts) x -= count * part;
    return x;
}

// Counts beyond 32 bits have no meaning left in their low bits.
std::int64_t ToInteger(double count) {
    // Converting a double out of range to an integer is undefined, so such counts become 0. A NaN
    // fails the comparison and becomes 0 as well.
    return std::abs(count) < 9e18 ? std::int64_t(count) : 0;
}

// Expects d within about a quarter turn of zero. The polynomial yields just the small correction
// to d, which is added last so that little precision is lost.
double SineKernel(double d) {
    const double s = d * d;
    const auto& c = SinePolynomial;
    double u = c[1] - s * c[0];
    u = u * s - c[2];
    u = u * s + c[3];
    u = u * s - c[4];
    u = u * s + c[5];
    u = u * s - c[6];
    u = u * s + c[7];
    u = u * s - c[8];
    u = u * s;
    return u * d + d;
}

template<class T> T SafeAtan2(T y, T x) {
    constexpr T pi = std::numbers::pi_v<T>;
    if (x == 0) {
        if (y > 0) return pi / 2;
        if (y < 0) return -pi / 2;
        // Both are zero, so their sign bits decide: a negative x gives pi, otherwise 0, and the
        // result takes the sign of y. A comparison with 0 couldn't tell -0 from 0.
        return std::copysign(SignBit(x) ? pi : T(0), SignBit(y) ? T(-1) : T(1));
    }
    if (y == 0) return x > 0 ? T(0) : pi;
    return std::atan2(y, x);
}

// With zero tolerance this alters just arguments beyond 1 or -1, such as 1.0000001 after rounding,
// for which std::acos would return NaN. A larger tolerance also snaps values near the ends: with
// 0.001, 0.9995 gives 0. A NaN passes through.
template<class T> T ClampedAcos(T x, T tolerance) {
    if (x > 1 - tolerance) return 0;
    if (x < tolerance - 1) return std::numbers::pi_v<T>;
    return std::acos(x);
}

template<class T> T ClampedAsin(T x, T tolerance) {
    if (x > 1 - tolerance) return std::numbers::pi_v<T> / 2;
    if (x < tolerance - 1) return -std::numbers::pi_v<T> / 2;
    return std::asin(x);
}

// For operands that aren't negative. A quotient that would overflow becomes the largest number,
// also for a zero divisor, and one that would underflow becomes 0. For 0 / 0 the first test fails
// and the second gives 0.
template<class T> T SafeQuotient(T difference, T divisor) {
    using Limits = std::numeric_limits<T>;
    if (divisor < 1 && difference > divisor * Limits::max()) return Limits::max();
    if (difference == 0 || (divisor > 1 && difference < divisor * Limits::min())) return 0;
    return difference / divisor;
}

template<class T> bool AreNearlyEqual(T a, T b, T tolerance, T fraction) {
    const T difference = std::abs(a - b);
    if (std::abs(a) <= 2 && std::abs(b) <= 2) return difference <= tolerance;
    // The larger quotient counts, so the order of a and b doesn't matter. The caller's tolerance
    // plays no part here: with a fraction of 1e-4, 1000 and 1000.05 are equal, as 0.05 / 1000 is
    // 5e-5.
    return std::max(SafeQuotient(difference, std::abs(b)), SafeQuotient(difference, std::abs(a))) <= fraction;
}

using Int4 = std::int32_t __attribute__((vector_size(16)));

constexpr float FourOverPi = std::bit_cast<float>(0x3fa2f983u);
constexpr std::int32_t SignMask = std::int32_t(0x80000000);

// What sine and cosine have in common: the octant, and both polynomials of the reduced argument.
struct FastTerms {
    Int4 octant, xSign;
    Float4 cosine, sine;
};

FastTerms GetFastTerms(Float4 x) {
    constexpr float r[] = {std::bit_cast<float>(0xbf490000u), std::bit_cast<float>(0xb97da000u),
                           std::bit_cast<float>(0xb3222169u)};
    constexpr float c[] = {std::bit_cast<float>(0x37ccf5ceu), std::bit_cast<float>(0xbab6061au),
                           std::bit_cast<float>(0x3d2aaaa5u)};
    constexpr float p[] = {std::bit_cast<float>(0xb94ca1f9u), std::bit_cast<float>(0x3c08839eu),
                           std::bit_cast<float>(0xbe2aaaa3u)};
    FastTerms terms;
    terms.xSign = Int4(x) & SignMask;
    x = Float4(Int4(x) & ~SignMask);
    // Rounds the octant up to an even number, so the remainder lies within an eighth of a turn of
    // zero: x = 2 gives 2.546, then 2, and leaves 2 - pi / 2 = 0.429. The product has to fit into
    // 32 bits.
    terms.octant = (__builtin_convertvector(x * FourOverPi, Int4) + 1) & ~1;
    const Float4 y = __builtin_convertvector(terms.octant, Float4);
    x = ((x + y * r[0]) + y * r[1]) + y * r[2];
    const Float4 z = x * x;
    terms.cosine = ((z * c[0] + c[1]) * z + c[2]) * z * z - z * 0.5f + 1.0f;
    terms.sine = ((z * p[0] + p[1]) * z + p[2]) * z * x + x;
    return terms;
}

// Each lane of the mask has to be all ones or all zeros, as vector comparisons deliver it.
Float4 Select(Int4 mask, Float4 whereSet, Float4 elsewhere) {
    return Float4((mask & Int4(whereSet)) | (~mask & Int4(elsewhere)));
}

Float4 SineOf(const FastTerms& t) {
    // Octants 4 and 6 are the negative half of the wave. The shift moves bit 2 to the sign bit,
    // and the sign of x flips it again because sine is odd.
    const Int4 sign = t.xSign ^ ((t.octant & 4) << 29);
    return Float4(Int4(Select((t.octant & 2) == 0, t.sine, t.cosine)) ^ sign);
}

Float4 CosineOf(const FastTerms& t) {
    // Cosine is sine a quarter turn ahead, which swaps the roles of the polynomials. For x = 2 the
    // octant becomes 0, so the sine of 0.429 is taken and negated: -0.416. The sign of x is
    // ignored, as cosine is even.
    const Int4 octant = t.octant - 2;
    const Int4 sign = (~octant & 4) << 29;
    return Float4(Int4(Select((octant & 2) == 0, t.sine, t.cosine)) ^ sign);
}

} // namespace

// Takes off the nearest multiple of pi; an odd one flips the sign. For x = 3 the count is 1 and d
// = -0.1416, so the kernel gets 0.1416 and returns 0.1411.
double Sin(double x) {
    const double count = std::floor(x * OneOverPi + 0.5);
    const double d = Reduce(x, count, PiParts);
    return SineKernel(ToInteger(count) & 1 ? -d : d);
}

// Takes off an odd number of quarter turns, where cosine crosses zero and behaves like a sine. For
// x = 1 the count is 1 and d = -0.5708, so the kernel gets 0.5708 and returns 0.5403. Counts 1, 5,
// 9 negate d; 3, 7, 11 don't.
double Cos(double x) {
    const double turns = std::floor(x * OneOverPi), count = turns + turns + 1;
    const double d = Reduce(x, count, HalfPiParts);
    return SineKernel(ToInteger(count) & 2 ? d : -d);
}

// After an odd number of quarter turns the tangent is the reciprocal of that of -d. For x = 2 the
// count is 1 and d = 0.4292; the polynomial gives -0.4577 for -d, and 1 / u is -2.185.
double Tan(double x) {
    const double count = std::floor(x * TwoOverPi + 0.5);
    const bool odd = ToInteger(count) & 1;
    double d = Reduce(x, count, HalfPiParts);
    if (odd) d = -d;
    const double s = d * d;
    double u = TangentPolynomial[0];
    for (std::size_t i = 1; i < std::size(TangentPolynomial); ++i) u = u * s + TangentPolynomial[i];
    u = u * s * d + d;
    return odd ? 1 / u : u;
}

void SinCos(double x, double& sine, double& cosine) {
    sine = Sin(x);
    cosine = Cos(x);
}

// These angles give exactly 0, which the rounded radians wouldn't. Larger ones such as 450 go
// through Cos.
double CosDeg(double a) {
    return std::abs(a) == 90 || std::abs(a) == 270 ? 0 : Cos(a * DegToRad);
}
float CosDeg(float a) {
    return float(CosDeg(double(a)));
}
// Zero needs no case of its own, because the kernel returns 0 for it.
double SinDeg(double a) {
    return std::abs(a) == 180 || std::abs(a) == 360 ? 0 : Sin(a * DegToRad);
}
float SinDeg(float a) {
    return float(SinDeg(double(a)));
}

float SafeAcos(float x) {
    return ClampedAcos(x, 0.f);
}
double SafeAcos(double x) {
    return ClampedAcos(x, 0.);
}
double SafeAsin(double x) {
    return ClampedAsin(x, 0.);
}
float SafeAcosTol(float x, float tolerance) {
    return ClampedAcos(x, tolerance);
}
double SafeAcosTol(double x, double tolerance) {
    return ClampedAcos(x, tolerance);
}
float SafeAsinTol(float x, float tolerance) {
    return ClampedAsin(x, tolerance);
}
double SafeAsinTol(double x, double tolerance) {
    return ClampedAsin(x, tolerance);
}
float Atan2(float y, float x) {
    return SafeAtan2(y, x);
}
double Atan2(double y, double x) {
    return SafeAtan2(y, x);
}

Float4 FastSin4(Float4 x) {
    return SineOf(GetFastTerms(x));
}
Float4 FastCos4(Float4 x) {
    return CosineOf(GetFastTerms(x));
}
// Prepares the terms once for both results, so this costs less than calling FastSin4 and FastCos4.
void FastSinCos4(Float4 x, Float4& sine, Float4& cosine) {
    const FastTerms terms = GetFastTerms(x);
    sine = SineOf(terms);
    cosine = CosineOf(terms);
}
float FastSinFloat(float x) {
    return FastSin4(Float4{x, 0, 0, 0})[0];
}
float FastCosFloat(float x) {
    return FastCos4(Float4{x, 0, 0, 0})[0];
}
void FastSinCosFloat(float x, float& sine, float& cosine) {
    Float4 sines, cosines;
    FastSinCos4(Float4{x, 0, 0, 0}, sines, cosines);
    sine = sines[0];
    cosine = cosines[0];
}
float FastTanFloat(float x) {
    float sine, cosine;
    FastSinCosFloat(x, sine, cosine);
    return sine / cosine;
}

// Reads the bit itself, so it also holds for -0 and NaN, where x < 0 is false.
bool SignBit(float x) {
    return std::bit_cast<std::uint32_t>(x) >> 31;
}
bool SignBit(double x) {
    return std::bit_cast<std::uint64_t>(x) >> 63;
}
bool SignBit(const float* x) {
    return SignBit(*x);
}
bool SignBit(const double* x) {
    return SignBit(*x);
}
// A NaN has all exponent bits set and a nonzero mantissa; infinity equals the limit and doesn't
// count. Working on the bits keeps the test intact under compiler options that assume there are no
// NaNs.
bool IsNaN(float x) {
    return (std::bit_cast<std::uint32_t>(x) & 0x7fffffffu) > 0x7f800000u;
}
bool IsNaN(double x) {
    return (std::bit_cast<std::uint64_t>(x) & 0x7fffffffffffffffu) > 0x7ff0000000000000u;
}

// The tolerance applies while both magnitudes are at most 2; beyond that the fixed fraction
// decides. Both pointers are read without a check for null.
bool IsNearlyEqual(const float* a, const float* b, float tolerance) {
    return AreNearlyEqual(*a, *b, tolerance, 1e-4f);
}
bool IsNearlyEqual(const double* a, const double* b, double tolerance) {
    return AreNearlyEqual(*a, *b, tolerance, 1e-12);
}

} // namespace mathdef
