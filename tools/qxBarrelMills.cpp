/*
 * Builds and checks six kinds of milling cutter with curved profiles, each from a handful of
 * radii, diameters and heights. A constructor hands the dimensions common to all tools to
 * qxConcreteTool, keeps the lengths special to its shape, and then requires that the arcs can meet
 * in a real profile; each broken rule has its own number. Where the caller names no shoulder, it
 * is either built here from the width and height at the top of the flutes or left to the base.
 * Scale must cover each stored length, derived ones included, as nothing is recomputed or checked
 * again afterwards.
 */
#include "tools/qxBarrelMills.h"

#include "tools/BarrelProfile.h"
#include "tools/MillParameters.h"
#include "tools/qxBarrelAdvancedMill.h"

namespace cadcam {

namespace {

// Slack for comparing computed geometry. Limits on single parameters mostly use ParameterTolerance
// instead, so the two are not interchangeable in the checks below.
constexpr double Eps = GeometricTolerance;

// The numbers carry no unit of their own, so this arbor suits just the default constructors, which
// pass qxMetric along with it.
qxArbor CreateBarrelMillArbor() {
    return CreateDefaultArbor({{5, 0}, {5, 20}, {6, 30}});
}

// As given, unless the profile is higher. Rounding doesn't count: after a change of units, the shortest
// flutes would no longer agree with the shoulder.
double GetFluteLengthFor(double profileHeight, double fluteLength) {
    constexpr double rounding = 1e-8;
    // A flute length of 0, as the default tangent and taper mills pass, therefore asks for the
    // shortest flutes that hold the profile. A length that is short by 5e-9 is kept as given, one
    // that is short by 1e-6 is replaced by the profile's height.
    return profileHeight - fluteLength > rounding ? profileHeight : fluteLength;
}

} // namespace

// Barrel mill

qxBarrelMill::qxBarrelMill()
    : qxBarrelMill(10, 20, CreateDefaultHolder(6), 30, 18, CreateBarrelMillArbor(), 0.1, 12,
                   measures::qxMetric) {}

// The shape is checked in the body, not earlier, because Check reads the diameter, flutes and
// shoulder back through the base's getters as well as the three members set here.
qxBarrelMill::qxBarrelMill(double upperDiameter, double diameter, const qxHolder& holder,
                           double shoulderLength, double fluteLength, const qxArbor& arbor,
                           double cornerRadius, double profileRadius, const qxShoulder& shoulder,
                           std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, shoulder, units),
      mUpperDiameter(upperDiameter), mCornerRadius(cornerRadius), mProfileRadius(profileRadius) {
    RunChecks(2167, [this] { Check(); });
}

// The barrel has narrowed to the upper diameter where the flutes end, so the shoulder made here
// takes that diameter and starts from the flute length. Using the cutting diameter would leave a
// step that HasDifferentShoulderDiameter reports.
qxBarrelMill::qxBarrelMill(double upperDiameter, double diameter, const qxHolder& holder,
                           double shoulderLength, double fluteLength, const qxArbor& arbor,
                           double cornerRadius, double profileRadius, std::int32_t units)
    : qxBarrelMill(upperDiameter, diameter, holder, shoulderLength, fluteLength, arbor, cornerRadius,
                   profileRadius, qxShoulder(upperDiameter, fluteLength, units), units) {}

// Height of the profile arc's centre, and so of the widest point, above the tip. It is worked out
// downwards from the top of the flutes, where the arc has the upper diameter. Nothing stores it,
// so it follows the other dimensions through Scale by itself.
double qxBarrelMill::GetProfileAxialPosition() const {
    // Distance of the arc's centre from the axis, negative when it lies on the far side. With the
    // default diameter 20 and profile radius 12 it is 10 - 12 = -2, so the upper radius 5 is 7
    // away from the centre.
    const double center = GetDiameter() / 2 - mProfileRadius;
    return GetFluteLength() - GetArcRise(mProfileRadius, mUpperDiameter / 2 - center);
}

// Goes from single dimensions to the way the arcs fit together. The simple limits come first
// because the height and the square root further down are computed from those values.
void qxBarrelMill::Check() const {
    const double radius = GetDiameter() / 2, flutes = GetFluteLength();
    Require(mUpperDiameter >= ParameterTolerance, 2309);
    Require(flutes >= ParameterTolerance, 2310);
    // Flutes may end level with the shoulder but not above it; the defaults have 18 against 30.
    Require(flutes - GetShoulderLength() <= ParameterTolerance, 2311);
    // Equal diameters are allowed, which puts the widest point right at the top of the flutes.
    Require(mUpperDiameter - GetDiameter() <= ParameterTolerance, 2312);

    const double height = GetProfileAxialPosition();
    // The widest point must lie above the tip, yet by less than the profile radius, so that the
    // circle of the profile still crosses the level of the tip. With a radius of 12, a height of
    // 12 is already refused.
    Require(height >= ParameterTolerance && mProfileRadius - height >= ParameterTolerance, 2313);
    // Keeps the difference of the radii in the next step from going negative, which squaring it
    // would hide.
    Require(mCornerRadius <= mProfileRadius, 2314);
    // A corner arc that touches the profile from inside has its centre this far, inner, from the
    // profile's centre. The corner's centre sits one corner radius above the tip, so rise is the
    // vertical part of that distance.
    const double inner = mProfileRadius - mCornerRadius, rise = height - mCornerRadius;
    // Outside this range no corner arc touches both the tip's plane and the profile, and the root
    // below would be taken of a negative number.
    Require(rise >= 0 && rise <= inner, 2315);
    // The root is the horizontal distance between the two centres; the condition keeps the
    // corner's centre from crossing the axis. For profile radius 12, corner 0.1 and height 8.1,
    // inner is 11.9 and rise 8, the root is about 8.81, and 12 - 8.81 = 3.19 is within the tool's
    // radius of 10.
    Require(mProfileRadius - std::sqrt(Squared(inner) - Squared(rise)) <= radius, 2315);
    // The arc's centre may not lie further out than the upper radius, or the flutes would have to
    // end on the inner half of the circle.
    Require(radius - mProfileRadius <= mUpperDiameter / 2 + Eps, 2315);
    RequireDiameter(*this);
    // Zero is a legal corner radius and means a sharp corner; the tolerance also lets a tiny
    // negative value from rounding through.
    Require(mCornerRadius >= -ParameterTolerance, 2163);
}

// Lengths are compared exactly, so a mill that was scaled to other units and back can differ from
// the one it came from.
bool qxBarrelMill::operator==(const qxBarrelMill& other) const {
    return this == &other || (IsEqual(other) && mUpperDiameter == other.mUpperDiameter &&
                              mCornerRadius == other.mCornerRadius && mProfileRadius == other.mProfileRadius);
}

// The units and factor go to the base first, then the lengths this class adds follow. Leaving one
// out would change the shape of the cutter without any error, since Check doesn't run again.
void qxBarrelMill::Scale(std::int32_t units, const double& factor) {
    qxTypedRevolvedTool::Scale(units, factor);
    mUpperDiameter *= factor;
    mCornerRadius *= factor;
    mProfileRadius *= factor;
}

// The yardstick is the upper diameter, the width the flutes end with, and not GetDiameter(), which
// is the widest point further down.
bool qxBarrelMill::HasDifferentShoulderDiameter() const {
    return HasOtherShoulderDiameter(mUpperDiameter);
}

// Describes the same cutter by the position of its profile centre. The height, which is only
// derived here, becomes a parameter of its own there.
misc::qxAutoPointer<qxBarrelAdvancedMill> qxBarrelMill::ToBarrelAdvancedMill() const {
    qxBarrelAdvancedMill::FluteHeightDefinition fluteHeight(GetUnits());
    qxBarrelAdvancedMill::AxialPositionDefinition axialPosition(GetUnits());
    qxBarrelAdvancedMill::RadialPositionDefinition radialPosition(GetUnits());
    fluteHeight.SetValue(mUpperDiameter);
    axialPosition.SetValue(GetProfileAxialPosition());
    // Signed, as in GetProfileAxialPosition: -2 for the default mill, whose arc is centred beyond
    // the axis.
    radialPosition.SetValue(GetDiameter() / 2 - mProfileRadius);
    // A corner radius of Eps or less is passed on as no corner at all, which also covers the tiny
    // negative values that Check accepts. The number itself is handed over unchanged beside the
    // type.
    return misc::MakeAuto<qxBarrelAdvancedMill>(fluteHeight, axialPosition, radialPosition,
                                                mCornerRadius > Eps ? qxGivenCornerRadius : qxNoCornerRadius,
                                                mCornerRadius, GetToolHeight(), mProfileRadius, GetHolder(),
                                                GetArbor(), GetShoulderDefinitionExtender(), GetUnits());
}

// Tangent barrel mill

qxBarrelTangentMill::qxBarrelTangentMill()
    : qxBarrelTangentMill(20, 12, 0.1, CreateDefaultHolder(6), 30, 0, CreateBarrelMillArbor(),
                          measures::qxMetric) {}

// The flute length has to be known before the base exists, so the profile's height is computed
// from the arguments alone, and then once more for the member. Its own requirements therefore come
// before all those in the body.
qxBarrelTangentMill::qxBarrelTangentMill(double diameter, double profileRadius, double cornerRadius,
                                         const qxHolder& holder, double shoulderLength, double fluteLength,
                                         const qxArbor& arbor, const qxShoulder& shoulder, std::int32_t units)
    : qxConcreteTool(
          diameter, holder,
          GetFluteLengthFor(ComputeProfileAxialPosition(diameter, profileRadius, cornerRadius), fluteLength),
          arbor, shoulderLength, shoulder, units),
      mProfileRadius(profileRadius), mCornerRadius(cornerRadius),
      mProfileAxialPosition(ComputeProfileAxialPosition(diameter, profileRadius, cornerRadius)),
      mProfileRadialPosition(diameter / 2 - profileRadius) {
    // Square of half the width that the profile's circle has at the level of the tip. It is
    // negative if the circle ends above the tip, so it is checked before the root is taken.
    const double squared = Squared(profileRadius) - Squared(mProfileAxialPosition);
    Require(squared >= 0, 2284);
    // Width of the profile, extended down past the corner, at the tip. For the defaults the height
    // is about 11.83, the root of 144 - 139.97 is about 2.008, and 2 * (2.008 - 2) gives a
    // diameter of roughly 0.017.
    mReferenceDiameter = 2 * (std::sqrt(squared) + mProfileRadialPosition);
    Require(2 * cornerRadius <= diameter + Eps, 2297);
    Require(diameter <= 2 * profileRadius + Eps, 2298);
    // The profile must really narrow towards the tip, and further down it must still have some
    // width left there.
    Require(mReferenceDiameter < diameter - Eps, 2281);
    const auto fillet = ComputeBarrelFilletParameters(profileRadius, cornerRadius, mProfileAxialPosition,
                                                      mProfileRadialPosition);
    // The corner's centre belongs on the axis, so that the corner arc forms a rounded tip and runs
    // into the profile without a flat between them.
    Require(std::abs(fillet.lowerCentre.x) <= ParameterTolerance, 2299);
    Require(cornerRadius > ParameterTolerance, 2296);
    Require(mReferenceDiameter > Eps, 2280);
}

// The flute length is settled here in the same way as in the constructor this one calls. With the
// default of 0 both arrive at about 11.83; passing the raw value on would start the shoulder at 0.
qxBarrelTangentMill::qxBarrelTangentMill(double diameter, double profileRadius, double cornerRadius,
                                         const qxHolder& holder, double shoulderLength, double fluteLength,
                                         const qxArbor& arbor, std::int32_t units)
    : qxBarrelTangentMill(
          diameter, profileRadius, cornerRadius, holder, shoulderLength, fluteLength, arbor,
          qxShoulder(diameter,
                     GetFluteLengthFor(ComputeProfileAxialPosition(diameter, profileRadius, cornerRadius),
                                       fluteLength),
                     units),
          units) {}

// Finds the height at which the profile arc touches a corner arc centred on the axis. The two
// centres are profileRadius - cornerRadius apart and aside is the horizontal part, so the vertical
// part follows from Pythagoras. The defaults give 11.9 and 2, a root of about 11.73, and with the
// corner's own height 0.1 about 11.83.
double qxBarrelTangentMill::ComputeProfileAxialPosition(double diameter, double profileRadius,
                                                        double cornerRadius) {
    const double aside = profileRadius - diameter / 2;
    Require(aside > Eps, 2298);
    const double squared = Squared(profileRadius - cornerRadius) - Squared(aside);
    // The square reaches 0 when the corner radius is half the diameter and the tip is a full ball.
    // Rounding can push it slightly below, so that much is accepted and taken as 0 in the root.
    Require(squared >= -Eps, 2297);
    return std::sqrt(std::max(0.0, squared)) + cornerRadius;
}

// The derived lengths count too. Scale multiplies them instead of deriving them afresh, so a
// scaled mill may differ in the last digits from one built with the scaled dimensions.
bool qxBarrelTangentMill::operator==(const qxBarrelTangentMill& other) const {
    return this == &other ||
           (IsEqual(other) && mProfileRadius == other.mProfileRadius &&
            mCornerRadius == other.mCornerRadius && mReferenceDiameter == other.mReferenceDiameter &&
            mProfileAxialPosition == other.mProfileAxialPosition &&
            mProfileRadialPosition == other.mProfileRadialPosition);
}

void qxBarrelTangentMill::Scale(std::int32_t units, const double& factor) {
    qxTypedRevolvedTool::Scale(units, factor);
    // The last three are results of the constructor, and no later step works them out again, so
    // they must be scaled together with the radii they came from.
    for (double* length : {&mProfileRadius, &mCornerRadius, &mReferenceDiameter, &mProfileAxialPosition,
                           &mProfileRadialPosition})
        *length *= factor;
}

bool qxBarrelTangentMill::HasDifferentShoulderDiameter() const {
    return HasOtherShoulderDiameter(GetUpperDiameter());
}

// Lens mill

qxBarrelLensMill::qxBarrelLensMill()
    : qxBarrelLensMill(10, CreateDefaultHolder(6), 40, 20, CreateDefaultArbor({{5, 0}, {6, 10}}), 1, 10,
                       measures::qxMetric) {}

qxBarrelLensMill::qxBarrelLensMill(double diameter, const qxHolder& holder, double shoulderLength,
                                   double fluteLength, const qxArbor& arbor, double cornerRadius,
                                   double lensRadius, const qxShoulder& shoulder, std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, shoulder, units),
      mCornerRadius(cornerRadius), mLensRadius(lensRadius) {
    Check();
}

// No shoulder is made here, unlike in most of the other mills; the base gets the remaining
// arguments without one.
qxBarrelLensMill::qxBarrelLensMill(double diameter, const qxHolder& holder, double shoulderLength,
                                   double fluteLength, const qxArbor& arbor, double cornerRadius,
                                   double lensRadius, std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, units),
      mCornerRadius(cornerRadius), mLensRadius(lensRadius) {
    Check();
}

// Both constructors need the same group number, so the call to RunChecks sits in here and not in
// the constructors as for qxBarrelMill.
void qxBarrelLensMill::Check() const {
    RunChecks(3430, [this] {
        const double radius = GetDiameter() / 2;
        Require(mCornerRadius >= -ParameterTolerance, 2163);
        // The corner must leave part of the radius over for the lens; a corner of half the
        // diameter would use up the whole end.
        Require(radius - mCornerRadius > Eps, 3431);
        // An arc smaller than the tool's radius couldn't span the end; at equality it is a half
        // ball. NaN fails the comparison, but infinity would pass it and needs the second test.
        Require(radius - Eps <= mLensRadius && std::isfinite(mLensRadius), 3432);
        RequireDiameter(*this);
    });
}

// Radii are compared with a tolerance here, while the other mills demand exact equality.
bool qxBarrelLensMill::operator==(const qxBarrelLensMill& other) const {
    return this == &other || (IsEqual(other) && AreClose(mCornerRadius, other.mCornerRadius) &&
                              AreClose(mLensRadius, other.mLensRadius));
}

void qxBarrelLensMill::Scale(std::int32_t units, const double& factor) {
    qxTypedRevolvedTool::Scale(units, factor);
    mCornerRadius *= factor;
    mLensRadius *= factor;
}

// Taper barrel mill

qxBarrelTaperMill::qxBarrelTaperMill()
    : qxBarrelTaperMill(16, 20, 4, 500, 8, 0, CreateDefaultHolder(6), 30, 0, CreateBarrelMillArbor(),
                        measures::qxMetric) {}

// ComputeMinimumFluteLength runs while the base's arguments are evaluated, so the single
// dimensions have passed their limits before the body looks at the finished profile.
qxBarrelTaperMill::qxBarrelTaperMill(double diameter, double taperAngle, double cornerRadius,
                                     double profileRadius, double upperCornerRadius, double tipDiameter,
                                     const qxHolder& holder, double shoulderLength, double fluteLength,
                                     const qxArbor& arbor, const qxShoulder& shoulder, std::int32_t units)
    : qxConcreteTool(
          diameter, holder,
          GetFluteLengthFor(ComputeMinimumFluteLength(diameter, taperAngle, cornerRadius, profileRadius,
                                                      upperCornerRadius, tipDiameter),
                            fluteLength),
          arbor, shoulderLength, shoulder, units),
      mTaperAngle(taperAngle), mCornerRadius(cornerRadius), mProfileRadius(profileRadius),
      mUpperCornerRadius(upperCornerRadius), mTipDiameter(tipDiameter) {
    const auto profile = ComputeBarrelTaperProfile(diameter, taperAngle, cornerRadius, profileRadius,
                                                   upperCornerRadius, tipDiameter);
    // The x values of the profile are radii, hence the factor 2. The bottom must be narrower than
    // the cutter.
    Require(2 * profile.bottom.x < diameter - Eps, 2281);
    // The centre may lie at most one profile radius above the tip, so that the arc's circle
    // reaches down to it.
    Require(profile.profileCentre.y - Eps <= profileRadius, 2284);
    // The outermost point of the profile's circle has to reach the tool's radius. With diameter 16
    // and profile radius 500, a centre at -490 reaches out to 10 and passes, one at -495 reaches
    // only 5.
    Require(diameter / 2 - Eps <= profileRadius + profile.profileCentre.x, 2312);
}

// The shoulder starts where the flutes end, so it needs the same corrected flute length that the
// other constructor gives to the base.
qxBarrelTaperMill::qxBarrelTaperMill(double diameter, double taperAngle, double cornerRadius,
                                     double profileRadius, double upperCornerRadius, double tipDiameter,
                                     const qxHolder& holder, double shoulderLength, double fluteLength,
                                     const qxArbor& arbor, std::int32_t units)
    : qxBarrelTaperMill(diameter, taperAngle, cornerRadius, profileRadius, upperCornerRadius, tipDiameter,
                        holder, shoulderLength, fluteLength, arbor,
                        qxShoulder(diameter,
                                   GetFluteLengthFor(ComputeMinimumFluteLength(
                                                         diameter, taperAngle, cornerRadius, profileRadius,
                                                         upperCornerRadius, tipDiameter),
                                                     fluteLength),
                                   units),
                        units) {}

// Checks the raw dimensions before computing a profile from them, then returns the height of the
// upper rounding's centre. That is the least height the flutes must have.
double qxBarrelTaperMill::ComputeMinimumFluteLength(double diameter, double taperAngle, double cornerRadius,
                                                    double profileRadius, double upperCornerRadius,
                                                    double tipDiameter) {
    Require(diameter > ParameterTolerance, 2309);
    RequireTaperAngle(taperAngle);
    Require(cornerRadius > ParameterTolerance, 2296);
    Require(profileRadius > ParameterTolerance, 2166);
    Require(upperCornerRadius > ParameterTolerance, 3433);
    Require(tipDiameter >= -ParameterTolerance, 3437);
    Require(2 * cornerRadius < diameter - Eps, 2297);
    Require(diameter < 2 * profileRadius - Eps, 2298);
    // Equality is fine here, unlike for the lower corner: the default upper radius of 8 is exactly
    // half the diameter of 16.
    Require(2 * upperCornerRadius <= diameter + Eps, 3436);
    return ComputeBarrelTaperProfile(diameter, taperAngle, cornerRadius, profileRadius, upperCornerRadius,
                                     tipDiameter)
        .upperCentre.y;
}

bool qxBarrelTaperMill::operator==(const qxBarrelTaperMill& other) const {
    return this == &other ||
           (IsEqual(other) && mTaperAngle == other.mTaperAngle && mCornerRadius == other.mCornerRadius &&
            mProfileRadius == other.mProfileRadius && mUpperCornerRadius == other.mUpperCornerRadius &&
            mTipDiameter == other.mTipDiameter);
}

void qxBarrelTaperMill::Scale(std::int32_t units, const double& factor) {
    qxTypedRevolvedTool::Scale(units, factor);
    // The taper angle is missing on purpose: it stays the same in other units.
    for (double* length : {&mCornerRadius, &mProfileRadius, &mUpperCornerRadius, &mTipDiameter})
        *length *= factor;
}

bool qxBarrelTaperMill::HasDifferentShoulderDiameter() const {
    return HasOtherShoulderDiameter(GetUpperDiameter());
}

// Barrel section mill

qxBarrelBarrSecMill::qxBarrelBarrSecMill()
    : qxBarrelBarrSecMill(16, 0.8, 20, 0.8, 20, 7.25, CreateDefaultHolder(6), 60, 9.5,
                          CreateBarrelMillArbor(), qxShoulder(16, 60, measures::qxMetric),
                          measures::qxMetric) {}

// The profile's height is given by the caller here, not derived, so more relations between the
// dimensions must be checked. First each must be positive, then each pair must fit, and last the
// whole profile.
qxBarrelBarrSecMill::qxBarrelBarrSecMill(double upperDiameter, double upperCornerRadius, double profileRadius,
                                         double cornerRadius, double diameter, double profileAxialPosition,
                                         const qxHolder& holder, double shoulderLength, double fluteLength,
                                         const qxArbor& arbor, const qxShoulder& shoulder, std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, shoulder, units),
      mUpperDiameter(upperDiameter), mUpperCornerRadius(upperCornerRadius), mProfileRadius(profileRadius),
      mCornerRadius(cornerRadius), mProfileAxialPosition(profileAxialPosition) {
    Require(mUpperDiameter > ParameterTolerance, 3457);
    Require(mUpperCornerRadius > ParameterTolerance, 3447);
    Require(mProfileRadius > ParameterTolerance, 3448);
    Require(mCornerRadius > ParameterTolerance, 3449);
    Require(mProfileAxialPosition > ParameterTolerance, 3450);
    Require(mUpperCornerRadius < fluteLength - Eps, 3451);
    Require(mUpperCornerRadius < mProfileRadius - Eps, 3452);
    // The widest point must lie below the top of the flutes, as 7.25 does below 9.5 in the
    // defaults, so that the profile has a part above it that narrows again.
    Require(mProfileAxialPosition < fluteLength - Eps, 3453);
    Require(mCornerRadius < mProfileRadius - Eps, 3454);
    Require(mCornerRadius < fluteLength - Eps, 3455);
    // Puts the centre of the profile arc beyond the axis: 10 - 20 = -10 for the defaults.
    Require(diameter / 2 + Eps < mProfileRadius, 3456);
    Require(mProfileAxialPosition + Eps < mProfileRadius, 2284);
    // Strictly narrower at the top; equal diameters, which qxBarrelMill accepts, are refused.
    Require(mUpperDiameter + Eps < diameter, 3458);
    // The result is dropped, as the call is made just to try out the profile. It comes last so
    // that it works on dimensions that keep the rules above.
    ComputeBarrelSectionProfile(mUpperDiameter, mUpperCornerRadius, mProfileRadius, mCornerRadius, diameter,
                                mProfileAxialPosition, fluteLength);
}

qxBarrelBarrSecMill::qxBarrelBarrSecMill(double upperDiameter, double upperCornerRadius, double profileRadius,
                                         double cornerRadius, double diameter, double profileAxialPosition,
                                         const qxHolder& holder, double shoulderLength, double fluteLength,
                                         const qxArbor& arbor, std::int32_t units)
    : qxBarrelBarrSecMill(upperDiameter, upperCornerRadius, profileRadius, cornerRadius, diameter,
                          profileAxialPosition, holder, shoulderLength, fluteLength, arbor,
                          qxShoulder(upperDiameter, fluteLength, units), units) {}

bool qxBarrelBarrSecMill::operator==(const qxBarrelBarrSecMill& other) const {
    return this == &other ||
           (IsEqual(other) && mUpperDiameter == other.mUpperDiameter &&
            mUpperCornerRadius == other.mUpperCornerRadius && mProfileRadius == other.mProfileRadius &&
            mCornerRadius == other.mCornerRadius && mProfileAxialPosition == other.mProfileAxialPosition);
}

void qxBarrelBarrSecMill::Scale(std::int32_t units, const double& factor) {
    qxTypedRevolvedTool::Scale(units, factor);
    // The axial position is an input of its own in this class, so it has to be scaled like the
    // radii.
    for (double* length :
         {&mUpperDiameter, &mUpperCornerRadius, &mProfileRadius, &mCornerRadius, &mProfileAxialPosition})
        *length *= factor;
}

bool qxBarrelBarrSecMill::HasDifferentShoulderDiameter() const {
    return HasOtherShoulderDiameter(mUpperDiameter);
}

// Double-profile mill

qxBarrelDProfMill::qxBarrelDProfMill()
    : qxBarrelDProfMill(20, 20, 1.9, 20, CreateDefaultHolder(6), 60, 10, CreateBarrelMillArbor(),
                        qxShoulder(20, 60, measures::qxMetric), measures::qxMetric) {}

qxBarrelDProfMill::qxBarrelDProfMill(double diameter, double upperProfileRadius, double cornerRadius,
                                     double lowerProfileRadius, const qxHolder& holder, double shoulderLength,
                                     double fluteLength, const qxArbor& arbor, const qxShoulder& shoulder,
                                     std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, shoulder, units),
      mUpperProfileRadius(upperProfileRadius), mCornerRadius(cornerRadius),
      mLowerProfileRadius(lowerProfileRadius) {
    Check();
}

qxBarrelDProfMill::qxBarrelDProfMill(double diameter, double upperProfileRadius, double cornerRadius,
                                     double lowerProfileRadius, const qxHolder& holder, double shoulderLength,
                                     double fluteLength, const qxArbor& arbor, std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, units),
      mUpperProfileRadius(upperProfileRadius), mCornerRadius(cornerRadius),
      mLowerProfileRadius(lowerProfileRadius) {
    Check();
}

// The corner has to be smaller than both arcs it lies between, and the lower arc must be wider
// than the tool. The trial run of the profile comes after these limits and its result isn't kept.
void qxBarrelDProfMill::Check() const {
    Require(mUpperProfileRadius > ParameterTolerance, 3439);
    Require(mCornerRadius > ParameterTolerance, 3440);
    Require(mLowerProfileRadius > ParameterTolerance, 3441);
    Require(GetDiameter() / 2 + Eps < mLowerProfileRadius, 3442);
    Require(mCornerRadius + Eps < mLowerProfileRadius, 3443);
    Require(mCornerRadius + Eps < mUpperProfileRadius, 3444);
    // The upper arc needs a radius greater than the height of the flutes; the defaults have 20
    // against 10.
    Require(GetFluteLength() + Eps < mUpperProfileRadius, 3445);
    ComputeDoubleProfile(GetDiameter(), mUpperProfileRadius, mCornerRadius, mLowerProfileRadius,
                         GetFluteLength());
}

bool qxBarrelDProfMill::operator==(const qxBarrelDProfMill& other) const {
    return this == &other ||
           (IsEqual(other) && mUpperProfileRadius == other.mUpperProfileRadius &&
            mCornerRadius == other.mCornerRadius && mLowerProfileRadius == other.mLowerProfileRadius);
}

void qxBarrelDProfMill::Scale(std::int32_t units, const double& factor) {
    qxTypedRevolvedTool::Scale(units, factor);
    mUpperProfileRadius *= factor;
    mCornerRadius *= factor;
    mLowerProfileRadius *= factor;
}

// There is no separate upper diameter in this shape, so the shoulder is measured against the
// cutting diameter.
bool qxBarrelDProfMill::HasDifferentShoulderDiameter() const {
    return HasOtherShoulderDiameter(GetDiameter());
}

} // namespace cadcam
