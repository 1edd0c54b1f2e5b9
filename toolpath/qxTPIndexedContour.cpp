/*
 * Gives each contour of a toolpath its own move list, so that its start and direction can change
 * without reordering the toolpath. BuildIndexedContours walks the sections and remembers where the
 * last link ended, which decides in the constructor whether a contour is closed.
 * AlignClosedContourStart then turns one closed loop to begin near the start of another.
 */
#include "toolpath/qxTPIndexedContour.h"

#include "geometry/contour/qxMinSquaredDistance.h"
#include "toolpath/qxRealComparePolyLines.h"
#include "toolpath/qxSectionInfoGetter.h"

namespace cadcam {

using Point = qxTPoint3d<double>;

qxTPIndexedContour::qxTPIndexedContour(const qxTPSection& contour, std::uint64_t sectionIndex,
                                       const qxCNCMovePtr& entry)
    : qxTPContour(contour), mSectionIndex(sectionIndex) {
    const auto fit = misc::MakeAuto<qxTPPolyLineFit>();
    for (const qxCNCMovePtr& move : contour) fit->AddMove(move);
    // Needs at least one move in the section; BuildIndexedContours skips empty ones.
    const Point& end = fit->GetMoves().back()->GetPosition();
    mIsClosed = end.IsWithinDistance(entry->GetPosition(), qxTraits<double>::Eps);
    if (!mIsClosed) fit->AddMoveAtFront(entry);
    GetChildren().push_back(fit);
}

void qxTPIndexedContour::RotateContour(std::int32_t movesCount) {
    const std::uint32_t count = GetMovesCount();
    if (!mIsClosed || movesCount < 1 || count == 0) return;
    const std::uint32_t steps = std::uint32_t(movesCount) % count;
    for (std::uint32_t i = 0; i < steps; ++i) {
        // The front move is appended before it is removed, so it stays in the list throughout.
        // With 5 moves and a rotation of 3, undoing passes 2, and (3 + 2) % 5 is 0 again.
        GetFit().AddMove(GetFit().GetMoves().front());
        RemoveFirstMove();
    }
    mRotation = (mRotation + steps) % count;
}

// Without a turn the last move becomes the first one. A turned loop keeps it last: that is how it reads once
// the turn has been undone.
void qxTPIndexedContour::ReverseContour() {
    const auto reversed = misc::MakeAuto<qxTPPolyLineFit>();
    for (const qxCNCMovePtr& move : GetFit()) reversed->AddMoveAtFront(move);
    GetChildren().front() = reversed;
    if (mRotation == 0 && !mIsReversedLoop) return;
    // Example: 0 1 2 3 4 turned by 2 is 2 3 4 0 1, reversed 1 0 4 3 2. The rotation becomes 5 - 1
    // - 2 = 2, and undoing it gives 3 2 1 0 4, with 4 still last.
    mRotation = GetMovesCount() - 1 - mRotation;
    mIsReversedLoop = !mIsReversedLoop;
}

void qxTPIndexedContour::RemoveFirstMove() {
    const auto begin = GetFit().begin(), end = GetFit().end();
    if (begin != end) GetFit().EraseMoves(begin, std::next(begin));
}

void qxTPIndexedContour::RemoveLastMove() {
    const auto begin = GetFit().begin(), end = GetFit().end();
    if (begin != end) GetFit().EraseMoves(std::prev(end), end);
}

qxIndexedContours
BuildIndexedContours(const qxToolPath& toolPath,
                     const misc::qxAutoPointer<interact::qxUpdateHandlerInterface>& handler) {
    if (toolPath.begin() == toolPath.end()) misc::ThrowNullPointer();
    qxIndexedContours contours;
    // A contour before the first link has the first move of the path as its entry.
    qxCNCMovePtr entry = *toolPath.begin();
    std::uint64_t index = 0;
    for (const qxTPSection* section : ListSections(toolPath)) {
        CheckAbort(handler);
        const bool isLink = GetSectionInfo(*section).isLink;
        if (section->begin() != section->end()) {
            if (isLink)
                entry = *std::prev(section->end());
            else
                contours.emplace_back(*section, index, entry);
        }
        // Empty sections count too, so that the index matches the position in ListSections.
        ++index;
    }
    return contours;
}

void AlignClosedContourStart(const qxTPIndexedContour& contour, qxTPIndexedContour& reference) {
    if (!contour.IsClosed() || !reference.IsClosed()) return;
    const Point& start = (*contour.begin())->GetPosition();
    double nearest = qxTraits<double>::Huge;
    std::int32_t nearestIndex = 0, index = 0;
    for (auto move = reference.begin(); move != reference.end(); ++index) {
        const Point& a = (*move)->GetPosition();
        // Steps on to the next move; after the last one the segment closes the loop back to the
        // first. Index i thus names the segment from move i, and turning by i puts its start in
        // front. Of equal distances the first wins.
        const Point& b = (++move == reference.end() ? *reference.begin() : *move)->GetPosition();
        const double distance = qxMinSquaredDistance::SquaredDistancePointToSegment(start, a, b);
        if (distance < nearest) {
            nearest = distance;
            nearestIndex = index;
        }
    }
    reference.RotateContour(nearestIndex);
}

} // namespace cadcam
