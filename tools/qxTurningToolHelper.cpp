/*
 * Answers questions about turning tools: whether a corner radius fits an insert, which solid a
 * holder has, and how long the holder or cutting part is. The radius checks first throw on
 * impossible dimensions, then compare the radius with the largest one the shape admits, so false
 * means only that the radius is too big. Questions about the holder send a visitor through the
 * solid definition's Accept and read the result from the visitor afterwards.
 */
#include "tools/qxTurningToolHelper.h"

#include "geometry/contour/ArcOrLineVisitors.h"
#include "geometry/core/qxScalarMath.h"
#include "tools/MillParameters.h"
#include "tools/generic/GrooveInsert.h"
#include "tools/generic/qxToolRadiusCalculator.h"
#include "tools/qxToolTypeQuery.h"

#include <algorithm>

namespace cadcam {

namespace {

void Check(bool condition, const char* text) {
    if (!condition) throw misc::qxException(0, misc::qxstring("`anonymous-namespace'::Validate: ") + text);
}

// The tolerance lets through values that rounding has pushed slightly below zero.
void CheckLength(double length, const char* text) {
    Check(length >= -GeometricTolerance, text);
}

void CheckCornerRadius(double radius) {
    CheckLength(radius, "Corner radius must be greater than zero.");
}

// Takes the angle in radians. It must run before GetLargestCornerRadius, which relies on the
// limits enforced here.
void CheckGroove(std::uint32_t type, double a, double b, double c, double d, double angle) {
    for (const double length : {a, b, c, d})
        CheckLength(length, "Groove linear value must be greater than zero.");
    // Staying below a right angle keeps the cosine that b is later divided by away from zero.
    Check(angle >= -GeometricTolerance && angle < M_PI_2 - GeometricTolerance,
          "Groove angle value must be within (0..90] range");
    // Makes a - c, the head height used for the radius limit, positive.
    Check(c + GeometricTolerance < a, "A size must be greater than C size");
    switch (type) {
    case 0:
    case 2:
        return Check(d >= b - GeometricTolerance, "D size must be greater than B size");
    case 1:
        return Check(d > b + GeometricTolerance, "D size must be greater than B size");
    case 3:
    case 4:
        return Check(d < b - GeometricTolerance, "D size must be less than B size");
    default:
        // Stops unknown types here, so the default branch of GetLargestCornerRadius is reached
        // only by types 1 and 3.
        Check(false, "Invalid groove type.");
    }
}

// Of the circle that touches all sides of a triangle.
double GetInscribedRadius(double a, double b, double c) {
    // Heron's formula with s as half the perimeter: sides 3, 4 and 5 give s = 6 and a radius of
    // sqrt(3 * 2 * 1 / 6) = 1. The clamp catches a flat triangle whose product rounds below zero.
    // Keeping 0.0 as the first argument matters too: if all sides are zero the quotient is NaN,
    // and std::max then returns 0.0.
    const double s = (a + b + c) / 2;
    return std::sqrt(std::max(0.0, (s - a) * (s - b) * (s - c) / s));
}

double GetLargestCornerRadius(std::uint32_t grooveType, double a, double b, double c, double d,
                              double angle) {
    // The edge spans the width b at the given angle, and rise is how far it climbs across that
    // width, b * tan(angle).
    const double head = a - c, edge = b / mathdef::Cos(angle), rise = mathdef::Sin(angle) * edge;
    switch (grooveType) {
    case 0:
        return std::min({a, b, c}) / 2;
    case 2:
        // The triangle has corners (0, 0), (0, c) and (b, rise). With b 3, c 4 and angle 0 its
        // sides are 5, 3 and 4, which allows a radius of 1.
        return GetInscribedRadius(std::hypot(c - rise, b), edge, c);
    case 4:
        // The triangle has corners (b, 0), (0, rise) and ((b + d) / 2, head).
        return GetInscribedRadius(std::hypot((b - d) / 2, head), edge, std::hypot(head - rise, (b + d) / 2));
    default:
        // Two equal corners must fit side by side: a 10, c 6 and b 3 give min(4, 3) / 2 = 1.5.
        return std::min(head, b) / 2;
    }
}

// Stores the address of the visited solid, not a copy, so the solid must outlive what Get returns.
// Get may be called only after Accept has reached one of the two accepted types; others end in the
// throwing template.
class qxTypedExtrudedSolidGetter : public qxEachSolidDefinition<qxTypedExtrudedSolidGetter, double> {
public:
    void Handle(const qxTurningSolidDefinition<double>& solid) { mSolid = &solid; }
    void Handle(const qxContourTurningSolidDefinition<double>& solid) { mSolid = &solid; }
    template<class Other> void Handle(const Other&) {
        throw misc::qxException(
            0, "`anonymous-namespace'::TypedExtrudedSolidDefinitionGetter::Default: Unexpected solid!");
    }
    const qxTypedExtrudedSolidDefinition<double>& Get() const { return *mSolid; }

private:
    const qxTypedExtrudedSolidDefinition<double>* mSolid = nullptr;
};

// Along the shank.
class HolderLengthCalculator : public qxEachSolidDefinition<HolderLengthCalculator, double> {
public:
    void Handle(const qxTurningSolidDefinition<double>& solid) { mLength = solid.GetParameterA(); }
    void Handle(const qxContourTurningSolidDefinition<double>& solid) {
        const auto& box = solid.GetContour().GetBoundingBox();
        // Without an initialized box there are no usable corners to subtract.
        if (!box.IsInitialized()) Fail("Visit: Can't calculate the length!");
        mLength = box.max.y - box.min.y;
    }
    template<class Other> void Handle(const Other&) { Fail("Default: Unexpected solid!"); }
    double GetLength() const { return mLength; }

private:
    [[noreturn]] static void Fail(const char* text) {
        throw misc::qxException(0,
                                std::string("cadcam::qxTurningToolHelper::HolderLengthCalculator::") + text);
    }

    double mLength = 0;
};

template<class Solid> Solid Extract(const qxSolidDefinition<double>& solid) {
    qxSolidExtractor<Solid> extractor;
    solid.Accept(extractor);
    return extractor.GetDefinition();
}

} // namespace

// The limit is half the diameter: a circle of 12 admits a radius up to 6, give or take the
// tolerance.
bool qxTurningToolHelper::IsCornerRadiusValid(double cornerRadius, double inscribedCircleDiameter) {
    CheckCornerRadius(cornerRadius);
    CheckLength(inscribedCircleDiameter, "Inscribed circle diameter must be greater than zero.");
    return cornerRadius <= inscribedCircleDiameter / 2 + GeometricTolerance;
}

// Takes the form angle in degrees. The sine gives the height of the slanted edge, and the smaller
// of width and height must hold two radii: 30 degrees, an edge of 10 and a width of 8 give min(8,
// 5) / 2 = 2.5.
bool qxTurningToolHelper::IsCornerRadiusValid(double cornerRadius, double formAngle, double width,
                                              double cuttingEdgeDistance) {
    const double angle = ToRadians(formAngle);
    CheckCornerRadius(cornerRadius);
    Check(angle >= -GeometricTolerance && angle <= M_PI_2 + GeometricTolerance,
          "Form angle must be within (0..90] range");
    CheckLength(width, "Width must be greater than zero.");
    CheckLength(cuttingEdgeDistance, "Length must be greater than zero.");
    return cornerRadius <=
           std::min(width, mathdef::Sin(angle) * cuttingEdgeDistance) / 2 + GeometricTolerance;
}

bool qxTurningToolHelper::IsCornerRadiusValid(double cornerRadius, std::uint32_t grooveType, double a,
                                              double b, double c, double d, double grooveAngle) {
    const double angle = ToRadians(grooveAngle);
    CheckCornerRadius(cornerRadius);
    CheckGroove(grooveType, a, b, c, d, angle);
    return cornerRadius <= GetLargestCornerRadius(grooveType, a, b, c, d, angle) + GeometricTolerance;
}

qxTurningSolidDefinition<double> qxTurningToolHelper::GetTurningSolidDefinition(const qxTool& tool) {
    return GetTurningSolidDefinition(*tool.GetHolder().GetSolidDefinition());
}

qxTurningSolidDefinition<double>
qxTurningToolHelper::GetTurningSolidDefinition(const qxSolidDefinition<double>& solid) {
    return Extract<qxTurningSolidDefinition<double>>(solid);
}

qxContourTurningSolidDefinition<double>
qxTurningToolHelper::GetContourTurningSolidDefinition(const qxTool& tool) {
    return Extract<qxContourTurningSolidDefinition<double>>(*tool.GetHolder().GetSolidDefinition());
}

// The reference points into the solid passed in, not into the local getter, so it lives as long as
// that solid.
const qxTypedExtrudedSolidDefinition<double>&
qxTurningToolHelper::GetTypedExtrudedSolidDefinition(const qxSolidDefinition<double>& solid) {
    qxTypedExtrudedSolidGetter getter;
    solid.Accept(getter);
    return getter.Get();
}

double qxTurningToolHelper::GetCornerRadius(const qxTool& tool) {
    return qxToolRadiusCalculator::GetCornerRadius(tool);
}

double qxTurningToolHelper::GetMinCornerRadius(const qxTool& tool) {
    // Doubles as the mark for "no arc seen", tested after the loop.
    double smallest = qxTraits<double>::Huge;
    const qx2dContour<double> insert = GetInsertContour(tool, false);
    for (const auto& element : insert.GetElements()) {
        // A fresh visitor for each element keeps an arc found earlier from being counted again for
        // a straight line.
        qx2dArcOrLineConstVisitor<double> visitor;
        std::as_const(*element).AcceptVisitor(visitor);
        if (visitor.arc) smallest = std::min(smallest, visitor.arc->GetRadius());
    }
    if (smallest == qxTraits<double>::Huge)
        throw misc::qxException(0, "cadcam::qxTurningToolHelper::GetMinCornerRadius: No arc found!");
    return smallest;
}

double qxTurningToolHelper::GetHolderLength(const qxTool& tool) {
    HolderLengthCalculator calculator;
    tool.GetHolder().GetSolidDefinition()->Accept(calculator);
    return calculator.GetLength();
}

double qxTurningToolHelper::GetCuttingPartLength(const qxTool& tool) {
    if (!IsTypedTurningTool(tool)) throw qxcadcamException(2020);
    // The IsGrooveTool test is what makes the static_cast valid. Other typed turning tools report
    // 0.
    return IsGrooveTool(tool) ? GetHeadHeight(static_cast<const qxGrooveTurningTool&>(tool)) : 0;
}

bool qxTurningToolHelper::IsContourTurningTool(const qxTool& tool) {
    // Casting a pointer yields null for other tools instead of throwing, and classes derived from
    // the contour tool count too.
    return dynamic_cast<const qxContourTurningTool*>(&tool);
}

bool qxTurningToolHelper::IsGrooveTool(const qxTool& tool) {
    return dynamic_cast<const qxGrooveTurningTool*>(&tool);
}

} // namespace cadcam
