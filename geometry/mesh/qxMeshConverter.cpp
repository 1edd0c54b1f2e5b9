/*
 * Copies a mesh between float and double precision by building the converted points, normals and
 * triangles first and moving them into the target afterwards, so that running out of memory while
 * converting leaves the target as it was.
 */
#include "geometry/mesh/qxMeshConverter.h"

#include <cmath>
#include <limits>

namespace cadcam {
namespace {

// Subnormal components of a face normal become zero.
template<class D> D Flushed(double v) {
    // The limit itself is included: for float, magnitudes up to about 1.18e-38 become 0, among
    // them 1e-40. NaN fails the comparison and passes through.
    return v != 0 && std::abs(v) <= double(std::numeric_limits<D>::min()) ? D(0) : D(v);
}

template<class D, class S> qxTPoint3d<D> Converted(const qxTPoint3d<S>& p) {
    return {D(p.x), D(p.y), D(p.z)};
}

template<class D, class S> std::vector<qxTPoint3d<D>> Converted(const std::vector<qxTPoint3d<S>>& points) {
    std::vector<qxTPoint3d<D>> converted;
    converted.reserve(points.size());
    for (const auto& p : points) converted.push_back(Converted<D>(p));
    return converted;
}

} // namespace

template<class S, class D> void qxMeshConverter::Convert(const qxTMesh<S>& source, qxTMesh<D>& target) {
    if (static_cast<const void*>(&source) == static_cast<const void*>(&target)) return;
    // Read first: the target may share vectors with the source.
    auto points = Converted<D>(source.GetPoints());
    auto normals = Converted<D>(source.GetNormals());
    typename qxTMesh<D>::Triangles triangles;
    triangles.reserve(source.GetTrianglesCount());
    for (const auto& from : source.GetTriangles()) {
        auto& to = triangles.emplace_back();
        // The indices can be copied unchanged because points and normals keep their order in the
        // conversion.
        std::copy(from.point, from.point + 3, to.point);
        std::copy(from.normal, from.normal + 3, to.normal);
        const auto& n = from.faceNormal;
        to.faceNormal = {Flushed<D>(n.x), Flushed<D>(n.y), Flushed<D>(n.z)};
    }
    target.Clear();
    target.SetUnits(source.GetUnits(), false);
    target.GetPoints() = std::move(points);
    target.GetTriangles() = std::move(triangles);
    target.GetNormals() = std::move(normals);
}

// The template is defined in a source file, so other files can link only against these four pairs
// of precisions.
template void qxMeshConverter::Convert(const qxTMesh<float>&, qxTMesh<float>&);
template void qxMeshConverter::Convert(const qxTMesh<double>&, qxTMesh<float>&);
template void qxMeshConverter::Convert(const qxTMesh<float>&, qxTMesh<double>&);
template void qxMeshConverter::Convert(const qxTMesh<double>&, qxTMesh<double>&);

} // namespace cadcam
