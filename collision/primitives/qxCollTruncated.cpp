/*
 * Describes spheres, tori and barrels that are cut off at a lower and an upper height. The free
 * functions compute the radius of the uncut solid at a given height, and the constructors use them
 * to hand the radii at both cuts to the base class. MakeShape then builds the uncut profile and
 * passes it on with the cut heights. These heights count from the bottom of the uncut solid, not
 * from the lower cut.
 */
#include "collision/primitives/qxCollTruncated.h"

#include "collision/contact/Kugel.h"
#include "collision/contact/Torus.h"
#include "collision/primitives/SolverShape.h"

namespace cc {

namespace {

// Half the chord of a circle at a distance from its centre, or 0 where its square is no more than rounding.
double HalfChord(double radius, double distance, double rounding) {
    // A radius of 5 at a distance of 3 gives sqrt(25 - 9) = 4. Distances beyond the circle make
    // this negative and end up as 0 as well.
    const double squared = radius * radius - distance * distance;
    return squared <= rounding ? 0 : std::sqrt(squared);
}

double SphereRadiusAt(double radius, double height) {
    // A ball of radius 5 has its centre at height 5, so at height 2 the distance is 3 and the
    // radius 4. The limit applies to the square: radii up to 0.001 become 0.
    return HalfChord(radius, height - radius, 1e-6);
}

double TorusRadiusAt(double outerRadius, double tubeRadius, double height) {
    // With an outer radius of 10 and a tube of 2, this is 8 at height 0 and 10 at height 2. The
    // outer half of the tube counts, not the hole.
    return HalfChord(tubeRadius, height - tubeRadius, 1e-24) + outerRadius - tubeRadius;
}

double BarrelRise(double topRadius, double largestRadius, double centerOffset) {
    // The arc's centre lies centerOffset beyond the axis, which makes both lengths longer by it.
    // Radii of 4 and 8 with an offset of 2 give sqrt(100 - 36) = 8 from the centre up to the top
    // edge.
    const double radius = largestRadius + centerOffset, aside = topRadius + centerOffset;
    return std::sqrt(radius * radius - aside * aside);
}

double BarrelRadiusAt(double barrelHeight, double topRadius, double largestRadius, double centerOffset,
                      double height) {
    // The centre's height isn't given but follows from the top edge. In a barrel 14 high with a
    // rise of 8 it is 6, and the radius at height 0 is sqrt(100 - 36) - 2 = 6.
    const double centerHeight = barrelHeight - BarrelRise(topRadius, largestRadius, centerOffset);
    return HalfChord(largestRadius + centerOffset, height - centerHeight, 1e-24) - centerOffset;
}

double BarrelAdvancedRadiusAt(double largestRadius, double centerRadius, double centerHeight, double height) {
    // Here the centre is given. Its radius counts outwards from the axis, so -2 means the same as
    // a centerOffset of 2.
    return HalfChord(largestRadius - centerRadius, height - centerHeight, 0) + centerRadius;
}

} // namespace

qxCollTruncatedSphere::qxCollTruncatedSphere(double bottomZ, double radius, const qxTolerance& tolerance,
                                             double lowerCutHeight, double upperCutHeight,
                                             std::uint32_t offsetType)
    : qxCollSolidOf(bottomZ, tolerance, lowerCutHeight, upperCutHeight,
                    SphereRadiusAt(radius, lowerCutHeight), SphereRadiusAt(radius, upperCutHeight),
                    offsetType),
      mRadius(radius) {
    // Must stay behind the initialisers, as MakeShape reads mRadius.
    GetShape();
}

double qxCollTruncatedSphere::GetWidestRadius() const {
    // The uncut ball is widest at the height of its centre, which equals the radius.
    return GetWidestLeft(mRadius, mRadius);
}

SolverShape qxCollTruncatedSphere::MakeShape() const {
    // The profile starts at 0, so the cut heights can be passed on unchanged.
    return {std::make_unique<prof::Kugel>(mRadius, 0), GetLowerCutHeight(), GetUpperCutHeight()};
}

qxCollTruncatedTorus::qxCollTruncatedTorus(double bottomZ, double outerRadius, double tubeRadius,
                                           const qxTolerance& tolerance, double lowerCutHeight,
                                           double upperCutHeight, std::uint32_t offsetType)
    : qxCollSolidOf(bottomZ, tolerance, lowerCutHeight, upperCutHeight,
                    TorusRadiusAt(outerRadius, tubeRadius, lowerCutHeight),
                    TorusRadiusAt(outerRadius, tubeRadius, upperCutHeight), offsetType),
      mCenterRadius(outerRadius - tubeRadius), mTubeRadius(tubeRadius) {
    GetShape();
}

double qxCollTruncatedTorus::GetWidestRadius() const {
    // The uncut ring is widest halfway up the tube, where its radius is the outer radius again.
    return GetWidestLeft(mTubeRadius, mCenterRadius + mTubeRadius);
}

SolverShape qxCollTruncatedTorus::MakeShape() const {
    return {std::make_unique<prof::Torus>(mCenterRadius, mTubeRadius, 0), GetLowerCutHeight(),
            GetUpperCutHeight()};
}

qxCollTruncatedBarrel::qxCollTruncatedBarrel(double bottomZ, double height, double topRadius,
                                             double largestRadius, double centerOffset,
                                             const qxTolerance& tolerance, double lowerCutHeight,
                                             double upperCutHeight, std::uint32_t offsetType)
    : qxCollSolidOf(bottomZ, tolerance, lowerCutHeight, upperCutHeight,
                    BarrelRadiusAt(height, topRadius, largestRadius, centerOffset, lowerCutHeight),
                    BarrelRadiusAt(height, topRadius, largestRadius, centerOffset, upperCutHeight),
                    offsetType),
      mHeight(height), mTopRadius(topRadius), mLargestRadius(largestRadius), mCenterOffset(centerOffset) {
    GetShape();
}

double qxCollTruncatedBarrel::GetArcCenterHeight() const {
    // Counted from the bottom of the uncut barrel, since mHeight is its whole height and not the
    // distance between the cuts.
    return mHeight - GetArcRise();
}

double qxCollTruncatedBarrel::GetArcRise() const {
    return BarrelRise(mTopRadius, mLargestRadius, mCenterOffset);
}

double qxCollTruncatedBarrel::GetWidestRadius() const {
    return GetWidestLeft(GetArcCenterHeight(), mLargestRadius);
}

SolverShape qxCollTruncatedBarrel::MakeShape() const {
    // The lower end of the uncut barrel isn't stored. It comes from the same formula as the radii
    // at the cuts, so the profile and the cuts agree.
    const double bottomRadius = BarrelRadiusAt(mHeight, mTopRadius, mLargestRadius, mCenterOffset, 0);
    return {MakeBarrelProfile(bottomRadius, mTopRadius, mHeight, mLargestRadius + mCenterOffset, 0),
            GetLowerCutHeight(), GetUpperCutHeight()};
}

qxCollTruncatedBarrelAdvanced::qxCollTruncatedBarrelAdvanced(double bottomZ, double height, double topRadius,
                                                             double largestRadius, double centerRadius,
                                                             double centerHeight,
                                                             const qxTolerance& tolerance,
                                                             double lowerCutHeight, double upperCutHeight,
                                                             std::uint32_t offsetType, double profileHeight)
    : qxCollSolidOf(bottomZ, tolerance, lowerCutHeight, upperCutHeight,
                    BarrelAdvancedRadiusAt(largestRadius, centerRadius, centerHeight, lowerCutHeight),
                    BarrelAdvancedRadiusAt(largestRadius, centerRadius, centerHeight, upperCutHeight),
                    offsetType),
      mHeight(height), mTopRadius(topRadius), mLargestRadius(largestRadius), mCenterRadius(centerRadius),
      mCenterHeight(centerHeight), mProfileHeight(profileHeight) {
    GetShape();
}

qxCollTruncatedBarrelAdvanced::Point qxCollTruncatedBarrelAdvanced::GetTopAxisPoint() const {
    // Uses the height of the uncut barrel, so the upper cut has no influence.
    return GetPosition().origin + (GetBottomZ() + mHeight) * GetPosition().axis;
}

double qxCollTruncatedBarrelAdvanced::GetWidestRadius() const {
    return GetWidestLeft(mCenterHeight, mLargestRadius);
}

SolverShape qxCollTruncatedBarrelAdvanced::MakeShape() const {
    // Has to use the same arc as the constructor did for the cuts, or the profile wouldn't meet
    // them at their radii.
    const double bottomRadius = BarrelAdvancedRadiusAt(mLargestRadius, mCenterRadius, mCenterHeight, 0);
    return {MakeBarrelProfileToCenter(bottomRadius, mTopRadius, mLargestRadius,
                                      mProfileHeight > 1e-12 ? mProfileHeight : mHeight,
                                      mLargestRadius - mCenterRadius, mCenterHeight),
            GetLowerCutHeight(), GetUpperCutHeight()};
}

} // namespace cc
