#include "platform/ThrowingMath.h"

#include <cmath>
#include <limits>

namespace platform {

// Calls through a pointer that may have changed are the only ones that the compiler lets throw.
using Function = double (*)(double);
using BinaryFunction = double (*)(double, double);
static const volatile Function CallSqrt = std::sqrt, CallAcos = std::acos, CallAsin = std::asin,
                               CallExp = std::exp, CallLog = std::log;
static const volatile BinaryFunction CallPow = std::pow, CallAtan2 = std::atan2, CallFmod = std::fmod;

double Sqrt(double x) {
    return CallSqrt(x);
}
double Acos(double x) {
    return CallAcos(x);
}
double Asin(double x) {
    return CallAsin(x);
}
double Exp(double x) {
    return CallExp(x);
}
double Log(double x) {
    return CallLog(x);
}
double Pow(double base, double exponent) {
    return CallPow(base, exponent);
}
double Atan2(double y, double x) {
    return CallAtan2(y, x);
}
double Fmod(double x, double divisor) {
    return CallFmod(x, divisor);
}

std::int64_t ToInteger(double x) {
    if (std::isgreaterequal(x, -0x1p63) && std::isless(x, 0x1p63)) return std::int64_t(x);
    // The compiler lets a division throw, but not a conversion.
    const volatile double zero = 0;
    const volatile double fault = zero / zero;
    static_cast<void>(fault);
    return std::numeric_limits<std::int64_t>::min();
}

} // namespace platform
