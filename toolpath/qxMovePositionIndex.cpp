#include "toolpath/qxMovePositionIndex.h"

#include "toolpath/qxSectionFitInfoGetter.h"
#include "toolpath/qxSectionInfoGetter.h"

#include <algorithm>

namespace cadcam {
namespace {

using Point = qxTPoint3d<double>;
constexpr double Tolerance = qxMovePositionIndex::Tolerance;

bool IsNumber(const Point& p) {
    return !std::isnan(p.x) && !std::isnan(p.y) && !std::isnan(p.z);
}

// Far larger than the tolerance, so that most points have one cell to search, and far smaller than a move.
double GetCell(double coordinate) {
    constexpr double cellsPerUnit = 1e6, farthest = 1e12; // what lies beyond shares a cell
    return std::floor(std::clamp(coordinate, -farthest, farthest) * cellsPerUnit);
}

using Position = qxMovePositionIndex::Moves::iterator;

void SortByCoordinates(Position first, Position last, std::size_t coordinate) {
    if (coordinate == 3) {
        std::sort(first, last, std::less<>()); // they lie in one array
        return;
    }
    const auto valueOf = [coordinate](const qxIndexedMove* move) { return move->position[coordinate]; };
    std::sort(first, last, [&](const auto* a, const auto* b) { return valueOf(a) < valueOf(b); });
    while (first != last) {
        const auto isGap = [&](const auto* a, const auto* b) { return valueOf(b) - valueOf(a) > Tolerance; };
        Position end = std::adjacent_find(first, last, isGap);
        if (end != last) ++end;
        SortByCoordinates(first, end, coordinate + 1);
        first = end;
    }
}

} // namespace

qxMovePositionIndex::qxMovePositionIndex(const qxToolPath& toolPath) {
    std::uint64_t moveNumber = 0;
    for (const qxTPSection* section : ListSections(toolPath)) AddSection(*section, moveNumber);
    for (std::size_t i = 0; i < mMoves.size(); ++i)
        if (const Point& p = mMoves[i].position; IsNumber(p))
            mCells.push_back({{GetCell(p.x), GetCell(p.y), GetCell(p.z)}, i});
    std::sort(mCells.begin(), mCells.end());
}

void qxMovePositionIndex::AddSection(const qxTPSection& section, std::uint64_t& moveNumber) {
    const qxSectionInfo info = GetSectionInfo(section);
    for (const auto& fit : section.GetChildren()) {
        const bool isPolyLine = IsPolylineFit(*fit);
        if (!isPolyLine) ++moveNumber;
        for (const qxCNCMovePtr& move : *fit) {
            if (isPolyLine) ++moveNumber;
            mMoves.push_back({move->GetPosition(), moveNumber, info.isLink, info.linkType, section, move});
        }
    }
}

auto qxMovePositionIndex::FindMovesAt(const Point& position) const -> Moves {
    Moves found;
    if (!IsNumber(position)) return found;
    const auto cellAt = [&](double offset) {
        return Cell{GetCell(position.x + offset), GetCell(position.y + offset), GetCell(position.z + offset)};
    };
    const Cell low = cellAt(-Tolerance), high = cellAt(Tolerance);
    const auto searchCell = [&](const Cell& cell) {
        auto entry = std::lower_bound(mCells.begin(), mCells.end(), std::pair(cell, std::size_t(0)));
        for (; entry != mCells.end() && entry->first == cell; ++entry)
            if (const qxIndexedMove& move = mMoves[entry->second];
                move.position.IsEqualTol(position, Tolerance))
                found.push_back(&move);
    };
    for (int corner = 0; corner < 8; ++corner) {
        Cell cell = low;
        bool isNew = true;
        for (int c = 0; c < 3; ++c)
            if (corner >> c & 1) {
                cell[c] = high[c];
                isNew = isNew && low[c] != high[c];
            }
        if (isNew) searchCell(cell);
    }
    std::sort(found.begin(), found.end(), std::less<>());
    return found;
}

void qxMovePositionIndex::SortByPosition(Moves& moves) {
    const Position end = std::stable_partition(
        moves.begin(), moves.end(), [](const qxIndexedMove* move) { return IsNumber(move->position); });
    SortByCoordinates(moves.begin(), end, 0);
}

bool PositionLess(double tolerance, const Point& a, const Point& b) {
    for (const auto coordinate : {&Point::x, &Point::y})
        if (std::abs(a.*coordinate - b.*coordinate) > tolerance) return a.*coordinate < b.*coordinate;
    return a.z < b.z - tolerance;
}

} // namespace cadcam
