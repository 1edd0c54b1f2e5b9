/*
 * Turns a table of differences into one line of text, with consecutive new move numbers shortened
 * to runs.
 */
#include "toolpath/qxMoveDifferenceTable.h"

#include "misc/src/NumberText.h"

namespace cadcam {
namespace {

misc::qxstring FormatMoveNumberPair(const qxMoveNumberPair& pair) {
    const misc::qxstring text = misc::ToString(pair.number);
    return pair.number == pair.formerNumber ? text : text + "(" + misc::ToString(pair.formerNumber) + ")";
}

} // namespace

misc::qxstring FormatDifferenceTable(const qxMoveDifferenceTable& table) {
    misc::qxstring text;
    for (const auto& [difference, pairs] : table) {
        text += difference + ":";
        // The set is sorted by new number, so a run is found by stepping while each number is one
        // above the last. Moves 3, 4 and 5 give "3-5;", but 3 and 4 alone give "3;4;". Former
        // numbers inside a longer run aren't written.
        for (auto first = pairs.begin(); first != pairs.end();) {
            auto last = first, next = std::next(first);
            std::size_t length = 1;
            for (; next != pairs.end() && next->number == last->number + 1; last = next++) ++length;
            text += FormatMoveNumberPair(*first);
            if (length > 1) text += (length == 2 ? ";" : "-") + FormatMoveNumberPair(*last);
            text += ";";
            first = next;
        }
    }
    return text;
}

} // namespace cadcam
