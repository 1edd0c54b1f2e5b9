/*
 * Builds and checks tools that work along their axis: drills, countersinks, reamers, taps and
 * boring bars. The constructors pass the common dimensions to qxConcreteTool, store the angles and
 * radii special to the tool, and end in a check under a number for that kind of tool. Where a
 * corner radius type exists, it is applied to the radius before the checks that depend on the
 * result. Scale multiplies lengths and leaves angles, types and ratios alone, and it doesn't
 * repeat the checks.
 */
#include "tools/qxDrills.h"

#include "tools/MillParameters.h"

namespace cadcam {

namespace {

// Full angle of the cone in degrees, with both ends allowed; 180 is a flat tip. NaN fails both
// comparisons and is refused too.
void RequireTipAngle(double angle) {
    Require(angle >= 1 && angle <= 180, 2113);
}

// The cone of the tip may not be higher than the whole tool.
void RequireRoomForTip(const qxTypedRevolvedTool& tool, double tipAngle) {
    // Half the diameter over the tangent of half the angle: a drill of 8 with 118 degrees has a
    // cone of 4 / tan(59) or about 2.4. A negative angle would give a negative height and pass, so
    // callers check the angle first.
    const double height = tool.GetDiameter() / 2 / std::tan(ToRadians(tipAngle / 2));
    // The limit is the shoulder length, so a cone may be higher than the flutes are long.
    Require(height <= tool.GetShoulderLength() + ParameterTolerance, 2112);
}

} // namespace

// Drill

qxDrill::qxDrill()
    : qxDrill(8, CreateDefaultHolder(6), 80, 50, CreateDefaultArbor({{5, 0}, {6, 10}}), 118,
              measures::qxMetric) {}

qxDrill::qxDrill(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                 const qxArbor& arbor, double tipAngle, const qxShoulder& shoulder, std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, shoulder, units),
      mTipAngle(tipAngle) {
    Check();
}

qxDrill::qxDrill(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                 const qxArbor& arbor, double tipAngle, std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, units), mTipAngle(tipAngle) {
    Check();
}

// Shared by both constructors, so a drill is held to the same rules whether or not its shoulder is
// given.
void qxDrill::Check() const {
    RunChecks(2115, [this] {
        // More lenient than RequireTipAngle: angles between the tolerance and 1 degree are
        // accepted here, as long as the slender cone then fits into the tool.
        Require(mTipAngle > GeometricTolerance && mTipAngle <= 180, 2228);
        RequireRoomForTip(*this, mTipAngle);
        RequireDiameter(*this);
    });
}

// The angle may differ by a small tolerance, whereas the other tools here compare theirs exactly.
bool qxDrill::operator==(const qxDrill& other) const {
    return this == &other || (IsEqual(other) && AreClose(mTipAngle, other.mTipAngle));
}

// Spot drill

qxSpotDrill::qxSpotDrill()
    : qxSpotDrill(1, CreateEmptyHolder(), 1.5, 1, CreateStubArbor(), 45, measures::qxMetric) {}

qxSpotDrill::qxSpotDrill(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                         const qxArbor& arbor, double tipAngle, const qxShoulder& shoulder,
                         std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, shoulder, units),
      mTipAngle(tipAngle) {
    Check();
}

qxSpotDrill::qxSpotDrill(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                         const qxArbor& arbor, double tipAngle, std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, units), mTipAngle(tipAngle) {
    Check();
}

// The angle has to be in range before the cone's height is computed from it. The default tool just
// fits: 0.5 / tan(22.5) is about 1.21, and its shoulder length is 1.5.
void qxSpotDrill::Check() const {
    RunChecks(2118, [this] {
        RequireTipAngle(mTipAngle);
        RequireRoomForTip(*this, mTipAngle);
        RequireDiameter(*this);
    });
}

bool qxSpotDrill::operator==(const qxSpotDrill& other) const {
    return this == &other || (IsEqual(other) && mTipAngle == other.mTipAngle);
}

// Centre drill

namespace {

constexpr double DefaultTipRatio = 2.0 / 3; // of the tip's diameter to the drill's

} // namespace

// The 1 before the units is the shoulder angle, the smallest that Check accepts. The chain of
// constructors adds a tip diameter of 2/3 and a tip length of 1/2.
qxCtrDrill::qxCtrDrill()
    : qxCtrDrill(1, CreateEmptyHolder(), 1.5, 1, CreateStubArbor(), 45, 1, measures::qxMetric) {}

// The overloads differ in how many numbers follow the tip angle, and these are read in the order
// shoulder angle, tip diameter, tip length. One number more or less still compiles but selects
// another overload with other defaults.
qxCtrDrill::qxCtrDrill(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                       const qxArbor& arbor, double tipAngle, double shoulderAngle, double tipDiameter,
                       double tipLength, const qxShoulder& shoulder, std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, shoulder, units),
      mTipAngle(tipAngle), mShoulderAngle(shoulderAngle), mTipDiameter(tipDiameter), mTipLength(tipLength) {
    Check();
}

qxCtrDrill::qxCtrDrill(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                       const qxArbor& arbor, double tipAngle, double shoulderAngle, double tipDiameter,
                       double tipLength, std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, units), mTipAngle(tipAngle),
      mShoulderAngle(shoulderAngle), mTipDiameter(tipDiameter), mTipLength(tipLength) {
    Check();
}

// A missing tip length becomes half the drill's diameter, not half the tip's: 5 for a drill of 10,
// whatever the tip diameter.
qxCtrDrill::qxCtrDrill(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                       const qxArbor& arbor, double tipAngle, double shoulderAngle, double tipDiameter,
                       const qxShoulder& shoulder, std::int32_t units)
    : qxCtrDrill(diameter, holder, shoulderLength, fluteLength, arbor, tipAngle, shoulderAngle, tipDiameter,
                 diameter / 2, shoulder, units) {}

qxCtrDrill::qxCtrDrill(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                       const qxArbor& arbor, double tipAngle, double shoulderAngle, double tipDiameter,
                       std::int32_t units)
    : qxCtrDrill(diameter, holder, shoulderLength, fluteLength, arbor, tipAngle, shoulderAngle, tipDiameter,
                 diameter / 2, units) {}

// Fills in the tip diameter and leaves the tip length to the next overload. A drill of 9 gets a
// tip 6 wide and 4.5 long.
qxCtrDrill::qxCtrDrill(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                       const qxArbor& arbor, double tipAngle, double shoulderAngle,
                       const qxShoulder& shoulder, std::int32_t units)
    : qxCtrDrill(diameter, holder, shoulderLength, fluteLength, arbor, tipAngle, shoulderAngle,
                 diameter * DefaultTipRatio, shoulder, units) {}

qxCtrDrill::qxCtrDrill(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                       const qxArbor& arbor, double tipAngle, double shoulderAngle, std::int32_t units)
    : qxCtrDrill(diameter, holder, shoulderLength, fluteLength, arbor, tipAngle, shoulderAngle,
                 diameter * DefaultTipRatio, units) {}

// Both angles have the same range, but the shoulder angle has a number of its own, so a caller can
// tell which of them was refused.
void qxCtrDrill::Check() const {
    RunChecks(2111, [this] {
        RequireTipAngle(mTipAngle);
        RequireRoomForTip(*this, mTipAngle);
        Require(mShoulderAngle >= 1 && mShoulderAngle <= 180, 2114);
        RequireDiameter(*this);
        // The tip may have any width from nothing up to the full drill; the tolerance on both
        // sides absorbs rounding from a change of units.
        Require(mTipDiameter >= -GeometricTolerance && mTipDiameter <= GetDiameter() + GeometricTolerance,
                2279);
        // Refuses NaN and infinity, which would otherwise spread into whatever is computed from
        // the length.
        Require(std::isfinite(mTipLength), 2141);
    });
}

bool qxCtrDrill::operator==(const qxCtrDrill& other) const {
    return this == &other ||
           (IsEqual(other) && mTipAngle == other.mTipAngle && mShoulderAngle == other.mShoulderAngle &&
            mTipDiameter == other.mTipDiameter && mTipLength == other.mTipLength);
}

// Both angles keep their values. The tip's diameter and length were fixed at construction, even if
// they came from defaults, so they don't follow the diameter unless scaled here.
void qxCtrDrill::Scale(std::int32_t units, const double& factor) {
    qxTypedRevolvedTool::Scale(units, factor);
    mTipDiameter *= factor;
    mTipLength *= factor;
}

// Countersink

qxCSink::qxCSink()
    : qxCSink(1, CreateEmptyHolder(), 1.5, 1, CreateStubArbor(), 0, qxGivenCornerRadius, 45,
              measures::qxMetric) {}

qxCSink::qxCSink(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                 const qxArbor& arbor, double cornerRadius, std::uint32_t cornerRadiusType, double tipAngle,
                 const qxShoulder& shoulder, std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, shoulder, units),
      mCornerRadius(cornerRadius), mTipAngle(tipAngle), mCornerRadiusType(cornerRadiusType) {
    ApplyTypeAndCheck();
}

qxCSink::qxCSink(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                 const qxArbor& arbor, double cornerRadius, std::uint32_t cornerRadiusType, double tipAngle,
                 std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, units),
      mCornerRadius(cornerRadius), mTipAngle(tipAngle), mCornerRadiusType(cornerRadiusType) {
    ApplyTypeAndCheck();
}

// Not const, unlike the checks of the drills, because applying the type may change the stored
// corner radius.
void qxCSink::ApplyTypeAndCheck() {
    RunChecks(2132, [this] {
        // Taken before the type is applied, so that the limit further down judges the radius the
        // caller passed and not what the type made of it.
        const double givenRadius = mCornerRadius;
        ApplyCornerRadiusType(mCornerRadiusType, mCornerRadius);
        RequireTipAngle(mTipAngle);
        // The corner may take up at most half the diameter: 5 for a countersink of 10, plus half
        // the tolerance.
        Require(2 * givenRadius - ParameterTolerance <= GetDiameter(), 2117);
        RequireRoomForTip(*this, mTipAngle);
        RequireDiameter(*this);
    });
}

// The type counts as well as the radius, so two tools with the same effective radius but different
// types are not equal.
bool qxCSink::operator==(const qxCSink& other) const {
    return this == &other || (IsEqual(other) && mCornerRadius == other.mCornerRadius &&
                              mTipAngle == other.mTipAngle && mCornerRadiusType == other.mCornerRadiusType);
}

// Just the radius is a length; the tip angle and the corner type mean the same in all units.
void qxCSink::Scale(std::int32_t units, const double& factor) {
    qxTypedRevolvedTool::Scale(units, factor);
    mCornerRadius *= factor;
}

// Counterbore

qxCntrBore::qxCntrBore()
    : qxCntrBore(1, CreateEmptyHolder(), 1.5, 1, CreateStubArbor(), measures::qxMetric) {}

qxCntrBore::qxCntrBore(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                       const qxArbor& arbor, const qxShoulder& shoulder, std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, shoulder, units) {
    RunChecks(2158, [this] { RequireDiameter(*this); });
}

qxCntrBore::qxCntrBore(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                       const qxArbor& arbor, std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, units) {}

// This tool adds no dimensions to those of the base, so the base's comparison is enough.
bool qxCntrBore::operator==(const qxCntrBore& other) const {
    return this == &other || IsEqual(other);
}

// Reamer

namespace {

// Throws with a text and the number 0, where the other rules in these tools are told apart by
// their numbers. The caller evaluates the condition and passes in the outcome.
void RequireChamferDistance(bool isValid) {
    if (!isValid) throw misc::qxException(0, "Invalid chamfer distance");
}

} // namespace

qxReamer::qxReamer()
    : qxReamer(0.2, CreateEmptyHolder(), 1.6, 1, CreateStubArbor(0.4), measures::qxMetric, 0) {}

// The chamfer comes after the units, and both are plain numbers. Swapping them still compiles
// through implicit conversion, so the order needs care.
qxReamer::qxReamer(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                   const qxArbor& arbor, const qxShoulder& shoulder, std::int32_t units,
                   double chamferDistance)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, shoulder, units),
      mChamferDistance(chamferDistance) {
    Check();
}

qxReamer::qxReamer(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                   const qxArbor& arbor, std::int32_t units, double chamferDistance)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, units),
      mChamferDistance(chamferDistance) {
    Check();
}

// Stored reamers may have longer chamfers than SetChamferDistance allows.
void qxReamer::Check() const {
    // Asks no more of the chamfer than a finite number; the tighter limits depend on
    // ValidateChamferDistance, which construction doesn't call.
    RunChecks(2158, [this] {
        RequireDiameter(*this);
        RequireChamferDistance(std::isfinite(mChamferDistance));
    });
}

bool qxReamer::operator==(const qxReamer& other) const {
    return this == &other || (IsEqual(other) && mChamferDistance == other.mChamferDistance);
}

// The distance is a fraction of the radius, not a length, which explains the upper limit of 1 and
// why it needs no scaling. With diameter 10 and distance 0.5 the chamfer is 2.5 high and must fit
// into the cutting part. NaN is refused as well.
void qxReamer::ValidateChamferDistance(double distance) const {
    RequireChamferDistance(distance >= 0 && distance <= 1 &&
                           GetDiameter() / 2 * distance <= GetCuttingPartHeight());
}

// Validates before storing, so a refused value leaves the reamer with its old chamfer.
void qxReamer::SetChamferDistance(double distance) {
    ValidateChamferDistance(distance);
    mChamferDistance = distance;
}

// Taps

template<class Derived>
qxTap<Derived>::qxTap()
    : qxTap(1, CreateEmptyHolder(), 1.5, 1, CreateStubArbor(), 0, qxGivenCornerRadius, 45, 0,
            measures::qxMetric) {}

// One implementation serves left-hand and right-hand taps. The option is stored and compared but
// takes no part in the checks.
template<class Derived>
qxTap<Derived>::qxTap(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                      const qxArbor& arbor, double cornerRadius, std::uint32_t cornerRadiusType,
                      double tipAngle, std::uint32_t option, const qxShoulder& shoulder, std::int32_t units)
    : qxTap::qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, shoulder, units),
      mCornerRadius(cornerRadius), mTipAngle(tipAngle), mCornerRadiusType(cornerRadiusType), mOption(option) {
    ApplyTypeAndCheck();
}

template<class Derived>
qxTap<Derived>::qxTap(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                      const qxArbor& arbor, double cornerRadius, std::uint32_t cornerRadiusType,
                      double tipAngle, std::uint32_t option, std::int32_t units)
    : qxTap::qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, units),
      mCornerRadius(cornerRadius), mTipAngle(tipAngle), mCornerRadiusType(cornerRadiusType), mOption(option) {
    ApplyTypeAndCheck();
}

template<class Derived> void qxTap<Derived>::ApplyTypeAndCheck() {
    // The number reported is the one thing that depends on the hand: 2119 for qxTapLH and 2120 for
    // any other type, which a further kind of tap would get too.
    RunChecks(std::is_same_v<Derived, qxTapLH> ? 2119 : 2120, [this] {
        // Comes first so that the stored radius is settled before the tool is checked as a whole.
        ApplyCornerRadiusType(mCornerRadiusType, mCornerRadius);
        RequireTipAngle(mTipAngle);
        RequireRoomForTip(*this, mTipAngle);
        RequireDiameter(*this);
    });
}

// Takes the derived type, so a left-hand tap can't be compared with a right-hand one by accident.
// The base depends on the template parameter, so IsEqual is found only through this.
template<class Derived> bool qxTap<Derived>::operator==(const Derived& other) const {
    return this == &other ||
           (this->IsEqual(other) && mCornerRadius == other.mCornerRadius && mTipAngle == other.mTipAngle &&
            mCornerRadiusType == other.mCornerRadiusType && mOption == other.mOption);
}

template<class Derived> void qxTap<Derived>::Scale(std::int32_t units, const double& factor) {
    qxTypedRevolvedTool::Scale(units, factor);
    mCornerRadius *= factor;
}

// The member templates are defined in this source file, so other files can link to them only for
// the types instantiated here. A new kind of tap needs its own line.
template class qxTap<qxTapLH>;
template class qxTap<qxTapRH>;

// Boring bar

qxBoreBar::qxBoreBar()
    : qxBoreBar(1, CreateEmptyHolder(), 1.5, 1, CreateStubArbor(), 0, 0.1, qxNoCornerRadius,
                measures::qxMetric) {}

qxBoreBar::qxBoreBar(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                     const qxArbor& arbor, double cornerRadius, double taperAngle,
                     std::uint32_t cornerRadiusType, const qxShoulder& shoulder, std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, shoulder, units),
      mCornerRadius(cornerRadius), mTaperAngle(taperAngle), mCornerRadiusType(cornerRadiusType) {
    ApplyTypeAndCheck();
}

qxBoreBar::qxBoreBar(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                     const qxArbor& arbor, double cornerRadius, double taperAngle,
                     std::uint32_t cornerRadiusType, std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, units),
      mCornerRadius(cornerRadius), mTaperAngle(taperAngle), mCornerRadiusType(cornerRadiusType) {
    ApplyTypeAndCheck();
}

// The order matters: the corner type may change the radius, and the taper angle must be in range
// before its tangent is used. The test against the axis needs both and therefore comes last.
void qxBoreBar::ApplyTypeAndCheck() {
    RunChecks(2131, [this] {
        ApplyCornerRadiusType(mCornerRadiusType, mCornerRadius);
        RequireTaperAngle(mTaperAngle);
        RequireDiameter(*this);
        RequireTaperBesideAxis();
    });
}

// The side leans inwards from the corner up to the top of the cutting part.
void qxBoreBar::RequireTaperBesideAxis() const {
    // Follows the side from the end of the corner arc to the top. For diameter 10, corner 1 and
    // taper 10 degrees, ignoring tolerances, it starts at radius 4.985 and height 1.174. With a
    // cutting part 20 high it ends at about 1.67 and passes; with 30 it would end at about -0.1,
    // past the axis, and is refused.
    const double taper = ToRadians(mTaperAngle);
    double start = GetDiameter() / 2 - GeometricTolerance, startHeight = GeometricTolerance;
    // The corner arc hands over to the side where its tangent has the slope of the taper:
    // cos(taper) of the radius outwards from its centre and sin(taper) upwards. A corner within
    // the tolerance counts as sharp, and the side starts at the bottom edge.
    if (mCornerRadius > GeometricTolerance) {
        const double corner = mCornerRadius - GeometricTolerance;
        start -= (1 - std::cos(taper)) * corner;
        startHeight += (std::sin(taper) + 1) * corner;
    }
    const double end = start - (GetCuttingPartHeight() - startHeight) * std::tan(taper);
    // Some material must be left at the narrowest place, so ending exactly on the axis is refused
    // as well.
    Require(end > GeometricTolerance, 2024);
}

bool qxBoreBar::operator==(const qxBoreBar& other) const {
    return this == &other ||
           (IsEqual(other) && mCornerRadius == other.mCornerRadius && mTaperAngle == other.mTaperAngle &&
            mCornerRadiusType == other.mCornerRadiusType);
}

// The taper angle stays as it is. With all lengths multiplied by the same factor, the side keeps
// its relation to the axis, so that test needn't be repeated.
void qxBoreBar::Scale(std::int32_t units, const double& factor) {
    qxTypedRevolvedTool::Scale(units, factor);
    mCornerRadius *= factor;
}

} // namespace cadcam
