/*
 * Builds random half sections of tool holders as closed contours for the offset tests.
 * RandomHolder lists sharp corners from the axis outwards and up, with whole radii, and hands them
 * to RoundEdges, which rounds some, shakes them all but the first and last, and joins the pieces.
 * Both draw from the generator of the base class, so the results depend on the order of the calls.
 */
#pragma once
#include "tests/geometry/joining/OutlinePieces.h"

namespace cadcam {

// Half sections of holders, with x as the radius.
class HolderProfiles : public OutlinePieces<double> {
protected:
    int RandomInt(int low, int high) { return std::uniform_int_distribution<int>(low, high)(random); }

    // Stands on 0 and is closed along the axis. Steps and collars are round or sharp, with a blind bore from
    // above if asked for, and the numbers went through a text.
    Contour RandomHolder(bool isBored) {
        std::vector<Point> corners{{0, 0}};
        double z = 0;
        for (int i = RandomInt(2, 6), radius = 0; i > 0; --i) {
            // Steps of 3 to 29 modulo 32 keep neighbouring radii at least 3 apart, so no shelf
            // vanishes: 20 + 15 gives 35 % 32 = 3.
            radius = (radius + RandomInt(3, 29)) % 32;
            corners.push_back({radius + 9., z});
            corners.push_back({radius + 9. - RandomInt(0, 1), z += RandomInt(4, 40)});
        }
        if (isBored) {
            // Below middle the bore is wider by 1. It reaches a radius of 6 at most, inside the
            // thinnest wall at 8.
            const double radius = RandomInt(2, 5), middle = z * Random(0.5, 0.8),
                         bottom = z * Random(0.1, 0.4);
            corners.insert(corners.end(), {Point(radius, z), Point(radius, middle), Point(radius + 1, middle),
                                           Point(radius + 1, bottom), Point(0, bottom)});
        } else {
            corners.push_back({0, z});
        }
        return RoundEdges(corners, std::pow(10, Random(-8, -4)));
    }

private:
    Contour RoundEdges(const std::vector<Point>& corners, double noise) {
        std::vector<Element> elements;
        Point at = corners.front();
        const auto lineTo = [&](const Point& next) {
            if (next != at) elements.push_back(Line(at, next));
            at = next;
        };
        for (std::size_t i = 1; i + 1 < corners.size(); ++i) {
            const Point &corner = corners[i], back = corners[i - 1] - corner, ahead = corners[i + 1] - corner;
            // The corners are not shaken yet, so sides parallel to the axes give exactly 0. Half
            // of the shorter side is the largest radius, so two roundings can share a side.
            const bool isSquare = Dot(back, ahead) == 0;
            const double radius =
                isSquare ? RandomInt(0, 2) / 4. * std::min(back.Length(), ahead.Length()) : 0;
            const Point start = Shaken(corner + back.GetNormalized() * radius, noise);
            lineTo(start);
            if (radius == 0) continue;
            at = Shaken(corner + ahead.GetNormalized() * radius, noise);
            // Height over chord of a quarter circle: radius 1 has a chord of 1.414 and a height of
            // 0.293, which makes 0.207.
            const double quarterBulge = std::tan(M_PI / 8) / 2;
            elements.push_back(
                ArcOverChord(start, at, Cross(back, ahead) < 0 ? quarterBulge : -quarterBulge));
        }
        lineTo(corners.back());
        lineTo(corners.front());
        return ContourOf(elements);
    }
};

} // namespace cadcam
