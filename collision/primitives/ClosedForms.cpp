/*
 * Answers questions about points, discs and stretches of a line by direct formulas, without
 * iteration. The disc test comes down to one point, which it hands to the point test. The clips
 * only narrow a range in place, so they can follow each other in any order.
 */
#include "collision/primitives/ClosedForms.h"

namespace cc {

using Point = collTri::Point;

bool IsPointInTriangle(const collTri& triangle, const Point& point) {
    const double slack = -1e-12 * triangle.sphereRadius;
    const Point& n = triangle.normal;
    const auto isInside = [&](int from, int to) {
        // The cross product points from the edge into the triangle when the corners run
        // counterclockwise about the normal. The slack keeps points on an edge inside despite
        // rounding.
        return Dot(point - triangle[from], Cross(n, triangle[to] - triangle[from])) >= slack;
    };
    return isInside(0, 1) && isInside(1, 2) && isInside(2, 0);
}

bool IsDiscPiercedByFace(const Point& center, const Point& axis, double radius, const collTri& triangle) {
    constexpr double parallel = 1e-8;                 // sine
    const Point along = Cross(axis, triangle.normal); // the line that both planes share
    if (along.Length2() < parallel * parallel) return false;
    const double toPlane = Dot(triangle[0] - center, triangle.normal);
    // This leads to the shared line's point nearest to the center. One point is enough: where no
    // edge reaches the disc, its chord lies wholly in the triangle or wholly outside.
    const Point toLine = toPlane / along.Length2() * Cross(along, axis);
    return toLine.Length2() <= radius * radius && IsPointInTriangle(triangle, center + toLine);
}

void Stretch::ClipToSide(double offset, double slope) {
    if (slope > 0)
        from = std::max(from, -offset / slope);
    else if (slope < 0)
        to = std::min(to, -offset / slope);
    else if (offset < 0)
        to = -qxTraits<double>::Huge;
}

void Stretch::ClipToBall(const Point& start, const Point& way, double radius) {
    const double squaredWay = way.Length2();
    const double nearest = squaredWay > 0 ? -Dot(start, way) / squaredWay : 0;
    const double left = radius * radius - (start + nearest * way).Length2();
    if (left < 0) {
        to = -qxTraits<double>::Huge;
    } else if (squaredWay > 0) {
        // From (-3,0,0) along (6,0,0) with radius 1, nearest is 1/2 and half is 1/6, which keeps
        // 1/3 to 2/3.
        const double half = std::sqrt(left / squaredWay);
        Clip({nearest - half, nearest + half});
    }
}

} // namespace cc
