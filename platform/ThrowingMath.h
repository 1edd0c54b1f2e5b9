#pragma once

// For code that runs while floating-point faults throw.
namespace platform {

double Sqrt(double);
double Acos(double);
double Asin(double);
double Pow(double base, double exponent);

} // namespace platform
