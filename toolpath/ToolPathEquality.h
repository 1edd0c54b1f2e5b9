#pragma once
#include "toolpath/qxToolPath.h"

// Comparisons of toolpaths move by move: each move of one with the move in the same place of the other.
namespace cadcam {

// Moves agree when they are nearer than the tolerance and their axes at a smaller angle than the cosine's.
struct qxPoseTolerances {
    double position, minCosine;
};

// Whatever the attributes, markers and reports.
bool EqualWithinTolerances(const qxTPSectionFit&, const qxTPSectionFit&, const qxPoseTolerances&);
bool EqualWithinTolerances(const qxTPSection&, const qxTPSection&, const qxPoseTolerances&);
bool EqualWithinTolerances(const qxToolPath&, const qxToolPath&, const qxPoseTolerances&);

// Where differing moves are marked, and how many of them at most; below 1 means all.
struct qxMoveMarking {
    qxGenericMarkersMap& markers;
    std::int32_t maxMoves;
    std::int32_t markedMoves = 0; // counted only towards a limit

    bool IsFull() const { return maxMoves > 0 && markedMoves >= maxMoves; }
};

// Mark the moves of the first that don't agree, and return whether all do. Where the numbers of moves or
// containers differ, nothing below is compared.
bool MarkDifferingMoves(const qxTPSectionFit&, const qxTPSectionFit&, const qxPoseTolerances&,
                        qxMoveMarking&);
bool MarkDifferingMoves(const qxTPSlice&, const qxTPSlice&, const qxPoseTolerances&, qxMoveMarking&);
bool MarkDifferingMoves(qxToolPath&, const qxToolPath&, const qxPoseTolerances&, std::int32_t maxMoves);

} // namespace cadcam
