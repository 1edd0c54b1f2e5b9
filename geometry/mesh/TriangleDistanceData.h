/*
 * Keeps a triangle's edges and normal, so that each query only has to choose between the height
 * over the plane and the nearest point of the three sides.
 */
#pragma once
#include <OpenMesh/Core/Geometry/VectorT.hh>
#include <algorithm>

namespace OpenMeshUtils {

// A triangle that is asked for its distance to many points.
struct TriangleDistanceData {
    using Point = OpenMesh::Vec3d;

    TriangleDistanceData(const Point& c0, const Point& c1, const Point& c2)
        : corners{c0, c1, c2}, edges{c1 - c0, c2 - c1, c0 - c2}, normal(cross(edges[0], edges[1])),
          squaredNormal(normal.sqrnorm()) {}

    double GetSquaredDistance(const Point& p) const {
        // A triangle without area has no inside, so its sides decide and the division below is
        // never by 0.
        bool above = squaredNormal > 0; // above or below the inside
        double nearest = HUGE_VAL;
        for (int k = 0; k < 3; ++k) {
            const Point way = p - corners[k];
            above = above && dot(cross(edges[k], way), normal) >= 0;
            const double length = edges[k].sqrnorm();
            // A side of length 0 counts as its corner.
            const double t = length > 0 ? std::clamp(dot(way, edges[k]) / length, 0.0, 1.0) : 0;
            nearest = std::min(nearest, (way - edges[k] * t).sqrnorm());
        }
        if (!above) return nearest;
        const double height = dot(p - corners[0], normal);
        // The height still contains the normal's length: with normal (0, 0, 2), a point 3 above
        // gives 6 * 6 / 4 = 9.
        return height * height / squaredNormal;
    }

    Point corners[3], edges[3], normal;
    double squaredNormal;
};

} // namespace OpenMeshUtils
