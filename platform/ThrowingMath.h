#pragma once
#include <cstdint>

// For code that runs while floating-point faults throw.
namespace platform {

double Sqrt(double);
double Acos(double);
double Asin(double);
double Exp(double);
double Log(double);
double Pow(double base, double exponent);
double Atan2(double y, double x);
double Fmod(double, double);
std::int64_t ToInteger(double); // towards 0; a fault when there is none

} // namespace platform
