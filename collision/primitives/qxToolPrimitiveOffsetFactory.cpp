/*
 * Builds the offset pieces of one tool primitive and adds them to a target vector. Append creates
 * a short-lived Offsetter, which dispatches on the concrete kind to an Offset overload; that
 * overload picks a construction by mode, offset type and sign of the distance. Cylinders and cones
 * are put together from cones and rims, while barrels and truncated primitives become a ProfileArc
 * that is moved or scaled. A hollow primitive runs a second Offsetter on its outer solid and then
 * bores the result. Uneven offsets are checked before the first piece is added, so that error
 * leaves the target as it was.
 */
#include "collision/primitives/qxToolPrimitiveOffsetFactory.h"

#include "collision/primitives/ProfileArc.h"
#include "collision/primitives/VisitPrimitive.h"
#include "collision/primitives/qxCollPrimitiveRadiusVisitor.h"

#include <cmath>

namespace cc {
namespace {

// Offsets that differ by no more than this count as equal, so that rounding errors don't bring up
// the exceptions for uneven ones.
constexpr double Slack = 1e-12;
// What is thinner or lower has vanished.
constexpr double SmallestRadius = 1e-5;
// Also the limit for the tube radius of a torus, and for how far an advanced barrel must reach
// below its arc's centre to stay one.
constexpr double SmallestHeight = 1e-9;

class Offsetter {
public:
    Offsetter(qxPrimitiveVector& target, double bottomOffset, double topOffset,
              qxToolPrimitiveOffsetFactory::Mode mode)
        : mTarget(target), mBottomOffset(bottomOffset), mTopOffset(topOffset), mMode(mode) {}

    void Append(const qxCollPrimitiveGeo& primitive) {
        // The generic lambda passes each kind with its own static type, so the overload is chosen
        // at compile time. A kind without a closer match falls to the overload for
        // qxCollPrimitiveGeo and throws.
        VisitPrimitive(primitive, [this](const auto& kind) { Offset(kind); });
    }

private:
    bool IsRough() const { return mMode == qxToolPrimitiveOffsetFactory::Rough; }
    bool IsSidesOnly() const { return mMode == qxToolPrimitiveOffsetFactory::SidesOnly; }
    bool IsThreeAxis() const { return mMode == qxToolPrimitiveOffsetFactory::ThreeAxis; }
    bool IsEven() const { return std::abs(mBottomOffset - mTopOffset) <= Slack; }

    // Spheres, tori, barrels, lenses and truncated kinds start with this whatever the mode, so
    // uneven offsets throw for them even when rough.
    double RequireEqualOffsets() const {
        if (!IsEven())
            throw misc::qxException(0, "Lower and Upper offset are not supported for current primitive!");
        return mTopOffset;
    }

    // Rough and SidesOnly replace the primitive's own type and return before the check, so uneven
    // offsets pass there. Otherwise a type above 1 needs equal offsets, which is why callers may
    // use the top offset as the one distance for such types.
    template<class Primitive> std::uint32_t GetOffsetType(const Primitive& primitive) const {
        if (IsRough()) return 0;
        if (IsSidesOnly()) return 1;
        if (!IsEven() && primitive.GetOffsetType() > 1)
            throw misc::qxException(0, "Lower and Upper offset are supported only for rough offset!");
        return primitive.GetOffsetType();
    }

    void Offset(const qxCollCylinder& cylinder) {
        const double distance = mTopOffset;
        const auto type = GetOffsetType(cylinder);
        switch (type) {
        case 0:
            return OffsetCylinderFlatEnds(cylinder);
        case 1:
            return OffsetCylinderRadial(cylinder);
        case 2:
        case 3:
            // For an upright tool, types 2 and 3 give a single piece. In the other modes they
            // share the code of type 4, where a shrinking cylinder keeps sharp ends.
            if (IsThreeAxis()) return OffsetUprightCylinder(cylinder, distance);
            [[fallthrough]];
        case 4:
            if (distance < 0) return OffsetCylinderFlatEnds(cylinder);
            return OffsetRoundedCylinder(cylinder, distance, type != 4, type != 3);
        case 6:
            return distance < 0 ? OffsetCylinderFlatEnds(cylinder) : OffsetCylinderRadial(cylinder);
        default:
            return;
        }
    }

    // The new side passes through the radius plus the bottom offset at the old bottom, and through
    // the radius plus the top offset at the old top, and is then extended to the moved ends. With
    // radius 5, height 10 and offsets 1 and 2 the slope is 0.1, so the radii are 5.9 and 7.2 over
    // a height of 13. Equal offsets give slope 0 and a cylinder again.
    void OffsetCylinderFlatEnds(const qxCollCylinder& cylinder) {
        const double radius = cylinder.GetRadius(), height = cylinder.GetHeight();
        const double slope = height > Slack ? (mTopOffset - mBottomOffset) / height : 0;
        AddCone(radius + (1 - slope) * mBottomOffset, radius + (1 + slope) * mTopOffset,
                height + mBottomOffset + mTopOffset, cylinder.GetBottomZ() - mBottomOffset,
                cylinder.GetOffsetType());
    }

    // The ends stay unless the tip, moved up from height 0, has passed the bottom. With radius 5,
    // height 10, bottom 0.5 and both offsets -2, the cut is 1.5: what is left has radius 3 and
    // goes from 2 to 10.5. The lerp finds the radius at the cut when the offsets differ. A cut
    // beyond the top gives a negative height, which AddCone drops.
    void OffsetCylinderRadial(const qxCollCylinder& cylinder) {
        const double height = cylinder.GetHeight(), bottom = cylinder.GetBottomZ();
        const double bottomRadius = cylinder.GetRadius() + mBottomOffset;
        const double topRadius = cylinder.GetRadius() + mTopOffset;
        // The tool's tip has moved, too.
        const double cut = std::max(0.0, -mBottomOffset - bottom);
        AddCone(std::lerp(bottomRadius, topRadius, cut / height), topRadius, height - cut, bottom + cut, 1);
    }

    // An end with a round edge stays in place, because the rim already reaches past it; a sharp
    // one moves out by the distance. Radius 5, heights 0 to 10 and distance 1 with only the bottom
    // round give a cylinder of radius 6 from 0 to 11 and a rim around the edge at 0.
    void OffsetRoundedCylinder(const qxCollCylinder& cylinder, double distance, bool isBottomRound,
                               bool isTopRound) {
        const double radius = cylinder.GetRadius();
        const double down = isBottomRound ? 0 : distance, up = isTopRound ? 0 : distance;
        mTarget.AddCylinder(radius + distance, cylinder.GetHeight() + down + up, cylinder.GetBottomZ() - down,
                            1);
        if (isBottomRound) AddRim(radius, cylinder.GetBottomZ(), distance);
        if (isTopRound) AddRim(radius, cylinder.GetTopZ(), distance);
    }

    // Growing leaves just the rim around the lower edge. Shrinking keeps the height and lifts the
    // whole cylinder: radius 5 from 0 to 10 with distance -1 becomes radius 4 from 1 to 11.
    void OffsetUprightCylinder(const qxCollCylinder& cylinder, double distance) {
        if (distance >= 0) return AddRim(cylinder.GetRadius(), cylinder.GetBottomZ(), distance);
        const double radius = cylinder.GetRadius() + distance;
        AddCone(radius, radius, cylinder.GetHeight(), cylinder.GetBottomZ() - distance,
                cylinder.GetOffsetType());
    }

    void Offset(const qxCollCone& cone) {
        const double distance = mTopOffset;
        const auto type = GetOffsetType(cone);
        // Types 2 to 4 shrink like type 0, so the rounding branches below only see distances of
        // zero or more.
        if (type == 0 || (distance < 0 && type > 1 && type < 5)) return OffsetConeFlatEnds(cone);
        if (type == 1) return OffsetConeRadial(cone);
        if (type == 4) return OffsetConeRoundTop(cone, distance);
        if (type > 4) return;
        // What widens upwards can't touch first with its lower side.
        if (type == 3 && IsThreeAxis() && cone.GetTopRadius() <= cone.GetBottomRadius())
            return AddRim(cone.GetBottomRadius(), cone.GetBottomZ(), distance);
        OffsetConeRoundEnds(cone, distance);
    }

    // The side moves along its normal and is then extended to the moved end planes. Take radii 2
    // and 5, height 4 and a cone angle with sine 0.6 and cosine 0.8: the slope is 0.75, and two
    // offsets of 1 give the radii 2 + 0.8 - 0.4 * 0.75 = 2.5 and 5 + 0.8 + 1.6 * 0.75 = 7 over a
    // height of 6, again with slope 0.75.
    void OffsetConeFlatEnds(const qxCollCone& cone) {
        const double sine = std::sin(cone.GetConeAngle()), cosine = std::cos(cone.GetConeAngle());
        const double slope =
            ((mTopOffset - mBottomOffset) / cosine + cone.GetTopRadius() - cone.GetBottomRadius()) /
            cone.GetHeight();
        AddCone(cone.GetBottomRadius() + mBottomOffset * (cosine - (1 - sine) * slope),
                cone.GetTopRadius() + mTopOffset * (cosine + (1 + sine) * slope),
                cone.GetHeight() + mBottomOffset + mTopOffset, cone.GetBottomZ() - mBottomOffset, 1);
    }

    void OffsetConeRadial(const qxCollCone& cone) {
        const double bottomRadius = cone.GetBottomRadius(), topRadius = cone.GetTopRadius();
        const double cosine = std::cos(cone.GetConeAngle());
        const double newBottom = bottomRadius + mBottomOffset * cosine;
        const double newTop = topRadius + mTopOffset * cosine;
        // Equal offsets keep the difference between the radii, but uneven ones can reverse it.
        // Radii 2 and 5 with cosine 0.8 and offsets 5 and 0 become 6 and 5, and nothing is added.
        const bool isTurnedRound = topRadius > bottomRadius ? newBottom >= newTop : newTop >= newBottom;
        if (isTurnedRound) return;
        AddMovedSide(cone, newBottom, newTop);
    }

    // The moved side ends exactly where it touches the two rims, as both its ends have gone by the
    // distance along the normal from the old edges.
    void OffsetConeRoundEnds(const qxCollCone& cone, double distance) {
        const double cosine = std::cos(cone.GetConeAngle());
        AddMovedSide(cone, cone.GetBottomRadius() + distance * cosine,
                     cone.GetTopRadius() + distance * cosine);
        AddRim(cone.GetBottomRadius(), cone.GetBottomZ(), distance);
        AddRim(cone.GetTopRadius(), cone.GetTopZ(), distance);
    }

    // At the top the side stops where it touches the rim; at the bottom it is extended to the
    // lowered plane. With radii 2 and 5, height 4, sine 0.6, cosine 0.8 and distance 1, it is
    // lengthened by 0.4 and runs from radius 2.5 to 5.8 over a height of 4.4.
    void OffsetConeRoundTop(const qxCollCone& cone, double distance) {
        const double angle = cone.GetConeAngle(), down = distance * (1 - std::sin(angle));
        const double shift = distance * std::cos(angle);
        AddCone(cone.GetBottomRadius() + shift - std::tan(angle) * down, cone.GetTopRadius() + shift,
                cone.GetHeight() + down, cone.GetBottomZ() - distance, 1);
        AddRim(cone.GetTopRadius(), cone.GetTopZ(), distance);
    }

    void Offset(const qxCollSphere& sphere) {
        const double distance = RequireEqualOffsets(), radius = sphere.GetRadius() + distance;
        // The bottom drops by as much as the radius grows, which keeps the centre in place.
        if (radius > SmallestRadius) mTarget.AddSphere(radius, sphere.GetBottomZ() - distance);
    }

    void Offset(const qxCollTorus& torus) {
        const double distance = RequireEqualOffsets(), tubeRadius = torus.GetTubeRadius() + distance;
        // Only the tube changes and its centre circle stays: centre radius 4 and tube radius 1,
        // grown by 0.5, reach out to 5.5.
        if (tubeRadius > SmallestHeight)
            mTarget.AddTorusOrSphere(torus.GetCenterRadius() + tubeRadius, tubeRadius,
                                     torus.GetBottomZ() - distance);
    }

    void Offset(const qxCollBarrel& barrel) {
        const double distance = RequireEqualOffsets();
        if (IsRough()) return AddMovedArc(GetProfileArc(barrel), distance, 0);
        AddScaledArc(GetProfileArc(barrel), distance);
    }

    // Its top stays where the moved arc is wider, or narrower, by the distance.
    void Offset(const qxCollBarrelAdvanced& barrel) {
        const double distance = RequireEqualOffsets();
        ProfileArc arc = GetProfileArc(barrel);
        if (IsRough()) return AddMovedArc(arc, distance, 0);
        // A shrinking arc keeps touching the corner below it, unless the tool's tip has moved past that.
        const double lift = (arc.bottom - arc.centerHeight) * distance / arc.radius;
        // With the centre at 4, the bottom at 0, radius 8 and distance -1, the lift is 0.5, but
        // the tip is now at 1 and wins. The lift needs the old radius, so it has to be worked out
        // before the radius changes.
        arc.bottom = distance < 0 ? std::max(arc.bottom + lift, -distance) : arc.bottom - distance;
        arc.radius += distance;
        const double topRadius = std::max(barrel.GetTopRadius() + distance, SmallestRadius);
        // The new top lies where the offset arc has the new top radius. With centre radius -5, arc
        // radius 10 and top radius 3, x is 8 and the rise 6. The old top then decides whether that
        // is above or below the centre, so it must not be overwritten earlier.
        const double x = topRadius - arc.centerRadius;
        const double rise = std::sqrt(std::max(0.0, arc.radius * arc.radius - x * x));
        arc.top = arc.centerHeight + (arc.top < arc.centerHeight - Slack ? -rise : rise);
        if (!arc.TrimToAxis()) return;
        if (arc.bottom > arc.centerHeight - SmallestHeight)
            return arc.AddTo(mTarget, 1); // no barrel any more
        mTarget.AddBarrelAdvanced(topRadius, arc.centerRadius + arc.radius, arc.top - arc.bottom,
                                  arc.centerRadius, arc.centerHeight - arc.bottom, arc.bottom);
    }

    void Offset(const qxCollTruncatedSphere& sphere) { OffsetTruncated(sphere); }
    void Offset(const qxCollTruncatedTorus& torus) { OffsetTruncated(torus); }
    void Offset(const qxCollTruncatedBarrel& barrel) { OffsetTruncated(barrel); }
    void Offset(const qxCollTruncatedBarrelAdvanced& barrel) { OffsetTruncated(barrel); }

    // SidesOnly has to be asked for first: GetOffsetType turns it into type 1, which would
    // otherwise move the arc instead of scaling it. Types above 1 add nothing.
    template<class Truncated> void OffsetTruncated(const Truncated& truncated) {
        const double distance = RequireEqualOffsets();
        const auto type = GetOffsetType(truncated);
        if (IsSidesOnly()) return AddScaledArc(GetProfileArc(truncated), distance);
        if (type <= 1) AddMovedArc(GetProfileArc(truncated), distance, type);
    }

    // The mode isn't looked at, only the lens's own type. The shrunk lens from ShrinkLens carries
    // 7, which matches no case, so offsetting it again adds nothing.
    void Offset(const qxCollLens& lens) {
        const double distance = RequireEqualOffsets();
        switch (lens.GetOffsetType()) {
        case 4:
            return OffsetLensWithExtents(lens, distance);
        case 5:
            return ScaleLens(lens, distance);
        case 6:
            return OffsetLensWithRim(lens, distance);
        default:
            return;
        }
    }

    // Scales about the centre of the lower arc, which stays where it is. With arc radius 10,
    // diameter 8 and distance 1 the factor is 1.1, giving 11 and 8.8. The carried values grow by
    // the plain distance.
    void ScaleLens(const qxCollLens& lens, double distance) {
        const double factor = 1 + distance / lens.GetArcRadius();
        mTarget.AddLens(lens.GetDiameter() * factor, lens.GetArcRadius() + distance,
                        lens.GetBottomZ() - distance, 5, lens.GetFlatnessRadius() * factor,
                        lens.GetCarried1() + distance, lens.GetCarried2() + distance);
    }

    void ShrinkLens(const qxCollLens& lens, double distance) {
        const double flatness = lens.GetFlatnessRadius();
        // A flatness of 0 stays 0, as adding the negative distance would take it below zero.
        mTarget.AddLens(lens.GetDiameter() + 2 * distance, lens.GetArcRadius() + distance,
                        lens.GetBottomZ() - distance, 7, flatness == 0 ? 0 : flatness + 2 * distance,
                        lens.GetCarried1() + distance, lens.GetCarried2() + distance);
    }

    void OffsetLensWithRim(const qxCollLens& lens, double distance) {
        const double halfHeight = lens.GetHeight() / 2, bottom = lens.GetBottomZ();
        if (distance >= 0) {
            ScaleLens(lens, distance);
            return AddRim(lens.GetLensRadius(), bottom + halfHeight, distance);
        }
        ShrinkLens(lens, distance);
        const double arcRadius = lens.GetArcRadius(), radius = lens.GetLensRadius() + distance;
        // How far the shrunk lower arc has climbed above the old bottom at the new radius; the
        // cylinder starts there. With arc radius 6, lens radius 4 and distance -1 it is 6 -
        // sqrt(25 - 9) = 2.
        const double rise =
            arcRadius - std::sqrt((arcRadius + distance) * (arcRadius + distance) - radius * radius);
        mTarget.AddCylinder(radius, halfHeight - distance - rise, bottom + rise, 7);
    }

    // The first value that the lens carries is the radius of the corner beside it, the second one the height
    // of the flutes. A shrinking tool loses its corner first, and then the rim of the lens.
    void OffsetLensWithExtents(const qxCollLens& lens, double distance) {
        const double arcRadius = lens.GetArcRadius(), flatness = lens.GetFlatnessRadius();
        const double corner = lens.GetCarried1(), fluteHeight = lens.GetCarried2();
        const auto add = [&](double diameter, double newCorner) {
            mTarget.AddLens(diameter, arcRadius + distance, lens.GetBottomZ() - distance, 4, flatness,
                            newCorner, fluteHeight + distance);
        };
        // The flat disc in the middle keeps its radius; only the part outside it scales with the
        // arc.
        const auto getMovedDiameter = [&](double growth) {
            return 2 * ((arcRadius + growth) / arcRadius * (lens.GetLensRadius() - flatness) + flatness);
        };
        if (distance > 0) {
            add(getMovedDiameter(distance), corner + distance);
            return AddRim(lens.GetLensRadius(), lens.GetBottomZ() + lens.GetHeight() / 2, distance);
        }

        // The distance is split between corner and rim. With arc radius 10, lens radius 5,
        // flatness 0, corner 1 and distance -3, the corner takes 1 and the rim 2, so the diameter
        // is 2 * 4.5 - 4 = 5 and no corner is left. A distance of zero also comes here and loses
        // nothing.
        const double lostCorner = std::min(-distance, corner), lostRim = -distance - lostCorner;
        const double diameter = getMovedDiameter(-lostCorner) - 2 * lostRim;
        if (diameter <= 2 * SmallestRadius || -distance > fluteHeight) return;
        if (2 * flatness >= diameter || arcRadius + distance <= SmallestRadius) {
            // Only the flat disc is left, with the flutes above it.
            AddCone(diameter / 2, diameter / 2, fluteHeight + 2 * distance, lens.GetBottomZ() - distance, 6);
        } else {
            add(diameter, corner - lostCorner);
        }
    }

    void Offset(const CollisionHollowGeometry& hollow) {
        qxPrimitiveVector shell(mTarget.GetTolerance());
        Offsetter(shell, mBottomOffset, mTopOffset, mMode).Append(hollow.GetOuter());
        const auto* outer = shell.GetHighestPrimitive();
        if (!outer) return;

        // Material grows into the bore too, so the bore narrows by the offset: radius 3 becomes 2
        // with offset 1, and 4 with offset -1.
        double bottomRadius = -mBottomOffset, topRadius = -mTopOffset;
        VisitInterior(
            hollow.GetInterior(),
            [&](const CollisionInteriorCylinder& bore) {
                bottomRadius += bore.radius;
                topRadius += bore.radius;
            },
            [&](const CollisionInteriorCone& bore) {
                bottomRadius += bore.bottomRadius;
                topRadius += bore.topRadius;
            });
        const qxCollPrimitiveRadiusVisitor outerRadii(*outer);
        // A bore at least as wide as the solid at both ends leaves no wall. If it is too wide at
        // one end only, the radius there is held to that of the solid.
        if (bottomRadius >= outerRadii.GetBottomRadius() && topRadius >= outerRadii.GetTopRadius()) return;
        shell.AddBore(std::min(bottomRadius, outerRadii.GetBottomRadius()),
                      std::min(topRadius, outerRadii.GetTopRadius()), outer->GetTopZ() - outer->GetBottomZ());
        mTarget.AppendClones(shell);
    }

    [[noreturn]] void Offset(const qxCollMesh&) {
        throw misc::qxException(0, "cc::qxToolPrimitiveOffsetFactory::Visit: not implemented yet");
    }
    [[noreturn]] void Offset(const qxCollPrimitiveGeo&) { throw misc::qxException(0, "Not implemented!"); }

    // A side that has moved beyond the axis ends where it meets it.
    void AddCone(double bottomRadius, double topRadius, double height, double bottom, std::uint32_t type) {
        // This also catches negative heights and sides that lie wholly beyond the axis. Past it, a
        // radius below the limit means that the other one is above it, so the slope isn't zero
        // when it divides.
        if (height <= SmallestHeight || std::max(bottomRadius, topRadius) <= SmallestRadius) return;
        const double slope = (topRadius - bottomRadius) / height;
        if (bottomRadius < SmallestRadius) {
            // Radii -1 and 3 over a height of 8 have slope 0.5, so about 2 is cut off below and 6
            // is left. The slope must come from the radii before they are held to the limit.
            const double cut = (SmallestRadius - bottomRadius) / slope;
            bottomRadius = SmallestRadius;
            bottom += cut;
            height -= cut;
        } else if (topRadius < SmallestRadius) {
            height = (SmallestRadius - bottomRadius) / slope;
            topRadius = SmallestRadius;
        }
        if (height > SmallestHeight) mTarget.AddConeOrCylinder(bottomRadius, topRadius, height, bottom, type);
    }

    // The side moves along its normal, which leads downwards where the cone widens upwards.
    void AddMovedSide(const qxCollCone& cone, double bottomRadius, double topRadius) {
        AddCone(bottomRadius, topRadius, cone.GetHeight(),
                cone.GetBottomZ() - mBottomOffset * std::sin(cone.GetConeAngle()), 1);
    }

    // The centre of the tube runs along the old edge: an edge of radius 5 at height 0 with
    // distance 1 gives a torus that reaches out to 6 and down to -1.
    void AddRim(double radius, double height, double distance) {
        mTarget.AddTorusOrSphere(radius + distance, distance, height - distance);
    }

    // The planes at its ends move with type 0. With type 1 a growing arc reaches as far as its ends do, where
    // it goes on in the grown corners beside it.
    void AddMovedArc(ProfileArc arc, double distance, std::uint32_t type) {
        // Both shifts use the old arc radius, so they are computed before it grows. An end 5 above
        // the centre of an arc of radius 10 moves up by 1 for distance 2 with type 1; for distance
        // -2 the result of -1 is held at 0 and the end stays.
        const auto getShift = [&](double fromCenter) {
            return type == 0 ? distance : std::max(0.0, fromCenter * distance / arc.radius);
        };
        const double down = getShift(arc.centerHeight - arc.bottom),
                     up = getShift(arc.top - arc.centerHeight);
        arc.radius += distance;
        arc.bottom -= down;
        arc.top += up;
        arc.AddTo(mTarget, type);
    }

    // Its ends move away from the centre, as those of the neighbours that it touches do.
    void AddScaledArc(ProfileArc arc, double distance) {
        // The centre stays fixed: with radius 10 and distance 1, an end 4 above it moves to 4.4.
        const double factor = 1 + distance / arc.radius;
        arc.radius += distance;
        arc.bottom = arc.centerHeight + factor * (arc.bottom - arc.centerHeight);
        arc.top = arc.centerHeight + factor * (arc.top - arc.centerHeight);
        arc.AddTo(mTarget, 0);
    }

    // Held by reference, so the vector must outlive the Offsetter. In the nested run for a hollow
    // primitive it is the local shell, not the caller's vector.
    qxPrimitiveVector& mTarget;
    double mBottomOffset, mTopOffset;
    qxToolPrimitiveOffsetFactory::Mode mMode;
};

} // namespace

void qxToolPrimitiveOffsetFactory::Append(qxPrimitiveVector& target, const qxCollPrimitiveGeo& primitive,
                                          double bottomOffset, double topOffset, Mode mode) {
    Offsetter(target, bottomOffset, topOffset, mode).Append(primitive);
}

} // namespace cc
