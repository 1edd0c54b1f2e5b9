/*
 * Checks the solid that a round bar and an extruded profile have in common, with limits in height
 * and to the side. The volume of the mesh is compared with a sum over small cells that is computed
 * independently, and that only means something if the mesh is closed, so this is checked first.
 * Further tests change the height of a finished solid, write it as text and go through the input
 * that is refused.
 */
#include "geometry/contour/PointLocation.h"
#include "geometry/utilities/qxCylinderPolyLineIntersection.h"
#include "tests/Thrown.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <map>
#include <unistd.h>

using intersect::qxCylinderPolyLineIntersection;

namespace {

using PolyLine = qx2dPolyLine<double>;

// Stands for no limit to the side. It is finite, so it can be negated and compared like any other
// limit.
constexpr double kFar = 1e308;

const PolyLine kPlate({{0, -5}, {20, -5}, {20, 5}, {0, 5}, {0, -5}});
const PolyLine kHook({{0, -5}, {0, 3}, {12, 4}, {15, 1}, {6, 0}, {14, -2}, {9, -5}, {0, -5}}); // clockwise

// Sums signed tetrahedra from the origin. The result is the volume only for a closed mesh, and it
// is positive only if the triangles face outward.
double GetVolume(const qxTMesh<double>& mesh) {
    double volume = 0;
    for (const auto& t : mesh.GetTriangles())
        volume += Dot(mesh.GetPoints()[t.point[0]],
                      Cross(mesh.GetPoints()[t.point[1]], mesh.GetPoints()[t.point[2]])) /
                  6;
    return volume;
}

// Neighbours must walk their shared edge in opposite directions, which cancels to 0. An open
// border leaves 1 or -1, and a flipped neighbour leaves 2 or -2. A failure ends this function but
// not the calling test.
void ExpectClosed(const qxTMesh<double>& mesh) {
    std::map<std::pair<std::uint32_t, std::uint32_t>, int> edges;
    for (const auto& t : mesh.GetTriangles())
        for (int i = 0; i < 3; ++i) {
            ++edges[{t.point[i], t.point[(i + 1) % 3]}];
            --edges[{t.point[(i + 1) % 3], t.point[i]}];
        }
    for (const auto& [edge, balance] : edges) ASSERT_EQ(balance, 0);
}

} // namespace

TEST(CylinderPolyLineIntersection, IsTheCommonSolid) {
    // The two heights may come in either order, and a radius of 0 is raised to 5, half the width
    // of the plate.
    const struct {
        const char* name;
        const PolyLine& profile;
        double radius, height1, height2, lowerV, upperV;
    } cases[] = {{"whole", kPlate, 5, -9, 9, kFar, kFar},
                 {"just held", kHook, 0, -9, 9, kFar, kFar},
                 {"flatter than the bar", kPlate, 8, 9, -9, kFar, kFar},
                 {"cut off in height", kHook, 5, -1, 3, kFar, kFar},
                 {"above the middle", kHook, 5, 1, 3, kFar, kFar},
                 {"below the middle, of a wider bar", kPlate, 8, -2, -1, kFar, kFar},
                 {"cut off aside", kHook, 6, -2, 2, -3, 2}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const qxCylinderPolyLineIntersection solid(c.profile, 1e-4, c.radius, c.height1, c.height2, c.lowerV,
                                                   c.upperV);
        const auto mesh = solid.GetResultingMesh();
        ExpectClosed(*mesh);

        const double radius = std::max(c.radius, 5.0);
        const double low = std::min(c.height1, c.height2), high = std::max(c.height1, c.height2);
        constexpr double step = 0.05;
        double expected = 0;
        // Samples the middle of each cell, which keeps v off the border at 5.
        for (double v = -5 + step / 2; v < 5; v += step) {
            // The lower limit counts by its size, so -3 and 3 both cut at v = -3.
            if (v < -std::abs(c.lowerV) || v > c.upperV) continue;
            // The arc is shifted so that its top is at 5 for any radius. At v = 3 a radius of 5
            // gives 4, and a radius of 8 gives 7.42 - 3 = 4.42.
            const double half = std::sqrt(radius * radius - v * v) - (radius - 5);
            // The part of the bar, from -half to half, that lies between the two heights. It is
            // negative where they don't overlap.
            const double thickness = std::min(half, high) - std::max(-half, low);
            if (thickness <= 0) continue;
            for (double u = step / 2; u < 20; u += step)
                if (cadcam::GetPointLocation({u, v}, c.profile, 1e-12) != cadcam::qxOutside)
                    expected += thickness * step * step;
        }
        // Half a percent leaves room for the cells and for the chords of the mesh.
        EXPECT_NEAR(GetVolume(*mesh), expected, 0.005 * expected);
    }
}

TEST(CylinderPolyLineIntersection, GrowsInHeightAndBack) {
    // At v = 4 the bar still reaches 3.93, above the limit of 2, so top and bottom are flat faces
    // of 20 by 8.
    qxCylinderPolyLineIntersection solid(kPlate, 0.01, 8, -2, 2, 4, 4);
    const auto mesh = solid.GetResultingMesh();
    const double volume = GetVolume(*mesh), area = 20 * 8;
    // Both faces move by 0.5, which adds one full area. The mesh fetched earlier shows the change,
    // since it is the solid's own.
    solid.Thicken(0.5);
    EXPECT_NEAR(GetVolume(*mesh), volume + area, 1e-9);
    // Only 0.5 was added, so taking away 0.6 changes nothing.
    solid.Thin(0.6);
    EXPECT_NEAR(GetVolume(*mesh), volume + area, 1e-9);
    solid.Thin(0.5);
    EXPECT_NEAR(GetVolume(*mesh), volume, 1e-9);

    auto point = mesh->GetPoints()[0];
    point.y = -1;
    // Points move away from the middle, so -1 goes down to -4.
    qxCylinderPolyLineIntersection::ThickenPoint(point, -3); // the sign doesn't count
    EXPECT_EQ(point.y, -4);
    // Thinning doesn't stop at the middle: -4 + 5 = 1.
    qxCylinderPolyLineIntersection::ThinPoint(point, 5);
    EXPECT_EQ(point.y, 1);
}

TEST(CylinderPolyLineIntersection, IsWrittenAsText) {
    // The process id keeps test runs that go on at the same time out of each other's folder.
    const auto folder = std::filesystem::temp_directory_path() / ("bar" + std::to_string(getpid()));
    std::filesystem::create_directory(folder);
    const qxCylinderPolyLineIntersection solid(kPlate, 0.1, 5, -2, 2, kFar, kFar);
    solid.WriteResultingMeshToStl(folder.string());
    std::ifstream file(folder / "qxvCPLIResultingMesh.stl");
    std::size_t triangles = 0;
    // Each triangle of the text starts with one such line, and the indentation is part of the
    // match.
    for (std::string line; std::getline(file, line);) triangles += line.starts_with("  facet normal");
    EXPECT_EQ(triangles, solid.GetResultingMesh()->GetTrianglesCount());
    std::filesystem::remove_all(folder);
}

TEST(CylinderPolyLineIntersection, RefusesWhatItCantBuild) {
    // The plate reaches 5 to either side, so a radius of 4 can't hold it. The last profile runs
    // back on itself and encloses nothing.
    const struct {
        PolyLine profile;
        double tolerance, radius;
        std::uint32_t code;
        const char* message;
    } cases[] = {
        {kPlate, 0, 5, 1, "Tolerance must be greater than 0."},
        {kPlate, 0.01, 4, 2,
         "For this profile the radius must be at least 5.000000 . You have inserted 4.000000"},
        {kPlate, 4, 5, 3, "Impossible to subdivide the contour at least once. Please decrease tolerance."},
        {PolyLine({{0, 0}, {1, 0}, {0, 0}}), 0.01, 5, 7053, "Contour triangulation error"}};
    for (const auto& c : cases) {
        const auto error = Thrown(
            [&] { qxCylinderPolyLineIntersection(c.profile, c.tolerance, c.radius, -9, 9, -kFar, kFar); });
        EXPECT_EQ(error.code, c.code);
        EXPECT_EQ(ToAnsi(error.message), c.message);
    }
    // The bar only reaches up to 5, so nothing is left between the heights 6 and 9.
    EXPECT_EQ(Thrown([] { qxCylinderPolyLineIntersection(kPlate, 0.1, 5, 6, 9, -9, 9); }).code, 7053u);
    // The profile doesn't return to its first point.
    EXPECT_EQ(Thrown([] {
                  qxCylinderPolyLineIntersection(PolyLine({{0, 0}, {1, 0}, {1, 1}}), 0.1, 5, -9, 9, -9, 9);
              }).code,
              2192u);
    // This error has its own type, so callers can tell it from the others.
    EXPECT_THROW(qxCylinderPolyLineIntersection(kPlate, 0.01, 4, -9, 9, -kFar, kFar),
                 qxCylinderPolyLineIntersection::RadiusException);
    // A little too small is as large as needed.
    qxCylinderPolyLineIntersection(kPlate, 0.01, 4.995, -9, 9, -kFar, kFar);
}
