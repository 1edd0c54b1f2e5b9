/*
 * Finds the moves of a toolpath or section that differ from a reference and collects markers for
 * them in maps keyed by move. The marking functions share one walk over the differences and vary
 * in what they do with a move: update the move itself or append a marker to the map. Comparing two
 * toolpaths marks both, either with updates of marked moves or by two comparisons in parallel
 * whose results are merged.
 */
#include "toolpath/DifferenceMarking.h"

#include "misc/src/qxOmpForEach.h"
#include "toolpath/qxMoveVisitors.h"
#include "toolpath/qxUpdateMarkedMoveVisitor.h"

#include <array>

namespace cadcam {
namespace {

// Hands each differing move and its difference to the function.
template<class Moves, class Mark>
void ForEachDifference(const Moves& examined, const Moves& reference, const qxPathTolerances& tolerances,
                       const qxUpdateHandlerPtr& handler, std::int32_t maxDifferences, Mark mark) {
    const qxPolyLineDifferences differences =
        qxPolyLineSnakeCompare::FindDifferences(examined, reference, tolerances, handler, maxDifferences);
    auto position = examined.begin();
    std::uint64_t index = 0;
    for (const qxPolyLineDifference& difference : differences) {
        CheckAbort(handler);
        // The moves are reached by stepping forward, so the differences have to come in ascending
        // order of moveIndex. For indexes 2 and 5 the position advances by 2 and then by 3; the
        // same index twice hands over the same move twice.
        for (; index < difference.moveIndex; ++index) ++position;
        mark(*position, difference.type);
    }
}

// The first move stands for the whole toolpath; an empty one counts as unmarked.
bool StartsWithMarkedMove(const qxToolPath& toolPath) {
    const auto first = toolPath.begin();
    return first != toolPath.end() && GetTypeOfMove(**first) == qxMoveTypeVisitor::MarkedFiveAxis;
}

} // namespace

qxMoveGenericMarkerPtr MakeMarkerOfType(qxDifferenceType type) {
    if (type == qxPositionDiffers) return MakeMarker<qxToolPathDifferentPositionMarker>();
    if (type == qxOrientationDiffers) return MakeMarker<qxToolPathDifferentOrientationMarker>();
    throw misc::qxException(0, "Invalid difference type.");
}

// A move marked in both maps ends up with the target's markers first and those of the source
// behind them. The source stays as it is.
void AppendMarkers(qxGenericMarkersMap& target, const qxGenericMarkersMap& source,
                   const qxUpdateHandlerPtr& handler) {
    for (const auto& [key, markers] : source) {
        CheckAbort(handler);
        qxGenericMarkers& list = target[key];
        list.insert(list.end(), markers.begin(), markers.end());
    }
}

void MarkDifferences(const qxToolPath& examined, const qxToolPath& reference,
                     const qxPathTolerances& tolerances, qxGenericMarkersMap& markers,
                     const qxUpdateHandlerPtr& handler, std::int32_t maxDifferences, bool updateMarkedMoves) {
    ForEachDifference(examined, reference, tolerances, handler, maxDifferences,
                      [&](const qxCNCMovePtr& move, qxDifferenceType type) {
                          // Made anew for each difference, as it carries the type and tells
                          // whether this move took the update. A move that was not updated gets an
                          // entry in the map instead.
                          qxUpdateMarkedMoveVisitor visitor(type);
                          if (updateMarkedMoves) move->AcceptVisitor(visitor);
                          if (!visitor.IsUpdated()) AppendDifferenceMarker(markers, move);
                      });
}

template<class Marker>
void MarkDifferencesOfType(const qxToolPath& examined, const qxToolPath& reference,
                           const qxPathTolerances& tolerances, qxGenericMarkersMap& markers,
                           const qxUpdateHandlerPtr& handler, std::int32_t maxDifferences) {
    ForEachDifference(
        examined, reference, tolerances, handler, maxDifferences,
        [&](const qxCNCMovePtr& move, qxDifferenceType) { markers[{move}].push_back(MakeMarker<Marker>()); });
}
// The template is defined in this file, so other files can link just the marker types instantiated
// here. A further type needs a further line.
template void MarkDifferencesOfType<qxToolPathDifferentPositionMarker>(const qxToolPath&, const qxToolPath&,
                                                                       const qxPathTolerances&,
                                                                       qxGenericMarkersMap&,
                                                                       const qxUpdateHandlerPtr&,
                                                                       std::int32_t);
template void
MarkDifferencesOfType<qxToolPathDifferentOrientationMarker>(const qxToolPath&, const qxToolPath&,
                                                            const qxPathTolerances&, qxGenericMarkersMap&,
                                                            const qxUpdateHandlerPtr&, std::int32_t);

// The kind of difference is dropped: position and orientation yield the same marker.
void MarkVisualDifferences(const qxTPSection& examined, const qxTPSection& reference,
                           const qxPathTolerances& tolerances, qxGenericMarkersMap& markers,
                           const qxUpdateHandlerPtr& handler, std::int32_t maxDifferences) {
    ForEachDifference(examined, reference, tolerances, handler, maxDifferences,
                      [&](const qxCNCMovePtr& move, qxDifferenceType) {
                          markers[{move}].push_back(MakeMarker<qxToolPathVisualDifferenceMarker>());
                      });
}

void qxDifferenceTypeTPCompareMark::MarkDifferences(qxToolPath& first, qxToolPath& second,
                                                    const qxPathTolerances& tolerances,
                                                    qxGenericMarkersMap& firstMarkers,
                                                    qxGenericMarkersMap& secondMarkers,
                                                    const qxUpdateHandlerPtr& handler,
                                                    std::int32_t maxDifferences) {
    if (StartsWithMarkedMove(first) && StartsWithMarkedMove(second)) {
        MarkDifferencesBothWays(first, second, tolerances, firstMarkers, secondMarkers, handler,
                                maxDifferences, true);
        return;
    }
    // The first comparison looks at positions alone, the second finds all that differs.
    const qxPathTolerances positionsOnly{tolerances.position, tolerances.position, 0};
    // Index 0 belongs to the first toolpath and index 1 to the second.
    std::array<qxGenericMarkersMap, 2> positions, all; // of both toolpaths
    // Here i picks the comparison. The two may run at the same time because each writes to its own
    // pair of maps; each also gets the whole maxDifferences.
    qxOmpForEach({}, 0, 2, [&](std::int32_t i) {
        if (i == 0)
            MarkDifferencesOfTypeBothWays<qxToolPathDifferentPositionMarker>(
                first, second, positionsOnly, positions[0], positions[1], handler, maxDifferences);
        else
            MarkDifferencesOfTypeBothWays<qxToolPathDifferentOrientationMarker>(
                first, second, tolerances, all[0], all[1], handler, maxDifferences);
    });
    qxGenericMarkersMap* const targets[] = {&firstMarkers, &secondMarkers};
    // Here i picks the toolpath, and both comparisons must have finished. The caller has to pass
    // two different maps, as they may be filled at the same time.
    qxOmpForEach({}, 0, 2, [&](std::int32_t i) {
        // If positions has move 3 and all has moves 3 and 7, merging brings over 7 alone: 3 keeps
        // its position marker and 7 gets the orientation marker.
        positions[i].merge(all[i]); // a move that lies elsewhere keeps that marker alone
        AppendMarkers(*targets[i], positions[i], handler);
    });
}

} // namespace cadcam
