/*
 * Builds four round solids, a torus, two kinds of barrel and a lens, from a few dimensions and
 * turns them into shapes for the contact solver. The constructors call GetShape last, when the
 * fields that MakeShape reads are set. The barrels store the radius of their upper end and derive
 * that of the lower one from the arc of their side, so their getters build on one another.
 */
#include "collision/primitives/qxCollSolids.h"

#include "collision/contact/Linse.h"
#include "collision/contact/ProfErrors.h"
#include "collision/contact/Torus.h"
#include "collision/primitives/SolverShape.h"

namespace cc {

namespace {

// For arcs that are this far across, from the axis or the flat end to the widest circle.
double HeightOfLens(double arcRadius, double across) {
    constexpr double rounding = 1e-12;
    if (across < -rounding) throw misc::qxException(0, "Lens flatnessRadius exceed Lens actual radius");
    // By Pythagoras, the arc's centre is sqrt(r * r - across * across) away from the plane of the
    // widest circle, and what is left of the radius is half the lens. With arcRadius 5 and across
    // 3, rise is 4 and the height 2 * (5 - 4) = 2.
    const double squared = arcRadius * arcRadius - across * across;
    if (squared < -rounding) throw misc::qxException(0, "Lens radius(0.5 * H) exceed max possible value.");
    // Half balls have a square near 0 that rounding can turn negative, so they get no root.
    const double rise = std::abs(squared) <= rounding ? 0 : std::sqrt(squared);
    return 2 * std::min(arcRadius - rise, across); // no higher than wide
}

} // namespace

// The outer radius includes the tube: 10 with a tube of 2 puts the tube's centre 8 from the axis.
qxCollTorus::qxCollTorus(double bottomZ, double outerRadius, double tubeRadius, const qxTolerance& tolerance)
    : qxCollSolidOf(bottomZ, tolerance), mCenterRadius(outerRadius - tubeRadius), mTubeRadius(tubeRadius) {
    GetShape();
}

SolverShape qxCollTorus::MakeShape() const {
    return SolverShape(std::make_unique<prof::Torus>(mCenterRadius, mTubeRadius, 0));
}

qxCollBarrel::qxCollBarrel(double height, double topRadius, double largestRadius, double centerOffset,
                           double bottomZ, const qxTolerance& tolerance)
    : qxCollSolidOf(bottomZ, tolerance), mHeight(height), mTopRadius(topRadius),
      mLargestRadius(largestRadius), mCenterOffset(centerOffset) {
    GetShape();
}

SolverShape qxCollBarrel::MakeShape() const {
    return SolverShape(MakeBarrelProfile(GetBottomRadius(), mTopRadius, mHeight, GetProfileRadius(), 0));
}

bool qxCollTorus::TouchesAtPlacement(const Point& point) {
    const Point& axis = GetPosition().axis;
    // Measured from the middle of the ring, one tube radius above the bottom. The axis must have
    // length 1 for the products below to be distances.
    const Point toPoint = point - (GetBottomCenter() + mTubeRadius * axis);
    // Points nearer to the axis than the tube's centre get 0, so the hole counts as filled: there
    // only the height decides.
    const double fromRing = std::max(Cross(toPoint, axis).Length() - mCenterRadius, 0.0);
    const double height = Dot(toPoint, axis);
    return fromRing * fromRing + height * height <= mTubeRadius * mTubeRadius;
}

double qxCollBarrel::GetArcCenterHeight() const {
    return mHeight - GetTopAboveCenter();
}

double qxCollBarrel::GetTopAboveCenter() const {
    // The arc's centre lies mCenterOffset beyond the axis, so it is aside from the top edge by the
    // sum. A profile radius of 10, a top radius of 4 and an offset of 2 give sqrt(100 - 36) = 8.
    const double radius = GetProfileRadius(), aside = mTopRadius + mCenterOffset;
    return std::sqrt(radius * radius - aside * aside);
}

double qxCollBarrel::GetBottomRadius() const {
    const double radius = GetProfileRadius(), below = GetArcCenterHeight();
    // With those numbers and a height of 14, the centre is 6 up and the bottom radius sqrt(100 -
    // 36) - 2 = 6. A square that rounding makes negative gets no root.
    const double squared = radius * radius - below * below;
    return squared <= 1e-24 ? -mCenterOffset : std::sqrt(squared) - mCenterOffset;
}

qxCollBarrel::Point qxCollBarrel::GetArcCenterPoint() const {
    // This is the point on the axis level with the arc's centre, not the centre itself.
    return GetPosition().origin + (GetBottomZ() + GetArcCenterHeight()) * GetPosition().axis;
}

qxCollBarrelAdvanced::qxCollBarrelAdvanced(double height, double topRadius, double largestRadius,
                                           double centerRadius, double centerHeight, double bottomZ,
                                           const qxTolerance& tolerance)
    : qxCollSolidOf(bottomZ, tolerance), mHeight(height), mTopRadius(topRadius),
      mLargestRadius(largestRadius), mCenterRadius(centerRadius), mCenterHeight(centerHeight) {
    GetShape();
}

SolverShape qxCollBarrelAdvanced::MakeShape() const {
    auto profile = MakeBarrelProfileToCenter(GetBottomRadius(), mTopRadius, mLargestRadius, mHeight,
                                             GetProfileRadius(), mCenterHeight);
    // An arc centre above the top means that the solid ends before its widest place, so the shape
    // is cut at mHeight.
    if (mCenterHeight <= mHeight + 1e-9) return SolverShape(std::move(profile));
    return SolverShape(std::move(profile), 0, mHeight);
}

double qxCollBarrelAdvanced::GetHeightAboveCenter() const {
    // With the centre above the top this is 0, which makes GetArcCenterPoint stop at the top.
    return mHeight >= mCenterHeight - 1e-12 ? mHeight - mCenterHeight : 0;
}

double qxCollBarrelAdvanced::GetBottomRadius() const {
    const double radius = GetProfileRadius();
    // Here the centre's radius is signed outwards from the axis, opposite to mCenterOffset of the
    // plain barrel. The centre mustn't be higher than the profile radius, or the root has no
    // value.
    return mCenterRadius + std::sqrt(radius * radius - mCenterHeight * mCenterHeight);
}

qxCollBarrelAdvanced::Point qxCollBarrelAdvanced::GetArcCenterPoint() const {
    return GetPosition().origin + (GetTopZ() - GetHeightAboveCenter()) * GetPosition().axis;
}

qxCollLens::qxCollLens(double arcRadius, double diameter, double bottomZ, std::uint32_t offsetType,
                       const qxTolerance& tolerance, double flatnessRadius, double carried1, double carried2)
    : qxCollSolidOf(bottomZ, tolerance), mArcRadius(arcRadius), mDiameter(diameter),
      mFlatnessRadius(flatnessRadius), mHeight(HeightOfLens(arcRadius, diameter / 2 - flatnessRadius)),
      mOffsetType(offsetType), mCarried1(carried1), mCarried2(carried2) {
    GetShape();
}

SolverShape qxCollLens::MakeShape() const {
    // Written as a negation so that NaN is refused as well.
    if (!(mHeight >= 1e-9 && mDiameter >= 1e-9)) throw prof::WerkzeugFehler();
    if (mFlatnessRadius == 0) return SolverShape(std::make_unique<prof::Linse>(mHeight, mDiameter, 0));
    return SolverShape(std::make_unique<prof::Linse_flach>(mHeight, mDiameter, mFlatnessRadius, 0));
}

} // namespace cc
