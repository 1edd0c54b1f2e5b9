// Points between the corners of a polyline are left out, for more and more of them. One line a step: its
// name, the points, the median time, and how many points stay.
#include "benchmarks/Measure.h"
#include "geometry/reduction/qxParallelSegmentsEliminator.h"

#include <cmath>

namespace {

// A square whose sides stray from their lines by up to the distance.
qx2dPolyLine<double> Square(int count, double distance) {
    qx2dPolyLine<double> square;
    qxTPoint2d<double> point(0, 0);
    for (int i = 0; i < count; ++i) {
        const double angle = 0.3 + i * 4 / count * M_PI / 2;
        point += qxTPoint2d<double>(std::cos(angle), std::sin(angle)) * (400.0 / count);
        square.GetPoints().push_back(point + qxTPoint2d<double>(0, distance * std::sin(i * 0.7)));
    }
    return square;
}

} // namespace

int main() {
    const std::pair<const char*, double> kinds[] = {{"exact", 0}, {"near", 0.005}, {"just within", 0.0095}};
    for (const int count : {4000, 16000, 64000})
        for (const auto& [name, distance] : kinds)
            Measure(name, count, [polyLine = Square(count, distance)](int) {
                qx2dPolyLine<double> reduced(polyLine);
                cadcam::qxParallelSegmentsEliminator::Eliminate(reduced, 0.01, false);
                return reduced.GetPoints().size();
            });
}
