/*
 * Checks parent indices in which a root is its own parent: reducing depths modulo 2 turns entry 2,
 * at depth 2, into a root.
 */
#include "geometry/contour/NestingIndices.h"

#include <gtest/gtest.h>

using namespace cadcam;

TEST(NestingIndices, FollowTheParents) {
    qxContourIndices parents{0, 0, 1, 3}, depths{0, 1, 2, 0};
    EXPECT_EQ(GetChildIndices(parents), (std::vector<qxContourIndices>{{1}, {2}, {}, {}}));
    EXPECT_EQ(GetRootIndices(parents), (qxContourIndices{0, 0, 0, 3}));
    ReduceNestingModulo(2, parents, depths);
    EXPECT_EQ(depths, (qxContourIndices{0, 1, 0, 0}));
    EXPECT_EQ(parents, (qxContourIndices{0, 0, 2, 3}));
}
