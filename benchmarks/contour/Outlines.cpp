// Whether an outline crosses itself, and where 10,000 points lie in it, for outlines of more and more points.
// One line a step: its name, the points, the median time, and the answer.
#include "benchmarks/Measure.h"
#include "geometry/contour/PointLocation.h"
#include "geometry/contour/SplitAtYExtrema.h"
#include "geometry/contour/qx2dSelfIntersectionChecker.h"

#include <cmath>

namespace {

using Point = qxTPoint2d<double>;

// A gear wheel.
qx2dPolyLine<double> Outline(int count) {
    std::vector<Point> points;
    for (int i = 0; i < count; ++i) {
        const double angle = 2 * M_PI * i / count, radius = 100 + 5 * std::sin(40 * angle);
        points.push_back({radius * std::cos(angle), radius * std::sin(angle)});
    }
    points.push_back(points.front());
    return qx2dPolyLine<double>(points);
}

} // namespace

int main() {
    for (const int count : {1000, 4000, 16000, 64000}) {
        const qx2dPolyLine<double> outline = Outline(count);
        Measure("self-intersection", count,
                [&](int) { return cadcam::qx2dSelfIntersectionChecker::HasSelfIntersections(outline); });
        const qx2dContour<double> lines(outline);
        Measure("the same of a contour", count,
                [&](int) { return cadcam::qx2dSelfIntersectionChecker::HasSelfIntersections(lines); });
        const qx2dContour<double> contour = cadcam::SplitContourAtYExtrema(qx2dContour<double>(outline));
        const cadcam::qx2dGeometryTree<double, misc::qxAutoPointer> tree(
            {contour.GetElements().begin(), contour.GetElements().end()});
        Measure("location", count, [&](int) {
            int inside = 0;
            for (int i = 0; i < 10000; ++i) {
                const Point p(i % 100 * 2.2 - 110, i / 100 * 2.2 - 110);
                inside += cadcam::GetPointLocation(p, tree, 1e-9) == cadcam::qxInside;
            }
            return inside;
        });
    }
}
