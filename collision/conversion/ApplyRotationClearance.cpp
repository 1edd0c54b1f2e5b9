/*
 * Turns the radius-height profiles of a tool's solids about one centre, found for the whole tool,
 * and rebuilds each list from the turned profiles. The factory reads one list and fills a fresh
 * one: straight sides become cones, tubes move with their centres and arcs are cut anew. Whether a
 * flat top needs a cone depends on its neighbours, so sides and tops are also gathered in an
 * envelope of radii over heights. Finish has to follow the last Append, because only then is it
 * settled which tops lie outermost.
 */
#include "collision/conversion/ApplyRotationClearance.h"

#include "collision/conversion/qxToolRotationCenterFinder.h"
#include "collision/primitives/ProfileArc.h"
#include "collision/primitives/VisitPrimitive.h"
#include "collision/primitives/qxCollPrimitiveRadiusVisitor.h"
#include "geometry/utilities/qxSegmentEnvelope.h"

#include <cmath>
#include <map>
#include <numbers>

namespace cc {

namespace {

using Point = cadcam::qxTPoint2d<double>; // the radius and the height

// Serves for heights and also for the angle, which is still in degrees where it is compared.
constexpr double Slack = 1e-12;
constexpr double SmallestHeight = 1e-9;
// What lies nearer to the axis than this counts as lying on it. Cones are cut off here, so none
// gets a zero or negative radius.
constexpr double SmallestRadius = 1e-6;

// Appends the solids of a list, turned. Flat top faces tilt, too, and may rise above the sides.
class qxToolPrimitiveClearanceFactory {
public:
    // Takes the angle in radians. With a positive one, what lies above the centre moves outwards.
    qxToolPrimitiveClearanceFactory(qxPrimitiveVector& target, const Point& center, double angle)
        : mTarget(target), mCenter(center), mCosine(std::cos(angle)), mSine(std::sin(angle)) {}

    void Append(const qxCollPrimitiveGeo& primitive) {
        VisitPrimitive(
            primitive, [this](const auto& kind) { Turn(kind); },
            [this](const CollisionHollowGeometry& hollow) { TurnHollow(hollow); });
    }

    // Adds a cone wherever a top face is outermost.
    void Finish() {
        // By the number of the face: the lower end of its first visible piece and the upper end of
        // its last. This relies on the pieces coming in order of height. A face is straight, so a
        // single cone between the two ends also spans stretches where something else is outermost.
        std::map<std::int64_t, std::pair<Point, Point>> faces;
        for (const auto& [end, piece] : mEnvelope.GetPieces()) {
            if (piece.index == Side || piece.x1 <= piece.x0 + Slack) continue;
            const auto face = faces.try_emplace(piece.index, Point(piece.y0, piece.x0), Point()).first;
            face->second.second = {piece.y1, piece.x1};
        }
        for (const auto& [index, ends] : faces) AddCone(ends.first, ends.second, 1);
    }

private:
    static constexpr std::int64_t Side = -1; // in the envelope; top faces are numbered

    // For example, with the centre (10, 0), sine 0.6 and cosine 0.8, the rim (10, 20) goes to (22,
    // 16) and the point (0, 20) on the axis to (14, 22). The top face between them then rises
    // towards the inside. The opposite sine turns the other way.
    Point RotatePoint(const Point& point, double sine) const {
        const Point d = point - mCenter;
        return mCenter + Point(mCosine * d.x + sine * d.y, mCosine * d.y - sine * d.x);
    }
    Point RotatePoint(const Point& point) const { return RotatePoint(point, mSine); }

    // Swaps the coordinates: the envelope runs over heights and keeps the largest radius, while
    // points hold the radius first.
    void AddToEnvelope(const Point& from, const Point& to, std::int64_t index) {
        mEnvelope.AddSegment(from.y, from.x, to.y, to.x, index);
    }
    void AddTopFace(double radius, double height) {
        AddToEnvelope(RotatePoint({radius, height}), RotatePoint({0, height}), mFaceCount++);
    }

    // What has turned beyond the axis is left out.
    void AddCone(Point bottom, Point top, std::uint32_t offsetType) {
        // Copies both ends, so that cutting one off doesn't shift the line by which the other is
        // cut. From (-1, 0) to (3, 8) the line crosses the axis at height 2, and the cone starts
        // about there.
        const auto getHeight = [bottom, top](double radius) {
            return std::lerp(bottom.y, top.y, (radius - bottom.x) / (top.x - bottom.x));
        };
        // From here on at least one end lies off the axis. If the other has to be cut, the radii
        // differ and the division in getHeight is sound.
        if (std::max(bottom.x, top.x) <= SmallestRadius) return;
        if (bottom.x < SmallestRadius) bottom = {SmallestRadius, getHeight(SmallestRadius)};
        if (top.x < SmallestRadius) top = {SmallestRadius, getHeight(SmallestRadius)};
        if (top.y - bottom.y > SmallestHeight)
            mTarget.AddConeOrCylinder(bottom.x, top.x, top.y - bottom.y, bottom.y, offsetType);
    }
    // A ring whose centre has turned beyond the axis is no torus any more. Only the part of its
    // circle on this side counts, given as an arc over the full height of the tube.
    void AddRing(const Point& center, double tubeRadius) {
        if (center.x > -SmallestRadius)
            mTarget.AddTorusOrSphere(center.x + tubeRadius, tubeRadius, center.y - tubeRadius);
        else
            ProfileArc{center.x, center.y, tubeRadius, center.y - tubeRadius, center.y + tubeRadius}.AddTo(
                mTarget, 0);
    }

    void TurnSide(double bottomRadius, double topRadius, const qxCollPrimitiveGeo& solid,
                  std::uint32_t offsetType) {
        const Point bottom = RotatePoint({bottomRadius, solid.GetBottomZ()});
        const Point top = RotatePoint({topRadius, solid.GetTopZ()});
        // A wide, low cone can tilt until its upper rim is no higher than its lower one. Its side
        // then adds nothing, and the top face, which starts at the same rim, bounds the solid
        // instead.
        if (top.y > bottom.y) {
            AddCone(bottom, top, offsetType);
            AddToEnvelope(bottom, top, Side);
        }
        AddTopFace(topRadius, solid.GetTopZ());
    }
    void Turn(const qxCollCylinder& cylinder) {
        TurnSide(cylinder.GetRadius(), cylinder.GetRadius(), cylinder, cylinder.GetOffsetType());
    }
    void Turn(const qxCollCone& cone) {
        TurnSide(cone.GetBottomRadius(), cone.GetTopRadius(), cone, cone.GetOffsetType());
    }

    void Turn(const qxCollSphere& sphere) {
        const double radius = sphere.GetRadius();
        AddRing(RotatePoint({0, sphere.GetBottomZ() + radius}), radius);
    }
    void Turn(const qxCollTorus& torus) {
        const double tubeRadius = torus.GetTubeRadius(), centerRadius = torus.GetCenterRadius();
        AddRing(RotatePoint({centerRadius, torus.GetBottomZ() + tubeRadius}), tubeRadius);
        // The vertical diameter of the tube stands for the ring in the envelope. The ring itself
        // reaches further out, so at worst a top face that it covers gets a needless cone.
        AddToEnvelope(RotatePoint({centerRadius, torus.GetBottomZ()}),
                      RotatePoint({centerRadius, torus.GetTopZ()}), Side);
        AddTopFace(centerRadius, torus.GetTopZ());
    }

    void Turn(const qxCollBarrel& barrel) { TurnArc(GetProfileArc(barrel), 0); }
    void Turn(const qxCollBarrelAdvanced& barrel) { TurnArc(GetProfileArc(barrel), 0); }
    void Turn(const qxCollTruncatedSphere& solid) { TurnArc(GetProfileArc(solid), solid.GetOffsetType()); }
    void Turn(const qxCollTruncatedTorus& solid) { TurnArc(GetProfileArc(solid), solid.GetOffsetType()); }
    void Turn(const qxCollTruncatedBarrel& solid) { TurnArc(GetProfileArc(solid), solid.GetOffsetType()); }
    void Turn(const qxCollTruncatedBarrelAdvanced& solid) {
        TurnArc(GetProfileArc(solid), solid.GetOffsetType());
    }

    void TurnArc(ProfileArc arc, std::uint32_t offsetType) {
        // Read before the centre is overwritten below, since GetRadiusAt depends on it. The radius
        // of the arc survives the turn.
        const double topRadius = arc.GetRadiusAt(arc.top), topHeight = arc.top;
        const Point bottom = RotatePoint({arc.GetRadiusAt(arc.bottom), arc.bottom});
        const Point top = RotatePoint({topRadius, arc.top}),
                    center = RotatePoint({arc.centerRadius, arc.centerHeight});
        arc.centerRadius = center.x;
        arc.centerHeight = center.y;
        // What has turned past the lowest point of the circle faces inwards.
        const double lowest = center.y - arc.radius;
        // With the turned centre (2, 10), radius 5 and the ends (-1, 6) and (6, 13), the lower end
        // has passed the lowest point, so the arc runs from height 5 to 13. If the upper end has
        // passed it as well, both heights are equal and no arc is added.
        arc.bottom = bottom.x > center.x ? bottom.y : lowest;
        arc.top = top.x > center.x ? top.y : lowest;
        if (arc.top > arc.bottom + Slack) {
            AddToEnvelope(bottom, top, Side);
            arc.AddTo(mTarget, offsetType);
        }
        AddTopFace(topRadius, topHeight);
    }

    void Turn(const qxCollLens& lens) { mTarget.AddLensCopy(lens); }
    [[noreturn]] void Turn(const qxCollMesh&) {
        throw misc::qxException(0, "cc::qxToolPrimitiveClearanceFactory::Visit: not implemented yet");
    }
    void Turn(const qxCollPrimitiveGeo&) {} // of an unknown kind

    // The bore tilts towards the axis.
    void TurnHollow(const CollisionHollowGeometry& hollow) {
        // An outer solid that vanishes in the turn leaves the count as it was. Without this check
        // the bore would go into whichever solid came before.
        const std::size_t count = mTarget.GetCount();
        Append(hollow.GetOuter());
        if (mTarget.GetCount() == count) return;

        const auto& outer = mTarget.GetPrimitive(mTarget.GetCount() - 1);
        const qxCollPrimitiveRadiusVisitor outerRadii(outer);
        const auto addBore = [&](double bottomRadius, double topRadius) {
            // Turned against the outside, so the bore narrows with height and the body keeps at
            // least its material. With the centre (10, 0), sine 0.6 and cosine 0.8, a bore of
            // radius 5 at height 5 shrinks to 3.
            const double bottom = RotatePoint({bottomRadius, hollow.GetBottomZ()}, -mSine).x;
            const double top = RotatePoint({topRadius, hollow.GetTopZ()}, -mSine).x;
            mTarget.AddBore(std::min(bottom, outerRadii.GetBottomRadius()),
                            std::min(top, outerRadii.GetTopRadius()), outer.GetTopZ() - outer.GetBottomZ());
        };
        VisitInterior(
            hollow.GetInterior(),
            [&](const CollisionInteriorCylinder& bore) { addBore(bore.radius, bore.radius); },
            [&](const CollisionInteriorCone& bore) { addBore(bore.bottomRadius, bore.topRadius); });
    }

    qxPrimitiveVector& mTarget;
    Point mCenter;
    double mCosine, mSine;
    cadcam::qxSegmentEnvelope<double> mEnvelope; // of radii over heights
    std::int64_t mFaceCount = 0;
};

template<class Function> void ForEachPrimitive(const qxPrimitiveVector& list, const Function& function) {
    for (std::size_t i = 0; i < list.GetCount(); ++i) function(list.GetPrimitive(i));
}

} // namespace

void ApplyRotationClearance(std::vector<qxCollToolPart>& parts, double angle) {
    if (std::abs(angle) <= Slack) return;
    // The centre has to come from all parts before the first one is turned; otherwise the parts
    // would tilt about different points and no longer fit together.
    qxToolRotationCenterFinder finder;
    for (const auto& part : parts)
        for (const auto& list : part.lists)
            ForEachPrimitive(list, [&finder](const auto& primitive) { finder.Add(primitive); });
    if (!finder.GetCenter()) return;

    for (auto& part : parts) {
        for (auto& list : part.lists) {
            // Each list has its own factory and thus its own envelope: a top face is compared with
            // the solids of its list, not with those of other lists or parts.
            qxPrimitiveVector turned(list.GetTolerance());
            qxToolPrimitiveClearanceFactory factory(turned, *finder.GetCenter(),
                                                    angle * std::numbers::pi / 180);
            ForEachPrimitive(list, [&factory](const auto& primitive) { factory.Append(primitive); });
            factory.Finish();
            list = std::move(turned);
        }
    }
}

} // namespace cc
