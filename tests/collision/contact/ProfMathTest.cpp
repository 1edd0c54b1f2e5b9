/*
 * Tests the quadratic, cubic and quartic solvers and the polishing of a root. Polynomials are
 * mostly built from chosen roots by Expand, so the answers are known beforehand. The solvers
 * return the count of distinct real roots and write them in rising order, which the comparisons by
 * index rely on.
 */
#include "collision/contact/ProfMath.h"

#include "collision/contact/ProfErrors.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <random>
#include <vector>

using namespace prof;

namespace {

// The coefficients of the monic polynomial with these roots, the highest first.
std::vector<double> Expand(const std::vector<double>& roots) {
    // Multiplies by (x - root) in place, from the back so that c[i - 1] still has its old value.
    // The roots 1 and 2 give {1, -1} and then {1, -3, 2}.
    std::vector<double> c{1};
    for (const double root : roots) {
        c.push_back(0);
        for (size_t i = c.size() - 1; i > 0; --i) c[i] -= root * c[i - 1];
    }
    return c;
}

TEST(ProfMathTest, SolvesQuadratics) {
    double x[2] = {7, 7};
    // Every x solves 0 = 0; this is told by the count 3, and x is left alone.
    EXPECT_EQ(quadsolve(0, 0, 0, x), 3);
    EXPECT_EQ(x[0], 7);
    EXPECT_EQ(quadsolve(0, 0, 5, x), 0);
    EXPECT_EQ(quadsolve(1, 0, 1, x), 0);
    ASSERT_EQ(quadsolve(0, 2, -3, x), 1);
    EXPECT_EQ(x[0], 1.5);
    ASSERT_EQ(quadsolve(1, 2, 1, x), 1);
    EXPECT_EQ(x[0], -1);
    // The roots come in rising order even when the leading coefficient is negative.
    ASSERT_EQ(quadsolve(-1, 0, 4, x), 2);
    EXPECT_EQ(x[0], -2);
    EXPECT_EQ(x[1], 2);
}

TEST(ProfMathTest, SolvesCubicsAndQuartics) {
    struct Case {
        std::vector<double> roots, found;
        double complex = 0; // adds the factor x^2 + this
    };
    const Case cases[] = {{{0, 0, 0}, {0}},
                          {{1, 2, 3}, {1, 2, 3}},
                          {{1, 1, -2}, {-2, 1}},
                          {{-1, -1, 2}, {-1, 2}},
                          {{4}, {4}, 2},
                          {{-2, -1, 1, 2}, {-2, -1, 1, 2}},
                          {{0, 0, 0, 0}, {0}},
                          {{-3, -3, 3, 3}, {-3, 3}},
                          {{0, 0, -1, 1}, {-1, 0, 1}},
                          {{1, 2, 3, 5}, {1, 2, 3, 5}},
                          {{-1, 4}, {-1, 4}, 3}};
    for (const Case& c : cases) {
        std::vector<double> p = Expand(c.roots);
        if (c.complex != 0) {
            p.insert(p.end(), 2, 0);
            // Works like Expand, two places at a time: {1, -4, 0, 0} with 2 becomes {1, -4, 2,
            // -8}.
            for (size_t i = p.size() - 1; i > 1; --i) p[i] += c.complex * p[i - 2];
        }
        double x[4];
        const int count =
            p.size() == 4 ? kubsolve(p[0], p[1], p[2], p[3], x) : quartsolve(p[0], p[1], p[2], p[3], p[4], x);
        // Stops here on a wrong count, since the loop below would read roots that were never
        // written.
        ASSERT_EQ(count, int(c.found.size())) << testing::PrintToString(c.roots);
        for (int i = 0; i < count; ++i) EXPECT_NEAR(x[i], c.found[i], 1e-9);
    }
    double none[4];
    EXPECT_EQ(quartsolve(1, 0, 0, 0, 1, none), 0);
    EXPECT_THROW(kubsolve(0, 1, 2, 3, none), MathFehler);
    EXPECT_THROW(quartsolve(0, 1, 2, 3, 4, none), MathFehler);
}

TEST(ProfMathTest, FindsRandomRootsAndSurvivesNearDoubleOnes) {
    std::mt19937 engine(5);
    std::uniform_real_distribution<> number(-4, 4);
    for (int i = 0; i < 20000; ++i) {
        std::vector<double> roots{number(engine), number(engine), number(engine), number(engine)};
        const bool close = i % 2;
        // These roots are at most 4e-7 apart. Their count is not checked, only that the solver
        // gets through without throwing.
        if (close) roots[1] = roots[0] + 1e-7 * number(engine);
        std::sort(roots.begin(), roots.end());
        const std::vector<double> p = Expand(roots);
        double x[4];
        // The factor 3 leaves the roots as they are but makes the solver cope with a leading
        // coefficient other than 1.
        const int count = quartsolve(3, 3 * p[1], 3 * p[2], 3 * p[3], 3 * p[4], x);
        // Larger than any gap possible between -4 and 4.
        double gap = 10;
        for (int k = 0; k < 3; ++k) gap = std::min(gap, roots[k + 1] - roots[k]);
        if (close || gap < 0.01) continue; // rounding decides whether a double root is one
        ASSERT_EQ(count, 4);
        for (int k = 0; k < 4; ++k) EXPECT_NEAR(x[k], roots[k], 1e-7);
    }
}

TEST(ProfMathTest, PolishesRoots) {
    // Lowest coefficient first, unlike the solvers: (x - 1)(x - 2)(x - 3). The last argument
    // limits the steps, so 0 returns the start unchanged.
    const double p[] = {-6, 11, -6, 1};
    EXPECT_EQ(polyrefine(3, p, 1.1, 0), 1.1);
    EXPECT_EQ(polyrefine(3, p, 2, 5), 2);
    EXPECT_NEAR(polyrefine(3, p, 3.1, 6), 3, 1e-14);
    const double flat[] = {1, 0, 1};
    // x^2 + 1 has slope 0 at the start, so there is no direction in which to improve.
    EXPECT_THROW(polyrefine(2, flat, 0, 5), MathFehler);
}

} // namespace
