/*
 * Makes a primitive longer at its top or bottom, following its own side. The two public methods
 * set up a Stretch, which picks the Lengthen overload for the concrete kind. That overload either
 * replaces the primitive by a longer one of the same kind and returns no cover, or leaves it alone
 * and returns a cylinder for the missing part. Meshes, and hollow solids that can't be lengthened
 * whole, stay as they are without a cover.
 */
#include "collision/primitives/qxCollPrimitiveGeoStretcher.h"

#include "collision/contact/ProfErrors.h"
#include "collision/primitives/VisitPrimitive.h"

#include <cmath>

namespace cc {
namespace {

using Cover = qxCollPrimitiveGeoStretcher::Cover;

// Added to the length asked for, and again used as the overlap between a primitive and its cover.
constexpr double Margin = 1e-6;
// Overshoot up to this much counts as rounding and still lets the solid be lengthened.
constexpr double Slack = 1e-12;
constexpr double SmallestRadius = 1e-8;
// The contact solver takes no barrel that is thinner at an end.
constexpr double SmallestBarrelRadius = 1e-9;

// The radius of an arc at a height over its centre; negative where the arc doesn't reach.
double GetArcRadiusAt(double height, double arcRadius, double centerRadius) {
    // With an arc radius of 5 and a centre radius of 2, a height of 3 gives 4 + 2 = 6. A centre
    // beyond the axis has a negative radius, and the result can then be negative within the arc
    // too: -4.5 gives -0.5.
    return std::abs(height) > arcRadius ? -1
                                        : std::sqrt(arcRadius * arcRadius - height * height) + centerRadius;
}

// Of the radius over the height. What is a hair off level would grow into a wide disc.
constexpr double SteepestSlope = 50;

// One stretch in one direction. The stored length already contains the margin, so the overloads
// must not add it again.
class Stretch {
public:
    Stretch(bool isUpwards, double length) : mIsUpwards(isUpwards), mLength(length + Margin) {}

    // The visitor returns nothing, so the cover leaves the lambda through the captured variable.
    Cover Apply(qxCollPrimitiveGeo& primitive) const {
        Cover cover;
        VisitPrimitive(primitive, [&](auto& kind) { cover = Lengthen(kind); });
        return cover;
    }

private:
    // One of Up and Down is zero, so the same formulas serve both directions: the bottom goes down
    // by Down, the top radius changes with Up, and the height grows by the full length.
    double Up() const { return mIsUpwards ? mLength : 0; }
    double Down() const { return mIsUpwards ? 0 : mLength; }

    // No cover here doesn't mean that the mesh has become longer.
    Cover Lengthen(qxCollMesh&) const { return {}; }

    // Stays as it is where its bore would come out of its side, or where a cover would close the bore.
    Cover Lengthen(CollisionHollowGeometry& hollow) const {
        // Tries the stretch on clones first, so that the hollow solid changes either in both its
        // parts or not at all.
        const auto outer = std::as_const(hollow).GetOuter().Clone();
        auto bore = std::as_const(hollow).GetInterior().Clone();
        if (Apply(*outer)) return {};
        LengthenBore(*bore);
        try {
            // Built only for the checks in its constructor, which throws if the longer bore
            // doesn't fit the longer outer solid.
            CollisionHollowGeometry(*outer, std::move(bore));
        } catch (const prof::WerkzeugFehler&) {
            return {};
        }
        // The trial has shown that no cover arises, so the result can be dropped.
        Apply(hollow.GetOuter());
        LengthenBore(hollow.GetInterior());
        return {};
    }

    Cover Lengthen(qxCollCylinder& cylinder) const {
        // The assignment in qxCollSolid also copies position, movement and the moving flag, so a
        // placement set before the stretch is replaced by that of the new solid. Place the
        // primitive after stretching it. The same goes for the other kinds that are rebuilt here.
        cylinder =
            qxCollCylinder(cylinder.GetBottomZ() - Down(), cylinder.GetRadius(),
                           cylinder.GetHeight() + mLength, cylinder.GetOffsetType(), cylinder.GetTolerance());
        return {};
    }

    Cover Lengthen(qxCollCone& cone) const {
        // Radius gained per height. A cone with radii 2 and 4 over a height of 4 has slope 0.5: 2
        // more upwards makes the top 5, while 5 more downwards would make the bottom -0.5, so a
        // cover of radius 2 is returned instead.
        const double slope = std::tan(cone.GetConeAngle());
        double bottomRadius = cone.GetBottomRadius() - slope * Down();
        double topRadius = cone.GetTopRadius() + slope * Up();
        if (std::min(bottomRadius, topRadius) < -Slack || std::abs(slope) > SteepestSlope)
            return CoverEnd(cone, mIsUpwards ? cone.GetTopRadius() : cone.GetBottomRadius(),
                            cone.GetOffsetType());
        // Radii between -Slack and the smallest radius come through the test above and are raised
        // here.
        ClampConeRadii(bottomRadius, topRadius);
        cone = qxCollCone(cone.GetBottomZ() - Down(), bottomRadius, topRadius, cone.GetHeight() + mLength,
                          cone.GetOffsetType(), cone.GetTolerance());
        return {};
    }

    Cover Lengthen(qxCollBarrel& barrel) const {
        // The arc's centre lies beyond the axis by the offset, hence the minus sign. With an arc
        // radius of 10, an offset of 2 and the top 6 above the centre, the top radius is 8 - 2 =
        // 6. Going up by 2 makes it 4; going up by 4 would give -2, so a cover is needed.
        const double arcRadius = barrel.GetProfileRadius(), offset = barrel.GetCenterOffset();
        const double topRadius =
            mIsUpwards ? GetArcRadiusAt(barrel.GetTopAboveCenter() + mLength, arcRadius, -offset)
                       : barrel.GetTopRadius();
        const double bottomRadius = GetArcRadiusAt(barrel.GetArcCenterHeight() + Down(), arcRadius, -offset);
        if (std::min(bottomRadius, topRadius) < SmallestBarrelRadius)
            return CoverEnd(barrel, mIsUpwards ? barrel.GetTopRadius() : barrel.GetBottomRadius());
        barrel = qxCollBarrel(barrel.GetHeight() + mLength, topRadius, barrel.GetLargestRadius(), offset,
                              barrel.GetBottomZ() - Down(), barrel.GetTolerance());
        return {};
    }

    Cover Lengthen(qxCollBarrelAdvanced& barrel) const {
        const double arcRadius = barrel.GetProfileRadius(), center = barrel.GetCenterRadius();
        // The centre's height counts from the bottom. With a height of 10 and the centre at 4,
        // going down by 3 gives 13 and 7: the top is still 6 above the centre, so the arc stays
        // where it was.
        const double height = barrel.GetHeight() + mLength, centerHeight = barrel.GetCenterHeight() + Down();
        const double topRadius =
            mIsUpwards ? GetArcRadiusAt(height - centerHeight, arcRadius, center) : barrel.GetTopRadius();
        const double bottomRadius = GetArcRadiusAt(centerHeight, arcRadius, center);
        if (std::min(bottomRadius, topRadius) < SmallestBarrelRadius)
            return CoverEnd(barrel, mIsUpwards ? barrel.GetTopRadius() : barrel.GetBottomRadius());
        barrel = qxCollBarrelAdvanced(height, topRadius, barrel.GetLargestRadius(), center, centerHeight,
                                      barrel.GetBottomZ() - Down(), barrel.GetTolerance());
        return {};
    }

    // The side closes at the pole, so there is nothing to follow and the sphere itself stays
    // unchanged.
    Cover Lengthen(qxCollSphere& sphere) const { return CoverFromMiddle(sphere, sphere.GetRadius()); }
    // Its rounded edge stays open.
    Cover Lengthen(qxCollTorus& torus) const { return CoverEnd(torus, torus.GetCenterRadius()); }
    Cover Lengthen(qxCollLens& lens) const { return CoverFromMiddle(lens, lens.GetLensRadius()); }

    Cover Lengthen(qxCollTruncatedSphere& sphere) const {
        // The full height of the sphere limits how far the cuts can move apart.
        return StretchTruncatedOrCover(
            sphere, 2 * sphere.GetRadius(), [&](double bottom, double from, double to) {
                return qxCollTruncatedSphere(bottom, sphere.GetRadius(), sphere.GetTolerance(), from, to,
                                             sphere.GetOffsetType());
            });
    }
    Cover Lengthen(qxCollTruncatedTorus& torus) const {
        return StretchTruncatedOrCover(
            torus, 2 * torus.GetTubeRadius(), [&](double bottom, double from, double to) {
                // The constructor takes the outermost radius, so the tube's radius is added to
                // that of its centre.
                return qxCollTruncatedTorus(bottom, torus.GetCenterRadius() + torus.GetTubeRadius(),
                                            torus.GetTubeRadius(), torus.GetTolerance(), from, to,
                                            torus.GetOffsetType());
            });
    }
    Cover Lengthen(qxCollTruncatedBarrel& barrel) const {
        return StretchTruncatedOrCover(
            barrel, barrel.GetHeight(), [&](double bottom, double from, double to) {
                return qxCollTruncatedBarrel(bottom, barrel.GetHeight(), barrel.GetTopRadius(),
                                             barrel.GetLargestRadius(), barrel.GetCenterOffset(),
                                             barrel.GetTolerance(), from, to, barrel.GetOffsetType());
            });
    }
    Cover Lengthen(qxCollTruncatedBarrelAdvanced& barrel) const {
        return StretchTruncatedOrCover(
            barrel, barrel.GetHeight(), [&](double bottom, double from, double to) {
                return qxCollTruncatedBarrelAdvanced(bottom, barrel.GetHeight(), barrel.GetTopRadius(),
                                                     barrel.GetLargestRadius(), barrel.GetCenterRadius(),
                                                     barrel.GetCenterHeight(), barrel.GetTolerance(), from,
                                                     to, barrel.GetOffsetType(), barrel.GetProfileHeight());
            });
    }

    // Overload resolution prefers the nearest type, so a kind lands here when there is no overload
    // for it or for a nearer base.
    [[noreturn]] Cover Lengthen(qxCollPrimitiveGeo&) const {
        throw misc::qxException(0, "visitor called for unknown geometry, please implement visitor function");
    }

    // Shows more of the whole solid, as far as there is more.
    template<class Truncated, class Make>
    Cover StretchTruncatedOrCover(Truncated& truncated, double wholeHeight, const Make& make) const {
        // The cuts are heights within the whole solid, where 0 is its lowest point. For a sphere
        // of radius 5 shown from 2 to 6, going up by 3 moves the upper cut to 9, which is within
        // 10. Going up by 5 would need 11, and going down by 3 would need -1, so both get a cover.
        const double from = truncated.GetLowerCutHeight() - Down();
        const double to = truncated.GetUpperCutHeight() + Up();
        if (mIsUpwards ? to > wholeHeight + Slack : from < -Slack)
            return CoverEnd(truncated,
                            mIsUpwards ? truncated.GetUpperCutRadius() : truncated.GetLowerCutRadius());
        // The bottom sinks as far as the lower cut does, which keeps the whole solid in place.
        truncated = make(truncated.GetBottomZ() - Down(), from, to);
        return {};
    }

    // A bore gets no cover. Where a conical bore would narrow past its tip, it ends at the
    // smallest radius instead.
    void LengthenBore(CollisionInteriorGeometry& bore) const {
        VisitInterior(
            bore, [this](CollisionInteriorCylinder& cylinder) { cylinder.height += mLength; },
            [this](CollisionInteriorCone& cone) {
                // Taken before the radii and the height change. Radii 1 and 3 over a height of 4
                // give 0.5, so 2 more upwards makes the top radius 4.
                const double slope = (cone.topRadius - cone.bottomRadius) / cone.height;
                cone.topRadius = std::max(cone.topRadius + slope * Up(), SmallestRadius);
                cone.bottomRadius = std::max(cone.bottomRadius - slope * Down(), SmallestRadius);
                cone.height += mLength;
            });
    }

    // One end may be a tip and is then raised to the smallest radius, but a cone that is thin at
    // both ends is an error.
    static void ClampConeRadii(double& bottomRadius, double& topRadius) {
        if (std::max(bottomRadius, topRadius) <= SmallestRadius)
            throw misc::qxException(0, "invalid cone : the cone has both radius 0.");
        bottomRadius = std::max(bottomRadius, SmallestRadius);
        topRadius = std::max(topRadius, SmallestRadius);
    }

    // Overlaps the primitive by the margin.
    Cover CoverEnd(const qxCollPrimitiveGeo& primitive, double radius, std::uint32_t offsetType = 1) const {
        // Upwards the cylinder runs from a margin below the top to mLength above it; downwards it
        // runs from mLength below the bottom to a margin above it. The radius is raised to the
        // smallest one, since an end may have radius 0.
        const double bottom = mIsUpwards ? primitive.GetTopZ() - Margin : primitive.GetBottomZ() - mLength;
        return std::make_unique<qxCollCylinder>(bottom, std::max(radius, SmallestRadius), mLength + Margin,
                                                offsetType, primitive.GetTolerance());
    }

    // What ends in a point: its widest circle is prolonged.
    Cover CoverFromMiddle(const qxCollPrimitiveGeo& primitive, double radius) const {
        // A sphere of radius 5 with its bottom at 0, stretched up by 3, gets a cylinder from 5 to
        // 13, which ends 3 above the sphere's top. Stretched down by 3, it gets one from -3 to 5.
        const double halfHeight = (primitive.GetTopZ() - primitive.GetBottomZ()) / 2;
        const double bottom =
            mIsUpwards ? primitive.GetBottomZ() + halfHeight : primitive.GetBottomZ() - mLength;
        return std::make_unique<qxCollCylinder>(bottom, radius, halfHeight + mLength, 1,
                                                primitive.GetTolerance());
    }

    bool mIsUpwards;
    double mLength;
};

} // namespace

// The caller owns the cover and has to use it along with the primitive, which then still has its
// old length.
Cover qxCollPrimitiveGeoStretcher::StretchUp(qxCollPrimitiveGeo& primitive, double length) {
    return Stretch(true, length).Apply(primitive);
}

Cover qxCollPrimitiveGeoStretcher::StretchDown(qxCollPrimitiveGeo& primitive, double length) {
    return Stretch(false, length).Apply(primitive);
}

} // namespace cc
