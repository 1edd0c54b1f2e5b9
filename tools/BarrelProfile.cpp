/*
 * Computes the centres and tangent points of the arcs that make up barrel mill profiles, with x as
 * the distance from the tool axis and y as the height above the tip. The arcs touch from inside:
 * their centres lie apart by the difference of their radii, and the tangent point is on the line
 * through both centres. Most steps are therefore right triangles scaled by radius over that
 * difference. Each function fills just the fields its shape has, and Require refuses dimensions
 * that don't fit together.
 */
#include "tools/BarrelProfile.h"

#include "tools/MillParameters.h"

namespace cadcam {

namespace {

using Point = qxTPoint2d<double>;

constexpr double Eps = GeometricTolerance;

// The other leg of a right triangle; NaN when the hypotenuse is too short, which the checks refuse.
double GetLeg(double hypotenuse, double leg) {
    // The checks that follow must stay written so that a comparison with NaN fails, as in x > Eps;
    // turned round, they would let it pass.
    return std::sqrt(Squared(hypotenuse) - Squared(leg));
}

// The angle, in degrees, between the horizontal and the way from the profile arc's centre to the lower one,
// less the taper angle. There the chord over the profile arc is inclined by the taper angle.
class TaperChord {
public:
    TaperChord(double diameter, double taperAngle, double cornerRadius, double profileRadius,
               double tipDiameter)
        : mWidth((diameter - tipDiameter) / 2), mTaper(taperAngle), mCornerRadius(cornerRadius),
          mProfileRadius(profileRadius) {}

    double FindAngle() const {
        double low = Eps, high = 1;
        // Raises the upper bound by whole degrees until the excess is no longer positive, so that
        // the bisection has a change of sign between its bounds. Angle and taper together may
        // reach 89 degrees: with a taper of 20 the search ends at 69.
        while (true) {
            Require(high <= 89 - mTaper, 3435);
            if (GetExcess(high) <= Eps) break;
            ++high;
        }
        constexpr int MostSteps = 1000;
        for (int step = 0; step < MostSteps; ++step) {
            const double middle = (low + high) / 2, excess = GetExcess(middle);
            if (std::abs(excess) <= Eps) return middle;
            (excess > 0 ? low : high) = middle;
        }
        throw qxcadcamException(3435);
    }

private:
    double GetExcess(double angle) const {
        // The sine of the chord's inclination less that of the taper. The width left beside the
        // corner is divided by the chord, whose length 2 R sin(angle) is written here as R sin(2
        // angle) / sin(90 - angle). With width 5, no corner, R = 20 and an angle of 30, the chord
        // is 20 and the sine 0.25; for a taper of 10 (0.174) the angle must grow.
        return (mWidth - mCornerRadius * std::cos(ToRadians(angle + mTaper))) /
                   (mProfileRadius * std::sin(ToRadians(2 * angle))) * std::sin(ToRadians(90 - angle)) -
               std::sin(ToRadians(mTaper));
    }

    double mWidth, mTaper, mCornerRadius, mProfileRadius;
};

} // namespace

double GetArcRise(double radius, double aside) {
    const double squared = Squared(radius) - Squared(aside);
    const double rounding = std::max(Eps, 1e-14 * Squared(radius));
    // Near zero the difference is mere rounding, which could be negative and give NaN. An aside
    // clearly beyond the radius still does.
    return std::abs(squared) <= rounding ? 0 : std::sqrt(squared);
}

BarrelProfileGeometry ComputeBarrelFilletParameters(double profileRadius, double cornerRadius,
                                                    double profileHeight, double profileX) {
    const double inner = profileRadius - cornerRadius, rise = profileHeight - cornerRadius;
    Require(cornerRadius >= -Eps && profileHeight <= profileRadius + Eps && std::abs(inner) > Eps, 2295);
    // Nothing for a corner as large as the profile takes, but for rounding.
    const double squared = Squared(inner) - Squared(rise);
    Require(squared >= -Eps * (1 + Squared(inner)), 2295);
    const double center = profileX + std::sqrt(std::max(0.0, squared));

    BarrelProfileGeometry profile;
    profile.lowerCentre = {center, cornerRadius};
    profile.profileCentre = {profileX, profileHeight};
    profile.bottom = {center, 0};
    // Example: profile radius 12, corner 2 and height 8 give inner 10 and rise 6. The corner's
    // centre is 8 beside the profile's, and the tangent point 9.6 beside it at height 8 - 7.2 =
    // 0.8.
    profile.lowerTangent = {center + (center - profileX) * cornerRadius / inner,
                            profileHeight - rise * profileRadius / inner};
    return profile;
}

BarrelProfileGeometry ComputeBarrelMillFilletParameters(double toolRadius, double profileRadius,
                                                        double cornerRadius, double profileHeight) {
    // The sine of the direction from the profile arc's centre to the corner's, negative when the
    // corner is lower. The division comes before the check of inner; a zero there gives infinity
    // or NaN, which the next line refuses.
    const double inner = profileRadius - cornerRadius, sine = (cornerRadius - profileHeight) / inner;
    Require(std::abs(inner) > Eps && sine < 1 - Eps && sine >= -1 - Eps, 2294);
    const double cosine = std::sqrt(std::max(0.0, 1 - Squared(sine))), profileX = toolRadius - profileRadius;

    BarrelProfileGeometry profile;
    profile.lowerCentre = {profileX + inner * cosine, cornerRadius};
    profile.profileCentre = {profileX, profileHeight};
    profile.bottom = {profile.lowerCentre.x, 0};
    profile.lowerTangent = {profileX + profileRadius * cosine, profileHeight + profileRadius * sine};
    return profile;
}

BarrelProfileGeometry ComputeBarrelSectionProfile(double upperDiameter, double upperCornerRadius,
                                                  double profileRadius, double lowerCornerRadius,
                                                  double diameter, double profileHeight, double fluteLength) {
    // Puts the widest point of the profile arc, level with its centre, at half the diameter.
    const double profileX = diameter / 2 - profileRadius;
    BarrelProfileGeometry profile;
    profile.profileCentre = {profileX, profileHeight};

    const double upperInner = profileRadius - upperCornerRadius;
    const double upperRise = fluteLength - upperCornerRadius - profileHeight;
    profile.upperCentre = {profileX + GetLeg(upperInner, upperRise), fluteLength - upperCornerRadius};
    Require(profile.upperCentre.x + upperCornerRadius > Eps && fluteLength - 2 * upperCornerRadius > Eps,
            3446);
    const double lowerInner = profileRadius - lowerCornerRadius;
    const double lowerRise = profileHeight - lowerCornerRadius;
    profile.lowerCentre = {profileX + GetLeg(lowerInner, lowerRise), lowerCornerRadius};
    Require(profile.lowerCentre.x + lowerCornerRadius > Eps, 3446);

    // The height of the corner's centre over the profile's, stretched from the inner radius to the
    // full one, is that of the tangent point.
    const double upperTangent = upperRise * profileRadius / upperInner;
    const double lowerTangent = lowerRise * profileRadius / lowerInner;
    profile.upperTangent = {profileX + GetLeg(profileRadius, upperTangent), profileHeight + upperTangent};
    profile.lowerTangent = {profileX + GetLeg(profileRadius, lowerTangent), profileHeight - lowerTangent};
    // Some of the profile arc has to remain between the two corners.
    Require(profile.lowerTangent.y + Eps < profile.upperTangent.y, 3446);
    profile.bottom = {profile.lowerCentre.x, 0};
    // The height at which the profile arc, above its centre, has come in to the upper diameter. If
    // that equals the diameter, the root is 0 and this is the profile height.
    profile.height = profileHeight +
                     std::sqrt(std::max(0.0, Squared(profileRadius) - Squared(upperDiameter / 2 - profileX)));
    return profile;
}

BarrelProfileGeometry ComputeDoubleProfile(double diameter, double upperProfileRadius, double cornerRadius,
                                           double lowerProfileRadius, double fluteLength) {
    // The lower arc is centred on the axis and passes through the tip; the upper one is widest at
    // the flute length.
    const Point lowerCentre(0, lowerProfileRadius);
    const Point upperCentre(diameter / 2 - upperProfileRadius, fluteLength);
    const double distance = (upperCentre - lowerCentre).Length();
    Require(distance > Eps, 3438);

    // The corner's centre has its distances from both others.
    const double lowerInner = lowerProfileRadius - cornerRadius,
                 upperInner = upperProfileRadius - cornerRadius;
    // Law of cosines in the triangle of the three centres, for the angle at the lower one. Beyond
    // 1 there is no such triangle, so no corner of this radius touches both arcs.
    const double cosine =
        (Squared(distance) + Squared(lowerInner) - Squared(upperInner)) / (2 * distance * lowerInner);
    Require(std::abs(cosine) <= 1, 3438);
    // Measured from straight down towards negative x, while the direction below turns towards
    // positive x. Hence it is subtracted.
    const double toUpper = std::atan2(-upperCentre.x, lowerCentre.y - upperCentre.y);
    const double angle = std::acos(cosine) - toUpper; // from straight down
    Require(angle > Eps, 3438);

    BarrelProfileGeometry profile;
    profile.lowerCentre = lowerCentre;
    profile.profileCentre = upperCentre;
    profile.bottom = {Eps, 0};
    profile.height = fluteLength;
    const Point direction(std::sin(angle), -std::cos(angle));
    profile.lowerTangent = lowerCentre + lowerProfileRadius * direction;
    // Here the upper centre is that of the corner between both arcs; the upper arc's own is in
    // profileCentre.
    profile.upperCentre = lowerCentre + lowerInner * direction;
    Require(profile.upperCentre.x + cornerRadius > Eps && profile.upperCentre.y - cornerRadius > Eps, 3446);
    Require(profile.upperCentre.y <= fluteLength + Eps, 3438);
    const double aside = (profile.upperCentre.x - upperCentre.x) * upperProfileRadius / upperInner;
    profile.upperTangent = {upperCentre.x + aside, fluteLength - GetLeg(upperProfileRadius, aside)};
    // The corner must climb from the lower arc to the upper one, by no more than its own radius.
    Require(profile.lowerTangent.y + Eps < profile.upperTangent.y &&
                profile.upperTangent.y <= profile.lowerTangent.y + cornerRadius + Eps,
            3438);
    return profile;
}

BarrelProfileGeometry ComputeBarrelTaperProfile(double diameter, double taperAngle, double cornerRadius,
                                                double profileRadius, double upperCornerRadius,
                                                double tipDiameter) {
    const TaperChord chord(diameter, taperAngle, cornerRadius, profileRadius, tipDiameter);
    const double angle = ToRadians(chord.FindAngle() + taperAngle), radius = diameter / 2;
    const Point direction(std::cos(angle), -std::sin(angle));

    BarrelProfileGeometry profile;
    profile.lowerCentre = {tipDiameter / 2, cornerRadius};
    // The direction points outwards and down, so the profile's centre lies behind the corner's and
    // the tangent point ahead of it.
    profile.profileCentre = profile.lowerCentre - (profileRadius - cornerRadius) * direction;
    profile.lowerTangent = profile.lowerCentre + cornerRadius * direction;
    const Point& center = profile.profileCentre;
    const double halfChord = std::sqrt(std::max(0.0, Squared(profileRadius) - Squared(radius - center.x)));
    const double inclination =
        std::atan2(radius - profile.lowerTangent.x, center.y - halfChord - profile.lowerTangent.y);
    // Measures the chord again from the finished points, from the tangent point up to where the
    // profile arc reaches the mill's radius. This confirms the angle found, within 1e-5 degrees.
    Require(std::abs(inclination - ToRadians(taperAngle)) <= ToRadians(1e-5), 3435);
    Require(Squared(profileRadius) >= Squared(center.y), 2284);
    // Where the circle of the profile arc, continued below the corner, meets height 0. The check
    // before keeps the root real.
    profile.bottom = {center.x + GetLeg(profileRadius, center.y), 0};

    const double upperInner = profileRadius - upperCornerRadius;
    const double aside = radius - upperCornerRadius - center.x;
    Require(aside >= -upperInner - Eps, 3435); // the upper arc would lie beyond the profile arc
    const auto getHeightBelow = [&center](double arcRadius, double distance) {
        return center.y - std::sqrt(std::max(0.0, Squared(arcRadius) - Squared(distance)));
    };
    // Set in by its radius from the mill's radius, which the upper corner then touches at its
    // widest. Both heights are taken below the profile's centre.
    profile.upperCentre = {radius - upperCornerRadius, getHeightBelow(upperInner, aside)};
    const double tangent = aside * profileRadius / upperInner;
    profile.upperTangent = {center.x + tangent, getHeightBelow(profileRadius, tangent)};
    Require(profile.lowerTangent.y + Eps < profile.upperTangent.y, 3435);
    profile.height = center.y + halfChord;
    return profile;
}

} // namespace cadcam
