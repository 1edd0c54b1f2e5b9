#pragma once
#include "misc/src/qxUpdateHandler.h"
#include "toolpath/qxToolPath.h"

namespace cadcam {

// A contour of a toolpath with a list of its moves that can be turned, reversed and extended. Only the moves
// themselves are shared with the toolpath.
class qxTPIndexedContour : public qxTPContour {
public:
    qxTPIndexedContour() { GetChildren().push_back(misc::MakeAuto<qxTPPolyLineFit>()); }
    // The contour is closed when it ends at the entry move. An open one gets that in front of its own.
    qxTPIndexedContour(const qxTPSection& contour, std::uint64_t sectionIndex, const qxCNCMovePtr& entry);
    qxTPIndexedContour(const qxTPIndexedContour&) = delete;
    qxTPIndexedContour& operator=(const qxTPIndexedContour&) = delete;

    std::uint64_t GetSectionIndex() const { return mSectionIndex; } // in the toolpath, links included
    bool IsClosed() const { return mIsClosed; }
    std::uint32_t GetRotation() const { return mRotation; } // how many moves went from the front to the end
    std::uint32_t GetMovesCount() const { return std::uint32_t(GetFit().GetMoves().size()); }

    // Open contours can't be turned.
    void RotateContour(std::int32_t movesCount);
    void UndoContourRotation() { RotateContour(std::int32_t(GetMovesCount() - mRotation)); }
    void ReverseContour();

    void RemoveFirstMove();
    void RemoveLastMove();

private:
    qxTPSectionFit& GetFit() const { return *GetChildren().front(); }

    std::uint64_t mSectionIndex = 0;
    std::uint32_t mRotation = 0;
    bool mIsClosed = false;
    bool mIsReversedLoop = false; // reversed while turned
};
using qxIndexedContours = std::list<qxTPIndexedContour>;

// Those with moves, in the order of the toolpath. Each is entered where the last link before it ends.
qxIndexedContours BuildIndexedContours(const qxToolPath&,
                                       const misc::qxAutoPointer<interact::qxUpdateHandlerInterface>&);

// Turns the reference so that it begins with its segment nearest to the start of the contour. Does nothing
// unless both are closed.
void AlignClosedContourStart(const qxTPIndexedContour& contour, qxTPIndexedContour& reference);

} // namespace cadcam
