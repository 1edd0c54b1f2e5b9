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
        for (; index < difference.moveIndex; ++index) ++position;
        mark(*position, difference.type);
    }
}

bool StartsWithMarkedMove(const qxToolPath& toolPath) {
    const auto first = toolPath.begin();
    return first != toolPath.end() && GetTypeOfMove(**first) == qxMoveTypeVisitor::MarkedFiveAxis;
}

void MarkInMoves(const qxToolPath& examined, const qxToolPath& reference, const qxPathTolerances& tolerances,
                 qxGenericMarkersMap& markers, const qxUpdateHandlerPtr& handler,
                 std::int32_t maxDifferences) {
    ForEachDifference(examined, reference, tolerances, handler, maxDifferences,
                      [&](const qxCNCMovePtr& move, qxDifferenceType type) {
                          qxUpdateMarkedMoveVisitor visitor(type);
                          move->AcceptVisitor(visitor);
                          if (!visitor.IsUpdated()) AppendDifferenceMarker(markers, move);
                      });
}

// What one comparison finds in both toolpaths, all marked as of one type.
using MarkersOfBoth = std::array<qxGenericMarkersMap, 2>;

MarkersOfBoth GetMarkersOfType(qxDifferenceType type, const qxToolPath& first, const qxToolPath& second,
                               const qxPathTolerances& tolerances, const qxUpdateHandlerPtr& handler,
                               std::int32_t maxDifferences) {
    MarkersOfBoth markers;
    const auto markInto = [&](qxGenericMarkersMap& map) {
        return [&map, type](const qxCNCMovePtr& move, qxDifferenceType) {
            map[{move}].push_back(MakeMarkerOfType(type));
        };
    };
    ForEachDifference(first, second, tolerances, handler, maxDifferences, markInto(markers[0]));
    ForEachDifference(second, first, tolerances, handler, maxDifferences, markInto(markers[1]));
    return markers;
}

} // namespace

qxMoveGenericMarkerPtr MakeMarkerOfType(qxDifferenceType type) {
    if (type == qxPositionDiffers) return MakeMarker<qxToolPathDifferentPositionMarker>();
    if (type == qxOrientationDiffers) return MakeMarker<qxToolPathDifferentOrientationMarker>();
    throw misc::qxException(0, "Invalid difference type.");
}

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
                     const qxUpdateHandlerPtr& handler, std::int32_t maxDifferences) {
    ForEachDifference(
        examined, reference, tolerances, handler, maxDifferences,
        [&](const qxCNCMovePtr& move, qxDifferenceType) { AppendDifferenceMarker(markers, move); });
}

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
        MarkInMoves(first, second, tolerances, firstMarkers, handler, maxDifferences);
        MarkInMoves(second, first, tolerances, secondMarkers, handler, maxDifferences);
        return;
    }
    // The first comparison looks at positions alone, the second finds all that differs.
    const qxPathTolerances positionsOnly{tolerances.position, tolerances.position, 0};
    MarkersOfBoth positions, all;
    qxOmpForEach({}, 0, 2, [&](std::int32_t i) {
        if (i == 0)
            positions =
                GetMarkersOfType(qxPositionDiffers, first, second, positionsOnly, handler, maxDifferences);
        else
            all = GetMarkersOfType(qxOrientationDiffers, first, second, tolerances, handler, maxDifferences);
    });
    qxGenericMarkersMap* const targets[] = {&firstMarkers, &secondMarkers};
    qxOmpForEach({}, 0, 2, [&](std::int32_t i) {
        positions[i].merge(all[i]); // a move that lies elsewhere keeps that marker alone
        AppendMarkers(*targets[i], positions[i], handler);
    });
}

} // namespace cadcam
