/*
 * Finds out which outline lies in which, and sorts outlines into polygons with their holes. The
 * nesting is held as a list of parents by index, in which an outline that nothing surrounds is its
 * own parent. From this list come the inclusion numbers, which count the outlines around each one,
 * and the groups, one for each root. The small overloads at the top let the same code serve
 * contours and polylines. With validation on, self-intersections, crossings and siblings that
 * share area end in an exception.
 */
#include "geometry/polygon/ContourNesting.h"

#include "geometry/contour/qx2dSelfIntersectionChecker.h"
#include "geometry/contour/qxScaleCalculator.h"
#include "geometry/polygon/Containment.h"
#include "geometry/polygon/PiecesInside.h"
#include "geometry/polygon/UnsignedArea.h"

#include <algorithm>
#include <numeric>

namespace cadcam::qx2dContourUtils {
namespace {

template<class Outline> auto CalculateAreas(const std::vector<Outline>& outlines) {
    std::vector<typename Outline::Scalar> areas;
    areas.reserve(outlines.size());
    for (const Outline& outline : outlines) areas.push_back(GetArea(outline));
    return areas;
}

template<class T> bool IsInside(const qx2dContour<T>& outer, const qx2dContour<T>& inner) {
    return IsContourInsideContour(outer, inner);
}
template<class T> bool IsInside(const qx2dPolyLine<T>& outer, const qx2dPolyLine<T>& inner) {
    return IsPolygonInsidePolygon(outer, inner);
}

template<class T>
bool HasPieces(const qx2dContour<T>& of, const qx2dContour<T>& in, qxPointLocation location) {
    return HasPieceWithLocation(of, in, location);
}
template<class T>
bool HasPieces(const qx2dPolyLine<T>& of, const qx2dPolyLine<T>& in, qxPointLocation location) {
    // Polylines are asked only one of two questions: every location other than qxInside is taken
    // as qxOutside.
    return location == qxInside ? IsSomeOfPolyLineSegmentsIn(of, in) : IsSomeOfPolyLineSegmentsOut(of, in);
}

template<class T> bool IsEmpty(const qx2dContour<T>& contour) {
    return contour.GetElements().empty();
}
template<class T> bool IsEmpty(const qx2dPolyLine<T>& polyLine) {
    return polyLine.GetPoints().empty();
}

// Boxes that leave room for what touches from within.
template<class Outline> auto GetBoxes(const std::vector<Outline>& outlines) {
    using T = typename Outline::Scalar;
    std::vector<qx2dBoundingBox<T>> boxes;
    boxes.reserve(outlines.size());
    for (const Outline& outline : outlines) {
        boxes.push_back(outline.GetBoundingBox());
        // The same margin as in the containment test, so that the quick look at the boxes doesn't
        // skip a pair which that test would accept.
        boxes.back().Inflate(10 * qxTraits<T>::Eps * (1 + qxScaleCalculator::Calculate<T>(outline)));
    }
    return boxes;
}

} // namespace

template<class Outline>
qxContourIndices CalculateParents(const std::vector<Outline>& outlines, bool validate) {
    if (validate)
        for (const Outline& outline : outlines)
            if (qx2dSelfIntersectionChecker::HasSelfIntersections(outline))
                throw misc::qxException(0, "Input polygon must not have selfintersections.");

    const auto areas = CalculateAreas(outlines);
    const auto boxes = GetBoxes(outlines);
    qxContourIndices parents(outlines.size());
    // Everything starts as its own parent, which marks it as a root until something around it is
    // found.
    std::iota(parents.begin(), parents.end(), 0);
    qxContourIndices byArea(parents);
    // Sorted by area, an outline can only be surrounded by one that comes later, so parents never
    // form a cycle. Among equal areas the input order stays, so of two identical outlines the
    // earlier becomes the child of the later.
    std::stable_sort(byArea.begin(), byArea.end(),
                     [&areas](std::uint64_t a, std::uint64_t b) { return areas[a] < areas[b]; });
    using Box = typename decltype(boxes)::value_type;
    for (auto inner = byArea.begin(); inner != byArea.end(); ++inner)
        for (auto outer = inner + 1; outer != byArea.end(); ++outer) {
            // Pairs whose boxes lie apart can neither nest nor cross, so they skip the costly
            // tests and the validation as well.
            if (!Box::IsOverlapping(boxes[*outer], boxes[*inner], 0)) continue;
            if (validate) ValidateOuterAndInner(outlines[*outer], outlines[*inner]);
            if (!IsInside(outlines[*outer], outlines[*inner])) continue;
            // The first hit is the smallest outline around this one, and so its direct parent.
            // With nested squares of areas 100, 4 and 25, the order is 1, 2, 0: square 1 gets
            // parent 2, square 2 gets parent 0, and square 0 stays a root.
            parents[*inner] = *outer;
            break;
        }
    return parents;
}

qxContourIndices InclusionNumbersFromParents(const qxContourIndices& parents) {
    qxContourIndices numbers(parents.size());
    // Climbs from each outline to its root and counts the steps. Parents 0, 0, 1 give the numbers
    // 0, 1, 2. Each chain has to end in an index that is its own parent, or the loop wouldn't
    // stop.
    for (std::uint64_t i = 0; i < parents.size(); ++i)
        for (std::uint64_t around = i; parents[around] != around; around = parents[around]) ++numbers[i];
    return numbers;
}

template<class Outline>
std::vector<std::vector<Outline>>
CreatePolygonsWithHoles(const std::vector<Outline>& outlines, std::uint64_t period,
                        std::vector<qxContourIndices>& inclusionNumbers, bool validate) {
    // With no outlines, the caller's inclusionNumbers stay as they were instead of being cleared.
    if (outlines.empty()) return {};
    qxContourIndices parents = CalculateParents(outlines, validate);
    if (validate) ValidateSiblingsDisjoint(outlines, parents);
    qxContourIndices numbers = InclusionNumbersFromParents(parents);
    // Changes parents and numbers together. The roots must be looked up after it, since the groups
    // follow the reduced nesting.
    ReduceNestingModulo(period, parents, numbers);

    std::vector<std::uint64_t> groupOfRoot(outlines.size());
    std::uint64_t count = 0;
    // Numbers the groups in the order in which their roots appear in the input. Entries of
    // outlines that aren't roots stay 0 and mean nothing, so groupOfRoot may only be read through
    // a root's index.
    for (std::uint64_t i = 0; i < outlines.size(); ++i)
        if (parents[i] == i) groupOfRoot[i] = count++;
    std::vector<std::vector<Outline>> groups(count);
    std::vector<qxContourIndices> numbersOfGroups(count);
    const qxContourIndices roots = GetRootIndices(parents);
    for (std::uint64_t i = 0; i < outlines.size(); ++i) {
        const std::uint64_t group = groupOfRoot[roots[i]];
        // Outlines keep their input order within a group, so the root needn't come first. Parents
        // 1, 1, 2 give one group of outlines 0 and 1, whose root is the second, and another of
        // outline 2. The numbers are filed in parallel, and tell which is which.
        groups[group].push_back(outlines[i]);
        numbersOfGroups[group].push_back(numbers[i]);
    }
    // Handed over only at the end, so an exception on the way leaves the caller's numbers alone.
    inclusionNumbers = std::move(numbersOfGroups);
    return groups;
}

template<class Outline> void ValidateOuterAndInner(const Outline& outer, const Outline& inner) {
    if (IsEmpty(outer) || IsEmpty(inner)) return;
    if (!outer.IsClosed()) throw misc::qxException(0, "Outer contour must be closed.");
    if (!inner.IsClosed()) throw misc::qxException(0, "Inner contour must be closed.");
    // Only pieces on both sides prove a crossing. Outlines that lie apart, nest or merely touch
    // have pieces on one side at most and pass.
    if (HasPieces(inner, outer, qxInside) && HasPieces(inner, outer, qxOutside))
        throw misc::qxException(0, "Contours must not have intersection.");
}

template<class Outline>
void ValidateSiblingsDisjoint(const std::vector<Outline>& outlines, const qxContourIndices& parents) {
    const auto boxes = GetBoxes(outlines);
    using Box = typename decltype(boxes)::value_type;
    // Only siblings are compared, since a child shares area with its parent by nature.
    for (const qxContourIndices& siblings : GetChildIndices(parents))
        for (auto first = siblings.begin(); first != siblings.end(); ++first)
            for (auto second = first + 1; second != siblings.end(); ++second)
                // Empty ones have no box, but are refused.
                if ((IsEmpty(outlines[*second]) || Box::IsOverlapping(boxes[*first], boxes[*second], 0)) &&
                    HasPieces(outlines[*first], outlines[*second], qxInside))
                    throw misc::qxException(0, "Contours must not have common area.");
}

// QX_OUTLINE makes the instances that other sources link to. CalculateAreas, GetBoxes and the
// overloads in the unnamed namespace are instantiated along with them.
#define QX_OUTLINE(Outline)                                                                                  \
    template qxContourIndices CalculateParents(const std::vector<Outline>&, bool);                           \
    template std::vector<std::vector<Outline>> CreatePolygonsWithHoles(                                      \
        const std::vector<Outline>&, std::uint64_t, std::vector<qxContourIndices>&, bool);                   \
    template void ValidateOuterAndInner(const Outline&, const Outline&);                                     \
    template void ValidateSiblingsDisjoint(const std::vector<Outline>&, const qxContourIndices&);
QX_OUTLINE(qx2dContour<float>)
QX_OUTLINE(qx2dContour<double>)
QX_OUTLINE(qx2dPolyLine<float>)
QX_OUTLINE(qx2dPolyLine<double>)

} // namespace cadcam::qx2dContourUtils
