/*
 * A milling tool whose flank is an arc, placed by three definitions that each hold one of two
 * possible measures. Profile turns them into the full set of dimensions before anything else,
 * because the base class needs the diameter and the flute height first. The public constructors
 * pass that result to a private one, which stores definitions and results side by side and then
 * checks how they fit together. Scaling and comparison therefore have to cover both.
 */
#include "tools/qxBarrelAdvancedMill.h"

#include "tools/BarrelProfile.h"
#include "tools/MillParameters.h"

namespace cadcam {

namespace {

constexpr double Eps = GeometricTolerance;

} // namespace

// Definitions

qxBarrelAdvancedMill::Definition::Definition(std::int32_t units, double metricDefault)
    : qxMeasurable(units), mValue(units == measures::qxMetric ? metricDefault : metricDefault / 25.4) {}

// Both types of each definition hold a length, so the factor applies whatever the type.
void qxBarrelAdvancedMill::Definition::Scale(std::int32_t, const double& factor) {
    mValue *= factor;
}

// The same shape defined through the other measure is not equal.
bool qxBarrelAdvancedMill::Definition::operator==(const Definition& other) const {
    return mType == other.mType && AreClose(mValue, other.mValue);
}

qxBarrelAdvancedMill::FluteHeightDefinition::FluteHeightDefinition(std::int32_t units)
    : Definition(units, 10) {}
// With type 0 the value is the diameter at the top of the flutes, with type 1 their height.
void qxBarrelAdvancedMill::FluteHeightDefinition::SetType(std::uint32_t type) {
    Require(type <= 1, 2289);
    mType = type;
}
// The limit is the same for both types. Whether the value fits the arc shows only in Profile,
// where the other definitions are known.
void qxBarrelAdvancedMill::FluteHeightDefinition::SetValue(double value) {
    Require(value > Eps, 2290);
    mValue = value;
}

// With the other defaults, the flutes are 18 high.
qxBarrelAdvancedMill::AxialPositionDefinition::AxialPositionDefinition(std::int32_t units)
    : Definition(units, 18 - std::sqrt(95.0)) {}
// With type 0 the value is the height of the arc's centre above the tool's lower end, with type 1
// the diameter that the arc has at that end.
void qxBarrelAdvancedMill::AxialPositionDefinition::SetType(std::uint32_t type) {
    Require(type <= 1, 2286);
    mType = type;
}
void qxBarrelAdvancedMill::AxialPositionDefinition::SetValue(double value) {
    Require(value > Eps, 2291);
    mValue = value;
}

qxBarrelAdvancedMill::RadialPositionDefinition::RadialPositionDefinition(std::int32_t units)
    : Definition(units, -2) {}
// With type 0 the value is the distance of the arc's centre from the axis, with type 1 the largest
// diameter of the barrel.
void qxBarrelAdvancedMill::RadialPositionDefinition::SetType(std::uint32_t type) {
    Require(type <= 1, 2283);
    mType = type;
}
// Takes negative values as well: the centre then lies across the axis from the flank, as with the
// default of -2.
void qxBarrelAdvancedMill::RadialPositionDefinition::SetValue(double value) {
    mValue = value;
}

// What follows from the definitions.
struct qxBarrelAdvancedMill::Profile {
    double fluteHeight, upperDiameter, diameter, referenceDiameter, axialPosition, radialPosition;

    // The order matters: the axial step needs the radial position, and the flute step needs both.
    // A negative result of GetArcRise means that the arc can't meet the measure, and is refused.
    Profile(double radius, const FluteHeightDefinition& flutes, const AxialPositionDefinition& axial,
            const RadialPositionDefinition& radial) {
        if (radial.GetType() == 0) {
            radialPosition = radial.GetValue();
            // The arc has to reach past the axis, or there would be no diameter. A radius of 12
            // and a position of -2 give a diameter of 20.
            Require(radius + radialPosition > Eps, 2282);
            diameter = 2 * (radius + radialPosition);
        } else {
            diameter = radial.GetValue();
            radialPosition = diameter / 2 - radius;
            // Rounding in the subtraction shouldn't push a centre off the axis.
            if (std::abs(radialPosition) <= Eps) radialPosition = 0;
        }

        if (axial.GetType() == 0) {
            axialPosition = axial.GetValue();
            // How far the arc extends from its centre at the lower end, where the height is 0.
            const double reach = GetArcRise(radius, axialPosition);
            Require(reach >= 0, 2284);
            referenceDiameter = 2 * (radialPosition + reach);
        } else {
            referenceDiameter = axial.GetValue();
            // The same relation the other way round: from the half width at the lower end to the
            // height of the centre. The result isn't negative, so the centre never lies below that
            // end.
            axialPosition = GetArcRise(radius, referenceDiameter / 2 - radialPosition);
            Require(axialPosition >= 0, 2285);
        }

        if (flutes.GetType() == 0) {
            upperDiameter = flutes.GetValue();
            // Measured upwards from the centre, so with this type the flutes end at or above the
            // widest place. A radius of 12, an upper diameter of 10 and a radial position of -2
            // give the root of 144 - 49, about 9.75.
            const double rise = GetArcRise(radius, upperDiameter / 2 - radialPosition);
            Require(rise >= 0, 2287);
            fluteHeight = axialPosition + rise;
        } else {
            fluteHeight = flutes.GetValue();
            const double reach = GetArcRise(radius, fluteHeight - axialPosition);
            Require(reach >= 0, 2288);
            upperDiameter = 2 * (radialPosition + reach);
        }
    }
};

namespace {

// After a change of units, rounding can put the flutes a little above the shoulder that was made for them.
double MatchShoulder(double fluteHeight, const qxShoulder* shoulder) {
    constexpr double rounding = 1e-8;
    // Without a given shoulder, one is made from this very flute height and there is nothing to
    // match.
    if (!shoulder) return fluteHeight;
    const double shoulderBase = shoulder->GetShoulderBaseLength();
    // Takes the shoulder's number exactly. A larger difference is no rounding and stays as it is.
    return std::abs(fluteHeight - shoulderBase) < rounding ? shoulderBase : fluteHeight;
}

} // namespace

qxBarrelAdvancedMill::qxBarrelAdvancedMill()
    : qxBarrelAdvancedMill(FluteHeightDefinition(), AxialPositionDefinition(), RadialPositionDefinition(),
                           qxGivenCornerRadius, 0.1, 30, 12, CreateDefaultHolder(6),
                           CreateDefaultArbor({{5, 0}, {5, 20}, {6, 30}}), measures::qxMetric) {}

qxBarrelAdvancedMill::qxBarrelAdvancedMill(const FluteHeightDefinition& fluteHeight,
                                           const AxialPositionDefinition& axialPosition,
                                           const RadialPositionDefinition& radialPosition,
                                           std::uint32_t cornerRadiusType, double cornerRadius,
                                           double shoulderLength, double profileRadius,
                                           const qxHolder& holder, const qxArbor& arbor,
                                           const qxShoulder& shoulder, std::int32_t units)
    : qxBarrelAdvancedMill(Profile(profileRadius, fluteHeight, axialPosition, radialPosition), fluteHeight,
                           axialPosition, radialPosition, cornerRadiusType, cornerRadius, shoulderLength,
                           profileRadius, holder, arbor, &shoulder, units) {}

// The null shoulder makes the private constructor build one from the upper diameter and the flute
// height.
qxBarrelAdvancedMill::qxBarrelAdvancedMill(const FluteHeightDefinition& fluteHeight,
                                           const AxialPositionDefinition& axialPosition,
                                           const RadialPositionDefinition& radialPosition,
                                           std::uint32_t cornerRadiusType, double cornerRadius,
                                           double shoulderLength, double profileRadius,
                                           const qxHolder& holder, const qxArbor& arbor, std::int32_t units)
    : qxBarrelAdvancedMill(Profile(profileRadius, fluteHeight, axialPosition, radialPosition), fluteHeight,
                           axialPosition, radialPosition, cornerRadiusType, cornerRadius, shoulderLength,
                           profileRadius, holder, arbor, nullptr, units) {}

qxBarrelAdvancedMill::qxBarrelAdvancedMill(const Profile& profile, const FluteHeightDefinition& fluteHeight,
                                           const AxialPositionDefinition& axialPosition,
                                           const RadialPositionDefinition& radialPosition,
                                           std::uint32_t cornerRadiusType, double cornerRadius,
                                           double shoulderLength, double profileRadius,
                                           const qxHolder& holder, const qxArbor& arbor,
                                           const qxShoulder* shoulder, std::int32_t units)
    : qxConcreteTool(
          profile.diameter, holder, MatchShoulder(profile.fluteHeight, shoulder), arbor, shoulderLength,
          shoulder ? *shoulder : qxShoulder(profile.upperDiameter, profile.fluteHeight, units), units),
      mProfileRadius(profileRadius), mCornerRadius(0), mReferenceDiameter(profile.referenceDiameter),
      mUpperDiameter(profile.upperDiameter),
      mCornerRadiusType(NormalizeCornerRadiusType(cornerRadiusType, cornerRadius)),
      mProfileAxialPosition(profile.axialPosition), mProfileRadialPosition(profile.radialPosition),
      mFluteHeight(fluteHeight), mAxialPosition(axialPosition), mRadialPosition(radialPosition) {
    RunChecks(2167, [&] {
        // The given radius is stored first because GetEffectiveCornerRadius reads it from there.
        // Its result then replaces it, so the member holds the radius in effect: 0 without a
        // corner radius, the largest one with a full corner.
        mCornerRadius = cornerRadius;
        mCornerRadius = GetEffectiveCornerRadius();
        Require(mUpperDiameter <= GetDiameter() + Eps, 2312);
        Require(mCornerRadius <=
                    GetFullCornerRadius(mProfileRadius, mProfileAxialPosition, mProfileRadialPosition) + Eps,
                2293);
        // The barrel has to widen above its lower end. A centre at height 0 would give it the full
        // diameter right there, and is refused.
        Require(mReferenceDiameter < GetDiameter() - Eps, 2281);
        // Needs the corner radius in effect, so it can't move above the lines that settle it.
        const auto fillet = ComputeBarrelFilletParameters(mProfileRadius, mCornerRadius,
                                                          mProfileAxialPosition, mProfileRadialPosition);
        Require(fillet.lowerTangent.x <= GetDiameter() / 2 + Eps &&
                    fillet.lowerTangent.y <= GetFluteLength() + Eps,
                2315);
        // The barrel may close to a point at the top, but further down its lower end needs a
        // width.
        Require(mUpperDiameter >= -ParameterTolerance, 2164);
        RequireDiameter(*this);
        Require(mCornerRadius >= -ParameterTolerance, 2163);
        Require(mReferenceDiameter > Eps, 2280);
    });
}

// Relies on the full corner being the highest type: whatever is neither of the two tested below
// counts as full.
double qxBarrelAdvancedMill::GetEffectiveCornerRadius() const {
    Require(mCornerRadiusType <= qxFullCornerRadius, 2109);
    if (mCornerRadiusType == qxNoCornerRadius) return 0;
    if (mCornerRadiusType == qxGivenCornerRadius) return mCornerRadius;
    return GetFullCornerRadius(mProfileRadius, mProfileAxialPosition, mProfileRadialPosition);
}

// The largest rounding that touches both the lower end and the barrel arc from inside. Its centre
// is then as high as its radius r, and as far from the arc's centre as the two radii differ.
double qxBarrelAdvancedMill::GetFullCornerRadius(double profileRadius, double axialPosition,
                                                 double radialPosition) {
    // The rounding is centred right above or below the arc's centre, so r - axialPosition =
    // profileRadius - r. A radius of 12 and a height of 8 give 10.
    if (radialPosition > Eps) return (profileRadius + axialPosition) / 2;
    // The rounding is centred on the axis, which adds the radial position as the other leg of a
    // right triangle. For 12, 8.25 and -2 this gives about 9.6.
    return (Squared(axialPosition) + Squared(radialPosition) - Squared(profileRadius)) /
           (2 * (axialPosition - profileRadius));
}

// Passes on the resulting dimensions only. Which measures defined them is lost, and so are the
// reference diameter and the position of the arc.
misc::qxAutoPointer<qxBarrelMill> qxBarrelAdvancedMill::ConvertToBarrelMill() const {
    return misc::MakeAuto<qxBarrelMill>(mUpperDiameter, GetDiameter(), GetHolder(), GetToolHeight(),
                                        GetCuttingPartHeight(), GetArbor(), mCornerRadius, mProfileRadius,
                                        GetShoulderDefinitionExtender(), GetUnits());
}

// Compares definitions as well as results, so two tools of one shape that were defined differently
// are not equal.
bool qxBarrelAdvancedMill::operator==(const qxBarrelAdvancedMill& other) const {
    return this == &other ||
           (IsEqual(other) && AreClose(mProfileRadius, other.mProfileRadius) &&
            AreClose(mCornerRadius, other.mCornerRadius) &&
            AreClose(mReferenceDiameter, other.mReferenceDiameter) &&
            AreClose(mUpperDiameter, other.mUpperDiameter) && mCornerRadiusType == other.mCornerRadiusType &&
            AreClose(mProfileAxialPosition, other.mProfileAxialPosition) &&
            AreClose(mProfileRadialPosition, other.mProfileRadialPosition) &&
            mFluteHeight == other.mFluteHeight && mAxialPosition == other.mAxialPosition &&
            mRadialPosition == other.mRadialPosition);
}

// The results are scaled, not derived again from the definitions. A new length has to join one of
// the two lists, or it would keep its old number.
void qxBarrelAdvancedMill::Scale(std::int32_t units, const double& factor) {
    qxTypedRevolvedTool::Scale(units, factor);
    for (double* length : {&mProfileRadius, &mCornerRadius, &mReferenceDiameter, &mUpperDiameter,
                           &mProfileAxialPosition, &mProfileRadialPosition})
        *length *= factor;
    // The list names its type because the three pointers have different types, from which none
    // could be deduced.
    for (Definition* definition :
         std::initializer_list<Definition*>{&mFluteHeight, &mAxialPosition, &mRadialPosition})
        definition->SetUnits(units, factor == 1.0);
}

// The flutes meet the shoulder at the upper diameter, so that is the one to compare with, not the
// largest.
bool qxBarrelAdvancedMill::HasDifferentShoulderDiameter() const {
    return HasOtherShoulderDiameter(mUpperDiameter);
}

} // namespace cadcam
