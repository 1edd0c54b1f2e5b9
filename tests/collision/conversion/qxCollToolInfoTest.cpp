/*
 * Checks how a depth threshold is taken off the offsets of a tool's parts, which flag belongs to a
 * part, and which text an exception code is raised with.
 */
#include "collision/conversion/qxCollToolInfo.h"

#include "collision/conversion/qxcollCoreException.h"
#include "tests/Thrown.h"

#include <gtest/gtest.h>

using namespace cc;

TEST(CollToolInfo, DepthThresholdsShrinkActiveParts) {
    qxCollToolInfo info{{{{{measures::qxMetric, 0.01}, {1, 2, 3}, true},
                          {{measures::qxMetric, 0.01}, {1, 2, 3}, false},
                          {{measures::qxMetric, 0.01}, {}, true},
                          {{measures::qxMetric, 0.01}, {}, true},
                          {{measures::qxMetric, 0.01}, {}, false}}}};
    // Only active parts change, in all three directions. Nothing stops at zero: an offset of 0
    // becomes -0.5, which makes the part smaller than it is.
    info.SubtractFromOffsets(0.5);
    const qxCollToolOffsets shrunk{-0.5, -0.5, -0.5};
    EXPECT_EQ(info.parts[qxHolder].offsets, (qxCollToolOffsets{0.5, 1.5, 2.5}));
    EXPECT_EQ(info.parts[qxArbor].offsets, (qxCollToolOffsets{1, 2, 3}));
    EXPECT_EQ(info.parts[qxNonCutting].offsets, shrunk);
    EXPECT_EQ(info.parts[qxCutting].offsets, shrunk);
    EXPECT_EQ(info.parts[qxExtender].offsets, qxCollToolOffsets());
    // The flags don't follow the order of the array, where the holder comes first.
    EXPECT_EQ(GetPartFlag(qxHolder), 8u);
    EXPECT_EQ(GetPartFlag(qxCutting), 1u);
    EXPECT_EQ(GetPartFlag(qxExtender), 16u);
}

TEST(CollCoreExceptionTexts, BelongToTheirCodes) {
    const struct {
        // The code is kept in the record even where the text is just the general one, as for 7006.
        std::uint32_t code;
        const char* text;
    } cases[] = {{2877, "Internal Error: All determinants of triangle failed."},
                 {7003, "tool is defined wrong"},
                 {7005, "Internal Error: The tool can not have gaps!!! "},
                 {7006, "Unknown error."}};
    for (const auto& c : cases)
        EXPECT_EQ(Thrown([&c] { qxcollCoreException(c.code).Raise(); }),
                  (misc::qxExceptionRecord{c.code, c.text}));
}
