/*
 * Gives the wire, optic diamond and qxRavlinTool classes their comparison, scaling and bounding
 * boxes, and checks the optic diamond's parameters. A wire is a single body without other parts,
 * while the other two describe their body as one box and let StackOnBody put arbor and holder on
 * it. That body box starts at z 0 and the parts follow above it. The full constructor of the optic
 * diamond checks plain ranges before it lets planes meet, since the geometry needs finite lengths
 * and angles below 90 degrees.
 */
#include "tools/qxSpecialTools.h"

#include "geometry/core/qxScalarMath.h"
#include "tools/MillParameters.h"
#include "tools/qxOpticDiamondGeometry.h"

namespace cadcam {

using Box = qx3dBoundingBox<double>;

// Wire

qxWireTool::qxWireTool() : qxWireTool(0, 0, measures::qxMetric, false) {}

qxWireTool::qxWireTool(double diameter, double length, std::int32_t units, bool infinite)
    : qxConcreteTool(units), mDiameter(diameter), mLength(length), mInfinite(infinite) {}

// However its ends are drawn.
bool qxWireTool::operator==(const qxWireTool& other) const {
    return mDiameter == other.mDiameter && mLength == other.mLength && HasSameUnits(other);
}

// The units go unused because a wire has no holder or arbor to convert. A factor of 25.4 turns a
// diameter of 0.01 into 0.254.
void qxWireTool::Scale(std::int32_t, const double& factor) {
    mDiameter *= factor;
    mLength *= factor;
}

// Code that reads the holder or arbor of any tool has to rule out a wire first or be ready for
// this exception.
const qxHolder& qxWireTool::GetHolder() const {
    throw misc::qxException(0, "WireTool has no holder!");
}

const qxArbor& qxWireTool::GetArbor() const {
    throw misc::qxException(0, "WireTool has no arbor!");
}

Box qxWireTool::GetBoundingBox(qxToolPartFlags parts) const {
    // Without the cutting part flag the box stays uninitialized, which GetPartsHeight turns into a
    // height of 0. An infinite wire gets its box from mLength like a finite one.
    if (!(parts & qxCuttingPartFlag)) return {};
    const double radius = mDiameter / 2;
    return {{-radius, -radius, 0}, {radius, radius, mLength}};
}

namespace {

struct qxStackedTool : qxTool {
    using qxTool::AddStackedPart;
};

// With the arbor and the holder on a body that is the cutting part, or the non-cutting part when no cutting
// part was asked for.
Box StackOnBody(const Box& body, const qxTool& tool, qxToolPartFlags parts) {
    const auto bodyFlag = parts & qxCuttingPartFlag ? qxCuttingPartFlag : qxNonCuttingPartFlag;
    Box stack, box;
    // When only the holder is asked for, the body still goes on the stack and lifts the holder,
    // but it stays out of the returned box.
    qxStackedTool::AddStackedPart(stack, box, parts, body, bodyFlag);
    qxStackedTool::AddStackedPart(stack, box, parts, tool.GetArbor().GetSolidDefinition()->GetBoundingBox(),
                                  qxArborFlag);
    qxStackedTool::AddStackedPart(stack, box, parts, tool.GetHolder().GetSolidDefinition()->GetBoundingBox(),
                                  qxHolderFlag);
    return box;
}

} // namespace

// Optic diamond

qxOpticDiamondTool::qxOpticDiamondTool()
    : qxConcreteTool(measures::qxMetric), mHolder(measures::qxMetric), mArbor(measures::qxMetric),
      mRadius(0.5), mIncludedAngle(60), mClearanceType(0), mClearanceAngle(25), mRakeAngle(-15),
      mMidPlaneOption(0), mLength(4), mWidth(2), mThickness(1) {}

qxOpticDiamondTool::qxOpticDiamondTool(const qxHolder& holder, const qxArbor& arbor, double radius,
                                       double includedAngle, std::int32_t clearanceType,
                                       double clearanceAngle, double rakeAngle, std::int32_t midPlaneOption,
                                       double length, double width, double thickness, std::int32_t units)
    : qxConcreteTool(units), mHolder(holder), mArbor(arbor), mRadius(radius), mIncludedAngle(includedAngle),
      mClearanceType(clearanceType), mClearanceAngle(clearanceAngle), mRakeAngle(rakeAngle),
      mMidPlaneOption(midPlaneOption), mLength(length), mWidth(width), mThickness(thickness) {
    CheckParameters();
    CheckShape();
}

// The conditions are worded so that NaN fails them, because a comparison with NaN is false. The
// rake angle may be negative and the clearance angle may be 0, but the included angle may not.
void qxOpticDiamondTool::CheckParameters() const {
    constexpr double below90 = 90 - GeometricTolerance;
    Require(mRadius >= GeometricTolerance && std::isfinite(mRadius), 3400);
    Require(mIncludedAngle >= GeometricTolerance && mIncludedAngle <= below90, 3401);
    Require(std::abs(mRakeAngle) <= below90, 3402);
    Require(mClearanceAngle >= 0 && mClearanceAngle <= below90, 3403);
    for (const double length : {mLength, mWidth, mThickness})
        Require(length > 0 && std::isfinite(length), 3404);
}

// Whether the faces meet where they should. The back of the insert is its bottom, which the clearance
// surface reaches last.
void qxOpticDiamondTool::CheckShape() const {
    using namespace qxOpticDiamondGeometry;
    using Point = qxTPoint3d<double>;
    const ClearanceSurface surface(*this);
    const Planes planes = ComputePlanes(*this, surface, 0);
    // The rules below look at corners of the insert, each taken as the point that three of its
    // planes share.
    const auto meet = [&](PlaneIndex first, PlaneIndex second, PlaneIndex third) {
        Point point;
        return intersect::qxPlaneIntersector<double>::IntersectThreePlanes(point, planes[first],
                                                                           planes[second], planes[third]);
    };

    Require(meet(Top, Junction, FlankMinusY).y >= -mWidth / 2, 3407);
    Require(meet(Bottom, FlankMinusY, SideMinusY).z <= mLength, 3408);

    // The sideways shift of the clearance surface at the height of the bottom, with the sign of
    // that height. At 25 degrees and a bottom of -1 it is about -0.466, so a radius of 0.5 leaves
    // a half width of about 0.034 for clearance type 0 and the full 0.5 for other types.
    const double bottom = -planes[Bottom].offset,
                 narrowing = mathdef::Tan(ToRadians(mClearanceAngle)) * bottom;
    const double halfWidth = mClearanceType == 0 ? mRadius + narrowing : mRadius;
    const double middle = mMidPlaneOption != 0 ? narrowing : 0;
    Require(halfWidth >= 0, 3409);
    Require(-halfWidth <= middle, 3410);
    Require(meet(Bottom, Junction, FlankMinusY).y <= middle, 2141);

    Point edge;
    // The cross product of the two normals gives the direction of the line that the rake and
    // middle planes share. The height of the edge is read only after an intersection was found, so
    // the order of the two conditions matters.
    Require(IntersectLineQuadric(surface.GetQuadric(0), Cross(planes[Rake].normal, planes[Middle].normal),
                                 meet(Junction, Top, Middle), edge) &&
                edge.z >= bottom,
            2141);
    Require(mMidPlaneOption == 0 || meet(Back, Top, Middle).y <= mWidth / 2, 2141);
    Require(meet(Bottom, Ruling, FlankMinusY).y <= middle, 2141);
    // Below the tip when rake and clearance leave nothing between them.
    Require(surface.centre.z > 0, 2141);
}

bool qxOpticDiamondTool::operator==(const qxOpticDiamondTool& other) const {
    // Measures are compared with a tolerance, as converting units and back can change their last
    // digits, while the two options must match exactly.
    return HasSameUnits(other) && mHolder == other.mHolder && mArbor == other.mArbor &&
           AreClose(mRadius, other.mRadius) && AreClose(mIncludedAngle, other.mIncludedAngle) &&
           mClearanceType == other.mClearanceType && AreClose(mClearanceAngle, other.mClearanceAngle) &&
           AreClose(mRakeAngle, other.mRakeAngle) && mMidPlaneOption == other.mMidPlaneOption &&
           AreClose(mLength, other.mLength) && AreClose(mWidth, other.mWidth) &&
           AreClose(mThickness, other.mThickness);
}

void qxOpticDiamondTool::Scale(std::int32_t units, const double& factor) {
    // Holder and arbor keep units of their own and convert themselves, so they get the new units
    // and not the factor. Angles don't depend on units.
    mArbor.SetUnits(units, factor == 1.0);
    mHolder.SetUnits(units, factor == 1.0);
    for (double* length : {&mRadius, &mLength, &mWidth, &mThickness}) *length *= factor;
}

Box qxOpticDiamondTool::GetBoundingBox(qxToolPartFlags parts) const {
    // The insert hangs down from the centre of its clearance surface by its thickness. With the
    // default sizes it spans -1 to 1 in y and 0 to 4 in z.
    const double top = qxOpticDiamondGeometry::ClearanceSurface(*this).centre.x;
    return StackOnBody({{top - mThickness, -mWidth / 2, 0}, {top, mWidth / 2, mLength}}, *this, parts);
}

// Ravlin

qxRavlinTool::qxRavlinTool()
    : qxConcreteTool(measures::qxMetric), mHolder(measures::qxMetric), mArbor(measures::qxMetric) {}

qxRavlinTool::qxRavlinTool(const qxHolder& holder, const qxArbor& arbor,
                           const std::array<double, 8>& parameters, std::int32_t units)
    : qxConcreteTool(units), mHolder(holder), mArbor(arbor), mParameters(parameters) {}

bool qxRavlinTool::operator==(const qxRavlinTool& other) const {
    return HasSameUnits(other) && mHolder == other.mHolder && mArbor == other.mArbor &&
           std::equal(mParameters.begin(), mParameters.end(), other.mParameters.begin(), AreClose);
}

void qxRavlinTool::Scale(std::int32_t units, const double& factor) {
    mArbor.SetUnits(units, factor == 1.0);
    mHolder.SetUnits(units, factor == 1.0);
    // The numbers count from 1, hence the subtraction. Parameters 5 and 6 are left out because
    // GetBoundingBox reads them as angles in degrees, and parameter 2 keeps its value as well.
    for (const int length : {1, 3, 4, 7, 8}) mParameters[length - 1] *= factor;
}

Box qxRavlinTool::GetBoundingBox(qxToolPartFlags parts) const {
    const double width = GetParameter(1), height = GetParameter(4);
    // With parameters 1, 4, 5 and 6 at 10, 20, 45 and 60, side is 20 + 5 = 25 and length is 5, so
    // the body reaches from (-5, -25, 0) to (0, 25, 20).
    const double side = mathdef::Tan(ToRadians(GetParameter(5))) * height + width / 2,
                 length = mathdef::Cos(ToRadians(GetParameter(6))) * width;
    return StackOnBody({{-length, -side, 0}, {0, side, height}}, *this, parts);
}

} // namespace cadcam
