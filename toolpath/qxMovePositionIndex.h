#pragma once
#include "toolpath/qxToolPath.h"

#include <array>
#include <functional>
#include <vector>

namespace cadcam {

struct qxIndexedMove {
    qxTPoint3d<double> position;
    std::uint64_t moveNumber; // from 1 on; all moves on one helix have the same
    bool isLink;
    std::uint32_t linkType; // 0 for a contour
    const qxTPAttributes& attributes;
    const qxCNCMovePtr& move;
};

// Finds the moves of a toolpath by where they are, up to rounding. The toolpath has to outlive the index and
// stay as it is.
class qxMovePositionIndex {
public:
    using Moves = std::vector<const qxIndexedMove*>;
    static constexpr double Tolerance = 1e-12; // for each coordinate

    explicit qxMovePositionIndex(const qxToolPath&);
    const std::vector<qxIndexedMove>& GetMoves() const { return mMoves; } // in the order of the toolpath
    // The first move there that is wanted, in the same order; null when there is none.
    const qxIndexedMove* FindMoveAt(const qxTPoint3d<double>&,
                                    const std::function<bool(const qxIndexedMove&)>& isWanted) const;
    void StopFinding(const qxIndexedMove&);

    // By x, then y, then z, then as they were. Coordinates that go on from one to the next within the
    // tolerance count as one. What isn't a number comes last.
    static void SortByPosition(Moves&);

private:
    using Cell = std::array<double, 3>;
    using Entry = std::pair<Cell, std::size_t>; // with the number of a move in the cell
    static Cell GetCell(const qxTPoint3d<double>&);
    void AddSection(const qxTPSection&, std::uint64_t& moveNumber);
    std::size_t PassOverStopped(std::size_t entry) const;

    std::vector<qxIndexedMove> mMoves;
    std::vector<Entry> mEntries; // sorted
    std::vector<std::size_t> mEntryOfMove;
    mutable std::vector<std::size_t> mNext; // each entry itself, or a later one for those that aren't found
};

// Whether a comes before b when coordinates up to the tolerance apart are the same.
bool PositionLess(double tolerance, const qxTPoint3d<double>& a, const qxTPoint3d<double>& b);

} // namespace cadcam
