#include "qxVemoCollisionChecker/src/CheckTeam.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <random>
#include <vector>

// Loops of all lengths follow each other closely, so that helpers come late, and into the next loop.
TEST(CheckTeam, TakesEachNumberOnceInEveryLoop) {
    CheckTeam team;
    std::mt19937 random(1);
    const auto pick = [&random](int least, int most) {
        return std::uniform_int_distribution<int>(least, most)(random);
    };
    for (int loop = 0; loop < 3000; ++loop) {
        std::vector<int> calls(std::size_t(pick(0, 3) ? pick(0, 40) : pick(0, 4000)));
        const int weight = pick(0, 4) ? 0 : 2000;
        team.Run(pick(1, 6), std::int64_t(calls.size()), pick(1, 20), [&](std::int64_t i) {
            for (volatile int work = 0; work < weight;) work = work + 1;
            ++calls[std::size_t(i)];
        });
        ASSERT_EQ(std::count(calls.begin(), calls.end(), 1), std::int64_t(calls.size())) << loop;
    }
}
