/*
 * Builds the mesh of a solid by moving a flat region along a shift. The region's corners are laid
 * out on two levels, the extrusion joins them by index, and a mesh builder takes the resulting
 * triangles, from which the mesh gets its welded points.
 */
#include "geometry/mesh/PrismMesh.h"

#include "geometry/mesh/FlatRegion.h"
#include "geometry/mesh/qxTMeshBuilder.h"

namespace cadcam {

template<class T>
misc::qxAutoPointer<qxTMesh<T>> CreatePrismMesh(std::int32_t units,
                                                const std::vector<qx2dPolyLine<T>>& outlines, T height,
                                                const qxTPoint3d<T>& shift) {
    using Point = qxTPoint3d<T>;
    const FlatRegion<T> region = TriangulateRegion(outlines);
    const Point none(0, 0, 0);
    // The extrusion takes the second half of the points for the lower copies. A downward shift
    // therefore belongs to that half, or the solid would be inside out: height 10 and a shift of
    // -4 put the upper level at 10 and the lower one at 6.
    const bool isDownward = shift.z < 0;
    std::vector<Point> points; // the upper ones first
    for (const Point& way : {isDownward ? none : shift, isDownward ? shift : none})
        for (const auto& corner : region.corners) points.push_back(Point(corner.x, corner.y, height) + way);

    qxTMeshBuilder<T> builder(qxTraits<T>::Eps);
    // The builder that receives the triangles also judges their area, so that the extrusion can
    // put walls around those left out.
    const auto hasArea = [&](const FlatRegionTriangle& triangle) {
        return builder.HasArea(points[triangle[0]], points[triangle[1]], points[triangle[2]]);
    };
    const auto cornerCount = std::uint32_t(region.corners.size());
    for (const auto& [i, j, k] : ExtrudeTriangles(region.triangles, cornerCount, hasArea)) {
        const Point &a = points[i], &b = points[j], &c = points[k];
        // The normal follows from the order of the corners and isn't brought to length 1 here.
        builder.AddTriangle(a, b, c, Cross(b - a, c - a));
    }
    auto mesh = misc::MakeAuto<qxTMesh<T>>(units);
    mesh->AssignWeldingPoints(builder);
    return mesh;
}

template<class T>
misc::qxAutoPointer<qxTMesh<T>>
CreatePrismMeshBetweenHeights(std::int32_t units, const std::vector<qx2dPolyLine<T>>& outlines, T z0, T z1) {
    // The heights may come in either order: 5 and 2 give a shift of -3, and so a solid from 2 up
    // to 5.
    return CreatePrismMesh(units, outlines, z0, {0, 0, z1 - z0});
}

#define QX_PRISM_MESH(T)                                                                                     \
    template misc::qxAutoPointer<qxTMesh<T>> CreatePrismMesh(                                                \
        std::int32_t, const std::vector<qx2dPolyLine<T>>&, T, const qxTPoint3d<T>&);                         \
    template misc::qxAutoPointer<qxTMesh<T>> CreatePrismMeshBetweenHeights(                                  \
        std::int32_t, const std::vector<qx2dPolyLine<T>>&, T, T);
QX_PRISM_MESH(float)
QX_PRISM_MESH(double)

} // namespace cadcam
