/*
 * Removes triangles at the axis that cancel each other out, in two passes. The first adds up the
 * sides for each set of corners, and the second keeps as many triangles as the sum leaves over.
 * Corners are compared by index, so equal points must be welded beforehand.
 */
#include "tools/meshes/RemoveMembranes.h"

#include <algorithm>
#include <array>
#include <map>

namespace cadcam {

template<class T> void RemoveMembranes(qxTMesh<T>& mesh) {
    using Triangle = typename qxTMesh<T>::Triangle;
    const auto& points = std::as_const(mesh).GetPoints();
    const auto reachesAxis = [&](const Triangle& triangle) {
        return std::ranges::any_of(triangle.point, [&](std::uint32_t corner) {
            return points[corner].x == 0 && points[corner].y == 0;
        });
    };
    using Corners = std::array<std::uint32_t, 3>;
    // Rotating the smallest index to the front keeps the direction: 5, 2, 7 becomes 2, 7, 5, which
    // is side -1 with the corners 2, 5, 7.
    const auto getSide = [](const Triangle& triangle) { // 1 or -1, and the same corners for both
        Corners corners{triangle.point[0], triangle.point[1], triangle.point[2]};
        std::ranges::rotate(corners, std::ranges::min_element(corners));
        const bool isFront = corners[1] < corners[2];
        if (!isFront) std::swap(corners[1], corners[2]);
        return std::pair(isFront ? 1 : -1, corners);
    };
    // The end of a body can lie between the way to a ring and the way back.
    std::map<Corners, int> remaining;
    for (const Triangle& triangle : std::as_const(mesh).GetTriangles()) {
        if (!reachesAxis(triangle)) continue;
        const auto [side, corners] = getSide(triangle);
        remaining[corners] += side;
    }
    std::erase_if(mesh.GetTriangles(), [&](const Triangle& triangle) {
        if (!reachesAxis(triangle)) return false;
        const auto [side, corners] = getSide(triangle);
        int& count = remaining[corners];
        // Two fronts and one back leave a count of 1: the first front stays and the other two
        // triangles go.
        if (count * side <= 0) return true;
        count -= side;
        return false;
    });
}

template void RemoveMembranes(qxTMesh<float>&);
template void RemoveMembranes(qxTMesh<double>&);

} // namespace cadcam
