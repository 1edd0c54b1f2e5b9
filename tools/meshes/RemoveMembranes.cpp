#include "tools/meshes/RemoveMembranes.h"

#include <algorithm>
#include <array>
#include <set>

namespace cadcam {

template<class T> void RemoveMembranes(qxTMesh<T>& mesh) {
    using Triangle = typename qxTMesh<T>::Triangle;
    const auto& points = std::as_const(mesh).GetPoints();
    const auto reachesAxis = [&](const Triangle& triangle) {
        return std::ranges::any_of(triangle.point, [&](std::uint32_t corner) {
            return points[corner].x == 0 && points[corner].y == 0;
        });
    };
    const auto getCorners = [](const Triangle& triangle, bool reversed) {
        std::array corners{triangle.point[0], triangle.point[reversed ? 2 : 1],
                           triangle.point[reversed ? 1 : 2]};
        std::ranges::rotate(corners, std::ranges::min_element(corners));
        return corners;
    };
    std::set<std::array<std::uint32_t, 3>> faces;
    for (const Triangle& triangle : std::as_const(mesh).GetTriangles())
        if (reachesAxis(triangle)) faces.insert(getCorners(triangle, false));
    std::erase_if(mesh.GetTriangles(), [&](const Triangle& triangle) {
        return reachesAxis(triangle) && faces.contains(getCorners(triangle, true));
    });
}

template void RemoveMembranes(qxTMesh<float>&);
template void RemoveMembranes(qxTMesh<double>&);

} // namespace cadcam
