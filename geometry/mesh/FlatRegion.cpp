#include "geometry/mesh/FlatRegion.h"

#include "geometry/polygon/ContourNesting.h"
#include "geometry/polygon/ContourOrientation.h"
#include "geometry/utilities/WMAdapter.h"

#include <algorithm>
#include <map>

namespace cadcam {

template<class T> FlatRegion<T> TriangulateRegion(std::vector<qx2dPolyLine<T>> outlines) {
    qx2dContourUtils::Orient(outlines, false);
    std::vector<qxContourIndices> inclusionNumbers;
    auto polygons = qx2dContourUtils::CreatePolygonsWithHoles(outlines, 2, inclusionNumbers);

    FlatRegion<T> region;
    std::map<std::pair<T, T>, std::uint32_t> indices;
    const auto getIndex = [&](const qxTPoint2d<T>& corner) {
        const auto [position, isNew] =
            indices.try_emplace({corner.x, corner.y}, std::uint32_t(region.corners.size()));
        if (isNew) region.corners.push_back(corner);
        return position->second;
    };
    for (std::size_t i = 0; i < polygons.size(); ++i) {
        const auto& numbers = inclusionNumbers[i];
        const auto outer = std::find(numbers.begin(), numbers.end(), 0) - numbers.begin();
        std::swap(polygons[i].front(), polygons[i][std::size_t(outer)]);
        std::vector<std::uint32_t> corners;
        for (const qx2dPolyLine<T>& ring : polygons[i]) {
            const std::size_t first = corners.size();
            for (const auto& point : ring.GetPoints()) corners.push_back(getIndex(point));
            for (std::size_t k = first + 1; k < corners.size(); ++k)
                region.sides.push_back({corners[k - 1], corners[k]});
        }
        for (const auto& [a, b, c] : WMAdapter::EarClipPolygon(polygons[i]))
            region.triangles.push_back({corners[a], corners[b], corners[c]});
    }
    return region;
}

template FlatRegion<float> TriangulateRegion(std::vector<qx2dPolyLine<float>>);
template FlatRegion<double> TriangulateRegion(std::vector<qx2dPolyLine<double>>);

} // namespace cadcam
