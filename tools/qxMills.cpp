/*
 * Models milling cutters as revolved tools, each from the common lengths and what its shape adds.
 * Where a shape has dimensions of its own, the constructors store them after the base is built,
 * settle the corner radius by its type if there is one, and then check how everything fits
 * together. Some constructors without a shoulder derive one from the shape before they delegate.
 * Scaling goes through the base first and then multiplies the added lengths, while angles and
 * types stay.
 */
#include "tools/qxMills.h"

#include "tools/MillParameters.h"
#include "tools/qxSolidDefinitionVisitors.h"

namespace cadcam {

// End mill

qxEndMill::qxEndMill()
    : qxEndMill(10, CreateDefaultHolder(6), 40, 20, CreateDefaultArbor({{5, 0}, {6, 10}}),
                measures::qxMetric) {}

// The shoulder length comes before the flute length here but after the arbor in the base. Both are
// plain doubles, so an exchange would compile.
qxEndMill::qxEndMill(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                     const qxArbor& arbor, const qxShoulder& shoulder, std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, shoulder, units) {
    RunChecks(2158, [this] { RequireDiameter(*this); });
}

qxEndMill::qxEndMill(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                     const qxArbor& arbor, std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, units) {}

// There are no dimensions beyond those of the base, so its comparison is enough.
bool qxEndMill::operator==(const qxEndMill& other) const {
    return this == &other || IsEqual(other);
}

// Bull mill

qxBullMill::qxBullMill()
    : qxBullMill(10, CreateDefaultHolder(6), 40, 25, CreateDefaultArbor({{5, 0}, {6, 10}}), 2,
                 measures::qxMetric) {}

qxBullMill::qxBullMill(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                       const qxArbor& arbor, double cornerRadius, const qxShoulder& shoulder,
                       std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, shoulder, units),
      mCornerRadius(cornerRadius) {
    Check();
}

qxBullMill::qxBullMill(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                       const qxArbor& arbor, double cornerRadius, std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, units),
      mCornerRadius(cornerRadius) {
    Check();
}

void qxBullMill::Check() const {
    RunChecks(2116, [this] {
        // The order decides which number is reported when several measures are wrong. NaN fails
        // the comparison as well.
        Require(mCornerRadius >= -ParameterTolerance, 2163);
        RequireDiameter(*this);
        // The corner can take up at most the whole radius. With a diameter of 10 a corner of 5
        // passes and leaves no flat bottom, and one of 5.1 fails.
        Require(2 * mCornerRadius - ParameterTolerance <= GetDiameter(), 2117);
    });
}

bool qxBullMill::operator==(const qxBullMill& other) const {
    // The radius is compared exactly, so a rounding difference, for instance from scaling there
    // and back, makes two mills unequal.
    return this == &other || (IsEqual(other) && mCornerRadius == other.mCornerRadius);
}

void qxBullMill::Scale(std::int32_t units, const double& factor) {
    qxTypedRevolvedTool::Scale(units, factor);
    mCornerRadius *= factor;
}

// Radius mill

qxRadMill::qxRadMill()
    : qxRadMill(1, CreateEmptyHolder(), 1.5, 1, CreateStubArbor(), 0, measures::qxMetric) {}

qxRadMill::qxRadMill(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                     const qxArbor& arbor, double cornerRadius, const qxShoulder& shoulder,
                     std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, shoulder, units),
      mCornerRadius(cornerRadius) {
    Check();
}

qxRadMill::qxRadMill(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                     const qxArbor& arbor, double cornerRadius, std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, units),
      mCornerRadius(cornerRadius) {
    Check();
}

// Which radii fit the profile is found out when it is drawn.
void qxRadMill::Check() const {
    RunChecks(2158, [this] {
        RequireDiameter(*this);
        // Refuses only NaN and the infinities. A negative or large radius passes here, unlike in
        // the bull mill.
        Require(std::isfinite(mCornerRadius), 2163);
    });
}

bool qxRadMill::operator==(const qxRadMill& other) const {
    return this == &other || (IsEqual(other) && mCornerRadius == other.mCornerRadius);
}

void qxRadMill::Scale(std::int32_t units, const double& factor) {
    qxTypedRevolvedTool::Scale(units, factor);
    mCornerRadius *= factor;
}

// Ball mill

qxSpherMill::qxSpherMill()
    : qxSpherMill(10, CreateDefaultHolder(6), 40, 25, CreateDefaultArbor({{5, 0}, {6, 10}}),
                  measures::qxMetric) {}

qxSpherMill::qxSpherMill(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                         const qxArbor& arbor, const qxShoulder& shoulder, std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, shoulder, units) {
    RunChecks(2158, [this] { RequireDiameter(*this); });
}

qxSpherMill::qxSpherMill(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                         const qxArbor& arbor, std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, units) {}

bool qxSpherMill::operator==(const qxSpherMill& other) const {
    return this == &other || IsEqual(other);
}

// Lollipop mill

namespace {

// Reads from the solid of an arbor how wide it is where its profile first leaves the axis. The
// solid calls back the Handle that fits its type, and Get then returns what was found. Get gives 0
// unless a revolved solid with a point off the axis was visited.
class ArborFirstDiameterGetter : public qxEachSolidDefinition<ArborFirstDiameterGetter, double> {
public:
    double Get() const { return mDiameter; }

    void Handle(const qxRevolvedSolidDefinition<double>& solid) {
        const auto points = solid.GetProfilePolyline().GetPoints();
        Require(!points.empty(), 2138);
        // A profile may begin on the axis, where the diameter would be 0. For the points (0, 0),
        // (3, 0) and (4, 10) the second one is taken and gives 6.
        const auto first =
            std::ranges::find_if(points, [](const auto& p) { return p.x > GeometricTolerance; });
        mDiameter = first == points.end() ? 0 : 2 * first->x;
    }
    // Accepts the other kinds of solid and leaves the diameter at 0. The overload above wins for a
    // revolved solid, as a plain function is preferred to a template that fits equally well.
    template<class Other> void Handle(const Other&) {}

private:
    double mDiameter = 0;
};

} // namespace

qxLolMill::qxLolMill()
    : qxLolMill(10, CreateDefaultHolder(4), 40, 10, CreateDefaultArbor({{3, 0}, {4, 10}}),
                measures::qxMetric) {}

// The outside diameter has to be positive and no larger than the cutter. If the shoulder has
// another diameter, it must not be thinner than the outside diameter, and the ball radius has to
// fit into the height of the cutting part.
qxLolMill::qxLolMill(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                     const qxArbor& arbor, double outsideDiameter, const qxShoulder& shoulder,
                     std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, shoulder, units),
      mOutsideDiameter(outsideDiameter) {
    RunChecks(2316, [this] {
        Require(mOutsideDiameter > ParameterTolerance, 2155);
        Require(mOutsideDiameter <= GetDiameter() + ParameterTolerance, 2191);
        // Reads mOutsideDiameter, so that member has to be set before the checks run.
        if (HasDifferentShoulderDiameter()) {
            const double shank = GetShoulderDefinitionExtender().GetShoulderDiameter();
            Require(mOutsideDiameter - ParameterTolerance <= shank, 2240);
            Require(GetBallRadius() - ParameterTolerance <= GetCuttingPartHeight(), 2241);
        }
        RequireDiameter(*this);
    });
}

// Without a given shoulder, one is made from the outside diameter and the flute length.
qxLolMill::qxLolMill(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                     const qxArbor& arbor, double outsideDiameter, std::int32_t units)
    : qxLolMill(diameter, holder, shoulderLength, fluteLength, arbor, outsideDiameter,
                qxShoulder(outsideDiameter, fluteLength, units), units) {}

// The outside diameter comes from the arbor. An arbor from which none can be read gives 0, which
// the first check of the delegated constructor refuses.
qxLolMill::qxLolMill(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                     const qxArbor& arbor, std::int32_t units)
    : qxLolMill(diameter, holder, shoulderLength, fluteLength, arbor, GetArborFirstDiameter(arbor), units) {}

// Called in the arguments of a delegating constructor, before the object exists, so it must work
// from the arbor alone and touch no member.
double qxLolMill::GetArborFirstDiameter(const qxArbor& arbor) {
    ArborFirstDiameterGetter getter;
    arbor.GetSolidDefinition()->Accept(getter);
    return getter.Get();
}

bool qxLolMill::operator==(const qxLolMill& other) const {
    // A tolerance is allowed here, whereas the bull mill compares its radius exactly.
    return this == &other || (IsEqual(other) && AreClose(mOutsideDiameter, other.mOutsideDiameter));
}

void qxLolMill::Scale(std::int32_t units, const double& factor) {
    qxTypedRevolvedTool::Scale(units, factor);
    mOutsideDiameter *= factor;
}

bool qxLolMill::HasDifferentShoulderDiameter() const {
    return HasOtherShoulderDiameter(mOutsideDiameter);
}

// Face mill

qxFaceMill::qxFaceMill()
    : qxFaceMill(1, CreateEmptyHolder(), 1.5, 1, CreateStubArbor(), 0, 1, 0.1, qxGivenCornerRadius,
                 measures::qxMetric) {}

qxFaceMill::qxFaceMill(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                       const qxArbor& arbor, double cornerRadius, double outsideDiameter, double taperAngle,
                       std::uint32_t cornerRadiusType, const qxShoulder& shoulder, std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, shoulder, units),
      mCornerRadius(cornerRadius), mOutsideDiameter(outsideDiameter), mTaperAngle(taperAngle),
      mCornerRadiusType(cornerRadiusType) {
    ApplyTypeAndCheck();
}

qxFaceMill::qxFaceMill(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                       const qxArbor& arbor, double cornerRadius, double outsideDiameter, double taperAngle,
                       std::uint32_t cornerRadiusType, std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, units),
      mCornerRadius(cornerRadius), mOutsideDiameter(outsideDiameter), mTaperAngle(taperAngle),
      mCornerRadiusType(cornerRadiusType) {
    ApplyTypeAndCheck();
}

void qxFaceMill::ApplyTypeAndCheck() {
    RunChecks(2133, [this] {
        // Has to come first, so that the checks below see the radius that belongs to the type.
        ApplyCornerRadiusType(mCornerRadiusType, mCornerRadius);
        Require(mTaperAngle >= 0.1 && mTaperAngle <= 90.000001, 2122);
        const double corner = ToRadians(90 - mTaperAngle); // the part of a quarter turn that the corner takes
        // The arc starts at the rim of the flat bottom and turns through the corner angle. With a
        // diameter of 10, a radius of 2 and a taper of 45 degrees it rises 0.586 and ends 5 +
        // 1.414 = 6.414 from the axis, so an outside diameter of 14 has room for it. An infinite
        // outside diameter would satisfy the comparison, hence the extra test.
        Require((1 - std::cos(corner)) * mCornerRadius <= GetShoulderLength() + ParameterTolerance &&
                    std::sin(corner) * mCornerRadius + GetDiameter() / 2 <=
                        mOutsideDiameter / 2 + ParameterTolerance &&
                    std::isfinite(mOutsideDiameter),
                2123);
        RequireDiameter(*this);
    });
}

bool qxFaceMill::operator==(const qxFaceMill& other) const {
    return this == &other ||
           (IsEqual(other) && mCornerRadius == other.mCornerRadius &&
            mOutsideDiameter == other.mOutsideDiameter && mTaperAngle == other.mTaperAngle &&
            mCornerRadiusType == other.mCornerRadiusType);
}

void qxFaceMill::Scale(std::int32_t units, const double& factor) {
    qxTypedRevolvedTool::Scale(units, factor);
    mCornerRadius *= factor;
    mOutsideDiameter *= factor;
}

// The outside diameter is used because the cutter widens above its bottom; half of the plain
// diameter would cut the box too narrow.
qx3dBoundingBox<double> qxFaceMill::GetCuttingPartBox() const {
    return MakeCuttingPartBox(mOutsideDiameter / 2);
}

// Chamfer mill

namespace {

// How high above the tip the taper reaches the outside diameter.
double GetTaperHeight(double diameter, double outsideDiameter, double taperAngle) {
    // The taper angle is measured from the axis. Going from a diameter of 2 to 20 at 45 degrees
    // takes (20 - 2) / 2 / tan(45) = 9.
    return (outsideDiameter - diameter) / 2 / std::tan(ToRadians(taperAngle));
}

// Hands the length back so that it can stand in the arguments for the base. A taper that is too
// high is thus refused before the base is built, and so before the checks in the constructor body.
double CheckChamferMillLength(double shoulderLength, double taperHeight) {
    Require(taperHeight - GeometricTolerance <= shoulderLength, 3423);
    return shoulderLength;
}

// The shoulder starts at the flute length, but never inside the taper. With a taper 9 high, flutes
// of 20 give 20 and flutes of 5 give 9. The length is checked here as well, because this runs
// before the delegated constructor does.
qxShoulder CreateChamferMillShoulder(double shoulderLength, double fluteLength, double taperHeight,
                                     double outsideDiameter, std::int32_t units) {
    CheckChamferMillLength(shoulderLength, taperHeight);
    return {outsideDiameter, taperHeight + GeometricTolerance >= fluteLength ? taperHeight : fluteLength,
            units};
}

} // namespace

qxChamferMill::qxChamferMill()
    : qxChamferMill(2, CreateDefaultHolder(6), 25, 20, CreateDefaultArbor({{5, 0}, {5, 25}, {6, 35}}), 0, 45,
                    20, qxNoCornerRadius, measures::qxMetric) {}

qxChamferMill::qxChamferMill(double diameter, const qxHolder& holder, double shoulderLength,
                             double fluteLength, const qxArbor& arbor, double cornerRadius, double taperAngle,
                             double outsideDiameter, std::uint32_t cornerRadiusType,
                             const qxShoulder& shoulder, std::int32_t units)
    : qxConcreteTool(
          diameter, holder, fluteLength, arbor,
          CheckChamferMillLength(shoulderLength, GetTaperHeight(diameter, outsideDiameter, taperAngle)),
          shoulder, units),
      mCornerRadius(cornerRadius), mTaperAngle(taperAngle), mOutsideDiameter(outsideDiameter),
      mCornerRadiusType(cornerRadiusType) {
    RunChecks(2121, [this] { ApplyTypeAndCheck(); });
}

qxChamferMill::qxChamferMill(double diameter, const qxHolder& holder, double shoulderLength,
                             double fluteLength, const qxArbor& arbor, double cornerRadius, double taperAngle,
                             double outsideDiameter, std::uint32_t cornerRadiusType, std::int32_t units)
    : qxChamferMill(diameter, holder, shoulderLength, fluteLength, arbor, cornerRadius, taperAngle,
                    outsideDiameter, cornerRadiusType,
                    CreateChamferMillShoulder(shoulderLength, fluteLength,
                                              GetTaperHeight(diameter, outsideDiameter, taperAngle),
                                              outsideDiameter, units),
                    units) {}

void qxChamferMill::ApplyTypeAndCheck() {
    // Kept because the member is replaced by the normalized type, while the branches below depend
    // on what the caller asked for.
    const std::uint32_t givenType = mCornerRadiusType;
    const double radius = GetDiameter() / 2, corner = ToRadians(90 - mTaperAngle);
    // With this radius the arc begins on the axis and no flat bottom is left. For a diameter of 2
    // and a taper of 45 degrees it is 1 / tan(22.5) = 2.414.
    const double fullCornerRadius = radius / std::tan(corner / 2);

    // Uses the radius as it was given, so it has to come before the radius is replaced according
    // to the type.
    mCornerRadiusType = NormalizeCornerRadiusType(givenType, mCornerRadius);
    Require(mCornerRadius >= -ParameterTolerance, 2163);
    Require(givenType <= qxFullCornerRadius, 2109);
    if (givenType == qxNoCornerRadius) mCornerRadius = 0;
    if (givenType == qxFullCornerRadius) mCornerRadius = fullCornerRadius;
    RequireTaperAngle(mTaperAngle);

    Require(mOutsideDiameter > 0, 2147);
    // The diameter is measured at the sharp corner, where bottom and taper would meet. The arc
    // therefore starts further in by the tangent length and then runs outwards. With a radius of 1
    // on a diameter of 2 at 45 degrees it ends at 1 - 0.414 + 0.707 = 1.293, which half the
    // outside diameter has to reach.
    const double cornerEnd = radius - std::tan(corner / 2) * mCornerRadius + std::sin(corner) * mCornerRadius;
    Require(mOutsideDiameter / 2 - cornerEnd >= -ParameterTolerance, 2155);
    const double taperHeight = GetTaperHeight(GetDiameter(), mOutsideDiameter, mTaperAngle);
    Require(taperHeight <= GetShoulderLength() + ParameterTolerance, 2123);
    Require(GetDiameter() - ParameterTolerance <= mOutsideDiameter, 2151);
    Require(GetDiameter() != 0 || givenType == qxNoCornerRadius, 2251); // a pointed mill has no corner
    // A larger radius would put the start of the arc beyond the axis.
    Require(mCornerRadius <= fullCornerRadius + ParameterTolerance, 2152);
}

bool qxChamferMill::operator==(const qxChamferMill& other) const {
    return this == &other ||
           (IsEqual(other) && mCornerRadius == other.mCornerRadius && mTaperAngle == other.mTaperAngle &&
            mOutsideDiameter == other.mOutsideDiameter && mCornerRadiusType == other.mCornerRadiusType);
}

// The taper angle and the corner type have no length in them and stay as they are.
void qxChamferMill::Scale(std::int32_t units, const double& factor) {
    qxTypedRevolvedTool::Scale(units, factor);
    mCornerRadius *= factor;
    mOutsideDiameter *= factor;
}

// The shoulder is compared with the outside diameter, as that is how wide the mill is where the
// taper ends.
bool qxChamferMill::HasDifferentShoulderDiameter() const {
    return HasOtherShoulderDiameter(mOutsideDiameter);
}

qx3dBoundingBox<double> qxChamferMill::GetCuttingPartBox() const {
    return MakeCuttingPartBox(mOutsideDiameter / 2);
}

// Dovetail mill

namespace {

// The profile runs from the corner inwards.
double GetDovetailUpperDiameter(double diameter, double cornerRadius, double taperAngle, double height) {
    const double a = ToRadians(taperAngle), c = cornerRadius;
    return 2 * ((std::cos(a) - 1) * c + diameter / 2 - (height - (std::sin(a) + 1) * c) * std::tan(a));
}

} // namespace

// The arbor starts with a radius of 4, half of the upper diameter of 8 that these measures give.
qxDoveMill::qxDoveMill()
    : qxDoveMill(20, CreateDefaultHolder(5), 40, 6, CreateDefaultArbor({{4, 0}, {5, 10}}), 0, 45,
                 qxGivenCornerRadius, measures::qxMetric) {}

qxDoveMill::qxDoveMill(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                       const qxArbor& arbor, double cornerRadius, double taperAngle,
                       std::uint32_t cornerRadiusType, const qxShoulder& shoulder, std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, shoulder, units),
      mCornerRadius(cornerRadius), mTaperAngle(taperAngle), mCornerRadiusType(cornerRadiusType) {
    RunChecks(2127, [this] { ApplyTypeAndCheck(); });
}

// The absolute value keeps the shoulder diameter from being negative when the flanks cross the
// axis: a diameter of 20 at 45 degrees with flutes of 12 gives -4 and so 4. The checks of the
// delegated constructor then refuse such a mill, as 12 is more than the radius of 10.
qxDoveMill::qxDoveMill(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                       const qxArbor& arbor, double cornerRadius, double taperAngle,
                       std::uint32_t cornerRadiusType, std::int32_t units)
    : qxDoveMill(
          diameter, holder, shoulderLength, fluteLength, arbor, cornerRadius, taperAngle, cornerRadiusType,
          qxShoulder(std::abs(GetDovetailUpperDiameter(diameter, cornerRadius, taperAngle, fluteLength)),
                     fluteLength, units),
          units) {}

void qxDoveMill::ApplyTypeAndCheck() {
    // The sign is checked on the radius that was given, which is saved before the type is applied
    // to the member.
    const double givenRadius = mCornerRadius;
    ApplyCornerRadiusType(mCornerRadiusType, mCornerRadius);
    Require(givenRadius >= -GeometricTolerance, 2163);

    const double a = ToRadians(mTaperAngle), c = mCornerRadius, radius = GetDiameter() / 2;
    const double cornerHeight = std::sin(a) * c + c;
    // The flank must not cross the axis within the flute length, so its way inwards is compared
    // with the distance from the axis at the end of the arc. Besides, the arc must be no wider
    // than the radius and no higher than the flutes.
    Require(std::tan(a) * (GetFluteLength() - cornerHeight) - GeometricTolerance <=
                    std::cos(a) * c + radius - c &&
                c <= radius + GeometricTolerance && cornerHeight <= GetFluteLength() + GeometricTolerance,
            2141);
    RequireTaperAngle(mTaperAngle);
    // The condition above allows the flanks to meet in a point at the flute length. This one asks
    // for some width at the height of the cutting part.
    Require(GetUpperDiameter() > GeometricTolerance, 2164);
    RequireDiameter(*this);
}

bool qxDoveMill::operator==(const qxDoveMill& other) const {
    return this == &other ||
           (IsEqual(other) && mCornerRadius == other.mCornerRadius && mTaperAngle == other.mTaperAngle &&
            mCornerRadiusType == other.mCornerRadiusType);
}

void qxDoveMill::Scale(std::int32_t units, const double& factor) {
    qxTypedRevolvedTool::Scale(units, factor);
    mCornerRadius *= factor;
}

// The shoulder is compared with the narrow upper end of the cutter, not with its nominal diameter.
bool qxDoveMill::HasDifferentShoulderDiameter() const {
    return HasOtherShoulderDiameter(GetUpperDiameter());
}

double qxDoveMill::GetUpperDiameter() const {
    return GetDovetailUpperDiameter(GetDiameter(), mCornerRadius, mTaperAngle, GetCuttingPartHeight());
}

// Taper mill

namespace {

// Turns type and radius into the radius to use: 0, half the diameter or the given one. Applying it
// again to its own result changes nothing, which matters because the delegating constructor and
// ApplyTypeAndCheck both call it. Unknown types are refused before a shoulder is derived from
// them.
double GetTaperMillCornerRadius(std::uint32_t type, double cornerRadius, double diameter) {
    Require(type <= qxFullCornerRadius, 2109);
    if (type == qxNoCornerRadius) return 0;
    return type == qxFullCornerRadius ? diameter / 2 : cornerRadius;
}

// Where the corner arc meets the taper.
qxTPoint2d<double> GetTaperStart(double diameter, double cornerRadius, double taperAngle) {
    const double a = ToRadians(taperAngle), c = cornerRadius;
    if (std::abs(c) <= GeometricTolerance) return {diameter / 2 - c, 0};
    return {diameter / 2 - c + c * std::cos(a), c - c * std::sin(a)};
}

// Follows the taper from the end of the arc up to the height. With a diameter of 6, no radius and
// 8 degrees, a height of 30 gives 2 * (3 + 30 * 0.14054) = 14.432. A height below the end of the
// arc lies on the taper drawn further down, not on the arc.
double GetTaperDiameter(double diameter, double cornerRadius, double taperAngle, double height) {
    const qxTPoint2d<double> start = GetTaperStart(diameter, cornerRadius, taperAngle);
    return 2 * (start.x + (height - start.y) * std::tan(ToRadians(taperAngle)));
}

} // namespace

// The arbor starts with the radius that the taper has at the shoulder length, 3 + 30 * tan(8) =
// 7.2162. A change of diameter, angle or length here needs a new value there.
qxTaperMill::qxTaperMill()
    : qxTaperMill(6, CreateDefaultHolder(8), 30, 28, CreateDefaultArbor({{7.2162, 0}, {7.2172, 35}, {8, 45}}),
                  0, 8, qxNoCornerRadius, measures::qxMetric) {}

qxTaperMill::qxTaperMill(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                         const qxArbor& arbor, double cornerRadius, double taperAngle,
                         std::uint32_t cornerRadiusType, const qxShoulder& shoulder, std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, shoulder, units),
      mCornerRadius(cornerRadius), mTaperAngle(taperAngle), mCornerRadiusType(cornerRadiusType) {
    RunChecks(2126, [this] { ApplyTypeAndCheck(); });
}

// The radius is settled before the delegation because the width of the taper depends on it. The
// shoulder gets the diameter that the taper reaches at the shoulder length, so the two join
// without a step.
qxTaperMill::qxTaperMill(double diameter, const qxHolder& holder, double shoulderLength, double fluteLength,
                         const qxArbor& arbor, double cornerRadius, double taperAngle,
                         std::uint32_t cornerRadiusType, std::int32_t units)
    : qxTaperMill(diameter, holder, shoulderLength, fluteLength, arbor,
                  GetTaperMillCornerRadius(cornerRadiusType, cornerRadius, diameter), taperAngle,
                  cornerRadiusType,
                  qxShoulder(GetTaperDiameter(
                                 diameter, GetTaperMillCornerRadius(cornerRadiusType, cornerRadius, diameter),
                                 taperAngle, shoulderLength),
                             shoulderLength, units),
                  units) {}

void qxTaperMill::ApplyTypeAndCheck() {
    const std::uint32_t givenType = mCornerRadiusType;
    Require(mCornerRadius >= -ParameterTolerance, 2163);
    // The radius is settled first and the type is then normalized with the result, whereas the
    // chamfer mill normalizes with the radius it was given. The sign was tested before, as a type
    // without a radius would turn a negative one into 0.
    mCornerRadius = GetTaperMillCornerRadius(givenType, mCornerRadius, GetDiameter());
    mCornerRadiusType = NormalizeCornerRadiusType(givenType, mCornerRadius);
    Require(2 * mCornerRadius - ParameterTolerance <= GetDiameter(), 2117);
    RequireTaperAngle(mTaperAngle);
    RequireDiameter(*this);
}

bool qxTaperMill::operator==(const qxTaperMill& other) const {
    return this == &other ||
           (IsEqual(other) && mCornerRadius == other.mCornerRadius && mTaperAngle == other.mTaperAngle &&
            mCornerRadiusType == other.mCornerRadiusType);
}

void qxTaperMill::Scale(std::int32_t units, const double& factor) {
    qxTypedRevolvedTool::Scale(units, factor);
    mCornerRadius *= factor;
}

// Decided by where the shoulder starts, not by its diameter as in the chamfer and dovetail mills.
// A shoulder whose base length equals the tool height does not count as different.
bool qxTaperMill::HasDifferentShoulderDiameter() const {
    const double start = GetShoulderDefinitionExtender().GetShoulderBaseLength();
    return !AreClose(start, GetToolHeight());
}

// The cutter is widest at the top of the flutes. With a diameter of 6, no radius, 8 degrees and
// flutes of 28 the radius there is 3 + 28 * 0.14054 = 6.935.
qx3dBoundingBox<double> qxTaperMill::GetCuttingPartBox() const {
    const qxTPoint2d<double> start = GetCornerTangentPoint();
    return MakeCuttingPartBox(start.x + (GetFluteLength() - start.y) * std::tan(ToRadians(mTaperAngle)));
}

double qxTaperMill::GetCornerRadiusByType() const {
    return GetTaperMillCornerRadius(mCornerRadiusType, mCornerRadius, GetDiameter());
}

qxTPoint2d<double> qxTaperMill::GetCornerTangentPoint() const {
    // The type decides here, whatever the stored radius is.
    if (mCornerRadiusType == qxNoCornerRadius) return {GetDiameter() / 2, 0};
    return GetTaperStart(GetDiameter(), mCornerRadius, mTaperAngle);
}

double qxTaperMill::GetUpperDiameter() const {
    return GetTaperDiameter(GetDiameter(), mCornerRadius, mTaperAngle, GetCuttingPartHeight());
}

// Takes the width at the height of the whole tool, while GetUpperDiameter stops at the cutting
// part.
double qxTaperMill::GetShoulderUpperDiameter() const {
    return GetTaperDiameter(GetDiameter(), mCornerRadius, mTaperAngle, GetToolHeight());
}

// Slot mill

qxSlotMill::qxSlotMill()
    : qxSlotMill(50, CreateDefaultHolder(6), 4, CreateDefaultArbor({{5, 0}, {5, 40}, {6, 50}}), 0,
                 qxGivenCornerRadius, measures::qxMetric) {}

qxSlotMill::qxSlotMill(double diameter, const qxHolder& holder, double fluteLength, const qxArbor& arbor,
                       double lowerCornerRadius, double upperCornerRadius, std::uint32_t cornerRadiusType,
                       double shoulderLength, const qxShoulder& shoulder, std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, shoulder, units),
      mLowerCornerRadius(lowerCornerRadius), mUpperCornerRadius(upperCornerRadius),
      mCornerRadiusType(cornerRadiusType) {
    RunChecks(2124, [this] { ApplyTypeAndCheck(); });
}

// Without a shoulder the flute length also serves as the shoulder length, so the whole height
// cuts.
qxSlotMill::qxSlotMill(double diameter, const qxHolder& holder, double fluteLength, const qxArbor& arbor,
                       double lowerCornerRadius, double upperCornerRadius, std::uint32_t cornerRadiusType,
                       std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, fluteLength, units),
      mLowerCornerRadius(lowerCornerRadius), mUpperCornerRadius(upperCornerRadius),
      mCornerRadiusType(cornerRadiusType) {
    RunChecks(2124, [this] { ApplyTypeAndCheck(); });
}

// One radius stands for both corners.
qxSlotMill::qxSlotMill(double diameter, const qxHolder& holder, double fluteLength, const qxArbor& arbor,
                       double cornerRadius, std::uint32_t cornerRadiusType, double shoulderLength,
                       const qxShoulder& shoulder, std::int32_t units)
    : qxSlotMill(diameter, holder, fluteLength, arbor, cornerRadius, cornerRadius, cornerRadiusType,
                 shoulderLength, shoulder, units) {}

qxSlotMill::qxSlotMill(double diameter, const qxHolder& holder, double fluteLength, const qxArbor& arbor,
                       double cornerRadius, std::uint32_t cornerRadiusType, std::int32_t units)
    : qxSlotMill(diameter, holder, fluteLength, arbor, cornerRadius, cornerRadius, cornerRadiusType, units) {}

void qxSlotMill::ApplyTypeAndCheck() {
    const std::uint32_t givenType = mCornerRadiusType;
    // The given radii are saved because the type may replace the members, and the checks need
    // both.
    const double lower = mLowerCornerRadius, upper = mUpperCornerRadius;
    const double radius = GetDiameter() / 2, height = GetFluteLength();
    // The corners can normalize to different types, but only one is stored, and the larger value
    // wins.
    mCornerRadiusType =
        std::max(NormalizeCornerRadiusType(givenType, lower), NormalizeCornerRadiusType(givenType, upper));
    Require(lower >= -ParameterTolerance && upper >= -ParameterTolerance, 2163);
    Require(givenType <= qxFullCornerRadius, 2109);
    if (givenType == qxNoCornerRadius) mLowerCornerRadius = mUpperCornerRadius = 0;
    // Both arcs together take up the full height: flutes of 4 get two radii of 2.
    if (givenType == qxFullCornerRadius) mLowerCornerRadius = mUpperCornerRadius = height / 2;

    // The radii that were given have to fit too, even where the type replaces them.
    if (AreClose(lower, upper))
        Require(2 * lower - ParameterTolerance <= height, 2125);
    else
        Require(lower + upper - GeometricTolerance <= height, 3424);
    RequireDiameter(*this);
    // Both the given and the final radii have to fit into half the diameter. This matters for full
    // corners: flutes of 60 ask for a radius of 30, which a diameter of 50 cannot hold even if the
    // given radii were 0.
    for (const double corner : {lower, upper, mLowerCornerRadius, mUpperCornerRadius})
        Require(corner - GeometricTolerance <= radius, 2336);
}

bool qxSlotMill::operator==(const qxSlotMill& other) const {
    return this == &other || (IsEqual(other) && AreClose(mLowerCornerRadius, other.mLowerCornerRadius) &&
                              AreClose(mUpperCornerRadius, other.mUpperCornerRadius) &&
                              mCornerRadiusType == other.mCornerRadiusType);
}

void qxSlotMill::Scale(std::int32_t units, const double& factor) {
    qxTypedRevolvedTool::Scale(units, factor);
    mLowerCornerRadius *= factor;
    mUpperCornerRadius *= factor;
}

// Convex-tip mill

qxConvexTipMill::qxConvexTipMill()
    : qxConvexTipMill(10, CreateDefaultHolder(6), 40, 20, CreateDefaultArbor({{5, 0}, {6, 10}}), 1, 10, 0,
                      measures::qxMetric) {}

qxConvexTipMill::qxConvexTipMill(double diameter, const qxHolder& holder, double shoulderLength,
                                 double fluteLength, const qxArbor& arbor, double cornerRadius,
                                 double convexTipRadius, double flatnessRadius, const qxShoulder& shoulder,
                                 std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, shoulder, units),
      mCornerRadius(cornerRadius), mConvexTipRadius(convexTipRadius), mFlatnessRadius(flatnessRadius) {
    Check();
}

qxConvexTipMill::qxConvexTipMill(double diameter, const qxHolder& holder, double shoulderLength,
                                 double fluteLength, const qxArbor& arbor, double cornerRadius,
                                 double convexTipRadius, double flatnessRadius, std::int32_t units)
    : qxConcreteTool(diameter, holder, fluteLength, arbor, shoulderLength, units),
      mCornerRadius(cornerRadius), mConvexTipRadius(convexTipRadius), mFlatnessRadius(flatnessRadius) {
    Check();
}

void qxConvexTipMill::Check() const {
    RunChecks(2421, [this] {
        const double radius = GetDiameter() / 2;
        Require(mCornerRadius >= -ParameterTolerance, 2163);
        Require(mFlatnessRadius >= -ParameterTolerance, 2235);
        // Some width has to remain for the convex part between the flat and the corner. With a
        // diameter of 10 and a corner of 1, a flat of 3 passes and one of 4 fails.
        Require(mFlatnessRadius + GeometricTolerance < radius - mCornerRadius, 2234);
        // An arc that starts at the flat can only span the distance to the outer radius if its own
        // radius is at least as large: with a diameter of 10 and no flat it needs 5. Infinity
        // would pass the comparison and is refused by itself.
        Require(radius - mFlatnessRadius - GeometricTolerance <= mConvexTipRadius &&
                    std::isfinite(mConvexTipRadius),
                2422);
        RequireDiameter(*this);
    });
}

bool qxConvexTipMill::operator==(const qxConvexTipMill& other) const {
    return this == &other || (IsEqual(other) && AreClose(mCornerRadius, other.mCornerRadius) &&
                              AreClose(mConvexTipRadius, other.mConvexTipRadius) &&
                              AreClose(mFlatnessRadius, other.mFlatnessRadius));
}

// The three radii are lengths, so they all take the factor; one left out would change the shape of
// the tip.
void qxConvexTipMill::Scale(std::int32_t units, const double& factor) {
    qxTypedRevolvedTool::Scale(units, factor);
    mCornerRadius *= factor;
    mConvexTipRadius *= factor;
    mFlatnessRadius *= factor;
}

} // namespace cadcam
