/*
 * Prepares a triangle for collision tests: its normal, a bounding sphere, a box and a test for
 * degenerate shapes. The corners are kept as pointers to the caller's points, which must outlive
 * the triangle and stay unchanged, since normal and sphere are computed once.
 */
#include "collision/primitives/collTri.h"

#include <algorithm>
#include <limits>

namespace cc {

namespace {

using Point = collTri::Point;

// The smallest of the spheres on the edges that hold the third corner, or else the one about the centroid.
Point FindSphereCenter(const Point& p1, const Point& p2, const Point& p3) {
    Point center = (p1 + p2 + p3) / 3;
    double squaredRadius =
        std::max({SquaredDistance(center, p1), SquaredDistance(center, p2), SquaredDistance(center, p3)});
    // The sphere on an edge holds the other corner if that lies no farther from the middle than
    // the ends. For (0,0), (4,0), (2,1) the long edge gives a squared radius of 4 against 4.11
    // about the centroid, so it wins.
    const auto tryEdge = [&](const Point& from, const Point& to, const Point& other) {
        const Point middle = (from + to) / 2;
        const double ofEdge = SquaredDistance(middle, from);
        if (SquaredDistance(middle, other) > ofEdge || ofEdge >= squaredRadius) return;
        center = middle;
        squaredRadius = ofEdge;
    };
    tryEdge(p1, p2, p3);
    tryEdge(p1, p3, p2);
    tryEdge(p2, p3, p1);
    return center;
}

} // namespace

collTri::collTri(const Point& p1, const Point& p2, const Point& p3)
    : corners{&p1, &p2, &p3}, normal(Cross(p2 - p1, p3 - p1).GetNormalizedOrZero()),
      sphereCenter(FindSphereCenter(p1, p2, p3)) {
    // Measured from the centre as stored, so that any rounding of it is included. The next float
    // up makes good what the conversion to float may cut off.
    const Point center(sphereCenter);
    const double radius = std::sqrt(
        std::max({SquaredDistance(center, p1), SquaredDistance(center, p2), SquaredDistance(center, p3)}));
    sphereRadius = std::nextafter(float(radius), std::numeric_limits<float>::infinity());
}

cadcam::qx3dBoundingBox<double> collTri::GetBoundingBox() const {
    cadcam::qx3dBoundingBox<double> box(*corners[0], *corners[1]);
    box.Add(*corners[2]);
    return box;
}

bool collTri::IsDegenerate() const {
    constexpr double shortestSquaredEdge = 1e-12, smallestDoubleArea = 1e-9, shortestNormal = 1e-12;
    const Point &p1 = *corners[0], &p2 = *corners[1], &p3 = *corners[2];
    const auto isEdge = [&](const Point& a, const Point& b) { // not for coordinates that aren't numbers
        return SquaredDistance(a, b) >= shortestSquaredEdge;
    };
    // Comparisons with NaN are false, so such corners end up degenerate through the negation.
    return !(isEdge(p1, p2) && isEdge(p1, p3) && isEdge(p2, p3) &&
             Cross(p2 - p1, p3 - p1).Length() > smallestDoubleArea && normal.Length() >= shortestNormal);
}

} // namespace cc
