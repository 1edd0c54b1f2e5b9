/*
 * Builds holders and arbors as revolved solids and combines them with the lengths and diameters of
 * a revolved tool. The factory functions reduce cylinders and cones to a profile of two points,
 * and point lists take the same way through CreatePart. The base tool validates holder and arbor
 * before it relies on them, and the typed tool then checks its own lengths and, after these, its
 * shoulder. Bounding boxes are stacked from the tip upwards, and a change of units is passed on to
 * the parts and the shoulder, which carry units of their own.
 */
#include "tools/qxRevolvedTool.h"

#include "tools/MillParameters.h"
#include "tools/qxSolidDefinitionVisitors.h"
#include "tools/qxToolPartProfileValidation.h"

namespace cadcam {

namespace {

using Points = std::vector<qxTPoint2d<double>>;

// An empty point list is allowed and gives a part with an empty profile.
template<class Part> Part CreatePart(const Points& points, std::int32_t units) {
    qx2dPolyLine<double> profile;
    for (const auto& point : points) profile.AddPointIfDistinct(point);
    return Part(qxRevolvedSolidDefinition<double>(profile, units));
}

// Without any extent there is no profile.
template<class Part>
Part CreateCone(double startDiameter, double endDiameter, double height, std::int32_t units) {
    // One diameter of zero still makes a pointed cone; both have to vanish for the part to count
    // as empty. The height is tested by its absolute value, so a negative height isn't taken for
    // an empty part.
    const bool isEmpty =
        std::abs(height) <= ParameterTolerance ||
        (std::abs(startDiameter) <= ParameterTolerance && std::abs(endDiameter) <= ParameterTolerance);
    // Diameters are halved because the profile holds distances from the axis: 20, 10 and a height
    // of 30 become (10, 0) and (5, 30).
    return CreatePart<Part>(isEmpty ? Points() : Points{{startDiameter / 2, 0}, {endDiameter / 2, height}},
                            units);
}

// Meshes and other solids are taken as they are.
template<class Validation>
class qxProfileValidator : public qxEachSolidDefinition<qxProfileValidator<Validation>, double> {
public:
    // Overload resolution prefers this function to the template below for a revolved solid, so the
    // contour is validated here and the other kinds fall through to the empty body.
    void Handle(const qxRevolvedSolidDefinition<double>& solid) { Validation().Validate(solid.GetContour()); }
    template<class Other> void Handle(const Other&) {}
};

// The kind of the solid is known at run time only, so the visitor picks the matching Handle.
template<class Validation> void ValidatePart(const qxToolPartDefinition<double>& part) {
    qxProfileValidator<Validation> validator;
    part.GetSolidDefinition()->Accept(validator);
}

void ValidateParts(const qxHolder& holder, const qxArbor& arbor) {
    RunChecks(2106, [&] {
        ValidatePart<qxHolderValidation>(holder);
        ValidatePart<qxArborValidation>(arbor);
    });
}

} // namespace

qxArbor CreateArborDefinition(double diameter, double height, std::int32_t units) {
    return CreateCone<qxArbor>(diameter, diameter, height, units);
}

qxArbor CreateArborDefinition(double startDiameter, double endDiameter, double height, std::int32_t units) {
    return CreateCone<qxArbor>(startDiameter, endDiameter, height, units);
}

qxArbor CreateArborDefinition(const Points& points, std::int32_t units) {
    return CreatePart<qxArbor>(points, units);
}

qxHolder CreateHolderDefinition(double diameter, double height, std::int32_t units) {
    return CreateCone<qxHolder>(diameter, diameter, height, units);
}

qxHolder CreateHolderDefinition(double startDiameter, double endDiameter, double height, std::int32_t units) {
    return CreateCone<qxHolder>(startDiameter, endDiameter, height, units);
}

qxHolder CreateHolderDefinition(const Points& points, std::int32_t units) {
    return CreatePart<qxHolder>(points, units);
}

// The checks of the typed tool run after this constructor, so they can count on a holder and an
// arbor that have passed validation.
qxRevolvedTool::qxRevolvedTool(const qxHolder& holder, const qxArbor& arbor, std::int32_t units)
    : qxTool(units), mArbor(arbor), mHolder(holder) {
    ValidateParts(holder, arbor);
}

void qxRevolvedTool::Scale(std::int32_t units, const double& factor) {
    // The parts receive the new units and not the factor; the flag tells them whether the factor
    // is exactly 1.
    mArbor.SetUnits(units, factor == 1.0);
    mHolder.SetUnits(units, factor == 1.0);
}

void qxRevolvedTool::ReplaceParts(const qxHolder& holder, const qxArbor& arbor) {
    // Both parts are validated before either is assigned, so an exception from the checks leaves
    // the old pair in place.
    ValidateParts(holder, arbor);
    mArbor = arbor;
    mHolder = holder;
}

bool qxRevolvedTool::IsEqual(const qxRevolvedTool& other) const {
    return HasSameUnits(other) && mHolder == other.mHolder && mArbor == other.mArbor;
}

qxTypedRevolvedTool::Shoulder::qxShoulderDefinitionExtender(double diameter, double baseLength,
                                                            std::int32_t units)
    : qxMeasurable(units) {
    // Goes through the setters so that a new shoulder meets the same conditions as a later change.
    SetShoulderDiameter(diameter);
    SetShoulderBaseLength(baseLength);
}

void qxTypedRevolvedTool::Shoulder::Scale(std::int32_t, const double& factor) {
    mDiameter *= factor;
    mBaseLength *= factor;
}

void qxTypedRevolvedTool::Shoulder::SetShoulderDiameter(double diameter) {
    // NaN fails the comparison and infinity fails isfinite, so neither gets through. Zero is
    // refused as well.
    Require(diameter > GeometricTolerance && std::isfinite(diameter), 2185);
    mDiameter = diameter;
}

void qxTypedRevolvedTool::Shoulder::SetShoulderBaseLength(double length) {
    Require(length > GeometricTolerance && std::isfinite(length), 2186);
    mBaseLength = length;
}

// Without a shoulder of its own the tool gets one that starts where the flutes end and is as wide
// as the tool. CheckLengths accepts a diameter of 0, but SetShoulderDiameter doesn't, so such a
// tool has to use the constructor that takes a shoulder.
qxTypedRevolvedTool::qxTypedRevolvedTool(double diameter, const qxHolder& holder, double fluteLength,
                                         const qxArbor& arbor, double shoulderLength, std::int32_t units)
    : qxRevolvedTool(holder, arbor, units), mDiameter(diameter), mFluteLength(fluteLength),
      mShoulderLength(shoulderLength), mShoulder(units) {
    CheckLengths();
    mShoulder.SetShoulderBaseLength(fluteLength);
    mShoulder.SetShoulderDiameter(diameter);
    CheckShoulder();
}

qxTypedRevolvedTool::qxTypedRevolvedTool(double diameter, const qxHolder& holder, double fluteLength,
                                         const qxArbor& arbor, double shoulderLength,
                                         const Shoulder& shoulder, std::int32_t units)
    : qxRevolvedTool(holder, arbor, units), mDiameter(diameter), mFluteLength(fluteLength),
      mShoulderLength(shoulderLength), mShoulder(shoulder) {
    CheckLengths();
    CheckShoulder();
}

void qxTypedRevolvedTool::CheckLengths() const {
    RunChecks(2158, [this] {
        Require(mDiameter >= 0 && std::isfinite(mDiameter), 2105);
        // The flutes may reach up to the shoulder length but not beyond it, apart from the
        // tolerance. An infinite flute length could pass here together with an infinite shoulder
        // length; the next check stops that.
        Require(mFluteLength > 0 && mFluteLength <= mShoulderLength + ParameterTolerance, 2103);
        Require(std::isfinite(mShoulderLength), 2107);
    });
}

void qxTypedRevolvedTool::CheckShoulder() const {
    const double start = mShoulder.GetShoulderBaseLength();
    // With a flute length of 20 and a shoulder length of 50, the shoulder may start anywhere from
    // 20 to 50, give or take the tolerance.
    Require(mFluteLength - GeometricTolerance <= start && start <= mShoulderLength + GeometricTolerance,
            2187);
}

void qxTypedRevolvedTool::Scale(std::int32_t units, const double& factor) {
    qxRevolvedTool::Scale(units, factor);
    mDiameter *= factor;
    mFluteLength *= factor;
    mShoulderLength *= factor;
    // The shoulder has its own units and scales its two values itself, so they aren't multiplied
    // here.
    mShoulder.SetUnits(units, factor == 1.0);
}

qx3dBoundingBox<double> qxTypedRevolvedTool::GetBoundingBox(qxToolPartFlags parts) const {
    const double shank = mShoulder.GetShoulderDiameter() / 2;
    // This box starts at zero like the other ones, and stacking puts it in its place. Its height
    // is what remains above the flutes: 50 - 20 = 30.
    const qx3dBoundingBox<double> nonCuttingPart({-shank, -shank, 0},
                                                 {shank, shank, mShoulderLength - mFluteLength});
    qx3dBoundingBox<double> stack, box;
    // The order of these calls is the order of the parts from the tip upwards, with the arbor
    // between the shank and the holder. Exchanging two calls would change the heights at which the
    // parts stand.
    AddStackedPart(stack, box, parts, GetCuttingPartBox(), qxCuttingPartFlag);
    AddStackedPart(stack, box, parts, nonCuttingPart, qxNonCuttingPartFlag);
    AddStackedPart(stack, box, parts, GetArbor().GetSolidDefinition()->GetBoundingBox(), qxArborFlag);
    AddStackedPart(stack, box, parts, GetHolder().GetSolidDefinition()->GetBoundingBox(), qxHolderFlag);
    return box;
}

bool qxTypedRevolvedTool::HasDifferentShoulderDiameter() const {
    return HasOtherShoulderDiameter(mDiameter);
}

bool qxTypedRevolvedTool::HasOtherShoulderDiameter(double upperDiameter) const {
    return !AreClose(mShoulder.GetShoulderDiameter(), upperDiameter);
}

qx3dBoundingBox<double> qxTypedRevolvedTool::GetCuttingPartBox() const {
    return MakeCuttingPartBox(mDiameter / 2);
}

// Takes the radius as an argument, so a box of another width can be made with the same flute
// length.
qx3dBoundingBox<double> qxTypedRevolvedTool::MakeCuttingPartBox(double radius) const {
    return {{-radius, -radius, 0}, {radius, radius, mFluteLength}};
}

// Leaves the holder and the arbor as they are and runs no checks on the copied values.
void qxTypedRevolvedTool::CopyTypedParameters(const qxTypedRevolvedTool& other) {
    mDiameter = other.mDiameter;
    mFluteLength = other.mFluteLength;
    mShoulderLength = other.mShoulderLength;
    mShoulder = other.mShoulder;
}

bool qxTypedRevolvedTool::IsEqual(const qxTypedRevolvedTool& other) const {
    // The tool's own three values must match exactly, whereas the shoulder is compared with a
    // tolerance.
    return qxRevolvedTool::IsEqual(other) && mDiameter == other.mDiameter &&
           mFluteLength == other.mFluteLength && mShoulderLength == other.mShoulderLength &&
           AreClose(mShoulder.GetShoulderDiameter(), other.mShoulder.GetShoulderDiameter()) &&
           AreClose(mShoulder.GetShoulderBaseLength(), other.mShoulder.GetShoulderBaseLength());
}

} // namespace cadcam
