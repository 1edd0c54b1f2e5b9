#pragma once

// The library's own sine and cosine: the same bits on every platform, and exact zeros at whole quarter turns
// in degrees.
namespace mathdef {

using Float4 = float __attribute__((vector_size(16)));

double Cos(double radians);
double Sin(double radians);
double Tan(double radians);
void SinCos(double radians, double& sine, double& cosine);
float CosDeg(float degrees);
double CosDeg(double degrees);
float SinDeg(float degrees);
double SinDeg(double degrees);

// Arguments beyond the range, as rounding makes them, count as its ends; with a tolerance, so do those near
// the ends.
float SafeAcos(float x);
double SafeAcos(double x);
double SafeAsin(double x);
float SafeAcosTol(float x, float tolerance);
double SafeAcosTol(double x, double tolerance);
float SafeAsinTol(float x, float tolerance);
double SafeAsinTol(double x, double tolerance);
float Atan2(float y, float x);
double Atan2(double y, double x);

// Single precision, four at a time.
Float4 FastSin4(Float4 radians);
Float4 FastCos4(Float4 radians);
void FastSinCos4(Float4 radians, Float4& sine, Float4& cosine);
float FastSinFloat(float radians);
float FastCosFloat(float radians);
void FastSinCosFloat(float radians, float& sine, float& cosine);
float FastTanFloat(float radians);

// By the stored bits: true for -0 and negative NaNs too.
bool SignBit(float);
bool SignBit(double);
bool SignBit(const float*);
bool SignBit(const double*);
bool IsNaN(float);
bool IsNaN(double);

// Absolute with the tolerance up to a magnitude of 2, relative with a fixed fraction beyond.
bool IsNearlyEqual(const float* a, const float* b, float tolerance);
bool IsNearlyEqual(const double* a, const double* b, double tolerance);

} // namespace mathdef
