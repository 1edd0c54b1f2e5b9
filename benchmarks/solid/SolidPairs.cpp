// What a check of a pair costs beside the kernel's own time, and the distance of a point from a large mesh.
// One line a scene: its name, the median time, and the answer.
#include "benchmarks/Measure.h"
#include "collision/distance/DistCalc.h"
#include "collision/solid/Factories.h"
#include "geometry/mesh/qxTMesh.h"

#include <cmath>

namespace {

using Point = qxTPoint3d<double>;

// A wavy plate of 400 by 200 cells of unit length.
qxTMesh<double> Plate() {
    constexpr std::uint32_t nx = 400, ny = 200;
    qxTMesh<double> mesh(1);
    for (std::uint32_t i = 0; i <= nx; ++i)
        for (std::uint32_t j = 0; j <= ny; ++j)
            mesh.GetPoints().push_back({double(i), double(j), std::sin(0.1 * i) * std::cos(0.1 * j)});
    for (std::uint32_t i = 0; i < nx; ++i)
        for (std::uint32_t j = 0; j < ny; ++j) {
            const std::uint32_t a = i * (ny + 1) + j, b = a + ny + 1;
            mesh.GetTriangles().push_back({{a, b, b + 1}, {-1, -1, -1}, {}});
            mesh.GetTriangles().push_back({{a, b + 1, a + 1}, {-1, -1, -1}, {}});
        }
    return mesh;
}

} // namespace

int main() {
    const auto mesh = Plate();
    const int triangles = int(mesh.GetTrianglesCount());
    const auto factory = solid::CreateCollObjectFactory();
    const auto at = [](double x, double y, double z) { return misc::MakeAuto<qx3dPoint<double>>(x, y, z); };
    const auto plate = factory->CreateFrom3dObject(mesh, "plate");
    const auto tool =
        factory->CreateFrom3dObject(qxCylinder<double>(at(0, 0, 0), at(0, 0, 50), 7, 5), "tool");
    const auto checker = solid::CreateCollChecker(plate, tool, std::vector<double>{0.0});
    // Above the crest of a wave, which is 1 high.
    constexpr double crestX = 204, crestY = 63;
    const auto moveTool = [&](double x, double z) {
        tool->placement = qxMatrix4<double>::CreateTranslation({x, crestY, z});
        tool->Update();
    };
    for (const double z : {0.9, 1.1}) {
        const char* state = z < 1 ? "touching" : "apart";
        moveTool(crestX, z);
        std::printf("%s\n", state);
        Measure("  unchanged pair", triangles, [&](int) { return checker->Check(); });
        Measure("  moved pair", triangles, [&](int k) {
            moveTool(crestX + 1e-4 * k, z);
            return checker->Check();
        });
    }
    std::printf("distance of a point\n");
    const auto calculator = solid::CreateDistCalcMesh(mesh);
    Measure("  nearby queries", triangles, [&](int k) {
        return calculator->GetDistance({200 + 0.01 * k, 100, 20});
    });
    Measure("  scattered queries", triangles, [&](int k) {
        return calculator->GetDistance({double(k * 97 % 400), double(k * 61 % 200), 20});
    });
}
