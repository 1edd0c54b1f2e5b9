/*
 * Checks contours that are taken out of a tool path together with the move at their entry, and
 * that can be turned, reversed and aligned if they are closed. Each move is one digit, its x
 * position, so AddMoves and PlacesOf turn strings into moves and back, and an expected order can
 * be read directly.
 */
#include "toolpath/qxTPIndexedContour.h"

#include <gtest/gtest.h>

using namespace cadcam;
using misc::MakeAuto;

// Moves along x, with their places as digits.
static void AddMoves(qxTPSection& section, const char* places) {
    for (; *places; ++places)
        section.AddMove(MakeAuto<qxCNCMove>(qxTPoint3d<double>(*places - '0', 0, 0),
                                            qxTPoint3d<double>(0, 0, 1), 0, false, 0, 0));
}

static std::string PlacesOf(const qxTPSection& section) {
    std::string places;
    for (const auto& move : section) places += char('0' + int(move->GetPosition().x));
    return places;
}

static qxTPContour MakeContour(const char* places) {
    qxTPContour contour;
    AddMoves(contour, places);
    return contour;
}

TEST(qxTPIndexedContour, ComesFromToolPath) {
    qxToolPath toolPath(measures::qxMetric);
    toolPath.PrepareForInsertion();
    toolPath.GetChildren().front()->PrepareForInsertion();
    auto& sections = toolPath.GetChildren().front()->GetChildren().front()->GetChildren();
    sections.clear();
    const auto add = [&](const misc::qxAutoPointer<qxTPSection>& section, const char* places) {
        AddMoves(*section, places);
        sections.push_back(section);
    };
    const qxTPAttributes none;
    add(MakeAuto<qxTPContour>(), "12");
    add(MakeAuto<qxTPLink>(none, 0u), "");
    add(MakeAuto<qxTPContour>(), "341");
    add(MakeAuto<qxTPLink>(none, 0u), "56");
    add(MakeAuto<qxTPContour>(), "78");
    add(MakeAuto<qxTPContour>(), "");
    add(MakeAuto<qxTPContour>(), "96");
    std::string contours;
    for (const auto& contour : BuildIndexedContours(toolPath, nullptr))
        contours += std::to_string(contour.GetSectionIndex()) + (contour.IsClosed() ? "o" : "-") +
                    PlacesOf(contour) + " ";
    // The entry is the last link move so far, or the first move of the path as long as no link had
    // any. Contour 0 is open and gets its entry 1 in front; contour 2 ends at that same 1 and is
    // closed. The link 56 then makes 6 the entry, which opens 78 and closes 96. The contour
    // without moves is left out but keeps its index.
    EXPECT_EQ(contours, "0-112 2o341 4-678 6o96 ");
}

TEST(qxTPIndexedContour, TurnsAndReverses) {
    const qxTPContour moves = MakeContour("0123");
    const auto end = *std::prev(moves.end());
    for (int turn = 0; turn < 9; ++turn) {
        qxTPIndexedContour contour(moves, 0, end);
        const int start = turn % 4;
        contour.RotateContour(turn);
        EXPECT_EQ(PlacesOf(contour), std::string("0123012").substr(start, 4));
        EXPECT_EQ(contour.GetRotation(), std::uint32_t(start));
        contour.ReverseContour();
        contour.ReverseContour();
        contour.UndoContourRotation();
        EXPECT_EQ(PlacesOf(contour), "0123") << turn;

        // The other way round the move at the entry stays the last one.
        contour.RotateContour(turn);
        contour.ReverseContour();
        contour.UndoContourRotation();
        // Both are the same loop run backwards; 2103 ends at the entry 3, while without a turn
        // there is nothing to undo.
        EXPECT_EQ(PlacesOf(contour), start ? "2103" : "3210") << turn;
        EXPECT_EQ(contour.GetRotation(), 0u);
    }
    qxTPIndexedContour open(moves, 0, *moves.begin());
    open.RotateContour(2);
    // The entry 0 is not the last move 3, so the contour is open: it shows its entry in front and
    // ignores the turn.
    EXPECT_EQ(PlacesOf(open), "00123");
    EXPECT_EQ(PlacesOf(moves), "0123");
}

TEST(qxTPIndexedContour, StartsWhereAnotherOneDoes) {
    const auto align = [](const char* places, const char* referencePlaces) {
        const qxTPContour a = MakeContour(places), b = MakeContour(referencePlaces);
        qxTPIndexedContour reference(b, 0, *std::prev(b.end()));
        // It is the second contour that gets turned, to begin with its segment nearest to the
        // start of the first one.
        AlignClosedContourStart(qxTPIndexedContour(a, 0, *std::prev(a.end())), reference);
        return PlacesOf(reference);
    };
    EXPECT_EQ(align("5", "0246"), "4602");
    EXPECT_EQ(align("4", "0246"), "2460"); // the first of two segments that are as near
    // From 7 the nearest place is 6, shared by the segments 4 to 6 and 6 to 0; the closing one
    // comes last and loses the tie.
    EXPECT_EQ(align("7", "0246"), "4602");
    EXPECT_EQ(align("7", "3"), "3");
}
