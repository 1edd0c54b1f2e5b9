// Brings outlines of more and more points into normal form, and joins a cutter with a holder of 500 points.
// Asks for the outline of each part of a mill with such a holder at 30 depths, as a host that adds a tool
// does, and meshes such a holder of a generic tool at four depths. One line a step: its name, the points, the
// median time, and the number of elements or triangles in the result.
#include "benchmarks/Measure.h"
#include "tools/qxGenericTool.h"
#include "tools/qxMills.h"
#include "tools/qxRevolvedProfileComposition.h"
#include "tools/qxRevolvedProfileNormalization.h"
#include "tools/qxRevolvedSolidDefinition.h"
#include "tools/qxRevolvedToolApproximation.h"
#include "tools/qxToolMeshCreator.h"

#include <cmath>

namespace {

using Contour = qx2dContour<double>;

// A body with a wavy wall, from the bottom up.
Contour Body(int count, double bottom) {
    std::vector<qxTPoint2d<double>> points{{0, bottom}};
    for (int i = 0; i < count; ++i)
        points.push_back({20 + 5 * std::sin(i * 20. / count), bottom + i * 100. / count});
    points.push_back({0, points.back().y});
    return Contour(qx2dPolyLine<double>(points));
}

} // namespace

int main() {
    for (const int count : {1000, 16000}) {
        const Contour outline = Body(count, 0);
        Measure("normal form", count, [&](int) {
            return double(
                cadcam::qxRevolvedProfileNormalization::ToNormedProfile(outline, 1e-5).GetElements().size());
        });
    }
    const Contour cutter(qx2dPolyLine<double>({{0, 0}, {5, 0}, {5, 60}, {0, 60}}));
    for (const auto& [name, bottom] : {std::pair("holder on top", 60.), {"holder over the shank", 40.}})
        Measure(name, 500, [&cutter, holder = Body(500, bottom)](int) {
            Contour composite;
            cadcam::qxRevolvedProfileComposition::ComposeProfile(composite, cutter, 1e-5);
            cadcam::qxRevolvedProfileComposition::ComposeProfile(composite, holder, 1e-5);
            return double(composite.GetElements().size());
        });

    for (const auto& [name, depths, count] :
         {std::tuple("30 depths", 30, 500), {"a depth", 1, 500}, {"a depth", 1, 4000}}) {
        using namespace cadcam;
        const auto units = measures::qxMetric;
        const qxBullMill mill(20, qxHolder(qxRevolvedSolidDefinition<double>(Body(count, 0), units)), 80, 40,
                              CreateArborDefinition(18, 20, units), 3, units);
        Measure(name, count, [&mill, depths = depths](int) {
            std::size_t points = 0;
            for (int depth = 1; depth <= depths; ++depth)
                for (const int part : {qxCuttingPartFlag, qxNonCuttingPartFlag, qxArborFlag, qxHolderFlag}) {
                    const auto selection = qxToolPartSelection::FromFlags(part);
                    points += CreateRevolvedToolApproximation(mill, 0.01, 0.1 * depth, selection)
                                  ->GetPartsPolyline(selection, 0.01)
                                  .GetPoints()
                                  .size();
                }
            return double(points);
        });
    }

    for (const int count : {500, 2000}) {
        const auto holder = misc::MakeAuto<cadcam::qxHolder>(
            cadcam::qxRevolvedSolidDefinition<double>(Body(count, 0), measures::qxMetric));
        const cadcam::qxGenericTool tool({{holder, misc::MakeAuto<qxMatrix<double, 4, 4>>()}}, {}, {}, {},
                                         measures::qxMetric);
        Measure("meshes at four depths", count, [&tool](int) {
            std::size_t triangles = 0;
            for (const double depth : {0.01, 0.5, 2., 5.}) {
                cadcam::qxToolMeshCreator<double> creator(0.01, depth, cadcam::qxAllPartsFlag);
                tool.Accept(creator);
                triangles += creator.GetMesh()->GetTrianglesCount();
            }
            return double(triangles);
        });
    }
}
