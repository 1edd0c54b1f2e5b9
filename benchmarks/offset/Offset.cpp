// Outlines grow and shrink by a small and by a large distance: a regular polygon, the half section of a
// thread, whose corners lie above each other, and many separate squares. One line a step: its name, the
// elements, the median time, and the area that is left or gained.
#include "benchmarks/Measure.h"
#include "geometry/contour/SignedArea.h"
#include "geometry/offset/qx2dContourOffsetterImpl.h"

#include <cmath>

namespace {

using Point = qxTPoint2d<double>;
using Contours = std::vector<qx2dContour<double>>;

qx2dContour<double> Close(std::vector<Point> corners) {
    corners.push_back(corners.front());
    return qx2dContour<double>(qx2dPolyLine<double>(std::move(corners)));
}

Contours Polygon(int count) {
    std::vector<Point> corners;
    for (int i = 0; i < count; ++i) {
        const double angle = 2 * M_PI * i / count;
        corners.push_back({100 * std::cos(angle), 100 * std::sin(angle)});
    }
    return {Close(corners)};
}

Contours Thread(int count) {
    std::vector<Point> corners{{-1, 0}};
    for (int i = 0; i + 2 < count; i += 2) {
        corners.push_back({9, 0.25 * i});
        corners.push_back({10, 0.25 * (i + 1)});
    }
    corners.push_back({-1, 0.25 * count});
    return {Close(corners)};
}

Contours Squares(int count) {
    Contours squares;
    const int perRow = int(std::sqrt(count / 4));
    for (int i = 0; i < count / 4; ++i) {
        const double x = i % perRow * 2, y = i / perRow * 2;
        squares.push_back(Close({{x, y}, {x + 1, y}, {x + 1, y + 1}, {x, y + 1}}));
    }
    return squares;
}

} // namespace

int main() {
    for (const int count : {250, 1000, 4000})
        for (const auto& [name, outlines] : {std::pair("offset polygon", Polygon(count)),
                                             {"offset thread", Thread(count)},
                                             {"offset squares", Squares(count)}})
            for (const double distance : {-0.1, 0.2, 3.})
                Measure(name, count, [&outlines = outlines, distance](int) {
                    double area = 0;
                    for (const auto& outline :
                         cadcam::qx2dContourOffsetterImpl::OffsetContoursOutside(outlines, distance))
                        area += cadcam::GetContourSignedArea(outline);
                    return area;
                });
}
