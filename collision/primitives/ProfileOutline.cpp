/*
 * Gathers the sides of solids on one axis and answers how wide they are together at a height. Both
 * kinds of Add fill mSides, with the lower end of each side first. GetRadius takes the widest side
 * at a height, and the shrinking and disc tests sample it at neighbouring heights instead of
 * offsetting the contour itself. A negative radius means that no side covers the height, and the
 * other methods count on that.
 */
#include "collision/primitives/ProfileOutline.h"

#include "collision/primitives/VisitPrimitive.h"
#include "collision/primitives/qxCollPrimitiveRadiusVisitor.h"
#include "collision/primitives/qxPrimitive2ContourConvertor.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace cc {

// Lets a height that rounding has moved just past the joint of two sides still find one of them.
constexpr double Slack = 1e-12;

void ProfileOutline::Add(const Contour& sides) {
    for (const auto& element : sides.GetElements()) {
        Side side{element->GetStartPoint(), element->GetEndPoint(), {}, 0};
        if (side.start.y > side.end.y) std::swap(side.start, side.end);
        if (const auto* arc = dynamic_cast<const cadcam::qx2dArc<double>*>(&*element)) {
            side.center = arc->GetCenter();
            side.radius = arc->GetRadius();
        }
        mSides.push_back(side);
    }
}

void ProfileOutline::Add(const qxCollPrimitiveGeo& primitive) {
    VisitPrimitive(
        primitive, [this](const CollisionHollowGeometry& hollow) { Add(hollow.GetOuter()); },
        [this](const qxCollMesh& mesh) {
            const double radius = qxCollPrimitiveRadiusVisitor(mesh).GetTopRadius();
            mSides.push_back({{radius, mesh.GetBottomZ()}, {radius, mesh.GetTopZ()}, {}, 0});
        },
        [this](const qxCollPrimitiveGeo& solid) {
            Contour sides;
            qxPrimitive2ContourConvertor::Convert(sides, solid);
            Add(sides);
        });
}

double ProfileOutline::GetRadius(double height) const {
    double widest = -1;
    for (const auto& [start, end, center, radius] : mSides) {
        if (height < start.y - Slack || height > end.y + Slack) continue;
        if (radius > 0) {
            const double rise = height - center.y;
            // With the centre at x = 2, radius 5 and a rise of 3 this gives 2 + 4 = 6. The inner
            // max keeps the root real where the slack puts the height just beyond the arc.
            widest = std::max(widest, center.x + std::sqrt(std::max(0.0, radius * radius - rise * rise)));
        } else if (end.y - start.y <= Slack) {
            // A level side has no height to divide by, so its wider end counts.
            widest = std::max({widest, start.x, end.x});
        } else {
            widest = std::max(widest, std::lerp(start.x, end.x, (height - start.y) / (end.y - start.y)));
        }
    }
    return widest;
}

double ProfileOutline::GetShrunkRadius(double height, double distance) const {
    constexpr int Directions = 64;
    double narrowest = GetRadius(height) - distance;
    // Tries 65 directions from straight down to straight up. Nearer to an end than the distance,
    // some sample finds no side, gets -1 and makes the result negative.
    for (int i = 0; i <= Directions && narrowest >= 0; ++i) {
        const double angle = std::numbers::pi * (double(i) / Directions - 0.5);
        const double radius = GetRadius(height + distance * std::sin(angle));
        narrowest = std::min(narrowest, radius - distance * std::cos(angle));
    }
    return narrowest;
}

bool ProfileOutline::HoldsDisc(const Point& center, double distance) const {
    constexpr double Allowed = 0.02; // of the distance
    const auto isHeldAt = [&](double height) {
        const double rise = height - center.y, reach = distance * distance - rise * rise;
        return reach <= 0 || GetRadius(height) >= center.x + std::sqrt(reach) - Allowed * distance;
    };
    for (int degrees = -80; degrees <= 80; degrees += 20)
        if (!isHeldAt(center.y + distance * std::sin(degrees * std::numbers::pi / 180))) return false;
    // There may be a narrow gap beside any end.
    constexpr double Beside = 1e-9;
    // The step beside an end is larger than Slack, so the side itself no longer answers there. A
    // gap then yields -1 and fails, unless it is out of the disc's reach.
    return std::ranges::all_of(mSides, [&](const Side& side) {
        return isHeldAt(side.start.y - Beside) && isHeldAt(side.end.y + Beside);
    });
}

ProfileOutline ProfileOutline::GetBand(double low, double high) const {
    ProfileOutline band;
    // Sides are kept whole, not cut, so the band answers reliably just from low to high.
    for (const auto& side : mSides)
        if (side.end.y >= low && side.start.y <= high) band.mSides.push_back(side);
    return band;
}

} // namespace cc
