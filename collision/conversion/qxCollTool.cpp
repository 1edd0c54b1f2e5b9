/*
 * Builds the collision model of a tool and moves it about. The constructor converts the tool into
 * primitives by part, offsets them, optionally adds cones, applies the rotation clearance, clips,
 * closes the gaps this has left and puts the extender on top; each step works on what the one
 * before left in mParts. SetPosition and SetMovement then pass placements on to the active parts.
 * Bounding box and diagonal leave out the extender.
 */
#include "collision/conversion/qxCollTool.h"

#include "collision/conversion/ApplyRotationClearance.h"
#include "collision/conversion/CollisionToolOffsetter.h"
#include "collision/conversion/qxToolPrimitiveClippingFactory.h"
#include "collision/primitives/BoundingBoxFactory.h"
#include "collision/primitives/RethrowSolverError.h"
#include "collision/primitives/VisitPrimitive.h"
#include "collision/primitives/qxCollPrimitiveRadiusVisitor.h"
#include "tools/qxRevolvedTool.h"
#include "tools/qxSpecialTools.h"
#include "tools/qxToolTypeQuery.h"

#include <algorithm>
#include <cmath>

namespace cc {

namespace {

using Parts = std::vector<qxCollToolPart>;
using Box = qxCollTool::Box;

constexpr double Slack = 1e-12;
constexpr double Huge = cadcam::qxTraits<double>::Huge;

// The list must not be empty, here and in GetTop, as there would be no primitive to ask.
double GetBottom(const qxPrimitiveVector& list) {
    return list.GetLowestPrimitive()->GetBottomZ();
}
double GetTop(const qxPrimitiveVector& list) {
    return list.GetHighestPrimitive()->GetTopZ();
}

// Gives null for a part without lists. Among lists that begin at the same height the later one
// wins.
qxPrimitiveVector* GetTopList(qxCollToolPart& part) {
    qxPrimitiveVector* top = nullptr;
    for (auto& list : part.lists)
        if (!top || GetBottom(list) >= GetBottom(*top)) top = &list;
    return top;
}

// Tools that are neither revolved nor wire have no radius to offer and get 0.
double FindToolRadius(const cadcam::qxTool& tool) {
    if (cadcam::IsRevolvedTool(tool)) return cadcam::qxToolCaster::CastToRevolvedTool(tool).GetDiameter() / 2;
    if (cadcam::IsWireTool(tool)) return cadcam::qxToolCaster::CastToWireTool(tool).GetDiameter() / 2;
    return 0;
}

// What moved ends have left open. The gap where a thin neck has vanished is wider, and stays.
double FindWidestGap(const qxCollToolInfo& info) {
    // Two ends can each have moved by the largest offset. Offsets up to 0.5 with a tolerance of
    // 0.01 allow gaps up to 1.01. Without offsets there is no limit.
    double offset = 0, tolerance = 0;
    for (const auto& part : info.parts) {
        const auto& [bottom, top, axial] = part.offsets;
        offset = std::max({offset, std::abs(bottom), std::abs(top), std::abs(axial)});
        tolerance = std::max(tolerance, part.tolerance.GetValue());
    }
    return offset > Slack ? 2 * offset + tolerance : Huge;
}

// The box stays uninitialized for a part without primitives.
Box GetPartBoundingBox(const qxCollToolPart& part, const qxCollFrame& frame) {
    Box box;
    for (const auto& list : part.lists)
        for (std::size_t i = 0; i < list.GetCount(); ++i)
            box.Add(BoundingBoxFactory::CreateStatic(list.GetPrimitive(i), frame));
    return box;
}

// A cone under the upper part, up to half-way down the lower one.
void AddConeExtension(qxCollToolPart& upper, const qxCollToolPart& lower, const qxTolerance& tolerance) {
    if (!upper.isActive || !lower.isActive || upper.lists.empty() || lower.lists.empty()) return;
    // The cone hangs from the lowest list of the upper part and takes its radius from the lowest
    // primitive there.
    const auto& lowest = *std::ranges::min_element(upper.lists, {}, GetBottom);
    const double radius = qxCollPrimitiveRadiusVisitor(*lowest.GetLowestPrimitive()).GetBottomRadius();
    double lowerLength = 0;
    for (const auto& list : lower.lists) lowerLength += GetTop(list) - GetBottom(list);
    const double lowerBottom = GetBottom(*std::ranges::min_element(lower.lists, {}, GetBottom));
    // Measured from the middle of the lower part to the bottom of the upper one. If the lower part
    // fills heights 0 to 30 and the upper one begins at 30, there is room for 15.
    const double room = GetBottom(lowest) - lowerBottom - lowerLength / 2;
    if (room <= Slack) return;

    // With a radius of 10 and the room of 15, half the radius decides: the cone is 5 high and
    // reaches from 25 to 30.
    const double height = std::min({radius / 2, room, lowerLength / 2});
    qxPrimitiveVector cone(tolerance);
    try {
        // The narrow end has the tolerance as its radius instead of coming to a point.
        cone.AddConeOrCylinder(tolerance.GetValue(), radius, height, GetBottom(lowest) - height, 1);
    } catch (...) {
        throw misc::qxException(0, "qxCollTool : Can't create cone extention");
    }
    upper.lists.insert(upper.lists.begin(), std::move(cone));
}

// Joins each list to the next one above it, unless a third one reaches from one to the other.
void JoinParts(Parts& parts, double widestGap) {
    // Pointers into the parts, so no list may be added or removed until joining is done.
    std::vector<qxPrimitiveVector*> lists;
    for (const auto index : {qxCutting, qxNonCutting, qxArbor, qxHolder})
        for (auto& list : parts[index].lists) lists.push_back(&list);
    // Stable, so that lists with the same bottom keep their order from the cutting part up to the
    // holder.
    std::ranges::stable_sort(lists, {}, [](const auto* list) { return GetBottom(*list); });

    for (auto lower = lists.begin(); lower != lists.end(); ++lower) {
        const double top = GetTop(**lower);
        // An upper list is free if it begins no lower than this one ends and no third list spans
        // either of the two heights. Between a top at 20 and a bottom at 21, a list from 10 to 30
        // already covers the gap and prevents the joining.
        const auto isFree = [&](const qxPrimitiveVector* upper) {
            const double bottom = GetBottom(*upper);
            return bottom >= top && std::ranges::none_of(lists, [&](const auto* third) {
                       if (third == *lower || third == upper) return false;
                       const double thirdBottom = GetBottom(*third), thirdTop = GetTop(*third);
                       return (thirdBottom < top && top < thirdTop) ||
                              (thirdBottom < bottom && bottom < thirdTop);
                   });
        };
        const auto upper = std::find_if(lower + 1, lists.end(), isFree);
        if (upper != lists.end()) (*lower)->CloseGapTo(**upper, widestGap);
    }
}

void JoinPrimitives(Parts& parts, double widestGap) {
    for (auto& part : parts)
        for (auto& list : part.lists) list.JoinPrimitives(widestGap);
}

qxPrimitiveVector MakeInfiniteExtender(const qxPrimitiveVector& topList, double length,
                                       const qxTolerance& tolerance) {
    const auto& top = *topList.GetHighestPrimitive();
    // A cylinder on the very top of a sphere would touch it in a point only. For a sphere from 0
    // to 10 it begins at 5 instead.
    double bottom = top.GetTopZ();
    // Round solids go on from where they are widest.
    const auto startHalfWay = [&](const auto& round) { bottom = (round.GetBottomZ() + round.GetTopZ()) / 2; };
    VisitPrimitive(
        top, [](const qxCollPrimitiveGeo&) {}, [&](const qxCollSphere& sphere) { startHalfWay(sphere); },
        [&](const qxCollTorus& torus) { startHalfWay(torus); },
        [&](const qxCollLens& lens) { startHalfWay(lens); });
    qxPrimitiveVector extender(tolerance);
    extender.AddCylinder(qxCollPrimitiveRadiusVisitor(top).GetTopRadius(), length, bottom, 1);
    return extender;
}

// On top of the highest part that is checked.
void AddExtender(Parts& parts, std::vector<ConvertedToolPart>& converted, const qxCollToolInfo& info,
                 const CollisionToolOffsetter& offsetter, double widestGap) {
    if (!info.parts[qxExtender].isActive) return;
    // Looks from the holder downwards for the first active part that has primitives. If there is
    // none, nothing is there to extend.
    std::size_t top = qxHolder;
    while (top < qxExtender && (!parts[top].isActive || converted[top].part.lists.empty())) ++top;
    if (top == qxExtender) return;

    auto& extender = converted[qxExtender];
    // Built on the part as it was before offsetting, and then given the extender's own offsets.
    // Starting from the offset part would apply an offset twice.
    extender.part.lists.push_back(
        MakeInfiniteExtender(*GetTopList(converted[top].part), info.extenderLength, extender.part.tolerance));
    parts[qxExtender] = offsetter.OffsetPart(extender, info.parts[qxExtender].offsets);
    if (!parts[qxExtender].lists.empty() && !parts[top].lists.empty())
        GetTopList(parts[top])->CloseGapTo(parts[qxExtender].lists.front(), widestGap);
}

} // namespace

qxCollTool::qxCollTool(const cadcam::qxTool& tool, const qxCollToolInfo& info,
                       const qxCollToolOptions& options, const qxCollMesh::ObjectPtr& obstacle) try
    : mToolRadius(FindToolRadius(tool)) {
    // Kept beside mParts until the end, because the extender needs the parts without offsets.
    auto converted = qxTool2PrimitiveConversionFactory::Convert(tool, info, obstacle);
    // Rough offsetting takes precedence over the three-axis mode when both options are set.
    const CollisionToolOffsetter offsetter(options.isRoughOffset ? qxToolPrimitiveOffsetFactory::Rough
                                           : options.isThreeAxis ? qxToolPrimitiveOffsetFactory::ThreeAxis
                                                                 : qxToolPrimitiveOffsetFactory::ByOffsetType,
                                           obstacle);
    // Has to be done before offsetting, so that the offsetter gets the converted primitives.
    for (auto& part : converted)
        for (auto& list : part.part.lists) list.ConvertTruncatedPrimitives();
    mParts = offsetter.OffsetTool(converted, info);

    // Part indices run from the holder down, so the next index is the part below. The cones come
    // before joining and clipping and are subject to both.
    if (options.hasConeExtensions)
        for (const auto upper : {qxHolder, qxArbor, qxNonCutting})
            AddConeExtension(mParts[upper], mParts[upper + 1], info.parts[upper].tolerance);
    const double widestGap = FindWidestGap(info);
    if (options.clearanceAngle != 0) { // while the sides are upright
        JoinParts(mParts, widestGap);
        JoinPrimitives(mParts, widestGap);
    }
    ApplyRotationClearance(mParts, options.clearanceAngle);
    // Skipped when the limits are open and nothing is shifted, which leaves the primitives as they
    // are.
    if (options.clipShift != 0 || options.clipLow != -Huge || options.clipHigh != Huge)
        for (auto& part : mParts)
            qxToolPrimitiveClippingFactory::ClipPart(part, options.clipLow, options.clipHigh,
                                                     options.clipShift);
    // Needed even after the joining above, as clearance and clipping move ends again. The extender
    // follows only now, so neither of them changes it, and the last step then joins primitives
    // within each list, its own included.
    JoinParts(mParts, widestGap);
    AddExtender(mParts, converted, info, offsetter, widestGap);
    JoinPrimitives(mParts, widestGap);

    const Box box = GetBoundingBox({});
    // A tool without primitives has no box, and the diagonal keeps its initial value.
    if (box.IsInitialized()) mDiagonal = box.GetSize().Length();
} catch (...) {
    // The handler covers the initializers too. It can't end normally: leaving the handler of a
    // constructor throws the exception on, and no tool comes into being.
    RethrowSolverError();
}

void qxCollTool::SetPosition(const qxCollFrame& frame) {
    // Inactive parts keep their old placement, so they must not be activated later without being
    // placed.
    for (auto& part : mParts)
        if (part.isActive) part.SetPosition(frame);
}

void qxCollTool::SetMovement(const qxCollFramePair& movement) {
    for (auto& part : mParts)
        if (part.isActive) part.SetMovement(movement);
}

Box qxCollTool::GetBoundingBox(const qxCollFrame& frame) const {
    Box box;
    // Stops before the extender, whose length would otherwise dominate the box and the diagonal.
    for (std::size_t i = 0; i < qxExtender; ++i)
        if (mParts[i].isActive) box.Add(GetPartBoundingBox(mParts[i], frame));
    return box;
}

} // namespace cc
