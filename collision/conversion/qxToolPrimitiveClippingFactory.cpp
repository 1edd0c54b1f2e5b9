/*
 * Cuts primitives down to the heights between low and high and moves what is left by a shift along
 * the axis. A Clipper takes one primitive at a time: Append works out the heights that remain, and
 * the Clip overload for its kind adds the matching shape to the target. Cones and cylinders are
 * simply shortened, while round shapes become truncated ones that still refer to the uncut shape.
 * The range is given in heights before the shift. ClipPart does this for each list of a tool's
 * part and replaces the lists at the end.
 */
#include "collision/conversion/qxToolPrimitiveClippingFactory.h"

#include "collision/primitives/VisitPrimitive.h"

#include <algorithm>
#include <cmath>

namespace cc {
namespace {

// Remains that are no thicker than this count as nothing, and a loss of no more than this counts
// as no cut.
constexpr double Slack = 1e-12;

// Rounding mustn't lead beyond the ends: the radii of flat cones change fast.
double GetShare(double height, double whole) {
    // A rounded height of -1e-15 in a cone of height 5 gives 0 instead of a share just below it.
    // The whole must not be zero, as 0 / 0 would pass through the clamp as not a number.
    return std::clamp(height / whole, 0.0, 1.0);
}

class Clipper {
public:
    Clipper(qxPrimitiveVector& target, double low, double high, double shift)
        : mTarget(target), mLow(low), mHigh(high), mShift(shift) {}

    // Lenses are moved without being cut, hollow shapes are taken apart, and meshes throw. The
    // generic handler gets the remaining kinds with their own type, which is what selects the
    // right Clip.
    void Append(const qxCollPrimitiveGeo& primitive) {
        VisitPrimitive(
            primitive, [this](const qxCollLens& lens) { MoveLens(lens); },
            [this](const CollisionHollowGeometry& hollow) { ClipHollow(hollow); },
            [](const qxCollMesh&) {
                throw misc::qxException(0, "cc::qxToolPrimitiveClippingFactory::Visit: not implemented yet");
            },
            [this](const auto& kind) {
                // With a range from 2 to 8 and a primitive from 0 to 5, the piece from 2 to 5 is
                // left. A shift of -2 then places it at 0.
                mBottom = std::max(mLow, kind.GetBottomZ());
                mTop = std::min(mHigh, kind.GetTopZ());
                // A primitive that lies outside the range, or just touches it, has no height left
                // here and adds nothing. The Clip overloads can thus count on a positive height.
                if (mTop > mBottom + Slack) Clip(kind);
            });
    }

private:
    double GetHeight() const { return mTop - mBottom; }
    // What is left never exceeds the primitive, so an equal height means that neither end was cut.
    // The shape then keeps its plain kind instead of becoming a truncated one.
    bool IsWhole(const qxCollPrimitiveGeo& primitive) const {
        return primitive.GetTopZ() - primitive.GetBottomZ() - Slack <= GetHeight();
    }

    void Clip(const qxCollCylinder& cylinder) {
        mTarget.AddCylinder(cylinder.GetRadius(), GetHeight(), mBottom + mShift, cylinder.GetOffsetType());
    }

    void Clip(const qxCollCone& cone) {
        // The radius changes evenly with the height: a cone from 2 to 6 over a height of 4, cut to
        // the heights from 1 to 3, gets the radii 3 and 5.
        const auto getRadius = [&cone](double height) {
            return std::lerp(cone.GetBottomRadius(), cone.GetTopRadius(),
                             GetShare(height - cone.GetBottomZ(), cone.GetHeight()));
        };
        mTarget.AddConeOrCylinder(getRadius(mBottom), getRadius(mTop), GetHeight(), mBottom + mShift,
                                  cone.GetOffsetType());
    }

    void Clip(const qxCollSphere& sphere) {
        const double radius = sphere.GetRadius(), wholeBottom = sphere.GetBottomZ();
        if (IsWhole(sphere)) return mTarget.AddSphere(radius, mBottom + mShift);
        // The cuts are measured from the bottom of the whole sphere. With a radius of 5, a bottom
        // at 10 and a range from 12 to 20, they are 2 and 10, and the piece itself starts at 12
        // plus the shift.
        mTarget.AddTruncatedSphere(radius, mBottom + mShift, mBottom - wholeBottom, mTop - wholeBottom, 0);
    }

    void Clip(const qxCollTorus& torus) {
        // The torus is stored by the radius of its tube's centre but added by its outer radius: 7
        // and a tube of 3 make 10.
        const double tubeRadius = torus.GetTubeRadius(), outerRadius = torus.GetCenterRadius() + tubeRadius;
        const double wholeBottom = torus.GetBottomZ();
        if (IsWhole(torus)) return mTarget.AddTorusOrSphere(outerRadius, tubeRadius, mBottom + mShift);
        mTarget.AddTruncatedTorusSphereOrBarrel(outerRadius, tubeRadius, mBottom + mShift,
                                                mBottom - wholeBottom, mTop - wholeBottom, 0);
    }

    void Clip(const qxCollBarrel& barrel) {
        const double wholeBottom = barrel.GetBottomZ();
        if (IsWhole(barrel))
            return mTarget.AddBarrel(barrel.GetTopRadius(), barrel.GetLargestRadius(), barrel.GetHeight(),
                                     barrel.GetCenterOffset(), mBottom + mShift);
        // The barrel is described by its uncut height and radii, which fix the curve of its side;
        // the last heights say which piece of it remains.
        mTarget.AddTruncatedBarrel(mBottom + mShift, barrel.GetHeight(), barrel.GetTopRadius(),
                                   barrel.GetLargestRadius(), barrel.GetCenterOffset(), mBottom - wholeBottom,
                                   mTop - wholeBottom, 0);
    }

    void Clip(const qxCollBarrelAdvanced& barrel) {
        const double wholeBottom = barrel.GetBottomZ();
        if (IsWhole(barrel))
            return mTarget.AddBarrelAdvanced(barrel.GetTopRadius(), barrel.GetLargestRadius(),
                                             barrel.GetHeight(), barrel.GetCenterRadius(),
                                             barrel.GetCenterHeight(), mBottom + mShift);
        mTarget.AddTruncatedBarrelAdvanced(mBottom + mShift, barrel.GetHeight(), barrel.GetTopRadius(),
                                           barrel.GetLargestRadius(), barrel.GetCenterRadius(),
                                           barrel.GetCenterHeight(), mBottom - wholeBottom,
                                           mTop - wholeBottom, 0, 0);
    }

    void Clip(const qxCollTruncatedSphere& sphere) {
        // The cuts refer to the uncut sphere and not to the bottom of the present piece, so that
        // clipping can be repeated. A sphere with its whole bottom at 0 that was cut to 2 and 8
        // before, and now meets a range from 4 to 9, gets 4 and 8.
        const double wholeBottom = sphere.GetWholeBottomZ();
        mTarget.AddTruncatedSphere(sphere.GetRadius(), mBottom + mShift, mBottom - wholeBottom,
                                   mTop - wholeBottom, 0);
    }

    void Clip(const qxCollTruncatedTorus& torus) {
        const double wholeBottom = torus.GetWholeBottomZ();
        mTarget.AddTruncatedTorusSphereOrBarrel(torus.GetCenterRadius() + torus.GetTubeRadius(),
                                                torus.GetTubeRadius(), mBottom + mShift,
                                                mBottom - wholeBottom, mTop - wholeBottom, 0);
    }

    void Clip(const qxCollTruncatedBarrel& barrel) {
        const double wholeBottom = barrel.GetWholeBottomZ();
        mTarget.AddTruncatedBarrel(mBottom + mShift, barrel.GetHeight(), barrel.GetTopRadius(),
                                   barrel.GetLargestRadius(), barrel.GetCenterOffset(), mBottom - wholeBottom,
                                   mTop - wholeBottom, barrel.GetOffsetType());
    }

    void Clip(const qxCollTruncatedBarrelAdvanced& barrel) {
        const double wholeBottom = barrel.GetWholeBottomZ();
        mTarget.AddTruncatedBarrelAdvanced(
            mBottom + mShift, barrel.GetHeight(), barrel.GetTopRadius(), barrel.GetLargestRadius(),
            barrel.GetCenterRadius(), barrel.GetCenterHeight(), mBottom - wholeBottom, mTop - wholeBottom,
            barrel.GetOffsetType(), barrel.GetProfileHeight());
    }

    // Overload resolution falls back to this when no closer Clip exists, so a new kind of
    // primitive vanishes without an error until it gets its own overload.
    void Clip(const qxCollPrimitiveGeo&) {} // of an unknown kind

    void MoveLens(const qxCollLens& lens) {
        mTarget.AddLens(lens.GetDiameter(), lens.GetArcRadius(), lens.GetBottomZ() + mShift,
                        lens.GetOffsetType(), lens.GetFlatnessRadius(), lens.GetCarried1(),
                        lens.GetCarried2());
    }

    void ClipHollow(const CollisionHollowGeometry& hollow) {
        // The outer shape goes first, because it sets the heights mBottom and mTop that the bore
        // below is cut to.
        const std::size_t count = mTarget.GetCount();
        Append(hollow.GetOuter());
        // An unchanged count means that the outer shape lies outside the range. Its bore must then
        // be left out, as it is added without a position and would follow a shape that it doesn't
        // belong to.
        if (mTarget.GetCount() == count) return;

        VisitInterior(
            hollow.GetInterior(),
            [this](const CollisionInteriorCylinder& bore) {
                mTarget.AddInteriorCylinder(bore.radius, GetHeight());
            },
            [&](const CollisionInteriorCone& bore) {
                // The bore is measured from the bottom of the hollow shape. With 4 at the bottom
                // and 2 at the top over a height of 10, a range that keeps 5 to 10 leaves the
                // radii 3 and 2.
                const auto getRadius = [&](double height) {
                    return std::lerp(bore.bottomRadius, bore.topRadius,
                                     GetShare(height - hollow.GetBottomZ(), bore.height));
                };
                mTarget.AddInteriorCone(getRadius(mBottom), getRadius(mTop), GetHeight());
            });
    }

    qxPrimitiveVector& mTarget;
    double mLow, mHigh, mShift;
    // Append sets these for the Clip that follows. They are heights before the shift, which is
    // added when a shape is written.
    double mBottom = 0, mTop = 0; // what is left of the present primitive
};

} // namespace

void qxToolPrimitiveClippingFactory::Append(qxPrimitiveVector& target, const qxCollPrimitiveGeo& primitive,
                                            double low, double high, double shift) {
    // The target is added to and not cleared, so several primitives can be gathered in one list.
    Clipper(target, low, high, shift).Append(primitive);
}

void qxToolPrimitiveClippingFactory::ClipPart(qxCollToolPart& part, double low, double high, double shift) {
    std::vector<qxPrimitiveVector> clipped;
    // An empty or reversed range skips the loop, and the part ends up without lists.
    if (high > low + Slack) {
        for (const auto& list : part.lists) {
            qxPrimitiveVector rest(part.tolerance);
            for (std::size_t i = 0; i < list.GetCount(); ++i)
                Append(rest, list.GetPrimitive(i), low, high, shift);
            // Lists of which nothing is left are dropped, so those behind them move up. Positions
            // kept from before, as in ConvertedToolPart::sources, may not fit the new lists.
            if (rest.GetCount() > 0) clipped.push_back(std::move(rest));
        }
    }
    // The lists are replaced last, as the loop reads them until then. If a mesh makes Append
    // throw, the part is still as it was.
    part.lists = std::move(clipped);
}

} // namespace cc
