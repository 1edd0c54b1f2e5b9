/*
 * Lists the moves of a toolpath with their numbers and finds them again by position. The
 * constructor files the moves under small cells of space and sorts these entries by cell and then
 * by place in the toolpath, so a search reads one short stretch for each cell near the point.
 * StopFinding takes a move out of later searches by linking its entry to the next one. Searches
 * shorten these links as they follow them, so even the const FindMoveAt changes mNext.
 */
#include "toolpath/qxMovePositionIndex.h"

#include "toolpath/qxSectionFitInfoGetter.h"
#include "toolpath/qxSectionInfoGetter.h"

#include <algorithm>
#include <numeric>

namespace cadcam {
namespace {

using Point = qxTPoint3d<double>;
constexpr double Tolerance = qxMovePositionIndex::Tolerance;

bool IsNumber(const Point& p) {
    return !std::isnan(p.x) && !std::isnan(p.y) && !std::isnan(p.z);
}

// Far larger than the tolerance, so that most points have one cell to search, and far smaller than a move.
double GetCellNumber(double coordinate) {
    constexpr double cellsPerUnit = 1e6, farthest = 1e12; // what lies beyond shares a cell
    return std::floor(std::clamp(coordinate, -farthest, farthest) * cellsPerUnit);
}

using Position = qxMovePositionIndex::Moves::iterator;

// A comparison with a tolerance isn't transitive and can't be given to std::sort. So the range is
// sorted exactly, cut where neighbours are more than the tolerance apart, and each piece is sorted
// by the next coordinate. With x of 0, 0.8e-12 and 1.6e-12 all three stay in one piece.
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
        if (IsNumber(mMoves[i].position)) mEntries.emplace_back(GetCell(mMoves[i].position), i);
    std::sort(mEntries.begin(), mEntries.end());
    // Moves whose position isn't a number have no entry. They keep the count of entries here,
    // which StopFinding takes as nothing to do.
    mEntryOfMove.assign(mMoves.size(), mEntries.size());
    for (std::size_t i = 0; i < mEntries.size(); ++i) mEntryOfMove[mEntries[i].second] = i;
    // One more than the entries, so that the link of a stopped last entry has a place to lead to,
    // where PassOverStopped ends.
    mNext.resize(mEntries.size() + 1);
    std::iota(mNext.begin(), mNext.end(), std::size_t(0));
}

// Halves the way for the next time.
std::size_t qxMovePositionIndex::PassOverStopped(std::size_t entry) const {
    while (mNext[entry] != entry) entry = mNext[entry] = mNext[mNext[entry]];
    return entry;
}

auto qxMovePositionIndex::GetCell(const Point& p) -> Cell {
    return {GetCellNumber(p.x), GetCellNumber(p.y), GetCellNumber(p.z)};
}

void qxMovePositionIndex::AddSection(const qxTPSection& section, std::uint64_t& moveNumber) {
    const qxSectionInfo info = GetSectionInfo(section);
    for (const auto& fit : section.GetChildren()) {
        // Moves of a polyline are numbered one by one, those of another fit share a number: a
        // polyline of two moves and then a helix of three give 1, 2, 3, 3, 3.
        const bool isPolyLine = IsPolylineFit(*fit);
        if (!isPolyLine) ++moveNumber;
        for (const qxCNCMovePtr& move : *fit) {
            if (isPolyLine) ++moveNumber;
            mMoves.push_back({move->GetPosition(), moveNumber, info.isLink, info.linkType, section, move});
        }
    }
}

const qxIndexedMove*
qxMovePositionIndex::FindMoveAt(const Point& position,
                                const std::function<bool(const qxIndexedMove&)>& isWanted) const {
    if (!IsNumber(position)) return nullptr;
    const Point tolerance(Tolerance, Tolerance, Tolerance);
    // The tolerance can reach over the border of a cell. Around x = 2.5 it spans the cells 2499999
    // and 2500000, so both are searched.
    const Cell low = GetCell(position - tolerance), high = GetCell(position + tolerance);
    std::size_t first = mMoves.size();
    const auto searchCell = [&](const Cell& cell) {
        const auto start = std::lower_bound(mEntries.begin(), mEntries.end(), Entry(cell, 0));
        for (std::size_t i = PassOverStopped(std::size_t(start - mEntries.begin())); i < mEntries.size();
             i = PassOverStopped(i + 1)) {
            const auto& [entryCell, number] = mEntries[i];
            // Within a cell the entries go up by move number, so from here on none can come before
            // a match already found.
            if (entryCell != cell || number >= first) return;
            if (mMoves[number].position.IsEqualTol(position, Tolerance) && isWanted(mMoves[number]))
                first = number;
        }
    };
    for (int corner = 0; corner < 8; ++corner) {
        Cell cell = low;
        bool isNew = true;
        for (int c = 0; c < 3; ++c)
            if (corner >> c & 1) {
                cell[c] = high[c];
                // Where low and high agree, taking high gives a cell that another corner covers
                // already.
                isNew = isNew && low[c] != high[c];
            }
        if (isNew) searchCell(cell);
    }
    return first < mMoves.size() ? &mMoves[first] : nullptr;
}

void qxMovePositionIndex::StopFinding(const qxIndexedMove& move) {
    // The number comes from the address, so the move has to be the index's own element and not a
    // copy.
    const std::size_t entry = mEntryOfMove[std::size_t(&move - mMoves.data())];
    if (entry < mEntries.size()) mNext[entry] = entry + 1;
}

void qxMovePositionIndex::SortByPosition(Moves& moves) {
    // NaN would break the order that std::sort needs, so these moves are set apart first.
    const Position end = std::stable_partition(
        moves.begin(), moves.end(), [](const qxIndexedMove* move) { return IsNumber(move->position); });
    SortByCoordinates(moves.begin(), end, 0);
}

// Being the same isn't transitive here: with a tolerance of 1, x of 0 and 0.8 are the same, as are
// 0.8 and 1.6, but 0 comes before 1.6. So this can't serve as the order of a std::sort.
bool PositionLess(double tolerance, const Point& a, const Point& b) {
    for (const auto coordinate : {&Point::x, &Point::y})
        if (std::abs(a.*coordinate - b.*coordinate) > tolerance) return a.*coordinate < b.*coordinate;
    return a.z < b.z - tolerance;
}

} // namespace cadcam
