#pragma once
#include "toolpath/qxToolPath.h"

#include <array>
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
    Moves FindMovesAt(const qxTPoint3d<double>&) const;                   // in the same order

    // By x, then y, then z, then as they were. Coordinates that go on from one to the next within the
    // tolerance count as one. What isn't a number comes last.
    static void SortByPosition(Moves&);

private:
    using Cell = std::array<double, 3>;
    void AddSection(const qxTPSection&, std::uint64_t& moveNumber);

    std::vector<qxIndexedMove> mMoves;
    std::vector<std::pair<Cell, std::size_t>> mCells; // sorted, with the numbers of the moves in them
};

// Whether a comes before b when coordinates up to the tolerance apart are the same.
bool PositionLess(double tolerance, const qxTPoint3d<double>& a, const qxTPoint3d<double>& b);

} // namespace cadcam
