#include "geometry/mesh/qxMeshUtils.h"

#include "geometry/core/qxVectorRotations.h"

#include <array>
#include <boost/functional/hash.hpp>
#include <set>
#include <unordered_map>

namespace cadcam {
namespace {

template<class P> struct PointHash {
    std::size_t operator()(const P& p) const {
        std::size_t hash = 0;
        for (const auto value : {p.x, p.y, p.z}) boost::hash_combine(hash, value + 0); // -0 equals 0
        return hash;
    }
};

} // namespace

template<class T>
qxTPoint3d<T> qxMeshUtils::RoundPoint(const qxTPoint3d<T>& p, std::type_identity_t<T> step) {
    if (step == 0) return p;
    return {T(RoundToStep(p.x, step)), T(RoundToStep(p.y, step)), T(RoundToStep(p.z, step))};
}

template<class T, class P, class N>
void qxMeshUtils::WeldPoints(qxContainerMesh<T, P, N>& mesh, std::type_identity_t<T> tolerance) {
    using Mesh = qxContainerMesh<T, P, N>;
    const auto& points = std::as_const(mesh).GetPoints();
    const auto count = std::int64_t(points.size());
    std::vector<P> rounded(points);
#pragma omp parallel for schedule(static) if (tolerance != 0)
    for (std::int64_t i = 0; i < count; ++i) rounded[i] = RoundPoint(points[i], tolerance);

    constexpr std::uint32_t unused = ~0u;
    std::vector<std::uint32_t> newIndices(points.size(), unused);
    std::unordered_map<P, std::uint32_t, PointHash<P>> indexOfCell;
    indexOfCell.reserve(points.size());
    misc::qxAutoPointer<typename Mesh::Points> welded(new typename Mesh::Points);
    misc::qxAutoPointer<typename Mesh::Triangles> triangles(
        new typename Mesh::Triangles(std::as_const(mesh).GetTriangles()));
    for (auto& triangle : *triangles)
        for (std::uint32_t& corner : triangle.point) {
            if (corner >= points.size())
                throw misc::qxIdxRangeException<std::uint64_t>(std::uint64_t(points.size()) - 1, corner);
            std::uint32_t& newIndex = newIndices[corner];
            if (newIndex == unused) {
                const auto [cell, isNew] =
                    indexOfCell.try_emplace(rounded[corner], std::uint32_t(welded->size()));
                if (isNew) welded->push_back(points[corner]);
                newIndex = cell->second;
            }
            corner = newIndex;
        }
    mesh.SetPointsAndTriangles(welded, triangles); // other holders of the old ones keep them
}

template<class T, class P, class N>
void qxMeshUtils::RemoveDuplicateTriangles(qxContainerMesh<T, P, N>& mesh) {
    std::set<std::array<std::uint32_t, 3>> seen;
    std::erase_if(mesh.GetTriangles(), [&seen](const auto& triangle) {
        return !seen.insert({triangle.point[0], triangle.point[1], triangle.point[2]}).second;
    });
}

#define QX_PRECISION(T)                                                                                      \
    template void qxMeshUtils::WeldPoints(qxContainerMesh<T, qxTPoint3d<T>, qxTPoint3d<T>>&, T);             \
    template qxTPoint3d<T> qxMeshUtils::RoundPoint(const qxTPoint3d<T>&, T);                                 \
    template void qxMeshUtils::RemoveDuplicateTriangles(qxContainerMesh<T, qxTPoint3d<T>, qxTPoint3d<T>>&);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam
