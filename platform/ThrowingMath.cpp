#include "platform/ThrowingMath.h"

#include <cmath>

namespace platform {

// Calls through a pointer that may have changed are the only ones that the compiler lets throw.
using Function = double (*)(double);
static const volatile Function CallSqrt = std::sqrt, CallAcos = std::acos, CallAsin = std::asin;
static double (*const volatile CallPow)(double, double) = std::pow;

double Sqrt(double x) {
    return CallSqrt(x);
}
double Acos(double x) {
    return CallAcos(x);
}
double Asin(double x) {
    return CallAsin(x);
}
double Pow(double base, double exponent) {
    return CallPow(base, exponent);
}

} // namespace platform
