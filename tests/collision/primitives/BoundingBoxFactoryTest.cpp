/*
 * Compares the boxes of BoundingBoxFactory with points on the surface of each solid from
 * MakeEachKind, at random placements and along random moves. MeasureRadius first samples the
 * outline of a kind as pairs of height and radius, and GetExcess turns these into circles around
 * the placed axis. A static box must hold the circles without being far too large; a dynamic one
 * must hold them at placements all along its move.
 */
#include "collision/primitives/BoundingBoxFactory.h"

#include "tests/collision/primitives/EachKind.h"
#include "tests/collision/primitives/MeasureRadius.h"

#include <gtest/gtest.h>
#include <random>

using namespace cc;

namespace {

using Point = qxCollFrame::Point;

// Where a placed solid comes closest to the box's sides, or farthest beyond them: below 0 nothing sticks out.
double GetExcess(const BoundingBoxFactory::Box& box, const qxCollFrame& frame,
                 const std::vector<std::pair<double, double>>& radii) {
    // The cross product needs a direction that isn't parallel to the axis. The y direction takes
    // over once the axis leans towards x by 0.7 or more, so that side doesn't shrink to zero
    // length before it is divided by.
    const Point side = Cross(frame.axis, std::abs(frame.axis.x) < 0.7 ? Point(1, 0, 0) : Point(0, 1, 0));
    const Point across = (1 / side.Length()) * side, along = Cross(frame.axis, across);
    double excess = -1e9;
    for (const auto& [height, radius] : radii) {
        for (double angle = 0; angle < 6.28; angle += 0.1) {
            const Point p = frame.origin + height * frame.axis +
                            radius * (std::cos(angle) * across + std::sin(angle) * along);
            // Each term tells how far the point lies beyond one of the six sides. A point 0.5
            // inside the nearest side gives -0.5, one 0.1 outside gives 0.1.
            excess = std::max({excess, box.min.x - p.x, box.min.y - p.y, box.min.z - p.z, p.x - box.max.x,
                               p.y - box.max.y, p.z - box.max.z});
        }
    }
    return excess;
}

} // namespace

TEST(BoundingBoxFactory, BoxesHoldTheSolidEverywhere) {
    std::mt19937 random(3);
    const auto drawPoint = [&random](double size) {
        std::uniform_real_distribution draw(-size, size);
        return Point(draw(random), draw(random), draw(random));
    };
    int kind = -1;
    for (auto& list : MakeEachKind(-3)) {
        auto& primitive = list.GetPrimitive(0);
        ++kind;
        std::vector<std::pair<double, double>> radii;
        // Starts a little above the bottom, so that the first radius is measured within the solid
        // and not in its end plane.
        for (double height = primitive.GetBottomZ() + 1e-6; height < primitive.GetTopZ(); height += 0.1)
            radii.emplace_back(height, MeasureRadius(primitive, height));
        for (int i = 0; i < 20; ++i) {
            const qxCollFrame start(drawPoint(50), drawPoint(1), {1, 0, 0});
            const double excess = GetExcess(BoundingBoxFactory::CreateStatic(primitive, start), start, radii);
            EXPECT_LT(excess, 1e-6) << kind;
            EXPECT_GT(excess, -2) << kind << " has too large a box";

            const qxCollFramePair move(start, {drawPoint(50), start.axis + drawPoint(0.8), {1, 0, 0}});
            const auto box = BoundingBoxFactory::CreateDynamic(primitive, move);
            for (double t = 0; t <= 1; t += 0.05)
                EXPECT_LT(GetExcess(box, move.FrameAt(t), radii), 1e-6) << kind;
        }
    }
}
