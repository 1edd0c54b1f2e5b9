/*
 * Runs outlines of tool parts through three validations and checks which error each one ends in. A
 * row of the table holds the points, the validation and the two codes expected, and a single loop
 * turns the points into a chain, validates it and compares. A further case needs just a further
 * row.
 */
#include "tests/tools/profiles/Outlines.h"
#include "tools/qxToolPartProfileValidation.h"

#include <gtest/gtest.h>

using namespace cadcam;

TEST(PartValidation, NamesWhatIsWrong) {
    const qxToolPartProfileValidation any;
    const qxArborValidation arbor;
    const qxNonCuttingPartValidation nonCutting;
    const struct {
        const char* name;
        std::vector<qxTPoint2d<double>> points;
        const qxToolPartProfileValidation& validation;
        // Two zeros stand for an outline that passes. The eight shows why both numbers are kept:
        // the cause is 2324 under either validation, while the code is 2243 for one and 2317 for
        // the other.
        std::uint32_t code, cause;
    } cases[] = {
        {"nothing", {}, any, 0, 0},
        {"one point", {{3, 5}}, any, 0, 0},
        {"one point twice", {{3, 5}, {3, 5 + 1e-13}}, any, 0, 0},
        {"cylinder", {{0, 0}, {5, 0}, {5, 10}, {0, 10}}, any, 0, 0},
        {"downwards", {{0, 10}, {5, 10}, {5, 0}, {0, 0}}, any, 2146, 0},
        {"arbor downwards, above 0", {{0, 30}, {5, 30}, {5, 20}, {0, 20}}, arbor, 0, 0},
        {"just at 0", {{0, 5e-7}, {5, 5e-7}, {5, 10}, {0, 10}}, any, 0, 0},
        {"above 0", {{0, 2e-6}, {5, 2e-6}, {5, 10}, {0, 10}}, any, 2160, 0},
        {"below 0", {{0, -10}, {5, -10}, {5, 0}, {0, 0}}, any, 2160, 0},
        {"just at the axis", {{-5e-7, 0}, {5, 0}, {5, 10}, {0, 10}}, any, 0, 0},
        {"left of the axis", {{-2e-6, 0}, {5, 0}, {5, 10}, {0, 10}}, any, 2161, 0},
        {"arbor left of the axis", {{-1, 0}, {5, 0}, {5, 10}, {0, 10}}, arbor, 2208, 0},
        {"part that may be there", {{-9, 0}, {-5, 0}, {-5, 10}, {-9, 10}}, nonCutting, 0, 0},
        {"closed eight", {{1, 0}, {5, 10}, {1, 10}, {5, 0}, {1, 0}}, any, 2243, 2324},
        {"arbor as an eight", {{1, 0}, {5, 10}, {1, 10}, {5, 0}, {1, 0}}, arbor, 2317, 2324},
        {"loop", {{0, 0}, {8, 0}, {8, 6}, {4, 6}, {4, 4}, {10, 4}, {10, 10}, {0, 10}}, any, 2243, 2324},
        {"start behind a wall",
         {{5, 5}, {8, 5}, {8, 9}, {2, 9}, {2, 0}, {9, 0}, {9, 7}, {1, 7}},
         any,
         2243,
         2321},
        {"end behind a wall",
         {{1, 7}, {9, 7}, {9, 0}, {2, 0}, {2, 9}, {8, 9}, {8, 5}, {5, 5}},
         any,
         2243,
         2322},
    };
    for (const auto& c : cases) {
        // Both start anew for each row, so an outline that raises nothing compares as 0 and 0, and
        // an error without inner exceptions leaves the cause at 0.
        std::uint32_t code = 0, cause = 0;
        try {
            c.validation.Validate(profiles::Chain(c.points));
        } catch (const qxcadcamException& error) {
            code = error.GetErrorCode();
            if (!error.GetInnerExceptions().empty()) cause = error.GetInnerExceptions().front().code;
        }
        EXPECT_EQ(code, c.code) << c.name;
        EXPECT_EQ(cause, c.cause) << c.name;
    }
}
