// What it takes to prepare the mesh of a machine part: a million triangles, and a quarter of them to compare.
// One line a step: its name, the triangles, the median time, and the answer.
#include "benchmarks/Measure.h"
#include "geometry/mesh/qx3dObjectTransformation.h"
#include "geometry/mesh/qxMeshConverter.h"
#include "geometry/mesh/qxMeshDecimator.h"
#include "geometry/mesh/qxTMeshBuilder.h"

#include <cmath>
#include <numbers>

namespace {

using Mesh = qxTMesh<double>;
using Point = qxTPoint3d<double>;

// A wavy square of two triangles a cell, each of them with points of its own.
qxTMeshBuilder<double> LooseTriangles(int cells) {
    const auto at = [](int i, int j) { return Point(i, j, 5 * std::sin(0.1 * i) * std::cos(0.1 * j)); };
    qxTMeshBuilder<double> triangles(1e-6);
    for (int i = 0; i < cells; ++i)
        for (int j = 0; j < cells; ++j) {
            triangles.AddTriangle(at(i, j), at(i + 1, j), at(i + 1, j + 1), {0, 0, 1});
            triangles.AddTriangle(at(i, j), at(i + 1, j + 1), at(i, j + 1), {0, 0, 1});
        }
    return triangles;
}

// Of twice as many triangles as cells squared.
Mesh MakeTorus(int cells) {
    const auto at = [cells](int i, int j) {
        const double around = 2 * std::numbers::pi * (i % cells) / cells,
                     across = 2 * std::numbers::pi * (j % cells) / cells;
        const double radius = 50 + 20 * std::cos(across);
        return Point(radius * std::cos(around), radius * std::sin(around), 20 * std::sin(across));
    };
    qxTMeshBuilder<double> triangles(1e-6);
    for (int i = 0; i < cells; ++i)
        for (int j = 0; j < cells; ++j) {
            triangles.AddTriangle(at(i, j), at(i + 1, j), at(i + 1, j + 1), {});
            triangles.AddTriangle(at(i, j), at(i + 1, j + 1), at(i, j + 1), {});
        }
    Mesh mesh(measures::qxMetric);
    mesh.AssignWeldingPoints(triangles);
    return mesh;
}

} // namespace

int main() {
    const auto turn = qxMatrix<double, 4, 4>::CreateRotationDeg(Point(1, 2, 3).GetNormalized(), 30);
    for (const int cells : {354, 707}) {
        const qxTMeshBuilder<double> loose = LooseTriangles(cells);
        Mesh mesh(measures::qxMetric);
        mesh.AssignWeldingPoints(loose);
        const int count = int(mesh.GetTrianglesCount());
        Measure("weld", count, [&](int) {
            Mesh welded(measures::qxMetric);
            welded.AssignWeldingPoints(loose);
            return double(std::as_const(welded).GetPoints().size());
        });
        Measure("convert", count, [&](int) {
            qxTMesh<float> converted(measures::qxMetric);
            qxMeshConverter::Convert(mesh, converted);
            return double(converted.GetTrianglesCount());
        });
        Measure("box", count, [&](int) {
            mesh.GetPoints(); // may have changed them
            return std::as_const(mesh).GetBoundingBox().GetVolume();
        });
        Measure("transform", count, [&](int) {
            const qx3dObject<double>& object = mesh;
            return cadcam::qx3dObjectTransformation::Transform(object, turn)->GetBoundingBox().GetVolume();
        });
        const Mesh torus = MakeTorus(cells);
        Measure("decimate", count, [&](int) {
            Mesh decimated = torus;
            OpenMeshUtils::qxMeshDecimator::DecimateMesh::CollapseEdges(decimated, 0.05, true, {});
            return double(decimated.GetTrianglesCount());
        });
    }
}
