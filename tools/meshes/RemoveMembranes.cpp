#include "tools/meshes/RemoveMembranes.h"

#include <algorithm>
#include <array>
#include <set>

namespace cadcam {

template<class T> void RemoveMembranes(qxTMesh<T>& mesh) {
    const auto getCorners = [](const typename qxTMesh<T>::Triangle& triangle, bool reversed) {
        std::array corners{triangle.point[0], triangle.point[reversed ? 2 : 1],
                           triangle.point[reversed ? 1 : 2]};
        std::ranges::rotate(corners, std::ranges::min_element(corners));
        return corners;
    };
    std::set<std::array<std::uint32_t, 3>> faces;
    for (const auto& triangle : std::as_const(mesh).GetTriangles()) faces.insert(getCorners(triangle, false));
    std::erase_if(mesh.GetTriangles(),
                  [&](const auto& triangle) { return faces.contains(getCorners(triangle, true)); });
}

template void RemoveMembranes(qxTMesh<float>&);
template void RemoveMembranes(qxTMesh<double>&);

} // namespace cadcam
