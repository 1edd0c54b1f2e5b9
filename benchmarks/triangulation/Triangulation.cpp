// Plates with more and more holes become triangles, and more and more small meshes one. One line a step: its
// name, the holes or meshes, the median time, and the triangles.
#include "benchmarks/Measure.h"
#include "geometry/mesh/MergeMeshes.h"
#include "geometry/utilities/WMAdapter.h"

#include <cmath>

namespace {

using Mesh = misc::qxAutoPointer<qxTMesh<double>>;

qx2dPolyLine<double> Circle(double x, double y, double radius) {
    qx2dPolyLine<double> circle;
    for (int i = 0; i < 24; ++i)
        circle.GetPoints().push_back(
            {x + radius * std::cos(i * M_PI / 12), y + radius * std::sin(i * M_PI / 12)});
    circle.Close();
    return circle;
}

} // namespace

int main() {
    using namespace cadcam;
    for (const int holes : {100, 400, 1600}) {
        std::vector plate{qx2dPolyLine<double>({{0, 0}, {400, 0}, {400, 400}, {0, 400}, {0, 0}})};
        for (int i = 0; i < holes; ++i) plate.push_back(Circle(5 + i % 40 * 10, 5 + i / 40 * 10, 4));
        Measure("triangulate", holes, [&](int) { return WMAdapter::EarClipPolygon(plate).size(); });
    }
    for (const int count : {1000, 4000}) {
        std::vector<Mesh> meshes(count);
        for (int i = 0; i < count; ++i)
            WMAdapter::TriangulatePolyLines(meshes[i], {Circle(i % 60 * 10, i / 60 * 10, 4)}, 0.0, 1, false,
                                            WMAdapter::qxPlaneXY);
        Measure("merge", count, [&](int) {
            qxTMesh<double> target(1);
            MergeMeshes(target, meshes.begin(), meshes.end());
            return target.GetTrianglesCount();
        });
    }
}
