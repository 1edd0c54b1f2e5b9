/*
 * Removes segments shorter than a given length, or negligible beside the longest one, and compares
 * the points left over.
 */
#include "geometry/reduction/RemoveShortSegments.h"

#include <gtest/gtest.h>

using namespace cadcam;

namespace {

template<class T> class ShortSegments : public testing::Test {
protected:
    using Points = std::vector<qxTPoint2d<T>>;
    struct Case {
        Points points, kept;
    };
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(ShortSegments, Precisions);

} // namespace

TYPED_TEST(ShortSegments, AreRemoved) {
    using T = TypeParam;
    // Both ends of an open polyline stay, so a short last segment takes the point before it away:
    // 1.05 is kept and 1 goes. For the same reason two points stay however close they are, and
    // just coinciding ends become one.
    const typename TestFixture::Case cases[] = {
        {{{0, 0}, {T(0.01), 0}, {1, 0}, {T(1.005), 0}, {2, 0}}, {{0, 0}, {1, 0}, {2, 0}}},
        {{{0, 0}, {1, 0}, {T(1.05), 0}}, {{0, 0}, {T(1.05), 0}}},
        {{{0, 0}, {T(0.05), 0}, {T(0.08), 0}}, {{0, 0}, {T(0.08), 0}}},
        {{{0, 0}, {T(0.05), 0}, {0, 0}}, {{0, 0}}},
        {{{0, 0}, {T(0.05), 0}}, {{0, 0}, {T(0.05), 0}}},
        {{}, {}}};
    for (const auto& c : cases) {
        const std::vector<qx2dPolyLine<T>> set{qx2dPolyLine<T>(c.points)};
        EXPECT_EQ(RemoveShortSegments(set, T(0.1)).front().GetPoints(), c.kept);
    }
}

TYPED_TEST(ShortSegments, OfClosedOutlinesLeaveThemClosed) {
    using T = TypeParam;
    const T tiny = T(1e-13);
    // An end within 0.1 of the start counts as closed and is replaced by the start, so (0, 0.05)
    // becomes (0, 0). A gap as wide as in the third case stays open. What is too small altogether
    // becomes empty.
    const typename TestFixture::Case cases[] = {
        {{{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, T(0.05)}}, {{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}}},
        {{{0, 0}, {1, 0}, {1, T(1.05)}, {1, 1}, {0, 0}}, {{0, 0}, {1, 0}, {1, T(1.05)}, {0, 0}}},
        {{{0, 0}, {1, 0}, {1, 1}}, {{0, 0}, {1, 0}, {1, 1}}},
        {{{0, 0}}, {}},
        {{{0, 0}, {T(0.05), 0}, {0, 0}}, {}},
        {{{0, 0}, {tiny, 0}, {T(0.05), 0}}, {}}};
    std::vector<qx2dPolyLine<T>> set, kept;
    for (const auto& c : cases) {
        qx2dPolyLine<T> polyLine(c.points);
        set.push_back(polyLine);
        RemoveShortSegmentsKeepClosed(polyLine, T(0.1));
        EXPECT_EQ(polyLine.GetPoints(), c.kept);
        // The overload for a set drops the polylines that become empty, so the expected set leaves
        // them out too.
        if (!c.kept.empty()) kept.push_back(polyLine);
    }
    RemoveShortSegmentsKeepClosed(set, T(0.1));
    ASSERT_EQ(set.size(), kept.size());
    for (std::size_t i = 0; i < set.size(); ++i) EXPECT_EQ(set[i].GetPoints(), kept[i].GetPoints());
}

TYPED_TEST(ShortSegments, AreMeasuredByTheLongestOne) {
    using T = TypeParam;
    using PolyLines = std::vector<qx2dPolyLine<T>>;
    // The longest segment of the whole set decides, not that of the same polyline: beside 1e10 the
    // segment of 0.5 goes, while those of 2.5 and 2 stay. Empty polylines keep their place.
    const T longest = T(1e10), around = T(0.5);
    const PolyLines set{qx2dPolyLine<T>({{0, 0}, {longest, 0}}), qx2dPolyLine<T>(),
                        qx2dPolyLine<T>({{0, 0}, {around, 0}, {3, 0}, {5, 0}})};
    const auto cleaned = RemoveNegligibleSegments(set);
    ASSERT_EQ(cleaned.size(), 3u);
    EXPECT_EQ(cleaned[2].GetPoints().size(), 3u);
    EXPECT_EQ(RemoveNegligibleSegments(PolyLines(2)).size(), 2u);
}
