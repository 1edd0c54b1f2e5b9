/*
 * Checks the transformations of 2D profiles, the trimming of their ends and their division at
 * given heights, each with float and double. Contours are built from corner points and read back
 * as corner points, so a case states its input and its expected shape in the same form. The cases
 * are independent and share no state.
 */
#include "tests/Thrown.h"
#include "tests/tools/profiles/Outlines.h"
#include "tools/approximation/ProfileTransformations.h"
#include "tools/approximation/SplitProfileAtHeights.h"

#include <gtest/gtest.h>

using namespace cadcam;

template<class T> class Profiles : public testing::Test {
protected:
    using Contour = qx2dContour<T>;
    using Points = std::vector<qxTPoint2d<T>>;
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(Profiles, Precisions);

TYPED_TEST(Profiles, AreMovedCopies) {
    using T = TypeParam;
    using Points = typename TestFixture::Points;
    const auto line = profiles::Chain<T>({{1, 2}, {3, 2}});
    const auto corners = [](const qx2dContour<T>& contour) { return profiles::Corners(contour); };
    EXPECT_EQ(corners(ShiftContourInHeight<T>(line, 5)), (Points{{1, 7}, {3, 7}}));
    EXPECT_EQ(corners(ShiftContourInWidth<T>(line, 5)), (Points{{6, 2}, {8, 2}}));
    EXPECT_EQ(corners(ScaleContour<T>(line, 2)), (Points{{2, 4}, {6, 4}}));
    EXPECT_EQ(corners(MirrorContour<T>(line, true)), (Points{{1, -2}, {3, -2}}));
    EXPECT_EQ(corners(MirrorContour<T>(line, false)), (Points{{-1, 2}, {-3, 2}}));
    // A quarter turn counterclockwise takes (x, y) to (-y, x), so (1, 2) becomes (-2, 1).
    EXPECT_EQ(corners(RotateContourDeg<T>(line, 90)), (Points{{-2, 1}, {-2, 3}}));
    EXPECT_EQ(ShiftPolyLineInHeight<T>(qx2dPolyLine<T>({{1, 2}, {3, 2}}), 5).GetPoints(),
              (Points{{1, 7}, {3, 7}}));
}

TYPED_TEST(Profiles, LoseTheirHorizontalEnds) {
    using T = TypeParam;
    using Points = typename TestFixture::Points;
    auto step = profiles::Chain<T>({{0, 0}, {4, 0}, {4, 5}, {6, 5}, {6, 9}, {0, 9}});
    TrimHorizontalEnds(step);
    EXPECT_EQ(profiles::Corners(step), (Points{{4, 0}, {4, 5}, {6, 5}, {6, 9}}));
    // The first trim removed the ends at heights 0 and 9 but kept the inner step at 5. A second
    // one meets vertical ends and must change nothing.
    TrimHorizontalEnds(step);
    EXPECT_EQ(step.GetElements().size(), 3u);
    auto line = profiles::Chain<T>({{0, 1}, {4, 1}});
    TrimHorizontalEnds(line);
    EXPECT_TRUE(line.GetElements().empty());
    TrimHorizontalEnds(line);
}

TYPED_TEST(Profiles, AreCutIntoBands) {
    using T = TypeParam;
    using Points = typename TestFixture::Points;
    const auto step = profiles::Chain<T>({{0, 0}, {4, 0}, {4, 5}, {6, 5}, {6, 9}, {0, 9}});
    const auto split = [&step](std::vector<T> heights) {
        std::vector<Points> bands;
        for (const auto& band : SplitProfileAtHeights(step, heights))
            bands.push_back(profiles::Corners(band));
        return bands;
    };
    // A horizontal element exactly at a cut belongs to the band below it.
    EXPECT_EQ(split({5}), (std::vector<Points>{{{0, 0}, {4, 0}, {4, 5}, {6, 5}}, {{6, 5}, {6, 9}, {0, 9}}}));
    // Three heights give four bands; the profile ends below 20, so the last band is present but
    // empty.
    EXPECT_EQ(split({1, 7, 20}),
              (std::vector<Points>{
                  {{0, 0}, {4, 0}, {4, 1}}, {{4, 1}, {4, 5}, {6, 5}, {6, 7}}, {{6, 7}, {6, 9}, {0, 9}}, {}}));
    // Heights out of order still yield a band between them, an empty one.
    EXPECT_EQ(split({7, 1}).at(1), Points());
    EXPECT_EQ(MessageOf([] { SplitProfileAtHeights<T>({}, {1}); }), "Uninitialized bounding box used");
}
