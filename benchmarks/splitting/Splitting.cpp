// Cuts rings of lines where they meet, and finds arcs in outlines of short lines. One line a step: its name,
// the elements, the median time, and how many elements come out.
#include "benchmarks/Measure.h"
#include "geometry/fitting/qxContourArcFitter.h"
#include "geometry/splitting/qxSplitGeometries.h"

#include <cmath>

namespace {

using Point = qxTPoint2d<double>;
using Elements = std::vector<misc::qxAutoPointer<qx2dGeometry<double>>>;

// The radius changes from point to point when the ring zigzags, and its lines cross each other.
Elements MakeRing(int count, double zigzag) {
    const auto getPoint = [&](int i) {
        const double angle = 2 * M_PI * (i % count + (i % 4 == 1 ? zigzag : 0)) / count,
                     radius = 100 + i % 2 * zigzag;
        return Point(radius * std::cos(angle), radius * std::sin(angle));
    };
    Elements ring;
    for (int i = 0; i < count; ++i) ring.emplace_back(new qx2dLine<double>(getPoint(i), getPoint(i + 1)));
    return ring;
}

qx2dPolyLine<double> MakePolyLine(int count, Point (*getPoint)(double)) {
    std::vector<Point> points;
    for (int i = 0; i <= count; ++i) points.push_back(getPoint(double(i) / count));
    return qx2dPolyLine<double>(points);
}

} // namespace

int main() {
    for (const int count : {1000, 8000}) {
        const auto split = [](const Elements& elements, double tolerance) {
            return double(cadcam::qxSplitGeometries::SplitGeometries(elements, tolerance).size());
        };
        const Elements ring = MakeRing(count, 0), zigzag = MakeRing(count, 3);
        Measure("ring", count, [&](int) { return split(ring, 1e-6); });
        Measure("zigzag", count, [&](int) { return split(zigzag, 1e-6); });
        Measure("ring, coarse", count, [&](int) { return split(ring, 0.05); });

        const auto arc =
            MakePolyLine(count, [](double t) { return Point(50 * std::cos(t), 50 * std::sin(t)); });
        const auto parabola = MakePolyLine(count, [](double t) { return Point(50 * t, 50 * t * t); });
        const cadcam::qxContourArcFitter fitter(1000);
        const auto fit = [&](const qx2dPolyLine<double>& polyLine) {
            return double(fitter.FitPolyLine(polyLine, 0.001).GetElements().size());
        };
        Measure("arc", count, [&](int) { return fit(arc); });
        Measure("parabola", count, [&](int) { return fit(parabola); });
    }
}
