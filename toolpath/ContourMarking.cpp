/*
 * Compares two toolpaths contour by contour and adds markers for the moves that differ. Contours
 * are paired by rank and examined in both directions, and a pair that differs is tried again with
 * one contour reversed. The whole comparison is repeated with the lists in other orders, and the
 * result with the fewest marked moves wins. Contours are changed for a while on the way, so the
 * helpers put them back before they return.
 */
#include "toolpath/DifferenceMarking.h"
#include "toolpath/qxTPIndexedContour.h"

namespace cadcam {
namespace {

struct MarkersOfBoth {
    qxGenericMarkersMap first, second;
    std::size_t GetCount() const { return first.size() + second.size(); } // marked moves
};

class ContourComparison {
public:
    ContourComparison(double tolerance, const qxUpdateHandlerPtr& handler, std::int32_t maxMarkedMoves)
        : mTolerances{tolerance, tolerance, 0}, mHandler(handler), mMaxMarkedMoves(maxMarkedMoves) {}
    MarkersOfBoth CompareContourLists(qxIndexedContours& first, qxIndexedContours& second) const;

private:
    // The subtraction is signed, so a map with more moves than allowed gives a negative budget and
    // the loops that ask for more than 0 stop. With 100 allowed and 30 marked, 70 are left.
    std::int32_t GetBudget(const qxGenericMarkersMap& markers) const {
        return mMaxMarkedMoves - std::int32_t(markers.size());
    }
    void MarkContourAgainstReference(const qxTPIndexedContour& contour, qxTPIndexedContour& reference,
                                     qxGenericMarkersMap&, std::int32_t budget) const;
    MarkersOfBoth CompareContoursBothWays(qxTPIndexedContour& first, qxTPIndexedContour& second,
                                          const MarkersOfBoth& before) const;
    void MarkRemaining(qxIndexedContours::const_iterator first, qxIndexedContours::const_iterator last,
                       qxGenericMarkersMap&) const;

    const qxPathTolerances mTolerances;
    // A reference, so the caller's handler has to outlive the comparison.
    const qxUpdateHandlerPtr& mHandler;
    const std::int32_t mMaxMarkedMoves;
};

// A closed reference begins with the segment nearest to the start of the contour. As the contour may end
// farther along this segment, the reference runs on to its second move.
void ContourComparison::MarkContourAgainstReference(const qxTPIndexedContour& contour,
                                                    qxTPIndexedContour& reference,
                                                    qxGenericMarkersMap& markers, std::int32_t budget) const {
    AlignClosedContourStart(contour, reference);
    const int overlap = reference.IsClosed() ? 2 : 0;
    for (auto [i, move] = std::pair(0, reference.begin()); i < overlap; ++i, ++move) reference.AddMove(*move);
    MarkVisualDifferences(contour, reference, mTolerances, markers, mHandler, budget);
    // The added moves sit at the end and have to go before the rotation is taken back. The same
    // contour is examined itself in the other direction, so it must be left as it was.
    for (int i = 0; i < overlap; ++i) reference.RemoveLastMove();
    reference.UndoContourRotation();
}

MarkersOfBoth ContourComparison::CompareContoursBothWays(qxTPIndexedContour& first,
                                                         qxTPIndexedContour& second,
                                                         const MarkersOfBoth& before) const {
    MarkersOfBoth markers;
    MarkContourAgainstReference(first, second, markers.first, GetBudget(before.first));
    MarkContourAgainstReference(second, first, markers.second, GetBudget(before.second));
    return markers;
}

// A tie keeps what was there, so the order tried first wins among equals.
void KeepFewerMarkers(MarkersOfBoth& markers, MarkersOfBoth&& candidate) {
    if (candidate.GetCount() < markers.GetCount()) markers = std::move(candidate);
}

// Each contour with the one of the same rank, in both directions. Moves that have markers already get no
// more.
MarkersOfBoth ContourComparison::CompareContourLists(qxIndexedContours& first,
                                                     qxIndexedContours& second) const {
    MarkersOfBoth markers;
    auto a = first.begin(), b = second.begin();
    for (; a != first.end() && b != second.end() && GetBudget(markers.first) > 0 &&
           GetBudget(markers.second) > 0;
         ++a, ++b) {
        MarkersOfBoth found = CompareContoursBothWays(*a, *b, markers);
        if (found.GetCount() > 0) {
            b->ReverseContour();
            KeepFewerMarkers(found, CompareContoursBothWays(*a, *b, markers));
            // The caller compares the same lists again in other orders, so the direction has to be
            // restored.
            b->ReverseContour();
        }
        markers.first.merge(found.first);
        markers.second.merge(found.second);
    }
    MarkRemaining(a, first.end(), markers.first);
    MarkRemaining(b, second.end(), markers.second);
    return markers;
}

void ContourComparison::MarkRemaining(qxIndexedContours::const_iterator first,
                                      qxIndexedContours::const_iterator last,
                                      qxGenericMarkersMap& markers) const {
    const qxTPIndexedContour nothing;
    for (; first != last && GetBudget(markers) > 0; ++first) {
        // MarkVisualDifferences appends to a move's list, so with the shared map a move marked
        // earlier would get a second marker. Merging a separate map leaves the earlier list alone.
        qxGenericMarkersMap found;
        MarkVisualDifferences(*first, nothing, mTolerances, found, mHandler, GetBudget(markers));
        markers.merge(found);
    }
}

} // namespace

void MarkVisualDifferencesByContours(const qxToolPath& first, const qxToolPath& second, double tolerance,
                                     qxGenericMarkersMap& firstMarkers, qxGenericMarkersMap& secondMarkers,
                                     const qxUpdateHandlerPtr& handler, std::int32_t maxMarkedMoves) {
    const ContourComparison comparison(tolerance, handler, maxMarkedMoves);
    qxIndexedContours a = BuildIndexedContours(first, handler), b = BuildIndexedContours(second, handler);
    MarkersOfBoth markers = comparison.CompareContourLists(a, b);
    // Turning a, then b, then a again goes through the remaining orders: a reversed, both
    // reversed, b reversed. Both reversed is not the same as none if the lengths differ: 3 and 2
    // contours pair as 1-1 and 2-2 at first, but as 3-2 and 2-1 with both reversed, and another
    // contour is left over.
    for (qxIndexedContours* const reversed : {&a, &b, &a}) {
        if (markers.GetCount() == 0) break;
        reversed->reverse();
        KeepFewerMarkers(markers, comparison.CompareContourLists(a, b));
    }
    // Added to what the caller's maps hold already; those older markers do not count against
    // maxMarkedMoves.
    AppendMarkers(firstMarkers, markers.first, handler);
    AppendMarkers(secondMarkers, markers.second, handler);
}

} // namespace cadcam
