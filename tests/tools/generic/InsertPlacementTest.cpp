/*
 * Checks where turning inserts end up once they are placed in a tool, and the angles at which
 * their outlines are seen. One tool per hand is built from closed polygons, and the expected
 * points are its corners, mirrored or turned by hand. The angle tests need no tool and work on
 * bare contours: polygons, full circles and pairs of circles.
 */
#include "tests/Thrown.h"
#include "tools/generic/InsertAngles.h"
#include "tools/generic/InsertReferencePoints.h"
#include "tools/qxExtrudedTools.h"
#include "tools/qxTurningToolHelper.h"

#include <gtest/gtest.h>

using namespace cadcam;
using namespace cadcam::qxTurningToolHelper;
using measures::qxMetric;

namespace {

using Point = qxTPoint2d<double>;
using Contour = qx2dContour<double>;

// The first corner is repeated at the end, so callers list each corner once. The list must not be
// empty, as front() is read.
Contour MakePolygon(std::vector<Point> corners) {
    corners.push_back(corners.front());
    return Contour(qx2dPolyLine<double>(corners));
}

// An insert of 6 by 8 whose cutting corner is rounded about the origin.
qxContourTurningTool MakeTool(std::uint32_t hand) {
    // The shank reaches from 0 down to -100; the lengths expected below take their 100 from here.
    const Contour shank = MakePolygon({{0, 0}, {20, 0}, {20, -100}, {0, -100}});
    return {qxHolder(qxContourTurningSolidDefinition<double>(shank, 10, hand, 0, qxMetric)),
            MakePolygon({{-1, 1}, {-1, -7}, {5, -7}, {5, 1}}), 3};
}

void ExpectNear(const Point& a, const Point& b) {
    EXPECT_NEAR((a - b).Length(), 0, 1e-12) << a.x << ' ' << a.y;
}

} // namespace

TEST(InsertReferencePoints, AreCornersAheadOfTheInsert) {
    const auto right = MakeTool(1), left = MakeTool(0);
    // Where the turned insert is lowest; a quarter turn brings the tool to the left
    ExpectNear(GetReferencePoint(right, 0, true), {-1, -7});
    // The other side mirrors x only: (-1, -7) becomes (1, -7). Swapping the hand as well brings
    // the first point back, as the next line shows.
    ExpectNear(GetReferencePoint(right, 0, false), {1, -7});
    ExpectNear(GetReferencePoint(left, 0, false), {-1, -7});
    // (-1, -7) turned clockwise by 90 degrees is (-7, 1).
    ExpectNear(GetReferencePoint(right, 90, true), {-7, 1});
    ExpectNear(GetOppositeReferencePoint(right, 0, true), {1, 7});
    EXPECT_NEAR(GetOverallLength(right), -7 + 100, 1e-12);
    EXPECT_EQ(AddHolderLengthToX(right, {3, 4}), 103);

    const qxGrooveTurningTool groove(1, qxMetric);
    EXPECT_EQ(GetInsertBox(groove, 33, false).max, Point(0.5, 0.5));

    // Closing the triangle makes its last line start at (3, 1), which is the point that place()
    // follows. Since 3 and 1 differ, every quarter turn and mirror image of it is a different
    // point, so no two placements can be confused.
    const Contour corner = MakePolygon({{0, 0}, {3, 0}, {3, 1}});
    const auto place = [&](bool flipped, bool fromBelow, bool halfTurn, bool mirrored) {
        return TransformInsertContour(corner, right, 0, flipped, fromBelow, halfTurn, mirrored)
            .GetElements()
            .back()
            ->GetStartPoint();
    };
    ExpectNear(place(true, false, false, false), {-1, 3});
    ExpectNear(place(true, true, false, false), {-3, -1});
    ExpectNear(place(true, false, true, false), {1, -3});
    ExpectNear(place(false, false, false, false), {-1, -3});
    ExpectNear(place(false, false, false, true), {-1, 3});
}

TEST(InsertAngles, AreSeenFromTheOrigin) {
    // Each triangle has one side on the y axis; the angle expected is the direction of its other
    // side at the origin.
    const Contour wedge = MakePolygon({{0, 0}, {10, 0}, {0, 10}}),
                  above = MakePolygon({{0, 0}, {10, 10}, {0, 10}}),
                  left = MakePolygon({{0, 0}, {-10, 10}, {0, 10}}),
                  below = MakePolygon({{0, 0}, {10, -10}, {0, -10}});
    EXPECT_NEAR(GetInsertAngle(wedge), 0, 1e-9);
    EXPECT_NEAR(GetInsertAngle(above), 45, 1e-9);
    EXPECT_NEAR(GetInsertAngle(left), 135, 1e-9);
    EXPECT_NEAR(GetInsertAngle(below), -45, 1e-9);

    // Round inserts are seen along their tangents, also when these are the axes.
    for (const auto& [center, angle] : {std::pair(Point(6, 8), 53.13010235 - 30),
                                        {Point(5, 5), 0.0},
                                        {Point(5, 12), 67.38013505 - 22.61986495}}) {
        // A circle is seen from the origin at its centre's direction less asin(radius / distance).
        // For (6, 8) the distance is 10, so 53.13 - asin(5 / 10) = 23.13 degrees.
        Contour round;
        round.AddGeometry(misc::MakeAuto<qx2dArc<double>>(center, 5, 0, 360));
        EXPECT_NEAR(GetInsertAngle(round), angle, 1e-6);
    }
}

TEST(InsertAngles, BetweenRoundCorners) {
    // Two corners of one radius, 10 apart in a direction of 30 degrees
    Contour outline, other;
    outline.AddGeometry(misc::MakeAuto<qx2dArc<double>>(Point(0, 0), 1, 0, 360));
    other.AddGeometry(misc::MakeAuto<qx2dArc<double>>(Point(5 * std::sqrt(3), 5), 1, 0, 360));
    // With equal radii the outer tangent runs parallel to the line between the centres. An outline
    // compared with itself has no such direction and yields exactly 180.
    EXPECT_NEAR(GetMinTangentAngle(outline, other), 30, 1e-6);
    EXPECT_EQ(GetMinTangentAngle(outline, outline), 180);
}
