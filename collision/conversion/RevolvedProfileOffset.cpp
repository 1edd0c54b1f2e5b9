/*
 * Offsets the half profile of a body of revolution as a whole, with x as radius and y as height.
 * MakeSection closes the profile and extends it past the axis, the offset is done on that closed
 * outline, and MakeHalfProfile cuts the result at the axis, sharpens rounded edges and strings the
 * pieces together from the bottom up. One distance for the whole height keeps arcs; distances that
 * differ between bottom and top go through polygons, shrinking before growing. The result may be
 * empty or have gaps between its pieces.
 */
#include "collision/conversion/RevolvedProfileOffset.h"

#include "geometry/contour/ArcOrLineVisitors.h"
#include "geometry/contour/SignedArea.h"
#include "geometry/contour/qx2dGeometryPolygonizer.h"
#include "geometry/core/qxGeometryUtils.h"
#include "geometry/joining/JoinIntoClosedContours.h"
#include "geometry/joining/MakeContourContinuous.h"
#include "geometry/joining/NearlyFullArc.h"
#include "geometry/offset/OffsetPolygonWithCutters.h"
#include "geometry/offset/qx2dContourOffsetterImpl.h"
#include "geometry/reduction/qxParallelSegmentsEliminator.h"
#include "geometry/splitting/qx2dContourSplit.h"
#include "geometry/utilities/EliminateArcs.h"

#include <algorithm>

namespace cc {
namespace {

using Point = qxTPoint2d<double>;
using Contour = qx2dContour<double>;
using Element = misc::qxAutoPointer<qx2dGeometry<double>>;

// For coordinates that should be equal, such as a radius of zero; far tighter than OffsetRounding,
// which has to absorb the errors of an offset.
constexpr double Slack = 1e-12;
// Tangents to the arcs of an offset miss the lines beside them by up to this much.
constexpr double OffsetRounding = 1e-6;

bool IsOnAxis(const Point& point) {
    return std::abs(point.x) <= Slack;
}
// Leaves out lines without length, so callers needn't check whether a detour has a side that
// vanishes.
void AddLine(Contour& contour, const Point& start, const Point& end) {
    if (start != end) contour.AddGeometry(Element(new qx2dLine<double>(start, end)));
}

// The axis is no surface. With material beyond it the outline may be offset like any other, and comes out
// right on this side.
Contour ExtendBeyondAxis(const Contour& profile, double reach) {
    Contour extended;
    // With a reach of 3, an axis line from (0, 10) to (0, 0) becomes (0, 10), (-3, 10), (-3, 0),
    // (0, 0).
    const auto detour = [&](const Point& start, const Point& end) {
        AddLine(extended, start, {-reach, start.y});
        AddLine(extended, {-reach, start.y}, {-reach, end.y});
        AddLine(extended, {-reach, end.y}, end);
    };
    for (const auto& element : profile.GetElements()) {
        const Point start = element->GetStartPoint(), end = element->GetEndPoint();
        if (IsOnAxis(start) && IsOnAxis(end) && std::abs(start.y - end.y) > Slack)
            detour(start, end);
        else
            extended.AddGeometry(element);
    }
    // An open profile gets the same detour from its end back to its start. Where it stops off the
    // axis, this also gives it a flat face at that height.
    if (!profile.IsClosed()) detour(profile.GetEndPoint(), profile.GetStartPoint());
    return extended;
}

// Appends what lies beside the axis, each piece by itself.
void AppendRightSides(const Contour& outline, std::vector<Contour>& sides) {
    const auto box = outline.GetBoundingBox();
    Contour left, right;
    // The cut runs up the axis and one unit past the outline at both ends, so that it crosses the
    // outline completely. What can't be split goes to the right side, and so is kept.
    intersect::qx2dContourSplit<double> split(left, right, {{0, box.min.y - 1}, {0, box.max.y + 1}},
                                              intersect::ImpossibleSplitOption::ToSecond);
    split.Visit(outline);
    auto& elements = right.EditElements();
    const auto isGap = [](const Element& a, const Element& b) {
        return a->GetEndPoint() != b->GetStartPoint();
    };
    // The outline may begin in the middle of a piece, whose two halves are then last and first in
    // the list. Moving what follows the first gap to the front turns A B, gap, C D into C D A B,
    // and a piece D A stays together.
    const auto beforeGap = std::ranges::adjacent_find(elements, isGap);
    if (beforeGap != elements.end())
        elements.splice(elements.begin(), elements, std::next(beforeGap), elements.end());
    for (const Element* previous = nullptr; const Element& element : elements) {
        if (!previous || isGap(*previous, element)) sides.emplace_back();
        sides.back().AddGeometry(element);
        previous = &element;
    }
}

// Only the arcs that the offset has made around edges. Those of the profile are wider, or turn the other way.
Contour SharpenEdges(const Contour& outline, double distance) {
    // Zero-width offsets aside, a rounded edge has the distance as its radius, whichever the sign.
    const double radius = std::abs(distance), longest = 2 * radius;
    Contour sharpened;
    for (const auto& element : outline.GetElements()) {
        cadcam::qx2dArcOrLineConstVisitor<double> kind;
        std::as_const(*element).AcceptVisitor(kind);
        // With material to the left, growing rounds outer edges counterclockwise and shrinking
        // rounds inner ones clockwise. A convex arc of radius 2 grown by 0.5 has radius 2.5 and is
        // kept, whereas the arc around a corner has 0.5 and is replaced.
        const bool isEdge = kind.arc && kind.arc->IsClockwise() == (distance < 0) &&
                            kind.arc->GetRadius() <= radius * (1 + 1e-6);
        if (!isEdge) {
            sharpened.AddGeometry(element);
            continue;
        }
        const auto edge = misc::MakeAuto<Contour>();
        edge->AddGeometry(element);
        misc::qxAutoPointer<Contour> corner;
        sharpened.AppendContour(
            *cadcam::EliminateArcs(cadcam::ExtensionLimit<double>{longest}, corner, edge, true));
    }
    return sharpened;
}

// Arcs of one circle were joined. Those of more than half a turn would be refused later.
Contour HalveWideArcs(const Contour& outline) {
    Contour halved;
    for (const auto& element : outline.GetElements()) {
        cadcam::qx2dArcOrLineConstVisitor<double> kind;
        std::as_const(*element).AcceptVisitor(kind);
        if (!kind.arc || std::abs(kind.arc->GetSweepAngle()) <= 180) {
            halved.AddGeometry(element);
            continue;
        }
        // An arc of 270 degrees becomes two of 135.
        const auto [first, second] = cadcam::HalveArc(*kind.arc);
        for (const auto& half : {first, second}) halved.AddGeometry(Element(new qx2dArc<double>(half)));
    }
    return halved;
}

// The profile as one closed outline with material to its left, whose offsets are right beside the axis.
Contour MakeSection(const Contour& profile, double largestDistance, double closingTolerance) {
    // A gap within the tolerance is closed by moving ends together. A wider one stays open here
    // and is bridged by way of the far side of the axis.
    Contour closed(profile);
    if (!closed.IsClosed() && closed.IsClosed(closingTolerance))
        cadcam::qx2dContourUtils::MakeContourContinuous(closed, closingTolerance);
    // Has to come before the extension: an axis made of two lines in a row would get two detours,
    // with a spike to the axis between them.
    cadcam::qxParallelSegmentsEliminator::Eliminate(closed, Slack, false);
    // The added wall must not come back to the axis when it shrinks. For a distance of 0.5 it
    // stands at -2 and moves to -1.5 at most.
    return ExtendBeyondAxis(closed, 2 * largestDistance + 1);
}

Contour MakeHalfProfile(const std::vector<Contour>& outlines, double distance) {
    std::vector<Contour> sides;
    for (const Contour& outline : outlines) AppendRightSides(outline, sides);
    // Shrinking can break the body into several pieces, in any order. Sorted by their lowest point
    // they make up a profile that rises from the tip.
    std::ranges::sort(sides, {}, [](const Contour& side) { return side.GetBoundingBox().min.y; });
    Contour profile;
    for (const Contour& side : sides) {
        Contour sharpened = SharpenEdges(side, distance);
        // The order matters: sharpening leaves lines that nearly continue each other, elimination
        // joins these and also arcs of one circle, and only then is it known which arcs are too
        // wide.
        cadcam::qxParallelSegmentsEliminator::Eliminate(sharpened, OffsetRounding, false);
        profile.AppendContour(HalveWideArcs(sharpened));
    }
    return profile;
}

// By a distance that changes with the height.
std::vector<Contour> OffsetPolygons(const std::vector<Contour>& outlines, double bottomDistance,
                                    double topDistance, bool grow, double height, double tolerance) {
    constexpr double joiningTolerance = 1e-5;
    std::vector<Contour> offsets;
    for (const Contour& outline : outlines) {
        // Cutting works on straight lines only, so arcs are replaced within the tolerance first.
        // The cutters leave loose pieces, which are joined into closed outlines again before the
        // next pass.
        const auto pieces =
            cadcam::OffsetPolygonWithCutters(qx2dGeometryPolygonizer<double>::Polygonize(outline, tolerance),
                                             bottomDistance, topDistance, grow, height);
        for (Contour& offset :
             cadcam::qx2dContourUtils::JoinIntoClosedContours(pieces, joiningTolerance, true))
            offsets.push_back(std::move(offset));
    }
    return offsets;
}

} // namespace

// A positive distance grows the body, a negative one shrinks it. The distance keeps its sign up to
// SharpenEdges, which needs it to tell the arcs of edges from others.
Contour OffsetRevolvedProfileContour(const Contour& profile, double distance, double closingTolerance) {
    const Contour section = MakeSection(profile, std::abs(distance), closingTolerance);
    return MakeHalfProfile(
        cadcam::qx2dContourOffsetterImpl::OffsetContoursOutside<double>({section}, distance), distance);
}

Contour OffsetRevolvedProfilePolyLine(const qx2dPolyLine<double>& profile, double bottomDistance,
                                      double topDistance, double tolerance) {
    constexpr double closingTolerance = 1e-6;
    const Contour contour(profile);
    // Equal distances need no cutters. The offset is exact until its arcs are replaced at the end.
    if (std::abs(bottomDistance - topDistance) <= Slack)
        return ReplaceArcsByChords(OffsetRevolvedProfileContour(contour, topDistance, closingTolerance),
                                   tolerance);

    // What shrinks does so first.
    const auto [least, most] = std::minmax(bottomDistance, topDistance);
    // The section has to reach far enough for the larger of the two movements. Distances of -0.2
    // and 0.3 give 0.3.
    const double height = profile.GetBoundingBox().GetSize().y, largest = std::max(-least, most);
    std::vector<Contour> outlines{MakeSection(contour, largest, closingTolerance)};
    // An outline with negative area runs clockwise. Turned round, it has its material on the left,
    // as the test for rounded edges expects.
    if (cadcam::GetContourSignedArea(outlines[0]) < 0) outlines[0].Reverse();
    // A pass is left out when neither end moves that way. With -0.2 at the bottom and 0.3 at the
    // top both passes run, and the second starts from the outlines of the first.
    for (const bool grow : {false, true})
        if (grow ? most > 0 : least < 0)
            outlines = OffsetPolygons(outlines, bottomDistance, topDistance, grow, height, tolerance);
    return ReplaceArcsByChords(MakeHalfProfile(outlines, most > 0 ? largest : -largest), tolerance);
}

// Goes element by element, so that the joints between elements remain corners of the result.
Contour ReplaceArcsByChords(const Contour& contour, double tolerance) {
    Contour lines;
    for (const auto& element : contour.GetElements())
        lines.AppendContour(Contour(qx2dGeometryPolygonizer<double>::Polygonize(*element, tolerance)));
    return lines;
}

} // namespace cc
