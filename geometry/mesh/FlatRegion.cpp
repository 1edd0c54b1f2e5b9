/*
 * Cuts what closed outlines enclose into triangles, and raises flat triangles to a solid. The
 * outlines are oriented and sorted into polygons with holes, ear clipping cuts up each polygon,
 * and one table numbers the corners of them all. The extrusion works on these numbers: a side
 * whose reverse is missing gets a wall, so corners at the same place must share a number.
 */
#include "geometry/mesh/FlatRegion.h"

#include "geometry/polygon/ContourNesting.h"
#include "geometry/polygon/ContourOrientation.h"
#include "geometry/utilities/WMAdapter.h"

#include <algorithm>
#include <map>

namespace cadcam {
namespace {

using Triangle = FlatRegionTriangle;
using Side = std::array<std::uint32_t, 2>;

// Those that no neighbour has the other way round. They follow the outlines, and have corners wherever others
// touch, which the outlines' own sides lack.
std::vector<Side> FindBorder(const std::vector<Triangle>& triangles) {
    // The triangles {0, 1, 2} and {0, 2, 3} have their common side as {2, 0} and as {0, 2}. Each
    // cancels the other, and 01, 12, 23 and 30 remain.
    std::vector<Side> sides, opposites, border;
    for (const auto& [a, b, c] : triangles) {
        sides.insert(sides.end(), {{a, b}, {b, c}, {c, a}});
        opposites.insert(opposites.end(), {{b, a}, {c, b}, {a, c}});
    }
    // The difference needs sorted ranges. It counts repeated sides, so that one met twice and
    // reversed once remains once.
    std::ranges::sort(sides);
    std::ranges::sort(opposites);
    std::ranges::set_difference(sides, opposites, std::back_inserter(border));
    return border;
}

} // namespace

template<class T> FlatRegion<T> TriangulateRegion(std::vector<qx2dPolyLine<T>> outlines) {
    qx2dContourUtils::Orient(outlines, false);
    std::vector<qxContourIndices> inclusionNumbers;
    auto polygons = qx2dContourUtils::CreatePolygonsWithHoles(outlines, 2, inclusionNumbers);

    FlatRegion<T> region;
    // Corners are the same only if both coordinates are equal; no tolerance applies.
    std::map<std::pair<T, T>, std::uint32_t> indices;
    const auto getIndex = [&](const qxTPoint2d<T>& corner) {
        const auto [position, isNew] =
            indices.try_emplace({corner.x, corner.y}, std::uint32_t(region.corners.size()));
        if (isNew) region.corners.push_back(corner);
        return position->second;
    };
    for (std::size_t i = 0; i < polygons.size(); ++i) {
        const auto& numbers = inclusionNumbers[i];
        // The ring with inclusion number 0 must be in front before the corners are gathered,
        // because the indices from the ear clipping count through the rings in their order.
        const auto outer = std::find(numbers.begin(), numbers.end(), 0) - numbers.begin();
        std::swap(polygons[i].front(), polygons[i][std::size_t(outer)]);
        std::vector<std::uint32_t> corners;
        for (const qx2dPolyLine<T>& ring : polygons[i])
            for (const auto& point : ring.GetPoints()) corners.push_back(getIndex(point));
        for (const auto& [a, b, c] : WMAdapter::EarClipPolygon(polygons[i]))
            region.triangles.push_back({corners[a], corners[b], corners[c]});
    }
    return region;
}

std::vector<Triangle> ExtrudeTriangles(const std::vector<Triangle>& triangles, std::uint32_t cornerCount,
                                       const std::function<bool(const Triangle&)>& hasArea) {
    std::vector<Triangle> kept, solid;
    for (const Triangle& triangle : triangles) {
        const auto [a, b, c] = triangle;
        // The last two corners change places so that the copy faces down: with 4 corners, {0, 1,
        // 2} becomes {4, 6, 5}.
        const Triangle lower{a + cornerCount, c + cornerCount, b + cornerCount};
        if (!hasArea(triangle) || !hasArea(lower)) continue;
        kept.push_back(triangle);
        solid.insert(solid.end(), {triangle, lower});
    }
    // With 4 corners, side 0 to 1 gets the walls {0, 4, 1} and {1, 4, 5}. They run through 1 to 0
    // and 4 to 5, against the triangles above and below, so that the whole surface faces one way.
    for (const auto& [start, end] : FindBorder(kept)) {
        solid.push_back({start, start + cornerCount, end});
        solid.push_back({end, start + cornerCount, end + cornerCount});
    }
    return solid;
}

template FlatRegion<float> TriangulateRegion(std::vector<qx2dPolyLine<float>>);
template FlatRegion<double> TriangulateRegion(std::vector<qx2dPolyLine<double>>);

} // namespace cadcam
