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
    std::vector<Point> bottom, top;
    for (const auto& corner : region.corners) {
        bottom.emplace_back(corner.x, corner.y, height);
        top.push_back(bottom.back() + shift);
    }

    qxTMeshBuilder<T> builder(qxTraits<T>::Eps);
    const auto addTriangle = [&builder, isDownward = shift.z < 0](const Point& a, const Point& b,
                                                                  const Point& c) {
        const Point &second = isDownward ? c : b, &third = isDownward ? b : c;
        builder.AddTriangle(a, second, third, Cross(second - a, third - a));
    };
    for (const auto& [a, b, c] : region.triangles) {
        addTriangle(top[a], top[b], top[c]);
        addTriangle(bottom[a], bottom[c], bottom[b]);
    }
    for (const auto& [start, end] : region.sides) {
        addTriangle(top[start], bottom[start], top[end]);
        addTriangle(top[end], bottom[start], bottom[end]);
    }
    auto mesh = misc::MakeAuto<qxTMesh<T>>(units);
    mesh->AssignWeldingPoints(builder);
    return mesh;
}

template<class T>
misc::qxAutoPointer<qxTMesh<T>>
CreatePrismMeshBetweenHeights(std::int32_t units, const std::vector<qx2dPolyLine<T>>& outlines, T z0, T z1) {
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
