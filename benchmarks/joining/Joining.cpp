// Shuffled pieces are joined into outlines: those of a gear wheel, and those of a comb, whose ends lie above
// each other. One line a step: its name, the pieces, the median time, and the area.
#include "benchmarks/Measure.h"
#include "geometry/contour/SignedArea.h"
#include "geometry/joining/JoinIntoClosedContours.h"

#include <cmath>
#include <random>

namespace {

using Point = qxTPoint2d<double>;

qx2dContour<double> CutUp(std::vector<Point> corners) {
    corners.push_back(corners.front());
    std::vector<misc::qxAutoPointer<qx2dGeometry<double>>> pieces;
    for (std::size_t i = 1; i < corners.size(); ++i)
        pieces.emplace_back(i % 2 ? new qx2dLine<double>(corners[i - 1], corners[i])
                                  : new qx2dLine<double>(corners[i], corners[i - 1]));
    std::shuffle(pieces.begin(), pieces.end(), std::mt19937(1));
    qx2dContour<double> contour;
    for (const auto& piece : pieces) contour.AddGeometry(piece);
    return contour;
}

qx2dContour<double> Wheel(int count) {
    std::vector<Point> corners;
    for (int i = 0; i < count; ++i) {
        const double angle = 2 * M_PI * i / count, radius = 100 + 5 * std::sin(40 * angle);
        corners.push_back({radius * std::cos(angle), radius * std::sin(angle)});
    }
    return CutUp(corners);
}

qx2dContour<double> Comb(int count) {
    std::vector<Point> corners{{-1, 0}};
    for (int i = 0; i + 4 < count; i += 4)
        for (const Point& corner : {Point(0, i), Point(9, i), Point(9, i + 2), Point(0, i + 2)})
            corners.push_back(corner);
    corners.push_back({-1, double(count)});
    return CutUp(corners);
}

} // namespace

int main() {
    for (const int count : {1000, 16000})
        for (const auto& [name, pieces] : {std::pair("join wheel", Wheel(count)), {"join comb", Comb(count)}})
            Measure(name, count, [&pieces = pieces](int) {
                const auto joined = cadcam::qx2dContourUtils::JoinIntoClosedContours(pieces, 1e-5);
                return std::abs(cadcam::GetContourSignedArea(joined.front()));
            });
}
