// A plate's holes are found, and two profiles united, for more and more of them. One line a step: its name,
// the holes or chords, the median time, and the answer.
#include "benchmarks/Measure.h"
#include "geometry/contour/SignedArea.h"
#include "geometry/polygon/ContourNesting.h"
#include "geometry/polygon/qx2dPolygonBooleanUtils.h"

#include <cmath>

namespace {

using PolyLine = qx2dPolyLine<double>;

// The points run counterclockwise from angle 0, without repeating the first one; Close finishes
// the outline.
PolyLine Circle(double x, double y, double radius, int count) {
    PolyLine circle;
    for (int i = 0; i < count; ++i) {
        const double angle = 2 * M_PI * i / count;
        circle.GetPoints().push_back({x + radius * std::cos(angle), y + radius * std::sin(angle)});
    }
    circle.Close();
    return circle;
}

} // namespace

int main() {
    for (const int holes : {500, 2000}) {
        std::vector<PolyLine> plate{PolyLine({{0, 0}, {500, 0}, {500, 500}, {0, 500}, {0, 0}})};
        // Holes of radius 4 stand 10 apart, 45 to a row, which leaves 2 between neighbours. The
        // last of 2,000 is in row 44 at y = 450, so all of them lie within the plate of 500; more
        // than 48 rows would not fit.
        for (int i = 0; i < holes; ++i) plate.push_back(Circle(10 + i % 45 * 10, 10 + i / 45 * 10, 4, 24));
        // The same outlines as contours, so that both calls below nest identical shapes.
        const std::vector<qx2dContour<double>> contours(plate.begin(), plate.end());
        using cadcam::qx2dContourUtils::CreatePolygonsWithHoles;
        Measure("nest polylines", holes,
                [&](int) { return CreatePolygonsWithHoles(plate, 2).front().size(); });
        Measure("nest contours", holes,
                [&](int) { return CreatePolygonsWithHoles(contours, 2).front().size(); });
    }
    for (const int chords : {500, 4000}) {
        // The centres are 50 apart and the radii 100, so the circles overlap widely. True circles
        // would cover about 41,311 together; the chords stay slightly below that.
        const std::vector a{Circle(0, 0, 100, chords)}, b{Circle(50, 0, 100, chords)};
        Measure("unite", chords, [&](int) {
            std::vector<PolyLine> result;
            using namespace cadcam::qx2dPolygonBooleanUtils;
            BooleanOperation(a, b, result, qxUnion);
            return -cadcam::GetPolygonsSignedArea(result);
        });
    }
}
