/*
 * Checks the meshes of chain saw blades and optic diamond tools against shapes worked out a second
 * way. A saw goes from its description through the mesh creator, and the result is measured
 * against the blade's half width summed over its height. For diamonds the yardstick is the volume
 * enclosed by planes, with a nose of many facets. Random tools from fixed seeds cover odd
 * proportions, and an offset shrinks the bodies. Further tests pin error texts and the heights at
 * which arbor and holder begin.
 */
#include "tests/Thrown.h"
#include "tests/tools/meshes/Bodies.h"
#include "tools/meshes/ToolMeshCreators.h"
#include "tools/qxOpticDiamondGeometry.h"
#include "tools/qxSawingTools.h"

#include <gtest/gtest.h>
#include <random>

using namespace cadcam;

namespace {

using namespace bodies;
constexpr double ToRadians = M_PI / 180;

// The defaults describe a blade that can be meshed, so a test names just the fields it changes.
// Designated initializers must follow the order of declaration, hence upperWidth before the
// options in the cases below.
struct Saw {
    double corner = 20, width = 100, length = 500, straight = 300, upperWidth = 80;
    int option1 = 0, option2 = 1;
    double thickness = 5;

    qxChainSawTool Make(const qxHolder& holder = qxHolder(1)) const {
        return {holder, corner, option1, option2, width, thickness, length, straight, upperWidth, 1};
    }
};

misc::qxAutoPointer<qxTMesh<double>> MeshOf(const Saw& saw, double offset, double tolerance = 1e-4) {
    return MakeMeshCreator(saw.Make(), {tolerance, offset, qxCuttingPartFlag})->CreateMesh(false);
}

// Half the blade's width at a height, from its description.
double GetHalfWidth(const Saw& saw, double z) {
    // With option1 at 1 the corner radius is itself the half width and the width field has no say:
    // a corner of 50 gives a blade 100 wide.
    const double half = saw.option1 == 1 ? saw.corner : saw.width / 2, r = saw.corner,
                 upper = saw.upperWidth / 2, L = saw.length;
    // Below r the side follows a circle around (half - r, r). With the defaults that is (30, 20):
    // the half width is 30 at the bottom and reaches 50 at z = 20.
    const double rounded = z < r ? half - r + std::sqrt(r * r - (r - z) * (r - z)) : half;
    // A corner at least as high as the blade leaves no side above it: radius 60 on a length of 50
    // stays on the arc up to the top.
    if (r >= L) return rounded;
    if (saw.option2 == 0) {
        const double start = std::max(saw.straight, r);
        // The taper runs linearly from start to the top. With straight 300, length 500 and half
        // widths of 50 and 40, z = 400 gives 45. If start equals L, the division by zero yields
        // minus infinity below the top, which the max turns into no taper.
        return z < r ? rounded : half + std::max((z - start) / (L - start), 0.0) * (upper - half);
    }
    // The tangent from (upper, L) to the circle, found by bisection of its angle.
    double low = -M_PI / 2, high = M_PI / 2;
    // Signed distance of (upper, L) from the tangent at angle a, measured from the circle's
    // center. It is -L at -90 degrees, and the tangent through the point lies where it turns
    // positive, so a negative gap moves low up.
    const auto getGap = [&](double a) {
        return (upper - half + r) * std::cos(a) + (L - r) * std::sin(a) - r;
    };
    // Sixty halvings shrink an interval of pi to about 3e-18, finer than a double can tell apart
    // here.
    for (int i = 0; i < 60; ++i) {
        const double middle = (low + high) / 2;
        (getGap(middle) < 0 ? low : high) = middle;
    }
    // The height at which the arc hands over to the tangent. The defaults give an angle of about
    // 0.0208 and a touch at 20.42; from there the side leans in and arrives at 40 for z = 500.
    const double touch = r + r * std::sin(low);
    return z < touch ? half - r + std::sqrt(std::max(r * r - (r - z) * (r - z), 0.0))
                     : half - r + r * std::cos(low) + (touch - z) * std::tan(low);
}

double GetBladeVolume(const Saw& saw) {
    constexpr int steps = 20000;
    // Midpoint rule over thin slices of the height. The half width counts twice, once for either
    // side of the blade.
    double sum = 0;
    for (int i = 0; i < steps; ++i) sum += GetHalfWidth(saw, saw.length * (i + 0.5) / steps);
    return 2 * sum * saw.length / steps * saw.thickness;
}

TEST(SawMesh, HasTheShapeOfItsBlade) {
    const Saw saws[]{{},
                     {.straight = 500, .upperWidth = 100, .option2 = 0},
                     {.straight = 500, .option2 = 0}, // no room for a taper: its sides are straight
                     {.option2 = 0},
                     {.corner = 50, .option1 = 1},
                     {.corner = 50.005}, // half the width, but for rounding
                     {.corner = 60, .length = 50, .option1 = 1},
                     {.straight = 10, .option2 = 0}};
    for (const Saw& saw : saws) {
        const auto blade = MeshOf(saw, 0, 1e-5);
        EXPECT_TRUE(IsClosed(*blade));
        Saw expected = saw;
        // A straight part as long as the blade leaves the taper no height, so the sides stay 100
        // apart and the default upper width of 80 has no effect.
        if (saw.straight == saw.length) expected.upperWidth = saw.width;
        const double volume = GetBladeVolume(expected);
        EXPECT_NEAR(GetVolume(*blade), volume, 1e-4 * volume) << &saw - saws;
        EXPECT_EQ(blade->ComputeBoundingBox().max.z, saw.length);
    }
}

// Also with corners and chords of any size.
TEST(SawMesh, ShrinksAndStaysClosed) {
    std::mt19937 random(5);
    const auto any = [&](double low, double high) {
        return std::uniform_real_distribution<>(low, high)(random);
    };
    int meshed = 0;
    for (int i = 0; i < 3000; ++i) {
        Saw saw{.corner = any(0.01, 40), .width = any(20, 150), .length = any(30, 500)};
        saw.straight = any(0.1, 1) * saw.length;
        saw.upperWidth = any(0.3, 1) * saw.width;
        // The periods 5 and 2 share no factor, so ten rounds in a row bring up the four pairs of
        // options.
        saw.option1 = int(i % 5 == 0);
        saw.option2 = int(i % 2);
        // Drawing the exponent spreads the tolerances evenly over the magnitudes from 0.001 to 1.
        const double tolerance = std::pow(10, any(-3, 0)), offset = any(0.01, 2);
        misc::qxAutoPointer<qxTMesh<double>> whole, small;
        try {
            whole = MeshOf(saw, 0, tolerance);
            small = MeshOf(saw, offset, tolerance);
        } catch (const misc::qxException&) {
            continue; // wider corners than blades
        }
        ++meshed;
        ASSERT_TRUE(IsClosed(*whole)) << i;
        ASSERT_TRUE(IsClosed(*small)) << i;
        // All sides moved: by the offset at least, but for the corners at the holder.
        const double volume = GetVolume(*small), before = GetVolume(*whole);
        ASSERT_GT(volume, 0) << i;
        // Losing the offset on both faces alone scales the volume by this factor, 0.6 for an
        // offset of 1 on a thickness of 5. The outline shrinks as well, so the result must be
        // strictly smaller.
        ASSERT_LT(volume, before * (saw.thickness - 2 * offset) / saw.thickness) << i;
        const auto box = small->ComputeBoundingBox();
        ASSERT_NEAR(box.min.z, offset, 1e-9);
        ASSERT_LE(box.max.z, saw.length + 1e-9);
        ASSERT_NEAR(box.max.y, saw.thickness / 2 - offset, 1e-9);
        for (const Point& p : std::as_const(*small).GetPoints()) {
            // Near the holder the corners may move by less, so points within three offsets and a
            // corner radius of the top are left out.
            if (p.z > saw.length - 3 * offset - saw.corner) continue;
            ASSERT_LE(std::abs(p.x), GetHalfWidth(saw, p.z) - 0.7 * offset + 1e-6) << i;
        }
    }
    // Refused blades are skipped above. This keeps the test from passing with hardly a mesh looked
    // at.
    EXPECT_GT(meshed, 2000);
}

TEST(SawMesh, RefusesWhatLeavesNoBlade) {
    // Texts must match to the letter, spelling and blanks included. NAN is there because it fails
    // every ordered comparison, so a test for tolerance <= 0 would let it through. In the last
    // case the top edge at (30.5, 21) lies inside the corner's circle of radius 20 around (30,
    // 20), and no tangent leads there.
    const struct {
        Saw saw;
        double offset, tolerance;
        const char* text;
    } cases[]{
        {{}, 0, 0, " Profile Tolerance must be greater than zero. "},
        {{}, 0, NAN, " Profile Tolerance must be greater than zero. "},
        {{}, 2.6, 0.01, " Blade thickness is not big enough for the coll det tolernace."},
        {{.corner = 60}, 0, 0.01, " Lower/ upper blade width is not big enough for the coll det tolernace."},
        {{.upperWidth = 2},
         2,
         0.01,
         " Lower/ upper blade width is not big enough for the coll det tolernace."},
        {{.corner = 20, .length = 21, .upperWidth = 61},
         0,
         0.01,
         " Tool can not be constructed. The upper tool width is to small for the choosen tool height. "}};
    for (const auto& c : cases) EXPECT_EQ(MessageOf([&] { MeshOf(c.saw, c.offset, c.tolerance); }), c.text);
    EXPECT_EQ(MessageOf([] {
                  MakeMeshCreator(qxGenericSawingTool(), {0.01, 0});
              }),
              "qxSawingToolMeshCreator: Not implemented!");
}

TEST(SawMesh, HolderStandsOnTheWholeBlade) {
    const qxChainSawTool saw = Saw{}.Make(CreateHolderDefinition({{0, 0}, {30, 0}, {30, 40}}, 1));
    for (const double offset : {0.0, 0.5}) {
        const auto holder = MakeMeshCreator(saw, {0.01, offset, qxHolderFlag})->CreateMesh(false);
        const auto box = holder->ComputeBoundingBox();
        EXPECT_NEAR(box.min.z, 500 + offset, 1e-9);
        EXPECT_NEAR(box.max.z, 540 - offset, 1e-9);
        // The outline is a cylinder of radius 30 and height 40 that begins at the full blade
        // length of 500. An offset of 0.5 leaves radius 29.5 and height 39; one percent allows for
        // the chords of the mesh.
        const double volume = M_PI * std::pow(30 - offset, 2) * (40 - 2 * offset);
        EXPECT_NEAR(GetVolume(*holder), volume, 0.01 * volume);
    }
}

struct Diamond {
    double radius, included, clearance, rake, length, width, thickness;
    int clearanceType, side;

    // The constructor's order differs from that of the fields: clearanceType goes before
    // clearance, and side before length.
    qxOpticDiamondTool Make() const {
        return {CreateHolderDefinition({{0, 0}, {20, 0}, {20, 30}}, 1),
                CreateArborDefinition(5, 10, 1),
                radius,
                included,
                clearanceType,
                clearance,
                rake,
                side,
                length,
                width,
                thickness,
                1};
    }
};

// Draws until count tools have been accepted. Refused ones use up a value of i, which also picks
// the clearance type and the side, so six tries in a row go through their six pairs.
std::vector<qxOpticDiamondTool> MakeRandomDiamonds(int count) {
    std::mt19937 random(7);
    const auto any = [&](double low, double high) {
        return std::uniform_real_distribution<>(low, high)(random);
    };
    std::vector<qxOpticDiamondTool> tools;
    for (int i = 0; int(tools.size()) < count; ++i) {
        try {
            tools.push_back(Diamond{any(0.2, 3), any(5, 85), any(1, 20), any(-20, 20), any(10, 30),
                                    any(2, 10), any(1, 4), i % 2, i / 2 % 3}
                                .Make());
        } catch (const misc::qxException&) {
        }
    }
    return tools;
}

// The body behind its planes, with a nose of many more of them than any mesh has.
double GetDiamondVolume(const qxOpticDiamondTool& tool, double offset) {
    using namespace qxOpticDiamondGeometry;
    const ClearanceSurface surface(tool);
    const Planes all = ComputePlanes(tool, surface, offset);
    std::vector<Plane> front{all[Junction], all[Bottom], all[Rake], all[SideMinusY]},
        back{all[Top], all[Bottom], all[Back], all[SideMinusY]};
    // Planes enclose a convex body only, so the tool is split at the junction and the halves are
    // added. The back half needs the same plane turned round, given by its reversed normal and a
    // point on it.
    back.push_back({-1.0 * all[Junction].normal, all[Junction].offset * all[Junction].normal});
    for (auto* body : {&front, &back}) {
        body->push_back(tool.GetMidPlaneOption() == 0 ? all[SidePlusY] : all[Middle]);
        constexpr int steps = 150;
        const double included = tool.GetIncludedAngle() * ToRadians;
        // The generators sweep from -included to +included: i = 0 gives the one end, i = 75 the
        // middle and i = 150 the other end.
        for (int i = 0; i <= steps; ++i) {
            const auto g = surface.GetGenerator(included * (2.0 * i / steps - 1), offset);
            if (tool.GetMidPlaneOption() == 0 || i < steps) body->push_back({g.normal, g.point});
        }
    }
    return SumPyramids(front) + SumPyramids(back);
}

TEST(DiamondMesh, RandomToolsHaveTheirVolume) {
    for (const qxOpticDiamondTool& tool : MakeRandomDiamonds(40))
        for (const double offset : {0.0, 0.1}) {
            const auto body = MakeMeshCreator(tool, {1e-4, offset, qxCuttingPartFlag | qxNonCuttingPartFlag})
                                  ->CreateMesh(false);
            EXPECT_TRUE(IsClosed(*body));
            const double volume = GetDiamondVolume(tool, offset);
            EXPECT_NEAR(GetVolume(*body), volume, 1e-3 * volume) << tool.GetMidPlaneOption();
            const auto box = body->ComputeBoundingBox();
            EXPECT_NEAR(box.max.z, tool.GetLength() - offset, 1e-9);
            if (offset == 0) {
                EXPECT_NEAR(box.min.z, 0, 1e-9);
            }
        }
}

TEST(DiamondMesh, HolderStandsOnTheArborBehindTheShank) {
    const qxOpticDiamondTool tool = Diamond{1, 40, 10, 0, 20, 6, 3, 0, 0}.Make();
    for (const double offset : {0.0, 0.5}) {
        const auto box = [&](int part) {
            const auto mesh = MakeMeshCreator(tool, {0.01, offset, std::uint32_t(part)})->CreateMesh(false);
            EXPECT_TRUE(IsClosed(*mesh));
            EXPECT_GT(GetVolume(*mesh), 0);
            return mesh->ComputeBoundingBox();
        };
        const auto arbor = box(qxArborFlag), holder = box(qxHolderFlag);
        EXPECT_NEAR(arbor.min.z, 20 + offset, 1e-9);
        EXPECT_NEAR(arbor.max.z, 30 - offset, 1e-9);
        // The arbor has a diameter of 5 around an axis at x = -3, so it reaches to -0.5, or to -1
        // with an offset of 0.5.
        EXPECT_NEAR(arbor.max.x, -3 + 2.5 - offset, 1e-9);
        EXPECT_NEAR(holder.min.z, 30 + offset, 1e-9);
    }
    // Asking for no part is no error and gives an empty mesh, whereas a tolerance of zero is
    // refused.
    EXPECT_TRUE(MakeMeshCreator(tool, {0.01, 0, 0})->CreateMesh(false)->GetTriangles().empty());
    EXPECT_EQ(MessageOf([&] {
                  MakeMeshCreator(tool, {0, 0})->CreateMesh(false);
              }),
              " Profile Tolerance must be greater than zero. ");
}

} // namespace
