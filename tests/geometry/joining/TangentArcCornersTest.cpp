/*
 * Checks that ReplaceTangentArcsWithCorners extends the lines beside a rounding until they meet,
 * if the corner is near enough to the arc. A rounded square is tried just below and just above
 * that distance in both directions, and short open contours show which arcs have to stay.
 */
#include "geometry/joining/TangentArcCorners.h"

#include "tests/geometry/joining/OutlinePieces.h"

using namespace cadcam;

using TangentArcCorners = OutlinePieces<double>;

TEST_F(TangentArcCorners, BecomeSharp) {
    const Contour rounded = ContourOf({Line({1, 0}, {9, 0}), Arc({9, 1}, 1, 270, 90), Line({10, 1}, {10, 9}),
                                       Arc({9, 9}, 1, 0, 90), Line({9, 10}, {1, 10}), Arc({1, 9}, 1, 90, 90),
                                       Line({0, 9}, {0, 1}), Arc({1, 1}, 1, 180, 90)});
    // From the centre of an arc of radius 1 to the sharp corner it is the square root of 2, so the
    // corner lies 0.414 beyond the arc.
    const double toCorner = std::sqrt(2) - 1;
    for (const bool isClockwise : {false, true}) {
        Contour outline = rounded;
        if (isClockwise) outline.Reverse();
        qx2dContourUtils::ReplaceTangentArcsWithCorners(outline, toCorner - 1e-3);
        EXPECT_EQ(outline.GetElements().size(), 8);
        qx2dContourUtils::ReplaceTangentArcsWithCorners(outline, toCorner + 1e-3);
        // Each of the four arcs gives way to two lines, so 4 + 4 * 2 elements remain, and the area
        // is that of the full square.
        EXPECT_EQ(outline.GetElements().size(), 12);
        EXPECT_TRUE(outline.IsClosed());
        EXPECT_NEAR(std::abs(GetContourSignedArea(outline)), 100, 1e-9);
    }
}

TEST_F(TangentArcCorners, StayWhereTheyDontTouch) {
    const auto count = [](const std::vector<Element>& elements) {
        Contour contour = ContourOf(elements);
        // The limit of 10 is far above the 0.414 needed here, so distance is not what keeps an
        // arc.
        qx2dContourUtils::ReplaceTangentArcsWithCorners(contour, 10);
        return contour.GetElements().size();
    };
    const Element arc = Arc({9, 1}, 1, 270, 90), up = Line({10, 1}, {10, 9});
    EXPECT_EQ(count({Line({1, 0}, {9, 0}), arc, up}), 4);
    EXPECT_EQ(count({Line({1, 0.3}, {9, 0}), arc, up}), 3); // a kink of 2 degrees
    EXPECT_EQ(count({arc, up, Line({10, 9}, {0, 9})}), 3);  // at the open end
    // The lines beside a half circle are parallel and never meet in a corner.
    EXPECT_EQ(count({Line({1, 0}, {9, 0}), Arc({9, 1}, 1, 270, 180), Line({9, 2}, {1, 2})}), 3);
    EXPECT_EQ(count({arc, up}), 2);
}
