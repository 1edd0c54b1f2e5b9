/*
 * Checks the geometry of the meridian half plane, where a line skew to the axis becomes a
 * hyperbola, against plain sampling. The second half asks whether a vertex or an edge is at its
 * deepest when several sides of a tool are equally near. There each side is given by its outward
 * normal, and Rate over a fan of directions supplies the expected verdict. Cases whose sampled
 * rate is close to zero are left out, since the samples could miss the sign.
 */
#include "collision/contact/MeridianLine.h"

#include "collision/contact/ProfErrors.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <random>
#include <vector>

using namespace prof;

namespace {

// Shared by the whole file, so the numbers a test gets depend on which tests ran before it in the
// same process.
std::mt19937 engine{3};
double Number(double lo, double hi) {
    return std::uniform_real_distribution<>(lo, hi)(engine);
}
Vec3 Direction() {
    Vec3 v{Number(-1, 1), Number(-1, 1), Number(-1, 1)};
    norm3(v);
    return v;
}

TEST(AxialLine, MeasuresItsHyperbola) {
    const AxialLine line{1, 0, 3}; // through (3, 0, 0) along (0, 1, 1)
    double z = -1;
    EXPECT_EQ(RadialDistanceAt(line, 4), 5);
    EXPECT_EQ(AxisPointDistance(line, 0, z), 3);
    EXPECT_EQ(z, 0);
    // A MeridianPoint is given as (r, z), the other way round than in Outline.
    EXPECT_EQ(HyperbolaDistance({3, 0}, line, z), 0);
    double heights[2] = {-1, -1};
    // The cone is as steep as the line, so in 9 + z^2 = (z + 3)^2 the squares cancel and only z =
    // 0 is left. With 0 in place of 3 nothing that depends on z remains, and the call throws.
    EXPECT_EQ(ConeLineHeights(line, 1, 3, heights), 1);
    EXPECT_EQ(heights[0], 0);
    EXPECT_THROW(ConeLineHeights(line, 1, 0, heights), WerkzeugFehler);
}

TEST(AxialLine, FindsItsNearestPoints) {
    for (int i = 0; i < 2000; ++i) {
        const AxialLine line{Number(0.01, 4), Number(-3, 3), Number(0.1, 3)};
        const double h = Number(-3, 3), s = Number(-2, 2), q = Number(-3, 3);
        const auto nearest = [&](const MeridianPoint& p, double z) {
            return std::hypot(z - p.z, RadialDistanceAt(line, z) - p.r);
        };
        double z = 0;
        const double fromAxis = AxisPointDistance(line, h, z);
        EXPECT_NEAR(fromAxis, nearest({0, h}, z), 1e-12);
        EXPECT_LE(fromAxis, std::min(nearest({0, h}, z - 1e-3), nearest({0, h}, z + 1e-3)));

        // From the hollow side of the hyperbola, or the other one near to it, there is one nearest point.
        const MeridianPoint p{RadialDistanceAt(line, h) * Number(0, 1), h};
        const double distance = HyperbolaDistance(p, line, z);
        EXPECT_NEAR(distance, nearest(p, z), 1e-12);
        for (double other = -10; other < 10; other += 0.25) EXPECT_LE(distance, nearest(p, other) + 1e-9);

        double heights[2] = {0, 0};
        const int count = ConeLineHeights(line, s, q, heights);
        // Squaring also yields heights where s * z + q is minus the line's distance; those must
        // not be returned.
        for (int j = 0; j < count; ++j)
            EXPECT_NEAR(RadialDistanceAt(line, heights[j]), s * heights[j] + q, 1e-5);
        int changes = 0;
        for (double x = -50; x < 50; x += 0.01)
            changes += (RadialDistanceAt(line, x) < s * x + q) !=
                       (RadialDistanceAt(line, x + 0.01) < s * (x + 0.01) + q);
        // A cone that only touches the hyperbola changes no sign, and two crossings within one
        // step of 0.01 go unseen, so the count may be higher.
        EXPECT_GE(count, changes);
    }
}

// The sides that a point is equally near to, by their outward normals.
using Normals = std::vector<Vec3>;
// Normals at a point above the y axis that is equally near to a flat face and to a flank whose
// radius grows by k per unit of height.
Normals Ridge(double k, double face) {
    Vec3 flank{0, 1, -k};
    norm3(flank);
    return {{0, 0, face}, flank};
}
// A point on the axis is equally near to the flank all the way round; the normals stand half a
// degree apart.
Normals FlankAxis(double k) {
    Normals normals;
    for (int i = 0; i < 720; ++i) {
        normals.push_back({std::cos(i * M_PI / 360), std::sin(i * M_PI / 360), -k});
        norm3(normals.back());
    }
    return normals;
}
// How fast the depth falls along a direction.
double Rate(const Normals& normals, const Vec3& v) {
    // The depth is the distance to the nearest side, so the side approached fastest decides, hence
    // the maximum. A negative rate means that the direction leads deeper away from all of them.
    double rate = -10;
    for (const Vec3& n : normals) rate = std::max(rate, dot3(n, v));
    return rate;
}

TEST(WedgeTests, FindWhetherAVertexIsDeepest) {
    using Test = bool (*)(double, const Vec3*, int&, const Vec3*, int&);
    for (int i = 0; i < 1000; ++i) {
        const double k = Number(0.05, 3);
        const struct {
            Test test;
            double k;
            Normals normals;
        } cases[] = {{SlopeWedgeTestLeft, k, Ridge(k, -1)},  {SlopeWedgeTestLeft, -k, Ridge(-k, -1)},
                     {SlopeWedgeTestRight, k, Ridge(k, 1)},  {SlopeWedgeTestRight, -k, Ridge(-k, 1)},
                     {RadialWedgeTestLeft, k, FlankAxis(k)}, {RadialWedgeTestRight, -k, FlankAxis(-k)}};
        const Vec3 d1 = Direction(), d2 = Direction();
        for (const auto& c : cases) {
            // The slowest fall in the corner between -d1 and d2.
            double slowest = 10;
            // Runs from -d1, back along the arriving edge, to d2, on along the leaving one. The
            // vectors between are not unit length, but only the sign matters.
            for (int j = 0; j <= 200; ++j)
                slowest = std::min(slowest, Rate(c.normals, (j / 200.0 - 1) * d1 + (j / 200.0) * d2));
            if (std::abs(slowest) < 0.02) continue;
            int side1 = 5, side2 = 5;
            EXPECT_EQ(c.test(c.k, &d1, side1, &d2, side2), slowest > 0) << "case " << &c - cases;
            // With a single edge, its own side is the whole verdict.
            EXPECT_EQ(c.test(c.k, &d1, side1, nullptr, side2), side1 != 1);
            EXPECT_EQ(c.test(c.k, nullptr, side1, &d2, side2), side2 != -1);
            // Side 1 means that going back along d1 leads deeper, side -1 that going on along d2
            // does.
            EXPECT_EQ(side1 == 1, Rate(c.normals, -d1) < 0);
            EXPECT_EQ(side2 == -1, Rate(c.normals, d2) < 0);
        }
    }
}

TEST(SideTests, FindWhetherAnEdgeIsDeepest) {
    int tried = 0;
    for (int i = 0; i < 5000; ++i) {
        const double k = Number(0.05, 3);
        Vec3 normal = Direction();
        // The points lie above the y axis, so an edge along x is tangent to the circle around the
        // axis.
        if (i % 2) normal.x = 0; // half of the edges run around the axis
        norm3(normal);
        Vec3 edge = i % 2 ? Vec3{1, 0, 0} : cross3(normal, Direction());
        norm3(edge);
        const Vec3 inward = cross3(normal, edge);
        const auto check = [&](const Normals& normals, bool verdict, int which) {
            // Only the deepest point of the whole edge is asked for.
            if (Rate(normals, edge) < 0 || Rate(normals, -edge) < 0) return;
            double slowest = 10;
            // Fans out over the triangle's half plane, up to 200 * 180 / 402 = 89.6 degrees to
            // either side of inward.
            for (int j = -200; j <= 200; ++j) {
                Vec3 v = inward + std::tan(j * M_PI / 402) * edge;
                norm3(v);
                slowest = std::min(slowest, Rate(normals, v));
            }
            if (std::abs(slowest) < 0.02) return;
            ++tried;
            EXPECT_EQ(verdict, slowest > 0) << "case " << which;
        };
        const Normals bottom = Ridge(k, -1), top = Ridge(k, 1);
        check(bottom, AxisSideTest(bottom[0], bottom[1], inward, normal), 0);
        check(top, AxisSideTest(top[0], top[1], inward, normal), 1);
        // Each cone check takes 401 directions times 720 normals, so only every tenth round makes
        // them. Those rounds are even, and so their edges are never the ones set along x.
        if (i % 10 != 0) continue;
        check(FlankAxis(k), ConeSideTestLeft(k, inward, normal), 2);
        check(FlankAxis(-k), ConeSideTestRight(-k, inward, normal), 3);
    }
    EXPECT_GT(tried, 1000);
}

} // namespace
