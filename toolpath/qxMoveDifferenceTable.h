#pragma once
#include "misc/src/qxstring.h"

#include <map>
#include <set>

namespace cadcam {

struct qxMoveNumberPair {
    std::uint64_t number, formerNumber; // in the new toolpath and in the old one
    auto operator<=>(const qxMoveNumberPair&) const = default;
};
// Differences by their texts, with the moves where they occur.
using qxMoveDifferenceTable = std::map<misc::qxstring, std::set<qxMoveNumberPair>>;

// Each difference with its moves, "1000.0000->1200.0000:3-5(7);9;" for one. Former numbers stand in brackets
// where they differ, and runs of new ones are shortened.
misc::qxstring FormatDifferenceTable(const qxMoveDifferenceTable&);

} // namespace cadcam
