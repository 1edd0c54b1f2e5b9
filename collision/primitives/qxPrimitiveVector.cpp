/*
 * Keeps a stack of primitives that make up one body and edits it as a whole. The Add methods pick
 * the kind of solid that suits the dimensions, replacing nearly degenerate ones by simpler kinds.
 * Bores are drilled from the end of the list towards its start, and the profile follows the list
 * too, so primitives should be added from bottom to top. JoinPrimitives closes gaps between
 * neighbours, and ConvertTruncatedPrimitives exchanges cut solids for whole ones where the outline
 * allows it. The vector owns its primitives and copies them by cloning.
 */
#include "collision/primitives/qxPrimitiveVector.h"

#include "collision/contact/ProfErrors.h"
#include "collision/primitives/CollisionPrimitiveGeometrySplitter.h"
#include "collision/primitives/ProfileOutline.h"
#include "collision/primitives/VisitPrimitive.h"
#include "collision/primitives/qxCollPrimitiveGeoStretcher.h"
#include "collision/primitives/qxCollPrimitiveRadiusVisitor.h"
#include "collision/primitives/qxPrimitive2ContourConvertor.h"
#include "collision/primitives/qxTruncated2NonTruncatedPrimitiveConvertor.h"
#include "geometry/contour/qx2dGeometryPolygonizer.h"
#include "geometry/core/qxcadcamException.h"

#include <algorithm>
#include <cmath>

namespace cc {
namespace {

using Primitive = qxPrimitiveVector::Primitive;
using Contour = cadcam::qx2dContour<double>;
using Point = cadcam::qxTPoint2d<double>;

constexpr double Slack = 1e-12;
// Radii that differ by less are equal.
constexpr double RadiusStep = 1e-6;
// The contact solver takes nothing lower or thinner.
constexpr double SmallestSize = 1e-9;
// Arcs with a larger radius, compared to the solid's, are straight.
constexpr double LargestArc = 1e8;
// Solids that follow each other overlap by this much.
constexpr double JoinOverlap = 1e-6;

[[noreturn]] void ThrowRingBeyondAxis() {
    throw CollCoreException(7003, "torus majorRad == 0");
}

// Returns null for an empty list. The result still belongs to the list.
qxCollPrimitiveGeo* FindLowest(const std::vector<Primitive>& primitives) {
    qxCollPrimitiveGeo* lowest = nullptr;
    for (const auto& primitive : primitives)
        if (!lowest || primitive->GetBottomZ() < lowest->GetBottomZ()) lowest = primitive.get();
    return lowest;
}

// A later primitive must be higher by more than Slack to win, so among tops that differ by
// rounding the first one stays.
qxCollPrimitiveGeo* FindHighest(const std::vector<Primitive>& primitives) {
    qxCollPrimitiveGeo* highest = nullptr;
    for (const auto& primitive : primitives)
        if (!highest || primitive->GetTopZ() > highest->GetTopZ() + Slack) highest = primitive.get();
    return highest;
}

bool IsTruncated(const Primitive& primitive) {
    return dynamic_cast<const qxCollPrimitiveTruncatedGeo*>(primitive.get());
}

double GetHeight(const qxCollPrimitiveGeo& primitive) {
    double height = 0;
    VisitPrimitive(
        primitive, [&](const qxCollPrimitiveGeo& other) { height = other.GetTopZ() - other.GetBottomZ(); },
        // Sums of heights would differ in the last digit.
        [&](const qxCollCylinder& cylinder) { height = cylinder.GetHeight(); },
        [&](const qxCollCone& cone) { height = cone.GetHeight(); });
    return height;
}

Primitive Hollow(const qxCollPrimitiveGeo& outer, std::unique_ptr<CollisionInteriorGeometry> bore) {
    // The bore may differ a little from the solid in height, as HollowTop compares with a
    // tolerance. Setting it here makes both end at the same level.
    VisitInterior(*bore, [&outer](auto& shape) { shape.height = GetHeight(outer); });
    // The callers destroy the outer solid right after this, so the hollow one mustn't refer to it.
    return std::make_unique<CollisionHollowGeometry>(outer, std::move(bore));
}

// Whether a primitive is nowhere wider than the profile.
bool IsWithinProfile(const qxCollPrimitiveGeo& primitive, const ProfileOutline& profile, double tolerance) {
    // The arcs of offset profiles run past their tangent points by up to half of this.
    constexpr double AllowedExcess = 1e-5;

    // Both are compared at the corners of a polygon along the primitive's side. For a profile
    // radius of 5, a point at 5.000005 passes and one at 5.00002 doesn't.
    Contour side;
    qxPrimitive2ContourConvertor::Convert(side, primitive);
    const auto points = cadcam::qx2dGeometryPolygonizer<double>::Polygonize(side, tolerance).GetPoints();
    return std::ranges::all_of(points, [&profile](const auto& point) {
        return profile.GetRadius(point.y) >= point.x - AllowedExcess;
    });
}

} // namespace

qxPrimitiveVector::qxPrimitiveVector(const qxPrimitiveVector& other) : mTolerance(other.mTolerance) {
    AppendClones(other);
}

qxPrimitiveVector& qxPrimitiveVector::operator=(const qxPrimitiveVector& other) {
    // Copies first and then moves the copy in. If a clone fails, this vector stays as it was, and
    // assigning a vector to itself does no harm.
    return *this = qxPrimitiveVector(other);
}

const qxCollPrimitiveGeo* qxPrimitiveVector::GetLowestPrimitive() const {
    return FindLowest(mPrimitives);
}

const qxCollPrimitiveGeo* qxPrimitiveVector::GetHighestPrimitive() const {
    return FindHighest(mPrimitives);
}

void qxPrimitiveVector::SetPosition(const qxCollFrame& frame) {
    for (const auto& primitive : mPrimitives) primitive->SetPosition(frame);
}

void qxPrimitiveVector::SetMovement(const qxCollFramePair& movement) {
    for (const auto& primitive : mPrimitives) primitive->SetMovement(movement);
}

void qxPrimitiveVector::AppendClones(const qxPrimitiveVector& other) {
    // The other vector may be this one. The count is therefore read once before the loop, which
    // would otherwise chase its own growing end; appending a vector of 2 to itself gives 4.
    mPrimitives.reserve(mPrimitives.size() + other.mPrimitives.size());
    for (std::size_t i = 0, count = other.mPrimitives.size(); i < count; ++i)
        mPrimitives.push_back(other.mPrimitives[i]->Clone());
}

void qxPrimitiveVector::Append(const qxPrimitiveVector& other) {
    // The primitives are made with the tolerance of their vector, so a mixture would no longer
    // match mTolerance. The values must be exactly equal.
    if (!mTolerance.HasSameUnits(other.mTolerance) || mTolerance.GetValue() != other.mTolerance.GetValue())
        throw misc::qxException(0, "Combining geometries of different tolerances");
    AppendClones(other);
}

void qxPrimitiveVector::AddCylinder(double radius, double height, double bottomZ, std::uint32_t offsetType) {
    PushBack(std::make_unique<qxCollCylinder>(bottomZ, radius, height, offsetType, mTolerance));
}

void qxPrimitiveVector::AddConeOrCylinder(double bottomRadius, double topRadius, double height,
                                          double bottomZ, std::uint32_t offsetType) {
    // The larger radius is taken so that the cylinder is nowhere thinner than the cone: 5 and
    // 5.0000005 become 5.0000005.
    if (std::abs(topRadius - bottomRadius) < RadiusStep)
        return AddCylinder(std::max(bottomRadius, topRadius), height, bottomZ, offsetType);
    PushBack(std::make_unique<qxCollCone>(bottomZ, bottomRadius, topRadius, height, offsetType, mTolerance));
}

void qxPrimitiveVector::AddSphere(double radius, double bottomZ) {
    PushBack(std::make_unique<qxCollSphere>(bottomZ, radius, mTolerance));
}

void qxPrimitiveVector::AddTorusOrSphere(double outerRadius, double tubeRadius, double bottomZ) {
    // Positive for a real ring, such as 10 - 2 = 8. Near 0 the ring closes to a ball, and an outer
    // radius of 4 with a tube of 5 gives -1, which has no torus.
    const double centerRadius = outerRadius - tubeRadius;
    if (centerRadius <= -RadiusStep) ThrowRingBeyondAxis();
    if (centerRadius < RadiusStep) return AddSphere(tubeRadius, bottomZ);
    PushBack(std::make_unique<qxCollTorus>(bottomZ, outerRadius, tubeRadius, mTolerance));
}

void qxPrimitiveVector::AddBarrel(double topRadius, double largestRadius, double height, double centerOffset,
                                  double bottomZ) {
    PushBack(
        std::make_unique<qxCollBarrel>(height, topRadius, largestRadius, centerOffset, bottomZ, mTolerance));
}

void qxPrimitiveVector::AddBarrelAdvanced(double topRadius, double largestRadius, double height,
                                          double centerRadius, double centerHeight, double bottomZ) {
    PushBack(std::make_unique<qxCollBarrelAdvanced>(height, topRadius, largestRadius, centerRadius,
                                                    centerHeight, bottomZ, mTolerance));
}

void qxPrimitiveVector::AddLens(double diameter, double arcRadius, double bottomZ, std::uint32_t offsetType,
                                double flatnessRadius, double carried1, double carried2) {
    // The constructor takes the arc radius before the diameter, the other way round than this
    // method. Both are doubles, so the compiler won't notice a mix-up.
    PushBack(std::make_unique<qxCollLens>(arcRadius, diameter, bottomZ, offsetType, mTolerance,
                                          flatnessRadius, carried1, carried2));
}

void qxPrimitiveVector::AddLensCopy(const qxCollLens& lens) {
    // The clone is taken as it is; mTolerance isn't applied to it.
    PushBack(lens.Clone());
}

void qxPrimitiveVector::AddTruncatedSphere(double radius, double bottomZ, double lowerCut, double upperCut,
                                           std::uint32_t offsetType) {
    // The cuts are heights above the bottom of the uncut ball, and bottomZ comes before the radius
    // here.
    PushBack(
        std::make_unique<qxCollTruncatedSphere>(bottomZ, radius, mTolerance, lowerCut, upperCut, offsetType));
}

void qxPrimitiveVector::AddTruncatedBarrel(double bottomZ, double height, double topRadius,
                                           double largestRadius, double centerOffset, double lowerCut,
                                           double upperCut, std::uint32_t offsetType) {
    PushBack(std::make_unique<qxCollTruncatedBarrel>(bottomZ, height, topRadius, largestRadius, centerOffset,
                                                     mTolerance, lowerCut, upperCut, offsetType));
}

void qxPrimitiveVector::AddTruncatedBarrelAdvanced(double bottomZ, double height, double topRadius,
                                                   double largestRadius, double centerRadius,
                                                   double centerHeight, double lowerCut, double upperCut,
                                                   std::uint32_t offsetType, double profileHeight) {
    PushBack(std::make_unique<qxCollTruncatedBarrelAdvanced>(bottomZ, height, topRadius, largestRadius,
                                                             centerRadius, centerHeight, mTolerance, lowerCut,
                                                             upperCut, offsetType, profileHeight));
}

void qxPrimitiveVector::AddTruncatedTorusSphereOrBarrel(double outerRadius, double circleRadius,
                                                        double bottomZ, double lowerCut, double upperCut,
                                                        std::uint32_t offsetType) {
    // The side is an arc of a circle, cut at two heights above the circle's lowest point. Where
    // its centre lies decides the solid: outside the axis a torus, nearly on it a sphere, beyond
    // it a barrel.
    const double centerRadius = outerRadius - circleRadius;
    if (centerRadius >= RadiusStep) {
        PushBack(std::make_unique<qxCollTruncatedTorus>(bottomZ, outerRadius, circleRadius, mTolerance,
                                                        lowerCut, upperCut, offsetType));
        return;
    }
    // Grows with the circle, since the difference of two large radii is less exact: for a radius
    // of 100 it is 1e-5 and exceeds RadiusStep.
    const double rounding = 1e-7 * circleRadius;
    if (centerRadius > -std::max(RadiusStep, rounding))
        return AddTruncatedSphere(circleRadius, bottomZ, lowerCut, upperCut, offsetType);

    const auto getRadius = [=](double height) {
        // For an outer radius of 8 and a circle of 10, centerRadius is -2. Height 4 then gives 8 -
        // 2 = 6 and height 18 gives 6 - 2 = 4. The maximum keeps the root from a negative number
        // when a cut lies beyond the circle.
        const double rise = height - circleRadius;
        return std::sqrt(std::max(0.0, circleRadius * circleRadius - rise * rise)) + centerRadius;
    };
    // Barrels derive the height of their centre from the radii, and their lower end from that. Where the
    // centre is nearly level with an end or above one, rounding could move them beyond.
    const bool passesCenter = lowerCut < circleRadius - rounding && upperCut > circleRadius + rounding;
    const double topRadius = getRadius(upperCut);
    // A plain barrel will do if the arc runs through its widest place and neither end is very
    // thin. In the example, the cuts 4 and 18 give a barrel 14 high with a top radius of 4 and an
    // offset of 2.
    if (passesCenter && std::min(getRadius(lowerCut), topRadius) >= 1e-4 * circleRadius)
        return AddBarrel(topRadius, outerRadius, upperCut - lowerCut, -centerRadius, bottomZ);

    // The barrel that the circle makes beyond the axis, cut to the arc.
    if (getRadius(lowerCut) <= centerRadius + Slack) ThrowRingBeyondAxis();
    // The arc is so flat that a straight line between its ends replaces it.
    if (circleRadius > LargestArc * outerRadius)
        return AddConeOrCylinder(getRadius(lowerCut), topRadius, upperCut - lowerCut, bottomZ, offsetType);
    const double endRadius = SmallestSize + Slack + 1e-14 * circleRadius; // rounding mustn't make it too thin
    // How far the thin ends are aside from the circle's centre, which is beyond the axis:
    // centerRadius is negative and so adds to the distance.
    const double endDistance = endRadius - centerRadius;
    // The barrel reaches equally far up and down from the centre. Taking off Slack brings the
    // lower end closer to the centre, which leaves it slightly wider than the upper one.
    const double height = 2 * std::sqrt(circleRadius * circleRadius - endDistance * endDistance) - Slack;
    // Moves the cuts from heights above the circle's lowest point to heights above the barrel's
    // lower end. A circle of 10 and an end distance of 2 give half a height of 9.798 and a shift
    // of -0.202, so a cut at 4 moves to 3.798, still 6 below the centre.
    const double shift = height / 2 - circleRadius;
    AddTruncatedBarrel(bottomZ, height, endRadius, outerRadius, -centerRadius, lowerCut + shift,
                       upperCut + shift, offsetType);
}

void qxPrimitiveVector::AddInteriorCone(double bottomRadius, double topRadius, double height) {
    HollowTop(std::make_unique<CollisionInteriorCone>(bottomRadius, topRadius, height), height);
}

void qxPrimitiveVector::AddInteriorCylinder(double radius, double height) {
    HollowTop(std::make_unique<CollisionInteriorCylinder>(radius, height), height);
}

void qxPrimitiveVector::AddBore(double bottomRadius, double topRadius, double height) {
    constexpr double SmallestBoreRadius = 1e-6;
    // A bore that is this narrow at the top is left out altogether.
    if (topRadius <= SmallestBoreRadius) return;
    if (bottomRadius < SmallestBoreRadius) {
        // Cuts off the tip where the bore gets narrower than the limit and keeps the slope. From
        // -2 to 2 over a height of 10, about 5 remain. The top radius is above the limit and the
        // bottom one below it, so the divisor is positive.
        height *= (topRadius - SmallestBoreRadius) / (topRadius - bottomRadius);
        bottomRadius = SmallestBoreRadius;
    }
    if (std::abs(topRadius - bottomRadius) <= Slack)
        AddInteriorCylinder(topRadius, height);
    else
        AddInteriorCone(bottomRadius, topRadius, height);
}

// Distributes a bore over the primitives from the top down. Each one it passes takes the part of
// its own height, and the last may be split so that its lower part stays solid. What is deeper
// than the whole stack is dropped.
void qxPrimitiveVector::HollowTop(std::unique_ptr<CollisionInteriorGeometry> bore, double depth) {
    for (std::size_t i = mPrimitives.size(); i-- > 0 && depth > SmallestSize;) {
        auto& primitive = mPrimitives[i];
        // Skips hollow primitives without using up depth, so a further bore starts below those
        // that were added earlier. The first primitive in the list is exempt.
        if (i > 0 && dynamic_cast<const CollisionHollowGeometry*>(primitive.get())) continue;

        const double height = GetHeight(*primitive);
        if (depth > height + SmallestSize) {
            // The split height counts from the bottom of the bore. With a depth of 12 and a
            // primitive 5 high, it is split at 7: the upper 5 go in here and the lower 7 are left
            // for the next primitive.
            CollisionInteriorGeometrySplitter pieces(*bore, depth - height);
            primitive = Hollow(*primitive, std::move(pieces.upper));
            bore = std::move(pieces.lower);
        } else if (depth < height - SmallestSize) {
            // The bore ends inside this primitive: with a height of 5 and a depth of 2, it is
            // split at 3 from its bottom.
            CollisionPrimitiveGeometrySplitter pieces(*primitive, height - depth, mTolerance);
            primitive = Hollow(*pieces.upper, std::move(bore));
            // The solid part goes in front of the hollow one to keep the list in order from bottom
            // to top. This makes the reference to the primitive invalid, so it mustn't be used
            // after this.
            mPrimitives.insert(mPrimitives.begin() + std::ptrdiff_t(i), std::move(pieces.lower));
        } else {
            // Differences up to SmallestSize end up here, as Hollow gives the bore the height of
            // the solid.
            primitive = Hollow(*primitive, std::move(bore));
        }
        // If the bore was handed over in full, this leaves no more than SmallestSize and the loop
        // ends. It has to, because the bore has been moved away.
        depth -= height;
    }
}

// Adds a cover between the top of this stack and the bottom of the upper one, to this vector or to
// the upper one, depending on which primitive grows. The two neighbours themselves aren't changed.
void qxPrimitiveVector::CloseGapTo(qxPrimitiveVector& upper, double widestGap) {
    auto* const below = FindHighest(mPrimitives);
    auto* const above = FindLowest(upper.mPrimitives);
    if (!below || !above) return;

    // Negative when they overlap. Neighbours that already overlap by about JoinOverlap need no
    // cover, and gaps wider than the caller allows stay open.
    const double gap = above->GetBottomZ() - below->GetTopZ();
    if (gap <= -0.999999 * JoinOverlap || gap > widestGap + JoinOverlap) return;
    // Only the ends that face each other matter.
    const double lowerRadius = qxCollPrimitiveRadiusVisitor(*below).GetTopRadius();
    const double upperRadius = qxCollPrimitiveRadiusVisitor(*above).GetBottomRadius();
    const bool isLowerNarrower = upperRadius > lowerRadius + Slack;
    // A thin disc that overlaps a little needn't reach further down.
    if (gap < -Slack && GetHeight(*above) <= 1.000001 * JoinOverlap && !isLowerNarrower) return;

    // The narrower one grows into the wider one.
    if (isLowerNarrower) {
        // Reaches past the gap by the overlap: a gap of 0.5 gives a cover of 0.500001. The
        // stretcher may return nothing, and then the gap stays.
        if (auto cover = qxCollPrimitiveGeoStretcher::StretchUp(*below, gap + JoinOverlap))
            PushBack(std::move(cover));
    } else if (auto cover = qxCollPrimitiveGeoStretcher::StretchDown(*above, gap + JoinOverlap)) {
        // With equal radii the upper one grows, too. JoinPrimitives relies on the cover being last
        // in the upper vector.
        upper.PushBack(std::move(cover));
    }
}

// Rebuilds the list from its first primitive, adding the lowest of the others each time and
// closing the gap before it. The first one keeps its place whatever its height, so it should be
// the lowest.
void qxPrimitiveVector::JoinPrimitives(double widestGap) {
    if (GetCount() < 2) return;
    qxPrimitiveVector rest(mTolerance);
    rest.mPrimitives.assign(std::move_iterator(mPrimitives.begin() + 1),
                            std::move_iterator(mPrimitives.end()));
    // Drops the pointers that were emptied by the move.
    mPrimitives.resize(1);
    while (const std::size_t count = rest.GetCount()) {
        CloseGapTo(rest, widestGap);
        if (rest.GetCount() > count) { // by a cover below the lowest one
            // The cover lies below the primitive it was made from, so it is added first. Taking it
            // out again also brings the rest back to its former count.
            PushBack(std::move(rest.mPrimitives.back()));
            rest.mPrimitives.pop_back();
        }
        const auto lowest =
            std::ranges::find(rest.mPrimitives, FindLowest(rest.mPrimitives), &Primitive::get);
        // Every pass takes one primitive for good, covers aside, which ends the loop. The slot is
        // empty after the move and is erased next.
        PushBack(std::move(*lowest));
        rest.mPrimitives.erase(lowest);
    }
}

// Swaps cut solids for whole ones that stay within the outline of the stack. A whole one that
// would stick out is rejected and its cut one kept. If something throws on the way, nothing is
// changed.
void qxPrimitiveVector::ConvertTruncatedPrimitives() {
    if (std::ranges::none_of(mPrimitives, IsTruncated)) return;
    // Collected apart from the list, so that a failure halfway through leaves no mixture. Null
    // means that the old primitive stays.
    std::vector<Primitive> wholes(mPrimitives.size());
    try {
        // Made from the cut solids before the first swap. Hollow primitives and meshes have no
        // side and throw, so a stack with one of them keeps its cut solids.
        const ProfileOutline profile(GetProfileContour());
        for (std::size_t i = 0; i < mPrimitives.size(); ++i) {
            if (!IsTruncated(mPrimitives[i])) continue;
            Primitive whole = qxTruncated2NonTruncatedPrimitiveConvertor::Convert(*mPrimitives[i]);
            if (IsWithinProfile(*whole, profile, mTolerance.GetValue())) wholes[i] = std::move(whole);
        }
    } catch (const misc::qxException&) {
        return; // the truncated ones are right, too
    } catch (const prof::WerkzeugFehler&) {
        // Solids that are too small for the contact solver throw this, as lenses do below 1e-9.
        return;
    }
    for (std::size_t i = 0; i < mPrimitives.size(); ++i)
        if (wholes[i]) mPrimitives[i] = std::move(wholes[i]);
}

// Strings the sides together in the order of the list, adds lines for the steps between them and
// closes both ends towards the axis.
Contour qxPrimitiveVector::GetProfileContour() const {
    Contour sides;
    for (const auto& primitive : mPrimitives) qxPrimitive2ContourConvertor::Convert(sides, *primitive);
    // Without a side there would be no start and end point to close below.
    if (sides.GetElements().empty()) throw cadcam::qxcadcamException(2229);

    Contour profile;
    const auto addLine = [&profile](const Point& from, const Point& to) {
        profile.AddGeometry(Contour::Ptr(new cadcam::qx2dLine<double>(from, to)));
    };
    const auto closeToAxis = [&addLine](const Point& end) {
        // Ends that are already on the axis, such as the tip of a cone, need no line, which would
        // have no length.
        if (std::abs(end.x) > Slack) addLine(end, {0, end.y});
    };
    closeToAxis(sides.GetStartPoint());
    // Points into a side that the sides contour holds, so it stays valid through the loop.
    const Point* previous = nullptr;
    // A cylinder of radius 5 that ends at height 10 under one of radius 3 gets a line from (5, 10)
    // to (3, 10). Distances below the tolerance get no line, so neighbouring sides needn't meet
    // exactly.
    for (const auto& side : sides.GetElements()) {
        if (previous && (side->GetStartPoint() - *previous).Length() >= mTolerance.GetValue() - Slack)
            addLine(*previous, side->GetStartPoint());
        profile.AddGeometry(side);
        previous = &side->GetEndPoint();
    }
    closeToAxis(sides.GetEndPoint());
    return profile;
}

} // namespace cc
