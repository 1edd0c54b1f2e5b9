/*
 * Checks frames, moves between two frames and the bounding spheres of triangles against numbers
 * worked out by hand. Points are compared by the length of their difference, so one bound covers
 * all three coordinates. Refused input is recognised by the type of the exception or by its text.
 */
#include "collision/primitives/qxCollFrame.h"

#include "collision/primitives/collTri.h"
#include "collision/primitives/qxCheckRes.h"

#include <gtest/gtest.h>
#include <limits>

using namespace cc;

namespace {

using Point = qxCollFrame::Point;

// An empty result means that nothing was thrown; exceptions of other types pass through and fail
// the test.
std::string TextOf(const std::function<void()>& action) {
    try {
        action();
    } catch (const misc::qxException& error) {
        return misc::ToAnsi(error.GetMessage());
    }
    return "";
}

void ExpectNear(const Point& a, const Point& b, double tolerance) {
    EXPECT_LE((a - b).Length(), tolerance) << a.x << " " << a.y << " " << a.z;
}

} // namespace

TEST(CollFrame, MatrixHasTheAxisAsZAndTheReferenceBesideX) {
    // In the second case only the part of (1, 0, 1) square to the axis counts. In the last two
    // nothing is left beside the axis, and x becomes (0, -1, 0) instead.
    struct {
        Point axis, reference, x, y;
    } cases[] = {{{0, 0, 2}, {3, 0, 0}, {1, 0, 0}, {0, 1, 0}},
                 {{0, 0, 1}, {1, 0, 1}, {1, 0, 0}, {0, 1, 0}},
                 {{1, 0, 0}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}},
                 {{-1, 0, 0}, {1, 0, 0}, {0, -1, 0}, {0, 0, 1}}};
    for (const auto& c : cases) {
        const auto matrix = qxCollFrame({4, 5, 6}, c.axis, c.reference).ToMatrix();
        ExpectNear({matrix(0, 0), matrix(1, 0), matrix(2, 0)}, c.x, 1e-12);
        ExpectNear({matrix(0, 1), matrix(1, 1), matrix(2, 1)}, c.y, 1e-12);
        ExpectNear({matrix(0, 2), matrix(1, 2), matrix(2, 2)}, c.axis.GetNormalized(), 1e-12);
        EXPECT_EQ(matrix.GetTranslation(), Point(4, 5, 6));
    }
    // The substitute used above lies along y, so it can't help an axis along y.
    EXPECT_THROW(qxCollFrame({}, {0, 1, 0}, {0, 1, 0}).ToMatrix(), qxcadcamException);
    EXPECT_THROW(qxCollFrame({}, {0, 0, 0}, {1, 0, 0}), qxcadcamException);
    EXPECT_THROW(qxCollFrame({}, {0, 0, 1}, {0, 0, 0}), qxcadcamException);
}

TEST(CollFrame, MovesBlendTheirEnds) {
    const qxCollFramePair move({0, 0, 0}, {10, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {0, 0, 1});
    ExpectNear(move.AxisAt(0.5), Point(1, 1, 0).GetNormalized(), 1e-15);
    // Running from 0.75 back to 0.25 reverses the move. At 0.25 the axis is 0.75 * (1, 0, 0) +
    // 0.25 * (0, 1, 0), normalized: a linear blend, not a quarter of the angle.
    const qxCollFramePair back = move.SubPair(0.75, 0.25);
    ExpectNear(back.start.origin, {7.5, 0, 0}, 1e-15);
    ExpectNear(back.end.axis, Point(3, 1, 0).GetNormalized(), 1e-15);
    ExpectNear(move.EndAxisPoint(3), {10, 3, 0}, 1e-15);
}

TEST(CollFrame, OppositeAndMissingAxesAreRefused) {
    const Point up{0, 0, 1}, x{1, 0, 0};
    EXPECT_EQ(TextOf([&] {
                  qxCollFramePair({}, {}, up, {0, 0, -1}, x, x);
              }),
              "Consecutive antiparallel orientations");
    EXPECT_EQ(TextOf([&] { qxCollFramePair({}, {}, up, {0, 1e-3, -1}, x, x); }), "");
    qxCollFrame none;
    // Writing the field gets round the check in the constructor, so the pair has to check again.
    none.axis = {0, 0, 0};
    EXPECT_EQ(TextOf([&] { qxCollFramePair(none, qxCollFrame()); }), "Degenerate axis");
}

TEST(CollTri, SphereHoldsTheCornersThoughItIsRounded) {
    // Far from the origin the centre is rounded by more than the triangle is large.
    for (const double far : {0.0, 1e3, 1e7}) {
        // At 1e7 neighbouring floats are 1 apart, so the radius must make up for the rounding of
        // the centre.
        const Point corners[] = {{far + 0.1, far, 0.3}, {far + 2, far + 0.7, 0}, {far, far + 1.1, 0}};
        const collTri triangle(corners[0], corners[1], corners[2]);
        for (const Point& corner : corners)
            EXPECT_LE((corner - Point(triangle.sphereCenter)).Length(), triangle.sphereRadius);
        EXPECT_LE(triangle.sphereRadius, 1.31 + 1e-6 * far);
    }
    // On the longest side when that holds the third corner, which is exactly on the sphere here.
    const Point a{0, 0, 0}, b{6, 0, 0}, c{0, 8, 0};
    // The side from b to c is 10 long: its middle is (3, 4, 0), and half of it is the radius.
    const collTri right(a, b, c);
    EXPECT_EQ(right.sphereCenter, qxTPoint3d<float>(3, 4, 0));
    EXPECT_NEAR(right.sphereRadius, 5, 1e-6);
}

TEST(CollTri, DegenerateTrianglesAreKnown) {
    const double nan = std::numeric_limits<double>::quiet_NaN();
    // Besides short sides, a sliver with long sides counts as degenerate, and so does NaN, which
    // would slip through a plain "less than" comparison.
    struct {
        Point a, b, c;
        bool isDegenerate;
    } cases[] = {{{0, 0, 0}, {1e-3, 0, 0}, {0, 1e-3, 0}, false},
                 {{0, 0, 0}, {1e-7, 0, 0}, {0, 1, 0}, true},
                 {{0, 0, 0}, {1, 0, 0}, {2, 1e-10, 0}, true},
                 {{0, 0, 0}, {1, 0, 0}, {0, nan, 0}, true},
                 {{1, 1, 1}, {1, 1, 1}, {1, 1, 1}, true}};
    for (const auto& c : cases) EXPECT_EQ(collTri(c.a, c.b, c.c).IsDegenerate(), c.isDegenerate);
}
