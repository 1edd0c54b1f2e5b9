#pragma once
#include "tools/ConstructorChecks.h"
#include "tools/qxRevolvedTool.h"

#include <cmath>

// What the parameters of several tools have in common.
namespace cadcam {

constexpr double ParameterTolerance = 1e-6, GeometricTolerance = 1e-12;

inline bool AreClose(double a, double b) {
    return std::abs(a - b) <= GeometricTolerance;
}
inline double Squared(double x) {
    return x * x;
}
inline double ToRadians(double degrees) {
    return degrees * qxTraits<double>::DegToRad;
}

inline void RequireLength(double length, std::uint32_t failure) {
    Require(length > GeometricTolerance && std::isfinite(length), failure);
}
inline void RequireDiameter(const qxTypedRevolvedTool& tool) {
    Require(tool.GetDiameter() != 0, 2105);
}
inline void RequireTaperAngle(double angle) {
    Require(angle >= 0.1 && angle <= 89, 2122);
}

// A given radius of nothing is none.
inline std::uint32_t NormalizeCornerRadiusType(std::uint32_t type, double cornerRadius) {
    return type == qxGivenCornerRadius && std::abs(cornerRadius) <= ParameterTolerance ? qxNoCornerRadius
                                                                                       : type;
}

// For tools that only keep a given radius; that of a full one follows from the shape.
inline void ApplyCornerRadiusType(std::uint32_t& type, double& cornerRadius) {
    Require(type <= qxFullCornerRadius, 2109);
    if (type != qxGivenCornerRadius) cornerRadius = 0;
    Require(std::isfinite(cornerRadius), 2163);
    type = NormalizeCornerRadiusType(type, cornerRadius);
}

// Parts of tools that nobody has described, in millimetres.
inline qxHolder CreateDefaultHolder(double boreRadius) {
    return CreateHolderDefinition({{boreRadius, 0}, {23, 0}, {25, 2}, {25, 30}}, measures::qxMetric);
}
inline qxArbor CreateDefaultArbor(const std::vector<qxTPoint2d<double>>& profile) {
    return CreateArborDefinition(profile, measures::qxMetric);
}
inline qxHolder CreateEmptyHolder() {
    return qxHolder(measures::qxMetric);
}
inline qxArbor CreateStubArbor(double height = 0.5) {
    return CreateArborDefinition(1, height, measures::qxMetric);
}

} // namespace cadcam
