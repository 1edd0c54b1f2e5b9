#include "geometry/mesh/MergeMeshes.h"

namespace cadcam {
namespace {

// The points of a mesh without any stay away, and so do its triangles. Units and precision are compared all
// the same.
template<class T> qxTMesh<T> CopyUsablePart(const qxTMesh<T>& mesh) {
    qxTMesh<T> copy(mesh);
    if (mesh.GetPoints().empty()) copy.Clear();
    return copy;
}

} // namespace

// In pairs of about equal size, so that no point moves more often than the number of meshes can be halved.
template<class T, class Iterator>
void MergeMeshes(qxTMesh<T>& target, const Iterator& first, const Iterator& last) {
    if (first == last) return;
    std::vector<qxTMesh<T>> meshes;
    meshes.reserve(std::size_t(last - first));
    for (Iterator mesh = first; mesh != last; ++mesh) meshes.push_back(CopyUsablePart<T>(**mesh));
    for (std::size_t step = 1; step < meshes.size(); step *= 2)
        for (std::size_t i = 0; i + step < meshes.size(); i += 2 * step) {
            meshes[i].Merge(meshes[i + step]);
            meshes[i + step].Clear();
        }
    target.Merge(meshes.front());
}

#define QX_PRECISION(T)                                                                                      \
    template void MergeMeshes(qxTMesh<T>&, const std::vector<misc::qxAutoPointer<qxTMesh<T>>>::iterator&,    \
                              const std::vector<misc::qxAutoPointer<qxTMesh<T>>>::iterator&);                \
    template void MergeMeshes(qxTMesh<T>&,                                                                   \
                              const std::vector<misc::qxAutoPointer<qxTMesh<T>>>::const_iterator&,           \
                              const std::vector<misc::qxAutoPointer<qxTMesh<T>>>::const_iterator&);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam
