/*
 * Merges outlines of bodies of revolution, with x as the radius and y along the axis, into one
 * profile in normal form. ComposeProfile takes the composite apart at its gaps, tries a join of
 * two with AddToCompositeProfile and falls back on a union of all loops. The join of two goes by
 * the boxes: bodies above each other are stacked or joined at a shared point, overlapping ones
 * pass through SplitIntoLoops and UniteAndNormalize. These unions are computed in double for float
 * profiles too. Bodies that stay apart are strung into one contour with gaps, which the next call
 * splits again.
 */
#include "tools/qxRevolvedProfileComposition.h"

#include "geometry/contour/IntersectionQueries.h"
#include "geometry/contour/Overlaps.h"
#include "geometry/contour/SignedArea.h"
#include "geometry/contour/qx2dContourUtils.h"
#include "geometry/contour/qx2dGeometryPolygonizer.h"
#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/core/qxGeometryUtils.h"
#include "geometry/joining/CloseContour.h"
#include "geometry/joining/JoinIntoClosedContours.h"
#include "geometry/polygon/ContourNesting.h"
#include "geometry/polygon/ContourSelection.h"
#include "geometry/polygon/PiecesInside.h"
#include "geometry/polygon/qx2dPolygonBooleanUtils.h"
#include "geometry/splitting/SplitAtPoint.h"
#include "geometry/splitting/qxSplitGeometries.h"
#include "tools/profiles/ProfileElements.h"
#include "tools/profiles/ProfileShape.h"
#include "tools/profiles/ProfileWarning.h"
#include "tools/profiles/RevolvedProfileSteps.h"
#include "tools/qxRevolvedProfileValidation.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>

namespace cadcam::qxRevolvedProfileComposition {

using namespace qxRevolvedProfileNormalization;
using namespace qxRevolvedProfileValidation;

namespace {

template<class T> using Contours = std::vector<qx2dContour<T>>;

void Warn(const char* function, const std::string& text) {
    WriteProfileWarning(std::string("cadcam::qxRevolvedProfileComposition::") + function, text);
}
void WarnOfUnconnected(const std::string& parts) {
    Warn("CombineOverlappingProfiles", "Warning: unconnected profile with " + parts + " !!");
}

template<class T> bool IsEmpty(const qx2dContour<T>& profile) {
    return profile.GetElements().empty();
}
template<class T> bool AreEqual(const qxTPoint2d<T>& a, const qxTPoint2d<T>& b) {
    return SquaredDistance(a, b) <= qxTraits<T>::Eps2;
}
bool IsEndless(const qx2dContour<double>& profile) {
    const auto size = profile.GetBoundingBox().GetSize();
    // One infinite or undefined size is enough to spoil the sum, so a single test covers both
    // directions.
    return !std::isfinite(size.x + size.y);
}
template<class T> bool ReachesAxis(const qx2dContour<T>& profile, T tolerance) {
    // A profile that extends to negative x, as one with a strip does, counts as reaching the axis
    // too.
    return profile.GetBoundingBox().min.x <= tolerance;
}

template<class T> void AppendLine(qx2dContour<T>& profile, const qxTPoint2d<T>& end) {
    profile.AddGeometry(misc::MakeAuto<qx2dLine<T>>(profile.GetEndPoint(), end));
}
template<class T> void PrependLine(qx2dContour<T>& profile, const qxTPoint2d<T>& start) {
    profile.EditElements().push_front(misc::MakeAuto<qx2dLine<T>>(start, profile.GetStartPoint()));
}
// The second one is used up.
template<class T> void Append(qx2dContour<T>& first, qx2dContour<T>& second) {
    auto& elements = first.EditElements();
    // Moves the list nodes over without copying an element, which leaves the second profile empty.
    elements.splice(elements.end(), second.EditElements());
}
template<class T> void ConnectAndAppend(qx2dContour<T>& first, qx2dContour<T>& second) {
    // A gap within Eps gets no line and stays as it is, which avoids elements of almost no length.
    if (!AreEqual(first.GetEndPoint(), second.GetStartPoint())) AppendLine(first, second.GetStartPoint());
    Append(first, second);
}

// One profile above the other: both are run through upwards, and a line spans the gap.
template<class T> void StackProfiles(qx2dContour<T>& lower, qx2dContour<T>& upper, T tolerance) {
    // Found out before anything is added, because the lines to the axis below would change the
    // boxes and with them the answers.
    const bool doesLowerReach = ReachesAxis(lower, tolerance), doesUpperReach = ReachesAxis(upper, tolerance);
    if (lower.IsClosed()) {
        // A ring ends where it starts, so starting at the top makes it end next to the upper
        // profile. If only the upper one reaches the axis, the way there leads along the axis:
        // from (5, 10) to (0, 10) and on to an upper start at (0, 12).
        RotateToHighestInnerStart(lower, T(1e-5));
        if (doesUpperReach && !doesLowerReach) AppendLine(lower, {0, lower.GetEndPoint().y});
    }
    if (upper.IsClosed()) {
        // The mirror image of the above: the upper ring starts at its bottom, and is entered from
        // the axis when only the lower profile reaches it.
        RotateToLowestInnerStart(upper, T(1e-5));
        if (doesLowerReach && !doesUpperReach) PrependLine(upper, {0, upper.GetStartPoint().y});
    }
    ConnectAndAppend(lower, upper);
    // Between two rings there is nothing but the line, which is run through both ways.
    if (!doesLowerReach && !doesUpperReach) AppendLine(lower, lower.GetStartPoint());
}

// False for a profile that isn't closed. One that doesn't hold the point keeps its start.
template<class T> bool StartClosedProfileAtPoint(qx2dContour<T>& profile, const qxTPoint2d<T>& point) {
    if (IsEmpty(profile) || !profile.IsClosed()) return false;
    auto& elements = profile.EditElements();
    // At a joint two elements hold the point. Passing over the one that ends there picks the one
    // that starts there, so that nothing has to be split.
    auto start = std::find_if(elements.begin(), elements.end(), [&point](const auto& element) {
        return !AreEqual(element->GetEndPoint(), point) &&
               qxGeometryEvaluator::IsPointOnGeometry(std::as_const(*element), point, qxTraits<T>::Eps);
    });
    if (start == elements.end()) return true;
    if (!AreEqual((*start)->GetStartPoint(), point)) {
        misc::qxAutoPointer<qx2dGeometry<T>> first, second;
        SplitAtPoint(*start, point, first, second);
        // The first half goes in before the position and the second half takes its place, so that
        // the position now names the element that starts at the point.
        elements.insert(start, first);
        *start = second;
    }
    RotateContourStart<T>(profile, start);
    // The new ends of the split can miss each other slightly, so that the profile no longer counts
    // as closed.
    if (!profile.IsClosed()) CloseProfileGaps(profile, qxTraits<T>::Eps);
    return true;
}

// One profile resting on the other. Both loops begin at the outermost point that they share; what they run
// through twice is a fold.
template<class T> void JoinTouchingProfiles(qx2dContour<T>& lower, qx2dContour<T>& upper, T tolerance) {
    std::vector<qxTPoint2d<T>> common;
    // Boxes can touch although the outlines share no point, and then a line has to span the gap.
    // Reading the first common point below needs a true result to come with at least one.
    if (!AppendIntersectionPoints(lower, upper, common)) return StackProfiles(lower, upper, tolerance);
    qxTPoint2d<T> outermost = common.front();
    // A point must lie further out by more than Eps to replace the one found before, so rounding
    // doesn't decide between equal radii.
    for (const auto& point : common)
        if (point.x > outermost.x + qxTraits<T>::Eps) outermost = point;

    // The single & is needed: with && an open lower profile would keep the upper one from being
    // restarted at the point.
    const bool areLoops =
        StartClosedProfileAtPoint(lower, outermost) & StartClosedProfileAtPoint(upper, outermost);
    // Upper follows lower in the joined loop, so its end has to meet the start of lower. Where
    // rounding keeps them apart, a short line at the front closes the loop.
    if (areLoops && !AreEqual(upper.GetEndPoint(), lower.GetStartPoint()))
        PrependLine(lower, upper.GetEndPoint());
    ConnectAndAppend(lower, upper);
    RotateToLowestInnerStart(lower, tolerance);
    // Takes out the folds, where the path now runs along the shared edge in one direction and back
    // in the other.
    SimplifyProfile(lower, tolerance, false);
}

// An open normal form runs from the axis to the axis. A strip on the other side makes a loop of it that can
// be united with others; bringing the result into normal form removes it. Outlines that cross are united
// faster than those that touch, so those of a set get strips of different widths.
template<class T> void AddStrip(qx2dContour<T>& profile, std::size_t width) {
    if (IsEmpty(profile)) return;
    // A loop needs no strip, just its rounding gap closed.
    if (AreEqual(profile.GetStartPoint(), profile.GetEndPoint()))
        return qx2dContourUtils::CloseContour(profile);
    // Copies, since the end point moves with each line added. With width 2, a profile from (0, 0)
    // to (0, 10) goes on to (-2, 10), (-2, 0) and back to (0, 0).
    const qxTPoint2d<T> start = profile.GetStartPoint(), end = profile.GetEndPoint();
    AppendLine(profile, {end.x - T(width), end.y});
    AppendLine(profile, {start.x - T(width), start.y});
    AppendLine(profile, start);
}
template<class T> void BringIntoNormalForm(qx2dContour<T>& profile, T tolerance) {
    if (!IsNormedProfile(profile, tolerance)) Normalize(profile, tolerance);
}
template<class T> void AddStrips(Contours<T>& profiles) {
    // Widths start at 1, since a strip of width 0 would just run back along the axis.
    for (std::size_t i = 0; i < profiles.size(); ++i) AddStrip(profiles[i], i + 1);
}
template<class T> void CloseProfilesForComposition(Contours<T>& profiles, T tolerance) {
    for (auto& profile : profiles)
        if (!IsNormedProfile(profile, tolerance)) NormalizeBody(profile, tolerance);
    // Has to come after the normal form, which would remove the strips again.
    AddStrips(profiles);
}

// The polygon serves for the overlap and area tests; the union itself works on the exact elements.
qx2dPolyLine<double> ToClosedPolyLine(const qx2dContour<double>& profile) {
    auto outline = qx2dGeometryPolygonizer<double>::Polygonize(profile, 0.01f);
    if (outline.GetPoints().size() > 1) outline.Close();
    return outline;
}
bool HasNoArea(const qx2dPolyLine<double>& outline) {
    // A line run through both ways encloses nothing and ends up here. The sign is dropped because
    // the outline may run either way.
    return outline.GetPoints().size() < 2 || std::abs(GetPolygonSignedArea(outline)) <= 1e-12;
}

// The simple loops of closed profiles. Those may hold lines that are run through both ways, between bodies
// that lie apart; these lines are left out.
Contours<double> SplitIntoLoops(const Contours<double>& profiles, double tolerance) {
    Contours<double> loops;
    for (const auto& profile : profiles) {
        const std::vector<misc::qxAutoPointer<qx2dGeometry<double>>> elements(profile.GetElements().begin(),
                                                                              profile.GetElements().end());
        qx2dContour<double> pieces;
        // Lines already kept, by their exact start and end, with their place in the list. The map
        // is new for each profile, so an edge shared by two profiles stays in both. List positions
        // stay valid while other elements are erased.
        std::map<std::array<double, 4>, ElementPosition<double>> lines;
        for (const auto& piece : qxSplitGeometries::SplitGeometries(elements, tolerance)) {
            const auto &start = piece.geometry->GetStartPoint(), &end = piece.geometry->GetEndPoint();
            const bool isLine = qxGeometryUtils::IsLine(*piece.geometry);
            // Looks for the same line in the opposite direction. After (0, 5) to (3, 5) was
            // stored, the piece from (3, 5) to (0, 5) finds it; the stored one is erased and the
            // new one skipped. Arcs are never paired.
            const auto back = isLine ? lines.find({end.x, end.y, start.x, start.y}) : lines.end();
            if (back != lines.end()) {
                pieces.EditElements().erase(back->second);
                lines.erase(back);
                continue;
            }
            pieces.AddGeometry(piece.geometry);
            if (isLine) lines[{start.x, start.y, end.x, end.y}] = std::prev(pieces.GetElements().end());
        }
        // The pieces no longer form one chain once doubled lines are gone: two bodies linked by
        // such a line come out as two loops.
        for (auto& loop : qx2dContourUtils::JoinIntoClosedContours(pieces, tolerance, true)) {
            qx2dContourUtils::CloseContour(loop); // cutting can leave a bit of an element behind
            loops.push_back(std::move(loop));
        }
    }
    return loops;
}

double GetArea(const Contours<double>& outlines) { // without holes
    double area = 0;
    for (const auto& outline : outlines) area += GetContourSignedArea(outline);
    // Taken of the sum, not of each outline, so that cavities running against their outer outline
    // are subtracted. Outlines that lie apart must therefore run the same way.
    return std::abs(area);
}

// Unites a loop with bodies that lie beside each other, so that they still do. False when it is added as it
// is because it has no area in common with them and forms one outline with none.
bool AddLoop(Contours<double>& bodies, const qx2dContour<double>& loop, double tolerance) {
    // Puts the bodies whose boxes are clear of the loop first. The near ones form the tail, which
    // can be erased in one go, and the others keep their order.
    const auto firstNear = std::stable_partition(bodies.begin(), bodies.end(), [&](const auto& body) {
        return !qx2dBoundingBox<double>::IsOverlapping(body.GetBoundingBox(), loop.GetBoundingBox(),
                                                       tolerance);
    });
    const Contours<double> near(firstNear, bodies.end());
    if (!near.empty()) {
        const Contours<double> all = UniteProfiles(near, {loop}, tolerance),
                               outer = qx2dContourUtils::GetTopLevelContours(all);
        // What the areas add up to beyond the union is what the loop shares with the bodies. A
        // loop of 4 and a body of 6 with a union of 8 have 2 in common. With an edge in common
        // this is 0, but one outline comes out for one near body, and that counts as united too.
        double common = GetArea({loop}) - GetArea(all);
        for (const auto& body : near) common += GetArea({body}); // each may run its own way
        // One that touches itself in a corner can fall in two there.
        if (!outer.empty() && (outer.size() <= near.size() || common > tolerance * loop.GetLength())) {
            bodies.erase(firstNear, bodies.end());
            bodies.insert(bodies.end(), outer.begin(), outer.end());
            const bool hasCavity = all.size() > outer.size(); // in which others can lie
            // Only outer outlines are kept, so a cavity counts as filled. Bodies away from the
            // loop that lie in it are covered now and have to go.
            if (hasCavity) bodies = qx2dContourUtils::GetTopLevelContours(bodies);
            return true;
        }
    }
    bodies.push_back(loop);
    return false;
}

// Brings what the loops cover together into normal form, without cavities: nothing gets into them. False
// when none could be united with another.
bool UniteAndNormalize(Contours<double>& loops, double tolerance) {
    // Asked before the union, which may replace arcs by short lines.
    const bool hadArcs = std::any_of(loops.begin(), loops.end(), ContainsArcs<double>);
    bool hasUnited = false;
    Contours<double> bodies;
    // The |= calls AddLoop for each loop, also after one was united; a short-circuiting || would
    // lose the rest.
    for (const qx2dContour<double>& loop : loops) hasUnited |= AddLoop(bodies, loop, tolerance);
    for (qx2dContour<double>& body : bodies) {
        // Arcs are fitted again only if some went in and this body has none left. A body from
        // straight input keeps its corners.
        if (hadArcs && !ContainsArcs(body)) body = FitArcsAndCloseGaps(body, tolerance);
        NormalizeBody(body, tolerance);
    }
    // Has to happen before the copy below, as the inclusion numbers are matched to the bodies by
    // position.
    std::erase_if(bodies, IsEmpty<double>);
    if (bodies.size() > 1) {
        // Only now the axis has closed some cavities, with what lies in them. All strips have one width, as
        // that of an inner body must not stick out of the outer one's.
        Contours<double> closed = bodies;
        for (qx2dContour<double>& body : closed) AddStrip(body, 1);
        // The nesting is measured on the copies with strips, but the bodies are picked from those
        // without.
        bodies = qx2dContourUtils::GetTopLevelContours(bodies,
                                                       qx2dContourUtils::CalculateInclusionNumbers(closed));
    }
    loops = std::move(bodies);
    return hasUnited;
}

// False, with nothing changed but perhaps the order of the two, when they aren't connected.
bool CombineOverlappingProfiles(qx2dContour<double>& composite, qx2dContour<double>& profile,
                                double tolerance) {
    const auto refuse = [](const std::string& reason) {
        WarnOfUnconnected(reason);
        return false;
    };
    // What is endless never gets a normal form, so that its parts would be composed again and again.
    if (IsEndless(composite) || IsEndless(profile)) return refuse("endless parts");
    Contours<double> both{composite, profile}; // copies
    CloseProfilesForComposition(both, tolerance);
    auto outline = ToClosedPolyLine(both.front()), other = ToClosedPolyLine(both.back());
    if (!IsOverlapping(outline, other)) return refuse("disjoint parts");
    // Makes the outline with area the first one. The profiles are swapped along with their
    // polygons, so that composite still belongs to outline.
    if (HasNoArea(outline)) {
        std::swap(composite, profile);
        std::swap(outline, other);
    }
    // A part without area adds nothing to the body. If it lies in the body at least partly, it is
    // dropped and composite stays as it is; otherwise it is unconnected.
    if (HasNoArea(other)) return IsSomeOfPolyLineSegmentsIn(other, outline) || refuse("degenerated part");

    Contours<double> united = SplitIntoLoops(both, tolerance);
    UniteAndNormalize(united, tolerance);
    if (united.size() > 1)
        return refuse(std::to_string(united.size()) + " disjoint parts"); // they share a corner
    // Nothing may be left after normalizing, which counts as success with an empty composite.
    composite = united.empty() ? qx2dContour<double>() : std::move(united.front());
    return true;
}
bool CombineOverlappingProfiles(qx2dContour<float>& composite, qx2dContour<float>& profile, float tolerance) {
    auto first = qx2dContourUtils::ConvertContour<double>(composite),
         second = qx2dContourUtils::ConvertContour<double>(profile);
    const bool isConnected = CombineOverlappingProfiles(first, second, double(tolerance));
    // Both are written back even after a refusal, because the double version may have swapped
    // them.
    composite = qx2dContourUtils::ConvertContour<float>(first);
    profile = qx2dContourUtils::ConvertContour<float>(second);
    return isConnected;
}

template<class T, class S> Contours<T> ConvertContours(const Contours<S>& profiles) {
    Contours<T> converted;
    for (const auto& profile : profiles) converted.push_back(qx2dContourUtils::ConvertContour<T>(profile));
    return converted;
}

} // namespace

template<class T>
bool AddToCompositeProfile(qx2dContour<T>& composite, qx2dContour<T>& profile, T tolerance) {
    // With one of the two empty, the other becomes the composite unchanged. Two empty ones give an
    // empty composite and true.
    if (IsEmpty(composite)) std::swap(composite, profile);
    if (IsEmpty(profile)) return true;
    const auto box = composite.GetBoundingBox(), added = profile.GetBoundingBox();
    // At most one of these is positive, the free height between the boxes. For a composite from 0
    // to 10, a profile from 12 to 15 gives 2 and -15, so the gap is 2; one from 3 to 5 gives -7
    // and -5, so they overlap in height.
    const T gapAbove = added.min.y - box.max.y, gapBelow = box.min.y - added.max.y,
            gap = std::max(gapAbove, gapBelow);
    if (gap >= -tolerance) {
        // Both joining functions expect the lower profile first and leave the result in it.
        if (gapBelow > gapAbove) std::swap(composite, profile);
        if (gap > tolerance)
            StackProfiles(composite, profile, tolerance);
        else
            JoinTouchingProfiles(composite, profile, tolerance);
        return true;
    }
    // The heights overlap, but one is a ring whose hole is wider than the other: nothing connects
    // them. Profiles that are merely open on that side go on to the overlap test.
    const bool isInside = composite.IsClosed(tolerance) && box.min.x > added.max.x + qxTraits<T>::Eps,
               isOutside = profile.IsClosed(tolerance) && added.min.x > box.max.x + qxTraits<T>::Eps;
    if (!isInside && !isOutside) return CombineOverlappingProfiles(composite, profile, tolerance);
    // After a failure composite holds the inner body and profile the ring, whichever came first.
    if (isInside) std::swap(composite, profile);
    Warn("AddToCompositeProfile", "Warning: horizontal non-overlapping profiles could not be connected !!");
    return false;
}

template<class T> Contours<T> SplitIntoPieces(const qx2dContour<T>& composite, T tolerance) {
    // Undoes what ComposeProfile does with bodies that stay apart. A gap may also be a flaw in a
    // single profile; then some piece lacks proper ends and the composite is returned whole.
    Contours<T> pieces = SplitAtGaps(composite);
    const bool areProfiles = std::all_of(pieces.begin(), pieces.end(), [tolerance](const auto& piece) {
        return HasNormedEnds(piece, tolerance);
    });
    return areProfiles ? pieces : Contours<T>{composite};
}

template<class T> bool ComposeProfile(qx2dContour<T>& composite, const qx2dContour<T>& profile, T tolerance) {
    if (IsEmpty(composite)) {
        composite = profile;
        return Normalize(composite, tolerance);
    }
    Contours<T> pieces = SplitIntoPieces(composite, tolerance);
    // Adding nothing succeeds only if the composite is a single body. One in several pieces is
    // left untouched and reported as unconnected.
    if (IsEmpty(profile)) return pieces.size() == 1 && Normalize(composite, tolerance);

    pieces.push_back(profile);
    for (auto& piece : pieces) BringIntoNormalForm(piece, tolerance);
    // Works on a copy at each call. The join below can use up or change its loops, and the pieces
    // must still be intact for the union if it fails.
    const auto withStrips = [&pieces] {
        Contours<T> loops = pieces;
        AddStrips(loops);
        return loops;
    };
    if (pieces.size() == 2) {
        auto loops = withStrips();
        // The normal form has to succeed as well, or the union below gets its turn with composite
        // still unchanged.
        if (AddToCompositeProfile(loops[0], loops[1], tolerance) && Normalize(loops[0], tolerance)) {
            composite = std::move(loops[0]);
            return true;
        }
    }
    // Some of the bodies lie apart, but the new one may connect others.
    const bool hasWarned = pieces.size() == 2; // joining just two does so when they stay apart
    Contours<double> bodies = SplitIntoLoops(ConvertContours<double>(withStrips()), double(tolerance));
    // When nothing could be united the pieces keep their own form, and don't take on the rounding
    // of the way through double.
    if (UniteAndNormalize(bodies, double(tolerance))) pieces = ConvertContours<T>(bodies);
    composite = qx2dContour<T>();
    // Appends without connecting lines, so that SplitIntoPieces finds the gaps next time.
    for (const auto& piece : pieces) composite.AppendContour(piece);
    if (pieces.size() == 1) return true;
    if (!hasWarned) WarnOfUnconnected(std::to_string(pieces.size()) + " disjoint parts");
    return false;
}

template<class T> Contours<T> UniteLoops(const Contours<T>& loops, T tolerance) {
    Contours<T> closed = loops;
    CloseProfilesForComposition(closed, tolerance);
    Contours<double> bodies = SplitIntoLoops(ConvertContours<double>(closed), double(tolerance));
    // The result is of no interest here: the bodies are in normal form whether or not any were
    // united.
    UniteAndNormalize(bodies, double(tolerance));
    return ConvertContours<T>(bodies);
}

// Cavities come back as contours of their own beside the outer ones, so callers that want bodies
// have to select the top level.
std::vector<qx2dContour<double>> UniteProfiles(const std::vector<qx2dContour<double>>& first,
                                               const std::vector<qx2dContour<double>>& second,
                                               double tolerance) {
    Contours<double> united;
    qx2dPolygonBooleanUtils::BooleanOperation(first, second, united, qx2dPolygonBooleanUtils::qxUnion,
                                              tolerance);
    return united;
}

template<class T> void RefitProfileArcs(qx2dContour<T>& profile, T tolerance) {
    // Fits in double and converts back, so that a float profile is rounded once, at the end.
    profile = qx2dContourUtils::ConvertContour<T>(
        FitArcsAndCloseGaps(qx2dContourUtils::ConvertContour<double>(profile), double(tolerance)));
}

template<class T> bool RotateToStartNearest(qx2dContour<T>& profile, const qx2dContour<T>& contour) {
    if (IsEmpty(profile) || !profile.IsClosed() || IsEmpty(contour)) return false;
    constexpr T eps = qxTraits<T>::Eps;
    auto best = profile.GetElements().end();
    T shortest = qxTraits<T>::Huge;
    for (auto i = profile.GetElements().begin(); i != profile.GetElements().end(); ++i) {
        const auto& start = (*i)->GetStartPoint();
        const T distance = qxMinSquaredDistance::CalculateToGeometry(start, contour);
        // The distances are squared, so eps bounds the difference of squares here, but plain
        // coordinates in the step below.
        const bool isTie = std::abs(distance - shortest) <= eps;
        if (isTie) {
            const auto step = start - (*best)->GetStartPoint();
            // Among equally near starts, one further in or higher up takes over. With the best at
            // (3, 1), both (2, 1) and (3, 4) replace it while (4, 0) doesn't, which makes the
            // choice independent of rounding in the distances.
            if (step.x >= -eps && step.y <= eps) continue;
        } else if (distance > shortest) {
            continue;
        }
        best = i;
        shortest = distance;
    }
    RotateContourStart<T>(profile, best);
    return true;
}

// The templates are defined in a source file, so one used elsewhere has to be listed here for both
// types, or linking fails.
#define QX_PROFILE_COMPOSITION(T)                                                                            \
    template bool ComposeProfile(qx2dContour<T>&, const qx2dContour<T>&, T);                                 \
    template Contours<T> SplitIntoPieces(const qx2dContour<T>&, T);                                          \
    template bool AddToCompositeProfile(qx2dContour<T>&, qx2dContour<T>&, T);                                \
    template Contours<T> UniteLoops(const Contours<T>&, T);                                                  \
    template void RefitProfileArcs(qx2dContour<T>&, T);                                                      \
    template bool RotateToStartNearest(qx2dContour<T>&, const qx2dContour<T>&);
QX_PROFILE_COMPOSITION(float)
QX_PROFILE_COMPOSITION(double)

} // namespace cadcam::qxRevolvedProfileComposition
