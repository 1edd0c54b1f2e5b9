/*
 * Wraps Wild Magic's convex hulls for points in the plane and in space. The library answers with
 * positions in the list it was given, and these are looked up in the caller's points, so the
 * results hold unchanged input coordinates. Earlier contents of the output are dropped first, and
 * it stays empty when there are no points or they are too flat for a hull.
 */
#include "geometry/utilities/WMAdapter.h"

#include <Wm5ConvexHull2.h>
#include <Wm5ConvexHull3.h>
#include <algorithm>
#include <cmath>

namespace cadcam::WMAdapter {

namespace {

// Points count as flat when they lie closer together, as a fraction of their extent. Wild Magic chooses its
// first triangle or tetrahedron in plain arithmetic, and ends the process when that turns out inside out.
template<class T> constexpr T Flatness = qxTraits<T>::Eps;
constexpr double Flatness3d = 4e-6; // four steps of the grid below

// The corners of a grid of 2^20 steps, on which the faster query is exact.
void SnapToGrid(std::vector<Wm5::Vector3<double>>& points) {
    constexpr double steps = 1 << 20;
    Wm5::Vector3<double> low = points[0];
    // One extent for all axes keeps the proportions: a box of 4 by 2 by 1 becomes 1048576 by
    // 524288 by 262144 steps.
    double extent = 0;
    for (int axis = 0; axis < 3; ++axis) {
        const auto [min, max] =
            std::ranges::minmax_element(points, {}, [axis](const auto& p) { return p[axis]; });
        low[axis] = (*min)[axis];
        extent = std::max(extent, (*max)[axis] - low[axis]);
    }
    // All points coincide, and scaling would divide by zero.
    if (extent == 0) return;
    for (auto& point : points)
        for (int axis = 0; axis < 3; ++axis)
            point[axis] = std::round((point[axis] - low[axis]) / extent * steps);
}

} // namespace

template<class T>
void ConvexHull2d(const std::vector<qxTPoint2d<T>>& points, qx2dPolyLine<T>& hull, T epsilon) {
    hull = {};
    if (points.empty()) return;
    std::vector<Wm5::Vector2<T>> vertices;
    for (const qxTPoint2d<T>& p : points) vertices.emplace_back(p.x, p.y);
    // The false leaves the ownership of the vertices with the vector, so the library doesn't
    // delete them.
    const Wm5::ConvexHull2<T> result(int(vertices.size()), vertices.data(), std::max(epsilon, Flatness<T>),
                                     false, Wm5::Query::QT_RATIONAL);
    if (result.GetDimension() < 2) return;

    const int count = result.GetNumSimplices();
    const int* corners = result.GetIndices();
    // Starting with the last corner closes the outline: corners 5, 2 and 7 give the points 7, 5,
    // 2, 7.
    hull.AddPointIfDistinct(points[corners[count - 1]]);
    for (int i = 0; i < count; ++i) hull.AddPointIfDistinct(points[corners[i]]);
}

template<class T>
void ConvexHull3d(const std::vector<qxTPoint3d<T>>& points, std::vector<qxTPoint3d<T>>& triangles, T epsilon,
                  bool exact) {
    std::vector<Wm5::Vector3<double>> vertices;
    for (const qxTPoint3d<T>& p : points) vertices.emplace_back(p.x, p.y, p.z);
    triangles.clear();
    if (vertices.empty()) return;
    // Moves only the copies. The positions stay the same, so the triangles below still get the
    // points as they were before rounding.
    if (!exact) SnapToGrid(vertices);
    const Wm5::ConvexHull3<double> result(int(vertices.size()), vertices.data(),
                                          std::max<double>(epsilon, Flatness3d), false,
                                          exact ? Wm5::Query::QT_RATIONAL : Wm5::Query::QT_INT64);
    if (result.GetDimension() < 3) return;

    std::vector<std::array<int, 3>> faces;
    for (int i = 0; i < result.GetNumSimplices(); ++i) {
        const int* corners = result.GetIndices() + 3 * i;
        faces.push_back({corners[0], corners[1], corners[2]});
    }
    // Makes the order of the triangles independent of the order in which the library lists them.
    // The corners within a face keep their order, and with it the side that the face looks to.
    std::ranges::sort(faces);
    for (const auto& face : faces)
        for (const int corner : face) triangles.push_back(points[corner]);
}

#define QX_CONVEX_HULLS(T)                                                                                   \
    template void ConvexHull2d(const std::vector<qxTPoint2d<T>>&, qx2dPolyLine<T>&, T);                      \
    template void ConvexHull3d(const std::vector<qxTPoint3d<T>>&, std::vector<qxTPoint3d<T>>&, T, bool);
// The templates are defined in this unit, so they can be linked from elsewhere just for the types
// listed here.
QX_CONVEX_HULLS(float)
QX_CONVEX_HULLS(double)

} // namespace cadcam::WMAdapter
