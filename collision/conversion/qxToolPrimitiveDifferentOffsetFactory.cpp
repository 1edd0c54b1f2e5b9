/*
 * Appends a radially widened or axially lengthened copy of a tool primitive to a target vector,
 * often as several simpler pieces. Append picks one of two helper classes by the offset that is
 * not near zero, and AppendBy hands the concrete kind of the primitive to the matching overload of
 * that helper. Both helpers write straight into the caller's vector through a reference. A kind
 * that the chosen helper has no overload for ends in an exception.
 */
#include "collision/conversion/qxToolPrimitiveDifferentOffsetFactory.h"

#include "collision/primitives/ProfileArc.h"
#include "collision/primitives/VisitPrimitive.h"

#include <algorithm>
#include <cmath>

namespace cc {
namespace {

// Offsets of at most this size count as zero, so a rounding remainder does not select a branch. A
// radial offset of 1e-13 with an axial one of 2 is treated as purely axial.
constexpr double Slack = 1e-12;

// Lets one template serve the kinds that GetProfileArc accepts. Where a helper also has a plain
// overload for exactly that kind, overload resolution prefers the plain one.
template<class Kind>
concept HasProfileArc = requires(const Kind& kind) {
    GetProfileArc(kind);
};

// Adds the offset to radii and leaves heights alone. Rounded shapes keep their arc radius and have
// the arc pushed outwards, so the profile shifts sideways and its curvature stays.
class Widener {
public:
    Widener(qxPrimitiveVector& target, double offset) : mTarget(target), mOffset(offset) {}

    void Append(const qxCollCylinder& cylinder) {
        mTarget.AddCylinder(cylinder.GetRadius() + mOffset, cylinder.GetHeight(), cylinder.GetBottomZ(),
                            cylinder.GetOffsetType());
    }
    void Append(const qxCollCone& cone) {
        mTarget.AddConeOrCylinder(cone.GetBottomRadius() + mOffset, cone.GetTopRadius() + mOffset,
                                  cone.GetHeight(), cone.GetBottomZ(), cone.GetOffsetType());
    }
    void Append(const qxCollSphere& sphere) {
        const double radius = sphere.GetRadius();
        // The first argument is the outer radius, so a sphere of radius 5 with offset 2 becomes a
        // torus of outer radius 7 and tube radius 5, whose tube centre lies 2 from the axis.
        mTarget.AddTorusOrSphere(radius + mOffset, radius, sphere.GetBottomZ());
        // Fills the middle under the shifted arc, from the bottom up to the height of the sphere's
        // centre.
        mTarget.AddCylinder(mOffset, radius, sphere.GetBottomZ(), 3);
    }
    void Append(const qxCollTorus& torus) {
        mTarget.AddTorusOrSphere(torus.GetCenterRadius() + torus.GetTubeRadius() + mOffset,
                                 torus.GetTubeRadius(), torus.GetBottomZ());
    }
    void Append(const qxCollLens& lens) {
        // A diameter takes the offset on both sides, a radius only once: with offset 1 a diameter
        // of 10 becomes 12, while the flatness radius grows by 1.
        mTarget.AddLens(lens.GetDiameter() + 2 * mOffset, lens.GetArcRadius(), lens.GetBottomZ(),
                        lens.GetOffsetType(), lens.GetFlatnessRadius() + mOffset, lens.GetCarried1(),
                        lens.GetCarried2());
    }
    template<HasProfileArc Barrel> void Append(const Barrel& barrel) {
        ProfileArc arc = GetProfileArc(barrel);
        arc.centerRadius += mOffset;
        arc.AddTo(mTarget, 1);
    }

private:
    qxPrimitiveVector& mTarget;
    double mOffset;
};

// Moves the lower end down. Of what is round or slanted all moves; the place that it leaves is filled.
class Lengthener {
public:
    Lengthener(qxPrimitiveVector& target, double offset) : mTarget(target), mOffset(offset) {}

    void Append(const qxCollCylinder& cylinder) {
        // Growing the height by what the bottom drops keeps the top in place: bottom 0, height 10
        // and offset 3 give bottom -3, height 13 and still a top at 10.
        mTarget.AddCylinder(cylinder.GetRadius(), cylinder.GetHeight() + mOffset,
                            cylinder.GetBottomZ() - mOffset, cylinder.GetOffsetType());
    }
    void Append(const qxCollCone& cone) {
        const double bottom = cone.GetBottomZ(), height = cone.GetHeight();
        const auto type = cone.GetOffsetType();
        // A cone that narrows upwards stays where it is when lengthened, and a cylinder of its
        // bottom radius goes beneath it. Moving it down instead would take away material beside
        // its slanted side.
        if (mOffset > 0 && cone.GetBottomRadius() > cone.GetTopRadius()) {
            mTarget.AddConeOrCylinder(cone.GetBottomRadius(), cone.GetTopRadius(), height, bottom, type);
            return Fill(cone.GetBottomRadius(), bottom, type);
        }
        mTarget.AddConeOrCylinder(cone.GetBottomRadius(), cone.GetTopRadius(), height, bottom - mOffset,
                                  type);
        // With radii 2 below and 5 above, bottom 0, height 4 and offset 3, the cone now spans -3
        // to 1 and this cylinder of radius 5 fills 1 to 4.
        Fill(cone.GetTopRadius(), bottom + height, type);
    }
    template<HasProfileArc Round> void Append(const Round& round) {
        ProfileArc arc = GetProfileArc(round), moved = arc;
        moved.centerHeight -= mOffset;
        moved.bottom -= mOffset;
        moved.top -= mOffset;
        if (mOffset > 0) {
            // The arc is widest at the height of its centre. When the arc ends before that height,
            // the nearer end counts: centre 5 with an arc from 0 to 3 gives 3.
            const double widest = std::clamp(arc.centerHeight, arc.bottom, arc.top);
            mTarget.PushBack(round.Clone());
            Fill(arc.GetRadiusAt(widest), widest, 1);
        } else { // only what both have is left: they cross half-way between their widest places
            // For an arc from 0 to 10 with centre 5 and offset -2, the moved one spans 2 to 12
            // with centre 7, and they cross at 6. The moved arc then supplies 2 to 6 and the old
            // one 6 to 10.
            const double crossing = (arc.centerHeight + moved.centerHeight) / 2;
            moved.top = std::min(arc.top, crossing);
            arc.bottom = std::max(moved.bottom, crossing);
            arc.AddTo(mTarget, 1);
        }
        moved.AddTo(mTarget, 1);
    }
    void Append(const qxCollLens& lens) {
        Fill(lens.GetLensRadius(), lens.GetBottomZ() + lens.GetHeight() / 2, 1);
        mTarget.AddLens(lens.GetDiameter(), lens.GetArcRadius(), lens.GetBottomZ() - mOffset,
                        lens.GetOffsetType(), lens.GetFlatnessRadius(), lens.GetCarried1(),
                        lens.GetCarried2());
    }

private:
    // The cylinder ends at the given top and reaches down by the offset. Shortening opens no gap,
    // so a negative offset adds nothing.
    void Fill(double radius, double top, std::uint32_t type) {
        if (mOffset > 0) mTarget.AddCylinder(radius, mOffset, top - mOffset, type);
    }

    qxPrimitiveVector& mTarget;
    double mOffset;
};

// Whether an overload exists is settled at compile time for each kind, but the exception comes
// only when such a primitive is passed, before anything is added to the target. Copying the method
// is harmless to the result, since the copy refers to the same vector.
template<class Method> void AppendBy(Method method, const qxCollPrimitiveGeo& primitive) {
    VisitPrimitive(primitive, [&](const auto& kind) {
        if constexpr (requires { method.Append(kind); })
            method.Append(kind);
        else
            throw misc::qxException(0, "Not supported now");
    });
}

} // namespace

void qxToolPrimitiveDifferentOffsetFactory::Append(qxPrimitiveVector& target,
                                                   const qxCollPrimitiveGeo& primitive, double radialOffset,
                                                   double axialOffset) {
    const bool isRadial = std::abs(radialOffset) > Slack, isAxial = std::abs(axialOffset) > Slack;
    // Checked before any piece is added, so the target is unchanged when this throws.
    if (isRadial && isAxial) throw misc::qxException(0, "Don't support simultaneous XY and Z offsets.");
    if (isRadial)
        AppendBy(Widener(target, radialOffset), primitive);
    else if (isAxial)
        AppendBy(Lengthener(target, axialOffset), primitive);
    else
        target.PushBack(primitive.Clone());
}

} // namespace cc
